#pragma once

#include <cstdint>

namespace Zelk::Items {

/// A light that runs round a ring of cells: it speeds up, runs, slows down and stops on its target. Times are seconds.
class ZelkBoxSpin {
public:
    static constexpr int32_t Slots = 16;
    enum : int32_t { Accelerating = 0, FullSpeed = 1, Stopping = 2, Stopped = 3 };

    int32_t StartIntervalMs = 150, AccelStepMs = 5;
    int32_t ConstAfterMs = 3000, AutoStopMs = 15000;
    int32_t SlowStepMs = 15;
    int32_t Meets = 2;    // how often it comes to the target while it slows down
    int32_t State = Stopped;
    int32_t Pos = 0, Target = 0, Steps = 0;

    static ZelkBoxSpin Lottery17();
    bool Running() const { return State != Stopped; }

    void Begin(int32_t target, double now);
    void Stop();    // begins to slow down
    void Reset();
    bool Tick(double now);    // one cell at most; true on the last step

private:
    double _began = 0, _lastStep = 0;
    int32_t _intervalMs = 0, _meetsLeft = 0;
};

}
