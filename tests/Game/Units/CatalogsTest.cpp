/*
 * Checks how the catalogs of classes, NPCs and world models choose among their entries, and what
 * they answer when an entry, a model or the whole file is missing. A test writes its assets first
 * and asks afterwards, since a catalog is kept once it has been read. Forget() clears these caches
 * before and after, or one test would see the entries of another. Duplicates are not settled
 * alike: classes take the first entry of a number, world models the last.
 */
#include "Game/Units/ZelkClassCatalog.h"
#include "Game/Units/ZelkNpcCatalog.h"
#include "Game/Units/ZelkWorldModels.h"
#include "TestData/AssetFolder.h"
#include "TestData/Until.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Game;

namespace {

/// The catalogs as a test writes them.
class Catalogs : public TestData::AssetFolder, public testing::Test {
public:
    Catalogs() { Forget(); }
    ~Catalogs() override { Forget(); }

private:
    static void Forget()
    {
        Icerik::ZelkIcerik::Reset();
        ZelkClassCatalog::ResetCache();
        ZelkNpcCatalog::ResetCache();
        ZelkWorldModels::ResetCache();
    }
};

TEST_F(Catalogs, AClassIsTheFirstEntryOfItsNumber)
{
    Put("Zelk/ClassCatalog.asset", R"(entries [
        { profession 0, playable true, figure NanZhanShi, attackUnits [500, 501] }
        { profession 3, figure first }
        { profession 3, playable true, figure second }
    ])");
    EXPECT_EQ(*ZelkClassCatalog::FigureOf(3), "first");
    EXPECT_FALSE(ZelkClassCatalog::Get(1));
    // Playable() goes through the entries and not the numbers, so it has "second", which a lookup
    // of 3 does not give.
    ASSERT_EQ(ZelkClassCatalog::Playable().size(), 2u);
    EXPECT_EQ(ZelkClassCatalog::Playable()[1]->figure, "second");
    EXPECT_EQ(ZelkClassCatalog::IndexOfUnitIn(ZelkClassCatalog::Get(0), 501), 1);
    EXPECT_EQ(ZelkClassCatalog::IndexOfUnitIn(ZelkClassCatalog::Get(0), 7), -1);
    EXPECT_EQ(ZelkClassCatalog::IndexOfUnitIn(nullptr, 500), -1);
    // Neither 7 nor 8 has an entry here, so the answer does not come from the catalog.
    EXPECT_EQ(ZelkClassCatalog::SexOf(7), 1);
    EXPECT_EQ(ZelkClassCatalog::SexOf(8), 0);
}

TEST_F(Catalogs, WorldModelsWithoutAModelAreNotThere)
{
    Put("Zelk/WorldModels.asset", R"(entries [
        { kind itembox, id 77 }
        { kind itembox, id 78, templateRef "World/Chest", height 0.6 }
        { kind itembox, id 78, templateRef "World/Sack", height 0.8 }
        { kind stallHox, id 78, templateRef "World/Stall" }
    ])");
    const ZelkWorldModels& models = *ZelkWorldModels::Instance();
    EXPECT_FALSE(models.ItemBox(77));
    EXPECT_FLOAT_EQ(models.ItemBox(78)->height, 0.8f);
    EXPECT_EQ(models.Stall(78)->templateRef.Key, "World/Stall");
    // Upper and lower case matter in a kind: the entries say "itembox".
    EXPECT_FALSE(models.Find("ItemBox", 78));
}

TEST_F(Catalogs, MissingOnesAreMissing)
{
    EXPECT_FALSE(ZelkNpcCatalog::Instance());
    EXPECT_FALSE(ZelkClassCatalog::Get(0));
    // The lookups by class have to cope with a catalog that is not there, and give nothing.
    EXPECT_TRUE(ZelkClassCatalog::Playable().empty());
    EXPECT_FALSE(ZelkWorldModels::Instance());
}

TEST_F(Catalogs, AModelFromTheContentIsThereOnceItIsLoaded)
{
    Put("Zelk/NpcCatalog.asset", R"(entries [
        { artModelId 301, figure wolf }
        { artModelId 301, templateRef "Figures/Wolf", controllerRef "Figures/Wolf" }
        { artModelId 302, eskiTemplate "Figures/Wolf", templateRef "Figures/Boar" }
        { artModelId 303, templateRef "Figures/Nobody" }
    ])");
    Put("Figures/Wolf.template", "node Body");
    Put("Figures/Wolf.controller", "states [{ name Bekle }]");
    const ZelkNpcCatalog& catalog = *ZelkNpcCatalog::Instance();
    EXPECT_FALSE(catalog.Find(300));

    // Of the two entries for 301, the one with a model is found.
    const ZelkNpcCatalog::Entry& wolf = *catalog.Find(301);
    EXPECT_TRUE(wolf.HasModel());
    EXPECT_FALSE(wolf.ModelReady());
    std::shared_ptr<Engine::Template> arrived;
    bool hadController = false;
    // The callback comes when the controller is loaded as well, so whoever receives the model can
    // animate it at once.
    wolf.LoadModel([&](const auto& model) {
        arrived = model;
        hadController = wolf.Controller() != nullptr;
    });
    TestData::Until([&] { return arrived != nullptr; });
    ASSERT_TRUE(arrived);
    EXPECT_TRUE(hadController);
    EXPECT_TRUE(wolf.ModelReady());
    EXPECT_EQ(wolf.Template(), arrived);

    std::shared_ptr<Engine::Template> direct;
    // 302 names two models, and eskiTemplate goes before templateRef; Figures/Boar does not even
    // exist here. As the wolf is loaded already, the callback runs within the call and no Until()
    // is needed.
    catalog.Find(302)->LoadModel([&](const auto& model) { direct = model; });
    EXPECT_EQ(direct, arrived);

    bool isTold = false;
    // A model that cannot be found calls back too, with null, so nobody waits for it forever.
    catalog.Find(303)->LoadModel([&](const auto& model) { isTold = !model; });
    TestData::Until([&] { return isTold; });
    EXPECT_TRUE(isTold);
}

}
