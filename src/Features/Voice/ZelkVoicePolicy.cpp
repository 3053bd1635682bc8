/*
 * Translates between the server's result numbers, the refusal codes and VoiceRefusal, and finds
 * out which guild member a participant is. CodeOf and Classify share the table Codes, one by
 * position and the other by text. The Nick functions get a role id from TryRoleId and look it up
 * in the roster.
 */
#include "Features/Voice/ZelkVoicePolicy.h"

#include "Base/Text.h"
#include "Features/Voice/ZelkVoiceNames.h"

namespace Zelk::Voice::ZelkVoicePolicy {

using enum VoiceRefusal;

namespace {

/// The first seven stand at the numbers of the game server's results.
constexpr std::pair<std::string_view, VoiceRefusal> Codes[] = {
    {"", None},
    {"voice_unavailable", Unavailable},
    {"validation_failed", InvalidChannel},
    {"voice_channel_invalid", InvalidChannel},
    {"voice_channel_forbidden", Forbidden},
    {"voice_muted", Muted},
    {"rate_limited", RateLimited},
    {"account_banned", Banned},
    {"account_suspended", Banned},
    {"character_banned", Banned},
    {"character_suspended", Banned},
    {"voice_not_in_guild", NotInGuild},
};
// Rows 0 to 6 are reached by number, so a new code belongs after them; one put in between would
// shift the results.
constexpr int32_t ResultCount = 7;

std::string NameOf(std::optional<uint32_t> roleId, const Roster& known, std::string_view fallback)
{
    // A participant without a valid id, one missing from the roster and one with a blank name all
    // get the fallback.
    const auto member = roleId ? known.find(*roleId) : known.end();
    return member == known.end() || Base::IsBlank(member->second) ? std::string(fallback) : member->second;
}

}

VoiceRefusal Classify(std::string_view code)
{
    for (const auto& [known, refusal] : Codes)
        if (known == code)
            return refusal;
    return Other;
}

bool IsSticky(VoiceRefusal refusal)
{
    // Unavailable, RateLimited and Other are left out, so these don't bar a channel.
    return refusal == Muted || refusal == Forbidden || refusal == InvalidChannel || refusal == Banned || refusal == NotInGuild;
}

std::string CodeOf(int32_t result)
{
    // 5 gives "voice_muted", while 7 gives "voice_error_7" although the table has a row there.
    // Classify turns such a made-up code into Other.
    return result >= 0 && result < ResultCount ? std::string(Codes[result].first) : "voice_error_" + std::to_string(result);
}

std::optional<uint32_t> TryRoleId(std::string_view participant, std::string_view userPrefix)
{
    // No suffix is passed, so "vu_90541.eu-2" has no role id here; the overload with a
    // configuration strips it.
    return ZelkVoiceNames::TryParse(participant, userPrefix);
}

std::optional<uint32_t> TryRoleId(std::string_view participant, const ZelkVoiceConfig* config)
{
    return config ? ZelkVoiceNames::TryParse(participant, config->UserPrefix, config->NameSuffix.value_or("")) : std::nullopt;
}

std::string Nick(std::string_view participant, std::string_view userPrefix, const Roster& known, std::string_view fallback)
{
    return NameOf(TryRoleId(participant, userPrefix), known, fallback);
}

std::string Nick(std::string_view participant, const ZelkVoiceConfig* config, const Roster& known, std::string_view fallback)
{
    return NameOf(TryRoleId(participant, config), known, fallback);
}

bool FromUriMatches(std::string_view forwarded, const ZelkVoiceConfig* config)
{
    return config && !forwarded.empty() && Base::EqualsIgnoreCase(forwarded, config->UserUri);
}

}
