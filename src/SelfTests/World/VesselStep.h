#pragma once

#include "SelfTests/World/WorldStep.h"

namespace Zelk::SelfTests {

/// A step with soul vessels: they hold a spirit, which sleeps or is awake.
class VesselStep : public WorldStep {
protected:
    static constexpr int32_t Hatching = 46, Refining = 31, Young = 495001, Grown = 490001, Other = 490002;
    static constexpr int32_t Attack = 801, Defence = 802;    // effects

    ItemPtr Vessel(int32_t kind, Items::ZelkCell cell, uint32_t erid, bool awake, const std::vector<int32_t>& effects = {}) const;
    void Allow(std::initializer_list<int32_t> flags) const;    // and nothing else
    void AllowSlots() const;                                   // four of them
    void CheckInside(const std::string& what, const Engine::Ref<Engine::Ui::Box>& window,
                     const std::vector<Engine::Ref<Engine::Ui::Box>>& parts);
    static std::vector<Engine::Ref<Engine::Ui::Box>> ButtonsOf(const Engine::Ref<Engine::Ui::Box>& panel,
                                                               bool withHidden = false);
};

}
