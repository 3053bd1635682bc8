/*
 * Reads a bullet's entry, which is a fixed head followed by six lists of effects, each behind its
 * count. The tests build the same content for each version and give the effects different ids, so
 * an effect that lands in the wrong list shows up.
 */
#include "Formats/Effects/BulletEffects.h"

#include "TestData/BulletEntry.h"
#include "TestData/ErrorOf.h"

#include <gtest/gtest.h>

using TestData::BulletEffect;
using TestData::BulletEntry;
using TestData::ByteWriter;
using Zelk::Formats::Effects::BulletEffects;

TEST(BulletEffects, EveryVersionHasSixLists)
{
    for (const uint32_t version : {0, 1, 2, 3}) {
        ByteWriter entry = BulletEntry(version);
        // Version 3 writes its counts in 16 bits, the earlier ones in 32.
        const auto count = [&](int32_t n) { version >= 3 ? entry.U16(uint16_t(n)) : entry.I32(n); };
        count(1);
        entry.Raw(BulletEffect(41).Bytes);
        // Moving is the first list and Miss the last. With four empty ones between them, a count
        // of the wrong width or a list left out would keep 42 and 43 from arriving in Miss.
        for (int list = 0; list < 4; list++)
            count(0);
        count(2);
        entry.Raw(BulletEffect(42).Bytes).Raw(BulletEffect(43).Bytes);

        const BulletEffects bullet = BulletEffects::Read(entry.Bytes);
        EXPECT_EQ(bullet.AttackType, 2);
        EXPECT_EQ(bullet.BlastOffOffset.Z, 8);
        EXPECT_EQ(std::tuple(bullet.Range, bullet.ParabolaParam, bullet.Speed), std::tuple(10, 11, 14));
        EXPECT_EQ(std::tuple(bullet.Radius, bullet.Duration), std::tuple(15, 17));
        ASSERT_EQ(bullet.Moving.size(), 1u) << version;
        EXPECT_EQ(bullet.Moving[0].EffectId, 41u);
        ASSERT_EQ(bullet.Miss.size(), 2u) << version;
        EXPECT_EQ(bullet.Miss[1].EffectId, 43u);
    }
}

TEST(BulletEffects, ALongListIsDamagedANegativeOneEmpty)
{
    const ByteWriter entry = BulletEntry(2).I32(1025);
    EXPECT_EQ(TestData::ErrorOf([&] { BulletEffects::Read(entry.Bytes); }),
              "DataFormatError: mermi efekt listesi boyu geçersiz: 1025");
    // 0x80000000 is negative as a signed number and makes an empty list, not an error. The other
    // five counts still have to be there.
    EXPECT_TRUE(BulletEffects::Read(BulletEntry(2).U32s({0x80000000, 0, 0, 0, 0, 0}).Bytes).Moving.empty());
}
