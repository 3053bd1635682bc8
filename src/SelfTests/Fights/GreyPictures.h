#pragma once

#include "SelfTests/Pixels.h"

#include <string>

namespace Zelk::SelfTests {

class Scenario;

/// The world of the dead against its colours, both drawn in one frame: so they differ by nothing else.
struct GreyPictures {
    explicit GreyPictures(const Scenario& by);    // within a frame that is drawn

    Engine::Picture Colour, Grey;    // without the interface, which may stand before anything
    float Value;                     // how much colour shows: 1 all, 0 grey

    double AsWanted(const Engine::Rect& area, bool grey) const;    // the share of pixels, 0 .. 1; grey: by the game's own formula
    bool Keeps(const Engine::Rect& area) const;                    // the strongest of its colours
    bool KeepsLetters(const Engine::Rect& area) const;             // the brightest pixels in it
    static double WorldAlike(const Engine::Picture& a, const Engine::Picture& b);    // the share of pixels that are as they were
    double WorldIsGrey() const;                                                      // beside the units
    void Check(Scenario& by, const std::string& what) const;    // the world, the HUD and the panel of the dead

private:
    Engine::Picture _colourScreen, _greyScreen;    // with it
};

}
