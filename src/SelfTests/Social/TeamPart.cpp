/*
 * Takes a team from the first invitation to its end and compares what the members know at each
 * step. Play clears old teams, reads the ids, forms the pair A and B, and adds C if he is
 * connected. The later order is binding: HandOver makes B the leader, which KickC needs for its
 * kick, and Dissolve then has A leave the remaining pair. Requests that must be refused are tested
 * beside those that must succeed.
 */
#include "Features/Social/ZelkSocialWorld.h"
#include "Features/Social/ZelkTeam.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "SelfTests/Records.h"
#include "SelfTests/Social/SocialPart.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Social::ZelkTeam;
using Social::ZelkTeamAsk;
using Social::ZelkTeamMember;
using Systems::ZelkSystemSet;

namespace {

/// A team of three, from the first invitation to the last who leaves.
class TeamPart final : public SocialPart {
    Routine Play() override;
    Routine TeamLeaveAll();
    Routine AcceptTeam(ZelkSystemSet* set, std::string from, std::string who);
    Routine InviteC();
    void CheckMembers();
    Routine Talk();
    Routine ShowPositions();
    Routine ShowMarkers();
    Routine HandOver();
    Routine KickC();
    Routine Dissolve();

    // Gives an empty text for a missing member, so that the message of a failed check can still be
    // built.
    static std::string Tell(const ZelkTeamMember* member) { return member ? member->ToString() : ""; }
    ZelkTeam& A() const { return *SA->Team; }
    ZelkTeam& B() const { return *SB->Team; }
    Engine::Ref<Social::ZelkSocialWorld> _overlay;
    // Gids, read in Play once old teams have been left. The member list, the leader, the handover
    // and the kick go by them, while the markers above the heads go by crid.
    uint32_t _a = 0, _b = 0, _c = 0;
};

const SocialPart::Entry<TeamPart> teamPart("takim");

Routine TeamPart::Play()
{
    co_await SocialPlace(CReady());
    // A team left over from before would upset the exact member counts of 2 and 3 that are awaited
    // below.
    co_await TeamLeaveAll();
    _a = Gid(SA);
    _b = Gid(SB);
    _c = Gid(SC);

    std::string why;
    // A refusal is the pass here: A must not be able to invite himself, and the reason goes into
    // the message.
    const bool takesItself = Taken(A().Invite(SA->Link.SelfCrid, _a), why);
    Check(!takesItself, "ön denetim: kendini davet reddedildi (" + why + ")");
    hasJson = Taken(A().InvitePlayer(NameB()), why);
    Check(hasJson, "A → '" + NameB() + "' takım daveti (" + why + ")");
    if (!hasJson)
        co_return;
    co_await AcceptTeam(SB, NameA(), "B");
    // Both lists are asked, because A knowing of two members does not show that B does.
    co_await WaitFor([this] { return A().Members.size() == 2 && B().Members.size() == 2; }, 8,
                     "takım kuruldu (13351 iki üye, iki tarafta)");
    Check(A().IsLeader() && B().LeaderGid == _a, Format("lider A: A {0}, B'de lider GID {1}", A().IsLeader(), B().LeaderGid));

    if (CReady())
        co_await InviteC();
    else
        Skip("takım: üçüncü üye adımları", "C bağlantısı yok");
    co_await Seconds(1);
    CheckMembers();
    co_await Talk();
    co_await ShowPositions();
    co_await ShowMarkers();
    co_await HandOver();
    // C can be connected and still not be in the team, for instance when his invitation was
    // refused.
    if (CReady() && SC->Team->InTeam())
        co_await KickC();
    co_await Dissolve();
}

Routine TeamPart::TeamLeaveAll()
{
    // The set of C may be null when he is not connected, so it is tested before its team is
    // touched.
    for (const ZelkSystemSet* const set : {SA, SB, SC})
        if (set && set->Team->InTeam())
            Try(set->Team->Leave());
    co_await Seconds(1.5);
}

// Waits for a request from the named player and accepts it for the owner of the set. The two
// strings are taken by value, so they live in the coroutine and hold through its waits whatever
// the caller passed.
Routine TeamPart::AcceptTeam(ZelkSystemSet* set, std::string from, std::string who)
{
    // Searches again on each call and returns a copy, because the list of requests can change
    // while the coroutine waits. Matching by name keeps a request from somebody else from being
    // answered.
    const auto ask = [&] {
        const auto& all = set->Team->Incoming;
        const auto found = std::ranges::find_if(all, [&](const ZelkTeamAsk& each) { return each.Requester.Name == from; });
        return found == all.end() ? std::nullopt : std::optional(*found);
    };
    co_await PeerWait([&] { return ask().has_value(); }, 8, who + "'de 13173 takım daveti");
    const std::optional<ZelkTeamAsk> asked = ask();
    // The wait can run out, so a missing request ends the step here before it is read.
    if (!asked)
        co_return;
    Check(asked->IsInvite(), Format("{0} davet aldı: {1}", who, asked->ToString()));
    std::string why;
    const bool isAnswered = Taken(set->Team->Answer(*asked, true), why);
    Check(isAnswered, who + " kabul (" + why + ")");
}

Routine TeamPart::InviteC()
{
    // FindPlayer gives 0 while A does not see C; in that case C is first brought near him.
    if (SA->Link.FindPlayer(NameC()) == 0)
        co_await CcNearA(PC, -1.5f);
    co_await PeerWait([this] { return SA->Link.FindPlayer(NameC()) != 0; }, 8, "A C'yi görüyor", Soft);
    std::string why;
    const bool isInvited = Taken(A().InvitePlayer(NameC()), why);
    Check(isInvited, "A → '" + NameC() + "' takım daveti (" + why + ")");
    if (!isInvited)
        co_return;
    co_await AcceptTeam(SC, NameA(), "C");
    // The count of three is confirmed by the inviter and by the new member; B's list is not asked
    // here.
    co_await WaitFor([this] { return A().Members.size() == 3 && SC->Team->Members.size() == 3; }, 8, "üç kişilik takım");
}

void TeamPart::CheckMembers()
{
    const ZelkTeamMember *const a = A().Member(_a), *const b = A().Member(_b);
    // B must be visible and alive with known limits, so an entry that holds just his name does not
    // pass.
    Check(b && b->Visible && b->MaxHp > 0 && b->Hp > 0 && b->MaxMp > 0, "A'da B üye kaydı: " + Tell(b));
    Check(a && a->IsLeader && a->MaxHp > 0, "A'da kendi kaydı: " + Tell(a));
    std::vector<std::string> all;
    for (const ZelkTeamMember& member : A().Members)
        all.push_back(member.ToString());
    Step("A takım listesi: " + Base::Join(all, " | "));
    json.Set("members", int32_t(A().Members.size()));
    // If B's entry is missing, 0/0 is written instead of reading through a null pointer.
    json.Set("hpB", Format("{0:0}/{1:0}", b ? b->Hp : 0, b ? b->MaxHp : 0));
}

Routine TeamPart::Talk()
{
    constexpr auto channel = Protocol::Game::ChatChannel::Team;
    // The recording starts before A speaks, so the line cannot arrive unheard.
    const Records heard(*this, *PB);
    SA->Link.Say("P17 takim selam", uint16_t(channel));
    co_await PeerWait([&] { return heard.Heard(channel, "P17 takim selam") != nullptr; }, 6, "B A'nın takım sohbetini aldı");
}

Routine TeamPart::ShowPositions()
{
    int32_t updates = 0;
    {
        // Subscribed before the query so that a quick answer is counted. The braces end the
        // subscription as soon as the wait is over, while the counter it writes to still exists.
        const Base::Subscription heard = A().PositionsUpdated.Subscribe([&] { updates++; });
        Try(A().QueryPositions());
        co_await WaitFor([&] { return updates > 0; }, 5, "13549 üye konumları");
    }
    const ZelkTeamMember* const b = A().Member(_b);
    Check(b && b->HasPos, Format("B konumu: ({0:0.##}, {1:0.##})", b ? b->X : -1, b ? b->Z : 0));
}

Routine TeamPart::ShowMarkers()
{
    _overlay = Engine::FindAny<Social::ZelkSocialWorld>();
    co_await PB->Tp({603.7f, 682.3f});
    co_await Seconds(0.8);
    // Looks B up on each try instead of keeping a reference, since he has just been moved and his
    // avatar on A's screen may be a new one.
    const auto marked = [this] {
        const auto b = FindOther(NameB());
        return _overlay && b && _overlay->HasMarker(b->crid);
    };
    co_await WaitFor(marked, 4, "B'nin başında takım göstergesi");
    const uint32_t self = client->Self->crid;
    const std::string text = _overlay ? _overlay->MarkerText(self).value_or("") : "";
    Check(_overlay && _overlay->HasMarker(self) && Base::Contains(text, "Lider"), "A'nın başında lider göstergesi: " + text);

    if (const auto b = FindOther(NameB())) {    // from the side, both heads in the picture
        const float apart = (b->Pos2() - Here()).Length();
        // The view moves back as the two stand further apart: a gap of 2 gives 6 + 1.6 × 2 = 9.2,
        // a gap of 5 gives 14 and is held at 12, and a gap of 0.5 gives 6.8 and is raised to 7.
        LookAt(b->Pos2(), std::clamp(6 + 1.6f * apart, 7.0f, 12.0f), 20, 90);
    }
    co_await Seconds(0.6);
    co_await Shot("takim_bas");
}

Routine TeamPart::HandOver()
{
    std::string why;
    const bool isAsked = Taken(A().Handover(_b), why);
    Check(isAsked, "liderliği B'ye devret (" + why + ")");
    if (isAsked)
        co_await WaitFor([this] { return A().LeaderGid == _b && B().IsLeader(); }, 6, "devir: iki tarafta lider = B");
    if (A().IsLeader())
        co_return;    // a kick would go out
    // A no longer leads, so this kick must be refused. Had it gone through, B would be out of the
    // team and the steps after this one would have nobody to work with.
    const bool kicks = Taken(A().Kick(_b), why);
    Check(!kicks, "ön denetim: lider olmayan atamaz (" + why + ")");
}

Routine TeamPart::KickC()
{
    constexpr uint16_t kicked = 3;
    // 0 stands for nothing heard yet, so the wait below ends with the first kind that is not 0.
    uint16_t reason = 0;
    {
        // The handler writes to a local variable, so the subscription is confined to this block
        // and ends before the result is judged.
        const Base::Subscription heard = SC->Team->SelfLeft.Subscribe([&](uint16_t kind) { reason = kind; });
        std::string why;
        // B does the kicking, because HandOver has given him the lead.
        const bool isAsked = Taken(B().Kick(_c), why);
        Check(isAsked, "B (lider) C'yi atar (" + why + ")");
        co_await PeerWait([&] { return reason != 0; }, 6, "C'de 13387 atıldın");
    }
    // The kind tells a kick from other ways of leaving, and the second half makes sure that C's
    // own team data agrees.
    Check(reason == kicked && !SC->Team->InTeam(), Format("C atıldı (13387 {0})", reason));
    co_await WaitFor([this] { return A().Members.size() == 2; }, 5, "A'da üye sayısı 2");
}

Routine TeamPart::Dissolve()
{
    std::string why;
    const bool isAsked = Taken(A().Leave(), why);
    Check(isAsked, "A takımdan ayrılır (" + why + ")");
    // A is not the leader any more, yet his leaving must end the team for both, because B would be
    // left alone in it.
    co_await WaitFor([this] { return !A().InTeam() && !B().InTeam(); }, 6, "ayrılma → takım dağıldı (13387/13357)");
    Check(!A().InTeam() && !B().InTeam(), "iki taraf da takımsız");
    co_await Seconds(0.4);
    Check(_overlay && !_overlay->HasMarker(client->Self->crid), "takımdan sonra gösterge kalktı");
}

}

}
