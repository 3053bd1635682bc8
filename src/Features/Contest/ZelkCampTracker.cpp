/*
 * Keeps a map from object id to camp in step with network events. Feed takes the first camp from a
 * player's appearance and later ones from property updates, forgets a player who is removed, and
 * clears the map on entering a room. Of answers NoCamp for an id it does not know.
 */
#include "Features/Contest/ZelkCampTracker.h"

#include "Protocol/Game/Contest/ArenaMessages.h"
#include "Protocol/Game/World/SoldierInitData.h"

namespace Zelk::Contest {

using namespace Net;

int32_t ZelkCampTracker::Of(uint32_t objectId) const
{
    const auto found = Camps.find(objectId);
    return found == Camps.end() ? NoCamp : found->second;
}

bool ZelkCampTracker::Feed(const NetEvent& e)
{
    if (const auto* self = e.As<SelfObjectEvent>())
        return self->Init && Init(self->Crid, self->Init->CampId);
    if (const auto* other = e.As<PlayerObjectEvent>())
        return other->Init && Init(other->Crid, other->Init->CampId);
    if (e.As<EnterRoomEvent>()) {
        Camps.clear();
    } else if (const auto* gone = e.As<ObjRemovedEvent>()) {
        Camps.erase(gone->Crid);
    } else if (const auto* update = e.As<PropUpdateEvent>()) {
        if (const PropValue* camp = update->TryGet(Protocol::Game::ArenaMessages::NuplCampId)) {
            Updates++;
            // The byte is read as signed, so 0xFF becomes -1, which is NoCamp.
            return Set(update->Crid, camp->Raw.empty() ? int8_t(camp->I) : int8_t(camp->Raw[0]));
        }
    }
    return false;
}

bool ZelkCampTracker::Init(uint32_t objectId, int32_t camp)
{
    // A camp outside 0 to 127 means none was given: emplace then adds an unknown player with
    // NoCamp but leaves a known one untouched.
    if (camp < 0 || camp > INT8_MAX)
        return Camps.emplace(objectId, NoCamp).second;
    return Set(objectId, camp);
}

bool ZelkCampTracker::Set(uint32_t objectId, int32_t camp)
{
    const int32_t stored = camp > INT8_MAX ? NoCamp : camp;
    const auto [place, isNew] = Camps.emplace(objectId, stored);
    // emplace does not overwrite, so exchange stores the new camp for a known player and yields
    // the old one for comparison.
    return isNew || std::exchange(place->second, stored) != stored;
}

}
