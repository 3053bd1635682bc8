/*
 * Keeps a texture's pixels in memory and passes them to the device only when Handle is called.
 * Changes merely widen a range of old rows; Handle makes the device texture where it is missing,
 * then records the rows and the sampler. A texture with a source drops its pixels once the last
 * row is recorded, and Pixels fetches them again on demand. Changing the pixels ends that: the
 * source is cleared and the picture stays in memory.
 */
#include "Engine/Render/Texture.h"

#include "Base/Errors.h"
#include "Base/Files.h"
#include "Base/Guard.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Background.h"
#include "Engine/Core/Time.h"
#include "Engine/Core/Window.h"
#include "Engine/Render/Device/Recorder.h"
#include "Engine/Render/Quality.h"

#include <algorithm>

namespace Zelk::Engine {

namespace {

bool IsLarge(int width, int height) { return size_t(width) * size_t(height) * sizeof(Pixel) >= 256 << 10; }

/// Sheets of the interface are mostly never shown.
bool WaitsToBeShown(std::pair<int, int> size, bool mips) { return !mips && IsLarge(size.first, size.second); }

/// How many of so many rows this frame may still send. A window goes on drawing while large pictures come in pieces.
int RowsWithinBudget(int rows, size_t rowBytes)
{
    // Both counters are shared by all textures that come in pieces, so the limit is for the frame,
    // not for each. With a budget of 1 MB and rows of 4096 bytes, 256 rows fit; later callers in
    // that frame get what is left, possibly 0.
    static int64_t frame = -1;
    static size_t sent = 0;
    if (!Window::Current())
        return rows;
    if (std::exchange(frame, Time::Frame()) != Time::Frame())
        sent = 0;
    const size_t budget = size_t(std::max(Background::TextureUploads.BufferMb, 1)) << 20;
    const size_t fit = std::min(size_t(rows), (budget - sent) / rowBytes);
    sent += fit * rowBytes;
    return int(fit);
}

}

Base::Event<const Texture&> Texture::Rewritten;

Texture::Texture(Picture picture, bool mips)
    : _width(picture.Width), _height(picture.Height), _mips(mips), _picture(std::make_shared<Picture>(std::move(picture)))
{
    Changed(0, _height);
}

Texture::Texture(int width, int height, Format format, bool mips) : _mips(mips), _format(format)
{
    if (format == Format::Rgba)
        SetPixels(Picture(width, height));
    else {
        // Checked before the resize, so that a negative or huge side never turns into an
        // allocation size.
        if (std::min(width, height) < 1 || std::max(width, height) > Picture::LargestSide)
            throw Base::ArgumentOutOfRange("width, height");
        _alpha.resize(size_t(width) * size_t(height));
        _width = width, _height = height;
        Changed(0, height);
    }
}

Texture::~Texture() = default;

std::shared_ptr<Texture> Texture::Open(const std::string& file, bool mips, std::string_view name)
{
    const std::string bytes = Base::Files::Read(file), shown(name.empty() ? file : name);
    const auto size = Picture::SizeOf(bytes, shown);
    // The first function borrows the local bytes, which is enough because Of calls it before
    // returning, if at all. The second is stored in the texture, so it owns its strings and reads
    // the file anew.
    return Of(
        size, mips, WaitsToBeShown(size, mips), [&] { return Picture::Decode(bytes, shown); },
        [file, shown] { return Picture::Decode(Base::Files::Read(file), shown); });
}

std::shared_ptr<Texture> Texture::Decode(std::string file, std::string_view name, bool mips)
{
    const auto size = Picture::SizeOf(file, name);
    // Copies of the function share one encoded file through the pointer. It stays in memory as
    // long as the texture keeps its source.
    const Source decode = [file = std::make_shared<const std::string>(std::move(file)), name = std::string(name)] {
        return Picture::Decode(*file, name);
    };
    return Of(size, mips, WaitsToBeShown(size, mips), decode, decode);
}

std::shared_ptr<Texture> Texture::Piece(std::shared_ptr<const Texture> whole, int x, int y, int width, int height)
{
    // Subtracting instead of adding x and width keeps the check free of integer overflow.
    if (x < 0 || y < 0 || width < 1 || height < 1 || width > whole->Width() - x || height > whole->Height() - y)
        throw Base::ArgumentOutOfRange("piece");
    // The function holds the whole texture alive until the piece loses its source. If the whole
    // has let go of its pixels, cutting loads them again.
    const Source cut = [=] { return whole->Pixels().Part(x, y, width, height); };
    return Of({width, height}, false, false, cut, cut);
}

// Sets the size without calling Changed: Handle marks every row as old when it makes the device
// texture. The function now runs at most once, here; later is kept for each reload.
std::shared_ptr<Texture> Texture::Of(std::pair<int, int> size, bool mips, bool waits, const Source& now, Source later)
{
    const std::shared_ptr<Texture> texture(new Texture());
    texture->_width = size.first, texture->_height = size.second;
    texture->_mips = mips;
    if (!waits && !Application::IsBatch())    // where nothing is ever shown
        texture->_picture = std::make_shared<Picture>(now());
    texture->_source = std::move(later);
    return texture;
}

const std::shared_ptr<Texture>& Texture::White()
{
    static const auto white = std::make_shared<Texture>(Picture(1, 1, {255, 255, 255, 255}));
    return white;
}

const Picture& Texture::Pixels() const
{
    if (_format == Format::Alpha)
        throw Base::InvalidState("the texture " + Name + " has no colours");
    // A failed load gives a pink picture of the expected size, so callers still get valid pixels.
    // It counts as loaded until Rest drops it; then the source is tried again.
    if (!_picture && !Base::Guard::Run(Name, [&] { _picture = std::make_shared<Picture>(FromSource()); }))
        _picture = std::make_shared<Picture>(_width, _height, Pixel{255, 0, 255, 255});    // bright pink
    return *_picture;
}

Picture Texture::FromSource() const
{
    Picture picture = _source();
    if (picture.Width != _width || picture.Height != _height)    // sprites and the device go by the old size
        throw Base::DataFormatError("its file holds another picture now");
    return picture;
}

void Texture::Rest() const
{
    // Without a source this would lose the only copy. With one, just this reference goes; a
    // command list that was lent the picture still holds its own.
    if (_source)
        _picture.reset();
}

Picture& Texture::OwnPixels()
{
    // Must come before the source is cleared, since it may need the source to load the pixels. If
    // anyone else holds the picture, such as a command list, it is copied first, so lent bytes
    // never change under the reader.
    const Picture& pixels = Pixels();
    if (_picture.use_count() > 1)
        _picture = std::make_shared<Picture>(pixels);
    _source = nullptr;
    return *_picture;
}

void Texture::SetPixels(Picture picture)
{
    if (picture.Empty())
        throw Base::ArgumentOutOfRange("picture");
    if (_format != Format::Rgba)
        throw Base::InvalidState("the texture " + Name + " has no colours");
    // The device texture was made with a fixed size, so another size needs a new one; the next
    // Handle makes it.
    if (picture.Width != _width || picture.Height != _height)
        _device.Drop();
    _width = picture.Width, _height = picture.Height;
    _picture = std::make_shared<Picture>(std::move(picture));
    _source = nullptr;
    Changed(0, _height);
}

void Texture::SetPixels(int x, int y, const Picture& part)
{
    if (_format != Format::Rgba)
        throw Base::InvalidState("the texture " + Name + " has no colours");
    if (part.Empty() || x < 0 || y < 0 || part.Width > _width - x || part.Height > _height - y)
        throw Base::ArgumentOutOfRange("part");
    Picture& pixels = OwnPixels();
    for (int row = 0; row < part.Height; row++)
        std::copy_n(&part.At(0, row), part.Width, &pixels.At(x, y + row));
    Changed(y, part.Height);
}

void Texture::SetAlpha(int x, int y, int width, int height, std::span<const uint8_t> bytes)
{
    if (_format != Format::Alpha)
        throw Base::InvalidState("the texture " + Name + " has colours");
    if (x < 0 || y < 0 || width < 1 || height < 1 || width > _width - x || height > _height - y
        || bytes.size() != size_t(width) * size_t(height))
        throw Base::ArgumentOutOfRange("part");
    for (int row = 0; row < height; row++)
        std::copy_n(&bytes[size_t(row) * size_t(width)], width, &_alpha[size_t(y + row) * size_t(_width) + size_t(x)]);
    Changed(y, height);
}

void Texture::Changed(int firstRow, int rows)
{
    // One range covers all changes, including untouched rows between them: rows 10 and 11, then
    // row 50, give 10 up to but not including 51. The empty range is INT32_MAX and 0, so the first
    // change sets both ends.
    _firstOld = std::min(_firstOld, firstRow);
    _endOld = std::max(_endOld, firstRow + rows);
    if (Copied)
        Rewritten.Raise(*this);
}

uint32_t Texture::Handle() const
{
    Device::Recorder& recorder = Device::Recorder::Get();
    const bool fresh = _device.Renew();
    if (fresh) {
        // The texture has to be recorded before any write to it. A new one holds nothing, so all
        // rows become old, whatever was sent to its predecessor.
        recorder.Add(Device::MakeTexture{*_device, uint16_t(_width), uint16_t(_height), _format == Format::Alpha, _mips});
        _firstOld = 0, _endOld = _height;
    }
    if (_firstOld < _endOld)
        SendRows();
    SendSampler(fresh);
    return *_device;
}

void Texture::SendRows() const
{
    Device::Recorder& recorder = Device::Recorder::Get();
    const bool isAlpha = _format == Format::Alpha, comesBack = bool(_source);
    const size_t rowBytes = size_t(_width) * (isAlpha ? 1 : sizeof(Pixel));
    // Only large textures with mips and a source come in pieces; all others send their whole range
    // at once.
    const int rows =
        comesBack && _mips && IsLarge(_width, _height) ? RowsWithinBudget(_endOld - _firstOld, rowBytes) : _endOld - _firstOld;
    // The budget is spent. The range stays as it is, and a Handle call in a later frame goes on
    // from there.
    if (rows == 0)
        return;
    const uint8_t* const from = (isAlpha ? _alpha.data() : reinterpret_cast<const uint8_t*>(Texture::Pixels().Pixels.data()))
                                + size_t(_firstOld) * rowBytes;
    Device::WriteTexture write{.Texture = *_device, .FirstRow = uint16_t(_firstOld), .Rows = uint16_t(rows)};
    if (comesBack) {
        // The device reads straight from the picture, and the pointer pushed below keeps it alive
        // after Rest.
        write.Lent = from;
        recorder.List.Lent.push_back(_picture);
    } else
        write.Pixels = recorder.List.Keep(from, size_t(rows) * rowBytes);
    recorder.Add(write);
    // Until the last row is recorded the decoded picture stays: 1024 rows at 256 a frame take four
    // frames.
    if ((_firstOld += rows) < _endOld)
        return;
    _firstOld = INT32_MAX, _endOld = 0;
    Rest();
}

void Texture::SendSampler(bool again) const
{
    const int all = Quality::Active().Anisotropy;
    // Quality 0 or a texture without mips gives 1; quality 2 raises the texture's own value to at
    // least 8, so 4 becomes 8; otherwise it is kept within 1 .. 16.
    const int anisotropy = all == 0 || !_mips ? 1 : all == 2 ? std::max(Anisotropy, 8) : std::clamp(Anisotropy, 1, 16);
    const Engine::Filter filter = all == 0 ? std::min(Filter, Engine::Filter::Bilinear) : Filter;
    // A fresh device texture has no sampler yet, so it gets one even if the values equal those
    // last sent.
    if (!again && _sent.Filter == filter && _sent.Wrap == Wrap && _sent.Anisotropy == anisotropy)
        return;
    _sent = {filter, Wrap, anisotropy};
    Device::Recorder::Get().Add(Device::SetSampler{*_device, uint8_t(filter), uint8_t(Wrap), uint8_t(anisotropy)});
}

}
