/*
 * Teaches skills from the profession's skill book and tells the client and other server code what
 * a player has learnt. A skill is known by its slot: BookOf supplies the book, SkillAt the skill
 * in a slot, and LevelAt the level the character has there, -1 for none. OnLearn and the ".skills"
 * command write those levels; Send turns them into the client's panel, while Learnt and All give
 * skill and level together.
 */
#include "Server/Skills/SkillPanel.h"

#include "Base/Files.h"
#include "Base/Find.h"
#include "Features/Skills/ZelkSkillDb.h"
#include "Protocol/Game/World/CombatMessages.h"
#include "Protocol/Game/World/SkillMessages.h"
#include "Server/Core/Area.h"
#include "Server/Items/Bag.h"

namespace Server {

using namespace Zelk::Protocol::Game;
using namespace Zelk::Skills;

namespace {

constexpr int32_t FirstErid = 0x7100;    // of slot 0

struct Books {
    std::map<int32_t, ZelkSkillDataFile> ByProfession;
};
struct Levels {
    std::map<int32_t, int32_t> BySlot;    // from 0
};

/// Empty in a world without client data.
const ZelkSkillDataFile& BookOf(Player& player)
{
    const int32_t profession = int32_t(player.Who.Profession);
    // One attempt per world and profession: try_emplace puts an empty book in place at once, so a
    // failed read is not repeated.
    const auto [book, isNew] = player.World.More.Get<Books>().ByProfession.try_emplace(profession);
    const std::filesystem::path& root = player.World.Rows.Root;
    if (isNew && !root.empty())
        if (const auto text =
                Zelk::Base::Files::TryRead(root / ".." / "generated" / (ZelkSkillDb::ResourceFor(profession) + ".json")))
            book->second = ZelkSkillDataFile::Parse(*text);
    return book->second;
}

const ZelkSkillDef* SkillAt(Player& player, int32_t slot)
{
    const ZelkSkillDataFile& book = BookOf(player);
    // A negative slot turns into a huge size_t and fails here as well.
    if (size_t(slot) >= book.slots.size())
        return nullptr;
    return Zelk::Base::FindBy(book.skills, &ZelkSkillDef::id, book.slots[size_t(slot)].skillId);
}

int32_t LevelAt(Player& player, int32_t slot)
{
    const auto& levels = player.Who.More.Get<Levels>().BySlot;
    return levels.contains(slot) ? levels.at(slot) : -1;
}

// What he has beyond the least his level needs, so that study can't cost him a level: 1500 with a
// least of 1200 leaves 300 to spend.
int64_t SpareExperience(const Player& player) { return player.Who.Exp - player.World.Rows.LeastExp(player.Who.Level); }

void OnLearn(Player& player, const HPackMessage& request)
{
    constexpr uint16_t NotAllowed = 1;
    const auto wanted = AddSkillStepRequest::Parse(request);
    const ZelkSkillDef* const skill = wanted ? SkillAt(player, wanted->Slot) : nullptr;
    const ZelkSkillLevel* const next = skill ? skill->Level(LevelAt(player, wanted->Slot) + 1) : nullptr;
    if (!next)
        return player.Send(SkillMessages::SkillBookReturn(SkillMessages::SkillBookNoUnit));
    if (player.Who.Level < next->requiredCharLevel || !Bag::CanSpend(player, next->studyMoney)
        || std::max<int64_t>(SpareExperience(player), 0) < next->studyExp)
        return player.Send(SkillMessages::SkillBookReturn(NotAllowed));
    Bag::Spend(player, next->studyMoney);
    player.Gain(-next->studyExp);
    player.Who.More.Get<Levels>().BySlot[wanted->Slot] = next->level;
    player.Send(SkillMessages::SetSkillStep(wanted->Slot, next->level, 0, 0, 0));
}

void LearnAll(Player& player, const GmWords& words)    // [level]
{
    for (int32_t slot = 0; const ZelkSkillDef* const skill = SkillAt(player, slot); slot++) {
        // ".skills 3" gives level 2 counted from 0, or the skill's last if it has fewer; ".skills
        // 0" gives -1 and unlearns. Without a number the first level is given and higher ones are
        // kept.
        const int32_t level = std::clamp(words.Int(0, 1), 0, skill->LevelCount()) - 1;
        player.Who.More.Get<Levels>().BySlot[slot] = words.Count() > 0 ? level : std::max(level, LevelAt(player, slot));
    }
    SkillPanel::Send(player);
}

const Area learning("Learning",
                    {.Requests = {{FmiCmd::FMI_CTOS_ER_ADDSKILLSTEP, OnLearn}}, .GmCommands = {{".skills", LearnAll}}});

}

void SkillPanel::Send(Player& player)
{
    constexpr size_t CloseSlot = CombatMessages::CloseSkillSlot, CastSlot = 65;
    std::vector<SkillMessages::Skill> slots(SkillMessages::SkillSlots, {.Id = -1, .Level = -1});
    // Stops at the first slot without a skill. Unlearnt skills are sent too, with level -1.
    for (int32_t slot = 0; SkillAt(player, slot); slot++)
        slots[size_t(slot)] = {.Id = FirstErid + slot, .Level = LevelAt(player, slot)};
    // Written after the loop, so these two hold whatever the book has in their slots.
    slots[CloseSlot] = {.Id = CloseErid};
    slots[CastSlot] = {.Id = CastErid};
    player.Send(SkillMessages::SkillList(slots));
}

std::optional<SkillPanel::Entry> SkillPanel::Learnt(Player& player, int32_t erid)
{
    // The erid less FirstErid is the slot: 0x7105 is slot 5. Without a skill or a level there is
    // no entry.
    const ZelkSkillDef* const skill = erid >= FirstErid ? SkillAt(player, erid - FirstErid) : nullptr;
    const ZelkSkillLevel* const level = skill ? skill->Level(LevelAt(player, erid - FirstErid)) : nullptr;
    return level ? std::optional(Entry{skill, level}) : std::nullopt;
}

bool SkillPanel::HasLearnt(Player& player)
{
    // Looks at the values, as ".skills 0" leaves entries of -1 behind.
    return std::ranges::any_of(player.Who.More.Get<Levels>().BySlot, [](const auto& entry) { return entry.second >= 0; });
}

std::vector<SkillPanel::Entry> SkillPanel::All(Player& player)
{
    std::vector<Entry> all;
    for (const auto& [slot, _] : player.Who.More.Get<Levels>().BySlot)
        if (const auto entry = Learnt(player, FirstErid + slot))
            all.push_back(*entry);
    return all;
}

int32_t SkillPanel::PassiveBonus(Player& player)
{
    constexpr int32_t Passive = 5;
    int32_t bonus = 0;
    // A skill counts with the attack of the level he has now, not the sum of its levels: passives
    // with 12 and 8 give 20.
    for (const Entry& entry : All(player))
        if (entry.Skill->skillType == Passive)
            bonus += entry.Level->attack;
    return bonus;
}

}
