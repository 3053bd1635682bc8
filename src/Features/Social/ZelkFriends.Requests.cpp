/*
 * Sends the player's wishes about friends to the server: adding, searching, answering, deleting
 * and locating an enemy. The methods check what can be known locally, show a notice or log a
 * refusal, and then send one command. They leave Lists alone; the handlers of the server's
 * messages change those. What a later reply won't repeat is remembered here first, such as the
 * searched name in _lookups and the enemy in _soughtGid. CanAdd and AutoContact share _lastAdd, so
 * one quick repeat guard serves both.
 */
#include "Features/Social/ZelkFriends.h"

#include "Base/Text.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Trade/ZelkEcoItems.h"
#include "Game/Modules/PlayerRequests.h"
#include "Game/Notices/ZelkUiNotify.h"

namespace Zelk::Social {

using namespace Protocol::Game;
using namespace FmiCmd;
using ArchiveExtensions::Pack;
using Base::Format;
using Base::Refusal;
using UI::ZelkUiNotify::Kind;
namespace ListType = FriendListType;

namespace {

constexpr uint32_t SelfText = 6857, AlreadyBlackText = 25663, BlackFullText = 10933, FriendsFullText = 10940,
                   AlreadyFriendText = 15390, IsBlackText = 15392, SentText = 24414, NoNameText = 4134, OwnNameText = 4144,
                   KnownNameText = 9479, NoLocatorText = 92134;

}

bool ZelkFriends::IsRepeat(uint8_t type, std::string key)
{
    // Only the latest attempt is remembered, so A, B, A in quick succession all pass. A blocked
    // repeat doesn't renew the time. Keys start with "n:" for names and "g:" for ids, so the same
    // player added both ways counts as two targets.
    if (type == _lastAdd.type && key == _lastAdd.key && Link.Now() - _lastAdd.at < Systems::SameTargetGuard::Seconds)
        return true;
    _lastAdd = {type, std::move(key), Link.Now()};
    return false;
}

bool ZelkFriends::CanAdd(uint8_t type, std::string key, bool isSelf, const FriendInfo* asFriend, const FriendInfo* asBlack)
{
    // Must come first, as type indexes Lists below.
    if (type >= ListType::Count)
        return false;
    const bool full = std::ssize(Lists[type]) >= ListType::Limit(type);
    // The order decides which message wins. The repeat check runs first and records the attempt
    // even if a later branch refuses it, so a second click within the guard time brings no second
    // notice. Being on the black list stops only a friend request, and being a friend doesn't stop
    // black-listing: the server's reply then moves the player. For friends, a full list is
    // reported before "already a friend".
    if (IsRepeat(type, std::move(key)))
        Ev("arkadaş isteği: 2 sn içinde aynı hedef (sessiz)");
    else if (isSelf)
        Notice(Kind::Floating, SelfText, "AR.52");
    else if (type == ListType::Black && (full || asBlack))
        Notice(Kind::Floating, full ? BlackFullText : AlreadyBlackText, "AR.36");
    else if (type != ListType::Friend && full)
        Ev(Format("liste {0} dolu (sessiz)", type));
    else if (type != ListType::Friend)
        return true;
    else if (full)
        Notice(Kind::Floating, FriendsFullText, "AR.53");
    else if (asFriend)
        Notice(Kind::Floating, AlreadyFriendText, "AR.54");
    else if (asBlack)
        Notice(Kind::Floating, IsBlackText, "AR.55", {asBlack->Name});
    else
        return true;
    return false;
}

Refusal ZelkFriends::AddByName(std::string_view typed, uint8_t type)
{
    const std::string name(Base::Trim(typed));
    // An empty name stops before CanAdd, so it doesn't become the last attempt.
    if (name.empty()
        || !CanAdd(type, "n:" + name, name == Link.SelfName(), FindByName(name, ListType::Friend),
                   FindByName(name, ListType::Black)))
        return Refusal::Told();
    Link.Raw(FMI_CTOS_ER_MAKE_FRIEND, FriendRequests::ByName, None, type, FriendRequests::NameData(name),
             Format("arkadaş ekle (tür {0}) '{1}'", type, name));
    // Tells only that the request was sent; whether it worked comes later in OnAddReply.
    if (type == ListType::Friend)
        Notice(Kind::Floating, SentText, "AR.56", {name});
    return {};
}

Refusal ZelkFriends::AddById(uint32_t gid, uint8_t type, std::optional<std::string_view> shownName)
{
    const bool isSelf = Link.SelfInit && Link.SelfInit->IdCard == gid;
    // Id 0 is refused before CanAdd, so it isn't recorded as an attempt.
    if (gid == 0 || !CanAdd(type, Format("g:{0}", gid), isSelf, Find(gid, ListType::Friend), Find(gid, ListType::Black)))
        return Refusal::Told();
    // Finds a name for the notice when the caller gave none. The first list that has the player
    // sets shownName, which ends the search in the others. The view points into that list entry,
    // so Lists must not change before the notice is made.
    for (const uint8_t list : {ListType::Friend, ListType::Black, ListType::Common, ListType::Enemy})
        if (const FriendInfo* const listed = shownName ? nullptr : Find(gid, list))
            shownName = listed->Name;
    Link.Raw(FMI_CTOS_ER_MAKE_FRIEND, None, None, type, Pack(gid), Format("arkadaş ekle (tür {0}) GID {1}", type, gid));
    if (type == ListType::Friend)
        Notice(Kind::Floating, SentText, "AR.56", {shownName.value_or("")});
    return {};
}

bool ZelkFriends::AutoContact(uint32_t gid)
{
    // Friends and enemies are left out because a player stands in one list only: a successful
    // reply for the contacts would make Upsert take them out of their present list.
    if (gid == 0 || gid == NoGid || IsRepeat(ListType::Common, Format("g:{0}", gid)) || Find(gid, ListType::Enemy)
        || Find(gid, ListType::Friend))
        return false;
    Link.Raw(FMI_CTOS_ER_MAKE_FRIEND, None, None, ListType::Common, Pack(gid),
             Format("bağlantılarım ← GID {0} (özel sohbet, AR.68)", gid));
    return true;
}

bool ZelkFriends::Lookup(const std::string& name)
{
    // The old result is withdrawn before anything else, so SendLookupRequest refuses until
    // OnLookup has stored a new one.
    LookupFound = false;
    LookupGid = NoGid;
    if (name.empty()) {
        Notice(Kind::Modal, NoNameText, "AR.47");
    } else if (name == Link.SelfName()) {
        Notice(Kind::Modal, OwnNameText, "AR.48");
    } else if (IsFriend(name)) {
        Notice(Kind::Floating, KnownNameText, "AR.49");
    } else {
        // The answer carries no name, so OnLookup takes it from the front of this queue. Each
        // search sent needs exactly one entry, in the order of sending.
        _lookups.push_back({name, Link.Now()});
        // Counts UTF-16 units, not bytes, plus one: "Işık" is 6 bytes in UTF-8 but gives 4 + 1 =
        // 5.
        Link.Raw(FMI_CTOS_ER_GET_PLAYERINFO_BYNAME, uint16_t(Base::Utf16Length(name) + 1), None, None,
                 FriendRequests::NameData(name), "arkadaş ara '" + name + "' (4738)");
        return true;
    }
    return false;
}

bool ZelkFriends::SendLookupRequest(std::optional<std::string_view> shownName)
{
    if (!LookupFound) {
        Ev("arama sonucu yok: «Gönder» sessiz");
        return false;
    }
    // An empty Refusal means the request went out, hence the negation.
    return !AddById(LookupGid, ListType::Friend, shownName.value_or(LookupName));
}

Refusal ZelkFriends::Answer(const FriendInfo& request, bool accept, bool mutual, uint8_t type)
{
    const FriendInfo asker = request;    // the argument may be the very entry that goes now
    // Taking the request out first means it can be answered once at most; a second click finds
    // nothing to erase and sends nothing.
    if (std::erase_if(Requests, [&](const FriendInfo& each) { return each.GlobalId == asker.GlobalId; }) == 0) {
        Ev("arkadaşlık cevabı: bekleyen istek yok (sessiz)");
        return Refusal::Told();
    }
    // A refusal wins over mutual: accept false with mutual true still sends Refuse.
    const uint16_t answer = !accept ? FriendReply::Refuse : mutual ? FriendReply::AcceptMutual : FriendReply::Accept;
    Link.Raw(FMI_CTOS_ER_MAKE_FRIEND_RETURN, answer, 0, type, Pack(asker.GlobalId),
             Format("arkadaşlık isteği '{0}' → {1}", asker.Name, answer));
    return {};
}

Refusal ZelkFriends::Delete(uint32_t gid, uint8_t type)
{
    // Only a listed player can be deleted; OnRemoved takes the entry out when the server confirms.
    if (!Find(gid, type)) {
        Ev("silme: listede yok (sessiz)");
        return Refusal::Told();
    }
    Link.Raw(FMI_CTOS_ER_DELETE_FRIEND, None, None, type, Pack(gid, uint32_t(0)),
             Format("arkadaş sil (tür {0}) GID {1}", type, gid));
    return {};
}

void ZelkFriends::SetAcceptRequests(bool on)
{
    // Set at once, so OnRequest already turns away requests that arrive before the server has
    // taken in the flag.
    RejectRequests = !on;
    Link.Raw(FMI_CTOS_ER_SET_MAKE_FRIEND_STATUS, on, None, None, {}, Format("arkadaşlık isteği bayrağı {0}", int(on)));
}

bool ZelkFriends::FindEnemyPos(uint32_t gid, uint32_t crid, std::string_view name)
{
    if (!Link.InWorld)
        return false;
    const auto& items = Economy::ZelkEcoItems::For(Link);
    // One locator item in any of the flag panels is enough.
    if (std::ranges::none_of(Items::ZelkInventory::FlagPanels,
                             [&](int32_t panel) { return items.Count(panel, TianYanItem) > 0; })) {
        Notice(Kind::Floating, NoLocatorText, "AR.FIND");
        return false;
    }
    // The position reply is read without any id or name, so OnEnemyPos relies on these two. A new
    // search replaces the one before it.
    _soughtGid = gid;
    _soughtName = name;
    Link.Raw(FMI_CTOS_ER_FIND_ENEMY_POS, None, None, None, Pack(gid, crid), Format("4752 天眼 GID {0}", gid));
    return true;
}

}
