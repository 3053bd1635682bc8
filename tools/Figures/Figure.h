#pragma once

#include "Sculpt.h"

#include "Engine/Render/Picture.h"

#include <string>
#include <vector>

namespace Figures {

/// A movement, frame by frame. Whoever isn't turned keeps the place of the model.
struct Take {
    static constexpr float FramesPerSecond = 30;

    std::string Name;
    bool Loops = false;
    struct Frame {
        Vec3 Hips;                  // place of the first bone
        std::vector<Quat> Turns;    // of each bone, in its parent
    };
    std::vector<Frame> Frames;    // the last one of a loop looks like the first one
    float Length() const { return float(Frames.size() - 1) / FramesPerSecond; }
};

struct Figure {
    std::string Name;
    Figures::Skeleton Skeleton;
    struct Piece {
        std::string Name;    // "NanZhanShi_Tou_001|head"
        Figures::Shape Shape;
    };
    std::vector<Piece> Pieces;
    Zelk::Engine::Picture Picture{8, 8, {255, 255, 255, 255}};    // white: the colours are those of the shapes
    std::vector<Take> Takes;
    std::vector<Figure> Looks;    // pieces that take the place of its own ones, each in a file of its own

    Shape& Add(std::string piece);
    void Finish();    // shades it
    void Scale(float size);
    std::string Glb() const;
};

}
