/*
 * Lets the player lay bound items into a row of cells, reckons what freeing them costs and asks
 * the server to do it. Put checks an item before it moves there, and Unbind compares Cost with the
 * player's points before it sends. Prices come from the server's panel message if there is one,
 * else from the configuration. OnEvent receives the request for the window, the prices and the
 * result, and passes each on as an event.
 */
#include "Features/Items/ZelkUnbind.h"

#include "Base/Bytes.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Client/ZelkFormulaCfg.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "GameData/Items/ItemRanges.h"

namespace Zelk::Items {

using Base::Format;
using namespace Protocol::Game::FmiCmd;

ZelkUnbind::ZelkUnbind(Systems::ZelkLink& link)
    : ZelkModule(link), Items(Economy::ZelkEcoItems::For(link)), _cells{Items, Panel, CloseDlgId}
{}

bool ZelkUnbind::CanBeUnbound(int32_t excelId) { return IsOneOf(GameData::Items::ItemRanges::Sealed, excelId); }

// Counts the active effects that are not hidden. A null item has level 0.
int32_t ZelkUnbind::SealLevel(const ItemPtr& item)
{
    const auto isSeal = [](const ZelkItemEffect& effect) { return effect.Active && !effect.Hidden(); };
    return item ? int32_t(std::ranges::count_if(item->AdEffects(), isSeal)) : 0;
}

// With six prices, level 2 takes index 2 and level 7 takes index 5, the last. An empty table costs
// nothing.
int32_t ZelkUnbind::Pick(const Prices& table, int32_t level)
{
    return table.empty() ? 0 : table[std::min(size_t(level), table.size() - 1)];
}

// A negative code turns into a huge index, so it gets OtherText like one beyond the table.
uint32_t ZelkUnbind::ResultTextId(int32_t code)
{
    static constexpr uint32_t texts[] = {SuccessText, OtherText, HasStoneText, CannotText, NoMoneyText};
    return size_t(code) < std::size(texts) ? texts[code] : OtherText;
}

// The references handed out point into the server's tables or the cached ones. Resetting or
// replacing _serverPrices ends the former, so callers should read them at once and not keep them.
const ZelkUnbind::PriceTables& ZelkUnbind::PricesInUse() const
{
    if (_serverPrices)
        return *_serverPrices;
    static Game::ZelkClientData::Cached<PriceTables> configured([] {
        const auto read = [](const Base::ConfigKey& key, int32_t count) {
            // An array that the configuration lacks becomes count zeros, so that part of the cost
            // is 0.
            return Game::ZelkFormulaCfg::GetIntArray(key, count, -1).value_or(Prices(size_t(count)));
        };
        return PriceTables{read("unbindQtongbao"_key, QLevels), read("unbindJtongbao"_key, JLevels)};
    });
    return *configured;
}

const ZelkUnbind::Prices& ZelkUnbind::Q() const { return PricesInUse().ByUpgrade; }
const ZelkUnbind::Prices& ZelkUnbind::J() const { return PricesInUse().BySeal; }

int64_t ZelkUnbind::Cost() const
{
    int64_t cost = 0;
    // Cells without a bound item add nothing. One with upgrade level 3 and two seals adds Q()[3] +
    // J()[2], summed in 64 bits.
    for (int32_t cell = 0; cell < Slots; cell++)
        if (const ItemPtr item = At(cell); IsBound(item))
            cost += int64_t(Pick(Q(), item->Upgrade)) + Pick(J(), SealLevel(item));
    return cost;
}

void ZelkUnbind::Ball(uint32_t textId) const
{
    Tell(UI::ZelkUiNotify::Kind::Floating, "bagcoz", UI::ZelkNoticeOut::T(textId), Format("{0}:SV49.107", textId));
}

// The order of the tests decides which single notice the player sees. A null item is refused
// without one.
bool ZelkUnbind::CheckPut(const ItemPtr& item)
{
    if (!item)
        return false;
    if (!CanBeUnbound(item->ExcelId))
        Ball(CannotText);
    else if (!IsBound(item))
        Ball(AlreadyFreeText);
    else if (item->GemCount > 0)
        Ball(HasStoneText);
    else
        return true;
    return false;
}

bool ZelkUnbind::Put(const ItemPtr& item, int32_t cell)
{
    if (cell < 0)
        cell = Items.FreeCell(Panel, Slots, 1).value_or(ZelkCell()).X;
    if (cell >= Slots || !CheckPut(item))
        return false;
    const Base::Refusal no = _cells.Put(item, cell);
    if (no)
        Ev(Format("bağ çözme yuvası {0}: {1}", cell, no.Why()));
    return !no;
}

bool ZelkUnbind::Unbind()
{
    if (!std::ranges::any_of(Items.InPanel(Panel),
                             [](const ItemPtr& item) { return item->X < Slots && item->Y == 0 && IsBound(item); }))
        return false;
    // Negative points mean that the balance is not known. The request then goes out and the server
    // decides. A balance equal to the cost is enough.
    if (const int64_t points = Points ? Points() : -1; points >= 0 && points < Cost()) {
        Ball(NoMoneyText);
        return false;
    }
    Link.Raw(FMI_CTOS_ER_UNBIND_ITEM, None, None, None, {}, Format("bağ çöz (maliyet {0})", Cost()));
    return true;
}

// Asks for the items back only at the first opening in the life of this object.
void ZelkUnbind::Opening()
{
    if (std::exchange(_firstOpen, false))
        ToBag();    // what an earlier stay may have left there
}

void ZelkUnbind::ToBag() { _cells.ToBag("bağ çözme: eşyalar çantaya (4553 {36})"); }

void ZelkUnbind::Closed(bool closeButton)
{
    // The next opening starts from the configured prices until the server sends new ones.
    _serverPrices.reset();
    ToBag();
    _cells.SendClosed("bağ çözme kapandı (4215 {107, 0})");
    if (closeButton)
        ToBag();
}

void ZelkUnbind::OnEvent(const Net::NetEvent& e)
{
    if (const auto* result = Is(e, FMI_STOC_UNBIND_ITEM_RESULT)) {
        Ev(Format("13292 {{{0}}}", result->Para1), result->Para1 != ResultSuccess);
        Ball(ResultTextId(result->Para1));
        Result.Raise(result->Para1);
    } else if (const auto* open = Is(e, FMI_STOC_OPEN_PLAYER_PANEL); open && open->Para1 == Panel) {
        Ev("13523 {107} bağ çözme penceresi");
        WindowRequested.Raise();
    } else if (const auto* prices = Is(e, FMI_STOC_UI_PARAMETER); prices && prices->Para1 == Panel)
        OnPrices(prices->Data);
}

// Expects 21 upgrade prices followed by 6 seal prices, 27 numbers of four bytes, so 108 bytes.
// Data of another size is logged and the prices in use stay.
void ZelkUnbind::OnPrices(std::string_view data)
{
    using All = std::array<int32_t, QLevels + JLevels>;
    if (data.size() != sizeof(All))
        return Ev(Format("13293 {{107}} {0} B (108 bekleniyor)", data.size()), true);
    const All all = Base::Load<All>(data);
    _serverPrices = {Prices(all.begin(), all.begin() + QLevels), Prices(all.begin() + QLevels, all.end())};
    ParamsChanged.Raise();
}

}
