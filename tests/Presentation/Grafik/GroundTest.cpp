/*
 * Puts a small terrain through the code that dresses the ground: ZelkCim sows grass from the layer
 * weights, and ZelkZemin chooses picture sets for layers and materials and strews pebbles and
 * decals. Layers, sets and scenes find each other by name, which is why the test pictures are
 * single pixels with a name. The terrain is 256 units wide with 256 weights a side, so an index
 * into weights or tufts is also a place on the ground.
 */
#include "Engine/Assets/Assets.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/World.h"
#include "Engine/Physics/TerrainCollider.h"
#include "Engine/Render/MeshRenderer.h"
#include "Engine/Render/RenderScene.h"
#include "Game/Map/ZelkWalkGrid.h"
#include "Presentation/Grafik/ZelkCim.h"
#include "Presentation/Grafik/ZelkZemin.h"
#include "Presentation/Grafik/ZelkZeminCizici.h"

#include <gtest/gtest.h>
#include <unistd.h>

namespace Zelk::Grafik {

using namespace Engine;
using Set = ZelkZeminTablosu::Set;

namespace {

std::shared_ptr<Texture> Named(std::string name)
{
    const auto texture = std::make_shared<Texture>(Picture(1, 1));
    texture->Name = std::move(name);
    return texture;
}

Set HeldSet(std::string name)
{
    Set set;
    set.doku = std::move(name);
    set.normal = Named("normals"), set.maske = Named("mask");
    return set;
}

/// A level meadow of 256 by 256, and a road through it from x = 100 to 110.
class Ground : public testing::Test {
protected:
    static constexpr int Side = 256;

    Ground()
    {
        // Members are made before this body runs, in the order of their declaration, so Meadow,
        // Land and Data further down are ready; Land needs Meadow before it.
        Scene::SetActive(Meadow);
        Picture weights(Side, Side, {255, 0, 0, 0});
        for (int z = 0; z < Side; z++)
            for (int x = 100; x < 110; x++)
                weights.At(x, z) = {0, 255, 0, 0};
        std::vector<TerrainData::Layer> layers(2);
        layers[0].Diffuse = Named("ova_CAO"), layers[1].Diffuse = Named("yol");
        Data->SetLayers(layers);
        Data->SetWeights(weights);
        Land->SetData(Data);
        Profile.cimKalip = Assets::Load<Template>("World/Plants/Cim");
        Table.setler = {HeldSet("yol")};
        Table.setler[0].yol = true;
        Table.cakillar = {Assets::Load<Template>("World/Plants/Cakil")};
        // The tier outlives a test, and one below leaves it at 3, so each starts again from 2.
        ZelkZemin::Uygula(2);
    }
    ~Ground() override
    {
        Application::SetArguments(_arguments);
        Engine::World::Reset();
    }

    int Tufts(int x, int z) const { return Land->Data()->DetailCounts(0).at(size_t(x + z * Side)); }
    Ref<Node> Dressing() const { return Meadow->Find(ZelkZemin::KokAd); }

    /// The pebbles that a camera there is given.
    static std::vector<Vec3> PebblesSeen(const Vec3& from, enum Camera::Kind kind = Camera::Kind::Game)
    {
        const auto camera = Node::Create("Camera")->AddDisabled<Camera>();
        camera->Kind = kind;
        camera->FieldOfView = 170;
        camera->MyNode().SetPosition(from);
        camera->MyNode().SetRotation(Quat::Euler(90, 0, 0));
        camera->Render();
        std::vector<Vec3> places;
        // Taking the list out leaves an empty one behind, so the next picture isn't counted
        // together with this one.
        for (const RenderScene::Crowd& crowd : std::exchange(RenderScene::Get().Crowds, {}))
            for (const Matrix& place : crowd.Kept)
                places.push_back(place.Position);
        return places;
    }

    const Ref<Scene> Meadow = Scene::Create("Ova_1");
    const Ref<Terrain> Land = Meadow->AddRoot("Harita")->Add<Terrain>();
    const std::shared_ptr<TerrainData> Data = std::make_shared<TerrainData>(Vec3{Side, 10, Side}, 33);
    ZelkCevreProfili Profile;
    ZelkZeminTablosu Table;

private:
    const std::vector<std::string> _arguments = Application::Arguments();
};

}

TEST_F(Ground, GrassFollowsItsLayersAndSparesWaterAndHoles)
{
    Picture weights = Data->Weights();
    // Grass weights of 88, 153 and 230 out of 255 are about 0.35, 0.6 and 0.9, and give 0, 3 and 6
    // tufts; 6 is also what the full weight gives.
    weights.At(1, 0) = {88, 167, 0, 0}, weights.At(2, 0) = {153, 102, 0, 0}, weights.At(3, 0) = {230, 25, 0, 0};
    Data->SetWeights(weights);
    // The holes are a grid of 2 by 2, so the last entry is the quarter from 128 up on both axes,
    // where 200, 200 lies. Byte 4 of the walk grid below is the cell 4, 0.
    Data->SetHoles(2, {false, false, false, true});
    const auto grid = Land->MyNode().Add<Map::ZelkWalkGrid>();
    grid->width = Side;
    grid->walkBytes = std::make_shared<Assets::ByteFile>();
    grid->walkBytes->Bytes.assign(Side * Side, Map::ZelkWalkGrid::Walk);
    grid->walkBytes->Bytes[4] = Map::ZelkWalkGrid::Sail;
    // An empty fragment would fit every layer name and sow the road at 105, 9 too. The cao is
    // found in ova_CAO whatever the case.
    Profile.cimKatmanlari = "cao, ";    // the blank is no fragment

    ZelkCim::Apply(Meadow, Land, &Profile, 1, 80);
    for (const auto& [x, z, tufts] :
         {std::tuple{1, 0, 0}, {2, 0, 3}, {3, 0, 6}, {4, 0, 0}, {105, 9, 0}, {200, 200, 0}, {200, 9, 6}})
        EXPECT_EQ(Tufts(x, z), tufts) << x << " " << z;
}

TEST_F(Ground, GrassIsBuiltOnceAndGivenBack)
{
    const auto collider = Land->MyNode().Add<TerrainCollider>();
    ZelkCim::Apply(Meadow, Land, &Profile, 1.4f, 80);
    const std::weak_ptr copy = Land->Data();
    EXPECT_EQ(Land->DetailDensity, 1);
    ZelkCim::Apply(Meadow, Land, &Profile, 0.5f, 40);
    // A rebuilt copy would have let the first one go and lock() would give null, so equality shows
    // that the second call kept it.
    EXPECT_EQ(Land->Data(), copy.lock());
    EXPECT_EQ(collider->Data, Land->Data());
    EXPECT_EQ(Land->DetailDistance, 40);
    EXPECT_TRUE(Data->Details().empty());

    ZelkCim::Apply(Meadow, Land, &Profile, 0, 0);
    EXPECT_EQ(Land->Data(), Data);
    EXPECT_EQ(collider->Data, Data);
    EXPECT_TRUE(copy.expired());
}

TEST_F(Ground, ASetIsChosenByVariantThenMapThenOrder)
{
    Table.setler = {HeldSet("tas"), HeldSet("TAS"), HeldSet("tas"), HeldSet("tas")};
    Table.setler[0].varsayilan = false, Table.setler[0].varyant = "eski";
    Table.setler[3].haritalar = {"ova_1"};
    // Without a variant the set made for the map wins over the general ones, and of those the
    // first. A flag without a value is ignored, as are pieces like =x and tas; blanks and case
    // don't matter. Of two flags the last counts, and as no set has the variant yok, nothing is
    // found, not even a default.
    const struct {
        std::vector<std::string> Arguments;
        const char* Scene;
        int Found;
    } cases[] = {{{}, "Dag", 1},
                 {{}, "Ova_1", 3},
                 {{"-zelkZeminVaryant"}, "Dag", 1},
                 {{"-zelkZeminVaryant", "=x;tas;; Tas = ESKI "}, "Ova_1", 0},
                 {{"-zelkZeminVaryant", "tas=eski", "-zelkZeminVaryant", "tas=yok"}, "Ova_1", -1}};
    for (const auto& each : cases) {
        Application::SetArguments(each.Arguments);
        EXPECT_EQ(Table.Bul("tas", each.Scene), each.Found < 0 ? nullptr : &Table.setler[size_t(each.Found)]) << &each - cases;
    }
}

TEST_F(Ground, ASetThatComesLateIsPutOnUnlessTheShadingWasTakenOff)
{
    Table.setler.emplace_back().doku = "ova_cao";
    Icerik::ZelkIcerik::Init();
    for (const auto& [pictures, staysOn] : {std::pair{"World/Ground/kar", true}, {"World/Ground/kaya", false}}) {
        Table.setler[1].normalRef.Key = std::string(pictures) + "_normal";
        Table.setler[1].maskeRef.Key = std::string(pictures) + "_maske";
        ZelkZemin::Arazi(Land, true, &Table);
        // One number per layer: the set for ova_cao has no pictures yet and stays 0, while the
        // road's set is ready and gives 1. That one has no renk, so the layer's own picture is
        // used.
        EXPECT_EQ(Land->Block().Vector("_ZelkZVar"), (Vec4{0, 1, 0, 0}));
        EXPECT_EQ(Land->Block().Texture("_ZelkZRenk1"), Data->Layers()[1].Diffuse);
        if (!staysOn)
            ZelkZemin::Arazi(Land, false, &Table);
        // Frames without time are run until the pictures have arrived; the sleep of a millisecond
        // gives them at least ten seconds before the assert gives up.
        for (int frame = 0; frame < 10000 && !Table.setler[1].Hazir(); frame++)
            Engine::World::Frame(0), usleep(1000);
        ASSERT_TRUE(Table.setler[1].Hazir());
        EXPECT_EQ(Land->Block().Vector("_ZelkZVar"), (staysOn ? Vec4{1, 1, 0, 0} : Vec4()));
    }
}

TEST_F(Ground, AMaterialTakesTheSetOfItsPictureWithinTheScope)
{
    Set& set = Table.setler[0];
    set.renk = Named("fine"), set.olcek = 2;
    Table.kapsam = {"OVA_1"};
    for (const auto& [shader, scene, takes] :
         {std::tuple{"ZELK/Ortam", "Ova_1", true}, {"ZELK/Ortam", "Dag", false}, {"ZELK/Detay", "Ova_1", false}}) {
        const auto material = std::make_shared<Material>(Shader::Find(shader));
        material->SetColor("_BaseColor", {0.5f, 0.5f, 0.5f, 0.25f});
        material->SetScaleOffset("_BaseMap", {3, 1}, {});
        ZelkZemin::Malzeme(material, Named("yol"), scene, &Table);
        EXPECT_EQ(material->Texture("_BaseMap") == set.renk, takes) << shader << scene;
        // The material's scale of 3 times olcek 2 gives 6. The tint turns white, but its alpha of
        // 0.25 stays.
        EXPECT_EQ(material->Scale("_BaseMap").X, takes ? 6 : 3);
        EXPECT_EQ(material->Vector("_BaseColor"), (takes ? Vec4{1, 1, 1, 0.25f} : Vec4{0.5f, 0.5f, 0.5f, 0.25f}));
    }
}

TEST_F(Ground, PebblesLieBesideTheRoadAndAreOnlyHiddenByTheLowestTier)
{
    Table.bolgeler = {{"ova", {105, 128}, 30, 7}};
    ZelkZemin::Susle(Meadow, Land, &Table);
    const std::vector<Vec3> pebbles = PebblesSeen({105, 30, 128});
    EXPECT_GT(pebbles.size(), 30u);
    for (const Vec3& at : pebbles) {
        // The road's cells run from 100 to 109, centred on 104.5, so its edges lie about 5.5 to
        // either side. The zone reaches 30 around z = 128.
        EXPECT_NEAR(std::abs(at.X - 104.5f), 5.5f, 1.1f);
        EXPECT_NEAR(at.Z, 128, 30.5f);
    }
    // Only the height differs from the picture above: from 71 up the pebbles are too far away to
    // be drawn.
    EXPECT_TRUE(PebblesSeen({105, 71, 128}).empty());
    EXPECT_TRUE(PebblesSeen({105, 30, 128}, Camera::Kind::Preview).empty());

    const Ref<Node> first = Dressing();
    for (const int32_t tier : {0, 3}) {
        ZelkZemin::Uygula(tier);
        ZelkZemin::Susle(Meadow, Land, &Table);
        EXPECT_EQ(Dressing(), first);
        EXPECT_EQ(PebblesSeen({105, 30, 128}).size(), tier ? pebbles.size() : 0);
    }
    first->DestroyNow();
    ZelkZemin::Susle(Meadow, Land, &Table);
    // Strewn anew, they must land in the same places and in the same order.
    EXPECT_EQ(PebblesSeen({105, 30, 128}), pebbles);
}

TEST_F(Ground, AWholeMapIsThinnedOutToItsLimits)
{
    Table.haritaGeneli = true;
    Table.haritaCikartmaSiniri = 200;
    Table.cikartmaShader = "ZELK/Cikartma";
    Table.cikartmalar.resize(1);
    Table.cikartmalar[0].ad = "leke", Table.cikartmalar[0].renk = Named("leke"), Table.cikartmalar[0].icOlasilik = 1;
    ZelkZemin::Susle(Meadow, Land, &Table);

    size_t decals = 0;
    // A chunk can join several decals in one mesh; each is a grid of 9 by 9, which is 81 vertices.
    for (const Ref<MeshRenderer>& chunk : Dressing()->All<MeshRenderer>())
        decals += chunk->Mesh()->Data().Vertices.size() / 81;
    EXPECT_GT(decals, 120u);
    EXPECT_LE(decals, 200u);
    EXPECT_TRUE(Dressing()->FindChild("Cikartma/leke_3_7")) << "nothing was left for the far end";
}

TEST_F(Ground, ADecalFadesAtAStepAndAvoidsRoughGround)
{
    Vec3 middle;
    const auto over = [&](float step) {
        // The nine columns stand at x = -4 to 4. A step at 1.5 lifts three of them, 2, 3 and 4,
        // and no mesh is made; at 2.5 only 3 and 4 are lifted, and they fade out. Vertex 7 is x =
        // 3 in the first row, and vertex 40 = 4 * 9 + 4 is the middle.
        return ZelkZemin::CikartmaMesh({}, 0, 0, 8, 8, 0, [=](float x, float) { return x > step ? 3.0f : 2.0f; }, middle);
    };
    EXPECT_EQ(over(1.5f), nullptr);    // three columns of nine
    const auto mesh = over(2.5f);
    ASSERT_TRUE(mesh);
    EXPECT_EQ(middle, (Vec3{0, 2, 0}));
    EXPECT_EQ(mesh->Data().Colors[6].A, 1);
    EXPECT_EQ(mesh->Data().Colors[7].A, 0);
    EXPECT_GT(mesh->Data().Normals[40].Y, 0.99f);
}

}
