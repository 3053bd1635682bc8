/*
 * Connects the voice interface to the engine's voice service. LoginAsync signs in and hands the
 * service a callback, through which it later asks a TokenProvider for login and join tokens; the
 * provider passes each request to the source. Events of the service are passed on under the
 * interface's names. Volumes are converted between the slider's scale and the service's in both
 * directions.
 */
#include "Features/Voice/ZelkVoiceServiceBackend.h"

#include "Base/Log.h"
#include "Base/Text.h"
#include "Engine/Audio/Speakers.h"

namespace Zelk::Voice {

using Engine::Done;
using Engine::Succeeded;
namespace Log = Base::Log;

namespace {

IZelkVoiceBackend::Devices DevicesOf(const std::vector<std::string>& names)
{
    IZelkVoiceBackend::Devices devices;
    // The name serves as the id too, so a choice is found again by its name.
    for (const std::string& name : names)
        devices.push_back({name, name});
    return devices;
}

/// An empty id is the system's own device: who chose another one can come back to it.
bool CanBeChosen(const std::string& id, const std::vector<std::string>& names)
{
    return id.empty() || std::ranges::count(names, id);
}

}

Task<std::string> ZelkVoiceServiceBackend::TokenProvider::GetTokenAsync(ZelkVoiceTokenRequest request)
{
    constexpr int32_t mostLogged = 8;
    // Kept for the login's log line, which compares it with the configured user URI.
    LastFromUri = request.FromUserUri;
    // The count belongs to the provider, and each login makes a new one, so the first eight
    // requests of a login are logged.
    if (_logged++ < mostLogged)
        Log::Info("[W5-SES] belirteç isteği {0} (from-URI {1}){2}", request.Action,
                  Base::EqualsIgnoreCase(LastFromUri, _expected) ? "beklenen" : "BEKLENMEYEN",
                  request.ChannelUri.empty() ? "" : " (kanal)");
    // The service's callback doesn't know the guild, so it is filled in here. The request is taken
    // by value for that reason.
    request.GuildId = _guild;
    const Task<std::string> token = _source->GetTokenAsync(request);
    // The callback holds its own copies and not the provider. A token clears the last refusal, a
    // refusal replaces it, and another error leaves it as it was.
    token->Then([lastError = _lastError, action = request.Action](const Engine::Operation<std::string>& answer) {
        try {
            answer.Result();
            lastError->reset();
        } catch (const ZelkVoiceRefusedException& refusal) {
            *lastError = refusal;
            Log::Warning("[W5-SES] belirteç reddedildi: {0} {1}", action, refusal.Code);
        } catch (const std::exception&) {
            // who waits for the token is told
        }
    });
    return token;
}

ZelkVoiceServiceBackend::ZelkVoiceServiceBackend()
{
    // The subscriptions are kept in _subscriptions, as the lambdas refer to events of this object.
    const auto passOn = [this](Base::Event<>& from, Base::Event<>& to) {
        _subscriptions.push_back(from.Subscribe([&to] { to.Raise(); }));
    };
    passOn(Service.Changed, Changed);
    passOn(Service.Recovering, ConnectionLost);
    passOn(Service.Recovered, ConnectionRecovered);
    passOn(Service.FailedToRecover, ConnectionFailed);
    passOn(Service.SignedOut, LoggedOut);
    _subscriptions.push_back(Service.ChannelLeft.Subscribe([this](const std::string& channel) { ChannelLeft.Raise(channel); }));
}

Errand ZelkVoiceServiceBackend::LoginAsync(const ZelkVoiceConfig& config, Source tokens, uint32_t guildId)
{
    if (!config.Usable())
        return Engine::FailedWith<Done>(Base::InvalidState("ses yapılandırması eksik"));
    // The first accepted configuration binds this backend to its server, domain and issuer.
    // Another set fails with a restart exception, even after LogoutAsync, which doesn't reset the
    // key. A different user or guild with the same three values may still sign in.
    if (_servicesCredentials && *_servicesCredentials != config.CredentialKey())
        return Engine::FailedWith<Done>(ZelkVoiceRestartException());
    // Stored before the sign-in, so an attempt that fails binds the backend as well.
    _servicesCredentials = config.CredentialKey();

    const auto provider = std::make_shared<TokenProvider>(std::move(tokens), guildId, config.UserUri);
    // The callback shares ownership of the provider and copies the configuration, so both last as
    // long as the service may ask. An empty channel means a login token. Any other name asks for a
    // join token with the guild's ChannelUri, whatever the name is.
    const Errand login = Service.SignIn(config.Server, config.UserName, [provider, config](const std::string& channel) {
        return provider->GetTokenAsync({.Action = channel.empty() ? ZelkVoiceTokenRequest::Login : ZelkVoiceTokenRequest::Join,
                                        .ChannelUri = channel.empty() ? "" : config.ChannelUri,
                                        .FromUserUri = config.UserUri,
                                        .Issuer = config.Issuer});
    });
    // This only writes the log; the caller learns of a failure from the login itself.
    login->Then([provider, config](const Engine::Operation<Done>& result) {
        if (result.Ok())
            Log::Info("[W5-SES] giriş tamam (from-URI {0})", ZelkVoicePolicy::FromUriMatches(provider->LastFromUri, &config)
                                                                 ? "sunucununkiyle aynı"
                                                                 : "sunucununkinden FARKLI");
    });
    return login;
}

Errand ZelkVoiceServiceBackend::LogoutAsync()
{
    Service.SignOut();
    return Succeeded(Done());
}

Errand ZelkVoiceServiceBackend::LeaveAsync(const std::string& channel)
{
    // The service has one channel at a time. A late request to leave an earlier channel must not
    // end the present one, so the names are compared.
    if (Service.Channel() == channel)
        Service.Leave();
    return Succeeded(Done());
}

void ZelkVoiceServiceBackend::SetParticipantVolume(const std::string& playerId, int32_t volume)
{
    // The slider's 0 to 100 become -50 to 50: 75 gives 25, and 150 is first cut to 100 and gives
    // 50.
    Service.SetVolume(playerId, ZelkVoicePolicy::ServiceVolume(volume));
    Changed.Raise();
}

void ZelkVoiceServiceBackend::SetParticipantMuted(const std::string& playerId, bool muted)
{
    Service.SetMuted(playerId, muted);
    Changed.Raise();
}

IZelkVoiceBackend::Devices ZelkVoiceServiceBackend::InputDevices() const { return DevicesOf(Service.Microphones.Names()); }
IZelkVoiceBackend::Devices ZelkVoiceServiceBackend::OutputDevices() const { return DevicesOf(Engine::Speakers::Devices()); }

Errand ZelkVoiceServiceBackend::SetInputDeviceAsync(const std::string& id)
{
    // Before the login, or for a device that is no longer there, nothing is changed and the call
    // still succeeds, so success is no proof of a switch.
    if (LoggedIn() && CanBeChosen(id, Service.Microphones.Names()))
        Service.ChooseMicrophone(id);
    return Succeeded(Done());
}

Errand ZelkVoiceServiceBackend::SetOutputDeviceAsync(const std::string& id)
{
    // The speakers must be open as well, since this switches the engine's output and not one that
    // belongs to the voice service.
    if (LoggedIn() && Engine::Speakers::IsOpen() && CanBeChosen(id, Engine::Speakers::Devices()))
        Engine::Speakers::Choose(id);
    return Succeeded(Done());
}

std::vector<ZelkVoiceParticipant> ZelkVoiceServiceBackend::Participants(const std::string& channel) const
{
    std::vector<ZelkVoiceParticipant> views;
    // For a channel other than the current one the list is empty.
    if (channel == Service.Channel())
        for (const Engine::VoiceService::Participant& each : Service.Participants())
            views.push_back(
                {each.PlayerId, channel, each.IsSelf, each.Speaking, each.Muted, each.Volume + ZelkVoicePolicy::DefaultVolume});
    return views;
}

}
