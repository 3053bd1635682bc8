#include "Engine/Render/Texture.h"

#include "Base/Errors.h"
#include "Engine/Render/Device/Recorder.h"
#include "Engine/Render/Quality.h"

#include <algorithm>

namespace Zelk::Engine {

Base::Event<const Texture&> Texture::Rewritten;

Texture::Texture(Picture picture, bool mips)
    : _width(picture.Width), _height(picture.Height), _mips(mips), _picture(std::move(picture))
{
    Changed(0, _height);
}

Texture::Texture(int width, int height, Format format, bool mips) : _mips(mips), _format(format)
{
    if (format == Format::Rgba)
        SetPixels(Picture(width, height));
    else {
        if (std::min(width, height) < 1 || std::max(width, height) > Picture::LargestSide)
            throw Base::ArgumentOutOfRange("width, height");
        _alpha.resize(size_t(width) * size_t(height));
        _width = width, _height = height;
        Changed(0, height);
    }
}

Texture::~Texture() = default;

const std::shared_ptr<Texture>& Texture::White()
{
    static const auto white = std::make_shared<Texture>(Picture(1, 1, {255, 255, 255, 255}));
    return white;
}

const Picture& Texture::Pixels() const
{
    if (_format == Format::Alpha)
        throw Base::InvalidState("the texture " + Name + " has no colours");
    return _picture;
}

void Texture::SetPixels(Picture picture)
{
    if (picture.Empty())
        throw Base::ArgumentOutOfRange("picture");
    if (_format != Format::Rgba)
        throw Base::InvalidState("the texture " + Name + " has no colours");
    if (picture.Width != _width || picture.Height != _height)
        _device.Drop();
    _picture = std::move(picture);
    _width = _picture.Width, _height = _picture.Height;
    Changed(0, _height);
}

void Texture::SetPixels(int x, int y, const Picture& part)
{
    if (_format != Format::Rgba)
        throw Base::InvalidState("the texture " + Name + " has no colours");
    if (part.Empty() || x < 0 || y < 0 || part.Width > _width - x || part.Height > _height - y)
        throw Base::ArgumentOutOfRange("part");
    for (int row = 0; row < part.Height; row++)
        std::copy_n(&part.At(0, row), part.Width, &_picture.At(x, y + row));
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
        recorder.Add(Device::MakeTexture{*_device, uint16_t(_width), uint16_t(_height), _format == Format::Alpha, _mips});
        _firstOld = 0, _endOld = _height;
    }
    if (_firstOld < _endOld) {
        const size_t rowBytes = size_t(_width) * (_format == Format::Alpha ? 1 : sizeof(Pixel));
        const auto* bytes = _format == Format::Alpha ? _alpha.data() : reinterpret_cast<const uint8_t*>(_picture.Pixels.data());
        const int rows = _endOld - _firstOld;
        recorder.Add(Device::WriteTexture{*_device, uint16_t(_firstOld), uint16_t(rows),
                                          recorder.List.Keep(bytes + size_t(_firstOld) * rowBytes, size_t(rows) * rowBytes)});
        _firstOld = INT32_MAX, _endOld = 0;
    }
    SendSampler(fresh);
    return *_device;
}

void Texture::SendSampler(bool again) const
{
    const int all = Quality::Active().Anisotropy;
    const int anisotropy = all == 0 || !_mips ? 1 : all == 2 ? std::max(Anisotropy, 8) : std::clamp(Anisotropy, 1, 16);
    if (!again && _sent.Filter == Filter && _sent.Wrap == Wrap && _sent.Anisotropy == anisotropy)
        return;
    _sent = {Filter, Wrap, anisotropy};
    Device::Recorder::Get().Add(Device::SetSampler{*_device, uint8_t(Filter), uint8_t(Wrap), uint8_t(anisotropy)});
}

}
