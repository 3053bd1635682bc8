/*
 * Lets the player pick one of the view modes from picture plates. A click on a check box leads to
 * Choose, which only redraws the plates; ClickOk hands the pick to ZelkW5SettingsUi, which holds
 * the real setting, and may then start a guide. Build makes the window once and leaves it hidden;
 * Show and Hide only switch it on and off. Update hides it when the client leaves the world and
 * passes Escape on.
 */
#include "UI/Settings/ZelkW5ViewModeUi.h"

#include "Base/Log.h"
#include "Base/Text.h"
#include "Engine/Core/Rest.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Quests/ZelkFirstFlags.h"
#include "Features/Running.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Settings/ZelkKeyBindings.h"
#include "Game/Texts/ZelkUiText.h"
#include "Net/NetEvent.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Hud/HudLook.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/PlayerAction.h"
#include "UI/Quests/ZelkW5FirstGuides.h"
#include "UI/Settings/ZelkW5SettingsUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/W5Kit/ZelkW5KitYapi.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace ZelkW5Ui;
using ZelkW5Pieces::Caption;

namespace {

const UiPart viewModePart = OnOwnRoot<ZelkW5ViewModeUi>("W5GorusKipi");

// Adds the entry that toggles this window to the extra action menu. It is offered only while the
// HUD is not in its legacy look, and does nothing if the window has no instance.
const PlayerAction viewModeAction({.Place = 250,
                                   .Menu = ActionMenu::Extra,
                                   .Name = "BTN_VIEW",
                                   .Offered = [] { return !HudLook::Legacy(); },
                                   .Text = "W5.TIP.VIEW",
                                   .Do =
                                       [](ZelkGameUi&) {
                                           if (ZelkW5ViewModeUi::Instance)
                                               ZelkW5ViewModeUi::Instance->Toggle();
                                       }});

constexpr const char* Dialog = "ViewModeWnd";
constexpr Vec2 Size{844, 415}, PlateSize{222, 234};
// Top is added to the y of every plate. SelectedY replaces a plate's own y while it is selected:
// 25D sits at 61 + 30 = 91 and rises to 56 + 30 = 86.
constexpr float Top = 30, SelectedY = 56;
constexpr uint32_t ModeLabel = 1061, HelpText = 1062;
constexpr int32_t FindPathFlag = 28;

// The position in this table is the mode number passed to and from the settings: 0 is 3D, 1 is
// 25D, 2 is 2D. The order must not change, although the label names count the other way.
const struct {
    std::string name;    // in the names of its pictures, its check box and its texts
    const char* label;
    Vec2 at;
    float checkX, labelX;
} Modes[] = {{"3D", "lable2", {544, 61}, 596, 623}, {"25D", "lable1", {317, 61}, 369, 397}, {"2D", "lable0", {89, 62}, 140, 170}};

}

// _w has to be set before the plates are built, as they are placed in it, and before Hide, which
// uses it unchecked. Escape is registered with a test of Shown, so a hidden window does not claim
// the key.
void ZelkW5ViewModeUi::Build()
{
    const Ref<ZelkUiWindow> window = ZelkW5KitYapi::Window(Scaled, Dialog, Size, {0.5f, 0.5f}, {0.5f, 0.5f});
    _w = &window->Rect();
    ZelkW5KitYapi::Header(window, Capitals("W5.GORUS.TITLE"), "BN_CLOSE")->Clicked.Add([this] { Hide(); });
    for (int32_t mode = 0; mode < ModeCount; mode++)
        BuildPlate(mode);
    Caption(_w, "lable3", {88, 376, 560, 24}, ZelkW5SettingsUi::ZelTx(HelpText), {.size = 15, .color = {0.6f, 0.8f, 0.8f}});
    _ok = ZelkW5KitYapi::Button(_w, "BN_OK", Capitals("W5.GORUS.OK"), /*primary*/ true, [this] { ClickOk(); }, 722, 372);
    Hide();
    KeepDressed();
    CloseOnEscape([this] { return Shown(); }, [this] { Hide(); });
    Base::Log::Info("[W5-GORUS] kuruldu");
}

// Title and traits hang under the plate's picture, so they move with it when Draw places it again.
// The check box and its caption belong to the window and stay where they are.
void ZelkW5ViewModeUi::BuildPlate(int32_t mode)
{
    const auto& look = Modes[mode];
    Plate& plate = _plates[size_t(mode)];
    // The name ties texts, pictures and check box together: for 25D the title is
    // "W5.GORUS.MODE_25D" and the traits add "_WORDS".
    const std::string key = "W5.GORUS.MODE_" + look.name;
    plate.picture = TL("Mod" + std::to_string(mode), _w, look.at.X, look.at.Y + Top, PlateSize.X, PlateSize.Y);
    plate.words = Stretch("Sozcukler", plate.picture);

    const Ref<Box> title = TL("Baslik", plate.words, 0, 8, 150, 34), traits = TL("Nitelik", plate.words, 126, 158, 86, 66);
    Img(title, Th().inkSolid.WithAlpha(1));
    Caption(Stretch("Yazi", title, 10, 0, 6, 0), ZelkUiText::T(key), {.size = 18, .color = Th().goldHi, .bold = true});
    Img(traits, Th().inkSolid.WithAlpha(1));
    Caption(Stretch("Yazi", traits, 2, 2, 2, 2), ZelkUiText::T(key + "_WORDS"),
            {.size = 15, .color = Th().txt, .align = Align::Center, .wraps = true});

    plate.check = ZelkW5Form::CheckBox(TL("CHECK_" + look.name, _w, look.checkX, 343, 20, 20), [this, mode] { Choose(mode); });
    Caption(_w, look.label, {look.labelX, 341, 150, 24}, ZelkW5SettingsUi::ZelTx(ModeLabel), {.size = 15, .color = {0, 0.8f, 1}});
}

// Redraws all plates, not just the chosen one, so the plate that was selected before loses its
// look. It changes only the display, not the setting.
void ZelkW5ViewModeUi::Draw(int32_t mode)
{
    ShownMode = mode;
    for (int32_t each = 0; each < ModeCount; each++) {
        const Plate& plate = _plates[size_t(each)];
        const bool selected = each == mode;
        // For 25D this asks for "PIC_25D_SEL_BK" when selected and "PIC_25D_BK" otherwise.
        const auto sprite = ZelkW5KitYapi::VavozoSprite(Dialog, "PIC_" + Modes[each].name + (selected ? "_SEL_BK" : "_BK"));
        const Ref<Image> image = Img(plate.picture, sprite);
        // Without a sprite the image is switched off, while the words and the check box of the
        // plate go on working.
        image->SetEnabled(bool(sprite));
        PlaceTL(plate.picture, Modes[each].at.X, (selected ? SelectedY : Modes[each].at.Y) + Top, PlateSize.X, PlateSize.Y);
        // Comes after the placing, which sets PlateSize; the other order would undo the sprite's
        // own size.
        if (sprite)
            image->UseNativeSize();
        // Both cases set the offsets, so a plate that is no longer selected gets its words back in
        // the plain position.
        selected ? plate.words->Stretch(1, 11, -1, 0) : plate.words->Stretch();
        plate.check.Show(selected);
    }
}

void ZelkW5ViewModeUi::Update()
{
    if (!Ui)
        return;
    if (!Shown())
        return Engine::Rest();
    // Being out of the world comes first and closes the window at once. Escape is left alone while
    // the player types in the chat, and otherwise goes to ZelkW5EscOrder instead of straight to
    // Hide, so that the shared order decides what closes.
    if (!Ui->client || Ui->client->Phase != Net::NetPhase::InWorld)
        Hide();
    else if (!(Ui->Chat && Ui->Chat->Typing()) && Settings::ZelkKeyBindings::EscDown())
        ZelkW5EscOrder::Press();
}

void ZelkW5ViewModeUi::Show()
{
    _w->SetActive(true);
    // Last among its siblings, the window is drawn over the others under the same parent.
    _w->MyNode().SetLastSibling();
    Draw(Saved());
}

void ZelkW5ViewModeUi::Hide() { _w->SetActive(false); }
// Also false before Build, when _w is still null, so Update can ask at any time.
bool ZelkW5ViewModeUi::Shown() const { return _w && _w->MyNode().ActiveSelf(); }
int32_t ZelkW5ViewModeUi::Saved() { return ZelkW5SettingsUi::GameEyeState(); }

void ZelkW5ViewModeUi::Choose(int32_t mode)
{
    // Guards the arrays: Draw and BuildPlate index them with the mode and do no check of their
    // own.
    if (mode < 0 || mode >= ModeCount)
        return;
    _pick = mode;
    Draw(mode);
}

void ZelkW5ViewModeUi::ClickOk()
{
    // The setting is written only if the pick differs from it, so confirming the current mode does
    // not apply it again.
    if (Pick() != Saved())
        ZelkW5SettingsUi::SetGameEyeState(Pick());
    Hide();
    const auto* flags = Systems::Running<Quests::ZelkFirstFlags>();
    // The guide starts only if the first-time flags are available and this one is not yet set. The
    // window is hidden by then, so it does not cover the guide.
    if (flags && !flags->Has(FindPathFlag) && ZelkW5FirstGuides::Instance)
        ZelkW5FirstGuides::Instance->ShowFindPathFromViewMode();
}

std::string ZelkW5ViewModeUi::OkWord() const { return _ok ? _ok->label->Text() : ""; }

// Joins the texts of the labels under one plate's picture with "|". The check box caption is not
// among them, as its parent is the window. A mode out of range gives an empty string.
std::string ZelkW5ViewModeUi::View(int32_t mode) const
{
    std::vector<std::string> texts;
    if (mode >= 0 && mode < ModeCount)
        for (const Ref<Label>& label : _plates[size_t(mode)].picture->MyNode().All<Label>(true))
            texts.push_back(label->Text());
    return Base::Join(texts, "|");
}

}
