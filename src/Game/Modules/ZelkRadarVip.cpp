/*
 * Asks the server for the radar marks of a whole region when the player enters one of its scenes,
 * and keeps the answers by scene. Entering the world leads to OnSceneLoaded, which sends one query
 * for each known scene; the replies come back through OnEvent. A full list must arrive for a scene
 * before single additions to it are taken. Leaving the world clears both the marks and the region,
 * so the next entry asks again.
 */
#include "Game/Modules/ZelkRadarVip.h"

#include "Base/Bytes.h"
#include "Game/Client/ZelkClientData.h"
#include "GameData/GameDataRoot.h"
#include "GameData/Scenes/SceneLibrary.h"
#include "GameData/Scenes/SectionLibrary.h"
#include "Protocol/Game/Core/ArchiveReader.h"

#include <set>

namespace Zelk::Game {

using Base::Format;
using Base::Load;
using Protocol::Game::SPackMessage;
using namespace Protocol::Game::FmiCmd;

std::optional<uint32_t> ZelkRadarVip::DefaultSectionOf(int32_t scene)
{
    const auto* info = ZelkClientData::Scene(scene);
    return info ? std::optional(info->ParentSectionId) : std::nullopt;
}

std::optional<std::vector<int32_t>> ZelkRadarVip::DefaultScenesOf(uint32_t section)
try {
    const auto data = ZelkClientData::Data();
    const auto* info = data ? data->Sections().Find(section) : nullptr;
    if (!info)
        return std::nullopt;
    std::vector<int32_t> scenes;
    for (const auto& unit : info->Units)
        scenes.push_back(int32_t(unit.SceneId));
    return scenes;
} catch (const Base::Error&) {    // there are no marks without a readable list
    return std::nullopt;
}

void ZelkRadarVip::OnSceneLoaded(int32_t scene)
{
    const auto region = SectionOf(scene);
    // Moving between scenes of one region sends nothing, and the marks already received stay.
    if (!region || Section == region)
        return;
    // Set before the scenes are looked up, so a region without a readable list is not tried again
    // until the region changes or the stay ends.
    Section = region;
    const auto scenes = ScenesOf(*region);
    if (!scenes)
        return;
    std::set<int32_t> asked;
    for (size_t i = 0; i < std::min(scenes->size(), MaxSectionUnits); i++) {
        const int32_t each = (*scenes)[i];
        // Only known scenes enter the set, so its size is also the number of queries sent. Skipped
        // entries still count towards MaxSectionUnits.
        if (!SceneKnown(each) || !asked.insert(each).second)
            continue;
        Link.Raw(FMI_CTOS_GS_RADAR_QUERY_VIPLIST, uint16_t(each), AnyGroup, 0, {}, Format("radar VIP listesi sahne {0}", each));
        QueriesSent++;
    }
    Ev(Format("radar bölgesi {0}: {1} sahne için 18207", *region, asked.size()));
}

void ZelkRadarVip::OnLeftWorld()
{
    Section.reset();
    Vips.clear();
}

void ZelkRadarVip::OnEvent(const Net::NetEvent& e)
{
    if (const auto* list = Is(e, FMI_STOC_RADAR_QUERY_VIPLIST_RETURN))
        OnList(*list);
    else if (const auto* added = Is(e, FMI_STOC_ADD_RADAR_VIP))
        OnAdded(*added);
}

ZelkRadarVipInfo ZelkRadarVip::Read(std::string_view payload, size_t offset)
{
    // The caller must make sure that InfoSize bytes follow the offset.
    return {.Erid = Load<int32_t>(payload, offset),
            .X = Protocol::Game::Finite(Load<float>(payload, offset + 4)),
            .Z = Protocol::Game::Finite(Load<float>(payload, offset + 8)),
            .NameTextId = Load<uint32_t>(payload, offset + 12),
            .IconType = Load<int32_t>(payload, offset + 16)};
}

void ZelkRadarVip::OnList(const SPackMessage& m)
{
    constexpr size_t countAt = 8, listAt = 12;
    if (m.Para2 == 0 || m.Para2 == None || m.Data.size() < listAt)
        return;
    // The announced count is cut to the whole records present: 52 bytes hold (52 - 12) / 20 = 2,
    // even if five are announced.
    const size_t count = std::min<size_t>(Load<uint32_t>(m.Data, countAt), (m.Data.size() - listAt) / InfoSize);
    // This creates the scene's entry even for an empty list, and OnAdded depends on that entry.
    std::vector<ZelkRadarVipInfo>& vips = Vips[m.Para1];
    vips.clear();
    for (size_t i = 0; i < count; i++)
        vips.push_back(Read(m.Data, listAt + i * InfoSize));
    Ev(Format("13373 radar VIP sahne {0}: {1}", m.Para1, count));
    VipsChanged.Raise(m.Para1);
}

void ZelkRadarVip::OnAdded(const SPackMessage& m)
{
    const auto scene = Vips.find(m.Para1);
    if (m.Data.size() != InfoSize || scene == Vips.end())
        return;
    scene->second.push_back(Read(m.Data, 0));
    Ev(Format("13374 radar VIP eklendi sahne {0}: {1}", m.Para1, scene->second.back().ToString()));
    VipsChanged.Raise(m.Para1);
}

}
