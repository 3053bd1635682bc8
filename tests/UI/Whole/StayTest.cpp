/*
 * Ends a stay in the world in several ways and checks what is left of it. For each entry of
 * Endings, BusyPlayer fills the game with windows, questions, half-written texts, a cooldown and a
 * death; then the ending is applied, and first the same character and later a second one enters.
 * The first has to find his texts and unread things again, the second nothing of them. Two more
 * tests cover the pointer hidden by the camera and a phone's menu. BusyPlayer binds the UI objects
 * once, when it is built, so they have to outlive leaving and entering.
 */
#include "Base/Text.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/Screen.h"
#include "Engine/Ui/InputField.h"
#include "Features/Chat/ZelkChatChannels.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Skills/ZelkSkills.h"
#include "Features/Trade/ZelkStall.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/Hands.h"
#include "Server/Core/GameServer.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Chat/ZelkW5PrivateChat.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Quests/QuestGame.h"
#include "UI/Settings/ZelkSystemMenuUi.h"
#include "UI/Social/ZelkW5MailUi.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5Windows.h"
#include "UI/Whole/WholeGame.h"
#include "UI/ZelkGameUi.h"

#include <gtest/gtest.h>

using namespace Zelk;
using Engine::Key;

namespace {

struct Ending {
    const char* Name;
    // A plain function pointer: the lambdas in Endings can't capture anything and get what they
    // need through game.
    void (*End)(PlayedGame& game);
};

void LoseLine(PlayedGame& game)
{
    // The server drops the line, so the client learns of it only over the connection. Waiting for
    // Failed keeps later steps from running while the client still believes it is connected.
    game.Server().Do([](auto& server) { server.DropAll(); });
    game.Until("the login", [&] { return game.Client->Phase == Net::NetPhase::Failed; });
}

constexpr Ending Endings[] = {
    {"to the characters", [](PlayedGame& game) { game.Leave(); }},
    {"to the login", [](PlayedGame& game) { game.Ui->SystemMenu->ToLogin(); }},
    {"a lost line", LoseLine},
    {"a gate that falls while the map changes",
     [](PlayedGame& game) {
         game.Client->SendChat(".goto 1", 1);
         // The line is cut only once the client is loading, so that the loss falls between two
         // maps and not into a settled world.
         game.Until("another map", [&] { return game.Client->Phase == Net::NetPhase::LoadingScene; });
         LoseLine(game);
     }},
};

/// A player in the middle of everything.
class BusyPlayer {
public:
    explicit BusyPlayer(PlayedGame& game) : _game(game) {}

    // The death comes last, so that the texts, the cooldown and the questions are set up while the
    // player still lives.
    void BeginEverything()
    {
        WholeGame::OpenEverything(_game);
        _game.Command("duvar yazısı");
        // Two talks with different fates: the whisper from 7 is left unread and counts in Queued,
        // the talk with 8 is opened and holds an unsent answer. Kept reports them apart, as
        // "whisper" and "answer".
        _talks.OnLine({.Channel = Chat::ChatChannel::Private, .Speaker = "Sel", .Text = "neredesin", .SpeakerGlobalId = 7});
        _talks.Open(8, "Bora");
        _talks.Find(8)->input->SetText("yarım fısıltı");
        _mail.BodyField()->SetText("yarım mektup");
        _chat.Open();
        _chat.Field->SetText("yarım satır");
        // One default entry is enough, as Kept only asks whether the log is empty.
        _game.Modules().Stall->SellLog = {{}};

        Skills::ZelkSkills& skills = *Skills::ZelkSkills::Instance;
        // Slot 3 is the one that ExpectOwnState looks at.
        skills.StartCooldown(skills.Slots[3], 600);
        const auto answered = [this] { _answers++; };
        UI::ZelkW5Modal::Show(UI::ZelkW5Windows::Instance->Scaled,
                              UI::ZelkW5Modal::YesOrNo(Markup("?"), {"Yes", "No"}, answered));
        UI::ZelkMsgBallUi::Ask("?", answered, "test", "");
        _game.Command(".die");
        _game.Until("death", [&] { return _game.Client->combat->Dead(); });
    }

    /// Outside the world, and for whoever comes next.
    void ExpectNothingOpen() const
    {
        EXPECT_FALSE(UI::ZelkW5Modal::IsOpen() || UI::ZelkMsgBallUi::ModalOpen());
        for (const auto& layer : UI::ZelkW5Esc::Layers())
            EXPECT_FALSE(layer.IsOpen()) << "order " << layer.order << ", " << Name(layer);
        // Both questions count into _answers, so 0 means that they were closed without their
        // callbacks being run.
        EXPECT_EQ(_answers, 0);
    }

    void ExpectOwnState() const
    {
        EXPECT_FALSE(_game.Client->combat->Dead());
        EXPECT_EQ(Skills::ZelkSkills::Instance->CooldownRemaining(3), 0);
    }

    /// What was written, or not read yet: all of it, or nothing.
    std::string Kept() const
    {
        const auto said = [&](const std::string& text) { return Base::Contains(_chat.LogText(), text); };
        // One word for each thing found, in a fixed order, so that a failed comparison shows at
        // once which one is missing or should not be there.
        std::vector<std::string> kept;
        if (said("duvar yazısı"))
            kept.push_back("chat");
        if (_talks.Queued() > 0)
            kept.push_back("whisper");
        // IsOpen comes first because the result of Find is dereferenced.
        if (_talks.IsOpen(8) && _talks.Find(8)->input->Text() == "yarım fısıltı")
            kept.push_back("answer");
        if (!_mail.BodyField()->Text().empty())
            kept.push_back("letter");
        if (!_game.Modules().Stall->SellLog.empty())
            kept.push_back("sales");
        _chat.Open();    // and stays so
        if (!_chat.Field->Text().empty())
            kept.push_back("line");
        return Base::Join(kept, " ");
    }

private:
    static std::string Name(const UI::ZelkW5Esc::Layer& layer)
    {
        // An owner that is no component, or none at all, gives "?" instead of a node's name.
        const auto* const component = dynamic_cast<Engine::Component*>(layer.owner.Object());
        return component ? component->MyNode().Name : "?";
    }

    // Has to stay the first member: they are initialised in this order, and _chat already reads
    // it.
    PlayedGame& _game;
    UI::ZelkChatBox& _chat = *_game.Ui->Chat;
    UI::ZelkW5PrivateChat& _talks = *UI::ZelkW5PrivateChat::Instance;
    UI::ZelkW5MailUi& _mail = *UI::ZelkW5MailUi::Instance;
    int _answers = 0;
};

}

class EndOfStay : public testing::TestWithParam<Ending> {};

TEST_P(EndOfStay, TakesEverythingButWhatWasWrittenOrNotRead)
{
    PlayedGame game({.Level = 49});
    game.Server().AddCharacter("Alp", "Umay", Protocol::Game::Profession(2), 49);
    BusyPlayer player(game);
    player.BeginEverything();
    GetParam().End(game);
    game.Wait(1);
    // Checked before anybody enters, so that it is the ending that must have cleared up and not
    // the next entry.
    player.ExpectNothingOpen();
    player.ExpectOwnState();

    game.Enter(0);
    EXPECT_EQ(player.Kept(), "chat whisper answer letter sales line");
    game.Leave();
    game.Enter(1);
    EXPECT_EQ(player.Kept(), "");
    player.ExpectNothingOpen();
    player.ExpectOwnState();
}

// The names go into the names of the tests, where gtest allows no spaces and no duplicates: "a
// lost line" becomes "alostline".
INSTANTIATE_TEST_SUITE_P(Whole, EndOfStay, testing::ValuesIn(Endings),
                         [](const auto& info) { return Base::Replace(info.param.Name, " ", ""); });

TEST(EndOfStay, GivesThePointerBackThatTurnedTheCamera)
{
    PlayedGame game;
    game.Point(Engine::Vec2{640, 420});
    // The button is held while the mouse moves 60 to the right, which hides the pointer. It is let
    // go only after the line is lost, so the release can't be what the world waited for to show
    // the pointer again.
    Engine::Input::PutButton(1, true);
    game.Frame();
    Engine::Input::PutMouse({700, 420});
    game.Frame();
    ASSERT_FALSE(Engine::Screen::CursorVisible());
    LoseLine(game);
    Engine::Input::PutButton(1, false);
    game.Wait(0.1f);
    EXPECT_TRUE(Engine::Screen::CursorVisible());
}

TEST(EndOfStay, ClosesAPhonesMenuBelowAWindow)
{
    PlayedGame game({.Phone = true});
    game.Play(SelfTests::Hands::Tap("MenuDugmesi"));
    QuestGame::TalkTo(game, QuestGame::Innkeeper, 240, 112);    // from now on the menu lies below
    game.Wait(0.5f);
    // Escape closes the talk and leaves the menu open; B then puts the bag over it. The menu is
    // therefore not the topmost piece when the player leaves.
    game.Press(Key::Escape);
    game.Press(Key::B);
    game.Wait(0.5f);
    ASSERT_TRUE(UI::HudPlaces::Instance->MobileMenuOpen());
    game.Leave();
    game.Wait(0.5f);
    EXPECT_FALSE(UI::HudPlaces::Instance->MobileMenuOpen());
}
