#pragma once

#include "Engine/Core/Math.h"

#include <array>
#include <functional>
#include <map>
#include <span>
#include <string>

/// The cells of the demos' tables. `Zelk/Rehber/gosterim_ortak` tells how they are written.
namespace Zelk::UI::GuideFormula {

/// A number, a point or a colour, by how many parts it has; without any, a text.
struct Value {
    Value(float number = 0) : Parts{number, 0, 0, 1} {}
    Value(const Engine::Vec2& point) : Parts{point.X, point.Y, 0, 1}, Count(2) {}
    Value(const Engine::Color& color) : Parts{color.R, color.G, color.B, color.A}, Count(4) {}
    Value(std::string text) : Count(0), Words(std::move(text)) {}

    // These throw DataFormatError for a value of another kind.
    float Number() const;
    Engine::Vec2 Point() const;    // its first two parts
    Engine::Color Color() const;
    std::string Text() const;    // also of a number, rounded
    bool Holds() const { return Number() != 0; }

    std::array<float, 4> Parts{};
    size_t Count = 1;
    std::string Words;
};
using Values = std::span<const Value>;

struct Moment {
    int32_t Step = 0;
    float T = 0;          // how far the step is: 0 .. 1
    int32_t Index = 0;    // among the elements that one row makes
};

struct Formula {
    std::function<Value(const Moment&)> At;
    bool Moves = false;    // it depends on the step or its progress
};
using Names = std::map<std::string, Formula, std::less<>>;

// Both throw DataFormatError.
Formula Parse(std::string_view text, const Names& names);                     // one for all steps, or "first | second | third"
std::vector<Formula> ParseList(std::string_view text, const Names& names);    // "70, 20, gold"

/// What formulas may call: GuideFormula.Functions.cpp
struct Function {
    size_t LeastArguments;
    Value (*Call)(Values arguments, float t);
    bool Moves = false;
};
const Function* FindFunction(std::string_view name);    // null: there is none
Names BuiltInNames();                                   // t, step, i and the colours of the theme

}
