/*
 * Remembers the characters that a world has met, by global id, with the lists on which each keeps
 * his acquaintances. A wish for friendship goes from OnAdd to AskToBeFriends, waits in AskedBy for
 * OnAnswer, and ends in Settle and Add; other lists are filled without asking. Entering, leaving
 * and new levels are passed on to those who list the player. The stored Info is only a snapshot,
 * so code reads it through PersonOf or Known, which renew it from the players present.
 */
#include "Base/Text.h"
#include "Protocol/Game/Social/FriendMessages.h"
#include "Server/Contest/Contests.h"
#include "Server/Core/Company.h"
#include "Server/Items/Bag.h"
#include "Server/Social/People.h"

namespace Server {

using namespace Zelk::Protocol::Game;
using ArchiveExtensions::Pack;
using People::Here;
namespace ListType = FriendListType;

namespace {

struct Person {
    FriendInfo Info;
    // One entry for each person, so he stands on one list at a time, and adding him to another
    // moves him. Types must stay below ListType::Count, because OnFriendEntered uses them as an
    // index.
    std::map<uint32_t, uint8_t> Listed;    // on which list each of his acquaintances stands
    std::set<uint32_t> AskedBy;
    bool TakesRequests = true;
    bool IsDeleted = false;    // lists and families still name him, but his name is free

    bool Has(uint32_t gid, uint8_t type) const { return Listed.contains(gid) && Listed.at(gid) == type; }
};
using Everybody = std::map<uint32_t, Person>;

Everybody& Everyone(GameWorld& world) { return world.More.Get<Everybody>(); }

// Creates the entry on first sight. The reference stays valid while others are added, since it
// points into a std::map and nobody is ever erased from it.
Person& PersonOf(Player& player)    // as he is now
{
    People::Meet(player.World, player.Who);
    Person& person = Everyone(player.World)[player.Who.GlobalId];
    // Has to follow Meet, which replaces the whole Info and so resets this flag.
    person.Info.Online = true;
    return person;
}

/// With those who came without a client, like the company.
const Everybody& Known(GameWorld& world)
{
    // First everybody is set offline, then those present are set online again, so that who has
    // left does not stay marked as here.
    for (auto& [_, person] : Everyone(world))
        person.Info.Online = false;
    for (Player* const player : world.Players())
        PersonOf(*player);
    return Everyone(world);
}

enum : uint16_t { Refused = 3, Closed, Full = 6 };

void Add(Player& player, const FriendInfo& other, uint8_t type)
{
    auto& listed = PersonOf(player).Listed;
    // The person himself is not counted, so adding him again works on a full list. Were the limit
    // 2, a third person would be refused, but one of the two counts only the other and passes.
    const auto count =
        std::ranges::count_if(listed, [&](const auto& each) { return each.second == type && each.first != other.GlobalId; });
    if (count >= ListType::Limit(type))
        return player.Send(FriendMessages::Failed(Full, other, type));
    listed[other.GlobalId] = type;
    player.Send(FriendMessages::Added(other, type));
}

// Accept puts the asked one on the asker's list only, AcceptMutual does it both ways. Each list
// has its own limit, so one side can succeed while the other is told that it is full.
void Settle(Player& asked, Player& asker, uint16_t answer)
{
    const FriendInfo& info = PersonOf(asked).Info;
    if (answer != FriendReply::Accept && answer != FriendReply::AcceptMutual)
        return asker.Send(FriendMessages::Failed(answer == FriendReply::Closed ? Closed : Refused, info, ListType::Friend));
    Add(asker, info, ListType::Friend);
    if (answer == FriendReply::AcceptMutual)
        Add(asked, PersonOf(asker).Info, ListType::Friend);
}

void AskToBeFriends(Player& player, const FriendInfo& wanted)
{
    Player* const other = Here(player.World, wanted.GlobalId);
    if (!other)
        return player.Send(FriendMessages::PlayerNotOnline(wanted.Name));
    Person& asked = PersonOf(*other);
    // Who is shunned gets the same answer as when no requests are taken at all.
    if (!asked.TakesRequests || asked.Has(player.Who.GlobalId, ListType::Black))
        return Settle(*other, player, FriendReply::Closed);
    // The company has no client that could answer, so it accepts at once, and both sides are
    // listed.
    if (IsCompany(*other))
        return Settle(*other, player, FriendReply::AcceptMutual);
    // Noted before the request goes out, since OnAnswer accepts only answers to somebody noted
    // here.
    asked.AskedBy.insert(player.Who.GlobalId);
    other->Send(FriendMessages::Request(PersonOf(player).Info, ListType::Friend));
}

void OnAdd(Player& player, const HPackMessage& request)
{
    const auto wish = FriendRequests::MakeFriend(request);
    if (!wish || wish->Type >= ListType::Count)
        return;
    const auto other = wish->Name ? People::ByName(player.World, *wish->Name) : People::ById(player.World, *wish->GlobalId);
    if (!other)
        return player.Send(FriendMessages::PlayerNotOnline(wish->Name.value_or("")));
    if (other->GlobalId == player.Who.GlobalId)
        return;
    // Only friendship needs the other's consent; the other lists concern the player alone and are
    // changed directly.
    if (wish->Type == ListType::Friend)
        AskToBeFriends(player, *other);
    else if (wish->Type != ListType::Common || !PersonOf(player).Listed.contains(other->GlobalId))    // a whisper moves nobody
        Add(player, *other, wish->Type);
}

void OnAnswer(Player& player, const HPackMessage& request)
{
    const auto answer = FriendRequests::MakeFriendReturn(request);
    // Erasing is also the check: an answer without an open request is ignored, and so is a second
    // one. If the asker has left meanwhile, the request is used up without effect.
    if (!answer || PersonOf(player).AskedBy.erase(answer->GlobalId) == 0)
        return;
    if (Player* const asker = Here(player.World, answer->GlobalId))
        Settle(player, *asker, answer->Answer);
}

void OnDelete(Player& player, const HPackMessage& request)
{
    const auto unwanted = FriendRequests::Delete(request);
    // The list named must be the one he stands on now, so a late request cannot remove somebody
    // who has been moved to another list. The other person's own list stays as it is.
    if (!unwanted || !PersonOf(player).Has(unwanted->GlobalId, unwanted->Type))
        return;
    PersonOf(player).Listed.erase(unwanted->GlobalId);
    player.Send(FriendMessages::Deleted(unwanted->Type, unwanted->GlobalId));
}

void OnLookup(Player& player, const HPackMessage& request)
{
    const std::string name = FeatureWire::ReadTerminatedText(request.Data);
    const auto found = People::ByName(player.World, name);
    // Somebody known but offline gets the same answer as an unknown name.
    if (!found || !found->Online)
        return player.Send(FriendMessages::PlayerNotOnline(name));
    player.Send(
        {.Cmd = FmiCmd::FMI_STOC_LOOKUP_PLAYER_RETURN, .Data = Pack(found->GlobalId, found->Profession, uint8_t(found->Level))});
}

void OnFindEnemy(Player& player, const HPackMessage& request)
{
    // The request must be exactly 8 bytes long, of which the first four are the enemy's id.
    const auto enemy = request.Data.size() == 8 ? People::ById(player.World, ArchiveReader(request.Data).U32()) : std::nullopt;
    if (!enemy || !PersonOf(player).Has(enemy->GlobalId, ListType::Enemy))
        return;
    constexpr uint32_t SkyEye = 660506;
    const Player* const here = Here(player.World, enemy->GlobalId);
    if (!here)
        return player.Send(FriendMessages::PlayerNotOnline(enemy->Name));
    Bag::Take(player, SkyEye, 1);
    player.Send({FmiCmd::FMI_STOC_FIND_ENEMY_POS_RETURN, NoPara, NoPara, NoPara,
                 Pack(int32_t(here->Scene), int32_t(here->X), int32_t(here->Z))});
}

// Goes to those who list him, not to those whom he lists, and whatever the list: who has him as an
// enemy is told too.
void ToAcquaintances(Player& about, const SPackMessage& message)
{
    for (Player* const other : about.World.Players())
        if (PersonOf(*other).Listed.contains(about.Who.GlobalId))
            other->Send(message);
}

void OnFriendEntered(Player& player)
{
    const Everybody& known = Known(player.World);
    std::array<std::vector<FriendInfo>, ListType::Count> lists;
    // at() cannot miss, because the listed were entered from known persons, and Forget keeps the
    // entry.
    for (const auto& [gid, type] : PersonOf(player).Listed)
        lists[type].push_back(known.at(gid).Info);
    for (uint8_t type = 0; type < ListType::Count; type++)
        player.Send(FriendMessages::List(type, lists[type]));
    ToAcquaintances(player, FriendMessages::Online(true, player.Who.GlobalId, player.Who.Name));
}

void OnLeft(Player& player)
{
    Person& person = PersonOf(player);
    // Open requests end with the visit, so an answer given after his return needs a new request.
    // His lists stay.
    person.AskedBy.clear();
    person.TakesRequests = true;    // his client tells it anew
    ToAcquaintances(player, FriendMessages::Online(false, player.Who.GlobalId, player.Who.Name));
}

void OnLevel(Player& player)
{
    ToAcquaintances(player, FriendMessages::FriendLevel(player.Who.GlobalId, uint16_t(player.Who.Level)));
}

/// A killer becomes an enemy, unless he is a friend or shunned already. In a contest nobody does.
void OnBeaten(Player& dead, Player& by)
{
    if (&dead == &by || Contests::CampOf(dead) > 0)
        return;
    const Person& person = PersonOf(dead);
    // Somebody on the Common list is moved to the enemies; friends, the shunned and old enemies
    // stay where they are.
    if (!person.Listed.contains(by.Who.GlobalId) || person.Has(by.Who.GlobalId, ListType::Common))
        Add(dead, PersonOf(by).Info, ListType::Enemy);
}

const Area friends("Friends", {.Requests = {{FmiCmd::FMI_CTOS_ER_MAKE_FRIEND, OnAdd},
                                            {FmiCmd::FMI_CTOS_ER_MAKE_FRIEND_RETURN, OnAnswer},
                                            {FmiCmd::FMI_CTOS_ER_DELETE_FRIEND, OnDelete},
                                            {FmiCmd::FMI_CTOS_ER_GET_PLAYERINFO_BYNAME, OnLookup},
                                            {FmiCmd::FMI_CTOS_ER_FIND_ENEMY_POS, OnFindEnemy},
                                            {FmiCmd::FMI_CTOS_ER_SET_MAKE_FRIEND_STATUS,
                                             [](Player& player, const HPackMessage& request) {
                                                 PersonOf(player).TakesRequests = request.Para1 == 1;
                                             }}},
                               .Entered = OnFriendEntered,
                               .Left = OnLeft,
                               .Beaten = OnBeaten,
                               .LevelChanged = OnLevel});

}

// Known runs first to renew the data and the online flags; the answer is a copy. Deleted
// characters are still found here, unlike by name.
std::optional<FriendInfo> People::ById(GameWorld& world, uint32_t gid)
{
    return Known(world).contains(gid) ? std::optional(Everyone(world)[gid].Info) : std::nullopt;
}

// Ignores case, and passes over deleted characters, so that a new one can be found under a name
// that was freed.
std::optional<FriendInfo> People::ByName(GameWorld& world, std::string_view name)
{
    for (const auto& [_, person] : Known(world))
        if (!person.IsDeleted && Zelk::Base::EqualsIgnoreCase(person.Info.Name, name))
            return person.Info;
    return {};
}

void People::Meet(GameWorld& world, const Character& who)
{
    Everyone(world)[who.GlobalId].Info = {
        .GlobalId = who.GlobalId, .Profession = uint8_t(who.Profession), .Level = uint32_t(who.Level), .Name = who.Name};
}

// Only marks him, because friend lists and families go on looking him up by id.
void People::Forget(GameWorld& world, uint32_t gid) { Everyone(world)[gid].IsDeleted = true; }

// Null if he is not in the world at the moment, even if he is known.
Player* People::Here(const GameWorld& world, uint32_t gid)
{
    for (Player* const player : world.Players())
        if (player->Who.GlobalId == gid)
            return player;
    return nullptr;
}

bool People::Shuns(GameWorld& world, uint32_t who, uint32_t whom)
{
    // contains comes first, so that a mere question does not create an entry for an unknown id.
    return Everyone(world).contains(who) && Everyone(world)[who].Has(whom, ListType::Black);
}

}
