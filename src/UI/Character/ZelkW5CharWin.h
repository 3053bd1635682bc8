/*
 * Declares the character window along with the measures, attribute groups and icons it shares.
 * Build creates it, Tick drives it, and the remaining public methods are either the player's
 * actions or readings of what is shown. The private part falls into groups for the frame, the
 * model, the attributes and the titles, each with its own builders and fields. The titles flow
 * from the followed module into _tm and from there into labels and pooled cards. The static
 * overrides replace a source for the whole program and not for a single window.
 */
#pragma once

#include "Engine/Core/Math.h"
#include "UI/Character/ZelkW5TitleModel.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Pool.h"
#include "UI/W5Kit/ZelkW5Refresh.h"
#include "UI/W5Kit/ZelkW5Windows.h"

#include <array>
#include <map>
#include <string_view>
#include <vector>

namespace Zelk::Game {
class ZelkCharacterPreview;
}

namespace Zelk::UI {

class ZelkItemCell;
class ZelkW5CollectionPanel;
class ZelkW5HebiUi;
class ZelkW5NotifyDot;

/// The window of the own character: equipment and attributes, titles, the collection. It takes the legacy equipment window's cells
/// into its slots, and opens and closes with it.
class ZelkW5CharWin final : public ZelkW5HostedWin {
public:
    // ---- The layout, which the inspect window shares

    static constexpr float W = 900, H = 730, EquipW = W - 36 - 16 - 280;
    // With EquipW = 568 the model spans x from 120 to 448. The second column of slots ends at 112
    // and the third begins at 456, which leaves 8 on either side.
    static constexpr Engine::Rect ModelRect{120, 90, EquipW - 240, 420};

    /// Equipment positions from the top down; -1 - i is the place of treasure slot i.
    static inline const std::array<std::vector<int32_t>, 4> SideColumns = {
        {{10, 1, 7, 6, -1, -2, -3}, {0, 2, 5, 3}, {13, 12, 4, 11, 8}, {15, 14, 9, 16, 17, 18, 19}}};
    // The columns start at 0, 60, 456 and 516, and rows are 60 apart for slots of 52. SlotAt(2, 1)
    // is therefore {456, 156}. The column must be 0 to 3, since the lookup is not checked.
    static constexpr Engine::Vec2 SlotAt(size_t col, size_t row)
    {
        return {std::array<float, 4>{0, 60, EquipW - 112, EquipW - 52}[col], 96 + 60 * float(row)};
    }
    static std::shared_ptr<Sprite> Silhouette(int32_t position);    // of what is worn there

    // Keys are the short names by which values, icons and tips of the attributes are found, so
    // they have to be spelled alike in all the tables.
    struct AttrGroup {
        const char* Title;
        std::vector<std::string_view> Keys;
        const char* Text;    // of the title, in the player's language
    };
    // The order here is the order of the groups and of the rows within them. A key added here
    // wants an entry in AttrIcon too.
    static inline const std::vector<AttrGroup> AttrGroups = {
        {"Yaşam", {"hp", "mp"}, "W5.WIN.ATTR_GROUP_LIFE"},
        {"Saldırı", {"patk", "matk", "hit", "luck", "luckdmg"}, "W5.WIN.ATTR_GROUP_ATTACK"},
        {"Savunma", {"pdef", "mdef", "dodge", "luckdef", "luckdmgdef", "antifrz", "antipsn"}, "W5.WIN.ATTR_GROUP_DEFENCE"},
        {"Nitelik", {"str", "wis", "con", "dex"}, "W5.WIN.ATTR_GROUP_TRAITS"},
        {"Element · Hasar / Sav.", {"el0", "el1", "el2", "el3", "el4"}, "W5.WIN.ATTR_GROUP_ELEMENTS"}};
    // Has an icon for each of the 23 keys in the groups, and one for "power", which belongs to no
    // group.
    static inline const std::map<std::string_view, const char*> AttrIcon = {
        {"power", "tac"},    {"hp", "kalp"},        {"mp", "damla"},          {"patk", "kilic"},    {"matk", "simsek"},
        {"hit", "hedef"},    {"luck", "yildiz"},    {"luckdmg", "yildiz"},    {"pdef", "kalkan"},   {"mdef", "kalkan"},
        {"dodge", "ruzgar"}, {"luckdef", "kalkan"}, {"luckdmgdef", "kalkan"}, {"antifrz", "govde"}, {"antipsn", "simsek"},
        {"str", "yumruk"},   {"wis", "kitap"},      {"con", "govde"},         {"dex", "tuy"},       {"el0", "metal"},
        {"el1", "agac"},     {"el2", "su"},         {"el3", "ates"},          {"el4", "toprak"}};
    // Works out to a page of 864 by 602: 900 less 18 on both sides, and 730 less the top of 112
    // and 16 at the bottom.
    static constexpr float TabY = 62, Top = 112, Pad = 18, PageW = W - 2 * Pad, PageH = H - Top - 16;
    // The character tab fills the page exactly: 568 for the equipment, 16 for the gap and 280 for
    // the attributes make 864.
    static constexpr float AttrW = 280, ColGap = 16, Slot = 52;
    // Indices into the tab bar, which ShowTab compares with to choose the page.
    static constexpr int TabCharacter = 0, TabTitle = 1, TabCollection = 2;

    // ---- The frame and the equipment: ZelkW5CharWin.cpp, ZelkW5CharWin.Layout.cpp

    explicit ZelkW5CharWin(ZelkW5Windows& host);
    // Runs for a window in any state, even one whose building broke off, so ReturnRig has to cope
    // with nothing having been borrowed.
    ~ZelkW5CharWin() override { ReturnRig(); }
    static std::unique_ptr<ZelkW5CharWin> Build(ZelkW5Windows& host);
    static ZelkW5CharWin* Current();    // null while it is not built
    static void OpenCharacter(const Ref<ZelkBagUi>& legacy);
    // Takes the place of the running module when set. It is static and outlives a window, so
    // whoever sets it has to clear it again.
    static inline std::function<Titles::ZelkTitles*()> TitlesOverride;
    // Null while no titles module runs; callers have to test the result.
    static Titles::ZelkTitles* TitleModule();

    Ref<ZelkW5Window> Win;
    Ref<ZelkW5TabBar> Tabs;
    Ref<ZelkW5CollectionPanel> Collection;    // unset when it could not be built
    Ref<ZelkW5NotifyDot> CollectionDot;
    Ref<ZelkW5HebiUi> Hebi;
    int32_t SlotsAdopted = 0;

    void Tick() override;
    Ref<Box> HitRect() const override;
    void ShowTab(int tab);
    void ShowCollection();
    void DressLevelUp();

    bool CollectionTabShown() const;
    bool AttributesShown() const;
    // The numbers follow the order of HeaderNames. Before the header is built the labels are null,
    // and Read gives an empty text.
    std::string NameShown() const { return Read(_header[0]); }
    std::string ClassShown() const { return Read(_header[1]); }
    std::string LevelShown() const { return Read(_header[2]); }
    std::string ReputationShown() const { return Read(_header[3]); }
    std::string ExpShown() const;

    // ---- The model and the switches of its look: ZelkW5CharWin.Model.cpp

    enum : size_t { ShowDress, ShowWing, ShowPet, ShowCount };
    static constexpr const char* RotateHint = "Sürükle: döndür";
    static inline std::function<bool(size_t k)> ShowStateOverride, ShowEnabledOverride;
    static inline std::function<bool(size_t k, bool on)> ShowSendOverride;

    Ref<Engine::Ui::RawImage> Model;
    bool ModelShown() const;
    float Yaw() const { return _yaw; }    // 0 faces the player
    void TurnModel(float pointerDelta);
    static bool ShowState(size_t k);
    static bool ShowCanClick(size_t k);
    bool ShowChecked(size_t k) const;
    bool ShowEnabled(size_t k) const;
    // An index past the last switch gives an empty text instead of reading beyond the array.
    std::string ShowCaption(size_t k) const { return k < ShowCount ? Read(_show[k].cap) : ""; }
    void ClickShow(size_t k);

    // ---- The attributes: ZelkW5CharWin.Attributes.cpp

    static const std::array<std::pair<uint32_t, std::string_view>, 24> AttrRows;    // the label's text, the key
    static constexpr Color LabelCol{0.6f, 0.8f, 0.8f, 1};
    static Color BonusColor(int32_t bonus);

    Markup AttrTip(std::string_view key) const;
    // Gives the source of the markup, so colour tags are part of the returned text.
    std::string AttrTipShown(std::string_view key) const { return AttrTip(key).Source(); }
    std::optional<std::string> AttrShown(std::string_view key) const;
    std::optional<std::string> AttrRich(std::string_view key) const;
    Color AttrColor(std::string_view key) const;
    std::optional<std::string> ElemDefShown(size_t i) const;
    std::vector<std::string> AttrLabels() const;

    // ---- The titles: ZelkW5CharWin.Titles.cpp, ZelkW5CharWin.Titles.Layout.cpp

    static Color StarColor(int32_t stars);
    void SelectTitleKind(int32_t slot);
    // Selects a title for the details without putting it on; that takes ClickTitleAction.
    void PickTitle(int32_t slot, int32_t id);
    void ClickTitleAction();

    int32_t TitleKind() const { return _tSeg; }
    void ShowTitleKind(int32_t slot) { SelectTitleKind(slot); }
    // The number of cards in use for the chosen kind.
    size_t TitleCardCount() const { return _tCards.Count(); }
    // Looks among the cards made so far and throws for an index beyond them. Stay below
    // TitleCardCount, since an earlier list may have been longer.
    std::string TitleCardName(size_t i) const { return Read(_tCards.Made().at(i).name); }
    std::string TitleCardSub(size_t i) const { return Read(_tCards.Made().at(i).sub); }
    bool TitleCardWorn(size_t i) const;
    bool TitleCardSelected(size_t i) const;
    // The id is read at the click, because a reused card may have changed its title since it was
    // made.
    void ClickTitleCard(size_t i) { PickTitle(_tSeg, _tCards[i].id); }
    std::string TitleEmptyText() const;
    std::string TitleDetailNone() const;
    std::string TitleDetailName() const;
    std::string TitleDetailBody() const;
    bool TitleGoCollectionShown() const;
    bool TitleActionShown() const;
    std::string TitleActionText() const;
    void ClickTitleActionForTest() { ClickTitleAction(); }
    std::string TitleShown(size_t slot) const { return _tm.Cols.at(slot).Worn; }
    // The model's own value for no title is turned into 0, so callers need to know just one value
    // for it. The first access checks the slot.
    int32_t TitleSelectedId(size_t slot) const { return _tm.Cols.at(slot).Sel == _tm.None ? 0 : _tm.Cols[slot].Sel; }
    std::string TitleInfo(size_t slot) const { return _tm.Cols.at(slot).Attr + "\n\n" + _tm.Cols[slot].Account; }
    // One more than there are titles of this kind: 3 titles give 4 rows.
    int32_t TitleRows(int32_t slot) const { return _tm.Count(slot) + 1; }
    std::string TitleRowText(size_t slot, size_t row) const { return _tm.Cols.at(slot).Caption.at(row); }
    void SelectTitleRow(int32_t slot, int32_t row);
    int32_t TitleRedraws() const { return _tm.Redraws; }

private:
    // Ties a slot of this window to the legacy cell placed in it. The cell says which item is
    // worn, and Mirror passes that on to slot and silhouette.
    struct Adopted {
        Ref<ZelkW5Slot> slot;
        Ref<ZelkItemCell> cell;
        Ref<Image> silhouette;
    };

    // One switch for a part of the model's look; there is one for each value below ShowCount.
    struct ShowBox {
        Ref<Button> btn;
        Ref<Image> bg, mark;
        Ref<Label> cap;
        Ref<Box> knob;              // once it is dressed
        double pendingUntil = 0;    // so long it shows what was asked for
    };

    struct RigSettings {
        bool autoFromLoginUi, showOverlay;
        float spin;
    };

    // The widgets of one kind of title. The images on and accent are switched together and mark
    // the chosen kind.
    struct TSeg {
        Ref<Image> on, accent, icon;
        Ref<Label> cap, worn, count;
    };

    // A card belongs to a place in the list and not to a title. PaintCard sets id and all that
    // varies, so whatever one title changes has to be set for the next one too.
    struct TCard {
        int32_t id = 0;
        Ref<Box> r, badge;
        Ref<Image> on, strip, icon;
        Ref<Label> name, sub;
    };

    // Filled by position at the call, as in {16, color, align, true}, so the order of the fields
    // matters.
    struct TextLook {
        float size;
        Color color;
        Align align;
        bool bold = false;
    };

    // Used both for placing the cards and for the height of the scrolled content, which therefore
    // agree.
    static constexpr float TCardPitch = 70;
    // Names of controls in the legacy window, in the order in which the header getters count:
    // name, class, level, reputation.
    static constexpr std::array<const char*, 4> HeaderNames = {"text_XingMing", "text_ZhiYe", "text_DengJi", "text_shengyuzhi"};

    static std::string Read(const Ref<Label>& label);
    Ref<ZelkGameClient> Client() const;
    Ref<Label> SkinText(const Ref<Box>& box, const TextLook& look);
    Ref<Image> SkinImage(const Ref<Box>& box, std::string sprite, const Color& plain, const Color& dressed = {});

    void BuildFrame();
    void BuildHeader();
    void BuildSlots();
    void BuildTreasures();
    void BuildCollection();
    void OpenCollection();
    void SyncCollectionTab();
    void Mirror();
    std::string ExpTip() const;

    void BuildModel();
    void BuildShowBoxes();
    void TickModel(bool wanted);
    void StandInRing();
    void BorrowRig();
    void CopyLook();
    void ReturnRig();
    void TickShowBoxes();

    void BuildAttributes();
    void BuildAttrRow(std::string_view key, float y, bool even);
    void BuildElementCell(std::string_view key, float x, float y);
    void FillAttributes();
    Ref<Label> AttrValue(std::string_view key) const;

    void BuildTitleKinds();
    void BuildTitleList();
    void BuildTitleDetail();
    TCard MakeCard(size_t i);
    void ShowTitleAction(bool wearing);
    std::vector<Base::Subscription> JoinTitles(Titles::ZelkTitles& titles);
    void TakeTitles(const Titles::ZelkTitles& titles);
    void OpenTitles();
    void PaintTitles();
    void PaintKinds(bool known);
    void PaintCard(TCard& card, const ZelkW5TitleModel::Node& entry);
    void PaintDetail(const ZelkW5TitleModel::Node& entry);
    void SetTitle(int32_t slot);

    Ref<ZelkW5Windows> _host;
    // Its open state decides whether this window is open, and its controls supply the texts that
    // Mirror copies.
    Ref<ZelkBagUi> _legacy;
    Ref<Box> _charPage, _titlePage, _collPage, _attrCol, _sub;
    std::array<Ref<Label>, HeaderNames.size()> _header;
    Ref<ZelkW5Bar> _exp;
    std::vector<Adopted> _slots;
    Base::Subscription _tabChange;
    // _wasOpen holds the open state of the last Tick, so that opening is noticed once; _lvDressed
    // ends the search for the level button.
    bool _wasOpen = false, _lvDressed = false;

    Ref<Game::ZelkCharacterPreview> _pv;
    RigSettings _pvBefore{};
    double _retryAt = 0;
    float _yaw = 0;
    ZelkW5Refresh _look{0.5f};
    std::array<ShowBox, ShowCount> _show;

    std::map<std::string_view, Ref<Label>> _attr;
    std::vector<Ref<Label>> _elemDef;
    ZelkW5Refresh _power{0.5f};

    // The page is painted from this copy and not from the module, so a change shows after
    // TakeTitles has run.
    ZelkW5TitleModel _tm;
    // Declared after _tm and so destroyed before it; the handlers it gets from JoinTitles write to
    // the model.
    ZelkW5Follower<Titles::ZelkTitles> _titles;
    std::array<TSeg, 2> _tSegs;
    ZelkW5Pool<TCard> _tCards;
    // The picked title of each kind, 0 for none. Both are kept, so going to the other kind and
    // back finds the earlier pick.
    std::array<int32_t, 2> _tPick{};
    // The chosen kind, 0 or 1. It indexes the arrays directly, and SelectTitleKind lets no other
    // value in.
    int32_t _tSeg = 0;
    Ref<Box> _tListContent, _tDBodyContent, _tDet;
    Ref<Engine::Ui::ScrollView> _tListScroll, _tDetScroll;
    Ref<Label> _tListHead, _tEmpty, _tDName, _tDKind, _tDBody, _tDNone;
    Ref<Image> _tDIcon;
    Ref<ZelkW5Button> _tAct, _tGoColl;
    // What the action button says now. Empty means that it has to be written and dressed again,
    // whatever the state.
    std::optional<bool> _tActWearing;
    // Paces the copying from the legacy window; opening the window marks it so that the values
    // appear without delay.
    ZelkW5Refresh _values{0.2f};
    ZelkW5Refresh _tRefresh{30};    // times left run down
    // _tmChanged waits for the module's Changed, _tmListWas is the ListKnown last taken over, and
    // _asked tells that a request has been noted as sent.
    bool _tmChanged = false, _tmListWas = false, _asked = false;
};

}
