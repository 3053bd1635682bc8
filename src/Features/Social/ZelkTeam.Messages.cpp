/*
 * Turns the server's team messages into the team's state, the player's notices and events for the
 * rest of the program. OnMessage picks a handler by command; the handler reads the data, changes
 * the members or settings, and raises its events. Changes that can touch the leader or the list
 * end in Announce, after the leader marks and vitals have been brought up to date where needed.
 * When the player's team ends, it is cleared before the closing events, so listeners find no team.
 * The text helpers at the top fill numbered or %s places in the game's texts.
 */
#include "Features/Social/ZelkTeam.h"

#include "Base/Bytes.h"
#include "Base/Listed.h"
#include "Base/Text.h"
#include "Features/Social/Stranger.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Notices/ZelkRollMsg.h"
#include "Game/Texts/ZelkTexts.h"
#include "UI/Hud/ZelkMainHud.h"

namespace Zelk::Social {

using namespace Protocol::Game;
using Base::Format;
using Base::Listed;
using Game::ZelkTexts::Literal;
using UI::ZelkNoticeOut::Kind;
using UI::ZelkNoticeOut::T;
using UI::ZelkRollMsg::Combine;

namespace {

constexpr const char* TeamSource = "takim";
constexpr uint32_t YouText = 15974, RollTitleText = 25721, FailedText = 15370, TeamWordText = 15398;
constexpr uint32_t BrokeUpText = 15376, DissolvedText = 15377;
constexpr uint32_t JoinedText = 15287, LeftText = 26467, YouExpelledText = 4539, ExpelledText = 15995, OfflineText = 15997;
constexpr uint32_t LeaderLeftText = 26439, LeaderOfflineText = 26440, NewLeaderText = 91861;
constexpr uint32_t CameHereText = 26469, WentElsewhereText = 15996;

}

// ---- texts

std::string ZelkTeam::Fill(uint32_t id, std::string_view first, std::optional<std::string_view> second)
{
    // The first value fills place 1. Place 2 is filled only when a second value is given, so a
    // text that has both needs both.
    const std::string text = Combine(T(id), Literal(first), 1);
    return second ? Combine(text, Literal(*second), 2) : text;
}

void ZelkTeam::Notice(uint32_t id, std::string_view row, std::string_view first, std::optional<std::string_view> second) const
{
    Tell(Kind::Floating, TeamSource, Fill(id, first, second), Format("{0}:{1}", id, row));
}

uint32_t ZelkTeam::ErrorTextId(uint16_t code)
{
    // A text of 0 means that the code is known but has nothing to show: code 4 gives an empty
    // message. A code that isn't listed, such as 1, gets the general FailedText.
    static constexpr std::pair<uint16_t, uint32_t> texts[] = {
        {0, 15371},  {2, 15372},  {3, 15374},  {4, 0},      {5, 0},     {6, 0},     {7, 0},      {8, 26455}, {9, 15369},
        {10, 15397}, {11, 26454}, {12, 15403}, {13, 26455}, {14, 6503}, {15, 6501}, {22, 15373}, {33, 25591}};
    for (const auto& [known, text] : texts)
        if (known == code)
            return text;
    return FailedText;
}

std::string ZelkTeam::ErrorText(uint16_t code, std::string_view name)
{
    const uint32_t id = ErrorTextId(code);
    if (id == 0)
        return {};
    // The texts for these two codes also have a place 2, which takes the word for the team before
    // the name goes into place 1.
    const bool namesTheTeam = code == 10 || code == 12;
    return Combine(namesTheTeam ? Combine(T(id), T(TeamWordText), 2) : T(id), Literal(name), 1);
}

uint32_t ZelkTeam::DistribItemTextId(int32_t itemMode)
{
    constexpr uint32_t texts[] = {9365, 9364, 25132, 25131};
    // The cast makes a negative mode huge, so -1 and 7 both end at index 3 and read 25131, not
    // past the table.
    return texts[std::min(uint32_t(itemMode), 3u)];
}

uint32_t ZelkTeam::DistribExpTextId(int32_t expMode) { return expMode == 0 ? 9361 : 9362; }

std::string ZelkTeam::DistribLine(int32_t expMode, int32_t itemMode, const std::function<std::string(uint32_t)>& textOf)
{
    std::string line = textOf(DistribLineText);
    // The item mode goes into the first %s and the experience mode into the second. The search
    // goes on behind the inserted text, so a %s inside that text isn't replaced. A line with fewer
    // places is returned as far as it got.
    size_t at = 0;
    for (const std::string& mode : {textOf(DistribItemTextId(itemMode)), textOf(DistribExpTextId(expMode))}) {
        at = line.find("%s", at);
        if (at == line.npos)
            break;
        line.replace(at, 2, mode);
        at += mode.size();
    }
    return line;
}

bool ZelkTeam::ReadRoll(std::string_view data, int32_t& itemId, std::vector<RollScore>& scores)
{
    // The results are cleared first, so a refusal leaves item 0 and no scores rather than old
    // ones.
    itemId = 0;
    scores.clear();
    ArchiveReader r(data);
    // The head is one skipped byte, four for the item and one for the count. A score takes 8 more,
    // so 22 bytes hold two; if the count says three, those two are still returned with true.
    if (r.Remaining() < 6)
        return false;
    r.U8();
    itemId = r.I32();
    for (int count = r.U8(); count > 0 && r.Remaining() >= 8; count--)
        scores.push_back({r.U32(), r.I32()});
    return true;
}

std::string ZelkTeam::RollText(const std::vector<RollScore>& scores) const
{
    std::string text = T(RollTitleText);
    // A score is shown only for a player who is in the member list, because the name comes from
    // there.
    for (const RollScore& roll : scores)
        if (const auto member = std::ranges::find(Members, roll.Crid, &ZelkTeamMember::Crid);
            roll.Crid != 0 && member != Members.end())
            text += Format("{0}: {1} .", Literal(member->Name), roll.Score);
    return text;
}

// ---- what the server tells

void ZelkTeam::OnMessage(const Message& m)
{
    static constexpr std::pair<uint16_t, void (ZelkTeam::*)(const Message&)> handlers[] = {
        {FmiCmd::FMI_STOC_ASKTEAM, &ZelkTeam::OnAsk},
        {FmiCmd::FMI_STOC_PLAYER_TEAM_INFO, &ZelkTeam::OnTeamInfo},
        {FmiCmd::FMI_STOC_OTHERPLAYER_TEAM_INFO, &ZelkTeam::OnOtherTeam},
        {FmiCmd::FMI_STOC_TEAM_DISSMISS, &ZelkTeam::OnDismissed},
        {FmiCmd::FMI_STOC_ASKTEAM_RETURN, &ZelkTeam::OnAskResult},
        {FmiCmd::FMI_STOC_TEAM_CHANGE, &ZelkTeam::OnChange},
        {FmiCmd::FMI_STOC_TEAM_SELF_LEAVE, &ZelkTeam::OnSelfLeft},
        {FmiCmd::FMI_STOC_TEAM_MEMBER_POS, &ZelkTeam::OnPositions},
        {FmiCmd::FMI_STOC_ER_TEAM_WHITHER, &ZelkTeam::OnWhither},
        {FmiCmd::FMI_STOC_UPDATA_TEAMLEVEL, &ZelkTeam::OnLevel},
        {FmiCmd::FMI_STOC_SETTEAM_DISTRIBTYPE_RETURN, &ZelkTeam::OnDistribution},
        {FmiCmd::FMI_STOC_TEAMITEM_ROLLPICK, &ZelkTeam::OnRoll},
    };
    // A command that isn't in the table is ignored.
    for (const auto& [cmd, handler] : handlers)
        if (cmd == m.Cmd)
            return (this->*handler)(m);
}

void ZelkTeam::OnAsk(const Message& m)
{
    const ZelkTeamAsk ask{m.Para1, m.Para2 == 1, TeamMemberRecord::FromBytes(m.Data), Link.Now()};
    const std::string& name = ask.Requester.Name;
    // The order of the cases is the rule: withdrawal first, then the player's refusal of invites
    // or of a blocked player, and only then the automatic yes. So a blocked player isn't let in
    // while hunting.
    if (ask.Kind == TeamAskKind::Withdrawn) {
        // Matched by gid alone, so requests of either kind from that player go. The event is
        // raised even when none was held.
        std::erase_if(Incoming, [&](const ZelkTeamAsk& held) { return held.Requester.GlobalId == ask.Requester.GlobalId; });
        Ev(Format("istek geri alındı '{0}'", name));
        AskCancelled.Raise(ask.Requester);
    } else if (RejectInvites || Stranger(Link, ask.Requester.GlobalId).IsBlocked()) {
        SendAnswer(ask, false, Format("takım isteği otomatik ret '{0}'", name));
    } else if (!InTeam() && AutoAcceptWhileHunting && AutoAcceptWhileHunting()) {
        SendAnswer(ask, true, Format("takım isteği oto av otomatik kabul '{0}' (OA.21)", name));
    } else if (IsPending(ask)) {
        Ev(Format("aynı istek kuyrukta, yok sayıldı '{0}'", name));
    } else {
        // Queued before the event, so that a listener can call Answer at once; Answer accepts only
        // pending requests.
        Incoming.push_back(ask);
        Ev(Format("13173 {0}", ask.ToString()));
        AskReceived.Raise(ask);
    }
}

void ZelkTeam::OnTeamInfo(const Message& m)
{
    const TeamInfo info = TeamInfo::Parse(m);
    const uint32_t oldLeader = std::exchange(LeaderGid, info.Header.LeaderGlobalId);
    Name = info.Header.Name;
    TeamId = info.Header.TeamId;
    JoinType = info.Header.JoinType;
    ExpMode = info.Header.ExpDistrib;
    ItemMode = info.Header.ItemPick;
    DistribKnown = true;

    // Without a member list only the header has changed, and the known members stay.
    if (info.Members) {
        const std::vector<ZelkTeamMember> before = std::exchange(Members, {});
        for (const TeamMemberRecord& record : *info.Members) {
            ZelkTeamMember member = ZelkTeamMember::From(record);
            const auto old = std::ranges::find(before, member.Gid, &ZelkTeamMember::Gid);
            // Positions come in a message of their own, so the old ones are carried over by gid;
            // otherwise they would be lost until the next answer.
            if (old != before.end())
                std::tie(member.X, member.Z, member.HasPos) = std::tie(old->X, old->Z, old->HasPos);
            Members.push_back(member);
            // With no members before, this is the first list and nobody has just joined. Listeners
            // run while the new list is still being filled.
            if (!before.empty() && old == before.end())
                MemberJoined.Raise(member);
        }
    }
    // Needs the new leader and the full list, so it comes after both.
    MarkLeader();
    RefreshVitals();
    Ev(Format("13351 takım #{0} '{1}' lider {2}: [{3}]", TeamId, Name, LeaderGid, Listed(Members, &ZelkTeamMember::ToString)));
    // With no leader before, the present one is passed as the old one, so learning of a team isn't
    // announced as a change of leader.
    Announce(oldLeader == 0 ? LeaderGid : oldLeader);
}

void ZelkTeam::Announce(uint32_t oldLeader)
{
    // LeaderChanged goes out before the general events. A caller that passes the present LeaderGid
    // leaves it out.
    if (oldLeader != LeaderGid)
        LeaderChanged.Raise(LeaderGid);
    Changed.Raise();
    Refreshed.Raise();
}

void ZelkTeam::OnOtherTeam(const Message& m)
{
    try {
        // If parsing throws, the assignment doesn't happen and the last team that could be read
        // stays.
        LastOtherTeam = TeamInfo::Parse(m);
    } catch (const std::exception& error) {
        return Ev(Format("13352 okunamadı: {0}", error.what()), true);
    }
    // A copy, so that a listener that causes LastOtherTeam to be replaced doesn't change what the
    // others get.
    const TeamInfo info = *LastOtherTeam;
    Ev(Format("13352 takım #{0} '{1}' {2} kayıt", info.Header.TeamId, info.Header.Name, info.Members ? info.Members->size() : 0));
    OtherTeamInfo.Raise(info);
}

void ZelkTeam::OnDismissed(const Message& m)
{
    Ev("13357 takım dağıldı");
    Notice(m.Para1 == 0 ? BrokeUpText : DissolvedText, "TK.66");
    ClearTeam();
    Dismissed.Raise();
    SelfLeft.Raise(1);
    Changed.Raise();
}

void ZelkTeam::OnAskResult(const Message& m)
{
    ArchiveReader r(m.Data);
    // The message has no count of its own, so as many records are read as fit in the remaining
    // bytes.
    const auto records = FeatureWire::ReadList<TeamMemberRecord>(r, r.Remaining() / TeamMemberRecord::Size);
    if (m.Para1 == TeamAskResult::Forwarded) {
        Ev("13359 başvuru lidere yönlendirildi");
        if (!records.empty())
            Forwarded.Raise(records.back());
    } else if (m.Para1 != TeamAskResult::Error) {
        // Success is only logged; the members aren't taken from these records.
        Ev(Format("13359 {0} ({1})", m.Para1 == TeamAskResult::Created ? "takım kuruldu" : "takıma katıldı",
                  Listed(records, &TeamMemberRecord::Name)));
    } else {
        const uint16_t code = m.Para2;
        // In a hidden scene the text is left empty, so no name gets out. The error event still
        // carries the code.
        const std::string text = HiddenScene() ? "" : ErrorText(code, records.empty() ? "" : records.front().Name);
        Ev(Format("13359 hata {0}: {1}", code, text.empty() ? "(metin yok)" : text), true);
        Tell(Kind::Floating, TeamSource, text, Format("{0}:I.TAKIM.ISTEK.RET", ErrorTextId(code)));
        Error.Raise(code, text);
    }
}

void ZelkTeam::OnChange(const Message& m)
{
    // The formation is logged and changes nothing in the team.
    if (m.Para1 == TeamChange::Formation)
        return Ev("13382 {12} 阵法 " + (m.Data.size() < 4 ? "?" : std::to_string(Base::Load<int32_t>(m.Data))));
    if (m.Para1 == TeamChange::Slots)
        return OnSlots(m);

    const auto record = TeamMemberRecord::FromBytes(m.Data);
    // The leader's gid follows the member record. If the data ends before it, the present leader
    // stays.
    const uint32_t leader = Base::LoadOr(m.Data, TeamMemberRecord::Size, LeaderGid);
    // LeaderGid still holds the old leader while this runs, which is why the new one is passed
    // along. Setting it first would make the expulsion case ask about the wrong leader.
    ApplyChange(m.Para1, record, leader);
    const uint32_t oldLeader = std::exchange(LeaderGid, leader);
    MarkLeader();
    RefreshVitals();
    Ev(Format("13382 tür {0} '{1}' GID {2}, lider {3}", m.Para1, record.Name, record.GlobalId, LeaderGid));
    Announce(oldLeader);
}

void ZelkTeam::OnSlots(const Message& m)
{
    // One skipped byte and a count of four make the 5 bytes of the head; an entry is a gid and a
    // slot, 8 bytes.
    if (ArchiveReader r(m.Data); r.Remaining() >= 5) {
        r.U8();
        for (int32_t count = r.I32(); count > 0 && r.Remaining() >= 8; count--) {
            ZelkTeamMember* member = Edit(r.U32());
            // The slot is read even for an unknown member, or the next entry would start at the
            // wrong place.
            if (const int32_t slot = r.I32(); member)
                member->Slot = slot;
        }
    }
    // Passing the present leader keeps LeaderChanged quiet, as slots don't affect it.
    Announce(LeaderGid);
}

void ZelkTeam::ApplyChange(uint16_t kind, const TeamMemberRecord& record, uint32_t leaderGid)
{
    const bool isSelf = record.GlobalId == SelfGid();
    const auto leaderName = [&](std::string otherwise) { return Member(leaderGid) ? Member(leaderGid)->Name : otherwise; };
    switch (kind) {
    case TeamChange::Joined:
        // A repeated join doesn't add the member twice, though the notice is shown again.
        if (!Member(record.GlobalId)) {
            // A copy, because a listener that changes Members could leave a reference into it
            // dangling.
            const ZelkTeamMember member = Members.emplace_back(ZelkTeamMember::From(record));
            MemberJoined.Raise(member);
        }
        if (!isSelf)
            Notice(JoinedText, "TK.57", Masked(record.Name));
        break;
    // Remove runs as the argument, so the member is gone and MemberLeft raised before the notice
    // appears.
    case TeamChange::Left: Notice(LeftText, "TK.58", Masked(Remove(record, kind))); break;
    case TeamChange::Expelled: {
        // The leader is told that he expelled the player, the others only that the player was
        // expelled.
        const uint32_t text = IsLeader() ? YouExpelledText : ExpelledText;
        Notice(text, "TK.59", Masked(Remove(record, kind)));
        break;
    }
    // Going offline takes the member off the list, just like leaving.
    case TeamChange::Offline: Notice(OfflineText, "TK.62", Remove(record, kind)); break;
    case TeamChange::LeaderLeft:
    case TeamChange::LeaderOffline: {
        // The old leader is taken out first, whoever he is; the notice is only for the others. In
        // the listed scenes his name is left empty and the heir's is shown as "****".
        const std::string name = Remove(record, kind);
        const std::string heir = leaderGid == SelfGid() ? T(YouText) : leaderName("");
        const bool hidden = ErrorHiddenScenes.contains(Link.Scene);
        if (!isSelf)
            Notice(kind == TeamChange::LeaderLeft ? LeaderLeftText : LeaderOfflineText, "TK.63", hidden ? "" : name,
                   hidden ? "****" : heir);
        break;
    }
    case TeamChange::SceneChanged:
        if (ZelkTeamMember* member = Edit(record.GlobalId)) {
            // The avatar id changes with the scene and must follow, since avatars are found by it.
            // Life starts at 0 and OnChange refreshes the vitals afterwards.
            member->SceneRaw = record.SceneRaw;
            member->Crid = record.Crid;
            member->Hp = 0;
        }
        // Compares the physical scene, and names the place only when it isn't the player's own.
        if (const int32_t scene = SceneId{record.SceneRaw}.Phy(); scene == Link.Scene)
            Notice(CameHereText, "TK.61", Masked(record.Name));
        else
            Notice(WentElsewhereText, "TK.61", Masked(record.Name), UI::ZelkMainHud::SceneName(scene, ""));
        break;
    case TeamChange::NewLeader: Notice(NewLeaderText, "TK.64", leaderName(record.Name)); break;
    }
}

std::string ZelkTeam::Remove(const TeamMemberRecord& record, uint16_t kind)
{
    const auto found = std::ranges::find(Members, record.GlobalId, &ZelkTeamMember::Gid);
    // Someone who isn't on the list raises no event, so a repeated message does no harm; his name
    // then comes from the record.
    if (found == Members.end())
        return record.Name;
    // Copied before the erase, since the event and the name still need it.
    const ZelkTeamMember member = *found;
    Members.erase(found);
    MemberLeft.Raise(member, kind);
    return member.Name.empty() ? record.Name : member.Name;
}

void ZelkTeam::OnSelfLeft(const Message& m)
{
    const bool expelled = m.Para1 == TeamChange::Expelled;
    Ev(Format("13387 {0} ({1})", m.Para1, expelled ? "atıldın" : "ayrıldın"));
    // Told while the team is still there; the events follow once it is cleared.
    if (expelled)
        Notice(ExpelledText, "TK.60", T(YouText));
    ClearTeam();
    SelfLeft.Raise(m.Para1);
    Changed.Raise();
}

void ZelkTeam::OnPositions(const Message& m)
{
    ArchiveReader r(m.Data);
    // An entry takes 12 bytes. The loop stops at the count or at the end of the data, whichever
    // comes first.
    for (int count = m.Para1; count > 0 && r.Remaining() >= 12; count--) {
        const TeamMessages::Position entry{r.U32(), r.F32(), r.F32()};
        if (ZelkTeamMember* member = Edit(entry.GlobalId)) {
            member->X = entry.X;
            member->Z = entry.Z;
            // A negative or non-finite X, or a non-finite Z, means no usable place: (-1, 5) is
            // stored but HasPos is false, while (5, -1) counts.
            member->HasPos = entry.X >= 0 && std::isfinite(entry.X) && std::isfinite(entry.Z);
        }
    }
    // Two query intervals, so one missed answer doesn't yet pass the limit.
    _placesUntil = Link.Now() + 2 * PosQueryInterval;
    Ev("13549 konumlar: " + Listed(Members, [](const ZelkTeamMember& member) {
           return member.HasPos ? Format("{0}@{1:0},{2:0}", member.Name, member.X, member.Z) : member.Name + "@-";
       }));
    PositionsUpdated.Raise();
}

void ZelkTeam::OnWhither(const Message& m)
{
    if (m.Data.size() < 4)
        return;
    const auto scene = Base::Load<uint32_t>(m.Data);
    Ev(Format("13737 takım hedefi sahne {0} ({1}, {2})", scene, m.Para1, m.Para2));
    TeamWhither.Raise(scene, m.Para1, m.Para2);
}

void ZelkTeam::OnLevel(const Message& m)
{
    // The gid comes split over the first two parameters. A gid that isn't in the team changes
    // nothing and raises nothing.
    if (ZelkTeamMember* member = Edit(FeatureWire::Join(m.Para2, m.Para1))) {
        member->Level = m.Para3;
        Changed.Raise();
    }
}

void ZelkTeam::OnDistribution(const Message& m)
{
    // Experience knows modes 0 and 1, items 0 to 3. Anything else is logged and dropped before it
    // can reach the settings.
    if (m.Para1 > 1 || m.Para2 > 3)
        return Ev(Format("13845 {{{0}, {1}}} aralık dışı", m.Para1, m.Para2), true);
    if (!InTeam())
        return;
    // The settings are in place before the chat line and the events, so listeners read the new
    // ones.
    ExpMode = m.Para1;
    ItemMode = m.Para2;
    DistribKnown = true;
    DistribReturns++;
    Ev(Format("13845 dağılım: deneyim {0}, eşya {1}", ExpMode, ItemMode));
    Tell(Kind::Chat, TeamSource, DistribLine(ExpMode, ItemMode, &T), "9366:P1-5");
    DistribChanged.Raise(ExpMode, ItemMode);
    Changed.Raise();
}

void ZelkTeam::OnRoll(const Message& m)
{
    int32_t item = 0;
    std::vector<RollScore> scores;
    if (!ReadRoll(m.Data, item, scores))
        return Ev("13905 zar: veri kısa", true);
    const std::string text = RollText(scores);
    Ev(Format("13905 zar (eşya {0}): {1}", item, text));
    Tell(Kind::Chat, TeamSource, text, "25721:TK.78");
    RollPicked.Raise(item, scores);
}

}
