#pragma once

#include "Engine/Render/Living.h"
#include "Engine/Render/PropertyBlock.h"

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Zelk::Engine {

// The numbers that materials store for "_SrcBlend", "_DstBlend", "_ZTest" and "_Cull".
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
    OneMinusSrcAlpha,
};
enum class Compare { Off, Never, Less, Equal, LessEqual, Greater, NotEqual, GreaterEqual, Always };
enum class Cull { Off, Front, Back };

/// How something is drawn: named values with their defaults, and passes of GLSL. The files lie under assets/ and end in
/// ".shader"; docs/shaders.md tells how they are written.
class Shader : public Living {
public:
    /// By its own name ("ZELK/Ortam") or its path ("Zelk/Shaders/ZelkOlumGri"); null when there is none. A faulty file is
    /// logged and gives the stand-in.
    static std::shared_ptr<Shader> Find(std::string_view name);
    static std::shared_ptr<Shader> Parse(std::string_view text,
                                         const std::string& file);    // throws DataFormatError with file and line
    static const std::shared_ptr<Shader>& Broken();                   // bright pink, for what can't be drawn

    /// Values that reach every shader which names them, unless the material has its own. May be read back.
    static PropertyBlock& Globals();

    int MaximumLod = 1000;    // kept and given back, nothing more

    const std::string& Name() const { return _name; }
    const std::string& File() const { return _files[1]; }
    bool Supported() const;    // false when it doesn't compile on this device
    void Prepare() const;      // compiles every pass now, so that its first drawing does not wait
    const std::vector<std::string>& Keywords() const { return _keywords; }
    const PropertyBlock& Defaults() const { return _defaults; }    // holds every value that a material of it has
    int Queue() const { return _queue; }
    std::string Tag(std::string_view name) const;

    /// A number, or the material's value of that name.
    struct Setting {
        Setting(float value) : Value(value) {}
        template <typename Enum>
        requires std::is_enum_v<Enum> Setting(Enum value) : Value(float(value))
        {}
        float Value;
        std::optional<Property> From;
    };
    struct Pass {
        std::string Name;
        bool IsPicture = false;    // "Forward", "Unlit" or "ForwardOnly"; others but "ShadowCaster" are drawn by number only
        Setting SrcColor = Blend::One, DstColor = Blend::Zero, SrcAlpha = Blend::One, DstAlpha = Blend::Zero;
        Setting Test = Compare::LessEqual, Cull = Engine::Cull::Back, Write = 1, ColorWrite = 1, AlphaToMask = 0;
        std::string Common, Vertex, Fragment;
    };
    const std::vector<Pass>& Passes() const { return _passes; }
    int PassNamed(std::string_view name) const;    // -1: none

private:
    friend class ShaderReader;
    friend class Programs;

    struct Value {    // in the order in which the device gets them
        enum Type : uint8_t { Float, Vector, Matrix };
        Property Name;
        Value::Type Type;
    };

    std::string _name;
    std::vector<std::string> _files;    // that its text comes from, by the numbers in it; 0 is the engine's part
    std::vector<Pass> _passes;
    std::vector<std::string> _keywords;
    std::vector<std::pair<std::string, std::string>> _tags;
    std::vector<Value> _values;
    std::vector<Property> _textures;
    PropertyBlock _defaults;
    int _queue = 2000;
    bool _lit = false;
    mutable std::map<uint64_t, uint32_t> _programs;    // on the device, by pass, variant and keywords
    mutable uint32_t _device = 0;
    mutable std::shared_ptr<struct ShaderPlaces> _places;
};

}
