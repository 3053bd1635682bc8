#pragma once

#include "SelfTests/Scenario.h"

namespace Zelk::Skills {
class ZelkSkillBar;
class ZelkSkillFx;
class ZelkSkillStates;
class ZelkSkills;
struct ZelkSkillCast;
struct ZelkSkillLevel;
struct ZelkSkillSlot;
}

namespace Zelk::SelfTests {

/// The skills of a fighter: they are learnt, outlast a new entry, strike, cool down, are refused until then, and leave a state.
class ZelkK6AutoTest final : public Scenario {
public:
    template <typename T>
    using Ref = Engine::Ref<T>;

    Ref<Skills::ZelkSkills> skills;
    Ref<Skills::ZelkSkillFx> fx;
    Ref<Skills::ZelkSkillStates> states;
    Ref<Skills::ZelkSkillBar> bar;
    int32_t fightScene = 31;
    Vec2 trainingArea{186, 119};

    // Places in the list of skills, chosen by what the skills of the profession do.
    std::vector<int32_t> targetSkills;
    int32_t areaSkill = -1, buffSkill = -1;

private:
    struct Use {    // of one skill
        int32_t Slot = 0;
        std::string File;    // of its pictures
        bool IsArea = false, TriesAgainTooSoon = false, AwaitsCooldown = false;
    };

    // ---- The round: ZelkK6AutoTest.cpp
    Routine Steps() override;
    void OnNet(const Net::NetEvent& event) override;
    void Conclude() override;
    Routine AwaitList();
    void ChooseSkills();
    Routine LearnAll();
    Routine Relog(std::string why);
    Routine UseOnAGroup();
    Routine UseOnTheDensestGroup();
    Routine UseBuff();
    Routine AwaitBuffState(int32_t state, float seconds, int32_t flagsBefore);
    void Summarise();
    std::vector<std::pair<int32_t, int32_t>> Learned() const;    // places and levels
    Npc Nearest(float most) const;

    // ---- One skill: ZelkK6AutoTest.UseSkill.cpp
    Routine EnsureMp(float need, std::string what);
    Routine UseSkill(Use use);
    Routine FindTarget(Skills::ZelkSkillSlot* slot);
    Routine FollowCast(Use use, std::shared_ptr<Skills::ZelkSkillCast> cast);
    void CheckEffects(const Skills::ZelkSkillLevel& level, const std::string& name, bool hasDamage);
    Routine TryTooSoon(Skills::ZelkSkillSlot* slot, std::shared_ptr<Skills::ZelkSkillCast> cast);
    Routine AwaitCooldownEnd(Skills::ZelkSkillSlot* slot);

    int32_t _mpUpdates = 0;
    Npc _victim;
    int32_t _nearby = 0;    // to the middle of the group
    struct {                // before a use
        int32_t MpUpdates = 0, CastFx = 0, FlightFx = 0, HitFx = 0, CooldownEnds = 0;
        float Mp = 0;
    } _before;
    Base::Json _record, _records = Base::Json::MakeArray();
};

}
