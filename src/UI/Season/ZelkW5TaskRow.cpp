/*
 * Builds one row of the task board and refills it for whichever task the panel gives it. Create
 * makes the parts once; Fill then changes only texts, colours and visibility, which lets a row
 * pass from one task to another. Fill also stores the task's id, its points and the mode of the
 * main button. The click handlers and the points tip read these stored values when they run, so
 * they follow the latest Fill.
 */
#include "UI/Season/ZelkW5TaskRow.h"

#include "Features/Season/TalvorData.h"
#include "Features/Season/ZelkTalvorSeason.h"
#include "Features/Season/ZelkTalvorTasks.h"
#include "UI/Hud/HudParts.h"
#include "UI/Season/TalvorPieces.h"
#include "UI/Season/TalvorPlatTexts.h"
#include "UI/Season/TalvorTaskTexts.h"
#include "UI/Season/ZelkW5TalvorPlatUi.h"

namespace Zelk::UI {

using namespace TalvorPieces;
using namespace Talvor;
using namespace Protocol::Game;

namespace {

// Gives 0 when there is no season or it has no Plat part; CanReroll relies on that.
int32_t RerollsLeft()
{
    const ZelkTalvorSeason* const season = ZelkTalvorSeason::Get();
    return season && season->Plat ? season->Plat->RerollsLeft : 0;
}

}

Ref<ZelkW5TaskRow> ZelkW5TaskRow::Create(const Ref<Box>& parent, size_t index, float width, Action claim, Action go)
{
    const ZelkW5Theme& look = Th();
    const Ref<Box> root = TL("Gorev" + std::to_string(index), parent, 0, 0, width, H);
    const Ref<ZelkW5TaskRow> row = root->Add<ZelkW5TaskRow>();
    // BuildPoints and BuildReroll attach their parts to Rect, so it must be set before they run.
    row->Rect = root;
    row->_claim = std::move(claim);
    row->_go = std::move(go);
    row->glow = Img(Stretch("Isik", root), look.gold.WithAlpha(0.1f));
    Plate(root, 0.82f, "UstCizgi");

    row->icon = ArtIcon(Area(root, "Simge", {10, 8, 44, 44}), "");
    row->title = Caption(root, "Ad", {66, 4, 380, 22}, "", {.size = 15, .color = look.goldHi, .spacing = 1});
    row->desc = Caption(root, "Aciklama", {66, 24, 380, 16}, "", {.size = 12, .color = look.txt2, .cut = true});
    row->bar = GoldBar(Area(root, "Cubuk", {66, 44, 250, 9}));
    row->prog = Caption(Area(root, "Ilerleme", {324, 39, 110, 18}), "", {.color = look.txt});    // small below a long text
    row->cells = ZelkW5RewardCell::CreateThree(root, "Odul", 452, 8, Cell, 52);
    row->BuildPoints();

    // The right-hand parts are placed from the row's right edge: at width 900 the button starts at
    // 790, the tick's place at 760 and the re-roll button at 686.
    const float x = width - 110;
    row->button = PrimaryButton(root, "Dugme", TalvorTaskTexts::T("CLAIM"), {x, 16}, [row] { row->Click(); });
    row->state = Caption(root, "Durum", {x - 4, 19, 104, 22}, "", {.color = look.txt2, .align = Align::Midline});
    row->tick = TickPlace(Area(root, "TikYer", {x - 30, 19, 22, 22}), 18);
    row->BuildReroll(x - 104);
    return row;
}

void ZelkW5TaskRow::BuildPoints()
{
    const ZelkW5Theme& look = Th();
    pts = Area(Rect, "Puan", {618, 17, 104, 26});
    _ptsBg = Img(pts, HudParts::Pill(), look.goldLo.WithAlpha(0.55f), 1);
    // This dark pill lies 1.5 inside the one before, leaving a thin ring of it visible. Fill
    // recolours only that outer pill, so the ring alone shows whether the task is claimed.
    Img(Inset("Ic", pts, 1.5f), HudParts::Pill(), look.inkSolid.WithAlpha(0.92f), 1);
    ptsText = Caption(Stretch("Yazi", pts, 6, 0, 6, 1), "", {.color = look.goldHi, .bold = true, .align = Align::Midline});
    Explain(_ptsBg, [this] { return TalvorTaskTexts::T("PTS_TIP", _ptsN); });
    pts->SetActive(false);
}

void ZelkW5TaskRow::BuildReroll(float x)
{
    reroll =
        GhostButton(Rect, "PlatYenile", Up(TalvorPlatTexts::T("REROLL")), {x, 16}, [this] { ZelkW5TalvorPlatUi::Reroll(Id); });
    Box& label = reroll->label->Box();
    // Only the label's left edge moves, to make room for the icon; its other offsets are kept.
    label.SetOffsets({26, label.OffsetMin().Y}, label.OffsetMax());
    ArtIcon(Square("Simge", reroll->Rect(), 22, {15, 0}, MiddleLeft), "plat_yenileme");
    ZelkW5HoverTip::On(reroll->Rect(), [] { return TalvorPlatTexts::T("REROLL_TIP", RerollsLeft()); });
    reroll->Rect()->SetActive(false);
}

bool ZelkW5TaskRow::CanReroll()
{
    const ZelkTalvorTasks* const tasks = ZelkTalvorTasks::Get();
    // The order matters: a count above 0 proves that the season exists, so its pointer can be used
    // right after without a check. A missing task model does not block a re-roll.
    return RerollsLeft() > 0 && ZelkTalvorSeason::Get()->PlatActive() && !(tasks && tasks->RerollBusy())
           && !ZelkW5TalvorPlatUi::RerollRefreshing;
}

void ZelkW5TaskRow::Fill(const TalvorTaskInfo& t, bool claiming, bool weekly)
{
    const ZelkW5Theme& look = Th();
    const bool complete = t.State == TalvorTaskState::Claimable, claimed = t.State == TalvorTaskState::Claimed;
    Id = t.Id;
    _ptsN = TalvorData::Points(t.Id, t.Period);
    // The panel passes whether the board has a weekly part, not which tab is open, so daily rows
    // show their points as well.
    pts->SetActive(weekly);
    Write(ptsText, TalvorTaskTexts::T("PTS", _ptsN), claimed ? look.txt2 : look.goldHi);
    _ptsBg->SetColor(claimed ? look.goldLo.WithAlpha(0.3f) : look.gold.WithAlpha(0.75f));

    SetDrawn(icon, TalvorTaskTexts::Icon(t));
    icon->SetAlpha(claimed ? 0.55f : 1);
    Write(title, TalvorTaskTexts::Name(t), claimed ? look.txt2 : look.goldHi);
    desc->SetText(TalvorTaskTexts::Desc(t));
    SetBar(bar, TalvorTaskRules::Fill(t), claimed ? look.jade : complete ? look.goldHi : look.gold);
    Write(prog, TalvorTaskTexts::Progress(t), claimed ? look.jade : complete ? look.goldHi : look.txt);
    const TalvorTaskDef* const def = TalvorData::Task(t.Id);
    ZelkW5RewardCell::Fill(cells, def ? &def->reward : nullptr);
    glow->SetEnabled(complete);

    // Click reads this same flag, so the caption and the action stay in step. While a claim is
    // under way the caption is CLAIMING in either mode, and the button cannot be used.
    _goMode = TalvorTaskTexts::HasGo(t);
    SetButton(button, {.shown = complete || _goMode,
                       .usable = !claiming,
                       .text = TalvorTaskTexts::T(claiming  ? "CLAIMING"
                                                  : _goMode ? "GO"
                                                            : "CLAIM")});
    // The state text shares its place with the button, so it stays empty when the button is shown
    // and the task is not claimed. An open task with nowhere to go gets ST_PROGRESS instead of a
    // button.
    Write(state,
          claimed               ? TalvorTaskTexts::T("CLAIMED")
          : complete || _goMode ? ""
                                : TalvorTaskTexts::T("ST_PROGRESS"),
          claimed ? look.jade : look.txt2);
    PlaceState(state, tick, button->Rect()->Position().X, 28, claimed);
    // CanReroll depends on more than the task itself, which is why the panel includes it in the
    // signature that triggers a refill.
    reroll->Rect()->SetActive(t.Period == TalvorTaskPeriod::Daily && t.State == TalvorTaskState::InProgress && CanReroll());
    reroll->button->SetInteractable(!claiming);
}

void ZelkW5TaskRow::Click()
{
    // Binding by reference avoids copying the handler, and an unset one makes the click do
    // nothing.
    if (const Action& action = _goMode ? _go : _claim)
        action(Id);
}

void ZelkW5TaskRow::ClickReroll() const
{
    // A hidden or disabled re-roll button is not pressed, so this does no more than the player
    // could.
    if (IsUsable(reroll))
        PressButton(reroll);
}

void ZelkW5TaskRow::ClickButton() const { PressButton(button); }
std::string ZelkW5TaskRow::PointsText() const { return IsOn(pts) ? ptsText->Text() : ""; }
std::string ZelkW5TaskRow::ButtonText() const { return TextOf(button); }
bool ZelkW5TaskRow::ButtonOn() const { return IsUsable(button); }
bool ZelkW5TaskRow::RerollShown() const { return IsOn(reroll); }

}
