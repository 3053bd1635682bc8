#include "Base/Text.h"
#include "Engine/Core/Screen.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/ScrollBar.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/Hud/ZelkW5Hud.h"
#include "SelfTests/Eyes.h"
#include "SelfTests/Judges.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5ScaleCap.h"
#include "UI/ZelkGameUi.h"
#include "UI/Whole/WholeGame.h"

#include <gtest/gtest.h>

using namespace Zelk;
using Engine::Ref;
using Engine::Vec2;
using Engine::Ui::Box;
using Engine::Ui::Button;
using Engine::Ui::Selectable;

namespace {

/// What a window is on the screen: the outermost box around a button that has a place of its own.
Ref<Box> PanelOf(const Selectable& button)
{
    Ref<Box> panel;
    for (Ref<Box> box = Box::Of(button.MyNode()); box && !box->Find<UI::ZelkW5ScaleCap>(); box = box->Parent())
        if (box->Parent() && box->Place().AnchorMin == box->Place().AnchorMax)
            panel = box;
    return panel;
}

std::string PathOf(PlayedGame& game, const Engine::Node& piece)
{
    std::string path = piece.Name;
    for (auto node = piece.Parent(); node && node != &game.Ui->canvas->MyNode(); node = node->Parent())
        path = node->Name + "/" + path;
    return path;
}

/// Further down in a list, where a finger draws it up.
bool IsScrolledAway(PlayedGame& game, const Ref<Box>& piece)
{
    const Engine::Vec2 middle = UI::ZelkW5Mobil::ScreenRect(piece, game.Ui->UiCamera()).Center();
    for (Ref<Box> box = piece->Parent(); box; box = box->Parent())
        if (box->Find<Engine::Ui::RectMask>() && !UI::ZelkW5Mobil::ScreenRect(box, game.Ui->UiCamera()).Contains(middle))
            return true;
    return false;
}

/// Not of the HUD, nor of a legacy window whose place a newer one takes.
bool IsOfAWindow(const Selectable& button)
{
    constexpr std::string_view others[] = {
        "Davet",             // a question, which has its own "no"
        "W5BasarimIpucu",    // signs in the world
        "NUIHappyFightingWaitDlg",
        "NewbieSceneSelect",    // a village has to be chosen; its texts do that as well as its buttons
    };
    for (Ref<Engine::Node> node = &button.MyNode(); node; node = node->Parent())
        if (const auto group = node->Find<Engine::Ui::Group>();
            (group && group->Alpha() == 0) || node->Find<UI::ZelkW5Hud>() || std::ranges::count(others, node->Name) > 0)
            return false;
    return button.MyNode().Active();
}

/// All that is shown stands on the screen, and a finger reaches it.
void ExpectWithinReach(PlayedGame& game, const std::vector<Ref<Button>>& shown)
{
    std::vector<Ref<Box>> panels;
    for (const Ref<Button>& button : shown) {
        if (!button || !IsOfAWindow(*button))
            continue;
        const Ref<Box> piece = Box::Of(button->MyNode());
        if (IsScrolledAway(game, piece))
            continue;
        if (const Ref<Box> panel = PanelOf(*button); panel && std::ranges::count(panels, panel) == 0) {
            panels.push_back(panel);
            const Engine::Rect at = UI::ZelkW5Mobil::ScreenRect(panel, game.Ui->UiCamera()), safe = UI::ZelkW5Mobil::SafeArea();
            const float frame = safe.Height / 100;    // it stands out a little
            EXPECT_TRUE(at.X >= safe.X + frame && at.Right() <= safe.Right() - frame && at.Y >= safe.Y + frame
                        && at.Top() <= safe.Top() - frame)
                << PathOf(game, panel->MyNode()) << Base::Format(" reaches {0} {1} {2} {3}", at.X, at.Y, at.Right(), at.Top());
        }
        if (!button->Usable() || SelfTests::Eyes::IsUncovered(*button))
            continue;
        const auto above = Engine::Ui::EventSystem::Current()->TopHit(SelfTests::Eyes::MiddleOf(*piece)).Node;
        const std::string what = above ? PathOf(game, *above) : "nothing";
        EXPECT_TRUE(Base::Contains(what, "W5SavasSonucu"))    // the result of a battle comes when that ends
            << PathOf(game, button->MyNode()) << " is covered by " << what;
    }
}

// In millimetres, on a phone of 6.5 inches. Letters of 2 and controls of 5.5 are the aim; pages that hold much come down to these.
constexpr float ScreenHeight = 67.7f, SmallestLetters = 1.5f, SmallestReach = 4.7f;

/// What a finger hits of a control: more than is painted.
Vec2 ReachOf(PlayedGame& game, const Selectable& button)
{
    Vec2 reach;
    for (const Ref<Engine::Ui::Graphic>& picture : button.MyNode().All<Engine::Ui::Graphic>()) {
        const Engine::Rect area = picture->HitInsets().Within(picture->Box().Area());
        const Vec2 size = UI::ZelkW5Mobil::ScreenRect(&picture->Box(), game.Ui->UiCamera()).Size()
                          * Vec2{area.Width / picture->Box().Width(), area.Height / picture->Box().Height()};
        if (picture->PointerTarget && std::min(size.X, size.Y) > std::min(reach.X, reach.Y))
            reach = size;
    }
    return reach;
}

/// No letters are too small for the eye, no control for a finger.
void ExpectLargeEnough(PlayedGame& game, const std::vector<Ref<Button>>& shown)
{
    const float millimetre = float(Engine::Screen::Height()) / ScreenHeight;
    std::vector<Ref<Selectable>> controls(shown.begin(), shown.end());
    std::vector<Ref<Box>> panels;
    for (const Ref<Button>& button : shown)
        if (const Ref<Box> panel = button && IsOfAWindow(*button) ? PanelOf(*button) : nullptr;
            panel && std::ranges::count(panels, panel) == 0) {
            panels.push_back(panel);
            for (const Ref<Selectable>& control : panel->MyNode().All<Selectable>())
                if (!control->MyNode().Find<Button>() && !control->MyNode().Find<Engine::Ui::ScrollBar>())
                    controls.push_back(control);
        }
    for (const Ref<Selectable>& control : controls) {
        if (!control || !IsOfAWindow(*control) || IsScrolledAway(game, Box::Of(control->MyNode())))
            continue;
        Vec2 reach = ReachOf(game, *control) / millimetre;
        if (std::min(reach.X, reach.Y) < SmallestReach) {    // of a window that has just opened: it grows within a second
            game.Wait(1);
            if (!control)
                continue;
            reach = ReachOf(game, *control) / millimetre;
        }
        EXPECT_TRUE(std::min(reach.X, reach.Y) >= SmallestReach || !control->Usable())
            << PathOf(game, control->MyNode()) << Base::Format(" is {0:0.0} x {1:0.0} mm", reach.X, reach.Y);
    }
    for (const Ref<Box>& panel : panels)
        for (const Ref<Engine::Ui::Label>& label : panel->MyNode().All<Engine::Ui::Label>()) {
            const float scale =
                UI::ZelkW5Mobil::ScreenRect(&label->Box(), game.Ui->UiCamera()).Height / std::max(1.0f, label->Box().Height());
            const float letters = label->FontSizeInUse() * scale / millimetre;
            const bool isPicture =
                Base::Contains(PathOf(game, label->MyNode()), "/Tuval/");    // the guide shows the game in small
            EXPECT_TRUE(letters >= SmallestLetters || isPicture || !SelfTests::Judges::IsSeen(*label))
                << PathOf(game, label->MyNode()) << Base::Format(" has letters of {0:0.00} mm: ", letters)
                << SelfTests::Judges::Shown(*label);
        }
}

/// What has no corner for it, a phone's back key closes.
void ExpectBackKeyCloses(PlayedGame& game, const std::vector<Ref<Button>>& shown)
{
    const auto open = [&] {
        const auto still = std::ranges::find_if(shown, [](const Ref<Button>& button) { return button && IsOfAWindow(*button); });
        return still == shown.end() ? "" : PathOf(game, (*still)->MyNode());
    };
    for (int presses = 0; presses < 3 && !open().empty(); presses++) {
        game.Press(Engine::Key::Escape);
        game.Wait(1);
    }
    EXPECT_EQ(open(), "");
}

bool Closes(const Button& button)
{
    const std::string name = Base::ToLower(button.MyNode().Name);
    return name == "x" || name == "kapat" || name == "w5kapat" || name.ends_with("close") || name.starts_with("closebtn");
}

}

/// Whatever opens has a corner that closes it again, if it shows one. On a phone all of it is done by fingers.
TEST(CloseButtons, CloseTheirWindows)
{
    const struct {
        const char* Name;
        PlayOptions Options;
    } games[] = {{"second generation", {}},
                 {"legacy", {.LegacyHud = true}},
                 {"phone", {.Phone = true, .Arguments = {"-zelkMobileMul", "1.87"}, .Screen = Engine::Vec2{1600, 720}}},
                 {"phone with a notch",
                  {.Phone = true,
                   .Arguments = {"-zelkMobileMul", "1.87", "-zelkGuvenliAlan", "66,0,0,30"},
                   .Screen = Engine::Vec2{1280, 576}}}};
    for (auto [name, options] : games) {
        SCOPED_TRACE(name);
        options.Level = 49;
        options.Company = true;
        PlayedGame game(options);
        int32_t closed = 0;
        WholeGame::ForAllThatOpens(game, [&](const std::vector<Ref<Button>>& shown) {
            if (options.Phone)
                ExpectWithinReach(game, shown), ExpectLargeEnough(game, shown);
            for (const Ref<Button>& button : shown) {
                if (!button || !button->MyNode().Active() || !button->Interactable() || !Closes(*button)
                    || !WholeGame::IsOnTop(game, *Box::Of(button->MyNode())))
                    continue;
                const std::string window = PathOf(game, button->MyNode());
                WholeGame::Press(game, *Box::Of(button->MyNode()));
                game.Wait(1);
                EXPECT_FALSE(button && button->MyNode().Active()) << window << " doesn't close it";
                closed++;
            }
            if (options.Phone)
                ExpectBackKeyCloses(game, shown);
        });
        EXPECT_GT(closed, 15);
    }
}
