/*
 * Tests the switches that turn parts of the game on and off, and two modules that tell the server
 * something at the right moment. A switch is looked up in what the server has said, then in the
 * client's file or, if that holds none, the packaged one, and last in the caller's default. Files
 * are written to temporary folders before the first question. The other tests go in and out of the
 * world and count what was sent.
 */
#include "Base/Files.h"
#include "Engine/Core/Application.h"
#include "Game/Client/ZelkClientPaths.h"
#include "Game/Modules/ZelkAfterEnterGame.h"
#include "Game/Modules/ZelkSwitchUpdate.h"
#include "Game/Modules/ZelkSystemSwitcher.h"
#include "Game/Modules/ZelkVisibleRange.h"
#include "Net/ZelkServerName.h"
#include "TestData/AssetFolder.h"
#include "TestData/ModuleLink.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Game;
using Net::NetPhase;

namespace {

class SwitchesTest : public testing::Test, public TestData::AssetFolder {
protected:
    SwitchesTest()
    {
        // The path comes first, as Reload concerns the files found there. Tests write theirs after
        // this and still see them, so reading waits for a question.
        ZelkClientPaths::Resolve(_client.At().string());
        ZelkSystemSwitcher::Reload();
    }
    ~SwitchesTest() override
    {
        // What the server said is kept apart from the files and shared by the whole program, so it
        // would reach into the next test.
        ZelkSystemSwitcher::Live.clear();
        ZelkSystemSwitcher::Reload();
        ZelkClientPaths::Resolve("");
    }
    void PutClient(std::string_view text) const { Base::Files::Write(_client.At() / "erdata" / "SystemSwitcher.cfg", text); }

private:
    Base::Files::TemporaryFolder _client;
};

}

TEST_F(SwitchesTest, FilesAreReadLineByLine)
{
    // Spaces, line ends and whatever follows a comment sign are dropped. The first PetBag holds,
    // not the second. A value such as 1x is no number and counts as missing.
    PutClient("[Sistem]\n"
              " MailSystem = 0 ; posta\r\n"
              "PetBag=1 // evcil\n"
              "PetBag=0\n"
              "Negatif=-3\n"
              "Harfli=1x\n"
              "=1\n"
              "# Kapali=1\n");
    // No line has the value 7, so where it comes back the caller's default was used. Capital
    // letters matter: mailsystem is not found.
    const struct {
        Base::ConfigKey Name;
        int32_t Value;
    } cases[] = {{"MailSystem"_key, 0}, {"PetBag"_key, 1},     {"Negatif"_key, -3}, {"Harfli"_key, 7},
                 {"Kapali"_key, 7},     {"mailsystem"_key, 7}, {""_key, 7}};
    for (const auto& [name, value] : cases)
        EXPECT_EQ(ZelkSystemSwitcher::Get(name, 7), value) << name.Name();
    EXPECT_EQ(ZelkSystemSwitcher::Source, "istemci");
}

TEST_F(SwitchesTest, AnEmptyClientFileLeavesThePackagedOne)
{
    PutClient("; nothing here\n");
    Put("Zelk/sistem_anahtar.txt", "Shop = 1");
    EXPECT_TRUE(ZelkSystemSwitcher::On("Shop"_key, false));
    EXPECT_TRUE(ZelkSystemSwitcher::On("Corps"_key, true)) << "as the caller says";
    EXPECT_EQ(ZelkSystemSwitcher::Source, "gömülü");
}

TEST_F(SwitchesTest, WhatTheServerSaysHolds)
{
    PutClient("MailSystem=1");
    TestData::ModuleLink server;
    const ZelkSwitchUpdate updates(server.Link);
    EXPECT_TRUE(ZelkSystemSwitcher::On("MailSystem"_key, false));
    // Number 134 is MailSystem. The server's 0 goes before the 1 in the client's file and the
    // default of true.
    server.Say(13231, {134, 0});
    EXPECT_FALSE(ZelkSystemSwitcher::On("MailSystem"_key, true));
    server.Say(13231, {240, 1});
    EXPECT_EQ(updates.Updates, 1) << "there is no such switch";
    EXPECT_EQ(ZelkSwitchUpdate::NameOf(239), "EXP_Store");
}

TEST(ZelkAfterEnterGame, AsksOnceAStayInTheGame)
{
    TestData::ModuleLink server;
    const ZelkAfterEnterGame module(server.Link);
    Net::ZelkServerName::SetChild("Hat 2", {"Hat 3", "Hat 2", "Hat 1"});
    const std::string requests = "4728 {2, 65535, 65535}\n4723 {65535, 65535, 65535}";
    server.EnterWorld();
    EXPECT_EQ(server.TakeSent(), requests);
    // Changing maps goes through LoadingScene without leaving the world, so the stay goes on;
    // after LeaveWorld a new one begins and both requests are due again.
    server.Reach(NetPhase::LoadingScene);
    server.EnterWorld(1);
    EXPECT_EQ(server.TakeSent(), "") << "only the map has changed";
    server.LeaveWorld();
    server.EnterWorld();
    EXPECT_EQ(server.TakeSent(), requests);
    // The server's name is shared as well and has to be cleared for other tests.
    Net::ZelkServerName::Reset();
}

TEST(ZelkVisibleRange, TellsChangesInTheWorld)
{
    TestData::ModuleLink server;
    ZelkVisibleRange module(server.Link);
    float range = 120.7f;
    // The range is asked for at each change, so altering the variable is enough.
    module.Range = [&] { return range; };
    const auto change = [](const char* key) { Settings::ZelkSettings::Changed.Raise(key); };
    change("ui_VisibleRange");
    server.EnterWorld();
    server.EnterWorld(1);
    EXPECT_EQ(server.TakeSent(), "");
    // The change made before entering is not sent later. This one goes out as 120, cut down from
    // 120.7, and r_Gamma adds no second packet.
    change("ui_VisibleRange");
    change("r_Gamma");
    EXPECT_EQ(server.TakeSent(), "18135 {120, 65535, 65535}");
    // Infinity fits no whole number and is sent as 0.
    range = std::numeric_limits<float>::infinity();
    change("ui_VisibleRange");
    EXPECT_EQ(server.TakeSent(), "18135 {0, 65535, 65535}");
    server.LeaveWorld();
    change("ui_VisibleRange");
    EXPECT_EQ(server.TakeSent(), "");
}
