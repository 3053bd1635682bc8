#pragma once

#include "Engine/Render/PropertyBlock.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Zelk::Engine {

/// The numbers that materials store for "_SrcBlend", "_DstBlend", "_ZTest" and "_Cull".
enum class Blend {
    Zero,
    One,
    DstColor,
    SrcColor,
    OneMinusDstColor,
    SrcAlpha,
    OneMinusSrcColor,
    DstAlpha,
    OneMinusDstAlpha,
    SrcAlphaSaturate,
    OneMinusSrcAlpha
};
enum class Compare { Off, Never, Less, Equal, LessEqual, Greater, NotEqual, GreaterEqual, Always };
enum class Cull { Off, Front, Back };

/// How something is drawn: named values with their defaults, and passes of GLSL. The files lie under assets/ and end in
/// ".shader"; docs/shaders.md tells how they are written.
class Shader {
public:
    /// By its own name ("ZELK/Ortam") or its path ("Zelk/Shaders/ZelkOlumGri"); null when there is none.
    static std::shared_ptr<Shader> Find(std::string_view name);
    static std::shared_ptr<Shader> Parse(std::string_view text,
                                         const std::string& file);    // throws DataFormatError with file and line
    static const std::shared_ptr<Shader>& Broken();                   // stands in, bright pink, for what can't be drawn

    /// Values that reach every shader which names them, unless the material has its own. May be read back.
    static PropertyBlock& Globals();

    struct State {    // a number, or the material's value of that name
        struct Setting {
            Setting(float value) : Value(value) {}
            float Value;
            std::optional<Property> From;
        };
        Setting SrcColor = 1, DstColor = 0, SrcAlpha = 1, DstAlpha = 0;
        Setting Test = float(Compare::LessEqual), Write = 1, Cull = float(Engine::Cull::Back), ColorWrite = 1, AlphaToMask = 0;
    };
    struct Pass {
        std::string Name;    // "Forward", "ShadowCaster", "Depth"; others are drawn by number only
        Shader::State State;
        std::string Common, Vertex, Fragment;
    };

    const std::string& Name() const { return _name; }
    const std::string& File() const { return _file; }
    bool Supported() const;    // false when it doesn't compile on this device
    const std::vector<Pass>& Passes() const { return _passes; }
    const std::vector<std::string>& Keywords() const { return _keywords; }
    const PropertyBlock& Defaults() const { return _defaults; }    // holds every value that a material of it has
    int Queue() const { return _queue; }
    std::string Tag(std::string_view name) const;

private:
    friend class ShaderReader;
    friend class Programs;

    std::string _name, _file;
    std::vector<Pass> _passes;
    std::vector<std::string> _keywords;
    std::vector<std::pair<std::string, std::string>> _tags;
    PropertyBlock _defaults;
    int _queue = 2000;
    mutable int8_t _supported = -1;    // not tried yet
};

}
