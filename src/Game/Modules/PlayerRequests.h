#pragma once

#include "Game/Modules/ZelkLink.h"

namespace Zelk::Systems {

/// Keeps a double click from asking the same player twice: to join a team or a guild, to trade, to be a friend.
class SameTargetGuard {
public:
    static constexpr float Seconds = 2;

    /// False when that player was asked a moment ago. Otherwise this request is remembered.
    bool Allows(uint32_t target)
    {
        const double now = ZelkLink::Now();
        if (target == _target && now - _at < Seconds)
            return false;
        _target = target;
        _at = now;
        return true;
    }

private:
    uint32_t _target = 0;
    double _at = -99;
};

/// A player in view, by both of his ids.
struct SeenPlayer {
    uint32_t Crid = 0, Gid = 0;

    static std::optional<SeenPlayer> ByName(const ZelkLink& link, std::string_view name)
    {
        const uint32_t crid = link.FindPlayer(name);
        const auto* init = link.Players.Find(crid);
        return init && *init ? std::optional(SeenPlayer{crid, (*init)->IdCard}) : std::nullopt;
    }

    static std::optional<SeenPlayer> ByGid(const ZelkLink& link, uint32_t gid)
    {
        for (const auto& [crid, init] : link.Players)
            if (init && init->IdCard == gid)
                return SeenPlayer{crid, gid};
        return {};
    }
};

}
