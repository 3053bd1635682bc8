/*
 * Uses items, keeps their cooldowns and switches talismans on and off. Use sorts out talismans and
 * hands the rest to UseNow, which asks UseCheck, then the cooldown, and then sends the command.
 * The item is not changed at that point: the server's count or removal message leads to Used,
 * which starts the cooldown. A talisman likewise changes state only in OnTalisman, when the answer
 * is in.
 */
#include "Features/Items/ZelkInventory.h"

#include "Base/Bytes.h"
#include "Base/Numbers.h"
#include "Engine/Core/Time.h"
#include "Features/Items/ZelkItemTipData.h"
#include "Features/Items/ZelkTransferStone.h"
#include "Features/Items/ZelkWorkPanel.h"
#include "Features/Running.h"
#include "Features/Trade/ZelkStall.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "GameData/Items/ItemRanges.h"

namespace Zelk::Items {

using Base::Format;
using Base::Refusal;
using Engine::Time::Real;
using UI::ZelkUiNotify::Kind;

namespace {

constexpr uint32_t CoolingText = 15348, TradingText = 10963, FlyingText = 7072, LevelText = 8631, PrisonText = 1187;

void Tell(Kind kind, std::string_view source, uint32_t text, std::string_view rule)
{
    UI::ZelkNoticeOut::Show(kind, source, Game::ZelkTexts::Get(text), Format("{0}:{1}", text, rule));
}

}

// Held as a function that can be replaced, since UseCheck needs only a yes or no. It counts a
// player trade or the buying dialog of a stall as open.
std::function<bool()> ZelkInventory::TradeWindowOpen = [] {
    const auto* stall = Systems::Running<Economy::ZelkStall>();
    return PlayerTradeOpen() || (stall && stall->BuyDialogOpen);
};

Refusal ZelkInventory::Use(const ItemPtr& item, bool quickBar, bool warnCooldown)
{
    if (!Ready())
        return NotReady;
    if (!item)
        return "eşya yok";
    // From the bag a talisman is toggled and not used up. From the quick bar it goes the ordinary
    // way.
    if (!quickBar && IsAmulet(item->ExcelId)) {
        ToggleTalisman(item);
        return {};
    }
    const auto openStone = [&] {
        auto* stones = Systems::Running<ZelkTransferStone>();
        if (stones && !quickBar && !SelfDead())
            stones->Clicked(item);
    };
    Refusal refusal;
    // The transfer stone gets its click whether the use was sent, refused or threw. An exception
    // is passed on afterwards.
    try {
        refusal = UseNow(item, quickBar, warnCooldown);
    } catch (...) {
        openStone();
        throw;
    }
    openStone();
    return refusal;
}

// Expects an item and a ready client, both checked in Use; the scene is read from client without a
// test.
Refusal ZelkInventory::UseNow(const ItemPtr& item, bool quickBar, bool warnCooldown)
{
    uint32_t text = 0;
    Kind kind = Kind::Floating;
    if (!UseCheck(item->Def(), item->ExcelId, quickBar, TradeWindowOpen && TradeWindowOpen(), SelfFlying && SelfFlying(),
                  SelfLevel(), SelfDead(), client->SceneId, text, kind)) {
        Log(Format("[eşya] kullanılamadı: {0} (metin {1})", item->ToString(), text));
        // Text 0 is a silent refusal: it goes to the log and the player sees no notice.
        if (text != 0)
            Tell(kind, "esya", text, UseRule(text));
        return Refusal::Told();
    }
    if (const float wait = CooldownRemaining(item->ExcelId); wait > 0) {
        // The flag decides only about the notice. The use is refused while cooling down in either
        // case.
        if (warnCooldown)
            Tell(Kind::Warning, "esya", CoolingText, "Ç.58");
        return Refusal::Told(Format("bekleme {0:0.0} sn", wait));
    }
    if (IsBeingSorted(item))
        return ZelkWorkPanel::HasMoved;
    Send(Net::CmdUseItem{.Panel = item->Panel, .X = item->X, .Y = item->Y, .TargetX = SelfPos().X, .TargetZ = SelfPos().Y});
    UsesSent++;
    return {};
}

// Takes the whole situation as arguments and reads no state of the inventory. On refusal textId
// and kind describe the notice to show.
bool ZelkInventory::UseCheck(const ZelkItemDef* def, int32_t excelId, bool quickBar, bool tradeOpen, bool flying, int32_t level,
                             bool dead, int32_t scene, uint32_t& textId, Kind& kind)
{
    // The first line that applies wins, so the order matters: an open trade gives a notice from
    // the quick bar but is silent from the bag, because the line with the text stands before the
    // one without.
    const struct {
        bool Applies;
        uint32_t Text;
        Kind Shown;
    } refusals[] = {
        {quickBar && tradeOpen, TradingText, Kind::Warning},
        {quickBar && flying, FlyingText, Kind::Floating},
        {tradeOpen, 0, Kind::Floating},
        {def && def->NeedLevel > 0 && def->NeedLevel > level, LevelText, Kind::Warning},
        {dead && !(def && def->TableType == ItemTableType::Relive), 0, Kind::Floating},
        {scene == JuniorPrisonScene && IsBackCityTicket(excelId), PrisonText, Kind::Modal},
    };
    // Reset first, so a passed check does not leave values from an earlier call.
    textId = 0;
    kind = Kind::Floating;
    for (const auto& refusal : refusals)
        if (refusal.Applies) {
            textId = refusal.Text;
            kind = refusal.Shown;
            return false;
        }
    return true;
}

std::string ZelkInventory::UseRule(uint32_t textId)
{
    switch (textId) {
    case FlyingText: return "I.ESYA.KULLAN.UCUS";
    case LevelText: return "I.ESYA.KULLAN.SEVIYE";
    case TradingText: return "I.ESYA.KULLAN.TICARET";
    // UseNow calls this only with a text other than 0, so what remains here is the prison text.
    default: return "I.ESYA.KULLAN.HAPISHANE";
    }
}

bool ZelkInventory::IsBackCityTicket(int32_t excelId)
{
    // Must stay in ascending order, because binary_search relies on it.
    static constexpr int32_t tickets[] = {610027, 610028, 610029, 610030, 610042, 610044, 610046, 610169, 610183, 610322};
    return GameData::Items::ItemRanges::BackCityTicket.Has(excelId) || std::ranges::binary_search(tickets, excelId);
}

bool ZelkInventory::IsAmulet(int32_t excelId)
{
    const ZelkItemTipRow* row = ZelkItemTipData::Get(excelId);
    // Amulet counts from -2 upward except 0: -2, -1 and 3 are talismans, 0 and -3 are not, nor is
    // an item without a row.
    return row && row->Amulet >= -2 && row->Amulet != 0;
}

int32_t ZelkInventory::SuitOfPotion(int32_t excelId)
{
    const ZelkItemDef* def = ZelkItemDb::Get(excelId);
    const ZelkItemTipRow* row = def && def->IsPotion() ? ZelkItemTipData::Get(excelId) : nullptr;
    return row ? row->SuitId : -1;
}

// An excelId of 0 takes the first potion of whatever kind in the bag. It is used as from the quick
// bar, so the trade and flying checks with their notices apply.
Refusal ZelkInventory::UsePotion(int32_t excelId, bool warnCooldown)
{
    const ItemList potions = Search(ZelkPanels::Bag, [excelId](const ZelkItem& item) {
        return excelId != 0 ? item.ExcelId == excelId : item.Def() && item.Def()->IsPotion();
    });
    return potions.empty() ? "çantada iksir yok" : Use(potions.front(), true, warnCooldown);
}

// Called when the server confirms a use, so a refused one starts no cooldown. The time is stored
// under CooldownKey, so items with the same key cool down together.
void ZelkInventory::Used(const ZelkItem& item)
{
    UsesConfirmed++;
    const ZelkItemDef* def = item.Def();
    // A negative cooldown counts as none, and an item without a definition has none.
    const float seconds = def ? float(std::max(def->UseCooldown, 0)) : 0;
    if (seconds > 0) {
        _cooldownEnd[def->CooldownKey()] = Real() + seconds;
        _cooldownLen[def->CooldownKey()] = seconds;
    }
    ItemUsed.Raise(item.Clone(), seconds);
}

float ZelkInventory::CooldownRemaining(int32_t excelId) const
{
    // With no cooldown noted the definition is not even looked up. An unknown item has 0 left.
    const ZelkItemDef* def = _cooldownEnd.empty() ? nullptr : ZelkItemDb::Get(excelId);
    const auto end = def ? _cooldownEnd.find(def->CooldownKey()) : _cooldownEnd.end();
    // Ended cooldowns may stay in the map; their negative rest is raised to 0.
    return end == _cooldownEnd.end() ? 0 : std::max(0.0f, float(end->second - Real()));
}

// The share still to wait, from 1 down to 0: 3 seconds left of 12 give 0.25. A positive rest means
// that Used has stored a length under the same key, so at finds one.
float ZelkInventory::CooldownFraction(int32_t excelId) const
{
    const float remaining = CooldownRemaining(excelId);
    return remaining > 0 ? Base::Clamp01(remaining / _cooldownLen.at(ZelkItemDb::Get(excelId)->CooldownKey())) : 0;
}

void ZelkInventory::ToggleTalisman(const ItemPtr& item)
{
    if (!item)
        return;
    // Asks for the opposite of the present state. Without a raw record the state is unknown, and
    // the talisman is asked to switch on.
    const bool on = !item->Raw || item->Raw->Active == 0;
    Send(Net::CmdRaw{.Cmd = Protocol::Game::FmiCmd::FMI_CTOS_ER_ACTIVE_ITEM,
                     .P1 = uint16_t(item->Panel),
                     .P2 = on,
                     .Data = Protocol::Game::ArchiveExtensions::Pack(item->Erid, item->X, item->Y),
                     .Note = Format("muska {0} {1}", on ? "aç" : "kapat", item->ToString())});
}

uint32_t ZelkInventory::TalismanReturnTextId(int32_t code)
{
    static constexpr uint32_t texts[] = {0, 32346, 33015, 33016, 0, CoolingText};
    // The cast turns a negative code into a huge number, so one comparison covers both ends. Code
    // 1 gives 32346; 0, 4 and codes beyond the table give no text.
    return size_t(code) < std::size(texts) ? texts[code] : 0;
}

void ZelkInventory::OnTalisman(const Message& m)
{
    constexpr size_t size = 12;
    // A shorter message is dropped before it is counted, since the erid is read from the start of
    // the data.
    if (m.Data.size() < size)
        return;
    const uint32_t erid = Base::Load<uint32_t>(m.Data);
    const ItemPtr item = Find(erid);
    TalismanReturns++;
    Log(Format("[eşya] 13707 muska {0}: etkin {1}, kod {2}", item ? item->ToString() : Format("ERID {0}", erid), m.Para2,
               m.Para3));
    // An item no longer held is counted and logged, but there is nothing to update or announce.
    if (!item)
        return;
    if (const uint32_t text = TalismanReturnTextId(m.Para3))
        Tell(Kind::Warning, "muska", text, "P1-7");
    // The state comes from Para2 and is taken over whatever the code says. It is set before the
    // signals, so listeners read the new one.
    if (item->Raw)
        item->Raw->Active = m.Para2 != 0;
    ItemChanged.Raise(item);
    TalismanReturned.Raise(item, m.Para3);
}

}
