/*
 * Finds boxes by path or by text, reads the labels below a node, and turns boxes into positions
 * and sizes in the picture. Both searches skip inactive nodes and give an unset Ref when nothing
 * fits. IsUncovered builds on MiddleOf and puts that point through the event system's hit test.
 */
#include "SelfTests/Eyes.h"

#include "Base/Text.h"
#include "Engine/Core/Scene.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/W5Kit/ZelkW5LeftPlace.h"

#include <span>

namespace Zelk::SelfTests::Eyes {

using Engine::Node;
using Engine::Ref;
using Engine::Ui::Box;
using Engine::Ui::Canvas;
using Engine::Ui::Label;

namespace {

// Depth first. A child that fits uses up the first name, so for "W5Canta/Kapat" only "Kapat" is
// still sought below a "W5Canta"; other children pass all names on. names must not be empty.
Ref<Node> FindShown(const Node& below, std::span<const std::string_view> names)
{
    for (const auto& child : below.Children()) {
        if (!child->Active())
            continue;
        const bool fits = child->Name == names.front();
        if (fits && names.size() == 1)
            return child.get();
        if (const auto found = FindShown(*child, names.subspan(fits ? 1 : 0)))
            return found;
    }
    return {};
}

}

Ref<Box> Find(std::string_view path)
{
    const std::vector<std::string_view> names = Base::Split(path, '/');
    for (const Ref<Canvas>& canvas : Engine::FindAll<Canvas>())
        if (const Ref<Node> node = FindShown(canvas->MyNode(), names))
            return Box::Of(*node);
    return {};
}

Ref<Box> FindText(std::string_view text)
{
    // The first canvas with a match decides; within it the search runs on to the last label.
    for (const Canvas* const canvas : Canvas::Drawn()) {
        Ref<Box> found;
        for (const Ref<Label>& label : canvas->MyNode().All<Label>())
            if (label->Active() && label->ShownText() == text)
                found = &label->Box();    // later ones lie above it
        if (found)
            return found;
    }
    return {};
}

std::string Read(const Node& node)
{
    std::string text;
    for (const Ref<Label>& label : node.All<Label>())
        if (const std::string shown = label->ShownText(); label->Active() && !shown.empty())
            text += (text.empty() ? "" : "\n") + shown;
    return text;
}

Engine::Vec2 MiddleOf(const Box& box) { return box.ToScreen(box.Area().Center(), box.CanvasCamera()); }

float PixelsPerUnit(const Box& box)
{
    // A box 40 units high that covers 60 pixels gives 1.5.
    return box.Height() > 0 ? UI::ZelkW5LeftPlace::ScreenRect(Box::Of(box.MyNode())).Height / box.Height() : 0;
}

bool IsUncovered(const Engine::Component& control)
{
    const Box* const box = Box::Of(control.MyNode());
    const auto events = Engine::Ui::EventSystem::Current();
    // Without a box or an event system there is no hit, which counts as covered.
    const Ref<Node> hit = box && events ? events->TopHit(MiddleOf(*box)).Node : nullptr;
    return hit && hit->IsBelow(control.MyNode());
}

}
