/*
 * Brings a played character to the point where a skill can be learned, learns it and waits until
 * the client's state shows the result. LearnSkill settles the character level first and the
 * experience second, and EarnExp supplies what is missing through a chat command. A skill already
 * learned ends it early with a note, a missing table entry or a refusal with a failure.
 */
#include "SelfTests/Gameplay/LearnSkill.h"

#include "Features/Combat/ZelkCombat.h"
#include "Features/Combat/ZelkCombatData.h"
#include "Features/Skills/ZelkSkills.h"
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/Scenario.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Skills::ZelkSkillLevel;
using Skills::ZelkSkills;
using Skills::ZelkSkillSlot;

namespace {

Routine EarnExp(Engine::Ref<Scenario> play, int32_t slot, int32_t need)
{
    constexpr int32_t spare = 10;
    const auto combat = play->client->combat;
    // Asks for the shortfall and a little more: 500 needed with 320 in hand gives 190 and ends at
    // 510. When that reaches the next level a warning is logged, because the experience within the
    // level then starts anew.
    const int64_t give = need - combat->ExpInLevel() + spare;
    const int64_t left = Game::ZelkCombatData::ExpToReach(combat->Level + 1) - combat->Exp;
    if (left >= 1 && give >= left)
        play->Warn(Format("yuva {0}: öğrenme deneyimi {1} bir seviye atlatıyor (kalan {2})", slot, give, left));
    // Read before the command is sent, so that a quick answer still counts as a rise.
    const int64_t before = combat->Exp;
    play->Chat(Format(".exp {0}", give));
    co_await play->WaitFor([combat, before] { return combat->Exp > before; }, 6, ".exp → NUPL_EXP");
}

}

Routine LearnSkill(Engine::Ref<Scenario> play, int32_t slot)
{
    const auto skills = ZelkSkills::Instance;
    // A reference to the live slot, so the wait at the end sees its Level change.
    const ZelkSkillSlot& skill = *skills->Slot(slot);
    if (skill.Learned())
        co_return play->Step(Format("öğrenilmiş: {0} (ekranda sv {1})", skill.ToString(), skill.DisplayLevel()));
    const ZelkSkillLevel* const next = skill.NextLevel();
    if (!next)
        co_return play->Fail(Format("yuva {0}: tabloda seviye yok", slot));
    // The level comes first, because the experience compared below is counted within the current
    // level.
    co_await play->EnsureLevel(std::max(next->requiredCharLevel, 1));
    if (next->studyExp >= 1 && play->client->combat->ExpInLevel() < next->studyExp)
        co_await EarnExp(play, slot, next->studyExp);

    // Taken before the request. The wait wants both a newer success count and a slot level of at
    // least 0, so an earlier success cannot satisfy it.
    const int32_t learnt = skills->LearnsOk;
    if (const Base::Refusal no = skills->Learn(slot))
        co_return play->Fail(Format("öğren yuva {0}: {1}", slot, no.Why()));
    play->Step(Format("4219 öğren: {0} (yuva {1}) para {2} deneyim {3}", skill.Name(), slot, next->studyMoney, next->studyExp));
    co_await play->WaitFor([&] { return skills->LearnsOk > learnt && skill.Level >= 0; }, 6, Format("13013 yuva {0}", slot));
    play->Step(Format("  → {0} ekranda sv {1}", skill.ToString(), skill.DisplayLevel()));
}

}
