/*
 * Injects position corrections for a made-up player and a made-up monster, and checks that neither
 * is moved while the place is kept in client->SelfAttackPos. After that it goes through what
 * removes a kept place: being the combat target, being the selected player, and leaving the world.
 * The parts build on each other, since each removal needs the entry left by an earlier correction.
 * Frames pass after the injections before results are read.
 */
#include "Features/Combat/ZelkCombat.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"
#include "SelfTests/Scenario.h"

namespace Zelk::SelfTests {

using Base::Format;
using Base::Vec2;

/// Where the server has somebody who stands: it is kept for attacks on him and never moves him.
class MuRectifyTest final : public Scenario {
    enum : uint32_t { PlayerCrid = 960001, MonsterCrid = 960002 };

    Engine::Routine Steps() override;
    void Rectify(uint32_t crid, Vec2 place) const
    {
        constexpr uint16_t rectify = 11;
        Inject(Net::ObjPosEvent{.Crid = crid, .X = place.X, .Z = place.Y, .Nucl = rectify});
    }
    bool Keeps(uint32_t crid) const { return client->SelfAttackPos.contains(crid); }
};

namespace {

const Scenario::Entry<MuRectifyTest> muRectifyTest(
    {.Switch = "-zelkMuRectifyTest", .Kind = ScenarioKind::Hosted, .Host = "-zelkW5Offline", .Order = 12, .Label = "sv49: "});

// The tolerance is far below the shifts injected: from 100, 100 to 104, 103 is a distance of 5, so
// a real move can't be missed.
bool StandsAt(Vec2 a, Vec2 b) { return (a - b).Length() < 0.01f; }

}

Engine::Routine MuRectifyTest::Steps()
{
    const auto player = Engine::Node::Create("SahteOyuncuMU")->Add<Game::ZelkAvatar>();
    player->crid = PlayerCrid;
    player->Place(100, 100, 0);
    client->Others[PlayerCrid] = player;
    const auto monster = Engine::Node::Create("SahteCanavarMU")->Add<Game::ZelkNpc>();
    monster->crid = MonsterCrid;
    monster->isMonster = true;
    monster->MyNode().SetPosition({120, 0, 120});
    client->Npcs[MonsterCrid] = &monster->MyNode();
    co_await Frames(1);

    const Vec2 playerWas = player->Pos2(), monsterWas = monster->Pos2();
    // The counter shows that both events were handled; without it, events that never arrived would
    // also look like units that didn't move.
    const int32_t count = client->MuRectifyCount;
    Rectify(PlayerCrid, {104, 103});
    Rectify(MonsterCrid, {125, 124});
    co_await Frames(2);
    Check(client->MuRectifyCount == count + 2 && StandsAt(player->Pos2(), playerWas) && StandsAt(monster->Pos2(), monsterWas),
          Format("MURECTIFY oyuncuyu / canavarı taşımadı (oyuncu {0}, canavar {1})", player->Pos2().X, monster->Pos2().X));
    // Keeps is asked before the lookup, so the entry is read only when it exists.
    Check(Keeps(PlayerCrid) && StandsAt(client->SelfAttackPos[PlayerCrid], {104, 103}) && Keeps(MonsterCrid),
          "seçili değil + duruyor → saldırı konumu olarak saklandı (PositionRectify)");

    const auto& combat = client->combat;
    // Without a combat module the steps still run, and the check below fails instead of crashing.
    if (combat)
        combat->SetTarget(monster);
    // The monster still has its entry from the first correction. Now that it is the target, a new
    // correction must delete that entry and not replace it.
    Rectify(MonsterCrid, {126, 126});
    co_await Frames(1);
    Check(combat && !Keeps(MonsterCrid),
          Format("seçili birim (savaş hedefi) → saklanan konum silindi (−1) (savaş modülü {0})", bool(combat)));
    client->SelectedPlayerCrid = PlayerCrid;
    Rectify(PlayerCrid, {105, 105});
    co_await Frames(1);
    Check(!Keeps(PlayerCrid) && StandsAt(player->Pos2(), playerWas), "seçili oyuncu → saklanan konum silindi, yine taşınmadı");

    // Stores the place once more, because the removal below would prove nothing without an entry
    // to delete.
    client->SelectedPlayerCrid = 0;
    Rectify(PlayerCrid, {106, 106});
    co_await Frames(1);
    Check(Keeps(PlayerCrid), "seçim kalkınca konum yeniden saklandı");
    Inject(Net::ObjRemovedEvent{.Crid = PlayerCrid});
    co_await Frames(1);
    Check(!Keeps(PlayerCrid), "birim kaldırılınca saklanan konum silindi");
    if (combat)
        combat->SetTarget({});
}

}
