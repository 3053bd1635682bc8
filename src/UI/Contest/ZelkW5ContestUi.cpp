/*
 * Builds the contest boxes and windows and keeps them in step with the arena and battlefield
 * modules. Update hides everything while there is no player, destroys the node once the owning UI
 * is gone, and otherwise runs RedrawAll. Two followers supply the modules and set the dirty flags
 * on their change events, so the shop and the report are refilled on demand, while the small boxes
 * are rewritten on each pass. Positions are settled last, the report's button before the boxes
 * that have to keep clear of it.
 */
#include "UI/Contest/ZelkW5ContestUi.h"

#include "Base/Guard.h"
#include "Base/Log.h"
#include "Engine/Core/Rects.h"
#include "Engine/Ui/Canvas.h"
#include "Features/Contest/ZelkArena.h"
#include "Features/Contest/ZelkBattlefield.h"
#include "Features/Running.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Contest/ContestTexts.h"
#include "UI/Hud/HudLook.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkVipBadge.h"
#include "UI/Season/ZelkW5LastStandUi.h"
#include "UI/Social/ZelkW5MailUi.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Scale.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace Contest;
using namespace ZelkW5Pieces;
namespace ZelkTexts = Game::ZelkTexts;

namespace {

void Write(const ZelkW5ContestUi::Lines& lines, const std::array<std::string, 3>& texts)
{
    for (size_t i = 0; i < lines.size(); i++)
        lines[i]->SetText(ZelkTexts::Format(texts[i]));
}

/// Of a box that is placed by its upper left corner; y counts downwards.
Engine::Rect Place(const Box& box) { return {box.Position().X, -box.Position().Y, box.Width(), box.Height()}; }

/// A share of a box, from its lower left corner, as a place below the upper left corner of `within`.
Vec2 PlaceIn(const Box& within, const Box& box, Vec2 share)
{
    // A share of {0, 1} is the upper left corner and {1, 0} the lower right one. The way through
    // screen coordinates allows the two boxes to have different parents, scales and cameras.
    const Vec2 screen =
        box.ToScreen({box.Area().X + box.Width() * share.X, box.Area().Y + box.Height() * share.Y}, box.CanvasCamera());
    const Vec2 local = within.FromScreen(screen, within.CanvasCamera()).value_or(Vec2());
    // Turns a y that grows upwards into a distance from the top edge: with an area from -540, a
    // height of 1080 and a local y of 500, the result is -540 + 1080 - 500 = 40.
    return {local.X - within.Area().X, within.Area().Y + within.Height() - local.Y};
}

/// Moves it below a piece of the HUD that it would cover.
Engine::Rect ClearOf(const Ref<Box>& piece, Engine::Rect at, const Box& scaled)
{
    constexpr float Gap = 6;
    if (!piece)
        return at;
    const Vec2 corner = PlaceIn(scaled, *piece, {0, 1}), other = PlaceIn(scaled, *piece, {1, 0}), size = other - corner;
    // Only y changes, and only on an overlap: a piece that reaches from 10 down to 60 moves the
    // box to 66.
    if (Overlap(at, {corner.X, corner.Y, size.X, size.Y}))
        at.Y = other.Y + Gap;
    return at;
}

}

ZelkW5ContestUi::ZelkW5ContestUi()
    : _arena([this] { return _fixed ? _fixed->first : Systems::Running<ZelkArena>(); },
             [this](ZelkArena& arena) {
                 // Marked before the subscription, because no event announces what the arena
                 // already holds at that moment. The battlefield's follower does the same for the
                 // report.
                 _exDirty = true;
                 return arena.ExchangeChanged.Subscribe([this] { _exDirty = true; });
             }),
      _battlefield([this] { return _fixed ? _fixed->second : Systems::Running<ZelkBattlefield>(); },
                   [this](ZelkBattlefield& field) {
                       _repDirty = true;
                       return field.ReportChanged.Subscribe([this] { _repDirty = true; });
                   })
{}

bool ZelkW5ContestUi::Active() { return !HudLook::Legacy(); }

Ref<ZelkW5ContestUi> ZelkW5ContestUi::Build(const Ref<ZelkGameUi>& ui)
{
    const Ref<Box> scaled = ZelkW5Scale::Root("W5Yarisma", &ui->canvas->Box());
    ZelkW5Front::Raise(&scaled->Parent()->MyNode(), ui);
    Instance = scaled->Parent()->Add<ZelkW5ContestUi>();
    ContestTexts::Furnish(*Instance, scaled->Parent(), ui, scaled);
    return Instance;
}

// Builds on a box that the caller supplies, without creating a scaled root or raising it to the
// front as Build does.
Ref<ZelkW5ContestUi> ZelkW5ContestUi::BuildOn(const Ref<Box>& root, const Ref<ZelkGameUi>& ui)
{
    Instance = root->Add<ZelkW5ContestUi>();
    ContestTexts::Furnish(*Instance, root, ui);
    return Instance;
}

void ZelkW5ContestUi::Build()
{
    using Self = ZelkW5ContestUi;
    for (const auto build : {&Self::BuildWait, &Self::BuildTip, &Self::BuildExchange, &Self::BuildReport, &Self::BuildRankButton})
        Base::Guard::Run("ZelkW5ContestUi.Build", [&] { (this->*build)(); });    // one that fails costs no other
    // Escape takes the same way as the other closings, through CloseExchange and CloseReport, so
    // that the module learns of it and does not reopen the window.
    ContestTexts::CloseOnEscape(ExchangeRect, [this] { CloseExchange(); }, _exAt);
    ContestTexts::CloseOnEscape(ReportRect, [this] { CloseReport(); }, _repAt);
    KeepDressed();
    Base::Log::Info("[W5-YARISMA] J76 kuruldu (Ejder-Kaplan bekleme / onay / maç kutusu, Onur Puanı Mağazası, Savaş Meydanı "
                    "Durumu + düğmesi)");
}

// Once the pair is set, both lookups use it even where a pointer is null, which then means that
// there is no such module. The pointers are not owned and must outlive their use here.
void ZelkW5ContestUi::UseModules(ZelkArena* a, ZelkBattlefield* b) { _fixed.emplace(a, b); }

void ZelkW5ContestUi::Update()
{
    // Fixed modules are drawn even without a client or a player.
    if (_fixed || (Ui && Ui->client && Ui->client->Self))
        return RedrawAll();
    if (!Ui)
        return MyNode().Destroy();
    // The modules are not told of this hiding. If one still has its window open when the player is
    // back, the comparisons in RedrawAll show it again.
    _confirm.Withdraw();
    for (const Ref<Box>& box : {WaitRect, TipRect, ExchangeRect, ReportRect, RankButtonRect})
        SetShown(box, false);
}

void ZelkW5ContestUi::RedrawAll()
{
    const ZelkArena* arena = _arena.Now();
    const ZelkBattlefield* field = _battlefield.Now();
    ShowWaitLines(WaitRect, _waitLines, arena);
    SyncConfirm();
    ShowTipLines(TipRect, _tipLines, arena);
    // The dirty flag alone would miss a window that was hidden without an event, as Update does,
    // so the shown state is compared with the arena's as well.
    if (_exDirty || (arena && arena->ExchangeOpen) != ExchangeOpen())
        RedrawExchange();
    // A report that is open and unchanged still needs RefreshTime on each pass, since the time
    // left runs on without any event.
    if (_repDirty || (field && field->ReportOpen) != ReportOpen())
        RedrawReport();
    else if (ReportOpen())
        RefreshTime();

    // The hook comes first. Fixed modules count as being in the battlefield's scene, because there
    // may be no client to ask; the last case relies on the check of Ui->client in Update.
    SetShown(RankButtonRect, OffersReport(field, SceneHook ? SceneHook()
                                                 : _fixed  ? ZelkBattlefield::Scene
                                                           : Ui->client->SceneId));
    // The button gets its place before the boxes below, because ClearOfRankButton measures against
    // it.
    if (RankButtonShown())
        PlaceRankButton();
    if (WaitOpen())
        ClearOfRankButton(WaitRect);
    // A tip box that the player has dragged stays where it was put.
    if (TipOpen() && !_tipDrag->Moved)
        ClearOfRankButton(TipRect);
}

void ZelkW5ContestUi::Raise(const Ref<Box>& window)
{
    window->SetActive(true);
    ZelkW5Front::ToTop(&window->MyNode());
}

// ---- the arena's boxes

void ZelkW5ContestUi::ShowWaitLines(const Ref<Box>& box, const Lines& lines, const ZelkArena* arena)
{
    SetShown(box, arena && arena->WaitBoxOpen);
    // A box can be shown only with an arena, by the condition above, which is why the pointer is
    // used here without a further test.
    if (IsShown(box))
        Write(lines, {arena->WaitLine1(), arena->WaitLine2(), arena->WaitLine3()});
}

void ZelkW5ContestUi::ShowTipLines(const Ref<Box>& box, const Lines& lines, const ZelkArena* arena)
{
    SetShown(box, arena && arena->InMatch);
    if (IsShown(box))
        Write(lines, {arena->TipLine1(), arena->TipLine2(), arena->TipLine3()});
}

std::string ZelkW5ContestUi::LinesText(const Ref<Box>& box, const Lines& lines)
{
    return IsShown(box) ? Base::Format("{0} | {1} | {2}", TextOf(lines[0]), TextOf(lines[1]), TextOf(lines[2])) : "";
}

void ZelkW5ContestUi::WaitClicked()
{
    if (ZelkArena* arena = _arena.Now())
        ZelkNotice::Tell("arena", arena->WaitBoxClick());
}

void ZelkW5ContestUi::WaitBoxForTest(bool on)
{
    // This lasts only until the next RedrawAll, which sets the box by the arena's WaitBoxOpen
    // again.
    SetShown(WaitRect, on);
    if (WaitOpen())
        ClearOfRankButton(WaitRect);
}

// Keeps one question in step with the arena's ConfirmOpen. Each pass either withdraws it, leaves
// an open one alone, cancels on behalf of one that vanished, or asks anew; _confirmAsked tells the
// last two cases apart.
void ZelkW5ContestUi::SyncConfirm()
{
    ZelkArena* arena = _arena.Now();
    if (!arena || !arena->ConfirmOpen) {
        _confirm.Withdraw();    // also from the queue
        _confirmAsked = false;
        return;
    }
    if (_confirm.Open())
        return;
    // The flag is still set although nothing is open, so neither button was pressed, and that
    // counts as a no. The exchange clears it, so the cancel is sent once for each question.
    if (std::exchange(_confirmAsked, false))    // it has gone without an answer
        return arena->ConfirmCancel();

    // Builds the handler for one button. The answer may come late, so it checks again that this
    // window, the arena and its open confirmation still exist. The flag is cleared before the
    // call; otherwise SyncConfirm could take the answered question for an abandoned one and cancel
    // it.
    const auto answer = [self = Ref(this)](void (ZelkArena::*how)()) {
        return [self, how] {
            if (ZelkArena* asking = self ? self->_arena.Now() : nullptr; asking && asking->ConfirmOpen) {
                self->_confirmAsked = false;
                (asking->*how)();
            }
        };
    };
    _confirmAsked = true;
    _confirmMessage = ZelkTexts::Format(arena->ConfirmText());
    _confirm =
        ZelkW5Modal::Show(Scaled, ZelkW5Modal::YesOrNo(_confirmMessage, {ZelkUiText::T("W5.ASK.YES"), ZelkUiText::T("W5.ASK.NO")},
                                                       answer(&ZelkArena::ConfirmOk), answer(&ZelkArena::ConfirmCancel)));
}

/// The badge of privileges hangs beside the radar, too.
Ref<Box> ZelkW5ContestUi::Badge() const
{
    const Ref<Box> badge = Ui && Ui->Vip ? Ui->Vip->Rect : nullptr;
    // A hidden badge counts as none, so ClearOf leaves the place as it is.
    return IsShown(badge) ? badge : nullptr;
}

void ZelkW5ContestUi::ClearOfRankButton(const Ref<Box>& box)
{
    constexpr float Gap = 6;
    // The search starts at the top edge, two thirds of the way across the root; the steps below
    // push the box left or down from there.
    const Vec2 spot = PlaceIn(*Scaled, *Root, {2.0f / 3, 1});
    const float top = ZelkW5Mobil::On() ? 3 : WaitTop;    // above the target's frame
    Engine::Rect at{spot.X, spot.Y + top, box->Width(), box->Height()};
    if (const Ref<HudPlaces> hud = HudPlaces::Instance; hud && IsShown(hud->RadarRect())) {
        // The box must end 6 short of the radar: with the radar's left edge at 1500 and a width of
        // 200, x is at most 1500 - 6 - 200 = 1294. The pieces after it are then checked in turn,
        // each from the place that the one before left.
        at.X = std::min(at.X, PlaceIn(*Scaled, *hud->RadarRect(), {0, 1}).X - Gap - at.Width);    // a phone's is larger
        at = ClearOf(Badge(), at, *Scaled);
        if (const auto& mail = ZelkW5MailUi::Instance; mail && mail->TipShown())
            at = ClearOf(mail->TipRect(), at, *Scaled);
        at = ClearOf(hud->TargetRect(), at, *Scaled);    // also while it is hidden
    } else {
        at = ClearOf(Badge(), at, *Scaled);
    }
    if (RankButtonShown() && Overlap(at, Place(*RankButtonRect)))
        at.Y = Place(*RankButtonRect).Y + RankButtonRect->Height() + Gap;
    // Position counts y upwards, hence the minus. A box that is already in place is not moved
    // again.
    if (box->Position() == Vec2{at.X, -at.Y})
        return;
    ZelkW5Ui::PlaceTL(box, at.X, at.Y);
    ZelkW5WindowDrag::KeepInside(box);
}

// ---- the report's button

bool ZelkW5ContestUi::OffersReport(const ZelkBattlefield* field, int32_t scene)
{
    // While the last-stand window is visible the button is not offered, even in the right scene.
    const bool lastStand = ZelkW5LastStandUi::Instance && ZelkW5LastStandUi::Instance->Visible();
    return field && field->RankingButton && scene == ZelkBattlefield::Scene && !lastStand;
}

void ZelkW5ContestUi::PlaceRankButton()
{
    constexpr float Gap = 8, LeastTop = 4;
    Vec2 upperRight{1620, 8};
    if (const Ref<Box> radar = HudPlaces::Instance ? HudPlaces::Instance->RadarRect() : nullptr; IsShown(radar)) {
        const Vec2 corner = PlaceIn(*Scaled, *radar, {0, 1});
        // This point is the button's upper right corner, so its width is taken off below: a radar
        // edge at 1600 and a width of 40 give x = 1600 - 8 - 40 = 1552. A radar at the very top
        // still leaves the button at 4.
        upperRight = {corner.X - Gap, std::max(corner.Y, LeastTop)};
    }
    const float width = RankButtonRect->Width();
    const Engine::Rect at = ClearOf(Badge(), {upperRight.X - width, upperRight.Y, width, RankButtonRect->Height()}, *Scaled);
    ZelkW5Ui::PlaceTL(RankButtonRect, at.X, at.Y);
}

bool ZelkW5ContestUi::WaitOverlapsRankButton() const
{
    return WaitOpen() && RankButtonShown() && Overlap(Place(*WaitRect), Place(*RankButtonRect));
}

void ZelkW5ContestUi::RankClicked()
{
    ZelkBattlefield* field = _battlefield.Now();
    if (!field)
        return;
    // A click never closes the report: it opens a closed one, and for an open one it asks for new
    // data and brings the window to the front.
    if (!field->ReportOpen)
        return field->ShowReport(true);
    field->QueryReport(/*force*/ false);
    if (ReportOpen())
        Raise(ReportRect);
}

}
