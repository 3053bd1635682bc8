/*
 * Checks the chat box from the key press to the line another player receives: prefixes choose the
 * channel, emoticon names become codes, and the server's answer or a refusal comes back as a line
 * or a notice. The fixture plays Alp with Ayla joined beside him, so a test can compare what he
 * typed, what his box shows and what she heard. Several tests follow a begun line through clicks
 * and keys, since the field must give the keyboard back to the game without losing its text. The
 * prefix and emoticon tests call static functions and need no game.
 */
#include "UI/Chat/ZelkChatBox.h"

#include "Base/Text.h"
#include "Engine/Core/Input.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Chat/ZelkChatChannels.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkUiNotify.h"
#include "Game/Units/ZelkAvatar.h"
#include "SelfTests/Hands.h"
#include "Stage/PlayedGame.h"
#include "UI/Chat/ZelkChatGfx.h"
#include "UI/Hud/ZelkW5SecondBar.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/ZelkGameUi.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::UI;
using Engine::Key;

namespace {

struct ChatBox : testing::Test {
    // The first Return opens the field and the second sends, so the field must be closed when this
    // is called. After settling, the server's answer has arrived.
    void Type(const std::string& line)
    {
        game.Press(Key::Return);
        game.Type(line);
        game.Press(Key::Return);
        game.Settle();
    }
    std::string LastLine() const { return box.LineAt(box.LineCount() - 1).Shown(); }
    static std::string LastNotice() { return ZelkUiNotify::Recent().back().TextKey; }

    // Has to stay the first member: the references below are initialised from it in order of
    // declaration.
    PlayedGame game{{.Level = 25, .LegacyHud = true}};
    ZelkChatBox& box = *game.Ui->Chat;
    Chat::ZelkChatChannels &own = *game.Modules().Chat, &ayla = *game.Join("Ayla").Chat;
};

}

TEST(ChatPrefix, NamesChannelAndPartner)
{
    // The expected text reads channel number, partner, rest of the line. Full-width signs count
    // like the plain ones, and spaces before the text are dropped. Where what follows the slash
    // cannot be a name, as with a space, an & or too many letters, the channel stays 5, the
    // partner is empty and the text is kept whole.
    const std::pair<const char*, const char*> cases[] = {{"selam", "0||selam"},
                                                         {"!! a", "4||a"},
                                                         {"！～a", "3||a"},
                                                         {"/#a", "16||a"},
                                                         {"/~a", "23||a"},
                                                         {"~", "13||"},
                                                         {"!/Ayla a b", "2|Ayla|a b"},
                                                         {"／Ayla  a", "5|Ayla|a"},
                                                         {"/Ayla", "5|Ayla|"},
                                                         {"/ a", "5||a"},
                                                         {"/a&b", "5||a&b"},
                                                         {"/aaaaaaaaaaaaaaaaaaaaa", "5||aaaaaaaaaaaaaaaaaaaaa"}};
    for (const auto& [typed, parsed] : cases) {
        const ZelkChatBox::Prefix prefix = ZelkChatBox::ParsePrefix(typed);
        EXPECT_EQ(Base::Format("{0}|{1}|{2}", int(prefix.Channel), prefix.Name, prefix.Text), parsed) << typed;
    }
}

TEST(ChatEmoticons, AreTypedByNameAndNeverCutThrough)
{
    ASSERT_TRUE(ZelkChatGfx::Available());
    // A round trip over the whole table: if one key were the beginning of another, the shorter
    // would be replaced first and the wrong code would come out.
    for (const ZelkChatGfx::Row& row : ZelkChatGfx::Rows()) {
        EXPECT_EQ(ZelkChatGfx::ReplaceStrToGfx(ZelkChatGfx::InsertText(row)), ZelkChatGfx::Code(row)) << "another key begins it";
        EXPECT_EQ(ZelkChatGfx::Frames(row).size(), size_t(row.Frames)) << row.Key1;
    }
    // A lone backslash and an unknown name stay as typed. The known name ends where its key ends,
    // so the x behind it survives.
    const std::string wire = ZelkChatGfx::ReplaceStrToGfx("ş\\ \\:dx\\yok");
    EXPECT_EQ(wire, "ş\\ &30260240002x\\yok");
    // The three characters in front and the twelve of the code would make 15, so the code is left
    // out whole and not cut at 14.
    EXPECT_EQ(ZelkChatGfx::FitWire(wire, 14), "ş\\ ");
    // The wire text has 20 characters but counts as 11, because a code weighs less than its
    // length.
    EXPECT_EQ(ZelkChatGfx::PackedLength(wire), 11u);
    // A code that names no emoticon vanishes from the line, while the known one becomes a sprite.
    EXPECT_EQ(ZelkChatGfx::ToTmp(Markup::Plain(wire + "&39999999999")).Source(), "ş\\ <sprite index=1 anim=\"1,2,3\">x\\yok");
    EXPECT_EQ(ZelkChatGfx::Invalid("&39999999999"), ZelkChatGfx::InvalidText);
}

TEST_F(ChatBox, EveryChannelKeepsItsRules)
{
    game.Command(".item 440515 1");
    // Heard is what reaches Ayla, Notice what Alp is told when nothing goes out; one of the two is
    // null in each row. The order matters: "yine" is refused because it follows directly on
    // another line in the same channel.
    const struct {
        const char *Typed, *Heard, *Notice;
    } cases[] = {{"Şölen 你好", "[1] Alp: Şölen 你好", nullptr},
                 {"yine", nullptr, "5062:P1-12"},
                 {"!takım", nullptr, "26529:P1-12"},
                 {"~lonca", nullptr, "26532:P1-12"},
                 {"#aile", nullptr, "3954:P1-12"},
                 {"!!ülke", nullptr, "32974:P1-12"},
                 {"!~dünya", "[3] Alp: dünya", nullptr},
                 {"/~uzak", nullptr, "34961:P1-12"},
                 {"/#ilan", "[16] Alp: ilan", nullptr},
                 {"/ALP ben", nullptr, "7248:G-X"},
                 {"/Ayla", nullptr, "26528:P1-12"},
                 {"/Ayla fısıltı", "[5] Alp: fısıltı", nullptr}};
    for (const auto& c : cases) {
        const size_t before = ayla.All.size();
        Type(c.Typed);
        // Counts as well as compares, so that a line delivered twice or a refused one that still
        // arrives is noticed.
        ASSERT_EQ(ayla.All.size() - before, c.Heard ? 1u : 0u) << c.Typed;
        EXPECT_EQ(c.Heard ? ayla.All.back()->ToString() : LastNotice(), c.Heard ? c.Heard : c.Notice);
    }
    EXPECT_EQ(LastLine(), "[→ Ayla] fısıltı") << "and not the server's copy of it";
    // Gives the channels time to accept a line again, unlike "yine" above.
    game.Wait(2);
    Type("@sahne");
    EXPECT_EQ(ayla.All.back()->ToString(), "[12] Alp: sahne");
}

TEST_F(ChatBox, ARefusedLineIsThereAgainASentOneIsNot)
{
    // While he is muted the line comes back as a draft: the field closes, and the next Return
    // opens it with "selam" still inside. Once it has really been sent, Return opens an empty
    // field.
    game.Command(".mute Alp 1");
    Type("selam");
    EXPECT_EQ(LastNotice(), "3772:§5.1.13228");
    EXPECT_FALSE(box.Typing());
    game.Command(".unmute Alp");
    game.Press(Key::Return);
    EXPECT_EQ(box.Field->Text(), "selam");
    game.Press(Key::Return);
    game.Settle();
    EXPECT_EQ(LastLine(), "[Yakın] Alp: selam");
    game.Press(Key::Return);
    EXPECT_EQ(box.Field->Text(), "");
}

TEST_F(ChatBox, AClickOnTheWorldGivesTheKeysBackAndKeepsTheLine)
{
    game.Press(Key::Return);
    game.Type("sel");
    game.Click(Vec2{760, 420});
    EXPECT_FALSE(box.Typing());
    // B opens the bag only if the field no longer takes the keys; otherwise it would become a
    // letter of the draft.
    game.Press(Key::B);
    EXPECT_TRUE(game.Ui->Items->BagOpen());
    game.Press(Key::Return);
    game.Type("am");
    EXPECT_EQ(box.Field->Text(), "selam");
}

TEST_F(ChatBox, OnceAWindowIsClickedTheKeysPlayAgain)
{
    game.Press(Key::B);
    game.Press(Key::Return);
    game.Type("sel");
    game.Click(*game.Ui->OpenPanels().back());
    EXPECT_TRUE(box.Typing()) << "an item may follow";
    const Vec2 before = game.Client->Self->Pos2();
    // Holds S for half a second and lets go in a second step, so that the key is not left pressed
    // for what follows.
    game.Play({{{[] { Engine::Input::PutKey(Key::S, true); }, 0.5f}, {[] { Engine::Input::PutKey(Key::S, false); }}}});
    EXPECT_NE(game.Client->Self->Pos2(), before);
    game.Press(Key::Return);
    // The S that moved him must not have been written into the draft.
    EXPECT_EQ(box.Field->Text(), "sel");
}

TEST(BegunLine, LeavesTheSecondBarItsKeys)
{
    // Builds its own game with default options, since the fixture asks for the legacy HUD.
    PlayedGame game;
    game.Press(Key::B);
    game.Wait(0.5f);
    game.Press(Key::Return);
    game.Type("sel");
    game.Click(*game.Ui->OpenPanels().back());
    const int32_t before = ZelkW5SecondBar::Get().Presses;
    game.Press(Key::F1);
    EXPECT_EQ(ZelkW5SecondBar::Get().Presses, before + 1) << "with the first press";
    game.Press(Key::Return);
    EXPECT_EQ(game.Ui->Chat->Field->Text(), "sel");
}

TEST_F(ChatBox, WhatOthersWriteStaysLetters)
{
    // Tags typed by a player are shown as letters, the line break becomes a space, and the marks
    // of an item link without a known item are dropped.
    ayla.Near("<size=90><link=\"p:Alp\">x</link>\n[Sistem] &<0001<b>y&>").Drop();
    game.Settle();
    EXPECT_EQ(LastLine(), "[Yakın] Ayla: <size=90><link=\"p:Alp\">x</link> [Sistem] <b>y");
    // The one link is the speaker's name, which the box makes itself; the link written in the text
    // yields none.
    ASSERT_EQ(box.Log->Layout().Links.size(), 1u);
    EXPECT_EQ(ZelkChatBox::LinkName(box.Log->Layout().Links[0].Id), "Ayla");
    box.AddSystem("'<b>Ad' çevrimdışı");
    EXPECT_EQ(LastLine(), "'<b>Ad' çevrimdışı");
}

TEST_F(ChatBox, AnInsertedItemIsOneLinkThatTheServerExplains)
{
    game.Command(".item 440513 1");
    const auto bag = Items::ZelkInventory::Instance->Bag();
    const auto horn = *std::ranges::find(bag, 440513, &Items::ZelkItem::ExcelId);
    box.InsertItemLink(horn);
    // Looks like a place for an argument and has to come through formatting unchanged.
    box.Field->Insert(" {0} ");
    box.InsertItemLink(horn);
    box.Submit();
    game.Settle();
    // Two links were inserted, but only the first goes out with its marks; the second is plain
    // text. This is why "i:2" below leads nowhere.
    EXPECT_EQ(ayla.All.back()->Text, "&<0001[Küçük Borazan]&> {0} [Küçük Borazan]");

    int32_t answered = 0;
    // The subscription lives as long as heard, and an answer without an item is kept as -1 to tell
    // it from no answer at all.
    const auto heard = own.ItemInfo.Subscribe([&](const auto&, const auto& item) { answered = item ? item->ExcelId : -1; });
    EXPECT_FALSE(box.ClickItemLink("i:2", box.Panel));
    EXPECT_TRUE(box.ClickItemLink("i:1", box.Panel) && box.ClickItemLink("i:1", box.Panel));
    game.Settle();
    // The second click on the same link is accepted too, but asks the server nothing new.
    EXPECT_EQ(box.QueriesSent, 1);
    EXPECT_EQ(answered, 440513);

    game.Wait(2);
    box.InsertItemLink(horn);
    box.Field->Insert(std::string(122, 'a'));
    box.Submit();
    EXPECT_EQ(LastNotice(), "5064:IFADE") << "the link would make it too long";
}

TEST_F(ChatBox, ARoomLetsInWhoKnowsItsPassword)
{
    own.CreateRoom("Divan", 5, "şifre", "Hoş geldin");
    // Asked twice with a settle between, so that the second list is surely made after the room was
    // created.
    ayla.ListRooms();
    game.Settle();
    ayla.ListRooms();
    game.Settle();
    const int32_t room = ayla.RoomList.at(0).RoomId;
    own.JoinRoom(room);
    // Differs from the password by a single letter, s for ş, and must still be refused.
    ayla.JoinRoom(room, "sifre");
    game.Settle();
    EXPECT_FALSE(ayla.CurrentRoom);
    ayla.JoinRoom(room, "şifre");
    game.Settle();
    ayla.Room("buradayım").Drop();
    game.Settle();
    EXPECT_EQ(LastLine(), "[Oda] Ayla: buradayım");
    own.Kick(room, ayla.SelfGid());
    game.Settle();
    EXPECT_FALSE(ayla.CurrentRoom);
}

TEST_F(ChatBox, AWhisperWaitsForWhoHasLeft)
{
    game.Leave();
    ayla.Private("Alp", "neredesin").Drop();
    game.Wait(0.5f);
    game.Enter();
    // Asks the game for the chat again and does not use own, which was bound before he left.
    EXPECT_EQ(game.Modules().Chat->History(ChatChannel::Offline).at(0)->Text, "neredesin");
}

TEST_F(ChatBox, EachTabKeepsItsNewestHundredLines)
{
    // One bit for each tab: near lines go to the first, team lines to both, and others to none.
    ZelkChatBox::TabMask = [](ChatChannel channel) -> uint8_t {
        return channel == ChatChannel::Near ? 1 : channel == ChatChannel::Team ? 3 : 0;
    };
    box.Add(Markup("takım"), ChatChannel::Team);
    for (int i = 0; i < 150; i++)
        box.Add(Markup("{0}").With(i), ChatChannel::Near);
    box.Add(Markup("hiçbir yerde"));
    // The mask is static and would outlast this test.
    ZelkChatBox::TabMask = {};
    ASSERT_EQ(box.LineCount(), 101u);
    EXPECT_EQ(box.LineAt(0).Shown() + box.LineAt(1).Shown() + LastLine(), "takım50149");
}
