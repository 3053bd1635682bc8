#pragma once

#include "Base/Event.h"
#include "Base/OrderedMap.h"
#include "Base/Vector.h"
#include "Engine/Core/Routine.h"
#include "Net/NetEvent.h"

#include <optional>

namespace Zelk::Systems {
class ZelkLink;
}

namespace Zelk::SelfTests {

class Scenario;

/// A player's talks with NPCs, whether he has a picture or not. It knows those who came into view since it was made.
///
///     BtTalk talk(*this, SB->Link);
///     co_await talk.Choose(0, {529, 706}, {{.Text = 17239}, {.Text = 75709}});
class BtTalk : public Base::Subscriber {
public:
    /// What to choose of a page: the option of that text, or the one in that row.
    struct Option {
        uint32_t Text = 0;
        int32_t Row = -1;
        std::string Picture = {};    // taken of the page, unless empty
    };

    BtTalk(Scenario& by, Systems::ZelkLink& link);

    /// Talks to the nearest NPC of that kind, or of any (0) that stands there, takes an option of each page, and ends the talk.
    Engine::Routine Choose(uint32_t excelId, Base::Vec2 at, std::vector<Option> options);

    struct Npc {
        uint32_t ExcelId = 0;
        Base::Vec2 Place;
    };
    Base::OrderedMap<uint32_t, Npc> Npcs;
    std::optional<Net::DialogPageEvent> Page;
    int32_t Pages = 0;
    uint32_t Nearest(uint32_t excelId, Base::Vec2 at) const;    // 0: any kind, but closer than 4 m. Gives 0 when there is none

private:
    void On(const Net::NetEvent& event);

    Scenario& _by;
    Systems::ZelkLink& _link;
};

}
