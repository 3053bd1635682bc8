/*
 * Holds the client's side of the arena: signing up, the running match, its result, and the
 * exchange of score for items. OnEvent receives what the server sends, and one private handler
 * stands ready for each kind of message. The public fields are the state that the interface reads,
 * and the Event members tell it when to read again. Player actions return a Refusal where they can
 * be turned down.
 */
#pragma once

#include "Base/Refusal.h"
#include "Features/Contest/ContestModule.h"
#include "Features/Contest/ZelkArenaParams.h"
#include "Features/Contest/ZelkCampTracker.h"
#include "Protocol/Game/Contest/ArenaMessages.h"

namespace Zelk::Contest {

// A row that has not been filled in carries -1 as Id and Item, so it differs from a row whose id
// is 0.
struct ZelkArenaExchangeRow {
    int32_t Id = -1, Item = -1, Price = 0;
};

/// The arena of dragon and tiger: signing up, the match, its result, and what its score buys.
class ZelkArena : public ContestModule {
public:
    static constexpr uint16_t ExchangePanel = 162, ExchangeTypeItem = 2;
    static constexpr int32_t PageSize = 30;
    static constexpr int32_t NotSignedUp = 1, SignedUp = 2;    // of EnterState

    // Asks the base for property events as well, because the camp tracker learns from them that a
    // player has changed camp.
    explicit ZelkArena(Systems::ZelkLink& link) : ContestModule(link, {Hears::Property}) {}

    static const std::string& Root();
    static const ZelkArenaParams& Params();
    static const std::vector<ZelkArenaExchangeRow>& ExchangeRows();
    static const std::string& ExchangeSource();
    // Shared by every instance because it is static: a clock put here stays in force until it is
    // emptied again.
    static inline std::function<Base::DateTime()> ClockOverride;
    static Base::DateTime ClientNow();    // on the server's wall, where the hours of the arena are kept

    // Built from the Link of the base class, which is ready before any member of this class is
    // constructed.
    ZelkCampTracker Camps{Link};
    // The default returns 0, so the function can be called before anyone has supplied the real
    // level.
    std::function<int32_t()> VipOf = [] { return 0; };    // the own VIP level

    // Signing up.
    bool WaitBoxOpen = false, ConfirmOpen = false;
    int32_t EnterState = NotSignedUp, RegisteredCount = 0;
    double WaitSince = 0;
    int32_t EnterMessages = 0, CancelMessages = 0;
    Base::Event<> WaitChanged;

    Base::Refusal RadarClick();    // opens or closes the box of who waits for a fight
    Base::Refusal WaitBoxClick();
    void ConfirmOk();
    void ConfirmCancel();
    std::string WaitLine1() const;
    std::string WaitLine2() const;
    std::string WaitLine3() const;
    std::string ConfirmText() const;

    // The match.
    bool InMatch = false, ResultOpen = false;
    int64_t MatchStartUnix = 0;
    double MatchStartedAt = 0;
    // All four are unsigned: take a difference in a signed type, since 3 - 5 would wrap to a huge
    // number.
    uint32_t DragonScore = 0, TigerScore = 0, DragonKills = 0, TigerKills = 0;
    int32_t Updates = 0, Ends = 0;
    std::optional<Protocol::Game::ArenaResult> Result;
    Base::Event<> MatchChanged, ResultReceived;

    float TimeLeft() const;
    std::string TipLine1() const;
    std::string TipLine2() const;
    std::string TipLine3() const;
    void CloseResult();

    // The exchange.
    int32_t TotalScore = -1;    // not told yet
    int32_t TodayMoney = 0, TodayExp = 0, TodayItemScore = 0, TodayItemNumber = 0, TodayMessages = 0;
    bool ExchangeOpen = false;
    int32_t ExchangePage = 1, LastExchangeResult = -1, ExchangeResults = 0;
    Base::Event<> ExchangeChanged;

    // Never less than 1, so an empty list still has a first page for ExchangePage to stand on.
    static int32_t ExchangePages() { return std::max(1, PagesOf(ExchangeRows().size(), PageSize)); }
    // The span owns nothing: it looks into the list that ExchangeRows returns by reference.
    std::span<const ZelkArenaExchangeRow> PageRows() const { return PageOf(ExchangeRows(), ExchangePage, PageSize); }
    Base::Refusal PrevPage();
    Base::Refusal NextPage();
    Base::Refusal Exchange(int32_t rowId);
    void CloseExchange();
    static std::string ExchangeConfirmText(const ZelkArenaExchangeRow& row);
    static std::string ExchangeResultText(int32_t code);

    std::deque<std::string> RollTexts;    // the last 50
    Base::Event<const std::string&> Roll;
    void Say(const std::string& text);

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnLeftWorld() override;

private:
    void OnBegin(const Message& m);
    void OnEnd(const Message& m);
    void OnScores(const Message& m);
    void OnEnterCount(const Message& m);
    void OnCancel(const Message& m);
    void OnPanel(const Message& m);
    void OnToday(const Message& m);
    void OnExchanged(const Message& m);
    Base::Refusal Turn(int32_t step, std::string_view refusalKey);
};

}
