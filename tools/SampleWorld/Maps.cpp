/*
 * Turns each land plan and its client map into what the game loads for one map: terrain, walk
 * cells, sky, radar picture, scene text, camera boxes and bridge decks. WriteMaps collects the
 * plans, merges each with the one it is like, and hands it to a MapScene, whose Write makes the
 * files. Scene gathers the text from the map's units and the plan's own things, and on the way
 * fills the buffers for the camera and the decks. Those buffers and the running number are shared
 * by its methods, so a MapScene is good for one Write. Random choices are seeded from places,
 * names and sizes, which keeps the output the same from run to run.
 */
#include "Maps.h"

#include "Base/Compression.h"
#include "Base/Files.h"
#include "Base/Format.h"
#include "Base/TextTable.h"
#include "Engine/Assets/ReadFields.h"
#include "Engine/Assets/WriteFields.h"
#include "Engine/Terrain/TerrainFile.h"
#include "Game/Map/ZelkMapObject.h"
#include "Game/Map/ZelkWalkGrid.h"
#include "Ground.h"
#include "MapPictures.h"
#include "Paint.h"
#include "TestData/ByteWriter.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>

namespace SampleWorld {

using namespace Zelk;
using Base::Format;
using Engine::FieldText;
using GameData::Maps::MapCell;
using GameData::Maps::MoveMode;
using Map::ZelkMapObjectKind;
using Map::ZelkWalkGrid;

namespace {

/// How wide a picture of the ground lies, and how much it shines.
struct Stuff {
    float TileSize, Smoothness;
};
// LayersOf looks names up with at(), so a plan with a layer that is not listed here ends in an
// exception.
const std::map<std::string, Stuff> Stuffs{{"cimen_Cao01", {5.5f, 0}}, {"toprak_yol", {5, 0}}, {"tas_doseme", {4.5f, 0.15f}},
                                          {"kaya", {8, 0}},           {"kar", {7, 0.25f}},    {"kum_Cao03", {6, 0}}};

// Keeps the order of the plan's layers. Doubled braces in the format stand for single ones in the
// text, which goes into the terrain file.
std::string LayersOf(const LandPlan& plan)
{
    std::string text = "[\n";
    for (const std::string& name : plan.Layers)
        text += Format("    {{ name {0}, diffuse \"World/Ground/{0}#tiled\", tileSize {1}, smoothness {2} }}\n", name,
                       FieldText(Stuffs.at(name).TileSize), FieldText(Stuffs.at(name).Smoothness));
    return text + "]";
}

/// What stands for the actors of the sample client's maps. One of several is chosen by place.
struct Look {
    // A name that is listed twice is chosen more often: Plants/Agac1 holds two of the five places
    // for Tree.
    std::vector<std::string> Models;
    ZelkMapObjectKind Kind;
    // Subtracted from the unit's height, so a value below zero lifts the model.
    float Sink;    // into the ground
};
constexpr uint32_t Tree = 9001, House = 9101, Bridge = 9104;
// Units whose actor id is not in here leave nothing in the scene, though they still use up an
// index.
const std::map<uint32_t, Look> Looks{
    {Tree, {{"Plants/Agac1", "Plants/Kiraz1", "Plants/Agac2", "Plants/Agac1", "Plants/Kiraz2"}, ZelkMapObjectKind::Tree, 0.1f}},
    {9002, {{"Plants/Cam1", "Plants/Cam2"}, ZelkMapObjectKind::Tree, 0.1f}},
    {9003, {{"Plants/Kaya1", "Plants/Kaya2"}, ZelkMapObjectKind::Other, 0.2f}},
    {House, {{"Buildings/Ev1", "Buildings/Dukkan", "Buildings/Ev2", "Buildings/Han"}, ZelkMapObjectKind::Building, 0}},
    {9102, {{"Things/Kuyu"}, ZelkMapObjectKind::Building, 0}},
    {9103, {{"Buildings/Sur"}, ZelkMapObjectKind::Building, 0}},
    {9105, {{"Buildings/Pagoda"}, ZelkMapObjectKind::Building, 0}},
    {9106, {{"Buildings/Cardak"}, ZelkMapObjectKind::Building, 0}},
    {9107, {{"Buildings/Harabe"}, ZelkMapObjectKind::Building, -0.3f}},    // on slopes its floor would be buried
    {Bridge, {{"Things/Kopru"}, ZelkMapObjectKind::Building, 0}},
};

// Holds the plan and the models by reference, so both have to outlive it. The buffers only grow: a
// second Write would add every box and deck cell again.
class MapScene {
public:
    MapScene(std::string name, const LandPlan& plan, const std::filesystem::path& client, const std::filesystem::path& out,
             const std::vector<Model>& models)
        : _name(std::move(name)),
          _map(GameMap::Load(client / "map" / (_name + ".map"))),
          _plan(plan),
          _ground(_map, plan),
          _out(out),
          _models(models)
    {}

    void Write()
    {
        Base::Files::Write(_out / "World/Maps" / (_name + ".terrain"),
                           Engine::TerrainFile::Write(*_ground.Terrain(), LayersOf(_plan)));
        Base::Files::Write(_out / "World/Maps" / (_name + "_hucre.bytes"), WalkCells());
        Base::Files::Write(_out / "World/Maps" / (_name + ".material"), Sky());
        Base::Files::Write(_out / "ZelkUI/Radar" / (_name + ".jpg"), MapPicture(_ground).Picture().Jpeg(88));
        // Has to run before the camera and deck files are written, because building the text is
        // what fills _boxes and _deck and counts their entries.
        const std::string text = Scene();
        Base::Files::Write(_out / "Scenes" / (_name + ".scene"), text);
        // The count stands before the records, which is why they are collected in a buffer first.
        Base::Files::Write(_out / "KameraKutu" / (_name + ".bytes"),
                           TestData::ByteWriter().Raw("PKK1").I32(_boxCount).Raw(_boxes.Bytes).Bytes);
        // Only bridges add deck cells, so a map without one gets no such file.
        if (_deckCells)
            Base::Files::Write(
                _out / "WalkSurface" / (_name + ".bytes"),
                TestData::ByteWriter().Raw("PWS2").I32(_map.Width()).I32(_deckCells).Raw(Base::Gzip(_deck.Bytes)).Bytes);
    }

    int32_t Width() const { return _map.Width(); }

private:
    // One byte for each cell, row by row with x running fastest: the cell at x, z is byte z *
    // width + x.
    std::string WalkCells() const
    {
        std::string cells;
        for (int32_t z = 0; z < _map.Width(); z++)
            for (int32_t x = 0; x < _map.Width(); x++) {
                const MapCell cell = _map.GetCell(x, z);
                const Vec2 middle{float(x) + 0.5f, float(z) + 0.5f};
                const Lake* const lake = LakeAt(middle);    // boats go nowhere else, and nothing grows where they do
                int flags = 0;
                // A way may graze the cell of a tree, which nobody enters: only ground for walkers alone ends a ride.
                const bool canRide = cell.CanPass(MoveMode::Ride) || !cell.CanPass(MoveMode::Walk);
                // A cell closed to walkers and riders alike thus carries Ride without Walk, while
                // one for walkers alone lacks Ride. Sail needs more than a place between the
                // corners of a lake: the ground at the cell's middle must lie below the surface.
                const std::pair<bool, int> all[] = {{cell.CanPass(MoveMode::Walk), ZelkWalkGrid::Walk},
                                                    {canRide, ZelkWalkGrid::Ride},
                                                    {cell.CanPass(MoveMode::Wheels), ZelkWalkGrid::Wheels},
                                                    {lake && _ground.Height(middle) < lake->Surface, ZelkWalkGrid::Sail},
                                                    {cell.CanPlacePlayer(), ZelkWalkGrid::PlacePlayer},
                                                    {cell.IsPath(), ZelkWalkGrid::IsPath},
                                                    {(cell.Flag() & MapCell::WaterLayer) != 0, ZelkWalkGrid::WaterLayer}};
                for (const auto& [is, flag] : all)
                    flags |= is ? flag : 0;
                // Each cell keeps only the low eight bits, so all flags have to fit into one byte.
                cells += char(flags);
            }
        return cells;
    }

    // The lower part of the sky is the fog mixed with 0.6 of the ground colour. The mountains are
    // the fog darkened, red the most, so that they look blue and far.
    std::string Sky() const
    {
        const LandAir& air = _plan.Air;
        return Format(
            "shader \"ZELK/Gokyuzu\"\nvalues {{ _UstRenk {0}, _UfukRenk {1}, _YerRenk {2}, _GunesRenk {3}, _BulutKapsam {4}, "
            "_DagRenk {5}, _Gece {6}, _BulutDoku \"World/Sky/bulut#tiled\", _BulutDokuVar 1 }}\n",
            FieldText(air.Top), FieldText(air.Fog), FieldText(Lerp(air.Fog, air.Ground, 0.6f)), FieldText(air.SunColor),
            FieldText(air.Clouds), FieldText(Color{air.Fog.R * 0.47f, air.Fog.G * 0.55f, air.Fog.B * 0.6f, 1}),
            air.Night ? 1 : 0);
    }

    // Builds the whole scene as text, and is not const because the units and things add boxes,
    // deck cells and numbers as they are written.
    std::string Scene()
    {
        const LandAir& air = _plan.Air;
        const auto text = [](const auto& value) { return FieldText(value); };
        std::string scene =
            Format(R"(environment {{
    ambientSky {0}, ambientEquator {1}, ambientGround {2}
    fog Linear, fogColor {3}, fogStart {4}, fogEnd {5}
    sky "World/Maps/{6}", sun "/Gunes"
}}
)",
                   text(air.Sky), text(air.Middle), text(air.Ground), text(air.Fog), text(air.FogStart), text(air.FogEnd), _name);
        scene += Format("node Gunes {{ rotation {0}, Light {{ color {1}, intensity {2}, shadows Soft }} }}\n", text(air.Sun),
                        text(air.SunColor), text(air.SunLight));
        // Gives the altitude range in ZelkMapInfo, taken from the vertices of the map rather than
        // from its units.
        const auto [low, high] = std::minmax_element(_heights().begin(), _heights().end());
        scene += Format(R"(node Harita {{
    Terrain {{ data "World/Maps/{0}" }}
    TerrainCollider {{ data "World/Maps/{0}" }}
    ZelkWalkGrid {{ width {1}, walkBytes "World/Maps/{0}_hucre" }}
    ZelkMapInfo {{ mapName {0}, width {1}, minAltitude {2}, maxAltitude {3}, spawn {4}, sceneIds {5}, sourceDir map }}
}}
)",
                        _name, _map.Width(), text(*low), text(*high), text(On(_plan.Spawn)), text(_plan.Scenes));
        scene += Format("node Spawn01 {{ position {0} }}\n", text(On(_plan.Spawn)));

        std::string buildings, rest, yards, effects;
        std::vector<std::string> ambient;
        int32_t index = 0;
        // The index counts every unit, even one that yields no text, so it stays the unit's
        // position in the map's list. Life gets it already counted on: 1 for the first unit.
        for (const auto& unit : _map.Units()) {
            (IsBuilding(unit) ? buildings : rest) += Unit(unit, index++);
            if (unit.ActorId == House)
                yards += Yard(unit);
            effects += Life(unit, index, ambient);
        }
        scene += "node Buildings {\n" + buildings + "}\nnode Doga {\n" + rest + Strewn() + Roadsides() + Grain() + "}\n";
        scene += "node Esyalar {\n" + Things() + Lanterns() + Fences() + yards + "}\n";
        // Lists the effect nodes by name, so these names have to match the ones that Life gave
        // them.
        effects += Format("    ZelkFxAmbient {{ mobileProfile false, effects [{0}] }}\n", Zelk::Base::Join(ambient, ", "));
        scene += "node Water {\n" + Waters() + "}\nnode Effects {\n" + effects + "}\nnode AmbientNPC\n";
        return scene;
    }

    // Filled at the first call and then kept, so the begin and the end that Scene asks for belong
    // to the same vector. A map has one more vertex than cells each way, hence the inclusive
    // limits.
    const std::vector<float>& _heights()
    {
        if (_allHeights.empty())
            for (int32_t z = 0; z <= _map.Width(); z++)
                for (int32_t x = 0; x <= _map.Width(); x++)
                    _allHeights.push_back(_map.GetVertexHeight(x, z));
        return _allHeights;
    }
    // A Vec2 lies flat on the map: its Y becomes the Z of the scene, and the height comes from the
    // ground.
    Vec3 On(Vec2 at, float above = 0) const { return {at.X, _ground.Height(at) + above, at.Y}; }
    // Goes by the corners of the lakes alone, not by depth. Where lakes overlap the first one
    // counts, and outside of all of them the height is that of the ground.
    Vec3 OnWater(Vec2 at, float above) const
    {
        for (const Lake& lake : _ground.Lakes)
            if (at.X > lake.From.X && at.X < lake.To.X && at.Y > lake.From.Y && at.Y < lake.To.Y)
                return {at.X, lake.Surface + above, at.Y};
        return On(at, above);
    }

    // Null for an actor that has no look here; callers have to check.
    const Look* LookOf(const GameData::Maps::SceneObjectRecord& unit) const
    {
        const auto look = Looks.find(unit.ActorId);
        return look == Looks.end() ? nullptr : &look->second;
    }
    // A list in the plan replaces the common one as a whole and must not be empty, since Unit
    // takes a remainder by its size. Without such a list the actor has to be in Looks, or at()
    // throws.
    const std::vector<std::string>& ModelsOf(uint32_t actor) const
    {
        const auto* own = _plan.Looks.Find(int32_t(actor));
        return own ? *own : Looks.at(actor).Models;
    }
    bool IsBuilding(const GameData::Maps::SceneObjectRecord& unit) const
    {
        const Look* look = LookOf(unit);
        return look && look->Kind == ZelkMapObjectKind::Building;
    }

    std::string Unit(const GameData::Maps::SceneObjectRecord& unit, int32_t index)
    {
        const Look* look = LookOf(unit);
        if (!look)
            return "";
        Vec3 at{unit.Root.M41, unit.Root.M42 - look->Sink, unit.Root.M43};
        // A bridge takes its height from the shores instead of the map. The call also records the
        // deck, so it must happen once for each bridge.
        if (unit.ActorId == Bridge)
            at.Y = SpanWater({at.X, at.Z}, unit.Dir != 0);
        const std::vector<std::string>& models = ModelsOf(unit.ActorId);
        // The place decides, so a unit keeps its model when others come or go. A noise of 0.5
        // gives 4986, whose remainder by 5 is 1: for a tree from the common list that is
        // Plants/Kiraz1.
        const std::string& model = models[size_t(Noise(at.X * 1.7f, at.Z * 1.3f, 4096, 5) * 9973) % models.size()];
        // The map keeps radians, the scene takes degrees.
        const float yaw = unit.Dir * 180 / std::numbers::pi_v<float>;
        if (unit.ActorId != Bridge)    // in nobody's way
            AddBox(model, Placed(at, yaw, unit.Scaling), index, look->Kind);
        return Place(model, index, at, yaw, unit.Scaling.X,
                     Format("ZelkMapObject {{ index {0}, crid {1}, actorId {2}, kind {3}, model {4} }}", index, unit.Crid,
                            unit.ActorId, FieldText(look->Kind), Name(model)));
    }

    /// What stands on a house's porch and before it.
    std::string Yard(const GameData::Maps::SceneObjectRecord& unit)
    {
        // Right, Up and Forward are metres from the house's root, turned along with it. Chance is
        // the share of houses that get the thing.
        const struct {
            const char* Model;
            float Right, Up, Forward, Yaw, Scale, Chance;
        } things[] = {
            {"Things/Kupler", -1.95f, 0.5f, 2.15f, 30, 0.8f, 0.6f}, {"Things/Sira", 1.75f, 0.5f, 1.85f, 0, 0.85f, 0.6f},
            {"Plants/Acelya", 3.7f, 0, 2.9f, 80, 1, 0.7f},          {"Plants/Cali", -3.8f, 0, 2.4f, 140, 0.9f, 0.6f},
            {"Plants/Acelya", -3.7f, 0, -2.4f, 10, 1.1f, 0.5f},     {"Things/Cit", 0, 0, -5.2f, 0, 1, 0.45f},
            {"Things/DengTas", 2.1f, 0, 5.1f, 0, 0.85f, 0.35f},
        };
        const Vec3 house{unit.Root.M41, unit.Root.M42, unit.Root.M43};
        const float yaw = unit.Dir * 180 / std::numbers::pi_v<float>;
        // Seeded by the house's own place, so each yard is independent of the other houses and of
        // their order.
        Chance chance(uint32_t(house.X * 13 + house.Z * 7));
        std::string text;
        for (const auto& thing : things) {
            // Draws once for each thing before anything else is tested, so a thing that a road
            // pushes out does not change the luck of the next.
            if (chance() > thing.Chance)
                continue;
            Vec3 at = Placed(house, yaw).Point({thing.Right, thing.Up, thing.Forward});
            // An Up of zero means that the thing stands on the ground: it takes the height there,
            // which may differ from the house's on a slope, and keeps half a metre away from
            // roads. The others stay level with the porch.
            if (thing.Up == 0) {
                if (_ground.ToRoad({at.X, at.Z}) < 0.5f)
                    continue;
                at.Y = _ground.Height({at.X, at.Z});
            }
            text += Place(thing.Model, _number++, at, yaw + thing.Yaw, thing.Scale);
        }
        return text;
    }

    /// Petals below some of the trees in bloom, smoke over some of the roofs.
    std::string Life(const GameData::Maps::SceneObjectRecord& unit, int32_t index, std::vector<std::string>& names)
    {
        const Vec3 at{unit.Root.M41, unit.Root.M42, unit.Root.M43};
        // Smoke comes from the houses whose index divides by three.
        const char* effect = unit.ActorId == House && index % 3 == 0 ? "Duman" : nullptr;
        const auto& blossoms = ModelsOf(Tree);
        // Looks through the whole list for trees, the plan's own or the common one, not at the
        // model that this tree got. A plan whose list has no Kiraz has no petals at all.
        if (unit.ActorId == Tree && index % 9 == 0 && std::any_of(blossoms.begin(), blossoms.end(), [](const std::string& model) {
                return model.find("Kiraz") != model.npos;
            }))
            effect = "Yapraklar";
        if (!effect)
            return "";
        // Quoted here because the list in ZelkFxAmbient holds strings; the index keeps the names
        // apart.
        names.push_back(Format("\"{0}_{1}\"", effect, index));
        return Format("    node {0}_{1} \"Zelk/Efekt/{0}\" {{ position {2} }}\n", effect, index,
                      FieldText(at + (unit.ActorId == House ? Vec3{0.8f, 5, 0} : Vec3())));
    }

    /// Lays a bridge from shore to shore: its deck is where one walks. Returns its height at the ends.
    float SpanWater(Vec2 middle, bool alongX)
    {
        // The highest bit marks the deck as walkable; the other 31 hold the cell's number, x + z *
        // width.
        constexpr uint32_t isWalkedOn = 1u << 31;
        const Vec2 way = alongX ? Vec2{1, 0} : Vec2{0, 1};
        // The higher of the two shores counts, so that neither end of the deck sinks into its
        // bank.
        const float foot =
            std::max(_ground.Height(middle - way * (BridgeLength / 2)), _ground.Height(middle + way * (BridgeLength / 2)));
        // Heights are stored in steps of half a centimetre, so 16 bits reach a little over 327
        // metres, and ground below zero cannot be stored.
        const auto height = [&](float along) { return uint16_t((foot + BridgeHeight(along / BridgeLength)) / 0.005f); };
        // Walks along the deck metre by metre, four cells wide: two on either side of the middle
        // line.
        for (int i = 0; i < int(BridgeLength); i++)
            for (int side = -2; side < 2; side++) {
                const Vec2 corner = middle + way * (float(i) - BridgeLength / 2) + Vec2{way.Y, way.X} * float(side);
                const uint16_t near = height(float(i)), far = height(float(i + 1));
                _deck.U32(isWalkedOn | (uint32_t(corner.X) + uint32_t(corner.Y) * uint32_t(_map.Width()))).U16(near);
                // The corner heights go in the order of the cell's own corner, one on in x, one on
                // in z, and both. Along x the second is therefore the far end, along z the third.
                _deck.U16(alongX ? far : near).U16(alongX ? near : far).U16(far);
                _deckCells++;
            }
        return foot;
    }

    // Without a slash rfind gives npos, and adding one wraps to 0, so the whole name is kept.
    static std::string Name(const std::string& model) { return model.substr(model.rfind('/') + 1); }

    static std::string Place(const std::string& model, int32_t number, const Vec3& at, float yaw, float scale,
                             const std::string& more = "")
    {
        // Two decimals are enough for a scene in metres, and keep its text short.
        const auto cut = [](float value) { return FieldText(std::round(value * 100) / 100); };
        std::string text = Format("    node {0}_{1} \"World/{2}\" {{ position {3} {4} {5}", Name(model), number, model, cut(at.X),
                                  cut(at.Y), cut(at.Z));
        // Rotation and scale are only written where they differ from 0 and 1.
        if (yaw != 0)
            text += Format(", rotation 0 {0} 0", cut(yaw));
        if (scale != 1)
            text += ", scale " + cut(scale);
        // The game lights lanterns at night, and has finer models of plants.
        const bool isKnown = more.empty() && (Name(model).starts_with("Deng") || model.starts_with("Plants/"));
        // A caller that passes its own fields brings its own ZelkMapObject, so none is added then.
        // The plain ones all share index -1, as no camera box refers to them.
        return text + (isKnown ? Format(", ZelkMapObject {{ index -1, kind Other, model {0} }}", Name(model)) : "")
               + (more.empty() ? "" : ", " + more) + " }\n";
    }

    /// What the camera keeps clear of: the box around the model, as far as nobody walks there, since whoever stood inside
    /// would have it in the own head. What is too small to hide behind is seen through instead, and so are eaves.
    void AddBox(const std::string& model, const Matrix& place, int32_t index, ZelkMapObjectKind kind)
    {
        // Bits that can be combined: Tree | SeeThrough is written as 6. Tree here is a flag and
        // hides the actor id of the same name.
        enum { Pull = 1, SeeThrough = 2, Tree = 4 };
        const auto shape =
            std::find_if(_models.begin(), _models.end(), [&](const Model& each) { return each.Name == Name(model); });
        // Models without a known shape and things of kind Other get no box, so the camera takes no
        // notice of them.
        if (shape == _models.end() || kind == ZelkMapObjectKind::Other)
            return;
        const Engine::MeshData& mesh = shape->Shape.Mesh();
        const Engine::Bounds box = mesh.ComputeBounds().Through(place);
        // Only buildings can hold the camera off, and only if enough of their ground is closed to
        // walkers. Everything else, an open pavilion for instance, is seen through as one box.
        if (const auto closed = kind == ZelkMapObjectKind::Building ? ClosedPart(box) : std::nullopt) {
            Write(index, Pull, {*closed});
            // The second record under the same index; _boxCount counts records, not objects. It
            // holds no boxes if the building is lower than the headroom.
            Write(index, Tree | SeeThrough, Roofs(mesh, place, box));
        } else {
            Write(index, Tree | SeeThrough, {box});
        }
    }

    // One record: the index in four bytes, the flags and the number of boxes in one byte each,
    // then six floats for every box. More than 255 boxes would not fit the count.
    void Write(int32_t index, int flags, const std::vector<Engine::Bounds>& boxes)
    {
        _boxes.I32(index).U8(uint8_t(flags)).U8(uint8_t(boxes.size()));
        for (const Engine::Bounds& box : boxes)
            _boxes.F32s({box.Min().X, box.Min().Y, box.Min().Z, box.Max().X, box.Max().Y, box.Max().Z});
        _boxCount++;
    }

    /// A building above the heads of those who stand below its eaves, cut into layers: an upper storey is narrower.
    static std::vector<Engine::Bounds> Roofs(const Engine::MeshData& mesh, const Matrix& place, const Engine::Bounds& whole)
    {
        constexpr float headroom = 2.4f, thick = 2;
        std::vector<Engine::Bounds> layers;
        // Starts above the heads and cuts off the last layer at the top: a building from 0 to 7
        // metres gives 2.4 to 4.4, 4.4 to 6.4 and 6.4 to 7.
        for (float low = whole.Min().Y + headroom; low < whole.Max().Y; low += thick) {
            const float high = std::min(low + thick, whole.Max().Y);
            std::optional<Engine::Bounds> layer;
            // Works on edges rather than vertices, because a tall wall can pass through a layer
            // without having a vertex in it.
            const auto include = [&](const Vec3& a, const Vec3& b) {    // the part of an edge that is in there
                const float rise = b.Y - a.Y;
                // A level edge adds only its first end; the second is the start of the triangle's
                // next edge and comes in there.
                const auto at = [&](float y) { return rise == 0 ? 0 : std::clamp((y - a.Y) / rise, 0.0f, 1.0f); };
                if (std::max(a.Y, b.Y) < low || std::min(a.Y, b.Y) > high)
                    return;
                for (const float share : {at(low), at(high)}) {
                    const Vec3 point = a + (b - a) * share;
                    // The first point starts the box, so that it does not reach out to the origin.
                    layer = layer.value_or(Engine::Bounds{point, {}});
                    layer->Include(point);
                }
            };
            for (const Engine::MeshData::Submesh& part : mesh.Submeshes)
                for (size_t i = 0; i + 2 < part.Indices.size(); i += 3)
                    for (size_t k = 0; k < 3; k++)
                        include(place.Point(mesh.Vertices[part.Indices[i + k]]),
                                place.Point(mesh.Vertices[part.Indices[i + (k + 1) % 3]]));
            // Only the width and depth are measured; the height is that of the whole layer, so
            // that the layers meet without gaps.
            if (layer)
                layers.push_back(
                    Engine::Bounds::Between({layer->Min().X, low, layer->Min().Z}, {layer->Max().X, high, layer->Max().Z}));
        }
        return layers;
    }

    /// A box without those of its sides where somebody can stand; none when hardly anything is left.
    std::optional<Engine::Bounds> ClosedPart(const Engine::Bounds& box) const
    {
        // A rest of 4 by 5 cells is just enough, one of 4 by 4 is dropped.
        constexpr int32_t least = 20;    // cells
        // Rounds down, also below zero, where a plain cast would round towards it.
        const auto cell = [](float at) { return int32_t(std::floor(at)); };
        int32_t left = cell(box.Min().X), right = cell(box.Max().X), near = cell(box.Min().Z), far = cell(box.Max().Z);
        // The share of walkable cells in a rectangle, both limits included. A share and not a
        // count, so that short sides compare fairly with long ones.
        const auto open = [this](int32_t fromX, int32_t toX, int32_t fromZ, int32_t toZ) {
            int32_t count = 0;
            for (int32_t z = fromZ; z <= toZ; z++)
                for (int32_t x = fromX; x <= toX; x++)
                    count += _map.GetCell(x, z).CanPass(MoveMode::Walk);
            return float(count) / float((toX - fromX + 1) * (toZ - fromZ + 1));
        };
        // Every pass either returns or takes one row or column away, so the loop comes to an end.
        while (right >= left && far >= near && (right - left + 1) * (far - near + 1) >= least) {
            // Cells count from their lower corner, so the box ends at the far edge of the last
            // one, hence the + 1.
            if (open(left, right, near, far) == 0)
                return Engine::Bounds::Between({float(left), box.Min().Y, float(near)},
                                               {float(right + 1), box.Max().Y, float(far + 1)});
            const float sides[] = {open(left, left, near, far), open(right, right, near, far), open(left, right, near, near),
                                   open(left, right, far, far)};
            // Drops the side that is most open. Equal sides go in the order of the list: if only
            // the inside is open, all four are 0 and the left one goes.
            switch (std::max_element(std::begin(sides), std::end(sides)) - sides) {
            case 0: left++; break;
            case 1: right--; break;
            case 2: near++; break;
            default: far--; break;
            }
        }
        return std::nullopt;
    }

    std::string Things()
    {
        std::string text;
        for (const LandPlan::Thing& thing : _plan.Things)
            for (const Vec2& at : thing.At) {
                // Lift is added to the water for what floats and to the ground for the rest.
                const Vec3 place = thing.Afloat ? OnWater(at, thing.Lift) : On(at, thing.Lift);
                if (thing.Model == "Things/Ocak") {    // people stand behind its chimney, which is thinner than any tree
                    constexpr Vec3 asWideAsATree{2.5f, 1.35f, 3.5f};
                    text += SeenThrough(thing.Model, _number++, place, thing.Yaw, thing.Scale, ZelkMapObjectKind::Other,
                                        asWideAsATree);
                } else {
                    text += Place(thing.Model, _number++, place, thing.Yaw, thing.Scale);
                }
            }
        return text;
    }

    /// What hides the player, so that the camera has to see through it, though the map has no number for it. The camera only looks
    /// every four metres: it misses a small box, which therefore has to be larger than the model.
    std::string SeenThrough(const std::string& model, int32_t number, const Vec3& at, float yaw, float scale,
                            ZelkMapObjectKind kind, const Vec3& box = {1, 1, 1})
    {
        // Below the -1 of plain plants and lanterns, and apart from the map's own indices, which
        // start at 0: number 0 becomes -2, number 5 becomes -7.
        const int32_t index = -2 - number;
        // Goes in as a Tree whatever the kind is, because AddBox skips Other. The factors in box
        // widen only what the camera sees; the model keeps its plain scale.
        AddBox(model, Placed(at, yaw, box * scale), index, ZelkMapObjectKind::Tree);
        return Place(model, number, at, yaw, scale,
                     Format("ZelkMapObject {{ index {0}, kind {1}, model {2} }}", index, FieldText(kind), Name(model)));
    }

    std::string Plant(const std::string& model, const Vec3& at, float yaw, float scale)
    {
        constexpr float tall = 3;
        const int32_t number = _number++;    // also of what a clearing leaves out: all others stay where they are
        const auto shape = std::ranges::find(_models, Name(model), &Model::Name);
        // Low or unknown models cannot hide anybody, so they need no box and also stay within
        // clearings. The height is that of the unscaled model: 2.9 metres remain low even at a
        // scale of 1.25.
        if (shape == _models.end() || shape->Shape.Mesh().ComputeBounds().Size().Y < tall)
            return Place(model, number, at, yaw, scale);
        const bool isCleared = std::ranges::any_of(_plan.Clearings, [&](const LandPlan::Square& clearing) {
            return (Vec2{at.X, at.Z} - clearing.At).Length() < clearing.Radius;
        });
        return isCleared ? "" : SeenThrough(model, number, at, yaw, scale, ZelkMapObjectKind::Tree);
    }

    std::string Strewn()
    {
        std::string text;
        // Repeats the same series in every run. One series serves all entries of the plan, so a
        // change to one of them moves those after it.
        Chance chance(uint32_t(_name.size()) * 31 + uint32_t(_map.Width()));
        // Only what found a place counts, and the tries are limited to eight for each wanted
        // piece. A Count of 10 gives up after 80, so a crowded spot ends up with fewer instead of
        // looping forever.
        for (const LandPlan::Strewn& strewn : _plan.Strewing)
            for (int i = 0, tries = 0; i < strewn.Count && tries < strewn.Count * 8; tries++) {
                // The root spreads the places evenly over the circle: a draw of 0.25 lands at half
                // the radius, which encloses a quarter of the area. Without it they would crowd at
                // the middle.
                const float angle = chance(0, 2 * std::numbers::pi_v<float>), away = strewn.Radius * std::sqrt(chance());
                const Vec2 at = strewn.At + Vec2{std::cos(angle) * away, std::sin(angle) * away};
                const std::string& model = strewn.Models[size_t(chance.Of(int(strewn.Models.size())))];
                const float yaw = chance(0, 360), scale = chance(0.8f, 1.25f);
                // Nilufer grows only on lakes, and only where the water is at least 0.35 deep.
                // Everything else needs free ground.
                if (const Lake* lake = Name(model) == "Nilufer" ? LakeAt(at) : nullptr) {
                    if (_ground.Height(at) > lake->Surface - 0.35f)
                        continue;
                    text += Place(model, _number++, {at.X, lake->Surface, at.Y}, yaw, scale);
                } else if (Name(model) != "Nilufer" && _ground.IsFree(at, 0.8f))
                    text += Plant(model, On(at, -0.04f), yaw, scale);
                else
                    continue;
                i++;
            }
        return text;
    }

    /// Calls `each` with places along the road's middle and the way that it leads there.
    template <typename Each>
    void AlongRoad(const LandPlan::Road& road, float every, Each each) const
    {
        // Starts half a step in and carries what is left over a bend. With a step of 10 and a
        // first leg of 12 the places are at 5 and then 3 into the second leg. A step of zero or
        // less would not end, so callers must pass a larger one.
        float next = every / 2;
        for (size_t i = 0; i + 1 < road.Way.size(); i++) {
            const Vec2 way = road.Way[i + 1] - road.Way[i];
            const float length = way.Length();
            for (; next < length; next += every)
                each(road.Way[i] + way * (next / length), way / length);
            next -= length;
        }
    }

    std::string Roadsides()
    {
        std::string text;
        Chance chance(uint32_t(_name.size()) * 17 + uint32_t(_map.Width()));
        for (const LandPlan::Roadside& side : _plan.Roadsides)
            for (const LandPlan::Road& road : _plan.Roads)
                AlongRoad(road, side.Every, [&](const Vec2& middle, const Vec2& way) {
                    // Keeps a metre clear of the road's edge, on either side by chance. A road 6
                    // wide with a Within of 4 gets plants 4 to 8 metres from its middle.
                    const float out = (road.Width / 2 + 1 + side.Within * chance()) * (chance() < 0.5f ? 1.0f : -1.0f);
                    // Shifts the plant by up to half a step along the road, so that no even row
                    // shows.
                    const Vec2 at = middle + Vec2{way.Y, -way.X} * out + way * (side.Every * chance(-0.5f, 0.5f));
                    const std::string& model = side.Models[size_t(chance.Of(int(side.Models.size())))];
                    const float yaw = chance(0, 360), scale = chance(0.75f, 1.25f);
                    if (_ground.IsFree(at, 0.8f))
                        text += Plant(model, On(at, -0.04f), yaw, scale);
                });
        return text;
    }

    // Covers each field with tiles of three metres and halves what is left over between both
    // edges: a side of 10 has tiles at 2, 5 and 8, with half a metre free at either end.
    std::string Grain()
    {
        constexpr float side = 3;
        std::string text;
        Chance chance(uint32_t(_map.Width()));
        for (const LandPlan::Field& field : _plan.Farmland)
            for (float z = std::fmod(field.Size.Y, side) / 2 + side / 2; z < field.Size.Y; z += side)
                for (float x = std::fmod(field.Size.X, side) / 2 + side / 2; x < field.Size.X; x += side)
                    text += Place("Plants/Ekin", _number++, InField(field, x, z, -0.05f), field.Yaw, chance(0.92f, 1.08f));
        return text;
    }
    std::string Fences()
    {
        // The length of one piece of fence; pieces are placed by their middles, at 2, 6, 10 and so
        // on.
        constexpr float length = 4;
        std::string text;
        for (const LandPlan::Field& field : _plan.Farmland) {
            const Vec2& size = field.Size;
            for (float x = length / 2; x < size.X; x += length) {
                text += Place("Things/Cit", _number++, InField(field, x, 0), field.Yaw, 1);
                // Leaves out the pieces around the middle of this side. On a side of 12 that is
                // the one at 6; on a side of 16 both 6 and 10 lie just 2 away, so the gap is twice
                // as wide.
                if (std::abs(x - size.X / 2) > length / 2)    // the way in
                    text += Place("Things/Cit", _number++, InField(field, x, size.Y), field.Yaw, 1);
            }
            for (float z = length / 2; z < size.Y; z += length)
                for (const float x : {0.0f, size.X})
                    text += Place("Things/Cit", _number++, InField(field, x, z), field.Yaw + 90, 1);
        }
        return text;
    }
    // The field turns around its middle, so the corner is moved by half the size before turning.
    // The height is read afterwards, which lets grain and fences follow the land.
    Vec3 InField(const LandPlan::Field& field, float x, float z, float above = 0) const    // from its corner
    {
        const Vec3 at = Placed({field.At.X, 0, field.At.Y}, field.Yaw).Point({x - field.Size.X / 2, 0, z - field.Size.Y / 2});
        return On({at.X, at.Z}, above);
    }

    // Tells only that a place lies between a lake's corners, which may include dry shore; callers
    // compare heights for themselves. Null outside of all lakes.
    const Lake* LakeAt(Vec2 at) const
    {
        for (const Lake& lake : _ground.Lakes)
            if (at.X > lake.From.X && at.Y > lake.From.Y && at.X < lake.To.X && at.Y < lake.To.Y)
                return &lake;
        return nullptr;
    }

    /// Posts beside the roads, now on the left, now on the right.
    std::string Lanterns()
    {
        std::string text;
        for (const LandPlan::Road& road : _plan.Roads) {
            // A spacing of zero means a road without lanterns, and would keep AlongRoad from
            // ending.
            if (road.Lanterns <= 0)
                continue;
            float side = 1;
            AlongRoad(road, road.Lanterns, [&](const Vec2& middle, const Vec2& way) {
                const Vec2 at = middle + Vec2{way.Y, -way.X} * (side * (road.Width / 2 + 0.9f));
                // Changes sides before the test, so a post that finds no room leaves a gap and the
                // others keep their sides.
                side = -side;
                if (_ground.IsFree(at, 0.4f))
                    text += Place("Things/DengDirek", _number++, On(at),
                                  std::atan2(way.X, way.Y) * 180 / std::numbers::pi_v<float> + 90, 1);
            });
        }
        return text;
    }

    // One surface for each lake, stretched between its corners. It also runs on below the shore,
    // where the higher ground hides it.
    std::string Waters() const
    {
        std::string text;
        for (size_t i = 0; i < _ground.Lakes.size(); i++) {
            const Lake& lake = _ground.Lakes[i];
            const Vec2 middle = (lake.From + lake.To) * 0.5f, size = lake.To - lake.From;
            text += Format("    node Su_{0} \"World/Water/Su\" {{ position {1}, scale {2} 1 {3} }}\n", i + 1,
                           FieldText(Vec3{middle.X, lake.Surface, middle.Y}), FieldText(size.X), FieldText(size.Y));
        }
        return text;
    }

    // Members are set up in this order, whatever the constructor lists: the path of _map needs
    // _name, and _ground is built from _map.
    const std::string _name;
    const GameMap _map;
    const LandPlan& _plan;
    Ground _ground;
    const std::filesystem::path _out;
    const std::vector<Model>& _models;
    std::vector<float> _allHeights;
    // _number counts what the plan adds, across all the methods that place things; the units of
    // the map use their own index instead.
    int32_t _number = 0, _boxCount = 0, _deckCells = 0;
    TestData::ByteWriter _boxes, _deck;
};

}

void WriteMaps(const std::filesystem::path& data, const std::filesystem::path& client, const std::filesystem::path& out,
               const std::vector<Model>& models)
{
    // Sorted by name, so the order in which the folder lists its files does not show in the
    // output. The names are also what Like refers to.
    std::map<std::string, std::filesystem::path> plans;
    for (const auto& file : std::filesystem::directory_iterator(data))
        if (file.path().extension() == ".land")
            plans[file.path().stem().string()] = file.path();
    std::string sceneMaps, coverage = "# map, metres that its picture spans\n";
    const auto read = [&](const std::string& text, const std::string& name) { return Engine::ReadText<LandPlan>(text, name); };
    for (const auto& [name, file] : plans) {
        // Reads the plan a first time just to learn which other plan it is like.
        const std::string own = Base::Files::ReadText(file), like = read(own, name).Like;
        // The text of the other plan goes first and the own text after it. This goes one step
        // only: a Like in the other plan does not bring in a third. A name without a plan makes
        // at() throw.
        const LandPlan plan = read(like.empty() ? own : Base::Files::ReadText(plans.at(like)) + "\n" + own, name);
        MapScene map(name, plan, client, out, models);
        map.Write();
        coverage += Format("{0}\t{1}\n", name, map.Width());
        for (const int32_t scene : plan.Scenes)
            sceneMaps += Format("{0}\t{1}\n", scene, name);
    }
    // The lists of all maps are written last, so a plan that fails leaves them as they were.
    Base::Files::Write(out / "Zelk/scene_maps.txt", sceneMaps);
    Base::Files::Write(out / "ZelkUI/Radar/radar.txt", coverage);
    Base::Files::Write(out / "Zelk/W5/Dunya/New_World_Map_BK.png", WorldPicture().Picture().Png());
}

}
