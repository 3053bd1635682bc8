/*
 * Tests how raw actor entries become ActorInfo records and how a catalog is built from an index
 * file. ByteWriter lays out headers for ParseHeader, and IdxFile packs such headers into an
 * Actor.idx that Load reads from a temporary folder. The catalog is then asked for counts, lookups
 * and type totals, and a shortened entry shows how a failure is told.
 */
#include "GameData/Actors/ActorCatalog.h"

#include "Base/Files.h"
#include "TestData/ByteWriter.h"
#include "TestData/ErrorOf.h"
#include "TestData/IdxFile.h"

#include <gtest/gtest.h>

using TestData::ByteWriter;
using TestData::ErrorOf;
using TestData::IdxFile;
using Zelk::GameData::Actors::ActorCatalog;
using Zelk::GameData::Actors::ActorInfo;
namespace Files = Zelk::Base::Files;

TEST(ActorCatalog, EachVersionHasItsHeader)
{
    // Version 1 has a number in place of a type name, so 7 becomes "#7". Version 29 stores 9
    // before the name yet yields flags 0, while 30 and 31 pass it on. Names are read as GBK, and
    // of 128 filled bytes the last is dropped.
    const struct {
        ByteWriter header;
        uint32_t flags;
        std::string type;
    } cases[] = {
        {ByteWriter().U32s({1, 7}), 0, "#7"},
        {ByteWriter().U32(5).Padded("NPC", 128), 0, "NPC"},
        {ByteWriter().U32s({29, 9}).Padded("MONSTER", 128).Raw("rest"), 0, "MONSTER"},
        {ByteWriter().U32s({30, 9}).Padded("\xC4\xE3", 128), 9, "你"},
        {ByteWriter().U32s({31, 9}).Padded("", 128, 'x'), 9, std::string(127, 'x')},
    };
    for (const auto& c : cases) {
        const ActorInfo actor = ActorCatalog::ParseHeader(c.header.Bytes, 3, "entry");
        EXPECT_EQ(actor.ObjTypeName, c.type);
        EXPECT_EQ(actor.Flags, c.flags) << c.type;
    }
}

TEST(ActorCatalog, HoldsTheFirstActorOfEachId)
{
    const auto header = [](const char* type) { return ByteWriter().U32s({30, 0}).Padded(type, 128).Raw("more").Bytes; };
    const Files::TemporaryFolder folder;
    const Files::Path path = folder.At() / "Actor.idx";
    Files::Write(
        path,
        IdxFile{
            {5, "a", header("SOLDIER")}, {6, "b", ""}, {5, "c", header("NPC")}, {7, "d", header("NPC")}, {8, "e", header("NPC")}}
            .Bytes());
    const ActorCatalog catalog = ActorCatalog::Load(path);
    // Five entries leave three actors: the second 5 loses to the first, and 6 has no bytes to read
    // a header from.
    EXPECT_EQ(catalog.Count(), 3);
    EXPECT_EQ(catalog.Find(5)->ToString(), "Actor 5 SOLDIER 'a'");
    EXPECT_FALSE(catalog.Exists(6));
    EXPECT_EQ(catalog.ObjTypeName(6), std::nullopt);
    EXPECT_EQ(catalog.TypeHistogram(), (std::map<std::string, int32_t>{{"NPC", 2}, {"SOLDIER", 1}}));

    // Cut to 100 bytes, the entry has 92 left after its two numbers, too few for the 128 of the
    // name.
    Files::Write(path, IdxFile{{5, "a", header("NPC").substr(0, 100)}}.Bytes());
    EXPECT_EQ(ErrorOf([&] { ActorCatalog::Load(path); }),
              "DataFormatError: Actor.idx #0 id=5 size=100 off=1356 'a': Konum 8: 128 öğe × 1 bayt kalan 92 baytı aşıyor.");
}
