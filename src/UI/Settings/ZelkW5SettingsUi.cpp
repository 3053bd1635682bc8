/*
 * Runs the settings window: opening and closing it, switching tabs, and holding edits back until
 * they are applied. A control's edit goes through Pend, which parks it for its tab, or through
 * Live, which stores it at once; both end in Refresh, which runs the callbacks in _refresh to
 * redraw from Val. Apply moves a tab's parked edits into Store, saves, and then brings graphics,
 * shadows or personal flags up to date. Key bindings wait in _keyPend instead, and Show(true) must
 * run before edits, since it empties both.
 */
#include "UI/Settings/ZelkW5SettingsUi.h"

#include "Base/Guard.h"
#include "Base/Numbers.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/Screen.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/ScrollView.h"
#include "Game/Settings/ZelkSettings.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Settings/ZelkSettingsUi.h"
#include "UI/Settings/ZelkW5SystemMenuUi.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

namespace ZelkSettings = Settings::ZelkSettings;

namespace {

const UiPart settingsPart = OnOwnRoot<ZelkW5SettingsUi>("W5Ayarlar");

constexpr const char* EyeState = "ui_GameEyeState";
constexpr const char* LogTag = "[W5-AYAR]";

}

bool ZelkW5SettingsUi::Ready(const ZelkGameUi& ui) { return bool(ui.Settings); }

void ZelkW5SettingsUi::Update()
{
    if (!Open())
        return Engine::Rest();
    // The player can resize the window while this page is open, so the copy in _screen is compared
    // in each update. at() throws on a missing key, so a filled _screen must hold both width and
    // height.
    if (!_screen.empty()
        && (_screen.at(ZelkSettings::KWidth) != float(Engine::Screen::Width())
            || _screen.at(ZelkSettings::KHeight) != float(Engine::Screen::Height()))) {
        LookAtScreen();
        Refresh();
    }
    if (Tab == TabView && Engine::Time::Unscaled() - _download.writtenAt > 1)
        IcerikYaz(false);
    // Waits for a frame after _assignFrame, so that input from that frame itself isn't taken as
    // the new key.
    if (Assigning && Engine::Time::Frame() > _assignFrame)
        CaptureKey();
}

// ---- opening, and the tabs

bool ZelkW5SettingsUi::Open() const { return _win && _win->IsShown(); }
Ref<Box> ZelkW5SettingsUi::WindowRect() const { return _win ? _win->Rect() : nullptr; }
std::vector<Ref<Box>> ZelkW5SettingsUi::HitPanels() const
{
    return _win && _win->IsOpen() ? std::vector{WindowRect()} : std::vector<Ref<Box>>();
}

void ZelkW5SettingsUi::Show(bool on)
{
    Assigning.reset();
    if (!on) {
        ZelkW5Popup::Close();
        if (Open())
            _win->Close();
        return;
    }
    // Closing leaves unapplied edits in place; they are dropped here, at the next opening. This
    // also happens when the window is already open, but then it is neither centred again nor is
    // OpenedAt renewed.
    _pend = {};
    _keyPend.clear();
    LookAtScreen();
    DeriveQuietly();
    if (!Open()) {
        OpenedAt = Engine::Time::Unscaled();
        ZelkW5Skin::Centre(_win);
        _win->Open();
    }
    ShowTab(TabView);
}

bool ZelkW5SettingsUi::PressEsc()
{
    if (!Open())
        return false;
    // While a key is awaited, Esc just cancels that and the window stays; the next Esc closes it.
    // True tells the caller that the press was used up.
    if (std::exchange(Assigning, std::nullopt))
        Refresh();
    else
        Show(false);
    return true;
}

void ZelkW5SettingsUi::ShowTab(int32_t t)
{
    Assigning.reset();
    Tab = t;
    ZelkW5Popup::Close();
    for (int32_t each = 0; each < TabCount; each++)
        Page(each)->SetActive(each == t);
    if (Tabs->Selected != t)
        Tabs->Select(t, /*notify*/ false);
    if (t == TabKeys)
        _keysScroll->SetVerticalPosition(1);
    if (_scrolled)
        _scrolled->Parent()->Find<Engine::Ui::ScrollView>()->SetVerticalPosition(1);
    Refresh();
}

// ---- values

float ZelkW5SettingsUi::Stored(const std::string& key) { return IsSessionKey(key) ? Session[key] : ZelkSettings::GetFloat(key); }

bool ZelkW5SettingsUi::RenderOtherPlayers()
{
    static const std::string key = "bRenderOtherPlayer";    // asked in every frame
    return Stored(key) != 0;
}

void ZelkW5SettingsUi::Store(const std::string& key, float v)
{
    if (IsSessionKey(key))
        Session[key] = v;
    else
        ZelkSettings::Set(key, v);
}

float ZelkW5SettingsUi::Val(int32_t tab, const std::string& key) const
{
    // A pending edit wins over the window as it is, which wins over the stored value. With a width
    // of 1280 pending, 1600 on screen and 1920 stored, this gives 1280, and 1600 once the edit is
    // gone.
    const auto& pending = _pend.at(size_t(tab));
    return pending.contains(key) ? pending.at(key) : _screen.contains(key) ? _screen.at(key) : Stored(key);
}

void ZelkW5SettingsUi::Pend(int32_t tab, const std::string& key, float v)
{
    _pend.at(size_t(tab))[key] = v;
    Refresh();
}

void ZelkW5SettingsUi::Live(const std::string& key, float v)
{
    // An older pending edit of the same key would hide the new value in Val, and a later Apply
    // would write it over this one.
    _pend[TabView].erase(key);
    _pend[TabPersonal].erase(key);
    Store(key, v);
    Refresh();
}

bool ZelkW5SettingsUi::HasPending(int32_t tab) const
{
    return tab == TabKeys ? !_keyPend.empty() : !_pend.at(size_t(tab)).empty();
}

void ZelkW5SettingsUi::Refresh()
{
    for (const std::function<void()>& show : _refresh)
        Base::Guard::Run("ZelkW5SettingsUi.Refresh", show);
    // With the advanced part hidden, the view page is shorter by SoundShift: 392 - 89 = 303. Other
    // tabs keep 392.
    if (_scrolled)
        _scrolled->SetHeight(M::PlateH - (Tab == TabView && !AdvancedShown() ? M::SoundShift : 0));
}

void ZelkW5SettingsUi::OnSettingChanged(const std::string&)
{
    if (Open())
        Refresh();
}

void ZelkW5SettingsUi::UserSet(const std::string& key, float v)
{
    if (_setters.contains(key))
        _setters[key](v);
}

Ref<Button> ZelkW5SettingsUi::ButtonNamed(const std::string& name) const
{
    return _buttons.contains(name) ? _buttons.at(name) : nullptr;
}

int32_t ZelkW5SettingsUi::GameEyeState() { return Base::RoundToInt(ZelkSettings::GetFloat(EyeState)); }

void ZelkW5SettingsUi::SetGameEyeState(int32_t state)
{
    ZelkSettings::Set(EyeState, state);
    ZelkSettingsUi::SaveOrTell(LogTag);
}

// ---- the footer

void ZelkW5SettingsUi::ClickApply()
{
    Assigning.reset();
    Applies++;
    Apply(Tab);
    Refresh();
}

/// What was changed on another page isn't lost.
void ZelkW5SettingsUi::ClickOk()
{
    // The current tab is left to ClickApply, so Applies rises by one however many tabs are
    // written.
    for (int32_t tab = 0; tab < TabCount; tab++)
        if (tab != Tab && HasPending(tab))
            Apply(tab);
    ClickApply();
    Show(false);
}

void ZelkW5SettingsUi::Apply(int32_t tab)
{
    if (tab == TabKeys) {
        // New bindings may have taken the talk key, so the voice key is checked after they are
        // applied and before the save below.
        ApplyKeys();
        EnsureVoiceKeyFree();
    }
    // Has to be asked while the edits are still pending, as the loop below takes them out.
    const bool resizes = tab == TabView && ChoosesScreen();
    // The map is emptied before the first Store, so nothing that a Store sets off can alter the
    // map being walked.
    for (const auto& [key, value] : std::exchange(_pend[size_t(tab)], {}))
        Store(key, value);
    ZelkSettingsUi::SaveOrTell(LogTag);
    if (resizes)
        ZelkSettings::ApplyGraphics();
    else if (tab == TabView)
        ZelkSettings::ApplyShadows();
    else if (tab == TabPersonal)
        SendFlags();
}

void ZelkW5SettingsUi::ClickDefault()
{
    Assigning.reset();
    if (Tab == TabView)
        DefaultView();
    else if (Tab == TabPersonal)
        DefaultPersonal();
    else if (Tab == TabKeys) {
        DefaultKeys();
        EnsureVoiceKeyFree();
    } else
        VoiceDefaults();
    Refresh();
}

void ZelkW5SettingsUi::SendFlags()
{
    FlagSends++;
    FlagsHook ? FlagsHook() : ZelkSettingsUi::SendPersonalFlags();
}

// ---- texts

Markup ZelkW5SettingsUi::ZelTx(uint32_t id) { return Game::ZelkTexts::Format(ZelkW5SystemMenuUi::Raw(id)); }
std::string ZelkW5SettingsUi::Tx(uint32_t id) { return ZelkW5SystemMenuUi::FirstLine(ZelTx(id).Source()); }

std::string ZelkW5SettingsUi::PicText(std::string_view pic)
{
    static const std::map<std::string_view, const char*> keys{{"AY_TabView", "W5.AY.VIEW"},       {"AY_View", "W5.AY.VIEW"},
                                                              {"AY_TabVoice", "W5.AY.VOICE_TAB"}, {"AY_Special", "W5.AY.SPECIAL"},
                                                              {"AY_Sound", "W5.AY.SOUND"},        {"AY_Apply", "W5.AY.APPLY"}};
    static const std::map<std::string_view, uint32_t> ids{
        {"AY_TabPersonal", 3431}, {"AY_TabKeys", 2096}, {"AY_Basic", 2181}, {"AY_Default", 3839}, {"AY_Ok", 7192}};
    return keys.contains(pic) ? ZelkUiText::T(keys.at(pic)) : ids.contains(pic) ? Tx(ids.at(pic)) : "";
}

}
