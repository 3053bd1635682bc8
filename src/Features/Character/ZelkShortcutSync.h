#pragma once

#include "Base/Refusal.h"
#include "Engine/Core/Component.h"

#include <string>

namespace Zelk::Skills {
class ZelkSkillBar;
}

namespace Zelk::Character {

class ZelkShortcuts;

/// Keeps the quick bar and the server's first bar of shortcuts alike.
class ZelkShortcutSync : public Engine::Component {
public:
    static constexpr int32_t BarPanel = 108;

    Engine::Ref<Skills::ZelkSkillBar> bar;
    int32_t Applied = 0, Saved = 0;

    void Update() override;

private:
    void Apply();
    void Save(int32_t index);
    Base::Refusal Send(ZelkShortcuts& shortcuts, int32_t index) const;

    const ZelkShortcuts* _hooked = nullptr;    // only compared
};

}
