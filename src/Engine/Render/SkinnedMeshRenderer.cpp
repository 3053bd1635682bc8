/*
 * Draws a mesh whose vertices follow bones, with its blend shapes worked in. Draw asks Crew
 * whether one BoneCrew moves the bones; if so, the place and the bone rows come from it, otherwise
 * OwnRows computes them from where the bones are now. The blended mesh, the crew's answer and the
 * boxes of the bones are made when needed and kept in mutable fields, so even const methods write
 * to the renderer. The setters drop what a change makes stale.
 */
#include "Engine/Render/SkinnedMeshRenderer.h"

#include "Base/Errors.h"
#include "Engine/Render/BoneCrew.h"
#include "Engine/Render/Device/Recorder.h"
#include "Engine/Render/DrawList.h"

namespace Zelk::Engine {

void SkinnedMeshRenderer::SetMesh(std::shared_ptr<Engine::Mesh> mesh)
{
    _mesh = std::move(mesh);
    _weights.assign(_mesh ? _mesh->Data().BlendShapes.size() : 0, 0);
    _blended = nullptr;
    LeaveCrew();
}

void SkinnedMeshRenderer::SetBones(std::vector<Ref<Engine::Node>> bones)
{
    _bones = std::move(bones);
    LeaveCrew();
}

void SkinnedMeshRenderer::LeaveCrew()
{
    // An empty hold and a raised counter make the next Crew look again. The counter is shared, so
    // other renderers check their crews again too.
    _hold = {};
    BoneCrew::Changes++;
}

int SkinnedMeshRenderer::BlendShape(std::string_view name) const
{
    // SetMesh empties the weights when the mesh is null, so the loop then never reaches for it. Of
    // shapes with the same name the first wins.
    for (size_t i = 0; i < _weights.size(); i++)
        if (_mesh->Data().BlendShapes[i].Name == name)
            return int(i);
    return -1;
}

float SkinnedMeshRenderer::BlendWeight(size_t shape) const
{
    if (shape >= _weights.size())
        throw Base::ArgumentOutOfRange("shape");
    return _weights[shape];
}

void SkinnedMeshRenderer::SetBlendWeight(size_t shape, float weight)
{
    // BlendWeight also checks the index and throws before anything is written. An unchanged weight
    // keeps the blended mesh, which is costly to make.
    if (BlendWeight(shape) == weight)
        return;
    _weights[shape] = weight;
    _blended = nullptr;
}

const Mesh& SkinnedMeshRenderer::Blended() const
{
    // Without any weight the mesh itself is used and nothing is copied.
    if (std::all_of(_weights.begin(), _weights.end(), [](float weight) { return weight == 0; }))
        return *_mesh;
    if (_blended)
        return *_blended;
    MeshData data = _mesh->Data();
    for (size_t shape = 0; shape < _weights.size() && shape < data.BlendShapes.size(); shape++) {
        // Weights are percentages: 50 adds half of each offset.
        const float share = _weights[shape] / 100;
        if (share == 0)
            continue;
        const MeshData::BlendShape& added = data.BlendShapes[shape];
        for (size_t i = 0; i < data.Vertices.size(); i++)
            data.Vertices[i] += added.Vertices[i] * share;
        // A shape may bring fewer normals than the mesh has, or none; the others stay as they are.
        for (size_t i = 0; i < std::min(data.Normals.size(), added.Normals.size()); i++)
            data.Normals[i] = (data.Normals[i] + added.Normals[i] * share).Normalized();
    }
    data.BlendShapes.clear();
    _blended = std::make_shared<Engine::Mesh>(std::move(data), _mesh->Name);
    return *_blended;
}

const Matrix& SkinnedMeshRenderer::RootPlace() const { return (RootBone ? *RootBone : MyNode()).World(); }

Bounds SkinnedMeshRenderer::LocalBounds() const { return _bounds ? *_bounds : _mesh ? _mesh->Bounds() : Bounds(); }

Bounds SkinnedMeshRenderer::WorldBounds() const
{
    // Bounds that were set, or a mesh without bones, move as one box with the root bone, or with
    // the renderer's own node if there is none.
    if (_bounds || !_mesh || _bones.empty())
        return LocalBounds().Through(RootPlace());
    // Follows the pose: every bone carries the part of the mesh that hangs on it.
    if (_boneBoundsOf != _mesh.get() || _boneBoundsVersion != _mesh->Version())
        FindBoneBounds();
    constexpr float Far = 1e30f;
    Vec3 min{Far, Far, Far}, max{-Far, -Far, -Far};
    for (size_t i = 0; i < std::min(_bones.size(), _boneBounds.size()); i++) {
        const Node* bone = _boneBounds[i] ? _bones[i].Get() : nullptr;
        if (!bone)
            continue;
        const Matrix& m = bone->World();
        // Turns each box into an upright one around it. For a bone turned by 90 degrees about the
        // vertical, extents 1, 2, 3 become 3, 2, 1.
        const Vec3 at = m.Point(_boneBounds[i]->Center), &e = _boneBounds[i]->Extents;
        const auto reach = [&](float right, float up, float forward) {
            return std::abs(right) * e.X + std::abs(up) * e.Y + std::abs(forward) * e.Z;
        };
        const Vec3 half{reach(m.Right.X, m.Up.X, m.Forward.X), reach(m.Right.Y, m.Up.Y, m.Forward.Y),
                        reach(m.Right.Z, m.Up.Z, m.Forward.Z)};
        min = {std::min(min.X, at.X - half.X), std::min(min.Y, at.Y - half.Y), std::min(min.Z, at.Z - half.Z)};
        max = {std::max(max.X, at.X + half.X), std::max(max.Y, at.Y + half.Y), std::max(max.Z, at.Z + half.Z)};
    }
    // If no bone added a box, min is still above max, and the local bounds are used.
    return min.X <= max.X ? Bounds::Between(min, max) : LocalBounds().Through(RootPlace());
}

void SkinnedMeshRenderer::FindBoneBounds() const
{
    const MeshData& data = _mesh->Data();
    // Address and version are noted together, so another mesh and a changed one both lead to new
    // boxes.
    _boneBoundsOf = _mesh.get();
    _boneBoundsVersion = _mesh->Version();
    _boneBounds.assign(data.BindPoses.size(), {});
    for (size_t i = 0; i < data.Weights.size(); i++)
        for (int k = 0; k < 4; k++) {
            const size_t bone = data.Weights[i].Bones[k];
            // Slight weights would only widen the boxes. Of four weights that add up to 1 the
            // greatest is at least 0.25, so each such vertex still counts for a bone.
            if (data.Weights[i].Weights[k] <= 0.1f || bone >= _boneBounds.size())
                continue;
            const Vec3 point = data.BindPoses[bone].Point(data.Vertices[i]);
            _boneBounds[bone] ? _boneBounds[bone]->Include(point) : void(_boneBounds[bone] = Bounds{point, {}});
        }
}

BoneCrew* SkinnedMeshRenderer::Crew() const
{
    if (!_mesh)
        return nullptr;
    const bool sameMesh = _mesh->Version() == _hold.MeshVersion;
    // The quick way for most drawings: nothing has changed anywhere since the last answer.
    if (sameMesh && _hold.Changes == BoneCrew::Changes)
        return _hold.Skin == BoneCrew::NoSkin ? nullptr : _hold.Crew;
    const Node* const bone = _bones.empty() ? nullptr : _bones[0].Get();
    BoneCrew* const crew = bone ? dynamic_cast<BoneCrew*>(bone->Mover()) : nullptr;
    // When only the counter has moved and crew, version and mesh are the same, the skin and reach
    // found earlier stay valid.
    if (!crew || !sameMesh || crew != _hold.Crew || crew->Version() != _hold.Version) {
        _hold = {crew, 0, 0, _mesh->Version()};
        if (!crew)
            return nullptr;
        _hold.Skin = crew->SkinOf(*this);
        _hold.Version = crew->Version();
        const MeshData& data = _mesh->Data();
        // The reach is the greatest distance of a vertex from a joint that moves it, measured in
        // that bone's space.
        for (size_t i = 0; i < data.Weights.size(); i++)
            for (int k = 0; k < 4; k++)
                if (data.Weights[i].Weights[k] > 0)
                    _hold.Reach =
                        std::max(_hold.Reach, data.BindPoses[data.Weights[i].Bones[k]].Point(data.Vertices[i]).Length());
    }
    _hold.Changes = BoneCrew::Changes;
    return _hold.Skin == BoneCrew::NoSkin ? nullptr : _hold.Crew;
}

/// For bones that are moved one by one. They may have moved since the last drawing.
uint32_t SkinnedMeshRenderer::OwnRows() const
{
    const std::vector<Matrix>& binds = _mesh->Data().BindPoses;
    if (binds.empty())
        return Device::None;
    Device::CommandList& list = Device::Recorder::Get().List;
    const uint32_t first = list.AddBlock(binds.size() * 3);
    // The rows are relative to this node, because Draw passes its place along and the shader
    // applies it after them.
    const Matrix back = MyNode().World().Inverse();
    Vec4* row = &list.Uniforms[first];
    for (size_t i = 0; i < binds.size(); i++) {
        const Node* const bone = i < _bones.size() ? _bones[i].Get() : nullptr;
        // Read from the right: from the mesh into the bone's space, out into the world, and back
        // into this node's.
        const Matrix m = bone ? back * bone->World() * binds[i] : Matrix();
        *row++ = {m.Right.X, m.Up.X, m.Forward.X, m.Position.X};
        *row++ = {m.Right.Y, m.Up.Y, m.Forward.Y, m.Position.Y};
        *row++ = {m.Right.Z, m.Up.Z, m.Forward.Z, m.Position.Z};
    }
    return first;
}

void SkinnedMeshRenderer::Draw(DrawList& list) const
{
    if (!_mesh || !_mesh->SubmeshCount())
        return;
    // Has to come before _hold.Skin is read, since Crew brings it up to date.
    BoneCrew* const crew = Crew();
    const Matrix& place = (crew ? crew->Figure() : MyNode()).World();
    const uint32_t rows = crew ? crew->RowsOf(_hold.Skin) : OwnRows();

    const Engine::Mesh& mesh = Blended();
    const size_t last = mesh.SubmeshCount() - 1;
    // Materials beyond the last submesh draw that one again: three materials on two submeshes draw
    // 0, 1, 1. An empty slot draws nothing.
    for (size_t slot = 0; slot < Materials().size(); slot++)
        if (const Engine::Material* material = Materials()[slot].get())
            list.AddSkinned(mesh, std::min(slot, last), *material, place, rows);
}

}
