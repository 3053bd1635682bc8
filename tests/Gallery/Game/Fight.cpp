/*
 * Stages moments of fighting: the skill window in both HUDs, a cast that hits, a death, a level
 * gained and a siege. The pages set the scene with chat commands and then wait, either for a fixed
 * time or, for the cast, until damage has been recorded.
 */
#include "Features/Combat/ZelkCombat.h"
#include "Features/Skills/ZelkSkills.h"
#include "Gallery/GamePage.h"
#include "Game/Client/ZelkGameClient.h"
#include "Stage/Siege.h"

using namespace Zelk;
using Gallery::GamePage;
using Gallery::Must;

namespace {

void OpenSkills(PlayedGame& game)
{
    // Skills and money are granted before the key opens the window, so it opens on the finished
    // state.
    game.Command(".skills 12");
    game.Command(".money 123456");
    game.Press(Engine::Key::K);
    game.Wait(4);
}

const GamePage skills("game-fight-skills", OpenSkills, {.Profession = 5, .Level = 20});
const GamePage legacy("game-fight-skills-legacy", OpenSkills, {.Profession = 5, .Level = 20, .LegacyHud = true});

const GamePage cast("game-fight-cast",
                    [](PlayedGame& game) {
                        for (const char* line : {".god", ".skills", ".state 13 30", ".mob 12001 3"})
                            game.Command(line);
                        game.Wait(0.5f);
                        // The loop has no break: SelectTarget is called for each monster found,
                        // and the last one visited gets the final call.
                        for (const auto& [crid, node] : game.Client->Npcs)
                            if (const auto npc = node->Find<Game::ZelkNpc>(); npc->isMonster)
                                game.Client->combat->SelectTarget(npc);
                        Must(Skills::ZelkSkills::Instance->Use(2));
                        // The moment of the hit is not fixed, so the page polls the damage list
                        // and then waits just 0.2, while the hit is still fresh.
                        game.Until("the hit", [&] { return !game.Client->combat->DamageDealt.empty(); });
                        game.Wait(0.2f);
                    },
                    {.Profession = 5, .Level = 5});

const GamePage dead("game-fight-dead",
                    [](PlayedGame& game) {
                        game.Command(".die");
                        game.Wait(6);
                    },
                    {.Company = true});

const GamePage levelUp("game-fight-level", [](PlayedGame& game) {
    game.Command(".levelup");
    game.Wait(0.6f);
});

const GamePage siege("game-fight-siege", [](PlayedGame& game) {
    StageSiege(game, 300);
    game.Wait(3);
});

}
