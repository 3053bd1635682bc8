/*
 * Opens an NPC's panel by playing the dialogue for the player. Feed keeps the NPCs in view
 * current, Open touches one and remembers the wanted row, and the page that comes back makes
 * OnPendingPage choose it. The end of that dialogue is then answered once. Only one request is
 * held at a time, so a second Open replaces a pending first.
 */
#include "Features/Travel/ZelkNpcPanelOpener.h"

#include "Base/Format.h"
#include "Protocol/Game/World/FuncNpcInitData.h"

namespace Zelk::World {

using Base::Format;
using Base::Refusal;

// Of NPCs at the same distance, the first in the map's order wins.
uint32_t ZelkNpcPanelOpener::Nearest(int32_t excelId) const
{
    uint32_t nearest = 0;
    float least = std::numeric_limits<float>::max();
    for (const auto& [crid, npc] : Npcs)
        if (npc.ExcelId == excelId && DistanceTo(npc) < least) {
            nearest = crid;
            least = DistanceTo(npc);
        }
    return nearest;
}

Refusal ZelkNpcPanelOpener::Open(uint32_t npcCrid, int32_t row)
{
    const Npc* npc = Npcs.Find(npcCrid);
    if (!_link.InWorld)
        return "oyunda değil";
    if (!npc)
        return _what + " NPC'si görüş alanında değil";
    if (DistanceTo(*npc) > TalkRange)
        return Format("NPC uzak ({0:0.#} m > {1})", DistanceTo(*npc), TalkRange);
    // 0 means that nothing is pending; row and time count only while an NPC is set.
    _pendingNpc = npcCrid;
    _pendingRow = row;
    _pendingAt = Clock();
    _link.Send(Net::CmdTouchNpc{.NpcCrid = npcCrid, .X = _link.SelfPos().X, .Z = _link.SelfPos().Y});
    _link.Note(Format("{0}: NPC {1} tıkla, satır {2}", _what, npcCrid, row));
    return {};
}

void ZelkNpcPanelOpener::Feed(const Net::NetEvent& e)
{
    if (e.Is<Net::EnterRoomEvent>())
        Clear();
    else if (const auto* npc = e.As<Net::NpcObjectEvent>(); npc && npc->Init)
        Npcs.Set(npc->Payload.Crid, {int32_t(npc->Payload.ExcelId), {npc->Init->PosX, npc->Init->PosZ}});
    else if (const auto* removed = e.As<Net::ObjRemovedEvent>())
        Npcs.Remove(removed->Crid);
    else if (const auto* page = e.As<Net::DialogPageEvent>(); page && _pendingNpc != 0 && uint32_t(page->NpcCrid) == _pendingNpc)
        OnPendingPage();
    else if (e.Is<Net::DialogEndEvent>() && std::exchange(_awaitEnd, false))
        _link.Send(Net::CmdInquiryEnd{});
}

void ZelkNpcPanelOpener::OnPendingPage()
{
    // Cleared before the time check, so a late page ends the request too. A page after exactly 5
    // seconds still counts.
    const uint32_t npc = std::exchange(_pendingNpc, 0);
    if (Clock() - _pendingAt > PendingSeconds)
        return _link.Note(Format("{0}: NPC {1} sayfası {2:0} sn sonra geldi — satır seçilmedi", _what, npc, PendingSeconds));
    _link.Send(Net::CmdSelectInquiry{.Index = _pendingRow});
    _awaitEnd = true;
}

void ZelkNpcPanelOpener::Clear()
{
    Npcs.Clear();
    _pendingNpc = 0;
    _awaitEnd = false;
}

}
