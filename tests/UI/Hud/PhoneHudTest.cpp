/*
 * Plays the phone's HUD with simulated fingers and checks what can be seen, reached and done. Each
 * test starts its own PlayedGame in phone mode, sets the scene by commands, server calls or the
 * interface's singletons, touches the screen, and then reads rectangles, interface state or the
 * inventory. Whole gestures come from Hands; where a test must act between the phases of a touch,
 * it puts them one by one. Layout and answers need frames, so the waits between an action and its
 * check belong to the test, and a place on the screen has to be measured after the layout has come
 * to rest.
 */
#include "Engine/Core/Input.h"
#include "Engine/Core/SceneSearch.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Camera.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/Image.h"
#include "Features/Activity/ZelkEscort.h"
#include "Features/Chat/ZelkChatChannels.h"
#include "Features/Combat/ZelkRelivePoints.h"
#include "Features/Contest/ZelkArena.h"
#include "Features/Forge/ZelkXingHun.h"
#include "Features/Items/ZelkGroundItems.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Running.h"
#include "Features/Skills/ZelkSkillBar.h"
#include "Features/Skills/ZelkSkills.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkLabel.h"
#include "SelfTests/Hands.h"
#include "Server/Core/Player.h"
#include "Server/Items/GroundItem.h"
#include "Stage/AtTheStargazer.h"
#include "UI/Activity/ZelkW5AutoKillUi.h"
#include "UI/Character/ZelkSkillUi.h"
#include "UI/Character/ZelkStarChartUi.h"
#include "UI/Chat/ZelkW5PrivateChat.h"
#include "UI/Chat/ZelkW5PublicBand.h"
#include "UI/Chat/ZelkW5TianyinUi.h"
#include "UI/Hud/HudGame.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/ZelkJoystick.h"
#include "UI/Hud/ZelkK7Ui.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/Hud/ZelkMobileItemMenu.h"
#include "UI/Hud/ZelkW5ChatGfxPanel.h"
#include "UI/Hud/ZelkW5CountdownTips.h"
#include "UI/Hud/ZelkW5HudBars.h"
#include "UI/Hud/ZelkW5HudChat.h"
#include "UI/Hud/ZelkW5HudPlayer.h"
#include "UI/Hud/ZelkW5HudTracker.h"
#include "UI/Hud/ZelkW5RadarObjs.h"
#include "UI/Hud/ZelkW5TriggerUi.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Items/ZelkW5ItemTip.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Map/ZelkW5FindPathUi.h"
#include "UI/Settings/ZelkSystemMenuUi.h"
#include "UI/Social/ZelkW5PlayerMenuUi.h"
#include "UI/Social/ZelkW5TeamUi.h"
#include "UI/Trade/ZelkShopUi.h"
#include "UI/Trade/ZelkW5StallUi.h"
#include "UI/W5Kit/ZelkW5GuideBalloon.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"

using namespace HudGame;
using Engine::TouchPhase;

TEST(Hud, OnAPhoneTheyKeepClearOfTheFingersControls)
{
    // The same height at two widths, each with a fresh game, so that nothing opened on the first
    // screen is left for the second.
    for (const Vec2 screen : {Vec2{1920, 1080}, Vec2{2400, 1080}}) {
        PlayedGame game({.Phone = true, .Company = true, .Screen = screen});
        game.Command(".skills");
        game.Command(".vip 3 30");
        // Opened by its flag, without joining a contest, since only the room that the box takes
        // matters here.
        Systems::Running<Contest::ZelkArena>()->WaitBoxOpen = true;
        game.Until("the sign of new mail", [&] { return HudParts::IsSeen(game.Find("UI_NEWMAIL_TIP")); });
        game.Client->combat->SelectTarget(SpawnMonster(game));
        game.Wait(0.3f);
        // These take part in each check made through with(), so a new control that stays on the
        // screen belongs in this list.
        std::vector<Ref<Box>> always{Hud().TargetRect(), Hud().RadarRect(), Hud().BarRect()};
        for (const char* name : {"Joystick", "GuvenliAlan/SohbetDugmesi", "Beceri4", "Zipla", "MenuDugmesi", "UI_NEWMAIL_TIP"})
            always.push_back(&game.See(name));
        ZelkW5CountdownTips::Instance->SetPinned("Zindan: Bambu Ormanı", "Kalan süre: 0 sa. 9 dk.");
        game.Wait(0.1f);
        always.push_back(ZelkW5CountdownTips::Instance->Stack);
        ZelkW5PrivateChat& talks = *ZelkW5PrivateChat::Instance;
        // Two talks, because the tabs must keep clear of each other as well as of the rest. Each
        // is made small before the next opens, so that only the tabs remain.
        for (uint32_t friends = 1; friends <= 2; friends++) {
            talks.Open(friends, "Kişi");
            talks.Minimise(*talks.Find(friends));
            game.Wait(0.1f);
            always.push_back(&game.See(Base::Format("OzelSohbetSekme_{0}", friends)));
        }
        // Works on a copy: what one check adds is not carried into the next, where it may be
        // closed or hidden.
        const auto with = [&](std::initializer_list<Ref<Box>> more) {
            std::vector<Ref<Box>> all = always;
            all.insert(all.end(), more);
            return all;
        };
        ExpectApart(game, screen,
                    with({Hud().TrackerRect(), &game.See("VipEvcilDugmesi"), &game.See("VipRozeti"),
                          &game.See("NUIHappyFightingWaitDlg")}));
        ZelkW5PublicBand::TryAdd("Sunucu bu gece bakıma girecek.");
        game.Wait(0.1f);
        ExpectApart(game, screen, {ZelkW5PublicBand::Instance->Band(), &game.See("MenuDugmesi"), &game.See("UI_NEWMAIL_TIP")});
        game.Join("Bora").Chat->Private("Alp", "Selam!").Drop();
        game.Until("the sign of a private message", [&] { return HudParts::IsSeen(game.Find("OzelSohbetIpucu")); });
        ExpectApart(game, screen, {&game.See("OzelSohbetIpucu"), &game.See("VipRozeti"), &game.See("MenuDugmesi")});
        // Taken before the tap and compared exactly, so even the start of a step would show.
        const Engine::Vec3 stood = game.Client->Self->MyNode().WorldPosition();
        game.Play(SelfTests::Hands::Tap("VipRozeti"));
        game.Wait(0.5f);
        EXPECT_EQ(game.Client->Self->MyNode().WorldPosition(), stood) << "no tap on the HUD is a step in the world";
        // The opened chat brings two more boxes, the player's frame and the chat itself, which now
        // have to fit among all the others.
        game.Click("GuvenliAlan/SohbetDugmesi");
        game.Wait(0.1f);
        ExpectApart(game, screen, with({Hud().PlayerRect(), Hud().ChatRect()}));
        // The line is handed straight to the interface, with no speaker online. The second that
        // follows gives the shout time to take its place before it is measured.
        ZelkW5TianyinUi::Instance->OnLine({.Channel = Chat::ChatChannel::Enounce, .Speaker = "Bora", .Text = "Selam!"});
        game.Wait(1);
        ExpectApart(game, screen,
                    {ZelkW5TianyinUi::Instance->ShoutItem(0), Hud().PlayerRect(), Hud().ChatRect(), Hud().BarRect(),
                     &game.See("Joystick")});
    }
}

/// All of it by fingers: what is opened stands on the screen, and covers nothing that a finger needs beside it.
TEST(Hud, WhatAFingerOpensKeepsClearOfTheRest)
{
    // The second phone is smaller and starts with a safe area of its own, so the same steps run
    // once without margins and once with them.
    const struct {
        Vec2 Screen;
        std::vector<std::string> Notch;
    } phones[] = {{{1600, 720}, {}}, {{1280, 576}, {"-zelkGuvenliAlan", "66,0,0,30"}}};
    for (const auto& [screen, notch] : phones) {
        PlayedGame game({.Phone = true, .Arguments = notch, .Screen = screen});
        // The wait is part of the tap: the checks that follow read the layout at once, and what a
        // tap opens needs some frames to get there.
        const auto tap = [&](std::string_view what) {
            game.Play(SelfTests::Hands::Tap(std::string(what)));
            game.Wait(0.3f);
        };
        const std::vector<Ref<Box>> always{&game.See("Joystick"), &game.See("SohbetDugmesi"), &game.See("MenuDugmesi"),
                                           &game.See("Saldiri"),  &game.See("Zipla"),         Hud().BarRect()};
        // Adds to the controls that a finger needs at any moment. Each call names only what is
        // open just then.
        const auto expectApart = [&](std::initializer_list<Ref<Box>> more) {
            std::vector<Ref<Box>> all = always;
            all.insert(all.end(), more);
            ExpectApart(game, screen, all);
        };
        tap("MenuDugmesi");
        expectApart({Hud().MenuRect(), Hud().MenuExtraRect(), Hud().RadarRect()});
        EXPECT_TRUE(Base::Contains(game.Read("Menu"), "Beceriler"));
        game.Press(Engine::Key::Escape);    // the phone's back key
        // Both halves must be false: the key closes the phone's menu and is used up by that. Were
        // it passed on, the system menu would open in its place.
        EXPECT_FALSE(Hud().MobileMenuOpen() || game.Ui->SystemMenu->Open());
        tap("MenuDugmesi");
        game.Play(SelfTests::Hands::Tap(game.SeeText("Beceriler")));    // the name below the picture
        game.Wait(0.5f);
        EXPECT_TRUE(game.Ui->Skills->Open());
        game.Press(Engine::Key::Escape);

        tap("PkKipi");
        // Measured in pixels of the screen, after the camera's scaling, because a thumb does not
        // grow with the interface. The needed height follows from the screen's own height, and the
        // one pixel taken off forgives rounding.
        const float row = ZelkW5Mobil::ScreenRect(&game.See("K7Arayuz/PIC_BACK_5"), game.Ui->UiCamera()).Height;
        EXPECT_GE(row, ZelkW5Mobil::TouchPx(screen.Y) - 1) << "whom one may attack is chosen by a thumb";
        tap("PkKipi");
        EXPECT_FALSE(game.Ui->K7->PkMenuOpen());

        const uint32_t other = game.Join("Bora").Link.SelfCrid;
        // Joining happens on another connection. The player can be selected only when this client
        // has heard of the newcomer.
        game.Until("Bora", [&] { return game.Client->Others.Has(other); });
        ZelkW5PlayerMenuUi::Instance->Select(other);
        game.Wait(0.1f);
        expectApart({&game.See("OyuncuHedef"), Hud().PlayerRect(), &game.See("VipEvcilDugmesi")});
        // Clears the selection, and with it the target's frame, before other panels are measured.
        ZelkW5PlayerMenuUi::Instance->Select(0);

        tap("MenuDugmesi");
        tap("Ek_Bul");
        expectApart({ZelkW5FindPathUi::Instance->PanelRect(), Hud().RadarRect(), Hud().TrackerRect()});
        ZelkW5FindPathUi::Instance->Hide();

        // Four are invited, and with the player himself that makes the five frames awaited below,
        // Uye0 to Uye4.
        game.Command(".fbteam Bora");
        for (const char* name : {"Ceren", "Deniz", "Efe"}) {
            game.Join(name);
            game.Command(Base::Format(".fbteam {0}", name));
        }
        game.Until("the team", [] { return ZelkW5TeamUi::Instance->FramesShown == 5; });
        game.Wait(0.5f);
        expectApart({&game.See("Uye0"), &game.See("Uye1"), &game.See("Uye2"), &game.See("Uye3"), &game.See("Uye4"),
                     &game.See("Takim/Flex"), Hud().TrackerRect(), Hud().PlayerRect()});

        tap("SohbetDugmesi");
        // The same button opens the list of channels and closes it, so both taps are needed to
        // leave the chat as it was for the next step.
        tap("Sohbet/KanalSec");
        EXPECT_TRUE(ZelkW5HudChat::Instance->ChannelMenuOpen());
        tap("Sohbet/KanalSec");
        EXPECT_FALSE(ZelkW5HudChat::Instance->ChannelMenuOpen());
        tap("Sohbet/Ifade");
        // The panel of faces has to lie on the screen with all four edges. Y counts upwards here,
        // so Top() is the larger value and is held against the screen's height.
        const Engine::Rect faces = ZelkW5Mobil::ScreenRect(ZelkW5ChatGfxPanel::Instance->Rect(), game.Ui->UiCamera());
        EXPECT_TRUE(faces.X >= 0 && faces.Y >= 0 && faces.Right() <= screen.X && faces.Top() <= screen.Y) << faces.Top();
    }
}

/// High above the body, where a tap on the ground would lead far away.
TEST(Hud, AFingerOnANameMeansWhoBearsIt)
{
    PlayedGame game({.Phone = true, .Screen = Vec2{1600, 720}});
    // The label's anchor is projected to the screen and raised by half an em, which leads to the
    // middle of the letters and not to their foot.
    const auto placeOfName = [&](const Engine::Node& bearer) {
        const Ref<Game::ZelkLabel> name = bearer.FindBelow<Game::ZelkLabel>();
        const Vec3 seen = game.Client->cam->WorldToScreen(name->MyNode().WorldPosition());
        return Vec2{seen.X, seen.Y + name->EmPx(game.Client->cam) / 2};
    };
    const auto tapName = [&](const Engine::Node& bearer) {
        game.Play(SelfTests::Hands::Tap(placeOfName(bearer)));
        game.Wait(0.3f);
    };
    const uint32_t other = game.Join("Bora").Link.SelfCrid;
    game.OnServer([](Server::Player& bora) { bora.PutAt(236, 110); }, "Bora");    // who arrives stands beside the others
    game.Command(".tp 236 104");
    game.Wait(1);
    tapName(game.Client->Others.At(other)->MyNode());
    // The tap must do one thing and not the other: the player is selected, and nobody sets out for
    // the ground behind the name.
    EXPECT_TRUE(HudParts::IsSeen(game.Find("OyuncuHedef")));
    EXPECT_FALSE(game.Client->Self->Moving());

    game.Command(".tp 271 131");    // nobody else is there
    game.Wait(1);
    const uint32_t behind = game.Join("Can").Link.SelfCrid;
    game.OnServer([](Server::Player& bora) { bora.PutAt(271, 136); }, "Bora");
    game.Wait(1);
    // Finds where someone must stand for his body to appear under Bora's name. The line from the
    // eye through the name is followed down to the height of a waist, one above the ground. With
    // the eye at 21, the name at 3 and the waist at 1 the factor is 20 / 18, so the place lies a
    // ninth farther from the eye than the name. This needs an eye above the name.
    const Vec3 eye = game.Client->cam->MyNode().WorldPosition();
    const Vec3 name = game.Client->Others.At(other)->MyNode().FindBelow<Game::ZelkLabel>()->MyNode().WorldPosition();
    const float waist = game.Client->HeightAt(name.X, name.Z) + 1;
    const Vec3 place = eye + (name - eye) * ((eye.Y - waist) / (eye.Y - name.Y));
    game.OnServer([&](Server::Player& can) { can.PutAt(place.X, place.Z); }, "Can");
    game.Wait(1);
    // The finger aims at Bora's name but meets Can's body there, and the body wins. Names are
    // asked only when no one stands under the finger.
    tapName(game.Client->Others.At(other)->MyNode());
    EXPECT_EQ(game.Client->SelectedPlayerCrid, behind) << "whoever stands there is meant before the name";

    const auto monster = SpawnMonster(game);
    tapName(monster->MyNode());
    EXPECT_EQ(game.Client->combat->target, monster);
}

// Where several things lie under one finger, the tap takes the one nearest to the player, even if
// it was aimed at another.
TEST(Hud, AFingerOnLootTakesTheNearestUnderIt)
{
    PlayedGame game({.Phone = true, .Screen = Vec2{1600, 720}});
    game.Command(".tp 271 131");
    game.OnServer([](Server::Player& player) {
        // The first two lie 0.3 apart and so share a fingertip; the third is 3.7 behind them and
        // has the ground to itself.
        for (const auto& [kind, z] : {std::pair{150003u, 3.0f}, {412000u, 3.3f}, {430001u, 7.0f}}) {
            Server::Item item;
            item.ExcelId = kind;
            player.World.Add<Server::GroundItem>(player.Scene, player.X, player.Z + z, item);
        }
    });
    auto& loot = *Items::ZelkGroundItems::Instance;
    game.Until("the loot", [&] { return loot.Items.size() == 3; });
    game.Wait(1);
    // Aims a little above the item's foot, at 0.3, and returns the kind of whatever PickAt chose,
    // which need not be the kind aimed at.
    const auto at = [&](int32_t kind) {
        const auto item = std::ranges::find_if(loot.Items, [&](const auto& entry) { return entry.second->excelId == kind; });
        const Vec3 seen = game.Client->cam->WorldToScreen(item->second->MyNode().WorldPosition() + Vec3{0, 0.3f, 0});
        return loot.PickAt({seen.X, seen.Y})->excelId;
    };
    // 412000 lies 3.3 from the player and 150003 only 3, so aiming at the first yields the second.
    EXPECT_EQ(at(412000), 150003) << "in a pile";
    EXPECT_EQ(at(430001), 430001);
}

// Scrolls through a card taller than the tracker, notes which stretch is visible at each step, and
// then checks that the stretches join up to the whole 700 without a hole.
TEST(Hud, APhonesTrackerCanBeReadToTheEndOfATallCard)
{
    PlayedGame game({.Phone = true, .Screen = Vec2{1600, 720}});
    const Ref<Box> card = Box::Create("Uzun", Hud().TrackerRect(), {{0, 1}, {1, 1}, {0, 1}, {}, {}});
    // Put in front of the other cards, so the stretch under test begins at the tracker's top. The
    // function tells the tracker the card's height.
    ZelkW5HudTracker::TopCards.insert(ZelkW5HudTracker::TopCards.begin(), {card, [] { return 700; }});
    game.Wait(1);
    const Box& tracker = *Hud().TrackerRect();
    std::vector<Engine::Rect> seen;    // of the card, from its top
    for (int i = 0; i < 60; i++) {
        // How far the card's top has moved above the tracker's. In a tracker 200 high, 50 means
        // that 50 to 250 of the card is seen; -30 means that the card begins 30 lower and only 0
        // to 170 is seen. Both ends are cut to the card's own 0 and 700.
        const float top = card->Position().Y;
        seen.push_back({0, std::max(top, 0.0f), 1, std::min(tracker.Height() + top, 700.0f) - std::max(top, 0.0f)});
        ZelkW5HudTracker::Instance->MobileTrackerScroll(15);
    }
    // Sorted by their start, so it does not matter in which order or direction the scrolling
    // brought the stretches up.
    std::ranges::sort(seen, {}, &Engine::Rect::Y);
    float read = 0;
    // A stretch counts only if it starts no more than 1 beyond what has been read. After 0 to 200,
    // one from 15 to 215 leads on to 215, but one from 230 would leave a hole, and the value would
    // stay where it is.
    for (const Engine::Rect& part : seen)
        read = part.Y <= read + 1 ? std::max(read, part.Top()) : read;
    EXPECT_NEAR(read, 700, 1);
    // The list is static and outlives this game, so the card has to go before the next test builds
    // a tracker.
    ZelkW5HudTracker::TopCards.erase(ZelkW5HudTracker::TopCards.begin());
}

TEST(Hud, ALongPressOffersWhatARightClickWouldDo)
{
    PlayedGame game({.Phone = true, .Screen = Vec2{2340, 1080}});
    game.Command(".item 150001 1");
    game.Ui->Items->ToggleBag();
    game.Wait(1);
    const Vec2 cell = game.Ui->ScreenCenter(&game.See("H0_0"));
    // Held for 0.6 seconds on one spot and lifted there. Without a move it is a long press and not
    // a drag, and it opens the menu.
    Engine::Input::PutTouch(0, TouchPhase::Began, cell);
    game.Wait(0.6f);
    Engine::Input::PutTouch(0, TouchPhase::Ended, cell);
    game.Wait(0.1f);
    ASSERT_TRUE(ZelkMobileItemMenu::UseShown());
    // The button is found by the text that the menu itself reports, so the test holds whatever the
    // action is called for this item.
    game.Click(game.SeeText(ZelkMobileItemMenu::ActionText()));
    game.Settle();
    EXPECT_FALSE(ZelkMobileItemMenu::Shown());
    EXPECT_FALSE(ZelkW5TriggerUi::ItemById(150001)) << "it is worn now";
}

TEST(Hud, AFingerOpensAnItemsMenuAndCarriesTheItemOn)
{
    PlayedGame game({.Phone = true, .Screen = Vec2{2340, 1080}});
    const auto& inventory = *Items::ZelkInventory::Instance;
    game.Command(".item 150001 1");
    game.Ui->Items->ToggleBag();
    game.Wait(1);
    // Both places are measured while the bag is open and at rest; all the gestures below use them
    // again.
    const Vec2 from = game.Ui->ScreenCenter(&game.See("H0_0")), to = game.Ui->ScreenCenter(&game.See("H2_1"));
    // Kept to see after the tap that the item has not moved: a tap offers the action but does not
    // carry it out.
    const Items::ItemPtr item = inventory.At(Items::ZelkPanels::Bag, 0, 0);
    ASSERT_TRUE(item);
    game.Play(SelfTests::Hands::Tap(from));
    game.Settle();
    EXPECT_TRUE(ZelkMobileItemMenu::UseShown());
    EXPECT_FALSE(ZelkW5ItemTip::VisibleBoxes().empty()) << "what it is stays beside the menu";
    EXPECT_EQ(item->Panel, Items::ZelkPanels::Bag);
    game.Press(Engine::Key::Escape);
    EXPECT_FALSE(ZelkMobileItemMenu::Shown());
    EXPECT_TRUE(game.Find("W5Canta")->MyNode().Active()) << "the back key closes one thing at a time";
    game.Play(SelfTests::Hands::Tap(from));
    game.Settle();
    // A spot beside the menu. The tap there takes both the menu and the item's description away.
    game.Play(SelfTests::Hands::Tap(Vec2{1170, 60}));
    EXPECT_FALSE(ZelkMobileItemMenu::Shown());
    EXPECT_TRUE(ZelkW5ItemTip::VisibleBoxes().empty());

    // The second round starts where the first one ended. First the item goes from H0_0 to H2_1;
    // then it is lifted from H2_1 and let go over no cell, and must be back in 2, 1. So both
    // rounds expect the same place.
    for (const Vec2 end : {to, Vec2{1170, 700}}) {    // onto a place, and nowhere
        Engine::Input::PutTouch(0, TouchPhase::Began, end == to ? from : to);
        // The finger has to rest before it moves, for it is the rest that lifts the item.
        game.Wait(0.6f);
        Engine::Input::PutTouch(0, TouchPhase::Moved, end);
        Engine::Input::PutTouch(0, TouchPhase::Ended, end);
        game.Wait(0.1f);
        game.Settle();
        game.Wait(0.1f);
        game.Settle();
        EXPECT_TRUE(inventory.At(Items::ZelkPanels::Bag, 2, 1)) << end.Y;
        EXPECT_FALSE(ZelkCursorItem::Carrying());
    }
}

TEST(Hud, AFingerThatRestsOnAGoodReadsAndMayBuy)
{
    PlayedGame game({.Phone = true, .Screen = Vec2{2340, 1080}});
    game.Command(".shop 505");
    game.Wait(0.6f);
    const auto& inventory = *Items::ZelkInventory::Instance;
    // Both purses together, so that a purchase is noticed whichever of them pays for it.
    const int64_t money = inventory.Money + inventory.FreeMoney;
    const ZelkShopCell& cell = *game.Ui->Shop->GoodsCells[0];
    EXPECT_FALSE(cell.name->Text().empty());
    EXPECT_FALSE(cell.price->Text().empty());
    const Vec2 good = game.Ui->ScreenCenter(cell.Rect());
    Engine::Input::PutTouch(0, TouchPhase::Began, good);
    game.Wait(0.8f);
    Engine::Input::PutTouch(0, TouchPhase::Ended, good);
    game.Wait(0.1f);
    game.Settle();
    EXPECT_FALSE(ZelkW5ItemTip::VisibleBoxes().empty()) << "what it is stays beside the menu";
    EXPECT_EQ(inventory.Money + inventory.FreeMoney, money);
    const auto& box = *Engine::FindAny<ZelkMsgBallUi>();
    // Shows that no question has been asked so far. Otherwise the one expected after the tap could
    // be left over from the long press.
    EXPECT_EQ(box.LastModal(), "");
    // Even the menu's own action only leads to a question, and the menu gives way to it.
    game.Play(SelfTests::Hands::Tap("M2EsyaMenusu/Islem"));
    EXPECT_NE(box.LastModal(), "") << "it asks first";
    EXPECT_FALSE(ZelkMobileItemMenu::Shown());
}

// Goes through the windows where a right click acts without asking: a stall, the arena's exchange,
// the skills and the star chart. In each, a resting finger must only read. The stall, the exchange
// and the chart are then acted on through the menu, which shows that the action was held back and
// not lost.
TEST(Hud, AFingerThatRestsReadsWhereARightClickWouldActAtOnce)
{
    PlayedGame game({.Phone = true, .Company = true, .Screen = Vec2{1600, 720}});
    // Holds the finger on a cell for 0.8 seconds and expects the description. The second before it
    // lets a window that has just opened finish its layout.
    const auto rest = [&](std::string_view cell) {
        game.Wait(1);
        game.Play(SelfTests::Hands::Hold(std::string(cell), 0.8f));
        game.Wait(0.1f);
        game.Settle();
        EXPECT_FALSE(ZelkW5ItemTip::VisibleBoxes().empty()) << cell;
    };
    // The second half of the pair: it needs the menu that rest() left open, and the description
    // must vanish along with it.
    const auto act = [&] {
        game.Play(SelfTests::Hands::Tap("M2EsyaMenusu/Islem"));
        game.Settle();
        EXPECT_TRUE(ZelkW5ItemTip::VisibleBoxes().empty());
    };
    std::string why;
    game.Until("a stall", [&] { return game.Modules().Stall->Place(0).HasOwner(); });
    EXPECT_TRUE(Taken(game.Modules().Stall->Browse(0), why)) << why;
    game.Until("its goods", [] { return ZelkW5StallUi::Instance->BuyShown(); });
    rest("W5Tezgah_Alici/H0");
    EXPECT_FALSE(ZelkW5StallUi::Instance->PriceShown());
    act();
    EXPECT_TRUE(ZelkW5StallUi::Instance->PriceShown());
    // Takes the question of the price away, so that the next good can be reached.
    ZelkW5StallUi::Instance->ClickPriceCancel();
    // This time the menu is left open and its window is closed beneath it. The menu and the
    // description belong to a cell that is gone, so they must go too.
    rest("W5Tezgah_Alici/H1");
    ZelkW5StallUi::Instance->PressBuyX();
    game.Settle();
    game.Wait(0.1f);
    EXPECT_FALSE(ZelkMobileItemMenu::Shown()) << "it goes with its window";
    EXPECT_TRUE(ZelkW5ItemTip::VisibleBoxes().empty());

    game.Command(".arena takas");
    // Counted before the finger rests: an exchange made at once would change the number of items
    // in the bag.
    const size_t carried = Items::ZelkInventory::Instance->InPanel(Items::ZelkPanels::Bag).size();
    rest("NUI_BSCORE_CHG_ITEM/pic_item_0");
    EXPECT_EQ(Items::ZelkInventory::Instance->InPanel(Items::ZelkPanels::Bag).size(), carried);
    EXPECT_FALSE(ZelkW5Modal::IsOpen());
    act();
    EXPECT_TRUE(ZelkW5Modal::IsOpen()) << "it asks first";
    // Answered with no, so nothing is exchanged and the screen is free for the next window.
    ZelkW5Modal::Current->Finish(false);
    game.Press(Engine::Key::Escape);

    game.Command(".skills");
    game.Ui->Skills->ShowWin(true);
    game.Wait(1);
    game.Play(SelfTests::Hands::Tap("W5Beceri/Satir1"));    // one for oneself
    game.Wait(0.5f);
    // A skill for oneself needs no enemy, so a missing target cannot be the reason that nothing
    // was cast.
    game.Play(SelfTests::Hands::Hold("W5Beceri/Asama0/Simge", 0.8f));
    game.Settle();
    EXPECT_FALSE(Skills::ZelkSkills::Instance->LastCast);
    game.Press(Engine::Key::Escape);

    AtTheStargazer souls(game, "yildiz");
    game.Ui->StarChart->Toggle();
    rest("GRID1_ICON1");
    // The count goes from none after reading to one after acting, so the soul comes from the
    // menu's action alone.
    EXPECT_TRUE(game.Modules().XingHun->SoulsOf(1).empty());
    act();
    EXPECT_EQ(game.Modules().XingHun->SoulsOf(1).size(), 1u);
}

TEST(Hud, APotionLiesWhereAFingerLaidIt)
{
    PlayedGame game({.Phone = true, .Screen = Vec2{1600, 720}});
    const auto& bar = *Skills::ZelkSkillBar::Instance;
    auto& inventory = *Items::ZelkInventory::Instance;
    game.Command(".item 412000 3");
    game.Command(".item 411000 3");
    std::string why;
    // Moves the first potion to the far cell 7, 5, which makes the other kind the first in the
    // bag. The bar follows the bag's order by itself, as the check below shows.
    ASSERT_TRUE(Taken(ZelkCursorItem::TakeUp(inventory.FirstInBag(412000)), why)) << why;
    ASSERT_TRUE(Taken(ZelkCursorItem::PutTo(Items::ZelkPanels::Bag, 7, 5), why)) << why;
    EXPECT_EQ(bar.ItemAt(1)->ExcelId, 411000) << "the bag's first";

    game.Ui->Items->ToggleBag();
    game.Wait(1);
    const auto item = inventory.FirstInBag(411000);
    // The cell's name is built from where the item lies now, not from a fixed place.
    const Vec2 from = game.Ui->ScreenCenter(&game.See(Base::Format("H{0}_{1}", item->X, item->Y)));
    const Vec2 place = game.Ui->ScreenCenter(&game.See("ICON_4"));
    Engine::Input::PutTouch(0, TouchPhase::Began, from);
    game.Wait(0.6f);
    // The finger stays over the place for a moment before it is lifted, so the move and the end do
    // not fall into the same frame.
    Engine::Input::PutTouch(0, TouchPhase::Moved, place);
    game.Wait(0.1f);
    Engine::Input::PutTouch(0, TouchPhase::Ended, place);
    game.Wait(0.1f);
    game.Settle();
    game.Wait(0.1f);
    EXPECT_EQ(bar.Entries[4].itemId, 411000);
    EXPECT_FALSE(ZelkCursorItem::Carrying());
    game.Leave();
    game.Enter();
    game.Wait(2);
    // Asked of the instance anew, since the reference above dates from before the player left. An
    // entry kept only in memory would not survive this.
    EXPECT_EQ(Skills::ZelkSkillBar::Instance->Entries[4].itemId, 411000) << "there it lies for good";
}

TEST(Hud, APlayersMenuOpensAtTheFingerAndClosesBesideIt)
{
    PlayedGame game({.Phone = true, .Screen = Vec2{2340, 1080}});
    ZelkW5PlayerMenuUi& menu = *ZelkW5PlayerMenuUi::Instance;
    const uint32_t other = game.Join("Bora").Link.SelfCrid;
    game.Until("Bora", [&] { return game.Client->Others.Has(other); });
    menu.Select(other);
    game.Wait(0.2f);
    const Vec2 button = game.Ui->ScreenCenter(&game.See("OyuncuHedef/Etkilesim"));
    game.Play(SelfTests::Hands::Tap(button));
    game.Wait(0.2f);
    ASSERT_TRUE(menu.MenuOpen());
    const Engine::Rect at = ZelkW5Mobil::ScreenRect(menu.MenuRect(), game.Ui->UiCamera());
    // The menu's rectangle is widened by 20 pixels on each side and must then hold the button. It
    // may thus stand a little beside the finger, but not elsewhere on the screen.
    EXPECT_TRUE(Engine::Rect(at.X - 20, at.Y - 20, at.Width + 40, at.Height + 40).Contains(button));
    // Below the menu's lower edge, since Y counts upwards, and outside the margin allowed above.
    game.Play(SelfTests::Hands::Tap(Vec2{at.Center().X, at.Y - 100}));
    EXPECT_FALSE(menu.MenuOpen());
}

TEST(Hud, AnAreaSkillOfThePadHitsTheNearestEnemy)
{
    PlayedGame game({.Phone = true, .Screen = Vec2{2340, 1080}});
    game.Command(".skills");
    const auto monster = SpawnMonster(game);
    Skills::ZelkSkills& skills = *Skills::ZelkSkills::Instance;
    int32_t area = 0;
    // Looks for the first learned skill that is laid on the ground and needs an enemy. Places may
    // be empty, so each is checked before it is asked; the bound ends the search, and 64 means
    // that none was found.
    while (area < 64
           && !(skills.Slot(area) && skills.Slot(area)->Learned() && skills.Slot(area)->IsGround()
                && skills.Slot(area)->Def->NeedsEnemy()))
        area++;
    ASSERT_LT(area, 64);
    Skills::ZelkSkillBar::Instance->Assign(1, Skills::ZelkQuickKind::Skill, area);
    // With a target selected the skill could simply go there. Without one, the pad has to find the
    // enemy itself.
    game.Client->combat->SelectTarget(nullptr);
    game.Wait(0.2f);
    game.Play(SelfTests::Hands::Tap("Beceri0"));
    game.Wait(0.2f);
    ASSERT_TRUE(skills.LastCast) << Skills::ZelkSkillBar::Instance->LastResult;
    EXPECT_EQ(skills.LastCast->Slot->Index, area);
    // The skill's place has to be within 1 of the monster, which allows for a small step between
    // tap and cast.
    EXPECT_LT((skills.LastCast->TargetPos - monster->Pos2()).Length(), 1);
}

// Here the finger chooses the place: it is pulled from the pad's button to a point on the screen,
// and the skill must land on the ground under that point.
TEST(Hud, AnAreaSkillIsDrawnFromThePadToItsPlace)
{
    PlayedGame game({.Phone = true, .Screen = Vec2{1600, 720}});
    game.Command(".skills");
    game.Command(".god");
    Skills::ZelkSkills& skills = *Skills::ZelkSkills::Instance;
    int32_t area = 0;
    while (area < 64 && !(skills.Slot(area) && skills.Slot(area)->Learned() && skills.Slot(area)->IsGround()))
        area++;
    ASSERT_LT(area, 64);
    Skills::ZelkSkillBar::Instance->Assign(1, Skills::ZelkQuickKind::Skill, area);
    game.Wait(0.2f);
    const Vec2 place{880, 420};
    // Picked before the swipe, to have the expected place independently of the skill's own aiming.
    // The check below compares X and Z, because the cast knows only a place on the plane.
    const auto ground = game.Client->TryPickGround(place);
    ASSERT_TRUE(ground);
    game.Play(SelfTests::Hands::Swipe("Beceri0", place));
    game.Wait(0.2f);
    ASSERT_TRUE(skills.LastCast) << Skills::ZelkSkillBar::Instance->LastResult;
    EXPECT_LT((skills.LastCast->TargetPos - Vec2{ground->X, ground->Z}).Length(), 1);
}

TEST(Hud, AFingerLaysASkillOnAPlaceThatItsWindowCovers)
{
    PlayedGame game({.Phone = true, .Screen = Vec2{1600, 720}});
    std::string why;
    ASSERT_TRUE(Taken(Skills::ZelkSkills::Instance->Learn(0), why)) << why;
    // The window is opened the way a finger does it, through the menu and then its button.
    for (const char* button : {"MenuDugmesi", "Menu_BN_FUNC_3"}) {
        game.Play(SelfTests::Hands::Tap(button));
        game.Wait(2);
    }
    const auto rows = Engine::FindAll<ZelkSkillRow>();
    const auto learnt = std::ranges::find_if(rows, [](const auto& row) {    // the legacy window has some too
        return row->Active() && row->slot >= 0 && row->MyNode().template FindAbove<ZelkW5Window>();
    });
    ASSERT_NE(learnt, rows.end());
    // The place lies beneath the open window. The drop must get through to it although the window
    // is what the finger sees on top.
    const Vec2 place = game.Ui->ScreenCenter(&game.See("ICON_4"));
    game.Play(SelfTests::Hands::Swipe(game.Ui->ScreenCenter(Box::Of((*learnt)->MyNode())), place));
    game.Wait(2);
    const auto& entry = Skills::ZelkSkillBar::Instance->Entries[4];
    EXPECT_EQ(entry.skillSlot, (*learnt)->slot);
    // The mark that the player laid it there himself, which sets the entry apart from places that
    // fill on their own.
    EXPECT_TRUE(entry.userSet);
    // Once the finger is lifted the window must stand at full opacity, whatever was done to it to
    // let the drop through.
    EXPECT_EQ(Box::Of((*learnt)->MyNode())->MyNode().FindAbove<ZelkW5Window>()->Rect()->Find<Engine::Ui::Group>()->Alpha(), 1);

    // Closed first, so that the skills seen later can only have been brought up by the tap on the
    // hunt's cell.
    game.Ui->Skills->ShowWin(false);
    const Ref<ZelkW5AutoKillUi> hunt = ZelkW5AutoKillUi::Instance;
    hunt->Toggle();
    hunt->TestScroll(0);
    game.Wait(2);
    // Two cells one after the other, to show that the second choice works as well as the first and
    // that each goes to its own position.
    for (const int32_t position : {5, 4}) {
        const Vec2 cell = game.Ui->ScreenCenter(&game.See(Base::Format("OtoAvAyar/Beceri{0}", position)));
        game.Play(SelfTests::Hands::Tap(cell));    // which asks for the skills
        game.Wait(2);
        game.Play(SelfTests::Hands::Swipe(game.Ui->ScreenCenter(Box::Of((*learnt)->MyNode())), cell));
        game.Wait(1);
        EXPECT_EQ(hunt->SkillAt(position), (*learnt)->slot) << position;
    }
}

TEST(Hud, ThePadTellsWhyASkillHasToWait)
{
    PlayedGame game({.Phone = true, .Screen = Vec2{1600, 720}});
    game.Command(".skills");
    Skills::ZelkSkillBar& bar = *Skills::ZelkSkillBar::Instance;
    bar.Assign(1, Skills::ZelkQuickKind::Skill, 0);
    game.Wait(0.2f);
    const auto icon = game.See("Beceri0/Simge").Find<Engine::Ui::Image>();
    const Color noMana = ZelkW5Ui::Th().noMp, grey = ZelkW5Ui::Th().unusable;
    // The state is forced and not played: 1 tints the icon for missing mana, 2 and 3 both turn it
    // grey, and 0 gives the plain colour. It comes last, so the slot is free again for the
    // cooldown below. None of them may write a number.
    for (const auto& [state, color] : {std::pair{1, noMana}, {2, grey}, {3, grey}, {0, Color()}}) {
        ZelkW5HudBars::Instance->TestSlotState(1, state);
        game.Wait(0.2f);
        EXPECT_TRUE(icon->Color() == color) << state;
        EXPECT_EQ(game.Read("Beceri0/Sayi"), "") << state;
    }
    bar.SkillAt(1)->CooldownTotal = 6;
    // After the wait about 4.4 of the 4.6 seconds are left, and the pad reads 4: the number is not
    // rounded up.
    bar.SkillAt(1)->CooldownEnd = Engine::Time::Now() + 4.6;
    game.Wait(0.2f);
    EXPECT_EQ(game.Read("Beceri0/Sayi"), "4");
}

TEST(Hud, TheLastPotionMovesNoSkillOfThePad)
{
    PlayedGame game({.Phone = true, .Screen = Vec2{1600, 720}});
    game.Command(".skills");
    game.Wait(0.2f);
    const auto icon = game.See("Beceri1/Simge").Find<Engine::Ui::Image>();
    // The picture stands for the skill. If the new potion pushed the skills along by a place,
    // another sprite would appear here.
    const auto before = icon->Sprite();
    game.Command(".item 412000 1");
    game.Wait(1);
    EXPECT_EQ(icon->Sprite(), before);
}

TEST(Hud, ThePadLooksForAnEnemyOnlyWithoutATarget)
{
    PlayedGame game({.Phone = true, .Screen = Vec2{1600, 720}});
    game.Command(".eskort yarat");
    // Looked up afresh on each call, and null until the escort module lists the cart and this
    // client has its figure.
    const auto cart = [&] {
        const auto carts = game.Modules().Escort->MyCarts();
        return carts.empty() ? nullptr : game.Client->FindNpc(carts[0]->Crid);
    };
    game.Until("the cart", [&] { return bool(cart()); });
    const auto wolf = SpawnMonster(game);
    Ref<Game::ZelkNpc> villager;
    for (const auto& [crid, node] : game.Client->Npcs)
        if (const auto npc = node->Find<Game::ZelkNpc>(); !npc->isMonster)
            villager = npc;
    // First a villager is selected, and the button attacks him although he is no monster. Then
    // nothing is selected, and the button must pass over the player's own cart and find the wolf.
    for (const auto& [selected, attacked] : {std::pair{villager, villager}, {Ref<Game::ZelkNpc>(), wolf}}) {
        game.Client->combat->SelectTarget(selected);
        game.Wait(0.2f);
        game.Play(SelfTests::Hands::Tap("Saldiri"));
        EXPECT_EQ(game.Ui->Mobile->LastAttack, attacked->displayName) << "the own cart stands nearer";
    }
}

TEST(Hud, AGuidesBalloonStepsBackWhileAWindowLiesOverItsTarget)
{
    using Balloon = ZelkW5GuideBalloon;
    PlayedGame game({.Phone = true, .Screen = Vec2{1600, 720}});
    // Both balloons point at the same bar, so only one can have the room. The one from Show goes
    // first and the other waits.
    Balloon::Show(ZelkW5HudPlayer::Instance->ManaBarRect(), {.text = "Canın azaldığında iksir kullan", .pulse = true});
    Balloon::ShowOther(ZelkW5HudPlayer::Instance->ManaBarRect(), {.text = "Görevi izle"});
    game.Wait(0.5f);
    EXPECT_TRUE(Balloon::Current->IsSeen());
    EXPECT_FALSE(Balloon::Other->IsSeen()) << "they would lie over each other";
    game.Press(Engine::Key::M);
    game.Wait(1);
    // Two states are told apart here: the balloon is still shown, meaning its lesson goes on, but
    // it is not seen while the window covers its target. That is why closing the window is enough
    // to bring it back.
    EXPECT_FALSE(Balloon::Current->IsSeen());
    EXPECT_TRUE(Balloon::Current->IsShown());
    game.Press(Engine::Key::M);
    game.Wait(1);
    EXPECT_TRUE(Balloon::Current->IsSeen());
    for (const bool isOpen : {true, false}) {    // the menu hides the frames
        game.Play(SelfTests::Hands::Tap("MenuDugmesi"));
        game.Wait(0.5f);
        EXPECT_EQ(Balloon::Current->IsSeen(), !isOpen);
    }
    // The waiting balloon comes up by itself once the first has ended.
    Balloon::Hide();
    game.Wait(0.5f);
    EXPECT_TRUE(Balloon::Other->IsSeen());
}

TEST(Hud, ALessonsMenuStaysWhileTheFingerDoesSomethingElse)
{
    PlayedGame game({.Phone = true, .Screen = Vec2{1600, 720}});
    // The lesson points at a button inside the phone's menu, so showing it opens the menu with no
    // tap from the player.
    ZelkW5GuideBalloon::Show(PlayerActionButton::Of("BN_FUNC_2"), {.text = "Çantanı aç"});
    game.Wait(0.5f);
    ASSERT_TRUE(Hud().MobileMenuOpen());
    // A tap elsewhere must not close the menu, or the lesson would lose its target. The menu's own
    // button still closes it.
    game.Play(SelfTests::Hands::Tap("GuvenliAlan/SohbetDugmesi"));
    game.Wait(0.5f);
    EXPECT_TRUE(Hud().MobileMenuOpen());
    game.Play(SelfTests::Hands::Tap("MenuDugmesi"));
    game.Wait(0.5f);
    EXPECT_FALSE(Hud().MobileMenuOpen());
}

TEST(Hud, APhonesMenuOpensAboveTheBag)
{
    // A small screen with a large scale leaves little free room, so the menu and the bag have to
    // lie over each other.
    PlayedGame game({.Phone = true, .Arguments = {"-zelkMobileMul", "1.87"}, .Screen = Vec2{1280, 576}});
    game.Press(Engine::Key::B);
    game.Wait(1);
    game.Play(SelfTests::Hands::Tap("MenuDugmesi"));
    game.Wait(0.5f);
    const Engine::Rect row = ZelkW5Mobil::ScreenRect(Hud().MenuRect(), game.Ui->UiCamera());
    // A point 4 pixels inside the row's lower right corner, where no button is. The topmost hit
    // must still belong to the HUD, for otherwise the finger would reach through the row to the
    // bag.
    const auto beside = Engine::Ui::EventSystem::Current()->TopHit(Vec2{row.Right() - 4, row.Y + 4});
    EXPECT_TRUE(beside.Node->FindAbove<ZelkW5Hud>()) << "a tap beside its buttons is none on the bag";
    game.Play(SelfTests::Hands::Tap("BN_FUNC_6"));
    game.Wait(1);
    EXPECT_TRUE(game.Find("W5Market_Pencere"));
    EXPECT_FALSE(Hud().MobileMenuOpen());
}

TEST(Hud, AGuidesBalloonStepsBackForAnItemsMenuAndForQuestions)
{
    PlayedGame game(
        {.Phone = true, .Arguments = {"-zelkMobileMul", "1.87", "-zelkGuvenliAlan", "66,0,0,30"}, .Screen = Vec2{1280, 576}});
    game.Command(".item 412000 3");
    game.Press(Engine::Key::B);
    game.Wait(1);
    const Box& cell = *game.Ui->Items->FindCell(1, 0, 0)->Rect();
    ZelkW5GuideBalloon::Show(game.Ui->Items->FindCell(1, 0, 0)->Rect(), {.text = "Buraya"});
    // The value says whether the item's menu is open at the start of a round. The first round taps
    // the cell and opens it, the second closes it, and the third opens it again, which is why it
    // is closed once more after the loop.
    for (const bool isOpen : {false, true, false}) {
        game.Wait(0.5f);
        EXPECT_EQ(ZelkW5GuideBalloon::Current->IsSeen(), !isOpen);
        game.Play(isOpen ? SelfTests::Hands::Tap("M2EsyaMenusu/Kapat") : SelfTests::Hands::Tap(cell));
    }
    ZelkMobileItemMenu::Close();
    game.Wait(0.5f);
    // A question has to hide the balloon too, even though it has nothing to do with the balloon's
    // target.
    ZelkMsgBallUi::Ask("Emin misin?", {}, "", "");
    game.Wait(0.5f);
    EXPECT_FALSE(ZelkW5GuideBalloon::Current->IsSeen());
}

TEST(Hud, ATapOnAFaceSendsNobodyWalking)
{
    PlayedGame game({.Phone = true});
    // Any Npc will do: the target's portrait is there only while something is selected.
    game.Client->combat->SelectTarget(game.Client->Npcs.begin()->second->Find<Game::ZelkNpc>());
    game.Wait(0.5f);
    // Only the hit test is asked and nothing is tapped. The faces must count as interface like the
    // frames around them.
    for (const char* face : {"Oyuncu/Portre", "Hedef/Portre"})
        EXPECT_TRUE(game.Ui->IsOverUi(game.Ui->ScreenCenter(&game.See(face)))) << face;
}

TEST(Hud, OnTheRadarAFingerFindsOnlyWhomItCanSelect)
{
    using Kind = ZelkW5RadarObjs::Kind;
    PlayedGame game({.Phone = true, .Screen = Vec2{2340, 1080}});
    const auto places = World::ZelkRelivePoints::ForScene(game.Client->SceneId);
    ASSERT_FALSE(places.empty());
    // Goes to the first of the scene's places, so that its mark comes within the radar's reach.
    game.Command(Base::Format(".tp {0} {1}", places[0].X, places[0].Y));
    game.Wait(2);
    for (const auto& [kind, isWider] : {std::pair{Kind::Relive, false}, {Kind::Npc, true}}) {
        const auto& marks = ZelkW5RadarObjs::Instance->Marks;
        const auto mark = std::ranges::find_if(marks, [&](const auto& each) { return each->shown && each->kind == kind; });
        ASSERT_NE(mark, marks.end()) << int32_t(kind);
        // Marks of Npcs have a touch area wider than their picture. A mark of a relive point keeps
        // to its own size, so it does not take the finger away from a neighbour that can be
        // selected.
        EXPECT_EQ((*mark)->edge->HitInsets() != Engine::Ui::Insets{}, isWider) << int32_t(kind);
    }
}

TEST(Hud, OneFingerWalksWhileAnotherAttacks)
{
    PlayedGame game({.Phone = true, .Screen = Vec2{2340, 1080}});
    const auto monster = SpawnMonster(game);
    ZelkMobileHud& touch = *game.Ui->Mobile;
    // The finger goes down in the middle of the stick and is pulled 400 pixels up, since Y counts
    // upwards.
    const Vec2 stick = game.Ui->ScreenCenter(&game.See("Joystick")) + Vec2{0, 400}, middle = stick - Vec2{0, 400};
    const Vec2 attack = game.Ui->ScreenCenter(&game.See("Saldiri"));
    // Each phase gets frames of its own; put together, the beginning and the move could be handled
    // as one.
    const auto put = [&](int finger, TouchPhase phase, Vec2 at) {
        Engine::Input::PutTouch(finger, phase, at);
        game.Wait(0.05f);
    };
    put(0, TouchPhase::Began, middle);
    put(0, TouchPhase::Moved, stick);
    // The first finger is still down. The second makes a whole tap in the meantime, and neither
    // may end or take over the other's touch.
    put(1, TouchPhase::Began, attack);
    put(1, TouchPhase::Ended, attack);
    EXPECT_NEAR(touch.Stick->Value().Y, 1, 0.001f);
    EXPECT_GT(touch.MovesSent, 0);
    EXPECT_EQ(touch.LastAttack, monster->displayName);

    touch.Stick->MyNode().SetActive(false);    // as on a change of the map
    // The first finger was never lifted, so no end of the touch can reset the stick. It has to
    // return to zero when it is switched off, or the player would walk on.
    EXPECT_EQ(touch.Stick->Value().Length(), 0);
}

TEST(Hud, WhatAPhonesTrackerHasNoRoomForLeavesTheWorldToAFinger)
{
    PlayedGame game({.Level = 1, .Phone = true, .Arguments = {"-zelkMobileMul", "1.87"}, .Screen = Vec2{1600, 720}});
    game.Wait(2);
    const auto on = [&](Box& piece) { return ZelkW5Mobil::ScreenRect(&piece, game.Ui->UiCamera()); };
    const Engine::Rect shown = on(*Hud().TrackerRect()), activities = on(game.See("Takip/Etkinlik"));
    // The case under test has to exist first: the activities must lie wholly below the tracker's
    // lower edge, where they are cut off.
    ASSERT_LT(activities.Top(), shown.Y);
    EXPECT_TRUE(game.Ui->IsOverUi(shown.Center()));
    // What is cut off cannot be seen, so it must not catch the finger either; there the touch
    // belongs to the world.
    EXPECT_FALSE(game.Ui->IsOverUi(activities.Center()));
}
