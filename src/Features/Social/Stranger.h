#pragma once

#include <algorithm>
#include <cstdint>
#include <iterator>
#include <string_view>

namespace Zelk::Systems {
class ZelkLink;
}

namespace Zelk::Social {

/// Somebody else who wants to be noticed: who speaks, asks for something or invites. Whatever others cause passes here before
/// the player sees or hears any of it.
///
///     const Stranger asker(Link, record.GlobalId);
///     if (asker.IsBlocked())
///         return Refuse(record);    // without a word to the player
///     if (asker.Waits(Requests, &FriendInfo::GlobalId))
///         return;
class Stranger {
public:
    static constexpr uint32_t Nobody = 0xFFFFFFFF;

    Stranger(const Systems::ZelkLink& link, uint32_t globalId) : _link(&link), _globalId(globalId) {}
    static Stranger InView(const Systems::ZelkLink& link, uint32_t crid);                // for messages that tell no more
    static Stranger Named(const Systems::ZelkLink& link, std::string_view character);    // likewise

    static bool IsServer(uint32_t globalId) { return globalId == 0; }    // which no name can tell: players choose theirs
    bool IsBlocked() const;                                              // stands on the player's black list

    /// Whether a request of his is among those that have no answer yet.
    template <typename Requests, typename GlobalIdOf>
    bool Waits(const Requests& requests, GlobalIdOf globalIdOf) const
    {
        return std::ranges::find(requests, _globalId, globalIdOf) != std::end(requests);
    }

private:
    const Systems::ZelkLink* _link;
    uint32_t _globalId;
};

}
