#pragma once

#include "SelfTests/Graphics/Place.h"
#include "SelfTests/Scenario.h"

namespace Zelk::Engine {
class Renderer;
}
namespace Zelk::UI {
class ZelkW5Hud;
}

namespace Zelk::SelfTests {

/// Pictures of places in several sizes, with the HUD or without a fixed view, and how much of them the HUD covers.
class ZelkW5WorldShots final : public Scenario {
    struct Size {
        int32_t Width = 0, Height = 0;
    };

    // ---- The round: ZelkW5WorldShots.cpp
    Routine Steps() override;
    Routine Visit(Place place);
    Routine Go(Place place);
    Routine ShootLayout(Place place);
    Routine Picture(std::string name, Size size);
    void FixCamera();
    void SelectNearest();
    Routine FillChat(float wait);
    static std::vector<Size> ParseSizes(std::string_view text);    // throws ArgumentError

    // ---- The HUD: ZelkW5WorldShots.Measure.cpp
    void Measure(const std::string& shot, Size size);
    void ListCovers();
    Base::Json MeasureAt(float distance, Size size, const std::vector<Engine::Rect>& hud);
    Engine::Rect CharacterBox() const;    // on the screen; a negative width when nothing of it is seen

    std::vector<Size> _sizes;
    bool _isFixed = false;    // the pictures have the view in which HUDs are compared
    bool _hasSeveral = false;
};

}
