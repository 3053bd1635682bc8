/*
 * Moves and animates one avatar frame by frame and checks what is shown. The ground rises by a
 * tenth of x, and at a run speed of 10 a frame of 0.1 s covers one unit, so places can be worked
 * out by hand. FollowPath() and SetDir() set a goal that the following frames carry out, while
 * Place() and Revive() show at once. Each test starts with the avatar standing at (10, 0), at
 * height 1, after one frame.
 */
#include "Game/Units/ZelkAvatar.h"
#include "Engine/Animation/Animator.h"
#include "Engine/Core/World.h"
#include "TestData/CleanWorld.h"
#include "TestData/Moves.h"

#include <gtest/gtest.h>

#include <numbers>

using namespace Zelk;
using Base::Vec2;
using Engine::NameHash;
using Game::ZelkAvatar;

namespace {

class ZelkAvatarTest : public testing::Test {
protected:
    ZelkAvatarTest()
    {
        Who->heightAt = [](float x, float) { return x / 10; };
        Who->runSpeed = 10;
        Who->animator = Who->MyNode().Add<Engine::Animator>();
        Who->animator->SetController(TestData::Moves(
            {{"Bekle", 1}, {"Saldir1", 1}, {"Saldir2", 1}, {"Saldir3", 1}, {"Olum", 1}, {"a_GongJi_002", 0.7f}, {"cast", 1}},
            {"Kos"}));
        Who->Place(10, 0, 0);
        Frames(1);
    }
    static void Frames(int count, float seconds = 0.1f)
    {
        for (int i = 0; i < count; i++)
            Engine::World::Frame(seconds);
    }
    // During a fade the state asked for is the next one, while Current() is still the one being
    // left.
    int Shown() const { return Who->animator->Fading() ? Who->animator->Next().Hash : Who->animator->Current().Hash; }

    // Declared before Who, so it is made first and destroyed last.
    TestData::CleanWorld World;
    Engine::Ref<ZelkAvatar> Who = Engine::Node::Create("Player")->Add<ZelkAvatar>();
};

TEST_F(ZelkAvatarTest, PlacingShowsAtOnce)
{
    Who->Place(30, 5, std::numbers::pi_v<float> / 2);
    // The height of 3 is 30 / 10 from heightAt, and no frame has run since Place().
    EXPECT_EQ(Who->MyNode().WorldPosition(), (Engine::Vec3{30, 3, 5}));
    EXPECT_NEAR(Who->MyNode().WorldRotation().Yaw(), 90, 0.01f);
}

TEST_F(ZelkAvatarTest, AWalkTellsEachCornerAndWhatComesNext)
{
    std::vector<std::optional<Vec2>> told;
    const auto subscription =
        Who->WaypointReached.Subscribe([&](ZelkAvatar&, std::optional<Vec2> next) { told.push_back(next); });
    // He sets out for the first point at once, which leaves two pending. Three legs of 2 units
    // take six frames; each arrival tells the corner that comes next, and the last one tells
    // nullopt.
    Who->FollowPath({{10, 2}, {12, 2}, {12, 0}});
    EXPECT_EQ(Who->PendingWaypoints(), 2u);
    Frames(1);
    EXPECT_EQ(Who->Pos2(), (Vec2{10, 1}));
    EXPECT_TRUE(Who->animator->Bool(NameHash("Kos")));
    Frames(5);
    EXPECT_EQ(told, (std::vector<std::optional<Vec2>>{Vec2{12, 2}, Vec2{12, 0}, std::nullopt}));
    EXPECT_FALSE(Who->Moving());
    EXPECT_EQ(Who->DirDeg(), 180);
    Who->BeginLeg({12, 0.005f});
    Frames(1);
    EXPECT_EQ(told.size(), 3u) << "not worth a step";
}

TEST_F(ZelkAvatarTest, AMoveBeginsWhereItIsShownUnlessThatIsFarOff)
{
    // A start 1.9 units from where he is shown is ignored and he goes on from there, without a
    // jump. One 2.1 units away is too far off, and he is put there.
    Who->MoveFromTo({10, 1.9f}, {10, 50});
    EXPECT_EQ(Who->Pos2(), (Vec2{10, 0}));
    Who->MoveFromTo({10, 2.1f}, {10, 50});
    EXPECT_EQ(Who->Pos2(), (Vec2{10, 2.1f}));
}

TEST_F(ZelkAvatarTest, TurnsAroundInAQuarterOfASecond)
{
    Who->SetDir(std::numbers::pi_v<float>);
    Frames(1, 0.125f);
    // Half the time gives half the turn. The distance from 180 is measured because he may turn
    // either way, over 90 or over 270.
    EXPECT_NEAR(std::abs(Who->MyNode().WorldRotation().Yaw() - 180), 90, 1);
    Frames(1, 0.13f);
    EXPECT_NEAR(Who->MyNode().WorldRotation().Yaw(), 180, 0.1f);
}

TEST_F(ZelkAvatarTest, WhoStandsStillComesBackToHisPlaceWhoeverHasMovedHim)
{
    Frames(3);
    Who->MyNode().SetWorldRotation(Engine::Quat::Euler(0, 90, 0));
    Who->MyNode().SetWorldPosition({10, 7, 0});
    // Two frames are 0.2 s, enough for the 90 degrees that took 0.125 s in the test above.
    Frames(2);
    EXPECT_NEAR(Who->MyNode().WorldRotation().Yaw(), 0, 0.1f);
    EXPECT_EQ(Who->MyNode().WorldPosition().Y, 1);
}

TEST_F(ZelkAvatarTest, WalksOnlyAtASpeedThatIsOne)
{
    // A walk speed has to be above 0.1 to count; at 0.1 the run speed of 10 is used even in walk
    // mode.
    Who->walkMode = true;
    Who->walkSpeed = 0.1f;
    EXPECT_EQ(Who->MoveSpeed(), 10);
    Who->walkSpeed = 0.11f;
    EXPECT_EQ(Who->MoveSpeed(), 0.11f);
}

TEST_F(ZelkAvatarTest, AttacksShowByTheirPlaceInTheClass)
{
    // The place of a unit in attackUnits picks the state, and the last state serves all places
    // beyond it: 503 is the fourth and shows Saldir3. A unit that is not in the list goes by the
    // usual numbers, so 11 is still Saldir2, and 7, which is in neither, shows the first.
    const std::vector<uint32_t> ofClass{500, 501, 502, 503}, usual = Who->attackUnits;
    const struct {
        std::vector<uint32_t> units;
        uint32_t unit;
        const char* state;
    } cases[] = {{usual, 10, "Saldir1"},   {usual, 11, "Saldir2"},  {usual, 12, "Saldir3"}, {ofClass, 503, "Saldir3"},
                 {ofClass, 11, "Saldir2"}, {ofClass, 7, "Saldir1"}, {{}, 12, "Saldir3"}};
    for (const auto& c : cases) {
        Who->attackUnits = c.units;
        Who->PlayAttack(c.unit, {20, 0});
        EXPECT_EQ(Shown(), NameHash(c.state)) << c.unit;
    }
    EXPECT_NEAR(Who->MyNode().WorldRotation().Yaw(), 90, 0.01f);
    // 0.7 is the length of a_GongJi_002 and not of Saldir2, the state that is shown and lasts 1.
    EXPECT_FLOAT_EQ(Who->AttackClipLength(11), 0.7f);
    EXPECT_EQ(Who->AttackClipLength(12), 1);
}

TEST_F(ZelkAvatarTest, ASkillLastsAsLongAsItShould)
{
    EXPECT_TRUE(Who->PlaySkill("cast", {20, 0}, true, 2));
    // A clip of 1 s that should last 2 s runs at half speed.
    EXPECT_EQ(Who->animator->Speed, 0.5f);
    Frames(3);
    EXPECT_TRUE(Who->IsPlaying("cast"));
    // Another state started from outside ends the skill. The speed must then return to 1, or all
    // later moves would be slowed as well.
    Who->animator->Play(NameHash("Bekle"));
    Frames(1);
    EXPECT_EQ(Who->animator->Speed, 1);
    EXPECT_FALSE(Who->PlaySkill("other", {20, 0}, true, 2));
    EXPECT_FALSE(Who->PlaySkill("", {20, 0}, true, 2));
    // Counts the calls, also the two that found no state to play.
    EXPECT_EQ(Who->SkillAnims, 3);
}

TEST_F(ZelkAvatarTest, TheDeadDoNothing)
{
    int attacks = 0;
    const auto subscription = ZelkAvatar::AnyAttack.Subscribe([&](ZelkAvatar&, uint32_t) { attacks++; });
    Who->PlayDeath();
    EXPECT_EQ(Shown(), NameHash("Olum"));
    Who->PlayAttack(10, {20, 0});
    EXPECT_FALSE(Who->PlaySkill("cast", {20, 0}, true, 2));
    // None of the three goes below zero, so a sum of 0 means that each is 0.
    EXPECT_EQ(attacks + Who->AttackAnims + Who->SkillAnims, 0);
    Who->Revive();
    // Current() is asked and not Shown(), as he has to stand again without a fade.
    EXPECT_EQ(Who->animator->Current().Hash, NameHash("Bekle"));
    EXPECT_FALSE(Who->Dead());
}

}
