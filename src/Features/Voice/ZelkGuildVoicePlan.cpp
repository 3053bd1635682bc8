/*
 * Pure decisions for the session, without state: which room fits, which channels are wanted, which
 * steps lead there, and what a new guild id means.
 */
#include "Features/Voice/ZelkGuildVoicePlan.h"

#include "Features/Voice/ZelkVoiceNames.h"

namespace Zelk::Voice::ZelkGuildVoicePlan {

std::optional<std::string> ChannelFor(const ZelkVoiceConfig* config, bool inGuild, uint32_t guildId)
{
    const bool fits = config && inGuild && guildId == config->GuildId && config->Usable();    // then its name is the guild's
    return fits ? std::optional(config->ChannelName) : std::nullopt;
}

Channels Desired(VoiceStatus status, bool wantRoom, const std::string& room, const Channels& refused)
{
    return ZelkVoiceStateMachine::CanJoin(status) && wantRoom && !room.empty() && !refused.contains(room) ? Channels{room}
                                                                                                          : Channels();
}

Steps Diff(const Channels& desired, const Channels& current, const std::string& prefix)
{
    Steps steps;
    // set_difference needs sorted ranges, which std::set provides. Desired {B} and current {A}
    // give Join B and Leave A, unless A fails to parse under the prefix: then it is not left.
    std::ranges::set_difference(desired, current, std::back_inserter(steps.Join));
    std::ranges::set_difference(current, desired, std::back_inserter(steps.Leave));
    std::erase_if(steps.Leave, [&](const std::string& name) { return !ZelkVoiceNames::TryParse(name, prefix); });
    return steps;
}

GuildChange OnGuild(uint32_t before, uint32_t now)
{
    // Two different ids that both fail IdOk count as None, not Moved.
    const bool was = ZelkVoiceNames::IdOk(before), is = ZelkVoiceNames::IdOk(now);
    if (was != is)
        return is ? GuildChange::Joined : GuildChange::Left;
    return is && before != now ? GuildChange::Moved : GuildChange::None;
}

}
