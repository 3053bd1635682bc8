#pragma once

#include "Engine/Render/Shader.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Zelk::Engine {

struct MaterialPaints;

/// A shader with its values. Shared: all who hold it see a change; take a Copy for one's own.
///
///     const auto stone = std::make_shared<Material>(Shader::Find("ZELK/Ortam"));
///     stone->SetTexture("_BaseMap", texture);
class Material : public Living {
public:
    static constexpr int Opaque = 2000, CutOut = 2450, Transparent = 3000;    // queues, drawn in this order

    explicit Material(std::shared_ptr<Engine::Shader> shader);    // null: the pink stand-in
    std::shared_ptr<Material> Copy() const;

    std::string Name;
    const std::shared_ptr<Engine::Shader>& Shader() const { return _shader; }
    void SetShader(std::shared_ptr<Engine::Shader> shader);    // values stay

    // Values: the material's own, else the shader's default. Setting one that the shader doesn't know keeps it for a later shader.
    bool Has(Property name) const;    // the shader knows it, or it was set
    float Float(Property name) const { return Vector(name).X; }
    Engine::Color Color(Property name) const;
    Vec4 Vector(Property name) const;
    Matrix4 Matrix(Property name) const;
    std::shared_ptr<Engine::Texture> Texture(Property name) const;
    Vec2 Scale(Property texture) const;
    Vec2 Offset(Property texture) const;
    void SetFloat(Property name, float value) { SetVector(name, {value, 0, 0, 0}); }
    void SetColor(Property name, const Engine::Color& value) { SetVector(name, {value.R, value.G, value.B, value.A}); }
    void SetVector(Property name, const Vec4& value);
    void SetMatrix(Property name, const Matrix4& value);
    void SetTexture(Property name, std::shared_ptr<Engine::Texture> texture);
    void SetScaleOffset(Property texture, Vec2 scale, Vec2 offset);

    bool Keyword(std::string_view name) const;    // "_NORMALMAP"
    void SetKeyword(std::string_view name, bool on);
    std::string Tag(std::string_view name) const;    // "RenderType"; the shader's where not overridden
    void SetTag(std::string_view name, std::string value);

    int Queue() const { return _queue >= 0 ? _queue : _shader->Queue(); }
    void SetQueue(int queue);    // below 0: the shader's
    size_t PassCount() const { return _shader->Passes().size(); }
    bool PassOn(std::string_view name) const;
    void SetPass(std::string_view name, bool on);    // "ShadowCaster"
    bool Instancing = false;                         // stored only: equal meshes are always drawn together

    const PropertyBlock& Own() const { return _own; }                 // what was set here
    uint32_t Version() const { return _version + _own.Version(); }    // another number after every change

private:
    friend class Programs;

    std::shared_ptr<Engine::Shader> _shader;
    PropertyBlock _own;
    std::vector<std::string> _keywords;
    std::vector<std::pair<std::string, std::string>> _tags;
    std::vector<std::string> _passesOff;
    int _queue = -1;
    uint32_t _version = 0;
    mutable std::shared_ptr<MaterialPaints> _paints;
};

}
