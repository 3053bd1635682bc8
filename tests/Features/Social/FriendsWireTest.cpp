/*
 * Holds the builders and parsers of friend, kindred, mail and player lock messages against byte
 * strings written out by hand, in which a bar parts the fields for the eye and FF*4 means four
 * such bytes. What is built must match to the byte; what is parsed must give the same values back.
 * Data with a wrong count, length or terminator has to end in an exception, an empty result or a
 * verdict, as the parser in question reports it. The tests share no state.
 */
#include "Protocol/Game/Social/FriendMessages.h"
#include "Protocol/Game/Social/KindredMessages.h"
#include "Protocol/Game/Social/MailMessages.h"
#include "Protocol/Game/Social/PlayerLockMessages.h"
#include "TestData/Hex.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Protocol::Game;
using Protocol::ProtocolException;
using TestData::Hex;

TEST(FriendWire, AListIsCountedAndEndsWithItsLastEntry)
{
    // Numbers are little endian: 0x12345 is 45 23 01 00 and level 31 is 1F 00 00 00. The name is
    // led by its length in 16-bit units, not in UTF-8 bytes: 02, then C7 00 for Ç and 0E 66 for 明.
    const std::string bytes = Hex("01 00 00 00 | 00 | 45 23 01 00 | 01 00 09 | 1F 00 00 00 | FF*4 | 02 C7 00 0E 66");
    const FriendInfo entry{.GlobalId = 0x12345, .Online = true, .Profession = 9, .Level = 31, .Name = "Ç明"};
    EXPECT_EQ(FriendMessages::List(3, {entry}).Data, bytes);
    // The type expected from 0x103 is 3, its low byte; the bit above must not spoil it.
    const auto parse = [](const std::string& data) { return FriendMessages::ParseList({13347, 1, 1, 0x103, data}); };
    EXPECT_EQ(parse(bytes).Type, 3);
    EXPECT_EQ(parse(bytes).Entries, std::vector{entry});
    EXPECT_THROW(parse(bytes + "x"), ProtocolException);
    // 01 04 00 00 announces 1025 entries and brings none.
    EXPECT_THROW(parse(Hex("01 04 00 00")), ProtocolException);
    EXPECT_THROW(parse(Hex("FF*4")), ProtocolException);
    // A name of 30 letters comes back cut to 19 instead of being refused.
    EXPECT_EQ(FriendMessages::ParseOnline(FriendMessages::Online(true, 7, std::string(30, 'a'))).Name, std::string(19, 'a'));
}

TEST(FriendWire, ANameToAddMustBeTerminated)
{
    // A missing terminator, an empty name and an odd number of bytes give no request. Neither do
    // 34 bytes of 41, which are 17 units, although their terminator is there.
    const std::pair<const char*, std::optional<std::string>> cases[] = {
        {"41 00 6C 00 70 00 00 00", "Alp"}, {"41 00 6C 00 70 00", {}}, {"00*4", {}}, {"41*34 00 00", {}}, {"41 00 00 00 00", {}}};
    for (const auto& [bytes, name] : cases) {
        HPackMessage request;
        request.Para1 = 1;
        request.Data = Hex(bytes);
        const auto wanted = FriendRequests::MakeFriend(request);
        EXPECT_EQ(wanted ? wanted->Name : std::nullopt, name) << bytes;
    }
}

TEST(KindredWire, AnInfoIsReadByItsVersionAndPassesOverAnNpc)
{
    // The fields up to the names are laid out alike for the versions tried here; they differ in
    // the tail, which the caller adds.
    const auto info = [](const char* version, const char* npc, const char* tail) {
        return Hex(std::string(version) + " 00 | 05 00 00 00 | 09 00 00 00 | 00*4 | FF*4 | 02 00*7 | 03 00*7 | " + npc
                   + " | 01 41 00 | 01 42 00 | 00*8 | 00 00 | 00*4 " + tail);
    };
    const std::string newest = info("03", "FF*4", "| 04 00 | 10 00*7 | 01 00 01 00 01 00 | 06 00 00 00");
    const KindredInfo written{.KindredId = 5,
                              .CreatorId = 9,
                              .Activity = 2,
                              .Cachet = 3,
                              .Name = "A",
                              .CreatorName = "B",
                              .Level = 4,
                              .Money = 16,
                              .WorldLevel = 6};
    EXPECT_EQ(written.ToArray(), newest);
    EXPECT_EQ(KindredInfo::FromBytes(newest).WorldLevel, 6);
    // Version 0 ends before the level, which then reads as 1.
    EXPECT_EQ(KindredInfo::FromBytes(info("00", "FF*4", "")).Level, 1);
    // With an npc other than FF*4, six bytes lie before the level and sixteen behind it. The EE
    // filler would show up as a wrong level if the six weren't passed over.
    EXPECT_EQ(KindredInfo::FromBytes(info("01", "07 00 00 00", "| EE*6 | 04 00 | EE*16")).Level, 4);
    EXPECT_THROW(KindredInfo::FromBytes(info("01", "07 00 00 00", "| EE*6 | 04 00 | EE*15")), ArchiveUnderflowException);
    // IsOld turns the second byte to 01, and the record ends after the id.
    EXPECT_EQ(KindredInfo({.IsOld = true, .KindredId = 5}).ToArray(), Hex("03 01 05 00 00 00"));
}

TEST(KindredWire, Lists)
{
    const KindredMemberList members{
        .KindredId = 5,
        .Version = 1,
        .Members = {{.RoleId = 7, .KindredPro = 1, .Profession = 2, .Level = 30, .Name = "A", .Rights = 63}}};
    EXPECT_EQ(members.ToArray(), Hex("02 00 | 05 00 00 00 | 01 00 | 01 | 07 00 00 00 | 00*4 | 01 02 1E | 01 41 00 | 3F 00"));
    const KindredApplyList applies{.Items = {{.RoleId = 7, .ApplyTime = 1, .Level = 30, .Profession = 2, .Name = "A"}}};
    // An applicant has level before profession (1E 02), a member the other way round (02 1E).
    EXPECT_EQ(applies.ToArray(), Hex("00 00 | 00 00 | 01 00 | 07 00 00 00 | 01 00*7 | 1E 02 | 01 41 00"));
    EXPECT_EQ(KindredNameList::FromBytes(Hex("00 00 | 00*4 | 01 00 00 00 | 05 00 00 00 | 01 41 00")).Items.at(0).Name, "A");
    // The count claims 2147483647 names where one fits, so reading must fail by running out of
    // data.
    EXPECT_THROW(KindredNameList::FromBytes(Hex("00 00 | 00*4 | FF FF FF 7F | 05 00 00 00 00")), ArchiveUnderflowException);
}

TEST(KindredWire, TheNameOfANewFamilyIsChecked)
{
    using enum KindredRequests::NameCheck;
    // Nine units (18 bytes) still pass, ten are too long.
    const std::pair<const char*, KindredRequests::NameCheck> cases[] = {
        {"41*18 00 00", Ok}, {"41*20 00 00", TooLong}, {"00 00", Empty}, {"41 00 00 00 00", Malformed}, {"41 00", Malformed}};
    for (const auto& [bytes, result] : cases)
        EXPECT_EQ(KindredRequests::CreateName(Hex(bytes)).first, result) << bytes;
}

TEST(MailWire, LettersTravelInPacketsThatKnowTheirLastTime)
{
    std::vector<MailListItem> letters;
    for (uint32_t i = 1; i <= 3; i++)
        letters.push_back({.Id = i, .Type = 2, .SenderId = 7, .SendTime = 16 * i, .UntilTime = 64, .SenderName = "A"});
    // Two letters fit a packet, so three make two packets. Each is headed by the time of its own
    // last letter: 16 * 2 = 32 for the first, 16 * 3 = 48 (30) for the second.
    const auto packets = MailList::Packets(9, letters, 2);
    ASSERT_EQ(packets.size(), 2u);
    EXPECT_EQ(MailList::Parse(packets[0].Data).LastSendTime, 32);
    EXPECT_EQ(packets[1].Data,
              Hex("00 | 09 00 00 00 | 30 00*7 | 01 00 | 03 00 00 00 | 00 02 | 07 00 00 00 | 30 00*7 | 40 00*7 | 01 41 00 | 00"));
    EXPECT_THROW(MailList::Parse(packets[1].Data + "x"), ProtocolException);
    EXPECT_TRUE(MailList::Packets(9, {}, 2).empty());
    EXPECT_THROW(NewMailUnit::Parse(NewMailUnit{.Subject = "12345678901"}.ToArray()), ProtocolException);
}

TEST(LockWire, CodesFollowTheirFiller)
{
    // The first byte says how many filler bytes to skip: after 02 EE EE the codes are "ab". Filler
    // cut short and 21 letters give empty codes without suspicion, while a filler of 5 gives no
    // value at all.
    const std::pair<const char*, std::optional<std::string>> cases[] = {
        {"02 EE EE 61 62", "ab"}, {"00", ""}, {"04 EE", ""}, {"00 61*21", ""}, {"05 EE*5 61", {}}};
    for (const auto& [bytes, codes] : cases) {
        // Starts as true so that the parser has to clear it itself for acceptable data.
        bool suspicious = true;
        EXPECT_EQ(PlayerLockRequests::ParseCodes(Hex(bytes), suspicious), codes) << bytes;
        EXPECT_EQ(suspicious, !codes) << bytes;
    }
}
