#pragma once

#include "UI/W5Kit/ZelkW5Fwd.h"

#include <initializer_list>
#include <string>
#include <vector>

/// Dresses small boxes of the legacy layouts in the look of the second generation. Places are counted from the box's upper left
/// corner. An unset box is left alone.
namespace Zelk::UI::ZelkW5OldBoxes {

constexpr uint32_t TitleOffline = 68761, CloseWord = 2119;    // texts of the game
constexpr float OffColW = 276, MsgW = 360;

// Whole boxes.
void OfflineExp(const Ref<ZelkUiWindow>& box);
void OfflineMsg(const Ref<ZelkUiWindow>& box);
void FitOfflineMsg(const Ref<ZelkUiWindow>& box);    // as high as its text needs
void Info(const Ref<ZelkUiWindow>& box);
void Kit(const Ref<ZelkUiWindow>& box);    // the skin over a dressed box, when there is one

/// A window that is drawn in code for both generations looks like the others of its own: the first of its panels has the title.
void Drawn(Engine::Component& window, const Ref<Label>& title, std::vector<Ref<UI::Box>> panels);

// What tests look at.
std::string W5View(const Ref<ZelkUiWindow>& box);     // "title|captions|buttons|resim 0"
float OfflineMsgGap(const Ref<ZelkUiWindow>& box);    // between text and button; -1 when one is missing

// Pieces.
Ref<UI::Box> Plate(const Ref<ZelkUiWindow>& box, float w, float h);    // and gives the box that size
void Frame(const Ref<UI::Box>& rect);
void Off(const Ref<ZelkUiWindow>& box, std::initializer_list<std::string_view> pictures);
Ref<Label> Caption(const Ref<UI::Box>& parent, std::string_view name, std::string_view text, float x, float y, float w);
void Box(const Ref<ZelkUiWindow>& box, std::string_view child, float x, float y, float w, float h);    // frames a control
Ref<ZelkW5Button> CloseButton(const Ref<ZelkUiWindow>& box, std::string_view button, float boxW, float boxH, float y);

const ZelkW5Theme& Th();
std::string W(std::string_view key);    // a text of the windows
Markup Tx(uint32_t id);                 // a text of the game

}
