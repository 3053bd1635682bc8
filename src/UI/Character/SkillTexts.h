#pragma once

#include "Engine/Ui/Text/Markup.h"
#include "Features/Skills/ZelkSkills.h"

/// What the skill windows say about a skill, and whether the player can afford its next level.
namespace Zelk::UI::SkillTexts {

using Engine::Ui::Markup;
using Skills::ZelkSkillSlot;

constexpr int32_t StageLevels = 10, Stages = 3;

/// What the player has to learn with.
struct Means {
    int32_t Level = 1;
    int64_t Money = 0;
    int64_t Exp = 0;    // beyond what the level has needed

    static Means Now();
};

int32_t RequiredLevel(const ZelkSkillSlot& slot, const Skills::ZelkSkillLevel& level);
bool Learnable(const ZelkSkillSlot& slot, const Means& means);

Markup Colorize(std::string_view text);           // the legacy codes for colours become tags
Markup Description(const ZelkSkillSlot& slot);    // in the legacy window
Markup Tip(const ZelkSkillSlot& slot, const Means& means, bool withNext, bool withRequirement);
Markup StageTip(const ZelkSkillSlot& slot, const Means& means, int32_t stage);

struct Confirmation {
    Markup Text;    // empty: there is no next level
    bool Met = false;
};
Confirmation Confirm(const ZelkSkillSlot& slot, const Means& means);
std::string MoneyCost(int64_t copper);
Markup Line(std::string_view text, bool met);    // red unless it is met

}
