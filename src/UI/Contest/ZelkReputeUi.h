#pragma once

#include "Features/Contest/ZelkRepute.h"
#include "UI/Contest/ExchangeShop.h"
#include "UI/W5Kit/ZelkW5Follower.h"

namespace Zelk::UI {

/// The legacy window of the player's standing, with the shop for master contribution.
class ZelkReputeUi : public Engine::Component {
public:
    static Ref<ZelkReputeUi> Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client, const Ref<ZelkBagUi>& bag);
    ZelkReputeUi();

    Ref<Box> Win;
    std::string LastResult;    // of an exchange, or why it was refused

    bool Open() const;
    void Toggle();
    void Redraw();
    void BuyRow(int32_t i);
    std::string ValuesText() const;
    int32_t ShopRows() const { return int32_t(_rows.size()); }
    std::vector<Ref<Box>> HitPanels() const;
    void Update() override;

private:
    void BuildWindow(const Ref<Box>& root);
    void BuildRows();

    Ref<ZelkGameClient> _client;
    ZelkW5Follower<Repute::ZelkRepute> _repute;
    Ref<Label> _values;
    Ref<Box> _shop;
    std::vector<std::pair<Repute::ReputeShopEntry, ExchangeLine>> _rows;
    double _nextDraw = 0;
};

}
