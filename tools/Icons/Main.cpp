// Makes the icons of items, skills and states: Icons DATA ITEMS OUTLINES OUT
//
// DATA has the tables of skills and of icons that are asked for by number; ITEMS holds files "item-icons.tsv", a folder an area.

#include "Base/Errors.h"
#include "Base/Files.h"
#include "Base/Format.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Base/TextTable.h"
#include "Engine/Core/World.h"
#include "Engine/Render/Graphics.h"
#include "Sheets/Brush.h"
#include "Skills.h"
#include "Wares.h"

#include <cstdio>
#include <map>

using namespace Icons;
using namespace Zelk::Base;
using Zelk::Engine::Pixel;
using Path = Files::Path;

namespace {

// A thing is photographed at 128 - 2 * 7 = 114 pixels and Outlined puts the margin back, so a
// painted picture is 128 wide, as the brushes on it expect. Change one of these and the others
// must still fit: Put divides SheetSide by the side of a picture to get its columns, here 8.
constexpr int SheetSide = 1024, Side = 128, Margin = 7;

const std::map<std::string_view, Color> Colors{
    {"red", {0.85f, 0.14f, 0.1f}},     {"crimson", {0.62f, 0.08f, 0.14f}}, {"pink", {1, 0.5f, 0.6f}},
    {"orange", {1, 0.52f, 0.12f}},     {"amber", {1, 0.7f, 0.2f}},         {"yellow", {1, 0.88f, 0.3f}},
    {"gold", {0.98f, 0.76f, 0.3f}},    {"bronze", {0.78f, 0.5f, 0.26f}},   {"copper", {0.92f, 0.5f, 0.34f}},
    {"silver", {0.82f, 0.86f, 0.92f}}, {"steel", {0.66f, 0.7f, 0.77f}},    {"iron", {0.45f, 0.46f, 0.5f}},
    {"black", {0.16f, 0.14f, 0.16f}},  {"white", {0.97f, 0.96f, 0.94f}},   {"bone", {0.95f, 0.9f, 0.78f}},
    {"linen", {0.86f, 0.79f, 0.64f}},  {"paper", {0.95f, 0.88f, 0.7f}},    {"wood", {0.58f, 0.38f, 0.22f}},
    {"cedar", {0.72f, 0.36f, 0.22f}},  {"leather", {0.54f, 0.35f, 0.22f}}, {"clay", {0.76f, 0.46f, 0.3f}},
    {"brown", {0.38f, 0.25f, 0.17f}},  {"rust", {0.6f, 0.34f, 0.2f}},      {"stone", {0.56f, 0.55f, 0.54f}},
    {"olive", {0.5f, 0.55f, 0.2f}},    {"green", {0.25f, 0.66f, 0.28f}},   {"sage", {0.55f, 0.72f, 0.52f}},
    {"jade", {0.35f, 0.75f, 0.55f}},   {"teal", {0.15f, 0.6f, 0.62f}},     {"mint", {0.55f, 0.95f, 0.75f}},
    {"ice", {0.6f, 0.88f, 1}},         {"sky", {0.35f, 0.65f, 0.98f}},     {"blue", {0.16f, 0.36f, 0.9f}},
    {"navy", {0.14f, 0.2f, 0.48f}},    {"violet", {0.55f, 0.3f, 0.9f}},    {"purple", {0.4f, 0.16f, 0.5f}},
    {"lilac", {0.78f, 0.6f, 0.98f}},   {"rose", {0.95f, 0.3f, 0.42f}},     {"grey", {0.5f, 0.5f, 0.54f}}};

/// Around it runs a dark line, and a breath of light that keeps dark things apart from dark grounds.
Picture Outlined(const Picture& seen)
{
    // The reach is no wider than the margin, so x + Margin + away stays in its own row, from x to
    // x + 14.
    constexpr int reach = Margin;
    constexpr float line = 3;
    const int side = seen.Width + 2 * Margin;
    // A place with nothing near in its row keeps the value 7. Its square, 49, is also where the
    // search below starts, so such a row never wins against a real find.
    std::vector<float> aside(size_t(side * side), reach);    // how far the thing is in the same row
    for (int y = 0; y < seen.Height; y++)
        for (int x = 0; x < seen.Width; x++)
            if (seen.Pixels[size_t(y * seen.Width + x)].A > 127)
                for (int away = -reach; away <= reach; away++) {
                    float& near = aside[size_t((y + Margin) * side + x + Margin + away)];
                    near = std::min(near, float(std::abs(away)));
                }
    Picture whole(side, side);
    for (int y = 0; y < side; y++)
        for (int x = 0; x < side; x++) {
            const bool isInside = x >= Margin && y >= Margin && x < side - Margin && y < side - Margin;
            const Pixel own = isInside ? seen.Pixels[size_t((y - Margin) * seen.Width + x - Margin)] : Pixel();
            Pixel& pixel = whole.Pixels[size_t(y * side + x)];
            if (own.A == 255) {
                pixel = own;
                continue;
            }
            // The distance is found in two passes: aside has the way along each row, and here only
            // the rows above and below in the same column are asked. With the nearest covered
            // pixel 3 columns aside and 4 rows away, near becomes 9 + 16 = 25 and its root 5. That
            // takes at most 15 looks for a pixel instead of 225.
            float near = reach * reach;
            for (int row = std::max(y - reach, 0); row <= std::min(y + reach, side - 1); row++) {
                const float across = aside[size_t(row * side + x)], up = float(row - y);
                near = std::min(near, across * across + up * up);
            }
            near = std::sqrt(near);
            // The weight of the dark colour is 3.5 - near: 1 at a distance of 2.5 and 0 at 3.5, so
            // the line ends softly over one pixel. The light behind it fades outwards, with an
            // alpha of 0.4 * (1 - 5 / 7) = 0.11 at a distance of 5 and none at 7.
            const Color around =
                Sheets::Mix({0.92f, 0.78f, 0.55f, 0.4f * (1 - near / reach)}, {0.07f, 0.045f, 0.03f, 0.92f}, line + 0.5f - near);
            // A pixel at the rim of the thing covers the line only as far as its own alpha goes,
            // so no gap shows between the two.
            pixel = Pixel::Of(Sheets::Mix(around, own.ToColor().WithAlpha(1), float(own.A) / 255));
        }
    return whole;
}

// Draws the letters dark at each offset in a disc, then once in colour on top; in the other order
// the dark would cover them. With edge 2 the limit is 5, so (2, 1) counts and the corner (2, 2),
// with 8, does not: 21 dark copies.
void Stamp(Sheets::Brush& brush, const Sheets::Letters& letters, const Vec2& corner, const Color& color, int edge)
{
    for (int y = -edge; y <= edge; y++)
        for (int x = -edge; x <= edge; x++)
            if (x * x + y * y <= edge * edge + 1)
                brush.Stamp(letters, corner + Vec2{float(x), float(y)},
                            [](const Vec2&) { return Color{0.06f, 0.03f, 0.02f, 0.8f}; });
    brush.Stamp(letters, corner, [&](const Vec2&) { return color; });
}

/// What a table says of a picture:
///
///     sword steel leather red      a sculpture in its colours
///     model Binek_At_001 turn -60  a figure of the game; a colour behind it tints it
///     card blue gold +moon         with a drawing on it; "+moon:gold" in that colour
///     size 0.7                     smaller than its place
///     window 0.2 0 0.6             only this part of it: from the left, from the top, how wide
///     level                        with the number that stands in the item's name; such pictures are many, so they are small
class Painter {
public:
    // Reads the words from left to right; a word that is no keyword is taken for a colour, so a
    // misspelt keyword ends in ColorOf, which throws. Colours reach Sculpted in their order, while
    // a model uses only the first. A later size or window replaces an earlier one.
    Picture Paint(const std::string& look)
    {
        const std::vector<std::string_view> words = Split(look, ' ');
        size_t at = 0;
        // This moves the same counter that the loop below runs on, so the loop goes on behind the
        // number. If the look ends too early, words.at throws.
        const auto number = [&] { return ParseFloat(words.at(++at)).value(); };
        const bool isModel = words.at(0) == "model";
        std::vector<Color> colors;
        std::string_view sign;
        Color signColor{1, 0.93f, 0.75f};
        float turn = 0, lean = 0;
        Rect window{0, 0, 1, 1};
        for (at = isModel ? 2 : 1; at < words.size(); at++) {
            const std::string_view word = words[at];
            if (word == "turn")
                turn = number();
            else if (word == "lean")
                lean = number();
            else if (word == "size") {
                // A window wider than the picture makes the thing smaller: size 0.7 gives a width
                // of 1.43 that starts at -0.21.
                const float width = 1 / number();
                window = {(1 - width) / 2, (1 - width) / 2, width, width};
            } else if (word == "window") {
                // The numbers must be read in this order. One number serves for both sides because
                // Studio::Take scales by the width alone.
                window.X = number(), window.Y = number();
                window.Width = window.Height = number();
            } else if (word.starts_with('+')) {
                const std::vector<std::string_view> parts = Split(word.substr(1), ':');
                sign = parts[0];
                if (parts.size() > 1)
                    signColor = ColorOf(parts[1]);
            } else
                colors.push_back(ColorOf(word));
        }
        Thing thing = isModel ? OfGame(std::string(words.at(1))) : Sculpted(words[0], colors);
        if (isModel) {
            thing.Turn = Quat::Euler(lean, turn, 0);
            thing.Tint = colors.empty() ? Color() : colors[0];
        }
        thing.Window = window;
        Picture picture = Outlined(_studio.Take(thing, Side - 2 * Margin));
        // The sign comes after the outline and lies over it; its own dark edge comes from Stamp.
        if (!sign.empty()) {
            constexpr float large = 62;
            Sheets::Brush brush(picture, {0, 0, Side, Side});
            const auto letters = Sheets::Letters::Drawing(sign, large, large);
            Stamp(brush, letters, brush.Middle() - Vec2{float(letters.Width), float(letters.Height)} * 0.5f, signColor, 2);
        }
        return picture;
    }

private:
    static Color ColorOf(std::string_view name)
    {
        const auto color = Colors.find(name);
        if (color == Colors.end())
            throw MissingKey("no colour " + std::string(name));
        return color->second;
    }

    Studio _studio;
};

// Gathers icons in memory: Add for each of them, then Write. Equal looks share one place on a
// sheet, while the table still gets a line for every icon.
class Book {
public:
    // For the look "sword steel level" and the name "Blade+7" the place is kept under "sword steel
    // level7" and the picture under "sword steel". A "Blade+8" of the same look is then not
    // painted again, it only gets another number and another place.
    void Add(int icon, const std::string& look, std::string_view name)
    {
        const bool hasLevel = look.ends_with(" level");
        const std::string level = hasLevel ? NumberIn(name) : "";
        const auto [place, isNew] = _places.try_emplace(look + level);
        if (isNew) {
            const std::string plain = hasLevel ? look.substr(0, look.size() - 6) : look;
            const auto [picture, isFirst] = _pictures.try_emplace(plain);
            if (isFirst)
                picture->second = _painter.Paint(plain);
            // The number is drawn at full size and halved with the picture, so 256 of these fit on
            // a sheet instead of 64. Numbered works on a copy, and the picture kept for other
            // levels stays without a number.
            place->second = Put(hasLevel ? Shrunk(Numbered(picture->second, level), 2) : picture->second);
        }
        const auto& [sheet, x, y, side] = place->second;
        _table += Format("{0}\t{1}\t{2}\t{3}\t{4}\t{4}\n", icon, sheet, x, y, side);
    }

    void Write(const Path& out) const
    {
        for (size_t i = 0; i < _sheets.size(); i++)
            Files::Write(out / Format("Zelk/Icons/esya_atlas_{0}.png", i), _sheets[i].Png());
        Files::Write(out / "Zelk/esya_simge.txt", "# icon, sheet, x and y from the lower left corner, width, height\n" + _table);
    }

private:
    struct Place {
        int Sheet, X, Y, Side;
    };

    // Takes the first run of digits: "Blade+7" gives "7", and a name without digits gives nothing.
    // Where the digits reach the end of the name, the length is far too large and substr cuts it
    // to what is there.
    static std::string NumberIn(std::string_view name)
    {
        const size_t first = name.find_first_of("0123456789");
        return first == name.npos ? "" : std::string(name.substr(first, name.find_first_not_of("0123456789", first) - first));
    }

    static Picture Numbered(Picture picture, const std::string& level)
    {
        if (level.empty())
            return picture;
        Sheets::Brush brush(picture, {0, 0, Side, Side});
        const auto letters = Sheets::Letters::Word("+" + level, 54, Side);
        Stamp(brush, letters, {float(Side - letters.Width) - 6, 5}, {1, 0.95f, 0.8f}, 4);
        return picture;
    }

    // Fills a sheet row by row from the top, with one open sheet for each size, so cells of
    // different sizes never mix. The picture must be square and no wider than a sheet. With side
    // 128 and 9 places taken, x is 9 % 8 * 128 = 128 and y is 1024 - 2 * 128 = 768.
    Place Put(const Picture& picture)
    {
        const int side = picture.Width, columns = SheetSide / side;
        // A new size starts with sheet -1, which means none yet. The names refer to the entry in
        // the map, so the changes below are kept for the next picture.
        auto& [sheet, taken] = _open.try_emplace(side, -1, 0).first->second;
        if (sheet < 0 || taken == columns * columns) {
            sheet = int(_sheets.size());
            taken = 0;
            _sheets.emplace_back(SheetSide, SheetSide);
        }
        const Place place{sheet, taken % columns * side, SheetSide - (taken / columns + 1) * side, side};
        taken++;
        for (int y = 0; y < side; y++)
            std::copy_n(&picture.At(0, y), side, &_sheets[size_t(sheet)].At(place.X, place.Y + y));
        return place;
    }

    Painter _painter;
    std::map<std::string, Picture> _pictures;
    std::map<std::string, Place> _places;
    std::map<int, std::pair<int, int>> _open;    // by the side of their cells: sheet, how many it has
    std::vector<Picture> _sheets;
    std::string _table;
};

/// Each row holds from its id up to the next one's, for the ids in turn.
std::string_view LookOf(const std::map<int, const TextRow*>& rows, int id)
{
    // The row in charge is the last one whose id is not above the asked one; an id before all rows
    // gets an empty look, which main refuses.
    const auto next = rows.upper_bound(id);
    if (next == rows.begin())
        return {};
    const auto& [first, row] = *std::prev(next);
    // The looks of a row repeat: for a row at 10 with looks a and b, 11 gets 1 + 1 % 2 = 2, which
    // is b, and 12 gets a again. A row needs at least one look behind its id, as their count is
    // the divisor.
    return row->Text(1 + size_t(id - first) % (row->Count() - 1));
}

}

int main(int count, char** arguments)
{
    if (count != 5) {
        std::fputs("usage: Icons DATA ITEMS OUTLINES OUT\n", stderr);
        return 2;
    }
    try {
        const Path data = arguments[1], out = arguments[4];
        // The drawings must be read first, since both DrawSkills and the signs on cards ask for
        // them.
        Sheets::Letters::ReadDrawings(arguments[3]);
        DrawSkills(data / "skills.tsv", out);

        // Graphics must be open before there is a Book, because the Studio inside it makes its
        // camera and shader at once.
        Zelk::Engine::Graphics::Open(Zelk::Engine::Graphics::Kind::OffScreen);
        {
            // The block ends the life of the book, and with it of the camera and material, before
            // the world is reset and graphics close.
            Book book;
            std::string all;
            // All areas become one table, so a row holds up to the next id of any area. The line
            // break keeps the last row of one file apart from the first of the next.
            for (const auto& file : std::filesystem::recursive_directory_iterator(arguments[2]))
                if (file.path().filename() == "item-icons.tsv")
                    all += Files::ReadText(file.path()) + "\n";
            const TextTable looks(all), numbers(Files::ReadText(data / "numbers.tsv"));
            // These point into looks, which has to live as long as they are used. If an id stands
            // twice, the later row counts.
            std::map<int, const TextRow*> rows;
            for (const TextRow& row : looks)
                rows[row.Int(0, 0)] = &row;
            for (const TextRow& row : numbers)
                book.Add(row.Int(0, 0), std::string(row.Text(1)), "");
            // The list of items is read from the output folder, so it has to be there before this
            // runs. One item without a look stops everything before any sheet of the book is
            // written.
            for (const TextRow& item : TextTable(Files::ReadText(out / "Zelk/esya.txt")))
                if (const std::string_view look = LookOf(rows, item.Int(0, 0)); look.empty() || look == "-")
                    throw MissingKey(Format("nobody says how {0} looks, {1}", item.Text(0), item.Text(1)));
                else
                    book.Add(item.Int(0, 0), std::string(look), item.Text(1));
            book.Write(out);
        }
        Zelk::Engine::World::Reset();
        Zelk::Engine::Graphics::Close();
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "Icons: %s\n", error.what());
        return 1;
    }
}
