#pragma once

#include "Engine/Core/Math.h"

#include <cstdint>
#include <filesystem>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Zelk::Engine::Ui {

/// The picture of a character and the room it takes. All lengths are ems.
struct Glyph {
    float Advance = 0;
    Rect Ink;         // its picture from the pen on the base line, without the faded border; empty for a space
    Rect Uv;          // of the ink in the atlas
    bool Missing = false;    // the stand-in box
};

/// A font file. What it lacks comes from its fallbacks; what they lack too is a box.
class Font {
public:
    static std::shared_ptr<Font> Load(const std::filesystem::path& file, std::string name = {}, int face = 0);    // throws DataFormatError
    ~Font();

    static const std::shared_ptr<Font>& Default();                   // has the Turkish letters, and common Chinese where installed
    static void Register(std::string name, std::shared_ptr<Font> font);    // for <font="name">
    static std::shared_ptr<Font> Find(std::string_view name);        // null when there is none

    const std::string& Name() const { return _name; }
    std::vector<std::shared_ptr<Font>> Fallbacks;
    std::shared_ptr<Font> Bold, Italic;                              // else these are thickened and slanted

    // Lengths in ems; those below the base line are negative.
    float Ascender() const { return _ascender; }
    float Descender() const { return _descender; }
    float LineHeight() const { return _lineHeight; }
    float CapHeight() const { return _capHeight; }
    float UnderlinePosition() const { return _underlinePosition; }
    float UnderlineThickness() const { return _underlineThickness; }

    const Glyph& GlyphOf(char32_t character);                        // drawn on first use; the reference lasts
    float Kerning(char32_t left, char32_t right);
    bool Has(char32_t character) const;                              // itself or a fallback
    static int64_t MissingGlyphs();                                  // different characters that became a box so far

private:
    Font();
    struct Face;
    std::unique_ptr<Face> _face;
    std::string _name;
    float _ascender = 0, _descender = 0, _lineHeight = 0, _capHeight = 0, _underlinePosition = 0, _underlineThickness = 0;
};

}
