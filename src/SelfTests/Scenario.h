#pragma once

#include "Base/Json.h"
#include "Base/Text.h"
#include "Base/Vector.h"
#include "Engine/Core/Component.h"
#include "Engine/Core/Node.h"
#include "Engine/Core/Routine.h"
#include "SelfTests/Restores.h"
#include "SelfTests/ScenarioSpec.h"

#include <deque>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Zelk::Base {
class Refusal;
}
namespace Zelk::Engine {
class RenderTexture;
}
namespace Zelk::Engine::Ui {
class Box;
}
namespace Zelk::Game {
class ZelkAvatar;
class ZelkGameClient;
class ZelkNpc;
class ZelkScriptedInput;
}
namespace Zelk::Net {
class NetEvent;
struct CharSlot;
}

namespace Zelk::UI::ZelkUiNotify {
struct Entry;
}

namespace Zelk::SelfTests {

/// The client plays by itself and checks what it sees. A scenario is its steps; the log-in, the report, the clean-up and the
/// exit code come from here, whatever fails on the way:
///
///     class ZelkDoorTest final : public Scenario {
///         Engine::Routine Steps() override;
///     };
///     const Scenario::Entry<ZelkDoorTest> doorTest({.Switch = "-zelkDoorTest", .Tag = "[ZELK-DOOR]", .Report = "door.json"});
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
    static bool WantsFastClock(const std::vector<std::string>& arguments);    // not with -zelkRealTime
    static bool IsLeftAlone(const std::vector<std::string>& arguments);       // they start one that wants no company
    static bool NeedsNoServer(const std::vector<std::string>& arguments);     // an offline one
    static std::vector<std::string_view> Switches();                          // of all scenarios
    static void Begin();                                                      // the one that the arguments ask for, if any

    static constexpr std::string_view Accounts[] = {"zelk", "zelk2", "zelk3"};    // of a test server, all with one password
    static constexpr std::string_view WithoutSeason = "-zelkTalvorKapali";        // asks a test server to offer none

    using Vec2 = Base::Vec2;
    using Routine = Engine::Routine;
    using Condition = std::function<bool()>;
    using Npc = Engine::Ref<Game::ZelkNpc>;
    static constexpr bool Soft = false;    // of a wait: running out is no failure

    Scenario();
    ~Scenario() override;

    ScenarioSpec Spec;
    Engine::Ref<Game::ZelkGameClient> client;
    std::shared_ptr<Game::ZelkScriptedInput> input;    // the only hands in the game, from TakeHands on
    std::vector<std::string> steps, shots, fails, warns, skips;
    std::string shotFolder, reportFolder;
    int32_t enterRooms = 0, setPos = 0;    // how often the server has put the character into a scene, or to a place
    Restores undo;                         // what the scenario turns is put back at its end
    int width = 0, height = 0;             // of its pictures
    std::string sizeTag;                   // "1920x1080", in the names of its files
    int failCode = 1;                      // what the program ends with when something has failed

    // ---- What it says: Scenario.cpp. Checks only count: the scenario goes on.
    void Step(const std::string& text);
    void Fail(const std::string& text);
    void Warn(const std::string& text);
    void Skip(const std::string& what, const std::string& why);    // a point that can't be checked here
    void Check(bool ok, const std::string& text);
    /// A step that the next wait or check judges. Why it was refused stands among the steps, with its place in the source.
    void Try(const Base::Refusal& step, const char* file = __builtin_FILE(), int line = __builtin_LINE());
    void Row(const std::vector<std::string>& cells);         // of its table; the first one is the heading
    void AddJson(std::string_view key, Base::Json value);    // to the result file
    /// There too, behind the steps. Among lines, "--- ağ ---" is a heading as it stands, "hatalar" becomes "---- hatalar".
    void AddLines(std::string_view key, const std::deque<std::string>& lines);
    static Base::Json F(float value, int decimals = 3);
    static Base::Json Point(Vec2 p);
    static Base::Json UtcTime();
    static Base::Json Texts(const auto& lines) { return Base::Json::MakeArray({lines.begin(), lines.end()}); }
    static std::string List(const auto& values, std::string_view separator, std::string_view each = "{0}")
    {
        std::vector<std::string> texts;
        for (const auto& value : values)
            texts.push_back(Base::Format(each, value));
        return Base::Join(texts, separator);
    }
    static std::vector<float> Since(const std::deque<float>& values, size_t count);    // those behind the first so many

    static std::string Short(std::string_view text, size_t most = 80);    // in one line

    // The command line.
    static bool IsOn(std::string_view name, bool usual = false);    // unless "0" follows it
    static int32_t IntArg(std::string_view name, int32_t usual);    // that too for what is no number
    static Vec2 PointArg(std::string_view name, Vec2 usual);        // "601.5,605.5"
    static float FloatArg(std::string_view name, float usual);

    static Routine Frames(int32_t count);
    static Routine Await(Condition condition, double timeout);    // without a word, whatever comes of it
    /// Ends on the condition, on a broken connection or when the time is over; never throws for the last two.
    Routine WaitFor(Condition condition, double timeout, std::string what, bool fail = true);

    // ---- Pictures: Scenario.Pictures.cpp
    static Routine DrawnFrame();    // to the end of a frame that is drawn, whatever the clock, with all its textures
    /// Of the game camera and the windows, as a PNG; a mere name gets prefix and size. The pointer is the system's: only a place
    /// for it brings it in.
    Routine Shot(std::string file, std::optional<Vec2> pointer = {});
    Routine ShotWithNotices(std::string file);
    Routine Look(std::string file, bool main = true);    // on very wide screens only the main pictures are worth their time
    void AddShot(const std::string& path);               // to the list, once
    std::string ShotPath(const std::string& file) const;
    bool keepFloating = false;    // notices; pictures that have numbers or count glyphs are else taken without
    int32_t missingGlyphs = 0;    // in all pictures

    // ---- Without a server: Scenario.Offline.cpp
    Routine EnterOffline(OfflineWorld world);    // done at the start, unless it LogsInItself
    void Inject(const Net::NetEvent& event) const;
    void Feed(uint16_t cmd, uint16_t para1, uint16_t para2, uint16_t para3, std::string data = {}) const;    // a game message

    // ---- Parts that are scenarios themselves: Scenario.Hosted.cpp
    /// Plays the steps of another one here: what it checks, says and shows counts for this one. It may throw or hang.
    template <typename T>
    Routine Play(std::string label = {}, double mostSeconds = 300)
    {
        return PlayHosted([](Engine::Node& node) -> Scenario& { return *node.Add<T>(); }, {}, std::move(label), mostSeconds);
    }
    Routine PlayAsked();    // the first of its hosted ones that the command line names, if any
    Routine PlayParts();    // all of its hosted ones that have no switch, in their order

    /// Plays a part that may throw or lose the connection; either is a failure.
    Routine Guard(Routine part, std::string name);
    /// The same without a word: `partEnd` says how it went.
    Routine Guarded(Routine part, double mostSeconds = 0);    // 0: as long as it likes
    struct PartEnd {
        bool Lost = false, Late = false;
        std::string Error;    // "MissingObject: …"; empty: none
    } partEnd;

    // ---- Coming and going: Scenario.Accounts.cpp
    struct Seat {
        std::string User;
        int32_t Slot = 0;
        static Seat Parse(std::string_view text);    // "user:slot"; throws ArgumentError
    };
    Routine Login(std::string user, std::string why = {});    // to the character screen, with more tries
    Routine Enter(Seat seat);                                 // and into the world
    Routine LeaveToMenu(double timeout = 15, bool fail = true);
    void Disconnect();
    bool AtMenu() const;
    bool InWorld() const;
    static const Net::CharSlot* FindSlot(const std::vector<Net::CharSlot>& characters, int32_t slot);    // null: empty

    // Other players: Players/OtherPlayer.h. This waits for one of them, whatever the own connection does.
    Routine PeerWait(Condition condition, double timeout, std::string what, bool fail = true);
    Engine::Ref<Game::ZelkAvatar> FindOther(std::string_view name) const;    // as the own player sees him; unset: he doesn't

    // ---- In the world: Scenario.World.cpp
    void Chat(const std::string& text);    // also the way to command the server
    Routine Goto(int32_t scene, double pause = 1);
    Routine Jump(int32_t scene, double timeout, std::string what, bool fail = true);    // also within the scene
    Routine Tp(Vec2 place, double pause = 0.8);
    Routine EnsureLevel(int32_t need);
    Routine EnsureItem(int32_t id);                              // in the bag
    void Frame(float distance, float pitch, float yawOffset);    // the camera, against the character's facing

    static Vec2 Heading(float degrees);    // of length 1; 0 is towards +z, 90 towards +x
    static float Degrees(Vec2 direction);
    Vec2 Here() const;
    float Facing() const;    // radians
    float DistanceTo(const Npc& npc) const;
    std::vector<Npc> Npcs() const;        // in the order in which they came
    std::vector<Npc> Monsters() const;    // the living ones
    Npc NearestMonster() const;           // unset when there is none
    static std::vector<Npc> NearestFirst(std::vector<Npc> npcs, Vec2 from);
    Vec2 PlaceBeside(const Npc& npc, float distance) const;        // on the character's side, or the next one that is walkable
    void TakeHands();                                              // done at the start, unless it UsesScreen
    Base::Vec3 ChestPoint(const Engine::Component& unit) const;    // its chest in the picture, and how far ahead
    bool OnScreen(const Base::Vec3& point) const;                  // well inside the picture, and not behind a window
    static Vec2 ScreenCentre(const Engine::Ui::Box& rect);
    std::optional<Vec2> TapPoint(const Npc& npc) const;       // none: a tap would not reach it
    Vec2 CenterOf(const Engine::Component& control) const;    // in the picture
    bool WalkTo(Vec2 place);
    void TapToAttack(const Npc& monster);    // where a tap would not reach it: a warning, and the attack without one

    void Start() override;
    void Update() override;
    void Destroyed() override;

protected:
    virtual Routine Steps() = 0;
    virtual void OnNet(const Net::NetEvent&) {}
    virtual void Conclude() {}    // before the result is written, however the steps have ended

private:
    using Maker = Scenario& (*)(Engine::Node&);
    static void Add(const ScenarioSpec& spec, Maker maker);

    Routine PlayAll();
    void Prepare();
    bool IsOffline() const;
    Routine PlayHosted(Maker make, std::string_view ownSwitch, std::string label, double mostSeconds);
    void CountGlyphs(const std::string& shot);
    std::string ReportFile() const;
    bool WriteTable();
    bool WritesLines() const { return Spec.Form == ReportForm::Lines; }
    void Count(const Net::NetEvent& event);
    void OnTold(const UI::ZelkUiNotify::Entry& entry);
    Routine LogIn();
    Routine PlayPart(Routine part, std::shared_ptr<std::optional<std::string>> error);    // which is set at its end; empty: none
    void TimedOut(double timeout, const std::string& what, bool fail);
    void Finish();
    bool WrapUp();    // false: that has been done
    void Quit();
    bool WriteResult();    // false: it could not
    std::string Verdict() const;
    std::string LastLine() const;
    Base::Json Report() const;
    std::string ReportLines() const;

    Base::Json _members = Base::Json::MakeObject(), _lines = Base::Json::MakeObject();
    std::vector<std::string> _rows;
    int32_t _numbered = 0;    // pictures with a number in their name
    std::shared_ptr<Engine::RenderTexture> _target;
    Engine::Ref<Scenario> _host;
    bool _isHosted = false;
    std::string _label;    // of a hosted one, in front of what it checks
    double _end = 0;
    bool _connected = false;    // since a log-in, and as far as the scenario wants it
    bool _finished = false, _isWritten = false;
};

}
