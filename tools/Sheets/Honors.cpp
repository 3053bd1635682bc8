#include "Look.h"

namespace Sheets {

namespace {

// A ribbon with forked ends and a title on it: "honor green Avcı".
const Look honor("honor", [](Brush& brush, std::string_view detail) {
    const Color cloth = ColorNamed(FirstWord(detail));
    const float w = brush.Width, h = brush.Height, tail = h * 0.6f;
    const Shape ends =
        Polygon({{1, h * 0.25f}, {w - 1, h * 0.25f}, {w - tail / 2, h * 0.6f}, {w - 1, h - 1}, {1, h - 1}, {tail / 2, h * 0.6f}});
    brush.Fill(ends, Shade(cloth, 0.5f));
    brush.Fill(Rim(ends, 1), GoldLow);
    Frame(brush, {tail, 1, w - 2 * tail, h - 5}, 3, Down(0, Shade(cloth, 0.6f), h, Shade(cloth, 0.2f)));
    Word(brush, {tail + 5, 4, w - 2 * tail - 10, h - 11}, detail, GoldHigh);
});

}

}
