/*
 * Reads map plans line by line and writes a binary map for each one. MapMaker's constructor runs
 * the whole plan through Take, which shapes the land, collects objects and flight points, and
 * appends records for gates, births, zones, stalls and lakes. Bytes then raises the rim, fills in
 * the land and packs the collected parts. Lines act on what stands at that moment, so their order
 * matters; a "like" line runs another plan in the middle of the current one.
 */
#include "Maps.h"

#include "Base/Files.h"
#include "Base/Format.h"
#include "Base/Random.h"
#include "GameData/Maps/GameMap.h"
#include "Land.h"
#include "TestData/ByteWriter.h"
#include "TestData/MapFile.h"

#include <cmath>
#include <numbers>
#include <optional>
#include <sstream>

namespace SampleClient {

using namespace Zelk;
using Base::Scatter;
using GameData::Maps::MapPart;
using TestData::ByteWriter;
using TestData::MapFile;

namespace {

constexpr std::string_view Ending = ".tsv";
constexpr int32_t SceneNameBase = 10'000'000;    // text ids of the scenes' names

struct Object {
    uint32_t Actor = 0;
    float X = 0, Z = 0;
    float Angle = 0;    // radians
    float Scale = 1;
};

struct FlyPoint {
    int32_t Line = 0, Speed = 0;
    float X = 0, Y = 0, Z = 0;
};

float ToRadians(float degrees) { return degrees * std::numbers::pi_v<float> / 180; }

/// A list part: some versions, the count, and the records.
struct List {
    uint32_t Count = 0;
    ByteWriter Records;

    // The count is kept apart from the records, so that it can go ahead of them. Births are
    // written without the leading 1.
    std::string Bytes(bool hasVersion = true) const
    {
        ByteWriter out;
        if (hasVersion)
            out.U32(1);
        return out.U32(Count).Raw(Records.Bytes).Bytes;
    }
};

// Keeps references to the data, plan and texts, which have to outlive it. Call Bytes once, as it
// adds the rim to the heights each time.
class MapMaker {
public:
    MapMaker(const Fragments& data, const Fragment& plan, Texts& texts) : _data(data), _plan(&plan), _texts(texts)
    {
        TakeAll(plan);
        if (!_land)
            Complain(plan.File, 0, "a map begins with its size");
    }

    std::string Bytes()
    {
        // The rim comes first, as Fill copies the heights and Units sets objects on them;
        // otherwise things near the edge would sink into the ridge.
        _land->RaiseRim();
        _land->Fill(*_map);
        _map->Parts[MapPart::Unit] = Units();
        _map->Parts[MapPart::Territory] = _births.Bytes(false);
        _map->Parts[MapPart::LinkInfo] = _gates.Bytes();
        _map->Parts[MapPart::Zone] = _zones.Bytes();
        _map->Parts[MapPart::Stall] = _stalls.Bytes();
        _map->Parts[MapPart::Water] = ByteWriter().U8(uint8_t(_lakes.Count)).Raw(_lakes.Records.Bytes).Bytes;
        _map->Parts[MapPart::FlyPath] = FlyPaths();
        return _map->Bytes();
    }

private:
    void TakeAll(const Fragment& plan)
    {
        // Plan and row are set aside and put back, so that a complaint after a "like" names the
        // outer file and its row again.
        const Fragment* const before = std::exchange(_plan, &plan);
        const size_t rowBefore = _row;
        for (_row = 0; _row < plan.Rows.Count(); _row++)
            Take(plan.Rows[_row]);
        _plan = before, _row = rowBefore;
    }
    void TakeOther(std::string_view name)    // all but what it is called
    {
        const std::vector<Fragment> others = _data.Named(std::string(name) + ".map.tsv");
        if (others.empty() || others[0].File == _plan->File)
            Complain(_plan->File, _row, Base::Format("there is no map '{0}'", name));
        // A depth instead of a flag, so that returning from a nested "like" doesn't end the one
        // around it.
        _others++;
        TakeAll(others[0]);
        _others--;
    }

    void Take(const Base::TextRow& row)
    {
        const std::string_view what = row.Text(0);
        const auto n = [&](size_t column) {
            const std::optional<float> number = row.Float(column);
            if (!number)
                Complain(_plan->File, _row, Base::Format("{0} lacks its number {1}", what, column));
            return *number;
        };
        if (what == "size") {
            _land.emplace(int32_t(n(1)));
            _map.emplace(int32_t(n(1)));
            return;
        }
        // Stands before the check for land, because the other map may bring the size.
        if (what == "like")
            return TakeOther(row.Text(1));
        if (!_land)
            Complain(_plan->File, _row, "a map begins with its size");

        // Lines such as music, birth and zone do carry over from the other map; a later music line
        // replaces the earlier one.
        if (_others && (what == "name" || what == "gate"))
            return;    // the land is the same, the ways out aren't
        if (what == "name") {
            _map->NameTextId = uint32_t(SceneNameBase + row.Int(1, 0));
            _texts.Add(*_plan, _row, _map->NameTextId, row.Text(2));
        } else if (what == "music") {
            _map->MusicId = uint32_t(n(1));
        } else if (what == "ground") {
            _land->Waves(n(1), n(2), n(3));
        } else if (what == "hill") {
            _land->Hill(n(1), n(2), n(3), n(4));
        } else if (what == "level") {
            _land->Level(n(1), n(2), n(3));
        } else if (what == "lake") {
            const float surface = _land->Lake(n(1), n(2), n(3), n(4));
            _lakes.Records.U32(1).U8(uint8_t(_lakes.Count++)).U32(1).F32(surface).I32(0);
        } else if (what == "object") {
            // The angle turns the object alone; the closed rectangle stays along the axes.
            const float width = n(5) / 2, depth = n(6) / 2;
            _objects.push_back({uint32_t(n(1)), n(2), n(3), ToRadians(n(4))});
            _land->Close(n(2) - width, n(3) - depth, n(2) + width, n(3) + depth);
        } else if (what == "bridge") {
            // At 0 degrees the length runs along z, otherwise along x. Length 20 reaches 10 to
            // either side of the middle, and 2 across.
            const float wide = n(4) == 0 ? 2 : n(5) / 2, deep = n(4) == 0 ? n(5) / 2 : 2;
            _objects.push_back({uint32_t(n(1)), n(2), n(3), ToRadians(n(4))});
            _land->Span(n(2) - wide, n(3) - deep, n(2) + wide, n(3) + deep);
        } else if (what == "field") {
            _land->CloseField(n(1), n(2), ToRadians(n(3)), n(4), n(5));
        } else if (what == "wood") {
            Wood(uint32_t(n(1)), n(2), n(3), n(4), n(5), n(6));
        } else if (what == "open") {
            Open(n(1), n(2), n(3));
        } else if (what == "gate") {
            _gates.Count++;
            // Gates are placed in units of four cells, with the rest dropped: x = 102 becomes 25.
            _gates.Records.U32(1).U32(uint32_t(n(1))).I32(int32_t(n(2)) / 4).I32(int32_t(n(3)) / 4).U32s({1, 1, 1, 1});
        } else if (what == "birth") {
            _births.Count++;
            // Here z goes ahead of x, unlike in the gates and zones.
            _births.Records.U32(1).U32(uint32_t(n(1))).I32(int32_t(n(3))).I32(int32_t(n(2))).F32(n(4));
        } else if (what == "zone") {
            _zones.Count++;
            _zones.Records.U32(1).U32(uint32_t(n(1))).I32(int32_t(n(2))).I32(int32_t(n(3))).I32(int32_t(n(4))).I32(int32_t(n(5)));
            _zones.Records.U32(uint32_t(n(6))).U32s({0xFFFFFFFF, 0xFFFFFFFF}).U32(uint32_t(n(7))).U32(0).U32s({0, 0, 0, 0, 0});
        } else if (what == "stall") {
            const float angle = ToRadians(n(3));    // the seller sits behind the stall
            // The last two numbers are the seller's place, one unit back against the angle: at
            // angle 0 a stall at (50, 60) has its seller at (50, 59).
            _stalls.Records.U32(1).F32s({angle, n(1), n(2), n(1) - std::sin(angle), n(2) - std::cos(angle)});
            _stalls.Records.I32(int32_t(_stalls.Count++)).U32(uint32_t(n(4)));
        } else if (what == "fly") {
            _flights.push_back({int32_t(n(1)), int32_t(n(2)), n(3), n(5), n(4)});
        } else {
            Complain(_plan->File, _row, Base::Format("'{0}' is nothing that a map has", what));
        }
    }

    void Wood(uint32_t actor, float left, float bottom, float right, float top, float spacing)
    {
        for (int32_t iz = 0; bottom + float(iz) * spacing < top; iz++)
            for (int32_t ix = 0; left + float(ix) * spacing < right; ix++) {
                const float x = left + (float(ix) + Scatter(ix, iz, actor)) * spacing;
                const float z = bottom + (float(iz) + Scatter(ix, iz, actor + 1)) * spacing;
                // Both run from -1 at one side to 1 at the other, so their squares describe an
                // ellipse in the rectangle; Scatter frays its edge.
                const float dx = (2 * x - left - right) / (right - left), dz = (2 * z - bottom - top) / (top - bottom);
                const bool isInside = dx * dx + dz * dz < 0.7f + 0.4f * Scatter(ix, iz, actor + 4);    // woods have no corners
                // The shift can carry an object over the edge. Only earlier lines count here: a
                // lake further down the plan doesn't remove what already stands.
                if (!isInside || x >= right || z >= top || _land->IsClosed(x, z) || _land->IsWater(x, z))
                    continue;
                _objects.push_back({actor, x, z, Scatter(ix, iz, actor + 2) * 6, 0.8f + 0.4f * Scatter(ix, iz, actor + 3)});
                // One unit from a broken position touches two cells: x = 10.4 closes 10 and 11. A
                // later candidate that lands there is skipped.
                _land->Close(x, z, x + 1, z + 1);
            }
    }

    void Open(float x, float z, float radius)
    {
        // A square, judged by the object's middle: a wide one centred outside stays, though the
        // ground inside is opened. Objects from later lines aren't affected.
        std::erase_if(_objects, [&](const Object& o) { return std::abs(o.X - x) < radius && std::abs(o.Z - z) < radius; });
        _land->Open(x, z, radius);
    }

    std::string Units() const
    {
        constexpr uint8_t version = 16;
        constexpr int32_t ordinary = 0;
        ByteWriter out;
        out.U32(uint32_t(_objects.size()));
        uint32_t crid = 1;
        for (const Object& o : _objects) {
            const float y = _land->Height(o.X, o.Z), c = std::cos(o.Angle) * o.Scale, s = std::sin(o.Angle) * o.Scale;
            ByteWriter record;
            record.U8(1).U32(crid++).U8(version).U32(o.Actor);
            // Places go in steps of 0.05 and heights in steps of 0.005, so x = 100 becomes 2000;
            // 16 signed bits reach to about 1638.
            record.I16(int16_t(o.X / 0.05f)).I16(int16_t(o.Z / 0.05f)).U16(uint16_t(y / 0.005f));
            // A turn about the vertical axis with the scale worked in, and the position in the
            // last four numbers; angle 0 and scale 1 leave a plain shift.
            record.F32s({c, 0, -s, 0, 0, o.Scale, 0, 0, s, 0, c, 0, o.X, y, o.Z, 1});
            record.U8(0).U8(0).F32(0).F32(1).U8(0).U32(0);    // mesh, animation, their settings, no colours, no flags
            record.F32s({o.Angle, 0, 0, o.Scale, o.Scale, o.Scale});
            out.I32(ordinary).U32(uint32_t(record.Bytes.size())).Raw(record.Bytes);
        }
        return out.Bytes;
    }

    std::string FlyPaths() const
    {
        // Sorts the lines by number, while the points of a line keep the order of the plan.
        std::map<int32_t, std::vector<FlyPoint>> lines;
        for (const FlyPoint& point : _flights)
            lines[point.Line].push_back(point);
        ByteWriter out;
        out.U32(uint32_t(lines.size()));
        // With no flight lines the part is the count 0 alone.
        if (!lines.empty())
            out.U32(1);
        for (const auto& [line, points] : lines) {
            out.U32(uint32_t(points.size())).I32(line);
            for (const FlyPoint& point : points)
                out.I32(point.Speed).F32s({0, point.X, point.Y, point.Z});
        }
        return out.Bytes;
    }

    const Fragments& _data;
    const Fragment* _plan;
    Texts& _texts;
    size_t _row = 0;
    int _others = 0;    // maps deep in "like"
    std::optional<Land> _land;
    std::optional<MapFile> _map;
    std::vector<Object> _objects;
    std::vector<FlyPoint> _flights;
    List _gates, _births, _zones, _stalls, _lakes;
};

}

void WriteMaps(const Fragments& data, Texts& texts, const Path& client)
{
    // Only the last ending is cut off: "a.map.tsv" is written as "map/a.map".
    for (const std::string& name : data.NamesEndingIn(".map.tsv"))
        for (const Fragment& plan : data.Named(name))
            Base::Files::Write(client / "map" / name.substr(0, name.size() - Ending.size()), MapMaker(data, plan, texts).Bytes());
}

}
