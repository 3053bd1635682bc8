/*
 * Takes the pictures of a run. Shot clears notices, counts glyphs, names the file, forces one
 * frame that is really drawn, reads it back, paints the pointer in and writes a PNG. A hosted
 * scenario hands its shots up, so numbering, glyph totals and the list of shots belong to the
 * outermost host.
 */
#include "SelfTests/Scenario.h"

#include "Base/Files.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Background.h"
#include "Engine/Core/Screen.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Graphics.h"
#include "Engine/Render/Picture.h"
#include "Engine/Render/RenderTexture.h"
#include "Engine/Render/Texture.h"
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/Gameplay/ZelkFpsOlcum.h"
#include "SelfTests/Glyphs.h"
#include "SelfTests/Preview/ZelkW5Olcu720.h"
#include "UI/Chat/ZelkW5PublicBand.h"
#include "UI/Kit/ZelkLinkCursor.h"
#include "UI/Kit/ZelkMsgBallUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
namespace Application = Engine::Application;
namespace Cursor = UI::ZelkLinkCursor;

namespace {

// Steps the band at most 40 times by 5 seconds, so 200 seconds of notices can run off; the bound
// keeps a band that stays shown from looping forever.
void HideNotices()
{
    constexpr int32_t most = 40;
    constexpr float seconds = 5;
    UI::ZelkMsgBallUi::ClearFloating();
    if (const auto band = UI::ZelkW5PublicBand::Instance)
        for (int32_t i = 0; i < most && band->Activity.Shown(); i++)
            band->Activity.Step(seconds);
}

/// The cursor in use; an arrow stands for the system's own.
void DrawPointer(Engine::Picture& image, Engine::Vec2 at)
{
    // Picture rows count upwards from the bottom, cursor rows here downwards from the top. With
    // the pointer at (100, 200) and a hot spot of (4, 3), left is 96 and top 203, so column 4 of
    // row 3 lands on (100, 200).
    const Engine::Vec2 hot = Cursor::Shown() ? Cursor::HotSpot(Cursor::Current) : Engine::Vec2();
    const int left = Base::RoundToInt(at.X - hot.X), top = Base::RoundToInt(at.Y + hot.Y);
    const auto blend = [&](int column, int row, const Engine::Color& over) {
        const int x = left + column, y = top - row;
        if (x >= 0 && x < image.Width && y >= 0 && y < image.Height)
            image.At(x, y) = Engine::Pixel::Of(Engine::Lerp(image.At(x, y).ToColor(), over, over.A));
    };
    if (const auto shown = Cursor::Shown()) {
        const Engine::Picture& cursor = shown->Pixels();
        for (int row = 0; row < cursor.Height; row++)
            for (int column = 0; column < cursor.Width; column++)
                blend(column, row, cursor.At(column, cursor.Height - 1 - row).ToColor());
        return;
    }
    constexpr int arrowHeight = 18, arrowWidth = 11;
    for (int row = 0; row < arrowHeight; row++) {
        // The width grows with the row: row 0 ends at column 0, row 8 at 11 * 8 / 17 = 5 and row
        // 17 at 11. The border is black, the inside white.
        const int last = arrowWidth * row / (arrowHeight - 1);
        for (int column = 0; column <= last; column++) {
            const bool isInside = column > 0 && column < last && row < arrowHeight - 1;
            const float shade = isInside ? 1 : 0;
            blend(column, row, {shade, shade, shade, 1});
        }
    }
}

}

// Both settings are global, so they are exchanged before the wait and put back after it. The frame
// between them is drawn even when the run otherwise skips frames.
Routine Scenario::DrawnFrame()
{
    const bool skipped = std::exchange(Engine::Graphics::SkipsFrames, false);
    constexpr int allTexturesMb = 4096;    // no frame before this one may have brought them to the device
    const int usualMb = std::exchange(Engine::Background::TextureUploads.BufferMb, allTexturesMb);
    co_await Engine::EndOfFrame();
    Engine::Background::TextureUploads.BufferMb = usualMb;
    Engine::Graphics::SkipsFrames = skipped;
}

Routine Scenario::Shot(std::string file, std::optional<Vec2> pointer)
{
    // The host's own Shot reads its own keepFloating, so the part's wish is lent to it for this
    // one picture.
    if (_host) {
        Restores floating;
        floating.Set(_host->keepFloating, keepFloating || _host->keepFloating);
        co_await _host->Shot(std::move(file), pointer);
        co_return;
    }
    if (Spec.CountsGlyphs || !Spec.Pictures.empty()) {
        if (!keepFloating)
            HideNotices();
        co_await Frames(2);
    }
    if (Spec.CountsGlyphs)
        CountGlyphs(file);
    ZelkW5Olcu720::Measure(Spec.Switch, file);
    // The number rises just for names without .png, so a file named in full leaves no gap in the
    // sequence.
    if (!file.ends_with(".png") && !Spec.Pictures.empty())
        file = Format(Spec.Pictures, ++_numbered, file, sizeTag);
    else if (!file.ends_with(".png"))
        file = file.starts_with('_') ? Format("{0}{1}{2}.png", Spec.Files, sizeTag, file)
                                     : Format("{0}{1}_{2}.png", Spec.Files, file, sizeTag);
    if (Application::IsBatch()) {
        Step("ekran yok, çizim kapalı: " + file);
        co_await Engine::EndOfFrame();    // the steps keep their frames
        co_return;
    }
    constexpr int32_t disturbedFrames = 3;
    ZelkFpsOlcum::SkipFrames(disturbedFrames);
    client->cam->Target = _target;
    co_await DrawnFrame();
    const std::string path = ShotPath(file);
    Engine::Picture picture = (Spec.UsesScreen ? Engine::Graphics::WindowPicture() : _target)->Read();
    if (pointer)
        DrawPointer(picture, *pointer);
    try {
        Base::Files::Write(path, picture.Png(false));
    } catch (const Base::IoError& error) {
        // A picture that can't be saved is a warning, and its path stays out of the shots.
        co_return Warn(std::string("ekran kaydedilemedi: ") + error.what());
    }
    AddShot(path);
    Step("ekran: " + path + (Spec.UsesScreen ? Format(" ({0}x{1})", Engine::Screen::Width(), Engine::Screen::Height()) : ""));
}

Routine Scenario::ShotWithNotices(std::string file)
{
    Restores floating;
    floating.Set(keepFloating, true);
    co_await Shot(std::move(file));
}

// Above a width of 2000 a minor picture is just measured, not taken: at 2560, main decides; at
// 1600, it makes no difference.
Routine Scenario::Look(std::string file, bool main)
{
    constexpr int32_t wide = 2000;
    if (main || width <= wide)
        co_await Shot(std::move(file));
    else
        ZelkW5Olcu720::Measure(Spec.Switch, file);
}

// Broken tags fail at once, while missing glyphs are summed over the shots and judged by WrapUp.
void Scenario::CountGlyphs(const std::string& shot)
{
    const Glyphs::Seen seen = Glyphs::Look();
    for (const std::string& line : seen.Lines)
        Step(line);
    Step(Format("[{0}] fontlar: {1}; eksik glif {2}", shot, seen.Fonts, seen.Missing));
    for (const std::string& text : seen.BrokenTags)
        Fail("kırık zengin metin etiketi görünüyor: " + text);
    missingGlyphs += seen.Missing;
}

// A file written twice is listed once, at its first place.
void Scenario::AddShot(const std::string& path)
{
    if (_host)
        return _host->AddShot(path);
    if (std::ranges::find(shots, path) == shots.end())
        shots.push_back(path);
}

std::string Scenario::ShotPath(const std::string& file) const { return (std::filesystem::path(shotFolder) / file).string(); }

}
