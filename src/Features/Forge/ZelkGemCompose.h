#pragma once

#include "Base/Refusal.h"
#include "Features/Forge/ZelkCrystalParams.h"
#include "Features/Forge/ZelkPanelService.h"
#include "Features/Travel/ZelkNpcPanelOpener.h"
#include "GameData/Items/ItemRanges.h"

namespace Zelk::GemCompose {

using Items::ItemPtr;
using CellIds = std::array<int32_t, 5>;    // the kinds of items in the panel; -1 for an empty cell

/// What would come of the stones in the panel.
struct ZelkGemPreview {
    CellIds Cells = {};
    const Ztl::ZelkSmeltRow* Row = nullptr;
    float Chance = 0;    // may be above 1
    std::string RateText = {};
    int32_t Product = -1;
    std::string ProductName = {};
    int64_t Cost = 0;
    std::optional<std::string> Block = {};    // why it can't be sent

    std::string ToString() const;
};

struct ZelkGemResult {
    uint16_t Code = 0;
    CellIds CellsBefore = {};
    int32_t Product = -1;       // in its cell when the answer came
    int32_t GotExcelId = -1;    // as the server has announced it

    bool Success() const;
    std::string CodeText() const;
    std::string ToString() const;
};

/// The soul master makes one soul stone of three; an additive may raise the chance.
class ZelkGemCompose : public Ztl::ZelkPanelService {
public:
    static constexpr int32_t Panel = 83, Cells = 5, StoneCell = 3, ProductCell = 4;
    static constexpr int32_t NpcExcel = 30343, NpcScene = 1, NpcRow = 0;
    static constexpr float NpcX = 531, NpcZ = 664;
    static constexpr uint16_t CloseKind = 25;
    static constexpr uint32_t TextCannotCompose = 73805;

    explicit ZelkGemCompose(Systems::ZelkLink& link);

    World::ZelkNpcPanelOpener Npc;
    std::optional<ZelkGemResult> LastResult;
    std::vector<ZelkGemResult> History;    // the last 50
    Base::Event<const ZelkGemResult&> Done;

    static const Ztl::ZelkCrystalParams& Params();
    static bool IsSpiritStone(int32_t id) { return GameData::Items::ItemRanges::Card.Has(id); }
    static uint32_t CodeTextId(uint16_t code);    // 0: it has none
    static std::string CodeText(uint16_t code);
    static std::string RateText(float chance);
    static ZelkGemPreview PreviewOf(const CellIds& cells, const Ztl::ZelkCrystalParams& params);
    ZelkGemPreview Preview() const { return PreviewOf(Ids(), Params()); }
    ItemPtr ProductItem() const { return Cell(ProductCell); }

    Base::Refusal OpenAtNpc();
    Base::Refusal Put(const ItemPtr& item, int32_t x);
    Base::Refusal Compose(bool force = false);
    Base::Refusal ReturnToBag();

    void Tick(double now) override;

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnLeftWorld() override;

private:
    CellIds Ids() const;
    Base::Refusal Accepts(const ItemPtr& item, int32_t x);
    void Finish(uint16_t code);

    struct Request {
        CellIds Cells;
        std::optional<float> SentAt;    // none: it has been given up
        int32_t Got = -1;
    };
    std::optional<Request> _request;
};

}
