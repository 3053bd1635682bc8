/*
 * Shows one weekly chest with its points, rewards and claim button. Create builds the parts once
 * and Fill repaints them from the latest info, so the cell decides nothing about progress itself.
 * A press only passes the chest's index to the given function; the look changes with the next
 * Fill. The remaining methods read back what is on screen, or press the button from code.
 */
#include "UI/Season/ZelkW5WeeklyChestCell.h"

#include "Features/Season/TalvorData.h"
#include "UI/Season/TalvorCorpsTexts.h"
#include "UI/Season/TalvorPieces.h"
#include "UI/Season/TalvorTaskTexts.h"

namespace Zelk::UI {

using namespace TalvorPieces;
using namespace Protocol::Game;
using TalvorTaskTexts::Num;

namespace {

constexpr float RewardSide = 34;

// From one reward's left edge to the next: 38, or 50 on mobile.
float RewardStep() { return RewardSide + (ZelkW5Mobil::On() ? 16 : 4); }    // counts are larger there

// Null for an index without a definition, so users of the result have to cope with a chest that
// has no known reward.
const Talvor::TalvorRewardDef* RewardOf(uint8_t index)
{
    const Talvor::TalvorWeeklyChestDef* const def = Talvor::TalvorData::Chest(index);
    return def ? &def->reward : nullptr;
}

}

Ref<ZelkW5WeeklyChestCell> ZelkW5WeeklyChestCell::Create(const Ref<Box>& parent, uint8_t index, float x, float y,
                                                         std::function<void(uint8_t)> claim)
{
    const ZelkW5Theme& look = Th();
    const Ref<Box> root = TL("Sandik" + std::to_string(index + 1), parent, x, y, W(), Hh);
    const Ref<ZelkW5WeeklyChestCell> cell = root->Add<ZelkW5WeeklyChestCell>();
    cell->Rect = root;
    cell->Index = index;
    cell->_back = Img(root, look.inkSolid.WithAlpha(0.55f));
    cell->_frame = ZelkW5Ui::Edges(root, look.goldLo, 1, {"KenarUst", "KenarAlt", "KenarSol", "KenarSag"});
    // The index counts from 0, while art, names and tips count from 1.
    cell->_chest = Icon(Area(root, "Sandik", {(W() - 52) / 2, 3, 52, 52}), TalvorCorpsTexts::Chest(index + 1, /*open*/ false));
    // Points is known only after Fill, so the tip is handed over as a function and not as finished
    // text.
    Explain(cell->_chest, [cell] { return cell->Tip(); });
    cell->_tick = TickPlace(Area(root, "TikYer", {W() - 36, 30, 22, 22}), 18);
    cell->_name = Caption(root, "Ad", {0, 56, W(), 18}, "", {.color = look.gold, .align = Align::Midline, .spacing = 1});
    cell->_cells = ZelkW5RewardCell::CreateThree(root, "Odul", 0, 75, RewardSide, RewardStep());
    cell->_btn = PrimaryButton(root, "Al", TalvorTaskTexts::T("CLAIM"), {(W() - ButtonWidth) / 2, 112}, [claim, index] {
        // An empty function is allowed; the button then does nothing.
        if (claim)
            claim(index);
    });
    cell->_state = Caption(root, "Durum", {0, 112, W(), 28}, "", {.color = look.txt2, .align = Align::Midline});
    return cell;
}

void ZelkW5WeeklyChestCell::Fill(const TalvorWeeklyChestInfo& info, int32_t weeklyPoints, bool claiming, bool anyClaiming,
                                 bool weekTurning)
{
    const ZelkW5Theme& look = Th();
    State = info.State;
    Points = info.Points;
    const bool ready = State == TalvorTaskState::Claimable, claimed = State == TalvorTaskState::Claimed;
    // A chest that is neither ready nor claimed is locked and drawn dark.
    const float light = ready || claimed ? 1 : 0.42f;
    SetDrawn(_chest, TalvorCorpsTexts::Chest(Index + 1, claimed));
    _chest->SetColor({light, light, light, ready ? 1 : 0.8f});
    Write(_name, Up(TalvorTaskTexts::T("CH_PTS", Num(Points))), ready ? look.goldHi : claimed ? look.jade : look.gold);

    // The last reward has no gap after it, so one gap is taken off: two rewards take 2 * 38 - 4 =
    // 72. The row is then centred by the number of rewards in use, not by the three cells that
    // exist.
    const float rowWidth = float(ZelkW5RewardCell::Fill(_cells, RewardOf(Index))) * RewardStep() - (RewardStep() - RewardSide);
    for (size_t i = 0; i < _cells.size(); i++)
        SetX(_cells[i]->Rect(), (W() - rowWidth) / 2 + RewardStep() * float(i));

    // The button stays in view while this chest is being claimed, but can't be pressed then. A
    // claim on another chest or the turn of the week also blocks it without hiding it.
    const bool offered = ready || claiming, usable = ready && !claiming && !anyClaiming && !weekTurning;
    SetButton(_btn, {.shown = offered, .usable = usable, .text = TalvorTaskTexts::T(claiming ? "CLAIMING" : "CLAIM")});
    // Shares its place with the button, so it is emptied whenever the button is offered. A locked
    // chest tells the points still missing: 300 needed with 120 earned gives 180. The floor of 0
    // covers points that suffice before the state has caught up.
    WriteOrHide(_state,
                offered   ? ""
                : claimed ? TalvorTaskTexts::T("CLAIMED")
                          : TalvorTaskTexts::T("CH_LOCKED", Num(std::max(0, Points - weeklyPoints))),
                claimed ? look.jade : look.txt2);
    // The highlight follows usable and not ready, so a chest glows only while a press would be
    // accepted.
    for (const Ref<Image>& edge : _frame)
        edge->SetColor(usable ? look.goldHi : (claimed ? look.jade : look.goldLo).WithAlpha(0.45f));
    _back->SetColor(usable ? look.gold.WithAlpha(0.16f) : look.inkSolid.WithAlpha(0.55f));
    _tick->SetActive(claimed);
}

std::string ZelkW5WeeklyChestCell::Tip() const
{
    const std::string reward = TalvorTaskTexts::RewardText(RewardOf(Index));
    // The second line is left out when there is no reward text.
    return TalvorTaskTexts::T("CH_TIP", Index + 1, Num(Points))
           + (reward.empty() ? "" : "\n" + TalvorTaskTexts::T("CH_TIP_REWARD", reward));
}

void ZelkW5WeeklyChestCell::Click() const { PressButton(_btn); }
bool ZelkW5WeeklyChestCell::ClaimOn() const { return IsUsable(_btn); }
bool ZelkW5WeeklyChestCell::ClaimShown() const { return IsOn(_btn); }
std::string ZelkW5WeeklyChestCell::ButtonText() const { return TextOf(_btn); }
std::string ZelkW5WeeklyChestCell::StateText() const { return TextOf(_state); }
std::string ZelkW5WeeklyChestCell::NameText() const { return TextOf(_name); }
bool ZelkW5WeeklyChestCell::Open() const
{
    // Compares the drawn sprite with the open art. The first check keeps a missing sprite from
    // matching missing art.
    return _chest->Sprite() && _chest->Sprite() == TalvorCorpsTexts::Chest(Index + 1, /*open*/ true);
}
bool ZelkW5WeeklyChestCell::TickShown() const { return IsOn(_tick); }

int32_t ZelkW5WeeklyChestCell::RewardCount() const
{
    // Counts the cells that are switched on, since all of them exist whatever the chest holds.
    return int32_t(std::ranges::count_if(_cells, [](const Ref<ZelkW5RewardCell>& cell) { return IsOn(cell->Rect()); }));
}

}
