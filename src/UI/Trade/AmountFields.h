#pragma once

#include "Engine/Core/Math.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <array>
#include <functional>

namespace Zelk::UI {

struct FieldLook {
    float size = 15;
    Align align = Align::MidlineLeft;
    InputField::Content content = InputField::Content::Standard;
    int limit = 0;
    Vec2 inset{4, 0};    // of the text
};

/// A line to type in, within a thin frame, as the stall and the depot have them.
Ref<InputField> FramedField(const Ref<Box>& rect, const FieldLook& look);

/// The four fields of a box that asks for a sum. Nothing that is written here tells their listeners.
struct AmountFields : std::array<Ref<InputField>, 4> {
    enum Field : size_t { Gold, Silver, Copper, Points };
    struct Line {
        const char* Name;
        Engine::Rect At;
        int Digits;
    };

    void Build(const Ref<Box>& parent, const std::array<Line, 4>& lines, FieldLook look, const std::function<void()>& typed);

    int64_t Number(size_t field) const;    // 0 for what is none
    int64_t Money() const;                 // in copper
    std::string Coins() const;             // "12/34/56"
    void Write(const std::array<std::string, 4>& texts) const;
    void Put(size_t field, int64_t value) const;    // a field that the player has emptied stays empty
    void Limit(int64_t mostGold, int64_t mostPoints) const;
};

}
