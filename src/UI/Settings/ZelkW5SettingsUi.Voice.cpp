/*
 * Builds the voice page and guards the push-to-talk key against clashes with the game's shortcuts.
 * Controls write to the settings that Chosen returns, and callbacks in _refresh read them back, so
 * the page follows whichever settings object is in use. A new talk key comes in through
 * VoiceKeyCapture and is stored by AssignVoiceKey only if FunctionOn finds no shortcut on it. When
 * a shortcut moves onto the talk key instead, VoiceKeyTaken has the talk key give way.
 */
#include "UI/Settings/ZelkW5SettingsUi.h"
#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Engine/Core/Input.h"
#include "Engine/Ui/Slider.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Voice/ZelkGuildVoice.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Form.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Ui.h"

// The page of the guild's voice chat. Nothing on it is pending: a room that is open follows at once.
namespace Zelk::UI {

using Engine::Key;
using Voice::ZelkVoiceSettings;
using ZelkUiText::T;
using namespace ZelkW5Ui;

namespace {

constexpr float CaptionX = 18, CaptionWidth = 128, ControlX = 150;

// Null when there is no voice instance or it has no session, so callers test it before use.
Voice::ZelkGuildVoiceSession* Session()
{
    return Voice::ZelkGuildVoice::Instance ? Voice::ZelkGuildVoice::Instance->ExistingSession() : nullptr;
}
// Asked for again at each use and not kept, because the answer changes from the shared settings to
// the session's own once there is a session.
ZelkVoiceSettings& Chosen() { return Session() ? *Session()->Settings : *ZelkVoiceSettings::Shared(); }
// The session keeps ownership; the pointer is for use at once, not for storing.
const Voice::IZelkVoiceBackend* SignedIn()
{
    return Session() && Session()->Backend->LoggedIn() ? Session()->Backend.get() : nullptr;
}

std::vector<Voice::ZelkVoiceDevice> Devices(bool ofInput)
{
    // The entry with the empty id stands for the default device and is always first. Devices that
    // report an empty id are left out below, or it would appear twice. Without a sign-in it is the
    // only entry.
    std::vector<Voice::ZelkVoiceDevice> devices{{"", T("W5.AY.VOICE_DEFAULT_DEV")}};
    if (SignedIn())
        std::ranges::copy_if(ofInput ? SignedIn()->InputDevices() : SignedIn()->OutputDevices(), std::back_inserter(devices),
                             [](const Voice::ZelkVoiceDevice& device) { return !device.Id.empty(); });
    return devices;
}

std::string UsualHint()
{
    // Missing support is told first, as signing in would not help there.
    if (!Voice::ZelkVoiceTokenSource::Current()->Supported())
        return T("W5.AY.VOICE_OFFHINT");
    return SignedIn() ? "" : T("W5.AY.VOICE_DEVHINT");
}

}

void ZelkW5SettingsUi::BuildVoice(const Ref<Box>& page)
{
    Head(page, "BaslikSes", "AY_TabVoice", 80);
    const std::tuple<const char*, const char*, float> captions[] = {
        {"SesMikrofon", "W5.AY.VOICE_MIC", 116}, {"SesMikrofonDuzey", "W5.AY.VOICE_MIC_VOL", 146},
        {"SesHoparlor", "W5.AY.VOICE_SPK", 186}, {"SesHoparlorDuzey", "W5.AY.VOICE_SPK_VOL", 216},
        {"SesKip", "W5.AY.VOICE_MODE", 256},     {"SesTus", "W5.AY.VOICE_KEY", 286}};
    for (const auto& [name, key, y] : captions)
        Caption(page, name, T(key), CaptionX, y, CaptionWidth);

    VoiceDevice(page, "SesMikrofonListe", 116, /*ofInput*/ true);
    VoiceVolume(page, "SesMikrofonKaydirac", 147, /*ofInput*/ true);
    VoiceDevice(page, "SesHoparlorListe", 186, /*ofInput*/ false);
    VoiceVolume(page, "SesHoparlorKaydirac", 217, /*ofInput*/ false);
    for (const bool byKey : {false, true}) {
        const Ref<Box> box = TL(byKey ? "RB_VOICE_PTT" : "RB_VOICE_OPEN", page, byKey ? 300 : ControlX, 256, 140, M::RowH);
        const ZelkW5Form::Mark radio =
            ZelkW5Form::Radio(box, Markup::Plain(T(byKey ? "W5.AY.VOICE_PTT" : "W5.AY.VOICE_OPEN")), M::LabelSize, [this, byKey] {
                Chosen().SetPushToTalk(byKey);
                Refresh();
            });
        _buttons[box->MyNode().Name] = radio.button;
        _refresh.push_back([radio, byKey] { radio.Show(Chosen().PushToTalk() == byKey); });
    }

    const std::string cellName = std::string("Tus_") + VoiceKeyAssign;
    const ZelkW5Form::KeyCell cell(TL(cellName, page, ControlX, 287, 160, 17), M::LabelSize,
                                   [this] { StartAssign(VoiceKeyAssign); });
    _buttons[cellName] = cell.button;
    VoiceTexts["Tus"] = cell.text;
    // The rows are built all the same and then hidden, so the buttons and texts registered above
    // exist on phones too.
    if (ZelkMobileHud::Wanted())    // it has no key to hold
        for (const std::string_view name : {"SesKip", "RB_VOICE_OPEN", "RB_VOICE_PTT", "SesTus", cellName.c_str()})
            page->MyNode().FindChild(name)->SetActive(false);
    const Ref<Label> hint = VoiceTexts["Ipucu"] =
        ZelkW5Pieces::Caption(page, "SesIpucu", {CaptionX, 326, 506, 40}, "",
                              {.size = M::LabelSize, .align = Align::TopLeft, .minSize = M::MinText, .wraps = true});
    _refresh.push_back([this, cell, hint] {
        const bool waits = Assigning == VoiceKeyAssign;
        cell.Show(waits ? T("W5.AY.VOICE_PRESS") : ZelkVoiceSettings::KeyName(Chosen().PushToTalkKey()), waits);
        // A refusal lasts only while a key is awaited. It has to be cleared before the hint is
        // chosen below, or the old message would stay after the assignment has ended.
        if (!waits)
            VoiceKeyRefusal.clear();
        hint->SetText(VoiceKeyRefusal.empty() ? UsualHint() : VoiceKeyRefusal);
        hint->SetColor(VoiceKeyRefusal.empty() ? Th().txt2 : Th().goldHi);
    });
}

void ZelkW5SettingsUi::VoiceDevice(const Ref<Box>& page, const std::string& name, float y, bool ofInput)
{
    constexpr float width = 300;
    const ZelkW5Form::Choice list(page, name, {ControlX, y, width, M::DropH, M::LabelSize, width}, Scaled, [this, ofInput] {
        std::vector<ZelkW5Popup::Option> options;
        // The id is copied into the callback, since the list of devices is gone by the time an
        // option is picked.
        for (const Voice::ZelkVoiceDevice& device : Devices(ofInput))
            options.push_back({device.Name, [this, ofInput, id = device.Id] {
                                   ofInput ? Chosen().SetInputDevice(id) : Chosen().SetOutputDevice(id);
                                   Refresh();
                               }});
        return options;
    });
    _buttons[name] = list.button->button;
    VoiceTexts[name] = list.value;
    _refresh.push_back([list, ofInput] {
        const std::string id = ofInput ? Chosen().InputDevice() : Chosen().OutputDevice();
        const std::vector<Voice::ZelkVoiceDevice> devices = Devices(ofInput);
        // A chosen device that is not in the list, for example after signing out, is shown by its
        // id.
        const auto device = std::ranges::find(devices, id, &Voice::ZelkVoiceDevice::Id);
        list.value->SetText(device == devices.end() ? id : device->Name);
    });
}

void ZelkW5SettingsUi::VoiceVolume(const Ref<Box>& page, const std::string& name, float y, bool ofInput)
{
    const Ref<Label> value = VoiceTexts[name + "_Deger"] =
        ZelkW5Pieces::Caption(page, name + "_Deger", {410, y - 2, 40, M::RowH}, "", {.size = M::LabelSize, .color = Th().txt2});
    const auto slider = VoiceSliders[name] =
        ZelkW5Form::Slider(TL(name, page, ControlX, y, 250, M::SliderH), 0, 100, [value, ofInput](float at) {
            // The slider gives fractions, but whole numbers are stored: 49.6 becomes 50. The label
            // is written here directly, so dragging needs no refresh of the page.
            const int32_t volume = Base::RoundToInt(at);
            value->SetText(std::to_string(volume));
            ofInput ? Chosen().SetInputVolume(volume) : Chosen().SetOutputVolume(volume);
        });
    _refresh.push_back([slider, value, ofInput] {
        const int32_t volume = ofInput ? Chosen().InputVolume() : Chosen().OutputVolume();
        // Set without telling, so that a refresh does not write the volume back into the settings.
        slider->SetValue(float(volume), /*tell*/ false);
        value->SetText(std::to_string(volume));
    });
}

void ZelkW5SettingsUi::VoiceDefaults() { Chosen().ResetDefaults(); }

// ---- the talk key

const ZelkW5SettingsUi::KeyFn* ZelkW5SettingsUi::FunctionOn(Key key) const
{
    // Zero means that the key has no virtual key code; it must match no row, not even one without
    // a key.
    const int32_t vk = ToVk(key);
    // A row whose own value is 0 is compared by its default key, so shortcuts that were never
    // changed are found too. Headings have no key and are skipped.
    for (const KeyFn& row : KeyList())
        if (vk != 0 && !row.heading() && (KeyVal(row.ini) != 0 ? KeyVal(row.ini) : DefaultKey(row.ini)) == vk)
            return &row;
    return nullptr;
}

void ZelkW5SettingsUi::VoiceKeyCapture()
{
    // Several keys can go down at once; the first one that is allowed is taken. If none is, the
    // page goes on waiting.
    const std::vector<Key> keys = Engine::Input::KeysDown();
    if (const auto key = std::ranges::find_if(keys, [](Key each) { return ZelkVoiceSettings::KeyOk(int32_t(each)); });
        key != keys.end())
        AssignVoiceKey(*key);
}

bool ZelkW5SettingsUi::AssignVoiceKey(Key key)
{
    // A key that is not allowed is ignored without a message.
    if (!ZelkVoiceSettings::KeyOk(int32_t(key)))
        return false;
    const KeyFn* const taken = FunctionOn(key);
    // Assigning stays set after a refusal, so the player can press another key straight away. Only
    // success ends the wait, and the refresh then clears the message.
    if (taken)
        VoiceKeyRefusal = T("W5.AY.VOICE_KEY_TAKEN", Tx(taken->name));
    else {
        Chosen().SetPushToTalkKey(int32_t(key));
        Assigning.reset();
    }
    Refresh();
    return !taken;
}

void ZelkW5SettingsUi::VoiceKeyTaken(int32_t vk, int32_t flags)
{
    // A shortcut with flags, or with no key at all, does not clash with the talk key.
    if (vk != 0 && flags == 0 && vk == ToVk(Key(Chosen().PushToTalkKey())))
        EnsureVoiceKeyFree();
}

void ZelkW5SettingsUi::EnsureVoiceKeyFree()
{
    if (!FunctionOn(Key(Chosen().PushToTalkKey())))
        return;
    // Tried in this order, and the first without a function is stored. If all four are taken the
    // talk key stays as it was.
    for (const Key key : {Key::R, Key::U, Key::E, Key::L})
        if (!FunctionOn(key)) {
            Chosen().SetPushToTalkKey(int32_t(key));
            return Base::Log::Info("[W5-AYAR] bas-konuş tuşu bir kısayolla çakışıyordu → {0}", Engine::NameOf(key));
        }
}

void ZelkW5SettingsUi::PushToTalkKeyForTest(Key key)
{
    // Skips the checks of AssignVoiceKey, so a key that is taken can be set here.
    Chosen().SetPushToTalkKey(int32_t(key));
    Refresh();
}

}
