#include "UI/W5Kit/ZelkW5OverlayLayer.h"

#include "Engine/Ui/Canvas.h"
#include "UI/ZelkGameUi.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/W5Kit/ZelkW5Theme.h"
#include "UI/W5Kit/ZelkW5UiPost.h"
#include "UI/W5Kit/ZelkW5Windows.h"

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
