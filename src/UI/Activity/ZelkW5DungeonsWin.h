/*
 * Declares a window that keeps two lists side by side: Items, the dungeons of the current tab, and
 * _cards, the boxes that show them by position. Refresh brings both into line and passes the
 * selected item to the detail panel. Tab and SelectedKey are therefore best changed through
 * ShowTab and Select, which refresh afterwards; a value written directly shows only with the next
 * Refresh.
 */
#pragma once

#include "UI/Activity/ZelkW5DungeonsModel.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5ModernWin.h"
#include "UI/W5Kit/ZelkW5Refresh.h"

#include <span>

namespace Zelk::Talvor {
class ZelkTalvorEvents;
}

namespace Zelk::UI {

class ZelkW5DungeonUi;

/// The dungeons as large cards with a detail panel, while a season counts their entries. Its owner asks before an entry.
class ZelkW5DungeonsWin : public ZelkW5ModernWin {
public:
    // Five cards and their gaps take 5 * 163.8 + 4 * 12 = 867 of the 900 in GridW, so a wider card
    // or gap soon needs a wider grid. The detail panel starts at x = GridW.
    static constexpr float BodyH = 844, GridW = 900, Pad = 16, Gap = 12, CardW = 163.8f, ArtH = 208, DetW = 558, DW = DetW;
    static float CardH() { return ZelkW5Mobil::On() ? 476 : 400; }    // larger letters take more lines
    static constexpr Color Shade = ZelkW5Theme::H("#0a0705");         // over pictures
    // The values double as places in _tabViews and as the limits in ShowTab, so their order has to
    // match the keys in BuildTabs.
    enum : int32_t { TabAll, TabOpen, TabTeam };

    // A card belongs to a position in the grid and not to a dungeon: after a change of tab the
    // same card shows another item. ClickCard learns from the card's own item what was clicked.
    struct Card {
        Ref<Box> rect, lvR, chipR, lockR;
        Ref<Image> art, emblem, frame, glow, ring, chipBg, chipLine;
        Ref<Label> lv, name, stars, chip, meta, lockT;
        Ref<ZelkW5EvButton> button;
        DgItem item;
        std::string key;
    };

    // ---- The window: ZelkW5DungeonsWin.cpp
    static Ref<ZelkW5DungeonsWin> Build(const Ref<Box>& scaled, const Ref<ZelkW5DungeonUi>& owner);
    static ZelkW5DungeonsModel::Input InputNow(const Talvor::ZelkTalvorEvents* season, int32_t level, bool withTexts);
    static int32_t TotalLeftNow(const Talvor::ZelkTalvorEvents* season, int32_t level);    // -1: nothing is counted
    static bool InTeam();
    // If set, its answer replaces that of the team system in InTeam.
    static inline std::function<bool()> TeamHook;

    int32_t Tab = TabAll;
    std::vector<DgItem> Items;    // of this tab
    // The selection is a key because Refresh replaces Items, which would leave a stored pointer or
    // index wrong. For the same reason the result of Selected must not be kept across a Refresh.
    std::string SelectedKey;
    const DgItem* Selected() const;
    // Leaves out the hidden cards at the end: 15 cards made for a long tab and 4 items now give
    // the first 4.
    std::span<const Card> Cards() const { return std::span(_cards).first(std::min(_cards.size(), Items.size())); }

    void Show();
    void Refresh();
    void ShowTab(int32_t tab);
    void Select(const std::string& key);

    void BuildBody(const Ref<Box>& body) override;
    void OnCloseClicked() override;
    void Update() override;

    // ---- Cards and detail: ZelkW5DungeonsWin.Cards.cpp, ZelkW5DungeonsWin.Detail.cpp
    static Markup StarText(int32_t stars);
    static std::string Fee(int64_t copper);
    static std::string Meta(const DgItem& item, bool compact);
    static Markup DailyText(const DgItem& item);
    static Markup FeeText(const DgItem& item);
    static int32_t PlatExtra();    // entries that the season's pass adds

    Ref<ZelkW5EvButton> SoloButton, TeamButton, GuideButton;
    std::string DetSmall() const;
    std::string DetTitle() const;
    std::string DetLeft() const;
    std::vector<std::string> DetFacts() const;
    std::string DetDesc() const;
    std::vector<std::string> DetRewards() const;
    std::string DetHow() const;
    std::string PlatNote() const;

private:
    struct TabView {
        Ref<Image> Fill;
        EdgeLines Edges;
        Ref<Label> Text;
    };
    struct Pair {    // a box with two texts, or with a picture and a text
        Ref<Box> Rect;
        Ref<Label> Caption, Value;
        Ref<Image> Icon;
    };

    static std::shared_ptr<Sprite> Picture(std::string_view key);
    static void ShowArt(const Ref<Image>& image, const std::shared_ptr<Sprite>& art);
    int32_t Version() const;
    void BuildTabs(const Ref<Box>& body);
    void PaintTabs();
    void ClickCard(size_t index);
    void Enter(bool asTeam);

    Card MakeCard(size_t index);
    void FillCard(Card& card, const DgItem& item);
    bool PlaceChip(const Card& card, float& y);
    void BuildDetail(const Ref<Box>& detail);
    void BuildDetailHead();
    void ShowDetail(const DgItem* item);
    void ShowFacts(const DgItem& item);
    float ShowRewards(const DgItem& item, float y);
    float ShowHow(const DgItem& item, float y);
    void ShowButtons(const DgItem& item);

    Ref<ZelkW5DungeonUi> _owner;
    std::vector<TabView> _tabViews;
    std::vector<Card> _cards;
    Ref<Box> _grid, _detail;
    Ref<Engine::Ui::ScrollView> _scroll;
    Ref<Label> _empty, _small, _name, _lootCaption, _howCaption;
    Ref<Image> _art, _soloGlow;
    Pair _left, _desc, _plat;
    std::array<Pair, 6> _facts;
    std::array<Pair, 4> _rewards;
    std::array<Ref<Label>, 2> _how;
    ZelkW5Refresh _refresh{0.5f};
    // The Version at the last Refresh. BuildBody sets it back to -1 so that the next Update of a
    // shown window refreshes.
    int32_t _ver = -1;
};

}
