/*
 * Fills an account with three ready-made characters, each with a level of its own, money and four
 * pieces of worn equipment.
 */
#include "Server/Core/Cast.h"

#include "GameData/Items/EquipSlots.h"
#include "Protocol/Game/Items/ItemMessages.h"
#include "Server/Core/GameServer.h"
#include "Server/Items/Bag.h"

namespace Server {

using Zelk::Protocol::Game::Profession;

namespace {

constexpr int32_t AtTheLimit = INT32_MAX;
constexpr uint32_t Money = 1'000'000, FreeMoney = 100'000;
constexpr uint32_t Necklace = 300001, Ring = 310001, Boots = 320001, Cuff = 330001;

struct Role {
    const char* Name;
    Profession Profession;
    int32_t Level;
};

constexpr Role Roles[] = {
    {"Alp", Profession::NanWuJiang, 12}, {"Umay", Profession::NvGongShou, 3}, {"Dede", Profession::NanWuJiang, AtTheLimit}};

void Dress(GameWorld& world, Character& who)
{
    for (const uint32_t id : {Necklace, Ring, Boots, Cuff}) {
        Item item = Bag::New(world.Rows, id);
        item.Erid = world.NewErid();
        item.Panel = uint8_t(Zelk::Protocol::Game::UiPanel::Equipment1);
        // The place within the equipment panel follows from the item's id.
        item.X = uint8_t(Zelk::GameData::Items::EquipSlots::GetDressPos(int32_t(id)));
        who.Items.push_back(item);
    }
}

}

void AddCast(GameServer& server, const std::string& account)
{
    // Slots are filled from the first on, and what they held is replaced. The account has to exist
    // and to have a slot for each role.
    auto slot = server.Accounts.Find(account)->Characters.begin();
    for (const Role& role : Roles) {
        std::unique_ptr<Character>& who = *slot++ = server.World.NewCharacter(role.Name, role.Profession);
        // AtTheLimit is the largest int32_t, so min turns it into the limit of the loaded tables,
        // which is 49 unless they name another.
        who->Level = std::min(role.Level, server.World.Rows.LevelLimit);
        who->Money = Money;
        who->FreeMoney = FreeMoney;
        Dress(server.World, *who);
    }
}

}
