#pragma once

#include "Protocol/Game/World/ChaInitData.h"

namespace Zelk::Protocol::Game {

/// A box or a plant that one gathers from.
class ItemBoxInitData final : public ChaInitData {
public:
    static constexpr uint8_t CurrentVersion = 1;
    static constexpr size_t Size = 20;

    void Fields(ArchiveFields& f) override;

    uint8_t Version = CurrentVersion;
    int8_t State = 0;
    uint32_t NameTextId = 0;
    float Scale = 1;    // written as 1 unless above 0
};

}
