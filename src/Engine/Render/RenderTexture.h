#pragma once

#include "Engine/Render/Texture.h"

namespace Zelk::Engine {

/// A texture that cameras and passes draw into.
class RenderTexture : public Texture {
public:
    struct Description {
        int Width = 0, Height = 0;
        int Samples = 1;           // 1 or 4; several are merged when somebody reads the texture
        int DepthBits = 24;        // 0, 16 or 24 (24 comes with 8 stencil bits)
        bool Half = false;         // 16-bit floats instead of bytes
        bool DepthOnly = false;    // no colours: shaders read the depth; one sample only
        bool operator==(const Description&) const = default;
    };

    explicit RenderTexture(const Description& description, std::string name = {});    // throws ArgumentOutOfRange
    RenderTexture(int width, int height, int depthBits = 24, int samples = 1)
        : RenderTexture(Description{width, height, samples, depthBits})
    {}

    const Description& Look() const { return _description; }
    void Resize(int width, int height);               // what it showed is lost; an equal size changes nothing
    bool Created() const { return *_device != 0; }    // it has memory on the device
    void Release() { _device.Drop(); }                // gives that back until it is used again

    /// Reads back, which waits for the device. Throws NotSupported on the null device. Read() gives a part only.
    const Picture& Pixels() const override;
    Picture Read() const;
    Picture Read(int x, int y, int width, int height) const;

    uint32_t Handle() const override;

private:
    Description _description;
    mutable Picture _read;
};

}
