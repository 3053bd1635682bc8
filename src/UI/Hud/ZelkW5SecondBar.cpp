/*
 * Reads, fills and uses a ten-place shortcut bar whose contents live in the ZelkShortcuts module,
 * so each query looks the entry up afresh. Entry is the base: KindAt and ValueAt interpret it,
 * SkillAt and ItemAt resolve it to a skill or bag item, and icon, cooldown and count build on
 * those. Changes go through Assign, use goes through Press, and the slot component at the end
 * turns clicks and drops into these calls.
 */
#include "UI/Hud/ZelkW5SecondBar.h"

#include "Engine/Ui/PointerEvent.h"
#include "Features/Character/ZelkShortcuts.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Running.h"
#include "Features/Skills/ZelkSkillBar.h"
#include "Features/Skills/ZelkSkillInput.h"
#include "Features/Skills/ZelkSkills.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Settings/ZelkKeyBindings.h"
#include "Game/Settings/ZelkSettings.h"
#include "UI/Character/ZelkSkillUi.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/PlayerAction.h"

#include <list>

namespace Zelk::UI {

using Items::ZelkInventory;
using Skills::ZelkSkills;
namespace Bindings = Settings::ZelkKeyBindings;

namespace {

constexpr uint8_t SkillPanel = 4;

/// Of the keys of a bar. The labels are looked up in every frame.
std::array<std::string, ZelkW5SecondBar::Count> NamesOf(std::string_view bar)
{
    std::array<std::string, ZelkW5SecondBar::Count> names;
    // Numbers start at 1 in the names: for "QUICK", i = 0 gives "QUICK1_1" and i = 9 gives
    // "QUICK10_1".
    for (size_t i = 0; i < names.size(); i++)
        names[i] = Base::Format("{0}{1}_1", bar, i + 1);
    return names;
}

// Place and text both follow the list's size before the new row is added, so the first row gets
// `place` and the first text. `texts` needs as many entries as the bar has keys, since it is read
// without a bounds check. A std::list keeps its elements at their addresses while it grows.
std::list<PlayerAction> SlotActions(int32_t place, std::string_view bar, std::initializer_list<uint32_t> texts)
{
    std::list<PlayerAction> actions;
    for (const std::string& name : NamesOf(bar))
        actions.emplace_back(PlayerActionRow{.Place = place + int32_t(actions.size()),
                                             .Key = name,
                                             .Listed = KeyHeading::Slots,
                                             .GameText = texts.begin()[actions.size()]});
    return actions;
}

// Ten rows each, so the places run from 700 to 709 and from 710 to 719 without meeting.
const std::list<PlayerAction> slotActions =
                                  SlotActions(700, "QUICK", {5226, 5227, 5228, 5229, 5230, 5231, 5232, 5233, 18605, 18606}),
                              extSlotActions = SlotActions(
                                  710, "EXT_QUICK", {45362, 45363, 45364, 45365, 45366, 45367, 45368, 45369, 45370, 45371});

/// None, once the player has given the key to something else.
Engine::Key BoundKey(std::string_view name, Engine::Key usual, int32_t& modifiers)
{
    // A binding that is found wins and brings its own modifiers. Otherwise they are reset, and the
    // usual key counts only while the setting is absent or empty; any other text there means no
    // key.
    if (Engine::Key key; Bindings::TryGet(name, key, modifiers))
        return key;
    modifiers = Bindings::FlagNone;
    return Settings::ZelkSettings::GetShortcut(name).value_or("").empty() ? usual : Engine::Key::None;
}

}

ZelkW5SecondBar& ZelkW5SecondBar::Get()
{
    static ZelkW5SecondBar bar;
    return bar;
}

Character::ZelkShortcuts* ZelkW5SecondBar::Sc() { return Systems::Running<Character::ZelkShortcuts>(); }

Engine::Key ZelkW5SecondBar::KeyOf(int32_t i, int32_t& modifiers)
{
    // Built once, as labels are asked for in every frame. An index outside 0 to 9 throws in at(),
    // a negative one too, because it turns into a huge size_t.
    static const auto names = NamesOf("EXT_QUICK");
    // Relies on the function keys being consecutive in the enum: i = 0 is F1, i = 9 is F10.
    return BoundKey(names.at(size_t(i)), Engine::Key(int32_t(Engine::Key::F1) + i), modifiers);
}

std::string ZelkW5SecondBar::KeyLabel(int32_t i)
{
    int32_t modifiers = 0;
    const Engine::Key key = KeyOf(i, modifiers);
    return Label(key, modifiers);
}

std::string ZelkW5SecondBar::FirstBarLabel(int32_t i)
{
    static const auto names = NamesOf("QUICK");
    return BoundLabel(names.at(size_t(i)), Skills::ZelkSkillBar::Keys.at(size_t(i)));
}

std::string ZelkW5SecondBar::BoundLabel(std::string_view name, Engine::Key usual)
{
    int32_t modifiers = 0;
    const Engine::Key key = BoundKey(name, usual, modifiers);
    return Label(key, modifiers);
}

std::string ZelkW5SecondBar::Label(Engine::Key key, int32_t modifiers)
{
    // Compared for equality, so a value other than exactly one of these three flags gets no
    // prefix.
    const char* const before = modifiers == Bindings::FlagCtrl    ? "Ct+"
                               : modifiers == Bindings::FlagAlt   ? "Al+"
                               : modifiers == Bindings::FlagShift ? "Sh+"
                                                                  : "";
    // The cast to char relies on D0 to D9 having the character codes of the digits; other keys go
    // by their name.
    const bool digit = key >= Engine::Key::D0 && key <= Engine::Key::D9;
    return before + (digit ? std::string(1, char(key)) : std::string(Engine::NameOf(key)));
}

// ---- what lies there

std::optional<Protocol::Game::ShortcutEntry> ZelkW5SecondBar::Entry(int32_t i) const
{
    // The range and the module are checked here, so the getters built on this accept any index and
    // find nothing outside 0 to 9.
    return Sc() && i >= 0 && i < Count ? Sc()->At(Panel, i, 0) : std::nullopt;
}

ZelkW5SecondBar::Kind ZelkW5SecondBar::KindAt(int32_t i) const
{
    constexpr uint32_t noItem = 0xFFFFFFFF;
    const auto entry = Entry(i);
    // A skill is known by its panel alone. An item needs one of three panels and a real id;
    // whatever else lies there counts as empty.
    if (entry && entry->Panel == SkillPanel)
        return ZelkW5SecondBar::Kind::Skill;
    return entry && (entry->Panel == 1 || entry->Panel == 2 || entry->Panel == 25) && entry->Id != noItem
               ? ZelkW5SecondBar::Kind::Item
               : ZelkW5SecondBar::Kind::Empty;
}

int32_t ZelkW5SecondBar::ValueAt(int32_t i) const
{
    const auto entry = Entry(i);
    // Does not look at the kind: an entry with the id 0xFFFFFFFF gives -1 here though KindAt calls
    // it empty. Ask KindAt first.
    return !entry ? 0 : entry->Panel == SkillPanel ? entry->X : int32_t(entry->Id);
}

Skills::ZelkSkillSlot* ZelkW5SecondBar::SkillAt(int32_t i) const
{
    return ZelkSkills::Instance && KindAt(i) == ZelkW5SecondBar::Kind::Skill ? ZelkSkills::Instance->Slot(ValueAt(i)) : nullptr;
}

std::shared_ptr<Items::ZelkItem> ZelkW5SecondBar::ItemAt(int32_t i) const
{
    // The entry names an item id, not one particular item. When FirstInBag finds none, icon,
    // cooldown and count come out empty while KindAt still says Item.
    return ZelkInventory::Instance && KindAt(i) == ZelkW5SecondBar::Kind::Item ? ZelkInventory::Instance->FirstInBag(ValueAt(i))
                                                                               : nullptr;
}

std::shared_ptr<Sprite> ZelkW5SecondBar::IconAt(int32_t i) const
{
    // A skill not yet learned shows no icon, and the item is not tried after it.
    if (const auto* const skill = SkillAt(i))
        return skill->Learned() ? skill->Icon() : nullptr;
    const auto item = ItemAt(i);
    return item ? item->Icon() : nullptr;
}

float ZelkW5SecondBar::CooldownFraction(int32_t i) const
{
    // A non-null SkillAt or ItemAt proves that the matching Instance exists, so it is used here
    // without another test.
    if (SkillAt(i))
        return ZelkSkills::Instance->CooldownFraction(ValueAt(i));
    return ItemAt(i) ? ZelkInventory::Instance->CooldownFraction(ValueAt(i)) : 0;
}

float ZelkW5SecondBar::CooldownRemaining(int32_t i) const
{
    if (SkillAt(i))
        return ZelkSkills::Instance->CooldownRemaining(ValueAt(i));
    return ItemAt(i) ? ZelkInventory::Instance->CooldownRemaining(ValueAt(i)) : 0;
}

std::string ZelkW5SecondBar::CountAt(int32_t i) const
{
    return ItemAt(i) ? Base::ToText(ZelkInventory::Instance->CountInBag(ValueAt(i))) : std::string();
}

bool ZelkW5SecondBar::NoMp(int32_t i, const Ref<Game::ZelkCombat>& combat) const
{
    const auto* const skill = SkillAt(i);
    // A negative Mp never counts as too little. With a cost of 45, an Mp of 44 gives true and 45
    // gives false.
    return skill && skill->Learned() && skill->Current() && combat && combat->Mp >= 0 && combat->Mp < skill->Current()->mp;
}

std::string ZelkW5SecondBar::Describe(int32_t i) const
{
    const ZelkW5SecondBar::Kind kind = KindAt(i);
    return kind == ZelkW5SecondBar::Kind::Empty
               ? "boş"
               : Base::Format("{0}:{1}", kind == ZelkW5SecondBar::Kind::Skill ? "Skill" : "Item", ValueAt(i));
}

// ---- what the player does

Base::Refusal ZelkW5SecondBar::Assign(int32_t i, ZelkW5SecondBar::Kind kind, int32_t value)
{
    if (i < 0 || i >= Count || !Sc())
        return "kısayol modülü yok";
    if (kind == ZelkW5SecondBar::Kind::Skill)
        return Sc()->SetSkill(Panel, i, value);
    // Any kind other than Skill and Item empties the place, and the empty refusal returned means
    // success.
    if (kind != ZelkW5SecondBar::Kind::Item) {
        constexpr bool evenIfUnknown = true;
        Sc()->Clear(Panel, i, 0, evenIfUnknown);
        return {};
    }
    // The entry stores where the item lies besides its id, so one must be in the bag at the time
    // of assigning.
    if (const auto item = ZelkInventory::Instance ? ZelkInventory::Instance->FirstInBag(value) : nullptr)
        return Sc()->SetItem(Panel, i, item->Panel, item->X, item->Y, uint32_t(value));
    return "eşya çantada yok";
}

void ZelkW5SecondBar::Clear(int32_t i) { ZelkNotice::Tell("kısayol", Assign(i, ZelkW5SecondBar::Kind::Empty, 0)); }

bool ZelkW5SecondBar::Press(int32_t i)
{
    // Counts presses on empty places too.
    Presses++;
    const ZelkW5SecondBar::Kind kind = KindAt(i);
    if (kind == ZelkW5SecondBar::Kind::Empty) {    // the player sees that nothing is there
        LastResult = "boş yuva";
        return false;
    }
    const Base::Refusal refusal = kind == ZelkW5SecondBar::Kind::Skill
                                      ? Skills::ZelkSkillInput::Use(ZelkSkills::Instance, ValueAt(i))
                                  : ZelkInventory::Instance ? ZelkInventory::Instance->UsePotion(ValueAt(i))
                                                            : "envanter yok";
    // Kept on success as well, so it replaces the reason left by an earlier press.
    LastResult = refusal.Why();
    // Tell returns true for a refusal, hence the negation.
    return !ZelkNotice::Tell("kısayol", refusal);
}

void ZelkW5Bar2Slot::Dropped(PointerEvent&)
{
    // DragSlot is negative while no skill is being dragged; slot 0 is a valid one.
    if (ZelkSkillRow::DragSlot >= 0)
        ZelkNotice::Tell("kısayol", Bar().Assign(index, ZelkW5SecondBar::Kind::Skill, ZelkSkillRow::DragSlot));
}

void ZelkW5Bar2Slot::PointerClicked(PointerEvent& e)
{
    using Engine::Ui::PointerButton;
    // The order matters: a left click with an item on the cursor puts it into this place, and only
    // with nothing carried does it use what lies here. Other buttons do nothing.
    if (e.Button == PointerButton::Right)
        Bar().Clear(index);
    else if (e.Button == PointerButton::Left && ZelkCursorItem::Carrying())
        ZelkCursorItem::PutShortcut(
            [&](int32_t item) { ZelkNotice::Tell("kısayol", Bar().Assign(index, ZelkW5SecondBar::Kind::Item, item)); });
    else if (e.Button == PointerButton::Left)
        Bar().Press(index);
}

}
