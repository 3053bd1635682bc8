/*
 * Keeps the list of VIP pets in step with the server and sends operations for the first of them.
 * OnEvent hands pet lists to OnPets and answers to OnResult, and takes the remote shop's group
 * from a card message itself. Requests end in Op, which checks that there is a world and a pet
 * before it sends; the outcome arrives later in OnResult. What a pet can do at its level is looked
 * up in tables read from the client's data, and a failed read leaves those tables empty.
 */
#include "Features/Trade/ZelkVipPet.h"

#include "Base/Bytes.h"
#include "Base/ConfigKey.h"
#include "Base/Listed.h"
#include "Features/Items/ZelkInventory.h"
#include "Formats/IO/CaseInsensitivePath.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Modules/Requests.h"
#include "Game/Notices/ZelkNotice.h"

namespace Zelk::Vip {

using namespace Protocol::Game;
using namespace FmiCmd;
using Base::Format;
using Base::Refusal;
using GameData::Tables::VipPetTables;
namespace ClientData = Game::ZelkClientData;

namespace {

// Written by the loader in Tables, so Source gives this first text until that loader has run.
std::string source = "yüklenmedi";

std::string Describe(const VipPetInfo& pet)
{
    return Format("#{0} {1} sv {2} büyüme {3} yem {4} göster {5} kullanılan [{6}]", pet.Id, pet.TypeId, pet.Level, pet.Growth,
                  pet.Food, pet.IsShow, Base::Listed(pet.Used, {}, ","));
}

}

const VipPetTables& ZelkVipPet::Tables()
{
    static ClientData::Cached<VipPetTables> tables([] {
        try {
            VipPetTables read = VipPetTables::Load(Formats::IO::InAnyCase(ClientData::Folder(), "erdata/Data"));
            source = Format("VIP evcil tabloları: {0} evcil, {1} set, {2} işlev", read.Pets.Count(), read.Sets.Count(),
                            read.Infos.Count());
            return read;
        } catch (const std::exception& error) {
            // A failed read ends in empty tables instead of an exception: lookups then find
            // nothing, and Source tells the reason.
            source = std::string("okuma hatası: ") + error.what();
            return VipPetTables({}, {}, {});
        }
    });
    return *tables;
}

std::string ZelkVipPet::Source() { return source; }

int32_t ZelkVipPet::ClientSwitch()
{
    static ClientData::Cached<int32_t> value([] {
        // The last matching line with a number wins: values 1, 0 and then an unreadable one give
        // 0. With no such line the result stays -1. Keys match by their beginning, whatever their
        // case.
        int32_t last = -1;
        const auto config = ClientData::Config("erdata/SystemSwitcher.cfg", {.Comments = ";/"});
        for (const Base::ConfigText::Line& line : config.Lines())
            if (Base::StartsWithIgnoreCase(line.Key, "VipPetSwitch"_key.Name()))
                last = Base::ConfigText::Int(line.Value).value_or(last);
        return last;
    });
    return ClientSwitchOverride.value_or(*value);
}

std::string ZelkVipPet::PetName(const VipPetInfo* p) { return p ? Items::ZelkItemDb::Name(p->TypeId) : ""; }

std::vector<VipPetFunInfo> ZelkVipPet::Functions(const VipPetInfo* p)
{
    std::vector<VipPetFunInfo> functions;
    const auto* row = Row(p);
    // Levels count from 1 and LevelSets from 0: level 1 reads entry 0, and with five entries level
    // 6 has no functions. A negative entry also means none.
    if (!row || p->Level < 1 || size_t(p->Level) > row->LevelSets.size() || row->LevelSets[size_t(p->Level - 1)] < 0)
        return functions;
    // Ids of 0 or less, and ids that Infos doesn't hold, are skipped. The rest keep the order of
    // the set.
    for (const int32_t id : Tables().SetOrZero(row->LevelSets[size_t(p->Level - 1)]).InfoIds)
        if (const auto* info = id > 0 ? Tables().Infos.Find(id) : nullptr)
            functions.push_back(*info);
    return functions;
}

uint32_t ZelkVipPet::ReturnTextId(int32_t code)
{
    // Indexed by result code: 3 gives 92198. A 0 means that there is no text, as for codes 6 to 8,
    // and codes outside 0 to 9, such as -1, end there too.
    constexpr uint32_t texts[] = {0, 92197, 84125, 92198, 92199, 84117, 0, 0, 0, 92200};
    return size_t(code) < std::size(texts) ? texts[code] : 0;
}

std::string ZelkVipPet::ReturnText(int32_t code) { return UI::ZelkNoticeOut::T(ReturnTextId(code)); }

Refusal ZelkVipPet::Use(const VipPetFunInfo* info)
{
    // Both ends of the range are allowed. The pet's level and earlier use aren't looked at here;
    // Functions and UsedToday answer that.
    if (!info || info->FunType < VipPetFun::GetItem || info->FunType > VipPetFun::GotoPos)
        return info ? Format("bilinmeyen işlev türü {0}", info->FunType) : "işlev yok";
    return Op(uint16_t(info->FunType), uint16_t(info->Id), Format("işlev {0} (tür {1})", info->Id, info->FunType));
}

Refusal ZelkVipPet::Op(uint16_t code, uint16_t infoId, const std::string& word)
{
    if (!Link.InWorld || !Pet())
        return Link.InWorld ? "VIP evcil yok" : "oyunda değil";
    // The pet is the first in the list, whichever function was chosen. The log shows infoId as
    // signed, so 65535 appears there as -1.
    Link.Raw(FMI_CTOS_ER_VIPPET_OPERATE, code, None, infoId, ArchiveExtensions::Pack(Pet()->Id),
             Format("4790 {{{0}, {1}}} {2} (evcil {3})", code, int16_t(infoId), word, Pet()->Id));
    return {};
}

void ZelkVipPet::Say(const std::string& text)
{
    Systems::Remember(RollTexts, text);
    Ev("kayan yazı: " + text);
    Roll.Raise(text);
}

void ZelkVipPet::OnEvent(const Net::NetEvent& e)
{
    if (const auto* info = Is(e, FMI_STOC_VIP_PET_INFO)) {
        try {
            // The message is read in full before OnPets starts, so one that is too short leaves
            // Pets as it was.
            OnPets(info->Para1, VipPetMessages::ReadInfo(*info).second);
        } catch (const ArchiveUnderflowException& error) {
            Ev(Format("13271 {{{0}}} okunamadı: {1}", info->Para1, error.what()), true);
        }
    } else if (const auto* result = Is(e, FMI_CTOS_ER_VIPPET_OPERAT)) {
        OnResult(*result);
    } else if (const auto* card = Is(e, FMI_STOC_ITEM_VIP_CARD_OPERATE); card && card->Para1 == VipCardResult::OpenTrade) {
        // The fields are set before RemoteShop is raised, so a subscriber finds the new group and
        // count in place.
        RemoteShopGroup = card->Para2;
        RemoteShops++;
        Ev(Format("13193 {{9, {0}}} uzak dükkân (grup {1})", card->Para2, RemoteShopGroup));
        RemoteShop.Raise(RemoteShopGroup);
    }
}

void ZelkVipPet::OnPets(uint16_t kind, const std::vector<VipPetInfo>& pets)
{
    constexpr uint32_t newPetText = 84126;
    if (kind == VipPetInfoKind::AllPets) {
        Pets = pets;
        ListMessages++;
    } else if (kind == VipPetInfoKind::OnePet) {
        // A known id is replaced where it stands, so Pet() keeps its place: with ids 5 and 7, news
        // of 7 rewrites the second entry, while 9 becomes a third.
        const auto known = std::ranges::find(Pets, pets[0].Id, &VipPetInfo::Id);
        (known == Pets.end() ? Pets.emplace_back() : *known) = pets[0];
        OneMessages++;
    } else if (kind == VipPetInfoKind::PetAdded) {
        // Removing the id first keeps it from being listed twice. A pet that was already there
        // moves to the end, which can change which one Pet() returns.
        std::erase_if(Pets, [&](const VipPetInfo& pet) { return pet.Id == pets[0].Id; });
        Pets.push_back(pets[0]);
        AddMessages++;
        Say(UI::ZelkNotice::Text(newPetText, {PetName(&pets[0])}));
    } else {
        // Other kinds change nothing, so neither the log nor Changed hears of them.
        return;
    }
    Ev(Format("13271 {{{0}}} {1} evcil: {2}", kind, pets.size(), Base::Listed(pets, &Describe, "; ")));
    Changed.Raise();
}

void ZelkVipPet::OnResult(const SPackMessage& m)
{
    const int32_t code = LastReturn = m.Para1;
    Returns.push_back(code);
    // Two 32-bit values are read, at offsets 0 and 4, hence the 8 bytes. The entry in Pets isn't
    // touched here.
    if (code == VipPetReturn::LevelUp && m.Data.size() >= 8) {
        LevelUpPet = Base::Load<int32_t>(m.Data);
        LevelUpLevel = Base::Load<int32_t>(m.Data, 4);
    } else if (code == VipPetReturn::DeleteOk) {
        // No id is read from this answer, so the whole list goes.
        Pets.clear();
    }
    Ev(Format("13272 {{{0}}} {1}{2}", code, ReturnText(code),
              code == VipPetReturn::LevelUp ? Format(" → sv {0}", LevelUpLevel) : ""));
    // Raised once the fields and Pets are up to date, so a subscriber sees the state after the
    // answer.
    Result.Raise(code);
    // Codes without a text open no window, but Changed is still raised for them.
    if (ReturnTextId(code))
        Tell(UI::ZelkUiNotify::Kind::Modal, "vipevcil", ReturnTextId(code), "I.VIPEVCIL.SONUC");
    Changed.Raise();
}

}
