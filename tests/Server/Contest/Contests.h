#pragma once

#include "Server/Core/Area.h"
#include "Server/Core/Npc.h"
#include "Server/Core/Player.h"

/// A timer or a game master takes a contest through its stages. Soldiers stand in for the others who would fight in it.
namespace Server::Contests {

constexpr uint8_t ArenaScene = 112, HellArenaScene = 147;
constexpr uint32_t Herald = 30630;    // the NPC at whom all contests begin
constexpr uint32_t Envoy = 649817;    // he signs people up for the battlefield, and leads them there

/// What can be said to him.
namespace Asks {
enum : uint32_t { EnvoysShop = 65314, Arena = 50'130'001, HonourShop, Siege, Occupation, MasterShop, Reward };
}

struct Rival {
    std::string Name;
    uint32_t Id = 0;
    uint8_t Profession = 0;
};
Rival RivalAt(int32_t i);    // always the same one; some hundred differ
std::string GuildNameAt(int32_t i);
uint32_t GuildIdAt(int32_t i);

void FoundGuild(Player& player, const std::string& name);                          // unless he has one
void Later(Player& player, float seconds, std::function<void(Player&)> action);    // unless he has gone
bool IsAlone(const Player& player);                                                // among companions only
SceneStart HomeOf(Player& player);    // to where a contest or a dungeon takes him back: into no other one
void Visit(Player& player, uint8_t scene, int32_t camp, std::optional<SceneStart> at = {});    // else where all come in
int32_t CampOf(const Player& player);                                                          // below 1: he is on no visit
std::optional<SceneStart> EntranceOf(const Player& player);                                    // on a visit: where he came in
void Return(Player& player);                                                                   // to where he was before the visit
void SignUpForArena(Player& player);
bool FightsInArena(Player& player);
bool IsInActivity(Player& player);    // a dungeon or a contest, which he would lose by another one elsewhere

/// An offer of one of the exchange tables.
struct Offer {
    int32_t Item = 0, Price = 0;
};
std::optional<Offer> OfferOf(const Player& player, const char* table, uint32_t id);

std::string TextOf(const GameWorld& world, uint32_t wanted);    // the client's own, which the server fills in

struct Duels {    // a character's matches in the arena
    uint32_t Won = 0, Lost = 0;
};
int32_t& Honour(Player& player);    // won in the arena and on the battlefield
void GainHonour(Player& player, int32_t change);
int32_t& Renown(Player& player);
void SetRenown(Player& player, int32_t value);

/// Makes a choice in a talk out of something that needs no NPC.
template <auto Action>
void Chosen(Player& player, Npc&)
{
    Talks::End(player);
    Action(player);
}

}
