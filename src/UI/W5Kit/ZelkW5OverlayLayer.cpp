/*
 * Two kinds of order are kept here: overlay layers get a nested canvas with a sorting order, while
 * the roots below the game's canvas are ordered by their sibling index, a later one lying higher.
 * What opens comes in through ToTop or RaiseFeature, and RaiseFeature notes its root in
 * `withWindows`. The frame step hands new presses to SeePress, which reacts to noted roots only
 * and brings either the window or its whole root up. Raise does the moving and leaves the legacy
 * messages on top.
 */
#include "UI/W5Kit/ZelkW5OverlayLayer.h"

#include "Engine/Core/Input.h"
#include "Engine/Core/World.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/EventSystem.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Theme.h"
#include "UI/W5Kit/ZelkW5Tooltip.h"
#include "UI/W5Kit/ZelkW5UiPost.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/W5Kit/ZelkW5Windows.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

namespace {
// Raw pointers, added by Enable and erased by Disable, so a layer that is switched off drops out
// of HitRects.
std::vector<ZelkW5OverlayLayer*> shown;    // as they appeared
}

void ZelkW5OverlayLayer::Make(const Ref<Box>& r, int32_t extra, bool blocksWorld)
{
    // The flag is set after Add has returned, so Enable can't rely on it; HitRects reads it at the
    // time of the call.
    r->Add<ZelkW5OverlayLayer>()->_blocks = blocksWorld;
    const Ref<Canvas> canvas = r->Add<Canvas>();
    canvas->SetSortingOrder(ZelkW5Theme::Current().overlaySortingOrder + extra);
    canvas->SetCatchesPointer(blocksWorld);
    ZelkW5UiPost::Nested(canvas);
}

std::vector<Ref<Box>> ZelkW5OverlayLayer::HitRects()
{
    std::vector<Ref<Box>> rects;
    for (const ZelkW5OverlayLayer* layer : shown)
        if (layer->_blocks)
            rects.emplace_back(Box::Of(layer->MyNode()));
    return rects;
}

void ZelkW5OverlayLayer::Enable() { shown.push_back(this); }
void ZelkW5OverlayLayer::Disable() { std::erase(shown, this); }

// ---- which window lies on top

namespace {

std::vector<Ref<Node>> withWindows;    // roots of which something has opened

struct Above {
    Ref<Node> Root;
    std::function<Ref<Node>()> Below;
};
// RaiseFeature goes through these in the order of registration, so of two boxes above the same
// feature the later one ends up higher.
std::vector<Above> keptAbove;

/// The child of the game's canvas that this is part of.
Ref<Node> RootOf(const Ref<Node>& part, const ZelkGameUi& ui)
{
    Ref<Node> root = part;
    // Climbs until the parent is the canvas. A part outside the canvas, or the canvas itself, runs
    // out of parents and gives null. `ui.canvas` has to be set, which the callers check first.
    while (root && root->Parent() != &ui.canvas->MyNode())
        root = root->Parent();
    return root;
}

/// Some windows are built inside the HUD, which stays below all others.
bool IsHud(const Node& root, const ZelkGameUi& ui)
{
    const auto holds = [&](const Engine::Component* hud) { return hud && hud->MyNode().IsBelow(root); };
    return holds(HudPlaces::Instance.Get()) || holds(ui.MainHud.Get()) || holds(ui.Mobile.Get());
}

bool LiesBelowAnother(const ZelkW5Window& window)
{
    const Ref<Node> parent = window.MyNode().Parent();
    // Starts behind the window's own place: at index 2 of 5 children it looks at 3 and 4. Hidden
    // siblings and those without a window don't count.
    for (size_t i = size_t(window.MyNode().SiblingIndex()) + 1; parent && i < parent->ChildCount(); i++)
        if (parent->Child(i)->ActiveSelf() && parent->Child(i)->Find<ZelkW5Window>())
            return true;
    return false;
}

/// The window that is pressed there comes to the top, but stays below its own boxes and menus. A press beside it is none on it.
void SeePress(Vec2 screen)
{
    const Ref<ZelkGameUi> ui = ZelkGameUi::Bul();
    const Ref<Engine::Ui::EventSystem> events = Engine::Ui::EventSystem::Current();
    const Ref<Node> pressed = events ? events->TopHit(screen).Node : nullptr;
    // A root that RaiseFeature hasn't noted is ignored, and so is the HUD, which is never noted. A
    // curtain is left out as well, although it may belong to a noted root.
    if (!pressed || ZelkW5Pieces::IsCurtain(*pressed) || !ui || !ui->canvas
        || !std::ranges::count(withWindows, RootOf(pressed, *ui)))
        return;
    // Without a higher window among its siblings the window keeps its place there, and just the
    // root around it is raised.
    if (const Ref<ZelkW5Window> window = pressed->FindAbove<ZelkW5Window>(); window && LiesBelowAnother(*window))
        window->BringToFront();
    else
        ZelkW5Front::RaiseFeature(pressed);
}

/// Before the press itself is told, which may open a menu above the window.
const Engine::FrameStep orderStep("Ui events", "The pressed window to the front",
                                  {.After = "Clicks on windows", .Before = "Pointers and keys"}, [] {
                                      if (Engine::Input::MouseDown(0) || Engine::Input::MouseDown(1))
                                          SeePress(Engine::Input::Mouse());
                                      // A finger counts in the frame in which it goes down, so
                                      // holding or dragging it doesn't reorder anything again.
                                      for (const Engine::Touch& touch : Engine::Input::Touches())
                                          if (touch.Phase == Engine::TouchPhase::Began)
                                              SeePress(touch.Position);
                                  });

}

void ZelkW5Front::ToTop(const Ref<Node>& window)
{
    const Ref<Node> parent = window ? window->Parent() : nullptr;
    if (!parent)
        return;
    // Collected before anything moves, because changing the order during EachChild would disturb
    // the walk. The layers and the tooltip then go behind the window in the list again, and so
    // stay above it.
    std::vector<Ref<Node>> above;
    parent->EachChild([&](Node& sibling) {
        if (sibling.Find<ZelkW5OverlayLayer>() || sibling.Find<ZelkW5Tooltip>() || sibling.Name == ZelkW5Tooltip::BoxName)
            above.emplace_back(&sibling);
    });
    window->SetLastSibling();
    for (size_t i = above.size(); i-- > 0;)
        above[i]->SetLastSibling();
    RaiseFeature(window);
}

void ZelkW5Front::RaiseFeature(const Ref<Node>& part)
{
    const Ref<ZelkGameUi> ui = ZelkGameUi::Bul();
    const Ref<Node> root = ui && ui->canvas ? RootOf(part, *ui) : nullptr;
    if (!root || IsHud(*root, *ui))
        return;
    // Drops roots that are gone and the earlier entry of this one, so that a root is listed once,
    // the latest raised at the end.
    std::erase_if(withWindows, [&](const Ref<Node>& known) { return !known || known == root; });
    withWindows.push_back(root);
    Raise(root, ui);
    // Runs after the root itself was raised, so a kept box lands above it. `Below` is asked only
    // while the box's root still exists, and a null from it leaves the box where it is.
    for (const Above& kept : keptAbove)
        if (const Ref<Node> below = kept.Root ? kept.Below() : nullptr; below && below->IsBelow(*root))
            Raise(kept.Root, ui);
}

void ZelkW5Front::KeepAbove(const Ref<Node>& root, std::function<Ref<Node>()> below)
{
    std::erase_if(keptAbove, [](const Above& kept) { return !kept.Root; });
    keptAbove.push_back({root, std::move(below)});
}

void ZelkW5Front::Raise(const Ref<Node>& root, const Ref<ZelkGameUi>& ui)
{
    if (!root)
        return;
    const Ref<Node> messages = ui && ui->MsgBalls ? &ui->MsgBalls->MyNode() : nullptr;
    // Without messages beside it, the root simply becomes the last sibling.
    if (!messages || messages->Parent() != root->Parent()) {
        root->SetLastSibling();
        return;
    }
    const int at = messages->SiblingIndex();
    // Taking the root out from below the messages moves them down by one. With messages at 5, a
    // root at 2 goes to 4 and they stay at 5; a root at 7 goes to 5 and pushes them to 6. Both
    // ways it ends right below them.
    root->SetSiblingIndex(root->SiblingIndex() < at ? at - 1 : at);
}

void ZelkW5Front::RaiseOverWindows(const Ref<Node>& root, const Ref<ZelkGameUi>& ui)
{
    Raise(root, ui);
    // Raise alone may leave the root below the host's windows, so it is lifted past them where
    // needed, even if that puts it over the messages.
    if (const Ref<ZelkW5Windows> host = ZelkW5Windows::Instance)
        RaiseAbove(root, &host->Root->MyNode());
}

void ZelkW5Front::RaiseAbove(const Ref<Node>& root, const Ref<Node>& other)
{
    // Moves upwards only, and only among siblings. A root at 2 with the other at 5 goes to 5,
    // while the other slips to 4.
    if (root && other && root->Parent() == other->Parent() && root->SiblingIndex() < other->SiblingIndex())
        root->SetSiblingIndex(other->SiblingIndex());
}

}
