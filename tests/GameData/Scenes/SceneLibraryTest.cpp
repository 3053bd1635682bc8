/*
 * Checks how scene records are parsed, how they fail and how a library file is turned into scenes.
 * Scene builds the bytes of a record, to which the tests add links or trailing fields before
 * handing them to Parse or wrapping them in an IdxFile for Load. The error texts contain byte
 * positions, so a change to the layout in Scene shifts the expected numbers too.
 */
#include "GameData/Scenes/SceneLibrary.h"

#include "Base/Files.h"
#include "TestData/ByteWriter.h"
#include "TestData/ErrorOf.h"
#include "TestData/IdxFile.h"

#include <gtest/gtest.h>

using TestData::ByteWriter;
using TestData::ErrorOf;
using TestData::IdxFile;
using Zelk::GameData::Scenes::SceneInfo;
using Zelk::GameData::Scenes::SceneLibrary;
namespace Files = Zelk::Base::Files;

namespace {

// Writes 40 bytes up to and including the link count, then the links and a closing word, so a
// record without links has 44. The 12 is the length of the path behind it and has to match.
// linkCount is separate from links so that a test can make them disagree.
ByteWriter Scene(uint32_t version, int32_t linkCount, const ByteWriter& links = {})
{
    ByteWriter record;
    record.U32(version).I32(12).Raw("Map\\Town.MAP").U32(9).I32(-5).U32(4001).I32(2);
    return record.I32(linkCount).Raw(links.Bytes).U32(77);
}

}

TEST(SceneLibrary, ReadsARecordWithLinksOfEveryVersion)
{
    ByteWriter links;
    // Each link starts with its own version, independent of the record's. Version 1 adds the
    // direction, version 2 the no-entry word, and version 3 has one more word that version 4
    // lacks.
    links.U32s({0, 11, 12, 13});
    links.U32s({1, 21, 22, 23, 3});
    links.U32s({2, 31, 32, 33, 4, 1});
    links.U32s({3, 41, 42, 43, 0, 0, 99});
    links.U32s({4, 51, 52, 53, 0xFFFFFFFF, 5});
    // Record version 6 ends with two more words, the scene type and its parameter.
    const SceneInfo scene = SceneLibrary::Parse(Scene(6, 5, links).U32s({8, 9}).Bytes, 1, "town");

    EXPECT_EQ(scene.ToString(), "Scene 1 'town' → Map\\Town.MAP");
    EXPECT_EQ(scene.ErIndex, "");
    EXPECT_EQ(scene.NameTextId, 4001u);
    EXPECT_EQ(scene.ParentSectionId, 77u);
    EXPECT_EQ(scene.SceneType, 8);
    EXPECT_EQ(scene.ScenePara, 9u);

    const struct {
        uint32_t remoteScene, localPin;
        int32_t direction;
        // A direction that is absent, 4 or 0xFFFFFFFF comes out as -1, and any nonzero no-entry
        // word, such as 5, counts as true.
        bool noEntry;
    } expected[] = {{11, 13, -1, false}, {21, 23, 3, false}, {31, 33, -1, true}, {41, 43, 0, false}, {51, 53, -1, true}};
    ASSERT_EQ(scene.Links.size(), 5u);
    for (size_t i = 0; i < 5; i++) {
        EXPECT_EQ(scene.Links[i].RemoteSceneId, expected[i].remoteScene);
        EXPECT_EQ(scene.Links[i].LocalPin, expected[i].localPin);
        EXPECT_EQ(scene.Links[i].LinkDir, expected[i].direction) << i;
        EXPECT_EQ(scene.Links[i].NoEntry, expected[i].noEntry) << i;
    }
}

TEST(SceneLibrary, SaysWhatIsWrongWithARecord)
{
    const struct {
        ByteWriter record;
        // The text "nothing" stands for a parse without an error. A count is checked against the
        // bytes left before its items are read: -1 links of at least 16 bytes each are refused at
        // position 40.
        const char* error;
    } cases[] = {
        {Scene(5, 0), "nothing"},
        {Scene(7, 0), "DataFormatError: SSceneAttrib sürümü 7 desteklenmiyor."},
        {Scene(5, 0).U32s({8, 9}), "DataFormatError: SSceneAttrib tam tüketilmedi: 8 bayt kaldı."},
        {Scene(6, 0), "DataFormatError: Dosya sonu aşıldı: konum 44, istenen 4, kalan 0."},
        {Scene(5, -1), "DataFormatError: Konum 40: -1 öğe × 16 bayt kalan 4 baytı aşıyor."},
        {ByteWriter().U32(5).I32(100), "DataFormatError: Konum 8: 100 öğe × 1 bayt kalan 0 baytı aşıyor."},
    };
    for (const auto& c : cases)
        EXPECT_EQ(ErrorOf([&] { SceneLibrary::Parse(c.record.Bytes, 1, ""); }), c.error);
}

TEST(SceneLibrary, NamesTheMapOfTheServer)
{
    const struct {
        // Either kind of slash ends the folder part. The server's name is in lower case with .map
        // turned into .smp, even when another ending follows; .dat stays.
        const char *file, *base, *server;
    } cases[] = {
        {"data\\map/Town.MAP", "Town.MAP", "town.smp"},
        {"Town.MAP.bak", "Town.MAP.bak", "town.smp.bak"},
        {"x/Town.dat", "Town.dat", "town.dat"},
        {"", "", ""},
    };
    for (const auto& c : cases) {
        const SceneInfo scene{.MapFileName = c.file};
        EXPECT_EQ(scene.MapBaseName(), c.base);
        EXPECT_EQ(scene.ServerMapFileName(), c.server);
    }
}

TEST(SceneLibrary, LoadsTheLibraryInItsOrder)
{
    const Files::TemporaryFolder folder;
    const Files::Path path = folder.At() / "Scene.idx";
    // The entry with no bytes is skipped, leaving two scenes, and of the two with id 3 the first
    // in the file is found.
    Files::Write(path, IdxFile{{3, "b", Scene(5, 0).Bytes}, {1, "none", ""}, {3, "a", Scene(4, 0).Bytes}}.Bytes());
    const SceneLibrary scenes = SceneLibrary::Load(path);
    EXPECT_EQ(scenes.Scenes().size(), 2u);
    EXPECT_EQ(scenes.Get(3).EntryName, "b");
    EXPECT_EQ(scenes.Find(1), nullptr);
    EXPECT_EQ(ErrorOf([&] { scenes.Get(1); }), "MissingKey: Scene.idx'te 1 kimlikli sahne yok.");

    Files::Write(path, IdxFile{{3, "b", Scene(9, 0).Bytes}}.Bytes());
    // Load puts the entry's index, id, size, offset and name in front of the parser's message, so
    // the broken record can be located.
    EXPECT_EQ(ErrorOf([&] { SceneLibrary::Load(path); }),
              "DataFormatError: Scene.idx #0 id=3 size=44 off=1356 'b': SSceneAttrib sürümü 9 desteklenmiyor.");
}
