/*
 * Declares the component that shows the collection as three tabs, with a list or grid to choose
 * from and a preview beside it. The open tab, the category and one chosen id for each tab are the
 * state that its drawing and preview methods share. The collection, the titles, the portrait and
 * the player's name reach it through functions handed to Build. The public text getters go through
 * the labels, so they give what the page displays rather than what the collection holds.
 */
#pragma once

#include "Base/Event.h"
#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"
#include "UI/W5Kit/ZelkW5Pool.h"
#include "UI/W5Kit/ZelkW5Signature.h"

#include <array>
#include <span>

namespace Zelk::Protocol::Game {
struct TalvorCatalogItem;
struct TalvorCatalogTitle;
}

namespace Zelk::Talvor {
class ZelkTalvorCollection;
}

namespace Zelk::Titles {
class ZelkTitles;
}

namespace Zelk::UI {

class ZelkW5ProfileFrame;

/// The character window's page of the collection: titles by category, frames and badges, and how the chosen one looks on the player.
/// It redraws itself when something that it shows has changed.
class ZelkW5CollectionPanel : public Engine::Component {
public:
    // These numbers index _selected, which has three places, so another tab needs a larger array.
    // Grid would need a case for it as well.
    static constexpr int TabTitles = 0, TabFrames = 1, TabBadges = 2;    // the last two are also the kinds of their things
    // PvX is where the first two columns and their gaps end: 200 + 16 + 320 + 16 = 552. A change
    // to CatW, ListW or Gap moves the preview with it.
    static constexpr float CatW = 200, ListW = 320, Gap = 16, PvX = CatW + Gap + ListW + Gap, ActH = 36, RibbonY = 120;

    // The widgets of one list row together with the title they show. Rows come from a pool, so a
    // row belongs to a title only through Id and not through its place.
    struct TitleRowView {
        uint16_t Id = 0;
        bool Owned = false;
        Ref<Box> Rect;
        Ref<Image> Icon, Lock, Selection;
        Ref<Label> Name, Cond, State, Slot;
        Ref<ZelkW5Bar> Bar;

        std::string NameText() const { return Read(Name); }
        std::string CondText() const { return Read(Cond); }
        std::string StateText() const { return Read(State); }
    };
    struct Cell {
        uint8_t Kind = 0;
        uint16_t Id = 0;
        bool Owned = false;
        Ref<Box> Rect;
        Ref<Image> Selection, Lock, Badge;
        Ref<ZelkW5ProfileFrame> Frame;
        Ref<Label> Name, State;

        std::string NameText() const { return Read(Name); }
        std::string StateText() const { return Read(State); }
    };

    // ---- ZelkW5CollectionPanel.Layout.cpp

    static Ref<ZelkW5CollectionPanel> Build(const Ref<Box>& page, std::function<Talvor::ZelkTalvorCollection*()> module,
                                            std::function<Titles::ZelkTitles*()> titles,
                                            std::function<std::shared_ptr<Sprite>()> portrait,
                                            std::function<std::string()> selfName);
    ZelkW5CollectionPanel();
    void Dress();
    bool Dressed = false;

    // ---- The lists: ZelkW5CollectionPanel.cpp

    void Redraw();
    void ShowSub(int k);
    void SelectCategory(std::string_view key);
    void SelectTitle(uint16_t id);
    // Frames and badges share one private Select and differ only in the tab passed to it.
    void SelectFrame(uint16_t id) { Select(TabFrames, id); }
    void SelectBadge(uint16_t id) { Select(TabBadges, id); }
    void ScrollGrid(float v);
    void ClickRetry();

    // Forgetting the last signature makes the page count as changed, so it is drawn afresh after
    // being enabled even if its data stayed the same.
    void Enable() override { _drawn.Clear(); }
    void Update() override;

    int Sub() const { return _tab; }
    const std::string& Category() const { return _cat; }
    std::string CountText() const { return Read(_count); }
    std::string CountTip() const;
    std::string CountTipText() const { return CountTip(); }
    std::string StateText() const { return ReadIfOn(_status); }
    std::string EmptyText() const { return ReadIfOn(_empty); }
    bool RetryShown() const;
    std::string CategoryCount(std::string_view key) const;
    // The pool can hold more rows than are in use, so the span stops at Count: with 30 made and 12
    // in use it covers 12. It only points into the pool, so don't keep it across a redraw.
    std::span<const TitleRowView> Rows() const { return std::span(_rows.Made()).first(_rows.Count()); }
    std::span<const Cell> Cells() const;
    const TitleRowView* Row(uint16_t id) const;
    const Cell* CellOf(uint16_t id) const;
    std::vector<std::string> Truncated() const;    // the texts that don't fit

    // ---- The preview: ZelkW5CollectionPanel.Preview.cpp

    static std::string TimeLeft(const Titles::ZelkTitles* titles, int32_t id);    // empty unless the title runs out
    static std::string TitleBonus(int32_t id);
    void ClickEquip();
    void ClickUnequip();
    void ClickEquipForTest();
    void ClickUnequipForTest();

    Ref<ZelkW5ProfileFrame> PreviewFrame;
    std::string PreviewName() const { return Read(_pvName); }
    std::string PreviewKind() const { return Read(_pvKind); }
    std::string PreviewCond() const { return Read(_pvCond); }
    std::string PreviewBonus() const { return ReadIfOn(_pvBonus); }
    std::string PreviewBarText() const { return Read(_pvBarText); }
    std::string ResultText() const { return Read(_result); }
    std::string PoliticShown() const { return Read(_politic); }
    std::string EquipText() const;
    bool EquipShown() const;
    bool EquipOn() const;
    bool UnequipShown() const;
    bool UnequipOn() const;
    bool RibbonShown() const;
    bool PlateRingShown() const;
    bool PreviewBarShown() const;

private:
    using Collection = Talvor::ZelkTalvorCollection;
    using TitleModule = Titles::ZelkTitles;
    // Key is a view and owns no text, so whatever it points to must outlive the row.
    struct CatRow {
        std::string_view Key;
        Ref<Image> Ground, Icon;
        Ref<Label> Name, Count;
    };
    // Declared only, which is enough for the signatures below. The full definition must come
    // before the code that returns or reads a Preview.
    struct Preview;
    // _titleTimedOut is kept outside this struct, so putting a fresh TitleWait into _wait does not
    // clear it.
    struct TitleWait {    // a change that was asked for
        uint16_t Id = 0;
        bool Wear = false;
        double Until = 0;
    };
    static float RowPitch();
    static float CellHeight(int kind);
    // Names of frames sit 30 lower than those of badges, 104 against 74. Whatever is not TabFrames
    // gets the badge value, and CellHeight has to leave room for the name at either place.
    static constexpr float CellNameY(int kind) { return kind == TabFrames ? 104 : 74; }

    static std::string Read(const Ref<Label>& label);
    static std::string ReadIfOn(const Ref<Label>& label);

    void BuildTitles(float height);
    void BuildLook();
    void BuildDetails();
    TitleRowView MakeRow(size_t i);
    Cell MakeCell(uint8_t kind, size_t i);
    Ref<Image> MakeSelectable(const Ref<Box>& box, std::function<void()> pressed);    // returns what marks it as selected
    void DressItem(const Ref<Box>& box, const Ref<Image>& selection) const;

    // Meant for TabFrames and TabBadges only: TabTitles would quietly give the badges.
    ZelkW5Pool<Cell>& Grid(int tab) { return tab == TabFrames ? _frames : _badges; }
    void Select(int tab, uint16_t id);
    void DrawCategories(const Collection& m);
    void DrawTitles(const Collection& m);
    void DrawRow(TitleRowView& row, const Protocol::Game::TalvorCatalogTitle& title) const;
    void DrawGrid(const Collection& m);
    void DrawCell(Cell& cell, const Protocol::Game::TalvorCatalogItem& item, bool worn) const;

    // Both only gather what is to be shown and, being const, leave the panel as it is. DrawLook
    // takes the gathered result.
    Preview PreviewOfLook(const Collection& m) const;
    Preview PreviewOfTitle(const Collection& m) const;
    void DrawPreview(const Collection& m);
    void DrawLook(const Preview& shown);
    void ChangeTitle(bool wear);
    void SettleTitle();

    // Functions are kept instead of the modules themselves. They hand out plain pointers that the
    // panel does not own, so ask again at each use rather than storing the result.
    std::function<Collection*()> _module;
    std::function<TitleModule*()> _titles;
    std::function<std::shared_ptr<Sprite>()> _portraitOf;
    std::function<std::string()> _selfName;

    int _tab = TabTitles;
    // An owned copy, because SelectCategory is given only a view of the key.
    std::string _cat = "bg";
    // One place for each tab, so a choice in one tab does not overwrite that of another.
    std::array<uint16_t, 3> _selected{};    // by tab; 0: none
    TitleWait _wait;
    bool _titleTimedOut = false;
    // What the page looked like when last drawn, as twelve numbers. Something newly shown on the
    // page has to go into them too, or its change alone will not cause a redraw.
    ZelkW5Signature<std::array<int32_t, 12>> _drawn;

    Ref<ZelkW5TabBar> _tabs;
    Base::Subscription _tabChanged;
    Ref<Box> _titlesView, _categories, _list, _listContent, _grid, _gridContent, _preview, _silhouette;
    Ref<Engine::Ui::ScrollView> _listScroll, _gridScroll;
    Ref<Label> _count, _status, _empty;
    Ref<ZelkW5Button> _retry, _equip, _unequip;
    std::vector<CatRow> _cats;
    ZelkW5Pool<TitleRowView> _rows;
    ZelkW5Pool<Cell> _frames, _badges;

    Ref<Image> _portrait, _ribbon, _plateRing;
    Ref<Label> _politic, _plateName, _pvName, _pvKind, _pvCond, _pvBarText, _pvBonus, _result;
    Ref<ZelkW5Bar> _pvBar;
};

}
