#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Ui/Insets.h"

namespace Zelk::Engine::Ui {

/// Cuts what lies below it, and where it catches the pointer, at the edges of its box.
class RectMask : public Component {
public:
    const Ui::Insets& Insets() const { return _insets; }
    void SetInsets(const Ui::Insets& insets);
    const Vec2& Softness() const { return _softness; }
    void SetSoftness(const Vec2& softness);    // fades out over this much inside the left and right, the lower and upper edge

    void Enable() override;
    void Disable() override;

private:
    Ui::Insets _insets;
    Vec2 _softness;
};

}
