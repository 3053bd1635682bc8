#pragma once

#include "Engine/Core/Component.h"

#include <array>

namespace Zelk::Skills {

enum class ZelkQuickKind : int32_t { Empty, Skill, Item, Action };

struct ZelkQuickSlot {
    ZelkQuickKind kind = ZelkQuickKind::Empty;
};

/// The ten quick entries. Not built yet.
class ZelkSkillBar : public Engine::Component {
public:
    static inline Engine::Ref<ZelkSkillBar> Instance;
    static constexpr int32_t Count = 10;

    std::array<ZelkQuickSlot, Count> Entries;
    void Assign(int32_t /*index*/, ZelkQuickKind, int32_t /*skillSlotOrItem*/) {}
};

}
