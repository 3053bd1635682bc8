#pragma once

#include "Engine/Core/Ref.h"
#include "SelfTests/Pixels.h"

#include <functional>
#include <string>
#include <utility>
#include <vector>

/// Where names and their life bars are in a drawn frame, whatever their nodes say. The frame has to be drawn (`DrawnFrame`).
namespace Zelk::SelfTests::ZelkCizilenKare {

using Engine::Vec2;
using Pixels::Picture;
using Pixels::Pixel;
using Pixels::Rect;

constexpr Pixel Hp{210, 42, 34, 255};    // of the bars

struct Target {
    uint32_t crid = 0;
    Rect name;    // where it should be
    Pixel col;
};
struct Result {
    int32_t frame = 0;
    uint32_t crid = 0;
    Vec2 name, bar;                 // left edge, and the middle of the height; 0 when not found
    int32_t nameN = 0, barN = 0;    // their pixels
};
using Found = std::pair<Vec2, int32_t>;
using FrameCallback = std::function<void(const Picture& frame)>;

// Both ask for the next frame of a camera; a later call takes the place of an earlier one.
void Arm(const Engine::Ref<Engine::Camera>& camera, std::vector<Target> targets, int32_t frame, std::string png = {});
void ArmFrame(const Engine::Ref<Engine::Camera>& camera, FrameCallback callback);
void Reset();

inline std::vector<Result> Results;    // since the last Reset, as the next two
inline int32_t Armed = 0, Drawn = 0;

bool Near(Pixel p, Pixel c, int tol);
/// What has a colour, and not another one, which counts from a tolerance of 1.
Found Blob(const Picture& frame, const Rect& rect, Pixel col, int tol, Pixel unlike = {}, int notTol = 0);
Found BarRun(const Picture& frame, const Rect& rect);

}
