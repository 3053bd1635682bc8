/*
 * Builds the settings window and joins its controls to the values behind them. Build() makes the
 * frame, the tabs, the four pages and the foot, then greys the controls that have no effect. Each
 * control leaves a closure in _refresh that shows the current value, and lists and sliders also
 * leave one in _setters that changes it. A change goes either to Live() or, through Pend(), to the
 * values waiting for a tab. Dress() puts the skin on afterwards, so it must find all the controls
 * already there, and ends with a Refresh().
 */
#include "UI/Settings/ZelkW5SettingsUi.h"
#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/StartHook.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/ScrollBar.h"
#include "Engine/Ui/Slider.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Settings/ZelkKeyBindings.h"
#include "Game/Settings/ZelkSettings.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/Settings/ZelkSettingsUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/W5Kit/ZelkW5Form.h"
#include "UI/W5Kit/ZelkW5KitDress.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Tooltip.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5WhenDressed.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace ZelkW5Ui;
using ZelkW5Skin::Kademe;

namespace {

constexpr float Margin = 18, FootWidth = 140, FootHeight = 36, FootGap = 12, SliderWidth = 159;
constexpr float UnwiredAlpha = 0.45f;

/// On phones it is as wide as the screen, and its pages scroll.
Vec2 WindowSize()
{
    constexpr float wide = 1450;
    return {ZelkW5Mobil::On() ? wide : ZelkW5SettingsUi::M::Win.X, ZelkW5SettingsUi::M::Win.Y};
}

/// Nothing in the game follows these settings.
const std::set<std::string, std::less<>> Unwired{"r_Gamma",
                                                 "r_ParticleScale",
                                                 "r_ParticleLevel",
                                                 "r_ChaTexQualityLevel",
                                                 "r_GrassRenderLevel",
                                                 "r_EnableHDR",
                                                 "r_SceneTexQualityLevel",
                                                 "ui_NoHighQualityText",
                                                 "r_MultiSampleType",
                                                 "r_RenderWater",
                                                 "ui_HideOtherPlayerHP",
                                                 "ui_HideExpDetailData",
                                                 "ui_HideMonsterBlood",
                                                 "ui_ShowPing",
                                                 "ui_HideAttrStrData",
                                                 "bShowFps",
                                                 "ui_HideMyBlood",
                                                 "ui_ShowEquip",
                                                 "ui_ShowJieFeng",
                                                 "ui_ShowQiangHua",
                                                 "ui_ShowMOney",
                                                 "ui_ShowPotion",
                                                 "ui_ShowOther",
                                                 "ui_ShowEquipLevel",
                                                 "ui_ShowJieFengLevel",
                                                 "ui_ShowQiangHuaLevel"};

/// The setting that a control or a caption of this name belongs to; empty: none.
std::string SettingOf(std::string_view name)
{
    // These captions carry a name of their own instead of the setting's key, so they need a table
    // to be greyed together with their control.
    static const std::map<std::string_view, std::string> SliderLabels{{"Parlaklik", "r_Gamma"},
                                                                      {"Katilimcilar", "r_ParticleScale"},
                                                                      {"GorusAcisi", "ui_PopleNumber"},
                                                                      {"KisiSayisi", "ui_PopleNumber"}};
    // Only the first underscore separates. "Kaydirac_r_Gamma" becomes "Kaydirac" and "r_Gamma", so
    // the underscore within the key survives.
    const size_t line = name.find('_');
    if (line == name.npos)
        return SliderLabels.contains(name) ? SliderLabels.at(name) : "";
    const std::string_view kind = name.substr(0, line), rest = name.substr(line + 1);
    // Check boxes carry a number, not a key: "CHECK_12" asks BoxKey(12), and a rest that is no
    // number asks BoxKey(0).
    if (kind == "CHECK" || kind == "LABEL")
        return ZelkW5SettingsUi::BoxKey(Base::ParseInt(rest).value_or(0));
    return kind == "Kaydirac" || kind == "Liste" || kind == "Etiket" ? std::string(rest) : "";
}

/// Once for all the windows that will ever be built: the key that the player presses for a binding does nothing else.
const Engine::StartHook takeKeys("ZelkW5SettingsUi", Engine::Wave::Earliest, [] {
    // The condition that was there before is copied into the new one and asked first, so both stay
    // in force. Installing this once per window would make the chain longer each time. Instance is
    // tested because the hook exists before the window does.
    Settings::ZelkKeyBindings::Blocked = [before = Settings::ZelkKeyBindings::Blocked] {
        return (before && before()) || (ZelkW5SettingsUi::Instance && ZelkW5SettingsUi::Instance->Assigning);
    };
});

// The number 0 stands for an entry that has no text of its own.
std::string ItemText(uint32_t text) { return text ? ZelkW5SettingsUi::Tx(text) : "2.5D"; }

}

// ---- the frame

void ZelkW5SettingsUi::Build()
{
    _win = ZelkW5Window::Create(Scaled, "W5Ayar_Pencere", "W5.WIN.AYARLAR", WindowSize());
    _win->CloseRequest = [this] { Show(false); };
    _win->Body->Stretch();
    _content = _win->Whole();

    const Ref<Box> strip = TL("Sekmeler", _content, Margin, M::TabY, WindowSize().X - 2 * Margin, 40);
    Tabs = ZelkW5TabBar::Create(
        strip, {PicText("AY_TabView"), PicText("AY_TabPersonal"), PicText("AY_TabKeys"), PicText("AY_TabVoice")}, 40, 140);
    for (int tab = 0; tab < Tabs->Count(); tab++)
        _buttons["Sekme" + std::to_string(tab)] = Tabs->Face(tab);
    // The tab is only hidden where the mobile HUD is wanted. Its page is still built below, so the
    // tab numbers and the _pages index stay the same.
    Tabs->SetVisible(TabKeys, !ZelkMobileHud::Wanted());
    Tabs->Changed.Subscribe<&ZelkW5SettingsUi::ShowTab>(this);

    // On phones the plate fills the width except for 4 * 18 = 72, which leaves 1378 of 1450;
    // elsewhere the fixed factor K applies. The later dressing uses the same factor.
    _scale = ZelkW5Mobil::On() ? (WindowSize().X - 4 * Margin) / M::PlateW : M::K;
    const float plateX = (WindowSize().X - M::PlateW * _scale) / 2;
    const auto onPlate = [&](const char* name) {
        // The width follows _scale but the height stays at K, so on phones the plate is a window
        // of fixed height over a page that may be taller.
        return TL(name, _content, plateX, M::Top, M::PlateW * _scale, M::PlateH * M::K);
    };
    _plate = Img(onPlate("Alan"), {0, 0, 0, 0.35f});
    Ref<Box> pages;
    if (ZelkW5Mobil::On()) {
        _scrolled = ZelkW5Mobil::Page(onPlate("Bolge"), {M::PlateW, M::PlateH});
        // Controls are placed in the coordinates of the whole original window. Moving the pages
        // back by the plate's own position brings its upper left corner to the start of the
        // scrolled area.
        pages = TL("Sayfalar", _scrolled, -M::PlateX, -M::PlateY, M::Orig.X, M::Orig.Y);
    } else {
        // The same shift without scrolling: the offset is multiplied by K because the pages
        // themselves are scaled by K. Without that the controls would slide off the plate.
        pages = TL("Sayfalar", _content, plateX - M::PlateX * M::K, M::Top - M::PlateY * M::K, M::Orig.X, M::Orig.Y);
        pages->SetScale(M::K);
    }
    for (size_t t = 0; t < _pages.size(); t++) {
        _pages[t] = Stretch("Sayfa" + std::to_string(t), pages);
        // All the pages start hidden, as they lie on top of each other.
        _pages[t]->SetActive(false);
    }
    BuildView(_pages[TabView]);
    BuildPersonal(_pages[TabPersonal]);
    BuildKeys(_pages[TabKeys]);
    BuildVoice(_pages[TabVoice]);
    EnsureVoiceKeyFree();
    // This asks for the platform, not for the phone layout used above. It has to come before
    // GreyUnwired(), so that what it adds to the page is looked at too.
    if (Engine::Application::IsMobile())
        BuildIcerik(_pages[TabView]);
    GreyUnwired(_pages[TabView]);
    GreyUnwired(_pages[TabPersonal]);
    BuildFoot();

    Ui->Settings->Wear(*this, &_win->MyNode());
    ZelkW5EscOrder::SetWin.Set(*this);
    // From here on a setting that is changed elsewhere reaches this window as well. The
    // subscription comes after the pages, so that their controls exist when the first change
    // arrives.
    Settings::ZelkSettings::Changed.Subscribe<&ZelkW5SettingsUi::OnSettingChanged>(this);
    WhenDressed(*this, [this] { Dress(); });
    Base::Log::Info("[W5-AYAR] kuruldu");
}

void ZelkW5SettingsUi::BuildFoot()
{
    const auto add = [this](const char* name, const char* pic, Kademe tier, void (ZelkW5SettingsUi::*click)()) {
        // The order of these calls matters: PlaceFoot() goes by index, and Dress() takes the last
        // button for the main one.
        _footBtns.push_back(ZelkW5Skin::Button(
            _content, name, PicText(pic), tier, ZelkW5Skin::Boy::M, [this, click] { (this->*click)(); }, FootWidth));
        _buttons[name] = _footBtns.back()->button;
    };
    add("BN_DEFAULT", "AY_Default", Kademe::Ikincil, &ZelkW5SettingsUi::ClickDefault);
    add("BN_SAVE", "AY_Apply", Kademe::Ikincil, &ZelkW5SettingsUi::ClickApply);
    add("BN_EXIT", "AY_Ok", Kademe::Birincil, &ZelkW5SettingsUi::ClickOk);
    PlaceFoot();
}

void ZelkW5SettingsUi::PlaceFoot()
{
    // A button is never narrower than FootWidth, but a longer caption may make it wider.
    const auto width = [this](size_t i) { return std::max(FootWidth, _footBtns[i]->Rect()->Width()); };
    // Counted from the right edge, so wider buttons grow to the left. With a window of 1450 and
    // buttons of 140, OK stands at 1450 - 18 - 140 = 1292 and Apply at 1292 - 12 - 140 = 1140,
    // while Default stays at 18 on the left.
    const float okX = WindowSize().X - Margin - width(2), places[] = {Margin, okX - FootGap - width(1), okX};
    for (size_t i = 0; i < _footBtns.size(); i++)
        PlaceTL(_footBtns[i]->Rect(), places[i], M::FootY, width(i), ZelkW5Mobil::On() ? 46 : FootHeight);
}

// ---- controls

void ZelkW5SettingsUi::Head(const Ref<Box>& page, std::string_view name, std::string_view pic, float y)
{
    constexpr float width = 140;
    const Ref<Box> box = TL(name, page, M::PlateX + (M::PlateW - width) / 2, y - 2, width, 20);
    ZelkW5Pieces::Caption(box, Up(PicText(pic)),
                          {.size = M::LabelSize, .color = ZelkW5Skin::Gold, .bold = true, .align = Align::Center});
}

Ref<Label> ZelkW5SettingsUi::Caption(const Ref<Box>& page, std::string_view name, const std::string& text, float x, float y,
                                     float w)
{
    const Ref<Box> box = TL(name, page, x, y, w, M::RowH);
    const Ref<Label> label = ZelkW5Pieces::Caption(box, text, {.size = M::LabelSize, .minSize = M::MinText});
    // The label has to receive the pointer, or the tooltip below would have nothing to react to.
    label->PointerTarget = true;
    // The text is chosen when the tooltip asks for it, not now: whether the caption is cut off can
    // change with the font that DressPage() sets. A caption that fits gives an empty text.
    ZelkW5TipOn::Add(box, ZelkW5Tooltip::Of(Scaled), [label, text] { return label->Layout().CutOff ? text : ""; });
    return label;
}

void ZelkW5SettingsUi::Drop(const Ref<Box>& page, const ListDef& def, int32_t tab, float w)
{
    // One closure serves both the list's entries and _setters, so a choice by hand and a value set
    // from code take the same path. A live setting returns early and is neither pended nor
    // followed by Derive(), which only the view tab needs.
    const auto set = _setters[def.key] = [this, def, tab](float value) {
        if (def.live)
            return Live(def.key, value);
        Pend(tab, def.key, value);
        if (tab == TabView)
            Derive();
    };
    const ZelkW5Form::Choice list(page, "Liste_" + def.key, {def.x, def.y, w, M::DropH, M::LabelSize, std::max(w, 90.0f)}, Scaled,
                                  [def, set] {
                                      std::vector<ZelkW5Popup::Option> options;
                                      // Each entry takes its own copy of the value, as `item` is
                                      // gone when the player clicks.
                                      for (const auto& item : def.items)
                                          options.push_back({ItemText(item.first), [set, value = item.second] { set(value); }});
                                      return options;
                                  });
    DropTexts[def.key] = list.value;
    _refresh.push_back([this, def, tab, list] {
        const float value = Val(tab, def.key);
        // The values are floats, so an exact comparison could miss the entry that was chosen.
        auto item = std::find_if(def.items.begin(), def.items.end(),
                                 [&](const auto& each) { return Base::Approximately(each.second, value); });
        // Any shadow value above 0 shows the first entry, even if no entry has that value. This
        // relies on "on" being first in the list.
        if (def.key == Settings::ZelkSettings::KShadow && value > 0)    // "on" has levels
            item = def.items.begin();
        // A value that matches no entry leaves the field empty and is not changed by that.
        list.value->SetText(item == def.items.end() ? "" : ItemText(item->first));
    });
}

void ZelkW5SettingsUi::SliderRow(const Ref<Box>& page, const SliderDef& def, const Ref<Label>& valueText)
{
    // The slider counts in steps, the setting in steps / scale: with a scale of 100, step 35
    // becomes 0.35. What is not live is always pended for the view tab, so a slider on another tab
    // would need its own tab number here.
    const auto slider = ZelkW5Form::Slider(
        TL("Kaydirac_" + def.key, page, def.x, def.y, SliderWidth, M::SliderH), def.min, def.max,
        [this, def](float steps) { def.live ? Live(def.key, steps / def.scale) : Pend(TabView, def.key, steps / def.scale); });
    Sliders[def.key] = slider;
    // Takes the setting's value, not steps, and goes through the slider, which turns it back: 0.35
    // * 100 = 35.
    _setters[def.key] = [slider, scale = def.scale](float value) { slider->SetValue(value * scale); };
    _refresh.push_back([this, def, slider, valueText] {
        // Telling is off here, otherwise merely showing a value would report it as a change by the
        // player. Rounding puts the handle on a whole step, so 0.354 at a scale of 100 is shown as
        // 35.
        slider->SetValue(float(Base::RoundToInt(Val(TabView, def.key) * def.scale)), /*tell*/ false);
        // Read back from the slider, so that the number agrees with the handle.
        if (valueText)
            valueText->SetText(std::to_string(Base::RoundToInt(slider->Value())));
    });
}

void ZelkW5SettingsUi::Radio(const Ref<Box>& box, uint32_t text, std::function<bool()> on, std::function<void()> click)
{
    const ZelkW5Form::Mark radio = ZelkW5Form::Radio(box, ZelTx(text), M::LabelSize, std::move(click));
    _buttons[box->MyNode().Name] = radio.button;
    // The mark keeps no state of its own: each refresh asks on() again, so choosing one option
    // clears the others of its group.
    _refresh.push_back([radio, on] { radio.Show(on()); });
}

void ZelkW5SettingsUi::GreyUnwired(const Ref<Box>& page)
{
    // Goes by the names of the boxes, so a control and its caption are greyed together if both
    // lead to the same key. A box that belongs to no setting gives an empty key, which isn't in
    // the set. Renaming a box can therefore bring a dead control back to life.
    for (const Ref<Box>& box : page->MyNode().All<Box>(true))
        if (Unwired.contains(SettingOf(box->MyNode().Name))) {
            const Ref<Group> group = box->Get<Group>();
            group->SetAlpha(UnwiredAlpha);
            group->SetInteractable(false);
            group->SetBlocksPointer(false);
            Greyed.push_back(box->MyNode().Name);
        }
}

// ---- the skin

void ZelkW5SettingsUi::Dress()
{
    ZelkW5Skin::DressWindow(_win);
    ZelkW5Skin::DressTabs(Tabs);
    constexpr float clear = 14;    // of the words and the scroll bar, which touch the plate's edges
    ZelkW5Skin::DressPanel(Img(Stretch("Cerceve", &_plate->Box(), -clear, 0, -clear, 0), Color{}));
    // The tiers must agree with those in BuildFoot(): only the last button, OK, is the main one.
    for (const Ref<ZelkW5Button>& button : _footBtns)
        ZelkW5Skin::DressButton(button, button == _footBtns.back() ? Kademe::Birincil : Kademe::Ikincil, ZelkW5Skin::Boy::M,
                                FootWidth);
    // Placed a second time, because the skin can change the width of the buttons and the positions
    // are worked out from it.
    PlaceFoot();
    for (const Ref<Box>& page : _pages)
        DressPage(page);
    Refresh();
}

void ZelkW5SettingsUi::DressPage(const Ref<Box>& page)
{
    const Node& top = page->MyNode();
    // The font depends on the start of the label's name, so a heading has to keep "Baslik" in
    // front to be bold.
    for (const Ref<Label>& label : top.All<Label>(true))
        label->SetFont(label->MyNode().Name.starts_with("Baslik") ? ZelkW5Skin::BoldFont() : ZelkW5Skin::BodyFont());
    for (const auto& slider : top.All<Engine::Ui::Slider>(true))
        ZelkW5KitDress::Slider(slider, _scale);
    for (const Ref<ZelkW5Button>& list : top.All<ZelkW5Button>(true))
        ZelkW5KitDress::Button(list, Kademe::Ikincil, _scale);
    for (const Ref<ScrollBar>& bar : top.All<ScrollBar>(true))
        ZelkW5Skin::DressScroll(bar);
    for (const Ref<Image>& image : top.All<Image>(true))
        if (image->MyNode().Name.starts_with("Tus_"))
            Img(Box::Of(image->MyNode()), ZelkW5Skin::S("yuva"), {}, 2 * _scale)->PointerTarget = true;
}

}
