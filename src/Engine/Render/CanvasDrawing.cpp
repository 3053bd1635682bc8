#include "Engine/Render/CanvasDrawing.h"

#include "Base/Errors.h"
#include "Engine/Render/Device/Recorder.h"
#include "Engine/Render/Programs.h"
#include "Engine/Render/RenderScene.h"
#include "Engine/Render/RenderTexture.h"

namespace Zelk::Engine {

CanvasDrawing::CanvasDrawing() { RenderScene::Get().Canvases.push_back(this); }
CanvasDrawing::~CanvasDrawing() { std::erase(RenderScene::Get().Canvases, this); }

const std::shared_ptr<Material>& CanvasDrawing::DefaultMaterial()
{
    static const auto& material = *new auto(std::make_shared<Engine::Material>(Shader::Find("ZELK/UI")));
    return material;
}

void CanvasDrawing::SetTriangles(std::vector<Vertex> vertices, std::vector<uint32_t> indices)
{
    _vertices = std::move(vertices);
    _indices = std::move(indices);
    _allChanged = true;
}

void CanvasDrawing::SetVertices(size_t first, std::span<const Vertex> vertices)
{
    if (first > _vertices.size() || vertices.size() > _vertices.size() - first)
        throw Base::ArgumentOutOfRange("first");
    if (vertices.empty())
        return;
    std::copy(vertices.begin(), vertices.end(), _vertices.begin() + ptrdiff_t(first));
    _firstChanged = std::min(_firstChanged, first);
    _endChanged = std::max(_endChanged, first + vertices.size());
}

void CanvasDrawing::Send() const
{
    Device::Recorder& recorder = Device::Recorder::Get();
    constexpr uint8_t Attributes = 1 << Device::Position | 1 << Device::Color | 1 << Device::Uv | 1 << Device::Uv2;
    if (_device.Renew() || _allChanged)
        recorder.Add(Device::MakeMesh{*_device, Attributes, true, false,
                                      recorder.List.Keep(_vertices.data(), _vertices.size() * sizeof(Vertex)),
                                      recorder.List.Keep(_indices.data(), _indices.size() * sizeof(uint32_t))});
    else if (_firstChanged < _endChanged)
        recorder.Add(
            Device::WriteMesh{*_device, uint32_t(_firstChanged * sizeof(Vertex)),
                              recorder.List.Keep(&_vertices[_firstChanged], (_endChanged - _firstChanged) * sizeof(Vertex))});
    _allChanged = false;
    _firstChanged = SIZE_MAX, _endChanged = 0;
}

void CanvasDrawing::Draw(const Device::Instance& place) const
{
    if (_indices.empty())
        return;
    Send();
    Device::CommandList& list = Device::Recorder::Get().List;
    const auto instance = uint32_t(list.Instances.size());
    list.Instances.push_back(place);
    for (const Range& range : Ranges) {
        if (!range.Count || range.First > _indices.size() || range.Count > _indices.size() - range.First)
            continue;
        static const Property MainTexture("_MainTex");
        PropertyBlock own;
        if (range.Texture)
            own.SetTexture(MainTexture, range.Texture);
        const Engine::Material& material = range.Material ? *range.Material : *DefaultMaterial();
        const Shader& shader = *material.Shader();

        constexpr float Far = 1e9f;
        const Rect clip = range.Clip.value_or(Rect{-Far, -Far, 2 * Far, 2 * Far});
        const bool multiplied = dynamic_cast<const RenderTexture*>(range.Texture.get());
        const Vec4 values[] = {{clip.X, clip.Y, clip.Right(), clip.Top()},
                               {range.Softness.X, range.Softness.Y, float(multiplied), float(range.Mask != Mask::None)}};

        Device::Draw draw{};
        draw.Mesh = *_device;
        draw.FirstIndex = range.First, draw.IndexCount = range.Count;
        draw.FirstInstance = instance, draw.InstanceCount = 1;
        draw.Bones = Device::None;
        draw.Canvas = list.AddBlock(values);
        const PropertyBlock* over[] = {&own};
        for (size_t pass = 0; pass < shader.Passes().size(); pass++) {
            if (!shader.Passes()[pass].IsPicture || !material.PassOn(shader.Passes()[pass].Name))
                continue;
            Programs::Paint paint = Programs::Of(material, shader, pass, Programs::Canvas, over);
            paint.State.Stencil = range.Mask == Mask::Add      ? Device::State::Add
                                  : range.Mask == Mask::Remove ? Device::State::Remove
                                  : range.Depth                ? Device::State::Inside
                                                               : Device::State::Ignore;
            paint.State.StencilDepth = range.Depth;
            if (range.Mask != Mask::None)
                paint.State.ColorWrite = false;
            Programs::Draw(paint, draw);
        }
    }
}

}
