/*
 * Drives the new-task tip through its whole life with a level and a clock of its own, so the time
 * limit is crossed by setting a number, not by waiting. Cues go straight to the guides, and the
 * result is read back from them and from the balloon on the screen. The checks build on each
 * other: the second task is shown, runs out and is then refused, before a third one brings the tip
 * back.
 */
#include "SelfTests/Windows/ZelkW5TaskTipTest.h"
#include "Engine/Ui/Box.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "Net/NetEvent.h"
#include "SelfTests/Judges.h"
#include "UI/Quests/ZelkW5FirstGuides.h"
#include "UI/W5Kit/ZelkW5GuideBalloon.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using UI::ZelkW5FirstGuides;
using UI::ZelkW5GuideBalloon;

static const Scenario::Entry<ZelkW5TaskTipTest> w5TaskTipTest({.Switch = "-zelkW5TaskTipTest",
                                                               .Tag = "[W5-GOREVIPUCU]",
                                                               .Kind = ScenarioKind::Offline,
                                                               .World = {.Crid = 7},
                                                               .Form = ReportForm::Lines,
                                                               .Files = "gorev_ipucu_"});

Routine ZelkW5TaskTipTest::Steps()
{
    constexpr uint32_t text = 73763;
    constexpr int32_t first = 990001, second = 990002, third = 990003;
    co_await WaitFor([] { return bool(ZelkW5FirstGuides::Instance); }, 10, "ilk rehberler kurulu (görev ipucu 73763)");
    const Engine::Ref<ZelkW5FirstGuides> guides = ZelkW5FirstGuides::Instance;
    if (!guides)
        co_return;
    // Without a quest there is no card to point at.
    Inject(Net::TaskListEvent{.Tasks = {{.Id = first, .NameId = 1860, .CueId = 3563, .Flow = 1, .CueTrace = true}}});
    co_await Engine::Seconds(0.5f);
    ZelkW5GuideBalloon::Hide();
    ZelkW5GuideBalloon::HideOther();
    // The hooks read these locals by reference, so a plain assignment further down is all it takes
    // to change what the guides see.
    int32_t level = 3;
    float clock = 0;
    undo.Set(ZelkW5FirstGuides::LevelHook, [&] { return level; });
    undo.Set(ZelkW5FirstGuides::ClockHook, [&] { return clock; });

    guides->TaskCue(first);
    co_await Frames(1);
    Check(!guides->TaskTipShown(), "sv 3: yeni görev ipucu yok (seviye ≥ 4 koşulu)");
    level = 10;
    // Another id than the one refused at level 3, so the result doesn't depend on whether that
    // refusal was remembered.
    guides->TaskCue(second);
    co_await Frames(2);
    const auto balloon = ZelkW5GuideBalloon::Other;
    const std::string shown = balloon ? balloon->Text() : "",
                      wanted = Game::ZelkTexts::Format(UI::ZelkNoticeOut::T(text)).Source();
    Check(guides->TaskTipShown() && shown == wanted && balloon->Direction() == ZelkW5GuideBalloon::Dir::LeftDown
              && balloon->Target() && balloon->Target()->MyNode().Parent()->Name == "Gorev",
          "sv 10, yeni görev → 73763 «" + shown + "» görev kartı başlığının altında (1/3), sol-aşağı");
    if (balloon && balloon->Target()) {
        // The target has to start a third of the way along the card: with a card at 900 and 300
        // wide, within 2 of 1000. Y grows upwards, so the smaller top means that it lies below the
        // card's upper edge.
        const Engine::Rect at = Judges::ScreenRect(balloon->Target()),
                           card = Judges::ScreenRect(Engine::Ui::Box::Of(*balloon->Target()->MyNode().Parent()));
        Check(std::abs(at.X - (card.X + card.Width / 3)) < 2 && at.Top() < card.Top() - 2,
              Format("ipucu kartın üçte birini gösteriyor ({0}; kart {1})", Judges::Text(at), Judges::Text(card)));
    }
    co_await Shot("rehber_yeni_gorev_ipucu");

    // The cue came at clock 0, so 3.9 and 4.05 stand on either side of the 4 seconds.
    clock = 3.9f;
    co_await Frames(1);
    Check(guides->TaskTipShown(), "3,9 sn → ipucu duruyor");
    clock = 4.05f;
    co_await Frames(2);
    Check(!guides->TaskTipShown(), "4 sn → ipucu gizlendi (:12901-12907)");
    guides->TaskCue(second);
    co_await Frames(1);
    Check(!guides->TaskTipShown(), "aynı görev yeniden → ipucu yok (m_dwLastTimeTaskID)");
    clock = 10;
    // The clock stays at 10 through the click below, so the tip has no age there and its going
    // can't be the time limit.
    guides->TaskCue(third);
    co_await Frames(1);
    Check(guides->TaskTipShown(), "başka görev → ipucu yeniden");
    guides->OnTraceClick(third);
    co_await Frames(1);
    Check(!guides->TaskTipShown(), "izleyici bağlantısına tık → ipucu gizlendi (:13192-13195)");
}

}
