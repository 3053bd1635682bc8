#include "Base/Text.h"
#include "Engine/Ui/Canvas.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/ZelkGameUi.h"
#include "UI/Whole/WholeGame.h"

#include <gtest/gtest.h>

using namespace Zelk;
using Engine::Ref;
using Engine::Ui::Box;
using Engine::Ui::Button;

namespace {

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
                 {"phone", {.Phone = true, .Screen = Engine::Vec2{1600, 720}}},
                 {"phone with a notch",
                  {.Phone = true, .Arguments = {"-zelkGuvenliAlan", "66,0,0,30"}, .Screen = Engine::Vec2{1280, 576}}}};
    for (auto [name, options] : games) {
        SCOPED_TRACE(name);
        options.Level = 49;
        options.Company = true;
        PlayedGame game(options);
        int32_t closed = 0;
        WholeGame::ForAllThatOpens(game, [&](const std::vector<Ref<Button>>& shown) {
            for (const Ref<Button>& button : shown) {
                if (!button || !button->MyNode().Active() || !button->Interactable() || !Closes(*button)
                    || !WholeGame::IsOnTop(game, *Box::Of(button->MyNode())))
                    continue;
                std::string window = button->MyNode().Name;
                for (auto node = button->MyNode().Parent(); node && node != &game.Ui->canvas->MyNode(); node = node->Parent())
                    window = node->Name + "/" + window;
                const Ref<Box> corner = Box::Of(button->MyNode());
                const Engine::Rect at = UI::ZelkW5Mobil::ScreenRect(corner, game.Ui->UiCamera());
                const Engine::Rect safe = UI::ZelkW5Mobil::SafeArea();
                if (options.Phone)
                    EXPECT_TRUE(at.X >= safe.X && at.Right() <= safe.Right() && at.Y >= safe.Y && at.Top() <= safe.Top())
                        << window;
                WholeGame::Press(game, *corner);
                game.Wait(1);
                EXPECT_FALSE(button && button->MyNode().Active()) << window << " doesn't close it";
                closed++;
            }
        });
        EXPECT_GT(closed, 15);
    }
}
