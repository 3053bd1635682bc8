#pragma once

#include <compare>
#include <cstdint>
#include <optional>

namespace Zelk::Base {

enum class Weekday { Sunday, Monday, Tuesday, Wednesday, Thursday, Friday, Saturday };

/// A moment on the calendar, without a zone, from year 1 to 9999 in steps of 100 nanoseconds.
class DateTime {
public:
    static constexpr int64_t TicksPerSecond = 10'000'000;
    static constexpr int64_t TicksPerDay = 86'400 * TicksPerSecond;

    DateTime() = default;    // 1 January of year 1
    explicit DateTime(int64_t ticks) : _ticks(ticks) {}
    DateTime(int year, int month, int day, int hour = 0, int minute = 0, int second = 0, int millisecond = 0);    // throws ArgumentOutOfRange
    static std::optional<DateTime> Make(int year, int month, int day, int hour = 0, int minute = 0, int second = 0);    // none when there is no such moment
    static DateTime FromUnixSeconds(int64_t seconds);

    // The device's clocks; a test can turn them (Clock.h).
    static DateTime UtcNow();
    static DateTime Now();

    int Year() const;
    int Month() const;
    int Day() const;
    int Hour() const;
    int Minute() const;
    int Second() const;
    int Millisecond() const;
    Weekday DayOfWeek() const;
    int DayOfYear() const;
    int IsoWeek() const;
    DateTime Date() const;    // midnight
    int64_t Ticks() const { return _ticks; }
    int64_t UnixSeconds() const;
    static int DaysInMonth(int year, int month);

    DateTime AddDays(double days) const;
    DateTime AddHours(double hours) const;
    DateTime AddMinutes(double minutes) const;
    DateTime AddSeconds(double seconds) const;
    double SecondsSince(DateTime earlier) const { return double(_ticks - earlier._ticks) / double(TicksPerSecond); }

    auto operator<=>(const DateTime&) const = default;

private:
    int64_t _ticks = 0;
};

}
