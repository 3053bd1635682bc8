#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Core/Keys.h"
#include "Features/Voice/ZelkGuildVoiceSession.h"

namespace Zelk::Social {
class ZelkGuild;
}

namespace Zelk::Voice {

class ZelkVoiceGameSource;

/// Drives the guild's voice chat for the whole run: tells the session of the guild, the talk key and the end of a stay.
class ZelkGuildVoice : public Engine::Component {
public:
    static inline Engine::Ref<ZelkGuildVoice> Instance;
    static void Boot();
    static bool Typing();
    static bool TalksWith(Engine::Key key);    // in a room, where it is held to talk

    ZelkGuildVoiceSession& Session();    // made when there is none
    ZelkGuildVoiceSession* ExistingSession() const { return _session.get(); }

    // For tests.
    ZelkGuildVoiceSession& Use(std::shared_ptr<IZelkVoiceBackend> backend, IZelkVoiceBackend::Source source,
                               std::shared_ptr<ZelkVoiceSettings> settings = {});
    const Social::ZelkGuild* GuildOverride = nullptr;
    std::function<bool()> KeyOverride;
    static inline bool AutoSource = true;    // it installs the game server's tokens

    void Wake() override;
    void Update() override;
    void Destroyed() override;

private:
    void InstallSource();
    void StopOnce();
    void RefreshRoster(const Social::ZelkGuild& guild);
    void Announce();
    void OnQuit();

    std::unique_ptr<ZelkGuildVoiceSession> _session;
    std::shared_ptr<ZelkVoiceGameSource> _gameSource;
    Base::Subscription _serverChanges, _mapChanges;
    const std::shared_ptr<Roster> _roster = std::make_shared<Roster>();
    size_t _rosterHash = 0;
    double _nextRoster = 0;
    std::string _lastNotice;
    Errand _stopping;
};

}
