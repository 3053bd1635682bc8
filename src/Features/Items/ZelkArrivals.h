#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Core/Routine.h"

#include <map>
#include <set>

namespace Zelk::Net {
struct ItemUpdateEvent;
}

namespace Zelk::Items {

/// Tells in the chat what has come to the player: loot, gifts, goods, a quest's things. What has only changed its place or its
/// stack is no more than before, so he isn't told of it.
class ZelkArrivals : public Engine::Component {
public:
    void Expect(int32_t excelId);    // there may be more of it in a moment
    void Expect(const Net::ItemUpdateEvent& event);

private:
    Engine::Routine TellSoon();
    int64_t Owned(int32_t excelId) const;
    void Tell(int32_t excelId, int64_t gained) const;

    std::map<int32_t, int64_t> _before;    // how many there were
    std::set<int32_t> _halfListed;         // panels whose list goes on in the next message
};

}
