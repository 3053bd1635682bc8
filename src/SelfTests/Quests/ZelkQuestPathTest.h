#pragma once

#include "Engine/Core/Keys.h"
#include "Features/Items/ZelkItem.h"
#include "Features/Quests/ZelkQuests.h"
#include "SelfTests/LogWatch.h"
#include "SelfTests/Scenario.h"

#include <array>
#include <chrono>
#include <set>

namespace Zelk::Fx {
class ZelkCombatFx;
class ZelkFxEffect;
}

namespace Zelk::Engine::Ui {
class Button;
}
namespace Zelk::Skills {
struct ZelkSkillSlot;
}

namespace Zelk::SelfTests {

/// A character plays the story as a player would: it follows the links, talks, fights, gathers what falls, puts things on, learns,
/// buys, and works at the forge. What it finds is an issue, with a picture.
class ZelkQuestPathTest final : public Scenario {
public:
    void Start() override;
    void Update() override;    // keeps an eye on what no step looks at

private:
    using Quest = Quests::ZelkQuests::Quest;
    using ItemPtr = Items::ItemPtr;
    static constexpr int32_t FirstQuest = 20020;
    // To learn the forge's works with; the last one is to be taken apart.
    static constexpr std::array<int32_t, 6> Tutorial = {152017, 172020, 202018, 182016, 162019, 679999};
    static constexpr int32_t Cave = 49;

    Routine Steps() override;
    void Conclude() override;

    // ---- From the log-in to the first quest: ZelkQuestPathTest.Start.cpp
    Routine Begin();
    Routine LogInByForm();
    Routine TypeAccount(std::string user);
    Routine DismissQueryFailBox(std::string where);
    Routine FirstQuests();

    // ---- The story: ZelkQuestPathTest.cpp
    Routine PlayProbes();
    Routine PlayStory();
    void Follow();
    Routine PlayChain(int32_t target);
    Quest ActiveMain() const;    // the part that runs; null: none
    static Quest Find(int32_t id) { return Quests::ZelkQuests::Instance->Find(id); }
    static std::string State(int32_t id);
    Routine CheckTexts(Quest m);
    static bool HasCodes(std::string_view text);
    Routine Issue(std::string kind, std::string key, std::string text);    // once for a kind and a key

    // ---- By hand, as long as a click would land: ZelkQuestPathTest.Input.cpp
    Routine Click(Engine::Ref<Engine::Component> target, std::string what, bool* reached = nullptr);
    Routine ClickAt(Engine::Ref<Engine::Ui::Box> target, Vec2 point, std::string what);
    Routine Key(Engine::Key key);
    static Engine::Ref<Engine::Ui::Box> W5Twin(const Engine::Component& hidden);
    static Engine::Ref<Engine::Ui::Button> W5ZtlButton(std::string_view name);

    // ---- To other scenes, and who is there: ZelkQuestPathTest.Travel.cpp
    static bool IsOpenScene(int32_t scene);
    static int32_t SceneLevel(int32_t scene);    // that its gate asks for
    Routine EnsureGateLevel(int32_t to);
    Routine GoScene(int32_t scene, Vec2 place);
    Routine EnsureScene(int32_t scene, Vec2 place);
    Routine AfterLoginGuard();    // before a thing is used
    double Elapsed() const;       // seconds
    std::string WhereNow() const;
    Npc NearestOf(Vec2 from, const std::function<bool(const Npc&)>& test) const;    // among the living; unset: none
    Npc NearestTalkable(Vec2 place, float range) const;
    Npc AliveNpc(uint32_t excelId) const;
    Npc RoomTalkNpc() const;                                              // in a room of the story only,
    Npc InRoomTarget(const Quests::ZelkQuest& quest, bool kill) const;    // as this one
    bool TapWorld(const Npc& npc);
    bool TapAttack(const Npc& monster);

    // ---- What a step asks for: ZelkQuestPathTest.Dispatch.cpp
    struct Goal {
        int32_t Scene = 0;
        Vec2 Place = {};
        bool Fights = false;
        bool IsInLog = false;    // its link there leads to it
    };
    Routine TakeStep(Quest m);
    std::function<Routine()> Special(Quest m);
    Routine TakeStepWithoutPlace(Quest m);
    Routine LookInRoom(Quest m, Goal* goal);
    Routine ActAt(Quest m, Goal goal);
    Routine TalkThere(Quest m, int32_t scene, Vec2 place);
    Routine UseQuestThing(Quest m, int32_t thing, Vec2 place);

    // ---- On a later part's behalf, by a game master's commands: ZelkQuestPathTest.Fast.cpp
    static bool FastMode();    // also travels so
    static bool GmMode();
    Routine FastSetup();
    Routine LevelTo(int32_t need, std::string why);
    Routine ChainJump(int32_t quest);
    Routine SkipIfListed(Quest m);
    Routine NoMainLevel();
    static int32_t ExpectedLevel(int32_t quest);
    Routine FastTravel(int32_t scene, Vec2 place, float near);
    bool KillAllNow(int32_t killsBefore);
    void FastHit(const Npc& monster, double fought);
    void Boost(const std::string& what, int32_t quest = -1);    // of the present part
    std::string BoostOf(int32_t quest) const;
    std::string BoostSummary() const;

    // ---- To people, and what they say and sell: ZelkQuestPathTest.People.cpp
    Routine Talk(Quest m);
    struct Help {    // of others, on his way
        int32_t Corrections = 0, Teleports = 0;
        bool operator==(const Help&) const = default;
    };
    Help HelpSoFar() const;
    Routine TalkAt(Quest m, int32_t scene, Vec2 place, std::optional<Help> beforeLink = {});
    Routine TalkToNpc(Quest m, Npc npc);
    Routine Approach(Quest m, int32_t scene, Vec2 place, bool byLink, double start);
    Routine OpenTalk(Npc npc);
    Routine FollowTeleport(Quest m, Vec2 place, Vec2 from);
    Routine FollowTracker(Quest m);
    Routine OpenQuestWindowAndGo(Quest m);
    Routine AwaitFilmsEnd();
    Routine RunDialog(Quest m);
    std::string PageText() const;
    Routine CheckPage(std::string who, std::vector<std::string> answers, int32_t number);
    size_t ChooseAnswer(const Quests::ZelkQuest& quest, const std::vector<std::string>& texts,
                        const std::set<std::string>& given);
    Routine CloseNpcPanels(std::string who);
    Routine Buy(Quest m);
    bool Talks() const;

    // ---- Those who fall upon him on his way: ZelkQuestPathTest.Road.cpp
    Routine OnTheWay(Condition isOver, std::function<void()> walkOn, double timeout, std::string what, bool fail = true);
    Routine Reach(Quest m, int32_t scene, Vec2 place, Condition isOver);
    Routine Defend();
    Routine Ambush();
    std::vector<uint32_t> LastAttackers(size_t lines) const;    // one for each hit, the newest last
    std::string Attackers() const;
    Npc RecentAttacker(float range) const;

    // ---- Monsters: ZelkQuestPathTest.Fights.cpp
    Routine WalkTo(Vec2 place, float within, std::string why = {});
    Routine WalkToCamp(Quest m, int32_t scene, Vec2 camp);
    std::vector<Npc> MonstersNear(Vec2 place, float range) const;    // the nearest to himself first
    static std::string Prey(const Quests::ZelkQuest& quest);         // whom the step names; empty: nobody
    Npc ChoosePrey(const std::string& name, Vec2 camp, bool isPatient) const;
    Npc SummonedTarget(const Quests::ZelkQuest& quest, Vec2 place) const;
    Routine Kill(Quest m, int32_t scene, Vec2 camp);
    Routine KillInRegions(Quest m, std::vector<Vec2> regions);
    Routine FightPrey(Npc monster);
    Routine FightOne(Npc monster, double seconds, Condition isEnough = {});
    Routine Fight(Npc monster, double seconds, Condition isEnough);
    Routine PressSkill();

    // ---- What lies and grows: ZelkQuestPathTest.Gathering.cpp
    Routine GatherLoot();
    Routine GatherAt(Vec2 place, Quest m = nullptr);
    Routine Gather(uint32_t crid);

    // ---- Rooms with rules of their own: ZelkQuestPathTest.Rooms.cpp
    static constexpr std::array<uint32_t, 5> ClassTrainers = {16002, 16003, 16004, 16005, 16011};
    struct Bruiser;
    Routine DreamBoss(Quest m);
    Routine PepperTheThief(Quest m);
    Routine SecretTunnel(Quest m);
    Routine CatchTheThief(Quest m);
    bool Bruiser48Alive();
    Routine Bruiser48(Quest m);

    // ---- Life: ZelkQuestPathTest.Life.cpp
    Routine Heal();
    Routine ManaIfLow();
    Routine Revive();
    Routine Recover();

    // ---- At the forge: ZelkQuestPathTest.Works.cpp
    static constexpr int32_t TutorialCrystal = 423152;
    Routine Stove(Quest m, std::string op);
    Routine CrystalCompose(Quest m, int32_t stone);
    Routine OpenForge();
    Routine CloseForge();
    Routine ShowForgePage(std::string name, int32_t page, std::string op);
    Routine PressInForge(std::string name, Engine::Ref<Engine::Component> old, std::string what);
    static ItemPtr TrainingItem(std::string_view op);    // null: none
    Routine TakeOff(uint32_t erid);

    // ---- What a quest gives to use or to carry: ZelkQuestPathTest.Things.cpp
    static ItemPtr Held(int32_t excel);
    Routine UseFromBag(ItemPtr item);
    Routine UseItemAt(Quest m, int32_t excel, Vec2 place);
    Routine ItemSkillOn(int32_t excel, Npc target);
    Routine PutDownAt(Quest m, Vec2 place);

    // ---- Flights: ZelkQuestPathTest.Flights.cpp
    Routine FlyAround();
    Routine FlightWatch();
    std::string CameraOccluders() const;

    // ---- Probes: ZelkQuestPathTest.Anim.cpp and ZelkQuestPathTest.Bridge.cpp
    class AnimProbe;
    struct Hunt;
    struct Bridges;
    Routine AnimTest(std::string label);
    Routine AnimSampler();
    void CheckModel(const Npc& monster, bool hasFought = false);
    Routine BridgeTest(std::string label);

    // ---- Between the steps: ZelkQuestPathTest.Watch.cpp
    void Beat();
    void CountFrame();
    void CheckOrphanFx();
    Routine ReportWatched();    // what was seen since the last time
    std::string FrameRates() const;

    // ---- Gear and skills: ZelkQuestPathTest.Upkeep.cpp
    Routine KeepFit();
    Routine Prepare();
    static Items::ItemList BetterGear();
    Routine WearGear();
    Routine LearnSkills();
    Routine LearnSlot(const Skills::ZelkSkillSlot& slot);
    Routine CheckBar();
    Routine CursorCheck();
    Routine EnsureBagSpace(int32_t need);
    Routine DeleteMaterials(int32_t need, const std::string& wanted, std::vector<std::string>& thrown);
    Routine ClickCell(Items::ZelkCell cell, int button);

    struct WatchedFx {
        Engine::Ref<Fx::ZelkFxEffect> Effect;
        int32_t Generation;
        double Since;
        std::string Kind;
    };
    std::vector<WatchedFx> _fxWatch;
    Engine::Ref<Fx::ZelkCombatFx> _fxSource;
    Base::Subscription _fxSpawned;
    std::string _orphanPending;
    std::optional<LogWatch> _log;
    int32_t _exceptionsTold = 0;
    std::set<int32_t> _lowFpsScenes;
    std::chrono::steady_clock::time_point _fpsWindowStart;
    int32_t _fpsFrames = 0, _fpsSamples = 0;
    double _fpsSum = 0, _fpsWorst = 0, _lastBeat = 0;
    bool _lowFpsPending = false;

    double _t0 = 0;      // when it began
    Vec2 _lastCut;       // where a walk has ended too early
    int32_t _tps = 0;    // walks that a game master has shortened
    bool _createdHere = false, _realKeys = false;
    int32_t _keysSent = 0, _keysCode = 0;    // by the window system, and into the game

    std::string _passed, _failed;    // the last line
    std::vector<std::string> _completed, _issues, _skipped, _levelUps;
    std::set<std::string> _issueKeys;
    std::vector<int32_t> _acceptOrder;
    std::vector<Base::Subscription> _notes;
    int32_t _deaths = 0, _issueNo = 0, _flights = 0, _noMainLv = 0, _roadFights = 0;
    int32_t _boostTp = 0, _boostHp = 0, _boostKill = 0, _boostLv = 0;
    size_t _skillKey = 2;    // the entry of the bar that was pressed last
    std::map<int32_t, std::set<std::string>> _boost;
    std::set<uint32_t> _npcHpDone, _npcKillDone;
    double _lastPotion = -100, _lastMana = -100, _lastManaGm = -100, _lastKillAll = -100, _lastRepeatHp = -100,
           _lastDefend = -100;
    bool _deadPotionChecked = false;
    int32_t _preparedAt = -1;            // his level then
    int64_t _gearCheckedAt = -1;         // and how many quests he had done
    std::set<int32_t> _learnFailed;      // places in the list of skills
    std::set<uint32_t> _modelChecked;    // by table id
    std::map<uint32_t, Engine::Ref<AnimProbe>> _animProbes;
    bool _animSampling = false;
};

}
