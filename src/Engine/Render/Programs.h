#pragma once

#include "Engine/Render/Device/Commands.h"
#include "Engine/Render/Material.h"

#include <span>

namespace Zelk::Engine {

struct MaterialPaint;

/// Turns materials into what the device draws with: compiled programs, their state, values and textures.
class Programs {
public:
    enum Variant : uint8_t {
        Plain = 0,
        Skinned = 1,
        Canvas = 2,
        HardShadows = 4,
        SoftShadows = 8,
        SplitShadows = 16,
        PlainLight = 32,
        OneLight = 64
    };    // bits; shadows and light count for lit shaders only

    struct Paint {
        Device::Handle Program = 0;
        Device::State State;
        uint32_t Values = Device::None, Textures = 0;    // in the list being recorded
    };

    struct Turned {
        bool Mirrored, TwoSided;    // its triangles run the other way round; it is seen from behind, whatever the material says
    };

    /// A pass of a shader, mostly of the material's own, with the material's values. Later blocks lie over earlier ones;
    /// some may be null.
    static Paint Of(const Material& material, const Shader& shader, size_t pass, Variant variant,
                    std::span<const PropertyBlock* const> over = {}, Turned turned = {false, false});
    static void Draw(const Paint& paint, const Device::Draw& shape);
    static bool IsLit(const Shader& shader) { return shader._lit; }
    static const std::shared_ptr<Shader>& Caster();    // draws only depth, for materials without a pass of their own

    /// The material to draw another's shadow with: where only the shape counts, one that all share. Null: it casts none.
    static const Material* CasterOf(const Material& material, const PropertyBlock* over);
    static bool IsPlainCaster(const Material& material) { return material.Shader() == Caster(); }

    static void Prepare(const Shader& shader);    // without keywords, for all kinds of things
    static bool Work(const Shader& shader);       // waits for the device

private:
    struct Lookup;
    static MaterialPaints& PaintsOf(const Material& material);
    static void Fill(MaterialPaint& paint, const Lookup& from);
    static const ShaderPlaces& PlacesOf(const Shader& shader);
    static Paint Overlaid(const MaterialPaint& plain, const Lookup& from, const ShaderPlaces& places);
    static uint32_t Put(const std::vector<const Texture*>& textures);
    static Device::Handle Compiled(const Shader& shader, size_t pass, Variant variant, uint32_t keywords);
    static std::string Head(const Shader& shader, Variant variant, uint32_t keywords);
};

/// What Programs found out for a pass of a material, until it changes.
struct MaterialPaint {
    const Engine::Shader* Shader;
    uint32_t Pass;
    Programs::Variant Variant;
    uint32_t Version = 0, Globals = 0, Device = 0, List = 0;    // what it was made for
    Programs::Paint Paint = {};
    std::vector<Vec4> Values = {};
    std::vector<const Texture*> Textures = {};
};

struct MaterialPaints {
    const Material* Caster = nullptr;
    uint32_t CasterOf = UINT32_MAX;    // the version
    std::vector<MaterialPaint> Entries;
};

}
