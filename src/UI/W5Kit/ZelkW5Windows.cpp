/*
 * Hosts the windows that replace the legacy ones. Build() makes the scaled root and the tooltip,
 * then runs the registered window parts, which hand their windows over through Take(). Each window
 * gets a Ticker of its own, which runs its waiting skin steps and then its Tick() in LateUpdate.
 * The legacy interface stays alive beside them: its Items asks HitPanels() for the areas that are
 * covered, and once it is gone the host destroys itself and its windows.
 */
#include "UI/W5Kit/ZelkW5Windows.h"

#include "Base/Guard.h"
#include "Base/Log.h"
#include "Base/TypeName.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/W5Kit/ZelkW5BuildGuard.h"
#include "UI/W5Kit/ZelkW5GuideBalloon.h"
#include "UI/W5Kit/ZelkW5HudKit.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Scale.h"
#include "UI/W5Kit/ZelkW5Tooltip.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

namespace {

const UiPart windowsPart = OnInterface<ZelkW5Windows>([](ZelkGameUi& ui) {
    if (ui.Items && !ZelkW5Windows::Build(&ui))
        ZelkW5BuildGuard::GiveUp(typeid(ZelkW5Windows));
});

}

/// Calls one window, which may rest on its own.
class ZelkW5Windows::Ticker : public Engine::Component {
public:
    Ref<ZelkW5Windows> Host;
    size_t Index = 0;

    void LateUpdate() override
    {
        constexpr float silence = 5;
        // The index stays right because entries are only added to _windows. After Destroyed() the
        // entry is still there but empty, and the ticker does nothing.
        ZelkW5HostedWin* const window = Host && Index < Host->_windows.size() ? Host->_windows[Index].Itself.get() : nullptr;
        if (!window)
            return;
        try {
            // Comes before Tick(), so that in the frame in which the skin arrives the window is
            // dressed before it draws.
            window->_dressing.Look();
            window->Tick();
        } catch (...) {
            // One failing window doesn't stop the others, and it reports at most once in 5
            // seconds: after a report at 100, further errors are dropped until 105.
            if (Engine::Time::Unscaled() < _tellsAgainAt)
                return;
            _tellsAgainAt = Engine::Time::Unscaled() + silence;
            Base::Guard::Caught(Base::TypeNameOf(*window));
        }
    }

private:
    double _tellsAgainAt = 0;
};

ZelkW5HostedWin* ZelkW5Windows::FindWindow(const std::type_info& type) const
{
    // Compares the type_info objects and not their addresses, which may differ for one type. The
    // match is exact, and the static_cast in Find() relies on that.
    const auto found = std::ranges::find_if(_windows, [&](const Window& window) { return *window.Type == type; });
    return found == _windows.end() ? nullptr : found->Itself.get();
}

ZelkW5HostedWin* ZelkW5Windows::At(ZelkW5Windows::Place place) const
{
    const auto found = std::ranges::find(_windows, place, &Window::Place);
    return found == _windows.end() ? nullptr : found->Itself.get();
}

Ref<ZelkW5Windows> ZelkW5Windows::Build(const Ref<ZelkGameUi>& ui)
{
    // Checked before anything is created, so a theme without these pictures leaves no half-built
    // root behind.
    if (!ZelkW5Ui::Th().win || !ZelkW5Ui::Th().hud) {
        Base::Log::Warning("[W5-PENCERE] kit varlıkları yok → eski pencereler");
        return {};
    }
    const Ref<Box> scaled = ZelkW5Scale::Root("W5Pencereler", &ui->canvas->Box()), root = scaled->Parent();
    // An index only means something among siblings, so it is taken over only when Items lies
    // directly on the canvas.
    if (ui->Items->MyNode().Parent() == &ui->canvas->MyNode())
        root->MyNode().SetSiblingIndex(ui->Items->MyNode().SiblingIndex());
    const Ref<ZelkW5Windows> host = root->Add<ZelkW5Windows>();
    host->Ui = ui;
    host->Root = root;
    host->Scaled = scaled;
    host->Tip = ZelkW5Tooltip::Create(scaled);
    Instance = host;    // windows ask for it while they are built
    // Each part runs under its own guard and name. A part that returns no window is simply absent:
    // Take() ignores null, and At() then finds nothing.
    for (const UiPart* part : UiPart::On(UiPart::Ground::Windows))
        Base::Guard::Run(part->Row.Name, [&] { part->Row.Build(*ui); });
    RestyleItemTip(&ui->Items->MyNode());
    // Items may outlive the host, so the function tests its handle and then reports no panels.
    ui->Items->SkinHitPanels = [host] { return host ? host->HitPanels() : std::vector<Ref<Box>>(); };
    const auto built = [&](ZelkW5Windows::Place place) { return bool(host->At(place)); };
    Base::Log::Info("[W5-PENCERE] kuruldu (tema '{0}'): çanta {1}, karakter {2}, beceri {3}, görev {4}, harita {5}, dükkân {6}, "
                    "ticaret {7}, market {8}",
                    ZelkW5Ui::Th().Name, built(Place::Bag), built(Place::Character), built(Place::Skill), built(Place::Quest),
                    built(Place::Map), built(Place::Shop), built(Place::Trade), built(Place::Market));
    return host;
}

void ZelkW5Windows::Take(ZelkW5Windows::Place place, const std::type_info& type, std::unique_ptr<ZelkW5HostedWin> window)
{
    if (!window)
        return;
    // If the skin is already there, the steps that the window added while it was built run now,
    // before its first Tick().
    window->_dressing.Look();
    _windows.push_back({place, &type, std::move(window)});
    const Ref<Ticker> ticker = MyNode().Add<Ticker>();
    ticker->Host = this;
    // An index and not a pointer to the entry, as a later push_back may move the entries.
    ticker->Index = _windows.size() - 1;
}

void ZelkW5Windows::HideLegacy(const Ref<Node>& w)
{
    if (!w)
        return;
    const Ref<Group> group = w->Get<Group>();
    // The node itself stays active; only its sight and its input are taken away.
    group->SetAlpha(0);
    group->SetBlocksPointer(false);
    group->SetInteractable(false);
}

std::vector<Ref<Box>> ZelkW5Windows::HitPanels() const
{
    std::vector<Ref<Box>> panels;
    // Places that were not built, and windows whose HitRect() is unset, are left out, so the list
    // holds only real boxes.
    for (const auto place : {Place::Bag, Place::Character, Place::Inspect, Place::Market, Place::Carry})
        if (const Ref<Box> rect = At(place) ? At(place)->HitRect() : nullptr)
            panels.push_back(rect);
    for (const Ref<ZelkW5GuideBalloon>& balloon : {ZelkW5GuideBalloon::Current, ZelkW5GuideBalloon::Other})
        if (balloon && balloon->IsShown())
            panels.push_back(balloon->BoxRect());
    for (const Ref<Box>& layer : ZelkW5OverlayLayer::HitRects())
        panels.push_back(layer);
    return panels;
}

void ZelkW5Windows::RestyleItemTip(const Ref<Node>& legacyRoot)
{
    const Ref<Node> tip = legacyRoot->FindChild("EsyaIpucu");
    if (!tip)
        return;
    if (const Ref<Image> image = tip->Find<Image>()) {
        image->SetSprite(ZelkW5Ui::Th().hud ? ZelkW5Ui::Th().hud->tooltipBackground : nullptr);
        image->SetKind(Engine::Ui::ImageKind::Sliced);
        image->SetColor({});
    }
    for (const Ref<Label>& text : tip->All<Label>(true))
        ZelkW5Ui::Body(text, text->Style().Size, ZelkW5Ui::Th().txt);
}

void ZelkW5Windows::LateUpdate()
{
    // The windows read from the legacy interface, so they can't go on without it.
    if (!Ui || !Ui->Items)
        MyNode().Destroy();
}

void ZelkW5Windows::Destroyed()
{
    // The windows go one by one while their entries stay. One that looks for another as it goes
    // finds either a living window or null.
    for (auto& window : _windows)
        window.Itself.reset();
    ZelkW5Modal::ClearQueue();
    // Items may already have gone, as that is one of the ways to get here.
    if (Ui && Ui->Items)
        Ui->Items->SkinHitPanels = {};
}

}
