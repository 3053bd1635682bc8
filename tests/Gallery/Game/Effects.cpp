/*
 * Spawns a set of effects in a grid before the player and stops time while they play, so the
 * picture catches them at a chosen age. Both pages share Show and differ in their ids and in how
 * long the effects run.
 */
#include "Engine/Core/Time.h"
#include "Engine/Render/Camera.h"
#include "Features/Combat/ZelkCombat.h"
#include "Gallery/GamePage.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Presentation/Fx/ZelkFx.h"
#include "Presentation/Fx/ZelkRenderTint.h"

using namespace Zelk;
using namespace Zelk::Fx;

namespace {

/// In rows of five before the player, who is frozen and has a neighbour as the target.
void Show(PlayedGame& game, const std::vector<int32_t>& ids, float seconds)
{
    // All effects are ready before the first is spawned, so they start together and loading does
    // not eat into their time.
    for (const int32_t id : ids)
        game.Until("the effect", [&] { return ZelkFx::Hazir(id); });
    Game::ZelkGameClient& client = *game.Client;
    const Ref<Node> self = &client.Self->MyNode();
    // Only the camera's yaw is taken, so the grid stays level however far the camera tilts.
    const Engine::Quat view = Engine::Quat::Euler(0, ZelkFxEffect::GameCamera()->MyNode().WorldRotation().Yaw(), 0);
    // Borrows the first NPC of the client, so at least one has to be there.
    const auto npc = client.Npcs.begin()->second->Find<Game::ZelkNpc>();
    const Vec3 beside = self->WorldPosition() + view * Vec3{3, 0, -1};
    npc->SetPos({beside.X, beside.Z});
    client.combat->SelectTarget(npc);
    ZelkRenderTint::Begin(self, 21137, 0);
    game.Wait(0.5f);
    // Columns are 3.4 apart and centred, from -6.8 to 6.8; rows lie 2 and 7 ahead. Effect 7, for
    // example, stands at x 2 * 3.4 - 6.8 = 0 in the second row.
    for (size_t i = 0; i < ids.size(); i++)
        ZelkFx::Spawn(ids[i], self->WorldPosition() + view * Vec3{float(i % 5) * 3.4f - 6.8f, 0.6f, float(2 + i / 5 * 5)}, view);
    game.Wait(seconds);
    // Stops the clock after the wait, so the effects keep the age they have reached.
    Engine::Time::SetScale(0);
}

// Blows are caught after an eighth of a second, the lasting effects below after 0.9.
const Gallery::GamePage blows("game-effects-blows", [](PlayedGame& game) {
    Show(game, {12324, 55118, 30134, 81404, 55465, 71047, 91011, 10038, 110077, 85367}, 0.125f);
});
const Gallery::GamePage lasting("game-effects-lasting", [](PlayedGame& game) {
    Show(game, {41508, 13128, 13129, 91031, 30350, 63194, 80209, 40348, 91103}, 0.9f);
});

}
