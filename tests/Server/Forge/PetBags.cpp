// A pet bag is activated, copies the effects of one cimelia, hatches a full batch with them, and is then used up.

#include "Features/Forge/ZelkQianKun.h"
#include "Protocol/Game/Items/JiLianMessages.h"
#include "Server/Core/Area.h"
#include "Server/Forge/Smith.h"
#include "Server/Forge/Stargazer.h"
#include "Server/Items/Bag.h"
#include "Server/Items/WorkPanel.h"

namespace Server {

using namespace Zelk::Protocol::Game;
using PetBag = Zelk::JiLian::ZelkQianKun;
using Zelk::Items::ItemDealFlags;

namespace {

// The copied effects start at this slot of EffectId, while Hire->BkEffect counts the same effects
// from zero. Both Copy and Hatch subtract it, so slot 18 goes with BkEffect[2].
constexpr size_t FirstEffect = 16;

const KeptPanels batch(PetBag::HatchPanel, PetBag::HatchPanel, 30), model(PetBag::CopyPanel, PetBag::CopyPanel, 1);

// What one character has going with a bag. State moves from NoOpen to Open, SetedCopy, HatchStart
// and HatchEnd, and assigning {} takes it back to the start. Erid ties it to the bag item, which
// can disappear while this record stays.
struct OpenBag {
    uint32_t Erid = 0;
    uint8_t State = PetBag::StateNoOpen, Type = PetBag::TypeInvalid;
    uint32_t CopyId = PetBag::NoCopy;
    std::vector<PetBag::Effect> Effects;
};

OpenBag& OpenBagOf(Player& player) { return player.Who.More.Get<OpenBag>(); }
void Send(Player& player, uint16_t op, uint16_t value = NoPara, std::string data = {})
{
    player.Send(JiLianMessages::Return(op, NoPara, value, std::move(data)));
}
// The assignment inside the call stores the new state and sends that same value, so the record and
// the client can't drift apart.
void SetState(Player& player, uint8_t state) { Send(player, PetBag::OpChangeState, OpenBagOf(player).State = state); }

// Also runs when a player enters, to restore the client's view of a bag that was opened earlier.
// With no bag open it sends nothing.
void SendInfo(Player& player)
{
    if (const OpenBag& bag = OpenBagOf(player); bag.State != PetBag::StateNoOpen)
        Send(player, PetBag::OpPetCopyInfo, NoPara, PetBag::InfoBytes(bag.State, bag.Type, bag.CopyId, bag.Effects));
}

void OnActivate(Player& player, const HPackMessage& request)
{
    // The record says a bag is open, but no item has its Erid any more. Unless it is cleared here,
    // the state check below would refuse each later bag.
    if (OpenBag& open = OpenBagOf(player); open.State != PetBag::StateNoOpen && !Bag::Find(player.Who, open.Erid)) {
        open = {};    // he has thrown it away; what lay in it lies in the next one
        Send(player, PetBag::OpDestroyPetBag);
    }
    Item* const item = Bag::Find(player.Who, FeatureWire::Join(request.Para1, request.Para2));
    // Bag ids are consecutive, so FirstBagId gives type 1 and the next id type 2. A missing item
    // gives 0, and the check below must find no hatching places for 0, because item is
    // dereferenced after it.
    const int32_t type = item ? int32_t(item->ExcelId) - PetBag::FirstBagId + 1 : 0;
    if (PetBag::HatchPosNumOf(type) == 0 || OpenBagOf(player).State != PetBag::StateNoOpen)
        return player.Send({FmiCmd::FMI_STOC_ACTIVE_PET_BAG_ITEM, 0, 0, 0});
    item->FunItemActiveFlag |= PetBag::FunPetBag;
    item->DealType |= ItemDealFlags::NoDrop;    // thrown away, it asks about what is in it
    Bag::Show(player, *item);
    // Replaces the whole record, so no copied effects of an earlier bag are left in it.
    OpenBagOf(player) = {item->Erid, PetBag::StateOpen, uint8_t(type), PetBag::NoCopy, {}};
    player.Send({FmiCmd::FMI_STOC_ACTIVE_PET_BAG_ITEM, 1, request.Para1, request.Para2});
    Send(player, PetBag::OpInitPetCopy, uint16_t(type));
}

void Copy(Player& player, OpenBag& bag)
{
    const Item* const item = Bag::At(player.Who, PetBag::CopyPanel, 0, 0);
    if (!item || !item->Hire || !item->Hire->RandAdEffect)
        return;
    // Stops at the first empty slot (-1), so effects behind a gap aren't copied. Index keeps the
    // absolute slot, which lets Hatch write each effect to the same place.
    for (size_t slot = FirstEffect; slot < FirstEffect + PetBag::CopyEffects && item->EffectId[slot] != -1; slot++)
        bag.Effects.push_back(
            {uint16_t(slot), item->EffectId[slot], item->EffectId[slot], item->Hire->BkEffect[slot - FirstEffect]});
    bag.CopyId = item->ExcelId;
    bag.State = PetBag::StateSetedCopy;
    SendInfo(player);
}

void Hatch(Player& player, const OpenBag& bag)
{
    for (Item& item : player.Who.Items) {
        if (item.Panel != PetBag::HatchPanel || !item.Hire)
            continue;
        // One expression writes the value twice: to the backup array, counted from zero, and to
        // the item's effect slot. Later readers of either find the same number.
        for (const PetBag::Effect& effect : bag.Effects)
            item.SetEffect(effect.Index, effect.Id, item.Hire->BkEffect[effect.Index - FirstEffect] = effect.Value, 0, 1);
        item.Hire->RandAdEffect = item.Hire->CopyItem = true;
        Bag::Show(player, item);
    }
    // One answer closes the whole batch, after each item has been shown. The state then becomes
    // HatchEnd, in which only the destroy request is still accepted.
    player.Send(JiLianMessages::RandEffectDone(UINT32_MAX));
    SetState(player, PetBag::StateHatchEnd);
}

void Destroy(Player& player)
{
    // Returning here comes before the record is cleared, so a full bag leaves the pet bag open and
    // the request can be repeated. Items stowed before the failure stay stowed.
    for (Item& item : player.Who.Items)
        if ((item.Panel == PetBag::HatchPanel || item.Panel == PetBag::CopyPanel) && !Bag::Stow(player, item))
            return Bag::SayFull(player);    // it lasts until there is room for all that is in it
    // The exchange clears the record and hands back the old Erid in one step. If the item is
    // already gone, nothing is removed, but the client is still told.
    if (const Item* item = Bag::Find(player.Who, std::exchange(OpenBagOf(player), {}).Erid))
        Bag::Remove(player, *item, 1, Bag::Reason::Other);
    Send(player, PetBag::OpDestroyPetBag);
}

// Hands out a bag, one awakened item locked to this player, and as many plain ones as a junior bag
// has hatching places.
void GiveBags(Player& player)
{
    constexpr uint32_t kind = 495001;
    Stargazer::Teach(player);
    Smith::Give(player, PetBag::FirstBagId);
    Item own = Bag::New(player.World.Rows, 495002);
    Stargazer::Awaken(player, own);
    own.Hire->LockPlayerGid = player.Who.GlobalId;
    own.DealType = ItemDealFlags::NoTrade;
    Bag::Add(player, own);
    Smith::Give(player, kind, PetBag::HatchPosNumOf(PetBag::TypeJunior));
}

const Smith::Craft bagCraft({.Word = "torba", .Name = Stargazer::AskPetBag, .NpcId = Stargazer::Id, .GiveSamples = GiveBags});
const Area petBags("PetBags", {.Requests = {{FmiCmd::FMI_CTOS_ER_ACTIVE_PET_BAG, OnActivate}}, .Entered = SendInfo});

}

// Each step is accepted only in the state that the step before it leaves behind; anything out of
// order is dropped without an answer. Destroying works from every state but NoOpen.
void Stargazer::OnPetBagRequest(Player& player, uint16_t op)
{
    OpenBag& bag = OpenBagOf(player);
    if (op == PetBag::OpCopyInfo && bag.State == PetBag::StateOpen)
        Copy(player, bag);
    else if (op == PetBag::OpSuperHatchBegin && bag.State == PetBag::StateSetedCopy)
        SetState(player, PetBag::StateHatchStart);
    else if (op == JiLianOp::RandEffect && bag.State == PetBag::StateHatchStart)
        Hatch(player, bag);
    else if (op == PetBag::OpDestroyPetBag && bag.State != PetBag::StateNoOpen)
        Destroy(player);
}

}
