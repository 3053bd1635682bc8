#pragma once

#include "Engine/Core/Math.h"

#include <cstdint>
#include <string>
#include <vector>

namespace Zelk::Engine {

/// A movement as plain data: values for nodes, which are found by name, at evenly spaced moments. Shared and never changed.
struct AnimationClip {
    /// The values of one kind. Most nodes of a figure only turn, so what never changes is kept once.
    template <typename Value>
    struct Channel {
        std::vector<uint16_t> Moving;    // targets with a value a frame
        std::vector<Value> Frames;       // frame after frame: one for each of them
        std::vector<uint16_t> Still;     // targets that keep one value
        std::vector<Value> Values;       // one for each of them
    };
    struct BlendShape {
        uint16_t Target;
        std::string Name;
    };

    std::string Name;
    float Length = 0;    // seconds; the first frame stands at 0, the last one here
    bool Loops = false;
    uint32_t FrameCount = 1;
    std::vector<std::string> Targets;    // names of nodes
    std::vector<BlendShape> BlendShapes;

    Channel<Vec3> Positions, Scales;    // in the parent. A node without a value keeps its own
    Channel<Quat> Rotations;            // neighbouring frames lie on the same side: mixing and normalising is enough
    Channel<float> Weights;             // 0 .. 100; their targets are BlendShapes
};

}
