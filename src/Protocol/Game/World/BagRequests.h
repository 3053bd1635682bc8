/*
 * Builds the client's request to sort a bag panel, with the panel in the first parameter.
 */
#pragma once

#include "Protocol/Game/Core/HPackChainWriter.h"
#include "Protocol/Game/Core/SPackMessage.h"

namespace Zelk::Protocol::Game::BagRequests {

inline HPackMessage AddSortTrim(HPackChainWriter& w, int32_t panel)
{
    return w.Add(FmiCmd::FMI_CTOS_ER_SORT_TRIM_PANEL, uint16_t(panel), NoPara, NoPara);
}

}
