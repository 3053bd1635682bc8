/*
 * Plays the quest steps that are done in the holy chest, with the keys and clicks of a player.
 * Stove does one of four works on a training item, and CrystalCompose merges three crystals. Both
 * open the window, choose the page, put things in by right click, press the button and compare the
 * quest's State with the one noted at the start. Where a key or tab doesn't respond, an issue is
 * noted and the code does it directly, so the run goes on. The page has to be chosen before
 * anything is put in.
 */
#include "SelfTests/Quests/ZelkQuestPathTest.h"
#include "Features/Forge/ZelkRepair.h"
#include "Features/Forge/ZelkZtl.h"
#include "Features/Forge/ZelkZtlCrystal.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/Hands.h"
#include "UI/Forge/ZelkW5ZtlUi.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Items::ItemPtr;
using Items::ZelkInventory;
namespace ZelkPanels = Items::ZelkPanels;
using UI::ZelkZtlUi;
using Ztl::ZelkZtl;
using Ztl::ZelkZtlCrystal;

namespace {

/// What the holy chest does to a thing. Its window draws the pages of an older one, and each has its own buttons.
struct Work {
    std::string_view Name;
    // Page is the tab to show, and Panel is where the inventory must list the thing once a right
    // click has put it in.
    int32_t Page, Panel;
    int32_t Stone, Stones;    // beside the thing
    std::string_view Tab, Button, OldButton;
};

// The op has to be one of the four names in the table, as the search result is used without a test
// for its end. The table is static, so the reference stays good after the return.
const Work& WorkOf(std::string_view op)
{
    using namespace Ztl::ZelkZtlPages;
    constexpr int32_t sealStone = 424816, crystal = 423152;
    static constexpr Work works[] = {
        {"ayristirma", Decompose, ZelkZtl::PanelDecompose, 0, 0, "Sekme_bn_func0", "Ayır", ""},
        {"tanimlama", Checkup, ZelkZtl::PanelCheckup, 0, 0, "Sekme_bn_func12", "Tanımla", "Tanımla"},
        {"muhur", Compound, ZelkZtl::PanelCompound, sealStone, 1, "Sekme_bn_func1", "Tek", "Dönüştür"},
        {"yukseltme", Refine, ZelkZtl::PanelUpdate, crystal, 3, "Sekme_bn_func2", "Geliştir", "Arıt"},
    };
    return *std::ranges::find(works, op, &Work::Name);
}

}

/// By the key that the quest names.
Routine ZelkQuestPathTest::OpenForge()
{
    const auto window = client->ui->Ztl;
    // V is pressed only while the window is closed. The wait is soft, so the test after it decides
    // whether Toggle has to open the window instead.
    if (!window->Open()) {
        co_await Key(Engine::Key::V);
        co_await WaitFor([&] { return window->Open(); }, 2, "V → Kutsal Sandık", Soft);
    }
    if (!window->Open()) {
        co_await Issue("kutsal_sandik", "V", "V tuşu Kutsal Sandık'ı açmadı (görev metni V diyor)");
        window->Toggle();
    }
    co_await Seconds(0.4);
}

Routine ZelkQuestPathTest::CloseForge()
{
    if (client->ui->Ztl->Open())
        client->ui->Ztl->Toggle();
    client->ui->Items->CloseAll();
    co_await Seconds(0.8);
}

/// The new window's button, or else the old one's.
Routine ZelkQuestPathTest::PressInForge(std::string name, Engine::Ref<Engine::Component> old, std::string what)
{
    const auto button = W5ZtlButton(name);
    // The suffix in the label lets the log tell which of the two windows was clicked.
    co_await (button ? Click(button, what + " [W5]") : Click(old, what));
}

Routine ZelkQuestPathTest::ShowForgePage(std::string name, int32_t page, std::string op)
{
    const auto window = client->ui->Ztl;
    co_await PressInForge(name, window->TabButton(page), "Kutsal Sandık sekmesi " + op);
    // The older window's Tab is the proof, whichever window's button was clicked. If it hasn't
    // changed within 2 s, ShowTab sets the page and the run goes on with the issue noted.
    co_await Await([&] { return window->Tab == page; }, 2);
    if (window->Tab != page) {
        co_await Issue("kutsal_sandik", op + "sekme", Format("{0}: W5 sekmesi açılmadı (sekme {1}) → kod yolu", op, window->Tab));
        window->ShowTab(page);
    }
    // Opened after the page is settled, because the right clicks that follow aim at cells of the
    // bag.
    client->ui->Items->OpenBag();
    co_await Seconds(0.5);
}

/// One of those that the quests give out for this, in the bag or on the body.
ItemPtr ZelkQuestPathTest::TrainingItem(std::string_view op)
{
    // The last id in Tutorial is the thing to be split, the ones before it serve the other works.
    // Comparing the two bools lets only that last id through for "ayristirma", and only the others
    // for the rest.
    const bool isToSplit = op == "ayristirma";
    for (const ItemPtr& item : ZelkInventory::Instance->All())
        if (std::ranges::find(Tutorial, item->ExcelId) != Tutorial.end() && (item->ExcelId == Tutorial.back()) == isToSplit
            && (item->Panel == ZelkPanels::Bag || item->IsEquipped()))
            return item;
    return nullptr;
}

Routine ZelkQuestPathTest::TakeOff(uint32_t erid)
{
    const auto inventory = ZelkInventory::Instance;
    const auto windows = client->ui->Items;
    if (!windows->EquipOpen())
        windows->ToggleEquip();
    co_await Seconds(0.5);
    co_await ClickCell(inventory->Find(erid)->Cell(), Hands::RightButton);
    co_await WaitFor(
        [&] {
            // Looked up by erid at each check, so that the panel read is the current one and an
            // item missing for a moment just means waiting on.
            const ItemPtr now = inventory->Find(erid);
            return now && now->Panel == ZelkPanels::Bag;
        },
        4, "eğitim eşyasını çıkar", Soft);
    // The window is open at this point whether or not it was before, so one more toggle closes it.
    windows->ToggleEquip();
}

/// With the thing that the quest has given, in the forge's own window.
Routine ZelkQuestPathTest::Stove(Quest m, std::string op)
{
    const Work& work = WorkOf(op);
    // Noted before the window opens, as both the wait for progress and the final verdict compare
    // with it.
    const std::string before = State(m->Id), kind = "kutsal_sandik";
    const auto window = client->ui->Ztl;
    const auto inventory = ZelkInventory::Instance;
    co_await OpenForge();
    if (UI::ZelkW5ZtlUi::Instance && UI::ZelkW5ZtlUi::Instance->Open())
        Step("Kutsal Sandık: W5 penceresi açık → W5 sekme/düğmeleri");
    co_await ShowForgePage(std::string(work.Tab), work.Page, op);

    const ItemPtr main = TrainingItem(op);
    if (!main) {
        std::vector<int32_t> carried;
        for (const ItemPtr& item : inventory->Bag())
            carried.push_back(item->ExcelId);
        co_return co_await Issue(
            kind, op + "esya",
            Format("{0}: eğitim eşyası ({1}) çantada yok — çanta: {2}", op, List(Tutorial, "/"), List(carried, ", ")));
    }
    // From here on only the erid is carried along. Each later step finds the item by it again and
    // copes with its being gone, which a thing that is split may well be.
    const uint32_t erid = main->Erid;
    if (main->IsEquipped())
        co_await TakeOff(erid);
    if (const ItemPtr thing = inventory->Find(erid))
        co_await ClickCell(thing->Cell(), Hands::RightButton);
    // A click that landed but did nothing shows here: the item has to be in the panel of its work,
    // so for "muhur" in PanelCompound. The work is tried all the same, and the window's last
    // result goes into the issue.
    if (const ItemPtr now = inventory->Find(erid); !now || now->Panel != work.Panel)
        co_await Issue(kind, op + "koy",
                       Format("{0}: sağ tık eğitim eşyasını sandık yuvasına koymadı (panel {1}, beklenen {2}) — '{3}'", op,
                              now ? std::to_string(now->Panel) : "", work.Panel, window->LastResult));
    // One round for "muhur", three for "yukseltme", none for the other two. The bag is asked anew
    // each round, and the first stone that is lacking ends the loop but not the work.
    for (int32_t i = 0; i < work.Stones; i++) {
        const ItemPtr stone = inventory->FirstInBag(work.Stone);
        if (!stone) {
            co_await Issue(kind, op + "tas", Format("{0}: taş {1} çantada yok", op, work.Stone));
            break;
        }
        co_await ClickCell(stone->Cell(), Hands::RightButton);
    }
    window->Redraw();
    co_await Shot("p29_sandik_" + op + ".png");
    Step("Kutsal Sandık '" + op + "': önizleme \"" + Short(window->PreviewText(), 200) + "\"");

    // The new window's button is missed only if that window exists at all; either way PressInForge
    // falls back to the old one.
    if (UI::ZelkW5ZtlUi::Instance && !W5ZtlButton(work.Button))
        co_await Issue(kind, op + "w5dugme", op + ": W5 işlem düğmesi bulunamadı");
    // Only the work without an OldButton, "ayristirma", uses the window's own decompose button.
    const Engine::Ref<Engine::Component> old =
        work.OldButton.empty() ? window->DecomposeButton : window->PageButton(work.OldButton);
    co_await PressInForge(std::string(work.Button), old, "Kutsal Sandık işlem düğmesi (" + op + ")");
    // State holds the value, the flags and the counters of the quest, so a change in one of them
    // counts as progress.
    co_await WaitFor([&] { return State(m->Id) != before; }, 8, op + " → görev ilerledi", Soft);
    co_await Seconds(1);    // the result may come behind it
    auto* const forge = ZelkZtlUi::RefMod();
    auto* const repair = ZelkZtlUi::RepairMod();
    Step(Format("Kutsal Sandık '{0}' sonucu: '{1}' → {2}; tanımlama {3}, ayrıştırma {4}", op, window->LastResult, State(m->Id),
                repair && repair->LastIdentify ? repair->LastIdentify->Text : "", forge ? forge->LastDecomposeCode : -1));
    if (State(m->Id) == before)
        co_await Issue(kind, op + "sonuc",
                       Format("{0}: işlem düğmesine basıldı, görev ilerlemedi (sonuç '{1}')", op, window->LastResult));
    co_await Shot("p29_sandik_" + op + "_sonuc.png");
    // The products of a split are taken into the bag before the window closes; the other works
    // have nothing to collect here.
    if (op == "ayristirma")
        co_await PressInForge("Geri", window->PageButton("Çantaya al"), "ayrıştırma ürünlerini çantaya al");
    co_await Seconds(0.5);
    co_await CloseForge();
    // An item that no longer exists is no issue. One that still does has to be back in the bag,
    // where a later work can find it.
    if (const ItemPtr now = inventory->Find(erid); now && now->Panel != ZelkPanels::Bag)
        co_await Issue(kind, op + "geri", Format("{0}: pencere kapanınca eşya çantaya dönmedi (panel {1})", op, now->Panel));
}

/// Three become one.
Routine ZelkQuestPathTest::CrystalCompose(Quest m, int32_t stone)
{
    constexpr int32_t materials = 3;
    const std::string before = State(m->Id);
    const auto window = client->ui->Ztl;
    auto* const crystals = ZelkZtlUi::CryMod();
    co_await OpenForge();
    co_await ShowForgePage("Sekme_bn_func6", Ztl::ZelkZtlPages::Crystal, "Kristal");
    // The click is needed only while the page is in the other mode. If it doesn't help or there is
    // no button, the mode is set by code below, or the crystals would go in for the wrong work.
    if (const auto mode = window->PageButton("Birleştirme"); mode && window->CrystalUpMode)
        co_await Click(mode, "Kristal: Birleştirme kipi");
    if (window->CrystalUpMode)
        window->SetCrystalMode(false);

    // The index counts the stones put in and also names the cell that the next one should fill, so
    // the first stone is awaited in cell 0. With two stones in the bag, the third round reports
    // "2/3" and stops.
    for (int32_t i = 0; i < materials; i++) {
        const ItemPtr next = ZelkInventory::Instance->FirstInBag(stone);
        if (!next) {
            co_await Issue("kristal", "tas", Format("玄晶合成: taş {0} çantada yok ({1}/3 konuldu)", stone, i));
            break;
        }
        co_await ClickCell(next->Cell(), Hands::RightButton);
        // Waiting for the cell keeps the next round from asking the bag while this click is still
        // taking effect. Without the crystal module there is nothing to watch, and the condition
        // holds at once.
        co_await WaitFor([&] { return !crystals || crystals->Cell(i); }, 3, Format("kristal hücresi {0}", i), Soft);
    }
    window->Redraw();
    co_await Shot("p36_kristal.png");
    std::vector<int32_t> cells;
    // Empty cells are listed as -1, so a stone that didn't arrive shows by its place in the log.
    for (int32_t i = 0; crystals && i < ZelkZtlCrystal::Cells; i++)
        cells.push_back(crystals->Cell(i) ? crystals->Cell(i)->ExcelId : -1);
    Step(Format("Kristal birleştirme: hücreler [{0}], önizleme \"{1}\"", crystals ? List(cells, ",") : "?",
                Short(window->PreviewText(), 200)));

    co_await PressInForge("Birleştir", window->PageButton("Birleştir"), "Kristal: Birleştir");
    co_await WaitFor([&] { return State(m->Id) != before; }, 8, "玄晶合成 → görev ilerledi", Soft);
    co_await Seconds(1);
    // Read after the extra second and before the product is moved to the bag below.
    const ItemPtr product = crystals ? crystals->ProductItem() : nullptr;
    Step(Format("玄晶合成 sonucu: '{0}' (ürün {1}) → {2}", window->LastResult, product ? std::to_string(product->ExcelId) : "",
                State(m->Id)));
    if (State(m->Id) == before)
        co_await Issue("kristal", "sonuc",
                       "玄晶合成: Birleştir'e basıldı, görev ilerlemedi (sonuç '" + window->LastResult + "')");
    co_await Shot("p36_kristal_sonuc.png");
    if (const auto back = window->PageButton("Çantaya al"))
        co_await Click(back, "Kristal: Çantaya al");
    co_await Seconds(0.6);
    co_await CloseForge();
}

}
