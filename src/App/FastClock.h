#pragma once

/// The one clock of a scenario and the test server. It stands still but for a step before each frame, and takes that step only
/// when the server and the client's other threads have nothing left to do. So a run lasts as long as its work, and on a busy
/// machine it sees the same as on an idle one.
namespace Zelk::App::FastClock {

/// In the environment: the socket on which the server hears of each step, or "alone" where there is no server. Without it there
/// is only real time.
constexpr const char* LineVariable = "ZELK_CLOCK_LINE";
constexpr const char* Alone = "alone";

/// In the environment, for the fast clock and for real time: when the program begins, in seconds since 1970; how many days it seems
/// to have run already; and the number from which all chance follows.
constexpr const char* BeginVariable = "ZELK_CLOCK_BEGIN";
constexpr const char* AgeVariable = "ZELK_CLOCK_AGE";
constexpr const char* SeedVariable = "ZELK_SEED";
void Begin();    // before anything looks at a clock

// Both stop the clocks of their program, and so come before its first thread.
void Lead();      // the client, if it has been given a line
void Follow();    // the server

bool Leads();
void Step(double seconds);    // ends when the server has lived through them and its answers have arrived

void AwaitOtherThreads();    // until the connections and the Background have nothing left to do; ten seconds at most

/// What this thread has worked, in milliseconds: it says what frames cost on either clock, however busy the machine is.
double WorkMs();

/// While one of these lives, every frame is drawn and lasts as long as it really takes: for what measures frames.
class RealPace {
public:
    RealPace();
    RealPace(const RealPace&) = delete;
    ~RealPace();

    static bool Holds();
    static void Step(double shortest);    // in place of the other

private:
    bool _skipped;
};

// The server's end of the line: it takes a step, does what is due, and says what time it is.
bool TakeStep(int line);    // false: none waits
void EndStep(int line);

}
