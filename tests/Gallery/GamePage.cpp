#include "Gallery/GamePage.h"

#include "Engine/Core/Application.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Graphics.h"
#include "Engine/Weather/Weather.h"
#include "Game/Client/ZelkGameClient.h"
#include "Presentation/Grafik/ZelkGrafik.h"

using namespace Zelk::Engine;

namespace Gallery {

namespace {

/// Drawing in software takes long: the way into the world isn't drawn at all, and the world only at the end.
void Play(const std::function<void(PlayedGame&)>& play, PlayOptions options)
{
    if (Application::HasArgument("--phone")) {
        options.Phone = true;
        options.Arguments.insert(options.Arguments.end(), {"-zelkMobileMul", "1.87"});    // of 720 lines in 6.5 inches
    }
    if (const std::string quality = Application::Argument("--quality"); !quality.empty())
        options.Arguments.insert(options.Arguments.end(), {"-zelkGrafik", quality});
    const bool interfaceAlone = Application::HasArgument("--interface");    // the game has arguments of its own
    const bool isOffScreen = Graphics::Device() == Graphics::Kind::OffScreen;
    if (isOffScreen)
        Graphics::Close();
    std::shared_ptr<PlayedGame> game;
    Zelk::Base::Guard::Run("entering", [&] {
        game = std::make_shared<PlayedGame>(options);
        game->Wait(4);    // until the greetings have faded
    });
    const auto draw = [isOffScreen] {
        if (isOffScreen && Graphics::Device() == Graphics::Kind::Null)
            Graphics::Open(Graphics::Kind::OffScreen);
    };
    if (!interfaceAlone)    // some pages need to see what they have done
        draw();
    if (!game)
        return draw();
    Page::Leave = [game] {};

    const Ref<Camera> camera = game->Client->cam;
    constexpr uint32_t interfaceOnly = 1 << 5;
    const uint32_t layers = std::exchange(camera->LayerMask, camera->LayerMask & interfaceOnly);
    const Ref<WeatherCamera> noWeather = camera->MyNode().Add<WeatherCamera>();
    const Zelk::Base::Subscription plain = Camera::BeforeRender.Subscribe([&](Camera& drawing) {
        if (&drawing == camera.Get())
            drawing.PostProcessing = drawing.Hdr = drawing.Multisampling = false;
    });
    Zelk::Base::Guard::Run("playing", [&] { play(*game); });
    game->Wait(0.35f);    // windows take a moment to open
    if (interfaceAlone)
        return draw();
    camera->LayerMask = layers;
    noWeather->DestroyNow();
    Zelk::Grafik::ZelkGrafik::ConfigureCamera(camera);
}

}

GamePage::GamePage(std::string_view name, std::function<void(PlayedGame&)> play, PlayOptions options)
    : Page(name, [play = std::move(play), options = std::move(options)] { Play(play, options); }, 2)
{}

}
