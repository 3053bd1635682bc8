/*
 * Sets up interface parts that live on a scaled root of their own. BuildNew makes the root, adds
 * the component to it, fills in Ui, Root and Scaled, and only then calls Build, which relies on
 * them. The other methods work on that finished part and register its callbacks under its own
 * pointer.
 */
#include "UI/W5Kit/ZelkW5Feature.h"

#include "Engine/Ui/Canvas.h"
#include "UI/Kit/ZelkWindowKinds.h"
#include "UI/W5Kit/ZelkW5KitDress.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Scale.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

void ZelkW5FeatureBase::BuildNew(const char* root, ZelkGameUi& ui, Ref<ZelkW5FeatureBase> (*make)(Node& root))
{
    const Ref<Box> scaled = ZelkW5Scale::Root(root, &ui.canvas->Box()), whole = scaled->Parent();
    ZelkW5Front::Raise(&whole->MyNode(), &ui);
    Ref<ZelkW5FeatureBase> feature;
    try {
        feature = make(whole->MyNode());
    } catch (...) {
        // Without a feature nobody holds the new root, so it has to go here.
        whole->MyNode().Destroy();
        throw;
    }
    feature->Ui = &ui;
    feature->Root = whole;
    feature->Scaled = scaled;
    feature->Build();
}

void ZelkW5FeatureBase::KeepDressed(float scale) { ZelkW5KitKeep::On(Scaled, scale); }
bool ZelkW5FeatureBase::KitDressed() const
{
    const Ref<ZelkW5KitKeep> keeper = Scaled ? Scaled->Find<ZelkW5KitKeep>() : nullptr;
    return keeper && keeper->Dressed();
}

void ZelkW5FeatureBase::StandAbove(const Ref<Node>& sibling)
{
    if (!sibling || sibling->Parent() != MyNode().Parent())
        return;
    const int at = sibling->SiblingIndex();
    // Leaving its old place shifts the siblings behind it. From 2 to above a sibling at 5, that
    // one slides to 4 and 5 is right; from 7 it stays at 5 and 6 is right.
    MyNode().SetSiblingIndex(MyNode().SiblingIndex() < at ? at : at + 1);
}

void ZelkW5FeatureBase::CloseOnEscape(std::function<bool()> isOpen, std::function<void()> close)
{
    ZelkW5Esc::Register(this, ZelkW5Esc::Window, std::move(isOpen), [close = std::move(close)] {
        close();
        return true;
    });
}

void ZelkW5FeatureBase::CountAsLeftWindow(const Ref<Node>& window, std::function<bool()> isOpen, std::function<void()> close)
{
    // Makes a second call replace the first entry.
    ZelkWindowKinds::UnregisterLeft(this);
    ZelkWindowKinds::RegisterLeft(
        this, [window](const Ref<Node>& node) { return node == window; }, std::move(isOpen), std::move(close));
}

}
