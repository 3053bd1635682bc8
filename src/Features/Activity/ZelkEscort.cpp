/*
 * Keeps a live picture of hired carts from network events, and turns the server's task list and
 * roll messages into status and task events. OnEvent hands each event to one handler. A cart must
 * first come through OnObject, since Moved and Gone ignore ids that are not in Carts. A dead or
 * removed cart stays there with its flag set, and MyCarts and CartOf pass over it. State is
 * changed before the matching event is raised, so subscribers see the new values.
 */
#include "Features/Activity/ZelkEscort.h"

#include "Base/Numbers.h"
#include "Base/Regex.h"
#include "Game/Modules/Requests.h"
#include "Game/Modules/ZelkLink.h"
#include "Net/NetEvent.h"
#include "Protocol/Game/Core/ArchiveReader.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "Protocol/Game/World/MonsterInitData.h"
#include "Protocol/Game/World/TaskMessages.h"

#include <cmath>

namespace Zelk::Escort {

using namespace Protocol::Game;
using Base::Format;
using Systems::ZelkLink;

namespace {

const char* NameOf(ZelkEscortKind kind)
{
    return kind == ZelkEscortKind::Corps ? "Corps" : kind == ZelkEscortKind::Team ? "Team" : "Unknown";
}

}

// The text id alone decides both code and kind: 4492 gives OwnerBack for a Corps cart, 12879 the
// same for a Team cart. Attacked and Resumed have one text each, which does not tell the kind,
// hence Unknown.
const std::map<uint32_t, std::pair<int32_t, ZelkEscortKind>> ZelkEscort::RollTexts = {
    {4493, {Arrived, ZelkEscortKind::Corps}},     {12876, {Arrived, ZelkEscortKind::Team}},
    {12875, {Robbed, ZelkEscortKind::Corps}},     {12877, {Robbed, ZelkEscortKind::Team}},
    {71499, {OwnerFar, ZelkEscortKind::Corps}},   {12878, {OwnerFar, ZelkEscortKind::Team}},
    {4492, {OwnerBack, ZelkEscortKind::Corps}},   {12879, {OwnerBack, ZelkEscortKind::Team}},
    {12880, {Attacked, ZelkEscortKind::Unknown}}, {12881, {Resumed, ZelkEscortKind::Unknown}},
};

ZelkEscortKind ZelkEscortCart::Kind() const { return ZelkEscort::KindOf(ExcelId); }
int32_t ZelkEscortCart::RemainingSeconds() const
{
    // Counts down locally from the last sighting: 90000 ms seen at 100 leaves 90 + (100 - 130) =
    // 60 seconds at 130. It stops at 0.
    return std::max(0, Base::ToInt(LeaveMs / 1000.0 + (SeenAt - ZelkLink::Now())));
}

Base::Vec2 ZelkEscortCart::Estimate() const
{
    // Walks the cart in a straight line from its last reported point. With 12 to go, Speed 3 and 2
    // seconds passed, the share is 6 / 12, so it is halfway. The minimum keeps it from
    // overshooting the destination, and the 0.01 test avoids dividing by zero for a standing cart.
    const float way = std::hypot(DestX - X, DestZ - Z);
    const float share = way < 0.01f ? 0 : std::min(way, float(Speed * (ZelkLink::Now() - MoveAt))) / way;
    return {X + share * (DestX - X), Z + share * (DestZ - Z)};
}

std::string ZelkEscortCart::ToString() const
{
    return Format("araba {0} #{1} ({2}) sahip {3} '{4}', kalan {5} sn{6}{7}", ExcelId, Crid, NameOf(Kind()), HirerCrid, HostName,
                  RemainingSeconds(), Dead ? ", öldü" : "", Removed ? ", kayboldu" : "");
}

std::string ZelkEscortStatus::ToString() const
{
    return Format("eskort {{{0}}} {1} (metin {2}, {3})", Code, ZelkEscort::CodeText(Code), TextId, NameOf(Kind));
}

ZelkEscortKind ZelkEscort::KindOf(uint32_t itemId)
{
    if (itemId >= TeamCartFirst && itemId <= TeamCartLast)
        return ZelkEscortKind::Team;
    return itemId >= CorpsCartFirst && itemId <= CorpsCartLast ? ZelkEscortKind::Corps : ZelkEscortKind::Unknown;
}

std::string ZelkEscort::CodeText(int32_t code)
{
    static const std::map<int32_t, const char*> texts = {
        {Arrived, "araba vardı"},
        {Robbed, "araba soyuldu"},
        {OwnerFar, "sahip uzaklaştı, araba durdu"},
        {OwnerBack, "sahip geri geldi, araba yürüyor"},
        {Attacked, "araba vuruluyor, durdu"},
        {Resumed, "vurulma bitti, araba yola devam ediyor"},
    };
    return texts.contains(code) ? texts.at(code) : Format("kod {0}", code);
}

std::pair<int32_t, int32_t> ZelkEscort::TimeParts(int32_t seconds)
{
    // Under a minute at least one second is given, so 0 becomes (0, 1), while 60 becomes (1, 0)
    // and 125 becomes (2, 5).
    return seconds / 60 == 0 ? std::pair(0, std::max(1, seconds)) : std::pair(seconds / 60, seconds % 60);
}

std::string ZelkEscort::FormatName(std::string_view pattern, std::string_view host, std::string_view time)
{
    static const Base::Regex places("&name|&001|&time");    // in one pass: a name may hold one of them
    // &name and &001 both stand for the host. A host called "&time" comes out as it is.
    return places.Replace(pattern,
                          [&](const Base::Regex::Match& place) { return std::string(place.Text == "&time" ? time : host); });
}

std::vector<CartPtr> ZelkEscort::MyCarts() const
{
    // The result follows the order of the Crids and shares the carts with the map, so later
    // updates show through it.
    std::vector<CartPtr> mine;
    for (const auto& [crid, cart] : Carts)
        if (cart->Mine && cart->Present())
            mine.push_back(cart);
    return mine;
}

CartPtr ZelkEscort::CartOf(uint32_t itemId) const
{
    CartPtr latest;
    // Several carts may have the same ExcelId. On equal SeenAt the one with the lower Crid stays,
    // as only a later sighting replaces it.
    for (const auto& [crid, cart] : Carts)
        if (cart->ExcelId == itemId && cart->Present() && (!latest || cart->SeenAt > latest->SeenAt))
            latest = cart;
    return latest;
}

void ZelkEscort::OnEvent(const Net::NetEvent& e)
{
    // A plain position is passed as both start and destination, which makes the cart stand still.
    // The m declared for the task list test is still in scope in the next branch, which assigns it
    // anew. A roll message needs at least 4 bytes, because OnRoll gets a U32 read from its start.
    if (const auto* const object = e.As<Net::NpcObjectEvent>())
        OnObject(*object);
    else if (const auto* const move = e.As<Net::ObjMoveEvent>())
        Moved(move->Crid, {move->Move.PosX, move->Move.PosZ}, {move->Move.DestX, move->Move.DestZ});
    else if (const auto* const place = e.As<Net::ObjPosEvent>())
        Moved(place->Crid, {place->X, place->Z}, {place->X, place->Z});
    else if (const auto* const removed = e.As<Net::ObjRemovedEvent>())
        Gone(removed->Crid, &ZelkEscortCart::Removed, "kayboldu");
    else if (const auto* const death = e.As<Net::DeathEvent>())
        Gone(death->Crid, &ZelkEscortCart::Dead, "öldü");
    else if (const auto* m = Is(e, FmiCmd::FMI_STOC_UPDATE_TASK_LIST))
        OnTasks(*m);
    else if ((m = Is(e, FmiCmd::FMI_STOC_ITEM_ROLLMSG)) && m->Para1 == 0 && m->Data.size() >= 4)
        OnRoll(ArchiveReader(m->Data).U32());
}

void ZelkEscort::OnObject(const Net::NpcObjectEvent& object)
{
    // The cast gives null for other kinds of init data and for none at all, so only task guards go
    // on.
    const auto* const init = dynamic_cast<const MonsterInitData*>(object.Init.get());
    if (!init || init->ObjType != ErActorType::TaskGuard)
        return;
    // A cart seen again keeps its object, so those who hold the pointer see the update and Dead
    // can be carried over below.
    CartPtr& known = Carts[object.Payload.Crid];
    if (!known)
        known = std::make_shared<ZelkEscortCart>();
    // A copy, not the reference: a subscriber that erases the cart from Carts would leave the
    // reference dangling.
    const CartPtr cart = known;
    cart->Crid = object.Payload.Crid;
    cart->ExcelId = object.Payload.ExcelId;
    cart->HirerCrid = init->HirerCrid;
    cart->HostName = init->HostName;
    cart->LeaveMs = init->TaskLeaveTime;
    cart->SeenAt = Link.Now();
    // Without the test for 0, a cart with no hirer would count as the player's own while SelfCrid
    // is still 0.
    cart->Mine = Link.SelfCrid != 0 && Link.SelfCrid == init->HirerCrid;
    cart->Removed = false;
    // Only clears the flag, never sets it: a dead cart that comes back with HP 50 lives again,
    // with HP 0 it stays dead.
    cart->Dead = cart->Dead && init->HP <= 0;    // the server gives the ids of the dead to new carts
    // Works only once the cart is in Carts, as Moved looks it up by Crid. Equal points mean that
    // it stands until a move arrives.
    Moved(cart->Crid, {init->PosX, init->PosZ}, {init->PosX, init->PosZ});
    Ev("CREATE_OBJ " + cart->ToString());
    CartSeen.Raise(cart);
}

void ZelkEscort::Moved(uint32_t crid, Base::Vec2 from, Base::Vec2 to)
{
    // Move events also come for objects that are not carts; those end here. The Y of a Vec2 holds
    // the Z of the world.
    const auto known = Carts.find(crid);
    if (known == Carts.end())
        return;
    ZelkEscortCart& cart = *known->second;
    cart.X = from.X;
    cart.Z = from.Y;
    cart.DestX = to.X;
    cart.DestZ = to.Y;
    cart.MoveAt = Link.Now();
}

// The member pointer picks which flag to set, Removed or Dead. A cart that dies and is then
// removed raises CartGone twice.
void ZelkEscort::Gone(uint32_t crid, bool ZelkEscortCart::* flag, std::string_view how)
{
    if (!Carts.contains(crid))
        return;
    const CartPtr cart = Carts.at(crid);
    (*cart).*flag = true;
    Ev(Format("araba {0}: {1}", how, cart->ToString()));
    CartGone.Raise(cart);
}

void ZelkEscort::OnTasks(const SPackMessage& m)
{
    std::vector<TaskListEntry> tasks;
    // The whole list is parsed before anything changes, so a broken message leaves TeamTasks as it
    // was.
    try {
        tasks = TaskMessages::Parse(m);
    } catch (const Base::Error&) {
        return;    // the connection has reported it
    }
    for (const TaskListEntry& task : tasks) {
        if (!IsHireTeamTask(task.Id))
            continue;
        // The map is updated before the event. A deletion is announced with -1 even if the task
        // was not in the map.
        if (task.IsDel)
            TeamTasks.erase(task.Id);
        else
            TeamTasks[task.Id] = task.Value;
        Ev(Format("takım eskortu görevi {0}: {1}", task.Id, task.IsDel ? "silindi" : Format("değer {0}", task.Value)));
        TeamTaskChanged.Raise(task.Id, task.IsDel ? -1 : task.Value);
    }
}

void ZelkEscort::OnRoll(uint32_t textId)
{
    // Each text is remembered, also one without a status; only those in RollTexts go on to
    // Statuses and Status.
    Systems::Remember(Rolls, textId, 200);
    const auto known = RollTexts.find(textId);
    if (known == RollTexts.end())
        return;
    const ZelkEscortStatus status{known->second.first, textId, known->second.second, Link.Now()};
    Systems::Remember(Statuses, status, 100);
    Ev(status.ToString());
    Status.Raise(status);
}

void ZelkEscort::OnLeftWorld()
{
    Carts.clear();
    Statuses.clear();
    Rolls.clear();
    const auto failed = [this](std::string_view, const std::exception_ptr& error) {
        Ev("TeamTaskChanged abonesi fırlattı: " + Base::Message(error), true);
    };
    // The exchange empties TeamTasks first, so subscribers find it empty and may write to it
    // without disturbing the loop, which runs over the old content. Carts are dropped above
    // without CartGone, but each task is reported gone.
    for (const auto& [id, value] : std::exchange(TeamTasks, {}))
        TeamTaskChanged.RaiseEach(failed, id, -1);
}

}
