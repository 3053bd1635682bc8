#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

// The last stand: a battle in which a safe circle shrinks, and two camps carry one flag home. Places are metres on the ground,
// times are the server's.
namespace Zelk::Talvor {

enum class FlagState : uint8_t { None, Center, Carried, Dropped, Delivered, Gone };
enum class FlagEventKind : uint16_t { None, Spawned, Picked, Dropped, Delivered, Returned, Removed };

/// Between these two the phases count from 1.
namespace LastStandPhase {
constexpr uint8_t Before = 0, Over = 255;
constexpr uint8_t Final(int32_t count) { return uint8_t(count + 1); }    // follows the last one that shrinks
}

struct LastStandCamp {
    static constexpr uint8_t Red = 1, Blue = 2;

    uint8_t Camp = 0;
    float X = 0, Z = 0;    // where it wants the flag
    float DeliverRadius = 0, SafeRadius = 0;
};

/// The battle at one moment. It is replaced, never changed.
struct LastStandState {
    int64_t ServerNowUnix = 0;
    uint8_t Phase = 0, PhaseCount = 3;
    uint8_t DamagePct = 0;             // outside the zone; 0: as usual in this phase
    int64_t LastStandStartUnix = 0;    // only before it
    int64_t BattleEndUnix = 0;         // 0: unknown

    float Cx = 0, Cz = 0, R = 0;                       // the zone
    float Nx = 0, Nz = 0, Nr = 0;                      // what it shrinks to
    int64_t ShrinkStartUnix = 0, ShrinkEndUnix = 0;    // 0: it stands still
    bool CampSafe = true;                              // near a camp nobody is outside
    std::vector<LastStandCamp> Camps = {};

    FlagState Flag = FlagState::None;
    uint32_t Carrier = 0;
    uint8_t CarrierCamp = 0;    // these two also of who has delivered it
    std::string CarrierName = {};
    float Fx = 0, Fz = 0;
    int64_t FlagTimeUnix = 0;    // when it next appears at the centre
    uint32_t ScoreRed = 0, ScoreBlue = 0;

    const LastStandCamp* CampOf(uint8_t camp) const
    {
        for (const LastStandCamp& each : Camps)
            if (each.Camp == camp)
                return &each;
        return nullptr;
    }
    std::shared_ptr<LastStandState> Clone() const { return std::make_shared<LastStandState>(*this); }
};

struct FlagEvent {
    FlagEventKind Kind = FlagEventKind::None;
    uint8_t Camp = 0;
    uint32_t Crid = 0;    // 0: no player has a part in it
    std::string Name = {};
    float X = 0, Z = 0;
    uint32_t Points = 0;    // the message has neither of these two: the next state tells them
    int64_t TimeUnix = 0;
};

}
