/*
 * Plays nine short segments of interface effects at a fixed time step, saves their frames as
 * pictures and judges two of the effects by the pixels. Steps prepares the screen and passes each
 * segment to Play, which calls its Step on every frame and its Probe on the frames it captures.
 * The probes gather extremes in members, and the Judge methods turn them into results once the
 * segment is over. Health, experience and the window carry over from one segment to the next, so
 * their order matters: healing starts from the 0.45 that the damage left.
 */
#include "SelfTests/Windows/ZelkW5UiFxDemo.h"

#include "Base/Files.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Camera.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Settings/ZelkSettings.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Pixels.h"
#include "UI/W5Fx/ZelkW5FxBar.h"
#include "UI/W5Fx/ZelkW5FxFlash.h"
#include "UI/W5Fx/ZelkW5FxHover.h"
#include "UI/W5Kit/ZelkW5Time.h"
#include "UI/W5Kit/ZelkW5UiFx.h"

#include <cmath>
#include <filesystem>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Picture;
using Engine::Pixel;
using Engine::Rect;
using Engine::Routine;
using UI::ZelkW5FxFlash;
namespace UiFx = UI::ZelkW5UiFx;
namespace ZelkSettings = Settings::ZelkSettings;

static const Scenario::Entry<ZelkW5UiFxDemo> w5UiFxDemo({.Switch = "-zelkW5UiFxDemo",
                                                         .Tag = "[W5-UIFX]",
                                                         .Report = "uifx.txt",
                                                         .Kind = ScenarioKind::Offline,
                                                         .World = {.Crid = 7},
                                                         .Form = ReportForm::Lines,
                                                         .Folder = "d_fx2",
                                                         .Width = ZelkW5UiFxDemo::W,
                                                         .Height = ZelkW5UiFxDemo::H});

Routine ZelkW5UiFxDemo::Steps()
{
    undo.Set(UI::ZelkW5Time::Capture, true);
    undo.Later([] { Engine::Time::SetCaptureStep(0); });
    // Each frame moves the time on by exactly 1/Fps, however long saving a picture takes, so frame
    // k of a segment stands for k/Fps seconds.
    Engine::Time::SetCaptureStep(1.0f / Fps);
    // Read before the next line forces the effects on, since the last check compares with what was
    // in force before the demo.
    const bool areUsual = UiFx::Enabled();
    undo.Setting(UiFx::SettingKey, 1);
    // Runs before Build, so the demo's own canvas isn't among those switched off. Each undo is
    // registered before its change.
    for (const Ref<UI::Canvas>& others : UI::Canvas::Roots()) {
        undo.Later([others] { others->SetEnabled(true); });
        others->SetEnabled(false);
    }
    // A mask with the single bit of the interface layer (layer 5 would give 32), which keeps the
    // world out of the pictures and the measurements.
    undo.Set(client->cam, &Engine::Camera::LayerMask, 1u << Box::Layer);
    Build();
    co_await Frames(2);

    co_await Play({"1_akis", 6, "akış bandı (0.06, dar, gren yok) + çubuk başına farklı anda yumuşak parıltı"});
    co_await Play({"2_hasar", 2.4f,
                   "hasar: 0.90 → 0.60 → 0.45; açık somon (#F0B4A0, 0.4) → kırmızı hayalet dolgunun arkasından boşalır",
                   [this](float t) {
                       if (Once(t, 0.3f))
                           SetHp(0.6f);
                       if (Once(t, 1.1f))
                           SetHp(0.45f);
                   },
                   [this](const Picture& frame, float) { ContrastProbe(frame); }});
    JudgeContrast();
    co_await Play({"3_iyilesme", 1.4f, "iyileşme: 0.45 → 0.75, yumuşak parlama", [this](float t) {
                       if (Once(t, 0.3f))
                           SetHp(0.75f);
                   }});
    co_await Play({"4_dusuk_can", 3.6f,
                   "düşük can: 0.75 → 0.18 (< %25) → can çubuğu (0.15, parıltı durur) ve bronz portre halkası kırmızı nabız; "
                   "3.0 sn'de 0.4 → söner",
                   [this](float t) {
                       if (Once(t, 0.2f))
                           SetHp(0.18f);
                       if (Once(t, 3))
                           SetHp(0.4f);
                   },
                   [this](const Picture& frame, float t) { PulseProbe(frame, t); }});
    JudgePulse();
    co_await Play({"5_pencere", 3,
                   "pencere: 0.2 sn açılış (solma + kayma), 1.2 sn kapanış; 1.8 sn çözünmeli açılış, 2.6 sn kapanış",
                   [this](float t) { Window(t); }});
    co_await Play({"6_dugme", 2.4f, "düğme: 0.2 sn üstünde, 0.9 sn basıldı, 1.6 sn ayrıldı; soluk düğmede parıltı yok",
                   [this](float t) { Button(t); }});
    co_await Play({"7_beceri_hazir", 2, "beceri: bekleme 1.2 sn → bittiğinde halka parlaması", [this](float t) {
                       constexpr float whole = 1.2f;
                       // At 0.3 s there are 0.9 s left and the mask covers 0.75 of the slot. From
                       // 1.2 s on the value stays at 0 instead of going negative, and that is the
                       // end the cooldown watch waits for.
                       _cooldown = std::max(0.0f, whole - t);
                       _cooldownMask->SetFillAmount(_cooldown / whole);
                   }});
    co_await Play(
        {"8_xp", 3, "XP: 0.80 → 1.00 dolu parlaması (0.3 sn); 1.4 sn'de seviye atlama (1.00 → 0.05) patlaması", [this](float t) {
             if (Once(t, 0.3f))
                 _xp->Set(1);
             if (Once(t, 1.4f))
                 _xp->Set(0.05f);
         }});
    // The count so far. The last segment hurts, heals and presses with the effects off, and none
    // of that may raise it.
    const int flashes = ZelkW5FxFlash::Played;
    ZelkSettings::Set(UiFx::SettingKey, false);
    co_await Play({"9_kapali", 2.2f, "efektler kapalı: hasar / iyileşme anında, akış / nabız / parlama yok", [this](float t) {
                       if (Once(t, 0.3f))
                           SetHp(0.2f);
                       if (Once(t, 1))
                           SetHp(0.8f);
                       if (Once(t, 1.5f))
                           _hover->Press();
                   }});
    Check(ZelkW5FxFlash::Played == flashes && !_hp->GhostRect(), "efektler kapalıyken hiçbiri oynamaz");
    // Loading has to drop both the value forced on at the start and the one switched off above, so
    // the result must equal areUsual.
    ZelkSettings::Load();    // as a player who cancels
    Check(UiFx::Enabled() == areUsual,
          std::string("ayar Vazgeç (Load) sonrası efektler ") + (UiFx::Enabled() ? "açık" : "KAPALI"));
}

bool ZelkW5UiFxDemo::IsRecorded(std::string_view name) const
{
    // Segments are chosen by the part of the name before the underscore: "2,4" records 2_hasar and
    // 4_dusuk_can. An empty list records them all, and a batch run records none.
    const std::string only = Engine::Application::Argument("-zelkUiFxSegments");
    const auto chosen = Base::Split(only, ',', true);
    return !Engine::Application::IsBatch()
           && (chosen.empty() || std::ranges::find(chosen, name.substr(0, name.find('_'))) != chosen.end());
}

/// A segment that isn't recorded runs too: the next one goes on from where it ends.
Routine ZelkW5UiFxDemo::Play(Segment segment)
{
    const bool isRecorded = IsRecorded(segment.Name);
    // At least 1, as it divides below. With 3, frames 0, 3 and 6 are captured, and the probes see
    // only those too.
    const int every = std::max(1, IntArg("-zelkUiFxEvery", 1));
    const auto folder = std::filesystem::path(shotFolder) / segment.Name;
    std::error_code none;
    if (isRecorded)
        std::filesystem::remove_all(folder, none);    // pictures of an earlier run
    // Holds the time of the previous frame. It starts below zero and is moved on only after Step
    // has run, so a moment that falls between two frames can be noticed once.
    _before = -1;
    const int frames = Base::RoundToInt(segment.Seconds * Fps);
    for (int k = 0; k < frames; k++) {
        const float t = float(k) / Fps;
        if (segment.Step)
            segment.Step(t);
        // After Step, so the labels already show a value that was set in this frame.
        Numbers();
        _before = t;
        // A frame that isn't captured still takes its turn in the engine, so the effects run
        // through the same times as in a recording.
        if (!isRecorded || k % every != 0) {
            co_await Engine::NextFrame();
            continue;
        }
        co_await DrawnFrame();
        const Picture frame = Pixels::SeenBy(*client->cam);
        if (segment.Probe)
            segment.Probe(frame, t);
        // Numbered by frame, not by picture, so the time can be told from the name even when
        // frames are left out.
        Base::Files::Write(folder / Format("f_{0:00000}.png", k), frame.Png(false));
    }
    if (isRecorded)
        Step(Format("{0}: {1} — {2} kare; HP {3:0.00} hayalet {4:0.00}, XP {5:0.00}, flaş toplam {6}, efektler {7}", segment.Name,
                    segment.Text, frames, _hp->Value, _hp->GhostValue(), _xp->Value, ZelkW5FxFlash::Played,
                    UiFx::Enabled() ? "açık" : "kapalı"));
}

// ---- what happens

void ZelkW5UiFxDemo::SetHp(float share)
{
    // The pulses read _health while the bar keeps its own value; setting only one would let them
    // disagree.
    _health = share;
    _hp->Set(share);
}

void ZelkW5UiFxDemo::Numbers()
{
    const auto show = [](const Ref<UI::Label>& label, const Ref<UI::ZelkW5FxBar>& bar, int32_t most) {
        label->SetText(Format("{0}/{1}", Base::RoundToInt(bar->Value * float(most)), most));
    };
    show(_hpNumber, _hp, HpMax);
    show(_mpNumber, _mp, MpMax);
    // Counted in double, because a float can't hold every whole number above 16,777,216. The
    // fraction is cut off, where the other two labels round.
    _xpNumber->SetText(Format("{0}/{1}  ({2:0.00}%)", int64_t(double(_xp->Value) * double(XpMax)), XpMax, _xp->Value * 100));
}

void ZelkW5UiFxDemo::Window(float t)
{
    // The second argument is false for the opening at 0.2 s and true for the one at 1.8 s, which
    // is the opening that dissolves.
    if (Once(t, 0.2f) || Once(t, 1.8f))
        UiFx::Open(_window, t > 1);
    if (Once(t, 1.2f) || Once(t, 2.6f))
        UiFx::Close(_window);
}

void ZelkW5UiFxDemo::Button(float t)
{
    if (Once(t, 0.2f))
        _hover->SetHover(true);
    if (Once(t, 0.9f))
        _hover->Press();
    if (Once(t, 1.6f))
        _hover->SetHover(false);
}

// ---- what is measured

namespace {

// Relative luminance from 0 for black to 1 for white. The sRGB curve has to be undone before
// weighting: a grey of 128 gives about 0.22, not 0.5.
float Luminance(const Pixel& pixel)
{
    const auto linear = [](uint8_t channel) {
        const float v = float(channel) / 255;
        return v <= 0.04045f ? v / 12.92f : std::pow((v + 0.055f) / 1.055f, 2.4f);
    };
    return 0.2126f * linear(pixel.R) + 0.7152f * linear(pixel.G) + 0.0722f * linear(pixel.B);
}

}

/// Of the number over the pale part that a blow has just taken.
void ZelkW5UiFxDemo::ContrastProbe(const Picture& frame)
{
    constexpr float leastSide = 4, almost = 0.01f, brightest = 0.98f;
    const auto &pale = UI::ZelkW5FxBar::GhostWhite, &now = _hp->GhostColor;
    // Counts only while the ghost keeps its first pale colour. Green is compared as well, because
    // red alone could stay high while the ghost turns red.
    if (!_hp->GhostRect() || now.R < pale.R - almost || std::abs(now.G - pale.G) > almost)
        return;
    // Only the area where the digits and the ghost overlap says anything about reading one over
    // the other; a sliver under 4 pixels is left out.
    const Rect both = Judges::Common(Judges::InkOnScreen(*_hpNumber), Judges::ScreenRect(_hp->GhostRect()));
    if (both.Width < leastSide || both.Height < leastSide)
        return;
    std::vector<float> light;
    const Picture part = frame.Part(int(both.X), int(both.Y), int(both.Width), int(both.Height));
    std::ranges::transform(part.Pixels, std::back_inserter(light), &Luminance);
    std::ranges::sort(light);
    // Digits are brighter than the ground and fill less than half of the area, so the median is
    // ground and the 98th percentile is digit, without the few brightest pixels. Of 100 sorted
    // values these are numbers 50 and 98.
    const float number = light[size_t(brightest * float(light.size()))], ground = light[light.size() / 2];
    _contrastFrames++;
    // The usual contrast ratio, with 0.05 added to both sides: 0.9 over 0.4 gives 0.95 / 0.45,
    // about 2.1. The worst frame is kept.
    _contrast = std::min(_contrast, (number + 0.05f) / (ground + 0.05f));
}

void ZelkW5UiFxDemo::JudgeContrast()
{
    if (!IsRecorded("2_hasar"))
        return Skip("Y1 sayı karşıtlığı", "kaydedilmedi");
    // Without this, a recording in which the two never met would be judged by the starting value
    // of _contrast.
    if (_contrastFrames == 0)
        return Fail("Y1 sayı karşıtlığı: sayı ile hayalet örtüşmedi");
    Check(_contrast >= 2,
          Format("Y1 sayı karşıtlığı (hayalet tutuşunda, sayı ∩ hayalet, {0} kare): en düşük {1:0.00}:1 (hedef ≥ 2:1)",
                 _contrastFrames, _contrast));
}

/// The left end of the bar, and the top of the ring around the portrait.
void ZelkW5UiFxDemo::PulseProbe(const Picture& frame, float t)
{
    // Health drops at 0.2 s and rises at 3 s. The margins leave out the change itself and the
    // ghost that drains after it.
    if (t < 0.7f || t > 2.9f)
        return;
    const Rect bar = Judges::ScreenRect(&_hpFill->Box()), ring = Judges::ScreenRect(&_ring->Box());
    // Health is 0.18 here, so the first 0.15 of the bar is filled throughout. On a bar 270 wide
    // the strip runs from 8 to 40.5 and the fill ends at 48.6; the insets keep the edges out of
    // the mean.
    _pulse.Take(Pixels::Mean(frame, {bar.X + 8, bar.Y + 3, bar.Width * 0.15f - 8, bar.Height - 6}).R);
    // The ring is 124 wide with an inner edge at 93 per cent, so its band is a little over 4 thick
    // and a point 2 below the top lies inside it.
    _ringPulse.Take(frame.At(int(ring.Center().X), int(ring.Top() - 2)).R);
    // The exchange is reached only from 1.5 s on and lets one picture through, the first captured
    // frame after that moment.
    if (t >= 1.5f && !std::exchange(_isPhotographed, true))
        Base::Files::Write(ShotPath("4_dusuk_can_tam.png"), frame.Png(false));
}

void ZelkW5UiFxDemo::JudgePulse()
{
    if (!IsRecorded("4_dusuk_can"))
        return Skip("Y4 HP nabzı", "kaydedilmedi");
    // The floor of 1 avoids a division by zero on a black strip. A mean going from 150 to 180
    // gives 1.2 and passes: above 1.01 there is a pulse at all, and up to 1.5 it stays gentle. The
    // ring must differ by more than 10 of 255.
    const float times = _pulse.Most / std::max(1.0f, _pulse.Least);
    Check(times > 1.01f && times <= 1.5f && _ringPulse.Most > _ringPulse.Least + 10,
          Format("Y4 HP nabzı (dolgu ortalama R, 0.7–2.9 sn): {0:0}…{1:0} = ×{2:0.00} (hedef ≤ ×1.5); halka R {3:0}…{4:0}",
                 _pulse.Least, _pulse.Most, times, _ringPulse.Least, _ringPulse.Most));
}

}
