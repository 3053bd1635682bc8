/*
 * Builds effect files from two tables and a folder of shape templates. For each row of effects.tsv
 * the shape is read, recoloured and given an end where the row asks for it, wrapped in a player
 * unless it brings its own, and written under the effect's name. Meanwhile the ids are gathered
 * for a catalogue and a sound list, which are written only after the last row; attacks.tsv goes
 * into the same catalogue. An exception on the way ends the run with code 1.
 */
#include "Base/Files.h"
#include "Base/Numbers.h"
#include "Base/TextTable.h"

#include <array>
#include <cstdio>
#include <filesystem>
#include <set>

using namespace Zelk::Base;
using Path = std::filesystem::path;

namespace {

// The values serve as column numbers, so their order must be that of the columns in effects.tsv.
enum EffectColumn : size_t { Name, Shape, Colour, Size, Shake, Sound, Ids, Seconds };

using Rgb = std::array<float, 3>;

Rgb RgbOf(std::string_view hex)
{
    const uint64_t value = ParseHex(hex).value();
    return {float(value >> 16 & 0xFF), float(value >> 8 & 0xFF), float(value & 0xFF)};
}

/// Every colour keeps its brightness and how pale it is: a white core stays white, and the glow around it changes.
std::string Recoloured(std::string text, const Rgb& colour)
{
    constexpr size_t digits = 6;
    constexpr float deepening = 1.35f;    // the shapes' colours are pale: their deepest ones become the colour itself
    // Each # in a template must be followed by six hex digits. The new digits take the same room
    // as the old, so the search can go on from the same place.
    for (size_t at = text.find('#'); at != text.npos; at = text.find('#', at + 1)) {
        const Rgb old = RgbOf(text.substr(at + 1, digits));
        const auto [least, most] = std::minmax({old[0], old[1], old[2]});
        // Depth is how far the old colour is from grey: 255, 192, 192 gives (1 - 192/255) * 1.35,
        // about 0.33, and painted with 0, 0, 255 it becomes 170, 170, 255. Grey has depth 0 and
        // stays as it is; black is kept from a division by zero.
        const float depth = most > 0 ? (1 - least / most) * deepening : 0;
        std::string bytes;
        for (const float part : colour)
            bytes += char(RoundToInt(Lerp(255, part, depth) * most / 255));
        text.replace(at + 1, digits, ToHex(bytes));
    }
    return text;
}

/// Light that is only added is lost on a sunlit street: in the world, the sharp parts of a shape cover what lies behind them.
std::string Covering(std::string text)
{
    for (const char* material : {"vurus", "kesik", "halka", "muhur", "kivilcim"})
        text = Replace(text, Format("Fx/{0}\"", material), Format("Fx/{0}_ortu\"", material));
    return text;
}

/// What its player would go on with for ever.
std::string Ending(std::string text, std::string_view seconds)
{
    text = Replace(text, "effectName ", Format("duration {0}, effectName ", seconds));
    return Replace(text, ", content ", Format(", forceStop {0}, content ", seconds));
}

/// Of the one or two numbers behind the name, the last.
float Largest(std::string_view system, std::string_view field)
{
    // The field must occur in the text, and its first place counts: "duration 0.5 1.2," gives 1.2.
    const std::string_view rest = system.substr(system.find(field) + field.size());
    return ParseFloat(Split(rest.substr(0, rest.find_first_of(",\n")), ' ', true).back()).value();
}

/// The shape below a node of the effect's size, and a player for its particle systems.
std::string WithPlayer(const TextRow& effect, const std::string& shape)
{
    constexpr std::string_view opening = "\nnode ";
    std::string nodes;
    float seconds = 0;
    // A part runs from one line that begins with node to the next, and what is indented between
    // them belongs to it. The last one runs to the end, as substr cuts a count that is too long.
    for (size_t at = shape.find(opening), next; at != shape.npos; at = next) {
        next = shape.find(opening, at + 1);
        const std::string node = shape.substr(at + opening.size(), next - at - opening.size());
        if (!Contains(node, "ParticleSystem"))
            continue;
        nodes += Format("        {{ name {0}, parent 0, content \"Govde/{0}\", ps \"Govde/{0}\", renderers [\"Govde/{0}\"] }}\n",
                        node.substr(0, node.find(' ')));
        const bool ends = seconds >= 0 && Contains(node, "looping false");
        // The effect lasts as long as its slowest system, duration and lifetime together: 0.5 +
        // 0.3 and 0.2 + 1 give 1.2. A single system that loops makes it -1, and the check above
        // keeps it there.
        seconds = ends ? std::max(seconds, Largest(node, "duration ") + Largest(node, "lifetime ")) : -1;
    }
    const std::string shake = effect.Float(Shake)
                                  ? Format(", shake true, shakeDur 0.35, shakeFreq 14, shakeRadius 40, shakeAtten 2, "
                                           "shakeAmp {0}",
                                           effect.Text(Shake))
                                  : "";
    return Format("ZelkFxEffect {{\n    effectName {0}, duration {1:0.###}, radius {2:0.###}\n    nodes [\n"
                  "        {{ name Govde, content \"Govde\"{3} }}\n{4}    ]\n}}\nnode Govde {{\nscale {5}\n{6}}}\n",
                  effect.Text(Name), seconds, 3 * effect.Float(Size, 1), shake, nodes, effect.Text(Size), shape);
}

std::string Attacks(const TextTable& table)
{
    // Each figure of a row is paired with each of its attacks: 1,2 and 10,11 make four entries. A
    // dash for the bone sets rootRelative.
    std::string rows;
    for (const TextRow& row : table)
        for (const std::string_view figure : Split(row.Text(0), ','))
            for (const std::string_view attack : Split(row.Text(1), ','))
                rows += Format("    {{ figure {0}, attackId {1}, attackDuration {2}, effectId {3}, time {4}, bone \"{5}\", "
                               "rootRelative {6}, link {7}, offset {8} }}\n",
                               figure, attack, row.Text(2), row.Text(3), row.Text(4), row.Text(5),
                               row.Text(5) == "-" ? "true" : "false", row.Text(6), row.Text(7));
    return rows;
}

void Make(const Path& data, const Path& shapes, const Path& out)
{
    std::string entries, sounds;
    std::set<std::string_view> ids;
    const TextTable effects(Files::ReadText(data / "effects.tsv"));
    for (const TextRow& effect : effects) {
        std::string text = Files::ReadText(shapes / Format("{0}.template", effect.Text(Shape)));
        if (effect.Text(Colour) != "-")
            text = Recoloured(text, RgbOf(effect.Text(Colour)));
        if (!effect.Text(Seconds).empty())
            text = Ending(text, effect.Text(Seconds));
        Files::Write(out / Format("Zelk/Efekt/{0}.template", effect.Text(Name)),
                     Contains(text, "ZelkFxEffect") ? text : WithPlayer(effect, Covering(text)));
        for (const std::string_view id : Split(effect.Text(Ids), ',', true)) {
            // An id may stand only once in the whole table, not just in its row. After the throw
            // the templates written so far remain, but neither the sound list nor the catalogue is
            // written.
            if (!ids.insert(id).second)
                throw DataFormatError(Format("effect {0} stands twice", id));
            entries += Format("    {{ id {0}, name {1}, templateRef \"Zelk/Efekt/{1}\" }}\n", id, effect.Text(Name));
            if (effect.Text(Sound) != "-")
                sounds += Format("{0}\t{1}\t0\t0\n", id, effect.Text(Sound));
        }
    }
    Files::Write(out / "Zelk/efekt_ses.txt", sounds);
    Files::Write(out / "Zelk/FxCatalog.asset",
                 Format("entries [\n{0}]\nattacks [\n{1}]\n"
                        "units [{{ unit 10, attackId 10100 }}, {{ unit 11, attackId 10101 }}, {{ unit 12, attackId 10102 }}]\n",
                        entries, Attacks(TextTable(Files::ReadText(data / "attacks.tsv")))));
}

}

int main(int count, char** arguments)
{
    // The program's own name counts too, so three paths make four.
    if (count != 4) {
        std::fputs("Effects DATA SHAPES OUT\n", stderr);
        return 2;
    }
    try {
        Make(arguments[1], arguments[2], arguments[3]);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "Effects: %s\n", error.what());
        return 1;
    }
}
