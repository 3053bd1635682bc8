#pragma once

#include "Engine/Core/Time.h"
#include "Features/Voice/IZelkVoiceBackend.h"
#include "Features/Voice/ZelkGuildVoicePlan.h"
#include "Features/Voice/ZelkVoiceSettings.h"

namespace Zelk::Voice {

/// Holds the player's wish to be in the guild's voice room, and brings the backend in line with it, one step at a time. It tries
/// nothing again by itself. What goes wrong becomes a notice.
class ZelkGuildVoiceSession {
public:
    using SourceFunction = std::function<IZelkVoiceBackend::Source()>;
    static constexpr uint32_t NoGuild = UINT32_MAX;
    static constexpr const char* NoMicrophone = "W5.VOICE.N_NO_MIC";
    static constexpr int32_t ServerJoinedGuild = 1, ServerLeftGuild = 2, ServerMuted = 3;

    /// Without a function the current source serves, without settings the shared ones.
    explicit ZelkGuildVoiceSession(std::shared_ptr<IZelkVoiceBackend> backend, SourceFunction source = {},
                                   std::shared_ptr<ZelkVoiceSettings> settings = {});
    void Dispose();    // it doesn't sign out

    const std::shared_ptr<IZelkVoiceBackend> Backend;
    const std::shared_ptr<ZelkVoiceSettings> Settings;
    std::function<Base::DateTime()> Now = &Base::DateTime::UtcNow;
    Base::Event<> Changed;

    // ---- The room: ZelkGuildVoiceSession.cpp
    VoiceStatus Status = VoiceStatus::Off;
    std::string NoticeKey, NoticeArg;    // of a text of the interface
    bool WantRoom = false, InGuild = false;
    uint32_t GuildId = NoGuild;

    bool Supported() const;
    std::optional<std::string> Room() const;
    bool InRoom() const;
    const ZelkGuildVoicePlan::Channels& Joined() const { return _joined; }
    bool HasConfig() const { return _config && _config->Usable(); }
    bool IsIdle() const { return !WantRoom && _joined.empty() && !Backend->LoggedIn(); }
    bool Busy() const { return _pumping; }
    Errand Pending = Engine::Succeeded(Engine::Done());

    void SetGuild(bool inGuild, uint32_t guildId, std::shared_ptr<const Roster> roster = {});
    void RequestJoin();
    void RequestLeave();
    void Retry() { RequestJoin(); }
    void ServerChanged(int32_t reason);
    void OfferAgain();    // what was unavailable: the tab has no button for that
    Errand Reconcile();
    Errand StopAsync() { return _errands.Start(Stop()); }
    void Notice(std::string key, std::string arg = {});
    void Raise() { Changed.Raise(); }

    static std::string Describe(std::exception_ptr error);    // for the log: without addresses and tokens

    // ---- People and devices: ZelkGuildVoiceSession.Members.cpp
    struct Member {
        std::string PlayerId, Name;
        uint32_t RoleId = 0;
        bool IsSelf = false, Speaking = false, Muted = false, Blocked = false, Known = false;
        int32_t Volume = ZelkVoicePolicy::DefaultVolume;
    };
    std::vector<Member> Members(std::string_view unknownName) const;    // the player first
    void SetMemberVolume(const std::string& playerId, int32_t volume);
    void SetMemberMuted(const std::string& playerId, bool muted);
    void SetBlocked(std::set<uint32_t> roleIds);    // whom the player doesn't want to hear anywhere

    bool MicMuted = false, SpeakerMuted = false;
    void SetMicMuted(bool muted);
    bool IsSilent() const { return MicMuted || _micDenied || _micMissing; }    // nobody can hear the player
    void SetSpeakerMuted(bool muted);
    void Tick(bool keyHeld, bool typing);    // every frame
    bool Transmitting() const { return _transmit.value_or(false); }

private:
    using Routine = Engine::Routine;

    const ZelkVoiceConfig* Config() const { return _config ? &*_config : nullptr; }
    Routine Pump();
    Routine Once();
    Routine FetchConfig(IZelkVoiceBackend::Source source);
    Routine SignIn(IZelkVoiceBackend::Source source);
    Routine Join(std::string channel);
    Routine Leave(std::string channel);
    Routine LeaveAll();
    Routine Stop();
    bool HasChangedSince(uint32_t guild);
    void Advance(VoiceTrigger trigger) { Status = ZelkVoiceStateMachine::Next(Status, trigger); }
    void GoOff();
    void Fail(const char* key, const std::exception_ptr& error = {});
    void Refused(const ZelkVoiceRefusedException& refusal, const std::string& channel = {});
    void ForgetChannels();
    void OnChannelLeft(const std::string& channel);

    bool IsSilenced(uint32_t roleId) const { return Settings->MemberMuted(roleId) || _blocked.contains(roleId); }
    void ApplyMembers();
    void ApplyDevices();
    void WatchMicrophone();

    SourceFunction _source;
    std::optional<ZelkVoiceConfig> _config;
    ZelkGuildVoicePlan::Channels _joined, _refused;
    std::set<std::string> _applied;    // participants who have got their saved settings
    std::set<uint32_t> _blocked;
    std::shared_ptr<const Roster> _roster = std::make_shared<Roster>();
    std::optional<bool> _transmit;    // none: the backend has not been told
    bool _pumping = false, _again = false, _stopped = false, _micDenied = false, _micMissing = false;
    bool _passEnds = false;    // a step has ended the pass
    std::vector<Base::Subscription> _subscriptions;
    Engine::Errands _errands;
};

}
