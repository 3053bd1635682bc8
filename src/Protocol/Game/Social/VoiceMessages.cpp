/*
 * Packs and unpacks the voice requests and their answers. A request carries its operation and a
 * request id, and the answer repeats that id in the same parameter with a result in front of it.
 * Strings pass through Put and Take, whose argument order is the wire order, so each builder and
 * its parser must name the same fields in the same sequence.
 */
#include "Protocol/Game/Social/VoiceMessages.h"

namespace Zelk::Protocol::Game::VoiceMessages {

using namespace VoiceCmd;

namespace {

// The fold over the comma operator runs from left to right, so the texts are written in the order
// of the arguments.
template <typename... Texts>
void Put(ArchiveWriter& w, const Texts&... texts)
{
    (Str(w, texts), ...);
}

// A string that reads as absent becomes an empty one, so the caller cannot tell the two apart
// afterwards.
template <typename... Texts>
void Take(ArchiveReader& r, Texts&... texts)
{
    ((texts = Str(r).value_or("")), ...);
}

}

std::string TokenRequestPayload(const VoiceTokenRequest& request)
{
    ArchiveWriter w;
    Put(w, request.Action, request.ChannelUri, request.FromUserUri, request.Issuer);
    return std::move(w).ToArray();
}

void AddConfigRequest(HPackChainWriter& w, uint16_t requestId) { w.Add(ZELK_CTOS_VOICE, AskConfig, requestId, 0); }

void AddTokenRequest(HPackChainWriter& w, uint16_t requestId, const VoiceTokenRequest& request)
{
    w.Add(ZELK_CTOS_VOICE, AskToken, requestId, 0, TokenRequestPayload(request));
}

// Fields missing at the end become empty, so an empty payload still gives a request, with four
// empty strings. A string that Str refuses, or bytes left after the fourth, gives no value.
std::optional<VoiceTokenRequest> ParseTokenRequest(std::string_view payload)
{
    ArchiveReader r(payload);
    VoiceTokenRequest request;
    // The order must match TokenRequestPayload.
    for (std::string* const field : {&request.Action, &request.ChannelUri, &request.FromUserUri, &request.Issuer}) {
        const std::optional<std::string> text = r.Remaining() == 0 ? "" : Str(r, MaxClientString);
        if (!text)
            return std::nullopt;
        *field = *text;
    }
    return r.Remaining() == 0 ? std::optional(request) : std::nullopt;
}

SPackMessage Config(uint16_t requestId, const VoiceConfigInfo& config)
{
    ArchiveWriter w;
    Put(w, config.Server, config.Domain, config.Issuer, config.UserName, config.UserUri);
    w.U32(config.TokenLifetimeSeconds);
    // One byte of 1 or 0 tells whether the channel block follows. MutedUntil comes after that
    // block, so its offset depends on this byte.
    w.U8(config.GuildChannel.has_value());
    if (const auto& channel = config.GuildChannel) {
        w.U8(channel->Kind);
        Put(w, channel->Name, channel->Uri);
        w.U32(channel->TargetId);
    }
    w.U64(uint64_t(config.MutedUntil));
    return {ZELK_STOC_VOICE_CONFIG, Success, requestId, 0, std::move(w).ToArray()};
}

SPackMessage ConfigError(uint16_t requestId, uint16_t result) { return {ZELK_STOC_VOICE_CONFIG, result, requestId, 0}; }

SPackMessage Token(uint16_t requestId, const VoiceTokenInfo& token)
{
    ArchiveWriter w;
    Put(w, token.Token);
    w.U64(uint64_t(token.ExpiresAt));
    // The user's URI comes before the channel's here, the reverse of the token request.
    Put(w, token.Action, token.FromUserUri, token.ChannelUri);
    return {ZELK_STOC_VOICE_TOKEN, Success, requestId, 0, std::move(w).ToArray()};
}

// The result chooses the payload: a text for ValidationFailed and ChannelInvalid, 8 bytes of the
// number for Muted, 4 bytes for RateLimited and nothing for other results. Arguments the result
// does not use are ignored.
SPackMessage TokenError(uint16_t requestId, uint16_t result, std::string_view text, int64_t number)
{
    ArchiveWriter w;
    if (result == ValidationFailed || result == ChannelInvalid)
        Put(w, text);
    else if (result == Muted)
        w.U64(uint64_t(number));
    else if (result == RateLimited)
        w.U32(uint32_t(std::max<int64_t>(number, 0)));
    return {ZELK_STOC_VOICE_TOKEN, result, requestId, 0, std::move(w).ToArray()};
}

SPackMessage Changed(uint16_t reason) { return {ZELK_STOC_VOICE_CHANGED, reason, 0, 0}; }

std::optional<VoiceConfigInfo> ParseConfig(const SPackMessage& m)
{
    if (!FeatureWire::Is(m, ZELK_STOC_VOICE_CONFIG, {Success}))
        return std::nullopt;
    ArchiveReader r(m.Data);
    VoiceConfigInfo config;
    Take(r, config.Server, config.Domain, config.Issuer, config.UserName, config.UserUri);
    config.TokenLifetimeSeconds = r.U32();
    // Only 1 announces a channel. With another value the reader goes straight on to MutedUntil.
    if (r.U8() == 1) {
        VoiceChannelInfo& channel = config.GuildChannel.emplace();
        channel.Kind = r.U8();
        Take(r, channel.Name, channel.Uri);
        channel.TargetId = r.U32();
    }
    config.MutedUntil = int64_t(r.U64());
    return config;
}

std::optional<VoiceTokenInfo> ParseToken(const SPackMessage& m)
{
    // An error answer carries a different payload, so it must be turned away before the reading
    // starts.
    if (!FeatureWire::Is(m, ZELK_STOC_VOICE_TOKEN, {Success}))
        return std::nullopt;
    ArchiveReader r(m.Data);
    VoiceTokenInfo token;
    Take(r, token.Token);
    token.ExpiresAt = int64_t(r.U64());
    Take(r, token.Action, token.FromUserUri, token.ChannelUri);
    return token;
}

}
