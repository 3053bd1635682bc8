#pragma once

#include "Engine/Core/Keys.h"
#include "Engine/Core/Math.h"

#include <string>
#include <vector>

namespace Zelk::Engine {

enum class TouchPhase { Began, Moved, Stationary, Ended, Cancelled };

struct Touch {
    int Finger = 0;
    TouchPhase Phase = TouchPhase::Began;
    Vec2 Position, Delta;
    double At = 0;    // when the finger did that, by Time::Real(): the frame that shows it may be much later
};

/// One key press or typed text, in the order of the hands.
struct Stroke {
    Engine::Key Key = Key::None;
    std::string Text;
};

/// What the player's hands did since the last frame. Pixels from the lower left corner of the window.
/// Tests and self-tests put events in; they look the same as real ones.
namespace Input {

bool KeyDown(Key key);        // went down this frame
bool KeyHeld(Key key);
bool KeyUp(Key key);
bool AnyKeyDown();            // keys and mouse buttons
bool AnyKeyHeld();
std::vector<Key> KeysDown();  // this frame, in ascending order of their codes

// The pointer: the mouse, or the finger that went down last until the mouse is used. It presses the left button.
Vec2 Mouse();
Vec2 MouseDelta();            // of the mouse alone
float Wheel();                // notches; up is positive
bool MouseDown(int button);   // 0 left, 1 right, 2 middle
bool MouseHeld(int button);
bool MouseUp(int button);
bool MouseCancelled(int button);    // it went up because the window lost the focus, not because somebody let go
double MouseDownAt(int button);     // when the hand last pressed it, by Time::Real(): the frame that shows it may be much later
bool FingerPoints();          // the pointer is a finger, or where one has left
bool FingerHasLeft();         // it points at nothing, though Mouse() is still there

bool TouchSupported();
const std::vector<Touch>& Touches();

const std::vector<Stroke>& Strokes();    // for text fields: keys and text, with the repeats of held keys
std::string Typed();                // text typed this frame
const std::string& Composition();   // what the input method is still composing
void StartTextInput(const Rect& at);    // the place of the caret, for input methods and screen keyboards
void StopTextInput();
bool TakesText();                   // some text field has the focus

constexpr Vec2 Outside{-1, -1};     // the mouse has left the window: nothing is there, and no way leads in or out

// Put in by the window, a script or a test; seen from the next frame on.
void PutKey(Key key, bool down);    // down again while it is held: a repeat
void PutMouse(const Vec2& position);
void PutButton(int button, bool down, float secondsAgo = 0);
void PutWheel(float notches);
void PutTouch(int finger, TouchPhase phase, const Vec2& position, float secondsAgo = 0);
void PutText(std::string text);
void PutComposition(std::string text);
void Clear();                       // everything up and cancelled, as when the window loses the focus

void Advance();                     // by the frame
void Reset();

}

}
