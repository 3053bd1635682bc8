#include "Protocol/Game/Social/PlayerInfoMessages.h"
#include "Server/Core/Area.h"
#include "Server/Items/Bag.h"

namespace Server {

using namespace Zelk::Protocol::Game;

namespace {

OtherPlayerEquip EquipmentOf(const Player& player)
{
    OtherPlayerEquip view{.GlobalId = player.Who.GlobalId};
    const Bag::Equipment worn = Bag::Worn(player.World.Rows, player.Who);
    for (size_t field = 0; field < view.Slots.size(); field++)
        if (const auto& item = worn.at(size_t(OtherPlayerEquip::SlotOfField[field])))
            view.Slots[field].Id = item->ExcelId;
    return view;
}

/// What a player wears, for the portrait in a private chat. The other pages are not built yet.
void OnQuery(Player& player, const HPackMessage& request)
{
    constexpr uint16_t ChatPanel = 163;
    const auto query = OtherPlayerQuery::Parse(request);
    if (!query || query->Panel != ChatPanel)
        return;
    for (const Player* const other : player.World.Players())
        if (query->Id == (query->ByGlobalId() ? other->Who.GlobalId : other->Crid))
            return player.Send(PlayerInfoMessages::State(query->Panel, query->IdType, query->Data, EquipmentOf(*other)));
    player.Send(PlayerInfoMessages::StateError(query->Panel, query->Id));
}

const Area inspecting("Inspecting", {.Requests = {{FmiCmd::FMI_CTOS_GET_OTHERPLAYER_STATE, OnQuery}}});

}

}
