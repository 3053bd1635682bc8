/*
 * Offers the words, colours and pictures for the season pass, its status, its claims and its
 * perks.
 */
#pragma once

#include "Engine/Core/Math.h"
#include "Features/Season/TalvorPlatRules.h"
#include "UI/Season/TalvorTexts.h"

namespace Zelk::Talvor {
class ZelkTalvorSeason;
}

/// Texts of the season pass.
namespace Zelk::UI::TalvorPlatTexts {

using Talvor::TalvorPlatInfo;
using Talvor::TalvorPlatPhase;

// Keys given to this T belong to the pass, so a key such as RES_OK can read differently here than
// in the other season texts.
inline constexpr TalvorTextArea T{"PLAT"};
constexpr Engine::Color Warn{0.95f, 0.55f, 0.42f, 1}, Platinum{0.86f, 0.88f, 0.93f, 1};
Engine::Color ColorOf(TalvorPlatPhase phase);

inline std::string P(int32_t v) { return std::to_string(v); }
std::string Date(int64_t unix);
std::string Pill(TalvorPlatPhase phase, int64_t left, bool trial);
std::string PillTip(const Talvor::ZelkTalvorSeason* m);
std::string Result(uint8_t tier, uint16_t res);    // of a claim on the pass's path

struct StatusText {
    std::string Title, Body;
};
StatusText Status(const Talvor::ZelkTalvorSeason* m);
// No value means that the change of phase calls for no notice.
std::optional<std::string> Notice(TalvorPlatPhase old, TalvorPlatPhase now, int64_t left, bool natural, bool trial);

// Perk keys are compared in lower case, so "HIZ" would lose its number.
std::string PerkTitle(std::string_view key, const TalvorPlatInfo* p);
std::string PerkBody(std::string_view key, const TalvorPlatInfo* p, bool active);
std::shared_ptr<Engine::Sprite> PerkIcon(std::string_view key);
constexpr bool RewardPerk(std::string_view key) { return key == "yol" || key == "giris"; }    // a trial lacks these

}
