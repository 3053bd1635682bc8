/*
 * Checks how bullet definitions are decoded from raw entries and how a table of them is loaded
 * from an index file. Entries are built in memory; the table tests pack them into an index file in
 * a temporary folder and load it from there. One entry that reaches past the file costs only
 * itself, while one that is too short for its fields stops the whole load.
 */
#include "GameData/Skills/BulletTable.h"

#include "Base/Files.h"
#include "TestData/BulletEntry.h"
#include "TestData/ErrorOf.h"
#include "TestData/IdxFile.h"

#include <gtest/gtest.h>

using TestData::BulletEntry;
using TestData::ByteWriter;
using TestData::ErrorOf;
using TestData::IdxFile;
using namespace Zelk::GameData::Skills;
namespace Files = Zelk::Base::Files;

TEST(BulletDef, ReadsItsFields)
{
    const BulletDef bullet = BulletDef::Parse(BulletEntry(0).Bytes, 5, "ok");
    EXPECT_EQ(bullet.ToString(), "Mermi 5 Genuine Column menzil 10 hız 14 r 15 h 16 süre 17 ≤18");
    EXPECT_EQ(bullet.Radian(), 15);
    EXPECT_EQ(std::tuple(bullet.WeaponRangeAssociate, bullet.SpeedAssociate), std::tuple(12, 13));
    EXPECT_TRUE(bullet.RepetitiousHit);
    EXPECT_FALSE(bullet.PushTarget);
    EXPECT_TRUE(BulletDef::Parse(BulletEntry(2).Bytes, 5, "").PushTarget);
}

// The last number of the tail decides: 0 gives false and 5 gives true. When the data ends before
// that number, as with three zeros after the empty lists, the flag falls back to true.
TEST(BulletDef, ADamagedTailHitsLikeMostBulletsDo)
{
    const std::string noLists = ByteWriter().U32s({0, 0, 0, 0, 0, 0}).Bytes;
    const struct {
        ByteWriter entry;
        bool hitsParents;
    } cases[] = {
        {BulletEntry(0), true},
        {BulletEntry(1).Raw(noLists).U32s({1, 1, 1, 0}), false},
        {BulletEntry(2).U32(1).Raw(TestData::BulletEffect(9).Bytes).Raw(noLists).U32s({1, 1, 0}), false},
        {BulletEntry(2).U32s({0x80000000, 0, 0, 0, 0, 0}).U32s({0, 0, 0, 0}), false},
        {BulletEntry(3).Padded("", 12).U32s({1, 1, 1, 0}), false},
        {BulletEntry(3).Padded("", 12).U32s({0, 0, 0, 5}), true},
        {BulletEntry(1).U32s({0, 0, 2000}).Padded("", 64), true},
        {BulletEntry(1).Raw(noLists).U32s({0, 0, 0}), true},
    };
    for (const auto& c : cases)
        EXPECT_EQ(BulletDef::Parse(c.entry.Bytes, 1, "").HitParentTargets, c.hitsParents) << c.entry.Bytes.size();
}

TEST(BulletTable, LoadsWhatIsUsable)
{
    const Files::TemporaryFolder folder;
    const Files::Path path = folder.At() / "Bullet.idx";
    const std::string entry = BulletEntry(0).Bytes;
    IdxFile file{{5, "first", entry}, {6, "empty", ""}, {5, "second", entry}, {7, "outside", entry}};
    // Must happen before Bytes() is called, so that the false size gets into the written file.
    file.Entries[3].DataSize = 99999;
    Files::Write(path, file.Bytes());
    const BulletTable bullets = BulletTable::Load(path);
    EXPECT_EQ(bullets.Count(), 2);
    EXPECT_EQ(bullets.Find(5)->EntryName, "first");
    EXPECT_EQ(bullets.Find(7), nullptr);

    // Ten bytes hold two whole numbers; the third starts at 8, needs 4 and finds 2.
    Files::Write(path, IdxFile{{5, "short", entry.substr(0, 10)}}.Bytes());
    EXPECT_EQ(ErrorOf([&] { BulletTable::Load(path); }),
              "DataFormatError: Bullet.idx #0 id=5 size=10 off=1356 'short': Dosya sonu aşıldı: konum 8, istenen 4, kalan 2.");
}
