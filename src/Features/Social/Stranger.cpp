/*
 * Finds the global id behind a unit in view or a name, and checks it against the black list at the
 * time of each call.
 */
#include "Features/Social/Stranger.h"

#include "Features/Social/ZelkFriends.h"
#include "Protocol/Game/World/SoldierInitData.h"

namespace Zelk::Social {

using Protocol::Game::FriendListType::Black;

Stranger Stranger::InView(const Systems::ZelkLink& link, uint32_t crid)
{
    const auto* const player = link.Players.Find(crid);
    return {link, player && *player ? (*player)->IdCard : Nobody};
}

Stranger Stranger::Named(const Systems::ZelkLink& link, std::string_view character)
{
    // Only the black list is searched, so a name that isn't on it gives Nobody, even if it is a
    // friend's.
    const ZelkFriends* const friends = ZelkFriends::Of(link);
    const auto* const blocked = friends ? friends->FindByName(character, Black) : nullptr;
    return {link, blocked ? blocked->GlobalId : Nobody};
}

bool Stranger::IsBlocked() const
{
    const ZelkFriends* const friends = ZelkFriends::Of(*_link);
    return friends && friends->Find(_globalId, Black);
}

}
