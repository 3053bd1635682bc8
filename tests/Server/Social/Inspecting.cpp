#include "Protocol/Game/Items/ItemMessages.h"
#include "Protocol/Game/Social/PlayerInfoMessages.h"
#include "Server/Character/Attributes.h"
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

/// By level, and by what is worn.
OtherPlayerInfo BasicsOf(const Player& player)
{
    using Attributes::Effect, Attributes::OfEquipment;
    const int32_t level = player.Who.Level;
    OtherPlayerInfo info;
    info.Name = player.Who.Name;
    info.CridOrGid = player.Who.GlobalId;
    info.Work = uint8_t(player.Who.Profession);
    info.Level = uint32_t(level);
    info.Str = info.Con = info.Dex = info.Wisdom = 10 + 2 * level;
    info.Hit = info.Hide = 5 * level;
    info.HpMax = player.MaxHp();
    info.MpMax = player.MaxMp();
    info.PAtk = 4 * float(level) + OfEquipment(player, Effect::Attack);
    info.MAtk = 4 * float(level) + OfEquipment(player, Effect::MagicAttack);
    info.PAtkUp = 1.25f * info.PAtk;
    info.MAtkUp = 1.25f * info.MAtk;
    info.PDef = info.MDef = 2 * float(level) + OfEquipment(player, Effect::Defence);
    info.FightAbility = int32_t(info.HpMax + 5 * (info.PAtk + info.MAtk + info.PDef));
    return info;
}

void OnQuery(Player& player, const HPackMessage& request)
{
    enum : uint16_t { Basics = 0, Equipment = 1 };
    const auto query = OtherPlayerQuery::Parse(request);
    if (!query || query->Data > Equipment)
        return;
    const auto answer = [&](const auto& page) {
        player.Send(PlayerInfoMessages::State(query->Panel, query->IdType, query->Data, page));
    };
    for (const Player* const other : player.World.Players())
        if (query->Id == (query->ByGlobalId() ? other->Who.GlobalId : other->Crid))
            return query->Data == Basics ? answer(BasicsOf(*other)) : answer(EquipmentOf(*other));
    player.Send(PlayerInfoMessages::StateError(query->Panel, query->Id));
}

void OnItemQuery(Player& player, const HPackMessage& request)
{
    const auto query = OtherItemQuery::Parse(request);
    for (Player* const other : player.World.Players())
        if (query && query->GlobalId == other->Who.GlobalId && query->Panel == UiPanel::Equipment1)
            if (const Item* const item = Bag::At(other->Who, query->Panel, query->X, query->Y))
                player.Send(PlayerInfoMessages::OtherItem(*query, *item));
}

const Area inspecting("Inspecting", {.Requests = {{FmiCmd::FMI_CTOS_GET_OTHERPLAYER_STATE, OnQuery},
                                                  {FmiCmd::FMI_CTOS_ER_GET_OTHER_PLAYER_ITEM, OnItemQuery}}});

}

}
