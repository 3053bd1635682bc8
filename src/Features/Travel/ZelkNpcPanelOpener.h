#pragma once

#include "Base/Refusal.h"
#include "Game/Modules/ZelkLink.h"

namespace Zelk::World {

/// For a module whose panel only an NPC opens: it talks to the NPC and chooses the row. The module feeds it all its events.
class ZelkNpcPanelOpener {
public:
    static constexpr float TalkRange = 8, PendingSeconds = 5;

    ZelkNpcPanelOpener(Systems::ZelkLink& link, std::string what) : _link(link), _what(std::move(what)) {}

    struct Npc {
        int32_t ExcelId = 0;
        Base::Vec2 Pos;
    };
    Base::OrderedMap<uint32_t, Npc> Npcs;    // in view
    std::function<double()> Clock = &Systems::ZelkLink::Now;

    uint32_t Nearest(int32_t excelId) const;    // 0: none is in view
    Base::Refusal Open(uint32_t npcCrid, int32_t row);
    void Feed(const Net::NetEvent& e);
    void Clear();

private:
    void OnPendingPage();
    float DistanceTo(const Npc& npc) const { return (npc.Pos - _link.SelfPos()).Length(); }

    Systems::ZelkLink& _link;
    std::string _what;    // the feature's name in texts
    uint32_t _pendingNpc = 0;
    int32_t _pendingRow = 0;
    double _pendingAt = 0;
    bool _awaitEnd = false;
};

}
