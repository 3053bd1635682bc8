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

    PropBlock& F32(uint16_t id, float v) { return Add(id, v); }
    PropBlock& I32(uint16_t id, int32_t v) { return Add(id, v); }
    PropBlock& I64(uint16_t id, int64_t v) { return Add(id, v); }

    template <typename... T>
    PropBlock& Add(uint16_t id, const T&... values)    // of any width
    {
        Props.push_back({id, ArchiveExtensions::Pack(values...)});
        return *this;
    }

    size_t Size() const;
    void Write(ArchiveWriter& w) const;
};

}
