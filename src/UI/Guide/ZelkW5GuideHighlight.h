#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {

/// The one pulsing frame around a control that the guide book points at. It follows the control, and goes when that goes.
class ZelkW5GuideHighlight : public Engine::Component {
public:
    static inline Ref<ZelkW5GuideHighlight> Current;
    static void Run(const Ref<Box>& target, float seconds);

    Ref<Box> Target() const { return _target; }
    bool Shown() const;

    void LateUpdate() override;

private:
    static Ref<ZelkW5GuideHighlight> Build(const Ref<Box>& parent);

    Ref<Box> _target, _frame;
    Ref<Image> _a;        // the glow
    double _until = 0;    // unscaled time
};

}
