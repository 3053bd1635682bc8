/*
 * Shows up to four running countdowns and one pinned row in a stack below the radar, and shifts
 * the tracker down to make room. Changes of the countdowns and of the pinned text only set a dirty
 * flag; the next Update rewrites the rows. The stack is placed on every Update, after the rows,
 * because its height depends on how many are showing. On phones it is placed differently and the
 * tracker stays put.
 */
#include "UI/Hud/ZelkW5CountdownTips.h"

#include <cmath>

#include "Base/Log.h"
#include "Features/Running.h"
#include "Game/Modules/ZelkCountdowns.h"
#include "Game/Texts/ZelkTexts.h"
#include "UI/Contest/ZelkW5ContestUi.h"
#include "UI/Hud/HudPart.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Pieces.h"

namespace Zelk::UI {

using namespace HudParts;
using Game::ZelkCountdowns;

namespace {

constexpr auto Countdowns = &Systems::Running<ZelkCountdowns>;
const UiPart countdownTipsPart = OnHud<ZelkW5CountdownTips>([](const Ref<HudPlaces>& hud) {
    // Nothing is built without a radar to stand below or without the countdowns.
    if (hud->RadarRect() && Countdowns())
        ZelkW5CountdownTips::Build(hud);
});

}

ZelkW5CountdownTips::ZelkW5CountdownTips()
    : _countdowns(Countdowns, [this](ZelkCountdowns& countdowns) {
          // Marks the rows dirty on taking up the countdowns, and again at each change they
          // report. Several changes before an Update cost one refresh.
          _dirty = true;
          return countdowns.Changed.Subscribe([this] { _dirty = true; });
      })
{}

Ref<ZelkW5CountdownTips> ZelkW5CountdownTips::Build(const Ref<HudPlaces>& hud)
{
    const Ref<Box> stack = ZelkW5Ui::TR("W5GeriSayim", hud->RadarRect()->Parent(), 0, 0, 10, 10);
    // Stack and _k have to be set before the first MakeRow, which takes parent and sizes from
    // them.
    const Ref<ZelkW5CountdownTips> tips = Instance = stack->Add<ZelkW5CountdownTips>();
    tips->Stack = stack;
    tips->_hud = hud;
    // For example, a radar 276 wide gives 1.2 and rows 63.6 high instead of 53.
    tips->_k = Th().radarWidth / 230;
    for (size_t i = 0; i < tips->Rows.size(); i++)
        tips->Rows[i] = tips->MakeRow(Base::Format("Ipucu{0}", i));
    tips->Pin = tips->MakeRow("KusatmaGeriSayim");
    // Fills and places the stack at once, and lets MoveTracker note where the tracker stands
    // before it is shifted.
    tips->Update();
    Base::Log::Info("[W5-GERISAYIM] kuruldu ({0:0.#} × {1:0.#} ref px, radar altında)", tips->TipW(), tips->TipH());
    return tips;
}

ZelkW5CountdownTips::Row ZelkW5CountdownTips::MakeRow(std::string_view name) const
{
    const Ref<Box> box = FlatPlate(TL(name, Stack, 0, 0, TipW(), TipH()));
    const auto line = [&](const char* label, float y) {
        // Positions are in legacy units times _k; the 2 above and 2 below are extra room for the
        // text. At _k = 1 the first line spans 8 to 28 and the second 25 to 45, within a row of
        // 53.
        return Caption(TL(label, box, 12, y * _k - 2, TipW() - 24, 16 * _k + 4), "",
                       {.size = ZelkW5Mobil::Grown(Th().sizeSecondary), .cut = true});
    };
    const float apart = ZelkW5Mobil::On() ? 2 : 0;
    box->SetActive(false);
    return {box, line("label1", 10 - apart), line("label2", 27 + apart)};
}

float ZelkW5CountdownTips::TipW() const { return std::max(Th().radarWidth, 200 * _k); }
bool ZelkW5CountdownTips::PinShown() const { return IsOn(Pin.Rect); }
std::string ZelkW5CountdownTips::PinText() const
{
    return PinShown() ? ZelkW5Pieces::TextOf(Pin.Title) + " " + ZelkW5Pieces::TextOf(Pin.Time) : std::string();
}

int32_t ZelkW5CountdownTips::Shown() const
{
    return int32_t(std::ranges::count_if(Rows, [](const Row& row) { return IsOn(row.Rect); }));
}

void ZelkW5CountdownTips::SetPinned(std::string_view line1, std::string_view line2)
{
    // Copies both texts, so the caller's need not last; they show from the next Update.
    _pinned.emplace(line1, line2);
    _dirty = true;
}

void ZelkW5CountdownTips::ClearPinned()
{
    // Clearing when nothing is pinned causes no refresh, and a refresh already due is kept.
    _dirty |= _pinned.has_value();
    _pinned.reset();
}

void ZelkW5CountdownTips::Update()
{
    // The stack goes away together with the HUD it belongs to.
    if (!_hud)
        return MyNode().Destroy();
    const ZelkCountdowns* const countdowns = _countdowns.Now();
    // The flag is lowered before the refresh, so a change reported during it is kept for the next
    // Update.
    if (std::exchange(_dirty, false))
        Refresh(countdowns);
    const Box& radar = *_hud->RadarRect();
    // Counts the rows that Refresh has just switched on or off: two running and a pinned one make
    // 3 * 53 = 159 at _k = 1.
    const Vec2 below = radar.Position() - Vec2{0, radar.Height()}, size{TipW(), TipH() * float(Shown() + PinShown())};
    if (_hud->MobileMenuTop)
        StandBesidePad(below, size);
    else
        ZelkW5Ui::Place(Stack, TopRight, TopRight, below, size);
}

/// Phones have the pad below the radar, and where they are less wide, the arena's box beside both.
void ZelkW5CountdownTips::StandBesidePad(Vec2 corner, Vec2 size)
{
    constexpr float gap = 6;
    const Box& space = *Stack->Parent();
    // Takes the lower of the radar's edge and the waiting box's, y being upwards. Subtracting the
    // parent's top turns the value into an offset from it: a box ending at 300 under a top of 500
    // gives 300 - 6 - 500 = -206.
    if (const auto& contest = ZelkW5ContestUi::Instance; contest && contest->WaitOpen())
        corner.Y = std::min(corner.Y, RectIn(*contest->WaitRect, space).Y - gap - space.Area().Top());
    // Only the height is decided here; x stays as it is and is left to KeepClear.
    ZelkW5Ui::Place(Stack, TopRight, TopRight, {Stack->Position().X, corner.Y}, size);
    ZelkMobileHud::KeepClear(Stack, -corner.X);
}

void ZelkW5CountdownTips::Refresh(const ZelkCountdowns* countdowns)
{
    Pin.Rect->SetActive(_pinned.has_value());
    if (_pinned) {
        Pin.Title->SetText(_pinned->first);
        Pin.Time->SetText(_pinned->second);
    }
    // The pinned row keeps the top place, so the first running one starts one row lower.
    int32_t shown = _pinned ? 1 : 0;
    for (size_t i = 0; i < Rows.size(); i++) {
        // Countdowns beyond the number of rows are not shown, and without a source every running
        // row is hidden.
        const bool running = countdowns && i < countdowns->Items.size();
        Rows[i].Rect->SetActive(running);
        if (!running)
            continue;
        Rows[i].Rect->SetPosition({0, -TipH() * float(shown++)});
        Rows[i].Title->SetText(Game::ZelkTexts::Format(countdowns->Items[i].Title));
        Rows[i].Time->SetText(Game::ZelkTexts::Format(countdowns->TimeText(countdowns->Items[i])));
    }
    MoveTracker(shown);
}

void ZelkW5CountdownTips::MoveTracker(int32_t rows)
{
    const Ref<Box> tracker = _hud->TrackerRect();
    if (!tracker)
        return;
    // Noted once, before the first shift. Reading the position anew each time would add the shifts
    // up. With a base of -300 and two rows of 53 the tracker stands at -406, and with none it
    // returns to -300.
    if (std::isnan(TrackerBaseY))
        TrackerBaseY = tracker->Position().Y;
    if (!_hud->MobileMenuTop)    // on phones it stands on the other side
        tracker->SetPosition({tracker->Position().X, TrackerBaseY - TipH() * float(rows)});
}

}
