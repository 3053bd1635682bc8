#include "Features/Forge/ZelkZtl.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Travel/ZelkFlight.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "SelfTests/Hands.h"
#include "SelfTests/NpcTalk.h"
#include "SelfTests/Quests/ZelkQuestPathTest.h"
#include "UI/Forge/ZelkW5ZtlUi.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Items::ItemPtr;
using Items::ZelkInventory;
using UI::ZelkW5ZtlUi;
using Ztl::ZelkZtl;
using Pages = UI::ZelkZtlUi;

namespace {

constexpr int32_t ForgeQuest = 20041;

/// By the steps of the quest.
struct Work {
    std::string_view Name, Tab, Button;
    int32_t Page, Panel, Main;
    int32_t Stone = 0, Stones = 0;    // how often one is put beside it
};
constexpr Work Works[] = {
    {"tanimlama", "Sekme_bn_func12", "Tanımla", Pages::TabCheckup, ZelkZtl::PanelCheckup, 320002},
    {"muhur", "Sekme_bn_func1", "Tek", Pages::TabCompound, ZelkZtl::PanelCompound, 330002, 424739, 1},
    {"yukseltme", "Sekme_bn_func2", "Geliştir", Pages::TabRefine, ZelkZtl::PanelUpdate, 290017, 423128, ZelkZtl::GemSlots},
    {"ayristirma", "Sekme_bn_func0", "Ayır", Pages::TabDecompose, ZelkZtl::PanelDecompose, 320002},
    {"kristal", "Sekme_bn_func6", "Birleştir", Ztl::ZelkZtlPages::Crystal, Ztl::ZelkZtlPages::CrystalPanel, 423128, 423128, 2},
};

}

bool ZelkQuestPathTest::AsksForWork(const Quests::ZelkQuest& quest)
{
    return quest.Id == ForgeQuest && quest.CurrentStep() < std::ssize(Works);
}

ItemPtr ZelkQuestPathTest::ToolFor(const Quests::ZelkQuest& quest)
{
    constexpr int32_t first = 610000, last = 610999;    // things that only quests know
    const std::string text = quest.CurrentStepText();
    for (const ItemPtr& item : ZelkInventory::Instance->Bag())
        if (item->ExcelId >= first && item->ExcelId <= last && text.find(item->Name()) != text.npos)
            return item;
    return nullptr;
}

/// By the key that the quest names, with the things that it has given.
Routine ZelkQuestPathTest::WorkAtForge(Quest quest)
{
    const Work& work = Works[size_t(quest->CurrentStep())];
    const std::string name(work.Name), before = StateOf(quest->Id);
    const auto window = ZelkW5ZtlUi::Instance;
    const auto inventory = ZelkInventory::Instance;
    const auto bag = client->ui->Items;
    const auto press = [&](std::string_view button) {
        return Hands::Click(Format("{0}/{1}", window->WindowRect()->MyNode().Name, button));
    };
    co_await Hands::Press(Engine::Key::V);
    co_await WaitFor([&] { return window->Open(); }, 2, "V → Kutsal Sandık");
    if (!window->Open())
        co_return;
    if (!bag->BagOpen())
        bag->ToggleBag();
    co_await Seconds(1);
    co_await press(work.Tab);
    co_await WaitFor([&] { return window->Tab() == work.Page; }, 2, "Kutsal Sandık sekmesi " + name);
    co_await Seconds(0.5);

    const ItemPtr main = inventory->FirstInBag(work.Main);
    if (!main)
        co_return Fail(name + ": eğitim eşyası çantada yok");
    const uint32_t erid = main->Erid;
    co_await RightClick(main);
    for (int32_t i = 0; i < work.Stones; i++)
        if (const ItemPtr stone = inventory->FirstInBag(work.Stone))
            co_await RightClick(stone);
        else
            Fail(Format("{0}: taş {1} çantada yok", name, work.Stone));
    Check(inventory->At(work.Panel, 0, 0) != nullptr, name + ": sağ tık eşyayı sandık yuvasına koydu");
    co_await Shot("sandik_" + name);
    co_await press(work.Button);
    co_await WaitFor([&] { return StateOf(quest->Id) != before; }, 8, name + " → görev ilerledi");
    co_await Seconds(1);
    co_await Hands::Press(Engine::Key::V);
    co_await WaitFor([&] { return !window->Open(); }, 2, "V → Kutsal Sandık kapandı");
    const auto isBack = [&] {
        const ItemPtr now = inventory->Find(erid);
        return !now || now->Panel == Items::ZelkPanels::Bag;
    };
    co_await WaitFor(isBack, 4, name + ": pencere kapanınca eşya çantada");
    bag->CloseAll();
}

Routine ZelkQuestPathTest::RightClick(ItemPtr item)
{
    const auto cell = client->ui->Items->FindCell(item->Panel, item->X, item->Y);
    if (!cell)
        co_return Fail(Format("'{0}' çanta penceresinde yok (panel {1})", item->Name(), item->Panel));
    co_await Hands::Click(cell->Rect(), Hands::RightButton);
    co_await Seconds(0.9);
}

Routine ZelkQuestPathTest::UseAt(Quest quest, ItemPtr item, Vec2 place)
{
    const std::string before = StateOf(quest->Id), name = item->Name();
    const auto bag = client->ui->Items;
    co_await GoTo(place);
    if (!bag->BagOpen())
        bag->ToggleBag();
    co_await Seconds(0.5);
    co_await RightClick(item);
    co_await WaitFor([&] { return StateOf(quest->Id) != before; }, 6, Format("eşya '{0}' kullanıldı, görev ilerledi", name));
    bag->CloseAll();
}

/// The groom lends his winged horse for a look at the village.
Routine ZelkQuestPathTest::FlyAround()
{
    constexpr uint32_t groom = 30601;
    const auto flight = Game::ZelkFlight::Instance;
    const int32_t ends = flight->EndFlySent;
    co_await NpcTalk::Choose(*this, {groom}, "uç");
    co_await WaitFor([&] { return flight->SelfFlying(); }, 10, "★ uçuş başladı");
    if (!flight->SelfFlying())
        co_return;
    const Vec2 from = Here();
    co_await Shot("ucus_1_kalkis");
    co_await Seconds(1);
    Check(OnScreen(ChestPoint(*client->Self)), "uçuş: kalkıştan 1 sn sonra oyuncu ekranda");
    co_await WaitFor([&] { return !flight->SelfFlying(); }, 60, "★ uçuş bitti");
    co_await Seconds(2);
    co_await Shot("ucus_2_inis");
    Check(flight->EndFlySent == ends + 1 && flight->LastEndIndex >= 0,
          Format("iniş noktası {0}, 4686 sayısı {1}", flight->LastEndIndex, flight->EndFlySent - ends));
    Check((Here() - from).Length() > 20, Format("uçuş başka yere götürdü ({0:0} m)", (Here() - from).Length()));
}

}
