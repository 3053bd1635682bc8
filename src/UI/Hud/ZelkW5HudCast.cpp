/*
 * Shows the cast bar by copying the hidden legacy bar. BuildCast makes the new bar and looks up
 * the legacy parts once; UpdateCast then decides on each call whether to show a test text, a
 * failed mount or the legacy bar's state. A failure comes in through the ride's MountFailed event,
 * which OnMountFailed turns into an end time and a frozen value for UpdateCast to draw.
 */
#include "UI/Hud/ZelkW5HudCast.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Canvas.h"
#include "Features/Travel/ZelkRide.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Hud/HudParts.h"
#include "UI/Kit/ZelkUiBar.h"
#include "UI/W5Kit/ZelkW5Bar.h"
#include "UI/W5Kit/ZelkW5UiPost.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace HudParts;
using Game::ZelkRide;

// With an overlay order of 500 the bar gets 400 and so stays beneath the overlay.
int32_t ZelkW5HudCast::CastSorting() { return Th().overlaySortingOrder - CastBelowOverlay; }

Ref<Box> ZelkW5HudCast::BuildCast()
{
    const ZelkW5Theme& look = Th();
    const auto addEdge = [&](const Ref<Box>& box) {    // children lie over their parent: the ground follows the edge
        Img(Inset("Kenar", box, -1), look.goldLo)->MyNode().SetFirstSibling();
    };
    const Ref<Box> cast = Pinned("Dokum", _scaled, BottomCenter, {}, {look.castWidth, 32});
    const Ref<Canvas> canvas = cast->Add<Canvas>();
    canvas->SetSortingOrder(CastSorting());
    ZelkW5UiPost::Nested(canvas);
    // A negative inset grows outwards: the edge reaches 7 units beyond the bar and the ground 6,
    // which leaves a rim of one unit.
    Img(Inset("ZeminKenar", cast, -CastPlatePad - 1), look.goldLo);
    Img(Inset("Zemin", cast, -CastPlatePad), look.inkSolid);

    const Ref<Box> frame = TL("Cerceve", cast, 0, 0, 32, 32);
    Img(Stretch("Yuva", frame), Kit().slotBackground);
    addEdge(frame);
    Disc(Inset("SimgeZemin", frame, 4), look.inkSolid);
    Icon(Inset("Simge", frame, 6), Kit().iconFlame);
    _castText = Caption(cast, "Yazi", {40, -2, look.castWidth - 44, 16}, "", {.color = look.txt});
    const Ref<Box> bar = TL("Cubuk", cast, 40, 16, look.castWidth - 40, 12);
    Img(Stretch("Oluk", bar), look.inkSolid.WithAlpha(1));
    addEdge(bar);
    _castBar = ZelkW5Bar::Create(bar, ZelkW5Ui::White(), look.xp);
    cast->SetActive(false);
    _cast = cast;

    // The legacy bar is only hidden from view. UpdateCast goes on reading whether it is on, its
    // text and its value.
    if (const Ref<Node> legacy = _ui->canvas->MyNode().FindDeep("BinmeCubugu")) {
        _legacyCast = Box::Of(*legacy);
        _legacyCastText = legacy->FindBelow<Label>(true);
        _legacyCastBar = legacy->FindBelow<ZelkUiBar>(true);
        Hide(_legacyCast);
    }
    return cast;
}

void ZelkW5HudCast::UpdateCast()
{
    if (!_cast)
        return;
    const Ref<ZelkRide> ride = ZelkRide::Instance;
    // Subscribes anew only when the ride instance has changed. Assigning the subscription replaces
    // the former one, and without a ride an empty one takes its place.
    if (_rideHooked != Ref<Engine::Component>(ride)) {
        _rideHooked = ride;
        _mountFailed = ride ? ride->MountFailed.Subscribe([this](const auto&) { OnMountFailed(); }) : Base::Subscription();
    }

    const float now = Engine::Time::Unscaled();
    const bool testing = !_testCastText.empty(), failing = now < _castFailUntil, legacy = IsOn(_legacyCast);
    _cast->SetActive(testing || failing || legacy);
    if (!IsOn(_cast)) {
        _castWasMount = false;
        return;
    }
    const bool mounting = ride && ride->IsMounting;
    if (mounting)
        _mountSeenAt = now;
    // Changed only while the legacy bar is on, so the failure notice that outlasts it doesn't wipe
    // out what kind of cast it was.
    if (legacy)
        _castWasMount = mounting;

    // A test text goes before a failure, and a failure before the legacy state.
    if (testing) {
        _castText->SetText(_testCastText);
        _castBar->Set(_testCastValue);
    } else if (failing) {
        _castText->SetText(ZelkUiText::T("W5.HUD.MOUNT_FAIL"));
        _castBar->Set(_castFailValue);
    } else {
        _castText->SetText(mounting ? std::string_view() : WrittenIn(_legacyCastText));
        _castBar->Set(_legacyCastBar ? _legacyCastBar->value : 0);
    }
}

void ZelkW5HudCast::OnMountFailed()
{
    constexpr float recent = 1;
    const float now = Engine::Time::Unscaled();
    // A failure counts only if the bar last showed a mount or mounting was seen within a second.
    // Seen at 10.0, a failure at 10.8 is shown until 11.8; one at 11.5 is dropped once the bar has
    // gone.
    if (!_castWasMount && now - _mountSeenAt > recent)
        return;
    _castFailUntil = now + MountFailShow;
    // Freezes the fill where the cast broke off.
    _castFailValue = _legacyCastBar ? _legacyCastBar->value : _castBar->Value;
}

// ---- for tests

bool ZelkW5HudCast::CastShown() const { return IsOn(_cast); }
std::string ZelkW5HudCast::CastText() const { return WrittenIn(_castText); }
Ref<Canvas> ZelkW5HudCast::CastCanvas() const { return _cast ? _cast->Find<Canvas>() : nullptr; }

void ZelkW5HudCast::TestCast(std::string_view text, float value)
{
    _testCastText = text;
    _testCastValue = value;
    UpdateCast();
}

void ZelkW5HudCast::TestMountFail(float value)
{
    _castFailUntil = Engine::Time::Unscaled() + MountFailShow;
    _castFailValue = value;
    UpdateCast();
}

void ZelkW5HudCast::TestMountFailLate(float value)
{
    // Plays a failure that arrives after the bar has gone: 0.1 seconds is still recent enough for
    // OnMountFailed.
    _castWasMount = false;
    _mountSeenAt = Engine::Time::Unscaled() - 0.1f;
    OnMountFailed();
    // Set after OnMountFailed, which writes its own value here.
    _castFailValue = value;
    UpdateCast();
}

}
