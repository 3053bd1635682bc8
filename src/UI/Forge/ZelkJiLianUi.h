/*
 * Declares a window that keeps only the selection and a few texts, while the vessels themselves
 * stay with the module. Items and clicks come in through the public methods, and Refresh draws the
 * rows from the module's slots.
 */
#pragma once

#include "Base/Refusal.h"
#include "UI/Kit/ZelkLegacyWindow.h"
#include "UI/W5Kit/ZelkW5Follower.h"

namespace Zelk::Items {
class ZelkItem;
}

namespace Zelk::JiLian {
class ZelkJiLian;
}

namespace Zelk::UI {

class ZelkItemCell;

/// The legacy furnace, in which soul vessels wake. It steps aside whenever ZelkW5CimeliaUi exists.
class ZelkJiLianUi : public ZelkLegacyWindow {
public:
    using ItemPtr = std::shared_ptr<Items::ZelkItem>;
    using Module = Zelk::JiLian::ZelkJiLian;
    // Fixes how many rows are built and is also passed to the module when a vessel is placed; Draw
    // may show fewer.
    static constexpr int32_t RowCount = 4;

    static inline Ref<ZelkJiLianUi> Instance;
    static Ref<ZelkJiLianUi> Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client, const Ref<ZelkBagUi>& bag);
    static Module* JiLian();    // null while there is none
    // Negative seconds give an empty text.
    static std::string TimeText(float seconds);

    ZelkJiLianUi();

    int32_t Selected = 0;
    std::string LastResult, LastReason;    // only the first is shown
    std::string SlotsText;                 // the state of each row, for tests

    bool Open() const override;
    void Toggle() override;
    std::vector<Ref<Box>> HitPanels() const override;
    bool Takes(const ZelkItemCell& cell) const;
    bool HandleUse(const ZelkItemCell& cell);
    void Select(int32_t row);
    void Put(const ItemPtr& item);
    void TakeOut(int32_t row);
    void RollSelected();
    void Update() override;

protected:
    void Refresh() override;

private:
    // The parts of one row that Draw changes; the rest is built once and left alone.
    struct Row {
        Ref<Image> Ground, Icon;
        Ref<Box> Fill;
        Ref<Label> Text;
    };

    Row BuildRow(int32_t k);
    void Draw(const Module& module);
    void OnAwakened(const ItemPtr& item);
    // True means refused.
    bool Tell(const Base::Refusal& refusal);

    Ref<ZelkBagUi> _bag;
    ZelkW5Follower<Module> _module;
    std::vector<Row> _rows;
    Ref<Label> _info;
};

}
