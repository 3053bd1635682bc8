#pragma once

#include "UI/W5Kit/ZelkW5Fwd.h"

#include <memory>
#include <string_view>

namespace Zelk::UI {

/// The shops and services that the server lists for the radar. Not built yet: none has a picture.
class ZelkW5RadarVips {
public:
    static const char* PictureOf(int32_t) { return nullptr; }
    static std::shared_ptr<Sprite> Pic(std::string_view) { return nullptr; }
    static Ref<Image> MakeMark(const Ref<Box>&, std::string_view, std::string_view, const std::shared_ptr<Sprite>&, float,
                               Ref<Box>&)
    {
        return {};
    }
};

}
