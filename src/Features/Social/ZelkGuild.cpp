/*
 * Keeps the state of the player's guild, and of the guilds of others in view, in step with what
 * the server sends. OnEvent sorts the events: object and property events feed Others or
 * SetFaction, raw messages go to OnRaw. A successful guild operation first updates the held data
 * in OnOk, then raises Changed, shows its notice and raises OpOk, so listeners find the new state.
 * SetFaction drops what belonged to the old guild, and OnLeftWorld clears the state for the next
 * entry. CorpsNames outlives both.
 */
#include "Features/Social/ZelkGuild.h"

#include "Base/Bytes.h"
#include "Base/Find.h"
#include "Base/Listed.h"
#include "Base/Text.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Social/Stranger.h"
#include "Features/Social/ZelkCorpsBillboard.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkUiText.h"
#include "GameData/Tables/ExcelBinTable.h"
#include "Protocol/Game/World/Nupl.h"

namespace Zelk::Social {

using namespace Protocol::Game;
using Base::Format;
namespace Rules = UI::ZelkW5GuildTexts;

namespace {

// In seconds, and shared by all guild ids that CorpsNameOf is asked about.
constexpr float NameQueryInterval = 10;

Engine::Ref<Game::ZelkCombat> OwnCombat()
{
    // Looked up anew at each call, as the instance or its client may be missing. The result is
    // then empty and the callers must test it.
    const auto& systems = Systems::ZelkSystems::Instance;
    return systems && systems->client ? systems->client->combat : Engine::Ref<Game::ZelkCombat>();
}

/// The least level at which a scene can be travelled to.
std::unordered_map<uint32_t, int32_t> LoadTransmitLevels()
{
    constexpr int32_t sceneColumn = 1, levelColumn = 5;
    std::unordered_map<uint32_t, int32_t> levels;
    // Without the table the map stays empty and WhyNotCome finds no scene in reach. If a scene has
    // several rows, emplace keeps the first. A level that can't be read becomes -1, which also
    // counts as out of reach.
    if (const auto table = Game::ZelkClientData::Table("VIPCardTransmitTable"))
        for (int32_t row = 0; row < table->RowCount(); row++)
            levels.emplace(table->GetUInt(row, sceneColumn, 0xFFFFFFFF), table->GetInt(row, levelColumn, -1));
    return levels;
}

}

// The lambdas read the combat state when called, not now, so the module can be built before there
// is any. Without combat the player counts as alive and at level 0.
ZelkGuild::ZelkGuild(Systems::ZelkLink& link)
    : ZelkModule(link, {Hears::Property}),
      SelfDead([] { return OwnCombat() && OwnCombat()->Dead(); }),
      SelfLevel([] { return OwnCombat() ? OwnCombat()->Level : 0; }),
      TransmitMinLevel(&TransmitLevel)
{}

std::optional<int32_t> ZelkGuild::TransmitLevel(uint32_t scene)
{
    // Static, so all guild modules share one copy of the levels.
    static Game::ZelkClientData::Cached<std::unordered_map<uint32_t, int32_t>> levels(&LoadTransmitLevels);
    const auto found = levels->find(scene);
    // Null means the scene has no row; a row without a usable level gives -1 instead.
    return found == levels->end() ? std::nullopt : std::optional(found->second);
}

// ---- what can be asked

const CorpsMemberInfo* ZelkGuild::Member(uint32_t roleId) const
{
    // Points into Members, which OnList replaces as a whole, so the pointer must not be kept. Null
    // can also mean that the roster has not been asked for yet.
    return Base::FindBy(Members, &CorpsMemberInfo::RoleId, roleId);
}

int32_t ZelkGuild::RankLevel() const
{
    const CorpsInfo* info = OwnInfo();
    // The rank in the own guild's info goes first, then the one SetFaction stored. NoRank is
    // 0xFFFFFFFF and becomes -1 in the cast, the value for unknown.
    return info && info->QueryRank != CorpsRank::NotMember ? info->QueryRank : int32_t(Rank);
}

uint32_t ZelkGuild::SelfRights() const
{
    const CorpsMemberInfo* self = Member(SelfGid());
    // The roster may not be loaded, or may lack the player; the rights are then derived from the
    // rank.
    return self ? self->Rights : CorpsRights::OfRank(Rank);
}

bool ZelkGuild::CanApproveApply() const
{
    // InGuild is asked first, because SelfRights falls back on the rank even without a guild.
    return InGuild() && ArchiveExtensions::Has(SelfRights(), CorpsRights::Recruit | CorpsRights::HallAddMember);
}
bool ZelkGuild::CanRefuseApply() const { return InGuild() && ArchiveExtensions::Has(SelfRights(), CorpsRights::CancelApplyJoin); }
std::string ZelkGuild::CorpsNameById(uint32_t id) const { return Info && Info->CorpsId == id ? Info->Name : ""; }

std::string ZelkGuild::CorpsNameOf(uint32_t id)
{
    if (id == NoCorps)
        return {};
    if (const auto known = CorpsNames.find(id); known != CorpsNames.end())
        return known->second;
    // One clock serves all ids. If guild 7 was asked for at 100, a call for guild 9 at 104 returns
    // empty and sends nothing, and a call at 110 asks again.
    if (Link.Now() - _lastNameQuery < NameQueryInterval)
        return {};
    _lastNameQuery = Link.Now();
    // While no name is known the whole list is requested; later a missing one is asked for by
    // itself. OnNames stores the reply and raises BillboardChanged, so that the name can be
    // fetched again.
    if (CorpsNames.empty())
        Op(CorpsOp::AllId2Name, NoCorps, {}, "lonca adları (hepsi)");
    else
        Op(CorpsOp::SingleId2Name, id, {}, Format("lonca adı #{0}", id));
    return {};
}

// ---- who is in which guild

void ZelkGuild::OnEvent(const Net::NetEvent& e)
{
    if (const auto* raw = e.As<Net::RawGameEvent>()) {
        OnRaw(raw->Msg);
    } else if (const auto* phase = e.As<Net::PhaseEvent>()) {
        // Or-ed in, so that a later phase doesn't clear the mark before OnEnteredWorld has used
        // it.
        _finishPending |= phase->Phase == Net::NetPhase::EnteringGame;
    } else if (const auto* player = e.As<Net::PlayerObjectEvent>()) {
        if (player->Init)
            SetOther(player->Crid, {player->Init->FactionId, uint32_t(player->Init->FactionMemberLevel)});
    } else if (const auto* npc = e.As<Net::NpcObjectEvent>()) {
        OnNpc(*npc);
    } else if (const auto* removed = e.As<Net::ObjRemovedEvent>()) {
        RemoveOther(removed->Crid);
    } else if (e.Is<Net::EnterRoomEvent>()) {    // nobody tells that those in view stay behind
        Others.clear();
    } else if (const auto* update = e.As<Net::PropUpdateEvent>()) {
        const auto* value = update->TryGet(Nupl::FACTION_ID);
        // The bytes are copied straight into a Faction, guild id first and rank second, so a value
        // of any size but 8 is ignored.
        if (!value || value->Raw.size() != sizeof(Faction))
            return;
        const auto faction = Base::Load<Faction>(value->Raw);
        // The player's own change needs the clearing and the notices of SetFaction; others just
        // get an entry in Others.
        if (update->Crid == Link.SelfCrid)
            SetFaction(faction.CorpsId, faction.Rank, "12109");
        else
            SetOther(update->Crid, faction);
    }
}

void ZelkGuild::OnNpc(const Net::NpcObjectEvent& e)
{
    if (!e.Init)
        return;
    const bool monster = dynamic_cast<const MonsterInitData*>(e.Init.get());
    // An NPC that has no guild or shows none is removed instead, in case an earlier event left an
    // entry under the same object id.
    if (e.Init->NpcFactionId != NoCorps && ZelkCorpsBillboard::InitShows(!monster, monster, e.Init->Scene.Phy()))
        SetOther(e.Payload.Crid, {e.Init->NpcFactionId, NoRank});
    else
        RemoveOther(e.Payload.Crid);
}

void ZelkGuild::SetOther(uint32_t crid, Faction faction)
{
    Others[crid] = faction;
    BillboardChanged.Raise();
}

void ZelkGuild::RemoveOther(uint32_t crid)
{
    // Unlike SetOther, this stays quiet when nothing changed.
    if (Others.erase(crid) > 0)
        BillboardChanged.Raise();
}

void ZelkGuild::SetFaction(uint32_t corps, uint32_t rank, std::string_view source)
{
    const uint32_t old = std::exchange(CorpsId, corps);
    // The exchange stands first so that Rank is stored whatever the other conditions say. Known
    // still holds the state before this call, so the first report after entering is not taken for
    // a new office, nor is the rank that comes with joining. Rank 4 becoming 2 within the same
    // guild is.
    const bool hasOtherOffice = std::exchange(Rank, rank) != rank && Known && corps == old && corps != NoCorps;
    Known = true;
    if (corps == NoCorps)
        ForgetRoster();
    // Any change of guild drops the records, as their versions belong to the old one.
    if (corps != old)
        ForgetRecords();
    Ev(Format("kendi lonca {{{0}, {1}}} ({2})", int32_t(corps), int32_t(rank), source));
    // Raised after the fields are set and the old data is gone, so listeners read the new guild.
    if (corps != old)
        FactionChanged.Raise(old, corps, rank);
    if (hasOtherOffice)    // somebody else may have given it
        Tell(UI::ZelkUiNotify::Kind::Green, "lonca",
             UI::ZelkUiText::T("W5.GUILD.OFFICE", ZelkCorpsBillboard::RankName(int32_t(rank))), "W5.GUILD.OFFICE");
    BillboardChanged.Raise();
    Changed.Raise();
}

void ZelkGuild::ForgetRoster()
{
    Info.reset();
    Members.clear();
    Halls.clear();
    Applies.clear();
}

void ZelkGuild::ForgetRecords()
{
    Announcements.clear();
    LeaderCalls.clear();
    MoneyLog.clear();
    // OnMoneyLog ignores a beginning older than the version held. Keeping 8 from the old guild
    // would shut out a new guild's log at version 3.
    AnnounceVersion = MoneyLogVersion = -1;
    // The remaining pages of a half-received log are then ignored.
    _logBegin = false;
}

void ZelkGuild::OnEnteredWorld()
{
    // The exchange clears the mark, so the message goes out once for each time the game was
    // entered, not at every change of world.
    if (!std::exchange(_finishPending, false))
        return;
    // An unknown scene is negative, and -1 would become 65535 in the cast to uint16_t.
    const int32_t scene = std::max(Link.Scene, 0);
    Link.Raw(FmiCmd::FMI_CTOS_ER_FINISH_ENTERGAME, uint16_t(scene), None, None, {},
             Format("4315 yükleme bitti (sahne {0})", scene));
}

void ZelkGuild::OnLeftWorld()
{
    // Makes the next SetFaction count as a first report, without a notice about the office. None
    // of the events is raised here.
    Known = false;
    CorpsId = NoCorps;
    Rank = NoRank;
    ForgetRoster();
    ForgetRecords();
    Invites.clear();
    Others.clear();
}

// ---- what the server tells

void ZelkGuild::OnRaw(const Message& m)
{
    switch (m.Cmd) {
    case FmiCmd::FMI_STOC_GET_ADD_CORPS_APPLY: return OnInvite(m);
    case FmiCmd::FMI_STOC_GET_ADD_CORPS_APPLY_RESLUT: {
        // Any other size gives object id 0, and the answer itself is still passed on.
        const uint32_t crid = m.Data.size() == 4 ? Base::Load<uint32_t>(m.Data) : 0;
        Ev(Format("13277 davet {0} CRID {1}", m.Para1 == 1 ? "kabul edildi" : "reddedildi", crid));
        return InviteAnswered.Raise(m.Para1 == 1, crid);
    }
    case FmiCmd::FMI_STOC_LEADER_CALL_APPLY: return OnLeaderCall(m);
    case FmiCmd::FMI_STOC_OPEN_PLAYER_PANEL: return OnPanel(m);
    case FmiCmd::FMI_STOC_CORPS_OP_MSG:
        // Para2 holds the error code after a failure and the operation after a success.
        if (m.Para1 != CorpsMessages::Succeed)
            return OnError(m.Para2);
        // The order matters: OnOk stores the data before anyone is told to read it.
        OnOk(m.Para2, m.Para3, m.Data);
        Changed.Raise();
        ShowOk(m.Para2, m.Para3, m.Data);
        return OpOk.Raise(m.Para2, m.Para3, m.Data);
    }
}

void ZelkGuild::OnInvite(const Message& m)
{
    const auto invite = CorpsInvite::Read(m.Data);
    // A newer invitation from the same leader replaces the older one, so AnswerInvite finds at
    // most one.
    std::erase_if(Invites, [&](const CorpsInvite& held) { return held.LeaderRoleId == invite.LeaderRoleId; });
    Invites.push_back(invite);
    Ev(Format("13276 lonca daveti '{0}' RoleID {1}", invite.LeaderName, invite.LeaderRoleId));
    // The invitation had to be stored first, because AnswerInvite refuses to answer one it doesn't
    // find in Invites. A blocked leader is declined without InviteReceived being raised.
    if (Stranger(Link, invite.LeaderRoleId).IsBlocked())
        return AnswerInvite(invite, false).Drop();
    InviteReceived.Raise(invite);
}

void ZelkGuild::OnPanel(const Message& m)
{
    switch (m.Para1) {
    case Rules::PanelCorpsNpc: Ev("13523 lonca NPC paneli (155)"); return NpcPanelOpened.Raise();
    case Rules::PanelCorpsLevelUp: Ev("13523 lonca yükseltme paneli (156)"); return UpgradePanelOpened.Raise();
    case Rules::PanelAllyInput:
        Ev(Format("13523 ittifak numarası paneli (163, {0})", m.Para2 != 0 ? "kur" : "boz"));
        return AllyInputOpened.Raise(m.Para2 != 0);
    case Rules::PanelAllyBreak: Ev("13523 ittifakı bozma paneli (167)"); return AllyBreakOpened.Raise();
    }
}

void ZelkGuild::OnLeaderCall(const Message& m)
{
    // Anything shorter than a whole call is dropped before it is parsed.
    if (m.Data.size() < LeaderCall::Size)
        return;
    const LeaderCall call = LeaderCallMessages::ParseApply(m.Data);
    if (call.CorpsId != CorpsId || call.LeaderGid == SelfGid())
        return Ev("13279 lonca çağrısı: başka lonca / kendim (sessiz)");
    const Stranger leader(Link, call.LeaderGid);
    // While a call waits for its answer, further ones from the same leader are dropped, so the
    // first destination stands.
    if (leader.IsBlocked() || leader.Waits(LeaderCalls, &LeaderCall::LeaderGid)
        || std::ranges::count(LeaderCalls, call.LeaderCrid, &LeaderCall::LeaderCrid) > 0)
        return;
    LeaderCalls.push_back(call);
    Ev(Format("13279 lonca çağrısı: sahne {0} ({1:0}, {2:0})", call.Scene, call.X, call.Z));
    LeaderCallReceived.Raise(call);
}

void ZelkGuild::OnOk(uint16_t op, uint16_t para3, const std::string& body)
{
    const bool isOneId = body.size() == 4;
    // An operation without a case changes nothing here, but OnRaw still raises Changed and OpOk
    // for it.
    switch (op) {
    case CorpsOp::Create: return Ev("{0, 0} lonca kuruldu");
    case CorpsOp::Delete:
    case CorpsOp::DeleteMember:
    case CorpsOp::Leave: return OnSelfRemoved(op, body);
    case CorpsOp::ApplyJoin: return Ev("{0, 2} başvurun alındı" + (isOneId ? Format(" #{0}", Base::Load<uint32_t>(body)) : ""));
    case CorpsOp::Join:
        // The message carries just a name, so no row is added to Members; the next member list
        // brings it.
        Ev("{0, 5} '" + CorpsMessages::ParseName(body) + "' loncaya katıldı");
        return MemberJoined.Raise(CorpsMessages::ParseName(body));
    case CorpsOp::DelMemberInfo: return OnMemberRemoved(para3, body);
    case CorpsOp::ApplyFriend:
        if (!isOneId)
            return;
        Ev(Format("{{0,23}} ittifak isteği: lonca #{0}", Base::Load<uint32_t>(body)));
        return AllyRequested.Raise(Base::Load<uint32_t>(body));
    case CorpsOp::RefreshBillboard: return BillboardChanged.Raise();
    case CorpsOp::AllId2Name:
    case CorpsOp::SingleId2Name: return OnNames(op, body);
    case CorpsOp::QueryInfo:
        // The exchange stores the new info and keeps the old for comparison. A different level
        // means the upgrade went through, so RankOp may send the next LevelUp without waiting.
        if (const auto before = std::exchange(Info, CorpsInfo::FromBytes(body)); before && before->Level != Info->Level)
            _levelUp.Reset();
        Ev(Format("45 '{0}' #{1} lider '{2}' {3}/{4} üye sv {5}", Info->Name, Info->CorpsId, Info->LeaderName, Info->MemberCount,
                  Info->MaxMembers, Info->Level));
        return BillboardChanged.Raise();
    case CorpsOp::QueryMembers:
    case CorpsOp::QueryApply:
    case CorpsOp::QueryHalls: return OnList(op, body);
    case CorpsOp::QueryAnnouncement: return OnAnnouncements(body);
    case CorpsOp::MoneyLogBegin:
    case CorpsOp::MoneyLog:
    case CorpsOp::MoneyLogMore:
    case CorpsOp::MoneyLogEnd: return OnMoneyLog(op, body);
    case CorpsOp::MemberOnline: return OnMemberOnline(body);
    }
}

void ZelkGuild::OnSelfRemoved(uint16_t op, const std::string& body)
{
    // With an empty body the name comes from Info, which SetFaction forgets once the guild is
    // gone. CorpsId is left for SetFaction to change.
    const std::string name = body.empty() ? Name() : CorpsMessages::ParseName(body);
    const char* what = op == CorpsOp::Delete         ? "lonca dağıtıldı"
                       : op == CorpsOp::DeleteMember ? "loncadan atıldın"
                                                     : "loncadan ayrıldın";
    Ev(Format("{{0, {0}}} {1} '{2}'", op, what, name));
    SelfRemoved.Raise(op, name);
}

void ZelkGuild::OnMemberRemoved(uint16_t para3, const std::string& body)
{
    const std::string name = CorpsMessages::ParseName(body);
    // The server names the member rather than giving a role id, so the name is what is matched.
    std::erase_if(Members, [&](const CorpsMemberInfo& member) { return member.Name == name; });
    Ev(Format("{{0, 7, {0}}} '{1}' {2}", para3, name, para3 == 1 ? "ayrıldı" : "atıldı"));
    MemberRemoved.Raise(name, para3 == 1);
}

void ZelkGuild::OnMemberOnline(const std::string& body)
{
    const CorpsMemberOnline news = CorpsMessages::ParseMemberOnline(body);
    // Someone missing from the roster changes nothing here, but the event is raised all the same.
    for (CorpsMemberInfo& member : Members)
        if (member.RoleId == news.RoleId)
            member.Online = news.Entered;
    Ev(Format("58 '{0}' {1}", news.Name, news.Entered ? "girdi" : "çıktı"));
    MemberOnline.Raise(news.RoleId, news.Entered, news.Name);
}

void ZelkGuild::OnList(uint16_t op, const std::string& body)
{
    if (op == CorpsOp::QueryHalls) {
        Halls = CorpsMessages::ParseHalls(body).Rows;
    } else if (op == CorpsOp::QueryMembers) {
        // Each reply is the whole list and replaces the old one, which ends the life of pointers
        // that Member returned.
        Members = CorpsMessages::ParseMembers(body).Rows;
        const auto describe = [](const CorpsMemberInfo& member) {
            return Format("'{0}' r{1}{2}", member.Name, member.Rank, member.Online ? "*" : "");
        };
        Ev("46 üyeler: [" + Base::Listed(Members, describe) + "]");
    } else {
        Applies = CorpsMessages::ParseApplies(body).Rows;
        const auto describe = [](const CorpsApplyInfo& apply) { return Format("'{0}' {1}", apply.Name, apply.RoleId); };
        Ev("49 başvurular: [" + Base::Listed(Applies, describe) + "]");
    }
}

void ZelkGuild::OnNames(uint16_t op, const std::string& body)
{
    try {    // one by one, so that the names before a fault are kept
        ArchiveReader r(body);
        // The first byte is not used, but must be read so that the count starts at the right
        // place.
        r.U8();
        for (int count = r.U16(); count > 0; count--) {
            const auto entry = CorpsIdName::Read(r);
            CorpsNames[entry.Id] = entry.Name;
        }
    } catch (const ArchiveUnderflowException&) {
        return Ev(Format("{0} bozuk", op), true);
    }
    Ev(Format("{0} lonca adları: {1}", op, CorpsNames.size()));
    BillboardChanged.Raise();
}

void ZelkGuild::OnAnnouncements(const std::string& body)
{
    auto list = Rules::ParseAnnouncements(body);
    if (!list)
        return Ev(Format("53 bozuk ({0} B)", body.size()), true);
    // Rows and version stay as they were when the list belongs to another guild.
    if (list->CorpsId != CorpsId)
        return Ev(Format("53 başka lonca #{0}", list->CorpsId));
    Announcements = std::move(list->Rows);
    // Stored together with the rows, because QueryAnnouncements sends it to say which list is
    // held.
    AnnounceVersion = list->Version;
    const auto describe = [](const Rules::Announcement& each) { return Format("#{0} '{1}'", each.Id, each.Text); };
    Ev(Format("53 duyurular sürüm {0}: [{1}]", AnnounceVersion, Base::Listed(Announcements, describe)));
}

/// The newest rows come as a beginning, pages and an end; older ones as single pages.
void ZelkGuild::OnMoneyLog(uint16_t op, const std::string& body)
{
    if (op == CorpsOp::MoneyLogBegin) {
        const int32_t version = Base::LoadOr<int32_t>(body, 0, -1);
        // With version 5 held, a beginning with 4 is ignored, 5 adds to the rows, and 6 clears
        // them first. A body too short for a version counts as -1.
        if (version < MoneyLogVersion)
            return;
        _logPendingVer = version;
        _logBegin = true;
        if (version != MoneyLogVersion)
            MoneyLog.clear();
        return;
    }
    if (op == CorpsOp::MoneyLogEnd) {
        // An end without an accepted beginning is ignored.
        if (!std::exchange(_logBegin, false))
            return;
        // Taken over only now, so a log that breaks off midway doesn't pass for complete.
        MoneyLogVersion = _logPendingVer;
    } else {
        const auto page = Rules::ParseMoneyLog(body);
        if (!page)
            return Ev(Format("{0} fon kaydı bozuk ({1} B)", op, body.size()), true);
        // Pages of the newest rows need an open beginning of the same version. Older pages stand
        // alone and need only the right guild.
        if (page->CorpsId != CorpsId || (op == CorpsOp::MoneyLog && !(_logBegin && _logPendingVer == page->Version)))
            return;
        MoneyLog.insert(MoneyLog.end(), page->Rows.begin(), page->Rows.end());
        Ev(Format("{0} fon kaydı +{1} (toplam {2})", op, page->Rows.size(), MoneyLog.size()));
    }
    // Pages of the newest rows wait for the end to be sorted; an older page is sorted in at once.
    // QueryMoneyLog relies on this order for its first and last row. Rows with equal times keep
    // the order they arrived in.
    if (op != CorpsOp::MoneyLog)
        std::ranges::stable_sort(MoneyLog, {}, &Rules::MoneyLogRow::Time);
}

}
