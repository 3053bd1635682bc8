// Activities, the mall, the star chart and the vessels.

#include "SelfTests/Milestones/ZelkM4AutoTest.h"

#include "Features/Activity/ZelkActivity.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Forge/ZelkJiLian.h"
#include "Features/Forge/ZelkXingHun.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Trade/ZelkGameShop.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "UI/Activity/ZelkActivityUi.h"
#include "UI/Character/ZelkStarChartUi.h"
#include "UI/Forge/ZelkJiLianUi.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Trade/ZelkMallUi.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Contains;
using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Items::ItemPtr;

// Drives the activity, mall, star chart and vessel windows on a live client and checks what
// modules and windows then hold. Routines share one pattern: chat commands prepare the server's
// state, a button or window call starts the action, a timed wait watches for the answer, and a
// check judges the result. Window text is a snapshot, so Redraw comes before it is read wherever
// data may have changed. Waits can run out without a result, which is why later steps test for
// empty values before using them.
Routine ZelkM4AutoTest::Activities()
{
    constexpr int32_t activity = 101;
    constexpr float near = 5;
    Activity::ZelkActivity& module = *Modules().Activity;
    UI::ZelkActivityUi& window = *Ui().Activity;
    Press(Ui().MainHud->Radar, "BN_ACTIVITY");
    co_await WaitFor([&] { return module.ServerList.has_value(); }, 8, "13823 liste");
    co_await Frames(1);
    window.Redraw();
    Check(window.Open() && !window.RowsText.empty(),
          Format("radar ETKİNLİK → pencere, {0} etkinlik", std::ranges::count(window.RowsText, '\n')));
    // Queued before the clock is moved, so the reset is already in place if a later step ends the
    // routine early.
    undo.Later([this] { Chat(".etkinlik saat kapat"); });
    Chat(".etkinlik saat 1030");
    co_await Seconds(1);
    // ServerList has held a value since the first wait, so it can't show that a second list came.
    // Only a count above the one noted before the request does.
    const int32_t lists = module.ListCount;
    window.AskForList();
    co_await WaitFor([&] { return module.ListCount > lists; }, 8, "yeni liste");
    window.Select(activity);
    window.Redraw();
    std::string_view line;
    // The first row starting with "101|" wins. The bar is part of the prefix so that an id such as
    // 1010 doesn't match. If no row matches, line stays empty and the check below fails.
    for (const std::string_view row : Base::Split(window.RowsText, '\n'))
        if (line.empty() && row.starts_with(Format("{0}|", activity)))
            line = row;
    Check(line.ends_with("Sürüyor"), Format("10:30'da 101: '{0}'", line));
    co_await Shot("etkinlik");

    // Entry and scene are read before joining, because joining may take the character to another
    // scene.
    const auto entry = module.Get(activity);
    const int32_t scene = client->SceneId;
    window.JoinSelected();
    co_await WaitFor([&] { return !window.LastJoin.empty(); }, 6, "Katıl");
    Check(window.LastJoin == "4769" || window.LastJoin == "npc",
          Format("Katıl → '{0}' (ayrıntı: {1})", window.LastJoin, Short(window.DetailText(), 40)));
    // Goto has priority, NpcPos is the fallback. An activity with neither leaves goal empty, and
    // both walking parts are skipped.
    const auto goal = entry && entry->Goto ? entry->Goto : entry ? entry->NpcPos : std::nullopt;
    // Equal coordinates mean nothing in another scene, so arrival needs the right scene as well as
    // a distance of at most 5.
    if (goal)
        co_await WaitFor(
            [&] { return client->SceneId == goal->Scene && (Here() - Vec2{float(goal->X), float(goal->Z)}).Length() <= near; },
            60, Format("etkinliğin yerine varıldı (sahne {0}, {1}, {2})", goal->Scene, goal->X, goal->Z));
    Step(Format("katıldıktan sonra sahne {0} → {1}", scene, client->SceneId));
    if (goal) {
        const Vec2 place{float(goal->X), float(goal->Z)};
        // The first join may have changed scenes; this one tests the walk within a scene. Starting
        // 25 away, well outside the limit of 5, keeps the check from passing without a step taken.
        co_await Tp(place + Vec2{0, 25});
        const Vec2 start = Here();
        // Toggle flips the window, so it is called only when the window is closed.
        if (!window.Open())
            window.Toggle();
        co_await Frames(1);
        window.Select(activity);
        window.Redraw();
        window.JoinSelected();
        co_await Await([&] { return (Here() - place).Length() <= near; }, 60);
        Check((Here() - place).Length() <= near,
              Format("aynı sahnede Katıl: ({0:0}, {1:0}) → ({2:0}, {3:0}), hedef ({4}, {5}), sahne {6}", start.X, start.Y,
                     Here().X, Here().Y, goal->X, goal->Z, client->SceneId));
    }
    // Any answer ends the wait. Its text is only reported, since no particular reply is required
    // here.
    window.FetchToken();
    co_await WaitFor([&] { return !window.LastToken.empty(); }, 6, "Soru jetonu al");
    Step("Soru jetonu al → '" + window.LastToken + "'");
    if (window.Open())
        window.Toggle();
}

// Opens the mall from the radar, then buys one item with free money and compares the bag before
// and after.
Routine ZelkM4AutoTest::Mall()
{
    constexpr int32_t freeMoneyTab = 10;
    Shop::ZelkGameShop& module = *Modules().Shop;
    UI::ZelkMallUi& window = *Ui().Mall;
    Check(module.Table() != nullptr, "mağaza penceresi + ZelkGameShop + tablo (" + module.TableError() + ")");
    // The module starts out not knowing the server's shop state. Any state other than Unknown ends
    // the wait, so the button is pressed only after the server has been heard.
    co_await WaitFor([&] { return module.Server != Shop::ShopServerState::Unknown; }, 14, "sunucu mağazası");
    Press(Ui().MainHud->Radar, "bn_shop");
    co_await WaitFor([&] { return window.Open(); }, 4, "radar mağaza → 13523 {140}");
    co_await Frames(1);
    window.Redraw();
    Check(window.Tab >= 0 && window.ShownGoods > 0, Format("mağaza: sekme {0}, {1} vitrin", window.Tab, window.ShownGoods));
    window.SelectIndex(0);
    // A count of 3 is only for the picture; nothing is bought until the count is set back to 1
    // below.
    window.SetCount(3);
    co_await Shot("magaza");

    Chat(".freemoney 100000");
    co_await Seconds(1);
    window.ShowTab(freeMoneyTab);
    window.SelectIndex(0);
    window.SetCount(1);
    // A tab without goods leaves Selected empty, and the next line dereferences it.
    if (!window.Selected)
        co_return Fail("serbest para sekmesinde mal yok");
    const int32_t item = window.Selected->ItemId(), before = Bag().CountInBag(item);
    window.BuySelected();
    // The message and the item are both awaited, as either may come first. Comparing with the
    // earlier count lets the test work when the bag already holds the item: 2 before needs at
    // least 3 after.
    co_await WaitFor([&] { return !window.LastResult.empty() && Bag().CountInBag(item) > before; }, 8, "serbest parayla alış");
    Check(window.LastResult.ends_with("×1"), "serbest parayla alış: '" + window.LastResult + "'");
    window.Toggle();
}

// ---- souls

Routine ZelkM4AutoTest::StarChart()
{
    using XingHun::ZelkXingHun;
    ZelkXingHun& module = *Modules().XingHun;
    UI::ZelkStarChartUi& window = *Ui().StarChart;
    const auto in = [](int32_t panel) { return Bag().InPanel(panel); };
    // Turns a soul's panel and position into the window's cell index. It dereferences the soul, so
    // callers make sure that the panel isn't empty first.
    const auto rightClick = [&](const ItemPtr& soul) {
        window.RightClick(size_t(window.CellIndex(soul->Panel, soul->X, soul->Y)));
    };
    co_await EnsureLevel(module.PageOpenLevel(1));
    Chat(".money 50000");
    // Souls left from an earlier run would satisfy the "not empty" waits below at once, so they
    // are cleared first.
    Chat(".yildiz temizle");
    co_await Seconds(1);
    // Fixes the dice for the augury. They are released right after the wait, ahead of the early
    // return, so both ways out leave them free.
    Chat(".yildiz zar 22 2 30");
    co_await Seconds(0.5);
    window.Toggle();
    window.ShowTab(window.AuguryTab);
    co_await Frames(1);
    Press(window.Win, "Kehanete bak");
    co_await WaitFor([&] { return !in(ZelkXingHun::Augury).empty(); }, 6, "kehanet sonucu (97)");
    Chat(".yildiz zar off");
    const auto souls = in(ZelkXingHun::Augury);
    if (souls.empty())
        co_return;
    window.Redraw();
    Check(module.IsSoul(souls[0]->ExcelId),
          Format("Kehanet → {0} ({1}, renk {2})", souls[0]->Name(), souls[0]->ExcelId, module.ColorOf(souls[0])));
    co_await Shot("kehanet");

    rightClick(souls[0]);
    co_await WaitFor([&] { return !in(ZelkXingHun::Main).empty(); }, 6, "ruh depoya (95)");
    window.ShowTab(window.ChartTab);
    // Page 1 is shown before the stored soul is clicked, because the wait below looks for it on
    // that page.
    window.ShowPage(1);
    co_await Frames(1);
    if (const auto stored = in(ZelkXingHun::Main); !stored.empty())
        rightClick(stored[0]);
    co_await WaitFor([&] { return !module.InPage(1).empty(); }, 6, "depodan sağ tık → ruh sayfa 1'de");
    co_await Shot("yildiz_harita");
    window.ShowTab(window.ShopTab);
    co_await Frames(1);
    window.Redraw();
    Check(window.ShopRows > 0, Format("puan dükkânı {0} satır", window.ShopRows));
    window.Toggle();
    Chat(".yildiz temizle");
}

// Frees slots held by awake vessels, puts a new one in by using it from the bag, and waits until
// it wakes by itself. The wake flag is turned on for this and turned off at the end if it was not
// on before.
Routine ZelkM4AutoTest::Vessels()
{
    constexpr int32_t vessel = 490001;
    constexpr double wakesWithin = 80;
    JiLian::ZelkJiLian& module = *Modules().JiLian;
    UI::ZelkJiLianUi& window = *Ui().JiLian;
    const bool wasAllowed = module.WakeFlag().value_or(false);
    Chat(".jilian flag 11 1");
    // WakeFlag may hold no value yet. Comparing with true keeps waiting in that case as well as
    // when it is false.
    co_await WaitFor([&] { return module.WakeFlag() == true; }, 6, "bayrak 11");
    Press(Ui().MainHud->QuickBar, "BN_FUNC_1");
    co_await Seconds(0.5);
    Check(window.Open(), "alt çubuk BN_FUNC_1 «N» → ruh kabı penceresi (HUD M.8)");
    // Only awake vessels are taken out, each confirmed gone before the next. Empty slots and
    // vessels still waking are left alone.
    for (const auto& slot : module.Slots())
        if (slot.Item && slot.Awakened) {
            window.TakeOut(slot.X);
            co_await WaitFor([&] { return !module.Slot(slot.X).Item; }, 6, Format("yuva {0}: uyanmış kap çantaya", slot.X));
        }
    co_await GiveNew(vessel);
    const ItemPtr given = Bag().FirstInBag(vessel);
    if (!given)
        co_return Fail("490001 gelmedi");
    if (const auto cell = Ui().Items->FindCell(Items::ZelkPanels::Bag, given->X, given->Y))
        cell->UseOrEquip();
    // The module and the window's text must agree: something is in the hatch and a slot reads as
    // waking.
    co_await WaitFor([&] { return !module.InHatch().empty() && Contains(window.SlotsText, ":uyanıyor"); }, 6,
                     "sağ tık → bir yuvada uyanıyor");
    co_await Shot("ruhkabi");
    // Waking takes about a minute, so the limit of 80 leaves some 20 to spare.
    co_await WaitFor([&] { return Contains(window.LastResult, "uyandı"); }, wakesWithin, "1 dk sonra (AutoRoll) uyandı");
    // This looks at the text of all slots, so it passes only when no vessel at all is still
    // waking.
    Check(!Contains(window.SlotsText, ":uyanıyor"), Format("'{0}', yuvalar {1}", window.LastResult, Short(window.SlotsText)));
    window.Toggle();
    if (!wasAllowed)
        Chat(".jilian flag 11 0");
}

}
