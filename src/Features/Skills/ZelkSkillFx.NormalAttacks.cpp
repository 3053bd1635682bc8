/*
 * Launches the bullets of a normal attack and keeps its hit effect from being shown twice.
 * NormalAttackBullets looks the unit up in tables gathered per profession, launches a bullet for
 * each step that has a visible one, and adds a claim for those that will draw a hit on arrival.
 * When the damage report comes, TakeNormalBulletHit uses up one hit of a matching claim, and true
 * means that the bullet shows it. The tables hold pointers into the skill data file, so they are
 * gathered again when the profession gets another file.
 */
#include "Features/Skills/ZelkSkillFx.h"
#include "Base/Numbers.h"
#include "Engine/Core/Node.h"
#include "Engine/Core/Time.h"
#include "Features/Skills/ZelkSkillDb.h"
#include "Game/Units/ZelkAvatar.h"

// The arrows and bolts of those whose normal attack reaches far.
namespace Zelk::Skills {

namespace {

/// Null unless the step has a bullet that can be seen.
const ZelkBulletRow* BulletOf(const ZelkSkillFx::NormalBulletData& data, const ZelkSkillDamageRow& row)
{
    const auto found = data.bullets.find(row.bullet);
    return row.bullet >= 0 && found != data.bullets.end() && !found->second->flight.empty() ? found->second : nullptr;
}

ZelkSkillFx::NormalBulletData Gather(const ZelkSkillDataFile& file)
{
    ZelkSkillFx::NormalBulletData data;
    data.data = &file;
    // Bullets go in first, because BulletOf looks them up in this same table when drawsHit is
    // worked out below.
    for (const ZelkBulletRow& bullet : file.bullets)
        data.bullets[bullet.id] = &bullet;
    for (const ZelkSkillDef& skill : file.skills)
        for (const ZelkSkillLevel& level : skill.levels) {
            // emplace keeps the first level found for a unit; a later duplicate changes nothing.
            data.byUnit.emplace(level.unit, &level);
            data.drawsHit |=
                skill.id == file.normalAttackSkill && std::ranges::any_of(level.damages, [&](const ZelkSkillDamageRow& row) {
                    const ZelkBulletRow* bullet = BulletOf(data, row);
                    return bullet && bullet->Flies() && !bullet->hit.empty();
                });
        }
    return data;
}

}

void ZelkNormalBulletClaims::Add(uint32_t attacker, uint32_t target, int32_t count, double until)
{
    // Bounds the list when reports fail to come: a 65th claim pushes out the oldest.
    constexpr size_t mostClaims = 64;
    if (count >= 1)
        _list.push_back({attacker, target, count, until});
    if (_list.size() > mostClaims)
        _list.pop_front();
}

bool ZelkNormalBulletClaims::Take(uint32_t attacker, uint32_t target, double now)
{
    for (auto claim = _list.begin(); claim != _list.end();) {
        // Outdated claims are dropped on the way to the match; those behind it stay until a later
        // call.
        if (claim->Until < now) {
            claim = _list.erase(claim);
        } else if (claim->Attacker == attacker && claim->Target == target) {
            if (--claim->Count == 0)
                _list.erase(claim);
            return true;
        } else {
            ++claim;
        }
    }
    return false;
}

bool ZelkSkillFx::TakeNormalBulletHit(uint32_t attacker, uint32_t target)
{
    return bulletFx && Claims.Take(attacker, target, Engine::Time::Now());
}

const ZelkSkillFx::NormalBulletData* ZelkSkillFx::NormalBulletsOf(int32_t profession)
{
    static std::map<int32_t, NormalBulletData> known;
    const ZelkSkillDataFile* file = ZelkSkillDb::DataFor(profession);
    if (!file)
        return nullptr;
    NormalBulletData& data = known[profession];
    if (data.data != file)
        data = Gather(*file);
    return &data;
}

bool ZelkSkillFx::NormalBulletHits(int32_t profession)
{
    const NormalBulletData* data = NormalBulletsOf(profession);
    return data && data->drawsHit;
}

int32_t ZelkSkillFx::NormalAttackBullets(const Ref<Game::ZelkAvatar>& avatar, uint32_t unit, const Place& target, Vec2 targetPos,
                                         uint32_t targetCrid)
{
    const NormalBulletData* data = bulletFx && avatar ? NormalBulletsOf(avatar->profession) : nullptr;
    if (!data || !data->byUnit.contains(int32_t(unit)))
        return 0;
    const ZelkSkillLevel& level = *data->byUnit.at(int32_t(unit));
    const Place owner = &avatar->MyNode();
    int32_t count = 0, claims = 0;
    float latest = 0;
    for (const ZelkSkillDamageRow& row : level.damages) {
        const ZelkBulletRow* bullet = BulletOf(*data, row);
        if (!bullet)
            continue;
        count++;
        LoadSoon(bullet);
        // With an action time of 0.8 s, createPct 0.25 and a row delay of 0.5, the bullet starts
        // after 0.8 * 0.75 = 0.6 s. A negative row delay counts as 0.
        const float delay = level.ActionTime() * (Base::Clamp01(level.createPct) + std::max(row.delay, 0.0f));
        Launch(nullptr, *bullet, owner, Skeleton(owner), target, targetPos, delay, bullet->Flies(), bullet->Flies());
        if (bullet->Flies() && hitFx && !bullet->hit.empty() && target && row.calcType != 0) {
            claims++;
            latest = std::max(latest, delay);
        }
    }
    // One claim covers the whole attack: two such bullets with delays of 0.2 and 0.6 s give a
    // count of 2 that lasts 3.6 s from now. Add ignores a count of 0.
    if (targetCrid != 0)
        Claims.Add(avatar->crid, targetCrid, claims, Engine::Time::Now() + latest + NormalClaimSeconds);
    NormalBullets += count > 0;
    if (count > 0 && Journal())
        Note(Base::Format("normal saldırı birim {0} (meslek {1}) mermi {2}", unit, avatar->profession, count));
    return count;
}

}
