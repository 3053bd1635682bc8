/*
 * Leads the player to a place or an NPC and keeps track of teleports. GoTo hands the target to
 * Executor, SetRoute takes in the route, and ReachedEnd either finishes or asks the server for the
 * NPC, after which OnNpcNamed or a timeout in Tick ends the wait. Teleports run beside this with
 * their own pending flag and deadline: a request or an announcement sets them, and OnEvent, Tick
 * or leaving the world clears the flag. Events are mostly raised after the state has changed,
 * since a subscriber may start something new at once.
 */
#include "Features/Travel/ZelkAutoPath.h"

#include "Features/Activity/ZelkAutoKill.h"
#include "Features/Travel/ZelkRide.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/Requests.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Units/ZelkAvatar.h"
#include "Protocol/Game/Core/Nucl.h"
#include "Protocol/Game/World/AutoPathMessages.h"

namespace Zelk::World {

using namespace Protocol::Game;
using ArchiveExtensions::Pack;
using Base::Format;
using Base::Refusal;
using Systems::ZelkSystems;

namespace {

// The same number is written out in the key that OnTransportRefused gives to Tell.
constexpr uint32_t TransportRefusedText = 1187;

/// Only the player's own connection hunts.
AutoKill::ZelkAutoKill* HuntOf(const ZelkAutoPath* module)
{
    // The shared systems know one path module. For a module of another connection the pointers
    // differ and the result is null.
    const auto& systems = ZelkSystems::Instance;
    return systems && systems->AutoPath() == module ? systems->AutoKill() : nullptr;
}

/// It would lead him back from where he wants to go.
void EndHuntOf(const ZelkAutoPath* module)
{
    if (auto* const hunt = HuntOf(module))
        hunt->Stop().Drop();    // one that isn't on need not end
}

}

std::string AutoPathTarget::ToString() const
{
    return Format("{0}sahne {1} ({2:0.#}, {3:0.#}){4}", Label.empty() ? "" : Label + " ", Scene, X, Z,
                  Talk() ? Format(" NPC ad {0}", NpcNameTextId) : "");
}

std::string AutoPathLeg::ToString() const { return Format("{0}→{1} @({2:0.#}, {3:0.#})", FromScene, ToScene, GateX, GateZ); }

// ---- walking

Refusal ZelkAutoPath::GoTo(AutoPathTarget t)
{
    if (!Link.InWorld)
        return "oyunda değil";
    if (!Executor)
        return "yürütücü yok (görselsiz bağlantı)";
    // A talk isn't cancelled by a new target: Executor isn't stopped first and Cancelled isn't
    // raised.
    if (State != AutoPathState::Talking)
        Cancel("yeni hedef");
    EndHuntOf(this);

    // The local pointer keeps this target alive even if something called from here sets out for
    // another one and replaces Target.
    const auto target = Target = std::make_shared<const AutoPathTarget>(std::move(t));
    LastError.clear();
    Route.clear();
    Legs.clear();
    FoundNpcCrid = 0;
    // The old route, legs and NPC are cleared before this call, so nothing that Begin sets is
    // wiped. A refusal reaches both the caller and the subscribers of Failed.
    if (Refusal no = Executor->Begin(*target)) {
        Fail(no.Why());
        return no;
    }
    Ev("başla → " + target->ToString());
    Started.Raise(*target);
    return {};
}

Refusal ZelkAutoPath::GoToNpc(uint32_t npcNameTextId, int32_t scene, float x, float z, std::string label)
{
    return GoTo({.Scene = scene, .X = x, .Z = z, .NpcNameTextId = npcNameTextId, .Label = std::move(label)});
}

Refusal ZelkAutoPath::GoToPos(int32_t scene, float x, float z, std::string label)
{
    // A plain position is a target whose NPC name id is 0.
    return GoToNpc(0, scene, x, z, std::move(label));
}

void ZelkAutoPath::Cancel(const std::string& reason)
{
    // A walk that has ended can't be cancelled, so Cancelled isn't raised for it.
    if (State == AutoPathState::Idle || State == AutoPathState::Arrived || State == AutoPathState::Failed)
        return;
    if (Executor)
        Executor->Stop();
    Ev("iptal: " + reason);
    // Idle is set before Cancelled is raised, so a subscriber can set out again without cancelling
    // a second time.
    SetState(AutoPathState::Idle);
    Cancelled.Raise(reason);
}

void ZelkAutoPath::Fail(const std::string& why)
{
    const auto target = Target;    // a subscriber may set out for another one
    LastError = why;
    Ev("başarısız: " + why, true);
    SetState(AutoPathState::Failed);
    Failed.Raise(target ? *target : AutoPathTarget(), why);
}

void ZelkAutoPath::SetState(AutoPathState s)
{
    // The new state is stored before the event, and setting the same state again is silent: a new
    // route while Walking raises RouteChanged but not StateChanged.
    if (std::exchange(State, s) != s)
        StateChanged.Raise(s);
}

void ZelkAutoPath::SetRoute(const Points& points, const std::vector<AutoPathLeg>* legs)
{
    Route = points;
    // Null keeps the legs already known, so a route can be replaced without losing the plan across
    // scenes.
    if (legs)
        Legs = *legs;
    SetState(AutoPathState::Walking);

    std::string legsText = Legs.empty() ? "" : ", bacaklar";
    for (const AutoPathLeg& leg : Legs)
        legsText += " " + leg.ToString();
    Ev(Format("rota {0} nokta{1}", Route.size(), legsText));
    RouteChanged.Raise(Route);
    // Comes last because it measures the Route stored above.
    AutoMount();
}

void ZelkAutoPath::AutoMount()
{
    const auto& ride = Game::ZelkRide::Instance;
    const auto client = ZelkSystems::Instance ? ZelkSystems::Instance->client : nullptr;
    if (!ride || !client || !client->Self || ride->IsRiding() || ride->IsCarrying() || ride->IsMounting)
        return;
    float length = 0;
    Base::Vec2 from = client->Self->Pos2();
    for (const Base::Vec2& point : Route)
        length += (point - std::exchange(from, point)).Length();
    // The length is tested first, so a route no longer than AutoMountDistance never gets as far as
    // Mount.
    if (length > AutoMountDistance && !ride->CanMount(/*press*/ false) && !ride->Mount()) {
        MountHold = true;
        AutoMounts++;
        Ev(Format("oto-yol {0:0} m → bineğe biniliyor (yürüyüş binene dek bekler)", length));
    }
}

void ZelkAutoPath::ReachedEnd()
{
    if (!Target)
        return;
    // Without an NPC to talk to, the walk ends here. Otherwise the server is asked for the NPC's
    // CRID, and the walk stays open until it answers or Tick gives up.
    if (!Target->Talk())
        return Finish();
    Link.Raw(FmiCmd::FMI_CTOS_ER_AUTO_TASK_NPC_TALK, None, None, None, Pack(Link.SelfCrid, Target->NpcNameTextId),
             Format("varış: NPC ad {0} soruluyor (4570)", Target->NpcNameTextId));
    Sent4570++;
    // Set before the state, since Tick compares this deadline as soon as the state is WaitingNpc.
    _waitUntil = Link.Now() + findPathTimeout;
    SetState(AutoPathState::WaitingNpc);
}

void ZelkAutoPath::Finish()
{
    // A copy, because a subscriber to the state change may set out again and replace Target before
    // Arrived is raised.
    const AutoPathTarget target = Target ? *Target : AutoPathTarget();
    Ev("vardı → " + target.ToString());
    SetState(AutoPathState::Arrived);
    // The hunt starts only for the player's own connection, without an NPC to talk to, and when
    // none is running or pending. HuntsStarted also counts a start that was refused.
    if (auto* hunt = HuntOf(this); target.HuntOnArrival && !target.Talk() && hunt && !hunt->Running && !hunt->Pending) {
        const Refusal refusal = hunt->Start();
        HuntsStarted++;
        Ev(Format("varış: canavar bağlantısı → oto av ({0})", refusal ? refusal.Why() : "başladı"));
    }
    Arrived.Raise(target);
}

void ZelkAutoPath::OnNpcNamed(uint32_t crid)
{
    // Kept and counted even when nobody waits for it, but only a waiting walk goes on to Talking.
    FoundNpcCrid = crid;
    FindPathReplies++;
    Ev(Format("13404 NPC CRID {0}", crid));
    if (State != AutoPathState::WaitingNpc)
        return;
    SetTalking();
    NpcFound.Raise(crid);
}

// ---- teleports

/// An earlier announcement must not make a mere correction of the position look like this arrival.
void ZelkAutoPath::AwaitTransport()
{
    TransportPending = true;
    TransportStartedAt = -1;
    _transportUntil = Link.Now() + TransportTimeout;
}

bool ZelkAutoPath::AwaitsTransport() const
{
    // Taking TransportTimeout off the deadline gives back the time of the request: one made at 100
    // counts as awaited until 100 + AnswerWithin. After that a new request may go out, though the
    // old one stays pending until its full deadline.
    return TransportPending && Link.Now() < _transportUntil - TransportTimeout + Systems::AnswerWithin;
}

Refusal ZelkAutoPath::MainTaskTransport(int32_t taskId, int32_t scene, float x, float z)
{
    const bool isMain = taskId >= AutoPathMessages::MainTaskMin && taskId <= AutoPathMessages::MainTaskMax;
    if (!Link.InWorld)
        return "oyunda değil";
    if (!isMain)
        return Format("ana görev değil ({0})", taskId);
    // Comes after the refusals, so a request that isn't sent leaves the current walk alone.
    Cancel("ışınlanma");
    AwaitTransport();
    const std::string where = Format("görev {0} sahne {1} ({2:0.#}, {3:0.#})", taskId, scene, x, z);
    Link.Raw(FmiCmd::FMI_CTOS_ER_MAIN_TASK_TRANS, uint16_t(taskId), uint16_t(scene), None, Pack(x, z),
             "ana görev ışınlanması " + where);
    Ev("4797 " + where);
    return {};
}

void ZelkAutoPath::HelperTransport(uint32_t cmd)
{
    // Both ends are allowed. Another command is a mistake of the caller, so it throws instead of
    // returning a refusal.
    if (cmd < FmiCmd::FMI_CTOS_ER_GOTO_SHIMEN || cmd > FmiCmd::FMI_CTOS_ER_GOTO_MIJING)
        throw Base::ArgumentError("4764–4766");
    // A repeated press while an answer is still expected is dropped silently.
    if (AwaitsTransport())
        return;
    // The walk isn't cancelled here; that happens in OnTransportAnnounced, once the server has
    // begun the teleport.
    AwaitTransport();
    Link.Raw(uint16_t(cmd), None, None, None, {}, "yardımcı ışınlanma");
}

void ZelkAutoPath::ActivityTransport(int32_t scene, int32_t x, int32_t z)
{
    if (AwaitsTransport())
        return;
    AwaitTransport();
    Link.Raw(FmiCmd::FMI_CTOS_ER_GOTO_ACTIVITY, None, None, None, Pack(scene, x, z),
             Format("etkinlik ışınlanması sahne {0} ({1}, {2})", scene, x, z));
}

std::string ZelkAutoPath::TransportFailText(int32_t reason)
{
    // Only reason 1 has a text. For others the window and TransportFailed get an empty one.
    return reason == 1 ? Game::ZelkTexts::Get(TransportRefusedText) : "";
}

void ZelkAutoPath::OnTransportAnnounced()
{
    // Only a teleport that was being awaited ends the walk and the hunt. This has to be asked
    // before AwaitTransport below sets the flag.
    if (TransportPending) {
        Cancel("ışınlanma");
        EndHuntOf(this);
    }
    Transports++;
    AwaitTransport();
    // Must follow AwaitTransport, which resets it to -1; otherwise OnSetPos would ignore the
    // arrival.
    TransportStartedAt = Link.Now();
    Ev("NUCL_DO_TRANSPORT: ışınlanma hazırlığı");
    TransportStarted.Raise();
}

void ZelkAutoPath::OnTransportRefused(int32_t reason)
{
    TransportPending = false;
    Ev(Format("13233 ışınlanma reddi neden {0}", reason), true);
    const std::string text = TransportFailText(reason);
    Tell(UI::ZelkUiNotify::Kind::Modal, "isinlanma", text, "1187:I.ISINLANMA.RET");
    TransportFailed.Raise(0, text);
}

void ZelkAutoPath::OnRollMessage(const SPackMessage& m)
{
    // The length is checked before four bytes are read as the text id.
    if (!TransportPending || m.Para1 != 0 || m.Data.size() < sizeof(uint32_t))
        return;
    const uint32_t id = ArchiveReader(m.Data).U32();
    const bool isDead = id == AutoPathMessages::TextDeadNoTransport;
    // Other rolling messages have nothing to do with the teleport and leave it pending.
    if (!isDead && id != AutoPathMessages::TextCrossSceneNoTransport)
        return;
    TransportPending = false;
    Ev(Format("ışınlanma yok: kayan mesaj {0}", id), true);
    TransportFailed.Raise(id, isDead ? "ölüyken ışınlanılamaz" : "başka sahne: kendin yürü");
}

void ZelkAutoPath::OnSetPos(Base::Vec2 there)
{
    if (!TransportPending || TransportStartedAt < 0)
        return;
    // Cleared before TransportDone is raised, so a subscriber can ask for the next teleport
    // without its flag being wiped.
    TransportPending = false;
    Ev(Format("ışınlandı ({0:0.#}, {1:0.#}) hazırlık {2:0.0} sn", there.X, there.Y, Link.Now() - TransportStartedAt));
    TransportDone.Raise(there);
}

// ---- the server

void ZelkAutoPath::OnEvent(const Net::NetEvent& e)
{
    if (const auto* named = Is(e, FmiCmd::FMI_STOC_FINDPATH_NPCID)) {
        if (const auto crid = AutoPathMessages::ParseFindPathNpcId(*named))
            OnNpcNamed(*crid);
    } else if (const auto announced = IsNucl(e, Nucl::NUCL_DO_TRANSPORT)) {
        // Announcements that carry another CRID are ignored.
        if (announced->Crid == Link.SelfCrid)
            OnTransportAnnounced();
    } else if (const auto* refused = Is(e, FmiCmd::FMI_STOC_CHUANSONG_FAILED)) {
        OnTransportRefused(refused->Para1);
    } else if (const auto* roll = Is(e, FmiCmd::FMI_STOC_ITEM_ROLLMSG)) {
        OnRollMessage(*roll);
    } else if (const auto* pos = e.As<Net::ObjPosEvent>()) {
        if (pos->Crid == Link.SelfCrid && pos->Nucl == Nucl::NUCL_SETPOS)
            OnSetPos({pos->X, pos->Z});
    } else if (const auto* room = e.As<Net::EnterRoomEvent>()) {
        // Entering a room completes a pending teleport even if it was never announced, unlike
        // OnSetPos, which needs the announcement.
        if (std::exchange(TransportPending, false))
            TransportDone.Raise({room->Info.PlayerX, room->Info.PlayerZ});
    } else if (const auto* death = e.As<Net::DeathEvent>()) {
        // The event also reports revivals, and those don't cancel a walk.
        if (death->Crid == Link.SelfCrid && !death->Relive)
            Cancel("ölüm");
    }
}

void ZelkAutoPath::Tick(double now)
{
    // Fail leaves WaitingNpc, so the timeout is reported once.
    if (State == AutoPathState::WaitingNpc && now > _waitUntil)
        Fail(Format("13404 gelmedi ({0:0} sn): sahnede ad {1} olan NPC yok", findPathTimeout,
                    Target ? std::to_string(Target->NpcNameTextId) : ""));
    if (TransportPending && now > _transportUntil) {
        TransportPending = false;
        Ev("ışınlanma yanıtsız kaldı", true);
        // Id 0 and an empty text tell a timeout from the refusals that carry a message.
        TransportFailed.Raise(0, "");
    }
}

void ZelkAutoPath::OnLeftWorld()
{
    Cancel("oyundan çıkıldı");
    // The teleport is dropped without TransportFailed, whereas a walk under way does raise
    // Cancelled.
    TransportPending = false;
}

}
