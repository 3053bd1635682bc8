#pragma once

#include "Base/Vector.h"
#include "Formats/IO/ByteReader.h"
#include "GameData/Maps/MapCell.h"
#include "GameData/Maps/MapSpace.h"

#include <array>
#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Zelk::GameData::Maps {

/// The slots of a map file, in the order of its directory.
enum class MapPart {
    MU,
    MB,
    Unit,
    TravelArea,
    Territory,
    LinkInfo,
    Zone,
    Stall,
    Water,
    Light,
    Reserved,
    Spindrift,
    Shatter,
    FreeFire,
    ClientNpcTerritory,
    RadarMap,
    BlockGroup,
    Altitude,
    Birds,
    Fish,
    GrassInstance,
    RoleLight,
    Cloud,
    WaterColorMB,
    AniGrassInstance,
    FindPathFlag,
    FlyPath,
    MuWeight,
    QtStaticObj,
    ServerBuilding,
    Unused30,
    Unused31
};
constexpr int32_t MapPartCount = 32;
std::string_view NameOf(MapPart part);

struct MapPartInfo {
    MapPart Part = MapPart::MU;
    uint32_t Offset = 0;
    uint32_t Size = 0;

    bool Present() const { return Size != 0; }
    std::string ToString() const;
};

struct MapMusic {
    uint32_t Version = 0;
    uint32_t MusicId = 0;
    uint32_t Loop = 0;
    uint32_t IntervalSeconds = 0;
};

struct MapHeader {
    uint32_t Version = 0;
    uint32_t NameTextId = 0;
    uint32_t IntroTextId = 0;
    int32_t BlockStride = 0;    // blocks along a side
    float BlockWidth = 0, BlockHeight = 0;
    uint32_t SkyHoxId = 0;
    bool RideForbidden = false;
    uint32_t RadarMapId = 0;
    int32_t BuiltRace = 0;
    int32_t Region = 0;
    int32_t MapSpaceType = 0;
    uint32_t TerrainDetailTextureId = 0;
    int32_t LockWeather = 0;
    std::vector<MapMusic> Musics;
    bool UseSky = false, UseSkyDome = false;
    float FogMin = 0, FogMax = 0;
    uint32_t FogColor = 0;
    std::vector<uint32_t> BlendTextureIds;
    std::vector<MapPartInfo> Parts;    // one for each slot
    int32_t ByteSize = 0;              // of the header itself

    int32_t Width() const { return BlockStride * MapSpace::CellsPerBlock; }    // cells along a side
    const MapPartInfo& GetPart(MapPart part) const { return Parts.at(size_t(part)); }
};

struct MapPoint {
    float X = 0, Z = 0;
    bool operator==(const MapPoint&) const = default;
};

struct Territory {
    uint32_t Version = 0;
    uint32_t Id = 0;
    int32_t CellZ = 0, CellX = 0;
    float Radius = 0;

    float X() const { return MapSpace::CellCenter(CellX); }
    float Z() const { return MapSpace::CellCenter(CellZ); }
};

/// A gate: a block that leads to another scene.
struct MapLink {
    uint32_t Version = 0;
    uint32_t LocalPinId = 0;
    int32_t BlockX = 0, BlockZ = 0;
    std::array<bool, 4> DirCaps = {};
    std::vector<std::pair<int32_t, int32_t>> ExtraPositions;

    float CenterX() const { return MapSpace::BlockCenter(BlockX); }
    float CenterZ() const { return MapSpace::BlockCenter(BlockZ); }
};

struct MapZone {
    uint32_t Version = 0;
    uint32_t Id = 0;
    int32_t Left = 0, Top = 0, Right = 0, Bottom = 0;
    uint32_t Attrib = 0;
    uint32_t ResurrectScene = 0, ResurrectTerritory = 0;
    std::optional<uint32_t> MusicId;
    std::vector<int32_t> AntiModify;
    std::vector<int32_t> Modifiers;    // five
};

/// A place for a player's stall, and where the player sits.
struct MapStall {
    uint32_t Version = 0;
    float Dir = 0;
    float X = 0, Z = 0;
    float PersonX = 0, PersonZ = 0;
    int32_t Index = 0;
    uint32_t HoxId = 0;    // model
};

struct MapWater {
    uint32_t Version = 0;
    uint8_t Id = 0;
    uint32_t WaterLibId = 0;
    float Altitude = 0;
    int32_t Dir = 0;
};

struct FlyPoint {
    int32_t HSpeed = 0;
    float YSpeed = 0;
    Base::Vec3 Position;
};

struct FlyPath {
    int32_t LineId = 0;
    std::vector<FlyPoint> Points;
};

struct TravelArea {
    uint32_t Version = 0;
    int32_t Id = 0;
    int32_t Type = 0;
    bool Cycle = false, FollowPos = false;
    std::vector<MapPoint> Points;
};

struct SceneObjectRecord {
    int32_t ObjType = 0;
    uint8_t CrVersion = 0;
    uint32_t Crid = 0;
    uint8_t Version = 0;
    uint32_t ActorId = 0;
    Base::Vec3 QuantizedPosition;
    float Dir = 0, DirX = 0, DirZ = 0;    // radians
    Formats::IO::Matrix4 Root;
    uint8_t MeshIndex = 0;
    uint8_t PlayAni = 0;
    float FixedAniPos = 0;
    float ScalingRef = 0;
    uint8_t DiffuseCount = 0;
    uint32_t MapFlag = 0;
    Base::Vec3 Scaling{1, 1, 1};
    std::string Tail;    // bytes

    std::optional<uint32_t> BuildingScriptId() const;
};

/// What a map file holds beside its cells and heights.
struct MapContent {
    std::vector<Territory> Territories;
    std::vector<MapLink> Links;
    std::vector<MapZone> Zones;
    std::vector<TravelArea> TravelAreas;
    std::vector<TravelArea> ClientNpcTerritories;
    std::vector<MapStall> Stalls;
    std::vector<MapWater> Waters;
    std::vector<FlyPath> FlyPaths;
    std::vector<SceneObjectRecord> Units;
    std::vector<SceneObjectRecord> ServerBuildings;
    std::vector<uint8_t> FindPathFlags;               // empty when the file has none
    std::optional<std::vector<uint8_t>> MuWeights;    // one a cell
    std::vector<MapPart> OpaqueParts;                 // present, but of no use here
};

/// A parsed map and what can be asked about its ground. Never changes; safe to read from any thread.
class GameMap {
public:
    static constexpr float CellSize = MapSpace::CellSize;

    static GameMap Load(const std::filesystem::path& path);
    static GameMap Load(std::string_view data, std::string_view name);
    GameMap(std::string name, MapHeader header, std::vector<MapCell> cells, std::vector<uint16_t> altitude, MapContent content);

    const std::string& Name() const { return _name; }
    bool IsServerMap() const;
    const MapHeader& Header() const { return _header; }
    int32_t Width() const { return _width; }    // cells along a side

    // In file order.
    const std::vector<Territory>& Territories() const { return _content.Territories; }
    const std::vector<MapLink>& Links() const { return _content.Links; }
    const std::vector<MapZone>& Zones() const { return _content.Zones; }
    const std::vector<TravelArea>& TravelAreas() const { return _content.TravelAreas; }
    const std::vector<TravelArea>& ClientNpcTerritories() const { return _content.ClientNpcTerritories; }
    const std::vector<MapStall>& Stalls() const { return _content.Stalls; }
    const std::vector<MapWater>& Waters() const { return _content.Waters; }
    const std::vector<FlyPath>& FlyPaths() const { return _content.FlyPaths; }
    const std::vector<SceneObjectRecord>& Units() const { return _content.Units; }
    const std::vector<SceneObjectRecord>& ServerBuildings() const { return _content.ServerBuildings; }
    const std::vector<uint8_t>& FindPathFlags() const { return _content.FindPathFlags; }
    const std::optional<std::vector<uint8_t>>& MuWeights() const { return _content.MuWeights; }
    const std::vector<MapPart>& OpaqueParts() const { return _content.OpaqueParts; }

    // Cells. Outside the map there are none that anyone may enter.
    bool ContainsCell(int32_t x, int32_t z) const { return x >= 0 && x < _width && z >= 0 && z < _width; }
    bool Contains(float x, float z) const;    // not on the border
    MapCell GetCell(int32_t x, int32_t z) const;
    MapCell GetCellAt(float x, float z) const { return GetCell(MapSpace::ToCell(x), MapSpace::ToCell(z)); }
    bool IsCellWalkable(int32_t x, int32_t z, MoveMode mode) const { return GetCell(x, z).CanPass(mode); }
    bool IsWalkable(float x, float z, MoveMode mode) const;
    void ClipToBorder(float& x, float& z, float border) const;
    std::optional<MapPoint> TryFindPlayerSpot(float x, float z,
                                              int32_t maxRadius) const;    // the nearest cell that takes a player

    // Ground.
    float GetVertexHeight(int32_t x, int32_t z) const;
    float GetHeight(float x, float z) const;

    const Territory* FindTerritory(uint32_t id) const;    // the first one, or null
    std::optional<Base::Vec3> GetBirthPoint(uint32_t territoryId) const;

    // Whether one can move in a straight line, and how much of the way (0..1).
    bool SegmentWalkable(float x0, float z0, float x1, float z1, MoveMode mode) const;
    bool TraceSegment(float x0, float z0, float x1, float z1, MoveMode mode, float& reachedFraction) const;
    static float Clamp01(float v);

private:
    std::string _name;
    MapHeader _header;
    int32_t _width;
    std::vector<MapCell> _cells;        // x + z * width
    std::vector<uint16_t> _altitude;    // of the corners: x + z * (width + 1)
    MapContent _content;
};

}
