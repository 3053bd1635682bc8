/*
 * Works out the next voice status from the present one and a trigger. Next is a pure function, so
 * the caller keeps the status and must store the result. A trigger that doesn't fit the present
 * status leaves it as it is.
 */
#pragma once

#include <cstdint>

namespace Zelk::Voice {

enum class VoiceStatus : int32_t { Off, Unavailable, Connecting, Ready, Reconnecting, Failed };
enum class VoiceTrigger : int32_t {
    Start,
    Unavailable,
    LoggedIn,
    Failed,
    ConnectionLost,
    ConnectionRecovered,
    ConnectionFailed,
    Stop
};

namespace ZelkVoiceStateMachine {

constexpr VoiceStatus Next(VoiceStatus state, VoiceTrigger trigger)
{
    using enum VoiceStatus;
    /* Moves on from either of two states and stays put in any other. */
    const auto from = [state](VoiceStatus one, VoiceStatus other, VoiceStatus to) {
        return state == one || state == other ? to : state;
    };
    switch (trigger) {
    /* Unavailable is not left by Start; it takes Stop first, which leads to Off. */
    case VoiceTrigger::Start: return from(Off, Failed, Connecting);
    case VoiceTrigger::Unavailable: return Unavailable;
    case VoiceTrigger::LoggedIn: return from(Connecting, Reconnecting, Ready);
    case VoiceTrigger::Failed: return from(Connecting, Reconnecting, Failed);
    case VoiceTrigger::ConnectionLost: return state == Ready ? Reconnecting : state;
    case VoiceTrigger::ConnectionRecovered: return state == Reconnecting ? Ready : state;
    case VoiceTrigger::ConnectionFailed: return from(Ready, Reconnecting, Failed);
    case VoiceTrigger::Stop: return Off;
    }
    return state;
}

constexpr bool ShowsControls(VoiceStatus state) { return state != VoiceStatus::Unavailable; }
/* False while reconnecting too, so a join has to wait for Ready. */
constexpr bool CanJoin(VoiceStatus state) { return state == VoiceStatus::Ready; }

}

}
