/*
 * Turns picture files into textures, sheets and sprites. A sheet is read in two steps: ReadSheet
 * parses the text and asks for the texture, then MakeSheet finds that texture loaded and cuts
 * sprites from it. Sheets and callers may count y from the top, but sprites take it from the
 * bottom, so areas pass through FromTop first. Cut writes an area into an asset path, which
 * CutByName reads back.
 */
#include "Base/Text.h"
#include "Engine/Assets/AssetKind.h"
#include "Engine/Assets/PictureSheet.h"
#include "Engine/Assets/ReadFields.h"
#include "Engine/Render/Texture.h"

namespace Zelk::Engine {

namespace {

using Assets::File;
using Assets::Finish;

// ---- textures: "path", or "path#tiled" for surfaces in the world

constexpr std::string_view Tiled = "tiled";

Finish<Texture> ReadTexture(File& file)
{
    const bool tiled = file.Part == Tiled;
    if (!tiled && !file.Part.empty())
        throw Base::DataFormatError(Base::Format("{0}: a picture has no part '{1}'", file.Name, file.Part));
    const auto texture = Texture::Open(file.FullName, tiled, file.Name);
    // Keeps what follows the last slash. Without a slash, npos + 1 wraps round to 0 and the whole
    // path stays.
    texture->Name = file.Path.substr(file.Path.rfind('/') + 1);
    if (tiled) {
        texture->Wrap = Wrap::Repeat;
        texture->Filter = Filter::Trilinear;
        texture->Anisotropy = 4;
    }
    return [texture] { return texture; };
}

std::shared_ptr<Texture> BrokenTexture()    // bright pink and black squares
{
    // The sides divide evenly into 8 by 8 squares; the one at the corner (0, 0) is black, its
    // neighbours pink.
    constexpr int side = 64, square = 8;
    Picture picture(side, side, {0, 0, 0, 255});
    for (int y = 0; y < side; y++)
        for (int x = 0; x < side; x++)
            if ((x / square + y / square) % 2)
                picture.At(x, y) = {255, 0, 255, 255};
    return std::make_shared<Texture>(std::move(picture));
}

size_t BytesOf(const Texture& texture)
{
    const size_t pixels = size_t(texture.Width()) * size_t(texture.Height()) * sizeof(Pixel);
    // A full chain of mips adds a quarter, a sixteenth and so on, which comes to about a third
    // more: 300 bytes of pixels count as 300 + 400 = 700.
    return pixels + (texture.Mips() ? pixels * 4 / 3 : pixels);    // in memory, and on the device
}

const Assets::Kind<Texture> textures({
    .Extensions = {".png", ".jpg"},
    .Read = &ReadTexture,
    .StandIn = &BrokenTexture,
    .Bytes = &BytesOf,
    .PartsInFile = true,
});

// ---- sheets

struct Piece {
    Rect Area;    // y from the top, as programs for pictures show it
    Vec2 Pivot{0.5f, 0.5f};
    Vec4 Border;    // left, bottom, right, top

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("area", &Piece::Area);
        visit("pivot", &Piece::Pivot);
        visit("border", &Piece::Border);
    }
};

struct SheetText {
    float PixelsPerUnit = 100;
    bool Apart = false;    // each piece has a texture of its own, so that canvases can draw it together with others
    Base::OrderedMap<std::string, Piece> Sprites;

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("pixelsPerUnit", &SheetText::PixelsPerUnit);
        visit("apart", &SheetText::Apart);
        visit("sprites", &SheetText::Sprites);
    }
};

Rect FromTop(const Rect& area, const Texture& texture)
{
    // In a texture 100 high, an area at y 10 with height 20 ends 30 below the top, so its lower
    // edge is at 100 - 10 - 20 = 70.
    return {area.X, float(texture.Height()) - area.Y - area.Height, area.Width, area.Height};
}

std::shared_ptr<PictureSheet> MakeSheet(const SheetText& text, const File& file)
{
    auto sheet = std::make_shared<PictureSheet>();
    sheet->Texture = Assets::Load<Texture>(file.Path);
    if (!sheet->Texture)
        throw Base::DataFormatError(file.Name + ": there is no picture beside it");
    for (const auto& [name, piece] : text.Sprites) {
        // A piece without an area, or with a width of 0, takes the whole picture.
        const Rect area = piece.Area.Width > 0 ? FromTop(piece.Area, *sheet->Texture)
                                               : Rect{0, 0, sheet->Texture->Size().X, sheet->Texture->Size().Y};
        if (area.X < 0 || area.Y < 0 || area.Right() > sheet->Texture->Size().X || area.Top() > sheet->Texture->Size().Y)
            throw Base::DataFormatError(Base::Format("{0}: {1} lies outside the picture", file.Name, name));
        const Sprite::Edges border{piece.Border.X, piece.Border.Y, piece.Border.Z, piece.Border.W};
        std::shared_ptr<Sprite> sprite;
        if (text.Apart) {
            // The piece becomes a texture of its own, so its sprite starts at 0, 0 and not at the
            // place in the sheet.
            const auto own = Texture::Piece(sheet->Texture, int(area.X), int(area.Y), int(area.Width), int(area.Height));
            own->Name = name;
            sprite = Sprite::Of(own, {0, 0, area.Width, area.Height}, piece.Pivot, text.PixelsPerUnit, border);
        } else
            sprite = Sprite::Of(sheet->Texture, area, piece.Pivot, text.PixelsPerUnit, border);
        sprite->Name = name;
        sheet->Sprites.push_back(sprite);
    }
    // Has to come after the loop, because each piece is taken out of this texture.
    if (text.Apart)
        sheet->Texture->Rest();
    // Reached with a plain picture, and also with a sheet text that names no sprites.
    if (sheet->Sprites.empty())
        sheet->Sprites.push_back(Sprite::Of(sheet->Texture));
    return sheet;
}

Finish<PictureSheet> ReadSheet(File& file)
{
    // MakeSheet loads the texture by this same path, so it is asked for here, ahead of that step.
    file.Need<Texture>(file.Path);
    SheetText text;
    // The kind also takes the picture itself. Then there is no text to parse, and the defaults of
    // SheetText lead to a single sprite.
    if (file.Name.ends_with(".sheet"))
        text = ReadText<SheetText>(file.ReadText(), file.Name);
    // Text and file are captured by value, since the returned function runs after this one has
    // ended.
    return [text = std::move(text), file] { return MakeSheet(text, file); };
}

std::shared_ptr<PictureSheet> BrokenSheet()
{
    auto sheet = std::make_shared<PictureSheet>();
    sheet->Texture = BrokenTexture();
    sheet->Sprites = {Sprite::Of(sheet->Texture)};
    return sheet;
}

/// "x,y,width,height" in pixels of the texture.
std::shared_ptr<Sprite> CutByName(const PictureSheet& sheet, std::string_view name)
{
    float area[4];
    const auto words = Base::Split(name, ',');
    // The count is checked inside the loop, so a name with three or five words gives null at the
    // first step, before any word is read.
    for (size_t i = 0; i < 4; i++) {
        const auto number = words.size() == 4 ? Base::ParseFloat(words[i]) : std::nullopt;
        if (!number)
            return nullptr;
        area[i] = *number;
    }
    return Sprite::Of(sheet.Texture, {area[0], area[1], area[2], area[3]});
}

const Assets::Kind<PictureSheet> sheets({.Extensions = {".sheet", ".png", ".jpg"}, .Read = &ReadSheet, .StandIn = &BrokenSheet});
const Assets::PartOf<Sprite, PictureSheet> sprites(&PictureSheet::Sprites, nullptr, &CutByName);

}

std::shared_ptr<Sprite> PictureSheet::Cut(std::string_view path, const Rect& area, From origin)
{
    const auto texture = Assets::Load<Engine::Texture>(path);
    if (!texture)
        return nullptr;
    const Rect from = origin == From::Top ? FromTop(area, *texture) : area;
    // Trims the area to the picture. In one of 100 by 100, an area from the top at -10, 90 with
    // sides of 30 becomes -10, -20 from the bottom, and what is left is "0,0,20,10".
    const float left = std::max(0.0f, from.X), right = std::min(texture->Size().X, from.Right());
    const float bottom = std::max(0.0f, from.Y), top = std::min(texture->Size().Y, from.Top());
    if (!(left < right && bottom < top))
        return nullptr;
    // The numbers are already counted from the bottom here, as CutByName passes them on unchanged.
    // Going through the asset path is what gives one area the same sprite each time.
    return Assets::Load<Sprite>(Base::Format("{0}#{1},{2},{3},{4}", path, left, bottom, right - left, top - bottom));
}

}
