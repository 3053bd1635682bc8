#pragma once

#include <cstdint>
#include <limits>

namespace Zelk::Items {

/// The steps of the guides to treasures. Only what the inventory does to them stands here; the later steps and the tips of
/// the windows are not built yet.
class ZelkFaBaoGuide {
public:
    static constexpr int32_t KindWakeUp = 1, KindUpdate = 2, KindAddress = 3;

    int32_t WakeUpStep = 0, UpdateStep = 0;
    uint32_t FaBaoId = 0, WakeUpedId = 0;
    int32_t AddressShows = 0;
    float StartTipTime = -std::numeric_limits<float>::infinity();

    void Start(int32_t kind, uint32_t value)
    {
        if (kind == KindWakeUp) {
            FaBaoId = value;
            WakeUpStep = 1;
        } else if (kind == KindUpdate) {
            WakeUpedId = value;
            UpdateStep = 1;
        } else if (kind == KindAddress && (value == 1 || value == 2))
            AddressShows++;
    }

    /// The guide's item was looked for in the bag.
    bool BagTip(int32_t kind, bool found, float now)
    {
        if (kind == KindWakeUp && !found)
            WakeUpStep = 0;
        if (kind == KindUpdate && found)
            StartTipTime = now;
        return found;
    }

    /// The bag is open: after a while, the guide to refining goes on by itself.
    void BagDrawn(float now)
    {
        constexpr float TipSeconds = 4;
        if (UpdateStep == 1 && now - StartTipTime > TipSeconds)
            UpdateStep = 2;
    }

    void LeaveWorld()
    {
        WakeUpStep = UpdateStep = 0;
        FaBaoId = WakeUpedId = 0;
    }
};

}
