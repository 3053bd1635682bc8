#include "Base/TextTable.h"

#include "Base/Files.h"
#include "Base/Numbers.h"

namespace Zelk::Base {

std::optional<int32_t> TextRow::Int(size_t column) const { return ParseInt(Text(column)); }
std::optional<uint32_t> TextRow::UInt(size_t column) const { return ParseUInt(Text(column)); }
std::optional<int64_t> TextRow::Long(size_t column) const { return ParseLong(Text(column)); }
std::optional<float> TextRow::Float(size_t column) const { return ParseFloat(Text(column)); }

TextTable::TextTable(std::string text) : _text(std::make_shared<const std::string>(std::move(text)))
{
    for (std::string_view line : Split(*_text, '\n')) {
        while (line.ends_with('\r'))
            line.remove_suffix(1);
        if (!line.empty() && !line.starts_with('#'))
            _rows.emplace_back(Split(line, '\t'));
    }
}

ConfigText::ConfigText(std::string_view text, const ConfigOptions& options) : _exactNames(options.ExactNames)
{
    std::string section;
    for (std::string_view line : SplitLines(text)) {
        line = Trim(line.substr(0, line.find_first_of(options.Comments)));
        if (line.starts_with('[')) {
            if (const size_t close = line.find(']'); close != line.npos)
                section = Trim(line.substr(1, close - 1));
            continue;
        }
        const size_t equals = line.find('=');
        if (equals == line.npos || equals == 0)
            continue;
        _lines.push_back({section, std::string(Trim(line.substr(0, equals))), std::string(Trim(line.substr(equals + 1)))});
        for (const std::string& name : {Name(section, _lines.back().Key), Name({}, _lines.back().Key)})
            if (const auto [place, isNew] = _places.try_emplace(name, _lines.size() - 1); !isNew && options.LastWins)
                place->second = _lines.size() - 1;
    }
}

ConfigText ConfigText::Load(const std::string& file, const ConfigOptions& options)
{
    return ConfigText(Files::Exists(file) ? FromLatin1(Files::Read(file)) : std::string(), options);
}

const std::string* ConfigText::Find(std::string_view section, std::string_view key) const
{
    const auto place = _places.find(Name(section, key));
    return place == _places.end() ? nullptr : &_lines[place->second].Value;
}

const std::string* ConfigText::Find(std::string_view key) const { return Find({}, key); }

std::string ConfigText::Name(std::string_view section, std::string_view key) const
{
    const std::string name = std::string(section).append("]").append(key);    // no section holds a bracket
    return _exactNames ? name : ToUpper(name);
}

std::optional<int32_t> ConfigText::Int(std::string_view value) { return ParseInt(value.substr(0, value.find_first_of(" \t/"))); }

std::optional<float> ConfigText::Float(std::string_view value)
{
    value = value.substr(0, value.find_first_of(" \t/"));
    if (value.ends_with('f') || value.ends_with('F'))
        value.remove_suffix(1);
    return ParseFloat(value);
}

std::vector<std::string_view> ConfigText::List(std::string_view value)
{
    std::vector<std::string_view> pieces = Split(Trim(value, "(){} \t"), ',');
    for (std::string_view& piece : pieces)
        piece = Trim(piece);
    return pieces;
}

}
