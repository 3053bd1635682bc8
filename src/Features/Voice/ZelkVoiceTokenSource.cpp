/*
 * Keeps the one token source in use and implements the simple ones: one that refuses and one that
 * forwards to given functions.
 */
#include "Features/Voice/ZelkVoiceTokenSource.h"

namespace Zelk::Voice {

namespace {
// A reference to a heap object that is never deleted, so no static destructor runs for it.
auto& current = *new std::shared_ptr<ZelkVoiceTokenSource>();    // outlasts the engine's end
}

std::shared_ptr<ZelkVoiceTokenSource> ZelkVoiceTokenSource::Current()
{
    // Null is filled here, also after SetCurrent(nullptr).
    return current ? current : current = std::make_shared<ZelkVoiceNoContractSource>();
}

void ZelkVoiceTokenSource::SetCurrent(std::shared_ptr<ZelkVoiceTokenSource> source) { current = std::move(source); }

// Succeeds with an empty configuration, whereas asking for a token fails.
ConfigTask ZelkVoiceNoContractSource::GetConfigAsync(uint32_t) { return Engine::Succeeded(std::optional<ZelkVoiceConfig>()); }

Task<std::string> ZelkVoiceNoContractSource::GetTokenAsync(const ZelkVoiceTokenRequest&)
{
    return Engine::FailedWith<std::string>(ZelkVoiceRefusedException("voice_unavailable"));
}

ConfigTask ZelkVoiceDelegateSource::GetConfigAsync(uint32_t guildId)
{
    ConfigCalls++;
    return _configs(guildId);
}

Task<std::string> ZelkVoiceDelegateSource::GetTokenAsync(const ZelkVoiceTokenRequest& request)
{
    LastRequest = request;
    // Counted before the call, so failed requests count too.
    TokenCalls++;
    return _tokens(request);
}

}
