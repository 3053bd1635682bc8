/*
 * Drives the guide book in a client on a server and compares the state of the season features with
 * what one start-up argument says it should be. Steps waits for the interface, then runs four
 * parts in a fixed order, because each one starts from what the one before left on screen:
 * Sections leaves a page open that Key closes and reopens, and Show uses that page's button. The
 * flag _off is read once at the start and turns the expected results round in Sections and Show.
 */
#include "Engine/Core/Application.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Season/SeasonStage.h"
#include "UI/Guide/ZelkGuideContent.h"
#include "UI/Guide/ZelkW5GuideIntro.h"
#include "UI/Guide/ZelkW5GuideTargets.h"
#include "UI/Guide/ZelkW5GuideUi.h"
#include "UI/Guide/ZelkW5GuideWin.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkW5HudRadar.h"
#include "UI/Season/ZelkW5EventsWin.h"
#include "UI/Season/ZelkW5TalvorUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Ref;
using Engine::Routine;
using Engine::Seconds;
using UI::GuideFeature;
namespace Content = UI::ZelkGuideContent;

/// The guide book on a server: it tells what the server has switched off. Without a season that is all of it.
class ZelkW5J69CanliTest final : public Scenario {
    Routine Steps() override;
    Routine Intro();
    Routine Sections();
    Routine Key();
    Routine Show();

    Ref<UI::ZelkW5GuideUi> _ui;
    Ref<UI::ZelkW5GuideWin> _win;
    // True when the run was started with the WithoutSeason argument, in which case the features
    // must read as switched off.
    bool _off = false;
};

namespace {

// GuideFeature::None is left out: it marks sections tied to no feature, and Sections() skips those
// as well.
constexpr GuideFeature GuidePages[] = {GuideFeature::Events, GuideFeature::LastStand,  GuideFeature::Tasks,
                                       GuideFeature::Corps,  GuideFeature::Collection, GuideFeature::Season,
                                       GuideFeature::Plat};

const Scenario::Entry<ZelkW5J69CanliTest> w5J69CanliTest({.Switch = "-zelkW5J69Canli",
                                                          .Tag = "[W5-J69-CANLI]",
                                                          .Report = "j69canli.txt",
                                                          .Form = ReportForm::Lines,
                                                          .Files = "j69canli_",
                                                          .Pictures = "j69canli_{0:00}_{1}.png",
                                                          .Folder = "j69_canli",
                                                          .Width = 1920,
                                                          .Height = 1080,
                                                          .MostSeconds = 400});

}

Routine ZelkW5J69CanliTest::Steps()
{
    _off = Engine::Application::HasArgument(WithoutSeason);
    // A fresh store in memory makes the intro count as not yet seen, which Intro() relies on.
    undo.Set(UI::ZelkW5GuideUi::Store, std::make_shared<UI::ZelkGuideMemoryStore>());
    undo.Set(UI::ZelkW5GuideWin::SiteOpenForReal, false);
    // Forces the intro switch on for the run; the empty value handed over through undo drops the
    // override again.
    UI::ZelkW5GuideUi::UseTestIntroSwitch(true);
    undo.Later([] { UI::ZelkW5GuideUi::UseTestIntroSwitch({}); });
    const auto isThere = [] {
        return UI::ZelkW5GuideUi::Instance && UI::HudPlaces::Instance && UI::ZelkW5HudRadar::Instance->RadarButtonRect("Rehber");
    };
    co_await WaitFor(isThere, 8, "rehber kuruldu, radar «Rehber» düğmesi var");
    // The wait can also end by its 8 second limit, so the condition is asked again before _ui and
    // _win are read through it.
    if (!isThere())
        co_return;
    _ui = UI::ZelkW5GuideUi::Instance;
    _win = _ui->Win;
    co_await Intro();
    co_await Sections();
    co_await Key();
    co_await Show();
}

Routine ZelkW5J69CanliTest::Intro()
{
    // Exactly one hint is expected: a count of 2 would fail here just as 0 does.
    co_await WaitFor([this] { return _ui->IntroHinted == 1 && _ui->RadarPulse->MyNode().Active(); }, 15,
                     "ilk giriş: radar düğmesi tanıtıma çağırıyor");
    _ui->ShowIntro();
    co_await Seconds(1.2);
    // The switch is passed as true, so a false answer from IntroDue has to come from the store.
    // Opening the intro is therefore enough to mark it as seen, before it is closed.
    Check(_ui->Intro->IsShown() && !Content::IntroDue(UI::ZelkW5GuideUi::Store.get(), true), "tanıtım açıldı (bir kez)");
    co_await Shot("tanitim");
    _ui->Intro->Close();
    co_await Seconds(6.5);    // the season's modules have their answers by then
}

Routine ZelkW5J69CanliTest::Sections()
{
    // On() must be the opposite of _off: with the season removed, a single feature that still
    // reads as on fails its own check.
    for (const GuideFeature feature : GuidePages)
        Check(Content::On(feature) != _off,
              Format("özellik {0}: {1}", int32_t(feature), Content::On(feature) ? "açık" : "«Bu sunucuda henüz açık değil»"));
    co_await Hands::Click(UI::ZelkW5HudRadar::Instance->RadarButtonRect("Rehber"));
    co_await Seconds(0.8);
    Check(_win->IsShown() && _win->Page,
          Format("radar «Rehber» → «{0} › {1}», {2} bölüm", _win->CaptionText(), _win->TitleText(), _win->RowCount()));
    for (const UI::GuideSection& section : Content::Current().Sections)
        if (section.Feature != GuideFeature::None)
            Check(Content::Off(&section) == _off, section.Title + ": " + (_off ? "henüz açık değil" : "açık"));
    // Key() expects this page after reopening the window, and Show() presses its button, so a
    // change of page here has to be made in both.
    _win->ShowPage(std::string_view("merkez"));
    co_await Seconds(0.6);
    co_await Shot("rehber_acik");
}

Routine ZelkW5J69CanliTest::Key()
{
    const std::string key = Content::Key("HELP1");
    // An empty string and a lone dash both count as no key found.
    Check(!key.empty() && key != "—", "HELP1 canlı ayardan: «" + key + "»");
    // Sections() left the window open, so the first press closes it and the second opens it on the
    // page it had before.
    co_await Hands::Press(UI::ZelkW5GuideUi::DefaultKey);
    co_await Seconds(0.6);
    Check(!_win->IsShown(), "kısayol kapattı");
    co_await Hands::Press(UI::ZelkW5GuideUi::DefaultKey);
    co_await Seconds(0.8);
    Check(_win->IsShown() && _win->Page && _win->Page->Id == "merkez", "kısayol yeniden açtı, son sayfa korunur");
}

Routine ZelkW5J69CanliTest::Show()
{
    // Looked up again at each call, so the check after the click sees the events window as it is
    // then, or null while its owner does not exist.
    const auto center = [] { return UI::ZelkW5TalvorUi::Instance ? UI::ZelkW5TalvorUi::Instance->Center : nullptr; };
    // With the features off the page stays readable but carries the "switched off" text and has no
    // show button, so there is nothing to click. Otherwise the click must close the guide and open
    // the events window.
    if (_off) {
        Check(!_win->ShowShown()
                  && Base::Contains(SeasonStage::Plain(_win->BodyText()), SeasonStage::Plain(UI::ZelkUiText::T("W5.REHBER.OFF"))),
              "etkinlikler kapalı: sayfa etiketli, Göster yok");
    } else {
        _win->ClickShow();
        co_await Seconds(1.2);
        Check(!_win->IsShown() && center() && center()->IsShown(),
              "Göster → Etkinlikler penceresi: " + UI::ZelkW5GuideTargets::LastResult);
    }
    co_await Shot("goster");
}

}
