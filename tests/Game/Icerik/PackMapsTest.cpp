/*
 * Packs two small maps from a temporary folder, serves the bundles and loads one map through the
 * catalog, to show that each asset lands in the right bundle and that shared ones are fetched
 * once.
 */
#include "TestData/PackMaps.h"

#include "TestData/ContentServer.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Engine;
using namespace Zelk::Icerik;

namespace {
class PackMapsTest : public testing::Test, public TestData::ContentServer {};
}

TEST_F(PackMapsTest, APackedMapComesWithAllThatItIsMadeOf)
{
    const Base::Files::TemporaryFolder source;
    for (const auto& [name, text] :
         std::map<std::string, std::string>{{"Scenes/31.scene", "node Ev { node Duvar Ev/duvar }, node Kule Ev/kule"},
                                            {"Scenes/32.scene", "node Kule Ev/kule"},
                                            {"Ev/duvar.template", "MeshRenderer { materials [World/Ground/tas] }"},
                                            {"Ev/kule.template", "node Fener { Light { range 3 } }"},
                                            {"Ev/kulebe.template", "node Unused"},
                                            {"World/Ground/tas.material", "queue 2450"}})
        Base::Files::Write(source.At() / name, text);
    const std::vector<std::string> roots = Assets::Roots();
    const TestData::ContentPackage package = TestData::PackMaps(source.At(), ZelkIcerik::UzakOnek, {"31", "32"});
    // Puts back the roots that were set before packing, so the loads below don't depend on what
    // packing did to them.
    Assets::SetRoots(roots);

    std::string names;
    for (const auto& file : package.Bundles()) {
        // Cuts the name at its last underscore, which leaves the stable part, such as harita_31.
        names += file.Name.substr(0, file.Name.rfind('_')) + " ";
        Serve(file);
    }
    // Ev/kule is used by both maps and goes to ortak, while the ground material is reached through
    // Ev/duvar from map 31 alone and goes to zemin_31.
    EXPECT_EQ(names, "harita_31 harita_32 ortak zemin_31 ");
    Put("Zelk/icerik.catalog", package.Catalog());
    ZelkIcerik::Reset();

    Ref<Scene> scene;
    Finish(ZelkIcerik::LoadMapScene("31", [&](Ref<Scene> loaded) { scene = loaded; }));
    ASSERT_TRUE(scene) << Log.back();
    EXPECT_TRUE(scene->Find("Duvar") && scene->Find("Fener"));
    Finish(ZelkIcerik::PreloadLabel(ZelkIcerik::MapLabel("31"), {}, {}));
    // The two are Ev/duvar and Ev/kule. Ev/kulebe, which no map mentions, isn't counted although
    // its name begins like Ev/kule.
    EXPECT_EQ(Logged("ön yükleme h:31: 2 varlık"), 1);
    EXPECT_EQ(Logged("ön yükleme z:31: 1 varlık"), 1);
    EXPECT_EQ(ZelkIcerik::Failed, 0);
    // Map 32 needs harita_32 and ortak, but ortak came with map 31, so one bundle is left.
    EXPECT_EQ(ZelkIcerik::Planla({"32"}).Paketler.size(), 1u);
}
