#pragma once

#include <cstdint>

namespace Zelk::Engine::Device {

enum class Kind : uint8_t { Texture, Mesh, Program };

/// What an object of the game keeps on the device. Made on first use, and anew when another device was opened.
class Owned {
public:
    explicit Owned(Kind kind) : _kind(kind) {}
    Owned(const Owned&) = delete;
    Owned& operator=(const Owned&) = delete;
    ~Owned() { Drop(); }

    bool Renew();    // true when there was none: it must be filled
    void Drop();
    uint32_t operator*() const { return _handle; }

private:
    Kind _kind;
    uint32_t _handle = 0;
    uint32_t _device = 0;
};

}
