/*
 * Copies the player's state from the legacy HUD into the new frame. Refresh takes texts, bar
 * values and the portrait from there, and leaves the level to RefreshLevel, which also announces a
 * rise. Labels and bars that are not built yet are skipped, but the legacy player window must
 * exist.
 */
#include "UI/Hud/ZelkW5HudPlayer.h"

#include "Base/Text.h"
#include "Game/Settings/ZelkSettings.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Kit/ZelkUiBar.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Kit/ZelkW5Bar.h"
#include "UI/W5Kit/ZelkW5Hooks.h"

namespace Zelk::UI {

using namespace HudParts;

void ZelkW5HudPlayer::Refresh(bool instant)
{
    const Ref<ZelkUiWindow> legacy = _hud->PlayerState;
    // The cache holds the legacy spelling, before spacing, so an unchanged text costs one
    // comparison. A hidden text becomes empty and goes the same way, which clears the label once.
    const auto mirror = [&](const Ref<ZelkW5Bar>& bar, std::string& shown, std::string_view text, const char* hiddenBy,
                            const char* legacyBar, float forced) {
        if (!bar)
            return;
        if (Settings::ZelkSettings::GetBool(hiddenBy))
            text = {};
        if (text != shown)
            bar->SetText(Spaced(shown = text));
        // A forced value from 0 up wins, even without a legacy bar; -1 means none. With neither
        // source the bar keeps its last value.
        if (const Ref<ZelkUiBar> value = legacy->Bar(legacyBar); value || forced >= 0)
            bar->Set(forced >= 0 ? forced : value->value, instant);
    };
    mirror(HpBar, _mirrored[0], _hud->HpText(), "ui_HideAttrHPData", "PB_HP", _testHp);
    mirror(MpBar, _mirrored[1], _hud->MpText(), "ui_HideAttrMPData", "PB_MP", -1);

    if (_name)
        _name->SetText(_hud->NameText());
    RefreshLevel();
    if (const Ref<Image> head = legacy->Image("NUI_PIC_HEAD"); _portrait)
        ShowSprite(*_portrait, head && head->Enabled() ? head->Sprite() : nullptr);
}

void ZelkW5HudPlayer::RefreshLevel()
{
    const int32_t level = _hud->LevelShown;
    if (_level)
        _level->SetText(level < 1 ? "" : Base::ToText(level));
    if (level < 1)
        return;
    // The first known level only sets the start: -1 to 50 raises nothing, 50 to 51 does. A level
    // below 1 returned earlier and left the memory alone, so 50, 0, 51 still counts as a rise from
    // 50.
    if (const int32_t before = std::exchange(_lastLevel, level); before >= 1 && level > before)
        ZelkW5Hooks::RaiseLevelUp(before, level);
}

// Closes up first, so text that is already spaced doesn't gain more: "1 / 2" becomes "1/2", then
// "1 / 2" again.
std::string ZelkW5HudPlayer::Spaced(std::string_view text) { return Base::Replace(Base::Replace(text, " / ", "/"), "/", " / "); }

Ref<Box> ZelkW5HudPlayer::ManaBarRect() const { return BoxOf(MpBar); }
std::string ZelkW5HudPlayer::NameText() const { return WrittenIn(_name); }
float ZelkW5HudPlayer::HpFill() const { return HpBar ? HpBar->fill->Fill().Amount : -1; }

// ---- for tests

std::string ZelkW5HudPlayer::HpText() const { return HpBar ? WrittenIn(HpBar->label) : std::string(); }
std::string ZelkW5HudPlayer::MpText() const { return MpBar ? WrittenIn(MpBar->label) : std::string(); }
std::string ZelkW5HudPlayer::LevelText() const { return WrittenIn(_level); }
Ref<Image> ZelkW5HudPlayer::HpFillImage() const { return HpBar ? HpBar->fill : nullptr; }

}
