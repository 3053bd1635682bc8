#pragma once

#include "Base/Refusal.h"
#include "Game/Modules/ZelkModule.h"
#include "GameData/Tables/FubenSceneTable.h"
#include "Protocol/Game/Activity/DungeonMessages.h"

namespace Zelk::Dungeon {

using GameData::Tables::FubenSceneRow;
using GameData::Tables::FubenSceneTable;

/// The leader of the team wants to enter a dungeon.
struct ZelkDungeonAsk {
    Protocol::Game::DungeonMessages::AskInfo Info;
    double ReceivedAt = 0, Deadline = 0;
    bool Answered = false;
    std::optional<bool> Accepted = {};

    float SecondsLeft() const;
    bool Waits() const { return !Answered && SecondsLeft() > 0; }
    std::string ToString() const;
};
using AskPtr = std::shared_ptr<ZelkDungeonAsk>;

/// Entering dungeons, and how often the player has today.
class ZelkDungeon : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    static constexpr uint16_t EntryPanel = 157, ErrCloneClose = 107, GameServerFull = 108;
    static constexpr uint16_t InfoEnterCount = 2, InfoCountFull = 6, InfoCooldown = 7, InfoGroupFull = 8;
    static constexpr uint32_t SceneFullText = 34217, SceneClosedText = 34218;
    static constexpr int32_t ScriptOnly = 2;                    // the team mode of dungeons that no window can enter
    static constexpr int32_t DailyGroup = 1, TrialGroup = 2;    // of dungeons that share a limit
    static constexpr int32_t VipBonusScenes[] = {38, 39, 40, 41, 62, 64, 77, 78, 30, 116};
    static inline float AskWaitSeconds = 20;

    static ZelkDungeon* Current();    // of the player's own connection; null while there is none

    // ---- The table, rules and texts: ZelkDungeon.Rules.cpp
    static const FubenSceneTable* Table();    // null: the client has none
    static const FubenSceneRow* RowOf(int32_t tableIndex) { return Table() ? Table()->ByIndex(tableIndex) : nullptr; }
    static const FubenSceneRow* RowOfScene(int32_t scene) { return Table() ? Table()->ForScene(scene) : nullptr; }
    static std::vector<FubenSceneRow> EntryRows();    // that a window offers
    static int32_t DailyDungeonMax(int32_t level) { return std::max<int64_t>(0, (int64_t(level) - 10) / 10 * 4); }
    int32_t CountOf(int32_t scene) const;
    std::optional<int32_t> RemainingToday(int32_t scene, int32_t vipLevel) const;
    int32_t ShareGroupEntered(int32_t group, const std::vector<FubenSceneRow>* rows = nullptr) const;

    static std::function<std::string(int32_t scene)> SceneNameOf;
    static std::function<std::optional<uint32_t>(int32_t phy)> SceneNameTextId;
    static std::optional<uint32_t> DefaultSceneNameTextId(int32_t phy);
    static uint32_t PanelErrorTextId(uint16_t code);    // 0: none
    static std::string PanelErrorText(uint16_t code, int32_t scene);
    static uint32_t WarningTextId(uint16_t code);
    static std::string WarningText(uint16_t code, std::string_view payload);
    static std::optional<std::string> ChangeSceneFailedText(uint16_t error, int32_t phy,
                                                            const std::function<std::string(uint32_t)>& text);

    /// Empty: ask nothing. It tells the player when he lacks the money, so ask only when he has clicked.
    std::string EnterConfirmText(int32_t tableIndex, std::optional<int64_t> effectiveFee = {}) const;

    // ---- The server: ZelkDungeon.cpp
    struct Result {
        uint16_t Code, Error;
        uint32_t Scene;
    };
    struct Panel {
        uint32_t Picture, Text, Effect;
    };
    std::map<int32_t, int32_t> Counts;        // entries today, by scene
    std::map<int32_t, uint32_t> Cooldowns;    // seconds
    bool InitListArrived = false;
    int32_t InitLists = 0, Resets = 0;
    AskPtr PendingAsk;
    std::vector<AskPtr> Asks;
    std::vector<Result> EntryResults;
    std::vector<Panel> Panels;
    std::vector<int32_t> FullScenes, ClosedScenes;
    std::function<int64_t()> MoneyProvider;    // -1: not known

    Base::Event<> CountsChanged, WindowRequested;
    Base::Event<const AskPtr&> AskReceived;
    Base::Event<std::optional<uint16_t>> EntryResult;    // the error; none: entered
    Base::Event<uint32_t, uint32_t, uint32_t> DangerPanel;
    Base::Event<int32_t> CountFull, InstanceClosed;
    Base::Event<uint16_t, const std::string&> Warning;

    static constexpr auto ParseInitList = &Protocol::Game::DungeonMessages::ReadFbInfoList;

    // Refusals only go to the log.
    void PanelState(bool open);
    Base::Refusal PanelEnter(int32_t tableIndex, int32_t scene);
    Base::Refusal Answer(bool accept, AskPtr ask = {});    // null: the pending one

    void Tick(double now) override;

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnLeftWorld() override;

private:
    using SPackMessage = Protocol::Game::SPackMessage;

    Base::Refusal Refused(std::string_view line);
    void OnInfo(const SPackMessage& m);
    void OnInitList(std::string_view payload);
    void OnAsk(std::string_view payload);
    void OnEntryResult(const SPackMessage& m);
    void OnWarning(const SPackMessage& m);
    void OnDangerPanel(std::string_view payload);
    void OnSceneFailed(const SPackMessage& m);
};

}
