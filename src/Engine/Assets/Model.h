#pragma once

#include <memory>
#include <vector>

namespace Zelk::Engine {

struct AnimationClip;
class Material;
class Mesh;
class Template;
class Texture;

/// All that a glTF file holds. Each part is an asset too: Assets::Load<Template>("Figures/Horse"),
/// Assets::Load<AnimationClip>("Figures/Horse#Kos").
struct Model {
    std::vector<std::shared_ptr<Mesh>> Meshes;
    std::vector<std::shared_ptr<Material>> Materials;    // of the shader "ZELK/Model"
    std::vector<std::shared_ptr<Texture>> Textures;      // those inside the file; others are assets of their own
    std::vector<std::shared_ptr<AnimationClip>> Clips;
    std::vector<std::shared_ptr<Template>> Trees;    // one; its root has the file's name
};

}
