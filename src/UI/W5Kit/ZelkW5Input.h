#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/TextStyle.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <functional>
#include <string>
#include <string_view>

namespace Zelk::UI {

/// A box for one line of text, or for a number between two limits.
class ZelkW5Input : public Engine::Component {
public:
    static Ref<ZelkW5Input> Create(const Ref<Box>& r, std::string_view placeholder = {}, bool numeric = false, int64_t min = 0,
                                   int64_t max = INT64_MAX);

    Ref<InputField> field;
    const std::string& Text() const;
    void SetText(std::string_view text);

    int64_t Number() const;    // the lower limit when it is none
    void SetRange(int64_t min, int64_t max);
    void Clamp();        // between the limits; also done when the player leaves the box
    void ClampHigh();    // below the upper one; also done while the player types

private:
    void Write(int64_t number);

    Ref<Image> _line;
    int64_t _min = 0, _max = INT64_MAX;
    bool _numeric = false;
};

struct FieldLook {
    float size = 0;    // 0: that of secondary texts
    Align align = Align::MidlineLeft;
    InputField::Content content = InputField::Content::Standard;
    int limit = 0;
    Vec2 inset{4, 0};    // of the text
};

/// Enter in the field confirms; it doesn't open the chat as well.
void OnEnter(const Ref<InputField>& field, std::function<void()> confirm);

/// What is typed is meant for a question's field, also after a press beside it. A finger may put the keyboard away.
void KeepKeyboard(const Ref<InputField>& field);

/// Something has come up in front of it: Enter is meant for that.
bool IsCovered(const Ref<Box>& curtain);

/// A line to type in, within a thin frame.
Ref<InputField> FramedField(const Ref<Box>& rect, const FieldLook& look);

}
