/*
 * Tells the time of day and the weekday, either the real local ones or those set by command. A set
 * time is kept as the moment its midnight would have been, so the clock runs on from there, while
 * a set weekday stays until it is changed.
 */
#include "Server/Core/FeatureClock.h"

#include "Base/DateTime.h"
#include "Base/Format.h"
#include "Base/Numbers.h"
#include "Base/Text.h"

namespace Server {

using Zelk::Base::DateTime;
using Zelk::Base::ParseInt;

namespace {

std::optional<int32_t> SecondsOf(std::string_view text)
{
    const auto fields = Zelk::Base::Split(text, ':');
    const auto field = [&](size_t i) { return i < fields.size() ? ParseInt(fields[i]).value_or(0) % 60 : 0; };
    const auto first = fields.empty() ? std::nullopt : ParseInt(fields[0]);
    if (!first || *first < 0 || *first > 2359)
        return {};
    // A lone number holds hours and minutes together: 1930 gives the same 70200 seconds as 19:30.
    return fields.size() == 1 ? FeatureClock::At(*first / 100, *first % 100) : FeatureClock::At(*first, field(1)) + field(2);
}

}

bool FeatureClock::Obey(const GameWorld& world, const GmWords& words)
{
    if (words.Text(0) == "gun") {
        // Numbers wrap round the week, so 8 becomes 1. A missing, unreadable or negative one
        // brings back the real weekday.
        _weekday = words.Int(1, -1) >= 0 ? std::optional(words.Int(1) % 7) : std::nullopt;
        return true;
    }
    if (words.Text(0) != "saat")
        return false;
    const auto seconds = SecondsOf(words.Text(1));
    // Now counts in milliseconds, so 19:30 puts midnight 70200000 before it. A time that can't be
    // read brings back the real clock.
    _midnight = seconds ? std::optional(world.Now - *seconds * int64_t(1000)) : std::nullopt;
    return true;
}

int32_t FeatureClock::Seconds(const GameWorld& world) const
{
    const DateTime now = world.LocalTime();
    return _midnight ? int32_t((world.Now - *_midnight) / 1000 % At(24)) : At(now.Hour(), now.Minute()) + now.Second();
}

int32_t FeatureClock::Weekday(const GameWorld& world) const { return _weekday.value_or(int32_t(world.LocalTime().DayOfWeek())); }

bool FeatureClock::Between(const GameWorld& world, int32_t from, int32_t until) const
{
    const int32_t now = Seconds(world);
    // A span that ends before it begins runs over midnight: 22:00 until 2:00 holds at 23:00 and
    // 1:00, but not at 2:00. With equal ends it never holds.
    return from <= until ? now >= from && now < until : now >= from || now < until;
}

std::string FeatureClock::Text(const GameWorld& world) const
{
    return _midnight ? Zelk::Base::Format("{0:00}:{1:00}", Seconds(world) / 3600, Seconds(world) / 60 % 60) : "off";
}

}
