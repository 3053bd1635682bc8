#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {

/// On phones, the letters of a panel that are too small for the eye grow as far as there is room around them.
class ZelkW5Letters : public Engine::Component {
public:
    static constexpr float Smallest = 0.0297f;    // of the screen's height: two millimetres

    static void Keep(const Ref<Box>& panel, float smallest);    // in units of the panel

    static constexpr int Order = 910;        // after what has scaled the panel
    void Enable() override { _last = 0; }    // at once, when it opens
    void LateUpdate() override;

private:
    void Grow();

    double _last = 0;
    float _smallest = 0;
    uint32_t _comings = 0, _changes = 0;
};

/// On a list: texts in it that are made in one size grow to one size, which fits all of them.
class ZelkW5LettersAlike : public Engine::Component {};

/// On a panel whose size follows from its letters.
class ZelkW5LettersExempt : public Engine::Component {};

}
