/*
 * Layers a destination, a side and a scale on the base object.
 */
#pragma once

#include "Protocol/Game/World/ChaInitData.h"

namespace Zelk::Protocol::Game {

/// An object that can move.
class DynamicInitData : public ChaInitData {
public:
    static constexpr uint8_t CurrentDynamicVersion = 0;

    void Fields(ArchiveFields& f) override;

    // As received; writing stamps the current version instead.
    uint8_t DynamicVersion = 0;
    float DestX = 0;
    float DestZ = 0;
    int32_t GameSide = 0;    // -127..127
    float Scaling = 1;
};

}
