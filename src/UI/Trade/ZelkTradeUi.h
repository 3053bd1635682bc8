#pragma once

#include "Base/Refusal.h"
#include "Features/Trade/ZelkTrade.h"
#include "UI/Trade/GoodsCell.h"
#include "UI/W5Kit/ZelkW5Follower.h"

#include <set>

namespace Zelk::Game {
class ZelkAvatar;
}

namespace Zelk::UI {

class ZelkItemCell;

class ZelkTradeCell : public GoodsCell {
public:
    int32_t x = 0, y = 0;
    bool mine = false;
};

/// The legacy window of a trade between players, with the boxes for requests and amounts. ZelkTrade has the trade.
class ZelkTradeUi : public Engine::Component {
public:
    static constexpr float Cell = 46;
    static inline Ref<ZelkTradeUi> Instance;
    static inline bool PointsEnabled = false;
    static inline int64_t EnterFrame = -1;    // in which Enter confirmed one of its boxes
    static inline std::optional<std::string> TestPeerName;

    ZelkTradeUi();
    static Ref<ZelkTradeUi> Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client, const Ref<ZelkBagUi>& bag);
    static Economy::ZelkTrade* Trade();

    Ref<ZelkUiWindow> Win;
    std::vector<Ref<ZelkTradeCell>> Cells;
    int32_t MyShown = 0, PeerShown = 0;
    std::array<Ref<Label>, 3> MyMoneyLabels, PeerMoneyLabels;    // gold, silver, copper
    Ref<Label> MyPointLabel, PeerPointLabel, MyNameLabel, PeerNameLabel;
    std::map<std::string, Ref<Button>, std::less<>> Buttons;    // by name; a skin may have moved them

    std::function<Ref<Box>()> SkinRect;
    std::set<std::string, std::less<>> SkinOwned;    // buttons whose look is the skin's
    std::function<std::optional<bool>(std::string_view)> SkinPressed;

    bool Open() const;
    bool ShowsPressed(std::string_view button) const;
    bool ConfirmButtonsShown() const;
    std::vector<Ref<Box>> HitPanels() const;
    void ToggleLock();
    void ToggleConfirm();
    void Add(const Items::ItemPtr& item, int32_t hx, int32_t hy);
    void Remove(const Items::ItemPtr& item);
    bool Takes(const ZelkItemCell& cell) const;
    bool HandleUse(const ZelkItemCell& cell);
    void EscPressed();
    void Update() override;

    // ---- Requests, amounts, and choosing whom to ask: ZelkTradeUi.Boxes.cpp
    Ref<Box> AskRect, MoneyBoxRect, PointBoxRect;
    std::array<Ref<InputField>, 3> MoneyBoxFields;
    Ref<InputField> PointBoxField;
    bool CursorMode = false;

    void OnRequested(uint32_t crid, const std::string& name);
    void TestRequest(uint32_t crid, const std::string& name) { OnRequested(crid, name); }
    void TestClearAsks();
    void AnswerAsk(bool ok);
    void AcceptPending() { AnswerAsk(true); }
    bool AskOpen() const { return !_asks.empty(); }
    size_t AskQueued() const { return _asks.size(); }
    uint32_t AskShownFor() const { return _asks.empty() ? 0 : _asks[0].Crid; }
    std::string AskText() const;

    bool MoneyBoxOpen() const;
    bool PointBoxOpen() const;
    bool BoxOpen() const { return MoneyBoxOpen() || PointBoxOpen(); }
    void OpenMoney();
    void OpenMoneyBox();
    void SetMoneyBoxFields(std::string_view gold, std::string_view silver, std::string_view copper);
    int64_t MoneyBoxValue() const;
    void MoneyOk();
    void OpenPoint();
    void OpenPointBox();
    void SetPointBoxField(std::string_view text);
    void PointOk();

    void BeginCursor();    // the next player that is clicked is asked to trade
    void EndCursor() { CursorMode = false; }
    bool CursorTap(const Ref<Game::ZelkAvatar>& avatar);    // whether the tap was for this

private:
    struct Ask {
        uint32_t Crid = 0;
        std::string Name;
        bool FromServer = false;
    };

    void Wire();
    void BuildBoxes();
    void Redraw(const Economy::ZelkTrade& trade);
    void ShowPressed(const char* button, bool on);
    void ShowAsk();
    void DropLapsedAsks();
    void OnOpened(uint32_t crid);
    void OnClosed(const std::string& reason);
    void Try(const std::function<Base::Refusal(Economy::ZelkTrade& trade)>& request);

    Ref<ZelkGameClient> _client;
    Ref<ZelkBagUi> _bag;
    ZelkW5Follower<Economy::ZelkTrade> _trade;
    std::vector<Ask> _asks;
    Ref<Label> _askText;
    std::map<std::string, std::shared_ptr<Sprite>> _normal;    // of the buttons, before their first pressed look
    bool _dirty = true;
};

}
