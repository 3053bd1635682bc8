#pragma once

#include "Features/Voice/ZelkVoiceConfig.h"

#include <algorithm>
#include <map>
#include <string_view>

namespace Zelk::Voice {

enum class VoiceRefusal : int32_t { None, Unavailable, Muted, Forbidden, InvalidChannel, RateLimited, Banned, NotInGuild, Other };

using Roster = std::map<uint32_t, std::string>;    // the guild's names, by role id

/// The rules of voice chat that need no state.
namespace ZelkVoicePolicy {

constexpr int32_t DefaultVolume = 50;

VoiceRefusal Classify(std::string_view code);
bool IsSticky(VoiceRefusal refusal);    // it bars the channel until the player asks again
std::string CodeOf(int32_t result);     // of a reply of the game server

constexpr bool Transmit(bool micMuted, bool pushToTalk, bool keyHeld, bool typing)
{
    return !micMuted && (!pushToTalk || (keyHeld && !typing));
}
constexpr int32_t ServiceVolume(int32_t slider) { return std::clamp(slider, 0, 100) - DefaultVolume; }

// Who a participant is. The configuration may be null.
std::optional<uint32_t> TryRoleId(std::string_view participant, std::string_view userPrefix);
std::optional<uint32_t> TryRoleId(std::string_view participant, const ZelkVoiceConfig* config);
std::string Nick(std::string_view participant, std::string_view userPrefix, const Roster& known, std::string_view fallback);
std::string Nick(std::string_view participant, const ZelkVoiceConfig* config, const Roster& known, std::string_view fallback);
bool FromUriMatches(std::string_view forwarded, const ZelkVoiceConfig* config);

}

}
