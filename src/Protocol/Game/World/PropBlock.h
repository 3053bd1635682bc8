#pragma once

#include "Protocol/Game/Core/ArchiveWriter.h"

#include <vector>

namespace Zelk::Protocol::Game {

/// Changed properties of one object, as the server writes them. The size of a value follows from its id: the caller
/// appends the right one.
struct PropBlock {
    static constexpr size_t HeaderSize = 16;

    struct Prop {
        uint16_t Id = 0;
        std::string Value = {};
    };

    uint32_t ActorId = 0;
    uint32_t Crid = 0;
    uint32_t SceneRaw = 0;
    std::vector<Prop> Props = {};

    PropBlock& F32(uint16_t id, float v) { return Append(id, v); }
    PropBlock& I32(uint16_t id, int32_t v) { return Append(id, v); }
    PropBlock& I64(uint16_t id, int64_t v) { return Append(id, v); }
    PropBlock& U8(uint16_t id, uint8_t v) { return Append(id, v); }

    size_t Size() const;
    void Write(ArchiveWriter& w) const;

private:
    template <typename T>
    PropBlock& Append(uint16_t id, T value)
    {
        Props.push_back({id, std::string(reinterpret_cast<const char*>(&value), sizeof(value))});
        return *this;
    }
};

}
