/*
 * Converts between a count of ticks since 1 January of year 1 and calendar fields, with
 * std::chrono doing the calendar arithmetic. Dates go through whole days counted from FirstDay,
 * and times of day are plain division of the ticks. Make refuses bad fields with an empty result,
 * while the constructor, FromUnixSeconds and the Add methods throw. The Add methods share Moved,
 * which checks both the step and the sum.
 */
#include "Base/DateTime.h"

#include "Base/Clock.h"
#include "Base/Errors.h"

#include <chrono>
#include <cmath>

namespace Zelk::Base {

namespace {

using namespace std::chrono;

constexpr int64_t TicksPerMillisecond = DateTime::TicksPerSecond / 1000;
constexpr sys_days FirstDay = year(1) / January / 1;
constexpr int64_t LastTick = ((sys_days(year(10000) / January / 1) - FirstDay).count()) * DateTime::TicksPerDay - 1;
// FirstDay lies 719,162 days before 1970, a negative count in sys_days, hence the minus sign.
constexpr int64_t UnixEpoch = -FirstDay.time_since_epoch().count() * DateTime::TicksPerDay;

DateTime Checked(int64_t ticks)
{
    if (ticks < 0 || ticks > LastTick)
        throw ArgumentOutOfRange("ticks", "no such date");
    return DateTime(ticks);
}

sys_days DayOf(DateTime moment) { return FirstDay + days(moment.Ticks() / DateTime::TicksPerDay); }
year_month_day Calendar(DateTime moment) { return DayOf(moment); }

DateTime Moved(DateTime from, double count, int64_t unit)
{
    const double ticks = count * double(unit);
    // Written as a negation so that NaN is refused too. The limit also keeps llrint in range and
    // the sum below from overflowing, as twice LastTick still fits into 64 bits. AddDays(1.5)
    // moves by 1,296,000,000,000 ticks.
    if (!(std::abs(ticks) <= double(LastTick)))
        throw ArgumentOutOfRange("value", "no such date");
    return Checked(from.Ticks() + std::llrint(ticks));
}

}

std::optional<DateTime> DateTime::Make(int year, int month, int day, int hour, int minute, int second)
{
    const bool timeFits = hour >= 0 && hour < 24 && minute >= 0 && minute < 60 && second >= 0 && second < 60;
    // Year and month must be tested before the day, because DaysInMonth throws for bad ones where
    // this has to return nothing.
    if (year < 1 || year > 9999 || month < 1 || month > 12 || day < 1 || day > DaysInMonth(year, month) || !timeFits)
        return std::nullopt;
    const sys_days date =
        year_month_day(std::chrono::year(year), std::chrono::month(unsigned(month)), std::chrono::day(unsigned(day)));
    return DateTime((date - FirstDay).count() * TicksPerDay + (hour * 3600 + minute * 60 + second) * TicksPerSecond);
}

DateTime::DateTime(int year, int month, int day, int hour, int minute, int second, int millisecond)
{
    const std::optional<DateTime> moment = Make(year, month, day, hour, minute, second);
    if (!moment || millisecond < 0 || millisecond > 999)
        throw ArgumentOutOfRange("date", "no such date");
    _ticks = moment->_ticks + millisecond * TicksPerMillisecond;
}

DateTime DateTime::FromUnixSeconds(int64_t seconds)
{
    // Tested before the multiplication, which could overflow otherwise. Taken as double because
    // the absolute value of the lowest int64_t does not exist as an integer. Checked then refuses
    // what lies before year 1.
    if (std::abs(double(seconds)) > double(LastTick / TicksPerSecond))
        throw ArgumentOutOfRange("seconds", "no such date");
    return Checked(UnixEpoch + seconds * TicksPerSecond);
}

DateTime DateTime::UtcNow() { return Clock::Read().Utc; }

DateTime DateTime::Now()
{
    // One reading serves both the time and the offset, so they belong to the same moment.
    const Clock::Reading now = Clock::Read();
    return now.Utc.AddMinutes(now.LocalOffsetMinutes);
}

int DateTime::Year() const { return int(Calendar(*this).year()); }
int DateTime::Month() const { return int(unsigned(Calendar(*this).month())); }
int DateTime::Day() const { return int(unsigned(Calendar(*this).day())); }
int DateTime::Hour() const { return int(_ticks / (3600 * TicksPerSecond) % 24); }
int DateTime::Minute() const { return int(_ticks / (60 * TicksPerSecond) % 60); }
int DateTime::Second() const { return int(_ticks / TicksPerSecond % 60); }
int DateTime::Millisecond() const { return int(_ticks / TicksPerMillisecond % 1000); }
// c_encoding counts from Sunday as 0, so the order of the enumerators in Weekday must stay.
Weekday DateTime::DayOfWeek() const { return Zelk::Base::Weekday(weekday(DayOf(*this)).c_encoding()); }
int DateTime::DayOfYear() const { return int((DayOf(*this) - sys_days(Calendar(*this).year() / January / 1)).count()) + 1; }
DateTime DateTime::Date() const { return DateTime(_ticks - _ticks % TicksPerDay); }

int DateTime::IsoWeek() const
{
    // A week belongs to the year of its Thursday.
    const sys_days thursday = DayOf(*this) + days(4 - int(weekday(DayOf(*this)).iso_encoding()));
    const sys_days newYear = year_month_day(thursday).year() / January / 1;
    // 1 January 2021 is a Friday, so its Thursday is 31 December 2020, 365 days after that year's
    // first: 365 / 7 + 1 makes week 53.
    return int((thursday - newYear).count()) / 7 + 1;
}

// Each part is divided by itself, which rounds down as ticks count from year 1: half a second
// before 1970 gives -1.
int64_t DateTime::UnixSeconds() const { return _ticks / TicksPerSecond - UnixEpoch / TicksPerSecond; }

int DateTime::DaysInMonth(int year, int month)
{
    if (year < 1 || year > 9999 || month < 1 || month > 12)
        throw ArgumentOutOfRange("month");
    return int(unsigned((std::chrono::year(year) / std::chrono::month(unsigned(month)) / last).day()));
}

DateTime DateTime::AddDays(double days) const { return Moved(*this, days, TicksPerDay); }
DateTime DateTime::AddHours(double hours) const { return Moved(*this, hours, 3600 * TicksPerSecond); }
DateTime DateTime::AddMinutes(double minutes) const { return Moved(*this, minutes, 60 * TicksPerSecond); }
DateTime DateTime::AddSeconds(double seconds) const { return Moved(*this, seconds, TicksPerSecond); }

}
