#include "SelfTests/Quests/ZelkQuestPathTest.h"

#include "Base/Regex.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Quests/ZelkQuestText.h"
#include "Features/Skills/ZelkSkills.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "SelfTests/Gameplay/LearnSkill.h"
#include "SelfTests/Hands.h"
#include "SelfTests/LogWatch.h"
#include "SelfTests/Quests/Newcomer.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Items::ZelkInventory;
using Quests::ZelkQuests;

namespace {

constexpr int32_t FirstOfStory = 20000, LastOfStory = 20999;

const Scenario::Entry<ZelkQuestPathTest> entry({.Switch = "-zelkQuestPathTest",
                                                .Tag = "[ZELK-YOL]",
                                                .Report = "gorev_yolu.txt",
                                                .Form = ReportForm::Lines,
                                                .Files = "p29_",
                                                .LogsInItself = true,
                                                .MostSeconds = 3600});

}

Routine ZelkQuestPathTest::Steps()
{
    constexpr int32_t wholeStory = 7;
    co_await EnterAsNewcomer(this);
    const auto quests = ZelkQuests::Instance;
    if (!InWorld() || !client->Self || !quests)
        co_return;
    const LogWatch log{std::string(Spec.Tag)};
    const auto completed = quests->Completed.Subscribe([this](const Quest& quest) {
        _done.push_back(Format("{0} '{1}'", quest->Id, quest->Name()));
        Step(Format("★ görev tamamlandı: {0} (sv {1}, {2}. görev)", _done.back(), client->combat->Level, _done.size()));
    });
    const auto died = client->combat->PlayerDied.Subscribe([this] {
        _deaths++;
        Step("★ karakter öldü");
    });
    Check(Current() != nullptr, "taze karakterin ilk görevi var: " + quests->Summary());

    if (IsHelped())
        co_await Hasten();
    else
        co_await PickHerb();
    if (IsOn("-zelkUcus"))
        co_await FlyAround();
    const int32_t target = IntArg("-zelkQuestTarget", wholeStory);
    co_await PlayStory(target);
    Check(int32_t(_done.size()) >= target, Format("{0} görev tamamlandı (hedef {1}, ölüm {2})", _done.size(), target, _deaths));
    const LogWatch::Seen seen = log.SoFar();
    Check(seen.Exceptions == 0,
          Format("günlükte istisna yok ({0}) {1}", seen.Exceptions, seen.Lines.empty() ? "" : seen.Lines.front()));
    co_await LeaveToMenu();
}

void ZelkQuestPathTest::Conclude() { Step("tamamlanan görevler: " + Base::Join(_done, ", ")); }

ZelkQuestPathTest::Quest ZelkQuestPathTest::Current()
{
    Quest latest;
    for (const Quest& quest : ZelkQuests::Instance->Active())
        if (quest->Id >= FirstOfStory && quest->Id <= LastOfStory && !quest->Complete && (!latest || quest->Id > latest->Id))
            latest = quest;
    return latest;
}

std::string ZelkQuestPathTest::StateOf(int32_t id)
{
    const Quest quest = ZelkQuests::Instance->Find(id);
    return quest ? Format("{0}:{1}:{2}:{3}", quest->Value, quest->Done, quest->Complete, List(quest->Placeholders, ",")) : "-";
}

Routine ZelkQuestPathTest::PlayStory(int32_t target)
{
    constexpr int32_t mostInVain = 3;
    std::string last;
    for (int32_t inVain = 0; int32_t(_done.size()) < target; co_await Seconds(0.6)) {
        co_await WaitFor([this] { return InWorld() && client->SelfReady; }, 60, "dünyada");    // a talk may lead elsewhere
        if (!InWorld())
            co_return;
        if (client->combat->Dead()) {
            co_await Relive();
            continue;
        }
        co_await WaitFor([] { return Current() != nullptr; }, 6, "süren ana görev", Soft);
        const Quest quest = Current();
        if (!quest)
            co_return Fail("süren ana görev yok: " + ZelkQuests::Instance->Summary());
        const std::string state = Format("{0} {1} {2}", quest->Id, StateOf(quest->Id), _deaths);
        inVain = state == last ? inVain + 1 : 0;
        last = state;
        Step(Format("görev {0} '{1}' adım {2}/{3}: {4}", quest->Id, quest->Name(), quest->CurrentStep() + 1, quest->StepCount(),
                    Short(quest->CurrentStepText())));
        if (inVain == mostInVain) {
            Fail(Format("görev ilerlemiyor: {0} adım {1}", quest->Id, quest->CurrentStep()));
            co_return co_await Shot("takildi");
        }
        CheckText("görev " + quest->Name(), quest->CurrentStepText());
        co_await SkipBroken(quest);
        if (quest != Current())
            continue;
        co_await TakeStep(quest);
    }
}

Routine ZelkQuestPathTest::TakeStep(Quest quest)
{
    const auto goal = quest->TryGetGoal();
    if (IsFast())
        co_await Approach(quest);
    if (const Items::ItemPtr tool = ToolFor(*quest); tool && goal)
        co_await UseAt(quest, tool, {goal->X, goal->Z});
    else if (AsksForWork(*quest))
        co_await WorkAtForge(quest);
    else if (!goal)
        co_await Prepare();
    else if (goal->Type == Quests::ZelkQuestText::LinkTypeMonster)
        co_await Hunt(quest, {goal->X, goal->Z});
    else
        co_await Visit(quest);
}

/// Codes that somebody should have replaced, and letters that no font has.
void ZelkQuestPathTest::CheckText(const std::string& where, std::string_view text)
{
    static const Base::Regex leftOver(R"(&<\d{4}|&NPC\d+|&END|&2\d{9}|&199|(?<!\w)#\d{3,}|\[&0\d\d|\x{FFFD}|\x{25A1})");
    if (const auto found = leftOver.Find(text); found && _seenTexts.insert(where).second)
        Fail(Format("{0}: çözülmemiş işaret '{1}' — {2}", where, found->Text, Short(text)));
}

// ---- what a step without a place asks for

Routine ZelkQuestPathTest::Prepare()
{
    const Quest quest = Current();
    const std::string before = StateOf(quest->Id);
    co_await WearAll();
    co_await WaitFor([&] { return StateOf(quest->Id) != before; }, 4, "kuşanınca ilerleme", Soft);
    if (StateOf(quest->Id) != before)
        co_return;
    co_await LearnOne();
    co_await WaitFor([&] { return StateOf(quest->Id) != before; }, 4, "öğrenince ilerleme");
}

/// By hand. The first thing goes back into the bag once, too.
Routine ZelkQuestPathTest::WearAll()
{
    const auto inventory = ZelkInventory::Instance;
    const auto windows = client->ui->Items;
    if (!windows->BagOpen())
        windows->ToggleBag();
    if (!windows->EquipOpen())
        windows->ToggleEquip();
    co_await Seconds(0.5);
    bool isFirst = true;
    for (const Items::ItemPtr& item : inventory->Bag()) {
        const auto* const def = item->Def();
        std::string why;
        if (!def || !def->IsEquipment() || inventory->Equipped(def->DressPos) || !inventory->CanWearAt(item, def->DressPos, why))
            continue;
        const Items::ZelkCell body{Items::ZelkPanels::Equipment, def->DressPos, 0};
        co_await Carry(item, body);
        if (const auto free = inventory->FreeBagCell(); free && std::exchange(isFirst, false)) {
            co_await Carry(item, *free);
            co_await Carry(item, body);
        }
    }
    windows->CloseAll();
}

/// One click picks it up, the next puts it down.
Routine ZelkQuestPathTest::Carry(Items::ItemPtr item, Items::ZelkCell to)
{
    const auto windows = client->ui->Items;
    const auto from = windows->FindCell(item->Panel, item->X, item->Y), there = windows->FindCell(to.Panel, to.X, to.Y);
    if (!from || !there)
        co_return Fail(Format("'{0}' için hücre yok", item->Name()));
    co_await Hands::Click(from->Rect());
    co_await WaitFor([] { return UI::ZelkCursorItem::Carrying(); }, 4, Format("imleç: '{0}' alındı", item->Name()));
    co_await Hands::Click(there->Rect());
    const auto lies = [&] {
        const Items::ItemPtr now = ZelkInventory::Instance->At(to.Panel, to.X, to.Y);
        return !UI::ZelkCursorItem::Carrying() && now && now->Erid == item->Erid;
    };
    co_await WaitFor(lies, 4, Format("imleç: '{0}' → ({1}, {2}, {3})", item->Name(), to.Panel, to.X, to.Y));
    Step(Format("imleç: '{0}' → ({1}, {2}, {3}) {4}", item->Name(), to.Panel, to.X, to.Y,
                lies() ? "kondu" : UI::ZelkCursorItem::LastWhy));
}

Routine ZelkQuestPathTest::LearnOne()
{
    const auto skills = Skills::ZelkSkills::Instance;
    Skills::ZelkSkillSlot* easiest = nullptr;
    for (Skills::ZelkSkillSlot* const slot : skills->ListedSlots())
        if (const auto* const next = slot->Learned() ? nullptr : slot->NextLevel();
            next && (!easiest || next->requiredCharLevel < easiest->NextLevel()->requiredCharLevel))
            easiest = slot;
    if (!easiest)
        co_return Fail("öğrenilecek beceri yok");
    co_await LearnSkill(this, easiest->Index);
}

}
