/*
 * Parses parameter files into a map in one pass over the lines, and looks values up without their
 * comments.
 */
#include "Formats/Text/CfgText.h"

#include "Base/Files.h"

namespace Zelk::Formats::Text {

CfgValues ParseCfg(std::string_view text, const std::function<bool(std::string_view name)>& takesSection)
{
    CfgValues values;
    // With a filter, lines above the first section are dropped.
    bool taken = !takesSection;
    for (std::string_view line : Base::Split(text, '\n')) {
        line = Base::Trim(line);
        if (line.starts_with('[')) {
            const size_t close = line.find(']');
            // A "[" without its "]" gives an empty name.
            taken = !takesSection || takesSection(close == line.npos ? "" : line.substr(1, close - 1));
            continue;
        }
        // The first "=" divides, so "a = b = c" gives "a" the value "b = c".
        const size_t equals = line.find('=');
        if (!taken || line.starts_with(';') || equals == line.npos || equals == 0)
            continue;
        values.emplace(Base::Trim(line.substr(0, equals)), Base::Trim(line.substr(equals + 1)));
    }
    return values;
}

std::string ReadCfgText(const std::filesystem::path& file) { return Base::FromLatin1(Base::Files::Read(file)); }

std::string_view BeforeComment(std::string_view value) { return Base::TrimEnd(value.substr(0, value.find(';'))); }

std::optional<std::string_view> FindValue(const CfgValues& values, std::string_view key)
{
    // The returned view points into `values` and must not outlive it.
    const auto value = values.find(key);
    return value == values.end() ? std::nullopt : std::optional(BeforeComment(value->second));
}

}
