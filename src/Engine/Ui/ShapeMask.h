#pragma once

#include "Engine/Core/Component.h"

namespace Zelk::Engine::Ui {

/// Cuts what lies below it to the shape of its own graphic: where that is more than half transparent, nothing shows.
class ShapeMask : public Component {
public:
    bool ShowsGraphic() const { return _showsGraphic; }
    void SetShowsGraphic(bool show);

    void Attached() override;
    void Enable() override;
    void Disable() override;

private:
    bool _showsGraphic = true;
};

}
