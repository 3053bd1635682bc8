/*
 * Fills the chat limits from the formula parameters, with the struct's initial values as fallback.
 * Load builds a fresh config on each call and keeps nothing, so a caller holds on to the result
 * and asks IsBirthScene of it.
 */
#include "Features/Chat/ChatTalkConfig.h"

#include "Game/Client/ZelkFormulaCfg.h"

namespace Zelk::Chat {

using Game::ZelkFormulaCfg;

ChatTalkConfig ChatTalkConfig::Load()
{
    ChatTalkConfig config;
    // Each pair holds a reference to a field of config, so the assignment in the loop below writes
    // straight into it, although the pairs are const. A new parameter needs only its field and a
    // line here.
    const std::pair<int32_t&, Base::ConfigKey> keys[] = {{config.ShoutMinLevel, "nCanShoutLevel"_key},
                                                         {config.SceneMinLevel, "SceneChatMinLevel"_key},
                                                         {config.EnounceMinLevel, "dwTianyinTextMinLevel"_key},
                                                         {config.SpanZoneMinLevel, "dwSpanZoneTextMinLevel"_key},
                                                         {config.GateItem, "CHAT_ITEM_GATE_ID"_key},
                                                         {config.ZoneItem, "CHAT_ITEM_ZONE_ID"_key},
                                                         {config.EnounceItem, "CHAT_ITEM_ENOUNCE_ID"_key},
                                                         {config.SpanZoneItem, "CHAT_ITEM_SPANZONE_ID"_key},
                                                         {config.NearTime, "CHAT_CURRENTREGION_TIME"_key},
                                                         {config.TeamTime, "CHAT_TEAM_TIME"_key},
                                                         {config.ShoutTime, "CHAT_SHOUT_TIME"_key},
                                                         {config.CorpsTime, "CHAT_CORPS_TIME"_key},
                                                         {config.PrivateTime, "CHAT_PRIVATE_TIME"_key},
                                                         {config.GateShoutTime, "CHAT_ITEM_GATE_SHOUT_TIME"_key},
                                                         {config.AnnounceTime, "CHAT_ITEM_ANNOUCE_TIME"_key}};
    // The field's present value is handed over as the fallback, so a missing key leaves the
    // default.
    for (const auto& [value, key] : keys)
        value = ZelkFormulaCfg::Get(key, value);
    // The four cooldowns use the same key with the numbers 0 to 3, in the order of the array.
    for (size_t tier = 0; int32_t& seconds : config.WorldCallCooldown)
        seconds = ZelkFormulaCfg::Get("WorldCallCoolDown"_key.With(tier++), seconds);

    constexpr int32_t MostScenes = 256;
    std::vector<int32_t> scenes;
    // Without a count the fallback of -1 skips the loop, and the cap keeps a huge count from
    // costing as many lookups. Entries that are missing or negative are left out, so the list may
    // be shorter than the count.
    for (int32_t i = 0, count = std::min(ZelkFormulaCfg::Get("NumBirthScenes"_key, -1), MostScenes); i < count; i++)
        if (const int32_t scene = ZelkFormulaCfg::Get("BirthScene"_key.With(size_t(i)), -1); scene >= 0)
            scenes.push_back(scene);
    // The built-in scenes are replaced as a whole, never mixed, and stay if not one valid scene
    // was read.
    if (!scenes.empty())
        config.BirthScenes = std::move(scenes);
    return config;
}

// -1 is ruled out before the search, so an unknown scene does not count even if the list held that
// number.
bool ChatTalkConfig::IsBirthScene(int32_t scene) const { return scene != -1 && std::ranges::count(BirthScenes, scene) > 0; }

}
