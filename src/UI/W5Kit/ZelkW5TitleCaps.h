#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <string>

namespace Zelk::UI {

/// Keeps a title in capitals, whatever text it is given.
class ZelkW5TitleCaps : public Engine::Component {
public:
    static void Attach(const Ref<Label>& t);
    void Apply();    // now; also done by itself at the end of each frame

    static constexpr int Order = 800;
    void LateUpdate() override { Apply(); }

private:
    Ref<Label> _t;
    std::string _last;
};

}
