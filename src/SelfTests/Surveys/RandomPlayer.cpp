/*
 * Drives the client with random input until the time is up or the log holds too many problems.
 * Steps seeds the dice, lets a neighbour log in if asked, then repeats PlayOnce, which picks
 * between interface, keys, world and commands, or turns to ComeBack when the player has been out
 * of the world too long. His actions leave a line through Note before they happen, and Judge, run
 * after each step, attaches those lines to new errors in the log. The choices made here draw from
 * the one _dice, so the order of draws is part of what a seed repeats.
 */
#include "SelfTests/Surveys/RandomPlayer.h"

#include "Base/Clock.h"
#include "Base/EnumName.h"
#include "Base/Text.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Machine.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/Screen.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Graphic.h"
#include "Engine/Ui/Selectable.h"
#include "Features/Items/ZelkItemDb.h"
#include "Features/Social/ZelkFriends.h"
#include "Features/Social/ZelkGuild.h"
#include "Features/Social/ZelkTeam.h"
#include "Features/Trade/ZelkTrade.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Map/ZelkSceneMaps.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"
#include "SelfTests/Eyes.h"
#include "SelfTests/Players/OtherPlayer.h"
#include "UI/Settings/ZelkW5SystemMenuUi.h"

#include <array>
#include <cmath>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Key;
using Engine::Routine;
using Engine::Seconds;
using Net::NetPhase;
namespace Application = Engine::Application;

namespace {

constexpr double Hour = 3600, LongestRun = 48 * Hour;
constexpr double MostSecondsAway = 45;    // from the world, before he is brought back
constexpr size_t Remembered = 25;
// Compared between steps with the errors and exceptions in the log; reaching it ends the run
// early.
constexpr int32_t MostProblems = 50;

const Scenario::Entry<RandomPlayer> randomPlayer({.Switch = "-zelkRastgeleTest",
                                                  .Tag = RandomPlayer::Tag,
                                                  .Report = "rastgele.json",
                                                  .MostSeconds = LongestRun,
                                                  .UsesScreen = true});

// Among them a negative number, one too large for 32 bits, markup, placeholders, a lone quote,
// Turkish letters, and the invisible U+202E and U+200B, which turn the writing direction and take
// no width.
constexpr auto Words = std::to_array<std::string_view>({"a", "12", "-1", "99999999999", "Alp", "selam", "Ağrı Dağı'nın eteğinde",
                                                        "<color=#ff0000>kızıl</color>", "<size=99>", "{7}", "%x%n",
                                                        "/zelk2 selam", "#", "\"", "ışİŞ ğüÖÇ", "ÿ\u202e\u200b",
                                                        "uzun uzun uzun uzun uzun uzun uzun uzun uzun uzun uzun uzun"});

// `values` must not be empty, and the index stays in bounds because Range leaves out its upper
// end. The result refers into the container, which has to outlive it.
template <typename Values>
auto& OneOf(Base::Random& dice, Values& values)
{
    return values[size_t(dice.Range(0, int32_t(std::size(values))))];
}

/// What nobody should ever read: nothing, or a place that was to be filled.
bool IsUnfinished(std::string_view text)
{
    // "{0} altın" is caught, and so is a text of blanks alone; a "{2}" by itself is not looked
    // for.
    const auto has = [&](std::string_view part) { return text.find(part) != text.npos; };
    return Base::Trim(text).empty() || has("%d") || has("%s") || has("{0}") || has("{1}");
}

// Climbs to the root by recursion, so the outermost name comes first.
std::string PathOf(const Engine::Node& node)
{
    const Engine::Ref<Engine::Node> above = node.Parent();
    return above ? PathOf(*above) + "/" + node.Name : node.Name;
}

/// "Arayuz/W5Pencereler/Olcek/W5Canta/Kapat" belongs to "W5Canta".
std::string WindowOf(std::string_view path)
{
    // Counted from 0, so the fourth name. A shorter path falls back to its last one: "Arayuz/Ana"
    // gives "Ana".
    constexpr size_t window = 3;
    const std::vector<std::string_view> names = Base::Split(path, '/');
    return std::string(names[std::min(window, names.size() - 1)]);
}

}

/// He may press "Exit", but not end the test. Most ask whether they may close the program (see Steps), the launcher's notice doesn't.
void RandomPlayer::Update()
{
    Scenario::Update();
    if (!Application::Quitting())
        return;
    Application::Reset();
    // The flag is static, so a value set for this exit would otherwise outlast it.
    UI::ZelkW5SystemMenuUi::BypassQuitConfirm = false;
    Note("çıkış istedi");
}

Routine RandomPlayer::Steps()
{
    const int32_t seed = IntArg("-zelkTohum", 1), minutes = IntArg("-zelkDakika", 10);
    // Has to come before the first draw. Adding or removing a single draw later on changes the
    // rest of the run for the same seed.
    _dice = Base::Random(uint64_t(seed));
    Step(Format("tohum {0}, {1} dakika", seed, minutes));
    UI::ZelkUiNotify::Posted.Subscribe<&RandomPlayer::OnTold>(this);
    // Returning false refuses the exit. The guard is kept in a member because it has to last
    // beyond this statement.
    _quitGuard = Application::GuardQuit([this] {
        Note("çıkış istedi");
        return false;
    });
    if (Application::HasArgument("-zelkKaba")) {
        const Seat seat = Seat::Parse(Application::Argument("-zelkKaba"));
        _neighbour = std::make_unique<OtherPlayer>(*this, seat);
        co_await _neighbour->LogIn("Kaba");
        co_await _neighbour->Goto(client->SceneId);
    }

    const double begin = Base::Clock::Seconds(), end = begin + minutes * 60.0;
    // The first look, after an hour, only sets the baseline, and the second is due after two. A
    // run of 120 minutes or less therefore never compares memory.
    double nextLook = begin + Hour;
    // Both limits are tested between steps, so a step that has begun may carry the run past its
    // end.
    for (bool isFirst = true; Base::Clock::Seconds() < end && _problems < MostProblems;) {
        co_await Guarded(PlayOnce(), 300);
        if (partEnd.Lost)    // from here on he may press what he likes at the log-in
            Disconnect();
        co_await Engine::NextFrame();
        // A control can vanish between being chosen and being used, so that error is passed over;
        // others count as failures.
        if (!partEnd.Error.empty() && !partEnd.Error.starts_with("MissingObject"))    // what he reached for is gone
            Fail(partEnd.Error);
        Judge();
        if (Base::Clock::Seconds() > nextLook) {
            // Advances by a fixed hour and not from the present moment, so a late look doesn't
            // delay those after it.
            nextLook += Hour;
            JudgeMemory(std::exchange(isFirst, false));
        }
    }
    for (const auto& [window, controls] : _used)
        Step(Format("{0}: {1} düğme", window, controls.size()));
    Check(_problems == 0, Format("{0} dakikada sorun yok", minutes));
    _neighbour.reset();
}

Routine RandomPlayer::PlayOnce()
{
    const double now = Base::Clock::Seconds();
    // Refreshed on each step in the world, so the difference below is the time since he was last
    // seen there.
    if (InWorld())
        _awaySince = now;
    if (now - _awaySince > MostSecondsAway) {
        co_await ComeBack();
        co_return;
    }
    Disturb();
    // Out of 100 steps about 55 go to the interface, 20 to keys, 17 to the world and 8 to
    // commands. Those last 8 do nothing but pause while he is out of the world.
    const int32_t way = _dice.Range(0, 100);
    if (way < 55)
        co_await UseInterface();
    else if (way < 75)
        co_await UseKeys();
    else if (way < 92)
        co_await UseWorld();
    else if (InWorld())
        co_await Command();
    // One pause in four may last up to 5 seconds, the others up to 0.4.
    co_await Seconds(_dice.Range(0, 4) == 0 ? _dice.Range(0.0f, 5.0f) : _dice.Range(0.0f, 0.4f));
}

Routine RandomPlayer::ComeBack()
{
    Note(Format("geri dönüyor ({0})", Base::EnumName(client->Phase)));
    // From the menu he can enter directly; from anywhere else the connection is dropped first and
    // he logs in afresh as the configured user.
    if (!AtMenu()) {
        Disconnect();
        co_await Seconds(1);
        co_await Login(client->config->user);
    }
    if (client->Characters.empty()) {
        client->CreateCharacter(Format("Gezgin{0}", _dice.Range(0, 10000)), 0, 1);
        co_await Await([this] { return !client->Characters.empty(); }, 20);
    }
    // Asked again because the wait above may have run out without a character.
    if (!client->Characters.empty())
        client->EnterGame(client->Characters.front().Slot);
    co_await Await([this] { return InWorld(); }, 60);
    if (!InWorld())
        Fail(Format("dünyaya dönemedi: {0} {1}", Base::EnumName(client->Phase), client->PhaseDetail));
    // Set even after a failure, so the next attempt comes only after another MostSecondsAway.
    _awaySince = Base::Clock::Seconds();
}

// ---- what he does

template <typename T>
RandomPlayer::Control RandomPlayer::AnyOf()
{
    const std::vector<Engine::Ref<T>> all = Engine::FindAll<T>();
    // Draws up to 30 times, possibly the same one twice, instead of testing them all. It can come
    // back unset although some control was within reach.
    for (int tries = 0; tries < 30 && !all.empty(); tries++)
        if (const auto& one = OneOf(_dice, all);
            one->Active() && Engine::Ui::TakesPointer(&one->MyNode()) && Eyes::IsUncovered(*one))
            return Engine::Ui::Box::Of(one->MyNode());
    return {};
}

RandomPlayer::Control RandomPlayer::AnyControl()
{
    // Two draws in three look among the selectables, the third among all graphics.
    return _dice.Range(0, 3) ? AnyOf<Engine::Ui::Selectable>() : AnyOf<Engine::Ui::Graphic>();    // cells are only pictures
}

RandomPlayer::Vec2 RandomPlayer::AnyPlace()
{
    return {_dice.Range(0.0f, float(Engine::Screen::Width())), _dice.Range(0.0f, float(Engine::Screen::Height()))};
}

Hands::Gesture RandomPlayer::Touch(const Hands::Spot& at)
{
    // On a phone or tablet one touch in six is held for 0.8 seconds.
    if (Application::IsMobile())
        return _dice.Range(0, 6) ? Hands::Tap(at) : Hands::Hold(at, 0.8f);
    // Half of the draws, 4 to 7, are plain clicks; each of the special gestures has one chance in
    // eight.
    switch (_dice.Range(0, 8)) {
    case 0: return Hands::DoubleClick(at);
    case 1: return Hands::Click(at, Hands::RightButton);
    case 2: return Hands::Click(at).AtOnce();
    case 3: return Hands::Wheel(at, _dice.Range(0, 2) ? 1.0f : -1.0f);
    default: return Hands::Click(at);
    }
}

Routine RandomPlayer::UseInterface()
{
    const Control control = AnyControl();
    if (!control)
        co_return;
    const std::string path = PathOf(control->MyNode());
    Note("düğme " + path);
    // Recorded before the gesture, since the control may be gone after it. The set keeps each path
    // once, so Steps reports distinct controls and not presses.
    _used[WindowOf(path)].insert(path);
    if (_dice.Range(0, 8) == 0) {
        const Control other = AnyControl();
        // Without a second control the drag ends at a random place.
        const Hands::Spot to = other ? Hands::Spot(*other) : Hands::Spot(AnyPlace());
        co_await (Application::IsMobile() ? Hands::Swipe(*control, to) : Hands::Drag(*control, to));
    } else {
        co_await Touch(*control);
    }
}

Routine RandomPlayer::UseWorld()
{
    Vec2 place = AnyPlace();
    if (const std::vector<Npc> npcs = Npcs(); InWorld() && !npcs.empty() && _dice.Range(0, 2)) {
        const Npc npc = OneOf(_dice, npcs);
        Note("kişi " + npc->displayName);
        if (DistanceTo(npc) > 8)
            co_await Tp(PlaceBeside(npc, 3));
        // The person may have disappeared during the teleport, so `npc` is tested again; without a
        // point to tap, the random place drawn at the start remains.
        place = (npc ? TapPoint(npc) : std::nullopt).value_or(place);
    }
    Note(Format("yer {0:F0}, {1:F0}", place.X, place.Y));
    if (_dice.Range(0, 5))
        co_await Touch(place);
    else if (Application::IsMobile())
        co_await Hands::Swipe(place, AnyPlace());
    else
        co_await Hands::Drag(place, AnyPlace(), _dice.Range(0, 2));
}

Routine RandomPlayer::UseKeys()
{
    // Escape stands here twice and so comes up twice as often as any other of these.
    constexpr auto others = std::to_array({Key::Escape, Key::Escape, Key::Return, Key::Tab, Key::Space, Key::Backspace, Key::Up,
                                           Key::Down, Key::F1, Key::F2, Key::F5, Key::Delete});
    if (_dice.Range(0, 4) == 0) {
        const std::string text{OneOf(_dice, Words)};
        Note("yazı " + text);
        co_await Hands::Type(text);
        co_return;
    }
    // A third of the presses come from `others`, two ninths are digits and four ninths letters.
    // The sums rely on the digits and the letters each being consecutive in Key.
    const Key key = _dice.Range(0, 3) == 0   ? OneOf(_dice, others)
                    : _dice.Range(0, 3) == 0 ? Key(int(Key::D0) + _dice.Range(0, 10))
                                             : Key(int(Key::A) + _dice.Range(0, 26));
    const bool isChord = _dice.Range(0, 12) == 0;
    Note(Format("tuş {0}{1}", isChord ? "Ctrl+" : "", Engine::NameOf(key)));
    co_await (isChord ? Hands::Chord(Key::LeftControl, key) : Hands::Press(key));
}

Routine RandomPlayer::Command()
{
    static const auto items = Items::ZelkItemDb::All();
    // One command in twelve leaves the world instead, and PlayOnce brings him back once he has
    // been away long enough.
    if (_dice.Range(0, 12) == 0) {
        const bool isBroken = _dice.Range(0, 2) == 0;
        Note(isBroken ? "hat koptu" : "karakterlere döndü");
        isBroken ? Disconnect() : client->LeaveGame();
        co_return;
    }
    std::string text;
    // Draws 0 to 8: items have two cases and so twice the chance, and 8 falls to the default.
    switch (_dice.Range(0, 9)) {
    case 0: {
        const auto& maps = Game::ZelkSceneMaps::Table();
        // The table is walked from its beginning to the drawn entry; the draw has to stay below
        // its size, or the end would be dereferenced.
        text = Format(".goto {0}", std::next(maps.begin(), _dice.Range(0, int32_t(maps.size())))->first);
        break;
    }
    case 1: text = Format(".lv {0}", _dice.Range(-10, 20)); break;
    case 2:
    case 3: text = Format(".item {0} {1}", OneOf(_dice, items)->Id, _dice.Range(1, 12)); break;
    case 4: text = Format(".money {0}", _dice.Range(-500'000, 1'000'000)); break;
    case 5: text = Format(".god {0}", _dice.Range(0, 2)); break;
    case 6: text = ".birthmonster 20001 3"; break;
    case 7: text = _dice.Range(0, 2) ? ".kill all" : ".die"; break;
    default: text = _dice.Range(0, 3) ? ".exp 5000" : ".clear"; break;
    }
    Note(text);
    Chat(text);
    co_await Seconds(0.5);
}

void RandomPlayer::Disturb()
{
    // Acts on about one step in four. The draw stands last, so no number is used up while there is
    // no neighbour or either of them is out of the world.
    if (!_neighbour || !_neighbour->InWorld() || !InWorld() || _dice.Range(0, 4))
        return;
    const std::string name = client->Self->displayName;
    const Systems::ZelkSystemSet& his = *_neighbour->Modules;
    // The lambdas hold references to locals, which is enough because they are called before this
    // method returns.
    const std::function<Base::Refusal()> requests[] = {
        [&] { return his.Team->InvitePlayer(name); }, [&] { return his.Friends->AddByName(name, 1); },
        [&] { return his.Trade->Request(client->Self->crid); }, [&] { return his.Guild->InvitePlayer(name); }};
    // Each request has its own one-in-three draw, so a single step may send several or none.
    for (const auto& request : requests)
        if (_dice.Range(0, 3) == 0)
            request().Drop();    // he doesn't mind
    if (_dice.Range(0, 3) == 0)
        _neighbour->Command(std::string(OneOf(_dice, Words)));
    // Follows the player whenever their scenes differ, and now and then in the same scene.
    if (_neighbour->Scene != client->SceneId || _dice.Range(0, 20) == 0)
        _neighbour->Command(".after " + name);
}

// ---- what came of it

void RandomPlayer::Note(std::string text)
{
    _lately.push_back(std::move(text));
    if (_lately.size() > Remembered)
        _lately.pop_front();
}

void RandomPlayer::OnTold(const UI::ZelkUiNotify::Entry& notice)
{
    constexpr int32_t tooOften = 200;
    if (IsUnfinished(notice.Text))
        Fail(Format("yarım ileti [{0}] {1} «{2}» — {3}", notice.Source, notice.TextKey, notice.Text, List(_lately, " · ")));
    // Tested for equality, so a text is reported once, at its 200th appearance, and not again
    // after that.
    if (++_told[notice.Text] == tooOften)
        Step(Format("{0} kez: «{1}»", tooOften, Short(notice.Text)));
}

void RandomPlayer::Judge()
{
    const LogWatch::Seen seen = _log.SoFar();
    const int32_t now = seen.Errors + seen.Exceptions;
    // Compares totals, so errors that were already told aren't told again. If several arrived
    // within one step, only the latest line is quoted, though all are counted.
    if (now == _problems)
        return;
    _problems = now;
    Fail(Format("{0} — {1}", seen.Lines.back(), List(_lately, " · ")));
}

void RandomPlayer::JudgeMemory(bool isFirst)
{
    constexpr double megabyte = 1 << 20, mostGrowth = 1.6;    // he may stand in a larger map, with more windows open
    const Engine::Machine::Memory memory = Engine::Machine::MemoryNow();
    const double held =
        double(memory.Allocated > 0 ? memory.Allocated : memory.Resident) / megabyte;    // sanitizers don't tell the first
    Step(Format("bellek {0:F0} MB, {1} düğüm", held, Engine::FindAll<Engine::Ui::Box>().size()));
    // The baseline is set once and never moves, so slow growth adds up: after 500 MB at the first
    // look, a later one fails from 800 MB on.
    if (isFirst)
        _memoryAfterAnHour = held;
    else
        Check(held < mostGrowth * _memoryAfterAnHour, Format("bellek {0:F0} → {1:F0} MB", _memoryAfterAnHour, held));
}

}
