#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Core/Math.h"
#include "Engine/Ui/Text/Markup.h"

#include <functional>
#include <span>

namespace Zelk::Game {
class ZelkGameClient;
class ZelkNpc;
}

/// The guild's line over the head of a player, or of an NPC that guilds can hold.
namespace Zelk::Social::ZelkCorpsBillboard {

using Engine::Ui::Markup;

constexpr Engine::Color Color{1, 219 / 255.0f, 18 / 255.0f};
constexpr const char* ColorHex = "FFDB12";
constexpr const char *HideSelfKey = "ui_HideSelfCorps", *HideOtherKey = "ui_HideOtherPlayerCorps";
constexpr int32_t CampRed = 1, CampBlue = 2;    // who fights for a camp shows no guild
constexpr uint32_t Invalid = 0xFFFFFFFF;        // no guild
constexpr uint32_t Nobody = 0xFFFFFFFE;         // an NPC that could be held, and isn't
constexpr uint32_t AllyPrefixId = 92422, NpcOccupiedId = 24886, NpcNobodyId = 24882, MonsterNoOwnerId = 91881;
constexpr int32_t CrossBattleScene = 169;

extern std::function<bool(std::string_view key)> Setting;

// Empty where there is nothing to show, and until the server has told the guild's name.
Markup LineFor(const Engine::Ref<Game::ZelkGameClient>& client, uint32_t crid);
Markup NpcLineFor(const Engine::Ref<Game::ZelkNpc>& npc);

// The pieces. Names come out harmless; all other texts are the game's own and may hold tags.
std::string Text(uint32_t corps, uint32_t rank, uint32_t mine, std::span<const uint32_t> myFriends, std::string_view name,
                 std::string_view allyPrefix, std::string_view rankName);
std::string NpcText(uint32_t corps, bool funcNpc, bool monster, std::string_view name, std::string_view occupiedTpl,
                    std::string_view nobody, std::string_view noOwner);
Markup Rich(std::string_view text);
bool AllyPrefix(uint32_t mine, uint32_t other, std::span<const uint32_t> myFriends);
bool Shown(bool self, bool hideSelf, bool hideOther, int32_t camp);
inline bool InitShows(bool funcNpc, bool monster, int32_t scenePhy)
{
    return funcNpc || (monster && scenePhy == CrossBattleScene);
}
std::string RankName(int32_t rank);
std::string AllyPrefixText();
std::string Txt(uint32_t id);

}
