/*
 * Loads font files through FreeType and turns their characters into glyphs measured in ems, whose
 * pictures lie as distance fields in the shared GlyphAtlas. Load reads measures and kerning at
 * once, while Learn makes a glyph when it is first asked for: from the face, else from a fallback,
 * else as a box. When the atlas is emptied, each living font marks its glyphs unknown, and they
 * are learnt again on their next use.
 */
#include "Engine/Ui/Text/Font.h"

#include "Base/Errors.h"
#include "Base/Files.h"
#include "Base/Text.h"
#include "Engine/Core/Folders.h"
#include "Engine/Ui/Text/DistanceField.h"
#include "Engine/Ui/Text/GlyphAtlas.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include FT_TRUETYPE_TABLES_H
#include <harfbuzz/hb.h>

#include <map>
#include <set>

namespace Zelk::Engine::Ui {

namespace {

constexpr float Em = GlyphAtlas::EmPixels;

FT_Library Library()
{
    // Made at the first use and not closed, so fonts that live in statics can still give back
    // their faces at exit.
    static const FT_Library library = [] {
        FT_Library made = nullptr;
        FT_Init_FreeType(&made);
        return made;
    }();
    return library;
}

/// An outline with its curves cut into straight edges.
struct Flattened {
    std::vector<DistanceField::Edge> Edges;
    Vec2 At, Start;

    static Vec2 Pixels(const FT_Vector* v) { return {float(v->x) / 64, float(v->y) / 64}; }

    void Line(const Vec2& to)
    {
        if (to != At)
            Edges.push_back({At, to});
        At = to;
    }

    template <typename Point>
    void Curve(float bend, Point point)    // `bend`: how far it strays from a straight line, in pixels
    {
        // The error falls with the square of the number of pieces, hence the root: a bend of 4
        // pixels gets 5 pieces, and from 56.25 on it stays at 16. The last share is exactly 1, so
        // the curve ends on its end point.
        const int pieces = std::clamp(int(std::sqrt(bend) * 2) + 1, 2, 16);
        for (int i = 1; i <= pieces; i++)
            Line(point(float(i) / float(pieces)));
    }

    static int MoveTo(const FT_Vector* to, void* self)
    {
        auto& f = *static_cast<Flattened*>(self);
        // Closes the contour before this one; Draw does so for the last.
        f.Line(f.Start);
        f.At = f.Start = Pixels(to);
        return 0;
    }
    static int LineTo(const FT_Vector* to, void* self)
    {
        static_cast<Flattened*>(self)->Line(Pixels(to));
        return 0;
    }
    static int ConicTo(const FT_Vector* control, const FT_Vector* to, void* self)
    {
        auto& f = *static_cast<Flattened*>(self);
        // Copied, since Line moves At while the pieces are made. The middle of the curve lies |a -
        // 2b + c| / 4 from the middle of its chord: 4 pixels for (0, 0), (4, 8), (8, 0).
        const Vec2 a = f.At, b = Pixels(control), c = Pixels(to);
        f.Curve((a - b * 2 + c).Length() / 4,
                [=](float t) { return a * ((1 - t) * (1 - t)) + b * (2 * t * (1 - t)) + c * (t * t); });
        return 0;
    }
    static int CubicTo(const FT_Vector* first, const FT_Vector* second, const FT_Vector* to, void* self)
    {
        auto& f = *static_cast<Flattened*>(self);
        const Vec2 a = f.At, b = Pixels(first), c = Pixels(second), d = Pixels(to);
        f.Curve(std::max((a - b * 2 + c).Length(), (b - c * 2 + d).Length()) / 2, [=](float t) {
            const float s = 1 - t;
            return a * (s * s * s) + b * (3 * s * s * t) + c * (3 * s * t * t) + d * (t * t * t);
        });
        return 0;
    }
};

void Keep(Glyph& glyph, const DistanceField& field)
{
    const std::optional<Rect> place = GlyphAtlas::Add(field);
    if (!place) {    // a full atlas: the glyph keeps its room and shows nothing until that begins anew
        glyph.Field = {};
        return;
    }
    glyph.Uv = *place;
    glyph.Field = {float(field.Left) / Em, float(field.Bottom) / Em, float(field.Width) / Em, float(field.Height) / Em};
}

std::set<char32_t>& Missing()
{
    static std::set<char32_t> missing;
    return missing;
}

/// For each font: its glyphs are to be drawn again.
std::map<const Font*, std::function<void()>>& Forgetters()
{
    // Not destroyed at exit, as fonts held by other statics still erase themselves from it in
    // their destructors.
    static auto& forgetters = *new std::map<const Font*, std::function<void()>>;
    return forgetters;
}

std::map<std::string, std::shared_ptr<Font>, std::less<>>& Registered()
{
    static std::map<std::string, std::shared_ptr<Font>, std::less<>> fonts;
    return fonts;
}

/// From 2.015 on, Lato has its kerning only in the table `GPOS`, and FreeType takes other measures from it. Windows are laid out
/// for the older one: with either, a text has the same width and place. Other fonts without a table `kern` have no kerning.
bool IsNewerLato(FT_Face face)
{
    return !FT_HAS_KERNING(face) && face->family_name && std::string_view(face->family_name).starts_with("Lato");
}

// Overwrites the measures in the face itself, so it has to run before Load reads them. The
// descender is negative, hence the minus in the height. With 2000 units to the em the underline
// gets -200 and 194.
void MeasureAsBefore(FT_Face face)
{
    if (const auto* os2 = static_cast<TT_OS2*>(FT_Get_Sfnt_Table(face, FT_SFNT_OS2))) {
        face->ascender = os2->sTypoAscender;
        face->descender = os2->sTypoDescender;
        face->height = FT_Short(os2->sTypoAscender - os2->sTypoDescender + os2->sTypoLineGap);
    }
    face->underline_position = FT_Short(-face->units_per_EM / 10);
    face->underline_thickness = FT_Short(face->units_per_EM * 97 / 1000);
}

/// The kerning of the table `GPOS`, which FreeType doesn't read: of each of the glyphs before each, in the font's units.
std::vector<int> GposKerning(FT_Face face, std::span<const FT_UInt> glyphs)
{
    // Without the other tables no letters join, and nothing is scaled.
    hb_face_t* const table = hb_face_create_for_tables(
        [](hb_face_t*, hb_tag_t tag, void* face) -> hb_blob_t* {
            // The first call, without a buffer, only asks for the size. The blob doesn't copy the
            // bytes, so the string has to live as long as the blob, whose callback deletes it.
            FT_ULong size = 0;
            if (tag != HB_TAG('G', 'P', 'O', 'S') || FT_Load_Sfnt_Table(FT_Face(face), tag, 0, nullptr, &size) != 0)
                return nullptr;
            auto* const bytes = new std::string(size, 0);
            FT_Load_Sfnt_Table(FT_Face(face), tag, 0, reinterpret_cast<FT_Byte*>(bytes->data()), &size);
            return hb_blob_create(bytes->data(), unsigned(size), HB_MEMORY_MODE_READONLY, bytes,
                                  [](void* bytes) { delete static_cast<std::string*>(bytes); });
        },
        face, nullptr);
    hb_font_t* const font = hb_font_create(table);

    // Each glyph is a character for private use, which no rule of writing knows, and as wide as its kerning.
    static constexpr hb_codepoint_t Private = 0xF0000;
    hb_font_funcs_t* const answers = hb_font_funcs_create();
    const auto glyphOf = [](hb_font_t*, void*, hb_codepoint_t character, hb_codepoint_t* glyph, void*) -> hb_bool_t {
        *glyph = character - Private;
        return true;
    };
    const auto width = [](hb_font_t*, void*, hb_codepoint_t, void*) -> hb_position_t { return 0; };
    hb_font_funcs_set_nominal_glyph_func(answers, glyphOf, nullptr, nullptr);
    hb_font_funcs_set_glyph_h_advance_func(answers, width, nullptr, nullptr);
    hb_font_set_funcs(font, answers, nullptr, nullptr);

    hb_buffer_t* const text = hb_buffer_create();
    hb_buffer_set_content_type(text, HB_BUFFER_CONTENT_TYPE_UNICODE);
    hb_buffer_set_direction(text, HB_DIRECTION_LTR);
    hb_buffer_set_script(text, HB_SCRIPT_LATIN);
    // All pairs go through one shaping: for A and V the text is AA AV VA VV. The kerning of a pair
    // sits in the advance of its left glyph, so pair i is read at 2i. What arises between one pair
    // and the next lands at odd places and is passed over.
    for (const FT_UInt left : glyphs)
        for (const FT_UInt right : glyphs)
            for (const FT_UInt glyph : {left, right})
                hb_buffer_add(text, Private + glyph, 0);
    hb_shape(font, text, nullptr, 0);
    unsigned count = 0;
    const hb_glyph_position_t* const places = hb_buffer_get_glyph_positions(text, &count);
    std::vector<int> kerning(glyphs.size() * glyphs.size());
    for (size_t i = 0; i * 2 < count; i++)
        kerning[i] = places[i * 2].x_advance;

    // `places` points into the buffer, so that can go only now that the numbers are copied.
    hb_buffer_destroy(text);
    hb_font_funcs_destroy(answers);
    hb_font_destroy(font);
    hb_face_destroy(table);
    return kerning;
}

std::shared_ptr<Font> LoadFirst(std::initializer_list<std::string_view> names)
{
    for (const std::string_view name : names)
        if (const std::string file = Font::FileOf(name); !file.empty())
            return Font::Load(file);
    return nullptr;
}

}

std::string Font::FileOf(std::string_view name)
{
    const std::filesystem::path file = name;
    // "lato/Lato-Regular.ttf" is looked for as Lato-Regular.ttf among the packaged fonts, and with
    // its subfolder among the installed ones.
    for (const auto& path : {Application::AssetFolder() / "Zelk/Fonts" / file.filename(), "/usr/share/fonts/truetype" / file})
        if (Base::Files::Exists(path))
            return path.string();
    return {};
}

struct Font::Face {
    FT_Face It = nullptr;
    bool Capitals = false, Turkish = false;    // small letters look like large ones
    ~Face() { FT_Done_Face(It); }

    // Turkish capitals keep two letters apart: i becomes İ and ı becomes I. Otherwise i is left to
    // Base::ToUpper.
    char32_t Shown(char32_t character) const
    {
        if (!Capitals)
            return character;
        if (character == U'i' && Turkish)
            return U'İ';
        return character == U'ı' ? U'I' : Base::ToUpper(character);
    }

    /// Digits stand on the line, also in a face whose own are old-style: "12" must not read as "I2".
    FT_UInt GlyphOf(char32_t character) const
    {
        constexpr const char* lining[] = {"zero.lf", "one.lf", "two.lf",   "three.lf", "four.lf",
                                          "five.lf", "six.lf", "seven.lf", "eight.lf", "nine.lf"};
        const FT_UInt digit = character >= U'0' && character <= U'9' ? FT_Get_Name_Index(It, lining[character - U'0']) : 0;
        return digit ? digit : FT_Get_Char_Index(It, Shown(character));
    }
};

Font::Font()
{
    static const Base::Subscription emptied = GlyphAtlas::Emptied.Subscribe([] {
        for (const auto& [font, forget] : Forgetters())
            forget();
    });
    // Only the mark is cleared. Pages and glyphs stay where they are, so references given out by
    // GlyphOf remain valid and Learn fills them anew. The entry holds `this`, so the destructor
    // must erase it.
    Forgetters()[this] = [this] {
        for (const std::unique_ptr<Page>& page : _pages)
            for (int i = 0; page && i < 256; i++)
                page->Glyphs[i].Known = false;
    };
}

Font::~Font() { Forgetters().erase(this); }

std::shared_ptr<Font> Font::Load(const std::string& file, std::string name, int face)
{
    // Owned before it is opened, so the face is closed too when only setting its size fails.
    auto opened = std::make_unique<Face>();
    if (FT_New_Face(Library(), file.c_str(), face, &opened->It) != 0
        || FT_Set_Pixel_Sizes(opened->It, 0, GlyphAtlas::EmPixels) != 0)
        throw Base::DataFormatError(file + ": not a usable font");
    const FT_Face it = opened->It;
    if (IsNewerLato(it))
        MeasureAsBefore(it);

    const std::shared_ptr<Font> font(new Font());
    font->_face = std::move(opened);
    font->_name = name.empty() ? std::filesystem::path(file).stem().string() : std::move(name);
    // Both marks must be set before LearnKerning, which picks glyphs by them. "#turkishCapitals"
    // doesn't end with "#capitals", hence the two tests.
    font->_face->Turkish = font->_name.ends_with("#turkishCapitals");
    font->_face->Capitals = font->_face->Turkish || font->_name.ends_with("#capitals");
    const float units = it->units_per_EM;
    const float gap = std::max(0.0f, float(it->height - it->ascender + it->descender)) / units;
    font->_ascender = float(it->ascender) / units + gap / 2;
    font->_descender = float(it->descender) / units - gap / 2;
    font->_lineHeight = font->_ascender - font->_descender;
    font->_underlineThickness = std::max(float(it->underline_thickness) / units, 0.04f);
    font->_underlinePosition = std::min(float(it->underline_position) / units, -0.08f);
    const auto* os2 = static_cast<TT_OS2*>(FT_Get_Sfnt_Table(it, FT_SFNT_OS2));
    font->_capHeight = os2 && os2->version >= 2 && os2->sCapHeight > 0 ? float(os2->sCapHeight) / units : 0.72f;
    if (FT_HAS_KERNING(it) || IsNewerLato(it))
        font->LearnKerning();
    return font;
}

void Font::LearnKerning()
{
    // Space and control characters keep glyph 0, which both ways below skip, so they have no
    // kerning.
    std::vector<FT_UInt> letters(KernedLetters);
    for (char32_t c = U' ' + 1; c < KernedLetters; c++)
        letters[c] = _face->GlyphOf(c);
    _kerning.resize(size_t(KernedLetters) * KernedLetters);
    if (!FT_HAS_KERNING(_face->It)) {
        std::vector<char32_t> kerned;    // like the older one's table, which ends before ÿ
        std::vector<FT_UInt> glyphs;
        for (char32_t c = 0; c < KernedLetters; c++)
            if (letters[c] && _face->Shown(c) < U'ÿ') {
                kerned.push_back(c);
                glyphs.push_back(letters[c]);
            }
        const std::vector<int> kerning = GposKerning(_face->It, glyphs);
        // `kerned` and `glyphs` run side by side, so pair i belongs to the characters at i / size
        // on the left and i % size on the right.
        for (size_t i = 0; i < kerning.size(); i++)
            _kerning[kerned[i / kerned.size()] * KernedLetters + kerned[i % kerned.size()]] =
                float(kerning[i]) / float(_face->It->units_per_EM);
        return;
    }
    for (char32_t left = 0; left < KernedLetters; left++)
        for (char32_t right = 0; letters[left] && right < KernedLetters; right++) {
            FT_Vector kerning{};
            if (letters[right] && FT_Get_Kerning(_face->It, letters[left], letters[right], FT_KERNING_UNSCALED, &kerning) == 0)
                _kerning[left * KernedLetters + right] = float(kerning.x) / float(_face->It->units_per_EM);
        }
}

const std::shared_ptr<Font>& Font::Default()
{
    static const std::shared_ptr<Font> font = [] {
        std::shared_ptr<Font> text = LoadFirst({"lato/Lato-Regular.ttf", "dejavu/DejaVuSans.ttf"});
        if (!text) {    // without any font, texts are rows of boxes
            text.reset(new Font());
            text->_ascender = 0.9f;
            text->_descender = -0.3f;
            text->_lineHeight = 1.2f;
            text->_capHeight = 0.7f;
            return text;
        }
        text->Bold = LoadFirst({"lato/Lato-Bold.ttf", "dejavu/DejaVuSans-Bold.ttf"});
        text->Italic = LoadFirst({"lato/Lato-Italic.ttf"});
        for (const std::string_view more : {"dejavu/DejaVuSans.ttf", "wqy/wqy-microhei.ttc"})
            if (const auto fallback = LoadFirst({more}))
                text->Fallbacks.push_back(fallback);
        // Bold and italic are fonts of their own and would otherwise show a box for a letter that
        // only a fallback has.
        for (const auto& face : {text->Bold, text->Italic})
            if (face)
                face->Fallbacks = text->Fallbacks;
        return text;
    }();
    return font;
}

void Font::Register(std::string name, std::shared_ptr<Font> font) { Registered()[std::move(name)] = std::move(font); }

std::shared_ptr<Font> Font::Find(std::string_view name)
{
    const auto found = Registered().find(name);
    return found == Registered().end() ? nullptr : found->second;
}

// Asks the fallbacks in turn, and they ask theirs. A font that lists itself is passed over, but
// two fonts must not list each other, as the search for a character that both lack would not end.
bool Font::Has(char32_t character) const
{
    if (_face && FT_Get_Char_Index(_face->It, character))
        return true;
    return std::any_of(Fallbacks.begin(), Fallbacks.end(),
                       [&](const auto& font) { return font && font.get() != this && font->Has(character); });
}

int64_t Font::MissingGlyphs() { return int64_t(Missing().size()); }

const Glyph& Font::Learn(char32_t character)
{
    if (character > 0x10FFFF)
        character = 0xFFFD;
    // U+4E2D is entry 0x2D of page 0x4E. A page is made when one of its 256 characters is first
    // used.
    std::unique_ptr<Page>& page = _pages[character >> 8];
    if (!page)
        page = std::make_unique<Page>();
    Glyph& glyph = page->Glyphs[character & 255];
    // GlyphOf sends everything beyond U+10FFFF here each time, so U+FFFD may be known already.
    if (glyph.Known)
        return glyph;
    glyph.Known = true;
    if (Draw(character, glyph))
        return glyph;
    // Has is asked first, since a fallback that lacks the character would answer with a box. The
    // copy shares the fallback's place in the atlas, which holds because all fonts forget
    // together.
    for (const auto& fallback : Fallbacks)
        if (fallback && fallback.get() != this && fallback->Has(character))
            return glyph = fallback->GlyphOf(character);
    Missing().insert(character);
    DrawBox(glyph);
    return glyph;
}

bool Font::Draw(char32_t character, Glyph& glyph) const
{
    if (!_face)
        return false;
    const FT_UInt index = _face->GlyphOf(character);
    // Glyph 0 means that the face lacks the character. Without hinting the shape isn't bent to the
    // pixel grid, and without bitmaps a face with embedded pictures is still asked for its
    // outline.
    if (index == 0 || FT_Load_Glyph(_face->It, index, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) != 0)
        return false;
    const FT_GlyphSlot slot = _face->It->glyph;
    // The advance is a 16.16 number in pixels: 1310720 is 20 pixels, which Em turns into ems.
    glyph.Advance = float(slot->linearHoriAdvance) / 65536 / Em;
    // A space has an advance but no outline. It counts as drawn, or Learn would take it for
    // missing.
    if (slot->format != FT_GLYPH_FORMAT_OUTLINE || slot->outline.n_points == 0)
        return true;

    Flattened flat;
    FT_Outline_Funcs steps{};
    steps.move_to = Flattened::MoveTo;
    steps.line_to = Flattened::LineTo;
    steps.conic_to = Flattened::ConicTo;
    steps.cubic_to = Flattened::CubicTo;
    FT_Outline_Decompose(&slot->outline, &steps, &flat);
    // No MoveTo follows the last contour to close it, and counting windings needs closed contours.
    // Nothing is added when the pen is already back at the start.
    flat.Line(flat.Start);
    Keep(glyph, DistanceField::Of(std::move(flat.Edges), GlyphAtlas::Spread));
    return true;
}

void Font::DrawBox(Glyph& glyph) const
{
    static const DistanceField field = [] {
        constexpr float Left = 0.08f * Em, Right = 0.52f * Em, Top = 0.7f * Em, Line = 0.05f * Em;
        // The inner ring runs the other way, so the windings within it add up to 0 and a frame of
        // 0.05 em is left. Run the same way they would make 2, and the box would be filled.
        const auto ring = [](std::vector<DistanceField::Edge>& edges, const Vec2& a, const Vec2& b, bool inner) {
            std::vector<Vec2> corners{a, {b.X, a.Y}, b, {a.X, b.Y}};
            if (inner)
                std::reverse(corners.begin(), corners.end());
            for (size_t i = 0; i < 4; i++)
                edges.push_back({corners[i], corners[(i + 1) % 4]});
        };
        std::vector<DistanceField::Edge> edges;
        ring(edges, {Left, 0}, {Right, Top}, false);
        ring(edges, {Left + Line, Line}, {Right - Line, Top - Line}, true);
        return DistanceField::Of(std::move(edges), GlyphAtlas::Spread);
    }();
    static Glyph box;
    static uint32_t edition = 0;
    // `exchange` stores the present edition and returns the one before. So the box enters the
    // atlas once per edition, and the missing characters of all fonts share that place.
    if (std::exchange(edition, GlyphAtlas::Edition) != GlyphAtlas::Edition) {
        box = {.Advance = 0.6f, .Field = {}, .Uv = {}, .Missing = true, .Known = true};
        Keep(box, field);
    }
    glyph = box;
}

}
