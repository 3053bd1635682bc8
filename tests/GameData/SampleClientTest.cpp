/*
 * Loads the sample client's data once and checks that its maps, scenes, actors, items, shops,
 * skills and texts fit together. The fixture holds one GameDataRoot and one table of texts, which
 * the tests share; tables that a test needs beyond those are loaded from TablesDir. Many checks
 * follow an id from one table into the next, so a row that is removed or renumbered in the sample
 * data fails here. The fixed coordinates and ids below are part of that agreement and have to
 * change together with the data.
 */
#include "TestData/SampleClient.h"

#include "GameData/Actors/ActorCatalog.h"
#include "GameData/GameDataRoot.h"
#include "GameData/Items/ItemTables.h"
#include "GameData/Items/ShopTable.h"
#include "GameData/Maps/GameMap.h"
#include "GameData/Scenes/SceneLibrary.h"
#include "GameData/Scenes/SectionLibrary.h"
#include "GameData/Tables/ExpTable.h"
#include "GameData/Tables/MissionCueSteps.h"
#include "GameData/Tables/MissionTable.h"
#include "GameData/Tables/NpcTable.h"
#include "GameData/Tables/PlayerAttribTable.h"
#include "GameData/Tables/RoleSkillTable.h"
#include "GameData/Tables/SkillTables.h"
#include "GameData/Tables/TxtResReader.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace Zelk;
using namespace Zelk::GameData;
using Maps::GameMap;
using Maps::MoveMode;

// What the client, the test server and other tests take for granted about the sample world.
namespace {

// GoogleTest builds a new fixture object for each test, so the loaded data sits in static members,
// filled before the first test and shared by the rest. Tests should treat it as read-only.
class SampleClient : public testing::Test {
protected:
    static void SetUpTestSuite()
    {
        Root = std::make_unique<GameDataRoot>(GameDataPaths{.ClientRoot = TestData::SampleClient()});
        // The filter accepts every id, so the whole text resource ends up in memory.
        for (const auto& [id, text] :
             Tables::TxtResReader::Read(TestData::SampleClient() / "region/ChinesePRC/TxtRes.bin", [](uint32_t) { return true; }))
            Texts[id] = text;
    }
    static void TearDownTestSuite() { Root.reset(); }

    // Needs Root, so it is valid only between the suite's set-up and tear-down.
    static std::filesystem::path TablesDir() { return *Root->TablesDir; }

    static inline std::unique_ptr<GameDataRoot> Root;
    // Looked up with [], which adds an empty string for an unknown id. A missing text therefore
    // fails the checks for emptiness in the same way as a blank one, without an exception.
    static inline std::map<uint32_t, std::string> Texts;
};

}

TEST_F(SampleClient, PeopleCanStandWhereTheyAreNeeded)
{
    const struct {
        uint32_t scene;
        float x, z;
        int32_t room;    // cells around that are free
    } places[] = {
        {1, 193, 728, 6},       {1, 454, 763, 6},  {1, 456, 763, 4},   {1, 764, 696, 5},  {1, 783, 702, 6},  {1, 200, 200, 6},
        {1, 601.5f, 681.5f, 6}, {1, 630, 602, 4},  {1, 676, 771, 4},   {1, 533, 664, 4},  {1, 577, 785, 4},  {1, 512, 512, 6},
        {31, 236, 110, 4},      {31, 238, 140, 4}, {31, 174, 119, 10}, {31, 186, 119, 8}, {31, 192, 120, 8}, {31, 238, 163, 4},
    };
    for (const auto& place : places) {
        const auto map = Root->GetSceneMap(place.scene);
        // Both ends are included, so a room of 4 tests 9 by 9 points, one unit apart, and a room
        // of 10 tests 21 by 21. A place near a wall needs a smaller room.
        for (int32_t dz = -place.room; dz <= place.room; dz++)
            for (int32_t dx = -place.room; dx <= place.room; dx++)
                EXPECT_TRUE(map->IsWalkable(place.x + float(dx), place.z + float(dz), MoveMode::Walk))
                    << "scene " << place.scene << " at " << place.x + float(dx) << ", " << place.z + float(dz);
    }
}

TEST_F(SampleClient, TheVillageHasWallsAndFieldsNearby)
{
    const auto village = Root->GetSceneMap(31);
    const Base::Vec3 start = *village->GetBirthPoint(1);
    int32_t closed = 0, ways = 0;
    for (int32_t step = 0; step < 16; step++) {
        // 0.3927 is about an eighth of pi, so 16 steps go once around the start.
        const float angle = float(step) * 0.3927f;
        // Samples single points at distances 1 to 24, so obstacles between two samples can be
        // missed; that is enough to show that something nearby is closed.
        for (float distance = 1; distance < 25; distance++)
            closed +=
                !village->IsWalkable(start.X + std::cos(angle) * distance, start.Z + std::sin(angle) * distance, MoveMode::Walk);
        // Unlike the samples above, this tests the whole line of 9 units. The bool counts as 0 or
        // 1, so ways is the number of open directions out of 16.
        ways += village->SegmentWalkable(start.X, start.Z, start.X + std::cos(angle) * 9, start.Z + std::sin(angle) * 9,
                                         MoveMode::Walk);
    }
    EXPECT_GT(closed, 0);
    EXPECT_GE(ways, 4) << "directions in which one can walk away from the start";
    EXPECT_EQ(village->FlyPaths().size(), 4u);
    EXPECT_FALSE(village->Units().empty());
}

TEST_F(SampleClient, TheWesternRoadPassesTheFields)
{
    const auto plain = Root->GetSceneMap(1);
    // The second component of Vec2 is the map's z here.
    for (const Base::Vec2 field : {Base::Vec2{358, 771}, {342, 735}, {722, 735}})
        EXPECT_FALSE(plain->IsWalkable(field.X, field.Y, MoveMode::Walk)) << field.X << ", " << field.Y;
    // The line runs between the first two fields: at x = 358 it is at z = 753.7, about 17 short of
    // 771, and at x = 342 it is at 751.3, about 16 beyond 735. Moving either field toward the road
    // can close it.
    EXPECT_TRUE(plain->SegmentWalkable(400, 760, 300, 745, MoveMode::Walk));
}

TEST_F(SampleClient, GatesLeadToTheOtherSceneAndBack)
{
    const struct {
        uint32_t scene, pin;
        float x, z;
    } gates[] = {{1, 0, 342, 50}, {1, 1, 786, 702}, {1, 3, 46, 558}, {1, 4, 942, 74}, {31, 0, 238, 58}};
    for (const auto& gate : gates) {
        const auto& links = Root->GetSceneMap(gate.scene)->Links();
        const auto link = std::ranges::find(links, gate.pin, &Maps::MapLink::LocalPinId);
        // Stops the test before link is dereferenced, since the end iterator points to no link.
        ASSERT_NE(link, links.end()) << gate.scene << " pin " << gate.pin;
        // The extra parentheses keep the commas inside the braces from splitting the macro's
        // arguments. The centres are compared exactly, without a tolerance.
        EXPECT_EQ((std::pair{link->CenterX(), link->CenterZ()}), (std::pair{gate.x, gate.z}))
            << gate.scene << " pin " << gate.pin;
    }
    for (const Scenes::SceneInfo& scene : Root->Scenes().Scenes())
        for (const Scenes::SceneLink& link : scene.Links) {
            const Scenes::SceneInfo* remote = Root->Scenes().Find(link.RemoteSceneId);
            ASSERT_NE(remote, nullptr);
            // A way back has to name the same two pins the other way round: a link from pin 3 to
            // pin 0 needs one in the remote scene from pin 0 to pin 3. Another link that merely
            // returns to the scene is not enough.
            EXPECT_TRUE(std::ranges::any_of(remote->Links,
                                            [&](const Scenes::SceneLink& back) {
                                                return back.RemoteSceneId == scene.Id && back.LocalPin == link.RemotePin
                                                       && back.RemotePin == link.LocalPin;
                                            }))
                << scene.Id << " to " << remote->Id;
        }
}

TEST_F(SampleClient, EverybodyHasANameAndAModel)
{
    for (const Tables::NpcRow& npc : Root->Npcs().Rows) {
        EXPECT_FALSE(Texts[npc.NameTextId].empty()) << npc.Id;
        const bool talks = npc.RadarIcon != 0;    // and is marked for those who look for him
        // Works in both directions: an NPC with a radar icon must not have a MONSTER model, and
        // one without an icon must have one.
        EXPECT_EQ(Root->Actors().ObjTypeName(npc.ArtModelId) == "MONSTER", !talks) << npc.Id;
    }
    for (const int32_t profession : {0, 2, 5, 9, 12}) {
        const Tables::PlayerAttribRow* player = Root->PlayerAttribs().Find(profession);
        ASSERT_NE(player, nullptr);
        EXPECT_EQ(Root->Actors().ObjTypeName(player->ArtModelId), "SOLDIER");
        EXPECT_FALSE(Texts[player->NameTextId].empty());
    }
    for (const Scenes::SceneInfo& scene : Root->Scenes().Scenes()) {
        EXPECT_FALSE(Texts[scene.NameTextId].empty()) << scene.Id;
        EXPECT_NE(Root->Sections().Find(scene.ParentSectionId), nullptr) << scene.Id;
        // Checks the objects placed in the map file against the actor catalog, which joins two
        // separate sources.
        for (const Maps::SceneObjectRecord& thing : Root->GetSceneMap(scene.Id)->Units())
            EXPECT_TRUE(Root->Actors().Exists(thing.ActorId)) << thing.ActorId;
    }
}

TEST_F(SampleClient, ItemsStandInTheirTablesAndShops)
{
    const auto items = Items::ItemTables::Load(TablesDir());
    for (const int32_t id : {150001, 411000, 412100, 412103, 450009, 490001, 590208, 659900}) {
        const Items::ItemDef* item = items.FindStrict(id);
        ASSERT_NE(item, nullptr) << id;
        EXPECT_FALSE(Texts[uint32_t(item->NameTextId)].empty()) << id;
        EXPECT_GT(item->Price, 0) << id;
    }
    const auto shops = Items::ShopTable::Load(TablesDir());
    for (const int32_t group : {505, 514})
        EXPECT_FALSE(shops.Group(group).empty()) << group;
    // Goes through all offers, not just the two groups above, so a shop row for an unknown item
    // fails whichever group it is in.
    for (const Items::ShopRow& offer : shops.Rows)
        EXPECT_NE(items.FindStrict(offer.ItemId), nullptr) << offer.ItemId;
}

TEST_F(SampleClient, EveryClassHasSkillsThatWork)
{
    const auto skills = Tables::SkillTables::Load(TablesDir());
    const auto roles = Tables::RoleSkillTable::Load(TablesDir() / Tables::RoleSkillTable::FileName);
    for (const int32_t profession : {0, 2, 5, 9, 12}) {
        EXPECT_FALSE(roles.ForRole(profession).empty());
        for (const Tables::RoleSkillRow* row : roles.ForRole(profession)) {
            // Follows the chain from the role's row at its highest level to the skill unit, its
            // first attack and that attack's first damage. Lower levels and further attacks are
            // not covered.
            const Tables::SkillUnitDef* unit = skills.FindLevel(int32_t(row->SkillId), row->MaxLevel);
            ASSERT_NE(unit, nullptr) << row->SkillId;
            EXPECT_FALSE(Texts[uint32_t(unit->NameId)].empty());
            // An empty list makes at throw, which ends the test as a failure, where [] would read
            // out of bounds.
            const Tables::SkillAttackDef* attack = skills.FindAttack(unit->AttackIds.at(0));
            ASSERT_NE(attack, nullptr);
            EXPECT_NE(skills.FindDamage(attack->Damages.at(0).Id), nullptr);
        }
    }
}

TEST_F(SampleClient, TextsAndQuestsAreThere)
{
    // The letters ç and ı lie outside ASCII, so this also checks the decoding of the text
    // resource.
    EXPECT_EQ(Texts[1002], "Hancı Boran");
    // Lower bounds leave room for more missions and levels, while the step count below is exact.
    EXPECT_GE(Root->Missions().Count(), 10);
    EXPECT_EQ(Root->MissionSteps().StepsFor(Root->Missions().Find(20030)->CueId), 2);
    EXPECT_GE(Root->Experience().MaxLevel(), 60);
}
