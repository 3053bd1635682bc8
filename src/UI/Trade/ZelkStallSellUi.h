#pragma once

#include "Features/Trade/ZelkStall.h"
#include "UI/Kit/ZelkLegacyWindow.h"
#include "UI/W5Kit/ZelkW5Follower.h"

namespace Zelk::UI {

class GoodsCell;
class ZelkItemCell;

/// The legacy window of the own stall. A right click in the bag adds a good at the price that is typed.
class ZelkStallSellUi : public ZelkLegacyWindow {
public:
    static inline Ref<ZelkStallSellUi> Instance;

    ZelkStallSellUi();
    static Ref<ZelkStallSellUi> Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client, const Ref<ZelkBagUi>& bag);
    static std::string Price(int64_t copper);

    int32_t ShownGoods = 0;

    size_t PendingCount() const { return _pending.size(); }
    std::string LogText() const;
    std::string StateText() const;
    int32_t UnitPrice() const;
    void SetPrice(int32_t copper);
    void SetName(std::string_view name);
    bool Takes(const ZelkItemCell& cell) const;
    bool HandleUse(const ZelkItemCell& cell);
    void Add(const Items::ItemPtr& item);
    void RemoveAt(size_t index);
    void StartStall();
    void Press(std::string_view which);    // "aç", "düzenle", or else the one that closes
    void Update() override;

protected:
    void Refresh() override;

private:
    void BuildWin();
    void OnMode(bool shown);

    Ref<ZelkBagUi> _bag;
    ZelkW5Follower<Economy::ZelkStall> _stall;
    std::vector<Economy::ZelkStall::Offer> _pending;
    std::vector<Ref<GoodsCell>> _cells;
    Ref<InputField> _name;
    std::array<Ref<InputField>, 3> _coins;
    Ref<Label> _state, _log;
    Ref<Button> _start, _edit;
};

}
