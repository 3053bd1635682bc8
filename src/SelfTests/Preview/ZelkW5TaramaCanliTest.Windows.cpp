/*
 * Opens windows, finds out which ones appeared, documents them and clears them away again. Open
 * carries the sweep: it takes a Snapshot of the active nodes, runs the action, and asks NewRoots
 * for what was added. The result goes through Inspect, Picture, WalkTabs and CloseByEscape into
 * one Report row. Windows found this way are remembered in _lastOpened, which CloseAll empties
 * before the next opening. The snapshot has to come after the closing and before the action, or
 * old windows would hide new ones.
 */
#include "SelfTests/Preview/ZelkW5TaramaCanliTest.h"

#include "Base/Errors.h"
#include "Base/Regex.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Graphic.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Settings/ZelkKeyBindings.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Quests/ZelkW5DialogUi.h"
#include "UI/Settings/ZelkW5SystemMenuUi.h"
#include "UI/W5Fx/ZelkW5FxWindow.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Window.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::NextFrame;
using Engine::Node;
using Engine::Ref;
using Engine::Routine;
using Engine::Seconds;
namespace Keys = Settings::ZelkKeyBindings;

namespace {

// The binding that PressKey fakes when CloseAll meets a modal. CloseByEscape sends the key itself
// through Hands.
constexpr const char* Escape = "SYSTEM1";

/// Down to where windows stand; what lies deeper belongs to one.
template <typename Visit>
void Walk(const Node& node, int32_t depth, const Visit& visit)
{
    // The canvas is depth 0, so nodes down to depth 6 are visited. An inactive node ends its
    // branch, children included.
    constexpr int32_t deepest = 6;
    if (!node.Active())
        return;
    visit(node);
    if (depth < deepest)
        for (const auto& child : node.Children())
            Walk(*child, depth + 1, visit);
}

template <typename Visit>
void WalkAll(const Visit& visit)
{
    for (const auto& canvas : Engine::Ui::Canvas::Roots())
        Walk(canvas->MyNode(), 0, visit);
}

/// A clear curtain only takes clicks.
bool IsSeen(const Ref<Engine::Ui::Graphic>& graphic) { return graphic && graphic->Color().A * Judges::Opacity(*graphic) > 0.05f; }
// A window that has been destroyed leaves an empty reference and counts as closed.
bool IsOpen(const Ref<Engine::Ui::Box>& window) { return window && window->MyNode().Active(); }
bool AnyOpen(const std::vector<Ref<Engine::Ui::Box>>& windows) { return std::ranges::any_of(windows, &IsOpen); }

}

// Holds the ids of active nodes. A window that exists but is hidden is therefore missing here and
// counts as new once it is shown.
std::set<int> ZelkW5TaramaCanliTest::Snapshot() const
{
    std::set<int> nodes;
    WalkAll([&](const Node& node) { nodes.insert(node.Id()); });
    return nodes;
}

// Returns the topmost nodes that were not there before, as long as they look like a window: big
// enough, with something visible in them, and not named like a hint or an effect.
ZelkW5TaramaCanliTest::Roots ZelkW5TaramaCanliTest::NewRoots(const std::set<int>& before) const
{
    static const Base::Regex noise(
        "(Ipucu|İpucu|Tooltip|Tip\\b|MsgBall|Floating|Glow|Isik|Işık|Hover|Imlec|Cursor|Balon|Balloon|Uyari|Puls|Fx)",
        Base::Regex::IgnoreCase);
    constexpr float leastWidth = 90, leastHeight = 40;
    const auto isNotice = [](const Node& node, const Ref<Node>& parent) {    // those float there, beside the box that asks
        return parent && parent->Name == "KayanMesajlar" && node.Name != "MesajKutusu" && node.Name != "W5Olcek";
    };
    Roots roots;
    WalkAll([&](const Node& node) {
        const auto parent = node.Parent();
        // If a new window W holds a new child C, W passes because its parent was there before, and
        // C is dropped because its parent W was not. One window thus gives one root.
        if (before.contains(node.Id()) || (parent && !before.contains(parent->Id())) || noise.Matches(node.Name)
            || isNotice(node, parent))
            return;
        const auto box = Box::Of(node);
        // A node without a box gets an empty rectangle and fails the size test, so no null box
        // enters the list.
        const Engine::Rect at = box ? Judges::ScreenRect(box) : Engine::Rect();
        if (at.Width >= leastWidth && at.Height >= leastHeight && std::ranges::any_of(node.All<Engine::Ui::Graphic>(), IsSeen))
            roots.push_back(box);
    });
    return roots;
}

void ZelkW5TaramaCanliTest::PressKey(std::string_view binding)
{
    Keys::TestDownName = std::string(binding);
    // The press is dated one frame ahead, so the caller has to let frames pass before it can
    // expect an effect.
    Keys::TestDownFrame = int32_t(Engine::Time::Frame()) + 1;
    Engine::Stir();    // a real key would
}

Routine ZelkW5TaramaCanliTest::Picture(std::string name)
{
    static const Base::Regex odd("[^A-Za-z0-9_ğüşıöçĞÜŞİÖÇ-]");
    // A width of 1920, a count of 3 and the name "hud" give "t1920_003_hud.png". The counter keeps
    // names apart after the cut to 60, and slashes or spaces become underscores.
    _picture = Format("t{0}_{1:000}_{2}.png", width, ++_pictures, Base::Utf16Substring(odd.Replace(name, "_"), 0, 60));
    // Floating messages are removed first, or they would cover part of the picture.
    UI::ZelkMsgBallUi::ClearFloating();
    co_await Shot(_picture);
}

void ZelkW5TaramaCanliTest::Report(std::string_view source, const std::string& label, const Roots& windows, const Faults& faults,
                                   const std::string& escape, const std::string& picture)
{
    // At most 14 different findings go into a row, in the order they came. Repeats are dropped and
    // do not use up the limit.
    constexpr size_t mostFaults = 14;
    std::vector<std::string> paths, sizes, different;
    // Windows that are gone by now are skipped for both lists, which keeps paths and sizes in
    // step.
    for (const Ref<Box>& window : windows)
        if (window) {
            const Engine::Rect at = Judges::ScreenRect(window);
            paths.push_back(PathOf(window->MyNode(), 3));
            sizes.push_back(Format("{0:F0}×{1:F0}", at.Width, at.Height));
        }
    for (const std::string& fault : faults)
        if (different.size() < mostFaults && std::ranges::find(different, fault) == different.end())
            different.push_back(fault);
    // The order of the seven cells must match the header row that Steps writes.
    Row({std::string(source), label, Base::Join(paths, " + "), Base::Join(sizes, " + "), Base::Join(different, "; "), escape,
         picture});
    Step(Format("[{0}] {1} → {2} | {3} | ESC {4}", source, label, Base::Join(paths, " + "), Base::Join(different, "; "), escape));
}

// Runs one opening from a cleared screen to its row in the table. A failed action and an action
// without a window get a row as well.
Routine ZelkW5TaramaCanliTest::Open(Opening opening)
{
    if (!opening.KeepsOthers)
        co_await CloseAll();
    co_await NextFrame();
    const std::set<int> before = Snapshot();
    const int32_t scene = client->SceneId;
    std::string error;
    // An exception from the action becomes a finding, so one window that won't open does not end
    // the sweep.
    try {
        opening.Act();
    } catch (...) {
        error = Base::Message(std::current_exception());
    }
    if (!error.empty())
        co_return Report(opening.Source, opening.Label, {}, {"açılamadı: " + error});

    Roots opened;
    // Refreshes the list on each poll, and the wait ends as soon as it is no longer empty.
    const auto hasOpened = [&] {
        opened = NewRoots(before);
        return !opened.empty();
    };
    co_await Frames(3);
    co_await Await(hasOpened, opening.Wait);
    co_await Await([] { return UI::ZelkW5FxWindow::Running == 0; }, 1);
    co_await Seconds(0.2);    // its texts may come from the server
    // Searched again after the effects and the pause, because the first hit may have been caught
    // while windows were still being built.
    opened = NewRoots(before);
    // An open modal explains why there is no new window, so the row is then written without a
    // finding.
    if (opened.empty())
        co_return Report(opening.Source, opening.Label, {}, UI::ZelkW5Modal::IsOpen() ? Faults() : Faults{"yeni pencere yok"});
    _lastOpened.insert(_lastOpened.end(), opened.begin(), opened.end());

    std::string key;
    for (const Ref<Box>& window : opened)
        key += PathOf(window->MyNode(), 3) + "+";
    // The insert comes first, so the paths are recorded for NPC sources too. Those do not count as
    // known, because one dialogue window serves many speakers with different content. A known
    // window is still inspected, but gets no picture and no walk through its tabs.
    const bool isKnown = !_seen.insert(key).second && !opening.Source.starts_with("npc");
    Faults faults;
    // Inspected before the tabs are walked, so these findings belong to the state in which the
    // window opened.
    for (const Ref<Box>& window : opened)
        std::ranges::copy(Inspect(window), std::back_inserter(faults));
    std::string picture, escape;
    if (!isKnown) {
        co_await Picture(opening.Source + "_" + opening.Label);
        // Copied at once, since each tab's picture overwrites _picture.
        picture = _picture;
        co_await WalkTabs(opening, opened);
    }
    // Comes after the pictures and tabs, as it closes what they need.
    if (opening.TriesEscape)
        co_await CloseByEscape(opened, escape);
    if (isKnown)
        faults.insert(faults.begin(), "(aynı pencere, önceki satıra bak)");
    Report(opening.Source, opening.Label, opened, faults, escape, picture);
    if (client->SceneId != scene)
        Step(Format("  sahne değişti {0} → {1}", scene, client->SceneId));
}

Routine ZelkW5TaramaCanliTest::WalkTabs(const Opening& opening, const Roots& opened)
{
    constexpr int32_t mostTabs = 8;
    std::vector<Ref<UI::ZelkW5TabBar>> bars;
    for (const Ref<Box>& window : opened)
        if (window)
            std::ranges::copy(window->MyNode().All<UI::ZelkW5TabBar>(), std::back_inserter(bars));
    for (const auto& bar : bars) {
        const int32_t first = bar ? bar->Selected : 0;
        const std::vector<std::string> labels = bar ? bar->Labels() : std::vector<std::string>();
        for (int32_t tab = 0; tab < std::min(int32_t(labels.size()), mostTabs); tab++) {
            // The starting tab is already covered by Open. The bar is tested again each time
            // because selecting a tab may have rebuilt the window and taken the bar with it.
            if (tab == first || !bar || !bar->Active() || !bar->IsVisible(tab))
                continue;
            const std::string& name = labels[size_t(tab)];
            bar->Select(tab, true);
            co_await Seconds(0.5);
            co_await Picture(opening.Source + "_" + opening.Label + "_" + name);
            Faults faults;
            for (const Ref<Box>& window : opened)
                if (IsOpen(window))
                    std::ranges::copy(Inspect(window), std::back_inserter(faults));
            Report(opening.Source + "-sekme", opening.Label + " › " + name, opened, faults, {}, _picture);
        }
        // Puts the starting tab back, so that the ESC check meets the window as it was opened.
        if (bar && bar->Active())
            bar->Select(first, true);
        co_await NextFrame();
    }
}

// Writes its verdict into the caller's string and reads the caller's list by reference, so it has
// to be awaited while both are alive.
Routine ZelkW5TaramaCanliTest::CloseByEscape(const Roots& opened, std::string& result)
{
    constexpr int32_t mostPresses = 3;
    int32_t presses = 0;
    while (AnyOpen(opened) && presses < mostPresses) {
        co_await Hands::Press(Engine::Key::Escape);    // a field with the focus takes the first one
        co_await Await([&] { return !AnyOpen(opened); }, 0.5);
        presses++;
    }
    // The number is that of the presses needed. It is 0 when the windows had already closed by
    // themselves.
    result = AnyOpen(opened) ? "✘ kapanmadı" : Format("✔ ({0})", presses);
    const auto menu = UI::ZelkW5SystemMenuUi::Instance;
    const auto isMenu = [&](const Ref<Box>& window) { return window && menu && Base::Contains(window->MyNode().Name, "Sistem"); };
    // One press too many brings up the system menu. That is noted unless the menu was itself the
    // window being tested.
    if (menu && menu->Open() && std::ranges::none_of(opened, isMenu))
        result += " (ESC sistem menüsünü de açtı)";
}

// Clears the screen in layers: modals, system menu and dialogue first, then the windows Open
// remembered, then whatever W5 windows are still open.
Routine ZelkW5TaramaCanliTest::CloseAll()
{
    static const Base::Regex closes("(Kapat|Close|CLOSE|close|Exit|exit|Cikis|GuanBi|guanbi|BN_QQ_CLOSE|Iptal|Cancel)");
    // Closing one thing may uncover another, so this is repeated, with a frame in between for the
    // change to take hold.
    for (int32_t round = 0; round < 4; round++) {
        if (UI::ZelkW5Modal::IsOpen()) {
            PressKey(Escape);
            co_await Frames(2);
        }
        if (const auto menu = UI::ZelkW5SystemMenuUi::Instance; menu && menu->Open())
            menu->Close();
        if (const auto dialog = UI::ZelkW5DialogUi::Instance; dialog && dialog->Open() && dialog->CloseButton)
            dialog->CloseButton->Press();
        co_await NextFrame();
    }
    // The exchange empties the list up front, so each remembered window is dealt with once.
    for (const Ref<Box>& window : std::exchange(_lastOpened, {})) {
        if (!IsOpen(window))
            continue;
        const auto buttons = window->MyNode().All<Engine::Ui::Button>();
        const auto close =
            std::ranges::find_if(buttons, [](const auto& button) { return closes.Matches(button->MyNode().Name); });
        if (close != buttons.end()) {
            (*close)->Press();
        } else {
            // Without a button whose name suggests closing, the window is just hidden, and the log
            // says so.
            Step("  zorla gizlendi: " + PathOf(window->MyNode(), 3));
            window->SetActive(false);
        }
    }
    co_await NextFrame();
    for (const auto& window : UI::ZelkW5Window::OnScreen())
        if (window && window->IsOpen())
            window->Close();
    // Waits for closing effects to end, so that they don't run into the next snapshot.
    co_await Await([] { return UI::ZelkW5FxWindow::Running == 0; }, 1);
}

}
