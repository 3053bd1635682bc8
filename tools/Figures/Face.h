#pragma once

#include "SampleWorld/Paint.h"

#include <optional>

namespace Figures {

using SampleWorld::Paint;
using Zelk::Engine::Color;

/// What is painted on a head.
struct Face {
    Color Skin = Color::Of(250, 214, 188);
    Color Hair = Color::Of(44, 34, 36);
    Color Eyes = Color::Of(92, 60, 40);
    Color Lips = Color::Of(206, 122, 108);
    bool Woman = false;
    float EyeSize = 1, EyeTilt = 0;    // tilt: outer corners up
    float Brow = 1, BrowTilt = 0;      // thickness; tilt: fierce
    float Smile = 0.3f;                // -1 .. 1
    bool Old = false, Beard = false, Moustache = false, Stubble = false;
    std::optional<Color> Mark;    // between the brows
    std::optional<Color> Lids;    // painted
    std::optional<Color> Scar;
};

/// The picture that a person's meshes share: the face on the left half, cloth on the right, its upper right corner white.
Zelk::Engine::Picture PersonPicture(const Face& face, const Paint& trim);

// Where things lie in it.
constexpr float FaceWidth = 0.5f;
constexpr float TrimLow = 0.02f, TrimHigh = 0.23f;    // a border that repeats along u over the right half

}
