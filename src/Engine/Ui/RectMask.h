#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Ui/Insets.h"

namespace Zelk::Engine::Ui {

/// Cuts what lies below it, and where that catches the pointer, at the edges of its box.
class RectMask : public Component {
public:
    const Ui::Insets& Insets() const { return _insets; }
    void SetInsets(const Ui::Insets& insets);
    const Vec2& Softness() const { return _softness; }
    void SetSoftness(const Vec2& softness);    // fades out over this much inside the left and right, the lower and upper edge

    void Attached() override;
    void Enable() override;
    void Disable() override;
    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("insets", &RectMask::_insets);
        visit("softness", &RectMask::_softness);
    }

private:
    void Changed();

    Ui::Insets _insets;
    Vec2 _softness;
};

}
