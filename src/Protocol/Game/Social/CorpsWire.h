#pragma once

#include "Protocol/Game/Core/ArchiveFields.h"

/// How names and times travel in the messages of guilds.
namespace Zelk::Protocol::Game::CorpsWire {

constexpr size_t MaxName = 255;    // UTF-16 units; a longer text is cut

inline void Name(ArchiveFields& f, std::string& text) { f.ShortText(text, MaxName); }

inline void Name(ArchiveWriter& w, std::string text)
{
    ArchiveFields fields(w);
    Name(fields, text);
}

inline std::string Name(ArchiveReader& r) { return r.Utf16(r.U8()); }

inline void I64(ArchiveWriter& w, int64_t value) { w.U64(uint64_t(value)); }
inline int64_t I64(ArchiveReader& r) { return int64_t(r.U64()); }

}
