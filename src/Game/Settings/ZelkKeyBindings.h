#pragma once

#include "Engine/Core/Keys.h"

#include <cstdint>
#include <functional>
#include <optional>
#include <set>
#include <string>
#include <string_view>

/// The player's keys, by the names of what they do. Key handlers ask here every frame.
///
/// A binding is stored as a number: the modifiers by thousands, and the key by its Windows code.
namespace Zelk::Settings::ZelkKeyBindings {

using Engine::Key;

constexpr const char* MoveUp = "MOVE_UP_1";
constexpr const char* MoveDown = "MOVE_DOWN_1";
constexpr const char* MoveLeft = "MOVE_LEFT_1";
constexpr const char* MoveRight = "MOVE_RIGHT_1";
constexpr const char* CamTurnLeft1 = "VIDICON_TURN_LEFT1";
constexpr const char* CamTurnLeft2 = "VIDICON_TURN_LEFT2";
constexpr const char* CamTurnRight1 = "VIDICON_TURN_RIGHT1";
constexpr const char* CamTurnRight2 = "VIDICON_TURN_RIGHT2";
constexpr const char* CamTurnUp1 = "VIDICON_TURN_UP1";
constexpr const char* CamTurnUp2 = "VIDICON_TURN_UP2";
constexpr const char* CamTurnDown1 = "VIDICON_TURN_DOWN1";
constexpr const char* CamTurnDown2 = "VIDICON_TURN_DOWN2";
constexpr const char* CamExtend1 = "EXTEND_VIDICON1";
constexpr const char* CamExtend2 = "EXTEND_VIDICON2";
constexpr const char* CamCut1 = "CUT_VIDICON1";
constexpr const char* CamCut2 = "CUT_VIDICON2";
constexpr const char* Jump1 = "JUMP1";
constexpr const char* Jump2 = "JUMP2";

enum Flags : int32_t { FlagNone, FlagCtrl, FlagAlt, FlagShift, FlagCtrlAlt };

// `fallback` is the key while the player's files have none for the name; it counts only without modifiers.
bool Pressed(std::string_view name, Key fallback = Key::None);        // in this frame, and the player is not typing
bool BindingDown(std::string_view name, Key fallback = Key::None);    // typing or not; the keypad's Enter is a Return too
bool HeldLoose(std::string_view name);                                // more modifiers may be held
bool HeldExact(std::string_view name, Key* key = nullptr);
bool EscDown();               // Escape itself, whichever key the player gave to the system menu
bool ChatDown();              // opens the chat box, or sends and closes it
bool PassGate(double now);    // lets one key action through in 10 ms

bool IsBlocked();    // a window wants every key for itself
bool Typing();       // the same, or a text field has the focus
bool AnyTyping();    // the same, or the chat box is open

int32_t CurrentFlags();    // the modifiers that are held
bool IsActive(std::string_view name);
bool TryGet(std::string_view name, Key& key, int32_t& flags);    // false when nothing usable is bound
bool Decode(int32_t value, Key& key, int32_t& flags);
Key FromVk(int32_t vk);    // None for a code without a key

using Names = std::set<std::string, std::less<>>;
inline Names Released;                               // never active
inline std::optional<Names> KeptAfterRelease;        // when set: only these are
inline std::function<bool()> Blocked, ChatTyping;    // who sets Blocked asks the one before, too

// A press that a test makes up.
inline std::optional<std::string> TestDownName;
inline int32_t TestDownFrame = -1;
bool TestDown(std::string_view name);

}
