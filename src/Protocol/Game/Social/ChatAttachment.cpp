/*
 * Reads an item link only from data of exactly its wire size.
 */
#include "Protocol/Game/Social/ChatAttachment.h"

namespace Zelk::Protocol::Game {

std::optional<ChatItemLink> ChatItemLink::Parse(std::string_view bytes)
{
    if (bytes.size() != WireSize)
        return std::nullopt;
    return ArchiveExtensions::FromBytes<ChatItemLink>(bytes);
}

}
