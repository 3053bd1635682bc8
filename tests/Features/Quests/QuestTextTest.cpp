/*
 * Checks how raw quest text becomes steps, readable text and clickable positions, and how a
 * quest's goal and rewards are found. The fixture points the tables and texts at the sample
 * client, since names such as those of NPCs are looked up there. Player name, bag count and
 * treasure spot come in through static hooks on ZelkQuestText; tests replace them and the fixture
 * puts them back. Links are gathered in a vector owned by the caller, which lets several texts
 * share one numbering.
 */
#include "Features/Quests/ZelkQuestText.h"

#include "Base/Text.h"
#include "Features/Quests/ZelkQuest.h"
#include "Features/Quests/ZelkQuestReward.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Texts/ZelkTexts.h"
#include "TestData/SampleClient.h"

#include <gtest/gtest.h>

namespace Zelk::Quests {

namespace {

using Text = ZelkQuestText;

class QuestText : public testing::Test {
protected:
    QuestText()
    {
        Game::ZelkClientData::Root = TestData::SampleClient();
        Game::ZelkTexts::Init(TestData::SampleClient());
    }
    ~QuestText() override
    {
        // The hooks are static and would otherwise carry one test's answers into the next.
        Text::PlayerName = {};
        Text::BagCount = {};
        Text::TreasureSpot = Text::BagTreasureSpot;
    }
};

}

TEST_F(QuestText, SplitsStepsAlsoWhereTheSeparatorIsMisspelt)
{
    // Leading and trailing separators give empty steps, so step numbers do not shift. After a
    // position marker a tilde splits only when a space stands before it, and that space stays with
    // the first step.
    for (const auto& [cue, steps] : {
             std::pair{"Kill!~Return", "Kill|Return"},
             {"Kill! ~Return", "Kill|Return"},
             {"Kill!>~Return", "Kill|Return"},
             {"!~a!~", "|a|"},
             {"&<1001(3,1,4)&> ~Çık", "&<1001(3,1,4)&> |Çık"},
             {"&<1001(3,1,4)&>~go", "&<1001(3,1,4)&>~go"},
         })
        EXPECT_EQ(Base::Join(Text::SplitSteps(cue), "|"), steps) << cue;
}

TEST_F(QuestText, FillsCodesAndLeavesBrokenOnesAsText)
{
    Text::PlayerName = [] { return "Alp"; };
    Text::BagCount = [](int32_t item) { return item / 100; };
    // TextFlags 2 is binary 10: the second placeholder is the id of a text, the first is printed
    // as the number 42.
    const ZelkQuest quest{.Placeholders = {42, 10295}, .TextFlags = 2};
    // A null second entry means that the raw text must come back unchanged. That covers numbers
    // that cannot be read, such as 1.2.3 or a lone point, and 99999999999, which does not fit 32
    // bits.
    for (const auto& [raw, shown] : {
             std::pair{"|| &001, &002, &003 &0123 &100 ", "42, Ayrıl, &003 &0123 &100"},
             {"$TASKCUE$myname?: $CI700?$END\\nson", "Alp: 7\nson"},
             {"&2255000000&NPC20030001&END&199 &NPC7777777&END", "Hancı Boran NPC 7777777"},
             {"&<0001（5，10.5， 20）&>", "(10.5, 20)"},
             {"&<0001(5,1.2.3,4)&>", nullptr},
             {"&<0001(5,.,4)&>", nullptr},
             {"&<0001(99999999999,1,4)&>", nullptr},
             {"&<0001(5,1,4,99999999999)&>", nullptr},
             {"&NPC99999999999&END $CI99999999999?", nullptr},
         }) {
        EXPECT_EQ(Text::Format(raw, &quest), shown ? shown : raw);
        std::vector<Text::Link> links;
        if (!shown)
            EXPECT_EQ(Text::FormatLinked(raw, &quest, links, {}).Shown(), raw);
    }
    // Brackets go only as long as both kinds remain, in whatever order they stand. With three
    // opening and two closing ones, the last opening bracket is left.
    EXPECT_EQ(Text::RemoveExtendText("[Guard] ]7[ ["), "Guard 7 [");
}

TEST_F(QuestText, PositionsBecomeLinksThatCountOnAcrossTexts)
{
    Text::PlayerName = [] { return "<b>Alp"; };
    std::vector<Text::Link> links;
    const auto sceneName = [](int32_t) { return "Köy"; };
    // The bracketed text before a position becomes its label, and the NPC named inside it becomes
    // the link's Npc. Without brackets, as in the next text, the label is built from the scene
    // name and the coordinates.
    EXPECT_EQ(
        Text::FormatLinked("&NPC20030002&END: [Han &NPC20030001&END] &<0001(5,10,20)&> git", nullptr, links, sceneName).Source(),
        "Muhafız Tekin: <link=\"L0\"><color=#00FF99>[Han Hancı Boran]</color></link> git");
    const auto second = Text::FormatLinked("$myname? &<0001(6,1.5,2,1)&>", nullptr, links, sceneName);
    EXPECT_TRUE(second.Source().ends_with(" <link=\"L1\"><color=#00FF99>Köy[1.5,2]</color></link>")) << second.Source();
    // The tag inside the player's name is shown as plain text and does not act as markup.
    EXPECT_EQ(second.Shown(), "<b>Alp Köy[1.5,2]");
    ASSERT_EQ(links.size(), 2u);
    EXPECT_EQ(std::tuple(links[0].Scene, links[0].X, links[0].Z, links[0].Npc, links[0].Type),
              std::tuple(5, 10.0f, 20.0f, 20030001u, -1));
    EXPECT_EQ(std::tuple(links[1].Scene, links[1].X, links[1].Npc, links[1].Type), std::tuple(6, 1.5f, 0u, 1));
}

TEST_F(QuestText, TheGoalIsThatOfTheOpenStepOrElseOfTheLast)
{
    const struct {
        uint8_t Flow, Done;
        int32_t Step;
        float X;
        // Flow marks opened steps and Done finished ones. With 0b11 and 0b01, step 1 is the open
        // one. Step -1 (everything done) and step 5 both give the goal of the last step.
        uint32_t Npc;
    } cases[] = {
        {0b1, 0b0, 0, 166, 0}, {0b11, 0b01, 1, 159, 20030905}, {0b1, 0b1, -1, 159, 20030905}, {0b100000, 0, 5, 159, 20030905}};
    for (const auto& each : cases) {
        const ZelkQuest quest{.CueId = 27020022, .Flow = each.Flow, .Done = each.Done};
        EXPECT_EQ(quest.CurrentStep(), each.Step);
        const ZelkQuestGoal goal = quest.TryGetGoal().value();
        EXPECT_EQ(std::tuple(goal.Scene, goal.X, goal.Npc), std::tuple(31, each.X, each.Npc)) << each.Step;
    }
    EXPECT_FALSE(ZelkQuest{.Flow = 1}.TryGetGoal());
}

TEST_F(QuestText, OnlyTheTreasureQuestTakesItsPlaceFromTheSpade)
{
    // The spot fills the three placeholders as scene, X and Z, of which the shown text keeps only
    // 120 and 35.
    Text::TreasureSpot = [] { return Text::Spot{4, 120, 35}; };
    const ZelkQuest treasure{.Id = 8058}, other{.Id = 8059};
    EXPECT_EQ(Text::Format("&<0001(&001,&002,&003)&>", &treasure), "(120, 35)");
    EXPECT_EQ(Text::Format("&001", &other), "&001");
}

TEST_F(QuestText, RewardsFollowTheProfessionAndEndAtTheFirstGap)
{
    using Items = std::vector<ZelkQuestReward::Item>;
    // 9002 gives an item that depends on the profession, 9001 the same item to both. 1234 gives
    // nothing and ends the list, so 9003 is never reached; a count of 0 ends it just the same.
    const std::array groups{9002, 9001, 1234, 9003}, counts{1, 2, 3, 4}, none{0, 2, 3, 4};
    EXPECT_EQ(ZelkQuestReward::Items(groups, counts, 9), (Items{{150001, 1}, {412000, 2}}));
    EXPECT_EQ(ZelkQuestReward::Items(groups, counts, 5), (Items{{160001, 1}, {412000, 2}}));
    EXPECT_EQ(ZelkQuestReward::Items(groups, none, 9), Items());
}

}
