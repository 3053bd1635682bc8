#pragma once

#include "Features/Voice/ZelkVoiceTokenSource.h"
#include "Game/Modules/InGame.h"

namespace Zelk::Voice {

/// Asks the game server for the voice configuration and for tokens. It may outlive its link, and then offers nothing.
class ZelkVoiceGameSource : public ZelkVoiceTokenSource {
public:
    static inline float AnswerSeconds = 10;

    explicit ZelkVoiceGameSource(Systems::ZelkLink& link);
    ~ZelkVoiceGameSource() override { Detach(); }

    Systems::ZelkLink* Link() const;    // null once it is gone or detached
    void Detach();

    bool Supported() const override { return Link() && Systems::InGame(*Link()) && !_unavailable; }
    ConfigTask GetConfigAsync(uint32_t guildId) override;
    Task<std::string> GetTokenAsync(const ZelkVoiceTokenRequest& request) override;

    Base::Event<int32_t> Changed;    // with the server's reason

private:
    using Reply = std::optional<Protocol::Game::SPackMessage>;

    template <typename T>
    Task<T> Ask(uint16_t operation, std::string payload, std::string note, T (ZelkVoiceGameSource::*read)(const Reply&));
    Engine::Routine GiveUp(uint16_t id, std::string note);
    void Complete(uint16_t id, const Reply& reply);
    void FailAll();
    void OnEvent(const Net::NetEvent& event);
    std::optional<ZelkVoiceConfig> ReadConfig(const Reply& reply);
    std::string ReadToken(const Reply& reply);

    Systems::ZelkLink* const _link;
    std::vector<Base::Subscription> _subscriptions;
    std::map<uint16_t, std::function<void(const Reply&)>> _pending;
    uint16_t _lastId = 0;
    bool _unavailable = false;    // until the next map, or until the server tells of a change
    Engine::Errands _timers;
};

}
