/*
 * Holds the state of two windows that work alike: each has its window, its erid and its own click
 * and hide methods. OnRequested opens one of them, and Update watches over both. The remaining
 * methods press controls by name or read back what is on screen.
 */
#pragma once

#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5Follower.h"

namespace Zelk::Items {
class ZelkItem;
class ZelkTransferStone;
}

namespace Zelk::UI {

/// The windows of transfer stones: a question for a stone of one place, a list for the stone of seven. Both may be open.
class ZelkW5TransferUi : public ZelkW5Feature<ZelkW5TransferUi> {
public:
    using ItemPtr = std::shared_ptr<Items::ZelkItem>;
    static constexpr const char *PfOne = "NUI_TransferItem_Dlg", *PfMul = "NUI_MulTransferItem_Dlg";
    static constexpr uint32_t GoText = 91941, CancelText = 1334, TransferText = 25763, RenewText = 1997, MulTitleText = 19978;
    // In order: the title of a row, a slot without a place, and a slot with one.
    static constexpr Color RecordCol{0.8f, 1, 1, 1}, EmptyCol{0.8f, 0.8f, 0.8f, 1}, PosCol{0.6f, 1, 0.6f, 1};

    ZelkW5TransferUi();
    static bool Ready(const ZelkGameUi& ui);
    void Build() override;

    void OnRequested(const ItemPtr& item);
    void OneClick(bool record);
    void MulClick(int32_t slot, bool record);
    // False is for callers with nothing to tell the module: the first build, a finished action, or
    // a stone the module has already dropped.
    void HideOne(bool tellModule = true);
    void HideMul(bool tellModule = true);
    void Refresh(const ItemPtr& item);
    static ItemPtr ItemOf(uint32_t erid);
    std::vector<Ref<Box>> HitPanels() const;

    Ref<ZelkUiWindow> OneWin, MulWin;
    // Stays -1 until the small window is first opened.
    double OneOpenedAt = -1;
    Ref<Box> OneRect() const;
    Ref<Box> MulRect() const;
    bool OneOpen() const;
    bool MulOpen() const;
    void PressOne(std::string_view name);
    void PressMul(std::string_view name);
    std::string Caption(bool multi, std::string_view name) const;
    bool ShownChild(bool multi, std::string_view name) const;
    std::string PosText(size_t i) const;
    Color PosColor(size_t i) const;
    std::string RecordText(size_t i) const;

    void Update() override;

private:
    // Holds what Refresh rewrites, along with the title. The transfer button is not kept, as its
    // caption stays the same.
    struct Row {
        Ref<Label> Title, Place;
        Ref<ZelkW5Button> Record;
    };
    void BuildOne();
    void BuildMul();
    static bool Act(uint32_t erid, int32_t slot, bool record);    // false without the stone

    Ref<Box> _block;
    std::vector<Row> _rows;
    // Build replaces these with NoStone when it hides both windows.
    uint32_t _eridOne = UINT32_MAX, _eridMul = UINT32_MAX;
    ZelkW5Follower<Items::ZelkTransferStone> _m;
};

}
