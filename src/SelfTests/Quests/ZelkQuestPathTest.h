#pragma once

#include "Features/Items/ZelkItem.h"
#include "Features/Quests/ZelkQuests.h"
#include "SelfTests/Scenario.h"

#include <set>

namespace Zelk::SelfTests {

/// A new character plays the story as a player would: it follows the links, talks, fights, gathers what falls, puts things on,
/// learns, buys, and works at the forge.
class ZelkQuestPathTest final : public Scenario {
    using Quest = Quests::ZelkQuests::Quest;

    Routine Steps() override;
    void Conclude() override;

    // ---- The story: ZelkQuestPathTest.cpp
    Routine PlayStory(int32_t target);
    Routine TakeStep(Quest quest);
    static Quest Current();    // the part that runs; null: none
    static std::string StateOf(int32_t id);
    void CheckText(const std::string& where, std::string_view text);

    // ---- To people, and what they say and sell: ZelkQuestPathTest.People.cpp
    Routine Visit(Quest quest);
    Routine FollowLink(Quest quest);
    Routine HearOut(Quest quest);
    std::string ChooseAnswer(const Quests::ZelkQuest& quest, const std::set<std::string>& given, size_t& row) const;
    Routine Buy(Quest quest);
    bool Talks() const;

    // ---- Monsters, and what lies and grows: ZelkQuestPathTest.Fights.cpp
    Routine Hunt(Quest quest, Vec2 camp);
    Routine GoTo(Vec2 place);
    Routine Kill(Npc monster);
    Routine Heal();
    Routine GatherLoot();
    Routine Relive();
    Routine PickHerb();

    // ---- A game master's help on the way to a later part: ZelkQuestPathTest.Fast.cpp
    static bool IsFast();      // he also travels at once
    static bool IsHelped();    // nothing hurts, and monsters fall
    Routine Hasten();
    Routine RaiseTo(int32_t level);
    Routine JumpTo(int32_t quest);
    Routine SkipBroken(Quest quest);
    Routine Approach(Quest quest);
    void Weaken(const Npc& monster, double fought);

    // ---- Works and things that a quest teaches: ZelkQuestPathTest.Works.cpp
    static bool AsksForWork(const Quests::ZelkQuest& quest);
    static Items::ItemPtr ToolFor(const Quests::ZelkQuest& quest);    // that the step names; null: none
    Routine WorkAtForge(Quest quest);
    Routine UseAt(Quest quest, Items::ItemPtr item, Vec2 place);
    Routine RightClick(Items::ItemPtr item);
    Routine FlyAround();

    // ---- What a step without a place asks for
    Routine Prepare();
    Routine WearAll();
    Routine Carry(Items::ItemPtr item, Items::ZelkCell to);
    Routine LearnOne();

    std::vector<std::string> _done;
    std::set<std::string> _seenTexts;    // faulty ones
    int32_t _deaths = 0;
    std::set<uint32_t> _weakened, _killed;    // with a game master's help
};

}
