/*
 * Builds the guild list window and its details box: headings, a scrolling list, an announcement, a
 * page row and the buttons. BuildWindow creates WindowRect first, as the page row and the buttons
 * hang on it. The buttons get their places only later, in LayOutButtons, which measures their
 * texts and moves the page row to fit beside them. Clicks are passed on to the window's other
 * methods, and the labels and buttons are kept in members for later use.
 */
#include "UI/Social/ZelkW5CorpsNpcUi.h"

#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/ScrollBar.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkUiText.h"
#include "Presentation/ZelkSheets.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Input.h"
#include "UI/W5Kit/ZelkW5KitYapi.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5ScaleCap.h"
#include "UI/W5Kit/ZelkW5Ui.h"

#include <cmath>

namespace Zelk::UI {

using namespace ZelkW5Ui;
using ZelkUiText::T;
using ZelkW5Pieces::Caption;

namespace {

constexpr Color Ink{1, 1, 1, 1};
// PageRowX is where the page row starts as built. LayOutButtons measures its shift from this
// value, so the two must stay in step.
constexpr float TextSize = 12, PageRowX = 163;
constexpr int32_t ArtSheet = 80, CrossSheet = 18;
constexpr Engine::Rect CrossUp{958, 4, 23, 20}, CrossLit{957, 29, 23, 20}, CrossDown{987, 4, 23, 20};
constexpr uint32_t GoText = 91941, PageText = 92593;

Ref<Label> Small(const Ref<Box>& box, std::string_view text, Align align, const Color& color = Ink)
{
    return Caption(box, text, {.size = TextSize, .color = color, .align = align, .minSize = 7});
}

// An unseen picture that takes the pointer, for places where nothing else would.
Ref<Box> Catcher(const Ref<Box>& box)
{
    Img(box, Unseen)->PointerTarget = true;
    return box;
}

Ref<Box> Scrolling(const Ref<Box>& box, float step)
{
    Ref<Engine::Ui::ScrollView> scroll;
    // The catcher lets the list be dragged by its empty places too. Only the content box is
    // returned, and rows or text go into that.
    return ZelkW5Ui::ScrollView(Catcher(box), scroll, step, true);
}

Ref<Button> Cross(const Ref<Box>& box, std::function<void()> close)
{
    // The picture is 23 by 20 and its box 27 by 23, so without this it would be stretched a
    // little.
    Img(box, ZelkSheets::Cut(CrossSheet, CrossUp))->SetKeepsAspect(true);
    return MakeClickable(box, std::move(close));
}

/// As wide as its text needs. Returns that width.
float PlaceSmall(const Ref<ZelkW5Button>& button, float x)
{
    // Room of 12 on each side of the text: a text 40.3 wide gives 41 + 24 = 65, unless the kit's
    // smallest width is larger.
    const float width = std::max(ZelkW5KitYapi::BtnSmallW, std::ceil(button->label->PreferredWidth()) + 24);
    PlaceTL(button->Rect(), x, ZelkW5CorpsNpcUi::PageRowY, width, ZelkW5KitYapi::BtnH);
    if (width < ZelkW5KitYapi::BtnW)
        button->MyNode().Get<ZelkW5KucukDugme>();
    return width;
}

}

void ZelkW5CorpsNpcUi::BuildWindow()
{
    const ZelkW5Theme& look = Th();
    // Made before the window, so that it lies behind it and keeps the pointer from what is further
    // back.
    _catcher = ZelkW5Pieces::Curtain(Scaled, "Engel", 0);
    const Ref<Box> window = WindowRect = R("W5LoncaNpc_Pencere", Scaled, Middle, {}, Win);
    window->Add<ZelkW5ScaleCapGrows>();
    window->Add<ZelkW5KitPlaka>();    // framed by the skin
    Panel(window, true, true);
    const Ref<Image> art = Img(TL("Zemin", window, 0, 0, ArtW, ArtH), ZelkSheets::Named(ArtSheet, "QX_PIC_CORPS_NPC_BK"));
    art->SetColor({0.4f, 0.36f, 0.34f});    // white texts stand on it
    // Without its picture the image is switched off, and the panel behind it shows.
    art->SetEnabled(art->Sprite() != nullptr);

    const Ref<Box> plate = TL("W5Baslik", window, 0, 0, Win.X, HeadH);
    Img(plate, look.inkSolid.WithAlpha(1));
    Img(TL("Cizgi", plate, 8, HeadH - 1, 584, 1), look.gold.WithAlpha(0.5f));
    // Headings are given by their centre, so a width can change without moving the text: 31 with
    // width 56 starts at 31 - 28 = 3.
    const struct {
        std::string Text;
        float Middle, Width;
    } headings[] = {{ZelkNoticeOut::T(1857), 31, 56}, {ZelkNoticeOut::T(2089), 110, 70},  {T("W5.CNPC.NO"), 190, 50},
                    {T("W5.CNPC.LEVEL"), 247, 50},    {ZelkNoticeOut::T(11457), 313, 62}, {T("W5.SR.POPULAR"), 393, 92},
                    {ZelkNoticeOut::T(3609), 509, 84}};
    // The number in the name is taken before the new heading is added, so the first is Baslik_0.
    for (const auto& [text, centre, width] : headings)
        Headings.push_back(Caption(plate, "Baslik_" + std::to_string(Headings.size()), {centre - width / 2, 12, width, 22}, text,
                                   {.size = 15, .color = look.gold, .align = Align::Center}));
    Cross(TL("BN_CLOSE", window, 558, 11, 27, 23), [this] {
        Hide();
    })->SetPictures({.Highlighted = ZelkSheets::Cut(CrossSheet, CrossLit), .Pressed = ZelkSheets::Cut(CrossSheet, CrossDown)});
    Buttons["BN_CLOSE"] = window->MyNode().FindChild("BN_CLOSE")->Find<Button>();

    _listContent = Scrolling(TL("LISTBOX", window, 5, 43, 433, 277), RowH);
    _annContent = Scrolling(TL("TEXT_ANNOUNCE", window, 432, 37, 169, 279), 16);
    _announce = Caption(Stretch("Metin", _annContent, 10, AnnounceTop, 14, 0), "",
                        {.size = TextSize, .color = Ink, .align = Align::TopLeft, .wraps = true});
    BuildPageRow();
    BuildButtons();
}

void ZelkW5CorpsNpcUi::BuildPageRow()
{
    // Each box goes into _pageRow, which lets LayOutButtons move the row as a whole. A control
    // left out of it would stay behind.
    const auto add = [this](const char* name, std::string_view text, float x, float width, Align align) {
        return Small(_pageRow.emplace_back(TL(name, WindowRect, x, 322, width, 20)), text, align, PageCol);
    };
    // Words move away from their number on both sides: the first from 163 to 160, the one after it
    // from 210 to 213.
    const float apart = ZelkW5Mobil::On() ? 3 : 0;    // the numbers' letters grow there
    add("LB_TOTAL_PAGE_1", ZelkNoticeOut::T(91939), PageRowX - apart, 32, Align::MidlineRight);
    _total = add("LB_TOTAL_PAGE_2", "1", 193, 23, Align::Center);
    add("LB_TOTAL_PAGE_3", ZelkNoticeOut::T(PageText), 210 + apart, 27, Align::MidlineLeft);
    add("LB_CUR_PAGE_1", ZelkNoticeOut::T(91940), 240 - apart, 45, Align::MidlineRight);
    _cur = add("LB_CUR_PAGE_2", "1", 283, 23, Align::Center);
    add("LB_CUR_PAGE_3", ZelkNoticeOut::T(PageText), 300 + apart, 26, Align::MidlineLeft);
    add("LB_GOTO_PAGE_1", ZelkNoticeOut::T(GoText), 329, 18, Align::Center);
    add("LB_GOTO_PAGE_2", ZelkNoticeOut::T(PageText), 386, 24, Align::MidlineLeft);

    const Ref<Box> frame = _pageRow.emplace_back(TL("BK_GOTO_PAGE", WindowRect, 347, 322, 38, 21));
    // The frame is filled with the line colour and covered by a box 1 smaller on each side, which
    // leaves a border.
    Img(frame, Th().line);
    Img(Stretch("Ic", frame, 1, 1, 1, 1), Th().ink);
    // Lies 2 in and 1 down from its frame. Both are in _pageRow, so they stay together when the
    // row is shifted.
    GotoBox = ZelkW5Input::Create(_pageRow.emplace_back(TL("ED_PAGE", WindowRect, 349, 323, 34, 19)), "", true, 0, 10000);
    GotoBox->SetText("");
}

void ZelkW5CorpsNpcUi::BuildButtons()
{
    // The same name leads to the kit button in _kit, which is used for measuring and placing, and
    // to the plain button in Buttons. LayOutButtons finds them by these names, so a renamed one
    // has to be changed there as well.
    const auto add = [this](const char* name, std::string_view text, std::function<void()> click) {
        _kit[name] = ZelkW5Button::Create(WindowRect, name, text, ZelkW5Button::Kind::Ghost, std::move(click));
        Buttons[name] = _kit[name]->button;
    };
    add("BTN_CORPS_CREATE", T("W5.CNPC.CREATE"), [this] { OnCreate(); });
    add("BTN_CORPS_ADD", T("W5.CNPC.JOIN"), [this] { OnJoin(); });
    add("BTN_CORPS_FRIEND", T("W5.CNPC.ALLY"), [this] { OnAlly(); });
    add("BTN_CORPS_ORDER", T("W5.CNPC.VIEW"), [this] { OnView(); });
    add("BTN_FaBuXuanYan", ZelkNoticeOut::T(16079), [this] { OnProclaim(); });
    add("BTN_CLOSE", ZelkNoticeOut::T(2119), [this] { Hide(); });
    add("BN_PRE_PAGE", ZelkNoticeOut::T(11080), [this] { OnPage(-1); });
    add("BN_NEXT_PAGE", ZelkNoticeOut::T(11079), [this] { OnPage(+1); });
    // 0 instead of a step: the page comes from the input box.
    add("BN_GOTO_PAGE", ZelkNoticeOut::T(GoText), [this] { OnPage(0); });
}

/// Once, when the texts can be measured in the letters that they are shown in.
void ZelkW5CorpsNpcUi::LayOutButtons()
{
    using namespace ZelkW5KitYapi;
    // A second run would do harm, because the shift below is added to where the page row already
    // stands.
    if (std::exchange(_laid, true))
        return;
    std::vector<Ref<ZelkW5Button>> actions;
    for (const char* name :
         {"BTN_CORPS_CREATE", "BTN_CORPS_ADD", "BTN_CORPS_FRIEND", "BTN_CORPS_ORDER", "BTN_FaBuXuanYan", "BTN_CLOSE"})
        actions.push_back(KitButton(name));
    constexpr float margin = 12;
    // All six share one width, the common one but at most a third of the room. If Win.X were 600
    // and BtnGap 6, the limit would be (600 - 24 - 12) / 3 = 188, and left would come to (600 -
    // 564 - 12) / 2 = 12, the margin again. Narrower buttons are centred.
    const float width = std::min(CommonWidth(actions), (Win.X - 2 * margin - 2 * BtnGap) / 3),
                left = (Win.X - 3 * width - 2 * BtnGap) / 2;
    for (size_t i = 0; i < actions.size(); i++)
        PlaceTL(actions[i]->Rect(), left + float(i % 3) * (width + BtnGap), BandRow + 36 * float(i / 3), width, BtnH);

    // x runs along behind the two page buttons. With widths of 70 it goes 11, 89, 167, so the page
    // row moves by 167 - 163 = 4. The row ends at 386 + 24 = 410 as built, and the last button
    // follows 4 behind it, here at 418.
    float x = 11;
    for (const char* name : {"BN_PRE_PAGE", "BN_NEXT_PAGE"})
        x += PlaceSmall(KitButton(name), x) + 8;
    const float shift = x - PageRowX;
    for (const Ref<Box>& control : _pageRow)
        control->SetPosition(control->Position() + Vec2{shift, 0});
    PlaceSmall(KitButton("BN_GOTO_PAGE"), shift + 414);
}

ZelkW5CorpsNpcUi::RowView ZelkW5CorpsNpcUi::MakeRow(size_t i)
{
    static constexpr ZelkW5Column columns[] = {
        {"K0", 3, 30, TextSize, 7, Align::Center},   {"K1", 49, 90, TextSize, 7, Align::Center},
        {"K2", 156, 58, TextSize, 8, Align::Center}, {"K3", 216, 30, TextSize, 7, Align::Center},
        {"K4", 254, 90, TextSize, 7, Align::Center}, {"K5", 358, 41, TextSize, 7, Align::Center}};
    const Ref<Box> row = TL("Satir" + std::to_string(i), _listContent, 0, RowH * float(i), 400, RowH);
    // The click hands on the row's index, not a guild, so the row can show another guild after a
    // page change.
    MakeClickable(row, [this, i] { OnRow(int32_t(i)); });
    // The braces create these from left to right, so the selection colour lies under the cells'
    // texts.
    return {row, Img(Stretch("Secim", row), Th().gold.WithAlpha(0.28f)), ZelkW5Cells(row, columns, Ink)};
}

void ZelkW5CorpsNpcUi::BuildDetails()
{
    constexpr uint32_t firstCaption = 91954;
    constexpr float top = 63, step = 23;
    _detCatcher = ZelkW5Pieces::Curtain(Scaled, "DetayEngel", 0);
    const Ref<Box> box = DetailsRect = R("W5LoncaNpc_Detay", Scaled, Middle, {}, DetWin);
    box->Add<ZelkW5ScaleCapGrows>();
    box->Add<ZelkW5KitPlaka>();
    Panel(box, true, true);
    // Takes the pointer over the whole box, so that it doesn't reach what lies behind.
    Catcher(Stretch("Zemin", box));
    Small(TL("title", box, 62, 8, 67, 17), T("W5.CNPC.INFO_TITLE"), Align::Center, Th().goldHi);
    uint32_t caption = 0;
    for (const int line : {0, 1, 2, 3, 4, 5, 8}) {    // the allies take three lines
        Small(TL(Base::Format("check_name_{0}", caption), box, 18, top + step * float(line), 74, 20),
              ZelkNoticeOut::T(firstCaption + caption), Align::MidlineRight);
        caption++;
    }
    // One value for each line, so the index in _detVals is the line and not the caption: 5 to 7
    // are the allies, and 8 belongs to the seventh caption.
    for (int line = 0; line < 9; line++)
        _detVals.push_back(
            Small(TL(Base::Format("name_{0}", line), box, 98, top + step * float(line), 100, 20), "", Align::MidlineLeft));

    // Both ways out of the details call PressEsc, not Hide, which the main window's close buttons
    // use.
    Buttons["det_bn_close"] = Cross(TL("bn_close", box, 184, 9, 27, 23), [this] { PressEsc(); });
    const auto close =
        ZelkW5Button::Create(box, "save_bn", T("W5.GUILD.CLOSE"), ZelkW5Button::Kind::Ghost, [this] { PressEsc(); });
    PlaceTL(close->Rect(), 121, 289, ZelkW5KitYapi::BtnW, ZelkW5KitYapi::BtnH);
    Buttons["det_save_bn"] = close->button;
}

}
