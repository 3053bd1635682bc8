#pragma once

#include "Engine/Render/Picture.h"

#include <cstdint>
#include <functional>
#include <vector>

namespace SampleWorld {

using Zelk::Engine::Color;
using Zelk::Engine::Vec2;

/// Numbers from 0 to 1, the same in every run.
class Chance {
public:
    explicit Chance(uint32_t seed) : _state(seed * 2654435761u + 1) {}
    float operator()()
    {
        _state = _state * 1664525u + 1013904223u;
        const uint32_t mixed = (_state ^ _state >> 15) * 0x2C1B3C6Du;
        return float((mixed ^ mixed >> 13) >> 8) / float(1 << 24);
    }
    float operator()(float least, float most) { return least + (most - least) * (*this)(); }
    int Of(int count) { return int((*this)() * float(count)); }

private:
    uint32_t _state;
};

float Smooth(float t);    // 0 .. 1, clamped, with soft ends
float Smooth(float from, float to, float value);
float Noise(float x, float y, int period, uint32_t seed = 0);                  // 0 .. 1; repeats after the period
float Clouds(float x, float y, int period, int octaves, uint32_t seed = 0);    // sums of it, each twice as fine
Color Shade(const Color& color, float light);                                  // 1: as it is

/// A picture that is painted with shapes. Places go from 0 to 1; y points up. What leaves it on one side comes in on the other.
class Paint {
public:
    Paint(int width, int height, const Color& ground = {0, 0, 0, 0});

    int Width, Height;
    std::vector<Color> Pixels;    // row 0 is the bottom one
    Color& At(int x, int y);      // wraps around

    void Each(const std::function<Color(float x, float y, const Color& before)>& change);
    /// An ellipse, turned by an angle; `color(u, v)` gives its colours for -1 .. 1 along both axes. Edges are smooth.
    void Spot(Vec2 place, Vec2 radius, float angle, const std::function<Color(float u, float v)>& color);
    void Spot(Vec2 place, Vec2 radius, float angle, const Color& color);
    void Stroke(Vec2 from, Vec2 to, float width, const Color& color, float endWidth = -1);
    void Box(float left, float bottom, float right, float top, const Color& color);
    void Lay(const Paint& other, float left, float bottom, float right, float top);    // over that part

    void Grow(int pixels);    // colours of what is seen spread under what isn't, so that edges don't darken
    Zelk::Engine::Picture Picture() const;
    Zelk::Engine::Picture Normals(float strength) const;    // of what red says of heights

private:
    void Over(int x, int y, const Color& color, float share);
};

}
