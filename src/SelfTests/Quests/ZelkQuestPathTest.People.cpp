/*
 * Plays the quest steps that end with a person: goes to the place, gets the talk going, answers
 * until it ends, and buys the item the step names if a shop is open. Talk sets off by a link and
 * hands over to TalkAt, which waits in Reach and falls back to Approach when nothing happens on
 * arrival. RunDialog then holds the talk, FollowTeleport goes on from wherever the talk has put
 * him, and Buy comes last. The State(id) text, compared before and after, tells whether the quest
 * has moved. Where a click on the interface fails, the trouble is mostly noted as an Issue and the
 * same thing done by code, so the quest can go on.
 */
#include "SelfTests/Quests/ZelkQuestPathTest.h"
#include "Base/EnumName.h"
#include "Base/Regex.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Quests/ZelkQuestText.h"
#include "Features/Travel/ZelkAutoPath.h"
#include "Features/Travel/ZelkAutoPathRunner.h"
#include "Features/Travel/ZelkGather.h"
#include "Features/Travel/ZelkRide.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Units/ZelkNpc.h"
#include "SelfTests/Eyes.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Quests/QuestDeeds.h"
#include "SelfTests/Quests/QuestWords.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Quests/ZelkDialogWindow.h"
#include "UI/Quests/ZelkQuestTrace.h"
#include "UI/Quests/ZelkQuestUi.h"
#include "UI/Quests/ZelkW5DialogUi.h"
#include "UI/Quests/ZelkW5MovieScreenUi.h"
#include "UI/Quests/ZelkW5SvGuides.h"
#include "UI/Trade/ZelkDepotUi.h"
#include "UI/Trade/ZelkShopUi.h"
#include "UI/Trade/ZelkW5DepotUi.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Items::ZelkInventory;
using UI::ZelkW5DialogUi;
using World::AutoPathState;

namespace {

// False as well when there is no skin instance, so callers need no null check of their own.
bool FilmOpen()
{
    const auto skin = ZelkW5DialogUi::Instance;
    return skin && skin->FilmOpen();
}

/// Where the answers stand, whatever draws the talk.
std::vector<Engine::Ref<Engine::Ui::Box>> Options(const UI::ZelkDialogWindow& dialog)
{
    // The order has to match that of the dialog's OptionTexts, because RunDialog chooses an index
    // among the texts and clicks the box with the same index here. Once a skin exists, the
    // dialog's own buttons are not looked at.
    std::vector<Engine::Ref<Engine::Ui::Box>> places;
    if (const auto skin = ZelkW5DialogUi::Instance)
        for (const ZelkW5DialogUi::Row& row : skin->FilmOpen() ? skin->FilmRows() : skin->Rows())
            places.push_back(row.rect);
    else
        for (const auto& button : dialog.OptionButtons)
            places.push_back(Engine::Ui::Box::Of(button->MyNode()));
    return places;
}

// The Shop pointer is the only sign of an open shop; Buy waits for it to become null before it
// goes on.
bool Trades() { return ZelkInventory::Instance->Shop != nullptr; }

}

// A film counts as a talk like the dialog window does, so waits for a talk to open or to end cover
// both.
bool ZelkQuestPathTest::Talks() const { return client->ui->Dialog->IsOpen() || FilmOpen(); }

/// The way there begins at the tracker for the first steps, and in the quest log for the others.
Routine ZelkQuestPathTest::Talk(Quest m)
{
    constexpr float near = 25;
    // The step must have a goal, for the optional is opened unchecked. The goal is taken before
    // the journey, as the quest may change on the way.
    const auto goal = *m->TryGetGoal();
    co_await FastTravel(goal.Scene, {goal.X, goal.Z}, near);
    if (m->Complete)    // to get there was all that it asked for
        co_return;
    // Taken after the fast travel and before the click, so that TalkAt compares the help given on
    // the walk alone.
    const Help before = HelpSoFar();
    if (m->CurrentStep() == 0)
        co_await FollowTracker(m);
    else
        co_await OpenQuestWindowAndGo(m);
    // A filled `before` also tells TalkAt that a link was clicked, so it leaves a path that is
    // already running alone.
    co_await TalkAt(m, goal.Scene, {goal.X, goal.Z}, before);
}

// Two running counts, the server's position corrections and the test's own teleports. Two equal
// snapshots mean that neither happened in between.
ZelkQuestPathTest::Help ZelkQuestPathTest::HelpSoFar() const { return {client->ServerSetPosCount, _tps}; }

/// He may be on his way already, by a link.
Routine ZelkQuestPathTest::TalkAt(Quest m, int32_t scene, Vec2 place, std::optional<Help> beforeLink)
{
    // The optional carries two facts: its presence says that a link was used, and its value holds
    // the counts from before the click.
    const bool byLink = beforeLink.has_value();
    const Help before = beforeLink.value_or(HelpSoFar());
    auto* const path = Systems::ZelkSystems::Instance->AutoPath();
    const int32_t id = m->Id, step = m->CurrentStep();
    const double start = Engine::Time::Unscaled();
    // Any change of this text ends the waiting, so a step that is fulfilled by arriving counts as
    // much as an opened talk or shop.
    const std::string state = State(id);
    const auto isOver = [=, this] { return Talks() || Trades() || State(id) != state; };
    // Idle or Failed after a link means that the click has not set him walking, and the path is
    // then started here by position. Arrived counts as on his way, so a finished walk is not begun
    // again.
    const bool isOnHisWay = byLink && path->State != AutoPathState::Idle && path->State != AutoPathState::Failed;
    if (std::string why; !isOver() && !isOnHisWay) {
        if (Taken(path->GoToPos(scene, place.X, place.Y), why))
            Step(Format("otomatik yol (konum) → sahne {0} ({1}, {2})", scene, place.X, place.Y));
        else
            Warn("otomatik yol başlamadı: " + why);
    }
    co_await Reach(m, scene, place, isOver);
    // Reach also returns when the path merely stops, and the talk may open a moment later; it gets
    // two more seconds.
    co_await Await(isOver, 2);
    if (client->combat->Dead() || !InWorld())
        co_return;
    // Approach is only for an arrival where nothing happened at all. With a changed quest or an
    // open shop there is nobody to look for.
    if (Talks())
        Step("varış → diyalog kendiliğinden açıldı: " + client->ui->Dialog->CurrentTitle());
    else if (!isOver())
        co_await Approach(m, scene, place, byLink, start);
    // Asked anew and not in an else: Approach may have opened a talk through OpenTalk, and holding
    // it is left to this block.
    if (Talks()) {
        // With 3 corrections in `before` and 4 now, the difference is 1 and the check fails; a
        // teleport by Reach has the same effect through _tps.
        if (_createdHere && !GmMode())    // on foot, all the way
            Check(HelpSoFar() == before,
                  Format("{0} yürüyüşü .tp'siz: diyalog açıldı, sunucu SETPOS {1}, .tp {2}, yeniden plan {3}", id,
                         client->ServerSetPosCount - before.Corrections, _tps - before.Teleports,
                         Engine::FindAny<World::ZelkAutoPathRunner>()->Replans));
        // Kept from before the talk, so FollowTeleport can measure how far the talk has moved him.
        const Vec2 from = Here();
        co_await RunDialog(m);
        // The talk may have ended the quest or moved it on, so it is looked up again by its id.
        // Only an unfinished quest, on the same step and in the same scene, can have somebody else
        // to visit.
        if (const Quest now = Find(id); now && !now->Complete && now->CurrentStep() == step && client->SceneId == scene)
            co_await FollowTeleport(now, place, from);
    }
    // Outside the block above, since a shop can be open without any talk.
    if (Trades())
        co_await Buy(m);
}

/// A talk may take him to somebody else of the same step, at another end of the scene.
Routine ZelkQuestPathTest::FollowTeleport(Quest m, Vec2 place, Vec2 from)
{
    // A move of more than 30 counts as a teleport. A marked place must lie more than 12 from the
    // old one to count as another.
    constexpr float far = 30, beside = 12;
    if (!InWorld() || (Here() - from).Length() <= far)
        co_return;
    std::optional<Vec2> next;
    const std::string step = m->CurrentRawStep();
    // Of the places marked in the step's raw text, takes the one nearest to where he stands now,
    // leaving out other scenes and marks beside the old place. With marks 5 and 200 away from
    // `place`, only the second can be chosen.
    for (const Base::Regex::Match& code : Quests::ZelkQuest::GoalLoc().FindAll(step)) {
        const auto link = Quests::ZelkQuestText::ReadPosition(code);
        // An unreadable mark gets `place` merely to have a value; the test of `link` below drops
        // it.
        const Vec2 there = link ? Vec2{link->X, link->Z} : place;
        if (link && link->Scene == client->SceneId && (there - place).Length() > beside
            && (!next || (there - Here()).Length() < (*next - Here()).Length()))
            next = there;
    }
    Step(Format("ışınlandı: ({0:F0}, {1:F0}) → {2}; görev NPC'si {3}", from.X, from.Y, WhereNow(),
                next ? Format("({0}, {1})", next->X, next->Y) : "işaretsiz"));
    // Calls back into TalkAt without a link, so the path is started by position. The two go on
    // calling each other only while a talk moves him far, the step stays the same and another mark
    // is found.
    if (next)
        co_await TalkAt(m, client->SceneId, *next);
}

/// He stands there, and nobody speaks: now it is up to him.
Routine ZelkQuestPathTest::Approach(Quest m, int32_t scene, Vec2 place, bool byLink, double start)
{
    constexpr float near = 14, boxNear = 12, lost = 20;
    const std::string key = Format("{0}:{1}", m->Id, m->CurrentStep());
    const auto systems = Systems::ZelkSystems::Instance;
    const World::ZelkAutoPath& path = *systems->AutoPath();
    // A failed path is noted but does not end the search: he may have come close enough to find
    // the person all the same.
    if (path.State == AutoPathState::Failed)
        co_await Issue("otomatik_yol", key,
                       Format("otomatik yol başarısız: {0} (hedef sahne {1} ({2}, {3}), şu an sahne {4} {5})", path.LastError,
                              scene, place.X, place.Y, client->SceneId, WhereNow()));
    const Npc npc = NearestTalkable(place, near);
    const bool gathers = QuestDeeds::Of(m->CurrentStepText()).Gathers;
    // Gathering is tried when the step asks for it or when nobody stands there. If somebody does,
    // and gathering has neither changed the quest nor left him carrying something, the code goes
    // on to the talk.
    if ((gathers || !npc) && systems->Gather()->Nearest(place, 0, boxNear)) {
        const std::string before = State(m->Id);
        co_await GatherAt(place, m);
        if (!npc || State(m->Id) != before || Game::ZelkRide::Instance->IsCarrying())
            co_return;    // else it is to be had from whoever stands there
    }
    // Only a walk by link is expected to open the talk by itself. After a walk by position, or on
    // a gathering step, the person is simply tapped.
    if (npc && byLink && !gathers)
        co_await Issue("varista_diyalog_yok", key,
                       Format("bağlantıyla yüründü ama varışta diyalog açılmadı (otomatik yol {0}, hedef NPC {1})",
                              Base::EnumName(path.State), path.Target ? path.Target->NpcNameTextId : 0));
    if (npc)
        co_return co_await OpenTalk(npc);
    // Distances between two scenes mean nothing, so neither of the reports below is made there.
    if (client->SceneId != scene)
        co_return;
    // Tells two failures apart. At 35 from the place he has not arrived; at 9 he has, and it is
    // the person who is missing.
    if (const float distance = (Here() - place).Length(); distance > lost)
        co_await Issue("varilamadi", key,
                       Format("hedefe varılamadı: ({0}, {1}) {2:0} m uzakta, {3:0} sn (otoyol {4} {5}; konum {6})", place.X,
                              place.Y, distance, Engine::Time::Unscaled() - start, Base::EnumName(path.State), path.LastError,
                              WhereNow()));
    else
        co_await Issue("npc_gorunmuyor", key,
                       Format("({0}, {1}) yakınında konuşulacak NPC görünmüyor (görünen NPC {2}; konum {3})", place.X, place.Y,
                              client->Npcs.Count(), WhereNow()));
}

Routine ZelkQuestPathTest::OpenTalk(Npc npc)
{
    constexpr float within = 6.5f;
    // Name and kind are copied first, because the handle may be empty after the walk; that is why
    // `npc` is tested again before the tap.
    const std::string name = npc->displayName;
    const uint32_t kind = npc->excelId;
    if (DistanceTo(npc) > Game::ZelkGameClient::TalkRange)
        co_await WalkTo(npc->Pos2(), within);
    // Lets the report below tell a touch that was never sent from one that got no answer.
    const int32_t touches = client->TouchesSent;
    // The tap on the screen comes first, as a player would do it; the client is asked directly
    // only when TapWorld returns false.
    if (npc && !TapWorld(npc))
        Try(client->TalkTo(npc));
    co_await WaitFor([this] { return Talks(); }, 10, "'" + name + "' diyaloğu", Soft);
    if (!Talks())
        co_await Issue("diyalog_acilmadi", std::to_string(kind),
                       Format("'{0}' (D1 {1}) tıklandı ama diyalog açılmadı (177 gönderildi: {2})", name, kind,
                              client->TouchesSent > touches));
}

// For callers who have already found the person. If no talk opens, OpenTalk has noted it and the
// quest is left as it is.
Routine ZelkQuestPathTest::TalkToNpc(Quest m, Npc npc)
{
    co_await OpenTalk(npc);
    if (Talks())
        co_await RunDialog(m);
}

/// A film may hide the tracker for some seconds.
Routine ZelkQuestPathTest::FollowTracker(Quest m)
{
    constexpr int32_t mostTries = 6;
    int32_t clicked = 0;
    // The id comes from the tracker's own event, so a click that lands on another quest's link
    // does not count and is tried again.
    const auto heard = UI::ZelkQuestTrace::LinkClicked.Subscribe([&](int32_t id) { clicked = id; });
    // Six tries with 1.5 seconds before each but the first, thus 7.5 seconds of pauses at most. A
    // try that finds no link point only lets time pass.
    for (int32_t i = 0; i < mostTries && clicked != m->Id; i++) {
        if (i > 0)
            co_await Seconds(1.5);
        if (const std::optional<Vec2> link = client->ui->MainHud->QuestTrace->LinkPoint(m->Id))
            co_await Hands::Click(*link);
    }
    Check(clicked == m->Id, Format("izleyicinin bağlantısı tıklandı (görev {0}, gelen {1})", m->Id, clicked));
    if (clicked != m->Id)
        co_await Shot("tiklama");
}

/// Windows hide behind it.
Routine ZelkQuestPathTest::AwaitFilmsEnd()
{
    const auto film = UI::ZelkW5MovieScreenUi::Instance;
    // No film instance counts as ended. After five seconds the caller goes on even if the film
    // still runs.
    co_await Await([film] { return !film || !film->Shown; }, 5);
}

Routine ZelkQuestPathTest::OpenQuestWindowAndGo(Quest m)
{
    const auto log = client->ui->Quests;
    const std::string step = Format("{0}:{1}", m->Id, m->CurrentStep());
    co_await AwaitFilmsEnd();
    if (!log->Open())
        co_await Key(Engine::Key::Q);
    co_await Await([log] { return log->Open(); }, 2);
    // The key's failure is noted and the window then opened by code, so the row and the link can
    // still be tried.
    if (!log->Open()) {
        co_await Issue("pencere", "Q", "Q tuşu görev penceresini açmadı");
        log->Toggle();
    }
    co_await Seconds(0.5);
    if (const auto row = log->RowRect(m->Id))
        co_await Click(row, Format("görev satırı {0}", m->Id));
    else
        co_await Issue("pencere", Format("satir{0}", m->Id),
                       Format("görev penceresinde {0} satırı yok ({1})", m->Id, Short(log->RowsText(), 200)));
    co_await Frames(2);
    // Covers both a click that missed and a row that was not there; the link looked for below has
    // to be this quest's.
    if (log->Selected != m->Id)
        log->Select(m->Id);
    co_await Engine::NextFrame();
    // Emptied before the click, so any text found in it afterwards comes from this click and not
    // from an earlier one.
    const std::string before = std::exchange(log->LastGo, "");
    // A negative CurrentLink means that there is no link to ask for, so LinkPoint is not called
    // with it.
    if (const auto point = log->CurrentLink < 0 ? std::nullopt : log->LinkPoint(log->CurrentLink))
        co_await ClickAt(&log->DetailLabel->Box(), *point, "görev bağlantısı");
    else
        co_await Issue("npcye_git", step,
                       Format("adımda konum işareti var ama ayrıntıda bağlantı yok: {0} adım {1} (TryGetGoal {2}, bağlantı {3})",
                              m->Id, m->CurrentStep(), m->TryGetGoal().has_value(), log->CurrentLink));
    if (log->LastGo.empty())
        co_await Issue("baglanti", step, "görev bağlantısına tıklanamadı");
    else
        Step("görev penceresi → konum bağlantısı: " + log->LastGo);
    // The link is expected to leave the window open, and it is closed here. Finding it closed
    // already is accepted only when a talk has begun.
    if (log->Open())
        log->Toggle();
    else if (!Talks())    // he may stand right there
        co_await Issue("pencere", "kapandi", "bağlantı tıkından sonra görev penceresi kapandı (orijinal açık bırakır)");
}

/// To the end of the talk, with the answers that have to do with the quest.
Routine ZelkQuestPathTest::RunDialog(Quest m)
{
    constexpr int32_t mostAnswers = 16;
    const auto dialog = client->ui->Dialog;
    const auto skin = ZelkW5DialogUi::Instance;
    const std::string who = dialog->CurrentTitle();
    std::set<std::string> given;
    int32_t answered = 0;
    for (; answered < mostAnswers; answered++) {
        // A film's answers are pressed only in its Shown phase; with no film open this goes on at
        // once.
        co_await Await([&] { return !FilmOpen() || skin->Phase == ZelkW5DialogUi::FilmPhase::Shown; }, 5);
        co_await Seconds(0.6);    // he reads it: the second press of a double click answers nothing
        // A page without answers ends the loop even if the window is still open; closing it comes
        // further down.
        if (!dialog->IsOpen() || Options(*dialog).empty())
            break;
        // Shortened once here, so the texts remembered in `given` have the same form as those
        // ChooseAnswer compares with them.
        std::vector<std::string> answers;
        for (const UI::Markup& option : dialog->OptionTexts)
            answers.push_back(Short(option.Shown()));
        co_await CheckPage(who, answers, answered);
        const size_t pick = ChooseAnswer(*m, answers, given);
        given.insert(answers[pick]);
        if (answered == 0)
            Step(Format("diyalog '{0}': \"{1}\" seçenekler [{2}] → {3}", who, PageText(), Base::Join(answers, " | "), pick));
        // Counters tell that an answer has come, so a next page with the very same text still
        // counts as new.
        const int32_t pages = dialog->Pages, ends = dialog->Ends;
        const auto isAnswered = [&] { return dialog->Pages > pages || dialog->Ends > ends || !dialog->IsOpen(); };
        bool clicked;
        co_await Click(Options(*dialog)[pick], "diyalog seçeneği '" + answers[pick] + "'", &clicked);
        // A click that did not get through is replaced by a selection in code, and the wait below
        // then judges both ways alike.
        if (!clicked)
            dialog->Select(int32_t(pick));
        co_await Await(isAnswered, 6);
        // Leaves the loop instead of pressing again: the page is still the old one, and another
        // round would only repeat the wait.
        if (!isAnswered()) {
            co_await Issue("diyalog_cevapsiz", Format("{0}{1}", who, pick),
                           Format("'{0}' seçenek {1} tıklandı, sunucudan yeni sayfa/bitiş gelmedi", who, pick));
            break;
        }
    }
    // Stays false for a film too, as no close button is clicked there; a dialog that is still open
    // then is closed by CloseByUser.
    bool closes = false;
    if (dialog->IsOpen() && !FilmOpen())
        co_await Click(skin ? skin->CloseButton : dialog->CloseButton, "diyaloğu kapat", &closes);
    if (dialog->IsOpen() && !closes)
        dialog->CloseByUser();
    co_await WaitFor([this] { return !Talks(); }, 10, "diyalog kapandı");
    if (const auto guides = UI::ZelkW5SvGuides::Instance; guides && guides->ItemTipShown())    // what was given lies ready
        if (const auto ok = Eyes::FindText("ONAYLA"))
            co_await Hands::Click(ok);
    // `answered` counts only the pages that got an answer: two answers followed by a page without
    // options give 2.
    Step(Format("diyalog '{0}' bitti ({1} sayfa) → {2}", who, answered, State(m->Id)));
    co_await CloseNpcPanels(who);
}

std::string ZelkQuestPathTest::PageText() const
{
    // The markup is resolved before the text is shortened, so the limit of 90 is spent on what a
    // player sees.
    return Short(UI::Markup::Trusted(client->ui->Dialog->CurrentText()).Shown(), 90);
}

/// Whether a player can read it.
Routine ZelkQuestPathTest::CheckPage(std::string who, std::vector<std::string> answers, int32_t number)
{
    const auto dialog = client->ui->Dialog;
    const std::string body = PageText();
    // The whole raw text is searched, not PageText, whose shortening could cut off a code further
    // on.
    if (HasCodes(dialog->CurrentText()) || std::ranges::any_of(answers, HasCodes))
        co_await Issue(
            "metin", Format("dlg{0}{1}", who, number),
            Format("diyalogda çözülmemiş işaret/eksik metin: '{0}' — \"{1}\" [{2}]", who, body, Base::Join(answers, " | ")));
    if (body.empty() && answers.empty())
        co_await Issue("metin", "dlgbos" + who, "'" + who + "' diyaloğu boş (metin ve seçenek yok)");
    if (dialog->TextOverlapsOptions || dialog->OverlapsHudFrames)
        co_await Issue("diyalog_duzen", who,
                       Format("'{0}' diyalog düzeni: metin seçeneklerle çakışıyor {1}, HUD çerçevesiyle {2}", who,
                              dialog->TextOverlapsOptions, dialog->OverlapsHudFrames));
}

/// Some people open their depot while they talk.
Routine ZelkQuestPathTest::CloseNpcPanels(std::string who)
{
    const auto skin = UI::ZelkW5DepotUi::Instance;
    auto* const depot = UI::ZelkDepotUi::Depot();
    // Three things can be open independently: the skin's window, the plain window and the depot
    // itself. The wait below ends early only when none of them is.
    const auto isOpen = [&] { return (skin && skin->Open()) || client->ui->Depot->Open() || (depot && depot->IsOpen()); };
    if (!isOpen())
        co_return;
    // Only one cross is clicked, the skin's if its window is open, otherwise the plain window's if
    // it is found.
    if (skin && skin->Open())
        co_await Click(Eyes::Find(skin->WindowRect->MyNode().Name + "/Kapat"), "depo penceresini kapat");
    else if (const auto cross = client->ui->Depot->Open() ? client->ui->Depot->Win->MyNode().FindDeep("btnclose") : nullptr)
        co_await Click(Engine::Ui::Box::Of(*cross), "depo penceresini kapat");
    co_await Await([&] { return !isOpen(); }, 3);
    if (isOpen()) {
        co_await Issue("depo_kapanmadi", who,
                       "'" + who + "' sonrası açılan depo penceresi kapat düğmesiyle kapanmadı → kod yoluyla");
        client->ui->Depot->CloseWindow();
    }
    Step(Format("'{0}' diyaloğunun açtığı depo penceresi kapatıldı (depo oturumu {1})", who,
                depot && depot->IsOpen() ? "AÇIK" : "kapalı"));
}

/// The one that names the quest, else one that offers any, or where the step wants to be teleported to; else the first that wasn't
/// given yet.
size_t ZelkQuestPathTest::ChooseAnswer(const Quests::ZelkQuest& quest, const std::vector<std::string>& texts,
                                       const std::set<std::string>& given)
{
    constexpr uint32_t questMark = 9369;
    // All rows are searched for the quest's name before any is searched for the general text, so a
    // later row with the name wins over an earlier one with the mark. An empty wanted text is
    // skipped, because it would be found in every row and always give row 0.
    for (const std::string& wanted : {quest.Name(), Game::ZelkTexts::Get(questMark)})
        for (size_t row = 0; row < texts.size() && !wanted.empty(); row++)
            if (texts[row].find(wanted) != std::string::npos)
                return row;
    if (const auto place = QuestWords::TeleportPick(quest.CurrentStepText(), texts)) {
        Step(Format("ışınlanma seçeneği: '{0}' (satır {1})", texts[*place], *place));
        return *place;
    }
    // With A, B and C offered and A given, this returns 1. Once all have been given it starts over
    // with row 0. An empty list gives 0 too, so the caller must not use the result as an index
    // then.
    const auto fresh = std::ranges::find_if(texts, [&](const std::string& text) { return !given.contains(text); });
    return fresh == texts.end() ? 0 : size_t(fresh - texts.begin());
}

/// What the step names, until it is done.
Routine ZelkQuestPathTest::Buy(Quest m)
{
    constexpr int32_t most = 10;
    const auto inventory = ZelkInventory::Instance;
    const int32_t step = m->CurrentStep();
    const std::string text = m->CurrentStepText();
    const auto shop = inventory->Shop;    // the server may close it meanwhile
    // `goods` and `wanted` refer into the shop held above, which therefore has to stay alive until
    // the loop is done.
    const auto& goods = shop->Rows;
    const auto wanted = std::ranges::find_if(
        goods, [&](const Items::ZelkShopRow& row) { return text.find(Items::ZelkItemDb::Name(row.ItemId)) != text.npos; });
    if (wanted == goods.end())
        Fail("tezgâhta yok: " + Short(text));
    else
        for (int32_t i = 0; i < most && m->CurrentStep() == step; i++) {
            // Taken before every purchase, so the wait is for this one and not for an earlier
            // success. The loop ends when the step changes, or after ten purchases.
            const int32_t before = inventory->BuysOk;
            UI::ZelkShopUi::Instance->QuickBuy(&*wanted);
            co_await WaitFor([&] { return inventory->BuysOk > before; }, 5, "alım: " + Items::ZelkItemDb::Name(wanted->ItemId));
            co_await Seconds(1.2);    // for the quest's count
        }
    // Done even when nothing was bought, since a shop left open would keep Trades() true.
    inventory->CloseShop();
    co_await WaitFor([] { return !Trades(); }, 5, "dükkânın kapanması");
    client->ui->Items->HideBag();    // it has opened with the shop, over the tracker
}

}
