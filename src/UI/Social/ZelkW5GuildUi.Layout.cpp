/*
 * Builds the guild window's controls and the boxes that lie over it, and binds the buttons to the
 * window's methods. BuildWindow creates the frame and a common container, then calls builders that
 * lay their parts into it at fixed positions, with other sizes on a phone. Shared helpers style
 * text and buttons and collect caption labels in _labels, while boxes and labels that are filled,
 * moved or shown later are kept in members. The member menu, the dialogs and the fund log hang on
 * Scaled instead, outside the window, and have builders of their own.
 */
#include "UI/Social/ZelkW5GuildUi.h"

#include "Base/Text.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/ScrollBar.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Season/TalvorCorpsTexts.h"
#include "UI/Social/ZelkW5CorpsTasksPanel.h"
#include "UI/Social/ZelkW5GuildVoicePanel.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5HudKit.h"
#include "UI/W5Kit/ZelkW5Input.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"

namespace Zelk::UI {

using namespace ZelkW5Ui;
using ZelkUiText::T;
using ZelkW5Pieces::Caption;

namespace {

constexpr Vec2 DialogSize{600, 300}, MoneyLogSize{760, 560};
constexpr float DimAlpha = 0.6f, CardAlpha = 0.28f, ListAlpha = 0.28f, LogAlpha = 0.35f, HeadTint = 0.08f, HallTint = 0.1f;
constexpr float InputAlpha = 0.95f, InputSelection = 0.35f;
constexpr float ListScroll = 30;
constexpr float CaptionShift = 14;    // the insets of the list and of its rows

// For text that is cut at the edge of its box rather than wrapped. BuildCard turns wrapping on
// afterwards for the bulletin.
Ref<Label> CutLine(const Ref<Box>& box, std::string_view text, float size, const Color& color, Align align = Align::MidlineLeft)
{
    const ZelkW5Pieces::TextLook look{.size = size, .color = color, .align = align, .cut = true};
    return ZelkW5Pieces::Grown(Caption(box, text, look), look);
}

Ref<Label> Paragraph(const Ref<Box>& box, float size, Align align)
{
    return Caption(box, "", {.size = size, .color = Th().txt, .align = align, .wraps = true});
}

Ref<Image> Ground(const Ref<Box>& box, float alpha)    // that takes clicks
{
    const Ref<Image> ground = Img(box, Th().inkSoft.WithAlpha(alpha));
    // Makes the ground a target of its own, so that clicks beside the controls on it are caught
    // here.
    ground->PointerTarget = true;
    return ground;
}

// Laid into the title's parent, not into the title, so it can use the whole bar and align to its
// right side.
Ref<Label> RightCaption(const Ref<Label>& title)
{
    return CutLine(Stretch("Sag", title->Box().Parent(), 24, 0, 54, 1), "", Th().sizeSecondary, Th().txt2, Align::MidlineRight);
}

// The view itself isn't needed by callers; they get the content box, into which rows and text are
// laid.
Ref<Box> Scrolling(const Ref<Box>& box)
{
    Ref<Engine::Ui::ScrollView> scroll;
    return ZelkW5Ui::ScrollView(box, scroll, ListScroll, true);
}

Ref<ZelkW5Button> Styled(const Ref<Box>& box, std::string_view text, ZelkW5Button::Kind kind, std::function<void()> action)
{
    // Read before the styling, which may change it, and set again afterwards.
    const Vec2 size = box->Size();
    const Ref<ZelkW5Button> button = ZelkW5Button::Style(MakeClickable(box, std::move(action)), text, kind, size.X, size.Y);
    box->SetSize(size);    // the text shrinks rather than the button grows
    return button;
}

// For labels that break between words: "Give leader" needs the room of "leader", not of both words
// side by side.
float WidthOfWords(const Ref<Label>& label)    // of the longest
{
    const std::string text = label->Text();
    const auto words = Base::Split(text, ' ');
    return ZelkW5Pieces::WidthFor(label, {words.begin(), words.end()});
}

std::string WithoutColon(std::string_view text)
{
    constexpr std::string_view wideColon = "：";
    // The wide colon takes three bytes in UTF-8, so it is removed as a suffix and not through the
    // set of single characters given to Trim. "Name ：:" is first trimmed to "Name ：", loses the
    // wide colon, and the next trim leaves "Name". A wide colon at the front stays.
    for (text = Base::Trim(text, " :"); text.ends_with(wideColon); text = Base::Trim(text, " :"))
        text.remove_suffix(wideColon.size());
    return std::string(text);
}

}

// ---- pieces

std::string ZelkW5GuildUi::Cap(std::string_view key) { return WithoutColon(T(key)); }
// Keeps the label in _labels and hands it back, so that calls can be chained on it.
Ref<Label> ZelkW5GuildUi::Registered(const Ref<Label>& label) { return _labels.emplace_back(label); }

void ZelkW5GuildUi::Heading(const Ref<Box>& box, std::string_view key)
{
    const float size = Th().sizeTarget;
    // The size may shrink to 10, which lets a longer translation fit the same box.
    Registered(Title(CutLine(box, Capitals(key), size, Th().gold), size, Th().gold, 12))
        ->SetAutoSize(10, ZelkW5Mobil::Grown(size));
}

Ref<ZelkW5Button> ZelkW5GuildUi::Ghost(const Ref<Box>& box, std::string_view key, std::function<void()> action)
{
    const auto button = Styled(box, Capitals(key), ZelkW5Button::Kind::Ghost, std::move(action));
    // The upper size follows the height of the button but starts no lower than 13: a height of 42
    // gives 15.96, while 28 would give 10.64 and gets 13. LegibleIn then adapts it to the window's
    // height.
    Registered(button->label)->SetAutoSize(9, ZelkW5Mobil::LegibleIn(WinH, std::max(13.0f, 0.38f * box->Height())));
    button->label->SetWrap(ZelkW5Mobil::On());
    return button;
}

Ref<ZelkW5Button> ZelkW5GuildUi::Primary(const Ref<Box>& box, std::string_view key, std::function<void()> action)
{
    const auto button = Styled(box, Capitals(key), ZelkW5Button::Kind::Primary, std::move(action));
    // The same idea with a floor of 14: the dialog's button of 52 gives 18.72, the request box's
    // button of 23 gets 14.
    Registered(button->label)->SetAutoSize(10, ZelkW5Mobil::Text(std::max(14.0f, 0.36f * box->Height())));
    return button;
}

// Takes finished text where Ghost takes a key, and leaves its label out of _labels.
Ref<ZelkW5Button> ZelkW5GuildUi::GhostText(const Ref<Box>& box, std::string_view text, std::function<void()> action)
{
    const auto button = Styled(box, text, ZelkW5Button::Kind::Ghost, std::move(action));
    PlainName(Body(button->label, 15, Th().txt))->SetAutoSize(9, ZelkW5Mobil::LegibleIn(WinH, 15));
    button->label->SetWrap(ZelkW5Mobil::On());
    // Set once more after the restyling, so the label ends with the text exactly as it was passed.
    button->label->SetText(text);
    return button;
}

// ---- the window

void ZelkW5GuildUi::BuildWindow()
{
    Window_ = ZelkW5Window::Create(Scaled, "LoncaPenceresi", "W5.GUILD.TITLE", {WinW + Wider, WinH});
    const Ref<Box> window = Window_->Rect();
    window->SetPosition({140, 20});
    Window_->CloseRequest = Call(&ZelkW5GuildUi::Toggle);
    // Relies on the window having a child named "Cerceve"; the result is dereferenced without a
    // test, so renaming it there breaks this line.
    ZelkW5Pieces::LayGround(Box::Of(*window->MyNode().FindChild("Cerceve")));
    _titleRight = RightCaption(Registered(Window_->TitleText));

    // The builders below lay their parts into this container, so it has to exist before they run.
    _inGuild = Stretch("Lonca", window);
    BuildCard();
    BuildTabs();
    BuildRoster();
    BuildActions();
    BuildHosts();
    // Comes after the card because the menu takes the card's place and has to lie over it.
    BuildMenu();
    Img(TL("AltCizgi", _inGuild, 24, 562, 852 + Wider, 1), Th().line);
    _leave = Ghost(TR("Ayril", _inGuild, 24, 576, 130, 42), "W5.GUILD.LEAVE", Call(&ZelkW5GuildUi::ClickLeave));
    _activity = Ghost(TR("Etkinlik", _inGuild, 166, 576, IsPhone ? 270 : 190, 42), "W5.GUILD.ACTIVITY",
                      Call(&ZelkW5GuildUi::ClickActivity));
}

void ZelkW5GuildUi::BuildCard()
{
    const ZelkW5Theme& look = Th();
    _card = TL("Bilgi", _inGuild, 24, 78, CardW, 476);
    Img(_card, look.inkSoft.WithAlpha(CardAlpha));
    Heading(TL("Baslik", _card, CardX, 10, 290, 24), "W5.GUILD.INFO");
    Img(TL("Cizgi", _card, CardX, 38, CardInner, 1), look.line);

    // Twelve rows from 44 on end at 308 with a step of 22, and at 284 on a phone with 20. What
    // that saves goes to the taller bulletin and the wider spacing of the buttons.
    const float step = IsPhone ? 20 : 22, between = IsPhone ? 54 : 44;    // of the buttons below
    float y = 44;
    // The order of the keys is the order of _fields, from the name at 0 to the rival at 11. Code
    // that fills the values by index depends on it, so a new row in the middle shifts those after
    // it.
    for (const char* key :
         {"W5.GUILD.NAME", "W5.GUILD.ID", "W5.GUILD.FOUNDER", "W5.GUILD.LEADER", "W5.GUILD.LEVEL", "W5.GUILD.MEMBERS",
          "W5.GUILD.FUND", "W5.GUILD.TOKENS", "W5.GUILD.STRENGTH", "W5.GUILD.POPULARITY", "W5.GUILD.ALLIES", "W5.GUILD.RIVAL"}) {
        // The count before the push, so a caption and its value share a number, as in "Etiket3"
        // and "Deger3".
        const std::string number = std::to_string(_fields.size());
        // The caption column gets a third of any extra card width, the values the rest.
        const float valueX = 170 + CardWider / 3;
        Registered(CutLine(TL("Etiket" + number, _card, CardX, y, valueX - 20, step), T(key), look.sizeBody, look.txt2));
        _fields.push_back(
            CutLine(TL("Deger" + number, _card, valueX, y, CardW - valueX - 12, step), "", look.sizeTarget, look.nameCol));
        y += step;
    }

    y += 6;
    Heading(TL("DuyuruBaslik", _card, CardX, y, 290, 24), "W5.GUILD.BULLETIN");
    const Ref<Box> bulletin = TL("Duyuru", _card, CardX, y + 28, CardInner, IsPhone ? 50 : 44);
    // The box is filled with the line colour and covered by a ground that is 1 smaller on each
    // side, which leaves a thin frame.
    Img(bulletin, look.line);
    Img(Stretch("Zemin", bulletin, 1, 1, 1, 1), look.inkSoft.WithAlpha(InputAlpha));
    const float inset = IsPhone ? 2 : 6;    // larger letters need it all for two lines
    _bulletin = CutLine(Stretch("Yazi", bulletin, 10, inset, 10, inset), "", look.sizeTarget, look.txt, Align::TopLeft);
    _bulletin->SetWrap(true);

    // Two halves and the gap between them fill CardInner exactly, so the lower buttons end flush
    // with the line under the heading.
    const float whole = CardInner - CardGap, half = whole / 2, height = 36;
    // From 314 this goes to 394, and from 290 to 374 on a phone. With the spacing and a height of
    // 36 the last buttons end at 474 or 464, inside the card's 476; a further row would push them
    // out.
    y += IsPhone ? 84 : 80;
    _editAnnounce = Ghost(TL("DuyuruDuzenle", _card, CardX, y, IsPhone ? CardInner : whole, height), "W5.GUILD.EDIT_ANNOUNCE",
                          Call(&ZelkW5GuildUi::ClickEditAnnounce));
    _fundBtn = Ghost(TL("Fon", _card, CardX, y + between, half, height), "W5.GUILD.FUND", Call(&ZelkW5GuildUi::ClickFundMenu));
    // The same key captions a row of the card, so a colon at its end is dropped for the button.
    _fundBtn->label->SetText(Up(Cap("W5.GUILD.FUND")));
    _pointBtn = Ghost(TL("KatkiYonetimi", _card, CardX + half + CardGap, y + between, half, height), "W5.GUILD.POINT",
                      Call(&ZelkW5GuildUi::ClickPointMenu));
}

void ZelkW5GuildUi::BuildTabs()
{
    // The position in this table is the tab's index. It has to agree with TasksTabIndex and with
    // what OnTab expects.
    constexpr std::pair<const char*, const char*> tabs[] = {{"SekmeUyeler", "W5.GUILD.MEMBERS_TAB"},
                                                            {"SekmeBasvuru", "W5.GUILD.APPLY_TAB"},
                                                            {"SekmeSesliOda", "W5.VOICE.TAB"},
                                                            {"SekmeGorevler", "W5.GUILD.TASKS_TAB"}};
    std::vector<std::string> labels;
    for (const auto& [_, key] : tabs)
        labels.push_back(Capitals(key));
    const float higher = IsPhone ? 6 : 0;
    // The strip grows upwards: 78 + 36 and 72 + 42 both end at 114, so nothing below has to move
    // on a phone.
    const Ref<Box> strip = TL("Sekmeler", _inGuild, ListX, 78 - higher, ListW, 36 + higher);
    _tabBar = ZelkW5TabBar::Create(strip, labels, 36 + higher, 140);
    for (int i = 0; i < _tabBar->Count(); i++) {
        _tabBar->Face(i)->MyNode().Name = tabs[i].first;
        Registered(_tabBar->Caption(i));
    }
    TasksDot = ZelkW5NotifyDot::Add(Box::Of(_tabBar->Face(TasksTabIndex)->MyNode()), 14, {-4, -4});
    // Hidden from the start; the tab has to be made visible before it can be chosen.
    _tabBar->SetVisible(TasksTabIndex, false);
    // Subscribed last, so nothing done to the bar above can reach OnTab before the list is built.
    Keep(_tabBar->Changed.Subscribe([this](int tab) { OnTab(tab); }));
}

void ZelkW5GuildUi::BuildRoster()
{
    const float size = Th().sizeSecondary;
    // These must match the columns in MakeRow. The captions lie outside the list, hence the shift
    // of 14 on the left; the last column has -18 here and -4 there, again 14 apart. The other
    // widths are the distance to the next column less a small gap.
    const ZelkW5Column columns[] = {{"Ad", ColName + CaptionShift, 122, size},
                                    {"Unvan", ColRank + CaptionShift, ColLevel - ColRank - 4, size},
                                    {"Sv", ColLevel + CaptionShift, ColJob - ColLevel - 4, size},
                                    {"Is", ColJob + CaptionShift, ColOffer - ColJob - 4, size},
                                    {"Katki", ColOffer + CaptionShift, ColTime - ColOffer - (IsPhone ? 2 : 4), size, 9},
                                    {"Cevrimdisi", ColTime + CaptionShift, -18, size, 9}};
    _cols = TL("Sutunlar", _inGuild, ListX, 124, ListW, 26);
    Img(_cols, Th().gold.WithAlpha(HeadTint));
    const ZelkW5Cells captions(_cols, columns, Th().txt2);
    captions.Show({Cap("W5.GUILD.COL_NAME"), Cap("W5.GUILD.RANK"), Cap("W5.GUILD.COL_LEVEL"), Cap("W5.GUILD.COL_JOB"),
                   WithoutColon(LT(OfferCaption)), WithoutColon(LT(OfflineCaption))});
    // The cells object is local, so its labels are handed to _labels here.
    _labels.insert(_labels.end(), captions.Labels.begin(), captions.Labels.end());

    // Ends at 496, or at 490 on a phone, where the taller action buttons start at 502 instead of
    // 506.
    _listView = TL("Liste", _inGuild, ListX, 152, ListW, IsPhone ? 338 : 344);
    Ground(_listView, ListAlpha);
    _list = Scrolling(_listView);
}

ZelkW5GuildUi::HeadSlot ZelkW5GuildUi::MakeHeader()
{
    // Two less than RowH, as in MakeRow, which leaves a gap between neighbours.
    const Ref<Box> row = TopStrip("Baslik", _list, 4, 4, 0, RowH - 2);
    Img(row, Th().gold.WithAlpha(HallTint));
    const float size = Th().sizeBody;
    return {row, Title(CutLine(TL("Yazi", row, 12, 0, 480, RowH - 2), "", size, Th().gold), size, Th().gold, 2)};
}

// The returned slot has to be stored in _rowPool at the index given here, since the handlers look
// it up there. They capture the index and not the row's data, because a pooled row shows different
// people over time and the pool may move its elements when it grows.
ZelkW5GuildUi::RowSlot ZelkW5GuildUi::MakeRow(size_t slot)
{
    const ZelkW5Theme& look = Th();
    const ZelkW5Column columns[] = {{"Ad", ColName, 122, look.sizeTarget},
                                    {"Unvan", ColRank, ColLevel - ColRank - 4, look.sizeBody, 10},
                                    {"Sv", ColLevel, ColJob - ColLevel - 4, look.sizeBody},
                                    {"Is", ColJob, ColOffer - ColJob - 4, look.sizeBody, 10},
                                    {"Katki", ColOffer, ColTime - ColOffer - 4, look.sizeBody, 10},
                                    {"Cevrimdisi", ColTime, -4, look.sizeSecondary, 10}};
    const Ref<Box> row = TopStrip("Satir", _list, 4, 4, 0, RowH - 2);
    const RowSlot made{.rt = row,
                       .bg = Img(row, Color{0, 0, 0, 0}),
                       .stripe = Img(TL("Serit", row, 0, 0, 3, RowH - 2), look.gold),
                       .dot = Img(R("Durum", row, {0, 0.5f}, {16, 0}, {8, 8}), Circle(), look.jade),
                       .cells = ZelkW5Cells(row, columns, look.txt)};
    MakeClickable(row, [this, slot] { OnRowClick(_rowPool[slot]); });
    const Ref<ZelkW5RowPress> press = row->Add<ZelkW5RowPress>();
    // Remembers who was in the row when the button went down; the row may hold another id by the
    // time the click arrives.
    press->down = [this, slot] { _rowPool[slot].pressed = _rowPool[slot].id; };
    press->right = [this, slot](Vec2 screen) {
        // The menu is for members, so it stays away on the other two tabs and on a row without an
        // id.
        if (!_appliesTab && !_voiceTab && _rowPool[slot].id != 0)
            MemberMenu(_rowPool[slot].id, screen);
    };
    return made;
}

void ZelkW5GuildUi::BuildActions()
{
    const float height = IsPhone ? 46 : 38;    // for two lines
    _actions = TL("Islemler", _inGuild, ListX, IsPhone ? 502 : 506, ListW, height);
    // Every button starts at x 0. The width kept beside its box in _actionW is what a later layout
    // can use to set them side by side, in the order of the calls below.
    const auto add = [this, height](const char* name, float width, const char* key, Action action) {
        // A reference into _actionW, good until the next button is added; that is why wanted is
        // settled within this call.
        auto& [box, wanted] = _actionW.emplace_back(TL(name, _actions, 0, 0, width, height), width);
        const auto button = Ghost(box, key, Call(action));
        if (IsPhone)    // where words have lines of their own
            wanted = WidthOfWords(button->label) + 2 * LabelPad;
        return button;
    };
    _giveLeader = add("Devret", 110, "W5.GUILD.GIVE_LEADER", &ZelkW5GuildUi::ClickGiveLeader);
    _appoint = add("Atama", 100, "W5.GUILD.APPOINT", &ZelkW5GuildUi::ToggleAppointMenu);
    _dismiss = add("Dusur", 100, "W5.GUILD.DISMISS", &ZelkW5GuildUi::ClickDismiss);
    _leaveHall = add("SubedenAyril", 120, "W5.GUILD.LEAVE_HALL", &ZelkW5GuildUi::ClickLeaveHall);
    _pointOne = add("Katki", 100, "W5.GUILD.POINT", &ZelkW5GuildUi::ClickPointOneMenu);
    _kick = add("Kov", 100, "W5.GUILD.KICK", &ZelkW5GuildUi::ClickKick);
    _accept = add("Kabul", 110, "W5.GUILD.ACCEPT", &ZelkW5GuildUi::ClickApprove);
    _refuse = add("Ret", 110, "W5.GUILD.REFUSE", &ZelkW5GuildUi::ClickRefuseApply);
}

void ZelkW5GuildUi::BuildHosts()
{
    const ZelkW5Theme& look = Th();
    _voiceHost = TL("SesliOda", _inGuild, ListX, 124, ListW, 420);
    VoicePanel = ZelkW5GuildVoicePanel::Build(_voiceHost);
    // The panel may be missing, in which case there are no captions to add.
    if (VoicePanel)
        _labels.insert(_labels.end(), VoicePanel->Captions.begin(), VoicePanel->Captions.end());

    // The tasks take the whole width from 24 on, over the places of both card and list; the
    // heading ends at 114 and the panel starts at 124, level with the other tabs' content.
    _tasksHead = TL("VeldranGorevleriBaslik", _inGuild, 24, 78, 330, 36);
    Img(_tasksHead, look.ink.WithAlpha(0.72f));
    TalvorPieces::ArtIcon(TL("Simge", _tasksHead, 8, 4, 28, 28), "ikon_veldran_gorevi");
    const Ref<Label> title =
        CutLine(TL("Yazi", _tasksHead, 42, 0, 280, 36), Up(TalvorCorpsTexts::T("TITLE")), look.sizeTarget, look.goldHi);
    Title(title, look.sizeTarget, look.goldHi, 4)->SetAutoSize(10, look.sizeTarget);

    _tasksHost = TL("VeldranGorevleri", _inGuild, 24, 124, 852 + Wider, 430);
    // Gets a function and not the guild itself, so the panel sees the current guild after a
    // change.
    TasksPanel = ZelkW5CorpsTasksPanel::Build(_tasksHost, &Corps, [this] { return G(); });
    // Hidden only now, after both panels have been built inside them.
    for (const Ref<Box>& host : {_voiceHost, _tasksHead, _tasksHost})
        host->SetActive(false);
}

// ---- what lies over it

void ZelkW5GuildUi::BuildMenu()
{
    const ZelkW5Theme& look = Th();
    // Same position and size as the card, which it covers while open.
    _menu = ZelkW5Pieces::Solid(TL("AtamaMenusu", _inGuild, 24, 78, CardW, 476));
    Img(TL("Ust", _menu, 0, 0, CardW, 2), look.gold);
    _menuTitle = CutLine(TL("Hedef", _menu, 14, 10, 200, 26), "", look.sizeName, look.goldHi);
    // Lies below the close button: that ends at 36, or at 44 on a phone, and the line follows at
    // 40 or 50.
    Img(TL("Cizgi", _menu, 14, IsPhone ? 50 : 40, CardW - 28, 1), look.line);
    Ghost(TR("MenuKapat", _menu, 10, IsPhone ? 4 : 8, 90, IsPhone ? 40 : 28), "W5.GUILD.CLOSE", Call(&ZelkW5GuildUi::CloseMenu));
    _menu->SetActive(false);
}

void ZelkW5GuildUi::BuildMemberMenu()
{
    const float rowHeight = IsPhone ? 29 : 26;
    // The height is for the two entries of the loop below; a third needs more here.
    _ctx = TL("UyeMenusu", Scaled, 0, 0, 90, 2 * rowHeight);
    // Invisible, yet it takes the pointer over the whole menu.
    Img(_ctx, Color{0, 0, 0, 0})->PointerTarget = true;
    for (const uint32_t text : {MenuChatText, MenuFriendText}) {
        // The labels made so far give the row's place: 0 for the first, one rowHeight for the
        // second.
        const Ref<Box> row =
            TopStrip(Base::Format("UyeMenu_{0}", text), _ctx, 0, 0, rowHeight * float(_ctxLabels.size()), rowHeight);
        Img(row, Th().goldLo);
        // Inset by 1 at the left, top and right but not at the bottom, so neighbouring rows are
        // parted by a single line.
        Img(Stretch("Ic", row, 1, 1, 1, 0), Color{0.16f, 0.10f, 0.06f, 0.96f});
        _ctxLabels.push_back(
            Caption(Stretch("Yazi", row, 6, 0, 4, 0), Base::Trim(LT(text)), {.size = Th().sizeTarget, .color = Th().txt}));
        const Ref<Button> button = MakeClickable(row, [this, text] {
            // _ctxMember is read after the menu has closed, so CloseMemberMenu must leave it as it
            // is.
            CloseMemberMenu();
            MemberAction(_ctxMember, text == MenuChatText);
        });
        button->SetTarget(_ctxLabels.back());
        button->SetColors({.Highlighted = {1, 1, 0, 1}});
    }
}

void ZelkW5GuildUi::BuildDialog()
{
    _dlgHost = Stretch("LoncaDiyalog", Scaled);
    // Covers all of Scaled and takes clicks, so the window behind can't be used while it is
    // enabled; OpenDialog switches it off for requests.
    _dim = Ground(_dlgHost, DimAlpha);
    _dlgBox = ZelkW5Pieces::Solid(R("Kutu", _dlgHost, Middle, {}, DialogSize));
    _dlgTitle = Registered(Header(_dlgBox, T("W5.GUILD.TITLE")));
    // The bottom inset is a starting value that OpenDialog sets anew for dialogs with and without
    // input.
    _dlgText = Paragraph(Stretch("Yazi", _dlgBox, 36, 84, 36, 150), Th().sizeTarget + 1, Align::Center);
    BuildInput(R("Girdi", _dlgBox, BottomCenter, {0, 92}, {528, 44}, BottomCenter));
    // Both buttons go through the locked variants. Their heights differ, but 22 + 26 and 26 + 22
    // put both centres at 48.
    _dlgOk = Primary(R("Dugme_W5.GUILD.OK", _dlgBox, BottomCenter, {-100, 22}, {180, 52}, BottomCenter), "W5.GUILD.OK",
                     [this] { ClickDialogOk(); });
    _dlgCancel = Ghost(R("Iptal", _dlgBox, BottomCenter, {100, 26}, {160, 44}, BottomCenter), "W5.GUILD.CANCEL",
                       [this] { ClickDialogNo(); });
    BuildRequestBox();
    _dlgHost->SetActive(false);
}

void ZelkW5GuildUi::BuildInput(const Ref<Box>& box)
{
    const ZelkW5Theme& look = Th();
    const Ref<Image> border = Img(box, look.line);
    const Ref<Image> ground = Ground(Stretch("Zemin", box, 1, 1, 1, 1), InputAlpha);
    const Ref<Box> area = Stretch("Alan", box, 12, 3, 12, 3);
    // Clips text that is longer than the field.
    area->Add<Engine::Ui::RectMask>();
    _dlgHint = Caption(Stretch("Ipucu", area), "", {.size = look.sizeTarget, .color = look.txt3});
    _dlgHint->SetItalic(true);

    _dlgInput = box->Add<InputField>();
    _dlgInput->SetTarget(ground);
    _dlgInput->SetTransition(Selectable::Transition::None);
    _dlgInput->SetTextLabel(Caption(Stretch("Metin", area), "", {.size = look.sizeTarget, .color = look.nameCol}));
    _dlgInput->SetPlaceholder(_dlgHint);
    // Just a start; OpenDialog puts each dialog's own limit here.
    _dlgInput->CharacterLimit = 100;
    _dlgInput->CaretColor = look.goldHi;
    _dlgInput->CaretWidth = 2;
    _dlgInput->SelectionColor = look.goldHi.WithAlpha(InputSelection);
    // The field's own transition is off, so the colour of the frame shows whether it has the
    // focus.
    _dlgInput->Focused.Add([border] { border->SetColor(Th().gold); });
    _dlgInput->Left.Add([border] { border->SetColor(Th().line); });
    _dlgInput->Changed.Add([this](const std::string& text) { ClampInput(text); });
    OnEnter(_dlgInput, [this] {
        // Enter takes the same way as a click, lock included. After a successful answer _dialog is
        // usually empty, so the focus comes back only if a box with input is still there.
        if (ClickDialogOk() && _dialog.input)    // what was refused can be corrected
            _dlgInput->Activate();
    });
}

void ZelkW5GuildUi::BuildRequestBox()
{
    // Its place is provisional: PlaceRequest anchors it anew each time a request opens.
    _reqBox = ZelkW5Pieces::Solid(R("Istek", _dlgHost, BottomCenter, {}, RequestSize, TopLeft));
    _reqText = Paragraph(TL("Ask_lb", _reqBox, 36, 11, 245, 52), Th().sizeBody, Align::Center);
    _reqText->SetAutoSize(10, Th().sizeBody);
    // The two buttons span 54 to 263 and the text 36 to 281, so both share the centre 158.5. The
    // small sizes are enlarged by GrowMenu when needed.
    _reqOk = Primary(TL("Ok_Bn", _reqBox, 54, 74, 77, 23), "W5.GUILD.CONFIRM", [this] { ClickDialogOk(); });
    _reqCancel = Ghost(TL("Cancel_Bn", _reqBox, 186, 74, 77, 23), "W5.GUILD.CANCEL", [this] { ClickDialogNo(); });
    ZelkW5OverlayLayer::Make(_reqBox, 3);    // above the guilds' register, which is such a layer itself
    _reqBox->SetActive(false);
}

// A box with a host of its own, apart from the one dialog, so opening it neither replaces a
// question nor touches the queue.
void ZelkW5GuildUi::BuildMoneyLog()
{
    _logHost = Stretch("FonKaydi", Scaled);
    Ground(_logHost, DimAlpha);
    const Ref<Box> box = ZelkW5Pieces::Solid(R("Kutu", _logHost, Middle, {}, MoneyLogSize));
    Header(box, Up(LT(ZelkW5GuildTexts::MoneyLogTitle)));
    const Ref<Box> list = Stretch("Liste", box, 24, 80, 24, 80);
    Ground(list, LogAlpha);
    // The text lives in the scrolled content, not in the frame around it, so a long log can be
    // moved.
    _logContent = Scrolling(list);
    _logText = Paragraph(Stretch("Yazi", _logContent, 12, 8, 12, 8), Th().sizeTarget, Align::TopLeft);
    Ghost(R("Onceki", box, BottomCenter, {-90, 24}, {150, 40}, BottomCenter), "W5.GUILD.LOG_MORE", [this] {
        // Looked up at each click, because the guild may have changed or gone since the box was
        // built.
        if (ZelkGuild* const guild = G())
            guild->QueryMoneyLog(true);
    });
    // Just hides the host; the text stays in the label until it is set again.
    Ghost(R("KayitKapat", box, BottomCenter, {90, 24}, {150, 40}, BottomCenter), "W5.GUILD.CLOSE",
          [this] { _logHost->SetActive(false); });
    _logHost->SetActive(false);
}

}
