#include "UI/Login/ZelkW5Media.h"
#include "Base/Files.h"
#include "Base/Json.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Graphics.h"
#include "Engine/Render/RenderTexture.h"
#include "Engine/Render/Texture.h"
#include "Engine/Video/VideoPlayer.h"
#include "SelfTests/Scenario.h"
#include "UI/Login/ZelkW5ClassSymbol.h"
#include "UI/Login/ZelkW5PackedVideo.h"
#include "UI/W5Kit/ZelkW5UiFx.h"

#include <filesystem>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::NextFrame;
using Engine::Routine;
namespace Media = UI::ZelkW5Media;
namespace Packed = UI::ZelkW5PackedVideo;

/// The films and pictures of the login screens: they are all there, a film plays, and nothing covers what stands behind its figure.
class ZelkW5MediaTest final : public Scenario {
    Routine Steps() override;
    void CheckManifest();
    void CheckClass(int32_t profession);
    Routine CheckFilm();
    void CheckAlpha(const Engine::Picture& picture, bool isPacked, int32_t frame);
    Routine CheckBackgrounds();
};

namespace {

const Scenario::Entry<ZelkW5MediaTest> w5MediaTest({.Switch = "-zelkW5MedyaTest",
                                                    .Tag = "[ZELK-MEDYA]",
                                                    .Report = "medya.txt",
                                                    .Kind = ScenarioKind::Offline,
                                                    .Form = ReportForm::Lines,
                                                    .LogsInItself = true});

std::filesystem::path InMedia(const std::string& name) { return std::filesystem::path(Media::Root()) / name; }
bool IsThere(const std::string& name) { return Base::Files::Exists(InMedia(name)); }

}

Routine ZelkW5MediaTest::Steps()
{
    Check(Media::Available(),
          Format("medya kökü: {0} ({1}, {2}, paketteki ui-medya)", Media::Root(), Media::FolderArg, Media::FolderVar));
    if (!Media::Available())
        co_return;
    CheckManifest();
    for (const UI::CreateClass& row : UI::CreateClasses)
        CheckClass(row.Male >= 0 ? row.Male : row.Female);
    co_await CheckFilm();
    co_await CheckBackgrounds();
}

/// The set tells what belongs to it.
void ZelkW5MediaTest::CheckManifest()
{
    if (!IsThere("manifest.json"))
        return Fail("manifest.json yok");
    const Base::Json manifest = Base::Json::Parse(Base::Files::ReadText(InMedia("manifest.json")));
    std::vector<std::string> missing;
    const auto need = [&](const Base::Json& file) {
        if (!file.Text().empty() && !IsThere(file.Text()))
            missing.push_back(file.Text());
    };
    const Base::Json& classes = manifest["meslekler"];
    for (size_t i = 0; i < classes.Count(); i++) {
        need(classes[i]["onizleme"]);
        for (const auto& [name, clip] : classes[i]["klipler"].Members()) {
            need(clip["dosya"]);
            need(clip["png"]);
        }
    }
    const Base::Json& backgrounds = manifest["arkaplanlar"];
    for (size_t i = 0; i < backgrounds.Count(); i++)
        need(backgrounds[i]["dosya"]);
    Check(classes.Count() > 0 && missing.empty(),
          Format("manifest.json: {0} meslek, {1} arka plan, sürüm {2}, eksik [{3}]", classes.Count(), backgrounds.Count(),
                 manifest["surum"].Int(), Base::Join(missing, ", ")));
}

void ZelkW5MediaTest::CheckClass(int32_t profession)
{
    std::vector<std::string> missing;
    for (const char* const clip : {"bekleme", "saldiri", "beceri"})
        if (!Base::Files::Exists(Media::Clip(profession, clip)))
            missing.push_back(clip);
    Check(Media::HasCharacter(profession) && missing.empty(),
          Format("meslek {0}: klipler diskte, eksik [{1}]", profession, Base::Join(missing, ", ")));
}

Routine ZelkW5MediaTest::CheckFilm()
{
    const std::string clip = Engine::Application::Argument("-zelkMedyaKlip", "meslek_9_bekleme");
    const std::string path = Packed::Pick(InMedia("karakter/" + clip + ".webm").string());
    const auto player = Packed::AddPlayer(MyNode());
    std::string error;
    const auto listening = player->Failed.Subscribe([&](Engine::VideoPlayer&, const std::string& text) { error = text; });
    player->Target = std::make_shared<Engine::RenderTexture>(1080, 1440);
    player->SkipLate = false;
    player->Loop = true;
    Packed::Open(*player, path);
    player->Prepare();
    co_await Await([&] { return player->Prepared() || !error.empty(); }, 10);
    Check(player->Prepared(), Format("klip hazır: {0} {1}×{2}, {3} kare, {4:0.#} fps {5}", clip, player->Width(),
                                     player->Height(), player->FrameCount(), player->FrameRate(), error));
    if (!player->Prepared())
        co_return;

    const bool draws = !Engine::Application::IsBatch();
    player->Target = std::make_shared<Engine::RenderTexture>(player->Width(), player->Height());
    player->Play();
    for (const int32_t frame : {3, 20, 45}) {
        co_await Await([&] { return player->Frame() >= frame || !error.empty(); }, 10);
        Check(player->Playing() && player->Frame() >= frame,
              Format("klip oynuyor: kare {0} / {1} {2}", player->Frame(), player->FrameCount(), error));
        co_await DrawnFrame();
        if (draws)
            CheckAlpha(player->Target->Read(), Packed::IsPacked(path), player->Frame());
    }
    if (!draws)
        Skip("klibin saydamlığı", "çizim kapalı");
    player->Stop();
}

/// Transparent in the corners, opaque in the middle. Packed films carry it as the brightness of their right half.
void ZelkW5MediaTest::CheckAlpha(const Engine::Picture& picture, bool isPacked, int32_t frame)
{
    const int32_t left = isPacked ? picture.Width / 2 : 0, columns = picture.Width - left, rows = picture.Height;
    const auto alpha = [&](int32_t x, int32_t y) {
        const auto& pixel = picture.Pixels[size_t(y) * size_t(picture.Width) + size_t(left + x)];
        return isPacked ? pixel.R : pixel.A;
    };
    constexpr int32_t corner = 8, step = 4;
    constexpr uint8_t clear = 26, solid = 229;
    int32_t corners = 0, opaque = 0;
    for (int32_t y = 0; y < corner; y++)
        for (int32_t x = 0; x < corner; x++)
            for (const auto& [cx, cy] :
                 {std::pair(x, y), {columns - 1 - x, y}, {x, rows - 1 - y}, {columns - 1 - x, rows - 1 - y}})
                corners = std::max<int32_t>(corners, alpha(cx, cy));
    for (int32_t y = rows / 3; y < 2 * rows / 3; y += step)
        for (int32_t x = columns / 3; x < 2 * columns / 3; x += step)
            opaque += alpha(x, y) > solid;
    Check(corners < clear && opaque > 0,
          Format("kare {0}: köşeler saydam (en çok {1}/255), merkezde {2} opak örnek", frame, corners, opaque));
}

Routine ZelkW5MediaTest::CheckBackgrounds()
{
    std::vector<std::string> names = {"secim", "anamenu"};
    names.insert(names.end(), Media::CreateBackgrounds.begin(), Media::CreateBackgrounds.end());
    const int32_t share = UI::ZelkW5UiFx::LowGraphics() ? 2 : 1;    // on the lowest quality textures are halved
    for (const std::string& name : names) {
        const auto texture = Media::Background(name);
        Check(texture && texture->Width() * share == 3840 && texture->Height() * share == 2160,
              Format("arka plan {0}: {1}×{2}", name, texture ? texture->Width() : 0, texture ? texture->Height() : 0));
        co_await NextFrame();
    }
}

}
