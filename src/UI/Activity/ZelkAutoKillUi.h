#pragma once

#include "Features/Activity/ZelkAutoKill.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Fwd.h"
#include "UI/W5Kit/ZelkW5Refresh.h"

#include <unordered_map>

namespace Zelk::Engine::Ui {
class Toggle;
}
namespace Zelk::Game {
class ZelkCombat;
class ZelkNpc;
}
namespace Zelk::Net {
class NetEvent;
}

namespace Zelk::UI {

/// The hunt itself, in both generations: while the server allows it, it attacks what is near the place where it began. With
/// it come the legacy strip and settings.
class ZelkAutoKillUi : public Engine::Component {
public:
    using ZelkAutoKill = Zelk::AutoKill::ZelkAutoKill;

    ZelkAutoKillUi();
    static Ref<ZelkAutoKillUi> Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client);
    static ZelkAutoKill* AutoKill() { return ZelkAutoKill::Current(); }

    // ---- The hunt: ZelkAutoKillUi.cpp
    bool LoopActive = false;
    Vec2 Center;
    int32_t Kills = 0, Attacks = 0, Potions = 0;
    std::string LastReason;      // why it ended
    float HpThreshold = 0.5f;    // below which it drinks

    float Range() const { return AutoKill() ? AutoKill()->AttackRange() : 30; }
    float ReturnDist() const { return AutoKill() ? AutoKill()->ReturnDistance() : 35; }
    Ref<Game::ZelkCombat> Combat() const;
    Vec2 SelfPos() const;

    void Toggle();
    void BeginLoop();
    void EndLoop(const std::string& reason);
    void Tick();
    void Update() override;
    static constexpr float GoesOnAfter = 3;    // seconds that the character has stood still after an order of the player's own

    // ---- Whom it goes for: ZelkAutoKillUi.Prey.cpp
    static constexpr float StrikesFor = 5;       // seconds after its last blow a monster is still fighting the character
    static constexpr float UselessAfter = 15;    // seconds without any change of the enemy's life
    static constexpr float LeftAloneFor = 60;    // seconds
    Ref<Game::ZelkNpc> FindTarget(Vec2 from);    // the nearest one
    bool Strikes(const Game::ZelkNpc& npc) const;

    // ---- Strip and settings: ZelkAutoKillUi.Panel.cpp
    std::string StatusText() const;
    bool SettingsOpen() const;
    void ToggleSettings();
    void SaveSettings();
    void SetFlag(int32_t bit, bool on);
    std::vector<Ref<Box>> HitPanels() const;

private:
    void BuildStrip(const Ref<Box>& root);
    void BuildPanel(const Ref<Box>& root);
    void BuildSlider();
    void DrawStatus();

    void WatchOrders();
    bool WaitsForRelive();
    void Drink(const Game::ZelkCombat& combat);
    void TellFullBag();
    bool KeepsTarget(Game::ZelkCombat& combat);
    bool Attack(Game::ZelkCombat& combat, const Ref<Game::ZelkNpc>& npc);
    void WalkBack();

    void OnNet(const Net::NetEvent& e);
    bool IsPrey(const Game::ZelkNpc& npc) const;
    bool IsLeftAlone(const Game::ZelkNpc& npc) const;
    void LeaveAlone(const Game::ZelkNpc& npc);
    bool IsUseless(const Game::ZelkNpc& npc);
    bool IsOutOfTheWay(const Game::ZelkNpc& npc) const;

    Ref<ZelkGameClient> _client;
    ZelkW5Follower<ZelkAutoKill> _module;
    ZelkW5Refresh _second{0.25f};
    Ref<Box> _strip, _panel;
    Ref<Label> _status, _buttonLabel;
    std::vector<std::pair<int32_t, Ref<Engine::Ui::Toggle>>> _flags;
    double _nextTick = 0;
    int32_t _errands = 0;             // the client's number after the hunt's last order
    std::optional<double> _busyAt;    // with what the player has ordered, last
    uint32_t _chosen = 0;             // the player who was selected last
    Ref<Game::ZelkNpc> _lastTarget;
    bool _reliveAsked = false;
    bool _toldFullBag = false;

    std::unordered_map<uint32_t, double> _struckBy, _leftAlone;    // by the monster's number: when, and until when
    struct {
        uint32_t Crid = 0;
        float Life = 0;
        double Since = 0;
    } _fight;    // with the present enemy, since its life has changed
};

}
