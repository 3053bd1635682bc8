/*
 * Draws the guild voice room from a session and passes the user's clicks back to it. Update runs
 * each frame: it follows whichever session S() finds, and redraws all parts when the session
 * reports a change, when it is busy, or when the room becomes available or unavailable. Clicks and
 * slider moves change only the session, and what is shown follows at the next redraw. DrawRows has
 * to run before the other drawing steps, because the count of members that it sets is used after
 * it.
 */
#include "UI/Social/ZelkW5GuildVoicePanel.h"

#include "Base/Numbers.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Slider.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Voice/ZelkGuildVoice.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

using Voice::VoiceStatus;
using ZelkUiText::T;
using ZelkW5Ui::Th;

namespace {

// Both the empty list and the notice line refer to this key. DrawNotice compares the session's
// notice with it, so the two places must keep using the same one.
constexpr const char* NotEnabled = "W5.VOICE.NOT_ENABLED";

// Writes the button's word in capitals. A warning colour marks a state that silences something, so
// callers pass as warns the same condition that chose the key.
void ShowWord(const Ref<ZelkW5Button>& button, const char* key, bool warns)
{
    button->label->SetText(ZelkW5Ui::Capitals(key));
    button->label->SetColor(warns ? Th().cinnabar : Th().txt);
}

std::string TalkKey(const Voice::ZelkGuildVoiceSession& session)
{
    return session.Settings->KeyName(session.Settings->PushToTalkKey());
}

// The text under the player's own name. The first match wins: being silent outranks speaking, and
// only someone who is neither is told how to talk, with the key named if push to talk is on.
std::string OwnInfo(const Voice::ZelkGuildVoiceSession& session, bool speaks)
{
    if (session.IsSilent())
        return T("W5.VOICE.SELF_SILENT");
    if (speaks)
        return T("W5.VOICE.SELF_TALKING");
    return session.Settings->PushToTalk() ? T("W5.VOICE.SELF_PTT", TalkKey(session)) : T("W5.VOICE.SELF_READY");
}

}

// Looks the session up anew at each call: Override first, then the game's own, or null while
// neither exists. Callers must check for null, or ask IsDisabled first.
ZelkW5GuildVoicePanel::Session* ZelkW5GuildVoicePanel::S() const
{
    return Override ? Override : Voice::ZelkGuildVoice::Instance ? &Voice::ZelkGuildVoice::Instance->Session() : nullptr;
}

// True without a session too, so a false result also promises that S() is not null. IsFailed and
// several of the drawing steps rely on that and use S() unchecked afterwards.
bool ZelkW5GuildVoicePanel::IsDisabled() const { return !S() || !S()->Supported() || S()->Status == VoiceStatus::Unavailable; }
bool ZelkW5GuildVoicePanel::IsFailed() const { return !IsDisabled() && S()->Status == VoiceStatus::Failed; }

// ---- drawing

void ZelkW5GuildVoicePanel::Update()
{
    // Subscribes again when another session has taken the place of the shown one, or when the
    // subscription has ended although the pointer is the same. The handler only sets a flag, so
    // many changes within a frame cost one redraw.
    if (Session* const session = S(); session != _shown || (session && _changes.Over())) {
        _shown = session;
        _changes = session ? session->Changed.Subscribe([this] { _isDirty = true; }) : Base::Subscription();
        _isDirty = true;
    }
    // Availability can change without the session telling, for instance when there is no session
    // at all, so it is compared with the value of the last frame.
    _isDirty |= std::exchange(_wasDisabled, IsDisabled()) != IsDisabled();
    if (std::exchange(_isDirty, false) || (_shown && _shown->Busy()))
        Redraw();
    // The alpha swings between 0.55 - 0.35 = 0.20 and 0.55 + 0.35 = 0.90, about once in 0.8
    // seconds. This comes after Redraw, since RowSpeaking reads the rings that DrawRows has just
    // switched on or off.
    const Color pulse = Th().jade.WithAlpha(float(0.55f + 0.35f * std::sin(8 * Engine::Time::Unscaled())));
    for (int32_t i = 0; i < RowCount; i++)
        if (RowSpeaking(i))
            _rows[size_t(i)].ring->SetColor(pulse);
}

void ZelkW5GuildVoicePanel::Redraw()
{
    DrawRows();
    DrawState();
    DrawButtons();
    DrawNotice();
}

// Rows belong to positions and not to members: row 0 shows whoever comes first now. Each pass must
// therefore set every part that can differ between members, or a row would keep something of the
// member it showed before.
void ZelkW5GuildVoicePanel::DrawRows()
{
    const std::vector<Session::Member> members = S() ? S()->Members(T("W5.VOICE.UNKNOWN")) : std::vector<Session::Member>();
    RowCount = 0;
    for (const Session::Member& member : members) {
        RowView& row = Row(RowCount++);
        row.id = member.PlayerId;
        row.rt->SetActive(true);
        // Only one tag fits, so the order decides: a member who is both blocked and muted is shown
        // as blocked.
        const char* const tag = member.IsSelf    ? "W5.VOICE.YOU"
                                : member.Blocked ? "W5.VOICE.BLOCKED_TAG"
                                : member.Muted   ? "W5.VOICE.MUTED_TAG"
                                                 : nullptr;
        if (tag)
            row.name->SetText(Markup("{0} <color=#{1}>{2}</color>").With(member.Name, Markup::Hex(Th().txt2), T(tag)));
        else
            row.name->SetText(member.Name);
        row.name->SetColor(member.IsSelf || member.Known ? Th().nameCol : Th().txt2);
        row.ring->SetEnabled(member.Speaking);
        // The player's own row looks at the microphone, the others at whether they are muted or
        // blocked. Speaking still wins for the dot's colour.
        const bool isSilenced = member.IsSelf ? S()->MicMuted : member.Muted || member.Blocked;
        row.dot->SetColor(member.Speaking ? Th().jade : isSilenced ? Th().cinnabar : Th().txt3);

        row.info->MyNode().SetActive(member.IsSelf);
        for (Node* const control : {&row.slider->MyNode(), &row.value->MyNode(), &row.mute->MyNode()})
            control->SetActive(!member.IsSelf);
        // The own row has a line of text where the others have volume and mute, so the rest of the
        // loop does not concern it.
        if (member.IsSelf) {
            row.info->SetText(OwnInfo(*S(), member.Speaking));
            continue;
        }
        // Set without telling the listeners: this value comes from the session, and drawing it
        // must not look like the user moving the slider.
        row.slider->SetValue(float(member.Volume), /*tell*/ false);
        row.slider->SetInteractable(!isSilenced);
        row.slider->Handle()->Find<Image>()->SetColor(isSilenced ? Th().txt3 : Th().gold);
        row.value->SetText(std::to_string(member.Volume));
        ShowWord(row.mute, member.Muted ? "W5.VOICE.UNMUTE" : "W5.VOICE.MUTE", member.Muted);
        row.mute->button->SetInteractable(!member.Blocked);    // it wouldn't be heard
    }
    // Rows are kept for later use. With five rows made and three members left, rows 3 and 4 are
    // hidden and lose their ids.
    for (size_t i = members.size(); i < _rows.size(); i++) {
        _rows[i].rt->SetActive(false);
        _rows[i].id.clear();
    }
    // Three rows of 34 give 3 * 34 + 4 = 106, and on phones, with rows of 54, 166.
    _list->SetHeight(float(RowCount) * RowH + 4);

    _empty->MyNode().SetActive(RowCount == 0);
    // After a failure the list stays blank, as the state line already tells of it.
    _empty->SetText(IsDisabled() ? T(NotEnabled) : IsFailed() ? "" : T("W5.VOICE.EMPTY"));
    _empty->SetColor(IsDisabled() ? Th().gold : Th().txt2);
}

// The first match wins. Reconnecting is asked before InRoom, so a room that is still held does not
// show as ready meanwhile. The ready text contains RowCount, which DrawRows must have set for this
// redraw.
void ZelkW5GuildVoicePanel::DrawState()
{
    const auto show = [this](const std::string& text, const Color& color) {
        _state->SetText(text);
        _dot->SetColor(color);
    };
    if (IsDisabled())
        show(T("W5.VOICE.ST_DISABLED"), Th().txt3);
    else if (IsFailed())
        show(T("W5.VOICE.ST_FAILED"), Th().cinnabar);
    else if (S()->Status == VoiceStatus::Reconnecting)
        show(T("W5.VOICE.ST_RECONNECTING"), Th().gold);
    else if (S()->Status != VoiceStatus::Connecting && S()->InRoom())
        show(T("W5.VOICE.ST_READY", RowCount), Th().jade);
    else if (S()->Status == VoiceStatus::Connecting || S()->WantRoom)
        show(T("W5.VOICE.ST_CONNECTING"), Th().gold);
    else
        show(T("W5.VOICE.ST_OFF"), Th().txt3);
}

void ZelkW5GuildVoicePanel::DrawButtons()
{
    const Session* const session = S();
    // Wanting the room counts as being in it, so the leave button is there while the connection is
    // still being made and can call it off.
    const bool isIn = session && (session->WantRoom || session->InRoom());
    _join->Rect()->SetActive(!IsFailed() && !isIn);
    _leave->Rect()->SetActive(!IsFailed() && isIn);
    _retry->Rect()->SetActive(IsFailed());
    // Without a session IsDisabled is true, which stops the test before session is used.
    _join->button->SetInteractable(!IsDisabled() && session->InGuild);

    for (const Ref<ZelkW5Button>& button : {_mic, _speaker})
        button->Rect()->SetActive(!IsDisabled());
    _mode->Rect()->SetActive(!IsDisabled() && !ZelkMobileHud::Wanted());    // a phone has no key to hold
    const bool isMicOff = session && session->MicMuted, isSpeakerOff = session && session->SpeakerMuted;
    ShowWord(_mic, isMicOff ? "W5.VOICE.MIC_OFF" : "W5.VOICE.MIC_ON", isMicOff);
    ShowWord(_speaker, isSpeakerOff ? "W5.VOICE.SPK_OFF" : "W5.VOICE.SPK_ON", isSpeakerOff);
    ShowWord(_mode, session && session->Settings->PushToTalk() ? "W5.VOICE.MODE_PTT" : "W5.VOICE.MODE_OPEN", /*warns*/ false);
}

// A notice of the session goes before the hint on how to talk. With push to talk the hint names
// the key; with an open microphone it appears only while that is not muted.
void ZelkW5GuildVoicePanel::DrawNotice()
{
    const Session* const session = S();
    const bool hasNotice = session && !session->NoticeKey.empty();
    std::string text;
    if (hasNotice && !(IsDisabled() && session->NoticeKey == NotEnabled))    // that one stands in the list already
        text = T(session->NoticeKey, session->NoticeArg);
    else if (!hasNotice && session && session->InRoom())
        text = session->Settings->PushToTalk() ? T("W5.VOICE.HINT_PTT", TalkKey(*session))
               : session->MicMuted             ? ""
                                               : T("W5.VOICE.HINT_OPEN");
    _notice->SetText(text);
    _notice->SetColor(hasNotice ? Th().goldHi : Th().txt2);
}

// ---- the controls

void ZelkW5GuildVoicePanel::ClickJoin()
{
    if (S())
        S()->RequestJoin();
}

void ZelkW5GuildVoicePanel::ClickLeave()
{
    if (S())
        S()->RequestLeave();
}

void ZelkW5GuildVoicePanel::ClickMic()
{
    if (S())
        S()->SetMicMuted(!S()->MicMuted);
}

void ZelkW5GuildVoicePanel::ClickSpeaker()
{
    if (S())
        S()->SetSpeakerMuted(!S()->SpeakerMuted);
}

void ZelkW5GuildVoicePanel::ClickMode()
{
    if (S())
        S()->Settings->SetPushToTalk(!S()->Settings->PushToTalk());
}

// Asks the session for the member's present state instead of trusting the drawn word, which may be
// older. A member who is no longer in the room counts as not muted, so the click mutes them. Names
// are not needed here, hence the empty fallback.
void ZelkW5GuildVoicePanel::ClickMute(int32_t row)
{
    if (!S() || !HasRow(row))
        return;
    const std::string id = _rows[size_t(row)].id;
    const std::vector<Session::Member> members = S()->Members("");
    const auto member = std::ranges::find(members, id, &Session::Member::PlayerId);
    S()->SetMemberMuted(id, member == members.end() || !member->Muted);
}

// The slider gives a float and the session takes whole numbers, so the value is rounded first. A
// row that is not in use is ignored.
void ZelkW5GuildVoicePanel::OnSlider(int32_t row, float value)
{
    if (S() && HasRow(row))
        S()->SetMemberVolume(std::string(_rows[size_t(row)].id), Base::RoundToInt(value));
}

// ---- for tests

std::string ZelkW5GuildVoicePanel::StateText() const { return ZelkW5Pieces::TextOf(_state); }
std::string ZelkW5GuildVoicePanel::NoticeText() const { return ZelkW5Pieces::TextOf(_notice); }
std::string ZelkW5GuildVoicePanel::EmptyText() const { return ZelkW5Pieces::TextOf(_empty); }
std::string ZelkW5GuildVoicePanel::MicLabel() const { return _mic->label->ShownText(); }
std::string ZelkW5GuildVoicePanel::ModeLabel() const { return _mode->label->ShownText(); }
bool ZelkW5GuildVoicePanel::JoinShown() const { return _join->MyNode().ActiveSelf(); }
bool ZelkW5GuildVoicePanel::LeaveShown() const { return _leave->MyNode().ActiveSelf(); }
bool ZelkW5GuildVoicePanel::RetryShown() const { return _retry->MyNode().ActiveSelf(); }
bool ZelkW5GuildVoicePanel::JoinInteractable() const { return _join->button->Interactable(); }
std::string ZelkW5GuildVoicePanel::RowName(int32_t i) const { return HasRow(i) ? _rows[size_t(i)].name->ShownText() : ""; }
// Reads the ring and not the session, so it tells what was last drawn. Update uses it to find the
// rings that pulse.
bool ZelkW5GuildVoicePanel::RowSpeaking(int32_t i) const { return HasRow(i) && _rows[size_t(i)].ring->Enabled(); }

void ZelkW5GuildVoicePanel::SetRowVolume(int32_t row, float volume)
{
    if (HasRow(row))
        _rows[size_t(row)].slider->SetValue(volume);
}

}
