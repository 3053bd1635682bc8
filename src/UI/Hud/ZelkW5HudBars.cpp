/*
 * Keeps two rows of shortcut slots and the experience strip up to date. UpdateSlots reads the
 * first row from ZelkSkillBar and leaves the icons to the legacy HUD, while UpdateBar2 takes
 * icons, cooldowns and counts from ZelkW5SecondBar and also listens for that row's keys. Both
 * gather a slot's state in a SlotLook, let a test mode override it, and hand it to the slot to
 * draw. Refresh writes the key labels and the experience, and the rest opens the second bar or
 * reports state to tests.
 */
#include "UI/Hud/ZelkW5HudBars.h"

#include "Base/Numbers.h"
#include "Engine/Core/Input.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Skills/ZelkSkillBar.h"
#include "Features/Skills/ZelkSkills.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Settings/ZelkKeyBindings.h"
#include "Game/Texts/ZelkUiText.h"
#include "Game/Units/ZelkAvatar.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/LevelProgress.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkW5HudGlow.h"
#include "UI/Hud/ZelkW5SecondBar.h"
#include "UI/W5Kit/ZelkW5Bar.h"
#include "UI/W5Kit/ZelkW5Slot.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace HudParts;
using Items::ZelkInventory;
using Skills::ZelkQuickKind;
using Skills::ZelkSkillBar;
using Skills::ZelkSkills;
namespace Bindings = Settings::ZelkKeyBindings;

// Checked before an index is cast to size_t, where a negative one would turn into a huge number.
static bool IsSlot(int32_t i) { return i >= 0 && i < ZelkW5HudBars::SlotCount; }

void ZelkW5HudBars::Refresh(bool instant)
{
    for (int32_t i = 0; i < SlotCount; i++) {    // the player may have bound others
        if (const auto& slot = _slots[size_t(i)]; slot && slot->key)
            slot->key->SetText(ZelkW5SecondBar::FirstBarLabel(i));
        if (const auto& slot = _slots2[size_t(i)]; slot && slot->key)
            slot->key->SetText(ZelkW5SecondBar::KeyLabel(i));
    }
    if (_xp) {
        _xpBar->Set(_hud->ExpFraction, instant);
        // The text is clamped, so a fraction of 0.1234 reads "12.34%" and one above 1 stays at
        // "100.00%". With the percentage switched off the label is emptied, not hidden.
        _xp->SetText(ExpPercentShown ? Base::Format("{0:0.00}%", Base::Clamp01(_hud->ExpFraction) * 100) : "");
    }
}

std::string ZelkW5HudBars::ExpTip() const
{
    const std::string title = ZelkUiText::T("W5.TIP.EXP");
    const auto progress = _ui->client && _ui->client->combat ? LevelProgress::Of(*_ui->client->combat) : std::nullopt;
    // A negative gain is told as 0. Without a client, combat data or progress, the title stands
    // alone.
    return progress ? Base::Format("{0} {1}/{2}", title, std::max<int64_t>(0, progress->Gained), progress->Needed) : title;
}

/// What a slot tells besides its icon.
struct ZelkW5HudBars::SlotLook {
    float Fraction = 0, Remaining = 0;
    bool Common = false, NoMp = false, Far = false, Dead = false;
    std::string Count = {};

    // Fraction and Dead must be set before this call: the slot's own cooldown decides whether the
    // common one shows, and a dead player gets no mana or range marks.
    void AddSkill(const Skills::ZelkSkillSlot* skill, const ZelkGameClient& client)
    {
        constexpr float rangeSlack = 0.5f;
        if (!skill)
            return;
        // The common cooldown only fills a slot that has no cooldown of its own. With half of it
        // left Fraction becomes 0.5, while Remaining keeps what the caller set.
        if (const float common = ZelkSkills::Instance->CommonCooldownRemaining(); Fraction <= 0 && common > 0) {
            Fraction = common / ZelkSkills::CommonCooldown;
            Common = true;
        }
        const auto* const level = skill->Learned() && client.combat && !Dead ? skill->Current() : nullptr;
        if (!level)
            return;
        const Game::ZelkCombat& combat = *client.combat;
        // A negative Mp never counts as a lack of mana.
        NoMp = combat.Mp >= 0 && combat.Mp < level->mp;
        // The slack keeps the mark from coming on right at the limit: with a range of 10, a target
        // at 10.4 is still near and one at 10.6 is far. A range of 0 or less is never far.
        Far = level->range > 0 && combat.target && client.Self
              && (combat.target->Pos2() - client.Self->Pos2()).Length() > level->range + rangeSlack;
    }

    void Force(int32_t mode)
    {
        // Mode 0 keeps the real state. Any other replaces all of it but Count, which is read from
        // the old value before the assignment, and so Remaining drops to 0.
        if (mode != 0)
            *this = {.Fraction = mode == 4 ? 0.6f : 0,
                     .Common = mode == 4,
                     .NoMp = mode == 1 || mode == 5,
                     .Far = mode == 3 || mode == 5,
                     .Dead = mode == 2,
                     .Count = Count};
    }

    void Show(ZelkW5Slot& slot, const std::shared_ptr<Sprite>& icon, bool setIcon) const
    {
        slot.Apply(icon, setIcon, Fraction, Remaining, Common, NoMp, Far, Dead, Count);
    }
};

void ZelkW5HudBars::UpdateSlots()
{
    const Ref<ZelkSkillBar> bar = ZelkSkillBar::Instance;
    const Ref<ZelkGameClient> client = _ui->client;
    if (!bar || !client)
        return;
    // Stops at the first missing slot, so slots have to be filled from 0 on without gaps.
    for (size_t i = 0; i < _slots.size() && _slots[i]; i++) {
        SlotLook look{.Dead = client->combat && client->combat->Dead()};
        // A slot without a visible icon counts as empty: it only shows whether the player is dead,
        // and its test mode has no effect.
        if (const Ref<Image> icon = _slots[i]->icon; icon && icon->Enabled()) {    // the legacy HUD has just set it
            const Skills::ZelkQuickSlot& entry = bar->Entries[i];
            // Has to come before AddSkill, which reads it.
            look.Fraction = bar->CooldownFractionAt(int32_t(i));
            if (entry.kind == ZelkQuickKind::Skill && ZelkSkills::Instance) {
                look.Remaining = ZelkSkills::Instance->CooldownRemaining(entry.skillSlot);
                look.AddSkill(bar->SkillAt(int32_t(i)), *client);
            } else if (const Ref<ZelkInventory> bag = ZelkInventory::Instance; bag && entry.kind == ZelkQuickKind::Item) {
                if (const auto item = bar->ItemAt(int32_t(i))) {
                    look.Remaining = bag->CooldownRemaining(item->ExcelId);
                    look.Count = Base::ToText(bag->CountInBag(item->ExcelId));
                }
            }
            look.Force(_testSlot[i]);
        }
        // Taken after Force, so SlotFar also reports a forced state.
        _lastFar[i] = look.Far;
        look.Show(*_slots[i], nullptr, false);
    }
}

void ZelkW5HudBars::UpdateBar2()
{
    const Ref<ZelkGameClient> client = _ui->client;
    // A closed bar returns here, before the keys are read, so its shortcuts work only while it is
    // open.
    if (!IsOn(_bar2) || !client)
        return;
    ZelkW5SecondBar& bar = ZelkW5SecondBar::Get();
    // The bindings are looked up only in a frame in which some key went down, and not while the
    // player writes, so that letters typed into a text don't set off a slot.
    const bool keys = Engine::Input::AnyKeyDown() && !Bindings::AnyTyping();
    for (int32_t i = 0; i < SlotCount && _slots2[size_t(i)]; i++) {
        // KeyOf has to run first because it fills in the modifiers. They must equal the held ones
        // exactly: a slot bound without a modifier doesn't fire while one is held.
        if (int32_t modifiers = 0; keys && Engine::Input::KeyDown(ZelkW5SecondBar::KeyOf(i, modifiers)) && modifiers == Mods())
            bar.Press(i);
        SlotLook look{.Dead = client->combat && client->combat->Dead()};
        const auto icon = bar.KindAt(i) != ZelkQuickKind::Empty ? bar.IconAt(i) : nullptr;
        if (icon) {
            look.Fraction = bar.CooldownFraction(i);
            look.Remaining = bar.CooldownRemaining(i);
            look.Count = bar.CountAt(i);
            look.AddSkill(bar.SkillAt(i), *client);
            look.Force(_testSlot2[size_t(i)]);
        }
        // Unlike the first bar, this one sets the icon itself, and an empty slot passes null.
        look.Show(*_slots2[size_t(i)], icon, true);
    }
}

Ref<ZelkW5Slot> ZelkW5HudBars::SlotAt(int32_t i) const { return IsSlot(i) ? _slots[size_t(i)] : nullptr; }
int32_t ZelkW5HudBars::Mods() { return Bindings::CurrentFlags(); }

void ZelkW5HudBars::SetBar2Open(bool open)
{
    if (_bar2)
        _bar2->SetActive(open);
    if (_bar2Arrow)
        _bar2Arrow->Turn(open ? 0 : 180);
}

void ZelkW5HudBars::PutBar2Away()
{
    SetBar2Open(false);
    // The parent goes too, and with it whatever the arrow sits on. SetBar2Open only turns the
    // arrow, so opening the bar later doesn't bring it back.
    if (_bar2Arrow)
        _bar2Arrow->Parent()->SetActive(false);
}

// ---- for tests

std::string ZelkW5HudBars::ExpText() const { return WrittenIn(_xp); }
float ZelkW5HudBars::ExpFill() const { return _xpBar ? _xpBar->fill->Fill().Amount : -1; }
std::string ZelkW5HudBars::SlotState(int32_t i) const { return SlotAt(i) ? SlotAt(i)->State : ""; }
// Bar2SlotRect serves as the check here: an index out of range gives an empty text.
std::string ZelkW5HudBars::Bar2SlotState(int32_t i) const { return Bar2SlotRect(i) ? _slots2[size_t(i)]->State : ""; }
std::string ZelkW5HudBars::Bar2State(int32_t i) const { return ZelkW5SecondBar::Get().Describe(i); }
Ref<Box> ZelkW5HudBars::Bar2SlotRect(int32_t i) const { return IsSlot(i) ? BoxOf(_slots2[size_t(i)]) : nullptr; }
bool ZelkW5HudBars::SlotFar(int32_t i) const { return IsSlot(i) && _lastFar[size_t(i)]; }
// at() throws for an index out of range. The mode holds until it is set back to 0.
void ZelkW5HudBars::TestSlotState(int32_t i, int32_t mode) { _testSlot.at(size_t(i)) = mode; }
void ZelkW5HudBars::TestBar2State(int32_t i, int32_t mode) { _testSlot2.at(size_t(i)) = mode; }

int32_t ZelkW5HudBars::SlotCooldownShown() const
{
    return int32_t(std::ranges::count_if(_slots, [](const Ref<ZelkW5Slot>& slot) { return slot && slot->ShowsNumber(); }));
}

void ZelkW5HudBars::TestPointer(int32_t i, bool over, bool down)
{
    _slots.at(size_t(i))->Over = over;
    _slots.at(size_t(i))->Down = down;
}

ZelkW5HudBars::TopLine ZelkW5HudBars::BarTopLine() const
{
    if (!_xpStrip)
        return {};
    // The place among the plate's children is the order of drawing, later ones on top. A box that
    // is missing or has another parent gives -1.
    const auto index = [this](const Ref<Box>& box) {
        return box && box->Parent() == _barPlate ? box->MyNode().SiblingIndex() : -1;
    };
    const int32_t glow = index(_barGlow), light = index(_barLight), strip = index(_xpStrip);
    // Testing glow alone for -1 is enough: strip must be greater than glow, and light greater than
    // strip. So 1, 2, 3 for glow, strip and light is Ok, while a missing light fails.
    return {.Ok = glow >= 0 && glow < strip && strip < light,
            .Glow = glow,
            .Light = light,
            .Strip = strip,
            .StripTop = -_xpStrip->OffsetMax().Y,
            .StripHeight = _xpStrip->Height(),
            .LineInset = ZelkW5HudGlow::BarLineInset};
}

}
