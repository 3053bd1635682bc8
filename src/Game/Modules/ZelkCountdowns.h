#pragma once

#include "Game/Modules/ZelkModule.h"

#include <functional>

namespace Zelk::Game {

/// A countdown that the player sees.
struct ZelkCountdown {
    int32_t Type = 0;    // of a quest or a dungeon
    uint32_t Id = 0;     // of the quest, or of the dungeon's scene
    std::string Title;
    int32_t Seconds = 0;    // left
    double LastTick = 0;    // when they were counted last

    std::string ToString() const { return Base::Format("{0} {1} sn", Title, Seconds); }
};

/// The server wants something to be seen that stands on this client only.
struct ZelkClientObjSpec {
    uint32_t ActorId = 0, ActionId = 0, TextId = 0, LifeSeconds = 0;
    int32_t X = 0, Z = 0, DirRaw = 0;

    bool NearPlayer() const { return X < 0 || Z < 0; }
    float DirRadians() const { return float(DirRaw / 360); }    // whole ones: so the legacy client has it

    std::string ToString() const
    {
        return Base::Format("aktör {0} hareket {1} metin {2} {3} sn ({4}, {5})", ActorId, ActionId, TextId, LifeSeconds, X, Z);
    }
};

/// Keeps the countdowns that the server starts. One of a quest that the client does not know yet waits for it for a while.
class ZelkCountdowns : public Systems::ZelkModule {
public:
    explicit ZelkCountdowns(Systems::ZelkLink& link);

    static constexpr int32_t TypeQuest = 0, TypeDungeon = 1;
    static constexpr size_t Max = 4;
    static constexpr uint32_t LeftLabel = 1181, DungeonLabel = 1182, QuestLabel = 1183, TimeFormat = 1186;    // texts
    static constexpr float PendingSeconds = 30;

    std::vector<ZelkCountdown> Items;    // the newest first
    size_t PendingCount() const { return _pending.size(); }
    std::string TimeText(const ZelkCountdown& c) const;
    Base::Event<> Changed;

    std::optional<ZelkClientObjSpec> LastClientObj;
    Base::Event<const ZelkClientObjSpec&> ClientObjRequested;

    // Where it gets the rest from; a test has its own.
    std::function<std::string(int32_t sceneId)> SceneNameOf;
    std::function<std::optional<std::string>(int32_t questId)> QuestNameOf;    // none: not known yet
    std::function<int64_t()> ServerNow;
    std::function<double()> Clock = &Systems::ZelkLink::Now;
    std::function<std::string(uint32_t textId)> Text;

    void Tick(double now) override;

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnLeftWorld() override;

private:
    struct Pending {
        uint32_t Id;
        int64_t Stamp;    // the server's time when the seconds were counted
        int32_t Seconds;
        double Since;
    };

    void OnStart(const Protocol::Game::SPackMessage& m);
    void OnStop(const Protocol::Game::SPackMessage& m);
    void OnClientObject(const Protocol::Game::SPackMessage& m);
    void Add(int32_t type, uint32_t id, const std::string& title, int64_t seconds);
    void ForgetPending(uint32_t id);
    void TickPending(double now);

    std::vector<Pending> _pending;
};

}
