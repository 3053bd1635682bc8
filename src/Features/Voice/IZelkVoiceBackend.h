#pragma once

#include "Base/Event.h"
#include "Features/Voice/ZelkVoiceTokenSource.h"

namespace Zelk::Voice {

struct ZelkVoiceParticipant {
    std::string PlayerId, Channel;
    bool IsSelf = false, Speaking = false, LocalMuted = false;
    int32_t LocalVolume = ZelkVoicePolicy::DefaultVolume;
};

struct ZelkVoiceDevice {
    std::string Id, Name;    // an empty id: the system's own
    bool operator==(const ZelkVoiceDevice&) const = default;
};

/// The voice service of this run was started for another server.
struct ZelkVoiceRestartException : Base::Error {
    ZelkVoiceRestartException() : Error("yeniden başlatma gerekli") {}
};

/// Whatever carries the voice. Errors travel in the tasks; volumes go from 0 to 100.
class IZelkVoiceBackend {
public:
    using Devices = std::vector<ZelkVoiceDevice>;
    using Source = std::shared_ptr<ZelkVoiceTokenSource>;
    virtual ~IZelkVoiceBackend() = default;

    virtual bool LoggedIn() const = 0;
    virtual Errand LoginAsync(const ZelkVoiceConfig& config, Source tokens, uint32_t guildId) = 0;
    virtual Errand LogoutAsync() = 0;
    virtual Errand JoinAsync(const std::string& channel) = 0;
    virtual Errand LeaveAsync(const std::string& channel) = 0;

    virtual void SetInputMuted(bool muted) = 0;
    virtual void SetOutputMuted(bool muted) = 0;
    virtual void SetInputVolume(int32_t volume) = 0;
    virtual void SetOutputVolume(int32_t volume) = 0;
    virtual void SetParticipantVolume(const std::string& playerId, int32_t volume) = 0;
    virtual void SetParticipantMuted(const std::string& playerId, bool muted) = 0;

    virtual Devices InputDevices() const = 0;
    virtual Devices OutputDevices() const = 0;
    virtual Errand SetInputDeviceAsync(const std::string& id) = 0;
    virtual Task<bool> EnsureMicrophoneAsync() = 0;    // whether the program may record
    virtual bool LacksMicrophone() const = 0;          // though it may: the device can't be opened
    virtual Errand SetOutputDeviceAsync(const std::string& id) = 0;
    virtual std::vector<ZelkVoiceParticipant> Participants(const std::string& channel) const = 0;

    Base::Event<> Changed;
    Base::Event<const std::string&> ChannelLeft;    // without having asked for it
    Base::Event<> ConnectionLost, ConnectionRecovered;
    Base::Event<> ConnectionFailed, LoggedOut;    // all channels are forgotten
};

}
