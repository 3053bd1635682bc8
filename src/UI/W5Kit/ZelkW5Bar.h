#pragma once

#include "Base/Event.h"
#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <memory>
#include <string_view>

namespace Zelk::UI {

class ZelkW5FxBar;
namespace ZelkW5UiFx {
enum class BarKind : int32_t;
}

/// A bar that shows a share: health, progress.
class ZelkW5Bar : public Engine::Component {
public:
    /// With a text size it has a label over the bar.
    static Ref<ZelkW5Bar> Create(const Ref<Box>& r, std::shared_ptr<Sprite> fillSprite, const Color& fillColor,
                                 float textSize = 0, float inset = 1);

    Ref<Image> trough, fill;
    Ref<Label> label;
    Ref<ZelkW5FxBar> fx;
    Ref<ZelkW5Bar> Fx(ZelkW5UiFx::BarKind kind);    // makes it live; returns itself

    float Value = -1;    // 0 .. 1; -1: never set, and shown full
    void Set(float v, bool instant = false);
    void SetText(std::string_view s);
    Base::Event<float, float> OnChanged;    // old value, new value; not for the first one
};

}
