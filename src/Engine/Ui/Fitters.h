#pragma once

#include "Engine/Core/Component.h"

namespace Zelk::Engine::Ui {

/// Keeps a box as large as the text of its label wants.
class TextFitter : public Component {
public:
    bool Width = false, Height = true;
    void Fit();    // now; also done by itself at the end of each frame
    void LateUpdate() override { Fit(); }
};

/// Keeps a box in its proportions and just large enough to cover its parent.
class CoverFitter : public Component {
public:
    float Aspect = 1;    // width / height
    void Fit();          // now; also done by itself at the end of each frame
    void LateUpdate() override { Fit(); }
};

}
