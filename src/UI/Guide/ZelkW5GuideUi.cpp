/*
 * Ties the guide window and the introduction to the HUD, by a player action, a shortcut key and
 * the button at the radar. Build makes the window and the introduction, then dresses the radar
 * button with a pulse ring, a dot and a tip. Update runs each frame: it reads the key, counts the
 * new sections for the dot, lets HintAtIntro decide about the hint, and last has Pulse draw the
 * ring. The hint and the ring share only _pulseUntil, so a hint set in a frame shows in that same
 * frame.
 */
#include "UI/Guide/ZelkW5GuideUi.h"

#include "Base/Guard.h"
#include "Base/Log.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Image.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Settings/ZelkKeyBindings.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Guide/ZelkW5GuideIntro.h"
#include "UI/Guide/ZelkW5GuideWin.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/HudTips.h"
#include "UI/Hud/ZelkW5HudRadar.h"
#include "UI/PlayerAction.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Windows.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

namespace Content = ZelkGuideContent;
namespace Time = Engine::Time;

namespace {

constexpr float HintAfter = 6, HintSeconds = 20, PulseSeconds = 1.2f;

const UiPart guidePart = OnOwnRoot<ZelkW5GuideUi>("W5Rehber");

// Do serves the menu; the key is polled by Update, which holds it back while an Esc overlay is
// open.
const PlayerAction guideAction({.Place = 510,
                                .Menu = ActionMenu::Radar,
                                .Name = ZelkW5GuideUi::RadarButton,
                                .Key = ZelkW5GuideUi::ShortcutName,
                                .Usual = ZelkW5GuideUi::DefaultKey,
                                .Kept = true,
                                .Text = "W5.TIP.GUIDE",
                                .Do =
                                    [](ZelkGameUi&) {
                                        if (ZelkW5GuideUi::Instance)
                                            ZelkW5GuideUi::Instance->Toggle();
                                    },
                                .ByKey = PlayerAction::ReadsItself});

}

bool ZelkW5GuideUi::IntroOn() { return _testIntro ? *_testIntro : Content::IntroEnabled(); }

// With the memory store only the override changes and the player's setting stays as it is. With
// another store the setting is written, and an override in force is changed along with it, or
// IntroOn would go on giving the old value.
void ZelkW5GuideUi::FlipIntroSwitch()
{
    const bool on = !IntroOn();
    if (_testIntro || ZelkW5GuideWin::IsTestSwitch())
        _testIntro = on;
    if (!ZelkW5GuideWin::IsTestSwitch())
        Content::SetIntroEnabled(on);
}

Ref<ZelkW5Windows> ZelkW5GuideUi::Host0() { return ZelkW5Windows::Instance; }

bool ZelkW5GuideUi::Ready(const ZelkGameUi&) { return Host0() && HudPlaces::Instance && HudPlaces::Instance->RadarRect(); }

void ZelkW5GuideUi::Build()
{
    Host = Host0();
    // Window and introduction get a guard each, so one can be missing while the other works; hence
    // the null tests in the methods below.
    Base::Guard::Run("[W5-REHBER] pencere", [&] { Win = ZelkW5GuideWin::Build(Host, this); });
    Base::Guard::Run("[W5-REHBER] tanıtım", [&] { Intro = ZelkW5GuideIntro::Build(this); });
    AdoptRadarButton();

    const Content::Doc& doc = Content::Current();
    Base::Log::Info("[W5-REHBER] J69 kuruldu: {0} bölüm, {1} sayfa, içerik hatası {2}", doc.Sections.size(),
                    ZelkW5GuideWin::Flat().size(), doc.Errors.size());
}

// Without the button, RadarDot and RadarPulse stay empty, and Update and Pulse pass over them.
void ZelkW5GuideUi::AdoptRadarButton()
{
    const Ref<Box> button = ZelkW5HudRadar::Instance->RadarButtonRect(RadarButton);
    if (!button)
        return;
    // Negative insets let the ring reach 6 units beyond the button on each side. It starts
    // transparent and inactive until Pulse switches it on.
    const Ref<Box> ring = ZelkW5Ui::Stretch("RehberNabiz", button, -6, -6, -6, -6);
    RadarPulse = ZelkW5Ui::Img(ring, ZelkW5Ui::Ring(80), ZelkW5Ui::Th().goldHi.WithAlpha(0), 1);
    ring->SetActive(false);
    RadarDot = ZelkW5NotifyDot::Add(button, 14, {-1, -1});
    // The text is made when the tip asks for it, so it names the key bound at that time.
    HudTips::Tip(button, [] { return ZelkUiText::T("W5.TIP.GUIDE_KEY", Content::Key(ShortcutName)); });
}

void ZelkW5GuideUi::Toggle()
{
    if (Win && Win->IsShown())
        Win->Close();
    else
        Open();
}

void ZelkW5GuideUi::Open(std::string_view pageId)
{
    if (!Win)
        return;
    if (Intro)
        Intro->Close();
    Win->Open(pageId);
}

void ZelkW5GuideUi::ShowIntro()
{
    if (!Intro)
        return;
    // Counted as done when it appears, not when it is closed, so leaving it early does not make it
    // due again.
    Content::IntroDone(Store.get());
    Intro->Show();
    Base::Log::Info("[W5-REHBER] ilk giriş tanıtımı gösterildi (bir kez)");
}

// Replaces the end time instead of adding to it, so a later call can also shorten a running pulse.
void ZelkW5GuideUi::PulseRadar(float seconds) { _pulseUntil = Time::Unscaled() + seconds; }

bool ZelkW5GuideUi::ShortcutPressed() { return Settings::ZelkKeyBindings::Pressed(ShortcutName, DefaultKey); }

bool ZelkW5GuideUi::InWorld() const
{
    const Ref<ZelkGameClient> client = Ui ? Ui->client : nullptr;
    const Ref<Box> frame = HudPlaces::Instance ? HudPlaces::Instance->PlayerRect() : nullptr;
    return client && client->Self && client->MapLoaded && client->Phase == Net::NetPhase::InWorld && frame
           && frame->MyNode().Active();
}

void ZelkW5GuideUi::Update()
{
    if (ShortcutPressed() && !ZelkW5Esc::OverlayOpen())
        Toggle();

    const auto isNew = [](const GuideSection& section) {
        return Content::Visible(&section) && Content::IsNew(&section, Store.get());
    };
    NewCount = IntroOn() ? int32_t(std::ranges::count_if(Content::Current().Sections, isNew)) : 0;
    // The dot gets 0 while the window is open, yet NewCount keeps the real number.
    if (RadarDot)
        RadarDot->Set(Win && Win->IsShown() ? 0 : NewCount);
    HintAtIntro();
    Pulse();
}

void ZelkW5GuideUi::HintAtIntro()
{
    if (!IntroAuto || !Intro || Intro->IsShown() || IntroHinted > 0 || !InWorld() || !Content::IntroDue(Store.get(), IntroOn()))
        return;
    // The first frame that meets all conditions sets the time, a later one acts on it: armed at
    // second 100, the ring pulses from 106 to 126. IntroHinted then bars a second hint.
    if (!_hintAt) {
        _hintAt = Time::Unscaled() + HintAfter;
    } else if (Time::Unscaled() >= *_hintAt) {
        IntroHinted++;
        PulseRadar(HintSeconds);
    }
}

void ZelkW5GuideUi::Pulse()
{
    if (!RadarPulse)
        return;
    const bool pulses = (Intro && Intro->IsShown()) || Time::Unscaled() < _pulseUntil;
    RadarPulse->Box().SetActive(pulses);
    if (!pulses)
        return Engine::Rest();
    // t runs from 0 towards 1 in each 1.2 seconds while the ring grows and fades: alpha 0.9 and
    // scale 0.9 at the start, 0.45 and 1.1 halfway. The remainder is taken in double, before the
    // cast to float can lose precision.
    const float t = float(std::fmod(Time::Unscaled(), PulseSeconds) / PulseSeconds);
    RadarPulse->SetAlpha((1 - t) * 0.9f);
    RadarPulse->Box().SetScale(0.9f + 0.4f * t);
}

}
