/*
 * Tries features in a running game with the character that is logged in. Chat commands prepare
 * flags, money, a shop and a guild; the windows are then opened by key, button or call,
 * photographed and, in part, inspected for faults. CheckCimelia() goes through the treasure
 * windows and item tips, SmokeRun() from a quest through shop and saddle to the guild. Since
 * answers take time, the steps wait for the state they need with a limit, and they tidy up
 * windows, tips and movement for the step that follows.
 */
#include "SelfTests/Preview/ZelkW5TaramaCanliTest.h"

#include "Base/EnumName.h"
#include "Engine/Ui/Button.h"
#include "Features/Forge/ZelkJiLian.h"
#include "Features/Forge/ZelkQianKun.h"
#include "Features/Items/ZelkCountRules.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Items/ZelkItemBaseEffects.h"
#include "Features/Quests/ZelkQuests.h"
#include "Features/Social/ZelkGuild.h"
#include "Features/Travel/ZelkAutoPath.h"
#include "Features/Travel/ZelkRide.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkUiNotify.h"
#include "Game/Start/ZelkMobileMode.h"
#include "Game/Units/ZelkAvatar.h"
#include "SelfTests/Eyes.h"
#include "UI/Forge/ZelkW5CimeliaUi.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Items/ZelkW5BagWin.h"
#include "UI/Items/ZelkW5HebiUi.h"
#include "UI/Items/ZelkW5ItemTip.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Quests/ZelkQuestUi.h"
#include "UI/Services/ZelkW5QianKunUi.h"
#include "UI/Social/ZelkW5GuildUi.h"
#include "UI/Trade/ZelkRepairBar.h"
#include "UI/Trade/ZelkShopUi.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/W5Kit/ZelkW5Windows.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Ref;
using Engine::Routine;
using Engine::Seconds;
using Items::ZelkInventory;
namespace ItemTip = UI::ZelkW5ItemTip;

// ---- cimelia

Routine ZelkW5TaramaCanliTest::CheckCimelia()
{
    constexpr int32_t cimelia = 495001, petBag = 660200;
    // The flags are set one at a time with a pause after each, before the items and windows below
    // are tried.
    for (const int32_t flag : {11, 13, 14}) {
        Chat(Format(".jilian flag {0} 1", flag));
        co_await Seconds(0.6);
    }
    // Both items have to be in the bag before the later checks: CheckItemTip looks for a vessel
    // there and CheckPetBag for a pet bag, and each reports a fault when it finds none.
    co_await EnsureItem(cimelia);
    co_await EnsureItem(petBag);

    const auto hud = UI::HudPlaces::Instance;
    const auto entry = hud ? hud->MyNode().FindDeep("BN_FUNC_1") : nullptr;
    // The window is opened through its button on the HUD, as a player would do it, so a button
    // that is gone fails here even if the window itself works.
    const auto button = entry ? entry->FindBelow<Engine::Ui::Button>() : nullptr;
    if (button)
        co_await Open({"f2", "法宝 penceresi (N)", [button] { button->Press(); }, 2});
    else
        Fail("BN_FUNC_1 yok");
    co_await CloseAll();
    if (const auto window = UI::ZelkW5CimeliaUi::Instance) {
        window->OpenPage(UI::ZelkW5CimeliaUi::Page::Compose);
        co_await Seconds(1.5);
        co_await Picture("f2_aritma");
        const bool isOpen = window->ComposeShown();
        // The window is inspected only when the page is really shown. Otherwise the one fault is
        // that it did not open, and no faults of another page are listed under this name.
        Report("f2", "法宝 arıtma sayfası", {window->WindowRect}, isOpen ? Inspect(window->WindowRect) : Faults{"sayfa açılmadı"},
               {}, _picture);
        window->Hide();
    }
    co_await CheckTreasureSlots();
    for (const bool isAwakened : {false, true})
        co_await CheckItemTip(isAwakened);
    co_await CheckPetBag();
    co_await Open({"f2", "büyük harita (M)", [] { PressKey("RADAR_NAME_POS1"); }});
    co_await CloseAll();
}

// Tries two keys, because the slots may be found in either window. If the first shows none, the
// loop goes on silently; the second reports in any case, with a fault when its count is 0 too. The
// return inside the loop keeps it to one report.
Routine ZelkW5TaramaCanliTest::CheckTreasureSlots()
{
    for (const std::string key : {"EQUIP1", "ATTRIBUTE1"}) {
        co_await CloseAll();
        PressKey(key);
        co_await Seconds(1.5);
        const auto slots =
            std::ranges::count_if(UI::ZelkW5HebiUi::SlotNames, [](const char* name) { return bool(Eyes::Find(name)); });
        if (slots == 0 && key == "EQUIP1")
            continue;
        co_await Picture("f2_hebi_" + key);
        co_return Report("f2", Format("karakter penceresi 合体 yuvaları ({0}, {1} yuva görünür)", key, slots), {},
                         slots == 0 ? Faults{"合体 yuvası görünmüyor"} : Faults(), {}, _picture);
    }
}

/// The server activates it first.
Routine ZelkW5TaramaCanliTest::CheckPetBag()
{
    using QianKun = Zelk::JiLian::ZelkQianKun;
    const auto bag = ZelkInventory::Instance->Bag();
    const auto found = std::ranges::find_if(bag, [](const Items::ItemPtr& item) { return QianKun::IsPetBagItem(item->ExcelId); });
    auto* const module = Systems::ZelkSystems::Instance->QianKun();
    if (found == bag.end() || !module)
        co_return Report("f2", "乾坤袋 penceresi", {}, {"çanta eşyası yok"});
    // The pointer is copied out of the list and captured by value, so the lambda below does not
    // depend on the iterator. An active bag is shown at once; for an inactive one the lambda only
    // asks for activation and does not show the window itself.
    const Items::ItemPtr item = *found;
    const auto open = [item, module] {
        if (QianKun::IsActiveBag(item))
            UI::ZelkW5QianKunUi::Instance->Show();
        else
            module->Activate(item->Erid);
    };
    co_await Open({"f2", "乾坤袋 penceresi", open, 3});
}

Routine ZelkW5TaramaCanliTest::CheckItemTip(bool isAwakened)
{
    using Forge = JiLian::ZelkJiLian;
    const std::string name = isAwakened ? "uyanmış 法宝 kartı" : "魂器 ipucu";
    const auto bag = ZelkInventory::Instance->Bag();
    const auto vessel = std::ranges::find_if(bag, [](const Items::ItemPtr& item) { return Forge::IsCimelia(item); });
    if (vessel == bag.end())
        co_return Report("f2-ipucu", name, {}, {"çantada yok"});
    // The tip is built from a copy of the item's data, so one vessel in the bag serves for both
    // runs, whatever state it is in.
    Protocol::Game::ItemWholeInfo info = *(*vessel)->Raw;    // as it is before, or after it was woken
    info.Hire->RandAdEffect = isAwakened;
    constexpr int32_t effects = 1000;
    // Fills the effect places from the last to the first with the lowest effect numbers that have
    // a tip. With 3 expected, the first match goes to FirstEffect + 2, the next to + 1 and the
    // third to + 0. For a vessel not awakened left is 0 and nothing is filled. The bound of 1000
    // ends the search even if too few effects have tips.
    for (int32_t effect = 1, left = isAwakened ? Forge::ExpectedEffectCount(int32_t(info.ExcelId)) : 0;
         left > 0 && effect < effects; effect++)
        if (Items::ZelkItemBaseEffects::HasTip(effect))
            info.SetEffect(Forge::FirstEffect + size_t(--left), effect, 10, 0, 1);
    const Items::ItemPtr found = Items::ZelkItem::From(info);
    co_await CloseAll();
    // The bag is opened first because the tip is placed against the rectangle of its window.
    PressKey("ITEM1");
    co_await Seconds(0.8);
    const auto windows = UI::ZelkW5Windows::Instance;
    const auto* const bagWindow = windows->Find<UI::ZelkW5BagWin>();
    ItemTip::Show(windows->Scaled, bagWindow->Win->Rect(), found->ExcelId, ItemTip::Owned(found, ItemTip::Viewer()));
    co_await Seconds(0.5);
    const Ref<Box> box = ItemTip::Box;
    // A box without lines counts as not shown, so an empty tip is reported as a fault instead of
    // being inspected.
    const bool isShown = ItemTip::IsShown() && box && !ItemTip::ShownLines.empty();
    co_await Picture("f2_" + name);
    Report("f2-ipucu",
           Format("{0} ({1}, {2} satır, karşılaştırma {3})", name, found->ExcelId, ItemTip::ShownLines.size(),
                  ItemTip::CompanionTitles.size()),
           {box}, isShown ? Inspect(box) : Faults{"ipucu kutusu yok"}, {}, _picture);
    ItemTip::Hide();
}

// ---- from shop to saddle, and to the guild

Routine ZelkW5TaramaCanliTest::SmokeRun()
{
    // The money comes before everything else, because TryShop has to be able to buy.
    Chat(".money 200000");
    co_await Seconds(1);
    co_await TryQuestTransfer();
    co_await TryShop();
    co_await TryMount();
    co_await TryGuild();
}

/// On the way to a main quest, who has the scroll for it is asked whether to teleport. A no sends him walking.
Routine ZelkW5TaramaCanliTest::TryQuestTransfer()
{
    constexpr int32_t mainQuest = 20020, questBag = 2;
    const auto path = Systems::ZelkSystems::Instance->AutoPath();
    const auto quests = Quests::ZelkQuests::Instance;
    Chat(Format(".mtask {0}", mainQuest));
    co_await WaitFor([&] { return bool(quests->Find(mainQuest)); }, 8, "ana görev");
    // The quest is looked up again, since the wait can also end without it. Then there is nothing
    // to walk to and the rest is left out.
    const auto quest = quests->Find(mainQuest);
    if (!quest || !path)
        co_return;
    // Has to be checked before the scroll is injected, as the offer depends on owning one.
    Check(!UI::ZelkQuestUi::MainTaskTransOffered(mainQuest), "W-10: eşya yokken ışınlanma sorulmaz");
    Protocol::Game::ItemWholeInfo scroll;    // the server gives it with a chapter
    scroll.Erid = 990500;
    scroll.ExcelId = UI::ZelkQuestUi::MainTransItem;
    scroll.Panel = questBag;
    // The scroll reaches only this client, as an injected update of the quest panel. The no given
    // further down keeps it from being used.
    Inject(Net::ItemUpdateEvent{.Panel = questBag, .Declared = 1, .Items = {scroll}});
    // Counts only the question with this key, and listens before GoToQuest() because the question
    // may be posted during the call. Exactly one is wanted: 0 means it was not asked, 2 that it
    // was asked twice.
    int32_t asked = 0;
    const auto listening =
        UI::ZelkUiNotify::Posted.Subscribe([&](const UI::ZelkUiNotify::Entry& entry) { asked += entry.TextKey == "90695:W-10"; });
    std::string message;
    UI::ZelkQuestUi::GoToQuest(quest.get(), message);
    co_await Seconds(0.5);
    Check(asked == 1, Format("W-10 GoToQuest → «{0}», 90695 soruldu {1}", message, asked));
    co_await Picture("f4b_w10_soru");
    UI::ZelkMsgBallUi::AnswerPending(false);
    co_await Seconds(0.8);
    // After the no, the path must be under way: any state other than idle or failed will do. The
    // walk is then broken off so that the shop starts with the character standing.
    Check(path->State != World::AutoPathState::Idle && path->State != World::AutoPathState::Failed,
          Format("W-10 İptal → oto-yol {0}", Base::EnumName(path->State)));
    co_await StopWalking();
}

/// And down from the saddle.
Routine ZelkW5TaramaCanliTest::StopWalking()
{
    const auto ride = Game::ZelkRide::Instance;
    // The path is cancelled before the character is stopped, or it could set him moving again. A
    // mount still in progress is awaited next, because IsRiding() may turn true only when it ends
    // and the dismount would then be passed over.
    Systems::ZelkSystems::Instance->AutoPath()->Cancel("duman");
    if (client->Self->Moving())
        client->Self->Stop();
    co_await Await([&] { return !ride->IsMounting; }, 10);
    if (std::string why; ride->IsRiding() && Taken(ride->Dismount(), why))
        co_await Await([&] { return !ride->IsRiding(); }, 5);
}

/// A right click buys without a question, and a sale makes room again.
Routine ZelkW5TaramaCanliTest::TryShop()
{
    constexpr int32_t cheap = 100;
    const auto inventory = ZelkInventory::Instance;
    Chat(".shop 514 0");
    co_await Await([] { return UI::ZelkShopUi::Instance && UI::ZelkShopUi::Instance->Open(); }, 8);
    const auto shop = UI::ZelkShopUi::Instance;
    if (!shop || !shop->Open() || !inventory->Shop)
        co_return Fail("dükkân açılmadı");
    const auto& rows = inventory->Shop->Rows;
    // Picks goods that the item table knows, that cost at most 100 apiece and that are not bought
    // in multiples. What a shop offers is not up to this test, so finding none is a skip and not a
    // failure.
    const auto row = std::ranges::find_if(rows, [](const Items::ZelkShopRow& each) {
        const auto* const item = Items::ZelkItemDb::Get(each.ItemId);
        return item && each.UnitPrice <= cheap && !Items::ZelkCountRules::IsMultiBuy(item->TableType);
    });
    if (row == rows.end())
        co_return Skip("hızlı alım", "ucuz ve tek tek satılan mal yok");
    // Stock and counter are noted before the purchase, as both are judged by their change: with 2
    // in the bag, at least 3 must follow, and QuickBuys has to grow by exactly one.
    const int32_t id = int32_t(row->ItemId), before = inventory->CountInBag(id), quick = shop->QuickBuys;
    int32_t questions = 0;
    const auto listening = UI::ZelkUiNotify::Posted.Subscribe(
        [&](const UI::ZelkUiNotify::Entry& entry) { questions += entry.Kind == UI::ZelkUiNotify::Kind::Modal; });
    // row points into the goods of the open shop, so the purchase must come before CloseShop().
    shop->QuickBuy(&*row);
    co_await WaitFor([&] { return inventory->CountInBag(id) > before; }, 5, "sağ tık hızlı alım");
    Check(questions == 0 && shop->QuickBuys == quick + 1,
          Format("hızlı alım sorusuz: {0} → {1}", before, inventory->CountInBag(id)));
    co_await Picture("f4b_dukkan");

    const auto bar = UI::ZelkRepairBar::Instance;
    if (bar) {
        bar->ToggleSell();
        co_await Frames(1);
        // Repair buttons are expected only at a smith, so the check compares the two values and
        // does not demand that the buttons are there.
        Check(bar->SellMode && bar->RepairShown() == inventory->Shop->IsSmith(),
              Format("satış kipi {0}, onarım düğmeleri {1}", bar->SellMode, bar->RepairShown()));
        co_await Picture("f4b_satis_kipi");
        const int32_t held = inventory->CountInBag(id);
        shop->Sell(inventory->FirstInBag(id));
        // The counter still stands at 0 from the purchase, so it must be 1 in mobile mode and 0
        // otherwise. If a question came it is answered with yes, since the sale would wait for it
        // and the item would stay in the bag.
        Check(questions == int32_t(Game::ZelkMobileMode::On()),
              Format("satış kipinde sat: soru {0}", questions));    // a finger slips
        if (questions)
            UI::ZelkMsgBallUi::AnswerPending(true);
        co_await WaitFor([&] { return inventory->CountInBag(id) < held; }, 5, "satılan eşya çantadan çıktı");
    }
    inventory->CloseShop();
    co_await Seconds(0.6);
    Check(!bar || !bar->SellMode, "dükkân kapanınca satış kipi de kapandı");
}

/// A long way is ridden when there is a whip.
Routine ZelkW5TaramaCanliTest::TryMount()
{
    constexpr int32_t whip = 450009;
    const auto ride = Game::ZelkRide::Instance;
    const auto path = Systems::ZelkSystems::Instance->AutoPath();
    if (!ride || !path)
        co_return Fail("binek ya da oto-yol modülü yok");
    std::string why;
    // A negative value means that no whip is worn. Only then is one fetched and put on, and the
    // wait gives the server time to confirm it before the ride.
    if (ride->SelfWhip() < 0) {
        co_await EnsureItem(whip);
        Check(Taken(ZelkInventory::Instance->EquipByRightClick(ZelkInventory::Instance->FirstInBag(whip)), why),
              "kamçı giy " + why);
        co_await Await([&] { return ride->SelfWhip() >= 0; }, 5);
    }
    const Vec2 goal{238, 163};
    // The counter is read before the walk starts. Its growth by one shows that the path itself
    // mounted; IsRiding() alone would also be true for a character who was already in the saddle.
    const int32_t mounts = path->AutoMounts;
    const bool isGoing = Taken(path->GoToPos(client->SceneId, goal.X, goal.Y), why);
    co_await Await([&] { return ride->IsRiding(); }, 15);
    Check(isGoing && path->AutoMounts == mounts + 1 && ride->IsRiding(), Format("uzun yolda kendiliğinden binildi {0}", why));
    co_await Picture("f4b_otobinis");
    co_await StopWalking();
}

Routine ZelkW5TaramaCanliTest::TryGuild()
{
    const auto guild = Systems::ZelkSystems::Instance->Guild();
    const auto window = UI::ZelkW5GuildUi::Instance;
    if (!guild || !window)
        co_return Fail("lonca modülü ya da penceresi yok");
    Chat(".lonca kur Duman");
    co_await WaitFor([&] { return guild->InGuild(); }, 5, "loncada");
    // Toggle() would close a window that is already open, so it is called only when the window is
    // hidden. The call at the end closes it again.
    if (!window->Shown())
        window->Toggle();
    co_await Seconds(1.5);
    Check(window->Shown(), "lonca penceresi açık");
    co_await Picture("f4b_lonca");
    window->Toggle();
}

}
