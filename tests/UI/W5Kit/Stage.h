/*
 * Gives the tests of this kit their surroundings: a clean world, a theme in use, a 1920 by 1080
 * screen, a canvas and an event system. Fixtures derive from it, build their boxes under Game and
 * move time on by hand with Frames. Theme, mobile mode, arguments and screen size are shared by
 * the whole process, so the destructor sets them again for whatever test comes next.
 */
#pragma once

#include "Engine/Core/Application.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/Screen.h"
#include "Engine/Core/World.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/EventSystem.h"
#include "Game/Start/ZelkMobileMode.h"
#include "TestData/CleanWorld.h"
#include "TestData/Until.h"
#include "UI/W5Kit/ZelkW5Scale.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Theme.h"

#include <gtest/gtest.h>

namespace Zelk::UI {

/// A canvas on a screen, with the theme's own values and no pictures, as on a desktop.
struct KitStage : testing::Test {
    TestData::CleanWorld Clean;
    Ref<Canvas> Game;
    std::shared_ptr<ZelkW5Theme> Look = std::make_shared<ZelkW5Theme>();

    KitStage()
    {
        ZelkW5Theme::Use(Look);
        Game::ZelkMobileMode::ForTests(false, 0);
        Engine::Screen::PutSize(1920, 1080);
        Game = Canvas::Create("Canvas");
        Engine::Ui::EventSystem::Ensure();
        Engine::World::Frame(0.02f);
    }
    void BePhone(float factor = 1)
    {
        Game::ZelkMobileMode::ForTests(true, factor);
        Engine::Application::SetArguments({"-zelkMobile"});
    }
    ~KitStage() override
    {
        ZelkW5Theme::Use(nullptr);
        Game::ZelkMobileMode::ForTests({}, 0);
        Engine::Application::SetArguments(_arguments);
        Engine::Screen::PutSize(1280, 720);
    }

    static void Frames(int count = 1, float seconds = 0.02f)
    {
        for (int i = 0; i < count; i++)
            Engine::World::Frame(seconds);
    }
    static void AwaitSkin()    // it is read in the background
    {
        if (!ZelkW5Skin::Ready())
            ZelkW5Skin::Boot();
        TestData::Until(&ZelkW5Skin::Ready);
    }
    static void Press(Engine::Key key)
    {
        // Down and up get a frame of their own, or code that looks at the keys once a frame could
        // miss the press.
        Engine::Input::PutKey(key, true);
        Frames();
        Engine::Input::PutKey(key, false);
        Frames();
    }

private:
    // Copied while the members are initialised, so before BePhone can replace the arguments; the
    // destructor hands this copy back.
    const std::vector<std::string> _arguments = Engine::Application::Arguments();
};

}
