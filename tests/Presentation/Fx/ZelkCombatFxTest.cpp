/*
 * Feeds attacks, damage and property events to the combat effects of a played game and checks what
 * appears, where it is and when it goes. Templates load while the game runs, so a test either
 * loads them first or waits until the effect shows up. Events are handed to the handlers directly,
 * and time passes through the played game. The last test turns to shapes on the ground: the
 * target's ring and a patch of changed ground.
 */
#include "Presentation/Fx/ZelkCombatFx.h"

#include "Engine/Core/Scene.h"
#include "Engine/Render/Material.h"
#include "Engine/Render/Mesh.h"
#include "Engine/Render/MeshRenderer.h"
#include "Features/Combat/ZelkCombat.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"
#include "Net/NetEvent.h"
#include "Presentation/Audio/ZelkActorSounds.h"
#include "Presentation/Fx/ZelkFx.h"
#include "Presentation/Fx/ZelkFxAmbient.h"
#include "Presentation/Fx/ZelkHedefHalka.h"
#include "Stage/PlayedGame.h"

#include <gtest/gtest.h>

namespace Zelk::Fx {

using Game::ZelkNpc;

namespace {

struct CombatFx : testing::Test {
    PlayedGame Played;
    // Client, Fx and Npc are read out of Played as they are built, so it has to stay the first
    // member.
    Game::ZelkGameClient& Client = *Played.Client;
    ZelkCombatFx& Fx = *Client.MyNode().Find<ZelkCombatFx>();
    Ref<ZelkNpc> Npc = Client.Npcs.begin()->second->Find<ZelkNpc>();

    void Load(int32_t id)
    {
        // Asks again until the effect is ready, so that a Spawn right after it has something to
        // show.
        Played.Until("effect " + std::to_string(id), [&] { return ZelkFx::Hazir(id); });
    }
};

}

TEST_F(CombatFx, EveryEffectOfTheCatalogShowsParticlesAndEnds)
{
    for (const ZelkFxCatalog::Entry& entry : ZelkFx::Catalog()->entries) {
        Load(entry.id);
        const ZelkFxHeld fx = ZelkFx::Spawn(entry.id, Client.Self->MyNode().WorldPosition(), {}, false, true);
        ASSERT_TRUE(fx.Get()) << entry.name;
        for (const auto& system : fx.Get()->MyNode().All<Engine::ParticleSystem>(true))
            system->AlwaysSimulate = true;
        // The handle is asked anew in each round, as the effect may be gone by then. Particles
        // must show within 3 seconds.
        Played.Until(entry.name, [&] { return fx.Get() && fx.Get()->AliveParticles() > 0; }, 3);
        fx.Stop();
    }
    // The stopped effects get 6.1 seconds to die out; one that still says it is stopping has hung.
    // The ambient effects must have outlived all this.
    Played.Wait(6.1f);
    for (const auto& fx : ZelkFx::Root()->All<ZelkFxEffect>())
        EXPECT_FALSE(fx->Stopping()) << fx->effectName;
    EXPECT_TRUE(ZelkFxAmbient::Current && !ZelkFxAmbient::Current->effects.empty() && ZelkFxAmbient::Current->effects[0]);
}

TEST_F(CombatFx, SwingsBulletsAndHitsAreSeenAndHeard)
{
    // Loaded ahead because the flight below is timed, and a late template would shift it.
    for (const int32_t id : {30134, 12324, 91021, 91002})
        Load(id);
    std::vector<std::string> shown;
    const auto listening = Fx.Spawned.Subscribe(
        [&](const std::string& kind, ZelkFxEffect& fx) { shown.push_back(Base::Format("{0} {1}", kind, fx.effectId)); });
    const auto hit = [&](uint32_t attacker, uint32_t target, int8_t state) {
        Net::DamageEvent damage{.TargetCrid = target};
        damage.Info.AttackerCrid = attacker;
        damage.Info.BeHitState = state;
        Fx.OnNet(damage);
        Audio::ZelkActorSounds::Instance->OnNet(damage);
    };

    Client.Self->PlayAttack(10, Npc->Pos2());
    Played.Wait(0.5f);
    // Of these three just the second is shown: state 0 is no hit, and the last target doesn't
    // exist.
    hit(Client.Self->crid, Npc->crid, 0);
    hit(Client.Self->crid, Npc->crid, 1);
    hit(Client.Self->crid, 0x7FFFFFF0, 1);

    Npc->isMonster = true;
    Npc->SetPos(Client.Self->Pos2() + Engine::Vec2{5, 0});
    Npc->lastAttackUnit = 1480;
    Npc->lastAttackTarget = Client.Self->crid;
    Fx.StartMonsterBullets(*Npc);
    // The bullet is looked at three times: at 0.1 seconds it exists, at 0.55 it is within 1 of the
    // avatar's centre, and at 0.95 it is gone, which leaves the reference empty.
    Played.Wait(0.1f);
    const Ref<Node> bullet = Engine::Scene::Active()->Find("_mermi_npc_1480");
    ASSERT_TRUE(bullet);
    Played.Wait(0.45f);
    EXPECT_LT(Distance(bullet->WorldPosition(), ZelkCombatFx::CenterOf(&Client.Self->MyNode())), 1);
    Played.Wait(0.4f);
    EXPECT_FALSE(bullet);
    hit(Npc->crid, Client.Self->crid, 1);

    EXPECT_EQ(shown, (std::vector<std::string>{"cast 30134", "hit 12324", "monsterFlight 91021", "monsterHit 91002"}));
    EXPECT_EQ(Audio::ZelkActorSounds::Instance->LastBeHitActor, 110u);
}

TEST_F(CombatFx, AScriptsEffectWaitsForItsTemplateAndEndsWithItsSlot)
{
    const auto tell = [&](uint32_t id) {
        // Slots of 4 bytes, where 0xFF throughout means empty. The id goes into the second one,
        // bytes 4 to 7, so telling 0xFFFFFFFF leaves no slot filled.
        std::string slots(64, '\xFF');
        std::memcpy(&slots[4], &id, sizeof id);
        Fx.OnNet(Net::PropUpdateEvent{.Crid = Npc->crid, .Props = {{.Id = 122, .Raw = slots}}});
    };
    Ref<ZelkFxEffect> shield;
    // Not loaded before, on purpose: the event comes first and the effect has to follow when its
    // template is there.
    tell(91031);
    Played.Until("the shield", [&] {
        for (const auto& fx : ZelkFx::Root()->All<ZelkFxEffect>())
            shield = fx->effectId == 91031 ? fx : shield;
        return bool(shield);
    });
    tell(0xFFFFFFFF);
    EXPECT_TRUE(shield->Stopping());
}

TEST_F(CombatFx, TheRingAndPatchesLieOnTheGround)
{
    const Ref<ZelkHedefHalka> ring = ZelkHedefHalka::Instance;
    Npc->gameSide = 2;
    Client.combat->SelectTarget(Npc);
    Played.Wait(0.5f);
    ASSERT_TRUE(ring->Gorunur());
    EXPECT_EQ(ring->KatmanRengi(0), (Color{1, 0, 0}));
    EXPECT_NEAR(ring->KatmanOlcegi(0), 1.367f, 0.02f);
    EXPECT_EQ(ring->KatmanRengi(2).A, 0);
    const Vec3 corner = ring->Tepe(0);
    // The height is taken under the corner itself, not under the NPC, so the ring has to follow a
    // slope.
    EXPECT_NEAR(corner.Y, Client.HeightAt(corner.X, corner.Z) + 0.1f, 0.001f);
    Client.combat->SelectTarget(nullptr);
    Played.Frame();
    EXPECT_FALSE(ring->Gorunur());

    const Ref<Node> root = Node::Create("Root");
    root->SetPosition({10.25f, 0, 20});
    // The ground climbs 1.5 for each unit of X from the root. The first corner at X 8 would lie at
    // 1.5 * (8 - 10.25) = -3.375 and is held at -2.
    const auto patch = ZelkGroundChange::Begin(root, 91101, [](float x, float) { return 1.5f * (x - 10.25f); }, 0);
    const Engine::MeshData& mesh = patch->MyNode().Find<Engine::MeshRenderer>()->Mesh()->Data();
    EXPECT_EQ(patch->Cells, 25);
    EXPECT_EQ(mesh.Vertices.front(), (Vec3{8, -2, 18})) << "held within 2 of the centre";
    // Four vertices belong to a cell, so 12 * 4 is the first corner of the middle one of 25. It
    // lies at X 10, which is 0.25 before the root.
    EXPECT_NEAR(mesh.Uv[12 * 4].X, 0.5f - 0.25f / 4 / 0.4f, 1e-5f) << "the picture is centred on the root, and shrunk";
    Played.Wait(1);
    EXPECT_FALSE(patch);
}

}
