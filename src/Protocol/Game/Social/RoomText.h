#pragma once

#include "Protocol/Game/Core/ArchiveWriter.h"

/// The short texts of chat rooms: a byte counts the UTF-16 units with the closing zero.
namespace Zelk::Protocol::Game::RoomText {

void Put(ArchiveWriter& writer, std::string_view text, int32_t maxChars);    // cut to leave the zero
std::string Get(ArchiveReader& reader, int32_t maxChars);                    // throws ProtocolException

}
