/*
 * Drives the quest log and the HUD's tracker through clicks, touches and keys, and compares what
 * they show with what the server said. Quests come in two ways: by commands and talks that the
 * server answers, or as task lists injected straight into the client, which allows states no real
 * quest has. Further tests check the client's quest list itself, the circle tasks with their
 * rewards, and the decoration of a quest's text. Expected texts are the Turkish ones a player
 * reads, so a change of wording or coordinates in the game's data shows up here.
 */
#include "Base/Text.h"
#include "Engine/Core/Input.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Quests/ZelkDailyTask.h"
#include "Features/Quests/ZelkQuestCue.h"
#include "Features/Trade/ZelkGifts.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Notices/ZelkUiNotify.h"
#include "SelfTests/Hands.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Quests/QuestGame.h"
#include "UI/Quests/ZelkQuestUi.h"
#include "UI/Quests/ZelkW5QuestWin.h"

#include <gtest/gtest.h>

namespace Zelk::UI {

using namespace QuestGame;
using Base::Contains;
using Engine::Key;
using Quests::ZelkQuests;

TEST(QuestLog, AQuestIsFoundTakenAndGivenUp)
{
    PlayedGame game;
    ZelkQuestUi& log = *game.Ui->Quests;
    game.Press(Key::Q);
    game.Wait(0.5f);
    game.Click("W5Gorev/Sekme0");
    game.Wait(0.1f);
    for (const auto& [quest, icon, tip] : {std::tuple("Alinabilir_3003", "PIC_TASK_EXP", "Deneyim: 400"),
                                           {"Alinabilir_3001", "PIC_TASK_MONEY", "Para: 12 Gümüş 34 Bakır"}}) {
        game.Click(quest);
        game.Wait(0.1f);
        EXPECT_EQ(log.RewardIcons(), icon);
        game.Point(game.See("OdulYuva0"));
        game.Wait(0.1f);
        EXPECT_EQ(log.TipShown(), tip);
    }

    const Vec2 link = log.LinkPoint(0).value();
    Vec2 tipAt[2];
    for (const int right : {0, 1}) {
        // Both points lie on the same link, 8 apart, so a difference in the tip's X can come only
        // from following the pointer.
        game.Point(link + Vec2{8 * float(right), 0});
        game.Wait(0.1f);
        EXPECT_EQ(log.HoverLinkIndex, 0);
        tipAt[right] = log.TipBox->Position();
    }
    EXPECT_GT(tipAt[1].X, tipAt[0].X) << "it follows the pointer along the link";

    game.Click(link);
    ASSERT_EQ(log.LastGo, "yürünüyor → sahne 31 (240, 112)");
    // The click has just begun the walk. TalkTo teleports to the goal that LastGo named, (240,
    // 112), and so saves the way.
    TalkTo(game, Innkeeper, 240, 112);
    EXPECT_FALSE(log.Open()) << "the talk has taken its place";
    game.Click(game.SeeText("Görev: Bostandaki Davetsizler"));
    AwaitPage(game);
    HearOut(game);
    ASSERT_TRUE(Quest(3001));
    EXPECT_TRUE(ZelkUiNotify::Find("Yeni görev: Bostandaki"));

    game.Press(Key::Q);
    game.Wait(0.5f);
    EXPECT_EQ(log.RowsText(), "- Köy İşleri\nBostandaki Davetsizler");
    game.Click("W5Birak");
    // Giving up raises a question first; the quest goes once that is answered with yes.
    EXPECT_TRUE(ZelkMsgBallUi::AnswerPending(true));
    game.Settle();
    game.Wait(0.1f);
    EXPECT_FALSE(Quest(3001) || log.AbandonVisible());
    EXPECT_EQ(log.RowsText() + log.DetailText(), "");
}

TEST(QuestLog, AFingersTipEndsWithItsTap)
{
    PlayedGame game({.Phone = true, .Screen = Vec2{2340, 1080}});
    ZelkQuestUi& log = *game.Ui->Quests;
    log.KeyToggle();
    game.Wait(0.5f);
    for (const char* each : {"W5Gorev/Sekme0", "Alinabilir_3001"}) {
        game.Play(SelfTests::Hands::Tap(each));
        game.Wait(0.1f);
    }
    const Vec2 link = log.LinkPoint(0).value();
    // The touch is put in by hand instead of as a Tap, because the tip has to be looked at between
    // the finger's coming down and its lifting. The lifting must both remove the tip and follow
    // the link.
    Engine::Input::PutTouch(0, Engine::TouchPhase::Began, link);
    game.Wait(0.1f);
    EXPECT_NE(log.TipShown(), "");
    Engine::Input::PutTouch(0, Engine::TouchPhase::Ended, link);
    game.Wait(0.1f);
    EXPECT_EQ(log.TipShown(), "");
    EXPECT_EQ(log.LastGo, "yürünüyor → sahne 31 (240, 112)");
}

TEST(QuestLog, ListsByWhatTheServerSaidAndKeepsItsRows)
{
    PlayedGame game({.LegacyHud = true});
    ZelkQuestUi& log = *game.Ui->Quests;
    // Two tasks share scene type -3 and the third falls under the default 0, which gives two
    // roots. NameId 987654 has no text, so its row shows the bare number.
    game.Client->InjectNet(Net::TaskListEvent{1,
                                              0,
                                              {{.Id = 77, .NameId = 987654, .SceneType = -3},
                                               {.Id = 78, .NameId = 26020020, .SceneType = -3},
                                               {.Id = 79, .NameId = 10295}}});
    game.Press(Key::Q);
    game.Wait(0.1f);
    EXPECT_EQ(log.Selected, 79);
    EXPECT_TRUE(log.RowsText().starts_with("- Bölge -3\n#987654 (Yeni)\n")) << log.RowsText();
    // The long name of 78 wraps, and its row must grow with it, without overlapping its neighbours
    // or being cut.
    EXPECT_GT(log.RowRect(78)->Height(), 2 * log.LeafH);
    EXPECT_EQ(log.RowOverlaps() + log.CutRows(), "");

    // Folding the root of the selected quest takes away its row but not the selection, so the
    // details still show 77.
    log.Select(77);
    game.Click("Kok_-3");
    game.Wait(0.1f);
    EXPECT_EQ(log.RowsText(), "+ Bölge -3\n- Bölge 0\nAyrıl");
    EXPECT_TRUE(Contains(log.DetailText(), "#987654"));
    // Two roots and three leaves make five rows. The two leaves just folded away are still
    // counted, because rows are kept for use again.
    EXPECT_EQ(log.PooledRows(), 5u);
    game.Press(Key::Escape);
    EXPECT_FALSE(log.Open());
}

TEST(Tracker, InTheOlderLookIsAsHighAsItsText)
{
    PlayedGame game({.LegacyHud = true});
    const auto& box = *Box::Of(Tracker(game).MyNode());
    game.Wait(0.2f);
    EXPECT_EQ(box.Height(), 0);
    game.Command(".mtask 20021");
    game.Wait(0.2f);
    EXPECT_GT(box.Height(), 10);
    EXPECT_LT(box.Height(), 60) << "two lines";
    // With the one from before this makes fifteen quests, far more than fit: the height has to
    // stop at 280 instead of growing with the text.
    for (const char* command :
         {".mtask 3001", ".mtask 20020", ".mtask 20022", ".mtask 20030", ".mtask 20031", ".mtask 20032", ".mtask 20027",
          ".mtask 20054", ".mtask 20077", ".mtask 20079", ".mtask 20084", ".mtask 20089", ".mtask 20100", ".mtask 20125"})
        game.Command(command);
    game.Wait(0.2f);
    EXPECT_EQ(box.Height(), 280);
}

TEST(Tracker, FollowsTheQuestsAndLeadsToTheirGoals)
{
    PlayedGame game;
    ZelkQuestTrace& trace = Tracker(game);
    EXPECT_EQ(trace.WantedHeight(), 0);
    for (const char* command : {".mtask 20021", ".mtask 3001", ".gunluk add 15002"})
        game.Command(command);
    // Three quests are running, but the text below has two, because 3001 is no longer traced.
    ZelkQuests::Instance->SetTrace(3001, false);
    game.Wait(0.3f);
    EXPECT_EQ(
        trace.Text->ShownText(),
        "[Kovadaki Kıymık]\nKuyucu Deniz ile konuş (238, 98)\n[Tarla Bekçisi(1/10)]\nBozkır kurtlarını yen: 0/2 (192, 120)");

    game.Point(trace.LinkPoint(20021).value());
    game.Wait(0.1f);
    EXPECT_EQ(trace.TipText, "Pınarbaşı (238, 98)");
    // The click starts a walk to the NPC, and AwaitPage waits through it until the talk opens by
    // itself.
    game.Click(trace.LinkPoint(20021).value());
    AwaitPage(game);
    EXPECT_EQ(game.Ui->Dialog->CurrentTitle(), "Kuyucu Deniz");

    ZelkQuests::Instance->SetTrace(3001, true);
    game.Wait(0.1f);
    game.Point(trace.LinkPoint(3001).value());
    game.Wait(0.1f);
    EXPECT_EQ(trace.TipText, "Pınarbaşı (174, 119)");
    // The new list is built from the quest's own raw task, with just the step's fields changed.
    // The pointer isn't moved after it arrives, so the open tip has to renew itself.
    Net::TaskListEvent next;
    next.Tasks = {ZelkQuests::Instance->Find(3001)->Raw.value()};
    next.Tasks[0].Flow = 3;
    next.Tasks[0].Done = 1;
    next.Tasks[0].CueTrace = true;
    game.Client->InjectNet(next);
    game.Wait(0.1f);
    EXPECT_EQ(trace.TipText, "Pınarbaşı (240, 112)") << "the next step, while the pointer rests";

    Net::TaskListEvent many;
    for (int32_t id = 100; id < 140; id++)
        many.Tasks.push_back({.Id = id, .NameId = 10295, .CueId = 10295, .CueTrace = true});
    game.Client->InjectNet(many);
    game.Wait(0.3f);
    // A drag far beyond the end must be clamped to the content's height less the visible part.
    // Even with 40 quests the tracker asks for less than half of its full height.
    trace.DragBy(1e6f);
    EXPECT_TRUE(trace.Scrollable());
    EXPECT_EQ(trace.Scroll, trace.ContentHeight - trace.ViewHeight());
    EXPECT_LT(trace.WantedHeight(), trace.FullHeight() / 2);
}

TEST(Tracker, ATapOnAStepWithoutAPlaceLeadsNowhere)
{
    PlayedGame game({.Phone = true, .Screen = Vec2{2340, 1080}});
    for (const char* command : {".mtask 20021", ".mtask 20031"})
        game.Command(command);
    game.Wait(0.3f);
    ZelkQuestTrace& trace = Tracker(game);
    ASSERT_TRUE(trace.Text->ShownText().ends_with("Çantanı aç ve bir eşyaya dokunup kuşan")) << trace.Text->ShownText();
    // Taps a number of lines below the link of 20021. The text has four lines: name and step of
    // 20021, then name and step of 20031. The link is on the second, so 1 hits the other quest's
    // name, 2 its step, 0 the link itself and -1 the name above it. Y grows upwards, hence the
    // subtraction.
    const auto tap = [&](float linesBelow) {
        const Engine::Ui::Label& text = *trace.Text;
        const auto camera = text.Box().CanvasCamera();
        const Vec2 step = *text.Box().FromScreen(trace.LinkPoint(20021).value(), camera);
        const float line = text.BoxOfLine(0).Y - text.BoxOfLine(1).Y;
        Engine::Ui::PointerEvent finger;
        finger.Position = text.Box().ToScreen(step - Vec2{0, linesBelow * line}, camera);
        trace.PointerClicked(finger);
    };
    for (const float line : {2.0f, 1.0f}) {    // its name stands above it
        tap(line);
        EXPECT_EQ(trace.LastGo, "") << "least of all to another quest's goal";
    }
    for (const float line : {0.0f, -1.0f}) {
        // Cleared before each tap, or the second round would pass on what the first one left
        // behind.
        trace.LastGo = "";
        tap(line);
        EXPECT_EQ(trace.LastGo, "yürünüyor → Kuyucu Deniz (238, 98) sahne 31") << line;
    }
}

TEST(QuestList, IsTakenInWholeWhoeverFailsAndRefusesRequestsOutsideTheWorld)
{
    PlayedGame game;
    ZelkQuests& quests = *ZelkQuests::Instance;
    EXPECT_TRUE(quests.ListReceived);
    EXPECT_EQ(quests.ListRequests, 1);
    const auto failing = quests.Accepted.Subscribe([](const auto&) { throw Base::InvalidState("meant"); });
    // Task 2 is added and then deleted within the same list, so the summary has 1 running and 3
    // finished. The subscriber that throws must not keep the rest of the list from being taken in.
    game.Client->InjectNet(
        Net::TaskListEvent{1, 0, {{.CanDel = true, .Id = 1}, {.Id = 2}, {.Id = 3, .Complete = true}, {.IsDel = true, .Id = 2}}});
    EXPECT_EQ(game.TakeFailures(), std::vector<std::string>{"ZelkQuests.Accepted: InvalidState: meant"});
    EXPECT_EQ(quests.Summary(), "süren [1 '' adım 0/1 değer 0 []] biten [3]");

    // Outside the world a request to abandon is refused and a change of the trace has no effect.
    // The phase is put back before Leave.
    game.Client->Phase = Net::NetPhase::LoadingScene;
    std::string why;
    EXPECT_FALSE(Taken(quests.Abandon(1), why));
    quests.SetTrace(1, true);
    EXPECT_FALSE(quests.Find(1)->Trace);
    game.Client->Phase = Net::NetPhase::InWorld;
    game.Leave();
    EXPECT_EQ(quests.Summary(), "süren [] biten []");
}

TEST(CircleTasks, ARingOfTenPaysWhatTheClientExpects)
{
    PlayedGame game;
    Quests::ZelkDailyTask& circles = *game.Modules().DailyTask;
    const Quests::ZelkCircleTask& master = circles.Master();
    TalkTo(game, Master, 249, 132);
    Answer(game);
    // Every round starts with a task already taken. HearOut ends the talk that gave it, the
    // command marks it done, and the second answer hands it in and leads on to the next task,
    // whose Schedule the head of the loop expects. After the tenth the Schedule starts again at 1;
    // the contribution of 55 equals 1 + 2 + … + 10.
    for (int32_t ring = 1; ring <= 10; ring++) {
        ASSERT_EQ(master.Schedule, ring);
        EXPECT_EQ(master.CurEntry->Exp, circles.ExpectedReward(master.Kind, master.CurRow(), ring, master.Remain + 1).Exp);
        HearOut(game);
        game.Command(".gunluk mark");
        TalkTo(game, Master, 249, 132);
        EXPECT_TRUE(master.SubmitOffered);
        Answer(game, 1);
    }
    EXPECT_EQ(std::tuple(master.Schedule, master.CompleteCount, circles.Contribution), std::tuple(1, 10, 55L));
    game.Ui->Quests->Select(master.CurTaskId);
    game.Ui->Quests->AbandonSelected();
    game.Settle();
    EXPECT_EQ(std::pair(master.Schedule, master.AbandonCount), std::pair(0, 1));
}

TEST(CircleTasks, PayOnceMoreFromTheExperienceForBeingAway)
{
    PlayedGame game({.Level = 20});
    const Gifts::ZelkGifts& gifts = *game.Modules().Gift;
    TalkTo(game, Master, 249, 132);
    Answer(game);
    HearOut(game);
    // Both are read before the task is handed in, since that changes them. Pay of zero would let
    // the last two checks pass without any bonus, so it is ruled out first.
    const int64_t pays = game.Modules().DailyTask->Master().CurEntry->Exp, pool = gifts.OfflinePool;
    ASSERT_GT(pays, 0);
    game.Command(".gunluk mark");
    TalkTo(game, Master, 249, 132);
    Answer(game);
    EXPECT_EQ(gifts.LastOfflineBonus, pays);
    EXPECT_EQ(gifts.OfflinePool, pool - pays);
}

TEST(QuestLog, CaptionsAndTheTitleAreDecoratedOnce)
{
    using Win = ZelkW5QuestWin;
    const std::string once = Win::Decorate("Name:\n\n Wolves \nGoal:\n kill", "Name:", "Goal:", "");
    EXPECT_EQ(once, Base::Format("{0}NAME:{1}\n\n{2}Wolves{3}\n{0}GOAL:{1}\n kill", Win::HeadOpen, Win::HeadClose, Win::TitleOpen,
                                 Win::TitleClose));
    // Text that is already decorated must come back unchanged, with no second pair of tags around
    // heads or title.
    EXPECT_EQ(Win::Decorate(once, "Name:", "Goal:", ""), once);
}

}
