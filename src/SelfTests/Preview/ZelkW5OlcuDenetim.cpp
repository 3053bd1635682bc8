/*
 * Finds buttons and tabs that are too small, overlap a sibling or stick out of their window. Scan
 * gathers the active buttons and tab bars under a root and sends them through the tab check, Size
 * and Geometry, which append to one list of findings. Kaydet and Update pass such lists to the
 * running component, whose map holds one finding for a place and kind. Write turns that map into a
 * text report, either when the application leaves or when the component is destroyed, whichever
 * comes first. Scan works without the component, but Kaydet records nothing until Boot has made
 * it.
 */
#include "SelfTests/Preview/ZelkW5OlcuDenetim.h"

#include "Base/Files.h"
#include "Base/Format.h"
#include "Base/Guard.h"
#include "Base/Log.h"
#include "Base/Text.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Folders.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/StartHook.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/ShapeMask.h"
#include "Engine/Ui/Text/Label.h"
#include "SelfTests/Judges.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5KitYapi.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Window.h"

#include <cmath>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Node;
using Engine::Rect;
using Engine::Ref;
using Engine::Vec2;
using Engine::Vec3;
using Engine::Ui::Box;
using Engine::Ui::Button;
using Engine::Ui::Canvas;
using Engine::Ui::Image;
using Engine::Ui::Label;
using UI::ZelkW5Button;
using UI::ZelkW5TabBar;
using Bulgu = ZelkW5OlcuDenetim::Bulgu;
namespace Kit = UI::ZelkW5KitYapi;

namespace {

constexpr float Rounding = 0.5f;    // a size may miss its limit by this
constexpr float Touch = 1;          // overlaps and what sticks out, up to this

// ---- measures

/// The root whose units its size is told in: the scaled one around it, else its canvas.
Ref<Node> ScaleOf(const Node& node)
{
    // The walk starts at the parent, so a node that is itself called "Olcek" is measured against
    // the one around it.
    for (Ref<Node> at = node.Parent(); at; at = at->Parent())
        if (at->Name == "Olcek")
            return at;
    const Ref<Canvas> canvas = node.FindAbove<Canvas>();
    return canvas ? &canvas->Root()->MyNode() : nullptr;
}

// Divides the node's world scale by that of its root, which cancels the scaling to the screen. A
// box 100 wide with world scale 1.5 under a root of 0.75 counts as 200. Without a root, or with a
// zero scale, the factor is 1 and nothing is divided by zero. The absolute value keeps mirrored
// nodes positive.
Vec2 RefSize(const Box& r)
{
    const Ref<Node> root = ScaleOf(r.MyNode());
    const Vec3 own = r.MyNode().WorldScale(), scale = root ? root->WorldScale() : Vec3{};
    const bool isKnown = scale.X != 0 && scale.Y != 0;
    return {std::abs(r.Width() * (isKnown ? own.X / scale.X : 1)), std::abs(r.Height() * (isKnown ? own.Y / scale.Y : 1))};
}

// Takes the corners into the root's local space and puts an upright rectangle around them, so a
// turned box yields the larger area that encloses it. Without a root the result is in world units.
Rect RefRect(const Box& r)
{
    const Ref<Node> root = ScaleOf(r.MyNode());
    // The limits start inside out, so that the first corner sets all four.
    Vec2 low{INFINITY, INFINITY}, high{-INFINITY, -INFINITY};
    for (const Vec3& corner : r.WorldCorners()) {
        const Vec3 at = root ? root->ToLocal(corner) : corner;
        low = {std::min(low.X, at.X), std::min(low.Y, at.Y)};
        high = {std::max(high.X, at.X), std::max(high.Y, at.Y)};
    }
    return {low.X, low.Y, high.X - low.X, high.Y - low.Y};
}

// ---- places

bool IsWindow(const Node& node) { return node.Find<UI::ZelkW5Window>() || node.Find<UI::ZelkUiWindow>(); }

// The stop node itself is left out of the path. With a null stop the path runs up to the top of
// the tree.
std::string Path(const Node& node, const Node* stop)
{
    std::string path = node.Name;
    for (Ref<Node> at = node.Parent(); at && at.Get() != stop; at = at->Parent())
        path = at->Name + "/" + path;
    return path;
}

// The nearest real window wins. Failing that, each ancestor beginning with "W5" overwrites the one
// before, so the outermost remains: "Btn" in "W5Satir" in "W5Panel" gives "W5Panel". With neither,
// the node's own name is returned.
std::string TopWindowOf(const Node& node)
{
    std::string name = node.Name;
    for (const Node* at = &node; at; at = at->Parent().Get()) {
        if (IsWindow(*at))
            return at->Name;
        if (at->Name.starts_with("W5"))
            name = at->Name;
    }
    return name;
}

// Nearest enclosing window, never the node itself. An empty result makes Geometry skip the test
// for sticking out.
Ref<Box> WindowRect(const Node& node)
{
    for (Ref<Node> at = node.Parent(); at; at = at->Parent())
        if (IsWindow(*at) || at->Name.ends_with("_Pencere"))
            return Box::Of(*at);
    return {};
}

// Under a mask or in a scroll view, content may reach past the window without being drawn there,
// so Geometry does not count it as sticking out.
bool Masked(const Node& node)
{
    for (Ref<Node> at = node.Parent(); at; at = at->Parent())
        if (at->Find<Engine::Ui::RectMask>() || at->Find<Engine::Ui::ShapeMask>() || at->Find<Engine::Ui::ScrollView>())
            return true;
    return false;
}

// ---- tabs

bool TabName(std::string_view name)    // "Sekme2", "Tab1"
{
    if (name.starts_with("Sekme"))
        return !name.starts_with("SekmeYazi");
    // The cut is limited to the length of the name because substr throws when it starts past the
    // end. "Tab1" leaves "1" and passes; "Tab" leaves nothing and "Table" leaves "le", and both
    // are refused.
    const std::string_view number = name.substr(std::min<size_t>(3, name.size()));
    return (name.starts_with("Tab") || name.starts_with("tab")) && !number.empty()
           && number.find_first_not_of("0123456789") == number.npos;
}

// Only direct children of the bar count; a button deeper inside a tab does not.
bool InTabBar(const Node& node) { return node.Parent() && node.Parent()->Find<ZelkW5TabBar>(); }
bool IsTab(const Node& node) { return TabName(node.Name) || InTabBar(node); }

std::string FirstText(const Node& node)
{
    const Ref<Label> text = node.FindBelow<Label>();
    return text ? Judges::Shown(*text) : "";
}

// Some captions are drawn as a picture in a child called "Yazi". It counts only while the image is
// enabled and has a sprite, so callers may use the sprite without another test.
Ref<Image> CaptionPicture(const Node& node)
{
    const Ref<Node> picture = node.FindChild("Yazi");
    const Ref<Image> image = picture ? picture->Find<Image>() : nullptr;
    return image && image->Enabled() && image->ShownSprite() ? image : nullptr;
}

Bulgu Make(const Box& r, const Ref<Node>& root, std::string tur, std::string metin, Vec2 boy)
{
    const Node& node = r.MyNode();
    // Stopping at the root's parent keeps the root's own name at the head of the path.
    return {TopWindowOf(node), Path(node, root ? root->Parent().Get() : nullptr), std::move(tur), std::move(metin), boy};
}

template <typename T>
std::vector<Ref<T>> Seen(const Ref<Node>& root)
{
    std::vector<Ref<T>> all = root ? root->All<T>() : Engine::FindAll<T>();
    // Inactive components are dropped here, so the checks judge only what is switched on at this
    // moment.
    std::erase_if(all, [](const Ref<T>& one) { return !one->Active(); });
    return all;
}

}

std::string Bulgu::ToString() const
{
    return Format("{0} | {1} | {2} | «{3}» | {4:0}×{5:0}", pencere, tur, yol, metin, boy.X, boy.Y);
}

// Tries the label, then the name of the caption picture in brackets, then the first text below the
// node. An empty label falls through to the next source.
std::string ZelkW5OlcuDenetim::Caption(const ZelkW5Button& b)
{
    if (b.label && !b.label->Text().empty())
        return Judges::Shown(*b.label);
    if (const Ref<Image> picture = CaptionPicture(b.MyNode()))
        return "[" + picture->ShownSprite()->Name + "]";
    return FirstText(b.MyNode());
}

std::vector<Bulgu> ZelkW5OlcuDenetim::Scan(const Ref<Node>& root)
{
    std::vector<Bulgu> found;
    const auto tab = [&](const Box& box, std::string text) {
        // Tabs are judged by height alone. With the rounding of 0.5, one that is 0.4 short of the
        // limit passes and one that is 0.6 short is reported.
        if (const Vec2 size = RefSize(box); size.Y + Rounding < Kit::AuditMinTabH)
            found.push_back(Make(box, root, "sekme", std::move(text), size));
    };
    const std::vector<Ref<ZelkW5Button>> buttons = Seen<ZelkW5Button>(root);
    // Kit buttons that serve as tabs get the tab limit; the others go to Size only if they have a
    // label.
    for (const Ref<ZelkW5Button>& button : buttons)
        if (IsTab(button->MyNode()))
            tab(*button->Rect(), Caption(*button));
        else if (button->label)
            Size(*button, root, found);
    for (const Ref<ZelkW5TabBar>& bar : Seen<ZelkW5TabBar>(root))
        for (const auto& child : bar->MyNode().Children())
            if (child->Active() && child->Find<Button>())
                tab(*Box::Of(*child), FirstText(*child));
    // Picks up tabs built from plain buttons, outside a tab bar and without the kit's component;
    // those others belong to the two loops above.
    for (const Ref<Button>& button : Seen<Button>(root))
        if (const Node& node = button->MyNode(); TabName(node.Name) && !InTabBar(node) && !node.Find<ZelkW5Button>())
            tab(*Box::Of(node), node.Name);
    Geometry(buttons, root, found);
    return found;
}

/// Round ones with a picture, and those that are a row of a list, are as large as their place.
void ZelkW5OlcuDenetim::Size(const ZelkW5Button& b, const Ref<Node>& root, std::vector<Bulgu>& found)
{
    constexpr float largestIcon = 40, square = 1;
    const Node& node = b.MyNode();
    const Vec2 size = RefSize(*b.Rect());
    const std::string caption = Caption(b);
    // Only the width is held against 40, since the height may differ by no more than 1. A button
    // of 40×39.5 is an icon, one of 40×36 is not.
    const bool isIcon = size.X <= largestIcon && std::abs(size.X - size.Y) <= square;
    // A single sign such as "X" is no caption, so at least two UTF-16 units must remain after
    // trimming, unless a picture holds the caption.
    const bool isNamed = Base::Utf16Length(Base::Trim(caption)) >= 2 || CaptionPicture(node);
    if (isIcon || !isNamed || Base::Contains(node.Name, "Liste"))
        return;
    // The small kind has its own limit for the width; the height limit is the same for both.
    const float width = node.Find<UI::ZelkW5KucukDugme>() ? Kit::AuditSmallMinW : Kit::AuditMinW;
    if (size.X + Rounding < width || size.Y + Rounding < Kit::AuditMinH)
        found.push_back(Make(*b.Rect(), root, "düğme", caption, size));
}

// Compares each pair of siblings once, then each button with its window. Tabs take part too,
// because Scan passes all kit buttons.
void ZelkW5OlcuDenetim::Geometry(const std::vector<Ref<ZelkW5Button>>& buttons, const Ref<Node>& root, std::vector<Bulgu>& found)
{
    const auto isSized = [](const Rect& r) { return r.Width > Touch && r.Height > Touch; };
    for (size_t i = 0; i < buttons.size(); i++) {
        const Rect one = RefRect(*buttons[i]->Rect());
        for (size_t j = i + 1; j < buttons.size() && isSized(one); j++) {
            // Siblings lie under the same scaled root, which makes their rectangles comparable.
            // Buttons with different parents are not compared.
            if (buttons[i]->MyNode().Parent() != buttons[j]->MyNode().Parent())
                continue;
            const Rect other = RefRect(*buttons[j]->Rect()), both = Judges::Common(one, other);
            // The common part must exceed 1 unit both ways, so an overlap of 10×1 is only a touch.
            // The finding stands at the first button, but its text names both.
            if (isSized(other) && isSized(both))
                found.push_back(
                    Make(*buttons[i]->Rect(), root, "çakışma", Caption(*buttons[i]) + " ∩ " + Caption(*buttons[j]), both.Size()));
        }
    }
    for (const Ref<ZelkW5Button>& button : buttons) {
        const Ref<Box> window = WindowRect(button->MyNode());
        if (!window || Masked(button->MyNode()))
            continue;
        const Rect room = RefRect(*window), own = RefRect(*button->Rect());
        // A window that is collapsed, for example before it is laid out, would make its buttons
        // seem to stick out.
        if (room.Width < 2 || room.Height < 2)
            continue;
        // Takes the larger excess of the two opposite sides, or 0 when inside. In a window from 0
        // to 800, a button from 780 to 830 gives max(0, -780, 30) = 30.
        const Vec2 out{std::max({0.0f, room.X - own.X, own.Right() - room.Right()}),
                       std::max({0.0f, room.Y - own.Y, own.Top() - room.Top()})};
        if (out.X > Touch || out.Y > Touch)
            found.push_back(Make(*button->Rect(), root, "taşma", Caption(*button), out));
    }
}

// ---- beside any run

bool ZelkW5OlcuDenetim::Requested() { return Engine::Application::HasArgument("-zelkW5Olcu"); }

void ZelkW5OlcuDenetim::Boot()
{
    if (!Requested() || _inst)
        return;
    const Ref<Node> node = Node::Create("ZelkW5OlcuDenetim");
    // The findings live in the component, so its node has to outlast the scene in which it was
    // made.
    node->SurviveSceneLoads();
    node->Add<ZelkW5OlcuDenetim>();
}

static const Engine::StartHook w5OlcuDenetimHook("ZelkW5OlcuDenetim", Engine::Wave::AfterFirstScene, &ZelkW5OlcuDenetim::Boot);

std::vector<Bulgu> ZelkW5OlcuDenetim::Kaydet(const Ref<Node>& root)
{
    const std::vector<Bulgu> found = Scan(root);
    // The findings are returned in any case, but recorded only with a running audit and a root.
    // The root's name is noted even when nothing is wrong.
    if (_inst && root) {
        _inst->_windows.insert(root->Name);
        for (const Bulgu& one : found)
            _inst->Add(one);
    }
    return found;
}

void ZelkW5OlcuDenetim::Add(const Bulgu& f)
{
    // The caption is not part of the key, so a button whose text changes stays one finding. A
    // later one replaces it only with a smaller area: after 60×30 = 1800, 50×30 = 1500 is taken
    // and 40×50 = 2000 is not.
    const auto [known, isNew] = _seen.try_emplace(f.tur + "|" + f.pencere + "|" + f.yol, f);
    if (!isNew && f.boy.X * f.boy.Y < known->second.boy.X * known->second.boy.Y)
        known->second = f;
}

void ZelkW5OlcuDenetim::Wake()
{
    _inst = this;
    Engine::Application::Leaving.Subscribe<&ZelkW5OlcuDenetim::Write>(this);
}

void ZelkW5OlcuDenetim::Update()
{
    constexpr float pause = 0.5f;
    // Unscaled time keeps the scans going when the game's time is slowed or stopped.
    const double now = Engine::Time::Unscaled();
    if (now < _next)
        return;
    _scans++;
    // Counted from now and not from the missed moment, so a long frame is not followed by a burst
    // of scans.
    _next = now + pause;
    for (const Ref<UI::ZelkW5Window>& window : Seen<UI::ZelkW5Window>({}))
        _windows.insert(window->MyNode().Name);
    for (const Bulgu& one : Scan())
        Add(one);
}

void ZelkW5OlcuDenetim::Destroyed() { Write(); }

void ZelkW5OlcuDenetim::Write()
{
    // The flag is raised before the work starts, so the second of the two possible calls returns
    // at once.
    if (std::exchange(_written, true))
        return;
    const std::string tag = Engine::Application::Argument("-zelkOlcuTag", "denetim");
    std::vector<Bulgu> sorted;
    for (const auto& [key, one] : _seen)
        sorted.push_back(one);
    // The map runs by kind first. Sorting by window and place brings the findings of one button
    // together, and the stable sort leaves their kinds in the map's order.
    std::ranges::stable_sort(sorted, {}, [](const Bulgu& one) { return std::pair(one.pencere, one.yol); });
    std::vector<std::string> lines = {
        Format("W5 ölçü denetimi ({0}): metinli kit düğmesi ≥ {1}×{2}, sekme ≥ {3} (ref px)", tag, Kit::AuditMinW, Kit::AuditMinH,
               Kit::AuditMinTabH),
        Format("tarama {0}, görülen W5 pencereleri: {1}", _scans, Base::Join({_windows.begin(), _windows.end()}, ", ")),
        Format("ihlal {0}", sorted.size()),
    };
    for (const Bulgu& one : sorted)
        lines.push_back("  " + one.ToString());
    Base::Guard::Run("[W5-OLCU]", [&] {
        // "-zelkOlcuDir" replaces this whole folder, not just its last part.
        const auto usual = Engine::Application::ProgramFolder().parent_path() / "ekran" / "u_olcu";
        const std::filesystem::path folder = Engine::Application::Argument("-zelkOlcuDir", usual.string());
        // The tag comes from the command line and may hold signs that a file name cannot.
        Base::Files::Write(folder / Base::SafeFileName("olcu_" + tag + ".txt"), Base::Join(lines, "\n") + "\n");
    });
    Base::Log::Info("[W5-OLCU] ihlal {0} (tarama {1})", sorted.size(), _scans);
}

}
