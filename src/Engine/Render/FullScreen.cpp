/*
 * Covers whatever target is in force with one oversized triangle, drawn with a pass of a material.
 * Copy is the same draw with a built-in shader that only samples the source. Neither picks a
 * target, so that must be recorded before.
 */
#include "Engine/Render/FullScreen.h"

#include "Engine/Render/Device/Recorder.h"
#include "Engine/Render/Mesh.h"
#include "Engine/Render/Programs.h"

namespace Zelk::Engine::FullScreen {

namespace {

constexpr std::string_view CopyText = R"(shader "Copy"
texture _BlitTexture black
pass Forward
test Always
write Off
cull Off
common
varying vec2 uv;
vertex
void main()
{
    uv = screenUv();
    gl_Position = screenPosition();
}
fragment
void main() { color = texture(_BlitTexture, uv); }
)";

MeshData TriangleData()
{
    MeshData data;
    // The long edge from (-1, 3) to (3, -1) runs through (1, 1), so the square from -1 to 1 lies
    // wholly inside.
    data.Vertices = {{-1, -1, 0}, {-1, 3, 0}, {3, -1, 0}};
    data.Submeshes = {{{0, 1, 2}}};
    return data;
}

const Mesh& Triangle()
{
    static const auto& mesh = *new Mesh(TriangleData(), "Screen");
    return mesh;
}

}

void Draw(const Texture* source, const Material& material, size_t pass)
{
    if (pass >= material.PassCount())
        return;
    static const Property BlitTexture("_BlitTexture");
    static auto& block = *new PropertyBlock();    // the source is held by the caller
    // Aliasing an empty shared_ptr gives a pointer that owns nothing. The static block still holds
    // it after the return, until the next Draw replaces it.
    block.SetTexture(BlitTexture, std::shared_ptr<Texture>(std::shared_ptr<Texture>(), const_cast<Texture*>(source)));
    Device::CommandList& list = Device::Recorder::Get().List;
    Device::Draw draw{};
    draw.Mesh = Triangle().Handle();
    draw.IndexCount = 3;
    draw.FirstInstance = uint32_t(list.Instances.Take(1)), draw.InstanceCount = 1;
    draw.Bones = draw.Canvas = Device::None;
    list.Instances[draw.FirstInstance] = {};
    const PropertyBlock* over[] = {&block};
    Programs::Draw(Programs::Of(material, *material.Shader(), pass, Programs::Plain, over), draw);
}

void Copy(const Texture& source)
{
    static const auto& material = *new Material(Shader::Parse(CopyText, "engine"));
    Draw(&source, material);
}

}
