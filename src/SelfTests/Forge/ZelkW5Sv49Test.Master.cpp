/*
 * Walks the shop that trades master contribution for goods, from its opening to two ways of
 * closing it. The expected rows, page count and texts are worked out from the exchange table and
 * the text table, then compared with what the window shows. A click on a good leads to a modal
 * question, and the order command is expected after OK and not after cancel. The steps build on
 * each other: the page checks need the first page still showing, and the closing counts add up
 * over one set of records.
 */
#include "SelfTests/Forge/ZelkW5Sv49Test.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Records.h"
#include "UI/Contest/ZelkW5MasterExchangeUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5Window.h"

namespace Zelk::SelfTests {

using namespace Protocol::Game::FmiCmd;
using Base::Format;
using Engine::Routine;
using Repute::ReputeShopEntry;
using Repute::ZelkRepute;
using UI::ZelkW5MasterExchangeUi;
using UI::ZelkW5Modal;
namespace ZelkTexts = Game::ZelkTexts;

/// Goods for master contribution.
Routine ZelkW5Sv49Test::Master()
{
    constexpr int32_t priceText = 81378, currencyText = 81371, bought = 5;
    constexpr uint16_t panel = ZelkRepute::MasterValExchangePanel;
    co_await Built<ZelkW5MasterExchangeUi>("#23 usta katkı takası kuruldu");
    const auto shop = ZelkW5MasterExchangeUi::Instance;
    const ZelkRepute* const repute = Systems::ZelkSystems::Instance->Repute();
    if (!shop || !repute)
        co_return Fail("usta katkı takası ya da itibar modülü yok");
    Check(!shop->Open(), "13523 {84} gelmeden kapalı");
    Open(panel);
    co_await Engine::Seconds(0.4);

    const std::vector<ReputeShopEntry> rows = ZelkW5MasterExchangeUi::Rows();
    // Rounds up, so a part-filled last page counts as a page: 65 rows at 30 per page give (65 +
    // 29) / 30 = 3.
    const int32_t perPage = ZelkW5MasterExchangeUi::PerPage, pages = (int32_t(rows.size()) + perPage - 1) / perPage;
    // Row 5 is bought further down, so the table needs at least six rows.
    if (rows.size() <= size_t(bought))
        co_return Fail("MasterExchangeTable'da yeterli satır yok");
    // Counts the icons that the first page can show. A row whose item has no icon lowers the
    // expected number instead of failing the check.
    const auto pictures =
        std::count_if(rows.begin(), rows.begin() + std::min(perPage, int32_t(rows.size())),
                      [](const ReputeShopEntry& row) { return bool(Items::ZelkItemDb::Icon(row.ItemId, false, true)); });
    Check(shop->Open() && shop->IconCount() == pictures && pictures > 0 && shop->PageText() == Format("1/{0}", pages),
          Format("13523 {{84}} → pencere açıldı; MasterExchangeTable {0} satır, {1} simge, sayfa «{2}»", rows.size(),
                 shop->IconCount(), shop->PageText()));
    // A negative contribution is expected to show as 0.
    Check(std::abs(shop->WindowRect()->Position().X) < 1 && Judges::IsOnScreen(shop->WindowRect())
              && shop->ValueText() == std::to_string(std::max<int64_t>(repute->MasterVal, 0)),
          Format("LEFT yerinde (çanta kapalıyken ortada); değer «{0}»", shop->ValueText()));
    // Slot 7 lies in column 1 of row 1 with six columns, so it proves both steps at once: 21 + 48
    // = 69 across and 56 + 48 = 104 down, where down is negative.
    const Vec2 cell0 = shop->SlotRect(0)->Position(), cell7 = shop->SlotRect(7)->Position();
    Check((cell0 - Vec2{21, -56}).Length() < 0.1f && (cell7 - Vec2{69, -104}).Length() < 0.1f,
          "ızgara 6×5, 44 px hücre, (21 + 48c, 56 + 48r)");
    const std::string tip = shop->TooltipFor(0);
    const std::string price = ZelkTexts::Format(ZelkTexts::Get(priceText), {std::to_string(rows[0].Price)}).Shown();
    Check(Base::Contains(tip, price), "ipucu: orijinal eşya ipucu + 81378 fiyat «" + Short(tip) + "»");
    co_await Shot("usta_takas");

    Records since(*this);
    shop->ClickSlot(bought);
    co_await Frames(1);
    const auto text = [](uint32_t id) { return ZelkTexts::Get(id); };
    const std::string question = ZelkTexts::Format(text(25446) + "\n" + text(25441) + rows[bought].ItemName + "\n" + text(25185)
                                                   + std::to_string(rows[bought].Price) + text(currencyText))
                                     .Shown();
    const std::string asked = Judges::Asked();
    Check(asked == question, "onay 25446 / 25441 ad / 25185 fiyat + 81371 — «" + Short(asked) + "»");
    co_await Look("usta_onay", /*main*/ false);
    // Without a box there is no button to click, and the next step reads Current.
    if (!ZelkW5Modal::Current)
        co_return;
    co_await Hands::Click(ZelkW5Modal::Current->cancel);
    co_await Frames(1);
    Check(!ZelkW5Modal::Current && since.Sent(FMI_CTOS_ER_MASTERVAL_OPERATE) == 0, "İptal → gönderim yok");
    shop->ClickSlot(bought);
    co_await Frames(1);
    co_await Hands::Click(ZelkW5Modal::Current->ok);
    co_await Frames(1);
    const Net::CmdRaw* const order = since.LastSent(FMI_CTOS_ER_MASTERVAL_OPERATE);
    // The row id travels in two 16-bit halves, the high one in P2 and the low one in P3: 70000
    // would be 1 and 4464.
    Check(since.Sent(FMI_CTOS_ER_MASTERVAL_OPERATE, 0) == 1 && order
              && (uint32_t(order->P2) << 16 | order->P3) == uint32_t(rows[bought].Id),
          "Tamam → 4778 {0, kimlik} (istemcide puan denetimi yok; değer " + shop->ValueText() + ")");

    shop->ClickPage(false);
    Check(shop->PageIndex == 0, "ilk sayfada «geri» sessiz");
    // Clicks more often than there are pages to turn. With 3 pages, two of the 4 clicks move and
    // the other two must leave the last page in place.
    for (int32_t page = 0; page < pages + 1; page++)
        shop->ClickPage(true);
    co_await Frames(1);
    Check(shop->PageIndex == pages - 1 && shop->PageText() == Format("{0}/{0}", pages), "son sayfada «ileri» sessiz");
    // The number of rows on the last page is also the index of its first empty slot: 65 rows on 3
    // pages of 30 leave 5, so slot 5 is empty. A full last page has no such slot and the step is
    // skipped.
    if (const int32_t empty = int32_t(rows.size()) - (pages - 1) * perPage; empty < perPage) {
        shop->ClickSlot(empty);
        co_await Frames(1);
        Check(shop->TooltipFor(empty).empty(), "boş hücrede ipucu yok");
        Check(!ZelkW5Modal::Current, "boş hücreye tık → sessiz");
    } else
        Skip("boş hücre", "takas tablosu sayfayı dolduruyor");

    const bool closed = UI::ZelkW5Esc::PressForTest();
    co_await Engine::Seconds(0.4);
    Check(closed && !shop->Open() && since.Sent(FMI_CTOS_ER_PANELSTATE, panel) == 1, "ESC → kapandı, 4215 {84, 0}");
    Open(panel);
    co_await Engine::Seconds(0.4);
    co_await Hands::Click(shop->WindowRect()->MyNode().Find<UI::ZelkW5Window>()->CloseButton);
    co_await Engine::Seconds(0.4);
    // The records still hold the close command from ESC, so the second closing brings the count to
    // 2.
    Check(!shop->Open() && since.Sent(FMI_CTOS_ER_PANELSTATE, panel) == 2, "X → kapandı, 4215 {84, 0}");
}

}
