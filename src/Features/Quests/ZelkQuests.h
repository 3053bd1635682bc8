#pragma once

#include "Base/Event.h"
#include "Base/OrderedMap.h"
#include "Base/Refusal.h"
#include "Engine/Core/Component.h"
#include "Features/Quests/ZelkQuest.h"

#include <memory>
#include <string>
#include <vector>

namespace Zelk::Game {
class ZelkGameClient;
}

namespace Zelk::Net {
class NetEvent;
struct TaskListEvent;
}

namespace Zelk::Quests {

/// A hint that the server wants shown.
struct ZelkFirstTip {
    bool Ex = false;
    int32_t Type = 0;
    uint32_t TextId = 0;        // 0: none
    std::string Target = {};    // the control that it points at; "Hide" takes the hint away
};

/// The quests of the player, running and finished, and the small messages by which the server guides a beginner.
class ZelkQuests : public Engine::Component {
public:
    using Quest = std::shared_ptr<ZelkQuest>;

    static inline Engine::Ref<ZelkQuests> Instance;
    static Engine::Ref<ZelkQuests> Ensure(const Engine::Ref<Game::ZelkGameClient>& client);

    Engine::Ref<Game::ZelkGameClient> client;
    bool ListReceived = false;
    int32_t Updates = 0;
    int32_t LastChangedId = -1;    // accepted, or a step further
    int32_t Guide = -1;
    int32_t GuideSeconds = 0;
    int32_t ListRequests = 0;

    // A failing subscriber stops nobody. Those about quests come when the whole message has been taken in.
    Base::Event<> ListChanged;
    Base::Event<> onChanged;
    Base::Event<const Quest&> Accepted;
    Base::Event<const Quest&, int32_t> StepChanged;
    Base::Event<const Quest&> CountChanged;
    Base::Event<const Quest&> Completed;
    Base::Event<int32_t> Removed;
    Base::Event<int32_t, int32_t> GuideChanged;    // mode, seconds
    Base::Event<uint32_t, uint32_t, uint32_t> MovieScreenRequested;
    Base::Event<uint32_t> ShortcutItemTip;
    Base::Event<const ZelkFirstTip&> FirstTipRequested;

    Quest Find(int32_t id) const;    // active or finished
    std::vector<Quest> Active() const;
    std::vector<Quest> Finished() const;
    std::string Summary() const;

    // Both are refused outside the world, where the server would not hear of them.
    void SetTrace(int32_t id, bool on);
    Base::Refusal Abandon(int32_t id);    // the quest goes when the server says so
    void RequestList();
    void Changed();

    static const ZelkQuestDef* Def(int32_t id);
    static ZelkFirstTip FirstTipOf(bool ex, int32_t type);
    static uint32_t NoticeTextId(uint16_t type, uint16_t para3, bool deleted, bool existed, bool complete, bool announce);
    static std::string NoticeText(uint32_t textId, int32_t nameId);
    static void ShowNotice(uint32_t textId, int32_t nameId);

    void Wake() override;
    void Enable() override;
    void Update() override;
    void Disable() override;
    void Destroyed() override;

private:
    void OnNet(const Net::NetEvent& e);
    void OnLeftWorld();
    void OnTaskList(const Net::TaskListEvent& list);
    void OnHint(const Protocol::Game::SPackMessage& m);
    Quest Take(const Protocol::Game::TaskListEntry& entry);
    void Announce(const Net::TaskListEvent& list, const Quest& quest);
    bool InWorld() const;

    Base::OrderedMap<int32_t, Quest> _active, _done;
    bool _askedThisEntry = false;
};

}
