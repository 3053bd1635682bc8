#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <array>

namespace Zelk::UI {

/// Beside the traits of the character window: gives out free points, and takes them back where the server allows it. A click is
/// a point, and a button that stays pressed goes on.
class ZelkW5TraitPoints : public Engine::Component {
public:
    static void AddTo(const Ref<Box>& attributes);    // the window's column; nothing without "-zelkAttribAllot"

    void Update() override;

private:
    void Repeat();

    Ref<Label> _free;
    int32_t _shown = 0;    // so many free points
    std::array<Ref<ZelkW5Button>, 4> _give, _take;
    double _again = 0;        // when the pressed button acts once more
    bool _repeats = false;    // it has done so
};

}
