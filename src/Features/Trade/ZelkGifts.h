/*
 * Declares the reward module and the state it keeps of what the server has told about one
 * character. GiftState is a separate base so that leaving the world can reset all of it in one
 * assignment, while the item module reference, the events and the counters live in ZelkGifts and
 * survive. Callers read the inherited fields, send requests through the methods that return a
 * Refusal, and follow the events for the answers. The Can methods are quick tests on the stored
 * state and send nothing.
 */
#pragma once

#include "Base/DateTime.h"
#include "Base/Refusal.h"
#include "Features/Trade/ZelkEcoItems.h"
#include "GameData/Tables/PromotionGiftTable.h"

namespace Zelk::Gifts {

struct GiftBoxEntry {
    int32_t Fid = 0, GiftId = 0, Count = 0, Type = 0;
    // A copy of the table's row, empty if the table is not loaded or does not know the gift.
    std::optional<GameData::Tables::PromotionGiftRow> Row = {};
    bool Claimed = false;
    int32_t LastResult = -1;

    int32_t ItemId() const;    // the first that it gives; 0: none
    std::string ItemName() const;
    std::string ToString() const;
};

/// What the server has said of one character's rewards; -1 is "not told yet".
struct GiftState {
    std::vector<GiftBoxEntry> Box;
    int32_t BoxTotal = -1;
    // BoxKnown tells an empty box from one whose list has not arrived yet.
    bool BoxKnown = false, BoxHint = false;

    std::optional<bool> PrizeStarted;
    int32_t PrizeMinutes = -1, LastPrizeRate = -1;
    bool PrizeWindowOpen = false;
    // Taken from Link.Now() when the timer message arrives; below 0 no timer runs.
    double PrizeStart = -1;

    bool OfflineKnown = false;
    uint32_t OfflinePool = 0, OfflineMax = 0, LastOfflineBonus = 0;
    int32_t OfflineLevel = -1, OldOfflineCode = -1;

    bool PerDayKnown = false, DailyGiftTaken = false, DailyPayTaken = false;
    std::optional<Base::DateTime> PerDayOf;    // the day of which these are
    int64_t LastPay = -1;
};

/// The gift box, the prize for being online, the experience for being away, and the gift and pay of each day.
class ZelkGifts : public Systems::ZelkModule, public GiftState {
public:
    static constexpr int32_t DailyGiftItem = 650771, DailyGiftMinLevel = 10, DailyPayMinLevel = 10;
    static constexpr int32_t OfflineMinLevel = 20, OfflineMaxMinutes = 129600, OfflineGraceMinutes = 10;
    static constexpr int32_t MaxPrizeClaims = 10, BoxPageSize = 8, BoxMaxPages = 3;
    static constexpr uint32_t TextBagFull = 25621, TextNotIdle = 25622, TextDailyGiftOk = 1090, TextDailyPayOk = 1089,
                              TextGiftLevelLow = 77982, TextPayLevelLow = 77981;

    explicit ZelkGifts(Systems::ZelkLink& link);

    Economy::ZelkEcoItems& Items;
    // Kept outside GiftState, so these go on counting across a change of world and a caller can
    // compare two readings to see whether an answer came.
    int32_t BoxUpdates = 0, OfflineUpdates = 0, PrizeClaimsSeen = 0;

    Base::Event<> BoxHintReceived, BoxChanged, PrizeItemsChanged, PrizeClosed, OfflineChanged, PerDayChanged, DailyGiftReceived;
    Base::Event<int32_t, int32_t, const std::string&> BoxClaimResult;
    Base::Event<bool> PrizeStateChanged;
    Base::Event<int32_t> PrizeTimerStarted, PrizeClaimed;
    Base::Event<uint32_t> OfflineBonus;
    Base::Event<int32_t, const std::string&> OldOfflineResult;
    Base::Event<int64_t> DailyPayReceived;

    static const GameData::Tables::PromotionGiftTable* Table();    // null: see TableError
    static std::string TableError();
    int32_t Level() const { return Items.Level; }

    std::vector<GiftBoxEntry> BoxPending() const;
    GiftBoxEntry* BoxEntry(int32_t fid);
    std::span<const GiftBoxEntry> BoxPage(int32_t page) const;
    Base::Refusal RequestBox();
    Base::Refusal Claim(int32_t fid);
    int32_t ClaimAll();    // how many
    void ClaimUnchecked(int32_t fid);
    // An id of 0 means that the code has no text, and OnClaimed then shows no notice.
    static uint32_t UseResultTextId(int32_t code) { return code == 4 ? TextBagFull : code == 5 ? TextNotIdle : 0; }
    static std::string UseResultText(int32_t code);

    float PrizeSecondsLeft() const;    // -1: no timer
    // The exact comparison with 0 works because PrizeSecondsLeft clamps a finished timer to 0,
    // while a missing timer gives -1 and fails.
    bool CanClaimPrize() const { return PrizeWindowOpen && PrizeSecondsLeft() == 0 && !PrizeItems().empty(); }
    // The member Items does not get in the way here: before :: only namespaces and types are
    // looked up.
    Items::ItemList PrizeItems() const;
    Base::Refusal OpenPrize();
    Base::Refusal ClaimPrize();
    void ClaimPrizeUnchecked();
    static uint32_t PrizeRateTextId(int32_t x) { return x == 0 ? 11606 : x == 1 ? 78382 : x == 2 ? 78383 : 0; }
    static std::string PrizeRateText(int32_t x);

    // Whole-number division: a maximum of 1296000 gives 10 a minute, and a pool of 5000 then lasts
    // 500 minutes. A maximum below 129600 gives 0, for which OfflinePoolMinutes returns -1 instead
    // of dividing by zero.
    uint32_t OfflinePerMinute() const { return OfflineMax / OfflineMaxMinutes; }
    int64_t OfflinePoolMinutes() const { return OfflinePerMinute() ? int64_t(OfflinePool / OfflinePerMinute()) : -1; }
    float OfflineFill() const { return OfflineMax ? float(OfflinePool) / float(OfflineMax) : 0; }
    Base::Refusal QueryOffline();
    Base::Refusal FetchOldOffline(int32_t option);
    static std::string OldOfflineText(int32_t code, int32_t amount);

    // Stricter than TakeDailyGift, which also sends while the day's flags are still unknown.
    bool CanTakeDailyGift() const { return PerDayKnown && !DailyGiftTaken && !IsBelow(DailyGiftMinLevel); }
    bool CanTakeDailyPay() const { return PerDayKnown && !DailyPayTaken && !IsBelow(DailyPayMinLevel); }
    Base::Refusal QueryPerDay();
    Base::Refusal TakeDailyGift();
    Base::Refusal TakeDailyPay();
    void TakeDailyGiftUnchecked();
    void TakeDailyPayUnchecked();
    static std::string DailyPayText(int64_t money);

protected:
    void OnEvent(const Net::NetEvent& e) override;
    // The cast limits the assignment to the base part. No event is raised, so a display must
    // notice the departure by other means.
    void OnLeftWorld() override { static_cast<GiftState&>(*this) = {}; }

private:
    using Message = Protocol::Game::SPackMessage;

    // A level of 0 or less does not count as below, so a request is not refused before the level
    // is known. For a minimum of 10, level 9 is below and level 10 is not.
    bool IsBelow(int32_t level) const { return Level() > 0 && Level() < level; }
    Base::Refusal Ask(uint16_t cmd, uint16_t p1, std::string note);
    Base::Refusal MayTake(int32_t minLevel, const char* taken) const;
    std::string PrizeList() const;
    void OnMessage(const Message& m);
    void OnList(const Message& m);
    void OnClaimed(const Message& m);
    void OnPrizeAnswer(const Message& m);
    void OnOffline(const Message& m);
    void OnDaily(const Message& m);
};

}
