/*
 * Plays the client with key presses and clicks and checks the system menu, the settings window,
 * key bindings and view choice, first in the W5 interface and near the end in the legacy one. Most
 * tests share the Menus fixture, which begins a new PlayedGame for each test and reaches the menu
 * through Escape. Edits travel from the window into ZelkSettings, and the tests read both ends.
 * Bindings, settings, screen shape, quit flag and client clock are global, so a test that changes
 * one can reach into the next unless it is put back.
 */
#include "Engine/Core/Application.h"
#include "Engine/Core/Screen.h"
#include "Engine/Ui/Box.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Trade/ZelkGifts.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkServerClock.h"
#include "Game/Settings/ZelkKeyBindings.h"
#include "Game/Settings/ZelkSettings.h"
#include "Game/Units/ZelkNpc.h"
#include "Net/NetEvent.h"
#include "Presentation/Audio/ZelkAudio.h"
#include "Presentation/Grafik/ZelkGrafik.h"
#include "Server/Core/GameWorld.h"
#include "Server/Core/Player.h"
#include "Stage/PlayedGame.h"
#include "UI/Guide/ZelkW5GuideUi.h"
#include "UI/Guide/ZelkW5GuideWin.h"
#include "UI/Hud/ZelkW5Hud.h"
#include "UI/Hud/ZelkW5HudMenu.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Kit/ZelkScreenToggles.h"
#include "UI/Settings/ZelkSettingsUi.h"
#include "UI/Settings/ZelkW5SettingsUi.h"
#include "UI/Settings/ZelkW5SystemMenuUi.h"
#include "UI/Settings/ZelkW5ViewModeUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/ZelkGameUi.h"

#include <gtest/gtest.h>

namespace Zelk::UI {

using Engine::Key;
namespace Application = Engine::Application;
namespace ZelkSettings = Settings::ZelkSettings;
namespace ZelkKeyBindings = Settings::ZelkKeyBindings;

namespace {

// Played has to stay the first member: members are initialised in order of declaration, and the
// two references are bound from Instance pointers once the game has been constructed.
struct Menus : testing::Test {
    PlayedGame Played;
    ZelkW5SystemMenuUi& Menu = *ZelkW5SystemMenuUi::Instance;
    ZelkW5SettingsUi& Window = *ZelkW5SettingsUi::Instance;

    // Presses Escape only while the menu is closed, since one more press on an open menu would
    // close it again. A test that has already brought up the menu can therefore call this too.
    // After three presses it clicks whether or not the menu came.
    void Choose(const std::string& button)
    {
        for (int presses = 0; presses < 3 && !Menu.Open(); presses++) {    // what opened on entering closes first
            Played.Press(Key::Escape);
            Played.Wait(0.5f);
        }
        Played.Click("W5Sistem/" + button);
        Played.Wait(0.5f);
    }
    // Needs a question on the screen, because Current is dereferenced unchecked. The click goes to
    // the middle of the user's way, the button itself, and not to a callback.
    void Confirm() { Played.Click(*ZelkW5Modal::Current->ok->Rect()); }
    // Runs while Played is still alive. The released keys and the quit flag are static, so without
    // this a test that ends with Quitting() true would hand that on to the next one.
    void TearDown() override
    {
        ZelkKeyBindings::Released.clear();
        ZelkKeyBindings::KeptAfterRelease.reset();
        Application::Reset();
    }
};

}

TEST_F(Menus, EscapeDropsTheTargetThenOpensAndClosesTheMenu)
{
    // The target is set directly, with the first NPC the client knows. It uses up the first
    // Escape, which is why the menu needs a second.
    Played.Client->combat->SelectTarget(Played.Client->Npcs.begin()->second->Find<Game::ZelkNpc>());
    Played.Press(Key::Escape);
    EXPECT_FALSE(Played.Client->combat->Target() || Menu.Open());
    Played.Press(Key::Escape);
    ASSERT_TRUE(Menu.Open());
    EXPECT_EQ(Menu.PlayerTexts()[0], "Alp");
    Played.Press(Key::Escape);
    EXPECT_FALSE(Menu.Open());
}

TEST_F(Menus, EscapeBringsAHiddenInterfaceBackFirst)
{
    // The point is taken while the bar is visible, so the same spot is asked about before hiding,
    // while hidden and after the return.
    const Vec2 bar = Played.Ui->ScreenCenter(ZelkW5Hud::Instance->BarRect());
    EXPECT_TRUE(Played.Ui->IsOverUi(bar));
    ZelkScreenToggles::ToggleUi(Played.Ui);
    EXPECT_FALSE(Played.Ui->IsOverUi(bar)) << "nobody means to press what he doesn't see";
    Played.Press(Key::Escape);
    EXPECT_FALSE(ZelkScreenToggles::UiHidden || Menu.Open());
    EXPECT_TRUE(Played.Ui->IsOverUi(bar));
}

TEST_F(Menus, TheWaysOutAskFirstAndEnterIsNoAnswer)
{
    Choose("Bn_XueZe");
    // Return must neither confirm nor dismiss the question; only the click in Confirm leads on to
    // the character list.
    Played.Press(Key::Return);
    ASSERT_TRUE(ZelkW5Modal::IsOpen());
    Confirm();
    Played.Until("the characters", [&] { return Played.Client->Phase == Net::NetPhase::CharSelect; });
    // This question is put up by hand at the character list and left open. Entering the world has
    // to remove it, or its answer would count for the character who enters.
    ZelkW5Modal::Show(Menu.Scaled, {.message = Markup::Plain("Block him?"), .okText = "Yes"});
    Played.Enter();
    EXPECT_FALSE(ZelkW5Modal::IsOpen()) << "what one character was asked, another one doesn't answer";
    Choose("BN_QieXian");
    Confirm();
    EXPECT_EQ(Played.Client->Phase, Net::NetPhase::Closed);

    Played.Wait(1);
    // The connection is already closed here, so no world is left to lead through. Quit still only
    // raises a question, and Quitting() turns true after the confirmation.
    Application::Quit();    // as the window's close button does
    Played.Wait(0.5f);
    EXPECT_FALSE(Application::Quitting());
    Confirm();
    EXPECT_TRUE(Application::Quitting());
}

TEST_F(Menus, ClosingTheProgramInTheWorldLeadsThroughTheMenu)
{
    // Inside the world Quit opens the menu within one frame instead of asking. Choose then finds
    // it open and goes straight to the button.
    Application::Quit();
    Played.Frame();
    ASSERT_TRUE(Menu.Open() && !Application::Quitting());
    Choose("BN_TuiChu");
    Confirm();
    EXPECT_TRUE(Application::Quitting());
}

TEST_F(Menus, ARewardThatWasTakenSaysSoAtOnce)
{
    Application::Quit();
    Played.Wait(0.5f);
    // Looks the button up anew on each call, so it reads the present state and no kept pointer.
    const auto mayTake = [this] { return Played.See("W5Sistem/BN_LingQu0").Find<Button>()->Interactable(); };
    EXPECT_TRUE(mayTake());
    // Sets the client's flag and raises the event by hand. The open menu must follow within a
    // frame, without being closed and opened again.
    Played.Modules().Gift->DailyGiftTaken = true;
    Played.Modules().Gift->PerDayChanged.Raise();
    Played.Frame();
    EXPECT_FALSE(mayTake());
}

TEST_F(Menus, ANewDayHasItsOwnGift)
{
    Played.Modules().Gift->PerDayOf.reset();    // some servers tell of the day only when asked
    const auto mayTake = [this] {
        Application::Quit();    // brings up the menu
        Played.Wait(0.5f);
        Played.Settle();
        return Played.See("W5Sistem/BN_LingQu0").Find<Button>()->Interactable();
    };
    EXPECT_TRUE(mayTake());
    Played.Click("W5Sistem/BN_LingQu0");
    Played.Settle();
    // Closed before each question, so that mayTake opens the menu afresh and does not read what an
    // open one still shows.
    Menu.Close();
    EXPECT_FALSE(mayTake());
    const auto tomorrow = [] { return Base::DateTime::Now().AddDays(1); };
    // Both clocks have to move together: the server decides by its own LocalTime, the client by
    // LocalNow.
    Played.OnServer([&](Server::Player& player) { player.World.LocalTime = tomorrow; });
    Game::ZelkServerClock::LocalNow = tomorrow;
    Played.Click("W5Sistem/BN_LingQu1");    // the pay, while the menu is still open from yesterday
    Played.Settle();
    Menu.Close();
    EXPECT_TRUE(mayTake());
    // TearDown does not touch the client's clock, so it is put back here; otherwise later tests
    // would live a day ahead.
    Game::ZelkServerClock::LocalNow = &Base::DateTime::Now;
}

TEST_F(Menus, TheWindowKeepsItsShapeUntilThePlayerChoosesAnother)
{
    namespace Screen = Engine::Screen;
    // Size and mode together, so that a change of either one shows up in a single comparison.
    const auto shape = [] { return std::tuple(Screen::Width(), Screen::Height(), Screen::CurrentMode()); };
    Screen::Set(1200, 700, Screen::Mode::Windowed);
    ZelkSettings::SetWindowed(false);    // stored for a full screen, while the game was begun in a window
    Choose("BN_SheZhi");
    EXPECT_EQ(Window.DropTexts["Cozunurluk"]->Text(), "1200*700");
    const auto before = shape();
    // Saving some other setting must not apply the stored screen mode, although it disagrees with
    // the real window.
    Played.Click("W5Ayarlar/Kaydirac_a_MusicVolume");
    Played.Click("W5Ayarlar/BN_SAVE");
    EXPECT_EQ(shape(), before);

    // Now the player has chosen the mode himself, so saving applies it: the mode becomes
    // borderless and 1200 by 700 stays.
    Window.UserSet("bWindowed", 0);
    Played.Click("W5Ayarlar/BN_SAVE");
    EXPECT_EQ(shape(), std::tuple(1200, 700, Screen::Mode::Borderless));
    Screen::Set(1280, 720, Screen::Mode::Windowed);
}

TEST_F(Menus, EditsWaitForTheirTabButLiveOnesCountAtOnce)
{
    Choose("BN_SheZhi");
    // Compares two truths: a choice is empty exactly when its key begins with ui_Show.
    for (const auto& [key, choice] : Window.DropTexts)
        EXPECT_EQ(choice->Text().empty(), key.starts_with("ui_Show")) << key << ": the defaults choose none of these";
    // Both sliders are live. The values 50 and 160 are in force although the window is left by
    // Escape and nothing was saved.
    Played.Click("W5Ayarlar/Kaydirac_a_MusicVolume");
    Played.Click("W5Ayarlar/Kaydirac_ui_VisibleRange");
    Played.Press(Key::Escape);
    EXPECT_FALSE(Window.Open() || Menu.Open());
    EXPECT_EQ(std::pair(ZelkSettings::MusicVolume(), ZelkSettings::VisibleRange()), std::pair(50.0f, 160.0f));

    Choose("BN_SheZhi");
    EXPECT_FALSE(Window.HasPending(Window.TabView));
    // This edit stays pending on the view tab while the personal tab is saved, which shows that
    // BN_SAVE applies the visible tab only.
    Played.Click("W5Ayarlar/RB_Kalite2");
    Window.ShowTab(Window.TabPersonal);
    Played.Click("W5Ayarlar/CHECK_1");
    Played.Click("W5Ayarlar/CHECK_13");
    EXPECT_EQ(Window.Val(Window.TabPersonal, "ui_ShowPing"), ZelkSettings::GetFloat("ui_ShowPing")) << "it is dimmed";
    Played.Click("W5Ayarlar/Liste_ui_GameEyeState");
    Played.Click(Played.SeeText("2.5D"));
    Played.Click("W5Ayarlar/BN_SAVE");
    // Several choices were changed, yet one save sends the flags once.
    EXPECT_EQ(Window.FlagSends, 1);
    EXPECT_TRUE(Window.HasPending(Window.TabView));

    ZelkSettings::Load();    // as after a restart
    EXPECT_TRUE(ZelkSettings::GetBool("ui_RejectSwap"));
    EXPECT_EQ(ZelkW5SettingsUi::GameEyeState(), 1);
    EXPECT_EQ(ZelkSettings::GetInt("r_GrafikKademe"), 2);
    Window.ShowTab(Window.TabView);
    // A single differing value brings out the advanced part. With the shadow level back at 0 the
    // window recognises the Low quality again.
    Window.UserSet("r_ShadowLevel", 1);
    EXPECT_TRUE(Window.AdvancedShown());
    Window.UserSet("r_ShadowLevel", 0);
    EXPECT_EQ(Window.Quality, Window.Low);
}

TEST_F(Menus, AKeyIsTakenFromWhoHadItAndWorksOnceApplied)
{
    Choose("BN_SheZhi");
    Window.ShowTab(Window.TabKeys);
    Played.Click("W5Ayarlar/Tus_SYSTEM1");
    // Control alone is no complete key, so the row goes on waiting and nothing is pending yet.
    Played.Press(Key::LeftControl);
    EXPECT_FALSE(Window.HasPending(Window.TabKeys));
    Played.Press(Key::C);
    Played.Press(Key::Escape);
    ASSERT_TRUE(Window.Open() && !Window.Assigning);
    // 67 is the code of C. ATTRIBUTE1 had it before and is left with 0, which means no key, so one
    // key never serves both rows.
    EXPECT_EQ(std::pair(Window.KeyVal("SYSTEM1"), Window.KeyVal("ATTRIBUTE1")), std::pair(67, 0));
    Window.ShowTab(Window.TabVoice);
    Played.Click("W5Ayarlar/BN_EXIT");    // means all pages
    Played.Wait(0.5f);
    Played.Press(Key::B);
    Played.Press(Key::C);
    EXPECT_TRUE(Menu.Open());
    for (int presses = 0; presses < 2; presses++)
        Played.Press(Key::Escape);
    EXPECT_FALSE(Menu.Open() || Played.Ui->Items->BagOpen()) << "Escape goes on closing";
    EXPECT_TRUE(ZelkKeyBindings::IsActive("HELP1") && !ZelkKeyBindings::IsActive("JUMP2"));
    EXPECT_TRUE(ZelkKeyBindings::IsActive("TEAM_MENU1") && ZelkKeyBindings::IsActive("WALK_RUN1")) << "no row shows them";
    // 78 is the code of N; what the number holds beyond that becomes the prefix.
    EXPECT_EQ(ZelkW5SettingsUi::KeyText(2078), ZelkW5SettingsUi::Tx(5107) + "N");
}

TEST_F(Menus, WhatHasNoRowGetsItsKeyBackOnceNoRowHasIt)
{
    // Gives the bag's row the keys in turn, and the last one pressed stays. Leaving by BN_EXIT
    // applies it.
    const auto giveTheBag = [this](std::initializer_list<Key> keys) {
        Choose("BN_SheZhi");
        Window.ShowTab(Window.TabKeys);
        Played.Click("W5Ayarlar/Tus_ITEM1");
        for (const Key key : keys)
            Played.Press(key);
        Played.Click("W5Ayarlar/BN_EXIT");
        Played.Wait(0.5f);
    };
    // Presses the key a second time to close what it opened, so the next call starts from nothing.
    // The bag is looked at first and would hide an open guide.
    const auto opens = [this](Key key) {
        Played.Press(key);
        Played.Wait(0.5f);
        const std::string opened = Played.Ui->Items->BagOpen()               ? "the bag"
                                   : ZelkW5GuideUi::Instance->Win->IsShown() ? "the guide"
                                                                             : "nothing";
        Played.Press(key);
        Played.Wait(0.5f);
        return opened;
    };
    // Clears the static key state and works it out again from the stored shortcuts, as a new start
    // would. The bag must still own H afterwards.
    const auto startAgain = [] {
        ZelkKeyBindings::Released.clear();
        ZelkKeyBindings::KeptAfterRelease.reset();
        ZelkW5SettingsUi::SettleHiddenKeys();
    };

    giveTheBag({Key::Period, Key::H});    // the full stop is only tried
    EXPECT_EQ(opens(Key::H), "the bag");
    startAgain();
    EXPECT_EQ(opens(Key::H), "the bag");
    EXPECT_TRUE(ZelkKeyBindings::IsActive("STAND_SIT1") && ZelkKeyBindings::IsActive("JUMP2")) << "only the guide's key is taken";
    EXPECT_EQ(Played.Read("Menu_BN_FUNC_2/TusRozet"), "H");

    // Once the bag is back on B no row holds H, so the guide, which has no row of its own, gets it
    // back.
    giveTheBag({Key::B});
    EXPECT_EQ(opens(Key::H), "the guide");
}

TEST_F(Menus, DefaultKeysAreThoseOfTheList)
{
    ZelkSettings::SetShortcut("ITEM1", "73");
    ZelkSettings::SetShortcut("JUMP2", "74");
    Choose("BN_SheZhi");
    Window.ShowTab(Window.TabKeys);
    Played.Click("W5Ayarlar/BN_DEFAULT");
    Played.Click("W5Ayarlar/BN_EXIT");
    EXPECT_EQ(ZelkSettings::GetShortcut("ITEM1"), "66");
    EXPECT_EQ(ZelkSettings::GetShortcut("JUMP2"), "74");
}

TEST_F(Menus, AButtonWhoseKeyWentToAnotherShowsNone)
{
    Choose("BN_SheZhi");
    Window.ShowTab(Window.TabKeys);
    Played.Click("W5Ayarlar/Tus_SKILL1");
    Played.Press(Key::B);
    Played.Click("W5Ayarlar/BN_EXIT");
    // The two spaces after C enclose an empty badge: the bag's button lost B to the skills, whose
    // badge comes next.
    EXPECT_EQ(ZelkW5HudMenu::Instance->MenuBadges(), "C  B Q G F V N ESC P");
}

TEST_F(Menus, OkWithoutAChoiceKeepsTheView)
{
    ZelkW5SettingsUi::SetGameEyeState(1);
    ZelkW5ViewModeUi::Instance->Show();
    Played.Click("ViewModeWnd/BN_OK");
    EXPECT_EQ(ZelkW5SettingsUi::GameEyeState(), 1);
    // Shown again because OK has closed it. This time a box is ticked, and the view goes from 1 to
    // 2.
    ZelkW5ViewModeUi::Instance->Show();
    Played.Wait(0.5f);
    Played.Click("ViewModeWnd/CHECK_2D");
    Played.Click("ViewModeWnd/BN_OK");
    EXPECT_EQ(ZelkW5SettingsUi::GameEyeState(), 2);
}

TEST(LegacySettings, GivingUpTakesBackWhatWasHeardAndKeepsTheMachinesQuality)
{
    PlayedGame game({.LegacyHud = true, .Arguments = {"-zelkGrafik", "unset", "-zelkGrafikIlk", "dusuk"}});
    game.Wait(9);
    game.Press(Key::Escape);
    game.Click("MenuPenceresi/Ayarlar");
    // The slider is heard at once: the gain falls from 0.7 to 0.5 before anything is saved, and
    // giving up has to bring it back.
    game.Click("Satir_a_MusicVolume/Kaydirac");
    EXPECT_NEAR(Audio::ZelkAudio::Instance->MusicGain(), 0.5f, 0.01f);
    game.Click("AyarPenceresi/Vazgec");
    EXPECT_NEAR(Audio::ZelkAudio::Instance->MusicGain(), 0.7f, 0.01f);
    EXPECT_EQ(Grafik::ZelkGrafik::CurrentIndex, 0);
    EXPECT_FALSE(game.Ui->Settings->Open());
}

TEST(LegacySettings, AKeyThatWasTakenAwayIsNoUnsavedChange)
{
    // A stored 0 means that the key was taken away. Loading must neither fill in the default again
    // nor count the 0 as a change to be saved.
    const PlayedGame game({.LegacyHud = true, .Settings = "[SHORTCUT]\nHELP1=0\n"});
    EXPECT_FALSE(ZelkSettings::Dirty);
    EXPECT_EQ(ZelkSettings::GetShortcut("HELP1"), "0");
}

TEST(LegacySystemMenu, BothWaysOutOfTheGameAskFirst)
{
    PlayedGame game({.LegacyHud = true});
    const auto leave = [&](const char* way) {
        game.Press(Key::Escape);
        game.Click(std::string("MenuPenceresi/") + way);
    };
    for (const char* way : {"Giriş ekranına dön", "Oyundan çık"}) {
        leave(way);
        EXPECT_TRUE(ZelkMsgBallUi::ModalOpen()) << way;
        // Escape turns the question down, and the character must still be in the world before the
        // next way is tried.
        game.Press(Key::Escape);
        EXPECT_TRUE(game.Client->Self && !Application::Quitting()) << way;
    }
    leave("Oyundan çık");
    game.Click("MesajKutusu/Tamam");
    EXPECT_TRUE(Application::Quitting());
    // No fixture cleans up here, so the quit flag is taken back by hand.
    Application::Reset();
}

TEST(SystemMenu, BarsShowOnlyWhatIsAShare)
{
    // The share is capped at 1, so 5/3 gives 1. Text that is no fraction, and 0/0, give 0 instead
    // of a division by zero. The first entry names std::pair, which fixes the type for the others.
    for (const auto& [text, share] : {std::pair{"1/4", 0.25f}, {"5/3", 1}, {"0/0", 0}, {"", 0}, {"/5", 0}, {"a/b", 0}})
        EXPECT_EQ(ZelkW5SystemMenuUi::Share(text), share) << text;
}

}
