/*
 * Plans the way between scenes from the client's own data. PlanScenes asks Crossings for the chain
 * of links, which Search finds breadth first, and LegOf then turns each link into a gate position
 * read from that scene's map. The outcome is a list of legs in walking order, or nothing with the
 * reason in `why`. IsTableNpcName answers a separate question from the same data.
 */
#include "Features/Travel/ZelkAutoPath.h"
#include "Features/Travel/ZelkGates.h"
#include "Game/Client/ZelkClientData.h"
#include "GameData/GameDataRoot.h"
#include "GameData/Maps/GameMap.h"
#include "GameData/Scenes/SceneLibrary.h"
#include "GameData/Tables/NpcTable.h"

#include <unordered_set>

// What the legacy client's data say about ways between scenes.

namespace Zelk::World {

using Base::Format;
using GameData::GameDataRoot;
using GameData::Scenes::SceneLink;

namespace {

struct Crossing {
    uint32_t From;
    // Points into the scene's Links and is null for the start, so the data must outlive the
    // crossing; PlanScenes holds them by shared pointer meanwhile.
    const SceneLink* Link;
};

/// How each scene is reached first, as far as it takes to reach `to`.
std::unordered_map<uint32_t, Crossing> Search(const GameData::Scenes::SceneLibrary& scenes, uint32_t from, uint32_t to)
{
    // The start is entered as already reached, so a link leading back to it can't give it a
    // predecessor.
    std::unordered_map<uint32_t, Crossing> previous{{from, {from, nullptr}}};
    std::vector<uint32_t> queue{from};
    // The queue grows inside the loop, so it is walked by index; an iterator could be left
    // dangling when the vector reallocates.
    for (size_t next = 0; next < queue.size() && queue[next] != to; next++) {
        const uint32_t id = queue[next];
        if (const auto* scene = scenes.Find(id))
            for (const SceneLink& link : scene->Links)
                if (previous.try_emplace(link.RemoteSceneId, Crossing{id, &link}).second)
                    queue.push_back(link.RemoteSceneId);
    }
    return previous;
}

/// In the order of walking; empty: there is no way.
std::vector<Crossing> Crossings(const GameDataRoot& data, uint32_t from, uint32_t to)
{
    std::unordered_map<uint32_t, Crossing> previous;
    try {
        previous = Search(data.Scenes(), from, to);
    } catch (const Base::Error&) {    // without a list of scenes none is joined to another
    }
    std::vector<Crossing> way;
    // Goes backwards from the goal and inserts at the front: for 1→2→3 it takes the crossing into
    // 3, then the one into 2, and stops at 1.
    if (previous.contains(to))
        for (uint32_t scene = to; scene != from; scene = way.front().From)
            way.insert(way.begin(), previous.at(scene));
    return way;
}

std::optional<AutoPathLeg> LegOf(const GameDataRoot& data, const Crossing& crossing, std::string& why)
{
    std::string failure;
    const auto pins = ZelkGates::ReadLinks(data, data.Scenes().Get(crossing.From).MapBaseName(), failure);
    if (!pins) {
        why = Format("sahne {0} haritası okunamadı: {1}", crossing.From, failure);
        return std::nullopt;
    }
    const auto pin = std::ranges::find(*pins, crossing.Link->LocalPin, &GameData::Maps::MapLink::LocalPinId);
    // A pin whose centre has a negative X counts as no gate, the same as a pin that isn't there.
    if (pin != pins->end() && pin->CenterX() >= 0)
        return AutoPathLeg{int32_t(crossing.From), int32_t(crossing.Link->RemoteSceneId), pin->CenterX(), pin->CenterZ()};
    why = Format("sahne {0} haritasında pin {1} geçidi yok", crossing.From, crossing.Link->LocalPin);
    return std::nullopt;
}

}

std::shared_ptr<const GameDataRoot> ZelkAutoPath::Data()
{
    return Game::ZelkClientData::Root.empty() ? nullptr : Game::ZelkClientData::Data();
}

std::optional<bool> ZelkAutoPath::IsTableNpcName(uint32_t nameTextId)
{
    static std::optional<std::unordered_set<uint32_t>> names;
    const auto data = Data();
    // Without client data the answer is unknown, not no.
    if (!data)
        return std::nullopt;
    if (!names) {
        // Fetched before the set is created, so if this throws, the next call tries again instead
        // of finding an empty set.
        const auto& rows = data->Npcs().Rows;
        names.emplace();
        for (const auto& row : rows)
            names->insert(row.NameTextId);
    }
    return names->contains(nameTextId);
}

std::optional<std::vector<AutoPathLeg>> ZelkAutoPath::PlanScenes(int32_t from, int32_t to, std::string& why)
{
    why.clear();
    std::vector<AutoPathLeg> legs;
    // Already there: an empty list is success and needs no client data, whereas nullopt means
    // failure.
    if (from == to)
        return legs;
    const auto data = Data();
    if (!data) {
        why = "istemci verisi yok (Scene.idx)";
        return std::nullopt;
    }
    for (const Crossing& crossing : Crossings(*data, uint32_t(from), uint32_t(to))) {
        const auto leg = LegOf(*data, crossing, why);
        // One gate that can't be found spoils the whole plan, and `why` already holds the reason
        // from LegOf.
        if (!leg)
            return std::nullopt;
        legs.push_back(*leg);
    }
    if (!legs.empty())
        return legs;
    why = Format("sahne {0} → {1} bağlantısı yok", from, to);
    return std::nullopt;
}

}
