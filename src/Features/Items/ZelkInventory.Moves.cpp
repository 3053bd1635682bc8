/*
 * Carries out the player's own handling of items: moving, wearing, splitting, merging, dropping
 * and sorting. A request passes a chain of checks and yields a Refusal, which is empty when
 * nothing stands against it. Move changes the table at once and then tells the server, and
 * equipping, unequipping and dropping go through it; splitting, merging and sorting only send and
 * wait for the answer. Moves made ahead of the server are noted in _unconfirmed, and VerifyMoves
 * later asks for the panels concerned. While a sort is awaited, items in that panel are held back
 * through _sorting.
 */
#include "Features/Items/ZelkInventory.h"

#include "Engine/Core/Time.h"
#include "Features/Items/ZelkGroundItems.h"
#include "Features/Items/ZelkWorkPanel.h"
#include "Features/Running.h"
#include "Features/Trade/ZelkTrade.h"
#include "Features/Travel/ZelkRide.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkSystemSwitcher.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkUiText.h"
#include "Game/Units/ZelkClassCatalog.h"
#include "GameData/Items/EquipSlots.h"
#include "UI/Trade/ZelkShopUi.h"

namespace Zelk::Items {

using Base::Format;
using Base::Refusal;
using Engine::Time::Real;
using UI::ZelkUiNotify::Kind;
namespace EquipSlots = GameData::Items::EquipSlots;
namespace Switches = Game::ZelkSystemSwitcher;

namespace {

constexpr uint32_t EquipLockedText = 86262, NoBadgesText = 48018, CannotWearText = 2306, RidingText = 11536;
constexpr uint32_t SplitInTradeText = 10885, SortInTradeText = 25355, BagFullText = 2904;
constexpr const char* LockedCell = "kilitli hücre";
// Seconds. LongestSort bounds the time for which a panel's items stay blocked when no answer to
// the sort arrives.
constexpr float SortSpacing = 1, LongestSort = 3;
constexpr float LongestCarry = 10;    // seconds for which an item on the pointer puts the question to the server off

// Shows the notice itself and returns a Told refusal, the form that the silent refusals here use
// as well. The why is for the caller and is not part of the notice.
Refusal Tell(Kind kind, uint32_t text, std::string_view rule, std::string why)
{
    UI::ZelkNoticeOut::Show(kind, "canta", UI::ZelkNoticeOut::T(text), Format("{0}:{1}", text, rule));
    return Refusal::Told(std::move(why));
}

// Null means either that no trade system is running or that its window is closed, so callers need
// one test.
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
    // Compared by erid and not by pointer, so another object for the same item is recognised too.
    // Empty offer places are skipped.
    return trade
           && std::ranges::any_of(trade->MyOffer, [&](const auto& offer) { return offer.Item && offer.Item->Erid == item.Erid; });
}

bool ZelkInventory::SelfRiding() { return Game::ZelkRide::Instance && Game::ZelkRide::Instance->IsRiding(); }

Refusal ZelkInventory::Move(const ItemPtr& item, int32_t dstPanel, int32_t dx, int32_t dy)
{
    return item ? Move(item->Panel, item->X, item->Y, dstPanel, dx, dy) : "eşya yok";
}

// Moves an item, or swaps it with what lies on the target. The checks come before the first
// change, so a refused move leaves the table, the server and _unconfirmed untouched.
Refusal ZelkInventory::Move(int32_t srcPanel, int32_t sx, int32_t sy, int32_t dstPanel, int32_t dx, int32_t dy)
{
    if (!Ready())
        return NotReady;
    if (SelfDead())
        return Refusal::Told("ölü (sessiz, Ç.30)");
    // Both cells are looked up once, before anything moves. An empty target gives a null other,
    // which makes this a plain move and not a swap.
    const ItemPtr item = At(srcPanel, sx, sy), other = At(dstPanel, dx, dy);
    if (!item)
        return Format("({0},{1},{2}) boş", srcPanel, sx, sy);
    if (srcPanel == ZelkPanels::Special)
        return "görev çantasından alınamaz";
    if (IsOffered(*item))
        return Refusal::Told("teklifteki eşya taşınmaz (sessiz, T.54)");
    if (dx < 0 || dy < 0 || dx >= ZelkPanels::Width(dstPanel) || dy >= ZelkPanels::Height(dstPanel))
        return "hedef panel dışı";
    if (item == other)
        return Refusal::Told("aynı yer");
    if (Refusal no = RefuseEquipLocked(srcPanel, dstPanel))
        return no;
    if (!CellCheck(srcPanel, sx, sy) || !CellCheck(dstPanel, dx, dy))
        return LockedCell;
    // The server is rearranging that panel, so the coordinates known here may no longer point at
    // the same item there.
    if (IsBeingSorted(item) || IsBeingSorted(other))
        return ZelkWorkPanel::HasMoved;
    // On the equipment panel x is the dress position, which is why dx and sx serve as slots below.
    const bool putsOn = dstPanel == ZelkPanels::Equipment, takesOff = srcPanel == ZelkPanels::Equipment;
    if (Refusal no = putsOn ? CanWearAt(item, dx) : Refusal())
        return no;
    // Taking off onto an occupied cell puts that other item on in exchange, so it must fit the
    // slot being vacated.
    if (Refusal no = takesOff && other ? CanWearAt(other, sx) : Refusal())
        return no;

    // A swap is two moves sent together. Bag (2,0) onto slot 5 gives bag 2 to slot 5 and, if
    // something is worn there, slot 5 to bag 2. Sent apart, the first would meet an occupied cell.
    Moves moves{{srcPanel, sx, sy, dstPanel, dx, dy}};
    if (other)
        moves.push_back({dstPanel, dx, dy, srcPanel, sx, sy});
    Apply(moves);
    Changed(srcPanel);
    if (dstPanel != srcPanel)
        Changed(dstPanel);
    // Read after Apply, so listeners get what is worn now: the swapped-in item, or nothing.
    if (takesOff)
        EquipmentChanged.Raise(sx, Equipped(sx));
    if (putsOn)
        EquipmentChanged.Raise(dx, Equipped(dx));
    return {};
}

// Makes the moves in the table, notes them for later checking and sends them. It checks nothing
// itself; Move has done so.
void ZelkInventory::Apply(const Moves& moves)
{
    for (const auto& move : Table.Move(moves)) {
        _unconfirmed.Panels.insert({move.SrcPanel, move.DstPanel});
        // A panel asked for less than VerifyAfter seconds ago may still be answered with the state
        // from before this move. Marking the item as overtaken lets OnContents leave it where it
        // now lies.
        if (Real() - _unconfirmed.AskedAt < VerifyAfter)
            _unconfirmed.Overtaken.insert(At(move.DstPanel, move.DstX, move.DstY)->Erid);
    }
    // Kept exactly as sent, because OnPositions recognises the server's echo by comparing whole
    // lists of moves.
    _unconfirmed.Sent.push_back(moves);
    _unconfirmed.MovedAt = Real();
    Send(Net::CmdMoveItems{moves});
    MovesSent++;
}

// Asks the server for the panels touched by local moves once the player has paused, so a move that
// it refused gets corrected. Meant to be called repeatedly: when it is too early, or the client is
// not ready, the panels stay noted for the next call.
void ZelkInventory::VerifyMoves()
{
    if (_unconfirmed.Panels.empty())
        return;
    const float quiet = float(Real() - _unconfirmed.MovedAt);
    // An item on the pointer means a move is half done, so the pause must then last 10 seconds
    // instead of VerifyAfter.
    if (quiet < (At(ZelkPanels::Mouse, 0, 0) ? LongestCarry : VerifyAfter) || !Ready())
        return;
    // Taken out before the reset, which also forgets the sent moves and overtaken items of the
    // round before. Asked and AskedAt must be set after it, or the reset would wipe them.
    const std::set<int32_t> panels = std::move(_unconfirmed.Panels);
    _unconfirmed = {};
    _unconfirmed.Asked = panels;
    _unconfirmed.AskedAt = Real();
    for (const int32_t panel : panels)
        RequestPanel(panel);
}

Refusal ZelkInventory::WarnEquipLocked()
{
    return Tell(Kind::Floating, EquipLockedText, "K.54", "ekipman paneli kilitli (86262)");
}

Refusal ZelkInventory::RefuseEquipLocked(int32_t srcPanel, int32_t dstPanel) const
{
    // Either end is enough, so the lock stops taking off as well as putting on.
    const bool locked = EquipPanelLocked && (ZelkPanels::IsEquipLockPanel(srcPanel) || ZelkPanels::IsEquipLockPanel(dstPanel));
    return locked ? WarnEquipLocked() : Refusal();
}

// Gives the reason why an item cannot be worn at a position, or nullopt when it can. It shows and
// logs nothing, so callers choose how to report it.
std::optional<std::string> ZelkInventory::WearRefusal(const ItemPtr& item, int32_t pos) const
{
    const ZelkItemDef* def = item ? item->Def() : nullptr;
    // An item that fits by its kind passes even if its definition is not equipment or names
    // another slot.
    const bool fitsByKind = def && EquipSlots::CanEquipAt(item->ExcelId, pos);
    if (!def || (!def->IsEquipment() && !fitsByKind))
        return "ekipman değil";
    // Rings are defined for the left slot only, so the right one has to be let through by hand.
    const bool otherRing = def->DressPos == ZelkDressPos::LeftRing && pos == ZelkDressPos::RightRing;
    if (pos != def->DressPos && !otherRing && !fitsByKind)
        return Format("yuva {0}", pos);
    if (def->NeedLevel > 0 && SelfLevel() < def->NeedLevel)
        return Format("seviye {0}", def->NeedLevel);
    // A negative NeedLevel is an upper bound: -30 allows level 29 and refuses level 30. It is
    // widened before the sign changes, so the smallest 32-bit value does not overflow.
    if (const int64_t limit = -int64_t(def->NeedLevel); limit > 0 && SelfLevel() >= limit)
        return Format("seviye < {0}", limit);
    // Until the player's own data has arrived the profession is unknown, and the item passes
    // without the profession and sex checks.
    const int32_t profession = client && client->SelfInit ? int32_t(client->SelfInit->Profession) : -1;
    if (profession < 0)
        return std::nullopt;
    // NeedProfession is a bit mask, with 0 for no restriction. For profession 3 a mask of 8
    // passes, since 8 >> 3 is 1, while 4 is refused. Professions repeat every 32 bits, so 35 tests
    // the same bit as 3.
    if (def->NeedProfession != 0 && !(uint32_t(def->NeedProfession) >> (profession % 32) & 1))
        return "meslek";
    if (def->NeedSex != -1 && def->NeedSex != Game::ZelkClassCatalog::SexOf(profession))
        return "cinsiyet";
    return std::nullopt;
}

// Logs the reason and refuses without a text for the player. EquipByRightClick asks WearRefusal
// beforehand in order to show a notice.
Refusal ZelkInventory::CanWearAt(const ItemPtr& item, int32_t pos) const
{
    const auto reason = WearRefusal(item, pos);
    if (!reason)
        return {};
    Log(Format("[eşya] giyilemez ({0}): {1}", *reason, item ? item->ToString() : ""));
    return Refusal::Told();
}

// Prefers an empty slot, left before right. With both worn the one that sells for less is given
// up: left 500 and right 300 choose the right. Equal values choose the left.
int32_t ZelkInventory::RingSlot() const
{
    const ItemPtr left = Equipped(ZelkDressPos::LeftRing), right = Equipped(ZelkDressPos::RightRing);
    const bool toRight = left && (!right || UI::ZelkShopUi::SellValue(right) < UI::ZelkShopUi::SellValue(left));
    return toRight ? ZelkDressPos::RightRing : ZelkDressPos::LeftRing;
}

// Needs an item with a definition unless it is a follow pet, so callers test Def first.
int32_t ZelkInventory::PositionFor(const ZelkItem& item) const
{
    if (EquipSlots::IsFollowPetItem(item.ExcelId))
        return ZelkDressPos::FashionPet;
    return item.Def()->DressPos == ZelkDressPos::LeftRing ? RingSlot() : item.Def()->DressPos;
}

Refusal ZelkInventory::Equip(const ItemPtr& item)
{
    if (!item)
        return "eşya yok";
    if (!item->Def() || PositionFor(*item) < 0)
        return "giyilemez: ekipman değil";
    return Move(item, ZelkPanels::Equipment, PositionFor(*item), 0);
}

bool ZelkInventory::IsSoulBadge(const ZelkItemDef* d)
{
    return d && (d->TableType == ItemTableType::SoulAnimal || d->DressPos == SoulBadgeSlot);
}

bool ZelkInventory::SoulBadgeOn()
{
    // A live value wins even when it is 0; the switch table is asked only if there is none, and
    // then the default is off.
    const auto live = Switches::Live.find("SAbdge_Equip");
    return live != Switches::Live.end() ? live->second != 0 : Switches::On("SABDGE_EQUIP"_key, false);
}

// Like Equip, but tells the player why not. The order of the checks decides which single notice
// appears when several apply.
Refusal ZelkInventory::EquipByRightClick(const ItemPtr& item)
{
    if (!item)
        return "eşya yok";
    if (IsSoulBadge(item->Def()) && !SoulBadgeOn())
        return Tell(Kind::Floating, NoBadgesText, "W-7", "ruh hayvanı nişanı kapalı (48018)");
    if (SelfDead())
        return Refusal::Told("ölü (sessiz)");
    if (const auto reason = item->Def() ? WearRefusal(item, PositionFor(*item)) : "tanım yok")
        return Tell(Kind::Warning, CannotWearText, "Ç.61", "giyilemez: " + *reason);
    if (Refusal no = RefuseEquipLocked(item->Panel, ZelkPanels::Equipment))
        return no;
    // Riding matters only when this switch is off; without a setting it counts as on.
    if (Switches::On("QIMaHuanZhuang"_key, true) || !SelfRiding())
        return Equip(item);
    return Tell(Kind::Warning, RidingText, "E2.3", "binekte ekipman değişmez (11536)");
}

Refusal ZelkInventory::Unequip(int32_t dressPos)
{
    if (!Equipped(dressPos))
        return ZelkDressPos::Name(dressPos) + " boş";
    // The free cell is looked up first, and Move then applies its own checks, such as the lock and
    // the bounds.
    const auto to = FreeCellInBags();
    return to ? Move(Equipped(dressPos), to->Panel, to->X, to->Y) : Refusal("çantada yer yok", BagFullText);
}

Refusal ZelkInventory::Split(const ItemPtr& item, int32_t count, int32_t dstX, int32_t dstY)
{
    if (!Ready())
        return NotReady;
    if (!item)
        return "eşya yok";
    if (PlayerTradeOpen())
        return Tell(Kind::Warning, SplitInTradeText, "T.54", "oyuncu ticareti açık");
    // At least one must stay behind: a stack of 5 can give away 1 to 4, and a single item cannot
    // be split.
    if (count < 1 || count >= item->Count)
        return Format("adet 1…{0} olmalı", int64_t(item->Count) - 1);
    // A negative dstX asks for a free cell to be found; otherwise the target is in the item's own
    // panel.
    const std::optional<ZelkCell> to = dstX < 0 ? FreeBagCell(item->Panel) : ZelkCell{item->Panel, dstX, dstY};
    if (!to)
        return {"boş hücre yok", BagFullText};
    if (Table.At(*to))
        return "hedef dolu";
    if (!CellCheck(item->Panel, item->X, item->Y) || !CellCheck(to->Panel, to->X, to->Y))
        return LockedCell;
    if (IsBeingSorted(item))
        return ZelkWorkPanel::HasMoved;
    // The table is not touched here. Both stacks change when the server reports them.
    Send(Net::CmdSplitItem{{item->Panel, item->X, item->Y, to->Panel, to->X, to->Y}, count});
    return {};
}

Refusal ZelkInventory::Merge(const ItemPtr& src, const ItemPtr& dst)
{
    if (!Ready())
        return NotReady;
    if (!src || !dst || src == dst)
        return "eşya yok";
    if (src->ExcelId != dst->ExcelId)
        return "farklı eşyalar birleşmez";
    // Without a definition the stack limit is unknown, and the decision is left to the server.
    if (dst->Def() && dst->Count >= dst->Def()->MaxStack)
        return "yığın dolu";
    if (!CellCheck(src->Panel, src->X, src->Y) || !CellCheck(dst->Panel, dst->X, dst->Y))
        return LockedCell;
    if (IsBeingSorted(src) || IsBeingSorted(dst))
        return ZelkWorkPanel::HasMoved;
    Send(Net::CmdUniteItem{{src->Panel, src->X, src->Y, dst->Panel, dst->X, dst->Y}});
    return {};
}

Refusal ZelkInventory::Drop(const ItemPtr& item)
{
    if (!Ready())
        return NotReady;
    if (!item)
        return "eşya yok";
    if (item->Def() && !item->Def()->CanDrop())
        return "bu eşya atılamaz";
    // The discard command names no item, only a place on the ground, so the item must lie on the
    // pointer first. If it is there already no move is needed; if another one is, dropping would
    // concern the wrong item.
    const ItemPtr held = At(ZelkPanels::Mouse, 0, 0);
    if (held && held->Erid != item->Erid)
        return "fare dolu";
    if (Refusal no = held ? Refusal() : Move(item, ZelkPanels::Mouse, 0, 0))
        return no;
    Send(Net::CmdDiscardItem{SelfPos().X, SelfPos().Y});
    return {};
}

Refusal ZelkInventory::SortPanel(int32_t panel)
{
    if (!Ready())
        return NotReady;
    if (PlayerTradeOpen())
        return Tell(Kind::Floating, SortInTradeText, "Ç.40", "oyuncu ticareti açık");
    if (Real() - _lastSort < SortSpacing)
        return {};    // it is in order already
    _lastSort = Real();
    Send(Net::CmdRaw{.Cmd = Protocol::Game::FmiCmd::FMI_CTOS_ER_SORT_TRIM_PANEL, .P1 = uint16_t(panel), .Note = "düzenle"});
    SortsSent++;
    AwaitSorted(panel);
    return {};
}

// Notes that an order from the server is due. Until it comes or LongestSort passes, IsBeingSorted
// holds the panel's items back.
void ZelkInventory::AwaitSorted(int32_t panel)
{
    Sorting& sorting = _sorting[panel];
    // Must be worked out before Until is renewed. A second sort while the first is awaited adds
    // one answer to skip: 0 becomes 1. Otherwise there is one to skip if VerifyMoves has asked for
    // this panel, and none if not.
    sorting.EarlierAnswers = Real() < sorting.Until ? sorting.EarlierAnswers + 1 : _unconfirmed.Asked.contains(panel);
    sorting.Until = Real() + LongestSort;
    // The sort decides the places anew, so items of this panel lose their protection; otherwise
    // OnContents would keep them at their old cells.
    std::erase_if(_unconfirmed.Overtaken, [&](uint32_t erid) { return Find(erid) && Find(erid)->Panel == panel; });
}

bool ZelkInventory::IsBeingSorted(const ItemPtr& item) const
{
    const auto sorting = item ? _sorting.find(item->Panel) : _sorting.end();
    // After the deadline items are free again even though the entry may still be in the map.
    return sorting != _sorting.end() && Real() < sorting->second.Until;
}

Refusal ZelkInventory::PickUp(const Engine::Ref<ZelkGroundItem>& g)
{
    return ZelkGroundItems::Instance ? ZelkGroundItems::Instance->PickUp(g) : "yer eşyası yöneticisi yok";
}

}
