/*
 * Decides where the program draws and applies the command line's wishes for the window.
 * OpenDisplay settles between no drawing at all, drawing off-screen and a real window;
 * TakeScreenSwitches then works out size and mode and hands them to Screen, so main calls it
 * second.
 */
#include "App/Display.h"

#include "Base/Numbers.h"
#include "Base/Switch.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Screen.h"
#include "Engine/Core/Window.h"
#include "Engine/Render/Graphics.h"

namespace Zelk::App {

using namespace Engine;
using Base::Switch;

namespace {

const Switch screenWidth("-screen-width", "the window's width", "PIXELS", Switch::Players);
const Switch screenHeight("-screen-height", "the window's height", "PIXELS", Switch::Players);
const Switch fullScreen("-screen-fullscreen", "1: on the whole screen", "0|1", Switch::Players);
const Switch windowMode("-window-mode", "on the whole screen: exclusive or borderless", "MODE");
const Switch popupWindow("-popupwindow", "on the whole screen, without a frame");
const Switch offScreen("-offscreen", "draws without a window");

}

std::unique_ptr<Window> OpenDisplay(bool mayHideItself)
{
    // Asked first: a batch run opens no Graphics at all, even with -offscreen.
    if (Application::IsBatch())
        return nullptr;
    const bool hasDisplay = Application::Environment("DISPLAY") || Application::Environment("WAYLAND_DISPLAY");
    if (offScreen.IsGiven() || (!hasDisplay && mayHideItself)) {
        Graphics::Open(Graphics::Kind::OffScreen);
        return nullptr;
    }
    auto window = std::make_unique<Window>("Zelk", 1280, 720);
    // Graphics gets a plain pointer, while the caller owns the window; main keeps it until after
    // Graphics::Close.
    Graphics::Open(Graphics::Kind::Window, window.get());
    return window;
}

void TakeScreenSwitches()
{
    const auto width = Base::ParseInt(screenWidth.Value());
    const auto height = Base::ParseInt(screenHeight.Value());
    const std::string asked = windowMode.Value();
    const bool isFull = fullScreen.Value() == "1" || asked == "borderless" || popupWindow.IsGiven();
    // "exclusive" wins over the other switches, even over "-screen-fullscreen 0".
    const Screen::Mode mode = asked == "exclusive" ? Screen::Mode::Exclusive
                              : isFull             ? Screen::Mode::Borderless
                                                   : Screen::Mode::Windowed;
    // Fills in the side that was not asked for: with a current size of 1280 by 720, "-screen-width
    // 1600" alone gives 1600 by 720. With no switch given, Screen::Set is not called and the size
    // stays as it was.
    const Screen::Resolution usual = mode == Screen::Mode::Windowed ? Screen::Current() : Screen::DisplaySize();
    if (width || height || mode != Screen::Mode::Windowed)
        Screen::Set(width.value_or(usual.Width), height.value_or(usual.Height), mode);
}

}
