#pragma once

#include "Engine/Core/Ref.h"

#include <cstdint>

namespace Zelk::Engine {
class Material;
class Node;
class Renderer;
class SkinnedMeshRenderer;
}

namespace Zelk::Game {

/// Mends what is wrong with some models: meshes that hang on a mirrored bone, and parts that were exported without a
/// material and must not be seen.
namespace ZelkSkinRoot {

inline int32_t Fixed = 0;               // meshes that hang on another bone now
inline int32_t NoMaterialHidden = 0;    // renderers with such parts

int32_t FixAll(const Engine::Ref<Engine::Node>& object);    // returns how many meshes had to change their bone
bool Fix(const Engine::Ref<Engine::SkinnedMeshRenderer>& smr, const Engine::Ref<Engine::Node>& fallback);
bool HideNoMaterial(const Engine::Ref<Engine::Renderer>& renderer);    // whether there was something to hide
bool IsNoMaterial(const Engine::Material* material);

}

}
