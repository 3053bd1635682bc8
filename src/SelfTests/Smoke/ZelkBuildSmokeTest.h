#pragma once

#include "App/FastClock.h"
#include "SelfTests/Scenario.h"

namespace Zelk::UI {
class IZelkLoginScreens;
class ZelkDialogWindow;
class ZelkGameUi;
}

namespace Zelk::SelfTests {

class LogWatch;
class ZelkFpsOlcum;

/// What a finished build must get right, from the login form to the way out: walking, talking, every main window, a fight and the
/// auto-hunt, all without one error in the log.
class ZelkBuildSmokeTest final : public Scenario {
public:
    ZelkBuildSmokeTest();
    ~ZelkBuildSmokeTest() override;

    void Wake() override;
    void Start() override;

private:
    using Box = Engine::Ui::Box;
    static constexpr int32_t UsualTown = 1, UsualField = 31;    // scenes

    // ---- The way in and out: ZelkBuildSmokeTest.cpp
    Routine Steps() override;
    void Conclude() override;
    Routine OpenForm();
    Routine ReachCharacters();
    Routine EnterWorld();
    Routine CheckWorld();
    Routine WatchTargetFrame();
    Routine Leave();
    Routine QuitGame();
    UI::ZelkGameUi& Ui() const;
    UI::IZelkLoginScreens& Screens() const;
    UI::ZelkDialogWindow& Dialog() const;
    std::string Phase() const;
    static int32_t Town() { return IntArg("-zelkBuildTown", UsualTown); }

    // ---- Frame rates, unless they are switched off: ZelkBuildSmokeTest.Fps.cpp
    void BeginSection(const std::string& name);
    void EndSection();
    Routine Measure(std::string name, float seconds);
    Routine MeasureIdle(std::string name) { return Measure(std::move(name), FloatArg("-zelkFpsBosta", 10)); }
    Routine MeasureTown();
    std::pair<int32_t, std::string> Where() const;

    // ---- The form, by hand: ZelkBuildSmokeTest.Login.cpp
    Routine RealLogin(std::string account, bool* connects);
    Routine TypeIntoForm(std::string account);
    void UiClick(const Box& rect);
    void DiagRaycast(const Box& rect, const std::string& what);

    // ---- A walk out of an idle pose, and a flight: ZelkBuildSmokeTest.G1.cpp
    static bool GoesOnAfterG1() { return !IsOn("-zelkG1Only", true); }
    Routine G1Round();
    Routine WalkOutOfPoses();
    Routine Fly();

    // ---- Walking and fighting: ZelkBuildSmokeTest.Stages.cpp
    Routine Stages();
    Routine Walk();
    bool WalkSomewhere(float distance, float firstDegrees);
    Routine Travel(int32_t scene);
    Routine FindMonster();
    Routine GoNear(Npc monster);
    Routine Place(std::string command);    // a ".tp"
    Routine Fight(Npc monster);
    Routine AutoHunt();
    Routine Linger();

    // ---- Talks: ZelkBuildSmokeTest.Talk.cpp
    Routine TalkToNpc();
    Routine OpenTalk(Npc npc);
    Routine UseTalk(std::string name, int32_t number);
    Routine TryLongTexts();
    void CheckDialogLayout(const std::string& who);
    bool CheckW5Dialog(const std::string& who);    // false: there is only the legacy one
    Routine CloseW5Dialog(std::string who, bool esc);

    // ---- Windows: ZelkBuildSmokeTest.Windows.cpp
    struct WindowRow;
    Routine WindowRound();
    Routine TryWindow(WindowRow row, int32_t* ok);
    Routine TryPowerMap();
    Routine TryRadarBattle();

    // ---- The system menu: ZelkBuildSmokeTest.Escape.cpp
    struct EscPress {
        bool Took = false, Fell = false;    // a layer took it; the system menu had a use for it
    };
    Routine EscMenuRound(bool* passed);
    Routine EscUntilMenu(int32_t* presses);
    EscPress PressEsc();

    // ---- What builds get wrong easily: ZelkBuildSmokeTest.Checks.cpp
    void CheckDebugText();
    Routine CheckViewModes();
    std::optional<float> FindOpenYaw();
    void CheckViewMode(int32_t mode, float yaw, bool isOpen);
    Routine CheckCjkFont();
    Routine CheckShops();
    Routine SeeShop(std::string wait, double timeout, std::string opened, std::string picture, std::optional<int32_t> group);
    void CheckProduction();
    Routine CheckPlayerMenu();

    std::unique_ptr<LogWatch> _log;
    Engine::Ref<ZelkFpsOlcum> _fps;
    std::optional<App::FastClock::RealPace> _pace;    // while a section is measured
    bool _stranded = false;                           // a stage found no way on
};

}
