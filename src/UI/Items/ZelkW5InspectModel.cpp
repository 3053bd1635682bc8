/*
 * Turns the inspected player's records into what the window prints: texts by attribute key, item
 * ids by cell position and the three pet cells. Both records are optional, and a missing one gives
 * empty texts or unfilled cells. AsksEquip and TipOf work from the current equipment, so a
 * remembered item answer counts just as long as its cell still has an item.
 */
#include "UI/Items/ZelkW5InspectModel.h"

#include "Base/Numbers.h"
#include "Features/Items/ZelkItem.h"
#include "UI/Social/ZelkW5TeamInfoUi.h"

namespace Zelk::UI {

std::string ZelkW5InspectModel::Value(std::string_view key, const Info& info)
{
    if (!info)
        return {};
    using std::to_string;
    const auto cut = [](float value) { return to_string(Base::ToInt(value)); };
    const auto rounded = [&](float value) { return cut(std::round(value)); };
    // The element keys are handled ahead of the table: "el3" reads ElemAttack[3], as '3' - '0' is
    // 3. A key such as "el7" falls through and ends as an unknown one, with an empty text.
    if (key.size() == 3 && key.starts_with("el") && key[2] >= '0' && key[2] <= '4')
        return to_string(info->ElemAttack[size_t(key[2] - '0')]);
    const std::pair<std::string_view, std::string> values[] = {{"power", to_string(info->FightAbility)},
                                                               {"hp", cut(info->HpMax) + " / " + cut(info->HpMax)},
                                                               {"mp", cut(info->MpMax) + " / " + cut(info->MpMax)},
                                                               {"patk", cut(info->PAtk) + " - " + cut(info->PAtkUp)},
                                                               {"matk", cut(info->MAtk) + " - " + cut(info->MAtkUp)},
                                                               {"pdef", cut(info->PDef)},
                                                               {"mdef", cut(info->MDef)},
                                                               {"hit", to_string(info->Hit)},
                                                               {"dodge", to_string(info->Hide)},
                                                               {"str", to_string(info->Str)},
                                                               {"wis", to_string(info->Wisdom)},
                                                               {"con", to_string(info->Con)},
                                                               {"dex", to_string(info->Dex)},
                                                               {"luck", rounded(info->Luck)},
                                                               {"luckdef", rounded(info->LuckDefeat)},
                                                               {"luckdmg", cut(info->LuckDamage)},
                                                               {"luckdmgdef", cut(info->LuckDamageDefeat)},
                                                               {"antifrz", "0%"},
                                                               {"antipsn", "0%"}};
    for (const auto& [name, text] : values)
        if (name == key)
            return text;
    return {};
}

int32_t ZelkW5InspectModel::ProfessionText(int32_t work) { return ZelkW5TeamInfoUi::ProfessionTextId(work); }

std::array<uint32_t, ZelkW5InspectModel::Cells> ZelkW5InspectModel::CellIds(const Equip& equip)
{
    auto ids = Protocol::Game::FilledWith<uint32_t, Cells>(Nothing);
    if (!equip)
        return ids;
    // A field's index isn't its position: SlotOfField names the cell that each field fills, and
    // cells that nothing fills keep Nothing.
    for (size_t field = 0; field < equip->Slots.size(); field++)
        ids[size_t(equip->SlotOfField[field])] = equip->Slots[field].Id;
    // These four ids go right behind the slots, so Slots.size() + 4 mustn't exceed Cells, or the
    // copy writes past the end.
    std::ranges::copy(std::array{equip->FashionHead, equip->FashionBody, equip->FashionPet, equip->SoulAnimalId},
                      ids.begin() + equip->Slots.size());
    return ids;
}

std::array<ZelkW5InspectModel::PetCell, ZelkW5InspectModel::Pets> ZelkW5InspectModel::PetCells(const Equip& equip)
{
    if (!equip)
        return {};
    // PetNum counts the open cells from the first: with 1, Pet0's cell is open and the other two
    // are locked.
    return {{{equip->Pet0, equip->PetNum < 1}, {equip->Pet1, equip->PetNum < 2}, {equip->Pet2, equip->PetNum < 3}}};
}

bool ZelkW5InspectModel::AsksEquip(const Equip& equip, int32_t position)
{
    // The range is tested before the cast, since a negative position would become a huge index.
    return position >= 0 && position < Cells && Filled(CellIds(equip)[size_t(position)]);
}

const ZelkW5InspectModel::Details* ZelkW5InspectModel::TipOf(const Equip& equip, int32_t panel, int32_t x) const
{
    const auto cached = Items.find({panel, x});
    // AsksPet has to come before the array access, because it is what keeps x within the three
    // cells. A panel of neither kind gives no tip.
    const bool stillThere = panel == Items::ZelkPanels::Equipment ? AsksEquip(equip, x)
                                                                  : panel == Items::ZelkPanels::HousecarlEquip && AsksPet(x)
                                                                        && PetCells(equip)[size_t(x)].Id != Nothing;
    return cached != Items.end() && stillThere ? &cached->second : nullptr;
}

bool ZelkW5InspectModel::LookClick(bool onPlayer, bool managerShown)
{
    // The order counts, as CancelLook changes the state: a click beside a player leaves the look
    // armed, while one on a player ends it even if managerShown then keeps it from being counted.
    if (!onPlayer || !CancelLook() || managerShown)
        return false;
    _opens++;
    return true;
}

}
