#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace Zelk::UI {

/// What both login screens can do for others: for the figure that stands in them, and for tests.
class IZelkLoginScreens : public Engine::Component {
public:
    enum class Screen : int32_t { None, Login, Select, Create };

    virtual Screen Current() const = 0;
    virtual int32_t SelectedSlot() const = 0;     // on the select screen; -1: none
    virtual int32_t SelectedClass() const = 0;    // a profession, on the create screen
    virtual int32_t UnitCount() const = 0;        // characters in the list
    virtual std::optional<std::string> UnitName(int32_t i) const = 0;

    virtual bool PreviewShown() const = 0;
    virtual int32_t PreviewProfession() const = 0;    // INT32_MIN: there is no figure
    virtual Ref<InputField> UserField() const = 0;
    virtual Ref<InputField> PassField() const = 0;
    virtual Ref<Button> OkButton() const = 0;

    virtual void Show(Screen s) = 0;    // at once
    virtual void Select(int32_t slot) = 0;
    virtual void PickClass(uint8_t profession) = 0;
    virtual void TestLogin(std::string_view user) = 0;
    virtual void TestBegin() = 0;                    // enters the game
    virtual void Message(std::string_view s) = 0;    // in the line for them
};

}
