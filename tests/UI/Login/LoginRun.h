/*
 * A base for login tests that starts the game with a sample client and plays the user through
 * clicks, keys and typed text. Open has to come first, as it finds the login screens that the
 * other helpers read through Ui; LogIn calls it itself and goes on to the character selection. The
 * helpers wait for a state and then let the screen come to rest.
 */
#pragma once

#include "Engine/Core/Application.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/Screen.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/Label.h"
#include "Net/ZelkNetConfig.h"
#include "Stage/GameRun.h"
#include "TestData/SampleClient.h"
#include "UI/Login/ZelkW5LoginUi.h"

#include <gtest/gtest.h>

namespace Zelk::UI {

/// The game as a developer starts it, and a player who clicks and types.
class LoginRun : public testing::Test, public GameRun {
protected:
    using Screen = ZelkW5LoginUi::Screen;
    using Key = Engine::Key;
    using Profession = Protocol::Game::Profession;

    Ref<ZelkW5LoginUi> Ui;

    LoginRun()
    {
        Engine::Screen::PutSize(1920, 1080);
        Engine::Application::SetArguments({"-zelkClient", TestData::SampleClient().string(), "-zelkBuildTest"});
        // Cleared so that no remembered account fills the fields before a test types into them.
        Client->config->user.clear();
        Client->config->passwordMd5.clear();
    }
    ~LoginRun() override { Engine::Screen::PutSize(1280, 720); }

    void Open()    // the first screen
    {
        // The assignment is meant: each try stores what it finds, and the wait ends once Ui is
        // set.
        Until("login screens", [&] { return bool(Ui = Engine::FindAny<ZelkW5LoginUi>()); });
        Rest();
    }
    void LogIn()
    {
        Open();
        Type("Hesap", "ayla");
        // Tab moves on to the password field, and the frame after the text lets it arrive before
        // Return.
        Press(Key::Tab);
        Engine::Input::PutText("secret");
        Frame();
        Press(Key::Return);
        Reach(Screen::Select);
    }
    void Reach(Screen screen)
    {
        // The new screen can be current while the dip between screens still runs, so both are
        // checked.
        Until("a screen", [&] { return Ui->Current() == screen && !Ui->Dipping(); });
        Rest();
    }
    void Rest()    // until nothing moves any more
    {
        for (int i = 0; i < 50; i++)
            Frame();
    }

    using GameRun::Type;
    // The overloads here would hide the inherited one-argument Type, which the using line brings
    // back for the call after the click.
    void Type(std::string_view field, std::string text) { Type(See(field), std::move(text)); }
    void Type(const Box& field, std::string text)
    {
        Click(field);
        Type(std::move(text));
    }

    // What the player reads.
    std::string Read(std::string_view name) const { return See(name).Find<Label>()->ShownText(); }
    std::string Names() const    // of the characters, in the order of the cards
    {
        std::string names;
        // Ends at the first index without a name, so the number of characters need not be known.
        for (int32_t i = 0; Ui->UnitName(i); i++)
            names += (i ? " " : "") + *Ui->UnitName(i);
        return names;
    }
    std::string NewName() const { return Ui->NameInputRect()->Find<InputField>()->Text(); }
};

}
