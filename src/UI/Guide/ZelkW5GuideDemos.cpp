/*
 * Turns text tables into animated demos. The tables are read from the subject files at first use,
 * split by topic and kept; a topic's text is then joined to the shared rows and handed to a
 * Builder. The builder walks the rows by their indentation, makes an element for each piece and
 * sets its properties once. Properties whose formula moves are kept as tracks, and the finished
 * demo's Apply evaluates those again for the given step and time.
 */
#include "UI/Guide/ZelkW5GuideDemos.h"

#include "Base/Errors.h"
#include "Base/Format.h"
#include "Base/Text.h"
#include "Engine/Assets/Assets.h"
#include "UI/Guide/GuideElement.h"

namespace Zelk::UI::ZelkW5GuideDemos {

using GuideFormula::Formula;
using GuideFormula::Value;

namespace {

// The order counts: an include copies what has been read so far, so a table can only include one
// from an earlier subject or from further up in its own file.
constexpr const char* Subjects[] = {"baslangic", "oyun", "pazar", "savas", "sezon"};
constexpr std::string_view CompactSuffix = ".kucuk";

// A file that can't be loaded reads as empty text, so it adds no topics.
std::string Read(std::string_view subject)
{
    const auto file = Engine::Assets::Load<Engine::Assets::TextFile>(Base::Format("Zelk/Rehber/gosterim_{0}", subject));
    return file ? file->Text : "";
}

/// "plate Canta" and "100, 14" of "plate Canta: 100, 14". The second is empty without the separator.
std::pair<std::string_view, std::string_view> CutAt(std::string_view text, char separator)
{
    text = Base::Trim(text);
    // Without the separator, find gives npos; cutting it to the size, here and below, keeps substr
    // from throwing.
    const size_t at = std::min(text.find(separator), text.size());
    return {text.substr(0, at), Base::Trim(text.substr(std::min(at + 1, text.size())))};
}

/// The text of each topic, from its "demo" row on. Topics that differ by a few names are built by one table.
const std::map<std::string, std::string, std::less<>>& Tables()
{
    static const auto tables = [] {
        std::map<std::string, std::string, std::less<>> all;
        for (const char* subject : Subjects) {
            const std::string text = Read(subject);
            // Lines before the first "demo" row belong to no table and are dropped. The pointer
            // stays valid while topics are added, as a std::map doesn't move its entries.
            std::string* table = nullptr;
            for (const std::string_view line : Base::SplitLines(text)) {
                const auto [word, rest] = CutAt(line, ' ');
                if (word == "demo")
                    table = &all[std::string(CutAt(rest, ':').first)];
                if (table)
                    *table += word == "include" ? all[std::string(rest)] : std::string(line) + '\n';
            }
        }
        return all;
    }();
    return tables;
}

struct Row {
    // Leading spaces. Only the comparison with other rows matters, not the width of a level.
    size_t Indent;
    std::string Text;    // with the lines that continue it
};

std::vector<Row> RowsOf(std::string_view table)
{
    std::vector<Row> rows;
    for (const std::string_view line : Base::SplitLines(table)) {
        const std::string_view text = Base::Trim(line);
        // The joining semicolon turns a continued line into further properties: "plate Canta: 100,
        // 14" and "~ x 5" become "plate Canta: 100, 14; x 5".
        if (text.starts_with('~') && !rows.empty())
            rows.back().Text += ';' + std::string(text.substr(1));
        else if (!text.empty() && !text.starts_with('#'))
            rows.push_back({line.find_first_not_of(' '), std::string(text)});
    }
    return rows;
}

// Good for one table: Build moves the tracks and the demo out. Names gather in row order, so a
// "let" has to stand above the rows that use it.
class Builder {
public:
    GuideDemo Build(std::string_view table, const Rect& canvas)
    {
        AddRows(RowsOf(table), canvas, 0);
        // The tracks move into the function, which therefore outlives the builder. Each value is
        // worked out from step and t alone, so steps can be shown in any order.
        _demo.Apply = [tracks = std::move(_tracks)](int32_t step, float t) {
            for (const Track& track : tracks)
                track.Set(track.Of, track.Course.At({step, t, track.Index}));
        };
        return std::move(_demo);
    }

private:
    struct Track {
        Element Of;
        int32_t Index;
        Setter Set;
        Formula Course;
    };

    /// Those that are indented below a row go into each of its elements.
    void AddRows(std::span<const Row> rows, const Rect& parent, int32_t index)
    {
        while (!rows.empty()) {
            const Row& row = rows.front();
            // The first row that isn't deeper ends the children. With indents 0, 2, 4, 2, 0 the
            // first row takes the next three, and the last one is its sibling.
            const auto next =
                std::find_if(rows.begin() + 1, rows.end(), [&](const Row& other) { return other.Indent <= row.Indent; });
            try {
                AddRow(row.Text, {rows.begin() + 1, next}, parent, index);
            } catch (const Base::DataFormatError& error) {
                // Each level puts its own row in front, so the message names the path from the
                // outermost row to the faulty one.
                throw Base::DataFormatError(Base::Format("{0}: {1}", CutAt(row.Text, ':').first, error.what()));
            }
            rows = {next, rows.end()};
        }
    }

    void AddRow(std::string_view row, std::span<const Row> children, const Rect& parent, int32_t index)
    {
        const auto [head, cells] = CutAt(row, ':');
        const auto [kind, nameAndCount] = CutAt(head, ' ');
        const auto [name, count] = CutAt(nameAndCount, '*');
        if (kind == "let") {
            _names.emplace(
                name, GuideFormula::Parse(cells, _names));    // the first one holds: a table may overrule one that it includes
        } else if (kind == "demo") {
            SetDurations(Evaluate(cells, 0));
        } else if (count.empty()) {
            // Without a count the index of the parent goes on down, so pieces inside a repeated
            // element still know which copy they are in.
            AddRows(children, AddElement(kind, name, cells, parent, index), index);
        } else {
            // With "*3" the row and its children are built for index 0, 1 and 2; a count of 0 or
            // less builds nothing. The name may end in a space before the "*", hence the trim.
            for (int32_t i = 0, end = int32_t(GuideFormula::Parse(count, _names).At({}).Number()); i < end; i++)
                AddRows(children, AddElement(kind, Base::Trim(name), cells, parent, i), i);
        }
    }

    std::vector<Value> Evaluate(std::string_view list, int32_t index) const
    {
        std::vector<Value> values;
        for (const Formula& formula : GuideFormula::ParseList(list, _names))
            values.push_back(formula.At({.Index = index}));
        return values;
    }

    void SetDurations(const std::vector<Value>& seconds)
    {
        // Surplus values are ignored and missing ones keep their default: "2, 4" gives 2, 4 and
        // 2.8 seconds.
        for (size_t step = 0; step < std::min(seconds.size(), _demo.Dur.size()); step++)
            _demo.Dur[step] = seconds[step].Number();
    }

    Rect AddElement(std::string_view kind, std::string_view name, std::string_view cells, const Rect& parent, int32_t index)
    {
        const auto [arguments, properties] = CutAt(cells, ';');
        // A "#" in the name becomes the index, so "Tus#" yields Tus0, Tus1 and so on. The
        // arguments are evaluated just this once; only properties can move.
        const Element element =
            MakeElement(kind, Base::Replace(name, "#", std::to_string(index)), parent, Evaluate(arguments, index));
        for (const std::string_view cell : Base::Split(properties, ';', true)) {
            const auto [property, text] = CutAt(cell, ' ');
            // A property without a value counts as 1, which lets it serve as a switch.
            const Track track{element, index, SetterOf(property), GuideFormula::Parse(text.empty() ? "1" : text, _names)};
            track.Set(element, track.Course.At({.Index = index}));
            // A property that doesn't move keeps the value set above and costs nothing while the
            // demo plays.
            if (track.Course.Moves)
                _tracks.push_back(track);
        }
        return element.r;
    }

    GuideFormula::Names _names = GuideFormula::BuiltInNames();
    GuideDemo _demo;
    std::vector<Track> _tracks;
};

}

GuideDemo BuildTable(std::string_view table, const Rect& c)
{
    static const std::string shared = Read("ortak");
    // The shared rows come first, and the first "let" of a name holds, so a table can't redefine a
    // shared name.
    return Builder().Build(shared + '\n' + std::string(table), c);
}

std::optional<GuideDemo> Build(std::string_view anim, const Rect& c, bool compact)
{
    // The compact variant of a topic is optional: without one, the plain table is used.
    auto table = compact ? Tables().find(std::string(anim) + std::string(CompactSuffix)) : Tables().end();
    if (table == Tables().end())
        table = Tables().find(anim);
    if (table == Tables().end())
        return {};
    return BuildTable(table->second, c);
}

// Sorted by name, as the map is; compact variants are left out because they are reached through
// their plain topic.
std::vector<std::string> Topics()
{
    std::vector<std::string> topics;
    for (const auto& [topic, table] : Tables())
        if (!topic.ends_with(CompactSuffix))
            topics.push_back(topic);
    return topics;
}

}
