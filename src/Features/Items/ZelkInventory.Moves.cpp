#include "Features/Items/ZelkInventory.h"

#include "Engine/Core/Time.h"
#include "Features/Items/ZelkGroundItems.h"
#include "Features/Running.h"
#include "Features/Trade/ZelkTrade.h"
#include "Features/Travel/ZelkRide.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkSystemSwitcher.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Units/ZelkClassCatalog.h"
#include "GameData/Items/EquipSlots.h"
#include "UI/Trade/ZelkShopUi.h"

namespace Zelk::Items {

using Base::Format;
using Engine::Time::Real;
using UI::ZelkUiNotify::Kind;
namespace EquipSlots = GameData::Items::EquipSlots;
namespace Switches = Game::ZelkSystemSwitcher;

namespace {

constexpr uint32_t EquipLockedText = 86262, NoBadgesText = 48018, CannotWearText = 2306, RidingText = 11536;
constexpr uint32_t SplitInTradeText = 10885, SortInTradeText = 25355;
constexpr float SortSpacing = 1;
constexpr float LongestCarry = 10;    // seconds for which an item on the pointer puts the question to the server off

void Tell(Kind kind, uint32_t text, std::string_view rule)
{
    UI::ZelkNoticeOut::Show(kind, "canta", UI::ZelkNoticeOut::T(text), Format("{0}:{1}", text, rule));
}

const Economy::ZelkTrade* OpenTrade()
{
    const auto* trade = Systems::Running<Economy::ZelkTrade>();
    return trade && trade->IsOpen() ? trade : nullptr;
}

}

bool ZelkInventory::PlayerTradeOpen() { return OpenTrade() != nullptr; }

bool ZelkInventory::IsOffered(const ZelkItem& item)
{
    const auto* trade = OpenTrade();
    return trade
           && std::ranges::any_of(trade->MyOffer, [&](const auto& offer) { return offer.Item && offer.Item->Erid == item.Erid; });
}

bool ZelkInventory::SelfRiding() { return Game::ZelkRide::Instance && Game::ZelkRide::Instance->IsRiding(); }

bool ZelkInventory::Move(const ItemPtr& item, int32_t dstPanel, int32_t dx, int32_t dy, std::string& why)
{
    return item ? Move(item->Panel, item->X, item->Y, dstPanel, dx, dy, why) : Refuse(why, "eşya yok");
}

bool ZelkInventory::Move(int32_t srcPanel, int32_t sx, int32_t sy, int32_t dstPanel, int32_t dx, int32_t dy, std::string& why)
{
    if (!Ready(why))
        return false;
    if (SelfDead())
        return Refuse(why, "ölü (sessiz, Ç.30)");
    const ItemPtr item = At(srcPanel, sx, sy), other = At(dstPanel, dx, dy);
    if (!item)
        return Refuse(why, Format("({0},{1},{2}) boş", srcPanel, sx, sy));
    if (srcPanel == ZelkPanels::Special)
        return Refuse(why, "görev çantasından alınamaz");
    if (IsOffered(*item))
        return Refuse(why, "teklifteki eşya taşınmaz (sessiz, T.54)");
    if (dx < 0 || dy < 0 || dx >= ZelkPanels::Width(dstPanel) || dy >= ZelkPanels::Height(dstPanel))
        return Refuse(why, "hedef panel dışı");
    if (item == other)
        return Refuse(why, "aynı yer");
    if (RefuseEquipLocked(srcPanel, dstPanel, why) || !CellCheck(srcPanel, sx, sy, why) || !CellCheck(dstPanel, dx, dy, why))
        return false;
    const bool putsOn = dstPanel == ZelkPanels::Equipment, takesOff = srcPanel == ZelkPanels::Equipment;
    if ((putsOn && !CanWearAt(item, dx, why)) || (takesOff && other && !CanWearAt(other, sx, why)))
        return false;

    Moves moves{{srcPanel, sx, sy, dstPanel, dx, dy}};
    if (other)
        moves.push_back({dstPanel, dx, dy, srcPanel, sx, sy});
    Apply(moves);
    Changed(srcPanel);
    if (dstPanel != srcPanel)
        Changed(dstPanel);
    if (takesOff)
        EquipmentChanged.Raise(sx, Equipped(sx));
    if (putsOn)
        EquipmentChanged.Raise(dx, Equipped(dx));
    return true;
}

void ZelkInventory::Apply(const Moves& moves)
{
    for (const auto& move : Table.Move(moves)) {
        _unconfirmed.Panels.insert({move.SrcPanel, move.DstPanel});
        if (Real() - _unconfirmed.AskedAt < VerifyAfter)
            _unconfirmed.Overtaken.insert(At(move.DstPanel, move.DstX, move.DstY)->Erid);
    }
    _unconfirmed.Sent.push_back(moves);
    _unconfirmed.MovedAt = Real();
    Send(Net::CmdMoveItems{moves});
    MovesSent++;
}

void ZelkInventory::VerifyMoves()
{
    if (_unconfirmed.Panels.empty())
        return;
    const float quiet = Real() - _unconfirmed.MovedAt;
    if (std::string why; quiet < (At(ZelkPanels::Mouse, 0, 0) ? LongestCarry : VerifyAfter) || !Ready(why))
        return;
    const std::set<int32_t> panels = std::move(_unconfirmed.Panels);
    _unconfirmed = {};
    _unconfirmed.Asked = panels;
    _unconfirmed.AskedAt = Real();
    for (const int32_t panel : panels)
        RequestPanel(panel);
}

void ZelkInventory::WarnEquipLocked() { Tell(Kind::Floating, EquipLockedText, "K.54"); }

bool ZelkInventory::RefuseEquipLocked(int32_t srcPanel, int32_t dstPanel, std::string& why) const
{
    why.clear();
    if (!EquipPanelLocked || !(ZelkPanels::IsEquipLockPanel(srcPanel) || ZelkPanels::IsEquipLockPanel(dstPanel)))
        return false;
    WarnEquipLocked();
    why = "ekipman paneli kilitli (86262)";
    return true;
}

std::optional<std::string> ZelkInventory::WearRefusal(const ItemPtr& item, int32_t pos) const
{
    const ZelkItemDef* def = item ? item->Def() : nullptr;
    const bool fitsByKind = def && EquipSlots::CanEquipAt(item->ExcelId, pos);
    if (!def || (!def->IsEquipment() && !fitsByKind))
        return "ekipman değil";
    const bool otherRing = def->DressPos == ZelkDressPos::LeftRing && pos == ZelkDressPos::RightRing;
    if (pos != def->DressPos && !otherRing && !fitsByKind)
        return Format("yuva {0}", pos);
    if (def->NeedLevel > 0 && SelfLevel() < def->NeedLevel)
        return Format("seviye {0}", def->NeedLevel);
    if (const int64_t limit = -int64_t(def->NeedLevel); limit > 0 && SelfLevel() >= limit)
        return Format("seviye < {0}", limit);
    const int32_t profession = client && client->SelfInit ? int32_t(client->SelfInit->Profession) : -1;
    if (profession < 0)
        return std::nullopt;
    if (def->NeedProfession != 0 && !(uint32_t(def->NeedProfession) >> (profession % 32) & 1))
        return "meslek";
    if (def->NeedSex != -1 && def->NeedSex != Game::ZelkClassCatalog::SexOf(profession))
        return "cinsiyet";
    return std::nullopt;
}

bool ZelkInventory::CanWearAt(const ItemPtr& item, int32_t pos, std::string& why) const
{
    why.clear();
    const auto refusal = WearRefusal(item, pos);
    if (refusal)
        Log(Format("[eşya] giyilemez ({0}): {1}", *refusal, item ? item->ToString() : ""));
    return !refusal;
}

int32_t ZelkInventory::RingSlot() const
{
    const ItemPtr left = Equipped(ZelkDressPos::LeftRing), right = Equipped(ZelkDressPos::RightRing);
    const bool toRight = left && (!right || UI::ZelkShopUi::SellValue(right) < UI::ZelkShopUi::SellValue(left));
    return toRight ? ZelkDressPos::RightRing : ZelkDressPos::LeftRing;
}

int32_t ZelkInventory::PositionFor(const ZelkItem& item) const
{
    if (EquipSlots::IsFollowPetItem(item.ExcelId))
        return ZelkDressPos::FashionPet;
    return item.Def()->DressPos == ZelkDressPos::LeftRing ? RingSlot() : item.Def()->DressPos;
}

bool ZelkInventory::Equip(const ItemPtr& item, std::string& why)
{
    if (!item)
        return Refuse(why, "eşya yok");
    if (!item->Def() || PositionFor(*item) < 0)
        return Refuse(why, "giyilemez");
    return Move(item, ZelkPanels::Equipment, PositionFor(*item), 0, why);
}

bool ZelkInventory::IsSoulBadge(const ZelkItemDef* d)
{
    return d && (d->TableType == ItemTableType::SoulAnimal || d->DressPos == SoulBadgeSlot);
}

bool ZelkInventory::SoulBadgeOn()
{
    const auto live = Switches::Live.find("SAbdge_Equip");
    return live != Switches::Live.end() ? live->second != 0 : Switches::On("SABDGE_EQUIP", false);
}

bool ZelkInventory::EquipByRightClick(const ItemPtr& item, std::string& why)
{
    if (!item)
        return Refuse(why, "eşya yok");
    if (IsSoulBadge(item->Def()) && !SoulBadgeOn()) {
        Tell(Kind::Floating, NoBadgesText, "W-7");
        return Refuse(why, "ruh hayvanı nişanı kapalı (48018)");
    }
    if (SelfDead())
        return Refuse(why, "ölü (sessiz)");
    if (const auto refusal = item->Def() ? WearRefusal(item, PositionFor(*item)) : "tanım yok") {
        Tell(Kind::Warning, CannotWearText, "Ç.61");
        return Refuse(why, "giyilemez: " + *refusal);
    }
    if (RefuseEquipLocked(item->Panel, ZelkPanels::Equipment, why))
        return false;
    if (Switches::On("QIMaHuanZhuang", true) || !SelfRiding())
        return Equip(item, why);
    Tell(Kind::Warning, RidingText, "E2.3");
    return Refuse(why, "binekte ekipman değişmez (11536)");
}

bool ZelkInventory::Unequip(int32_t dressPos, std::string& why)
{
    if (!Equipped(dressPos))
        return Refuse(why, ZelkDressPos::Name(dressPos) + " boş");
    const auto to = FreeCellInBags();
    return to ? Move(Equipped(dressPos), to->Panel, to->X, to->Y, why) : Refuse(why, "çantada yer yok");
}

bool ZelkInventory::Split(const ItemPtr& item, int32_t count, std::string& why, int32_t dstX, int32_t dstY)
{
    if (!Ready(why))
        return false;
    if (!item)
        return Refuse(why, "eşya yok");
    if (PlayerTradeOpen()) {
        Tell(Kind::Warning, SplitInTradeText, "T.54");
        return Refuse(why, "oyuncu ticareti açık");
    }
    if (count < 1 || count >= item->Count)
        return Refuse(why, Format("adet 1…{0} olmalı", int64_t(item->Count) - 1));
    const std::optional<ZelkCell> to = dstX < 0 ? FreeBagCell(item->Panel) : ZelkCell{item->Panel, dstX, dstY};
    if (!to)
        return Refuse(why, "boş hücre yok");
    if (Table.At(*to))
        return Refuse(why, "hedef dolu");
    if (!CellCheck(item->Panel, item->X, item->Y, why) || !CellCheck(to->Panel, to->X, to->Y, why))
        return false;
    Send(Net::CmdSplitItem{{item->Panel, item->X, item->Y, to->Panel, to->X, to->Y}, count});
    return true;
}

bool ZelkInventory::Merge(const ItemPtr& src, const ItemPtr& dst, std::string& why)
{
    if (!Ready(why))
        return false;
    if (!src || !dst || src == dst)
        return Refuse(why, "eşya yok");
    if (src->ExcelId != dst->ExcelId)
        return Refuse(why, "farklı eşyalar birleşmez");
    if (dst->Def() && dst->Count >= dst->Def()->MaxStack)
        return Refuse(why, "yığın dolu");
    if (!CellCheck(src->Panel, src->X, src->Y, why) || !CellCheck(dst->Panel, dst->X, dst->Y, why))
        return false;
    Send(Net::CmdUniteItem{{src->Panel, src->X, src->Y, dst->Panel, dst->X, dst->Y}});
    return true;
}

bool ZelkInventory::Drop(const ItemPtr& item, std::string& why)
{
    if (!Ready(why))
        return false;
    if (!item)
        return Refuse(why, "eşya yok");
    if (item->Def() && !item->Def()->CanDrop())
        return Refuse(why, "bu eşya atılamaz");
    const ItemPtr held = At(ZelkPanels::Mouse, 0, 0);
    if (held && held->Erid != item->Erid)
        return Refuse(why, "fare dolu");
    if (!held && !Move(item, ZelkPanels::Mouse, 0, 0, why))
        return false;
    Send(Net::CmdDiscardItem{SelfPos().X, SelfPos().Y});
    return true;
}

bool ZelkInventory::SortPanel(int32_t panel, std::string& why)
{
    if (!Ready(why))
        return false;
    if (PlayerTradeOpen()) {
        Tell(Kind::Floating, SortInTradeText, "Ç.40");
        return Refuse(why, "oyuncu ticareti açık");
    }
    if (Real() - _lastSort < SortSpacing)
        return Refuse(why, "1 sn içinde ikinci düzenleme (sessiz)");
    _lastSort = Real();
    Send(Net::CmdRaw{.Cmd = Protocol::Game::FmiCmd::FMI_CTOS_ER_SORT_TRIM_PANEL, .P1 = uint16_t(panel), .Note = "düzenle"});
    SortsSent++;
    return true;
}

bool ZelkInventory::PickUp(const Engine::Ref<ZelkGroundItem>& g, std::string& why)
{
    return ZelkGroundItems::Instance ? ZelkGroundItems::Instance->PickUp(g, why) : Refuse(why, "yer eşyası yöneticisi yok");
}

}
