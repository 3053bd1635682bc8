#pragma once

#include "Icerik/ZelkIcerik.h"

#include <unordered_map>

/// What the sources of ZelkIcerik share.
namespace Zelk::Icerik::ZelkIcerik {

std::unordered_map<std::string, std::shared_ptr<Slot>>& AllSlots();    // by key
bool IsReady();                                                        // the catalog was read, or that failed

}
