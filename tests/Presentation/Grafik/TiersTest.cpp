/*
 * Covers how a tier is named, chosen, stored and changed, and what must come back when it changes.
 * Some tests call the tier, phone scale, material and prop functions directly, while others run a
 * played game and switch the tier through the settings, as a player would. In the game tests an
 * imported material is put on a tree first, the scene is announced as loaded, and a wait gives the
 * upgrade time to happen. Only then does a switch to another tier have something to undo.
 */
#include "Base/Files.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Core/Application.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/MeshRenderer.h"
#include "Game/Camera/ZelkCameraAlpha.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Settings/ZelkSettings.h"
#include "Game/Units/ZelkAvatar.h"
#include "Presentation/Grafik/ZelkGrafik.h"
#include "Presentation/Grafik/ZelkMalzeme.h"
#include "Presentation/Grafik/ZelkMobilKalite.h"
#include "Presentation/Grafik/ZelkPropDegisim.h"
#include "Stage/PlayedGame.h"

#include <gtest/gtest.h>

namespace Zelk::Grafik {

using namespace Engine;
namespace ZelkSettings = Settings::ZelkSettings;

namespace {

// Goes by the ending of the material's name, so renaming upgraded materials would break the count.
// A renderer without a material is not counted.
size_t Upgraded(const std::vector<Ref<Renderer>>& renderers)
{
    return size_t(std::ranges::count_if(
        renderers, [](const Ref<Renderer>& each) { return each->Material() && each->Material()->Name.ends_with("_zelk"); }));
}

// Gives the first match, or null if the map has none. The callers use the result at once, so the
// played map must contain such a tree.
Ref<Map::ZelkMapObject> ATree()
{
    for (const auto& prop : FindAll<Map::ZelkMapObject>())
        if (prop->model == "Cam1")
            return prop;
    return nullptr;
}

}

TEST(Tiers, AreNamedByWordOrNumber)
{
    // Numbers are held within 0 to 3, words are matched without regard to case or outer spaces,
    // and anything else gives -1.
    for (const auto& [text, index] : {std::pair{"7", 3}, {"-2", 0}, {" YUKSEK ", 2}, {"orta", 1}, {"en iyi", -1}, {"", -1}})
        EXPECT_EQ(ZelkGrafik::IndexOf(text), index) << text;
    EXPECT_EQ(ZelkGrafik::Label(0), "Düşük");
    EXPECT_EQ(ZelkGrafik::Label(-1), "Ultra");
}

TEST(Tiers, APhoneDrawsFewerPixels)
{
    // In tier 0 the edges 1080 and 720 both come down to 540, by 0.5 and 0.75. For 2160 that would
    // take 0.25, but the scale stops at 0.5. An edge of 0 leaves the scale at 1.
    for (const auto& [tier, edge, scale] :
         {std::tuple{0, 1080, 0.5f}, {1, 1080, 0.83f}, {2, 1080, 1}, {0, 720, 0.75f}, {2, 720, 1}, {0, 2160, 0.5f}, {0, 0, 1}})
        EXPECT_EQ(ZelkMobilKalite::Hesapla(tier, edge, 1).renderScale, scale) << tier << " " << edge;
    // A forced scale is held within 0.3 to 1 and rounded to two places, with halves going to the
    // even digit: 0.625 becomes 0.62 and 0.875 becomes 0.88. NAN is ignored, which leaves the
    // tier's own 0.5.
    for (const auto& [forced, scale] : {std::pair{0.1f, 0.3f}, {2, 1}, {0.625f, 0.62f}, {0.875f, 0.88f}, {NAN, 0.5f}})
        EXPECT_EQ(ZelkMobilKalite::Hesapla(0, 1080, 1, forced).renderScale, scale) << forced;
    EXPECT_EQ(ZelkMobilKalite::Hesapla(1, 1080, 1.5f, {}, -5).ToString(),
              "ölçek 0.83, gölge 30 m, çizim 400 m, LOD 0.8, kare sınırı 30, derinlik dokusu kademe");
}

TEST(Tiers, WhatWasSeenThroughMeanwhileFollowsToo)
{
    PlayedGame game({.Arguments = {"-zelkGrafik", "yuksek"}});
    const Ref<Node> tree = &ATree()->MyNode();
    const auto renderer = tree->Find<Renderer>();
    renderer->SetMaterial(std::make_shared<Material>(Shader::Find(ZelkMalzeme::GltfPbr)));
    ZelkGrafik::OnSceneLoaded(&tree->Scene());
    game.Wait(1.5f);
    ASSERT_EQ(Upgraded({renderer}), 1u);

    Game::ZelkCameraAlpha faded;
    // The fade must begin after the upgrade and end after the tier change. Only then could
    // clearing it bring back an upgraded material that the lower tier has already given up.
    faded.Apply({tree}, 0.3f);
    ZelkSettings::Set(ZelkGrafik::SettingKey, 0);
    game.Wait(1.5f);
    faded.Clear();
    EXPECT_EQ(Upgraded({renderer}), 0u);
}

TEST(Tiers, ThereAndBackLeavesNothingBehind)
{
    PlayedGame game({.Arguments = {"-zelkGrafik", "yuksek"}});
    const auto imported = ATree()->MyNode().Find<Renderer>();    // the sample's own trees need no upgrade
    imported->SetMaterial(std::make_shared<Material>(Shader::Find(ZelkMalzeme::GltfPbr)));
    ZelkGrafik::OnSceneLoaded(&imported->MyNode().Scene());
    game.Wait(1.5f);
    ZelkSettings::SetShadowLevel(0);
    // Taken in the high tier and after the shadow level was set, as the values that the way back
    // has to reach.
    const float far = Camera::Main()->Far, reach = Quality::Active().ShadowDistance;
    const std::vector<Ref<Renderer>> tree{imported}, self = game.Client->Self->MyNode().All<Renderer>();
    const auto bark = tree.at(0)->Material();
    ASSERT_GT(Upgraded(tree), 0u);

    ZelkSettings::Set(ZelkGrafik::SettingKey, 0);
    game.Wait(1.5f);
    EXPECT_EQ(Upgraded(tree), 0u);
    // The player's own figure stays upgraded even in the lowest tier, unlike the tree.
    EXPECT_GT(Upgraded(self), 0u);
    EXPECT_EQ(Camera::Main()->Far, std::min(far, 300.0f));
    EXPECT_EQ(Volume::InForce(), nullptr);
    EXPECT_EQ(Quality::Active().Shadows, Quality::Shadows::None);

    ZelkSettings::Set(ZelkGrafik::SettingKey, 2);
    // There is no wait here, so the way back must be complete as soon as Set returns. The
    // comparison is by pointer: the same material has to return, not an equal one.
    EXPECT_EQ(tree[0]->Material(), bark);
    EXPECT_EQ(Camera::Main()->Far, far);
    EXPECT_EQ(Quality::Active().ShadowDistance, reach);
    EXPECT_EQ(Quality::Active().Shadows, Quality::Shadows::None);
    EXPECT_NE(Volume::InForce(), nullptr);
}

TEST(Tiers, AMachinesFirstTierHoldsUntilThePlayerChooses)
{
    // Settings go to a temporary folder, so the test neither reads nor changes a real options
    // file.
    const Base::Files::TemporaryFolder player;
    ZelkSettings::SetFilePath((player.At() / "GameOption.cfg").string());
    const auto before = Application::Arguments();
    // With both arguments given, the first decides this run (1) and the second is what gets stored
    // (0).
    Application::SetArguments({"-zelkGrafik", "orta", "-zelkGrafikIlk", "dusuk"});
    EXPECT_EQ(ZelkGrafik::InitialTier(), 1);
    EXPECT_EQ(ZelkSettings::GetInt(ZelkGrafik::SettingKey), 0) << "the one that he asked for is for this time alone";
    // A new file has no stored tier, so the case of a first start can be played again.
    ZelkSettings::SetFilePath((player.At() / "Another.cfg").string());
    Application::SetArguments({"-zelkGrafikIlk", "dusuk"});
    EXPECT_EQ(ZelkGrafik::InitialTier(), 0);
    EXPECT_EQ(ZelkSettings::GetInt(ZelkGrafik::SettingKey), 0);
    EXPECT_EQ(ZelkSettings::GetRaw("r_ShadowLevel"), std::nullopt) << "shadows are the player's own choice";
    EXPECT_FALSE(ZelkSettings::Dirty) << "he has changed nothing yet";
    ZelkSettings::Set(ZelkGrafik::SettingKey, 2);
    EXPECT_EQ(ZelkGrafik::InitialTier(), 2);
    // Arguments and file path belong to the whole process and would otherwise reach the tests that
    // follow.
    Application::SetArguments(before);
    ZelkSettings::SetFilePath({});
}

TEST(Tiers, AnUpgradeGoesWithItsSource)
{
    auto source = std::make_shared<Material>(Shader::Find(ZelkMalzeme::GltfPbr));
    source->SetFloat("roughnessFactor", 0.25f);
    auto unit = ZelkMalzeme::Get(source, ZelkMalzeme::Kind::Unit, "a");
    ASSERT_TRUE(unit);
    // Smoothness is one minus roughness: 1 - 0.25 = 0.75.
    EXPECT_EQ(unit->Float("_Smoothness"), 0.75f);
    EXPECT_FALSE(unit->Keyword("_NORMALMAP") || unit->Keyword("_EMISSION"));
    // An upgraded material is not upgraded a second time: Get returns null for it.
    EXPECT_FALSE(ZelkMalzeme::Get(unit, ZelkMalzeme::Kind::Unit, "a"));

    // Gives up the test's own hold on the source, so from here on only the upgrade can keep it
    // alive.
    const std::weak_ptr<Material> watched = std::exchange(source, nullptr);
    ZelkMalzeme::ReleaseUnused();
    EXPECT_FALSE(watched.expired());    // the way back must stay open
    unit = nullptr;
    ZelkMalzeme::ReleaseUnused();
    EXPECT_TRUE(watched.expired());
}

TEST(Tiers, AFinerPropTakesTheOldOnesHeightAndGivesItsPlaceBack)
{
    PlayedGame game;
    // The pattern must take the tree's model Cam1 despite the capitals, yet not CamSong, so the
    // star does not stand for just any letters.
    const ZelkPropTablosu table{{{.orijinal = "CAM*", .yeni = Assets::Load<Template>("World/Plants/Kaya1"), .enDusukKademe = 2}}};
    ASSERT_TRUE(table.satirlar[0].yeni);
    EXPECT_FALSE(table.Find("CamSong"));
    Node& tree = ATree()->MyNode();
    const auto own = tree.All<Renderer>();
    // Measured over all the tree's renderers before the swap, because the finer prop is scaled to
    // this height.
    Bounds was = own.at(0)->WorldBounds();
    for (const auto& each : own)
        was.Include(each->WorldBounds());
    // Already disabled before the swap. The way back must enable only what the swap itself had
    // switched off, so this one has to stay hidden.
    const auto neverShown = tree.AddChild("Yedek")->AddDisabled<MeshRenderer>();

    ZelkPropDegisim::Apply(&tree.Scene(), 2, &table);
    const Ref<Node> fine = tree.FindChild(ZelkPropDegisim::Tag);
    ASSERT_TRUE(fine);
    EXPECT_NEAR(fine->FindBelow<Renderer>()->WorldBounds().Size().Y, was.Size().Y, 0.1f);
    EXPECT_FALSE(own[0]->Enabled());

    // Tier 1 is below the row's lowest tier of 2, so the finer prop is removed. The reference to
    // its node then tests as false.
    ZelkPropDegisim::Apply(&tree.Scene(), 1, &table);
    EXPECT_FALSE(fine);
    EXPECT_TRUE(own[0]->Enabled());
    EXPECT_FALSE(neverShown->Enabled());
}

}
