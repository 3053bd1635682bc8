#pragma once

#include "Features/Trade/ZelkEcoItems.h"

namespace Zelk::Ztl {

enum class ZelkGuideKind : int32_t { None, Decompose, Compound, ItemUpdate, Embed, StoneCompose, CheckUp, SoulBeast };
enum class ZelkGuideAnchor : int32_t { BagItem, OkButton, BackButton, CloseButton, MainSlot, LevelUpButton };

/// One balloon: what it points at and what it says.
struct ZelkGuideTip {
    ZelkGuideKind Kind = ZelkGuideKind::None;
    ZelkGuideAnchor Anchor = ZelkGuideAnchor::BagItem;
    int32_t ExcelId = 0, Panel = -1, X = -1, Y = -1;    // of an item in the bag
    uint32_t TextId = 0;
    bool RightClick = false;

    std::string ToString() const;
};

/// Leads a player through his first use of a page of the forge, when the server asks for it. It only decides which tip is
/// due; ZelkW5FirstOpGuide shows it and reports the buttons.
class ZelkFirstGuide : public Systems::ZelkModule {
public:
    static constexpr int32_t DecomposePanel = 13, CompoundPanel = 8, UpdatePanel = 16, EmbedPanel = 65, StoneComposePanel = 60,
                             CheckupPanel = 19;
    static constexpr int32_t StonesForGuide = 5, UpdateStones = 3, StoneComposeProduct = 4;
    static constexpr uint32_t ClickText = 18083, DecomposeOkText = 67064, DecomposeCloseText = 25501;
    static constexpr uint32_t UpdateEquipText = 66976, UpdateStoneText = 66977, UpdateOkText = 66978, UpdateBackText = 66979;
    static constexpr uint32_t EmbedMainText = 4498, EmbedStoneText = 67069, EmbedOkText = 67070, EmbedLevelUpText = 81150,
                              EmbedBackText = 67071;
    static constexpr uint32_t StoneComposeMaterialText = 67072, StoneComposeOkText = 67074, StoneComposeBackText = 67075;
    static constexpr uint32_t CheckUpOkText = 73746, CheckUpBackText = 66983;

    explicit ZelkFirstGuide(Systems::ZelkLink& link);

    Economy::ZelkEcoItems& Items;
    ZelkGuideKind Kind = ZelkGuideKind::None;
    int32_t Step = 0;             // 0: no guide runs
    std::vector<uint32_t> Ids;    // the kinds of items to use
    std::optional<ZelkGuideTip> Tip;

    Base::Event<const std::optional<ZelkGuideTip>&> TipChanged;
    Base::Event<ZelkGuideKind, const std::vector<uint32_t>&> Started;

    int32_t Equip() const { return IdAt(0); }
    int32_t Stone() const { return IdAt(1); }
    int32_t EmbedStone() const { return IdAt(2); }

    void Start(ZelkGuideKind kind, std::vector<uint32_t> ids);
    void Advance();    // as far as the items allow

    void OkClicked();
    void BackClicked();
    void EmbedConfirmed();
    void LevelUpConfirmed();
    void WindowClosed() { SetTip({}); }

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnLeftWorld() override;

private:
    int32_t IdAt(size_t i) const { return i < Ids.size() ? int32_t(Ids[i]) : 0; }
    bool Holds(int32_t panel, int32_t first, int32_t last) const;    // in all these cells
    bool Holds(int32_t panel, int32_t cell) const { return Holds(panel, cell, cell); }
    Items::ItemPtr FindInBag(int32_t id, bool onlyFirstPanel = false) const;

    void SetTip(const std::optional<ZelkGuideTip>& tip);
    void PointAt(const Items::ItemPtr& item, uint32_t text);    // nothing without the item
    void PointAt(ZelkGuideAnchor anchor, uint32_t text);
    void DropTip(ZelkGuideAnchor anchor, int32_t excelId = 0);
    void Enter(int32_t step);
    bool TipIsDue() { return std::exchange(_firstStone, false); }    // once in a step
    void Finish(ZelkGuideAnchor anchor, uint32_t text);
    void End(std::string_view why);

    void Begin(uint32_t text);
    void AdvanceDecompose();
    void AdvanceCompound();
    void AdvanceUpdate();
    void AdvanceEmbed();
    void AdvanceStoneCompose();

    bool _firstStone = false;
};

}
