/*
 * Turns a glTF mesh into one MeshData with a submesh for each primitive, plus the material number
 * of each. PrimitiveReader reads a primitive in the file's own space, and Append then mirrors it
 * into the engine's space behind what is already there. ReadShapes has to follow Append, because
 * it fills the offsets for exactly the vertices just added. With a skin, the bind poses come last,
 * and the bone numbers are checked against them; without one the weights are dropped.
 */
#include "Engine/Assets/Gltf/GltfFile.h"
#include "Engine/Assets/Gltf/GltfParts.h"

#include <tiny_gltf.h>

namespace Zelk::Engine {

namespace {

// Turns X around, between the file's right-handed space and the engine's. It is its own inverse.
constexpr Matrix Mirror{.Right = {-1, 0, 0}};

/// One primitive: a submesh.
class PrimitiveReader {
public:
    PrimitiveReader(const GltfFile& file, const tinygltf::Primitive& primitive) : _file(file), _primitive(primitive) {}

    MeshData Read()
    {
        const int positions = Attribute("POSITION");
        if (positions < 0)
            _file.Fail("a mesh without positions");
        // Comes first with whatever count the file has, as Count() then sets what the other
        // attributes must have. Since no vertices is an error, that count is never 0, which would
        // mean "as many as there are" to Floats.
        _mesh.Vertices = Vectors(positions, 0);
        if (_mesh.Vertices.empty())
            _file.Fail("a mesh without vertices");
        if (const int normals = Attribute("NORMAL"); normals >= 0)
            _mesh.Normals = Vectors(normals, Count());
        if (const int tangents = Attribute("TANGENT"); tangents >= 0)
            Each(tangents, 4, [&](const float* t) { _mesh.Tangents.push_back({t[0], t[1], t[2], t[3] < 0 ? -1.0f : 1.0f}); });
        ReadUv("TEXCOORD_0", _mesh.Uv);
        ReadUv("TEXCOORD_1", _mesh.Uv2);
        ReadColors();
        ReadWeights();
        ReadIndices();
        // Comes after the indices, because normals are made from the triangles.
        if (_mesh.Normals.empty())
            _mesh.ComputeNormals();
        return std::move(_mesh);
    }

private:
    size_t Count() const { return _mesh.Vertices.size(); }

    int Attribute(const char* name) const
    {
        const auto found = _primitive.attributes.find(name);
        return found == _primitive.attributes.end() ? -1 : found->second;
    }

    template <typename Take>
    void Each(int accessor, int width, Take take) const
    {
        const std::vector<float> numbers = _file.Floats(accessor, width, Count());
        for (size_t i = 0; i < numbers.size(); i += size_t(width))
            take(&numbers[i]);
    }

    std::vector<Vec3> Vectors(int accessor, size_t expected) const
    {
        const std::vector<float> numbers = _file.Floats(accessor, 3, expected);
        std::vector<Vec3> vectors;
        vectors.reserve(numbers.size() / 3);
        for (size_t i = 0; i + 2 < numbers.size(); i += 3)
            vectors.push_back({numbers[i], numbers[i + 1], numbers[i + 2]});
        return vectors;
    }

    void ReadUv(const char* name, std::vector<Vec2>& uv) const
    {
        // V runs down from the top in the file and up from the bottom here: 0.25 becomes 0.75.
        if (const int accessor = Attribute(name); accessor >= 0)
            Each(accessor, 2, [&](const float* at) { uv.push_back({at[0], 1 - at[1]}); });
    }

    void ReadColors()
    {
        const int accessor = Attribute("COLOR_0");
        if (accessor < 0)
            return;
        // A width other than 3 or 4 is asked for as one of these, so Floats rejects the accessor.
        const int width = std::clamp(_file.Width(accessor), 3, 4);
        Each(accessor, width, [&](const float* c) {    // light in the file, as displayed here
            // A square root serves as the display curve: 0.25 becomes 0.5. Negative light would
            // give NaN and is raised to 0; alpha isn't light and stays.
            const auto shown = [](float light) { return std::sqrt(std::max(0.0f, light)); };
            _mesh.Colors.push_back({shown(c[0]), shown(c[1]), shown(c[2]), width == 4 ? c[3] : 1});
        });
    }

    void ReadWeights()
    {
        const int joints = Attribute("JOINTS_0"), weights = Attribute("WEIGHTS_0");
        if (joints < 0 || weights < 0)
            return;
        const std::vector<uint32_t> bones = _file.Whole(joints, 4, Count());
        Each(weights, 4, [&](const float* share) {
            BoneWeights& all = _mesh.Weights.emplace_back();
            const float sum = share[0] + share[1] + share[2] + share[3];
            for (size_t i = 0; i < 4; i++) {
                // The entry for this vertex is already in the list, hence the - 1: the second
                // vertex takes bones 4 to 7.
                const uint32_t bone = bones[(_mesh.Weights.size() - 1) * 4 + i];
                // Shares of 1, 1, 0, 0 become a half for each of the first two. If they sum to 0,
                // the vertex hangs wholly on its first bone.
                all.Weights[i] = sum > 0 ? share[i] / sum : i == 0;
                // An unused slot may hold a stray bone number, which would fail the check in
                // ReadGltfMesh, so it is set to 0. Capping keeps 65536 from wrapping round to bone
                // 0.
                all.Bones[i] = uint16_t(all.Weights[i] > 0 ? std::min(bone, uint32_t(UINT16_MAX)) : 0);
            }
        });
    }

    void ReadIndices()
    {
        std::vector<uint32_t> in;
        if (_primitive.indices >= 0)
            in = _file.Whole(_primitive.indices, 1);
        else
            for (uint32_t i = 0; i < Count(); i++)
                in.push_back(i);
        for (const uint32_t index : in)
            if (index >= Count())
                _file.Fail("a mesh names a vertex that it doesn't have");

        MeshData::Submesh& submesh = _mesh.Submeshes.emplace_back();
        std::vector<uint32_t>& out = submesh.Indices;
        const size_t count = in.size();
        switch (_primitive.mode) {
        case TINYGLTF_MODE_TRIANGLES:
        case -1:
            out = std::move(in);
            // An incomplete triangle at the end is dropped: 8 indices become 6.
            out.resize(count / 3 * 3);
            break;
        case TINYGLTF_MODE_TRIANGLE_STRIP:
            // Every second triangle swaps its last two corners, so that the whole strip faces one
            // way: 0 1 2, then 1 3 2, then 2 3 4.
            for (size_t i = 2; i < count; i++)
                out.insert(out.end(), {in[i - 2], in[i - 1 + i % 2], in[i - i % 2]});
            break;
        case TINYGLTF_MODE_TRIANGLE_FAN:
            for (size_t i = 2; i < count; i++)
                out.insert(out.end(), {in[0], in[i - 1], in[i]});
            break;
        case TINYGLTF_MODE_LINE:
            submesh.Lines = true;
            out = std::move(in);
            out.resize(count / 2 * 2);
            break;
        case TINYGLTF_MODE_LINE_STRIP:
        case TINYGLTF_MODE_LINE_LOOP:
            submesh.Lines = true;
            for (size_t i = 1; i < count; i++)
                out.insert(out.end(), {in[i - 1], in[i]});
            // The loop is closed with a line back to the start; with two points that would draw
            // the same line again.
            if (_primitive.mode == TINYGLTF_MODE_LINE_LOOP && count > 2)
                out.insert(out.end(), {in[count - 1], in[0]});
            break;
        // The submesh stays without indices but keeps its slot, so materials still line up.
        default: break;    // points have no size here
        }
    }

    const GltfFile& _file;
    const tinygltf::Primitive& _primitive;
    MeshData _mesh;
};

/// What the morph targets add; a primitive without them adds nothing.
void ReadShapes(const GltfFile& file, const tinygltf::Primitive& primitive, size_t first,
                std::vector<MeshData::BlendShape>& shapes, size_t vertexCount)
{
    const size_t count = vertexCount - first;
    const auto read = [&](const std::map<std::string, int>& target, const char* name, std::vector<Vec3>& into) {
        // Charged even without such a target, as the zeros take memory too.
        file.Spend(count * 3);
        into.resize(vertexCount);
        const auto found = target.find(name);
        if (found == target.end())
            return;
        const std::vector<float> numbers = file.Floats(found->second, 3, count);
        // Append mirrors the vertices but never sees these offsets, so they are converted here.
        for (size_t i = 0; i < count; i++)
            into[first + i] = FromGltf(Vec3{numbers[i * 3], numbers[i * 3 + 1], numbers[i * 3 + 2]});
    };
    for (size_t i = 0; i < shapes.size(); i++) {
        static const std::map<std::string, int> none;
        // The list is as long as the longest among the primitives, so a primitive with fewer
        // targets is filled up with empty ones and its vertices stay still.
        const auto& target = i < primitive.targets.size() ? primitive.targets[i] : none;
        read(target, "POSITION", shapes[i].Vertices);
        read(target, "NORMAL", shapes[i].Normals);
    }
}

/// From the mesh's space into each bone's.
std::vector<Matrix> ReadBindPoses(const GltfFile& file, const tinygltf::Skin& skin)
{
    std::vector<Matrix> poses(skin.joints.size());
    if (skin.inverseBindMatrices < 0)
        return poses;
    const std::vector<float> numbers = file.Floats(skin.inverseBindMatrices, 16, poses.size());
    for (size_t i = 0; i < poses.size(); i++) {
        const float* m = &numbers[i * 16];
        const auto column = [&](int c) { return Vec3{m[c * 4], m[c * 4 + 1], m[c * 4 + 2]}; };
        // A point is mirrored into the file's space, bound there and mirrored back. A translation
        // of (1, 2, 3) thus becomes (-1, 2, 3).
        poses[i] = Mirror * Matrix{column(0), column(1), column(2), column(3)} * Mirror;
    }
    return poses;
}

}

std::vector<std::string> GltfShapeNames(const tinygltf::Mesh& mesh)
{
    size_t count = 0;
    for (const tinygltf::Primitive& primitive : mesh.primitives)
        count = std::max(count, primitive.targets.size());
    const tinygltf::Value names =    // where every maker of such files puts them
        mesh.extras.IsObject() ? mesh.extras.Get("targetNames") : tinygltf::Value();
    std::vector<std::string> all;
    for (size_t i = 0; i < count; i++) {
        // A missing name, or one that isn't a string, is replaced by its number, so there is one
        // name for each target.
        const bool named = names.IsArray() && i < names.ArrayLen() && names.Get(i).IsString();
        all.push_back(named ? names.Get(i).Get<std::string>() : std::to_string(i));
    }
    return all;
}

GltfMesh ReadGltfMesh(const GltfFile& file, const tinygltf::Mesh& mesh, const tinygltf::Skin* skin)
{
    GltfMesh read;
    MeshData& data = read.Data;
    for (const std::string& name : GltfShapeNames(mesh))
        data.BlendShapes.push_back({.Name = name, .Vertices = {}, .Normals = {}});
    for (const tinygltf::Primitive& primitive : mesh.primitives) {
        // Must be taken before Append, which moves the end.
        const size_t first = data.Vertices.size();
        MeshData part = PrimitiveReader(file, primitive).Read();
        // Empty submeshes in front push the part's own one to the next free index: with two there
        // already, it lands at 2.
        part.Submeshes.insert(part.Submeshes.begin(), data.Submeshes.size(), {});    // a submesh of its own
        data.Append(part, Mirror);
        ReadShapes(file, primitive, first, data.BlendShapes, data.Vertices.size());
        read.Materials.push_back(primitive.material);
    }
    if (!skin) {
        data.Weights.clear();
        return read;
    }
    data.BindPoses = ReadBindPoses(file, *skin);
    for (const BoneWeights& weights : data.Weights)
        for (const uint16_t bone : weights.Bones)
            if (bone >= data.BindPoses.size())
                file.Fail("the mesh {0} hangs on a bone that its skin doesn't have", mesh.name);
    return read;
}

}
