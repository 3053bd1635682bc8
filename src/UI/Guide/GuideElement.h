#pragma once

#include "UI/Guide/GuideFormula.h"
#include "UI/Guide/ZelkW5GuideDemos.h"

namespace Zelk::UI::ZelkW5GuideDemos {

/// What a row of a demo's table makes. Its kind decides which of these it has.
struct Element {
    Rect r;
    Ref<Image> picture = {};
    Ref<Label> label = {};
    Cap cap = {};
    Btn button = {};
    Token token = {};
};
using Setter = void (*)(const Element& element, const GuideFormula::Value& value);

// Both throw DataFormatError for a word that they don't know.
Element MakeElement(std::string_view kind, std::string_view name, const Rect& parent, GuideFormula::Values arguments);
Setter SetterOf(std::string_view property);

}
