#pragma once

#include "Engine/Core/Component.h"

namespace Zelk::UI {

/// Remembers how wide a button was made: it grows with its text, but never shrinks below that.
class ZelkW5ButtonWidth : public Engine::Component {
public:
    float baseWidth = 0;
};

}
