/*
 * Keeps a mesh's lists in memory and sends them only when a renderer asks for the handle. Edits
 * merely raise _version; Handle compares it with _sent, and Send then checks the lists,
 * interleaves them into one vertex buffer and joins the submeshes into one index buffer. Parts is
 * filled on the way, so it is valid only after Handle.
 */
#include "Engine/Render/Mesh.h"

#include "Base/Errors.h"
#include "Engine/Render/Device/Recorder.h"
#include "Engine/Render/ShaderPrelude.h"

#include <cstring>

namespace Zelk::Engine {

Mesh::Mesh(MeshData data, std::string name) : Name(std::move(name)), _data(std::move(data)) { Check(); }

std::shared_ptr<Mesh> Mesh::Copy() const
{
    auto copy = std::make_shared<Mesh>(_data, Name);
    if (_boundsSet)
        copy->SetBounds(_bounds);
    return copy;
}

void Mesh::Check() const
{
    const size_t count = _data.Vertices.size();
    const auto fits = [&](const auto& list) { return list.empty() || list.size() == count; };
    bool good = fits(_data.Normals) && fits(_data.Tangents) && fits(_data.Uv) && fits(_data.Uv2) && fits(_data.Colors)
                && fits(_data.Weights);
    for (const MeshData::BlendShape& shape : _data.BlendShapes)
        good = good && shape.Vertices.size() == count && fits(shape.Normals);
    if (!good)
        throw Base::ArgumentError("the mesh " + Name + " has lists of different lengths");
    for (const MeshData::Submesh& submesh : _data.Submeshes)
        for (const uint32_t index : submesh.Indices)
            if (index >= count)
                throw Base::ArgumentError("the mesh " + Name + " names a vertex that it doesn't have");
    for (const BoneWeights& weights : _data.Weights)
        for (const uint16_t bone : weights.Bones)
            if (bone >= ShaderPrelude::MostBones)
                throw Base::ArgumentError("the mesh " + Name + " has too many bones");
}

MeshData& Mesh::Edit()
{
    // The version rises before the caller has written anything, so a Handle in between would count
    // the old data as current. Computed bounds are forgotten here, those from SetBounds stay.
    _version++;
    _boundsKnown = _boundsSet;
    return _data;
}

void Mesh::Set(MeshData data)
{
    // Check reads _data, so the new lists go in first. If they are refused, data holds the old
    // ones and the catch puts them back, with version and bounds untouched.
    std::swap(_data, data);
    try {
        Check();
    } catch (...) {
        std::swap(_data, data);
        throw;
    }
    Edit();
}

const Bounds& Mesh::Bounds() const
{
    if (!_boundsKnown)
        _bounds = _data.ComputeBounds();
    _boundsKnown = true;
    return _bounds;
}

void Mesh::SetBounds(const Engine::Bounds& bounds)
{
    _bounds = bounds;
    _boundsKnown = _boundsSet = true;
    _version++;
}

uint32_t Mesh::Handle() const
{
    if (_device.Renew() || _sent != _version)
        Send();
    return *_device;
}

void Mesh::Send() const
{
    Check();    // it may have been edited
    const MeshData& d = _data;
    uint8_t attributes = 1 << Device::Position;
    size_t stride = sizeof(Vec3);
    // Each list that is present sets its bit and lengthens the vertex. The sizes planned here must
    // add up to what put copies below, or the writes would leave the buffer.
    const auto plan = [&](const auto& list, Device::Attribute attribute, size_t size) {
        if (!list.empty())
            attributes |= uint8_t(1 << attribute), stride += size;
    };
    plan(d.Normals, Device::Normal, sizeof(Vec3));
    plan(d.Tangents, Device::Tangent, sizeof(Vec4));
    plan(d.Colors, Device::Color, sizeof(Color));
    plan(d.Uv, Device::Uv, sizeof(Vec2));
    plan(d.Uv2, Device::Uv2, sizeof(Vec2));
    plan(d.Weights, Device::Bones, sizeof(BoneWeights::Bones));
    plan(d.Weights, Device::Weights, sizeof(BoneWeights::Weights));

    std::vector<std::byte> vertices(stride * d.Vertices.size());
    std::byte* at = vertices.data();
    const auto put = [&](const auto& list, size_t i) {
        if (list.empty())
            return;
        std::memcpy(at, &list[i], sizeof(list[i]));
        at += sizeof(list[i]);
    };
    for (size_t i = 0; i < d.Vertices.size(); i++) {
        put(d.Vertices, i);
        put(d.Normals, i);
        put(d.Tangents, i);
        put(d.Colors, i);
        put(d.Uv, i);
        put(d.Uv2, i);
        // One copy serves both planned attributes: 8 bytes of bones and 16 of weights fill
        // BoneWeights without a gap.
        put(d.Weights, i);    // bones, then weights
    }

    std::vector<uint32_t> indices;
    _parts.clear();
    for (const MeshData::Submesh& submesh : d.Submeshes) {
        _parts.push_back({uint32_t(indices.size()), uint32_t(submesh.Indices.size()), submesh.Lines});
        indices.insert(indices.end(), submesh.Indices.begin(), submesh.Indices.end());
    }
    const bool narrow = d.Vertices.size() <= UINT16_MAX;
    // With at most 65535 vertices the highest index is 65534 and fits 16 bits. Otherwise this
    // range is empty.
    const std::vector<uint16_t> half(indices.begin(), narrow ? indices.end() : indices.begin());

    Device::Recorder& recorder = Device::Recorder::Get();
    const Device::Data first = recorder.List.Keep(vertices.data(), vertices.size());
    const Device::Data second =
        narrow ? recorder.List.Keep(half.data(), half.size() * 2) : recorder.List.Keep(indices.data(), indices.size() * 4);
    // _sent is still the version sent before: 0 for the first sending, 1 when an unedited mesh was
    // sent. The third value is therefore true only once an edited state has been sent.
    recorder.Add(Device::MakeMesh{*_device, attributes, _sent > 1, narrow, false, first, second});
    _sent = _version;
}

}
