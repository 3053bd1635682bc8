/*
 * Keeps one table of areas, sorted by name, that Area's constructor fills, and reads a command's
 * words with a fallback for those that are missing or don't parse.
 */
#include "Server/Core/Area.h"

#include "Base/Numbers.h"
#include "Base/Text.h"

namespace Server {

namespace {

std::map<std::string, Area::Rows>& Registered()
{
    // Made on the first call, so static areas in other sources can register in whatever order they
    // are initialized.
    static std::map<std::string, Area::Rows> areas;
    return areas;
}

}

Area::Area(const char* name, Rows rows) { Registered()[name] = std::move(rows); }
const std::map<std::string, Area::Rows>& Area::All() { return Registered(); }

std::string GmWords::Rest(size_t from) const
{
    return from < Count() ? Zelk::Base::Join({_words.begin() + ptrdiff_t(from), _words.end()}, " ") : "";
}

int32_t GmWords::Int(size_t i, int32_t otherwise) const { return Zelk::Base::ParseInt(Text(i)).value_or(otherwise); }
float GmWords::Float(size_t i, float otherwise) const { return Zelk::Base::ParseFloat(Text(i)).value_or(otherwise); }

}
