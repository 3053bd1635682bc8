#pragma once

#include "Base/Format.h"
#include "Engine/Ui/Text/Markup.h"

#include <initializer_list>

/// The game's texts as windows show them. Tests of layouts lengthen them by a share of themselves.
namespace Zelk::UI::ZelkW5Wording {

using Engine::Ui::Markup;

Markup Text(int64_t id, float stretch = 0);                                    // empty when there is none, as for ids below 1
Markup Filled(int64_t id, std::initializer_list<Base::FormatValue> values);    // in its places "&001", "%s" and "%d"
std::string Raw(int64_t id);                                                   // with its codes, and real line breaks
Markup Stretch(const Markup& text, float share);

}
