#pragma once

#include <cstdint>
#include <vector>

// The events of a season, as far as the calendar and the dungeons read them. The messages are not built yet.
namespace Zelk::Protocol::Game {

struct TalvorActivityInfo {
    uint16_t Id = 0;
    uint8_t Kind = 0;
};

struct TalvorCalendarSlot {
    uint8_t Weekday = 0;
    uint16_t Minute = 0, Activity = 0, Length = 0;
};

struct TalvorDungeonRow {
    uint16_t Scene = 0;
    uint8_t Today = 0, Limit = 0, GroupLeft = 0;
    uint32_t Fee = 0;
    uint8_t Flags = 0;
};

struct TalvorEventsInfo {
    std::vector<TalvorActivityInfo> Activities;
    std::vector<TalvorCalendarSlot> Calendar;
};

}
