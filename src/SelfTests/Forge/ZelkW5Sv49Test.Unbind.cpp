/*
 * Plays the unbinding service without a server: fed messages set the prices and open the window,
 * made items fill it, and the commands it sends are counted. The steps form one story, from the
 * price table and a bound sword through a refused and an accepted order to an item used from the
 * bag and the closing by button and by ESC. The counts start again at each mark of since, so
 * moving a step changes what the checks after it see.
 */
#include "SelfTests/Forge/ZelkW5Sv49Test.h"
#include "Engine/Ui/Image.h"
#include "Features/Items/ZelkUnbind.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "Protocol/Game/World/ScriptMessages.h"
#include "SelfTests/Forge/MadeItems.h"
#include "SelfTests/Records.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Services/ZelkW5UnbindUi.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using namespace Protocol::Game::FmiCmd;
using Engine::Routine;
using Items::ZelkUnbind;
using Protocol::Game::NoPara;
using UI::ZelkItemCell;
using UI::ZelkW5UnbindUi;

/// Bound things are freed for mall points.
Routine ZelkW5Sv49Test::Unbind()
{
    constexpr uint16_t panel = ZelkUnbind::Panel;
    co_await Built<ZelkW5UnbindUi>("#29 bağ çözme kuruldu, doku 750 içe aktarılmış", ZelkW5UnbindUi::ArtLoaded);
    const auto window = ZelkW5UnbindUi::Instance;
    ZelkUnbind* const unbind = Systems::ZelkSystems::Instance->Unbind();
    if (!window || !unbind)
        co_return Fail("bağ çözme penceresi ya da modülü yok");
    Restores later;
    // Points is replaced twice below, so the present provider is put back when this routine ends.
    later.Keep(unbind->Points);
    MadeItems items;
    Records since(*this);
    const auto returns = [&since] { return since.Sent(FMI_CTOS_ER_CLOSEDLG, ZelkUnbind::CloseDlgId); };
    const auto closings = [&] { return since.Sent(FMI_CTOS_ER_PANELSTATE, panel); };
    const auto click = [&](std::string_view button) -> Routine {
        since.Mark();
        window->Click(button);
        co_await Frames(1);
    };

    // One flat list: QLevels prices in steps of 100, then JLevels prices in steps of 1000. The
    // different steps tell which half was read, as 300 can stand only in the first.
    std::vector<uint32_t> prices;
    for (uint32_t level = 0; level < ZelkUnbind::QLevels; level++)
        prices.push_back(100 * level);
    for (uint32_t level = 0; level < ZelkUnbind::JLevels; level++)
        prices.push_back(1000 * level);
    Feed(FMI_STOC_UI_PARAMETER, panel, NoPara, NoPara, Protocol::Game::ScriptMessages::U32s(prices));
    Open(panel);
    co_await Engine::Seconds(0.4);
    Check(window->Open() && returns() == 1 && window->CostText().empty() && window->IntroText().size() > 10,
          "13293 + 13523 {107} → açıldı, ilk gösterim 4553 {36}, maliyet boş, 93507 «" + Short(window->IntroText(), 22) + "»");
    Open(panel);
    co_await Frames(1);
    // No mark lies between the two openings, so a count still at 1 proves that the second one sent
    // nothing.
    Check(returns() == 1, "ikinci gösterimde 4553 {36} yok (oturumda ilk)");

    constexpr uint32_t sword = 150001, potion = 411000;
    Items::ItemWholeInfo bound;
    bound.ExcelId = sword;
    bound.Panel = uint8_t(panel);
    // Level 3 picks entry 3 of the first half, 3 × 100 = 300. The checks on points below rely on
    // this cost.
    bound.LevelupItemLevel = 3;
    bound.DealType = ZelkUnbind::NoP2PTradeFlag;
    items.Put(bound);
    window->Redraw();
    co_await Frames(1);
    Check(window->CostText() == "300" && window->Cells().front()->icon->Active(),
          "bağlı +3 kılıç → maliyet 300 (Q[3]) «" + window->CostText() + "»");
    co_await Shot("bag_coz");

    // 100 lies below the cost and 1000 above it, so the same click is first turned down with a
    // message and then sends the order.
    unbind->Points = [] { return 100; };
    co_await click("unbind");
    Check(since.ToldKey("93509:SV49.107") && since.Sent(FMI_CTOS_ER_UNBIND_ITEM) == 0, "Puan 100 < 300 → 93509, gönderim yok");
    unbind->Points = [] { return 1000; };
    co_await click("unbind");
    Check(since.Sent(FMI_CTOS_ER_UNBIND_ITEM) == 1, "Puan yeterli → 4811");
    Feed(FMI_STOC_UNBIND_ITEM_RESULT, ZelkUnbind::ResultSuccess, NoPara, NoPara);
    co_await Frames(1);
    Check(since.ToldKey("93508:SV49.107"), "13292 {0} → 93508");

    Items::ItemWholeInfo drink;
    drink.ExcelId = potion;
    drink.Panel = Items::ZelkPanels::Bag;
    const uint32_t potionErid = items.Put(drink)->Erid;
    // A cell built by hand stands for one in the bag. It and its potion are removed again before
    // the next buttons are tried.
    const auto cell =
        ZelkItemCell::Build(window->Root, "TestCanta", 0, 0, 10, Items::ZelkPanels::Bag, 0, 0, client->ui->Items, false);
    since.Mark();
    Check(window->HandleUse(*cell) && since.ToldKey("93512:SV49.107"), "çantadan çözülemez eşya → 93512");
    cell->MyNode().Destroy();
    items.Take(potionErid);

    co_await click("bag");
    Check(returns() == 1, "«Çantaya» → 4553 {36}");
    co_await click("close");
    // click() marks first, so both returns come from this one closing, whereas ESC below sends
    // just one.
    Check(!window->Open() && returns() == 2 && closings() == 1,
          "X → kapandı: 4553 {36} iki kez (orijinal düşüş) + 4215 {107, 0}");
    Open(panel);
    co_await Engine::Seconds(0.4);
    since.Mark();
    Check(UI::ZelkW5Esc::PressForTest() && !window->Open() && returns() == 1 && closings() == 1,
          "ESC → kapandı: 4553 {36} bir kez + 4215");
}

}
