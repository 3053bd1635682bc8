/*
 * Fills a three-line tracker card with the player's guild tasks, the tiers he can claim and, if
 * room is left, the guild's points. Tick runs every frame but rebuilds the lines only when its
 * signature of the module has changed. A click opens the tasks in the guild window.
 */
#include "UI/Social/ZelkW5CorpsCard.h"

#include "Features/Season/ZelkTalvorCorps.h"
#include "UI/Season/TalvorCorpsTexts.h"
#include "UI/Season/TalvorPieces.h"
#include "UI/Season/TalvorTaskTexts.h"
#include "UI/Social/ZelkW5GuildUi.h"

namespace Zelk::UI {

using namespace Talvor;
using namespace Protocol::Game;
using TalvorCorpsTexts::Num;
using ZelkW5Ui::Th;

namespace {

// MostLines must match the number of lines that Build gives the card, as Tick writes to each label
// up to it.
constexpr size_t MostSlots = 2, MostLines = 3;

struct CardLine {
    std::string Text;
    Color Ink;
};

std::string GoalLine(const TalvorCorpsInfo& info)
{
    const int32_t reached = TalvorCorpsRules::Tiers(&info).Reached;
    // Without the test for empty, a board with no tiers would pass as complete, since 0 >= 0. With
    // five tiers, reached = 5 gives the shorter text.
    if (!info.Tiers.empty() && std::cmp_greater_equal(reached, info.Tiers.size()))
        return TalvorCorpsTexts::T("CARD_GOAL_ALL", Num(info.Points));
    return TalvorCorpsTexts::T("CARD_GOAL", Num(info.Points), Num(TalvorCorpsRules::Max(&info)), reached, info.Tiers.size());
}

std::vector<CardLine> LinesOf(const ZelkTalvorCorps& module)
{
    std::vector<TalvorCorpsSlotInfo> mine = module.MySlots();
    std::erase_if(mine, [](const TalvorCorpsSlotInfo& slot) { return slot.State == TalvorCorpsSlotState::Delivered; });
    // Higher states come first, then lower slot numbers: state 2 in slot 1 sorts as (-2, 1),
    // before state 1 in slot 0 as (-1, 0). This has to precede the cut to two, which drops the
    // rest.
    std::ranges::sort(mine, {}, [](const TalvorCorpsSlotInfo& slot) { return std::pair(-slot.State, slot.Slot); });
    mine.resize(std::min(mine.size(), MostSlots));

    std::vector<CardLine> lines;
    for (const TalvorCorpsSlotInfo& slot : mine) {
        const TalvorTaskInfo task = TalvorCorpsRules::AsTask(slot);
        if (slot.State == TalvorCorpsSlotState::Done)
            lines.push_back({TalvorCorpsTexts::T("CARD_DELIVER", TalvorTaskTexts::Name(task)), Th().goldHi});
        else
            lines.push_back(
                {TalvorCorpsTexts::T("CARD_SLOT", TalvorTaskTexts::Name(task), TalvorTaskTexts::Progress(task)), Th().txt});
    }
    if (!module.WeekTurning() && module.ClaimableTiers() > 0)
        lines.push_back({TalvorCorpsTexts::T("CARD_TIER", module.ClaimableTiers()), Th().goldHi});
    // The goal only fills up a card that has something else to say. Two slots and a tier line
    // leave no room for it, and with no lines at all the card stays empty.
    if (!lines.empty() && lines.size() < MostLines)
        lines.push_back({GoalLine(*module.Info), Th().txt});
    return lines;
}

}

Ref<ZelkW5CorpsCard> ZelkW5CorpsCard::Build(const Ref<HudPlaces>& hud)
{
    const auto click = [] {
        if (ZelkW5GuildUi::Instance)
            ZelkW5GuildUi::Instance->OpenTasks();
    };
    return Create<ZelkW5CorpsCard>(hud, {.name = "VeldranGorev",
                                         .heading = TalvorCorpsTexts::T("CARD"),
                                         .icon = TalvorTexts::Art("ikon_veldran_gorevi"),
                                         .lines = {{Th().txt}, {Th().txt}, {Th().txt2}},
                                         .click = click});
}

void ZelkW5CorpsCard::Tick(const ZelkTalvorCorps* module)
{
    // A module without Info, or one whose day is turning, counts as none, so LinesOf can rely on
    // Info.
    const ZelkTalvorCorps* const m = module && module->Info && module->Shows() && !module->DayTurning() ? module : nullptr;
    // Whatever the lines or the dot depend on has to be in this signature or raise Version, or the
    // card would keep its old text.
    if (!_drawn.Changed({m, m ? m->Version : 0, m ? m->SelfRole() : 0, m && m->WeekTurning()}))
        return;
    const std::vector<CardLine> lines = m ? LinesOf(*m) : std::vector<CardLine>();
    for (size_t i = 0; i < MostLines; i++) {
        LineLabel(i).SetText(i < lines.size() ? lines[i].Text : "");
        if (i < lines.size())
            LineLabel(i).SetColor(lines[i].Ink);
    }
    SetLines(int32_t(lines.size()));
    SetDot(m ? m->Pending() : 0);
}

}
