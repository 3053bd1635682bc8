#pragma once

#include <cstdint>
#include <memory>
#include <mutex>
#include <span>
#include <vector>

namespace Zelk::Engine {

class Sound;

/// Everything that is heard, summed up. The game adds voices, another thread mixes.
class Mixer {
public:
    void Add(std::shared_ptr<Sound> voice);
    void Mix(std::span<int16_t> out);    // what comes next: left and right in turn

private:
    std::mutex _lock;
    std::vector<std::shared_ptr<Sound>> _voices;
    std::vector<float> _sum;
};

}
