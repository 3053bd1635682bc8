/*
 * Drives the follow camera frame by frame and checks where it stands, what pulls it in and what it
 * sees through. Tests put zoom and turns into the scripted input or set the rig's fields, call
 * Step, and read the rig afterwards. The ground is a plain function, and walls are small box files
 * written in memory and parsed. Settings that the camera keeps in statics are overridden for each
 * test and reset after it.
 */
#include "Game/Camera/ZelkFollowCamera.h"
#include "Engine/Core/Scene.h"
#include "Engine/Render/MeshRenderer.h"
#include "Game/Client/ZelkScriptedInput.h"
#include "Game/Map/ZelkCameraBoxes.h"
#include "Game/Units/ZelkAvatar.h"
#include "TestData/ByteWriter.h"
#include "TestData/CleanWorld.h"

#include <gtest/gtest.h>

#include <numbers>

using namespace Zelk;
using namespace Zelk::Engine;
using Game::ZelkAvatar;
using Game::ZelkCameraBoxes;
using Game::ZelkFollowCamera;

namespace {

class ZelkFollowCameraTest : public testing::Test {
protected:
    ZelkFollowCameraTest()
    {
        // These overrides are static and would outlast the test; the destructor resets all three.
        ZelkFollowCamera::EyeStateOverride = ZelkFollowCamera::Eye3D;
        ZelkFollowCamera::LegacyOverride = false;
        ZelkFollowCamera::AutoFollowOverride = true;
        ZelkFollowCamera::ShockOffset(1e12);    // nothing shakes any more
        Rig->target = &Player->MyNode();
        Rig->input = Hands;
        Rig->maxDistance = 23;
        Rig->groundAt = [](float, float) { return 0; };
        // A first step puts the camera in its place before a test looks at it.
        Step();
    }
    ~ZelkFollowCameraTest() override
    {
        ZelkFollowCamera::EyeStateOverride.reset();
        ZelkFollowCamera::LegacyOverride.reset();
        ZelkFollowCamera::AutoFollowOverride.reset();
    }
    // Runs frames of dt seconds and moves the clock along with them, so Step(30) is a second and a
    // half.
    void Step(int count = 1, float dt = 0.05f)
    {
        for (int i = 0; i < count; i++)
            Rig->Step(dt, Now += dt);
    }
    /// A wall between the character and the camera, so many metres behind the character.
    void BuildWall(float behind, uint8_t flags)
    {
        TestData::ByteWriter file;
        // One box with index 7, then its lowest and highest corner. For 8 metres behind, it fills
        // z from -9 to -8 and is 100 wide and high, so the camera can't look past it.
        file.Raw("PKK1").U32(1).U32(7).U8(flags).U8(1).F32s({-50, -50, -behind - 1, 50, 50, -behind});
        Rig->boxes = std::make_shared<ZelkCameraBoxes>(ZelkCameraBoxes::Parse("map", file.Bytes));
    }

    // Demands the very same distance for 100 frames, five seconds, so that even a slight swinging
    // to and fro fails.
    void ExpectRest()
    {
        const float there = Rig->distance;
        for (int i = 0; i < 100; i++) {
            Step();
            ASSERT_EQ(Rig->distance, there) << i;
        }
    }

    TestData::CleanWorld World;
    Ref<ZelkAvatar> Player = Node::Create("Player")->Add<ZelkAvatar>();
    Ref<ZelkFollowCamera> Rig = Node::Create("Camera")->Add<ZelkFollowCamera>();
    std::shared_ptr<Game::ZelkScriptedInput> Hands = std::make_shared<Game::ZelkScriptedInput>();
    float Now = 10;
};

TEST_F(ZelkFollowCameraTest, StandsBehindTheCharacterAndLooksAtIt)
{
    const Vec3 eye = Rig->MyNode().WorldPosition(), look = Rig->Focus();
    EXPECT_LT(eye.Z, -15);
    EXPECT_GT(eye.Y, 10);
    // 20 is the distance the rig starts with; SaveDistance gives the same below.
    EXPECT_NEAR(Distance(eye, look), 20, 0.001f);
    EXPECT_NEAR(Dot(Rig->MyNode().Forward(), (look - eye).Normalized()), 1, 1e-5f);
}

TEST_F(ZelkFollowCameraTest, SeesTheGroundWhereItsViewIsNearlyLevel)
{
    // Looking up by 5 degrees from 20 metres would put the eye 20 * sin 5 = 1.7 metres below the
    // point it looks at; the ground has to hold it up.
    Rig->pitch = -5;
    Step();
    EXPECT_GE(Rig->MyNode().WorldPosition().Y, 0.39f) << "what is nearer than 0.3 isn't drawn";
}

TEST_F(ZelkFollowCameraTest, TurnsSmoothlyWithinItsLimits)
{
    Rig->yaw = 359;
    // The input counts in radians, the rig in degrees. 359 and 2 more make 361, which must come
    // out as 1.
    Hands->pendingYaw = 2 * std::numbers::pi_v<float> / 180;
    Step(30);
    EXPECT_NEAR(Rig->yaw, 1, 0.05f);
    for (int i = 0; i < 40; i++) {
        // Forty times 0.2 radians is some 458 degrees, far beyond the limit of 80.
        Hands->pendingPitch = 0.2f;
        Step();
    }
    EXPECT_NEAR(Rig->pitch, 80, 0.01f);
    Hands->pendingZoom = 100;
    Step(30);
    // The outer limit is the maxDistance set by the fixture.
    EXPECT_EQ(Rig->distance, 23);
    Hands->pendingZoom = -100;
    Step(30);
    EXPECT_EQ(Rig->distance, 0.5f);
}

TEST_F(ZelkFollowCameraTest, OtherViewsHoldTheirPitch)
{
    // In this view the pitch follows from the distance, 32.2 at 23 metres and flatter when a wall
    // pulls the camera in; what the player asks for doesn't count.
    ZelkFollowCamera::EyeStateOverride = ZelkFollowCamera::Eye25D;
    Rig->distance = 23;
    Hands->pendingPitch = 0.5f;
    Step();
    EXPECT_NEAR(Rig->pitch, 32.2f, 0.001f);
    BuildWall(6, ZelkCameraBoxes::Pull);
    Step(2);
    EXPECT_NEAR(Rig->pitch, 9.8f, 0.2f) << "seven metres away";
    Rig->boxes = std::make_shared<ZelkCameraBoxes>();
    // This view also fixes yaw and distance: the turn is dropped, and 10 becomes 23 in one step.
    ZelkFollowCamera::EyeStateOverride = ZelkFollowCamera::Eye2D;
    Rig->distance = 10;
    Hands->pendingYaw = 1;
    Step();
    EXPECT_EQ(Rig->yaw, 0);
    EXPECT_NEAR(Rig->pitch, 34.999973f, 1e-5f);
    EXPECT_EQ(Rig->distance, 23);
}

TEST_F(ZelkFollowCameraTest, AWallPullsItInAndLetsItOutSlowly)
{
    BuildWall(8, ZelkCameraBoxes::Pull);
    Step();
    const float near = Rig->distance;
    // The wall is 8 metres away on the level, but the line to the eye rises with the pitch and is
    // longer by 1 / cos. At 35 degrees that would be 9.8.
    EXPECT_NEAR(near, 8 / std::cos(Rig->PitchRad()), 0.15f);
    EXPECT_GT(Rig->MyNode().WorldPosition().Z, -8) << "before the wall, at once";
    EXPECT_TRUE(Rig->Limited() && Rig->Locked());

    Hands->pendingZoom = 1;
    Step(2);
    EXPECT_EQ(Rig->distance, near) << "there is no room";
    EXPECT_EQ(Rig->SaveDistance(), 20);
    // Zooming in before a wall lowers the distance to return to, from 20 to 18. The camera itself
    // stands nearer than that already and stays.
    Hands->pendingZoom = -2;
    Step(2);
    EXPECT_EQ(Rig->distance, near);
    EXPECT_EQ(Rig->SaveDistance(), 18) << "it will not go back as far";

    Rig->boxes = std::make_shared<ZelkCameraBoxes>();
    // 11 frames are 0.55 seconds and not enough; after 0.65 the way back has begun.
    Step(11);
    EXPECT_FALSE(Rig->Recovering()) << "the wall may come again";
    Step(2);
    EXPECT_TRUE(Rig->Recovering());
    Step(45);
    // Halfway between the wall and the 18 it returns to, after some two and a quarter seconds.
    EXPECT_NEAR(Rig->distance, (near + 18) / 2, 0.3f);
    Step(50);
    EXPECT_EQ(Rig->distance, 18);
    EXPECT_FALSE(Rig->Recovering() || Rig->Locked());
}

TEST_F(ZelkFollowCameraTest, WhoZoomsOutOnItsWayBackDoesNotEndThat)
{
    BuildWall(4, ZelkCameraBoxes::Pull);
    Step(20);
    Rig->boxes = std::make_shared<ZelkCameraBoxes>();
    // One second without the wall is past the wait, so the zoom comes while the camera is on its
    // way.
    Step(20);
    Hands->pendingZoom = 0.5f;
    Step(200);
    // The half metre isn't added either: it ends at 20, not at 20.5.
    EXPECT_EQ(Rig->distance, 20);
}

TEST_F(ZelkFollowCameraTest, NobodySeesHisOwnHeadFromInside)
{
    // The cases share one head and run in this order, so a visible one after a hidden one also
    // shows that the skin is put back.
    const struct {
        const char* Name;
        float Pitch, Distance;
        bool HasGround, IsSeen;
    } cases[] = {
        {"within the head", 35, 0.5f, true, false},      {"from near", 35, 5, true, true},
        {"up from below the hem", -80, 20, true, false}, {"up from beside it", -60, 20, true, true},
        {"steeply from above", 80, 2, true, true},       {"from far below, without ground", -80, 20, false, true},
    };
    const auto skin = std::make_shared<Material>(Shader::Find("ZELK/Model"));
    const Ref<MeshRenderer> head = MeshRenderer::Create("Head", Mesh::Cube(), skin, &Player->MyNode());
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Name);
        // With ground the eye can't sink, and a steep look upwards ends close to the body. Without
        // it the eye goes down the full 20 metres and the head is far away.
        Rig->groundAt = c.HasGround ? [](float, float) { return 0.0f; } : decltype(Rig->groundAt)();
        Rig->pitch = c.Pitch;
        Rig->distance = c.Distance;
        Step(3);
        if (c.IsSeen)
            EXPECT_EQ(head->Material(), skin);
        else
            EXPECT_EQ(head->Material()->Color("baseColorFactor").A, 0);
    }
}

TEST_F(ZelkFollowCameraTest, DoesNotLeapOutAsTheRoomGrows)
{
    // Each wall leaves more room than the last, and the third stands beyond the full distance of
    // 20.
    for (const float behind : {6.0f, 9.0f, 30.0f}) {
        BuildWall(behind, ZelkCameraBoxes::Pull);
        for (int i = 0; i < 80; i++) {
            const float before = Rig->distance;
            Step();
            // 0.2 metres in a frame of 0.05 seconds is 4 metres a second. Only the way out is
            // bounded; being pulled in may be sudden.
            ASSERT_LT(Rig->distance, before + 0.2f) << behind;
        }
    }
    EXPECT_EQ(Rig->distance, 20);
}

TEST_F(ZelkFollowCameraTest, RestsBeforeAWallThatStandsBehindWhatIsSeenThrough)
{
    TestData::ByteWriter file;
    file.Raw("PKK1").U32(2);
    // The nearer box is only seen through, the farther one pulls. The camera must settle at the
    // second and not be disturbed by the first.
    file.U32(7).U8(ZelkCameraBoxes::SeeThrough).U8(1).F32s({-50, -50, -5, 50, 50, -4});
    file.U32(8).U8(ZelkCameraBoxes::Pull).U8(1).F32s({-50, -50, -9, 50, 50, -8});
    Rig->boxes = std::make_shared<ZelkCameraBoxes>(ZelkCameraBoxes::Parse("map", file.Bytes));
    Step(10);
    EXPECT_NEAR(Rig->distance, 8 / std::cos(Rig->PitchRad()), 0.15f);
    ExpectRest();
}

/// There it looks at a lower point, or from higher.
TEST_F(ZelkFollowCameraTest, RestsWhereSomethingWouldBeInTheWayFurtherOut)
{
    // Each box is in the way from further out but not from where the camera ends up. A camera that
    // went by its present line alone would move out, be pulled in and move out again.
    const struct {
        int32_t EyeState;
        float Distance, Top, Bottom, Near, Far;
    } cases[] = {{ZelkFollowCamera::Eye3D, 15.59f, 4.6f, -3.5f, 3, 4.7f},
                 {ZelkFollowCamera::Eye25D, 16.27f, 9.6f, 3.4f, 1.3f, 4.9f}};
    for (const auto& c : cases) {
        TestData::ByteWriter file;
        file.Raw("PKK1").U32(1).U32(7).U8(ZelkCameraBoxes::SeeThrough | ZelkCameraBoxes::Pull).U8(1);
        file.F32s({-50, c.Bottom, -c.Far, 50, c.Top, -c.Near});
        Rig->boxes = std::make_shared<ZelkCameraBoxes>(ZelkCameraBoxes::Parse("map", file.Bytes));
        ZelkFollowCamera::EyeStateOverride = c.EyeState;
        Rig->pitch = 41;
        Rig->distance = c.Distance;
        // Twenty seconds to settle, before any movement counts as a failure.
        Step(400);
        ExpectRest();
    }
}

TEST_F(ZelkFollowCameraTest, AHillPullsItInToo)
{
    // Ground 30 metres high from z = -10 on stands like a wall behind the character.
    Rig->groundAt = [](float, float z) { return z < -10 ? 30 : 0; };
    Step();
    EXPECT_NEAR(Rig->distance, 10 / std::cos(Rig->PitchRad()), 0.2f);
    EXPECT_NEAR(Rig->ObstacleDistance(180, 30, 20), 0, 0.001f) << "the other side is free";
    // The result is the way to the obstacle, or 0 when there is none. At a pitch of 30 degrees the
    // hill begins after 10 / cos 30 = 11.5 metres.
    EXPECT_GT(Rig->ObstacleDistance(0, 30, 20), 10);
}

TEST_F(ZelkFollowCameraTest, TreesAreSeenThrough)
{
    const Ref<Node> tree = Node::Create("Tree");
    Rig->mapObjectOf = [&](int32_t index) { return index == 7 ? tree : nullptr; };
    Rig->pitch = 0;
    Rig->distance = 20;
    for (const float behind : {7.5f, 8.5f, 9.0f}) {    // as one walks on
        // Pull is set too, yet the distance stays at 20: a tree that can be seen through doesn't
        // pull the camera in.
        BuildWall(behind, ZelkCameraBoxes::SeeThrough | ZelkCameraBoxes::Tree | ZelkCameraBoxes::Pull);
        Step();
        EXPECT_EQ(Rig->SeeThroughNow(), std::set<int32_t>{7}) << behind;
        EXPECT_EQ(Rig->distance, 20);
    }
    // At 21 metres the box is behind the camera, not between it and the character.
    BuildWall(21, ZelkCameraBoxes::SeeThrough);
    Step();
    EXPECT_TRUE(Rig->SeeThroughNow().empty());
}

TEST_F(ZelkFollowCameraTest, SwingsBehindACharacterThatWalksAlone)
{
    Player->SetDir(std::numbers::pi_v<float> / 2);
    Rig->AutoPathWalking(true);
    EXPECT_TRUE(Rig->FollowMode);
    // Even the smallest turn by the player holds the automatic one back; 19 frames are just under
    // a second.
    Rig->YawEx(0.0001f);
    Step(19);
    EXPECT_NEAR(Rig->yaw, 0, 0.01f) << "the player has just turned it";
    Step(1200);
    EXPECT_NEAR(Rig->yaw, 90, 0.5f);
    // 14.324 degrees are 0.25 radians.
    EXPECT_NEAR(Rig->pitch, 14.324f, 0.01f);

    // 0.2 radians, about 11 degrees, are too little for the camera to follow.
    Player->SetDir(std::numbers::pi_v<float> / 2 + 0.2f);
    const float before = Rig->yaw;
    Step(100);
    EXPECT_NEAR(Rig->yaw, before, 0.5f) << "not worth a turn";
    Rig->distance = 0.6f;
    Rig->AutoPathWalking(false);
    // The end of the walk lifts a very short distance to 2 at once, without a step.
    EXPECT_EQ(Rig->distance, 2);
    Step(30);
    EXPECT_NEAR(Rig->pitch, 14.324f, 0.01f);
}

TEST_F(ZelkFollowCameraTest, AShockFadesAndEnds)
{
    const int32_t before = ZelkFollowCamera::Shocks;
    ZelkFollowCamera::Shock(1, 0, 5);
    // A shock with no duration, or with no swings, isn't taken up at all.
    ZelkFollowCamera::Shock(1, 1, 0);
    EXPECT_EQ(ZelkFollowCamera::Shocks, before);
    float largest = 0;
    for (int i = 0; i < 100; i++) {    // amplitude 1, a second, 5 a second
        const auto offset = ZelkFollowCamera::ShockOffsetAt(float(i) / 100, 1, 1, 0.1f, 0.1f);
        ASSERT_TRUE(offset);
        // The bound sinks evenly to nothing with a little room on top: halfway through, at most
        // 0.5 + 0.11.
        EXPECT_LE(std::abs(*offset), 1 - float(i) / 100 + 0.11f) << i;
        largest = std::max(largest, *offset);
    }
    // An offset of 0 throughout would keep within the bounds too.
    EXPECT_GT(largest, 0.7f);
    // After its end there is no offset at all, rather than one of 0.
    EXPECT_FALSE(ZelkFollowCamera::ShockOffsetAt(1.01f, 1, 1, 0.1f, 0.1f));
}

}
