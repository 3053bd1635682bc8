/*
 * Keeps a record of stance, gait and counters for each player by CRID, and sends the own
 * character's requests. A request doesn't touch State or Run: these change when the server's
 * events reach SetState and SetRunFlag. OnEvent sorts the events, with OnProps and OnCommand
 * taking property updates and NUCL commands. Subscribers are told of a change of state or gait,
 * not of a repeated report.
 */
#include "Features/Character/ZelkStance.h"

#include "Protocol/Game/Core/Nucl.h"
#include "Protocol/Game/World/StanceMessages.h"

namespace Zelk::Character {

using Base::Format;
using Base::Refusal;
using namespace Protocol::Game::FmiCmd;
using namespace Protocol::Game::Nucl;
namespace StanceMessages = Protocol::Game::StanceMessages;

bool ZelkStance::IsSitting(uint32_t crid) const { return TryGet(crid) && TryGet(crid)->State == Seated; }
// An unknown player counts as running, in line with the default of Info::Run, and IsSitting counts
// them as not sitting. Neither creates a record.
bool ZelkStance::IsRunning(uint32_t crid) const { return !TryGet(crid) || TryGet(crid)->Run; }

// ---- requests

Refusal ZelkStance::InWorld() const { return Link.InWorld ? Refusal() : "oyunda değil"; }

Refusal ZelkStance::Sit()
{
    if (Refusal no = InWorld())
        return no;
    // This relies on the last report, so a second call before the server answers sends the request
    // again.
    if (SelfSitting())
        return Refusal::Told("zaten oturuyor");
    Link.Raw(FMI_CTOS_ER_CHANGE_LIE_DOWN_STATE, 1, None, None, {}, "otur (4374 {1})");
    SitSent++;
    return {};
}

Refusal ZelkStance::Stand()
{
    if (Refusal no = InWorld())
        return no;
    Link.Raw(FMI_CTOS_ER_CHANGE_LIE_DOWN_STATE, 0, None, None, {}, "kalk (4374 {0})");
    SitSent++;
    return {};
}

Refusal ZelkStance::SetRun(bool run)
{
    if (Refusal no = InWorld())
        return no;
    Link.Raw(FMI_CTOS_ER_CHANGE_RUN_STATE, run, None, None, {}, run ? "koş (4211)" : "yürü (4211)");
    RunSent++;
    return {};
}

Refusal ZelkStance::Jump()
{
    if (Refusal no = InWorld())
        return no;
    // A seated character needs a second call to jump, once the server has reported it standing.
    // Until then each call asks to stand up again and still counts as accepted.
    if (SelfSitting()) {
        Link.Raw(FMI_CTOS_ER_CHANGE_LIE_DOWN_STATE, 0, None, None, {}, "zıplamak için kalk");
        return {};
    }
    Link.Raw(FMI_CTOS_TO_JUMP, None, None, None, {}, "zıpla (4399)");
    JumpSent++;
    Of(Link.SelfCrid).Jumps++;
    // The own jump is announced at once, without waiting for the server.
    Jumped.Raise(Link.SelfCrid);
    return {};
}

// ---- reports

std::string ZelkStance::Who(uint32_t crid) const
{
    return Format("CRID {0}{1}", crid, crid == Link.SelfCrid ? " (kendisi)" : "");
}

void ZelkStance::SetState(uint32_t crid, int8_t state, std::string_view source)
{
    Of(crid).StateUpdates++;
    // The first report is compared with the default 0: state 2 for a new player raises
    // StanceChanged, state 0 doesn't.
    if (std::exchange(Of(crid).State, state) == state)
        return;
    Ev(Format("{0} duruş {1} ({2})", Who(crid), int(state), source));
    StanceChanged.Raise(crid, state);
}

void ZelkStance::SetRunFlag(uint32_t crid, bool run, std::string_view source)
{
    Of(crid).RunUpdates++;
    if (std::exchange(Of(crid).Run, run) == run)
        return;
    Ev(Format("{0} {1} ({2})", Who(crid), run ? "koşuyor" : "yürüyor", source));
    RunChanged.Raise(crid, run);
}

void ZelkStance::OnEnteredWorld()
{
    _infos.Clear();
    // Creates the own record, so that TryGet finds it before the first report.
    Of(Link.SelfCrid);
}

void ZelkStance::OnEvent(const Net::NetEvent& e)
{
    // The first matching branch takes the event. An own object that was merely queried again
    // doesn't reset the state.
    if (const auto* self = e.As<Net::SelfObjectEvent>(); self && self->Init && !self->Requery) {
        SetState(self->Crid, self->Init->PlayerState, "init");
    } else if (const auto* other = e.As<Net::PlayerObjectEvent>(); other && other->Init) {
        // A CRID that appears anew starts from the defaults, without the gait and counters of its
        // earlier record.
        _infos.Remove(other->Crid);
        SetState(other->Crid, other->Init->PlayerState, "init");
    } else if (const auto* removed = e.As<Net::ObjRemovedEvent>(); removed && removed->Crid != Link.SelfCrid) {
        _infos.Remove(removed->Crid);
    } else if (const auto* move = e.As<Net::ObjMoveEvent>(); move && move->Crid != Link.SelfCrid && TryGet(move->Crid)) {
        SetRunFlag(move->Crid, move->Move.IsRunning, "NUCL_MOVE");
    } else if (const auto* props = e.As<Net::PropUpdateEvent>()) {
        OnProps(*props);
    } else {
        OnCommand(e);
    }
}

void ZelkStance::OnProps(const Net::PropUpdateEvent& e)
{
    for (const Net::PropValue& prop : e.Props)
        if (prop.Id == StanceMessages::NuplRun)
            SetRunFlag(e.Crid, prop.I != 0, "12109 {29}");
        else if (prop.Id == StanceMessages::NuplTired)
            Of(e.Crid).Tired = prop.I != 0;
        else if (prop.Id == StanceMessages::NuplPlayerState)
            SetState(e.Crid, int8_t(prop.I), "12109 {90}");
}

void ZelkStance::OnCommand(const Net::NetEvent& e)
{
    // Idle counts just for those who sit. It raises LieCommand with false but leaves State as it
    // is.
    if (const auto idle = IsNucl(e, NUCL_IDLE); idle && IsSitting(idle->Crid)) {
        Of(idle->Crid).Idles++;
        LieCommand.Raise(idle->Crid, false);
    } else if (const auto lie = IsNucl(e, NUCL_LIE)) {
        Of(lie->Crid).Lies++;
        Ev(Format("NUCL_LIE CRID {0}", lie->Crid));
        // LieCommand comes before StanceChanged, so its handlers may still read the old State.
        LieCommand.Raise(lie->Crid, true);
        SetState(lie->Crid, Seated, "NUCL_LIE");
    } else if (const auto jump = IsNucl(e, NUCL_TOJUMP)) {
        Of(jump->Crid).Jumps++;
        Ev(Format("NUCL_TOJUMP CRID {0}", jump->Crid));
        Jumped.Raise(jump->Crid);
    }
}

}
