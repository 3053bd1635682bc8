/*
 * Lays out the season card as a horizontally scrolling strip and keeps it in step with the season
 * model. Build makes the fixed parts: page buttons, viewport, scroll bar and curtain. The columns
 * come later, when Sync calls EnsureColumns, and SetMode throws them away by emptying Cells so
 * that the next Sync builds them anew. Cells, PlatCells and the nodes are indexed by tier minus
 * one. Scrolling moves the content, and ShowNearColumns then switches columns on or off to match.
 */
#include "UI/Season/ZelkW5TierLane.h"

#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/ScrollBar.h"
#include "Engine/Ui/ScrollView.h"
#include "Features/Season/ZelkTalvorSeason.h"
#include "UI/Hud/HudParts.h"
#include "UI/Season/TalvorPieces.h"
#include "UI/Season/TalvorPlatTexts.h"
#include "UI/W5Kit/ZelkW5KitYapi.h"
#include "UI/W5Kit/ZelkW5Mobil.h"

namespace Zelk::UI {

using namespace Talvor;
using namespace TalvorPieces;
using ZelkW5Ui::PlaceTL;

namespace {

constexpr int32_t PageColumns = 5;

// The buttons are 6 narrower than this, which leaves a gap between them and the viewport.
float Side() { return ZelkW5Mobil::On() ? 48 : 36; }    // room for a page button

// Picks the text key of the curtain, where an empty key means no curtain. The order matters: a
// claimable card wins over a trial, and both win over the phase.
std::string_view CurtainKey(const ZelkTalvorSeason& m)
{
    if (m.PlatCardClaim())
        return {};
    if (m.PlatTrial())
        return "CURTAIN_TRIAL";
    switch (m.PlatPhase()) {
    case TalvorPlatPhase::None: return "CURTAIN";
    case TalvorPlatPhase::Ended: return m.PlatEndedTrial ? "CURTAIN_TRIAL_ENDED" : "CURTAIN_ENDED";
    default: return {};
    }
}

// Tiers count from 1 and the vector from 0. A tier outside the range gives null, which is how
// callers notice that there is no paid row.
Ref<ZelkW5TierCell> At(const std::vector<Ref<ZelkW5TierCell>>& cells, int32_t tier)
{
    return tier >= 1 && std::cmp_less_equal(tier, cells.size()) ? cells[size_t(tier - 1)] : nullptr;
}

}

// ---- Building

Ref<ZelkW5TierLane> ZelkW5TierLane::Build(const Ref<Box>& parent, float x, float y, float w, float h,
                                          const Ref<ZelkW5TalvorSeasonUi>& host)
{
    const Ref<Box> root = TL("KademeYolu", parent, x, y, w, h);
    const auto lane = root->Add<ZelkW5TierLane>();
    lane->_host = host;
    const float arrow = Side() - 6;
    lane->_prev =
        ZelkW5KitYapi::Button(root, "Geri", "‹", /*primary*/ false, [lane] { lane->Step(-PageColumns); }, 0, CellH, arrow, 64);
    lane->_next = ZelkW5KitYapi::Button(
        root, "Ileri", "›", /*primary*/ false, [lane] { lane->Step(PageColumns); }, w - arrow, CellH, arrow, 64);
    lane->BuildView(w, h);
    lane->BuildCurtain(w);
    return lane;
}

void ZelkW5TierLane::BuildView(float w, float h)
{
    const Ref<Box> root = Box::Of(MyNode());
    // The viewport ends 10 above the bottom edge; the bar starts 8 above it and is 7 high, so the
    // two don't overlap.
    _view = TL("Gorunum", root, Side(), 0, w - 2 * Side(), h - 10);
    _view->Add<Engine::Ui::RectMask>();
    Catch(_view);
    _content = Box::Create("Icerik", _view, {BottomLeft, TopLeft, BottomLeft, {}, {}});

    _bar = TL("Kaydirma", root, Side(), h - 8, w - 2 * Side(), 7);
    Scroll = _view->Add<Engine::Ui::ScrollView>();
    Scroll->Horizontal = true;
    Scroll->Vertical = false;
    Scroll->Step = 40;
    Scroll->SetContent(_content);
    Scroll->SetHorizontalBar(ZelkW5Pieces::Bar(_bar, /*upright*/ false), Engine::Ui::ScrollView::Show::Always);
}

void ZelkW5TierLane::BuildCurtain(float w)
{
    // Hangs on the root and not on the scrolled content, so it stays put while the columns move.
    // It spans 196 to 346, which covers the paid cells at 200 to 342 with 4 to spare on both
    // sides.
    _curtain = TL("PlatPerde", Box::Of(MyNode()), Side(), 196, w - 2 * Side(), 150);
    Img(_curtain, TalvorTexts::Art("kilit_perdesi"), {0.55f, 0.55f, 0.6f, 0.55f}, 2)->SetKind(Engine::Ui::ImageKind::Tiled);
    Img(Stretch("Murekkep", _curtain), {0.03f, 0.025f, 0.03f, 0.62f});
    Img(ZelkW5Ui::TopStrip("Cizgi", _curtain, 0, 0, 0, 1), {0.85f, 0.87f, 0.92f, 0.45f});

    const float width = std::min(w - 120, 760.0f);
    const Ref<Box> plate = Pinned("Orta", _curtain, UI::Middle, {}, {width, 96});
    Img(plate, HudParts::Pill(), {0.05f, 0.04f, 0.035f, 0.9f});
    ArtIcon(TL("Rozet", plate, 14, 10, 76, 76), "rozet_plat_rozet");
    _curtainTitle =
        Caption(plate, "Baslik", {104, 14, width - 124, 28}, "", {.size = 20, .color = {0.92f, 0.93f, 0.97f, 1}, .spacing = 3});
    _curtainBody =
        Caption(plate, "Yazi", {104, 44, width - 124, 44}, "", {.color = Th().txt, .align = Align::TopLeft, .wraps = true});
    _curtain->SetActive(false);
}

void ZelkW5TierLane::SetMode(bool plat, float h)
{
    Box& root = *Box::Of(MyNode());
    // The exchange stores the new mode even when the height alone has changed. With both unchanged
    // the columns are kept, which makes repeated calls cheap.
    if (std::exchange(_plat, plat) == plat && std::fabs(root.Height() - h) < 0.01f)
        return;
    root.SetHeight(h);
    _view->SetHeight(h - 10);
    PlaceTL(_bar, Side(), h - 8);
    for (const auto& button : {_prev, _next})
        PlaceTL(button->Rect(), button->Rect()->Position().X, plat ? PCellH : CellH);
    // Columns() now gives 0, so the next EnsureColumns can't return early and rebuilds everything
    // for the new mode. Until then the old boxes stay in the content.
    Cells.clear();
    if (!plat)
        _curtain->SetActive(false);
}

void ZelkW5TierLane::EnsureColumns(int32_t n)
{
    // Compares only the count. A change of mode is noticed because SetMode has emptied Cells.
    if (n == Columns())
        return;
    // Takes the last child each time and relies on DestroyNow lowering the count at once; a
    // deferred removal would never end this loop.
    while (_content->MyNode().ChildCount() > 0)
        _content->MyNode().Child(_content->MyNode().ChildCount() - 1)->DestroyNow();
    Cells.clear();
    PlatCells.clear();
    _nodes.clear();
    _content->SetWidth(float(n) * ColW() + 2 * Pad);
    Patch(_content, "Cizgi", {Pad, NY() - 2, float(n) * ColW(), 4}, {0, 0, 0, 0.7f});
    // The bar was a child of the content and went with it, so _fill has to be set again here.
    _fill = BoxOf(Patch(_content, "Dolum", {Pad, NY() - 2, 0, 4}, Th().gold));
    for (int32_t tier = 1; tier <= n; tier++)
        AddColumn(tier);
    // New columns start switched on. Forgetting the old range forces a full pass, since a real
    // range starts at 1 and never equals the empty one.
    _near = {};
    ShowNearColumns();
}

void ZelkW5TierLane::AddColumn(int32_t tier)
{
    const float left = Middle(tier) - ZelkW5TierCell::Width() / 2;
    // Must run in ascending order of tiers, because the position in the vector is what ties a cell
    // to its tier.
    Cells.push_back(ZelkW5TierCell::Create(_content, tier, left, _plat ? PFreeY : 12, _host, _plat ? PCellH : CellH));
    if (_plat)
        PlatCells.push_back(ZelkW5TierCell::Create(_content, tier, left, PPlatY, _host, PCellH, TalvorCardPath::Plat));

    const Ref<Box> node = Square("Dugum" + std::to_string(tier), _content, NodeCur, {Middle(tier), -NY()}, TopLeft);
    // Only this inner square is turned. The number hangs on the unturned node and so stays
    // upright.
    const Ref<Box> diamond = Square("Kutu", node, Node);
    diamond->Turn(45);
    _nodes.push_back(
        {node, Img(diamond, Color{}), Img(Inset("Ic", diamond, 2), Color{}),
         Caption(Stretch("Sayi", node), std::to_string(tier), {.color = Th().txt2, .bold = true, .align = Align::Midline})});
    PaintNode(tier, 0);
}

// ---- Filling

void ZelkW5TierLane::Sync(const ZelkTalvorSeason* m, int64_t now)
{
    // Without a model or its card the strip keeps what it showed last.
    const TalvorSeasonRules::Card card = m ? m->Info.get() : nullptr;
    if (!card)
        return;
    // At least one column is built even for a card without tiers, and a tier beyond the last
    // counts as the last.
    const int32_t tiers = std::max<int32_t>(1, card->Tiers), reached = std::min<int32_t>(tiers, card->Tier);
    EnsureColumns(tiers);
    const auto fill = [&](ZelkW5TierCell& cell, TalvorCardTierState state, std::string_view pathName) {
        cell.Set(state, TalvorSeasonRules::IsShowcase(card, cell.Tier, cell.Path),
                 TalvorSeasonData::Reward(cell.Tier, pathName, card->SeasonId),
                 m->PendingTier() == cell.Tier && m->PendingPath() == cell.Path, m->IsBusy());
    };
    for (int32_t tier = 1; tier <= tiers; tier++) {
        fill(*Cell(tier), TalvorSeasonRules::TierState(card, tier, now), "free");
        if (const auto paid = PlatCell(tier))
            fill(*paid, m->TierState(tier, TalvorCardPath::Plat), "plat");
        PaintNode(tier, reached);
    }
    const float share = TalvorSeasonRules::Fill(card);
    // The bar runs to the node of the reached tier plus the share of the way to the next. Before
    // tier 1 that way is only half a column, and after the last tier there is none. With columns
    // 116 apart, tier 3 and a share of 0.5, the end is 308 + 58 = 366 and the width 348.
    const float end = reached < 1 ? Pad + share * ColW() / 2 : Middle(reached) + (reached < tiers ? share * ColW() : 0);
    _fill->SetWidth(end - Pad);
    ShowCurtain(*m);
}

void ZelkW5TierLane::PaintNode(int32_t tier, int32_t reached) const
{
    const Diamond& node = _nodes[size_t(tier - 1)];
    const bool current = tier == reached, passed = tier < reached;
    node.Rim->Box().SetSize(current ? Vec2{NodeCur, NodeCur} : Vec2{Node, Node});
    node.Rim->SetColor(current ? Th().goldHi : passed ? Th().gold : Th().goldLo);
    node.Inside->SetColor(current  ? Color{0.55f, 0.4f, 0.14f, 1}
                          : passed ? Color{0.24f, 0.17f, 0.07f, 1}
                                   : Color{0.08f, 0.06f, 0.04f, 1});
    node.Number->SetColor(current ? Color{} : passed ? Th().goldHi : Th().txt2);
    // Auto sizing is stopped first so that the size set next is the one that counts.
    node.Number->StopAutoSize();
    node.Number->SetFontSize(ZelkW5Mobil::Text(current ? 15 : 13));
}

void ZelkW5TierLane::ShowCurtain(const ZelkTalvorSeason& m) const
{
    const std::string key(PlatRow() ? CurtainKey(m) : "");
    _curtain->SetActive(!key.empty());
    if (key.empty())
        return;
    _curtainTitle->SetText(Up(TalvorPlatTexts::T(key)));
    _curtainBody->SetText(TalvorPlatTexts::T(key + "_BODY"));
}

// ---- Scrolling

ZelkW5TierLane::Range ZelkW5TierLane::VisibleRange() const
{
    if (Cells.empty())
        return {};
    // The inverse of Middle. With columns 116 apart, a viewport of 500 and a scroll of -200, the
    // edges give 2.07 and 6.38, so the range is 3 to 6.
    const auto column = [](float x) { return (x - Pad) / ColW() + 0.5f; };    // whose middle is there
    // Clamping needs at least one column, hence the check for empty Cells above. The last is never
    // below the first, even if no middle is in view.
    const int32_t first = std::clamp(int32_t(std::ceil(column(-ScrollX()))), 1, Columns());
    return {first, std::clamp(int32_t(std::floor(column(_view->Width() - ScrollX()))), first, Columns())};
}

void ZelkW5TierLane::ShowNearColumns()
{
    const Range seen = VisibleRange();
    // Runs in every LateUpdate, so it stops here unless the range has changed.
    if (std::exchange(_near, seen) == seen)
        return;
    for (int32_t tier = 1; tier <= Columns(); tier++) {
        // One more column on each side stays on, because a column whose middle is out of view can
        // still show up to half of itself.
        const bool near = tier >= seen.First - 1 && tier <= seen.Last + 1;
        _nodes[size_t(tier - 1)].Rect->SetActive(near);
        Cell(tier)->Rect()->SetActive(near);
        if (const auto paid = PlatCell(tier))
            paid->Rect()->SetActive(near);
    }
}

void ZelkW5TierLane::ScrollTo(float x)
{
    if (Cells.empty())
        return;
    // The length that doesn't fit in the viewport. The scroll view wants a position from 0 to 1,
    // and content that fits is put at 0 instead of dividing by zero or less.
    const float way = _content->Width() - _view->Width();
    Scroll->Stop();
    Scroll->SetHorizontalPosition(way > 0 ? std::clamp(x, 0.0f, way) / way : 0);
    ShowNearColumns();
}

void ZelkW5TierLane::ScrollToTier(int32_t tier, bool)
{
    // Puts the middle of the tier in the middle of the viewport; ScrollTo limits this near both
    // ends.
    ScrollTo(Middle(std::max(1, std::min(tier, Columns()))) - _view->Width() / 2);
}
// The scroll is zero or negative, so subtracting it adds the current offset: 5 columns of 116 from
// -200 lead to 780.
void ZelkW5TierLane::Step(int32_t columns) { ScrollTo(float(columns) * ColW() - ScrollX()); }
void ZelkW5TierLane::ClickPrev() { PressButton(_prev); }
void ZelkW5TierLane::ClickNext() { PressButton(_next); }

Ref<ZelkW5TierCell> ZelkW5TierLane::Cell(int32_t tier) const { return At(Cells, tier); }
Ref<ZelkW5TierCell> ZelkW5TierLane::PlatCell(int32_t tier) const { return At(PlatCells, tier); }
bool ZelkW5TierLane::CurtainShown() const { return IsSeen(_curtain); }
std::string ZelkW5TierLane::CurtainText() const
{
    return CurtainShown() ? _curtainTitle->Text() + "|" + _curtainBody->Text() : "";
}
float ZelkW5TierLane::FillX() const { return _fill ? _fill->Width() : 0; }
float ZelkW5TierLane::ScrollX() const { return _content->Position().X; }

}
