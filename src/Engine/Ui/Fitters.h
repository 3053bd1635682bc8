#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Ui/Text/TextStyle.h"

namespace Zelk::Engine::Ui {

/// Keeps a box as large as the text of its label wants.
class TextFitter : public Component {
public:
    bool Width = false, Height = true;
    void Fit();    // now; also done by itself at the end of each frame
    void LateUpdate() override;

private:
    struct Fitted {
        std::string Text;
        TextStyle Style;
        Vec2 Size;
        bool Width, Height;
    };
    std::optional<Fitted> _fitted;    // as it was then: while that holds, there is nothing to do
};

/// Keeps a box in its proportions and just large enough to cover its parent.
class CoverFitter : public Component {
public:
    float Aspect = 1;    // width / height
    void Fit();          // now; also done by itself at the end of each frame
    void LateUpdate() override { Fit(); }
};

}
