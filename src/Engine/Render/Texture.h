#pragma once

#include "Base/Event.h"
#include "Engine/Render/Device/Owned.h"
#include "Engine/Render/Living.h"
#include "Engine/Render/Picture.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

namespace Zelk::Engine {

enum class Filter : uint8_t { Point, Bilinear, Trilinear };    // trilinear: between mip levels too
enum class Wrap : uint8_t { Repeat, Clamp, Mirror };

/// What a shader reads pixels from. Shared: it lives as long as somebody holds it. Texture coordinate (0, 0) is the lower
/// left corner. Its pixels can be read on any device.
class Texture : public Living {
public:
    enum class Format : uint8_t { Rgba, Alpha };    // Alpha: one byte a pixel, shaders read it as white with that alpha

    explicit Texture(Picture picture, bool mips = false);
    Texture(int width, int height, Format format = Format::Rgba, bool mips = false);    // all zero
    Texture(const Texture&) = delete;
    ~Texture() override;
    // Of a picture file, or a part of such a texture. The pixels leave the memory once the device has them, and are read again
    // for who asks.
    static std::shared_ptr<Texture> Open(const std::string& file, bool mips = false, std::string_view name = {});    // throws
    static std::shared_ptr<Texture> Decode(std::string file, std::string_view name, bool mips = false);    // a file in memory
    static std::shared_ptr<Texture> Piece(std::shared_ptr<const Texture> whole, int x, int y, int width, int height);
    static const std::shared_ptr<Texture>& White();    // 1 x 1

    std::string Name;
    Engine::Filter Filter = Engine::Filter::Bilinear;
    Engine::Wrap Wrap = Engine::Wrap::Clamp;
    int Anisotropy = 1;    // 1 .. 16

    int Width() const { return _width; }
    int Height() const { return _height; }
    Vec2 Size() const { return {float(_width), float(_height)}; }
    bool Mips() const { return _mips; }
    bool HasColors() const { return _format == Format::Rgba; }

    virtual const Picture& Pixels() const;                // throws InvalidState for an Alpha texture
    void Rest() const;                                    // lets go of pixels that can come back
    void SetPixels(Picture picture);                      // of any size
    void SetPixels(int x, int y, const Picture& part);    // throws ArgumentOutOfRange
    void SetAlpha(int x, int y, int width, int height,
                  std::span<const uint8_t> bytes);    // of an Alpha texture; rows from the bottom
    std::span<const uint8_t> Alpha() const { return _alpha; }

    bool Copied = false;                             // somebody keeps a copy of the pixels
    static Base::Event<const Texture&> Rewritten;    // one of those has changed

    virtual uint32_t Handle() const;    // the device's number for it, with all changes on their way

protected:
    Texture() = default;    // whose pixels live on the device
    void SendSampler(bool again) const;

    int _width = 0, _height = 0;
    bool _mips = false;
    mutable Device::Owned _device{Device::Kind::Texture};

private:
    using Source = std::function<Picture()>;

    static std::shared_ptr<Texture> Of(std::pair<int, int> size, bool mips, bool waits, const Source& now, Source later);
    void Changed(int firstRow, int rows);
    Picture FromSource() const;
    Picture& OwnPixels();    // to be changed
    void SendRows() const;

    Format _format = Format::Rgba;
    mutable std::shared_ptr<Picture> _picture;    // the device may still be reading it; null while its source stands for it
    Source _source;                               // gives the same pixels again; none once they were changed
    std::vector<uint8_t> _alpha;
    mutable int _firstOld = INT32_MAX, _endOld = 0;    // rows that the device lacks
    mutable struct {
        Engine::Filter Filter;
        Engine::Wrap Wrap;
        int Anisotropy;
    } _sent{};
};

}
