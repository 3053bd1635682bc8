#pragma once

#include "Protocol/Game/Core/ArchiveFields.h"
#include "Protocol/Game/Core/Crid.h"

namespace Zelk::Protocol::Game {

/// An object that comes into view: who it is, and a record of its own kind.
struct CreateObjPayload : ArchiveRecord<CreateObjPayload> {
    static constexpr size_t HeaderSize = 12;

    uint32_t Crid = 0;
    uint32_t ExcelId = 0;                     // its row in the tables
    uint32_t ActorIdOverride = 0xFFFFFFFF;    // its model; none: by its class
    std::string InitData = {};
    void Fields(ArchiveFields& f);

    static CreateObjPayload Parse(std::string_view bytes);    // throws ProtocolException
    std::string ToArray() const { return ArchiveExtensions::ToBytes(*this); }
};

}
