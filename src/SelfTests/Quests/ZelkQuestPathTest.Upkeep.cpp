#include "Features/Combat/ZelkCombat.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Skills/ZelkSkillBar.h"
#include "Features/Skills/ZelkSkills.h"
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/Gameplay/LearnSkill.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Quests/ZelkQuestPathTest.h"
#include "UI/Character/ZelkSkillUi.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Items::ItemPtr;
using Items::ZelkInventory;
using UI::ZelkCursorItem;

/// What a step without a place asks for.
Routine ZelkQuestPathTest::Prepare(Quest m)
{
    const std::string before = State(m->Id);
    const auto hasMoved = [&] { return State(m->Id) != before; };
    co_await CursorCheck();
    co_await WearGear();
    co_await Await(hasMoved, 4);
    if (hasMoved())
        co_return;
    co_await LearnSkills();
    co_await WaitFor(hasMoved, 4, "öğrenince ilerleme");
}

Routine ZelkQuestPathTest::ClickCell(Items::ZelkCell place, int button)
{
    const auto cell = client->ui->Items->FindCell(place.Panel, place.X, place.Y);
    if (!cell)
        co_return Fail(Format("çanta hücresi yok: ({0}, {1}, {2})", place.Panel, place.X, place.Y));
    co_await Hands::Click(cell->Rect(), button);
    co_await Seconds(0.9);
}

/// By hand: up, onto the body, up again, and back into the bag.
Routine ZelkQuestPathTest::CursorCheck()
{
    const auto inventory = ZelkInventory::Instance;
    const auto windows = client->ui->Items;
    std::string why;
    const auto isWearable = [&](const ItemPtr& item) {
        const auto* const def = item->Def();
        return def && def->IsEquipment() && !inventory->Equipped(def->DressPos) && inventory->CanWearAt(item, def->DressPos, why);
    };
    const auto bag = inventory->Bag();
    const auto found = std::ranges::find_if(bag, isWearable);
    if (found == bag.end())
        co_return Step("imleç: çantada eşya yok");
    if (!windows->BagOpen())
        windows->ToggleBag();
    if (!windows->EquipOpen())
        windows->ToggleEquip();
    co_await Seconds(0.5);

    const ItemPtr item = *found;
    const uint32_t erid = item->Erid;
    const Items::ZelkCell home = item->Cell(), body{Items::ZelkPanels::Equipment, item->Def()->DressPos, 0};
    const auto liesAt = [&](const Items::ZelkCell& place) {
        const ItemPtr now = inventory->At(place.Panel, place.X, place.Y);
        return !ZelkCursorItem::Carrying() && now && now->Erid == erid;
    };
    co_await ClickCell(home, Hands::LeftButton);
    co_await WaitFor([] { return ZelkCursorItem::Carrying(); }, 4, "imleç: '" + item->Name() + "' sol tıkla alındı");
    Step(Format("imleç: alındı '{0}' (eski yer ({1}, {2}, {3}))", item->Name(), home.Panel, home.X, home.Y));
    co_await Shot("p52_imlec_1_alindi.png");
    co_await ClickCell(body, Hands::LeftButton);
    co_await WaitFor([&] { return liesAt(body); }, 4, "imleç: '" + item->Name() + "' ekipman yuvasına kondu");
    co_await Shot("p52_imlec_2_giyildi.png");
    co_await ClickCell(body, Hands::LeftButton);
    co_await WaitFor([] { return ZelkCursorItem::Carrying(); }, 4, "imleç: ekipmandan geri alındı");
    if (const auto free = inventory->FreeBagCell()) {
        co_await ClickCell(*free, Hands::LeftButton);
        co_await WaitFor([&] { return liesAt(*free); }, 4, "imleç: boş çanta hücresine kondu");
    }
    Step(
        Format("imleç sonuç: taşınan {0}, son neden '{1}'", ZelkCursorItem::Carrying() ? "VAR" : "yok", ZelkCursorItem::LastWhy));
    co_await Shot("p52_imlec_3_son.png");
    windows->CloseAll();
}

/// A right click puts on what lies in the bag.
Routine ZelkQuestPathTest::WearGear()
{
    const auto inventory = ZelkInventory::Instance;
    const auto windows = client->ui->Items;
    co_await Hands::Press(Engine::Key::B);
    co_await Await([windows] { return windows->BagOpen(); }, 2);
    if (!windows->BagOpen()) {
        co_await Issue("pencere", "B", "B tuşu çantayı açmadı");
        windows->ToggleBag();
    }
    co_await Seconds(0.5);
    for (const ItemPtr& item : inventory->Bag()) {
        const auto* const def = item->Def();
        std::string why;
        if (!def || !def->IsEquipment() || inventory->Equipped(def->DressPos) || !inventory->CanWearAt(item, def->DressPos, why))
            continue;
        const uint32_t erid = item->Erid;
        const auto isWorn = [&] {
            const ItemPtr now = inventory->Find(erid);
            return now && now->IsEquipped();
        };
        co_await ClickCell(item->Cell(), Hands::RightButton);
        co_await Await(isWorn, 4);
        Step(Format("ekipman {0}: '{1}' ({2}) → {3}", isWorn() ? "giyildi" : "GİYİLEMEDİ", item->Name(), item->ExcelId,
                    Items::ZelkDressPos::Name(def->DressPos)));
        if (!isWorn())
            co_await Issue("ekipman", std::to_string(item->ExcelId),
                           Format("'{0}' ({1}) sağ tıkla giyilemedi", item->Name(), item->ExcelId));
    }
    co_await Shot(Format("p29_ekipman_sv{0}.png", client->combat->Level));
    windows->CloseAll();
}

/// The easiest one, which then lies on the bar.
Routine ZelkQuestPathTest::LearnSkills()
{
    const auto skills = Skills::ZelkSkills::Instance;
    const auto window = client->ui->Skills;
    Skills::ZelkSkillSlot* easiest = nullptr;
    for (Skills::ZelkSkillSlot* const slot : skills->ListedSlots())
        if (const auto* const next = slot->Learned() ? nullptr : slot->NextLevel();
            next && (!easiest || next->requiredCharLevel < easiest->NextLevel()->requiredCharLevel))
            easiest = slot;
    if (!easiest)
        co_return Fail("öğrenilecek beceri yok");
    co_await Hands::Press(Engine::Key::K);
    co_await Await([window] { return window->Open(); }, 2);
    if (!window->Open())
        co_await Issue("pencere", "K", "K tuşu beceri penceresini açmadı");
    co_await LearnSkill(this, easiest->Index);
    Step(Format("beceri {0}: yuva {1} '{2}' (sv {3})", easiest->Learned() ? "öğrenildi" : "öğrenilemedi", easiest->Index,
                easiest->Name(), easiest->Level));
    co_await Seconds(0.5);
    co_await Shot(Format("p29_beceri_sv{0}.png", client->combat->Level));
    if (window->Open())
        window->Toggle();

    const auto bar = Skills::ZelkSkillBar::Instance;
    int32_t learned = 0, onBar = 0;
    for (const auto* const slot : skills->LearnedSlots())
        learned += !slot->IsNormalAttack();
    for (int32_t i = 0; i < int32_t(Skills::ZelkSkillBar::Count); i++)
        onBar += bar->SkillAt(i) && bar->SkillAt(i)->Learned() && !bar->SkillAt(i)->IsNormalAttack();
    Step(Format("kısayol çubuğu: {0}/{1} öğrenilen beceri çubukta", onBar, learned));
    if (onBar < std::min(learned, 8))
        co_await Issue("kisayol", Format("cubuk{0}", learned),
                       Format("öğrenilen beceriler kısayol çubuğuna konmadı ({0}/{1})", onBar, learned));
}

/// Throws away what the quest doesn't need: materials first, then gear that he has outgrown.
Routine ZelkQuestPathTest::EnsureBagSpace(int32_t need)
{
    constexpr size_t most = 8;
    const auto inventory = ZelkInventory::Instance;
    const int32_t before = inventory->FreeBagCells();
    if (!inventory->BagLoaded() || before >= need)
        co_return;
    const Quest m = ActiveMain();
    const std::string wanted = m ? m->CurrentStepText() + " " + m->Name() : "";
    Items::ItemList waste = inventory->Bag();
    const auto isMaterial = [](const ItemPtr& item) { return item->Def()->TableType == Items::ItemTableType::Stuff; };
    std::erase_if(waste, [&](const ItemPtr& item) {
        const auto* const def = item->Def();
        return !def || !def->CanDrop() || Base::Contains(wanted, item->Name())
               || !(isMaterial(item) || (def->IsEquipment() && def->NeedLevel <= client->combat->Level));
    });
    std::ranges::stable_partition(waste, isMaterial);
    std::vector<std::string> thrown;
    for (const ItemPtr& item : waste) {
        if (inventory->FreeBagCells() >= need || thrown.size() == most)
            break;
        const uint32_t erid = item->Erid;
        const std::string line = item->ToString();
        std::string why;
        if (!inventory->Drop(item, why)) {
            Warn("çanta: '" + item->Name() + "' atılamadı (" + why + ")");
            continue;
        }
        co_await WaitFor([&] { return !inventory->Find(erid); }, 4, "'" + item->Name() + "' atıldı");
        thrown.push_back(line);
    }
    Step(Format("çanta: boş hücre {0} → {1} (gerek {2}); atılan: [{3}]", before, inventory->FreeBagCells(), need,
                Base::Join(thrown, ", ")));
    if (inventory->FreeBagCells() < need)
        co_await Issue("canta_dolu", m ? std::to_string(m->Id) : "-",
                       Format("çantada {0} boş hücre kaldı (gerek {1}); atılabilir eşya yok", inventory->FreeBagCells(), need));
}

}
