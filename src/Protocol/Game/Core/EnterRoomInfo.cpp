/*
 * Converts the scene-entry message and the client's answer to it between structs and bytes. One
 * Fields list serves both reading and writing, so its order is the wire layout. The answer travels
 * mostly in the header parameters, with the scene id as its data.
 */
#include "Protocol/Game/Core/EnterRoomInfo.h"

#include "Base/Bytes.h"
#include "Base/Format.h"
#include "Protocol/Game/Core/GsMessages.h"
#include "Protocol/ProtocolException.h"

namespace Zelk::Protocol::Game {

void EnterRoomInfo::Fields(ArchiveFields& f)
{
    f(Scene, PlayerCrid, PlayerX, PlayerZ, PlayerDir);
    f.Bool32(NeedJump);
    f.MayBeEndless(SvrFlushRange);    // judged by who takes it
    f(SvrMinFlushRange, SvrStdSigSize, ReportDelay);
}

EnterRoomInfo EnterRoomInfo::Read(std::string_view bytes)
{
    if (bytes.size() < WireSize)
        throw ProtocolException(Base::Format("ENTERROOM data {0} < 40", bytes.size()));
    return ArchiveExtensions::FromBytes<EnterRoomInfo>(bytes);
}

void EnterRoomInfo::Write(std::span<char> window) const
{
    // Checked before the copy, so a window that is too short stays untouched.
    if (window.size() < WireSize)
        throw Base::ArgumentError("ENTERROOM needs 40 bytes");
    const std::string bytes = ToArray();
    std::memcpy(window.data(), bytes.data(), bytes.size());
}

std::string EnterRoomInfo::ToArray() const { return ArchiveExtensions::ToBytes(*this); }

SPackMessage EnterRoomInfo::ToSPack(uint16_t from, uint16_t world) const
{
    return {FmiCmd::FMI_STOC_ENTERROOM, Scene.Phy(), from, world, ToArray()};
}

EnterRoomReturn EnterRoomReturn::Parse(const HPackMessage& m)
{
    if (m.Cmd != FmiCmd::FMI_CTOS_GS_ENTERROOM_RETURN)
        throw Base::ArgumentError("not 18102");
    EnterRoomReturn answer{m.Para1 == 1, m.Para2, m.Para3, std::nullopt};
    // Fewer than four data bytes are no error: Scene just stays empty. Bytes after the first four
    // are ignored.
    if (m.Data.size() >= sizeof(uint32_t))
        answer.Scene = SceneId{Base::Load<uint32_t>(m.Data)};
    return answer;
}

HPackMessage EnterRoomReturn::AddLoaded(HPackChainWriter& writer, uint16_t from, uint32_t sceneRaw)
{
    // Parse takes a Para1 of 1 as success.
    return writer.Add(FmiCmd::FMI_CTOS_GS_ENTERROOM_RETURN, 1, from, NoPara, GsMessages::U32(sceneRaw));
}

}
