#pragma once

#include "Base/TextTable.h"
#include "Engine/Core/Math.h"

#include <functional>
#include <string_view>
#include <vector>

/// The tab-separated tables of effects and sounds.
namespace Zelk::Presentation::PackagedRows {

/// Hands over each row that has the columns. A row that `take` throws on is skipped with a warning, and the rest is read.
/// False when there is no such table.
bool Read(std::string_view path, size_t leastColumns, const std::function<void(const Base::TextRow&)>& take);

// These throw DataFormatError for anything else than what they read.
int32_t Int(std::string_view text);
float Float(std::string_view text);
uint32_t Hex(std::string_view text);
std::vector<float> Floats(std::string_view text, size_t leastCount = 0);    // "0.5,1"
Engine::Vec3 Vector(std::string_view text);

/// "0:first;0.5:second", or "-" for none.
template <typename Value, typename Parse>
void Keys(std::string_view text, std::vector<float>& times, std::vector<Value>& values, Parse parse)
{
    if (text == "-")
        return;
    for (const std::string_view key : Base::Split(text, ';', true)) {
        const size_t colon = key.find(':');
        if (colon == key.npos)
            throw Base::DataFormatError(Base::Format("'{0}' is no key", key));
        times.push_back(Float(key.substr(0, colon)));
        values.push_back(parse(key.substr(colon + 1)));
    }
}

}
