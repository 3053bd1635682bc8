#pragma once

#include "Base/DateTime.h"

#include <optional>
#include <string>

namespace Zelk::Protocol::Game {
struct VoiceConfigInfo;
}

namespace Zelk::Voice {

/// Where the voice service is, who the player is there, and which channel is the guild's. Its values reach no log.
struct ZelkVoiceConfig {
    std::string Server, Domain, Issuer;
    std::string UserName, UserUri;
    std::string ChannelPrefix, UserPrefix;
    uint32_t GuildId = UINT32_MAX;
    std::string ChannelName;
    std::optional<std::string> NameSuffix = "";    // none: the two names disagree
    std::string ChannelUri;
    int32_t TokenLifetimeSeconds = 0;
    std::optional<Base::DateTime> MutedUntil;    // UTC

    bool Usable() const;
    std::string CredentialKey() const { return Server + "|" + Domain + "|" + Issuer; }
    std::string ToString() const
    {
        return Usable() ? "ZelkVoiceConfig(kullanılabilir, değerler gizli)" : "ZelkVoiceConfig(eksik)";
    }

    /// Finds the prefixes and the suffix in the names. The record must have its guild channel.
    static ZelkVoiceConfig FromServer(const Protocol::Game::VoiceConfigInfo& told, uint32_t selfRoleId);
    static std::optional<std::string> OffReason(const ZelkVoiceConfig* config, bool sourceSupported);
};

}
