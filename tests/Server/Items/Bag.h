#pragma once

#include "Base/Event.h"
#include "Protocol/Game/World/EquipmentInfo.h"
#include "Server/Core/Player.h"

/// What a player carries and wears. Whatever changes something here tells the player too.
namespace Server::Bag {

constexpr int32_t Width = 8, OpenCells = 48;

Item* At(Character& who, int32_t panel, int32_t x, int32_t y);    // null for an empty place
Item* Find(Character& who, uint32_t erid);
std::vector<Item> In(const Character& who, int32_t panel);
int32_t Count(const Character& who, uint32_t excelId);    // in the bag

Item New(const Catalog& rows, uint32_t excelId);                        // as it leaves the workshop; it lies nowhere yet
bool Add(Player& player, Item item);                                    // such a one; false without room, as the next
bool Receive(Player& player, Item item);                                // this very one, from another player
bool Stow(Player& player, Item& item);                                  // from another panel into the bag
bool PutBack(Player& player, uint32_t erid);                            // as Stow, but stacks of its kind are filled up first
int32_t Give(Player& player, uint32_t excelId, int32_t count);          // how many found room
bool HasRoom(const Player& player, uint32_t excelId, int32_t count);    // for all of them
bool GiveAll(Player& player, uint32_t excelId, int32_t count);          // or nothing, without the room
int32_t Take(Player& player, uint32_t excelId, int32_t count);          // how many were there
Zelk::Base::Event<Player&, uint32_t>& Uses();    // of a thing that has no effect of its own; he still has it
void Remove(Player& player, const Item& item, int32_t count, uint16_t reason);
void NothingHappens(const Player& player);    // tells him so, when he uses a thing in the wrong place
void SayFull(const Player& player);
void Show(Player& player, const Item& item);
void Pay(Player& player, int64_t bound);    // what is bound to the character; may be negative
void PayFree(Player& player, int64_t free);
bool CanSpend(const Player& player, int64_t copper);
bool Spend(Player& player, int64_t copper, uint32_t kind = 0);    // bound money first; false: he hasn't got so much, and keeps it

using Equipment =
    std::array<std::optional<Zelk::Protocol::Game::EquipmentInfo>, Zelk::Protocol::Game::SoldierInitData::EquipmentSlots>;
Equipment Worn(const Catalog& rows, const Character& who);
Equipment Shown(const Player& player);                       // as he looks: in a costume instead of armour, if he wants that
void ShowChange(Player& player, const Equipment& before);    // to all who see him

namespace Reason {
enum : uint16_t { Used = 0, Sold = 1, Other = 0xFFFF };
}

}
