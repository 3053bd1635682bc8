#pragma once

#include "Engine/Core/Math.h"
#include "Engine/Render/Device/Owned.h"
#include "Engine/Render/Living.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace Zelk::Engine {

/// The bones that move a vertex. Weights add up to 1.
struct BoneWeights {
    uint16_t Bones[4] = {};
    float Weights[4] = {1, 0, 0, 0};
    bool operator==(const BoneWeights&) const = default;
};

/// Everything a mesh is made of. Each list but Vertices may be empty, else it is as long as Vertices.
/// A triangle (a, b, c) is seen from the side to which (b - a) x (c - a) points. Texture coordinates start at the lower left.
///
/// Files with right-handed axes and texture rows from the top become this by turning x and every triangle round, and v into 1 - v.
struct MeshData {
    std::vector<Vec3> Vertices, Normals;
    std::vector<Vec4> Tangents;    // W: 1 or -1, the side of the bitangent
    std::vector<Vec2> Uv, Uv2;
    std::vector<Color> Colors;
    std::vector<BoneWeights> Weights;

    struct Submesh {    // drawn with the material of the same slot
        std::vector<uint32_t> Indices;
        bool Lines = false;    // pairs of points in place of triangles
    };
    std::vector<Submesh> Submeshes;

    std::vector<Matrix> BindPoses;    // one a bone: from the mesh's space into the bone's, as it was bound
    struct BlendShape {               // what it adds to each vertex at full weight
        std::string Name;
        std::vector<Vec3> Vertices, Normals;
    };
    std::vector<BlendShape> BlendShapes;

    void ComputeNormals();     // smooth over shared vertices
    void ComputeTangents();    // from normals and texture coordinates
    Bounds ComputeBounds() const;
    void Append(const MeshData& other, const Matrix& place = {});    // submesh onto submesh, further ones behind
    void AddQuad(const Vec3& lowerLeft, const Vec3& upperLeft, const Vec3& upperRight, const Vec3& lowerRight,
                 const Rect& uv = {0, 0, 1, 1}, const Color& color = {});    // to submesh 0; sets uv and colour, no normals
};

/// A shape that renderers draw. Shared. Its data stay in memory; the device gets changes before the next drawing.
class Mesh : public Living {
public:
    explicit Mesh(MeshData data = {}, std::string name = {});    // throws ArgumentError for lists that don't fit
    Mesh(const Mesh&) = delete;
    std::shared_ptr<Mesh> Copy() const;

    std::string Name;
    const MeshData& Data() const { return _data; }
    MeshData& Edit();    // finish before the next drawing; don't keep the reference
    void Set(MeshData data);

    const Engine::Bounds& Bounds() const;    // of all vertices, unless set
    void SetBounds(const Engine::Bounds& bounds);
    size_t SubmeshCount() const { return _data.Submeshes.size(); }

    // One unit in size, around the origin, without colliders.
    static const std::shared_ptr<Mesh>& Square();    // in x and y, seen from -z
    static const std::shared_ptr<Mesh>& Cube();
    static const std::shared_ptr<Mesh>& Sphere();
    static const std::shared_ptr<Mesh>& Cylinder();    // two units high
    static const std::shared_ptr<Mesh>& Capsule();     // two units high

    // For the renderer.
    uint32_t Handle() const;                         // the device's number for it, with all changes on their way
    uint32_t Version() const { return _version; }    // another number after every change
    struct Part {
        uint32_t First, Count;    // indices
        bool Lines;
    };
    const std::vector<Part>& Parts() const { return _parts; }    // each submesh on the device, after Handle

private:
    void Check() const;
    void Send() const;

    MeshData _data;
    mutable Engine::Bounds _bounds;
    mutable bool _boundsKnown = false;
    bool _boundsSet = false;
    uint32_t _version = 1;
    mutable uint32_t _sent = 0;
    mutable std::vector<Part> _parts;
    mutable Device::Owned _device{Device::Kind::Mesh};
};

}
