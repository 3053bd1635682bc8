/*
 * Keeps the player's team in step with the world and answers questions about it. Events bring
 * life, level and team data, which are cached by object id. RefreshVitals then joins the life data
 * to the member list through each member's Crid, and Changed tells the listeners afterwards.
 * NearTeams works from the players in view and the cached team changes instead of the member list.
 * Object ids can go stale while a Gid stays with its member, so the Gid is what finds somebody
 * again.
 */
#include "Features/Social/ZelkTeam.h"

#include "Base/Find.h"
#include "Base/Numbers.h"
#include "Features/Combat/ZelkBattleScenes.h"
#include "Protocol/Game/World/Nupl.h"

namespace Zelk::Social {

using namespace Protocol::Game;

namespace {

constexpr uint32_t NoTeam = 0xFFFFFFFF;

// A maximum of 0 means not known yet and gives 0 instead of a division by zero; 50 of 200 gives
// 0.25.
float Share(float part, float whole) { return whole > 0 ? Base::Clamp01(part / whole) : 0; }

}

ZelkTeamMember ZelkTeamMember::From(const TeamMemberRecord& record)
{
    // The record marks unknown values by the highest number of the field; they become 0 for the
    // level and -1 for profession and slot. Life, place and leadership aren't in the record, so
    // they keep their defaults until RefreshVitals, a position report or MarkLeader fills them.
    return {.Gid = record.GlobalId,
            .Crid = record.Crid,
            .Name = record.Name,
            .Level = record.Level == 0xFFFF ? 0 : record.Level,
            .Profession = record.Profession == 255 ? -1 : record.Profession,
            .Slot = record.Slot == 255 ? -1 : record.Slot,
            .SceneRaw = record.SceneRaw,
            .Type = record.Type};
}

float ZelkTeamMember::HpRatio() const { return Share(Hp, MaxHp); }
float ZelkTeamMember::MpRatio() const { return Share(Mp, MaxMp); }

std::string ZelkTeamMember::ToString() const
{
    return Base::Format("'{0}' GID {1} sv {2}{3}{4}", Name, Gid, Level, IsLeader ? " lider" : "",
                        Visible ? Base::Format(" HP {0:0}/{1:0} MP {2:0}/{3:0}", Hp, MaxHp, Mp, MaxMp) : " (görünmüyor)");
}

std::string ZelkTeamAsk::ToString() const
{
    return Base::Format("{0} '{1}' GID {2} sv {3}", IsInvite() ? "davet" : "başvuru", Requester.Name, Requester.GlobalId,
                        Requester.Level);
}

// ---- what can be asked

uint32_t ZelkTeam::SelfGid() const
{
    if (_testSelf != 0)
        return _testSelf;
    return Link.SelfInit ? Link.SelfInit->IdCard : 0;
}

const ZelkTeamMember* ZelkTeam::Member(uint32_t gid) const { return Base::FindBy(Members, &ZelkTeamMember::Gid, gid); }

const ZelkTeamMember* ZelkTeam::MemberByName(std::string_view name) const
{
    return Base::FindBy(Members, &ZelkTeamMember::Name, name);
}

bool ZelkTeam::IsMemberCrid(uint32_t crid) const
{
    // A member who was never seen carries Crid 0, so without the first test object 0 would pass
    // for him.
    return crid != 0 && std::ranges::count(Members, crid, &ZelkTeamMember::Crid) > 0;
}

bool ZelkTeam::IsPending(const ZelkTeamAsk& ask) const
{
    return std::ranges::any_of(Incoming, [&](const ZelkTeamAsk& held) { return held.Same(ask); });
}

void ZelkTeam::Forget(const ZelkTeamAsk& ask)
{
    // The request is captured by copy because the caller may hand in an element of Incoming
    // itself, which erase_if overwrites while it closes the gaps.
    std::erase_if(Incoming, [ask](const ZelkTeamAsk& held) { return held.Same(ask); });
}

bool ZelkTeam::HiddenScene() const
{
    return ErrorHiddenScenes.contains(Link.Scene) || Game::ZelkBattleScenes::IsMasked(Link.Scene);
}

std::vector<ZelkTeam::NearTeam> ZelkTeam::NearTeams() const
{
    std::vector<NearTeam> teams;
    for (const auto& [crid, init] : Link.Players) {
        if (!init || crid == Link.SelfCrid || init->IdCard == SelfGid())
            continue;
        // The init data dates from when the player came into view. A later change of id or name
        // overrides it, each on its own, so a new name alone keeps the old id.
        NearTeam team{init->TeamId, init->TeamName, init->IdCard, crid};
        if (const auto since = _teamOf.find(crid); since != _teamOf.end()) {
            team.TeamId = since->second.Id.value_or(team.TeamId);
            team.Name = since->second.Name.value_or(team.Name);
        }
        const bool isOwn = InTeam() && team.TeamId == TeamId;
        // The first player found of a team stands for it, and later ones with the same id are
        // passed over.
        if (team.TeamId != NoTeam && !isOwn && std::ranges::count(teams, team.TeamId, &NearTeam::TeamId) == 0)
            teams.push_back(std::move(team));
    }
    return teams;
}

// ---- those in view

void ZelkTeam::OnEvent(const Net::NetEvent& e)
{
    if (const auto* self = e.As<Net::SelfObjectEvent>()) {
        KeepVitals(self->Crid, self->Init.get());
        RefreshVitals();
    } else if (const auto* player = e.As<Net::PlayerObjectEvent>()) {
        KeepVitals(player->Crid, player->Init.get());
        // Raised for any newcomer while in a team, since RefreshVitals may find by Gid that he is
        // a member under a new object id.
        if (InTeam()) {
            RefreshVitals();
            Changed.Raise();
        }
    } else if (const auto* removed = e.As<Net::ObjRemovedEvent>()) {
        _vit.erase(removed->Crid);
        _teamOf.erase(removed->Crid);
        // This still works after the caches are erased, because the member himself keeps the old
        // Crid.
        if (IsMemberCrid(removed->Crid)) {
            RefreshVitals();
            Changed.Raise();
        }
    } else if (e.Is<Net::EnterRoomEvent>()) {    // nobody tells that those in view stay behind
        _vit.clear();
        _teamOf.clear();
    } else if (const auto* update = e.As<Net::PropUpdateEvent>()) {
        OnProperties(*update);
    } else if (const auto* raw = e.As<Net::RawGameEvent>()) {
        OnMessage(raw->Msg);
    }
}

void ZelkTeam::KeepVitals(uint32_t crid, const Net::SoldierInitData* init)
{
    if (init)
        _vit[crid] = {init->HP, init->MaxHP, init->MP, init->MaxMP, init->Level};
}

void ZelkTeam::OnProperties(const Net::PropUpdateEvent& e)
{
    // Pairs each property with the field it fills, so one loop serves the four float values. The
    // level is read apart because it comes as an integer.
    static constexpr std::pair<uint16_t, float Vitals::*> bars[] = {
        {Nupl::HP, &Vitals::Hp}, {Nupl::MAXHP, &Vitals::MaxHp}, {Nupl::MP, &Vitals::Mp}, {Nupl::MAXMP, &Vitals::MaxMp}};
    bool hasVital = false;
    for (const auto& [id, field] : bars)
        if (const auto* value = e.TryGet(id)) {
            // Creates the entry if the object is new here; with only HP told, MaxHp stays 0 and so
            // does the ratio.
            _vit[e.Crid].*field = value->F;
            hasVital = true;
        }
    if (const auto* level = e.TryGet(Nupl::LEVEL)) {
        _vit[e.Crid].Level = int32_t(level->I);
        hasVital = true;
    }

    if (e.Crid != Link.SelfCrid) {
        if (const auto* id = e.TryGet(NuplTeamId))
            _teamOf[e.Crid].Id = uint32_t(id->I);
        if (const auto* name = e.TryGet(NuplTeamName))
            _teamOf[e.Crid].Name = FeatureWire::ReadTerminatedText(name->Raw);
    }

    if (hasVital && InTeam() && (e.Crid == Link.SelfCrid || IsMemberCrid(e.Crid))) {
        RefreshVitals();
        Changed.Raise();
    }
}

void ZelkTeam::RefreshVitals()
{
    for (ZelkTeamMember& member : Members) {
        if (member.Gid == SelfGid()) {
            member.Visible = true;
            member.Crid = Link.SelfCrid;
        } else {
            // A member may come back under another object id, so he is looked up by Gid once the
            // held one is no longer in view. If that fails, the old id stays and he counts as not
            // visible.
            if (!Link.Players.Has(member.Crid))
                if (const auto seen = Systems::SeenPlayer::ByGid(Link, member.Gid))
                    member.Crid = seen->Crid;
            member.Visible = Link.Players.Has(member.Crid);
        }
        if (!member.Visible) {
            // Only the current values drop to 0; the maxima stay from the last sight of him.
            member.Hp = member.Mp = 0;
        } else if (const auto known = _vit.find(member.Crid); known != _vit.end()) {
            const Vitals& vitals = known->second;
            member.Hp = vitals.Hp;
            member.MaxHp = vitals.MaxHp;
            member.Mp = vitals.Mp;
            member.MaxMp = vitals.MaxMp;
            // Level 0 means none was told, so the one from the team record is kept.
            if (vitals.Level > 0)
                member.Level = vitals.Level;
        }
    }
}

// ---- the team's life

void ZelkTeam::MarkLeader()
{
    // IsLeader is a stored copy, so this has to run after LeaderGid or Members changes.
    for (ZelkTeamMember& member : Members)
        member.IsLeader = member.Gid == LeaderGid;
}

void ZelkTeam::ClearTeam()
{
    Members.clear();
    Name.clear();
    TeamId = LeaderGid = 0;
    DistribKnown = false;
    JoinType = 1;
    ItemMode = ExpMode = 0;
}

void ZelkTeam::OnLeftWorld()
{
    ClearTeam();
    Incoming.clear();
    _vit.clear();
    _teamOf.clear();
    RejectInvites = false;
}

void ZelkTeam::Tick(double now)
{
    if (_placesUntil != 0 && now > _placesUntil) {    // the leader asks for everybody, but his game may stand still
        _placesUntil = 0;
        // X and Z keep their last values; HasPos alone tells whether they still count.
        for (ZelkTeamMember& member : Members)
            member.HasPos = false;
    }
    // The next time starts at 0, so the first query goes out as soon as the player leads at least
    // one other, and the following ones 15 seconds apart.
    if (!AutoQueryPositions || !IsLeader() || Members.size() < 2 || now < _nextPosQuery)
        return;
    Link.Raw(FmiCmd::FMI_CTOS_ER_GET_TEAM_MEMBER_POS, None, None, None);
    _nextPosQuery = now + PosQueryInterval;
}

void ZelkTeam::TestSet(uint32_t teamId, uint32_t leaderGid, std::string name, std::vector<ZelkTeamMember> members,
                       uint32_t selfGid)
{
    TeamId = teamId;
    LeaderGid = leaderGid;
    Name = std::move(name);
    Members = std::move(members);
    MarkLeader();
    // With 0 the identity set by an earlier call stays in force.
    if (selfGid != 0)
        _testSelf = selfGid;
    Changed.Raise();
    Refreshed.Raise();
}

void ZelkTeam::TestIncoming(const ZelkTeamAsk& ask)
{
    Incoming.push_back(ask);
    AskReceived.Raise(ask);
}

}
