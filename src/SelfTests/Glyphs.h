#pragma once

#include <cstdint>
#include <string>
#include <vector>

/// Characters on the screen that no font has: the player sees a box in their place. And tags that show as they are written.
namespace Zelk::SelfTests::Glyphs {

struct Seen {
    int32_t Missing = 0;
    std::vector<std::string> Lines;         // the first 20 of them
    std::vector<std::string> BrokenTags;    // texts with them: "Baslik«<color=…»"
    std::string Fonts;                      // "Merriweather×14, Cinzel×3": how many texts have each
};

Seen Look();    // at every text that is shown now

}
