#pragma once

#include "Features/Trade/ZelkEcoItems.h"

namespace Zelk::JiLian {

/// Cimelia (soul vessels). Not built yet.
class ZelkJiLian : public Systems::ZelkModule {
public:
    explicit ZelkJiLian(Systems::ZelkLink& link) : ZelkModule(link), Items(Economy::ZelkEcoItems::For(link)) {}

    Economy::ZelkEcoItems& Items;
    static bool IsCimelia(const Economy::ItemPtr& item)
    {
        return item && item->ExcelId >= 490000 && item->ExcelId <= 499999 && item->Raw && item->Raw->Hire;
    }
    static bool IsAwakened(const Economy::ItemPtr& item)
    {
        return item && item->Raw && item->Raw->Hire && item->Raw->Hire->RandAdEffect;
    }
    bool CanControl(const Economy::ItemPtr& item) const    // by the player's level
    {
        const int32_t thousands = item ? item->ExcelId / 1000 : 0;
        return (thousands >= 495 && thousands < 498 && Items.Level >= 20)
               || (thousands >= 490 && thousands < 493 && Items.Level >= 30);
    }

    // For the treasure slots. Hearing them from the server is not built yet.
    std::optional<bool> EquipFlag;    // whether treasures may be worn
    int32_t EquipSlots = 0;
    Base::Event<int32_t, int32_t, int32_t, std::optional<uint32_t>> Returned;    // operation, success, error, item

    std::optional<bool> WakeFlag;    // whether vessels may be awakened; none until the server has told

    // For the tooltip. What fills and computes them is not built yet.
    static inline std::vector<std::vector<int32_t>> MatchRows;    // eight numbers each; they tell what a vessel is worth
    static float HatchMinutes(int32_t /*id*/) { return -1; }      // -1: unknown
    static int32_t CompLevel(int32_t /*id*/, int32_t /*starLevel*/, int32_t& /*sideStarLevel*/, int32_t& /*composeCount*/,
                             int32_t& /*masterLevel*/, int32_t& /*expUsed*/)
    {
        return 0;
    }

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
