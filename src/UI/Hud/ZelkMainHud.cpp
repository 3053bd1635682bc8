/*
 * Copies the player's state from the client into the legacy dialogs. LateUpdate handles
 * visibility, the target and the quick slots on each frame, and leaves the other values to
 * RefreshValues, about ten times a second. Most setters remember what they last showed and return
 * early when nothing has changed, so texts are not rebuilt needlessly. Preview fills the same
 * controls through the same setters, but switches the component off first so that the game's
 * values do not replace the given ones.
 */
#include "UI/Hud/ZelkMainHud.h"

#include <cmath>

#include "Base/Numbers.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Core/Time.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Skills/ZelkSkillBar.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkUiText.h"
#include "Game/Units/ZelkAvatar.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/LevelProgress.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/Kit/ZelkUiBar.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Social/Comrades.h"

namespace Zelk::UI {

using namespace HudParts;
using Game::ZelkCombat;
using Skills::ZelkSkillBar;

namespace {

template <typename Text>
void Write(const Ref<Label>& label, const Text& text)
{
    if (label)
        label->SetText(text);
}

}

void ZelkMainHud::LateUpdate()
{
    if (!_client)
        return;
    const bool inWorld = bool(_client->Self);
    ShowWindows(inWorld);
    // Outside the world it gets no combat, which hides the target window.
    UpdateTarget(inWorld ? _client->combat : nullptr);
    if (!std::exchange(_debugMoved, true))    // the root has moved it since
        MoveDebugText(0);
    if (!inWorld)
        return;
    RefreshQuickBar();
    // Unscaled time keeps the values fresh even when game time is slowed or stopped.
    if (Engine::Time::Unscaled() < _next)
        return;
    // Counted from now and not from the last due time, so a long stall is not followed by a burst
    // of refreshes.
    _next = Engine::Time::Unscaled() + 0.1f;
    RefreshValues();
}

void ZelkMainHud::ShowWindows(bool inWorld)
{
    // The target window is left out because UpdateTarget decides about it; otherwise both would
    // switch it back and forth in the same frame.
    for (const auto& window : MyNode().Children())
        if (window->ActiveSelf() != inWorld && !(Target && window.get() == &Target->MyNode()))
            window->SetActive(inWorld);
}

void ZelkMainHud::RefreshValues()
{
    Write(_name, _client->Self->displayName);
    SetPortrait(SelfProfession());
    if (const Ref<ZelkCombat> combat = _client->combat) {
        _hp.Show(combat->Hp, combat->MaxHp);
        _mp.Show(combat->Mp, combat->MaxMp);
        SetLevel(combat->Level);
        ShowExperience(*combat);
    }
    // Looks the name up again only when the scene or the client's own map name changes, as either
    // can alter the result.
    if (_mapShown.first != _client->SceneId || _mapShown.second != _client->MapName) {
        _mapShown = {_client->SceneId, _client->MapName};
        Write(_map, MapDisplayName());
    }
    ShowPosition(_client->Self->Pos2());
}

void ZelkMainHud::Gauge::Show(float value, float most)
{
    // Shown is empty at first and an empty optional equals no value, so the first call gets
    // through even with 0 of 0.
    if (std::exchange(Shown, Vec2{value, most}) == Vec2{value, most})
        return;
    // 50 of 200 fills a quarter. A maximum of 0 or less gives an empty bar and no text, which also
    // avoids the division by zero.
    if (Bar)
        Bar->Set(most > 0 ? value / most : 0);
    Write(Text, most > 0 ? ZelkCombat::Show(value) + "/" + ZelkCombat::Show(most) : "");
}

void ZelkMainHud::ShowPosition(Vec2 position)
{
    // Rounds down and does not cut off, so that tiles below zero come out right: -0.5 and 12.7
    // read -1,12.
    Write(_coord,
          std::to_string(Base::ToInt(std::floor(position.X))) + "," + std::to_string(Base::ToInt(std::floor(position.Y))));
}

void ZelkMainHud::ShowExperience(const ZelkCombat& combat)
{
    // ExpKnown belongs to the comparison because the text depends on it even when the number
    // itself stays the same.
    if (const std::tuple now{combat.Level, combat.Exp, combat.ExpKnown}; std::exchange(_expShown, now) == now)
        return;
    const std::optional<LevelProgress> progress = LevelProgress::Of(combat);
    // Must come before the text, which takes its percentage from ExpFraction: 0.25 is written as
    // 25.00%.
    ShowExpFraction(progress ? Base::Clamp01(progress->Share()) : 0);
    // Without progress, or with a negative gain, the plain experience is written instead, or
    // nothing while it is not known.
    if (progress && progress->Gained >= 0)
        Write(_exp, Base::Format("{0}/{1}  ({2:0.00}%)", progress->Gained, progress->Needed, ExpFraction * 100));
    else
        Write(_exp, combat.ExpKnown ? ZelkUiText::T("Deneyim {0}", combat.Exp) : "");
}

void ZelkMainHud::ShowExpFraction(float fraction)
{
    ExpFraction = fraction;
    // With a fraction of 0.37 the ten bars get 3.7, 2.7, 1.7, 0.7, -0.3 and so on: three full, the
    // fourth at 70 percent, the rest empty. The values go out unclamped, so Set has to cope with
    // those outside 0 to 1.
    for (size_t i = 0; i < _expBars.size(); i++)
        if (_expBars[i])
            _expBars[i]->Set(fraction * float(_expBars.size()) - float(i));
}

void ZelkMainHud::UpdateTarget(const Ref<ZelkCombat>& combat)
{
    if (!Target)
        return;
    const Ref<Game::ZelkNpc> target = combat ? combat->target : nullptr;
    // Counts both appearing and vanishing; going from one target straight to another does not
    // count.
    if (Target->MyNode().ActiveSelf() != bool(target)) {
        Target->MyNode().SetActive(bool(target));
        TargetToggles++;
    }
    if (!target)
        return;
    // Only the name and level are remembered. The health below is set on each call, since it
    // changes while the target stays the same.
    if (_targetShown.first != target->displayName || _targetShown.second != target->level) {
        _targetShown = {target->displayName, target->level};
        Write(_targetName, ZelkUiKit::Own(Markup("{0}  <size=85%><color=#FFFFFF>Sv {1}</color></size>"))
                               .With(target->displayName, target->level));
    }
    if (const Ref<ZelkUiBar> health = Target->Bar("PB_HP"))
        health->Set(target->dead ? 0 : target->HpFrac());
    Target->Show("PB_MP", false);
}

// ---- shortcuts

void ZelkMainHud::RefreshQuickBar()
{
    const Ref<ZelkSkillBar> bar = ZelkSkillBar::Instance;
    if (!bar)
        return;
    // Set on each refresh, so a skill bar that appears after this HUD is covered as well.
    bar->bindLegacyBar = false;
    // Icon and Shade are filled in together by WireQuickSlot, so testing the icon vouches for
    // both. A slot without a picture gets a shade of 0, which clears what an earlier skill left
    // there.
    for (int32_t i = 0; i < int32_t(_quick.size()); i++)
        if (const QuickSlot& slot = _quick[size_t(i)]; slot.Icon) {
            const auto icon = bar->IconAt(i);
            ShowSprite(*slot.Icon, icon);
            ShowCooldown(*slot.Shade, icon ? bar->CooldownFractionAt(i) : 0);
        }
}

void ZelkMainHud::PressQuickSlot(int32_t index) const
{
    // With something on the pointer, the click is meant to put it down and not to use the slot.
    if (ZelkSkillBar::Instance && !ZelkCursorItem::Carrying() && !ZelkCursorItem::HoldingAction())
        ZelkSkillBar::Instance->Press(index);
}

std::shared_ptr<Sprite> ZelkMainHud::QuickIcon(int32_t i) const
{
    // A negative index becomes a huge number as size_t, so this one test rejects it too.
    const Ref<Image> icon = size_t(i) < _quick.size() ? _quick[size_t(i)].Icon : nullptr;
    return icon && icon->Enabled() ? icon->Sprite() : nullptr;
}

// ---- the player

int32_t ZelkMainHud::SelfProfession() const
{
    constexpr int32_t warrior = 9;
    // Finds the player's character by comparing names. Without a match the fallback is 9, which
    // has a portrait of its own.
    if (_client && _client->Self)
        for (const Net::CharSlot& character : _client->Characters)
            if (character.Info.CharacterName == _client->Self->displayName)
                return character.Info.Profession;
    return warrior;
}

void ZelkMainHud::SetPortrait(int32_t profession)
{
    // The dialog is tested first, so without it the profession is not marked as shown.
    if (!PlayerState || std::exchange(_profession, profession) == profession)
        return;
    if (const Ref<Box> head = PlayerState->Get("NUI_PIC_HEAD"))
        ShowSprite(*Icon(head, nullptr), Comrades::Portrait(profession));
}

void ZelkMainHud::SetLevel(int32_t level)
{
    if (!PlayerState || std::exchange(LevelShown, level) == level)
        return;
    constexpr int32_t none = -1;
    // Limits only the digits: level 1200 is drawn as 999, while LevelShown keeps 1200.
    const int32_t n = std::clamp(level, 0, 999), hundreds = n / 100, tens = n / 10 % 10, ones = n % 10;
    // The columns follow LevelSlots: T1, T2, T3, M1, M2. One digit takes the middle T2, two take
    // M1 and M2, three take T1 to T3. So 7 lights T2, 42 lights M1 and M2, and 105 lights all
    // three T slots.
    const std::array digits = n < 10    ? std::array{none, ones, none, none, none}
                              : n < 100 ? std::array{none, none, none, tens, ones}
                                        : std::array{hundreds, tens, ones, none, none};
    for (size_t i = 0; i < LevelSlots.size(); i++) {
        PlayerState->Show(LevelSlots[i], digits[i] != none);
        // The test for none has to stand before the digit is used as an index, as -1 would reach
        // far outside the array.
        if (const Ref<Image> image = PlayerState->Image(LevelSlots[i]); image && digits[i] != none && _digits[size_t(digits[i])])
            image->SetSprite(_digits[size_t(digits[i])]);
    }
}

void ZelkMainHud::Preview(std::string_view name, int32_t profession, int32_t level, float hp, float maxHp, float mp, float maxMp,
                          float expFrac, std::string_view map, Vec2 pos, std::string_view radarMap)
{
    _previewMap = radarMap;
    _previewPos = pos;
    // Stops LateUpdate, which would otherwise write the game's values over these.
    SetEnabled(false);
    MyNode().EachChild([](Node& window) { window.SetActive(true); });
    Write(_name, name);
    // Forgets what was shown, so that the two setters below do their work even for values equal to
    // the last ones.
    _profession = LevelShown = -1;
    SetPortrait(profession);
    SetLevel(level);
    _hp.Show(hp, maxHp);
    _mp.Show(mp, maxMp);
    ShowExpFraction(expFrac);
    Write(_exp, Base::Format("({0:0.00}%)", expFrac * 100));
    Write(_map, map);
    ShowPosition(pos);
}

// ---- what others ask

const std::string& ZelkMainHud::NameText() const { return WrittenIn(_name); }
const std::string& ZelkMainHud::HpText() const { return WrittenIn(_hp.Text); }
const std::string& ZelkMainHud::MpText() const { return WrittenIn(_mp.Text); }
const std::string& ZelkMainHud::MapText() const { return WrittenIn(_map); }
const std::string& ZelkMainHud::CoordText() const { return WrittenIn(_coord); }
// The label keeps the name of the last target after the window is hidden, so the window's state
// decides whether it counts.
std::string ZelkMainHud::TargetText() const { return IsOn(BoxOf(Target)) ? WrittenIn(_targetName) : std::string(); }
std::string ZelkMainHud::MapDisplayName() const
{
    return _client ? SceneName(_client->SceneId, _client->MapName) : std::string();
}

std::vector<Ref<Box>> ZelkMainHud::HitPanels() const
{
    // A HUD drawn in place of this one answers with its own panels. Otherwise the visible dialogs
    // count, without the target window.
    return SkinHitPanels ? SkinHitPanels() : SeenOf({BoxOf(PlayerState), BoxOf(Radar), BoxOf(QuickBar), BoxOf(ActivityTips)});
}

}
