/*
 * Runs the families of a world: founding, applying, admitting, expelling, rights and disbanding,
 * with a register in World.More as the only record of who belongs where. OnOperation finds the
 * handler for a request, checks family and rights, runs it on an Order and sends back its error
 * and reply; OnQuery only reads. Members come in through Admit and go out through Dismiss or
 * Disband. These change the register first and then call ShowMembership, which looks the family up
 * anew and shows the result to the players around.
 */
#include "Base/Find.h"
#include "Base/Text.h"
#include "Protocol/Game/Social/KindredMessages.h"
#include "Protocol/Game/World/CombatMessages.h"
#include "Protocol/Game/World/PlayerObjectBuilder.h"
#include "Protocol/Game/World/PropBlock.h"
#include "Server/Chat/Chat.h"
#include "Server/Core/Company.h"
#include "Server/Core/Npc.h"
#include "Server/Core/Spoken.h"
#include "Server/Items/Bag.h"
#include "Server/Social/People.h"

namespace Server {

using namespace Zelk::Protocol::Game;
using namespace KindredErr;
using KindredWire::NoId;
using KindredWire::PlayerName;
using Zelk::Base::Format;

namespace {

constexpr uint32_t Certificate = 590471, Cost = 20000, Scribe = 30600;
constexpr int32_t LeastLevel = 20;
constexpr size_t MostMembers = 10;
constexpr uint16_t Done = 0;

// A registered family has at least its head, and he is Members.front(), which Apply reads without
// a check. Admit makes the first member the head, Expel refuses him, and his leaving disbands the
// family.
struct Family {
    KindredInfo Info;
    std::vector<KindredMemberInfo> Members;    // the head first
    std::vector<KindredApplyInfo> Applies;
    std::string Announce;

    // Null for somebody who is not a member. The pointer goes stale as soon as Members grows or
    // shrinks.
    KindredMemberInfo* Member(uint32_t gid) { return Zelk::Base::FindBy(Members, &KindredMemberInfo::RoleId, gid); }
};
struct Register {
    std::map<uint32_t, Family> Families;
    // Counted up before use, so the first family gets 701. It never goes down, so the id of a
    // disbanded family is not given out again.
    uint32_t LastId = 700;
};

std::map<uint32_t, Family>& All(GameWorld& world) { return world.More.Get<Register>().Families; }

// Searches the members of the families one after the other, and the first match counts. A player
// belongs to one family at most, because Create and Apply turn away those who have one and Admit
// withdraws open applications. The result points into a std::map and stays valid until that family
// is erased, even if others are added.
Family* FamilyOf(GameWorld& world, uint32_t gid)
{
    for (auto& [_, family] : All(world))
        if (family.Member(gid))
            return &family;
    return nullptr;
}

Family* FamilyOf(const Player& player) { return FamilyOf(player.World, player.Who.GlobalId); }

// Reaches only those who are in the world; for others the notice is dropped, not stored.
void Tell(GameWorld& world, uint32_t gid, uint16_t notice, const std::string& about)
{
    if (const Player* const here = People::Here(world, gid))
        here->Send(KindredMessages::Notice(notice, about));
}

void TellAll(GameWorld& world, const Family& family, uint16_t notice, const std::string& about)
{
    for (const KindredMemberInfo& member : family.Members)
        Tell(world, member.RoleId, notice, about);
}

// Reads the register as it is now, so call it after the change. Somebody without a family is shown
// with NoId and position 0. For a player who is away nothing is sent; Describe fills in his family
// when he spawns.
void ShowMembership(GameWorld& world, uint32_t gid)
{
    const Player* const player = People::Here(world, gid);
    if (!player)
        return;
    Family* const family = FamilyOf(*player);
    PropBlock block{player->ActorId(), player->Crid, player->SceneId().Raw};
    KindredMessages::Kindred(block, family ? family->Info.KindredId : NoId, family ? family->Member(gid)->KindredPro : 0, NoId);
    world.ToAll(*player, CombatMessages::UpdateObj({block}));
}

// Covers all families, because a player may have applied to several. If an application were left
// behind, a second family could still admit him.
void Withdraw(GameWorld& world, uint32_t gid)
{
    for (auto& [_, family] : All(world))
        std::erase_if(family.Applies, [gid](const KindredApplyInfo& each) { return each.RoleId == gid; });
}

// The gid must be known to People, or value() throws. An empty family makes the newcomer its head
// with the head's rights; later ones start with none. The others are told before he is added, so
// he gets only his own JoinKindred notice and not theirs as well.
void Admit(GameWorld& world, Family& family, uint32_t gid)
{
    const FriendInfo who = People::ById(world, gid).value();
    const bool isHead = family.Members.empty();
    Withdraw(world, gid);
    TellAll(world, family, KindredNotice::AddMember, PlayerName(gid, who.Name));
    family.Members.push_back({.RoleId = gid,
                              .KindredPro = isHead ? KindredPro::Shaikh : KindredPro::Member,
                              .Profession = who.Profession,
                              .Level = uint8_t(who.Level),
                              .Name = who.Name,
                              .Rights = uint16_t(isHead ? KindredRights::Shaikh : 0)});
    ShowMembership(world, gid);
    Tell(world, gid, KindredNotice::JoinKindred, PlayerName(gid, who.Name));
}

// Makes the family without any check of name, level or price; those are up to Create. Admit finds
// the new family empty and so makes this player the head.
Family& Found(Player& head, const std::string& name)
{
    const uint32_t id = ++head.World.More.Get<Register>().LastId;
    Family& family = All(head.World)[id];
    family.Info = {.KindredId = id, .CreatorId = head.Who.GlobalId, .Name = name, .CreatorName = head.Who.Name};
    Admit(head.World, family, head.Who.GlobalId);
    return family;
}

// Takes the member by value, since callers pass an element of Members, which the erasing would
// overwrite or destroy. It is erased first, so that ShowMembership finds no family for him and the
// Leave notice goes only to those who stay.
void Dismiss(GameWorld& world, Family& family, const KindredMemberInfo member)
{
    std::erase_if(family.Members, [&](const KindredMemberInfo& each) { return each.RoleId == member.RoleId; });
    ShowMembership(world, member.RoleId);
    TellAll(world, family, KindredNotice::Leave, PlayerName(member.RoleId, member.Name));
}

// ---- operations: each returns its error, or Done

struct Order {
    Player& By;
    // Null for a player without a family. Operations that have Rights in the table of OnOperation
    // can rely on it being set.
    Family* Own;
    // Only a view, so the request has to outlive the order.
    std::string_view Data;
    std::string Reply = {};

    // The target is the first four bytes of the data, whatever follows them; shorter data gives
    // NoId instead of a read past the end.
    uint32_t Target() const { return Data.size() >= 4 ? ArchiveReader(Data).U32() : NoId; }
    // Needs a family that still lists the player, as neither pointer is checked. After a Dismiss
    // of himself it must not be called.
    KindredMemberInfo& Self() const { return *Own->Member(By.Who.GlobalId); }
};

uint16_t Create(Order& order)
{
    Player& player = order.By;
    const auto [check, name] = KindredRequests::CreateName(order.Data);
    if (order.Own)
        return ApplyHasKindred;
    if (check != KindredRequests::NameCheck::Ok)
        return NameTooLong;
    if (std::ranges::any_of(All(player.World), [&name](const auto& each) { return each.second.Info.Name == name; }))
        return SameName;
    if (player.Who.Level < LeastLevel)
        return LowLevel;
    // Money is checked before the certificate is taken, so that a player who is too poor keeps his
    // certificate.
    if (!Bag::CanSpend(player, Cost))
        return NoMoney;
    // Taking is also the test: 0 means that there was none, and up to here nothing has been
    // changed. The money goes only after this has worked.
    if (Bag::Take(player, Certificate, 1) == 0)
        return NoCreateItem;
    Bag::Spend(player, Cost);
    order.Reply = ArchiveExtensions::Pack(Found(player, name).Info.KindredId);
    return Done;
}

uint16_t Apply(Order& order)
{
    GameWorld& world = order.By.World;
    const Character& who = order.By.Who;
    if (order.Own)
        return ApplyHasKindred;
    // Must come before the lookup with [], which would otherwise register an empty family under an
    // unknown id.
    if (!All(world).contains(order.Target()))
        return NoKindred;
    Family& family = All(world)[order.Target()];
    if (std::ranges::count(family.Applies, who.GlobalId, &KindredApplyInfo::RoleId) > 0)
        return ApplyRepeat;
    if (family.Members.size() >= MostMembers)
        return MemberFull;
    order.Reply = PlayerName(family.Info.KindredId, family.Info.Name);
    // A head from the company has no client to answer with, so the applicant is admitted at once.
    // With any other head, present or not, the application waits in Applies for AddMember or
    // RefuseApply.
    if (Player* const head = People::Here(world, family.Members.front().RoleId); head && IsCompany(*head)) {
        Admit(world, family, who.GlobalId);
        return Done;
    }
    family.Applies.push_back(
        {.RoleId = who.GlobalId, .Level = uint8_t(who.Level), .Profession = uint8_t(who.Profession), .Name = who.Name});
    TellAll(world, family, KindredNotice::ApplyIn, PlayerName(who.GlobalId, who.Name));
    if (const Player* const head = People::Here(world, family.Members.front().RoleId))
        head->Tell(Format(Spoken("{0} ailene katılmak istiyor.", "{0} asks to join your family."), who.Name));
    return Done;
}

// Withdraws from all families at once, whatever the request names, and also succeeds if there was
// no application.
uint16_t CancelApply(Order& order)
{
    Withdraw(order.By.World, order.By.Who.GlobalId);
    return Done;
}

uint16_t AddMember(Order& order)
{
    const auto applicant = std::ranges::find(order.Own->Applies, order.Target(), &KindredApplyInfo::RoleId);
    if (applicant == order.Own->Applies.end())
        return AddNoApply;
    // Apply has checked this too, but the family may have filled up since: with 9 members and two
    // open applications, the first is admitted and the second gets MemberFull.
    if (order.Own->Members.size() >= MostMembers)
        return MemberFull;
    // Has to be built before Admit, which withdraws the application that the iterator points to.
    order.Reply = PlayerName(applicant->RoleId, applicant->Name);
    Admit(order.By.World, *order.Own, order.Target());
    return Done;
}

uint16_t RefuseApply(Order& order)
{
    // Removes and checks in one step: if nothing was erased, there was no application to refuse.
    if (std::erase_if(order.Own->Applies, [&](const KindredApplyInfo& each) { return each.RoleId == order.Target(); }) == 0)
        return AddNoApply;
    Tell(order.By.World, order.Target(), KindredNotice::RefuseJoin, PlayerName(order.By.Who.GlobalId, order.By.Who.Name));
    if (const Player* const refused = People::Here(order.By.World, order.Target()))
        refused->Tell(Format(Spoken("{0} ailesi başvurunu geri çevirdi.", "The family {0} has declined your application."),
                             order.Own->Info.Name));
    return Done;
}

uint16_t Expel(Order& order)
{
    const KindredMemberInfo* const member = order.Own->Member(order.Target());
    if (!member || member->KindredPro == KindredPro::Shaikh)
        return InvalidMember;
    // Copied out first, because Dismiss erases the member and leaves the pointer stale. The
    // expelled one gets his own notice here; Dismiss then tells only the remaining members.
    order.Reply = PlayerName(member->RoleId, member->Name);
    Tell(order.By.World, member->RoleId, KindredNotice::BeDiscard, order.Reply);
    Dismiss(order.By.World, *order.Own, *member);
    return Done;
}

uint16_t Disband(Order& order)
{
    GameWorld& world = order.By.World;
    // A copy, since the erasing destroys the original while the notices still need its members. It
    // is erased before ShowMembership runs, which would otherwise still find the old family. From
    // then on order.Own dangles, and the caller may use only the reply.
    const Family family = *order.Own;
    All(world).erase(family.Info.KindredId);
    TellAll(world, family, KindredNotice::Discard, PlayerName(order.By.Who.GlobalId, order.By.Who.Name));
    for (const KindredMemberInfo& member : family.Members)
        ShowMembership(world, member.RoleId);
    return Done;
}

uint16_t Leave(Order& order)
{
    // A family cannot go on without its head, so his leaving disbands it for everybody.
    if (order.Self().KindredPro == KindredPro::Shaikh)
        return Disband(order);
    Dismiss(order.By.World, *order.Own, order.Self());
    return Done;
}

uint16_t Announce(Order& order)
{
    order.Own->Announce = KindredRequests::AnnounceText(order.Data);
    return Done;
}

uint16_t SetRights(Order& order)
{
    const auto values = KindredRequests::U32s(order.Data, 2);
    KindredMemberInfo* const member = order.Own->Member(order.Target());
    // The data must hold two numbers, the member's id and his new rights. The head is refused, so
    // he keeps the rights he was founded with.
    if (!values || !member || member->KindredPro == KindredPro::Shaikh)
        return InvalidMember;
    // Keeps only bits that the head himself has; others in the request are dropped.
    member->Rights = uint16_t(values->back() & KindredRights::Shaikh);
    order.Reply = KindredMessages::U32Pair(member->RoleId, member->Rights);
    return Done;
}

void OnOperation(Player& player, const HPackMessage& request)
{
    // An operation without Rights is open to everybody. Leave has 0, which asks for a family but
    // names no right; the rest name the right that the member must hold. An operation that is not
    // in the table gets no answer.
    static const struct {
        uint16_t Op;
        uint16_t (*Run)(Order&);
        std::optional<uint16_t> Rights;    // none: also without a family
    } operations[] = {{KindredOp::Create, Create, {}},
                      {KindredOp::Apply, Apply, {}},
                      {KindredOp::CancelApply, CancelApply, {}},
                      {KindredOp::Leave, Leave, 0},
                      {KindredOp::AddMember, AddMember, KindredRights::Recruit},
                      {KindredOp::RefuseApply, RefuseApply, KindredRights::Recruit},
                      {KindredOp::DelMember, Expel, KindredRights::Delete},
                      {KindredOp::Announce, Announce, KindredRights::Announce},
                      {KindredOp::Discard, Disband, KindredRights::Shaikh},
                      {KindredOp::SetRights, SetRights, KindredRights::Shaikh}};
    for (const auto& [op, run, rights] : operations) {
        if (op != request.Para1)
            continue;
        Order order{player, FamilyOf(player), request.Data};
        // The order matters: Self reads through Own, so the missing family has to be caught first.
        // Handlers fill Reply only after their last check, so an error goes out with an empty one.
        const uint16_t error = rights && !order.Own                                              ? uint16_t(NotInKindred)
                               : rights && !ArchiveExtensions::Has(order.Self().Rights, *rights) ? uint16_t(NoRights)
                                                                                                 : run(order);
        player.Send(KindredMessages::Base(op, error == Done, error, order.Reply));
    }
}

void OnQuery(Player& player, const HPackMessage& request)
{
    const uint16_t type = request.Para1;
    const auto answer = [&](const auto& record) { player.Send(KindredMessages::Query(type, Done, record.ToArray())); };
    auto& all = All(player.World);
    if (type == KindredQuery::NameList) {
        KindredNameList list;
        for (const auto& [id, family] : all)
            list.Items.push_back({id, family.Info.Name});
        return answer(list);
    }
    // Info and Members ask about the family whose id is in the request, and may be asked by
    // outsiders. The other queries after this point concern the player's own family, and any id
    // sent with them has no effect.
    const bool byId = type == KindredQuery::Info || type == KindredQuery::Members;
    const uint32_t id = KindredRequests::Query(request.Data).value_or(std::pair(NoId, 0)).first;
    // Asks contains first, since [] alone would register an empty family for an unknown id.
    const Family* const family = !byId ? FamilyOf(player) : all.contains(id) ? &all[id] : nullptr;
    if (!family && type == KindredQuery::SelfInfo)    // asked by everybody who opens the window
        return player.Send(KindredMessages::Query(type, Done));
    if (!family)
        return player.Send(KindredMessages::Query(type, byId ? NoKindred : NotInKindred));
    switch (type) {
    case KindredQuery::Info:
    case KindredQuery::SelfInfo: return answer(family->Info);
    case KindredQuery::Members: {
        // A copy, so that the levels can be refreshed without touching the register, which holds
        // them as they were on joining: who joined at 20 and is now 35 is listed with 35. People
        // finds deleted characters by id too, so old members do not break the list.
        KindredMemberList list{.KindredId = id, .Members = family->Members};
        for (KindredMemberInfo& member : list.Members)
            member.Level = uint8_t(People::ById(player.World, member.RoleId)->Level);    // as it is now
        return answer(list);
    }
    case KindredQuery::Applies: return answer(KindredApplyList{.Items = family->Applies});
    case KindredQuery::Announce: return answer(KindredAnnounce{.Text = family->Announce});
    }
}

// Gives a spawning player the same id and position that ShowMembership sends when they change
// later. Without a family the fields stay as they are.
void Describe(const Player& player, PlayerSpawn& spawn)
{
    if (Family* const family = FamilyOf(player)) {
        spawn.KindredId = family->Info.KindredId;
        spawn.KindredPro = int8_t(family->Member(player.Who.GlobalId)->KindredPro);
    }
}

void ExplainCertificate(Player& player)
{
    player.Call(Spoken("Aileni Aile penceresinde kurabilirsin (J; telefonda menüde).",
                       "You can found your family in the Family window (J; on a phone in the menu)."));
}

void GiveCertificate(Player& player, Npc&)
{
    Talks::End(player);
    // Gives one only if the bag has none, so asking again just repeats the explanation. Give is
    // not even tried for a player who has one, and a result of 0 means that there was no room.
    if (Bag::Count(player.Who, Certificate) == 0 && Bag::Give(player, Certificate, 1) == 0)
        return player.Call(Spoken("Belge için çantanda yer yok.", "Your bag has no room for the certificate."));
    ExplainCertificate(player);
}

const Chat::Group talk(Chat::ChatChannel::Kindred,
                       [](Player& speaker, Player& other) { return People::AreRelatives(speaker, other); });

const Area families("Kindred", {.Requests = {{FmiCmd::FMI_CTOS_ER_KINDRED_BASE_OPERATOR, OnOperation},
                                             {FmiCmd::FMI_CTOS_ER_KINDRED_QUERY, OnQuery}},
                                .ItemUses = {{Certificate, ExplainCertificate}},
                                .Choices = {{Scribe, 50'021'105, GiveCertificate}},
                                .Describe = Describe});

}

bool People::AreRelatives(const Player& one, const Player& other)
{
    const Family* const family = FamilyOf(one);
    // Compares addresses in the register. The first test is needed because two players without a
    // family would otherwise both give null and count as relatives.
    return family && family == FamilyOf(other);
}

// The list must not be empty: the first becomes the head and the rest are admitted behind him.
// Level, price, certificate and the limit on members are not checked on this way.
void People::SeedFamily(const std::vector<Player*>& company)
{
    Family& family = Found(*company.front(), "Turnalar");
    family.Announce = Spoken("Akşamları değirmenin önünde buluşuyoruz.", "We meet in front of the mill in the evenings.");
    for (const Player* const member : std::span(company).subspan(1))
        Admit(member->World, family, member->Who.GlobalId);
}

}
