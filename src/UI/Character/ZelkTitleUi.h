#pragma once

#include "Features/Character/ZelkTitles.h"
#include "UI/Kit/ZelkLegacyWindow.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Pool.h"

namespace Zelk::UI {

/// The legacy window of titles: the two that are worn, and all that can be.
class ZelkTitleUi : public ZelkLegacyWindow {
public:
    ZelkTitleUi();
    static Ref<ZelkTitleUi> Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client, const Ref<ZelkBagUi>& bag);

    static std::string Kind(const Titles::TitleEntry& entry);
    static std::string Left(const Titles::TitleEntry& entry)
    {
        return Titles::ZelkTitles::RemainingText(&entry, Systems::ZelkLink::Now());
    }
    static std::string RawName(int32_t nameId) { return Titles::ZelkTitles::RawNameOf(nameId); }
    static std::string BallText(uint32_t id, std::string_view name) { return Titles::ZelkTitles::NoticeText(id, name); }

    Ref<Button> TabButton;    // on the equipment window
    int32_t Rows = 0;

    void Toggle() override;
    void Redraw();
    void ClickRow(size_t i);
    std::string SlotText(size_t slot) const;
    void Update() override;

protected:
    void Refresh() override { Redraw(); }

private:
    void BuildSlot(int32_t slot);
    void BuildList();
    void BuildTabButton(const Ref<Box>& equip);
    Ref<Label> MakeRow(size_t i);
    void ClickHide(int32_t slot);

    ZelkW5Follower<Titles::ZelkTitles> _titles;
    ZelkW5Pool<Ref<Label>> _rows;
    std::array<Ref<Label>, Titles::ZelkTitles::Slots> _slots;
    Ref<Box> _content;
    bool _asked = false;
};

}
