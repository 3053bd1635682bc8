#include "Brush.h"

#include "Base/Errors.h"
#include "Base/Text.h"
#include "Engine/Ui/Text/Font.h"

#include <ft2build.h>
#include FT_FREETYPE_H

#include <algorithm>
#include <cmath>

namespace Sheets {

namespace {

FT_Face Face(const char* name)
{
    static FT_Library library = [] {
        FT_Library made = nullptr;
        FT_Init_FreeType(&made);
        return made;
    }();
    FT_Face face = nullptr;
    if (FT_New_Face(library, Zelk::Engine::Ui::Font::FileOf(name).c_str(), 0, &face) != 0)
        throw Zelk::Base::MissingFile(std::string("the font ") + name);
    return face;
}

Letters Set(FT_Face face, std::string_view text, float size)
{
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
        if (FT_Get_Char_Index(face, code) == 0)
            throw Zelk::Base::MissingKey(Zelk::Base::Format("{0} has no letter for '{1}'", face->family_name, text));
        if (FT_Load_Char(face, code, FT_LOAD_RENDER | FT_LOAD_NO_HINTING) != 0)
            continue;
        const FT_GlyphSlot slot = face->glyph;
        const FT_Bitmap& bitmap = slot->bitmap;
        Glyph glyph{int(std::round(pen)) + slot->bitmap_left, slot->bitmap_top, int(bitmap.width), int(bitmap.rows), {}};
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
                cover = std::max(cover, glyph.Cover[size_t(y) * size_t(glyph.Width) + size_t(x)]);
            }
    return letters;
}

}

Letters Letters::Word(std::string_view text, float size, float room)
{
    static const FT_Face face = Face("lato/Lato-Bold.ttf");
    Letters letters = Set(face, text, size);
    if (float(letters.Width) > room)
        letters = Set(face, text, size * room / float(letters.Width + 1));
    return letters;
}

Letters Letters::Sign(std::string_view character, float width, float height)
{
    static const FT_Face face = Face("dejavu/DejaVuSans.ttf");
    constexpr float Trial = 100;
    const Letters trial = Set(face, character, Trial);
    return Set(face, character, Trial * std::min(width / float(trial.Width), height / float(trial.Height)));
}

}
