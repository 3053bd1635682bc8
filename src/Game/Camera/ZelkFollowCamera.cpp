/*
 * Turns the wishes of the player and of the follow mode into yaw, pitch and distance, and from
 * these sets the camera's node on a line out of its target. In a step the wishes gather in
 * _curYaw, _curPitch and _curZoom, TakeSteps smooths them into the angles and the distance, and a
 * locked eye state then overrides these. Obstacles may change the distance before the node is
 * placed; what is seen through is sought after that, from where the node then stands. The shake is
 * static, so all cameras share it.
 */
#include "Game/Camera/ZelkFollowCamera.h"

#include "Base/Numbers.h"
#include "Base/Switch.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/Node.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/SunShadow.h"
#include "Game/Client/ZelkDeviceInput.h"
#include "Game/Client/ZelkFormulaCfg.h"
#include "Game/Map/ZelkCameraBoxes.h"
#include "Game/Settings/ZelkSettings.h"
#include "Game/Units/ZelkAvatar.h"
#include "UI/Settings/ZelkW5SettingsUi.h"

namespace Zelk::Game {

using Engine::Quat;
using Engine::Vec3;

namespace {

constexpr float Turn = 6.2831855f;
constexpr float FollowPitchRad = 0.25000098f, FollowPitchDeg = 14.324001f;    // that it settles to behind the character
constexpr float FollowDistance = 8;
constexpr float FollowMinDirRad = 0.2617994f;    // less is not worth a turn
constexpr float FollowYawSpeedMin = 0.04f, FollowYawSpeedMax = 0.1f, FollowYawSpeedAdd = 0.1f, FollowPitchSpeed = 0.2f;
constexpr float WaitToRevert = 1;    // seconds that the player's own turn of the camera holds

template <typename Read>
auto OrIfItFails(decltype(std::declval<Read>()()) otherwise, Read read)
{
    // Only Base::Error ends in the fallback; anything else that is thrown goes on to the caller.
    try {
        return read();
    } catch (const Base::Error&) {
        return otherwise;
    }
}

/// Moves on by a share of what was asked for.
void Smooth(float& step, float& asked, float share)
{
    // The asked amount is taken once and spread over frames, not over time: 1 with a share of 0.7
    // gives 0.7, then 0.21, then 0.063, together nearly 1. The cut at 0.0001 ends the tail, so
    // that callers can test for 0.
    constexpr float nothing = 0.0001f;
    step = (1 - share) * step + share * std::exchange(asked, 0);
    if (std::abs(step) < nothing)
        step = 0;
}

}

// ---- how it is to behave

int32_t ZelkFollowCamera::EyeState()
{
    const int32_t state = EyeStateOverride ? *EyeStateOverride : OrIfItFails(Eye3D, &UI::ZelkW5SettingsUi::GameEyeState);
    return state == Eye25D || state == Eye2D ? state : Eye3D;
}

const Base::Switch legacyCamera(ZelkFollowCamera::LegacyFlag, "the camera only turns and zooms");

bool ZelkFollowCamera::Legacy() { return LegacyOverride.value_or(legacyCamera.IsGiven()); }

bool ZelkFollowCamera::AutoFollowOption()
{
    return AutoFollowOverride ? *AutoFollowOverride
                              : OrIfItFails(true, [] { return Settings::ZelkSettings::GetBool(AutoFollowKey); });
}

float ZelkFollowCamera::MaxDistance()
{
    constexpr float usual = 23, least = 5, most = 45;
    const float distance = ZelkFormulaCfg::GetFloat("EyeDistanceMaxDis"_key, usual);
    // A value out of range is replaced by 23, not clamped: 50 gives 23, not 45.
    return distance >= least && distance <= most ? distance : usual;
}

float ZelkFollowCamera::MaxDist()
{
    if (maxDistance > 0)
        return maxDistance;
    // Read once and then kept, so a later change of the configured value does not reach this
    // camera.
    if (_maxDist <= 0)
        _maxDist = MaxDistance();
    return _maxDist;
}

// ---- the player's hands

void ZelkFollowCamera::Changed()
{
    ResetSpeed();
    _endChangeTime = _now + WaitToRevert;
}

void ZelkFollowCamera::YawEx(float radians)
{
    if (radians != 0)
        _curYaw = radians;
    Changed();
}

void ZelkFollowCamera::PitchEx(float radians)
{
    // Only what still fits below the limit is asked for: at 1.3 a wish of 0.2 becomes about 0.096.
    // At the limit nothing is left, but the wish still holds off the follow mode.
    const float step = std::clamp(PitchRad() + radians, -PitchLimitRad, PitchLimitRad) - PitchRad();
    if (step != 0)
        _curPitch = step;
    Changed();
}

void ZelkFollowCamera::ZoomEx(float metres)
{
    // Pulled in to 5 with 20 wanted, a zoom of -2 only lowers the wanted distance to 18; the
    // picture stays as it is.
    if (_lock && metres < 0 && distance < _saveDist + metres) {    // it is nearer than the player wants anyway
        _saveDist += metres;
        return;
    }
    if (metres < 0 || (metres > 0 && !_lock))
        _curZoom = metres;
    Changed();
}

void ZelkFollowCamera::ResetPitch()
{
    // What is left of a smoothed turn has to go too, or the pitch would drift away from the
    // default again.
    _curPitch = _dPitch = 0;
    pitch = DefaultPitchRad * Degrees;
}

void ZelkFollowCamera::TakeInput()
{
    if (!input || !target)
        return;
    const ZelkCameraDelta delta = input->GetCameraDelta();
    // Zeros are not passed on: even an empty wish calls Changed, and the follow mode would never
    // get its turn.
    if (delta.Yaw != 0)
        YawEx(delta.Yaw);
    if (delta.Pitch != 0)
        PitchEx(delta.Pitch);
    if (delta.Zoom != 0)
        ZoomEx(delta.Zoom);
}

// ---- behind a character that finds its way alone

void ZelkFollowCamera::AutoPathWalking(bool walking)
{
    if (!walking)
        SetEyeTypeFree();
    else if (!Legacy() && AutoFollowOption())
        SetEyeTypeFollow();
}

void ZelkFollowCamera::SetEyeTypeFollow()
{
    FollowMode = true;
    ResetSpeed();
}

void ZelkFollowCamera::SetEyeTypeFree()
{
    constexpr float tooNear = 1, near = 2;
    FollowMode = false;
    // _distAfter is set along with it, so Step does not take this for a change from outside and
    // the wanted distance stays.
    if (distance < tooNear)
        distance = _distAfter = near;
}

float ZelkFollowCamera::Norm(float a) { return std::clamp(a - std::floor(a / Turn) * Turn, 0.0f, Turn); }

float ZelkFollowCamera::NormEx(float a)
{
    // Gives the shorter way round: 3.5 becomes about -2.78.
    const float wrapped = Norm(a + Turn / 2);
    return wrapped < 0 ? -Turn / 2 : wrapped - Turn / 2;
}

void ZelkFollowCamera::FollowStep(float dt)
{
    const bool isDragged = middleHeld ? middleHeld() : dynamic_cast<ZelkDeviceInput*>(input.get()) && Engine::Input::MouseHeld(2);
    // A hand that holds still gives no delta, so the wait is renewed here for as long as the
    // button is down.
    if (isDragged)
        _endChangeTime = _now + WaitToRevert;
    if (_now < _endChangeTime || !target)
        return;
    const float facing = PlayerDirRad();
    if (PitchRad() == FollowPitchRad && distance == FollowDistance && yaw * Radians == facing)
        return;
    TurnBehind(NormEx(facing - yaw * Radians), dt);

    const float rise = NormEx(FollowPitchRad - PitchRad()), step = dt * FollowPitchSpeed;
    if (step < std::abs(rise))
        _curPitch = std::copysign(step, rise);
    else
        pitch = FollowPitchDeg;
}

void ZelkFollowCamera::TurnBehind(float byRadians, float dt)
{
    // A turn starts only when the camera is more than 0.26 off, but then runs until it is right
    // behind. Without this memory in _roundType it would stop at the threshold.
    if (_roundType != 0) {
        if (byRadians * float(_roundType) < 0) {    // the character has turned past it
            _roundType = 0;
            return;
        }
        _yawSpeed = std::min(_yawSpeed + dt * FollowYawSpeedAdd, FollowYawSpeedMax);
    } else {
        if (std::abs(byRadians) <= FollowMinDirRad)
            return;
        _yawSpeed = FollowYawSpeedMin;
        _roundType = byRadians > 0 ? 1 : -1;
    }
    const float step = _yawSpeed * dt;
    if (step < std::abs(byRadians)) {
        _curYaw = std::copysign(step, byRadians);
    } else {
        _roundType = 0;
        yaw = Norm(PlayerDirRad()) * Degrees;
    }
}

// ---- a frame

void ZelkFollowCamera::LateUpdate() { Step(Engine::Time::Delta(), Engine::Time::Now()); }

void ZelkFollowCamera::Step(float dt, double now)
{
    _now = now;
    // Has to come before the input. The first time _distAfter is NaN, which equals nothing, so the
    // distance set at the start becomes the wanted one.
    if (_distAfter != distance)
        _saveDist = distance;
    // Before FollowStep, so that a wish of the player stops the follow mode in the same frame.
    TakeInput();
    const bool legacy = Legacy();
    if (FollowMode && !legacy)
        FollowStep(dt);
    TakeSteps(legacy);

    const int32_t eyeState = EyeState();
    if (eyeState == Eye2D) {
        yaw = 0;
        pitch = LockPitchDeg2D();
        distance = MaxDist();
    } else if (eyeState == Eye25D) {
        pitch = LockPitchDeg25D(distance);
    }
    if (target) {
        // Taken once: the height of this point depends on the distance, which CameraState may
        // change, and the eye is to stay on the line that was tested.
        const Vec3 look = Focus();
        if (!legacy && eyeState != Eye2D)
            CameraState(look);
        PlaceAt(look);
        if (!legacy)
            SeeThrough(look);
    }
    _distAfter = distance;
}

void ZelkFollowCamera::TakeSteps(bool legacy)
{
    constexpr float pitchLimit = 80;
    Smooth(_dYaw, _curYaw, 0.7f);
    Smooth(_dPitch, _curPitch, 0.5f);
    Smooth(_dZoom, _curZoom, 0.5f);
    yaw += _dYaw * Degrees;
    yaw = std::clamp(yaw - std::floor(yaw / 360) * 360, 0.0f, 360.0f);
    pitch = std::clamp(pitch + _dPitch * Degrees, -pitchLimit, pitchLimit);
    // Left alone without a zoom, since an obstacle may have pulled it nearer than minDistance.
    if (_dZoom != 0 || legacy)
        distance = std::max(std::min(distance + _dZoom, MaxDist()), minDistance);
    // On its way back at 12 with 20 wanted, a zoom out to 13 keeps the 20, while a zoom in to 11
    // makes 11 the wanted distance.
    if (_dZoom != 0)    // outwards it still goes back as far as it was
        _saveDist = _dZoom > 0 ? std::max(_saveDist, distance) : distance;
}

float ZelkFollowCamera::LockPitch(float share) { return share * MaxLockAngleDeg * 3.14159f / 180 * Degrees; }

float ZelkFollowCamera::LockPitchDeg25D(float far)
{
    constexpr float steepest = 25;    // metres
    // The further out, the steeper: 10 metres give 14 degrees, 25 give 35.
    return std::max(LockPitch(far / steepest), 0.0f);
}

void ZelkFollowCamera::SnapNow()
{
    if (!target)
        return;
    // Otherwise the next step would carry on with the old movement. Obstacles are not tested here,
    // only in Step.
    _curYaw = _curPitch = _curZoom = _dYaw = _dPitch = _dZoom = 0;
    Place();
}

Engine::Ref<ZelkAvatar> ZelkFollowCamera::Avatar()
{
    // A search that found nothing is repeated at the next call; one that succeeded holds until the
    // target changes.
    if (target && (_avatarOf != target || !_avatar)) {
        _avatarOf = target;
        _avatar = target->Find<ZelkAvatar>();
    }
    return target ? _avatar : nullptr;
}

float ZelkFollowCamera::PlayerDirRad()
{
    const Engine::Ref<ZelkAvatar> avatar = Avatar();
    return (avatar ? avatar->DirDeg() : target->WorldRotation().Yaw()) * Radians;
}

float ZelkFollowCamera::LookAtHeight()
{
    constexpr int32_t small = 2, smallest = 5;    // classes
    // The nearer the eye, the higher it looks: with a maximum of 23 it is 1.6 at 23 metres and
    // 1.87 at 11.5.
    const float height = (MaxDist() - distance) * 0.54f / MaxDist() + LookAtAlt + LookAtAlt;
    return height - (profession == small ? 0.3f : profession == smallest ? 0.4f : 0);
}

Vec3 ZelkFollowCamera::Focus()
{
    Vec3 p = target->WorldPosition();
    if (const Engine::Ref<ZelkAvatar> avatar = Legacy() ? nullptr : Avatar())
        p.Y += avatar->stanceSink - 0.8f * avatar->stanceArc;    // it doesn't jump along
    return p + Vec3{0, LookAtHeight(), 0};
}

Vec3 ZelkFollowCamera::ToEye() const
{
    const float y = yaw * Radians, p = PitchRad();
    // Yaw 0 and pitch 0 give (0, 0, -1); a positive pitch lifts the eye.
    return {-std::cos(p) * std::sin(y), std::sin(p), -std::cos(p) * std::cos(y)};
}

void ZelkFollowCamera::Place() { PlaceAt(Focus()); }

void ZelkFollowCamera::PlaceAt(const Vec3& look)
{
    constexpr float aboveGround = 0.4f, same = 0.000001f;
    Vec3 eye = look + ToEye() * distance;
    // The shake comes before the ground test, so it cannot push the eye below the ground.
    eye.Y += ShockOffset(Engine::Time::Now());
    if (groundAt)
        eye.Y = std::max(eye.Y, groundAt(eye.X, eye.Z) + aboveGround);
    MyNode().SetWorldPosition(eye);
    Engine::SunShadow::Subject = (look - eye).Length();
    // Within a millimetre of the point there is no direction to look along, so the angles serve
    // instead.
    MyNode().SetWorldRotation((look - eye).LengthSquared() > same ? Quat::Look(look - eye) : Quat::Euler(pitch, yaw, 0));
}

// ---- the view shakes

void ZelkFollowCamera::Shock(float altitude, float maxTime, float frequency)
{
    // Both are divided by below; written this way the test turns away NaN as well.
    if (!(maxTime > 0 && frequency > 0))
        return;
    _shockA = altitude;
    _shockMax = maxTime;
    // Half a swing in seconds, and what each half loses: 0.3 for 1 second at a frequency of 5
    // gives halves of 0.1 that lose 0.03 each, so nothing is left at the end.
    _shockCyc = 0.5f / frequency;
    _shockMinish = altitude / (2 * maxTime * frequency);
    _shockT0 = Engine::Time::Now();
    Shocks++;
}

float ZelkFollowCamera::ShockOffset(double now)
{
    if (_shockT0 < 0)
        return 0;
    const std::optional<float> offset = ShockOffsetAt(float(now - _shockT0), _shockA, _shockMax, _shockCyc, _shockMinish);
    if (!offset)
        _shockT0 = -1;
    return offset.value_or(0);
}

std::optional<float> ZelkFollowCamera::ShockOffsetAt(float t, float a, float maxTime, float cyc, float minish)
{
    if (t > maxTime)
        return std::nullopt;
    // With those numbers, t = 0.12 lies in the second half: whole is 1, the amplitude 0.27 and the
    // offset 0.108, downwards because whole is odd.
    const float halves = t / cyc, whole = std::floor(halves), amplitude = a - minish * whole;
    if (amplitude < 0)
        return std::nullopt;
    float offset = (halves - whole) * 2 * amplitude;
    if (offset > amplitude)
        offset -= amplitude;
    return std::fmod(whole, 2.0f) == 0 ? offset : -offset;
}

}
