/*
 * Lays out the two windows, one for making a reel and one for giving its level to equipment. Build
 * creates both, then hooks them up to Escape and to the window registry. Each builder sets the
 * pane's panel number first, because the buttons copy it, and then adds pictures, cells, buttons
 * and texts at fixed positions. Cells are numbered in the order in which they are added, so that
 * order is part of the behaviour. Button presses reach Click with the panel number and a short
 * name.
 */
#include "UI/Items/ZelkW5ImpartUi.h"
#include "Base/Log.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkImpart.h"
#include "Presentation/ZelkSheets.h"
#include "UI/Kit/ZelkWindowKinds.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Wording.h"

namespace Zelk::UI {

using Items::ZelkImpart;
using SheetArt::Pic;
using SheetArt::Word;
using ZelkW5Ui::TL;

namespace {

constexpr int32_t ControlSheet = 18;

SheetArt::Picture Art(std::string_view name) { return ZelkSheets::Named(61, name); }
SheetArt::Picture GuiBao() { return ZelkSheets::Named(696, "QX_PIC_BN_NAME_GUIBAO"); }

/// Each with its y and its width.
void AddRules(const Ref<Box>& win, std::initializer_list<Vec2> rules)
{
    // Numbers only the names, ChildWin0 onwards in list order. An entry {235, 369} becomes a line
    // at x 30, y 235, 369 wide and 1 high.
    int32_t number = 0;
    for (const Vec2& rule : rules)
        Pic(win, "ChildWin" + std::to_string(number++), ZelkSheets::Named(ControlSheet, "HENGTIAO_BK"), {30, rule.X})
            ->Box()
            .SetSize({rule.Y, 1});
}

}

// Tests one picture from each of two sheets; the other pictures and those of ControlSheet are not
// tested.
bool ZelkW5ImpartUi::ArtLoaded() { return Art("PIC_IMPART_REEL_BG") && GuiBao(); }

void ZelkW5ImpartUi::Build()
{
    // Both windows must exist before the loop below, which hands their win to the registry.
    BuildImpart();
    BuildInherit();
    KeepDressed();
    // The second function dereferences TopPage() and so relies on the first having found an open
    // page. With both open, the one opened last closes first.
    CloseOnEscape([this] { return TopPage() != nullptr; }, [this] { Hide(*TopPage()); });
    // The lambdas keep pointers to the members _imp and _inh, so they hold only as long as this
    // object lives. Closing goes through Hide(Pane&), so that the module hears of it.
    for (Pane* pane : {&_imp, &_inh})
        ZelkWindowKinds::RegisterLeft(
            pane->win, [pane](const Ref<Node>& node) { return node == &pane->win->MyNode(); }, [pane] { return pane->Open(); },
            [this, pane] { Hide(*pane); });
    Base::Log::Info("[W5-AKTARIM] kuruldu");
}

void ZelkW5ImpartUi::AddCell(Pane& pane, Vec2 at)
{
    // The count before adding is the number of the new cell, so the first is ICON_ITEM_0 and its
    // picture ICON_ITEM_0_BACK.
    const std::string name = "ICON_ITEM_" + std::to_string(pane.cells.size());
    Pic(pane.win, name + "_BACK", Art("PIC_XX_BOX"), at);
    pane.AddCell(name, at, 44, Ui);
}

void ZelkW5ImpartUi::AddButton(const Pane& pane, const Ref<Box>& place, const char* click)
{
    // The close button has its own set of pictures, whose fourth state ends in HU where the other
    // set has HUI. The name for UP is thus PIC_QQ_CLOSE3_UP or WUPINZHENGLI_3_UP.
    const bool closes = std::string_view(click) == "close";
    const auto of = [&](const char* state) {
        return ZelkSheets::Named(ControlSheet, (closes ? "PIC_QQ_CLOSE3_" : "WUPINZHENGLI_3_") + std::string(state));
    };
    // Only the pointer click is captured, so callers must pass a string that outlives the button,
    // such as a literal. The panel number is copied here, and a later change to pane.panel would
    // not reach the button.
    SheetArt::PicBtn(place, {of("UP"), of("DOWN"), of("LIGHT"), of(closes ? "HU" : "HUI")},
                     [this, panel = pane.panel, click] { Click(panel, click); });
}

void ZelkW5ImpartUi::BuildImpart()
{
    _imp.panel = ZelkImpart::ImpartPanel;
    _imp.BuildWindow(Scaled, "W5Aktarim_Aritma", WinSize);
    const Ref<Box> win = _imp.win;
    SheetArt::Ground(win, "PIC_BG", Art("PIC_IMPART_REEL_BG"));
    Pic(win, "PIC_TISHI_0", Art("PIC_IMPART_REEL_BG_2"), {0, 40});
    Pic(win, "PIC_TISHI_1", Art("PIC_IMPART_REEL_BG_1"), {0, 53});
    Pic(win, "PIC_Impart_BG_Long", Art("PIC_IMPART_REEL_BG_3"), {206, 74});
    Pic(win, "PIC_Impart_BG_Lianzhi", Art("PIC_IMPART_REEL_BG_4"), {226, 115});
    // The order gives the cell numbers, not the place on screen: the result is cell 1 although it
    // stands furthest right, and the card is cell 2.
    for (const Vec2 at : {Vec2{56, 123}, {311, 123}, {136, 123}})    // equipment, result, card
        AddCell(_imp, at);
    AddButton(_imp, TL("BN_CLOSE", win, 373, 8, 26, 22), "close");
    AddButton(_imp, TL("BN_ITEM_GUIBAO", win, 219, 264, 77, 25), "bag");
    AddButton(_imp, TL("BN_OK", win, 306, 264, 77, 25), "ok");
    // The button words are placed 2 units inside their buttons: 306 + 2 = 308, and 77 - 4 = 73
    // wide.
    Word(TL("PIC_QUEDING", win, 308, 264, 73, 25), "W5.AKTARIM.WORK", 13);
    Word(TL("PIC_GUIBAO", win, 221, 264, 73, 25), "W5.AKTARIM.TO_BAG", 13);
    Word(TL("PIC_TITLE", win, 122, 7, 158, 29), "W5.AKTARIM.TITLE", 18);
    _imp.tishi0 = SheetArt::Text(TL("Label_Tishi_0", win, 30, 44, 352, 20));
    _imp.tishi1 = SheetArt::Text(TL("Label_Tishi_1", win, 30, 238, 347, 20));
    _imp.caption = SheetArt::Paragraph(TL("Label_Caption", win, 30, 297, 353, 155));
    AddRules(win, {{235, 369}, {260, 367}, {291, 369}, {40, 369}, {67, 369}});
    _imp.tishi0->SetText(ZelkW5Wording::Text(ZelkImpart::ImpartHintText));
    // Only the first text: RefreshData replaces it with the current cost once the pane is open.
    _imp.tishi1->SetText(ZelkW5Wording::Text(ZelkImpart::ImpartCostTitle));
    _imp.caption->SetText(ZelkW5Wording::Text(ZelkImpart::ImpartCaption));
}

void ZelkW5ImpartUi::BuildInherit()
{
    // Has to precede AddButton, or the buttons would carry another panel number and Click would
    // act on the wrong pane.
    _inh.panel = ZelkImpart::InheritPanel;
    _inh.BuildWindow(Scaled, "W5Aktarim_Aktar", WinSize);
    const Ref<Box> win = _inh.win;
    SheetArt::Ground(win, "PIC_BG", Art("PIC_IMPART_REEL_BG"));
    Pic(win, "PIC_IMPART_ITEM_REFINE_BG1", Art("PIC_IMPART_REEL_BG_1"), {9, 52});
    Pic(win, "PIC_IMPART_ITEM_REFINE_BG2", Art("PIC_IMPART_REEL_BG_3"), {188, 69});
    Pic(win, "PIC_IMPART_ITEMREFINE_BG3", Art("PIC_IMPART_ITEMREFINE_BG3"), {213, 108});
    Pic(win, "PIC_IMPART_ITEM_REFINE_TISHI", Art("PIC_IMPART_REEL_BG_2"), {0, 39});
    AddButton(_inh, TL("BN_IMPART", win, 323, 239, 77, 25), "ok");
    AddButton(_inh, TL("BN_GUIBAO", win, 237, 239, 77, 25), "bag");
    // Here the reel is cell 1 and the result cell 2, unlike in the other window, so cell numbers
    // cannot be shared between the panes.
    for (const Vec2 at : {Vec2{57, 120}, {138, 120}, {300, 119}})    // equipment, reel, result
        AddCell(_inh, at);
    Word(TL("PIC_TITLE", win, 125, 6, 160, 29), "W5.AKTARIM.INHERIT", 18);
    AddButton(_inh, TL("BN_CLOSE", win, 371, 9, 27, 23), "close");
    // No tishi1 is made for this pane. It stays null, and Text() answers such a label with an
    // empty string.
    _inh.caption = SheetArt::Paragraph(TL("Label_Caption", win, 16, 276, 375, 171));
    _inh.tishi0 = SheetArt::Text(TL("Label_Tishi", win, 30, 43, 353, 20));
    AddRules(win, {{234, 348}, {40, 369}, {269, 369}});
    Word(TL("PIC_GUIBAO", win, 239, 239, 73, 25), "W5.AKTARIM.TO_BAG", 13);
    Word(TL("PIC_IMPART", win, 325, 239, 73, 25), "W5.AKTARIM.INHERIT", 13);
    _inh.tishi0->SetText(ZelkW5Wording::Text(ZelkImpart::InheritHintText));
    _inh.caption->SetText(ZelkW5Wording::Text(ZelkImpart::InheritCaption));
}

}
