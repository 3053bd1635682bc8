#pragma once

#include "Base/Event.h"
#include "Base/Refusal.h"
#include "Engine/Core/Component.h"
#include "Engine/Core/Keys.h"

#include <array>
#include <functional>
#include <map>
#include <memory>
#include <string>

namespace Zelk::Engine {
struct Sprite;
}
namespace Zelk::Engine::Ui {
class Image;
}
namespace Zelk::Game {
class ZelkGameClient;
}
namespace Zelk::Items {
class ZelkInventory;
class ZelkItem;
}
namespace Zelk::Net {
class NetEvent;
}

namespace Zelk::Skills {

using Engine::Ref;

class ZelkSkills;
struct ZelkSkillSlot;

enum class ZelkQuickKind : int32_t { Empty, Skill, Item, Action };

struct ZelkQuickSlot {
    ZelkQuickKind kind = ZelkQuickKind::Empty;
    int32_t skillSlot = -1;    // of an action: its id
    int32_t itemId = 0;        // 0: any potion
    bool userSet = false;      // by the player or the server: filling leaves it alone

    bool operator==(const ZelkQuickSlot&) const = default;
};

/// The ten quick entries, which every HUD draws. Learnt skills fill the places that the player has left alone.
class ZelkSkillBar : public Engine::Component {
public:
    using Picture = std::shared_ptr<Engine::Sprite>;
    using ActionUse = std::function<Base::Refusal(int32_t action)>;

    static inline Ref<ZelkSkillBar> Instance;
    static constexpr int32_t Count = 10;
    static const std::array<Engine::Key, Count> Keys;    // while "QUICK1_1" to "QUICK10_1" are not bound to others
    static inline std::function<Picture(int32_t action)> ActionIcon;
    static inline ActionUse UseAction;

    Ref<Game::ZelkGameClient> client;
    Ref<ZelkSkills> skills;
    bool keyboard = true;
    bool bindLegacyBar = true;    // draws into the slots of the legacy combat overlay

    std::array<ZelkQuickSlot, Count> Entries;
    void Assign(int32_t index, ZelkQuickKind kind, int32_t skillSlotOrItem);
    void ApplyServer(int32_t index, ZelkQuickKind kind, int32_t skillSlotOrItem);    // is not sent back
    void AutoFill();
    bool Press(int32_t index);
    bool PressAt(int32_t index, Base::Vec2 ground);    // a skill for the ground goes there; others as always

    ZelkSkillSlot* SkillAt(int32_t index) const;    // null: none
    std::shared_ptr<Items::ZelkItem> ItemAt(int32_t index) const;
    Picture IconAt(int32_t index) const;
    float CooldownFractionAt(int32_t index) const;

    Base::Event<> Changed, onChanged;
    Base::Event<int32_t, bool, const std::string&> Pressed;    // which, whether it worked, and why not
    Base::Event<int32_t> UserAssigned;

    int32_t Presses = 0, ServerApplied = 0;
    std::string LastResult;
    int32_t LegacyBound() const { return int32_t(_legacy.size()); }

    static std::shared_ptr<Items::ZelkItem> FirstPotion(const Ref<Items::ZelkInventory>& inventory);
    static bool InputFieldFocused();
    static const Picture& WhiteSprite();

    void Wake() override;
    void Enable() override;
    void Start() override;
    void Update() override;
    void Disable() override;

private:
    struct LegacySlot {
        Ref<Engine::Ui::Image> Icon, Cooldown;
    };

    const ZelkQuickSlot& At(int32_t index) const;    // an empty one outside the bar
    void Reset();
    bool Place(int32_t index, ZelkQuickKind kind, int32_t value);
    void TellChanged() const;
    Base::Refusal UseEntry(const ZelkQuickSlot& entry);
    bool Tell(int32_t index, const Base::Refusal& refusal);    // that it was pressed; returns whether it worked
    void OnLearned(ZelkSkillSlot& slot, int32_t level);
    void OnNet(const Net::NetEvent& e);

    // ZelkSkillBar.Legacy.cpp
    void BindLegacy();
    LegacySlot Decorate(Engine::Node& slot, int32_t index);

    std::map<int32_t, LegacySlot> _legacy;
};

}
