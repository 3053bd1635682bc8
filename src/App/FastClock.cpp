/*
 * Puts a clock in place that moves only as ticksGone grows, and keeps client and server at the
 * same time over a socket. On the client, Step lets the held packets go, waits until all talk has
 * ended, turns the clock, waits again and holds the connections for the coming frame. Each turn
 * sends the client's time and blocks until the server's comes back; the server takes it with
 * TakeStep and replies with EndStep. Whichever side is behind catches up.
 */
#include "App/FastClock.h"

#include "Base/Clock.h"
#include "Base/Http.h"
#include "Base/Numbers.h"
#include "Base/Random.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Background.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Graphics.h"
#include "Net/NetChannel.h"

#include <atomic>
#include <chrono>
#include <thread>

#include <sys/socket.h>
#include <time.h>

namespace Zelk::App::FastClock {

namespace {

namespace Clock = Base::Clock;

// DateTime counts in the same unit, which is why StopClocks can add ticksGone to Utc as it is.
constexpr int64_t NanosecondsPerTick = 100;

// Atomic because other threads may read the clock while a step moves it. Relaxed order is enough,
// as no other data is published through it.
std::atomic<int64_t> ticksGone = 0;
int serverLine = -1;
bool isAlone = false;    // nobody else lives by this clock
// A count and not a flag, so that one RealPace may live inside another.
int realPaces = 0;
std::chrono::steady_clock::time_point lastRealStep;

std::optional<double> Wanted(const char* variable)
{
    return Base::ParseDouble(Engine::Application::Environment(variable).value_or(""));
}

std::optional<Base::DateTime> WantedDate()
{
    const auto seconds = Wanted(BeginVariable);
    return seconds ? std::optional(Base::DateTime::FromUnixSeconds(int64_t(*seconds))) : std::nullopt;
}

/// Where they began: how long a program takes to start must not move the server's world against the client.
void StopClocks()
{
    Clock::Reading begun = Clock::Read();
    begun.Nanoseconds = int64_t(Clock::Age() * 1e9);
    begun.Utc = WantedDate().value_or(begun.Utc);
    // The reading is copied into the function, so from here on only ticksGone moves the time.
    Clock::Source = [stopped = begun] {
        const int64_t gone = ticksGone.load(std::memory_order_relaxed);
        return Clock::Reading{stopped.Nanoseconds + gone * NanosecondsPerTick, Base::DateTime(stopped.Utc.Ticks() + gone),
                              stopped.LocalOffsetMinutes};
    };
}

int64_t Now() { return Clock::Read().Utc.Ticks(); }
// Only ever forwards: at tick 1000, a told time of 1500 adds 500, and one of 900 adds nothing.
void CatchUp(int64_t now) { ticksGone += std::max<int64_t>(0, now - Now()); }

void TurnClocks(double seconds)
{
    // Cut to whole ticks: a sixtieth of a second is 16,666,666 ns and so 166,666 ticks.
    ticksGone += int64_t(seconds * 1e9) / NanosecondsPerTick;
    if (isAlone)
        return;
    const int64_t now = Now();
    // Begins as our own time, so that CatchUp adds nothing if the line fails. The receive blocks,
    // and is therefore tried only after a send that worked; a signal in between just repeats it.
    int64_t servers = now;
    if (::send(serverLine, &now, sizeof now, MSG_NOSIGNAL) > 0)    // a server that is gone is noticed by the game
        while (::recv(serverLine, &servers, sizeof servers, 0) < 0 && errno == EINTR) {}
    CatchUp(servers);
}

/// Until the server has answered all that the connections have said, and they have heard it.
void EndTalks()
{
    // Kept between calls. A turn of zero seconds still makes the server answer, and the answers
    // may make the connections send more; the loop ends once a whole round has brought no new
    // packets.
    static int64_t answered = 0;
    AwaitOtherThreads();
    while (answered != Net::NetChannel::AllPacketsOut) {
        answered = Net::NetChannel::AllPacketsOut;
        TurnClocks(0);
        AwaitOtherThreads();
    }
}

}

void Begin()
{
    if (const auto date = WantedDate())
        Clock::SetDate(*date);
    if (const auto number = Wanted(SeedVariable))
        Base::Random::BeginRun(uint64_t(*number));
    if (const auto days = Wanted(AgeVariable)) {
        Clock::SetAge(*days * 24 * 60 * 60);
        Engine::Time::Reset();
    }
}

void Lead()
{
    const std::string line = Engine::Application::Environment(LineVariable).value_or("");
    serverLine = Base::ParseInt(line).value_or(-1);
    // "alone" is no descriptor, but still makes Leads true; TurnClocks then returns before it
    // touches the socket.
    isAlone = line == Alone;
    if (!Leads())
        return;
    StopClocks();
    TurnClocks(0);    // where another client has played before, the server's time is ahead
}

void Follow() { StopClocks(); }
bool Leads() { return serverLine >= 0 || isAlone; }

/// Not for ever: a thread may be waiting for something that only a later frame brings.
void AwaitOtherThreads()
{
    using namespace std::chrono;
    constexpr seconds patience(10);
    constexpr microseconds pause(30);
    // Measured by steady_clock, because Base::Clock stands still while this waits and its limit
    // would never come.
    const auto end = steady_clock::now() + patience;
    while (!(Net::NetChannel::AllRest() && Base::HttpRequest::AllRest() && Engine::Background::Rests())
           && steady_clock::now() < end)
        std::this_thread::sleep_for(pause);
}

void Step(double seconds)
{
    // One at a time, with the server's answers in between, so that the order in which it hears the
    // connections does not hang on how the threads happen to run.
    while (Net::NetChannel::LetNextGo())    // the last frame's commands go out
        EndTalks();
    EndTalks();
    TurnClocks(seconds);
    EndTalks();
    // What the coming frame says waits here until the next Step.
    Net::NetChannel::HoldAll();
}

double WorkMs()
{
    // The CPU time of the calling thread alone: sleeping adds nothing. 2 s and 500,000 ns give
    // 2000.5 ms.
    timespec worked{};
    ::clock_gettime(CLOCK_THREAD_CPUTIME_ID, &worked);
    return double(worked.tv_sec) * 1e3 + double(worked.tv_nsec) / 1e6;
}

RealPace::RealPace() : _skipped(std::exchange(Engine::Graphics::SkipsFrames, false))
{
    realPaces++;
    // RealPace::Step neither holds nor releases connections, so whatever the last Step held must
    // go out now.
    while (Net::NetChannel::LetNextGo()) {}
    lastRealStep = std::chrono::steady_clock::now();
}

RealPace::~RealPace()
{
    realPaces--;
    Engine::Graphics::SkipsFrames = _skipped;
}

bool RealPace::Holds() { return realPaces > 0; }

void RealPace::Step(double shortest)
{
    using namespace std::chrono;
    // The clock turns by what really passed, not by `shortest`: after 5 ms of work and a shortest
    // frame of 20 ms it sleeps about 15 and turns by 20 or a little more.
    std::this_thread::sleep_until(lastRealStep + duration<double>(shortest));
    const auto now = steady_clock::now();
    TurnClocks(duration<double>(now - std::exchange(lastRealStep, now)).count());
}

bool TakeStep(int line)
{
    int64_t now;
    // Does not block, so the server can go on with other work. A closed line also ends here, as it
    // gives 0 bytes.
    if (::recv(line, &now, sizeof now, MSG_DONTWAIT) != sizeof now)
        return false;
    CatchUp(now);
    return true;
}

void EndStep(int line)
{
    // The client blocks until this arrives, so each step taken needs its EndStep. The time is read
    // after the work, and may be ahead of the client's.
    const int64_t now = Now();
    ::send(line, &now, sizeof now, MSG_NOSIGNAL);
}

}
