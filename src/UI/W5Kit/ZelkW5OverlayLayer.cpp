#include "UI/W5Kit/ZelkW5OverlayLayer.h"

#include "Engine/Core/Input.h"
#include "Engine/Core/StartHook.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/EventSystem.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/Hud/ZelkW5Hud.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/W5Kit/ZelkW5Theme.h"
#include "UI/W5Kit/ZelkW5Tooltip.h"
#include "UI/W5Kit/ZelkW5UiPost.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/W5Kit/ZelkW5Windows.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

namespace {
std::vector<ZelkW5OverlayLayer*> shown;    // as they appeared
}

void ZelkW5OverlayLayer::Make(const Ref<Box>& r, int32_t extra, bool blocksWorld)
{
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

/// The child of the game's canvas that this is part of.
Ref<Node> RootOf(const Ref<Node>& part, const ZelkGameUi& ui)
{
    Ref<Node> root = part;
    while (root && root->Parent() != &ui.canvas->MyNode())
        root = root->Parent();
    return root;
}

/// Some windows are built inside the HUD, which stays below all others.
bool IsHud(const Node& root, const ZelkGameUi& ui)
{
    const auto holds = [&](const Engine::Component* hud) { return hud && hud->MyNode().IsBelow(root); };
    return holds(ZelkW5Hud::Instance.Get()) || holds(ui.MainHud.Get()) || holds(ui.Mobile.Get());
}

/// A press on a window that lies half below another one.
class PressWatcher : public Engine::Component {
public:
    void Update() override
    {
        const Ref<Engine::Ui::EventSystem> events = Engine::Ui::EventSystem::Current();
        if (!events)
            return;
        for (const int button : {0, 1})
            if (Engine::Input::MouseDown(button))
                Look(events->Pointer(Engine::Ui::PointerEvent::Mouse - button));
        for (const Engine::Touch& touch : Engine::Input::Touches())
            if (touch.Phase == Engine::TouchPhase::Began)
                Look(events->Pointer(touch.Finger));
    }

private:
    static void Look(const Engine::Ui::PointerEvent* pointer)
    {
        const Ref<ZelkGameUi> ui = ZelkGameUi::Bul();
        const Ref<Node> pressed = pointer ? pointer->PressedOver.Node : nullptr;
        if (!pressed || !ui || !ui->canvas || !std::ranges::count(withWindows, RootOf(pressed, *ui)))
            return;
        if (const Ref<ZelkW5Window> window = pressed->FindAbove<ZelkW5Window>())
            window->BringToFront();
        else
            ZelkW5Front::RaiseFeature(pressed);
    }
};

const Engine::StartHook boot("ZelkW5Front", Engine::Wave::AfterFirstScene, [] {
    const Ref<Node> node = Node::Create("W5Front");
    node->Hidden = true;
    node->SurviveSceneLoads();
    node->Add<PressWatcher>();
});

}

void ZelkW5Front::ToTop(const Ref<Node>& window)
{
    const Ref<Node> parent = window ? window->Parent() : nullptr;
    if (!parent)
        return;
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
    std::erase_if(withWindows, [&](const Ref<Node>& known) { return !known || known == root; });
    withWindows.push_back(root);
    Raise(root, ui);
}

void ZelkW5Front::Raise(const Ref<Node>& root, const Ref<ZelkGameUi>& ui)
{
    if (!root)
        return;
    const Ref<Node> messages = ui && ui->MsgBalls ? &ui->MsgBalls->MyNode() : nullptr;
    if (!messages || messages->Parent() != root->Parent()) {
        root->SetLastSibling();
        return;
    }
    const int at = messages->SiblingIndex();
    root->SetSiblingIndex(root->SiblingIndex() < at ? at - 1 : at);
}

void ZelkW5Front::RaiseOverWindows(const Ref<Node>& root, const Ref<ZelkGameUi>& ui)
{
    Raise(root, ui);
    if (const Ref<ZelkW5Windows> host = ZelkW5Windows::Instance)
        RaiseAbove(root, &host->Root->MyNode());
}

void ZelkW5Front::RaiseAbove(const Ref<Node>& root, const Ref<Node>& other)
{
    if (root && other && root->Parent() == other->Parent() && root->SiblingIndex() < other->SiblingIndex())
        root->SetSiblingIndex(other->SiblingIndex());
}

}
