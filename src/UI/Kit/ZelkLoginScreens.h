#pragma once

#include <cstdint>

namespace Zelk::UI {

/// What others see of the login screens.
class IZelkLoginScreens {
public:
    enum Screen : int32_t { None, Login, Select, Create };

    virtual ~IZelkLoginScreens() = default;

    virtual bool IsActive() const = 0;    // its component
    virtual Screen Current() const = 0;
    virtual int32_t SelectedClass() const = 0;    // a profession, on the create screen
    virtual int32_t SelectedSlot() const = 0;     // on the select screen; -1: none
};

/// The login screens that there are now. Nobody registers yet: they are not built.
class ZelkLoginScreens {
public:
    static inline IZelkLoginScreens* Active = nullptr;
};

}
