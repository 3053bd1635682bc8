/*
 * Decides whether a point on the screen belongs to the interface, and clicks the control there on
 * request. Panels is the common source: it walks the hit areas of the windows in a fixed order,
 * and IsOverUi, OpenPanels and DispatchTap each pass it a visitor. Features and hosted windows are
 * found through the event system's hits as well. A frame step notes early in the frame where a
 * window was clicked, and IsOverUi trusts that note for the rest of the frame, even if the window
 * has closed since.
 */
#include "UI/ZelkGameUi.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/Scratch.h"
#include "Engine/Core/Time.h"
#include "Engine/Core/World.h"
#include "Engine/Render/Camera.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Graphic.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/Selectable.h"
#include "UI/Activity/ZelkActivityUi.h"
#include "UI/Activity/ZelkAssistantUi.h"
#include "UI/Activity/ZelkAutoKillUi.h"
#include "UI/Activity/ZelkDungeonUi.h"
#include "UI/Activity/ZelkKeJuUi.h"
#include "UI/Character/ZelkAttribUi.h"
#include "UI/Character/ZelkSkillUi.h"
#include "UI/Character/ZelkStarChartUi.h"
#include "UI/Character/ZelkTitleUi.h"
#include "UI/Character/ZelkW5StarChartUi.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Chat/ZelkW5PrivateChat.h"
#include "UI/Contest/ZelkContestUi.h"
#include "UI/Contest/ZelkRankUi.h"
#include "UI/Contest/ZelkReputeUi.h"
#include "UI/Forge/ZelkCurseUi.h"
#include "UI/Forge/ZelkGemComposeUi.h"
#include "UI/Forge/ZelkJiLianUi.h"
#include "UI/Forge/ZelkPharmacyUi.h"
#include "UI/Forge/ZelkW5AuguryUi.h"
#include "UI/Forge/ZelkZtlUi.h"
#include "UI/Hud/ZelkCombatUi.h"
#include "UI/Hud/ZelkK7Ui.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Kit/ZelkLinkHover.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Kit/ZelkScreenToggles.h"
#include "UI/Map/ZelkW5FindPathUi.h"
#include "UI/Map/ZelkW5VillageUi.h"
#include "UI/Map/ZelkWorldMapUi.h"
#include "UI/Quests/ZelkDialogWindow.h"
#include "UI/Quests/ZelkQuestUi.h"
#include "UI/Quests/ZelkW5SvGuides.h"
#include "UI/Season/ZelkW5J71dUi.h"
#include "UI/Settings/ZelkSettingsUi.h"
#include "UI/Settings/ZelkSystemMenuUi.h"
#include "UI/Social/ZelkFriendUi.h"
#include "UI/Social/ZelkGuildUi.h"
#include "UI/Social/ZelkKindredUi.h"
#include "UI/Social/ZelkMailUi.h"
#include "UI/Social/ZelkPlayerMenuUi.h"
#include "UI/Social/ZelkTeamUi.h"
#include "UI/Social/ZelkW5PlayerMenuUi.h"
#include "UI/Social/ZelkW5TeamUi.h"
#include "UI/Trade/ZelkDepotPasswordUi.h"
#include "UI/Trade/ZelkDepotUi.h"
#include "UI/Trade/ZelkMallUi.h"
#include "UI/Trade/ZelkShopUi.h"
#include "UI/Trade/ZelkStallSellUi.h"
#include "UI/Trade/ZelkStallUi.h"
#include "UI/Trade/ZelkTradeUi.h"
#include "UI/Trade/ZelkW5StallUi.h"
#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/W5Kit/ZelkW5Windows.h"

// Which parts of the screen belong to windows.
namespace Zelk::UI {

namespace {

/// Visits the panels of windows, one window after the other, until the visitor has had enough.
class Walk {
public:
    explicit Walk(const std::function<bool(const Ref<Box>&)>& visit) : _visit(visit) {}

    void operator()(const Ref<Box>& panel)    // each only once
    {
        // A panel can be reached by more than one way, by name and through its part, for example.
        // The first visit counts, so it also fixes the panel's place in the order.
        if (!_goesOn || !panel || std::find(_seen.begin(), _seen.end(), panel) != _seen.end())
            return;
        _seen.push_back(panel);
        _goesOn = _visit(panel);
    }
    void Each(const std::vector<Ref<Box>>& panels)
    {
        for (const Ref<Box>& panel : panels)
            (*this)(panel);
    }

    // The fold runs from left to right, so the order of the arguments is the order of the visits.
    template <typename... Windows>
    void Of(const Ref<Windows>&... windows)
    {
        (OfOne(windows), ...);
    }

private:
    template <typename Window>
    void OfOne(const Ref<Window>& window)
    {
        // Windows that were not built are passed over, and once the visitor has stopped no further
        // window is asked for its panels.
        if (_goesOn && window)
            Each(window->HitPanels());
    }

    // Only a reference: the visitor must live as long as the walk, as it does in Panels.
    const std::function<bool(const Ref<Box>&)>& _visit;
    Engine::Scratch<Ref<Box>> _seen;
    bool _goesOn = true;
};

/// Where the pointer was used over a window in this frame. A press and its release may fall into one long frame: the click closes
/// its window then before the world is asked, and would reach whoever stands behind it as well.
struct {
    Ref<ZelkGameUi> Ui;
    int64_t Frame = -1;
    Vec2 At;
} clicked;

void SeePointer()
{
    // Presses and releases of the first three mouse buttons both count, since either may be what
    // closes a window.
    bool isUsed = false;
    for (int button = 0; button < 3; button++)
        isUsed |= Engine::Input::MouseDown(button) || Engine::Input::MouseUp(button);
    const Ref<ZelkGameUi> ui = isUsed ? ZelkGameUi::Bul() : nullptr;
    // A use beside the windows leaves the old note standing. That does no harm, as its frame
    // number no longer matches.
    if (const Vec2 at = Engine::Input::Mouse(); ui && ui->IsOverUi(at))
        clicked = {ui, Engine::Time::Frame(), at};
}

// It has to run before the pointers are handled: afterwards a clicked window may already be
// closed, and IsOverUi would find nothing there.
const Engine::FrameStep step("Ui events", "Clicks on windows",
                             {.After = "Results of the background", .Before = "Pointers and keys"}, &SeePointer);

std::vector<Engine::Ui::Hit> HitsAt(Vec2 screen)
{
    const Ref<Engine::Ui::EventSystem> events = Engine::Ui::EventSystem::Current();
    return events ? events->HitsAt(screen) : std::vector<Engine::Ui::Hit>();
}

/// Somebody sees that, so nobody means the ground behind it.
bool IsSeen(const Engine::Ui::Graphic& graphic)
{
    // One factor of zero is enough: a colour of 1 and a tint of 0.5 under a render alpha of 0 give
    // 0, which is unseen.
    if (graphic.Color().A * graphic.Tint().A * graphic.RenderAlpha() <= 0)
        return false;
    // The climb starts at the graphic's own node, and a single group at zero on the way up hides
    // it, however opaque the others are.
    for (Ref<Node> node = &graphic.MyNode(); node; node = node->Parent())
        if (const Ref<Engine::Ui::Group> group = node->Find<Engine::Ui::Group>(); group && group->Alpha() <= 0)
            return false;
    return true;
}

/// What is seen there of a feature or of a hosted window.
Ref<Node> WindowPartIn(const std::vector<Engine::Ui::Hit>& hits)
{
    // Unseen hits are skipped rather than ending the search, so a transparent sheet in front
    // doesn't hide the window part behind it.
    for (const Engine::Ui::Hit& hit : hits)
        if (IsSeen(*hit.Graphic) && (hit.Node->FindAbove<ZelkW5FeatureBase>() || hit.Node->FindAbove<ZelkW5Windows>()))
            return hit.Node;
    return {};
}

}

/// Where two cover a point, the later one gets the click.
void ZelkGameUi::Panels(const std::function<bool(const Ref<Box>&)>& visit) const
{
    // The order below is a ranking, since DispatchTap keeps the last match. Moving a window
    // further back in it makes it win over those it overlaps.
    Walk walk(visit);
    // The dialog, and the few windows with a check of their own below, are visited only while
    // open. Those in the long list hand over what their HitPanels returns, so a visitor may get
    // closed panels too.
    if (Dialog && Dialog->IsOpen())
        walk(Dialog->HitPanel());
    walk.Of(Chat, Combat, MainHud, Items, Shop, Skills, Mobile, Quests, K7, Depot, Trade, Mail, Team, Friends, Guild, Kindred,
            AutoKill, ZelkW5TeamUi::Instance, ZelkW5PlayerMenuUi::Instance, ZelkW5PrivateChat::Instance, ZelkW5SvGuides::Instance,
            Rank, Dungeon, Ztl, Settings, Activity, Mall, WorldMap, SystemMenu, Assistant, Pharmacy, JiLian, DepotPassword,
            StarChart, GemCompose, Curse, KeJu, Contest, ZelkW5J71dUi::Instance, Stall, StallSell, ZelkW5StallUi::Instance,
            ZelkW5StarChartUi::Instance, ZelkW5AuguryUi::Instance, ZelkW5VillageUi::Instance, Titles, Repute);
    if (MsgBalls && ZelkMsgBallUi::ModalOpen())
        walk(MsgBalls->Box());
    if (PlayerMenu && PlayerMenu->Open())
        walk(PlayerMenu->Win);
    if (Attrib && Attrib->Visible())
        walk(Attrib->Panel);
    if (ZelkW5FindPathUi::Instance && ZelkW5FindPathUi::Instance->Shown())
        walk(ZelkW5FindPathUi::Instance->panel);

    // What is not named above counts by itself.
    for (const UiPart* part : UiPart::All())
        if (part->Row.HitPanels)
            walk.Each(part->Row.HitPanels());
    // The loop runs over a copy, so a visitor may open or close windows without upsetting it.
    // Windows outside this canvas are left out.
    for (const Ref<ZelkW5Window>& window : std::vector(ZelkW5Window::OnScreen()))
        if (window && canvas && window->MyNode().IsBelow(canvas->MyNode()))
            walk(window->Rect());
    walk.Each(ZelkW5OverlayLayer::HitRects());
}

std::vector<Ref<Box>> ZelkGameUi::OpenPanels() const
{
    std::vector<Ref<Box>> open;
    Panels([&](const Ref<Box>& panel) {
        // Panels also visits closed ones, which are sorted out here by their nodes.
        if (panel->MyNode().Active())
            open.push_back(panel);
        // Going on is what makes the list complete; false would end it at this panel.
        return true;
    });
    return open;
}

Ref<Engine::Camera> ZelkGameUi::UiCamera() const { return canvas ? canvas->Camera() : nullptr; }

bool ZelkGameUi::IsOverUi(Vec2 screen) const
{
    // This comes before the other tests: with the interface hidden, even a click noted in this
    // frame goes to the world.
    if (ZelkScreenToggles::UiHidden)
        return false;
    // The point must be exactly the noted one. Any other point in the same frame is judged by what
    // is on the screen now.
    if (clicked.Ui.Get() == this && clicked.Frame == Engine::Time::Frame() && clicked.At == screen)
        return true;
    const std::vector<Engine::Ui::Hit> hits = HitsAt(screen);
    // Just the foremost hit is asked here; the tests below look through all hits.
    if (!hits.empty() && Engine::Ui::TakesPointer(hits.front().Node))
        return true;
    bool isOver = bool(WindowPartIn(hits));
    // Without hits no panel can match, so the walk is spared. Links are still asked for at the
    // end.
    if (!isOver && !hits.empty())
        Panels([&](const Ref<Box>& panel) {
            // It is the hit's node that must lie within the panel, not the point within its
            // rectangle. Gaps in a panel that nothing catches therefore let the click through.
            isOver = std::ranges::any_of(hits, [&](const auto& hit) { return hit.Node->IsBelow(panel->MyNode()); });
            return !isOver;
        });
    return isOver || ZelkLinkHover::AnyLinkAt(screen);
}

bool ZelkGameUi::DispatchTap(Vec2 screen)
{
    const Ref<Engine::Camera> camera = UiCamera();
    Ref<Selectable> target;
    // The visitor never stops the walk: each fitting control replaces the one before, so the last
    // in the order of Panels gets the click, as does the last within one panel.
    Panels([&](const Ref<Box>& panel) {
        for (const Ref<Selectable>& control : panel->MyNode().All<Selectable>())
            if (control->Active() && control->Usable() && Box::Of(control->MyNode())->ContainsScreen(screen, camera))
                target = control;
        return true;
    });
    // Features and hosted windows come second, when no panel had a control at that point. The part
    // that was hit may be a picture or a label, so its control is looked for further up.
    if (const Ref<Node> part = target ? nullptr : WindowPartIn(HitsAt(screen)))
        target = part->FindAbove<Selectable>();
    // The search upwards doesn't check whether the control can be used, so it is checked here for
    // both ways.
    if (!target || !target->Usable())
        return false;
    PointerEvent event;
    event.Position = screen;
    // The control gets the click alone, without a press or release before it, and the event
    // carries nothing but the position.
    Engine::Ui::Send(&target->MyNode(), &Engine::Ui::ClickHandler::PointerClicked, event);
    return true;
}

// The centre is taken in the box's own coordinates and then carried over to the screen, so it
// holds for boxes with any pivot.
Vec2 ZelkGameUi::ScreenCenter(const Ref<Box>& rt) const { return rt->ToScreen(rt->Area().Center(), UiCamera()); }

}
