#pragma once

#include "Features/Travel/ZelkGates.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

/// The gates of the scene on the radar. Not built yet: their marks are unseen and tell nothing.
class ZelkW5RadarGates {
public:
    static Ref<Image> MakeDoorIcon(const Ref<Box>& rect) { return ZelkW5Ui::Img(rect, Color{0, 0, 0, 0}); }
    static std::string TipOf(const World::ZelkGate&) { return {}; }
};

}
