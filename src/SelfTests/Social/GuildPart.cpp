/*
 * Takes a guild from its founding to its end, in two parts that share GuildBase. GuildPart founds
 * the guild or goes on with the one A already leads, brings the joiner in by invitation and
 * approval, then checks the member list and the chat. GuildEndPart lets the member leave and A
 * dissolve it. As the guild outlives the first part, a former run may have left it behind, and
 * Play skips the steps that are already done. Error codes from both sides gather in `_errors`, so
 * that a wait can end as soon as something is refused.
 */
#include "Base/Find.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Social/ZelkGuild.h"
#include "SelfTests/Records.h"
#include "SelfTests/Social/SocialPart.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Protocol::Game::ChatChannel;
using Protocol::Game::CorpsApplyInfo;
using Protocol::Game::CorpsInvite;
using Social::ZelkGuild;
using Systems::ZelkSystemSet;

namespace {

constexpr const char* GuildName = "u17lonca";

/// What both parts share: the guild of A, and who joins it. That is C if he is there; the texts call him B all the same.
class GuildBase : public SocialPart {
protected:
    bool IsC() const { return HasC(); }
    ZelkSystemSet* GuildJoiner() const { return IsC() ? SC : SB; }
    ZelkGuild& A() const { return *SA->Guild; }
    ZelkGuild& B() const { return *GuildJoiner()->Guild; }
    std::string Joiner() const { return GuildJoiner()->Link.SelfName(); }
    // Equal ids alone would not do: two players without a guild could hold the same value, so
    // InGuild is asked first.
    bool IsTogether() const { return B().InGuild() && B().CorpsId == A().CorpsId; }
};

/// A founds a guild and takes the other one in; they talk there.
class GuildPart final : public GuildBase {
    Routine Play() override;
    Routine GuildKnown(ZelkSystemSet* set, std::string who);
    Routine Found();
    Routine Join();
    Routine CheckMembers();
    Routine Talk();
    std::string Errors() const { return List(_errors, ","); }

    std::vector<uint16_t> _errors;    // of both, since something was asked
};

const SocialPart::Entry<GuildPart> guildPart("lonca");

Routine GuildPart::Play()
{
    Step(Format("lonca üye adayı (metinlerde 'B'): '{0}' ({1} hesabı)", Joiner(), IsC() ? "C" : "B"));
    co_await SocialPlace(IsC());
    co_await GuildKnown(SA, "A");
    co_await GuildKnown(GuildJoiner(), "B");
    // One handler serves both sides, so the codes do not tell whose they are. The subscriptions
    // last until the end of Play and therefore also cover Found and Join.
    const auto note = [this](uint16_t code, const std::string&) { _errors.push_back(code); };
    const Base::Subscription ofA = A().Error.Subscribe(note), ofB = B().Error.Subscribe(note);

    // A stands in one of three places: a plain member ends the part, a leader keeps his guild, and
    // a player without one founds it.
    if (A().InGuild() && !A().IsLeader())
        co_return Fail("A başka bir loncada üye ('" + A().Name() + "') — lonca bölümü atlandı");
    if (A().IsLeader())
        Step(Format("A zaten lider: '{0}' #{1} (önceki koşudan)", A().Name(), A().CorpsId));
    else
        co_await Found();
    const auto* const info = A().OwnInfo();
    Check(info && info->LeaderId == Gid(SA),
          info ? Format("45: '{0}' lider {1} {2}/{3}", info->Name, info->LeaderId, info->MemberCount, info->MaxMembers)
               : "45: '' lider  /");
    if (IsTogether())
        Step("B zaten bu loncada (önceki koşu)");
    else if (B().InGuild())
        Fail(Format("B başka bir loncada (#{0}) — davet adımı atlandı", B().CorpsId));
    else
        co_await Join();
    // Catches both a joiner who sits in another guild and a Join that did not succeed; the member
    // list and the chat make sense only with both inside.
    if (!IsTogether())
        co_return;
    co_await CheckMembers();
    co_await Talk();
    json.Set("corps", A().CorpsId).Set("members", int32_t(A().Members.size()));
}

Routine GuildPart::GuildKnown(ZelkSystemSet* set, std::string who)
{
    // Until Known is set, InGuild says nothing reliable. A player without a guild is done after
    // this, as there is no information to wait for.
    co_await PeerWait([=] { return set->Guild->Known; }, 8, who + " girişte NUPL_FACTION_ID");
    if (!set->Guild->InGuild())
        co_return;
    set->Guild->QueryInfo();
    set->Guild->QueryStructure();
    co_await PeerWait([=] { return set->Guild->OwnInfo() != nullptr; }, 4, who + " lonca bilgisi");
}

Routine GuildPart::Found()
{
    std::string why;
    // The name with capitals and a space must be refused by the check alone, before anything is
    // asked of the server.
    const bool takesName = Taken(A().CanCreate("Büyük Harf"), why);
    Check(!takesName, "ön denetim: geçersiz ad reddedildi (" + why + ")");
    co_await EnsureItem(ZelkGuild::CreateItem);
    // Old codes would end the wait below at once, so the list is emptied right before the request.
    _errors.clear();
    const bool isAsked = Taken(A().Create(GuildName), why);
    Check(isAsked, Format("A lonca kur '{0}' ({1})", GuildName, why));
    if (!isAsked)
        co_return;
    // Either a guild or an error ends the wait; which of them it was is settled by the check that
    // follows.
    co_await WaitFor([this] { return A().InGuild() || !_errors.empty(); }, 8, "kurma sonucu");
    Check(A().IsLeader(), Format("kuruldu: lonca #{0} rütbe {1}, hatalar [{2}]", A().CorpsId, A().Rank, Errors()));
    co_await WaitFor([this] { return A().OwnInfo() && !A().Members.empty(); }, 5, "45 + 46 (kurma sonrası)");
    Step(Format("kurma eşyası kalan {0}", inventory->CountInBag(ZelkGuild::CreateItem)));
}

Routine GuildPart::Join()
{
    int32_t answers = 0;
    bool isAccepted = false;
    // Counts answers apart from their content, so that a refusal ends the wait too and then fails
    // the check on isAccepted.
    const Base::Subscription answered = A().InviteAnswered.Subscribe([&](bool accepted, uint32_t) {
        answers++;
        isAccepted = accepted;
    });
    _errors.clear();
    std::string why;
    const bool isInvited = Taken(A().InvitePlayer(Joiner()), why);
    Check(isInvited, "A → '" + Joiner() + "' lonca daveti (" + why + ")");

    // Finds the invitation by A's name, as there may be others, and returns a copy that stays
    // valid while the list changes.
    const auto invite = [this] {
        const auto found = std::ranges::find(B().Invites, NameA(), &CorpsInvite::LeaderName);
        return found == B().Invites.end() ? std::nullopt : std::optional(*found);
    };
    co_await PeerWait([&] { return invite() || !_errors.empty(); }, 10, "B'de 13276 lonca daveti");
    const std::optional<CorpsInvite> invited = invite();
    if (!invited)
        co_return Fail("lonca daveti B'ye ulaşmadı (hatalar [" + Errors() + "])");
    const bool isAnswered = Taken(B().AnswerInvite(*invited, true), why);
    Check(isAnswered, Format("B daveti kabul ({0}), lider RoleID {1}", why, invited->LeaderRoleId));
    co_await WaitFor([&] { return answers > 0 || !_errors.empty(); }, 8, "A'da 13277");
    Check(isAccepted, Format("13277 {{1}}: B kabul etti{0}", _errors.empty() ? "" : " (hatalar [" + Errors() + "])"));

    // Accepting does not yet make B a member: he shows up among A's applications, and A has to
    // approve him there. The list is asked for, and B is found in it by his global id.
    A().QueryApplies();
    const uint32_t joiner = Gid(GuildJoiner());
    co_await WaitFor([&] { return Base::FindBy(A().Applies, &CorpsApplyInfo::RoleId, joiner) != nullptr; }, 5,
                     "49: başvurularda B");
    const bool isApproved = Taken(A().Approve(joiner), why);
    Check(isApproved, "A başvuruyu onaylar (" + why + ")");
    co_await PeerWait([this] { return IsTogether(); }, 8, "B NUPL_FACTION_ID {lonca, 9}");
}

Routine GuildPart::CheckMembers()
{
    Check(B().Rank == Protocol::Game::CorpsRank::Member, Format("B rütbe {0} (9 = üye)", B().Rank));
    // Asked for again because A's list may date from before the joiner came in.
    A().QueryStructure();
    co_await WaitFor([this] { return A().Member(Gid(SA)) && A().Member(Gid(GuildJoiner())); }, 5, "46: A ve B üye listesinde");
    std::vector<std::string> members;
    for (const auto& member : A().Members)
        members.push_back(Format("'{0}' r{1}{2}", member.Name, member.Rank, member.Online ? " çevrimiçi" : ""));
    Step("A lonca üyeleri: " + Base::Join(members, ", "));
}

Routine GuildPart::Talk()
{
    // Both records must exist before the first line is sent. The second follows whoever joined, C
    // or B.
    const Records atA(*this), atB(*this, IsC() ? *PC : *PB);
    std::string why;
    const bool saysA = Taken(A().Chat("P17 lonca selam A"), why);
    Check(saysA, "A lonca sohbeti (" + why + ")");
    co_await PeerWait([&] { return atB.Heard(ChatChannel::Corps, "P17 lonca selam A"); }, 8, "B A'nın lonca sohbetini aldı");
    const bool saysB = Taken(B().Chat("P17 lonca selam B"), why);
    Check(saysB, "B lonca sohbeti (" + why + ")");
    co_await WaitFor([&] { return atA.Heard(ChatChannel::Corps, "P17 lonca selam B"); }, 8, "A B'nin lonca sohbetini aldı");
    // Has to be refused because A spoke a moment ago. It relies on his first line being less than
    // 5 seconds old, after both lines have been waited for.
    const bool saysMore = Taken(A().Chat("hemen ikinci"), why);
    Check(!saysMore, "ön denetim: 5 sn bekleme (" + why + ")");

    // Checks what A knows of the joiner as a player, apart from the member list. The entry may be
    // missing, so it is tested before its id is read.
    const auto other = A().Others.find(SA->Link.FindPlayer(Joiner()));
    const bool isKnown = other != A().Others.end();
    Check(isKnown && other->second.CorpsId == A().CorpsId,
          Format("A B'nin lonca kimliğini görüyor: {0}", isKnown ? other->second.CorpsId : 0));
}

/// The guild's end: the member leaves, and A dissolves it.
class GuildEndPart final : public GuildBase {
    Routine Play() override;
    Routine LeaveGuild();
};

const SocialPart::Entry<GuildEndPart> end("lonca_son");

Routine GuildEndPart::Play()
{
    co_await SocialPlace();
    // A joiner who leads a guild himself is left alone, since a leader cannot simply leave, as the
    // check on A below shows.
    if (B().InGuild() && !B().IsLeader())
        co_await LeaveGuild();
    if (!A().IsLeader())
        co_return;
    std::string why;
    // Has to come before Disband, while A is still the leader and the refusal can be seen.
    const bool leaves = Taken(A().Leave(), why);
    Check(!leaves, "ön denetim: lider ayrılamaz (" + why + ")");
    const bool isAsked = Taken(A().Disband(), why);
    Check(isAsked, "A loncayı dağıtır (" + why + ")");
    co_await WaitFor([this] { return !A().InGuild(); }, 6, "A loncasız ({0, 1})");
}

Routine GuildEndPart::LeaveGuild()
{
    std::string left, why;
    // Only a departure of one's own will is noted. The wait below also compares the name, so
    // another member who leaves does not pass for the joiner.
    const Base::Subscription heard = A().MemberRemoved.Subscribe([&](const std::string& name, bool byHimself) {
        if (byHimself)
            left = name;
    });
    const bool isAsked = Taken(B().Leave(), why);
    Check(isAsked, "B loncadan ayrılır (" + why + ")");
    // The departure is confirmed twice: first in the joiner's own state, then by the notice that
    // reaches A.
    co_await PeerWait([this] { return !B().InGuild(); }, 6, "B NUPL_FACTION_ID {−1, −1}");
    co_await WaitFor([&] { return left == Joiner(); }, 5, "A'da {0, 7, 1} B ayrıldı");
}

}

}
