#pragma once

#include "Engine/Render/Matrix4.h"

#include <compare>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Zelk::Engine {

class Texture;

/// The name of a shader's value as a number. Made from text it is looked up: keep those that are used each frame in a
/// static const. Its text begins with an underscore: "_BaseColor".
class Property {
public:
    Property(std::string_view name);
    Property(const char* name) : Property(std::string_view(name)) {}
    Property(const std::string& name) : Property(std::string_view(name)) {}

    uint32_t Id() const { return _id; }
    const std::string& Name() const;
    auto operator<=>(const Property&) const = default;

private:
    uint32_t _id;
};

/// Named values for shaders: those of a material, those that a renderer lays over its materials, and the global ones.
/// What was never set reads as zero or null.
class PropertyBlock {
public:
    void SetFloat(Property name, float value) { SetVector(name, {value, 0, 0, 0}); }
    void SetColor(Property name, const Color& value) { SetVector(name, {value.R, value.G, value.B, value.A}); }
    void SetVector(Property name, const Vec4& value);
    void SetMatrix(Property name, const Matrix4& value);
    void SetTexture(Property name, std::shared_ptr<Engine::Texture> texture);
    void SetScaleOffset(Property texture, Vec2 scale, Vec2 offset);    // of its texture coordinates: "_BaseMap_ST"
    static Property ScaleOffsetOf(Property texture);

    float Float(Property name) const { return Vector(name).X; }
    Engine::Color Color(Property name) const;
    Vec4 Vector(Property name) const;
    Matrix4 Matrix(Property name) const;
    std::shared_ptr<Engine::Texture> Texture(Property name) const;

    std::vector<std::shared_ptr<Engine::Texture>> Textures() const;    // all that are set

    bool Has(Property name) const;
    void Remove(Property name);
    void Clear();
    bool Empty() const { return _values.empty() && _textures.empty(); }
    uint32_t Version() const { return _version; }    // another number after every change

    // For the renderer.
    const Vec4* FindValue(Property name) const;    // four in a row for a matrix; null when absent
    const std::shared_ptr<Engine::Texture>* FindTexture(Property name) const;
    template <typename Visit>
    void EachValue(Visit visit) const    // its name, its numbers, and how many these are
    {
        for (const Value& value : _values)
            visit(value.Name, &_numbers[value.First], value.Count);
    }
    template <typename Visit>
    void EachTexture(Visit visit) const    // but the empty slots
    {
        for (const Image& image : _textures)
            if (image.Texture)
                visit(image.Name, *image.Texture);
    }

private:
    struct Value {
        Property Name;
        uint32_t First, Count;    // in _numbers
    };
    struct Image {
        Property Name;
        std::shared_ptr<Engine::Texture> Texture;
    };
    void Put(Property name, const Vec4* values, uint32_t count);

    std::vector<Value> _values;    // in the order of their numbers
    std::vector<Vec4> _numbers;
    std::vector<Image> _textures;
    uint32_t _version = 0;
};

}
