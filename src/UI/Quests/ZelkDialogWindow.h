#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <optional>

namespace Zelk::UI {

/// The window of talks with NPCs. Not built yet.
class ZelkDialogWindow : public Engine::Component {
public:
    static Ref<ZelkDialogWindow> Build(const Ref<Box>&, const Ref<ZelkGameClient>&) { return {}; }

    Ref<Box> Panel;
    float OpenedAt = -1;
    bool IsOpen() const { return false; }
    Ref<Box> HitPanel() const { return Panel; }               // or that of the window that draws it instead
    std::optional<int32_t> ChatType() const { return {}; }    // of the page that is shown
    void CloseByUser() {}
    void CloseNow() {}    // at the server too
};

}
