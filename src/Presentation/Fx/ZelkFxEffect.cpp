/*
 * Plays an effect made of a list of nodes in which parents stand before their children. Ensure
 * first points the records into this copy and works out when each node ends; Begin then resets the
 * run. Each Evaluate walks the list forwards, so a child reads its parent's fresh clock, state and
 * tint, and it switches, moves, colours and shakes what is on. NextChange then tells Update how
 * long it may rest, and EndIfOver decides whether the run ends, restarts or waits for its last
 * particles. Each node has its own clock: its parent's, less its delay.
 */
#include "Presentation/Fx/ZelkFxEffect.h"

#include "Base/Numbers.h"
#include "Engine/Assets/KnownComponent.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Camera.h"
#include "Presentation/Fx/ZelkCameraShake.h"

#include <cmath>
#include <set>

namespace Zelk::Fx {

using Engine::ParticleSystem;
using Engine::Quat;

namespace {

const Engine::KnownComponent<ZelkFxEffect> knownFxEffect;
constexpr float Grace = 0.05f;    // seconds between its duration and its end

// Touches the renderers and leaves the content active, so children and particles below it go on.
// Activate switches the content as a whole. Slots in the list may be null.
void Show(const ZelkFxNode& node, bool on)
{
    for (const auto& renderer : node.renderers)
        if (renderer)
            renderer->SetEnabled(on);
}

void Activate(const ZelkFxNode& node, bool on)
{
    if (node.content)
        node.content->SetActive(on);
}

/// Particles live on, things are gone.
void EndContent(const ZelkFxNode& node)
{
    if (node.ps)
        ZelkFxEffect::StopEmitting(*node.ps);
    else
        Show(node, false);
}

/// Behind the first, which is the mesh itself.
int32_t MorphFrames(const ZelkFxNode& node)
{
    return node.morph && node.morph->Mesh() ? int32_t(node.morph->Mesh()->Data().BlendShapes.size()) : 0;
}

/// Whether it looks different in every frame.
bool IsAnimated(const ZelkFxNode& node)
{
    // A node counted here makes NextChange return 0 while it is on, so the effect is evaluated in
    // every frame. Billboards belong here because the camera can move though the node does not.
    for (const ZelkFxTrack* track : {&node.pos, &node.rot, &node.scl, &node.axisAngle, &node.alpha, &node.color, &node.uv})
        if (track->Animated())
            return true;
    return node.billboard || node.goRadius > 0 || node.morph;
}

Color Times(const Color& a, const Vec4& b) { return {a.R * b.X, a.G * b.Y, a.B * b.Z, a.A * b.W}; }

}

const Engine::Property ZelkFxEffect::BaseColorId("_BaseColor"), ZelkFxEffect::BaseMapStId("_BaseMap_ST");

// ---- tracks

Vec4 ZelkFxTrack::Eval(double time) const
{
    // If the lists differ in length, the shorter one counts.
    const size_t count = std::min(t.size(), v.size());
    if (count <= 1)
        return count ? v[0] : Vec4{};
    const float last = t[count - 1];
    auto x = float(time);
    if (loop && last > 1e-4f) {
        // The remainder is taken from the double, so a clock that has run for long loses no
        // precision. With a last time of 3, 7.5 becomes 1.5, and -1 becomes 2.
        x = float(std::fmod(time, last));
        x += x < 0 ? last : 0;
    }
    if (x <= t[0])
        return v[0];
    if (x >= last)
        return v[count - 1];
    // x lies strictly between the first and the last time here, so there is a key on both sides.
    // Of keys at the same time the last is taken as the start, and the test of the length keeps
    // the division from zero.
    const size_t next = size_t(std::upper_bound(t.begin(), t.begin() + ptrdiff_t(count), x) - t.begin());
    const float length = t[next] - t[next - 1], f = length > 1e-6f ? (x - t[next - 1]) / length : 1;
    const Vec4 &a = v[next - 1], &b = v[next];
    return {a.X + (b.X - a.X) * f, a.Y + (b.Y - a.Y) * f, a.Z + (b.Z - a.Z) * f, a.W + (b.W - a.W) * f};
}

// With 5 frames of 0.1 s at speed 1, starting at 0, a local time of 0.65 gives k = 6. Mode 0 then
// holds frame 4, mode 1 is at frame 1, and modes 2 and 3 are on the way back at frame 2. From k =
// 9 on mode 2 rests at frame 0, while mode 3 begins again at k = 8. The caller must see to it that
// frameDur is not 0.
int32_t ZelkFxEffect::FrameAt(const ZelkFxNode& node, double local)
{
    const int32_t last = node.frames - 1;
    const int32_t k =
        Base::ToInt(std::floor(std::max(local, 0.0) * std::max(node.speed, 0.01f) / node.frameDur + node.startPos * float(last)));
    const auto thereAndBack = [last](int32_t at) { return at <= last ? at : 2 * last - at; };
    switch (node.playMode) {
    case 1: return node.frames > 0 ? (k % node.frames + node.frames) % node.frames : 0;
    case 2: return k <= 2 * last ? thereAndBack(k) : 0;
    case 3: return last < 1 ? 0 : thereAndBack(k % (2 * last));
    default: return std::clamp(k, 0, std::max(last, 0));
    }
}

// ---- a copy of a template

namespace {

/// The node that stands where the other one stands in its effect.
Ref<Node> SamePlace(Node& effect, const Ref<Node>& other)
{
    // Notes the sibling index at each step up to the nearest node with an effect, then walks the
    // same indices down from this one. For the first child of the second child the way is {0, 1},
    // read from its end. This needs both trees to have their children in the same order.
    std::vector<size_t> way;
    const Node* top = other.Get();
    for (; top && !top->Find<ZelkFxEffect>(); top = top->Parent().Get())
        way.push_back(size_t(top->SiblingIndex()));
    // Null, a node outside any effect, and one that is already ours stay as they are, so a second
    // pass changes nothing.
    if (!top || top == &effect)
        return other;
    Ref<Node> mine = &effect;
    for (size_t i = way.size(); mine && i-- > 0;)
        mine = way[i] < mine->ChildCount() ? mine->Child(way[i]) : nullptr;
    return mine;
}

// If the place does not exist in this tree, the reference stays as it was.
template <typename T>
void Retarget(Node& effect, Ref<T>& component)
{
    if (const Ref<Node> node = component ? SamePlace(effect, &component->MyNode()) : nullptr)
        component = node->Find<T>();
}

}

/// References within records still lead into the tree that this one was copied from.
void ZelkFxEffect::PointIntoMyself()
{
    Node& top = MyNode();
    for (ZelkFxNode& node : nodes) {
        node.refTr = SamePlace(top, node.refTr);
        node.content = SamePlace(top, node.content);
        Retarget(top, node.ps);
        Retarget(top, node.morph);
        for (auto& renderer : node.renderers)
            Retarget(top, renderer);
    }
}

// ---- when parts end

void ZelkFxEffect::Ensure()
{
    // The size is the sign that all is prepared. Changing nodes without changing their number
    // leaves the old ends and flags in use.
    if (_states.size() == nodes.size())
        return;
    // This has to come before anything is switched, or the effect would switch the tree that it
    // was copied from.
    PointIntoMyself();
    _states.assign(nodes.size(), {});
    _ends.assign(nodes.size(), 0);
    for (size_t i = nodes.size(); i-- > 0;)    // children first
        _ends[i] = ComputeEnd(i);
    for (size_t i = 0; i < nodes.size(); i++)
        _states[i].Animated = IsAnimated(nodes[i]);
}

// The result is on the parent's clock, while the ends of the children are on this node's own,
// hence the delay added last. Particles with a start delay of 0.5, a duration of 2 and a lifetime
// of 1 give 3.5; a child that ends at 4 makes it 4; a delay of 1 makes it 5; a forceStop of 3 cuts
// it to 3.
float ZelkFxEffect::ComputeEnd(size_t i) const
{
    static const std::set<int32_t> loopContainers{55144, 80587, 56012, 56031, 56035, 56036};
    constexpr float endless = -1;
    const ZelkFxNode& node = nodes[i];
    const float cut = node.forceStop > 0 ? node.forceStop : endless;

    // Unset means that the node shows nothing itself, which is not the same as endless.
    std::optional<float> content;
    if (node.ps) {
        const auto& settings = node.ps->Settings();
        content = settings.Looping
                      ? endless
                      : std::max(0.0f, settings.StartDelay.Largest() + settings.Duration + settings.Lifetime.Largest());
    } else if (!node.renderers.empty()) {
        content = node.selfDuration > 0 ? node.selfDuration : endless;
    }
    bool hasChildren = false;
    for (size_t k = i + 1; k < nodes.size(); k++)
        if (nodes[k].parent == int32_t(i)) {
            hasChildren = true;
            const float before = content.value_or(0);
            // One endless child is enough to make the content endless.
            content = before < 0 || _ends[k] < 0 ? endless : std::max(before, _ends[k]);
        }
    // For these ids the ends of the children do not count: the node lasts until its forceStop, or
    // without end.
    if (hasChildren && loopContainers.contains(node.effectId))
        return cut;

    float moves = 0;
    // Looping tracks have no end to wait for and are left out.
    for (const ZelkFxTrack* track : {&node.pos, &node.rot, &node.scl, &node.axisAngle, &node.alpha, &node.color})
        if (track->Animated() && !track->loop)
            moves = std::max(moves, track->t.back());
    if (moves <= 0 && content && *content <= 0)
        return cut;
    // A movement that ends also ends content that is endless: a mesh without selfDuration that
    // moves for 2 s ends at 2, as -1 loses against it.
    const float end = (moves > 0 ? std::max(moves, content.value_or(0)) : content.value_or(0)) + node.delay;
    return node.forceStop > 0 ? std::min(end, node.forceStop) : end;
}

float ZelkFxEffect::EndOf(int32_t node)
{
    Ensure();
    return node >= 0 && size_t(node) < _ends.size() ? _ends[size_t(node)] : -1;
}

// ---- playing

void ZelkFxEffect::Enable()
{
    if (playOnEnable)
        Play();
}

// Use grows here and not in Begin, so a restart by autoRestart gives a new Generation but leaves a
// ZelkFxHeld valid.
void ZelkFxEffect::Play()
{
    Use++;
    Begin();
}

void ZelkFxEffect::Begin()
{
    Ensure();
    _playing = true;
    _stopping = false;
    Generation++;
    _t = 0;
    if (forceStopAt <= 0)
        forceStopAt = -1;
    HideAll();
    for (size_t i = 0; i < nodes.size(); i++) {
        // Dressed survives so that Dress can still put the plain colour back on renderers tinted
        // by the last run. Animated survives because only Ensure works it out.
        _states[i] = {.Dressed = _states[i].Dressed, .Animated = _states[i].Animated};    // a colour has to be taken off
        // The new state no longer knows which frame was shown last, so all weights are cleared.
        for (int32_t frame = 1; frame <= MorphFrames(nodes[i]); frame++)
            nodes[i].morph->SetBlendWeight(size_t(frame - 1), 0);
    }
    // Shows the first moment at once, and replaces the _nextChange of the run before.
    Evaluate();
}

void ZelkFxEffect::Stop()
{
    if (!_playing || _stopping)
        return;
    // From now on Update evaluates in every frame, since nobody can tell beforehand when the last
    // particle goes. _stopT starts the time limit in EndIfOver.
    _stopping = true;
    _stopT = _t;
    for (size_t i = 0; i < nodes.size(); i++)
        if (nodes[i].ps || (nodes[i].content && _states[i].On))
            EndContent(nodes[i]);
}

// A caller whose run is over cannot stop the run of the next one.
void ZelkFxEffect::StopIf(int32_t generation)
{
    if (Alive(generation))
        Stop();
}

void ZelkFxEffect::StopImmediate()
{
    // Needed even if it has never played: HideAll follows the references, which must lead into
    // this tree first.
    Ensure();
    _playing = _stopping = false;
    HideAll();
}

bool ZelkFxEffect::Alive(int32_t generation) const { return Generation == generation && _playing && MyNode().Active(); }

void ZelkFxEffect::StopEmitting(ParticleSystem& system)
{
    system.AlwaysSimulate = true;    // who lives ends in time, seen or not
    system.StopEmitting();
}

// Leaves _states alone, so On may still be set afterwards. Begin clears it, or SwitchNode would
// see no change and start nothing.
void ZelkFxEffect::HideAll()
{
    for (const ZelkFxNode& node : nodes)
        Activate(node, false);
}

void ZelkFxEffect::Update()
{
    if (!_playing)
        return;
    _t += Engine::Time::Delta();
    const auto isOver = [this](float end) { return end > 0 && _t >= end; };
    if (_t >= _nextChange || _stopping || isOver(forceStopAt) || isOver(killAt))
        Evaluate();
}

Ref<Engine::Camera> ZelkFxEffect::GameCamera()
{
    const Ref<Engine::Camera> provided = CameraProvider ? CameraProvider() : nullptr;
    return provided ? provided : Engine::Camera::Main();
}

void ZelkFxEffect::Evaluate()
{
    const Ref<Engine::Camera> camera = viewCamera ? viewCamera : GameCamera();
    for (size_t i = 0; i < nodes.size(); i++) {
        const ZelkFxNode& node = nodes[i];
        if (!SwitchNode(i))
            continue;
        State& state = _states[i];
        // Comes before Shake, which fires from the place where the node is by then.
        Move(node, state.Local, camera);
        Dress(i);
        // Hides the things but leaves the node on, so its children play on.
        if (!node.ps && !node.renderers.empty() && node.selfDuration > 0 && state.Local > node.selfDuration && !state.Hidden) {
            state.Hidden = true;
            Show(node, false);
        }
        Shake(i);
    }
    _nextChange = NextChange();
    // Comes last because it may call Begin, which resets the states that the loop works with.
    EndIfOver();
}

/// In effect time.
double ZelkFxEffect::NextChange() const
{
    constexpr float early = 0.001f;    // so that no rounding makes it a frame late
    if (!_states.empty() && _states[0].Ended)
        return 0;    // its last particle may go at any time
    // Once duration and Grace have passed this is 0, so every frame checks whether the last
    // particles are gone.
    float wait = duration < 0 ? std::numeric_limits<float>::max() : std::max(float(duration + Grace - _t), 0.0f);
    for (size_t i = 0; i < nodes.size(); i++) {
        const ZelkFxNode& node = nodes[i];
        const State& state = _states[i];
        if (state.On && state.Animated)
            return 0;
        // All clocks run equally fast, so a difference on any of them is also one in effect time.
        // Times already past are skipped. A node with a delay of 2 has a Local of -1.5 at 0.5 s,
        // which gives a wait of 1.5 and a result of 1.999.
        const auto until = [&](float time, double clock) {
            if (time >= clock)
                wait = std::min(wait, float(time - clock));
        };
        const double clock = state.Local + node.delay;    // its parent's
        until(0, state.Local);
        until(_ends[i], clock);
        until(node.forceStop, clock);
        until(node.selfDuration, state.Local);
        if (node.shake && !state.Shook)
            until(node.shakeStart, state.Local);
    }
    return _t + wait - early;
}

int32_t ZelkFxEffect::AliveParticles() const
{
    int32_t sum = 0;
    for (size_t i = 0; i < _states.size(); i++)
        if (_playing && _states[i].On && nodes[i].ps)
            sum += nodes[i].ps->Count();
    return sum;
}

bool ZelkFxEffect::SwitchNode(size_t i)
{
    const ZelkFxNode& node = nodes[i];
    State& state = _states[i];
    // A parent that does not stand before its child counts as none, and the node runs on the
    // effect's clock.
    const State* parent = node.parent >= 0 && size_t(node.parent) < i ? &_states[size_t(node.parent)] : nullptr;
    const double clock = parent ? parent->Local : _t;
    const float end = _ends[i];
    state.Local = clock - node.delay;
    // There are two ways to go. At its end a node stops emitting and stays on; at forceStop it is
    // switched off with its particles. If both fall together, forceStop wins.
    const bool ending = (parent && parent->Ended) || (end > 0 && clock >= end && (node.forceStop <= 0 || end < node.forceStop));
    const bool wanted = (!parent || parent->On) && state.Local >= 0 && (node.forceStop <= 0 || clock < node.forceStop);
    if (ending && !std::exchange(state.Ended, true))
        EndContent(node);
    // A node that is not on yet when its parent ends does not appear any more.
    const bool on = wanted && (!ending || state.On);    // what ends stays until its particles are gone
    if (on == state.On)
        return on;
    state.On = on;
    if (on) {
        // Its renderers may still be off from EndContent or from selfDuration in an earlier run.
        state.Hidden = false;
        Show(node, true);
    }
    Activate(node, on);
    if (on && node.ps) {
        // One animated node anywhere in the effect is enough to prevent this, even if it is not an
        // ancestor of the system.
        if (std::ranges::none_of(_states, &State::Animated))
            node.ps->Ride(&MyNode());
        // Particles left from an earlier run would otherwise show up in this one.
        node.ps->Clear();
        node.ps->Play();
    }
    return on;
}

void ZelkFxEffect::Move(const ZelkFxNode& node, double local, const Ref<Engine::Camera>& camera) const
{
    if (!node.refTr)
        return;
    // Where one half of a value is animated and the other is not, the base value fills in. A
    // circle without a pos track thus goes round basePos.
    const auto at = [&](const ZelkFxTrack& track, const Vec3& otherwise) {
        const Vec4 value = track.Animated() ? track.Eval(local) : Vec4{otherwise.X, otherwise.Y, otherwise.Z, 0};
        return Vec3{value.X, value.Y, value.Z};
    };
    Node& place = *node.refTr;
    if (node.pos.Animated() || node.goRadius > 0) {
        Vec3 position = at(node.pos, node.basePos);
        if (node.goRadius > 0) {
            // With goStart 90 and goSpeed 180 the angle after 1 s is 270 degrees, which is an
            // offset of -goRadius along Z.
            const auto angle = float(std::fmod(node.goStart + local * node.goSpeed, 360) * M_PI / 180);
            position = position + Vec3{std::cos(angle) * node.goRadius, 0, std::sin(angle) * node.goRadius};
        }
        place.SetPosition(position);
    }
    if (node.rot.Animated() || node.axisAngle.Animated()) {
        const float angle = node.axisAngle.Animated() ? node.axisAngle.Eval(local).X : node.baseAxisAngle;
        place.SetRotation(Quat::Euler(at(node.rot, node.baseEuler)) * Quat::AngleAxis(angle, node.axis));
    }
    if (node.scl.Animated())
        place.SetScale(at(node.scl, {}));
    // Comes after the rotation above and replaces it.
    if (!node.billboard || !camera)
        return;
    Vec3 away = place.WorldPosition() - camera->MyNode().WorldPosition();
    if (node.billboard == 2)
        away.Y = 0;
    // There is no direction to look in if the camera is at the place or, for an upright one,
    // straight above or below it.
    if (away.Length() > 1e-3f)
        place.SetWorldRotation(Quat::Look(away));
}

/// Colours, texture offsets, morphs.
void ZelkFxEffect::Dress(size_t i)
{
    const ZelkFxNode& node = nodes[i];
    State& state = _states[i];
    const double local = state.Local;
    Vec4 tint{node.baseTint.R, node.baseTint.G, node.baseTint.B, node.baseTint.A};
    if (node.color.Animated()) {
        const Vec4 color = node.color.Eval(local);
        tint = {color.X, color.Y, color.Z, tint.W};
    }
    if (node.alpha.Animated())
        tint.W = node.alpha.Eval(local).X;
    // Tints multiply down the tree: a parent with alpha 0.5 and a child with 0.5 give 0.25.
    state.Tint = Times(node.parent >= 0 && size_t(node.parent) < i ? _states[size_t(node.parent)].Tint : Color(), tint);

    // FrameAt divides by frameDur, hence the test.
    if (node.morph && node.frames >= 2 && node.frameDur > 0)
        if (const int32_t frame = FrameAt(node, local), before = std::exchange(state.Frame, frame); frame != before) {
            const auto weigh = [&](int32_t of, float weight) {
                if (of >= 1 && of <= MorphFrames(node))
                    node.morph->SetBlendWeight(size_t(of - 1), weight);
            };
            // Frame 0 is the mesh with all weights at 0, and frame n is shape n - 1 at 100. From
            // frame 2 to 3, shape 1 goes to 0 and shape 2 to 100. The -1 of a new run is ignored.
            weigh(before, 0);
            weigh(frame, 100);
        }

    const bool dresses = state.Tint != Color() || node.uv.Animated();
    // Plain renderers are left untouched, except once after a tint, to write the plain colour over
    // it.
    if (!std::exchange(state.Dressed, dresses) && !dresses)
        return;
    for (const auto& renderer : node.renderers)
        if (renderer) {
            Engine::PropertyBlock& block = renderer->EditBlock();
            block.SetColor(BaseColorId, state.Tint);
            if (node.uv.Animated()) {
                const Vec4 offset = node.uv.Eval(local);
                block.SetVector(BaseMapStId, {1, 1, offset.X, -offset.Y});
            }
        }
}

void ZelkFxEffect::Shake(size_t i)
{
    const ZelkFxNode& node = nodes[i];
    // Fires once in a run, as Begin clears Shook. The time is on the node's own clock.
    if (!node.shake || _states[i].Shook || _stopping || _states[i].Local < node.shakeStart)
        return;
    _states[i].Shook = true;
    const Node& place = node.refTr ? *node.refTr : MyNode();
    ZelkCameraShake::Fire(node.shakeAtten, place.WorldPosition(), node.shakeAmp, node.shakeDur, node.shakeFreq, node.shakeRadius);
}

// ---- the end

void ZelkFxEffect::EndIfOver()
{
    constexpr float longestStop = 6, longestRest = 8;
    // Stop sets _stopping, which the lines below already take into account.
    if (forceStopAt > 0 && _t >= forceStopAt)
        Stop();
    if (killAt > 0 && _t >= killAt)
        return Finish();
    const bool ending = _stopping || (!_states.empty() && _states[0].Ended);
    const auto particlesLive = [this] {
        for (size_t i = 0; i < nodes.size(); i++)
            if (_states[i].On && nodes[i].ps && nodes[i].ps->Alive())
                return true;
        return false;
    };
    // With a duration of 2 the effect is over from 2.05 s on, as soon as no particle lives. After
    // 10 s it is over even if some do.
    const bool over = (ending || (duration >= 0 && _t >= duration + Grace)) && !particlesLive();
    const bool overdue = duration >= 0 && _t > duration + longestRest;
    if (over || overdue) {
        // A restart does not raise Finished. After Stop there is none, whatever autoRestart says.
        if (autoRestart && !_stopping)
            Begin();
        else
            Finish();
    } else if (_stopping && _t > _stopT + longestStop) {
        Finish();
    }
}

void ZelkFxEffect::Finish()
{
    _playing = false;
    HideAll();
    // Raised last, so a handler finds the effect at rest, and if it calls Play nothing here undoes
    // that.
    Finished.RaiseGuarded("ZelkFxEffect", *this);
}

// Names up to six nodes whose particles still live, which are what keeps an effect from ending.
std::string ZelkFxEffect::DiagState()
{
    constexpr int most = 6;
    Ensure();
    std::string text =
        Base::Format("t={0:0.##} oynuyor={1} durduruluyor={2} kök_bitti={3} doğal_bitiş={4:0.##} süre={5:0.##} yeniden={6}", _t,
                     _playing, _stopping, !_states.empty() && _states[0].Ended, NaturalEnd(), duration, autoRestart);
    int told = 0;
    for (size_t i = 0; i < nodes.size() && told < most; i++) {
        const auto& ps = nodes[i].ps;
        if (!ps || !ps->Alive())
            continue;
        told++;
        text += Base::Format(" | düğüm {0} '{1}' açık={2} bitti={3} etkin={4} parçacık={5} yayıyor={6} döngü={7} bitiş={8:0.##}",
                             int32_t(i), nodes[i].name, _states[i].On, _states[i].Ended, ps->MyNode().Active(), ps->Count(),
                             ps->Emitting(), ps->Settings().Looping, _ends[i]);
    }
    return text;
}

}
