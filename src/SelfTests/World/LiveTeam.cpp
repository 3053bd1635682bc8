#include "Features/Social/ZelkTeam.h"
#include "Features/ZelkSystemSet.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/Players/OtherPlayer.h"
#include "SelfTests/Records.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Social::ZelkTeam;

namespace {

/// A team of two: its leader decides how they share what they win, and nobody else.
class LiveTeam final : public Scenario {
    static constexpr uint16_t SetModes = 4688;
    std::unique_ptr<OtherPlayer> _b;

    ZelkTeam& A() const { return *Systems::ZelkSystems::Modules()->Team; }
    ZelkTeam& B() const { return *_b->Modules->Team; }
    uint32_t GidB() const { return _b->SelfInit->IdCard; }
    static bool HasModes(const ZelkTeam& team, int32_t exp, int32_t item)
    {
        return team.DistribKnown && team.ExpMode == exp && team.ItemMode == item;
    }

    Routine Steps() override
    {
        _b = std::make_unique<OtherPlayer>(*this, Seat{"zelk2", 0});
        co_await _b->LogIn("Yoldas");
        if (!_b->InWorld())
            co_return;
        co_await _b->Goto(client->SceneId);
        co_await _b->Tp(Here() + Vec2{3, 0});
        co_await WaitFor([this] { return client->Others.Find(_b->SelfCrid) != nullptr; }, 15, "7a iki karakter yan yana");
        co_await Join();
        if (!A().InTeam())
            co_return;
        const int32_t exp = A().ExpMode, item = A().ItemMode;
        for (const auto& [newExp, newItem] :
             {std::pair(exp, item == 0 ? 1 : 0), {exp, item}, {exp == 0 ? 1 : 0, item}, {exp, item}})
            co_await Share(newExp, newItem);
        co_await TryAsMember();
        co_await Dissolve();
    }

    Routine Join()
    {
        std::string why;
        const bool isInvited = A().Invite(_b->SelfCrid, GidB(), why, _b->SelfInit->PlayerName);
        Check(isInvited, "7b ana karakter davet etti " + why);
        co_await PeerWait([this] { return !B().Incoming.empty(); }, 10, "7b davet ulaştı");
        if (B().Incoming.empty())
            co_return;
        const Social::ZelkTeamAsk ask = B().Incoming.back();
        const bool isAccepted = B().Answer(ask, true, why);
        Check(isAccepted, "7b kabul: " + ask.ToString());
        co_await WaitFor([this] { return A().Members.size() == 2 && B().Members.size() == 2; }, 10, "7b ikisi de takımda");
        Check(A().IsLeader() && !B().IsLeader() && A().LeaderGid == B().LeaderGid && A().Member(GidB()),
              Format("7b aynı takım, lider ana karakter (GID {0})", B().LeaderGid));
    }

    Routine Share(int32_t exp, int32_t item)
    {
        Records since(*this);
        std::string why;
        const bool isSent = A().SetDistribution(exp, item, why);
        const auto* const sent = since.LastSent(SetModes);
        Check(isSent && since.Sent(SetModes) == 1 && sent->P1 == exp && sent->P2 == item,
              Format("7c 4688 {{{0}, {1}}} gitti {2}", exp, item, why));
        co_await WaitFor([&] { return HasModes(A(), exp, item) && HasModes(B(), exp, item); }, 5,
                         Format("7c liderde ve üyede deneyim {0} / eşya {1}", exp, item));
        Check(since.ToldKey("9366:P1-5"), "7c lider yeni kipi sohbette okur");
    }

    /// The client doesn't ask for it, and the server would not listen.
    Routine TryAsMember()
    {
        const int32_t exp = A().ExpMode, item = A().ItemMode, other = item == 0 ? 1 : 0;
        std::string why;
        const bool isSent = B().SetDistribution(exp, other, why);
        Check(!isSent, "7d üyenin istemcisi istemez: " + why);
        _b->Send(Net::CmdRaw{.Cmd = SetModes, .P1 = uint16_t(exp), .P2 = uint16_t(other), .Note = "üyeden 4688"});
        co_await Seconds(3);
        Check(HasModes(A(), exp, item) && HasModes(B(), exp, item), "7d üyeden ham 4688 kipi değiştirmez");
    }

    Routine Dissolve()
    {
        std::string why;
        const bool isSent = A().Disband(why);
        Check(isSent, "7e takımı dağıt " + why);
        co_await WaitFor([this] { return !A().InTeam() && !B().InTeam(); }, 6, "7e iki hesap da takımsız");
    }
};

const Scenario::Entry<LiveTeam> entry({.Switch = "-zelkF2Takim", .Kind = ScenarioKind::Hosted, .Host = "-zelkW5F2Canli"});

}

}
