#include "UI/Hud/HudSigns.h"

#include "UI/Hud/HudParts.h"

namespace Zelk::UI {

void HudSigns::StandApart(const Ref<Box>& sign)
{
    constexpr float gap = 6;
    static std::vector<Ref<Box>> shown;    // as they came
    std::erase_if(shown, [](const Ref<Box>& each) { return !each || !each->MyNode().Active(); });
    if (!sign || !sign->Parent() || !sign->MyNode().Active())
        return;
    if (!std::ranges::count(shown, sign))
        shown.push_back(sign);
    bool moved = true;
    while (std::exchange(moved, false))
        for (size_t i = 0; shown[i] != sign; i++) {
            const Engine::Rect mine = HudParts::RectIn(*sign, *sign->Parent()),
                               other = HudParts::RectIn(*shown[i], *sign->Parent());
            if (mine.Right() <= other.X || other.Right() <= mine.X || mine.Top() <= other.Y || other.Top() <= mine.Y)
                continue;
            sign->SetPosition(sign->Position() - Engine::Vec2{mine.Right() - other.X + gap, 0});
            moved = true;
        }
}

}
