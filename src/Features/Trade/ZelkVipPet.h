/*
 * Declares the VIP pet module: the pets last reported, lookups about them, and the requests a
 * player can make. The static lookups take a pet pointer and accept null, so the result of Pet()
 * can be passed on unchecked. The short requests differ only in the code they give to Op, and what
 * comes of them is told by Result and Changed.
 */
#pragma once

#include "Base/Refusal.h"
#include "Game/Modules/ZelkModule.h"
#include "GameData/Tables/VipPetTables.h"
#include "Protocol/Game/Items/VipMessages.h"

namespace Zelk::Vip {

using GameData::Tables::VipPetFunInfo;
using Protocol::Game::VipPetInfo;

/// The VIP pet, and what it does for the player at its level. A request that isn't refused was sent, not granted.
class ZelkVipPet : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    static const GameData::Tables::VipPetTables& Tables();
    static std::string Source();                                  // what was read
    static int32_t ClientSwitch();                                // -1: absent
    static inline std::optional<int32_t> ClientSwitchOverride;    // by tests
    // Both an absent switch (-1) and one set to 0 hide the button; other values show it.
    static bool ButtonVisible() { return ClientSwitch() != 0 && ClientSwitch() != -1; }

    std::vector<VipPetInfo> Pets;
    int32_t ListMessages = 0, OneMessages = 0, AddMessages = 0;
    int32_t LastReturn = -1, LevelUpPet = -1, LevelUpLevel = -1, RemoteShopGroup = -1, RemoteShops = 0;
    std::vector<int32_t> Returns;
    std::vector<std::string> RollTexts;

    Base::Event<> Changed;
    Base::Event<int32_t> Result, RemoteShop;
    Base::Event<const std::string&> Roll;

    // Points into Pets, so it must not be kept across a message from the server or leaving the
    // world, either of which can change or empty the list.
    const VipPetInfo* Pet() const { return Pets.empty() ? nullptr : &Pets[0]; }
    static const GameData::Tables::VipPetRow* Row(const VipPetInfo* p) { return p ? Tables().Pet(p->TypeId) : nullptr; }
    static std::string PetName(const VipPetInfo* p);
    // Returns copies, which stay valid when the pet list changes.
    static std::vector<VipPetFunInfo> Functions(const VipPetInfo* p);
    static bool UsedToday(const VipPetInfo* p, int32_t infoId) { return p && std::ranges::count(p->Used, infoId) > 0; }
    static uint32_t ReturnTextId(int32_t code);
    static std::string ReturnText(int32_t code);

    Base::Refusal Use(const VipPetFunInfo* info);
    Base::Refusal AddFood() { return Op(Protocol::Game::VipPetFun::AddFood, None, "besle"); }
    Base::Refusal Release() { return Op(Protocol::Game::VipPetFun::Delete, None, "sal"); }
    Base::Refusal Show() { return Op(Protocol::Game::VipPetFun::Show, None, "göster"); }
    Base::Refusal Hide() { return Op(Protocol::Game::VipPetFun::NoShow, None, "gizle"); }
    Base::Refusal DrawAll() { return Op(Protocol::Game::VipPetFun::DrawAllItem, None, "hepsini al"); }
    void Say(const std::string& text);

protected:
    void OnEvent(const Net::NetEvent& e) override;
    // Only the pets are forgotten. The counters, the last results and RollTexts outlive the world.
    void OnLeftWorld() override { Pets.clear(); }

private:
    // Returns an empty refusal once the request has been sent.
    Base::Refusal Op(uint16_t code, uint16_t infoId, const std::string& word);
    void OnPets(uint16_t kind, const std::vector<VipPetInfo>& pets);
    void OnResult(const Protocol::Game::SPackMessage& m);
};

}
