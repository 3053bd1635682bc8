/*
 * Declares the result texts and chest pictures of the guild's goals; Result takes its info as a
 * pointer that may be null.
 */
#pragma once

#include "Game/Texts/ZelkUiNumbers.h"
#include "UI/Season/TalvorTexts.h"

namespace Zelk::Protocol::Game {
struct TalvorCorpsInfo;
}

/// Texts and chests of the guild's goals.
namespace Zelk::UI::TalvorCorpsTexts {

using ZelkUiText::Num;

inline constexpr TalvorTextArea T{"LNC"};

std::string Result(uint16_t op, uint16_t res, const Protocol::Game::TalvorCorpsInfo* c);
std::shared_ptr<Engine::Sprite> Chest(int32_t tier, bool open);

}
