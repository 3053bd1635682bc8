/*
 * Dresses the private chat's dialogs in two layers. BuildPortraits and SkinWindow lay the theme's
 * panels, frames, portraits and scroll bar while the window is built. KitDress, KitDressMini and
 * KitDressRecord then scale the dialogs and paint them, if the skin is on. Each of these three has
 * a flag on its Win or Mini and works only once, so calling it again does no harm. The painted
 * layer finds boxes of the first by their names, so the first has to be there before it.
 */
#include "UI/Chat/ZelkW5PrivateChat.h"

#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/ScrollBar.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Chat/ChatKit.h"
#include "UI/Chat/ZelkW5ChatPortrait.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5HudKit.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5KitDress.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"

// The legacy dialogs get the theme's look as they are built, and the painted skin over it once that has come.
namespace Zelk::UI {

using Engine::Rect;
using Win = ZelkW5PrivateChat::Win;
using namespace ZelkW5Ui;

namespace {

constexpr float KitScale = ZelkW5PrivateChat::KitScale;
constexpr uint32_t SendText = 18230;
constexpr Color Untinted{1, 1, 1, 1};
constexpr std::array Captions = {"Label_OtherName", "Label_OtherLevel", "Label_MyName", "Label_MyLevel"};

/// From the upper left corner of its dialog.
Rect PlaceOf(const Box& control)
{
    const Vec2 corner = ChatKit::CornerIn(*control.Parent(), control);
    return {corner.X, corner.Y, control.Width(), control.Height()};
}

/// A line around a dark ground, drawn right after the control `over`.
Ref<Box> Frame(ZelkUiWindow& window, const std::string& name, const Rect& at, const Color& line, std::string_view over)
{
    // The line is the outer box showing 1 wide around the inner one, which is opaque and hides the
    // rest.
    const Ref<Box> frame = TL(name, &window.Rect(), at.X, at.Y, at.Width, at.Height);
    Img(frame, line);
    Img(Stretch("Ic", frame, 1, 1, 1, 1), Th().inkSoft.WithAlpha(1));
    // A new box is the last child and would cover the controls it surrounds. Right after the
    // ground it lies over that and under the controls that follow.
    if (const Ref<Box> ground = window.Get(over))
        frame->MyNode().SetSiblingIndex(ground->MyNode().SiblingIndex() + 1);
    return frame;
}

// The dialog's own image is only switched off; the panel is laid on the same box. A null ground is
// skipped, so the result of Get can be passed straight in.
void AsPanel(const Ref<Box>& ground)
{
    if (!ground)
        return;
    if (const Ref<Image> own = ground->Find<Image>())
        own->SetEnabled(false);
    Panel(ground, /*shadow=*/false, /*opaque=*/true);
}

// Switches off the graphics below the button but not the one on its own node, which becomes the
// new ground. It has to run before new signs are added to the button, or they would vanish too.
void HideFace(const Button& button)
{
    for (const Ref<Graphic>& graphic : button.MyNode().All<Graphic>())
        if (&graphic->MyNode() != &button.MyNode())
            graphic->SetEnabled(false);
}

// The shorter side decides: 24 by 18 becomes 18 by 18.
void MakeSquare(const Ref<Button>& button)
{
    HideFace(*button);
    Box& box = *Box::Of(button->MyNode());
    const float side = std::min(box.Width(), box.Height());
    box.SetSize({side, side});
}

// ---- the theme's look

void AsSlot(const Ref<Button>& button)
{
    HideFace(*button);
    const Ref<Image> image = button->MyNode().Get<Image>();
    // The button's picture moves to a child as its sign, 4 in from each edge. It has to be read
    // now, because the button's own image becomes the slot's ground below.
    if (const std::shared_ptr<Sprite> sign = image->Sprite())
        Img(Stretch("Simge", &image->Box(), 4, 4, 4, 4), sign)->SetKeepsAspect(true);
    // The slot pictures may not be there yet; then the ground is a plain area in the line colour.
    if (const auto& kit = Th().win; kit && kit->slot)
        return ChatKit::ShowPictures(button, kit->slot, kit->slotHover, kit->slotPress);
    image->SetSprite(nullptr);
    image->SetColor(Th().line);
}

/// The figure stands in a frame that cuts it, below a band for its captions.
Ref<ZelkW5ChatPortrait> FramedPortrait(ZelkUiWindow& window, const std::string& control, std::string_view name)
{
    constexpr float AboveBottom = 14, BandHeight = 38;
    const Ref<Box> picture = window.Get(control);
    if (!picture)
        return {};
    Rect at = PlaceOf(*picture);
    // Cuts the height so that the frame ends at least 14 above the dialog's lower edge. In a
    // dialog 400 high, a picture at Y 150 gets at most 400 - 14 - 150 = 236.
    at.Height = std::min(at.Height, window.Rect().Height() - AboveBottom - at.Y);
    Img(TopStrip("UstCizgi", Frame(window, "W5PortreCerceve_" + control, at, Th().goldLo, "bk2"), 2, 2, 1, 1),
        Th().goldHi.WithAlpha(0.25f));

    if (const Ref<Image> own = picture->Find<Image>())
        own->SetEnabled(false);
    const Ref<ZelkW5ChatPortrait> portrait = ZelkW5ChatPortrait::Make(picture, name);
    // The mask lies 1 inside the frame on each side, so the figure can't draw over the frame's
    // line.
    const Ref<Box> mask = TL("W5PortreMaske_" + control, &window.Rect(), at.X + 1, at.Y + 1, at.Width - 2, at.Height - 2);
    mask->Add<Engine::Ui::RectMask>();
    portrait->MyNode().SetParent(&mask->MyNode());
    // The mask begins 1 to the right and 1 below the picture's corner; this shift takes the figure
    // back to where the picture was.
    Box::Of(portrait->MyNode())->SetPosition({-1, 1});

    // Added after the mask, so the band lies over the figure and keeps the captions readable.
    const Ref<Box> band = TL("W5EtiketSeridi_" + control, &window.Rect(), at.X + 1, at.Y + 1, at.Width - 2, BandHeight);
    Img(band, Th().ink.WithAlpha(0.82f));
    Img(TopStrip("AltCizgi", band, 0, 0, BandHeight - 1, 1), Th().goldLo.WithAlpha(0.6f));
    return portrait;
}

// Puts a bar 7 wide in the middle of the legacy one's place: a legacy bar 15 wide at X 300 gives
// 300 + (15 - 7) / 2 = 304. It needs win.scroll, which SkinWindow checks before the call.
void ThinScrollBar(Win& win, const Box& legacy)
{
    constexpr float Width = 7;
    const Rect at = PlaceOf(legacy);
    const Ref<Box> way = TL("W5Kaydirma", &win.w->Rect(), at.X + (at.Width - Width) / 2, at.Y + 2, Width, at.Height - 4);
    Img(way, Color{0, 0, 0, 0.45f})->PointerTarget = true;
    // The handle itself is white, so that the colours set on the bar for its states decide how it
    // looks.
    const Ref<Image> handle = Img(Stretch("Tutamak", Stretch("Alan", way, 1, 1, 1, 1)), Untinted);
    const Ref<ScrollBar> bar = way->Add<ScrollBar>();
    bar->SetHandle(&handle->Box());
    bar->SetTarget(handle);
    bar->SetDirection(ScrollBar::Direction::BottomToTop);
    bar->SetColors({.Normal = Th().gold, .Highlighted = Th().goldHi, .Pressed = Th().goldHi, .Selected = Th().gold});
    ScrollMin(bar);
    win.scroll->SetVerticalBar(bar, Engine::Ui::ScrollView::Show::WhenNeeded);
}

void SkinTitleButtons(ZelkUiWindow& window)
{
    if (const Ref<Button> mini = window.Button("BTN_MINI")) {
        MakeSquare(mini);
        if (const auto& kit = Th().hud)
            ChatKit::ShowPictures(mini, kit->buttonTiny, kit->buttonTinyHover, kit->buttonTinyPress);
        window.Image("BTN_MINI")->SetKeepsAspect(true);
        // The line has to be added after MakeSquare, which switches off the graphics below the
        // button. KitDress looks it up by this name to recolour it.
        Img(R("W5Cizgi", window.Get("BTN_MINI"), {0.5f, 0.5f}, {0, -3}, {9, 2}), Th().goldHi);
    }
    if (const Ref<Button> close = window.Button("BTN_CANCEL")) {
        MakeSquare(close);
        ChatKit::LookLikeClose(close);
    }
}

// Replaces a legacy button whose caption was a picture of its own: the picture is hidden and the
// theme's button writes the text instead.
void SkinButton(ZelkUiWindow& window, std::string_view name, std::string_view picture, std::string_view text,
                ZelkW5Button::Kind kind)
{
    window.Show(picture, false);
    const Ref<Box> box = window.Get(name);
    if (!box)
        return;
    // The size is noted before styling and set again after it, so the button keeps the room it has
    // in the dialog.
    const Vec2 size = box->Size();
    const Ref<Label> caption = ZelkW5Button::Style(window.Button(name), text, kind, size.X, size.Y)->label;
    box->SetSize(size);
    caption->Box().Stretch(3, 0, 3, 0);
    caption->SetCharacterSpacing(0.5f);
    caption->SetAutoSize(7, 12);
}

// ---- the painted skin

void Paint(const Ref<Image>& image, std::string_view sprite, float factor, float alpha = 1)
{
    // Missing images are skipped, so callers needn't know which controls a dialog has.
    if (!image)
        return;
    image->SetEnabled(true);
    image->SetSprite(ZelkW5Skin::S(sprite));
    image->SetKind(Engine::Ui::ImageKind::Sliced);
    image->SetKeepsAspect(false);
    // The window is scaled by KitScale; the same factor here makes the sprite's borders finer by
    // as much, so they don't grow with the window.
    image->SetPixelsPerUnit(factor);
    image->SetColor(Untinted.WithAlpha(alpha));
}

// The sprites come in the order normal, hovered, pressed. Paint prepares the image as sliced with
// the first one before the states are tied to the button.
void PaintButton(const Ref<Button>& button, const std::array<const char*, 3>& sprites, float factor)
{
    if (!button)
        return;
    Paint(button->MyNode().Get<Image>(), sprites[0], factor);
    ChatKit::ShowPictures(button, ZelkW5Skin::S(sprites[0]), ZelkW5Skin::S(sprites[1]), ZelkW5Skin::S(sprites[2]));
}

// The close sign is a single picture, so unlike PaintButton this doesn't slice it but keeps its
// aspect, and hides whatever the button showed before.
void PaintClose(const Ref<Button>& button)
{
    if (!button)
        return;
    HideFace(*button);
    ChatKit::ShowPictures(button, ZelkW5Skin::S("kapat_n"), ZelkW5Skin::S("kapat_h"), ZelkW5Skin::S("kapat_p"));
    button->MyNode().Get<Image>()->SetKeepsAspect(true);
}

void PaintGrounds(ZelkUiWindow& window)
{
    for (const char* name : {"BACK_COLOR", "bk2"})
        if (const Ref<Box> panel = window.Get(name)) {
            // Floating comes first, as the loop after it takes the images it finds then. Their
            // value is multiplied and not set, so differences between them remain; doing this
            // twice would scale them twice.
            ZelkW5KitDress::Floating(panel);
            for (const Ref<Image>& image : panel->MyNode().All<Image>())
                image->SetPixelsPerUnit(image->PixelsPerUnit() * KitScale);
        }
    // These prefixes are given in SkinWindow and FramedPortrait. A frame renamed there would stay
    // unpainted.
    for (const auto& child : window.MyNode().Children())
        if (child->Name.starts_with("W5Kutu_") || child->Name.starts_with("W5PortreCerceve_")) {
            ZelkW5KitDress::Plate(child->Find<Image>());
            child->Find<Image>()->SetPixelsPerUnit(KitScale);
        }
    Paint(window.Image("PIC_BN_BAK"), "baslik", KitScale, 0.9f);
}

void PaintTexts(ZelkUiWindow& window)
{
    // Divided by KitScale because the window is scaled by it: the title then appears at 18, and
    // shrinks to 13 at the least.
    constexpr float TitleSize = 18 / KitScale, SmallestTitle = 13 / KitScale;
    if (const Ref<Label> title = window.Text("LABEL_NAME")) {
        PlainName(ZelkW5Skin::TitleStyle(title, TitleSize, ZelkW5Skin::GoldHi, 1));
        title->SetAutoSize(SmallestTitle, TitleSize);
        title->SetOverflow(Engine::Ui::Overflow::Ellipsis);
    }
    for (const char* name : Captions)
        if (const Ref<Label> caption = window.Text(name))
            caption->SetColor(ZelkW5Skin::Text);
    if (const Ref<Label> hint = window.Text("tip_info"))
        hint->SetColor(ZelkW5Skin::TextDim);
}

}

// Either portrait may be null afterwards, if the dialog lacks its picture; ShowPortraits checks
// for that.
void ZelkW5PrivateChat::BuildPortraits(Win& win)
{
    ZelkUiWindow& window = *win.w;
    AsPanel(window.Get("bk2"));
    if (const Ref<Image> header = window.Image("PIC_BN_BAK")) {
        header->SetSprite(nullptr);
        header->SetColor(Th().ink.WithAlpha(0.92f));
        Img(TopStrip("W5Cizgi", &header->Box(), 0, 0, 0, 1), Th().goldLo);
    }
    for (const char* name : {"BTN_A", "BTN_B"})
        if (const Ref<Button> button = window.Button(name))
            AsSlot(button);
    win.other = FramedPortrait(window, "PIC_HEAD_OTHER", "Portre_Diger");
    win.me = FramedPortrait(window, "PIC_HEAD_ME", "Portre_Ben");
    // The masks and bands were added last and would cover the header, the slots and the captions.
    // Lifting these one after another puts them back on top, with the header lowest and the
    // captions highest.
    for (const char* name : {"PIC_BN_BAK", "BTN_B", "BTN_A", Captions[0], Captions[1], Captions[2], Captions[3]})
        if (const Ref<Box> control = window.Get(name))
            control->MyNode().SetLastSibling();
}

void ZelkW5PrivateChat::SkinWindow(Win& win)
{
    constexpr float Margin = 3;
    ZelkUiWindow& window = *win.w;
    AsPanel(window.Get("BACK_COLOR"));
    // A frame reaches 3 beyond its control on the left, above and below, and the list's reaches 7
    // on the right. A list 200 by 100 at X 10 gets a frame at X 7, 210 wide and 106 high.
    for (const auto& [name, right] : {std::pair{"LISTBOX_MSG", 7.0f}, {"EDIT_MSG", Margin}})
        if (const Ref<Box> control = window.Get(name)) {
            const Rect at = PlaceOf(*control);
            Frame(window, std::string("W5Kutu_") + name,
                  {at.X - Margin, at.Y - Margin, at.Width + Margin + right, at.Height + 2 * Margin}, Th().line, "BACK_COLOR");
        }
    // The legacy bar is hidden only after its place has been read for the new one. Without a
    // scroll view it stays as it is.
    if (const Ref<Box> legacyBar = window.Get("SCROLLBAR"); legacyBar && win.scroll) {
        ThinScrollBar(win, *legacyBar);
        legacyBar->SetActive(false);
    }
    SkinTitleButtons(window);
    SkinButton(window, "BTN_SAVE_RECORD", "PIC_SAVE_RECORD", ZelkUiText::T(SaveRecordText), ZelkW5Button::Kind::Ghost);
    SkinButton(window, "BTN_RECORD", "PIC_LOOKTALK", ZelkUiText::T(ShowRecordText), ZelkW5Button::Kind::Ghost);
    SkinButton(window, "BTN_SEND", "PIC_SEND", ZelkNoticeOut::T(SendText), ZelkW5Button::Kind::Primary);

    // Entries can be null, since a dialog may lack a label and the input may not have been built;
    // the font loop skips them.
    std::vector<Ref<Label>> texts = {window.Text("LABEL_NAME"), window.Text("tip_info"), win.text,
                                     win.input ? win.input->TextLabel() : nullptr};
    for (const char* name : Captions)
        texts.push_back(window.Text(name));
    for (const Ref<Label>& text : texts)
        if (text && Th().body)
            text->SetFont(Th().body);
    if (const Ref<Label> title = window.Text("LABEL_NAME"))
        title->SetColor(Th().goldHi);
}

void ZelkW5PrivateChat::KitDress(Win& win)
{
    using ZelkW5Skin::Kademe;
    // The flag is tested after On(), so with the skin off it stays false and a later call can
    // still dress the window. Once set, it keeps PaintGrounds from multiplying its factors again.
    if (!ZelkW5Skin::On() || std::exchange(win.kit, true))
        return;
    ZelkUiWindow& window = *win.w;
    window.Rect().SetScale(KitScale);
    window.Show("BACK_ICON_LEFT", false);
    window.Show("BACK_ICON_RIGHT", false);
    PaintGrounds(window);
    for (const char* name : {"BTN_A", "BTN_B"})
        PaintButton(window.Button(name), {"yuva", "yuva_ustunde", "yuva_basili"}, KitScale);
    PaintButton(window.Button("BTN_MINI"), {"dugme_hayalet_n", "dugme_hayalet_h", "dugme_hayalet_p"}, 2 * KitScale);
    // SkinTitleButtons has put this line on the button, so SkinWindow must have run before.
    if (const Ref<Box> mini = window.Get("BTN_MINI"))
        mini->MyNode().FindChild("W5Cizgi")->Get<Image>()->SetColor(ZelkW5Skin::GoldHi);
    // Sending is the one button of the first grade; the others that Root asks about get the
    // second.
    ZelkW5KitDress::Root(&window.Rect(), KitScale, [](const ZelkW5Button& button) {
        return button.MyNode().Name == "BTN_SEND" ? Kademe::Birincil : Kademe::Ikincil;
    });
    PaintTexts(window);
    if (win.scroll)
        ZelkW5Skin::DressScroll(win.scroll->VerticalBar());
    // Comes last so that it works with the scaled size; a window that fitted before may now reach
    // over the edge.
    ZelkW5WindowDrag::KeepInside(&window.Rect());
}

// BuildMini calls this on each new Mini before returning it. The flag is part of the Mini, so a
// tab made later starts undressed and gets its own paint.
void ZelkW5PrivateChat::KitDressMini(Mini& mini)
{
    constexpr float NameSize = 10.129629f;
    if (!ZelkW5Skin::On() || std::exchange(mini.kit, true))
        return;
    mini.w->Rect().SetScale(KitScale);
    Paint(mini.w->Image("PIC_ACTIVE"), "sekme_on", 2 * KitScale);
    Paint(mini.w->Image("PIC_INACTIVE"), "sekme_h", 2 * KitScale);
    PaintClose(mini.w->Button("BTN_CLOSE"));
    if (const Ref<Label> name = mini.w->Text("LABEL_NAME"))
        ZelkW5Skin::Style(name, NameSize, ZelkW5Skin::GoldHi, /*bold=*/true)->SetOverflow(Engine::Ui::Overflow::Ellipsis);
}

// The view is checked before the flag is touched, so a call without a view doesn't use up the one
// dressing.
void ZelkW5PrivateChat::KitDressRecord(Win& win)
{
    if (!win.rec || !ZelkW5Skin::On() || std::exchange(win.recKit, true))
        return;
    ZelkUiWindow& view = *win.rec;
    view.Rect().SetScale(KitScale);
    // BACK_DLG is the ground if the dialog has it; otherwise the first image found in the view is
    // painted.
    Paint(view.Image("BACK_DLG") ? view.Image("BACK_DLG") : view.Rect().Find<Image>(), "pencere", KitScale);
    view.Show("scorll", false);
    view.Show("PIC_EXIT", false);
    PaintClose(view.Button("BN_EXIT"));
    ZelkW5KitDress::Area(&view.Rect(), KitScale);
    if (win.recText)
        ZelkW5Skin::Style(win.recText, 12, Untinted)->SetWrap(true);
}

}
