/*
 * Plays the page of the skill window: it gives the character skills, opens the window through the
 * old one, and checks the list, a row under the pointer, the stages and the second tab. Learn has
 * to come before the window opens, so that there is something to list. Best then picks the skill
 * that Play selects, and CheckStages judges the stage cards by that skill's level.
 */
#include "Features/Skills/ZelkSkillDb.h"
#include "Features/Skills/ZelkSkills.h"
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Milestones/SkinPage.h"
#include "UI/Character/ZelkSkillUi.h"
#include "UI/Character/ZelkW5SkillWin.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Slot.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Tooltip.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
namespace SkillDb = Skills::ZelkSkillDb;

namespace {

class SkinSkills final : public SkinPage {
    Routine Play() override;
    void Learn() const;
    const Skills::ZelkSkillSlot* Best() const;
    Routine CheckRows();
    Routine CheckStages(int32_t level);

    // Looked up from the window host at the start of Play and not owned here. CheckRows and
    // CheckStages may run only after that.
    UI::ZelkW5SkillWin* _window = nullptr;
};

const TezgahStep::Entry<SkinSkills> skinSkills(SkinPage::First, "beceri");

/// Skills of every stage, some that could be learnt, and the two normal attacks.
void SkinSkills::Learn() const
{
    // The list has 78 places. Places 0 to 63 can hold skills, and 64 and 65 are the two normal
    // attacks.
    constexpr size_t slots = 78, firstAttack = 64;
    // The first six skills found take these levels in turn. Later ones get an id but keep the
    // level -1, which leaves them to be learnt.
    constexpr int32_t none = -1, firstErid = 0x7E00, levels[] = {12, 6, 1, 23, 3, 0};
    Net::SkillListEvent list{
        .Erid = std::vector(slots, none), .Level = std::vector(slots, none), .ExtraLevel = std::vector(slots, 0)};
    size_t learnt = 0;
    for (size_t slot = 0; slot < firstAttack + 2; slot++) {
        const auto* const row = SkillDb::SlotRow(int32_t(slot));
        const bool isSkill = slot < firstAttack && row && row->skillId >= 2 && SkillDb::Skill(row->skillId);
        // Skips places without a usable skill. The two attacks get past this although isSkill is
        // false for them, so they receive an id but no level.
        if (!isSkill && slot < firstAttack)
            continue;
        // Gives each place an id of its own: place 64 becomes 0x7E40.
        list.Erid[slot] = firstErid + int32_t(slot);
        if (isSkill && learnt < std::size(levels))
            list.Level[slot] = levels[learnt++];
    }
    Inject(list);
}

// The skill with the highest level, leaving out normal attacks. On a tie the first one stays, and
// with nothing learnt the result is null.
const Skills::ZelkSkillSlot* SkinSkills::Best() const
{
    const Skills::ZelkSkillSlot* best = nullptr;
    for (const auto* slot : Skills::ZelkSkills::Instance->LearnedSlots())
        if (!slot->IsNormalAttack() && (!best || slot->DisplayLevel() > best->DisplayLevel()))
            best = slot;
    return best;
}

Routine SkinSkills::Play()
{
    _window = Hosted<UI::ZelkW5SkillWin>();
    const auto& legacy = client->ui->Skills;
    if (!_window || !legacy || !Skills::ZelkSkills::Instance)
        co_return Fail("beceri penceresi yok");
    CloseOthers();
    // The profession is chosen before Learn, which goes through the skill rows.
    SkillDb::UseProfession(9);
    Learn();
    co_await Frames(10);
    legacy->Toggle();
    co_await Settle();

    const auto window = _window->Win->Rect();
    Check(_window->Win->IsOpen() && legacy->Open(), "beceri: pencere açık (eski pencere durumu izliyor)");
    // The old window counts as open the whole time, so it is passed as Legacy to make sure that it
    // is neither seen nor clicked.
    CheckLook("beceri", {.Window = window, .IsDressed = _window->Dressed(), .Size = Medium, .Legacy = legacy->Win});
    CheckInside("beceri", window,
                {{"liste", _window->ListPanel},
                 {"şerit", _window->StripPanel},
                 {"ayrıntı", _window->DetailPanel},
                 {"aşama 0", _window->StageAt(0).card},
                 {"aşama 2", _window->StageAt(2).card}});
    const auto* const best = Best();
    // Everything below needs a selected skill, so the page ends here without one.
    if (!best)
        co_return Fail("beceri: öğrenilmiş beceri yok");
    _window->Select(best->Index);
    co_await Seconds(0.6);
    Check(!_window->ListedNow().empty() && _window->Selected == best->Index && !_window->DetailShown().empty(),
          Format("b1 Mesleki: {0} beceri, seçili {1} (sv {2})", _window->ListedNow().size(), _window->Selected,
                 best->DisplayLevel()));
    CheckReading("b1", window);
    co_await CheckRows();
    co_await CheckStages(best->DisplayLevel());
    _window->Tabs->Select(1);
    co_await Seconds(0.6);
    Check(_window->Tabs->Selected == 1 && !_window->ListedNow().empty(),
          Format("b3 Diğer: {0} satır", _window->ListedNow().size()));
    CheckReading("b3", window);
    co_await Shot("b3_beceri");
    // Returns to the first tab before closing, so that the window isn't left on the second.
    _window->Tabs->Select(0);
    legacy->Toggle();
    co_await Settle();
    Check(!legacy->Open() && !_window->Win->IsOpen(), "beceri: kapandı");
}

Routine SkinSkills::CheckRows()
{
    // The fourth row, or the last one in a shorter list: 2 rows give index 1, and 10 rows give
    // index 3. The list mustn't be empty, which Play has checked just before.
    const size_t k = std::min<size_t>(_window->ListedNow().size() - 1, 3);
    co_await Hands::Point(_window->Row(k).rect);
    co_await Frames(3);
    Check(_window->Row(k).hover->MyNode().Active() && _window->Row(k).hover->Enabled(),
          "b1 satır üstünde vurgusu «" + _window->Row(k).name->ShownText() + "»");
    co_await Shot("b1_beceri");
}

/// Only the stage that the skill has reached can be learnt on.
Routine SkinSkills::CheckStages(int32_t level)
{
    constexpr int32_t perStage = 10;
    int32_t learnable = 0;
    // Each active button adds 1. None at all is accepted too, but two would mean that a stage is
    // open out of turn.
    for (const size_t stage : {0, 1, 2})
        learnable += _window->StageAt(stage).study->MyNode().Active();
    Check(learnable < 2, Format("b1 yalnız geçerli aşamanın öğren düğmesi ({0})", learnable));
    const auto& tip = UI::ZelkW5Windows::Instance->Tip;
    // Points at the stage that the level falls in: 6 gives stage 0, 12 gives 1 and 23 gives 2. The
    // clamp keeps level 30 and above on the last card.
    co_await Hands::Point(_window->StageAt(size_t(std::clamp(level / perStage, 0, 2))).slot->Rect());
    co_await Frames(6);
    Check(tip && !tip->Shown().empty(), "b2 aşama ipucu «" + (tip ? Line(tip->Shown()) : "") + "»");
    co_await Shot("b2_beceri");
}

}

}
