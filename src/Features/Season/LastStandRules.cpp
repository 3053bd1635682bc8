/*
 * Answers what to show of a last stand at a given moment, computing it afresh from the state and
 * the time without keeping anything. Zone blends the current circle towards the next by Progress;
 * DistanceIn measures against that circle, and Outside adds the protection of the camps. Countdown
 * and FlagOf pick the line of text by phase and flag.
 */
#include "Features/Season/LastStandRules.h"

#include "Features/Season/TalvorRules.h"
#include "Features/Season/TalvorTaskRules.h"

namespace Zelk::Talvor::LastStandRules {

float Progress(const LastStandState* s, double now)
{
    // The times are subtracted as doubles, since a float cannot hold Unix seconds exactly. From
    // 100 to 160, a now of 130 gives 0.5. An empty span counts as finished once its end has come.
    const double start = s ? double(s->ShrinkStartUnix) : 0, end = s ? double(s->ShrinkEndUnix) : 0;
    return start < end ? std::clamp(float((now - start) / (end - start)), 0.0f, 1.0f) : now >= end ? 1 : 0;
}

Circle Zone(const LastStandState* s, double now)
{
    if (!s)
        return {};
    // Before and after the battle the circle stays at its current size. Halfway from radius 100 to
    // 60 it is 80.
    const float share = Running(s) ? Progress(s, now) : 0;
    const Vec2 from{s->Cx, s->Cz}, to{s->Nx, s->Nz};
    return {from + (to - from) * share, s->R + share * (s->Nr - s->R)};
}

bool Running(const LastStandState* s) { return s && s->Phase != LastStandPhase::Before && s->Phase != LastStandPhase::Over; }
bool IsFinal(const LastStandState* s) { return s && s->Phase == LastStandPhase::Final(s->PhaseCount); }
// With three phases, both 4 and Over show as 3.
int32_t PhaseShown(const LastStandState* s) { return s ? std::min(s->Phase, s->PhaseCount) : 0; }

bool Shrinking(const LastStandState* s, double now)
{
    return Running(s) && s->Phase <= s->PhaseCount && now >= double(s->ShrinkStartUnix) && now < double(s->ShrinkEndUnix);
}

bool InSafe(const LastStandState* s, Vec2 p)
{
    const auto protects = [&](const LastStandCamp& camp) {
        // A radius of 0 means no protection, even for a point exactly on the camp.
        return camp.SafeRadius > 0 && (p - Vec2{camp.X, camp.Z}).Length() <= camp.SafeRadius;
    };
    return s && s->CampSafe && std::ranges::any_of(s->Camps, protects);
}

bool Outside(const LastStandState* s, double now, Vec2 p) { return Running(s) && DistanceIn(s, now, p) > 0 && !InSafe(s, p); }

float DistanceIn(const LastStandState* s, double now, Vec2 p)
{
    const Circle zone = Zone(s, now);
    return s ? std::max(0.0f, (p - zone.Center).Length() - zone.Radius) : 0;
}

int32_t DamagePct(const LastStandState* s)
{
    if (!Running(s))
        return 0;
    // Running has excluded phase 0, so the index cannot wrap below zero. Phases 1, 2 and 3 give 2,
    // 4 and 8, and phase 4 gives 8 again.
    return s->DamagePct != 0 ? s->DamagePct : DefaultDamagePct[std::min<size_t>(s->Phase, DefaultDamagePct.size()) - 1];
}

Count Countdown(const LastStandState* s, int64_t now)
{
    const auto until = [now](int64_t time) { return TalvorTaskRules::Until(time, now); };
    if (!s)
        return {Line::NoData};
    if (s->Phase == LastStandPhase::Before)
        return {Line::Wait, until(s->LastStandStartUnix)};
    // Over is 255 and would also pass the test for the final phase, so it is asked first.
    if (s->Phase == LastStandPhase::Over)
        return {Line::Over};
    if (s->Phase > s->PhaseCount)
        return {Line::Final, s->BattleEndUnix >= 1 ? until(s->BattleEndUnix) : -1};
    if (now < s->ShrinkStartUnix)
        return {Line::Hold, until(s->ShrinkStartUnix)};
    return now < s->ShrinkEndUnix ? Count{Line::Shrink, until(s->ShrinkEndUnix)} : Count{Line::Done};
}

std::string Clock(int64_t seconds) { return TalvorRules::Clock(seconds); }

FlagLine FlagOf(const LastStandState* s, uint32_t selfCrid)
{
    if (!s)
        return FlagLine::Hidden;
    switch (s->Flag) {
    case FlagState::None: return s->Phase == LastStandPhase::Before ? FlagLine::NotYet : FlagLine::Spawning;
    case FlagState::Center: return FlagLine::Center;
    // The test for 0 keeps an unknown carrier from matching a selfCrid of 0.
    case FlagState::Carried: return s->Carrier != 0 && s->Carrier == selfCrid ? FlagLine::Mine : FlagLine::Carried;
    case FlagState::Dropped: return FlagLine::Ground;
    case FlagState::Delivered: return FlagLine::Delivered;
    case FlagState::Gone: return FlagLine::Gone;
    }
    return FlagLine::Hidden;
}

std::optional<Vec2> FlagPos(const LastStandState* s)
{
    const bool onField = s && (s->Flag == FlagState::Center || s->Flag == FlagState::Carried || s->Flag == FlagState::Dropped);
    return onField ? std::optional(Vec2{s->Fx, s->Fz}) : std::nullopt;
}

}
