#pragma once

#include "UI/W5Kit/ZelkW5Fwd.h"

#include <string_view>

namespace Zelk::UI {

/// A golden ring that pulses at a place in the world, on the HUD's radar.
struct RadarFlash {
    static RadarFlash Make(std::string_view name, const Ref<Box>& mask);    // hidden

    Ref<Box> Rect;
    Ref<Image> Ring;
    Vec2 At;
    float Until = -1;    // unscaled time

    bool On() const;
    void Show(bool on) const;    // where it is now; every frame
};

}
