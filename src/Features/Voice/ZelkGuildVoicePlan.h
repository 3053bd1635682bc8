#pragma once

#include "Features/Voice/ZelkVoiceConfig.h"
#include "Features/Voice/ZelkVoiceStateMachine.h"

#include <set>
#include <vector>

/// Which channels the player should be in, and how to get there.
namespace Zelk::Voice::ZelkGuildVoicePlan {

using Channels = std::set<std::string>;
enum class GuildChange : int32_t { None, Joined, Left, Moved };

struct Steps {
    std::vector<std::string> Join, Leave;
};

std::optional<std::string> ChannelFor(const ZelkVoiceConfig* config, bool inGuild, uint32_t guildId);
Channels Desired(VoiceStatus status, bool wantRoom, const std::string& room, const Channels& refused = {});
constexpr bool NeedsLogin(bool wantRoom, bool inGuild) { return wantRoom && inGuild; }
Steps Diff(const Channels& desired, const Channels& current, const std::string& prefix);    // leaves only what has that prefix
GuildChange OnGuild(uint32_t before, uint32_t now);

}
