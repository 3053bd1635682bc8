// What the world's people offer, and what the character does by himself.

#include "SelfTests/Milestones/ZelkM4AutoTest.h"

#include "Engine/Ui/Text/Label.h"
#include "Features/Activity/ZelkAutoKill.h"
#include "Features/Activity/ZelkEscort.h"
#include "Features/Contest/ZelkRank.h"
#include "Features/Contest/ZelkRepute.h"
#include "Features/Forge/ZelkPharmacy.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Quests/ZelkDailyTask.h"
#include "Features/Quests/ZelkQuests.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"
#include "GameData/Items/MaterialComposeTable.h"
#include "GameData/Tables/CircleTaskTable.h"
#include "UI/Activity/ZelkAutoKillUi.h"
#include "UI/Activity/ZelkEscortUi.h"
#include "UI/Contest/ZelkRankUi.h"
#include "UI/Contest/ZelkReputeUi.h"
#include "UI/Forge/ZelkPharmacyUi.h"
#include "UI/Quests/ZelkDialogWindow.h"
#include "UI/Quests/ZelkQuestUi.h"
#include "UI/ZelkGameUi.h"

#include <set>

namespace Zelk::SelfTests {

using Base::Contains;
using Base::Format;
using Engine::Routine;
using Engine::Seconds;

/// A task of the master's circle looks like any other quest in the log.
Routine ZelkM4AutoTest::DailyTask()
{
    Quests::ZelkDailyTask& daily = *Modules().DailyTask;
    Quests::ZelkCircleTask& circle = daily.Master();
    std::string why;
    co_await EnsureLevel(circle.StartLevel());
    // An old task would satisfy the later wait for a new one immediately, so it is given up first.
    if (circle.HasTask()) {
        Try(daily.Abandon(GameData::Tables::CircleKind::Master));
        co_await WaitFor([&] { return !circle.HasTask(); }, 5, "eski görev bırakıldı");
    }
    Chat(".gunluk hak 0 100");
    Chat(".gunluk bekleme 0");
    co_await Seconds(1);
    // Remembers who is already here before the master is spawned. Whoever has an unknown id
    // afterwards, and is no monster, is taken to be the new one.
    std::set<uint32_t> known;
    for (const Npc& npc : Npcs())
        known.insert(npc->crid);
    Chat(".mob ShiMenVoroVoro");
    Npc master;
    // Looks through the NPCs again on each call and keeps the last match in master, which the code
    // after the wait uses.
    const auto find = [&] {
        for (const Npc& npc : Npcs())
            if (!known.contains(npc->crid) && !npc->isMonster)
                master = npc;
        return bool(master);
    };
    co_await WaitFor(find, 8, "师门天罡 doğdu");
    if (!master)
        co_return;
    co_await Seconds(0.8);
    if (!Taken(client->TalkTo(master), why))
        co_return Fail("TalkTo: " + why);
    // The answer below refers to an open dialog, so it is given only after the dialog has
    // appeared.
    co_await WaitFor([this] { return Ui().Dialog->IsOpen(); }, 8, "师门 diyaloğu");
    client->SelectDialog(0);
    // The circle and the quest log are separate modules. The log is searched with the circle's own
    // task id, so both must know the same task.
    co_await WaitFor([&] { return circle.HasTask() && Quests().Find(circle.CurTaskId); }, 8, "师门 kabul (13364)");
    if (Ui().Dialog->IsOpen())
        Ui().Dialog->CloseByUser();
    if (!circle.HasTask())
        co_return;

    // Copied before the task is abandoned, because the circle's values change then. The old id is
    // still needed to prove that the log has dropped the quest.
    const int32_t task = circle.CurTaskId, place = circle.Schedule;
    UI::ZelkQuestUi& log = *Ui().Quests;
    log.Toggle();
    co_await Frames(1);
    log.Select(task);
    co_await Seconds(0.3);
    const std::string rows = log.RowsText(), detail = log.DetailText();
    // Neither the list nor the detail may contain the word "halka", which would set the circle's
    // task apart from other quests.
    Check(log.Selected == task && !Contains(rows, "halka") && !Contains(detail, "halka"),
          "halka görevi sıradan görev gibi: '" + Short(rows) + "'");
    // A raw "#" with the task's id, or a leftover "&<", would mean that text was shown unresolved.
    Check(!detail.empty() && !Contains(detail, Format("#{0}", task)) && !Contains(detail, "&<"),
          "ayrıntı: '" + Short(detail) + "'");
    co_await Shot("gunluk");
    log.AbandonSelected();
    // Giving up must empty the circle, remove the quest from the log and set the circle's place
    // back to 0. One of these alone is not enough.
    co_await WaitFor([&] { return !circle.HasTask() && !Quests().Find(task) && circle.Schedule == 0; }, 8,
                     Format("Bırak → görev gitti, halka {0} → 0", place));
    log.Toggle();
}

// Raises the master's contribution by 20, buys the first item of that shop, checks both sides of
// the exchange, and then restores the contribution.
Routine ZelkM4AutoTest::Reputation()
{
    constexpr int64_t given = 20;
    Repute::ZelkRepute& repute = *Modules().Repute;
    UI::ZelkReputeUi& window = *Ui().Repute;
    const auto shop = repute.Shop(Repute::ReputeShopKind::Master);
    // The start value is the base for every later sum, so it is read only when the server's values
    // are known.
    co_await WaitFor([&] { return repute.MasterValKnown() && repute.PrestigeKnown(); }, 8, "itibar değerleri (giriş)");
    const int64_t start = repute.MasterVal;
    Chat(Format(".gunluk katki {0}", given));
    co_await WaitFor([&] { return repute.MasterVal == start + given; }, 8, ".gunluk katki +20");
    window.Toggle();
    co_await Frames(1);
    window.Redraw();
    // The window must list exactly as many goods as the module's shop and show the raised value,
    // not the one from before the command.
    Check(window.Open() && window.ShopRows() > 0 && size_t(window.ShopRows()) == shop.size()
              && Contains(window.ValuesText(), Format("Usta katkısı:  {0}", start + given)),
          Format("pencere: {0} mal; {1}", window.ShopRows(), Short(window.ValuesText())));
    co_await Shot("itibar");
    // The bag count is taken before buying, so that an item already owned isn't mistaken for the
    // new one.
    const int32_t item = shop.at(0).ItemId, price = shop[0].Price, before = Bag().CountInBag(item);
    window.BuyRow(0);
    // The price must be gone and the item must have come. With a start of 100 and a price of 5,
    // the value has to be 100 + 20 - 5 = 115.
    co_await WaitFor([&] { return repute.MasterVal == start + given - price && Bag().CountInBag(item) > before; }, 8,
                     "takas sonucu");
    Check(!window.LastResult.empty(), Format("Al → katkı {0} → {1}, '{2}', {3} {4} → {5}", start + given, repute.MasterVal,
                                             window.LastResult, item, before, Bag().CountInBag(item)));
    // Sends the difference to the start value: from 115 back to 100 that is -15. Since it uses the
    // present value, it is also right when nothing was bought, giving -20.
    Chat(Format(".gunluk katki {0}", start - repute.MasterVal));
    window.Toggle();
}

// Saves a pick-up setting, then lets the automatic hunt run among the wolves until it has three
// kills or stops by itself.
Routine ZelkM4AutoTest::AutoHunt()
{
    constexpr int32_t village = 31, pickAll = 0, wanted = 3;
    constexpr Vec2 wolves{174, 119};
    AutoKill::ZelkAutoKill& module = *Modules().AutoKill;
    UI::ZelkAutoKillUi& window = *Ui().AutoKill;
    co_await Goto(village);
    co_await Tp(wolves, 2);
    // The flag is changed on top of the loaded settings, so they have to be there first.
    co_await WaitFor([&] { return module.SettingsLoaded(); }, 8, "13833 ayar");
    window.ToggleSettings();
    window.SetFlag(pickAll, true);
    window.SaveSettings();
    co_await Frames(1);
    // Flag number 0 is the lowest bit, hence the test with 1. The & binds more tightly than &&, so
    // no brackets are needed.
    Check(module.Settings && module.Settings->PickFlags & 1,
          Format("ayar kaydedildi: PickFlags 0x{0:X}", module.Settings->PickFlags));
    co_await Shot("otoav_ayar");
    window.ToggleSettings();
    window.Toggle();
    // Toggle only asks for the hunt. It is truly on when the window's loop and the module both say
    // so.
    co_await WaitFor([&] { return window.LoopActive && module.Running; }, 8, "izin (Permitted) → döngü");
    Step(Format("av açık: '{0}' (sahne türü {1})", window.StatusText(), module.KindText(module.CurrentKind())));
    // A loop that stops early ends the wait too; the check below then tells success from failure.
    co_await Await([&] { return window.Kills >= wanted || !window.LoopActive; }, 90);
    // Three kills can't come from one target, so reaching them shows that the loop chose new prey
    // by itself.
    Check(window.Attacks >= wanted && window.Kills >= wanted,
          Format("döngü (yeniden hedefleme): {0} saldırı, {1} öldürme, {2} iksir {3}", window.Attacks, window.Kills,
                 window.Potions, window.LastReason));
    co_await Shot("otoav");
    // The same call starts and stops the hunt. On a loop that has already ended it would start a
    // new one.
    if (window.LoopActive)
        window.Toggle();
    co_await WaitFor([&] { return !window.LoopActive && !module.Running; }, 6, "Durdur");
    Step("durdu (" + window.LastReason + ")");
}

// Checks the level list in full, then shows two more lists and only reports what they contain.
Routine ZelkM4AutoTest::Ranks()
{
    using Rank::RankList;
    const Rank::ZelkRank& module = *Modules().Rank;
    UI::ZelkRankUi& window = *Ui().Rank;
    Chat(".rank refresh");
    co_await Seconds(1.5);
    window.Toggle();
    co_await WaitFor([&] { return !module.Rows(RankList::Level).empty(); }, 8, "seviye listesi");
    window.Show(RankList::Level);
    co_await Frames(1);
    window.Redraw();
    Check(!window.RowsText.empty() && Contains(window.MyText(), "sıram"),
          Format("Seviye: {0} satır, ilk '{1}', '{2}'", module.Rows(RankList::Level).size(),
                 window.RowsText.substr(0, window.RowsText.find('\n')), window.MyText()));
    co_await Shot("siralama");
    // A character without a profession list of its own falls back to Prof0, so there is always a
    // second list to ask for.
    for (const RankList list : {module.OwnProfList().value_or(RankList::Prof0), RankList::CorpsPower}) {
        window.Show(list);
        // Waits for Received rather than for rows, so the step doesn't depend on the list having
        // entries.
        co_await WaitFor([&] { return module.Board(list).Received > 0; }, 8, "liste " + module.ListName(list));
        window.Redraw();
        Step(Format("{0}: {1} satır, '{2}'", module.ListName(list), module.Rows(list).size(), window.MyText()));
    }
    window.Toggle();
}

// Creates a guild cart by command, checks its plate and the HUD box, moves away to see the status
// change, then removes the cart.
Routine ZelkM4AutoTest::Escort()
{
    constexpr uint32_t kind = 90030;
    Zelk::Escort::ZelkEscort& module = *Modules().Escort;
    UI::ZelkEscortUi& window = *Ui().Escort;
    Chat(Format(".eskort yarat {0} 1023 41 1800 1", kind));
    co_await WaitFor([&] { return module.CartOf(kind) != nullptr; }, 8, "lonca arabası 90030");
    const auto cart = module.CartOf(kind);
    if (!cart)
        co_return;
    co_await Seconds(1.5);
    window.Refresh();
    const std::string plate = window.LabelOf(cart->Crid);
    // The cart is created with 1800 seconds, which is 30:00. After the pause of 1.5 seconds the
    // clock reads about 29:58, so "29:" fits during the first minute and also proves that time is
    // running.
    constexpr const char* leftOfHalfAnHour = "29:";
    Check(Contains(plate, "kervanı") && Contains(plate, leftOfHalfAnHour),
          Format("araba levhası: '{0}' ({1})", Short(plate), cart->ToString()));
    Check(Contains(window.BoxText(), "Lonca kervanı") && Contains(window.BoxText(), cart->HostName)
              && Contains(window.BoxText(), leftOfHalfAnHour),
          "HUD kutusu: '" + Short(window.BoxText()) + "'");
    co_await Shot("eskort");
    // Moves 30 away from the cart and gives a status up to 25 to appear. It is reported, not
    // checked.
    co_await Tp(Here() + Vec2{30, 0});
    co_await Await([&] { return !window.LastStatus.empty(); }, 25);
    window.Refresh();
    Step("durum: '" + window.LastStatus + "', kutu '" + Short(window.BoxText()) + "'");
    Chat(".eskort sil");
    co_await WaitFor([&] { return module.MyCarts().empty(); }, 5, "temizlik: kendi arabam 0");
    window.Refresh();
    // With no cart left, the refreshed box must have no text at all.
    Check(window.BoxText().empty(), "araba gitti: HUD kutusu kapandı");
}

/// Without a profession there is nothing to produce; each of the two has recipes.
Routine ZelkM4AutoTest::Pharmacy()
{
    Craft::ZelkPharmacy& module = *Modules().Pharmacy;
    UI::ZelkPharmacyUi& window = *Ui().Pharmacy;
    // Set through undo, so that the switch gets its former value back afterwards.
    undo.Set(Craft::ZelkPharmacy::Ported, true);
    Check(module.Table().Count() > 0, Format("tarif tablosu: {0} tarif ({1})", module.Table().Count(), module.Source()));
    // Runs only for a character without a profession: the window must refuse to open and say why.
    if (!module.HasPro()) {
        window.Toggle();
        co_await Frames(1);
        Check(!window.Open() && !window.LastResult.empty(), "meslek yok: pencere kapalı, mesaj '" + window.LastResult + "'");
    }
    // Profession and level are captured by value here, before the loop overwrites them. Reading
    // them when the undo runs would give the test's own values.
    undo.Later([&module, profession = module.ProType, level = module.Level] { module.SetSkill(profession, level, "test"); });
    for (const uint8_t profession : {0, 1}) {
        module.SetSkill(profession, 1, "test");
        // Closes the window left from the round before, so the next Toggle opens it afresh with
        // the new profession.
        if (window.Open())
            window.Toggle();
        window.Toggle();
        co_await Frames(2);
        // Lines are counted by their line ends, so the last recipe needs one too: 12 recipes must
        // give 12.
        const size_t recipes = module.Catalog().size(), lines = size_t(std::ranges::count(window.ListText, '\n'));
        Check(window.Open() && recipes > 0 && lines == recipes,
              Format("meslek {0}: pencere açık, {1} tarif listede", profession, recipes));
        // Rows count from 0, so the last of 12 recipes is row 11. Choosing the last one shows that
        // the list can be used to its end.
        window.Select(int32_t(recipes) - 1);
        co_await Frames(1);
        Check(Contains(window.DetailText(), "Malzemeler") && Contains(window.DetailText(), "Seviye"),
              Format("meslek {0} son tarif ayrıntısı: '{1}'", profession, Short(window.DetailText())));
        if (profession == 0)
            co_await Shot("uretim");
    }
    window.Toggle();
}

}
