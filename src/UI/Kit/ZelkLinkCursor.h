#pragma once

#include "Base/Event.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <optional>
#include <vector>

/// The mouse pointer tells what a click will do. Whoever knows asks for a look, and takes it back: among those that are asked
/// for, the most important one shows. Who is gone or switched off has no say.
namespace Zelk::UI::ZelkLinkCursor {

enum class Kind : int32_t { Normal, Hand, ChangeScene, Attack, Pick, Split };
using Owner = Ref<Engine::Component>;

void Set(const Owner& owner, bool on);               // over a link
void SetChangeScene(const Owner& owner, bool on);    // over a gate
void SetAttack(const Owner& owner, bool on);
void SetPick(const Owner& owner, bool on);     // over another player's stall
void SetSplit(const Owner& owner, bool on);    // while a pile is being divided
bool Wants(const Owner& owner);                // the hand

inline Kind Current = Kind::Normal;
inline size_t Frame = 0;        // of its pictures
inline int32_t Switches = 0;    // between kinds
inline Base::Event<Kind> Changed;
std::shared_ptr<Engine::Texture> Shown();                                  // null: the system's pointer
const std::vector<std::shared_ptr<Engine::Texture>>& Frames(Kind kind);    // empty when one is missing
const std::vector<uint8_t>& Jiffies(Kind kind);                            // sixtieths of a second that each is shown
Vec2 HotSpot(Kind kind);                                                   // what clicks, from the upper left corner

/// The link of a text under a point of the screen; -1: none.
int32_t LinkAt(const Ref<Label>& text, Vec2 screen);

// A hand over a link would lie while something hangs on the pointer, or while a press from elsewhere is held.
bool HeldOnMouse();
bool ButtonHeld();
bool DragBlocks();
inline std::optional<bool> ButtonOverride;    // for tests

// Each frame.
void TrackPress();
void Apply();
void ResetForTest();

}
