/*
 * Decodes one DeathInfo whose floats are NaN, minus infinity and plus infinity: the two positions
 * come back as 0, while ReliveTime keeps its infinity.
 */
#include "Protocol/Game/World/CombatMessages.h"
#include "TestData/Hex.h"

#include <gtest/gtest.h>

using namespace Zelk::Protocol::Game;

TEST(Finite, WhatIsNoNumberIsReadAsZeroUnlessItMeansForEver)
{
    const std::string bytes = TestData::Hex("E8 03 00 00 | 00 00 C0 7F | 00 00 80 FF | E9 03 00 00 | 00 00 80 7F | 01");
    ArchiveReader reader(bytes);
    DeathInfo death;
    death.Read(reader);
    EXPECT_EQ(death.PosX, 0);
    EXPECT_EQ(death.PosZ, 0);
    EXPECT_TRUE(std::isinf(death.ReliveTime));
    EXPECT_EQ(ArchiveReader(bytes, 4, 4).F32(), 0);
}
