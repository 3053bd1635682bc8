#pragma once

#include "Game/Icerik/ZelkIcerik.h"

#include <map>

/// What the sources of ZelkIcerik share.
namespace Zelk::Icerik::ZelkIcerik {

struct KeptSlot : Slot {
    double AskedAt = 0;    // the last time
};
std::map<std::string, std::shared_ptr<KeptSlot>>& AllSlots();    // by SlotName
std::shared_ptr<KeptSlot> SlotFor(std::string name, bool& isNew);
std::string SlotName(std::string_view key, std::string_view kind);    // a path may name assets of several kinds
bool IsReady();                                                       // the catalog was read, or that failed

}
