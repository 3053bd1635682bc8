#pragma once

#include "Engine/Ui/Text/Markup.h"
#include "Features/Travel/ZelkFindPath.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Windows.h"

namespace Zelk::Social {
class ZelkFriends;
}

namespace Zelk::UI {

class ZelkW5MapLive;
class ZelkW5MapNpcs;
class ZelkWorldMapUi;

/// The map window. It takes the picture of the legacy map, which goes on keeping all state, and has three pages: the siege's
/// powers, the region with a finder and filters beside it, and the world. It opens and closes with the legacy map.
class ZelkW5MapWin : public ZelkW5HostedWin, public Base::Subscriber {
public:
    enum Tab : int32_t { TabPower, TabRegion, TabWorld };

    // The layout. Rectangles count from the window's upper left corner.
    static constexpr float TabY = 62, Top = 112, Gap = 18, MapWell = 6;
    const bool IsPhone = ZelkW5Mobil::On();    // its window is as large as the screen, and what a finger hits is higher
    const float W = IsPhone ? 1244 : 1280, H = IsPhone ? 560 : 800, MapSize = IsPhone ? 416 : 640;
    const float WorldScale = IsPhone ? 0.86f : 1.35f, PowerScale = IsPhone ? 0.83f : 1.2f;
    const float BodyH = H - Gap - Top;
    const Engine::Rect MapArea{(W - MapSize) / 2, (BodyH - MapSize) / 2 + Top, MapSize, MapSize};
    const float ColumnW = MapArea.X - MapWell - 2 * Gap;
    const float RowH = IsPhone ? 48 : 32, KindH = IsPhone ? 46 : 36, FilterRowH = IsPhone ? 48 : 38;

    static std::unique_ptr<ZelkW5MapWin> Build(ZelkW5Windows& host);
    static std::unique_ptr<ZelkW5MapWin> Create(const Ref<Box>& parent,
                                                const Ref<ZelkWorldMapUi>& legacy);    // null without them
    ZelkW5MapWin();
    ~ZelkW5MapWin() override;

    Ref<ZelkWorldMapUi> Legacy;
    Ref<ZelkW5Window> Win;
    Ref<ZelkW5TabBar> Tabs;
    Ref<Label> Title;
    Ref<ZelkW5Tooltip> Tip;
    std::unique_ptr<ZelkW5MapLive> Live;
    std::unique_ptr<ZelkW5MapNpcs> Npcs;
    std::vector<std::string> Adopted;    // from the legacy map
    bool CloseIsTextless = false;
    Ref<Box> Rect() const;
    static Markup Tx(uint32_t textId);

    void Tick() override;
    void Dress();      // once there is a skin
    void Dispose();    // lets go of the legacy map and the modules
    Base::Event<> Closed;

    // ---- Pages

    Ref<Box> PowerPage;    // set by the siege window
    bool PowerOpen = false, WorldOpen = false;
    Base::Event<bool> PowerChanged;

    static bool OpenPower();    // the map, on that page; false when there is none
    void ShowPower(bool on);
    void ShowRegion(bool on);
    void ShowWorld(bool on);

    void ShowEnemyPos(const std::string& name, int32_t scene, int32_t x, int32_t z);
    int32_t EnemyEvents = 0;

    // ---- The finder: ZelkW5MapWin.Finder.cpp

    using FindKind = Zelk::World::ZelkFindPath::Kind;
    static constexpr std::array ListKinds{FindKind::Npc, FindKind::EventNpc, FindKind::QuestNpc, FindKind::Monster};

    Ref<Box> ListPanel, SidePanel;
    Ref<ScrollBar> ListBar;
    Ref<Label> PlaceLine, CursorLine;
    std::vector<Zelk::World::ZelkFindPath::Row> ListRows;
    std::optional<int32_t> ListScene;
    int32_t ListKind = 0, SelectedRow = -1, ListFills = 0;
    std::string LastListGo;

    void SelectListKind(int32_t k);
    void FillList();
    void SelectRow(int32_t i);
    void ClickListRow(int32_t i);    // walks there

    // Unset, or empty, for one that isn't shown.
    Ref<Box> KindRect(size_t i) const { return i < _kinds.size() ? _kinds[i].rt : nullptr; }
    Ref<Box> RowRect(size_t i) const { return i < ListRows.size() ? _rows[i].rt : nullptr; }
    std::string KindLabel(size_t i) const;
    std::string RowText(size_t i) const;
    bool RowHovered(size_t i) const;

    // ---- The world: ZelkW5MapWin.World.cpp

    static constexpr const char* WorldArt = "Zelk/W5/Dunya/";
    static constexpr float WorldPaintedH = 458;
    static constexpr uint32_t WorldLockedText = 6832;
    static constexpr std::array WorldScenes{2, 1, 4, 35, 54, 67, 69, 70};

    Ref<Box> WorldPage;
    std::vector<Ref<Button>> WorldButtons, WorldLockedButtons;
    int32_t WorldLockedClicks = 0;

    void PickWorld(int32_t scene);

private:
    struct KindTab {
        Ref<Box> rt;
        Ref<Image> bg;
        Ref<Label> label;
        Ref<Button> btn;
    };
    struct FRow {
        Ref<Box> rt;
        Ref<Image> zebra, sel, accent, hover;
        Ref<Label> text;
    };
    struct Sw {
        ZelkW5Skin::SwitchParts parts;    // once it is dressed
        Ref<Image> hover;
    };

    void OnTab(int32_t tab);
    void OnShownSceneChanged(int32_t /*scene*/) { FillList(); }
    void OnOpened();
    void ClosePages();
    void SelectTab(Tab tab) const;
    void BringForward(const Ref<Box>& page) const;
    void RefreshRegion();
    void RefreshTitle();
    void PaintKinds();

    // ZelkW5MapWin.Layout.cpp
    void BuildWindow(const Ref<Box>& parent);
    void BuildMap();
    void BuildListPanel();
    void BuildSidePanel();
    void BuildWorldPage();
    void AddKindTab();
    void EnsureRows(size_t n);
    void AdoptFilters();
    void Head(const Ref<Box>& panel, std::string_view textKey, float y);
    void DressRow(const FRow& row) const;
    void DressFinder();
    static void Sl(const Ref<Image>& image, std::string_view sprite, float alpha = 1);    // unless the skin lacks it

    Ref<Box> _mapWell, _tipRoot, _badge, _listContent;
    Ref<Engine::Ui::ScrollView> _listScroll;
    std::vector<KindTab> _kinds;
    std::vector<FRow> _rows;
    std::vector<Sw> _switches;                                // one for each filter
    std::vector<std::pair<Ref<Label>, Ref<Image>>> _heads;    // with the lines below them
    std::optional<std::string> _badgeTitle;                   // beside which the badge was placed
    ZelkW5Follower<Social::ZelkFriends> _friends;
    bool _wasOpen = false, _disposed = false;
};

}
