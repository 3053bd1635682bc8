/*
 * Checks how a team shares experience and items, with the main client and, if asked for, a second
 * player logged in from the same process. Steps picks the path: alone, the mode is changed and put
 * back if the character already leads a team; with two, the second account is brought in, a team
 * is formed, the leader's changes are watched on both sides, the member's attempt is expected to
 * fail, and the team is dissolved. Routines hand results on through members: the second player,
 * two message records and a flag for the last change. Modes are put back after each trial, and
 * waits are bounded so that a silent server ends in a report.
 */
#include "Base/EnumName.h"
#include "Engine/Core/Application.h"
#include "Features/Social/ZelkTeam.h"
#include "Features/ZelkSystemSet.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Net/ZelkNetConfig.h"
#include "SelfTests/Players/OtherPlayer.h"
#include "SelfTests/World/LivePart.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Social::ZelkTeam;

namespace {

/// A team of two: its leader decides how they share what they win, and nobody else. Without the second player there is only what
/// a team of his own would let the first one do.
class LiveTeam final : public LivePart {
    static constexpr const char* StillIn = "1037";    // the gate's code for an account whose last session is still open
    static constexpr uint16_t SetModes = 4688, Invitation = 4234, ModesTold = 13845, TeamTold = 13351;
    // Owned here, empty until BringSecond makes it and emptied again by Dissolve. B(), GidB() and
    // NameB() follow it without a test, so they may be called only in between.
    std::unique_ptr<OtherPlayer> _b;
    // One record for each side, made by Listen. Steps calls Listen before Join, so the later reads
    // find both filled.
    std::optional<Records> _seenByA, _seenByB;
    // The outcome of the last Share, kept as a member because a Routine hands no value back to its
    // caller here.
    bool _modeOk = false;

    ZelkTeam& A() const { return *Systems::ZelkSystems::Modules()->Team; }
    ZelkTeam& B() const { return *_b->Modules->Team; }
    // Gives 0 as long as the second player has no SelfInit, just as NameB gives an empty name.
    uint32_t GidB() const { return _b->SelfInit ? _b->SelfInit->IdCard : 0; }
    std::string NameB() const { return _b->SelfInit ? _b->SelfInit->PlayerName : ""; }
    // Turns 0 into 1 and anything else into 0. It does not undo itself for a mode of 2 (2 becomes
    // 0, then 1), so callers keep the old mode and send that back.
    static int32_t Other(int32_t mode) { return mode == 0 ? 1 : 0; }
    static bool HasModes(const ZelkTeam& team, int32_t exp, int32_t item)
    {
        // Numbers that the server has not confirmed don't count: without DistribKnown the answer
        // is no, even if both modes happen to match.
        return team.DistribKnown && team.ExpMode == exp && team.ItemMode == item;
    }
    static std::string TellModes(const ZelkTeam& team)
    {
        return Format("{0}/{1}{2}", team.ExpMode, team.ItemMode, team.DistribKnown ? "" : " (bilinmiyor)");
    }
    /// What the server has said of teams.
    static std::string Dump(const Records& since) { return Answers(since, {ModesTold, TeamTold}); }
    // Replaces both records, so counts taken afterwards cover only what came after this call. Each
    // trial that expects exactly one message calls it right before sending.
    void Listen()
    {
        _seenByA.emplace(*this);
        _seenByB.emplace(*this, *_b);
    }

    Routine Steps() override
    {
        // Without the switch no second account is touched, and the whole part is the check for one
        // player.
        if (!IsGiven(WithTeam))
            co_return co_await ShareAlone();
        co_await BringSecond();
        if (!_b || !_b->InWorld())
            co_return;
        Listen();
        co_await Join();
        // Join reports its own failures and returns normally, so the state of both teams is what
        // tells whether to go on. Dissolve runs in either case, because a failed Join may leave
        // one side in a team and the second connection is still open.
        if (A().InTeam() && B().InTeam()) {
            co_await ShareByLeader();
            co_await TryAsMember();
            co_await ShareAlone();
        }
        co_await Dissolve();
    }

    // ---- one player

    Routine ShareAlone()
    {
        const bool hasTeams = Systems::ZelkSystems::Modules();
        Check(hasTeams, "7 takım modülü");
        if (!hasTeams)
            co_return;
        if (!A().InTeam())
            co_return Skip("7 takım paylaşım kipi", "karakter takımda değil (tek istemci)");
        if (!A().IsLeader())
            co_return Skip("7 takım paylaşım kipi", Format("takımda ama lider değil (lider GID {0})", A().LeaderGid));
        // The counter is kept along with the modes. A rise above it shows that a new answer came,
        // which equal mode numbers alone could not show.
        const int32_t exp = A().ExpMode, item = A().ItemMode, before = A().DistribReturns;
        // Read before the request, since the answer to it may change DistribKnown and the report
        // is about the time before.
        const bool wasKnown = A().DistribKnown;
        Records since(*this);
        std::string why;
        const bool isSent = Taken(A().SetDistribution(exp, Other(item)), why);
        co_await Await([&] { return A().DistribReturns > before; }, 5);
        const auto* const sent = since.LastSent(SetModes);
        // Only the item mode is turned; experience goes out unchanged. From 0/0 the message must
        // carry {0, 1}, and the doubled braces in the text print as single ones around the two
        // numbers.
        Check(
            isSent && since.Sent(SetModes) == 1 && sent->P1 == exp && sent->P2 == Other(item),
            Format("7 4688 {{{0}, {1}}} gitti (kip bilgisi {2})", exp, Other(item), wasKnown ? "sunucudan" : "henüz gelmemişti"));
        Check(A().DistribReturns > before && HasModes(A(), exp, Other(item)),
              Format("7 5 sn içinde 13845: deneyim {0}, eşya {1} (yanıt sayacı {2} → {3})", A().ExpMode, A().ItemMode, before,
                     A().DistribReturns));
        // The counter is read again for the way back. If it went from 3 to 4 above, waiting for
        // more than 3 would end at once, before the second answer.
        const int32_t changed = A().DistribReturns;
        Try(A().SetDistribution(exp, item));
        co_await Await([&] { return A().DistribReturns > changed; }, 5);
        Check(A().DistribReturns > changed && HasModes(A(), exp, item),
              Format("7 eski kipe dönüldü: deneyim {0}, eşya {1}", A().ExpMode, A().ItemMode));
    }

    // ---- the second one

    Routine BringSecond()
    {
        const std::string user = Engine::Application::Argument("-zelkPeerUser", std::string(Accounts[1]));
        // The check needs two different accounts; with the same one for both there is no second
        // player, so this is a skip and not a failure.
        if (user == client->config->user)
            co_return Skip("7a ikinci hesap",
                           "ikinci hesap ana hesapla aynı (" + user + "); -zelkPeerUser ile başka hesap verin");
        _b = std::make_unique<OtherPlayer>(*this, Seat{user, 0});
        Step(Format("7a ikinci hesap {0} bağlanıyor ({1}:{2})", user, client->config->lsHost, client->config->lsPort));
        // A coroutine lambda finds its captures in the closure, not in its own frame, so the
        // closure is kept in a local that outlives both awaits.
        const auto reach = [this]() -> Routine {
            _b->Connect();
            // Failed ends the wait as well, so a refused login is known at once and does not use
            // up the 60 seconds.
            co_await Await([this] { return _b->Phase == Net::NetPhase::CharSelect || _b->Phase == Net::NetPhase::Failed; }, 60);
            co_await Seconds(1);
        };
        co_await reach();
        const auto isAtMenu = [this] { return _b->Phase == Net::NetPhase::CharSelect; };
        const auto state = [this] { return Format("{0} {1}", Base::EnumName(_b->Phase), _b->Detail); };
        // Only a detail with the gate's 1037 earns a second try, and just one. At worst this takes
        // about 61 + 60 + 61 = 182 seconds; other failures go straight to the report below.
        if (!isAtMenu() && Base::Contains(_b->Detail, StillIn)) {
            Step("7a giriş «" + state() + "» (Gate 1037: önceki oturum açık) → 60 sn bekle, bir kez daha");
            co_await Seconds(60);
            co_await reach();
        }
        if (!isAtMenu())
            co_return Fail("7a ikinci hesap: giriş olmadı: " + state());
        co_await _b->EnsureCharacter("Yoldas");
        const auto* const character = ChooseCharacter(_b->Chars, Engine::Application::Argument("-zelkPeerKar", "Yoldas"));
        if (!character)
            co_return Fail("7a ikinci hesap: " + user + " hesabında karakter yok");
        // The slot is set before EnterWorld, so that the chosen character is the one to enter.
        _b->Slot = character->Slot;
        co_await _b->EnterWorld();
        if (!_b->InWorld())
            co_return Fail(Format("7a ikinci hesap: «{0}» 60 sn içinde dünyaya giremedi ({1} {2})", character->Info.CharacterName,
                                  Base::EnumName(_b->Phase), _b->Detail));
        co_await Seconds(1.5);
        Check(true, Format("7a ikinci hesap oyunda: «{0}» CRID {1} GID {2} sv {3} sahne {4}", NameB(), _b->SelfCrid, GidB(),
                           _b->Level, _b->Scene));
        co_await _b->Goto(client->SceneId);
        const auto isSeen = [this] { return client->Others.Find(_b->SelfCrid) != nullptr; };
        // Being in the same scene may not bring the two into view of each other. If it did not,
        // the second one is moved 3 units along X: from (100, 50) to (103, 50).
        if (!isSeen())
            co_await _b->Tp(Here() + Vec2{3, 0});
        co_await Await(isSeen, 15);
        Check(isSeen(),
              Format("7a iki karakter yan yana (sahne {0}, ikinci ({1:0}, {2:0}))", client->SceneId, _b->Pos.X, _b->Pos.Y));
    }

    Routine Join()
    {
        std::string why;
        // Two players who are each in a team may be in different ones, so the second must also be
        // among the first one's members before the invitation is left out.
        if (A().InTeam() && B().InTeam() && A().Member(GidB()))
            co_return Step(Format("7b ikisi zaten aynı takımda (lider GID {0}) → davet geçildi", A().LeaderGid));
        if (A().InTeam()) {
            Step("7b ana karakter başka takımda → ayrıl");
            Try(A().Leave());
            co_await Await([this] { return !A().InTeam(); }, 6);
        }
        if (B().InTeam()) {
            Step("7b ikinci karakter başka takımda → ayrıl");
            Try(B().Leave());
            co_await Await([this] { return !B().InTeam(); }, 6);
        }
        // An old team on either side would make the later test for InTeam true without any
        // invitation, so the routine stops here.
        if (A().InTeam() || B().InTeam())
            co_return Fail(Format("7b takım kurma: eski takımdan çıkılamadı (ana {0}, ikinci {1}): sunucu yanıtı yok",
                                  A().InTeam(), B().InTeam()));
        // Starts the records again after the leaving, so that exactly one invitation is expected
        // and the reports hold only its answers.
        Listen();
        const bool isInvited = Taken(A().Invite(_b->SelfCrid, GidB(), NameB()), why);
        const int32_t invitations = _seenByA->Sent(Invitation, 0);
        if (!isInvited || invitations != 1)
            co_return Fail(Format("7b takım kurma: davet gitmedi (Invite {0}, 4234 {1}); son bildirim: {2}", isInvited,
                                  invitations, LastNotice()));
        Check(true, Format("7b ana karakter davet etti: 4234 {{0}} → «{0}» GID {1}", NameB(), GidB()));
        co_await Await([this] { return !B().Incoming.empty(); }, 10);
        // The own message went out, yet nothing reached the other side. Both records go into the
        // report to show where it stopped.
        if (B().Incoming.empty())
            co_return Fail(
                Format("7b takım kurma: sunucu yanıtı yok (10 sn): ikinci hesaba davet ulaşmadı; ana gelen [{0}], ikinci "
                       "gelen [{1}]",
                       Dump(*_seenByA), Dump(*_seenByB)));
        // The newest request is copied, so the text and the answer do not depend on what becomes
        // of the list.
        const Social::ZelkTeamAsk ask = B().Incoming.back();
        Step(Format("7b ikinci hesaba ulaştı: {0} → kabul", ask.ToString()));
        Try(B().Answer(ask, true));
        co_await Await([this] { return A().InTeam() && B().InTeam(); }, 10);
        if (!A().InTeam() || !B().InTeam())
            co_return Fail(
                Format("7b takım kurma: sunucu yanıtı yok (10 sn): kabulden sonra takım kurulmadı (ana {0}, ikinci {1}); "
                       "ana gelen [{2}], ikinci gelen [{3}]",
                       A().InTeam(), B().InTeam(), Dump(*_seenByA), Dump(*_seenByB)));
        co_await Seconds(0.5);
        // InTeam alone could hide two different teams or a half-filled one. Both sides must name
        // the same leader, who is the first player, and count two members.
        Check(A().IsLeader() && !B().IsLeader() && A().LeaderGid == B().LeaderGid && A().Members.size() == 2
                  && B().Members.size() == 2,
              Format("7b ikisi de takımda, ana lider (lider GID {0}, ana {1} üye, ikinci {2} üye); kipler ana {3}, ikinci {4}",
                     A().LeaderGid, A().Members.size(), B().Members.size(), TellModes(A()), TellModes(B())));
    }

    // ---- how they share

    Routine ShareByLeader()
    {
        if (!A().IsLeader())
            co_return Fail(Format("7c paylaşım kipi (iki istemci): ana karakter lider değil (lider GID {0})", A().LeaderGid));
        // One mode is turned at a time and put back before the other. From 0/0 the leader sends
        // {0, 1}, {0, 0}, {1, 0} and {0, 0}.
        const int32_t exp = A().ExpMode, item = A().ItemMode, exp1 = Other(exp), item1 = Other(item);
        Step(Format("7c başlangıç kipi: lider deneyim {0} / eşya {1}{2}, üye {3} / {4}{5}", exp, item,
                    A().DistribKnown ? "" : " (sunucudan gelmemişti)", B().ExpMode, B().ItemMode,
                    B().DistribKnown ? "" : " (gelmemişti)"));
        co_await Share(exp, item1, Format("eşya kipi {0} → {1}", item, item1));
        // There is nothing to put back if the change did not arrive at the leader. The same holds
        // for the experience mode below.
        if (_modeOk)
            co_await Share(exp, item, Format("eşya kipi geri {0} → {1}", item1, item));
        co_await Share(exp1, item, Format("deneyim kipi {0} → {1}", exp, exp1));
        if (_modeOk)
            co_await Share(exp, item, Format("deneyim kipi geri {0} → {1}", exp1, exp));
        if (!HasModes(A(), exp, item))
            Fail(Format("7c UYARI: kip başlangıca dönmedi (şimdi {0} / {1}, başta {2} / {3}); takım 7e'de dağıtılıyor",
                        A().ExpMode, A().ItemMode, exp, item));
    }

    // The text is taken by value, so it lives in the routine's own frame for as long as the waits
    // last.
    Routine Share(int32_t exp, int32_t item, std::string what)
    {
        const int32_t before = A().DistribReturns, beforeB = B().DistribReturns;
        Listen();
        std::string why;
        const bool isSent = Taken(A().SetDistribution(exp, item), why);
        // Ends early only when the leader has a new answer and the member shows the new modes;
        // otherwise the 5 seconds run out and the tests below sort out which side is lacking.
        co_await Await([&] { return A().DistribReturns > before && HasModes(B(), exp, item); }, 5);
        // Cleared before the early returns, so that a failed attempt does not leave the success of
        // the previous one standing.
        _modeOk = false;
        if (!isSent || _seenByA->Sent(SetModes) != 1)
            co_return Fail(Format("7c {0}: 4688 gitmedi (SetDistribution {1}, lider {2})", what, isSent, A().IsLeader()));
        // Silence means that neither counter moved. If only one did, the checks below name the
        // side that missed it.
        if (A().DistribReturns == before && B().DistribReturns == beforeB)
            co_return Fail(Format("7c {0}: sunucu yanıtı yok (5 sn): giden 4688 {{{1}, {2}}}, lider gelen [{3}], üye gelen [{4}]",
                                  what, exp, item, Dump(*_seenByA), Dump(*_seenByB)));
        // Only the leader's side decides. A member who did not follow is reported, but the old
        // mode is still sent back.
        _modeOk = HasModes(A(), exp, item);
        Check(A().DistribReturns > before && _modeOk,
              Format("7c {0}: 4688 {{{1}, {2}}} → LİDERDE 13845 (sayaç {3} → {4}), kip deneyim {5} / eşya {6}", what, exp, item,
                     before, A().DistribReturns, A().ExpMode, A().ItemMode));
        Check(HasModes(B(), exp, item),
              Format("7c {0}: ÜYEDE de aynı kip: deneyim {1} / eşya {2} (13845 sayaç {3} → {4}, üye gelen [{5}])", what,
                     B().ExpMode, B().ItemMode, beforeB, B().DistribReturns, Dump(*_seenByB)));
        Check(_seenByA->ToldKey("9366:P1-5"), "7c lider yeni kipi sohbette okur");
    }

    /// The client doesn't ask for it, and the server would not listen.
    Routine TryAsMember()
    {
        if (B().IsLeader())
            co_return Fail("7d üyenin kip denemesi: ikinci karakter lider");
        const int32_t exp = A().ExpMode, item = A().ItemMode, other = Other(item), before = A().DistribReturns,
                      beforeB = B().DistribReturns;
        Listen();
        std::string why;
        // The module is asked first and has to decline by itself; the raw message further down
        // goes around it to test the server.
        const bool isSent = Taken(B().SetDistribution(exp, other), why);
        Check(!isSent, Format("7d üye ZelkTeam.SetDistribution({0}, {1}) = {2}{3} — lider olmayan dal: {4}", exp, other, isSent,
                              why.empty() ? "" : " (" + why + ")",
                              isSent ? "ileti GİTTİ" : "sessiz, ileti gitmez (orijinal: kutu yalnız liderde)"));
        _b->Send(Net::CmdRaw{.Cmd = SetModes, .P1 = uint16_t(exp), .P2 = uint16_t(other), .Note = "F2 tezgâh: üyeden ham 4688"});
        // The expected outcome is that nothing happens, so there is no event to wait for and the
        // full 3 seconds pass.
        co_await Seconds(3);
        // Both sides have to keep the modes. A side that was never told its modes fails here too,
        // because HasModes asks for DistribKnown.
        const bool isKept = HasModes(A(), exp, item) && HasModes(B(), exp, item);
        Check(isKept,
              Format("7d üyeden ham 4688 {{{0}, {1}}} → sunucu: {2}; lider 13845 sayacı {3} → {4}, üye {5} → {6}; lider gelen "
                     "[{7}], üye gelen [{8}]; son bildirim: {9}",
                     exp, other, isKept ? "kip değişmedi" : "KİPİ DEĞİŞTİRDİ (lider denetimi yok!)", before, A().DistribReturns,
                     beforeB, B().DistribReturns, Dump(*_seenByA), Dump(*_seenByB), LastNotice()));
        if (isKept)
            co_return;
        Try(A().SetDistribution(exp, item));
        // Waiting for the item mode is enough, as the member's message carried the old experience
        // mode.
        co_await Await([&] { return A().ItemMode == item; }, 5);
        Step(Format("7d lider kipi geri aldı: {0} / {1}", A().ExpMode, A().ItemMode));
    }

    Routine Dissolve()
    {
        std::string why;
        const auto areAlone = [this] { return !A().InTeam() && !B().InTeam(); };
        if (areAlone()) {
            Step("7e hesaplar takımda değil");
        } else {
            // Disband is tried only by a leader, because the second half of the condition is not
            // run otherwise. If nothing was sent and the first player is still in a team, he
            // leaves it instead.
            const bool isSent = A().IsLeader() && Taken(A().Disband(), why);
            if (!isSent && A().InTeam())
                Try(A().Leave());
            // Only the first player acts, but both must be out: the second one's team has to end
            // through the server's word.
            co_await Await(areAlone, 6);
            Check(areAlone(),
                  areAlone()
                      ? std::string("7e takım ") + (isSent ? "dağıtıldı (4221 {1})" : "bırakıldı") + ": iki hesap da takımsız"
                      : Format("7e takımı dağıtma: sunucu yanıtı yok: ana {0}, ikinci {1}",
                               A().InTeam() ? "hâlâ takımda" : "çıktı", B().InTeam() ? "hâlâ takımda" : "çıktı"));
        }
        // This is the player's own Leave, not the team's. It gets half a second before the object
        // is destroyed, and after that B() must not be used.
        _b->Leave();
        co_await Seconds(0.5);
        _b = nullptr;
        Step("7e ikinci bağlantı kapatıldı");
    }
};

const Scenario::Entry<LiveTeam> liveTeam({.Kind = ScenarioKind::Hosted, .Host = LivePart::Host, .Order = 7});

}

}
