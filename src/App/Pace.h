#pragma once

namespace Zelk::App {

/// Keeps the frames apart as Screen says: by the target frame rate, and by the display's where the drawing does not wait for it.
class Pace {
public:
    float Next();    // waits until the next frame is due; seconds since the one before

private:
    double _last = -1;
};

}
