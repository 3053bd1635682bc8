/*
 * Checks two overlays that server messages start. The cinema bars run on a replaced clock in
 * milliseconds: they open, hold and close, hide the rest of the interface, lock the player
 * meanwhile, and wait while a film dialogue is open. The danger panel has no timer and lives as
 * long as its effect plays, so its part runs in real time and waits for the effect to load, end or
 * be stopped. Both parts go through a fixed order, as later steps rely on what earlier ones left:
 * the lock counts since the last mark, or the first effect that the panel has remembered.
 */
#include "SelfTests/Forge/ZelkW5Sv49Test.h"
#include "Engine/Ui/Image.h"
#include "Game/Client/ZelkGameClient.h"
#include "Presentation/Fx/ZelkFx.h"
#include "Presentation/Fx/ZelkFxEffect.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "Protocol/Game/World/ScriptMessages.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Records.h"
#include "UI/Activity/ZelkW5DangerPanelUi.h"
#include "UI/Quests/ZelkW5DialogUi.h"
#include "UI/Quests/ZelkW5MovieScreenUi.h"
#include "UI/W5Fx/ZelkW5UiHox.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5Scale.h"

namespace Zelk::SelfTests {

using namespace Protocol::Game::FmiCmd;
using Base::Format;
using Engine::NextFrame;
using Engine::Routine;
using Bars = UI::ZelkW5MovieScreenUi;
using UI::ZelkW5DangerPanelUi;
using UI::ZelkW5DialogUi;
using UI::ZelkW5UiHox;

namespace {

bool IsNear(float a, float b, float slack) { return std::abs(a - b) < slack; }

}

/// The cinema bars, by a clock of their own.
Routine ZelkW5Sv49Test::Curtain()
{
    constexpr uint32_t usual = Bars::Unset;
    co_await Built<Bars>("#3 sinema perdesi kuruldu");
    const auto bars = Bars::Instance;
    if (!bars)
        co_return;
    // The hook holds a reference to this variable. It is declared before the hooks, so it is
    // destroyed after them.
    double clock = 1000;
    Restores hooks;
    hooks.Set(Bars::ClockForTest, [&clock] { return clock; });
    // Moves the clock in one jump and then gives the bars three frames to catch up. The clock
    // stands still during those frames, so the result doesn't depend on the frame rate.
    const auto pass = [&clock](double milliseconds) -> Routine {
        clock += milliseconds;
        co_await Frames(3);
    };
    const auto ask = [this](const std::vector<uint32_t>& values) -> Routine {
        Tell(FMI_STOC_OPENPANLE_MOVIESCREEN, values);
        co_await Frames(2);
    };
    Records since(*this);
    // Both counts start at the latest mark, so after a new mark they begin at 0 again.
    const auto locks = [&since] { return since.Sent(FMI_CTOS_ER_LOCK_PLAYER, 1); };
    const auto releases = [&since] { return since.Sent(FMI_CTOS_ER_LOCK_PLAYER, 0); };

    // Unset values call for the defaults, 130 px high and 7 ms per pixel. The first value is the
    // hold in seconds.
    co_await ask({8, usual, usual});
    Check(bars->Shown && bars->PicHeight == 130 && bars->Interval == 7 && bars->Duration == 8 && locks() == 1,
          Format("13217 {{8, −1, −1}} (q15 20001→20002) → Init(8) varsayılan 130 px / 7 ms, 4772 {{1}} kilit ({0})", locks()));
    Check(bars->OthersHidden(), "perde açıkken tüm arayüz gizli");
    Check(bars->UpPx == 0 && bars->DownPx == 0 && bars->Phase == Bars::State::Opening, "açılış 0 px'ten");
    co_await pass(350);
    Check(bars->UpPx == 50 && bars->DownPx == 50, Format("350 ms → 50 px (7 ms'de 1 px): {0} / {1}", bars->UpPx, bars->DownPx));
    co_await Look("perde_acilis", /*main*/ false);

    // 950 ms have now passed, enough for 135 px at 7 ms each, so the bars stop at their limit of
    // 130.
    co_await pass(600);
    const float unit = bars->Root->Height() / Bars::RefH;
    const auto isHigh = [unit](const Engine::Ref<Engine::Ui::Box>& bar, float pixels) {
        return IsNear(bar->Height(), unit * pixels, 1.5f);
    };
    Check(bars->UpPx == 130 && bars->Phase == Bars::State::Normal && isHigh(bars->TopBar, 130) && isHigh(bars->BottomBar, 130),
          Format("130 px'te tam (ekran yüksekliğinin 130/1080'i; çubuk {0:0} / {1:0}), durum Normal", bars->TopBar->Height(),
                 bars->BottomBar->Height()));
    Check(bars->BarPicture || bars->TopBar->Find<Engine::Ui::Image>()->Color() == Engine::Color{0, 0, 0},
          bars->BarPicture ? "çubuk resmi QX_PIC_NEWNPCCHAT_BAK"
                           : "çubuk resmi QX_PIC_NEWNPCCHAT_BAK TR dokusunda boş (alfa 0) → düz siyah (boşluk)");
    const Engine::Rect screen = Judges::ScreenRect(bars->Root), top = Judges::ScreenRect(bars->TopBar),
                       bottom = Judges::ScreenRect(bars->BottomBar);
    Check(IsNear(top.Top(), screen.Top(), 1) && IsNear(bottom.Y, screen.Y, 1) && IsNear(top.X, screen.X, 1)
              && IsNear(top.Right(), screen.Right(), 1),
          "üst çubuk ekranın üstünde, alt çubuk altında, tam genişlik");
    co_await Shot("perde_tam");

    // The hold counts from the moment when the bars were full. Exactly 8000 ms is not yet over the
    // limit, and the 2 ms after it tip the bars into closing.
    co_await pass(8000);
    Check(bars->Phase == Bars::State::Normal, "8 sn dolmadan (8000 ms) hâlâ tam");
    co_await pass(2);
    Check(bars->Phase == Bars::State::Closing, "8 sn geçince kapanıyor");
    // 455 ms take away 65 px, about half the height, so the bars are caught well between open and
    // shut.
    co_await pass(455);
    Check(bars->UpPx >= 1 && bars->UpPx <= 129 && bars->Shown && releases() == 0,
          Format("kapanış sürüyor ({0} px), kilit hâlâ var", bars->UpPx));
    co_await Look("perde_kapanis", /*main*/ false);
    co_await pass(1000);
    Check(!bars->Shown && !bars->OthersHidden() && releases() == 1,
          Format("0 px → perde kapandı, arayüz geri, 4772 {{0}} kilit kalktı ({0})", releases()));

    // The height of 60 limits what is drawn and not the counter: 900 ms at 10 ms per pixel give
    // 90, and the opening goes on to 130.
    co_await ask({2, 60, 10});
    co_await pass(900);
    Check(bars->PicHeight == 60 && bars->Interval == 10 && bars->UpPx == 90 && bars->Phase == Bars::State::Opening
              && isHigh(bars->TopBar, 60),
          "{2, 60, 10}: 900 ms → 90 px ama çubuk 60 px'te; açılış 130'a kadar sürer (orijinal BAKPICHIGHT sabiti)");
    since.Mark();
    co_await ask({1, usual, usual});
    Check(bars->UpPx == 0 && bars->PicHeight == 130 && locks() == 1, "açıkken yeni 13217 → baştan, yeniden 4772 {1}");
    // Two values instead of three make the message too short, so the running bars must keep their
    // height and no second lock may be sent.
    co_await ask({5, 5});
    Check(locks() == 1 && bars->PicHeight == 130, "veri 12 B değil → yok sayıldı");
    // One step per phase: 1000 ms open the bars fully, 1001 ms go just past the hold of 1 second,
    // and 1000 ms close them.
    for (const double milliseconds : {1000, 1001, 1000})
        co_await pass(milliseconds);
    Check(!bars->Shown && releases() == 1, "1 sn'lik perde kapandı (kilit kalktı)");

    // A talk that is shown as a film comes first.
    const auto talk = ZelkW5DialogUi::Instance;
    if (!talk)
        co_return Fail("diyalog penceresi yok");
    // A short fade, so that the film is fully open or gone within the waits below.
    hooks.Set(ZelkW5DialogUi::FadeSeconds, 0.1f);
    Inject(Net::DialogPageEvent{.NpcCrid = 7770002, .ChatType = 1, .Options = {{1198}}, .ReplyTextId = 1429});
    co_await Engine::Seconds(0.4);
    Check(talk->FilmOpen(), "film diyaloğu açık");
    since.Mark();
    co_await ask({3, usual, usual});
    // This would be enough to open the bars fully. They must stay at 0 px, because the film stops
    // their count.
    co_await pass(2000);
    Check(bars->Shown && bars->Paused && bars->UpPx == 0 && !bars->TopBar->MyNode().Active() && locks() == 1,
          "film açıkken 13217 → perde duraklıyor (çubuk yok, sayaç işlemiyor), kilit gitti");
    UI::ZelkW5Esc::PressForTest();
    constexpr int32_t frames = 36;
    int32_t without = 0, uncovered = 0;    // the film; of those from the third on
    for (int32_t i = 0; i < frames; i++) {
        co_await NextFrame();
        // The first two frames without the film are left for the change from film to bars. From
        // the third on, a single frame with the interface showing fails the check. The clock
        // stands still here, so the bars can't run out during the loop.
        if (!talk->FilmOpen() && ++without > 2)
            uncovered += !bars->AllHiddenNow();
    }
    Check(!talk->FilmOpen() && !bars->Paused && without > 2 && uncovered == 0,
          Format("film kapandı → perde sürüyor, sonraki her karede arayüz gizli ({0} kare)", without));
    co_await Look("perde_film_sonrasi", /*main*/ false);
    // Opening, the hold of 3 seconds and closing must take their full time, as none of the 2000 ms
    // spent behind the film counted.
    for (const double milliseconds : {1000, 3001, 1000})
        co_await pass(milliseconds);
    Check(!bars->Shown && releases() == 1 && !bars->OthersHidden(), "perde bitti, arayüz geri, kilit kalktı");
}

/// An effect over the screen, and nothing else ends the panel.
Routine ZelkW5Sv49Test::Danger()
{
    constexpr uint32_t repeating = 12065, burst = 85367, other = 80304, none = ZelkW5DangerPanelUi::Nothing;
    co_await Built<ZelkW5DangerPanelUi>("#19 zindan bitiş paneli kuruldu");
    const auto panel = ZelkW5DangerPanelUi::Instance;
    if (!panel)
        co_return;
    Restores first;
    // EffectId is shared state that the messages below change, so its value is kept for later.
    first.Keep(ZelkW5DangerPanelUi::EffectId);
    const auto warn = [this, panel](uint16_t scene, const std::vector<uint32_t>& values) -> Routine {
        Feed(FMI_STOC_ENTER_DANGER_ROOM, scene, 0, 0, Protocol::Game::ScriptMessages::U32s(values));
        co_await Frames(2);
        // Ends early when the panel has hidden itself, and gives up after 5 seconds, so a missing
        // effect shows up in the checks instead of hanging the run.
        co_await Await([panel] { return panel->EffectPlaying() || !panel->Shown(); }, 5);    // it may have to be loaded
    };
    // An open panel is not enough: the effect must be the expected one, it must be playing, and
    // none may have been reported missing.
    const auto plays = [&](uint32_t effect) {
        return panel->Shown() && panel->EffectPlaying() && panel->EffectId == int32_t(effect) && panel->Missing == 0;
    };

    ZelkW5DangerPanelUi::ResetForTest();
    Check(Fx::ZelkFx::Has(burst) && Fx::ZelkFx::Has(repeating), Format("efekt {0} ve {1} FxCatalog'da var", burst, repeating));
    co_await warn(0, {85373, 75220, burst});
    Check(
        plays(burst) && panel->LastPicture == 85373 && panel->LastText == 75220,
        Format(
            "13836 {{0,0,0}}+(85373, 75220, {0}): resim / metin ayarlandı (orijinalde çizilmez), efekt {0} oynuyor, pencere açık",
            burst));
    // Taken before the wait, for the duration in the report. The effect has to end by itself
    // within 20 seconds.
    const double begun = Engine::Time::Unscaled();
    co_await Await([&] { return !panel->EffectPlaying(); }, 20);
    co_await Frames(1);
    Check(!panel->EffectPlaying() && !panel->Shown(),
          Format("efekt {0} bitti ({1:0.0} s) → pencere aynı karede gizlendi (Render :137-154)", burst,
                 Engine::Time::Unscaled() - begun));

    // The panel sticks to the first effect it was given. Without this reset the burst would play
    // again instead of the repeating one.
    ZelkW5DangerPanelUi::ResetForTest();
    // Nothing in the first two values leaves the old picture and text as they were, so LastPicture
    // is still 85373 from the earlier message.
    co_await warn(0, {none, none, repeating});
    Check(plays(repeating) && panel->LastPicture == 85373,
          Format("dönüştürülmüş efekt ({0}) → pencere açık, efekt oynuyor", repeating));
    if (!panel->Image())
        co_return Fail("efektin resmi yok");
    const Engine::Ui::Placement& place = panel->Image()->Place();
    const float unit = UI::ZelkW5Scale::Of(panel->Root->Area(), panel->Root->Canvas());
    // Measured from the top left corner, with down negative. The effect is shifted by half of 15 ×
    // 12, so the 373 px from the top become 373 - 6 = 367, and the middle moves left by 7.5. For a
    // root 1920 wide at unit 1 that gives (952.5, -367).
    const Vec2 wanted{panel->Root->Width() / 2 - 7.5f * unit, -367 * unit};
    Step(Format("efekt görüntüsü: merkez ({0:0.0}, {1:0.0}) beklenen ({2:0.0}, {3:0.0}) k {4:0.000}", place.Position.X,
                place.Position.Y, wanted.X, wanted.Y, unit));
    Check(place.AnchorMin == Vec2{0, 1} && place.AnchorMax == Vec2{0, 1} && place.Pivot == Vec2{0.5f, 0.5f}
              && (place.Position - wanted).Length() < 0.7f,
          "efekt merkezi: ekran ortası X, üstten 373 px (1080'de), RenderUIEffect 15 × 12 kayması (−nW/2, −nH/2)");
    co_await Shot("tehlike_efekt");

    co_await warn(0, {none, none, other});
    Check(plays(repeating), "ikinci 13836 farklı efektle → oturumun İLK efekti (static texiao), efekt yeniden başladı");
    // With a scene other than 0 the message isn't meant for this panel. Had it been taken,
    // LastPicture would now be 1.
    co_await warn(38, {1, 2, 3});
    Check(panel->LastPicture == 85373, "13836 {sahne, …} bu pencereyi açmaz");
    co_await Engine::Seconds(3);
    // Read before the effect is stopped, to show that 3 seconds alone don't close the panel.
    const bool stayed = panel->Shown();
    // The effect has been started more than once by now, so the newest one is the one to stop.
    if (const auto effect = ZelkW5UiHox::Newest(int32_t(repeating)); effect && effect->Fx)
        effect->Fx->StopImmediate();
    co_await Frames(2);
    Check(stayed && !panel->Shown(), "3 sn sonra hâlâ açık (zamanlayıcı yok), efekt durunca pencere kendiliğinden kapandı");
}

}
