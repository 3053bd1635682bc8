#pragma once

#include "Base/DateTime.h"

#include <cstdint>
#include <functional>

/// The clocks of the device. A test sets `Source` and turns them. Safe from any thread while nobody replaces it.
namespace Zelk::Base::Clock {

struct Reading {
    int64_t Nanoseconds = 0;    // since the start of the program, also while the machine sleeps; never goes back
    DateTime Utc;
    int LocalOffsetMinutes = 0;
};

extern std::function<Reading()> Source;    // unset: the device's own

Reading Read();
double Seconds();    // since the start of the program
int64_t Milliseconds();
void Skip(double seconds);    // puts the device's own clocks forward, for every thread: a test need not wait
double Slept();               // how much of it the machine has slept; connections and devices may not have outlived that
void Sleep(double seconds);    // a test skips them as if the machine slept

// So that tests say the same at any hour, and what only goes wrong after days shows itself. Neither turns the other.
void SetDate(DateTime utc);
void SetAge(double seconds);    // since the start of the program. Engine::Time takes it over when it is reset
double Age();                   // that was set

/// While it lives, only Skip turns the device's clocks.
class Stopped {
public:
    Stopped();
    Stopped(const Stopped&) = delete;
    ~Stopped();
};

/// Runs from its making.
class Stopwatch {
public:
    Stopwatch() : _start(Seconds()) {}
    double Elapsed() const { return Seconds() - _start; }
    int64_t ElapsedMs() const { return int64_t(Elapsed() * 1000); }
    void Restart() { _start = Seconds(); }

private:
    double _start;
};

}
