/*
 * Answers what a client asks about its items and holds the shared functions through which other
 * code gives, takes, shows and pays. A character's items lie in one list, Who.Items, and each item
 * knows its own place by Panel, X and Y, so a move rewrites three fields and leaves the list
 * alone. Handlers look an item up by place, check it against IsPlace and WhyNotWorn, change it,
 * then tell the client. Adding or removing an item shifts the list, so pointers and references
 * into it must not be used afterwards. What others see is found by taking Shown before a change
 * and handing it to ShowChange after.
 */
#include "Server/Items/Bag.h"

#include "Base/Format.h"
#include "Features/Items/ZelkItem.h"
#include "GameData/Items/EquipSlots.h"
#include "Protocol/Game/Items/ItemRequests.h"
#include "Protocol/Game/World/BagMessages.h"
#include "Server/Character/Attributes.h"
#include "Server/Combat/Fighting.h"
#include "Server/Core/Area.h"
#include "Server/Core/Spoken.h"
#include "Server/Forge/Smith.h"
#include "Server/Items/WorkPanel.h"
#include "Server/Skills/SkillPanel.h"
#include "Server/Trade/Depot.h"
#include "Server/Trade/Privileges.h"
#include "Server/Trade/Stalls.h"

namespace Server {

using namespace Zelk::Protocol::Game;
using Zelk::GameData::Items::DressPos;
using Zelk::GameData::Items::EquipSlots::CanEquipAt;
namespace ZelkPanels = Zelk::Items::ZelkPanels;

namespace {

constexpr int32_t BagPanel = UiPanel::Item1, WornPanel = UiPanel::Equipment1, MousePanel = UiPanel::Mouse;
// Compared after dividing the id: 440612 / 100 is 4406, and 490001 / 10'000 is 49.
constexpr uint32_t Chests = 4406, Cimelia = 49;    // their ids begin so
constexpr uint32_t OpensForNothing = 0xFFFFFFFD;

/// Why somebody can't wear it; null: it fits.
const char* WhyNotWorn(const Player& player, const Item& item, int32_t place)
{
    // The first rule that fails gives the reason. The texts continue a sentence that OnMove
    // begins, while PutOn only asks whether there is one.
    const ItemKind kind = player.World.Rows.ItemOf(item.ExcelId);
    const int32_t level = player.Who.Level, own = 1 << int32_t(player.Who.Profession);
    if (!CanEquipAt(int32_t(item.ExcelId), place))
        return "isn't worn there";
    // A positive NeedLevel is the least level; a negative one is a ceiling that is itself shut
    // out. With -30, level 29 may wear it and level 30 may not.
    if (kind.NeedLevel > 0 ? level < kind.NeedLevel : kind.NeedLevel < 0 && level >= -kind.NeedLevel)
        return "is not for that level";
    // NeedProfession is a set of bits and 0 lets everybody in. Profession 2 has the bit 1 << 2 =
    // 4, so a mask of 6 admits it and a mask of 3 doesn't.
    if (kind.NeedProfession != 0 && (kind.NeedProfession & own) == 0)
        return "is not for that profession";
    // A negative NeedSex fits both.
    return kind.NeedSex >= 0 && kind.NeedSex != player.Who.Sex ? "is for the other sex" : nullptr;
}

// Kept for each player in More: the world time from which a thing may be used again.
struct Waits {
    std::map<int32_t, int64_t> Until;    // by suit, or by kind
};

// Things of one suit share one wait. Suits are stored negated so that suit 5 and kind 5 don't meet
// under the same key. A key not seen before starts at 0, which means no wait, and the reference
// lets OnUse write the new time through it.
int64_t& UsableFrom(Player& player, const ItemKind& kind)
{
    return player.More.Get<Waits>().Until[kind.Suit > 0 ? -kind.Suit : int32_t(kind.ExcelId)];
}

// With a wait of 10 seconds, a second use in the first second is dropped without a word, one after
// that is reported through Refuse, and one in the last half second is let through. It only looks:
// OnUse sets the new time, once the thing really is used up.
bool MayUse(Player& player, const ItemKind& kind)
{
    constexpr int64_t AnswerMs = 1000, EarlyMs = 500;    // a client learns with the answer to the first use that it has to wait
    const int64_t wait = int64_t(kind.WaitSeconds) * 1000, left = UsableFrom(player, kind) - player.World.Now;
    const bool isAbove = kind.NeedLevel > player.Who.Level, isEarly = left > EarlyMs;
    if (isAbove || (isEarly && left < wait - AnswerMs))
        player.Refuse(Zelk::Base::Format("uses {0} {1}", kind.ExcelId, isAbove ? "above its level" : "again too soon"));
    return !isAbove && !isEarly;
}

// Tells whether a cell exists and is open to this player, not whether it is empty. OnMove and the
// split look for an occupant themselves.
bool IsPlace(Player& player, int32_t panel, int32_t x, int32_t y)
{
    if (panel == BagPanel)
        return x >= 0 && x < Bag::Width && y >= 0 && x + y * Bag::Width < Bag::OpenCells;
    // What is worn lies in a single row, and x is the slot.
    if (panel == WornPanel)
        return x >= 0 && x < Zelk::GameData::Items::EquipSlots::Count && y == 0;
    return (panel == MousePanel && x == 0 && y == 0) || WorkPanel::IsCell(panel, x, y) || Depot::IsCell(player, panel, x, y)
           || Stalls::IsCell(player, panel, x, y) || KeptPanels::IsCell(panel, x, y);
}

// Tries the cells row by row and writes each into the item as it goes: cell 13 is x 5, y 1.
// Without room the item is left pointing at the last cell, and an item already in the list would
// find itself in each cell it tries. So give it a new item or a copy, never one from Who.Items.
bool FreeCell(Character& who, Item& item)
{
    item.Panel = uint8_t(BagPanel);
    for (int32_t cell = 0; cell < Bag::OpenCells; cell++) {
        item.X = uint8_t(cell % Bag::Width);
        item.Y = uint8_t(cell / Bag::Width);
        if (!Bag::At(who, BagPanel, item.X, item.Y))
            return true;
    }
    return false;
}

// For worn items only, whose X is the slot.
EquipmentInfo Look(const Catalog& rows, const Item& item)
{
    EquipmentInfo info{.ShapeId = rows.ItemOf(item.ExcelId).ShapeId, .ExcelId = item.ExcelId};
    info.SetDressPos(item.X);
    return info;
}

// Skills are sent by their own code, and a panel that can't hold items gets no answer.
void SendPanel(Player& player, int32_t panel)
{
    if (panel == UiPanel::Skill1)
        return SkillPanel::Send(player);
    if (!UiPanel::IsCanPutItemPanel(panel))
        return;
    player.SendAll(ItemMessages::UpdateUiItem(panel, Bag::In(player.Who, panel), true, false));
}

void OnOpenPanelsWanted(Player& player, const HPackMessage& request)
{
    player.Send(ItemMessages::CanOptItemPanelRet(request.Para1, {BagPanel}));
}

void OnPanelWanted(Player& player, const HPackMessage& request)
{
    const auto wanted = GetUiItemInfoRequest::Parse(request);
    if (!wanted)
        return;
    if (wanted->Kind == GetUiItemInfoKind::Batch)
        for (const char panel : wanted->Panels)
            SendPanel(player, uint8_t(panel));
    else
        SendPanel(player, wanted->Panel);
}

/// The client has moved the items already. It hears from us only when that was wrong, and what others see.
void OnMove(Player& player, const HPackMessage& request)
{
    const auto wanted = UpdateItemPosRequest::Parse(request);
    if (!wanted)
        return;
    // All items are looked up before one of them moves, so that a swap works: A goes to B's cell
    // and B to A's in one request. An item that isn't found is kept as null, so that both lists
    // share their indices.
    std::vector<Item*> moved;
    bool allowed = true;
    for (const ItemMove& move : wanted->Moves) {
        Item* const item = Bag::At(player.Who, move.SrcPanel, move.SrcX, move.SrcY);
        allowed = allowed && item && IsPlace(player, move.DstPanel, move.DstX, move.DstY);
        if (const char* const fault = item && move.DstPanel == WornPanel ? WhyNotWorn(player, *item, move.DstX) : nullptr) {
            player.Refuse(Zelk::Base::Format("wears {0}, which {1}", item->ExcelId, fault));
            allowed = false;
        }
        moved.push_back(item);
    }
    // A target must be empty or held by something that leaves in the same request. This needs the
    // complete list, hence the second loop.
    for (const ItemMove& move : wanted->Moves) {
        Item* const there = Bag::At(player.Who, move.DstPanel, move.DstX, move.DstY);
        allowed = allowed && (!there || std::find(moved.begin(), moved.end(), there) != moved.end());
    }
    // Nothing has been changed yet, and one bad move turns down the whole request. Showing each
    // item where it still lies undoes what the client did on its own screen.
    if (!allowed) {
        for (size_t i = 0; i < moved.size(); i++) {
            // Such a thing would otherwise stay on the mouse, so it goes into the bag; Stow shows
            // it there. If the bag is full too, it is shown on the mouse again.
            const bool isPutBack =    // into a storage that is closed by now
                moved[i] && moved[i]->Panel == MousePanel && ZelkPanels::IsDepot(wanted->Moves[i].DstPanel);
            if (moved[i] && !(isPutBack && Bag::Stow(player, *moved[i])))
                Bag::Show(player, *moved[i]);
        }
        return;
    }
    // Has to be taken before the places are rewritten, or ShowChange would find no difference.
    const Bag::Equipment before = Bag::Shown(player);
    // No entry is null here, since a missing item has already cleared allowed. Only fields change,
    // so the pointers hold for the whole loop.
    for (size_t i = 0; i < moved.size(); i++) {
        moved[i]->Panel = uint8_t(wanted->Moves[i].DstPanel);
        moved[i]->X = uint8_t(wanted->Moves[i].DstX);
        moved[i]->Y = uint8_t(wanted->Moves[i].DstY);
    }
    // Comes before ShowChange, because Shown asks Stances whether the costume is to be seen.
    if (std::ranges::any_of(wanted->Moves, [](const ItemMove& move) {
            return move.DstPanel == WornPanel && move.DstX == int32_t(DressPos::FashionBody);
        }))
        Stances::ShowDress(player);
    Bag::ShowChange(player, before);
    if (std::ranges::any_of(wanted->Moves, [](const ItemMove& move) {
            return ZelkPanels::IsEquipLockPanel(move.SrcPanel) || ZelkPanels::IsEquipLockPanel(move.DstPanel);
        }))
        Attributes::Show(player);
}

/// What a click of the right button does with fashion. The client leaves that to us, other than with armour.
bool PutOn(Player& player, Item& item)
{
    // False has two meanings: it is no fashion, or this player can't wear it. OnUse asks for the
    // slot once more to tell them apart.
    const int32_t place = Zelk::GameData::Items::EquipSlots::FashionDressPos(int32_t(item.ExcelId));
    if (place < 0 || WhyNotWorn(player, item, place))
        return false;
    const Bag::Equipment before = Bag::Shown(player);
    // What was worn goes to the cell the new piece comes from, so this works with a full bag. It
    // must take over that place before the new piece gives it up below.
    if (Item* const worn = Bag::At(player.Who, WornPanel, place, 0)) {
        std::tie(worn->Panel, worn->X, worn->Y) = std::tuple(item.Panel, item.X, item.Y);
        Bag::Show(player, *worn);
    }
    std::tie(item.Panel, item.X, item.Y) = std::tuple(uint8_t(WornPanel), uint8_t(place), uint8_t(0));
    Bag::Show(player, item);
    Stances::ShowDress(player);
    Bag::ShowChange(player, before);
    Attributes::Show(player);
    return true;
}

// Serves both requests; IsSplit in the parsed one tells which it is.
void OnSplitOrUnite(Player& player, const HPackMessage& request)
{
    const auto wanted = SplitUniteItemRequest::Parse(request);
    if (!wanted)
        return;
    const ItemMove& m = wanted->Move;
    Item* const from = Bag::At(player.Who, m.SrcPanel, m.SrcX, m.SrcY);
    Item* const to = Bag::At(player.Who, m.DstPanel, m.DstX, m.DstY);
    // A stack united with itself would first grow and then be taken from, so the same cell twice
    // is ignored.
    if (!from || from == to)
        return;
    if (!wanted->IsSplit) {
        if (!to || to->ExcelId != from->ExcelId)
            return;
        // Only what fits goes over: with stacks of 99, 20 put onto 90 moves 9 and leaves 11
        // behind.
        const int32_t count = std::min(from->Count, player.World.Rows.ItemOf(to->ExcelId).MaxStack - to->Count);
        // The target is filled and shown first. Remove may erase the source and shift the list,
        // and then this pointer would no longer be good.
        to->Count += count;
        Bag::Show(player, *to);
        return Bag::Remove(player, *from, count, Bag::Reason::Other);
    }
    // At least one has to stay behind, and the new stack needs an empty cell.
    if (to || wanted->Count >= from->Count || !IsPlace(player, m.DstPanel, m.DstX, m.DstY))
        return;
    // The new stack is a copy with all the properties of the old one, but it needs an Erid of its
    // own, since Find and Remove go by that alone.
    Item part = *from;
    part.Erid = player.World.NewErid();
    part.Panel = uint8_t(m.DstPanel);
    part.X = uint8_t(m.DstX);
    part.Y = uint8_t(m.DstY);
    part.Count = wanted->Count;
    // Remove comes before push_back, which may move the whole list and leave the source pointer
    // dangling.
    Bag::Remove(player, *from, wanted->Count, Bag::Reason::Other);
    player.Who.Items.push_back(part);
    Bag::Show(player, part);
}

/// Stacks of the same kind fill each other up; what is bound stays apart.
void JoinStacks(Player& player, int32_t panel)
{
    auto& items = player.Who.Items;
    for (size_t into = 0; into < items.size(); into++)
        for (size_t from = into + 1; from < items.size(); from++) {
            Item &to = items[into], &other = items[from];
            if (to.Panel != panel || other.Panel != panel || to.ExcelId != other.ExcelId || to.DealType != other.DealType)
                continue;
            // A full stack takes nothing, and so does one above the limit, thanks to the lower
            // bound of 0. With a limit of 20, stacks of 15, 10 and 8 become 20, 5 and 8, then 20,
            // 13 and 0.
            const int32_t count = std::clamp(player.World.Rows.ItemOf(to.ExcelId).MaxStack - to.Count, 0, other.Count);
            to.Count += count;
            other.Count -= count;
        }
    // Emptied stacks go only now, since the loops count on indices that stay put. No message is
    // sent for them; OnSort sends the whole panel.
    std::erase_if(items, [panel](const Item& item) { return item.Panel == panel && item.Count <= 0; });
}

void OnSort(Player& player, const HPackMessage& request)
{
    // Must come before the pointers are gathered, because it erases from the list.
    JoinStacks(player, request.Para1);
    std::vector<Item*> items;
    for (Item& item : player.Who.Items)
        if (item.Panel == request.Para1)
            items.push_back(&item);
    // Stable, so stacks of one kind keep their order in the list, with the filled ones ahead of
    // the rest.
    std::stable_sort(items.begin(), items.end(), [](const Item* a, const Item* b) { return a->ExcelId < b->ExcelId; });
    for (size_t cell = 0; cell < items.size(); cell++) {
        items[cell]->X = uint8_t(cell % size_t(Bag::Width));
        items[cell]->Y = uint8_t(cell / size_t(Bag::Width));
    }
    SendPanel(player, request.Para1);
}

void OnUse(Player& player, const HPackMessage& request)
{
    const auto wanted = UseItemRequest::Parse(request);
    Item* const item = wanted ? Bag::At(player.Who, wanted->Panel, wanted->X, wanted->Y) : nullptr;
    // Ids from 480000 to 489999, and only for the dead. This comes before MayUse, so neither level
    // nor wait is asked for.
    if (item && player.Dead && item->ExcelId / 10'000 == 48) {    // what brings the dead back
        Bag::Remove(player, *item, 1, Bag::Reason::Used);
        return Reliving::InPlace(player);
    }
    const ItemKind kind = player.World.Rows.ItemOf(item ? item->ExcelId : 0);
    // The order counts: PutOn changes things, so it runs last, after the level and the wait have
    // been checked. True from it means that the click is dealt with.
    if (!item || player.Dead || !MayUse(player, kind) || PutOn(player, *item))
        return;
    // Fashion that gets this far was refused by PutOn.
    if (Zelk::GameData::Items::EquipSlots::FashionDressPos(int32_t(item->ExcelId)) >= 0)
        return player.Call(Spoken("Bu eşyayı giyemezsin.", "You cannot wear this item."));
    // An area that claims this id handles the use alone. Neither the wait nor the removal below
    // happens then, so both are left to its handler.
    for (const auto& [_, area] : Area::All())
        for (const auto& [excelId, use] : area.ItemUses)
            if (excelId == item->ExcelId)
                return use(player);
    const bool isCard = Privileges::Use(player, item->ExcelId);
    // Neither a card nor a potion: whoever listens to Uses may act on it. Whether somebody did is
    // judged by the number in the bag, so a listener that takes nothing still brings up the
    // message. The id is copied first, as a listener may remove the item.
    if (!isCard && kind.Heals <= 0 && kind.Mana <= 0) {
        const uint32_t thing = item->ExcelId;
        const int32_t before = Bag::Count(player.Who, thing);
        Bag::Uses().Raise(player, thing);
        if (Bag::Count(player.Who, thing) == before)
            Bag::NothingHappens(player);
        return;
    }
    // The wait begins only here, for cards and for what restores health or mana.
    UsableFrom(player, kind) = player.World.Now + int64_t(kind.WaitSeconds) * 1000;
    Bag::Remove(player, *item, 1, Bag::Reason::Used);
    if (!isCard)
        player.SetHp(player.Hp + kind.Heals);
    // Adding to 0 would turn a full store into just the potion's worth.
    if (!isCard && kind.Mana > 0 && player.Who.Mp > 0) {    // 0 is all of it
        player.Who.Mp += kind.Mana;
        Attributes::Show(player);    // cuts it to the most, and tells it
    }
}

void OnEntered(Player& player)
{
    player.Send(BagMessages::ChangeBackNum(uint8_t(Bag::OpenCells), 0, 0, 0));
    player.Send(ItemMessages::SetMoneyLogin(0, player.Who.Money, player.Who.FreeMoney));
}

// The item is found by its Erid, with which the data begins, and not by its place. The same data
// goes back with the answer.
void OnActivate(Player& player, const HPackMessage& request)
{
    Item* const item = Bag::Find(player.Who, ArchiveReader(request.Data).U32());
    if (!item)
        return;
    item->Active = request.Para2 != 0;
    player.Send({FmiCmd::FMI_STOC_ACTIVE_ITEM_RETURN, request.Para1, item->Active, 0, request.Data});
}

const Area bag("Bag", {.Requests = {{FmiCmd::FMI_CTOS_ER_GET_CAN_OPT_ITEM_PANEL, OnOpenPanelsWanted},
                                    {FmiCmd::FMI_CTOS_ER_GETUIITEMINFO, OnPanelWanted},
                                    {FmiCmd::FMI_CTOS_ER_UPDATEUIITEMPOS, OnMove},
                                    {FmiCmd::FMI_CTOS_ER_SPLIT_ITEM, OnSplitOrUnite},
                                    {FmiCmd::FMI_CTOS_ER_UNITE_ITEM, OnSplitOrUnite},
                                    {FmiCmd::FMI_CTOS_ER_SORT_TRIM_PANEL, OnSort},
                                    {FmiCmd::FMI_CTOS_ER_USEUIITEM, OnUse},
                                    {FmiCmd::FMI_CTOS_ER_ACTIVE_ITEM, OnActivate}},
                       .Entered = OnEntered});

}

// Made at the first call, so code that subscribes while the program's globals are still being
// built finds it ready.
Zelk::Base::Event<Player&, uint32_t>& Bag::Uses()
{
    static Zelk::Base::Event<Player&, uint32_t> uses;
    return uses;
}

// The pointer is good until something is added to the list or removed from it.
Item* Bag::At(Character& who, int32_t panel, int32_t x, int32_t y)
{
    for (Item& item : who.Items)
        if (item.Panel == panel && item.X == x && item.Y == y)
            return &item;
    return nullptr;
}

Item* Bag::Find(Character& who, uint32_t erid)
{
    for (Item& item : who.Items)
        if (item.Erid == erid)
            return &item;
    return nullptr;
}

// Copies, so the caller may change the list while going through them.
std::vector<Item> Bag::In(const Character& who, int32_t panel)
{
    std::vector<Item> items;
    std::ranges::copy_if(who.Items, std::back_inserter(items), [panel](const Item& item) { return item.Panel == panel; });
    return items;
}

// What is worn or lies in a storage doesn't count.
int32_t Bag::Count(const Character& who, uint32_t excelId)
{
    int32_t count = 0;
    for (const Item& item : who.Items)
        if (item.ExcelId == excelId && item.Panel == BagPanel)
            count += item.Count;
    return count;
}

// The caller still has to give it an Erid, a place and, for a stack, its count.
Item Bag::New(const Catalog& rows, uint32_t excelId)
{
    const ItemKind kind = rows.ItemOf(excelId);
    Item item;
    item.ExcelId = excelId;
    item.Wear = kind.WearMax;
    item.MatchingLevel = uint8_t(kind.Star);
    size_t slot = 0;
    for (const auto& [effect, value] : kind.Effects)
        item.SetEffect(slot++, effect, value, 0, 1);
    if (excelId / 10'000 == Cimelia)
        item.Hire.emplace();
    // 440612 gets its box here; 440600 begins with the same digits but ends in 00 and gets none.
    if (excelId / 100 == Chests && excelId % 100 != 0)    // 440600 is a horn
        item.Box = {.UsedNum = 0, .FreeNum = 1, .OverCount = 1, .FreeExpendType = OpensForNothing};
    Smith::DescribeCard(item);
    return item;
}

// Draws a new Erid, where Receive keeps the one the item has.
bool Bag::Add(Player& player, Item item)
{
    item.Erid = player.World.NewErid();
    return Receive(player, item);
}

bool Bag::Receive(Player& player, Item item)
{
    if (!FreeCell(player.Who, item))
        return false;
    Show(player, player.Who.Items.emplace_back(item));
    return true;
}

bool Bag::Stow(Player& player, Item& item)
{
    // FreeCell works on a copy, so without room the item stays as and where it was.
    Item moved = item;
    if (!FreeCell(player.Who, moved))
        return false;
    Show(player, item = moved);
    return true;
}

// The Erid must belong to something the player has, since it isn't checked, and that must lie
// outside the bag, or it could be poured into itself. With stacks of 20, 12 put back onto 15 and
// 18 fill up 5 and 2, and the last 5 go to a free cell. False can come after some have already
// moved; the rest then stays where it was.
bool Bag::PutBack(Player& player, uint32_t erid)
{
    // A copy, because Remove erases the original with its last piece. Remove finds it by Erid, so
    // the old count in the copy does no harm.
    const Item what = *Find(player.Who, erid);
    const int32_t stack = player.World.Rows.ItemOf(what.ExcelId).MaxStack;
    int32_t left = what.Count;
    for (Item& to : player.Who.Items) {
        if (to.Panel != BagPanel || to.ExcelId != what.ExcelId || to.DealType != what.DealType || to.Count >= stack)
            continue;
        const int32_t count = std::min(stack - to.Count, left);
        to.Count += count;
        left -= count;
        Show(player, to);
        Remove(player, what, count, Reason::Other);
        if (left == 0)
            return true;    // it is gone, and the list has changed
    }
    return Stow(player, *Find(player.Who, erid));
}

// Fills the stacks in the bag first, then opens new ones: 50 with a limit of 20 and a stack of 15
// go as 5, 20, 20 and 5. When the cells run out it keeps what it has given and returns that
// number.
int32_t Bag::Give(Player& player, uint32_t excelId, int32_t count)
{
    // A kind with a limit of 0 still lies one to a cell; otherwise the loop below would lay down
    // empty stacks without getting nearer its end.
    const int32_t stack = std::max(1, player.World.Rows.ItemOf(excelId).MaxStack);
    int32_t left = count;
    for (Item& item : player.Who.Items) {
        const int32_t room = item.ExcelId == excelId && item.Panel == BagPanel ? stack - item.Count : 0;
        if (room <= 0 || left <= 0)
            continue;
        const int32_t more = std::min(room, left);
        item.Count += more;
        left -= more;
        Show(player, item);
    }
    while (left > 0) {
        Item item = New(player.World.Rows, excelId);
        if (!FreeCell(player.Who, item))
            break;
        item.Erid = player.World.NewErid();
        item.Count = std::min(stack, left);
        left -= item.Count;
        player.Who.Items.push_back(item);
        Show(player, item);
    }
    return count - left;
}

// Counts as Give fills, free cells and the gaps in stacks of the kind: 46 cells taken, a limit of
// 20 and a stack of 15 make 2 * 20 + 5 = 45. In 64 bits, since cells times a large limit may not
// fit into 32.
bool Bag::HasRoom(const Player& player, uint32_t excelId, int32_t count)
{
    const int64_t stack = std::max(1, player.World.Rows.ItemOf(excelId).MaxStack);
    const std::vector<Item> carried = In(player.Who, BagPanel);
    int64_t room = (OpenCells - int64_t(carried.size())) * stack;
    for (const Item& item : carried)
        room += item.ExcelId == excelId ? std::max<int64_t>(0, stack - item.Count) : 0;
    return room >= count;
}

bool Bag::GiveAll(Player& player, uint32_t excelId, int32_t count)
{
    // Asking first is what makes it all or nothing, since Give alone would stop halfway.
    return HasRoom(player, excelId, count) && Give(player, excelId, count) == count;
}

int32_t Bag::Take(Player& player, uint32_t excelId, int32_t count)
{
    int32_t taken = 0;
    // Goes through a copy, because Remove erases from the real list. If there are too few it takes
    // them all the same, so a caller that needs the full number must count first.
    for (const Item& item : std::vector<Item>(player.Who.Items))
        if (item.ExcelId == excelId && item.Panel == BagPanel && taken < count) {
            const int32_t part = std::min(item.Count, count - taken);
            taken += part;
            Remove(player, item, part, Reason::Other);
        }
    return taken;
}

// Only the Erid of which is used, so an outdated copy will do. Taking more than there is removes
// the item.
void Bag::Remove(Player& player, const Item& which, int32_t count, uint16_t reason)
{
    Item* const item = Find(player.Who, which.Erid);
    if (!item)
        return;
    item->Count -= count;
    if (item->Count > 0)
        return player.Send(ItemMessages::UpdateItemContain(reason, {{item->Erid, item->Panel, item->X, item->Y, item->Count}}));
    // Sent before the erase, while the item can still be read. Everything behind it in the list
    // then moves up by one.
    player.Send(ItemMessages::RemoveUiItem(reason, {{item->Panel, item->X, item->Y, item->Erid}}));
    player.Who.Items.erase(player.Who.Items.begin() + (item - player.Who.Items.data()));
}

void Bag::Show(Player& player, const Item& item) { player.SendAll(ItemMessages::UpdateUiItem(item.Panel, {item}, false, false)); }

void Bag::NothingHappens(const Player& player) { player.Call(Spoken("Burada bir işe yaramıyor.", "Nothing happens.")); }

void Bag::SayFull(const Player& player) { player.Call(Spoken("Çantan dolu.", "Your bag is full.")); }

void Bag::Pay(Player& player, int64_t bound)
{
    const uint32_t before = player.Who.Money;
    // Stops at 0 and at INT32_MAX and doesn't fail: 100 with -250 leaves 0, and the client is told
    // -100, the real change. Where the full price has to be there, use Spend.
    player.Who.Money = uint32_t(std::clamp<int64_t>(int64_t(before) + bound, 0, INT32_MAX));
    player.Send(ItemMessages::SetMoneyChanged(0, player.Who.Money, int32_t(player.Who.Money - before), player.Who.FreeMoney, 0));
}

void Bag::PayFree(Player& player, int64_t free)
{
    const uint32_t before = player.Who.FreeMoney;
    // The same limits as in Pay, for the money that isn't bound.
    player.Who.FreeMoney = uint32_t(std::clamp<int64_t>(int64_t(before) + free, 0, INT32_MAX));
    player.Send(
        ItemMessages::SetMoneyChanged(0, player.Who.Money, 0, player.Who.FreeMoney, int32_t(player.Who.FreeMoney - before)));
}

// Added up in 64 bits, since the two sums together may not fit into 32.
bool Bag::CanSpend(const Player& player, int64_t copper) { return int64_t(player.Who.Money) + player.Who.FreeMoney >= copper; }

bool Bag::Spend(Player& player, int64_t copper, uint32_t kind)
{
    // A negative price would pass CanSpend, so it is turned away by itself.
    if (copper < 0 || !CanSpend(player, copper))
        return false;
    Character& who = player.Who;
    // With 30 bound and 100 free, a price of 50 takes 30 and 20. CanSpend has made sure that the
    // free money covers the rest.
    const auto bound = uint32_t(std::min<int64_t>(copper, who.Money)), free = uint32_t(copper - bound);
    who.Money -= bound;
    who.FreeMoney -= free;
    player.Send(ItemMessages::SetMoneyChanged(kind, who.Money, -int32_t(bound), who.FreeMoney, -int32_t(free)));
    return true;
}

Bag::Equipment Bag::Worn(const Catalog& rows, const Character& who)
{
    Equipment worn;
    for (const Item& item : who.Items)
        if (item.Panel == WornPanel)
            worn.at(item.X) = Look(rows, item);
    return worn;
}

Bag::Equipment Bag::Shown(const Player& player)
{
    constexpr auto body = size_t(DressPos::Body), costumes = size_t(DressPos::FashionBody);
    Equipment shown = Worn(player.World.Rows, player.Who);
    // The costume's own slot is always emptied. A costume that is to be seen takes the place of
    // the armour under the body's slot number; otherwise the armour stays.
    const std::optional<EquipmentInfo> costume = std::exchange(shown[costumes], std::nullopt);
    if (costume && Stances::ShowsDress(player)) {
        shown[body] = costume;
        shown[body]->SetDressPos(body);
    }
    return shown;
}

// Sends only slots whose kind differs, with an empty one counting as 0. Changing armour under a
// visible costume therefore sends nothing for the body, and neither does swapping a piece for
// another of the same kind.
void Bag::ShowChange(Player& player, const Equipment& before)
{
    const Equipment after = Shown(player);
    for (uint32_t pos = 0; pos < after.size(); pos++)
        if ((before[pos] ? before[pos]->ExcelId : 0) != (after[pos] ? after[pos]->ExcelId : 0))
            player.World.ToAll(
                player, ItemMessages::ChangeEquipment(player.Crid, after[pos].value_or(ItemMessages::UnequippedInfo(pos))));
}

}
