/*
 * Sends the player's team requests to the server after checking what can be known here. A method
 * that returns a Refusal gives an empty one when the message went out; otherwise it carries a
 * reason, or says that the matter has been dealt with by a notice or a log line. Sending leaves
 * the member list, leader, slots and distribution as they are: these change when the server's
 * messages come in. Requests held in Incoming are the exception, as answering one removes it at
 * once.
 */
#include "Features/Social/ZelkTeam.h"

#include "Base/Text.h"
#include "Game/Texts/ZelkWordFilter.h"

namespace Zelk::Social {

using namespace Protocol::Game;
using Base::Format;
using Base::Refusal;
using TeamRequests::TargetData;

namespace {

constexpr uint32_t OneselfText = 6857, NotLeaderText = 15375, FullText = 15373, AlreadyMemberText = 15394,
                   TeamInvitedText = 24413, DirtyNameText = 26768;

// The first parameter of messages that serve several requests.
constexpr uint16_t Expel = 0, Dissolve = 1;
constexpr uint16_t AcceptsInvites = 0, NewName = 1;
constexpr uint16_t MoveMember = 11;

}

Base::ToldNo ZelkTeam::Silent(std::string_view reason)
{
    // The reason goes to the log only, and the empty result tells the caller that it needn't show
    // one.
    Ev(Format("{0} (sessiz)", reason));
    return {};
}

/// The member, when the player leads him.
const ZelkTeamMember* ZelkTeam::Led(uint32_t gid, std::string_view request)
{
    const ZelkTeamMember* member = Member(gid);
    // The player himself is ruled out, so a leader can't expel himself or hand the lead to
    // himself.
    if (IsLeader() && member && gid != SelfGid())
        return member;
    Silent(Format("{0}: {1}", request, IsLeader() ? "böyle bir üye yok" : "lider değilsin"));
    return nullptr;
}

Refusal ZelkTeam::Invite(uint32_t targetCrid, uint32_t targetGid, std::string_view name)
{
    if (targetGid == 0)
        return Refusal::Told();
    // Comes before the other checks, so quick repeats on one target don't repeat the notices
    // either.
    if (!_lastAsk.Allows(targetGid))
        return Silent("takım daveti: 2 sn içinde aynı hedef");

    // The first case that fits gives the notice. Without a team the player may invite, and in a
    // full team even an invitation to a member reports that it is full.
    if (targetGid == SelfGid()) {
        Notice(OneselfText, "TK.44");
    } else if (InTeam() && !IsLeader()) {
        Notice(NotLeaderText, "TK.45");
    } else if (Full()) {
        Notice(FullText, "TK.45");
    } else if (const ZelkTeamMember* member = Member(targetGid)) {
        Notice(AlreadyMemberText, "TK.47", Masked(member->Name));
    } else {
        Link.Raw(FmiCmd::FMI_CTOS_ER_ASKTEAM, 0, None, None, TargetData(targetCrid, targetGid),
                 Format("takım daveti → GID {0}", targetGid));
        Notice(TeamInvitedText, "TK.48", Masked(name));
        return {};
    }
    return Refusal::Told();
}

Refusal ZelkTeam::InvitePlayer(std::string_view name)
{
    const auto player = Systems::SeenPlayer::ByName(Link, name);
    // The message needs both ids of the target, and a name can be turned into them only for a
    // player who has been seen.
    return player ? Invite(player->Crid, player->Gid, name) : Silent(Format("takım daveti: '{0}' görünmüyor", name));
}

void ZelkTeam::CancelAsk(uint32_t targetCrid, uint32_t targetGid)
{
    // The same command as an invitation; the kind in the first parameter makes it a withdrawal.
    Link.Raw(FmiCmd::FMI_CTOS_ER_ASKTEAM, TeamAskKind::Withdrawn, None, None, TargetData(targetCrid, targetGid),
             Format("takım isteğini geri al → GID {0}", targetGid));
}

// Taken by value, because Forget removes the request from the list and a reference into that list
// would not survive it.
Refusal ZelkTeam::Answer(ZelkTeamAsk ask, bool accept)
{
    if (!IsPending(ask))
        return "bekleyen istek yok";
    // These refusals come before Forget, so the request stays pending and can be answered later.
    if (accept && ask.IsInvite() && InTeam())
        return "zaten takımdasın";
    if (accept && !ask.IsInvite() && IsLeader() && Full()) {
        Notice(FullText, "TK.45");
        return Refusal::Told();
    }
    Forget(ask);
    SendAnswer(ask, accept, Format("takım isteğine {0} '{1}'", accept ? "kabul" : "ret", ask.Requester.Name));
    return {};
}

/// Who wants to join doesn't wait for ever. An invitation needs no answer, nor does who is in the team by now.
void ZelkTeam::Decline(const ZelkTeamAsk& ask)
{
    if (ask.IsInvite() || Member(ask.Requester.GlobalId))
        Forget(ask);
    else
        Answer(ask, false).Drop();    // one that was withdrawn needs no answer
}

void ZelkTeam::SendAnswer(const ZelkTeamAsk& ask, bool accept, std::string note)
{
    // Sends back the kind and both ids of the requester, with 1 for yes and 0 for no. It doesn't
    // look at Incoming, so OnAsk can use it for requests that were not queued.
    Link.Raw(FmiCmd::FMI_CTOS_ER_ASKTEAM_RETURN, ask.Kind, accept, None, TargetData(ask.Requester.Crid, ask.Requester.GlobalId),
             std::move(note));
}

Refusal ZelkTeam::Leave()
{
    if (!InTeam())
        return Silent("takımdan ayrıl: takımda değilsin");
    // The team is cleared in OnSelfLeft, not here.
    Link.Raw(FmiCmd::FMI_CTOS_ER_LEAVE_TEAM, None, None, None, {}, "takımdan ayrıl");
    return {};
}

Refusal ZelkTeam::Kick(uint32_t gid)
{
    const ZelkTeamMember* member = Led(gid, "takımdan at");
    if (!member)
        return Refusal::Told();
    Link.Raw(FmiCmd::FMI_CTOS_ER_DISMISS_TEAM, Expel, None, None, TargetData(member->Crid, gid),
             Format("takımdan at '{0}'", member->Name));
    return {};
}

Refusal ZelkTeam::Disband()
{
    if (!IsLeader())
        return Silent("takımı dağıt: lider değilsin");
    // Shares its command with Kick; the first parameter tells them apart, and here the player's
    // own ids are the target.
    Link.Raw(FmiCmd::FMI_CTOS_ER_DISMISS_TEAM, Dissolve, None, None, TargetData(Link.SelfCrid, SelfGid()), "takımı dağıt");
    return {};
}

Refusal ZelkTeam::Handover(uint32_t gid)
{
    if (!Led(gid, "liderliği devret"))
        return Refusal::Told();
    // A parameter holds 16 bits, so the gid goes as two halves.
    Link.Raw(FmiCmd::FMI_CTOS_ER_HANDOVER_CAPTAIN, FeatureWire::High(gid), FeatureWire::Low(gid), None, {},
             Format("liderliği devret → GID {0}", gid));
    return {};
}

Refusal ZelkTeam::SetDistribution(int32_t expMode, int32_t itemMode)
{
    if (!IsLeader())
        return Silent("dağılım: lider değilsin");
    // ExpMode and ItemMode stay as they are until OnDistribution brings the new values.
    Link.Raw(FmiCmd::FMI_CTOS_ER_SETTEAM_DISTRIBTYPE, uint16_t(expMode), uint16_t(itemMode), None, {},
             Format("dağılım deneyim {0} eşya {1}", expMode, itemMode));
    return {};
}

Refusal ZelkTeam::Rename(std::string_view name)
{
    if (!InTeam() || name.empty())
        return Silent(InTeam() ? "takım adı: boş" : "takım adı: takımda değilsin");
    if (Game::ZelkWordFilter::IsHardcore(name)) {
        Notice(DirtyNameText, "G-X");
        return Refusal::Told();
    }
    // The length is in UTF-16 units with one for the terminator: "Takım" has five letters and
    // sends 6.
    Link.Raw(FmiCmd::FMI_CTOS_ER_SET_TEAM_INFO, NewName, uint16_t(Base::Utf16Length(name) + 1), None,
             FeatureWire::TerminatedText(name), Format("takım adı '{0}'", name));
    return {};
}

void ZelkTeam::SetAcceptInvites(bool on)
{
    // Takes effect here at once, as OnAsk refuses requests by this flag without waiting for the
    // server.
    RejectInvites = !on;
    Link.Raw(FmiCmd::FMI_CTOS_ER_SET_TEAM_INFO, AcceptsInvites, on, None, {}, Format("davet kabul bayrağı {0}", int(on)));
}

Refusal ZelkTeam::QueryPositions()
{
    if (!IsLeader())
        return "yalnız lider sorgulayabilir";
    Link.Raw(FmiCmd::FMI_CTOS_ER_GET_TEAM_MEMBER_POS, None, None, None);
    // Counted from the sending, not from the answer.
    _nextPosQuery = Link.Now() + PosQueryInterval;
    return {};
}

void ZelkTeam::RequestInfo() { Link.Raw(FmiCmd::FMI_CTOS_ER_RESEND_TEAMINFO, None, None, None, {}, "takım bilgisini iste"); }

bool ZelkTeam::RequestTeamInfo(uint32_t teamId)
{
    if (Link.InWorld)
        Link.Raw(FmiCmd::FMI_CTOS_ER_GET_TEAM_INFO, None, None, None, ArchiveExtensions::Pack(teamId),
                 Format("4737 takım {0} bilgisi", teamId));
    // True means that it was sent; outside the world nothing goes out.
    return Link.InWorld;
}

bool ZelkTeam::MarkWhither(uint32_t sceneRaw, int32_t sectionX, int32_t sectionZ)
{
    if (Link.InWorld)
        Link.Raw(FmiCmd::FMI_CTOS_ER_TEAM_WHITHER, uint16_t(sectionX), uint16_t(sectionZ), 0, ArchiveExtensions::Pack(sceneRaw),
                 Format("4537 takım hedefi ({0}, {1})", sectionX, sectionZ));
    return Link.InWorld;
}

bool ZelkTeam::ChangeMemberPos(int32_t src, int32_t dst)
{
    const auto moved = std::ranges::find(Members, src, &ZelkTeamMember::Slot);
    // The moved slot must hold a member, which also makes it valid to read moved below.
    if (!IsLeader() || src < 0 || dst < 0 || src == dst || moved == Members.end())
        return false;
    // The target slot may be empty, and then -1 goes in place of a gid. Otherwise both members are
    // named. The slots held here change only in OnSlots.
    const auto other = std::ranges::find(Members, dst, &ZelkTeamMember::Slot);
    Link.Raw(FmiCmd::FMI_CTOS_ER_OPRATE_TEAM, MoveMember, uint16_t(src), uint16_t(dst),
             TeamRequests::MemberPosData(int32_t(moved->Gid), other == Members.end() ? -1 : int32_t(other->Gid)),
             Format("diziliş: yuva {0} → {1}", src, dst));
    return true;
}

}
