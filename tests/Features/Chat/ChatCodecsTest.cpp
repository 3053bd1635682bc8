/*
 * Compares the chat, room and bulletin codecs with bytes written out by hand, so a change of
 * layout shows even where building and parsing would still agree with each other. Texts travel as
 * UTF-16 with a closing zero. The limits are checked from both sides: the last value that fits and
 * the first that does not.
 */
#include "Protocol/Game/Social/CallboardMessages.h"
#include "Protocol/Game/Social/Chat2Messages.h"
#include "Protocol/Game/Social/ChatRoomMessages.h"
#include "TestData/Hex.h"

#include <gtest/gtest.h>

using namespace Zelk::Protocol::Game;
using TestData::Hex;

TEST(ChatCodecs, ARoomCarriesItsPasswordAsAHashAndItsNameCut)
{
    const ChatRoomCreateInfo room{.MaxMember = 10, .Password = ChatRoomCreateInfo::HashPassword("a"), .Name = "şabcdefghijk"};
    // 0A is the name's length, nine characters and the zero, so the twelve characters given lose
    // their last three.
    const std::string bytes = Hex("00 | 02 00 00 00 | FF*4 | 0A 00 | 41 44 E1 95 F4 6D E7 8A 36 23 DA 73 64 D0 4F 11 |"
                                  "0A 5F 01 61 00 62 00 63 00 64 00 65 00 66 00 67 00 68 00 00 00 | 01 00 00");
    EXPECT_EQ(room.ToArray(), bytes);
    EXPECT_EQ(ChatRoomCreateInfo::Parse(bytes).Name, "şabcdefgh");

    EXPECT_FALSE(ChatRoomCreateInfo::IsNoPassword(room.Password));
    // Sixteen zeros, a value one byte too short, and one fixed value of full length all mean that
    // no password is set.
    for (const std::string& none : {Hex("00*16"), Hex("01*15"), Hex("D4 1D 8C D9 8F 00 B2 04 E9 80 09 98 EC F8 42 7E")})
        EXPECT_TRUE(ChatRoomCreateInfo::IsNoPassword(none));
}

TEST(ChatCodecs, ListsComeInPiecesOfWhichTheLastSaysSo)
{
    // Writes each message as the last-piece flag, the number of records and the size in bytes.
    const auto told = [](const std::vector<SPackMessage>& messages) {
        std::string all;
        for (const SPackMessage& m : messages)
            all += std::to_string(m.Para1) + "," + std::to_string(m.Para2) + "," + std::to_string(m.Data.size()) + " ";
        return all;
    };
    // Five rooms go into a message, 5 * 21 = 105 bytes, and two are left for the last.
    EXPECT_EQ(told(ChatRoomMessages::RoomList(std::vector<ChatRoomBrief>(12))), "0,5,105 0,5,105 1,2,42 ");
    // An empty list still sends one message, or the receiver would wait for the last piece.
    EXPECT_EQ(told(ChatRoomMessages::RoomList({})), "1,0,0 ");
    EXPECT_EQ(told(ChatRoomMessages::Members(1, std::vector<ChatRoomMember>(10), false)), "1,10,444 ");
    EXPECT_EQ(told(ChatRoomMessages::OwnRooms(std::vector<ChatRoomCreateInfo>(2))), "0,1,33 1,1,33 ");
    EXPECT_EQ(ChatRoomMessages::RoomList({{{}, 7, 3, 2, 1, 10, 4, "A", ""}})[0].Data,
              Hex("00 | 07 00 00 00 | 03 00 00 00 | 02 01 | 0A 00 04 00 | 02 41 00 00 00 | 01 00 00"));
}

TEST(ChatCodecs, AJoinHasAPasswordOnlyWhenAllOfItIsThere)
{
    EXPECT_FALSE(ChatRoomMessages::ParseJoin(Hex("05 00 00")));
    // Fifteen bytes are one too few: the room is still read, but without a password. In the next
    // line the seventeenth byte is ignored.
    EXPECT_FALSE(ChatRoomMessages::ParseJoin(Hex("05 00 00 00 01*15"))->PasswordHash);
    EXPECT_EQ(ChatRoomMessages::ParseJoin(Hex("05 00 00 00 01*17"))->PasswordHash, Hex("01*16"));
}

TEST(ChatCodecs, ItemsHaveTheirTypesOfAnnouncement)
{
    // The ids stand at the edges of the ranges; -1 is an item that announces nothing.
    const std::pair<int32_t, int32_t> cases[] = {{659999, -1}, {660000, 0},  {660059, 5},  {660060, 6},
                                                 {660074, 8},  {660078, 9},  {660079, 10}, {660093, 12},
                                                 {660094, -1}, {651217, 13}, {651219, 14}, {651220, -1}};
    for (const auto& [item, type] : cases)
        EXPECT_EQ(Chat2Messages::EnounceExType(item), type) << item;
}

TEST(ChatCodecs, BulletinsEndInAZeroAndFitOneRequest)
{
    const HPackMessage request = CallboardMessages::Request(CallboardAction::Add, 7, 0, "aş");
    EXPECT_EQ(request.Data, Hex("61 00 5F 01 00 00"));
    EXPECT_EQ(CallboardMessages::Parse(request)->Text, "aş");
    // One byte is half a character: the request is read, its text is missing.
    EXPECT_FALSE(CallboardMessages::Parse({.Cmd = 4317, .Data = "a"})->Text);
    EXPECT_FALSE(CallboardMessages::Parse({.Cmd = 4318}));
    EXPECT_EQ(CallboardAction::Name(21) + CallboardAction::Name(205) + CallboardAction::Name(250),
              "SENDBULLETINFOREWARD_205?250");

    HPackChainWriter chain;
    // 237 letters and the zero take 476 bytes, one letter more takes 478.
    EXPECT_NO_THROW(CallboardMessages::Add(chain, 1, 0, 1, std::string(237, 'a')));
    EXPECT_THROW(CallboardMessages::Add(chain, 1, 0, 1, std::string(238, 'a')), Zelk::Base::ArgumentError);
}
