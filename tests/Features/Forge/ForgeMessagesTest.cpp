/*
 * Compares forge messages, as the builders make them, with their expected command, three
 * parameters and data bytes, and reads two kinds of payload back. The cases are independent and
 * share no state, so a change of layout shows up in the case of its own message.
 */
#include "Protocol/Game/Items/ForgeMessages.h"
#include "TestData/Hex.h"

#include <gtest/gtest.h>

using namespace Zelk::Protocol::Game;
using namespace EquipStoveMessages;
using TestData::Hex;

TEST(ForgeMessages, AreTheBytesOfTheWire)
{
    constexpr uint16_t N = NoPara;
    // Numbers in the data have their low byte first: 258 is 02 01 00 00. An id too wide for one
    // parameter is split into 16-bit halves, so 0x12345 becomes 0x2345 and 1.
    const std::pair<SPackMessage, SPackMessage> cases[] = {
        {CheckupReturn(CheckupCode::WrongMain), {13401, 7, N, N, Hex("FF*4")}},
        {CompoundReturn(CompoundCode::NotIdle), {13393, 11, N, N, Hex("FF*4")}},
        {ItemUpdateReturn(UpdateCode::MaxLevel), {13397, 13, N, N, Hex("FF*4")}},
        {DecomposeReturn(DecomposeCode::Success), {13383, 2, N, N, Hex("FF*4")}},
        {SpecialFlag(0x108, false), {13860, N, N, 0, Hex("08 01 00*6")}},
        {SpecialFlag(1, true), {13860, N, N, 1, Hex("01 00*7")}},
        {FirstOperation(3, {}), {13866, 3, N, N}},
        {FirstOperation(3, {1, 258}), {13866, 3, N, N, Hex("01 00*3 02 01 00 00")}},
        {FirstTip(5), {13865, 5, N, N}},
        {FirstTipEx(2), {13207, 2, N, N}},
        {OpenPanel(16, 7, 1, 2), {13523, 16, 1, 2, Hex("07 00*3")}},
        {AchievementGuide(), {13244, N, N, N}},
        {CreateClientObj(0x12345, 1, 2, 3, -1, 5, 6), {13221, 0x2345, 1, N, Hex("01 00*3 02 00*3 03 00*3 FF*4 05 00*3 06 00*3")}},
        {EquipCardMessages::Result(0, 0, N), {13906, 0, 0, N}},
        {EquipCardMessages::Result(4, 2, 1, 4), {13906, 4, 2, 1, Hex("04 00*3")}},
        {CrystalMessages::ComposeResult(CrystalMessages::ComposeNotFound), {13896, 3, N, N}},
        {CrystalMessages::UpResult(CrystalMessages::UpFail), {13252, 2, N, N}},
        {CrystalMessages::ItemGot(258), {13372, 2, 7, N, Hex("02 01 00*6")}},
        {CurseMessages::UndoReturn(CurseMessages::Fail), {13202, 2, N, N, Hex("FF*4")}},
        {GemComposeMessages::Result(GemComposeMessages::Ok), {13229, 4, N, N}},
    };
    // Reduces a message to a tuple of its five fields, so that two messages can be compared at
    // once.
    const auto fields = [](const SPackMessage& m) { return std::tuple(m.Cmd, m.Para1, m.Para2, m.Para3, m.Data); };
    for (const auto& [built, expected] : cases)
        EXPECT_EQ(fields(built), fields(expected));
}

TEST(ForgeMessages, TheTwoMasksOfFlagsAreKeptApart)
{
    EXPECT_EQ(ReadSpecialFlag(SpecialFlag(8, false), false), 8u);
    // A third parameter of NoPara counts as the first mask, just like 0.
    EXPECT_EQ(ReadSpecialFlag({13860, NoPara, NoPara, NoPara, Hex("08 00*7")}, false), 8u);
    EXPECT_EQ(ReadSpecialFlag(SpecialFlag(8, true), true), 8u);
    EXPECT_FALSE(ReadSpecialFlag(SpecialFlag(8, true), false));
    EXPECT_FALSE(ReadSpecialFlag(SpecialFlag(8, false), true));
    // Seven bytes are one short of the 64-bit mask, so there is no value at all, as opposed to a
    // mask of zero.
    EXPECT_FALSE(ReadSpecialFlag({13860, NoPara, NoPara, 0, Hex("00*7")}, false));
}

TEST(ForgeMessages, AComposeRequestHasExactlyFourItems)
{
    EXPECT_EQ(CrystalMessages::ParseCompose(Hex("01 00*3 02 00*3 03 00*3 FF*4")), (std::array{1, 2, 3, -1}));
    // Four 32-bit ids make 16 bytes; one byte fewer or more is refused instead of being cut or
    // filled up.
    EXPECT_FALSE(CrystalMessages::ParseCompose(Hex("00*15")));
    EXPECT_FALSE(CrystalMessages::ParseCompose(Hex("00*17")));
}
