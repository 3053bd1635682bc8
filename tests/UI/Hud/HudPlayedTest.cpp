/*
 * Plays the game with its HUD up and checks what a player would see or cause there. Each test
 * builds a PlayedGame, or one for each screen, device or kind of HUD in a loop, so no state of the
 * game is handed on from pass to pass. Input goes in as clicks, keys, wheel turns, dot commands or
 * injected events. The tests then let frames or seconds pass where the HUD needs them, and read
 * the result from the Instance objects of its parts, which are reached only once the game stands.
 */
#include "Engine/Core/Preferences.h"
#include "Engine/Render/Camera.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/InputField.h"
#include "Features/Chat/ZelkChatChannels.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Skills/ZelkSkillBar.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Settings/ZelkSettings.h"
#include "Game/Units/ZelkAvatar.h"
#include "SelfTests/Hands.h"
#include "UI/Character/ZelkW5StarChartUi.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Hud/HudGame.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/HudTips.h"
#include "UI/Hud/ZelkClientObjBubble.h"
#include "UI/Hud/ZelkK7Ui.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkRadarView.h"
#include "UI/Hud/ZelkW5CarryIcon.h"
#include "UI/Hud/ZelkW5ChatGfxPanel.h"
#include "UI/Hud/ZelkW5CountdownTips.h"
#include "UI/Hud/ZelkW5HudBars.h"
#include "UI/Hud/ZelkW5HudChat.h"
#include "UI/Hud/ZelkW5HudMenu.h"
#include "UI/Hud/ZelkW5HudPlayer.h"
#include "UI/Hud/ZelkW5HudRadar.h"
#include "UI/Hud/ZelkW5HudTarget.h"
#include "UI/Hud/ZelkW5HudTaskMarks.h"
#include "UI/Hud/ZelkW5HudTracker.h"
#include "UI/Hud/ZelkW5RadarObjs.h"
#include "UI/Hud/ZelkW5RadarTasks.h"
#include "UI/Hud/ZelkW5SecondBar.h"
#include "UI/Hud/ZelkW5TriggerUi.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/Kit/ZelkLinkCursor.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Settings/ZelkSystemMenuUi.h"

using namespace HudGame;

TEST(Hud, ItsPiecesKeepApartAndOnTheScreen)
{
    // Three sizes are 16:9 and the last is 4:3, so the layout is tried both at other scales and at
    // another shape.
    for (const Vec2 screen : {Vec2{1280, 720}, Vec2{1920, 1080}, Vec2{3840, 2160}, Vec2{1600, 1200}}) {
        PlayedGame game({.Screen = screen});
        // The target's frame is not shown without a target, and ExpectApart wants every piece
        // active, so a monster is selected first.
        game.Client->combat->SelectTarget(SpawnMonster(game));
        game.Wait(0.3f);
        EXPECT_TRUE(Hud().Missing.empty());
        EXPECT_EQ(ZelkW5HudMenu::Instance->MenuBadges(), "C B K Q G F V N ESC P");
        // This overload allows no slack: each of the nine pieces must lie wholly on the screen,
        // and each of the 36 pairs must be clear of the other.
        ExpectApart(game, screen,
                    {Hud().PlayerRect(), Hud().TargetRect(), Hud().RadarRect(), Hud().TrackerRect(), Hud().ChatRect(),
                     Hud().BarRect(), Hud().Bar2Rect(), Hud().MenuRect(), Hud().MenuExtraRect()});
    }
}

TEST(Hud, EscapeAndTheirOpenersCloseItsMenus)
{
    PlayedGame game;
    // The second check holds a reference to the game, so the table must be declared after it.
    const struct {
        const char* Opener;
        std::function<bool()> IsOpen;
    } menus[] = {{"YazmaSatiri/KanalSec", [] { return ZelkW5HudChat::Instance->ChannelMenuOpen(); }},
                 {"Oyuncu/PkKipi", [&] { return game.Ui->K7->PkMenuOpen(); }}};
    // Each round opens its menu twice and ends with it closed, so the next menu starts from a HUD
    // with none open.
    for (const auto& [opener, isOpen] : menus) {
        game.Click(opener);
        EXPECT_TRUE(isOpen()) << opener;
        game.Press(Engine::Key::Escape);
        // Escape must be used up by the menu: were it passed on as well, the system menu would
        // stand open here.
        EXPECT_FALSE(isOpen() || game.Ui->SystemMenu->Open()) << opener << ": Escape closes it, and opens nothing";
        game.Click(opener);
        game.Click(*Hud().RadarRect());
        EXPECT_TRUE(isOpen()) << opener << ": a press elsewhere is for what lies there";
        game.Click(opener);
        EXPECT_FALSE(isOpen()) << opener << ": a second click on what opens it";
    }
}

TEST(Hud, TheStarSoulsButtonWorksFromItsLevelOnAndItsTipSaysFromWhichOne)
{
    // One level below the 49 that the tip must name, so the same button can be tried on both sides
    // of the limit.
    PlayedGame game({.Level = 48});
    game.Point(game.See("YildizRuhu"));
    game.Wait(0.2f);
    EXPECT_TRUE(Base::Contains(HudTips::TipShown(), "49")) << HudTips::TipShown();
    {
        // Any notice posted while this subscription lives fails the test, so the early click must
        // be silent as well as useless. The block keeps the handle away from the level change
        // below, which is free to post notices.
        const auto told = ZelkUiNotify::Posted.Subscribe([](const auto& notice) { ADD_FAILURE() << notice.Text; });
        game.Click("YildizRuhu");
        game.Wait(0.5f);
        EXPECT_FALSE(ZelkW5StarChartUi::Instance->Open());
    }

    game.Command(".lv 49");
    game.Wait(0.5f);
    game.Click("YildizRuhu");
    game.Until("the chart", [] { return ZelkW5StarChartUi::Instance->Open(); });
}

TEST(Hud, ThePointerTellsThatAClickWouldAttack)
{
    PlayedGame game;
    const auto monster = SpawnMonster(game);
    // Half a unit above the monster's own position, so that the pointer aims at its body and not
    // at the ground it stands on.
    const Vec3 seen = game.Client->cam->WorldToScreen(monster->MyNode().WorldPosition() + Vec3{0, 0.5f, 0});
    game.Point(Vec2{seen.X, seen.Y});
    game.Wait(0.2f);
    EXPECT_EQ(ZelkLinkCursor::Current, ZelkLinkCursor::Kind::Attack);
    EXPECT_TRUE(ZelkLinkCursor::Shown());
    // Over a piece of the HUD a click no longer goes to the monster, so the cursor must fall back
    // to the normal one.
    game.Point(*Hud().PlayerRect());
    game.Wait(0.2f);
    EXPECT_EQ(ZelkLinkCursor::Current, ZelkLinkCursor::Kind::Normal);
}

TEST(Hud, ACoinIsOfferedAtTheWellAndUsedThere)
{
    constexpr uint32_t coin = 470090;
    PlayedGame game;
    game.Command(".item 470090 1");
    game.Wait(1);
    std::string why;
    // A refused walk ends the test here with its reason, instead of letting the wait for the
    // button run out.
    ASSERT_TRUE(Taken(game.Client->RequestMoveTo(Game::Errand::Walk, {236, 0, 113.5f}), why)) << why;
    game.Until("the button", [] { return ZelkW5TriggerUi::Instance->Shown(); });
    // Without a second argument the click is a left one, which must not spend the coin; the 1
    // below makes it a right click, which does.
    game.Click("W5Tetik/Simge");
    EXPECT_EQ(ZelkW5TriggerUi::Instance->Uses, 0) << "a stray click";
    game.Click("W5Tetik/Simge", 1);
    // Only one coin was given, so a single use empties the bag of it, and the button has to go
    // too.
    game.Until("the coin is gone", [] { return !ZelkW5TriggerUi::ItemById(coin); });
    EXPECT_FALSE(ZelkW5TriggerUi::Instance->Shown());
}

TEST(Hud, StatesStandInThePlayersFrameUntilTheyEnd)
{
    PlayedGame game;
    game.Command(".state 13 3");
    game.Wait(0.5f);
    EXPECT_EQ(game.Read("Oyuncu/Buff/Durum0"), "3");
    // Together with the half second above this makes 4 seconds, past the 3 that the state was
    // given.
    game.Wait(3.5f);
    EXPECT_FALSE(game.Find("Oyuncu/Buff/Durum0"));
}

TEST(Hud, TheTimesOfLongStatesStandApart)
{
    for (const bool phone : {false, true}) {
        PlayedGame game({.Phone = phone});
        game.Command(".state 12 1500");
        // Two long states side by side: 1500 seconds are 25 minutes, which both labels write as
        // 25d.
        game.Command(".state 13 1500");
        game.Wait(2);
        const auto time = [&](const char* state) {
            const Ref<Label> label = game.See(state).MyNode().FindBelow<Label>();
            EXPECT_EQ(label->ShownText(), "25d");
            // Measures the drawn text and not the label's box, since boxes may keep apart while
            // their letters touch.
            return SelfTests::Judges::InkOnScreen(*label);
        };
        // More than 3 pixels must stay free between the end of the first time and the start of the
        // second.
        EXPECT_LT(time("Buff/Durum0").Right() + 3, time("Buff/Durum1").X) << (phone ? "on a phone" : "");
    }
}

TEST(Hud, FramesFollowAFight)
{
    PlayedGame game;
    const auto monster = SpawnMonster(game);
    EXPECT_EQ(ZelkW5HudPlayer::Instance->NameText(), "Alp");
    EXPECT_EQ(ZelkW5HudPlayer::Instance->LevelText(), "12");
    // A quarter of the level's 3376, so the tip and the bar can be checked against the same
    // number: 844 / 3376 = 0.25.
    game.Command(".exp 844");
    game.Wait(1);
    EXPECT_TRUE(ZelkW5HudBars::Instance->ExpTip().ends_with(" 844/3376")) << ZelkW5HudBars::Instance->ExpTip();
    EXPECT_NEAR(ZelkW5HudBars::Instance->ExpFill(), 0.25f, 0.01f);
    EXPECT_FALSE(ZelkW5HudTarget::Instance->TargetShown());

    // The target is chosen through its mark on the radar, so this also shows that a click on a
    // mark selects the unit behind it.
    ZelkW5RadarObjs::Instance->Click(*ZelkW5RadarObjs::Instance->MarkOf(monster->crid));
    game.Frame();
    EXPECT_EQ(ZelkW5HudTarget::Instance->TargetText(), monster->displayName);
    EXPECT_EQ(ZelkW5HudTarget::Instance->TargetLevelText(), "3");
    EXPECT_TRUE(ZelkW5HudTarget::Instance->TargetRedRingShown());
    std::string why;
    ASSERT_TRUE(Taken(game.Client->combat->Attack(monster), why)) << why;
    game.Until("the frame is gone with the monster", [&] { return !ZelkW5HudTarget::Instance->TargetShown(); });
    game.Until("so is its mark on the radar", [&] { return !ZelkW5RadarObjs::Instance->MarkOf(monster->crid); }, 0.2f);

    // Written straight into the client's combat state; the bar follows within the short wait.
    game.Client->combat->Hp = game.Client->combat->MaxHp / 2;
    game.Wait(0.15f);
    EXPECT_NEAR(ZelkW5HudPlayer::Instance->HpFill(), 0.5f, 0.01f);
}

TEST(Hud, BorrowedControlsWorkAndComeBack)
{
    PlayedGame game;
    game.Click("Menu/BN_FUNC_2");
    EXPECT_TRUE(game.Ui->Items->BagOpen());

    const ZelkMainHud& legacy = *game.Ui->MainHud;
    // Controls that the HUD borrows from the legacy windows, each with the window that must own it
    // again.
    const std::pair<Ref<ZelkUiWindow>, const char*> lent[] = {{legacy.QuickBar, "ICON_3"},
                                                              {legacy.QuickBar, "BN_FUNC_2"},
                                                              {legacy.Radar, "RadarDlgViewPic"},
                                                              {legacy.Radar, "BN_HORSE"},
                                                              {legacy.ActivityTips, "Task_Tips_ListBox"}};
    Hud().Restore();
    game.Frame();
    // Being visible is not enough: the direct parent must be the window's own box, or the control
    // would still hang in the HUD.
    for (const auto& [window, name] : lent)
        EXPECT_TRUE(window->Get(name)->Parent() == HudParts::BoxOf(window) && HudParts::IsSeen(window->Get(name))) << name;
    EXPECT_FALSE(game.Ui->Chat->InputRow->MyNode().IsBelow(Hud().MyNode()));
    // The radar's range is lent state like the controls, and has to be back at 200 too.
    EXPECT_EQ(legacy.RadarView->viewMeters, 200);
}

TEST(Hud, TheRadarsConePointsWhereTheCameraLooks)
{
    for (const bool legacy : {false, true}) {
        PlayedGame game({.LegacyHud = legacy});
        for (const float yaw : {0.0f, 90.0f, 200.0f}) {
            game.Client->camRig->yaw = yaw;
            game.Wait(1);
            // With the corners in this order, 1 and 2 are the upper ones and 0 and 3 the lower.
            // Upper less lower gives the cone's own up direction, whatever its size or place.
            const auto corners = game.See("BakisKonisi").WorldCorners();    // from the lower left one, with the clock
            const Engine::Vec3 points = ((corners[1] + corners[2]) - (corners[0] + corners[3])).Normalized();
            const Engine::Vec3 looks = Engine::Camera::Main()->MyNode().Forward();
            // The map's right is world X and its up is world Z. Height is dropped and the rest
            // normalized, so the camera's tilt does not count: a look along +X gives (1, 0), a
            // cone pointing right.
            const Engine::Vec3 north = Engine::Vec3{looks.X, looks.Z, 0}.Normalized();
            // Undoes the canvas's own rotation, so that the cone is compared in the axes of the
            // screen and not of the world.
            const Engine::Vec3 onScreen = game.Ui->canvas->MyNode().WorldRotation().Inverse() * points;
            EXPECT_NEAR(onScreen.X, north.X, 0.05f) << yaw << (legacy ? " legacy" : "");
            EXPECT_NEAR(onScreen.Y, north.Y, 0.05f) << yaw << (legacy ? " legacy" : "");
        }
    }
}

TEST(Hud, TheRadarMarksWhereThePlayerHasPointed)
{
    PlayedGame game;
    EXPECT_TRUE(ZelkW5HudRadar::Instance->RadarView()->HasMap());
    // 101 is just over half of the 200 passed with it, and the click is refused.
    EXPECT_FALSE(ZelkW5HudRadar::Instance->RadarMoveClick(101, 0, 200));
    const Vec2 start = game.Client->Self->Pos2();
    const Box& disc = game.See("TakimHedefTik");
    // Tried in turn until one sets the flash; the check inside the loop keeps later clicks from
    // sending the player elsewhere.
    for (const Vec2 offset : {Vec2{14, 0}, Vec2{0, -14}, Vec2{-14, 0}, Vec2{0, 14}})    // one of them is free of marks and houses
        if (!ZelkW5HudRadar::Instance->TeamFlashOn())
            game.Click(disc.ToScreen(offset, disc.CanvasCamera()));
    game.Wait(1);
    EXPECT_TRUE(ZelkW5HudRadar::Instance->TeamFlashShown()) << ZelkW5HudRadar::Instance->LastRadarMove;
    EXPECT_GT((game.Client->Self->Pos2() - start).Length(), 2);

    game.Leave();
    // Clears the mark left by the clicks above, or the check after the refused walk would pass on
    // the old one.
    ZelkW5HudRadar::Instance->TestClearFlash();
    EXPECT_FALSE(ZelkW5HudRadar::Instance->RadarMoveClick(5, 0, 200));
    EXPECT_TRUE(ZelkW5HudRadar::Instance->TeamFlashOn()) << "also when the walk is refused";
    EXPECT_FALSE(ZelkW5HudRadar::Instance->MarkTeamWhither(7.9f, 3));
    // Fractions are cut off, not rounded: 7.9 becomes 7. The place is kept although the call
    // returned false.
    EXPECT_EQ(ZelkW5HudRadar::Instance->TeamFlashAt(), Vec2(7, 3)) << "and when no team hears of it";
}

TEST(Hud, SwitchingOneQuestOffKeepsTheChoiceForOthers)
{
    PlayedGame game({.Level = 1});
    game.Wait(1);
    ZelkW5RadarTasks& tasks = *ZelkW5RadarTasks::Instance;
    // Stands for a choice made earlier on another quest. It must still read as off after quest
    // 20020 is switched.
    Engine::Preferences::Set(tasks.Key(777), 2);
    EXPECT_EQ(ZelkW5HudTaskMarks::Instance->TaskMarksShown, 1);
    tasks.SetShowInRadar(20020, false);
    EXPECT_TRUE(tasks.SavedOff(20020));
    EXPECT_FALSE(tasks.ShowInRadar(777));
    tasks.SetShowInRadar(20020, true);
    // Switching on again removes the saved entry instead of storing an "on", so only departures
    // from the default stay in the preferences.
    EXPECT_FALSE(Engine::Preferences::Has(tasks.Key(20020)));
    EXPECT_TRUE(ZelkW5HudTracker::Instance->QuestSectionShown());
}

TEST(Hud, ChatShowsATabAndOnlyHidesTheClientsOwnHints)
{
    using Protocol::Game::ChatChannel;
    PlayedGame game;
    ZelkChatBox& chat = *game.Ui->Chat;
    EXPECT_FALSE(ZelkW5HudChat::Instance->ChatShown().find("Enter ile yaz") != std::string::npos);
    // Holds the very words of the client's hint, but comes in on a channel, so it must survive the
    // filter and show up in tab 1 below.
    chat.Add(Markup("Sohbet: Enter ile yaz."), ChatChannel::Team);
    for (int i = 0; i < 250; i++)
        chat.Add(Markup("world {0}").With(i), ChatChannel::World);
    game.Frame();
    // A tab keeps its last 100 lines: of world 0 to 249 the first 150 are gone, and world 150
    // leads.
    EXPECT_TRUE(ZelkW5HudChat::Instance->ChatShown().starts_with("world 150\n"));
    EXPECT_TRUE(ZelkW5HudChat::Instance->ChatTextComponent()->Text().ends_with("world 249"));
    // With the pointer over the chat the text component must hold the whole tab; before that only
    // the end of its text is checked.
    game.Point(*Hud().ChatRect());
    game.Frame();
    EXPECT_EQ(ZelkW5HudChat::Instance->ChatTextComponent()->Text(), ZelkW5HudChat::Instance->ChatShown())
        << "all of it can be scrolled to";
    ZelkW5HudChat::Instance->SetChatTab(1);
    game.Frame();
    // The 250 world lines neither appear in this tab nor have pushed its one line out.
    EXPECT_EQ(ZelkW5HudChat::Instance->ChatTextComponent()->Text(), "Sohbet: Enter ile yaz.");

    game.Click("Sohbet/Ifade");
    const Box& panel = *ZelkW5ChatGfxPanel::Instance->Rect();
    // Both rectangles are taken in the panel's parent, so their edges can be compared directly. Y
    // is the lower edge: the icons start 1 to the right of the row and 19 above its top.
    const Engine::Rect row = HudParts::RectIn(game.See("YazmaSatiri"), *panel.Parent()),
                       icons = HudParts::RectIn(panel, *panel.Parent());
    EXPECT_NEAR(icons.X, row.Right() + 1, 0.1f);
    EXPECT_NEAR(icons.Y, row.Top() + 19, 0.1f);
    game.Click(*ZelkW5ChatGfxPanel::Instance->IconAt(0));
    const std::string face = ZelkChatGfx::InsertText(ZelkChatGfx::Rows().front());
    EXPECT_EQ(chat.Field->Text(), face);
    EXPECT_FALSE(ZelkW5ChatGfxPanel::Instance->Open());
    // Opened and closed again without a choice; the field must have the focus back, or the letter
    // typed next would be lost.
    game.Click("Sohbet/Ifade");
    game.Click("Sohbet/Ifade");
    game.Type("a");
    EXPECT_EQ(chat.Field->Text(), face + "a") << "who wants none of them writes on";
}

TEST(Hud, WhoChoosesAChannelWhileWritingWritesOn)
{
    PlayedGame game;
    game.Press(Engine::Key::Return);
    game.Type("a");
    game.Click("YazmaSatiri/KanalSec");
    game.Click("KanalMenu/Kanal2");
    // B is the bag's key, as its badge in the menu says. While a line is being written it must not
    // reach the bag, and the letter itself comes from Type below.
    game.Press(Engine::Key::B);
    game.Type("b");
    EXPECT_EQ(game.Ui->Chat->Field->Text(), "ab");
    EXPECT_FALSE(game.Ui->Items->BagOpen());
}

TEST(Hud, OnlyTheButtonThatMeansItEmptiesOrPutsDown)
{
    PlayedGame game;
    // A reference to the live entry, so the check after the click sees what has become of it.
    const auto& entry = Skills::ZelkSkillBar::Instance->Entries[0];
    ASSERT_EQ(entry.kind, Skills::ZelkQuickKind::Skill);
    game.Click("ICON_0", 1);
    EXPECT_EQ(entry.kind, Skills::ZelkQuickKind::Skill) << "a right click on a shortcut";

    ZelkW5CarryIcon& carried = *ZelkW5CarryIcon::Instance;
    // Puts the icon up directly, so that nothing has to be picked up first. A left click must
    // leave it, a right click takes it away.
    carried.TestShow(150001);
    game.Wait(0.1f);
    game.Click(*carried.Rect());
    game.Wait(0.1f);
    EXPECT_TRUE(carried.Shown());
    game.Click(*carried.Rect(), 1);
    game.Wait(0.1f);
    EXPECT_FALSE(carried.Shown());
}

TEST(Hud, WhoReadsOlderLinesGoesOnReadingThem)
{
    PlayedGame game;
    int said = 0;
    const auto talk = [&](int lines) {
        // The numbering runs on across calls, so no two lines are alike.
        while (lines-- > 0)
            game.Ui->Chat->Add(Markup("world {0}").With(said++), Protocol::Game::ChatChannel::World);
        game.Wait(0.5f);
    };
    const auto text = [&] {
        return ZelkW5Mobil::ScreenRect(Box::Of(ZelkW5HudChat::Instance->ChatTextComponent()->MyNode()), game.Ui->UiCamera());
    };
    const auto top = [&] { return text().Top(); };
    const auto scroll = [&](float notches) { game.Play(SelfTests::Hands::Wheel(Hud().ChatRect(), notches)), game.Wait(1); };
    talk(40);
    game.Point(*Hud().ChatRect());
    // Taken with the pointer already on the chat, because pointing there can change how much text
    // is laid out, and with it the top edge measured next.
    talk(1);
    const float newest = top();
    scroll(5);
    const float read = top();
    // Scrolling back slides the text down, so its top edge sinks. Without a real move the checks
    // below would prove nothing.
    ASSERT_LT(read, newest - 10);
    talk(5);
    // New lines are added at the bottom, so what is being read stays in place when the top edge
    // does.
    EXPECT_NEAR(top(), read, 1);
    // Far more notches than were scrolled back, to be sure of reaching the end. There the view
    // follows new lines, and the longer text pushes its top above the first measure.
    scroll(-50);
    talk(5);
    EXPECT_GT(top(), newest + 10) << "at the end one sees what comes";

    // Fills the tab to its limit of a hundred, from where each new line drops the oldest.
    talk(100);
    scroll(5);
    const float full = top(), line = text().Height / 100;
    talk(3);
    // The three oldest lines vanish above the reader, so the top edge sinks by three line heights
    // while the lines in view keep their place.
    EXPECT_NEAR(top(), full - 3 * line, 1) << "three lines have gone from a tab that keeps a hundred";
}

TEST(Hud, AKeyThatWasGivenAwayLeavesItsSlot)
{
    PlayedGame game;
    const auto label = [] { return ZelkW5SecondBar::KeyLabel(0) + " " + ZelkW5SecondBar::FirstBarLabel(0); };
    EXPECT_EQ(label(), "F1 1");
    // The shortcut "0" means no key. Both bars' first slots lose theirs, so only the space that
    // joins the two labels is left.
    for (const char* slot : {"EXT_QUICK1_1", "QUICK1_1"})
        Settings::ZelkSettings::SetShortcut(slot, "0");
    EXPECT_EQ(label(), " ");
    const int32_t before = ZelkW5SecondBar::Get().Presses;
    game.Press(Engine::Key::F1);
    // An empty label could still hide a working key, so the count of presses must stand still too.
    EXPECT_EQ(ZelkW5SecondBar::Get().Presses, before);
}

TEST(Hud, TheSecondBarTakesAPotionFromTheHand)
{
    PlayedGame game;
    auto& inventory = *Items::ZelkInventory::Instance;
    constexpr int32_t potion = 411000;
    game.Command(Base::Format(".item {0} 3", potion));
    game.Ui->Items->ToggleBag();
    game.Wait(1);
    const auto item = inventory.FirstInBag(potion);
    // The bag's cells are named by column and row, so an item at X 2, Y 1 is clicked as H2_1.
    game.Play(SelfTests::Hands::Click(Base::Format("H{0}_{1}", item->X, item->Y)));
    game.Settle();
    ASSERT_TRUE(ZelkCursorItem::Carrying());
    game.Play(SelfTests::Hands::Click("BeceriCubugu2/Yuva0"));
    game.Settle();
    // The slot holds the item's id, and the hand must be empty once the potion has been put down.
    EXPECT_EQ(ZelkW5SecondBar::Get().ValueAt(0), potion);
    EXPECT_FALSE(ZelkCursorItem::Carrying());
}

TEST(Hud, ASpeakerHasOneBubbleUntilItExpires)
{
    PlayedGame game;
    const uint32_t self = game.Client->Self->crid;
    ZelkClientObjBubble& bubbles = *ZelkClientObjBubble::Instance;
    game.Client->InjectNet(Net::NpcSayEvent{self, 0, "bir"});
    game.Wait(6);
    game.Client->InjectNet(Net::NpcSayEvent{self, 0, "iki"});
    // Twelve seconds after the first words but only six after the second. The bubble is gone 11
    // seconds after the last words, so it would not stand here had the new ones not renewed its
    // time.
    game.Wait(6);
    ASSERT_EQ(bubbles.Bubbles.size(), 1u);
    EXPECT_EQ(bubbles.OfUnit(self)->text->ShownText(), "iki");
    EXPECT_TRUE(bubbles.OfUnit(self)->rect->MyNode().Active());
    game.Wait(5);
    EXPECT_FALSE(bubbles.OfUnit(self));
}

TEST(Hud, TipsPushTheTrackerOnlyWhereItHangsBelowThem)
{
    for (const bool phone : {false, true}) {
        PlayedGame game({.Phone = phone});
        const float before = Hud().TrackerRect()->Position().Y;
        ZelkW5CountdownTips::Instance->SetPinned("a", "b");
        game.Frame();
        // Y grows upwards, so a tracker pushed down gives a positive difference: the height of the
        // tips on a desktop, nothing on a phone.
        EXPECT_NEAR(before - Hud().TrackerRect()->Position().Y, phone ? 0 : ZelkW5CountdownTips::Instance->TipH(), 0.01f);
    }
}
