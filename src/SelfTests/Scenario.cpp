/*
 * Keeps the list of scenarios, starts the one the command line names and carries it from login to
 * exit code. Add fills the list, Begin builds the chosen scenario on a node, and Start runs
 * PlayAll, which prepares, enters the world, plays Steps and wraps up. Update and Destroyed are
 * the other two ways to an end; _finished lets the first of the three write the report. Step,
 * Fail, Warn, Skip and Check gather what the report holds, and a hosted scenario passes them up to
 * its host. WaitFor and Guarded poll once a frame and use _connected to tell a lost connection
 * from one not yet made.
 */
#include "SelfTests/Scenario.h"

#include "App/FastClock.h"
#include "App/SelfTestRun.h"
#include "Base/Clock.h"
#include "Base/EnumName.h"
#include "Base/Errors.h"
#include "Base/Files.h"
#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Base/Refusal.h"
#include "Base/Switch.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Background.h"
#include "Engine/Core/Folders.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/Screen.h"
#include "Engine/Core/StartHook.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Graphics.h"
#include "Engine/Render/Picture.h"
#include "Engine/Render/RenderTexture.h"
#include "Engine/Ui/Canvas.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Client/ZelkScriptedInput.h"
#include "Game/Notices/ZelkUiNotify.h"
#include "Game/Texts/ZelkUiText.h"
#include "Game/Units/ZelkAvatar.h"
#include "Net/ZelkNetConfig.h"
#include "SelfTests/Gameplay/A3Olcum.h"
#include "SelfTests/Gameplay/ZelkFpsOlcum.h"
#include "SelfTests/HardStop.h"
#include "SelfTests/Players/OtherPlayer.h"
#include "SelfTests/SoundWatch.h"
#include "UI/Settings/ZelkW5SystemMenuUi.h"
#include "UI/ZelkGameUi.h"

#include <cmath>

namespace Zelk::SelfTests {

using Base::Format;
using Base::Json;
using Engine::Routine;
using Net::NetPhase;
namespace Application = Engine::Application;

namespace {

constexpr int FrameRate = 60;

bool hasJudged = false;    // whether the steps of the one that runs have checked, awaited or openly skipped anything

struct Known {
    ScenarioSpec Spec;
    Scenario& (*Make)(Engine::Node&);
};

bool Has(const std::vector<std::string>& arguments, std::string_view name)
{
    return std::ranges::find(arguments, name) != arguments.end();
}

// The list is a static inside the function, so it exists at the first Add, even one made while
// other files' statics are still being set up.
std::vector<Known>& All()
{
    static std::vector<Known> all;
    return all;
}

// Hosted scenarios are left out, since they can't run without a host; PlayAsked looks for their
// switches. The order is that of registration, and callers rely on it when they take the first.
std::vector<Known> Asked(const std::vector<std::string>& arguments)
{
    std::vector<Known> asked;
    for (const Known& known : All())
        if (known.Spec.Kind != ScenarioKind::Hosted && Has(arguments, known.Spec.Switch))
            asked.push_back(known);
    return asked;
}

// An empty host gets nothing; otherwise a part without a switch would be taken as host of the
// entries that name no host. Parts with equal Order stay in the order of registration.
std::vector<Known> HostedBy(std::string_view host)
{
    std::vector<Known> parts;
    for (const Known& known : All())
        if (known.Spec.Kind == ScenarioKind::Hosted && !host.empty() && known.Spec.Host == host)
            parts.push_back(known);
    std::ranges::stable_sort(parts, {}, [](const Known& known) { return known.Spec.Order; });
    return parts;
}

// An offline scenario goes live when its LiveSwitch is given as well.
bool IsOffline(const ScenarioSpec& spec, const std::vector<std::string>& arguments)
{
    return spec.Kind == ScenarioKind::Offline && !(spec.LiveSwitch.size() && Has(arguments, spec.LiveSwitch));
}

/// Whom it plays; null: there is none such.
const Net::CharSlot* Wanted(const std::vector<Net::CharSlot>& characters, const ScenarioSpec& spec, const std::string& name)
{
    // A given name outranks everything else. Without one, PlaysHighest leaves the choice to
    // ChooseCharacter, and otherwise the first character of the wanted profession is taken. The
    // pointer is into the list passed in, so it holds as long as that list is unchanged.
    if (name.empty() && spec.PlaysHighest)
        return ChooseCharacter(characters, name);
    const auto fits = [&](const Net::CharSlot& each) {
        return name.empty() ? int32_t(each.Info.Profession) == spec.Profession : each.Info.CharacterName == name;
    };
    const auto found = std::ranges::find_if(characters, fits);
    return found == characters.end() ? nullptr : &*found;
}

std::string Folder(std::string_view argument, const std::filesystem::path& usual)
{
    return std::filesystem::absolute(Application::Argument(argument, usual.string())).string();
}

}

Scenario::Scenario() = default;
Scenario::~Scenario() = default;

void Scenario::Add(const ScenarioSpec& spec, Maker maker)
{
    // A deque doesn't move its elements when it grows at the end, so each Switch keeps its address
    // for the whole run.
    static std::deque<Base::Switch> switches;
    if (!spec.Switch.empty())
        switches.emplace_back(spec.Switch.data(), "", "", Base::Switch::SelfTests);
    All().push_back({spec, maker});
}

bool Scenario::IsAsked(const std::vector<std::string>& arguments) { return !Asked(arguments).empty(); }

// The first scenario asked for decides, as it is the one Begin builds; -zelkRealTime overrules it.
bool Scenario::WantsFastClock(const std::vector<std::string>& arguments)
{
    const std::vector<Known> asked = Asked(arguments);
    return !asked.empty() && !asked[0].Spec.NeedsRealTime && !Has(arguments, "-zelkRealTime");
}

// One scenario that doesn't want company is enough.
bool Scenario::IsLeftAlone(const std::vector<std::string>& arguments)
{
    return std::ranges::any_of(Asked(arguments), [](const Known& known) { return !known.Spec.WantsCompany; });
}

bool Scenario::NeedsNoServer(const std::vector<std::string>& arguments)
{
    const std::vector<Known> asked = Asked(arguments);
    return !asked.empty() && SelfTests::IsOffline(asked[0].Spec, arguments);
}

std::vector<std::string_view> Scenario::Switches()
{
    std::vector<std::string_view> switches;
    for (const Known& known : All())
        if (!known.Spec.Switch.empty())
            switches.push_back(known.Spec.Switch);
    return switches;
}

bool Scenario::IsOffline() const { return SelfTests::IsOffline(Spec, Application::Arguments()); }

Routine Scenario::PlayAsked()
{
    const auto isAsked = [](const Known& known) {
        return !known.Spec.Switch.empty() && Application::HasArgument(known.Spec.Switch);
    };
    // Takes the first part, by Order, whose own switch is given, and plays that one alone. Other
    // parts asked for in the same run are passed over.
    const std::vector<Known> parts = HostedBy(Spec.Switch);
    if (const auto first = std::ranges::find_if(parts, isAsked); first != parts.end())
        co_await PlayHosted(first->Make, first->Spec.Switch, std::string(first->Spec.Label), first->Spec.MostSeconds);
}

// The counterpart of PlayAsked: it plays the parts without a switch one after the other, by Order.
// A part with a switch of its own is left out here.
Routine Scenario::PlayParts()
{
    for (const Known& part : HostedBy(Spec.Switch))
        if (part.Spec.Switch.empty())
            co_await PlayHosted(part.Make, {}, std::string(part.Spec.Label), part.Spec.MostSeconds);
}

void Scenario::Begin()
{
    const std::vector<Known> asked = Asked(Application::Arguments());
    if (asked.empty())
        return;
    // Scenarios are told apart by their maker, so two switches of the same one may be given
    // together. The spec registered first then applies.
    const auto isOther = [&](const Known& known) { return known.Make != asked[0].Make; };
    if (std::ranges::any_of(asked, isOther)) {    // the first to end would end the others
        Base::Log::Error("{0} and {1}: one self-test at a time", asked[0].Spec.Switch, asked[1].Spec.Switch);
        return Application::QuitNow(1);
    }
    const auto node = Engine::Node::Create(std::string(asked[0].Spec.Switch));
    // The scenario may load other scenes while it runs, and its node has to outlast them.
    node->SurviveSceneLoads();
    // Spec arrives after Make has returned, so code that runs while the scenario is being built
    // can't rely on it.
    asked[0].Make(*node).Spec = asked[0].Spec;
    if (asked[0].Spec.UsesScreen)
        return;

    // Pictures and taps are the camera's, so the windows have to be in front of it. They look for that when they are built.
    constexpr float behindNear = 0.1f;
    // With a near plane at 0.3 the windows stand at 0.4, just far enough not to be clipped.
    if (const auto ui = Engine::FindAny<UI::ZelkGameUi>(); ui && ui->canvas)
        if (const auto camera = Engine::Camera::Main())
            ui->canvas->SetCamera(camera, camera->Near + behindNear);
}

// A static set up for its side effect: Tell is filled in before the program asks it what the
// command line means for clock, log and server. TellsByLog also covers the switch of A3Olcum, for
// which IsAsked alone would not do.
static const bool isTold = [] {
    App::SelfTestRun::Tell = [](const std::vector<std::string>& arguments) {
        const bool isAsked = Scenario::IsAsked(arguments);
        return App::SelfTestRun{.IsAsked = isAsked,
                                .TellsByLog = isAsked || Has(arguments, A3Olcum::Switch),
                                .WantsFastClock = Scenario::WantsFastClock(arguments),
                                .IsLeftAlone = Scenario::IsLeftAlone(arguments),
                                .NeedsNoServer = Scenario::NeedsNoServer(arguments)};
    };
    return true;
}();
static const Engine::StartHook scenarioHook("Scenario", Engine::Wave::AfterFirstScene, &Scenario::Begin);

// ---- the run

void Scenario::Start()
{
    if (_isHosted)
        return;
    constexpr double grace = 60;
    _end = Base::Clock::Seconds() + Spec.MostSeconds;
    // The hard stop comes a minute after Update's own limit. With MostSeconds at 300, Update fails
    // the run at 300 and still has until 360 to write the report.
    HardStop::After(Spec.MostSeconds + grace);
    Run(PlayAll());
}

Routine Scenario::PlayAll()
{
    try {
        Prepare();
        if (!Spec.LogsInItself)
            co_await (IsOffline() ? EnterOffline(Spec.World) : LogIn());
        // WaitFor has set the flag during login, so it is cleared here; otherwise steps that check
        // nothing would pass as a test.
        hasJudged = false;    // to come in is nobody's purpose
        // A failed login has left an entry in fails, and steps played without a world would just
        // add failures that follow from it.
        if (fails.empty())
            co_await Steps();
    } catch (...) {
        Fail("beklenmeyen hata: " + Base::Describe(std::current_exception()));
    }
    if (client && InWorld()) {    // a server hears of it only while the program still runs
        undo.Undo();
        co_await Engine::Seconds(2);
    }
    // False means that Update or Destroyed came first; the end of the run is theirs then.
    if (!WrapUp())
        co_return;
    if (client && InWorld() && !IsOffline()) {    // who only breaks off would stand in the world for a while
        client->LeaveGame();
        // Await rather than WaitFor: the verdict is already written, so a slow farewell must not
        // add a failure.
        co_await Await([this] { return !InWorld(); }, 3);
    }
    Quit();
}

void Scenario::Update()
{
    if (_isHosted || _finished || Base::Clock::Seconds() < _end)
        return;
    Fail(Format("genel zaman aşımı {0} sn", Spec.MostSeconds));
    // The routines are stopped before the verdict is made, so no step can go on and add to a
    // report already being written.
    StopAll();
    Finish();
}

/// Somebody closed the program, or the scene, before the end.
void Scenario::Destroyed()
{
    if (_isHosted || _finished)
        return;
    Fail("yarıda kesildi");
    Finish();
}

// Sets up folders, size, subscriptions, render target and account before anything is played. It
// throws when there is no client, which PlayAll turns into a failure.
void Scenario::Prepare()
{
    Engine::Screen::SetTargetFrameRate(FrameRate);
    // Under the fast clock frames go undrawn; DrawnFrame lifts this for a picture.
    Engine::Graphics::SkipsFrames = App::FastClock::Leads();
    const auto home = Application::IsMobile() ? Application::PersistentFolder() : Application::ProgramFolder().parent_path();
    shotFolder = Folder("-zelkShots", Spec.Folder.empty() ? home / "ekran" : home / "ekran" / Spec.Folder);
    // Reports in lines go beside the pictures, the others into a folder of their own; -zelkReport
    // overrules both.
    reportFolder = Folder("-zelkReport", WritesLines() ? std::filesystem::path(shotFolder) : home / "rapor");
    const bool isOffline = IsOffline();
    // The argument comes first, then the spec, then 1920x1080 offline or 1600x1000 live.
    width = IntArg("-zelkW", Spec.Width > 0 ? Spec.Width : isOffline ? 1920 : 1600);
    height = IntArg("-zelkH", Spec.Height > 0 ? Spec.Height : isOffline ? 1080 : 1000);
    sizeTag = Format("{0}{1}x{2}", Spec.FilesNameLanguage ? UI::ZelkUiText::Language() + "_" : "", width, height);

    client = Engine::FindAny<Game::ZelkGameClient>();
    if (!client)
        throw Base::MissingObject("istemci yok");
    client->NetEventSeen.Subscribe<&Scenario::Count>(this);
    MyNode().Add<SoundWatch>();
    if ((WritesLines() || Spec.IsSurvey) && !isOffline)
        UI::ZelkUiNotify::Posted.Subscribe<&Scenario::OnTold>(this);
    if (!Spec.UsesScreen) {
        TakeHands();
        // The scenario keeps the target too, as Shot sets it on the camera again and reads the
        // picture from it.
        client->cam->Target = _target = std::make_shared<Engine::RenderTexture>(width, height, 24, 4);
    }

    Net::ZelkNetConfig& config = *client->config;
    config.lsHost = Application::Argument("-zelkHost", config.lsHost);
    config.lsPort = IntArg("-zelkPort", config.lsPort);
    config.user = Application::Argument("-zelkUser", config.user);
    // The argument wins over the environment, and the environment over the configured value.
    config.passwordMd5 = Application::Argument("-zelkMd5", Application::Environment("ZELK_MD5").value_or(config.passwordMd5));
    client->autoEnterSlot = IntArg("-zelkSlot", 0);
    client->autoCreateName = Application::Argument("-zelkCreate");
}

void Scenario::Count(const Net::NetEvent& event)
{
    constexpr uint16_t placed = 0;
    const auto* const pos = event.As<Net::ObjPosEvent>();
    // A bool adds 0 or 1. These two counters are what Jump and Tp compare with their value from
    // before a command.
    enterRooms += event.Is<Net::EnterRoomEvent>();
    // Counts placements with Nucl 0 of the player's own character; other units' positions and
    // events that come before Self exists are passed over.
    setPos += pos && pos->Nucl == placed && client->Self && pos->Crid == client->Self->crid;
    // Called last, so a scenario's own handler already sees the new counts.
    OnNet(event);
}

void Scenario::OnTold(const UI::ZelkUiNotify::Entry& entry)
{
    // What is told after the end would come too late for the report.
    if (!_finished)
        Step(
            Format("  ileti [{0}] {1} «{2}»", Base::EnumName(entry.Kind), entry.TextKey, Base::Replace(entry.Text, "\n", " / ")));
}

Routine Scenario::LogIn()
{
    const Net::ZelkNetConfig& config = *client->config;
    const std::string slot = Spec.LogInNamesSlot ? Format(" slot {0}", client->autoEnterSlot) : "";
    Step(Format("{0}bağlan {1}:{2} hesap {3}{4}", Spec.Who, config.lsHost, config.lsPort, config.user, slot));
    const std::string name = Application::Argument("-zelkKarAd", "");
    const bool wantsSome = Spec.Profession >= 0 || Spec.PlaysHighest;
    // An explicit -zelkSlot beats the wishes of the spec, but a name beats the slot.
    const bool chooses = !name.empty() || (wantsSome && !Application::HasArgument("-zelkSlot"));
    if (chooses)
        client->autoEnterSlot = -1;
    client->Connect();
    if (chooses) {
        co_await WaitFor([this] { return AtMenu() && !client->Characters.empty(); }, Spec.LogInSeconds, "karakter seçimi");
        // Also reached when the wait above has failed; an empty list then finds no character, and
        // the routine ends here.
        const Net::CharSlot* const character = Wanted(client->Characters, Spec, name);
        if (!character)
            co_return Fail("böyle bir karakter yok: " + (name.empty() ? Format("meslek {0}", Spec.Profession) : name));
        client->autoEnterSlot = character->Slot;    // for those who come back in
        client->EnterGame(character->Slot);
    }
    co_await WaitFor([this] { return InWorld(); }, Spec.LogInSeconds, "oyuna giriş");
    // From here on a closed connection counts as lost. When entry failed, WaitFor has already
    // reported it.
    _connected = InWorld();
    if (!_connected || !WritesLines())
        co_return;
    std::vector<std::string> characters;
    for (const auto& [place, info] : client->Characters)
        characters.push_back(
            Format("yuva {0} '{1}' meslek {2} sv {3}", place, info.CharacterName, int32_t(info.Profession), info.Level));
    Step((Spec.Who.empty() ? "karakterler: " : std::string(Spec.Who) + "karakterleri: ") + Base::Join(characters, ", "));
    Step(Format("{0}oyunda ({1}, sahne {2})", Spec.Who, Base::EnumName(client->Phase), client->SceneId));
}

void Scenario::Finish()
{
    if (WrapUp())
        Quit();
}

// Makes the verdict and writes it, once: the exchange lets the first caller through and turns
// later ones away with false. Whoever gets true has to quit the program.
bool Scenario::WrapUp()
{
    if (std::exchange(_finished, true))
        return false;
    if (!Base::Guard::Run(Spec.Tag, [this] { Conclude(); }))
        Fail("sonuç toplanamadı");
    undo.Undo();
    if (const auto sounds = MyNode().Find<SoundWatch>(); sounds && !Spec.IsSurvey)
        for (const std::string& fault : sounds->Faults)
            Warn(fault);
    // A run that checked nothing must not pass. Surveys are exempt, and so are glyph counts with
    // at least one shot, since the count below is their check.
    if (!hasJudged && fails.empty() && !Spec.IsSurvey && !(Spec.CountsGlyphs && !shots.empty()))
        Fail("hiçbir şey denetlenmedi");
    // Stays after the test above, because Check sets hasJudged and would hide an empty run.
    if (Spec.CountsGlyphs)
        Check(missingGlyphs == 0, Format("eksik glif toplam {0}", missingGlyphs));
    // Written before the result, so that a failure here still gets into the report.
    if (!WriteTable())
        Fail("tablo yazılamadı");
    // A survey has no result file, so there is nothing that could have gone unwritten.
    _isWritten = Spec.IsSurvey || WriteResult();
    return true;
}

void Scenario::Quit()
{
    // Takes the camera off the scenario's render target before the program ends.
    if (client && client->cam)
        client->cam->Target = nullptr;
    // The exit code is 0 when nothing failed and the report was written; a lost report counts as a
    // failure for whoever started the run.
    UI::ZelkW5SystemMenuUi::QuitImmediately(fails.empty() && _isWritten ? 0 : failCode);
}

std::string Scenario::ReportFile() const
{
    const std::string name = Spec.Report.empty() ? Format("{0}{1}.txt", Spec.Files, sizeTag) : std::string(Spec.Report);
    return (std::filesystem::path(reportFolder) / name).string();
}

namespace {

// Goes down through arrays and objects and builds a copy; "a\r\nb" becomes "a b". Values other
// than text, arrays and objects come back as they are, and keys are not touched.
Json InOneLine(const Json& value)
{
    if (value.IsText())
        return Base::Replace(Base::Replace(value.Text(), "\r", ""), "\n", " ");
    if (value.IsArray()) {
        Json items = Json::MakeArray();
        for (const Json& item : value.Items())
            items.Add(InOneLine(item));
        return items;
    }
    if (!value.IsObject())
        return value;
    Json members = Json::MakeObject();
    for (const auto& [key, member] : value.Members())
        members.Set(key, InOneLine(member));
    return members;
}

/// Each member has a line, and so has each entry of a long list: for tools that read by lines.
std::string LaidOut(const Json& report)
{
    constexpr std::string_view longLists[] = {"parts",       "classes",  "steps",    "combatEvents",
                                              "skillEvents", "fxEvents", "clientLog"};
    const Json plain = InOneLine(report);
    std::vector<std::string> members;
    for (const auto& [key, value] : plain.Members()) {
        std::string text = value.Write();
        // Lists not named above stay on the line of their key. An empty long list gives brackets
        // with blank space between them, which is still valid JSON.
        if (value.IsArray() && std::ranges::count(longLists, key) > 0) {
            std::vector<std::string> entries;
            for (const Json& entry : value.Items())
                entries.push_back(entry.Write());
            text = "[\n    " + Base::Join(entries, ",\n    ") + "\n  ]";
        }
        // The key goes in as it is, so it must hold nothing that JSON would need escaped.
        members.push_back(Format("  \"{0}\": {1}", key, text));
    }
    return "{\n" + Base::Join(members, ",\n") + "\n}\n";
}

}

bool Scenario::WriteResult()
{
    const std::string file = ReportFile();
    // Added before ReportLines is built, so the verdict stands as the last step in the file.
    if (WritesLines())
        Step(LastLine());
    // An error while the report is built or written ends inside Guard::Run and comes back as
    // false; the result is logged either way.
    const bool isWritten =
        Base::Guard::Run(Spec.Tag, [&] { Base::Files::Write(file, WritesLines() ? ReportLines() : LaidOut(Report())); });
    const std::string counts = Spec.ResultHasCounts ? Format(" ({0} hata, {1} uyarı)", fails.size(), warns.size()) : "";
    Base::Log::Info("{0} SONUÇ {1}{2} → {3}", Spec.Tag, Verdict(), counts, file);
    return isWritten;
}

bool Scenario::WriteTable()
{
    const auto file = std::filesystem::path(reportFolder) / Spec.Table;
    // A scenario without a table counts as written, and the check for that comes first, so no file
    // is touched.
    return Spec.Table.empty() || Base::Guard::Run(Spec.Tag, [&] { Base::Files::Write(file, Base::Join(_rows, "\n") + "\n"); });
}

std::string Scenario::Verdict() const
{
    if (Spec.SaysItRan)
        return fails.empty() ? "ÇALIŞTI" : "ÇALIŞMADI";
    return fails.empty() ? "GEÇTİ" : WritesLines() ? "KALDI" : "BAŞARISIZ";
}

// The spec's own sentence may use {0} for failures, {1} for warnings and {2} for skips. Without
// one, a tag such as "[BAG-TEST]" is shortened to "[BAG]" and the verdict follows.
std::string Scenario::LastLine() const
{
    const std::string_view own = fails.empty() ? Spec.Passed : Spec.Failed;
    return own.empty() ? Format("{0} {1} ({2} hata)", Base::Replace(Spec.Tag, "-TEST]", "]"), Verdict(), fails.size())
                       : Format(own, fails.size(), warns.size(), skips.size());
}

std::string Scenario::ReportLines() const
{
    std::vector<std::string> lines = steps;
    const auto add = [&](const std::string& heading, const Json& block) {
        // A heading that brings its own dashes is kept as it is.
        lines.push_back(heading.starts_with("---") ? heading : "---- " + heading);
        for (size_t i = 0; i < block.Count(); i++)
            lines.push_back(block[i].Text());
    };
    for (const auto& [heading, block] : _lines.Members())
        add(heading, block);
    if (client)
        add("istemci günlüğü", Texts(client->Log));
    return Base::Join(lines, "\n") + "\n";
}

Json Scenario::Report() const
{
    Json report = Json::MakeObject();
    report.Set("result", Verdict()).Set("fails", Texts(fails));
    if (Spec.HasWarnings)
        report.Set("warnings", Texts(warns));
    // The member is there just when something was skipped, so readers must cope without it.
    if (!skips.empty())
        report.Set("skipped", Texts(skips));
    for (const auto& [key, value] : _members.Members())
        report.Set(key, value);
    report.Set("shots", Texts(shots)).Set("steps", Texts(steps));
    for (const auto& [key, lines] : _lines.Members())
        report.Set(key, lines);
    // The client is missing when Prepare failed to find one; the list is then empty, but present.
    return report.Set("clientLog", client ? Texts(client->Log) : Json::MakeArray());
}

// ---- what it says

void Scenario::Step(const std::string& text)
{
    // Steps are kept by the outermost host alone, so parts and host share one sequence in time.
    if (_host)
        return _host->Step(text);
    steps.push_back(
        Format(Spec.IsSurvey ? "{0:HH:mm:ss} UTC  {1}" : "{0:HH:mm:ss.fff} UTC  {1}", Base::DateTime::UtcNow(), text));
    Base::Log::Info("{0} {1}", Spec.Tag, steps.back());
}

// Each level keeps the failure in its own list, and the labels add up on the way. Label "B: "
// inside a host labelled "A: " gives "A: B: text" at the top, where it becomes a step.
void Scenario::Fail(const std::string& text)
{
    fails.push_back(text);
    _host ? _host->Fail(_label + text) : Step("✘ " + text);
}

void Scenario::Warn(const std::string& text)
{
    warns.push_back(text);
    _host ? _host->Warn(_label + text) : Step("⚠ " + text);
}

void Scenario::Skip(const std::string& what, const std::string& why)
{
    // An open skip counts as a judgement, so a run that skips everything with a reason isn't
    // failed as empty.
    hasJudged = true;
    skips.push_back(what + ": " + why);
    _host ? _host->Skip(_label + what, why) : Step("atlandı: " + skips.back());
}

// A pass is handed to the host with the label. A failure takes the way through Fail, which tells
// the host itself, so it isn't reported twice.
void Scenario::Check(bool ok, const std::string& text)
{
    hasJudged = true;
    if (!ok)
        Fail(text);
    else if (_host)
        _host->Check(true, _label + text);
    else
        Step((WritesLines() ? "✔ " : "✓ ") + text);
}

// A refusal is noted as a step with the place of the call, but it doesn't fail the run. A step
// that must succeed needs a check of its own.
void Scenario::Try(const Base::Refusal& step, const char* file, int line)
{
    if (step)
        Step(Format("{0}:{1} reddedildi: {2}", std::filesystem::path(file).filename().string(), line, step.Why()));
}

void Scenario::Row(const std::vector<std::string>& cells)
{
    if (_host)
        return _host->Row(cells);
    std::string row = Base::Join(cells, "\t");
    // Line breaks inside a cell become spaces, so that a row stays one line of the table.
    std::ranges::replace_if(row, [](char letter) { return letter == '\n' || letter == '\r'; }, ' ');
    _rows.push_back(std::move(row));
}

void Scenario::AddJson(std::string_view key, Json value) { _members.Set(key, std::move(value)); }
void Scenario::AddLines(std::string_view key, const std::deque<std::string>& lines) { _lines.Set(key, Texts(lines)); }

// Rounds in double, so 0.1f, which is about 0.100000001 as a double, is written as 0.1 instead of
// a long tail of digits.
Json Scenario::F(float value, int decimals)
{
    const double scale = std::pow(10.0, decimals);
    return std::round(double(value) * scale) / scale;
}

// Skips the first count values: of five with a count of 3, the last two remain. A count beyond the
// end is cut to the size and gives an empty list.
std::vector<float> Scenario::Since(const std::deque<float>& values, size_t count)
{
    return {values.begin() + ptrdiff_t(std::min(count, values.size())), values.end()};
}

Json Scenario::Point(Vec2 p) { return Json::MakeArray({F(p.X), F(p.Y)}); }
Json Scenario::UtcTime() { return Format("{0:HH:mm:ss}", Base::DateTime::UtcNow()); }

std::string Scenario::Short(std::string_view text, size_t most)
{
    const std::string line = Base::Replace(text, "\n", " ");
    // Length is counted in UTF-16 units and the ellipsis comes on top: "abcdefg" with most at 5
    // becomes "abcde…".
    return Base::Utf16Length(line) > most ? Base::Utf16Substring(line, 0, most) + "…" : line;
}

// ---- the command line

bool Scenario::IsOn(std::string_view name, bool usual) { return Application::Argument(name, usual ? "1" : "0") != "0"; }
// An argument that is missing or not a number gives the usual value, without a word.
int32_t Scenario::IntArg(std::string_view name, int32_t usual)
{
    return Base::ParseInt(Application::Argument(name)).value_or(usual);
}
Base::Vec2 Scenario::PointArg(std::string_view name, Vec2 usual)
{
    const std::string given = Application::Argument(name);
    const auto parts = Base::Split(given, ',');
    const auto x = Base::ParseFloat(parts.front()), z = Base::ParseFloat(parts.back());
    // "12.5,40" gives X 12.5 and Y 40; one number, three numbers or an unreadable one give the
    // usual point.
    return parts.size() == 2 && x && z ? Vec2{*x, *z} : usual;
}
float Scenario::FloatArg(std::string_view name, float usual)
{
    return Base::ParseFloat(Application::Argument(name)).value_or(usual);
}

// ---- what it does

void Scenario::TakeHands() { client->input = input = std::make_shared<Game::ZelkScriptedInput>(); }

Routine Scenario::Frames(int32_t count)
{
    while (count-- > 0) {
        Engine::Stir();    // whoever counts frames has called something himself, which no input tells the resting windows
        co_await Engine::NextFrame();
    }
}

// Ends in silence, whether the condition came true or the time ran out, so the caller has to look
// for itself. A condition already true costs no frame.
Routine Scenario::Await(Condition condition, double timeout)
{
    for (const Base::Clock::Stopwatch watch; !condition() && watch.Elapsed() < timeout;)
        co_await Engine::NextFrame();
}

Routine Scenario::WaitFor(Condition condition, double timeout, std::string what, bool fail)
{
    // A wait that may fail the run is a check, even if its condition holds at once; a soft wait is
    // not.
    hasJudged |= fail;
    for (const Base::Clock::Stopwatch watch; !condition(); co_await Engine::NextFrame()) {
        _connected |= AtMenu() || InWorld();    // also by the form
        // Failed ends the wait at once, but Closed just after a connection has been seen, as the
        // phase may be Closed before that. A network failure fails the run even for a soft wait.
        if (client->Phase == NetPhase::Failed || (_connected && client->Phase == NetPhase::Closed))
            co_return Fail(Format("{0}: ağ hatası ({1})", what, client->PhaseDetail));
        // The condition is tested before the time, so one that comes true in the last frame still
        // counts.
        if (watch.Elapsed() > timeout)
            co_return TimedOut(timeout, what, fail);
    }
}

// A hard wait fails the run. A soft one leaves a step, or nothing when the spec wants it silent.
void Scenario::TimedOut(double timeout, const std::string& what, bool fail)
{
    const std::string detail = Spec.TimeoutNamesDetail ? " " + client->PhaseDetail : "";
    const std::string phase = Spec.TimeoutNamesPhase ? Format(" (durum {0}{1})", Base::EnumName(client->Phase), detail) : "";
    if (fail)
        Fail(Format("{0}: {1} sn zaman aşımı{2}", what, timeout, phase));
    else if (!Spec.SoftWaitsAreSilent)
        Step(Format("{0}: {1} sn içinde olmadı", what, timeout));
}

// Lets a scenario go on after a part that broke: a lost connection or an exception becomes a
// failure under the given name. Loss is tested first, since errors may merely follow from it.
Routine Scenario::Guard(Routine part, std::string name)
{
    co_await Guarded(std::move(part));
    if (partEnd.Lost)
        Fail(name + ": bağlantı koptu (" + client->PhaseDetail + ")");
    else if (!partEnd.Error.empty())
        Fail(name + ": istisna " + partEnd.Error);
}

// Runs a part beside itself and looks once a frame whether it has ended, the connection is lost or
// the time is up. The outcome goes into partEnd, to be read before the next call overwrites it.
Routine Scenario::Guarded(Routine part, double mostSeconds)
{
    const auto isLost = [this] { return _connected && (client->Phase == NetPhase::Closed || client->Phase == NetPhase::Failed); };
    const Base::Clock::Stopwatch watch;
    // A limit of 0 or less means none.
    const auto isLate = [&] { return mostSeconds > 0 && watch.Elapsed() > mostSeconds; };
    // Nothing inside means the part still runs, an empty text that it ended well, and any other
    // text is what it threw.
    const auto error = std::make_shared<std::optional<std::string>>();    // the part may play parts of its own
    const auto running = Run(PlayPart(std::move(part), error));
    while (!*error && !isLost() && !isLate())
        co_await Engine::NextFrame();
    // A part that ended in the frame in which its time ran out isn't late.
    partEnd = {.Lost = isLost(), .Late = !*error && isLate(), .Error = error->value_or("")};
    // A part given up is stopped here, or it would go on playing beside the steps that follow.
    if (!*error)
        running->Stop();
}

// The outcome is held by a shared pointer taken by value, so it stays valid for as long as either
// routine needs it. It is set last, because Guarded takes it as the sign that the part has ended.
Routine Scenario::PlayPart(Routine part, std::shared_ptr<std::optional<std::string>> error)
{
    std::string thrown;
    try {
        co_await std::move(part);
    } catch (...) {
        // The exception is caught here and handed over as text, so it can't pass from a routine
        // that Guarded just polls.
        thrown = Base::KindOf(std::current_exception()) + ": " + Base::Message(std::current_exception());
        Base::Log::Exception(Spec.Tag, std::current_exception());
    }
    *error = std::move(thrown);
}

}
