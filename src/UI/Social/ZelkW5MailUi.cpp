/*
 * Runs the mail window in place of the legacy one: the list of letters, the form to write one, the
 * letter being read, and the blinking envelope. Changes in the mail module arrive through the
 * subscriptions made in the constructor; a changed list only leaves a mark, which Update turns
 * into a Redraw while the window is open. Clicks go the other way: they read the selected or shown
 * letter, call the module, and pass its answer to ZelkNotice where there is one. Selected is the
 * letter marked in the list and _viewId the one last opened for reading, and the two can differ.
 * Build has to run before the rest, since most methods use the boxes it makes without testing
 * them.
 */
#include "UI/Social/ZelkW5MailUi.h"

#include "Base/Log.h"
#include "Base/Text.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/ScrollBar.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Settings/ZelkKeyBindings.h"
#include "Game/Texts/ZelkTexts.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/HudSigns.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/Settings/ZelkSystemMenuUi.h"
#include "UI/Social/ZelkFriendUi.h"
#include "UI/Social/ZelkMailUi.h"
#include "UI/Trade/ZelkW5VipPetUi.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5WhenDressed.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/W5Kit/ZelkW5Wording.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Engine::Time::Unscaled;
using Social::ZelkMail;
using Social::ZelkMailEntry;
using ZelkW5Ui::Th;
namespace MailType = Protocol::Game::MailType;

namespace {

const UiPart mailPart = OnOwnRoot<ZelkW5MailUi>("W5Posta");

// These are text ids, looked up through Word or ZelkW5Wording. The three patterns are filled in
// here: ReplyPattern has its %s replaced by a subject, DaysPattern and HoursPattern their %d by a
// number.
constexpr uint32_t InboxTitle = 25691, WriteTitle = 25682, NoReceiverText = 25679, LoadingText = 25688, UnreadableText = 25668,
                   BewareText = 92178, DeleteQuestion = 25683, BlockQuestion = 25677, OkText = 1333, CancelText = 1334,
                   ReplyPattern = 92181, SystemKind = 92176, FriendKind = 25687, StrangerKind = 25685, ExpiredText = 25686,
                   LastHourText = 25666, DaysPattern = 92407, HoursPattern = 92177;

// Can be null, and then Redraw shows an empty list and the click handlers do nothing.
ZelkMail* Mail() { return ZelkMailUi::Mail(); }

std::string Joined(std::span<const Ref<Label>> labels)
{
    std::vector<std::string> texts;
    for (const Ref<Label>& label : labels)
        texts.push_back(label->ShownText());
    return Base::Join(texts, "|");
}

void ToFront(const Ref<Box>& box)
{
    // The last sibling is drawn over the others, so where several boxes are raised in a row, the
    // order of the calls decides which one ends on top.
    box->SetActive(true);
    box->MyNode().SetLastSibling();
}

}

// Build wears the skin through Ui->Mail, so the window can't be built before the legacy one
// exists.
bool ZelkW5MailUi::Ready(const ZelkGameUi& ui) { return bool(ui.Mail); }

ZelkW5MailUi::ZelkW5MailUi()
    : _mail(&Mail, [this](ZelkMail& mail) {
          // The list is only marked here, so several changes before the next Update cost one
          // redraw.
          return AllOf(mail.ListChanged.Subscribe([this] { _refresh.Mark(); }),
                       mail.Opened.Subscribe([this](const ZelkMailEntry& entry) { OnOpened(entry); }),
                       mail.OpenFailed.Subscribe([this](uint32_t id) { OnOpenFailed(id); }),
                       mail.NewMail.Subscribe([this](uint32_t) { ShowTip(); }),
                       mail.SendResult.Subscribe([this](uint16_t code, const std::string&) { _draft.Answered(code == 0); }),
                       mail.Link.OtherCharacter.Subscribe([this] { _draft.Forget(); }),
                       mail.Link.LeftWorld.Subscribe([this] {    // the next character has other mail
                           // With no letter noted, a late answer for the old character's letter no
                           // longer matches in OnOpened, and the next OpenSelected asks the module
                           // again even if the id happens to be the same.
                           _viewId = 0;
                           _tip->SetActive(false);
                       }));
      })
{}

void ZelkW5MailUi::Build()
{
    BuildTip();
    BuildWindow();
    BuildView();
    Translate();
    Skin();
    // While a field has the focus the handler claims the key without closing anything; Update then
    // takes the focus away. A second Escape closes the window.
    ZelkW5EscOrder::MailWin.Set(
        this, [this] { return Open(); }, [this] { return _wasTyping || PressEsc(); }, [this] { return OpenedAt; });
    // The letter is entered separately, with its own opening time, so that Escape can close it and
    // leave the window standing.
    ZelkW5EscOrder::MailView.Set(
        this, [this] { return ViewShown(); }, [this] { return _wasTyping || PressEscView(); }, [this] { return ViewOpenedAt; });
    if (const ZelkMail* const mail = _mail.Now(); mail && mail->HasNewMail)    // it was announced before this window stood
        ShowTip();
    WhenDressed(*this, [this] { Dress(); });
    Base::Log::Info("[W5-POSTA] kuruldu");
}

void ZelkW5MailUi::Skin() { Ui->Mail->Wear(*this, &MyNode()); }

void ZelkW5MailUi::Update()
{
    // An empty SkinShow means the legacy window isn't wearing this skin, so it is put on again.
    if (Ui && Ui->Mail && !Ui->Mail->SkinShow)
        Skin();
    const ZelkMail* const mail = _mail.Now();
    // Comparing with the last frame catches a closing by whatever route. The envelope is hidden
    // first because ShowTip returns at once while it is showing; this way the blinking starts
    // afresh, or stops when nothing is unread.
    if (std::exchange(_wasOpen, Open()) && !Open()) {    // what is unread calls again
        _tip->SetActive(false);
        if (mail && (mail->HasNewMail || mail->UnreadCount() > 0))
            ShowTip();
    }
    if (TipShown())
        DriveTip();
    // Uses the state from the end of the last frame, because the field may already have dropped
    // its focus on this same key press.
    if (_wasTyping && Settings::ZelkKeyBindings::EscDown()) {
        for (const Ref<InputField>& field : {_draft.To, _draft.Subject, _draft.Content})
            field->Deactivate();
        ZelkSystemMenuUi::ConsumeEsc();
        EscLeftField++;
    }
    // Due is not asked while the window is closed, so a mark made meanwhile isn't used up unseen.
    if (Open() && _refresh.Due())
        Redraw();
    if (!Open())
        Engine::Rest();
}

void ZelkW5MailUi::LateUpdate() { _wasTyping = _draft.IsTyping(); }

void ZelkW5MailUi::Call(const char* operation)
{
    LastCall = operation;
    ModuleCalls++;
}

// ---- the window

bool ZelkW5MailUi::Open() const { return _win && _win->IsShown(); }

void ZelkW5MailUi::Show(bool on)
{
    if (!on) {
        // What lies over the window goes first: an open popup, the letter and the catcher would
        // otherwise stay behind on the screen.
        ZelkW5Popup::Close();
        HideView();
        _catcher->SetActive(false);
        if (Open())
            _win->Close();
        return;
    }
    OpenedAt = Unscaled();
    Translate();
    ZelkW5Skin::Centre(_win);
    // Raised from the bottom up: catcher, window, envelope, and then the letter with its own
    // catcher if one is showing. Another order would put the catcher over the window.
    ToFront(_catcher);
    _win->Open();
    _win->MyNode().SetLastSibling();
    _tip->MyNode().SetLastSibling();
    if (ViewShown())
        ShowView();
    ShowTab(/*send*/ false);
    Redraw();
    ListScroll()->SetVerticalPosition(1);
}

bool ZelkW5MailUi::PressEsc()
{
    if (!Open())
        return false;
    Close();
    return true;
}

void ZelkW5MailUi::ShowTab(bool send)
{
    SendTab = send;
    // Without notify, since the tab is being set from here and its change handler need not run
    // again.
    _tabs->Select(send, /*notify*/ false);
    _receiveBox->SetActive(!send);
    _sendBox->SetActive(send);
    _win->TitleText->SetText(ZelkW5Ui::Up(Word(send ? WriteTitle : InboxTitle)));
    ZelkW5Popup::Close();
    if (!send)
        return;
    // A receiver picked earlier must not carry over into a new letter. The text fields themselves
    // are left alone.
    ResetDrop();
    Translate();
}

std::vector<Ref<Box>> ZelkW5MailUi::HitPanels() const
{
    // Only what is showing is listed, and the catchers count along with their windows.
    std::vector<Ref<Box>> panels;
    if (TipShown())
        panels.push_back(_tip);
    if (Open())
        panels.insert(panels.end(), {WindowRect(), _catcher});
    if (ViewShown())
        panels.insert(panels.end(), {_view, _viewCatcher});
    return panels;
}

// ---- the box

std::string ZelkW5MailUi::KindText(const ZelkMailEntry& mail)
{
    const Social::ZelkFriends* const friends = ZelkFriendUi::Friends();
    // A friend is found by id or, failing that, by name. An empty name is not looked up. Without a
    // friend list the sender counts as a stranger, and a system letter is named as such whatever
    // this says.
    const bool isFriend = friends
                          && (friends->Find(mail.SenderId, Protocol::Game::FriendListType::Friend)
                              || (!mail.SenderName.empty() && friends->IsFriend(mail.SenderName)));
    return Word(mail.Type == MailType::System ? SystemKind : isFriend ? FriendKind : StrangerKind);
}

std::string ZelkW5MailUi::TimeText(int64_t secondsLeft)
{
    constexpr int64_t hour = 3600, day = 24 * hour;
    // Below one second it has expired, and up to 3599 it is the last hour. From there whole hours
    // count: 90000 seconds give 1 day and 1 hour, 7200 give 2 hours with no day part, and exactly
    // 86400 give 1 day and 0 hours.
    if (secondsLeft < hour)
        return Word(secondsLeft < 1 ? ExpiredText : LastHourText);
    const auto filled = [](uint32_t pattern, int64_t value) { return Base::Replace(Word(pattern), "%d", std::to_string(value)); };
    return (secondsLeft >= day ? filled(DaysPattern, secondsLeft / day) : "") + filled(HoursPattern, secondsLeft % day / hour);
}

void ZelkW5MailUi::Redraw()
{
    // Rebuilt in the order of the inbox, because BindRow uses the row's index directly in Inbox.
    ListOrder.clear();
    if (Mail())
        std::ranges::transform(Mail()->Inbox, std::back_inserter(ListOrder), &ZelkMailEntry::Id);
    _list->SetCount(int(ListOrder.size()));
    // The selection is kept by id, not by row. With letters 5, 8, 9 and 8 selected, row 1 is
    // marked; once 5 is gone, it is row 0. If the selected letter itself is gone, nothing is
    // selected.
    const auto selected = std::ranges::find(ListOrder, Selected);
    if (selected == ListOrder.end())
        Selected = 0;
    // Silent, so that a redraw isn't taken for a choice made by the player.
    _list->Select(Selected == 0 ? -1 : int(selected - ListOrder.begin()), /*notify*/ false);
}

void ZelkW5MailUi::BindRow(ZelkW5List::Row& row, int index)
{
    // Cells are made the first time a row is bound and reused afterwards. This relies on new rows
    // being bound in order: skipping one would make the lookup in _cells below throw.
    if (size_t(index) == _cells.size())
        AddCells(row);
    const ZelkMailEntry& mail = Mail()->Inbox.at(size_t(index));
    const int64_t now = Now ? Now() : Base::DateTime::UtcNow().UnixSeconds();
    // The order must match Cells in the header. A letter past its time is clamped to 0 seconds
    // left and so reads as expired.
    const std::string texts[] = {mail.Subject, mail.SenderName, KindText(mail), TimeText(std::max(mail.UntilTime, now) - now)};
    for (size_t i = 0; const Ref<Label>& cell : _cells.at(size_t(index))) {
        cell->SetText(texts[i++]);
        cell->SetColor(mail.IsRead() ? M::Read : M::Unread);
    }
}

void ZelkW5MailUi::Select(uint32_t id) { _list->Select(int(std::ranges::find(ListOrder, id) - ListOrder.begin())); }

// ---- reading

bool ZelkW5MailUi::ViewShown() const { return _view && _view->MyNode().ActiveSelf(); }

void ZelkW5MailUi::OpenSelected()
{
    // The letter may have left the inbox since it was selected, so it is looked up again by id.
    const ZelkMailEntry* const mail = Mail() && Selected != 0 ? Mail()->Find(Selected) : nullptr;
    if (!mail)
        return;
    _viewTitle->SetText(mail->Subject);
    _viewName->SetText(mail->SenderName);
    // The module is asked for another letter, or for the same one if its content never came.
    // Reopening a letter that has loaded just shows the text already there. The loading text goes
    // in before the call, so an answer raised during the call isn't overwritten.
    if (std::exchange(_viewId, Selected) != Selected || !_viewLoaded) {
        _viewLoaded = false;
        _viewContent->SetText(Word(LoadingText));
        _viewTip->SetText("");
        Call("Open");
        ZelkNotice::Tell("posta", Mail()->Open(Selected));
    }
    ShowView();
}

void ZelkW5MailUi::ShowView()
{
    // Raising a letter that is already showing keeps its opening time.
    if (!ViewShown())
        ViewOpenedAt = Unscaled();
    Translate();
    _view->SetPosition({});
    _content->Get<Engine::Ui::Group>()->SetAlpha(0.25f);    // the letter lies on it
    ToFront(_viewCatcher);
    ToFront(_view);
}

void ZelkW5MailUi::HideView()
{
    // _viewId and _viewLoaded stay as they are, which lets OpenSelected show the same letter again
    // without a new request.
    _view->SetActive(false);
    _viewCatcher->SetActive(false);
    _content->Get<Engine::Ui::Group>()->SetAlpha(1);
}

bool ZelkW5MailUi::PressEscView()
{
    // Read before hiding, so the result tells whether there was a letter to close.
    const bool shown = ViewShown();
    HideView();
    return shown;
}

void ZelkW5MailUi::OnOpened(const ZelkMailEntry& mail)
{
    // Answers can come late. If letter 7 was asked for and then letter 8, the answer for 7 must
    // not replace the text of 8.
    if (mail.Id != _viewId)
        return;
    _viewLoaded = true;
    _viewContent->SetText(mail.Content.value_or(""));
    _viewTip->SetText(mail.Type == MailType::Player ? Word(BewareText) : "");
}

void ZelkW5MailUi::OnOpenFailed(uint32_t id)
{
    if (id != _viewId || !ViewShown())
        return;
    _viewLoaded = false;
    _viewContent->SetText(Word(UnreadableText));
}

void ZelkW5MailUi::Ask(uint32_t textId, const char* rule, std::function<void(ZelkMail&, uint32_t)> action)
{
    // The id is fixed when the question is asked. If another letter is opened before the answer,
    // the action still concerns the first one.
    const auto stillThere = [id = _viewId] { return Mail() && Mail()->Find(id); };
    if (!stillThere())
        return;
    _askId = textId;
    _asked = ZelkW5Modal::Show(Scaled, {.message = ZelkW5Wording::Text(textId, TextStretch),
                                        .okText = Word(OkText),
                                        .cancelText = Word(CancelText),
                                        .onOk = [=, id = _viewId](const std::string&) { action(*Mail(), id); },
                                        .valid = stillThere});
    ZelkUiNotify::Post(ZelkUiNotify::Kind::Modal, "posta", ZelkW5Wording::Raw(textId), ZelkNotice::Key(textId, rule));
}

void ZelkW5MailUi::ClickDelete()
{
    Ask(DeleteQuestion, "PS.60", [this](ZelkMail& mail, uint32_t id) {
        Call("Delete");
        ZelkNotice::Tell("posta", mail.Delete(id));
        HideView();
        // The id is dropped at once, without waiting for the list to change, so OpenSelected can't
        // ask for the deleted letter.
        Selected = 0;
    });
}

void ZelkW5MailUi::ClickBlacklist()
{
    Ask(BlockQuestion, "PS.61", [this](ZelkMail& mail, uint32_t id) {
        Call("Blacklist");
        // Unlike deleting, this leaves the letter open and selected.
        mail.Blacklist(id);
    });
}

// ---- writing

void ZelkW5MailUi::ClickReply()
{
    if (!Mail() || !Mail()->CanReply(_viewId))
        return;
    const ZelkMailEntry& mail = *Mail()->Find(_viewId);
    HideView();
    // Comes before the fields are filled. It also clears the receiver picked from the list, so
    // ClickSend passes NoId unless a friend is chosen afterwards.
    ShowTab(/*send*/ true);
    const std::string subject = Base::Replace(ZelkW5Wording::Raw(ReplyPattern), "%s", mail.Subject);
    // The pattern makes the subject longer than the one answered, so the result is cut to the
    // protocol's limit, counted in UTF-16 units.
    _draft.Subject->SetText(Base::Utf16Substring(subject, 0, Protocol::Game::NewMailUnit::MaxSubject));
    _draft.To->SetText(mail.SenderName);
}

void ZelkW5MailUi::ResetDrop()
{
    _dropName.clear();
    _dropGid = 0;
    _dropText->SetText(Word(NoReceiverText));
}

void ZelkW5MailUi::OpenDrop()
{
    std::vector<ZelkW5Popup::Option> options{{Word(NoReceiverText), {}}};
    if (const Social::ZelkFriends* const friends = ZelkFriendUi::Friends())
        for (const auto& entry : friends->FriendList())
            options.push_back({entry.Name, [this, entry] { ChooseDrop(entry.Name, entry.GlobalId); }});
    ZelkW5Popup::Show(Scaled, _drop, options, M::DropW);

    // Upward where there is room, so that the letter stays in sight.
    const Box& overlay = *Box::Of(ZelkW5Popup::Current->MyNode());
    Box& menu = *Box::Of(*overlay.MyNode().FindChild("Kutu"));
    const float height = menu.Height() * menu.MyNode().Scale().Y;
    // How far the menu's top would pass the overlay's if it stood on the drop box. With the box's
    // top at 100, a height of 150 and the overlay's top at 300 this is -50, so it fits and moves
    // up; a height of 250 gives 50, and it stays where the popup put it.
    const float top = overlay.MyNode().ToLocal(_drop->WorldCorners()[1]).Y + height - overlay.Area().Top();
    if (top <= 0)
        menu.SetPosition({menu.Position().X, top});
}

void ZelkW5MailUi::ChooseDrop(const std::string& name, uint32_t gid)
{
    _dropName = name;
    _dropGid = gid;
    _dropText->SetText(name);
    _draft.To->SetText(name);
}

void ZelkW5MailUi::ClickSend()
{
    if (!Mail())
        return;
    const auto [to, subject, content] = _draft.Read();
    // The id counts only while the receiver field still holds the chosen name. Once the player
    // types another, the letter goes by name alone, or the id would send it to the wrong friend.
    const uint32_t gid = _dropGid != 0 && to == _dropName ? _dropGid : ZelkMail::NoId;
    Call("Send");
    // A notice here means the letter was refused, so the draft and the receiver stay for another
    // try. Otherwise _draft waits for the answer that SendResult brings.
    if (ZelkNotice::Tell("posta", Mail()->Send(to, subject, content, gid)))
        return;
    LastSendGid = gid;
    _draft.Sent();
    ResetDrop();
}

// ---- the envelope

bool ZelkW5MailUi::TipShown() const { return _tip && _tip->MyNode().ActiveSelf(); }

void ZelkW5MailUi::ShowTip()
{
    // More mail while it is showing must not restart the blinking.
    if (TipShown())
        return;
    _tip->SetActive(true);
    _tipSince = Unscaled();
    // Placed at once, so it doesn't appear for a moment where it last stood.
    DriveTip();
}

void ZelkW5MailUi::ClickTip()
{
    _tip->SetActive(false);
    // Goes through the legacy window, so that one keeps knowing whether the mail is open.
    if (Ui->Mail)
        Ui->Mail->Toggle();
}

void ZelkW5MailUi::DriveTip()
{
    // Odd phases are lit. With a Blink of 0.25, 0.1 after the start is phase 0 and dark, 0.3 is
    // phase 1 and lit, 0.6 is phase 2 and dark again.
    TipLight = int64_t((Unscaled() - _tipSince) / M::Blink) % 2 == 1;
    _tipGlow->SetAlpha(TipLight ? 0.3f : 0);
    for (const Ref<Image>& line : _envelope)
        line->SetColor(TipLight ? Th().goldHi : Th().gold);

    const Engine::Rect& room = Scaled->Area();
    // The point is the envelope's lower right corner, which is why its left edge is corner.X -
    // M::Tip.X below. It starts at the screen's corner, and each following step may move it,
    // working on what the one before left.
    Vec2 corner{room.X + room.Width - 20, room.Y + 20};
    const Ref<HudPlaces> hud = HudPlaces::Instance;
    if (const Ref<Box> menu = hud ? hud->MenuRect() : nullptr; menu && menu->MyNode().Active()) {
        const Vec3 beside = Scaled->MyNode().ToLocal(ZelkMobileHud::SignCorner().value_or(menu->WorldCorners()[0]));
        corner = {beside.X, beside.Y};
    }
    const Ref<ZelkMobileHud> touch = hud ? hud->Touch() : nullptr;
    const auto& pet = ZelkW5VipPetUi::Instance;    // on a small phone its button leaves no room on that side
    if (touch && pet && pet->ButtonShown() && corner.X - M::Tip.X < HudParts::RectIn(*pet->HudButton->Rect(), *Scaled).Right())
        corner.X = HudParts::RectIn(*touch->MenuButton, *Scaled).Right() + HudPlaces::Apart + M::Tip.X;
    if (Vec3 right, left; hud && hud->MenuRaised && hud->StackTop(right, left))
        corner.Y = Scaled->MyNode().ToLocal(right).Y + 8;
    if (const Ref<Box> bar = hud ? hud->BarRect() : nullptr; bar && bar->MyNode().Active()) {
        const Vec3 end = Scaled->MyNode().ToLocal(bar->WorldCorners()[2]);    // on small screens it reaches up to the menu
        // Has to come last, as it tests the final place. With corner.X at 900 the left edge is
        // 839; a bar ending at X 850 and Y 60 would cover an envelope at Y 10, so it rises to 64.
        if (corner.X - M::Tip.X < end.X && corner.Y < end.Y)
            corner.Y = end.Y + 4;
    }
    _tip->SetPosition(corner);
    HudSigns::StandApart(_tip);
}

// ---- what tests read

Ref<Box> ZelkW5MailUi::WindowRect() const { return _win->Rect(); }
Ref<Box> ZelkW5MailUi::RowRect(int32_t i) const { return i >= 0 && i < RowCount() ? _list->Rows()[size_t(i)].rect : nullptr; }
Ref<Engine::Ui::ScrollView> ZelkW5MailUi::ListScroll() const { return _list->MyNode().FindBelow<Engine::Ui::ScrollView>(true); }
// BindRow gives the cells of a row one colour, so the first stands for all. An index without cells
// throws.
Color ZelkW5MailUi::RowColor(int32_t i) const { return _cells.at(size_t(i)).front()->Color(); }
Color ZelkW5MailUi::TipColor() const { return _envelope.front()->Color(); }
std::string ZelkW5MailUi::TitleText() const { return _win->TitleText->Text(); }
std::string ZelkW5MailUi::DropText() const { return _dropText->Text(); }
std::string ZelkW5MailUi::ViewText() const { return ZelkW5Pieces::ReadIfShown(_viewContent); }
std::string ZelkW5MailUi::ViewTip() const { return _viewTip->Text(); }
std::string ZelkW5MailUi::TabView() const { return Base::Join(_tabs->Labels(), "|"); }
std::string ZelkW5MailUi::HeadView() const { return Joined(_heads); }
// RowRect serves as the range check, so a row that isn't there gives an empty text.
std::string ZelkW5MailUi::RowView(int32_t i) const { return RowRect(i) ? Joined(_cells[size_t(i)]) : ""; }
std::string ZelkW5MailUi::ViewHead() const { return Joined(_viewHead); }
std::string ZelkW5MailUi::SendView() const { return Joined(_sendLabels); }

Ref<Button> ZelkW5MailUi::ButtonNamed(std::string_view name) const
{
    // Null both when no node has the name and when the node has no button.
    const Ref<Node> node = Scaled->MyNode().FindDeep(name);
    return node ? node->Find<Button>() : nullptr;
}

}
