#pragma once

#include "Engine/Core/Component.h"
#include "Game/Modules/ZelkModule.h"

#include <array>
#include <unordered_map>

namespace Zelk::Game {
class ZelkCombat;
}

namespace Zelk::Items {
class ZelkInventory;
}

namespace Zelk::Quests {

struct ZelkQuest;
class ZelkQuests;

/// Which quests the player could take now, and where. Follows the quests, the bag and the level; reads no message itself.
class ZelkQuestCue : public Systems::ZelkModule {
public:
    static constexpr int32_t StateOver = -2, StateInvalid = -1, StateLoopCanAccept = 0, StateCueCanNotAccept = 1;
    static constexpr int32_t StateCanAccept = 2, StateIsGoing = 3, StateComplete = 4;    // complete: on its last step
    static constexpr std::array<int32_t, 4> ItemPanels = {1, 23, 24, 2};                 // where a needed item counts

    /// An NPC that offers a quest. A condition of -1 is none.
    struct CueRow {
        int32_t TaskId = -1;
        int32_t Scene = -1;
        int32_t NpcNameId = -1;
        int32_t X = 0, Z = 0;
        int32_t NeedDoing = -1;
        int32_t NeedComplete = -1;
        uint8_t NeedLevel = 255;    // the low byte of NeedLevelRaw: none is 255 here
        int32_t NeedLevelRaw = -1;
        std::array<int32_t, 4> NeedItems = {-1, -1, -1, -1};
    };
    struct InfoNode {
        int32_t TaskId = -1;
        int32_t NameId = -1;
        int32_t Exp = 0;
        int32_t Money = 0;
        bool FromTaskInfo = false;    // no circle task
        std::array<int32_t, 4> Groups = {-1, -1, -1, -1};
        std::array<int32_t, 4> Counts = {};
    };
    using Lookup = std::function<int32_t(int32_t id)>;
    using QuestList = std::function<std::vector<std::shared_ptr<ZelkQuest>>()>;
    using SceneNames = std::function<std::optional<uint32_t>(int32_t scene)>;
    using ByScene = Base::OrderedMap<uint32_t, std::vector<int32_t>>;    // by the text id of the scene's name

    // The tables, read on first use and again for another client folder.
    static std::string Root();
    static bool TablesLoaded();
    static const std::vector<CueRow>& Rows();
    static const InfoNode* Info(int32_t id);
    static const CueRow* FirstRow(int32_t id);
    static void SetTablesForTest(std::optional<std::vector<CueRow>> rows, std::optional<std::vector<InfoNode>> info);

    static bool IsGoingStep(uint8_t flow, uint8_t done, int32_t n);
    static int32_t ShowLevel(const CueRow& row, const Lookup& stateOf, int32_t level, const Lookup& itemStacks);
    static int32_t Count(const std::vector<CueRow>& rows, const Lookup& stateOf, int32_t level, const Lookup& itemStacks,
                         const std::function<bool(int32_t)>& infoHas, const SceneNames& sceneName, ByScene* byScene);

    explicit ZelkQuestCue(Systems::ZelkLink& link);

    int32_t ActiveCount = 0;
    int32_t Refreshes = 0;
    ByScene ActiveByScene;
    Base::Event<int32_t> Refreshed;

    // Where it learns what it needs; tests put their own.
    std::function<int32_t()> Level;
    QuestList Active, Finished;
    Lookup ItemStacks;
    SceneNames SceneName;
    std::function<bool(int32_t id)> InfoHas;

    std::unordered_map<int32_t, int32_t> States() const;
    int32_t Refresh();
    void Tick(double now) override;

protected:
    void OnEvent(const Net::NetEvent&) override {}
    void OnLeftWorld() override;

private:
    void Bind();

    Engine::Ref<ZelkQuests> _quests;
    Engine::Ref<Items::ZelkInventory> _inventory;
    Engine::Ref<Game::ZelkCombat> _combat;
    std::vector<Base::Subscription> _heard;
    int32_t _lastScene = -1;
    bool _isStale = false;
};

}
