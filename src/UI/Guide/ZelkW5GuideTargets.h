#pragma once

#include "UI/W5Kit/ZelkW5GuideBalloon.h"

/// What the show button of a page leads to: a window ("pencere.kaleler") or a control of the HUD ("hud.radar", "radar.Rehber",
/// "menu.BN_FUNC_2", "menuek.BN_gua").
namespace Zelk::UI::ZelkW5GuideTargets {

bool Known(std::string_view key);
/// Opens the window, else points at the control. Tells which: "pencere", "vurgu", or "yok" for neither.
std::string Run(const std::string& key, const std::string& title);
std::string Tip(std::string_view key);

bool Center(int32_t tab);    // the events centre
bool ClickMenu(std::string_view name);
bool OpenWindow(std::string_view key);
Ref<Box> Rect(std::string_view key);    // of a window: the button that opens it
Ref<Box> Find(const Ref<Box>& parent, std::string_view name);
ZelkW5GuideBalloon::Dir DirFor(const Ref<Box>& rect);

// Of the last run.
inline std::string LastId, LastResult;
inline Ref<Box> LastRect;

}
