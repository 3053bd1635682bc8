/*
 * Holds the activity messages against their exact bytes, mostly in both directions: values are
 * written and compared with a hex string, and the same string is read back. Shortened or
 * overstated data is tried as well, and has to be refused or, for the hunt's settings, read
 * without them. Numbers lie with their lowest byte first.
 */
#include "TestData/Hex.h"

#include "Protocol/Game/Activity/ActivityMessages.h"
#include "Protocol/Game/Activity/AutoKillMessages.h"
#include "Protocol/Game/Activity/DungeonMessages.h"
#include "Protocol/Game/Activity/KeJuMessages.h"

#include <gtest/gtest.h>

using namespace Zelk::Protocol::Game;
using TestData::Hex;

TEST(ActivityWire, ListsAreReadOrRefusedWhole)
{
    // The bytes 15 00 13 1E are end hour 21, end minute 0, begin hour 19 and begin minute 30. Read
    // as one number they give 0x1E130015.
    const std::string entry = Hex("07000000 01000000 02000000 15 00 13 1E 7F000000 01");
    const auto read = [](std::string data) { return ActivityMessages::ParseList({13823, 0, 0, 0, std::move(data)}); };
    const auto list = read(Hex("00 00 0100") + entry);
    ASSERT_TRUE(list && list->Entries.size() == 1);
    EXPECT_EQ(list->Entries[0].ToString(), "7 19:30-21:00 gün 0x7F açık");
    EXPECT_EQ(list->Entries[0].TimeGap(), 0x1E130015u);
    EXPECT_EQ(ActivityMessages::List(false, list->Entries).Data, Hex("00 00 0100") + entry);
    EXPECT_TRUE(read(Hex("00 01"))->IsOld);
    // A single byte, half a count, and a count of two with one entry.
    for (const std::string& broken : {Hex("00"), Hex("00 00 01"), Hex("00 00 0200") + entry})
        EXPECT_FALSE(read(broken)) << broken.size();
}

TEST(ActivityWire, DungeonCountsTakeAsFewBytesAsTheyNeed)
{
    const std::vector<DungeonMessages::FbInfoEntry> entries = {{0, 38, 1}, {300, 70000, 2}, {70000, 0, 3}};
    // The byte before each entry tells the widths, the first number's in its lower half and the
    // second's in its upper: 8 for a zero that is left out, 4 for one byte, 2 for two, 1 for four.
    // So 0x12 announces 300 in two bytes and 70000 in four.
    const std::string bytes = Hex("00 03000000 | 48 26 01 | 12 2C01 70110100 02 | 81 70110100 03");
    EXPECT_EQ(DungeonMessages::FbInfoList(entries).Data, bytes);
    EXPECT_EQ(DungeonMessages::ReadFbInfoList(bytes), entries);
    EXPECT_THROW(DungeonMessages::ReadFbInfoList(Hex("00 FFFFFF7F 48 26 01")), ArchiveUnderflowException);
}

TEST(ActivityWire, AnAnswerCarriesItsQuestion)
{
    const std::string bytes = Hex("01 03000000 09000000 0A000000 03 4100 6C00 7000");
    EXPECT_EQ(DungeonMessages::Answer::Data(true, {{}, 3, 9, 10, "Alp"}), bytes);
    EXPECT_EQ(DungeonMessages::Answer::Parse({.Data = bytes})->Info.Name, "Alp");
    // The whole is 20 bytes, so this cuts the last letter in half.
    EXPECT_FALSE(DungeonMessages::Answer::Parse({.Data = bytes.substr(0, 19)}));
    // 240 letters of two bytes would need 480, so the text is shortened.
    EXPECT_EQ(DungeonMessages::PublicText(std::string(240, 'x'), 0, 1)->Data.size(), 462u);
}

TEST(ActivityWire, RulesOfTheExam)
{
    const std::string bytes = Hex("00 1E 06 03 03 01 01 01 01 14 00 00000000 00000000 10270000");
    EXPECT_EQ(KeJuRule().ToBytes(), bytes);
    EXPECT_FALSE(KeJuRule::Parse(bytes.substr(1)));
}

TEST(ActivityWire, SettingsOfTheHuntComeOnlyWhole)
{
    // The two settings below are bits 8 and 13 of the first number: 0x2100.
    std::string bytes = Hex("00210000 01 01 00 00 00");
    for (int i = 0; i < 16; i++)
        bytes += Hex("FF 01000000");
    bytes += Hex("00*16");
    AutoKillSetInfo settings;
    settings.Set(AutoKillBits::PisShort, true);
    settings.Set(AutoKillBits::PisRevive, true);
    EXPECT_EQ(settings.ToArray(), bytes);

    const auto read = [](const std::string& set) {
        return *AutoKillMessages::ParseVipReturn({13833, 0, 1, 60, Hex("05000000 06000000 07000000") + set});
    };
    // Surplus bytes are ignored. With one byte too few the settings are left out, but the three
    // numbers before them are still read.
    EXPECT_EQ(read(bytes + "more").Set, settings);
    EXPECT_EQ(read(bytes.substr(1)).ToString(), "13833 {0, 1, 60} kalan 5 gelişmiş 6 sonuç 7");
}
