#include "Base/Clock.h"

#include "Base/LocalTime.h"

#include <atomic>
#include <chrono>
#include <ctime>

namespace Zelk::Base::Clock {

namespace {

using Steady = std::chrono::steady_clock;

const Steady::time_point Start = Steady::now();
std::atomic<int64_t> skipped = 0;    // nanoseconds
std::atomic<int64_t> age = 0, dateAhead = 0;    // likewise; that tests have set

/// Where both clocks of the device stand. Negative: they run.
std::atomic<int64_t> stoppedSteady = -1, stoppedSystem = -1;

int64_t SteadyNow()
{
    const int64_t stopped = stoppedSteady.load(std::memory_order_relaxed);
    return stopped >= 0 ? stopped : std::chrono::nanoseconds(Steady::now() - Start).count();
}

int64_t SystemNow()
{
    const int64_t stopped = stoppedSystem.load(std::memory_order_relaxed);
    return stopped >= 0 ? stopped : std::chrono::nanoseconds(std::chrono::system_clock::now().time_since_epoch()).count();
}

/// Asks the system once for a quarter of an hour: zones change their offset at no other time.
int LocalOffsetMinutes(std::time_t now)
{
    constexpr std::time_t Quarter = 15 * 60;
    thread_local std::time_t knownFor = -1;
    thread_local int minutes = 0;
    if (now / Quarter != knownFor) {
        std::tm local = {};
        localtime_r(&now, &local);
        minutes = int(local.tm_gmtoff / 60);
        knownFor = now / Quarter;
    }
    return minutes;
}

Reading Device()
{
    using namespace std::chrono;
    const nanoseconds ahead(skipped.load(std::memory_order_relaxed));
    const nanoseconds sinceEpoch = nanoseconds(SystemNow() + dateAhead.load(std::memory_order_relaxed)) + ahead;
    const int64_t seconds = floor<std::chrono::seconds>(sinceEpoch).count();
    const int64_t rest = duration_cast<nanoseconds>(sinceEpoch - std::chrono::seconds(seconds)).count();
    return {
        .Nanoseconds = age.load(std::memory_order_relaxed) + SteadyNow() + ahead.count(),
        .Utc = DateTime(DateTime::FromUnixSeconds(seconds).Ticks() + rest / 100),
        .LocalOffsetMinutes = LocalOffsetMinutes(seconds),
    };
}

}

std::function<Reading()> Source;

Reading Read() { return Source ? Source() : Device(); }
double Seconds() { return double(Read().Nanoseconds) * 1e-9; }
int64_t Milliseconds() { return Read().Nanoseconds / 1'000'000; }
void Skip(double seconds) { skipped += int64_t(std::max(seconds, 0.0) * 1e9); }

void SetDate(DateTime utc) { dateAhead += (utc.Ticks() - Device().Utc.Ticks()) * 100; }
void SetAge(double seconds) { age = int64_t(seconds * 1e9); }
double Age() { return double(age) * 1e-9; }

Stopped::Stopped()
{
    stoppedSystem = SystemNow();
    stoppedSteady = SteadyNow();
}

Stopped::~Stopped() { stoppedSystem = stoppedSteady = -1; }

}

namespace Zelk::Base {

DateTime ToLocal(DateTime utc)
{
    return utc.AddMinutes(Clock::Source ? Clock::Source().LocalOffsetMinutes : Clock::LocalOffsetMinutes(utc.UnixSeconds()));
}

}
