/*
 * Compares the count chip on each active event card of kind Original with a text built afresh from
 * the counts that ZelkTalvorEvents holds. Check walks the cards and takes the two strings from
 * Wanted and Shown, while Told lists the held counts as one line. The code only reads live state,
 * so the UI instances must exist before a call.
 */
#include "SelfTests/Contest/EventCounts.h"

#include "Engine/Ui/Text/Label.h"
#include "Features/Season/ZelkTalvorEvents.h"
#include "UI/Activity/ZelkW5DungeonUi.h"
#include "UI/Activity/ZelkW5DungeonsWin.h"
#include "UI/Season/ZelkW5TalvorUi.h"
#include "UI/W5Kit/ZelkW5Pieces.h"

namespace Zelk::SelfTests {

using Base::Format;
using Talvor::ZelkTalvorEvents;

std::string EventCounts::Shown(const UI::ZelkW5EventsWin::Card& card) { return UI::ZelkW5Pieces::ReadIfShown(card.count); }

std::string EventCounts::Wanted(int32_t activity)
{
    const auto count = ZelkTalvorEvents::Get()->TryCount(uint16_t(activity));
    const int32_t left =
        UI::ZelkW5DungeonsWin::TotalLeftNow(ZelkTalvorEvents::Get(), UI::ZelkW5DungeonUi::Instance->CurrentLevel());
    return count ? UI::ZelkW5Ui::Up(UI::ZelkW5EventsModel::CountChip(count->Today, count->Max, left)) : "";
}

int32_t EventCounts::Check(Scenario& by)
{
    int32_t cards = 0;
    for (const auto& card : UI::ZelkW5TalvorUi::Instance->Center->Cards)
        if (card.rect->MyNode().Active() && card.item && card.item->Kind == UI::EvKind::Original) {
            // Counted before the comparison, so a wrong card is in the total too.
            cards++;
            if (const std::string wanted = Wanted(card.item->Group); Shown(card) != wanted)
                by.Fail(Format("çip uymuyor: {0} beklenen «{1}» görünen «{2}»", card.item->Group, wanted, Shown(card)));
        }
    return cards;
}

std::string EventCounts::Told()
{
    std::vector<std::string> counts;
    for (const auto& [activity, count] : ZelkTalvorEvents::Get()->Counts)
        counts.push_back(Format("{0}:{1}/{2}", activity, count.Today, count.Max));
    return Base::Join(counts, ", ");
}

}
