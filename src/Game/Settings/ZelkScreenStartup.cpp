/*
 * Sets the window's size and mode when the program starts, and adapts a full-screen window when
 * its display changes. OnStart looks at the command line alone and creates a hidden node with a
 * Runner. In its first frame the Runner decides again, now with the stored settings, and sets the
 * screen. It checks the result after one second, and at three if it had to retry, while Watch
 * polls the display every half second. Decide, OnDisplayChanged, Matches and Check only work out
 * answers; the timers and counters are the Runner's.
 */
#include "Game/Settings/ZelkScreenStartup.h"

#include "Base/EnumName.h"
#include "Base/Log.h"
#include "Base/Switch.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Node.h"
#include "Engine/Core/StartHook.h"
#include "Engine/Core/Time.h"
#include "Game/Settings/ZelkSettings.h"
#include "UI/Settings/ZelkW5SystemMenuUi.h"

namespace Zelk::Settings {

using namespace Engine;
using Base::EnumName;
using Base::Log::Info;
using ZelkScreenStartup::Decision;
using ZelkScreenStartup::RetryStep;
using ZelkScreenStartup::Runner;
using ZelkScreenStartup::Shape;

namespace {

constexpr const char* LogArg = "-zelkEkranLog";
constexpr const char* QuitArg = "-zelkEkranQuit";

const StartHook screenStartupHook("ZelkScreenStartup", Wave::BeforeFirstScene, &ZelkScreenStartup::OnStart);

std::optional<std::string> Raw(const char* key) { return ZelkSettings::GetRaw(key); }

bool IsFull(ZelkScreenStartup::Mode mode)
{
    return mode == ZelkScreenStartup::Mode::Exclusive || mode == ZelkScreenStartup::Mode::Borderless;
}

/// Why the command line wants the screen left alone; empty when it doesn't.
std::string ReasonToSkip(const std::vector<std::string>& arguments)
{
    constexpr std::string_view EngineSwitches[] = {"-screen-fullscreen", "-screen-width", "-screen-height", "-window-mode",
                                                   "-popupwindow"};
    const auto& playerFlags = ZelkSettings::PlayerFlags;
    for (const std::string& each : arguments) {
        if (std::find(std::begin(EngineSwitches), std::end(EngineSwitches), each) != std::end(EngineSwitches))
            return "komut satırı " + each;
        // Must come before the test below: neither switch is in PlayerFlags, so either would count
        // as automation, and a run that is meant to log the screen change would not make one.
        if (each == LogArg || each == QuitArg || !each.starts_with("-zelk"))
            continue;
        const bool ofPlayers = std::find(playerFlags.begin(), playerFlags.end(), each) != playerFlags.end();
        // The width and height switches are players' switches, yet they hold back the stored
        // choice as well; -zelkLang, for example, does not.
        if (each == "-zelkW" || each == "-zelkH" || !ofPlayers)
            return "otomasyon " + each;
    }
    return {};
}

}

// ---- decisions

std::string Decision::ToString() const
{
    if (!Apply)
        return "dokunulmadı (" + Reason + ")";
    return Base::Format("{0}x{1} {2} ({3})", Window.Width, Window.Height, EnumName(Window.Mode), Reason);
}

Decision ZelkScreenStartup::Decide(const std::vector<std::string>& arguments, Stored windowed, Stored width, Stored height,
                                   int32_t nativeWidth, int32_t nativeHeight)
{
    if (const std::string reason = ReasonToSkip(arguments); !reason.empty())
        return {.Reason = reason};
    const Shape desktop = Resolve(false, 0, 0, nativeWidth, nativeHeight);
    if (!HasChoice(windowed, width, height))
        return {true, desktop, "ilk açılış: masaüstü çözünürlüğü, tam ekran"};
    // A missing side takes the desktop's: with 0, 1280 and no height stored, a 1920x1080 display
    // gives 1280x1080, borderless.
    return {true,
            Resolve(Num(windowed, 0) != 0, Num(width, desktop.Width), Num(height, desktop.Height), nativeWidth, nativeHeight),
            "kayıtlı seçim (GameOption.cfg)"};
}

Decision ZelkScreenStartup::OnDisplayChanged(Mode current, Stored windowed, Stored width, Stored height, int32_t nativeWidth,
                                             int32_t nativeHeight)
{
    if (!IsFull(current))
        return {.Reason = "pencere kipi: işletim sistemi taşır, kayıt değişmez"};
    if (!IsDesktopChoice(windowed, width, height))
        return {.Reason = "sabit tam ekran boyutu seçili"};
    return {true, Resolve(false, 0, 0, nativeWidth, nativeHeight), "ekran değişti: yeni ekranın masaüstü çözünürlüğü"};
}

bool ZelkScreenStartup::Matches(const Decision& decision, const Shape& now)
{
    // In windowed mode the size is not compared, so a window of 1270x700 still matches a decision
    // for 1280x720; full screen needs the exact size too.
    return now.Mode == decision.Window.Mode && (now.Mode == Mode::Windowed || now == decision.Window);
}

RetryStep ZelkScreenStartup::Check(const Decision& decision, const Shape& start, const Shape& now, int retriesDone,
                                   bool userApplied)
{
    if (!decision.Apply || Matches(decision, now))
        return RetryStep::Done;
    // Retries only while the screen is just as it was at the start, a sign that the request had no
    // effect. Any other shape means that something did change it, and a choice from the settings
    // window goes first, so both end in GiveUp.
    if (!userApplied && now == start && retriesDone < MaxRetries)
        return RetryStep::Retry;
    return RetryStep::GiveUp;
}

const Base::Switch tellsScreen(LogArg, "the log tells what became of the screen");

void ZelkScreenStartup::OnStart()
{
    if (Application::IsEditor() || Application::IsBatch() || Application::IsMobile())
        return;
    try {
        // Only Apply and Reason matter here, and Apply depends on the arguments alone. No settings
        // are read for this; Begin decides again with the stored values and the real display.
        const Decision decision = Decide(Application::Arguments(), {}, {}, {}, LeastWidth, LeastHeight);
        const bool log = tellsScreen.IsGiven();
        if (!decision.Apply) {
            LastNote = decision.ToString();
            Info("[ZELK-EKRAN] {0}", LastNote);
            if (!log)
                return;
        }
        const Ref<Node> node = Node::Create("ZelkEkranAcilis");
        node->Hidden = true;
        node->SurviveSceneLoads();
        const Ref<Runner> runner = node->Add<Runner>();
        runner->Log = log;
        runner->Skip = !decision.Apply;
    } catch (const std::exception& error) {
        Base::Log::Warning("[ZELK-EKRAN] açılış ekran kararı uygulanamadı: {0}", error.what());
    }
}

// ---- the runner

Shape Runner::State() { return {Screen::Width(), Screen::Height(), Screen::CurrentMode()}; }

Runner::Display Runner::Disp()
{
    const Screen::Resolution native = NativeSize();
    return {native.Width, native.Height, Screen::DisplayName()};
}

void Runner::Update()
{
    if (!std::exchange(_started, true))
        Begin();
    _time += Time::UnscaledDelta();
    // Logs the first departure from the start's shape, once after each Set, since Set clears
    // _changeLogged.
    if (_checking && !_changeLogged && State() != _start) {
        _changeLogged = true;
        Info("[ZELK-EKRAN] ekran değişti (birikmiş {0:0.00} sn) [{1}]", _time, Snapshot());
    }
    CheckResult();
    if (Log && !_reported && _time >= 3)
        Report();
    if (!Skip)
        Watch();
}

void Runner::Begin()
{
    _display = Disp();
    if (Skip)
        return;
    _start = State();
    // The strings from Raw live until the end of this statement, so the views made of them stay
    // valid throughout the call. The Decision has a string of its own and keeps no view.
    _decision = Decide(Application::Arguments(), Raw(ZelkSettings::KWindowed), Raw(ZelkSettings::KWidth),
                       Raw(ZelkSettings::KHeight), _display.Width, _display.Height);
    LastNote = Base::Format("açılış {0}x{1} {2}, ekran «{3}» {4}x{5} → {6}", _start.Width, _start.Height, EnumName(_start.Mode),
                            _display.Name, _display.Width, _display.Height, _decision.ToString());
    // Stamped even when nothing is applied, because Snapshot counts its frames and seconds from
    // here.
    _setFrame = Time::Frame();
    _setTime = Time::Real();
    Info("[ZELK-EKRAN] {0} [kare {1}, açılıştan {2:0.00} sn; {3}]", LastNote, _setFrame, _setTime, Snapshot());
    if (_decision.Apply) {
        Set(_decision.Window);
        _checking = true;
    }
}

// Restarts the count that Snapshot shows. _time runs on, so a retry does not move the second
// check.
void Runner::Set(const Shape& shape)
{
    _setFrame = Time::Frame();
    _setTime = Time::Real();
    _changeLogged = false;
    Screen::Set(shape.Width, shape.Height, shape.Mode);
}

// Looks twice at most. Done or GiveUp at one second ends the checks; Retry there leads to a second
// look at three seconds. That one may set the screen once more, but it is the last, as _checking
// survives the first look only.
void Runner::CheckResult()
{
    const int seconds = _checksDone == 0 ? 1 : 3;
    if (!_checking || _time < seconds)
        return;
    _checksDone++;
    const Shape now = State();
    const RetryStep step = Check(_decision, _start, now, _retries, UserApplied);
    std::string retry;
    if (step == RetryStep::Retry) {
        retry = Base::Format(" (yeniden deneme {0}/{1}: {2})", ++_retries, MaxRetries, _decision.ToString());
        Set(_decision.Window);
    }
    Info("[ZELK-EKRAN] denetim {0} sn: {1}x{2} {3} → {4}{5} [{6}]", seconds, now.Width, now.Height, EnumName(now.Mode),
         EnumName(step), retry, Snapshot());
    _checking = step == RetryStep::Retry && _checksDone == 1;
}

const Base::Switch quitsAfterScreen(QuitArg, "ends the program three seconds later, with -zelkEkranLog");

void Runner::Report()
{
    _reported = true;
    const Shape now = State();
    Info("[ZELK-EKRAN] 3 sn sonra: {0}x{1} {2}, fullScreen={3}", now.Width, now.Height, EnumName(now.Mode), IsFull(now.Mode));
    if (quitsAfterScreen.IsGiven())
        UI::ZelkW5SystemMenuUi::QuitImmediately(0);
}

/// A player who has chosen the desktop's resolution gets that of the display that the window was moved to.
void Runner::Watch()
{
    constexpr double WatchSeconds = 0.5;
    _sinceWatch += Time::UnscaledDelta();
    if (_sinceWatch < WatchSeconds)
        return;
    _sinceWatch = 0;
    const Display display = Disp();
    // The name counts as well, so a move between two displays of equal size is noticed. A width
    // below 1 leaves _display as it is, and the next look tries again.
    if (display == _display || display.Width < 1)
        return;
    // Remembered before the decision, so that a change is handled once even when the screen is
    // then left alone.
    _display = display;
    const Decision decision = OnDisplayChanged(Screen::CurrentMode(), Raw(ZelkSettings::KWindowed), Raw(ZelkSettings::KWidth),
                                               Raw(ZelkSettings::KHeight), display.Width, display.Height);
    Info("[ZELK-EKRAN] ekran «{0}» {1}x{2} → {3}", display.Name, display.Width, display.Height, decision.ToString());
    if (decision.Apply)
        Screen::Set(decision.Window.Width, decision.Window.Height, decision.Window.Mode);
}

std::string Runner::Snapshot() const
{
    const Shape now = State();
    const Screen::Resolution current = Screen::Current(), main = Screen::MainDisplaySize(), own = Screen::DisplaySize();
    const std::string name = Screen::DisplayName();
    return Base::Format("kare +{0}, gerçek {1:0.00} sn | ekran {2}x{3} {4} tam={5} | çözünürlük {6}x{7} @{8}",
                        Time::Frame() - _setFrame, Time::Real() - _setTime, now.Width, now.Height, EnumName(now.Mode),
                        IsFull(now.Mode), current.Width, current.Height, current.Refresh)
           + Base::Format(" | ana ekran {0}x{1} | pencere «{2}» {3}x{4}", main.Width, main.Height, name.empty() ? "?" : name,
                          own.Width, own.Height);
}

}
