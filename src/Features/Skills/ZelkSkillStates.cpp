/*
 * Keeps a list of states for each unit, fed by the events of the net. Flags tell of all states of
 * a unit at once and go through ApplyFlags; a message about one state goes through ApplyAbnormity
 * and may bring its time. Both use Add and Remove, and start effects for new states. Listeners
 * hear of it through the events, while LateUpdate shows the lists as badges each frame. A unit's
 * entry lasts until Clear, even when its list is empty.
 */
#include "Features/Skills/ZelkSkillStates.h"

#include "Base/Listed.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Camera.h"
#include "Features/Skills/ZelkSkillDb.h"
#include "Features/Skills/ZelkStateBadges.h"
#include "Features/Skills/ZelkStateQuery.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/UnitInView.h"
#include "Protocol/Game/World/Nupl.h"

namespace Zelk::Skills {

using Base::Format;
namespace Time = Engine::Time;

// ---- a state

const ZelkStateRow* ZelkActiveState::Def() const { return ZelkSkillDb::State(StateId); }
std::string ZelkActiveState::Name() const { return Def() && !Def()->name.empty() ? Def()->name : Format("durum {0}", StateId); }
std::shared_ptr<Engine::Sprite> ZelkActiveState::Icon() const { return ZelkSkillDb::StateIcon(StateId); }

float ZelkActiveState::Remaining() const
{
    // A state whose time has run out stays at 0 until it is removed, so -1 is left to mean
    // unknown.
    return Infinite ? std::numeric_limits<float>::infinity() : EndTime < 0 ? -1 : std::max(float(EndTime - Time::Now()), 0.0f);
}

std::string ZelkActiveState::ToString() const
{
    return Format("{0} ({1}) CRID {2} {3}", Name(), StateId, Crid,
                  Infinite      ? "sonsuz"
                  : EndTime < 0 ? "süre ?"
                                : Format("{0:0} sn", Remaining()));
}

// ---- what is known

void ZelkSkillStates::Wake()
{
    Instance = this;
    Game::FindBeside(*this, client);
    if (client)
        client->NetEventSeen.Subscribe<&ZelkSkillStates::OnNet>(this);
    ZelkStateBadges::CameraProvider = [game = client] { return game && game->cam ? game->cam : Engine::Camera::Main(); };
}

uint32_t ZelkSkillStates::SelfCrid() const { return client && client->Self ? client->Self->crid : 0; }

// Looks up without making an entry. The reference is to the live list, so whoever adds or removes
// states while going through it needs a copy, as Clear takes one.
const StateList& ZelkSkillStates::Of(uint32_t crid) const
{
    static const StateList none;
    const auto unit = _units.find(crid);
    return unit == _units.end() ? none : unit->second.States;
}

StatePtr ZelkSkillStates::Get(uint32_t crid, int32_t stateId) const
{
    for (const StatePtr& state : Of(crid))
        if (state->StateId == stateId)
            return state;
    return nullptr;
}

// Null also for a unit whose states are known only from messages of their own. The pointer is into
// the unit's entry and dies with it.
const ZelkSkillStates::SkillStateFlags* ZelkSkillStates::Flags(uint32_t crid) const
{
    const auto unit = _units.find(crid);
    return unit != _units.end() && unit->second.Flags ? &*unit->second.Flags : nullptr;
}

Ref<Engine::Node> ZelkSkillStates::UnitTransform(uint32_t crid) const
{
    return client ? Game::UnitInView::Find(*client, crid).Node() : nullptr;
}

// ---- what the server tells

void ZelkSkillStates::OnNet(const Net::NetEvent& e)
{
    if (const auto* props = e.As<Net::PropUpdateEvent>()) {
        if (const auto* flags = props->TryGet(Protocol::Game::Nupl::SKILL_STATE); flags && !flags->Raw.empty())
            ApplyFlags(props->Crid, SkillStateFlags::FromPropValue(flags->Raw));
    } else if (const auto* abnormity = e.As<Net::AbnormityEvent>()) {
        ApplyAbnormity(*abnormity);
    } else if (const auto* removed = e.As<Net::ObjRemovedEvent>()) {
        Clear(removed->Crid);
    } else if (const auto* other = e.As<Net::PlayerObjectEvent>(); other && other->Init) {
        ApplyInitFlags(other->Crid, other->Init.get());
    } else if (const auto* self = e.As<Net::SelfObjectEvent>(); self && self->Init) {
        OnSelf(*self);
    } else if (e.Is<Net::EnterRoomEvent>() || e.Is<Net::LeftWorldEvent>()) {
        ClearAll();
    }
}

void ZelkSkillStates::OnSelf(const Net::SelfObjectEvent& e)
{
    const bool hasStates = ApplyInitFlags(e.Crid, e.Init.get());
    const auto& systems = Systems::ZelkSystems::Instance;
    // An event marked as Requery starts no further queries; its flags have been applied all the
    // same.
    ZelkStateQuery* query = systems && !e.Requery ? systems->StateQuery() : nullptr;
    if (query && hasStates)
        query->Query(e.Crid);
    if (query)
        query->RequerySlots();
}

// Bit i of the header says whether byte i counts: with a header of 5, bytes 0 and 2 are taken and
// the others keep their default. A null `init` gives flags without any state.
ZelkSkillStates::SkillStateFlags ZelkSkillStates::FromInit(const Protocol::Game::MonsterInitData* init)
{
    SkillStateFlags flags;
    for (size_t i = 0; init && i < SkillStateFlags::ByteCount; i++)
        if (init->BufferStateFlagHeader >> i & 1) {
            flags.Flag[i] = init->IntFlag[i];
            // Masked with the state's own flag, so that no state is marked as self-applied without
            // being on.
            flags.Releaser[i] = init->IntFlagReleaser[i] & init->IntFlag[i];
        }
    return flags;
}

bool ZelkSkillStates::ApplyInitFlags(uint32_t crid, const Protocol::Game::MonsterInitData* init)
{
    const SkillStateFlags flags = FromInit(init);
    // Empty flags matter for a known unit, as they can end its states; for an unknown one they
    // would only make an empty entry.
    if (flags.Header() != 0 || _units.contains(crid))
        ApplyFlags(crid, flags);
    return flags.Header() != 0;
}

/// The first flags of a unit say all about it. Later ones end only the states that they had told of, so that one known from a
/// message of its own lasts.
void ZelkSkillStates::ApplyFlags(uint32_t crid, const SkillStateFlags& flags)
{
    FlagUpdates++;
    // The new flags are stored before any state changes, so listeners that ask Flags during the
    // loop get the new ones.
    const std::optional<SkillStateFlags> before = std::exchange(_units[crid].Flags, flags);
    bool changed = false;
    for (int32_t id = 0; id < SkillStateFlags::StateCount; id++) {
        // Skips a whole byte that was and is empty: id 16 becomes 23, and the loop goes on at 24.
        // Without earlier flags every id is looked at.
        if (before && !flags.Flag[size_t(id / 8)] && !before->Flag[size_t(id / 8)]) {    // nor any of its neighbours
            id |= 7;
            continue;
        }
        // Neither set of flags has told of this state, so one known from a message is left alone.
        // Had these been the first flags, it would be removed below.
        if (!flags.Has(id) && before && !before->Has(id))
            continue;
        StatePtr state = Get(crid, id);
        if (flags.Has(id) && state) {
            state->FromFlags = true;
            // Only the turn from false to true starts the user's effects; the exchange gives the
            // old value, and the second test reads the new one.
            if (!std::exchange(state->SelfApplied, flags.IsSelf(id)) && state->SelfApplied)
                StartFx(*state, true);
        } else if (flags.Has(id)) {
            state = Add(crid, id);
            // Must be set before StartFx, which chooses its rows by it.
            state->SelfApplied = flags.IsSelf(id);
            state->FromFlags = changed = true;
            Note(Format("NUPL_SKILL_STATE CRID {0}: +{1} ({2}){3}", crid, state->Name(), id, state->SelfApplied ? " kendi" : ""));
            StartFx(*state, false);
            StateAdded.Raise(crid, state);
        } else if (state) {
            Remove(state, "NUPL_SKILL_STATE");
            changed = true;
        }
    }
    if (changed)
        TellChanged(crid);
}

void ZelkSkillStates::ApplyAbnormity(const Net::AbnormityEvent& e)
{
    const StatePtr state = Get(e.Crid, e.StateId);
    if (!e.Remove()) {
        Refresh(e);
    } else if (state && Flags(e.Crid) && Flags(e.Crid)->Has(e.StateId)) {
        state->EndTime = state->Seconds = -1;
        Note(Format("13391 {{ {0}, 0 }} CRID {1}: bayrak açık → durum kalır, süre bilinmiyor", e.StateId, e.Crid));
    } else {
        AbnormityRemoves++;
        if (state)
            Remove(state, "13391");
        else
            Note(Format("13391 sil: CRID {0} durum {1} (zaten yok)", e.Crid, e.StateId));
    }
    TellChanged(e.Crid);
}

void ZelkSkillStates::Refresh(const Net::AbnormityEvent& e)
{
    AbnormityAdds++;
    StatePtr state = Get(e.Crid, e.StateId);
    const bool isNew = !state;
    if (isNew)
        StartFx(*(state = Add(e.Crid, e.StateId)), false);
    state->FromAbnormity = true;
    state->Infinite = e.Infinite;
    state->Seconds = e.Infinite ? -1 : float(e.Seconds);
    // Told 30 seconds at time 100, the end is 130, and Remaining gives 20 at time 110. A state
    // without end keeps -1 here and is known by Infinite.
    state->EndTime = e.Infinite ? -1 : Time::Now() + state->Seconds;
    state->Effects = e.Effects;

    const auto describe = [](const auto& effect) { return Format("{0}:{1}", effect.Id, effect.Value); };
    Note(Format("13391 CRID {0}: {1}{2} ({3}) {4}, ek etki [{5}]", e.Crid, isNew ? "+" : "yenile ", state->Name(), e.StateId,
                e.Infinite ? "sonsuz" : Format("{0} sn", e.Seconds), Base::Listed(e.Effects, describe, ",")));
    StateAdded.Raise(e.Crid, state);
}

// Doesn't look for a duplicate, so callers ask Get first. It makes the unit's entry if needed, but
// starts no effects and raises no event.
StatePtr ZelkSkillStates::Add(uint32_t crid, int32_t stateId)
{
    return _units[crid].States.emplace_back(
        std::make_shared<ZelkActiveState>(ZelkActiveState{.Crid = crid, .StateId = stateId, .StartTime = Time::Now()}));
}

// Takes the pointer by value, which keeps the state alive after it has left the list. It leaves
// before StateRemoved is raised, so a listener that asks Has gets false.
void ZelkSkillStates::Remove(StatePtr state, std::string_view why)
{
    std::erase(_units[state->Crid].States, state);
    StopFx(*state);
    Note(Format("{0} CRID {1}: −{2} ({3})", why, state->Crid, state->Name(), state->StateId));
    StateRemoved.Raise(state->Crid, state->StateId);
}

void ZelkSkillStates::Clear(uint32_t crid)
{
    // Without this the lookups below would make an entry for an unknown unit.
    if (!_units.contains(crid))
        return;
    // Goes through a copy, because Remove erases from the list itself.
    for (const StatePtr& state : StateList(Of(crid)))
        Remove(state, "temizle");
    if (const Ref<ZelkStateBadges> badges = _units[crid].Badges)
        badges->Show({});
    _units.erase(crid);
    StatesChanged.Raise(crid);
}

void ZelkSkillStates::ClearAll()
{
    // The ids are gathered first, since Clear erases from the map and would break a loop over it.
    std::vector<uint32_t> all;
    for (const auto& [crid, unit] : _units)
        all.push_back(crid);
    for (const uint32_t crid : all)
        Clear(crid);
}

void ZelkSkillStates::TellChanged(uint32_t crid) const
{
    StatesChanged.Raise(crid);
    onChanged.Raise();
}

void ZelkSkillStates::TestShow(uint32_t crid, int32_t stateId, float seconds)
{
    if (crid == 0)
        return;
    const StatePtr state = Has(crid, stateId) ? Get(crid, stateId) : Add(crid, stateId);
    state->Infinite = false;
    state->Seconds = seconds;
    state->StartTime = Time::Now();
    state->EndTime = Time::Now() + seconds;
}

void ZelkSkillStates::TestClearSelf(int32_t stateId)
{
    if (const StatePtr state = Get(SelfCrid(), stateId))
        std::erase(_units[SelfCrid()].States, state);
}

// ---- the badges

void ZelkSkillStates::LateUpdate()
{
    if (!showBadges || !client || _units.empty())
        return;
    const ZelkStateBadges::View view = ZelkStateBadges::View::OfThisFrame();
    for (auto& [crid, unit] : _units) {
        // Badges come with the first state. If the unit isn't in view, MakeBadges gives null and
        // the next frame tries again.
        if (!unit.Badges && !unit.States.empty())
            unit.Badges = MakeBadges(crid);
        // Also called with an empty list, so that the badge of the last state goes away.
        if (unit.Badges)
            unit.Badges->Show(unit.States, view);
    }
}

Ref<ZelkStateBadges> ZelkSkillStates::MakeBadges(uint32_t crid) const
{
    const Game::UnitInView unit = Game::UnitInView::Find(*client, crid);
    if (!unit)
        return nullptr;
    // The node may be left from an earlier entry, as Clear erases the entry but not the node;
    // taking it again avoids a second row of badges.
    const Ref<Engine::Node> old = unit.Node()->FindChild("_durumlar");
    const Ref<ZelkStateBadges> badges = (old ? old : unit.Node()->AddChild("_durumlar"))->Get<ZelkStateBadges>();
    badges->isMonster = bool(unit.Npc);
    return badges;
}

}
