/*
 * Turns the server's battle messages into the states and flag events that the game works with.
 * From sets the plain values first, then ReadZone and ReadFlag complete the same state; ReadZone
 * relies on the server time already being in it. Places, radii and sent times are bounded on the
 * way in.
 */
#include "Features/Season/LastStandAdapter.h"

#include "Game/Modules/ZelkServerClock.h"

namespace Zelk::Talvor::LastStandAdapter {

using namespace Protocol::Game;

namespace {

// Finite comes first, because clamp alone would let NaN through.
float Length(float sent) { return std::clamp(Finite(sent), 0.0f, MaxMeters); }
float Coordinate(float sent) { return std::clamp(Finite(sent), -MaxMeters, MaxMeters); }
int64_t Time(int64_t sent) { return sent < 1 ? 0 : Game::ZelkServerClock::SafeUnix(sent); }

void ReadZone(LastStandState& s, const TalvorBattleState& b)
{
    const int64_t end = Time(b.PhaseEndUnix);
    s.Cx = s.Nx = Coordinate(b.CenterX);
    s.Cz = s.Nz = Coordinate(b.CenterZ);
    s.R = Length(b.Radius);
    s.Nr = Length(b.TargetRadius);
    if (b.Phase == LastStandPhase::Before) {
        s.LastStandStartUnix = s.ShrinkStartUnix = s.ShrinkEndUnix = end;
        s.Nr = s.R;
    } else if (IsFinal(b)) {
        // The last circle stands still, at the target radius or, without one, at the current
        // radius.
        s.R = s.Nr = s.Nr > 0 ? s.Nr : s.R;
    } else {
        // The message names only an end, so the shrinking counts from now: at 1000 with an end of
        // 1060 it lasts 60 seconds. An end already past becomes now, which keeps the span from
        // turning negative.
        s.ShrinkStartUnix = s.ServerNowUnix;
        s.ShrinkEndUnix = std::max(s.ServerNowUnix, end);
    }
}

void ReadFlag(LastStandState& s, const TalvorBattleState& b, const NameOf& nameOf)
{
    // Numbers above Delivered, Gone among them, are read as None.
    s.Flag = b.FlagState <= uint8_t(FlagState::Delivered) ? FlagState(b.FlagState) : FlagState::None;
    s.Carrier = s.Flag == FlagState::Carried ? b.CarrierCrid : 0;
    if (s.Carrier != 0 && nameOf)
        s.CarrierName = nameOf(s.Carrier);
    s.CarrierCamp = b.CarrierCamp;
    s.Fx = Coordinate(b.FlagX);
    s.Fz = Coordinate(b.FlagZ);
    s.FlagTimeUnix = Time(s.Flag == FlagState::None && b.Phase == LastStandPhase::Before ? b.PhaseEndUnix : b.FlagTimeUnix);
}

}

LastStandState From(const TalvorBattleState& b, int64_t now, int32_t count, const NameOf& nameOf)
{
    // A final phase reveals the count: phase 4 without an end gives 3, and
    // LastStandPhase::Final(3) is 4 again.
    LastStandState s{.ServerNowUnix = now,
                     .Phase = b.Phase,
                     .PhaseCount = uint8_t(std::clamp(IsFinal(b) ? b.Phase - 1 : count, 1, MaxPhaseCount)),
                     .DamagePct = b.DamagePercent,
                     .Camps = {{LastStandCamp::Red, RedCamp.X, RedCamp.Y, DeliverRadius, CampSafeRadius},
                               {LastStandCamp::Blue, BlueCamp.X, BlueCamp.Y, DeliverRadius, CampSafeRadius}},
                     .ScoreRed = uint32_t(std::max(b.RedScore, 0)),
                     .ScoreBlue = uint32_t(std::max(b.BlueScore, 0))};
    s.CampSafe = s.Phase <= s.PhaseCount;
    ReadZone(s, b);
    ReadFlag(s, b, nameOf);
    return s;
}

std::optional<FlagEvent> Flag(const SPackMessage& m, const NameOf& nameOf)
{
    // One crid and two coordinates, four bytes each, read in that order.
    constexpr size_t Size = 12;
    if (m.Cmd != TalvorCmd::ZELK_STOC_FLAG || m.Data.size() != Size || m.Para1 < TalvorFlagEvent::Spawned
        || m.Para1 > TalvorFlagEvent::Removed)
        return std::nullopt;
    ArchiveReader reader(m.Data);
    FlagEvent event{.Kind = FlagEventKind(m.Para1), .Camp = uint8_t(m.Para2), .Crid = reader.U32()};
    event.X = Coordinate(reader.F32());
    event.Z = Coordinate(reader.F32());
    if (event.Crid != 0 && nameOf)
        event.Name = nameOf(event.Crid);
    return event;
}

}
