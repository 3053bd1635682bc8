#pragma once

#include "Features/Items/ZelkItem.h"
#include "Game/Modules/ZelkModule.h"

namespace Zelk::Gifts {

/// Gifts, online prize, offline experience. Not built yet.
class ZelkGifts : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    bool PrizeWindowOpen = false, OfflineKnown = false, PerDayKnown = false, DailyGiftTaken = false, DailyPayTaken = false;
    uint32_t OfflinePool = 0, OfflineMax = 0;
    int32_t OfflineLevel = -1;
    Base::Event<> OfflineChanged, PerDayChanged, DailyGiftReceived;
    Base::Event<int32_t> PrizeClaimed;
    Base::Event<int64_t> DailyPayReceived;

    static std::string PrizeRateText(int32_t) { return {}; }
    static std::string DailyPayText(int64_t) { return {}; }
    float PrizeSecondsLeft() const { return -1; }
    Items::ItemList PrizeItems() const { return {}; }
    int64_t OfflinePoolMinutes() const { return -1; }
    float OfflineFill() const { return 0; }
    bool CanClaimPrize() const { return false; }
    bool CanTakeDailyGift() const { return false; }
    bool CanTakeDailyPay() const { return false; }
    bool OpenPrize(std::string&) { return false; }
    bool ClaimPrize(std::string&) { return false; }
    bool QueryOffline(std::string&) { return false; }
    bool QueryPerDay(std::string&) { return false; }
    bool TakeDailyGift(std::string&) { return false; }
    bool TakeDailyPay(std::string&) { return false; }
    void TakeDailyGiftUnchecked() {}
    void TakeDailyPayUnchecked() {}

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
