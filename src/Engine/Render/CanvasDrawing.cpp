/*
 * Keeps the quads of a canvas on the processor's side and records the commands that bring them to
 * the device and draw them. SetQuads and Edit only change the corners here and note what the
 * device lacks. Draw moves things on: it lets Send record those changes first, then adds a draw
 * for each range that fits the quads and each picture pass that the material has switched on. All
 * of it goes into the Recorder's list in that order, so the mesh is up to date when its draws run.
 */
#include "Engine/Render/CanvasDrawing.h"

#include "Base/Errors.h"
#include "Engine/Render/Device/Recorder.h"
#include "Engine/Render/Programs.h"
#include "Engine/Render/RenderScene.h"
#include "Engine/Render/RenderTexture.h"

namespace Zelk::Engine {

// The scene keeps a bare pointer, so the object has to stay where it was made; the deleted copy
// constructor sees to that.
CanvasDrawing::CanvasDrawing() { RenderScene::Get().Canvases.push_back(this); }
CanvasDrawing::~CanvasDrawing() { std::erase(RenderScene::Get().Canvases, this); }

const std::shared_ptr<Material>& CanvasDrawing::DefaultMaterial()
{
    static const auto& material = *new auto(std::make_shared<Engine::Material>(Shader::Find("ZELK/UI")));
    return material;
}

void CanvasDrawing::SetQuads(std::vector<CanvasVertex> corners)
{
    // Spans noted earlier may reach past the new corners, but _allChanged makes Send pass over
    // them and forget them.
    _corners = std::move(corners);
    _allChanged = true;
}

std::span<CanvasVertex> CanvasDrawing::Edit(size_t firstQuad, size_t count)
{
    constexpr size_t SmallGap = 256, MostSpans = 64;    // a few kilobytes more cost less than another upload
    const size_t first = firstQuad * 4, end = first + count * 4;
    if (end > _corners.size())
        throw Base::ArgumentOutOfRange("firstQuad");
    // Only the last span is compared. After 0 .. 40, editing quad 20 means corners 80 .. 84; 80
    // lies within 40 + 256, so one span 0 .. 84 remains. With 64 spans the last one grows however
    // far away the edit is.
    if (!_changed.empty()
        && (_changed.size() >= MostSpans || (first <= _changed.back().End + SmallGap && end + SmallGap >= _changed.back().First)))
        _changed.back() = {std::min(first, _changed.back().First), std::max(end, _changed.back().End)};
    else if (count > 0)
        _changed.push_back({first, end});
    return std::span(_corners).subspan(first, count * 4);
}

void CanvasDrawing::Send() const
{
    Device::Recorder& recorder = Device::Recorder::Get();
    // Renew stands first so that it is called even when everything has changed.
    if (_device.Renew() || _allChanged) {
        static constexpr uint32_t Corners[] = {0, 1, 2, 2, 3, 0};
        std::vector<uint32_t> indices(_corners.size() / 4 * 6);
        // The two triangles of a quad share a diagonal: index 7 is the second of quad 1, so 4 + 1
        // = 5.
        for (size_t i = 0; i < indices.size(); i++)
            indices[i] = uint32_t(i / 6 * 4) + Corners[i % 6];
        constexpr uint8_t Attributes = 1 << Device::Position | 1 << Device::Color | 1 << Device::Uv | 1 << Device::Uv2;
        recorder.Add(Device::MakeMesh{.Mesh = *_device,
                                      .Attributes = Attributes,
                                      .Changes = true,
                                      .ShortIndices = false,
                                      .Packed = true,
                                      .Vertices = recorder.List.Keep(_corners.data(), _corners.size() * sizeof(CanvasVertex)),
                                      .Indices = recorder.List.Keep(indices.data(), indices.size() * sizeof(uint32_t))});
    } else
        for (const Span& span : _changed)
            recorder.Add(
                Device::WriteMesh{*_device, uint32_t(span.First * sizeof(CanvasVertex)),
                                  recorder.List.Keep(&_corners[span.First], (span.End - span.First) * sizeof(CanvasVertex))});
    _allChanged = false;
    _changed.clear();
}

void CanvasDrawing::Draw(const Device::Instance& place) const
{
    if (_corners.empty())
        return;
    Send();
    Device::CommandList& list = Device::Recorder::Get().List;
    const auto instance = uint32_t(list.Instances.Take(1));
    list.Instances[instance] = place;
    static auto& own = *new PropertyBlock();
    for (const Range& range : Ranges) {
        // The subtraction can't wrap after the test of First, while First + Count could in 32
        // bits. Of 10 quads, First 8 with Count 4 is skipped, as 4 > 2.
        if (!range.Count || range.First > _corners.size() / 4 || range.Count > _corners.size() / 4 - range.First)
            continue;
        static const Property MainTexture("_MainTex");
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
        draw.FirstIndex = range.First * 6, draw.IndexCount = range.Count * 6;
        draw.FirstInstance = instance, draw.InstanceCount = 1;
        draw.Bones = Device::None;
        draw.Canvas = list.AddBlock(values);
        const PropertyBlock* over[] = {&own};
        for (size_t pass = 0; pass < shader.Passes().size(); pass++) {
            if (!shader.Passes()[pass].IsPicture || !material.PassOn(shader.Passes()[pass].Name))
                continue;
            Programs::Paint paint = Programs::Of(material, shader, pass, Programs::Canvas, over);
            // The stencil counts the masks around a pixel. An Add with Depth 0 raises 0 to 1, what
            // lies in it needs Depth 1, and so does the Remove that lowers 1 to 0 again.
            paint.State.Stencil = range.Mask == Mask::Add      ? Device::State::Add
                                  : range.Mask == Mask::Remove ? Device::State::Remove
                                  : range.Depth                ? Device::State::Inside
                                                               : Device::State::Ignore;
            paint.State.StencilDepth = range.Depth;
            if (OnTop)
                paint.State.Test = AlwaysPasses;
            if (range.Mask != Mask::None)
                paint.State.ColorWrite = false;
            Programs::Draw(paint, draw);
        }
    }
    own.Clear();    // it must keep no texture alive
}

}
