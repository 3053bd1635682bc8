/*
 * Builds the window's tabs, pages, trees, boards, bottom rows and boxes once, at fixed places
 * taken from M. BuildWindow makes the pages first, since trees and boards hang on them, and leaves
 * the boxes to their own builders, which put them beside the window under Scaled. Each board is
 * described by a BoardPlan, from which MakeList makes headings and a long list; the list then
 * calls MakeRow for a new row and BindRow to fill it. Clicks are wired here but handled by the
 * Click methods elsewhere in the class. Phones get larger touch areas and wider text boxes.
 */
#include "UI/Contest/ZelkW5RankUi.h"
#include "Base/Guard.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/ScrollView.h"
#include "Features/Season/ZelkTalvorSeason.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Kit/ZelkPanelWindowKit.h"
#include "UI/Season/ZelkW5SeasonRankPanel.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5LongList.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Tooltip.h"
#include "UI/W5Kit/ZelkW5Window.h"

namespace Zelk::UI {

using namespace ZelkW5Pieces;
using ZelkW5Ui::Th;
using M = ZelkW5RankUi::M;

// What MakeList needs for one board. At is the board's place on its page; the headings' x counts
// from the board's holder, the cells' x from the row.
struct ZelkW5RankUi::BoardPlan {
    const char* Name;
    Page On;
    Vec2 At;
    float ListX, ListW, RowH;
    std::vector<std::pair<const char*, float>> Heads;    // art and x
    std::vector<ZelkW5Column> Cells;
};

namespace {

constexpr Color Faint{1, 1, 1, 0.5f};
constexpr TextLook Small{.size = M::LabelSize, .minSize = M::MinText};

constexpr ZelkW5Column Cell(const char* name, float x, float width, float minSize = M::MinText)
{
    return {name, x, width, M::CellSize, minSize, Align::Center};
}

Ref<Label> Paragraph(const Ref<Box>& box, std::string_view name, const Engine::Rect& at)
{
    return Caption(box, name, at, "", {.size = M::LabelSize, .align = Align::TopLeft, .cut = true, .wraps = true});
}

/// The caption of a root sinks a little while it is pressed.
void DipWhenPressed(const Ref<Box>& root, const Ref<Box>& caption)
{
    // Both handlers keep the caption's place as it is now, so it must be laid out before this
    // call. Going back to that fixed place, and not by an offset, keeps repeated presses from
    // adding up. A tree that moves its roots does no harm, since the caption moves along with its
    // root.
    const Ref<ZelkW5HoldRelay> hold = root->Add<ZelkW5HoldRelay>();
    hold->Down = [caption, at = caption->Position()] { caption->SetPosition(at - Vec2{0, 1}); };
    hold->Up = [caption, at = caption->Position()] { caption->SetPosition(at); };
}

// Gives the button's upper left corner, leaving 10 free to the right and below. For M::Rule, 266
// by 256, that is 266 - 106 = 160 and 256 - 38 = 218.
Vec2 LowerRightButton(Vec2 box) { return box - Vec2{M::BtnW + 10, M::BtnH + 10}; }

}

void ZelkW5RankUi::BuildWindow()
{
    _win = ZelkW5Window::Create(Scaled, "W5Siralama_Pencere", "W5.WIN.SIRALAMA", M::Win);
    // The window's own close request goes through Close, so that an open box is hidden with it.
    _win->CloseRequest = [this] { Close(); };
    if (const Ref<Node> frame = _win->MyNode().FindChild("Cerceve"))
        ZelkW5Pieces::LayGround(UI::Box::Of(*frame));
    _content = _win->Whole();
    // Tab and page share the index k, which is also the value of Page. The pages must exist before
    // BuildTree and BuildLists ask for them through PageRect.
    for (size_t k = 0; k < _tabs.size(); k++) {
        _tabs[k] = MakeTab(int32_t(k), [this, k] { ClickTab(Page(k)); });
        SetCaption(_tabs[k].Caption, TabPic[k]);
        _pages[k] = ZelkW5Ui::Stretch("Sayfa" + std::to_string(k), _content);
    }
    BuildTree(Page::Sira, {"SR_Root_CJ", "SR_Root_CF"});
    BuildTree(Page::Sinif, {"SR_Root_Level", "SR_Root_Money"});
    BuildTree(Page::Veldran, {"SR_Root_HuoYue", "SR_Root_ShiLi"});
    BuildLists();
    BuildBottom();
    // Built last and under a guard, apart from what the ranks themselves need. SeasonTick and
    // HideSeason check _seasonPage for the case that it was not made.
    Base::Guard::Run("ZelkW5RankUi.BuildSeasonTab", [this] { BuildSeasonTab(); });
}

ZelkW5RankUi::Tab ZelkW5RankUi::MakeTab(int32_t k, std::function<void()> click)
{
    const bool isPhone = ZelkW5Mobil::On();
    const float height = isPhone ? 32 : M::TabH;
    // Tab 1 stands at 25 + 112 = 137. On a phone a tab reaches from 41 to 73 instead of 47 to 75:
    // taller, yet ending a little higher, clear of the page below.
    const Ref<UI::Box> rect = Area(_content, "Sekme" + std::to_string(k),
                                   {M::TabX + M::TabStep * float(k), M::TabY - (isPhone ? 6 : 0), M::TabW, height});
    ZelkW5Ui::Img(rect, PeSprite("SR_tab_up"));
    MakeClickable(rect, std::move(click));
    rect->Get<ZelkW5HoverRelay>();
    const Tab tab{rect, Caption(rect, "SekmeYazi" + std::to_string(k), {4, 0, M::TabW - 8, height}, "",
                                {.align = Align::Center, .minSize = M::MinText})};
    // Light looks up the picture and the button from the rect, so it can run only after both have
    // been added.
    tab.Light(false);
    return tab;
}

void ZelkW5RankUi::BuildTree(Page p, std::array<const char*, 2> roots)
{
    // Roots and leaves are all made at the top of the tree; LayoutTree at the end gives them their
    // real places.
    Tree& tree = _trees[size_t(p)];
    Plate(PageRect(p), "AgacZemin", {12, 83, 136, 401});
    tree.rect = Area(PageRect(p), "LABLE_Style", {M::TreeX, M::TreeY, M::TreeW, M::TreeH});
    for (int32_t r = 0; r < int32_t(roots.size()); r++) {
        // The reference stays good for the whole pass, because the inner loop adds to this root's
        // own leaves and not to tree.roots.
        Branch& root = tree.roots.emplace_back();
        root.rect = Area(tree.rect, "Kok" + std::to_string(r), {0, 0, M::TreeW, M::RootH});
        const Ref<Image> ground = Pic(root.rect, "PIC_Back2", "SR_Root_back2", {2, 2, 123, 32});
        root.glow = Pic(root.rect, "PIC_Back", "SR_Root_back", {2, 1, 125, 33});
        root.cap = CapText(root.rect, "BN_Tmp", {ZelkW5Mobil::On() ? 1.0f : 10, 0, ZelkW5Mobil::On() ? 127.0f : 114, M::RootH},
                           roots[size_t(r)], {.color = Th().gold});
        const Ref<Button> button = MakeClickable(root.rect, [this, p, r] { ClickRoot(p, r); });
        // The tint is put on the ground picture, which leaves the glow free to show which root is
        // lit.
        button->SetTarget(ground);
        button->SetTransition(Selectable::Transition::Tint);
        DipWhenPressed(root.rect, &root.cap->Box());

        // Leaves belong to the class page alone; on the other pages the condition fails at once
        // and the roots stay bare.
        for (int32_t i = 0; p == Page::Sinif && i < int32_t(LeafPic.size()); i++) {
            Leaf& leaf = root.leaves.emplace_back(Area(tree.rect, "Yaprak" + std::to_string(i), {0, 0, M::TreeW, M::LeafH}));
            leaf.glow = Pic(leaf.rect, "ChildWin0", "SR_Leaf_back", {0, 0, 122, M::LeafH});
            leaf.glow->SetColor(Faint);
            leaf.cap = CapText(leaf.rect, "BN_Tmp", {39, 0, 83, M::LeafH}, LeafPic[size_t(i)], Small);
            // The click passes the place in the list, not the profession; LeafProf turns one into
            // the other.
            MakeClickable(leaf.rect, [this, r, i] { ClickLeaf(r, i); });
        }
    }
    LayoutTree(p);
}

void ZelkW5RankUi::BuildLists()
{
    // The player boards of the first two pages share these columns and differ in where the index
    // stands. The last column has a smallest size of 0, and MakeRow lets it wrap and overflow.
    const auto players = [](float indexX) {
        return std::vector{Cell("LB_INDEX", indexX, 50), Cell("LB_NAME", 70.5f, 120), Cell("LB_LEVEL", 199.5f, 50),
                           Cell("LB_PRO", 269.5f, 90), Cell("LB_HONOR", 359.5f, 130, 0)};
    };
    // The wider column grows to both sides and keeps its centre: 338.5 + 130 / 2 = 403.5, and on a
    // phone 322.5 + 162 / 2 = 403.5.
    const float wider = ZelkW5Mobil::On() ? 16 : 0;    // larger letters take more
    MakeList(Lay::Level,
             {"Level",
              Page::Sira,
              {M::SubX, M::SubY},
              0,
              506,
              M::RowH2,
              {{"SR_H_Index", 24}, {"SR_H_Name", 119}, {"SR_H_Level", 196}, {"SR_H_Pro", 289}, {"SR_H_Chenghao", 399}},
              players(17.5f)});
    MakeList(Lay::Money, {"Money",
                          Page::Sira,
                          {M::SubX, M::SubY},
                          0,
                          505,
                          M::RowH,
                          {{"SR_H_Index", 24}, {"SR_H_Name", 116}, {"SR_H_WL", 233}, {"SR_H_Score", 360}},
                          {Cell("LB_INDEX", 17.5f, 50), Cell("LB_NAME", 70.5f, 120), Cell("LB_PRO", 196.5f, 140),
                           Cell("LB_HONOR", 338.5f - wider, 130 + 2 * wider, M::HonorMin)}});
    MakeList(Lay::Prof, {"Prof",
                         Page::Sinif,
                         {M::ClassSubX, M::SubY},
                         3,
                         505,
                         M::RowH2,
                         {{"SR_H_Index", 18}, {"SR_H_Name", 97}, {"SR_H_Level", 213}, {"SR_H_Pro", 300}, {"SR_H_Chenghao", 399}},
                         players(9.5f)});
    // Six headings stand over five columns: those at 291 and 298 both belong to the score column,
    // as the two guild views share this board.
    MakeList(Lay::Corps, {"Corps",
                          Page::Veldran,
                          {M::SubX, M::SubY},
                          0,
                          507,
                          M::RowH,
                          {{"SR_H_Index", 8},
                           {"SR_H_CName", 79},
                           {"SR_H_Leader", 198},
                           {"SR_H_Gzs", 291},
                           {"SR_H_RenQi", 298},
                           {"SR_H_CTime", 408}},
                          {Cell("LB_INDEX", 3, 45), Cell("LB_COPRSNAME", 53.5f, 120), Cell("LB_LEADER", 178.5f, 98),
                           Cell("LB_SCORE", 286.5f, 100), Cell("LB_CREATETIME", 391.5f, 100)}});
    // Its six columns fill _cells completely; a seventh would need that array enlarged.
    MakeList(Lay::Rep, {"Rep",
                        Page::Pvp,
                        {M::PvpSubX, M::PvpSubY},
                        0,
                        633,
                        M::RowH,
                        {{"SR_H_Index", 24},
                         {"SR_H_Name", 128},
                         {"SR_H_Level", 248},
                         {"SR_H_Pro", 363},
                         {"SR_H_Chenghao", 468},
                         {"SR_H_Repute", 568}},
                        {Cell("LB_INDEX", 16.5f, 50), Cell("LB_NAME", 83, 120), Cell("LB_LEVEL", 232, 50),
                         Cell("LB_PRO", 310.5f, 110), Cell("LB_TITLE", 422, 120), Cell("LB_REPUTATION", 562.5f, 72)}});
}

void ZelkW5RankUi::MakeList(Lay lay, const BoardPlan& plan)
{
    // An element of a fixed array, so the reference held by Bind stays valid while this object
    // lives.
    ListLay& board = _lists[size_t(lay)];
    board.holder =
        Area(PageRect(plan.On), std::string("LB_SUBWND_") + plan.Name, {plan.At.X, plan.At.Y, plan.ListX + plan.ListW + 24, 380});
    board.holder->SetActive(false);
    board.list = ZelkW5LongList::Create(Area(board.holder, "LB_LIST", {plan.ListX - 10, 20, plan.ListW + 24, 366}), plan.RowH);
    // The columns are copied into the handler, because the plan is a temporary and rows may be
    // made after it is gone.
    board.list->Make = [this, lay, cells = plan.Cells](const Ref<UI::Box>& row) { MakeRow(lay, row, cells); };
    // MakeRow appends to board.rows and Bind reads by slot, so the two agree only while rows are
    // made in the order of their slots.
    board.list->Bind = [this, &board](size_t slot, int32_t index) { BindRow(board.rows[slot], index); };
    Plate(board.holder, "BaslikSeridi", {plan.ListX, 0, plan.ListW + 16, 24});
    const float around = ZelkW5Mobil::On() ? 24 : 12;
    // The heading's box reaches out by the same amount on both sides of the art, so longer words
    // fit and the centre stays. With art 40 wide at x 24 the box runs from 12 to 76, still around
    // 44. The name drops its first three letters: SR_H_Index becomes H_Index.
    for (const auto& [art, x] : plan.Heads)
        board.heads.push_back(CapText(board.holder, std::string_view(art).substr(3),
                                      {x - around, 0, ArtWidth(art) + 2 * around, 24}, art,
                                      {.size = M::LabelSize, .color = Th().gold, .align = Align::Center}));
}

void ZelkW5RankUi::MakeRow(Lay lay, const Ref<UI::Box>& row, std::span<const ZelkW5Column> columns)
{
    const Ref<Image> glow = Drawn(ZelkW5Ui::Stretch("PIC_BK", row), PeSprite("SR_Item_bk"));
    glow->SetColor(Faint);
    glow->SetEnabled(false);
    const Ref<ZelkHoverRelay> hover = row->Add<ZelkHoverRelay>();
    // PeSprite may give null; without a picture the glow stays off under the pointer too.
    hover->enter = [glow] { glow->SetEnabled(glow->Sprite() != nullptr); };
    hover->exit = [glow] { glow->SetEnabled(false); };

    // The label of the last column, held by its own reference, so it outlives any regrowth of the
    // rows vector.
    const Ref<UI::Label> honour = _lists[size_t(lay)].rows.emplace_back(row, columns, Color{}).Labels.back();
    if (lay == Lay::Level || lay == Lay::Prof) {
        // These two boards have the taller rows, 34 against 20, which gives a wrapped title room
        // for a second line.
        honour->SetWrap(true);
        honour->SetOverflow(Engine::Ui::Overflow::Show);
    } else if (lay == Lay::Money) {
        // The rows here are low, so text that does not fit is cut and shown whole in a tooltip.
        // The label must take the pointer for that, and uncut text gives an empty tip.
        honour->PointerTarget = true;
        ZelkW5TipOn::Add(&honour->Box(), ZelkW5Tooltip::Of(Scaled),
                         [honour] { return honour->CutOff() ? honour->ShownText() : ""; });
    }
}

void ZelkW5RankUi::BuildBottom()
{
    // Two layers with a set of buttons each; ShowPage turns on the one that suits the page.
    _bottom = ZelkW5Ui::Stretch("Alt", _content);
    CapButton(_bottom, "bn_GuiZe", {M::RuleX, M::BtnY}, "SR_PIC_XX_PINGBI", [this] { ClickRules(); });
    CapButton(_bottom, "bn_LingJiang", {M::PrizeX, M::BtnY}, "SR_PIC_XX_LINGQU", [this] { ClickPrize(); });
    _pvpBottom = ZelkW5Ui::Stretch("PvpAlt", _content);
    CapButton(_pvpBottom, "bn_GuiZe_PvP", {M::PvpRuleX, M::PvpBtnY}, "SR_Pvp_Rule", [this] { ClickPvpRules(); });
    _enterCap =
        CapButton(_pvpBottom, "bn_LingJiang_PvP", {M::PvpEnterX, M::PvpBtnY}, "SR_Pvp_Enter", [this] { ClickEnter(); })->label;
    _repNum = Caption(_pvpBottom, "LB_ReputationNum", {369, 502, 152, 20}, "", Small);
    // Tip and own place hang on the content and not on a layer, since both sets of pages use them;
    // ShowPage moves them.
    _sortTip = CapText(_content, "Tip", {M::TipX, M::TipY, ArtWidth("SR_PIC_SORT_TIP") + 4, 18}, "SR_PIC_SORT_TIP",
                       {.size = M::LabelSize, .color = Th().gold});
    _my = Caption(_content, "LB_MYHONOR", {M::MyX, M::MyY, M::MyW, M::MyH}, "", Small);
}

Ref<Box> ZelkW5RankUi::MakeBox(std::string_view name, Vec2 size)
{
    // Anchored at the middle of Scaled, outside the window, so a box can be shown while the window
    // is closed. ShowBox puts it back to the centre.
    const Ref<UI::Box> box = ZelkW5Pieces::Solid(ZelkW5Ui::R(name, Scaled, {0.5f, 0.5f}, {}, size));
    box->SetActive(false);
    Frame(box);
    return box;
}

void ZelkW5RankUi::BuildRule()
{
    constexpr uint32_t RulesText = 75312;
    // Made once here and shared by the three boxes. It starts hidden, like the boxes, and ShowBox
    // and HideBoxes turn it on and off.
    _catcher = Curtain(Scaled, "W5SiralamaModal", 0);
    _catcher->SetActive(false);

    RuleRect = MakeBox("QX_HonorSortRuleDlg", M::Rule);
    Caption(RuleRect, "Baslik", {20, 4, 226, 27}, ZelkW5Ui::Up(Tx(RulesText).Shown()),
            {.size = Th().sizeTitle, .color = Th().gold, .align = Align::Center, .spacing = 2});
    // These three stay empty until ClickRules writes the texts of the current view.
    _ruleHead = Caption(RuleRect, "LABLE_Txt", {29, 47, 207, 21}, "", Small);
    _ruleBody = Paragraph(RuleRect, "LABLE_Txt1", {29, 82, 207, 82});
    _rulePrize = Paragraph(RuleRect, "LABLE_Txt2", {30, 170, 207, 46});
    CapButton(RuleRect, "BnCreate", LowerRightButton(M::Rule), "SR_btn_OK_UP", [this] { HideBoxes(); }, /*primary*/ true);
}

void ZelkW5RankUi::BuildPvpRule()
{
    PvpRuleRect = MakeBox("NUIHonorReputationRuleDlg", M::PvpRule);
    const Ref<UI::Box> well = &Patch(PvpRuleRect, "Lable_Role_Text", {4, 40, 300, 130}, {0, 0, 0, M::PlateAlpha})->Box();
    _pvpRuleText = Caption(ZelkW5Ui::Stretch("Metin", ZelkW5Ui::ScrollView(well, _pvpScroll, 14, /*fromTop*/ true)), "",
                           {.size = M::LabelSize, .align = Align::TopLeft, .wraps = true});
    // The label covers the scrolled content, so it has to be a pointer target for the wheel to be
    // noticed over the text.
    _pvpRuleText->PointerTarget = true;    // for the wheel
    CapButton(PvpRuleRect, "btn_close", LowerRightButton(M::PvpRule), "SR_GuanBi", [this] { HideBoxes(); });
}

void ZelkW5RankUi::BuildCamp()
{
    const bool isPhone = ZelkW5Mobil::On();
    CampRect = MakeBox("Reputation_zhenying", M::Camp);
    Pic(CampRect, "pic_bac", "SR_Camp_Back", {0, 0, M::Camp.X, M::Camp.Y});
    // The phone's larger ground ends at 2 + 144 = 146, just short of the second button at 148. The
    // text lies inside it with a margin of 3 at the sides and 2 above and below.
    Patch(CampRect, "Ask_lb_Zemin", {2, isPhone ? 54.0f : 64, isPhone ? 144.0f : 128, isPhone ? 74.0f : 54}, {0, 0, 0, 0.75f});
    _campAsk = Paragraph(CampRect, "Ask_lb", {5, isPhone ? 56.0f : 66, isPhone ? 138.0f : 122, isPhone ? 70.0f : 50});
    LogoButton(CampRect, "CBn_Pojun", {0, 1, 83, 49}, "SR_Pojun_Up", [this] { ClickCamp(/*blue*/ true); });
    LogoButton(CampRect, "CBn_Tanlang", {148, 57, 82, 50}, "SR_Tan_Up", [this] { ClickCamp(/*blue*/ false); });
}

void ZelkW5RankUi::BuildSeasonTab()
{
    constexpr Engine::Rect Room{16, 87, M::Win.X - 32, 433};
    // Takes the place after the last tab, 25 + 4 * 112 = 473. It is kept out of _tabs, so the
    // loops over tabs and pages never touch it.
    _seasonTab = MakeTab(int32_t(_tabs.size()), [this] { ClickSeasonTab(); });
    // Hidden at first; SeasonTick shows it while the season is on.
    _seasonTab.Rect->SetActive(false);
    _seasonTab.Caption->SetText(ZelkUiText::T("W5.TALVOR.SZN.RANK_TAB"));
    _seasonPage = ZelkW5Ui::Stretch("SayfaSezon", _content);
    _seasonPage->SetActive(false);
    // The panel is handed the getter and not the season itself, so the season need not exist yet
    // when the window is built.
    SeasonPanel = ZelkW5SeasonRankPanel::Build(Area(_seasonPage, "SezonGovde", Room), Room.Width, Room.Height, /*wide*/ false,
                                               &Talvor::ZelkTalvorSeason::Get);
}

}
