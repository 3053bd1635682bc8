#pragma once

#include "Features/Items/ZelkItem.h"
#include "Features/Quests/ZelkQuests.h"
#include "SelfTests/Scenario.h"

#include <set>

namespace Zelk::SelfTests {

/// A new character plays the story as a player would: it follows the links, talks, fights, gathers what falls, puts things on,
/// learns and buys.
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

    // ---- What a step without a place asks for
    Routine Prepare();
    Routine WearAll();
    Routine Carry(Items::ItemPtr item, Items::ZelkCell to);
    Routine LearnOne();

    std::vector<std::string> _done;
    std::set<std::string> _seenTexts;    // faulty ones
    int32_t _deaths = 0;
};

}
