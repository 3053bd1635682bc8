#pragma once

#include "Game/Modules/ZelkModule.h"

#include <functional>
#include <map>

namespace Zelk::Game {

/// Somebody whom the radar shows: a shop, a storekeeper.
struct ZelkRadarVipInfo {
    int32_t Erid = 0;
    float X = 0, Z = 0;
    uint32_t NameTextId = 0;
    int32_t IconType = 0;

    std::string ToString() const
    {
        return Base::Format("#{0} ({1:0.#}, {2:0.#}) ad {3} simge {4}", Erid, X, Z, NameTextId, IconType);
    }
};

/// Keeps whom the radar shows in the scenes around the player. They are asked for once for each region.
class ZelkRadarVip : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    static constexpr uint8_t AnyGroup = 255;
    static constexpr size_t MaxSectionUnits = 100, InfoSize = 20;

    std::map<int32_t, std::vector<ZelkRadarVipInfo>> Vips;    // by scene
    Base::Event<int32_t> VipsChanged;                         // the scene
    std::optional<uint32_t> Section;                          // the region that was asked for last
    int32_t QueriesSent = 0;

    // From the client's data; a test has its own.
    std::function<std::optional<uint32_t>(int32_t scene)> SectionOf = &DefaultSectionOf;
    std::function<std::optional<std::vector<int32_t>>(uint32_t section)> ScenesOf = &DefaultScenesOf;
    std::function<bool(int32_t scene)> SceneKnown = [](int32_t scene) { return DefaultSectionOf(scene).has_value(); };
    static std::optional<uint32_t> DefaultSectionOf(int32_t scene);
    static std::optional<std::vector<int32_t>> DefaultScenesOf(uint32_t section);

    void OnSceneLoaded(int32_t scene);
    static ZelkRadarVipInfo Read(std::string_view payload, size_t offset);

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnEnteredWorld() override { OnSceneLoaded(Link.Scene); }
    void OnLeftWorld() override;

private:
    void OnList(const Protocol::Game::SPackMessage& m);
    void OnAdded(const Protocol::Game::SPackMessage& m);
};

}
