/*
 * Walks through a whole visit to another player's stall: two goods are planted in the stall's
 * Browsing list, one priced in money and one in points, and the buying window has to show, price,
 * order, drop and close them properly. Say plays the server's part, clicks go straight to the
 * window's cells, and results are read from the window and from what was told or sent after the
 * latest Mark. The stages share one list and one wallet, so their order matters: Choice buys with
 * the money Refusals leaves, and Sold removes goods that earlier stages still need.
 */
#include "Engine/Ui/InputField.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Items/TezgahStep.h"

#include "Base/Bytes.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Trade/ZelkGameShop.h"
#include "Features/Trade/ZelkStall.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkUiText.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/Judges.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Items/ZelkW5BagWin.h"
#include "UI/Items/ZelkW5ItemTip.h"
#include "UI/Trade/ZelkW5StallUi.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/W5Kit/ZelkW5Windows.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using namespace Protocol::Game;
using Base::Format;
using Economy::ZelkStallGood;
using Engine::Rect;
using Engine::Seconds;
using UI::ZelkW5StallUi;
using UI::ZelkNoticeOut::CFormat;
using UI::ZelkNoticeOut::MoneyJyt;
using UI::ZelkW5EscOrder::PressForTest;

namespace {

/// Another player's stall: what it offers, what is refused, and the four ways in which it closes.
class Buyer final : public TezgahStep {
    // Place is both the key of the planted stall and the index being browsed; Row is the number of
    // cells in one line of the grid.
    static constexpr int32_t Place = 7, Row = 5;
    static constexpr const char* CloseNote = "alıcı penceresini kapat";

    Engine::Ref<ZelkW5StallUi> ui = ZelkW5StallUi::Instance;
    // Play fills these before the first stage. Later checks compare their Item pointers, so a cell
    // passes only if it shows this very item, not merely one of the same kind.
    ZelkStallGood money, points;

    Routine Play() override
    {
        // Refusals overwrites both amounts, so they are kept before any stage runs.
        undo.Keep(stall->Items.FreeMoney);
        undo.Keep(modules->Shop->TongBao);
        undo.Later([this] {
            stall->Places.erase(Place);
            stall->Browsing.clear();
            stall->BrowsingIndex = -1;
        });
        // The price belongs to one piece: three pieces at 30507 make the pile cost 91521, the
        // total expected in the tip and in the choice box. The second good is a single piece, so
        // its unit price and total are both 50 points.
        money = Good(AnyIcon(3)->Id, 881001, 0, 0, 3, 30507, 0);
        points = Good(AnyIcon(11)->Id, 881002, 2, 1, 1, 0, 50);
        stall->Places[Place] = {.Index = Place, .Owner = 4242, .Name = "Usta Tezgahı"};
        // The list holds its own copies of the two structs, sharing only the items. A price
        // changed in money or points would therefore not reach the window; Offered gives access to
        // the listed copy.
        stall->Browsing = {money, points};
        stall->BrowsingIndex = Place;
        co_await Look();
        co_await Tips();
        co_await Refusals();
        co_await Choice();
        co_await Sold();
        co_await Closing();
    }

    // Builds a good without any bag or server behind it. The coordinates are its cell in the stall
    // panel, and price and point are per piece, not per pile.
    static ZelkStallGood Good(int32_t kind, uint32_t erid, int32_t x, int32_t y, int32_t count, int32_t price, int32_t point)
    {
        const auto item = std::make_shared<Items::ZelkItem>();
        item->Raw = std::make_shared<ItemWholeInfo>();
        item->Erid = erid;
        item->ExcelId = kind;
        item->Panel = StallLimits::Panel;
        item->X = x;
        item->Y = y;
        item->Count = count;
        return {item, price, point};
    }
    // Cells lie row by row, so (2, 1) is index 2 + 5 × 1 = 7 and (4, 2) is 14. An index past the
    // end throws, but an x above 4 would quietly land in the next row.
    ZelkW5StallUi::Cell& Cell(int32_t x, int32_t y) const { return *ui->BuyCells.at(size_t(x + Row * y)); }
    // Finds the listed copy by item pointer. The good has to be in the list at the time of the
    // call, and the reference must not be held while goods are added or removed.
    ZelkStallGood& Offered(const ZelkStallGood& good) const
    {
        return *std::ranges::find(stall->Browsing, good.Item, &ZelkStallGood::Item);
    }
    Routine Click(int32_t x, int32_t y, bool right = false)
    {
        ui->CellClick(Cell(x, y), right);
        co_await Frames(1);
    }
    // Waiting 0.6 s is longer than the half-second interval, so at least one look falls inside the
    // wait.
    Routine Redrawn() { co_await Seconds(0.6f); }    // the window looks at the goods twice a second

    Routine Look()
    {
        Say(FmiCmd::FMI_STOC_SHOWSTALLBUYITEMDLG, 1, Place);
        // Read before any frame passes: the bag has to open with the message itself, not with a
        // later redraw.
        const bool hasBag = client->ui->Items->BagOpen();
        co_await Redrawn();
        Check(ui->BuyShown() && hasBag && stall->BuyDialogOpen,
              Format("13015 {{1, 7}} → alıcı penceresi + çanta (TZ.83) ({0})", hasBag));
        const Rect panel = Judges::ScreenRect(ui->BuyRect);
        const Rect bagWindow = Judges::ScreenRect(UI::ZelkW5Windows::Instance->Find<UI::ZelkW5BagWin>()->Win->Rect());
        // The expected height is 230 × 1.25 = 287.5 plus this difference, since the window is
        // built with the taller header.
        const float header = UI::ZelkW5Skin::HeaderH - UI::ZelkW5Ui::Th().windowHeaderH;    // the painted one is taller
        Check(panel.Right() < bagWindow.X && Judges::IsOnScreen(ui->BuyRect) && std::abs(panel.Center().Y - float(height) / 2) < 2
                  && (ui->BuyRect->Size() - Engine::Vec2{333.75f, 287.5f + header}).Length() < 0.01f,
              Format("LEFT konum, 267×230 × 1,25 ({0} × {1}, sağ kenar {2:0})", ui->BuyRect->Width(), ui->BuyRect->Height(),
                     panel.Right()));
        const auto name = ui->BuyRect->MyNode().FindDeep("labelName");
        Check(ui->BuyName() == "Usta Tezgahı" && name
                  && name->Find<Engine::Ui::Label>()->Color() == Engine::Color::Of(154, 196, 172),
              "tezgâh adı STALLCOLOR (154,196,172) «" + ui->BuyName() + "» (TZ.17)");
        // Counting the filled cells as well proves that no good is drawn twice or in a stray cell.
        Check(Cell(0, 0).item == money.Item && Cell(2, 1).item == points.Item
                  && std::ranges::count_if(ui->BuyCells, [](const auto& cell) { return bool(cell->item); }) == 2,
              "mallar kendi panel-39 hücrelerinde (0,0) / (2,1)");
        Check(Caption(ui->BuyCloseButton) == Upper(UI::ZelkUiText::T("W5.TZ.BUY_CLOSE")),
              "«Kapat» düğmesi (GuanBi resminin sözcüğü)");
    }

    Routine Tips()
    {
        ui->ShowTip(Cell(0, 0));
        co_await Frames(1);
        Check(Base::Contains(ShownTip(), Tx(92465) + Plain(MoneyJyt(30507)))
                  && Base::Contains(ShownTip(), Tx(92616) + Plain(MoneyJyt(91521))),
              "para ipucu 92465 / 92616: «" + Line(ShownTip()) + "»");
        co_await Shot("alici_ipucu");
        ui->ShowTip(Cell(2, 1));
        co_await Frames(1);
        const std::string each = Plain(CFormat(UI::ZelkNoticeOut::T(92466), {50}));
        // The text pads its number to six characters, so 50 is written with four spaces before it.
        const std::string total = Plain(Base::Replace(UI::ZelkNoticeOut::T(35256), "%6d", "    50"));
        Check(Base::Contains(ShownTip(), each) && Base::Contains(ShownTip(), total),
              "puan ipucu 92466 / 35256: «" + Line(ShownTip()) + "»");
        Step("  metin: 1786/1791/1802 → «" + Plain(MoneyJyt(30507)) + "», 3522/3527/3538 → «"
             + UI::ZelkW5ItemTip::Money(30507).Shown() + "»");
        ui->HideTip();
        CheckTexts(*ui->BuyRect, "alıcı penceresi");
    }

    /// Only when neither the money nor the points suffice is a purchase refused here; the server judges the rest.
    Routine Refusals()
    {
        // Both conditions of a refusal are set up one at a time. Here 30507 is more than 100, but
        // the good's point price of 0 is not above 5, so the box still opens.
        stall->Items.FreeMoney = 100;
        stall->Items.BoundMoney = 0;
        modules->Shop->TongBao = 5;
        Mark();
        co_await Click(0, 0);
        Check(!Told("5054:TZ.85") && ui->PriceShown(),
              "orijinal tuhaflık: para yetmese de mal puansızsa (0 > puan değil) 5054 yok → kutu açılır, sunucu karar verir");
        ui->ClickPriceCancel();
        co_await Frames(1);
        // Now 10 points are above the 5 owned and the money is still short, so both conditions
        // hold and the click is refused.
        Offered(money).UnitPoint = 10;
        co_await Redrawn();
        Mark();
        co_await Click(0, 0);
        Check(Told("5054:TZ.85") && !ui->PriceShown(), "birim fiyat > para VE birim puan > puan → 5054, kutu açılmadı (KARAR 6)");
        CloseNotices();

        Offered(money).UnitPoint = 0;
        // Enough for one piece at 30507 but not for the pile at 91521. Choice still expects its
        // order to go out with this amount, which shows that only the unit price is weighed here.
        stall->Items.FreeMoney = 40000;
        co_await Redrawn();
        // Panel 0 is the pointer. The good is affordable by now, so the held item is the only
        // thing left that can keep the box shut; it is dropped again before Choice starts
        // clicking.
        const ItemPtr held = Put(AnyIcon(0)->Id, {0, 0, 0}, 869999);
        Mark();
        co_await Click(0, 0);
        Drop(held);
        Check(!ui->PriceShown() && since->told.empty(), "farede eşya varken tık → sessiz (TZ.84)");
    }

    Routine Choice()
    {
        co_await Click(0, 0, /*right*/ true);
        const std::string total = Plain(CFormat(UI::ZelkNoticeOut::T(91853), {MoneyJyt(91521)}));
        // 30507 splits into 3 gold, 5 silver and 7 copper (3 × 10000 + 5 × 100 + 7). The last
        // three words state that money is the mode, points are inactive and the fields are
        // read-only.
        const std::string view =
            Format("{0}|{1}|{2}:3/5/7|{3}:{4}|para|puan-pasif|salt-okunur", Tx(35325), total, Tx(35326), Tx(34827), Tx(35328));
        Check(ui->PriceChooseMode() && Bare(ui->PriceView()) == view,
              "sağ tık → seçim kutusu salt okunur, birim 3/5/7, Puan 35328, toplam 91853 «" + total + "» — "
                  + Bare(ui->PriceView()));
        co_await Hands::Click(*ui->PriceRect->MyNode().FindBelow<Engine::Ui::InputField>());
        co_await Hands::Type("1");
        Check(Bare(ui->PriceView()) == view, "alana «1» yazılır → fiyat değişmez");
        co_await Shot("alici_onay");
        CheckTexts(*ui->PriceRect, "seçim kutusu");
        Mark();
        ui->ClickPriceCancel();
        co_await Frames(1);
        Check(!ui->PriceShown() && Noted("tezgâhtan al") == 0 && stall->Browsing.size() == 2, "İPTAL → sessiz, bir şey gitmedi");

        co_await Click(0, 0);
        ui->ClickPriceOk();
        co_await Frames(1);
        // The first parameter tells the means of payment, 0 for money and 1 for points; the next
        // two are the good's column and row. The pointer is null if nothing was sent, hence the
        // test before its fields are read.
        const Net::CmdRaw* order = since->LastSent(FmiCmd::FMI_CTOS_ER_BUYSTALLITEM);
        Check(!ui->PriceShown() && ui->LastBuy && order && order->P1 == 0 && order->P2 == 0 && order->P3 == 0,
              "ONAYLA → 4266 {0 (para), 0, 0} bütün yığın");
        co_await Click(2, 1);
        Check(Base::Contains(Bare(ui->PriceView()), Format("{0}://0|{1}:50|puan|", Tx(35326), Tx(34827))),
              "puanlı mal: altın / gümüş boş, bakır 0, puan 50, puan kipi — " + Bare(ui->PriceView()));
        ui->ClickPriceOk();
        co_await Frames(1);
        // No Mark lies between the two purchases, so the money order is still on record; the 1 in
        // P1 and the cell (2, 1) prove that this is the newer one.
        order = since->LastSent(FmiCmd::FMI_CTOS_ER_BUYSTALLITEM);
        Check(order && order->P1 == 1 && order->P2 == 2 && order->P3 == 1, "puanlı mal ONAYLA → 4266 {1}");
    }

    // Imitates the server's word that one good of this stall is sold, naming it by its erid.
    void SayGone(uint32_t erid) { Say(FmiCmd::FMI_STOC_STALLINFO, Place, 3, None, ArchiveExtensions::Pack(erid)); }

    Routine Sold()
    {
        // A third good is used for the sale under an open box, so that the first two are still
        // there for the checks that follow.
        const ZelkStallGood late = Good(AnyIcon(3)->Id, 881003, 4, 2, 1, 100, 0);
        stall->Browsing.push_back(late);
        co_await Redrawn();
        co_await Click(4, 2);
        const bool asked = ui->PriceChooseMode();
        SayGone(late.Item->Erid);
        // One frame only: the box must close and the cell empty at once, without waiting for the
        // periodic look at the goods.
        co_await Frames(1);
        Check(asked && !ui->PriceShown() && !Cell(4, 2).item, "seçim kutusu açıkken o mal satıldı → kutu kapandı, mal düştü");
        SayGone(points.Item->Erid);
        co_await Redrawn();
        Check(!Cell(2, 1).item && Cell(0, 0).item == money.Item, "13179 {7, 3} → satılan mal ızgaradan düştü");
        Put(AnyIcon(0)->Id, {1, 0, 0}, 771001);
        Check(BagCell(0, 0) && ui->HandleUse(*BagCell(0, 0)), "alıcı açıkken çantada sağ tık yutuldu (NI:2194-2201)");
    }

    // None closes the window silently, while 1 also brings notice 2363.
    void Hide(uint16_t reason) { Say(FmiCmd::FMI_STOC_SHOWSTALLBUYITEMDLG, 0, reason); }
    // Sets goods and index afresh, so each way of closing starts alike whatever the last one left
    // behind. Mark comes last to keep the opening's own messages out of the counts.
    Routine Reopen()
    {
        stall->Browsing = {money};
        stall->BrowsingIndex = Place;
        Say(FmiCmd::FMI_STOC_SHOWSTALLBUYITEMDLG, 1, Place);
        co_await Redrawn();
        Mark();
    }

    Routine Closing()
    {
        Mark();
        ui->BuyCloseButton->Press();
        co_await Frames(1);
        // Pressing the button only sends the request; hiding is left to the server's answer, which
        // Hide plays next.
        Check(Noted(CloseNote) == 1 && ui->BuyShown() && Cell(0, 0).item == money.Item,
              "«Kapat» → 4269 {1}, pencere sunucu yanıtına dek açık (mallar görünür)");
        Mark();
        Hide(None);
        co_await Redrawn();
        Check(!ui->BuyShown() && since->told.empty(), "13015 {0, −1} → sessiz gizlendi");

        co_await Reopen();
        client->ui->Items->HideBag();    // it would take the key
        co_await Frames(2);
        const bool took = PressForTest();
        Check(took && Noted(CloseNote) == 1 && ui->BuyShown(), "ESC → 4269 {1}, pencere bekliyor");
        Hide(1);
        co_await Redrawn();
        Check(!ui->BuyShown() && Told("2363:I.TEZGAH.ALICI"), "13015 {0, 1} → gizlendi + 2363");

        co_await Reopen();
        ui->PressBuyX();
        co_await Frames(1);
        Check(Noted(CloseNote) == 1, "X → 4269 {1}");
        Hide(None);
        co_await Redrawn();

        co_await Reopen();
        OpenOther(0);
        co_await Redrawn();
        Check(!ui->BuyShown() && Noted(CloseNote) == 0, "başka LEFT pencere → alıcı gizlendi, 4269 {1} gitmedi (TZ.91)");
        // Sent only after the check, so the hiding above can be credited to the other window
        // alone.
        Hide(None);
        co_await Frames(1);
    }
};

const TezgahStep::Entry<Buyer> buyer(2, "alici");

}

}
