#include "Stage/PhoneScreen.h"

#include "Base/Format.h"
#include "Base/Text.h"
#include "Engine/Core/Screen.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/ScrollBar.h"
#include "Engine/Ui/Text/Label.h"
#include "SelfTests/Eyes.h"
#include "SelfTests/Judges.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5ScaleCap.h"
#include "UI/ZelkGameUi.h"

using namespace Zelk;
using Engine::Rect;
using Engine::Ref;
using Engine::Vec2;
using Engine::Ui::Box;
using Engine::Ui::Button;
using Engine::Ui::Selectable;

namespace PhoneScreen {

namespace {

constexpr float ScreenHeight = 67.7f;    // in millimetres, of a phone of 6.5 inches

Rect OnScreen(const Ref<Box>& piece) { return UI::ZelkW5Mobil::ScreenRect(piece, piece->CanvasCamera()); }

/// What a window is on the screen: the outermost box around a button that has a place of its own.
Ref<Box> PanelOf(const Selectable& button)
{
    Ref<Box> panel;
    for (Ref<Box> box = Box::Of(button.MyNode()); box && !box->Find<UI::ZelkW5ScaleCap>(); box = box->Parent())
        if (box->Parent() && box->Place().AnchorMin == box->Place().AnchorMax)
            panel = box;
    return panel;
}

std::vector<Ref<Box>> PanelsOf(const Buttons& shown)
{
    std::vector<Ref<Box>> panels;
    for (const Ref<Button>& button : shown)
        if (const Ref<Box> panel = button && IsOfAWindow(*button) ? PanelOf(*button) : nullptr;
            panel && std::ranges::count(panels, panel) == 0)
            panels.push_back(panel);
    return panels;
}

/// Further down in a list, where a finger draws it up.
bool IsScrolledAway(const Ref<Box>& piece)
{
    const Vec2 middle = OnScreen(piece).Center();
    for (Ref<Box> box = piece->Parent(); box; box = box->Parent())
        if (box->Find<Engine::Ui::RectMask>() && !OnScreen(box).Contains(middle))
            return true;
    return false;
}

/// At the edge of a list, where less of it can be touched until a finger draws it on.
bool IsCutOff(const Ref<Box>& piece)
{
    for (Ref<Box> box = piece->Parent(); box; box = box->Parent())
        if (box->Find<Engine::Ui::RectMask>() && !SelfTests::Judges::IsInside(OnScreen(piece), OnScreen(box)))
            return true;
    return false;
}

/// What a finger hits of a control: more than is painted.
Vec2 ReachOf(const Selectable& control)
{
    Vec2 reach;
    for (const Ref<Engine::Ui::Graphic>& picture : control.MyNode().All<Engine::Ui::Graphic>()) {
        const Rect area = picture->HitInsets().Within(picture->Box().Area());
        const Vec2 size =
            OnScreen(&picture->Box()).Size() * Vec2{area.Width / picture->Box().Width(), area.Height / picture->Box().Height()};
        if (picture->PointerTarget && std::min(size.X, size.Y) > std::min(reach.X, reach.Y))
            reach = size;
    }
    return reach;
}

}

std::string PathOf(const Engine::Node& piece)
{
    std::string path = piece.Name;
    for (auto node = piece.Parent(); node && node->Parent(); node = node->Parent())
        path = node->Name + "/" + path;
    return path;
}

bool IsOfAWindow(const Selectable& control)
{
    constexpr std::string_view others[] = {
        "W5BasarimIpucu",       // a sign in the world
        "NewbieSceneSelect",    // a village has to be chosen; its texts do that as well as its buttons
    };
    for (Ref<Engine::Node> node = &control.MyNode(); node; node = node->Parent())
        if (const auto group = node->Find<Engine::Ui::Group>();
            (group && group->Alpha() == 0) || node->Find<UI::HudPlaces>() || std::ranges::count(others, node->Name) > 0)
            return false;    // a legacy window whose place a newer one takes is transparent
    const Ref<Engine::Ui::Canvas> canvas = Box::Of(control.MyNode())->Canvas();
    return control.MyNode().Active() && canvas && canvas->SortingOrder() >= 0;    // else a button of the HUD
}

std::vector<std::string> OffScreen(const Buttons& shown)
{
    std::vector<std::string> faults;
    const Rect safe = UI::ZelkW5Mobil::SafeArea();
    const float frame = safe.Height / 100;    // it stands out a little
    for (const Ref<Box>& panel : PanelsOf(shown))
        if (const Rect at = OnScreen(panel); at.Size() != Vec2{float(Engine::Screen::Width()), float(Engine::Screen::Height())}
                                             && (at.X < safe.X + frame || at.Right() > safe.Right() - frame
                                                 || at.Y < safe.Y + frame || at.Top() > safe.Top() - frame))
            faults.push_back(PathOf(panel->MyNode())
                             + Base::Format(" reaches {0} {1} {2} {3}", at.X, at.Y, at.Right(), at.Top()));
    return faults;
}

std::vector<std::string> Covered(const Buttons& shown)
{
    std::vector<std::string> faults;
    for (const Ref<Button>& button : shown) {
        if (!button || !IsOfAWindow(*button) || !button->Usable() || SelfTests::Eyes::IsUncovered(*button))
            continue;
        const Ref<Box> piece = Box::Of(button->MyNode());
        if (IsScrolledAway(piece))
            continue;
        const auto above = Engine::Ui::EventSystem::Current()->TopHit(SelfTests::Eyes::MiddleOf(*piece)).Node;
        if (above && piece->MyNode().IsBelow(*above))    // a sign on a row that takes its presses
            continue;
        const std::string what = above ? PathOf(*above) : "nothing";
        if (!Base::Contains(what, "W5SavasSonucu"))    // the result of a battle comes when that ends
            faults.push_back(PathOf(button->MyNode()) + " is covered by " + what);
    }
    return faults;
}

std::vector<std::string> TooSmall(const Buttons& shown, const Sizes& sizes)
{
    std::vector<std::string> faults;
    const float millimetre = float(Engine::Screen::Height()) / ScreenHeight;
    for (const Ref<Box>& panel : PanelsOf(shown)) {
        for (const Ref<Selectable>& control : panel->MyNode().All<Selectable>()) {
            if (!IsOfAWindow(*control) || !control->Usable() || control->MyNode().Find<Engine::Ui::ScrollBar>()
                || IsCutOff(Box::Of(control->MyNode())) || !SelfTests::Eyes::IsUncovered(*control))
                continue;
            if (const Vec2 reach = ReachOf(*control) / millimetre; std::min(reach.X, reach.Y) < sizes.Reach)
                faults.push_back(PathOf(control->MyNode()) + Base::Format(" is {0:0.0} x {1:0.0} mm", reach.X, reach.Y));
        }
        for (const Ref<Engine::Ui::Label>& label : panel->MyNode().All<Engine::Ui::Label>()) {
            const float letters = label->FontSizeInUse() * SelfTests::Eyes::PixelsPerUnit(label->Box()) / millimetre;
            const bool isPicture = Base::Contains(PathOf(label->MyNode()), "/Tuval/");    // the guide shows the game in small
            if (letters < sizes.Letters && !isPicture && SelfTests::Judges::IsSeen(*label))
                faults.push_back(PathOf(label->MyNode()) + Base::Format(" has letters of {0:0.00} mm: ", letters)
                                 + SelfTests::Judges::Shown(*label));
        }
    }
    return faults;
}

}
