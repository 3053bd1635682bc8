/*
 * Defines how voice gets its configuration and tokens: a caller takes Current(), asks it for a
 * guild's configuration, then sends a ZelkVoiceTokenRequest for each token. Both answers are
 * tasks, and a refusal arrives as a ZelkVoiceRefusedException whose code ZelkVoicePolicy can
 * classify.
 */
#pragma once

#include "Engine/Core/Errands.h"
#include "Features/Voice/ZelkVoicePolicy.h"

namespace Zelk::Voice {

using Engine::Errand;
using Engine::Task;
using ConfigTask = Task<std::optional<ZelkVoiceConfig>>;

struct ZelkVoiceTokenRequest {
    static constexpr const char *Login = "login", *Join = "join";

    uint32_t GuildId = 0;
    std::string Action, ChannelUri, FromUserUri, TargetUserUri, Issuer;

    // Only tells whether a channel is set: a login without one gives "login", a join with one
    // gives "join (kanal)".
    std::string ToString() const { return ChannelUri.empty() ? Action : Action + " (kanal)"; }    // never an address
};

struct ZelkVoiceRefusedException : Base::Error {
    explicit ZelkVoiceRefusedException(const std::string& code, std::optional<Base::DateTime> until = {})
        : Error("ses reddedildi: " + code), Code(code), Until(until)
    {}

    // Kept apart from the message so that Refusal() can classify it without parsing text.
    std::string Code;
    // Empty when the refusal names no end.
    std::optional<Base::DateTime> Until;    // the end of a mute, UTC
    VoiceRefusal Refusal() const { return ZelkVoicePolicy::Classify(Code); }
};

/// Where configurations and tokens come from. Tasks fail with ZelkVoiceRefusedException.
class ZelkVoiceTokenSource {
public:
    virtual ~ZelkVoiceTokenSource() = default;
    virtual bool Supported() const = 0;
    // The task may succeed with an empty optional, so success alone doesn't mean that there is a
    // configuration.
    virtual ConfigTask GetConfigAsync(uint32_t guildId) = 0;
    virtual Task<std::string> GetTokenAsync(const ZelkVoiceTokenRequest& request) = 0;

    static std::shared_ptr<ZelkVoiceTokenSource> Current();    // never null
    // Affects later calls of Current() only; whoever holds the former source keeps it alive and
    // goes on using it.
    static void SetCurrent(std::shared_ptr<ZelkVoiceTokenSource> source);
};

/// Offers nothing.
class ZelkVoiceNoContractSource : public ZelkVoiceTokenSource {
public:
    bool Supported() const override { return false; }
    ConfigTask GetConfigAsync(uint32_t) override;
    Task<std::string> GetTokenAsync(const ZelkVoiceTokenRequest&) override;
};

/// For tests.
class ZelkVoiceDelegateSource : public ZelkVoiceTokenSource {
public:
    using Configs = std::function<ConfigTask(uint32_t guildId)>;
    using Tokens = std::function<Task<std::string>(const ZelkVoiceTokenRequest&)>;
    ZelkVoiceDelegateSource(Configs configs, Tokens tokens) : _configs(std::move(configs)), _tokens(std::move(tokens)) {}

    bool Supported() const override { return true; }
    ConfigTask GetConfigAsync(uint32_t guildId) override;
    Task<std::string> GetTokenAsync(const ZelkVoiceTokenRequest& request) override;

    // Count calls, not successes.
    int32_t ConfigCalls = 0, TokenCalls = 0;
    // Empty until the first token request, then a copy of the latest one.
    std::optional<ZelkVoiceTokenRequest> LastRequest;

private:
    Configs _configs;
    Tokens _tokens;
};

}
