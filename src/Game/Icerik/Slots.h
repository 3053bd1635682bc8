#pragma once

#include "Game/Icerik/ZelkIcerik.h"

#include <map>

/// What the sources of ZelkIcerik share.
namespace Zelk::Icerik::ZelkIcerik {

std::map<std::string, std::shared_ptr<Slot>>& AllSlots();             // by SlotName
std::string SlotName(std::string_view key, std::string_view kind);    // a path may name assets of several kinds
bool IsReady();                                                       // the catalog was read, or that failed

}
