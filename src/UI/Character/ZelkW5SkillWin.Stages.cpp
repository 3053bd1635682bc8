/*
 * Shows the selected skill's level spread over its stage cards and handles what the player does
 * with them. FillStage splits the slot's one running level among the cards, while Reached and
 * StageIconLevel decide whether a card is lit and which picture it bears. Clicks come in through
 * ZelkW5StageClick and end in StageClick, which acts on the skill in Selected. AskLearn puts the
 * question and, on a yes, hands the learning to _legacy.
 */
#include "UI/Character/ZelkW5SkillWin.h"

#include "Engine/Core/Input.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/PointerEvent.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Skills/ZelkSkillDb.h"
#include "Features/Skills/ZelkSkillInput.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "UI/Character/ZelkSkillUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Slot.h"
#include "UI/W5Kit/ZelkW5Window.h"

// The three cards of the selected skill, and the question before a level is learnt.
namespace Zelk::UI {

using Skills::ZelkSkills;
using SkillTexts::StageLevels;
namespace ZelkSkillDb = Skills::ZelkSkillDb;

namespace {

constexpr uint32_t LearnText = 2087, CancelText = 2088, PassiveText = 15336;

}

bool ZelkW5SkillWin::IsPassive(const Slot& slot) { return slot.Def && slot.Def->skillType == ZelkSkills::SkillTypeState; }

void ZelkW5StageClick::PointerClicked(PointerEvent& e)
{
    if (_window)
        _window->StageClick(_stage, int32_t(e.Button));
}

int32_t ZelkW5SkillWin::StageIconLevel(int32_t stage, bool reached, int32_t levelCount)
{
    // The flag counts as 0 or 1. With ten levels to a stage, stage 1 gives icon level 10 while
    // unreached and 11 once reached; a skill of ten levels has neither, so the result is -1.
    const int32_t level = stage * StageLevels + reached;
    return level < levelCount ? level : -1;
}

bool ZelkW5SkillWin::Reached(const Slot& slot, int32_t stage) const
{
    // The comparison is strict: level 10 fills stage 0 but does not reach stage 1, level 11 does.
    // Off the class tab an erid is enough, whatever the level.
    return slot.DisplayLevel() > stage * StageLevels || (!OnClassTab() && slot.HasErid());
}

void ZelkW5SkillWin::FillStage(int32_t k, const Slot& slot) const
{
    const Stage& stage = _stages[size_t(k)];
    const int32_t level = slot.DisplayLevel(), first = k * StageLevels, levels = slot.Def ? slot.Def->LevelCount() : 1;
    // Level 13 gives 10, 3 and 0 for the three cards.
    const int32_t within = std::clamp(level - first, 0, StageLevels);
    const bool reached = Reached(slot, k);

    // A stage of one level has no second one to show; without its own picture it could not be dragged.
    const int32_t iconLevel = StageIconLevel(k, reached && first + 1 < levels, levels);
    ZelkSkillRow::ShowIcon(*stage.slot->icon, slot.SkillId, iconLevel, reached);
    // The level index counts from zero: at level 13 the second card asks for 10 + 3 - 1 = 12. The
    // max keeps an untouched stage at its first level instead of the last one of the stage before.
    stage.name->SetText(ZelkSkillDb::Name(slot.SkillId, first + std::max(within - 1, 0)));
    stage.name->SetColor(reached ? NameCol : DimName);
    stage.lvl->SetText(OnClassTab() && within > 0 ? std::to_string(within) : "");
    stage.done->SetEnabled(OnClassTab() ? within == StageLevels : slot.Learned());
    stage.drag->slot = slot.Index;
    stage.drag->SetEnabled(reached && slot.Learned() && !IsPassive(slot));

    const auto* next = slot.NextLevel();
    // The button sits on the card that the next level falls in, so at level 10 it has already
    // moved to the second card, and at level 30 no card has it.
    stage.study->MyNode().SetActive(OnClassTab() && k == level / StageLevels && slot.Def && slot.Row && slot.Row->hasSkill);
    // The character's level is checked here just at the start of a stage (level 0, 10, 20). The
    // test of next comes first because RequiredLevel dereferences it.
    stage.study->button->SetInteractable(next && level < slot.MaxLevel()
                                         && (level % StageLevels != 0 || CharLevel() >= SkillTexts::RequiredLevel(slot, *next)));
}

Markup ZelkW5SkillWin::StageTip(int32_t stage) const
{
    return Sel() && OnClassTab() ? SkillTexts::StageTip(*Sel(), SkillTexts::Means::Now(), stage) : Markup();
}

void ZelkW5SkillWin::StageClick(int32_t stage, int32_t button)
{
    enum { Left, Right };
    if (!Sel() || !Reached(*Sel(), stage))
        return;
    if (button == Left && IsPassive(*Sel()))
        ZelkNotice::Tell(ZelkNotice::Kind::Warning, "beceri", PassiveText, "B.57");
    if (button == Right && !Engine::Input::FingerPoints())    // a finger that rests reads
        ZelkNotice::Log("beceri", Skills::ZelkSkillInput::Use(ZelkSkills::Instance, Selected));
}

SkillTexts::Confirmation ZelkW5SkillWin::ConfirmText(const Slot* slot)
{
    return slot ? SkillTexts::Confirm(*slot, SkillTexts::Means::Now()) : SkillTexts::Confirmation();
}

void ZelkW5SkillWin::AskLearn()
{
    const SkillTexts::Confirmation confirmation = ConfirmText(Sel());
    // Without a selection ConfirmText returns a default Confirmation, whose empty text must end
    // the call here, before Sel() is dereferenced.
    if (confirmation.Text.Empty() || Sel()->Study.Waits(Engine::Time::Real()))
        return;
    ZelkW5Modal::Question question;
    question.message = confirmation.Text;
    question.okText = ZelkNoticeOut::T(LearnText);
    question.cancelText = ZelkNoticeOut::T(CancelText);
    question.okEnabled = confirmation.Met;
    question.iconSprite = ZelkSkillDb::SkillIcon(Sel()->SkillId, Sel()->Level + 1);
    // The slot number is copied, so choosing another skill while the question stands does not
    // change which one is learnt. The legacy UI is tested again when the answer comes.
    question.onOk = [legacy = _legacy, slot = Selected](const std::string&) {
        if (legacy)
            legacy->Learn(slot);
    };
    ZelkW5Modal::Show(Box::Of(*Win->MyNode().Parent()), std::move(question));
}

}
