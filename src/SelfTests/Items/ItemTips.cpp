/*
 * Shows one piece of equipment in four situations and compares the tooltip's price lines: in the
 * bag, with a shop open, as shop goods and as an item bought back. Play creates the item with
 * known wear, star, upgrade and deal type, and the routines run in sequence on that same item.
 * BeforeTheMerchant changes its deal type and hands the open shop to OnTheShelf, which works on a
 * clone. Bag tooltips go through Point, which redraws before showing, so changed fields reach the
 * text.
 */
#include "SelfTests/Items/TezgahStep.h"

#include "Features/Items/ZelkInventory.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Items/ZelkW5ItemTip.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Trade/ZelkShopUi.h"
#include "UI/W5Kit/ZelkW5Windows.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Seconds;
using Items::ZelkItemDb;
using Items::ZelkItemDef;
using UI::ZelkShopCell;
using UI::ZelkShopUi;
using UI::ZelkNoticeOut::CFormat;
namespace Tip = UI::ZelkW5ItemTip;

namespace {

/// The same thing in the bag, before a merchant, on his shelf and after it was sold to him: each tooltip says another price.
class ItemTips final : public TezgahStep {
    static constexpr int32_t SoulJar = 570000;
    static constexpr uint32_t SellHead = 10990, BuyHead = 18539, NoTrade = 10740;

    Engine::Ref<UI::ZelkBagUi> window;
    ItemPtr item;
    // The refinement line as the tooltip should print it, built with 3 to match the upgrade that
    // Play gives the item.
    std::string refined = Plain(CFormat(Game::ZelkTexts::ByKey("DIALOG_ZHENGLIAOSHI_0325_897_5307"), {3}));

    // Picks the first equipment that has a durability, a type from 1 to 11 and an icon, so the
    // step is not tied to one item id. Returns null if the table holds none, and Play then stops.
    static const ZelkItemDef* WearsOut()
    {
        for (const ZelkItemDef* const kind : ZelkItemDb::All())
            if (const int32_t type = Tip::EquipTypeById(kind->Id);
                kind->IsEquipment() && kind->WearMax > 0 && type >= 1 && type <= 11 && ZelkItemDb::Icon(kind->Id, true))
                return kind;
        return nullptr;
    }
    // The tests write to the item's fields directly, so the bag is redrawn before the tooltip is
    // asked for.
    Routine Point(int32_t x)
    {
        RedrawBag();
        window->ShowTip(BagCell(x, 0));
        co_await Frames(1);
    }

    Routine Play() override
    {
        window = client->ui->Items;
        Check(window && bag && UI::ZelkW5Windows::Instance, "çanta + envanter + W5 pencereler");
        const ZelkItemDef* const kind = WearsOut();
        for (const uint32_t id : {SellHead, BuyHead, NoTrade})
            Check(!Tx(id).empty(), Format("{0} metni var", id));
        Check(kind && !refined.empty(),
              kind ? Format("deneme ekipmanı {0} (dayanıklılık {1})", kind->Id, kind->WearMax) : "deneme ekipmanı yok");
        if (!kind)
            co_return;
        // Bag cell (5,0) is the place that the check below and the calls to Point(5) rely on.
        item = Put(kind->Id, {1, 5, 0}, 774001);
        // A wear that is no multiple of 100 makes the rounding in the tooltip visible; InTheBag
        // expects it as 13.
        item->Wear = 1234;
        item->Star = 2;
        item->Upgrade = 3;
        // The item starts out as one that merchants do not buy; the deal type goes to 0 later to
        // bring the selling price out.
        item->DealType = Items::ItemDealFlags::NoNpcSell;
        undo.SwitchOff(window);
        window->Bag->MyNode().SetActive(true);
        undo.Later([this] { window->Bag->MyNode().SetActive(false); });
        co_await Seconds(0.5f);
        Check(BagCell(5, 0) && BagCell(5, 0)->Item() == item, "çanta hücresi (5,0) ekipmanı gösteriyor");
        co_await InTheBag(*kind);
        co_await BeforeTheMerchant();
    }

    Routine InTheBag(const ZelkItemDef& kind)
    {
        co_await Point(5);
        // Durability is shown in hundreds, rounded up: 1234 becomes 13, and a WearMax of 5000
        // becomes (5000 + 99) / 100 = 50.
        const std::string wear = Format("13/{0}", (kind.WearMax + 99) / 100), tip = ShownTip();
        Check(Tip::IsShown() && Base::Contains(tip, refined) && Base::Contains(tip, wear) && !Base::Contains(tip, Tx(SellHead))
                  && !Base::Contains(tip, Tx(BuyHead)),
              Format("çanta ipucu ZelkW5ItemTip: «{0}», dayanıklılık {1}, fiyat satırı yok — «{2}»", refined, wear, Line(tip)));
        Check(!Tip::ShownLines.empty() && Tip::ShownLines[0].Color == ZelkItemDb::StarColor(2),
              "ad rengi örneğin yıldızından (2)");
        // The whole line has to equal the text here, whereas the other checks look for a part of
        // the tooltip.
        Check(std::ranges::any_of(Tip::ShownLines, [](const auto& line) { return line.Text.Shown() == Tx(NoTrade); }),
              "örneğin ticaret türü 1 → 10740 satırı");
        // The old tooltip node may be missing altogether; if it exists, it must be switched off.
        const auto legacy = window->MyNode().FindChild("EsyaIpucu");
        Check(!legacy || !legacy->ActiveSelf(), "eski EsyaIpucu kapalı");
        CheckTip("çanta");
        co_await Shot("esya_ipucu_canta");
        window->HideTip(BagCell(5, 0));
        co_await Frames(1);
        Check(!Tip::IsShown(), "fare ayrılınca ipucu kapandı");
    }

    Routine BeforeTheMerchant()
    {
        const auto shop = client->ui->Shop;
        const Items::ZelkShopRow* const first = ZelkItemDb::ShopRow(0);
        if (!shop || !first)
            co_return Skip("dükkân ipuçları", "dükkân atlandı (pencere / tablo yok)");
        undo.SwitchOff(shop);
        // Closing is registered before the shop is opened, so it is undone even if a later part
        // ends early.
        undo.Later([this] { bag->CloseShopLocal(); });
        bag->OpenRemoteShop(first->Group);
        co_await Seconds(0.6f);
        co_await Point(5);
        Check(!Base::Contains(ShownTip(), Tx(SellHead)) && Base::Contains(ShownTip(), Tx(NoTrade)),
              "takas edilemez eşya (deal 1): satış satırı yok, «Ticareti yapılamaz» var");
        item->DealType = 0;
        // With the deal type now 0, the tooltip is built anew: the selling price has to appear and
        // the no-trade line has to go.
        co_await Point(5);
        const std::string sell = Tx(SellHead) + " 40 Bakır";
        Check(Base::Contains(ShownTip(), sell) && !Base::Contains(ShownTip(), Tx(NoTrade)),
              "takas edilebilir eşya: satış satırı «" + sell + "»");
        co_await Shot("esya_ipucu_canta_satis");
        // A stack of three jars in the next cell tests an item that gets no selling line although
        // the shop is open.
        const ItemPtr jar = Put(SoulJar, {1, 6, 0}, 774002, 3);
        co_await Point(6);
        Check(Tip::IsShown() && !Base::Contains(ShownTip(), Tx(SellHead)), "ruh dolu ruh kabı (adet 3): satış satırı yok");
        // The tooltip closes before the jar is removed, so it is not left standing over an item
        // that is gone.
        window->HideTip(BagCell(6, 0));
        Drop(jar);
        co_await OnTheShelf(*shop);
    }

    Routine OnTheShelf(ZelkShopUi& shop)
    {
        // A cell is usable if it is active and has a row, since the price below is read from that
        // row.
        const auto shelf = std::ranges::find_if(shop.GoodsCells, [](const auto& cell) { return cell->Active() && cell->row; });
        Check(shelf != shop.GoodsCells.end(), "dükkân mal hücresi");
        if (shelf == shop.GoodsCells.end())
            co_return;
        ZelkShopCell& cell = **shelf;
        shop.ShowTip(cell);
        co_await Frames(1);
        // The expected price uses the tooltip's own Money formatting on the row's unit price, so
        // it follows whichever goods come first.
        const std::string price = Tx(BuyHead) + " " + Tip::Money(cell.row->UnitPrice).Shown();
        Check(Tip::IsShown() && Base::Contains(ShownTip(), price),
              "dükkân malı ipucu: «" + price + "» — «" + Line(ShownTip()) + "»");
        co_await Shot("esya_ipucu_dukkan");
        shop.HideTip(cell);

        // A clone is changed from here on, so the item in the bag keeps its own id and deal type.
        const ItemPtr sold = item->Clone();
        // The negative number wraps around to 4294967125, far away from the ids 774001 and 774002
        // used in this step.
        sold->Erid = uint32_t(-171);
        sold->DealType = Items::ItemDealFlags::NoNpcSell;
        // The shop cell is turned into a buy-back cell for the test; both fields are set through
        // the undo list, which puts the old values back.
        undo.Set(Engine::Ref<ZelkShopCell>(&cell), &ZelkShopCell::buyBack, true);
        undo.Set(Engine::Ref<ZelkShopCell>(&cell), &ZelkShopCell::sold, sold);
        shop.ShowTip(cell);
        co_await Frames(1);
        const std::string back =
            Plain(Base::Replace(Game::ZelkTexts::ByKey("DIALOG_ZHENGLIAOSHI_0407_524_6646"), "%s", "80 Bakır"));
        // The refinement line proves that the tooltip describes the sold piece itself, even though
        // its price line is absent.
        Check(!Base::Contains(ShownTip(), back) && Base::Contains(ShownTip(), refined),
              "geri alım (takas edilemez, deal 1): satır yok, örnek satırları ([+3])");
        shop.HideTip(cell);
        // Only the deal type differs from the round before, so the price line that now appears can
        // be put down to it.
        sold->DealType = 0;
        shop.ShowTip(cell);
        co_await Frames(1);
        Check(Base::Contains(ShownTip(), back), "geri alım (deal 0): «" + back + "»");
        shop.HideTip(cell);
    }
};

const TezgahStep::Entry<ItemTips> itemTips(6, "ipucu");

}

}
