#include "Features/Chat/ChatTalkConfig.h"

#include "Game/Client/ZelkFormulaCfg.h"

namespace Zelk::Chat {

using Game::ZelkFormulaCfg;

ChatTalkConfig ChatTalkConfig::Load()
{
    ChatTalkConfig config;
    const std::pair<int32_t&, const char*> keys[] = {{config.ShoutMinLevel, "nCanShoutLevel"},
                                                     {config.SceneMinLevel, "SceneChatMinLevel"},
                                                     {config.EnounceMinLevel, "dwTianyinTextMinLevel"},
                                                     {config.SpanZoneMinLevel, "dwSpanZoneTextMinLevel"},
                                                     {config.GateItem, "CHAT_ITEM_GATE_ID"},
                                                     {config.ZoneItem, "CHAT_ITEM_ZONE_ID"},
                                                     {config.EnounceItem, "CHAT_ITEM_ENOUNCE_ID"},
                                                     {config.SpanZoneItem, "CHAT_ITEM_SPANZONE_ID"},
                                                     {config.NearTime, "CHAT_CURRENTREGION_TIME"},
                                                     {config.TeamTime, "CHAT_TEAM_TIME"},
                                                     {config.ShoutTime, "CHAT_SHOUT_TIME"},
                                                     {config.CorpsTime, "CHAT_CORPS_TIME"},
                                                     {config.PrivateTime, "CHAT_PRIVATE_TIME"},
                                                     {config.GateShoutTime, "CHAT_ITEM_GATE_SHOUT_TIME"},
                                                     {config.AnnounceTime, "CHAT_ITEM_ANNOUCE_TIME"}};
    for (const auto& [value, key] : keys)
        value = ZelkFormulaCfg::Get(key, value);
    for (int32_t tier = 0; int32_t& seconds : config.WorldCallCooldown)
        seconds = ZelkFormulaCfg::Get("WorldCallCoolDown" + std::to_string(tier++), seconds);

    constexpr int32_t MostScenes = 256;
    std::vector<int32_t> scenes;
    for (int32_t i = 0, count = std::min(ZelkFormulaCfg::Get("NumBirthScenes", -1), MostScenes); i < count; i++)
        if (const int32_t scene = ZelkFormulaCfg::Get("BirthScene" + std::to_string(i), -1); scene >= 0)
            scenes.push_back(scene);
    if (!scenes.empty())
        config.BirthScenes = std::move(scenes);
    return config;
}

bool ChatTalkConfig::IsBirthScene(int32_t scene) const { return scene != -1 && std::ranges::count(BirthScenes, scene) > 0; }

}
