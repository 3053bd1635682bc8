#pragma once

#include "Server/Core/Area.h"

namespace Server {

/// The weekday and the time of day as one feature sees them: the world's, until a game master sets them for it alone.
class FeatureClock {
public:
    static constexpr int32_t At(int32_t hour, int32_t minute = 0) { return (hour * 60 + minute) * 60; }

    /// "saat 16:00:20", "saat 1030", "gun 3"; any other value gives the world's back. False: the words mean something else.
    bool Obey(const GameWorld& world, const GmWords& words);

    int32_t Seconds(const GameWorld& world) const;    // since midnight
    int32_t Weekday(const GameWorld& world) const;    // 0 is Sunday
    bool Between(const GameWorld& world, int32_t from, int32_t until) const;
    std::string Text(const GameWorld& world) const;    // "16:00", or "off" while it is the world's

private:
    std::optional<int64_t> _midnight;    // in the world's time
    std::optional<int32_t> _weekday;
};

}
