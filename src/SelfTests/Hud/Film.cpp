/*
 * Steps the game frame by frame, calls the caller's function before each wait, and writes what the
 * camera shows as numbered pictures. In batch mode it waits the same number of frames without
 * pictures, so the caller's function still gets each frame number.
 */
#include "SelfTests/Hud/Film.h"

#include "Base/Files.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Camera.h"
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/Pixels.h"
#include "SelfTests/Scenario.h"
#include "UI/W5Kit/ZelkW5Time.h"
#include "UI/W5Kit/ZelkW5UiFx.h"

#include <filesystem>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;

Routine Film(Engine::Ref<Scenario> play, std::string name, int32_t frames, std::function<void(int32_t frame)> each)
{
    constexpr float framesPerSecond = 30;
    const bool isDrawn = !Engine::Application::IsBatch();
    const std::filesystem::path folder = std::filesystem::path(play->shotFolder) / name;
    Restores capture;
    if (isDrawn) {
        std::filesystem::create_directories(folder);
        capture.Set(UI::ZelkW5Time::Capture, true);
        capture.Later([] { Engine::Time::SetCaptureStep(0); });
        // A step of 1/30 second ties the pictures to game time however long one takes to write:
        // 480 frames are 16 seconds.
        Engine::Time::SetCaptureStep(1 / framesPerSecond);
    }
    for (int32_t frame = 0; frame < frames; frame++) {
        if (each)
            each(frame);
        co_await (isDrawn ? Scenario::DrawnFrame() : Scenario::Frames(1));
        // Frame 7 becomes f_007.png, so the names sort in the order of the frames.
        if (isDrawn)
            Base::Files::Write(folder / Format("f_{0:000}.png", frame), Pixels::SeenBy(*play->client->cam).Png(false));
    }
    if (isDrawn)
        play->Step(Format("video: {0} ({1} kare, 30 fps, efektler {2})", folder.string(), frames,
                          UI::ZelkW5UiFx::Enabled() ? "açık" : "kapalı"));
    else
        play->Step("video yok, çizim kapalı: " + name);
}

}
