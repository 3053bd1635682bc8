/*
 * Runs the download panel frame by frame: turns the content's state and byte amounts into a speed,
 * a bar, texts and buttons. Serve has to come first, since the frame call uses the content
 * unchecked. The button that enters the game is brought up to date before the panel, as it has
 * something to tell even when no panel was ever built. Clicks go the other way, as Pause, Resume
 * or Cancel on the content, and show once a later frame reads its state. While a pretended
 * download is on, they do nothing.
 */
#include "UI/Login/ZelkW5DownloadPanel.h"

#include "Base/Format.h"
#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Texts/ZelkUiNumbers.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Login/LoginKit.h"
#include "UI/W5Kit/ZelkW5Skin.h"

namespace Zelk::UI {

using Engine::Time::Unscaled;
using ZelkUiText::T;

namespace {

std::string Whole(int64_t bytes) { return Base::Format("{0:F0}", double(bytes) / MiB); }

}

std::string ZelkW5DownloadPanel::Mb1(int64_t bytes)
{
    // One decimal below 100 MiB, none from there on: 42,991,616 bytes are 41 with one decimal,
    // 550,502,400 are 525.
    return bytes < 100 << 20 ? ZelkUiText::Num(double(bytes) / MiB, "F1") : Whole(bytes);
}

std::string ZelkW5DownloadPanel::Sure(double seconds)
{
    // A rate close to nothing can make the time infinite, and more bytes done than planned make it
    // negative; both give an empty text.
    if (!std::isfinite(seconds) || seconds < 0)
        return {};
    // Rounded up, so that 59.2 seconds already read as 1 minute 0 seconds. 3725 seconds become 1
    // hour 2 minutes.
    const int64_t s = Base::ToLong(std::ceil(seconds));
    if (s < 60)
        return T("W5.DL.LEFT_S", s);
    if (s < 3600)
        return T("W5.DL.LEFT_M", s / 60, s % 60);
    return T("W5.DL.LEFT_H", s / 3600, s / 60 % 60);
}

void ZelkW5DownloadPanel::Serve(const Ref<ZelkW5CoreContent>& content, const Ref<Button>& begin, const Ref<Box>& plate)
{
    _content = content;
    _begin = begin;
    _plate = plate;
    // The height to which LiftPlate returns, so the plate must stand in its usual place when Serve
    // is called.
    _plateHome = plate->Position().Y;
}

// ---- every frame

void ZelkW5DownloadPanel::IndirmePaneli(bool sel)
{
    using State = ZelkW5CoreContent::Cekirdek;
    const DlDurum a = _content->Durum();
    const bool fake = ZelkW5CoreContent::SahteIndirme >= 0, wanted = sel && a != DlDurum::Yok;
    // Goes by the content's state and not by what the panel shows: a download that is shown while
    // the state is Tamam doesn't make the button busy. Failed, cancelled and waiting states do
    // count as busy.
    const bool busy = fake ? a != DlDurum::Yok : _content->State() != State::Yok && _content->State() != State::Tamam;
    if (wanted && !_dl)
        BuildDl();
    const Amounts amounts = _content->Toplamlar();
    if (sel)
        BeginState(busy, amounts.Fraction(), a);
    if (!_dl)
        return;
    Dress();
    // Only when it appears, so this has to be asked before SetActive. It isn't reordered in the
    // frames after that.
    if (wanted && !DlPanelShown())
        _dl->MyNode().SetLastSibling();
    _dl->SetActive(wanted);
    LiftPlate(wanted);
    if (!wanted) {
        // With -1 in all three, the next showing starts with a fresh measurement and a bar that
        // jumps to its share.
        _dlSampleT = _dlHiz = _dlShown = -1;
        return;
    }
    // Before Write, whose texts use the speed measured here.
    Measure(a, amounts.Done);
    MoveBar(a, amounts.Fraction());
    Write(a, amounts);
}

void ZelkW5DownloadPanel::Measure(DlDurum a, int64_t done)
{
    constexpr float between = 0.5f;
    if (ZelkW5CoreContent::SahteIndirme >= 0) {
        _dlHiz = 2.4f * float(MiB);
        return;
    }
    if (a != DlDurum::Iniyor && a != DlDurum::Medya) {
        // Forgets the sample, so that the time of a pause isn't counted as slow loading
        // afterwards.
        _dlSampleT = _dlHiz = -1;
        return;
    }
    const float elapsed = float(Unscaled() - _dlSampleT);
    if (_dlSampleT >= 0 && elapsed < between)
        return;
    if (_dlSampleT >= 0) {
        // The amount done may fall, for instance when another download takes over; that counts as
        // no speed, not as a negative one.
        const float rate = std::max(float(done - _dlSampleB) / elapsed, 0.f);
        // The first rate is taken whole, later ones count 30 percent: after 4 MB/s, a sample of 2
        // gives 0.7 * 4 + 0.3 * 2 = 3.4.
        _dlHiz = _dlHiz < 0 ? rate : 0.7f * _dlHiz + 0.3f * rate;
    }
    _dlSampleT = Unscaled();
    _dlSampleB = done;
}

// ---- texts

ZelkW5DownloadPanel::Texts ZelkW5DownloadPanel::TextsOf(DlDurum a, const Amounts& amounts) const
{
    const std::string done = Mb1(amounts.Done), total = Mb1(amounts.Total), left = Mb1(amounts.Total - amounts.Done);
    const std::string base = amounts.Total < 1 ? "" : done + " / " + total + " MB";
    const auto speed = [&] {
        // Without a measured speed only the amounts are shown, which also keeps the division below
        // from a zero.
        return _dlHiz <= 0 ? base
                           : Base::Format("{0}  ·  {1} MB/s  ·  {2}", base, ZelkUiText::Num(_dlHiz / MiB, "F1"),
                                          Sure(double(amounts.Total - amounts.Done) / double(_dlHiz)));
    };
    const auto pause = [] { return T("W5.DL.PAUSE"); };
    const auto cancel = [] { return T("W5.DL.CANCEL"); };
    const auto load = [] { return T("W5.DL.LOAD"); };
    const auto paused = [&] {
        return Texts{T("W5.DL.PAUSED"), base + "  ·  " + T("W5.DL.PAUSED_HINT"), true, T("W5.DL.RESUME")};
    };
    switch (a) {
    case DlDurum::Yok: break;
    case DlDurum::Denetim: return {T("W5.DL.CHECKING"), "", false, pause(), cancel(), false};
    case DlDurum::Iniyor: return {T("W5.DL.LOADING"), speed(), true, pause(), cancel(), false};
    // No buttons while the pause is still taking hold; the percentage stays by default.
    case DlDurum::Duraklatiliyor: return {T("W5.DL.PAUSING"), base};
    case DlDurum::Duraklatildi: {
        Texts texts = paused();
        texts.Second = cancel();
        return texts;
    }
    case DlDurum::MedyaDuraklatildi: return paused();
    case DlDurum::Durdu: return {T("W5.DL.STOPPED"), base + "  ·  " + T("W5.DL.STOPPED_HINT"), true, load()};
    case DlDurum::Onay: return {T("W5.DL.ASK", total), T("W5.DL.ASK_HINT"), false, load(), cancel()};
    case DlDurum::AgBekliyor: return {T("W5.DL.MOBILE"), T("W5.DL.MOBILE_HINT", left), true, load(), cancel()};
    case DlDurum::Medya: return {T("W5.DL.MEDIA"), speed(), true, pause(), {}, false};
    case DlDurum::YerYok:
        // What is missing isn't enough: the reserve has to fit in as well, so it is part of the
        // number shown.
        return {T("W5.DL.FULL"),
                T("W5.DL.FULL_HINT", Whole(_content->Missing() + Icerik::ZelkIcerik::BosPay), Whole(_content->Free())), false};
    case DlDurum::Hata:
        return {T("W5.DL.FAILED"), T(_content->Missing() < 0 ? "W5.DL.UNKNOWN_HINT" : "W5.DL.FAILED_HINT"), false,
                T("W5.DL.RETRY")};
    }
    return {};
}

void ZelkW5DownloadPanel::Write(DlDurum a, const Amounts& amounts)
{
    const Texts texts = TextsOf(a, amounts);
    _dlTitle->SetText(texts.Title);
    _dlInfo->SetText(texts.Info);
    // Cut off, not rounded: 0.996 reads as 99.
    _dlPct->SetText(texts.Percent ? T("W5.HUD.PERCENT", int32_t(amounts.Fraction() * 100)) : "");
    const bool isMobile = ZelkW5CoreContent::SahteIndirme < 0 && Icerik::ZelkIcerik::MobilVeri();
    _dlNet->SetText(isMobile ? "● " + T("W5.DL.MOBILE_DATA") : "● Wi-Fi");
    _dlNet->SetColor(isMobile ? Color{0.95f, 0.72f, 0.3f, 1} : ZelkW5Skin::Good);
    SetDlButton(_dl1, texts.First, texts.Golden);
    SetDlButton(_dl2, texts.Second, false);
}

// ---- the buttons

void ZelkW5DownloadPanel::Dl1()
{
    const DlDurum a = _content->Durum();
    if (ZelkW5CoreContent::SahteIndirme >= 0)
        return;
    // These have to be the states for which TextsOf puts the pause text on the first button. In
    // the others that button says load, resume or retry, and Resume serves them all.
    if (a == DlDurum::Denetim || a == DlDurum::Iniyor || a == DlDurum::Medya)
        _content->Pause();
    else
        _content->Resume();
}

void ZelkW5DownloadPanel::Dl2()
{
    if (ZelkW5CoreContent::SahteIndirme < 0)
        _content->Cancel();
}

// ---- the button that enters the game

void ZelkW5DownloadPanel::BeginState(bool busy, float fraction, DlDurum a)
{
    using State = ZelkW5CoreContent::Cekirdek;
    constexpr float glowSeconds = 1.8f;
    const Ref<Label> label = _begin ? _begin->MyNode().FindBelow<Label>(true) : nullptr;
    if (!label)
        return;
    // Taken before the text is first replaced, as it is what the button goes back to.
    if (_beginBase.empty())
        _beginBase = label->Text();
    const State state = _content->State();
    // Busy doesn't mean blocked: outside a pretended download only Onay and Iniyor block the
    // button, so after an error or a cancel it can still be pressed.
    _begin->SetInteractable(ZelkW5CoreContent::SahteIndirme >= 0 ? !busy : state != State::Onay && state != State::Iniyor);

    const std::string percent = T("W5.HUD.PERCENT", int32_t(fraction * 100));
    const std::string text = !busy                                                        ? _beginBase
                             : a == DlDurum::Denetim                                      ? T("W5.DL.ENTER_CHECKING")
                             : a == DlDurum::Iniyor                                       ? T("W5.DL.ENTER_LOADING", percent)
                             : a == DlDurum::Duraklatiliyor || a == DlDurum::Duraklatildi ? T("W5.DL.ENTER_PAUSED", percent)
                             : a == DlDurum::Onay                                         ? T("W5.DL.ENTER_ASKS")
                                                                                          : _beginBase;
    if (label->Text() != text) {
        label->SetText(text);
        LoginKit::FitButton(_begin);
    }
    BeginFill(busy, fraction, a);
    // True once, on the change from busy to idle. As this runs only on the select screen, an end
    // that came elsewhere is noticed on the return to it.
    if (std::exchange(_wasBusy, busy) && !busy) {
        _glowUntil = Unscaled() + glowSeconds;
        Base::Log::Info("[W5] çekirdek hazır: OYUNA GİR etkin");
    }
    Glow();
}

std::string ZelkW5DownloadPanel::BeginLabel() const
{
    const Ref<Label> label = _begin ? _begin->MyNode().FindBelow<Label>(true) : nullptr;
    return label ? label->ShownText() : "";
}

bool ZelkW5DownloadPanel::DlPanelShown() const { return _dl && _dl->MyNode().ActiveSelf(); }
std::string ZelkW5DownloadPanel::DlTitle() const { return _dlTitle ? _dlTitle->ShownText() : ""; }
std::string ZelkW5DownloadPanel::DlInfo() const { return _dlInfo ? _dlInfo->ShownText() : ""; }
float ZelkW5DownloadPanel::DlBar() const { return _dlFill ? _dlFill->Place().AnchorMax.X : 0; }

}
