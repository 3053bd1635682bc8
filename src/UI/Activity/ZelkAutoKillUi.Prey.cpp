#include "UI/Activity/ZelkAutoKillUi.h"

#include "Engine/Core/Time.h"
#include "Features/Combat/ZelkCombat.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Map/ZelkPathFinder.h"
#include "Game/Units/ZelkNpc.h"
#include "Net/NetEvent.h"

// Whom the hunt goes for: who strikes the character, and what is near. What it can do nothing to is left alone for a while.
namespace Zelk::UI {

using Game::ZelkNpc;

void ZelkAutoKillUi::OnNet(const Net::NetEvent& e)
{
    const auto* const blow = e.As<Net::AttackEvent>();
    const double now = Engine::Time::Unscaled();
    if (!blow || !Combat() || blow->Info.TargetCrid != Combat()->SelfCrid())
        return;
    std::erase_if(_struckBy, [now](const auto& earlier) { return now - earlier.second > StrikesFor; });
    _struckBy[blow->Crid] = now;
}

bool ZelkAutoKillUi::Strikes(const ZelkNpc& npc) const
{
    const auto blow = _struckBy.find(npc.crid);
    return blow != _struckBy.end() && npc.isMonster && !npc.dead && Engine::Time::Unscaled() - blow->second < StrikesFor;
}

Ref<ZelkNpc> ZelkAutoKillUi::FindTarget(Vec2 from)
{
    Ref<ZelkNpc> best;
    std::pair<bool, float> least{true, INFINITY};
    for (const auto& [crid, node] : _client->Npcs) {
        const Ref<ZelkNpc> npc = node ? node->Find<ZelkNpc>() : nullptr;
        if (!npc || !(Strikes(*npc) || IsPrey(*npc)))
            continue;
        if (const std::pair rank{IsLeftAlone(*npc), (npc->Pos2() - from).Length()}; rank < least) {
            best = npc;
            least = rank;
        }
    }
    return best;
}

/// Though it has done nothing to him.
bool ZelkAutoKillUi::IsPrey(const ZelkNpc& npc) const
{
    const bool isMonster = npc.isMonster && !npc.isPet && !npc.taskGuard;    // pets and carts are made as monsters, too
    return isMonster && !npc.dead && (npc.Pos2() - Center).Length() <= Range() && !IsLeftAlone(npc);
}

bool ZelkAutoKillUi::IsLeftAlone(const ZelkNpc& npc) const
{
    const auto until = _leftAlone.find(npc.crid);
    return until != _leftAlone.end() && Engine::Time::Unscaled() < until->second;
}

void ZelkAutoKillUi::LeaveAlone(const ZelkNpc& npc)
{
    const double now = Engine::Time::Unscaled();
    std::erase_if(_leftAlone, [now](const auto& earlier) { return earlier.second < now; });
    _leftAlone[npc.crid] = now + LeftAloneFor;
}

/// No way leads there, or one much longer than it looks.
bool ZelkAutoKillUi::IsOutOfTheWay(const ZelkNpc& npc) const
{
    constexpr int32_t mostCells = 20'000;
    constexpr float mostTimes = 2, more = 10;
    const auto* const self = Combat()->SelfClass();
    const float reach = Game::ZelkCombat::KeepsDistance(self) ? Game::ZelkCombat::ClientAttackDistance(self->attackRange) : 0;
    const Vec2 from = SelfPos(), at = npc.Pos2();
    const float distance = (at - from).Length();
    if (!_client->Paths || distance <= std::max(reach, Combat()->SelfApproachRange()))
        return false;
    const Vec2 stand = _client->Paths->SnapWalkable(at + (from - at) * (reach / distance));
    const auto way = _client->Paths->MayReach(from, stand) ? _client->Paths->Find(from, stand, mostCells) : std::nullopt;
    float length = 0;
    Vec2 last = from;
    for (const Vec2 next : way.value_or(Game::ZelkPathFinder::Path()))
        length += (next - std::exchange(last, next)).Length();
    return !way || length > mostTimes * distance + more;
}

/// Behind a fence, on the far side of water, or proof against all blows.
bool ZelkAutoKillUi::IsUseless(const ZelkNpc& npc)
{
    const double now = Engine::Time::Unscaled();
    if (_fight.Crid != npc.crid || _fight.Life != npc.hp)
        _fight = {npc.crid, npc.hp, now};
    return npc.hp >= 0 && now - _fight.Since > UselessAfter;
}

}
