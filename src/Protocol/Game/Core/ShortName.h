#pragma once

#include "Protocol/Game/Core/ArchiveFields.h"

/// A text of at most 255 UTF-16 units behind a byte that counts them.
namespace Zelk::Protocol::Game::ShortName {

void Write(ArchiveWriter& w, std::string_view s);                          // throws ArgumentError
std::string Read(ArchiveReader& r, int32_t max, std::string_view what);    // throws ProtocolException, which names `what`
void Field(ArchiveFields& f, std::string& s, int32_t max, std::string_view what);

}
