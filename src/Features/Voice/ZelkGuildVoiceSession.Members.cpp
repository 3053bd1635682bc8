/*
 * Builds the member list for display and carries the player's choices to the backend. Choices are
 * stored in the settings or the session first and then sent, so they can be sent again after a
 * login or when somebody enters the room. Two memories avoid repeated calls: _applied holds the
 * participants already set up, and _transmit the last microphone state sent. Clearing either one
 * forces a fresh send.
 */
#include "Features/Voice/ZelkGuildVoiceSession.h"
#include "Base/Find.h"
#include "Base/Log.h"
#include "Base/Turkish.h"

// Who is in the room, and how the player's own choices reach the backend.
namespace Zelk::Voice {

using ZelkVoicePolicy::TryRoleId;

std::vector<ZelkGuildVoiceSession::Member> ZelkGuildVoiceSession::Members(std::string_view unknownName) const
{
    std::vector<Member> members;
    if (!InRoom())
        return members;
    for (const ZelkVoiceParticipant& each : Backend->Participants(_config->ChannelName)) {
        Member& member = members.emplace_back();
        member.PlayerId = each.PlayerId;
        member.Name = ZelkVoicePolicy::Nick(each.PlayerId, Config(), *_roster, unknownName);
        member.IsSelf = each.IsSelf;
        // An id that yields no role keeps the defaults of Member and can't be muted or given a
        // volume here.
        if (const std::optional<uint32_t> role = TryRoleId(each.PlayerId, Config())) {
            member.RoleId = *role;
            member.Muted = !each.IsSelf && Settings->MemberMuted(*role);
            member.Blocked = !each.IsSelf && _blocked.contains(*role);
            member.Volume = Settings->MemberVolume(*role);
            member.Known = _roster->contains(*role);
        }
        // The player's own mark follows what Tick has decided to send; others show no mark while
        // muted or blocked, whatever the backend reports.
        member.Speaking = each.Speaking && (each.IsSelf ? Transmitting() : !member.Muted && !member.Blocked);
    }
    std::stable_sort(members.begin(), members.end(), [](const Member& a, const Member& b) {
        // Comparing pairs with > puts true first: the player, then members found in the roster,
        // then the rest. Equal pairs go on to the name, by Turkish rules.
        if (a.IsSelf != b.IsSelf || a.Known != b.Known)
            return std::pair(a.IsSelf, a.Known) > std::pair(b.IsSelf, b.Known);
        return Base::Turkish::CompareIgnoreCase(a.Name, b.Name) < 0;
    });
    return members;
}

void ZelkGuildVoiceSession::SetMemberVolume(const std::string& playerId, int32_t volume)
{
    const std::optional<uint32_t> role = TryRoleId(playerId, Config());
    if (!role)
        return;
    Settings->SetMemberVolume(*role, volume);
    // Reads the volume back, so the backend gets what the settings return rather than the raw
    // argument.
    Backend->SetParticipantVolume(playerId, Settings->MemberVolume(*role));
    Raise();
}

void ZelkGuildVoiceSession::SetMemberMuted(const std::string& playerId, bool muted)
{
    const std::optional<uint32_t> role = TryRoleId(playerId, Config());
    if (!role)
        return;
    Settings->SetMemberMuted(*role, muted);
    Backend->SetParticipantMuted(playerId, IsSilenced(*role));
    Raise();
}

void ZelkGuildVoiceSession::SetBlocked(std::set<uint32_t> roleIds)
{
    if (roleIds == _blocked)
        return;
    _blocked = std::move(roleIds);
    // ApplyMembers skips whoever is in _applied; without clearing it, a new block would not reach
    // people already in the room.
    _applied.clear();
    ApplyMembers();
    Raise();
}

void ZelkGuildVoiceSession::ApplyMembers()
{
    const std::optional<std::string> room = Room();
    if (!room)
        return;
    const std::vector<ZelkVoiceParticipant> there = Backend->Participants(*room);
    std::erase_if(_applied, [&](const std::string& id) {    // who comes back has lost them
        return !Base::FindBy(there, &ZelkVoiceParticipant::PlayerId, id);
    });
    for (const ZelkVoiceParticipant& each : there) {
        const std::optional<uint32_t> role = each.IsSelf ? std::nullopt : TryRoleId(each.PlayerId, Config());
        // insert reports true only for an id not yet in the set, so a participant is set up once
        // per stay, not on each Changed event.
        if (!role || !_applied.insert(each.PlayerId).second)
            continue;
        // Only differences are sent: a stored 70 against a local 100 makes a call, 100 against 100
        // makes none.
        if (const int32_t volume = Settings->MemberVolume(*role); volume != each.LocalVolume)
            Backend->SetParticipantVolume(each.PlayerId, volume);
        if (const bool muted = IsSilenced(*role); muted != each.LocalMuted)
            Backend->SetParticipantMuted(each.PlayerId, muted);
    }
}

void ZelkGuildVoiceSession::ApplyDevices()
{
    Backend->SetOutputMuted(SpeakerMuted);
    Backend->SetInputVolume(Settings->InputVolume());
    Backend->SetOutputVolume(Settings->OutputVolume());
    // Both choices run unawaited, and a failure is only logged: status, wish and notice stay as
    // they are. The input mute is left out here because Tick decides it.
    for (const Errand& choice :
         {Backend->SetInputDeviceAsync(Settings->InputDevice()), Backend->SetOutputDeviceAsync(Settings->OutputDevice())})
        choice->Then([](const Engine::Operation<Engine::Done>& result) {
            if (!result.Ok())
                Base::Log::Warning("[W5-SES] cihaz: {0}", Base::KindOf(result.Error()));
        });
}

void ZelkGuildVoiceSession::SetMicMuted(bool muted)
{
    MicMuted = muted;
    // The backend isn't called here; with the last state forgotten, the next Tick in the room
    // sends the new one.
    _transmit.reset();
    Raise();
}

void ZelkGuildVoiceSession::SetSpeakerMuted(bool muted)
{
    SpeakerMuted = muted;
    // Without a login the choice is just kept, and ApplyDevices sends it after signing in.
    if (Backend->LoggedIn())
        Backend->SetOutputMuted(muted);
    Raise();
}

/// A device may be plugged in, or taken by another program, while the player is in the room.
void ZelkGuildVoiceSession::WatchMicrophone()
{
    const bool isMissing = Backend->LacksMicrophone();
    // Acts on changes alone. A device that comes back removes the notice only if that notice is
    // still shown and recording wasn't denied.
    if (std::exchange(_micMissing, isMissing) == isMissing)
        return;
    if (isMissing)
        Notice(NoMicrophone);
    else if (NoticeKey == NoMicrophone && !_micDenied)
        Notice({});
    Raise();
}

void ZelkGuildVoiceSession::Tick(bool keyHeld, bool typing)
{
    if (Status != VoiceStatus::Ready || !InRoom()) {
        if (std::exchange(_transmit, {}).value_or(false) && Backend->LoggedIn())
            Backend->SetInputMuted(true);    // nobody watches the key meanwhile
        return;
    }
    WatchMicrophone();
    const bool transmits = ZelkVoicePolicy::Transmit(IsSilent(), Settings->PushToTalk(), keyHeld, typing);
    // An empty _transmit equals neither true nor false, so the first Tick after a join sends the
    // state even when it is "muted". Later ticks with the same result end here.
    if (std::exchange(_transmit, transmits) == transmits)
        return;
    Backend->SetInputMuted(!transmits);
    Raise();
}

}
