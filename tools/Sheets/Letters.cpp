/*
 * Turns text, single signs and stored outlines into bitmaps of coverage, one byte a pixel, by way
 * of FreeType. Word and Sign open their font once through Face and let Set render the text at a
 * size that fits the room given. Drawing takes a separate path: it looks up an outline that
 * ReadDrawings must have put into the shared table before, scales it and has the library fill it.
 * Both paths use the one handle that Library keeps.
 */
#include "Brush.h"

#include "Base/Errors.h"
#include "Base/Files.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Base/TextTable.h"
#include "Engine/Ui/Text/Font.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_BBOX_H
#include FT_OUTLINE_H

#include <algorithm>
#include <cmath>
#include <map>

namespace Sheets {

namespace {

FT_Library Library()
{
    static const FT_Library library = [] {
        FT_Library made = nullptr;
        FT_Init_FreeType(&made);
        return made;
    }();
    return library;
}

FT_Face Face(const char* name)
{
    FT_Face face = nullptr;
    if (FT_New_Face(Library(), Zelk::Engine::Ui::Font::FileOf(name).c_str(), 0, &face) != 0)
        throw Zelk::Base::MissingFile(std::string("the font ") + name);
    return face;
}

// Renders each letter while tracking the box around all of them, then merges them into one bitmap
// of just that size, so the first loop has to finish before the second can place anything.
Letters Set(FT_Face face, std::string_view text, float size)
{
    // FreeType counts sizes in 64ths of a point, and at 72 dots an inch a point is a pixel: 13.5
    // becomes 864.
    FT_Set_Char_Size(face, 0, FT_F26Dot6(size * 64), 72, 72);
    struct Glyph {
        int Left, Top, Width, Height;    // Top: rows above the base line
        std::vector<uint8_t> Cover;
    };
    std::vector<Glyph> glyphs;
    int left = 0, right = 0, top = 0, bottom = 0;
    float pen = 0;
    for (size_t at = 0; at < text.size();) {
        const char32_t code = Zelk::Base::NextCodePoint(text, at);
        // Index 0 means that the font lacks the letter; without this check its glyph for missing
        // letters would be drawn.
        if (FT_Get_Char_Index(face, code) == 0)
            throw Zelk::Base::MissingKey(Zelk::Base::Format("{0} has no letter for '{1}'", face->family_name, text));
        if (FT_Load_Char(face, code, FT_LOAD_RENDER | FT_LOAD_NO_HINTING) != 0)
            continue;
        const FT_GlyphSlot slot = face->glyph;
        const FT_Bitmap& bitmap = slot->bitmap;
        // Only the place is rounded, not the pen, so errors don't add up: advances of 7.4 start
        // the letters at 0, 7 and 15.
        Glyph glyph{int(std::round(pen)) + slot->bitmap_left, slot->bitmap_top, int(bitmap.width), int(bitmap.rows), {}};
        // The next load reuses the slot, so the rows are copied out, one at a time because pitch
        // may differ from width.
        for (unsigned row = 0; row < bitmap.rows; row++)
            glyph.Cover.insert(glyph.Cover.end(), bitmap.buffer + int(row) * bitmap.pitch,
                               bitmap.buffer + int(row) * bitmap.pitch + bitmap.width);
        left = glyphs.empty() ? glyph.Left : std::min(left, glyph.Left);
        top = glyphs.empty() ? glyph.Top : std::max(top, glyph.Top);
        right = std::max(right, glyph.Left + glyph.Width);
        bottom = glyphs.empty() ? glyph.Top - glyph.Height : std::min(bottom, glyph.Top - glyph.Height);
        glyphs.push_back(std::move(glyph));
        pen += float(slot->advance.x) / 64;
    }
    Letters letters;
    letters.Width = right - left;
    letters.Height = top - bottom;
    letters.Baseline = top;
    letters.CapHeight = size * 0.72f;
    letters.Cover.resize(size_t(letters.Width) * size_t(letters.Height));
    for (const Glyph& glyph : glyphs)
        for (int y = 0; y < glyph.Height; y++)
            for (int x = 0; x < glyph.Width; x++) {
                uint8_t& cover =
                    letters.Cover[size_t(top - glyph.Top + y) * size_t(letters.Width) + size_t(glyph.Left - left + x)];
                // Neighbours may overlap; the larger value keeps both and can't overflow.
                cover = std::max(cover, glyph.Cover[size_t(y) * size_t(glyph.Width) + size_t(x)]);
            }
    return letters;
}

/// Lines and curves around areas, as typefaces have them.
struct Outline {
    std::vector<Vec2> Points;    // y upwards
    std::vector<std::remove_pointer_t<decltype(FT_Outline::tags)>> Tags;
    std::vector<std::remove_pointer_t<decltype(FT_Outline::contours)>> Ends;    // unsigned in newer ones of the library

    // Reads letters and pairs of whole numbers parted by one space: "M0 0L10 0L10 5Z" gives three
    // points and one end, 2.
    explicit Outline(std::string_view text)
    {
        char command = 0;
        int toCome = 0;    // points of the curve that has begun
        for (size_t at = 0; at < text.size();) {
            if (std::isalpha(text[at])) {
                command = text[at++];
                if (command == 'M' || command == 'Z')
                    Close();
                continue;
            }
            const auto number = [&] {
                at += text[at] == ' ';
                const size_t end = std::min(text.find_first_not_of("-0123456789", at), text.size());
                const std::string_view digits = text.substr(at, end - at);
                at = end;
                return float(Zelk::Base::ParseInt(digits).value());
            };
            const float x = number(), y = number();
            // A curve takes three points: the count goes 2, 1, 0, so two bend it and the third
            // lies on it. Further triples need no new C.
            if (command == 'C' && toCome == 0)
                toCome = 3;
            toCome -= toCome > 0;
            Points.push_back({x, -y});
            Tags.push_back(toCome == 0 ? FT_CURVE_TAG_ON : FT_CURVE_TAG_CUBIC);
        }
        Close();
    }

private:
    void Close()
    {
        // Does nothing when no point was added since the last end, so a Z followed by M or by the
        // end of the text counts once.
        if (const int last = int(Points.size()) - 1; last > (Ends.empty() ? -1 : Ends.back()))
            Ends.push_back(decltype(Ends)::value_type(last));
    }
};

std::map<std::string, Outline, std::less<>> drawings;

}

Letters Letters::Word(std::string_view text, float size, float room)
{
    static const FT_Face face = Face("lato/Lato-Bold.ttf");
    Letters letters = Set(face, text, size);
    // The extra pixel leaves slack for rounding: size 20 with width 100 and room 80 becomes 20 *
    // 80 / 101, about 15.8.
    if (float(letters.Width) > room)
        letters = Set(face, text, size * room / float(letters.Width + 1));
    return letters;
}

// Measures the sign's ink at a trial size, then scales by the tighter side: 75 by 80 pixels into
// 24 by 24 gives 100 * 0.3 = 30.
Letters Letters::Sign(std::string_view character, float width, float height)
{
    static const FT_Face face = Face("dejavu/DejaVuSans.ttf");
    constexpr float Trial = 100;
    const Letters trial = Set(face, character, Trial);
    return Set(face, character, Trial * std::min(width / float(trial.Width), height / float(trial.Height)));
}

// Of two drawings with the same name the first stays.
void Letters::ReadDrawings(const std::filesystem::path& outlines)
{
    for (const Zelk::Base::TextRow& row : Zelk::Base::TextTable(Zelk::Base::Files::ReadText(outlines)))
        drawings.emplace(row.Text(0), Outline(row.Text(1)));
}

Letters Letters::Drawing(std::string_view name, float width, float height)
{
    const auto drawing = drawings.find(name);
    if (drawing == drawings.end())
        throw Zelk::Base::MissingKey("there is no drawing " + std::string(name));
    Outline& outline = drawing->second;
    constexpr float unit = 64;
    std::vector<FT_Vector> points;
    for (const Vec2& point : outline.Points)
        points.push_back({FT_Pos(point.X * unit), FT_Pos(point.Y * unit)});
    FT_Outline shape{};
    shape.n_contours = decltype(shape.n_contours)(outline.Ends.size());
    shape.n_points = decltype(shape.n_points)(points.size());
    shape.points = points.data();
    shape.tags = outline.Tags.data();
    shape.contours = outline.Ends.data();
    FT_BBox all;    // of what is seen: the points that bend curves may lie outside
    FT_Outline_Get_BBox(&shape, &all);
    // Keeps the proportions: 200 by 100 units in 50 by 50 pixels give 0.25, the smaller of 0.25
    // and 0.5.
    const float scale = std::min(width * unit / float(all.xMax - all.xMin), height * unit / float(all.yMax - all.yMin));
    for (FT_Vector& point : points)
        point = {FT_Pos(float(point.x - all.xMin) * scale), FT_Pos(float(point.y - all.yMin) * scale)};

    Letters letters;
    letters.Width = int(std::ceil(float(all.xMax - all.xMin) * scale / unit));
    letters.Height = int(std::ceil(float(all.yMax - all.yMin) * scale / unit));
    letters.Baseline = letters.Height;
    letters.Cover.resize(size_t(letters.Width) * size_t(letters.Height));
    FT_Bitmap bitmap{};
    bitmap.rows = unsigned(letters.Height);
    bitmap.width = unsigned(letters.Width);
    // A positive pitch puts the top row first in memory, although y points upwards in the outline.
    bitmap.pitch = letters.Width;
    bitmap.buffer = letters.Cover.data();
    bitmap.num_grays = 256;
    bitmap.pixel_mode = FT_PIXEL_MODE_GRAY;
    if (FT_Outline_Get_Bitmap(Library(), &shape, &bitmap) != 0)
        throw Zelk::Base::ArgumentError("the drawing can't be drawn: " + std::string(name));
    return letters;
}

}
