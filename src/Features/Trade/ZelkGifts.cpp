/*
 * Sends a character's reward requests to the server and turns the answers into stored state, log
 * lines, notices and events. Requests go out through Ask or straight through Link.Raw and change
 * no reward state themselves. OnEvent picks out the raw game messages, and OnMessage hands them by
 * command to the handlers, which update the fields inherited from GiftState. Those fields are set
 * before the matching event is raised, so a subscriber reads the new values. The methods marked
 * Unchecked skip the local tests that their plain counterparts make first.
 */
#include "Features/Trade/ZelkGifts.h"

#include "Base/Bytes.h"
#include "Base/Find.h"
#include "Base/Listed.h"
#include "Base/Text.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Trade/ZelkVip.h"
#include "Formats/IO/CaseInsensitivePath.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Modules/ZelkServerClock.h"
#include "Game/Notices/ZelkNotice.h"
#include "Protocol/Game/Items/GiftMessages.h"

namespace Zelk::Gifts {

using namespace Protocol::Game;
using namespace FmiCmd;
using Base::Format;
using Base::Load;
using Base::Refusal;
using GameData::Tables::PromotionGiftTable;
using GiftMessages::OnlinePrizePanel;
using UI::ZelkNoticeOut::T;
using UI::ZelkUiNotify::Kind;
namespace Notice = UI::ZelkNotice;

namespace {

// Unscoped and 16 bits wide, so that a value passes as the command's first parameter without a
// cast.
enum PrizeRequest : uint16_t { OpenPanel = 1, TakePrize = 2 };
constexpr const char* NotPlaying = "oyunda değil";

// Holds either the table or the reason why it could not be loaded. A throwing load becomes text
// here, so Table() gives null and TableError() tells why, and the gift box goes on working without
// item details.
Game::ZelkClientData::Cached<std::pair<std::optional<PromotionGiftTable>, std::string>>
    table([]() -> std::pair<std::optional<PromotionGiftTable>, std::string> {
        try {
            return {PromotionGiftTable::Load(Formats::IO::InAnyCase(Game::ZelkClientData::Folder(), "erdata/Data")), ""};
        } catch (const std::exception& error) {
            return {std::nullopt, std::string("PromotionGiftData.bin okunamadı: ") + error.what()};
        }
    });

}

// Gives 0 both when the table has no row for the gift and when its row gives no items; ItemName
// then falls back to the gift's number.
int32_t GiftBoxEntry::ItemId() const { return Row && !Row->GivenItems().empty() ? Row->GivenItems()[0] : 0; }
std::string GiftBoxEntry::ItemName() const
{
    return ItemId() > 0 ? Items::ZelkItemDb::Name(ItemId()) : Format("hediye {0}", GiftId);
}
std::string GiftBoxEntry::ToString() const
{
    return Format("F_ID {0}: hediye {1} × {2} ({3}){4}", Fid, GiftId, Count, ItemName(), Claimed ? " alındı" : "");
}

ZelkGifts::ZelkGifts(Systems::ZelkLink& link) : ZelkModule(link), Items(Economy::ZelkEcoItems::For(link))
{
    // Prize items arrive as ordinary panel contents, so their changes are learnt from the item
    // module and passed on for this one panel.
    Keep(Items.PanelChanged.Subscribe([this](int32_t panel) {
        if (panel != OnlinePrizePanel)
            return;
        Ev("panel 45: [" + PrizeList() + "]");
        PrizeItemsChanged.Raise();
    }));
}

const PromotionGiftTable* ZelkGifts::Table() { return table->first ? &*table->first : nullptr; }
std::string ZelkGifts::TableError() { return table->second; }

// An empty refusal means that the request was sent, not that the server granted it; the outcome
// comes later through OnMessage.
Refusal ZelkGifts::Ask(uint16_t cmd, uint16_t p1, std::string note)
{
    if (!Link.InWorld)
        return NotPlaying;
    Link.Raw(cmd, p1, None, None, {}, std::move(note));
    return {};
}

// Returns copies, so the result stays usable after a new list has replaced Box.
std::vector<GiftBoxEntry> ZelkGifts::BoxPending() const
{
    auto pending = Box;
    std::erase_if(pending, [](const GiftBoxEntry& entry) { return entry.Claimed; });
    return pending;
}

GiftBoxEntry* ZelkGifts::BoxEntry(int32_t fid) { return Base::FindBy(Box, &GiftBoxEntry::Fid, fid); }

std::span<const GiftBoxEntry> ZelkGifts::BoxPage(int32_t page) const
{
    // Clamping the start makes a page past the end empty instead of out of range. With 20 entries
    // and 8 to a page, page 1 starts at 8 and gives 8 entries, page 2 starts at 16 and gives 4,
    // and page 3 is clamped to 20 and gives none. The span points into Box, so it must not be kept
    // across a new list.
    const auto rest = std::span(Box).subspan(std::min(size_t(page) * BoxPageSize, Box.size()));
    return rest.first(std::min<size_t>(rest.size(), BoxPageSize));
}

Refusal ZelkGifts::RequestBox() { return Ask(FMI_CTOS_ER_GET_GIFT, None, "4518 hediye kutusu"); }
void ZelkGifts::ClaimUnchecked(int32_t fid)
{
    Link.Raw(FMI_CTOS_ER_USE_GIFT, None, None, None, ArchiveExtensions::Pack(fid), Format("4511 hediye al F_ID {0}", fid));
}
std::string ZelkGifts::UseResultText(int32_t code) { return T(UseResultTextId(code)); }

// The entry is not marked here: Claimed changes when OnClaimed handles the answer, so until then
// the entry still counts as pending.
Refusal ZelkGifts::Claim(int32_t fid)
{
    const GiftBoxEntry* entry = BoxEntry(fid);
    if (!Link.InWorld)
        return NotPlaying;
    if (!entry || entry->Claimed)
        return Format(entry ? "F_ID {0} zaten alındı" : "F_ID {0} listede yok", fid);
    ClaimUnchecked(fid);
    return {};
}

// Sends one request for each pending entry and returns the number sent, which says nothing of how
// many succeed.
int32_t ZelkGifts::ClaimAll()
{
    if (!Link.InWorld)
        return 0;
    const auto pending = BoxPending();
    for (const GiftBoxEntry& entry : pending)
        ClaimUnchecked(entry.Fid);
    return int32_t(pending.size());
}

float ZelkGifts::PrizeSecondsLeft() const
{
    // Counted on the local clock from the arrival of the timer message. With 5 minutes told and
    // 100 seconds gone, 300 - 100 leaves 200; after the end it stays at 0, which keeps a finished
    // timer apart from the -1 of no timer.
    return PrizeMinutes < 0 || PrizeStart < 0 ? -1 : std::max(0.0f, float(PrizeMinutes) * 60 - float(Link.Now() - PrizeStart));
}

Items::ItemList ZelkGifts::PrizeItems() const
{
    auto items = Items.InPanel(OnlinePrizePanel);
    // Sorted by X so that the list does not depend on the order in which the item module returns
    // the panel.
    std::ranges::sort(items, {}, &Items::ZelkItem::X);
    return items;
}

std::string ZelkGifts::PrizeList() const
{
    return Base::Listed(PrizeItems(), [](const auto& item) { return Format("{0}×{1}", item->ExcelId, item->Count); });
}

Refusal ZelkGifts::OpenPrize() { return Ask(FMI_CTOS_ER_QUERY_ONLINEPRIZE, OpenPanel, "4694 {1} çevrimiçi ödül aç"); }
void ZelkGifts::ClaimPrizeUnchecked()
{
    Link.Raw(FMI_CTOS_ER_QUERY_ONLINEPRIZE, TakePrize, None, None, {}, "4694 {2} çevrimiçi ödül al");
}
std::string ZelkGifts::PrizeRateText(int32_t x) { return T(PrizeRateTextId(x)); }

// The tests run from the broadest to the narrowest, and the first that fails supplies the reason.
// Sending leaves the window state and the timer as they are; OnPrizeAnswer closes the window when
// the server says so.
Refusal ZelkGifts::ClaimPrize()
{
    if (!Link.InWorld)
        return NotPlaying;
    if (!PrizeWindowOpen)
        return "çevrimiçi ödül açık değil";
    if (PrizeItems().empty())
        return "panel 45 boş";
    if (PrizeSecondsLeft() > 0)
        return Format("süre dolmadı ({0:0} sn)", PrizeSecondsLeft());
    ClaimPrizeUnchecked();
    return {};
}

Refusal ZelkGifts::QueryOffline() { return Ask(FMI_CTOS_ER_QUERY_OFFLINEEXP, None, "4761 çevrimdışı deneyim"); }

// The option is narrowed to 16 bits for the command, so it must fit into that range.
Refusal ZelkGifts::FetchOldOffline(int32_t option)
{
    return Ask(FMI_CTOS_FETCH_OFFLINE_EXP, uint16_t(option), Format("4698 {{{0}}} eski çevrimdışı deneyim", option));
}

std::string ZelkGifts::OldOfflineText(int32_t code, int32_t amount)
{
    constexpr uint32_t other = 35511;
    // Indexed by the result code. Code 4 has a text only with a positive amount, and code 1 has id
    // 0. The cast to size_t makes a negative code huge, so it takes the same fallback as a code of
    // 7 or more.
    const uint32_t texts[] = {other, 0, 10761, 25128, amount > 0 ? 10787u : 0, 6513, 7810};
    return Base::Replace(T(size_t(code) < std::size(texts) ? texts[code] : other), "%d", std::to_string(amount));
}

// Tests the world first, then the level, and at last hands back the caller's own reason, which is
// empty if the reward has not been taken.
Refusal ZelkGifts::MayTake(int32_t minLevel, const char* taken) const
{
    return !Link.InWorld ? NotPlaying : IsBelow(minLevel) ? Format("seviye {0} < {1}", Level(), minLevel) : taken;
}

Refusal ZelkGifts::TakeDailyGift()
{
    if (Refusal no = MayTake(DailyGiftMinLevel, DailyGiftTaken ? "günlük hediye bugün alındı" : ""))
        return no;
    return Ask(FMI_CTOS_ER_GIFTPERDAY, None, "4763 günlük hediye");
}

Refusal ZelkGifts::TakeDailyPay()
{
    if (Refusal no = MayTake(DailyPayMinLevel, DailyPayTaken ? "maaş bugün alındı" : ""))
        return no;
    return Ask(FMI_CTOS_ER_DRAWMONEY, None, "4762 günlük maaş");
}

Refusal ZelkGifts::QueryPerDay() { return Ask(FMI_CTOS_ER_QUERY__ABOUT_ZHUSHOU_PERDAY, None, "4768 günlük bayraklar"); }
void ZelkGifts::TakeDailyGiftUnchecked() { Link.Raw(FMI_CTOS_ER_GIFTPERDAY, None, None, None, {}, "4763 (denetimsiz)"); }
void ZelkGifts::TakeDailyPayUnchecked() { Link.Raw(FMI_CTOS_ER_DRAWMONEY, None, None, None, {}, "4762 (denetimsiz)"); }
std::string ZelkGifts::DailyPayText(int64_t money) { return Notice::Text(TextDailyPayOk, {UI::ZelkNoticeOut::MoneyJyt(money)}); }

void ZelkGifts::OnEvent(const Net::NetEvent& e)
{
    if (const auto* raw = e.As<Net::RawGameEvent>())
        OnMessage(raw->Msg);
}

void ZelkGifts::OnMessage(const Message& m)
{
    switch (m.Cmd) {
    case FMI_STOC_GET_GIFT_RETURN: return OnList(m);
    case FMI_STOC_USE_GIFT_RETURN: return OnClaimed(m);
    case FMI_STOC_ER_QUERY_ONLINEPRIZE_RETURN: return OnPrizeAnswer(m);
    case FMI_STOC_OFFLINEEXP_CHANGE:
    case FMI_STOC_OFFLINEEXP_ADDEXP:
    case FMI_STOC_FETCH_OFFLINE_EXP: return OnOffline(m);
    case FMI_STOC_TAKEPAYPERDAY_OK:
    case FMI_STOC_GIFTPERDAY_OK:
    case FMI_STOC_ABOUT_ZHUSHOU_PERDAY: return OnDaily(m);
    case FMI_STOC_CHECK_GIFT_RETURN:
        BoxHint = true;
        Ev("13729 kutuda bekleyen hediye var");
        return BoxHintReceived.Raise();
    case FMI_STOC_ONLINE_GIFT:
        PrizeStarted = m.Para1 == 1;
        Ev(Format("13248 {{{0}}} çevrimiçi ödül {1}", m.Para1, *PrizeStarted ? "başlatıldı" : "başlatılmadı"));
        return PrizeStateChanged.Raise(*PrizeStarted);
    case FMI_STOC_OPEN_PLAYER_PANEL:
        // Other panels are opened by the same command and must not restart the prize timer.
        if (m.Para1 != OnlinePrizePanel)
            return;
        PrizeMinutes = Base::LoadOr(m.Data, 0, 0);
        PrizeWindowOpen = true;
        PrizeStart = Link.Now();
        Ev(Format("13523 {{45}} çevrimiçi ödül sayacı {0} dk; panel [{1}]", PrizeMinutes, PrizeList()));
        return PrizeTimerStarted.Raise(PrizeMinutes);
    }
}

void ZelkGifts::OnList(const Message& m)
{
    // Bounded by both the announced count and the whole records that the data holds, so the reader
    // stays inside the data. If 5 are announced but 3 fit, 3 are read and the log line is marked
    // as odd.
    const size_t count = std::min<size_t>(m.Para1 == None ? 0 : m.Para1, m.Data.size() / GiftWire::Size);
    // The list is replaced, not merged: Claimed and LastResult of the old entries are lost, and
    // pointers from BoxEntry or spans from BoxPage become invalid.
    Box.clear();
    for (ArchiveReader r(m.Data); Box.size() < count;) {
        // Braces evaluate their values from left to right, so the four reads fill Fid, GiftId,
        // Count and Type in the order of the data.
        GiftBoxEntry& entry = Box.emplace_back(GiftBoxEntry{r.I32(), r.I32(), r.I32(), r.I32()});
        if (const auto* row = Table() ? Table()->Find(entry.GiftId) : nullptr)
            entry.Row = *row;
    }
    BoxKnown = true;
    BoxTotal = int16_t(m.Para2);
    // A list can lower the hint but not raise it; an empty box clears it.
    BoxHint = BoxHint && count > 0;
    BoxUpdates++;
    const bool odd = count * GiftWire::Size != m.Data.size() || (m.Para1 != None && m.Para1 != count);
    Ev(Format("13727 {{{0}, {1}}} kutu: {2}{3}", count, BoxTotal,
              count ? Base::Listed(Box, &GiftBoxEntry::ToString, "; ") : "boş",
              odd ? Format(" (veri {0} B)", m.Data.size()) : ""),
       odd);
    BoxChanged.Raise();
}

void ZelkGifts::OnClaimed(const Message& m)
{
    const int32_t code = m.Para1, value = Base::LoadOr(m.Data, 0, -1);
    const auto entry = std::ranges::find_if(Box, [&](const GiftBoxEntry& each) {
        // With NoTable the value is compared as a gift id, which several entries may share, so the
        // first unclaimed one is taken. With other codes it is the entry's own Fid.
        return code == GiftUseResult::NoTable ? !each.Claimed && each.GiftId == value : each.Fid == value;
    });
    const bool found = entry != Box.end();
    if (found) {
        entry->LastResult = code;
        // NotListed also marks the entry, which takes it out of BoxPending, so ClaimAll does not
        // ask for it again. An earlier mark is kept whatever the new code is.
        entry->Claimed |= code == GiftUseResult::Ok || code == GiftUseResult::NotListed;
    }
    if (code == GiftUseResult::Ok && BoxPending().empty())
        BoxHint = false;
    Ev(Format("13726 {{{0}}} [{1}] {2}", code, value, UseResultText(code)));
    if (UseResultTextId(code))
        Tell(Kind::Modal, "hediye", UseResultTextId(code), "I.HEDIYE.AL.SONUC");
    // Raised even if no entry matched, so that whoever waits for the answer gets it; BoxChanged
    // follows only when an entry was updated.
    BoxClaimResult.Raise(code, value, UseResultText(code));
    if (found)
        BoxChanged.Raise();
}

void ZelkGifts::OnPrizeAnswer(const Message& m)
{
    if (m.Para1 == 0) {
        PrizeWindowOpen = false;
        // Without a start time PrizeSecondsLeft returns -1, although PrizeMinutes keeps its last
        // value.
        PrizeStart = -1;
        Ev("13859 {0,0,0} çevrimiçi ödül penceresi kapandı");
        return PrizeClosed.Raise();
    }
    // Counts each answer other than a close, whatever its parameters say of the outcome.
    PrizeClaimsSeen++;
    LastPrizeRate = m.Para2 == None ? 0 : m.Para2;
    Ev(Format("13859 {{{0}, {1}, {2}}} {3}", m.Para1, m.Para2, m.Para3, PrizeRateText(LastPrizeRate)));
    if (m.Para1 == 1 && m.Para3 == 0 && PrizeRateTextId(m.Para2))
        Tell(Kind::Modal, "odul", PrizeRateTextId(m.Para2), "I.CEVRIMICI_ODUL");
    PrizeClaimed.Raise(LastPrizeRate);
}

void ZelkGifts::OnOffline(const Message& m)
{
    if (m.Cmd == FMI_STOC_FETCH_OFFLINE_EXP) {
        constexpr int32_t fetched = 4;
        OldOfflineCode = m.Para3;
        // The amount is read from byte 8 for code 4 alone; other codes pass 0.
        const std::string text = OldOfflineText(m.Para3, m.Para3 == fetched ? Base::LoadOr(m.Data, 8, 0) : 0);
        Ev(Format("13857 {{{0}, {1}, {2}}} eski çevrimdışı deneyim: {3}", m.Para1, m.Para2, m.Para3, text));
        OldOfflineResult.Raise(m.Para3, text);
    } else if (m.Cmd == FMI_STOC_OFFLINEEXP_ADDEXP && m.Data.size() >= 4) {
        LastOfflineBonus = Load<uint32_t>(m.Data);
        Ev(Format("13223 çevrimdışı havuzundan ek deneyim {0}", LastOfflineBonus));
        OfflineBonus.Raise(LastOfflineBonus);
    } else if (m.Data.size() >= 12) {
        OfflinePool = Load<uint32_t>(m.Data);
        OfflineMax = Load<uint32_t>(m.Data, 4);
        OfflineLevel = Load<int32_t>(m.Data, 8);
        OfflineKnown = true;
        OfflineUpdates++;
        Ev(Format("13222 çevrimdışı deneyim havuz {0} / {1} (sv {2}, dakikalık {3}, ≈ {4} dk)", OfflinePool, OfflineMax,
                  OfflineLevel, OfflinePerMinute(), OfflinePoolMinutes()));
        OfflineChanged.Raise();
    }
}

void ZelkGifts::OnDaily(const Message& m)
{
    constexpr const char* rule = "I.GUNLUK_HEDIYE_MAAS";
    // This answer and the next each set one flag and leave PerDayKnown alone, since the other flag
    // may still be unknown.
    if (m.Cmd == FMI_STOC_TAKEPAYPERDAY_OK) {
        DailyPayTaken = true;
        LastPay = FeatureWire::Join(m.Para1, m.Para2);
        Ev(Format("13224 günlük maaş {0}", LastPay));
        Tell(Kind::Modal, "odul", DailyPayText(LastPay), Notice::Key(TextDailyPayOk, rule));
        DailyPayReceived.Raise(LastPay);
    } else if (m.Cmd == FMI_STOC_GIFTPERDAY_OK) {
        DailyGiftTaken = true;
        Ev(Format("13225 günlük hediye alındı ({0} {1})", DailyGiftItem, Items::ZelkItemDb::Name(DailyGiftItem)));
        Tell(Kind::Modal, "odul", TextDailyGiftOk, rule);
        DailyGiftReceived.Raise();
    } else {
        DailyGiftTaken = m.Para1 == 1;
        DailyPayTaken = m.Para2 == 1;
        PerDayKnown = true;
        PerDayOf = Game::ZelkServerClock::CorrectedNow().Date();    // only this message tells both
        Ev(Format("13226 günlük hediye {0}, maaş {1}", DailyGiftTaken ? "alındı" : "alınmadı",
                  DailyPayTaken ? "alındı" : "alınmadı"));
    }
    if (!PerDayOf)    // some servers tell both only when asked
        PerDayOf = Game::ZelkServerClock::CorrectedNow().Date();
    PerDayChanged.Raise();
}

}
