#pragma once

#include "Protocol/Game/Core/ArchiveFields.h"
#include "Protocol/Game/Core/HPackChainWriter.h"
#include "Protocol/Game/Core/SPackMessage.h"
#include "Protocol/Game/Core/SceneId.h"

namespace Zelk::Protocol::Game {

/// The server moves the player into a scene.
struct EnterRoomInfo : ArchiveRecord<EnterRoomInfo> {
    static constexpr size_t WireSize = 40;

    SceneId Scene;
    uint32_t PlayerCrid = 0;
    float PlayerX = 0;
    float PlayerZ = 0;
    float PlayerDir = 0;    // radians
    bool NeedJump = true;
    float SvrFlushRange = 52;    // how far the server reports
    float SvrMinFlushRange = 0;
    float SvrStdSigSize = 120;
    float ReportDelay = 1800;
    void Fields(ArchiveFields& f);

    using ArchiveRecord::Read;
    using ArchiveRecord::Write;
    static EnterRoomInfo Read(std::string_view bytes);    // throws ProtocolException
    void Write(std::span<char> window) const;             // throws ArgumentError
    std::string ToArray() const;
    SPackMessage ToSPack(uint16_t from, uint16_t world) const;
};

/// The client's answer, once the scene is loaded.
struct EnterRoomReturn {
    bool Success = false;
    uint16_t Para2 = 0;    // how the player came in
    uint16_t Para3 = 0;
    std::optional<SceneId> Scene = {};

    static EnterRoomReturn Parse(const HPackMessage& m);    // throws ArgumentError
    static HPackMessage AddLoaded(HPackChainWriter& writer, uint16_t from, uint32_t sceneRaw);
};

}
