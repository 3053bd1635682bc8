/*
 * Lists what the two shops sell, sends exchanges and medal upgrades, and handles their results.
 * Shop rows are built anew from the exchange tables on each call, joined with item names. An
 * exchange leaves its entry in the pending slot of its shop; the server's answer takes it out
 * again, sets the new balance and then raises the event. Nothing is deducted when sending: the
 * balance moves when the answer brings the amounts.
 */
#include "Features/Contest/ZelkRepute.h"
#include "Base/Refusal.h"
#include "Base/Text.h"
#include "Features/Items/ZelkItemDb.h"
#include "Game/Notices/ZelkNotice.h"
#include "GameData/Tables/ExchangeTable.h"
#include "Protocol/Game/Contest/ReputeMessages.h"

namespace Zelk::Repute {

using namespace Protocol::Game;
using Base::Format;
using Base::Refusal;
using UI::ZelkNotice::Kind;

// Drops each '&' together with all digits right behind it: "&12Ab" becomes "Ab". An '&' without a
// digit behind it is ordinary text, so "A&B" stays whole, as does an '&' at the very end, where
// the search finds nothing and is capped at the size.
std::string ReputeShopEntry::PlainName() const
{
    std::string plain;
    for (size_t at = 0; at < ItemName.size();) {
        const size_t behindDigits = std::min(ItemName.find_first_not_of("0123456789", at + 1), ItemName.size());
        if (ItemName[at] == '&' && behindDigits > at + 1)
            at = behindDigits;
        else
            plain += ItemName[at++];
    }
    return plain;
}

std::string ReputeShopEntry::ToString() const
{
    return Format("{0} #{1} (kimlik {2}): {3} ({4}) ← {5}", Kind == ReputeShopKind::Master ? "Master" : "Repute", Line, Id,
                  PlainName(), ItemId, Price);
}

const GameData::Tables::ExchangeTable* ZelkRepute::ShopTable(ReputeShopKind kind)
{
    return kind == ReputeShopKind::Master ? MasterShopTable() : ReputeShopTable();
}

// Keeps the table's order and also lists rows that can't be bought; Valid() tells them apart. A
// shop whose table couldn't be read comes out empty.
std::vector<ReputeShopEntry> ZelkRepute::Shop(ReputeShopKind kind)
{
    std::vector<ReputeShopEntry> entries;
    if (!ShopTable(kind))
        return entries;
    for (const auto& row : ShopTable(kind)->Rows) {
        const Items::ZelkItemDef* item = row.ItemId >= 1 ? Items::ZelkItemDb::Get(row.ItemId) : nullptr;
        // Line is the number of entries before this one, so it counts from 0. An unknown or
        // nameless item shows as "#" and its id, but ItemKnown is false just for the unknown one.
        entries.push_back({kind, int32_t(entries.size()), row.Id, row.ItemId, row.Value,
                           item && !item->Name.empty() ? item->Name : Format("#{0}", row.ItemId), item != nullptr});
    }
    return entries;
}

// The first row with the id wins. The result is an own copy and doesn't point into the table.
std::optional<ReputeShopEntry> ZelkRepute::ShopEntry(ReputeShopKind kind, int32_t id)
{
    for (ReputeShopEntry& entry : Shop(kind))
        if (entry.Id == id)
            return std::move(entry);
    return std::nullopt;
}

uint32_t ZelkRepute::ExchangeResultTextId(int32_t code, bool master)
{
    // The row is the code and the column is the shop, with false for repute and true for master:
    // code 3 gives 25434 or 81426. A negative code becomes huge as size_t, so the one comparison
    // catches both ends.
    constexpr uint32_t Texts[][2] = {{0, 0}, {25424, 81424}, {25426, 81425}, {25434, 81426}, {25430, 81427}, {92147, 81373}};
    return size_t(code) < std::size(Texts) ? Texts[code][master] : 0;
}

std::string ZelkRepute::ExchangeResultText(int32_t code, bool master, int64_t spent)
{
    const std::string text = UI::ZelkNoticeOut::T(ExchangeResultTextId(code, master)), amount = std::to_string(spent);
    // Texts mark the amount in either of two ways, so both are filled in. A negative amount means
    // none is known and leaves the marks as they are.
    return spent < 0 ? text : Base::Replace(Base::Replace(text, "%d", amount), "&001", amount);
}

uint32_t ZelkRepute::PractiseResultTextId(int32_t code)
{
    // Codes 0 and 2 have no text, just like those outside the array; PractiseResultText turns all
    // of these into an empty string.
    constexpr uint32_t Texts[] = {0, 42900, 0, 25428, 25433, 25431};
    return size_t(code) < std::size(Texts) ? Texts[code] : 0;
}

std::string ZelkRepute::PractiseResultText(int32_t code)
{
    return PractiseResultTextId(code) ? UI::ZelkNoticeOut::T(PractiseResultTextId(code)) : "";
}

// The order of the checks decides which reason the player reads. An unknown balance is -1 and
// would fail CanAfford too, so it is caught earlier and gets its own message. Valid() has already
// ruled out a price of 0 or less, which leaves too small a balance as the one reason for the last
// refusal.
Refusal ZelkRepute::Exchange(const ReputeShopEntry* entry)
{
    if (Refusal no = InWorld())
        return no;
    if (!entry)
        return "mal yok";
    if (!entry->Valid())
        return "geçersiz satır (eşya/fiyat yok)";
    if (ValueOf(entry->Kind) < 0)
        return Format("{0} değeri gelmedi", KindName(entry->Kind));
    if (!CanAfford(entry))
        return Format("{0} yetmez ({1} < {2})", KindName(entry->Kind), ValueOf(entry->Kind), entry->Price);
    SendExchange(entry->Kind, entry->Id, *entry);
    return {};
}

Refusal ZelkRepute::Exchange(ReputeShopKind kind, int32_t id)
{
    const auto entry = ShopEntry(kind, id);
    // The pointer leads to a local, which is enough because the other overload copies the entry
    // before it returns.
    return entry ? Exchange(&*entry) : Format("{0} dükkânında kimlik {1} yok", KindName(kind), id);
}

// Sends even for an id the shop doesn't list; the pending slot is then empty and the result comes
// without an entry.
void ZelkRepute::ExchangeUnchecked(ReputeShopKind kind, int32_t id) { SendExchange(kind, id, ShopEntry(kind, id)); }

void ZelkRepute::SendExchange(ReputeShopKind kind, int32_t id, std::optional<ReputeShopEntry> entry)
{
    const bool master = kind == ReputeShopKind::Master;
    // Must be built before the entry is moved into its slot below.
    const std::string what = entry ? Format(" ({0} ← {1})", entry->ItemName, entry->Price) : "";
    ExchangesSent++;
    // There is one slot for each shop, so a later exchange replaces an entry that still waits.
    _pending[master] = std::move(entry);
    Link.Raw(master ? FmiCmd::FMI_CTOS_ER_MASTERVAL_OPERATE : FmiCmd::FMI_CTOS_ER_REPUTE_OPERATE, ReputeOp::Exchange,
             FeatureWire::High(uint32_t(id)), FeatureWire::Low(uint32_t(id)), {},
             Format(master ? "4778 usta takası kimlik {0}{1}" : "4732 itibar takası kimlik {0}{1}", id, what));
}

void ZelkRepute::OnExchanged(ReputeShopKind kind, const Message& m)
{
    const bool master = kind == ReputeShopKind::Master;
    const int32_t code = m.Para2;
    // Amounts are read for the success code alone. Otherwise, or when the pair can't be read,
    // spent and left are 0 and no balance is touched.
    const auto amounts = code == ReputeMessages::Exchanged ? ReputeMessages::Pair(m) : std::nullopt;
    const auto [spent, left] = amounts.value_or(std::pair(0u, 0u));
    // Emptied whatever the code says, so a refused exchange doesn't leave its item behind for the
    // next answer.
    const auto entry = std::exchange(_pending[master], {});
    const std::string text = ExchangeResultText(code, master, amounts ? int64_t(spent) : -1);
    Tell(Kind::Floating, master ? "ustalik" : "itibar", text,
         UI::ZelkNotice::Key(ExchangeResultTextId(code, master), master ? "I.USTALIK.TAKAS" : "I.ITIBAR.TAKAS"));
    Note(master ? "13245 {{0, {0}}} usta takası{1}: {2}{3}" : "13910 {{0, {0}}} itibar takası{1}: {2}{3}", code,
         entry ? " " + entry->ItemName : "", text, amounts ? Format(" harcanan {0}, kalan {1}", spent, left) : "");
    // The server's remainder becomes the balance; it isn't worked out here. With 50 spent and 200
    // left, repute is set to 200 with a change of -50.
    if (amounts && master)
        SetMaster(left, "13245 {0} takas");
    else if (amounts)
        SetRepute(left, -int64_t(spent), ReputeOp::Exchange, "13910 {0} takas");
    // Raised last, so listeners already read the new balance. The entry pointer leads to a local
    // and ends with this call.
    ExchangeDone.Raise(kind, code, spent, left, entry ? &*entry : nullptr, text);
}

// Checks nothing but the world. The outcome comes back through OnRepute, which passes its code to
// OnPractised.
Refusal ZelkRepute::PractiseMedal()
{
    if (Refusal no = InWorld())
        return no;
    Link.Raw(FmiCmd::FMI_CTOS_ER_REPUTE_OPERATE, ReputeOp::PractiseMedal, 0, 0, {}, "4732 {1} madalya geliştirme");
    return {};
}

void ZelkRepute::OnPractised(int32_t code)
{
    const std::string text = PractiseResultText(code);
    Note("13910 {{1, {0}}} madalya geliştirme: {1}", code, text);
    Tell(Kind::Floating, "madalya", text, UI::ZelkNotice::Key(PractiseResultTextId(code), "I.MADALYA.SONUC"));
    PractiseDone.Raise(code, text);
}

}
