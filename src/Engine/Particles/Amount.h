#pragma once

#include "Engine/Core/Math.h"

#include <string>
#include <vector>

namespace Zelk::Engine {

class FieldReader;

/// A value over time: straight lines between its keys, and the first and last value outside of them.
struct Curve {
    struct Key {
        float Time = 0, Value = 0;
    };
    std::vector<Key> Keys;    // by time

    float At(float time) const;    // without keys: 1
    float Largest() const;
};

/// A number that chance or time may change: one, one between two, or along one or between two curves. In text assets:
///
///     lifetime 2
///     lifetime 1.5 3                                  // a range
///     size [0 0, 0.2 1, 1 0]                          // a curve: time value, ...
///     size { low [0 1, 1 0], high [0 3, 1 0], times 0.5 }
struct Amount {
    enum class Mode : uint8_t { Constant, TwoConstants, Curve, TwoCurves };

    Amount(float value = 0) : Least(value), Most(value) {}
    Amount(float least, float most) : Mode(Mode::TwoConstants), Least(least), Most(most) {}
    Amount(Curve curve) : Mode(Mode::Curve), High(std::move(curve)) {}

    Amount::Mode Mode = Mode::Constant;
    float Least = 0, Most = 0;    // constants; Most is the only one of a single constant
    Curve Low, High;              // curves; High is the only one of a single curve
    float Times = 1;              // what curves are multiplied by

    float At(float time, float chance) const;    // both 0 .. 1
    float Largest() const;
    bool Is(float value) const { return Mode == Mode::Constant && Most == value; }
    void Scale(float factor);
};

void ReadField(FieldReader& in, Curve& value);
void ReadField(FieldReader& in, Amount& value);
std::string FieldText(const Curve& value);
std::string FieldText(const Amount& value);

/// A colour over time: `color [0 #FFFFFF00, 0.2 #FFC040, 1 #FF200000]`, or one for all times.
struct Gradient {
    struct Key {
        float Time = 0;
        Engine::Color Color;
    };
    std::vector<Key> Keys;

    Color At(float time) const;    // without keys: white
};

void ReadField(FieldReader& in, Gradient& value);
std::string FieldText(const Gradient& value);

}
