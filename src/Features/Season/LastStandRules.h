#pragma once

#include "Base/Vector.h"
#include "Features/Season/LastStandState.h"

#include <array>
#include <optional>

/// What the player is shown of the last stand; the server does the damage. Every state may be null.
namespace Zelk::Talvor::LastStandRules {

using Base::Vec2;

constexpr std::array<uint8_t, 3> DefaultDamagePct{2, 4, 8};    // by phase; later ones as the last

struct Circle {
    Vec2 Center;
    float Radius = 0;
};
float Progress(const LastStandState* s, double now);    // of the shrinking, 0 .. 1
Circle Zone(const LastStandState* s, double now);
bool Running(const LastStandState* s);
bool Shrinking(const LastStandState* s, double now);
bool IsFinal(const LastStandState* s);
int32_t PhaseShown(const LastStandState* s);    // the final one counts as the one before

bool InSafe(const LastStandState* s, Vec2 p);    // a camp protects it
bool Outside(const LastStandState* s, double now, Vec2 p);
float DistanceIn(const LastStandState* s, double now, Vec2 p);    // back into the zone
int32_t DamagePct(const LastStandState* s);

enum class Line : int32_t { NoData, Wait, Hold, Shrink, Done, Final, Over };
struct Count {
    LastStandRules::Line Line = Line::NoData;
    int64_t Seconds = 0;    // -1: the end is unknown
    bool operator==(const Count&) const = default;
};
Count Countdown(const LastStandState* s, int64_t now);
std::string Clock(int64_t seconds);

enum class FlagLine : int32_t { Hidden, NotYet, Spawning, Center, Mine, Carried, Ground, Delivered, Gone };
FlagLine FlagOf(const LastStandState* s, uint32_t selfCrid);
std::optional<Vec2> FlagPos(const LastStandState* s);    // none while it is not on the field

}
