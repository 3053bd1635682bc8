/*
 * Declares the voice commands, the data they carry and the functions that build and parse them. A
 * client asks for the configuration or for a token under a request id, and the server answers with
 * the data or with a result code. Changed goes out without a request id and gives only a reason.
 */
#pragma once

#include "Protocol/Game/Core/FeatureWire.h"

namespace Zelk::Protocol::Game {

namespace VoiceCmd {
constexpr uint16_t ZELK_CTOS_VOICE = 19900;
constexpr uint16_t ZELK_STOC_VOICE_CONFIG = 14900, ZELK_STOC_VOICE_TOKEN = 14901, ZELK_STOC_VOICE_CHANGED = 14902;
}

struct VoiceChannelInfo {
    static constexpr uint8_t OfGuild = 1;

    uint8_t Kind = OfGuild;
    std::string Name, Uri;
    uint32_t TargetId = 0;
};

struct VoiceConfigInfo {
    std::string Server, Domain, Issuer, UserName, UserUri;
    uint32_t TokenLifetimeSeconds = 0;
    // No value means that the configuration names no guild channel, and then its fields are not
    // sent at all.
    std::optional<VoiceChannelInfo> GuildChannel;
    int64_t MutedUntil = 0;    // Unix seconds
};

struct VoiceTokenRequest {
    std::string Action, ChannelUri, FromUserUri, Issuer;
};

struct VoiceTokenInfo {
    std::string Token;
    int64_t ExpiresAt = 0;
    std::string Action, FromUserUri, ChannelUri;
};

/// The game server tells where the voice service is, and signs the tokens for it. Unused parameters are 0 here.
namespace VoiceMessages {

enum Operation : uint16_t { AskConfig = 1, AskToken = 2 };
// The values count up from Success = 0 to RateLimited = 6 and go out as they are, so a new one
// belongs at the end.
enum Result : uint16_t { Success, Unavailable, ValidationFailed, ChannelInvalid, ChannelForbidden, Muted, RateLimited };
enum Reason : uint16_t { JoinedGuild = 1, LeftGuild = 2, WasMuted = 3 };

std::string TokenRequestPayload(const VoiceTokenRequest& request);
void AddConfigRequest(HPackChainWriter& w, uint16_t requestId);
void AddTokenRequest(HPackChainWriter& w, uint16_t requestId, const VoiceTokenRequest& request);
std::optional<VoiceTokenRequest> ParseTokenRequest(std::string_view payload);

SPackMessage Config(uint16_t requestId, const VoiceConfigInfo& config);
SPackMessage ConfigError(uint16_t requestId, uint16_t result);
SPackMessage Token(uint16_t requestId, const VoiceTokenInfo& token);
// The text and the number serve different results, and so both have defaults.
SPackMessage TokenError(uint16_t requestId, uint16_t result, std::string_view text = {}, int64_t number = 0);
SPackMessage Changed(uint16_t reason);

// None for another message or a failure. Throw ArchiveUnderflowException.
std::optional<VoiceConfigInfo> ParseConfig(const SPackMessage& m);
std::optional<VoiceTokenInfo> ParseToken(const SPackMessage& m);

}

}
