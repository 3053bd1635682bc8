/*
 * Plays the main story quest by quest, as a player would, until a target count or a time limit is
 * reached. Steps enters the world, lets Follow subscribe to the game's events, runs the probes and
 * then the story. PlayChain is the loop: it picks a quest through ActiveMain, makes the character
 * ready and hands the current step to TakeStep. The event handlers fill the lists and counters
 * that the loop and the summary read, so Follow runs before the first quests. Issue collects
 * problems without ending the run.
 */
#include "SelfTests/Quests/ZelkQuestPathTest.h"

#include "Base/Clock.h"
#include "Base/Regex.h"
#include "Engine/Core/Application.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Quests/ZelkQuestText.h"
#include "Features/Travel/ZelkFlight.h"
#include "Features/Travel/ZelkRide.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "SelfTests/Quests/QuestWords.h"
#include "SelfTests/RealInput.h"
#include "UI/Activity/ZelkW5AutoCure.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Quests/ZelkQuestTrace.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Quests::ZelkQuests;

namespace {

constexpr int32_t FirstOfStory = 20000, LastOfStory = 20999;

bool IsOpenMain(const ZelkQuests::Quest& quest)
{
    // Both ends belong to the range: 20000 and 20999 count as story, 21000 doesn't. A null quest
    // is simply not open, so callers may pass one.
    return quest && quest->Id >= FirstOfStory && quest->Id <= LastOfStory && !quest->Complete;
}

float Minutes() { return Scenario::FloatArg("-zelkQuestMinutes", 45); }    // for the story

bool IsGiven(std::string_view name) { return !Engine::Application::Argument(name).empty(); }

// The limit of 3600 s is only the least one, as Start raises it for longer stories.
const Scenario::Entry<ZelkQuestPathTest> questPathTest({.Switch = "-zelkQuestPathTest",
                                                        .Tag = "[ZELK-YOL]",
                                                        .Report = "oyuncu_yolu.txt",
                                                        .Form = ReportForm::Lines,
                                                        .LogsInItself = true,
                                                        .MostSeconds = 3600});

}

/// Somebody who plays for hours isn't stopped before.
void ZelkQuestPathTest::Start()
{
    constexpr double besides = 900;
    // The usual 45 minutes give 45 * 60 + 900 = 3600 s, just the registered limit; 120 minutes
    // raise it to 8100 s. The 900 s leave room for all that happens outside the story.
    Spec.MostSeconds = std::max(Spec.MostSeconds, Minutes() * 60 + besides);
    Scenario::Start();
}

Routine ZelkQuestPathTest::Steps()
{
    _t0 = Base::Clock::Seconds();
    _log.emplace(std::string(Spec.Tag), 60);
    co_await Begin();
    const auto quests = ZelkQuests::Instance;
    // Everything below uses the client's own character and the quest list, so the run ends here if
    // either is lacking.
    if (!InWorld() || !client->Self || !quests)
        co_return Fail("oyuna girilemedi");
    Step(Format("oyunda: '{0}' CRID {1} meslek {2} sv {3} sahne {4} → {5} ({6:F0}, {7:F0})", client->Self->displayName,
                client->Self->crid, client->SelfProfession(), client->combat->Level, client->SceneId, client->MapName, Here().X,
                Here().Y));
    co_await Shot("p29_oyuna_giris.png");
    Follow();
    undo.SwitchOff(UI::ZelkW5AutoCure::Instance);    // he drinks by himself
    co_await FirstQuests();

    co_await CursorCheck();
    if (GmMode())
        co_await FastSetup();
    co_await PlayProbes();
    // Either of the two switches leaves the story out, and the run goes from the probes straight
    // to the menu.
    if (!IsGiven("-zelkBridgeOnly") && !IsGiven("-zelkAnimOnly"))
        co_await PlayStory();
    co_await LeaveToMenu();
}

/// What is measured before the story begins.
Routine ZelkQuestPathTest::PlayProbes()
{
    // A value that starts with a dash is taken for the next switch: "-zelkBridgeTest
    // -zelkAnimTest" gives no label of its own, so "sonra" is used.
    const auto label = [](std::string_view name) {
        const std::string given = Engine::Application::Argument(name);
        return given.starts_with('-') ? "sonra" : given;
    };
    if (IsGiven("-zelkBridgeTest"))
        co_await BridgeTest(label("-zelkBridgeTest"));
    if (IsGiven("-zelkAnimTest") && !IsGiven("-zelkBridgeOnly"))
        co_await AnimTest(label("-zelkAnimTest"));
}

Routine ZelkQuestPathTest::PlayStory()
{
    constexpr int32_t usual = 30, town = 1, village = 31;
    constexpr Vec2 herb{243, 138};
    const int32_t target = IntArg("-zelkQuestTarget", usual);
    co_await Revive();
    // A GM run fills the bag by a chat command; otherwise only a character made in this run, and
    // still in the village, goes gathering.
    if (GmMode()) {
        Chat(".autoitem doldur 424867");    // a bag as full as that of one who has come so far
        co_await Seconds(1);
    } else if (_createdHere && client->SceneId == village) {
        co_await GatherAt(herb);
    }
    if (Engine::Application::HasArgument("-zelkUcus"))
        co_await FlyAround();
    co_await PlayChain(target);
    // Counts only the quests whose completion was heard in this run, so running out of time before
    // the target fails this check although PlayChain itself ends without a failure.
    Check(std::ssize(_completed) >= target, Format("hedef: {0} görev tamamlandı", _completed.size()));
    if (_createdHere && !GmMode() && client->SceneId == town)
        co_await Ambush();
}

void ZelkQuestPathTest::Conclude()
{
    Step(Format("özet: {0} görev tamamlandı [{1}], sv {2}, ölüm {3}, süre {4:0.0} dk; ", _completed.size(),
                Base::Join(_completed, ", "), client->combat ? client->combat->Level : 0, _deaths, Elapsed() / 60)
         + Format("{0}; tuş: gerçek {1}, kod {2}, düşürülen {3}; seviye kısayolu {4} [{5}]{6}", FrameRates(), _keysSent,
                  _keysCode, RealInput::Dropped(), _levelUps.size(), Base::Join(_levelUps, "; "), BoostSummary()));
    // The log watch is created in Steps, so a run that ended before has none and counts as having
    // seen nothing.
    const LogWatch::Seen seen = _log ? _log->SoFar() : LogWatch::Seen();
    Check(seen.Exceptions == 0, Format("Player.log: {0} hata, {1} istisna", seen.Errors, seen.Exceptions));
    // The doubled braces survive this Format as single ones. With 2 issues and 30 quests the text
    // is " ({0} hata, {1} uyarı, 2 sorun, 30 görev)", and the first two places stay open for the
    // counts of errors and warnings.
    const std::string counts = Format(" ({{0}} hata, {{1}} uyarı, {0} sorun, {1} görev)", _issues.size(), _completed.size());
    Spec.Passed = _passed = "SONUÇ GEÇTİ" + counts;
    Spec.Failed = _failed = "SONUÇ KALDI" + counts;
    AddLines("sorunlar", {_issues.begin(), _issues.end()});
    AddLines("günlükteki hatalar", seen.Lines);
    // The handlers capture this object, so their subscriptions are given up once the summary is
    // done.
    _notes.clear();
    _fxSpawned = {};
}

void ZelkQuestPathTest::Follow()
{
    const auto quests = ZelkQuests::Instance;
    _notes.push_back(quests->Accepted.Subscribe([this](const Quest& quest) {
        // Erased first, so that each id stands in the list once and the newest is last: accepting
        // 20001, 20002 and 20001 again leaves 20002, 20001.
        std::erase(_acceptOrder, quest->Id);
        _acceptOrder.push_back(quest->Id);
    }));
    _notes.push_back(quests->Completed.Subscribe([this](const Quest& quest) {
        _completed.push_back(Format("{0} '{1}'", quest->Id, quest->Name()));
        Step(Format("★ görev tamamlandı: {0} (sv {1}, {2}. görev){3}", _completed.back(), client->combat->Level,
                    _completed.size(), BoostOf(quest->Id)));
    }));
    _notes.push_back(
        client->combat->LeveledUp.Subscribe([this](int32_t level) { Step(Format("★ seviye atlandı: {0}", level)); }));
    _notes.push_back(client->combat->PlayerDied.Subscribe([this] {
        _deaths++;
        Step("★ karakter öldü");
    }));
}

/// The one that was accepted last, else the furthest.
ZelkQuestPathTest::Quest ZelkQuestPathTest::ActiveMain() const
{
    // Runs from the newest entry to the oldest; testing before the decrement keeps the unsigned
    // index from wrapping at 0. Finished quests stay in the list and are passed over here.
    for (size_t i = _acceptOrder.size(); i-- > 0;)
        if (const Quest quest = Find(_acceptOrder[i]); IsOpenMain(quest))
            return quest;
    // Reached when no quest accepted in this run is still open, as with a character that brought
    // its quests along. The highest id counts as the furthest.
    Quest latest;
    for (const Quest& quest : ZelkQuests::Instance->Active())
        if (IsOpenMain(quest) && (!latest || quest->Id > latest->Id))
            latest = quest;
    return latest;
}

std::string ZelkQuestPathTest::State(int32_t id)
{
    const Quest quest = Find(id);
    // A fingerprint to be compared, not parsed: quest 20010 with value 2, flow 1, done 0 and
    // placeholders 3 and 0 gives "20010:2:01/00::3,0". A quest that isn't found gives "-", so its
    // vanishing counts as a change too.
    return quest ? Format("{0}:{1}:{2:X2}/{3:X2}:{4}:{5}", quest->Id, quest->Value, quest->Flow, quest->Done,
                          quest->Complete ? "bitti" : "", List(quest->Placeholders, ","))
                 : "-";
}

Routine ZelkQuestPathTest::PlayChain(int32_t target)
{
    constexpr int32_t mostInVain = 3;
    std::string last;
    // The pause stands in the loop's step expression, so a round cut short by continue waits as
    // well and the loop never spins without yielding.
    for (int32_t same = 0; std::ssize(_completed) < target; co_await Seconds(0.6)) {
        // Looked at only between steps, so a step under way is played to its end.
        if (Elapsed() > Minutes() * 60)
            co_return Step(Format("süre doldu: {0:0} dk, {1} görev", Elapsed() / 60, _completed.size()));
        co_await WaitFor([this] { return InWorld() && client->SelfReady; }, 60, "dünyaya dönüş");
        if (!InWorld())
            co_return;
        if (client->combat->Dead()) {
            co_await Revive();
            continue;
        }
        if (Game::ZelkFlight::Instance->SelfFlying())
            co_await FlightWatch();
        co_await DismissQueryFailBox("döngü");
        // Three tries before giving up: ask for the quest list, wait up to 6 s for it, then let
        // NoMainLevel see to it. Only if there is still no open main quest does the run fail.
        if (!ActiveMain())
            ZelkQuests::Instance->RequestList();
        co_await WaitFor([this] { return ActiveMain() != nullptr; }, 6, "süren ana görev", Soft);
        if (!ActiveMain())
            co_await NoMainLevel();
        const Quest m = ActiveMain();
        if (!m) {
            Fail("süren ana görev yok: " + ZelkQuests::Instance->Summary());
            co_return co_await Shot("p29_gorev_yok.png");
        }
        co_await ReportWatched();
        co_await KeepFit();
        if (GmMode()) {
            co_await SkipIfListed(m);
            // The skip may have finished this quest or brought up another, so the round starts
            // over instead of working on a stale one.
            if (m != ActiveMain())
                continue;
            co_await LevelTo(ExpectedLevel(m->Id), Format("{0} için beklenen seviye", m->Id));
            if (const auto level = QuestWords::LevelNamedIn(m->CurrentStepText()))
                co_await LevelTo(*level, Format("{0} adım metni sv {1} istiyor", m->Id, *level));
        }
        const int32_t step = m->CurrentStep();
        // Scene, riding state and deaths are part of the key, so a round that only changed the
        // scene or cost a life isn't taken for standing still.
        const std::string text = Short(m->CurrentStepText(), 90), key = Format("{0} {1} {2} {3}", State(m->Id), client->SceneId,
                                                                               Game::ZelkRide::Instance->IsCarrying(), _deaths);
        // The first try of a step has 0, so a step that changes nothing is played three times,
        // with 0, 1 and 2. The fourth round reaches 3 and gives up before TakeStep.
        same = key == last ? same + 1 : 0;
        last = key;
        if (same == mostInVain) {
            Fail(Format("görev ilerlemiyor: {0} adım {1}", m->Id, step));
            co_return co_await Issue(
                "takildi", Format("{0}:{1}", m->Id, step),
                Format("TAKILDI: {0} '{1}' adım {2} değer {3} — \"{4}\"", m->Id, m->Name(), step, m->Value, text));
        }
        Step(Format("görev {0} '{1}' adım {2}/{3} değer {4} [{5}]: {6}", m->Id, m->Name(), step, m->StepCount() - 1, m->Value,
                    List(m->Placeholders, ","), text));
        co_await CheckTexts(m);
        co_await TakeStep(m);
    }
}

/// Codes that somebody should have replaced, and letters that no font has.
bool ZelkQuestPathTest::HasCodes(std::string_view text)
{
    // Built once, as the check runs for each step. A "#" needs three digits and no word character
    // before it: "#123" is found, "#12" and "a#123" aren't.
    static const Base::Regex markup(R"(&<\d{4}|&NPC\d+|&END|&2\d{9}|&199|(?<!\w)#\d{3,}|\[&0\d\d|\x{FFFD}|\x{25A1})");
    return markup.Matches(text);
}

/// Those, and what the tracker leaves out.
Routine ZelkQuestPathTest::CheckTexts(Quest m)
{
    const std::string step = Format("{0}:{1}", m->Id, m->CurrentStep()), text = m->CurrentStepText();
    // Gives the tracker a frame to catch up with a quest that has just changed, before its text is
    // compared.
    co_await Engine::NextFrame();
    if (const auto& trace = client->ui->MainHud->QuestTrace; !trace)
        co_await Issue("takip_paneli", "yok", "görev takip paneli yok");
    else if (!Base::Contains(trace->Shown(), m->Name()))
        co_await Issue("takip_paneli", std::to_string(m->Id),
                       Format("takip panelinde görev adı yok: '{0}' (panel: '{1}')", m->Name(), Short(trace->Shown(), 90)));
    if (HasCodes(text) || HasCodes(m->Name()))
        co_await Issue("metin", step,
                       Format("görev metninde çözülmemiş işaret: {0} '{1}' — \"{2}\"", m->Id, m->Name(), Short(text, 90)));
    // The key holds the quest and not the step, so several empty steps of one quest make a single
    // issue.
    if (text.empty())
        co_await Issue("metin", Format("{0}:bos", m->Id), Format("görev adım metni boş: {0} adım {1}", m->Id, m->CurrentStep()));
}

Routine ZelkQuestPathTest::Issue(std::string kind, std::string key, std::string text)
{
    // The same kind and key are told once in a run, which lets callers report in every round. The
    // key is stored before the screenshot is awaited, so a second call in the meantime returns at
    // once.
    if (!_issueKeys.insert(kind + "|" + key).second)
        co_return;
    // The number is raised here and reused below, which ties the picture to its line: a first
    // issue of kind "metin" gets "p29_01_metin.png" and "#1".
    const std::string shot = Format("p29_{0:00}_{1}.png", ++_issueNo, kind);
    _issues.push_back(Format("#{0} [{1}] {2} → {3}", _issueNo, kind, text, shot));
    Warn(Format("SORUN #{0} [{1}] {2}", _issueNo, kind, text));
    co_await Shot(shot);
}

}
