/*
 * Measures labels, pictures and boxes in screen pixels and turns what fails into names for a
 * report. The rectangle helpers carry the rest: a box or its ink is mapped to the screen,
 * intersected with Common, and compared with some slack. TextsIn brings the canvases up to date,
 * skips labels nobody can see, and gathers both the faults and the smallest letters in one pass.
 * Named then makes the tail of a report line out of such a list. Apart from that canvas update
 * nothing is changed, so the judges can be called in any order.
 */
#include "SelfTests/Judges.h"

#include "Base/Format.h"
#include "Base/Text.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/ShapeMask.h"
#include "Engine/Ui/Text/Label.h"
#include "SelfTests/Eyes.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5LeftPlace.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Theme.h"

#include <algorithm>

namespace Zelk::SelfTests::Judges {

using Base::Format;
using Engine::Node;
using Engine::Vec2;
using Engine::Ui::Canvas;

namespace {

constexpr float Invisible = 0.05f;    // of an alpha

// Maps two opposite corners and takes minimum and absolute difference, so the size stays positive
// even when the box is mirrored on the way to the screen.
Rect OnScreen(const Box& box, const Rect& area)
{
    const Ref<Engine::Camera> camera = box.CanvasCamera();
    const Vec2 a = box.ToScreen({area.X, area.Y}, camera), b = box.ToScreen({area.Right(), area.Top()}, camera);
    return {std::min(a.X, b.X), std::min(a.Y, b.Y), std::abs(b.X - a.X), std::abs(b.Y - a.Y)};
}

// A strip of one pixel or less counts as nothing. The negative sizes that Common gives for
// separate rectangles land here too.
bool IsEmpty(const Rect& rect) { return rect.Width <= 1 || rect.Height <= 1; }

/// Into what stands beside it, or above and below.
bool RunsOver(const Label& label)
{
    constexpr float rounding = 0.5f, accent = 4;    // that of a capital may stand out of a narrow strip
    const Engine::Ui::TextStyle& style = label.Style();
    // With any other overflow the label doesn't draw past its room in this sense; TextsIn asks
    // CutOff about those first.
    if (style.Overflow != Engine::Ui::Overflow::Show)
        return false;
    const Rect ink = label.Ink(), room = label.Box().Area();
    // The width matters only without wrapping, the height in both cases. In a room from 0 to 20,
    // ink up to 23 passes and ink up to 25 runs over.
    return (!style.Wrap && label.PreferredWidth() > room.Width + rounding) || ink.Top() > room.Top() + accent
           || ink.Y < room.Y - accent;
}

/// What a list shows through its mask may go on outside of the panel.
bool IsInList(const Node& node) { return node.FindAbove<Engine::Ui::ScrollView>() || node.FindAbove<Engine::Ui::RectMask>(); }

/// It has a colour, and no group, mask or edge of the screen hides all of it.
bool IsUnhidden(const Engine::Ui::Graphic& graphic)
{
    if (!graphic.Active() || graphic.Color().A < Invisible)
        return false;
    const Ref<Canvas> canvas = graphic.Canvas();
    // Begins with the part of the box that lies on the canvas. Without a canvas the rectangle is
    // empty, so the graphic ends up as hidden.
    Rect seen = canvas ? Common(ScreenRect(&graphic.Box()), canvas->Root()->PixelRect()) : Rect();
    for (Ref<Node> node = &graphic.MyNode(); node; node = node->Parent()) {
        if (const auto group = node->Find<Engine::Ui::Group>(); group && group->Alpha() < Invisible)
            return false;
        // Only masks above the graphic narrow it; one on its own node is left out, while a group
        // on its own node does count.
        const bool masks =
            node != &graphic.MyNode() && (node->Find<Engine::Ui::RectMask>() || node->Find<Engine::Ui::ShapeMask>());
        // An intersection never grows, so once nothing is left no mask further up can bring it
        // back, and one test after the loop is enough.
        if (masks)
            seen = Common(seen, ScreenRect(Box::Of(*node)));
    }
    return !IsEmpty(seen);
}

}

Rect ScreenRect(const Ref<Box>& box) { return box ? UI::ZelkW5LeftPlace::ScreenRect(box) : Rect(); }
Rect InkOnScreen(const Label& label) { return OnScreen(label.Box(), label.Ink()); }

// For x 0-10 and x 15-20 the left edge is 15 and the right edge 10, so the width is -5: a gap of
// 5.
Rect Common(const Rect& a, const Rect& b)
{
    const float x = std::max(a.X, b.X), y = std::max(a.Y, b.Y);
    return {x, y, std::min(a.Right(), b.Right()) - x, std::min(a.Top(), b.Top()) - y};
}

// Being apart along one axis is enough. With a slack of 2, boxes that share a strip 2 pixels wide
// still count as clear, however tall it is.
bool AreClear(const Rect& a, const Rect& b, float slack)
{
    const Rect common = Common(a, b);
    return common.Width <= slack || common.Height <= slack;
}

bool IsInside(const Rect& inner, const Rect& outer, float slack)
{
    return inner.X >= outer.X - slack && inner.Y >= outer.Y - slack && inner.Right() <= outer.Right() + slack
           && inner.Top() <= outer.Top() + slack;
}

bool IsOnScreen(const Ref<Box>& box, float slack)
{
    const Ref<Canvas> canvas = box ? box->Canvas() : nullptr;
    return canvas && IsInside(ScreenRect(box), canvas->Root()->PixelRect(), slack);
}

std::string Text(const Rect& rect) { return Format("x {0:0}-{1:0}, y {2:0}-{3:0}", rect.X, rect.Right(), rect.Y, rect.Top()); }

float Opacity(const Engine::Ui::Graphic& graphic)
{
    float opacity = graphic.RenderAlpha();
    for (Ref<Node> node = &graphic.MyNode(); node; node = node->Parent())
        if (const auto group = node->Find<Engine::Ui::Group>())
            opacity *= group->Alpha();
    return opacity;
}

std::string Shown(const Label& label)
{
    return std::string(Base::Trim(Base::Replace(Base::Replace(label.ShownText(), "\t", " "), "\n", " ")));
}

bool IsSeen(const Label& label) { return !Base::IsBlank(label.ShownText()) && IsUnhidden(label); }

size_t PicturesIn(const Node& node)
{
    const auto pictures = node.All<Engine::Ui::Image>();
    return size_t(
        std::ranges::count_if(pictures, [](const auto& picture) { return picture->ShownSprite() && IsUnhidden(*picture); }));
}

Texts TextsIn(const Box& panel)
{
    // Has to come before the first measurement, since all the rectangles below are read from the
    // laid out canvases.
    Canvas::UpdateAll();
    Texts texts;
    const Ref<Box> box = Box::Of(panel.MyNode());
    const Rect room = ScreenRect(box);
    for (const Ref<Label>& label : panel.MyNode().All<Label>()) {
        if (!IsSeen(*label) || label->Ink().Width <= 0)
            continue;
        const std::string text = Shown(*label), named = label->MyNode().Name + "«" + text + "»";
        // A label is named once at most, for the first fault in this order. One in a list skips
        // only the test against the panel; it can still be cut off or run over.
        if (!IsInList(label->MyNode()) && !IsInside(InkOnScreen(*label), room))
            texts.Faults.push_back(named);
        else if (label->CutOff())
            texts.Faults.push_back(named + "(kesik)");
        else if (RunsOver(*label))
            texts.Faults.push_back(named + "(alanından taşıyor)");
        // Font units times the scale of the canvas: 12 units at 1.5 pixels each are 18 pixels.
        // Labels with faults are measured as well.
        const float size = label->FontSizeInUse() * Eyes::PixelsPerUnit(label->Box());
        if (Base::Utf16Length(text) >= 2 && size > 0 && size < texts.Smallest) {
            texts.Smallest = size;
            texts.SmallestIs = label->MyNode().Name;
        }
    }
    return texts;
}

std::vector<std::string> ForeignFonts(const Node& panel)
{
    constexpr bool withHidden = true;
    const UI::ZelkW5Theme& look = UI::ZelkW5Theme::Current();
    const std::shared_ptr<Engine::Ui::Font> own[] = {look.body,
                                                     look.title,
                                                     UI::ZelkW5Skin::BodyFont(),
                                                     UI::ZelkW5Skin::BoldFont(),
                                                     UI::ZelkW5Skin::CaptionFont(),
                                                     UI::ZelkW5Skin::TitleFont()};
    std::vector<std::string> foreign;
    // Fonts are compared by pointer, so a second copy of the same font would be foreign.
    for (const Ref<Label>& label : panel.All<Label>(withHidden))
        if (std::ranges::find(own, label->Style().Font) == std::end(own))
            foreign.push_back(label->MyNode().Name + "«" + Shown(*label) + "»");
    return foreign;
}

bool LabelFits(const Ref<UI::ZelkW5Button>& button)
{
    if (!button || !button->label || !button->MyNode().Active())
        return true;
    // One unit of tolerance keeps rounding of the preferred width from failing a label that fits.
    return !button->label->CutOff() && button->label->PreferredWidth() <= button->label->Box().Width() + 1;
}

std::string Asked() { return UI::ZelkW5Modal::Current ? UI::ZelkW5Pieces::TextOf(UI::ZelkW5Modal::Current->text) : ""; }

std::string Named(const std::vector<std::string>& faults, size_t most)
{
    if (faults.empty())
        return {};
    const std::vector first(faults.begin(), faults.begin() + ptrdiff_t(std::min(most, faults.size())));
    // The number in brackets is the total, not the rest: 8 faults with a limit of 6 give six names
    // and "… (8)".
    return " — " + Base::Join(first, ", ") + (faults.size() > most ? Format(" … ({0})", faults.size()) : "");
}

std::string Named(std::string_view what, const std::vector<std::string>& faults)
{
    return faults.empty() ? "" : Format(" — {0}: {1}", what, Base::Join(faults, ", "));
}

}
