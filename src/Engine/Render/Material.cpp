/*
 * Holds a material's own values, with the shader's behind them. Getters look at what was set here
 * first and then ask the shader, except Texture, which returns only what was set here. A change of
 * shader, keyword or pass raises _version, and Version() adds the property block's count to it, so
 * a holder can compare numbers to notice such changes.
 */
#include "Engine/Render/Material.h"

#include "Engine/Render/Programs.h"

namespace Zelk::Engine {

namespace {
bool Contains(const std::vector<std::string>& list, std::string_view name)
{
    return std::find(list.begin(), list.end(), name) != list.end();
}

// Returns whether the list changed, which callers add to _version as 0 or 1: turning on a keyword
// that is on already leaves the version alone.
bool Put(std::vector<std::string>& list, std::string_view name, bool in)    // false: it was so already
{
    if (Contains(list, name) == in)
        return false;
    if (in)
        list.emplace_back(name);
    else
        std::erase(list, name);
    return true;
}
}

Material::Material(std::shared_ptr<Engine::Shader> shader) : _shader(shader ? std::move(shader) : Engine::Shader::Broken()) {}

std::shared_ptr<Material> Material::Copy() const
{
    auto copy = std::make_shared<Material>(*this);
    // The member-wise copy would share the original's _paints, although the two materials change
    // separately from here on.
    copy->_paints = nullptr;
    return copy;
}

void Material::SetShader(std::shared_ptr<Engine::Shader> shader)
{
    _shader = shader ? std::move(shader) : Engine::Shader::Broken();
    _version++;
}

bool Material::Has(Property name) const { return _own.Has(name) || _shader->Defaults().Has(name); }

Vec4 Material::Vector(Property name) const { return _own.Has(name) ? _own.Vector(name) : _shader->Defaults().Vector(name); }
Color Material::Color(Property name) const { return _own.Has(name) ? _own.Color(name) : _shader->Defaults().Color(name); }
Matrix4 Material::Matrix(Property name) const { return _own.Has(name) ? _own.Matrix(name) : _shader->Defaults().Matrix(name); }
std::shared_ptr<Texture> Material::Texture(Property name) const { return _own.Texture(name); }

Vec2 Material::Scale(Property texture) const
{
    // Scale and offset share one vector, scale in X and Y, offset in Z and W. Reading it through
    // Vector() lets the shader's default apply where none was set.
    const Vec4 v = Vector(PropertyBlock::ScaleOffsetOf(texture));
    return {v.X, v.Y};
}

Vec2 Material::Offset(Property texture) const
{
    const Vec4 v = Vector(PropertyBlock::ScaleOffsetOf(texture));
    return {v.Z, v.W};
}

void Material::SetVector(Property name, const Vec4& value) { _own.SetVector(name, value); }
void Material::SetMatrix(Property name, const Matrix4& value) { _own.SetMatrix(name, value); }
void Material::SetTexture(Property name, std::shared_ptr<Engine::Texture> texture) { _own.SetTexture(name, std::move(texture)); }
void Material::SetScaleOffset(Property texture, Vec2 scale, Vec2 offset) { _own.SetScaleOffset(texture, scale, offset); }

bool Material::Keyword(std::string_view name) const { return Contains(_keywords, name); }
void Material::SetKeyword(std::string_view name, bool on) { _version += Put(_keywords, name, on); }

std::string Material::Tag(std::string_view name) const
{
    for (const auto& [tag, value] : _tags)
        if (tag == name)
            return value;
    return _shader->Tag(name);
}

void Material::SetTag(std::string_view name, std::string value)
{
    // Tag() returns the first match, so an old entry left in place would win over the new value.
    std::erase_if(_tags, [&](const auto& tag) { return tag.first == name; });
    _tags.emplace_back(name, std::move(value));
}

void Material::SetQueue(int queue) { _queue = queue; }

bool Material::PassOn(std::string_view name) const { return !Contains(_passesOff, name); }
// The list names the passes that are off, hence the negation; a new material has none there, so
// its passes start on.
void Material::SetPass(std::string_view name, bool on) { _version += Put(_passesOff, name, !on); }

}
