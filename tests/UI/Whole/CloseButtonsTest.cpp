#include "Base/Text.h"
#include "Engine/Ui/Canvas.h"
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

/// Whatever opens has a corner that closes it again, if it shows one.
TEST(CloseButtons, CloseTheirWindows)
{
    for (const bool legacy : {false, true}) {
        SCOPED_TRACE(legacy ? "legacy" : "second generation");
        PlayedGame game({.Level = 49, .LegacyHud = legacy, .Company = true});
        int32_t closed = 0;
        WholeGame::ForAllThatOpens(game, [&](const std::vector<Ref<Button>>& shown) {
            for (const Ref<Button>& button : shown) {
                if (!button || !button->MyNode().Active() || !button->Interactable() || !Closes(*button)
                    || !WholeGame::IsOnTop(game, *Box::Of(button->MyNode())))
                    continue;
                std::string window = button->MyNode().Name;
                for (auto node = button->MyNode().Parent(); node && node != &game.Ui->canvas->MyNode(); node = node->Parent())
                    window = node->Name + "/" + window;
                game.Click(*Box::Of(button->MyNode()));
                game.Wait(1);
                EXPECT_FALSE(button && button->MyNode().Active()) << window << " doesn't close it";
                closed++;
            }
        });
        EXPECT_GT(closed, 15);
    }
}
