/*
 * Builds the auto hunt's strip and its settings panel, and carries settings between the panel and
 * the module. The toggles are kept in _flags under their setting bits; they are loaded when the
 * panel opens and written back on saving, so closing the panel without saving leaves the module's
 * settings alone. The slider works differently: it sets HpThreshold as it moves. DrawStatus shows
 * on the strip whether the hunt is on and, in some scenes, the time left.
 */
#include "UI/Activity/ZelkAutoKillUi.h"

#include "Engine/Core/Node.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Slider.h"
#include "Engine/Ui/Text/Label.h"
#include "Engine/Ui/Toggle.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Kit/ZelkPanelWindowKit.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/UiPart.h"
#include "UI/W5Kit/ZelkW5OnWorld.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Bits = Protocol::Game::AutoKillBits;
using ZelkUiKit::OptionColor;
using ZelkW5Ui::Stretch;
using ZelkW5Ui::TopStrip;

namespace {

constexpr uint32_t TimeLeftText = 9314;
constexpr Color Well{0, 0, 0, 0.6f};

// Building, loading and saving all go by this table, so a new choice needs just a line here and
// room in the panel. The eighth row starts at 36 + 24 * 7 = 204 and ends at 226, and the slider's
// caption starts at 232, so a ninth would run into it.
constexpr std::pair<int32_t, const char*> Choices[] = {
    {Bits::PisMoney, "Para topla"},
    {Bits::PisEquip, "Ekipman topla"},
    {Bits::PisMedic, "İksir topla"},
    {Bits::PisOther, "Diğer eşyaları topla"},
    {Bits::PisSmart, "Akıllı hedef (bana vuran önce)"},
    {Bits::PisRevive, "Ölünce diril"},
    {Bits::PisShort, "Yakın menzil (15 m)"},
    {Bits::PisLong, "Uzak menzil (50 m)"},
};

}

const UiPart legacyAutoKillPart =
    OnCanvas<ZelkAutoKillUi>(280, [](ZelkGameUi& ui) { ui.AutoKill = ZelkAutoKillUi::Build(ui.canvas, ui.client); });

Ref<ZelkAutoKillUi> ZelkAutoKillUi::Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client)
{
    const Ref<Box> root = Stretch("OtoAv", &canvas->Box());
    const Ref<ZelkAutoKillUi> hunt = root->Add<ZelkAutoKillUi>();
    hunt->_client = client;
    client->NetEventSeen.Subscribe<&ZelkAutoKillUi::OnNet>(hunt.Get());
    hunt->BuildStrip(root);
    hunt->BuildPanel(root);
    // Comes after both builders, so that their labels already exist below the root.
    ZelkPanelWindowKit::UseGameFont(&root->MyNode());
    return hunt;
}

void ZelkAutoKillUi::BuildStrip(const Ref<Box>& root)
{
    _strip = ZelkW5Ui::TR("OtoAvSeridi", root, 226, 290, 250, 26);
    ZelkW5OnWorld::KeepBelowWindows(_strip);
    const Ref<Button> hunt = ZelkUiKit::PlacedButton(_strip, "Oto av", {{0, 0.5f}, {}, {78, 24}}, [this] { Toggle(); });
    hunt->MyNode().Name = "OtoAvDugmesi";
    // Kept because DrawStatus switches this caption between starting and stopping.
    _buttonLabel = hunt->MyNode().FindBelow<Label>(true);
    ZelkUiKit::PlacedButton(_strip, "Ayar", {{0, 0.5f}, {82, 0}, {46, 24}, 12}, [this] { ToggleSettings(); })->MyNode().Name =
        "OtoAvAyar";
    _status = ZelkUiKit::Text(Stretch("Durum", _strip, 134, 1, 0, 1), "", 12, Color(), Align::MidlineLeft);
    _status->SetWrap(false);
}

void ZelkAutoKillUi::BuildPanel(const Ref<Box>& root)
{
    _panel = ZelkW5Ui::TR("OtoAvAyarPenceresi", root, 226, 320, 260, 300);
    ZelkUiKit::Panel(_panel, ZelkUiKit::PanelColor, /*frame*/ true);
    ZelkUiKit::Text(TopStrip("Baslik", _panel, 0, 0, 8, 22), "OTOMATİK AV AYARI", 15, OptionColor, Align::Center);
    for (const auto& [bit, caption] : Choices) {
        // The number of toggles made so far gives the row its place, so the push at the end of the
        // loop is what moves the next one down.
        const Ref<Box> row = TopStrip("Secim", _panel, 12, 12, 36 + 24 * float(_flags.size()), 22);
        const Ref<Box> well = ZelkW5Ui::TL("Kutu", row, 0, 3, 16, 16);
        ZelkW5Ui::Img(well, Well)->PointerTarget = true;
        ZelkW5Ui::Edges(well, ZelkUiKit::FrameColor);
        // Both the box and the caption take the pointer, so a tap on either can reach the toggle,
        // which sits on the row that holds them.
        ZelkUiKit::Text(Stretch("Yazi", row, 22), caption, 12, Color(), Align::MidlineLeft)->PointerTarget = true;
        const Ref<Engine::Ui::Toggle> toggle = row->Add<Engine::Ui::Toggle>();
        toggle->SetCheck(ZelkW5Ui::Img(Stretch("Isaret", well, 3, 3, 3, 3), OptionColor));
        _flags.emplace_back(bit, toggle);
    }
    BuildSlider();
    ZelkUiKit::PlacedButton(_panel, "Kaydet", {{0.5f, 0}, {0, 8}, {110, 24}}, [this] { SaveSettings(); });
    _panel->SetActive(false);
}

void ZelkAutoKillUi::BuildSlider()
{
    const Ref<Label> caption =
        ZelkUiKit::Text(ZelkW5Ui::TL("HpYazi", _panel, 12, 232, 236, 18), "", 12, Color(), Align::MidlineLeft);
    const auto choose = [this, caption](float share) {
        HpThreshold = share;
        caption->SetText(ZelkUiText::T("HP %{0:0} altında iksir iç", share * 100));
    };
    const Ref<Box> way = TopStrip("Kaydirac", _panel, 12, 12, 252, 14);
    way->Add<Image>()->SetColor(Well);
    const Ref<Box> fill = Stretch("D", Stretch("Dolgu", way)), handle = Stretch("T", Stretch("Tutamak", way), -5, 0, -5, 0);
    ZelkW5Ui::Img(fill, Color{0.8f, 0.25f, 0.2f, 0.9f});
    ZelkW5Ui::Img(handle, OptionColor);
    const Ref<Engine::Ui::Slider> slider = way->Add<Engine::Ui::Slider>();
    slider->SetFill(fill);
    slider->SetHandle(handle);
    slider->SetRange(0.1f, 0.9f);
    slider->SetValue(HpThreshold);
    slider->Changed.Add(choose);
    // The handler was added after SetValue, so it has not run for the starting value; without this
    // call the caption would stay empty until the slider moves. A share of 0.35 reads as 35.
    choose(HpThreshold);
}

std::string ZelkAutoKillUi::StatusText() const { return _status->Text(); }
bool ZelkAutoKillUi::SettingsOpen() const { return _panel->MyNode().ActiveSelf(); }

std::vector<Ref<Box>> ZelkAutoKillUi::HitPanels() const
{
    std::vector<Ref<Box>> panels = {_strip, _panel};
    // Leaves just the panels that are switched on, so the closed settings panel does not count as
    // a place to hit.
    std::erase_if(panels, [](const Ref<Box>& panel) { return !panel->MyNode().ActiveSelf(); });
    return panels;
}

void ZelkAutoKillUi::DrawStatus()
{
    const ZelkAutoKill* const hunt = AutoKill();
    // Either the loop or the module's own flag counts as hunting. Without a module this is false,
    // which is why the pointer can be used freely after the next test.
    const bool on = hunt && (LoopActive || hunt->Running);
    _buttonLabel->SetText(ZelkUiText::T(on ? "Durdur" : "Oto av"));
    if (!on || hunt->CurrentKind() != Zelk::AutoKill::AutoKillSceneKind::High)
        return _status->SetText("");
    // Whole minutes, with a negative rest taken as 0: 3725 seconds are 62 minutes, shown as 1 hour
    // and 2 minutes.
    const int64_t minutes = std::max<int64_t>(0, hunt->PearlLeftSeconds) / 60;
    _status->SetText(
        Game::ZelkTexts::Format(ZelkNoticeOut::CFormat(Game::ZelkTexts::Get(TimeLeftText), {minutes / 60, minutes % 60})));
}

void ZelkAutoKillUi::ToggleSettings()
{
    _panel->SetActive(!SettingsOpen());
    // Reads the state just set, so what follows happens on opening only.
    if (!SettingsOpen())
        return;
    ZelkW5Front::ToTop(&_panel->MyNode());
    // Loaded anew at each opening, which drops choices that were not saved. Telling is off, since
    // this is not a change by the player; without a module the boxes are cleared.
    for (const auto& [bit, toggle] : _flags)
        toggle->SetOn(AutoKill() && AutoKill()->Wants(bit), /*tell*/ false);
}

void ZelkAutoKillUi::SetFlag(int32_t bit, bool on)
{
    // Changes the box alone; the module learns of it through SaveSettings. A bit without a box has
    // no effect.
    for (const auto& [own, toggle] : _flags)
        if (own == bit)
            toggle->SetOn(on);
}

void ZelkAutoKillUi::SaveSettings()
{
    if (!AutoKill())
        return;
    // Starts from the module's present settings and overwrites the bits that have a box, so the
    // others keep their values.
    auto settings = AutoKill()->EditableSettings();
    for (const auto& [bit, toggle] : _flags)
        settings.Set(bit, toggle->On());
    ZelkNotice::Tell("oto av", AutoKill()->SaveSettings(settings));
}

}
