/*
 * Pins the binary layout of the login and gate records. A template reads and rewrites a record of
 * each listed type to check its size, and the later tests compare whole records with hex bytes, so
 * that a moved or resized field shows up. Numbers go lowest byte first. Texts fill fields of fixed
 * length, some with two bytes for a unit and some with one.
 */
#include "Protocol/Structs/GateRecords.h"
#include "Protocol/Structs/LoginServerRecords.h"

#include "Base/Errors.h"
#include "Protocol/NetIp.h"
#include "TestData/ByteWriter.h"
#include "TestData/Hex.h"

#include <gtest/gtest.h>

using namespace Zelk::Protocol::Structs;
using TestData::ByteWriter;
using TestData::Hex;

namespace {

/// Every record writes as many bytes as it says, and reads them back to the same bytes.
template <typename Record>
void ExpectWhole(size_t size)
{
    // The fill runs from 1 to 127 and starts again. Without a zero, a text reaches the end of its
    // field; without a byte above 127, two-byte units stay clear of the surrogates and one-byte
    // texts stay ASCII, so the conversion there and back loses nothing else.
    std::string bytes(size, '\0');
    for (size_t i = 0; i < size; i++)
        bytes[i] = char(i % 127 + 1);
    EXPECT_EQ(Record().ToArray().size(), size);
    // A full text gives up its last unit to the closing zero in the first pass. That is why the
    // result of a second pass is compared with the first, and not with the fill.
    const std::string once = Record::Read(bytes).ToArray();    // texts lose their last unit
    EXPECT_EQ(Record::Read(once).ToArray(), once);
    try {
        // One byte less than the size, such as 301 for 302, must be refused with both numbers in
        // the message.
        Record::Read(bytes.substr(1));
        ADD_FAILURE() << size;
    } catch (const Zelk::Base::ArgumentError& e) {
        EXPECT_TRUE(
            std::string_view(e.what()).ends_with(": need " + std::to_string(size) + " bytes, got " + std::to_string(size - 1)))
            << e.what();
    }
}

}

TEST(WireStructs, EveryRecordHasItsSize)
{
    ExpectWhole<SLoginUserAccount>(302);
    ExpectWhole<SLoginUserAccountEx>(324);
    ExpectWhole<SLoginUserAccountTurkeySteam>(1364);
    ExpectWhole<SLoginUserAccountTurkeySteamEndSession>(8);
    ExpectWhole<SLsValidateUserAccountBack>(4);
    // 4 for the token, 21 and 129 for the texts, 4 for the address and 2 for the port make 160.
    ExpectWhole<SLsEnterGameEx>(160);
    ExpectWhole<SLsNeedQueue>(12);
    ExpectWhole<SGetBNZInfo>(20);
    ExpectWhole<SLsShellBattleFieldInfoClient>(150);
    ExpectWhole<SLsShellGateInfo>(28);
    ExpectWhole<SEsResponseShellAddr2>(52);
    ExpectWhole<SLsInforeStatus>(4);
    ExpectWhole<SBaseLoginInfo>(386);
    ExpectWhole<SBaseClientInfo>(435);
    ExpectWhole<SBaseCharacterInfo>(287);
    ExpectWhole<SChaExtraInfo>(64);
    ExpectWhole<SEnterGameExtraInfo>(298);
}

TEST(WireStructs, AccountLogin)
{
    SLoginUserAccount login;
    login.BlockId = 3;
    login.UserName = "ayşe";
    login.UserPwd = "ab12";
    // 4 + 42 + 256 = 302: the name has 21 units and the password 128.
    EXPECT_EQ(login.ToArray(), Hex("03 00 00 00 | 61 00 79 00 5F 01 65 00 00*34 | 61 00 62 00 31 00 32 00 00*248"));

    SLoginUserAccountEx key;
    key.BlockId = 3;
    key.UserPwd = "k";
    key.UserType = "VQ7M";
    // The password has 129 units here, one more than in the plain record: 4 + 42 + 258 + 20 = 324.
    EXPECT_EQ(key.ToArray(), Hex("03 00 00 00 | 00*42 | 6B 00 00*256 | 56 00 51 00 37 00 4D 00 00*12"));
}

TEST(WireStructs, TheWayToTheGateInAllItsForms)
{
    const std::string brief = Hex("78 56 34 12 | 7F 00 00 01 | 39 30");
    const auto shorter = SLsEnterGame::Read(brief);
    EXPECT_EQ(shorter.Token, 0x12345678u);
    EXPECT_EQ(Zelk::Protocol::NetIp::FromRaw(shorter.Ip), "127.0.0.1");
    EXPECT_EQ(shorter.Port, 12345);
    EXPECT_EQ(shorter.User + shorter.Password, "");
    // The long form takes 10 + 21 + 129 = 160 bytes. With 30 the texts stay empty instead of being
    // read in part.
    EXPECT_EQ(SLsEnterGame::Read(brief + Hex("61*20")).User, "") << "a cut long form counts as the short one";

    const auto whole = SLsEnterGame::Read(ByteWriter().Raw(brief).Padded("ali", 21).Padded("gizli", 129).Bytes);
    EXPECT_EQ(whole.User + whole.Password, "aligizli");
    // This record has the texts between the token and the address, so brief is taken apart after
    // its fourth byte.
    const auto other =
        SLsEnterGameEx::Read(ByteWriter().U32(0x12345678).Padded("ali", 21).Padded("gizli", 129).Raw(brief.substr(4)).Bytes);
    EXPECT_EQ(other.User + other.Password, "aligizli");
    EXPECT_EQ(other.Port, 12345);
    EXPECT_THROW(SLsEnterGame::Read(brief.substr(1)), Zelk::Base::ArgumentError);
}

TEST(WireStructs, GateLogin)
{
    SBaseLoginInfo login;
    login.UserName = "ali";
    login.UserPass = "gizli";
    login.TokenId = 0x12345678;
    login.ClientVerH = 1;
    login.ClientVerL = 2;
    // The name takes two bytes for a unit and the password one, which gives fields of 40 and 34
    // bytes.
    EXPECT_EQ(login.ToArray(), Hex("61 00 6C 00 69 00 00*34 | 67 69 7A 6C 69 00*29 | 78 56 34 12 | 00*4 | 00*8 | 00*16 | 00*16"
                                   "| 01 00 | 02 00 | 00*4 | 00*256"));
}

TEST(WireStructs, ANewCharacter)
{
    SBaseCharacterInfo cha;
    // The record begins with its own length, 0x011F = 287.
    EXPECT_EQ(cha.ToArray(), Hex("1F 01 | 00*78 | FF FF | 00*23 | FF*8 | 00*174"));
    EXPECT_EQ(cha.ExtraInfo().Version, 0) << "nothing was set yet";

    cha.CharacterName = "abcdefghijklmnopqrstuvwxy";
    cha.Profession = 9;
    cha.Sex = 1;
    cha.OthersToDb = std::string(64, 'x');
    SChaExtraInfo extra;
    extra.HairType = 4;
    extra.FaceType = 5;
    extra.Prestige = 1;
    // The extra info is written over the 64 bytes of OthersToDb, which begin at offset 159. Set
    // the other way round, the x's would replace it.
    cha.SetExtraInfo(extra);
    const std::string bytes = cha.ToArray();
    EXPECT_EQ(bytes[79], 9);
    EXPECT_EQ(bytes[84], 1);
    EXPECT_EQ(bytes.substr(159), Hex("04 05 | 00*6 | 00*4 | 00*8 | 02 00 | 00 | FF*24 | 00 00 80 3F | 00*12 | 02 | 00*64"));
    // Of the 25 letters 19 come back, because the field has 20 units and the last is kept for the
    // zero. Bytes behind the record are ignored.
    EXPECT_EQ(SBaseCharacterInfo::Read(bytes + "more").CharacterName, "abcdefghijklmnopqrs");

    SEnterGameExtraInfo enter;
    enter.ChaInfo = cha;
    enter.ClientType = 7;
    enter.ClientVersion = {.Minor = 2, .Major = 1, .Private = 3, .Build = 4};
    // 2 + 287 + 1 + 8 = 298, which is 0x012A. Minor goes out before Major, although ToString puts
    // Major first.
    EXPECT_EQ(enter.ToArray(), Hex("2A 01") + bytes + Hex("07 | 02 00 01 00 03 00 04 00"));
    EXPECT_EQ(enter.ClientVersion.ToString(), "1.2.3.4");
    EXPECT_EQ(enter.ClientVersion.Packed(), 0x0004000300010002u);
}

TEST(WireStructs, ATailIsAsLongAsTheRecordSaysAndTheDataAllow)
{
    // The fixed part takes 289 bytes. A length of 295 leaves 6 for the tail, 100 leaves none
    // rather than a negative number, and 400 is held to the 11 that 300 bytes really contain.
    for (const auto& [said, tail] : {std::pair(295, 6u), {100, 0u}, {400, 11u}}) {
        std::string bytes(300, 'x');
        bytes.replace(0, 2, ByteWriter().U16(uint16_t(said)).Bytes);
        const auto info = SEnterGameInfoHeader::Read(bytes);
        EXPECT_EQ(info.Tail.size(), tail) << said;
        EXPECT_EQ(info.ToArray().size(), info.WireSize());
    }
}
