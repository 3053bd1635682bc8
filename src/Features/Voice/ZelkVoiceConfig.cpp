/*
 * Turns the server's voice record into a ZelkVoiceConfig and judges whether it can be used.
 * FromServer splits the user's and the channel's names into prefix, id and suffix; Usable later
 * parses both names again with those parts, so a name that didn't split makes the configuration
 * unusable. OffReason puts the outcome into words.
 */
#include "Features/Voice/ZelkVoiceConfig.h"

#include "Base/Text.h"
#include "Features/Voice/ZelkVoiceNames.h"
#include "Game/Modules/ZelkServerClock.h"
#include "Protocol/Game/Social/VoiceMessages.h"

namespace Zelk::Voice {

using namespace ZelkVoiceNames;

namespace {

std::string PrefixOf(std::string_view name, uint32_t id)    // empty when the name is not one for that id
{
    name.remove_suffix(SuffixOf(name).value_or("").size());
    const std::string digits = std::to_string(id);
    if (!name.ends_with(digits))
        return {};
    name.remove_suffix(digits.size());
    // What is left must not end in a digit: "vg_117" asked for id 17 leaves "vg_1", so the name
    // belongs to another id. PrefixOk stands first because back() needs a text that isn't empty.
    return PrefixOk(name) && !std::isdigit(name.back()) ? std::string(name) : "";
}

}

bool ZelkVoiceConfig::Usable() const
{
    for (const std::string* const text : {&Server, &Domain, &Issuer, &UserUri})
        if (Base::IsBlank(*text))
            return false;
    // The channel's name must parse to exactly GuildId, while the user's name only needs some
    // valid id. Without a NameSuffix neither is parsed.
    return NameSuffix && TryParse(UserName, UserPrefix, *NameSuffix)
           && TryParse(ChannelName, ChannelPrefix, *NameSuffix) == GuildId;
}

ZelkVoiceConfig ZelkVoiceConfig::FromServer(const Protocol::Game::VoiceConfigInfo& told, uint32_t selfRoleId)
{
    // value() throws without a guild channel, which is why ReadConfig checks for one before it
    // calls this.
    const Protocol::Game::VoiceChannelInfo& channel = told.GuildChannel.value();
    const std::optional<std::string> suffix = SuffixOf(channel.Name);
    return {.Server = told.Server,
            .Domain = told.Domain,
            .Issuer = told.Issuer,
            .UserName = told.UserName,
            .UserUri = told.UserUri,
            .ChannelPrefix = PrefixOf(channel.Name, channel.TargetId),
            .UserPrefix = PrefixOf(told.UserName, selfRoleId),
            .GuildId = channel.TargetId,
            .ChannelName = channel.Name,
            .NameSuffix = suffix == SuffixOf(told.UserName) ? suffix : std::nullopt,
            .ChannelUri = channel.Uri,
            .TokenLifetimeSeconds = int32_t(std::min<uint32_t>(told.TokenLifetimeSeconds, INT32_MAX)),
            .MutedUntil =
                told.MutedUntil > 0 ? std::optional(Zelk::Game::ZelkServerClock::FromUnix(told.MutedUntil)) : std::nullopt};
}

std::optional<std::string> ZelkVoiceConfig::OffReason(const ZelkVoiceConfig* config, bool sourceSupported)
{
    if (!sourceSupported)
        return "kaynak yok (sözleşme bekleniyor)";
    if (!config)
        return "sunucu yapılandırma vermedi";
    return config->Usable() ? std::nullopt : std::optional("yapılandırma eksik");
}

}
