#pragma once

#include <cstdint>
#include <string>

/// The device that the program runs on, and how much of its memory the program takes.
namespace Zelk::Engine::Machine {

struct Facts {
    std::string System, Model, Processor;    // empty: it doesn't tell
    int32_t Cores = 0;
    int32_t MemoryMb = 0;
};
Facts About();

struct Memory {                // in bytes; -1: not known
    int64_t Allocated = -1;    // in use by the program
    int64_t Reserved = -1;     // what the allocator holds for that
    int64_t Resident = -1;     // of the whole process
};
Memory MemoryNow();    // walks through the allocator's lists: not for every frame

}
