#pragma once

#include <array>
#include <cstdint>
#include <vector>

namespace Zelk::Chat {

/// What the channels ask of a speaker, from the game's formula parameters.
struct ChatTalkConfig {
    int32_t ShoutMinLevel = 10, SceneMinLevel = 10, EnounceMinLevel = 20, SpanZoneMinLevel = 20;
    int32_t GateItem = 440513, ZoneItem = 440514, EnounceItem = 440515, SpanZoneItem = 440600;    // that a line uses up
    std::vector<int32_t> BirthScenes = {31, 99, 100, 101};    // where beginners may speak to the scene

    // Seconds between two lines.
    int32_t NearTime = 2, TeamTime = 2, ShoutTime = 90, CorpsTime = 5, PrivateTime = 2, GateShoutTime = 20, AnnounceTime = 2;
    std::array<int32_t, 4> WorldCallCooldown = {160, 140, 120, 100};    // by the tier of reputation

    static ChatTalkConfig Load();
    bool IsBirthScene(int32_t scene) const;
};

}
