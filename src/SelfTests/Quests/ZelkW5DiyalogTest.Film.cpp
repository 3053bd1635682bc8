/*
 * Opens a film page, follows its curtain while it darkens, and then checks the finished picture:
 * texts, rows, hidden name plates, hidden interface and the curtain's real effect on the screen.
 * FilmOpens must run first, because it records the brightness and the plates from before the
 * curtain; it then calls WatchFade and FilmShown, and FilmShown calls MeasureCurtain when there is
 * drawing. Measure is the shared tool: it overwrites lums on every call, so callers copy the
 * values they want to keep. Expected curtain values come from the alpha of its source picture,
 * measured ones from the camera's image.
 */
#include "SelfTests/Quests/ZelkW5DiyalogTest.h"
#include "Base/EnumName.h"
#include "Base/Numbers.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Renderer.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Engine/Ui/Text/WorldLabel.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkUiText.h"
#include "Game/Units/ZelkLabel.h"
#include "Game/Units/ZelkNpc.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Pixels.h"
#include "UI/Quests/ZelkDialogWindow.h"
#include "UI/Quests/ZelkW5NpcViewer.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Time::Unscaled;
using UI::ZelkW5DialogUi;
using Phase = ZelkW5DialogUi::FilmPhase;

namespace {

// As a share this is 220/255, about 0.86, the factor that also scales the picture's own alpha in
// MeasureCurtain.
constexpr float FullCurtain = 220;    // of 255

struct Band {
    const char* Name;
    float Top, Bottom;    // shares of the height, from the top
};
// Measured over the full width and stored as lums[0]; it serves the plain before-and-after
// comparison.
constexpr Band Edge{"kenar", 0, 0.1f};
// The order matters: Bands[i] ends up in lums[i + 1], behind the edge.
constexpr Band Bands[] = {
    {"üst bant", 0.01f, 0.08f}, {"NPC metni", 0.45f, 0.75f}, {"seçenekler", 0.8f, 0.92f}, {"alt kenar", 0.94f, 0.99f}};

// Mean brightness of a band from 0 to 1. Bands count from the top but the rectangle from the
// bottom, so in a picture 1000 high the band 0.45 to 0.75 starts at 250 and is 300 high. A very
// thin band still gets two pixels.
float Luminance(const Engine::Picture& picture, const Band& band, float left, float share)
{
    const float across = float(picture.Width), up = float(picture.Height);
    const Engine::Pixel mean = Pixels::Mean(
        picture, {left * across, (1 - band.Bottom) * up, share * across, std::max(2.0f, (band.Bottom - band.Top) * up)});
    return (0.2126f * float(mean.R) + 0.7152f * float(mean.G) + 0.0722f * float(mean.B)) / 255;
}

// A part without a Group has nothing that could fade it and counts as fully visible.
float Visibility(const Engine::Node& part)
{
    const auto group = part.Find<Engine::Ui::Group>();
    return group ? group->Alpha() : 1;
}

// What CurtainAlpha should reach at the end of the fade: 1 if the curtain has a picture, otherwise
// 220/255.
float FullAlpha(const ZelkW5DialogUi& ui) { return ui.CurtainPicture ? 1 : FullCurtain / 255; }

}

// Counts plates drawn at this moment, not plates that exist, so hiding them brings the number to 0
// while the objects stay.
int32_t ZelkW5DiyalogTest::Plates()
{
    return int32_t(
        std::ranges::count_if(Engine::FindAll<Game::ZelkLabel>(), [](const Plate& plate) { return plate->DrawnNow(); }));
}

// Waits for a drawn frame first, otherwise the picture could still show the curtain's former
// state. Fills lums with five values: the edge, then the middle half of the width for the four
// bands.
Routine ZelkW5DiyalogTest::Measure()
{
    co_await DrawnFrame();
    const Engine::Picture picture = Pixels::SeenBy(*client->cam);
    lums = {Luminance(picture, Edge, 0, 1)};
    for (const Band& band : Bands)
        lums.push_back(Luminance(picture, band, 0.25f, 0.5f));
}

Routine ZelkW5DiyalogTest::FilmOpens()
{
    undo.Set(ZelkW5DialogUi::FadeSeconds, 2);
    // A batch run draws nothing to measure. FilmShown asks the same question before it uses
    // lumBefore, and the two tests must stay in step.
    if (!Engine::Application::IsBatch()) {
        co_await Measure();
        lumBefore = lums[0];
    }
    // The dialog's own node is left out, as it is the one part that must not vanish during the
    // film.
    for (const auto& part : client->ui->canvas->MyNode().Children())
        if (part->Active() && part->Name != "W5Diyalog")
            before.emplace_back(part.get(), Visibility(*part));
    platesBefore = Plates();
    // Without a visible plate at the start, the later checks for zero plates would prove nothing.
    Check(platesBefore > 0, Format("film öncesi görünür ad plakası {0}", platesBefore));

    // Two options are sent, and FilmShown expects exactly two rows.
    Inject(Page(FilmText, UI::ZelkDialogWindow::FilmPage, 0, {1420, 1198}));
    co_await Frames(2);
    Check(ui->FilmOpen() && !ui->Open() && ui->Phase == Phase::Opening && !ui->FilmContentShown(),
          "ND.10 film: perde açılıyor, yalnız perde");
    Check(Plates() == 0 && ui->CurtainLayers() == 1,
          Format("perde açılırken görünür ad plakası {0}, perde katı {1}", Plates(), ui->CurtainLayers()));
    // Both values must lie strictly between nothing and full, which shows that the fade has begun
    // and has not jumped to its end.
    Check(ui->FilmAlpha > 0 && ui->FilmAlpha < FullCurtain && ui->CurtainAlpha() > 0 && ui->CurtainAlpha() < FullAlpha(*ui)
              && ui->Phase == Phase::Opening,
          Format("perde kararıyor (ilk karelerde alfa {0:0.0}/220, perde {1:0.00}, evre {2})", ui->FilmAlpha, ui->CurtainAlpha(),
                 Base::EnumName(ui->Phase)));
    co_await WatchFade();
    co_await FilmShown();
}

/// Each step is longer than the last, so the curtain is there long before its time.
Routine ZelkW5DiyalogTest::WatchFade()
{
    // The first limit ends the loop if the phase never changes; the second is the longest the fade
    // may take, well under the two seconds a linear one would need.
    constexpr float most = 3, soon = 1;
    double began = Unscaled();
    float previous = ui->FilmAlpha;
    int32_t frames = 0;
    std::vector<std::string> wrong;
    while (ui->Phase == Phase::Opening && Unscaled() < began + most) {
        co_await Engine::NextFrame();
        // The step grows with the whole time since the phase began, not with the last frame's
        // length. At a steady 60 frames a second, step n adds about 1.83 · n, so 15 steps add up
        // to 220 after roughly a quarter of a second.
        const float step = float((Unscaled() - ui->FilmPhaseStart) / ZelkW5DialogUi::FadeSeconds * FullCurtain);
        const float expected = std::min(FullCurtain, previous + step);
        // Compared only while the phase still lasts; once it has changed, the alpha need no longer
        // follow this sum.
        if (ui->Phase == Phase::Opening && std::abs(ui->FilmAlpha - expected) > 0.05f)
            wrong.push_back(Format("{0:0.00}≠{1:0.00}", ui->FilmAlpha, expected));
        previous = ui->FilmAlpha;
        if (++frames == 1 && ui->Phase == Phase::Opening) {
            const double paused = Unscaled();
            co_await Look("film_acilis", false);
            // The time spent on the screenshot is taken out of both limits, and previous is read
            // again because the curtain may have moved on meanwhile.
            began += float(Unscaled() - paused);
            previous = ui->FilmAlpha;
        }
    }
    // An empty list of errors is not enough: a loop that never ran would leave it empty too, hence
    // the count of frames.
    Check(wrong.empty() && frames > 0,
          Format("perde her karede (evre süresi / 2 sn × 220) kadar kararıyor: {0} kare", frames) + Judges::Named(wrong, 5));
    Check(Unscaled() - began < soon, Format("perde {0:0.00} sn'de doldu (doğrusal iki saniye değil)", Unscaled() - began));
    co_await Frames(1);
}

Routine ZelkW5DiyalogTest::FilmShown()
{
    // #FFCC99 as shares of 255: 255, 204 and 153 give 1, 0.8 and 0.6.
    constexpr Engine::Color rowColor{1, 0.8f, 0.6f, 1};
    Check(ui->Phase == Phase::Shown && ui->FilmContentShown() && std::abs(ui->CurtainAlpha() - FullAlpha(*ui)) < 0.01f,
          "perde 220/255, içerik göründü");
    Check(ui->FilmRect->MyNode().All<UI::ZelkW5NpcViewer>(true).empty(), "film penceresinde NPC görüntüsü yok");
    const auto& rows = ui->FilmRows();
    Check(ui->FilmNameText() == npc->displayName && ui->FilmReplyLabel()->Text() == dw->CurrentText() && rows.size() == 2
              && std::ranges::all_of(rows, [&](const auto& row) { return row.label->Color() == rowColor; }),
          "ND.11-13 ad üstte, metin, seçenekler #FFCC99");
    // Two opposite corners, five pixels inside the screen, stand for the whole area.
    Check(client->ui->IsOverUi({5, 5}) && client->ui->IsOverUi({float(width) - 5, float(height) - 5}),
          "film perdesi bütün ekranı tutuyor");
    Check(ui->CurtainPicture, "KARAR 1: perde orijinal resim (FileID 693 UI_NPC_BackDrop)");
    Check(Plates() == 0, Format("film açıkken görünür ad plakası {0}", Plates()));

    for (const auto& renderer : midPlate->MyNode().All<Engine::Renderer>(true))
        renderer->SetEnabled(false);
    // A line added after the plates were hidden; it must be forced off within two frames although
    // it did not exist when the film began.
    const auto later = mainPlate->MyNode().AddChild("UnvanFilmde")->Add<Engine::Ui::WorldLabel>();
    later->SetFont(Game::ZelkLabel::Font());
    later->SetText("Sonradan");
    co_await Frames(2);
    Check(Plates() == 0 && later->ForcedOff,
          "film sırasında plakaya eklenen satır da gizli (önbellek hiyerarşi değişince yenileniyor)");
    // The open curtain has two layers, while FilmOpens found one during the fade.
    Check(ui->CurtainLayers() == 2, Format("açık perde {0} kat", ui->CurtainLayers()));
    if (Engine::Application::IsBatch())
        Skip("perdenin ekranı kararttığı", "çizim kapalı");
    else
        co_await MeasureCurtain();

    // Collects offenders by name. The number of parts must be above zero as well, or a canvas with
    // nothing else on it would pass.
    std::vector<std::string> visible;
    int32_t parts = 0;
    for (const auto& part : client->ui->canvas->MyNode().Children()) {
        if (!part->Active() || part->Name == "W5Diyalog")
            continue;
        parts++;
        if (Visibility(*part) != 0)
            visible.push_back(part->Name);
    }
    Check(ui->OthersHidden() && parts > 0 && visible.empty(),
          Format("ND.9 film açıkken öteki arayüz çizilmiyor ({0} parça görünmez)", parts) + Judges::Named(visible));
    if (!rows.empty()) {
        co_await Hands::Point(rows[0].rect);
        Check(rows[0].line && rows[0].line->MyNode().Parent()->Active(),
              "ND.13 üstüne gelince vurgu bandı (QX_PIC_NEWNPCCHAT_LINE)");
    }

    const std::string escape = UI::ZelkUiText::T("W5.DIYALOG.ESC");
    int32_t hints = 0;
    // The wording is fixed for Turkish only; in other languages the hint just has to match its own
    // text entry and fit.
    bool fits = UI::ZelkUiText::Language() != "tr" || escape == "Çıkmak için ESC tuşuna basın";
    for (const auto& label : ui->FilmRect->MyNode().All<Label>(true)) {
        // The hint is recognised by the node two levels above the label, so either ancestor may be
        // missing and is tested first.
        const auto plate = label->MyNode().Parent(), holder = plate ? plate->Parent() : nullptr;
        if (!holder || !holder->Name.starts_with("ND_Esc"))
            continue;
        hints++;
        // One hint that is wrong or more than half a unit too wide spoils the result for both.
        fits = fits && label->ShownText() == escape && label->PreferredWidth() <= label->Box().Width() + 0.5f;
    }
    const auto isPainted = [](const auto& image) { return image->Sprite() && image->Sprite()->Name.starts_with("ND_Esc"); };
    const bool hasPicture = std::ranges::any_of(ui->FilmRect->MyNode().All<Engine::Ui::Image>(true), isPainted);
    Check(hints == 2 && fits && !hasPicture,
          Format("film ESC yazısı W5 metin, iki kopya, sığıyor, resim yok ({0}: «{1}»)", hints, escape));
    co_await Look("film");
}

/// How much of the world shines through, against what the curtain's picture promises.
Routine ZelkW5DiyalogTest::MeasureCurtain()
{
    constexpr float unlit = 0.01f;
    co_await Measure();
    // The edge must lose more than a fifth of its light: from 0.50 it has to fall below 0.40.
    Check(lumBefore > 0 && lums[0] < 0.8f * lumBefore,
          Format("perde ekranı gerçekten karartıyor (kenar parlaklığı {0:0.000} → {1:0.000})", lumBefore, lums[0]));

    // Texts and rows would brighten the bands, so the stage is off while the curtain is measured.
    ui->FilmStage->SetActive(false);
    const bool isFinished = client->cam->PostProcessing;
    std::vector<float> finished[2];    // with the steps that follow the drawing
    for (const int layers : {0, 2}) {
        ui->CurtainForTest(layers > 0, 2);
        co_await Measure();
        // Layers 0 and 2 land in places 0 and 1, the uncovered and the covered picture.
        finished[layers / 2] = lums;
    }
    // The expected values describe the drawing alone, so later image steps must not alter the
    // measured ones.
    undo.Set(client->cam, &Engine::Camera::PostProcessing, false);
    std::vector<float> by[3];
    for (const int layers : {0, 1, 2}) {
        ui->CurtainForTest(layers > 0, layers);
        co_await Measure();
        by[layers] = lums;
    }
    // Stage and camera are put back here already, because FilmShown goes on to check the hover
    // band and take its screenshot.
    ui->FilmStage->SetActive(true);
    client->cam->PostProcessing = isFinished;
    std::vector<std::string> withSteps, without;
    for (size_t i = 0; i < std::size(Bands); i++) {
        const auto share = [&](const std::vector<float>& lit, const std::vector<float>& free) {
            return Format("{0} {1:0.00}", Bands[i].Name, free[i + 1] > unlit ? lit[i + 1] / free[i + 1] : -1);
        };
        // For the report alone; -1 marks a band too dark to divide by.
        withSteps.push_back(share(finished[1], finished[0]));
        without.push_back(share(by[1], by[0]));
    }
    Step(Format("perde ölçümü (son işlem {0}): son işlemle geçirgenlik {1}; son işlemsiz tek kat {2}", isFinished,
                Base::Join(withSteps, ", "), Base::Join(without, ", ")));

    std::vector<std::string> told, wrong;
    for (size_t i = 0; i < std::size(Bands); i++) {
        const Band& band = Bands[i];
        float single = 0, twice = 0;
        int32_t samples = 0;
        // Samples the same middle half of the width that Measure reads; a negative alpha is no
        // sample and is passed over.
        for (float v = band.Top; v <= band.Bottom; v += 0.01f)
            for (float u = 0.25f; u <= 0.75f; u += 0.05f)
                if (const int32_t alpha = ZelkW5DialogUi::CurtainSourceAlpha(u, v); alpha >= 0) {
                    // An alpha of 128 lets about 0.57 through one layer and 0.32 through two. The
                    // squares are averaged per sample, since 0.2 and 0.6 give a mean square of
                    // 0.20 but a squared mean of 0.16.
                    const float through = 1 - float(alpha) / 255 * FullCurtain / 255;
                    single += through;
                    twice += through * through;
                    samples++;
                }
        const float light = by[0][i + 1];
        // A band that cannot be measured is entered as wrong rather than skipped, so the check
        // cannot pass for lack of data.
        if (samples == 0 || light <= unlit) {
            wrong.push_back(std::string(band.Name) + ": ölçülemedi");
            continue;
        }
        single /= float(samples);
        twice /= float(samples);
        const float one = by[1][i + 1] / light, two = by[2][i + 1] / light;
        told.push_back(
            Format("{0} tek kat {1:0.00} / {2:0.00}, çift kat {3:0.00} / {4:0.00}", band.Name, one, single, two, twice));
        // With 0.30 expected for one layer, 0.35 passes and 0.37 fails. Two layers get a little
        // more room, but must not come out lighter than one.
        if (std::abs(one - single) > 0.06f || std::abs(two - twice) > 0.08f || two > one + 0.005f)
            wrong.push_back(told.back());
    }
    Check(wrong.empty(),
          "perde 693 orijinal kadar karartıyor (gama uzayı geçirgenliği, ölçülen / orijinal (1 − a·220/255)ⁿ bant ortalaması, "
          "son işlemsiz): "
              + Base::Join(told, ", ") + Judges::Named(wrong));
}

}
