#pragma once

#include "Base/ConfigKey.h"
#include "Base/Refusal.h"
#include "Features/Forge/ZelkCrystalParams.h"
#include "Features/Forge/ZelkZtl.h"

namespace Zelk::Ztl {

enum class ZelkCrystalOp : int32_t { Compose, UpLevel, ZhuLing };    // the last is the infusion

struct ZelkCrystalPreview {
    ZelkCrystalOp Op = ZelkCrystalOp::Compose;
    std::array<int32_t, 5> Cells = {};    // the kinds of their items; -1: empty
    int32_t Level = 0;
    const ZelkSmeltRow* Row = nullptr;
    const ZelkZhuLingRow* ZlRow = nullptr;
    int32_t StoneId = 0, StoneNeed = 0, StoneHave = 0;
    bool WillBind = false;
    int32_t Rate = 0, Product = -1, FailProduct = -1, BoostedRate = -1;    // rates in percent
    int64_t Cost = 0;
    std::optional<std::string> Block = {};    // why it can't be sent

    std::string ToString() const;
};

struct ZelkCrystalResult {
    ZelkCrystalOp Op = ZelkCrystalOp::Compose;
    uint16_t Code = 0;
    ItemPtr Product = {};
    int32_t ProductBefore = -1, ProductAfter = -1;
    uint32_t EridBefore = 0, EridAfter = 0;
    int32_t GotExcelId = -1;

    bool Success() const;
    std::string CodeText() const;
    std::string ToString() const;
};

/// Crystals: three become a better one; from level 5 on one is upgraded with stones, and from level 10 on it can be infused.
class ZelkZtlCrystal : public ZelkCraftModule {
public:
    static constexpr int32_t Panel = 60, Cells = 5, StoneCell = 3, ProductCell = 4, DealNoTrade = 8;
    static constexpr uint16_t CloseKind = 9;
    static constexpr int32_t UpStone = 586100, UpStoneBound = 586101, UpStone10 = 586102, UpStone10Bound = 586103,
                             ZlStone = 586110, ZlStone15 = 586120;
    static constexpr int32_t LeastToUpgrade = 5, LeastToInfuse = 10, TopLevel = 20;

    explicit ZelkZtlCrystal(Systems::ZelkLink& link);

    std::optional<ZelkCrystalResult> LastResult;
    std::vector<ZelkCrystalResult> History;
    std::vector<int32_t> Got;    // the kinds that the server has told of as received
    Base::Event<const ZelkCrystalResult&> Done;
    Base::Event<> PanelChanged;

    static const ZelkCrystalParams& Params();
    static bool IsClientCrystal(int32_t id) { return ZelkZtl::IsRefineStoneId(id); }
    static bool Bound(const ItemPtr& item) { return item && item->DealType & DealNoTrade; }
    static bool SwitchOn(const Base::ConfigKey& name);
    static uint32_t TextId(ZelkCrystalOp op, int32_t code);    // 0: none
    static std::string CodeText(ZelkCrystalOp op, int32_t code);

    ItemPtr Cell(int32_t x) const { return Items.At(Panel, x, 0); }
    ItemPtr ProductItem() const { return Cell(ProductCell); }
    int32_t PanelCount() const { return int32_t(Items.InPanel(Panel).size()); }
    ZelkCrystalPreview PreviewCompose() const;
    ZelkCrystalPreview PreviewUpLevel() const;
    ZelkCrystalPreview PreviewZhuLing() const;
    bool LevelAllows(ZelkCrystalOp op) const;    // of the crystal to upgrade or infuse; if not, the player is told

    // `force` skips the checks.
    Base::Refusal Open();
    Base::Refusal Put(const ItemPtr& item, int32_t x, bool force = false);    // one piece
    Base::Refusal AutoPut(const ItemPtr& item);
    Base::Refusal Compose(bool force = false);
    Base::Refusal UpLevel(bool force = false);
    Base::Refusal ZhuLing(bool force = false);
    Base::Refusal ReturnToBag();
    Base::Refusal Close();
    bool Awaits(ZelkCrystalOp op) const { return std::ranges::count(_pending, op, &Request::Op) > 0; }
    void Tick(double now) override;

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnLeftWorld() override;

private:
    struct Request {
        ZelkCrystalOp Op;
        int32_t Product;
        uint32_t Erid;
        double At;
    };

    ZelkCrystalPreview Begin(ZelkCrystalOp op) const;
    int32_t InBag(int32_t id) const { return id < 1 ? 0 : Items.CountInBag(id); }
    void SendCompose(const ZelkCrystalPreview& preview, bool forced);
    Base::Refusal SendUp(const ZelkCrystalPreview& preview, bool forced);
    void Finish(ZelkCrystalOp op, uint16_t code);

    std::vector<Request> _pending;
    size_t _gotBefore = 0;    // the last compose request
};

}
