/*
 * Draws numbers from one 64-bit state that each Next moves on; both Range methods scale its upper
 * bits. Random() fills that state from the run's number or the system, while SecureBytes asks the
 * system for each byte.
 */
#include "Base/Random.h"

#include <atomic>
#include <random>

namespace Zelk::Base {

namespace {

std::atomic<uint64_t> runsNumber = 0;
thread_local uint64_t seedsTaken = 0;

}

void Random::BeginRun(uint64_t number)
{
    runsNumber = number;
    seedsTaken = 0;
}

bool Random::RunHasNumber() { return runsNumber != 0; }

Random::Random()
{
    if (const uint64_t number = runsNumber) {
        // For run 7 a thread's first Random() starts from 7 + 2^32, its second from 7 + 2 * 2^32.
        _state = Random(number + (++seedsTaken << 32)).Next();
        return;
    }
    std::random_device system;
    _state = uint64_t(system()) << 32 | system();
}

uint64_t Random::Next()    // SplitMix64
{
    uint64_t mixed = _state += 0x9E3779B97F4A7C15;
    mixed = (mixed ^ mixed >> 30) * 0xBF58476D1CE4E5B9;
    mixed = (mixed ^ mixed >> 27) * 0x94D049BB133111EB;
    return mixed ^ mixed >> 31;
}

int32_t Random::Range(int32_t first, int32_t behindLast)
{
    if (behindLast <= first)
        return first;
    const uint64_t span = uint64_t(int64_t(behindLast) - first);
    // Multiplying and shifting replaces a division: for Range(10, 15) the upper half 0x80000000
    // times 5, shifted, gives 2, so 12.
    return int32_t(first + int64_t((Next() >> 32) * span >> 32));
}

float Random::Range(float least, float most)
{
    constexpr float Steps = 1 << 24;    // every step is a float of its own
    return least + (most - least) * (float(Next() >> 40) / Steps);
}

std::string Random::SecureBytes(size_t count)
{
    std::random_device system;
    std::string bytes;
    while (bytes.size() < count)
        bytes += char(system());
    return bytes;
}

}
