#include "Engine/Core/Application.h"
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

    static std::string TellModes(const ZelkTeam& team)
    {
        return Format("{0}/{1}{2}", team.ExpMode, team.ItemMode, team.DistribKnown ? "" : " (bilinmiyor)");
    }

    Routine Steps() override
    {
        _b = std::make_unique<OtherPlayer>(*this,
                                           Seat{Engine::Application::Argument("-zelkPeerUser", std::string(Accounts[1])), 0});
        co_await _b->LogIn("Yoldas");
        if (!_b->InWorld())
            co_return;
        co_await _b->Goto(client->SceneId);
        co_await _b->Tp(Here() + Vec2{3, 0});
        Step(Format("7a ikinci hesap oyunda: «{0}» CRID {1} GID {2} sv {3} sahne {4}", _b->SelfInit->PlayerName, _b->SelfCrid,
                    GidB(), _b->SelfInit->Level, _b->Scene));
        const auto isSeen = [this] { return client->Others.Find(_b->SelfCrid) != nullptr; };
        co_await Await(isSeen, 15);
        Check(isSeen(), Format("7a iki karakter yan yana (sahne {0})", client->SceneId));
        co_await Join();
        if (!A().InTeam())
            co_return;
        const int32_t exp = A().ExpMode, item = A().ItemMode, otherExp = exp == 0 ? 1 : 0, otherItem = item == 0 ? 1 : 0;
        Step(Format("7c başlangıç kipi: lider deneyim {0} / eşya {1}, üye {2}", exp, item, TellModes(B())));
        co_await Share(exp, otherItem, Format("eşya kipi {0} → {1}", item, otherItem));
        co_await Share(exp, item, Format("eşya kipi geri {0} → {1}", otherItem, item));
        co_await Share(otherExp, item, Format("deneyim kipi {0} → {1}", exp, otherExp));
        co_await Share(exp, item, Format("deneyim kipi geri {0} → {1}", otherExp, exp));
        co_await TryAsMember();
        co_await Dissolve();
    }

    Routine Join()
    {
        std::string why;
        const bool isInvited = A().Invite(_b->SelfCrid, GidB(), why, _b->SelfInit->PlayerName);
        Check(isInvited,
              Format("7b ana karakter davet etti: 4234 {{0}} → «{0}» GID {1}{2}", _b->SelfInit->PlayerName, GidB(), why));
        co_await PeerWait([this] { return !B().Incoming.empty(); }, 10, "7b ikinci hesaba davet ulaştı");
        if (B().Incoming.empty())
            co_return;
        const Social::ZelkTeamAsk ask = B().Incoming.back();
        const bool isAccepted = B().Answer(ask, true, why);
        Check(isAccepted, Format("7b ikinci hesaba ulaştı: {0} → kabul", ask.ToString()));
        const auto areTwo = [this] { return A().Members.size() == 2 && B().Members.size() == 2; };
        co_await Await(areTwo, 10);
        Check(areTwo() && A().IsLeader() && !B().IsLeader() && A().LeaderGid == B().LeaderGid && A().Member(GidB()),
              Format("7b ikisi de takımda, ana lider (lider GID {0}, ana {1} üye, ikinci {2} üye); kipler ana {3}, ikinci {4}",
                     A().LeaderGid, A().Members.size(), B().Members.size(), TellModes(A()), TellModes(B())));
    }

    Routine Share(int32_t exp, int32_t item, std::string what)
    {
        const int32_t before = A().DistribReturns, beforeB = B().DistribReturns;
        Records since(*this);
        std::string why;
        const bool isSent = A().SetDistribution(exp, item, why);
        const auto* const sent = since.LastSent(SetModes);
        Check(isSent && since.Sent(SetModes) == 1 && sent->P1 == exp && sent->P2 == item,
              Format("7c {0}: 4688 {{{1}, {2}}} gitti{3}", what, exp, item, why));
        co_await Await([&] { return A().DistribReturns > before && HasModes(A(), exp, item) && HasModes(B(), exp, item); }, 5);
        Check(A().DistribReturns > before && HasModes(A(), exp, item),
              Format("7c {0}: 4688 {{{1}, {2}}} → LİDERDE 13845 (sayaç {3} → {4}), kip deneyim {5} / eşya {6}", what, exp, item,
                     before, A().DistribReturns, A().ExpMode, A().ItemMode));
        Check(HasModes(B(), exp, item), Format("7c {0}: ÜYEDE de aynı kip: deneyim {1} / eşya {2} (13845 sayaç {3} → {4})", what,
                                               B().ExpMode, B().ItemMode, beforeB, B().DistribReturns));
        Check(since.ToldKey("9366:P1-5"), "7c lider yeni kipi sohbette okur");
    }

    /// The client doesn't ask for it, and the server would not listen.
    Routine TryAsMember()
    {
        const int32_t exp = A().ExpMode, item = A().ItemMode, other = item == 0 ? 1 : 0;
        std::string why;
        const bool isSent = B().SetDistribution(exp, other, why);
        Check(!isSent, Format("7d üye ZelkTeam.SetDistribution({0}, {1}) = {2} — lider olmayan dal: {3}", exp, other, isSent,
                              isSent ? "ileti GİTTİ" : "sessiz, ileti gitmez (orijinal: kutu yalnız liderde)"));
        _b->Send(Net::CmdRaw{.Cmd = SetModes, .P1 = uint16_t(exp), .P2 = uint16_t(other), .Note = "F2 tezgâh: üyeden ham 4688"});
        co_await Seconds(3);
        const bool isKept = HasModes(A(), exp, item) && HasModes(B(), exp, item);
        Check(isKept, Format("7d üyeden ham 4688 {{{0}, {1}}} → sunucu: {2}", exp, other,
                             isKept ? "kip değişmedi" : "KİPİ DEĞİŞTİRDİ (lider denetimi yok!)"));
    }

    Routine Dissolve()
    {
        std::string why;
        const bool isSent = A().Disband(why);
        const auto areAlone = [this] { return !A().InTeam() && !B().InTeam(); };
        co_await Await(areAlone, 6);
        Check(isSent && areAlone(), "7e takım dağıtıldı (4221 {1}): iki hesap da takımsız" + why);
    }
};

const Scenario::Entry<LiveTeam> entry({.Switch = "-zelkF2Takim", .Kind = ScenarioKind::Hosted, .Host = "-zelkW5F2Canli"});

}

}
