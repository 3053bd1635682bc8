#include "Engine/Render/SkinnedMeshRenderer.h"

#include "Base/Errors.h"
#include "Engine/Render/DrawList.h"

namespace Zelk::Engine {

void SkinnedMeshRenderer::SetMesh(std::shared_ptr<Engine::Mesh> mesh)
{
    _mesh = std::move(mesh);
    _weights.assign(_mesh ? _mesh->Data().BlendShapes.size() : 0, 0);
    _blended = nullptr;
}

int SkinnedMeshRenderer::BlendShape(std::string_view name) const
{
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
    if (BlendWeight(shape) == weight)
        return;
    _weights[shape] = weight;
    _blended = nullptr;
}

const Mesh& SkinnedMeshRenderer::Blended() const
{
    if (std::all_of(_weights.begin(), _weights.end(), [](float weight) { return weight == 0; }))
        return *_mesh;
    if (_blended)
        return *_blended;
    MeshData data = _mesh->Data();
    for (size_t shape = 0; shape < _weights.size() && shape < data.BlendShapes.size(); shape++) {
        const float share = _weights[shape] / 100;
        if (share == 0)
            continue;
        const MeshData::BlendShape& added = data.BlendShapes[shape];
        for (size_t i = 0; i < data.Vertices.size(); i++)
            data.Vertices[i] += added.Vertices[i] * share;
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
    if (_bounds || !_mesh || Bones.empty())
        return LocalBounds().Through(RootPlace());
    // Follows the pose: every bone carries the part of the mesh that hangs on it.
    if (_boneBoundsOf != _mesh.get() || _boneBoundsVersion != _mesh->Version())
        FindBoneBounds();
    std::optional<Bounds> all;
    for (size_t i = 0; i < std::min(Bones.size(), _boneBounds.size()); i++)
        if (_boneBounds[i] && Bones[i]) {
            const Bounds moved = _boneBounds[i]->Through(Bones[i]->World());
            all ? all->Include(moved) : void(all = moved);
        }
    return all ? *all : LocalBounds().Through(RootPlace());
}

void SkinnedMeshRenderer::FindBoneBounds() const
{
    const MeshData& data = _mesh->Data();
    _boneBoundsOf = _mesh.get();
    _boneBoundsVersion = _mesh->Version();
    _boneBounds.assign(data.BindPoses.size(), {});
    for (size_t i = 0; i < data.Weights.size(); i++)
        for (int k = 0; k < 4; k++) {
            const size_t bone = data.Weights[i].Bones[k];
            if (data.Weights[i].Weights[k] <= 0.1f || bone >= _boneBounds.size())
                continue;
            const Vec3 point = data.BindPoses[bone].Point(data.Vertices[i]);
            _boneBounds[bone] ? _boneBounds[bone]->Include(point) : void(_boneBounds[bone] = Bounds{point, {}});
        }
}

void SkinnedMeshRenderer::Draw(DrawList& list) const
{
    if (!_mesh || !_mesh->SubmeshCount())
        return;
    const std::vector<Matrix>& bindPoses = _mesh->Data().BindPoses;
    static auto& places = *new std::vector<Matrix>();
    places.clear();
    for (size_t i = 0; i < bindPoses.size(); i++)
        places.push_back(i < Bones.size() && Bones[i] ? Bones[i]->World() * bindPoses[i] : RootPlace());

    const Engine::Mesh& mesh = Blended();
    const size_t last = mesh.SubmeshCount() - 1;
    for (size_t slot = 0; slot < Materials().size(); slot++)
        if (const Engine::Material* material = Materials()[slot].get())
            places.empty() ? list.Add(mesh, std::min(slot, last), *material, RootPlace())
                           : list.AddSkinned(mesh, std::min(slot, last), *material, places);
}

}
