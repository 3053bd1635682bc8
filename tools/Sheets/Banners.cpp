#include "Base/Text.h"
#include "Look.h"

namespace Sheets {

namespace {

/// "region isik OVA": a region of the world page, its name running downwards.
const Look region("region", [](Brush& brush, std::string_view detail) {
    const std::string_view state = FirstWord(detail);
    const Rect area = brush.All();
    const Color cloth = state == "isik"     ? Color{0.8f, 0.26f, 0.16f, 1}
                        : state == "basili" ? Lacquer
                        : state == "gri"    ? Brown
                                            : Cinnabar;
    Frame(brush, area, area.Width / 6, [=](auto...) { return cloth; });

    const size_t letters = Zelk::Base::Utf16Length(detail);
    const float step = std::min(area.Width * 0.68f, area.Height * 0.92f / float(letters));
    const float size = std::min(step, area.Width * 0.64f);    // short names are no louder than long ones
    for (size_t i = 0; i < letters; i++)
        Word(brush, {area.X, area.Center().Y + step * (float(i) - float(letters) / 2) + (step - size) / 2, area.Width, size},
             Zelk::Base::Utf16Substring(detail, i, 1), state == "gri" ? GoldLow : GoldHigh);
});

}

}
