/*
 * Holds the player's VIP level, its end time and the state of three cards, and answers from them
 * what the player may do. The level rights compare Level alone, while the card rights go through
 * OwnsCard and the flags in CardConfig. Level starts at -1 and CardConfig empty, so the questions
 * can be asked before anything has been received. IsCard and Bit guard the indexes and shifts, so
 * numbers out of range give false or -1.
 */
#pragma once

#include "Base/DateTime.h"
#include "Base/Refusal.h"
#include "Features/Trade/ZelkEcoItems.h"
#include "Protocol/Game/Items/VipMessages.h"

namespace Zelk::Vip {

/// The player's VIP level and cards, and what they allow. It decides nothing: all follows from what the server said last.
class ZelkVip : public Systems::ZelkModule {
public:
    // IsCard takes the number of cards from this array, and CardMinutes is indexed after that
    // check, so the sizes must change together.
    static constexpr std::array<const char*, 3> CardNames = {"Gök İmparatoru Kutsaması", "Tanrı Kutsaması", "Yüce VIP"};

    explicit ZelkVip(Systems::ZelkLink& link) : ZelkModule(link), Items(Economy::ZelkEcoItems::For(link)) {}

    Economy::ZelkEcoItems& Items;
    int32_t Level = -1;    // -1: not told yet; 0: expired; 1: none
    uint64_t EndUnix = 0;
    std::optional<Base::DateTime> EndUtc;
    bool EndKnown = false, CardStateKnown = false, NameShown = false;
    std::optional<Protocol::Game::VipCardInfo> CardConfig;
    uint32_t OwnCard = 0;
    std::array<uint32_t, 3> CardMinutes = {};
    uint64_t FunState = 0;    // what was used today
    int32_t LevelUpdates = 0, EndUpdates = 0, CardUpdates = 0;

    Base::Event<int32_t, int32_t> LevelChanged;    // before and now
    Base::Event<> Expired, BeforeReliveOk, CardConfigReceived, CardStateChanged;
    Base::Event<uint64_t> EndTimeChanged;
    Base::Event<int32_t, int32_t, const std::vector<int32_t>&, const std::string&> CardResult;
    Base::Event<int32_t, uint32_t> CardAdded;
    Base::Event<int32_t> CardDeleted;

    bool LevelKnown() const { return Level >= 0; }
    bool IsVip() const { return Level > 1; }
    // Refuses level 0 alone: -1, not told yet, passes here but fails IsVip, which needs more than
    // 1.
    bool CanChat() const { return Level != 0; }
    bool CanLockDepot() const { return Level > 1; }
    bool CanRemoteDepot() const { return Level > 2; }
    bool AutoKillVipScenes() const { return Level > 2; }
    bool ReliveInPlace() const { return Level == 4; }
    bool FreeDepotTabs() const { return Level != 0; }
    bool HappyFightAllowed() const { return Level != 0; }
    int64_t SecondsLeft() const;

    // Needs both the bit and minutes left: with OwnCard 5 (binary 101) and CardMinutes {30, 0, 0},
    // only card 0 is owned. IsCard comes first to keep the shift and the index in range.
    bool OwnsCard(int32_t t) const { return IsCard(t) && OwnCard >> t & 1 && CardMinutes[size_t(t)] != 0; }
    bool HasAnyCard() const { return ActiveCard() >= 0; }
    // The highest number wins: owning cards 0 and 2 gives 2.
    int32_t ActiveCard() const { return OwnsCard(2) ? 2 : OwnsCard(1) ? 1 : OwnsCard(0) ? 0 : -1; }
    bool CardHasFun(int32_t t, int32_t f) const { return IsCard(t) && CardConfig && CardConfig->Flags[size_t(t)] & Bit(f); }
    bool HasFun(int32_t f) const;
    bool FunUsedToday(int32_t f) const { return FunState & Bit(f); }
    float CardParam(int32_t i) const;    // NaN: not known
    // -1 means that the card number is out of range or no CardConfig has come yet.
    int64_t CardPrice(int32_t t) const { return IsCard(t) && CardConfig ? int64_t(CardConfig->Price[size_t(t)]) : -1; }

    static std::string LevelName(int32_t level);
    static uint32_t LevelTextId(int32_t level);
    static std::string CardName(int32_t t);
    static std::string OriginalCardName(int32_t t);
    static std::string FunName(int32_t f);
    static bool IsOperableFun(int32_t f)
    {
        return f >= 0 && f <= Protocol::Game::VipFun::DiffNameShow && f != Protocol::Game::VipFun::AutoKillNoPearl;
    }
    static uint32_t CardResultTextId(int32_t code, int32_t p2);
    static std::string CardResultText(int32_t code, int32_t p2, const std::vector<int32_t>& data);
    static int32_t MinLevelToMain();

    Base::Refusal RequestBeforeRelive();
    Base::Refusal UseCardItem(const Items::ItemPtr& item);
    Base::Refusal UseCardItem(int32_t itemId);
    Base::Refusal UseFunction(int32_t f, int32_t scene = -1);
    void UseFunctionUnchecked(int32_t f, int32_t scene = -1);

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnLeftWorld() override;

private:
    // The cast turns a negative number into a huge one, so a single comparison rejects both -1 and
    // 3.
    static bool IsCard(int32_t t) { return size_t(t) < CardNames.size(); }
    // Shifting by a negative count or by 64 and more is undefined in C++, so such numbers give 0,
    // which matches no flag. 3 gives 8.
    static uint64_t Bit(int32_t f) { return uint32_t(f) < 64 ? uint64_t(1) << f : 0; }
    void OnLevel(int32_t level);
    void OnEndTime(uint64_t end);
    void OnCards(const Protocol::Game::SPackMessage& m);
    void OnCardResult(const Protocol::Game::SPackMessage& m);
    bool Apply(int32_t code, int32_t p2, const std::vector<int32_t>& data);    // whether a card has changed
};

}
