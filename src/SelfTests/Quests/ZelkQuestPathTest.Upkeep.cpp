/*
 * Keeps the character fit for the next quest step: learns skills, puts on better gear and makes
 * room in the bag. KeepFit is the entry and remembers the level and the number of finished quests,
 * so that the costly parts run only when one of them has changed, while bag space is looked at
 * each time. The work is done through the windows with keys and clicks; where a key fails to open
 * its window, that is reported and the window is opened by code. As things may move or vanish
 * after a click, their ids are kept and looked up again. CursorCheck stands apart and runs only
 * when its argument is given.
 */
#include "SelfTests/Quests/ZelkQuestPathTest.h"
#include "Engine/Core/Application.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Skills/ZelkSkillBar.h"
#include "Features/Skills/ZelkSkills.h"
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/Hands.h"
#include "UI/Character/ZelkSkillUi.h"
#include "UI/Forge/ZelkZtlUi.h"
#include "UI/Hud/ZelkMainHud.h"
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

/// Before each step: new skills with a new level, and what a quest has paid.
Routine ZelkQuestPathTest::KeepFit()
{
    constexpr int32_t cells = 4;
    const int32_t level = client->combat->Level;
    const int64_t done = std::ssize(_completed);
    // std::exchange stores the new value and returns the old one, so one line both compares and
    // remembers. Prepare checks the gear too, hence the `else`. If level and quest count change
    // together, the count is stored only at the next call, which then looks at the gear once more.
    if (std::exchange(_preparedAt, level) != level)
        co_await Prepare();
    else if (std::exchange(_gearCheckedAt, done) != done)
        co_await WearGear();
    co_await EnsureBagSpace(cells);
}

Routine ZelkQuestPathTest::Prepare()
{
    co_await LearnSkills();
    co_await WearGear();
}

Routine ZelkQuestPathTest::ClickCell(Items::ZelkCell place, int button)
{
    // The window that shows the cell must already be open. The cell is searched anew for each
    // click, so no pointer to it is kept across the pauses.
    const auto cell = client->ui->Items->FindCell(place.Panel, place.X, place.Y);
    if (!cell)
        co_return Fail(Format("çanta hücresi yok: ({0}, {1}, {2})", place.Panel, place.X, place.Y));
    co_await Hands::Click(cell->Rect(), button);
    // The pause gives the click time to take effect before a caller clicks again.
    co_await Seconds(0.9);
}

/// By hand: up, onto the body if it can be worn, up again, and back into the bag.
Routine ZelkQuestPathTest::CursorCheck()
{
    if (!Engine::Application::HasArgument("-zelkImlec"))
        co_return;
    const auto inventory = ZelkInventory::Instance;
    const auto windows = client->ui->Items;
    const auto isWearable = [&](const ItemPtr& item) {
        std::string why;
        const auto* const def = item->Def();
        // The place on the body must be empty, so that putting the item on swaps nothing and the
        // next click there lifts the same item. `why` is needed for the call but not read.
        return def && def->IsEquipment() && !inventory->Equipped(def->DressPos)
               && Taken(inventory->CanWearAt(item, def->DressPos), why);
    };
    constexpr int32_t sword = 150001;
    if (inventory->Bag().empty())    // as a beginner's is
        co_await EnsureItem(sword);
    // Read again after EnsureItem, which may just have added the first item.
    const auto bag = inventory->Bag();
    const auto found = std::ranges::find_if(bag, isWearable);
    if (bag.empty())
        co_return Warn("imleç: çantada eşya yok");
    windows->OpenBag();
    co_await Seconds(0.5);

    // If nothing can be worn, the first item of the bag is still lifted and laid down, and only
    // the part on the body is left out.
    const ItemPtr item = found == bag.end() ? bag.front() : *found;
    const uint32_t erid = item->Erid;
    const std::string name = item->Name();
    const Items::ZelkCell home = item->Cell();
    const auto isCarried = [] { return ZelkCursorItem::Carrying(); };
    const auto liesIn = [&](int32_t panel) {
        const ItemPtr now = inventory->Find(erid);
        // Both are asked, the empty cursor and the new panel, because either alone could be true
        // while the move is only half done.
        return !isCarried() && now && now->Panel == panel;
    };
    co_await ClickCell(home, Hands::LeftButton);
    co_await WaitFor(isCarried, 4, "imleç: '" + name + "' sol tıkla alındı");
    Step(Format("imleç: alındı '{0}' (eski yer ({1}, {2}, {3}))", name, home.Panel, home.X, home.Y));
    co_await Shot("p52_imlec_1_alindi.png");
    if (found != bag.end()) {
        // On the body the dress position serves as X, and Y is 0.
        const Items::ZelkCell body{Items::ZelkPanels::Equipment, item->Def()->DressPos, 0};
        // Toggle would close a window that is already open, so the state is asked first.
        if (!windows->EquipOpen())
            windows->ToggleEquip();
        co_await Seconds(0.5);
        co_await ClickCell(body, Hands::LeftButton);
        co_await WaitFor([&] { return liesIn(body.Panel); }, 4, "imleç: '" + name + "' ekipman yuvasına kondu");
        co_await Shot("p52_imlec_2_giyildi.png");
        co_await ClickCell(body, Hands::LeftButton);
        co_await WaitFor(isCarried, 4, "imleç: ekipmandan geri alındı");
    }
    // A free cell is sought only while something is on the cursor. Otherwise the click would lift
    // or touch something new. The cell needn't be the one the item came from.
    if (const auto free = isCarried() ? inventory->FreeBagCell() : std::nullopt) {
        co_await ClickCell(*free, Hands::LeftButton);
        co_await WaitFor([&] { return liesIn(Items::ZelkPanels::Bag); }, 4, "imleç: boş çanta hücresine kondu");
    }
    const ItemPtr now = inventory->Find(erid);
    Step(Format("imleç sonuç: alma {0}, koyma {1}, taşınan {2}, son neden '{3}', eşya {4}", ZelkCursorItem::Takes,
                ZelkCursorItem::Puts, isCarried() ? "VAR" : "yok", ZelkCursorItem::LastWhy, now ? now->ToString() : ""));
    co_await Shot("p52_imlec_3_son.png");
    windows->CloseAll();
}

/// What is better than what he wears: one thing for each place, and nothing that a quest teaches with.
Items::ItemList ZelkQuestPathTest::BetterGear()
{
    const auto inventory = ZelkInventory::Instance;
    std::set<int32_t> places;
    Items::ItemList better = inventory->Bag();
    std::erase_if(better, [&](const ItemPtr& item) {
        std::string why;
        const auto* const def = item->Def();
        if (!def || !def->IsEquipment() || std::ranges::find(Tutorial, item->ExcelId) != Tutorial.end()
            || !Taken(inventory->CanWearAt(item, def->DressPos), why))
            return true;
        const ItemPtr worn = inventory->Equipped(def->DressPos);
        // The needed level is the only measure, and it must be higher: over a worn piece of level
        // 10, one of 10 is not better but one of 15 is. An empty place counts as worse than
        // anything, and a worn item without a definition as level 0.
        const bool isBetter = !worn || (worn->Def() ? worn->Def()->NeedLevel : 0) < def->NeedLevel;
        // The place is claimed only by an item that is better, as `||` stops before the insert
        // otherwise. The first one in bag order gets it; later ones for the same place wait for
        // another check.
        return !isBetter || !places.insert(def->DressPos).second;
    });
    return better;
}

/// A right click puts it on, unless a window is open that takes it for something else.
Routine ZelkQuestPathTest::WearGear()
{
    const auto inventory = ZelkInventory::Instance;
    const auto windows = client->ui->Items;
    // Worked out before anything is closed or opened, so that a check with nothing to wear leaves
    // the screen as it is.
    const Items::ItemList better = BetterGear();
    if (better.empty())
        co_return;
    co_await CloseNpcPanels("ekipman öncesi");
    co_await AwaitFilmsEnd();
    // With a shop open, a right click in the bag sells the item instead of putting it on. So the
    // shop must be closed before the first click.
    if (inventory->Shop) {
        co_await Issue(
            "dukkan_acik", "giy",
            Format("giyinmeden önce NPC dükkânı hâlâ açık (grup {0}) — çantada sağ tık satış yapar", inventory->Shop->Group));
        inventory->CloseShop();
        co_await Seconds(0.5);
    }
    // Here a right click would put the item into the chest. Toggle closes it, as it is known to be
    // open.
    if (client->ui->Ztl->Open()) {
        Step("giyinmeden önce açık Kutsal Sandık kapatılıyor (sağ tık sandığa koyardı)");
        client->ui->Ztl->Toggle();
        co_await Seconds(0.5);
    }
    // The key is pressed only if the bag is closed, since an open one needs no key. The state is
    // asked again afterwards because the wait may end without success.
    if (!windows->BagOpen()) {
        co_await Key(Engine::Key::B);
        co_await WaitFor([windows] { return windows->BagOpen(); }, 2, "B → çanta", Soft);
    }
    if (!windows->BagOpen()) {
        co_await Issue("pencere", "B", "B tuşu çantayı açmadı");
        windows->ToggleBag();
    }
    co_await Seconds(0.5);
    for (const ItemPtr& item : better) {
        // Copied before the click, so that `isWorn` can find the item again wherever it has gone.
        const uint32_t erid = item->Erid;
        const std::string name = item->Name();
        const int32_t place = item->Def()->DressPos;
        const auto isWorn = [&] {
            const ItemPtr now = inventory->Find(erid);
            return now && now->IsEquipped();
        };
        co_await ClickCell(item->Cell(), Hands::RightButton);
        co_await WaitFor(isWorn, 4, "giy '" + name + "'", Soft);
        Step(Format("ekipman {0}: '{1}' ({2}) → {3}", isWorn() ? "giyildi" : "GİYİLEMEDİ", name, item->ExcelId,
                    Items::ZelkDressPos::Name(place)));
        // One piece that can't be put on is reported, and the others still get their turn.
        if (!isWorn())
            co_await Issue("ekipman", std::to_string(item->ExcelId),
                           Format("'{0}' ({1}) sağ tıkla giyilemedi", name, item->ExcelId));
    }
    co_await Shot(Format("p29_ekipman_sv{0}.png", client->combat->Level));
    windows->CloseAll();
}

/// The first level of all that his own level and purse allow. What couldn't be learnt once isn't tried again.
Routine ZelkQuestPathTest::LearnSkills()
{
    const auto skills = Skills::ZelkSkills::Instance;
    const auto window = client->ui->Skills;
    // Until the list has come, the slots say nothing about what can be learnt.
    if (!skills->ListReceived)
        co_return;
    std::vector<Skills::ZelkSkillSlot*> open = skills->ListedSlots();
    std::erase_if(open, [this](const Skills::ZelkSkillSlot* slot) {
        const auto* const next = slot->NextLevel();
        // Without a row the value is -1, which never wins in the `max` below, so the next level's
        // own demand decides.
        const int32_t listed = slot->Row ? slot->Row->needLevel : -1;
        // A level of 0 or more means already learnt, so only skills without any level stay. The
        // stricter of the two level demands counts: 5 and 8 at level 6 drop the skill, as 8 is
        // more than 6.
        return slot->IsNormalAttack() || slot->Level >= 0 || !next || _learnFailed.contains(slot->Index)
               || std::max(next->requiredCharLevel, listed) > client->combat->Level
               || next->studyExp > client->combat->ExpInLevel() || next->studyMoney > ZelkInventory::Instance->TotalMoney();
    });
    if (open.empty())
        co_return;
    co_await Key(Engine::Key::K);
    co_await WaitFor([window] { return window->Open(); }, 2, "K → beceri penceresi", Soft);
    if (!window->Open()) {
        co_await Issue("pencere", "K", "K tuşu beceri penceresini açmadı");
        window->Toggle();
    }
    for (Skills::ZelkSkillSlot* const slot : open)
        co_await LearnSlot(*slot);
    co_await Seconds(0.5);
    co_await Shot(Format("p29_beceri_sv{0}.png", client->combat->Level));
    if (window->Open())
        window->Toggle();
    // The bar is looked at only after something was tried, since LearnSkills returns before this
    // when the list is empty.
    co_await CheckBar();
}

Routine ZelkQuestPathTest::LearnSlot(const Skills::ZelkSkillSlot& slot)
{
    const auto skills = Skills::ZelkSkills::Instance;
    // Dereferenced without a test: the caller must pass only slots that have a next level, as the
    // filter in LearnSkills ensures.
    const auto& next = *slot.NextLevel();
    const int32_t before = skills->LearnsOk;
    client->ui->Skills->Select(slot.Index);
    // One frame between the two, so that the window has taken in the selection before the learning
    // is asked for.
    co_await Engine::NextFrame();
    client->ui->Skills->LearnSelected();
    co_await WaitFor([&] { return skills->LearnsOk > before; }, 4, "beceri öğren '" + slot.Name() + "'", Soft);
    // Success is a counter that has gone up, not a state of the window. A slot that fails is
    // noted, and the filter in LearnSkills skips it from then on.
    const bool isLearnt = skills->LearnsOk > before;
    if (!isLearnt)
        _learnFailed.insert(slot.Index);
    Step(Format("beceri {0}: yuva {1} '{2}' (sv {3}, gereken sv {4}, para {5}, TP {6})", isLearnt ? "öğrenildi" : "öğrenilemedi",
                slot.Index, slot.Name(), slot.Level, next.requiredCharLevel, next.studyMoney, next.studyExp));
}

/// What is learnt lies ready for the hand.
Routine ZelkQuestPathTest::CheckBar()
{
    const auto bar = Skills::ZelkSkillBar::Instance;
    // The first two places are not counted as free: they are left out of the icon count and of the
    // number expected on the bar.
    constexpr int32_t firstFree = 2, count = int32_t(Skills::ZelkSkillBar::Count);
    int32_t learned = 0, onBar = 0, icons = 0;
    for (const auto* const slot : Skills::ZelkSkills::Instance->LearnedSlots())
        learned += !slot->IsNormalAttack();
    if (learned == 0)
        co_return;
    for (int32_t i = 0; i < count; i++) {
        // Goes over the whole bar, so a learnt skill in one of the first two places counts as
        // well. The normal attack doesn't, just as it doesn't in `learned`.
        onBar += bar->SkillAt(i) && bar->SkillAt(i)->Learned() && !bar->SkillAt(i)->IsNormalAttack();
        icons += i >= firstFree && client->ui->MainHud->QuickIcon(i);
    }
    Step(Format("kısayol çubuğu: {0}/{1} öğrenilen beceri çubukta, HUD simgesi {2}", onBar, learned, icons));
    // No more can be asked for than there is room: on a bar of 10 places, 12 learnt skills would
    // need 8 on it, and 3 would need 3.
    if (onBar < std::min(learned, count - firstFree))
        co_await Issue("kisayol", Format("cubuk{0}", learned),
                       Format("öğrenilen beceriler kısayol çubuğuna konmadı ({0}/{1})", onBar, learned));
    else if (icons == 0)
        co_await Issue("kisayol", "simge", "kısayol çubuğunda beceri var ama HUD'da simge görünmüyor");
}

/// Throws away what the quest doesn't need: materials first, then gear that he has outgrown.
Routine ZelkQuestPathTest::EnsureBagSpace(int32_t need)
{
    constexpr size_t most = 8;
    const auto inventory = ZelkInventory::Instance;
    const int32_t before = inventory->FreeBagCells();
    // Before the bag has loaded, its count of free cells means nothing, and things would be thrown
    // away for no reason.
    if (!inventory->BagLoaded() || before >= need)
        co_return;
    const Quest m = ActiveMain();
    // Items whose name appears in the step or the title of the main quest are kept. Without such a
    // quest the text is empty, and this protects nothing.
    const std::string wanted = m ? m->CurrentStepText() + " " + m->Name() : "";
    Items::ItemList waste = inventory->Bag();
    const auto isMaterial = [](const ItemPtr& item) { return item->Def()->TableType == Items::ItemTableType::Stuff; };
    std::erase_if(waste, [&](const ItemPtr& item) {
        const auto* const def = item->Def();
        // The missing definition has to be ruled out first, because `isMaterial` and the later
        // tests read it without asking.
        return !def || !def->CanDrop() || Base::Contains(wanted, item->Name())
               || !(isMaterial(item) || (def->IsEquipment() && def->NeedLevel <= client->combat->Level));
    });
    // Stable, so the order of the bag is kept within the materials and within the gear.
    std::ranges::stable_partition(waste, isMaterial);
    std::vector<std::string> thrown;
    for (const ItemPtr& item : waste) {
        // Stops as soon as there is room, and after 8 things at the latest. Those that were
        // refused don't count towards the 8.
        if (inventory->FreeBagCells() >= need || thrown.size() == most)
            break;
        const uint32_t erid = item->Erid;
        // The description is taken while the item still exists, as it is logged only after the
        // drop.
        const std::string line = item->ToString();
        std::string why;
        if (!Taken(inventory->Drop(item), why)) {
            Warn("çanta: '" + item->Name() + "' atılamadı (" + why + ")");
            continue;
        }
        co_await WaitFor([&] { return !inventory->Find(erid); }, 4, "'" + item->Name() + "' atıldı");
        thrown.push_back(line);
    }
    // The command is a last resort: it is used only in game master mode, and only if throwing away
    // wasn't enough.
    if (GmMode() && inventory->FreeBagCells() < need)
        co_await DeleteMaterials(need, wanted, thrown);
    Step(Format("çanta: boş hücre {0} → {1} (gerek {2}); atılan: [{3}]", before, inventory->FreeBagCells(), need,
                Base::Join(thrown, ", ")));
    // Counted afresh after both ways. Too little room is reported, but the routine still returns
    // normally.
    if (inventory->FreeBagCells() < need)
        co_await Issue("canta_dolu", m ? std::to_string(m->Id) : "-",
                       Format("çantada {0} boş hücre kaldı (gerek {1}); atılabilir eşya yok", inventory->FreeBagCells(), need));
}

/// Those that nobody can throw away, by a game master's command: of what takes most cells first.
Routine ZelkQuestPathTest::DeleteMaterials(int32_t need, const std::string& wanted, std::vector<std::string>& thrown)
{
    // `wanted` and `thrown` are references to the caller's variables, so the routine must be
    // awaited at once, as EnsureBagSpace does, and not be kept for later.
    const auto inventory = ZelkInventory::Instance;
    std::vector<std::pair<int32_t, int32_t>> kinds;    // and the cells of each
    for (const ItemPtr& item : inventory->Bag()) {
        const auto* const def = item->Def();
        // The opposite of the filter in EnsureBagSpace: only materials that can't be dropped are
        // taken, while those the quest names are spared here too.
        if (!def || def->CanDrop() || def->TableType != Items::ItemTableType::Stuff || Base::Contains(wanted, item->Name()))
            continue;
        // Each stack in the bag takes one cell, so three entries of the same kind make a count of
        // 3, whatever the size of the stacks.
        const auto known = std::ranges::find(kinds, item->ExcelId, &std::pair<int32_t, int32_t>::first);
        if (known == kinds.end())
            kinds.emplace_back(item->ExcelId, 1);
        else
            known->second++;
    }
    // Kinds with 2, 5 and 2 cells come out as 5, 2, 2, and equal ones keep their order. So few
    // commands free many cells.
    std::ranges::stable_sort(kinds, std::greater{}, &std::pair<int32_t, int32_t>::second);
    const auto cells = [&](int32_t kind) {
        const Items::ItemList bag = inventory->Bag();
        // Counted from a fresh bag at each call, because the wait below has to see the change.
        return int32_t(std::ranges::count(bag, kind, [](const ItemPtr& item) { return item->ExcelId; }));
    };
    for (const auto& [kind, before] : kinds) {
        // Asked before each command, so no further kind is given up once there is room.
        if (inventory->FreeBagCells() >= need)
            break;
        Chat(Format(".delitem {0}", kind));
        Boost("delitem");
        // Fewer cells than before is enough to go on; the wait doesn't ask that the kind has gone
        // completely.
        co_await WaitFor([&] { return cells(kind) < before; }, 4, Format(".delitem {0}", kind), Soft);
        thrown.push_back(Format(".delitem {0} ({1} hücre)", kind, before));
    }
}

}
