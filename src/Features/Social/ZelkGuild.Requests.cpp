/*
 * Turns what the player wants from the guild into messages to the server. Each request first
 * checks the state ZelkGuild holds, and either reports why nothing goes out or sends one message
 * through Op, OwnOp or Link.Raw. The server's replies come back later through OnRaw, so a
 * successful return means sent, not granted. CorpsId and Rank are not changed here; SetFaction
 * does that when the server reports it.
 */
#include "Features/Social/ZelkGuild.h"

#include "Features/Combat/ZelkBattleScenes.h"
#include "Game/Client/ZelkFormulaCfg.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Notices/ZelkRollMsg.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"

namespace Zelk::Social {

using namespace Protocol::Game;
using ArchiveExtensions::Pack;
using Base::Format;
using Base::Refusal;
using UI::ZelkNoticeOut::Kind;
using UI::ZelkNoticeOut::T;
namespace Rules = UI::ZelkW5GuildTexts;

namespace {

// The same value AnnounceVersion and MoneyLogVersion start with, which lets QueryMoneyLog test
// whether a complete log has arrived yet.
constexpr int32_t AnyVersion = -1;
constexpr int32_t PrisonScene = 5;
constexpr uint32_t InviteSelfText = 35524, InviteNoGuildText = 10608, InviteNoRightText = 11570, InviteMemberText = 90738,
                   InviteLowLevelText = 90739, InvitedText = 90737;

Refusal GuildRefuses(uint16_t error) { return {ZelkGuild::ErrorText(error), ZelkGuild::ErrorTextId(error)}; }

bool Among(uint16_t op, std::initializer_list<uint16_t> ops) { return std::ranges::count(ops, op) > 0; }

}

// Checks nothing itself. The id travels as two parameters, high half first, and need not be the
// own guild: Create puts the player's gid there, AllyOp another guild.
void ZelkGuild::Op(uint16_t op, uint32_t id, std::string body, std::string note)
{
    const auto [high, low] = CorpsRequests::IdParas(id);
    Link.Raw(FmiCmd::FMI_CTOS_ER_CORPS_OP_MSG, op, high, low, std::move(body), std::move(note));
}

// Fills in CorpsId as the id. Outside a guild nothing is sent and the result is false.
bool ZelkGuild::OwnOp(uint16_t op, std::string body, std::string note)
{
    if (InGuild())
        Op(op, CorpsId, std::move(body), std::move(note));
    return InGuild();
}

// ---- coming and going

Refusal ZelkGuild::CanCreate(std::string_view name) const
{
    const Verdict verdict = Rules::CreateCheck(InGuild(), name);
    return verdict.Ok() ? Refusal() : Refusal(T(verdict.Id), verdict.Id);
}

Refusal ZelkGuild::Create(std::string_view name)
{
    if (Refusal no = CanCreate(name))
        return no;
    // OwnOp would send nothing here, since a founder has no guild yet. The player's own gid takes
    // the place of the guild id.
    Op(CorpsOp::Create, SelfGid(), CorpsRequests::NameData(name), Format("lonca kur '{0}'", name));
    return {};
}

Refusal ZelkGuild::Disband()
{
    // IsLeader includes InGuild, so OwnOp below is sure to send and its result can be dropped.
    if (!IsLeader())
        return GuildRefuses(CorpsErr::NoRights);
    OwnOp(CorpsOp::Delete, {}, "loncayı dağıt");
    return {};
}

Refusal ZelkGuild::Apply(uint32_t corpsId)
{
    if (InGuild())
        return GuildRefuses(CorpsErr::AlreadyInCorps);
    Op(CorpsOp::ApplyJoin, corpsId, {}, Format("loncaya başvur #{0}", corpsId));
    return {};
}

bool ZelkGuild::CancelApply(uint32_t corpsId)
{
    Op(CorpsOp::CancelJoin, corpsId, {}, Format("başvuruyu geri al #{0}", corpsId));
    return true;
}

Refusal ZelkGuild::Refuse(uint32_t roleId)
{
    // CanRefuseApply is false both without a guild and without the right, so the error is picked
    // by asking InGuild again.
    if (!CanRefuseApply())
        return GuildRefuses(InGuild() ? CorpsErr::NoRights : CorpsErr::NotInCorps);
    OwnOp(CorpsOp::RefuseJoin, Pack(roleId), Format("başvuru reddet RoleID {0}", roleId));
    // The row goes at once, without waiting for the reply. Approve leaves Applies as it is.
    std::erase_if(Applies, [&](const CorpsApplyInfo& apply) { return apply.RoleId == roleId; });
    return {};
}

Refusal ZelkGuild::Approve(uint32_t roleId, uint32_t hallType)
{
    if (!CanApproveApply())
        return GuildRefuses(InGuild() ? CorpsErr::NoRights : CorpsErr::NotInCorps);
    OwnOp(CorpsOp::Join, Pack(hallType, roleId), Format("başvuru onayla RoleID {0}", roleId));
    return {};
}

Refusal ZelkGuild::Leave()
{
    if (!InGuild())
        return GuildRefuses(CorpsErr::NotInCorps);
    // Asked after InGuild, so that a player without a guild gets the error for that. A leader has
    // to use Disband instead.
    if (IsLeader())
        return "lider ayrılamaz; loncayı dağıt";
    OwnOp(CorpsOp::Leave, Pack(SelfGid()), "loncadan ayrıl");
    return {};
}

Refusal ZelkGuild::Kick(uint32_t roleId)
{
    if (!InGuild())
        return GuildRefuses(CorpsErr::NotInCorps);
    // Role ids and gids are the same numbers here, so the two can be compared directly.
    if (roleId == SelfGid())
        return GuildRefuses(CorpsErr::CannotDelSelf);
    const CorpsMemberInfo* member = Member(roleId);
    // A member who is not in the held roster, or whose row has 0xFFFFFFFF as hall, is removed as
    // one of the common hall.
    const uint32_t hall = member && member->HallType != 0xFFFFFFFF ? member->HallType : uint32_t(CorpsHallType::Common);
    OwnOp(CorpsOp::DelHallMember, Rules::KickData(roleId, hall), Format("loncadan at RoleID {0}", roleId));
    return {};
}

// ---- what the leaders do

bool ZelkGuild::SetProclamation(std::string_view text, Verdict& verdict)
{
    std::string clean;
    verdict = Rules::ProclamationOpen(InGuild());
    if (verdict.Ok())
        verdict = Rules::ProclamationOk(text, Info ? Info->Money : 0, clean);
    return verdict.Ok() && OwnOp(CorpsOp::SetProclamation, Rules::ProclamationData(clean), Format("bildiri '{0}'", clean));
}

bool ZelkGuild::AddAnnouncement(std::string_view text, Verdict& verdict)
{
    verdict = Rules::AnnounceOpen(RankLevel(), int32_t(Announcements.size()));
    // Outside a guild the result is false even when the verdict is Ok, so the verdict alone
    // doesn't tell whether a message went out.
    if (!verdict.Ok() || !InGuild())
        return false;
    std::string clean;
    verdict = Rules::AnnounceOk(text, clean);
    return verdict.Ok() && OwnOp(CorpsOp::AddAnnouncement, Rules::AnnounceData(clean), Format("duyuru ekle '{0}'", clean));
}

bool ZelkGuild::DelAnnouncement(int32_t index, Verdict& verdict)
{
    verdict = Rules::DeleteCheck(RankLevel(), int32_t(Announcements.size()), index);
    if (!verdict.Ok())
        return false;
    // The server wants the announcement's id, not its place in the list. The access relies on
    // DeleteCheck having passed index against the count, as the cast would turn -1 into a huge
    // number.
    const uint32_t id = Announcements[size_t(index)].Id;
    return OwnOp(CorpsOp::DelAnnouncement, Pack(id), Format("duyuru sil #{0}", id));
}

bool ZelkGuild::CanGiveLeader(uint32_t roleId, Verdict& verdict) const
{
    // No guild and an unknown role both leave heir null and end in the same verdict,
    // LeaderWrongMember.
    const CorpsMemberInfo* heir = InGuild() ? Member(roleId) : nullptr;
    verdict = heir ? Rules::GiveLeaderCheck(RankLevel(), SelfGid(), roleId, heir->HallType, heir->Rank, heir->Online)
                   : Verdict{Rules::LeaderWrongMember};
    return verdict.Ok();
}

bool ZelkGuild::GiveLeader(uint32_t roleId, Verdict& verdict)
{
    return CanGiveLeader(roleId, verdict) && OwnOp(CorpsOp::GiveLeader, Pack(roleId), Format("liderliği devret → {0}", roleId));
}

bool ZelkGuild::RankOp(uint16_t op, std::string body, std::string note)
{
    using namespace CorpsOp;
    // LevelUp is the one operation with a pace. It is not asked outside a guild, where OwnOp would
    // send nothing anyway. OnOk resets it when new guild info shows another level.
    if (op == LevelUp && InGuild() && !_levelUp.Allows(Link.Now()))
        return false;
    return Among(op, {LevelUp, SetMinister, SetPresbyter, AddHallMember, DropMember, LeaveHall, PointClearAll, SetHallLeader,
                      DelHallMember, CorpsOp::MoneyLog, MoneyLogMore})
           && OwnOp(op, std::move(body), std::move(note));
}

bool ZelkGuild::AllyOp(uint16_t op, uint32_t target, std::string body, std::string note)
{
    // OwnOp can't be used, because the id field must name the other guild; membership is therefore
    // tested by hand.
    if (!InGuild() || !Among(op, {CorpsOp::ApplyFriend, CorpsOp::AddFriend, CorpsOp::DelFriend}))
        return false;
    Op(op, target, std::move(body), std::move(note));
    return true;
}

bool ZelkGuild::TypedOp(uint16_t op, uint16_t type, std::string body, std::string note)
{
    if (!InGuild() || !Among(op, {CorpsOp::PointChange, CorpsOp::PointChangeAll, CorpsOp::MoneyChange}))
        return false;
    // The type takes the place of the guild id, with None as the other half.
    Op(op, FeatureWire::Join(type, None), std::move(body), std::move(note));
    return true;
}

// ---- questions

bool ZelkGuild::QueryInfo() { return OwnOp(CorpsOp::QueryInfo, Pack(AnyVersion), "lonca bilgisi"); }
bool ZelkGuild::QueryApplies() { return OwnOp(CorpsOp::QueryApply, Pack(AnyVersion), "başvurular"); }
bool ZelkGuild::QueryStructure()
{
    return OwnOp(CorpsOp::QueryStructure, Pack(AnyVersion, AnyVersion, AnyVersion), "lonca yapısı");
}

bool ZelkGuild::QueryInfoVersioned()
{
    // Info may describe another guild, and its version would mean nothing for this one. With Info
    // of guild 7 and CorpsId 9, OwnInfo is null and -1 is sent.
    return OwnOp(CorpsOp::QueryInfo, Pack(OwnInfo() ? Info->Version : AnyVersion), "lonca bilgisi (sürümlü)");
}

bool ZelkGuild::QueryAnnouncements()
{
    return OwnOp(CorpsOp::QueryAnnouncement, Pack(AnnounceVersion), Format("duyurular (sürüm {0})", AnnounceVersion));
}

bool ZelkGuild::QueryMoneyLog(bool more)
{
    // Rows count once a whole log has arrived. They are sorted with the oldest first: with times
    // 100, 200 and 300, asking for more sends 100, the ordinary question 300. Without rows there
    // is nothing to go back from, so asking for more sends nothing.
    const bool hasRows = MoneyLogVersion != AnyVersion && !MoneyLog.empty();
    if (more)
        return hasRows
               && OwnOp(CorpsOp::MoneyLogMore, Rules::MoneyLogQuery(MoneyLogVersion, MoneyLog.front().Time),
                        "fon kaydı (daha eski)");
    return OwnOp(CorpsOp::MoneyLog, Rules::MoneyLogQuery(MoneyLogVersion, hasRows ? MoneyLog.back().Time : 0),
                 Format("fon kaydı (sürüm {0})", MoneyLogVersion));
}

// ---- invitations, calls and talk

Refusal ZelkGuild::Invite(uint32_t gid, std::string_view name, int32_t targetLevel, bool chatMenu)
{
    const auto refuse = [this](uint32_t id, std::string_view value = {}) {
        return Tell(Kind::Warning, "lonca", UI::ZelkRollMsg::Combine(T(id), value, 1), Format("{0}:OM.34", id));
    };
    if (gid == SelfGid())
        return refuse(InviteSelfText);
    if (!InGuild())
        return refuse(InviteNoGuildText);
    // A greater number is a lower office. NoRank, the greatest uint32_t, is refused here as well.
    if (Rank > CorpsRank::Minister)
        return refuse(InviteNoRightText);
    if (!chatMenu) {    // of a name in the chat nothing more is known
        if (Member(gid))
            return refuse(InviteMemberText);
        // A negative level means unknown and skips the check. If the least is 10, level 9 is
        // refused, while 10 and -1 pass.
        if (const int32_t least = Game::ZelkFormulaCfg::Get("JoinCorpsMinLevel"_key, 1); targetLevel >= 0 && targetLevel < least)
            return refuse(InviteLowLevelText, std::to_string(least));
    }
    // Comes after the other checks, so an invitation refused above doesn't reach the guard against
    // repeats. A gid of 0 doesn't reach it either.
    if (gid == 0 || !_lastInvite.Allows(gid)) {
        Ev(gid == 0 ? "lonca daveti: GID yok (sessiz)" : "lonca daveti: 2 sn içinde aynı hedef (sessiz)");
        return Refusal::Told();
    }
    // The low half goes first here, the other way round from Op.
    Link.Raw(FmiCmd::FMI_CTOS_ER_APPLY_CORPS_ADD, FeatureWire::Low(gid), FeatureWire::High(gid), None, {},
             Format("loncaya davet → GID {0}", gid));
    const std::string_view shown = Game::ZelkBattleScenes::IsMasked(Link.Scene) ? "****" : name;
    Tell(Kind::Floating, "lonca", UI::ZelkRollMsg::Combine(T(InvitedText), Game::ZelkTexts::Literal(shown), 1), "90737:OM.36");
    return {};
}

Refusal ZelkGuild::InvitePlayer(std::string_view name)
{
    const auto player = Systems::SeenPlayer::ByName(Link, name);
    // No level is passed on, so Invite leaves out its level check.
    return player ? Invite(player->Gid, name) : UI::ZelkUiText::T("'{0}' görünmüyor", name);
}

Refusal ZelkGuild::AnswerInvite(CorpsInvite invite, bool accept)
{
    const auto held = std::ranges::find(Invites, invite.LeaderRoleId, &CorpsInvite::LeaderRoleId);
    if (held == Invites.end())
        return "bekleyen davet yok";
    // Tested before the erase, so the invitation stays held and can still be declined.
    if (accept && InGuild())
        return GuildRefuses(CorpsErr::AlreadyInCorps);
    // The parameter is a copy, so it can still be used below even if the caller passed the very
    // element erased here.
    Invites.erase(held);
    Link.Raw(FmiCmd::FMI_CTOS_ER_ANSWER_APPLY_CORPS_ADD, accept, 0, 0, Pack(invite.LeaderRoleId),
             Format("lonca davetine {0} '{1}'", accept ? "kabul" : "ret", invite.LeaderName));
    return {};
}

uint32_t ZelkGuild::WhyNotCome(const LeaderCall& call) const
{
    if (SelfDead())
        return LeaderCallDeadText;
    if (Link.Scene == PrisonScene)
        return LeaderCallPrisonText;
    const auto least = TransmitMinLevel(call.Scene);
    // A scene without a row and one with a negative level both count as out of reach. If the least
    // is 30, level 29 gets the text and level 30 gets 0.
    return least && *least >= 0 && SelfLevel() >= *least ? 0 : LeaderCallLevelText;
}

void ZelkGuild::AnswerLeaderCall(LeaderCall call, bool agree)
{
    constexpr uint16_t answer = FmiCmd::FMI_CTOS_ER_ANSWER_CALL_COME;
    // The call is dropped whatever the answer, and before it is known whether the player can go.
    // It was passed by value, so it outlives the erased element.
    std::erase_if(LeaderCalls, [&](const LeaderCall& held) { return held.LeaderGid == call.LeaderGid; });
    if (!agree)
        return Link.Raw(answer, 0, 0, 0, {}, "lonca çağrısı: hayır");
    const uint32_t hindrance = WhyNotCome(call);
    if (hindrance == 0)
        return Link.Raw(answer, 1, 0, 0, LeaderCallMessages::Coming{{}, call.Scene, call.LeaderGid, call.X, call.Z}.ToArray(),
                        Format("lonca çağrısı: evet → sahne {0}", call.Scene));
    // A yes that can't be followed goes to the server as a no, and the player is told the reason.
    Link.Raw(answer, 0, 0, 0, {}, Format("lonca çağrısı: gidilemez ({0})", hindrance));
    Tell(Kind::Modal, "lonca", T(hindrance), Format("{0}:CORPS.LEADER_CALL", hindrance));
}

Refusal ZelkGuild::Chat(std::string_view text)
{
    if (!InGuild())
        return GuildRefuses(CorpsErr::NotInCorps);
    if (text.empty())
        return "boş mesaj";
    // After a message at 100, one at 104 is refused and one at 105 goes out. The start value of
    // -99 lets the first one through.
    if (Link.Now() - _lastChat < ChatCooldown)
        return Format("lonca sohbetinde {0:0} sn bekle", ChatCooldown);
    // Set only when a message is sent, so refused attempts don't lengthen the wait.
    _lastChat = Link.Now();
    Link.Say(std::string(text), uint16_t(ChatChannel::Corps));
    return {};
}

}
