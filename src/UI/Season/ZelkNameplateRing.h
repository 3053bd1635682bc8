#pragma once

#include "Engine/Core/Component.h"
#include "UI/Season/TalvorLookArt.h"

namespace Zelk::Engine {
class LineRenderer;
}

namespace Zelk::Engine::Ui {
class WorldLabel;
}

namespace Zelk::UI {

/// A line around a name in the world, in the colours of its bearer's frame.
class ZelkNameplateRing : public Engine::Component {
public:
    static constexpr int32_t Points = 40;
    static constexpr int Order = 110;    // the name is shown or hidden by now

    /// The label's ring; unset when it never needed one. A frame that may not be shown clears it.
    static Ref<ZelkNameplateRing> Apply(const Ref<Engine::Ui::WorldLabel>& label, uint16_t frame);

    uint16_t FrameId = 0;
    float TopY = -INFINITY;    // in the label's space
    Ref<Engine::LineRenderer> Line;

    void Set(uint16_t frame);
    bool Drawn() const;

    void LateUpdate() override;

private:
    void BuildLine();
    void Shape();
    void Paint(float phase);

    Ref<Engine::Ui::WorldLabel> _label;
    TalvorLookArt::Ring _colors;
    std::optional<Engine::Rect> _shapedInk;    // what the shape was made for
    std::string _shapedText;
};

}
