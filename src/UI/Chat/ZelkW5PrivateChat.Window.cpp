/*
 * Does the work inside a single talk's window: showing and hiding it, sending, adding lines, and
 * answering clicks on links and names. A typed line goes from the input through ClickSend to the
 * chat module and is displayed when it comes back as a received line. Append and AppendWaiting
 * build the markup and pass it to AddMessage, which feeds both the window's text and its record;
 * Redraw then fills the label and leaves measuring to LateUpdate. An item link is asked for in
 * QueryLink and answered later in OnItemInfo, with _queryWin remembering which window asked.
 */
#include "UI/Chat/ZelkW5PrivateChat.h"

#include "Base/Text.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Chat/ZelkChatChannels.h"
#include "Features/Items/ZelkItem.h"
#include "Features/Social/ZelkFriends.h"
#include "Features/Social/ZelkTeam.h"
#include "Features/ZelkSystems.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "UI/Chat/ChatKit.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Chat/ZelkChatGfx.h"
#include "UI/Hud/ZelkW5ChatGfxPanel.h"
#include "UI/Items/ZelkW5ItemTip.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Login/ZelkLoginUi.h"
#include "UI/Social/ZelkW5PlayerMenuUi.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Wording.h"

namespace Zelk::UI {

using ZelkNoticeOut::CFormat;
using ZelkNoticeOut::T;
namespace FriendListType = Protocol::Game::FriendListType;
namespace Time = Engine::Time;

namespace {

constexpr uint32_t TitleText = 92126, NameText = 92588, LevelText = 92468, AutoReplyText = 92127, WaitingAutoReplyText = 92128,
                   AddFriendText = 7131, InviteText = 10919, FriendsFullText = 10940;

Markup Colored(const Color& color, const Markup& text)
{
    return Markup("<color=#{0}>{1}</color>").With(Markup::Hex(color), text);
}
// The link is what lets ClickList recognise a right click on the partner's name. One's own name is
// written without it and so opens no menu.
Markup PartnerName(std::string_view name)
{
    return ZelkChatBox::NameLink(name, Colored(ZelkW5PrivateChat::Green, Markup::Plain(name)));
}

}

// A negative profession or a level below 1 stands for unknown. The title then falls back to the
// bare name, and labels whose value is unknown are not written, so they keep what they showed
// before.
void ZelkW5PrivateChat::SetName(Win& win, int32_t profession, int32_t level)
{
    const auto write = [&](const char* control, const std::string& text) {
        if (const Ref<Label> label = win.w->Text(control))
            label->SetText(text);
    };
    const std::string className = profession >= 0 ? ZelkLoginUi::ClassName(profession) : "", ownName = OwnName();
    const std::optional<int32_t> ownLevel = ChatKit::OwnLevel(Client());
    write("LABEL_NAME", level < 1 || className.empty() ? win.name : CFormat(T(TitleText), {win.name, level, className}));
    write("Label_OtherName", CFormat(T(NameText), {win.name}));
    if (level > 0)
        write("Label_OtherLevel", CFormat(T(LevelText), {level}));
    if (!ownName.empty())
        write("Label_MyName", CFormat(T(NameText), {ownName}));
    if (ownLevel)
        write("Label_MyLevel", CFormat(T(LevelText), {*ownLevel}));
}

void ZelkW5PrivateChat::Show(Win& win)
{
    // A talk that was closed starts with an empty list and input; one that is visible or comes
    // back from a tab keeps both. The records are untouched. ClickTip therefore has to open the
    // window before it adds the waiting lines.
    if (!win.Shown() && !win.mini) {
        win.lines.clear();
        Redraw(win);
        if (win.input)
            win.input->SetText("");
    }
    win.w->Show("tip_info", !_sentByCtrlEnter);
    // Cleared after the test above, which needs it to tell a tab from a closed talk.
    win.mini = false;
    ShowPortraits(win);
    win.w->MyNode().SetActive(true);
    win.w->MyNode().SetLastSibling();
    if (win.input)
        win.input->Activate();
}

// Leaves win.mini and closedAt as they are, since Minimise and Close share this step and set them
// differently.
void ZelkW5PrivateChat::Hide(Win& win)
{
    win.w->MyNode().SetActive(false);
    if (win.rec)
        win.rec->MyNode().SetActive(false);
    if (_itemTipWin == &win)
        HideItemTip();
}

// The window stays in _wins and can be shown again; closedAt lets LetGoOfHidden find the one that
// has been closed longest.
void ZelkW5PrivateChat::Close(Win& win)
{
    Hide(win);
    win.mini = false;
    win.closedAt = Time::Unscaled();
    // OnItemInfo reads _queryWin once it takes an answer, so a question from this window is
    // dropped before LetGoOfHidden may destroy it.
    if (_queryWin == &win)
        _links.Cancel();
}

// ---- sending

/// The line appears when the server has passed it on. One that can't go stays in the input.
void ZelkW5PrivateChat::ClickSend(Win& win, bool ctrlEnter)
{
    if (!win.input || Base::IsBlank(win.input->Text()))
        return;
    if (ctrlEnter) {
        _sentByCtrlEnter = true;
        win.w->Show("tip_info", false);
    }
    const std::string text = win.input->Text();
    // lastSend is set at the very end, so a refused attempt doesn't prolong the wait. The text
    // stays in the input.
    if (Time::Unscaled() - win.lastSend < SendCooldown)
        return Tell(Chat::ZelkChatTalkRules::InClock);
    LastWire.clear();
    // Measured on the text as typed, in UTF-16 units. The emoticons are turned into codes
    // afterwards, and FitWire is given the same limit for the result.
    if (Base::Utf16Length(text) > MaxSend)
        return Tell(ZelkChatGfx::TooLongText);

    if (win.name == ChatKit::OwnName(Client())) {
        // Walks through the answers and then repeats the last: with three texts the indices run 0,
        // 1, 2, 2. The line to oneself is never sent.
        const uint32_t answer = ChatKit::ToOneselfTexts[std::min(_toOneself++, ChatKit::ToOneselfTexts.size() - 1)];
        ZelkNoticeOut::Show(ZelkUiNotify::Kind::Floating, "ozel", T(answer), "self:OZEL");
    } else {
        LastWire = ZelkChatGfx::FitWire(ZelkChatGfx::ReplaceStrToGfx(text), MaxSend);
        // A true result means that a refusal was reported. Returning here keeps the text and
        // starts no cooldown, so the player can try again at once.
        if (ChatModule() && ZelkNotice::Tell("ozel", ChatModule()->Private(win.name, LastWire)))
            return;
    }
    win.lastSend = Time::Unscaled();
    win.input->SetText("");
}

void ZelkW5PrivateChat::SendOnCtrlEnter(Win& win)
{
    using namespace Engine::Input;
    using Engine::Key;
    if (!win.input || !win.input->IsFocused() || !(KeyHeld(Key::LeftControl) || KeyHeld(Key::RightControl))
        || !(KeyDown(Key::Return) || KeyDown(Key::PadEnter)))
        return;
    std::string text = win.input->Text();    // with the break that the key has just typed
    // The caret counts UTF-16 units, while the string is indexed by bytes. After "é" and a break
    // the caret is 2 but the byte offset 3, and text[2] is the break.
    const size_t caret = Base::Utf16ToByte(text, size_t(win.input->CaretPosition()));
    // Takes out one break, the one before the caret, or else one at the end. Breaks that were
    // typed earlier remain part of the message.
    if (caret > 0 && text[caret - 1] == '\n')
        text.erase(caret - 1, 1);
    else if (text.ends_with('\n'))
        text.pop_back();
    // Written back because ClickSend reads the input again, and because a refused line stays
    // there.
    win.input->SetText(text);
    ClickSend(win, /*ctrlEnter=*/true);
}

// ---- lines

void ZelkW5PrivateChat::Append(Win& win, const Chat::ZelkChatLine& line, bool mine)
{
    const Color color = mine ? Color() : Cyan;
    const Markup name = mine ? Markup::Plain(OwnName()) : PartnerName(line.Speaker);
    const Markup time = Colored(color, Markup("{0:yyyy-MM-dd HH:mm:ss}").With(Base::DateTime::Now()));
    // An automatic answer arrives as a number inside a command and is displayed as the game's own
    // text for it. Anything else is written as said, with its item links made clickable.
    if (const uint32_t reply = AutoReplyId(line.Text))
        AddMessage(win, time + ZelkW5Wording::Text(AutoReplyText), Colored(Color(), Markup::Plain(T(reply))));
    else
        AddMessage(win, time, Colored(color, name + Markup(": ") + _links.Linked(line.Text, line.Links)));
    Redraw(win);
    if (win.RecordShown())
        RedrawRecord(win);
}

// Shows the time noted on arrival, not the present one, and plain text without item links, as a
// waiting line holds no links. The caller has to redraw.
void ZelkW5PrivateChat::AppendWaiting(Win& win, const Waiting& line)
{
    const uint32_t reply = AutoReplyId(line.Text);
    const Markup name = line.Mine ? Colored(Green, Markup::Plain(OwnName())) : PartnerName(line.Name);
    AddMessage(win,
               name + Markup(" ") + Colored(Cyan, Markup::Plain(line.Time))
                   + (reply ? ZelkW5Wording::Text(WaitingAutoReplyText) : Markup()),
               Colored(Cyan, Markup::Plain(reply ? T(reply) : line.Text)));
}

/// The records keep emoticons as their codes.
void ZelkW5PrivateChat::AddMessage(Win& win, const Markup& header, const Markup& text)
{
    // A message adds two entries here, header and text, and LeaveOutOldest counts on these pairs.
    win.lines.insert(win.lines.end(), {header, ZelkChatGfx::ToTmp(text)});
    win.records.insert(win.records.begin(), {header, text});
    // The records run from newest to oldest, so cutting the back drops the oldest. The minimum
    // keeps resize from filling a short record with blanks.
    win.records.resize(std::min(win.records.size(), MaxRecord));
}

void ZelkW5PrivateChat::Redraw(Win& win)
{
    while (win.lines.size() > MaxLines)
        win.lines.pop_front();
    if (win.text)
        win.text->SetText(Joined(win.lines));
    // Asks LateUpdate to fit and scroll the list, however many redraws the frame brings.
    win.unscrolled = true;
}

/// A label leaves out what is too much for it, which here is the newest: the oldest tenth goes instead.
void ZelkW5PrivateChat::LeaveOutOldest(Win& win)
{
    while (win.lines.size() > 2 && win.text->Layout().Characters.size() >= Engine::Ui::TextLayout::MostCharacters) {
        // With 100 lines, 100 / 20 gives 5 messages, so 10 lines go; below 20 lines the quotient
        // is 0 and one message goes. The loop measures anew after each cut and stops at two lines,
        // which keeps the newest message.
        const ptrdiff_t messages = std::max<ptrdiff_t>(std::ssize(win.lines) / 20, 1);    // of two lines each
        win.lines.erase(win.lines.begin(), win.lines.begin() + 2 * messages);
        win.text->SetText(Joined(win.lines));
    }
}

// ---- links

void ZelkW5PrivateChat::ClickList(Win& win, std::string_view linkId, const PointerEvent& click)
{
    using Engine::Ui::PointerButton;
    if (const ChatItemLink* const link = _links.Find(linkId); link && click.Button == PointerButton::Left)
        QueryLink(win, *link);
    else if (ZelkChatBox::LinkName(linkId) && click.Button == PointerButton::Right)
        NameMenu(win, click.Position);
}

void ZelkW5PrivateChat::QueryLink(Win& win, const ChatItemLink& link)
{
    // Repeating a question that is still unanswered has its own waiting time, QueryWait; other
    // links are held to QueryGap. Awaits must be asked before Ask changes what is awaited.
    if (Time::Unscaled() - _queryAt < (_links.Awaits(link) ? QueryWait : QueryGap))
        return;
    _queryAt = Time::Unscaled();
    _queryWin = &win;
    QueriesSent++;
    _links.Ask(link);
}

/// The tooltip ends at the window's left edge.
void ZelkW5PrivateChat::OnItemInfo(const ChatItemLink& link, const std::shared_ptr<Items::ZelkItem>& item)
{
    // The answer is taken first, even if the window has been hidden since; _queryWin is looked at
    // only when the answer was expected.
    if (!_links.TakeAnswer(link) || !_queryWin->Shown())
        return;
    if (!item)
        return Tell(ChatKit::ItemGoneText);
    if (!_itemTipAnchor)
        _itemTipAnchor = Box::Create("OzelSohbetIpucuNoktasi", Container);
    const Vec2 corner = ChatKit::InBox(*Container, _queryWin->w->Rect().WorldCorners()[1]) - Vec2{4, 0};
    const auto showAt = [&](Vec2 at) {
        ZelkW5Ui::Place(_itemTipAnchor, {0.5f, 0.5f}, {1, 1}, at, Vec2{});
        ZelkW5ItemTip::Show(Container->Parent(), _itemTipAnchor, item->ExcelId, {.DealType = item->DealType});
    };
    // The tooltip's width is known once it has been shown, so it is shown twice. With the corner
    // at X 300 and a width of 180 the second call puts it at 120, and its right edge meets the
    // 300.
    showAt(corner);
    if (const Ref<Box> tip = ZelkW5ItemTip::Box; tip && tip->Width() > 0)
        showAt(corner - Vec2{tip->Width(), 0});
    _itemTipWin = _queryWin;
    _itemTipFrame = Time::Frame();
}

void ZelkW5PrivateChat::HideItemTip()
{
    // The tooltip is shared with other windows, so it is hidden just when a talk had opened it; a
    // second call does nothing.
    if (std::exchange(_itemTipWin, nullptr))
        ZelkW5ItemTip::Hide();
}

bool ZelkW5PrivateChat::ItemTipShown() const { return _itemTipWin && !ZelkW5ItemTip::ShownLines.empty(); }

// ---- the partner

void ZelkW5PrivateChat::NameMenu(Win& win, Vec2 screen)
{
    if (!ZelkW5PlayerMenuUi::Instance)
        return;
    const Ref<ZelkW5PrivateChat> self = this;
    // The menu may outlive the talk, which LetGoOfHidden can destroy. Its entries keep the id and
    // look the window up when clicked, doing nothing if it has gone.
    const uint32_t gid = win.gid;
    const auto withTalk = [=](void (ZelkW5PrivateChat::*action)(Win&)) {
        return [=] {
            if (Win* const talk = self->Find(gid))
                (*self.*action)(*talk);
        };
    };
    ZelkW5PlayerMenuUi::Instance->ShowTexts(
        {{T(AddFriendText), withTalk(&ZelkW5PrivateChat::AddFriend)}, {T(InviteText), withTalk(&ZelkW5PrivateChat::InviteTeam)}},
        screen, "ozel-sohbet");
    LastNameMenu = T(AddFriendText) + "|" + T(InviteText);
}

void ZelkW5PrivateChat::AddFriend(Win& win)
{
    if (!Friends())
        return;
    if (std::ssize(Friends()->FriendList()) >= FriendListType::Limit(FriendListType::Friend))
        return Tell(FriendsFullText);
    ZelkNotice::Tell("ozel", Friends()->AddById(win.gid, FriendListType::Friend, win.name));
}

void ZelkW5PrivateChat::InviteTeam(Win& win)
{
    if (!Link())
        return;
    // Stays 0 if the partner isn't among the players in sight; the invitation then carries just
    // his global id and name.
    uint32_t inView = 0;
    for (const auto& [crid, player] : Link()->Players)
        if (player->IdCard == win.gid)
            inView = crid;
    ZelkNotice::Tell("ozel", Systems::ZelkSystems::Instance->Team()->Invite(inView, win.gid, win.name));
}

/// The panel stands on the button that opens it.
void ZelkW5PrivateChat::OpenGfx(Win& win)
{
    const Ref<ZelkW5ChatGfxPanel> panel = ZelkW5ChatGfxPanel::Get(Container);
    const Ref<Box> opener = win.w->Get("BN_GFX");
    if (!panel || !opener)
        return;
    const Vec2 corner = ChatKit::CornerIn(*panel->Rect()->Parent(), *opener);
    panel->ShowFor(win.input, opener, corner - Vec2{0, panel->Rect()->Height()}, /*toggle=*/false);
}

}
