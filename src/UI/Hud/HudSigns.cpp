/*
 * Pushes a sign to the left until it is clear of the signs that came before it, the tracker and
 * the caravan's box. The order of arrival is remembered between calls, and a sign that is no
 * longer active loses its turn. It never moves a sign back to the right, so the caller has to set
 * the sign's own place before each call.
 */
#include "UI/Hud/HudSigns.h"

#include "Engine/Core/Rects.h"
#include "UI/Activity/ZelkEscortUi.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

void HudSigns::StandApart(const Ref<Box>& sign)
{
    constexpr float gap = 6;
    static std::vector<Ref<Box>> shown, inTheWay;    // as they came
    std::erase_if(shown, [](const Ref<Box>& each) { return !each || !each->MyNode().Active(); });
    if (!sign || !sign->Parent() || !sign->MyNode().Active())
        return;
    if (!std::ranges::count(shown, sign))
        shown.push_back(sign);
    // Only earlier signs count, so two signs never push each other away in turn.
    inTheWay.assign(shown.begin(), std::ranges::find(shown, sign));
    if (const Ref<Box> tracker = HudPlaces::Instance ? HudPlaces::Instance->TrackerRect() : nullptr; HudParts::IsSeen(tracker))
        inTheWay.push_back(tracker);    // with many quests it reaches down to the menu
    const Ref<ZelkGameUi> ui = ZelkGameUi::Bul();
    if (const Ref<Box> caravan = ui && ui->Escort ? ui->Escort->Box : nullptr; HudParts::IsSeen(caravan))
        inTheWay.push_back(caravan);    // it stands below the tracker
    bool moved = true;
    // A step aside can run into a box that was checked before, so the passes go on until one moves
    // nothing.
    while (std::exchange(moved, false))
        for (const Ref<Box>& each : inTheWay) {
            const Engine::Rect mine = HudParts::RectIn(*sign, *sign->Parent()), other = HudParts::RectIn(*each, *sign->Parent());
            if (!Overlap(mine, other))
                continue;
            // A sign from 100 to 140 that meets a box starting at 120 moves by 140 - 120 + 6 = 26
            // and ends at 114, one gap before it.
            sign->SetPosition(sign->Position() - Engine::Vec2{mine.Right() - other.X + gap, 0});
            moved = true;
        }
}

}
