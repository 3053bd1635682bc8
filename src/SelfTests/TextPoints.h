#pragma once

#include "Engine/Core/Math.h"
#include "Engine/Core/Ref.h"

#include <functional>
#include <optional>
#include <string_view>

namespace Zelk::Engine::Ui {
class Label;
}

/// Where a pointer has to go on a text, in pixels of the picture. None when the text is gone or has no such letter.
namespace Zelk::SelfTests::TextPoints {

using Engine::Ref;
using Engine::Vec2;
using Engine::Ui::Label;
using Accept = std::function<bool(std::string_view id)>;

std::optional<Vec2> OnLink(const Ref<Label>& text, const Accept& accept);    // the first letter of the first such link
std::optional<Vec2> BesideLinks(const Ref<Label>& text);                     // the first letter that belongs to none
std::optional<Vec2> Middle(const Ref<Label>& text);                          // of what is drawn
std::optional<Vec2> OfLetter(const Ref<Label>& text, size_t letter, Vec2 offset = {});    // in units of the text

}
