#pragma once

#include "Base/Json.h"
#include "Engine/Core/Component.h"
#include "Engine/Core/Node.h"
#include "Engine/Core/Routine.h"

#include <string>
#include <string_view>
#include <vector>

namespace Zelk::Engine {
class RenderTexture;
}
namespace Zelk::Game {
class ZelkGameClient;
class ZelkScriptedInput;
}

namespace Zelk::SelfTests {

/// How a scenario is started and reported.
struct ScenarioSpec {
    std::string_view Switch;    // "-zelkK1Test"; nothing happens without it
    std::string_view Tag;       // of its log lines
    std::string_view Report;    // its result file

    // Where scenarios differ.
    double LogInSeconds = 240;
    double MostSeconds = 1200;         // the whole run; then it has failed
    bool TimeoutNamesPhase = false;    // "(durum CharSelect)" behind the line of a wait that ran out
    bool HasWarnings = true;           // in the result file
    bool NeedsRealTime = false;        // it measures, listens or downloads: no fast clock for it
};

/// The client plays by itself and checks what it sees. A scenario is its steps; the log-in, the report, the clean-up and the
/// exit code come from here, whatever fails on the way:
///
///     class ZelkDoorTest final : public Scenario {
///         Engine::Routine Steps() override;
///     };
///     const Scenario::Entry<ZelkDoorTest> entry({.Switch = "-zelkDoorTest", .Tag = "[ZELK-DOOR]", .Report = "door.json"});
class Scenario : public Engine::Component {
public:
    template <typename T>
    struct Entry {
        explicit Entry(const ScenarioSpec& spec)
        {
            Add(spec, [](Engine::Node& node) -> Scenario& { return *node.Add<T>(); });
        }
    };
    static bool IsAsked(const std::vector<std::string>& arguments);           // whether they start a scenario
    static bool WantsFastClock(const std::vector<std::string>& arguments);    // and none that needs real time; -zelkRealTime: no
    static std::vector<std::string_view> Switches();                          // of all scenarios
    static void Begin();                                                      // the one that the arguments ask for, if any

    static constexpr std::string_view Accounts[] = {"zelk", "zelk2", "zelk3"};    // of a test server, all with one password

    ScenarioSpec Spec;
    Engine::Ref<Game::ZelkGameClient> client;
    std::shared_ptr<Game::ZelkScriptedInput> input;    // the only hands in the game
    std::vector<std::string> steps, shots, fails, warns;

    // Checks only count: the scenario goes on.
    void Step(const std::string& text);
    void Fail(const std::string& text);
    void Warn(const std::string& text);
    void Check(bool ok, const std::string& text);
    void AddJson(std::string_view key, Base::Json value);    // to the result file
    static Base::Json F(float value);                        // with three decimals

    /// Ends on the condition, on a broken connection or when the time is over; never throws for the last two.
    Engine::Routine WaitFor(std::function<bool()> condition, double timeout, std::string what, bool fail = true);
    Engine::Routine Shot(std::string file);    // of the game camera, as a PNG
    bool InWorld() const;
    void Chat(const std::string& text);    // also the way to command the server

    void Start() override;
    void Update() override;
    void Destroyed() override;

protected:
    virtual Engine::Routine Steps() = 0;

private:
    using Maker = Scenario& (*)(Engine::Node&);
    static void Add(const ScenarioSpec& spec, Maker maker);

    Engine::Routine Play();
    void Prepare();
    Engine::Routine LogIn();
    void Finish();
    Base::Json Report() const;

    Base::Json _members = Base::Json::MakeObject();
    std::shared_ptr<Engine::RenderTexture> _target;
    std::string _shotFolder, _reportFolder;
    double _end = 0;
    bool _finished = false;
};

}
