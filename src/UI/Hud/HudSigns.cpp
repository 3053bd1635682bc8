#include "UI/Hud/HudSigns.h"

#include "UI/Hud/HudParts.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/Social/ZelkW5PlayerMenuUi.h"

namespace Zelk::UI {

float HudSigns::BelowTarget(const Box& space)
{
    const Ref<HudPlaces>& hud = HudPlaces::Instance;
    float free = space.Height();
    if (!hud || !hud->Touch())
        return free;
    const auto& player = ZelkW5PlayerMenuUi::Instance;
    for (const Ref<Box>& frame : {hud->TargetRect(), player ? player->FrameRect() : nullptr})
        if (frame && frame->MyNode().Active())
            free = std::min(free, HudParts::RectIn(*frame, space).Y - space.Area().Y - HudPlaces::Apart);
    return free;
}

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
