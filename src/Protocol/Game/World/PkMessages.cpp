#include "Protocol/Game/World/PkMessages.h"

#include "Base/Text.h"
#include "Protocol/Game/Core/FeatureWire.h"
#include "Protocol/ProtocolException.h"

namespace Zelk::Protocol::Game {

namespace {

enum Kind : uint16_t { KilledByPlayer = 1, KilledPlayer = 2 };

}

HPackMessage PkMessages::AddSwitch(HPackChainWriter& writer, uint16_t mode)
{
    return writer.Add(FmiCmd::FMI_CTOS_ER_PK_SWITCH, mode, NoPara, NoPara);
}

std::optional<uint16_t> PkMessages::ParseSwitch(const HPackMessage& m)
{
    return m.Cmd == FmiCmd::FMI_CTOS_ER_PK_SWITCH ? std::optional(m.Para1) : std::nullopt;
}

PropBlock& PkMessages::PkSwitchProp(PropBlock& block, uint16_t mode) { return block.Add(NuplPkSwitch, mode); }
PropBlock& PkMessages::PkPointProp(PropBlock& block, float points) { return block.F32(NuplPkPoint, points); }
PropBlock& PkMessages::BlueNameProp(PropBlock& block, int32_t value) { return block.I32(NuplRedName, value); }

SPackMessage PkMessages::KilledBy(uint32_t victimGlobalId, std::string_view killerName)
{
    const int32_t count = int32_t(Base::Utf16Length(killerName)) + 1;
    return {FmiCmd::FMI_STOC_PLAYER_BE_KILL, KilledByPlayer, NoPara, NoPara,
            ArchiveExtensions::Pack(victimGlobalId, count) + FeatureWire::TerminatedText(killerName)};
}

SPackMessage PkMessages::YouKilled(std::string_view victimName)
{
    return {FmiCmd::FMI_STOC_PLAYER_BE_KILL, KilledPlayer, NoPara, NoPara, FeatureWire::TerminatedText(victimName)};
}

PkMessages::Killer PkMessages::ParseKilledBy(const SPackMessage& m)
{
    if (m.Cmd != FmiCmd::FMI_STOC_PLAYER_BE_KILL || m.Para1 != KilledByPlayer || m.Data.size() < 8)
        throw ProtocolException("13702 {1} değil");
    ArchiveReader reader(m.Data);
    const uint32_t victim = reader.U32();
    const int64_t count = reader.I32();
    if (count <= 0 || 2 * count > reader.Remaining())
        throw ProtocolException("13702 {1}: ad boyu geçersiz");
    return {victim, reader.Utf16(count - 1)};
}

}
