/*
 * Builds the icon of the attack mode, its menu, the bar for mounting and gathering, and the switch
 * for the pet. The icon hangs on the main HUD's player state and the switch replaces a button of
 * the equipment window, while menu and bar belong to this component's own box. Menu and switch may
 * be missing when their layout lacks them, which the code that runs them allows for. Icon, text
 * and bar start hidden until Update has something to show.
 */
#include "UI/Hud/ZelkK7Ui.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/Toggle.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Kit/ZelkLayouts.h"
#include "UI/Kit/ZelkUiBar.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/UiPart.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace HudParts;

namespace {

constexpr const char* MenuDialog = "PK_MODE_DLG";

}

// MainHud has to be set before this runs, or Build returns nothing and K7 stays empty. Missing
// Items cost just the pet's switch.
const UiPart legacyK7Part =
    OnCanvas<ZelkK7Ui>(130, [](ZelkGameUi& ui) { ui.K7 = ZelkK7Ui::Build(ui.canvas, ui.client, ui.MainHud, ui.Items); });

Ref<ZelkK7Ui> ZelkK7Ui::Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client, const Ref<ZelkMainHud>& hud,
                              const Ref<ZelkBagUi>& bag)
{
    if (!hud || !hud->PlayerState)
        return {};
    const Ref<ZelkK7Ui> panel = Stretch("K7Arayuz", &canvas->Box())->Add<ZelkK7Ui>();
    panel->_client = client;
    panel->_hud = hud;
    panel->BuildPkIcon();
    panel->BuildPkMenu();
    panel->BuildRideBar();
    if (bag && bag->Equip)
        panel->BuildPetToggle(bag->Equip->MyNode().Find<ZelkUiWindow>());
    return panel;
}

void ZelkK7Ui::BuildPkIcon()
{
    // Loaded first, since both the menu's rows and ShowMode take their pictures from here, by the
    // mode's value.
    for (const Mode& mode : Modes)
        _sprites[mode.Value] = ZelkLayouts::SpriteOf(MenuDialog, mode.Picture);
    const Ref<Box> box = ZelkW5Ui::R("PkKipi", BoxOf(_hud->PlayerState), TopLeft, {96, -106}, {20, 22});
    _icon = Icon(box, nullptr);
    MakeClickable(box, [this] { TogglePkMenu(); });
    // Off until ShowMode has a picture for it; HitPanels leaves it out as long.
    _icon->SetEnabled(false);

    // Stands in for the picture in the nation mode. It is a child of the icon's box, so it moves
    // along with it.
    _nation =
        Caption(Pinned("KampYazisi", box, Middle, {}, {46, 18}), "", {.size = 14, .color = Th().goldHi, .align = Align::Midline});
    _nation->SetAutoSize(10, 14);
    _nation->SetOutline(0.2f, Color::Of(0, 0, 0, 220));
    _nation->MyNode().SetActive(false);
}

void ZelkK7Ui::BuildPkMenu()
{
    const Ref<ZelkUiWindow> menu = ZelkLayouts::Place(BoxOf(this), MenuDialog, TopLeft, {100, -140});
    // _menu stays empty then, and TogglePkMenu opens nothing.
    if (!menu)
        return;
    _menu = BoxOf(menu);
    // Clears the layout of its own buttons and spare rows; the rows in use are switched on again
    // one by one below.
    for (const char* unused : {"PIC_BACK_6", "PIC_BACK_7", "PIC_BACK_FINAL", "LABEL_6", "LABEL_7", "LABEL_FINAL", "BN_PK_SELF",
                               "BN_PK_HOME", "pic_forbidden_pk", "BN_HEPING", "BN_PK_TEAM", "BN_PK_ARM", "BN_PK", "BN_Tmp",
                               "BACK_PIC", "ChildWin0", "ChildWin1", "ChildWin2", "ChildWin3"})
        menu->Show(unused, false);

    std::optional<Engine::Bounds> rows;
    // The number goes up even when a row is missing, so the modes after it still get their own
    // rows.
    for (int n = 0; const Mode& mode : Modes) {
        const Ref<Box> row = menu->Get(Base::Format("PIC_BACK_{0}", ++n));
        if (!row)
            continue;
        row->SetActive(true);
        // Holding the mode by reference is fine past the loop, because Modes looks at a static
        // table.
        MakeClickable(row, [this, &mode] { SetPk(mode.Value); })->SetColors({.Highlighted = {1.5f, 1.4f, 1.2f}});
        if (const Ref<Box> label = menu->Get(Base::Format("LABEL_{0}", n))) {
            label->SetActive(true);
            Caption(label, ZelkUiText::T(mode.Label), {.size = 11, .color = Th().goldHi})->SetMargins({.Left = 2, .Right = 28});
        }
        if (const auto& sprite = _sprites[mode.Value])
            Icon(Pinned("Simge", row, MiddleRight, {-4, 0}, {18, 20}), sprite);

        const Engine::Rect area = RectIn(*row, *_menu);
        // The first row starts the bounds and the others widen them. Starting from empty bounds
        // instead would draw the origin in.
        const auto bounds = Engine::Bounds::Between({area.X, area.Y, 0}, {area.Right(), area.Top(), 0});
        (rows ? *rows : rows.emplace(bounds)).Include(bounds);
    }
    if (rows) {
        // Leaves 6 at the left and right of the rows and 5 above and below: rows of 150 by 100 get
        // a plate of 162 by 110.
        const Vec2 center{rows->Center.X, rows->Center.Y}, size{rows->Size().X + 12, rows->Size().Y + 10};
        // Catches clicks that fall between the rows, and goes first so that it lies behind them.
        Catch(SolidPlate(ZelkW5Ui::R("W5Taban", _menu, TopLeft, center, size)))->MyNode().SetFirstSibling();
    }
    CloseMenu();
    // Both functions hold this, so Destroyed has to unregister them. The second one returns true
    // to tell that the key was used.
    ZelkW5Esc::Register(
        Ref<ZelkK7Ui>(this), ZelkW5Esc::Popup, [this] { return PkMenuOpen(); }, [this] { return CloseMenu(), true; });
}

// One bar serves both mounting and gathering; ShowBar writes the text and the progress for
// whichever runs.
void ZelkK7Ui::BuildRideBar()
{
    _bar = FramedPanel(Pinned("BinmeCubugu", BoxOf(this), BottomCenter, {0, 150}, {260, 16}));
    const Ref<Box> fill = Inset("Dolgu", _bar, 2);
    // Cuts the coloured box off at the edge of the inset, whatever ZelkUiBar does with it.
    fill->Add<Engine::Ui::RectMask>();
    _barFill = fill->Add<ZelkUiBar>();
    _barFill->fill = BoxOf(Img(Stretch("Renk", fill), Color::Of(230, 192, 60)));
    _barText = ZelkUiKit::Text(ZelkW5Ui::R("Yazi", _bar, TopCenter, {0, 2}, {260, 18}, BottomCenter), "Biniliyor…", 13, {},
                               Align::Center);
    _barText->SetOutline(0.2f, {0, 0, 0});
    _bar->SetActive(false);
}

/// The dialog's button becomes a switch, whose mark is the button's pressed picture.
void ZelkK7Ui::BuildPetToggle(const Ref<ZelkUiWindow>& equipment)
{
    // Without this control _pet stays empty, and Update passes it over.
    const Ref<Box> control = Control(equipment, "BN_ENABLE_PET");
    if (!control)
        return;
    control->SetActive(true);
    std::shared_ptr<Sprite> mark;
    if (const Ref<Button> button = control->Find<Button>()) {
        // Has to be read before the button is destroyed in the next step. The button must go, or
        // it would share the clicks with the switch on the same node.
        mark = button->Pictures().Pressed;
        button->DestroyNow();
    }
    _pet = control->Add<Engine::Ui::Toggle>();
    if (mark)
        _pet->SetCheck(Img(Stretch("Isaret", control), mark));
    _pet->Changed.Subscribe<&ZelkK7Ui::OnPetToggled>(this);

    if (const Ref<Label> caption = ZelkLayouts::SetText(equipment, "PET_enable_text", "Evcili göster", 11)) {
        caption->MyNode().SetActive(true);
        caption->SetAlign(Align::MidlineLeft);
        caption->SetColor(ZelkUiKit::OptionColor);
    }
    // These two options of the dialog have no function attached here, so they aren't offered.
    equipment->Show("Check_Enable_Wing", false);
    equipment->Show("fashion_enable_btn", false);
}

}
