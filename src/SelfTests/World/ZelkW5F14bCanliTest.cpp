/*
 * Checks two things that the client meets halfway through: a player who is in the air when he
 * comes into view, and a quest countdown that goes on after another log-in. Player A is the client
 * itself, and B is a second connection that is steered by commands and dropped after the first
 * part. In both parts the state is made first, then A is moved to where it has to be built from
 * the server's messages alone. The order of those steps is what makes the checks mean anything.
 */
#include "Base/EnumName.h"
#include "Engine/Core/Application.h"
#include "Features/Travel/ZelkFlight.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkCountdowns.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"
#include "Net/ZelkNetConfig.h"
#include "SelfTests/NpcTalk.h"
#include "SelfTests/Players/OtherPlayer.h"
#include "SelfTests/Records.h"
#include "SelfTests/World/CharacterScreen.h"
#include "UI/Hud/ZelkW5CountdownTips.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Game::ZelkCountdowns;

namespace {

/// What the client must build from the middle: a player who flies already when he comes into view, and the countdown of a quest
/// after another log-in.
class ZelkW5F14bCanliTest final : public Scenario {
    static constexpr int32_t Village = 31, Town = 1, Prison = 5;
    // The quest's number is also the id of its countdown, by which Countdown() finds it. The
    // ghost's is compared with the excelId of the NPCs.
    static constexpr uint32_t Quest = 3772, Ghost = 30911;
    static constexpr const char* Entered = "dünyada '{0}' sahne {2}";

    std::unique_ptr<OtherPlayer> _b;
    std::optional<Records> _heardByA, _heardByB;
    int32_t _slot = 0;
    bool _isFlying = false;    // the other one

    Routine Steps() override
    {
        // Set up before the log-in, so that Conclude also has A's first system lines.
        _heardByA.emplace(*this);
        co_await Login(client->config->user);
        Check(AtMenu(), Format("A seçim ekranı ({0})", Base::EnumName(client->Phase)));
        if (!AtMenu())
            co_return;
        const auto* const own = CharacterScreen::Choose(client->Characters);
        Check(own, Format("A karakteri '{0}'", own ? own->Info.CharacterName : ""));
        if (!own)
            co_return;
        // Kept for KeepCountdown, which leaves to the menu and enters with the same character
        // again.
        _slot = own->Slot;
        co_await CharacterScreen::Play(this, _slot, Entered);
        if (!InWorld())
            co_return;
        co_await MeetFlyer();
        // The second part needs A alone, so B goes before it starts.
        _b = nullptr;
        co_await KeepCountdown();
        if (InWorld())
            co_await LeaveToMenu();
        Disconnect();
    }

    void Conclude() override
    {
        AddLines("--- A sistem ---", _heardByA ? _heardByA->ChatTexts(300) : std::deque<std::string>());
        AddLines("--- B sistem ---", _heardByB ? _heardByB->ChatTexts() : std::deque<std::string>());
    }

    // ---- somebody who is flying already

    Routine MeetFlyer()
    {
        _b = std::make_unique<OtherPlayer>(*this,
                                           Seat{Engine::Application::Argument("-zelkPeerUser", std::string(Accounts[1])), 0});
        _heardByB.emplace(*this, *_b);
        co_await _b->ReachMenu();
        if (_b->Phase == Net::NetPhase::CharSelect)
            co_await _b->EnsureCharacter("Kartal");
        // An account may come without characters. One is ensured above, and if the list is still
        // empty the part ends here.
        Check(_b->Phase == Net::NetPhase::CharSelect && !_b->Chars.empty(),
              Format("B giriş ({0}, {1} karakter)", Base::EnumName(_b->Phase), _b->Chars.size()));
        if (_b->Chars.empty())
            co_return;
        co_await _b->EnterWorld();
        const std::string name = _b->SelfInit ? _b->SelfInit->PlayerName : "";
        Check(_b->InWorld(), Format("B oyunda '{0}' sahne {1}", name, _b->Scene));
        if (!_b->InWorld())
            co_return;
        // B goes to the village and A to the town before B takes off, so that A can't see the
        // take-off itself and has to learn of the flight when he arrives.
        co_await _b->Goto(Village);
        co_await Goto(Town);
        co_await TakeOff();
        if (!_isFlying)
            co_return;

        const auto flight = Game::ZelkFlight::Instance;
        // Read before A follows B, as the check below wants exactly one take-off more than this.
        const int32_t takeOffs = flight->OtherTakeOffs;
        Chat(".after " + name);
        co_await Await([this] { return client->SceneId == Village && InWorld(); }, 60);
        // A's own arrival and B's appearance are separate events, so each has its own wait.
        co_await Await([this] { return client->Others.Find(_b->SelfCrid) != nullptr; }, 12);
        const auto seen = FindOther(name);
        Check(bool(seen), Format("R-5: uçan B görüşe girince kuruldu (CRID {0}, A sahne {1}, görünen {2})", _b->SelfCrid,
                                 client->SceneId, client->Others.Count()));
        co_await Seconds(1);
        // Flying alone is not enough: with 2 take-offs before, the count must now be 3. An
        // unchanged count means none was noted for him, and a higher one that flights were started
        // more than once.
        Check(flight->IsFlying(_b->SelfCrid) && flight->OtherTakeOffs == takeOffs + 1,
              Format("R-5: B görüşe girince hattında uçuyor (yön 0: rotayı istemci kurar), kalkış {0}", flight->OtherTakeOffs));
        // An unseen B gives a zero place, which can't pass, because the check below also asks for
        // seen.
        const Engine::Vec3 from = seen ? seen->MyNode().Position() : Engine::Vec3();
        co_await Seconds(2);
        const Engine::Vec3 to = seen ? seen->MyNode().Position() : Engine::Vec3();
        // Two seconds apart, the places must differ by more than 1, which tells a flight along the
        // line from one that hangs in the air.
        Check(seen && (to - from).Length() > 1, Format("R-5: B hat boyunca ilerliyor ({0} → {1})", Tell(from), Tell(to)));
        _b->Command(".land");
        co_await WaitFor([&] { return !flight->IsFlying(_b->SelfCrid); }, 5, "R-5: B indi");
        co_await Goto(Town, 2);
    }

    Routine TakeOff()
    {
        for (int32_t line = 1; line <= 3 && !_isFlying; line++) {
            Records heard(*this, *_b);
            std::string answer;
            const auto isAnswered = [&] {
                // The first word with a matching line gives the answer, and the later ones are no
                // longer looked for.
                for (const char* const word : {"uçuş", "binekte", "zaten"})
                    if (answer.empty())
                        answer = heard.ServerLine(word);
                return !answer.empty();
            };
            _b->Command(Format(".fly {0}", line));
            co_await Await(isAnswered, 5);
            Step("  B yanıt: " + (answer.empty() ? "(yanıt yok)" : answer));
            // Being told that he flies already counts as success, since only the state matters and
            // not which line brought it.
            _isFlying = Base::Contains(answer, "uçuyor") || Base::Contains(answer, "zaten");
        }
        Check(_isFlying, Format("B sahne {0}'de uçuyor", Village));
        co_await Seconds(3);
    }

    static std::string Tell(const Engine::Vec3& place)
    {
        return Format("({0:0.00}, {1:0.00}, {2:0.00})", place.X, place.Y, place.Z);
    }

    // ---- the countdown of a quest

    static ZelkCountdowns& Countdowns() { return *Systems::ZelkSystems::Modules()->Countdowns; }
    // Gives a copy, so the value taken before leaving stays comparable after the list has been
    // emptied. The modules must exist, which KeepCountdown checks before its first call.
    static std::optional<Game::ZelkCountdown> Countdown()
    {
        const auto found = std::ranges::find(Countdowns().Items, Quest, &Game::ZelkCountdown::Id);
        return found == Countdowns().Items.end() ? std::nullopt : std::optional(*found);
    }

    /// What came of the countdown and of the list with its quest, as they came.
    static std::vector<std::string> Arrivals(const Records& since)
    {
        std::vector<std::string> labels;
        // Goes through the events in the order they were received, so the labels keep that order,
        // and Order can read from it which came first.
        for (const Net::NetEvent& event : since.received) {
            const auto* const raw = event.As<Net::RawGameEvent>();
            if (const auto* const list = event.As<Net::TaskListEvent>())
                labels.push_back(Format("13364 tür {0} ({1})", list->Type, list->Tasks.size()));
            else if (raw && raw->Msg.Cmd == 13232)
                labels.push_back(Format("13232 tür {0}", raw->Msg.Para1));
        }
        return labels;
    }
    // From "13364 tür 1 (2)", "13232 tür 3" the countdown is second and the answer is that it came
    // after the list. If either message is missing there is no order to tell, and a question mark
    // is given.
    static std::string_view Order(const std::vector<std::string>& labels)
    {
        const auto first = [&](std::string_view message) {
            return std::ranges::find_if(labels, [message](const std::string& label) { return label.starts_with(message); });
        };
        const auto countdown = first("13232"), list = first("13364");
        if (countdown == labels.end() || list == labels.end())
            return "?";
        return countdown < list ? "görev listesinden ÖNCE" : "görev listesinden sonra";
    }

    /// A ghost in the prison gives the task with the countdown, and ends it.
    Routine KeepCountdown()
    {
        Check(Systems::ZelkSystems::Modules(), "R-6: geri sayım modülü");
        if (!Systems::ZelkSystems::Modules())
            co_return;
        // One recorder serves all the questions of this part; each Ask puts its reply in answer,
        // so read that before asking again.
        Records since(*this);
        co_await since.Ask(Format(".mtaskdel {0}", Quest), "mtaskdel");    // of an earlier run
        co_await Goto(Prison, 3);
        Check(client->SceneId == Prison, Format("R-6: hapishane (sahne {0})", client->SceneId));
        co_await since.Ask(".findnpc YuanSiGui", "YuanSiGui");
        const std::vector<Npc> people = Npcs();
        // The iterator points into people, which therefore has to live as long as ghost is used.
        const auto ghost = std::ranges::find(people, Ghost, [](const Npc& npc) { return npc->excelId; });
        // The client's NPC must be the one the server names: with crid 4711 the answer has to hold
        // "4711@(".
        const bool isThere = ghost != people.end() && Base::Contains(since.answer, Format("{0}@(", (*ghost)->crid));
        Check(isThere, "R-6: 冤死鬼 bulundu (" + since.answer + ")");
        if (!isThere)
            co_return;
        co_await Tp(PlaceBeside(*ghost, 2), 3);
        co_await since.Ask(".ptimers", "zamanlayıcı");
        // A timer that is still running from an earlier run would be taken for the new one, so it
        // is ended through the ghost, and the task is deleted again.
        if (IsTimed(since.answer)) {
            Step("R-6: önceki koşudan 1001 kalmış → do_ask5 ile bitiriliyor");
            co_await EndTask();
            co_await since.Ask(Format(".mtaskdel {0}", Quest), "mtaskdel");
        }
        Step("冤死鬼 do_ask4");
        co_await NpcTalk::HearOut(*this, Ghost, "Hapis Cezası", [] { return Countdown().has_value(); });
        co_await Await([] { return Countdown().has_value(); }, 5);
        // Taken while the countdown runs, as the later one must be shorter than this.
        const auto before = Countdown();
        Check(before.has_value(), Format("R-6: görev 3772 + geri sayım ({0})", before ? before->ToString() : ""));
        if (!before)
            co_return;
        co_await CharacterScreen::Return(this);
        // At the menu nothing may be left, or the countdown seen after the next log-in could
        // simply be the old one.
        Check(!Countdown(), "R-6: karakter seçiminde geri sayım yok");
        if (!AtMenu())
            co_return;
        // Both recorders start before the character enters, because the messages in question come
        // during the entry.
        Records again(*this);
        const LinesSince events(Countdowns().Events);
        co_await CharacterScreen::Play(this, _slot, Entered);
        if (!InWorld())
            co_return;
        co_await Await([] { return Countdown().has_value(); }, 10);
        const auto after = Countdown();
        std::vector<std::string> noted = events.Get();
        // The module notes other events too, and only those on message 13232 belong in this line
        // of the report.
        std::erase_if(noted, [](const std::string& line) { return !Base::Contains(line, "13232"); });
        const std::vector<std::string> arrivals = Arrivals(again);
        Step(Format("R-6: giriş sırası: {0}; modül: {1}", Base::Join(arrivals, " → "), Base::Join(noted, " | ")));
        const auto tips = UI::ZelkW5CountdownTips::Instance;
        // The tip may need a few more frames after the countdown has come, and then its first row
        // has to be seen with both title and time.
        co_await Await([&] { return tips && tips->Shown() > 0; }, 2);
        const bool isSeen = tips && Judges::IsSeen(*tips->Rows[0].Title) && Judges::IsSeen(*tips->Rows[0].Time);
        // The time has to have run on while the character was away: after 1200 seconds, 1185
        // passes, while 1200 fails as a countdown that started over or stood still.
        Check(isSeen && after && after->Seconds > 0 && after->Seconds < before->Seconds,
              Format("R-6: yeniden girişte geri sayım görünür ({0}; önce {1}; 13232 {2})", after ? after->ToString() : "",
                     before->ToString(), Order(arrivals)));

        co_await EndTask();
        co_await WaitFor([] { return !Countdown(); }, 5, "R-6: görev bitince geri sayım kalktı (13238)");
        // The client and the server are asked separately, since the tip can be gone while the
        // server's timer still runs.
        co_await since.Ask(".ptimers", "zamanlayıcı");
        Step(Format("R-6 temizlik: geri sayım {0}, zamanlayıcı 1001 {1}", Countdown() ? "hâlâ var" : "bitti",
                    IsTimed(since.answer) ? "HÂLÂ VAR" : "yok"));
        // The task and the set value are cleared and A goes back to town, so that the next run
        // doesn't start in the prison.
        co_await since.Ask(Format(".mtaskdel {0}", Quest), "mtaskdel");
        Chat(".pk set 0");
        co_await Seconds(1);
        co_await Goto(Town);
    }

    // Looks for the quest behind the arrow, so "→3772" in the list of timers means that its timer
    // still runs.
    static bool IsTimed(std::string_view timers) { return Base::Contains(timers, Format("→{0}", Quest)); }

    /// Served: the ghost lets him go.
    Routine EndTask()
    {
        // The task is set and its value raised to 20 before the talk, with a second for each to
        // arrive, as the ghost's answer depends on the state the server holds by then.
        Chat(Format(".mtask {0}", Quest));
        co_await Seconds(1);
        Chat(Format(".mval {0} 20", Quest));
        co_await Seconds(1);
        Step("冤死鬼 do_ask5");
        co_await NpcTalk::HearOut(*this, Ghost, "", [] {
            const auto& events = Countdowns().Events;
            // An empty list alone could have other causes, so the last event noted must also be
            // the one for 13238.
            return !Countdown() && !events.empty() && Base::Contains(events.back(), "13238");
        });
        co_await Seconds(1.5);
    }
};

const Scenario::Entry<ZelkW5F14bCanliTest> w5F14bCanliTest({.Switch = "-zelkF14bCanli",
                                                            .Tag = "[F14B-CANLI]",
                                                            .Report = "f14bcanli.txt",
                                                            .Form = ReportForm::Lines,
                                                            .Folder = "f14bcanli",
                                                            .Width = 1920,
                                                            .Height = 1080,
                                                            .Who = "A ",
                                                            .LogsInItself = true,
                                                            .MostSeconds = 900});

}

}
