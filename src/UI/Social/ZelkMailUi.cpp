/*
 * Runs the mail window: it lists the inbox, opens and deletes letters, and sends new ones through
 * the mail feature. Requests go out from the player's actions, and the results return as events
 * that mark the list dirty, fill the letter view or settle the draft. Selected is the letter that
 * actions work on, while _viewId remembers the one in view, because the two can part when another
 * row is clicked. The unsent text lives in _draft, which is told of sending, of the answer and of
 * a change of character.
 */
#include "UI/Social/ZelkMailUi.h"

#include "Base/LocalTime.h"
#include "Base/Text.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Running.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Kit/ZelkWindowKinds.h"
#include "UI/PlayerAction.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Social::ZelkMail;
using Social::ZelkMailEntry;

namespace {

bool FromSystem(const ZelkMailEntry& mail) { return mail.Type == Protocol::Game::MailType::System; }
// Letters from the system show a translated name in place of the one they carry.
std::string Sender(const ZelkMailEntry& mail) { return FromSystem(mail) ? ZelkUiText::T("Sistem") : mail.SenderName; }

const PlayerAction mailAction({.Place = 330,
                               .Menu = ActionMenu::Extra,
                               .Name = "BTN_MAIL",
                               .Calls =
                                   [] {
                                       // Calls for attention while the window is shut and there is
                                       // new or unread mail; opening the window ends it even if
                                       // letters stay unread.
                                       const Ref<ZelkGameUi> ui = ZelkGameUi::Bul();
                                       const ZelkMail* const mail = ZelkMailUi::Mail();
                                       return ui && ui->Mail && !ui->Mail->Open() && mail
                                              && (mail->HasNewMail || mail->UnreadCount() > 0);
                                   },
                               .Text = "W5.TIP.MAIL",
                               .Do =
                                   [](ZelkGameUi& ui) {
                                       // The check for a dead character is skipped when the window
                                       // is open, so that it can still be closed.
                                       if (ui.Mail && (ui.Mail->Open() || !ZelkWindowKinds::DeadRefused(ui.client)))
                                           ui.Mail->Toggle();
                                   }});

Base::DateTime LocalTime(const ZelkMailEntry& mail) { return Base::ToLocal(mail.SendTimeUtc()); }

}

ZelkMail* ZelkMailUi::Mail() { return Systems::Running<ZelkMail>(); }

// A new letter makes an open window fetch the inbox again; a closed one leaves that to Toggle. The
// draft is forgotten on a change of character, so that one character's text is not sent by
// another.
ZelkMailUi::ZelkMailUi()
    : _m(&Mail,
         [this](ZelkMail& mail) {
             return AllOf(mail.ListChanged.Subscribe([this] { MarkDirty(); }), mail.NewMail.Subscribe([this](uint32_t) {
                 if (Open())
                     Mail()->ShowInbox();
             }),
                          mail.Opened.Subscribe([this](const ZelkMailEntry& entry) { OnOpened(entry); }),
                          mail.SendResult.Subscribe([this](uint16_t code, const std::string& text) { OnSend(code, text); }),
                          mail.Link.OtherCharacter.Subscribe([this] { _draft.Forget(); }));
         }),
      _rows([this](size_t i) { return MakeRow(i); }, [](const Row& row) { return &row.Ground->Box(); })
{}

void ZelkMailUi::Update()
{
    _m.Now();
    ZelkLegacyWindow::Update();
}

// The open state is read before ShowWin changes it, since both the permission and what follows
// depend on it. Opening starts on the inbox, whichever tab was used last, and fetches the box
// anew.
void ZelkMailUi::Toggle()
{
    const bool open = Open(), dead = client && client->combat && client->combat->Dead();
    if (Mail() && !Mail()->CanToggleWindow(open, dead))
        return;
    ShowWin(!open);
    if (open)
        return;
    ShowTab(/*send*/ false);
    if (Mail())
        Mail()->ShowInbox();
}

// The letter view is put away on opening as well as on closing, so an earlier letter does not come
// back with the window.
void ZelkMailUi::ShowWin(bool on)
{
    HideView();
    ZelkLegacyWindow::ShowWin(on);
}

// Either box may be missing if its layout was; SendTab is set regardless.
void ZelkMailUi::ShowTab(bool send)
{
    SendTab = send;
    if (_rece)
        _rece->Rect().SetActive(!send);
    if (_send)
        _send->Rect().SetActive(send);
}

// The letter view counts as part of the window while it is visible, unless SkinHitPanels supplies
// the panels.
std::vector<Ref<Box>> ZelkMailUi::HitPanels() const
{
    std::vector<Ref<Box>> panels = ZelkLegacyWindow::HitPanels();
    if (!SkinHitPanels && ViewOpen())
        panels.push_back(&_view->Rect());
    return panels;
}

// ---- the box

void ZelkMailUi::Redraw()
{
    if (!Mail() || !_list)
        return;
    const auto& inbox = Mail()->Inbox;
    // The scrolled content grows with the box: 12 letters give 12 * 20 = 240.
    _list->SetHeight(RowHeight * float(inbox.size()));
    // The pool hands out rows by position, so everything that depends on the letter, its id
    // included, is written again on each redraw.
    _rows.Show(inbox.size(), [&](Row& row, size_t i) {
        const ZelkMailEntry& mail = inbox[i];
        const std::string texts[] = {mail.Subject, Sender(mail), ZelkUiText::T(FromSystem(mail) ? "Sistem" : "Oyuncu"),
                                     Base::Format("{0:dd.MM HH:mm}", LocalTime(mail))};
        row.Id = mail.Id;
        row.Ground->SetColor(mail.Id == Selected ? Color{0.55f, 0.4f, 0.15f, 0.55f} : Color{0, 0, 0, 0.01f});
        for (size_t cell = 0; cell < row.Cells.size(); cell++)
            if (const Ref<Label>& label = row.Cells[cell]) {
                // Unread letters are bold and in the default colour, read ones plain and dimmer.
                // The order of the texts must match that of Columns.
                label->SetText(mail.IsRead() ? Markup::Plain(texts[cell]) : Markup("<b>{0}</b>").With(texts[cell]));
                label->SetColor(mail.IsRead() ? Color{0.8f, 0.8f, 0.75f, 1} : Color());
            }
    });
}

void ZelkMailUi::ClickRow(uint32_t id)
{
    constexpr float doubleClick = 0.4f;
    const double now = Engine::Time::Unscaled();
    if (id == _lastClickId && now - _lastClick < doubleClick)
        OpenSelected(id);
    Selected = _lastClickId = id;
    _lastClick = now;
    MarkDirty();
}

// ---- reading

bool ZelkMailUi::ViewOpen() const { return _view && _view->MyNode().ActiveSelf(); }
std::string ZelkMailUi::ViewText() const { return _vContent ? _vContent->Text() : ""; }

void ZelkMailUi::HideView()
{
    if (_view)
        _view->Rect().SetActive(false);
}

// An id of 0 means the present selection. The view is not opened here; OnOpened does that once the
// feature reports the letter as opened.
void ZelkMailUi::OpenSelected(uint32_t id)
{
    if (id != 0)
        Selected = id;
    if (Selected != 0 && Mail())
        ZelkNotice::Tell("posta", Mail()->Open(Selected));
}

// The selection follows the opened letter even when the view stays hidden, as it does if the
// window is shut or SkinShow is set. _viewId changes only along with the visible text, so the
// view's buttons act on what is being read.
void ZelkMailUi::OnOpened(const ZelkMailEntry& mail)
{
    Selected = mail.Id;
    MarkDirty();
    if (!_view || SkinShow || !Open())
        return;
    for (const auto& [label, text] :
         {std::pair(_vTitle, mail.Subject), {_vName, Sender(mail)}, {_vContent, mail.Content.value_or("")}})
        if (label)
            label->SetText(text);
    _view->Rect().SetActive(true);
    _view->MyNode().SetLastSibling();
    _viewId = mail.Id;
}

// The id is needed for the request, so it is cleared afterwards. View and selection are cleared
// also when the deletion is refused.
void ZelkMailUi::DeleteSelected()
{
    if (Selected != 0 && Mail())
        ZelkNotice::Tell("posta", Mail()->Delete(Selected));
    HideView();
    Selected = 0;
    MarkDirty();
}

// ---- writing

void ZelkMailUi::Reply()
{
    // A letter that may not be answered changes nothing. If the letter is no longer found, the
    // send tab still opens, with the draft as it was.
    const ZelkMailEntry* const mail = Mail() ? Mail()->Find(Selected) : nullptr;
    if (mail && !Mail()->CanReply(Selected))
        return;
    HideView();
    ShowTab(/*send*/ true);
    // The prefix can push a long subject over the limit, so the result is cut, counted in UTF-16
    // units. Content already written is kept.
    if (mail)
        _draft.Write({mail->SenderName,
                      Base::Utf16Substring(ZelkUiText::T("Ynt: {0}", mail->Subject), 0, Protocol::Game::NewMailUnit::MaxSubject),
                      _draft.Read().Content});
}

// Prepares a letter but does not open the window; a caller must see to that.
void ZelkMailUi::FillSend(const std::string& to, const std::string& subject, const std::string& content)
{
    ShowTab(/*send*/ true);
    _draft.Write({to, subject, content});
}

// Outer blanks are removed from recipient and subject, while the content goes as written. Sent is
// reached only if Send was not refused, so a refusal leaves the draft untouched.
void ZelkMailUi::SendNow()
{
    const auto [to, subject, content] = _draft.Read();
    if (Mail()
        && !ZelkNotice::Tell("posta", Mail()->Send(std::string(Base::Trim(to)), std::string(Base::Trim(subject)), content)))
        _draft.Sent();
}

// Code 0 is success. The draft hears of either outcome, and the text is kept in LastMessage.
void ZelkMailUi::OnSend(uint16_t code, const std::string& text)
{
    LastMessage = text;
    _draft.Answered(code == 0);
}

}
