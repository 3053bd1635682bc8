/*
 * Opens what the game has to open, in several set-ups, and checks that it can be closed again by
 * its corner or by Escape. On phones it also checks, before anything is closed, that the buttons
 * can be seen and hit with a finger, on the windows' other tabs too. WholeGame::ForAllThatOpens
 * hands a list of shown buttons to a callback, and the checks press buttons from that same list.
 * Because a press can remove or hide others, an entry is tested again when its turn comes.
 */
#include "Base/Text.h"
#include "Engine/Core/SceneSearch.h"
#include "Stage/PhoneScreen.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/Whole/WholeGame.h"

#include <gtest/gtest.h>

using namespace Zelk;
using Engine::Ref;
using Engine::Ui::Box;
using Engine::Ui::Button;
using PhoneScreen::IsOfAWindow;
using PhoneScreen::PathOf;

namespace {

// One failure for each fault, and none of them ends the test, so that a single run names them all.
void ExpectNone(const std::vector<std::string>& faults)
{
    for (const std::string& fault : faults)
        ADD_FAILURE() << fault;
}

/// A phone's player sees and reaches all of it.
void ExpectForFingers(PlayedGame& game, const std::vector<Ref<Button>>& shown)
{
    ExpectNone(PhoneScreen::OffScreen(shown));
    ExpectNone(PhoneScreen::Covered(shown));
    // The wait is spent only if something is too small at first sight; the second look is the one
    // that counts.
    if (!PhoneScreen::TooSmall(shown, PhoneScreen::Least).empty())    // touch areas grow within a second
        game.Wait(1);
    ExpectNone(PhoneScreen::TooSmall(shown, PhoneScreen::Least));
}

bool IsTab(const Button& button)
{
    return button.MyNode().FindAbove<UI::ZelkW5TabBar>() || button.MyNode().Name.starts_with("Sekme");
}

/// And so is what a window shows on its other tabs.
void ExpectTabsForFingers(PlayedGame& game, const std::vector<Ref<Button>>& shown)
{
    for (const Ref<Button>& tab : shown) {
        if (!tab || !IsOfAWindow(*tab) || !IsTab(*tab) || !WholeGame::IsOnTop(game, *Box::Of(tab->MyNode())))
            continue;
        SCOPED_TRACE(PathOf(tab->MyNode()));
        WholeGame::Press(game, *Box::Of(tab->MyNode()));
        game.Wait(1.5f);    // touch areas settle within a second
        // Searches the scene afresh, because the tab just pressed may show buttons that the list
        // from before doesn't hold.
        ExpectForFingers(game, Engine::FindAll<Button>());
    }
}

/// So does a phone's back key. The gems' window alone has only its corner.
void ExpectEscapeCloses(PlayedGame& game, const std::vector<Ref<Button>>& shown)
{
    // The path of the first window button that is still there, or an empty string. It is worked
    // out anew at each call, so it follows what the presses have closed.
    const auto open = [&] {
        const auto still = std::ranges::find_if(shown, [](const Ref<Button>& button) {
            return button && IsOfAWindow(*button) && !PathOf(button->MyNode()).starts_with("LingShiHeCheng/");
        });
        return still == shown.end() ? "" : PathOf((*still)->MyNode());
    };
    // Windows can lie on one another, so Escape gets up to three tries, and no further one once
    // nothing is open.
    for (int presses = 0; presses < 3 && !open().empty(); presses++) {
        game.Press(Engine::Key::Escape);
        game.Wait(1);
    }
    EXPECT_EQ(open(), "");
}

bool Closes(const Button& button)
{
    const std::string name = Base::ToLower(button.MyNode().Name);
    // Compared in lower case: "W5Kapat" fits as a whole, "BtnClose" by its end and "CloseBtn2" by
    // its start.
    return name == "x" || name == "kapat" || name == "w5kapat" || name.ends_with("close") || name.starts_with("closebtn");
}

}

/// Whatever opens has a corner that closes it again, if it shows one. On a phone all of it is done by fingers.
TEST(CloseButtons, CloseTheirWindows)
{
    const struct {
        const char* Name;
        PlayOptions Options;
        bool ByEscape = false;    // also what has a corner for it
    } games[] = {{"second generation", {}},
                 {"second generation, by Escape", {.Arguments = {"-zelkKindred", "-zelkUretim"}}, true},
                 {"legacy", {.LegacyHud = true}},
                 {"phone", {.Phone = true, .Arguments = {"-zelkMobileMul", "1.87"}, .Screen = Engine::Vec2{1600, 720}}},
                 {"phone with a notch",
                  {.Phone = true,
                   .Arguments = {"-zelkMobileMul", "1.87", "-zelkGuvenliAlan", "66,0,0,30"},
                   .Screen = Engine::Vec2{1280, 576}}}};
    // Taken by value, as the table is const and the level and company are still to be set.
    for (auto [name, options, byEscape] : games) {
        SCOPED_TRACE(name);
        options.Level = 49;
        options.Company = true;
        PlayedGame game(options);
        int32_t closed = 0;
        WholeGame::ForAllThatOpens(game, [&](const std::vector<Ref<Button>>& shown) {
            if (options.Phone) {
                ExpectForFingers(game, shown);
                ExpectTabsForFingers(game, shown);
            }
            for (const Ref<Button>& button : shown) {
                // In the Escape set-up no corner is pressed at all, so that what is open is left
                // for Escape to close.
                if (byEscape || !button || !button->MyNode().Active() || !button->Interactable() || !Closes(*button)
                    || !WholeGame::IsOnTop(game, *Box::Of(button->MyNode())))
                    continue;
                // Read before the press, since afterwards the button may be gone and the message
                // still has to name it.
                const std::string window = PathOf(button->MyNode());
                WholeGame::Press(game, *Box::Of(button->MyNode()));
                game.Wait(1);
                EXPECT_FALSE(button && button->MyNode().Active()) << window << " doesn't close it";
                closed++;
            }
            if (options.Phone || byEscape)
                ExpectEscapeCloses(game, shown);
        });
        // At least 16 corners must have been pressed, else a run in which Closes recognises
        // nothing would pass. By Escape the count stays at zero.
        EXPECT_TRUE(byEscape || closed > 15) << closed;
    }
}
