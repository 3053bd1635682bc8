/*
 * Turns friend-list messages into packets and packets back into values. FriendInfo::Fields lays
 * out one entry for both directions, and requests, results and lists all carry that same layout.
 * The readers of player requests answer a payload of the wrong size with an empty optional,
 * whereas ParseList and ParseOnline throw.
 */
#include "Protocol/Game/Social/FriendMessages.h"

#include "Base/Format.h"
#include "Base/Text.h"
#include "Protocol/Wire.h"

namespace Zelk::Protocol::Game {

using ArchiveExtensions::Pack;
using namespace FmiCmd;

void FriendInfo::Fields(ArchiveFields& f)
{
    f.Constant(uint8_t(0));
    f(GlobalId);
    f.Bool8(Online);
    f(Forbid, Profession, Level, Friendliness);
    // At most 19 units, one fewer than the fixed name field has.
    f.ShortText(Name, FriendMessages::NameChars - 1);
}

namespace FriendMessages {

namespace {

std::string NameField(std::string_view name)
{
    // The buffer gets its full 40 zero bytes first, so the field keeps one length however short
    // the name is.
    std::string field(2 * NameChars, '\0');
    Wire::WriteWString(field, NameChars, name);
    return field;
}

}

SPackMessage Request(const FriendInfo& requester, uint8_t type)
{
    return {FMI_STOC_MAKE_FRIEND, N, N, type, requester.ToArray()};
}

SPackMessage Added(const FriendInfo& player, uint8_t type) { return {FMI_STOC_MAKE_FRIEND_RETURN, 1, N, type, player.ToArray()}; }

SPackMessage Failed(uint16_t error, const FriendInfo& player, uint8_t type)
{
    // Same message id as Added; Para1 tells them apart, 1 for success and 0 for failure, and only
    // a failure puts an error in Para2.
    return {FMI_STOC_MAKE_FRIEND_RETURN, 0, error, type, player.ToArray()};
}

SPackMessage List(uint8_t type, const std::vector<FriendInfo>& entries)
{
    ArchiveWriter w;
    // The count travels twice, here in full and in Para1 cut to 16 bits. ParseList goes by this
    // one.
    w.I32(int32_t(entries.size()));
    FeatureWire::WriteList(w, entries);
    return {FMI_STOC_UPDATE_FRIEND_LIST, uint16_t(entries.size()), 1, type, std::move(w).ToArray()};
}

SPackMessage Online(bool online, uint32_t globalId, std::string_view name)
{
    return {FMI_STOC_ONLINE, online, N, N, Pack(globalId) + NameField(name)};
}

SPackMessage Deleted(uint8_t type, uint32_t globalId) { return {FMI_STOC_DELETE_YOUR_FRIEND, N, N, type, Pack(globalId)}; }

SPackMessage FriendLevel(uint32_t globalId, uint16_t level)
{
    // There is no payload: the id is split over two paras, low half first.
    return {FMI_STOC_UPDATA_FRIENDLEVEL, FeatureWire::Low(globalId), FeatureWire::High(globalId), level};
}

SPackMessage PlayerNotOnline(std::string_view name) { return {FMI_STOC_PLAYER_NO_ONLINE, N, N, N, NameField(name)}; }

Listed ParseList(const SPackMessage& m)
{
    constexpr uint32_t MaxEntries = 1024;
    ArchiveReader r(m.Data);
    const int32_t count = r.I32();
    // The cast lets one comparison catch negative counts too: -1 becomes 4294967295.
    if (uint32_t(count) > MaxEntries)
        throw ProtocolException(Base::Format("arkadaş listesi sayısı {0}", count));
    Listed listed{uint8_t(m.Para3), FeatureWire::ReadList<FriendInfo>(r, count)};
    FeatureWire::ExpectEnd(r, FMI_STOC_UPDATE_FRIEND_LIST);
    return listed;
}

Presence ParseOnline(const SPackMessage& m)
{
    if (m.Data.size() < sizeof(uint32_t))
        throw Base::ArgumentError("13362 çok kısa");
    // The name starts behind the four bytes of the id.
    return {m.Para1 == 1, ArchiveReader(m.Data).U32(),
            Wire::ReadWString(std::string_view(m.Data).substr(sizeof(uint32_t)), NameChars)};
}

}

namespace FriendRequests {

std::string NameData(std::string_view name) { return FeatureWire::TerminatedText(name); }

std::optional<Wanted> MakeFriend(const HPackMessage& m)
{
    constexpr size_t Shortest = 4, Longest = 34;
    const size_t size = m.Data.size();
    // Unless Para1 says ByName, the payload must be exactly a 4-byte id, and Name stays unset.
    if (m.Para1 != ByName)
        return size == 4 ? std::optional(Wanted{ArchiveReader(m.Data).U32(), {}, uint8_t(m.Para3)}) : std::nullopt;
    // Two to seventeen units, the terminator included. The lower bound also keeps back() below
    // from meeting an empty string.
    if (size % 2 != 0 || size < Shortest || size > Longest)
        return {};
    std::string name = ArchiveReader(m.Data).Utf16(int64_t(size / 2));
    if (name.back() != '\0')
        return {};
    // Drops all trailing zeros. If there is nothing else, find_last_not_of gives npos, npos + 1
    // wraps to 0, and the whole name is erased and then refused.
    name.erase(name.find_last_not_of('\0') + 1);
    return name.empty() ? std::nullopt : std::optional(Wanted{{}, name, uint8_t(m.Para3)});
}

std::optional<Answered> MakeFriendReturn(const HPackMessage& m)
{
    return m.Data.size() == 4 ? std::optional(Answered{m.Para1, ArchiveReader(m.Data).U32(), uint8_t(m.Para3)}) : std::nullopt;
}

std::optional<Unwanted> Delete(const HPackMessage& m)
{
    // Eight bytes are required, but only the first four are read, as the id.
    return m.Data.size() == 8 ? std::optional(Unwanted{ArchiveReader(m.Data).U32(), uint8_t(m.Para3)}) : std::nullopt;
}

}

}
