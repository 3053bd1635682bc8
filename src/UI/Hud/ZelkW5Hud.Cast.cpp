// The bar of mounting and gathering mirrors the legacy one, and stays a moment longer to tell of a failure.
#include "UI/Hud/ZelkW5Hud.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Canvas.h"
#include "Features/Travel/ZelkRide.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Hud/HudParts.h"
#include "UI/Kit/ZelkUiBar.h"
#include "UI/W5Kit/ZelkW5Bar.h"

namespace Zelk::UI {

using namespace HudParts;
using Game::ZelkRide;

// Three sources can put the cast bar on screen: a test text, a mount failure whose time isn't
// over, and the legacy bar being visible; UpdateCast takes text and value from the first that
// applies, in that order. OnMountFailed paints nothing itself. It leaves a deadline and a value
// for UpdateCast, and judges by _castWasMount and _mountSeenAt, which UpdateCast keeps.
int32_t ZelkW5Hud::CastSorting() { return Th().overlaySortingOrder - CastBelowOverlay; }

void ZelkW5Hud::UpdateCast()
{
    if (!_cast)
        return;
    const Ref<ZelkRide> ride = ZelkRide::Instance;
    // Subscribes anew only when the ride component has changed; without a ride, an empty
    // subscription takes the old one's place.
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
    // Not touched while just a test or a failure keeps the bar up; it is cleared once the bar is
    // hidden.
    if (legacy)
        _castWasMount = mounting;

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

void ZelkW5Hud::OnMountFailed()
{
    constexpr float recent = 1;
    const float now = Engine::Time::Unscaled();
    // A failure may come after the bar has gone and cleared _castWasMount, so mounting seen within
    // the last second counts too: seen at 10.0, a failure at 10.9 is shown, one at 11.2 isn't.
    if (!_castWasMount && now - _mountSeenAt > recent)
        return;
    _castFailUntil = now + MountFailShow;
    _castFailValue = _legacyCastBar ? _legacyCastBar->value : _castBar->Value;
}

// ---- for tests

bool ZelkW5Hud::CastShown() const { return IsOn(_cast); }
std::string ZelkW5Hud::CastText() const { return WrittenIn(_castText); }
Ref<Canvas> ZelkW5Hud::CastCanvas() const { return _cast ? _cast->Find<Canvas>() : nullptr; }

void ZelkW5Hud::TestCast(std::string_view text, float value)
{
    _testCastText = text;
    _testCastValue = value;
    UpdateCast();
}

void ZelkW5Hud::TestMountFail(float value)
{
    _castFailUntil = Engine::Time::Unscaled() + MountFailShow;
    _castFailValue = value;
    UpdateCast();
}

void ZelkW5Hud::TestMountFailLate(float value)
{
    // With the flag cleared, OnMountFailed can accept this failure by its time test alone.
    _castWasMount = false;
    _mountSeenAt = Engine::Time::Unscaled() - 0.1f;
    OnMountFailed();
    _castFailValue = value;
    UpdateCast();
}

}
