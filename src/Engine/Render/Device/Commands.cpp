/*
 * Copies data into the lists of a frame and gives back 32-bit places, which stay right when a list
 * grows and moves.
 */
#include "Engine/Render/Device/Commands.h"

#include "Base/Errors.h"

#include <cstring>

namespace Zelk::Engine::Device {

Data CommandList::Keep(const void* data, size_t size)
{
    const size_t first = Bytes.size();
    if (first + size > UINT32_MAX)
        throw Base::InvalidState("too much data for the graphics device in one frame");
    // Room is taken in steps of 16 bytes, so 20 bytes take 32 and the next piece starts on a
    // multiple of 16.
    Bytes.Take((size + 15) / 16 * 16);
    if (size)
        std::memcpy(&Bytes[first], data, size);
    return {uint32_t(first), uint32_t(size)};
}

// 17 values take 32 places, so the next block begins on a step again.
uint32_t CommandList::AddBlock(size_t size) { return uint32_t(Uniforms.Take((size + BlockStep - 1) / BlockStep * BlockStep)); }

uint32_t CommandList::AddBlock(std::span<const Vec4> values)
{
    const uint32_t first = AddBlock(values.size());
    std::copy(values.begin(), values.end(), &Uniforms[first]);
    return first;
}

void CommandList::Clear()
{
    constexpr size_t Usual = 8 << 20;
    Commands.clear();
    if (Bytes.Room() > Usual)    // after many textures came at once
        Bytes = {};
    Bytes.clear();
    Uniforms.clear();
    Instances.clear();
    Vertices.clear();
    Indices.clear();
    Textures.clear();
    Lent.clear();
}

}
