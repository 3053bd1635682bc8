/*
 * Checks how units take the size the server gives them, both when they appear, through Init, and
 * later, through a notice raised on the screen messages. A notice finds its unit by id among the
 * client's npcs, and a component on that unit then changes its scale frame by frame. The text in
 * Last tells what became of the latest notice, also when it was ignored.
 */
#include "Game/Units/ZelkUnitScaling.h"
#include "Engine/Core/World.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkScreenMsgs.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"
#include "Game/Units/ZelkPlayerScale.h"
#include "Protocol/Game/World/FuncNpcInitData.h"
#include "TestData/CleanWorld.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Engine;
using namespace Zelk::Game;
using Protocol::Game::FuncNpcInitData;

namespace {

class ZelkUnitScalingTest : public testing::Test {
protected:
    ZelkUnitScalingTest()
    {
        Wolf->Add<ZelkNpc>();
        // The same id 7 that Notice raises.
        Client->Npcs.Set(7, Wolf);
        // Needs the client and the systems made by the member initializers; the frame after it
        // lets the new component start before any notice is raised.
        ZelkUnitScaling::Boot();
        Engine::World::Frame(0.1f);
    }
    void Notice(float time, float final) const { Systems->ScreenMsgs()->UnitScaling.Raise(7, time, final); }
    static void Frames(int count)
    {
        for (int i = 0; i < count; i++)
            Engine::World::Frame(0.1f);
    }

    TestData::CleanWorld World;
    Ref<ZelkGameClient> Client = Node::Create("Client")->Add<ZelkGameClient>();
    Ref<Systems::ZelkSystems> Systems = Node::Create("Systems")->Add<Systems::ZelkSystems>();
    Ref<Node> Wolf = Node::Create("Wolf");
};

TEST_F(ZelkUnitScalingTest, ANoticeChangesAUnitOverTime)
{
    Notice(2, 3);
    Frames(2);
    EXPECT_NEAR(Wolf->Scale().Y, 1.15f, 0.16f) << "one and a half a second";
    EXPECT_EQ(ZelkUnitScaling::Instance->Last, "144 CRID 7: 1 → 3 / 2 sn");
    Frames(20);
    EXPECT_NEAR(Wolf->Scale().Y, 2.95f, 0.06f);
    EXPECT_FALSE(Wolf->Find<ZelkUnitScale>()->Running());
    // A difference of 0.05 is below the limit of 0.1, so nothing is started.
    Notice(2, Wolf->Scale().Y + 0.05f);
    EXPECT_TRUE(ZelkUnitScaling::Instance->Last.ends_with(" (fark ≤ 0.1: değişmedi)"));
    Notice(0, 1);
    Frames(2);
    EXPECT_EQ(Wolf->Scale().Y, 1) << "at once";
    for (const float scale : {30.0f, 0.02f}) {    // as large and small as the server says
        Notice(0, scale);
        Frames(2);
        EXPECT_EQ(Wolf->Scale().Y, scale);
    }
    Client->Npcs.Remove(7u);
    Notice(0, 2);
    EXPECT_EQ(ZelkUnitScaling::Instance->Last, "144 CRID 7: görüşte birim yok");
}

TEST_F(ZelkUnitScalingTest, NobodyTurnsInsideOut)
{
    // Negative and non-finite sizes are refused both ways, by a notice and at the first
    // appearance, and the unit keeps 1.
    for (const float scale : {-2.0f, std::numeric_limits<float>::quiet_NaN(), std::numeric_limits<float>::infinity()}) {
        Notice(0, scale);
        Frames(2);
        EXPECT_EQ(Wolf->Scale().Y, 1) << scale;
        FuncNpcInitData init;
        init.FinalScale = scale;
        ZelkUnitScaling::Init(Wolf, 1, &init);
        Frames(2);
        EXPECT_EQ(Wolf->Scale().Y, 1) << scale;
    }
}

TEST_F(ZelkUnitScalingTest, UnitsAppearAsLargeAsTheyAre)
{
    // 0.05 and 20 lie outside the range for a first size and count as 1, while 0.06 is taken. A
    // final size of 0 asks for no change, and 2 to 2.05 is too small a step. Only the last unit
    // grows: it starts at 1 and is about halfway to 2 after 1.1 seconds.
    const struct {
        float scaling, final, at, after;    // a second later
    } cases[] = {{0.05f, 0, 1, 1}, {20, 0, 1, 1}, {0.06f, 0, 0.06f, 0.06f}, {2, 2.05f, 2, 2}, {1, 2, 1, 1.5f}};
    for (const auto& c : cases) {
        const Ref<Node> unit = Node::Create("Unit");
        FuncNpcInitData init;
        init.FinalScale = c.final;
        init.ScalingTime = 4;
        ZelkUnitScaling::Init(unit, c.scaling, &init);
        EXPECT_FLOAT_EQ(unit->Scale().Y, c.at) << c.scaling;
        Frames(11);
        EXPECT_NEAR(unit->Scale().Y, c.after, 0.051f) << c.scaling;
    }
}

TEST_F(ZelkUnitScalingTest, PlayersKeepTheScaleOfTheirClass)
{
    const Ref<ZelkAvatar> avatar = Node::Create("Player")->Add<ZelkAvatar>();
    ZelkPlayerScale::Apply(&avatar->MyNode(), 1);
    ZelkUnitScaling::Init(&avatar->MyNode(), 1.5f, nullptr);
    // The class's own scale is multiplied and not replaced: 1.32 × 1.5 = 1.98. The avatar keeps
    // the plain 1.5 apart from it, and a null init is accepted.
    EXPECT_FLOAT_EQ(avatar->MyNode().Scale().Y, 1.98f);
    EXPECT_EQ(avatar->erScale, 1.5f);
}

}
