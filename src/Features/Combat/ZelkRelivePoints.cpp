/*
 * Finds the relive points of a scene in its map file and remembers them per scene. ForScene serves
 * from the cache or calls Read, which looks the scene up, resolves its map, loads the territory
 * part and hands it to Parse. Failures of the kind Base::Error turn into an empty list with the
 * reason in LastError. The cache belongs to one GameDataRoot and is emptied when another takes its
 * place.
 */
#include "Features/Combat/ZelkRelivePoints.h"

#include "Base/Bytes.h"
#include "Base/Files.h"
#include "Game/Client/ZelkClientData.h"
#include "GameData/GameDataRoot.h"
#include "GameData/Maps/GameMapReader.h"
#include "GameData/Maps/MapSpace.h"
#include "GameData/Scenes/SceneLibrary.h"

namespace Zelk::World::ZelkRelivePoints {

using namespace GameData::Maps;

namespace {

// Empty results are kept too, so a scene that failed isn't read again until the cache is cleared.
std::map<int32_t, Points> cache;
// Weak, so that the cache doesn't keep old game data alive.
std::weak_ptr<const GameData::GameDataRoot> cacheOf;

/// Null without that part. Only the head of the file and the part itself are read.
std::optional<std::string> ReadTerritory(const std::filesystem::path& map)
{
    // Upper limit for the first read; a shorter file is read whole.
    constexpr int64_t headSize = 65536;
    const Base::Files::Reader file(map);
    const MapHeader header = GameMapReader::ReadHeader(file.Read(0, std::min(file.Size(), headSize)));
    const MapPartInfo& part = header.GetPart(MapPart::Territory);
    return part.Present() ? std::optional(file.Read(part.Offset, part.Size)) : std::nullopt;
}

}

Points ForScene(int32_t scene)
{
    // The override bypasses the cache and LastError; nullopt from it means no points.
    if (Override)
        return Override(scene).value_or(None);
    const auto data = scene < 0 ? nullptr : Game::ZelkClientData::Data();
    if (!data)
        return None;
    // Stores the current data and compares it with the previous one. If that has expired, lock()
    // gives null, which also differs from data and clears the cache.
    if (std::exchange(cacheOf, data).lock() != data)
        cache.clear();
    // LastError changes only when a scene is really read; a cache hit leaves it alone.
    if (!cache.contains(scene))
        cache[scene] = Read(*data, scene, LastError);
    return cache[scene];
}

void ClearCache()
{
    cache.clear();
    cacheOf.reset();
}

Points Read(const GameData::GameDataRoot& data, int32_t scene, std::optional<std::string>& why)
{
    why.reset();
    // Holds what is being looked at right now, so that the catch below can name it: first the
    // index, later the map.
    std::string name = "Scene.idx";
    try {
        const auto* info = data.Scenes().Find(uint32_t(scene));
        if (!info) {
            why = Base::Format("Scene.idx'te sahne {0} yok", scene);
            return None;
        }
        name = info->MapBaseName();
        const auto map = data.ResolveMapPath(name);
        if (const auto part = map ? ReadTerritory(*map) : std::nullopt)
            return Parse(*part);
        // Reached for two reasons, told apart by map: the file wasn't found, or it has no
        // territory part.
        why = map ? name + ": TERRITORY yok" : "harita yok: " + name;
    } catch (const Base::Error& error) {
        why = name + ": " + error.what();
    }
    return None;
}

Points Parse(std::string_view part)
{
    constexpr size_t listAt = 4, recordSize = 20, cellZAt = 8, cellXAt = 12;
    const size_t count = Base::LoadOr<uint32_t>(part, 0, 0);
    Points points;
    // Stops at the stated count or at the last whole record. With a count of 3 and 44 bytes, the
    // records at 4 and 24 fit and the one at 44 doesn't, which gives two points. Z comes before x
    // in the record, but x goes first in the point.
    for (size_t at = listAt; points.size() < count && at + recordSize <= part.size(); at += recordSize)
        points.push_back({MapSpace::CellOrigin(Base::Load<int32_t>(part, at + cellXAt)),
                          MapSpace::CellOrigin(Base::Load<int32_t>(part, at + cellZAt))});
    return points;
}

}
