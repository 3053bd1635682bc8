/*
 * Composes the texts about a skill from the game's numbered texts and the data of its levels. Tip
 * and StageTip put a name before what Block lists for one level, while Confirm lists the
 * conditions of the next level and notes whether all are met. Nothing is stored between calls: the
 * player's level, money and experience come in as Means. Levels are indexed from 0 in the data but
 * shown from 1.
 */
#include "UI/Character/SkillTexts.h"

#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Combat/ZelkCombatData.h"
#include "Features/Combat/ZelkRelive.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Skills/ZelkSkillDb.h"
#include "Game/Notices/ZelkNoticeOut.h"

namespace Zelk::UI::SkillTexts {

using Base::Replace;
using Skills::ZelkSkillLevel;
using ZelkNoticeOut::CFormat;
using ZelkNoticeOut::T;
namespace ZelkSkillDb = Skills::ZelkSkillDb;

namespace {

constexpr uint32_t CooldownText = 1607, ManaText = 1608, EffectText = 3537, NextLevelText = 1948, LevelText = 46336;
constexpr uint32_t RequiresText = 7266, OnHorseText = 26739, StageDoneText = 92311, CopperText = 3538;
constexpr uint32_t NeedsLevelText = 8625, NeedsMoneyText = 8626, NeedsExpText = 1120, MetText = 2569, UnmetText = 2570;

const Markup Break("\n");

// The value may arrive as finished text, such as a cooldown already rounded to "2.5", so a "%.1f"
// in the game's text has to become "%s" first. Colours are converted after filling.
Markup Filled(uint32_t id, const Base::FormatValue& value) { return Colorize(CFormat(Replace(T(id), "%.1f", "%s"), {value})); }

// Each line brings its own leading break, so the result can be appended to other text and is empty
// when the level costs nothing.
Markup Costs(const ZelkSkillLevel& level)
{
    Markup lines;
    if (level.cooldown > 0)
        lines += Break + Filled(CooldownText, Base::ToText(level.cooldown, "0.0"));
    if (level.mp > 0)
        lines += Break + Filled(ManaText, Base::ToInt(level.mp));
    return lines;
}

Markup Effect(const ZelkSkillLevel& level)
{
    return level.effectInfo.empty() ? Markup() : Break + Colorize(T(EffectText)) + Colorize(level.effectInfo);
}

/// `shown`: the level as the player counts it, 0 for none. Without means no requirement is named.
Markup Block(const ZelkSkillSlot& slot, const ZelkSkillLevel& level, int32_t shown, const Means* means)
{
    Markup lines = (shown > 0 ? Break + Filled(LevelText, shown) : Markup()) + Costs(level);
    if (means) {
        const int32_t required = RequiredLevel(slot, level);
        const Markup line = Filled(RequiresText, required);
        lines += Break + (means->Level < required ? Markup("<color=#B21900>{0}</color>").With(line) : line);
    }
    if (slot.Def->useOnHorse == 1)
        lines += Break + Colorize(T(OnHorseText));
    return lines + Effect(level);
}

}

// Before the player's systems are there, this gives level 1 with no money and no experience.
Means Means::Now()
{
    const auto& skills = Skills::ZelkSkills::Instance;
    const auto& inventory = Items::ZelkInventory::Instance;
    const auto combat = skills ? skills->Combat() : nullptr;
    return {combat ? combat->Level : 1, inventory ? inventory->TotalMoney() : 0, combat ? combat->ExpInLevel() : 0};
}

// The level's own requirement goes before that of the skill: 0 in the level and 20 in the row give
// 20. With neither it is 0, which holds nobody back.
int32_t RequiredLevel(const ZelkSkillSlot& slot, const ZelkSkillLevel& level)
{
    return level.requiredCharLevel >= 1 ? level.requiredCharLevel : slot.Row ? slot.Row->needLevel : 0;
}

bool Learnable(const ZelkSkillSlot& slot, const Means& means)
{
    const ZelkSkillLevel* next = slot.NextLevel();
    return next && !slot.IsNormalAttack() && slot.DisplayLevel() < slot.MaxLevel() && means.Level >= RequiredLevel(slot, *next)
           && means.Money >= next->studyMoney && means.Exp >= next->studyExp;
}

Markup Colorize(std::string_view text)
{
    constexpr size_t digits = 9;
    std::string rich = Replace(Replace(text, "\r\n", "\n"), "&199", "</color>");
    // A colour is "&2" and nine decimal digits, three for each part: "&2255128000" becomes
    // "<color=#FF8000>". Codes that are too short or hold other characters stay as they are. The
    // parts are parsed only after that check, because part() relies on getting a number.
    for (size_t at = rich.find("&2"); at != rich.npos; at = rich.find("&2", at + 1)) {
        const std::string code = rich.substr(at + 2, digits);
        const auto part = [&](size_t i) { return *Base::ParseInt(code.substr(3 * i, 3)); };
        if (code.size() == digits && code.find_first_not_of("0123456789") == code.npos)
            rich.replace(at, 2 + digits, Base::Format("<color=#{0:X2}{1:X2}{2:X2}>", part(0), part(1), part(2)));
    }
    return Markup::Trusted(rich);
}

Markup Description(const ZelkSkillSlot& slot)
{
    const ZelkSkillLevel* level = slot.Learned() ? slot.Current() : slot.NextLevel();
    return level ? Colorize(level->info) + Effect(*level) + Costs(*level) : Markup();
}

Markup Tip(const ZelkSkillSlot& slot, const Means& means, bool withNext, bool withRequirement)
{
    constexpr int32_t firstDescribedSlot = 32;
    if (!slot.Def)
        return {};
    const int32_t shown = slot.DisplayLevel();
    const ZelkSkillLevel* level = slot.Learned() ? slot.Current() : slot.Def->Level(0);
    Markup tip = Markup::Plain(slot.Name());
    // The requirement is named here only for a skill not yet learned; for a learned one it belongs
    // to the block of the next level.
    if (level)
        tip += Block(slot, *level, shown, shown == 0 && withRequirement ? &means : nullptr);
    if (withNext && slot.NextLevel() && shown > 0 && shown < slot.MaxLevel())
        tip += Break + Break + Colorize(T(NextLevelText))
               + Block(slot, *slot.NextLevel(), shown + 1, withRequirement ? &means : nullptr);
    if (level && !level->info.empty() && slot.Index >= firstDescribedSlot)
        tip += Break + Colorize(level->info);
    return tip;
}

Markup StageTip(const ZelkSkillSlot& slot, const Means& means, int32_t stage)
{
    // Stage 1 starts at index 10 and covers the shown levels 11 to 20. From shown level 20 on it
    // is done and names the level at index 19. From 11 to 19 the ordinary tip is given, and up to
    // 10 a preview of the level at index 10.
    const int32_t first = stage * StageLevels;
    if (slot.DisplayLevel() >= first + StageLevels) {
        const std::string name = ZelkSkillDb::Name(slot.SkillId, first + StageLevels - 1);
        // This text spells its line ends as backslash letters, which Colorize does not convert.
        // The texts of the stages have consecutive ids.
        return Colorize(Replace(Replace(T(StageDoneText + uint32_t(stage)), "&001", name), "\\r\\n", "\n"));
    }
    if (slot.DisplayLevel() > first)
        return Tip(slot, means, true, true);
    const ZelkSkillLevel* level = slot.Def ? slot.Def->Level(first) : nullptr;
    if (!level)
        return {};
    const bool namesRequirement = stage == 0 || means.Level >= RequiredLevel(slot, *level);
    return Markup::Plain(ZelkSkillDb::Name(slot.SkillId, first)) + Block(slot, *level, 0, namesRequirement ? &means : nullptr);
}

Confirmation Confirm(const ZelkSkillSlot& slot, const Means& means)
{
    const ZelkSkillLevel* next = slot.NextLevel();
    if (!next)
        return {};
    Confirmation all{Markup("<b>{0}</b>\n").With(ZelkSkillDb::Name(slot.SkillId, slot.Level + 1)), true};
    int32_t number = 1;
    // The number goes up only for conditions that are listed, so a level without a price in money
    // has its experience as number 2. One unmet condition makes the whole result unmet.
    const auto require = [&](const std::string& text, bool met) {
        all.Text += Line(text, met) + Break;
        all.Met &= met;
        number++;
    };
    const int32_t level = RequiredLevel(slot, *next);
    require(CFormat(T(NeedsLevelText), {number, level}), means.Level >= level);
    // The price is put in last, in place of a marker, so that CFormat has only the number to fill
    // in.
    if (next->studyMoney >= 1)
        require(Replace(CFormat(Replace(T(NeedsMoneyText), "%s", "{0}"), {number}), "{0}", MoneyCost(next->studyMoney)),
                means.Money >= next->studyMoney);
    if (next->studyExp > 0)
        require(Replace(Replace(T(NeedsExpText), "&001", std::to_string(number)), "&002", std::to_string(next->studyExp)),
                means.Exp >= next->studyExp);
    all.Text += Break + Line(T(all.Met ? MetText : UnmetText), all.Met);
    return all;
}

std::string MoneyCost(int64_t copper)
{
    return copper > 0 ? Game::ZelkRelive::MoneyStr(copper, &T) : CFormat(T(CopperText), {0});
}
Markup Line(std::string_view text, bool met)
{
    return met ? Colorize(text) : Markup("<color=#FF0000>{0}</color>").With(Colorize(text));
}

}
