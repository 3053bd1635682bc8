/*
 * Builds two gallery pages that show the UI controls in fixed states, so that their looks can be
 * compared without anyone using them. Small helpers place boxes, plates and labels; larger ones
 * assemble a button, slider, list or text field from them and then wire the parts to the control.
 * Each page starts with Ground, which makes the canvas and returns the root box that the rest
 * hangs on. States such as pressed or focused are brought about by calling the controls' own
 * handlers.
 */
#include "Gallery/Page.h"

#include "Engine/Core/Input.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/ScrollBar.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Slider.h"
#include "Engine/Ui/Text/Label.h"
#include "Engine/Ui/Toggle.h"

using namespace Zelk::Engine;
using namespace Zelk::Engine::Ui;

namespace {

constexpr Color Well{0.04f, 0.035f, 0.03f, 1}, Gold{0.79f, 0.64f, 0.29f, 1}, Bright{0.96f, 0.83f, 0.48f, 1},
    Ink{0.91f, 0.87f, 0.78f, 1}, Faint{0.55f, 0.5f, 0.42f, 1};

Ref<Box> At(Ref<Box> parent, float x, float y, float width, float height)
{
    // Anchor and pivot are the parent's and the box's upper left corner, and y counts upwards
    // there. Callers give y downwards, so it is negated: y = 36 becomes -36.
    return Box::Create("Box", parent, {{0, 1}, {0, 1}, {0, 1}, {x, -y}, {width, height}});
}

Ref<Box> Inside(Ref<Box> parent, float left, float top, float right, float bottom)
{
    const Ref<Box> box = Box::Create("Inside", parent);
    // The four numbers are distances from the parent's edges, so the box follows its parent's
    // size.
    box->Stretch(left, top, right, bottom);
    return box;
}

Ref<Image> Plate(Ref<Box> box, const Color& color)
{
    const Ref<Image> image = box->Add<Image>();
    image->SetColor(color);
    return image;
}

Ref<Label> Text(Ref<Box> box, std::string_view text, const Color& color = Ink, Align align = Align::MidlineLeft)
{
    const Ref<Label> label = box->Add<Label>();
    label->SetText(text);
    label->SetFontSize(14);
    label->SetColor(color);
    label->SetAlign(align);
    // Labels lie on top of their controls, so they must not catch the pointer meant for the
    // control beneath.
    label->PointerTarget = false;
    return label;
}

void Heading(Ref<Box> root, float x, float y, std::string_view text) { Text(At(root, x, y, 400, 18), text, Gold); }

// ---- buttons

Ref<Button> MakeButton(Ref<Box> root, float x, float y, std::string_view text)
{
    const Ref<Box> box = At(root, x, y, 96, 28);
    Plate(box, Gold);
    // The face is inset by 1 on each side, so the gold plate behind it shows as a thin frame. The
    // face is also the part whose colour follows the button's state.
    const Ref<Image> face = Plate(Inside(box, 1, 1, 1, 1), Color::Of(70, 52, 26));
    Text(Inside(box, 0, 0, 0, 0), text, Bright, Align::Midline);
    const Ref<Button> button = box->Add<Button>();
    button->SetTarget(face);
    button->SetColors(
        {.Highlighted = {1.5f, 1.4f, 1.2f, 1}, .Pressed = {0.6f, 0.6f, 0.6f, 1}, .Selected = {1.2f, 1.2f, 1.2f, 1}});
    return button;
}

void Buttons(Ref<Box> root)
{
    Heading(root, 20, 12, "Düğme: olağan, üstünde, basılı, seçili, kapalı");
    // One event with default contents is enough for the handlers, which are called directly; no
    // pointer is really over the buttons.
    PointerEvent e;
    MakeButton(root, 20, 36, "Tamam");
    MakeButton(root, 124, 36, "Tamam")->PointerEntered(e);
    // The qualified name calls Selectable's own version and not one that Button may have, so the
    // button looks pressed without Button's handling of the press.
    MakeButton(root, 228, 36, "Tamam")->Selectable::PointerDown(e);
    MakeButton(root, 332, 36, "Tamam")->Selected();
    MakeButton(root, 436, 36, "Tamam")->SetInteractable(false);

    Heading(root, 560, 12, "Onay kutusu: boş, dolu, kapalı");
    for (int i = 0; i < 4; i++) {
        const Ref<Box> box = At(root, 560 + float(i) * 40, 40, 20, 20);
        Plate(box, Gold);
        const Ref<Image> check = Plate(Inside(box, 5, 5, 5, 5), Bright);
        const Ref<Toggle> toggle = box->Add<Toggle>();
        // The well is made after the check and would be drawn over it, so it is moved to the front
        // of the siblings, which are drawn in order.
        Plate(Inside(box, 1, 1, 1, 1), Well)->Box().MyNode().SetFirstSibling();
        toggle->SetCheck(check);
        // The four boxes run off, on, off, on, and the first two are usable, so both values appear
        // in the open and in the closed state.
        toggle->SetOn(i % 2 == 1);
        toggle->SetInteractable(i < 2);
    }
}

// ---- sliders

void MakeSlider(Ref<Box> root, float y, float value, bool usable)
{
    const Ref<Box> box = At(root, 20, y, 240, 15);
    Plate(Inside(box, 0, 5, 0, 6), Well);
    const Ref<Slider> slider = box->Add<Slider>();
    // Fill and handle each sit in an extra box that serves as their track. The handle's track is
    // inset by 5 on both sides, 240 - 10 = 230 wide, so that a handle 9 wide, reaching 4.5 past
    // its centre, stays within the slider at both ends.
    const Ref<Box> fill = Inside(Inside(box, 0, 5, 0, 6), 0, 0, 0, 0), handle = Inside(Inside(box, 5, 0, 5, 0), 0, 1, 0, 1);
    Plate(fill, Gold);
    Plate(handle, Bright);
    // The -2 repeats the insets of 1 above and below: in a slider 15 high the handle is 13 high.
    handle->SetSizeDelta({9, -2});
    slider->SetTarget(handle->Find<Image>());
    slider->SetFill(fill);
    slider->SetHandle(handle);
    slider->SetWhole(true);
    // Set before the value, so that 64 is placed against 0 to 100.
    slider->SetRange(0, 100);
    slider->SetValue(value);
    slider->SetInteractable(usable);
    Text(At(root, 270, y - 2, 40, 18), Zelk::Base::Format("{0}", value), usable ? Ink : Faint);
}

// ---- scroll views

Ref<ScrollBar> Bar(Ref<Box> box, enum ScrollBar::Direction direction)
{
    Plate(box, {0, 0, 0, 0.45f});
    // The outer box is the track and the inner one the handle, which the bar moves and sizes
    // within it.
    const Ref<Image> handle = Plate(Inside(Inside(box, 1, 1, 1, 1), 0, 0, 0, 0), Gold);
    const Ref<ScrollBar> bar = box->Add<ScrollBar>();
    bar->SetTarget(handle);
    bar->SetDirection(direction);
    bar->SetHandle(&handle->Box());
    return bar;
}

// Makes a striped list of rows in a masked viewport with a bar on the right. A position of 1 shows
// the start and 0 the end.
Ref<ScrollView> List(Ref<Box> root, float x, float y, int rows, float position)
{
    const Ref<Box> list = At(root, x, y, 190, 150), viewport = Inside(list, 10, 6, 14, 6);
    Plate(list, Well);
    viewport->Add<RectMask>();
    // As wide as the viewport and 22 high per row. The viewport is 150 - 12 = 138 high, so 20 rows
    // (440) leave 302 to scroll, while 4 rows (88) fit.
    const Ref<Box> content = Box::Create("Content", viewport, {{0, 1}, {1, 1}, {0, 1}, {}, {0, float(rows) * 22}});
    for (int i = 0; i < rows; i++) {
        // Rows are 21 high at steps of 22, which leaves a gap of 1 between them.
        const Ref<Box> row = Box::Create("Row", content, {{0, 1}, {1, 1}, {0, 1}, {0, -22 * float(i)}, {0, 21}});
        Plate(row, {1, 0.9f, 0.7f, i % 2 ? 0.05f : 0.1f});
        Text(Inside(row, 6, 0, 6, 0), Zelk::Base::Format("{0}. satır", i + 1));
        Text(Inside(row, 6, 0, 6, 0), "sağ uç", Faint, Align::MidlineRight);
    }
    const Ref<Box> bar = Box::Create("Bar", list);
    bar->SetAnchors({1, 0}, {1, 1});
    // Spans from 10 to 3 off the right edge, so it is 7 wide. The viewport ends 14 off that edge,
    // so the two don't overlap.
    bar->SetOffsets({-10, 6}, {-3, -6});
    const Ref<ScrollView> view = viewport->Add<ScrollView>();
    view->SetContent(content);
    view->SetVerticalBar(Bar(bar, ScrollBar::Direction::BottomToTop));
    // Comes last because a position has a meaning only once the content and its height are known
    // to the view.
    view->SetVerticalPosition(position);
    return view;
}

void Lists(Ref<Box> root)
{
    Heading(root, 20, 174, "Kaydırma: başta, ortada, sonda, hepsi sığınca çubuksuz, yana");
    List(root, 20, 198, 20, 1);
    List(root, 220, 198, 20, 0.5f);
    List(root, 420, 198, 20, 0);
    List(root, 620, 198, 4, 1);

    const Ref<Box> across = At(root, 820, 198, 120, 150), viewport = Inside(across, 4, 4, 4, 14);
    Plate(across, Well);
    viewport->Add<RectMask>()->SetSoftness({16, 0});
    // Eight cells at steps of 50 make 400, and the viewport is 120 - 8 = 112 wide, so 288 remain
    // to scroll; the position 0.3 below is about 86 of them.
    const Ref<Box> content = Box::Create("Content", viewport, {{0, 0}, {0, 1}, {0, 1}, {}, {400, 0}});
    for (int i = 0; i < 8; i++)
        Text(Inside(&Plate(At(content, float(i) * 50, 0, 46, 132), {1, 0.9f, 0.7f, 0.1f})->Box(), 0, 0, 0, 0),
             Zelk::Base::Format("{0}", i + 1), Ink, Align::Midline);
    const Ref<ScrollView> view = viewport->Add<ScrollView>();
    view->Horizontal = true;
    view->Vertical = false;
    view->SetContent(content);
    // This bar is to be shown always. It starts at 140, below the viewport, which ends at 150 - 14
    // = 136.
    view->SetHorizontalBar(Bar(At(across, 4, 140, 112, 7), ScrollBar::Direction::LeftToRight), ScrollView::Show::Always);
    view->SetHorizontalPosition(0.3f);
}

// ---- text fields

Ref<InputField> Field(Ref<Box> root, float x, float y, float height, std::string_view text)
{
    const Ref<Box> box = At(root, x, y, 220, height);
    Plate(box, Gold);
    Plate(Inside(box, 1, 1, 1, 1), Well);
    const Ref<Box> viewport = Inside(box, 8, 3, 8, 3);
    // Cuts off text that is wider than the field, as both labels are children of this viewport.
    viewport->Add<RectMask>();
    const Ref<InputField> field = box->Add<InputField>();
    field->SetTransition(Selectable::Transition::None);
    // The height decides the kind of field: 28 gives a single line, 104 several lines with text
    // starting at the top.
    const bool many = height > 40;
    field->LineMode = many ? InputField::Lines::ManyReturnBreaks : InputField::Lines::One;
    field->SetPlaceholder(Text(Inside(viewport, 0, 0, 0, 0), "Adınızı yazın", Faint));
    field->SetTextLabel(Text(Inside(viewport, 0, 0, 0, 0), "", Ink, many ? Align::TopLeft : Align::MidlineLeft));
    field->CaretColor = Bright;
    field->CaretWidth = 2;
    field->SelectionColor = Gold.WithAlpha(0.35f);
    // Set after the labels are connected, so that there is something to show the text in.
    field->SetText(text);
    return field;
}

constexpr std::string_view Letter = "Sevgili Çınar,\nkervan gün doğarken yola çıkıyor; ğüşıöç harfleri de yanımızda.";

Ref<Box> Ground()
{
    const auto canvas = Canvas::Create("Canvas");
    // The pages' coordinates are meant for this size, so controls have to stay within 960 by 540.
    canvas->SetReferenceSize({960, 540});
    EventSystem::Ensure();
    // Parks the mouse outside the canvas, so that no control lights up by chance and spoils the
    // states shown.
    Input::PutMouse({-100, -100});
    Plate(Inside(&canvas->Box(), 0, 0, 0, 0), Color::Of(24, 20, 16));
    return &canvas->Box();
}

// Built as a static object with a name and the function that lays out the page; nothing is drawn
// until that function is called.
const Gallery::Page controls("ui-controls", [] {
    const Ref<Box> root = Ground();
    Buttons(root);
    Heading(root, 20, 78, "Sürgü: baş, orta, son ve kapalı");
    MakeSlider(root, 102, 0, true);
    MakeSlider(root, 122, 64, true);
    MakeSlider(root, 142, 100, false);
    Lists(root);
    Heading(root, 20, 362, "Yazı alanı: boş, dolu, uzun, gizli, kapalı; çok satırda seçim");
    Field(root, 20, 386, 28, "");
    Field(root, 250, 386, 28, "Aslan Yürek");
    Field(root, 20, 424, 28, "Baştan okunsun diye uzun bir yazı başını gösterir");
    const Ref<InputField> masked = Field(root, 250, 424, 28, "");
    // Set before the text, so the field is made empty first and the word is never laid out in the
    // clear.
    masked->Kind = InputField::Content::Masked;
    masked->SetText("parola");
    Field(root, 20, 462, 28, "Değişmez")->SetInteractable(false);
    const Ref<InputField> letter = Field(root, 480, 386, 104, Letter);
    // The start is the first letter of the name in the greeting and the end lies in the second
    // line, so the selection crosses a line break.
    letter->SetSelection(8, 40);
    letter->Activate();
});

const Gallery::Page typing("ui-typing", [] {
    const Ref<Box> root = Ground();
    Heading(root, 20, 12, "Yazarken: imleç görünür kalır, birleşen harflerin altı çizilidir");
    Field(root, 20, 36, 28, "Yazarken sonu görünür")->SelectsAllOnFocus = false;
    const Ref<InputField> field = Field(root, 250, 36, 28, "Uzun bir yazının sonunda 你好 ");
    // Far beyond the length of the text, which puts the caret at its end without anyone counting
    // characters.
    field->SetCaretPosition(1000);
    field->Activate();
    // Comes after Activate, as a composition belongs to the field that has the focus.
    Input::PutComposition("ni'hao");
});

}
