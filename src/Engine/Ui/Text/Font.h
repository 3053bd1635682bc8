#pragma once

#include "Engine/Core/Math.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Zelk::Engine::Ui {

/// The picture of a character and the room it takes. Lengths are ems.
struct Glyph {
    float Advance = 0;
    Rect Field;              // what its distance field covers, from the pen on the base line; empty for a space
    Rect Uv;                 // of the field, in pixels of the atlas
    bool Missing = false;    // the stand-in box
    bool Known = false;
};

/// A font file. What it lacks comes from its fallbacks; what they lack too is a box. Main thread only.
class Font {
public:
    static std::shared_ptr<Font> Load(const std::string& file, std::string name = {}, int face = 0);    // throws DataFormatError
    ~Font();
    static std::string FileOf(std::string_view name);    // "lato/Lato-Regular.ttf": packaged, else installed; empty: neither

    static const std::shared_ptr<Font>&
    Default();    // has the Turkish letters, and common Chinese where such a font is installed
    static void Register(std::string name, std::shared_ptr<Font> font);    // for <font="name">
    static std::shared_ptr<Font> Find(std::string_view name);              // null when there is none

    const std::string& Name() const { return _name; }
    std::vector<std::shared_ptr<Font>> Fallbacks;    // set before the first text
    std::shared_ptr<Font> Bold, Italic;              // else letters are thickened and slanted

    // Lengths in ems; those below the base line are negative.
    float Ascender() const { return _ascender; }
    float Descender() const { return _descender; }
    float LineHeight() const { return _lineHeight; }
    float CapHeight() const { return _capHeight; }
    float UnderlinePosition() const { return _underlinePosition; }
    float UnderlineThickness() const { return _underlineThickness; }

    const Glyph& GlyphOf(char32_t character)    // drawn on first use; the reference lasts as long as the font
    {
        const Page* page = character <= 0x10FFFF ? _pages[character >> 8].get() : nullptr;
        const Glyph* glyph = page ? &page->Glyphs[character & 255] : nullptr;
        return glyph && glyph->Known ? *glyph : Learn(character);
    }
    float Kerning(char32_t left, char32_t right)
    {
        return left < KernedLetters && right < KernedLetters && !_kerning.empty() ? _kerning[left * KernedLetters + right] : 0;
    }
    bool Has(char32_t character) const;    // itself or a fallback
    static int64_t MissingGlyphs();        // how many different characters became a box so far

private:
    static constexpr char32_t KernedLetters = 0x180;    // Latin with the Turkish letters
    struct Page {
        Glyph Glyphs[256];
    };
    struct Face;

    Font();
    const Glyph& Learn(char32_t character);
    bool Draw(char32_t character, Glyph& glyph) const;    // false when it lacks the character
    void DrawBox(Glyph& glyph) const;
    void LearnKerning();

    std::unique_ptr<Face> _face;
    std::string _name;
    std::vector<std::unique_ptr<Page>> _pages{0x1100};
    std::vector<float> _kerning;
    float _ascender = 0, _descender = 0, _lineHeight = 0, _capHeight = 0, _underlinePosition = 0, _underlineThickness = 0;
};

}
