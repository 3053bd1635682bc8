/*
 * Decodes text fields with one decoder, picked by a trial conversion on first use and then kept
 * for the whole run.
 */
#include "Formats/Text/Gbk.h"

#include "Base/Text.h"

#include <atomic>

namespace Zelk::Formats::Text::Gbk {

namespace {

std::atomic<bool> fallback = false;

Decoder Choose()
{
    const bool known = Base::FromGbk("\xC4\xE3") == "你";    // phones may come without the table
    fallback = !known;
    return known ? &Base::FromGbk : &Base::FromLatin1;
}

}

Decoder Encoding()
{
    static const Decoder decoder = Choose();
    return decoder;
}

// Stays false until Encoding has been called once, since only Choose sets it.
bool IsFallback() { return fallback; }

std::string DecodeCString(std::string_view field)
{
    const std::string_view text = RawCString(field);
    return text.empty() ? std::string() : Encoding()(text);
}

std::string_view RawCString(std::string_view field) { return field.substr(0, field.find('\0')); }

}
