#pragma once

#include "Base/Event.h"
#include "Engine/Core/Errands.h"
#include "Engine/Voice/VoiceLine.h"

namespace Zelk::Engine {

/// A voice room as the game sees it: signing in, one channel at a time, who is there and who speaks. A line that breaks is taken
/// up again by itself. Main thread only; volumes go from -50 to 50, and 0 changes nothing.
class VoiceService {
public:
    /// Gives the token for signing in, or for that channel when one is named.
    using Tokens = std::function<Task<std::string>(const std::string& channel)>;

    struct Participant {
        std::string PlayerId;
        uint32_t Channel = Mumble::RootChannel;
        bool IsSelf = false, Speaking = false, Muted = false;
        int32_t Volume = 0;
    };

    VoiceService();
    ~VoiceService();

    // Set before signing in.
    std::string AlsoTrusted;    // a file of certificates; from ZELK_VOICE_CA
    Microphone::Kind Microphones = Microphone::System();
    double RecoverSeconds = 30;
    const std::shared_ptr<Chorus> Heard = std::make_shared<Chorus>();    // the speakers play it while they are open

    Errand SignIn(std::string server, std::string playerId, Tokens tokens);
    void SignOut();
    bool SignedIn() const { return _signedIn; }

    Errand Join(std::string channel);
    void Leave();
    const std::string& Channel() const { return _channel; }    // empty: in none
    std::vector<Participant> Participants() const;             // of that one

    void SetInputMuted(bool muted);
    void SetOutputMuted(bool muted);
    void SetInputVolume(int32_t volume);
    void SetOutputVolume(int32_t volume);
    void SetVolume(std::string_view playerId, int32_t volume);
    void SetMuted(std::string_view playerId, bool muted);
    void ChooseMicrophone(std::string name);
    bool LacksMicrophone() const { return _lacksMicrophone; }    // while in a channel; it is tried again now and then

    Base::Event<> Changed;
    Base::Event<const std::string&> ChannelLeft;    // not by Leave
    Base::Event<> Recovering, Recovered, FailedToRecover;
    Base::Event<> SignedOut;    // by the server

private:
    Routine Connect();
    Routine FirstConnect();
    Routine Enter(std::string channel);
    Routine WaitFor(std::function<bool()> condition);    // throws when the line ends, is refused or takes too long
    Routine Recover();
    Routine Pump();

    void Take(const VoiceLine::News& news);
    void Take(const Mumble::Message& message);
    void TakeUser(const Mumble::Message& message);
    void Drop();
    void ApplyKnobs();
    void ApplyGain(uint32_t session, const Participant& user) const;
    const Participant* Own() const;

    std::string _server, _playerId;
    Tokens _tokens;
    std::unique_ptr<VoiceLine> _line;
    std::string _trouble;    // why the line has ended, or what was refused
    bool _signedIn = false, _recovering = false, _isPlayed = false;

    std::optional<uint32_t> _session;
    std::map<uint32_t, std::string> _channels;
    std::map<uint32_t, Participant> _users;    // by session
    std::string _channel;

    std::string _microphone;
    bool _lacksMicrophone = false;
    bool _inputMuted = true, _outputMuted = false;
    int32_t _inputVolume = 0, _outputVolume = 0;

    Errands _pump, _errands;    // last: they use all the rest
};

}
