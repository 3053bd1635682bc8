#pragma once

#include "Engine/Core/Math.h"

#include <cstdint>
#include <optional>
#include <string>

namespace Zelk::Game {
class ZelkGameClient;
}

/// What somebody says over his head, as the player sees it. Places are pixels of the picture, as they are drawn: ask for them at
/// the end of a frame.
namespace Zelk::SelfTests::SpeechBubbles {

using Engine::Rect;
using Engine::Vec2;

constexpr float WidestText = 281.25f, Margin = 10;    // units; the text has so much on each side

bool IsShown(uint32_t crid);
std::string Text(uint32_t crid);     // empty while he says nothing
std::string State(uint32_t crid);    // "görünür", "gizli" or "yok", for a report
size_t Lines(uint32_t crid);
float Width(uint32_t crid);    // units
Rect Place(uint32_t crid);

std::optional<Vec2> Head(const Game::ZelkGameClient& client, uint32_t crid);        // over which the bubble stands; none: unknown
std::optional<Vec2> OverHead(const Game::ZelkGameClient& client, uint32_t crid);    // the middle of its lower edge, from there
float Gap(int32_t screenHeight);                                                    // how far over it
bool IsInPlace(const std::optional<Vec2>& overHead, int32_t screenHeight);

}
