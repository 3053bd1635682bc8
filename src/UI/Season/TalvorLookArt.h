#pragma once

#include "UI/W5Kit/ZelkW5Fwd.h"

#include <memory>
#include <string>

namespace Zelk::Talvor {
struct TalvorBadgeDef;
struct TalvorFrameDef;
}

/// Pictures and colours of the collection's frames and badges. What is missing is null.
namespace Zelk::UI::TalvorLookArt {

std::shared_ptr<Sprite> FrameSprite(const Talvor::TalvorFrameDef* f);
std::shared_ptr<Sprite> BadgeSprite(const Talvor::TalvorBadgeDef* b, bool small);
std::shared_ptr<Sprite> Lock();
std::string_view CategoryArt(std::string_view category);
std::shared_ptr<Sprite> CategoryIcon(std::string_view category, bool small);

std::shared_ptr<Engine::Material> SheetMaterial(std::string_view sheet);
std::shared_ptr<Engine::Texture> SheetTexture(std::string_view sheet);

struct Ring {
    Color Main{0, 0, 0, 0}, Accent{0, 0, 0, 0};
    bool Animated = false;
};
Ring RingColors(const Talvor::TalvorFrameDef* f);

Color H(std::string_view hex);                      // "#RRGGBB" and its kin; anything else is transparent black
const std::shared_ptr<Sprite>& StadiumOutline();    // white; stretches to any width

}
