/*
 * Sets off the player's actions, by key and by button, and demands that each changes something a
 * player would notice or posts a notice. A snapshot of screen, hero and camera is taken as a set
 * of strings. IsNoticed waits until two snapshots agree, acts, and then watches for a difference;
 * CloseAll clears up before the next action, as what stays open could hide the next effect. The
 * last test goes the other way and holds the guide's list of keys against the default settings.
 */
#include "Engine/Assets/Assets.h"
#include "Engine/Core/Keys.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Graphic.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Character/ZelkStance.h"
#include "Features/Character/ZelkWeaponStance.h"
#include "Features/Running.h"
#include "Features/Skills/ZelkSkillBar.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkUiNotify.h"
#include "Game/Settings/ZelkIniFile.h"
#include "Game/Settings/ZelkKeyBindings.h"
#include "Game/Units/ZelkAvatar.h"
#include "SelfTests/Hands.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Guide/ZelkGuideContent.h"
#include "UI/Hud/ZelkW5Hud.h"
#include "UI/Hud/ZelkW5SecondBar.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Kit/ZelkPlayerCursor.h"
#include "UI/PlayerAction.h"
#include "UI/Season/ZelkW5TalvorSeasonUi.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/Whole/WholeGame.h"
#include "UI/ZelkGameUi.h"

#include <gtest/gtest.h>

#include <set>

using namespace Zelk;
using namespace Zelk::UI;
namespace Keys = Settings::ZelkKeyBindings;

namespace {

/// All that a player notices: what stands on the screen and what it reads, what his hero does, and where he looks.
using Noticed = std::set<std::string>;

void Look(const Node& node, Noticed& seen)
{
    const auto group = node.Find<Group>();
    // Ends the walk for the whole branch, so children of a hidden node aren't seen either, even if
    // they are active themselves.
    if (!node.ActiveSelf() || (group && group->Alpha() == 0))
        return;
    if (const auto graphic = node.Find<Graphic>(); graphic && graphic->Enabled()) {
        std::string text = node.Find<Label>() ? node.Find<Label>()->ShownText() : "";
        // The price is that a counter going from 9 to 10 isn't noticed, while a change in its
        // letters is.
        std::erase_if(text, [](char c) { return c >= '0' && c <= '9'; });    // clocks go on by themselves
        // The id keeps two nodes with the same name and text apart, which a set would otherwise
        // merge.
        seen.insert(Base::Format("{0} {1} {2}", node.Id(), node.Name, text));
    }
    for (const auto& child : node.Children())
        Look(*child, seen);
}

Noticed Now(PlayedGame& game)
{
    Noticed seen;
    // Only the outermost canvases are started from; one that lies within another is reached
    // through its parent's children.
    for (const Canvas* const canvas : Canvas::Drawn())
        if (!canvas->MyNode().Parent() || !canvas->MyNode().Parent()->FindAbove<Canvas>())
            Look(canvas->MyNode(), seen);
    const Game::ZelkAvatar& hero = *game.Client->Self;
    const Game::ZelkFollowCamera& camera = *game.Client->camRig;
    Character::ZelkStance& stance = *Systems::Running<Character::ZelkStance>();
    // Rounded, so that tiny movements don't count as an effect: 12.31 and 12.34 both read 12.3.
    seen.insert(Base::Format("hero {0:F1} {1:F1} {2:F1}", hero.Pos2().X, hero.Pos2().Y, hero.MyNode().WorldPosition().Y));
    seen.insert(Base::Format("sits {0}, runs {1}", stance.SelfSitting(), stance.SelfRunning()));
    seen.insert(Base::Format("weapon {0}", Character::ZelkWeaponStance::Instance->HoldOf(hero.crid)));
    seen.insert(Base::Format("camera {0:F1} {1:F2} {2:F1}", camera.yaw, camera.pitch, camera.distance));
    return seen;
}

/// What has been closed fades out, and messages go after a while.
Noticed Settled(PlayedGame& game)
{
    Noticed before, now = Now(game);
    // The first snapshot is compared with an empty set, so there is at least one wait. After 40
    // looks, 12 seconds, the latest snapshot is returned even if the screen still changes.
    for (int looks = 0; looks < 40 && now != before; looks++) {
        game.Wait(0.3f);
        before = std::exchange(now, Now(game));
    }
    return now;
}

bool IsNoticed(PlayedGame& game, const std::function<void()>& act)
{
    constexpr int looks = 8;
    // Taken once the screen is at rest, else a window still fading from the action before would
    // pass for an effect of this one.
    const Noticed before = Settled(game);
    bool told = false;    // what stands on the screen already isn't repeated
    // Subscribed only after the screen has settled, so that notices from before the act don't
    // count.
    const auto heard = ZelkUiNotify::Posted.Subscribe([&](const auto&) { told = true; });
    act();
    // Looks every 0.1 seconds for up to 0.8, and returns at the first change, so that an effect
    // which soon vanishes is caught too.
    for (int look = 0; look < looks; look++) {
        game.Wait(0.1f);
        if (told || Now(game) != before)
            return true;
    }
    return false;
}

void CloseAll(PlayedGame& game)
{
    ZelkPlayerCursor::Cancel();
    ZelkMsgBallUi::EscCancel();
    if (game.Ui->Chat->Typing())
        game.Ui->Chat->CancelTyping();
    // The limit keeps a window that Escape can't close from holding up the test for good.
    for (int presses = 0; presses < 10 && ZelkW5Esc::AnyOpen(); presses++) {
        game.Press(Engine::Key::Escape);
        game.Wait(0.3f);
    }
}

/// An empty place has nothing to say.
void FillTheBars()
{
    constexpr int32_t attack = 0;    // the slot of a skill that everybody has
    for (int32_t i = 0; i < ZelkW5SecondBar::Count; i++) {
        Skills::ZelkSkillBar::Instance->Assign(i, Skills::ZelkQuickKind::Skill, attack);
        EXPECT_FALSE(ZelkW5SecondBar::Get().Assign(i, Skills::ZelkQuickKind::Skill, attack));
    }
}

void PressKeyOf(PlayedGame& game, const PlayerAction& action)
{
    using SelfTests::Hands::Chord;
    Engine::Key key = action.Row.Usual;
    int32_t flags = Keys::FlagNone;
    // The usual key and no flag stand unless a binding replaces them. A failure here leaves only
    // this function, without a press, and the test goes on with the next action.
    ASSERT_TRUE(Keys::TryGet(action.Row.Key, key, flags) || key != Engine::Key::None) << action.Row.Key;
    // One modifier at most is played, and whatever isn't Ctrl is taken for Alt.
    if (flags == Keys::FlagNone)
        game.Press(key);
    else
        game.Play(Chord(flags == Keys::FlagCtrl ? Engine::Key::LeftControl : Engine::Key::LeftAlt, key));
}

/// On a phone its menu is opened before, and closes by itself unless the button is grey.
void PressButton(PlayedGame& game, const Ref<Box>& button)
{
    const Ref<ZelkW5Hud>& hud = ZelkW5Hud::Instance;
    const bool inMenu = hud && hud->MobileMenuTop && hud->InRows(button);
    if (inMenu) {
        game.Play(SelfTests::Hands::Tap("MenuDugmesi"));
        game.Wait(0.3f);
    }
    WholeGame::Press(game, *button);
    // Tapped only while the menu is still open, since the same button would otherwise open it
    // again.
    if (inMenu && hud->MobileMenuOpen())
        game.Play(SelfTests::Hands::Tap("MenuDugmesi"));
}

}

TEST(PlayerActions, EachKeyDoesSomethingOrSaysWhyNot)
{
    PlayedGame game({.Level = 30});
    game.Command(".skills");
    FillTheBars();
    // The counter-check: doing nothing must go unnoticed. If the idle screen changed by itself,
    // each action below would pass without having done anything.
    EXPECT_FALSE(IsNoticed(game, [] {})) << "else this finds nothing";
    size_t keys = 0;
    for (const PlayerAction* const action : PlayerAction::All()) {
        if (!action->HasKey() || !action->IsOffered())
            continue;
        keys++;
        EXPECT_TRUE(IsNoticed(game, [&] { PressKeyOf(game, *action); })) << action->Row.Key << " " << action->KeyTitle();
        CloseAll(game);
        // These flip something that CloseAll doesn't put back, so a second press does it before
        // the next action is judged.
        if (action->Row.Key == "CLEAR_SCREEN1" || action->Row.Key == "HideOrShowOtherPlayer1" || action->Row.Key == "STAND_SIT1")
            PressKeyOf(game, *action);    // as it was
    }
    // Guards the filter above: if hardly any action were offered or had a key, the loop would pass
    // with nothing tried.
    EXPECT_GE(keys, 60u);
}

TEST(PlayerActions, EachButtonDoesSomethingOrSaysWhyNot)
{
    for (const char* const kind : {"desktop", "phone", "legacy"}) {
        // Compared as string views, because == on two char pointers would compare addresses and
        // not the text.
        const bool phone = kind == std::string_view("phone"), legacy = kind == std::string_view("legacy");
        PlayedGame game({.Level = 30, .LegacyHud = legacy, .Phone = phone, .Arguments = {"-zelkKindred"}});
        EXPECT_FALSE(IsNoticed(game, [] {})) << "else this finds nothing";
        size_t buttons = 0;
        for (const PlayerAction* const action : PlayerAction::All()) {
            const Ref<Box> button = PlayerActionButton::Of(action->Row.Name);
            // Not every HUD has a button for every action, so missing ones are passed over, and
            // the least numbers below see to it that enough were pressed.
            if (!button || !button->MyNode().Active() || !action->IsOffered())
                continue;
            buttons++;
            EXPECT_TRUE(IsNoticed(game, [&] { PressButton(game, button); })) << kind << " " << action->Title();
            CloseAll(game);
        }
        EXPECT_GE(buttons, legacy ? 15u : 23u) << kind;
    }
}

TEST(PlayerActions, TheGuideNamesEachKeyThatExists)
{
    PlayedGame game({.Arguments = {"-zelkUretim", "-zelkKindred"}});
    // The rows are read only once the season's window is visible.
    game.Until("the season", [] { return ZelkW5TalvorSeasonUi::Instance && ZelkW5TalvorSeasonUi::Instance->Visible; });
    std::set<std::string> named;
    for (const ZelkGuideContent::KeyRow& row : ZelkGuideContent::KeyRows())
        named.insert(row.Binding);
    const auto defaults = Engine::Assets::Load<Engine::Assets::TextFile>("Zelk/ayar_varsayilan");
    // Only names that end in 1 are asked for, such as STAND_SIT1. The check goes one way: a row in
    // the guide without a default is no failure.
    for (const auto& entry : Settings::ZelkIniFile::Parse(defaults->Text).Entries())
        if (entry.Section == "DefaultOpt" && entry.Key.ends_with('1'))
            EXPECT_TRUE(named.contains(entry.Key)) << entry.Key;
}
