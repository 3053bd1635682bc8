/*
 * Describes what can hang on a chat message: a typed block of bytes, and the item link that can be
 * packed into one. ChatItemLink::ToAttachment makes the block, and Parse gets the link back from
 * its data.
 */
#pragma once

#include "Protocol/Game/Core/ArchiveFields.h"

#include <optional>

namespace Zelk::Protocol::Game {

// The values are sent as they are, so keep the numbers; they are not consecutive, as 203 follows
// 201.
enum class ChatAttachmentType : uint32_t {
    Invalid = 0xFFFFFFFF,
    CtosItem = 100,
    CtosCustom = 101,
    CtosOtherItem = 102,
    StocItem = 200,
    StocCustom = 201,
    StocOtherItem = 203,
};

/// Something that hangs on a chat, such as an item to look at.
struct ChatAttachment {
    ChatAttachmentType Type = ChatAttachmentType::Invalid;
    std::string Data = {};
};

struct ChatItemLink : ArchiveRecord<ChatItemLink> {
    // Four fields of 4 bytes and two of 1; has to change together with Fields, or Parse rejects
    // what ToArray writes.
    static constexpr size_t WireSize = 18;
    static constexpr int32_t LocalServerId = 1;

    uint32_t Erid = 0xFFFFFFFF;
    uint32_t ExcelId = 0xFFFFFFFF;
    uint32_t Owner = 0;
    int32_t ServerId = LocalServerId;
    uint8_t SonLevel = 0;
    uint8_t StarLevel = 0;
    void Fields(ArchiveFields& f) { f(Erid, ExcelId, Owner, ServerId, SonLevel, StarLevel); }

    static std::optional<ChatItemLink> Parse(std::string_view bytes);
    std::string ToArray() const { return ArchiveExtensions::ToBytes(*this); }
    ChatAttachment ToAttachment() const { return {ChatAttachmentType::StocOtherItem, ToArray()}; }
};

}
