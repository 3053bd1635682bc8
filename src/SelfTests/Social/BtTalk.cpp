#include "SelfTests/Social/BtTalk.h"

#include "Base/Format.h"

namespace Zelk::SelfTests {

void BtTalk::On(const Net::NetEvent& event)
{
    if (event.Is<Net::EnterRoomEvent>())
        Npcs.Clear();
    else if (const auto* const npc = event.As<Net::NpcObjectEvent>(); npc && npc->Init)
        Npcs.Set(npc->Payload.Crid, {npc->Payload.ExcelId, {npc->Init->PosX, npc->Init->PosZ}});
    else if (const auto* const removed = event.As<Net::ObjRemovedEvent>())
        Npcs.Remove(removed->Crid);
    else if (const auto* const page = event.As<Net::DialogPageEvent>()) {
        Page = *page;
        Pages++;
    } else
        Ends += event.Is<Net::DialogEndEvent>();
}

uint32_t BtTalk::Nearest(uint32_t excelId, Base::Vec2 at) const
{
    constexpr float beside = 4;
    uint32_t nearest = 0;
    float shortest = 0;
    for (const auto& [crid, npc] : Npcs) {
        const float distance = (npc.Place - at).Length();
        if ((excelId == 0 ? distance >= beside : npc.ExcelId != excelId) || (nearest != 0 && distance >= shortest))
            continue;
        nearest = crid;
        shortest = distance;
    }
    return nearest;
}

std::string ItbState::ToString() const
{
    return Base::Format("声望 {0}, 威望 {1} (sv {2}), 声誉 {3}, 师门 {4}, unvan {5}", Repute, Prestige, PrestigeLv, Reputation,
                        Master, Title);
}

}
