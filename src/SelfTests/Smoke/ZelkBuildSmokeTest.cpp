/*
 * Takes the client from the login screen through character selection into the world, hands over to
 * Stages, and closes the run with the report. Steps sets the order: OpenForm checks what the run
 * depends on, ReachCharacters logs in, EnterWorld picks a slot and CheckWorld looks at the first
 * scene. Failures gather in fails, and a failure before the world is reached ends the run with a
 * picture. A LogWatch runs alongside from Wake to Conclude, so errors in the log count against the
 * result too.
 */
#include "SelfTests/Smoke/ZelkBuildSmokeTest.h"

#include "Base/Clock.h"
#include "Base/EnumName.h"
#include "Base/Files.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Screen.h"
#include "Features/Combat/ZelkCombat.h"
#include "Game/Client/ZelkClientPaths.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"
#include "Net/ZelkNetConfig.h"
#include "SelfTests/Gameplay/ZelkFpsOlcum.h"
#include "SelfTests/LogWatch.h"
#include "SelfTests/Smoke/ZelkKeySmoke.h"
#include "SelfTests/ZelkW5PkOnayTest.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Login/IZelkLoginScreens.h"
#include "UI/Quests/ZelkDialogWindow.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::RealSeconds;
using Engine::Routine;
using LoginScreen = UI::IZelkLoginScreens::Screen;
namespace Application = Engine::Application;

namespace {

constexpr const char* Tag = "[ZELK-BUILD-TEST]";

// Ties the class to its command line switch, its report file and the result lines, in which {0} is
// the number of fails and {1} that of warnings.
const Scenario::Entry<ZelkBuildSmokeTest> buildSmokeTest({.Switch = "-zelkBuildTest",
                                                          .Tag = Tag,
                                                          .Report = "build_test.txt",
                                                          .Form = ReportForm::Lines,
                                                          .Passed = "SONUÇ GEÇTİ ({0} hata, {1} uyarı)",
                                                          .Failed = "SONUÇ KALDI ({0} hata, {1} uyarı)",
                                                          .LogsInItself = true,
                                                          .TimeoutNamesPhase = true,
                                                          .TimeoutNamesDetail = true,
                                                          .WantsCompany = true,
                                                          .UsesScreen = true});

bool WantsRealInput() { return Scenario::IsOn("-zelkBuildRealInput"); }

}

// Defined here, where the header of LogWatch is included, because destroying _log needs the
// complete type.
ZelkBuildSmokeTest::ZelkBuildSmokeTest() = default;
ZelkBuildSmokeTest::~ZelkBuildSmokeTest() = default;

void ZelkBuildSmokeTest::Wake() { _log = std::make_unique<LogWatch>(Tag); }

/// What the command line asks for takes its time beside the usual.
void ZelkBuildSmokeTest::Start()
{
    // Lengthens the time limit before the base class starts: a linger of 60 and a hunt of 120 add
    // 180 s. A switch left out adds 0, so the default hunt of 40 s has to fit into the usual
    // limit, and a negative value cannot shorten it.
    for (const char* const stay : {"-zelkBuildLinger", "-zelkBuildAutoHunt", "-zelkFpsBosta", "-zelkFpsSehirSn"})
        Spec.MostSeconds += double(std::max(0.0f, FloatArg(stay, 0)));
    Scenario::Start();
}

// Dereferences without a test. OpenForm looks at client->ui and Login first and ends the run if
// either is missing.
UI::ZelkGameUi& ZelkBuildSmokeTest::Ui() const { return *client->ui; }
UI::IZelkLoginScreens& ZelkBuildSmokeTest::Screens() const { return *Ui().Login; }
UI::ZelkDialogWindow& ZelkBuildSmokeTest::Dialog() const { return *Ui().Dialog; }
std::string ZelkBuildSmokeTest::Phase() const { return Base::EnumName(client->Phase); }

Routine ZelkBuildSmokeTest::Steps()
{
    client->autoEnterSlot = -1;    // the screens are to do it
    co_await OpenForm();
    if (_stranded)
        co_return;
    co_await ReachCharacters();
    // EnterWorld reads the first character, so it has to wait for a login without fails.
    if (fails.empty())
        co_await EnterWorld();
    if (!fails.empty() || _stranded)
        co_return co_await Shot("build_hata.png");
    co_await CheckWorld();

    if (IsOn("-zelkG1")) {
        co_await G1Round();
        if (!GoesOnAfterG1())
            co_return co_await Leave();
    }
    co_await MeasureIdle(client->SceneId == UsualField ? "ada_bosta" : Format("giris_s{0}_bosta", client->SceneId));
    // Real input brings the key round with it unless -zelkBuildKeys says otherwise.
    if (IsOn("-zelkBuildKeys", WantsRealInput())) {
        co_await ZelkKeySmoke::Run(this, client);
        // Goes past Leave on purpose: no NPC has been visited yet, and QuitGame does not ask for
        // one.
        if (IsOn("-zelkBuildOnlyKeys"))
            co_return co_await QuitGame();
    }
    co_await Stages();
}

Routine ZelkBuildSmokeTest::OpenForm()
{
    co_await Frames(2);
    // May be empty, which means that no frame rates are measured; the places that use _fps test it
    // first.
    _fps = ZelkFpsOlcum::Ensure(&MyNode());
    Step(Format("yapı testi: Nuvar {0}, editör={1}, toplu={2}, pencere {3}x{4}, istemci verisi {5} ({6})", Application::BuildId(),
                Application::IsEditor(), Application::IsBatch(), Engine::Screen::Width(), Engine::Screen::Height(),
                client->clientRoot, Game::ZelkClientPaths::Source));
    if (!client->ui || !Ui().Login)
        Fail("istemci ya da giriş arayüzü kurulmadı");
    else if (client->config->passwordMd5.empty())
        Fail("şifre özeti yok (-zelkMd5 ya da ZELK_MD5)");
    // Nothing after this works without the interface and the password digest, so the run stops
    // before it touches the login screen.
    if (_stranded = !fails.empty(); _stranded)
        co_return;

    Check(Base::Files::Exists(std::filesystem::path(client->clientRoot) / "profile/Scene.idx"),
          "istemci verisi okunabilir: " + client->clientRoot);
    co_await RealSeconds(1);
    Check(Screens().Current() == LoginScreen::Login, Format("açılışta giriş ekranı ({0})", Base::EnumName(Screens().Current())));
    co_await Shot("build_giris.png");
}

Routine ZelkBuildSmokeTest::ReachCharacters()
{
    const std::string account = client->config->user;
    Step(Format("giriş: {0} → {1}:{2}", account, client->config->lsHost, client->config->lsPort));
    // Stays false unless RealLogin reports a connection, so a failed login by real input falls
    // back on TestLogin and the rest of the run can still be tested.
    bool connects = false;
    if (WantsRealInput())
        co_await RealLogin(account, &connects);
    if (!connects) {
        Step("giriş kod yoluyla (TestLogin; gerçek girdi -zelkBuildRealInput 1)");
        Screens().TestLogin(account);
    }
    co_await WaitFor([this] { return AtMenu() && !client->Characters.empty(); }, 90, "karakter listesi");
    // The list from the server comes before its figures do: with 3 characters the screen is ready
    // once it shows 3 units.
    co_await WaitFor(
        [this] {
            return Screens().Current() == LoginScreen::Select && size_t(Screens().UnitCount()) == client->Characters.size();
        },
        10, "seçim ekranı");
}

Routine ZelkBuildSmokeTest::EnterWorld()
{
    std::vector<std::string> characters;
    for (const Net::CharSlot& each : client->Characters)
        characters.push_back(
            Format("yuva {0} '{1}' meslek {2}", each.Slot, each.Info.CharacterName, int32_t(each.Info.Profession)));
    Step("karakterler: " + Base::Join(characters, ", "));

    // at(0) is evaluated even when -zelkSlot is given, so the list must not be empty;
    // ReachCharacters has waited for that.
    const int32_t slot = IntArg("-zelkSlot", client->Characters.at(0).Slot);
    if (slot != Screens().SelectedSlot())
        Screens().Select(slot);
    // A missing preview is only mentioned in the line below, as the check itself asks for the slot
    // alone.
    co_await Await([this] { return Screens().PreviewShown(); }, 8);
    Check(Screens().SelectedSlot() == slot,
          Format("seçili yuva {0}; 3B önizleme {1}", Screens().SelectedSlot(), Screens().PreviewShown() ? "var" : "YOK"));
    co_await RealSeconds(0.5);
    co_await Shot("build_karakter_secimi.png");

    Screens().TestBegin();
    co_await WaitFor([this] { return InWorld(); }, 120, "oyuna giriş");
}

Routine ZelkBuildSmokeTest::CheckWorld()
{
    // Soft, because a scene may have no NPCs in view; Stages can still look for them in the town.
    co_await WaitFor([this] { return !client->Npcs.Empty(); }, 15, "NPC'ler", Soft);
    co_await RealSeconds(3);
    co_await ZelkW5PkOnayTest::Kapat(3, [this](const std::string& line) { Step(line); });

    Check(Screens().Current() == LoginScreen::None && UI::ZelkMainHud::Active, "oyunda: giriş arayüzü gizli, HUD etkin");
    if (Ui().MainHud && Ui().MainHud->Target)
        co_await WatchTargetFrame();
    Step(Format("oyunda: '{0}' CRID {1} sahne {2} → {3}, konum ({4:F1}, {5:F1}); NPC {6} (model {7}, kapsül {8}); TxtRes {9}",
                client->Self->displayName, client->Self->crid, client->SceneId, client->MapName, Here().X, Here().Y,
                client->Npcs.Count(), client->NpcModels, client->NpcCapsules, Game::ZelkTexts::Count()));
    co_await Shot("build_oyun_ici.png");
}

/// It flickers when two owners disagree about it.
Routine ZelkBuildSmokeTest::WatchTargetFrame()
{
    const auto isShown = [this] { return Ui().MainHud->Target->MyNode().Active(); };
    bool shown = isShown();
    int32_t changes = 0;
    // Compares once a frame for 3 s. exchange stores the new state and returns the old one, so a
    // change is counted once: shown, hidden, shown makes 2. A frame that stays hidden throughout
    // passes as well.
    for (const Base::Clock::Stopwatch watch; watch.Elapsed() < 3; co_await Engine::NextFrame())
        changes += std::exchange(shown, isShown()) != isShown();
    const Npc target = client->combat->Target();
    Check(changes == 0, Format("hedef çerçevesi 3 sn boyunca sabit ({0}, kare kare {1} değişim, hedef '{2}')",
                               shown ? "görünür" : "gizli", changes, target ? target->displayName : ""));
}

// ---- the end

Routine ZelkBuildSmokeTest::Leave()
{
    const bool visitedNpcs = input != nullptr;    // else the run has ended before its stages
    // Pages counts over the whole run, so one page in either the first scene or the town is
    // enough.
    if (visitedNpcs && Dialog().Pages == 0)
        Fail("hiçbir NPC ile konuşulamadı");
    co_await QuitGame();
}

Routine ZelkBuildSmokeTest::QuitGame()
{
    // Only a client in the world has a character to take out; the connection is closed in either
    // case.
    if (client->Phase == Net::NetPhase::InWorld) {
        client->LeaveGame();
        co_await WaitFor([this] { return AtMenu(); }, 20, "karakter seçimine dönüş", Soft);
        Step("oyundan çıkış: durum " + Phase());
    }
    Disconnect();
    co_await RealSeconds(0.5);
}

void ZelkBuildSmokeTest::Conclude()
{
    // The totals are copied before the watch is dropped, so what is logged from here on no longer
    // counts.
    const LogWatch::Seen seen = _log->SoFar();
    _log.reset();
    Check(seen.Errors + seen.Exceptions == 0, Format("günlük: {0} hata, {1} istisna", seen.Errors, seen.Exceptions));
    // Closes a section that a broken-off step left open, as Walk does when the avatar drops out
    // midway. It has to come before the measurements are written.
    EndSection();
    if (_fps) {
        const std::vector<std::string> lines = _fps->Write(reportFolder);
        AddLines("FPS (docs/OLCUM-ROTASI.md)", {lines.begin(), lines.end()});
    }
    if (!seen.Lines.empty())
        AddLines("günlükteki hatalar", seen.Lines);
}

}
