/*
 * Turns the loaded emoticon window into the working panel, and later gives it the look of the kit.
 * Build measures the icon area, lays out the pages, equips the two page controls, makes the marks
 * for the pointer and ends by showing the first page. DressKit works on what Build has made,
 * finding several parts again by their node names, and does its work once. Both share the window,
 * the selection frame and the tip with the code that shows pages and handles the pointer.
 */
#include "UI/Hud/ZelkW5ChatGfxPanel.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "UI/Hud/HudParts.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5KitDress.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Skin.h"

namespace Zelk::UI {

using namespace HudParts;

namespace {

// Leaves only graphics on the control's own box enabled, so that pictures on its child nodes do
// not show through the new dress. It must run before children such as the arrow are added, or
// these would be switched off too.
void KeepOwnGraphicOnly(const Box& control)
{
    for (const Ref<Graphic>& graphic : control.MyNode().All<Graphic>(true))
        graphic->SetEnabled(&graphic->Box() == &control);
}

// Unset if the window has no label of that name, so callers that use the result have to check it.
Ref<Label> SmallText(ZelkUiWindow& window, const char* name, const Color& color)
{
    const Ref<Label> label = window.Text(name);
    if (label)
        ZelkW5Ui::Body(label, 11, color)->SetAlign(Align::Midline);
    return label;
}

}

void ZelkW5ChatGfxPanel::Build()
{
    // Stands in when the layout has no range label or the label has no size.
    constexpr Engine::Rect usualArea{5, 33, 264, 152};
    constexpr uint32_t previousText = 15299, nextText = 15300;
    const Ref<Box> window = Rect(), range = _window->Get("LabelGfxRange");
    ZelkW5OverlayLayer::Make(window);    // clicks on it are none on the world

    if (const Ref<Label> text = _window->Text("LabelGfxRange"))
        text->SetText("");
    const Engine::Rect area = range ? RectIn(*range, *window) : Engine::Rect();
    // The range is measured with y upwards, while LayOut wants the upper edge counted downwards:
    // an upper edge at -33 becomes 33.
    _pages = LayOut(ZelkChatGfx::Rows(),
                    area.Width > 0 && area.Height > 0 ? Engine::Rect{area.X, -area.Top(), area.Width, area.Height} : usualArea);

    if (const Ref<Box> ground = _window->Get("PIC_BK")) {
        constexpr bool shadow = false, opaque = true;
        Catch(ZelkW5Ui::Panel(ground, shadow, opaque));
    }
    if (const Ref<Image> own = window->Find<Image>())
        own->SetColor(Unseen);
    BuildPageControl("LabelPageLast", previousText, "BN_PageUp", -90, [this] { PrevPage(); });
    BuildPageControl("LabelPageNext", nextText, "BN_PageDown", 90, [this] { NextPage(); });
    SmallText(*_window, "LabelPage", Th().txt2);
    // The marks come before the first page, because ShowPage ends in Hover, which uses the tip
    // without checking that it exists.
    BuildMarks();
    ShowPage(0);
}

void ZelkW5ChatGfxPanel::BuildPageControl(const char* caption, uint32_t text, const char* arrow, float degrees,
                                          std::function<void()> turn)
{
    // Caption and arrow are both optional and get the same function, so either one turns the page.
    if (const Ref<Label> label = SmallText(*_window, caption, Th().txt)) {
        label->SetText(ZelkNoticeOut::T(text));
        label->SetAutoSize(8, 11);
        label->PointerTarget = true;
        const Ref<Button> button = label->MyNode().Get<Button>();
        button->SetTransition(Selectable::Transition::None);
        button->Clicked.Add(turn);
    }
    if (const Ref<Box> box = _window->Get(arrow)) {
        KeepOwnGraphicOnly(*box);
        // Without the kit's picture the box is drawn in the line colour instead.
        Img(box, Kit().buttonTiny, Kit().buttonTiny ? Color() : Th().line);
        MakeClickable(box, turn)->SetPictures({.Highlighted = Kit().buttonTinyHover, .Pressed = Kit().buttonTinyPress});
        // One arrow picture serves both directions: -90 degrees for the previous page, 90 for the
        // next. DressKit looks this child up by its name.
        Img(Pinned("W5Ok", box, Middle, {}, {8, 6}), Kit().trackerArrow, Th().goldHi)->Box().Turn(degrees);
    }
}

/// What shows at the emoticon under the pointer.
void ZelkW5ChatGfxPanel::BuildMarks()
{
    if ((_selection = _window->Get("PIC_SEL"))) {
        KeepOwnGraphicOnly(*_selection);
        Img(_selection, Th().win && Th().win->slotHover ? Th().win->slotHover : Kit().slotHover);
    }
    _tip = TL("W5IfadeIpucu", Rect(), 0, 0, 40, 18);
    Img(_tip, Th().line);
    // The inset of 1 leaves a rim of the tip's own line colour visible around the ground.
    Img(Inset("Zemin", _tip, 1), Th().ink.WithAlpha(1));
    // The side insets of 6 and 2 add up to the 8 that ShowTip adds to the width of the text;
    // change them together.
    _tipText = Caption(Stretch("Yazi", _tip, 6, 0, 2, 0), "", {.size = 12, .color = Th().txt});
}

void ZelkW5ChatGfxPanel::DressKit()
{
    using ZelkW5Skin::S;
    // Called when the panel is made, at each opening and on each update, so a skin that comes on
    // later is still taken up. The flag keeps the work to one time.
    if (KitDressed || !ZelkW5Skin::On())
        return;
    constexpr float borderPixels = 2 * KitScale;
    KitDressed = true;
    // Scales the whole node, children included: a panel 264 wide appears 356.4 wide. ShowFor reads
    // this scale to correct the position.
    Rect()->MyNode().SetScale(KitScale);
    if (const Ref<Box> ground = _window->Get("PIC_BK")) {
        ZelkW5KitDress::Floating(ground);
        ground->Find<Image>()->SetPixelsPerUnit(KitScale);
    }
    for (const char* name : {"BN_PageUp", "BN_PageDown"})
        if (const Ref<Box> box = _window->Get(name)) {
            Img(box, S("dugme_ikincil_n"), {}, borderPixels)->PointerTarget = true;
            box->Find<Button>()->SetPictures(
                {S("dugme_ikincil_h"), S("dugme_ikincil_p"), S("dugme_ikincil_n"), S("dugme_ikincil_d")});
            // The name has to match the one given in BuildPageControl, as the result is used
            // unchecked; the same holds for "Zemin" from BuildMarks below.
            box->MyNode().FindChild("W5Ok")->Find<Image>()->SetColor(ZelkW5Skin::GoldHi);
        }
    if (_selection)
        Img(_selection, S("yuva_ustunde"), {}, borderPixels);
    Img(_tip, S("ipucu"), {}, borderPixels);
    _tip->MyNode().FindChild("Zemin")->Find<Image>()->SetColor(Color::Of(14, 12, 10, 240));
    ZelkW5KitDress::Area(Rect(), KitScale);
    for (const auto& [name, color] : {std::pair{"LabelPageLast", ZelkW5Skin::GoldHi},
                                      {"LabelPageNext", ZelkW5Skin::GoldHi},
                                      {"LabelPage", ZelkW5Skin::TextDim}})
        if (const Ref<Label> label = _window->Text(name))
            label->SetColor(color);
}

}
