/*
 * Gives old windows a new look by hiding their pictures, laying a plate behind them and moving
 * their controls to fixed places. OfflineExp, OfflineMsg and Info each do this for one window,
 * with Plate, Off and CloseButton as shared steps; FitOfflineMsg then sizes the message box to its
 * text. Kit and W5View find the added parts again by node name, so the prefixes, W5Plaka and
 * W5Kenar have to match wherever they appear. Drawn restyles windows handed over with their title
 * and panels, and leaves most of that to a callback given to WhenDressed.
 */
#include "UI/W5Kit/ZelkW5OldBoxes.h"

#include "Base/Text.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Hud/HudLook.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5KitDress.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Theme.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5WhenDressed.h"

#include <cmath>

namespace Zelk::UI::ZelkW5OldBoxes {

namespace {

constexpr float TextSize = 15, ButtonW = 96, ButtonH = 28, Gap = 10, MsgTextW = 332;
constexpr std::string_view CaptionPrefix = "W5_Baslik", FramePrefix = "W5Kutu_";

void FixSize(const Ref<Label>& text)
{
    if (!text)
        return;
    text->StopAutoSize();
    text->SetFontSize(TextSize);
}

/// One that `ZelkUiKit::Button` has made. Its text stays its window's.
void DressButton(const Ref<Button>& button)
{
    using ZelkW5Skin::S;
    // Without a child of this name the button is not of the expected make and stays untouched.
    const Ref<Node> rim = button->MyNode().FindChild("Sus");
    if (!rim)
        return;
    button->MyNode().EachChild([](Node& child) {
        if (child.Name == "Sus")
            child.SetActive(false);
    });
    const Ref<Label> text = button->MyNode().FindBelow<Label>(true);
    // A label of just X marks a close button: it gets its own picture set with the proportions
    // kept, and the letter is switched off. Others keep their text in a new colour.
    const bool closes = text && text->Text() == "X";
    const std::string look = closes ? "kapat" : "dugme_ikincil";
    const Ref<Image> image = ZelkW5Skin::Img(UI::Box::Of(button->MyNode()), look + "_n");
    image->PointerTarget = true;
    image->SetKeepsAspect(closes);
    button->SetTarget(image);
    button->SetPictures({.Highlighted = S(look + "_h"), .Pressed = S(look + "_p"), .Disabled = S(look + "_d")});
    if (closes)
        text->SetEnabled(false);
    else if (text)
        text->SetColor(ZelkW5Skin::GoldHi);
}

}

const ZelkW5Theme& Th() { return ZelkW5Theme::Current(); }
std::string W(std::string_view key) { return ZelkUiText::T(key); }
Markup Tx(uint32_t id) { return Game::ZelkTexts::Format(ZelkNoticeOut::T(id)); }

Ref<UI::Box> Plate(const Ref<ZelkUiWindow>& box, float w, float h)
{
    box->Rect().SetSizeDelta({w, h});
    const Ref<UI::Box> plate = ZelkW5Ui::Stretch("W5Plaka", &box->Rect());
    // First among the siblings means drawn first, so the plate lies behind the window's own
    // controls.
    plate->MyNode().SetFirstSibling();
    ZelkW5Ui::Panel(plate, /*shadow*/ true, /*opaque*/ true);
    const Ref<Image> ground = ZelkW5Ui::Img(ZelkW5Ui::Stretch("W5Taban", plate, 2, 2, 2, 2), Th().inkSolid);
    ground->MyNode().SetSiblingIndex(1);
    ground->PointerTarget = false;
    // The plate's own picture takes the pointer, not the ground laid over it.
    plate->Get<Image>()->PointerTarget = true;
    Frame(plate);
    return plate;
}

void Frame(const Ref<UI::Box>& rect)
{
    // All four edges share one name, so Kit can hide them in a single pass.
    ZelkW5Ui::Edges(rect, Th().gold.WithAlpha(0.7f), 1, {"W5Kenar", "W5Kenar", "W5Kenar", "W5Kenar"});
}

void Off(const Ref<ZelkUiWindow>& box, std::initializer_list<std::string_view> pictures)
{
    for (const std::string_view name : pictures)
        if (const Ref<Image> picture = box->Image(name)) {
            picture->SetEnabled(false);
            picture->PointerTarget = false;
        }
}

Ref<Label> Caption(const Ref<UI::Box>& parent, std::string_view name, std::string_view text, float x, float y, float w)
{
    return ZelkW5Pieces::Caption(parent, name, {x, y, w, 20}, text,
                                 {.size = TextSize, .color = Th().gold, .align = Align::Center});
}

// The frame takes the given place and the child goes inside it, 5 in at the sides and 2 at top and
// bottom. Within this namespace Box means this function, so the type is written UI::Box.
void Box(const Ref<ZelkUiWindow>& box, std::string_view child, float x, float y, float w, float h)
{
    const Ref<UI::Box> framed = box->Get(child);
    if (!framed)
        return;
    const Ref<UI::Box> frame = ZelkW5Ui::TL(std::string(FramePrefix).append(child), &box->Rect(), x, y, w, h);
    // Taking the child's index pushes the child one up, so the frame is drawn just before it and
    // stays behind.
    frame->MyNode().SetSiblingIndex(framed->MyNode().SiblingIndex());
    ZelkW5Ui::Img(frame, Th().line);
    ZelkW5Ui::Img(ZelkW5Ui::Stretch("Ic", frame, 1, 1, 1, 1), Th().ink);
    ZelkW5Ui::PlaceTL(framed, x + 5, y + 2, w - 10, h - 4);
}

Ref<ZelkW5Button> CloseButton(const Ref<ZelkUiWindow>& box, std::string_view button, float boxW, float, float y)
{
    // The window's height goes unused: y comes from the caller, and only x is worked out, as (308
    // - 96) / 2 = 106 in a window 308 wide.
    const Ref<Button> legacy = box->Button(button);
    if (!legacy)
        return {};
    const Ref<ZelkW5Button> styled =
        ZelkW5Button::Style(legacy, ZelkW5Ui::Up(Tx(CloseWord).Shown()), ZelkW5Button::Kind::Ghost, ButtonW, ButtonH);
    ZelkW5Ui::PlaceTL(styled->Rect(), (boxW - ButtonW) / 2, y, ButtonW, ButtonH);
    return styled;
}

void OfflineExp(const Ref<ZelkUiWindow>& box)
{
    if (!box)
        return;
    constexpr Vec2 size{308, 430};
    constexpr struct {
        const char *Control, *CaptionKey;
        float Height;
    } values[] = {{"CurExp", "W5.ESKI.OFF_CUR", 26},
                  {"ExpMax", "W5.ESKI.OFF_MAX", 26},
                  {"AddTex", "W5.ESKI.OFF_GAIN", 80},
                  {"GetTex", "W5.ESKI.OFF_SPEND", 54}};
    Off(box, {"back"});
    ZelkW5Ui::Header(Plate(box, size.X, size.Y), Tx(TitleOffline).Shown(), Th().windowHeaderH);
    // Each row takes 22 for the caption, then its box and a gap of 10, and the four add up to 314.
    // With the first gap they end 324 below the header, so the button at 388 stays clear for a
    // header of up to 64.
    float y = Th().windowHeaderH + Gap;
    int number = 1;
    for (const auto& value : values) {
        Caption(&box->Rect(), Base::Format("{0}{1}", CaptionPrefix, number++), W(value.CaptionKey), 16, y, OffColW);
        Box(box, value.Control, 16, y + 22, OffColW, value.Height);
        FixSize(box->Text(value.Control));
        y += 22 + value.Height + Gap;
    }
    CloseButton(box, "btn_close", size.X, size.Y, 388);
}

void OfflineMsg(const Ref<ZelkUiWindow>& box)
{
    if (!box)
        return;
    constexpr float height = 300;
    const float header = Th().windowHeaderH;
    Off(box, {"back", "title"});
    ZelkW5Ui::Header(Plate(box, MsgW, height), W("W5.ESKI.MSG_TITLE"), header);
    // The label ends at 252 whatever the header's height, 6 above the button at 258.
    ZelkW5Ui::PlaceTL(box->Get("label"), 14, header + Gap, MsgTextW, height - header - 3 * Gap - ButtonH);
    FixSize(box->Text("label"));
    CloseButton(box, "btn_close", MsgW, height, 258);
}

// Belongs after OfflineMsg, which sets the letter size that the text is measured with. With a
// header of 40 and a text 80.3 high the label starts at 50 and gets 83, the button stands at 143
// and the window becomes 185 high. The plate is stretched over the window and follows by itself.
void FitOfflineMsg(const Ref<ZelkUiWindow>& box)
{
    const Ref<Label> label = box ? box->Text("label") : nullptr;
    if (!label)
        return;
    const float top = Th().windowHeaderH + Gap, text = std::ceil(label->PreferredHeight(MsgTextW)) + 2;
    const float buttonY = top + text + Gap;
    box->Rect().SetSizeDelta({MsgW, buttonY + ButtonH + Gap + 4});
    ZelkW5Ui::PlaceTL(box->Get("label"), 14, top, MsgTextW, text);
    ZelkW5Ui::PlaceTL(box->Get("btn_close"), (MsgW - ButtonW) / 2, buttonY, ButtonW, ButtonH);
}

void Info(const Ref<ZelkUiWindow>& box)
{
    if (!box)
        return;
    constexpr Vec2 size{330, 190};
    Off(box, {"back", "GuanBi"});
    Plate(box, size.X, size.Y);
    ZelkW5Ui::PlaceTL(box->Get("text"), 16, 20, 298, 118);
    FixSize(box->Text("text"));
    // CloseButton has centred it; here it goes to the right, at 330 - 96 - 10 = 224.
    if (const Ref<ZelkW5Button> close = CloseButton(box, "close", size.X, size.Y, 148))
        ZelkW5Ui::PlaceTL(close->Rect(), size.X - ButtonW - Gap, 148, ButtonW, ButtonH);
}

void Kit(const Ref<ZelkUiWindow>& box)
{
    if (!box || !ZelkW5Skin::On())
        return;
    if (const Ref<Node> plate = box->MyNode().FindChild("W5Plaka"))
        plate->EachChild([](Node& part) {
            if (part.Name == "W5Kenar")
                part.SetActive(false);
        });
    box->MyNode().EachChild([](Node& child) {
        // Only frames that still have no picture are dressed, and the prefix keeps other children
        // out.
        if (const Ref<Image> frame = child.Find<Image>(); frame && !frame->Sprite() && child.Name.starts_with(FramePrefix))
            ZelkW5KitDress::Plate(frame);
        else if (const Ref<Label> caption = child.Find<Label>(); caption && child.Name.starts_with(CaptionPrefix))
            caption->SetColor(ZelkW5Skin::Gold);
    });
}

void Drawn(Engine::Component& window, const Ref<Label>& title, std::vector<Ref<UI::Box>> panels)
{
    if (HudLook::Legacy())
        return;
    // Positions run downwards as negative numbers: a title 24 high at -12 gives 4 + 24 + 12 = 40.
    const float header = 4 + title->Box().Height() - title->Box().Position().Y;
    // The list must hold at least one panel, as at(0) throws otherwise. This has to come before
    // the list is moved into the callback below.
    const Ref<UI::Box> strip = ZelkW5Ui::TopStrip("Baslik", panels.at(0), 0, 0, 0, header);
    ZelkW5Ui::Img(strip, Color{0, 0, 0, 0});    // until there is a skin
    strip->MyNode().SetFirstSibling();
    WhenDressed(window, [root = Ref<UI::Box>(UI::Box::Of(window.MyNode())), title, panels = std::move(panels)] {
        for (const Ref<UI::Box>& panel : panels) {
            if (const Ref<Node> frame = panel->MyNode().FindChild("Cerceve"))
                frame->SetActive(false);
            ZelkW5KitDress::Floating(panel);
        }
        for (const Ref<Button>& button : root->MyNode().All<Button>(true))
            DressButton(button);
        ZelkW5KitDress::Area(root, 1);
        ZelkW5Skin::TitleStyle(title, 18, ZelkW5Skin::GoldHi, 2);
    });
}

// Sums the window up in one line: the header's title, the captions, the buttons with their sizes,
// and how many of three old pictures are still enabled and have a sprite. Bars part the groups,
// commas the entries within them.
std::string W5View(const Ref<ZelkUiWindow>& box)
{
    if (!box)
        return {};
    const auto textOf = [](const Ref<Label>& label) { return label ? label->Text() : std::string(); };
    const Ref<Node> title = box->MyNode().FindChild("W5Plaka/Baslik/Yazi");
    std::vector<std::string> captions, buttons;
    for (const auto& child : box->MyNode().Children())
        if (child->Name.starts_with(CaptionPrefix))
            captions.push_back(textOf(child->Find<Label>()));
    for (const Ref<ZelkW5Button>& button : box->MyNode().All<ZelkW5Button>(true))
        buttons.push_back(
            Base::Format("{0}({1:0}x{2:0})", textOf(button->label), button->Rect()->Width(), button->Rect()->Height()));
    int pictures = 0;
    for (const char* name : {"back", "title", "GuanBi"})
        if (const Ref<Image> picture = box->Image(name))
            pictures += picture->Enabled() && picture->Sprite();
    return Base::Format("{0}|{1}|{2}|resim {3}", textOf(title ? title->Find<Label>() : nullptr), Base::Join(captions, ","),
                        Base::Join(buttons, ","), pictures);
}

// Gives the room between the end of the text and the button, or -1 when a part is missing; a text
// that reaches past the button's top also gives a negative number. After FitOfflineMsg it is at
// least 12, from the 2 added to the text and the gap of 10.
float OfflineMsgGap(const Ref<ZelkUiWindow>& box)
{
    if (!box || !box->Text("label") || !box->Get("btn_close"))
        return -1;
    const Ref<UI::Box> label = box->Get("label");
    return -box->Get("btn_close")->Position().Y - (box->Text("label")->PreferredHeight(label->Width()) - label->Position().Y);
}

}
