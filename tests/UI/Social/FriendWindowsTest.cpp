/*
 * Plays the friend windows, the family window, the player menu and the names in the chat, in the
 * W5 and the legacy interface, on desktop and phone. The tests click, type or tap as the main
 * character, while other characters join and act through their own systems or are moved on the
 * server. Answers travel through the server, so checks come after Settle or Until. Most tests
 * build on PlayedFriends, whose helpers wait, click and settle; those with a special screen, or
 * with both devices, start their own PlayedGame.
 */
#include "Base/Text.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/SceneSearch.h"
#include "Engine/Render/Camera.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Chat/ZelkChatChannels.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkUiNotify.h"
#include "Game/Start/ZelkFeatures.h"
#include "Game/Units/ZelkAvatar.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "Server/Core/Player.h"
#include "Stage/PlayedGame.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Chat/ZelkW5PrivateChat.h"
#include "UI/Hud/ZelkW5HudChat.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Social/ZelkFriendUi.h"
#include "UI/Social/ZelkKindredUi.h"
#include "UI/Social/ZelkPlayerMenuUi.h"
#include "UI/Social/ZelkW5FriendUi.h"
#include "UI/Social/ZelkW5PlayerMenuUi.h"
#include "UI/ZelkGameUi.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::UI;
using Base::Contains;
using Engine::Key;
namespace List = Protocol::Game::FriendListType;

namespace {

// game must stay declared before friends, which is bound to one of its modules. Settle in the
// constructor lets the first exchange with the server finish before a test begins.
struct PlayedFriends : testing::Test {
    explicit PlayedFriends(PlayOptions options = {.Level = 30, .Company = true}) : game(std::move(options)) { game.Settle(); }

    // Settles after the click, so the server's answer is there when the next line checks it.
    // Button 0 is the left one and 1 the right one.
    void Use(std::string_view path, int button = 0)
    {
        game.Wait(0.6f);    // windows have opened, and it is no double click
        game.Click(path, button);
        game.Settle();
    }
    // The click gives the field the focus, and the typing goes to whatever has it. Text that is
    // already there is not cleared.
    void Fill(std::string_view path, const std::string& text)
    {
        Use(path);
        game.Type(text);
    }
    // Puts the named player four units beside the own character and clicks on him in the world. He
    // must have joined before, and no window may cover the spot.
    void TapPlayer(const std::string& name)
    {
        game.OnServer([&](Server::Player& own) { place = {own.X - 4, own.Z}; });    // the innkeeper stands on the other side
        // Needs the place written by the call above, so the two cannot change order. The name at
        // the end picks the other player; without one the own character is meant.
        game.OnServer([&](Server::Player& other) { other.GoTo(other.Scene, place.X, place.Y); }, name);
        game.Settle();
        game.Wait(2);
        const auto avatar = *game.Client->Others.Find(game.Modules().Link.FindPlayer(name));
        // Aims 1.5 above the node's position, so the click meets the body and not the ground at
        // its feet.
        const Engine::Vec3 at =
            Engine::Camera::Main()->WorldToScreen(avatar->MyNode().WorldPosition() + Engine::Vec3{0, 1.5f, 0});
        game.Click(Vec2{at.X, at.Y});
        game.Frame();
    }

    PlayedGame game;
    Social::ZelkFriends& friends = *game.Modules().Friends;
    // Receives the reason from Taken, so that a failed expectation can print it.
    std::string why;
    Vec2 place;
};

using FriendWindow = PlayedFriends;
using PlayerMenu = PlayedFriends;
// The two names above are aliases that only give the tests another suite name. This one is a class
// of its own because googletest builds fixtures by their default constructor, and other options
// are needed.
struct LegacyFriends : PlayedFriends {
    LegacyFriends() : PlayedFriends({.Level = 30, .LegacyHud = true, .Company = true}) {}
};

}

TEST(Friends, OnASmallScreenTheSearchCoversTheListRatherThanLeaveIt)
{
    PlayedGame game({.Screen = Vec2{800, 600}});
    game.Press(Key::F);
    game.Wait(1);
    game.Click("W5Arkadas/Ara");
    game.Wait(0.5f);
    // The rectangle is measured in screen points, so one edge beyond 800 by 600 fails the test.
    const Engine::Rect at = SelfTests::Judges::ScreenRect(&game.See("W5ArkadasArama"));
    EXPECT_TRUE(SelfTests::Judges::IsInside(at, {0, 0, 800, 600})) << SelfTests::Judges::Text(at);
}

TEST_F(FriendWindow, AskAcceptBlockAndRemove)
{
    ZelkW5FriendUi& window = *ZelkW5FriendUi::Instance;
    // The second name holds a tag on purpose. It must appear as plain letters in the request and
    // not be read as markup.
    Social::ZelkFriends &bora = *game.Join("Bora").Friends, &can = *game.Join("<b>Çan").Friends;
    EXPECT_TRUE(Taken(bora.AddByName("Alp", List::Friend), why)) << why;
    game.Until("a request", [&] { return window.RequestShown(); });
    EXPECT_TRUE(Taken(can.AddByName("Alp", List::Friend), why)) << why;
    game.Until("another", [&] { return friends.Requests.size() == 2; });
    // Answering the first request brings up the second, so the refusal below goes to the other
    // player.
    Use("W5ArkadaslikIstegi/BN_OKandAcp");
    EXPECT_TRUE(Contains(window.RequestText(), "b>Çan")) << "the tag is shown";
    Use("W5ArkadaslikIstegi/BN_Refuse");
    game.Until("Bora's list", [&] { return bora.IsFriend("Alp"); });
    EXPECT_FALSE(can.IsFriend("Alp") || window.RequestShown());

    game.Press(Key::F);
    Use("W5Arkadas/Ara");
    Fill("W5ArkadasArama/EDIT_NAME", "Ayla");
    window.ClickSearch();
    // The field is changed after the search has been sent. The result, and the button that adds,
    // must go by Ayla, who was looked up, and not by Tarkan, who now stands in the field.
    window.LookupField()->SetText("Tarkan");
    game.Settle();
    EXPECT_TRUE(window.LookupView().starts_with("Ayla|")) << "the name that was looked up";
    Use("W5ArkadasArama/BN_ADD");
    EXPECT_TRUE(Contains(window.ListView(), "+|Ayla|Bora|#")) << window.ListView();

    // Rows are named by GlobalId. The path is built while Bora is still a friend, since FindByName
    // would not find him in that list later; the same path then serves in the black list.
    const std::string row = "W5Arkadas/Satir_" + std::to_string(friends.FindByName("Bora", List::Friend)->GlobalId);
    Use(row, 1);
    Use("QQ_MENU/Oge3");
    // Escape drops only the question: the window stays open and the friend stays a friend. The
    // same way is then taken again and confirmed.
    game.Press(Key::Escape);
    EXPECT_TRUE(window.Open() && !window.ConfirmShown() && friends.IsFriend("Bora"));
    Use(row, 1);
    Use("QQ_MENU/Oge3");
    Use("OnayKutusu/Tamam");
    EXPECT_FALSE(Contains(window.ListView(), "Bora"));

    window.ClickTab(1);
    // Bora's row is found here under the same id, so the confirmed entry has moved him to the
    // black list rather than forgotten him.
    Use("W5Arkadas/Grup_Black");
    Use(row, 1);
    Use("QQ_MENU/Oge0");
    Use("OnayKutusu/Tamam");
    EXPECT_TRUE(friends.Lists[List::Black].empty());
    // Escape closes one window at a time, first the search and then the list.
    game.Press(Key::Escape);
    EXPECT_TRUE(window.Open() && !window.LookupShown());
    game.Press(Key::Escape);
    EXPECT_FALSE(window.Open());
}

TEST_F(FriendWindow, WhatOneCharacterIsAskedAnotherDoesNotAnswer)
{
    ZelkW5FriendUi& window = *ZelkW5FriendUi::Instance;
    game.Press(Key::F);
    Use("W5Arkadas/Ara");
    EXPECT_TRUE(Taken(friends.AddByName("Ayla", List::Friend), why)) << why;
    game.Until("a friend", [&] { return friends.IsFriend("Ayla"); });
    Use("W5Arkadas/Satir_" + std::to_string(friends.FindByName("Ayla", List::Friend)->GlobalId), 1);
    Use("QQ_MENU/Oge3");
    // Asserts that all three are open, or their being closed after leaving would prove nothing.
    ASSERT_TRUE(window.Open() && window.LookupShown() && window.ConfirmShown());
    game.Leave();
    EXPECT_FALSE(window.Open() || window.LookupShown() || window.ConfirmShown());
}

TEST_F(FriendWindow, AFriendWhoLeavesGoesGrey)
{
    EXPECT_TRUE(Taken(friends.AddByName("Ayla", List::Friend), why)) << why;
    game.Until("a friend", [&] { return friends.IsFriend("Ayla"); });
    game.Press(Key::F);
    game.Wait(1);
    const std::string row = "W5Arkadas/Satir_" + std::to_string(friends.FindByName("Ayla", List::Friend)->GlobalId);
    // Reads the row's first label anew each time, so a rebuilt row does no harm.
    const auto colour = [&] { return game.See(row).MyNode().All<Engine::Ui::Label>().front()->Color(); };
    const auto present = colour();
    EXPECT_EQ(friends.OnlineFriends().size(), 1u);
    // The server takes her out of the world. She stays in the friend list, where the row can still
    // be found, but no longer counts as online.
    game.OnServer([](Server::Player& ayla) { ayla.World.Leave(ayla); }, "Ayla");    // nobody holds her line
    game.Wait(1);
    EXPECT_TRUE(friends.OnlineFriends().empty());
    EXPECT_NE(colour(), present);
}

TEST_F(FriendWindow, TheChosenReplyAnswersAWhisperAndScrollsOnlyWhileItIsOn)
{
    ZelkW5FriendUi& window = *ZelkW5FriendUi::Instance;
    game.Press(Key::F);
    Use("W5Arkadas/BN_POP");
    Use("LIST_AUTO_REPLY/Satir1");
    // The pointer goes onto the text and away again; while the box is unticked that must not set
    // the text moving.
    game.Point(game.See("LABEL_AUTO_REPLY_INFO"));
    game.Point(game.See("W5Arkadas/Ara"));
    game.Wait(0.5f);
    EXPECT_EQ(window.ReplyScroll(), 0);
    Use("W5Arkadas/CHECKBOX");
    // A hundred wide letters make the text longer than its field, so there is something to scroll.
    game.See("LABEL_AUTO_REPLY_INFO").MyNode().FindBelow<Engine::Ui::Label>()->SetText(std::string(100, 'm'));
    // The speed must not depend on the frame rate: 15 in half a second is 30 a second, which is
    // 0.125 a frame at 240 frames and 1 a frame at 30.
    for (const float frameRate : {240.0f, 144.0f, 60.0f, 30.0f}) {
        game.FrameSeconds = 1 / frameRate;
        const float before = window.ReplyScroll();
        game.Wait(0.5f);
        EXPECT_NEAR(window.ReplyScroll() - before, 15, 1.5f) << frameRate;
    }

    game.Join("Bora").Chat->Private("Alp", "orada mısın?").Drop();
    game.Until("the reply", [] { return !ZelkW5PrivateChat::Instance->LastAutoReply.empty(); });
    // The chosen reply is sent as a coded text and not as the words themselves.
    EXPECT_EQ(ZelkW5PrivateChat::Instance->LastAutoReply, "&autoreply70091&end");
    // Whoever whispers is entered in the common list, without any friendship.
    game.Until("a contact", [&] { return friends.FindByName("Bora", List::Common); });
}

TEST_F(LegacyFriends, AddByNameAnswerAndDelete)
{
    ZelkFriendUi& window = *game.Ui->Friends;
    game.Press(Key::F);
    Fill("ArkadasPenceresi/AdKutusu", "Tarkan");
    Use("ArkadasPenceresi/Ekle");
    EXPECT_TRUE(Taken(game.Join("Bora").Friends->AddByName("Alp", List::Friend), why)) << why;
    game.Until("the request", [&] { return window.AskOpen(); });
    Use("ArkadaslikIstegi/Kabul");
    // Bora stands above Tarkan although he was accepted later, so Satir0 below means Bora.
    EXPECT_EQ(window.RowsText, "Bora+\nTarkan+\n");
    Use("ArkadasPenceresi/Satir0");
    Use("ArkadasPenceresi/Sil");
    EXPECT_EQ(window.RowsText, "Tarkan+\n");

    // The window is closed first, so that the tap reaches the world behind it.
    Use("ArkadasPenceresi/Kapat");
    TapPlayer("Bora");
    ASSERT_TRUE(game.Ui->PlayerMenu->Open());
    Use("OyuncuMenusu/Btn_2");
    EXPECT_EQ(game.Ui->Chat->WhisperTo, "Bora");
    EXPECT_TRUE(game.Ui->Chat->Typing());
}

TEST_F(LegacyFriends, WhoeverAsksMeanwhileWaitsUntilTheCharacterLeaves)
{
    for (const char* name : {"Bora", "Ceren", "Deniz"})
        EXPECT_TRUE(Taken(game.Join(name).Friends->AddByName("Alp", List::Friend), why)) << why;
    // All three requests are waiting before the first is answered. One question is shown at a
    // time, in the order of asking, and a refusal brings up the next.
    game.Until("all have asked", [&] { return game.Modules().Friends->Requests.size() == 3; });
    EXPECT_TRUE(Contains(game.Read("ArkadaslikIstegi"), "Bora"));
    Use("ArkadaslikIstegi/Reddet");
    EXPECT_TRUE(Contains(game.Read("ArkadaslikIstegi"), "Ceren"));
    // Ceren and Deniz are still unanswered here; their questions must not stay for whoever plays
    // next.
    game.Leave();
    EXPECT_FALSE(game.Ui->Friends->AskOpen());
}

TEST_F(LegacyFriends, AFamilyIsFoundedJoinedAndDisbanded)
{
    ZelkKindredUi& window = *game.Ui->Kindred;
    game.Press(Key::J);
    EXPECT_FALSE(window.Open()) << "the feature is off";
    Game::ZelkFeatures::SetKindred(true);
    game.Command(".money 30000");
    game.Press(Key::J);
    game.Settle();
    // Without a family of one's own the rows list the families that exist.
    EXPECT_EQ(window.RowsText, "Turnalar|aile\n");
    // The money is there but the needed item is not, so the founding is refused with a line in the
    // chat.
    window.CreateKindred("Kurtlar");
    game.Settle();
    EXPECT_TRUE(Contains(game.Ui->Chat->LogText(), "Aile kurmak için gereken eşya sende yok."));
    game.Command(".item 590471 1");
    // The blanks around the name are cut off, as the comparison with the plain name further down
    // shows.
    window.CreateKindred(" Kurtlar ");
    game.Until("the family", [&] { return window.RowsText == "Alp|Baş\n"; });

    Systems::ZelkSystemSet& ada = game.Join("Ada");
    EXPECT_TRUE(Taken(ada.Kindred->Apply(window.Kindred()->KindredId), why)) << why;
    // Applications and members share RowsText, so the page has to be changed before each is read.
    Use("AilePenceresi/Başvurular");
    game.Until("the application", [&] { return window.RowsText == "Ada|başvuru\n"; });
    Use("AilePenceresi/Satir0");
    Use("AilePenceresi/Kabul");
    Use("AilePenceresi/Üyeler");
    // Waits for both clients: the member list of one and the family name of the other arrive
    // separately.
    game.Until("both", [&] { return window.RowsText == "Alp|Baş\nAda|Üye\n" && ada.Kindred->Name() == "Kurtlar"; });

    Fill("AilePenceresi/Kutu", "Şafakta");
    Use("AilePenceresi/Kaydet");
    game.Until("the announcement", [&] { return window.Kindred()->Announce == "Şafakta"; });
    EXPECT_TRUE(Taken(ada.Kindred->Chat("merhaba aile"), why));
    game.Until("her line", [&] { return Contains(game.Ui->Chat->LogText(), "merhaba aile"); });
    Use("AilePenceresi/Dağıt");
    game.Settle();
    EXPECT_TRUE(window.Kindred()->InKindred()) << "one click ends no family";
    // Answers the open question with yes and tells whether there was one to answer.
    ASSERT_TRUE(ZelkMsgBallUi::AnswerPending(true));
    game.Until("the end", [&] { return !ada.Kindred->InKindred() && !window.Kindred()->InKindred(); });
}

TEST(FamilyOnAPhone, OpensFromTheMenuAndDoesNotEndByASlip)
{
    PlayedGame game({.Level = 30, .Phone = true, .Arguments = {"-zelkKindred"}, .Screen = Vec2{1600, 720}});
    // The phone's counterpart of Use: it touches by name instead of clicking, and waits before and
    // settles after.
    const auto tap = [&](std::string_view what) {
        game.Wait(0.6f);
        game.Play(SelfTests::Hands::Tap(std::string(what)));
        game.Settle();
    };
    const ZelkKindredUi& window = *game.Ui->Kindred;
    tap("MenuDugmesi");
    tap("Ek_Aile");
    ASSERT_TRUE(window.Open());
    // No name has been entered, so a notice comes instead of a family.
    tap("AilePenceresi/Aile kur");
    EXPECT_EQ(ZelkUiNotify::Recent().back().Text, "Lütfen bir ad gir.");

    game.Command(".money 30000");
    game.Command(".item 590471 1");
    game.Ui->Kindred->CreateKindred("Kurtlar");
    game.Until("the family", [&] { return window.Kindred()->InKindred(); });
    tap("AilePenceresi/Dağıt");
    EXPECT_TRUE(window.Kindred()->InKindred());
    ASSERT_TRUE(ZelkMsgBallUi::AnswerPending(true));
    game.Until("its end", [&] { return !window.Kindred()->InKindred(); });
}

TEST_F(PlayerMenu, ATapSelectsAndTheMenuActs)
{
    ZelkW5PlayerMenuUi& menu = *ZelkW5PlayerMenuUi::Instance;
    Social::ZelkFriends& bora = *game.Join("Bora").Friends;
    TapPlayer("Bora");
    ASSERT_TRUE(menu.FrameShown());
    EXPECT_TRUE(Contains(game.Read("OyuncuHedef"), "Bora"));
    Use("OyuncuHedef/Etkilesim");
    // The same entry is clicked first with the right button, which must do nothing but close the
    // menu, and then with the left one, which sends the request.
    Use("OyuncuMenu/Menu/Satir3", 1);
    EXPECT_TRUE(!menu.MenuOpen() && game.Ui->PlayerMenu->LastAction.empty()) << "a right click only closes it";
    Use("OyuncuHedef/Portre", 1);
    Use("OyuncuMenu/Menu/Satir3");
    game.Until("the request", [&] { return bora.Requests.size() == 1; });

    Use("OyuncuHedef/Etkilesim");
    // The first Escape closes the menu and leaves the target; the second one drops the target as
    // well.
    game.Press(Key::Escape);
    EXPECT_TRUE(!menu.MenuOpen() && menu.FrameShown());
    game.Press(Key::Escape);
    EXPECT_FALSE(menu.FrameShown());
}

TEST_F(PlayerMenu, NamesAndItemsInTheChatCanBeClicked)
{
    ZelkW5PlayerMenuUi& menu = *ZelkW5PlayerMenuUi::Instance;
    const auto clickLink = [&](std::string_view kind, int button) {
        game.Wait(0.6f);
        const Label& text = *ZelkW5HudChat::Instance->ChatTextComponent();
        const auto& links = text.Layout().Links;
        // Searches from the end, so the newest link of that kind is taken and not an older line's.
        const auto link = std::find_if(links.rbegin(), links.rend(), [&](const auto& each) { return each.Id.starts_with(kind); });
        ASSERT_NE(link, links.rend()) << text.Text();
        // Takes the box of the link's second letter and clicks its middle, which lies well inside
        // the link. The canvas camera turns the text's own coordinates into screen ones.
        const Engine::Rect letter = text.BoxOf(link->First + 1);
        game.Click(text.Box().ToScreen({letter.X + letter.Width / 2, letter.Y + letter.Height / 2}, text.Box().CanvasCamera()),
                   button);
        game.Settle();
    };
    game.Join("Bora").Chat->Near("selam").Drop();
    game.Until("his line", [&] { return Contains(game.Ui->Chat->LogText(), "selam"); });
    clickLink("p:", 1);
    EXPECT_EQ(menu.MenuKind, "sohbet");
    EXPECT_EQ(menu.MenuLabels.size(), 5u);
    game.Press(Key::Escape);

    game.Command(".item 440513 1");
    // Puts a link to the item into the line being written, and Return sends it. The item must have
    // arrived, because at(0) throws on an empty result.
    game.Ui->Chat->InsertItemLink(
        Engine::FindAny<Items::ZelkInventory>()->SearchBags([](const auto& item) { return item.ExcelId == 440513; }).at(0));
    game.Press(Key::Return);
    game.Settle();
    clickLink("i:", 0);
    EXPECT_TRUE(game.Ui->Chat->LinkTipShown);

    clickLink("p:Bora", 0);
    EXPECT_TRUE(ZelkW5PrivateChat::Instance->AnyOpen());
}

TEST(ChatNames, ThePressedOneIsMeantThoughTheLogMovesOn)
{
    for (const bool phone : {false, true}) {
        SCOPED_TRACE(phone ? "phone" : "desktop");
        PlayedGame game({.Level = 30, .Phone = phone});
        Chat::ZelkChatChannels &bora = *game.Join("Bora").Chat, &can = *game.Join("Can").Chat;
        const Label& text = *ZelkW5HudChat::Instance->ChatTextComponent();
        const auto hear = [&](Chat::ZelkChatChannels& who, const std::string& line) {
            who.Near(line).Drop();
            game.Until(line, [&] { return Contains(text.Text(), line); });
        };
        if (phone)
            game.Click("SohbetDugmesi");
        hear(bora, "selam");
        const Engine::Rect letter = text.BoxOf(text.Layout().Links.back().First + 1);
        // This spot is kept for the whole test. When the next line moves the log on, another name
        // lies under it.
        const Vec2 name = text.Box().ToScreen(letter.Center(), text.Box().CanvasCamera());
        // Presses or releases at the kept spot, with a finger on the phone and with the right
        // mouse button on the desktop.
        const auto hold = [&](bool down) {
            if (phone)
                return Engine::Input::PutTouch(0, down ? Engine::TouchPhase::Began : Engine::TouchPhase::Ended, name);
            Engine::Input::PutMouse(name);
            Engine::Input::PutButton(1, down);
        };
        hold(true);
        hear(can, "merhaba");
        // Proves that the log has moved: Can's name is now under the pointer, although the press
        // began on Bora's. The menu that opens must still mean Bora.
        ASSERT_EQ(text.LinkAtScreen(name)->Id, "p:Can");
        game.Wait(0.5f);
        hold(false);
        game.Wait(0.5f);
        game.Click("OyuncuMenu/Menu/Satir0");
        EXPECT_TRUE(ZelkW5PrivateChat::Instance->IsOpen(ZelkChatBox::SpeakerGids.at("Bora")));
    }
}

TEST(ChatNames, AThingThatIsDroppedOnTheChatOpensNoTalk)
{
    PlayedGame game({.Level = 30, .Phone = true});
    game.Command(".item 150001 1");
    game.Click("SohbetDugmesi");
    const Label& text = *ZelkW5HudChat::Instance->ChatTextComponent();
    game.Join("Bora").Chat->Near("selam").Drop();
    game.Until("his line", [&] { return Contains(text.Text(), "selam"); });
    const Engine::Rect letter = text.BoxOf(text.Layout().Links.back().First + 1);
    const Vec2 name = text.Box().ToScreen(letter.Center(), text.Box().CanvasCamera());
    // The swipe begins on the name itself. It must not count as a tap, which the last check covers
    // together with the drop.
    game.Play(SelfTests::Hands::Swipe(name, name + Vec2{0, 60}));
    game.Ui->Items->ToggleBag();
    game.Wait(1);
    const SelfTests::Hands::Spot thing("H0_0");
    // The touch is played by hand in phases, because the test has to look at the state between
    // picking up and letting go.
    Engine::Input::PutTouch(0, Engine::TouchPhase::Began, thing.Screen);
    game.Wait(0.6f);
    Engine::Input::PutTouch(0, Engine::TouchPhase::Moved, name + Vec2{60, 0});
    game.Frame();
    game.Settle();
    // Without this a thing that was never picked up would let the last check pass with no drop at
    // all.
    ASSERT_TRUE(ZelkCursorItem::Carrying());
    Engine::Input::PutTouch(0, Engine::TouchPhase::Ended, name + Vec2{60, 0});
    game.Wait(0.5f);
    game.Settle();
    EXPECT_FALSE(ZelkW5PrivateChat::Instance->AnyOpen());
}
