/*
 * Applies the scales that network events and messages give to units, at once or over time. Boot
 * makes one lasting object, and its Bind subscribes to the client and to the message module. OnNet
 * sets the scale a unit appears with, and OnScaling starts a later change. Both work through a
 * ZelkUnitScale on the unit's node, which is enabled only while a change runs and moves the scale
 * on in each Update.
 */
#include "Game/Units/ZelkUnitScaling.h"

#include "Base/Format.h"
#include "Engine/Core/Node.h"
#include "Engine/Core/StartHook.h"
#include "Engine/Core/Time.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/UnitInView.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkScreenMsgs.h"
#include "Game/Units/ZelkAvatar.h"
#include "Protocol/Game/World/FuncNpcInitData.h"

namespace Zelk::Game {

using Engine::Ref;

namespace {

const Engine::StartHook unitScalingHook("ZelkUnitScaling", Engine::Wave::AfterFirstScene, &ZelkUnitScaling::Boot);

// False for NaN, infinite and negative values; 0 is allowed.
bool IsScale(float v) { return std::isfinite(v) && v >= 0; }

float ScaleOf(const Engine::Node& root)
{
    // An avatar keeps its own scale apart from the node's, which may hold another factor as well.
    // Without one, the node's height counts, with its sign removed in case the axis is mirrored.
    const Ref<ZelkAvatar> avatar = root.Find<ZelkAvatar>();
    return avatar ? avatar->erScale : std::abs(root.Scale().Y);
}

}

// ---- one unit

Ref<ZelkUnitScale> ZelkUnitScale::On(const Ref<Engine::Node>& root)
{
    constexpr float smallest = 0.0001f;
    if (!root)
        return {};
    if (const Ref<ZelkUnitScale> found = root->Find<ZelkUnitScale>())
        return found;
    // Added disabled, so that Update doesn't run before Begin has set a goal.
    const Ref<ZelkUnitScale> scale = root->AddDisabled<ZelkUnitScale>();
    const float now = ScaleOf(*root);
    scale->_avatar = root->Find<ZelkAvatar>();
    // Keeps what the node's scale holds besides the unit's own: a node at 1.56 whose avatar says
    // 1.2 has a base of 1.3, and Apply(2) makes it 2.6. The lower limit avoids a division by zero.
    scale->_base = root->Scale() / std::max(now, smallest);
    scale->Real = scale->_avatar ? now : std::max(now, smallest);
    return scale;
}

void ZelkUnitScale::Apply(float v)
{
    Real = v;
    MyNode().SetScale(_base * v);
    if (_avatar)
        _avatar->erScale = v;
}

void ZelkUnitScale::Begin(float time, float final)
{
    Final = final;
    Seconds = time;
    // A difference within Tolerance starts nothing, and also stops a change that is still running,
    // with Real left where it is.
    const bool differs = std::abs(final - Real) > Tolerance;
    Started += differs;
    SetEnabled(differs);
}

void ZelkUnitScale::Update() { Advance(Engine::Time::Delta()); }

void ZelkUnitScale::Advance(float dt)
{
    constexpr float atOnce = 0.0001f, smallest = 0.1f;
    const float distance = std::abs(Real - Final);
    // The step is a share of Final and not of the distance: with Final 2 and 4 seconds the scale
    // moves by 0.5 a second, wherever it began. A time of nearly 0 makes the step infinite, so
    // that the first call applies Final.
    const float step = Seconds > atOnce ? Final * dt / Seconds : std::numeric_limits<float>::infinity();
    if (distance <= Tolerance || !(step > 0))
        return SetEnabled(false);
    if (distance <= step) {
        Apply(Final);
        return SetEnabled(false);
    }
    if (const float next = Real < Final ? Real + step : Real - step; next > smallest)
        Apply(next);
}

// ---- all of them

void ZelkUnitScaling::Boot()
{
    if (Instance)
        return;
    const Ref<Engine::Node> node = Engine::Node::Create("ZelkBirimOlcek");
    node->SurviveSceneLoads();
    Instance = node->Add<ZelkUnitScaling>();
    Instance->Bind();
}

void ZelkUnitScaling::Destroyed()
{
    // Only the current instance clears the pointer, so the end of another one doesn't unhook it.
    if (Instance.Get() == this)
        Instance = nullptr;
}

void ZelkUnitScaling::Bind()
{
    const auto& systems = Systems::ZelkSystems::Instance;
    const Ref<ZelkGameClient> client = systems ? systems->client : nullptr;
    ZelkScreenMsgs* msgs = systems ? systems->ScreenMsgs() : nullptr;
    // Calling this again is harmless while nothing has changed. A new client gets a new
    // subscription, and the old one is given up first.
    if (client != _client) {
        _client = client;
        _fromClient = {};
        if (client)
            _fromClient = client->NetEventSeen.Subscribe([this](const Net::NetEvent& event) { OnNet(event); });
    }
    // The same pointer isn't enough here: a subscription that is over must be made anew.
    if (msgs != _msgs || (msgs && _fromMsgs.Over())) {
        _msgs = msgs;
        _fromMsgs = {};
        if (msgs)
            _fromMsgs =
                msgs->UnitScaling.Subscribe([this](uint32_t crid, float time, float final) { OnScaling(crid, time, final); });
    }
}

Ref<Engine::Node> ZelkUnitScaling::Root(uint32_t crid) const
{
    return _client ? UnitInView::Find(*_client, crid).Node() : nullptr;
}

void ZelkUnitScaling::OnScaling(uint32_t crid, float time, float final)
{
    const Ref<ZelkUnitScale> scale = ZelkUnitScale::On(Root(crid));
    if (!scale) {
        Last = Base::Format("144 CRID {0}: görüşte birim yok", crid);
        return;
    }
    const float before = scale->Real;
    // A scale that isn't usable leaves the unit as it is; Last is written all the same.
    if (IsScale(final))
        scale->Begin(time, final);
    Last = Base::Format("144 CRID {0}: {1:0.###} → {2:0.###} / {3:0.##} sn{4}", crid, before, final, time,
                        scale->Running() ? "" : " (fark ≤ 0.1: değişmedi)");
}

/// The client has handled the event before: whoever it makes is there.
void ZelkUnitScaling::OnNet(const Net::NetEvent& event)
{
    // Only NPCs hand over their init data, as only they can appear in the middle of a change.
    // Players just get their scale.
    if (const auto* self = event.As<Net::SelfObjectEvent>(); self && self->Init && _client->Self)
        Init(&_client->Self->MyNode(), self->Init->Scaling, nullptr);
    else if (const auto* player = event.As<Net::PlayerObjectEvent>(); player && player->Init)
        Init(Root(player->Crid), player->Init->Scaling, nullptr);
    else if (const auto* npc = event.As<Net::NpcObjectEvent>(); npc && npc->Init)
        Init(Root(npc->Payload.Crid), npc->Init->Scaling, npc->Init.get());
}

void ZelkUnitScaling::Init(const Ref<Engine::Node>& unit, float scaling, const Protocol::Game::FuncNpcInitData* npc)
{
    constexpr float same = 0.0001f;
    if (!unit)
        return;
    scaling = Sane(scaling);
    // A final scale of 0, or one close to the present scale, means that no change is under way.
    const bool changes = npc && IsScale(npc->FinalScale) && npc->FinalScale > ZelkUnitScale::Tolerance
                         && std::abs(npc->FinalScale - scaling) > ZelkUnitScale::Tolerance;
    // A unit that already has the right scale gets no component. One that has a component goes on,
    // because an older change may have to be stopped.
    if (!changes && !unit->Find<ZelkUnitScale>() && std::abs(ScaleOf(*unit) - scaling) <= same)
        return;
    const Ref<ZelkUnitScale> scale = ZelkUnitScale::On(unit);
    // Stops the older change first; then the starting scale is set, from which Begin measures the
    // difference.
    scale->SetEnabled(false);
    scale->Apply(scaling);
    if (changes)
        scale->Begin(npc->ScalingTime, npc->FinalScale);
}

}
