/*
 * Sends server messages through a module link and checks what the screen message module hands on
 * to its subscribers. The fixture replaces the text table and the guild names with functions that
 * spell out the id they were asked for, so an expected string shows which text was chosen and how
 * it was filled. Public messages are collected in Said; other tests subscribe for themselves or
 * call the static functions directly. Payloads are built number by number, some with a tail that
 * is too short or too long.
 */
#include "Game/Modules/ZelkScreenMsgs.h"

#include "Base/EnumName.h"
#include "Base/Text.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "TestData/ByteWriter.h"
#include "TestData/ModuleLink.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Game;
using TestData::ByteWriter;
using Kind = ZelkScreenMsgs::PublicKind;

namespace {

constexpr uint16_t PublicMessage = 13402, Letter = 13523, Shock = 13795, Villages = 13251;

std::string Utf16(std::string_view text)
{
    ByteWriter out;
    for (const char16_t unit : Base::ToUtf16(text))
        out.U16(unit);
    return out.Bytes;
}

struct ScreenMsgsTest : testing::Test {
    ScreenMsgsTest()
    {
        // Both placeholders stay visible unless the module fills them, which tells a raw text from
        // a formatted one.
        Messages.Text = [](uint32_t id) { return std::to_string(id) + " %s %s"; };
        Messages.CorpsName = [](uint32_t corps) { return "guild" + std::to_string(corps); };
        Heard = Messages.PublicMessage.Subscribe([this](Kind kind, const std::string& text, uint16_t p3) {
            Said += Base::Format("{0}({1}, {2}) ", Base::EnumName(kind), text, p3);
        });
    }

    TestData::ModuleLink Server;
    ZelkScreenMsgs Messages{Server.Link};
    std::string Said;
    // Declared last, so that the subscription is destroyed before Said and Messages, which it
    // works with.
    Base::Subscription Heard;
};

}

TEST_F(ScreenMsgsTest, AnnouncementsGoWhereTheirKindSays)
{
    // The length is given because the literal holds zeros. After the terminator comes one more
    // unit, x, which must not reach the text.
    const std::string plain = Utf16("Hoş geldiniz") + std::string("\0\0x\0", 4), id = ByteWriter().U32(77).Bytes;
    // Kind and Show together choose the outlets: kind 0 goes to Publish for 0, to Chat for 1, to
    // both for 2 and nowhere for 3. For kinds 10, 12, 13 and 15 the data is a number: 77 is a text
    // id, except for 12, where it is a guild put into text 20273 and the last argument is 0
    // instead of the 9 sent. The two bytes "12" are too short for a number, so nothing is said.
    const struct {
        uint16_t Kind, Show;
        std::string Data;
        const char* Said;
    } cases[] = {
        {0, 0, plain, "Publish(Hoş geldiniz, 9) "},
        {0, 1, plain, "Chat(Hoş geldiniz, 9) "},
        {0, 2, plain, "Publish(Hoş geldiniz, 9) Chat(Hoş geldiniz, 9) "},
        {0, 3, plain, ""},
        {1, 3, plain, "OpWarn(Hoş geldiniz, 9) "},
        {2, 0, plain, ""},
        {3, 2, plain, "DropItem(Hoş geldiniz, 9) Chat(Hoş geldiniz, 9) "},
        {4, 2, plain, "ActivityScroll(Hoş geldiniz, 9) Ball(Hoş geldiniz, 9) "},
        {5, 1, plain, "NewPublic(Hoş geldiniz, 9) "},
        {5, 2, plain, "Ball(Hoş geldiniz, 9) "},
        {6, 0, plain, ""},
        {0, 0, "", ""},
        {10, 0, id, "Publish(77 %s %s, 9) "},
        {12, 0, id, "Publish(20273 guild77 , 0) Chat(20273 guild77 , 0) "},
        {13, 3, id, "DropItem(77 %s %s, 9) "},
        {15, 2, id, "NewPublic(77 %s %s, 9) Ball(77 %s %s, 9) "},
        {15, 2, "12", ""},
        {17, 0, id, ""},
        {20, 0, id, ""},
    };
    for (const auto& c : cases) {
        Said.clear();
        Server.Say(PublicMessage, {c.Kind, c.Show, 9}, c.Data);
        EXPECT_EQ(Said, c.Said) << "kind " << c.Kind << ", shown " << c.Show;
    }
}

TEST_F(ScreenMsgsTest, NewsOfGuildsNameThem)
{
    EXPECT_EQ(Messages.CorpsNewsText(10, 1, 2), "20705 guild1 guild2");
    // Text 20422 gets the first guild in both places and the second is not used. Kind 5 gives an
    // empty text.
    EXPECT_EQ(Messages.CorpsNewsText(8, 1, 2), "20422 guild1 guild1");
    EXPECT_EQ(Messages.CorpsNewsText(5, 1, 2), "");
}

TEST_F(ScreenMsgsTest, ALetterHasATitleAndPages)
{
    std::vector<uint32_t> letter;
    const auto heard = Messages.LetterRequested.Subscribe([&](uint32_t title, const std::vector<uint32_t>& pages) {
        letter = pages;
        letter.insert(letter.begin(), title);
    });
    // The first number is the title and the others are pages. The single byte at the end makes no
    // whole number and is dropped. With 155 in place of 154 no letter is announced, so the last
    // one stays.
    Server.Say(Letter, {154}, ByteWriter().U32s({5, 6, 7}).U8(1).Bytes);
    EXPECT_EQ(letter, (std::vector<uint32_t>{5, 6, 7}));
    Server.Say(Letter, {154}, ByteWriter().U32(8).Bytes);
    EXPECT_EQ(letter, std::vector<uint32_t>{8});
    Server.Say(Letter, {155}, ByteWriter().U32(9).Bytes);
    EXPECT_EQ(letter, std::vector<uint32_t>{8});
}

TEST_F(ScreenMsgsTest, ThePictureShakesAndChangesItsColours)
{
    std::string heard;
    const auto shocks =
        Messages.ShockReceived.Subscribe([&](float a, float t, float f) { heard += Base::Format("{0} {1} {2}", a, t, f); });
    // Just the first of these three is passed on: a first parameter of 1 is ignored, and two
    // floats are one too few.
    Server.Say(Shock, {0}, ByteWriter().F32s({0.5f, 2, 8}).Bytes);
    Server.Say(Shock, {1}, ByteWriter().F32s({1, 1, 1}).Bytes);
    Server.Say(Shock, {0}, ByteWriter().F32s({1, 1}).Bytes);
    EXPECT_EQ(heard, "0.5 2 8");

    ByteWriter colours;
    // Seven floats, three whole numbers, seven floats and one more number make 72 bytes. The two
    // rows of floats run in opposite directions, so Start[6] and End[0] are both 7 when each row
    // is read from its own place. With one byte less there is no result.
    colours.F32s({1, 2, 3, 4, 5, 6, 7}).U32(500).U32(0x0201).I32(2).F32s({7, 6, 5, 4, 3, 2, 1}).U32(900);
    const auto info = ZelkScreenMsgs::ParseHdr(colours.Bytes);
    ASSERT_TRUE(info);
    EXPECT_TRUE(info->Start[6] == 7 && info->End[0] == 7 && info->Delay == 500 && info->EndDelay == 900 && info->Mode == 2);
    EXPECT_FALSE(ZelkScreenMsgs::ParseHdr(std::string_view(colours.Bytes).substr(1)));
}

TEST_F(ScreenMsgsTest, TheQuietestVillageIsRecommended)
{
    EXPECT_EQ(ZelkScreenMsgs::RecommendedVillage({30, 10, 10, 5, 1}, 5), 3) << "there are four to choose from";
    // The second argument limits the choice: with 3, the village of 5 at index 3 is out, and of
    // the two with 10 the lower index wins. A limit of 0 still gives the first village, and an
    // empty list gives -1.
    EXPECT_EQ(ZelkScreenMsgs::RecommendedVillage({30, 10, 10, 5}, 3), 1);
    EXPECT_EQ(ZelkScreenMsgs::RecommendedVillage({30, 10}, 0), 0);
    EXPECT_EQ(ZelkScreenMsgs::RecommendedVillage({}, 4), -1);
    // The status changes at 100 and at 200, and a negative count has one of its own.
    for (const auto& [players, status] : {std::pair(-1, 4), {99, 1}, {100, 2}, {199, 2}, {200, 3}})
        EXPECT_EQ(ZelkScreenMsgs::VillageStatus(players), status) << players;

    // The trailing byte is no whole count and is left out of LastVillageCounts.
    Server.Say(Villages, {}, ByteWriter().U32s({12, 3}).U8(7).Bytes);
    std::string why;
    EXPECT_FALSE(Taken(Messages.ChooseVillage(1), why));
    EXPECT_EQ(why, "oyunda değil");
    Server.EnterWorld();
    EXPECT_FALSE(Taken(Messages.ChooseVillage(4), why));
    EXPECT_EQ(why, "köy 0–3");
    EXPECT_TRUE(Taken(Messages.ChooseVillage(1), why));
    EXPECT_EQ(Server.TakeSent(), "4779 {1, 1, 65535}");
    Server.LeaveWorld();
    EXPECT_EQ(Messages.LastVillageCounts, (std::vector<int32_t>{12, 3})) << "who comes back still has to choose";
}
