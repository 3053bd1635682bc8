#pragma once

namespace Zelk::Settings {

/// A held key that goes on firing, as when typing.
class ZelkKeyRepeat {
public:
    static constexpr float Delay = 0.5f;    // seconds from the press to the first repeat
    static constexpr float Interval = 1.0f / 30.0f;

    bool Fire(bool held, double now);    // once a frame
    void Reset() { _held = false; }

private:
    bool _held = false;
    double _next = 0;
};

}
