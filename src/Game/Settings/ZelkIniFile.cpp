/*
 * Reads and changes a text of sections and key=value lines, line by line, so that untouched lines
 * keep their content. Parse stores the lines, and Read works out anew what a line means whenever
 * that is asked. Get looks into an index that it builds when there is none; Set and Remove drop
 * the index and edit the lines, which remain the one source for Entries and ToString.
 */
#include "Game/Settings/ZelkIniFile.h"

#include "Base/Numbers.h"

namespace Zelk::Settings {

namespace {

/// What a line says. Comments, blanks and everything unknown are neither header nor key.
struct Line {
    enum { Other, Header, Key } Kind = Other;
    std::string_view Name, Value;

    bool Is(decltype(Kind) kind, std::string_view name) const { return Kind == kind && Base::EqualsIgnoreCase(Name, name); }
};

Line Read(std::string_view text)
{
    text = Base::Trim(text);
    // The length test comes first because front and back need a character to look at.
    if (text.size() >= 2 && text.front() == '[' && text.back() == ']')
        return {Line::Header, Base::Trim(text.substr(1, text.size() - 2)), {}};
    const size_t equals = text.find('=');
    // A blank line has no "=" and leaves before front is asked. The first "=" splits, so "a=b=c"
    // has the value "b=c".
    if (equals == 0 || equals == text.npos || text.front() == ';' || text.front() == '#' || text.front() == '[')
        return {};
    return {Line::Key, Base::Trim(text.substr(0, equals)), Base::Trim(text.substr(equals + 1))};
}

}

ZelkIniFile ZelkIniFile::Parse(std::string_view text)
{
    ZelkIniFile file;
    for (const std::string_view line : Base::Split(text, '\n'))
        file._lines.emplace_back(line);
    // The piece behind the last line feed had no line ending, so it is left as it is.
    for (size_t i = 0; i + 1 < file._lines.size(); i++)
        if (file._lines[i].ends_with('\r'))
            file._lines[i].pop_back();
    // ToString ends every line itself, so an empty last piece would come back as an extra line.
    while (!file._lines.empty() && file._lines.back().empty())
        file._lines.pop_back();
    return file;
}

ZelkIniFile::Index ZelkIniFile::MakeIndex() const
{
    Index index;
    Keys* section = nullptr;    // what stands above the first header belongs to none
    for (const std::string& text : _lines) {
        const Line line = Read(text);
        // A section that stands twice gets the same Keys again. References into a std::map stay
        // valid while other sections are added, so the pointer holds.
        if (line.Kind == Line::Header)
            section = &index[std::string(line.Name)];
        // emplace passes over a key that is there already, which is how the first line wins.
        if (line.Kind == Line::Key && section)
            section->emplace(line.Name, line.Value);
    }
    return index;
}

std::optional<std::string> ZelkIniFile::Get(std::string_view section, std::string_view key) const
{
    if (!_index)
        _index = MakeIndex();
    const auto keys = _index->find(section);
    if (keys == _index->end())
        return std::nullopt;
    const auto found = keys->second.find(key);
    return found == keys->second.end() ? std::nullopt : std::optional(found->second);
}

void ZelkIniFile::Set(std::string_view section, std::string_view key, std::string_view value)
{
    _index.reset();
    const std::string written = std::string(key).append("=").append(value);
    const auto is = [](auto kind, std::string_view name) {
        return [kind, name](const std::string& line) { return Read(line).Is(kind, name); };
    };
    // Only the first section of that name is searched. A key that stands only in a later one gets
    // a new line here, and Get then finds this one first.
    const auto header = std::find_if(_lines.begin(), _lines.end(), is(Line::Header, section));
    if (header == _lines.end()) {
        _lines.push_back("[" + std::string(section) + "]");
        _lines.push_back(written);
        return;
    }
    auto end = std::find_if(header + 1, _lines.end(), [](const std::string& line) { return Read(line).Kind == Line::Header; });
    if (const auto old = std::find_if(header + 1, end, is(Line::Key, key)); old != end) {
        *old = written;
        return;
    }
    // With a header, "a=1", a blank line and the next header, end moves from 3 to 2 and the new
    // line lands under "a=1". The bound stops it right below the header.
    while (end - 1 > header && Base::IsBlank(*(end - 1)))    // stay above the gap to the next section
        --end;
    _lines.insert(end, written);
}

bool ZelkIniFile::Remove(std::string_view section, std::string_view key)
{
    _index.reset();
    bool inside = false;
    // Each header sets inside anew, so a repeated section is searched too; a line left there would
    // become the one that Get finds.
    return std::erase_if(_lines,
                         [&](const std::string& text) {
                             const Line line = Read(text);
                             if (line.Kind == Line::Header)
                                 inside = line.Is(Line::Header, section);
                             return inside && line.Is(Line::Key, key);
                         })
           > 0;
}

std::vector<ZelkIniFile::Entry> ZelkIniFile::Entries() const
{
    std::vector<Entry> entries;
    std::string section;
    for (const std::string& text : _lines) {
        const Line line = Read(text);
        if (line.Kind == Line::Header)
            section = line.Name;
        // Keys above the first header come with an empty Section.
        if (line.Kind == Line::Key)
            entries.push_back({section, std::string(line.Name), std::string(line.Value)});
    }
    return entries;
}

std::string ZelkIniFile::ToString() const
{
    std::string text;
    for (const std::string& line : _lines)
        text.append(line).append("\r\n");
    return text;
}

std::string ZelkIniFile::FormatFloat(float value) { return Base::ToText(value, "F6"); }

std::optional<float> ZelkIniFile::TryFloat(std::optional<std::string_view> text)
{
    std::string_view number = Base::Trim(text.value_or(""));
    while (number.ends_with(';'))
        number.remove_suffix(1);
    // Blanks may end the text again once the semicolons are gone: "2.4f ;" must become "2.4f"
    // before the f can be seen.
    number = Base::Trim(number);
    if (number.ends_with('f') || number.ends_with('F'))
        number.remove_suffix(1);
    return Base::ParseFloat(number);
}

}
