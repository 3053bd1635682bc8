/*
 * Runs the debug overlay on a node tree built by hand: keys and client state go in, a world frame
 * passes, and the text of the status label is read back. Whether the overlay is visible is static
 * state of ZelkHud, and arguments and environment belong to the process, so the fixture resets
 * them around each test. A change to the client or to the keys shows up in the labels after the
 * next frame.
 */
#include "Game/Client/ZelkHud.h"

#include "Engine/Core/Application.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/World.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "TestData/AssetFolder.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Engine;
using namespace Zelk::Game;

namespace {

class ZelkHudTest : public testing::Test, public TestData::AssetFolder {
protected:
    ZelkHudTest()
    {
        ZelkHud::Reset();
        Client = Node::Create("Client")->Add<ZelkGameClient>();
        const Ref<Node> canvas = Node::Create("Canvas");
        Hud = canvas->Add<ZelkHud>();
        Hud->client = Client;
        Hud->status = canvas->AddChild("Status")->Add<Ui::Label>();
        Hud->hint = canvas->AddChild("Hint")->Add<Ui::Label>();
    }
    ~ZelkHudTest() override
    {
        Engine::World::Reset();
        ZelkHud::Reset();
        Application::SetArguments({});
        Application::ClearEnvironment("ZELK_DEBUG");
    }

    // A hidden label counts as empty text, so a test can compare with "" whatever text the label
    // still carries.
    std::string Shown() const { return Hud->status->MyNode().Active() ? Hud->status->ShownText() : ""; }
    static void Press(std::initializer_list<Key> keys)
    {
        // Clearing the input and running a frame without keys lets go of what an earlier Press
        // left down. Without it the second Ctrl+F3 might look like a key still held, not a new
        // press.
        Input::Clear();
        Engine::World::Frame(0.2f);
        for (const Key key : keys)
            Input::PutKey(key, true);
        Engine::World::Frame(0.2f);
    }

    Ref<ZelkGameClient> Client;
    Ref<ZelkHud> Hud;
};

}

TEST_F(ZelkHudTest, OnlyDevelopersSeeItAtFirst)
{
    // An empty variable, "FALSE" and "0" mean off, "yes" means on. The -zelkDebug argument works
    // without the variable, and -zelkNoDebug beats both.
    const struct {
        std::vector<std::string> arguments;
        const char* environment;
        bool visible;
    } cases[] = {{{}, "", false},   {{}, "FALSE", false},       {{}, "0", false},
                 {{}, "yes", true}, {{"-zelkDebug"}, "", true}, {{"-zelkDebug", "-zelkNoDebug"}, "yes", false}};
    for (const auto& c : cases) {
        Application::SetArguments(c.arguments);
        setenv("ZELK_DEBUG", c.environment, 1);
        EXPECT_EQ(ZelkHud::DefaultVisible(), c.visible) << c.environment;
    }
}

TEST_F(ZelkHudTest, CtrlAndItsKeyTurnItOnAndOff)
{
    Press({Key::F3});
    EXPECT_FALSE(ZelkHud::DebugVisible() || Hud->hint->MyNode().Active());
    Press({Key::F3, Key::RightControl});
    EXPECT_TRUE(ZelkHud::DebugVisible() && Hud->hint->MyNode().Active());
    EXPECT_EQ(Log.back(), "[ZELK] hata ayıklama yazısı açık (F3)");
    Hud->showHint = false;
    Engine::World::Frame(0.2f);
    EXPECT_TRUE(!Hud->hint->MyNode().Active() && Hud->status->MyNode().Active());
    Press({Key::F3, Key::LeftControl});
    EXPECT_EQ(Shown(), "");
}

TEST_F(ZelkHudTest, TellsHowTheGameStands)
{
    ZelkHud::SetDebugVisible(true);
    // Log lines of the client end up at the bottom of the status text, so older ones must go
    // before the exact comparison.
    Client->Log.clear();
    Engine::World::Frame(0.2f);
    Engine::World::Frame(0.2f);
    EXPECT_EQ(Shown(),
              "ZELK  bağlı değil\nSunucu 127.0.0.1:8001   hesap zelk\nPing —   oyuncu 0   NPC 0 (model 0, kapsül 0)   hareket 0");

    Client->Phase = Net::NetPhase::InWorld;
    Client->PhaseDetail = "<b>ayrıntı</b>";
    Client->SceneId = 31;
    Client->PingMs = 42;
    Client->Self = Node::Create("Self")->Add<ZelkAvatar>();
    Client->Self->displayName = "<color=red>Aslan";
    Client->Self->crid = 7;
    // The position is shown with one decimal, 12.34 as 12.3, followed by whole numbers. There -5.6
    // has to become -6; cutting off the fraction would give -5.
    Client->Self->Place(12.34f, -5.6f, 0);
    Client->Log.push_back("[12:00:00] <size=99>satır");
    Engine::World::Frame(0.2f);
    EXPECT_EQ(Shown(),
              "ZELK  oyunda — <b>ayrıntı</b>\nSunucu 127.0.0.1:8001   hesap zelk\nSahne 31 → ? (yükleniyor)\n"
              "<color=red>Aslan  CRID 7   konum 12.3, -5.6  (12,-6)\nPing 42 ms   oyuncu 0   NPC 0 (model 0, kapsül 0)   "
              "hareket 0\n[12:00:00] <size=99>satır");
}
