/*
 * Offers the wording of the season card: headings, time left, claim answers, rewards and rank
 * lists.
 */
#pragma once

#include "Game/Texts/ZelkUiNumbers.h"
#include "UI/Season/TalvorTexts.h"

namespace Zelk::Protocol::Game {
struct TalvorSeasonInfo;
}

namespace Zelk::Talvor {
struct TalvorCardRewardDef;
}

/// Texts of the season card and its rank lists.
namespace Zelk::UI::TalvorSeasonTexts {

using Protocol::Game::TalvorSeasonInfo;
using ZelkUiText::Num;

inline constexpr TalvorTextArea T{"SZN"};

std::string Span(int64_t seconds);    // "2 gün 3 saat"

// Over is empty for an unknown season, and equals Name when the season has no name of its own.
struct Heading {
    std::string Over, Name;
};
Heading Names(const TalvorSeasonInfo* info);
std::string FullName(const TalvorSeasonInfo* info);
std::string StateLine(const TalvorSeasonInfo* info, int64_t now);

std::string TierName(int32_t tier);
// Empty for a code without words.
std::string Result(uint8_t tier, uint16_t code);    // of a claim
std::string RewardLine(const Talvor::TalvorCardRewardDef* def);
// Up to two lines split by a line break, while RewardLine puts everything on one.
std::string CellName(const Talvor::TalvorCardRewardDef* def);

std::string ListName(int32_t list);
std::string Class(uint8_t prof);
std::string EventName(std::string_view label);
std::shared_ptr<Engine::Sprite> EventIcon(std::string_view label);

}
