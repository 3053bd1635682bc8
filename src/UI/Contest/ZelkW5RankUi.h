/*
 * Declares the rank window as one class with its state, and the tables that tie pages, views,
 * boards and art together by index. A page with its tree selection gives a View, the view gives a
 * Lay, and the lay picks the board in _lists. Build makes everything once; afterwards Update and
 * the click handlers change the selection and show or hide what exists. Data comes from the rank
 * and renown modules, which are looked up at each use because they come and go with the
 * connection. Much of the public part only reads this state back as text.
 */
#pragma once

#include "Features/Contest/ZelkRank.h"
#include "Features/Contest/ZelkRepute.h"
#include "UI/W5Kit/ZelkW5Columns.h"
#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5Pieces.h"

namespace Zelk::UI {

class ZelkRankUi;
class ZelkW5LongList;
class ZelkW5SeasonRankPanel;

/// The rank lists on four pages: all players, by class, guilds, renown. It wears the legacy window, which goes on being the one
/// that is asked to open.
class ZelkW5RankUi : public ZelkW5Feature<ZelkW5RankUi> {
public:
    // The values index _tabs, _pages and _myPage. _trees has three elements, so Pvp, the page
    // without a tree, must stay last.
    enum class Page : int32_t { Sira, Sinif, Veldran, Pvp };
    // The order counts: ClickPrize and LayOf use the value as an index into their tables.
    enum class View : int32_t { None, Level, DragonTiger, ProfLevel, ProfMoney, CorpsActivity, CorpsPower, Reputation };
    // Indexes _lists, so a new board needs a new element there too.
    enum class Lay : int32_t { Level, Prof, Money, Corps, Rep };    // the boards; two views may share one

    // Sizes and places of the window's parts, used by the builders and by ShowPage and LayoutTree.
    struct M {
        static constexpr Vec2 Win{711, 534}, Rule{266, 256}, PvpRule{308, 214}, Camp{232, 132};
        static constexpr float TabX = 25, TabStep = 112, TabW = 96, TabY = 47, TabH = 28;
        static constexpr float TreeX = 16, TreeY = 87, TreeW = 128, TreeH = 393, RootH = 34, LeafH = 19;
        static constexpr float SubX = 169, ClassSubX = 167, SubY = 87, PvpSubX = 21, PvpSubY = 92, RowH2 = 34, RowH = 20;
        // Neighbouring buttons keep a gap of 16: 193 + 96 + 16 = 305 in the common row and 49 + 96
        // + 16 = 161 in the renown row.
        static constexpr float BtnY = 492, BtnW = 96, BtnH = 28, RuleX = 193, PrizeX = 305, PvpBtnY = 496, PvpRuleX = 49,
                               PvpEnterX = 161;
        static constexpr float TipX = 539, TipY = 503, PvpTipX = 538, PvpTipY = 507, MyX = 619, MyY = 499, PvpMyY = 503, MyW = 53,
                               MyH = 17;
        static constexpr float PanelOpaque = 0.95f, PlateAlpha = 0.45f, CellSize = 12, LabelSize = 12, MinText = 8,
                               HonorMin = 8.5f;
    };

    /// On a label: the piece of art whose words it shows.
    struct CapId : Engine::Component {
        std::string pe;
    };
    // One clickable line of a tree. On a leaf the glow marks the chosen one.
    struct Leaf {
        Ref<UI::Box> rect;
        Ref<UI::Label> cap;
        Ref<Image> glow;
    };
    // A root is itself such a line, with further lines beneath it. Its glow marks the branch that
    // is lit, and leaves is empty outside the class page.
    struct Branch : Leaf {
        std::vector<Leaf> leaves = {};
    };
    struct Tree {
        Ref<UI::Box> rect;
        std::vector<Branch> roots;
    };

    // In the order of Page.
    static constexpr std::array<const char*, 4> TabPic = {"SR_PIC_TITLE_CELEBRITY", "SR_PIC_TITLE_PERSON", "SR_PIC_TITLE_CORPS",
                                                          "SR_REPUTATION_SHENGYUPAIHANG"};
    static constexpr std::array<const char*, 5> LeafPic = {"SR_Leaf_ZhanShi", "SR_Leaf_FaShi", "SR_Leaf_YiSheng", "SR_Leaf_HuoYu",
                                                           "SR_Leaf_Vizid"};
    // Parallel to LeafPic: the profession behind each leaf as seen from the top. The third leaf,
    // index 2, stands for 3 and the last one for 2, so a leaf's index must not be sent as a
    // profession.
    static constexpr std::array<int32_t, 5> LeafProf = {0, 1, 3, 4, 2};
    static constexpr std::array<uint32_t, 5> ClassId = {7843, 7845, 25506, 7846, 2305};    // the names, by profession list

    static bool Ready(const ZelkGameUi& ui);
    static Zelk::Rank::ZelkRank* Rank();    // these three are null without a connection
    static Zelk::Repute::ZelkRepute* Repute();
    // Points into the rank module, so it is good only as long as that module lives.
    static Systems::ZelkLink* Link() { return Rank() ? &Rank()->Link : nullptr; }
    ZelkW5RankUi();

    void Build() override;
    void Update() override;
    void Destroyed() override;

    // ---- The window and its pages
    Page CurrentPage = Page::Sira;
    // Unscaled time of the latest opening; -1 until the window has been shown once.
    double OpenedAt = -1;
    std::deque<std::string> Calls;    // the last requests to the modules
    int32_t ModuleCalls = 0;

    void Show(bool on);
    void Close() { Show(false); }
    bool PressEsc();
    void ShowPage(Page p, bool request);
    void ClickTab(Page p);
    void ClickRoot(Page p, int32_t r);
    void ClickLeaf(int32_t r, int32_t i);

    bool Open() const;
    std::vector<Ref<UI::Box>> HitPanels() const;
    View ViewOf(Page p) const;
    // Worked out afresh from page and selection, so there is no second copy to keep in step.
    View CurrentView() const { return ViewOf(CurrentPage); }
    static Lay LayOf(View v);
    // Gives -1 on the other pages, and on the class page until a leaf is chosen.
    int32_t ProfIndex() const { return CurrentPage == Page::Sinif && _sinifSelLeaf >= 0 ? LeafProf[size_t(_sinifSelLeaf)] : -1; }
    Ref<UI::Box> WindowRect() const;
    Ref<UI::Box> PageRect(Page p) const { return _pages.at(size_t(p)); }
    // Null for the renown page, so callers have to check before they read the roots.
    const Tree* TreeOf(Page p) const { return p == Page::Pvp ? nullptr : &_trees.at(size_t(p)); }
    Ref<Button> ButtonNamed(std::string_view n) const;
    std::string TitleText() const;
    std::string TabState() const;
    std::string TabCaptions() const;
    std::string CaptionWords() const;
    std::string TreeView() const;
    std::string TipShown() const;

    // ---- The boards: ZelkW5RankUi.Boards.cpp
    void ShowList(bool request);
    void RequestView(View v);
    void Redraw();

    std::span<const Zelk::Rank::ZelkRankEntry> Rows(View v) const;
    static std::vector<Zelk::Repute::ReputationRankRow> RepRows();    // the first twenty
    int32_t RowTotal(View v) const;
    std::vector<std::string> RowCells(int32_t index);
    Markup MyRank(View v) const;
    static std::string ClassText(int32_t profession);
    static std::string Date(int64_t unixSeconds);
    static Markup Num(uint32_t id, int64_t value);
    static std::string League(int32_t league);
    static std::string PvpTitle(int32_t place);

    int32_t RowCount() const;
    std::string RowView(int32_t i);
    Ref<UI::Box> RowRect(int32_t i) const;    // unset while it is scrolled out of sight
    Ref<UI::Box> ListRect() const;
    Ref<Engine::Ui::ScrollView> ListScroll() const;
    std::string HeadView() const;
    std::string MyText() const { return ZelkW5Pieces::TextOf(_my); }
    std::string MyTextOf(Page p) const { return _myPage.at(size_t(p)).Shown(); }
    std::string ReputationText() const { return ZelkW5Pieces::TextOf(_repNum); }

    // ---- The boxes, the questions and the season's tab: ZelkW5RankUi.Boxes.cpp
    static constexpr int32_t PvpScene = 147;
    // When set, it stands in for the link's scene number, and ClickEnter then skips the module's
    // own check. It is shared by every instance.
    static inline std::function<int32_t()> SceneOverride;
    Ref<UI::Box> RuleRect, PvpRuleRect, CampRect;
    // CampChoice is -1 before any choice, then 0 for blue and 1 for red. BuyBoxes counts the
    // purchase questions shown, whatever the answer was.
    int32_t CampType = 1, CampChoice = -1, BuyBoxes = 0;
    // Handed to the Esc order along with BoxShown. Hiding a box does not reset it, so it means
    // something only while a box is up.
    double BoxOpenedAt = -1;
    Ref<ZelkW5SeasonRankPanel> SeasonPanel;

    void ClickRules();
    void ClickPvpRules();
    void ClickPrize();
    void ClickEnter();
    void OpenCampBox(int32_t type);
    void ClickCamp(bool blue);
    void HideBoxes();
    bool PressEscBox();
    void OnBuyAsk();
    void OnIntoAsk(const std::shared_ptr<Zelk::Repute::ZelkRepute::IntoAsk>& ask);
    void ClickSeasonTab();

    static bool InPvpScene();
    static bool SeasonOn();
    bool RuleShown() const { return ZelkW5Pieces::IsShown(RuleRect); }
    bool PvpRuleShown() const { return ZelkW5Pieces::IsShown(PvpRuleRect); }
    bool CampShown() const { return ZelkW5Pieces::IsShown(CampRect); }
    // Looks at the three boxes themselves; the catcher alone does not count.
    bool BoxShown() const { return RuleShown() || PvpRuleShown() || CampShown(); }
    std::string RuleText() const;
    std::string PvpRuleText() const { return PvpRuleShown() ? ZelkW5Pieces::TextOf(_pvpRuleText) : ""; }
    std::string CampText() const { return CampShown() ? ZelkW5Pieces::TextOf(_campAsk) : ""; }
    std::string EnterCaption() const { return IdOf(_enterCap); }
    // _ask stays set after an answer, so use this and not the field to learn whether one is still
    // due.
    std::shared_ptr<Zelk::Repute::ZelkRepute::IntoAsk> PendingAsk() const { return _ask && !_ask->Answered ? _ask : nullptr; }
    bool AskModalShown() const;
    // The question is unanswered but its ticket is no longer open. ArenaTick lets such a question
    // lapse without sending an answer.
    bool AskHiddenByEsc() const { return PendingAsk() && !_askTicket.Open(); }
    float AskSecondsLeft() const;
    bool SeasonTabShown() const { return ZelkW5Pieces::IsShown(_seasonTab.Rect); }
    // The flag alone is not enough, since it stays set while the window is closed.
    bool SeasonShown() const { return _seasonOn && ZelkW5Pieces::IsShown(_seasonPage); }

    // ---- Art and captions: ZelkW5RankUi.Art.cpp
    static inline float TextStretch = 0;    // lengthens the game's texts by this share, to see where they overflow
    static Markup Tx(uint32_t id);
    static std::shared_ptr<Sprite> PeSprite(std::string_view art);    // null when there is none
    static float ArtWidth(std::string_view art);
    static std::string Word(std::string_view art);
    static std::string IdOf(const Ref<UI::Label>& label);
    static void SetId(const Ref<UI::Label>& label, std::string_view art);
    static void SetCaption(const Ref<UI::Label>& label, std::string_view art);
    static void FitLine(const Ref<UI::Label>& label, float size, float min);
    static void FitBlock(const Ref<UI::Label>& label, float size, float min);
    static Ref<UI::Label> CapText(const Ref<UI::Box>& parent, std::string_view name, const Engine::Rect& at, std::string_view art,
                                  ZelkW5Pieces::TextLook look);
    static Ref<ZelkW5Button> CapButton(const Ref<UI::Box>& parent, std::string_view name, Vec2 at, std::string_view art,
                                       std::function<void()> click, bool primary = false);
    static Ref<ZelkW5Button> LogoButton(const Ref<UI::Box>& parent, std::string_view name, const Engine::Rect& at,
                                        std::string_view art, std::function<void()> click);
    static Ref<Image> Pic(const Ref<UI::Box>& parent, std::string_view name, std::string_view art, const Engine::Rect& at);
    static Ref<Image> Plate(const Ref<UI::Box>& parent, std::string_view name, const Engine::Rect& at);
    static void Frame(const Ref<UI::Box>& rect);

private:
    struct Tab {
        Ref<UI::Box> Rect;
        Ref<UI::Label> Caption;
        void Light(bool on) const;
    };
    // One board: its headings and its list under a holder that is shown or hidden as a whole.
    struct ListLay {
        Ref<UI::Box> holder;
        Ref<ZelkW5LongList> list;
        std::vector<Ref<UI::Label>> heads;
        std::vector<ZelkW5Cells> rows;    // by the list's slots
    };
    // Defined beside the builders that use it; here it can only be passed by reference.
    struct BoardPlan;

    // ZelkW5RankUi.Layout.cpp
    void BuildWindow();
    Tab MakeTab(int32_t k, std::function<void()> click);
    void BuildTree(Page p, std::array<const char*, 2> roots);
    void BuildLists();
    void MakeList(Lay lay, const BoardPlan& plan);
    void MakeRow(Lay lay, const Ref<UI::Box>& row, std::span<const ZelkW5Column> columns);
    void BuildBottom();
    Ref<UI::Box> MakeBox(std::string_view name, Vec2 size);
    void BuildRule();
    void BuildPvpRule();
    void BuildCamp();
    void BuildSeasonTab();

    void Skin();
    void DressKit();
    void LayoutTree(Page p);
    void Call(std::string what);

    // None has to be sorted out first, because LayOf would give the renown board for it.
    const ListLay* ShownBoard() const { return CurrentView() == View::None ? nullptr : &_lists[size_t(LayOf(CurrentView()))]; }
    std::optional<Zelk::Rank::RankList> ListOf(View v) const;
    void BindRow(const ZelkW5Cells& row, int32_t index);
    size_t WriteCells(int32_t index);    // into _cells; returns how many
    const std::string& Words(uint32_t id);
    Markup MyLabel(View v);

    void ShowBox(const Ref<UI::Box>& box);
    void Answer(const std::shared_ptr<Zelk::Repute::ZelkRepute::IntoAsk>& ask, bool yes, std::string_view word);
    void ArenaTick();
    void SeasonTick();
    void ShowSeason();
    void HideSeason();

    // The window whose hooks Skin fills. Unset until Skin has found it.
    Ref<ZelkRankUi> _legacy;
    ZelkW5Follower<Zelk::Rank::ZelkRank> _rank;
    ZelkW5Follower<Zelk::Repute::ZelkRepute> _repute;
    Ref<ZelkW5Window> _win;
    Ref<UI::Box> _content, _bottom, _pvpBottom;
    std::array<Tab, 4> _tabs;
    std::array<Ref<UI::Box>, 4> _pages;
    // For the first three pages; read it through TreeOf, which covers the fourth.
    std::array<Tree, 3> _trees;
    std::array<ListLay, 5> _lists;
    Ref<UI::Label> _enterCap, _repNum, _sortTip, _my;
    // _dirty starts true, so the first pass with the window open draws without waiting for news.
    bool _dirty = true, _replied = false;
    double _nextDraw = 0;
    // The root's size at the last pass; Update closes the window when it changes.
    Vec2 _lastSize;

    View _siraView = View::Level, _veldranView = View::CorpsActivity;
    // -1 stands for none. _sinifOpen is the unfolded branch and the next two are the chosen leaf;
    // they are apart so that folding a branch keeps the choice. _veldranOpen lights a root only
    // after a click, though _veldranView already has a value.
    int32_t _sinifOpen = -1, _sinifSelRoot = -1, _sinifSelLeaf = -1, _veldranOpen = -1;

    // Scrolling writes rows from these, and so asks for no memory.
    std::array<std::string, 6> _cells;
    std::unordered_map<uint32_t, std::string> _words;
    std::vector<Zelk::Repute::ReputationRankRow> _repRows;

    // The own place by page; emptied when another character comes in.
    std::array<Markup, 4> _myPage;
    std::optional<std::pair<View, Page>> _shown;    // for which the own place was last looked up

    Ref<UI::Box> _catcher, _seasonPage;
    Ref<UI::Label> _ruleHead, _ruleBody, _rulePrize, _pvpRuleText, _campAsk;
    Ref<Engine::Ui::ScrollView> _pvpScroll;
    std::shared_ptr<Zelk::Repute::ZelkRepute::IntoAsk> _ask;
    ZelkW5Ticket _askTicket;
    // On the Real clock, the same one that ArenaTick and AskSecondsLeft read.
    double _askUntil = 0;
    Tab _seasonTab;
    // Set by ShowSeason and cleared by HideSeason, not by closing, so that Show can return to the
    // season page.
    bool _seasonOn = false;
};

}
