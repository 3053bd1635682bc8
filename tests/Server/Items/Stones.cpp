/*
 * Stores the player's position in a stone and takes him back there later. OnStone serves two
 * requests, for a stone with one place and for one with several, by viewing both as a span. Every
 * path sends one answer, whose Para2 stays 0 on failure; the journey itself comes after it.
 */
#include "Server/Core/Area.h"
#include "Server/Items/Bag.h"

/// Stones that remember places.
namespace Server {

using namespace Zelk::Protocol::Game;

namespace {

/// A column each for scene, x and z.
std::string Columns(std::span<const ItemTransferPos> places)
{
    std::string scenes, xs, zs;
    for (const ItemTransferPos& place : places) {
        scenes += ArchiveExtensions::Pack(uint32_t(place.Phy));
        xs += ArchiveExtensions::Pack(place.X);
        zs += ArchiveExtensions::Pack(place.Z);
    }
    return scenes + xs + zs;
}

void OnStone(Player& player, const HPackMessage& request)
{
    enum : uint16_t { Remember = 1 };
    enum : uint16_t { Remembered = 0, Travelled = 1 };
    const bool many = request.Cmd == FmiCmd::FMI_CTOS_ER_ITEM_MUL_TRANSPORT, remember = request.Para1 == Remember;
    const uint16_t slot = many ? request.Para2 : 0;
    SPackMessage answer{many ? FmiCmd::FMI_STOC_ITEM_MUL_TRANSPORT_RET : FmiCmd::FMI_STOC_ITEM_TRANSPORT_RET,
                        remember ? Remembered : Travelled, 0, slot};
    // Para2 is still 0 here, so these early returns report a failure. Kinds 619000 to 619999 count
    // as stones, and the slot must be checked before it indexes the places below.
    Item* const stone = Bag::Find(player.Who, ArchiveReader(request.Data).U32());
    if (!stone || stone->ExcelId / 1000 != 619 || slot >= Item::MulTransferPosMax || player.Dead)
        return player.Send(answer);
    // A stone with one place becomes a span of length 1, for which slot is 0.
    const std::span<ItemTransferPos> places =
        many ? std::span<ItemTransferPos>(stone->MulTransfer) : std::span(&stone->Transfer, 1);
    ItemTransferPos& place = places[slot];
    // When remembering, the scene he stands in is checked; when travelling, the stored one.
    const int32_t scene = remember ? player.Scene : place.Phy;
    if (std::ranges::none_of(player.World.Rows.Gates, [&](const Gate& gate) { return gate.From.Scene == scene; }))
        return player.Send(answer);    // nobody would get out of there again
    if (remember) {
        // The casts drop the fraction: x 236.7 is remembered as 236.
        place = {.Grp = 0, .Phy = player.Scene, .X = int16_t(player.X), .Z = int16_t(player.Z)};
        Bag::Show(player, *stone);
        answer.Data = Columns(places);
    }
    answer.Para2 = player.World.Rows.StartOf(place.Phy).has_value();
    player.Send(answer);
    if (!remember && answer.Para2)
        player.GoTo(place.Phy, place.X, place.Z);
}

// Using the stone needs nothing done here: remembering and travelling arrive as requests of their
// own.
void OpensItsWindow(Player&) {}

const Area stones("Stones",
                  {.Requests = {{FmiCmd::FMI_CTOS_ER_ITEM_TRANSPORT, OnStone}, {FmiCmd::FMI_CTOS_ER_ITEM_MUL_TRANSPORT, OnStone}},
                   .ItemUses = {{619001, OpensItsWindow}, {619002, OpensItsWindow}}});

}

}
