/*
 * Draws a text as flat quads in the world. The quads are kept and built again only when the
 * label's stamp differs from the edition of the glyph atlas. While they stay the same, draws are
 * counted, and after enough of them a mesh takes the place of the quads sent each time. Opacity is
 * applied on drawing, so fading rebuilds neither.
 */
#include "Engine/Ui/Text/WorldLabel.h"

#include "Engine/Core/Time.h"
#include "Engine/Render/DrawList.h"
#include "Engine/Render/Mesh.h"
#include "Engine/Ui/Text/TextQuads.h"

namespace Zelk::Engine::Ui {

namespace {

std::shared_ptr<Mesh> MeshOf(const Quads& quads)
{
    MeshData data;
    for (const Vertex& vertex : quads.Vertices()) {
        data.Vertices.push_back(vertex.Position);
        data.Colors.push_back(vertex.Color);
        data.Uv.push_back(vertex.Uv);
        data.Uv2.push_back(vertex.Uv2);
    }
    std::vector<uint32_t>& indices = data.Submeshes.emplace_back().Indices;
    // Two triangles for each four vertices, which share a diagonal: the second quad gives 4, 5, 6
    // and 4, 6, 7.
    for (uint32_t first = 0; first < data.Vertices.size(); first += 4)
        for (const uint32_t corner : {0, 1, 2, 0, 2, 3})
            indices.push_back(first + corner);
    return std::make_shared<Mesh>(std::move(data));
}

}

const std::shared_ptr<Material>& WorldLabel::DefaultMaterial()
{
    // The pointer lives on the heap and is never deleted, so the reference stays valid even while
    // statics are destroyed at exit.
    static const auto& material = *new auto(std::make_shared<Engine::Material>(Shader::Find("ZELK/Text")));
    return material;
}

WorldLabel::WorldLabel()
{
    SetMaterial(DefaultMaterial());
    CastShadows = Shadows::Off;
    _style.Size = 10;
    _style.Align = Align::Center;
}

void WorldLabel::SetColor(const Engine::Color& color)
{
    if (color == _color)
        return;
    _color = color;
    TextChanged();
}

void WorldLabel::SetRoom(const Vec2& room)
{
    if (room == _room)
        return;
    _room = room;
    TextChanged();
}

void WorldLabel::SetPivot(const Vec2& pivot)
{
    if (pivot == _pivot)
        return;
    _pivot = pivot;
    TextChanged();
}

Bounds WorldLabel::LocalBounds() const
{
    const Rect ink = Ink();
    return Bounds::Between({ink.X, ink.Y, 0}, {ink.Right(), ink.Top(), 0});
}

const Quads& WorldLabel::Drawn() const
{
    // Compares and stamps in one step. The stamp is taken before drawing, so if the edition
    // changes while the text is drawn, the next call builds the quads again.
    if (std::exchange(_drawn, GlyphAtlas::Edition) == GlyphAtlas::Edition)
        return _quads;
    const Rect area = TextArea();
    _quads.Clear();
    _unchanged = 0;
    // The mesh was made from the old quads and must go with them; the count starts over too.
    _steady = nullptr;
    DrawText(_quads, Layout(), _style, _effects, _color, {}, Time::Unscaled());
    for (Vertex& v : _quads.Vertices()) {
        // The text was drawn from a corner at 0, y up, so it hangs below the top of the area. With
        // X -2, top 1 and a unit of 0.1, the point (5, -10) lands on (-1.5, 0).
        v.Position = {area.X + v.Position.X * Unit(), area.Top() + v.Position.Y * Unit(), 0};
        // DrawText sets the text's own colour with an alpha of 1, so the alpha is applied here,
        // once, to tints and effects as well.
        v.Color.A *= _color.A;
    }
    return _quads;
}

int WorldLabel::VertexCount() const { return int(Drawn().Count()) * 4; }

void WorldLabel::Draw(DrawList& list) const
{
    // Only a hint: the pointer may be null, or be dropped by Drawn.
    __builtin_prefetch(_steady.get());    // needed last
    const Quads& quads = Drawn();
    const Engine::Material* const material = Materials().empty() ? nullptr : Materials()[0].get();
    if (!material || quads.Count() == 0 || Opacity <= 0)
        return;
    constexpr int steadyAfter = 30;
    // Counts draws, not frames: the 31st with the same quads makes the mesh, and then the counting
    // stops.
    if (!_steady && ++_unchanged > steadyAfter)
        _steady = MeshOf(quads);
    Matrix world = MyNode().World();
    if (OnWholePixels)
        world.Position = list.OnWholePixel(world.Position);
    if (_steady) {
        static const Property colorName("_Color");
        // Fades through the material's colour, which leaves the mesh untouched whatever the
        // opacity.
        if (Opacity < 1)
            _faded.SetColor(colorName, material->Color(colorName) * Engine::Color{1, 1, 1, Opacity});
        list.Add(*_steady, 0, *material, world, Opacity < 1 ? &_faded : nullptr);
    } else if (Opacity < 1)
        std::ranges::transform(quads.Vertices(), list.AddQuads(*material, quads.Count(), world).begin(), [this](Vertex v) {
            v.Color.A *= Opacity;
            return v;
        });
    else
        list.AddQuads(*material, quads.Vertices(), world);
}

}
