/*
 * Prepares what a gallery page of the W5 kit stands on: a loaded skin, a canvas with the
 * background picture, and a scaled root in which windows are placed and opened. Stage doesn't wait
 * for the skin, so a page that needs it calls AwaitSkin first.
 */
#include "Gallery/W5Stage.h"

#include "Engine/Core/Application.h"
#include "Engine/Core/World.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Image.h"
#include "Game/Start/ZelkMobileMode.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5Scale.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5UiFx.h"
#include "UI/W5Kit/ZelkW5Window.h"

#include <unistd.h>

namespace Gallery::W5 {

void AwaitSkin()
{
    if (!ZelkW5Skin::Ready())
        ZelkW5Skin::Boot();
    // Gives up after 10000 rounds of a millisecond's sleep and a frame, so ten seconds at the
    // least; it returns without a word then, and Ready may still be false.
    for (int i = 0; i < 10000 && !ZelkW5Skin::Ready(); i++) {
        usleep(1000);
        Zelk::Engine::World::Frame(0.01f);
    }
}

Ref<Box> Stage()
{
    using namespace Zelk::Game;
    ZelkMobileMode::ForTests(true, Zelk::Engine::Application::HasArgument(ZelkMobileMode::MulArg) ? 0 : 1);    // 0: as it says
    ZelkW5UiFx::WindowAnimOverride = false;
    Zelk::Engine::Ui::EventSystem::Ensure();
    const Ref<Canvas> canvas = Canvas::Create("Canvas");
    if (const auto& kit = ZelkW5Kit::Load())
        ZelkW5Ui::Img(ZelkW5Ui::Stretch("Background", &canvas->Box()), kit->background);
    return ZelkW5Scale::Root("W5Galeri", &canvas->Box());
}

Ref<ZelkW5Window> Window(const Ref<Box>& root, std::string_view title, Vec2 at, Vec2 size)
{
    const Ref<ZelkW5Window> window = ZelkW5Window::Create(root, "Pencere", std::string(title), size);
    window->Rect()->SetPosition(at);
    window->Open();
    return window;
}

}
