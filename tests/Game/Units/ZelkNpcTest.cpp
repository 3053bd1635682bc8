/*
 * Checks how a unit moves, fights, is hit, dies and sinks away, by running frames and reading its
 * state and its current clip. The fixture writes an animation table and gives the wolf a
 * controller whose states have the same names and lengths as the table's clips, because the unit
 * times its motions by the table. Frames last 0.05 seconds unless told otherwise, so the frame
 * counts in the tests are chosen to pass the end of a clip. The last two tests need no table and
 * ask about single decisions.
 */
#include "Game/Units/ZelkNpc.h"
#include "Engine/Animation/Animator.h"
#include "Engine/Core/World.h"
#include "TestData/AssetFolder.h"
#include "TestData/Moves.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Game;
using Base::Vec2;
using Motion = ZelkNpc::Motion;
using Slot = ZelkNpcAnimData::Slot;

namespace {

/// A monster that times its clips itself.
class ZelkNpcTest : public TestData::AssetFolder, public testing::Test {
protected:
    ZelkNpcTest()
    {
        // In the A row the place is the slot and the value the number of an F row: slot 8 is hit,
        // 10 fall, 11 back. The three units differ in their time: 0, -1 and 2. The two N rows
        // differ in their last field, the seconds a corpse lies.
        Put("Zelk/canavar_anim.txt", "A\t301\t1,2,3,-1,-1,-1,-1,-1,8,9,10,11,12,13,-1,15,-1,-1,-1,19\n"
                                     "F\twolf\t1\twalk:1\nF\twolf\t2\trun:1\nF\twolf\t3\tbreath:1\nF\twolf\t8\thit:0.4\n"
                                     "F\twolf\t10\tfall:0.5\nF\twolf\t11\tback:0.8\nF\twolf\t12\tdie:1\nF\twolf\t13\trise:0.5\n"
                                     "F\twolf\t15\tgrowl:1\nF\twolf\t19\tbirth:1\nF\twolf\t21\tclaw:0.5+bite:0.5\n"
                                     "F\twolf\t500\tclaw:0.5+bite:0.5\n"
                                     "U\t77\t500\t0\t0\nU\t78\t500\t-1\t0\nU\t79\t500\t2\t0\n"
                                     "N\t1\t4\t10\t0.4\t2\nN\t2\t4\t10\t0.4\t200\n");
        // Comes after the file is written, so that the next lookup reads this table and not one
        // kept from before.
        ZelkNpcAnimData::ResetCache();
        Wolf->artModelId = 301;
        Wolf->excelId = 1;
        Wolf->figure = "wolf";
        Wolf->isMonster = true;
        Wolf->height = 1.8f;
        Wolf->runSpeed = 5;
        Wolf->animator = Wolf->MyNode().Add<Engine::Animator>();
        Wolf->animator->SetController(TestData::Moves({{"breath", 1},
                                                       {"walk", 1},
                                                       {"run", 1},
                                                       {"hit", 0.4f},
                                                       {"back", 0.8f},
                                                       {"fall", 0.5f},
                                                       {"rise", 0.5f},
                                                       {"die", 1},
                                                       {"growl", 1},
                                                       {"birth", 1},
                                                       {"claw", 0.5f},
                                                       {"bite", 0.5f}}));
        Frames(2);
    }
    ~ZelkNpcTest() override
    {
        // A static hook, which must not outlive the test that set it.
        ZelkNpc::EnemyWithin = nullptr;
        ZelkNpcAnimData::ResetCache();
    }
    static void Frames(int count, float seconds = 0.05f)
    {
        for (int i = 0; i < count; i++)
            Engine::World::Frame(seconds);
    }

    Engine::Ref<ZelkNpc> Wolf = Engine::Node::Create("Wolf")->Add<ZelkNpc>();
};

TEST_F(ZelkNpcTest, MovesJumpOnlyFromFarOff)
{
    // No frame runs in this test, so a changed position can only be a jump. A move starting 0.9
    // away leaves the unit where it is, and one starting 1.1 away moves it there. StopAt is
    // stricter: from 1.1 it ignores 1.5, 0.4 away, but takes 1.7, 0.6 away.
    Wolf->MoveFromTo({0, 0.9f}, {0, 50}, true);
    EXPECT_EQ(Wolf->Pos2(), (Vec2{0, 0}));
    Wolf->MoveFromTo({0, 1.1f}, {0, 50}, true);
    EXPECT_EQ(Wolf->Pos2(), (Vec2{0, 1.1f}));
    Wolf->StopAt({0, 1.5f});
    EXPECT_EQ(Wolf->Pos2(), (Vec2{0, 1.1f}));
    Wolf->StopAt({0, 1.7f});
    EXPECT_EQ(Wolf->Pos2(), (Vec2{0, 1.7f}));
}

TEST_F(ZelkNpcTest, WalksRunsAndStandsWithTheClipsOfItsSlots)
{
    EXPECT_TRUE(Wolf->UsesUnitMotions());
    EXPECT_EQ(Wolf->CurrentClip, "breath");
    Wolf->MoveFromTo({0, 0}, {0, 1}, true);
    EXPECT_EQ(Wolf->CurrentClip, "run");
    // The wolf runs at 5, and its N row gives run level 10, which is worth 10 × 0.51 = 5.1; the
    // clip is slowed by that ratio so that the feet keep to the ground.
    EXPECT_NEAR(Wolf->PlayRate, 5 / 5.1f, 1e-4f) << "the clip is made for level 10";
    Wolf->MoveFromTo({0, 0}, {0, 1}, false);
    EXPECT_EQ(Wolf->CurrentClip, "walk");
    Frames(12);
    EXPECT_EQ(Wolf->State(), Motion::Idle);
    EXPECT_EQ(Wolf->CurrentClip, "breath");
}

TEST_F(ZelkNpcTest, AttacksTakeTheTimeOfTheirUnit)
{
    // Claw and bite together last 1 second. Unit 77 has time 0, which is raised to 0.1 and so
    // played ten times as fast; -1 takes the clips' own second; 2 plays them at half speed.
    // Without a known unit the attack falls back to number 21, where 0 takes the clips' time and
    // an unknown 999 the shortest.
    const struct {
        uint32_t unit;
        float seconds, speed;
        int32_t graph;
    } cases[] = {{77, 0.1f, 10, 500}, {78, 1, 1, 500}, {79, 2, 0.5f, 500}, {0, 1, 1, 21}, {999, 0.1f, 10, 21}};
    for (const auto& c : cases) {
        Wolf->PlayAttack(c.unit, {5, 0}, 7);
        EXPECT_EQ(Wolf->lastAttackTime, c.seconds) << c.unit;
        EXPECT_EQ(Wolf->lastAttackSpeed, c.speed) << c.unit;
        EXPECT_EQ(Wolf->lastAttackGraph, c.graph) << c.unit;
        EXPECT_EQ(Wolf->CurrentClip, "claw");
    }
    Wolf->PlayAttack(78, {5, 0}, 7);
    // Eleven frames are 0.55 seconds, just past the claw's 0.5; eleven more pass the end of the
    // bite.
    Frames(11);
    EXPECT_EQ(Wolf->CurrentClip, "bite");
    Frames(11);
    EXPECT_EQ(Wolf->State(), Motion::Idle);
    EXPECT_TRUE(Wolf->InFight());
    // A unit that has just fought stands with the clip of slot 15 instead of breath, until 5.5
    // more seconds have gone by.
    EXPECT_EQ(Wolf->CurrentClip, "growl");
    Frames(110);
    EXPECT_FALSE(Wolf->InFight());
    EXPECT_EQ(Wolf->CurrentClip, "breath");
}

TEST_F(ZelkNpcTest, SlidesBackAsFarAsItsClipIsLong)
{
    // Type 2 uses slot 11, the 0.8 second clip back. While that slide runs another one is refused.
    EXPECT_TRUE(Wolf->OnBeatBack(2, 0));
    EXPECT_EQ(Wolf->State(), Motion::BeatBack);
    EXPECT_FALSE(Wolf->OnBeatBack(2, 0)) << "it is on its way";
    Frames(20);
    EXPECT_NEAR(Wolf->Pos2().Y, 0.64f, 0.05f);
    EXPECT_EQ(Wolf->State(), Motion::Idle);
    // Type 4 uses slot 10, the fall of 0.5 seconds, and a fall is followed by the rise, another
    // 0.5. Twelve frames, 0.6 seconds, pass each of them.
    EXPECT_TRUE(Wolf->OnBeatBack(4, 0));
    Frames(12);
    EXPECT_EQ(Wolf->State(), Motion::StandUp);
    Frames(12);
    EXPECT_EQ(Wolf->State(), Motion::Idle);
}

TEST_F(ZelkNpcTest, LightHitsShowOnWhoStands)
{
    Wolf->MoveFromTo({0, 0}, {0, 50}, true);
    // A light hit does not interrupt a move; the same hit shows once the unit has stopped.
    Wolf->OnBeHit(1);
    EXPECT_EQ(Wolf->State(), Motion::Move);
    Wolf->StopAt(Wolf->Pos2());
    Wolf->OnBeHit(1);
    EXPECT_EQ(Wolf->State(), Motion::BeHit);
    // The hit clip of 0.4 seconds is pressed into 0.2, so it plays at twice its speed.
    EXPECT_FLOAT_EQ(Wolf->PlayRate, 2) << "within a fifth of a second";
    // The blow comes from five to the left, and the unit turns toward it: a yaw of 270 looks along
    // negative X. A stronger hit may replace the light one that is still playing.
    Wolf->OnBeHit(3, Vec2{-5, Wolf->Pos2().Y});
    EXPECT_EQ(Wolf->State(), Motion::BeatBack);
    EXPECT_NEAR(Wolf->MyNode().WorldRotation().Yaw(), 270, 0.1f);
}

TEST_F(ZelkNpcTest, TheDeadLieAndSinkAway)
{
    Wolf->MyNode().SetScale(1.5f);
    Wolf->Die();
    EXPECT_TRUE(Wolf->CorpseRunsOwnTimeline());
    EXPECT_EQ(Wolf->CurrentClip, "die");
    // 1.05 seconds pass the end of the die clip; the 2.05 after them pass the two seconds the N
    // row lets the corpse lie.
    Frames(21);
    EXPECT_EQ(Wolf->State(), Motion::Corpse);
    Frames(41);
    EXPECT_EQ(Wolf->State(), Motion::Sinking);
    Frames(30);
    // The way down is the height times the scale, 1.8 × 1.5 = 2.7, and half of it is done after
    // 1.5 seconds. At 3.1 seconds the node is destroyed, which empties the reference.
    EXPECT_NEAR(Wolf->MyNode().WorldPosition().Y, -1.35f, 0.1f);
    Frames(32);
    EXPECT_FALSE(Wolf);
}

TEST_F(ZelkNpcTest, WhoLiesTooLongSinksAtOnce)
{
    // This row has 200 in its last field. So long a rest is skipped: 1.2 seconds after death, just
    // past the die clip, the unit already sinks.
    Wolf->excelId = 2;
    Wolf->Die();
    Frames(24);
    EXPECT_EQ(Wolf->State(), Motion::Sinking);
}

TEST_F(ZelkNpcTest, AModelThatComesTooLateShowsTheDeadAsDead)
{
    const auto late = Engine::Node::Create("Late")->Add<ZelkNpc>();
    late->artModelId = 301;
    late->figure = "wolf";
    late->isMonster = true;
    late->Die();
    // Without an animator there is nothing to time, so the corpse has no timeline of its own yet.
    EXPECT_FALSE(late->CorpseRunsOwnTimeline());
    late->animator = late->MyNode().Add<Engine::Animator>();
    late->animator->SetController(Wolf->animator->Controller());
    // Must follow the setting of the animator; it starts the death that could not be played
    // before.
    late->ModelArrived();
    EXPECT_EQ(late->State(), Motion::Death);
}

TEST_F(ZelkNpcTest, ControllersWithABoolDoTheirOwnTiming)
{
    const auto talker = Engine::Node::Create("Talker")->Add<ZelkNpc>();
    talker->artModelId = 301;
    talker->figure = "wolf";
    talker->animator = talker->MyNode().Add<Engine::Animator>();
    // A controller with the bool Kos moves between its states by itself, so the unit sets that
    // bool instead of choosing clips by slot.
    talker->animator->SetController(TestData::Moves({{"Bekle", 1}, {"Saldir", 1}}, {"Kos"}));
    talker->MoveFromTo({0, 0}, {0, 5}, true);
    Frames(2);
    EXPECT_FALSE(talker->UsesUnitMotions());
    EXPECT_TRUE(talker->animator->Bool(Engine::NameHash("Kos")));
    talker->PlayAttack({5, 0});
    EXPECT_EQ(talker->animator->Next().Hash, Engine::NameHash("Saldir"));
    talker->Die();
    // With no state for dying the animator is stopped, so that the dead don't go on moving.
    EXPECT_EQ(talker->animator->Speed, 0) << "it has no clip for that";
}

TEST(ZelkNpc, KnowsWhomToTalkTo)
{
    const TestData::CleanWorld world;
    // A monster talks only on side 1 and not as a guard; a pet does not talk even there.
    const struct {
        bool monster, pet, guard;
        int32_t side;
        bool talks;
    } cases[] = {{false, false, false, -1, true},
                 {true, false, false, 0, false},
                 {true, false, false, 1, true},
                 {true, false, true, 1, false},
                 {false, true, false, 1, false}};
    for (size_t i = 0; i < std::size(cases); i++) {
        const auto npc = Engine::Node::Create("Npc")->Add<ZelkNpc>();
        npc->isMonster = cases[i].monster;
        npc->isPet = cases[i].pet;
        npc->taskGuard = cases[i].guard;
        npc->gameSide = cases[i].side;
        EXPECT_EQ(npc->CanTalk(), cases[i].talks) << "case " << i;
        EXPECT_EQ(npc->HpFrac(), 1);
    }
}

TEST(ZelkNpc, ReactsToHitsByWhatItDoes)
{
    // The index is the type of hit: 1, 8 and 9 use the light hit's slot 8, 2 and 3 slide back with
    // 11, 4 and 5 fall with 10, and -1 means no reaction.
    const int32_t slots[] = {-1, 8, 11, 11, 10, 10, -1, -1, 8, 8, -1};
    for (int32_t type = 0; type < int32_t(std::size(slots)); type++)
        EXPECT_EQ(ZelkNpc::BeatBackSlot(type), slots[type]) << type;
    // Type 9 interrupts even a skill, but a unit that is just being born is left alone, and with
    // false as the last argument nothing follows.
    EXPECT_EQ(ZelkNpc::BeatBackNext(Motion::Skill, 9, true), Motion::BeHit);
    EXPECT_EQ(ZelkNpc::BeatBackNext(Motion::Idle, 3, true), Motion::BeatBack);
    EXPECT_FALSE(ZelkNpc::BeatBackNext(Motion::Idle, 3, false));
    EXPECT_FALSE(ZelkNpc::BeatBackNext(Motion::Birth, 3, true));
    EXPECT_EQ(ZelkNpc::HitNext(Motion::Idle, 1, false, true), Motion::BeHit);
    EXPECT_EQ(ZelkNpc::HitNext(Motion::Move, 1, true, true), Motion::Move);
    // A skill gives way to a hit of type 4 but not to one of type 1.
    EXPECT_EQ(ZelkNpc::HitNext(Motion::Skill, 4, false, true), Motion::Collapse);
    EXPECT_EQ(ZelkNpc::HitNext(Motion::Skill, 1, false, true), Motion::Skill);
    EXPECT_EQ(ZelkNpc::HitNext(Motion::Idle, 5, false, true), Motion::Idle);
}

}
