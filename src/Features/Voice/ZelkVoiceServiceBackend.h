/*
 * Passes voice calls on to Engine::VoiceService. Signing in, channel joins and mute switches go
 * straight to the service, while the two overall volumes are first converted by
 * ZelkVoicePolicy::ServiceVolume. TokenProvider keeps what a token request needs for one guild and
 * one expected user, and remembers the last refusal.
 */
#pragma once

#include "Engine/Voice/VoiceService.h"
#include "Features/Voice/IZelkVoiceBackend.h"

namespace Zelk::Voice {

/// Voice over the engine's service, with the tokens that the game server signs.
class ZelkVoiceServiceBackend : public IZelkVoiceBackend {
public:
    // Source, guild and expected user are const, so another guild or user needs a new provider.
    class TokenProvider {
    public:
        TokenProvider(Source source, uint32_t guild, std::string expectedUserUri)
            : _source(std::move(source)), _guild(guild), _expected(std::move(expectedUserUri))
        {}

        Task<std::string> GetTokenAsync(ZelkVoiceTokenRequest request);
        // Gives a copy, so a later ClearError() doesn't touch what the caller already holds.
        std::optional<ZelkVoiceRefusedException> LastError() const { return *_lastError; }
        void ClearError() { _lastError->reset(); }
        std::string LastFromUri;

    private:
        const Source _source;
        const uint32_t _guild;
        const std::string _expected;
        int32_t _logged = 0;
        // The pointer is const but the slot behind it is not: ClearError() empties the slot in
        // place, so all holders of the pointer see the same state.
        const std::shared_ptr<std::optional<ZelkVoiceRefusedException>> _lastError =
            std::make_shared<std::optional<ZelkVoiceRefusedException>>();    // an answer may come after this is gone
    };

    ZelkVoiceServiceBackend();
    // Drops the held subscriptions only; it makes no call on Service, so it is no substitute for
    // LogoutAsync().
    void Unbind() { _subscriptions.clear(); }

    Engine::VoiceService Service;
    // Static, so all backends of the process share one value.
    static inline std::optional<std::string> _servicesCredentials;    // of the first login; a run stays with them

    bool LoggedIn() const override { return Service.SignedIn(); }
    Errand LoginAsync(const ZelkVoiceConfig& config, Source tokens, uint32_t guildId) override;
    Errand LogoutAsync() override;
    Errand JoinAsync(const std::string& channel) override { return Service.Join(channel); }
    Errand LeaveAsync(const std::string& channel) override;

    void SetInputMuted(bool muted) override { Service.SetInputMuted(muted); }
    void SetOutputMuted(bool muted) override { Service.SetOutputMuted(muted); }
    // Callers give the volume on the game's scale; handing it to Service unconverted would bypass
    // the policy.
    void SetInputVolume(int32_t volume) override { Service.SetInputVolume(ZelkVoicePolicy::ServiceVolume(volume)); }
    void SetOutputVolume(int32_t volume) override { Service.SetOutputVolume(ZelkVoicePolicy::ServiceVolume(volume)); }
    void SetParticipantVolume(const std::string& playerId, int32_t volume) override;
    void SetParticipantMuted(const std::string& playerId, bool muted) override;

    Devices InputDevices() const override;
    Devices OutputDevices() const override;
    Errand SetInputDeviceAsync(const std::string& id) override;
    Task<bool> EnsureMicrophoneAsync() override { return Engine::Succeeded(true); }    // a desktop asks nobody
    bool LacksMicrophone() const override { return Service.LacksMicrophone(); }
    Errand SetOutputDeviceAsync(const std::string& id) override;
    std::vector<ZelkVoiceParticipant> Participants(const std::string& channel) const override;

private:
    std::vector<Base::Subscription> _subscriptions;
};

}
