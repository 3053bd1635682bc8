#pragma once

#include "Engine/Core/Component.h"

namespace Zelk::Engine::Ui {

/// Keeps a box as large as the text of its label wants.
class TextFitter : public Component {
public:
    bool Width = false, Height = true;
    void Fit();    // now; also done by itself after a change
    void LateUpdate() override;
};

/// Keeps a box in the given proportion and just large enough to cover its parent.
class CoverFitter : public Component {
public:
    float Aspect = 1;    // width / height
    void Fit();
    void LateUpdate() override;
};

}
