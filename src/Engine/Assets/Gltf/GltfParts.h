#pragma once

#include "Engine/Animation/Clip.h"
#include "Engine/Render/Mesh.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace tinygltf {
struct Animation;
struct Mesh;
struct Skin;
}

namespace Zelk::Engine {

class GltfFile;
struct Model;
namespace Assets {
struct File;
}

/// Reads all of it, on any thread; what it returns runs on the main thread.
std::function<std::shared_ptr<Model>()> ReadGltfModel(Assets::File& file);

// Files have right-handed axes: what is on the left there has x above 0. Here x is turned round; figures look along z in both.
inline Vec3 FromGltf(const Vec3& v) { return {-v.X, v.Y, v.Z}; }
inline Quat FromGltf(const Quat& q) { return {q.X, -q.Y, -q.Z, q.W}; }

struct GltfMesh {
    MeshData Data;                 // a submesh for each primitive
    std::vector<int> Materials;    // one a submesh; -1: none
};
GltfMesh ReadGltfMesh(const GltfFile& file, const tinygltf::Mesh& mesh, const tinygltf::Skin* skin);

/// `names`: of all nodes of the file.
AnimationClip ReadGltfClip(const GltfFile& file, const tinygltf::Animation& animation, const std::vector<std::string>& names);

std::vector<std::string> GltfShapeNames(const tinygltf::Mesh& mesh);    // of its morph targets

}
