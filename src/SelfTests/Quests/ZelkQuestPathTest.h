#pragma once

#include "Features/Items/ZelkItem.h"
#include "Features/Quests/ZelkQuests.h"
#include "SelfTests/Scenario.h"

#include <set>

namespace Zelk::SelfTests {

/// A new character plays the story as a player would: it follows the links, talks, fights, gathers what falls, puts things on,
/// learns, buys, and works at the forge. What it finds is an issue, with a picture.
class ZelkQuestPathTest final : public Scenario {
    using Quest = Quests::ZelkQuests::Quest;
    using ItemPtr = Items::ItemPtr;
    struct Work;    // at the forge

    Routine Steps() override;
    void Conclude() override;

    // ---- The story: ZelkQuestPathTest.cpp
    void Follow();
    Routine PlayChain(int32_t target);
    Routine TakeStep(Quest m);
    Quest ActiveMain() const;    // the part that runs; null: none
    static Quest Find(int32_t id) { return Quests::ZelkQuests::Instance->Find(id); }
    static std::string State(int32_t id);
    Routine CheckTexts(Quest m);
    Routine Issue(std::string kind, std::string key, std::string text);    // once for a kind and a key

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
    Routine FollowTracker(Quest m);
    Routine OpenQuestWindowAndGo(Quest m);
    Routine RunDialog(Quest m);
    size_t ChooseAnswer(const Quests::ZelkQuest& quest, const std::set<std::string>& given) const;
    Routine Buy(Quest m);
    bool Talks() const;

    // ---- Monsters, and what lies and grows: ZelkQuestPathTest.Fights.cpp
    Routine WalkTo(Vec2 place, float within);
    Routine Kill(Quest m, Vec2 camp);
    Routine FightOne(Npc monster);
    Routine PressSkill();
    Routine GatherLoot();
    Routine GatherAt(Vec2 place);

    // ---- Life: ZelkQuestPathTest.Life.cpp
    Routine Heal();
    Routine ManaIfLow();
    Routine Revive();

    // ---- Works and things that a quest teaches, and flights: ZelkQuestPathTest.Works.cpp
    static const Work* WorkOf(const Quests::ZelkQuest& quest);
    Routine Stove(Quest m, const Work* work);
    Routine UseFromBag(int32_t excel);
    Routine PepperTheThief(Quest m);
    Routine FlyAround();
    Routine FlightWatch();
    std::string CameraOccluders() const;

    // ---- Gear and skills: ZelkQuestPathTest.Upkeep.cpp
    Routine Prepare(Quest m);
    Routine WearGear();
    Routine LearnSkills();
    Routine CursorCheck();
    Routine EnsureBagSpace(int32_t need);
    Routine ClickCell(Items::ZelkCell cell, int button);

    std::vector<std::string> _completed, _issues, _skipped, _levelUps;
    std::set<std::string> _issueKeys;
    std::vector<int32_t> _acceptOrder;
    std::vector<Base::Subscription> _notes;
    int32_t _deaths = 0, _issueNo = 0, _flights = 0, _noMainLv = 0;
    int32_t _boostTp = 0, _boostHp = 0, _boostKill = 0, _boostLv = 0;
    size_t _skillKey = 2;    // the entry of the bar that was pressed last
    std::map<int32_t, std::set<std::string>> _boost;
    std::set<uint32_t> _npcHpDone, _npcKillDone;
    double _lastPotion = -100, _lastMana = -100, _lastKillAll = -100;
};

}
