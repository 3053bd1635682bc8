/*
 * Tests the root object that finds the client's folders and loads tables, scenes and maps from
 * them on demand. Each test fills a temporary folder with small generated files, builds a
 * GameDataRoot over it and asks for members. What a root has loaded, or failed to load, stays with
 * it, so the order of writing files and asking for members matters. Maps follow another rule: a
 * failed read is tried again, and a good one is shared until the cache is cleared.
 */
#include "GameData/GameDataRoot.h"

#include "GameData/Actors/ActorCatalog.h"
#include "GameData/Maps/GameMap.h"
#include "GameData/Scenes/SceneLibrary.h"
#include "GameData/Tables/FubenSceneTable.h"
#include "GameData/Tables/MissionCueSteps.h"
#include "GameData/Tables/MissionTable.h"
#include "GameData/Tables/NpcTable.h"
#include "TestData/ByteWriter.h"
#include "TestData/ErrorOf.h"
#include "TestData/IdxFile.h"
#include "TestData/MapFile.h"
#include "TestData/RuleTable.h"
#include "TestData/TextResources.h"

#include <gtest/gtest.h>

#include <thread>

using TestData::ErrorOf;
using TestData::RuleTable;
using Zelk::GameData::GameDataPaths;
using Zelk::GameData::GameDataRoot;
namespace Files = Zelk::Base::Files;

namespace {

class GameDataRootTest : public testing::Test {
protected:
    void Write(const char* file, const std::string& bytes) { Files::Write(At / file, bytes); }
    // The folder is part of the message, so a comparison also fixes where the file was looked for.
    std::string MissingMessage(const char* name, const Files::Path& folder)
    {
        return "MissingFile: " + std::string(name) + " bulunamadı (" + folder.string() + ").";
    }

    Files::TemporaryFolder Folder;
    // Folder has to stand above At, because members are initialised in the order of their
    // declaration and At is read from Folder.
    const Files::Path At = Folder.At();
};

}

TEST_F(GameDataRootTest, AMemberThatCannotLoadKeepsItsFailure)
{
    const GameDataRoot root = GameDataRoot::FromClientRoot(At);
    const std::string missing = MissingMessage("Scene.idx", At / "profile");
    EXPECT_EQ(ErrorOf([&] { root.Scenes(); }), missing);
    // The file arrives after the first failure, but this root goes on giving the error it kept. A
    // new root over the same folder reads the file.
    Write("profile/Scene.idx", TestData::IdxFile{}.Bytes());
    EXPECT_EQ(ErrorOf([&] { root.Scenes(); }), missing);
    EXPECT_EQ(GameDataRoot::FromClientRoot(At).Scenes().Scenes().size(), 0u);
    EXPECT_EQ(ErrorOf([&] { root.Npcs(); }), MissingMessage("NPC_NPC_YiBan.bin", At / "erdata" / "Data"));
}

TEST_F(GameDataRootTest, SaysWhichFolderIsNotSet)
{
    // The constructor needs the maps folder and then the profile folder, so empty paths complain
    // about MapsDir and a set MapsDir moves the complaint to ProfileDir.
    const auto error = [](const GameDataPaths& paths) { return ErrorOf([&] { GameDataRoot root(paths); }); };
    EXPECT_EQ(error({}), "InvalidState: MapsDir ya da ClientRoot gerekli.");
    EXPECT_EQ(error({.MapsDir = At}), "InvalidState: ProfileDir ya da ClientRoot gerekli.");
    EXPECT_EQ(ErrorOf([] { GameDataPaths().ResolveTablesDir(); }), "InvalidState: TablesDir ya da ClientRoot gerekli.");

    Write("profile/Actor.idx", TestData::IdxFile{}.Bytes());
    const GameDataRoot root({.MapsDir = At, .ProfileDir = At / "profile"});
    EXPECT_EQ(root.Actors().Count(), 0);
    // A root can be built without a tables folder; the lack is told when a table is asked for, and
    // in other words than ResolveTablesDir uses.
    EXPECT_EQ(ErrorOf([&] { root.Npcs(); }), "InvalidState: Tablolar için TablesDir ya da ClientRoot gerekli.");
    EXPECT_EQ(ErrorOf([&] { root.MissionSteps(); }), "InvalidState: Görev adımları için ClientRoot gerekli.");
}

TEST_F(GameDataRootTest, FindsFilesAndFoldersInAnyLetterCase)
{
    // The odd letter cases are the point here: on a file system that tells case apart, a plain
    // path lookup would miss these names.
    Write("ErData/DATA/Task_Info_Table.BIN", RuleTable({{7, 1, 2, 900}}).Bytes());
    Write("ErData/DATA/MasterTaskTable.bin", RuleTable({{1147, 1, 2, 3, 4, 901}}).Bytes());
    Write("ErData/DATA/fubenscenetable.bin", RuleTable({{1, 2}}).Bytes());
    Write("Region/chinesetaiwan/txtres.bin", TestData::TextResources({{900, "", "bir!~iki"}, {901, "", "a!~b!~c"}}));
    const GameDataRoot root = GameDataRoot::FromClientRoot(At);
    EXPECT_EQ(root.Missions().Count(), 1);
    EXPECT_EQ(root.FubenScenes().Count(), 1) << "the attributes may be missing";
    // The argument is the text id in a row's last cell, 900, not the task id 7. The text is split
    // at "!~", so "bir!~iki" has 2 steps and "a!~b!~c" has 3.
    EXPECT_EQ(root.MissionSteps().StepsFor(900), 2);
    EXPECT_EQ(root.MissionSteps().StepsFor(901), 3) << "of a ring task";
}

TEST_F(GameDataRootTest, PrefersTheMapsOfTheServer)
{
    Write("map/town01.smp", TestData::MapFile().Bytes());
    Write("map/town01.map", TestData::MapFile().Bytes());
    Write("map/cave.MAP", TestData::MapFile().Bytes());
    Write("map/odd.dat.map", TestData::MapFile().Bytes());
    // Folders before the name are dropped with either slash, and so is a .map or .smp ending,
    // which doesn't decide what is found: "Town01.smp" gives town01.map when the server's maps
    // aren't preferred. cave has no .smp, so its .MAP serves even when they are. Other endings
    // belong to the name, as in odd.dat.
    const struct {
        const char* name;
        bool preferServer;
        const char* found;
    } cases[] = {
        {"Map\\Town01.MAP", true, "town01.smp"}, {"Town01.smp", false, "town01.map"}, {"town01", true, "town01.smp"},
        {"x/y\\cave.smp", true, "cave.MAP"},     {"Odd.dat", false, "odd.dat.map"},
    };
    for (const auto& c : cases) {
        const GameDataRoot root({.ClientRoot = At, .PreferServerMaps = c.preferServer});
        EXPECT_EQ(root.GetMap(c.name)->Name(), c.found);
    }
    // The message quotes the name as it was given, with its folder and ending.
    EXPECT_EQ(ErrorOf([&] { GameDataRoot::FromClientRoot(At).GetMap("a\\none.map"); }),
              "MissingFile: Harita bulunamadı: 'a\\none.map' (" + (At / "map").string() + ").");
}

TEST_F(GameDataRootTest, ReadsAMapOnceAndADamagedOneAgain)
{
    // An empty file exists but can't be parsed. The failure must not enter the cache, or the good
    // file written below would never be read.
    Write("map/a.map", "");
    const GameDataRoot root = GameDataRoot::FromClientRoot(At);
    EXPECT_THROW(root.GetMap("a"), Zelk::Base::DataFormatError);
    EXPECT_EQ(root.CachedMapCount(), 0);

    Write("map/a.map", TestData::MapFile(256).Bytes());
    // The vector gets its full size before the threads start, so each thread fills its own element
    // and none of them moves.
    std::vector<std::shared_ptr<const Zelk::GameData::Maps::GameMap>> maps(4);
    std::vector<std::thread> threads;
    for (auto& map : maps)
        threads.emplace_back([&] { map = root.GetMap("A.map"); });
    for (std::thread& thread : threads)
        thread.join();
    // Equal pointers show that four requests at once end in one shared map.
    for (const auto& map : maps)
        EXPECT_EQ(map, maps[0]);
    EXPECT_EQ(root.CachedMapCount(), 1);

    root.ClearMapCache();
    // maps[0] still holds the old map, so its address can't be used again and a newly read map
    // must differ.
    EXPECT_NE(root.GetMap("a"), maps[0]);
    EXPECT_EQ(maps[0]->Width(), 256) << "whoever holds a map keeps it";
}

TEST_F(GameDataRootTest, KnowsTheMapOfAScene)
{
    TestData::ByteWriter scene;
    // 11 is the length of "Map\one.MAP", which has to match the bytes that follow. The scene names
    // a .map, yet one.smp is found, since the ending isn't looked at.
    scene.U32(5).I32(11).Raw("Map\\one.MAP").U32s({0, 0, 0, 0, 0, 0});
    Write("profile/Scene.idx", TestData::IdxFile{{31, "town", scene.Bytes}}.Bytes());
    Write("map/one.smp", TestData::MapFile().Bytes());
    const GameDataRoot root = GameDataRoot::FromClientRoot(At);
    EXPECT_EQ(root.GetSceneMap(31)->Name(), "one.smp");
    EXPECT_THROW(root.GetSceneMap(32), Zelk::Base::MissingKey);
}
