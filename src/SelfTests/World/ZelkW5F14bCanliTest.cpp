#include "Engine/Core/Application.h"
#include "Features/Travel/ZelkFlight.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkCountdowns.h"
#include "Game/Units/ZelkAvatar.h"
#include "SelfTests/NpcTalk.h"
#include "SelfTests/Players/OtherPlayer.h"
#include "SelfTests/Records.h"
#include "SelfTests/World/CharacterScreen.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;

namespace {

/// What the client must build from the middle: a player who flies already when he comes into view, and the countdown of a quest
/// after another log-in.
class ZelkW5F14bCanliTest final : public Scenario {
    static constexpr int32_t Village = 31, Town = 1;

    Routine Steps() override
    {
        co_await MeetFlyer();
        co_await KeepCountdown();
    }

    Routine MeetFlyer()
    {
        constexpr int32_t line = 1;
        const auto b = std::make_unique<OtherPlayer>(
            *this, Seat{Engine::Application::Argument("-zelkPeerUser", std::string(Accounts[1])), 0});
        co_await b->LogIn("Kartal");
        if (!b->InWorld())
            co_return;
        Step(Format("B oyunda '{0}' sahne {1}", b->SelfInit->PlayerName, b->Scene));
        co_await b->Goto(Village);
        co_await Goto(Town);
        Records heard(*this, *b);
        b->Command(Format(".fly {0}", line));
        co_await PeerWait([&] { return !heard.ServerLine("uçuyor").empty(); }, 5, "B'nin uçuşu", /*fail*/ false);
        const std::string answer = heard.ServerLine("uçuyor");
        Step("  B yanıt: " + (answer.empty() ? "(yanıt yok)" : answer));
        Check(!answer.empty(), Format("B sahne {0}'de uçuyor", Village));
        co_await Seconds(3);

        const auto flight = Game::ZelkFlight::Instance;
        const int32_t takeOffs = flight->OtherTakeOffs;
        Chat(".after " + b->SelfInit->PlayerName);
        co_await Await([&] { return client->SceneId == Village && InWorld() && client->Others.Find(b->SelfCrid); }, 60);
        const auto seen = FindOther(b->SelfInit->PlayerName);
        Check(bool(seen), Format("R-5: uçan B görüşe girince kuruldu (CRID {0}, A sahne {1}, görünen {2})", b->SelfCrid,
                                 client->SceneId, client->Others.Count()));
        if (!seen)
            co_return;
        co_await Seconds(1);
        Check(flight->IsFlying(b->SelfCrid) && flight->OtherTakeOffs == takeOffs + 1,
              Format("R-5: B görüşe girince hattında uçuyor (yön 0: rotayı istemci kurar), kalkış {0}",
                     flight->OtherTakeOffs - takeOffs));
        const Engine::Vec3 from = seen->MyNode().Position();
        co_await Seconds(2);
        const Engine::Vec3 to = seen->MyNode().Position();
        Check((to - from).Length() > 1,
              Format("R-5: B hat boyunca ilerliyor ({0:0.00}, {1:0.00}, {2:0.00}) → ({3:0.00}, {4:0.00}, {5:0.00})", from.X,
                     from.Y, from.Z, to.X, to.Y, to.Z));
        b->Command(".land");
        co_await WaitFor([&] { return !flight->IsFlying(b->SelfCrid); }, 5, "R-5: B indi");
    }

    /// Which came first, the countdown or the list with its quest.
    static std::string_view Order(const Records& since)
    {
        constexpr uint16_t countdown = 13232;
        const auto isCountdown = [](const Net::NetEvent& event) {
            const auto* const raw = event.As<Net::RawGameEvent>();
            return raw && raw->Msg.Cmd == countdown;
        };
        const auto first = std::ranges::find_if(since.received, isCountdown);
        const auto list =
            std::ranges::find_if(since.received, [](const auto& event) { return event.template Is<Net::TaskListEvent>(); });
        if (first == since.received.end() || list == since.received.end())
            return "?";
        return first < list ? "görev listesinden ÖNCE" : "görev listesinden sonra";
    }

    /// A ghost in the prison gives the task with the countdown, and ends it.
    Routine KeepCountdown()
    {
        constexpr uint32_t quest = 3772, ghost = 30911;
        constexpr int32_t prison = 5;
        const auto find = [quest] {
            const auto& all = Systems::ZelkSystems::Modules()->Countdowns->Items;
            const auto found = std::ranges::find(all, quest, &Game::ZelkCountdown::Id);
            return found == all.end() ? std::nullopt : std::optional(*found);
        };
        Records since(*this);
        co_await since.Ask(Format(".mtaskdel {0}", quest), "mtaskdel");    // of an earlier run
        co_await Goto(prison);
        Check(client->SceneId == prison, Format("R-6: hapishane (sahne {0})", client->SceneId));
        co_await since.Ask(".findnpc YuanSiGui", "YuanSiGui");
        Check(!since.answer.empty(), "R-6: 冤死鬼 bulundu (" + since.answer + ")");
        co_await NpcTalk::HearOut(*this, ghost, "Hapis Cezası", [&] { return find().has_value(); });
        co_await Await([&] { return find().has_value(); }, 5);
        const auto before = find();
        Check(before.has_value(), Format("R-6: görev 3772 + geri sayım ({0})", before ? before->ToString() : ""));
        if (!before)
            co_return;
        const int32_t slot = client->EnteredSlot;
        co_await CharacterScreen::Return(this);
        Check(!find(), "R-6: karakter seçiminde geri sayım yok");
        Records again(*this);
        co_await CharacterScreen::Play(this, slot);
        co_await Await([&] { return find().has_value(); }, 10);
        const auto after = find();
        const auto& events = Systems::ZelkSystems::Modules()->Countdowns->Events;
        Step("R-6: giriş sırası; modül: " + (events.empty() ? "" : events.back()));
        Check(after && after->Seconds > 0 && after->Seconds < before->Seconds,
              Format("R-6: yeniden girişte geri sayım görünür ({0}; önce {1}; 13232 {2})", after ? after->ToString() : "",
                     before->ToString(), Order(again)));
        co_await NpcTalk::HearOut(*this, ghost, "", [&] { return !find(); });
        co_await WaitFor([&] { return !find(); }, 5, "R-6: görev bitince geri sayım kalktı (13238)");
        co_await since.Ask(".ptimers", "zamanlayıcı");
        Step(Format("R-6 temizlik: geri sayım {0}, zamanlayıcı 1001 {1}", find() ? "hâlâ var" : "bitti",
                    Base::Contains(since.answer, Format("→{0}", quest)) ? "HÂLÂ VAR" : "yok"));
        co_await Goto(Town);
    }
};

const Scenario::Entry<ZelkW5F14bCanliTest> entry({.Switch = "-zelkF14bCanli",
                                                  .Tag = "[F14B-CANLI]",
                                                  .Report = "f14bcanli.txt",
                                                  .Form = ReportForm::Lines,
                                                  .Files = "f14b_",
                                                  .Width = 1920,
                                                  .Height = 1080,
                                                  .Who = "A "});

}

}
