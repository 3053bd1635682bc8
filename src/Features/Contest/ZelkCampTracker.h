#pragma once

#include "Game/Modules/ZelkLink.h"

#include <unordered_map>

namespace Zelk::Contest {

/// The camp of every player in view: red and blue on the battlefield, dragon and tiger in the arena.
class ZelkCampTracker {
public:
    static constexpr int32_t NoCamp = -1;

    explicit ZelkCampTracker(const Systems::ZelkLink& link) : _link(link) {}

    std::unordered_map<uint32_t, int32_t> Camps;    // by object id
    int32_t Updates = 0;

    int32_t Of(uint32_t objectId) const;
    int32_t SelfCamp() const { return Of(_link.SelfCrid); }

    // True when a camp has changed or was added.
    bool Feed(const Net::NetEvent& e);
    bool Init(uint32_t objectId, int32_t camp);    // one who is known keeps his camp when he comes without
    bool Set(uint32_t objectId, int32_t camp);

private:
    const Systems::ZelkLink& _link;
};

}
