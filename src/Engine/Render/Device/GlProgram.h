#pragma once

#include "Engine/Render/Device/Commands.h"

#include <string_view>

namespace Zelk::Engine::Device {

/// A compiled pair of shader stages.
class GlProgram {
public:
    /// What doesn't compile is logged with file and line and leaves a program that doesn't work.
    static GlProgram Make(bool es, std::string_view vertex, std::string_view fragment, std::string_view textures,
                          std::string_view files, Handle otherwise);

    uint32_t Name() const { return _name; }
    bool Works() const { return _name != 0; }
    Handle Otherwise() const { return _otherwise; }
    int TextureCount() const { return _textures; }
    void Free();

private:
    uint32_t _name = 0;
    Handle _otherwise = 0;
    int _textures = 0;
};

}
