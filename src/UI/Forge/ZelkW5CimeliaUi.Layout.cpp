/*
 * Creates the controls of the window in code: three tabs, and one page box that holds both the
 * wake page and the compose page. Build() makes the frame and then calls BuildWake and
 * BuildCompose, which ends its own rows through BuildRows. The compose page has a box of its own
 * in ComposeRect, while the wake controls lie directly on the page and are gathered in _wakeParts.
 * Clicks are wired to the handlers here, but the changing texts are left empty for the refresh to
 * fill. BuildCompare makes a separate two-column window on demand.
 */
#include "UI/Forge/ZelkW5CimeliaUi.h"
#include "Base/Format.h"
#include "Base/Log.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkFaBaoGuide.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Forge/ZelkJiLianUi.h"
#include "UI/Forge/ZelkW5FaBaoGuide.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Fx/ZelkW5UiGfx.h"
#include "UI/W5Kit/ZelkW5Bar.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5KitYapi.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Wording.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace ZelkW5Pieces;
using Base::Format;
using ZelkW5Ui::Th;
namespace Kit = ZelkW5KitYapi;

namespace {

// Names for bare bool arguments: the first two for KeyButton, the last for the labels of Kit.
constexpr bool Primary = true, Plain = false, Gold = true;

// Created with size 0 by 0, so the caller has to place it afterwards, once the width its text
// needs is known.
Ref<ZelkW5Button> KeyButton(const Ref<Box>& parent, std::string_view name, std::string_view key, bool primary,
                            std::function<void()> click)
{
    return Kit::Button(parent, name, ZelkUiText::T(key), primary, std::move(click), 0, 0);
}

/// The two buttons at the foot of a page.
void PlaceFoot(const Ref<ZelkW5Button>& first, const Ref<ZelkW5Button>& second)
{
    // Centres the pair on the page. The first button gets 8 extra in width: texts of 100 and 90
    // give 108 + 8 + 90 = 206, and x is half of what PageW leaves.
    constexpr float y = 380, gap = 8;
    const float firstWidth = Kit::CommonWidth({first}) + gap, secondWidth = Kit::CommonWidth({second});
    const float x = (ZelkW5CimeliaUi::PageW - firstWidth - gap - secondWidth) / 2;
    ZelkW5Ui::PlaceTL(first->Rect(), x, y, firstWidth, Kit::BtnH);
    ZelkW5Ui::PlaceTL(second->Rect(), x + firstWidth + gap, y, secondWidth, Kit::BtnH);
}

// A wrapped text in a fixed area; what does not fit ends in an ellipsis instead of running into
// the controls below.
Ref<Label> Paragraph(const Ref<Box>& parent, std::string_view name, const Engine::Rect& at, const Color& color)
{
    const Ref<Label> label = Kit::Label(parent, name, at.X, at.Y, at.Width, at.Height, Align::TopLeft);
    label->SetColor(color);
    ZelkW5Ui::Wrap(label, true);
    label->SetOverflow(Engine::Ui::Overflow::Ellipsis);
    return label;
}

}

// Makes the window once and leaves it hidden. The frame has to come first, since tabs and page are
// children of WindowRect.
void ZelkW5CimeliaUi::Build()
{
    const Ref<ZelkUiWindow> window = Kit::Window(Scaled, "QX_CIMELIA_MAIN_DLG", Size, {0, 0.5f}, {0, 0.5f});
    WindowRect = &window->Rect();
    WindowRect->SetPosition({Th().safeEdge, 0});
    const Ref<Button> close = Kit::Header(window, ZelkUiText::T("W5.FABAO.TITLE"), "BN_CLOSE");
    CloseRect = Box::Of(close->MyNode());
    close->Clicked.Add([this] {
        // The guide hears of the click before the window is hidden.
        if (Items::ZelkFaBaoGuide* guide = ZelkW5FaBaoGuide::Model())
            guide->CloseClicked();
        Hide();
    });

    _tabs = {KeyButton(WindowRect, "BN_HuanXing", "W5.FABAO.TAB_WAKE", Primary, [this] { SetTab(Page::Wake); }),
             KeyButton(WindowRect, "BN_JiLian", "W5.FABAO.TAB_COMPOSE", Plain, [this] { ClickCompose(); }),
             KeyButton(WindowRect, "BN_JingYan", "W5.FABAO.TAB_STUDY", Plain, {})};
    // The tab's own click handler is empty, so the relay on its node answers a left click with the
    // warning.
    _tabs[2]->MyNode().Add<ZelkClickRelay>()->onLeft = [] { Warn(NotOpenText, "F2-D1.JINGYAN"); };    // it is never switched on
    // The tabs stand one below the other, at y 60, 108 and 156.
    for (size_t i = 0; i < _tabs.size(); i++)
        ZelkW5Ui::PlaceTL(_tabs[i]->Rect(), TabX, 60 + 48 * float(i), TabW, TabH);

    const Ref<Box> page = ZelkW5Ui::TL("Childdlg", WindowRect, PageX, PageY, PageW, PageH);
    ZelkW5Ui::Panel(page, /*shadow*/ false);
    BuildWake(page);
    BuildCompose(page);
    WindowRect->SetActive(false);

    KeepDressed();
    CloseOnEscape([this] { return Shown(); }, [this] { Hide(); });
    // If the other window for the same module already exists it is closed, so that the two are not
    // open side by side.
    if (Ui->JiLian)
        Ui->JiLian->ShowWin(false);
    Base::Log::Info("[W5-PANGU] kuruldu");
}

void ZelkW5CimeliaUi::BuildWake(const Ref<Box>& page)
{
    // The slot number is copied into both handlers, so each slot still reports its own x after the
    // loop.
    for (int32_t x = 0; x < SlotCount; x++) {
        SoulCell& slot = _slots[size_t(x)];
        slot = SoulCell::Framed(page, Format("Birth_Icon_{0}", x), SlotAt[size_t(x)],
                                std::bind_front(&ZelkW5CimeliaUi::ClickSlot, this, x),
                                std::bind_front(&ZelkW5CimeliaUi::Hover, this, x));
        slot.AddHatching();
        // Without a box of their own, the wake controls can be switched as a group only through
        // this list; a new control on this page belongs in it too.
        _wakeParts.push_back(&slot.frame->MyNode());
    }
    const Ref<Label> description = Paragraph(page, "ChildWin0", {14, 176, 276, 192}, Th().txt2);
    description->SetText(ZelkW5Wording::Text(DescText));
    PutBackButton = KeyButton(page, "BN_PUTBACK", "W5.FABAO.PUTBACK", Primary, [this] { ClickPutBack(); });
    FuKeButton = KeyButton(page, "BN_FuKe", "W5.FABAO.FUKE", Plain, [] { Warn(NotOpenText, "F2-D1.FUKE"); });
    PlaceFoot(PutBackButton, FuKeButton);
    _wakeParts.insert(_wakeParts.end(), {&description->MyNode(), &PutBackButton->MyNode(), &FuKeButton->MyNode()});
}

void ZelkW5CimeliaUi::BuildCompose(const Ref<Box>& page)
{
    // ComposeRect is set first because BuildRows, called further down, uses it as parent.
    const Ref<Box> panel = ComposeRect = ZelkW5Ui::Stretch("NUI_CIMELIA_COM", page);
    // The order gives the cell number: MAIN becomes 0 and ASS 1, as the click and hover handlers
    // expect.
    constexpr struct {
        const char* Name;
        float X;
    } cells[] = {{"MAIN", 62}, {"ASS", 201}};
    for (int32_t x = 0; const auto& [name, left] : cells) {
        _pair[size_t(x)] = SoulCell::Framed(panel, Format("ICON_{0}", name), {left, 14},
                                            std::bind_front(&ZelkW5CimeliaUi::ClickComposeSlot, this, x),
                                            std::bind_front(&ZelkW5CimeliaUi::ComposeHover, this, x));
        // Half of the 136 width is taken off the middle of the slot, which centres the caption
        // below it.
        Caption(panel, Format("TITLE_{0}", name), {left + Kit::Slot / 2 - 68, 56, 136, 20},
                ZelkUiText::T(Format("W5.FABAO.SLOT_{0}", name)),
                {.size = Th().sizeSecondary, .color = Th().txt2, .align = Align::Midline});
        x++;
    }
    _explain = Paragraph(panel, "comp_explain", {10, 76, 284, 38}, Color());

    // The order is fixed by RefreshCompose, which writes to _values by index: the count, the next
    // star, the experience needed and the experience owned.
    constexpr struct {
        const char *Caption, *Value;
        uint32_t Text;
    } lines[] = {{"LABEL_PROESS", "UPLEVEL_NUM", CountCaption},
                 {"tit_lv", "Label_lv", StarCaption},
                 {"tit_EXP", "NEED_MONEY_TIPS", NeedExpCaption},
                 {"tit_ALLEXP", "Label_ALLEXP", AllExpCaption}};
    for (size_t i = 0; i < _values.size(); i++) {
        const float y = 116 + 20 * float(i);
        Kit::Label(panel, lines[i].Caption, 14, y, 178, 20)->SetText(ZelkW5Wording::Text(lines[i].Text));
        _values[i] = Kit::Label(panel, lines[i].Value, 196, y, 94, 20);
    }

    PreviewButton = KeyButton(panel, "BN_SHENGXINGYULAN", "W5.FABAO.PREVIEW", Plain, [this] { ClickPreview(); });
    const float previewWidth = Kit::CommonWidth({PreviewButton});
    // Right-aligned with the values above, which end at 196 + 94 = 290; a button 80 wide starts at
    // 210.
    ZelkW5Ui::PlaceTL(PreviewButton->Rect(), 290 - previewWidth, 200, previewWidth, Kit::BtnH);
    BuildRows();

    ComposePutBackButton = KeyButton(panel, "BN_PUTBACK", "W5.FABAO.PUTBACK", Plain, [this] { ClickComposePutBack(); });
    ComposeOkButton = KeyButton(panel, "Bn_OK", "W5.FABAO.COMPOSE_OK", Primary, [this] { ClickOk(); });
    PlaceFoot(ComposePutBackButton, ComposeOkButton);
    // Stays off until RefreshCompose finds both cells filled.
    ComposeOkButton->button->SetInteractable(false);
    panel->SetActive(false);
}

// Makes all rows up front and hides them; RebuildRows later just changes and shows them, so
// nothing is created while items move.
void ZelkW5CimeliaUi::BuildRows()
{
    constexpr int32_t badgeAnimation = 141;
    Kit::Label(ComposeRect, "title_arr_name", 14, 230, 166, 20)->SetText(ZelkW5Wording::Text(RowsCaption));
    Kit::Label(ComposeRect, "arr_stat_title", 186, 230, 104, 20)->SetText(ZelkW5Wording::Text(RateCaption));
    for (size_t i = 0; i < RowCount; i++) {
        const float y = 252 + 24 * float(i);
        CompRow& row = _rows[i];
        row.label = Kit::Label(ComposeRect, Format("Label_Bottom_{0}", i), 14, y, 166, 20);
        row.bar = ZelkW5Bar::Create(Area(ComposeRect, Format("arr_stat_{0}", i), {186, y + 2, 104, 16}), nullptr, MatchRed,
                                    /*textSize*/ 11);
        row.label->MyNode().SetActive(false);
        row.bar->MyNode().SetActive(false);

        const Ref<Box> badge = Area(ComposeRect, Format("PiPeiGfx_{0}", i), {191, y, 66, 22});
        // The badge is kept only if its animation could be started. If not, the box is destroyed
        // and row.badge stays null, so code that uses the badge must allow for that.
        if (ZelkW5UiGfx::Play(ZelkW5Ui::Img(badge, Color()), badgeAnimation))
            (row.badge = badge)->SetActive(false);
        else
            badge->MyNode().DestroyNow();
    }
}

// Makes a window with two columns of names and values, and optionally a head with name and star.
// It is returned hidden, and the caller fills and shows it.
ZelkW5CimeliaUi::Compare ZelkW5CimeliaUi::BuildCompare(std::string_view name, std::string_view titleKey, bool nameLine,
                                                       std::function<void()> close)
{
    constexpr float line = 22;
    // The head with name and star takes 54 more: with a header height of 40 the rows start at 104
    // instead of 50, and the window grows by the same amount.
    const float head = Kit::HeaderH(), top = head + 10 + (nameLine ? 54 : 0);
    const Ref<ZelkUiWindow> window = Kit::Window(Scaled, name, {452, top + line * RowCount + 14}, {0.5f, 0.5f}, {0.5f, 0.5f});
    Kit::Header(window, ZelkUiText::T(titleKey), "CIM_CLOSE")->Clicked.Add(std::move(close));

    Compare panel;
    const Ref<Box> box = panel.Rect = &window->Rect();
    ZelkW5OverlayLayer::Make(box, -10);
    panel.Name = Kit::Label(box, "BK_label1_2", 102, head + 8, 150, line, Align::MidlineLeft, Gold);
    panel.Star = Kit::Label(box, "BK_label1_4", 388, head + 8, 50, line, Align::MidlineLeft, Gold);
    // Both labels exist even without the head and are merely hidden, so users of Compare need no
    // null check for them.
    panel.Name->MyNode().SetActive(nameLine);
    panel.Star->MyNode().SetActive(nameLine);
    if (nameLine) {
        Kit::Label(box, "BK_label1_1", 14, head + 8, 84, line)->SetText(ZelkUiText::T("W5.FABAO.STAR_NAME"));
        Kit::Label(box, "BK_label1_3", 258, head + 8, 124, line, Align::MidlineRight)
            ->SetText(ZelkUiText::T("W5.FABAO.STAR_LEVEL"));
        Kit::Label(box, "BK_title", 14, head + 34, 424, line, Align::Midline)->SetText(ZelkUiText::T("W5.FABAO.STAR_HEAD"));
    }
    // Control names count from 1 on the left and go on after RowCount on the right: with 6 rows,
    // the left has 1 to 6 and the right 7 to 12.
    for (size_t i = 0; i < RowCount; i++) {
        const float y = top + line * float(i);
        panel.LeftName[i] = Kit::Label(box, Format("BK_label3_{0}", i + 1), 14, y, 118, line);
        panel.LeftValue[i] = Kit::Label(box, Format("BK_label4_{0}", i + 1), 138, y, 86, line);
        panel.RightName[i] = Kit::Label(box, Format("BK_label3_{0}", i + 1 + RowCount), 236, y, 118, line);
        panel.RightValue[i] =
            Kit::Label(box, Format("BK_label4_{0}", i + 1 + RowCount), 360, y, 86, line, Align::MidlineLeft, Gold);
    }
    box->SetActive(false);
    return panel;
}

}
