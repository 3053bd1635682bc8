/*
 * Registers the scenario, finds the login UI and runs either the offline steps or, with the live
 * switch, the ones against a server. It also holds the probes that these steps share: how bright
 * texts are just after a panel opens, where the preview's feet stand, how much of the old figure
 * remains and how the curtain darkens. The probes read the state of _ui directly, so Steps() has
 * to set it before any of them runs.
 */
#include "SelfTests/Preview/ZelkW5SecimTest.h"

#include "Engine/Core/Application.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/RawImage.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Client/ZelkGameClient.h"
#include "Net/ZelkNetConfig.h"
#include "SelfTests/Judges.h"
#include "UI/Login/ZelkW5Character.h"
#include "UI/Login/ZelkW5Media.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::NextFrame;
using Engine::Routine;
using Engine::Seconds;
using Engine::Ui::Label;

namespace {

// The switch for live runs is written here and again in Steps(), which reads it with HasArgument;
// the two texts must stay the same.
const Scenario::Entry<ZelkW5SecimTest> w5SecimTest({.Switch = "-zelkW5SecimTest",
                                                    .Tag = "[W5-SECIM]",
                                                    .Kind = ScenarioKind::Offline,
                                                    .LiveSwitch = "-zelkSecimLive",
                                                    .Form = ReportForm::Lines,
                                                    .Files = "ui_secim_",
                                                    .FilesNameLanguage = true,
                                                    .Folder = "b_secim",
                                                    .LogsInItself = true});

}

Routine ZelkW5SecimTest::Steps()
{
    co_await Await([this] { return client->ui && client->ui->Login; }, 10);
    _ui = client->ui ? client->ui->Login->MyNode().Find<UI::ZelkW5LoginUi>() : nullptr;
    if (!_ui)
        co_return Fail("W5 giriş arayüzü yok");
    const bool isLive = Engine::Application::HasArgument("-zelkSecimLive");
    // Puts the run's kind in front of the tag. Without an argument, a tag "x" becomes "after_x"
    // offline and "after_canli_x" live, so the two kinds can be told apart.
    sizeTag = Engine::Application::Argument("-zelkSecimTag", "after") + (isLive ? "_canli_" : "_") + sizeTag;
    Step(Format("{0}, medya {1}", sizeTag, HasVideos() ? UI::ZelkW5Media::Root() : "yok"));
    co_await Seconds(1);
    if (isLive)
        co_return co_await Live();
    co_await Select();
    co_await Create();
}

Routine ZelkW5SecimTest::Live()
{
    co_await Login(client->config->user);
    // Waits for the list as well as for the screen, because the selection can be shown before any
    // characters have come. After 60 seconds the next check reports which screen was reached.
    co_await Await([this] { return _ui->Current() == Screen::Select && !client->Characters.empty(); }, 60);
    Check(_ui->Current() == Screen::Select, Format("canlı: seçim ekranı ({0} karakter)", client->Characters.size()));
    co_await EntranceProbe("canli_secim");
    co_await Seconds(3);
    co_await Shot("canli_secim");
    // Visits at most the second and third character; with only one the loop does not run. Select()
    // gets the slot and not the index, since the two need not agree.
    for (size_t i = 1; i < std::min<size_t>(3, client->Characters.size()); i++) {
        co_await ChangeCheck([this, i] { _ui->Select(client->Characters[i].Slot); },
                             "canlı karakter değişiminde çapraz geçiş var", Format("canli_gecis_{0}", i));
        co_await Seconds(2);
    }
    constexpr size_t mostCharacters = 6;
    if (client->Characters.size() >= mostCharacters)
        co_return Skip("canlı: oluşturma ekranı", "boş yer yok");
    _ui->OpenCreate();
    co_await Seconds(2.5);
    Check(_ui->Current() == Screen::Create, "canlı: oluşturma ekranı");
    for (const uint8_t profession : {5, 2, 0}) {
        _ui->PickClass(profession);
        co_await Seconds(3.5);
        Check(_ui->SelectedClass() == profession, Format("canlı: sınıf {0} seçili", profession));
        co_await Shot(Format("canli_olustur_{0}", profession));
    }
    Disconnect();
}

// ---- looks

bool ZelkW5SecimTest::HasVideos() const { return UI::ZelkW5Media::Available(); }

// Must be called as soon as a panel starts to open, because the 0.12 seconds count from the call.
// It looks for the brightest text that is not empty: with labels at 0.10 and 0.42 the result is
// 0.42, which is not below 0.35 and fails. The list of entrances is chosen by the current screen,
// so that must have changed already.
Routine ZelkW5SecimTest::EntranceProbe(std::string screen)
{
    constexpr float soonest = 0.12f, faint = 0.35f;
    co_await Seconds(soonest);
    float highest = 0;
    std::string source;
    for (const auto& entrance : _ui->Current() == Screen::Select ? _ui->_enterSelect : _ui->_enterCreate)
        for (const auto& text : entrance.What->MyNode().All<Label>())
            if (text->Active() && !text->Text().empty() && Judges::Opacity(*text) > highest) {
                highest = Judges::Opacity(*text);
                source = text->MyNode().Name + " '" + text->Text() + "'";
            }
    Step(Format("{0} girişi +0,12 sn: en parlak yazı alfa {1:0.00} ({2})", screen, highest, source));
    co_await Shot(screen + "_giris_012");
    Check(highest < faint,
          Format("{0}: panel açılırken yazı, zemini çözülmeden görünmüyor (+0,12 sn alfa {1:0.00} < 0,35)", screen, highest));
}

Routine ZelkW5SecimTest::FeetCheck(std::string at)
{
    constexpr float shadow = 146, slack = 4;
    if (!_ui->PreviewShown())
        co_return Skip(at, "3B önizleme görünmüyor (medya videosu var) → ayak hizası denetimi yok");
    co_await Frames(10);
    const float feet = _ui->PreviewFeetY();
    // With a slack of 4 around 146, heights from 142 to 150 pass.
    Check(feet >= 0 && std::abs(feet - shadow) <= slack,
          Format("{0}: 3B önizlemede ayak tabanı gölgenin ortasında (taban {1:0.0}, gölge {2:0}; meslek {3})", at, feet, shadow,
                 _ui->PreviewProfession()));
}

// A ghost that is missing or inactive reads as 0, so for ChangeCheck an old picture that was never
// kept looks the same as one already gone.
float ZelkW5SecimTest::GhostAlpha() const
{
    const auto ghost = _ui->_char ? _ui->_char->_ghost : nullptr;
    return ghost && ghost->Active() ? ghost->Color().A : 0;
}

Routine ZelkW5SecimTest::ChangeCheck(std::function<void()> change, std::string what, std::string shot)
{
    change();
    co_await NextFrame();
    // Read exactly one frame after the change and before the picture, because the fade may go on
    // while Shot is awaited.
    const float ghost = GhostAlpha();
    HasVideos() ? Check(ghost > 0.5f, Format("{0} (eski görüntü alfa {1:0.00} > 0,5)", what, ghost)) : Skip(what, "video yok");
    co_await Shot(shot);
}

float ZelkW5SecimTest::CurtainAlpha() const
{
    // Colour and render alpha both dim the curtain, so they are multiplied: 0.8 and 0.5 give 0.4.
    return _ui->_curtain && _ui->_curtain->MyNode().Active() ? _ui->_curtain->Color().A * _ui->_curtain->RenderAlpha() : 0;
}

/// The fade to black must take several frames; a single one would be a cut.
Routine ZelkW5SecimTest::Curtain(std::vector<float>& curve, int32_t frames, bool untilCreate)
{
    // The first sample is taken before a frame passes, so this has to be called right after
    // whatever starts the fade. The early stop wants at least 3 samples.
    for (curve = {CurtainAlpha()}; int32_t(curve.size()) < frames; curve.push_back(CurtainAlpha())) {
        if (untilCreate && _ui->Current() == Screen::Create && curve.size() >= 3 && curve.back() < 0.99f)
            break;
        co_await NextFrame();
    }
    // Counts the steps that do not fall and stay below 0.99. For 0, 0.2, 0.4, 0.6, 0.8, 1 it finds
    // 4 and passes, reported as 5 frames; a cut from 0 to 1 gives 0 and fails.
    size_t rising = 0;
    while (rising + 1 < curve.size() && curve[rising + 1] < 0.99f && curve[rising + 1] >= curve[rising])
        rising++;
    Check(curve[0] < 0.5f && rising > 3,
          Format("kararma ≥ 5 karede ({0}), tek karede siyaha kesilmiyor: {1}", rising + 1, List(curve, " ", "{0:0.00}")));
}

}
