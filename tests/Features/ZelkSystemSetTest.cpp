#include "Engine/Core/Node.h"
#include "Engine/Core/World.h"
#include "Features/Social/ZelkMail.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkModule.h"
#include "TestData/CleanWorld.h"
#include "TestData/ModuleLink.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Systems;

TEST(ZelkSystemSet, HasEveryModuleInItsOrder)
{
    TestData::ModuleLink server;
    ZelkSystemSet set(server.Link);
    EXPECT_EQ(set.All.size(), 75u);
    EXPECT_EQ(Base::TypeNameOf(*set.All.front()), "ZelkMail");
    EXPECT_EQ(Base::TypeNameOf(*set.All[46]), "ZelkRadarVip");
    EXPECT_EQ(Base::TypeNameOf(*set.All.back()), "ZelkQianKun");
    EXPECT_EQ(set.All.front(), set.Mail);
}

TEST(ZelkSystemSet, TellsTheServerWhatThePlayerTakesFromOthers)
{
    TestData::ModuleLink server;
    ZelkSystemSet set(server.Link);
    set.SendPersonalFlags();
    EXPECT_EQ(server.TakeSent(), "");
    server.EnterWorld();
    server.TakeSent();
    set.SendPersonalFlags();
    EXPECT_EQ(server.TakeSent(), "4252 {1, 65535, 65535}\n4238 {0, 1, 65535}\n4254 {1, 65535, 65535}");
}

TEST(ZelkSystems, HasTheModulesOfTheScenesClient)
{
    const TestData::CleanWorld world;
    const auto empty = Engine::Node::Create("")->Add<ZelkSystems>();
    EXPECT_EQ(ZelkSystems::Instance, empty);
    EXPECT_EQ(empty->Mail(), nullptr) << "there is no client";

    Engine::Node::Create("")->Add<Game::ZelkGameClient>();
    const auto systems = Engine::Node::Create("")->Add<ZelkSystems>();
    EXPECT_EQ(ZelkSystems::Instance, systems);
    ASSERT_NE(systems->Mail(), nullptr);
    EXPECT_EQ(systems->Mail(), systems->Set->Mail);
    empty->MyNode().DestroyNow();
    EXPECT_EQ(ZelkSystems::Instance, systems);
    systems->MyNode().DestroyNow();
    EXPECT_FALSE(ZelkSystems::Instance);
}
