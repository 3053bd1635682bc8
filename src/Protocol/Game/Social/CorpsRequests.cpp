/*
 * Builds and reads the payloads of guild requests and of the leader's call to the members. The
 * readers look at the payload's size before its contents, and a size that breaks the rule gives an
 * empty optional, except for an invitation, which throws. The two free texts share one reader and
 * differ only in how many characters they keep.
 */
#include "Protocol/Game/Social/CorpsRequests.h"

#include "Base/Bytes.h"
#include "Base/Format.h"
#include "Protocol/Game/Social/KindredMessages.h"
#include "Protocol/Game/World/ScriptMessages.h"

namespace Zelk::Protocol::Game {

using ArchiveExtensions::Pack;

void CorpsInvite::Fields(ArchiveFields& f)
{
    // The order here is the order on the wire: 8 bytes of ids, 64 UTF-16 units of name and 12
    // bytes of numbers make the 148 that Read demands.
    f(LeaderRoleId, LeaderCrid);
    f.Wide(LeaderName, NameChars);
    f(Level, Profession, SceneRaw);
}

CorpsInvite CorpsInvite::Read(std::string_view bytes)
{
    if (bytes.size() != Size)
        throw ProtocolException(Base::Format("13276 boyu {0} ≠ {1}", bytes.size(), Size));
    return FromBytes(bytes);
}

namespace CorpsRequests {

namespace {

std::optional<std::string> FirstChars(std::string_view payload, size_t most)
{
    constexpr size_t longestPayload = 279;
    // A payload above the limit is refused whole, while a smaller one is only cut: with 51
    // characters wanted, the text is read from the first 102 bytes.
    if (payload.size() > longestPayload)
        return {};
    return FeatureWire::ReadTerminatedText(payload.substr(0, 2 * most));
}

}

std::string U32Data(const std::vector<uint32_t>& values) { return ScriptMessages::U32s(values); }

std::optional<std::vector<uint32_t>> U32s(const HPackMessage& m, size_t n) { return KindredRequests::U32s(m.Data, n); }

std::optional<std::string> CreateName(std::string_view payload)
{
    // Two bytes make a character, so the size must be even and below 40: 38 bytes pass, 40 do not.
    if (payload.size() >= 2 * NameBufferChars || payload.size() % 2)
        return {};
    return FeatureWire::ReadTerminatedText(payload);
}

std::optional<std::string> Proclamation(std::string_view payload) { return FirstChars(payload, MaxProclamationChars); }

std::optional<std::string> AnnouncementText(std::string_view payload)
{
    constexpr size_t mostChars = 51;
    return FirstChars(payload, mostChars);
}

std::optional<InviteAnswer> Answer(const HPackMessage& m)
{
    if (m.Data.size() != sizeof(uint32_t))
        return {};
    // Any nonzero Para1 counts as a yes.
    return InviteAnswer{m.Para1 != 0, Base::Load<uint32_t>(m.Data)};
}

}

namespace LeaderCallMessages {

SPackMessage Apply(uint32_t scene, uint32_t leaderGid, uint32_t leaderCrid, float x, float z, uint32_t corps)
{
    return {FmiCmd::FMI_STOC_LEADER_CALL_APPLY, N, N, N, Call{{}, scene, leaderGid, leaderCrid, x, z, corps}.ToArray()};
}

SPackMessage UseBegin(int64_t time) { return {FmiCmd::FMI_STOC_USE_LEADER_CALL_BEGIN, N, N, N, Pack(time)}; }

std::optional<Coming> Answer(std::string_view payload)
{
    if (payload.size() != Coming::Size)
        return {};
    return Coming::FromBytes(payload);
}

}

}
