/*
 * Builds the war flag window: its grounds, the stars, the attribute rows, the payment part and the
 * buttons. Build sets _pane.win first, because the other steps hang their pieces on it, and the
 * pieces that change later are kept in members. The value labels begin empty; Redraw and OnTrained
 * fill them. Places are counted from the window's top left corner, and a phone gets other columns,
 * more room between the payment rows and a taller window.
 */
#include "UI/Services/ZelkW5WarFlagUi.h"
#include "Base/Log.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Texts/ZelkUiText.h"
#include "Presentation/ZelkSheets.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5KitYapi.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Tooltip.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

using ZelkW5Pieces::Caption;
using ZelkW5Ui::TL;
namespace Kit = ZelkW5KitYapi;

namespace {

// Picture looks its FL_ names up in this sheet, and ArtLoaded asks the same one.
constexpr int32_t Sheet = 755;

Ref<Image> Picture(const Ref<Box>& win, const std::string& name, const char* picture, Vec2 at)
{
    return SheetArt::Pic(win, name, ZelkSheets::Named(Sheet, picture), at);
}

void Strip(const Ref<Box>& place, float alpha) { ZelkW5Ui::Img(place, Color{0, 0, 0, alpha}); }

Ref<Label> GoldWord(const Ref<Box>& place, const char* key)
{
    return Caption(place, ZelkUiText::T(key), {.size = ZelkW5Ui::Th().sizeSecondary, .color = ZelkW5Ui::Th().gold, .cut = true});
}

Ref<Label> Value(const Ref<Box>& place, const Color& color = {})
{
    return Caption(place, "", {.size = 12, .color = color, .minSize = 9});
}

/// Gives its mark.
Ref<Image> CheckBox(const Ref<Box>& win, const char* name, Vec2 at, std::function<void()> click)
{
    const ZelkW5Theme& look = ZelkW5Ui::Th();
    // Centres a square of rowH in an area of 30 by 26 that begins at the given point. With a rowH
    // of 20 the square stands 5 to the right and 3 down.
    const Ref<Box> box = TL(name, win, (30 - look.rowH) / 2 + at.X, (26 - look.rowH) / 2 + at.Y, look.rowH, look.rowH);
    // Without a window skin both pictures are null, and plain theme colours stand in for them
    // below.
    const auto ground = look.win ? look.win->checkBg : nullptr, tick = look.win ? look.win->checkMark : nullptr;
    ZelkW5Ui::Img(box, ground, ground ? Color() : look.line)->PointerTarget = true;
    box->Add<Button>()->Clicked.Add(std::move(click));
    // Lies 2 inside the square on each side. Boxes later turns this image on and off, while the
    // ground below it stays.
    const Ref<Image> mark = ZelkW5Ui::Img(ZelkW5Ui::Stretch("Isaret", box, 2, 2, 2, 2), tick, tick ? Color() : look.goldHi);
    mark->SetKeepsAspect(true);
    return mark;
}

// 430 by 444, or 430 by 470 on a phone. BuildButtons measures from this height too, so the buttons
// move down with the lower edge.
Vec2 WarFlagSize() { return ZelkW5WarFlagUi::Win + Vec2{0, ZelkW5Mobil::On() ? 26.0f : 0}; }

/// From the left edge of the window. A phone's letters are larger, and names take more of a row.
struct Columns {
    float Name = 42, NameW = 71, NewNameW = 71, NewValue = 285, NewValueW = 76, Arrow = 370;
    // The strips must not run into each other. On the left, names end at 42 + 71 = 113, or 16 + 97
    // = 113 on a phone, just before the value strip at 114. On the right, phone names end at 213 +
    // 97 = 310, so the new values move from 285 to 311 and the arrows to 379, where the narrower
    // value strip ends.
    static Columns Now() { return ZelkW5Mobil::On() ? Columns{16, 97, 97, 311, 68, 379} : Columns(); }
};

/// Captions of a group get one width, and their values keep clear of them.
void LineUp(std::initializer_list<std::pair<Ref<Label>, Ref<Label>>> group)
{
    constexpr float growthBySkin = 1.08f;
    float width = 0;
    // The widest caption must be known before a value is moved, hence two passes. A caption that
    // prefers 60 counts as 64.8, rounded up to 65, plus 2, so 67.
    for (const auto& [caption, value] : group)
        width = std::max(width, std::ceil(caption->PreferredWidth() * growthBySkin) + 2);
    for (const auto& [caption, value] : group) {
        caption->Box().SetWidth(width);
        Box& box = value->Box();
        // A value moves only if it begins left of the caption's end plus 8. Its right edge stays
        // where it was, so it loses width, down to 30 at the least: a value at 222 that is 155
        // wide and must begin at 234 keeps 143. Position gives y with the opposite sign to what
        // PlaceTL takes.
        if (const float x = caption->Box().Position().X + width + 8; box.Position().X < x)
            ZelkW5Ui::PlaceTL(&box, x, -box.Position().Y, std::max(30.0f, box.Position().X + box.Width() - x), box.Height());
    }
}

}

// One picture answers for the whole sheet.
bool ZelkW5WarFlagUi::ArtLoaded() { return ZelkSheets::Named(Sheet, "FL_StarLine") != nullptr; }

void ZelkW5WarFlagUi::Build()
{
    const Ref<ZelkUiWindow> window = Kit::Window(Scaled, "W5SavasYazit_Pencere", WarFlagSize(), {0.5f, 0.5f}, {1, 0.5f});
    Kit::Header(window, ZelkUiText::T("W5.SY.TITLE"), "BN_CLOSE")->Clicked.Add([this] { Click("close"); });
    // The same panel that HandleUse moves a flag into and that PanelChanged is compared with.
    _pane.panel = Ztl::ZelkWarFlag::Panel;
    _pane.win = &window->Rect();
    BuildGrounds();
    BuildFlag();
    BuildRows();
    BuildPayment();
    BuildButtons();
    // Needs the three marks that BuildPayment has made.
    Boxes();
    // The pane's own Hide, not the one of this class, which may also tell the module that the
    // window was closed.
    _pane.Hide();

    KeepDressed();
    CloseOnEscape([this] { return Open(); }, [this] { Hide(); });
    CountAsLeftWindow(&window->MyNode(), [this] { return Open(); }, [this] { Hide(); });
    Base::Log::Info("[W5-SAVASYAZIT] kuruldu");
}

void ZelkW5WarFlagUi::BuildGrounds()
{
    constexpr float dark = 0.45f, light = 0.28f;
    const Ref<Box> win = _pane.win;
    const Columns columns = Columns::Now();
    Strip(TL("Kutu", win, 40, 58, 349, 88), 0.18f);
    Strip(TL("Cubuk1", win, 132, 91, 247, 19), light);
    Strip(TL("Cubuk2", win, 132, 117, 247, 19), light);
    // Rows are 23 apart and the strips 20 high, which leaves a gap of 3. The texts and arrows of
    // BuildRows have their own y tables and must be moved along with these strips.
    for (size_t n = 0; n < _rows.size(); n++) {
        const std::string number = std::to_string(n);
        const float y = 184 + 23 * float(n);
        Strip(TL("SolAd" + number, win, columns.Name, y, columns.NameW, 20), dark);
        Strip(TL("SolDeger" + number, win, 114, y, 57, 20), light);
        Strip(TL("SagAd" + number, win, 213, y, columns.NewNameW, 20), dark);
        Strip(TL("SagDeger" + number, win, columns.NewValue, y, columns.NewValueW, 20), light);
    }
    ZelkW5Ui::Img(TL("DikeyCizgi", win, 188, 160, 1, 152), ZelkW5Ui::Th().line);
    ZelkW5Ui::Img(TL("YatayCizgi", win, 40, 314, 350, 1), ZelkW5Ui::Th().line);
    Strip(TL("YeniPuanCubuk", win, 212, 352, 169, 22), light);
}

void ZelkW5WarFlagUi::BuildFlag()
{
    constexpr int32_t stars = 15;
    const Ref<Box> win = _pane.win;
    // Both kinds of star are pushed in step, so one index means one place in _line and _solid, and
    // Redraw counts on that. At two levels a star, 15 stars reach level 30. The last one stands at
    // 144 + 16 * 14 = 368.
    for (int32_t k = 1; k <= stars; k++) {
        const Vec2 at{144 + 16 * float(k - 1), 64};
        _line.push_back(Picture(win, "PIC_STAR_LINE" + std::to_string(k), "FL_StarLine", at));
        _solid.push_back(Picture(win, "PIC_STAR_SOLD" + std::to_string(k), "FL_StarSold", at));
    }
    Kit::CellFrame(win, "IconCerceve", 62, 69);
    _pane.AddCell("PIC_ICON", {64, 71}, 37, Ui);
    NameLabel =
        Caption(win, "LABLE_NAME", {37, 115, 91, 36}, "", {.size = ZelkW5Ui::Th().sizeBody, .align = Align::Top, .wraps = true});
    _level = Value(TL("LABLE_LEVEL1", win, 222, 92, 155, 16));
    // The label has to take the pointer for its tooltip. The text is asked from LevelTip through
    // the callback, so it follows the flag and the score.
    _level->PointerTarget = true;
    ZelkW5TipOn::Add(&_level->Box(), ZelkW5Tooltip::Of(Scaled), [this] { return LevelTip(); });
    _attributes = Value(TL("LABLE_LEVEL2", win, 222, 119, 155, 15));
    // Comes after both values are placed, since it may push them to the right.
    LineUp({{GoldWord(TL("PIC_TEXT_LEVEL1", win, 136, 91, 84, 19), "W5.SY.LEVEL"), _level},
            {GoldWord(TL("PIC_TEXT_LEVEL2", win, 136, 117, 84, 19), "W5.SY.ATTR"), _attributes}});
}

void ZelkW5WarFlagUi::BuildRows()
{
    // One entry for each row, so _rows must not grow beyond five without longer tables. The arrows
    // differ by a little from the texts: in the fourth row they stand at 255 and 257.
    static constexpr float nameY[] = {187, 210, 233, 255, 278}, rolledY[] = {187, 210, 233, 256, 279},
                           upY[] = {186, 209, 232, 255, 279}, downY[] = {188, 210, 233, 257, 281};
    const Ref<Box> win = _pane.win;
    const Columns columns = Columns::Now();
    GoldWord(TL("PIC_TEXT_INFO", win, 42, 158, 140, 22), "W5.SY.INFO");
    GoldWord(TL("PIC_TEXT_NEWINFO", win, 213, 158, 148, 22), "W5.SY.NEWINFO");
    for (size_t i = 0; i < _rows.size(); i++) {
        // Names count from 1 while i counts from 0, so the first row gives LABLE_INFO1_TEXT.
        const auto name = [i](const char* pattern) { return Base::Format(pattern, i + 1); };
        // Up and Down share a column and nearly the same height; Change::Show lets at most one of
        // them be seen.
        _rows[i] = {
            .Name = Value(TL(name("LABLE_INFO{0}_TEXT"), win, columns.Name + 4, nameY[i], columns.NameW - 10, 15), TitleCol),
            .Value = Value(TL(name("LABLE_INFO{0}_NUM"), win, 120, nameY[i], 46, 15)),
            .NewName = Value(TL(name("LABLE_NEWINFO{0}_TEXT"), win, 214, nameY[i], columns.NewNameW - 10, 15), TitleCol),
            .Rolled = {Value(TL(name("LABLE_NEWINFO{0}_NUM"), win, columns.NewValue + 6, rolledY[i], columns.NewValueW - 11, 15),
                             TitleCol),
                       Picture(win, name("PIC_UP{0}"), "FL_Up", {columns.Arrow, upY[i]}),
                       Picture(win, name("PIC_DOWN{0}"), "FL_Down", {columns.Arrow, downY[i]})}};
    }
    Picture(win, "PIC_RIGHT", "FL_Right", {182, 231});
}

void ZelkW5WarFlagUi::BuildPayment()
{
    const bool isPhone = ZelkW5Mobil::On();
    // On a phone the honour box goes up to 351 and the points box down to 391, so they are 40
    // apart instead of 24. Their captions and values take the same shift and must keep it.
    const float first = isPhone ? -4 : 0, second = isPhone ? 12 : 0;    // a finger needs more between them
    const Ref<Box> win = _pane.win;
    GoldWord(TL("PIC_TEXT_UPWAY", win, 42, 325, 150, 22), "W5.SY.UPWAY");
    _ranking = Value(TL("LabelRanking", win, 211, 330, 183, 20));
    // This box and the next are a pair: Click sets Onur to true or false, and Boxes marks the one
    // that matches. The third box switches Auto by itself.
    _honourMark = CheckBox(win, "CHECKBOX_RONGYU", {20, 355 + first}, [this] { Click("onur"); });
    _pointsMark = CheckBox(win, "CHECKBOX_TONGBAO", {20, 379 + second}, [this] { Click("puan"); });
    _autoMark = CheckBox(win, "CHECKBOX_AUTOCANCEL", {203, 379 + second}, [this] { Click("auto"); });
    GoldWord(TL("PIC_TEXT_AUTO", win, 233, 381 + second, 187, 22), "W5.SY.AUTO");
    _honour = Value(TL("LABLE_RONGYU", win, 122, 361 + first, 81, 15));
    _points = Value(TL("LABLE_TONGBAO", win, 133, 384 + second, 70, 15));
    LineUp({{GoldWord(TL("PIC_TEXT_RONGYU", win, 50, 357 + first, 70, 22), "W5.SY.RONGYU"), _honour},
            {GoldWord(TL("PIC_TEXT_TONGBAO", win, 50, 381 + second, 70, 22), "W5.SY.TONGBAO"), _points}});
    _newScore = {Value(TL("LABLE_NEWSCORE", win, 296, 355, 70, 15)), Picture(win, "PIC_NEWSCORE_UP", "FL_Up", {382, 353}),
                 Picture(win, "PIC_NEWSCORE_DOWN", "FL_Down", {382, 354})};
    // A group of one still keeps the value clear of its caption.
    LineUp({{GoldWord(TL("PIC_TEXT_NEWSCORE", win, 214, 352, 82, 22), "W5.SY.NEWSCORE"), _newScore.Value}});
}

void ZelkW5WarFlagUi::BuildButtons()
{
    const auto buttons =
        Kit::Buttons(_pane.win, {{"BN_FEED", ZelkUiText::T("W5.SY.FEED"), [this] { Click("feed"); }, Kit::Primary},
                                 {"BN_SAVE", ZelkUiText::T("W5.SY.SAVE"), [this] { Click("save"); }, Kit::Primary},
                                 {"BN_CANCEL", ZelkUiText::T("W5.SY.CANCEL"), [this] { Click("cancel"); }}});
    // All three buttons get the common width, and the right one ends Pad before the window's edge.
    const float width = Kit::CommonWidth(buttons), right = Win.X - Kit::Pad - width, y = WarFlagSize().Y - Kit::Pad - Kit::BtnH;
    // Feed and save are put on the same place, left of cancel, because ShowButtons shows one of
    // them at a time. The indices here and below follow the order of the list above.
    for (const Ref<ZelkW5Button>& each : buttons)
        ZelkW5Ui::PlaceTL(each->Rect(), each == buttons[2] ? right : right - width - Kit::BtnGap, y, width, Kit::BtnH);
    _feed = buttons[0];
    _save = buttons[1];
}

}
