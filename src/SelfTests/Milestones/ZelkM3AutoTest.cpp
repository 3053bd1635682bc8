/*
 * Plays a character's daily business against the server: chat commands provide what a part needs,
 * the windows are worked as a player would work them, and the modules are polled until the answer
 * has arrived. Steps waits for the bag's data, opens the bag and equipment windows, and then runs
 * the parts one after another. The parts share the character, the bag and the open windows, so
 * what one leaves behind is what the next one finds. Many checks compare a module's value with
 * what a window shows, so that a stale window is noticed as well as a missing answer.
 */
#include "SelfTests/Milestones/ZelkM3AutoTest.h"

#include "Engine/Core/Application.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Character/ZelkAttrib.h"
#include "Features/Character/ZelkTitles.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Trade/ZelkVip.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Settings/ZelkSettings.h"
#include "Game/Units/ZelkAvatar.h"
#include "Presentation/Audio/ZelkAudio.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Records.h"
#include "SelfTests/ZelkW5PkOnayTest.h"
#include "UI/Character/ZelkAttribUi.h"
#include "UI/Character/ZelkTitleUi.h"
#include "UI/Hud/ZelkVipBadge.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Items/ZelkW5BagWin.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Kit/ZelkUiSounds.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Settings/ZelkSettingsUi.h"
#include "UI/Settings/ZelkW5SettingsUi.h"
#include "UI/Trade/ZelkShopUi.h"
#include "UI/W5Kit/ZelkW5MoneyRow.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/W5Kit/ZelkW5Windows.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Items::ItemPtr;
using Items::ZelkPanels::Equipment;

static const Scenario::Entry<ZelkM3AutoTest> m3AutoTest({.Switch = "-zelkM3Test",
                                                         .Tag = "[ZELK-M3]",
                                                         .Report = "ui_m3.txt",
                                                         .Form = ReportForm::Lines,
                                                         .Files = "ui_m3_",
                                                         .Width = 1920,
                                                         .Height = 1080});

// These accessors dereference without a test, so the objects have to exist by then. Steps tests
// the inventory and the bag window before it first calls Bag or Windows.
UI::ZelkGameUi& ZelkM3AutoTest::Ui() const { return *client->ui; }
UI::ZelkBagUi& ZelkM3AutoTest::Windows() const { return *Ui().Items; }
Items::ZelkInventory& ZelkM3AutoTest::Bag() { return *Items::ZelkInventory::Instance; }
Systems::ZelkSystemSet& ZelkM3AutoTest::Modules() { return *Systems::ZelkSystems::Modules(); }

Routine ZelkM3AutoTest::Steps()
{
    if (!Items::ZelkInventory::Instance || !Ui().Items)
        co_return Fail("envanter / çanta arayüzü kurulmadı");
    // A negative amount counts as not yet known. The panel flags are needed too, as CheckCells
    // works out from the open cells how many must be locked.
    co_await WaitFor([] { return Bag().BagLoaded() && Bag().Money >= 0 && Bag().PanelFlagsKnown; }, 30,
                     "çanta + para + 13852 hücre bayrakları");
    co_await ZelkW5PkOnayTest::Kapat(3, [this](const std::string& text) { Step(text); });
    // With no potion or just one, five more are asked for. Drink uses one up, and the depot part
    // needs a stack to move.
    if (Bag().CountInBag(Potion) <= 1) {
        Chat(Format(".item {0} 5", Potion));
        co_await WaitFor([] { return Bag().CountInBag(Potion) > 1; }, 10, ".item iksir");
    }
    co_await EnsureItem(Sword);
    Windows().ToggleBag();
    Windows().ToggleEquip();
    // The redraw has to come before CheckCells, which compares the icons shown at that moment with
    // the items in the bag.
    Windows().Redraw();
    Check(Windows().BagOpen() && Windows().EquipOpen(), "çanta (B) + karakter (C) pencereleri açık");
    CheckCells();
    co_await Shot("canta_kilit");
    // The order counts. Attributes expects the equipment window that was opened above, and Equip
    // ends with the sword back in the bag, where Sell, called from Shop, looks for it.
    for (const auto part : {&ZelkM3AutoTest::Arrange, &ZelkM3AutoTest::Attributes, &ZelkM3AutoTest::Privileges,
                            &ZelkM3AutoTest::Settings, &ZelkM3AutoTest::Titles, &ZelkM3AutoTest::Equip, &ZelkM3AutoTest::Shop})
        co_await (this->*part)();
    co_await CheckMoneyAndName();
    // Runs on request only. The depot part brings the potions back into the bag, so Drink still
    // finds them afterwards.
    if (Engine::Application::HasArgument("-zelkDepotTest"))
        co_await Guard(Depot(), "depo");
    co_await Drink();
}

// ---- the bag

/// Each item stands in its cell, the others are empty, and those that the server keeps closed are locked.
void ZelkM3AutoTest::CheckCells()
{
    const UI::ZelkBagUi& windows = Windows();
    Check(windows.BagCellCount() == 80 && windows.EquipCellCount() == 20,
          Format("hücreler: çanta {0}, ekipman {1}", windows.BagCellCount(), windows.EquipCellCount()));
    // Counts the cells that hold an item, and those among them that show that item's icon. With 12
    // items and 11 matching icons the check below fails with 11/12.
    int32_t items = 0, right = 0;
    for (int32_t y = 0; y < Items::ZelkPanels::Height(Items::ZelkPanels::Bag); y++)
        for (int32_t x = 0; x < Items::ZelkPanels::Width(Items::ZelkPanels::Bag); x++) {
            const auto cell = windows.FindCell(Items::ZelkPanels::Bag, x, y);
            // A disabled icon counts as showing nothing, even if it still holds a sprite. A cell
            // that can't be found is treated the same way, and so counts against an item that lies
            // there.
            const auto shown = cell && cell->icon->Enabled() ? cell->icon->Sprite() : nullptr;
            const ItemPtr item = Bag().At(Items::ZelkPanels::Bag, x, y);
            items += item != nullptr;
            right += item && shown && shown == item->Icon();
            if (!item && shown)
                Fail(Format("boş hücrede simge ({0},{1})", x, y));
        }
    Check(items > 0 && right == items, Format("çanta simgeleri: {0}/{1}", right, items));
    const int32_t open = Bag().OpenCells(Items::ZelkPanels::Bag);
    // Each cell that isn't open must be locked: with 30 of 80 cells open, 50 locks are expected.
    Check(windows.LockedCellCount() == windows.BagCellCount() - open,
          Format("kilitli hücre: {0} (açık {1}/{2})", windows.LockedCellCount(), open, windows.BagCellCount()));
}

Routine ZelkM3AutoTest::Arrange()
{
    // Compared after the press, so that exactly one sort request must have gone out.
    const int32_t sorts = Bag().SortsSent;
    co_await Seconds(4);    // since the last one
    Windows().PressSort();
    co_await Seconds(1.5);
    const int32_t width = Items::ZelkPanels::Width(Items::ZelkPanels::Bag);
    Items::ItemList items = Bag().InPanel(Items::ZelkPanels::Bag);
    // Numbers the cells row by row. If a row had 8 cells, the item at X 2, Y 1 would have place 8
    // + 2 = 10.
    const auto place = [=](const ItemPtr& item) { return item->X + width * item->Y; };
    std::ranges::sort(items, {}, place);
    // With the items ordered by place, the last place tells whether there is a gap: five items at
    // 0 to 4 end at 5 - 1 = 4, and any gap pushes the last one further. An empty bag doesn't pass.
    const bool isAdjacent = !items.empty() && size_t(place(items.back())) == items.size() - 1;
    // Equal ids next to each other are accepted, so several stacks of one item may follow one
    // another.
    const bool isAscending = std::ranges::is_sorted(items, {}, [](const ItemPtr& item) { return item->ExcelId; });
    Check(Bag().SortsSent == sorts + 1 && isAdjacent && isAscending,
          Format("Çantayı düzenle: 4367 gitti, bitişik={0}, ExcelID artan={1}, {2} eşya", isAdjacent, isAscending, items.size()));
}

// ---- attributes and privileges

Routine ZelkM3AutoTest::Attributes()
{
    Check(Ui().Attrib && Ui().Attrib->Visible(), "nitelik paneli (ekipman penceresi açıkken görünür)");
    // Where allotting isn't enabled, leaving it out is noted as a step and not as a failure.
    if (!UI::ZelkAttribUi::AllotEnabled())
        co_return Step("nitelik dağıtma: orijinalde yok (K.45) → yalnız -zelkAttribAllot ile denenir, atlandı");
    co_await Allot();
}

/// A draft can't spend more points than there are.
Routine ZelkM3AutoTest::Allot()
{
    constexpr int32_t points = 3;
    constexpr size_t strength = 0;
    UI::ZelkAttribUi& window = *Ui().Attrib;
    const Character::ZelkAttrib& module = *Modules().Attrib;
    // Reset first, so that the points given next are all the free ones there are. Otherwise the
    // exact counts below would depend on what was left over.
    Chat(".attrreset");
    co_await WaitFor([&] { return module.FreePoints == 0; }, 8, ".attrreset");
    Chat(Format(".attrpoint {0}", points));
    co_await WaitFor([&] { return module.FreePoints == points; }, 8, ".attrpoint 3");
    // Read after the reset, so the reset at the end has to lead back to this very value.
    const int32_t before = module.Str;
    window.Redraw();
    // The 3 is written out here, so this text has to change together with `points`.
    Check(Base::Contains(window.Text(), "Serbest puan: 3"), "panel: " + Short(window.Text(), 120));
    // Steps once more than there are points: the fourth step must change nothing, and the draft
    // stays at 3.
    for (int32_t i = 0; i <= points; i++)
        window.Step(strength, 1);
    Check(window.Draft()[strength] == points, Format("taslak Güç +{0} (serbest 3 ile sınırlı)", window.Draft()[strength]));
    // Leaves 2 in the draft. Apply must therefore raise Str by 2 and leave 3 - 2 = 1 point free,
    // which are the numbers in the wait below.
    window.Step(strength, -1);
    co_await Shot("nitelik");
    window.Apply();
    co_await WaitFor([&] { return module.Str == before + 2 && module.FreePoints == 1; }, 8, "Uygula → 12109");
    Chat(".attrreset");
    co_await WaitFor([&] { return module.Str == before && module.FreePoints == 0; }, 8, "geri yükleme");
}

Routine ZelkM3AutoTest::Privileges()
{
    const Zelk::Vip::ZelkVip& vip = *Modules().Vip;
    const int32_t before = vip.Level;
    Chat(".vip 3 1");
    co_await WaitFor([&] { return vip.Level == 3 && vip.EndKnown; }, 8, ".vip 3 1");
    co_await Seconds(1.2);
    const std::string text = Ui().Vip->Text();
    // The badge is expected to show one less than the module's level, so level 3 reads as VIP 2.
    // The rest of its time may be given in days or in hours.
    Check(text.starts_with("VIP 2") && (Base::Contains(text, "gün") || Base::Contains(text, "sa")), "rozet: '" + text + "'");
    co_await Shot("vip");
    // Puts the level back to the one found at the start, as the character is used further.
    Chat(Format(".vip {0}", before));
    co_await WaitFor([&] { return vip.Level == before; }, 8, Format("VIP geri: seviye {0}", before));
}

// ---- settings: what is set is heard at once

static constexpr const char* Quieter = "müzik düzeyi 30";

Routine ZelkM3AutoTest::Settings()
{
    const auto window = UI::ZelkW5SettingsUi::Instance;
    // Without the newer window the same points are tried on the older one.
    if (!window)
        co_return co_await SettingsOfOld();
    const UI::ZelkUiSounds& sounds = *Ui().Sounds;
    // The counters only grow while the windows are used, so each check asks for more than the
    // number read here, not for a fixed total.
    const int32_t opens = sounds.Opens, closes = sounds.Closes;
    // Made before the volume changes, so that the line caused by the change is among those
    // counted.
    const LinesSince log(Audio::ZelkAudio::Instance->Log);
    // Ui().Settings is also the way into the newer window, which is why the check wants both
    // objects to be open.
    Ui().Settings->Toggle();
    co_await Seconds(0.5);
    Check(Ui().Settings->Open() && window->Open() && window->Tab == window->TabView && sounds.Opens > opens,
          Format("Ayarlar açıldı (W5): «Görüntü» sekmesi, açılış sesi {0}", sounds.Opens - opens));
    window->UserSet("a_MusicVolume", 30);
    co_await Seconds(0.3);
    // Two separate signs are wanted: the audio log shows that the sound took the value, and the
    // settings give it back. Nothing has been saved by then.
    Check(log.Count(Quieter) > 0 && Zelk::Settings::ZelkSettings::MusicVolume() == 30,
          "müzik 70 → 30 (canlı): ZelkAudio anında aldı");
    co_await Shot("ayarlar");
    Check(window->Sliders.size() > 5 && window->DropTexts.size() > 9,
          Format("Görüntü sekmesi {0} kaydırıcı, {1} liste", window->Sliders.size(), window->DropTexts.size()));
    // The default has to work at once as well. The 30 set above makes the return to 70 visible.
    window->ClickDefault();
    co_await Frames(1);
    Check(Zelk::Settings::ZelkSettings::MusicVolume() == 70,
          Format("Varsayılan → müzik {0} (hemen)", Zelk::Settings::ZelkSettings::MusicVolume()));
    // A real click on the window's own close button, and not a call of Toggle, so that the way a
    // player takes is tried.
    co_await Hands::Click(window->WindowRect()->MyNode().Find<UI::ZelkW5Window>()->CloseButton);
    co_await Seconds(0.5);
    Check(!Ui().Settings->Open() && sounds.Closes > closes,
          Format("X → kaydetmeden kapandı, kapanış sesi {0}", sounds.Closes - closes));
}

Routine ZelkM3AutoTest::SettingsOfOld()
{
    constexpr int32_t soundTab = 0, viewTab = 1;
    UI::ZelkSettingsUi& window = *Ui().Settings;
    const UI::ZelkUiSounds& sounds = *Ui().Sounds;
    const int32_t opens = sounds.Opens, closes = sounds.Closes;
    // Here too the log has to be taken before SetValue, or its line would be missed.
    const LinesSince log(Audio::ZelkAudio::Instance->Log);
    window.Toggle();
    co_await Frames(2);
    Check(window.Open() && window.RowCount() == 3 && sounds.Opens > opens,
          Format("Ayarlar açıldı: Ses sekmesi {0} satır, açılış sesi {1}", window.RowCount(), sounds.Opens - opens));
    window.SetValue("a_MusicVolume", 30);
    co_await Seconds(0.3);
    Check(log.Count(Quieter) > 0 && Zelk::Settings::ZelkSettings::MusicVolume() == 30,
          Format("müzik 70 → 30: ayar {0}, ZelkAudio anında aldı", Zelk::Settings::ZelkSettings::MusicVolume()));
    co_await Shot("ayarlar");
    window.ShowTab(viewTab);
    co_await Frames(1);
    Check(window.RowCount() > 9, Format("Görüntü sekmesi {0} satır", window.RowCount()));
    // The volume stands on the sound tab, so that tab is shown again before ResetTab.
    window.ShowTab(soundTab);
    window.ResetTab();
    co_await Frames(1);
    Check(Zelk::Settings::ZelkSettings::MusicVolume() == 70,
          Format("Varsayılan → müzik {0}", Zelk::Settings::ZelkSettings::MusicVolume()));
    // Discard also closes the window, so both its state and the closing sound are checked after
    // it.
    window.Discard();
    co_await Seconds(0.5);
    Check(!window.Open() && sounds.Closes > closes, Format("Vazgeç → kapandı, kapanış sesi {0}", sounds.Closes - closes));
}

// ---- titles

Routine ZelkM3AutoTest::Titles()
{
    constexpr int32_t title = 20;
    Zelk::Titles::ZelkTitles& module = *Modules().Title;
    UI::ZelkTitleUi& window = *Ui().Titles;
    // Granted only when the character lacks it, so the test can be repeated with the same
    // character.
    if (!module.Has(title)) {
        Chat(Format(".unvan ver {0}", title));
        co_await WaitFor([&] { return module.Has(title); }, 8, "unvan 20 verildi");
    }
    window.Toggle();
    // The module knowing the list isn't enough. The window must have made its rows too, as one of
    // them is clicked later.
    co_await WaitFor([&] { return module.ListKnown && window.Rows > 0; }, 8, "unvan listesi");
    co_await Seconds(0.5);
    Check(window.Open(), Format("unvan listesi: {0} satır, onur yuvası '{1}'", window.Rows, window.SlotText(0)));
    co_await Shot("unvan");
    // Takes off the worn title first. If title 20 were already in the slot, the wait after the
    // click would be met at once and prove nothing.
    if (module.Main() >= 1)
        for (const auto& button : window.Win->MyNode().All<Engine::Ui::Button>())
            if (button->MyNode().Name == "Gizle0")
                button->Press();
    co_await WaitFor([&] { return module.Main() < 1; }, 6, "Gizle → onur yuvası boş");
    const auto& titles = module.List();
    // The index in the module's list is used as the row to click, so the window has to show its
    // rows in that same order.
    const auto row = std::ranges::find(titles, title, &Zelk::Titles::TitleEntry::Id);
    if (row == titles.end())
        co_return Fail("unvan 20 listede yok");
    window.ClickRow(size_t(row - titles.begin()));
    co_await WaitFor([&] { return module.Main() == title; }, 6, "unvan 20 takıldı");
    co_await Frames(1);
    window.Redraw();
    // One character or none counts as an empty slot. A title's name is longer than that.
    Check(Base::Utf16Length(window.SlotText(0)) > 1, "satıra tık → onur yuvası '" + window.SlotText(0) + "'");
    window.Toggle();
}

Routine ZelkM3AutoTest::CheckMoneyAndName()
{
    Chat(".freemoney 1234567");
    co_await WaitFor([] { return Bag().FreeMoney == 1234567; }, 6, "1 234 567 bakır");
    co_await Frames(2);
    // Two digits each are split off for copper and silver: 1234567 gives 67 copper, 45 silver and
    // 123 gold.
    Check(Windows().MoneyText(true) == "123/45/67", "serbest para 1234567 → " + Windows().MoneyText(true));
    // The newer bag is compared only where it exists. Its three labels are joined so that the same
    // text can be expected from both bags.
    if (const auto* const newer = UI::ZelkW5Windows::Instance ? UI::ZelkW5Windows::Instance->Find<UI::ZelkW5BagWin>() : nullptr) {
        const UI::ZelkW5MoneyRow& row = *newer->FreeRow;
        const std::string shown = Base::Join({row.gold->ShownText(), row.silver->ShownText(), row.copper->ShownText()}, "/");
        Check(shown == "123/45/67", "W5 çantada serbest para " + shown);
    }
    // Filled on demand here, so that the name is compared with a current row.
    Windows().FillCharacterRows();
    Check(Windows().EquipNameText() == client->Self->displayName, "ekipman penceresi AD = '" + Windows().EquipNameText() + "'");
}

// ---- what is done with items

Engine::Ref<UI::ZelkItemCell> ZelkM3AutoTest::CellOf(int32_t item) const
{
    const ItemPtr stack = Bag().FirstInBag(item);
    return stack ? Windows().FindCell(stack->Panel, stack->X, stack->Y) : nullptr;
}

// What the click does depends on what is open: the same call wears the sword in Equip, sells it in
// Sell, stores the potion in MoveItem and uses it in Drink. The caller has to bring the right
// windows up first.
void ZelkM3AutoTest::RightClick(int32_t item)
{
    if (const auto cell = CellOf(item))
        cell->UseOrEquip();
    else
        Fail(Format("çantada {0} yok", item));
}

/// What was worn there comes into the bag.
Routine ZelkM3AutoTest::Equip()
{
    const int32_t position = Items::ZelkItemDb::Get(Sword)->DressPos;
    // Asks the bag at each call and keeps no item, because the slot empties and fills again during
    // this part. The slot's position is the X of the equipment panel, with Y 0.
    const auto worn = [=] { return Bag().At(Equipment, position, 0); };
    const auto cell = Windows().FindCell(Equipment, position, 0);
    // Counted before anything is taken off. With one sword worn and one in the bag this is 1, but
    // the bag holds 2 at the end, so the last wait asks for at least this many.
    const int32_t count = Bag().CountInBag(Sword);
    if (worn()) {
        cell->UseOrEquip();
        co_await WaitFor([&] { return !worn(); }, 10, "kılıç çıkarma");
    }
    RightClick(Sword);
    co_await WaitFor([&] { return worn() && worn()->ExcelId == Sword; }, 10, "kılıç kuşanma");
    co_await Frames(1);
    Windows().Redraw();
    Check(cell && cell->icon->Enabled() && worn() && cell->icon->Sprite() == worn()->Icon(),
          Format("ekipman yuvası {0} simgesi", position));
    co_await Shot("kusandi");
    cell->UseOrEquip();
    co_await WaitFor([&] { return !worn() && Bag().CountInBag(Sword) >= count; }, 10, "kılıç çantaya döndü");
}

Routine ZelkM3AutoTest::Shop()
{
    // Buy pays for the shop's first item, so the purse is filled beforehand when it holds 999 or
    // less.
    if (Bag().TotalMoney() <= 999) {
        Chat(".money 10000");
        co_await WaitFor([] { return Bag().TotalMoney() > 999; }, 10, ".money");
    }
    UI::ZelkShopUi& shop = *Ui().Shop;
    Chat(".shop 505");
    // An open window may still be empty. Buy takes the first row, so goods have to be shown as
    // well.
    co_await WaitFor([&] { return shop.Open() && shop.ShownGoods > 0; }, 10, "dükkân açıldı (ShopOpened)");
    Check(Windows().BagOpen(), Format("dükkân + çanta açık, {0} mal", shop.ShownGoods));
    co_await Buy();
    co_await Sell();
    Bag().CloseShop();
    co_await WaitFor([&] { return !shop.Open(); }, 5, "dükkân kapandı");
}

Routine ZelkM3AutoTest::Buy()
{
    UI::ZelkShopUi& shop = *Ui().Shop;
    const auto* const row = shop.RowAt(0);
    if (!row)
        co_return Fail("dükkânda mal yok");
    // Id, price and money are copied before the purchase, so the checks after it don't rest on the
    // row.
    const int32_t item = row->ItemId, count = Bag().CountInBag(item);
    const int64_t price = row->UnitPrice, money = Bag().TotalMoney();
    shop.Buy(row);
    // The answer's result isn't looked at, so a purchase that asks nothing goes on just the same.
    // Sell, on the other hand, insists on the question.
    UI::ZelkMsgBallUi::AnswerPending(true);
    // Waits only for less money, and leaves the exact sum to the check. A wrong price is thus
    // reported with both amounts: 10000 less a price of 250 must be 9750.
    co_await WaitFor([&] { return Bag().CountInBag(item) == count + 1 && Bag().TotalMoney() < money; }, 10, "satın alma");
    Check(Bag().TotalMoney() == money - price, Format("para {0} → {1} (birim {2})", money, Bag().TotalMoney(), price));
    co_await Shot("dukkan");
}

Routine ZelkM3AutoTest::Sell()
{
    const int64_t money = Bag().TotalMoney();
    const int32_t count = Bag().CountInBag(Sword);
    // Needs the shop to be open, as the same click put the sword on in Equip.
    RightClick(Sword);
    Check(UI::ZelkMsgBallUi::AnswerPending(true), "satış onayı (18534, D.54) açıldı ve Tamam");
    // No price is expected here, only one sword fewer and more money than before.
    co_await WaitFor([&] { return Bag().CountInBag(Sword) < count && Bag().TotalMoney() > money; }, 10, "sat: kılıç → para");
    Step(Format("sat: kılıç → para {0} → {1}", money, Bag().TotalMoney()));
}

Routine ZelkM3AutoTest::Drink()
{
    // OpenBag and not ToggleBag, because the bag may still be open from the earlier parts and a
    // toggle would close it.
    Windows().OpenBag();
    const int32_t count = Bag().CountInBag(Potion);
    RightClick(Potion);
    co_await WaitFor([=] { return Bag().CountInBag(Potion) < count; }, 10, "iksir kullanımı");
    // The wait accepts any fall in the count, while this wants exactly one potion gone, such as 5
    // → 4.
    Check(Bag().CountInBag(Potion) == count - 1, Format("iksir {0} → {1}", count, Bag().CountInBag(Potion)));
}

}
