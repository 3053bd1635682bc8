/*
 * Builds the assistant's widgets and leaves them hidden: the window with its tabs, daily rows and
 * schedule page, and three boxes placed from layouts. The control names given here are the ones by
 * which texts are written later, so a renamed control goes silent instead of failing. ShowPicture
 * restyles the button of a daily row whenever its state changes, and BuildSchedRow makes schedule
 * lines on demand.
 */
#include "UI/Activity/ZelkW5AssistantUi.h"

#include "Base/Log.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Core/Node.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkItemDb.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Kit/ZelkLayouts.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5KitYapi.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5OldBoxes.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Theme.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5WhenDressed.h"
#include "UI/W5Kit/ZelkW5Wording.h"

#include <cmath>

namespace Zelk::UI {

using ZelkUiText::T;
using ZelkW5Ui::Img;
using ZelkW5Ui::Th;
using ZelkW5Ui::TL;

namespace {

constexpr Color TalkCol = ZelkW5Theme::H("#FFF6E6"), TitleCol = ZelkW5Theme::H("#FFF9B3"), RowCol = ZelkW5Theme::H("#DFFFE9"),
                SchedCol = ZelkW5Theme::H("#E6FFF9");
constexpr Color OffCol = ZelkW5Theme::H("#A3D1CD"), MsgCol = ZelkW5Theme::H("#C8E6E7"), InfoCol = ZelkW5Theme::H("#91D4D8");
// Six rows of 76 with five gaps of 4 make up ListH: 456 + 20 = 476. RightX and a column of 460 end
// at 745, which leaves a margin of 10 in the window.
constexpr float WindowW = 755, WindowH = 580, RightX = 285, ListH = 476, RowH = 76, RowGap = 4, FontPx = 12;
// Indexed by RowKind, so the order must follow that enum.
constexpr int32_t IconIds[] = {1229, 1230, 1234, 1233, 1232, 1231};
// Each kind adds its number to these: titles run from 68756 to 68761, and the row texts follow
// from 68762.
constexpr uint32_t FirstTitleText = 68756, FirstRowText = 68762, OfflineAddText = 68771, OfflineGetText = 68773;

// BuildRow measures its button by these captions, and ShowPicture looks them up with at(), which
// throws for a picture that isn't here.
const std::map<std::string_view, const char*> Captions = {{"YiLingQu", "W5.ASISTAN.TAKEN"},
                                                          {"LingQu", "W5.ASISTAN.TAKE"},
                                                          {"CanYu", "W5.ASISTAN.JOIN"},
                                                          {"ChaKan", "W5.ASISTAN.CHECK"}};

float MoreWidth() { return ZelkW5Mobil::RoomBeside({WindowW, WindowH}, 120); }    // for larger letters beside the buttons
// Column and window grow by the same amount, which keeps the right margin.
float RightWidth() { return 460 + MoreWidth(); }
float ScheduleWidth() { return 426 + MoreWidth(); }
float ScheduleRow() { return ZelkW5Mobil::On() ? 50 : 40; }

Ref<Label> Words(const Ref<Box>& box, const Markup& text, const Color& color, Align align = Align::MidlineLeft)
{
    const Ref<Label> label = ZelkW5Pieces::Caption(box, text, {.size = Th().sizeSecondary, .color = color, .align = align});
    ZelkW5Ui::Wrap(label, align == Align::TopLeft);
    return label;
}

float WidthFor(const Ref<ZelkW5Button>& button, const char* key)    // which it then shows
{
    button->label->SetText(ZelkW5Ui::Capitals(key));
    // A caption 70.2 wide needs 71 + 24 = 95, unless the kit's smallest button is wider.
    return std::max(ZelkW5KitYapi::BtnSmallW, std::ceil(button->label->PreferredWidth()) + 24);
}

// Lets the labels and images of a row be found by name, as in a loaded layout; Write and RowDesc
// rely on it.
Ref<ZelkUiWindow> Unit(const Ref<Box>& box)
{
    const Ref<ZelkUiWindow> unit = box->Add<ZelkUiWindow>();
    unit->winName = box->MyNode().Name;
    return unit;
}

// A missing layout gives a warning and an empty ref, not a failure. SetUp, Write, Hide and IsShown
// accept such a ref; BringUp doesn't, so a box has to be tested before it.
Ref<ZelkUiWindow> LoadBox(const Ref<Box>& parent, const char* layout, const char* closeButton)
{
    const Ref<ZelkUiWindow> box = ZelkLayouts::Place(parent, layout, {0.5f, 0.5f}, {});
    if (!box) {
        Base::Log::Warning("[W5-ASISTAN] eksik pencere: {0} (ZelkUiImporter)", layout);
        return {};
    }
    ZelkLayouts::OnClick(box, closeButton, [box] { box->MyNode().SetActive(false); });
    ZelkW5WindowDragAny::Within(&box->Rect());
    box->MyNode().SetActive(false);
    return box;
}

// Without a text the label is emptied, so whatever the layout held is gone until Write fills it.
void SetUp(const Ref<ZelkUiWindow>& box, const char* control, const Color& color, Align align, const Markup& text = {})
{
    const Ref<Label> label = box ? box->Text(control) : nullptr;
    if (!label)
        return;
    // Auto size has to go first, or it could override the fixed size set next.
    label->StopAutoSize();
    label->SetFontSize(FontPx);
    label->SetColor(color);
    label->SetAlign(align);
    label->SetWrap(true);
    label->SetText(text);
}

}

void ZelkW5AssistantUi::BuildWindow()
{
    // The height adds up from the top: with a tab strip of 28 it is top + 28 + 8 + 476 + 10 = top
    // + 522, and the strip of 40 makes it top + 534.
    const float top = ZelkW5KitYapi::HeaderH() + 10, tabH = ZelkW5Mobil::On() ? 40 : 28, listY = top + tabH + 8,
                height = listY + ListH + 10;
    _win = ZelkW5KitYapi::Window(Scaled, "QX_ZhuShou", {WindowW + MoreWidth(), height}, {0.5f, 0.5f}, {0.5f, 0.5f});
    const Ref<Box> window = WindowRect();
    ZelkW5WindowDragAny::Within(window);
    ZelkW5KitYapi::Header(_win, T("W5.ASISTAN.TITLE"), "close")->Clicked.Add([this] { Show(false); });
    ZelkW5Pieces::Framed(TL("talkback", window, 10, top, 267, 84), Th().line, {0, 0, 0, 0.45f});
    Words(TL("talk_txt", window, 20, top + 8, 247, 68), {}, TalkCol, Align::TopLeft);
    GirlImage = ZelkW5KitYapi::Drawing(window, "girl", ZelkW5KitYapi::VavozoSprite("QX_ZhuShou", "girl"), 10, height - 256);

    TabStrip = TL("Sekmeler", window, RightX, top, RightWidth(), tabH);
    _tabs = ZelkW5TabBar::Create(
        TabStrip, {ZelkW5Ui::Capitals("W5.ASISTAN.TAB_DAILY"), ZelkW5Ui::Capitals("W5.ASISTAN.TAB_PROGRAM")}, tabH, 120);
    Keep(_tabs->Changed.Subscribe([this](int tab) { SelectTab(tab); }));
    _richang = TL("child_richang", window, RightX, listY, RightWidth(), ListH);
    // Lies on the same rectangle as the daily page; SelectTab shows one of them at a time.
    _richeng = TL("child_richeng", window, RightX, listY, RightWidth(), ListH);
    Img(_richeng, Color{0, 0, 0, 0.22f});
    Ref<Engine::Ui::ScrollView> scroll;
    _schedContent = ZelkW5Ui::ScrollView(_richeng, scroll, 20, /*fromTop*/ true);
    for (int32_t kind = 0; kind < RowCount; kind++)
        BuildRow(RowKind(kind));
    window->SetActive(false);
}

void ZelkW5AssistantUi::BuildRow(RowKind kind)
{
    const Ref<Box> row = TL("QX_ZhuShou_RiChang_Unit", _richang, 0, float(kind) * (RowH + RowGap), RightWidth(), RowH);
    Img(row, Color{0, 0, 0, 0.28f});
    MakeClickable(row, [this, kind] { ClickRowBody(kind); });
    Img(ZelkW5Ui::BL("line", row, 0, 0, RightWidth(), 1), Th().goldLo);
    ZelkW5Pieces::Framed(TL("Icon_back", row, 8, 16, 44, 44), Th().line, Th().inkSolid);
    const auto own = Engine::Assets::Load<Sprite>(Base::Format("Zelk/Icons/simge_{0}", IconIds[kind]));
    const Ref<Image> icon = Img(TL("Icon", row, 10, 18, 40, 40), own ? own : Items::ZelkItemDb::IconById(IconIds[kind]));
    // If neither source has an icon, the image is turned off so that no blank square covers the
    // frame.
    icon->SetEnabled(icon->Sprite() != nullptr);

    const Ref<ZelkW5Button> button =
        ZelkW5KitYapi::SmallButton(row, "button", "", /*primary*/ false, [this, kind] { PressRow(kind); }, 0, 6);
    // The widest caption sets the width, so the button and the words beside it stay put when the
    // caption changes. WidthFor leaves the last measured caption on the button; the calls at the
    // end of this method set the right one.
    float width = 0;
    for (const auto& [picture, key] : Captions)
        width = std::max(width, WidthFor(button, key));
    // With a column of 460 and a button of 100, buttonX is 350: the title ends at 278, the count
    // runs from 286 to 342, and 8 remain before the button.
    const float buttonX = RightWidth() - 10 - width;
    ZelkW5Ui::PlaceTL(button->Rect(), buttonX, ZelkW5Mobil::On() ? 17 : 6, width, 28);
    const bool isPhone = ZelkW5Mobil::On();    // two lines of larger letters, and no line below the button
    const float titleY = isPhone ? 2 : 6;
    Words(TL("title", row, 62, titleY, buttonX - 134, 28), ZelkW5Wording::Text(FirstTitleText + kind), TitleCol);
    Words(TL("num", row, buttonX - 64, titleY, 56, 28), {}, RowCol, Align::MidlineRight);
    // On a phone the words stop 8 before the button, which stands beside them. Otherwise they pass
    // below it, as it ends at 34 and they begin at 38.
    const Engine::Rect words = isPhone ? Engine::Rect{62, 29, buttonX - 70, 46} : Engine::Rect{62, 38, 388, 34};
    Words(ZelkW5Pieces::Area(row, "txt", words), ZelkW5Wording::Text(FirstRowText + kind), RowCol, Align::TopLeft);
    // Must come before the calls below, which reach the button through _rows.
    _rows[kind] = {Unit(row), button};
    // Pay and Gift start as taken and locked, until OnFlags brings the real state.
    if (kind == Pay || kind == Gift)
        SetCanTake(kind, false);
    else
        ShowPicture(kind, kind == Offline ? "ChaKan" : "CanYu");
}

void ZelkW5AssistantUi::ShowPicture(RowKind kind, std::string_view picture)
{
    Row& row = _rows[kind];
    const bool take = picture == "LingQu";
    row.ShownPic = picture;
    row.Action->label->SetText(ZelkW5Ui::Capitals(Captions.at(picture)));
    row.Action->label->SetColor((take ? Th().goldHi : Th().txt).WithAlpha(row.Action->label->Color().A));
    if (IsDressed(*this))    // painted buttons keep their colours
        return;
    row.Action->button->Target()->SetColor(take ? Th().gold : Th().line);
    if (const Ref<Node> ground = row.Action->MyNode().FindDeep("W5Zemin"))
        ground->Find<Image>()->SetColor(take ? Color{0.35f, 0.24f, 0.08f, 1} : Th().ghostFill);
}

ZelkW5AssistantUi::Row ZelkW5AssistantUi::BuildSchedRow(size_t index)
{
    const float height = ScheduleRow();
    const Ref<Box> line = TL("QX_ZhuShou_RiCheng_Unit", _schedContent, 0, float(index) * height, ScheduleWidth(), height);
    if (index % 2 == 0)
        Img(line, Color{0, 0, 0, 0.22f});
    // The click carries the place in the list, not an activity id: a line can be filled again by a
    // later load, and PressSchedule looks up the id that holds the place by then.
    const Ref<ZelkW5Button> button =
        ZelkW5KitYapi::SmallButton(line, "button", "", /*primary*/ false, [this, index] { PressSchedule(int32_t(index)); }, 0, 6);
    const float width = WidthFor(button, "W5.ASISTAN.DETAIL"), buttonX = ScheduleWidth() - 8 - width;
    ZelkW5Ui::PlaceTL(button->Rect(), buttonX, (height - 28) / 2, width, 28);
    Words(TL("time", line, 10, 0, 118, height), {}, SchedCol);
    Words(TL("place", line, 136, 0, buttonX - 8 - 136, height), {}, SchedCol);
    return {Unit(line), button};
}

void ZelkW5AssistantUi::BuildBoxes()
{
    _off = LoadBox(Scaled, "OfflineExpDlg", "btn_close");
    SetUp(_off, "CurExp", OffCol, Align::Center);
    SetUp(_off, "ExpMax", OffCol, Align::Center);
    // These two texts are fixed, while CurExp and ExpMax stay empty until ShowPool writes them.
    SetUp(_off, "AddTex", OffCol, Align::TopLeft, ZelkW5Wording::Text(OfflineAddText));
    SetUp(_off, "GetTex", OffCol, Align::TopLeft, ZelkW5Wording::Text(OfflineGetText));
    ZelkW5OldBoxes::OfflineExp(_off);

    _msg = LoadBox(Scaled, "OfflineExpMsgDlg", "btn_close");
    SetUp(_msg, "label", MsgCol, Align::TopLeft);
    ZelkW5OldBoxes::OfflineMsg(_msg);

    _info = LoadBox(Scaled, "EnterGame_FuBen_Dlg", "close");
    SetUp(_info, "text", InfoCol, Align::Center);
    ZelkW5OldBoxes::Info(_info);
    if (_info)
        ZelkW5OldBoxes::Off(_info, {"MeiRiFuBen", "ShiMen", "LiBao", "LingPai"});
}

}
