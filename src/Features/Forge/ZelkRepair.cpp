/*
 * Sends repair requests, books the replies, and warns about worn gear. Each request passes
 * CanRepair and is recorded by Begin before it is sent; until the answer or a timeout, wear and
 * money messages are added to it, and Finish publishes the result. OnWear also drives the
 * durability events, the repeated wear tip and the notices per equipment slot. Tick expires
 * waiting repairs and identifications, and OnEvent passes identification replies on to
 * FinishIdentify.
 */
#include "Features/Forge/ZelkRepair.h"

#include "Features/Items/ZelkInventory.h"
#include "Features/Items/ZelkItemTipData.h"
#include "Game/Notices/ZelkNotice.h"
#include "GameData/Items/ItemPricing.h"
#include "Protocol/Game/Items/RepairMessages.h"

namespace Zelk::Repair {

using namespace Protocol::Game::FmiCmd;
using Base::Format;
using Base::Refusal;
using Items::ZelkPanels::Equipment;
using Protocol::Game::RepairMode;
using Protocol::Game::ArchiveExtensions::Pack;
using UI::ZelkUiNotify::Kind;
namespace Notice = UI::ZelkNotice;

std::string ZelkRepairResult::ToString() const
{
    // Indexed by Kind, so the names have to keep the order of the enum.
    constexpr const char* names[] = {"One", "Body", "All", "Auto", "Unsolicited"};
    return Format("{0}: {1} {2}, ücret {3} (tahmin {4}), {5} eşya", names[size_t(Kind)],
                  Code ? std::to_string(*Code) : "yanıt yok", Text, Cost(), Estimate, Changed.size());
}

ZelkRepair::ZelkRepair(Systems::ZelkLink& link) : ZelkModule(link), Items(Economy::ZelkEcoItems::For(link))
{
    Keep(Items.WearChanged.Subscribe([this](const ItemPtr& item, int32_t old) { OnWear(item, old); }));
    // Putting gear on may change no wear value, so a change of the equipment panel has to start a
    // check too.
    Keep(Items.PanelChanged.Subscribe([this](int32_t panel) {
        if (panel == Equipment)
            EquipWearScan();
    }));
}

ItemList ZelkRepair::EquippedWithWear() const
{
    ItemList worn = Equipped();
    std::erase_if(worn, [](const ItemPtr& item) { return !item->HasWear(); });
    return worn;
}

ItemList ZelkRepair::NeedingRepair(ZelkRepairKind kind) const
{
    ItemList found = Equipped();
    // Just the kind All looks into the bags; the other kinds see what is worn.
    if (kind == ZelkRepairKind::All)
        for (const int32_t bag : Items::ZelkInventory::FlagPanels)
            std::ranges::copy(Items.InPanel(bag), std::back_inserter(found));
    std::erase_if(found, [](const ItemPtr& item) { return !item->NeedsRepair() || IsFoodOrWine(item); });
    return found;
}

int32_t ZelkRepair::BrokenCount() const { return int32_t(std::ranges::count_if(Equipped(), &Items::ZelkItem::IsBroken)); }

int32_t ZelkRepair::WorstEquippedState() const
{
    // A higher state is a worse one, and -1 remains when nothing is worn.
    int32_t worst = -1;
    for (const ItemPtr& item : Equipped())
        worst = std::max(worst, item->WearState());
    return worst;
}

int64_t ZelkRepair::Estimate(ZelkRepairKind kind) const
{
    int64_t sum = 0;
    for (const ItemPtr& item : NeedingRepair(kind))
        sum += std::max(0, Price(item));
    return sum;
}

bool ZelkRepair::IsFoodOrWine(const ItemPtr& item)
{
    return item && item->Def() && (item->Def()->SuitId == 3 || item->Def()->SuitId == 4);
}

int32_t ZelkRepair::Price(const ItemPtr& item)
{
    if (!item || !item->Def())
        return -1;
    // 0 means there is nothing to repair, as distinct from the -1 for an unknown price.
    return item->NeedsRepair()
               ? GameData::Items::ItemPricing::Repair(item->Def()->NeedLevel, item->Star, item->Wear, item->Def()->WearMax)
               : 0;
}

int32_t ZelkRepair::EquipWearState(int32_t wear, int32_t wearMax, bool needsRepair)
{
    if (wear < 0 || wearMax < 1)
        return WearNormal;
    // Zero is tested first because wear is a divisor further on. The division drops its remainder:
    // of 5000, a wear of 450 gives 11 and counts as nearly destroyed, 460 gives 10 and is normal,
    // provided the item needs repair.
    return wear == 0 ? WearDestroyed : needsRepair && (wear <= 100 || wearMax / wear > 10) ? WearDestroying : WearNormal;
}

std::string ZelkRepair::WearTipText(const ItemPtr& item, int32_t wear)
{
    const auto* row = item ? Items::ZelkItemTipData::Get(item->ExcelId) : nullptr;
    const std::string name = item ? item->Name() : "";
    const bool byTime = row && row->WearTimeLost >= 1 && row->WearTimeLost <= 3;
    // Wear that runs by time is shown in started minutes, so 150 gives 3; other wear is shown in
    // whole hundreds, so 1950 gives 19. The two texts take their arguments in opposite order.
    return byTime ? Notice::Text(WearTipTimeText, {wear / 60 + 1, name}) : Notice::Text(WearTipText11533, {name, wear / 100});
}

std::string ZelkRepair::RepairText(int32_t code) { return RepairTextId(code) ? Notice::Text(RepairTextId(code)) : ""; }

Refusal ZelkRepair::CanRepair(bool needSmith) const
{
    // The empty text at the end stands for no refusal. One repair may wait at a time, since the
    // answer is matched to the pending request.
    return !Link.InWorld               ? "oyunda değil"
           : _pending                  ? "önceki onarımın yanıtı bekleniyor"
           : needSmith && !SmithOpen() ? "demirci penceresi açık değil (NPC demirci, npcTürü 0)"
                                       : "";
}

int64_t ZelkRepair::Begin(ZelkRepairKind kind, int64_t estimate, uint32_t target)
{
    // Call this after CanRepair and before sending, so that wear and money messages find the
    // request to add themselves to.
    _pending.SetTimeout(ReplyTimeout);
    _pending.Begin({.Kind = kind, .TargetErid = target, .Estimate = estimate}, Link.Now());
    return estimate;
}

Refusal ZelkRepair::RepairOne(const ItemPtr& item)
{
    if (Refusal no = CanRepair(true))
        return no;
    // A missing item passes this test and is refused by RepairOneUnchecked.
    return item && !item->HasWear() ? item->Name() + ": dayanıklılığı yok" : RepairOneUnchecked(item);
}

Refusal ZelkRepair::RepairOneUnchecked(const ItemPtr& item)
{
    // This way needs neither an open smith window nor an item with durability, but still no other
    // repair may be waiting.
    if (Refusal no = CanRepair(false))
        return no;
    if (!item)
        return "eşya yok";
    const int64_t estimate = Begin(ZelkRepairKind::One, Price(item), item->Erid);
    Link.Raw(FMI_CTOS_ER_REPAIRITEM, uint16_t(item->Panel), uint16_t(RepairMode::One), None, Pack(item->Erid),
             Format("4270 tek {0} ({1},{2},{3}) wear {4}, tahmin {5}", item->Name(), item->Panel, item->X, item->Y, item->Wear,
                    estimate));
    return {};
}

Refusal ZelkRepair::RepairBody()
{
    if (Refusal no = CanRepair(true))
        return no;
    const int64_t estimate = Begin(ZelkRepairKind::Body, Estimate(ZelkRepairKind::Body));
    Link.Raw(FMI_CTOS_ER_REPAIRITEM, Equipment, uint16_t(RepairMode::Body), None, Pack(0),
             Format("4270 üstündekiler, tahmin {0}", estimate));
    return {};
}

Refusal ZelkRepair::RepairAll()
{
    if (Refusal no = CanRepair(true))
        return no;
    const int64_t estimate = Begin(ZelkRepairKind::All, Estimate(ZelkRepairKind::All));
    Link.Raw(FMI_CTOS_ER_REPAIRITEM, 0, uint16_t(RepairMode::All), None, {}, Format("4270 hepsi, tahmin {0}", estimate));
    return {};
}

Refusal ZelkRepair::RepairAuto()
{
    if (Refusal no = CanRepair(false))
        return no;
    // The estimate covers worn gear alone, although the request is recorded as Auto.
    const int64_t estimate = Begin(ZelkRepairKind::Auto, Estimate(ZelkRepairKind::Body));
    Link.Raw(FMI_CTOS_ER_AUTO_KILL_ADVANCE_FUNC, 0, None, None, {}, Format("4713 {{0}} oto-av onarımı, tahmin {0}", estimate));
    return {};
}

Refusal ZelkRepair::CloseTrade()
{
    if (!Link.InWorld)
        return "oyunda değil";
    Link.Raw(FMI_CTOS_ER_NPC_TRADEEND, None, None, None, Pack(-1), "4275 ticaret bitti");
    // The trade is dropped here at once, without waiting for the server's end message.
    SetTrade(-1, -1);
    return {};
}

void ZelkRepair::SetTrade(int32_t npcType, int32_t group)
{
    ShopGroup = group;
    if ((std::exchange(NpcType, npcType) == 0) == SmithOpen())
        return;
    Ev(SmithOpen() ? Format("demirci penceresi açık (grup {0})", group) : "demirci penceresi kapandı");
    SmithChanged.Raise(SmithOpen());
}

void ZelkRepair::Finish(ZelkRepairResult result, std::optional<int32_t> code)
{
    result.Code = code;
    result.Text = code ? RepairText(*code) : "";
    LastRepair = result;
    // A code without a text shows no notice. After a timeout there is no code, so the result has
    // an empty text and isn't logged as a failure.
    if (code && RepairTextId(*code))
        Tell(Kind::Floating, "tamir", RepairTextId(*code), "I.TAMIR.NPC.SONUC");
    Ev("onarım sonucu: " + result.ToString(), code.value_or(0) != 0);
    RepairDone.Raise(result);
}

void ZelkRepair::OnWear(const ItemPtr& item, int32_t old)
{
    const int32_t wear = item->Wear;
    WearUpdates++;
    // Wear changes that arrive while a repair is waiting are all booked to it, whatever caused
    // them.
    if (_pending)
        _pending.Get()->Changed.push_back({item, old, wear});
    Ev(Format("13326 {0} ({1},{2},{3}): {4} → {5} ({6})", item->Name(), item->Panel, item->X, item->Y, old, wear,
              item->WearText()));
    DurabilityChanged.Raise(item, old, wear);
    // At most one of the three events is raised. An unknown old wear of -1 becomes a huge unsigned
    // number and so counts as above the limit, which makes a low first reading raise
    // LowDurability; a further drop below the limit doesn't raise it again.
    if (old != 0 && wear == 0)
        Broken.Raise(item);
    else if (old == 0 && wear > 0)
        Restored.Raise(item);
    else if (uint32_t(old) >= WearTipBelow && wear > 0 && wear < WearTipBelow)
        LowDurability.Raise(item);
    // Each reading below the limit replaces the tip, which brings the newest value and starts its
    // count of showings over.
    if (wear < WearTipBelow)
        _tip = Tip{WearTipText(item, wear)};
    if (item->IsEquipped())
        EquipWearCheck(item);
}

void ZelkRepair::EquipWearCheck(const ItemPtr& item)
{
    const int32_t state = EquipWearState(item->Wear, item->WearMax(), item->NeedsRepair());
    // The state is stored even when no notice follows, so a return to normal lets the next decline
    // be told again. It is kept by slot, not by item: a swap for gear in the same state stays
    // quiet. A destroyed horse gets no notice, a nearly destroyed one does.
    if (std::exchange(_noticed[item->X], state) == state || state == WearNormal
        || (state == WearDestroyed && item->X == Items::ZelkDressPos::Horse))
        return;
    EquipWearNotices++;
    Tell(Kind::Floating, "tamir", state == WearDestroyed ? WearDestroyedText : WearDestroyingText, "W-5", {item->Name()});
}

void ZelkRepair::EquipWearScan()
{
    for (const ItemPtr& item : Equipped())
        EquipWearCheck(item);
    // Emptied slots are forgotten, so gear put there later is judged afresh.
    std::erase_if(_noticed, [this](const auto& noticed) { return !Items.At(Equipment, noticed.first, 0); });
}

void ZelkRepair::TickWearTip(double now)
{
    if (!_tip || now - _tip->ShownAt <= WearTipGap)
        return;
    _tip->ShownAt = now;
    WearTipsShown++;
    Tell(Kind::Floating, "tamir", _tip->Text, "11533:P2-B");
    // A tip is shown twice, more than WearTipGap apart, and then dropped.
    if (++_tip->Shown == 2)
        _tip.reset();
}

void ZelkRepair::Tick(double now)
{
    // A request that got no answer in time is finished without a code, so its listeners still hear
    // of it and a new one can start.
    if (const auto lost = _pending.Expire(now))
        Finish(*lost, {});
    if (const auto lost = _identifying.Expire(now))
        Report(*lost, {});
    TickWearTip(now);
}

void ZelkRepair::OnEvent(const Net::NetEvent& e)
{
    if (const auto* shop = e.As<Net::TradeEvent>()) {
        _pending.ForgetGivenUp();    // what was asked before the shop opened would have been answered by now
        SetTrade(shop->NpcType, int32_t(shop->Group));
    } else if (e.Is<Net::TradeEndEvent>()) {
        SetTrade(-1, -1);
    } else if (const auto* money = e.As<Net::MoneyEvent>(); money && money->Mode != None) {
        // The message doesn't say what was paid for, so it is added to whichever request is
        // waiting, and to both if a repair and an identification wait together.
        if (ZelkRepairResult* const repair = _pending.Get()) {
            repair->BoundDelta += money->BoundDelta;
            repair->FreeDelta += money->FreeDelta;
            repair->MoneyMessages++;
        }
        if (Identifying* const request = _identifying.Get()) {
            request->Result.BoundDelta += money->BoundDelta;
            request->Result.FreeDelta += money->FreeDelta;
        }
    } else if (const auto* identified = Is(e, FMI_STOC_CHECKUP_RETURN)) {
        FinishIdentify(identified->Para1);
    } else if (const auto* answer = Is(e, FMI_STOC_ER_REPAIRITEM_RETURN)) {
        const auto asked = _pending.Answer(Link.Now());
        // The cast restores the sign of a code sent in 16 bits: 65535 becomes -1. An answer nobody
        // waits for is reported with a default result.
        Finish(asked ? asked->Request : ZelkRepairResult(), int16_t(answer->Para1));
    }
}

void ZelkRepair::OnEnteredWorld()
{
    // Requests from before can't be matched to answers of the new session, so they are dropped
    // without a result.
    _pending.Clear();
    _identifying.Clear();
    SetTrade(-1, -1);
}

void ZelkRepair::OnLeftWorld()
{
    // The same reset closes the trade, which tells the listeners of SmithChanged if a smith was
    // open.
    OnEnteredWorld();
    _tip.reset();
    _noticed.clear();
    LastRepair.reset();
    LastIdentify.reset();
}

}
