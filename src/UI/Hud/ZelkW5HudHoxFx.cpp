/*
 * Puts spark effects on menu buttons while something new waits behind them, and on the first skill
 * slot when a skill is first put on the bar. The followers link the object to the skills, the
 * skill bar and the quest cue, whose events mostly just set flags. Update then compares the flags
 * with the effects that exist and makes or deletes effects to match. Only the effect on the slot
 * is made right in its event handler.
 */
#include "UI/Hud/ZelkW5HudHoxFx.h"

#include "Base/Log.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/StartHook.h"
#include "Features/Quests/ZelkFirstFlags.h"
#include "Features/Quests/ZelkQuestCue.h"
#include "Features/Running.h"
#include "Features/Skills/ZelkSkillBar.h"
#include "Features/Skills/ZelkSkills.h"
#include "UI/Character/ZelkW5LevelUpTipUi.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/PlayerAction.h"
#include "UI/Quests/ZelkQuestUi.h"
#include "UI/W5Fx/ZelkW5UiHox.h"
#include "UI/W5Kit/ZelkW5GuideBalloon.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace HudParts;
using Skills::ZelkSkillBar;
using Skills::ZelkSkills;

namespace {

constexpr int32_t ButtonEffect = 12065, SlotEffect = 80209;
constexpr const char* SkillsButton = "BN_FUNC_3";

const Engine::StartHook hudHoxFxHook("ZelkW5HudHoxFx", Engine::Wave::AfterFirstScene, &ZelkW5HudHoxFx::Boot);

}

void ZelkW5HudHoxFx::Boot()
{
    // One instance serves the whole program, as it outlives scene loads.
    if (Instance)
        return;
    Instance = Node::Create("W5HudHoxFx")->Add<ZelkW5HudHoxFx>();
    Instance->MyNode().SurviveSceneLoads();
}

// Each follower gets a way to find its system and a way to subscribe to it.
ZelkW5HudHoxFx::ZelkW5HudHoxFx()
    : _skills([] { return ZelkSkills::Instance.Get(); },
              [this](ZelkSkills& skills) { return skills.NewSkillAvailable.Subscribe([this](bool) { OnNewSkill(); }); }),
      _bar([] { return ZelkSkillBar::Instance.Get(); },
           [this](ZelkSkillBar& bar) { return bar.UserAssigned.Subscribe([this](int32_t index) { OnAssigned(index); }); }),
      _cue(Systems::Running<Quests::ZelkQuestCue>, [this](Quests::ZelkQuestCue& cue) {
          // A cue that has already refreshed sent its event before anyone listened here, so its
          // present count is taken over at once.
          if (cue.Refreshes > 0)
              OnTaskCue(cue.ActiveCount);
          return cue.Refreshed.Subscribe([this](int32_t count) { OnTaskCue(count); });
      })
{}

Ref<Box> ZelkW5HudHoxFx::Button(std::string_view name) { return PlayerActionButton::Of(name); }

Ref<Box> ZelkW5HudHoxFx::FirstSlot()
{
    const Ref<Node> slot = HudPlaces::Instance ? HudPlaces::Instance->MyNode().FindDeep("Yuva0") : nullptr;
    return slot ? Box::Of(*slot) : nullptr;
}

void ZelkW5HudHoxFx::Update()
{
    // Without the HUD there are no buttons to look for, and a search would only log warnings.
    if (!HudPlaces::Instance)
        return;
    // The followers come first, so that what they report already counts for the effects below.
    _skills.Now();
    _bar.Now();
    _cue.Now();
    if (const auto skills = ZelkSkills::Instance; skills && !skills->ListReceived)
        _skillOn = false;    // it was for a character who has left
    // The subscription ends with its button, so a rebuilt button is listened to again. While the
    // old one lasts, no second is made.
    if (_skillOn && _skillsClicked.Over())
        ListenToSkillsButton();
    const Ref<ZelkW5GuideBalloon> guide = ZelkW5GuideBalloon::Current;
    Show(SkillIcon, SkillsButton, _skillOn);
    Show(RoleIcon, "BN_FUNC_0", ZelkW5LevelUpTipUi::RoleIcon);
    Show(TaskIcon, "BN_FUNC_5", TaskIconOn);
    // The bag sparks only as long as the balloon on show is the one about opening the bag.
    Show(BagIcon, "BN_FUNC_2", guide && guide->IsShown() && guide->Data() == FirstOpenBagFlag);
    Engine::Rest();
}

void ZelkW5HudHoxFx::ListenToSkillsButton()
{
    // The type needs its namespace here, because the method Button hides it inside the class.
    if (const Ref<Box> control = Button(SkillsButton); control && control->Find<UI::Button>())
        _skillsClicked = control->Find<UI::Button>()->Clicked.Subscribe([this] { _skillOn = false; });
}

// Runs at each update, so it does nothing when the effect already is as wanted.
void ZelkW5HudHoxFx::Show(Ref<ZelkW5UiHox>& effect, std::string_view button, bool on)
{
    constexpr bool circle = false, repeat = true;
    if (!on)
        return ZelkW5UiHox::Delete(effect);
    if (effect)
        return;
    // A button that is there but hidden is no error: the effect waits until it is seen. A missing
    // one is logged once by name.
    if (const Ref<Box> control = Button(button); IsSeen(control))
        effect = ZelkW5UiHox::Create(ButtonEffect, control, {21, 23}, 12, 8, 0.95f, 1, circle, repeat);
    else if (!control && _warned.emplace(button).second)
        Base::Log::Warning("[W5-UIHOX] HUD düğmesi {0} bulunamadı — efekt bağlanmadı", button);
}

void ZelkW5HudHoxFx::OnTaskCue(int32_t activeTaskNum)
{
    const Ref<ZelkGameUi> ui = ZelkGameUi::Bul();
    // Sparks only when the count rises above what was told before. From 0, a count of 2 lights the
    // icon and is remembered; 1 puts it out and lowers the memory to 1, so the next 2 lights it
    // again. With the quest window open a rise isn't remembered, and a later refresh can still
    // tell it.
    TaskIconOn = activeTaskNum > _toldTasks && !(ui && ui->Quests && ui->Quests->Open());
    _toldTasks = TaskIconOn ? activeTaskNum : std::min(_toldTasks, activeTaskNum);
}

void ZelkW5HudHoxFx::OnAssigned(int32_t index)
{
    const Ref<ZelkSkillBar> bar = ZelkSkillBar::Instance;
    auto* const firstTimes = Systems::Running<Quests::ZelkFirstFlags>();
    // The cast turns a negative index into a huge one, so one comparison covers both ends.
    // TakeFirst is asked last, so that other things put on the bar can't use up the first time.
    if (!bar || size_t(index) >= bar->Entries.size() || bar->Entries[size_t(index)].kind != Skills::ZelkQuickKind::Skill
        || !firstTimes || !firstTimes->TakeFirst(FirstUseSkillFlag))
        return;
    // The field is about to be overwritten, so an earlier effect has to go first.
    ZelkW5UiHox::Delete(FirstSkill);
    if (const Ref<Box> slot = FirstSlot())
        FirstSkill = ZelkW5UiHox::Create(SlotEffect, slot, {206, 25}, 10, 8, 0.97f, 1);
    else if (_warned.emplace("Yuva0").second)
        Base::Log::Warning("[W5-UIHOX] W5 beceri yuvası Yuva0 bulunamadı — 80209 bağlanmadı");
}

}
