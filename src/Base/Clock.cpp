/*
 * Puts a reading together from the system's steady and calendar clocks plus offsets kept in
 * atomics. Read answers from Source when it is set and from Device otherwise. Skip shifts both
 * clocks, SetAge the steady one and SetDate the calendar, while Stopped freezes the values beneath
 * these offsets. Slept compares two steady clocks, one of which stands still during sleep.
 */
#include "Base/Clock.h"

#include "Base/LocalTime.h"

#include <atomic>
#include <chrono>
#include <ctime>

namespace Zelk::Base::Clock {

namespace {

#ifdef CLOCK_BOOTTIME
constexpr clockid_t Steady = CLOCK_BOOTTIME;    // counts on while the machine sleeps
#else
constexpr clockid_t Steady = CLOCK_MONOTONIC;
#endif

int64_t NanosecondsOf(clockid_t clock)
{
    std::timespec now = {};
    clock_gettime(clock, &now);
    return int64_t(now.tv_sec) * 1'000'000'000 + now.tv_nsec;
}

const int64_t Start = NanosecondsOf(Steady);
// What the machine had slept before the program began, so that Slept can leave it out. It needs
// Start, which must therefore be defined above it.
const int64_t SleptBefore = Start - NanosecondsOf(CLOCK_MONOTONIC);
std::atomic<int64_t> skipped = 0, sleptInTests = 0;    // nanoseconds
std::atomic<int64_t> age = 0, dateAhead = 0;    // likewise; that tests have set

/// Where both clocks of the device stand. Negative: they run.
std::atomic<int64_t> stoppedSteady = -1, stoppedSystem = -1;

int64_t SteadyNow()
{
    const int64_t stopped = stoppedSteady.load(std::memory_order_relaxed);
    return stopped >= 0 ? stopped : NanosecondsOf(Steady) - Start;
}

int64_t SystemNow()
{
    const int64_t stopped = stoppedSystem.load(std::memory_order_relaxed);
    return stopped >= 0 ? stopped : std::chrono::nanoseconds(std::chrono::system_clock::now().time_since_epoch()).count();
}

/// Asks the system once for a quarter of an hour: zones change their offset at no other time.
int LocalOffsetMinutes(std::time_t now)
{
    // Kept per thread, so no lock is needed. Times 1000 and 1700 both fall into quarter 1 and
    // share one look-up; 1800 begins quarter 2 and asks again.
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
    // Rounds down and not towards zero, so that the rest stays positive before 1970 too: half a
    // second before it gives -1 second and a rest of 500,000,000 ns, which is 5,000,000 ticks.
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

double Slept()
{
    constexpr int64_t nap = 100'000'000;    // less is the time between the two readings
    static std::atomic<int64_t> known = 0;
    const int64_t all = NanosecondsOf(Steady);
    // The two clocks are read one after the other, so small differences mean nothing. With 0
    // known, 60 ms is ignored and 5 s is taken over; after that a result of 5.05 s changes
    // nothing.
    if (const int64_t slept = all - NanosecondsOf(CLOCK_MONOTONIC) - SleptBefore; slept > known + nap)
        known = slept;
    return double(known + sleptInTests) * 1e-9;
}

void Sleep(double seconds)
{
    Skip(seconds);
    sleptInTests += int64_t(seconds * 1e9);
}

// Device already contains earlier shifts, so the difference is added to dateAhead and does not
// replace it. A tick is 100 ns.
void SetDate(DateTime utc) { dateAhead += (utc.Ticks() - Device().Utc.Ticks()) * 100; }
void SetAge(double seconds) { age = int64_t(seconds * 1e9); }
double Age() { return double(age) * 1e-9; }

Stopped::Stopped()
{
    stoppedSystem = SystemNow();
    stoppedSteady = SteadyNow();
}

// Any negative value lets the clocks run again. They go on from the device's present time, so
// readings jump by what passed meanwhile.
Stopped::~Stopped() { stoppedSystem = stoppedSteady = -1; }

}

namespace Zelk::Base {

DateTime ToLocal(DateTime utc)
{
    return utc.AddMinutes(Clock::Source ? Clock::Source().LocalOffsetMinutes : Clock::LocalOffsetMinutes(utc.UnixSeconds()));
}

}
