/*
 * Prices NPC shop goods, decides whether a trade may go ahead, and carries it from the click to
 * the inventory's request. Buy sends at once, asks a yes/no question, or hands over to AskCount,
 * ConfirmCount and SendCount in turn. Sell and SellHeld check the item with SellRefusal and meet
 * in AskToSell, while BuyBack asks first and checks money and room on the answer. The price shown
 * when buying carries the PK rate and the VIP factor, but the money check leaves the PK rate out.
 */
#include "UI/Trade/ZelkShopUi.h"

#include "Base/Numbers.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Activity/ZelkGhostPot.h"
#include "Features/Combat/ZelkPk.h"
#include "Features/Items/ZelkCountRules.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Items/ZelkItem.h"
#include "Features/Items/ZelkItemDb.h"
#include "Features/Running.h"
#include "Features/Trade/ZelkVip.h"
#include "Game/Client/ZelkFormulaCfg.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Notices/ZelkUiNotify.h"
#include "Game/Start/ZelkMobileMode.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "GameData/Items/ItemRanges.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Trade/ZelkRepairBar.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5Windows.h"

namespace Zelk::UI {

using Items::ItemPtr;
using Items::ZelkInventory;
using ZelkNoticeOut::MoneyJyt;
using ZelkNoticeOut::T;
using ZelkUiNotify::Kind;
namespace CountRules = Items::ZelkCountRules;

namespace {

constexpr const char* ShopLog = "dukkan";
constexpr uint32_t NoMoney = 5054, NoRoom = 1821, HowMany = 1822;
constexpr uint32_t AskBuyText = 26807, AskSell = 18534, AskBuyBack = 25140, Goods = 18552, Sold = 18556, Pieces = 18765,
                   PriceWord = 18764, Total = 18769;
constexpr uint32_t Unsellable = 26796, HoldsSouls = 26795, PetInUse = 25138, InUseText = 25142, ActiveText = 25145;

// Yields 0 when the VIP system isn't running, the function isn't held or the parameter is NaN, so
// callers can add it to 1 or subtract it from 1 and get a neutral factor.
float CardShare(int32_t function, int32_t parameter)
{
    const auto* vip = Systems::Running<Vip::ZelkVip>();
    const float share = vip && vip->HasFun(function) ? vip->CardParam(parameter) : 0;
    return std::isnan(share) ? 0 : share;
}

// Converting NaN or an out-of-range float to int64_t is undefined, so NaN becomes 0 and the rest
// is held within 9e18, just inside the type's limit of about 9.22e18. Fractions are cut toward
// zero: 12.9 gives 12.
int64_t Truncated(float value) { return std::isnan(value) ? 0 : int64_t(std::clamp(value, -9e18f, 9e18f)); }

/// Tells the player what is missing.
bool CanAfford(int64_t price, bool hasRoom, const char* moneyRule, const char* roomRule)
{
    const auto& inventory = ZelkInventory::Instance;
    if (ZelkShopUi::OverTradeLimit(price, moneyRule))
        return false;
    // A negative Money skips the funds check, so only room is tested. When both money and room are
    // short, the player hears about the money alone.
    if (inventory->Money >= 0 && !inventory->HasMoney(price))
        ZelkNotice::Tell(Kind::Warning, ShopLog, NoMoney, moneyRule);
    else if (!hasRoom)
        ZelkNotice::Tell(Kind::Floating, ShopLog, NoRoom, roomRule);
    else
        return true;
    return false;
}

bool RefusesToBuy(const ItemPtr& item)
{
    const auto text = ZelkShopUi::SellRefusal(item);
    if (text == Unsellable || text == HoldsSouls)
        ZelkNotice::Tell(Kind::Warning, ShopLog, *text, text == Unsellable ? "D.52" : "D.55");
    else if (text)
        ZelkNotice::Tell(Kind::Modal, ShopLog, *text, text == ActiveText ? "D.54" : "D.53");
    return text.has_value();
}

std::string Bill(uint32_t question, std::string_view name, int32_t count, const char* gap, uint32_t sum, int64_t money)
{
    return Base::Format("{0}\n{1}{2}\n{3}{4}{5}{6}{7}", T(question), T(Goods), name, T(Pieces), count, gap, T(sum),
                        MoneyJyt(money));
}

}

float ZelkShopUi::PkSellRate() { return Game::ZelkPk::Instance ? Game::ZelkPk::Instance->NpcSellRate() : 1; }

float ZelkShopUi::VipBuyFactor()
{
    const float factor = 1 - CardShare(Protocol::Game::VipFun::BuyPrice, Protocol::Game::VipCardParam::NpcBuyDes);
    // A share of 0.1 gives 0.9. A share of 1 or more would make goods free or the price negative,
    // so a factor under 0.00001 turns back into the full price.
    return factor < 0.00001f ? 1 : factor;
}

int64_t ZelkShopUi::BuyValue(int64_t unit, int32_t count, float pkRate, float vip)
{
    // The product of unit and count is formed as int64_t before it becomes a float. Unit 100,
    // count 3, pkRate 1.5 and vip 0.5 give 300 * 1.5 * 0.5 = 225.
    return Truncated(float(unit * count) * pkRate * vip);
}

int64_t ZelkShopUi::SellValue(const ItemPtr& item)
{
    if (!item || !item->Def())
        return 0;
    const float pk = Game::ZelkPk::Instance ? Game::ZelkPk::Instance->NpcBuyRate() : 1;
    const float vip = 1 + CardShare(Protocol::Game::VipFun::SellPrice, Protocol::Game::VipCardParam::NpcSellAsc);
    return Truncated(vip * (pk * float(Items::ZelkItemDb::SellPrice(item->Def(), item->Count, item->Star))));
}

int64_t ZelkShopUi::MaxMoneyInTrade() { return Game::ZelkFormulaCfg::Get("MaxMoneyInTrade"_key, INT32_MAX); }

bool ZelkShopUi::OverTradeLimit(int64_t money, std::string_view rule)
{
    if (money > MaxMoneyInTrade())
        ZelkNotice::Tell(Kind::Warning, ShopLog, TradeLimitText, rule);
    return money > MaxMoneyInTrade();
}

bool ZelkShopUi::SoulJarHasSouls(const ItemPtr& item)
{
    // For ghost items a Count of exactly 1 means no souls; 0 counts as holding souls just as 5
    // does.
    return item && Ghost::ZelkGhostPot::IsGhostItem(item->ExcelId) && item->Count != 1;
}

std::optional<uint32_t> ZelkShopUi::SellRefusal(const ItemPtr& item)
{
    const int32_t active = item && item->Raw ? item->Raw->FunItemActiveFlag : 0;
    if (ZelkInventory::NoNpcSell(item))
        return Unsellable;
    // The order decides the text when several bits are set: a flag value of 3 holds bits 1 and 2
    // and yields the pet or in-use text, not the active one.
    if (active & 2)
        return GameData::Items::ItemRanges::Pet.Has(item->ExcelId) ? PetInUse : InUseText;
    if (active & (1 | 4))
        return ActiveText;
    return SoulJarHasSouls(item) ? std::optional(HoldsSouls) : std::nullopt;
}

std::string ZelkShopUi::BuyConfirmText(std::string_view name, int32_t count, int64_t price)
{
    return Bill(AskBuyText, name, count, "    ", PriceWord, price);
}
std::string ZelkShopUi::BuyConfirmTextCount(std::string_view name, int32_t count, int64_t total)
{
    return Bill(AskBuyText, name, count, "    ", Total, total);
}
std::string ZelkShopUi::BuyBackConfirmText(std::string_view name, int32_t count, int64_t price)
{
    return Bill(AskBuyBack, name, count, "\n", Total, price);
}
std::string ZelkShopUi::SellConfirmText(std::string_view name, int64_t price)
{
    return Base::Format("{0}\n{1}{2}\n{3}{4}", T(AskSell), T(Sold), name, T(PriceWord), MoneyJyt(price));
}

void ZelkShopUi::SendBuy(const Row& row, int32_t count) const
{
    if (ZelkInventory::Instance)
        ZelkNotice::Tell("pencere", ZelkInventory::Instance->ShopBuy(&row, count));
}

void ZelkShopUi::Buy(const Row* row, bool quick)
{
    const auto& inventory = ZelkInventory::Instance;
    if (!inventory || !row)
        return;
    const auto* def = row->Def();
    if (!quick && def && CountRules::IsMultiBuy(def->TableType))
        return AskCount(*row);
    // A started stack has room for one more piece: 18 of 20 will do even when no cell is free.
    const auto takesMore = [&](const Items::ZelkItem& stack) {
        return def && stack.ExcelId == def->Id && stack.Count < def->MaxStack;
    };
    const bool hasRoom = inventory->FreeBagCell() || !inventory->Search(Items::ZelkPanels::Bag, takesMore).empty();
    if (!CanAfford(BuyCheckValue(row->UnitPrice, 1, VipBuyFactor()), hasRoom, "D.45", "D.46"))
        return;
    // The test uses the definition's own Price, not the row's UnitPrice: a quick buy at 100 goes
    // out at once, at 101 it still asks. SellMode skips the question at any price.
    if ((quick && (!def || def->Price <= ConfirmMoney)) || ZelkRepairBar::SellMode) {
        QuickBuys++;
        return SendBuy(*row, 1);
    }
    // The id lets OnClick ignore presses while the question is open. The row is copied because the
    // pointer may lead into a cell that ShowPage fills anew before the answer comes.
    _question = ZelkMsgBallUi::Ask(
        BuyConfirmText(Items::ZelkItemDb::Name(row->ItemId), 1, BuyValue(row->UnitPrice, 1, PkSellRate(), VipBuyFactor())),
        [this, goods = *row] { SendBuy(goods, 1); }, ShopLog, "26807:D.40");
}

void ZelkShopUi::AskCount(const Row& row)
{
    const int32_t most = LastCountMax = CountRules::BuyMax(ZelkInventory::Instance->CanPutItemNum(row.ItemId));
    if (!ZelkW5Windows::Instance)
        return ConfirmCount(row, 1);
    ZelkW5Modal::Show(ZelkW5Windows::Instance->Scaled,
                      {.message = Game::ZelkTexts::Format(T(HowMany)),
                       .okText = std::string(ZelkUiText::T("W5.SAYI.OK")),
                       .cancelText = std::string(ZelkUiText::T("W5.SAYI.CANCEL")),
                       .onOk =
                           [this, row](const std::string& text) {
                               // Text that isn't a number becomes 0, and 5000000000 becomes
                               // INT32_MAX instead of wrapping in the cast. ConfirmCount answers 0
                               // with the no-room notice.
                               ConfirmCount(row, int32_t(std::clamp<int64_t>(Base::ParseLong(text).value_or(0), 0, INT32_MAX)));
                           },
                       .inputDefault = std::to_string(std::min(1, most)),
                       .numeric = true,
                       .min = std::min(1, most),
                       .max = most,
                       .valid = [ui = Ref<ZelkShopUi>(this)] { return bool(ui); }});
}

void ZelkShopUi::ConfirmCount(const Row& row, int32_t n)
{
    if (n <= 0)    // the box offers that to a full bag alone
        return ZelkNotice::Tell(Kind::Floating, ShopLog, NoRoom, "D.46");
    _question = ZelkMsgBallUi::Ask(
        BuyConfirmTextCount(Items::ZelkItemDb::Name(row.ItemId), n,
                            CountRules::BuyTotal(row.UnitPrice, n, PkSellRate(), VipBuyFactor())),
        [this, row, n] { SendCount(row, n); }, ShopLog, "26807:D.41");
}

void ZelkShopUi::SendCount(const Row& row, int32_t n)
{
    const auto& inventory = ZelkInventory::Instance;
    // Money and bag may have changed while the box and the question stood open, so both are
    // checked now. Room for a single piece is enough to pass, whatever n is.
    if (!inventory
        || !CanAfford(BuyCheckValue(row.UnitPrice, n, VipBuyFactor()), inventory->CanPutItemNum(row.ItemId) > 0, "D.45", "D.46"))
        return;
    LastMultiBuy = {row.Row, n};
    SendBuy(row, n);
}

void ZelkShopUi::Sell(const ItemPtr& item)
{
    if (ZelkInventory::Instance && ZelkInventory::SellablePanel(item) && !RefusesToBuy(item))
        AskToSell(item, /*held*/ false);
}

void ZelkShopUi::SellHeld(const ItemPtr& item)
{
    if (ZelkInventory::Instance && item && ZelkCursorItem::IsBagPanel(ZelkCursorItem::OldPos.Panel) && !RefusesToBuy(item))
        AskToSell(item, /*held*/ true);
}

void ZelkShopUi::AskToSell(const ItemPtr& item, bool held)
{
    const auto sell = [item, held] {
        const auto& inventory = ZelkInventory::Instance;
        ZelkNotice::Tell("pencere", held ? inventory->ShopSellFromMouse(item) : inventory->ShopSell(item));
    };
    // SellMode sells without a question, but not for a held item and not in mobile mode.
    if (!held && ZelkRepairBar::SellMode && !Game::ZelkMobileMode::On())
        return sell();
    _question =
        ZelkMsgBallUi::Ask(SellConfirmText(item->Name(), SellValue(item)), WhileUnmoved({item}, sell), ShopLog, "18534:D.50");
}

void ZelkShopUi::BuyBack(const ItemPtr& item)
{
    if (!ZelkInventory::Instance || !item)
        return;
    // The price is fixed when the question is asked, while money, limit and bag are checked on the
    // answer. A free cell is required; unlike in Buy, a started stack doesn't count as room.
    const int64_t price = BuyBackValue(*item);
    const auto buy = [item, price] {
        const auto& inventory = ZelkInventory::Instance;
        if (CanAfford(price, inventory->FreeBagCell().has_value(), "D.61", "D.61"))
            ZelkNotice::Tell("pencere", inventory->ShopBuyBack(item));
    };
    ZelkMsgBallUi::Ask(BuyBackConfirmText(item->Name(), item->Count, price), buy, ShopLog, "25140:D.60");
}

}
