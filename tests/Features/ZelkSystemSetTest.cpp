/*
 * Checks how the game's modules are put together: their order in the set, the personal flags they
 * send, and how the scene's component finds them. The set works on a test link that records what
 * is sent, while the component takes its modules from the game client in the scene.
 */
#include "Engine/Core/Node.h"
#include "Engine/Core/World.h"
#include "Features/Chat/ZelkChatChannels.h"
#include "Features/Social/ZelkFriends.h"
#include "Features/Social/ZelkMail.h"
#include "Features/Social/ZelkPlayerInfo.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkModule.h"
#include "TestData/CleanWorld.h"
#include "TestData/ModuleLink.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Systems;

TEST(ZelkSystemSet, ModulesStandBehindThoseThatTheyAsk)
{
    TestData::ModuleLink server;
    ZelkSystemSet set(server.Link);
    // A module that isn't in the list gives end(), so the two comparisons below would also hold if
    // PlayerInfo were missing. The third one rules that out.
    const auto place = [&](const ZelkModule* module) { return std::find(set.All.begin(), set.All.end(), module); };
    EXPECT_LT(place(set.Friends), place(set.PlayerInfo));
    EXPECT_LT(place(set.Chat), place(set.PlayerInfo));
    EXPECT_LT(place(set.PlayerInfo), set.All.end());
}

TEST(ZelkSystemSet, TellsTheServerWhatThePlayerTakesFromOthers)
{
    TestData::ModuleLink server;
    ZelkSystemSet set(server.Link);
    set.SendPersonalFlags();
    EXPECT_EQ(server.TakeSent(), "");
    server.EnterWorld();
    // Throws away what entering the world sends by itself, so that only the flags are compared
    // below.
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

    // The client has to be there before the second component is added, for that one to have
    // modules.
    Engine::Node::Create("")->Add<Game::ZelkGameClient>();
    const auto systems = Engine::Node::Create("")->Add<ZelkSystems>();
    EXPECT_EQ(ZelkSystems::Instance, systems);
    ASSERT_NE(systems->Mail(), nullptr);
    EXPECT_EQ(systems->Mail(), systems->Set->Mail);
    // Destroying the older component mustn't clear Instance, which already points to the newer
    // one. Only the end of the current one empties it.
    empty->MyNode().DestroyNow();
    EXPECT_EQ(ZelkSystems::Instance, systems);
    systems->MyNode().DestroyNow();
    EXPECT_FALSE(ZelkSystems::Instance);
}
