/*
 * Works out the gates of a scene by matching the pins in its map file with the links in the scene
 * list, and tells whether a position stands on one. ForScene computes a list once and keeps it
 * until the game data is replaced or ClearCache is called. Compute reads the map files through
 * ReadLinks, which turns failures into a reason in words. The id of the gates' effect comes
 * separately, from the client's configuration.
 */
#include "Features/Travel/ZelkGates.h"

#include "Base/ConfigKey.h"
#include "Base/Files.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Features/Travel/ZelkAutoPath.h"
#include "Game/Client/ZelkClientData.h"
#include "GameData/GameDataRoot.h"
#include "GameData/Maps/GameMapReader.h"
#include "GameData/Scenes/SceneLibrary.h"

namespace Zelk::World {

using namespace GameData::Maps;
using Base::Format;
using GameData::GameDataRoot;

namespace {

using Pins = std::optional<std::vector<MapLink>>;

std::map<int32_t, ZelkGates::List> cache;
// Holding the data keeps its address from being reused, so a differing pointer reliably means
// other data.
std::shared_ptr<const GameDataRoot> cachedFrom;

Engine::Rect AreaOf(const ZelkGate& gate)
{
    ZelkGate last = gate;
    // The area reaches from the gate's own block to the last extra one, which has to lie at the
    // greater x and z. With centres at (10, 10) and (14, 10) and a range of 3 it starts at (7, 7)
    // and measures 10 by 6.
    if (!gate.MultiBlocks.empty())
        std::tie(last.BlockX, last.BlockZ) = gate.MultiBlocks.back();
    const Base::Vec2 range{ZelkGate::EntryRange, ZelkGate::EntryRange};
    const Base::Vec2 corner = gate.Centre() - range, size = last.Centre() + range - corner;
    return {corner.X, corner.Y, size.X, size.Y};
}

ZelkGates::List Compute(const GameDataRoot& root, int32_t sceneId, std::string& why)
{
    using GameData::Scenes::SceneLink;
    constexpr uint32_t compassDirections = 4;    // links in one of them join the edges of two maps

    const auto* scene = root.Scenes().Find(uint32_t(sceneId));
    if (!scene)
        why = Format("Scene.idx'te sahne {0} yok", sceneId);
    const Pins pins = scene ? ZelkGates::ReadLinks(root, scene->MapBaseName(), why) : std::nullopt;
    if (!pins)
        return {};

    ZelkGates::List gates;
    // Failed reads are kept as well, so a remote map that several pins lead to is read once.
    std::map<uint32_t, Pins> remotePins;
    for (const MapLink& pin : *pins) {
        const auto link = std::ranges::find(scene->Links, pin.LocalPinId, &SceneLink::LocalPin);
        // Directions 0 to 3 are passed over, as are pins without a link and links that forbid
        // entry.
        if (link == scene->Links.end() || uint32_t(link->LinkDir) < compassDirections || link->NoEntry)
            continue;
        const auto* remote = link->RemoteSceneId == 0xFFFFFFFF ? nullptr : root.Scenes().Find(link->RemoteSceneId);
        if (!remote)
            continue;
        // Why a remote map couldn't be read is dropped: it costs the gates leading there, but
        // isn't an error of this scene.
        if (std::string ignored; !remotePins.contains(remote->Id))
            remotePins[remote->Id] = ZelkGates::ReadLinks(root, remote->MapBaseName(), ignored);
        const Pins& beyond = remotePins[remote->Id];
        // A gate needs its pin at both ends; one whose counterpart is absent from the remote map
        // is left out.
        if (!beyond || std::ranges::find(*beyond, link->RemotePin, &MapLink::LocalPinId) == beyond->end())
            continue;
        gates.push_back({.Scene = sceneId,
                         .RemoteScene = int32_t(remote->Id),
                         .Pin = pin.LocalPinId,
                         .RemotePin = link->RemotePin,
                         .RemoteNameTextId = remote->NameTextId,
                         .BlockX = pin.BlockX,
                         .BlockZ = pin.BlockZ,
                         .MultiBlocks = pin.ExtraPositions});
        gates.back().CheckRect = AreaOf(gates.back());
    }
    return gates;
}

/// The legacy client takes the value only when it follows the '=' at once.
int32_t ReadEffectId(const std::string& root)
{
    const auto text = root.empty() ? std::nullopt : Game::ZelkClientData::TryRead("data/System.cfg");
    for (const std::string_view rawLine : Base::SplitLines(text ? std::string_view(*text) : "")) {
        const std::string_view line = Base::Trim(rawLine);
        const size_t equals = line.find('=');
        // The name is compared as a prefix, without regard to case.
        if (!Base::StartsWithIgnoreCase(line, "r_HOXEffect_OutPort"_key.Name()) || equals == line.npos)
            continue;
        const std::string_view value = line.substr(equals + 1);
        // "=812;x" gives 812. "= 812" is cut at the leading space, leaves nothing to parse and so
        // gives the default.
        const int32_t id = Base::ParseInt(value.substr(0, value.find_first_of(";/ \t"))).value_or(0);
        // The first line that matches decides, even if its value is unusable.
        return id > 0 ? id : ZelkGates::OutPortEffectDefault;
    }
    return ZelkGates::OutPortEffectDefault;
}

}

bool ZelkGate::IsJumpBlock(int32_t bx, int32_t bz) const
{
    // Extra blocks replace the single one: if there are any, the gate's own block counts only when
    // it is among them.
    return MultiBlocks.empty() ? bx == BlockX && bz == BlockZ : std::ranges::count(MultiBlocks, std::pair(bx, bz)) > 0;
}

std::vector<Base::Vec2> ZelkGate::JumpCorners() const
{
    if (MultiBlocks.empty())
        return {Corner()};
    std::vector<Base::Vec2> corners;
    for (const auto& [x, z] : MultiBlocks)
        corners.push_back(Base::Vec2{float(x), float(z)} * BlockSize);
    return corners;
}

std::string ZelkGate::ToString() const
{
    return Format("sahne {0} pin {1} blok ({2},{3}) → sahne {4}", Scene, Pin, BlockX, BlockZ, RemoteScene);
}

const ZelkGates::List& ZelkGates::ForScene(int32_t scene)
{
    static const List none;
    static std::map<int32_t, List> overridden;
    // The list is stored so that the returned reference outlives the call. The next call for the
    // same scene overwrites it.
    if (Override)
        return overridden[scene] = Override(scene);
    const auto root = scene < 0 ? nullptr : ZelkAutoPath::Data();
    if (!root)
        return none;
    // New data empties the cache, which ends the references handed out before.
    if (std::exchange(cachedFrom, root) != root)
        cache.clear();

    // The entry exists before the work is done, so a failure leaves an empty list that isn't
    // computed again until the cache is cleared. LastError speaks of the last computed scene, not
    // of one served from the cache.
    const auto [entry, isNew] = cache.try_emplace(scene);
    if (isNew) {
        LastError.clear();
        try {
            entry->second = Compute(*root, scene, LastError);
        } catch (const std::exception& error) {    // the list of scenes can't be read
            LastError = error.what();
        }
    }
    return entry->second;
}

void ZelkGates::ClearCache()
{
    cache.clear();
    cachedFrom = nullptr;
}

bool ZelkGates::OnJumpBlock(const List& gates, float x, float z)
{
    // Rounding down, not towards zero, puts a position just below 0 into block -1 instead of block
    // 0.
    const auto blockOf = [](float position) { return Base::ToInt(std::floor(position / ZelkGate::BlockSize)); };
    return std::ranges::any_of(gates, [&](const ZelkGate& gate) { return gate.IsJumpBlock(blockOf(x), blockOf(z)); });
}

const ZelkGate* ZelkGates::At(const List& gates, float x, float z)
{
    // The point must be on a jump block of some gate and also within a gate's rectangle. The
    // result points into the given list, so that list must outlive it.
    if (OnJumpBlock(gates, x, z))
        for (const ZelkGate& gate : gates)
            if (const Engine::Rect& area = gate.CheckRect; x >= area.X && x <= area.Right() && z >= area.Y && z <= area.Top())
                return &gate;
    return nullptr;
}

int32_t ZelkGates::OutPortEffectId()
{
    static int32_t id = 0;
    static std::string readFrom;
    // Read again when the data folder changes; otherwise the id found first is kept.
    if (id <= 0 || readFrom != Game::ZelkClientData::Root)
        id = ReadEffectId(readFrom = Game::ZelkClientData::Root);
    return id;
}

std::optional<std::vector<MapLink>> ZelkGates::ReadLinks(const GameDataRoot& root, const std::string& mapName, std::string& why)
{
    constexpr int64_t longestHeader = 65536;
    try {
        const auto path = root.ResolveMapPath(mapName);
        if (!path) {
            why = "harita yok: " + mapName;
            return std::nullopt;
        }
        // Only the beginning of the file is read for the header, or the whole of a shorter file;
        // the link part is then fetched by its offset and size.
        const Base::Files::Reader file(*path);
        const MapPartInfo part =
            GameMapReader::ReadHeader(file.Read(0, std::min(file.Size(), longestHeader))).GetPart(MapPart::LinkInfo);
        if (part.Present())
            return GameMapReader::ReadLinkInfo(file.Read(part.Offset, part.Size));
        why = mapName + ": LINKINFO yok";
    } catch (const std::exception& error) {
        // Unreadable files end here as a reason and an empty result, so one bad remote map doesn't
        // break off the list in Compute.
        why = mapName + ": " + error.what();
    }
    return std::nullopt;
}

}
