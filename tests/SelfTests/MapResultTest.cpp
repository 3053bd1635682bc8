/*
 * Feeds small hand-built scenes, flat pictures and an awkward name to MapResult and checks the
 * verdict it reaches. Materials fills the renderer count, the list of bad materials and the
 * issues, Pixels adds issues from a picture, and Issue adds one directly. The status follows from
 * what these calls found, and ToJson writes the fields as one line.
 */
#include "SelfTests/Surveys/MapResult.h"

#include "Engine/Core/Scene.h"
#include "Engine/Render/LineRenderer.h"
#include "Engine/Render/Material.h"
#include "Engine/Render/MeshRenderer.h"
#include "Engine/Render/Picture.h"
#include "Engine/Render/Texture.h"
#include "TestData/CleanWorld.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Engine;
using SelfTests::MapResult;
using Texts = std::vector<std::string>;

namespace {

std::shared_ptr<Material> Named(std::string name, std::shared_ptr<Shader> shader = Shader::Find("ZELK/Ortam"))
{
    const auto material = std::make_shared<Material>(std::move(shader));
    material->Name = std::move(name);
    return material;
}

}

TEST(MapResult, TheAuditFindsWhatWouldLookWrong)
{
    const TestData::CleanWorld world;
    const Ref<Scene> scene = Scene::Create("Map");
    // The units hang in a second scene, so the audit reaches them only through its second
    // argument. Five enabled renderers under Props and two under Units make the 7 expected below.
    const Ref<Node> root = scene->AddRoot("Props"), units = Scene::Create("Game")->AddRoot("Units");
    const auto sound = Named("Tas");
    sound->SetTexture("_BaseMap", Texture::White());
    MeshRenderer::Create("Kaya", {}, sound, root)->SetMaterial(nullptr, 1);
    MeshRenderer::Create("Pembe", {}, Named("Bozuk", nullptr), root);
    MeshRenderer::Create("Kutu", {}, Named("ZELK_YerTutucu_1"), root);
    MeshRenderer::Create("Duvar", {}, Named("Duz"), root);
    MeshRenderer::Create("Npc", {}, Named("Duz"), units);
    MeshRenderer::Create("Isaret", {}, Named("Zelk_Isaret"), units);
    // Eight renderers are created, but this one is disabled and must not be counted.
    MeshRenderer::Create("Kapali", {}, Named("Duz"), root)->SetEnabled(false);
    root->AddChild("Ip")->Add<LineRenderer>()->SetMaterial(Named("Duz"));

    MapResult result;
    result.Materials({scene}, units);
    EXPECT_EQ(result.renderers, 7);
    // The entry with the highest count leads, though Kaya was created before it; the single ones
    // keep the order of creation. Three enabled renderers wear the untextured Duz and two are
    // counted, so one of them is exempt, as is Zelk_Isaret.
    EXPECT_EQ(result.badMaterials,
              "Duz (doku yok)×2; Kaya: materyal yok×1; Bozuk [Broken]×1; yer tutucu kutu (harita nesnesinin glb'si yok)×1");
    EXPECT_EQ(result.issues, (Texts{"1 pembe/desteklenmeyen gölgelendirici", "1 materyalsiz yuva", "2 dokusuz materyal",
                                    "1 yer tutucu gri kutu (harita nesnesinin modeli yok)"}));
    EXPECT_EQ(result.status, "SORUNLU");
}

TEST(MapResult, AnEmptyMapIsBrokenUnlessItHasATerrain)
{
    MapResult bare{.terrain = true}, empty;
    bare.Materials({});
    empty.Materials({});
    // A milder issue that comes later must not lift the status from KIRIK to SORUNLU.
    empty.Issue("daha az kötü");
    EXPECT_EQ(bare.status, "TAMAM");
    EXPECT_EQ(bare.notes, "yalnız arazi (haritada nesne kaydı yok)");
    EXPECT_EQ(empty.status, "KIRIK");
}

TEST(MapResult, PinkAndBlackPicturesAreIssues)
{
    // Nearly black is black enough, while a green of 70 already takes a pixel out of the pinks.
    const std::pair<Pixel, Texts> cases[] = {
        {{5, 5, 5}, {"ekran kapkara"}}, {{255, 0, 255}, {"ekranda %100.0 pembe piksel"}}, {{255, 70, 255}, {}}};
    for (const auto& [fill, issues] : cases) {
        MapResult result;
        result.Pixels(Picture(16, 9, fill));
        EXPECT_EQ(result.issues, issues);
    }
}

TEST(MapResult, ItsLineStaysOneLineOfJson)
{
    const std::string line = MapResult{.name = "\"a\\\tb\n", .loadSec = 1.23456f, .walked = 3}.ToJson().Write();
    EXPECT_EQ(line.find('\n'), line.npos);
    EXPECT_NE(line.find(R"("loadSec":1.235,)"), line.npos) << line;
    EXPECT_NE(line.find(R"("groundDy":null,"walks":0,"walked":3,)"), line.npos) << line;
    // The count guards the set of fields: whoever adds or drops one must change it here.
    EXPECT_EQ(Base::Json::Parse(line).Count(), 35u);
    EXPECT_EQ(Base::Json::Parse(line)["name"].Text(), "\"a\\\tb\n");
}
