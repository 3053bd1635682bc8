#pragma once

#include <cstdint>
#include <string>
#include <vector>

double ThreadMs();    // the time that this thread has been running: others on the machine add little to it

/// What the frames cost the main thread for as long as it lives. What a benchmark does between them doesn't count.
/// With ZELK_STEPS=1 it also tells what each step of the frame takes, on average and in the longest frame.
class FrameMeter {
public:
    FrameMeter();
    FrameMeter(const FrameMeter&) = delete;
    ~FrameMeter();

    double LastMs() const { return _frames.back(); }
    double MsOfShare(double share) const;    // so many of the frames took no longer; 1: the longest
    int64_t Allocations() const { return _allocations; }

private:
    struct Step {
        std::string Name;
        double Began = 0, Sum = 0, InLongest = 0;
        int64_t AllocationsBefore = 0, Allocations = 0;
    };
    void TimeSteps();
    void EndFrame();

    std::vector<Step> _steps;
    double _longest = 0;
    std::vector<double> _frames;
    double _began = 0;
    int64_t _allocations = 0, _allocationsBefore = 0;
};
