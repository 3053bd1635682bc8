/*
 * Holds pixels with the bottom row first and converts them from and to PNG and JPEG files, which
 * begin with the top row. Reading and writing therefore both turn the rows round. The stb
 * libraries are compiled into this file as static functions and work on memory only. Sizes are
 * checked before pixels are allocated.
 */
#include "Engine/Render/Picture.h"

#include "Base/Errors.h"
#include "Base/Format.h"
#include "Base/Numbers.h"

#include <algorithm>
#include <cstring>
#include <memory>

#define STBI_ONLY_PNG
#define STBI_ONLY_JPEG
#define STBI_NO_STDIO
// The name is resolved where stb_image is included below, so Picture.h must come before it. The
// decoder then refuses larger sides by itself too.
#define STBI_MAX_DIMENSIONS Zelk::Engine::Picture::LargestSide
#define STB_IMAGE_STATIC
#define STB_IMAGE_IMPLEMENTATION
#define STBI_WRITE_NO_STDIO
#define STB_IMAGE_WRITE_STATIC
#define STB_IMAGE_WRITE_IMPLEMENTATION
#pragma clang diagnostic push
#pragma clang diagnostic ignored "-Wunused-function"
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>
#pragma clang diagnostic pop

namespace Zelk::Engine {

namespace {

// Clamping comes first, as a value beyond 255 would wrap round in the cast: 0.25 gives 63.75 and
// so 64, 1.5 gives 255.
uint8_t ToByte(float value) { return uint8_t(Base::RoundToInt(Base::Clamp01(value) * 255)); }

/// Picture files begin with the top row.
std::vector<uint8_t> TopDown(const Picture& picture, int channels)
{
    std::vector<uint8_t> bytes;
    bytes.reserve(picture.Pixels.size() * size_t(channels));
    for (int y = picture.Height - 1; y >= 0; y--)
        for (int x = 0; x < picture.Width; x++) {
            const Pixel& pixel = picture.Pixels[size_t(y) * size_t(picture.Width) + size_t(x)];
            const uint8_t values[] = {pixel.R, pixel.G, pixel.B, pixel.A};
            // Three channels simply leave out alpha; the colours are not blended with anything.
            bytes.insert(bytes.end(), values, values + channels);
        }
    return bytes;
}

// The encoder hands over the file in pieces, so each one is added behind the last; text is the
// string passed along with this function.
void Append(void* text, void* bytes, int size)
{
    static_cast<std::string*>(text)->append(static_cast<char*>(bytes), size_t(size));
}

}

Pixel Pixel::Of(const Color& color) { return {ToByte(color.R), ToByte(color.G), ToByte(color.B), ToByte(color.A)}; }

Picture::Picture(int width, int height, Pixel fill) : Width(width), Height(height)
{
    if (width < 1 || height < 1 || width > LargestSide || height > LargestSide)
        throw Base::ArgumentOutOfRange("size", Base::Format("no picture has {0} x {1} pixels", width, height));
    Pixels.assign(size_t(width) * size_t(height), fill);
}

Pixel& Picture::At(int x, int y)
{
    if (x < 0 || y < 0 || x >= Width || y >= Height)
        throw Base::ArgumentOutOfRange("x, y");
    return Pixels[size_t(y) * size_t(Width) + size_t(x)];
}

Picture Picture::Part(int x, int y, int width, int height) const
{
    // Subtracting avoids the overflow that x + width could have. With Width 10 and x 8, a width of
    // 3 exceeds the 2 columns left.
    if (x < 0 || y < 0 || width < 1 || height < 1 || width > Width - x || height > Height - y)
        throw Base::ArgumentOutOfRange("part");
    Picture part(width, height);
    for (int row = 0; row < height; row++)
        std::copy_n(&At(x, y + row), width, &part.At(0, row));
    return part;
}

namespace {

[[noreturn]] void FailToRead(std::string_view name)
{
    // The reason is that of the latest failure in stb, so this must be called before any other
    // decoding.
    throw Base::DataFormatError(Base::Format("{0}: no PNG or JPEG picture that can be read ({1})", name, stbi_failure_reason()));
}

const stbi_uc* BytesOf(std::string_view file) { return reinterpret_cast<const stbi_uc*>(file.data()); }
// The library takes an int, so a longer file is cut off at its largest value.
int LengthOf(std::string_view file) { return int(std::min<size_t>(file.size(), INT32_MAX)); }

}

std::pair<int, int> Picture::SizeOf(std::string_view file, std::string_view name)
{
    int width, height, channels;
    if (!stbi_info_from_memory(BytesOf(file), LengthOf(file), &width, &height, &channels))
        FailToRead(name);
    if (width > LargestSide || height > LargestSide)
        throw Base::DataFormatError(Base::Format("{0}: {1} x {2} pixels are too many", name, width, height));
    return {width, height};
}

Picture Picture::Decode(std::string_view file, std::string_view name)
{
    // Reading the size first refuses an oversized picture before the decoder allocates its pixels.
    auto [width, height] = SizeOf(file, name);
    int channels;
    // The 4 asks for RGBA whatever the file has, which matches the layout of Pixel. The pointer
    // frees the buffer even if creating the picture throws.
    const std::unique_ptr<stbi_uc, decltype(&stbi_image_free)> decoded(
        stbi_load_from_memory(BytesOf(file), LengthOf(file), &width, &height, &channels, 4), stbi_image_free);
    if (!decoded)
        FailToRead(name);
    Picture picture(width, height);
    const size_t row = size_t(width) * sizeof(Pixel);
    // In a picture three rows high, the file's row 0 goes to row 2.
    for (int y = 0; y < height; y++)
        std::memcpy(&picture.At(0, height - 1 - y), decoded.get() + size_t(y) * row, row);
    return picture;
}

std::string Picture::Png(bool withAlpha) const
{
    const int channels = withAlpha ? 4 : 3;
    std::string file;
    // The temporary rows live until the call is over; the last argument is the length of a row in
    // bytes.
    stbi_write_png_to_func(Append, &file, Width, Height, channels, TopDown(*this, channels).data(), Width * channels);
    return file;
}

std::string Picture::Jpeg(int quality) const
{
    std::string file;
    stbi_write_jpg_to_func(Append, &file, Width, Height, 3, TopDown(*this, 3).data(), std::clamp(quality, 1, 100));
    return file;
}

}
