/*
 * Holds the calendar, its limits and the replaceable clock to known moments. The last two tests
 * change state of the whole process, Clock::Source and TZ, and put it back before they end, as
 * later tests would otherwise read a false time.
 */
#include "Base/Clock.h"
#include "Base/Errors.h"
#include "Base/LocalTime.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <ctime>

using namespace Zelk::Base;

TEST(DateTime, KnowsTheCalendar)
{
    // An ISO week belongs to the year of its Thursday: for 3 January 2021 that is 31 December
    // 2020, hence week 53. 29 February is day 31 + 29 = 60.
    const struct { DateTime date; Weekday weekday; int dayOfYear, isoWeek; } cases[] = {
        {{1, 1, 1}, Weekday::Monday, 1, 1},
        {{2024, 2, 29}, Weekday::Thursday, 60, 9},
        {{2021, 1, 3}, Weekday::Sunday, 3, 53},        // still the last week of 2020
        {{2024, 12, 30}, Weekday::Monday, 365, 1},     // already the first of 2025
        {{9999, 12, 31, 23, 59, 59}, Weekday::Friday, 365, 52},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(c.date.DayOfWeek(), c.weekday);
        EXPECT_EQ(c.date.DayOfYear(), c.dayOfYear);
        EXPECT_EQ(c.date.IsoWeek(), c.isoWeek);
    }
    const DateTime moment(2024, 2, 29, 23, 59, 58, 997);
    EXPECT_EQ(moment.Year() * 10000 + moment.Month() * 100 + moment.Day(), 20240229);
    EXPECT_EQ(moment.Hour() * 10000 + moment.Minute() * 100 + moment.Second(), 235958);
    EXPECT_EQ(moment.Millisecond(), 997);
    EXPECT_EQ(moment.Date(), DateTime(2024, 2, 29));
    // Divisible by 100 but not by 400, so no leap year.
    EXPECT_EQ(DateTime::DaysInMonth(1900, 2), 28);
}

TEST(DateTime, RefusesMomentsThatNeverWere)
{
    EXPECT_TRUE(DateTime::Make(2024, 2, 29, 23, 59, 59));
    // Parts left out of a row are 0. Each row breaks one limit, down to hour 24 and second 60.
    const int parts[][6] = {{2023, 2, 29}, {0, 1, 1}, {10000, 1, 1}, {2024, 13, 1}, {2024, 1, 0}, {2024, 1, 1, 24}, {2024, 1, 1, 0, -1}, {2024, 1, 1, 0, 0, 60}};
    for (const auto& p : parts)
        EXPECT_FALSE(DateTime::Make(p[0], p[1], p[2], p[3], p[4], p[5])) << p[0] << '-' << p[1] << '-' << p[2];
    EXPECT_THROW(DateTime(2023, 2, 29), ArgumentOutOfRange);
    EXPECT_THROW(DateTime::FromUnixSeconds(INT64_MAX), ArgumentOutOfRange);
    EXPECT_THROW(DateTime::FromUnixSeconds(253402300800), ArgumentOutOfRange);
    EXPECT_THROW(DateTime().AddSeconds(-1), ArgumentOutOfRange);
    EXPECT_THROW(DateTime().AddDays(1e300), ArgumentOutOfRange);
}

TEST(DateTime, CountsInUnixSecondsAndMoves)
{
    EXPECT_EQ(DateTime::FromUnixSeconds(0), DateTime(1970, 1, 1));
    EXPECT_EQ(DateTime::FromUnixSeconds(253402300799), DateTime(9999, 12, 31, 23, 59, 59));
    EXPECT_EQ(DateTime(2001, 9, 9, 1, 46, 40).UnixSeconds(), 1'000'000'000);
    EXPECT_EQ(DateTime(1969, 12, 31, 23, 59, 59).UnixSeconds(), -1);
    EXPECT_EQ(DateTime(2024, 2, 28).AddDays(1.5), DateTime(2024, 2, 29, 12));
    // Midnight less an hour is 23:00 on the day before, then 23:30, and 0.25 s are 250 ms.
    EXPECT_EQ(DateTime(2024, 1, 1).AddHours(-1).AddMinutes(30).AddSeconds(0.25), DateTime(2023, 12, 31, 23, 30, 0, 250));
    EXPECT_EQ(DateTime(2024, 1, 2).SecondsSince(DateTime(2024, 1, 1)), 86400);
}

TEST(Clock, CanBeTurned)
{
    Clock::Reading now{.Nanoseconds = 5'000'000'000, .Utc = DateTime(2024, 1, 1, 23), .LocalOffsetMinutes = 180};
    // Holds now by reference, so the changes below move the clock; it must be taken out before now
    // dies.
    Clock::Source = [&] { return now; };
    const Clock::Stopwatch watch;
    now.Nanoseconds += 1'500'000'000;
    EXPECT_EQ(watch.ElapsedMs(), 1500);
    EXPECT_EQ(Clock::Milliseconds(), 6500);
    EXPECT_EQ(DateTime::UtcNow(), DateTime(2024, 1, 1, 23));
    // 180 minutes after 23:00 is 2:00 on the next day.
    EXPECT_EQ(DateTime::Now(), DateTime(2024, 1, 2, 2));

    Clock::Source = nullptr;
    const double before = Clock::Seconds();
    EXPECT_GE(Clock::Seconds(), before);
    EXPECT_GT(DateTime::UtcNow(), DateTime(2024, 1, 1));
}

TEST(Clock, ALocalTimeFollowsItsOwnSeason)
{
    const char* const set = getenv("TZ");
    // Copied, since setenv may overwrite what getenv points to.
    const std::string before = set ? set : "";
    // In this POSIX form -1 means an hour ahead of UTC; summer time, from the last Sunday of March
    // to that of October, adds another.
    setenv("TZ", "CET-1CEST,M3.5.0,M10.5.0/3", 1);
    tzset();
    EXPECT_EQ(ToLocal(DateTime(2024, 1, 15, 12)), DateTime(2024, 1, 15, 13));
    EXPECT_EQ(ToLocal(DateTime(2024, 7, 15, 12)), DateTime(2024, 7, 15, 14));
    set ? setenv("TZ", before.c_str(), 1) : unsetenv("TZ");
    tzset();
}
