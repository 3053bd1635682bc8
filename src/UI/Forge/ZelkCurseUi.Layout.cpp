/*
 * Builds the curse window and its question box in a plain look, then restyles the finished tree.
 * W5Skin has to come last, since it works on the title, slots and buttons that BuildWindow has
 * made by then. With the legacy look it returns at once and the plain window stays as built.
 */
#include "UI/Forge/ZelkCurseUi.h"
#include "Engine/Ui/Button.h"
#include "Game/Notices/ZelkNotice.h"
#include "UI/Hud/HudLook.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5KitDress.h"
#include "UI/W5Kit/ZelkW5Mobil.h"

namespace Zelk::UI {

namespace PanelKit = ZelkPanelWindowKit;

namespace {

constexpr uint32_t OkText = 1333, CancelText = 1334;

// The panel must already have an image and a child named "Cerceve", whose graphics are switched
// off but stay in the tree.
void DressPanel(const Ref<Box>& panel)
{
    for (const Ref<Graphic>& frame : panel->MyNode().FindChild("Cerceve")->All<Graphic>(true))
        frame->SetEnabled(false);
    ZelkW5Ui::Panel(panel, /*shadow*/ true, /*opaque*/ true);
    ZelkW5Pieces::LayGround(panel);
    panel->Get<Image>()->PointerTarget = true;
}

void DressSlot(const Ref<Box>& slot)
{
    slot->Get<Image>()->SetColor(ZelkW5Ui::Th().line);
    // The inset of 1 leaves a rim of the slot's own image, now in the line colour, as a border.
    // The inner box goes first among the siblings so that it does not cover the slot's contents.
    const Ref<Box> inner = ZelkW5Ui::Stretch("W5Ic", slot, 1, 1, 1, 1);
    ZelkW5Ui::Img(inner, ZelkW5Ui::Th().inkSolid);
    inner->MyNode().SetFirstSibling();
}

void DressButton(const Ref<Button>& button, std::string_view text, ZelkW5Button::Kind kind)
{
    const Ref<Box> box = Box::Of(button->MyNode());
    // The size is noted before styling and set again afterwards, so the button keeps the
    // measurements from BuildWindow. Longer words shrink instead, down to size 9.
    const Vec2 size{box->Width(), box->Height()};
    const Ref<Label> label = ZelkW5Button::Style(button, text, kind, size.X, size.Y)->label;
    box->SetSize(size);
    label->SetAutoSize(9, label->Style().Size);
}

}

void ZelkCurseUi::BuildWindow()
{
    constexpr Vec2 middle{0.5f, 0.5f}, bottom{0.5f, 0};
    UsePanel("LanetPenceresi", middle, {-20, 40}, {300, 250});
    Win->SetPivot({1, 0.5f});
    BuildFrame("LANET KALDIRMA");
    AddSlot(40, "Ekipman");
    AddSlot(170, "Kutsal su");
    _tip = PanelKit::Label(_body, "", 12, Color(), Align::TopLeft, 0, -74, 272, 36, /*wrap*/ true);
    _info = PanelKit::Label(_body, "", 12, ValueColor, Align::TopLeft, 0, -112, 272, 20);
    _ok = AddAction("Tamam", -62, [this] { OkClicked(); });
    _back = AddAction("Çantaya al", 62, [this] { TakeBack(); });

    // As a child of the window the question moves and hides with it. It is 260 wide and centred in
    // 300, which leaves 20 on either side.
    _confirm = ZelkUiKit::Rect("Onay", Win, middle, middle, middle, {0, -10}, {260, 100});
    ZelkUiKit::Panel(_confirm, {0.1f, 0.08f, 0.06f, 0.97f}, /*frame*/ true);
    _question = PanelKit::Label(_confirm, "", 13, Color(), Align::Center, 10, -12, 240, 40, /*wrap*/ true);
    const float buttonHeight = ZelkW5Mobil::On() ? 36 : 24;
    _yes = PanelKit::Btn(_confirm, "Tamam", bottom, {-55, 10}, {96, buttonHeight}, [this] { ConfirmOk(); }, 13);
    _no = PanelKit::Btn(_confirm, "Vazgeç", bottom, {55, 10}, {96, buttonHeight}, [this] { HideConfirm(); }, 13);
    // It stays hidden until OkClicked has something to ask.
    _confirm->SetActive(false);
    PanelKit::UseGameFont(&MyNode());
    W5Skin();
}

void ZelkCurseUi::W5Skin()
{
    using enum ZelkW5Button::Kind;
    if (HudLook::Legacy())
        return;
    DressPanel(Win);
    DressPanel(_confirm);
    ZelkW5Ui::Title(Title, 15, ZelkW5Ui::Th().gold, 2);
    // Slots are found by their click component, so one more AddSlot in BuildWindow gets dressed
    // without a change here.
    for (const Ref<ZelkSlotClick>& slot : _body->MyNode().All<ZelkSlotClick>(true))
        DressSlot(Box::Of(slot->MyNode()));
    const std::string ok = ZelkNotice::Text(OkText, {}, "Tamam");
    DressButton(_ok, ok, Primary);
    DressButton(_back, ZelkUiText::T("Çantaya al"), Ghost);
    DressButton(_yes, ok, Primary);
    DressButton(_no, ZelkNotice::Text(CancelText, {}, "İptal"), Ghost);
    for (const Ref<Box>& panel : {Win, _confirm})
        ZelkW5KitDress::Floating(panel);
    ZelkW5Skin::TitleStyle(Title, 16, ZelkW5Skin::GoldHi, 2);
    ZelkW5KitDress::Area(Win, 1);
}

}
