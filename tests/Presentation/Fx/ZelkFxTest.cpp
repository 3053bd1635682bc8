/*
 * Spawns effects from a small catalog, steps the world in short frames and looks at what the pool,
 * the row tables and the tints have done. ZelkFx, its tables and the tints keep their state in
 * statics, so the fixture sets a catalog before each test and takes it away afterwards. Rows
 * written with Put count once ReloadTables has read them. Ends, following and tints are worked out
 * per frame, so a check on them comes after a Wait or a Frame.
 */
#include "Presentation/Fx/ZelkFx.h"

#include "Engine/Assets/Template.h"
#include "Engine/Core/LowMemory.h"
#include "Engine/Core/World.h"
#include "Engine/Render/Material.h"
#include "Engine/Render/Mesh.h"
#include "Engine/Render/MeshRenderer.h"
#include "Presentation/Fx/ZelkCombatFx.h"
#include "Presentation/Fx/ZelkFxCatalog.h"
#include "Presentation/Fx/ZelkFxMobil.h"
#include "Presentation/Fx/ZelkGroundChange.h"
#include "Presentation/Fx/ZelkRenderTint.h"
#include "TestData/AssetFolder.h"

#include <gtest/gtest.h>

namespace Zelk::Fx {

using namespace Engine;

namespace {

/// The effects 1 and 2 share a template, which lasts a second.
struct FxPool : testing::Test, TestData::AssetFolder {
    FxPool()
    {
        const auto pattern = std::make_shared<Template>("Spark", [](Node& root) { root.Add<ZelkFxEffect>()->duration = 1; });
        const auto catalog = std::make_shared<ZelkFxCatalog>();
        for (const int32_t id : {1, 2}) {
            catalog->entries.emplace_back().id = id;
            catalog->entries.back().eskiTemplate = pattern;
        }
        ZelkFx::SetCatalog(catalog);
    }
    ~FxPool() override
    {
        // The roots go before the reload, so the tables are read again without this test's files
        // and nothing of them reaches the next test.
        ZelkFx::SetCatalog(nullptr);
        Assets::SetRoots({});
        ReloadTables();
    }
    static void ReloadTables()
    {
        ZelkFxTables::Reload();
        ZelkRenderTint::Reload();
        ZelkGroundChange::Reload();
    }
    static Ref<ZelkFxEffect> Spawn(int32_t id, bool persistent = false) { return ZelkFx::Spawn(id, {}, {}, false, persistent); }
    static void Wait(float seconds)
    {
        for (float t = 0; t < seconds; t += 0.05f)
            Engine::World::Frame(0.05f);
    }
};

}

TEST_F(FxPool, AFinishedEffectComesAgainAsNewForItsOwnId)
{
    const Ref<ZelkFxEffect> first = ZelkFx::SpawnAt(2, Node::Create("Hand"), nullptr, true, {});
    const ZelkFxHeld held = first;
    // The template lasts 1 second, so a wait of 1.5 passes one end. killAt then ends the effect
    // for good and returns it to the pool, while held still names it.
    first->autoRestart = true;
    Wait(1.5f);
    EXPECT_TRUE(held.Get()) << "its own restart leaves it with its holder";
    first->killAt = 0.1f;
    Wait(0.3f);

    EXPECT_NE(Spawn(1), first);
    const Ref<ZelkFxEffect> again = ZelkFx::Spawn(2, {5, 0, 0}, {});
    ASSERT_EQ(again, first);
    // The handle is out of date by now: its Stop must not reach the new use of the same instance.
    held.Stop();
    Wait(0.3f);
    EXPECT_TRUE(again->Playing() && !again->Stopping() && !again->autoRestart);
    EXPECT_EQ(again->MyNode().WorldPosition().X, 5) << "it follows nobody any more";
}

TEST_F(FxPool, AnEffectStaysAtItsAnchorWhateverMoves)
{
    const Ref<Node> body = Node::Create("Body"), hand = body->AddChild("Hand");
    hand->SetPosition({0, 1, 0});
    const Ref<Node> effect = &ZelkFx::SpawnAt(2, hand, body, true, {0, 0, 2})->MyNode();
    const auto expectAt = [&](const Vec3& place, const char* after) {
        Engine::World::Frame(0.01f);
        EXPECT_LT((effect->WorldPosition() - place).Length(), 1e-4f) << after;
    };
    expectAt({0, 1, 2}, "it began");
    hand->SetPosition({0, 3, 0});
    expectAt({0, 3, 2}, "the anchor moved");
    // The offset {0, 0, 2} turns with the body to {2, 0, 0}; the hand lies on the axis of the turn
    // and stays at {0, 3, 0}.
    body->SetRotation(Quat::Euler(0, 90, 0));
    expectAt({2, 3, 0}, "only what it faces with turned");
    effect->SetPosition({7, 7, 7});
    expectAt({2, 3, 0}, "somebody else moved it");
}

TEST_F(FxPool, OnlyEffectsThatPlayHoldAPlaceAndSixAreKept)
{
    std::vector<Ref<ZelkFxEffect>> all;
    while (const Ref<ZelkFxEffect> fx = Spawn(1))
        all.push_back(fx);
    ASSERT_EQ(int32_t(all.size()), ZelkFx::MaxActive());
    EXPECT_TRUE(Spawn(1, /*persistent*/ true));
    // One stopped and one inactive effect free two places, so of the three spawns the third fails.
    all[0]->StopImmediate();
    all[1]->MyNode().SetActive(false);
    EXPECT_TRUE(Spawn(1) && Spawn(1) && !Spawn(1));
    Wait(1.5f);
    EXPECT_EQ(ZelkFx::Root()->ChildCount(), 6u);
    // An id that the catalog lacks gives no effect, yet counts as Hazir and is noted in
    // MissingIds.
    EXPECT_TRUE(!Spawn(3) && ZelkFx::Hazir(3) && ZelkFx::MissingIds.contains(3));
}

TEST_F(FxPool, WhatWasFetchedGoesWhenMemoryRunsLow)
{
    const auto fetched = std::make_shared<Template>("Spark", [](Node&) {});
    const auto catalog = std::make_shared<ZelkFxCatalog>();
    catalog->entries.emplace_back().fetched = fetched;
    ZelkFx::SetCatalog(catalog);
    Application::MemoryRunsLow.Raise();
    // The catalog itself is still held here, so the count can only fall to 1 if its entry lets go
    // of the template.
    EXPECT_EQ(fetched.use_count(), 1);
}

TEST_F(FxPool, PhonesGetFewerParticlesButNeverNone)
{
    const Ref<Node> effect = Node::Create("Effect");
    for (const int most : {4084, 10, 2})
        effect->AddChild("Part")->Add<ParticleSystem>()->EditSettings().MaxParticles = most;
    const Ref<Node> copy = effect->Clone();
    // The three systems ask for 4096 together, so 1024 gives a factor of 0.25: 4084 becomes 1021,
    // 10 becomes 2, and 2 would become 0 but is kept at 1.
    ZelkFxMobil::ForTests(1024);
    EXPECT_EQ(ZelkFxMobil::Uygula(effect), 0.25f);
    EXPECT_EQ(ZelkFxMobil::Uygula(copy), 0.25f);
    ZelkFxMobil::ForTests({});
    std::vector<int> left;
    for (const auto& system : effect->All<ParticleSystem>())
        left.push_back(system->Settings().MaxParticles);
    EXPECT_EQ(left, (std::vector{1021, 2, 1}));
    EXPECT_EQ(&copy->FindBelow<ParticleSystem>()->Settings(), &effect->FindBelow<ParticleSystem>()->Settings())
        << "a battle would wait for the memory of a thousand of them";
}

TEST_F(FxPool, ADamagedRowLosesOnlyItself)
{
    // Three rows are damaged: the x in place of a number, unit 8's time without its @, and bullet
    // 4 cut short.
    Put("Zelk/durum_efekt.txt", "3\tx\t-\t5\tbody\tBip01\t0\t0\n3\t2\t-\t6\tbody\tBip01\t0\t0\n");
    Put("Zelk/npc_mermi.txt", "U\t7\t3,4\t3@0.2,4@0.45\nU\t8\t3\t3\nB\t3\t1\t1\t9\t20\tHead\nB\t4\t1\n"
                              "H\t3\t9\t-\tNeck\t0\t-\t0\nH\t3\t2\t-\tChest\t0\t-\t0\nF\t4\t1\t-\t-\t0\t-\t0\n");
    ReloadTables();
    EXPECT_EQ(Log.size(), 3u);
    EXPECT_EQ(ZelkFxTables::State(3)->at(0).effectId, 6);
    EXPECT_EQ(ZelkFxTables::UnitBulletTimes(7)->at(1).fraction, 0.45f);
    EXPECT_FALSE(ZelkFxTables::UnitBullets(8) || ZelkFxTables::GetBullet(4));
    int32_t id;
    std::string bone;
    // Unit 7 fires bullet 3, whose hits name effect 9 at the Neck and then 2 at the Chest; the
    // catalog holds 1 and 2.
    EXPECT_TRUE(ZelkCombatFx::MonsterBulletHit(7, id, bone));
    EXPECT_EQ(std::pair(id, bone), std::pair(2, std::string("Chest"))) << "the first that the catalog has";
}

TEST_F(FxPool, TheNewestTintShowsOnTheBodyAndLeavesNothingBehind)
{
    // The second column decides the mixing: row 5 with 0 multiplies, so grey 0.5 under red gives
    // {0.5, 0, 0}, while row 6 with 1 puts its green in place of the grey.
    Put("Zelk/efekt_render.txt", "5\t0\t0\t0:FF0000\t0\t-\n6\t1\t0\t0:00FF00\t0\t-\n");
    ReloadTables();
    const auto grey = std::make_shared<Material>(nullptr);
    grey->SetColor("_BaseColor", {0.5f, 0.5f, 0.5f});
    const Ref<Node> unit = Node::Create("Unit");
    const auto body = MeshRenderer::Create("Body", Mesh::Cube(), grey, unit);
    const auto horse = MeshRenderer::Create("Body", Mesh::Cube(), grey, unit->AddChild("Binek_1"));

    const int32_t lasting = ZelkRenderTint::Begin(unit, 5, 0);
    // A length of 0 lasts until End; this one is over after 0.5 seconds, and the older tint shows
    // again.
    ZelkRenderTint::Begin(unit, 6, 0.5f);
    Wait(0.2f);
    EXPECT_EQ(body->Block().Color("_BaseColor"), (Color{0, 1, 0}));
    EXPECT_TRUE(horse->Block().Empty());
    Wait(0.5f);
    EXPECT_EQ(body->Block().Color("_BaseColor"), (Color{0.5f, 0, 0}));
    for (const float alpha : {0.75f, 0.5f}) {    // as a corpse that fades
        grey->SetColor("_BaseColor", {0.5f, 0.5f, 0.5f, alpha});
        Wait(0.05f);
        EXPECT_EQ(body->Block().Color("_BaseColor"), (Color{0.5f, 0, 0, alpha}));
    }
    const auto sleeve = MeshRenderer::Create("Sleeve", Mesh::Cube(), grey, body->MyNode().AddChild("Arm"));
    const auto saddle = MeshRenderer::Create("Saddle", Mesh::Cube(), grey, &horse->MyNode());
    Wait(0.05f);
    EXPECT_EQ(sleeve->Block().Color("_BaseColor"), body->Block().Color("_BaseColor")) << "it has joined the body since";
    EXPECT_TRUE(saddle->Block().Empty());
    ZelkRenderTint::End(unit, lasting);
    Wait(0.1f);
    EXPECT_TRUE(body->Block().Empty() && sleeve->Block().Empty());
}

}
