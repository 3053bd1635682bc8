/*
 * Gathers what one view is to draw, sorts it and issues it in few draws. Take sets the manner and,
 * except for shadows, the lights; items added afterwards take both over, so they must be set
 * before the Add calls. Put makes an item with its sort key, and Stand gives it an instance.
 * Vertices, indices and instances lie in the Recorder's command list, and items refer to them by
 * number. DrawOpaque and DrawTransparent sort, merge neighbours that look alike and let Record
 * choose the programs.
 */
#include "Engine/Render/DrawList.h"

#include "Engine/Core/Prefetch.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/CanvasDrawing.h"
#include "Engine/Render/Device/Recorder.h"
#include "Engine/Render/Light.h"
#include "Engine/Render/Programs.h"
#include "Engine/Render/Renderer.h"
#include "Engine/Render/View.h"

#include <array>
#include <bit>
#include <cstring>

namespace Zelk::Engine {

struct DrawList::Item {
    const Engine::Material* Material = nullptr;
    const PropertyBlock* Blocks[2] = {};           // the renderer's, then its own
    const CanvasDrawing* Canvas = nullptr;         // instead of all else
    Device::Handle Mesh = 0;                       // 0: the list's own vertices
    uint32_t Submesh = 0, First = 0, Count = 0;    // indices
    uint32_t FirstVertex = 0;                      // of the list's own
    uint32_t Bones = Device::None;
    uint32_t FirstJoined = 0, Joined = 0;    // what else is drawn there in the same way
    uint32_t Place = 0, Places = 1;          // of the list's instances; others may stand on the same
    bool Quads = false;                      // its own vertices, four each; their indices follow once the order is known
    bool Lines = false, Mirrored = false, TwoSided = false, Unshaded = false, OneLight = false;

    // Place and lights are left out, as each instance carries its own. Meshes with bones never
    // match, since a draw has a single Bones, nor do the list's own vertices, whose Mesh is 0.
    bool Alike(const Item& o) const    // drawn with it at once
    {
        return Mesh && Mesh == o.Mesh && First == o.First && Material == o.Material && Bones == Device::None
               && o.Bones == Device::None && Blocks[0] == o.Blocks[0] && Blocks[1] == o.Blocks[1] && Mirrored == o.Mirrored
               && TwoSided == o.TwoSided && Unshaded == o.Unshaded && OneLight == o.OneLight && !o.Canvas;
    }
    // Draw passes the first item of the run, never a canvas, so equal materials are not null.
    // Several passes rule merging out: the first pass of later quads would come before the second
    // pass of earlier ones.
    bool Continues(const Item& o) const    // it is drawn in one go with what comes before it
    {
        if (Material != o.Material)    // a canvas has none
            return false;
        const auto& shader = *Material->Shader();
        const bool isLit = Programs::IsLit(shader);
        return Quads && o.Quads && Blocks[0] == o.Blocks[0] && Blocks[1] == o.Blocks[1] && Mirrored == o.Mirrored
               && TwoSided == o.TwoSided && shader.Passes().size() == 1
               && (!isLit || (Unshaded == o.Unshaded && OneLight == o.OneLight)) && (Place == o.Place || StandsAs(o, isLit));
    }
    bool StandsAs(const Item& o, bool isLit) const
    {
        const auto& all = Device::Recorder::Get().List.Instances;
        const Device::Instance &a = all[Place], &b = all[o.Place];
        return std::ranges::equal(a.Rows, b.Rows) && (!isLit || std::ranges::equal(a.Lights, b.Lights));
    }
};

namespace {

// Moves a signed number into 0 to 2 * half - 1, so that it sorts as unsigned bits. With half 32,
// -40 becomes 0, 0 becomes 32 and 100 becomes 63.
uint64_t Clamped(int value, int half) { return uint64_t(std::clamp(value, -half, half - 1) + half); }

/// Transparent things sort by layer, order, queue, then from back to front.
uint64_t TransparentKey(int layer, int order, int queue, float distance)
{
    // Negated so that the farthest comes out smallest: distance 2 ends as 0x3FFFFFFF, distance 1
    // as 0x407FFFFF, and -1, behind an orthographic viewer, as 0xBF800000.
    const auto bits = std::bit_cast<uint32_t>(-distance);
    const uint64_t ordered = bits & 0x80000000 ? ~bits : bits | 0x80000000;    // sorts like the number
    // From the top: 6 bits of layer, 16 of order, 13 of queue, 28 of distance. The clamps keep a
    // field from running into the next. The four lowest distance bits are dropped, so nearly equal
    // distances tie and the order of adding decides.
    return Clamped(layer, 1 << 5) << 57 | Clamped(order, 1 << 15) << 41 | uint64_t(std::min(queue, 8191)) << 28 | ordered >> 4;
}

/// Names and numbers that nothing hides belong to the UI, wherever among the transparent things they are drawn.
bool IsInFront(const Material& material)
{
    static const Property test("_ZTest");
    return material.Float(test) == float(Compare::Always);
}

// Each of the three rows holds one coordinate of the three axes and of the position. The position
// is relative to the viewer, so an instance suits only views from that point.
void SetPlace(Device::Instance& instance, const Matrix& m, const Vec3& viewer)
{
    const Vec3 p = m.Position - viewer;
    float* const rows = instance.Rows;
    rows[0] = m.Right.X, rows[1] = m.Up.X, rows[2] = m.Forward.X, rows[3] = p.X;
    rows[4] = m.Right.Y, rows[5] = m.Up.Y, rows[6] = m.Forward.Y, rows[7] = p.Y;
    rows[8] = m.Right.Z, rows[9] = m.Up.Z, rows[10] = m.Forward.Z, rows[11] = p.Z;
}

/// Grass has thousands of them.
void SetPlaces(std::span<Device::Instance> instances, std::span<const Matrix> places, const Vec3& viewer,
               const uint8_t (&lights)[16])
{
    // The shuffles below rely on twelve floats without gaps, in the order Right, Up, Forward,
    // Position. The result has the same layout as SetPlace gives.
    static_assert(sizeof(Matrix) == 3 * sizeof(Four));
    const Four from{0, viewer.X, viewer.Y, viewer.Z};
    Device::Instance* instance = instances.data();
    for (const Matrix& place : places) {
        Four right, up, forward;    // and what fits in beside them: the axes and the position are three numbers each
        std::memcpy(&right, &place, sizeof(Four));
        std::memcpy(&up, reinterpret_cast<const Four*>(&place) + 1, sizeof(Four));
        std::memcpy(&forward, reinterpret_cast<const Four*>(&place) + 2, sizeof(Four));
        forward -= from;
        // Indices 0 to 3 pick from the first operand, 4 to 7 from the second. The first row takes
        // Right.X and Up.X from right, Forward.X from up and the position's X from forward.
        // Repeated indices fill lanes that the outer shuffle ignores.
        const Four rows[] = {__builtin_shufflevector(__builtin_shufflevector(right, up, 0, 3, 6, 6), forward, 0, 1, 2, 5),
                             __builtin_shufflevector(__builtin_shufflevector(right, up, 1, 4, 7, 7), forward, 0, 1, 2, 6),
                             __builtin_shufflevector(__builtin_shufflevector(right, up, 2, 5, 5, 5), forward, 0, 1, 4, 7)};
        std::memcpy(instance->Rows, rows, sizeof(rows));
        std::memcpy((instance++)->Lights, lights, sizeof(lights));
    }
}

}

DrawList::DrawList(const View& view) : _view(view) {}
DrawList::~DrawList() = default;

const Vec3& DrawList::Viewer() const { return _view.Position; }
const Vec3& DrawList::Right() const { return _view.Right; }
const Vec3& DrawList::Up() const { return _view.Up; }
const Vec3& DrawList::Forward() const { return _view.Forward; }
bool DrawList::ForShadows() const { return _view.ForShadows; }
float DrawList::Remoteness(const Vec3& place) const { return (place - _view.Eye).Length() * _view.Coarseness; }
bool DrawList::WithDetails() const { return _view.WithDetails; }
const Vec3& DrawList::Eye() const { return _view.Eye; }
bool DrawList::Sees(const Bounds& bounds) const { return _view.Sees(bounds); }

Vec3 DrawList::OnWholePixel(const Vec3& place) const
{
    const auto pixelOf = [this](const Vec3& p) {
        const Vec3 way = p - _view.Position;
        const Vec4 at = _view.Projection * Vec4{way.X, way.Y, way.Z, 1};
        return Vec2{(at.X / at.W + 1) / 2 * _view.Picture.X, (at.Y / at.W + 1) / 2 * _view.Picture.Y};
    };
    const Vec2 at = pixelOf(place);
    // How many pixels one unit to the right or up amounts to at this place. If it is 50 and the
    // place falls on 10.3, the step is -0.3 / 50 = -0.006 units.
    const float across = pixelOf(place + _view.Right).X - at.X, up = pixelOf(place + _view.Up).Y - at.Y;
    const Vec3 moved = place + _view.Right * ((std::round(at.X) - at.X) / across) + _view.Up * ((std::round(at.Y) - at.Y) / up);
    // W or the scale can be zero, and one infinite or undefined coordinate spoils the sum; then
    // the place stays as it is.
    return std::isfinite(moved.X + moved.Y + moved.Z) ? moved : place;
}

float DrawList::Distance(const Vec3& place) const
{
    // With parallel rays only the depth along the view counts, which is negative behind the
    // viewer.
    const Vec3 way = place - _view.Position;
    return _view.Orthographic ? Dot(way, _view.Forward) : way.Length();
}

DrawList::Manner DrawList::Manner::Of(const Renderer& renderer, const Bounds& bounds)
{
    return {.Center = bounds.Center,
            .Block = renderer.Block().Empty() ? nullptr : &renderer.Block(),
            .SortingLayer = renderer.SortingLayer,
            .SortingOrder = renderer.SortingOrder,
            .IsText = renderer.RendererKind() == Renderer::Kind::Text,
            .TwoSided = renderer.CastShadows == Renderer::Shadows::TwoSided};
}

void DrawList::Take(const Renderer& renderer, const Bounds& bounds, int layer)
{
    // The renderer's Draw calls back into the Add functions, which read what is set here. A shadow
    // view leaves _drawnIn alone, so a thing that merely casts a shadow is not marked as drawn.
    Use(Manner::Of(renderer, bounds));
    if (!_view.ForShadows) {
        renderer._drawnIn = Time::Frame();
        Light(bounds, layer, renderer.ReceiveShadows);
    }
    renderer.Draw(*this);
}

void DrawList::Light(const Bounds& bounds, int layer, bool receivesShadows)
{
    // A slot holds the lamp's number counted from 1, as 0 means empty, and the high bit says that
    // no shadow falls on the thing: the third lamp gives 3, or 0x83 without shadows.
    std::ranges::fill(_lights, uint8_t(0));
    size_t count = 0;
    for (size_t i = 0; i < _view.Lamps.size() && count < sizeof(_lights); i++) {
        const View::Lamp& lamp = _view.Lamps[i];
        if (!(lamp.Light->LayerMask >> layer & 1))
            continue;
        if (lamp.Range > 0 && SquaredDistance(bounds, lamp.Place + _view.Position) >= lamp.Range * lamp.Range)
            continue;
        // In plain light a lamp keeps its own slot, so the third goes to slot 2 even if the first
        // two miss; otherwise the hits are packed from slot 0.
        _lights[_view.PlainLight ? i : count++] = uint8_t((i + 1) | (receivesShadows ? 0 : 0x80));
    }
    if (!_view.PlainLight)
        return;
    _unshaded = SquaredDistance(bounds, _view.Position) > _view.Shadow.Reach * _view.Shadow.Reach;
    _oneLight = std::all_of(_lights + 1, _lights + ShaderPrelude::MostPlainLights, std::logical_not());
}

/// A shadow knows no transparency, and most materials cast the same.
const Material* DrawList::Drawn(const Material& material) const
{
    if (!_view.ForShadows)
        return &material;
    return material.Queue() <= LastOpaque ? Programs::CasterOf(material, _manner.Block) : nullptr;
}

std::shared_ptr<Material> DrawList::OverlayOf(const Material& material)
{
    const auto overlay = material.Copy();
    overlay->SetFloat("_ZTest", float(Compare::Always));
    overlay->SetQueue(FirstOverlay);
    return overlay;
}

DrawList::Item& DrawList::Put(const Material& material, const Matrix& world, const PropertyBlock* block)
{
    const int queue = material.Queue();
    // An opaque key has the queue from bit 51, 27 bits of the material's address from bit 24, and
    // below them zeros for Add to fill. Materials that share those address bits only merge less,
    // because Alike compares the pointers.
    uint64_t key;
    if (queue <= LastOpaque)    // by queue, material and mesh
        key = uint64_t(std::max(queue, 0)) << 51 | (std::bit_cast<uintptr_t>(&material) >> 4 & 0x7FFFFFF) << 24;
    else
        key = TransparentKey(_manner.SortingLayer, _manner.SortingOrder, queue, Distance(_manner.Center));
    const bool isOverlay = queue >= FirstOverlay || (_manner.IsText && IsInFront(material));
    (queue <= LastOpaque ? _opaque : _transparent).push_back({key, uint32_t(_items.size()), isOverlay});
    _sorted = false;

    Item& item = _items.emplace_back();
    item.Material = &material;
    // A plain caster goes without blocks, so things that differ only in these can share a draw.
    if (!Programs::IsPlainCaster(material)) {
        item.Blocks[0] = _manner.Block;
        item.Blocks[1] = block && !block->Empty() ? block : nullptr;
    }
    item.TwoSided = _manner.TwoSided;
    item.Unshaded = _unshaded, item.OneLight = _oneLight;
    Stand(item, world);
    return item;
}

/// Mostly where the last one stands: the parts of a figure do, and all particles.
void DrawList::Stand(Item& item, const Matrix& world)
{
    Device::RawList<Device::Instance>& all = Device::Recorder::Get().List.Instances;
    // The lights belong to the instance as well, so a change of either takes a new one. Sharing it
    // also lets Continues accept neighbouring quads by number alone, without comparing contents.
    if (_place == Device::None || !(world == _world) || !std::ranges::equal(_lights, all[_place].Lights)) {
        _world = world;
        _isMirrored = world.Determinant() < 0;
        _place = uint32_t(all.Take(1));
        SetPlace(all[_place], world, _view.Position);
        std::copy(std::begin(_lights), std::end(_lights), all[_place].Lights);
    }
    item.Place = _place;
    item.Mirrored = _isMirrored;
}

void DrawList::Add(const Mesh& mesh, size_t submesh, const Material& material, const Matrix& world, const PropertyBlock* block)
{
    AddSkinned(mesh, submesh, material, world, Device::None, block);
}

void DrawList::AddSkinned(const Mesh& mesh, size_t submesh, const Material& material, const Matrix& world, uint32_t bones,
                          const PropertyBlock* block)
{
    const Device::Handle handle = mesh.Handle();
    if (submesh >= mesh.Parts().size() || mesh.Parts()[submesh].Count == 0)
        return;
    const auto& [first, count, lines] = mesh.Parts()[submesh];
    const Part part{&material, block, world, handle, uint32_t(submesh), first, count, bones, lines};
    // Kept before this view has its say, and with the given material rather than its caster, as
    // another view may draw what this one drops.
    if (Kept)
        Kept->push_back(part);
    Add(part);
}

void DrawList::Add(const Part& part)
{
    const Material* const drawn = Drawn(*part.Material);
    if (!drawn || Join(part, *drawn))
        return;
    Item& item = Put(*drawn, part.World, part.Block);
    item.Mesh = part.Mesh;
    item.Submesh = part.Submesh;
    item.First = part.First, item.Count = part.Count;
    item.Bones = part.Bones;
    item.Lines = part.Lines;
    // Completes the key that Put has just pushed. Mesh 5, submesh 1, unshaded, gives 5 * 32 + 4 +
    // 2 = 166. Large numbers overlap or are cut off, which merely sorts worse, since Alike
    // compares the real values.
    if (drawn->Queue() <= LastOpaque)
        _opaque.back().Key |= (part.Mesh * 32 + part.Submesh * 4 + _unshaded * 2 + _oneLight) & 0xFFFFFF;
}

/// A dressed figure casts its shadow in one go.
bool DrawList::Join(const Part& part, const Material& drawn)
{
    if (!_view.ForShadows || part.Bones == Device::None || part.Lines || !Programs::IsPlainCaster(drawn))
        return false;
    // Parts join the last item alone, so the entries of one item lie side by side in _joined.
    // _world still is that item's place, and the joined parts use its instance. Three such parts
    // in a row make one item with Joined 2.
    Item* const before = _items.empty() ? nullptr : &_items.back();
    if (!before || before->Material != &drawn || before->Bones == Device::None || before->TwoSided != _manner.TwoSided
        || !(_world == part.World))
        return false;
    if (before->Joined++ == 0)
        before->FirstJoined = uint32_t(_joined.size());
    _joined.push_back({part.Mesh, part.First, part.Count, part.Bones});
    return true;
}

void DrawList::AddMany(const Mesh& mesh, size_t submesh, const Material& material, std::span<const Matrix> places,
                       const PropertyBlock* block)
{
    const size_t before = _items.size();
    if (!places.empty())
        Add(mesh, submesh, material, places[0], block);
    if (_items.size() == before || places.size() == 1)
        return;
    Device::RawList<Device::Instance>& all = Device::Recorder::Get().List.Instances;
    Item& item = _items.back();
    // An item's instances must be consecutive. If the first place reused instance 3 while the list
    // already has 10, it is copied to 10 and the others follow from 11.
    if (item.Place + 1 != all.size()) {    // the others follow the first
        const size_t first = all.Take(1);
        all[first] = all[item.Place];
        item.Place = uint32_t(first);
    }
    item.Places = uint32_t(places.size());
    // They all get the lights of the moment, and Mirrored as found for the first place, so one
    // call must not mix mirrored and unmirrored places.
    SetPlaces(all.From(all.Take(places.size() - 1)), places.subspan(1), _view.Position, _lights);
}

DrawList::Triangles DrawList::AddTriangles(const Material& material, size_t vertices, size_t indices, const Matrix& world,
                                           const PropertyBlock* block)
{
    Device::CommandList& list = Device::Recorder::Get().List;
    // Room is taken even if this view drops the material, so that the caller can fill what it gets
    // without asking.
    const size_t firstVertex = list.Vertices.Take(vertices), first = list.Indices.Take(indices);
    if (const Material* const drawn = indices ? Drawn(material) : nullptr) {
        Item& item = Put(*drawn, world, block);
        item.First = uint32_t(first), item.Count = uint32_t(indices);
        item.FirstVertex = uint32_t(firstVertex);
    }
    return {list.Vertices.From(firstVertex), list.Indices.From(first)};
}

std::span<Vertex> DrawList::AddQuads(const Material& material, size_t count, const Matrix& world, const PropertyBlock* block)
{
    Device::RawList<Vertex>& vertices = Device::Recorder::Get().List.Vertices;
    const size_t first = vertices.Take(count * 4);
    PutQuads(material, first, count, world, block);
    return vertices.From(first);
}

void DrawList::AddQuads(const Material& material, std::span<const Vertex> vertices, const Matrix& world)
{
    Device::RawList<Vertex>& all = Device::Recorder::Get().List.Vertices;
    const size_t first = all.Take(vertices.size());
    std::copy(vertices.begin(), vertices.end(), all.From(first).begin());
    PutQuads(material, first, vertices.size() / 4, world, nullptr);
}

void DrawList::PutQuads(const Material& material, size_t firstVertex, size_t count, const Matrix& world,
                        const PropertyBlock* block)
{
    const Material* const drawn = count ? Drawn(material) : nullptr;
    if (!drawn)
        return;
    Item& item = Put(*drawn, world, block);
    item.Quads = true;
    // Two triangles for each quad. First stays 0, because PutIndices makes the indices in drawing
    // order.
    item.Count = uint32_t(count * 6);
    item.FirstVertex = uint32_t(firstVertex);
}

/// Behind those of the quads before it. Returns where they begin.
uint32_t DrawList::PutIndices(const Item& quads)
{
    Device::RawList<uint32_t>& indices = Device::Recorder::Get().List.Indices;
    const size_t first = indices.Take(quads.Count);
    uint32_t* index = indices.From(first).data();
    // With FirstVertex 8 and Count 12 the corners are 8 and 12, and the indices 8 9 10, 8 10 11,
    // 12 13 14, 12 14 15. Calls in a row give one unbroken range, which Draw relies on to merge
    // quads.
    for (uint32_t corner = quads.FirstVertex, end = corner + quads.Count / 6 * 4; corner < end; corner += 4) {
        index[0] = index[3] = corner;
        index[1] = corner + 1;
        index[2] = index[4] = corner + 2;
        index[5] = corner + 3;
        index += 6;
    }
    return uint32_t(first);
}

void DrawList::Take(const CanvasDrawing& canvas)
{
    // A canvas that moves with the camera has its place relative to the viewer already, so nothing
    // is subtracted. For the key the viewer's position is added, which makes it a world position.
    const Vec3 origin = canvas.MovesWithCamera ? Vec3() : _view.Position;
    _transparent.push_back({TransparentKey(canvas.SortingLayer, canvas.SortingOrder, Material::Transparent,
                                           Distance(canvas.Place.Position - origin + _view.Position)),
                            uint32_t(_items.size()), true});
    _sorted = false;
    Item& item = _items.emplace_back();
    item.Canvas = &canvas;
    Device::RawList<Device::Instance>& all = Device::Recorder::Get().List.Instances;
    item.Place = uint32_t(all.Take(1));
    all[item.Place] = {};
    SetPlace(all[item.Place], canvas.Place, origin);
}

void DrawList::Sort()
{
    // Put and Take clear the flag, so drawing in two goes sorts once.
    if (std::exchange(_sorted, true))
        return;
    Sort(_opaque);
    Sort(_transparent);
}

void DrawList::Sort(Scratch<Order>& all)
{
    constexpr size_t Few = 100;
    // Ties go by item number, as std::sort does not keep equal ones in order. The rounds below
    // need no such rule, because orders are pushed with rising item numbers.
    if (all.size() < Few)
        return std::sort(all.begin(), all.end(),
                         [](const Order& a, const Order& b) { return a.Key != b.Key ? a.Key < b.Key : a.Item < b.Item; });
    // By eight bits at a time from the lowest, which keeps equal ones as they came. Digits that all share are skipped.
    constexpr int Bits = 8, Digits = 1 << Bits, Rounds = 64 / Bits;
    Scratch<Order> other;
    other.resize(all.size());
    uint32_t counts[Rounds][Digits] = {};
    for (const Order& order : all)
        for (int round = 0; round < Rounds; round++)
            counts[round][order.Key >> round * Bits & (Digits - 1)]++;
    for (int round = 0; round < Rounds; round++) {
        uint32_t(&starts)[Digits] = counts[round];
        const int shift = round * Bits;
        if (starts[all[0].Key >> shift & (Digits - 1)] == all.size())
            continue;
        uint32_t sum = 0;
        // Turns counts into starting positions: 2, 0, 3 become 0, 2, 2.
        for (uint32_t& start : starts)
            sum += std::exchange(start, sum);
        for (const Order& order : all)
            other[starts[order.Key >> shift & (Digits - 1)]++] = order;
        // Each round reads what the last one wrote, and the result ends up in all, however many
        // rounds were skipped.
        all.swap(other);
    }
}

void DrawList::DrawOpaque()
{
    Sort();
    Draw(_opaque);
}

void DrawList::DrawTransparent()
{
    Sort();
    Draw(_transparent);
}

void DrawList::DrawTransparent(bool overlays)
{
    Sort();
    Scratch<Order> wanted;
    // The copy keeps the sorted order.
    std::ranges::copy_if(_transparent, std::back_inserter(wanted), [=](const Order& each) { return each.IsOverlay == overlays; });
    Draw(wanted);
}

void DrawList::DrawWith(const Material& material, size_t submesh, size_t pass)
{
    if (pass >= material.PassCount())
        return;
    // Goes in the order of adding, without sorting or merging. The items' blocks still apply to
    // the given material. Items with the list's own vertices have Submesh 0 and go with the first
    // submesh.
    for (const Item& item : _items)
        if (item.Submesh == submesh && !item.Canvas)
            Programs::Draw(Programs::Of(material, *material.Shader(), pass, VariantOf(item), item.Blocks, {item.Mirrored, false}),
                           Command(item));
}

/// What a material has come to. Its neighbours mostly have the same, but particles of a dozen materials take turns.
struct DrawList::Brush {
    const Item* For = nullptr;
    uint32_t List = 0;
    Scratch<Programs::Paint> Paints;    // of its passes

    // Items with blocks never reuse paints, and paints hold for one recorded list only. Whether
    // there are bones matters, not which, as these come with each draw.
    bool Fits(const Item& item) const
    {
        return For && For->Material == item.Material && !item.Blocks[0] && !item.Blocks[1]
               && List == Device::Recorder::Get().ListNumber() && (For->Bones == Device::None) == (item.Bones == Device::None)
               && For->Mirrored == item.Mirrored && For->TwoSided == item.TwoSided && For->Unshaded == item.Unshaded
               && For->OneLight == item.OneLight;
    }
    // Four bits of the scattered address choose one of the 16 brushes in Draw. Materials that meet
    // on one only make it anew more often, as Fits compares the pointers.
    static size_t PlaceOf(const Item& item) { return (std::bit_cast<uintptr_t>(item.Material) >> 5) * 0x9E3779B9 >> 28 & 15; }
};

void DrawList::Draw(std::span<const Order> order)
{
    std::array<Brush, 16> brushes;
    for (size_t i = 0; i < order.size();) {
        constexpr size_t Ahead = 4;
        const Item &item = _items[order[i].Item], &later = _items[order[std::min(i + Ahead, order.size() - 1)].Item];
        Prefetch(&later, sizeof(Item));
        if (item.Canvas) {
            const Device::Instance place = Device::Recorder::Get().List.Instances[item.Place];    // more will join them
            item.Canvas->Draw(place);
            i++;
            continue;
        }
        Device::Draw draw = Command(item);
        const size_t first = i++;
        if (item.Quads)
            for (; i < order.size() && _items[order[i].Item].Continues(item); i++) {
                // Command has just put the indices of the first quads, so each further call
                // extends the same range: 2 and 3 quads make one draw of 12 + 18 = 30 indices.
                PutIndices(_items[order[i].Item]);
                draw.IndexCount += _items[order[i].Item].Count;
            }
        else {
            while (i < order.size() && item.Alike(_items[order[i].Item]))
                draw.InstanceCount += _items[order[i++].Item].Places;
            draw.FirstInstance = SideBySide(order.subspan(first, i - first), draw.InstanceCount);
        }
        Record(item, draw, brushes[Brush::PlaceOf(item)]);
    }
}

/// Where the instances of alike items begin. Grass stands in order as it was added, other things are put together.
uint32_t DrawList::SideBySide(std::span<const Order> alike, size_t count) const
{
    const uint32_t first = _items[alike[0].Item].Place;
    uint32_t next = first;
    // Instances 4, 5 and 6 are already a run, and 4 is returned. For 4 and 9, or 4 twice, the walk
    // stops short of the count and copies are made at the end.
    for (const Order& each : alike) {
        const Item& item = _items[each.Item];
        if (item.Place != next)
            break;
        next += item.Places;
    }
    if (next - first == count)
        return first;
    Device::RawList<Device::Instance>& all = Device::Recorder::Get().List.Instances;
    const size_t begin = all.Take(count);
    size_t at = begin;
    for (const Order& each : alike)
        for (uint32_t i = 0; i < _items[each.Item].Places; i++)
            all[at++] = all[_items[each.Item].Place + i];
    return uint32_t(begin);
}

Programs::Variant DrawList::VariantOf(const Item& item) const
{
    const int shadows = _view.Shadow.Strength <= 0 || item.Unshaded ? 0
                        : _view.Shadow.Soft                         ? Programs::SoftShadows
                                                                    : Programs::HardShadows;
    return Programs::Variant((item.Bones == Device::None ? Programs::Plain : Programs::Skinned) | shadows
                             | (_view.Shadow.Cascades > 1 ? Programs::SplitShadows : 0)
                             | (_view.PlainLight ? Programs::PlainLight : 0) | (item.OneLight ? Programs::OneLight : 0));
}

/// Once for each item: the indices of its triangles, which count from its own first vertex, are shifted where they lie.
Device::Draw DrawList::Command(const Item& item) const
{
    Device::CommandList& list = Device::Recorder::Get().List;
    // A caller's 0, 1, 2 become 100, 101, 102 if its vertices begin at 100. Quads get theirs
    // below, already shifted.
    if (!item.Mesh && !item.Quads)
        for (uint32_t i = 0; i < item.Count; i++)
            list.Indices[item.First + i] += item.FirstVertex;
    Device::Draw draw{};
    draw.Mesh = item.Mesh;
    draw.FirstIndex = item.Quads ? PutIndices(item) : item.First, draw.IndexCount = item.Count;
    draw.FirstInstance = item.Place, draw.InstanceCount = item.Places;
    draw.Bones = item.Bones;
    draw.Canvas = Device::None;
    draw.Lines = item.Lines;
    return draw;
}

void DrawList::Record(const Item& item, const Device::Draw& draw, Brush& brush) const
{
    if (!brush.Fits(item)) {
        const Material& material = *item.Material;
        const Shader& shader = *material.Shader();
        const Programs::Turned turned{item.Mirrored, _view.ForShadows && item.TwoSided};
        // With blocks the paints serve this item alone: a null For fits nobody.
        brush.For = item.Blocks[0] || item.Blocks[1] ? nullptr : &item;
        brush.Paints.clear();
        if (_view.ForShadows) {
            // Negative when the shader has no such pass; then the first pass of the common caster
            // is used.
            const int own = shader.PassNamed("ShadowCaster");
            brush.Paints.push_back(Programs::Of(material, own < 0 ? *Programs::Caster() : shader, size_t(std::max(own, 0)),
                                                VariantOf(item), item.Blocks, turned));
        } else
            for (size_t pass = 0; pass < shader.Passes().size(); pass++)
                if (shader.Passes()[pass].IsPicture && material.PassOn(shader.Passes()[pass].Name))
                    brush.Paints.push_back(Programs::Of(material, shader, pass, VariantOf(item), item.Blocks, turned));
        brush.List = Device::Recorder::Get().ListNumber();
    }
    for (const Programs::Paint& paint : brush.Paints) {
        Programs::Draw(paint, draw);
        // These share paint and instance with the item and differ in mesh, indices and bones.
        // Outside shadow views Joined is 0 and the loop does nothing.
        for (const Joined& each : std::span(_joined).subspan(item.FirstJoined, item.Joined)) {
            Device::Draw other = draw;
            other.Mesh = each.Mesh, other.FirstIndex = each.First, other.IndexCount = each.Count, other.Bones = each.Bones;
            Programs::Draw(paint, other);
        }
    }
}

}
