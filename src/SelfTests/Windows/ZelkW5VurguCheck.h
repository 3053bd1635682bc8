#pragma once

#include "Engine/Core/Math.h"
#include "Engine/Core/Routine.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <optional>
#include <string>

namespace Zelk::UI {
class ZelkW5UiHox;
}

/// Whether the particles of a guide's balloon lie on the control that it points at: by the frame that was computed for them, and
/// by the pixels that they really draw.
///
///     co_await ZelkW5VurguCheck::Check(this, "kutu", ZelkW5GuideBalloon::Current->Effect(), target, 2);
namespace Zelk::SelfTests {

class Scenario;

namespace ZelkW5VurguCheck {

using Engine::Rect;
using Engine::Ref;
using UI::Box;
using UI::ZelkW5UiHox;

/// `padUnits`: how far around the target the frame is meant to reach, in units of the effect's host. The first check of each
/// effect takes some 2 seconds, later ones less. Without drawing only the frame is judged.
Engine::Routine Check(Ref<Scenario> scenario, std::string what, Ref<ZelkW5UiHox> fx, Ref<Box> target, float padUnits);

Rect ScreenRect(const Ref<Box>& rect);    // in pixels; empty for a missing one
Rect HostToScreen(const Ref<Box>& host, const Rect& local);
float PxPerUnit(const Ref<Box>& host);
std::optional<Rect> FrameScreen(const Ref<ZelkW5UiHox>& fx);    // none: the effect has no frame
std::string R(const Rect& rect);

struct Fit {
    bool Passes = false;
    std::string Why;
};
Fit Fits(const Rect& frame, const Rect& target, float padPx, float tolerance);

/// What the effect draws, as the texture holds it since the last drawn frame.
struct Drawn {
    Rect Units;    // of the effect
    Rect Screen;
    float TexelPx = 0;    // a texel's width on the screen
};
std::optional<Drawn> PixelScreen(const Ref<ZelkW5UiHox>& fx);    // none: nothing
Fit Covers(const Drawn& drawn, const Rect& padded);

}

}
