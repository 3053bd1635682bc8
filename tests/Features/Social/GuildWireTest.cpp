/*
 * Checks guild, team, rank and leader call messages against bytes worked out by hand, with the
 * four header numbers put in front of the data so that both are compared at once. The row
 * constants are shared between building and parsing, so one layout is proved in both directions.
 * After that come lists with a byte too many or too few, and the limits set on names and texts
 * that players send in.
 */
#include "Base/Text.h"
#include "Protocol/Game/Contest/RankMessages.h"
#include "Protocol/Game/Social/CorpsRequests.h"
#include "Protocol/Game/Social/TeamMessages.h"
#include "Protocol/Game/World/PropBlock.h"
#include "TestData/Hex.h"

#include <gtest/gtest.h>

using namespace Zelk::Protocol::Game;
using TestData::Hex;
using Zelk::Base::ToHex;

namespace {

// Two 64-bit numbers, six of 32 bits, then 9 in two bytes and 12, 30 and the online flag in one
// byte each. The single 00 before the name is an empty text with its length of zero.
const std::string Member =
    " 00 | 01 00*7 | 02 00*7 | 03000000 04000000 05000000 06000000 07000000 05000000 | 0900 0C 1E 01 | 00 | 01 4100";
// The leading space matters: Header ends in 00*16, and digits joined straight to it would change
// that repeat count. The name fills 40 bytes whatever its length, 2 for the A and 38 zeros.
const std::string MateRow = " 01000000 02000000 03000000 1F000000 | FF 09 0C00 01 | 4100 00*38 | 00000000";
const std::string Header = " 05000000 03000000 01000000 00000000 FF*8 00*8 FFFFFFFF 0000C8C2 0000C8C2 | 5400 00*62 |"
                           "00000000 01000000 FFFFFFFF 01000000 01000000 00*16";

// Command and parameters take two bytes each, so an expected text opens with eight header bytes,
// as in 0F36 0100 1100 FFFF for error 17 (11).
std::string Shown(const SPackMessage& m) { return ToHex(ArchiveExtensions::Pack(m.Cmd, m.Para1, m.Para2, m.Para3) + m.Data); }

}

TEST(GuildWire, MessagesAreTheBytesWorkedOutByHand)
{
    const TeamMemberRecord mate{.Crid = 2, .GlobalId = 3, .SceneRaw = 31, .Profession = 9, .Level = 12, .Slot = 1, .Name = "A"};
    // Texts come in three shapes here: led by a one-byte length (01 4100), bare to the end of the
    // data (4100 E700 for "Aç"), or padded to a fixed size (4C00 00*126). MemberLevel has no data
    // at all: 0x12345 is split over two parameters, low half 4523 first, then 0100, and the level
    // follows as 3C00. In Apply the places 1 and 2 travel as floats, 0000803F and 00000040. The
    // 70000 of the rank page is more than two bytes hold, and no wrapped remainder of it (4464)
    // may appear.
    const std::pair<SPackMessage, std::string> cases[] = {
        {CorpsMessages::Error(17), "0F36 0100 1100 FFFF"},
        {CorpsMessages::WithName(7, "Aç", 1), "0F36 0000 0700 0100 | 4100 E700"},
        {CorpsMessages::Members(8, {{{}, 1, 2, 3, 4, 5, 6, 7, 5, 9, 12, 30, true, "", "A"}}),
         "0F36 0000 2E00 FFFF | 00 08000000 0100" + Member},
        {CorpsMessages::Info({.CorpsId = 7, .LeaderName = "L", .Name = "N", .Money = 9}),
         "0F36 0000 2D00 FFFF | 00 00*8 07000000 FF*4 00*4 | 00 | 01 4C00 | 00*8 64000000 FF*4 0100 | 00 | 01 4E00 |"
         "09000000 0000 0000 E803 00*8 FF*16 00*4"},
        {CorpsMessages::Halls(1, {{{}, 7, 2, 3, 4, 10}}),
         "0F36 0000 3300 FFFF | 00 01000000 0100 | 00 07000000 02000000 03000000 04000000 0A00"},
        {CorpsMessages::Applies(1, 7, {{{}, 3, 9, 20, 5, "A"}}),
         "0F36 0000 3100 FFFF | 00 01000000 07000000 0100 | 03000000 0900 1400 05 00*7 01 4100"},
        {CorpsMessages::MoneyLogs(55, 1, 7, {{{}, 1, 110, 5, "A"}}),
         "0F36 0000 3700 FFFF | 00 01000000 07000000 0100 | 01 6E000000 05 00*7 01 4100"},
        {CorpsMessages::PointNotice(7, 1, 2, -5, "A", 0), "0F36 0000 3D00 0000 | 00 07000000 01000000 02000000 FBFFFFFF 01 4100"},
        {CorpsMessages::MemberOnline(3, 7, true, "A"), "0F36 0000 3A00 FFFF | 00 03000000 07000000 01000000 01 4100"},
        {RankMessages::CorpsPage(
             2, 70000, {{.Index = 15, .Level = 3, .Members = 4, .MaxMembers = 30, .CorpsId = 7, .Activity = 9, .Name = "N"}}),
         "0F36 0000 2C00 FFFF | 00 02000000 0100 | 0F00 07000000 FF*4 09000000 0300 0400 1E00 00*8 FF*12 01 4E00 00 00 00"},
        {CorpsMessages::Invite({{}, 1, 2, "L", 30, 9, 31}),
         "DC33 FF*6 | 01000000 02000000 4C00 00*126 1E000000 09000000 1F000000"},
        {LeaderCallMessages::Apply(31, 1, 2, 1, 2, 7), "DF33 FF*6 | 1F000000 01000000 02000000 0000803F 00000040 07000000"},
        {TeamMessages::TeamInfo({.TeamId = 5, .LeaderGlobalId = 3, .Name = "T"}, {{mate}}), "2734 0100 FF*4" + Header + MateRow},
        {TeamMessages::Change(3, mate, 9), "4634 0300 FF*4" + MateRow + " 09000000"},
        {TeamMessages::MemberPosList({{3, 4}}), "4634 0D00 FF*4 | 00 01000000 03000000 04000000"},
        {TeamMessages::MemberLevel(0x12345, 60), "FC35 4523 0100 3C00"},
    };
    // The expected text goes through Hex and back, which drops spaces and bars and writes out the
    // repeats.
    for (const auto& [message, bytes] : cases)
        EXPECT_EQ(Shown(message), ToHex(Hex(bytes)));

    PropBlock block;
    EXPECT_EQ(CorpsMessages::Faction(block, 7, 2).Props.at(0).Value, Hex("07000000 02000000"));
}

TEST(GuildWire, ListsMustEndWithTheirLastRow)
{
    const std::string list = Hex("00 08000000 0100" + Member);
    EXPECT_EQ(CorpsMessages::ParseMembers(list).Rows.at(0).Level, 30);
    EXPECT_THROW(CorpsMessages::ParseMembers(list + "x"), Zelk::Protocol::ProtocolException);
    // Without its last byte the list breaks off inside the final name, which is another exception
    // than the surplus byte above.
    EXPECT_THROW(CorpsMessages::ParseMembers(list.substr(0, list.size() - 1)), ArchiveUnderflowException);
    // An invitation takes 148 bytes: 8 for two ids, 128 for the name and 12 for three numbers.
    // This is one short.
    EXPECT_THROW(CorpsInvite::Read(std::string(147, '\0')), Zelk::Protocol::ProtocolException);

    // The first parameter tells the number of rows, and 0xFFFF means that no list came, which
    // differs from an empty one.
    EXPECT_FALSE(TeamInfo::Parse({13351, 0xFFFF, 0, 0, Hex(Header)}).Members);
    EXPECT_EQ(TeamInfo::Parse({13351, 1, 0, 0, Hex(Header + MateRow)}).Members->at(0).Name, "A");
    EXPECT_THROW(TeamInfo::Parse({13351, 0, 0, 0, Hex(Header + " 00")}), Zelk::Protocol::ProtocolException);
}

TEST(GuildWire, TheServerBoundsWhatPlayersWrite)
{
    // Too much text is either refused or cut: a proclamation of 250 letters is refused, one of 120
    // is cut to 100, and an announcement of 60 to 51. The odd "x" leaves half a character and is
    // refused.
    const auto text = [](size_t length) { return FeatureWire::PlainText(std::string(length, 'a')); };
    EXPECT_EQ(CorpsRequests::CreateName(Hex("6100 6200 0000")), "ab");
    EXPECT_FALSE(CorpsRequests::CreateName(text(20)));
    EXPECT_FALSE(CorpsRequests::CreateName(text(3) + "x"));
    EXPECT_FALSE(CorpsRequests::Proclamation(text(250)));
    EXPECT_EQ(CorpsRequests::Proclamation(text(120))->size(), 100u);
    EXPECT_EQ(CorpsRequests::AnnouncementText(text(60))->size(), 51u);
    // 255 is the most that the one-byte length before a name can state.
    EXPECT_EQ(CorpsMessages::ParseId2Name(CorpsMessages::Id2Name(37, {{.Name = std::string(300, 'a')}}).Data).at(0).Name.size(),
              255u);
}
