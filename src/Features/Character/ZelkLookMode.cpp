/*
 * Keeps the last known look of each character by its crid and sends the own wishes to change it.
 * Ask only sends a message; the stored look changes in OnEvent, which passes what it reads to Put,
 * and Put announces a difference through LookChanged.
 */
#include "Features/Character/ZelkLookMode.h"

#include "Protocol/Game/Core/Nucl.h"

namespace Zelk::Character {

using Base::Format;
using namespace Protocol::Game::FmiCmd;
using namespace Protocol::Game::Nucl;

ZelkLookMode::Look ZelkLookMode::Of(uint32_t crid) const { return _looks.contains(crid) ? _looks.at(crid) : Look(); }

bool ZelkLookMode::SetDressMode(bool on) { return Ask(FMI_CTOS_SET_DRESS_MODE, "moda", on, _dressFreeAt); }
bool ZelkLookMode::SetWingMode(bool on) { return Ask(FMI_CTOS_SET_WING_MODE, "kanat", on, _wingFreeAt); }

// freeAt is the caller's own lock, so dress and wings wait separately. A request sent at second
// 100 blocks the next of its kind until 105.
bool ZelkLookMode::Ask(uint16_t message, std::string_view what, bool on, double& freeAt)
{
    if (!Link.InWorld || Link.Now() < freeAt)
        return false;
    Link.Raw(message, on, None, 1, {}, Format("{0} {1} kipi {2}", message, what, on ? "açık" : "kapalı"));
    freeAt = Link.Now() + DressToggleLock;
    return true;
}

void ZelkLookMode::Put(uint32_t crid, Look look)
{
    // The contains test matters because Of answers an unknown crid with a plain Look; without it a
    // first look with both off would be neither stored nor announced.
    if (_looks.contains(crid) && Of(crid) == look)
        return;
    _looks[crid] = look;
    Ev(Format("görünüm CRID {0}: moda {1}, kanat {2}", crid, look.Dress, look.Wing));
    LookChanged.Raise(crid, look.Dress, look.Wing);
}

void ZelkLookMode::OnEvent(const Net::NetEvent& e)
{
    const auto take = [this](const auto* created) {
        if (created && created->Init)
            Put(created->Crid, {created->Init->DressMode == 1, created->Init->WingMode == 1});
    };
    take(e.As<Net::SelfObjectEvent>());
    take(e.As<Net::PlayerObjectEvent>());
    // Forgotten characters raise no LookChanged. Each mode message carries one of the two flags,
    // so the other is read back from the stored look to keep it.
    if (const auto* removed = e.As<Net::ObjRemovedEvent>())
        _looks.erase(removed->Crid);
    else if (e.Is<Net::EnterRoomEvent>())    // nobody tells that the others stay behind
        std::erase_if(_looks, [this](const auto& look) { return look.first != Link.SelfCrid; });
    else if (const auto dress = IsNucl(e, NUCL_DRESS_MODE); dress && dress->Payload.size() == 1)
        Put(dress->Crid, {dress->Payload[0] != 0, WingOf(dress->Crid)});
    else if (const auto wings = IsNucl(e, NUCL_WING_MODE); wings && wings->Payload.size() == 1)
        Put(wings->Crid, {DressOf(wings->Crid), wings->Payload[0] != 0});
}

// Resetting the times to -1 makes both toggles free again in the next world.
void ZelkLookMode::OnLeftWorld()
{
    _looks.clear();
    _dressFreeAt = _wingFreeAt = -1;
}

}
