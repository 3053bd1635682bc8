#pragma once

#include "Base/Event.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <cmath>

/// Places windows that dock on the left: above the chat box, where they would cover it, and smaller when there is no room. They
/// follow when the chat box changes, until somebody moves them.
namespace Zelk::UI::ZelkW5LeftPlace {

constexpr float MinScreenText = 10;    // pixels; no window shrinks below it
constexpr float ChatClear = 4;         // units between the chat box and the window

struct Result {
    bool HomeOverlap = false;    // the window would have covered the chat box
    bool PushedUp = false;
    bool PushLimited = false;    // and still doesn't clear it
    float FitScale = 0;          // how much smaller it became for that
    float CapScale = 0;          // what the scale cap says
    float Scale = 0;
    float Bottom = 0;    // pixels; NaN when it was not measured
};

Result AvoidChat(const Ref<Box>& w, Vec2 home, float minText, float baseScale = 1);    // minText 0: of the smallest text in it
Result Last(const Ref<Box>& w);
inline Base::Event<const Ref<Box>&, const Result&> Replaced;    // a window has followed
inline int64_t ReplacedCount = 0;

bool Holds(const Ref<Box>& w);
void CapSeen(const Ref<Box>& w, float cap);    // by the scale cap
bool OverChat(const Ref<Box>& w);
float BodyText(const Ref<Box>& w);    // the smallest text in it, in its own units

// Steps.
Result Place(const Ref<Box>& w, Vec2 home, float minText, float baseScale);
void Remember(const Ref<Box>& w, Vec2 home, float minText, float baseScale);
void CheckChat();
bool Prune();    // forgets windows that are closed; true when none is left
Engine::Rect ScreenRect(const Ref<Box>& r);
size_t PlacedCount();
size_t LastCount();
bool WatchIdle();

}
