#include "Server/Trade/Privileges.h"

#include "Base/DateTime.h"
#include "GameData/Tables/VipPetTables.h"
#include "Protocol/Game/Items/VipMessages.h"
#include "Server/Core/Area.h"
#include "Server/Items/Bag.h"
#include "Server/Trade/Depot.h"

namespace Server {

using namespace Zelk::Protocol::Game;

namespace {

constexpr uint32_t CardItem = 650901, PetItem = 650911, MonthMinutes = 30 * 24 * 60;

struct Standing {
    int32_t Level = VipLevel::Normal;
    VipCardStateMsg Cards;
    std::vector<VipPetInfo> Pets;
};

Standing& Of(Player& player) { return player.Who.More.Get<Standing>(); }

void SetLevel(Player& player, int32_t level)
{
    player.Send(VipMessages::Level(Of(player).Level = level));
    player.Send(VipMessages::EndTime(uint64_t(Zelk::Base::DateTime::UtcNow().AddMinutes(MonthMinutes).UnixSeconds())));
}

void OnEntered(Player& player)
{
    VipCardInfo cards;
    cards.Flags.fill(1 << VipFun::AnywhereOpenDepot | 1 << VipFun::BuyPrice | 1 << VipFun::SellPrice);
    cards.Price = {300, 600, 900};
    player.Send(cards.ToSPack());
    player.Send(Of(player).Cards.ToSPack());
    player.Send(VipPetMessages::All(Of(player).Pets));
    if (Of(player).Level != VipLevel::Normal)
        SetLevel(player, Of(player).Level);
}

void OnCard(Player& player, const HPackMessage& request)
{
    const bool granted = Of(player).Cards.OwnCard != 0 && request.Para1 == VipFun::AnywhereOpenDepot;
    player.Send(
        VipMessages::CardResult(granted ? VipCardResult::GetOk : VipCardResult::GetFail, NoPara, NoPara, {request.Para1}));
    if (granted)
        Depot::Open(player);
}

uint16_t Serve(Player& player, VipPetInfo& pet, int32_t function)
{
    const auto info = Zelk::GameData::Tables::VipPetTables::Load(player.World.Rows.Root / "erdata" / "Data").InfoOrZero(function);
    if (std::ranges::count(pet.Used, function) > 0)
        return VipPetReturn::GetAlready;
    if (info.FunType == VipPetFun::GetMoney)
        Bag::Pay(player, info.GetMoney);
    else if (info.FunType != VipPetFun::GetItem || !Bag::GiveAll(player, uint32_t(info.ItemId), info.ItemCount))
        return info.FunType == VipPetFun::GetItem ? VipPetReturn::GetBagFull : VipPetReturn::GetFail;
    pet.Used.push_back(function);
    return VipPetReturn::GetOk;
}

void OnPet(Player& player, const HPackMessage& request)
{
    const auto wanted = VipPetRequest::Parse(request);
    if (!wanted || Of(player).Pets.empty())
        return;
    VipPetInfo& pet = Of(player).Pets[0];
    switch (wanted->Fun) {
    case VipPetFun::Delete: Of(player).Pets.clear(); return player.Send(VipPetMessages::Result(VipPetReturn::DeleteOk));
    case VipPetFun::Show:
    case VipPetFun::NoShow: pet.IsShow = wanted->Fun == VipPetFun::Show; break;
    case VipPetFun::AddFood:
        pet.Food++;
        player.Send(VipPetMessages::Result(VipPetReturn::EatOk));
        break;
    default: player.Send(VipPetMessages::Result(Serve(player, pet, wanted->InfoId)));
    }
    player.Send(VipPetMessages::One(VipPetInfoKind::OnePet, pet));
}

void OnPetCommand(Player& player, const GmWords& words)
{
    if (words.Text(0) == "clear")
        player.Send(VipPetMessages::All(Of(player).Pets = {}));
    else if (words.Text(0) != "switch")
        Privileges::Use(player, PetItem);
}

const Area
    privileges("Privileges",
               {.Requests = {{FmiCmd::FMI_CTOS_ER_VIPCAED_OPERATE, OnCard}, {FmiCmd::FMI_CTOS_ER_VIPPET_OPERATE, OnPet}},
                .GmCommands = {{".vip", [](Player& p, const GmWords& w) { SetLevel(p, w.Int(w.Count() - 1, VipLevel::Max)); }},
                               {".vippet", OnPetCommand}},
                .Entered = OnEntered});

}

int32_t Privileges::LevelOf(Player& player) { return Of(player).Level; }

bool Privileges::Use(Player& player, uint32_t excelId)
{
    Standing& standing = Of(player);
    if (excelId == CardItem) {
        standing.Cards.OwnCard |= 1 << VipCardType::Tian;
        standing.Cards.Minutes[VipCardType::Tian] += MonthMinutes;
        player.Send(VipMessages::CardResult(VipCardResult::BuyCardSuccess, NoPara, NoPara,
                                            {VipCardType::Tian, int32_t(standing.Cards.Minutes[VipCardType::Tian])}));
        SetLevel(player, std::max(standing.Level, 3));
    } else if (excelId == PetItem) {
        standing.Pets = {{{}, 1, int32_t(PetItem), 1, 0, 10, 0, {}}};
        player.Send(VipPetMessages::One(VipPetInfoKind::PetAdded, standing.Pets[0]));
    }
    return excelId == CardItem || excelId == PetItem;
}

}
