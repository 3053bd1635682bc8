#pragma once

#include "Engine/Core/Math.h"
#include "UI/Chat/ZelkW5EnounceModel.h"

#include <functional>
#include <string>

/// The rules of the bands that show players' shouts, and of the announcement of roses.
namespace Zelk::UI::ZelkW5TianyinModel {

// Shouts: those of the zone, and "super" ones that cross the zones.
constexpr size_t MaxChatLength = 140, ShoutItems = 2;
constexpr float MoveSpeed = 12, MinMove = 2, ItemGap = 2;
constexpr float ShoutW = 290, ShoutH = 136, SuperW = 577, SuperH = 162;
constexpr float ChatOffsetX = 12, ChatGapY = 2;                    // from the chat's upper left corner
constexpr int32_t SuperEffect = 25084, DeadShoutEffect = 55723;    // the second is the legacy client's, and never played
constexpr float SuperFxW = 10, SuperFxH = 8;
constexpr const char* NoItemKey = "IDT_MISC_CHENGXU_XIESI_839_2491";
constexpr const char *ColShoutName = "#E1EB66", *ColShoutText = "#BDF3D1", *ColLink = "#6DD1F1", *ColSuperName = "#C8FEFE",
                     *ColSuperText = "#FFFCB8";

float MinExistSeconds();    // before the next one may push a shout out
float ExistSeconds();
std::string ShoutName(std::string_view name);
std::string SuperName(std::string_view name, std::string_view zone, std::string_view gate);
std::string SuperText(std::string_view text);
std::string Clip(std::string_view text);
std::string TrimInvalidGfx(std::string_view text);    // without an emoticon that was cut short at its end
float Move(float secondsSinceStart);                  // units in this frame

// Roses.
using ZelkW5EnounceModel::IsRose, ZelkW5EnounceModel::PraiseText;
using ZelkW5EnounceModel::RoseSmall, ZelkW5EnounceModel::RoseMiddle, ZelkW5EnounceModel::RoseLarge;    // types of notices
constexpr int32_t Love0 = RoseLarge + 1;
constexpr float RoseW = 630, RoseH = 183, RoseY = 60;
constexpr float RoseSeconds = 22, RoseFade = 1, RoseNormalFrom = 11;
constexpr int32_t RoseFx1 = 86703, RoseFx2 = 86707, RoseStar = 86688;
constexpr float RoseFxN = 12, RoseStarN = 15, RoseStarScale = 0.5f;
constexpr size_t RoseMaxChars = 120;
constexpr const char* GiveKey = "IDT_MISC_CHENGXU_XIESI_778_2430";
constexpr const char *ColRoseName = "#F1CC02", *ColRoseText = "#F8EC72";

enum class RoseStep : int32_t { FadeIn, Normal, FadeOut, Hidden };

constexpr bool RoseLine(int32_t type) { return IsRose(type); }
constexpr int32_t StarEffect(int32_t type) { return type == RoseMiddle || type == RoseLarge ? RoseStar : 0; }
RoseStep Step(float secondsLeft);
bool KeepBouquetPixel(const Engine::Color& color);    // of a leaf or a petal

/// What fits into the width, and the rest.
std::pair<std::string, std::string> Split(std::string_view text, float width,
                                          const std::function<float(std::string_view)>& measure);

}
