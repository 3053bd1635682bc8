#pragma once

#include "Base/Refusal.h"
#include <optional>
#include <string>

#include "Engine/Core/Component.h"
#include "Engine/Core/Keys.h"
#include "Engine/Ui/Handlers.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::Character {
class ZelkShortcuts;
}

namespace Zelk::Game {
class ZelkCombat;
}

namespace Zelk::Items {
class ZelkItem;
}

namespace Zelk::Protocol::Game {
struct ShortcutEntry;
}

namespace Zelk::Skills {
enum class ZelkQuickKind : int32_t;
struct ZelkSkillSlot;
}

namespace Zelk::UI {

/// Ten more shortcuts, for skills and kinds of items. It keeps nothing itself: they are entries of the server's list.
class ZelkW5SecondBar {
public:
    using Kind = Skills::ZelkQuickKind;

    static constexpr int32_t Count = 10, Panel = 109;

    static ZelkW5SecondBar& Get();
    static Character::ZelkShortcuts* Sc();

    static Engine::Key KeyOf(int32_t i, int32_t& modifiers);
    static std::string KeyLabel(int32_t i);
    static std::string FirstBarLabel(int32_t i);
    static std::string BoundLabel(std::string_view name, Engine::Key usual);    // of a key binding; empty without a key

    std::optional<Protocol::Game::ShortcutEntry> Entry(int32_t i) const;
    Kind KindAt(int32_t i) const;
    int32_t ValueAt(int32_t i) const;    // the skill's slot, or the item's id
    Base::Refusal Assign(int32_t i, Kind kind, int32_t value);
    void Clear(int32_t i);

    // Null, 0 or empty for a place that holds nothing of the kind.
    Skills::ZelkSkillSlot* SkillAt(int32_t i) const;
    Skills::ZelkSkillSlot* SkillSlot(int32_t i) const { return SkillAt(i); }
    std::shared_ptr<Items::ZelkItem> ItemAt(int32_t i) const;    // the first in the bag
    std::shared_ptr<Sprite> IconAt(int32_t i) const;
    float CooldownFraction(int32_t i) const;
    float CooldownRemaining(int32_t i) const;
    std::string CountAt(int32_t i) const;
    bool NoMp(int32_t i, const Ref<Game::ZelkCombat>& combat) const;
    std::string Describe(int32_t i) const;

    bool Press(int32_t i);
    int32_t Presses = 0;
    std::string LastResult;    // why the last one failed

private:
    static std::string Label(Engine::Key key, int32_t modifiers);    // empty without a key
};

/// On a slot of the second bar: a click uses it, the right button clears it, and it takes what is brought to it.
class ZelkW5Bar2Slot : public Engine::Component, public Engine::Ui::DropHandler, public Engine::Ui::ClickHandler {
public:
    static ZelkW5SecondBar& Bar() { return ZelkW5SecondBar::Get(); }
    int32_t index = 0;

    void Dropped(PointerEvent& e) override;
    void PointerClicked(PointerEvent& e) override;
};

}
