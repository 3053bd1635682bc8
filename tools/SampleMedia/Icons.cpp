/*
 * Cuts cells of 32 pixels out of the package's icon sheet, enlarges and recolours them, and writes
 * them as new sheets, single pictures and a table of places. WriteIcons decodes the sheet once and
 * hands it to WriteSigns and WriteSkills, then builds the items' sheet row by row as a table says.
 * A Sheet collects finished cells, top row first, while pictures count y from the bottom. A cell's
 * final y therefore depends on the number of rows, and is known only after the last AddRow.
 */
#include "Icons.h"

#include "Base/Errors.h"
#include "Base/Files.h"
#include "Base/Format.h"
#include "Base/TextTable.h"
#include "Engine/Render/Picture.h"

#include <cmath>
#include <map>
#include <set>

namespace SampleMedia {

using namespace Zelk;
using namespace Zelk::Engine;

namespace {

constexpr int Columns = 8, Cell = 40, PackageCell = 32;
constexpr int SignRows = 4;    // at the top of the package's sheet

/// Enlarged smoothly, without what lies beside it.
Picture Enlarged(const Picture& small, int side = Cell)
{
    // Each pixel is mixed from the sixteen pixels of the small picture around the place it falls
    // on.
    Picture large(side, side);
    const float step = float(PackageCell) / float(side);
    for (int y = 0; y < side; y++)
        for (int x = 0; x < side; x++) {
            float sum[4] = {}, weights = 0;
            // Maps centre to centre: with side 40 the step is 0.8, so x 0 falls on 0.5 * 0.8 - 0.5
            // = -0.1 in the small picture.
            const float atX = (float(x) + 0.5f) * step - 0.5f, atY = (float(y) + 0.5f) * step - 0.5f;
            for (int row = int(std::floor(atY)) - 1; row <= int(std::floor(atY)) + 2; row++)
                for (int column = int(std::floor(atX)) - 1; column <= int(std::floor(atX)) + 2; column++) {
                    // It is 1 at distance 0, 0 at 1 and 2, and slightly negative between those,
                    // such as -0.0625 at 1.5.
                    const auto weight = [](float distance) {    // a cubic that keeps edges sharp
                        const float d = std::fabs(distance);
                        return d < 1   ? 1.5f * d * d * d - 2.5f * d * d + 1
                               : d < 2 ? -0.5f * d * d * d + 2.5f * d * d - 4 * d + 2
                                       : 0;
                    };
                    // Places past the border repeat the border's pixels, so columns -2 and -1 read
                    // column 0.
                    const Pixel& pixel = small.At(std::clamp(column, 0, PackageCell - 1), std::clamp(row, 0, PackageCell - 1));
                    const float share = weight(float(column) - atX) * weight(float(row) - atY),
                                alpha = share * float(pixel.A) / 255;
                    // Colours count by their alpha, or the hidden colour of transparent pixels
                    // would tint the edges.
                    sum[0] += float(pixel.R) * alpha, sum[1] += float(pixel.G) * alpha, sum[2] += float(pixel.B) * alpha;
                    sum[3] += alpha;
                    weights += share;
                }
            // The lower bound avoids a division by zero where everything around is transparent.
            const float alpha = std::max(sum[3], 0.001f) * 255;
            large.At(x, y) = Pixel::Of({sum[0] / alpha, sum[1] / alpha, sum[2] / alpha, sum[3] / weights});
        }
    return large;
}

// Reads all eight neighbours, so the place must not lie on the cell's border; CutOut tests for the
// border first.
bool IsEmptyAround(const Picture& cell, int x, int y)
{
    for (int row = y - 1; row <= y + 1; row++)
        for (int column = x - 1; column <= x + 1; column++)
            if (const Pixel& pixel = cell.At(column, row); pixel.R + pixel.G + pixel.B > 0)
                return false;
    return true;
}

/// The package paints things on black, which becomes transparent, also within a ring or a bow; a soft rim and more
/// light in the shadows keep dark things apart from dark grounds.
void CutOut(Picture& cell)
{
    // Brightness below this, out of 255, is black. Alpha counts too: 12 at alpha 128 gives 6 and
    // is cut out.
    constexpr int black = 9, side = Cell;
    const auto brightness = [&](int x, int y) {
        const Pixel& pixel = cell.At(x, y);
        return std::max({pixel.R, pixel.G, pixel.B}) * pixel.A / 255;
    };
    std::vector<bool> isOutside(size_t(side * side));
    std::vector<std::pair<int, int>> next;
    const auto visit = [&](int x, int y) {
        if (x < 0 || y < 0 || x >= side || y >= side || isOutside[size_t(y * side + x)])
            return;
        if (brightness(x, y) >= black)
            return;
        // Marked before it is queued, so that no pixel enters the list twice and the filling ends.
        isOutside[size_t(y * side + x)] = true;
        next.emplace_back(x, y);
    };
    // The filling starts at the border and at any pixel whose 3 by 3 surroundings are wholly
    // black. The latter reaches holes that the border can't, while dark specks and lines within a
    // thing stay.
    for (int y = 0; y < side; y++)
        for (int x = 0; x < side; x++)
            if (x == 0 || y == 0 || x == side - 1 || y == side - 1 || IsEmptyAround(cell, x, y))
                visit(x, y);
    while (!next.empty()) {
        const auto [x, y] = next.back();
        next.pop_back();
        visit(x - 1, y), visit(x + 1, y), visit(x, y - 1), visit(x, y + 1);
    }

    constexpr int reach = 2;
    constexpr float lift = 0.78f;
    const Color rim{0.8f, 0.7f, 0.54f};
    // Works in place, since neighbours are looked up in isOutside and never in the pixels already
    // changed.
    for (int y = 0; y < side; y++)
        for (int x = 0; x < side; x++) {
            Pixel& pixel = cell.At(x, y);
            int inside = 0, all = 0;
            for (int row = std::max(y - reach, 0); row <= std::min(y + reach, side - 1); row++)
                for (int column = std::max(x - reach, 0); column <= std::min(x + reach, side - 1); column++)
                    inside += !isOutside[size_t(row * side + column)], all++;
            // The share of the thing in the 5 by 5 pixels around. Right beside a straight edge
            // that is 10 of 25, so the rim gets alpha 0.7 * 0.4 = 0.28; three pixels away it is 0.
            const float near = float(inside) / float(all);
            if (isOutside[size_t(y * side + x)]) {
                pixel = Pixel::Of(rim.WithAlpha(0.7f * near));
                continue;
            }
            const Color seen = pixel.ToColor();
            // A power below 1 lifts dark values most: 0.1 becomes about 0.17, but 0.9 only 0.92.
            pixel = Pixel::Of({std::pow(seen.R, lift), std::pow(seen.G, lift), std::pow(seen.B, lift), seen.A});
        }
}

/// What shines does so on any ground: the darker its light, the more is seen through it.
void Shine(Picture& cell)
{
    constexpr float solid = 0.4f;
    for (Pixel& pixel : cell.Pixels) {
        const Color seen = pixel.ToColor();
        // Light of 0.4 or more stays solid and keeps its colour. Light of 0.2 gives alpha 0.5, so
        // its colour is doubled and the alpha written is 0.25. The bound of 0.01 keeps black from
        // dividing by zero.
        const float alpha = std::min(std::max({seen.R, seen.G, seen.B}) * seen.A / solid, 1.0f),
                    lift = 1 / std::max(alpha, 0.01f);
        pixel = Pixel::Of(
            {std::min(seen.R * lift, 1.0f), std::min(seen.G * lift, 1.0f), std::min(seen.B * lift, 1.0f), alpha * alpha});
    }
}

/// Dyed cloth becomes undyed linen.
void Bleach(Picture& cell)
{
    for (Pixel& pixel : cell.Pixels) {
        // Only brightness survives, not hue. 765 is three times 255, and a sum of 450 or more
        // already gives full linen.
        const float light = std::min(float(pixel.R + pixel.G + pixel.B) / 765 * 1.7f, 1.0f);
        pixel = Pixel::Of(Color{0.95f * light, 0.88f * light, 0.74f * light, float(pixel.A) / 255});
    }
}

/// The signs are white on grey: each gets the colour of what it stands for, in which its white stays nearly white.
void Dye(Picture& cell, int sign)
{
    // One letter a sign, eight a row from the top. There must be SignRows * Columns of them, each
    // with an entry in colors, or at() throws.
    constexpr std::string_view dyes = "ssvgsrvb"
                                      "gbrgvsgy"
                                      "sryyygsb"
                                      "bgbvyvyy";
    static const std::map<char, Color> colors{{'r', {1, 0.32f, 0.12f}}, {'g', {0.3f, 0.9f, 0.4f}}, {'b', {0.25f, 0.6f, 1}},
                                              {'y', {1, 0.72f, 0.2f}},  {'v', {0.7f, 0.4f, 1}},    {'s', {0.6f, 0.72f, 0.85f}}};
    const Color dye = colors.at(dyes.at(size_t(sign)));
    for (Pixel& pixel : cell.Pixels) {
        // The cube keeps middle tones dyed: light 0.5 moves only 0.1 of the way to Color{}, full
        // light 0.8. The pixel's own alpha plays no part.
        const float light = float(pixel.R + pixel.G + pixel.B) / 765, lifted = std::min(light * 1.6f, 1.0f);
        pixel = Pixel::Of(Lerp(dye * Color{lifted, lifted, lifted}, Color{}, 0.8f * light * light * light));
    }
}

void Grey(Picture& cell)
{
    // Divided by six, not three, so the grey is also half as bright: white becomes 127.
    for (Pixel& pixel : cell.Pixels)
        pixel.R = pixel.G = pixel.B = uint8_t((pixel.R + pixel.G + pixel.B) / 6);
}

Picture CellOf(const Picture& package, int row, int column)
{
    // Rows count from the top but y from the bottom: in a sheet 512 high, row 0 starts at y 480.
    return package.Part(column * PackageCell, package.Height - (row + 1) * PackageCell, PackageCell, PackageCell);
}

/// Rows of cells, from the top.
class Sheet {
public:
    int Rows() const { return int(_cells.size()) / Columns; }
    // The row is one of the package, not of this sheet. Grey and linen come first, then just one
    // of Shine, CutOut and Dye. Shining cells aren't cut out, since Shine makes their black
    // transparent itself, and grey signs aren't dyed, which would colour them again.
    void AddRow(const Picture& package, int row, bool grey = false, bool linen = false, const std::set<int>& shining = {})
    {
        for (int column = 0; column < Columns; column++) {
            Picture cell = Enlarged(CellOf(package, row, column));
            if (grey)
                Grey(cell);
            if (linen)
                Bleach(cell);
            if (shining.contains(column))
                Shine(cell);
            else if (row >= SignRows)
                CutOut(cell);
            else if (!grey)
                Dye(cell, row * Columns + column);
            _cells.push_back(std::move(cell));
        }
    }
    Picture Whole() const
    {
        Picture all(Columns * Cell, Rows() * Cell);
        // Cell 9 of a sheet with 8 rows goes to column 1 of the second row from the top: x 40, y
        // (8 - 1 - 1) * 40 = 240.
        for (size_t i = 0; i < _cells.size(); i++)
            for (int y = 0; y < Cell; y++)
                std::copy_n(&_cells[i].At(0, y), Cell,
                            &all.At(int(i) % Columns * Cell, (Rows() - int(i) / Columns - 1) * Cell + y));
        return all;
    }

private:
    std::vector<Picture> _cells;
};

/// Skills have large pictures besides those on the sheet, for lists and phones.
void WriteSkills(const Picture& package, const Path& folder)
{
    constexpr int side = 96;
    for (int sign = 0; sign < SignRows * Columns; sign++) {
        // Enlarged straight from the package's 32 pixels, as going through the sheet's 40 would
        // blur it twice.
        const Picture large = Enlarged(CellOf(package, sign / Columns, sign % Columns), side);
        Picture dyed = large, grey = large;
        Dye(dyed, sign);
        Grey(grey);
        Base::Files::Write(folder / Base::Format("{0}.png", sign), dyed.Png());
        Base::Files::Write(folder / Base::Format("{0}_GRAY.png", sign), grey.Png());
    }
}

void WriteSigns(const Picture& package, const Path& file)
{
    Sheet sheet;
    // The upper four rows are dyed, the lower four hold the same signs in grey.
    for (const bool grey : {false, true})
        for (int row = 0; row < SignRows; row++)
            sheet.AddRow(package, row, grey);
    Base::Files::Write(file, sheet.Whole().Png());
}

}

void WriteIcons(const Path& data, const Path& package, const Path& out)
{
    const Path from = package / "images/icons/icons.png";
    const Picture pictures = Picture::Decode(Base::Files::Read(from), from.string());
    for (const char* name : {"beceri_atlas_0.png", "durum_atlas_0.png"})
        WriteSigns(pictures, out / "Zelk/Icons" / name);
    WriteSkills(pictures, out / "ZelkUI/Beceri");

    Sheet items;
    std::set<int> taken;
    std::map<int, std::pair<int, int>> places;    // column and row, by icon
    // A line holds the package's row, the number of its first icon, and then a text for each cell.
    // With first number 100, the text at index 4 is icon 102 in column 2.
    for (const Base::TextRow& row : Base::TextTable(Base::Files::ReadText(data / "icons.tsv"))) {
        std::set<int> shining;
        for (size_t i = 2; i < row.Count(); i++) {
            // A "-" gives the cell no number, though it is still drawn. Rows() is read before
            // AddRow and so is the index of the row about to be added.
            if (row.Text(i) != "-")
                places[row.Int(1, 0) + int(i) - 2] = {int(i) - 2, items.Rows()};
            if (row.Text(i).ends_with('*'))
                shining.insert(int(i) - 2);
        }
        // A row of the package that was drawn before comes again in linen, so that its icons can
        // be told apart.
        const bool isSecond = !taken.insert(row.Int(0, 0)).second;
        items.AddRow(pictures, row.Int(0, 0), /*grey*/ false, /*linen*/ isSecond, shining);
    }
    // Gives further numbers to icons that have a place already. It must follow the loop above, and
    // a line may refer to a number from an earlier line.
    for (const Base::TextRow& row : Base::TextTable(Base::Files::ReadText(data / "icon-numbers.tsv"))) {
        const auto same = places.find(row.Int(1, 0));
        if (same == places.end())
            throw Base::MissingKey("icon-numbers.tsv: there is no icon " + std::string(row.Text(1)));
        places[row.Int(0, 0)] = same->second;
    }
    Base::Files::Write(out / "Zelk/Icons/esya_atlas_0.png", items.Whole().Png());

    std::string table = "# icon, sheet, x and y from the lower left corner, width, height\n";
    // Turns rows upside down as Whole does, so no row may be added in between: in a sheet of 3
    // rows, row 0 gets y 80.
    for (const auto& [icon, place] : places)
        table += Base::Format("{0}\t0\t{1}\t{2}\t{3}\t{3}\n", icon, place.first * Cell, (items.Rows() - place.second - 1) * Cell,
                              Cell);
    Base::Files::Write(out / "Zelk/esya_simge.txt", table);
}

}
