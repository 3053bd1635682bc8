/*
 * Compares the server's tables with what the client shows: a model for each kind, no two names
 * with one look in the starting scene, the size of monsters and the way a tunnel faces. Tables are
 * read inside OnServer, which fills the test's own variables; the client's side is examined
 * afterwards.
 */
#include "Game/Units/ZelkNpcCatalog.h"
#include "Server/Core/Npc.h"
#include "Server/Core/Player.h"
#include "UI/Quests/QuestGame.h"

#include <gtest/gtest.h>

#include <map>

namespace Zelk::UI {

using namespace QuestGame;

/// The people, beasts and things that the server's tables tell of, as a player meets them.
TEST(People, EverybodyHasAModelAndNeighboursDiffer)
{
    PlayedGame game;
    std::map<uint32_t, std::vector<std::string>> models, neighbours;
    game.OnServer([&](Server::Player& player) {
        for (const auto& [_, kind] : player.World.Rows.Kinds)
            models[kind.ActorId].push_back(kind.Name);
        // Unlike the models above, taken from all kinds in the tables, this gathers only those who
        // stand in the player's scene. Two names under one ActorId mean two neighbours who look
        // alike.
        for (const Server::Npc* const npc : player.World.All<Server::Npc>())
            if (npc->Scene == player.Scene)
                neighbours[npc->What.ActorId].push_back(npc->What.Name);
    });
    // Set to the full number before the first request, so it reaches 0 only when each model has
    // reported, whether at once or later. The callbacks refer to this variable, and the wait below
    // keeps it alive for them.
    size_t loading = models.size();
    for (const auto& [model, names] : models) {
        const Game::ZelkNpcCatalog::Entry* const looks = Game::ZelkNpcCatalog::Instance()->Find(model);
        ASSERT_TRUE(looks) << names.front() << ": " << model;
        looks->LoadModel([&, who = names.front()](const auto& loaded) {
            EXPECT_TRUE(loaded) << who << " has no model";
            loading--;
        });
    }
    game.Until("all models", [&] { return loading == 0; });
    EXPECT_GE(neighbours.size(), 12u);
    for (const auto& [model, names] : neighbours)
        EXPECT_EQ(names.size(), 1u) << names.front() << " and " << names.back() << " look the same";
}

TEST(People, AreAsLargeAsTheTablesSay)
{
    PlayedGame game;
    for (const auto& [kind, size] : {std::pair{12001u, 1.25f}, {20049u, 1.6f}}) {    // a wolf, a boss
        game.Command(Base::Format(".mob {0} 1 0 238 106", kind));
        const Game::ZelkNpc* found = nullptr;
        game.Until("the monster", [&] {
            // Kind alone is not enough: the monster may be listed before its model is there, so
            // both are awaited before the scale is read.
            for (const auto& [crid, node] : game.Client->Npcs)
                if (const auto npc = game.Client->FindNpc(crid); npc && npc->excelId == kind && npc->hasModel)
                    found = npc.Get();
            return found != nullptr;
        });
        EXPECT_FLOAT_EQ(found->MyNode().Scale().Y, size) << kind;
    }
}

TEST(People, ATunnelIsTalkedToAndStaysWhereItIs)
{
    constexpr uint32_t tunnel = 30912;
    PlayedGame game;
    game.Command(".goto 1 920 758");
    game.Until("the town", [&] { return game.Client->Self && game.Client->Phase == Net::NetPhase::InWorld; });
    // The player stands to the east of the arrival point and on the tunnel's flank, so a tunnel
    // that turned towards its visitor would no longer look along negative Z. The second of waiting
    // leaves time for such a turn.
    TalkTo(game, tunnel, 924, 758);    // from the side
    game.Wait(1);
    const auto npc = game.Client->FindNpc(game.Client->DialogNpcCrid);
    EXPECT_LT(npc->MyNode().Forward().Z, -0.99f) << "it still opens to the south";
}

}
