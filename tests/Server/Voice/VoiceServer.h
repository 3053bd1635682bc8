#pragma once

#include "Base/Files.h"
#include "Engine/Voice/VoiceLine.h"

namespace Server {

class GameWorld;

/// A real voice server as a child of this program, for this machine only, and the game server as its administrator. It starts
/// when somebody first asks for voice.
class VoiceServer {
public:
    static VoiceServer& Of(GameWorld& world);
    static bool IsInstalled();

    VoiceServer();
    ~VoiceServer() { Kill(); }

    std::string Certificate() const;    // the file that clients must trust
    std::string Address() const;
    const std::string Password;    // of all players

    bool Start();    // unless it runs. False when it can't be had
    void Kill();
    bool IsSwitchedOff = false;    // Start refuses

    /// Lets the user into that channel alone, which is made if need be, and returns his token for it. Throws when the voice
    /// server doesn't answer.
    std::string Admit(const std::string& user, const std::string& channel);
    void Expel(const std::string& user);      // his token ends
    void MoveOut(const std::string& user);    // unless he has a new token

private:
    struct Pass {
        std::string Channel, Token;
    };

    void WriteSettings() const;
    void Govern();
    void Hear();
    void WaitFor(const std::function<bool()>& condition);
    void SendRights(uint32_t id, const std::string& channel);

    const Zelk::Base::Files::TemporaryFolder _folder;
    const std::string _adminPassword;
    uint16_t _port = 0;
    int _process = 0;

    std::unique_ptr<Zelk::Engine::VoiceLine> _admin;
    bool _isSynced = false, _hasEnded = false;
    int _rightsTold = 0;
    std::map<std::string, uint32_t> _channels, _sessions;    // by name
    std::map<std::string, Pass> _passes;                     // by user
};

namespace VoiceRooms {
void Bar(GameWorld& world, uint32_t gid, uint16_t reason);    // he has left his guild, or was muted
}

}
