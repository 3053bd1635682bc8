/*
 * Decides which announcement items open the rose window, and holds that window's measures, text
 * ids and colours. An item id must lie in the range and its type must be one of the roses.
 */
#pragma once

#include "Protocol/Game/Social/Chat2Messages.h"

/// Items with which a player makes an announcement. Only roses have a window.
namespace Zelk::UI::ZelkW5EnounceModel {

constexpr int32_t FirstItem = 660000, EndItem = 660094;
constexpr int32_t RoseSmall = 6, RoseMiddle = 7, RoseLarge = 8;
constexpr float WinW = 630, WinH = 183, RoseDown = 40;
constexpr int NameMax = 14, TextMax = 120;
constexpr uint32_t SendToText = 25277, PraiseText = 25281, NameCaption = 25278, ContentCaption = 25282, SmallRoseText = 21215,
                   OkText = 7192, CancelText = 1334;
constexpr const char *ColCaption = "#66FF33", *ColName = "#F9D948", *ColContent = "#F8EC72", *ColLabel = "#F9D948",
                     *ColPraise = "#F8EC72";

// The end is exclusive, so 660093 is the last id that counts.
constexpr bool IsEnounceItem(int32_t excelId) { return excelId >= FirstItem && excelId < EndItem; }
inline int32_t TypeOf(int32_t excelId) { return Protocol::Game::Chat2Messages::EnounceExType(excelId); }
constexpr bool IsRose(int32_t type) { return type >= RoseSmall && type <= RoseLarge; }
// The range is tested first, so the type is asked only for announcement items.
inline bool Opens(int32_t excelId) { return IsEnounceItem(excelId) && IsRose(TypeOf(excelId)); }
constexpr float Top(float screenH, float h, bool rose)
{
    // On a screen 1080 high, a window of 183 gets (1080 - 183) / 2 - 183 = 265.5, and a rose 40
    // more, 305.5.
    return (screenH - h) / 2 - h + (rose ? RoseDown : 0);
}    // of its window

}
