/*
 * Lays out the quest window as a new shell around the controls of the legacy one. BuildWindow
 * makes the frame, the tabs and two plates, then the list, details, rewards and footer, which move
 * legacy controls onto those plates and keep their content. Clicks on tabs and buttons go back to
 * the legacy window, which stays in charge of the state. StyleRow fits out single list rows, and
 * Dress later lays the skin's pictures and fonts over everything, including the rows made so far.
 */
#include "UI/Quests/ZelkW5QuestWin.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Fitters.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/ScrollBar.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Quests/QuestParts.h"
#include "UI/Quests/ZelkQuestUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Slot.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/W5Kit/ZelkW5Wording.h"

namespace Zelk::UI {

namespace Skin = ZelkW5Skin;
using Area = ZelkW5QuestWin::Area;
using Engine::Ui::ImageKind;
using Engine::Ui::Overflow;
using ZelkW5Pieces::Caption;
using ZelkW5Ui::Img;
using ZelkW5Ui::Stretch;
using ZelkW5Ui::TL;

namespace {

constexpr float AbandonMinW = 150, RowTextSize = 16, MarkSize = 19;
float StorySize()
{
    return ZelkW5Mobil::On() ? 20 : Skin::SizeBody;
}    // the window shrinks on phones, and this is what one reads
constexpr uint32_t AbandonCaption = 1964;

/// Only its place and the pointer are left of a legacy control.
void Strip(const Ref<Box>& box, std::string_view but = {})
{
    // Images are switched off instead of removed, so the legacy nodes stay intact and can still be
    // found by name. The one named by the caller stays enabled.
    for (const Ref<Image>& image : box->MyNode().All<Image>(true))
        image->SetEnabled(image->MyNode().Name == but);
    QuestParts::CatchPointer(box);
}

Ref<ScrollBar> AddBar(std::string_view name, const Ref<Box>& parent, const Ref<Engine::Ui::ScrollView>& scroll, float fromRight,
                      float fromEnds)
{
    const auto bar = QuestParts::MakeBar(
        name, parent,
        {.width = 10, .fromRight = fromRight, .fromEnds = fromEnds, .normal = ZelkW5Ui::Th().gold, .lit = ZelkW5Ui::Th().goldHi});
    ZelkW5Ui::ScrollMin(bar);
    // The bar is tied to the scroll view, which hides it while the content fits.
    scroll->SetVerticalBar(bar, Engine::Ui::ScrollView::Show::WhenNeeded);
    return bar;
}

void Paint(const Ref<Image>& image, std::string_view sprite, const Color& color = {})
{
    // Accepts an empty image and a sprite that the skin lacks; the image then keeps its plain
    // colour, so the window also works undressed.
    if (const auto picture = image ? Skin::S(sprite) : nullptr) {
        image->SetSprite(picture);
        image->SetKind(ImageKind::Sliced);
        image->SetPixelsPerUnit(ZelkW5Ui::Th().panelPpu);
        image->SetColor(color);
    }
}

}

float ZelkW5QuestWin::W() { return Skin::WindowSize(Skin::Boy::M).X; }
float ZelkW5QuestWin::H() { return Skin::WindowSize(Skin::Boy::M).Y; }
// On phones both kinds of row are equally tall, to be hit with a finger.
float ZelkW5QuestWin::RootRowH() { return ZelkW5Mobil::On() ? 62 : 34; }
float ZelkW5QuestWin::LeafRowH() { return ZelkW5Mobil::On() ? 62 : 30; }
float ZelkW5QuestWin::FootY() { return H() - Skin::Pad - Skin::ButtonHeight(Skin::Boy::M); }
Area ZelkW5QuestWin::ListRect() { return {Skin::Pad, Top, ListW, BodyBottom() - Top}; }
Area ZelkW5QuestWin::RightRect()
{
    // The width takes up what the list leaves, so the right edge is always at W() - Pad, level
    // with the footer's button.
    return {Skin::Pad + ListW + ColGap, Top, W() - 2 * Skin::Pad - ListW - ColGap, BodyBottom() - Top};
}
Area ZelkW5QuestWin::RewardRect()
{
    // Measured from below: the slots end 14 above the end of the body, and the caption takes CapH
    // above them.
    return {RightRect().X + 16, BodyBottom() - 14 - Slot - CapH, RightRect().Width - 32, Slot + CapH};
}
Area ZelkW5QuestWin::DetailRect()
{
    // Y and height add up to RewardRect().Y - 14, so a change to the slots or their caption moves
    // the end of the text with it.
    return {RightRect().X + Inset, Top + Inset, RightRect().Width - 2 * Inset, RewardRect().Y - 14 - Top - Inset};
}

void ZelkW5QuestWin::BuildWindow(const Ref<Box>& parent)
{
    Win = ZelkW5Window::Create(parent, "W5Gorev", "W5.TIP.QUEST", {W(), H()});
    Skin::Centre(Win);
    // Closing goes through the legacy window. The check for Open matters, since Toggle on a closed
    // one would open it.
    Win->CloseRequest = [legacy = Legacy] {
        if (legacy && legacy->Open())
            legacy->Toggle();
    };
    Win->Body->Stretch();
    Tabs = Skin::Tabs(Win->Body, {Skin::Pad, TabY}, W() - 2 * Skin::Pad,
                      {ZelkUiText::T("W5.WIN.QUEST_AVAILABLE"), ZelkUiText::T("W5.WIN.QUEST_CURRENT")}, 140);
    // Tab 1 presses the legacy button for current quests, any other the one for available quests.
    // Win->Keep holds the subscription along with the window.
    Win->Keep(Tabs->Changed.Subscribe([this](int tab) { ClickLegacy(tab == 1 ? "TaskActiveList" : "RB_TASK"); }));
    // Both plates must exist before the Build calls below, which place their controls inside them.
    _listPlate = ZelkW5Pieces::Patch(Win->Body, "GorevAgaci", ListRect(), {0, 0, 0, 0.35f});
    _rightPlate = ZelkW5Pieces::Patch(Win->Body, "AyrintiPaneli", RightRect(), {0, 0, 0, 0.35f});
    BuildList();
    BuildDetail();
    BuildRewards();
    BuildFooter();
    if (Legacy->TipBox)
        Legacy->TipBox->MyNode().SetParent(&Win->MyNode());
}

Ref<Box> ZelkW5QuestWin::Adopt(std::string_view control, const Ref<Box>& parent, float left, float top, float right, float bottom)
{
    // Gives an empty reference if the legacy window lacks the control, so each caller checks and
    // leaves that part out.
    const Ref<Box> child = Legacy->Win->Get(control);
    if (!child)
        return child;
    // Moving the control must not change whether it is visible, as the legacy window decides that;
    // the state is read before and put back after.
    const bool active = child->MyNode().ActiveSelf();
    ZelkW5Ui::Adopt(child, parent, left, top, right, bottom);
    child->SetActive(active);
    // Only controls that were really moved are noted.
    Adopted.emplace_back(control);
    return child;
}

void ZelkW5QuestWin::BuildList()
{
    const Ref<Box> panel = &_listPlate->Box();
    if (const Ref<Box> list = Adopt("LB_NAMEOPENUPLIST", panel, 6, 6, 18, 6)) {
        Strip(list);
        const Ref<Engine::Ui::ScrollView> scroll = list->Get<Engine::Ui::ScrollView>();
        scroll->Step = 30;
        ListBar = AddBar("W5ListeKaydirma", panel, scroll, 5, 8);
    }
    // The bottom inset grows with the panel, so the message keeps a band 120 - 24 = 96 high at the
    // top.
    if (const Ref<Box> empty = Adopt("LABEL_NO_DAILY_TASK", panel, 20, 24, 20, panel->Height() - 120))
        _empty = empty->Find<Label>();
}

void ZelkW5QuestWin::BuildDetail()
{
    const Ref<Label> text = Legacy->DetailLabel;
    // Without the label there is nothing to scroll, so the area is not moved either.
    const Ref<Box> area =
        text ? Adopt("taskInfo_list", &_rightPlate->Box(), Inset, Inset, Inset, BodyBottom() - DetailRect().Top()) : nullptr;
    if (!area)
        return;
    Strip(area);
    // Tied to the top edge, with its width following the area: 10 free on the left and 18 on the
    // right. The bar, 10 wide and 2 from the edge, fits in there without covering text.
    text->Box().SetPlace({{0, 1}, {1, 1}, {0, 1}, {10, 0}, {-10 - 18, 0}});
    text->SetMargins({.Top = 8});    // as its place, the scroll view would take it away
    ZelkW5Ui::Body(text, StorySize(), Skin::Text);
    text->SetWrap(true);
    text->SetLineSpacing(6);
    text->SetParagraphSpacing(2);
    text->MyNode().Get<Engine::Ui::TextFitter>();
    DetailScrollRect = area->Get<Engine::Ui::ScrollView>();
    DetailScrollRect->SetContent(&text->Box());
    DetailScrollRect->Step = 24;
    DetailBar = AddBar("W5AyrintiKaydirma", area, DetailScrollRect, 2, 4);
}

void ZelkW5QuestWin::BuildRewards()
{
    const Ref<Box> panel = &_rightPlate->Box();
    // RewardRect counts from the window, the panel's children from the panel, which itself starts
    // at Top.
    const float top = RewardRect().Y - Top;
    _divider = Img(TL("W5Ayrac", panel, 12, top - 10, panel->Width() - 24, 1), Skin::Gold.WithAlpha(0.35f));
    if (const Ref<Box> caption = Adopt("award_title", TL("OdulBaslik", panel, 16, top, RewardRect().Width, CapH)))
        _award = caption->Find<Label>();

    for (size_t i = 0; i < RewardSlots; i++) {
        // Every slot is made even if its legacy picture is missing, so the row of frames has no
        // gaps.
        const auto slot = RewardSlotsShown[i] = ZelkW5Slot::Create(
            panel, "OdulYuva" + std::to_string(i), 16 + SlotPitch * float(i), top + CapH, Slot, std::nullopt, false);
        slot->OnlyFrame();
        if (const Ref<Box> picture = Adopt(ZelkQuestUi::RewardPictures[i], slot->Rect(), 5, 5, 5, 5)) {
            // The slot's icon is the legacy image itself, not a copy: a new sprite set on that
            // image shows up here without further work.
            slot->icon = _pics[i] = picture->Get<Image>();
            _pics[i]->SetKeepsAspect(true);
            // The picture lies over the slot and would take the pointer, so the slot listens on
            // its node too.
            slot->ListenOn(&picture->MyNode());
        }
        if (const Ref<Box> count = Adopt(ZelkQuestUi::RewardCounts[i], slot->Rect(), 3, 3, 5, 3); count && count->Find<Label>())
            ZelkW5Ui::Body(count->Find<Label>(), ZelkW5Mobil::Legible(Skin::SizeMin), Color(), true)->SetOutline(0.2f, {0, 0, 0});
    }
}

void ZelkW5QuestWin::BuildFooter()
{
    const float y = FootY() + (Skin::ButtonHeight(Skin::Boy::M) - 22) / 2;
    const bool isPhone = ZelkW5Mobil::On();
    const Vec2 size = isPhone ? Vec2{60, 30} : Vec2{44, 22};
    _trace = {Win->Body, "GoreviIzle", {22, y + (isPhone ? 4 : 0), size.X, size.Y}, [legacy = Legacy] { legacy->ClickTrace(); }};
    // Placed relative to the switch's track: 10 to its right, and centred on it by taking half of
    // the caption's 28 from half of the track's height.
    _traceLabel = Caption(&_trace.track->Box(), "Yazi", {size.X + 10, size.Y / 2 - 14, 220, 28}, "",
                          {.size = Skin::SizeBody, .color = Skin::Text});
    _traceLabel->PointerTarget = true;

    Abandon = Skin::Button(
        Win->Body, "W5Birak", ZelkW5Wording::Text(AbandonCaption).Shown(), Skin::Kademe::Tehlikeli, Skin::Boy::M,
        [this] { ClickLegacy("RB_TASKINTRO"); }, AbandonMinW);
    PlaceAbandon();
    // Hidden from the start, and placed beforehand so that it appears in the right spot.
    Abandon->MyNode().SetActive(false);
}

void ZelkW5QuestWin::PlaceAbandon()
{
    // A long caption may have made the button wider than the minimum. Its right edge stays put: at
    // a width of 180 it starts 30 further left than at 150. Dress calls this again because new
    // fonts can change the width.
    const float width = std::max(AbandonMinW, Abandon->Rect()->Width());
    ZelkW5Ui::PlaceTL(Abandon->Rect(), W() - Skin::Pad - width, FootY(), width, Skin::ButtonHeight(Skin::Boy::M));
}

void ZelkW5QuestWin::StyleRow(const Ref<Box>& rect, const Ref<Label>& label, bool leaf)
{
    // The background picture is spared because a leaf turns it into the plate of its selection
    // below.
    Strip(rect, "back_pic");
    Row row{.rt = rect, .label = label, .leaf = leaf};
    row.hover = rect->Add<ZelkW5SkinRowHover>()->plate = Img(Stretch("W5Ustunde", rect), Color().WithAlpha(0.06f));
    row.hover->SetEnabled(false);
    // Behind all the row's other parts, so the glow does not cover the text.
    row.hover->MyNode().SetFirstSibling();
    if (leaf) {
        // A leaf may lack this node; sel, plate and accent then stay empty, which Restyle copes
        // with through Paint.
        if ((row.sel = rect->MyNode().FindChild("back_pic"))) {
            const Ref<Box> back = Box::Of(*row.sel);
            // Stretched to the full width of the row while keeping its own height.
            back->SetPlace({{0, 1}, {1, 1}, {0, 1}, {}, {0, back->Height()}});
            row.plate = back->Get<Image>();
            row.plate->SetSprite(nullptr);
            row.plate->SetColor(Skin::Gold.WithAlpha(0.16f));
            row.plate->PointerTarget = false;
            // Directly above the hover plate at index 0 and still below the label.
            row.sel->SetSiblingIndex(1);
            row.accent = Img(Box::Create("W5Vurgu", back, {{0, 0}, {0, 1}, {0, 0.5f}, {}, {3, -6}}), Skin::GoldHi);
        }
        row.zhu = rect->MyNode().FindChild("PIC_ZHU");
        // Centred in the row: 7 from the top at a height of 30, 23 on a phone. It is transparent
        // and disabled here; Paint later gives it picture and colour, but does not enable it.
        row.crown = Img(TL("W5Ana", rect, 10, (LeafRowH() - 16) / 2, 16, 16), Color().WithAlpha(0));
        row.crown->SetKeepsAspect(true);
        row.crown->SetEnabled(false);
        ZelkW5Ui::Body(label, RowTextSize, Skin::Text);
    } else {
        row.open = rect->MyNode().FindChild("add_bn");
        // Both signs are stretched over the space left of the label, so that whole strip takes the
        // click that folds the branch.
        for (const char* sign : {"add_bn", "del_bn"})    // W5Isaret shows what they are for
            if (const Ref<Node> part = rect->MyNode().FindChild(sign))
                Box::Of(*part)->SetPlace({{0, 0}, {0, 1}, {0, 0.5f}, {}, {RowLabelLeft, 0}});
        row.mark = Caption(rect, "W5Isaret", {6, 0, 22, RootRowH()}, "–",
                           {.size = MarkSize, .color = Skin::Gold, .bold = true, .align = Align::Center});
        row.plate =
            Img(Box::Create("W5KokCizgi", rect, {{0, 0}, {1, 0}, {0, 0}, {6, 0}, {-6 - 14, 1}}), Skin::Gold.WithAlpha(0.35f));
        label->Box().Stretch(RowLabelLeft, 0, RowLabelRight, 0);
        ZelkW5Ui::Body(label, RowTextSize, Skin::Gold, true)->SetOverflow(Overflow::Ellipsis);
    }
    // Rows can be made before or after dressing. Earlier ones wait in _rows for Dress, later ones
    // are styled here.
    if (Dressed())
        Restyle(row);
    _rows.push_back(row);
}

void ZelkW5QuestWin::Restyle(const Row& row)
{
    Skin::Style(row.label, RowTextSize, row.leaf ? Skin::Text : Skin::Gold, !row.leaf);
    Paint(row.hover, "satir_ustunde", Color().WithAlpha(0.3f));
    if (row.leaf) {
        Paint(row.plate, "satir_ustunde");
        Paint(row.crown, "ikon_tac");
    } else {
        Skin::Style(row.mark, MarkSize, Skin::Gold, true);
    }
}

void ZelkW5QuestWin::Dress()
{
    Skin::DressWindow(Win, "Q");
    Skin::DressTabs(Tabs);
    Skin::DressPanel(_listPlate);
    Skin::DressPanel(_rightPlate);
    Skin::DressScroll(ListBar);
    Skin::DressScroll(DetailBar);
    for (const auto& slot : RewardSlotsShown)
        Skin::DressSlot(slot);
    Paint(_divider, "ayrac");
    // The picture needs 5 in height where the plain line had 1. Half of the difference, 2, moves
    // it up so that its middle stays in place. The step is relative, so a second run would shift
    // it again.
    _divider->Box().SetHeight(5);
    _divider->Box().SetPosition(_divider->Box().Position() + Vec2{0, 2});

    // Adopted labels may be missing, unlike the footer's, which BuildFooter makes itself.
    if (_award)
        Skin::Style(_award, Skin::SizeHeading, Skin::Gold, true)->SetCharacterSpacing(1);
    if (_empty)
        Skin::Style(_empty, Skin::SizeBody, Skin::TextDim);
    // Uses StorySize as BuildDetail does, so dressing does not undo the larger text on phones.
    if (Legacy->DetailLabel)
        Skin::Style(Legacy->DetailLabel, StorySize(), Skin::Text)->SetLineSpacing(6);
    Skin::Style(_traceLabel, Skin::SizeBody, Skin::Text);
    Skin::DressButton(Abandon, Skin::Kademe::Tehlikeli, Skin::Boy::M, AbandonMinW);
    PlaceAbandon();

    if (const Ref<Box> tip = Legacy->TipBox) {
        // The tip's own frame would show around the new background, so it is hidden first.
        if (const Ref<Node> frame = tip->MyNode().FindChild("Cerceve"))
            frame->SetActive(false);
        Paint(tip->Find<Image>(), "ipucu");
        Skin::Style(tip->MyNode().FindChild("Metin")->Find<Label>(), Skin::SizeSmall, Skin::Text);
    }
    for (const Row& row : _rows)
        if (row.rt)
            Restyle(row);
}

}
