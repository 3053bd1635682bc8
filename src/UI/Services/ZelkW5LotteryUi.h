#pragma once

#include "UI/Services/PrizeWheel.h"
#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Modal.h"

namespace Zelk::Items {
class ZelkLottery;
}

namespace Zelk::UI {

/// The wheel of prizes, for one draw or seventeen, beside what can be won and who has won. An NPC opens it.
class ZelkW5LotteryUi : public ZelkW5Feature<ZelkW5LotteryUi>, public PrizeWheel {
public:
    static constexpr Vec2 Size{662, 590}, Centre{173, 253};
    enum class Phase { Idle, Spinning, Won, Spinning17, Won17 };

    ZelkW5LotteryUi();
    void Build() override;    // ZelkW5LotteryUi.Layout.cpp

    void Show();
    void Hide();
    void Lists();
    void ClickStart();
    void ClickStop();
    void ClickGet();
    void ClickStart17();
    void ClickGet17();
    void ClickClose();
    void CloseNow();    // not right after a spin has begun
    void AskThanks(uint16_t hi, uint16_t lo, const std::string& text);
    uint32_t SubmitThanks(uint16_t hi, uint16_t lo, const std::optional<std::string>& text);    // the text that refuses, or 0

    Items::ZelkLottery* Lottery() const;    // null while there is none
    void SetLottery(Items::ZelkLottery* lottery) { _lotOverride = lottery; }
    std::function<int32_t()> FreeCells;
    std::function<bool()> HasCard;
    std::function<int64_t()> Points;
    Items::ZelkBoxSpin Spin, Spin17 = Items::ZelkBoxSpin::Lottery17();
    std::optional<std::pair<uint16_t, uint16_t>> ThanksToken;

    const ZelkW5F2ItemCell& ShowCell(size_t i) const { return _show.at(i); }
    std::string ButtonState() const;    // "S+ T- G- S2+ G2- C+": usable, hidden, or "o" for disabled
    std::string PriceText() const;
    std::string Price17Text() const;
    std::string AwardersText() const;
    std::string RecordsText() const;

    void Update() override;

private:
    void BuildCells();
    void BuildTexts();
    void Apply(Phase phase);
    void EmptyCells();
    void ClearPanel();
    bool MayDraw(uint32_t refusal) const;
    void TickWheel(const Items::ZelkLottery& lottery);
    void NoPrize();
    void ShowWon(const Items::ZelkLottery& lottery);
    void ShowWon17();

    std::vector<ZelkW5F2ItemCell> _show;
    Ref<ZelkW5Button> _start, _stop, _get, _start2, _get2;
    Ref<Label> _awarders, _records, _price, _price2;
    std::optional<double> _beginAt, _over17At;    // by the Clock
    ZelkW5Ticket _thanks;
    Items::ZelkLottery* _lotOverride = nullptr;
    ZelkW5Follower<Items::ZelkLottery> _lot;
    bool _wasCutOff = false;    // by a change of the map, while it was open
};

}
