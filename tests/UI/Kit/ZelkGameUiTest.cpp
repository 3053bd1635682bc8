/*
 * Tests the game's interface on a stage without a server. The fixture builds a client, the
 * interface and one panel that stands in for a bag window; net events, keys and mouse states are
 * then put in by hand. Nothing happens until Frames lets time pass, so a test changes something,
 * runs frames and reads the outcome. Several helpers, among them the screen toggles and the player
 * cursor, are static and keep their state beyond a single call.
 */
#include "UI/ZelkGameUi.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/MeshRenderer.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Client/ZelkScriptedInput.h"
#include "Game/Map/ZelkPathFinder.h"
#include "Game/Notices/ZelkUiNotify.h"
#include "Game/Settings/ZelkKeyBindings.h"
#include "Game/Settings/ZelkSettings.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkLabel.h"
#include "Game/Units/ZelkNpc.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Kit/ZelkPlayerCursor.h"
#include "UI/Kit/ZelkScreenToggles.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Kit/ZelkUiSounds.h"
#include "UI/Kit/ZelkWindowKinds.h"
#include "UI/Login/IZelkLoginScreens.h"
#include "UI/Trade/ZelkTradeUi.h"
#include "UI/W5Kit/Stage.h"
#include "UI/ZelkKeyControls.h"

namespace Zelk::UI {

/// The interface of a client that hears nothing, with a bag window of the test's own.
struct GameUi : KitStage {
    // Made by its initializer, and so before the constructor's body adds the interface, which has
    // to find this client.
    Ref<ZelkGameClient> Client = Engine::Node::Create("Client")->Add<ZelkGameClient>();
    Ref<ZelkGameUi> Ui;
    Ref<Box> Panel;

    GameUi()
    {
        Ui = Game->MyNode().AddChild("Root")->Add<ZelkGameUi>();
        Frames(2);
        Ui->Items = Game->MyNode().AddChild("Bag")->Add<ZelkBagUi>();
        // Placed at 100 with a size of 200, so its middle is at (200, 200), where the taps below
        // are aimed.
        Panel = ZelkUiKit::Rect("Panel", &Game->Box(), {}, {}, {}, {100, 100}, {200, 200});
        Panel->Add<Image>();    // a window is something to see
        // Reads Panel at each call, so a test that destroys the panel has to clear this function
        // as well.
        Ui->Items->SkinHitPanels = [this] { return std::vector{Panel}; };
    }
    // Hiding is static state, so it is undone here for the tests that follow.
    ~GameUi() override { ZelkScreenToggles::SetUiHidden({}, false); }

    // Puts in the two events that bring the player into the world: first the phase, then its own
    // figure with id 1. Tests that use Client->Self have to call this first.
    void EnterWorld()
    {
        auto init = std::make_shared<Net::SoldierInitData>();
        Client->InjectNet(Net::PhaseEvent{Net::NetPhase::InWorld});
        Client->InjectNet(Net::SelfObjectEvent{.Crid = 1, .Init = init});
        Frames(2);
    }
};

TEST_F(GameUi, FindsItsPartsAndIsFound)
{
    EXPECT_EQ(Ui->client, Client);
    EXPECT_EQ(Ui->canvas, Game);
    EXPECT_EQ(Client->ui, Ui);
    EXPECT_TRUE(Ui->MsgBalls && Ui->Sounds);
    EXPECT_EQ(ZelkGameUi::Bul(), Ui);
    // An inactive interface isn't found. The miss is remembered for the rest of the frame, which
    // is why switching it on again helps only after the next one.
    Ui->MyNode().SetActive(false);
    Frames();
    EXPECT_FALSE(ZelkGameUi::Bul());
    Ui->MyNode().SetActive(true);
    EXPECT_FALSE(ZelkGameUi::Bul()) << "one search a frame";
    Frames();
    EXPECT_EQ(ZelkGameUi::Bul(), Ui);
}

TEST_F(GameUi, TapsReachTheInnermostControl)
{
    int outer = 0, inner = 0;
    const Ref<Button> below = ZelkUiKit::Button("Outer", Panel, "", 10, {});
    // A child of the other button, so both lie under the same point. While it is enabled it alone
    // gets the tap; once it is disabled the tap passes on to its parent, which leaves one click
    // for each.
    const Ref<Button> above = ZelkUiKit::Button("Inner", Box::Of(below->MyNode()), "", 10, {});
    below->Clicked.Add([&] { outer++; });
    above->Clicked.Add([&] { inner++; });
    const Vec2 middle = Ui->ScreenCenter(Panel);
    EXPECT_EQ(middle, (Vec2{200, 200}));
    EXPECT_TRUE(Ui->IsOverUi(middle) && Ui->DispatchTap(middle));
    above->SetInteractable(false);
    EXPECT_TRUE(Ui->DispatchTap(middle));
    EXPECT_EQ(std::pair(outer, inner), std::pair(1, 1));
    // Inside the panel but beside the buttons: the point belongs to the interface although nothing
    // there takes a tap.
    EXPECT_TRUE(Ui->IsOverUi({110, 110}));
    EXPECT_FALSE(Ui->DispatchTap({110, 110})) << "no control is there";
    Panel->SetActive(false);
    EXPECT_FALSE(Ui->IsOverUi(middle));
}

TEST_F(GameUi, WindowsAreHeardOnce)
{
    const Ref<ZelkUiSounds> sounds = Ui->Sounds;
    const auto heard = [&] { return std::array{sounds->Opens, sounds->Closes, sounds->Clicks}; };
    Frames(1, 0.3f);
    // The counts are compared with these, since the panel's first appearance may already have been
    // heard.
    const auto before = heard();
    Panel->SetActive(false);
    Frames(1, 0.3f);
    EXPECT_EQ(heard(), (std::array{before[0], before[1] + 1, 0}));
    Panel->SetActive(true);
    Frames(1, 0.3f);
    EXPECT_EQ(heard(), (std::array{before[0] + 1, before[1] + 1, 0}));

    Ui->Login->MyNode().SetActive(false);    // it would take the click
    const Ref<Button> button = ZelkUiKit::Button("Button", Panel, "", 10, {});
    Engine::Input::PutMouse(Ui->ScreenCenter(Box::Of(button->MyNode())));
    // Press and release each get a frame of their own, so that both are seen.
    for (const bool down : {true, false}) {
        Engine::Input::PutButton(0, down);
        Frames();
    }
    EXPECT_EQ(sounds->Clicks, 1);
    Panel->MyNode().DestroyNow();
    // The test's references go together with the node, so that the next frame doesn't look at a
    // destroyed panel.
    Panel = {};
    Ui->Items->SkinHitPanels = {};
    Frames(1, 0.3f);
    EXPECT_EQ(sounds->Closes, before[1] + 1) << "what is gone was not closed";
}

TEST_F(GameUi, KeysWalkTheCharacterAndStopIt)
{
    EnterWorld();
    const Ref<ZelkKeyControls> keys = Ui->MyNode().Find<ZelkKeyControls>();
    Settings::ZelkSettings::Set("ui_UseKeyMove", true);
    Engine::Input::PutKey(Engine::Key::W, true);
    Frames(50);    // one second
    EXPECT_TRUE(Client->Self->Moving());
    EXPECT_GT(Client->Self->Pos2().Y, 3);
    // In 50 frames only two moves are sent, so a held key isn't reported anew in each frame.
    EXPECT_EQ(keys->KeyMovesSent, 2);
    Engine::Input::PutKey(Engine::Key::W, false);
    Frames(2);
    EXPECT_FALSE(Client->Self->Moving());
    EXPECT_EQ(keys->KeyStopsSent, 1);

    constexpr int32_t fence = 8;    // between it and the next row
    // Every cell can be walked on, but the step between rows 8 and 9 is barred in both directions,
    // since min(z, nz) is 8 for each. Steps within row 8 stay free because z equals nz.
    Client->Paths = std::make_shared<Game::ZelkPathFinder>(
        40, [](int32_t, int32_t) { return true; },
        [](int32_t, int32_t z, int32_t, int32_t nz) { return std::min(z, nz) != fence || z == nz; });
    Engine::Input::PutKey(Engine::Key::W, true);
    Frames(150);
    // Three seconds of walking would lead well past the fence, so the figure must have halted in
    // row 8.
    EXPECT_EQ(int(Client->Self->Pos2().Y), fence);
    Engine::Input::PutKey(Engine::Key::W, false);
    Frames(2);

    const auto field = ZelkUiKit::Rect("Field", &Game->Box(), {}, {}, {}, {}, {100, 20})->Add<InputField>();
    // A selected input field gets the keys, so W must no longer walk.
    Engine::Ui::EventSystem::Current()->Select(&field->MyNode());
    Engine::Input::PutKey(Engine::Key::W, true);
    Frames(5);
    EXPECT_FALSE(Client->Self->Moving()) << "the player writes";
    Engine::Input::PutKey(Engine::Key::W, false);
}

TEST_F(GameUi, HeldKeysMoveTheCameraAndShutOutNoOther)
{
    EnterWorld();
    const Ref<Game::ZelkFollowCamera> camera = Engine::Node::Create("Camera")->Add<Game::ZelkFollowCamera>();
    Client->camRig = camera;
    const float yaw = camera->yaw, distance = camera->distance;
    for (const Engine::Key key : {Engine::Key::Left, Engine::Key::Up})
        Engine::Input::PutKey(key, true);
    for (int i = 0; i < 50; i++) {
        Frames();
        // Asked in every frame while the keys are held: moving the camera must not use up the gate
        // that other keys have to pass.
        EXPECT_TRUE(Settings::ZelkKeyBindings::PassGate(Engine::Time::Unscaled())) << i;
    }
    // The remainder takes the shorter way round the circle: from 350 to 10 the plain difference is
    // -340, but the turn is 20.
    EXPECT_GT(std::abs(std::remainder(camera->yaw - yaw, 360.0f)), 10);
    EXPECT_LT(camera->distance, distance - 5);
    for (const Engine::Key key : {Engine::Key::Left, Engine::Key::Up})
        Engine::Input::PutKey(key, false);
}

TEST_F(GameUi, TheCursorForPlayersActsOnce)
{
    EnterWorld();
    // Without a cursor begun before, a tap is not taken. After BeginTeam exactly one is, even if
    // it can't lead to an invitation.
    EXPECT_FALSE(ZelkPlayerCursor::Tap(Client, Client->Self));
    EXPECT_TRUE(ZelkPlayerCursor::BeginTeam());
    EXPECT_TRUE(ZelkPlayerCursor::Tap(Client, Client->Self)) << "the player can't invite itself";
    EXPECT_FALSE(ZelkPlayerCursor::Tap(Client, Client->Self));
    ZelkPlayerCursor::BeginFriend();
    Engine::Input::PutButton(1, true);
    Frames();
    EXPECT_EQ(ZelkPlayerCursor::Active, ZelkPlayerCursor::Kind::None) << "a right click ends it";
    Engine::Input::PutButton(1, false);
}

// Both figures stand on the same spot, so each tap could mean either. The handlers write down who
// was meant, and the string at the end holds the order of all taps.
TEST_F(GameUi, TheCursorForPlayersSeesThemBeforeVillagers)
{
    const auto hands = std::make_shared<Game::ZelkScriptedInput>();
    Client->input = hands;
    EnterWorld();
    Client->cam = Engine::Node::Create("Camera")->Add<Engine::Camera>();
    const auto villager = Engine::Node::Create("Villager")->Add<Game::ZelkNpc>();
    const auto player = Engine::Node::Create("Player")->Add<Game::ZelkAvatar>();
    for (Engine::Node* const node : {&villager->MyNode(), &player->MyNode()})
        node->SetPosition({0, -1, 10});
    player->Place(0, 10, 0);
    Client->Npcs.Set(2, &villager->MyNode());
    Client->Others.Set(3, player);
    std::string meant;
    Client->npcTapHandler = [&](Game::ZelkNpc&) {
        meant += "villager ";
        return true;
    };
    Client->playerTapHandler = [&](Game::ZelkAvatar& other, Engine::Vec2) {
        // Tap tells whether the cursor took the player. With the trade cursor the player is
        // reached too, but this one isn't active, so "player" is written.
        meant += ZelkPlayerCursor::Tap(Client, &other) ? "chosen " : "player ";
        return true;
    };
    const auto tap = [&](float height = 0) {
        const Engine::Vec3 at = Client->cam->WorldToScreen({0, height, 10});
        hands->Tap({at.X, at.Y});
        Frames();
    };
    tap();
    EXPECT_TRUE(ZelkPlayerCursor::BeginTeam());
    tap();
    tap();
    ZelkTradeUi::Instance->BeginCursor();
    tap();
    ZelkTradeUi::Instance->EndCursor();
    tap();
    // One word for each tap: no cursor, team cursor, cursor used up, trade cursor, trade cursor
    // ended.
    EXPECT_EQ(meant, "villager chosen villager player villager ");

    meant = "";
    Engine::Application::PretendMobile(true);    // fingers mean names, too
    // The player's feet are at -1, so the name hangs at -1 + 2.5 = 1.5, and the taps at 1.55 meet
    // it above the body.
    Game::ZelkLabel::Create(&player->MyNode(), 2.5f, Engine::Ui::Markup::Plain("Bora"));
    // The line from the camera through height 1.55 at distance 10 is at 3.1 at distance 20, one
    // unit above the villager's feet at 2.1.
    villager->MyNode().SetPosition({0, 2.1f, 20});    // its waist is behind the name
    Frames(2);
    EXPECT_TRUE(ZelkPlayerCursor::BeginTeam());
    tap(1.55f);
    tap(1.55f);
    // Switched back before the check, as the setting belongs to the whole application.
    Engine::Application::PretendMobile(false);
    EXPECT_EQ(meant, "chosen villager ");
}

TEST_F(GameUi, HidesWithAllNames)
{
    ZelkScreenToggles::SetUiHidden(Ui, true);
    EXPECT_TRUE(Game::ZelkLabel::ClearScreen);
    // The interface is made invisible by a Group with alpha 0. Showing it again has to remove that
    // group, not just raise its alpha.
    EXPECT_EQ(Game->MyNode().Find<Group>()->Alpha(), 0);
    ZelkScreenToggles::SetUiHidden(Ui, false);
    Frames();
    EXPECT_FALSE(Game->MyNode().Find<Group>());
}

TEST_F(GameUi, InACrowdOnlyTheNearestAreSeen)
{
    // This setting lets 20 others be seen, so of the 25 placed at 1 to 25 the farthest five are
    // hidden.
    Settings::ZelkSettings::Set("ui_PopleNumber", 0.2f);
    std::vector<Ref<Engine::Renderer>> bodies;
    for (uint32_t i = 1; i <= 25; i++) {
        const auto other = Engine::Node::Create("Other")->Add<Game::ZelkAvatar>();
        other->MyNode().SetPosition({float(i), 0, 0});
        bodies.push_back(other->MyNode().Add<Engine::MeshRenderer>());
        Client->Others.Set(i, other);
    }
    const auto seen = [&] { return std::ranges::count_if(bodies, [](const auto& body) { return body->Enabled(); }); };
    ZelkScreenToggles::ApplyOthers(Client);
    EXPECT_EQ(ZelkScreenToggles::CappedOthers, 5u);
    EXPECT_EQ(seen(), 20);
    EXPECT_FALSE(bodies.back()->Enabled());
    // Added after the limit was applied, so only another ApplyOthers can hide it along with its
    // rider.
    const auto mount = bodies.back()->MyNode().AddChild("Mount")->Add<Engine::MeshRenderer>();
    ZelkScreenToggles::ApplyOthers(Client);
    EXPECT_FALSE(mount->Enabled()) << "who is hidden mounts unseen";
    ZelkScreenToggles::ToggleOthers();
    ZelkScreenToggles::ApplyOthers(Client);
    EXPECT_EQ(seen(), 0);
    ZelkScreenToggles::ToggleOthers();
    // A large setting still ends at a limit of 130, which is more than the 25 here, so all come
    // back.
    Settings::ZelkSettings::Set("ui_PopleNumber", 3.0f);
    EXPECT_EQ(ZelkScreenToggles::PeopleLimit(), 130);
    ZelkScreenToggles::ApplyOthers(Client);
    EXPECT_EQ(seen(), 25);
    Client->Others = {};
}

TEST_F(GameUi, LeftWindowsCloseEachOther)
{
    std::string closed;
    const Ref<Box> a = ZelkUiKit::Stretch("A", Panel, 0, 0, 0, 0), b = ZelkUiKit::Stretch("B", Panel, 0, 0, 0, 0);
    const auto add = [&](const Ref<Box>& window, const char* name) {
        ZelkWindowKinds::RegisterLeft(
            window, [window](const Ref<Node>& node) { return &window->MyNode() == node.Get(); }, [] { return true; },
            [&closed, name, window] {
                // A window that closes takes itself off the list, so a later opening can't close
                // it a second time.
                closed += name;
                ZelkWindowKinds::UnregisterLeft(window);
            });
    };
    add(a, "a");
    add(b, "b");
    // Opening a right window leaves the left ones alone. A left one closes the other left window,
    // a, and a single one then closes b, which gives "ab".
    ZelkWindowKinds::Opened(Ui, ZelkWindowKinds::Kind::Right, &b->MyNode());
    EXPECT_EQ(closed, "");
    ZelkWindowKinds::Opened(Ui, ZelkWindowKinds::Kind::Left, &b->MyNode());
    ZelkWindowKinds::Opened(Ui, ZelkWindowKinds::Kind::Single, &a->MyNode());
    EXPECT_EQ(closed, "ab");
}

}
