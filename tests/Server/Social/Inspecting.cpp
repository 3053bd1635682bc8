/*
 * Answers a player who looks at another one: either with a page of that player's numbers, with a
 * page of what he wears, or with the details of a single worn item. The two pages share one
 * request, whose Data chooses between them, and the item has a request of its own. The handlers
 * keep nothing between requests: each looks the other player up afresh and sends its reply to the
 * one who asked. The Area at the end ties both to their commands.
 */
#include "Features/Items/ZelkItem.h"
#include "GameData/Items/EquipSlots.h"
#include "Protocol/Game/Items/ItemMessages.h"
#include "Protocol/Game/Social/PlayerInfoMessages.h"
#include "Protocol/Game/World/PlayerObjectBuilder.h"
#include "Server/Character/Attributes.h"
#include "Server/Combat/Fighting.h"
#include "Server/Core/Area.h"
#include "Server/Forge/Stargazer.h"
#include "Server/Items/Bag.h"
#include "Server/Social/People.h"

namespace Server {

using namespace Zelk::Protocol::Game;

namespace {

using Zelk::GameData::Items::DressPos;
namespace ZelkPanels = Zelk::Items::ZelkPanels;

OtherPlayerEquip EquipmentOf(const Player& player)
{
    OtherPlayerEquip view{.GlobalId = player.Who.GlobalId};
    const Bag::Equipment worn = Bag::Worn(player.World.Rows, player.Who);
    // The message has its own order of fields, so SlotOfField says which worn position feeds each
    // one. An empty position leaves the field at its default.
    for (size_t field = 0; field < view.Slots.size(); field++)
        if (const auto& item = worn.at(size_t(OtherPlayerEquip::SlotOfField[field])))
            view.Slots[field].Id = item->ExcelId;
    // The mode goes out only together with a costume; without one both fields keep their defaults.
    if (const auto& costume = worn.at(size_t(DressPos::FashionBody))) {
        view.FashionBody = costume->ExcelId;
        view.FashionMode = Stances::ShowsDress(player);
    }
    if (const auto& pet = worn.at(size_t(DressPos::FashionPet)))
        view.FashionPet = pet->ExcelId;
    view.PetNum = uint32_t(Stargazer::WornSlots(player));
    // The relic's X picks the field it fills: 0 writes Pet0, 2 writes Pet2. The array holds
    // pointers, so the write lands in the view itself, and at() throws for an X outside 0 to 2.
    for (const Item& relic : Bag::In(player.Who, ZelkPanels::HousecarlEquip))
        *std::array{&view.Pet0, &view.Pet1, &view.Pet2}.at(relic.X) = relic.ExcelId;
    return view;
}

/// The same numbers that he himself is told.
OtherPlayerInfo BasicsOf(Player& player)
{
    const PlayerSpawn own = player.Spawn();
    OtherPlayerInfo info;
    info.Name = player.Who.Name;
    info.CridOrGid = player.Who.GlobalId;
    info.Work = uint8_t(player.Who.Profession);
    info.Level = own.Level;
    info.Str = own.Str;
    info.Con = own.Con;
    info.Dex = own.Dex;
    info.Wisdom = own.Wisdom;
    info.HpMax = own.MaxHP;
    info.MpMax = own.MaxMP;
    info.PAtk = own.Patk;
    info.PAtkUp = own.PatkUp;
    info.PDef = own.Pdef;
    info.MAtk = own.Matk;
    info.MAtkUp = own.MatkUp;
    info.MDef = own.Mdef;
    info.Hit = own.RateHit;
    info.Hide = own.RateDog;
    // The one number that is computed here and not copied out of the spawn.
    info.FightAbility = Attributes::Power(player);
    return info;
}

void OnInspection(Player& player, const HPackMessage& request)
{
    enum : uint16_t { Basics = 0, Equipment = 1 };
    const auto query = OtherPlayerQuery::Parse(request);
    // An unreadable query or an unknown page gets no reply at all, unlike an unknown player, who
    // gets an error.
    if (!query || query->Data > Equipment)
        return;
    const auto answer = [&](const auto& page) {
        player.Send(PlayerInfoMessages::State(query->Panel, query->IdType, query->Data, page));
    };
    // The query names its target either by GlobalId or by Crid, so the same number can mean
    // different players; ByGlobalId decides which of the two is compared.
    for (Player* const other : player.World.Players())
        if (query->Id == (query->ByGlobalId() ? other->Who.GlobalId : other->Crid))
            return query->Data == Basics ? answer(BasicsOf(*other)) : answer(EquipmentOf(*other));
    player.Send(PlayerInfoMessages::StateError(query->Panel, query->Id));
}

void OnItemQuery(Player& player, const HPackMessage& request)
{
    const auto query = OtherItemQuery::Parse(request);
    // Items in other panels are not shown to others: for those the chain of nulls below ends
    // without a reply, as it does for an absent player or an empty cell.
    const bool isWorn = query && (query->Panel == UiPanel::Equipment1 || query->Panel == ZelkPanels::HousecarlEquip);
    Player* const other = isWorn ? People::Here(player.World, query->GlobalId) : nullptr;
    if (const Item* const item = other ? Bag::At(other->Who, query->Panel, query->X, query->Y) : nullptr)
        player.Send(PlayerInfoMessages::OtherItem(*query, *item));
}

const Area inspecting("Inspecting", {.Requests = {{FmiCmd::FMI_CTOS_GET_OTHERPLAYER_STATE, OnInspection},
                                                  {FmiCmd::FMI_CTOS_ER_GET_OTHER_PLAYER_ITEM, OnItemQuery}}});

}

}
