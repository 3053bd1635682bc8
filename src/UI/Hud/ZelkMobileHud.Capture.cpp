/*
 * Saves a picture of the game window as a PNG in the application's own folder.
 */
#include "UI/Hud/ZelkMobileHud.h"

#include "Base/Files.h"
#include "Base/Format.h"
#include "Base/Log.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Folders.h"
#include "Engine/Core/Screen.h"
#include "Engine/Render/Graphics.h"

namespace Zelk::UI {

// The name is taken by value because the routine outlives the call: it first waits for the frame
// to be finished.
Engine::Routine ZelkMobileHud::Capture(std::string name)
{
    co_await Engine::EndOfFrame();
    if (!Engine::Graphics::CanDraw())
        co_return;
    // The size is part of the name, as in menu_1280x720.png, so different resolutions do not
    // overwrite each other.
    const auto file = Engine::Application::PersistentFolder() / "m2tur"
                      / Base::Format("{0}_{1}x{2}.png", name, Engine::Screen::Width(), Engine::Screen::Height());
    Base::Files::Write(file, Engine::Graphics::WindowPicture()->Read().Png(false));
    Base::Log::Info("[M2-TUR] ekran {0}", file.string());
}

}
