/*
 * Holds the ten quick entries and turns a key or a click into the use of a skill, an item or an
 * action. Entries change through Place, for the player and the server, and through AutoFill, which
 * deals out learnt skills to places without userSet. Drawing code reads them through the At
 * functions. A press runs through UseEntry or ZelkSkillInput and ends in Tell, which counts it,
 * informs the player and raises Pressed. Wake has to find client and skills before Enable
 * subscribes to the skills.
 */
#include "Features/Skills/ZelkSkillBar.h"

#include "Engine/Ui/InputField.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Items/ZelkItemHotkeys.h"
#include "Features/Skills/ZelkSkillInput.h"
#include "Game/Client/UnitInView.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Settings/ZelkKeyBindings.h"

namespace Zelk::Skills {

using Base::Refusal;
using Engine::Key;
using Items::ZelkInventory;

// Index for index beside Bindings, so both must keep the same order and length; the tenth place
// has the key 0.
const std::array<Key, ZelkSkillBar::Count> ZelkSkillBar::Keys{Key::D1, Key::D2, Key::D3, Key::D4, Key::D5,
                                                              Key::D6, Key::D7, Key::D8, Key::D9, Key::D0};

namespace {

constexpr const char* Bindings[] = {"QUICK1_1", "QUICK2_1", "QUICK3_1", "QUICK4_1", "QUICK5_1",
                                    "QUICK6_1", "QUICK7_1", "QUICK8_1", "QUICK9_1", "QUICK10_1"};
constexpr size_t FirstFilled = 2;    // the attack and the potion stand before

}

void ZelkSkillBar::Wake()
{
    // Reset comes before the subscription, so the attack and the potion stand in their places
    // before an event can arrive.
    Instance = this;
    Reset();
    Game::FindBeside(*this, client);
    Game::FindBeside(*this, skills);
    // Disable does not end this subscription, so leaving the world also clears a bar that is
    // switched off.
    if (client)
        client->NetEventSeen.Subscribe<&ZelkSkillBar::OnNet>(this);
}

void ZelkSkillBar::Enable()
{
    if (!skills)
        return;
    skills->ListChanged.Subscribe<&ZelkSkillBar::AutoFill>(this);
    skills->Learned.Subscribe<&ZelkSkillBar::OnLearned>(this);
}

void ZelkSkillBar::Disable()
{
    if (!skills)
        return;
    skills->ListChanged.Unsubscribe<&ZelkSkillBar::AutoFill>(this);
    skills->Learned.Unsubscribe<&ZelkSkillBar::OnLearned>(this);
}

void ZelkSkillBar::Start()
{
    if (const auto hotkeys = Engine::FindAny<Items::ZelkItemHotkeys>())
        hotkeys->potionKey = Key::None;    // potions go through the bar
}

void ZelkSkillBar::Update()
{
    // Without a character of one's own, or while text is being typed, keys do nothing; otherwise
    // digits in a chat line would cast skills.
    if (keyboard && client && client->Self && !InputFieldFocused())
        for (int32_t i = 0; i < Count; i++)
            if (Settings::ZelkKeyBindings::Pressed(Bindings[i], Keys[size_t(i)]))
                Press(i);
    if (bindLegacyBar)
        BindLegacy();
}

bool ZelkSkillBar::InputFieldFocused() { return bool(Engine::Ui::InputField::Current()); }

// ---- what it holds

void ZelkSkillBar::Reset()
{
    Entries = {};
    // Neither of the two fixed entries has userSet, yet AutoFill spares them because it starts at
    // FirstFilled. The item keeps id 0 and so means any potion.
    Entries[0] = {.kind = ZelkQuickKind::Skill, .skillSlot = ZelkSkills::CloseSlot};
    Entries[1] = {.kind = ZelkQuickKind::Item};
}

/// The next character must not find what this one has placed.
void ZelkSkillBar::OnNet(const Net::NetEvent& e)
{
    if (!e.Is<Net::LeftWorldEvent>())
        return;
    Reset();
    TellChanged();
}

void ZelkSkillBar::TellChanged() const
{
    Changed.Raise();
    onChanged.Raise();
}

bool ZelkSkillBar::Place(int32_t index, ZelkQuickKind kind, int32_t value)
{
    if (index < 0 || index >= Count)
        return false;
    // The entry is wiped first, so no id of the former kind survives. With the kind Empty it stays
    // like this: empty but userSet, so a place that the player has cleared is not filled again.
    ZelkQuickSlot& entry = Entries[size_t(index)] = {.userSet = true};
    if (kind == ZelkQuickKind::Skill || kind == ZelkQuickKind::Action)
        entry = {.kind = kind, .skillSlot = value, .userSet = true};
    else if (kind == ZelkQuickKind::Item)
        entry = {.kind = kind, .itemId = value, .userSet = true};
    TellChanged();
    return true;
}

void ZelkSkillBar::Assign(int32_t index, ZelkQuickKind kind, int32_t skillSlotOrItem)
{
    if (!Place(index, kind, skillSlotOrItem))
        return;
    // Runs before UserAssigned, so its subscribers see the bar as it is after filling.
    AutoFill();    // what lay there has its new place now, not behind the next gate
    UserAssigned.Raise(index);
}

void ZelkSkillBar::ApplyServer(int32_t index, ZelkQuickKind kind, int32_t skillSlotOrItem)
{
    // Adds 1 when the index is on the bar, else 0. Neither AutoFill nor UserAssigned follows here.
    ServerApplied += Place(index, kind, skillSlotOrItem);
}

void ZelkSkillBar::AutoFill()
{
    if (!skills)
        return;
    std::vector<ZelkSkillSlot*> waiting = skills->LearnedSlots();
    // A skill that was placed by hand must not appear a second time. Where SkillAt gives null,
    // nothing is erased.
    for (int32_t i = 0; i < Count; i++)
        if (At(i).userSet)
            std::erase(waiting, SkillAt(i));
    // Taken only after the erasing, which would make an earlier iterator invalid. With A, B and C
    // learnt and B placed by hand at index 4, index 2 gets A, 3 gets C, 4 keeps B and 5 to 9
    // become empty. Skills beyond the last free place are left out.
    auto next = waiting.begin();
    for (size_t i = FirstFilled; i < Entries.size(); i++)
        if (!Entries[i].userSet)
            Entries[i] = next == waiting.end() ? ZelkQuickSlot() : ZelkQuickSlot{ZelkQuickKind::Skill, (*next++)->Index};
    TellChanged();
}

void ZelkSkillBar::OnLearned(ZelkSkillSlot&, int32_t level)
{
    // Level 0 is the first one, so this is a newly learnt skill. A higher level of a known one
    // leaves the places as they are.
    if (level == 0)
        AutoFill();
}

// ---- what it shows

const ZelkQuickSlot& ZelkSkillBar::At(int32_t index) const
{
    // A static, because a reference is returned. Callers may thus pass any index and find the kind
    // Empty.
    static const ZelkQuickSlot empty;
    return index >= 0 && index < Count ? Entries[size_t(index)] : empty;
}

ZelkSkillSlot* ZelkSkillBar::SkillAt(int32_t index) const
{
    return skills && At(index).kind == ZelkQuickKind::Skill ? skills->Slot(At(index).skillSlot) : nullptr;
}

Items::ItemPtr ZelkSkillBar::ItemAt(int32_t index) const
{
    const ZelkQuickSlot& entry = At(index);
    const auto& inventory = ZelkInventory::Instance;
    if (entry.kind != ZelkQuickKind::Item || !inventory)
        return nullptr;
    // Id 0 takes the first potion in the bag, so the item behind the same entry may change as
    // potions are used up.
    return entry.itemId == 0 ? FirstPotion(inventory) : inventory->FirstInBag(entry.itemId);
}

ZelkSkillBar::Picture ZelkSkillBar::IconAt(int32_t index) const
{
    if (const ZelkSkillSlot* skill = SkillAt(index))
        return skill->Icon();
    if (const Items::ItemPtr item = ItemAt(index))
        return item->Icon();
    // For an action skillSlot holds its id. ActionIcon may be unset, and then there is no picture.
    return At(index).kind == ZelkQuickKind::Action && ActionIcon ? ActionIcon(At(index).skillSlot) : nullptr;
}

float ZelkSkillBar::CooldownFractionAt(int32_t index) const
{
    // A skill that was found proves that skills is set, and an item that was found proves the same
    // of the inventory, so neither is tested again. Actions and empty places give 0.
    if (const ZelkSkillSlot* skill = SkillAt(index))
        return skills->CooldownFraction(skill->Index);
    const Items::ItemPtr item = ItemAt(index);
    return item ? ZelkInventory::Instance->CooldownFraction(item->ExcelId) : 0;
}

Items::ItemPtr ZelkSkillBar::FirstPotion(const Ref<ZelkInventory>& inventory)
{
    const auto isPotion = [](const Items::ZelkItem& item) { return item.Def() && item.Def()->IsPotion(); };
    const Items::ItemList potions = inventory ? inventory->Search(Items::ZelkPanels::Bag, isPotion) : Items::ItemList();
    return potions.empty() ? nullptr : potions.front();
}

// ---- its use

bool ZelkSkillBar::Press(int32_t index) { return Tell(index, UseEntry(At(index))); }

bool ZelkSkillBar::PressAt(int32_t index, Base::Vec2 ground)
{
    // An entry that is no ground skill, or an index outside the bar, goes the way of a plain press
    // and the point is dropped.
    const ZelkSkillSlot* const skill = SkillAt(index);
    if (!skill || !skill->IsGround())
        return Press(index);
    return Tell(index, ZelkSkillInput::Use(skills, skill->Index, ground));
}

bool ZelkSkillBar::Tell(int32_t index, const Refusal& refusal)
{
    // Refused presses count too. LastResult is set before Pressed is raised, so subscribers can
    // already read it.
    Presses++;
    LastResult = refusal.Why();
    const std::string source = Base::Format("kısayol {0}:", index + 1);
    if (At(index).kind == ZelkQuickKind::Empty)    // the player sees that nothing is there
        UI::ZelkNotice::Log(source, refusal);
    else
        UI::ZelkNotice::Tell(source, refusal);
    // A Refusal is true when something stands in the way, hence the negation for "it worked".
    Pressed.Raise(index, !refusal, refusal.Why());
    return !refusal;
}

Refusal ZelkSkillBar::UseEntry(const ZelkQuickSlot& entry)
{
    // The texts in this function become refusals that carry them as the reason. An index outside
    // the bar arrives here as an empty entry and is refused like one.
    const auto& inventory = ZelkInventory::Instance;
    switch (entry.kind) {
    case ZelkQuickKind::Skill: return ZelkSkillInput::Use(skills, entry.skillSlot);
    case ZelkQuickKind::Item: return inventory ? inventory->UsePotion(entry.itemId) : "envanter yok";
    case ZelkQuickKind::Action: return UseAction ? UseAction(entry.skillSlot) : "eylem yok";
    default: return "boş yuva";
    }
}

}
