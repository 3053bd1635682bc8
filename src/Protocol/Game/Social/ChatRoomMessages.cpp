/*
 * Packs chat room records into server messages and reads the clients' room requests. Each record
 * names its wire fields once in Fields, which serves both directions, so the order of calls there
 * is the wire order. Replies put their outcome in the message parameters and the record in the
 * payload, while lists go through Chunks, which splits them. The request parsers check the length
 * first and return nullopt for bytes that are too short.
 */
#include "Protocol/Game/Social/ChatRoomMessages.h"

#include "Base/Hash.h"
#include "Protocol/Game/Social/RoomText.h"

namespace Zelk::Protocol::Game {

using ArchiveExtensions::Pack;
using namespace FmiCmd;

namespace {

constexpr uint8_t RoomLayout = 0;
constexpr int32_t MaxGroup = 20;

// One limit goes to both directions, so a Fields method has to name it only once.
void Text(ArchiveFields& f, std::string& text, int32_t maxChars)
{
    if (f.Reading())
        text = RoomText::Get(f.Reader(), maxChars);
    else
        RoomText::Put(f.Writer(), text, maxChars);
}

/// A list in pieces, each behind `head`; an empty list is one piece.
template <typename Record>
std::vector<SPackMessage> Chunks(uint16_t cmd, uint16_t para3, const std::string& head, const std::vector<Record>& all,
                                 size_t chunk)
{
    std::vector<SPackMessage> messages;
    size_t from = 0;
    do {
        // Twelve records with a chunk of 5 give pieces of 5, 5 and 2. The chunk must be positive,
        // because with 0 the loop would never advance.
        const size_t count = std::min(chunk, all.size() - from);
        std::string data = head;
        for (const Record& record : std::span(all).subspan(from, count))
            data += record.ToArray();
        from += count;
        // The position has already moved past this piece, so the first parameter is 1 only on the
        // last one: 0, 0, 1 for twelve records. An empty list sends 1 with count 0.
        messages.push_back({cmd, uint16_t(from == all.size()), uint16_t(count), para3, std::move(data)});
    } while (from < all.size());
    return messages;
}

}

void ChatRoomCreateInfo::Fields(ArchiveFields& f)
{
    f.Constant(RoomLayout);
    f(Type, RoomId, MaxMember);
    f.Raw(Password, PasswordSize);
    Text(f, Name, MaxName);
    Text(f, Notice, MaxNotice);
}

std::string ChatRoomCreateInfo::HashPassword(std::string_view password)
{
    // MD5 gives 16 bytes, which is exactly PasswordSize, the width of the raw field in Fields.
    const auto digest = Base::Md5(FeatureWire::PlainText(password));
    return {digest.begin(), digest.end()};
}

bool ChatRoomCreateInfo::IsNoPassword(std::string_view hash)
{
    // Three forms count as no password: a hash of the wrong length, one of zero bytes only, and
    // the hash of the empty password, which is also the default of a new record.
    return hash.size() != size_t(PasswordSize) || hash.find_first_not_of('\0') == hash.npos || hash == EmptyPassword();
}

void ChatRoomJoinInfo::Fields(ArchiveFields& f)
{
    f.Constant(RoomLayout);
    f(RoomId);
    Text(f, MasterName, ChatRoomMember::NameChars);
    Text(f, Notice, ChatRoomCreateInfo::MaxNotice);
}

void ChatRoomBrief::Fields(ArchiveFields& f)
{
    f.Constant(RoomLayout);
    f(MasterGlobalId, RoomId, Type, SmallType, MaxMember, NowMember);
    Text(f, Name, ChatRoomCreateInfo::MaxName);
    Text(f, Group, MaxGroup);
}

void ChatRoomMember::Fields(ArchiveFields& f)
{
    // Unlike the other room records this one has no layout byte: a 4-byte id and 20 two-byte
    // characters make up the 44 bytes of WireSize.
    f(GlobalId);
    f.Wide(Name, NameChars);
}

SPackMessage ChatRoomMessages::CreateReturn(bool ok, uint16_t error, uint16_t mode, const std::optional<ChatRoomCreateInfo>& room)
{
    // A failed reply has an empty payload even if a room is passed.
    return {FMI_STOC_ER_CHAT_ROOM_CREATE_RETURN, ok, error, mode, ok && room ? room->ToArray() : ""};
}

SPackMessage ChatRoomMessages::JoinReturn(const std::optional<ChatRoomJoinInfo>& room, uint16_t error)
{
    // The room itself decides the outcome: if there is one, the error argument is dropped and 0 is
    // sent.
    if (!room)
        return {FMI_STOC_ER_CHAT_ROOM_ADD_R, 0, error, NoPara};
    return {FMI_STOC_ER_CHAT_ROOM_ADD_R, 1, 0, NoPara, room->ToArray()};
}

SPackMessage ChatRoomMessages::LeaveReturn(uint16_t mode, bool ok, int32_t roomId)
{
    return {FMI_STOC_ER_CHAT_ROOM_LEAVE_R, mode, ok, NoPara, Pack(roomId)};
}

SPackMessage ChatRoomMessages::Manager(uint16_t event, bool ok, uint16_t error, int32_t roomId, const ChatRoomMember& member)
{
    return {FMI_STOC_ER_CHAT_ROOM_MANAGER_R, event, ok, error, Pack(roomId) + member.ToArray()};
}

std::vector<SPackMessage> ChatRoomMessages::OwnRooms(const std::vector<ChatRoomCreateInfo>& rooms)
{
    return Chunks(FMI_STOC_ER_CHAT_ROOM_GET_ROOM_INFO_R, NoPara, {}, rooms, 1);
}

std::vector<SPackMessage> ChatRoomMessages::RoomList(const std::vector<ChatRoomBrief>& rooms)
{
    return Chunks(FMI_STOC_ER_CHAT_ROOM_GET_ROOM_LIST_R, NoPara, {}, rooms, ListChunk);
}

std::vector<SPackMessage> ChatRoomMessages::Members(int32_t roomId, const std::vector<ChatRoomMember>& members, bool blackList)
{
    // The room id is the head, so it is repeated in each piece.
    return Chunks(FMI_STOC_ER_CHAT_ROOM_MEMBER, blackList, Pack(roomId), members, MemberChunk);
}

std::optional<ChatRoomMessages::Join> ChatRoomMessages::ParseJoin(std::string_view bytes)
{
    const auto roomId = ParseRoomId(bytes);
    if (!roomId)
        return std::nullopt;
    // ParseRoomId has made sure of 4 bytes, so substr cannot throw. It may return fewer than 16,
    // and then the join counts as sent without a hash. Bytes after the 20th are ignored.
    const std::string_view hash = bytes.substr(sizeof(int32_t), ChatRoomCreateInfo::PasswordSize);
    if (hash.size() < size_t(ChatRoomCreateInfo::PasswordSize))
        return Join{*roomId, std::nullopt};
    return Join{*roomId, std::string(hash)};
}

std::optional<int32_t> ChatRoomMessages::ParseRoomId(std::string_view bytes)
{
    if (bytes.size() < sizeof(int32_t))
        return std::nullopt;
    return ArchiveReader(bytes).I32();
}

std::optional<ChatRoomMessages::Target> ChatRoomMessages::ParseManager(std::string_view bytes)
{
    if (bytes.size() < sizeof(int32_t) + sizeof(uint32_t))
        return std::nullopt;
    ArchiveReader r(bytes);
    // Braces fix the evaluation order from left to right, so the room id is read before the
    // player's id.
    return Target{r.I32(), r.U32()};
}

}
