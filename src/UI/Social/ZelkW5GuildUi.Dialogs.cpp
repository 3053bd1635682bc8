/*
 * Runs the guild window's single dialog and the queue of requests that come from other players.
 * OpenDialog shows a Dialog either as the dimmed box or as the small request box, and the buttons
 * lead through the click lock to DialogOk or DialogNo, which run its callbacks. Requests wait in
 * _incoming until no dialog is on show; CloseDialog brings up the next one. Verdicts and the
 * results of guild operations are reported at the end of the same path.
 */
#include "UI/Social/ZelkW5GuildUi.h"

#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

using Engine::Time::Unscaled;
using ZelkNotice::Kind;
using ZelkUiText::T;
using ZelkW5Ui::Capitals;
using ZelkW5Ui::Up;

// ---- one dialog at a time

void ZelkW5GuildUi::OpenDialog(Dialog dialog)
{
    // Must come before the reset. A request that is covered unanswered returns to the front of the
    // queue and is asked again when the new dialog closes.
    if (IncomingShown())
        _incoming.push_front(*_dlgIncoming);
    _dlgIncoming.reset();
    _dialog = std::move(dialog);
    // Starts the time that ClickLocked measures, also when one dialog replaces another without a
    // close between them.
    _dlgChangedAt = Unscaled();

    const bool request = _dialog.request != RequestPlace::None;
    _dlgTitle->SetText(Up(_dialog.title));
    _dlgText->SetText(_dialog.text);
    // The input field reaches from 92 to 136 above the bottom edge, so with it the text ends at
    // 150. Without it 96 is enough to clear the buttons, whose top is at 74.
    _dlgText->Box().Stretch(36, 84, 36, _dialog.input ? 150 : 96);
    _reqText->SetText(_dialog.text);
    (request ? _reqOk : _dlgOk)->label->SetText(Capitals(_dialog.okKey));
    (request ? _reqCancel : _dlgCancel)->label->SetText(Capitals(_dialog.noKey));

    _dlgInput->MyNode().SetActive(_dialog.input);
    _dlgInput->Kind = _dialog.numeric ? InputField::Content::Integer : InputField::Content::Standard;
    _dlgInput->CharacterLimit = _dialog.limit;
    _dlgInput->SetText(_dialog.startZero ? "0" : "");
    _dlgHint->SetText(_dialog.placeholder);

    // A request appears without the dimming ground, so the game beside it isn't darkened.
    _dim->SetEnabled(!request);
    _dlgBox->SetActive(!request);
    _reqBox->SetActive(request);
    _dlgHost->SetActive(true);
    _dlgHost->MyNode().SetLastSibling();
    if (request) {
        PlaceRequest();
        ZelkW5Front::RaiseFeature(&MyNode());
    }
    if (_dialog.input)
        _dlgInput->Activate();
}

// The host is hidden and the state cleared before ShowNextRequest, which opens nothing while a
// dialog is shown. Another dialog may therefore be on show when this returns, and callers can't
// assume an empty screen.
void ZelkW5GuildUi::CloseDialog()
{
    _dlgHost->SetActive(false);
    _dialog = {};
    _dlgIncoming.reset();
    _leaderShown.reset();
    ShowNextRequest();
}

// A given text takes the place of the typed one; with neither, the callback gets an empty string.
// A dialog with an ok function has to close itself, one without is closed here.
void ZelkW5GuildUi::DialogOk(std::optional<std::string> text)
{
    const auto ok = _dialog.ok;    // it may close or replace the dialog
    if (ok)
        ok(text.value_or(DialogInputText().value_or("")));
    else
        CloseDialog();
}

void ZelkW5GuildUi::DialogNo()
{
    // Copied because CloseDialog empties _dialog. Here the close comes first, so the next request
    // may already be on show when the refusal runs.
    const auto no = _dialog.no;
    CloseDialog();
    if (no)
        no();
}

/// A click that was meant for the box before must not answer this one.
bool ZelkW5GuildUi::ClickLocked() const { return Unscaled() - _dlgChangedAt < DialogClickLock; }

// Tells whether the click was accepted, which the Enter key handler relies on. The lock sits here
// and not in DialogOk, so calls from code aren't held back.
bool ZelkW5GuildUi::ClickDialogOk()
{
    if (ClickLocked())
        return false;
    DialogOk();
    return true;
}

bool ZelkW5GuildUi::ClickDialogNo()
{
    if (ClickLocked())
        return false;
    DialogNo();
    return true;
}

void ZelkW5GuildUi::TypeIntoDialog(std::string_view text)
{
    if (DialogInputText())
        _dlgInput->SetText(text);
}

// With a max of 120, a typed 500 becomes 120. A negative max means no limit, and text that isn't a
// number counts as 0 and is left alone. Should SetText report a change again, the value then
// equals max and the second pass stops.
void ZelkW5GuildUi::ClampInput(const std::string& text)
{
    if (_dialog.numeric && _dialog.max >= 0 && Base::ParseLong(text).value_or(0) > _dialog.max)
        _dlgInput->SetText(std::to_string(_dialog.max));
}

bool ZelkW5GuildUi::DialogShown() const { return _dlgHost && _dlgHost->MyNode().ActiveSelf(); }
bool ZelkW5GuildUi::DialogDims() const { return DialogShown() && _dim->Enabled() && _dim->PointerTarget; }
bool ZelkW5GuildUi::Typing() const { return _dlgInput->IsFocused(); }
std::string ZelkW5GuildUi::DialogTitle() const { return DialogShown() ? ZelkW5Pieces::TextOf(_dlgTitle) : ""; }
std::string ZelkW5GuildUi::DialogText() const { return DialogShown() ? ZelkW5Pieces::TextOf(_dlgText) : ""; }
std::optional<std::string> ZelkW5GuildUi::DialogInputText() const
{
    return _dialog.input ? std::optional(_dlgInput->Text()) : std::nullopt;
}
Ref<Box> ZelkW5GuildUi::RequestBoxShown() const { return _dialog.request != RequestPlace::None ? _reqBox : Ref<Box>(); }
// The two boxes have buttons of their own, so the one in use has to be picked; the label getters
// below do likewise.
Ref<Box> ZelkW5GuildUi::DialogOkRect() const { return (RequestBoxShown() ? _reqOk : _dlgOk)->Rect(); }
std::string ZelkW5GuildUi::DialogOkLabel() const
{
    return DialogShown() ? (RequestBoxShown() ? _reqOk : _dlgOk)->label->Text() : "";
}
std::string ZelkW5GuildUi::DialogCancelLabel() const
{
    return DialogShown() ? (RequestBoxShown() ? _reqCancel : _dlgCancel)->label->Text() : "";
}

// ---- what others ask

void ZelkW5GuildUi::Incoming(std::function<void()> show, bool endsWithGuild, int32_t leader)
{
    // Goes through the queue even when nothing is shown, so requests keep their order of arrival.
    _incoming.push_back({std::move(show), endsWithGuild, leader});
    ShowNextRequest();
}

void ZelkW5GuildUi::ShowNextRequest()
{
    while (!DialogShown() && !_incoming.empty()) {    // one may have lost its sense while it waited
        // A copy, since pop_front destroys the element. Popping before Show keeps a request from
        // being taken twice.
        const Request request = _incoming.front();
        _incoming.pop_front();
        // Show may decide not to open anything, as ShowLeaderCall does for a call that is gone;
        // the loop then tries the next.
        request.Show();
        // Set after Show, because OpenDialog clears _dlgIncoming.
        if (DialogShown())
            _dlgIncoming = request;
    }
}

/// Whatever is asked within a guild can't be answered for another one. Invitations come from outside, and stay.
void ZelkW5GuildUi::EndGuildQuestions()
{
    // The queue is purged first, or CloseDialog would bring up a question of the old guild. A
    // dialog that is no request is the player's own and ends as well. CloseDialog, unlike
    // DialogNo, gives no answer.
    std::erase_if(_incoming, [](const Request& request) { return request.EndsWithGuild; });
    if (DialogShown() && (!_dlgIncoming || _dlgIncoming->EndsWithGuild))
        CloseDialog();
}

// On both ways the dialog is closed before answer runs: the ok function does it itself, and for a
// refusal DialogNo has done it already.
void ZelkW5GuildUi::Ask(const std::string& text, RequestPlace place, std::function<void(bool)> answer)
{
    OpenDialog({.title = T("W5.GUILD.TITLE"),
                .text = Game::ZelkTexts::Format(text),
                .ok =
                    [this, answer](const std::string&) {
                        CloseDialog();
                        answer(true);
                    },
                .no = [answer] { answer(false); },
                .okKey = "W5.COMMON.ACCEPT",
                .noKey = "W5.COMMON.REFUSE",
                .request = place});
}

void ZelkW5GuildUi::PlaceRequest()
{
    const float height = Scaled->Height();
    if (_dialog.request == RequestPlace::Alliance) {
        // Hangs from the top by a fifth of the height: 1000 gives 200.
        ZelkW5Ui::Place(_reqBox, {0.5f, 1}, {0.5f, 1}, {0, -float(Base::RoundEven(height / 5))});
    } else if (_dialog.request == RequestPlace::Apply) {
        float top = RequestAboveBar;
        if (const Ref<Box> hud = HudPlaces::Instance ? HudPlaces::Instance->Root() : Ref<Box>()) {
            // The two canvases may differ in scale, so the top of the action bar is taken to
            // screen coordinates and from there into this canvas. Without the HUD the plain
            // RequestAboveBar remains.
            const Vec2 bars = hud->ToScreen({0, hud->Area().Y + HudPlaces::Instance->ActionBarTop()}, hud->CanvasCamera());
            if (const auto here = Scaled->FromScreen(bars, Scaled->CanvasCamera()))
                top += here->Y - Scaled->Area().Y;
        }
        // The box's top edge is set here, starting from the middle, and never above the canvas.
        ZelkW5Ui::Place(_reqBox, {0.5f, 0}, {0, 1}, {0, float(Base::RoundEven(std::min(top, height)))});
    }
    // Grown before KeepInside, which has to judge the final size.
    ZelkW5Mobil::GrowMenu(_reqBox);
    const Engine::Rect& root = _dlgHost->Area();    // on a narrow phone its right half has no room for it
    ZelkW5Mobil::KeepInside(_reqBox, root, ZelkW5Mobil::PanelRoom(root));
}

/// One of each leader. The answer to the one that is shown goes to whatever he has sent last.
void ZelkW5GuildUi::OnInvite(const Social::CorpsInvite& invite)
{
    const int32_t leader = invite.LeaderRoleId;
    if (IncomingShown() && _dlgIncoming->Leader == leader)
        return;
    // A waiting invitation of the same leader gives way, and the new one joins the end: with 7 and
    // 9 waiting, another from 7 leaves 9, 7.
    std::erase_if(_incoming, [leader](const Request& request) { return request.Leader == leader; });
    Incoming([this, invite] { ShowInvite(invite); }, /*endsWithGuild=*/false, leader);
}
void ZelkW5GuildUi::OnLeaderCall(const ZelkGuild::LeaderCall& call)
{
    Incoming([this, call] { ShowLeaderCall(call); }, true);
}
void ZelkW5GuildUi::OnAllyRequest(uint32_t corps)
{
    Incoming([this, corps] { ShowAllyRequest(corps); }, true);
}

void ZelkW5GuildUi::ShowInvite(const Social::CorpsInvite& invite)
{
    // AnswerInvite stands before the test of yes, so a refusal is passed on too. The notice needs
    // both a yes and nothing reported by Log.
    Ask(ZelkGuild::InviteText(invite), RequestPlace::Apply, [this, invite](bool yes) {
        if (G() && !ZelkNotice::Log("lonca", G()->AnswerInvite(invite, yes)) && yes)
            ZelkNoticeOut::Show(ZelkNotice::Kind::Floating, "lonca", ZelkUiText::T("W5.GUILD.NOW_APPLICANT"), "NOW_APPLICANT");
    });
}

void ZelkW5GuildUi::ShowLeaderCall(const ZelkGuild::LeaderCall& call)
{
    _leaderShown.reset();
    // The call may have been dropped from LeaderCalls while it waited; then no dialog opens.
    if (!G() || std::ranges::count(G()->LeaderCalls, call.LeaderGid, &ZelkGuild::LeaderCall::LeaderGid) == 0)
        return;
    Ask(ZelkNoticeOut::T(ZelkGuild::LeaderCallAskText), RequestPlace::Apply, [this, call](bool yes) {
        if (G())
            G()->AnswerLeaderCall(call, yes);
    });
    // The time runs from when the call is shown, so waiting in the queue doesn't use it up.
    _leaderShown = call;
    _leaderShownAt = Unscaled();
}

void ZelkW5GuildUi::LeaderCallTick()
{
    // Once the player's own dialog covers the call, the timeout must not answer that dialog.
    if (!IncomingShown())
        _leaderShown.reset();
    // Running out of time counts as a refusal and goes past the click lock.
    if (_leaderShown && Unscaled() - _leaderShownAt >= LeaderCallTimeout)
        DialogNo();
}

void ZelkW5GuildUi::ShowAllyRequest(uint32_t corps)
{
    if (!G())
        return;
    const std::string text = ZelkW5GuildTexts::AllyRequestText(G()->CorpsNameOf(corps), &ZelkW5GuildTexts::PT);
    // Both answers use the same operation; AllyAnswerData carries the yes or no.
    Ask(text, RequestPlace::Alliance, [this, corps](bool yes) {
        if (G())
            G()->AllyOp(ZelkW5GuildTexts::OpAddFriend, corps, ZelkW5GuildTexts::AllyAnswerData(yes),
                        Base::Format(yes ? "ittifak kabul #{0}" : "ittifak ret #{0}", corps));
    });
}

// ---- refusals

void ZelkW5GuildUi::Do(const GuildOp& op)
{
    // The window is marked dirty whatever the operation returns.
    if (!G())
        return;
    ZelkNotice::Log("lonca", op(*G()));
    Dirty();
}

// Returns true when the action may go on, so callers use it directly as their condition; a refusal
// has been shown by then.
bool ZelkW5GuildUi::Show(Verdict verdict)
{
    if (!verdict.Ok())
        ZelkNoticeOut::Show(verdict.Modal ? Kind::Modal : Kind::Warning, "lonca", ZelkNoticeOut::T(verdict.Id),
                            ZelkNotice::Key(verdict.Id, "I.LONCA.ONDENETIM"));
    return verdict.Ok();
}

void ZelkW5GuildUi::Warn(std::string_view text, uint32_t id)
{
    ZelkNoticeOut::Show(Kind::Warning, "lonca", text, ZelkNotice::Key(id, "I.LONCA.ONDENETIM"));
}

}
