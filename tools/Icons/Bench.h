#pragma once

#include "Figures/Sculpt.h"
#include "Studio.h"

#include <map>
#include <string_view>

namespace Icons {

using Figures::Lit;
using Figures::Mixed;
using Zelk::Engine::Matrix;

constexpr float Turn = 6.2831853f;
constexpr Color Wood{0.58f, 0.38f, 0.22f}, Steel{0.74f, 0.77f, 0.82f}, Gold{0.98f, 0.76f, 0.3f}, Leather{0.5f, 0.32f, 0.2f},
    Paper{0.95f, 0.88f, 0.7f}, Leaf{0.42f, 0.68f, 0.3f}, Dark{0.16f, 0.12f, 0.1f}, Scarlet{0.82f, 0.16f, 0.12f},
    Bone{0.95f, 0.9f, 0.78f};

/// Where a thing is put together: x to the right, y up, z towards the viewer; sizes are free. What is set holds for what is
/// added next.
struct Bench {
    Figures::Shape Shape;
    std::vector<Color> Colors;
    Quat Turn;

    explicit Bench(std::vector<Color> colors) : Colors(std::move(colors)) { Put({}); }
    Color Ink(size_t i, const Color& otherwise) const { return i < Colors.size() ? Colors[i] : otherwise; }

    void Put(const Vec3& at, const Quat& turn = {}, const Vec3& size = {1, 1, 1});    // what follows stands there
    void Plain(const Color& color, float gloss = 0.2f) { Of(Stuff::Plain, color, gloss); }
    void Glazed(const Color& color) { Of(Stuff::Plain, color, 1); }
    void Metal(const Color& color) { Of(Stuff::Metal, color, 1); }
    void Gem(const Color& color) { Of(Stuff::Gem, color, 1); }
    void Light(const Color& color) { Of(Stuff::Light, color, 0); }
    void Of(Stuff stuff, const Color& color, float gloss);

    void Ball(const Vec3& at, const Vec3& radius) { Shape.Ball(at, radius, 24, 16); }
    void Ball(const Vec3& at, float radius) { Ball(at, Vec3{radius, radius, radius}); }
    void Lathe(std::vector<Vec2> profile, int columns = 32);    // radius and height, smoothly; twice the same makes an edge
    void Facets(const std::vector<Vec2>& profile, int columns, float turn = 0);                  // the same with flat sides
    void Pipe(const std::vector<Vec3>& line, const std::vector<float>& radii, int rows = 24);    // round, along a line
    void Loop(const Vec3& at, float radius, float thick, const Quat& turn = {}, float oval = 1);
    void Plate(const std::vector<Vec2>& corners, float z, float depth);    // facing the viewer
    void Disc(const Vec3& at, float radius, float depth);
    void Rock(const Vec3& at, const Vec3& radius, int seed);
    void Leaf(const Vec3& from, const Vec3& to, float width);
};

/// Registered by one line: `const Ware bell("bell", [](Bench& b) { ... });`
struct Ware {
    using Make = void (*)(Bench& bench);
    Ware(std::string_view name, Make make) { All()[name] = make; }
    static std::map<std::string_view, Make>& All()
    {
        static std::map<std::string_view, Make> all;
        return all;
    }
};

std::vector<Vec2> Round(const Vec2& half, float corner);    // the corners of a rounded box

}
