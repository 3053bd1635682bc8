#pragma once

#include "Features/Voice/IZelkVoiceBackend.h"

namespace Zelk::Voice {

/// Voice in memory, for tests: it notes what it is asked, and the test plays the others and the service.
class ZelkVoiceFakeBackend : public IZelkVoiceBackend {
public:
    // What it was asked.
    std::vector<std::string> Calls;
    std::vector<ZelkVoiceTokenRequest> TokenRequests;
    // The microphone starts muted and the speaker open, so a test sees "mic on" in Calls only once
    // someone unmutes.
    bool InputMuted = true, OutputMuted = false;
    // Logins counts completed logins, while "login" in Calls also stands for those that failed.
    int32_t InputVolume = 50, OutputVolume = 50, Logins = 0;
    std::string ActiveInput, ActiveOutput;
    std::vector<std::string> Joined() const;

    // What the test says.
    std::map<std::string, std::vector<std::pair<std::string, bool>>> Waiting;    // who is in a channel already, and speaks
    // The first text of each pair is the id, the second the name to show. Tests may replace the
    // lists, and setting a device doesn't check the id against them.
    Devices Inputs{{"test-mic", "Test mikrofonu"}}, Outputs{{"test-spk", "Test hoparlörü"}};
    // The two are independent: MicAllowed answers EnsureMicrophoneAsync, MicMissing answers
    // LacksMicrophone, and neither changes the other.
    bool MicAllowed = true, MicMissing = false;
    void AddRemote(const std::string& channel, const std::string& id, bool speaking = false);
    void RemoveRemote(const std::string& channel, const std::string& id);
    void SetSpeaking(const std::string& id, bool speaking);
    void Kick(std::string channel);
    // Only the event is raised. Login and channels stay, so Recover can follow without a new join;
    // FailConnection is the one that clears them.
    void DropConnection() { ConnectionLost.Raise(); }
    void Recover() { ConnectionRecovered.Raise(); }
    void FailConnection();
    void ServerLogout();

    bool LoggedIn() const override { return _loggedIn; }
    Errand LoginAsync(const ZelkVoiceConfig& config, Source tokens, uint32_t guildId) override;
    Errand LogoutAsync() override;
    Errand JoinAsync(const std::string& channel) override { return _errands.Start(Join(channel)); }
    Errand LeaveAsync(const std::string& channel) override;
    void SetInputMuted(bool muted) override;
    void SetOutputMuted(bool muted) override { OutputMuted = muted; }
    void SetInputVolume(int32_t volume) override { InputVolume = volume; }
    void SetOutputVolume(int32_t volume) override { OutputVolume = volume; }
    void SetParticipantVolume(const std::string& id, int32_t volume) override
    {
        // This reaches only people who are in a channel now. Volumes set for an absent id are
        // lost, and no Changed is raised.
        Set(id, &ZelkVoiceParticipant::LocalVolume, volume);
    }
    void SetParticipantMuted(const std::string& id, bool muted) override { Set(id, &ZelkVoiceParticipant::LocalMuted, muted); }
    Devices InputDevices() const override { return Inputs; }
    Devices OutputDevices() const override { return Outputs; }
    Errand SetInputDeviceAsync(const std::string& id) override;
    Task<bool> EnsureMicrophoneAsync() override { return Engine::Succeeded(MicAllowed); }
    bool LacksMicrophone() const override { return MicMissing; }
    Errand SetOutputDeviceAsync(const std::string& id) override;
    std::vector<ZelkVoiceParticipant> Participants(const std::string& channel) const override;

private:
    Engine::Routine Login();
    Engine::Routine Join(std::string channel);
    Engine::Routine Token(std::string action, std::string channelUri);
    void End();

    template <typename T>
    void Set(const std::string& id, T ZelkVoiceParticipant::* field, T value)
    {
        // The same id may be in several channels, and the value is set in each of them. An unknown
        // id changes nothing.
        for (auto& [channel, people] : _channels)
            for (ZelkVoiceParticipant& each : people)
                if (each.PlayerId == id)
                    each.*field = value;
    }

    ZelkVoiceConfig _config;
    // Set by LoginAsync and used by Token, so it must be there before a join; Join's check of
    // _loggedIn sees to that.
    Source _tokens;
    uint32_t _guild = 0;
    bool _loggedIn = false;
    std::map<std::string, std::vector<ZelkVoiceParticipant>> _channels;
    Engine::Errands _errands;
};

}
