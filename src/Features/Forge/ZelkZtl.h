#pragma once

#include "Base/Refusal.h"
#include "Features/Forge/ZelkCraftModule.h"
#include "Features/Forge/ZelkZtlParams.h"
#include "GameData/Items/ItemRanges.h"

namespace Zelk::Ztl {

struct SlotEffect {
    int32_t Slot = 0, EffectId = 0;
    float Value = 0;

    bool operator==(const SlotEffect&) const = default;
};
std::vector<SlotEffect> EffectsIn(const Protocol::Game::ItemChildInfo* record, size_t first,
                                  size_t last);                    // not the empty ones
std::string BlockNote(const std::optional<std::string>& block);    // for the log

struct ZelkRefinePreview {
    ItemPtr Main;
    std::array<ItemPtr, 3> Gems;
    int32_t Level = 0, MaxLevel = 0, NeedLevel = 0, Score = 0, NeedScore = 0;
    float Chance = 0;    // may exceed 1
    int32_t Cost = 0;
    std::optional<std::string> Block;    // why it can't be sent

    float DisplayChance() const;
    std::string ToString() const;
};

struct ZelkCompoundPreview {
    ItemPtr Main;
    ItemList Stones;
    int32_t Star = 0, NeedLevel = 0, Color = 0, Rounds = 0, StoneCount = 0, NeedScore = 0;
    std::optional<int32_t> CostPerRound;
    std::optional<std::string> Block;

    int32_t RoundsAll() const;    // that the stones pay for
    float Progress() const;
    std::string ToString() const;
};

enum class ZelkZtlOp { Refine, Compound };

/// An answer of the server, with the change of the item and of the money that follow it. -1: not known.
struct ZelkZtlResult {
    ZelkZtlOp Op = ZelkZtlOp::Refine;
    uint16_t Code = 0;
    ItemPtr Item = {};
    int32_t LevelBefore = -1, LevelAfter = -1, ColorBefore = -1, ColorAfter = -1, RoundsAfter = -1;
    uint32_t FlagsAfter = 0;
    int64_t Cost = 0;
    bool PanelArrived = false, MoneyArrived = false;
    double At = 0;

    bool Success() const { return Code == 1; }
    bool Consumed() const;    // the server took stones and money
    std::string CodeText() const;
    std::string ToString() const;
};

/// Refining, compounding (sealing) and decomposing equipment at the forge. The items lie in panels of the server.
class ZelkZtl : public ZelkCraftModule {
public:
    static constexpr int32_t PanelUpdate = 16, PanelCompound = 8, PanelDecompose = 13, PanelCheckup = 19,
                             PanelEnchaseStoneOld = 76;
    static constexpr int32_t GemSlots = 3, StoneSlots = 6, DecomposeProductFirst = 3, DecomposeProductLast = 14;
    static constexpr int32_t StonesPerRound = 5, LevelLimitDecompose = 65, TopColor = 5, FlagWindow = 3;
    static constexpr uint16_t CloseDecompose = 0, CloseCompound = 2, CloseUpdate = 3, CloseCheckup = 6;
    static constexpr uint32_t MoneyItemUpdate = 17, MoneyCompound = 18;

    /// Shows a question with the text and the lines, and tells whether it did.
    using Asker = std::function<bool(uint32_t textId, const std::vector<std::string>& lines, std::function<void()> onOk)>;

    explicit ZelkZtl(Systems::ZelkLink& link);

    static inline Asker AskConfirm;    // without one, requests are sent unasked
    std::function<int32_t()> SelfLevel;

    std::optional<uint64_t> SpecialFlags;
    std::vector<ZelkZtlResult> History;
    std::optional<ZelkZtlResult> LastResult;
    int32_t Returns = 0, DecomposesSent = 0, LastDecomposeCode = -1;

    Base::Event<ZelkZtlOp, uint16_t> Returned;
    Base::Event<const ZelkZtlResult&> Refined, Compounded;
    Base::Event<int32_t> PanelsChanged, Decomposed, WindowRequested;    // the panel, the code, the page
    Base::Event<> FlagsChanged;

    // Items and panels (ZelkZtl.cpp).
    static const ZelkZtlParams& Params();
    static std::optional<int32_t> PageOfPanel(int32_t panel);    // none: it isn't the forge's
    static int32_t RefineLevelOf(const ItemPtr& item);
    static int32_t ColorOf(uint32_t flags);
    static int32_t ColorOf(const ItemPtr& item) { return item && item->Raw ? ColorOf(item->Raw->SubEffectFlag) : 0; }
    static int32_t RoundsOf(const ItemPtr& item) { return item && item->Raw ? item->Raw->CompoundStarCount : 0; }
    static int32_t NeedLevelOf(const ItemPtr& item) { return item && item->Def() ? item->Def()->NeedLevel : 0; }
    static bool Imprinted(const ItemPtr& item) { return item && item->Raw && item->Raw->FunItemActiveFlag & 2; }
    static bool CanRefine(const ItemPtr& item);
    static bool IsEquipment(const ItemPtr& item) { return item && ZelkZtlParams::EquipType(item->ExcelId) != -1; }
    static bool IsRefineStoneId(int32_t id) { return GameData::Items::ItemRanges::RefineStone.Has(id); }
    static bool IsCompoundStoneId(int32_t id) { return GameData::Items::ItemRanges::CompoundStone.Has(id); }
    static std::vector<SlotEffect> BaseEffects(const ItemPtr& item) { return EffectsIn(item ? item->Raw.get() : nullptr, 0, 7); }
    static std::vector<SlotEffect> RefinedEffects(std::vector<SlotEffect> effects, int32_t level);

    ItemPtr RefineMain() const { return Items.At(PanelUpdate, 0, 0); }
    ItemPtr RefineGem(int32_t i) const { return Items.At(PanelUpdate, i + 1, 0); }
    ItemPtr CompoundMain() const { return Items.At(PanelCompound, 0, 0); }
    ItemList CompoundStones() const { return Filled(PanelCompound, 1, StoneSlots); }
    ItemPtr DecomposeMain() const { return Items.At(PanelDecompose, 0, 0); }
    ItemList DecomposeProducts() const { return Filled(PanelDecompose, DecomposeProductFirst, DecomposeProductLast); }
    ItemList InPanel(int32_t panel) const { return Items.InPanel(panel); }
    ZelkRefinePreview PreviewRefine() const;
    ZelkCompoundPreview PreviewCompound() const;

    // A slot of -1 is the first free one.
    Base::Refusal PutAt(const ItemPtr& item, int32_t panel, int32_t x, int32_t count);
    Base::Refusal PutRefineMain(const ItemPtr& item);
    Base::Refusal PutRefineGem(const ItemPtr& item, int32_t slot = -1);
    Base::Refusal PutCompoundMain(const ItemPtr& item, bool force = false);
    Base::Refusal PutCompoundStone(const ItemPtr& item, int32_t slot = -1, int32_t count = 0);
    Base::Refusal PutDecomposeMain(const ItemPtr& item);

    // Requests (ZelkZtl.Requests.cpp). `force` skips checks and questions.
    std::optional<bool> WindowFlag() const;    // whether the server allows the forge
    Base::Refusal Open();
    Base::Refusal Refine(bool force = false);
    Base::Refusal Compound(bool all, bool force = false);
    Base::Refusal Decompose();
    Base::Refusal TakeDecomposed();
    Base::Refusal Close(int32_t kind);    // the page's items go back to the bag
    Base::Refusal CloseRefineDialog() { return Close(CloseUpdate); }
    Base::Refusal CloseCompoundDialog() { return Close(CloseCompound); }
    void SendInquiryEnd();

    static bool Confirm(uint32_t textId, const std::vector<std::string>& lines, std::function<void()> onOk);
    static bool LimitStones(int32_t flags);    // they would bind the equipment
    static uint32_t BindLineId(int32_t flags);
    static std::vector<std::string> BindLine(int32_t flags);

    // Answers (ZelkZtl.Results.cpp). The text 0 is none.
    static uint32_t UpdateTextId(int32_t code);
    static uint32_t CompoundTextId(int32_t code);
    static uint32_t DecomposeTextId(int32_t code);
    static std::string UpdateCodeText(int32_t code);
    static std::string CompoundCodeText(int32_t code);
    static std::string DecomposeCodeText(int32_t code);
    static bool TryReadReturn(const Protocol::Game::SPackMessage& m, uint16_t& code);    // the code is good even when it is short
    static bool TryReadMoney(const Protocol::Game::SPackMessage& m, uint32_t& type, int64_t& spent);
    void Tick(double) override { TryFinish(true); }

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnLeftWorld() override;

private:
    Base::ToldNo WarnStar(int32_t equipStar, int32_t stoneStar, std::string_view row) const;
    Base::Refusal PutStone(const ItemPtr& item, int32_t panel, int32_t slots, int32_t slot, int32_t count);
    ItemList DecomposeMaterials() const { return Filled(PanelDecompose, 0, DecomposeProductFirst - 1); }

    void SendRefine(bool forced);
    void SendCompound(bool all, bool forced);
    void SendDecompose();

    ItemPtr MainOf(ZelkZtlOp op) const { return op == ZelkZtlOp::Refine ? RefineMain() : CompoundMain(); }
    void OnReturn(ZelkZtlOp op, const Protocol::Game::SPackMessage& m);
    void OnMoney(const Protocol::Game::SPackMessage& m);
    void OnPanel(int32_t panel);
    void OnDecomposed(uint16_t code);
    void TryFinish(bool timeout);

    std::deque<ZelkZtlResult> _pending;
    std::map<std::pair<int32_t, int32_t>, double> _onTheWay;    // pieces split off, which show only with the answer, by cell
};

}
