/*
 * Shows the game's settings on three tabs and lets the player change, reset, discard or save them.
 * Tabs says which keys a page has; ShowTab makes a control for each key that ZelkSettings knows,
 * and the control writes to ZelkSettings as soon as it is moved. The values live there, and Sync
 * copies them back into the controls after a change. SaveAndClose keeps the changes, while Discard
 * loads the stored values again.
 */
#include "UI/Settings/ZelkSettingsUi.h"

#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Slider.h"
#include "Engine/Ui/Text/Label.h"
#include "Engine/Ui/Toggle.h"
#include "Features/ZelkSystems.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Settings/ZelkSettings.h"
#include "Game/Texts/ZelkUiText.h"
#include "Presentation/Grafik/ZelkGrafik.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/UiPart.h"
#include "UI/W5Kit/ZelkW5OnWorld.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

namespace ZelkSettings = Settings::ZelkSettings;
using ZelkUiKit::OptionColor;
using ZelkW5Ui::Img;

namespace {

struct Page {
    const char* name;
    const char* group;    // of the settings that it resets
    // Pairs of setting key and caption, in the order in which they are shown.
    std::vector<std::pair<const char*, const char*>> rows;
};

// The first two pages name the same group, so a reset on either of them asks for the same
// settings. A page can hold 14 rows before they begin to overlap, as AddRow shrinks their distance
// but not their height.
const Page Tabs[] = {
    {"Ses", "AVSet", {{"a_MusicVolume", "Müzik sesi"}, {"a_EffectVolume", "Efekt sesi"}, {"a_Mute", "Sesi kapat"}}},
    {"Görüntü",
     "AVSet",
     {{"r_GrafikKademe", "Grafik kalitesi"},
      {"bWindowed", "Pencere kipi"},
      {"r_ShadowLevel", "Gölge"},
      {"r_ParticleLevel", "Parçacık"},
      {"r_DynamicLightLevel", "Dinamik ışık"},
      {"r_ChaTexQualityLevel", "Karakter dokusu"},
      {"r_SceneTexQualityLevel", "Sahne dokusu"},
      {"r_GrassRenderLevel", "Çimen"},
      {"r_EffectLODLevel", "Efekt ayrıntısı"},
      {"r_Gamma", "Parlaklık (gama)"},
      {"r_EnableBloom", "Parlama (bloom)"},
      {"r_WeatherControl", "Hava durumu"},
      {"r_GlowEffect", "Işıma"},
      {"ui_VisibleRange", "Görüş mesafesi"}}},
    {"Oyun",
     "INDIV",
     {{"ui_HidePlayerName", "Oyuncu adlarını gizle"},
      {"ui_HideMonsterName", "Canavar adlarını gizle"},
      {"ui_HideMonsterBlood", "Canavar can çubuğunu gizle"},
      {"ui_HideMyBlood", "Kendi can çubuğumu gizle"},
      {"ui_HideDamageNumber", "Hasar sayılarını gizle"},
      {"ui_RejectSwap", "Takas isteklerini reddet"},
      {"ui_RejectTroop", "Takım davetlerini reddet"},
      {"ui_RejectComrade", "Arkadaşlık isteklerini reddet"},
      {"ui_UseMouseMove", "Fareyle yürü"},
      {"ui_UseKeyMove", "Klavyeyle yürü"},
      {"ui_HideRadarMark", "Radar işaretlerini gizle"},
      {"ui_ShowMapTaskNPC", "Haritada görev NPC'lerini göster"},
      {"ui_W5UiEffects", "Arayüz efektleri"},
      {"ui_W5WindowAnim", "Pencere animasyonları"}}},
};

constexpr Color Groove{0, 0, 0, 0.6f};

std::string ValueText(std::string_view key, const Engine::Ui::Slider& slider)
{
    const int32_t whole = Base::RoundToInt(slider.Value());
    // The graphics quality reads as a word instead of its number.
    if (key == Grafik::ZelkGrafik::SettingKey)
        return ZelkUiText::T(Grafik::ZelkGrafik::Label(whole));
    // Decimals are shown only for a slider with fractions and a range of 10 or less: 42.6 on a
    // range of 0 to 100 reads 43, while 1.3 on a range of 0 to 2 reads 1.3.
    return slider.Whole() || slider.Max() - slider.Min() > 10 ? std::to_string(whole) : Base::Format("{0:0.0}", slider.Value());
}

}

const UiPart legacySettingsPart =
    OnCanvas<ZelkSettingsUi>(330, [](ZelkGameUi& ui) { ui.Settings = ZelkSettingsUi::Build(ui.canvas, ui.client); });

Ref<ZelkSettingsUi> ZelkSettingsUi::Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client)
{
    const auto window = Hold<ZelkSettingsUi>("Ayarlar", canvas, client);
    // Comes before the subscriptions, because Sync writes to the note that is made here.
    window->BuildPanel();
    ZelkSettings::Changed.Subscribe<&ZelkSettingsUi::OnChanged>(window.Get());
    window->Keep(ZelkSettings::SaveFailed.Subscribe(&TellNotSaved));
    return window;
}

void ZelkSettingsUi::BuildPanel()
{
    using ZelkUiKit::PlacedButton;
    // Hangs on the window's own node and not on Win, so it stays when Win is switched off.
    _openBtn = Box::Of(PlacedButton(Box::Of(MyNode()), "Ayarlar", {TopRight, {-262, -8}, {70, 22}, 13, "AyarlarDugmesi"}, [this] {
                           Toggle();
                       })->MyNode());
    ZelkW5OnWorld::KeepBelowWindows(_openBtn);
    UsePanel("AyarPenceresi", Middle, {0, 20}, {460, 520});
    ZelkUiKit::Text(ZelkUiKit::Rect("Baslik", Win, {0, 1}, {1, 1}, {0.5f, 1}, {0, -10}, {0, 24}), "AYARLAR", 18, OptionColor,
                    Align::Center);
    for (int32_t k = 0; k < int32_t(std::size(Tabs)); k++)
        _tabBtns.push_back(PlacedButton(Win, Tabs[k].name,
                                        {TopLeft, {12 + 104 * float(k), -40}, {100, 24}, 13, "Sekme" + std::to_string(k)},
                                        [this, k] { ShowTab(k); }));
    // Takes 24 off the width and 120 off the height of Win, which leaves 436 by 400; AddRow
    // divides that height among its rows.
    _list = ZelkUiKit::Rect("Liste", Win, {0, 0}, {1, 1}, {0.5f, 1}, {0, -70}, {-24, -120});
    Img(_list, {0, 0, 0, 0.35f});
    _note = ZelkUiKit::Text(ZelkUiKit::Rect("Not", Win, {0, 0}, {1, 0}, {0.5f, 0}, {0, 38}, {-24, 16}), "", 11,
                            {0.65f, 0.65f, 0.65f}, Align::MidlineLeft);
    PlacedButton(Win, "Varsayılan", {BottomLeft, {12, 10}, {110, 24}, 13, "Varsayilan"}, [this] { ResetTab(); });
    PlacedButton(Win, "Vazgeç", {BottomRight, {-128, 10}, {110, 24}, 13, "Vazgec"}, [this] { Discard(); });
    PlacedButton(Win, "Kaydet", {BottomRight, {-12, 10}, {110, 24}}, [this] { SaveAndClose(); });
}

void ZelkSettingsUi::AddRow(const Settings::ZelkSettingKey& setting, const std::string& key, std::string_view caption)
{
    using Kind = Settings::ZelkSettingKind;
    // Three rows stand 30 apart. Fourteen get (400 - 4) / 14, about 28.3, and the last one, 28
    // high, ends just above the lower edge of the list.
    const float step = std::min(30.0f, (_list->Height() - 4) / float(Tabs[Tab].rows.size()));    // or the last lies on the note
    const Ref<Box> row =
        ZelkUiKit::Rect("Satir_" + key, _list, {0, 1}, {1, 1}, {0.5f, 1}, {0, -4 - step * float(RowCount())}, {-12, 28});
    ZelkUiKit::Text(ZelkUiKit::Rect("Ad", row, {0, 0}, {0.5f, 1}, {0, 0.5f}, {8, 0}, {-8, 0}), caption, 13, {},
                    Align::MidlineLeft);
    // This reference holds only until the next entry is added, as the vector may then move its
    // entries. The handlers below therefore copy the key and don't keep the row.
    Controls& controls = _ctl.emplace_back(Controls{key});
    if (setting.Kind == Kind::Bool) {
        const Ref<Box> box = ZelkUiKit::Rect("Kutu", row, Middle, Middle, {0, 0.5f}, {10, 0}, {18, 18});
        Img(box, Groove)->PointerTarget = true;
        ZelkW5Ui::Edges(box, ZelkUiKit::FrameColor);
        controls.toggle = box->Add<Engine::Ui::Toggle>();
        controls.toggle->SetCheck(Img(ZelkW5Ui::Stretch("Isaret", box, 3, 3, 3, 3), OptionColor));
        controls.toggle->Changed.Add([key](bool on) { ZelkSettings::Set(key, on); });
        // A row has either a toggle or a slider with its value text, never both. Sync tells them
        // apart by whether the toggle is set.
        return;
    }
    const Ref<Box> way = ZelkUiKit::Rect("Kaydirac", row, Middle, {1, 0.5f}, {0, 0.5f}, {10, 0}, {-70, 14});
    Img(way, Groove)->PointerTarget = true;
    const Ref<Box> fill = ZelkW5Ui::Stretch("D", ZelkW5Ui::Stretch("Dolgu", way));
    Img(fill, {0.75f, 0.55f, 0.2f, 0.9f});
    const Ref<Box> handle = ZelkUiKit::Rect("T", ZelkW5Ui::Stretch("Tutamak", way), {0, 0}, {0, 1}, Middle, {}, {10, 0});
    const auto slider = controls.slider = way->Add<Engine::Ui::Slider>();
    slider->SetTarget(Img(handle, OptionColor));
    slider->SetFill(fill);
    slider->SetHandle(handle);
    slider->SetWhole(setting.Kind == Kind::Int);
    // A setting whose Min isn't below its Max has no usable limits, so its slider runs from 0 to
    // 100.
    const bool limited = setting.Min < setting.Max;
    slider->SetRange(limited ? setting.Min : 0, limited ? setting.Max : 100);
    // Connected after the range is set, so that nothing raised by the set-up is written into the
    // settings.
    slider->Changed.Add([key](float value) { ZelkSettings::Set(key, value); });
    controls.value = ZelkUiKit::Text(ZelkUiKit::Rect("Deger", row, {1, 0.5f}, {1, 0.5f}, {1, 0.5f}, {-8, 0}, {56, 22}), "", 13,
                                     {1, 0.85f, 0.3f}, Align::MidlineRight);
}

void ZelkSettingsUi::ShowWin(bool on)
{
    ZelkLegacyWindow::ShowWin(on);
    // Makes the rows anew at each showing, so values that changed while the window was closed are
    // picked up. It is left out when SkinShow is set.
    if (on && !SkinShow)
        ShowTab(Tab);
}

void ZelkSettingsUi::ShowTab(int32_t t)
{
    // Any number is accepted: -1 opens the first tab and 99 the last.
    Tab = std::clamp(t, 0, int32_t(std::size(Tabs)) - 1);
    for (size_t k = 0; k < _tabBtns.size(); k++)
        _tabBtns[k]->Target()->SetColor(int32_t(k) == Tab ? Color{0.55f, 0.40f, 0.15f, 0.9f} : Color{0.20f, 0.16f, 0.12f, 0.9f});
    // The nodes and _ctl have to be cleared together, or Sync would write to controls whose rows
    // are gone.
    _list->MyNode().ClearChildren();
    _ctl.clear();
    for (const auto& [key, caption] : Tabs[Tab].rows)
        if (const Settings::ZelkSettingKey* setting = ZelkSettings::Find(key))
            AddRow(*setting, key, caption);
    // AddRow leaves the controls without their values; this fills them in.
    Sync();
}

void ZelkSettingsUi::Sync()
{
    for (const Controls& row : _ctl) {
        if (row.toggle) {
            // Without tell=false, the control would write the value back to ZelkSettings as if the
            // player had moved it. The same holds for the slider.
            row.toggle->SetOn(ZelkSettings::GetBool(row.key), /*tell*/ false);
        } else {
            row.slider->SetValue(ZelkSettings::GetFloat(row.key), /*tell*/ false);
            // Comes after SetValue, because ValueText reads the slider and not the setting.
            row.value->SetText(ValueText(row.key, *row.slider));
        }
    }
    const std::string unsaved =
        ZelkSettings::Dirty ? ZelkUiText::T("<color=#E0A060>Kaydedilmemiş değişiklik var</color>") + " · " : "";
    _note->SetText(Markup::Trusted(unsaved + ZelkUiText::T("Ses kaydırıcıları anında uygulanır.")));
}

void ZelkSettingsUi::OnChanged(const std::string&)
{
    // Which key changed doesn't matter, since Sync goes through all rows and also renews the note
    // on unsaved changes. A closed window can wait, as ShowWin builds the tab again.
    if (Open())
        Sync();
}

void ZelkSettingsUi::SetValue(std::string_view key, float v)
{
    ZelkSettings::Set(key, v);
    Sync();
}

void ZelkSettingsUi::ResetTab()
{
    // Goes by group, so settings without a row on this tab can change too.
    ZelkSettings::ResetGroup(Tabs[Tab].group);
    Sync();
}

/// Loading tells nobody of single keys, but the music has followed its slider and must come back.
void ZelkSettingsUi::Discard()
{
    // The edited values must be read before Load replaces them. If the music stands at 30 and 80
    // is stored, 30 is kept here, Load brings back 80, and the difference makes Changed be raised
    // for that key.
    std::vector<std::pair<std::string, float>> edited;
    // Goes through all pages, because edits may have been made on another tab. The quality is left
    // out and handled by itself below.
    for (const Page& page : Tabs)
        for (const auto& [key, caption] : page.rows)
            if (ZelkSettings::Find(key) && key != std::string_view(Grafik::ZelkGrafik::SettingKey))
                edited.emplace_back(key, ZelkSettings::GetFloat(key));
    ZelkSettings::Load();
    for (const auto& [key, value] : edited)
        if (ZelkSettings::GetFloat(key) != value)
            ZelkSettings::Changed.Raise(key);
    using Grafik::ZelkGrafik;    // what a file without a quality says isn't what this machine began with
    // Applied only if it differs from the quality in use.
    if (const int32_t tier = ZelkGrafik::InitialTier(); tier != ZelkGrafik::CurrentIndex)
        ZelkGrafik::Apply(tier);
    Sync();
    Win->SetActive(false);
}

void ZelkSettingsUi::SaveAndClose()
{
    // After a failed save the window stays open with its edits, and neither the graphics nor the
    // personal flags are touched.
    if (!SaveOrTell("[ZELK-AYAR]"))
        return;
    ZelkSettings::ApplyGraphics();
    SendPersonalFlags();
    Win->SetActive(false);
}

bool ZelkSettingsUi::SaveOrTell(std::string_view logTag)
{
    if (ZelkSettings::Save())
        return true;
    Base::Log::Warning("{0} kaydedilemedi: {1}", logTag, ZelkSettings::LastNote);
    TellNotSaved();
    return false;
}

void ZelkSettingsUi::TellNotSaved()
{
    ZelkNoticeOut::Show(ZelkNoticeOut::Kind::Warning, "ayarlar", ZelkUiText::T("W5.AY.SAVE_FAILED"));
}

void ZelkSettingsUi::SendPersonalFlags()
{
    // Does nothing while the systems or their settings part don't exist.
    if (const auto& systems = Systems::ZelkSystems::Instance; systems && systems->Set)
        systems->Set->SendPersonalFlags();
}

std::vector<Ref<Box>> ZelkSettingsUi::HitPanels() const
{
    std::vector<Ref<Box>> panels = ZelkLegacyWindow::HitPanels();
    // The open button lies outside Win, so it is added by itself, and only while it is active.
    if (_openBtn && _openBtn->MyNode().Active())
        panels.insert(panels.begin(), _openBtn);
    return panels;
}

}
