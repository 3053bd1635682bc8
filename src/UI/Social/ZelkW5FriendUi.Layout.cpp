/*
 * Builds the widgets of the friends window: tabs, grouped list and auto-reply strip, and beside it
 * the lookup panel, the request panel, the context menu and the confirm box. Pieces start in a
 * plain look, and steps handed to WhenDressed give them the skin later, so code that depends on a
 * button's size goes through Arrange. The builders store widgets in members, many with empty text,
 * and route clicks to the class's other methods. BuildWindow must set _content before BuildList
 * and BuildAutoReply, and BuildMenu must come before AddMenuRow.
 */
#include "UI/Social/ZelkW5FriendUi.h"

#include "Base/Guard.h"
#include "Base/Text.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/ScrollBar.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Kit/ZelkPanelWindowKit.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Input.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"

namespace Zelk::UI {

using namespace ZelkW5Ui;
using Engine::Ui::Overflow;
using ZelkW5Skin::Boy;
using ZelkW5Skin::Gold;
using ZelkW5Skin::GoldHi;
using ZelkW5Skin::Kademe;
using ZelkW5Skin::S;

namespace {

constexpr uint32_t FriendsTab = 3501, EnemiesTab = 92131, SearchText = 7255, CloseText = 2119, SendText = 92179,
                   RefuseText = 1850, AcceptText = 7192, CancelChangeText = 1334, AutoReplyText = 92129;
constexpr float PanelPad = 22;

Color BlackOf(float alpha) { return {0, 0, 0, alpha}; }
Color White(float alpha) { return {1, 1, 1, alpha}; }
std::string Word(uint32_t id) { return ZelkW5FriendUi::Tx(id).Shown(); }

}

// ---- pieces, plain at first

void ZelkW5FriendUi::Arrange(const std::function<void()>& step)
{
    // Runs now for the plain sizes and again through WhenDressed, since the skin can change a
    // button's width. A step must therefore set absolute places and sizes; one that added to the
    // present value would shift things twice.
    step();
    WhenDressed(step);
}

Ref<Image> ZelkW5FriendUi::Picture(const Ref<Box>& box, const Color& plain, const char* sprite, const Color& tint)
{
    const Ref<Image> image = Img(box, plain);
    WhenDressed([=] {
        // Read inside the step, not before it: Frame sets PointerTarget only after Picture has
        // returned, and the flag has to carry over to the image the skin puts in.
        const bool catches = image->PointerTarget;
        ZelkW5Skin::Img(box, sprite, tint)->PointerTarget = catches;
    });
    return image;
}

void ZelkW5FriendUi::Frame(const Ref<Box>& panel, const char* sprite)
{
    // The whole panel takes the pointer, so the gaps between its buttons do not let it through to
    // what lies behind.
    Picture(panel, Th().ink.WithAlpha(0.96f), sprite)->PointerTarget = true;
}

Ref<Image> ZelkW5FriendUi::Hover(const Ref<Box>& row, float alpha, float plainAlpha)
{
    const Ref<Image> plate = Picture(Stretch("W5Ustunde", row), White(plainAlpha), "satir_ustunde", White(alpha));
    // As first sibling the plate lies beneath the row's other parts, so Hover may be called after
    // they are made, as AddRowView does.
    plate->MyNode().SetFirstSibling();
    plate->SetEnabled(false);
    return row->Add<ZelkW5SkinRowHover>()->plate = plate;
}

Ref<Label> ZelkW5FriendUi::Txt(const Ref<Box>& box, std::string_view text, const TextLook& look)
{
    const Ref<Label> label = ZelkW5Skin::Txt(box, text, look.size, look.color, look.align, look.bold);
    label->SetOverflow(Overflow::Ellipsis);
    // Takes the colour the label has at that moment, not look.color, so a colour set in the
    // meantime survives the dressing.
    WhenDressed([=] { ZelkW5Skin::Style(label, look.size, label->Color(), look.bold); });
    return label;
}

Ref<Box> ZelkW5FriendUi::Btn(const Ref<Box>& parent, std::string_view name, const std::string& text, std::function<void()> click,
                             const ButtonLook& look)
{
    const auto button = ZelkW5Skin::Button(parent, name, text, look.tier, Boy::M, std::move(click), look.minWidth);
    button->label->SetText(text);    // as it was given, though the letters are capitals
    WhenDressed([=] {
        ZelkW5Skin::DressButton(button, look.tier, Boy::M, look.minWidth);
        const auto& style = button->label->Style();
        // Read after DressButton, so the height follows the dressed letters. With a largest size
        // of 24, 1.3 * 24 is 31.2, rounded up to 32, plus 10 gives 42, unless M::BtnH is more.
        if (ZelkW5Mobil::On())
            button->Rect()->SetHeight(std::max(M::BtnH, std::ceil(1.3f * std::max(style.Size, style.MaxSize)) + 10));
    });
    // Callers make their buttons first and call Arrange afterwards, so the placing step is handed
    // to WhenDressed later than the dressing steps whose widths it reads.
    return button->Rect();
}

void ZelkW5FriendUi::CentreInRow(std::initializer_list<Ref<Box>> buttons, float width, float y, float gap)
{
    // Adding one gap to the width makes up for the gap counted after the last button. With width
    // 480, gap 10 and buttons of 100, 120 and 80, x is 245 - 55 - 65 - 45 = 80; the buttons then
    // start at 80, 190 and 320 and end at 400, leaving 80 on the right as well.
    float x = (width + gap) / 2;
    for (const Ref<Box>& button : buttons)
        x -= (button->Width() + gap) / 2;
    for (const Ref<Box>& button : buttons) {
        PlaceTL(button, x, y);
        x += button->Width() + gap;
    }
}

void ZelkW5FriendUi::CloseX(const Ref<Box>& parent, std::string_view name, std::function<void()> click)
{
    const Ref<Box> box = TR(name, parent, 12, 12, 30, 30);
    // A theme without a window part gives a null picture here; the dressing step sets the sprite
    // either way.
    const Ref<Image> image = Img(box, Th().win ? Th().win->closeBg : nullptr);
    image->SetKeepsAspect(true);
    const Ref<Button> button = MakeClickable(box, std::move(click));
    WhenDressed([=] {
        image->SetSprite(S("kapat_n"));
        button->SetPictures({.Highlighted = S("kapat_h"), .Pressed = S("kapat_p"), .Selected = S("kapat_n")});
    });
}

Ref<InputField> ZelkW5FriendUi::Field(const Ref<Box>& box, int limit)
{
    const Ref<Image> ground = Img(box, Th().ink.WithAlpha(0.9f));
    ground->PointerTarget = true;
    WhenDressed([=] { ZelkW5Skin::DressPanel(ground, /*light*/ true); });
    const Ref<Box> area = Stretch("Alan", box, 10, 2, 10, 2);
    area->Add<Engine::Ui::RectMask>();
    const Ref<Label> text = Txt(Stretch("Metin", area), "", {});
    // Txt would cut long input with an ellipsis. Here the whole text must stay, and the RectMask
    // around it does the clipping.
    text->SetOverflow(Overflow::Show);
    const Ref<InputField> field = box->Add<InputField>();
    field->SetTextLabel(text);
    field->SetTransition(Selectable::Transition::None);
    field->CharacterLimit = limit;
    field->CaretColor = GoldHi;
    field->CaretWidth = 2;
    field->SelectionColor = GoldHi.WithAlpha(0.35f);
    return field;
}

// ---- the window

void ZelkW5FriendUi::BuildWindow()
{
    _win = ZelkW5Window::Create(Scaled, "W5Arkadas_Pencere", "W5.WIN.ARKADAS", {M::Win.X, M::Height()});
    _win->CloseRequest = [this] { Close(); };
    _win->Body->Stretch();
    ZelkW5Skin::Centre(_win);
    // The rest of the window is placed inside _content, which BuildList and BuildAutoReply use
    // without a check.
    _content = _win->Whole();
    WhenDressed([this] { ZelkW5Skin::DressWindow(_win, "F"); });

    Tabs = ZelkW5TabBar::Create(TL("Sekmeler", _content, M::Pad, M::TabY, M::Inner, 40), {Word(FriendsTab), Word(EnemiesTab)}, 40,
                                140);
    Tabs->Changed.Subscribe<&ZelkW5FriendUi::ClickTab>(this);
    WhenDressed([this] { ZelkW5Skin::DressTabs(Tabs); });
    BuildList();
    const Ref<Box> search = Btn(_content, "Ara", Word(SearchText), [this] { ToggleLookup(); }, {.minWidth = 160});
    Arrange([search] { CentreInRow({search}, M::Win.X, M::FootY(), 0); });
    // Comes last so that its reply list is a later sibling than the list panel and the search
    // button, and is drawn above them where they meet.
    BuildAutoReply();
}

void ZelkW5FriendUi::BuildList()
{
    const Ref<Box> panel = TL("Liste", _content, M::Pad, M::ListY(), M::Inner, M::ListH());
    const Ref<Image> plate = Img(panel, BlackOf(0.35f));
    _list = ZelkW5Ui::ScrollView(panel, _scroll, M::RowH(), /*fromTop*/ true);
    const Ref<ScrollBar> bar = _scroll->VerticalBar();
    // The setter takes the bar together with its show mode, so the same bar is handed back just to
    // change the mode.
    _scroll->SetVerticalBar(bar, Engine::Ui::ScrollView::Show::WhenNeeded);
    // The margin of 20 on one side leaves room for the bar, which is made 10 wide and moved to -5
    // below.
    _scroll->Viewport()->Stretch(6, 6, 20, 6);
    Box& barBox = *Box::Of(bar->MyNode());
    barBox.SetWidth(10);
    barBox.SetPosition({-5, barBox.Position().Y});
    WhenDressed([=] {
        ZelkW5Skin::DressPanel(plate);
        ZelkW5Skin::DressScroll(bar);
    });
    for (size_t i = 0; i < _headers.size(); i++)
        _headers[i] = MakeHeader(Grp(i));
}

ZelkW5FriendUi::HeaderView ZelkW5FriendUi::MakeHeader(Grp g)
{
    // Indexed by the Grp value, so the order must follow that enum, and a header made for a group
    // beyond the last name would read past the end.
    constexpr std::array names{"Grup_Friends", "Grup_Contacts", "Grup_Party", "Grup_NearParties", "Grup_Black", "Grup_Enemy"};
    const Ref<Box> box = TopStrip(names[size_t(g)], _list, 0, 0, 0, M::GroupH());
    MakeClickable(box, [this, g] { ClickGroup(g); });
    Hover(box);
    const Ref<Box> rule = TopStrip("Cizgi", box, 6, 6, M::GroupH() - 1, 1);
    Picture(rule, Gold.WithAlpha(0.35f), "ayrac");
    // The dressed line is 5 high instead of 1 and so has to start higher. With a GroupH of 30 the
    // plain line is placed 29 below the top and the dressed one at 4 - 30 = -26, negative because
    // positions count upwards.
    WhenDressed([rule] {
        rule->SetHeight(5);
        rule->SetPosition({rule->Position().X, 4 - M::GroupH()});
    });
    return {box, Txt(TL("Ok", box, 4, 0, 22, M::GroupH()), "", {.size = 19, .color = Gold, .bold = true, .align = Align::Center}),
            Txt(Stretch("LABLE_NAME", box, 32, 0, 8, 0), "", {.color = Gold, .bold = true})};
}

void ZelkW5FriendUi::AddRowView()
{
    RowView row{.Rect = TopStrip("Satir", _list, M::RowX, 0, 0, M::RowH())};
    // Almost invisible, but it lets the row take the pointer over its full area and not just on
    // its letters.
    Img(row.Rect, BlackOf(0.01f))->PointerTarget = true;
    // The stripe has no plain look: its alpha is 0 until the skin's sprite arrives.
    row.Zebra = Picture(Stretch("W5Zebra", row.Rect), White(0), "satir_zebra", White(0.6f));
    row.Plate = Picture(Stretch("W5Secili", row.Rect), Gold.WithAlpha(0.16f), "satir_ustunde");
    row.Bar = Img(TL("W5Vurgu", row.Rect, 0, 3, 3, M::RowH() - 6), GoldHi);
    Hover(row.Rect);
    row.Name = Txt(Stretch("LABEL", row.Rect, 14, 0, 6, 0), "", {});
    // The size before push_back is this row's own index. It is kept in place of a pointer because
    // the vector may move its rows as it grows, so rows must not change places in _rows. The line
    // is looked up at the click, so it follows whatever Line the row holds by then; Lines.at
    // throws if that is out of range.
    row.Rect->Add<ZelkClickRelay>()->onAny = [this, index = _rows.size()](const PointerEvent& e) {
        const Line& line = Lines.at(_rows[index].Line);
        OnRowClick(line.g, line.gid, e);
    };
    _rows.push_back(row);
}

void ZelkW5FriendUi::BuildAutoReply()
{
    // Shared by the switch and its caption. It asks for the opposite of what _arOnLocal is at the
    // click, not of what it was when built.
    const auto flip = [this] { ClickAutoReply(!_arOnLocal); };
    const Vec2 size = ZelkW5Mobil::On() ? Vec2{60, 32} : Vec2{44, 22};
    _arSwitch = {_content, "CHECKBOX", {M::Pad, M::ReplyY() + (M::ReplyH - size.Y) / 2, size.X, size.Y}, flip};
    WhenDressed([this] { _arSwitch.Show(_arOnLocal); });

    const float captionX = M::Pad + size.X + 10;
    const Ref<Box> caption = TL("LABEL_AUTO_REPLY", _content, captionX, M::ReplyY(), 140, M::ReplyH);
    _arLabel = Txt(caption, Word(AutoReplyText), {});
    _arLabel->SetOverflow(Overflow::Show);
    _arLabel->PointerTarget = true;
    // Eight units per UTF-16 unit serve as a lower bound for the measured width. Twelve letters
    // measured at 90 count as 96 and give a caption of 100; thirty letters would give 244 and are
    // held to 140, and an empty text still gets 40. The pop button and the info text are placed
    // from this width, so it must be settled before x.
    const float wanted = std::max(_arLabel->PreferredWidth(), 8 * float(Base::Utf16Length(_arLabel->Text())));
    caption->SetWidth(std::clamp(std::ceil(wanted) + 4, 40.0f, 140.0f));
    caption->Add<ZelkClickRelay>()->onLeft = flip;

    const float x = captionX + caption->Width() + 8;
    const bool isPhone = ZelkW5Mobil::On();
    const float popW = isPhone ? 42 : 32;
    const Ref<Box> pop = TL("BN_POP", _content, x, M::ReplyY() + (isPhone ? 0 : 3), popW, isPhone ? M::ReplyH : 28);
    _arPop = Picture(pop, BlackOf(0.5f), "dugme_ikincil_n");
    const Ref<Button> button = MakeClickable(pop, [this] { ShowReplyList(!_arPopDown); });
    WhenDressed([button] { button->SetPictures({.Highlighted = S("dugme_ikincil_h"), .Pressed = S("dugme_ikincil_p")}); });
    _arChevron = R("Ok", pop, Middle, {0, -2}, {14, 14});
    // The arrow is two bars at -3 and 3, turned 45 degrees in opposite directions. Each then
    // reaches about 3.5 sideways from its middle, so they overlap slightly at the centre. They
    // share a parent box and can be moved or turned as one.
    for (const int i : {0, 1}) {
        const float side = i == 0 ? -1 : 1;
        Img(R("Cizgi" + std::to_string(i), _arChevron, Middle, {3 * side, 0}, {10, 2.5f}), GoldHi)->Box().Turn(45 * side);
    }

    _arInfoClip = TL("LABEL_AUTO_REPLY_INFO", _content, x + popW + 8, M::ReplyY(), M::Win.X - M::Pad - (x + popW + 8), M::ReplyH);
    _arInfoClip->Add<Engine::Ui::RectMask>();
    // Fully transparent, but needed as a pointer target for the hover relay below.
    Img(_arInfoClip, BlackOf(0))->PointerTarget = true;
    const auto hover = _arInfoClip->Add<ZelkHoverRelay>();
    hover->enter = [this] { _arScroll = false; };
    // Leaving the text starts the scrolling again only while auto reply is on.
    hover->exit = [this] { _arScroll = _arOnLocal; };
    // Far wider than the clip around it, so the label does not shorten the text with an ellipsis
    // at the clip's edge; the mask hides what sticks out.
    _arInfo = Txt(TL("Yazi", _arInfoClip, 0, 0, 2000, M::ReplyH), "", {.color = ZelkW5Skin::TextDim});
    // Keeps the list inside the right margin. With a window of 500, a pad of 20 and a list of 300,
    // it starts at 180 at most, even if the pop button is at 200.
    BuildReplyList(std::min(x, M::Win.X - M::Pad - M::ReplyListW()));
}

void ZelkW5FriendUi::BuildReplyList(float x)
{
    const std::vector<uint32_t> ids = ReplyIds();
    // The extra 12 is a margin of 6 above and below the rows. Five rows of 30 give 162: the last
    // starts at 126 and ends at 156.
    _arList = TL("LIST_AUTO_REPLY", _content, x, M::ReplyY() + (ZelkW5Mobil::On() ? 50 : 36), M::ReplyListW(),
                 float(ids.size()) * M::ReplyRowH() + 12);
    Frame(_arList);
    for (int32_t k = 0; k < std::ssize(ids); k++) {
        const Ref<Box> row =
            TL("Satir" + std::to_string(k), _arList, 6, 6 + M::ReplyRowH() * float(k), M::ReplyListW() - 12, M::ReplyRowH());
        MakeClickable(row, [this, k] { PickReply(k); });
        Hover(row, 0.5f, 0.08f);
        // The word is also stored in _arRows, where its index matches the k given to PickReply. It
        // is appended, so building the list a second time would break that match.
        Txt(TL("Yazi", row, 10, 0, row->Width() - 20, M::ReplyRowH()), _arRows.emplace_back(Word(ids[size_t(k)])), {});
    }
    _arList->SetActive(false);
}

// ---- the panels beside it

void ZelkW5FriendUi::BuildLookup()
{
    constexpr float right = M::Lookup.X - PanelPad, footY = M::Lookup.Y - PanelPad - M::BtnH;
    _lookup = R("W5ArkadasArama", Scaled, Middle, {}, M::Lookup, {0, 0});
    Frame(_lookup);
    const Ref<Label> title = Txt(TL("Baslik", _lookup, PanelPad, 16, 336, 26), ZelkUiText::T("W5.AR.LOOKUP_TITLE"),
                                 {.size = 17, .color = GoldHi, .bold = true});
    Arrange([title] { title->SetCharacterSpacing(1); });
    CloseX(_lookup, "BN_CLOSE2", [this] { HideLookup(); });
    Picture(TL("Ayrac", _lookup, PanelPad, 48, 376, 5), Gold.WithAlpha(0.35f), "ayrac");
    // The caption is 44 wide and ends where the name field begins, at 66, so a longer word shrinks
    // towards size 12.
    Txt(TL("AdYazi", _lookup, PanelPad, 66, 66 - PanelPad, 36), ZelkUiText::T("W5.AR.NAME"), {.color = Gold, .bold = true})
        ->SetAutoSize(12, 16);
    const Ref<Box> name = TL("EDIT_NAME", _lookup, 66, 66, 202, 36);
    _lkName = Field(name, 14);
    OnEnter(_lkName, [this] { ClickSearch(); });

    const Ref<Box> well = TL("PortreZemin", _lookup, PanelPad, 118, 76, 96);
    Picture(well, BlackOf(0.4f), "yuva");
    _lkIcon = Img(Stretch("ICON", well, 4, 4, 4, 4), Color());
    _lkIcon->SetKeepsAspect(true);
    _lkIcon->SetEnabled(false);
    _lkNameLbl = Txt(TL("LABLE_NAME", _lookup, 114, 122, 284, 26), "", {.size = 17, .color = GoldHi, .bold = true});
    _lkPro = Txt(TL("LABLE_PRO", _lookup, 114, 152, 284, 24), "", {});
    _lkLevel = Txt(TL("LABLE_LEVEL", _lookup, 114, 180, 284, 24), "", {});

    const Ref<Box> search = Btn(_lookup, "BN_SEARCH", Word(SearchText), [this] { ClickSearch(); }, {});
    const Ref<Box> close = Btn(_lookup, "BN_CLOSE", Word(CloseText), [this] { HideLookup(); }, {});
    const Ref<Box> send = Btn(_lookup, "BN_ADD", Word(SendText), [this] { ClickSend(); }, {.tier = Kademe::Birincil});
    // The name field takes what the search button leaves, so its width of 202 above is only a
    // start. With right at 398 and a button of 110, the button goes to 288 and the field gets 398
    // - 110 - 10 - 66 = 212, ending 10 before it. The foot buttons are likewise laid from the
    // right edge inwards.
    Arrange([=] {
        PlaceTL(search, right - search->Width(), 66);
        name->SetWidth(right - search->Width() - 10 - 66);
        PlaceTL(close, right - close->Width(), footY);
        PlaceTL(send, right - close->Width() - 10 - send->Width(), footY);
    });
    _lookup->SetActive(false);
}

void ZelkW5FriendUi::BuildApply()
{
    _apply = R("W5ArkadaslikIstegi", Scaled, Middle, {}, M::Apply, {0, 1});
    Frame(_apply);
    _applyText = Txt(TL("Ask_lb", _apply, PanelPad, PanelPad, 436, 84), "", {.align = Align::Center});
    _applyText->SetWrap(true);
    // The mutual flag is set only together with accept; the other two buttons pass it as false.
    const Ref<Box> both = Btn(_apply, "BN_OKandAcp", ZelkUiText::T("W5.AR.ACCEPT_ADD"),
                              [this] { AnswerRequest(/*accept*/ true, /*mutual*/ true); }, {.tier = Kademe::Birincil});
    const Ref<Box> accept =
        Btn(_apply, "BN_OK", ZelkUiText::T("W5.AR.ACCEPT"), [this] { AnswerRequest(/*accept*/ true, /*mutual*/ false); }, {});
    const Ref<Box> refuse =
        Btn(_apply, "BN_Refuse", Word(RefuseText), [this] { AnswerRequest(/*accept*/ false, /*mutual*/ false); }, {});
    Arrange([=] { CentreInRow({both, accept, refuse}, M::Apply.X, M::Apply.Y - PanelPad - M::BtnH, 10); });
    _apply->SetActive(false);
}

void ZelkW5FriendUi::BuildMenu()
{
    // The menu is a child of this clear curtain, so switching the curtain on or off does the same
    // to the menu, and a click on the curtain closes it.
    _menuCatcher = ZelkW5Pieces::Curtain(Scaled, "W5ArkadasMenuTutucu", 0);
    _menuCatcher->SetActive(false);
    MakeClickable(_menuCatcher, [this] { HideMenu(); });
    // The height of 40 is only a start: AddMenuRow adds rows without changing it.
    _menu = R("QQ_MENU", _menuCatcher, Middle, {}, {M::MenuW, 40}, {0, 1});
    Frame(_menu, "ipucu");
}

void ZelkW5FriendUi::AddMenuRow(const MenuRow& row)
{
    constexpr float width = M::MenuW - 2 * M::MenuPad;
    // Taken before the word is appended, so the first row gets 0 and sits right at MenuPad; with a
    // pad of 6 and rows of 34, index 2 would be placed at 74.
    const size_t index = _menuItems.size();
    const std::string& text = _menuItems.emplace_back(Word(row.first));
    // The menu closes before the action runs, so whatever the action opens is not closed again by
    // HideMenu.
    const auto click = [this, action = row.second] {
        HideMenu();
        action();
    };
    const auto button = ZelkW5Skin::Button(_menu, "Oge" + std::to_string(index), text, Kademe::Hayalet, Boy::S, click, width);
    PlaceTL(button->Rect(), M::MenuPad, M::MenuPad + M::MenuRowH * float(index), width, 32);
    const Ref<Label> label = ZelkW5Skin::Style(PlainName(button->label), 16, Color());
    // Set again after the styling, as in Btn, so the row shows the word just as it was stored in
    // _menuItems.
    label->SetText(text);
    label->SetAlign(Align::MidlineLeft);
    label->SetOverflow(Overflow::Ellipsis);
    label->Box().Stretch(12, 0, 8, 0);
}

void ZelkW5FriendUi::BuildConfirm()
{
    _modal = ZelkW5Pieces::Curtain(Scaled, "W5ArkadasModal", M::DimAlpha);
    _modal->SetActive(false);
    _box = R("OnayKutusu", _modal, Middle, {}, {M::BoxW, 160});
    Frame(_box);
    _boxText = Txt(TL("Metin", _box, M::BoxPad, M::BoxPad, M::BoxW - 2 * M::BoxPad, 20), "", {.align = Align::Top});
    _boxText->SetWrap(true);
    // The label's box is only 20 high, so a wrapped question must be allowed to run past it; the
    // ellipsis set by Txt would cut it short.
    _boxText->SetOverflow(Overflow::Show);
    // No Arrange step places these two buttons, unlike those of the other panels. Their position,
    // like the start height of 160, has to be set once the question's text is known.
    _boxOkBtn = Btn(_box, "Tamam", Word(AcceptText), [this] { ConfirmOk(); }, {.tier = Kademe::Birincil});
    _boxCancelBtn = Btn(_box, "Iptal", Word(CancelChangeText), [this] { ConfirmCancel(); }, {});
}

}
