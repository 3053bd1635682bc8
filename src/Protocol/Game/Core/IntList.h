#pragma once

#include <cstdint>
#include <cstring>
#include <span>
#include <string>
#include <vector>

/// A payload that is nothing but 32-bit numbers.
namespace Zelk::Protocol::Game::IntList {

inline std::vector<int32_t> Read(std::string_view data)    // as many as are whole
{
    std::vector<int32_t> values(data.size() / sizeof(int32_t));
    for (size_t i = 0; i < values.size(); i++)
        std::memcpy(&values[i], data.data() + i * sizeof(int32_t), sizeof(int32_t));
    return values;
}

inline std::string Write(std::span<const int32_t> values)
{
    const char* const first = reinterpret_cast<const char*>(values.data());
    return {first, first + values.size_bytes()};
}

}
