#pragma once

#include "Engine/Render/Picture.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {
class ZelkW5UiHox;
}

/// What a particle effect of the interface has drawn into its own texture. That is filmed in drawn frames only, so await
/// `DrawnFrame()` first. An effect that isn't there, or has no texture yet, has drawn nothing.
namespace Zelk::SelfTests::EffectPixels {

using Engine::Pixel;
using Engine::Ref;
using UI::ZelkW5UiHox;

constexpr int32_t Visible = 20;    // that many pixels are seen

int32_t Drawn(const Ref<ZelkW5UiHox>& effect);
int32_t OpaqueBlack(const Ref<ZelkW5UiHox>& effect);    // of a box that lies behind it

struct Edge {
    Pixel Corner;    // the brightest of each channel, in all four corners
    Pixel Centre;
};
Edge Corners(const Ref<ZelkW5UiHox>& effect);

}
