/*
 * Keeps the PK state of the players in view, by crid, and paints their names from it. Start
 * subscribes Inject to the client's events, and Inject hands each event to the handler that
 * updates _st, repaints the label or raises the change events. Readers go through Known, which
 * answers with a peaceful default for strangers. Update runs apart from the events and watches the
 * own position for entering or leaving a safe zone.
 */
#include "Features/Combat/ZelkPk.h"

#include "Engine/Core/Time.h"
#include "Engine/Ui/Text/WorldLabel.h"
#include "Features/Travel/ZelkK7Logic.h"
#include "Game/Client/UnitInView.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Units/ZelkLabel.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "Protocol/Game/World/PkMessages.h"

namespace Zelk::Game {

using Base::Format;
using Engine::Ref;
using Engine::Ui::Markup;
namespace PkMessages = Protocol::Game::PkMessages;

namespace {

// Null when the avatar or its label is missing, so callers need only one check.
Ref<Engine::Ui::WorldLabel> NameOf(const Ref<ZelkAvatar>& avatar)
{
    const Ref<ZelkLabel> plate = avatar ? avatar->MyNode().FindBelow<ZelkLabel>(true) : nullptr;
    return plate ? plate->text : nullptr;
}

}

void ZelkPk::Start()
{
    FindBeside(*this, client);
    if (client)
        client->NetEventSeen.Subscribe<&ZelkPk::Inject>(this);
}

// ---- what is known

uint32_t ZelkPk::SelfCrid() const { return client && client->Self ? client->Self->crid : 0; }
std::string ZelkPk::Who(uint32_t crid) const { return crid == SelfCrid() ? "kendi" : Format("CRID {0}", crid); }

// The pointer leads into _st. It survives the adding of other players, but not the removal of this
// one.
const PkState* ZelkPk::StateOf(uint32_t crid) const
{
    const auto found = _st.find(crid);
    return found == _st.end() ? nullptr : &found->second;
}

const PkState* ZelkPk::Self() const { return SelfCrid() ? StateOf(SelfCrid()) : nullptr; }

// Looks up without inserting, so asking about a stranger doesn't make it known. The shared default
// keeps the returned reference valid.
const PkState& ZelkPk::Known(uint32_t crid) const
{
    static const PkState peaceful;
    const PkState* state = StateOf(crid);
    return state ? *state : peaceful;
}

// Worked out from the crime points on each call, not taken from the stored tier. Both NPC rates
// build on it.
int32_t ZelkPk::SelfLevel() const { return ZelkK7Logic::PkLevel(SelfValue(), ZelkK7Logic::Pk()); }
float ZelkPk::NpcBuyRate() const { return ZelkK7Logic::Pk().BuyRate(SelfLevel()); }
float ZelkPk::NpcSellRate() const { return ZelkK7Logic::Pk().SellRate(SelfLevel()); }

Engine::Color ZelkPk::NameColorOf(uint32_t crid) const
{
    return ZelkK7Logic::NameColor(Known(crid).tier, Known(crid).blue, ZelkK7Logic::Pk());
}

std::optional<std::string> ZelkPk::LabelTextOf(uint32_t crid) const
{
    const auto name = NameOf(client ? UnitInView::Player(*client, crid) : nullptr);
    return name ? std::optional(name->Text()) : std::nullopt;
}

// Writes the text anew from displayName instead of adding to the label, so repeated painting can't
// pile up tags. The [PK] mark is for others only; the own name shows just its colour.
void ZelkPk::Paint(uint32_t crid) const
{
    const Ref<ZelkAvatar> avatar = client ? UnitInView::Player(*client, crid) : nullptr;
    const auto name = NameOf(avatar);
    if (!name)
        return;
    Markup text = Markup("<color=#{0}>{1}</color>").With(Markup::Hex(NameColorOf(crid)), avatar->displayName);
    if (crid != SelfCrid() && !ZelkK7Logic::IsPeace(ModeOf(crid)))
        text += Markup(" <size=80%><color=#FF3B30>[PK]</color></size>");
    name->SetText(text);
}

// ---- what the server tells

void ZelkPk::Inject(const Net::NetEvent& e)
{
    // The first branch that fits takes the event. The own entry outlives removals and room
    // changes, and only leaving the world drops it.
    if (const auto* props = e.As<Net::PropUpdateEvent>()) {
        OnProps(*props);
    } else if (const auto* self = e.As<Net::SelfObjectEvent>(); self && self->Init && !self->Requery) {
        FromInit(self->Crid, *self->Init, true);
    } else if (const auto* other = e.As<Net::PlayerObjectEvent>(); other && other->Init) {
        FromInit(other->Crid, *other->Init, false);
    } else if (const auto* removed = e.As<Net::ObjRemovedEvent>(); removed && removed->Crid != SelfCrid()) {
        _st.erase(removed->Crid);
    } else if (e.Is<Net::EnterRoomEvent>()) {    // nobody tells that the others stay behind
        std::erase_if(_st, [self = SelfCrid()](const auto& state) { return state.first != self; });
    } else if (const auto* killed = e.As<Net::PlayerKilledEvent>()) {
        OnKilled(*killed);
    } else if (const auto* raw = e.As<Net::RawGameEvent>();
               raw && raw->Msg.Cmd == Protocol::Game::FmiCmd::FMI_STOC_DROP_ITEM_LIST) {
        OnDropped(raw->Msg.Data);
    } else if (e.Is<Net::LeftWorldEvent>()) {
        // With the zone unknown again, the first reading in the next world counts as a change. The
        // -1 lets FromInit start a new peace lock.
        _st.clear();
        _safe.reset();
        _peaceLockUntil = -1;
    }
}

void ZelkPk::FromInit(uint32_t crid, const Protocol::Game::SoldierInitData& init, bool isSelf)
{
    // A type without any mode bit counts as peace: 0 and 0x100 both become 1, while 0x104 is kept
    // whole, lock flag included.
    const PkState state{.mode = init.PkType & ~(PkMode::Extra | PkMode::Locked) ? init.PkType : uint16_t(PkMode::Peace),
                        .value = init.PkValue,
                        .blue = init.IsBlueName,
                        .tier = ZelkK7Logic::RedTierFromInit(init.PkValue, ZelkK7Logic::Pk()),
                        .globalId = init.IdCard,
                        .name = init.PlayerName};
    // Replaces the entire entry. A newcomer's old mode reads as peace, so ModeChanged below is
    // raised for it only if it arrives in another mode.
    const uint16_t before = std::exchange(_st[crid], state).mode;
    // Entering the world in a fighting mode starts the wait too, but a lock that has been set is
    // not prolonged.
    if (isSelf && !ZelkK7Logic::IsPeace(state.mode) && _peaceLockUntil < 0)
        _peaceLockUntil = Engine::Time::Now() + PeaceLockSeconds;
    Note(Format("{0} init: kip {1}, suç {2:0.#} (kademe {3}), mavi {4}", isSelf ? "kendisi" : "'" + state.name + "'", init.PkType,
                state.value, state.tier, state.blue));
    Paint(crid);
    if (state.mode != before)
        ModeChanged.Raise(crid, before, state.mode);
    if (state.value > 0)
        ValueChanged.Raise(crid, state.value, state.tier);
}

// One event may carry several properties. OnBlueName and OnValue don't paint, so the name is
// painted once after the loop, when all of them are stored.
void ZelkPk::OnProps(const Net::PropUpdateEvent& e)
{
    bool concerned = false;
    for (const Net::PropValue& prop : e.Props) {
        if (prop.Id == PkMessages::NuplRedName)
            OnBlueName(e.Crid, prop.I != 0);
        else if (prop.Id == PkMessages::NuplPkPoint)
            OnValue(e.Crid, prop.F);
        else if (prop.Id == PkMessages::NuplPkSwitch)
            OnMode(e.Crid, uint16_t(prop.I));
        else
            continue;
        concerned = true;
    }
    if (concerned)
        Paint(e.Crid);
}

void ZelkPk::OnBlueName(uint32_t crid, bool blue)
{
    // Stores first and then compares, so a repeated value ends here without a note or an event.
    if (std::exchange(_st[crid].blue, blue) == blue)
        return;
    Note(Who(crid) + " mavi ad " + (blue ? "açık" : "kapalı"));
    BlueNameChanged.Raise(crid, blue);
}

// Unlike the mode and the blue name, a value that stays the same is still counted, noted and
// raised.
void ZelkPk::OnValue(uint32_t crid, float value)
{
    ValueUpdates++;
    PkState& state = _st[crid];
    const float before = std::exchange(state.value, value);
    state.tier = ZelkK7Logic::RedTierFromUpdate(value, ZelkK7Logic::Pk());
    state.blue = value >= ZelkK7Logic::Pk().L(1);
    Note(Format("{0} suç değeri {1:0.#} → {2:0.#} (kademe {3})", Who(crid), before, value, state.tier));
    ValueChanged.Raise(crid, value, state.tier);
}

// ---- safe zones

void ZelkPk::Update()
{
    if (!client || !client->Self || !client->SelfReady)
        return;
    const Base::Vec2 place = client->Self->Pos2();
    const std::optional<bool> inside = ZelkK7Logic::InSafeZone(ZelkK7Logic::Map(client->MapName), place.X, place.Y);
    // An unknown answer leaves _safe as it was. Otherwise the new one is stored and only a
    // difference goes on, so the notice comes once per crossing and not on each update. The first
    // known answer counts as a difference.
    if (!inside || std::exchange(_safe, inside) == inside)
        return;
    Note(Format("güvenli alan: {0} ({1})", *inside ? "içinde" : "dışında", client->MapName));
    SafeZoneChanged.Raise(*inside);
    const uint32_t text = *inside ? SafeZoneInText : SafeZoneOutText;
    UI::ZelkNoticeOut::Show(UI::ZelkUiNotify::Kind::Floating, "pk", UI::ZelkNoticeOut::T(text), Format("{0}:P2-C", text));
}

}
