/*
 * Describes a target for drawing and has it made on the device only when its handle is first
 * needed, or needed again after a resize or release.
 */
#include "Engine/Render/RenderTexture.h"

#include "Base/Errors.h"
#include "Engine/Render/Device/Recorder.h"

namespace Zelk::Engine {

namespace {
void Check(int width, int height)
{
    if (width < 1 || height < 1 || width > Picture::LargestSide || height > Picture::LargestSide)
        throw Base::ArgumentOutOfRange("size");
}
}

RenderTexture::RenderTexture(const Description& description, std::string name) : _description(description)
{
    Check(description.Width, description.Height);
    Name = std::move(name);
    _width = description.Width, _height = description.Height;
}

void RenderTexture::Resize(int width, int height)
{
    if (width == _width && height == _height)
        return;
    // Checked before anything is dropped, so a refused size leaves the texture and its contents as
    // they were.
    Check(width, height);
    _device.Drop();
    _width = _description.Width = width;
    _height = _description.Height = height;
}

uint32_t RenderTexture::Handle() const
{
    const bool fresh = _device.Renew();
    if (fresh) {
        const Description& d = _description;
        Device::Recorder::Get().Add(Device::MakeTarget{*_device, uint16_t(d.Width), uint16_t(d.Height),
                                                       uint8_t(d.Samples > 1 ? 4 : 1), uint8_t(d.DepthBits), d.Half,
                                                       d.DepthOnly});
    }
    SendSampler(fresh);
    return *_device;
}

const Picture& RenderTexture::Pixels() const { return _read = Read(); }

Picture RenderTexture::Read() const { return Read(0, 0, _width, _height); }

Picture RenderTexture::Read(int x, int y, int width, int height) const
{
    // Subtracting avoids the overflow that x + width could have. In a texture 100 wide, x = 90
    // leaves room for 10, so a width of 20 is refused.
    if (x < 0 || y < 0 || width < 1 || height < 1 || width > _width - x || height > _height - y)
        throw Base::ArgumentOutOfRange("part");
    Picture picture(width, height);
    Device::Recorder& recorder = Device::Recorder::Get();
    // Handle() runs before the read is added, so a target that is new gets recorded first. The
    // read writes into `picture`, which must therefore outlive Finish().
    recorder.Add(Device::Read{Handle(), x, y, width, height, picture.Pixels.data()});
    recorder.Finish();
    return picture;
}

}
