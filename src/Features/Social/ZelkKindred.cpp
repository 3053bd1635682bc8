/*
 * Keeps the player's family state in step with the server. Property updates and raw game messages
 * enter through OnEvent; Feed hands the raw ones to OnOperation, OnQuery or OnNotice by command.
 * Changes of membership during play meet in SetSelf, which raises Changed when id or post differ
 * and clears the family's data once there is no family. The handlers often answer a message by
 * sending a new query, so the lists fill in a later round.
 */
#include "Features/Social/ZelkKindred.h"

#include "Base/Find.h"
#include "Base/Listed.h"
#include "Features/Social/Stranger.h"
#include "Game/Start/ZelkFeatures.h"

namespace Zelk::Social {

using namespace Protocol::Game;
using namespace FmiCmd;
using Base::Format;
using Base::Listed;

// Points into Members, so the pointer is lost when a new list replaces the vector. It is null
// until the list with the player in it has arrived.
const KindredMemberInfo* ZelkKindred::Self() const { return Base::FindBy(Members, &KindredMemberInfo::RoleId, SelfGid()); }

// The head's rights come from Pro and hold even before the member list is there. Anyone else has 0
// until his own entry is loaded.
uint16_t ZelkKindred::Rights() const { return IsShaikh() ? uint16_t(KindredRights::Shaikh) : Self() ? Self()->Rights : 0; }

// NameList stays, as it covers all families and not the player's own.
void ZelkKindred::Forget()
{
    Info.reset();
    Members.clear();
    Applies.clear();
    Announce.clear();
}

void ZelkKindred::SetSelf(uint32_t id, uint8_t pro, std::string_view source)
{
    // Compared before the fields are overwritten. Forget below still runs for an unchanged NoId,
    // but the log and Changed are skipped.
    const bool same = id == KindredId && pro == Pro;
    KindredId = id;
    Pro = pro;
    if (id == NoId)
        Forget();
    if (same)
        return;
    Ev(Format("kendi aile {{{0}, konum {1}}} ({2})", id, pro, source));
    Changed.Raise();
}

void ZelkKindred::OnEnteredWorld()
{
    if (!Link.SelfInit)
        return;
    KindredId = Link.SelfInit->KindredId;
    // A negative post is raised to 0 first; cast directly, -1 would become 255. The fields are set
    // here without raising Changed.
    Pro = uint8_t(std::max<int>(0, Link.SelfInit->KindredPro));
}

void ZelkKindred::OnLeftWorld()
{
    KindredId = NoId;
    Pro = 0;
    Forget();
}

// Property updates count for the player's own character alone and work with the feature off. An
// update may carry the id, the post or both: the missing one keeps its current value, and a single
// SetSelf call applies them together.
void ZelkKindred::OnEvent(const Net::NetEvent& e)
{
    if (const auto* const raw = e.As<Net::RawGameEvent>())
        return Feed(raw->Msg);
    const auto* const update = e.As<Net::PropUpdateEvent>();
    if (!update || update->Crid != Link.SelfCrid)
        return;
    const auto *const id = update->TryGet(KindredMessages::IdProp), *const post = update->TryGet(KindredMessages::PostProp);
    if (id || post)
        SetSelf(id ? uint32_t(id->I) : KindredId, post ? uint8_t(post->I) : Pro, "12109");
}

void ZelkKindred::Feed(const Message& m)
{
    // Pairs each command with its handler; a new server command needs a row here. With the feature
    // off neither the handler runs nor ServerSeen is set.
    constexpr std::pair<uint16_t, void (ZelkKindred::*)(const Message&)> handlers[] = {
        {FMI_STOC_KINDRED_BASE_OPERATOR_RETURN, &ZelkKindred::OnOperation},
        {FMI_STOC_KINDRED_QUERY_RETURN, &ZelkKindred::OnQuery},
        {FMI_STOC_KINDRED_MESSAGE, &ZelkKindred::OnNotice}};
    for (const auto& [cmd, handle] : handlers)
        if (m.Cmd == cmd && Game::ZelkFeatures::Kindred()) {
            ServerSeen = true;
            (this->*handle)(m);
        }
}

void ZelkKindred::Refused(const Message& m, uint16_t code)
{
    Ev(Format("{0} {1} hata {2}: {3}", m.Cmd, m.Para1, code, ErrorText(code)), /*warn*/ true);
    Error.Raise(m.Para1, code, ErrorText(code));
}

void ZelkKindred::OnOperation(const Message& m)
{
    // Success is Para2 = 1, or Para2 and Para3 both 0. Otherwise the code is in Para3, unless that
    // is None: (0, 5) is refused with 5, and (7, None) with 7.
    if (m.Para2 != 1 && (m.Para2 != 0 || m.Para3 != 0))
        return Refused(m, m.Para3 == None ? m.Para2 : m.Para3);
    const auto named = KindredWire::ParsePlayerName(m.Data).value_or(KindredWire::Named());
    ArchiveReader r(m.Data);
    switch (m.Para1) {
    case KindredOp::Create:
        // The new family's id needs four bytes. With fewer the family stays unset, yet OpOk is
        // still raised below.
        if (r.Remaining() < 4)
            break;
        // Has to come before QueryMembers, which sends nothing while KindredId is NoId.
        SetSelf(r.U32(), KindredPro::Shaikh, "kuruldu");
        QuerySelf();
        QueryMembers();
        Ev(Format("aile kuruldu #{0}", KindredId));
        break;
    case KindredOp::AddMember:
        std::erase_if(Applies, [&](const KindredApplyInfo& each) { return each.RoleId == named.Id; });
        Ev(Format("aileye alındı '{0}' {1}", named.Name, named.Id));
        QueryMembers();
        break;
    case KindredOp::DelMember:
        std::erase_if(Members, [&](const KindredMemberInfo& each) { return each.RoleId == named.Id; });
        Ev("aileden atıldı '" + named.Name + "'");
        break;
    case KindredOp::Leave:
        Ev("aileden ayrıldın");
        SetSelf(NoId, 0, "ayrıldı");
        break;
    case KindredOp::Discard:
        Ev("aile dağıtıldı");
        SetSelf(NoId, 0, "dağıttı");
        break;
    case KindredOp::Apply: Ev(Format("aile başvurusu alındı #{0} '{1}'", named.Id, named.Name)); break;
    case KindredOp::Announce: QueryAnnounce(); break;
    case KindredOp::SetRights:
        if (r.Remaining() < 8)
            break;
        // The payload is the role id, then the mask. The find reads the first, so the second read
        // yields the mask; swapping them would mix up the two.
        if (const auto member = std::ranges::find(Members, r.U32(), &KindredMemberInfo::RoleId); member != Members.end())
            member->Rights = uint16_t(r.U32());
        break;
    }
    // Raised after the switch, so subscribers already see the updated state.
    OpOk.Raise(m.Para1, m.Data);
    Changed.Raise();
}

void ZelkKindred::OnQuery(const Message& m)
{
    // Here 0 and None mean success, unlike operations, where 1 does too.
    if (m.Para2 != 0 && m.Para2 != None)
        return Refused(m, m.Para2);
    if (m.Data.empty())
        return;
    switch (m.Para1) {
    case KindredQuery::NameList:
        // In each case an answer marked IsOld is ignored and the former data stays; Changed is
        // raised all the same.
        if (auto list = KindredNameList::FromBytes(m.Data); !list.IsOld) {
            NameList = std::move(list.Items);
            Ev(Format("aile listesi: {0}", NameList.size()));
        }
        break;
    case KindredQuery::Info:
    case KindredQuery::SelfInfo:
        if (const auto info = KindredInfo::FromBytes(m.Data); !info.IsOld) {
            Info = info;
            // The answer moves the player to another family if the ids differ, and Pro is passed
            // on unchanged. Should the id be NoId, SetSelf resets Info, but the log below reads
            // the local copy.
            if (m.Para1 == KindredQuery::SelfInfo && info.KindredId != KindredId)
                SetSelf(info.KindredId, Pro, "sorgu 7");
            Ev(Format("aile bilgisi '{0}' #{1} sv {2}", info.Name, info.KindredId, info.Level));
        }
        break;
    case KindredQuery::Members:
        if (auto list = KindredMemberList::FromBytes(m.Data); !list.IsOld) {
            Members = std::move(list.Members);
            Ev("aile üyeleri: ["
               + Listed(Members, [](const auto& each) { return Format("'{0}' k{1}", each.Name, each.KindredPro); }) + "]");
        }
        break;
    case KindredQuery::Applies:
        if (auto list = KindredApplyList::FromBytes(m.Data); !list.IsOld) {
            Applies = std::move(list.Items);
            Ev("aile başvuruları: ["
               + Listed(Applies, [](const auto& each) { return Format("'{0}' {1}", each.Name, each.RoleId); }) + "]");
        }
        break;
    case KindredQuery::Announce:
        if (const auto announce = KindredAnnounce::FromBytes(m.Data); !announce.IsOld)
            Announce = announce.Text;
        break;
    }
    Changed.Raise();
}

void ZelkKindred::OnNotice(const Message& m)
{
    const auto player = KindredWire::ParsePlayerName(m.Data);
    // An application from a blocked player ends here: no list query, no Notice and no Changed,
    // just a log line.
    if (m.Para1 == KindredNotice::ApplyIn && player && Stranger(Link, player->Id).IsBlocked())
        return Ev(Format("13769 kara listeden başvuru (sessiz) {0}", player->Id));
    switch (m.Para1) {
    case KindredNotice::ApplyIn:
        // Asks for the applications if this player could act on them.
        if (InKindred() && Can(KindredRights::Recruit))
            QueryApplies();
        break;
    case KindredNotice::Leave:
    case KindredNotice::AddMember: QueryMembers(); break;
    case KindredNotice::Discard: SetSelf(NoId, 0, "dağıldı"); break;
    case KindredNotice::BeDiscard: SetSelf(NoId, 0, "atıldım"); break;
    // The new family's id is not taken from the notice; the answer to QuerySelf brings it to
    // SetSelf.
    case KindredNotice::JoinKindred: QuerySelf(); break;
    }
    const auto [id, name] = player.value_or(KindredWire::Named());
    Ev(Format("13769 bildirim {0} '{1}' {2}", m.Para1, name, player ? std::to_string(id) : ""));
    Notice.Raise(m.Para1, id, name);
    Changed.Raise();
}

}
