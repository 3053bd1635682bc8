/*
 * Builds and fills one day of the login calendar. Create makes the parts once, from the glow at
 * the bottom up to the texts, and Fill sets their content, colours and visibility for a given day.
 * Fill also stores Day and State, which the click handler reads, so a cell can be filled again for
 * another day without being rebuilt.
 */
#include "UI/Season/ZelkW5DayCell.h"

#include "Features/Season/TalvorData.h"
#include "UI/Hud/HudParts.h"
#include "UI/Season/TalvorPieces.h"
#include "UI/Season/TalvorTaskTexts.h"

namespace Zelk::UI {

using namespace TalvorPieces;
using namespace Talvor;

Ref<ZelkW5DayCell> ZelkW5DayCell::Create(const Ref<Box>& parent, std::string_view name, float x, float y, float w, float h,
                                         std::function<void(int32_t)> click)
{
    using ZelkW5Ui::BL;
    const ZelkW5Theme& look = Th();
    const Ref<Box> root = TL(name, parent, x, y, w, h);
    const Ref<ZelkW5DayCell> cell = root->Add<ZelkW5DayCell>();
    cell->Rect = root;
    cell->_glow =
        Img(Inset("Isik", root, -6), ZelkW5Ui::SoftShadow(), look.goldHi, 2);    // below the ground: it would drown the day
    const Ref<Image> ground = Img(Inset("Taban", root, 4), look.ink.WithAlpha(0.88f));
    ground->PointerTarget = true;
    cell->_frame = Img(Stretch("Cerceve", root), TalvorTaskTexts::Art9("gun_hucresi", 26), {}, 2.2f);
    // Without its art the frame stays off rather than being drawn as an image with no sprite.
    cell->_frame->SetEnabled(cell->_frame->Sprite() != nullptr);

    // The reward is a square bounded by both sides of the cell: 80 by 110 gives min(54, 64) = 54,
    // which starts at x 13.
    const float side = std::min(w - 26, h - 46);
    cell->Reward = ZelkW5RewardCell::Create(root, "Odul", (w - side) / 2, 24, side);
    cell->_ribbon = ZelkW5Pieces::Drawn(Area(root, "PlatSerit", {w - 34, 20, 30, 30}), TalvorTexts::Art("plat_seridi"));
    cell->_plat = ZelkW5RewardCell::Create(root, "Plat", w - 31, 23, 24);
    cell->_platTick = TickPlace(Square("PlatTik", root, 14, {w - 8, -50}, TopLeft), 11);
    cell->_platTick->SetActive(false);
    cell->_veil = Img(Inset("Ortu", root, 4), Color{0, 0, 0, 0.55f});
    cell->_tick = TickPlace(Square("TikYer", root, 34, {0, -2}), 30);
    cell->_tagGround = Img(BL("EtiketTaban", root, 8, 5, w - 16, 18), HudParts::Pill(), look.goldHi);
    cell->_tag = Caption(BL("Etiket", root, 4, 6, w - 8, 16), "", {.size = 11, .color = look.txt, .align = Align::Midline});
    cell->_tag->SetBold(true);
    cell->_day = Caption(root, "Gun", {4, 6, w - 8, 16}, "",
                         {.size = 12, .color = look.gold, .align = Align::Midline, .spacing = 1, .minSize = 9});

    cell->_button = root->Add<Button>();
    cell->_button->SetTransition(Selectable::Transition::None);
    cell->_button->SetTarget(ground);
    // Day and State are read when the click comes, not when the cell is made, so the last Fill
    // decides whether it counts and which day it reports.
    cell->_button->Clicked.Add([cell, click] {
        if (click && cell->State == TalvorDayState::Today)
            click(cell->Day);
    });
    return cell;
}

void ZelkW5DayCell::Fill(int32_t day, const TalvorLoginInfo* calendar, bool claiming)
{
    const ZelkW5Theme& look = Th();
    Day = day;
    // The free track alone decides State, and with it the click; the pass track is asked below
    // just for its small tick.
    State = TalvorTaskRules::DayState(calendar, day, /*plat*/ false);
    const bool today = State == TalvorDayState::Today, claimed = State == TalvorDayState::Claimed,
               missed = State == TalvorDayState::Missed;
    const bool past = claimed || missed, pass = calendar && calendar->Plat;

    const TalvorLoginDayDef* const def = TalvorData::Day(day);
    Reward->Set(ZelkW5RewardCell::Main(def ? &def->free : nullptr));
    // With the pass the reward moves to the left edge to make room for the second one; otherwise
    // it is centred, at 13 for a reward of 54 in a cell of 80.
    SetX(Reward->Rect(), pass ? 6 : (Rect->Width() - Reward->Rect()->Width()) / 2);
    // Without the pass its reward is set from null, even if the day defines one.
    _plat->Set(ZelkW5RewardCell::Main(def && pass ? &def->plat : nullptr));
    _ribbon->Box().SetActive(pass);
    _platTick->SetActive(TalvorTaskRules::DayState(calendar, day, /*plat*/ true) == TalvorDayState::Claimed);

    // Today is fully lit, days to come are a little dimmed and past days the most.
    const float light = today ? 1 : past ? 0.55f : 0.8f;
    _frame->SetColor({light, light, light, 1});
    _glow->SetEnabled(today);
    _glow->SetAlpha(today ? 0.9f : 0);
    _veil->SetEnabled(past);
    // A missed day gets a denser veil than a claimed one, which also has the tick.
    _veil->SetColor(missed ? Color{0.06f, 0.06f, 0.06f, 0.72f} : Color{0, 0, 0, 0.5f});
    _tick->SetActive(claimed);
    Write(_day, Up(TalvorTaskTexts::T("CAL_DAY", day)), today ? look.goldHi : past ? look.gold.WithAlpha(0.75f) : look.gold);
    _tagGround->SetEnabled(today);
    // A claim under way changes only today's tag; days to come have an empty tag, which is hidden.
    if (today)
        WriteOrHide(_tag, TalvorTaskTexts::T(claiming ? "CLAIMING" : "CAL_TODAY"), look.inkSolid);
    else
        WriteOrHide(_tag, past ? TalvorTaskTexts::T(claimed ? "CAL_CLAIMED" : "CAL_MISSED") : "",
                    claimed ? look.jade : look.txt2);
}

// Raises the button's own event, so the check for today holds here as well.
void ZelkW5DayCell::Click() const { _button->Clicked.Raise(); }
std::string ZelkW5DayCell::Tag() const { return TextOf(_tag); }
bool ZelkW5DayCell::PlatShown() const { return IsOn(_plat->Rect()); }
bool ZelkW5DayCell::PlatTickShown() const { return IsOn(_platTick); }

}
