/*
 * Walks the seller's side of a stall from renting a place to closing it, with server messages
 * spoken by the step and clicks on the real windows. The phases build on each other: Arrange
 * starts from the item priced in Price, OpenIt sets the goods and prices that CheckSent expects,
 * and Sell reports a sale of one of them. Item a is a stack of five, so totals are five times the
 * unit price. Mark comes before an action whose notices or messages are counted.
 */
#include "SelfTests/Items/TezgahStep.h"

#include "Base/DateTime.h"
#include "Base/EnumName.h"
#include "Base/Find.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Trade/ZelkStall.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkUiText.h"
#include "Game/Texts/ZelkWordFilter.h"
#include "Protocol/Game/Core/ArchiveReader.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/Judges.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Items/ZelkW5BagWin.h"
#include "UI/Items/ZelkW5ItemTip.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Trade/ZelkW5StallUi.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/W5Kit/ZelkW5Windows.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using namespace Protocol::Game;
using Base::Format;
using Economy::ZelkStallMode;
using Engine::Rect;
using Engine::Seconds;
using UI::ZelkCursorItem;
using UI::ZelkW5StallUi;
using UI::ZelkNoticeOut::CFormat;
using UI::ZelkNoticeOut::MoneyJyt;
using UI::ZelkUiText::T;
using Open = UI::ZelkW5StallSeller::OpenResult;

namespace {

/// The seller's side of a stall: rented, stocked, priced, opened, sold from and closed.
class Seller final : public TezgahStep {
    // Numbers the fields of the price box for TypePrice and FieldText. It is unscoped so that a
    // name converts to the index, and the order has to match the box.
    enum Field : size_t { Gold, Silver, Copper, Points };
    static constexpr uint16_t Place = 5;
    static constexpr int32_t GoodsPanel = StallLimits::Panel;

    Engine::Ref<ZelkW5StallUi> ui = ZelkW5StallUi::Instance;
    Engine::Ref<UI::ZelkBagUi> bagWin;
    ItemPtr a, b, c;

    Routine Play() override
    {
        bagWin = client->ui->Items;
        const auto *first = AnyIcon(0), *second = AnyIcon(7), *third = AnyIcon(19);
        const auto id = [](const Items::ZelkItemDef* kind) { return kind ? std::to_string(kind->Id) : ""; };
        Check(first && second && third, Format("deneme eşyaları {0} / {1} / {2}", id(first), id(second), id(third)));
        if (!third)
            co_return;
        // Three items side by side in the bag, at (1,0,0), (1,1,0) and (1,2,0). The ids return in
        // CheckSent, and the count of 5 makes a unit price and a total differ.
        a = Put(first->Id, {1, 0, 0}, 771001, 5);
        b = Put(second->Id, {1, 1, 0}, 771002);
        c = Put(third->Id, {1, 2, 0}, 771003);
        // Both outlive the step if it stops halfway: a word list of its own and an open bag.
        undo.Later([this] {
            Game::ZelkWordFilter::SetList({});
            bagWin->HideBag();
        });
        co_await Prepare();
        co_await Price();
        co_await Arrange();
        co_await Name();
        co_await OpenIt();
        co_await Sell();
        co_await End();
    }

    void Rent() { Say(FmiCmd::FMI_STOC_STALLPREPARE, 1, Place); }
    std::string CaptionOf(const char* button) const { return Caption(ui->ButtonOf(button)); }
    // Amounts are in copper: 100 copper make a silver and 100 silver a gold, so 50000 reads as 5
    // gold.
    static std::string MoneyTotal(int64_t copper) { return Plain(CFormat(UI::ZelkNoticeOut::T(91853), {MoneyJyt(copper)})); }

    void Use(int32_t x)
    {
        if (const auto cell = BagCell(x, 0))
            cell->UseOrEquip();
    }
    void TypeAll(std::string_view gold, std::string_view silver, std::string_view copper)
    {
        ui->TypePrice(Gold, gold);
        ui->TypePrice(Silver, silver);
        ui->TypePrice(Copper, copper);
    }
    Routine Accept(Field field, std::string_view amount)
    {
        // The mode is chosen before the amount is typed, because switching to points sets the gold
        // fields to 0.
        ui->ClickMode(field == Points);
        ui->TypePrice(field, amount);
        ui->ClickPriceOk();
        co_await Frames(1);
    }

    Routine Prepare()
    {
        Rent();
        // Asked before any frame passes, which shows that the message itself opens the bag and not
        // a later update.
        const bool hasBag = bagWin->BagOpen();
        co_await Seconds(0.6f);
        Check(hasBag && stall->Mode == ZelkStallMode::Preparing && ui->SellShown(),
              Format("13125 {{1, 5}} → hazırlık, satıcı penceresi açık, çanta açıldı ({0})", hasBag));
        Check(Told("2357:I.TEZGAH.HAZIRLIK"), "13125 {1} → 2357 uyarısı (modülün)");
        if (const auto* bagWindow = UI::ZelkW5Windows::Instance->Find<UI::ZelkW5BagWin>()) {
            const Rect sell = Judges::ScreenRect(ui->SellRect), carried = Judges::ScreenRect(bagWindow->HitRect());
            // Allows a pixel at the sides and two for the middle. The seller's window must end
            // where the bag begins and may not leave the screen on the left.
            Check(sell.Right() <= carried.X + 1 && sell.X >= -1 && std::abs(sell.Center().Y - float(height) / 2) < 2,
                  Format("satıcı çantanın solunda (sağ kenar {0:0} ≤ çanta {1:0}), dikey orta", sell.Right(), carried.X));
        }
        // The design width of 267 scaled by 1.25 gives 333.75.
        Check(std::abs(ui->SellRect->Width() - 333.75f) < 0.01f, Format("genişlik 267 × 1,25 ({0})", ui->SellRect->Width()));
        Check(ui->StallName().empty() && ui->NameEditable(), "ad kutusu boş ve yazılabilir (TZ.2)");
        // The text must exist before it is compared; a missing text and an empty label would
        // otherwise agree.
        Check(!Tx(16050).empty() && Bare(ui->BriefText()) == Tx(16050), "etiket 16050 «" + Bare(ui->BriefText()) + "» (TZ.4)");
        Check(!Tx(10575).empty() && Bare(ui->LogText()) == Tx(10575), "günlüğün ilk satırı 10575 (TZ.76)");
        Check(ui->StartShown() && !ui->EditShown(), "AÇ görünür, DÜZENLE gizli");
        const auto stand = ui->SellRect->MyNode().FindDeep("STAND");
        // A missing node gives an empty word, which fails the check below instead of crashing
        // here.
        const std::string word = stand ? stand->FindBelow<Engine::Ui::Label>()->ShownText() : "";
        Check(!word.empty() && Upper(word) == Upper(T("W5.TZ.STAND")), "«STAND» (resmin sözcüğü) «" + word + "»");
        Check(CaptionOf("aç") == Upper(T("W5.TZ.OPEN")) && CaptionOf("düzenle") == Upper(T("W5.TZ.EDIT"))
                  && CaptionOf("kapat") == Upper(T("W5.TZ.CLOSE")),
              Format("düğme yazıları «{0}» / «{1}» / «{2}»", CaptionOf("aç"), CaptionOf("düzenle"), CaptionOf("kapat")));
        co_await Shot("satici_hazirlik");
    }

    Routine Price()
    {
        // Makes sure the bag shows item a in that cell, as Use(0) acts on the cell and not on the
        // item.
        Check(BagCell(0, 0) && BagCell(0, 0)->Item() == a, "çanta hücresi (0,0) deneme eşyasını gösteriyor");
        Use(0);
        co_await Frames(1);
        const auto* entry = ui->Seller.At(0);
        Check(entry && entry->Item == a && !entry->Priced && ui->PriceShown() && !ui->PriceChooseMode(),
              "çantada sağ tık → eşya ızgaranın 1. hücresinde, fiyat kutusu açık (girdi kipi)");
        // The whole box as one line: the title, the total for five at 1 gold each (50000 copper),
        // the gold fields at 1/0/0 and the points field with its hint text. One comparison covers
        // the entire opening state.
        const std::string opening = Format("{0}|{1}|{2}:1/0/0|{3}:{4}|para|puan-etkin|yazilir", Tx(35325), MoneyTotal(50000),
                                           Tx(35326), Tx(34827), Tx(35327));
        Check(Bare(ui->PriceView()) == opening, "kutu: 35325, toplam 91853 «" + MoneyTotal(50000)
                                                    + "» (1 Altın × 5), «Altın» 1/0/0, «Puan» etkin + 35327 — "
                                                    + Bare(ui->PriceView()));
        Check(ui->SellCells[0]->item == a && ui->SellCells[0]->icon->Active(), "ızgara hücresinde eşya simgesi");
        co_await Shot("fiyat_kutusu");
        CheckTexts(*ui->PriceRect, "fiyat kutusu");

        // Each amount lies above its limit: 250000 gold is cut to 199999, and 150 silver and 777
        // copper both to 99.
        TypeAll("250000", "150", "777");
        co_await Frames(1);
        Check(ui->FieldText(Gold) == "199999" && ui->FieldText(Silver) == "99" && ui->FieldText(Copper) == "99",
              Format("sınırlar: altın 199999, gümüş / bakır 99 ({0}/{1}/{2})", ui->FieldText(Gold), ui->FieldText(Silver),
                     ui->FieldText(Copper)));
        ui->ClickMode(true);
        co_await Frames(1);
        // Twice the limit, cut to 10000000. The gold fields must have gone to 0 with the switch,
        // so a good can't carry both prices.
        ui->TypePrice(Points, "20000000");
        co_await Frames(1);
        Check(ui->FieldText(Points) == "10000000" && Base::Contains(ui->PriceView(), "|puan|") && ui->FieldText(Gold) == "0",
              "Puan seçildi: altın alanları 0, puan sınırı 10000000 (" + ui->FieldText(Points) + ")");
        ui->TypePrice(Points, "7");
        co_await Frames(1);
        // 7 points for each of five pieces make 35.
        const std::string points = Plain(CFormat(UI::ZelkNoticeOut::T(91852), {"35"}));
        Check(Base::Contains(Bare(ui->PriceView()), points), "puan toplamı 91852 «" + points + "»");
        co_await Shot("fiyat_puan");
        ui->ClickMode(false);
        co_await Frames(1);
        Check(Base::Contains(ui->PriceView(), "|para|") && Base::Contains(Bare(ui->PriceView()), Tx(34827) + ":" + Tx(35327)),
              "yeniden Altın: Puan kutusu 35327");

        Mark();
        // A price of nothing is refused and the box stays open for another try.
        TypeAll("0", "0", "0");
        ui->ClickPriceOk();
        co_await Frames(1);
        Check(Told("6950:TZ.59") && ui->PriceShown(), "fiyatsız ONAYLA → 6950, kutu açık kaldı");
        UI::ZelkMsgBallUi::EscCancel();
        // 2 gold and 5 silver are 2 × 10000 + 5 × 100 = 20500 copper.
        TypeAll("2", "5", "0");
        ui->ClickPriceOk();
        co_await Frames(1);
        // Looked up again, as the pointer was taken before the clicks that changed the entry.
        entry = ui->Seller.At(0);
        Check(!ui->PriceShown() && entry && entry->Priced && entry->Money == 20500 && entry->Point == 0,
              Format("ONAYLA → birim 2 Altın 5 Gümüş ({0})", entry ? entry->Money : -1));
        ui->ShowTip(*ui->SellCells[0]);
        co_await Frames(1);
        // The tip gives both prices: 20500 for one and 5 × 20500 = 102500 for the stack.
        Check(Base::Contains(ShownTip(), Tx(92465) + Plain(MoneyJyt(20500)))
                  && Base::Contains(ShownTip(), Tx(92616) + Plain(MoneyJyt(102500))),
              "ipucu fiyat satırları 92465 / 92616: «" + Line(ShownTip()) + "»");
        co_await Shot("ipucu");
        ui->HideTip();
    }

    Routine Arrange()
    {
        Try(ZelkCursorItem::TakeUp(b));
        ui->CellClick(*ui->SellCells[3], /*right*/ false);
        co_await Frames(1);
        Check(ui->Seller.At(3) && ui->Seller.At(3)->Item == b && ui->PriceShown(),
              "çantadan 4. hücreye bırak → eşya orada, kutu açık");
        // Cancel undoes the drop and not just the price: the item leaves the list and hangs on the
        // cursor again, so PutBack must follow to return it to the bag.
        ui->ClickPriceCancel();
        Check(!ui->Seller.At(3) && !ui->PriceShown() && !ui->SellCells[3]->item && ZelkCursorItem::Held() == b,
              "İPTAL → eşya listeden çıktı, imlece döndü");
        Try(ZelkCursorItem::PutBack());
        co_await Frames(1);
        Check(At(1, 1, 0) == b && !ZelkCursorItem::Carrying(), "imleçten çantaya geri (1,1,0)");

        // Cell 0 still holds item a, so a right click in the bag puts c in the second cell.
        Use(2);
        co_await Frames(1);
        const auto id = [](const ItemPtr& item) { return item ? std::to_string(item->Erid) : ""; };
        const auto* const entry = ui->Seller.At(1);
        const auto cell = BagCell(2, 0);
        Check(ui->PriceShown() && entry && entry->Item == c,
              Format("3. eşya sağ tıkla 2. hücreye, kutu açık [kutu {0}, hücre1 {1}, c {2} ({3},{4},{5}), hücreC {6}, imleç {7}, "
                     "kilit "
                     "{8}, pencere {9}, kip {10}, ztl {11}]",
                     ui->PriceShown(), id(entry ? entry->Item : nullptr), c->Erid, c->Panel, c->X, c->Y,
                     id(cell ? cell->Item() : nullptr), id(ZelkCursorItem::Held()), ui->Seller.Locked, ui->SellShown(),
                     Base::EnumName(stall->Mode), bool(client->ui->Ztl)));
        // Esc acts as the cancel button: the entry goes along with the box.
        const bool took = UI::ZelkW5EscOrder::PressForTest();
        Check(took && !ui->PriceShown() && !ui->Seller.At(1) && ui->SellShown(),
              "ESC → kutu kapandı (İPTAL), satıcı penceresi açık");
        // With no box left, Esc has nothing here it may close. Its result is ignored, because it
        // is the window staying up that counts.
        UI::ZelkW5EscOrder::PressForTest();
        co_await Frames(1);
        Check(ui->SellShown(), "ESC satıcı penceresini kapatmaz");
        Mark();
        // Closing by X is refused while preparing, with a notice; once the stall is open the same
        // button merely hides the window, as Sell checks.
        ui->PressX();
        co_await Frames(1);
        Check(Told("53240:TZ.78") && ui->SellShown(), "hazırlıkta X → 53240, pencere açık");
        CloseNotices();
        ui->CellClick(*ui->SellCells[0], /*right*/ true);
        co_await Frames(1);
        Check(!ui->Seller.At(0), "ızgarada sağ tık → eşya listeden çıktı");
        Use(0);
        co_await Frames(1);
        // Leaves one priced item on the list for Name, so the refusal there is about the name and
        // not about an empty stall.
        co_await Accept(Points, "9");
        Check(ui->Seller.At(0) && ui->Seller.At(0)->Point == 9, "eşya yeniden, bu kez 9 Puan");
    }

    /// A bad word in the name locks the goods, until the player presses again.
    Routine Name()
    {
        // Eleven letters, of which ten remain. The limit counts letters, not bytes: the ten that
        // stay take 14 bytes in UTF-8.
        ui->SetStallName("Çarşı Ağası");
        co_await Frames(1);
        Check(ui->StallName() == "Çarşı Ağas", "ad kutusu en çok 10 harf («" + ui->StallName() + "»)");
        CheckTexts(*ui->SellRect, "satıcı penceresi");

        // A list of one word makes the verdict independent of the list the game loads.
        Game::ZelkWordFilter::SetList(std::vector<std::string>{"sex"});
        ui->SetStallName("sex pazarı");
        Mark();
        ui->ButtonOf("aç")->Press();
        co_await Frames(1);
        Check(ui->LastOpen == Open::Flipped && ui->Seller.Locked && Told("26786:TZ.67") && Noted("tezgâh listesi") == 0,
              "AÇ (küfürlü ad) → modül 26786, bayrak döndü: kilitli (" + Base::EnumName(ui->LastOpen) + ")");
        // The filter is emptied while the stall stays locked, so what follows shows the effect of
        // the lock and not of the word.
        Game::ZelkWordFilter::SetList({});
        CloseNotices();
        // Item b is still in the bag; a right click on it must do nothing while the goods are
        // locked, not even give a notice.
        Use(1);
        co_await Frames(1);
        Check(!ui->PriceShown() && !ui->Seller.At(1), "kilitliyken çantada sağ tık sessiz");
        Check(ui->StartShown(), "kilitliyken düğmeler değişmedi (AÇ görünür)");
        // This press is spent on lifting the lock. Sending the list takes another one.
        ui->ButtonOf("aç")->Press();
        co_await Frames(1);
        Check(ui->LastOpen == Open::Unlocked && !ui->Seller.Locked && Noted("tezgâh listesi") == 0,
              "ikinci AÇ → kilit sessizce kalktı, bir şey gitmedi");
    }

    Routine OpenIt()
    {
        ui->SetStallName("Çarşı Ağası");
        // Takes the one item off again, so the first press meets an empty list. That refusal must
        // not lock the goods as the bad word did.
        ui->CellClick(*ui->SellCells[0], /*right*/ true);
        co_await Frames(1);
        Mark();
        ui->ButtonOf("aç")->Press();
        co_await Frames(1);
        Check(ui->LastOpen == Open::Refused && !ui->Seller.Locked && Told("7330:TZ.62"), "boş liste AÇ → 7330, bayrak dönmedi");
        CloseNotices();

        Use(0);
        co_await Frames(1);
        // One item priced in money and one in points, in cells 0 and 3, so that CheckSent can tell
        // the price columns and the chosen cells apart.
        TypeAll("3", "0", "0");
        ui->ClickPriceOk();
        co_await Frames(1);
        Try(ZelkCursorItem::TakeUp(b));
        ui->CellClick(*ui->SellCells[3], /*right*/ false);
        co_await Frames(1);
        co_await Accept(Points, "40");
        Check(ui->Seller.At(0) && ui->Seller.At(0)->Money == 30000 && ui->Seller.At(3) && ui->Seller.At(3)->Point == 40,
              "hücre 0: 3 Altın, hücre 3: 40 Puan");

        // The bag is opened first, so that its closing on a successful start can be seen.
        bagWin->OpenBag();
        Mark();
        ui->ButtonOf("aç")->Press();
        co_await Frames(1);
        Check(ui->LastOpen == Open::Sent && Noted("tezgâh listesi") == 1 && !bagWin->BagOpen(),
              "AÇ → gönderildi, çanta kapandı (" + Base::EnumName(ui->LastOpen) + ")");
        CheckSent();
        // The goods now lie on the stall's own panel, with the gap between their cells kept.
        Check(At(GoodsPanel, 0, 0) == a && At(GoodsPanel, 3, 0) == b, "eşyalar panel 39'da seçilen hücrelerde");
    }

    void CheckSent()
    {
        // Sorts the raw commands sent since the last Mark into moves, goods and names by command
        // number and parameters, and passes over the rest.
        std::vector<std::string> moves, goods, names;
        for (const Net::NetCommand& command : since->sent) {
            const auto* const raw = command.As<Net::CmdRaw>();
            if (!raw)
                continue;
            ArchiveReader data(raw->Data);
            if (raw->Cmd == FmiCmd::FMI_CTOS_ER_UPDATEUIITEMPOS) {
                // Six numbers: panel, x and y of the old place, then of the new one.
                std::vector<int32_t> cells(6);
                for (int32_t& cell : cells)
                    cell = data.I32();
                moves.push_back(List(cells, ","));
            } else if (raw->Cmd == FmiCmd::FMI_CTOS_ER_STALLINFO && raw->P1 == None && raw->P2 == 0 && raw->P3 == None) {
                // The name travels as UTF-16 and is cut at the first zero character. Without one,
                // find returns npos and the whole name is kept.
                const std::string name = Base::FromUtf16Bytes(raw->Data);
                names.push_back(name.substr(0, name.find('\0')));
            } else if (raw->Cmd == FmiCmd::FMI_CTOS_ER_STALLINFO && raw->P1 == 0 && raw->P2 == 1) {
                // Three 32-bit numbers for each good. The size is compared with the announced
                // count before reading, so a payload of another length adds nothing and the check
                // below fails.
                constexpr size_t bytes = 12;
                for (size_t i = 0; i < raw->P3 && raw->Data.size() == raw->P3 * bytes; i++) {
                    // The declarations run from left to right, which keeps the reads in the order
                    // of the record: id, money, points.
                    const int32_t erid = data.I32(), money = data.I32(), points = data.I32();
                    goods.push_back(Format("({0}, {1}, {2})", erid, money, points));
                }
            }
        }
        // Counts these two moves and leaves room for others, while name and goods below have to
        // match exactly.
        Check(std::ranges::count(moves, "1,0,0,39,0,0") == 1 && std::ranges::count(moves, "1,1,0,39,3,0") == 1,
              "4212: (1,0,0)→(39,0,0) ve (1,1,0)→(39,3,0) — seçilen hücreler [" + List(moves, " | ") + "]");
        Check(names == std::vector<std::string>{"Çarşı Ağas"}, "4265 {−1, 0, −1} ad «" + List(names, "», «") + "»");
        Check(goods == std::vector<std::string>{"(771001, 30000, 0)", "(771002, 0, 40)"},
              "4265 {0, 1, 2} 12 B × 2: [ERID, para, puan] = " + List(goods, " ") + " — puanlı eşya puanıyla gitti");
    }

    Routine Sell()
    {
        Say(FmiCmd::FMI_STOC_STALLOPENING, 0);
        co_await Seconds(0.5f);
        Check(stall->Mode == ZelkStallMode::Open && !ui->SellShown(), "13126 → tezgâh açık, pencere kapandı");
        // Kept so the time expected in the log line can be worked out from the same second that
        // was sent.
        const int64_t now = Base::DateTime::UtcNow().UnixSeconds();
        Say(FmiCmd::FMI_STOC_STALLINFO, None, 7, None,
            StallSellInfo{.ExcelId = a->ExcelId, .Count = 5, .BuyerName = "Alıcı", .BuyTime = now, .Cost = 150000, .Erid = 771001}
                .ToArray());
        co_await Frames(1);
        // The bag is hidden beforehand, since an open stall must show its window without bringing
        // the bag back.
        bagWin->HideBag();
        OpenWindow();
        co_await Seconds(0.6f);
        Check(ui->SellShown() && !bagWin->BagOpen() && Bare(ui->BriefText()) == Tx(16058) && ui->EditShown() && !ui->StartShown()
                  && !ui->NameEditable(),
              "13523 {39} → pencere açık (çanta yok), «Müşteri» 16058, DÜZENLE, ad kilitli");
        const std::string log = ui->LogText(), line = Bare(log);
        // Local time minus UTC in seconds, for instance 10800 at UTC+3. The two clocks are read
        // one after the other, and rounding removes the tiny gap between the readings.
        const double zone = std::round(Base::DateTime::Now().SecondsSince(Base::DateTime::UtcNow()));
        const Base::DateTime then = Base::DateTime::FromUnixSeconds(now).AddSeconds(zone);
        const std::string time = Plain(CFormat(UI::ZelkNoticeOut::T(7812), {then.Hour(), then.Minute(), then.Second()}));
        // The buyer's name is in the message but must not appear in the line, and the first sale
        // replaces the text that stood in the empty log.
        Check(Base::Contains(log, "<link=\"") && Base::Contains(log, "#00FF00") && Base::Contains(line, a->Name())
                  && Base::Contains(line, time) && !Base::Contains(line, "Alıcı") && !Base::Contains(line, Tx(10575)),
              "satış satırı 64901: saat 7812 «" + time + "», yeşil bağlantı, alıcı adı yok, 10575 düştü — «" + Line(line) + "»");
        // Searches the whole grid, because what counts is that it now shows the stall's panel and
        // not the seller's list.
        Check(std::ranges::any_of(ui->SellCells, [&](const auto& cell) { return cell->item == a; }),
              "açık tezgâhta ızgara panel 39'dan");
        co_await Shot("satici_acik");
        // A link carries the index of its entry in the sale log, so the newest is the size less
        // one.
        ui->LinkClicked(int32_t(stall->SellLog.size()) - 1);
        co_await Frames(1);
        // The tip for something sold leaves out the price rows that a good in the grid has.
        Check(ui->LinkTipShown && UI::ZelkW5ItemTip::IsShown() && Base::Contains(ShownTip(), a->Name())
                  && !Base::Contains(ShownTip(), Tx(92465)),
              "günlük bağlantısı → ZelkW5ItemTip (fiyat satırı yok) pencerenin sağında");
        co_await Shot("gunluk_ipucu");
        ui->PressX();
        co_await Seconds(0.5f);
        // Hiding the window must not end the sale; End opens it again with the same message.
        Check(!ui->SellShown() && stall->Mode == ZelkStallMode::Open, "açıkken X → pencere gizlendi, tezgâh sürüyor");
    }

    void OpenWindow() { Say(FmiCmd::FMI_STOC_OPEN_PLAYER_PANEL, GoodsPanel); }

    Routine End()
    {
        // Sell left the window hidden, and its close button is needed next.
        OpenWindow();
        co_await Seconds(0.4f);
        Mark();
        ui->ButtonOf("kapat")->Press();
        co_await Frames(1);
        // Closing asks first. Nothing may be sent until the player agrees, so the count is taken
        // once before the answer and once after.
        Check(Told("16052:TZ.77") && Noted("tezgâhı kapat") == 0, "KAPAT → 16052 onayı, henüz bir şey gitmedi");
        co_await Shot("kapat_onay");
        UI::ZelkMsgBallUi::AnswerPending(true);
        co_await Frames(1);
        Check(Noted("tezgâhı kapat") == 1, "Tamam → 4269 {0}");
        // A new mark separates the server's farewell from the request that led to it.
        Mark();
        Say(FmiCmd::FMI_STOC_STALLEND, 2);
        co_await Seconds(0.5f);
        Check(stall->Mode == ZelkStallMode::None && !ui->SellShown() && Told("33008:I.TEZGAH.BITTI"),
              "13176 {2} → kapandı, pencere gizli, 33008");

        // Clears the goods left on the stall's panel, so the second rent starts without them.
        DropPanels({GoodsPanel});
        CloseNotices();
        Rent();
        co_await Seconds(0.5f);
        // Name and goods of the last stall must not come back with the next.
        Check(ui->SellShown() && ui->StallName().empty() && ui->Seller.List.empty(),
              Format("yeniden kiralama: ad boş, liste boş («{0}», {1})", ui->StallName(), ui->Seller.List.size()));
        Mark();
        // Another window on the left side takes the place of the preparation, and the server has
        // to hear that the rent is given up.
        OpenOther(0);
        co_await Seconds(0.5f);
        Check(!ui->SellShown() && Noted("tezgâhı kapat") == 1, "hazırlıkta başka LEFT pencere → hazırlık kapandı, 4269 {0}");
        // Speaks the server's closing message, so the stall isn't left in preparation when the
        // step ends.
        Say(FmiCmd::FMI_STOC_STALLEND, 2);
        co_await Frames(1);
    }
};

const TezgahStep::Entry<Seller> seller(1, "satici");

}

}
