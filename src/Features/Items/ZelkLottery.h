#pragma once

#include "Features/Items/ZelkBoxSpin.h"
#include "Game/Modules/ZelkModule.h"

namespace Zelk::Items {

/// The wheel of prizes. The server decides each of them; the window only shows how the wheel gets there.
class ZelkLottery : public Systems::ZelkModule {
public:
    explicit ZelkLottery(Systems::ZelkLink& link);

    static constexpr int32_t Panel = 103, ShowSlots = 15, RingSlots = 16, Draws = 17, ThanksMax = 20, CloseGuardMs = 2000;
    static constexpr int32_t Draws17Price = 15;    // in single draws
    static constexpr uint16_t SubShow = 0, SubDraw = 1, SubTake = 2, SubClose = 3, SubDraw17 = 6, SubTake17 = 7, SubThanks = 10,
                              SubThanksTable = 11;
    static constexpr uint16_t RetShow = 0, RetHit = 1, RetTaken = 2, RetHit17 = 4, RetTaken17 = 5, RetThanksTable = 7;
    static constexpr uint32_t AwarderTitle = 94717, WordsTitle = 94685, WordsCaption = 94686, PriceText = 94708,
                              Price17Text = 94709, ShowFailedText = 94710, BagFullText = 94711, BagFull17Text = 92449,
                              NoPointsText = 91838, DirtyText = 10842, TooLongText = 10841;

    std::vector<Protocol::Game::ItemWholeInfo> Showcase;
    bool HasShowcase = false, WindowOpen = false;
    std::optional<Protocol::Game::ItemWholeInfo> Hit;
    std::vector<uint32_t> Hits17;    // kinds: the ring, then the centre
    bool GotHit = false;
    int32_t RingTarget = 0;
    std::string Awarders, Records;    // the winners, and what they wrote
    int32_t ShowRequests = 0;
    std::function<int32_t()> Rand16;

    Base::Event<> Shown, HitArrived, ThanksTableChanged, Closed;
    Base::Event<bool, uint16_t, uint16_t> ThanksAsked;    // after seventeen draws; the token for SendThanks

    static int32_t NeedMoney();    // points for one draw
    static int32_t CardId();

    // The text that tells why not; 0: it may be done.
    static uint32_t DrawCheck(int32_t freeBagCells, bool hasCard, int64_t points, int32_t needMoney);
    static uint32_t Draw17Check(int32_t freeBagCells, int64_t points, int32_t needMoney);
    static uint32_t ThanksCheck(std::string_view text, const std::function<bool(std::string_view)>& isDirty);

    static std::string ThanksData(std::string_view text);
    static std::pair<std::string, std::string> SplitThanks(std::string_view bytes, int32_t namesLen);

    void Draw();
    void Draw17();
    void Take();
    void Take17();
    void SendThanks(uint16_t hi, uint16_t lo, std::string_view text);
    void Close();    // takes what was won

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnLeftWorld() override;

private:
    using Message = Protocol::Game::SPackMessage;

    void Ask(uint16_t code, std::string_view note);
    void ForgetHit();
    void ForgetAll();
    void OnShowcase(const Message& m);
    void OnHit(const Message& m);
    void OnHit17(const Message& m);
    void OnTaken(const Message& m);
    void OnThanksTable(const Message& m);
};

}
