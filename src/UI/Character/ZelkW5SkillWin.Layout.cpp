/*
 * Builds the skills window in code and puts the skin on it afterwards. Create makes the window,
 * has the list, the strip, the stage cards and the detail panel built into its body, hides the
 * older window and registers Dress for when the skin is there. The Build methods give each part a
 * plain look that works without the skin; the Dress methods then replace sprites, styles and some
 * places, so a change of layout often has to be made in both. The older window object stays in use
 * behind it for closing and dragging.
 */
#include "UI/Character/ZelkW5SkillWin.h"

#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Font.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Character/ZelkSkillUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5MoneyRow.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Slot.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Tooltip.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"

namespace Zelk::UI {

using namespace ZelkW5Ui;
using ZelkW5Pieces::Caption;
namespace Skin = ZelkW5Skin;

namespace {

constexpr Color PlateColor{0, 0, 0, 0.35f}, ValueGold{246 / 255.0f, 200 / 255.0f, 0};
// Indexed by stage in BuildStage, so it needs at least as many entries as SkillTexts::Stages.
constexpr uint32_t RankTexts[] = {92471, 92309, 92310};

Ref<Box> Region(std::string_view name, const Ref<Box>& parent, const Engine::Rect& area)
{
    return TL(name, parent, area.X, area.Y, area.Width, area.Height);
}

// Text that does not fit is cut. BuildDetail uses it for the description too and then turns
// wrapping on.
Ref<Label> OneLine(const Ref<Box>& box, float size, const Color& color, Align align)
{
    return Caption(box, "", {.size = size, .color = color, .align = align, .cut = true});
}

void StyleCaption(const Ref<Label>& label)
{
    Skin::Style(label, ZelkW5Mobil::Legible(Skin::SizeSmall), Skin::Gold, true)->SetCharacterSpacing(1);
}

// The dark outline keeps the number readable on top of the icon.
void StyleLevel(const Ref<Label>& label) { Skin::Style(label, Skin::SizeMin, {}, true)->SetOutline(0.2f, {0, 0, 0}); }

Ref<Label> LevelIn(const Ref<Box>& box)
{
    const Ref<Label> label =
        Caption(box, "", {.size = ZelkW5Mobil::Legible(Skin::SizeMin), .bold = true, .align = Align::BottomRight});
    label->SetOutline(0.2f, {0, 0, 0});
    return label;
}

// The icon takes the pointer and the slot listens on the icon's node, because tips, clicks and
// drags are all hung there. With PointerTarget off none of them would be reached.
Ref<ZelkW5Slot> IconCell(const Ref<Box>& parent, float x, float y, float size)
{
    const Ref<ZelkW5Slot> cell = ZelkW5Slot::Create(parent, "Simge", x, y, size, std::nullopt, true);
    cell->overlay->SetEnabled(false);
    cell->icon->PointerTarget = true;
    cell->ListenOn(&cell->icon->MyNode());
    return cell;
}

Ref<Image> CheckMark(const Ref<Box>& box, const Color& color)
{
    const Ref<Image> mark = Img(box, Th().win->tick, color);
    mark->SetKeepsAspect(true);
    return mark;
}

// If the skin has no star, the tick set by CheckMark stays.
void UseStar(Image& mark)
{
    if (const auto star = Skin::S("ikon_yildiz"))
        mark.SetSprite(star);
}

}

float ZelkW5SkillWin::W() { return Skin::WindowSize(Skin::Boy::M).X; }
float ZelkW5SkillWin::H() { return Skin::WindowSize(Skin::Boy::M).Y; }

// Gives null, before anything is made, if the parent, the older window object or its Win is
// missing. The host may be null: the window then has no tooltip to use and Dress leaves the tip
// alone.
std::unique_ptr<ZelkW5SkillWin> ZelkW5SkillWin::Create(const Ref<Box>& parent, const Ref<ZelkSkillUi>& legacy,
                                                       const Ref<ZelkW5Windows>& host)
{
    if (!parent || !legacy || !legacy->Win)
        return nullptr;
    auto made = std::make_unique<ZelkW5SkillWin>();
    // Refers to the object on the heap, so the callbacks that capture it stay valid when the
    // unique_ptr is moved to the caller. They must not run once that object is gone.
    ZelkW5SkillWin& my = *made;
    my._host = host;
    my._legacy = legacy;
    my._tip = host ? host->Tip : nullptr;
    my.Win = ZelkW5Window::Create(parent, "W5Beceri", "W5.TIP.SKILLS", {W(), H()});
    my.Win->MyNode().SetActive(true);
    my.Win->Body->SetOffsets({}, {});
    // Closing goes through the older window object, so its own closing steps still run.
    my.Win->CloseRequest = [legacy] { legacy->CloseWindow(); };
    Skin::Centre(my.Win);

    my.Tabs = Skin::Tabs(my.Win->Body, {Skin::Pad, TabY}, W() - 2 * Skin::Pad,
                         {ZelkUiText::T("W5.WIN.SKILL_CLASS"), ZelkUiText::T("W5.WIN.SKILL_OTHER")}, 160);
    // The choice was made in the other tab's list, so it is dropped. The contents are only marked
    // here, not drawn at once.
    my._tabChanged = my.Tabs->Changed.Subscribe([&my](int) {
        my.Selected = -1;
        my._refresh.Mark();
    });
    my.BuildList();
    my.BuildStrip();
    for (int32_t k = 0; k < SkillTexts::Stages; k++)
        my._stages[size_t(k)] = my.BuildStage(k);
    my.BuildDetail();

    ZelkW5Windows::HideLegacy(&legacy->Win->MyNode());
    // Gives the new window's area only while it is open, so a closed one claims no hits. It holds
    // its own reference to the window and does not depend on this object.
    legacy->SkinHitPanels = [window = my.Win] {
        return window && window->IsOpen() ? std::vector{window->Rect()} : std::vector<Ref<Box>>();
    };
    // Must come after all parts are built, because Dress touches every one of them and may be run
    // as soon as it is registered.
    my.WhenDressed([&my] { my.Dress(); });
    my.Win->MyNode().SetActive(false);
    return made;
}

void ZelkW5SkillWin::BuildList()
{
    ListPanel = Region("Liste", Win->Body, ListRect());
    _listPlate = Img(ListPanel, PlateColor);
    Ref<Engine::Ui::ScrollView> scroll;
    _content = ZelkW5Ui::ScrollView(ListPanel, scroll, RowH, true);
    // The 20 left free on the right keeps the rows clear of the scroll bar, which is 10 wide and
    // set 5 in from the edge.
    scroll->Viewport()->SetOffsets({6, 6}, {-20, -6});
    _listBar = scroll->VerticalBar();
    Box& bar = *Box::Of(_listBar->MyNode());
    bar.SetWidth(10);
    bar.SetPosition({-5, bar.Position().Y});
}

// The index is a place in the list and not a skill. Click and tip look the skill up by that place
// when they run, so a row can be given other contents without being wired again.
ZelkW5SkillWin::RowView ZelkW5SkillWin::BuildRow(size_t i)
{
    RowView row;
    // Rows follow each other at steps of RowH and are 4 shorter, which leaves the gap between
    // them: row 3 starts at three times RowH.
    row.rect = TopStrip(Base::Format("Satir{0}", i), _content, 0, 0, RowH * float(i), RowH - 4);
    row.bg = Img(row.rect, {0, 0, 0, 0.01f});
    row.bg->SetKind(Engine::Ui::ImageKind::Sliced);
    row.hover = Img(Stretch("W5Ustunde", row.rect), {1, 1, 1, 0.06f});
    row.hover->SetEnabled(false);
    row.rect->Add<ZelkW5SkinRowHover>()->plate = row.hover;
    row.accent = Img(TL("W5Vurgu", row.rect, 0, 4, 3, RowH - 12), Skin::GoldHi);
    row.slot = IconCell(row.rect, 10, 6, RowSlot);
    row.lvl = LevelIn(TL("Sv", row.slot->Rect(), 22, 29, 23, 17));
    row.mark = CheckMark(TL("Ogrenilebilir", row.rect, 4, 3, 18, 18), Skin::Good);
    row.name = OneLine(TL("Ad", row.rect, 70, 0, 190, 60), Skin::SizeBody, NameCol, Align::MidlineLeft);

    MakeClickable(row.rect, [this, i] { ClickRow(i); });
    ZelkW5TipOn::AddRich(&row.slot->icon->Box(), _tip, [this, i] { return RowTip(i); });
    // Added disabled, so a row cannot be dragged until the component is switched on. Its owner is
    // the older window object, which handles the drag.
    row.drag = row.slot->icon->MyNode().AddDisabled<ZelkSkillDrag>();
    row.drag->owner = _legacy;
    row.drag->icon = row.slot->icon;
    // Dress only reaches the rows that exist when it runs. A row made later has to dress itself or
    // it would keep the plain look.
    if (Dressed())
        DressRow(row);
    return row;
}

void ZelkW5SkillWin::BuildStrip()
{
    // The money starts 12 after the experience plate, 250 + 12 = 262, and takes the rest of the
    // width. Both numbers have to change together.
    constexpr float expWidth = 250, moneyX = 262;
    StripPanel = Region("Serit", Win->Body, StripRect());
    const Ref<Box> experience = TL("Tecrube", StripPanel, 0, 0, expWidth, StripH);
    _expPlate = Img(experience, {0, 0, 0, 0.28f});
    _expCap = Caption(experience, "Ad", {12, 5, 120, 24}, Capitals("W5.TIP.EXP"),
                      {.size = Skin::SizeSmall, .color = Skin::Gold, .bold = true});
    _expCap->SetCharacterSpacing(1);
    _exp = Caption(TR("Deger", experience, 12, 5, 110, 24), "",
                   {.size = Skin::SizeNumber, .color = ValueGold, .bold = true, .align = Align::MidlineRight});
    Money = ZelkW5MoneyRow::Create(TL("Para", StripPanel, moneyX, 0, RightW() - moneyX, StripH), Capitals("W5.WIN.MONEY_FREE"),
                                   70, _tip);
}

// The index is zero-based and must stay below SkillTexts::Stages, since it picks the rank text and
// the card's place.
ZelkW5SkillWin::Stage ZelkW5SkillWin::BuildStage(int32_t k)
{
    Stage stage;
    stage.card = Region(Base::Format("Asama{0}", k), Win->Body, CardRect(k));
    stage.plate = Img(stage.card, PlateColor);
    stage.rank = Caption(stage.card, "Sira", {8, 10, CardW() - 16, 20}, Up(ZelkNoticeOut::T(RankTexts[k])),
                         {.size = Skin::SizeSmall, .color = Skin::Gold, .bold = true, .align = Align::Center});
    stage.rank->SetCharacterSpacing(1);
    stage.slot = IconCell(stage.card, (CardW() - StageSlot) / 2, 38, StageSlot);
    stage.lvl = LevelIn(TL("Sv", stage.slot->Rect(), 28, 36, 24, 18));
    stage.name = OneLine(TL("Ad", stage.card, 8, 100, CardW() - 16, 24), Skin::SizeBody, NameCol, Align::Center);
    stage.done = CheckMark(TR("Bitti", stage.card, 8, 8, 18, 18), Skin::GoldHi);
    // The button on each card calls the same AskLearn without its index, so what is asked for does
    // not depend on which card was pressed.
    stage.study = ZelkW5Button::Create(
        stage.card, Base::Format("Ogren{0}", k), "+", ZelkW5Button::Kind::Primary, [this] { AskLearn(); }, StudyW);
    PlaceStudy(stage);

    Node& icon = stage.slot->icon->MyNode();
    // The handler keeps a plain pointer to this object, so the card must not outlive it.
    icon.Add<ZelkW5StageClick>()->Init(this, k);
    ZelkW5TipOn::AddRich(Box::Of(icon), _tip, [this, k] { return StageTip(k); });
    stage.drag = icon.AddDisabled<ZelkSkillRow>();
    stage.drag->owner = _legacy;
    stage.drag->icon = stage.slot->icon;
    return stage;
}

// Centres the button and keeps its lower edge at 164 whatever its height: one 40 high starts at
// 124. DressStage calls it again after DressButton, so that this place and letter size are the
// ones that hold.
void ZelkW5SkillWin::PlaceStudy(const Stage& stage)
{
    const float height = Skin::ButtonHeight(Skin::Boy::S);
    PlaceTL(stage.study->Rect(), (CardW() - StudyW) / 2, 164 - height, StudyW, height);
    ZelkW5Pieces::SetLetters(*stage.study, {.size = 20});
}

void ZelkW5SkillWin::BuildDetail()
{
    DetailPanel = Region("Ayrinti", Win->Body, DetailRect());
    _detailPlate = Img(DetailPanel, PlateColor);
    _name = OneLine(TL("Ad", DetailPanel, 18, 12, RightW() - 36, 30), Skin::SizeTitle, Skin::GoldHi, Align::MidlineLeft);
    _divider = Img(TL("Ayrac", DetailPanel, 14, 48, RightW() - 28, 1), Skin::Gold.WithAlpha(0.35f));
    _desc = OneLine(Stretch("Tanim", DetailPanel, 18, 60, 18, 12), Skin::SizeBody, Skin::Text, Align::TopLeft);
    _desc->SetWrap(true);
    _desc->SetLineSpacing(6);
}

// ---- the skin

void ZelkW5SkillWin::Dress()
{
    // Dressing overwrites colours and sprites, so the contents are marked to be drawn again on top
    // of the new look.
    _refresh.Mark();
    Skin::DressWindow(Win, "K");
    Skin::DressTabs(Tabs);
    Skin::DressPanel(_listPlate);
    Skin::DressPanel(_detailPlate);
    Skin::DressPanel(_expPlate, true);
    Skin::DressScroll(_listBar);
    DressMoney(Money);
    // Without the sprite the thin gold line from BuildDetail stays. With it the gold tint is
    // dropped and the line becomes 5 high instead of 1.
    if (const auto line = Skin::S("ayrac")) {
        _divider->SetSprite(line);
        _divider->SetColor({});
        PlaceTL(&_divider->Box(), 14, 50, RightW() - 28, 5);
    }
    Skin::Style(_name, Skin::SizeTitle, Skin::GoldHi);
    Skin::Style(_desc, Skin::SizeBody, Skin::Text)->SetLineSpacing(6);
    StyleCaption(_expCap);
    Skin::Style(_exp, Skin::SizeNumber, ValueGold, true);
    std::ranges::for_each(_stages, DressStage);
    // Covers the rows made so far; BuildRow takes care of later ones.
    std::ranges::for_each(_rows, DressRow);
    if (_host)
        DressTip(_host->Scaled);
}

void ZelkW5SkillWin::DressStage(const Stage& stage)
{
    Skin::DressPanel(stage.plate);
    Skin::DressSlot(stage.slot);
    StyleCaption(stage.rank);
    Skin::Style(stage.name, Skin::SizeBody, NameCol);
    StyleLevel(stage.lvl);
    Skin::DressButton(stage.study, Skin::Kademe::Birincil, Skin::Boy::S, StudyW);
    PlaceStudy(stage);
    UseStar(*stage.done);
}

void ZelkW5SkillWin::DressRow(const RowView& row)
{
    Skin::DressSlot(row.slot);
    Skin::Style(row.name, Skin::SizeBody, NameCol);
    StyleLevel(row.lvl);
    UseStar(*row.mark);
    // The skin's sprite is shown at 0.3 opacity where the plain white plate has 0.06. Without the
    // sprite the plate is left as built.
    if (const auto light = Skin::S("satir_ustunde")) {
        row.hover->SetSprite(light);
        row.hover->SetKind(Engine::Ui::ImageKind::Sliced);
        row.hover->SetColor({1, 1, 1, 0.3f});
    }
}

// Does nothing for a null row or while the skin is off, so it can be called without checking
// either first.
void ZelkW5SkillWin::DressMoney(const Ref<ZelkW5MoneyRow>& row)
{
    if (!row || !Skin::On())
        return;
    Skin::DressPanel(row->MyNode().Find<Image>(), true);
    // The text is read before the label is restyled and written back afterwards in capitals.
    const std::string caption = Up(row->caption->ShownText());
    StyleCaption(PlainName(row->caption));
    row->caption->SetText(caption);
    row->caption->Box().SetPosition({12, row->caption->Box().Position().Y});
    for (const Ref<Label>& amount : {row->gold, row->silver, row->copper})
        Skin::Style(amount, Skin::SizeNumber, ValueGold, true)->SetAlign(Align::MidlineRight);
    // The same height of 24, and for the caption the same 12 from the left, as the experience
    // caption beside it, so both halves of the strip line up.
    for (const Ref<Label>& label : {row->caption, row->gold, row->silver, row->copper})
        label->Box().SetHeight(24);
}

void ZelkW5SkillWin::DressTip(const Ref<Box>& scaled)
{
    const Ref<Node> box = scaled->MyNode().FindChild(ZelkW5Tooltip::BoxName);
    // Stays null if the tooltip's box, the skin's sprite or the box's image is missing, and the
    // tooltip then keeps its look.
    const Ref<Image> ground = box && Skin::S("ipucu") ? box->Find<Image>() : nullptr;
    if (!ground)
        return;
    ground->SetSprite(Skin::S("ipucu"));
    ground->SetKind(Engine::Ui::ImageKind::Sliced);
    ground->SetColor({});
    const Ref<Label> text = box->FindBelow<Label>(true);
    // A label that already has the body font counts as dressed, so repeated calls do not style it
    // or set its margins again.
    if (text && text->Style().Font != Skin::BodyFont())
        Skin::Style(text, Skin::SizeSmall, Skin::Text)->Box().SetOffsets({12, 8}, {-12, -8});
}

}
