/*
 * Loads a 24-bit bitmap in which a pixel's value names a city, and answers questions about it in
 * both directions: from a point to a city and from a city to a point. Parse keeps one byte per
 * pixel with the top row first, and BmpScene ties the values from 1 on to scenes. Points are in
 * map units and are scaled to pixels and back at the edges of CityAt and PointOf.
 */
#include "UI/Contest/PowerMapImage.h"

#include "Base/Bytes.h"
#include "Base/Errors.h"
#include "Base/Files.h"
#include "Base/Log.h"

namespace Zelk::UI {

namespace Log = Base::Log;
using Base::Vec2;

namespace {

// In the header of a bitmap file.
constexpr size_t PixelsAt = 10, WidthAt = 18, HeightAt = 22, BitsAt = 28, HeaderSize = 30;
constexpr int64_t PixelBytes = 3;

// Gives back nullopt, so that a caller can log and give up in one return.
std::nullopt_t Unreadable(std::string_view why)
{
    Log::Warning("[W5-KUSATMA] PowerMap.bmp okunamadı: {0}", why);
    return std::nullopt;
}

}

std::optional<PowerMapImage> PowerMapImage::Read(const std::string& clientRoot)
{
    const std::string path = clientRoot.empty() ? "" : clientRoot + "/data/PowerMap.bmp";
    if (path.empty() || !Base::Files::Exists(path)) {
        Log::Warning("[W5-KUSATMA] PowerMap.bmp yok ({0}) — şehirler yalnız ad levhasından seçilir", path);
        return std::nullopt;
    }
    try {
        return Parse(Base::Files::Read(path));
    } catch (const Base::Error& error) {
        return Unreadable(error.what());
    }
}

std::optional<PowerMapImage> PowerMapImage::Parse(std::string_view bmp)
{
    // The last field starts at byte 28 and is two long, so 30 bytes cover every load below.
    if (bmp.size() < HeaderSize)
        return Unreadable("başlık eksik");
    // Widened to 64 bits so that neither the sums below nor the absolute value of the height can
    // overflow.
    const int64_t offset = Base::Load<int32_t>(bmp.substr(PixelsAt)), width = Base::Load<int32_t>(bmp.substr(WidthAt));
    const int64_t height = Base::Load<int32_t>(bmp.substr(HeightAt)), bits = Base::Load<uint16_t>(bmp.substr(BitsAt));
    if (bits != 8 * PixelBytes || width <= 0 || height == 0) {
        Log::Warning("[W5-KUSATMA] PowerMap.bmp biçimi {0} bit {1}×{2}", bits, width, height);
        return std::nullopt;
    }
    // Rows are padded to a multiple of four bytes: a width of 5 takes 15 bytes and a stride of 16.
    // A negative height means that the top row comes first.
    const int64_t rows = std::abs(height), stride = (width * PixelBytes + 3) / 4 * 4;
    // The last row may lack its padding, so only its pixels are counted.
    if (std::max(width, rows) > Engine::Picture::LargestSide || offset < 0
        || offset + (rows - 1) * stride + width * PixelBytes > int64_t(bmp.size()))
        return Unreadable("pikseller dosyaya sığmıyor");

    PowerMapImage image{int32_t(width), int32_t(rows)};
    image.Values.reserve(size_t(width * rows));
    // Whatever the order in the file, the rows come out from the top down, each pixel reduced to
    // its first byte.
    for (int64_t row = 0; row < rows; row++)
        for (int64_t column = 0; column < width; column++)
            image.Values.push_back(
                uint8_t(bmp[size_t(offset + (height < 0 ? row : rows - 1 - row) * stride + column * PixelBytes)]));
    return image;
}

// Scene 91 is at index 1 and gives 2. An unknown scene gives 10, one past the values that CityAt
// accepts.
uint8_t PowerMapImage::ValueOf(int32_t scene) { return uint8_t(std::ranges::find(BmpScene, scene) - BmpScene.begin() + 1); }

int32_t PowerMapImage::CityAt(Vec2 point) const
{
    const float x = point.X * (float(Width) / MapW), y = point.Y * (float(Height) / MapH);
    // Written as a negation so that NaN fails too, before the casts. The first row and column
    // belong to no city.
    if (!(x >= 1 && x < float(Width) && y >= 1 && y < float(Height)))
        return -1;
    const size_t value = At(int32_t(x), int32_t(y));
    return value >= 1 && value <= BmpScene.size() ? BmpScene[value - 1] : -1;
}

std::optional<Vec2> PowerMapImage::PointOf(int32_t scene) const
{
    const uint8_t value = ValueOf(scene);
    std::vector<Vec2> pixels;
    double sumX = 0, sumY = 0;
    // Starts at 1 because CityAt would deny a pixel in row or column 0.
    for (int32_t y = 1; y < Height; y++)
        for (int32_t x = 1; x < Width; x++)
            if (At(x, y) == value) {
                pixels.push_back({float(x), float(y)});
                sumX += x;
                sumY += y;
            }
    if (pixels.empty())
        return std::nullopt;
    const auto onMap = [this](Vec2 pixel) { return Vec2{pixel.X * (MapW / float(Width)), pixel.Y * (MapH / float(Height))}; };
    const Vec2 mean{float(sumX / double(pixels.size())), float(sumY / double(pixels.size()))};
    // The mean of a bent or divided city can lie outside it; then the nearest of its own pixels is
    // taken.
    if (CityAt(onMap(mean)) == scene)
        return onMap(mean);
    // Half a pixel is added so that scaling back lands in the same pixel: 10 becomes 10.5, which
    // is cut to 10 again.
    return onMap(std::ranges::min(pixels, {}, [mean](Vec2 pixel) { return (pixel - mean).Length(); }) + Vec2{0.5f, 0.5f});
}

bool PowerMapImage::IsInside(int32_t x, int32_t y) const
{
    // The picture's border always counts as edge. Elsewhere the neighbours one and two steps away
    // in four directions must match, which makes the edge two pixels thick.
    if (x == 0 || y == 0 || x == Width - 1 || y == Height - 1)
        return false;
    const uint8_t value = At(x, y);
    return std::ranges::all_of(std::array{1, 2}, [&](int32_t k) {
        return At(std::max(x - k, 0), y) == value && At(std::min(x + k, Width - 1), y) == value
               && At(x, std::max(y - k, 0)) == value && At(x, std::min(y + k, Height - 1)) == value;
    });
}

Engine::Picture PowerMapImage::Glow(int32_t scene, Engine::Pixel edge) const
{
    constexpr Engine::Pixel Inside{255, 236, 170, 46};
    const uint8_t value = ValueOf(scene);
    Engine::Picture glow(Width, Height);
    // The rows are flipped, since Values starts at the top: its row 0 goes to row Height - 1 of
    // the glow.
    for (int32_t y = 0; y < Height; y++)
        for (int32_t x = 0; x < Width; x++)
            if (At(x, y) == value)
                glow.At(x, Height - 1 - y) = IsInside(x, y) ? Inside : edge;
    return glow;
}

}
