/*
 * Drives the NPC shop and the item mall through their live windows and compares what they show
 * with the item and mall tables. NpcShop opens one shop group and runs the checks of goods,
 * selling, price, layout, buy-back and scrolling on it before closing it. Market is separate: it
 * opens the mall, runs CheckMarketFrame and TryOnRoom inside it, and checks that closing it leaves
 * nothing behind. The steps share these windows, so their order counts: BuyBack returns to the
 * goods page and LargeShop reopens the small group for the steps after them. IsLegacy() selects
 * between the older and the newer shop window.
 */
#include "SelfTests/Windows/ZelkW5WinTest.h"

#include "Base/Text.h"
#include "Engine/Core/Scene.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Activity/ZelkGhostPot.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Items/ZelkItemDb.h"
#include "Features/Trade/ZelkGameShop.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "Game/Units/ZelkCharacterPreview.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Windows/NoticeKeys.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkW5BagWin.h"
#include "UI/Items/ZelkW5ItemTip.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Trade/ZelkRepairBar.h"
#include "UI/Trade/ZelkShopUi.h"
#include "UI/Trade/ZelkW5MarketUi.h"
#include "UI/Trade/ZelkW5ShopWin.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Rect;
using Engine::Routine;
using Engine::Seconds;
using Items::ItemPtr;
using Items::ZelkItemDb;
using Items::ZelkShopRow;
using UI::ZelkMsgBallUi;
using UI::ZelkShopUi;
using UI::ZelkW5MarketUi;
using UI::ZelkNoticeOut::T;

namespace {

// The goods grid has six cells to a row and keeps at least 36 cells, even for a group with few
// goods.
constexpr size_t Columns = 6, LeastCells = 36;

/// What the first page of a group shows.
std::vector<ZelkShopRow> FirstPage(int32_t group)
{
    std::vector<ZelkShopRow> rows = ZelkItemDb::ShopGroup(group);
    // Rows without an item definition go first, so that a page made up of nothing else can't be
    // taken for the first page.
    std::erase_if(rows, [](const ZelkShopRow& row) { return !row.Def(); });
    // The first page is the lowest number present, whatever it is: rows on pages 3, 5 and 3 leave
    // the two of page 3. Their table order is kept, and CheckGoods relies on it.
    const auto first = std::ranges::min_element(rows, {}, &ZelkShopRow::Page);
    // An empty group gives end(), which mustn't be read. The page is copied into the lambda
    // because erase_if moves rows while it runs and could change the one that first points to.
    if (first != rows.end())
        std::erase_if(rows, [page = first->Page](const ZelkShopRow& row) { return row.Page != page; });
    return rows;
}

std::string Caption(std::string_view key) { return UI::ZelkUiText::T(key); }

bool HasNode(std::string_view name)
{
    return std::ranges::any_of(Engine::AllRoots(), [=](const auto& root) { return root->Name == name || root->FindDeep(name); });
}

// A control that can't be found counts as hidden, so a negated call also passes when the window
// has no such control.
bool IsShown(const UI::Ref<UI::ZelkUiWindow>& window, const char* control)
{
    const auto box = window->Get(control);
    return box && box->MyNode().Active();
}

}

// ---- the shop of an NPC

Routine ZelkW5WinTest::NpcShop()
{
    ZelkShopUi& shop = *Ui().Shop;
    // The group of the table's first row serves as the test shop; with an empty table there is no
    // group to open.
    const ZelkShopRow* const row = ZelkItemDb::ShopRow(0);
    if (!row)
        co_return Fail("SellItems boş");
    const int32_t group = row->Group;
    Inventory().OpenRemoteShop(group);
    co_await Frames(2);
    Check(shop.Open() && Inventory().Shop, Format("dükkân penceresi açıldı (grup {0}, {1} gösterilen)", group, shop.ShownGoods));
    CheckGoods(group);
    Check(Ui().Items->BagOpen(), "dükkân açılınca çanta da açık (orijinal NpcTradeDlg)");
    Check(!shop.BuyBackPage && IsShown(shop.Win, "gridCtrl") && !IsShown(shop.Win, "buyback_grid"),
          "dükkân AL sekmesinde açılır (D.4)");
    co_await Frames(1);
    const Ref<UI::ZelkRepairBar> bar = UI::ZelkRepairBar::Instance;
    std::vector<std::string> captions;
    // Without a bar the loop runs over an empty list, so the check below fails instead of reading
    // through a null pointer. A null label adds an empty caption, which keeps the later ones in
    // their places.
    for (const auto& label : bar ? bar->Labels : decltype(bar->Labels){})
        captions.push_back(label ? label->ShownText() : "");
    const std::vector wanted{Caption("W5.WIN.SHOP_REPAIR_ALL"), Caption("W5.WIN.SHOP_REPAIR_BODY"),
                             Caption("W5.WIN.SHOP_REPAIR_ONE")};
    // The size is tested before first(3) and back(), which need three elements and one. The first
    // three captions must match in order; the fourth just has to hold some text.
    Check(bar && bar->RepairShown() && Inventory().Shop && Inventory().Shop->IsSmith() && captions.size() == 4
              && std::ranges::equal(std::span(captions).first(3), wanted) && !captions.back().empty(),
          Format("onarım satırı görünür (npcTürü {0}): '{1}' (D.9 / D.10 / D.12 sırası)",
                 Inventory().Shop ? Inventory().Shop->NpcType : -1, Base::Join(captions, "' / '")));
    co_await CheckSelling();
    if (!IsLegacy())
        co_await W5ShopChecks();
    co_await Shot("_dukkan");
    co_await BuyBack();
    // Runs after the other shop checks because it opens a different group; it returns to this one
    // before it ends.
    co_await LargeShop(group);
    Inventory().CloseShop();
    // Waits for the window and the inventory's shop state together, since the state is what tells
    // the bag that a shop is open.
    co_await WaitFor([&] { return !shop.Open() && !Inventory().Shop; }, 5,
                     "dükkân kapandı (4275) — çantada sağ tık yine kuşan/kullan");
    Ui().Items->CloseAll();
}

void ZelkW5WinTest::CheckGoods(int32_t group)
{
    ZelkShopUi& shop = *Ui().Shop;
    const std::vector<ZelkShopRow> goods = FirstPage(group);
    size_t cells = 0, right = 0;
    // Pairs the active cells with the expected rows by position, so a wrong order fails as well as
    // a wrong item. Inactive cells don't advance the count. Active cells beyond the last row must
    // be empty and show no picture.
    for (const auto& cell : shop.GoodsCells) {
        if (!cell->MyNode().Active())
            continue;
        const ZelkShopRow* const wanted = cells < goods.size() ? &goods[cells] : nullptr;
        const auto picture = cell->icon->Enabled() ? cell->icon->ShownSprite() : nullptr;
        right += wanted ? cell->row && cell->row->ItemId == wanted->ItemId && picture == ZelkItemDb::Icon(wanted->ItemId, 1)
                        : !cell->Filled() && !picture;
        if (wanted)
            Data(Format("dükkân {0}: {1} '{2}' fiyat {3} sayfa {4}", cells, wanted->ItemId, ZelkItemDb::Name(wanted->ItemId),
                        wanted->UnitPrice, wanted->Page));
        cells++;
    }
    // Rounds the goods up to whole rows, but not below 36. 10 goods need 12 cells and still get
    // 36; 40 goods give 45 / 6 = 7 rows, so 42 cells.
    const size_t expected = std::max(LeastCells, (goods.size() + Columns - 1) / Columns * Columns);
    Check(right == cells && cells == expected,
          Format("dükkân hücreleri = SellItems satırları (simge, satır): {0}/{1}, 6 sütun (D.6)", right, cells));
}

/// Prices, refusals, and that what is worn isn't sold.
Routine ZelkW5WinTest::CheckSelling()
{
    constexpr uint32_t priceCaption = 18764, jarIsFull = 26795, notBought = 26796;
    ZelkShopUi& shop = *Ui().Shop;
    const Ref<UI::ZelkShopCell> first = shop.GoodsCells.front();
    // Returning here also keeps CheckPrice from running, which reads the row of this same cell
    // without testing it.
    if (!first->row)
        co_return Fail("dükkânda mal yok");
    shop.ShowTip(*first);
    co_await Frames(1);
    // The older window writes its tip into a label below TipRect, while the newer one's text is
    // read through TipText().
    const std::string tip = IsLegacy() ? shop.TipRect->MyNode().FindBelow<UI::Label>()->ShownText() : TipText();
    Check(Base::Contains(tip, ZelkItemDb::Name(first->row->ItemId)), "dükkân ipucu: '" + Line(tip) + "'");
    shop.HideTip(*first);

    const auto bag = Inventory().Bag();
    // Looks for a defined item that SellRefusal() has no objection to. Just the question is built
    // for it; Sell() isn't called, so the item stays in the bag.
    const auto sold =
        std::ranges::find_if(bag, [](const ItemPtr& item) { return item->Def() && !ZelkShopUi::SellRefusal(item); });
    if (sold == bag.end()) {
        Fail("çantada satılabilir eşya yok");
    } else {
        const int64_t price = ZelkShopUi::SellValue(*sold);
        const std::string question = ZelkShopUi::SellConfirmText((*sold)->Name(), price);
        Data(Format("satış onayı ({0} ×{1}): {2}", (*sold)->ExcelId, (*sold)->Count, question));
        // The question has to end with the same price that SellValue() gave. That price may reach
        // twice the table's value for this count and star: a table value of 50 allows up to 100.
        Check(question.ends_with(T(priceCaption) + UI::ZelkNoticeOut::MoneyJyt(price))
                  && price <= 2 * ZelkItemDb::SellPrice((*sold)->Def(), (*sold)->Count, (*sold)->Star),
              "satış onayı fiyat satırı: '" + Line(question) + "' (D.50)");
    }
    // One worn item is enough, so the loop stops at the first filled slot. With nothing worn, no
    // check is made.
    for (int32_t pos = 0; pos < Items::ZelkPanels::EquipSlots; pos++)
        if (const ItemPtr worn = Inventory().Equipped(pos)) {
            // A box left open by an earlier step would spoil the result, so its state is noted
            // before Sell() and fails the check too.
            const bool wasAsked = ZelkMsgBallUi::ModalOpen();
            shop.Sell(worn);
            co_await Frames(1);
            Check(!wasAsked && !ZelkMsgBallUi::ModalOpen(),
                  Format("kuşanılmış eşya ({0}) dükkâna: onay kutusu yok (D.56)", worn->ExcelId));
            break;
        }

    co_await CheckPrice();
    // Builds a jar that isn't put into the bag, so SellRefusal() can be asked about counts the
    // player may not own.
    const auto jar = [](int32_t count) {
        const auto made = std::make_shared<Items::ZelkItem>();
        made->ExcelId = Ghost::ZelkGhostPot::JarId;
        made->Panel = Items::ZelkPanels::Bag;
        made->Count = count;
        return made;
    };
    // The item table says whether an NPC takes jars, and that decides the right answers. If so, a
    // count of 3 is refused with 26795 and a count of 1 isn't refused; if not, both give 26796. A
    // count of 1 is the empty jar.
    const bool isBought = jar(1)->Def() && jar(1)->Def()->CanSellToNpc();
    const std::optional<uint32_t> full = ZelkShopUi::SellRefusal(jar(3)), empty = ZelkShopUi::SellRefusal(jar(1));
    Check(ZelkShopUi::SoulJarHasSouls(jar(3)) && !ZelkShopUi::SoulJarHasSouls(jar(1))
              && (isBought ? full == jarIsFull && !empty : full == notBought && empty == notBought),
          Format("ruhlu kavanoz (NPC alır: {0}): dolu → {1}, boş → {2} (D.55)", isBought, full.value_or(0), empty.value_or(0)));
}

/// The newer tip leaves the player's VIP discount out.
Routine ZelkW5WinTest::CheckPrice()
{
    constexpr uint32_t priceText = 18539;
    ZelkShopUi& shop = *Ui().Shop;
    const Ref<UI::ZelkShopCell> cell = shop.GoodsCells.front();
    shop.ShowTip(*cell);
    co_await Frames(1);
    // Settles three things that have to agree: whether the VIP factor counts, how the price is
    // worded and where the tip is read. If the newer tip isn't up, the older rules hold for all
    // three.
    const bool isNewer = !IsLegacy() && UI::ZelkW5ItemTip::IsShown();
    // A factor of 1 takes the VIP discount out of the expected price, while the PK rate still goes
    // into it.
    const float vip = isNewer ? 1 : ZelkShopUi::VipBuyFactor();
    const int64_t price = ZelkShopUi::BuyValue(cell->row->UnitPrice, 1, ZelkShopUi::PkSellRate(), vip);
    const std::string wanted = isNewer
                                   ? Game::ZelkTexts::Format(T(priceText)).Shown() + " " + UI::ZelkW5ItemTip::Money(price).Shown()
                                   : UI::ZelkNoticeOut::MoneyJyt(price),
                      shown = isNewer ? TipText() : shop.TipRect->MyNode().FindBelow<UI::Label>()->ShownText();
    Check(Base::Contains(shown, wanted),
          Format("ipucu alış fiyatı {0} «{1}» (birim {2} × PK {3} × VIP {4}; D.31{5})", price, wanted, cell->row->UnitPrice,
                 ZelkShopUi::PkSellRate(), vip, isNewer ? ", orijinal ipucunda VIP yok" : ""));
    shop.HideTip(*cell);
}

Routine ZelkW5WinTest::W5ShopChecks()
{
    const auto* const window = Win<UI::ZelkW5ShopWin>();
    Check(window && window->Win->IsOpen(), "W5 dükkân kaplaması kurulu");
    // A window that exists but is closed fails the check above and goes on; only a missing one
    // stops here, because what follows reads through the pointer.
    if (!window)
        co_return;
    ZelkShopUi& shop = *Ui().Shop;
    co_await Seconds(0.6f);
    Check(window->Tabs->Labels() == std::vector{Caption("W5.WIN.SHOP_BUY"), Caption("W5.WIN.SHOP_BUYBACK")}
              && window->Tabs->Selected == 0,
          "üst sekmeler '" + Base::Join(window->Tabs->Labels(), "' / '") + "' (D.4 / D.5)");
    Check(window->CloseIsTextless, "kapat yazısız X");
    // The old window stays in use beneath the new one, so its controls must be both invisible and
    // impossible to press; the one doesn't prove the other.
    const auto old = shop.Win->MyNode().Get<UI::Group>();
    Check(old->Alpha() == 0 && !old->Interactable(), "eski «Satın al» / «Geri al» / kapat düğmeleri gizli");
    Check(window->Title()->Text() == shop.PageTitle(), "başlık sayfa adı '" + window->Title()->ShownText() + "'");
    const Rect place = Judges::ScreenRect(window->Rect());
    Check(Judges::IsInside(Judges::ScreenRect(window->GoodsGrid), place) && Judges::IsOnScreen(window->Rect()),
          "dükkân ızgarası çerçevenin içinde " + Judges::Text(Judges::ScreenRect(window->GoodsGrid)) + " ⊂ "
              + Judges::Text(place));
    // The bag has to begin where the shop ends, with one pixel of slack: for a right edge at 500,
    // a bag at 499 passes and one at 498 fails.
    if (const auto* const bag = Win<UI::ZelkW5BagWin>(); bag && bag->Win->IsOpen())
        Check(Judges::ScreenRect(bag->Win->Rect()).X >= place.Right() - 1,
              "çanta dükkânın yanında açık " + Place(bag->Win->Rect()));
    for (const auto& button : window->RepairButtons)
        Check(Judges::LabelFits(button) && Judges::IsInside(Judges::ScreenRect(button->Rect()), place),
              "onarım düğmeleri çerçevenin içinde, yazı taşmıyor " + button->MyNode().Name);
    constexpr float gridWidth = 270;
    // Allows less than half a unit of rounding: a width of 269.6 passes, 269.4 doesn't.
    Check(std::abs(shop.Win->Get("gridCtrl")->Width() - gridWidth) < 0.5f,
          Format("demirci düzeni: pencere {0:0}×{1:0}, ızgara 6×6 × {2} (D.1 292×398, D.6)", window->Rect()->Width(),
                 window->Rect()->Height(), ZelkShopUi::Cell));
    // Page buttons are looked at only when there is nothing to page through; then none of
    // btnPage_1 to btnPage_5 may show.
    if (shop.PageCount() < 2)
        for (int k = 1; k <= 5; k++)
            Check(!IsShown(shop.Win, ("btnPage_" + std::to_string(k)).c_str()),
                  Format("tek sayfalı dükkânda sayfa düğmesi yok ({0}; D.8)", k));
    const Judges::Texts texts = Judges::TextsIn(*window->Rect());
    Check(texts.Faults.empty(), "dükkân: yazılar pencerede, kesik yok" + Judges::Named(texts.Faults));
}

/// What was sold last comes first.
Routine ZelkW5WinTest::BuyBack()
{
    ZelkShopUi& shop = *Ui().Shop;
    // The newer window is switched through its tab bar, so that tab and page change together. The
    // flag doubles as the tab index: false is 0, the goods, and true is 1, the buy-back page.
    const auto turn = [&](bool back) {
        if (const auto* const window = Win<UI::ZelkW5ShopWin>(); !IsLegacy() && window)
            window->Tabs->Select(back);
        else
            shop.ShowBuyBack(back);
    };
    std::vector<ItemPtr> copies;
    for (const ItemPtr& item : Inventory().Bag())
        if (item->Def() && copies.size() < 2) {
            copies.push_back(item->Clone());
            // Gives the clones ids of their own near the top of the range, 4294967041 and
            // 4294967042, since the size is read after the push. The removal below goes by these
            // ids, so they mustn't match that of a real item.
            copies.back()->Erid = UINT32_MAX - 255 + uint32_t(copies.size());
            Inventory().TestAddBuyBack(copies.back());
        }
    turn(true);
    co_await Frames(1);
    // The size comes first because copies[1] needs two entries; a bag with fewer than two defined
    // items fails here. The clone added second must stand in front.
    Check(copies.size() == 2 && shop.BuyBackAt(0) == copies[1] && shop.BuyBackAt(1) == copies[0],
          Format("geri alım sırası: son satılan önde ({0} örnek)", copies.size()));
    const auto sold = Inventory().BuyBackList();
    const size_t shown = std::min(sold.size(), size_t(ZelkShopUi::BuyBackMax));
    bool isNewestFirst = size_t(shop.ShownBuyBack) == shown;
    // The list runs from oldest to newest, so it is read backwards: with 5 entries cell 0 must
    // hold sold[4] and cell 4 sold[0]. With 40 entries and a limit of 36, the cells run from
    // sold[39] to sold[4]. Cells past the shown count must be empty.
    for (size_t i = 0; i < shop.BuyBackCells.size(); i++)
        isNewestFirst &= shop.BuyBackAt(i) == (i < shown ? sold[sold.size() - 1 - i] : nullptr);
    Check(shop.BuyBackPage && isNewestFirst && !IsShown(shop.Win, "gridCtrl") && IsShown(shop.Win, "buyback_grid"),
          Format("GERİ AL: geri alım ızgarası {0}/{1} (yeni önde, en çok 36; D.7)", shop.ShownBuyBack,
                 Inventory().BuyBackList().size()));
    co_await Shot("_dukkan_geri");
    // Takes the made-up entries out again, so that later steps find the buy-back list as it was.
    for (const ItemPtr& copy : copies)
        Inventory().TestRemoveBuyBack(copy->Erid);
    turn(false);
    co_await Frames(1);
    Check(!shop.BuyBackPage && IsShown(shop.Win, "gridCtrl"), "AL'a dönüş: mal ızgarası");
}

/// More goods than there is room for can be scrolled to; a small shop after it begins at its top.
Routine ZelkW5WinTest::LargeShop(int32_t smallGroup)
{
    ZelkShopUi& shop = *Ui().Shop;
    constexpr int32_t groups[] = {515, 517, 514};
    // Scrolling needs a first page with more than 36 goods. Whether there is one depends on the
    // table, so finding none is a skip and not a failure.
    const auto large = std::ranges::find_if(groups, [](int32_t group) { return FirstPage(group).size() > LeastCells; });
    if (large == std::end(groups))
        co_return Skip("kaydırma: büyük dükkân", "SellItems'ta 36'dan çok malı olan sayfa yok");
    const std::vector<ZelkShopRow> goods = FirstPage(*large);
    Inventory().OpenRemoteShop(*large);
    co_await Frames(2);
    // Position 0 is the bottom of the list and 1 the top, which is why the last check here asks
    // for more than 0.99.
    shop.GoodsScroll->SetVerticalPosition(0);
    co_await Frames(2);
    // Cells follow the goods one to one, so with 40 goods the last one is in cell 39. It must lie
    // inside the viewport, not merely exist.
    const Ref<UI::ZelkShopCell> last = shop.GoodsCells.at(goods.size() - 1);
    Check(last->row && last->row->ItemId == goods.back().ItemId
              && Judges::IsInside(Judges::ScreenRect(last->Rect()), Judges::ScreenRect(shop.GoodsScroll->Viewport())),
          Format("kaydırma: grup {0} {1} mal, {2} satır; en alta kayınca son mal görünür (D.6)", *large, goods.size(),
                 (goods.size() + Columns - 1) / Columns));
    co_await Shot("_dukkan_kaydir");
    // The scroll position isn't reset by hand: the shop itself must go back to the top. CheckGoods
    // then also shows that the extra cells of the large page are gone.
    Inventory().OpenRemoteShop(smallGroup);
    co_await Frames(2);
    CheckGoods(smallGroup);
    Check(shop.GoodsScroll->Position().Y > 0.99f, "büyük sayfadan küçüğe: en üstte");
}

// ---- the item mall

Routine ZelkW5WinTest::Market()
{
    const Ref<ZelkW5MarketUi> market = ZelkW5MarketUi::Instance;
    Check(bool(market), "W5 Market kurulu");
    if (!market || !Shop::ZelkGameShop::Table())
        co_return Fail("Market ya da PropSaleSysData yok");
    const Ref<Game::ZelkCharacterPreview> preview = Engine::FindAny<Game::ZelkCharacterPreview>();
    // The mall uses a character preview that other windows share. Its settings are read before
    // opening and compared after closing; without a preview both readings are the same fixed
    // values.
    const auto settings = [=] {
        return preview ? std::tuple(preview->autoFromLoginUi, preview->showOverlay, preview->spin)
                       : std::tuple(false, false, 0.0f);
    };
    const auto before = settings();
    market->TestShow();
    co_await Seconds(0.7f);
    const size_t hot = Shop::ZelkGameShop::Tab(0).size(), equipment = Shop::ZelkGameShop::Tab(1).size();
    // The expected counts are capped by what the table holds, so a short table still passes: 10
    // goods must give 10 cards, 40 must give 15.
    Check(market->Shown() && market->Category == 1 && market->HotShown().size() == std::min<size_t>(ZelkW5MarketUi::HotCards, hot)
              && size_t(market->ShownCards()) == std::min<size_t>(15, equipment),
          Format("Market açıldı: «Ekipman», çok satan {0}, kart {1}/{2}, sayfa {3} (ES.3-ES.5, ES.14)", market->HotShown().size(),
                 market->ShownCards(), equipment, market->PagesShown()));
    const Ref<Box> card = market->Cards[0].r;
    Check(!card->MyNode().Active() || Ui().IsOverUi(Judges::ScreenRect(card).Center()),
          "kart ortası UI sayılır (IsOverUi) — dünyaya tık geçmez (QA P1)");
    const Judges::Texts texts = Judges::TextsIn(*market->Win->Rect());
    Check(texts.Faults.empty(), "Market: yazılar pencerede, kesik yok" + Judges::Named(texts.Faults));
    CheckMarketFrame();
    market->Keen(0);
    // Copied before the next Keen() call, which changes what KeenShown() returns.
    const std::string first = market->KeenShown();
    market->Keen(7);
    // Index 7 is the eighth card, so with seven cards or fewer its highlight isn't required.
    Check(first == "A0,S0" && (market->KeenShown() == "A7" || market->ShownCards() <= 7),
          "fare üstü vurgu: ana 0 → «" + first + "» (A0,S0 — orijinal hata), ana 7 → «" + market->KeenShown() + "» (ES.13)");
    market->Keen(1);
    co_await Shot("_market_vurgu");
    market->Keen(-1);
    Check(market->KeenShown().empty(), "fare ayrılınca vurgu söner (DoOut)");
    co_await Shot("_market");
    co_await TryOnRoom();

    // TryOnRoom leaves the mall on category 6, so the equipment category has to be chosen again
    // before an item is taken from Goods().
    market->SetCategory(1);
    co_await Frames(1);
    if (market->Goods().empty())
        co_return Fail("Market'te mal yok");
    market->Ask(market->Goods().front());
    co_await Seconds(0.4f);
    Check(market->ConfirmOpen() && market->ConfirmCount() == 1, "«AL» → onay kutusu, adet 1 (ES.20-ES.23)");
    co_await Shot("_market_onay");
    // One press may close just the topmost layer: the confirm box goes and the mall behind it
    // stays. As the box is dismissed and not accepted, no purchase follows.
    const bool isTaken = UI::ZelkW5EscOrder::PressForTest();
    co_await Frames(1);
    Check(isTaken && !market->ConfirmOpen() && market->Shown(),
          "ESC 1: yalnız onay kutusu kapandı (gönderim yok), Market açık (ES.57)");
    market->TestHide();
    co_await Seconds(0.4f);
    Check(!market->Shown(), "Market kapandı");
    Check(!HasNode("W5Market_Isik") && (!preview || !preview->Model()) && settings() == before,
          "kapanınca önizleme modeli ve Market ışığı kalktı, ortak önizleme ayarları geri geldi");
}

/// Its title, and the two buttons that lead nowhere yet.
void ZelkW5WinTest::CheckMarketFrame()
{
    constexpr uint32_t title = 35238;
    const Ref<ZelkW5MarketUi> market = ZelkW5MarketUi::Instance;
    const std::string shown = market->Win->TitleText->ShownText();
    Check(shown == UI::ZelkW5Ui::Up(T(title)), "başlık «" + shown + "» (35238, ES.1)");
    std::vector<Ref<UI::ZelkW5Button>> side = market->Win->MyNode().All<UI::ZelkW5Button>(true);
    // Keeps just the buttons whose node name carries the mall's prefix; others in the window, such
    // as those on the cards, mustn't be pressed here.
    std::erase_if(side, [](const auto& button) { return !button->MyNode().Name.starts_with("W5.MKT."); });
    // Made before the presses, so that its count covers the notices they raise.
    const NoticeKeys since;
    for (const auto& button : side)
        button->button->Press();
    Check(side.size() == 2 && since.Count() == 0 && market->Shown() && market->SideButtonsLive(),
          Format("«PUAN TAKASI» / «MAĞAZA» görünür ve etkin, tık sessiz ({0}, yazı {1}; ES.17-18, KARAR 3)", side.size(),
                 since.Count()));
}

Routine ZelkW5WinTest::TryOnRoom()
{
    const Ref<ZelkW5MarketUi> market = ZelkW5MarketUi::Instance;
    market->SetCategory(6);
    co_await Frames(2);
    // Read after the category change has had its frames, because the class must be preselected by
    // then. A negative class means that none was chosen.
    const auto suits = Shop::ZelkGameShop::SuitTab(market->SuitClass);
    Check(
        market->SuitClass >= 0 && size_t(market->ShownCards()) == std::min<size_t>(ZelkW5MarketUi::PerPage, suits.size()),
        Format("Suit: meslek {0} ön seçili, kart {1}/{2} (ES.15, ES.59)", market->SuitClass, market->ShownCards(), suits.size()));
    Check(market->RoomShown(), "deneme odası: kendi karakter 3B (ES.30)");
    // A card may lack a try-on button, so the pointer is tested before its node. The active ones
    // must match the number of suits on the page.
    const auto tries =
        std::ranges::count_if(market->Cards, [](const auto& card) { return card.tryOn && card.tryOn->MyNode().Active(); });
    Check(suits.empty() || size_t(tries) == std::min<size_t>(ZelkW5MarketUi::PerPage, suits.size()),
          Format("Suit kartlarında «DENE»: {0} (ES.12)", tries));
    if (suits.empty())
        co_return Skip("DENE", "bu mesleğin kıyafeti yok");
    const NoticeKeys since;
    market->TryOn(suits.front());
    co_await Frames(1);
    // TryOn() works as a toggle, and this count tells which outcome to expect. If the suit went
    // on, the second call must empty Tries; if it couldn't be worn, the count is 0 and the notice
    // must have appeared instead.
    const size_t worn = market->Tries.size();
    market->TryOn(suits.front());
    co_await Frames(1);
    Check(worn == 1 ? market->Tries.empty() : since.Has("2306:ES.55"),
          Format("DENE: giy {0}, tekrar → çıkar {1} (ya da giyilemez 2306) (ES.34 / ES.55)", worn, market->Tries.size()));
    // Puts the suit on once more, so that the picture shows it and ResetRoom() has something to
    // take off.
    if (worn == 1) {
        market->TryOn(suits.front());
        co_await Frames(1);
        Check(market->Tries.size() == 1, "DENE: yeniden giyildi");
    }
    co_await Shot("_market_suit");
    market->ResetRoom();
    co_await Frames(1);
    Check(market->Tries.empty(), "«GERİ»: denemeler çıktı (ES.32)");
}

}
