/*
 * Moves animators through their states and has their poses worked out. Play, CrossFade and SetBool
 * change the state; once a frame AnimationStep carries all active animators on. It first hands out
 * rows for the visible figures on one thread, then advances and poses on several, and sets blend
 * shape weights last, on one thread again. Evaluate does this for a single animator at once. All
 * of them meet in the list of Everybody, in which each active animator knows its own place.
 */
#include "Engine/Animation/Animator.h"

#include "Engine/Animation/FigureBones.h"
#include "Engine/Assets/KnownComponent.h"
#include "Engine/Core/Parallel.h"
#include "Engine/Core/Time.h"
#include "Engine/Core/World.h"
#include "Engine/Render/Device/Recorder.h"
#include "Engine/Render/SkinnedMeshRenderer.h"

#include <atomic>

namespace Zelk::Engine {

namespace {

// Made with new and never destroyed, so an animator that goes away while the program ends still
// finds the list.
std::vector<Animator*>& Everybody()    // who is active
{
    static auto& animators = *new std::vector<Animator*>();
    return animators;
}

/// The place in a clip, 0 .. 1, after so many lengths of it.
float ShareOf(const AnimationClip& clip, double time)
{
    // In lengths of the clip: 2.25 is 0.25 for a clip that loops and 1 for one that doesn't. A
    // loop played backwards works too: -0.25 gives 0.75.
    return float(clip.Loops ? time - std::floor(time) : std::clamp(time, 0.0, 1.0));
}

/// The value of one moving target at a share of the clip.
template <typename Value>
Value At(const AnimationClip& clip, const AnimationClip::Channel<Value>& channel, size_t target, float share)
{
    // With 31 frames a share of 0.25 is place 7.5: halfway between frames 7 and 8. At share 1 both
    // frames are the last one. FrameCount must be at least 1, or the subtraction wraps around.
    const float at = std::clamp(share, 0.0f, 1.0f) * float(clip.FrameCount - 1);
    const size_t frame = std::min(size_t(at), size_t(clip.FrameCount - 1)),
                 next = std::min(frame + 1, size_t(clip.FrameCount - 1));
    // Frames lie one after another, with a value for each moving target: with 4 of them, target 2
    // of frame 7 is at 7 * 4 + 2 = 30.
    const Value &a = channel.Frames[frame * channel.Moving.size() + target],
                &b = channel.Frames[next * channel.Moving.size() + target];
    if constexpr (std::is_same_v<Value, Quat>)
        return Slerp(a, b, at - float(frame));
    else
        return a + (b - a) * (at - float(frame));
}

template <typename Value, typename Set>
void Each(const AnimationClip& clip, const AnimationClip::Channel<Value>& channel, float share, Set set)
{
    for (size_t i = 0; i < channel.Still.size(); i++)
        set(channel.Still[i], channel.Values[i]);
    for (size_t i = 0; i < channel.Moving.size(); i++)
        set(channel.Moving[i], At(clip, channel, i, share));
}

void SetWeights(const AnimationClip& clip, float share, Node& figure, float part = 1)
{
    Each(clip, clip.Weights, share, [&](uint16_t target, float weight) {
        const AnimationClip::BlendShape& shape = clip.BlendShapes.at(target);
        const Ref<Node> node = figure.FindDeep(clip.Targets.at(shape.Target));
        const Ref<SkinnedMeshRenderer> renderer = node ? node->Find<SkinnedMeshRenderer>() : nullptr;
        if (const int number = renderer ? renderer->BlendShape(shape.Name) : -1; number >= 0) {
            const float before = renderer->BlendWeight(size_t(number));
            // Goes only a part of the way from the present weight, which lets a second clip be
            // mixed over a first: 80 drawn to 20 with part 0.25 becomes 65. The first clip
            // therefore has to come with part 1.
            renderer->SetBlendWeight(size_t(number), before + (weight - before) * part);
        }
    });
}

}

Animator::Animator() = default;
Animator::~Animator() = default;

// ---- coming and going

void Animator::Attached()
{
    if (!MyNode().Keeper)
        MyNode().Keeper = this;
}

void Animator::Enable()
{
    _place = Everybody().size();
    Everybody().push_back(this);
    if (const Ref<Node> parent = MyNode().Parent())    // one above may have moved these bones
        if (const Ref<Animator> above = parent->FindAbove<Animator>())
            above->ChildrenChanged();
    Begin();
}

void Animator::Disable()
{
    // The last animator moves into the gap, so leaving costs the same however many there are, but
    // the order of the list isn't kept. It also works when this one is the last.
    Everybody()[_place] = Everybody().back();
    Everybody()[_place]->_place = _place;
    Everybody().pop_back();
    if (_bones)
        _bones->Release();
}

void Animator::ChildrenChanged()
{
    // Only a mark: the next AnimationStep searches the bones again before it hands out rows, so
    // many changes in a frame cost one search.
    if (_bones)
        _bones->Lost = true;
}

void Animator::SetController(std::shared_ptr<AnimationController> controller)
{
    if (controller == _controller)
        return;
    _controller = std::move(controller);
    // State numbers, bound clips and bools mean something only with the old controller. Clearing
    // the bools makes the resize in Begin fill them with false.
    _current = _next = {};
    _frozen.clear();
    _bools.clear();
    Begin();
}

void Animator::Begin()
{
    // A controller set on an inactive animator waits here: Enable calls Begin again.
    if (!Active())
        return;
    if (!_controller) {
        _bones = nullptr;
        return;
    }
    _bools.resize(_controller->Bools().size());
    // A state that Play chose before the animator became active stays.
    if (_current.State < 0)
        _current.State = 0;
    if (!_bones)
        _bones = std::make_unique<FigureBones>(*this);
    _bones->Find();
}

// ---- states

void Animator::Play(int state, double time)
{
    const int number = _controller ? _controller->Find(state) : -1;
    if (number < 0)
        return;
    _current = {number, time};
    _next = {};
    _frozen.clear();
    if (_bones)
        _bones->Expire();
}

void Animator::CrossFade(int state, float seconds, float from)
{
    const int number = _controller ? _controller->Find(state) : -1;
    if (number < 0)
        return;
    // From seconds to lengths of the clip: 0.5 seconds into a state of 2 seconds is 0.25.
    const double time = from / _controller->States()[size_t(number)].Length();
    if (seconds <= 0)
        return Play(state, time);
    // Only two states can be mixed, so a fade that breaks off another starts from the pose of this
    // moment and doesn't jump. The pose has to be taken before _next changes, because it is still
    // a mix with the old one.
    if (Fading() && _bones && Active()) {
        const std::span<const BonePlace> now = _bones->Places();
        _frozen.assign(now.begin(), now.end());
    }
    _next = {number, time};
    _fade = seconds;
    _faded = 0;
}

Animator::StateInfo Animator::Info(const Playing& playing) const
{
    if (playing.State < 0 || !_controller)
        return {};
    const AnimationController::State& state = _controller->States()[size_t(playing.State)];
    return {state.Hash, playing.Time, state.Length(), state.Plays && state.Plays->Loops};
}

bool Animator::Bool(int name) const
{
    const int number = _controller ? _controller->FindBool(name) : -1;
    return number >= 0 && size_t(number) < _bools.size() && _bools[size_t(number)];
}

void Animator::SetBool(int name, bool value)
{
    const int number = _controller ? _controller->FindBool(name) : -1;
    if (number < 0)
        return;
    // While the animator is inactive, Begin may not have sized the list yet.
    _bools.resize(_controller->Bools().size());
    _bools[size_t(number)] = value;
}

// ---- time

void Animator::Move(Playing& playing, float seconds) const
{
    playing.Time += seconds / _controller->States()[size_t(playing.State)].Length();
}

void Animator::Advance(float seconds)
{
    // Speed scales fades as well, so at 0 they stand still. The absolute value below lets a fade
    // come to its end even when the speed is negative.
    seconds *= Speed;
    Move(_current, seconds);
    if (Fading()) {
        Move(_next, seconds);
        _faded += std::abs(seconds);
        if (_faded >= _fade) {
            // The new state takes over with the time it has gathered during the fade. Clearing
            // _next ends the fading; the ways out of the new state are looked at from the next
            // call on.
            _current = std::exchange(_next, {});
            _frozen.clear();
        }
        return;
    }
    const AnimationController::State& state = _controller->States()[size_t(_current.State)];
    // A condition below 0 means that the way doesn't ask for one.
    const auto is = [&](int condition, bool wanted) { return condition < 0 || _bools[size_t(condition)] == wanted; };
    // The first way that fits wins, so their order is their rank. Links and Next run side by side:
    // the numbers are in one, After and Fade in the other. After counts in lengths: 0.9 opens a
    // state of 2 seconds after 1.8, and 3 lets a loop run three times.
    for (size_t i = 0; i < state.Links.size(); i++) {
        const AnimationController::State::Link& link = state.Links[i];
        if (!is(link.When, true) || !is(link.Unless, false) || _current.Time < state.Next[i].After)
            continue;
        _next = {int(link.To)};
        // Never 0, as the share of a fade is _faded / _fade.
        _fade = std::max(state.Next[i].Fade, 0.0001f);
        _faded = 0;
        return;
    }
}

void Animator::Evaluate(float seconds)
{
    if (!_bones || !Active())
        return;
    // Even with 0 seconds this can start a fade, if the conditions of a way hold.
    Advance(seconds);
    _bones->Expire();
    ApplyWeights();
}

// ---- the pose

void Animator::Sample(Playing& playing, BonePlace* into)
{
    const std::shared_ptr<AnimationClip>& clip = _controller->States()[size_t(playing.State)].Plays;
    // The figure's own places are the rest pose if there are such, otherwise those of its kind. A
    // state without a clip shows just this pose.
    const std::span<const BonePlace> own = _bones->Own(), rest = own.empty() ? std::span(_bones->Kind().Rest()) : own;
    if (!clip) {
        std::copy(rest.begin(), rest.end(), into);
        return;
    }
    // The binding is kept from frame to frame and looked up again only when the state plays
    // another clip, as after AnimationController::Replace.
    if (!playing.Clip || &playing.Clip->Clip() != clip.get())
        playing.Clip = &_bones->Kind().Bind(clip);
    playing.Clip->Sample(ShareOf(*clip, playing.Time), own, into);
}

void Animator::Sample(BonePlace* into)
{
    const size_t count = _bones->Kind().BoneCount();
    // A frozen pose with another number of bones no longer fits the figure; the current state is
    // sampled instead.
    if (_frozen.size() == count && count)
        std::copy(_frozen.begin(), _frozen.end(), into);
    else
        Sample(_current, into);
    if (!Fading())
        return;
    // One buffer for each thread, because poses are worked out on several at once; it grows and is
    // then used again.
    thread_local std::vector<BonePlace> next;
    if (next.size() < count + 1)
        next.resize(count + 1);
    Sample(_next, next.data());
    const float share = std::clamp(_faded / _fade, 0.0f, 1.0f);
    // Eases in and out: a quarter of the time gives a share of 0.156, half of it 0.5.
    Mix(into, next.data(), count, share * share * (3 - 2 * share));
}

bool Animator::HasWeights() const
{
    const auto has = [&](const Playing& playing) {
        const AnimationClip* const clip = playing.State < 0 ? nullptr : _controller->States()[size_t(playing.State)].Plays.get();
        return clip && !clip->BlendShapes.empty();
    };
    return has(_current) || has(_next);
}

void Animator::ApplyWeights()
{
    const auto apply = [&](const Playing& playing, float part) {
        const auto& clip = _controller->States()[size_t(playing.State)].Plays;
        if (clip && !clip->BlendShapes.empty())
            SetWeights(*clip, ShareOf(*clip, playing.Time), MyNode(), part);
    };
    // The order matters: the current state sets its weights in full, and the next one draws them
    // towards its own.
    apply(_current, 1);
    if (Fading())
        apply(_next, std::min(_faded / _fade, 1.0f));
}

void Sample(const AnimationClip& clip, float seconds, Node& figure)
{
    // Not wrapped around: beyond the end even a looping clip stays in its last frame. A clip
    // without length shows its first.
    const float share = clip.Length > 0 ? seconds / clip.Length : 0;
    // In the order of the clip's targets, so that a channel's target number is the index here.
    // Names that aren't found stay as null and are passed over.
    std::vector<Ref<Node>> nodes;
    for (const std::string& target : clip.Targets)
        nodes.push_back(figure.FindDeep(target));
    const auto set = [&](const auto& channel, auto setter) {
        Each(clip, channel, share, [&](uint16_t target, const auto& value) {
            if (Node* const node = nodes.at(target).Get())
                (node->*setter)(value);
        });
    };
    set(clip.Positions, &Node::SetPosition);
    set(clip.Rotations, &Node::SetRotation);
    set(clip.Scales, static_cast<void (Node::*)(const Vec3&)>(&Node::SetScale));
    SetWeights(clip, share, figure);
}

// ---- each frame

class AnimationStep {
public:
    static void Run()
    {
        constexpr size_t AtOnce = 32;
        const std::vector<Animator*>& all = Everybody();
        Device::Recorder& recorder = Device::Recorder::Get();

        // Kept between frames to save the allocation. A figure that isn't seen has None.
        static auto& firsts = *new std::vector<uint32_t>();    // of the rows of those that are seen
        firsts.assign(all.size(), Device::None);
        size_t rows = 0;
        // On one thread, since each figure's start depends on the rows before it: 20 rows, an
        // unseen figure and 35 rows give 0, None and 20, and a block of 55. With its own range for
        // each, the threads can write side by side without a lock.
        for (size_t i = 0; i < all.size(); i++) {
            FigureBones* const bones = all[i]->_bones.get();
            if (bones && bones->Lost)
                Base::Guard::Run(all[i]->MyNode().Name, [&] { bones->Find(); });
            if (!bones || !bones->Seen())
                continue;
            firsts[i] = uint32_t(rows);
            rows += bones->RowCount();
        }
        const uint32_t list = recorder.ListCount(), first = recorder.List.AddBlock(rows);
        Vec4* const into = rows ? &recorder.List.Uniforms[first] : nullptr;

        const float passed = Time::Delta();
        std::atomic<bool> anyWeights = false;
        const auto work = [&](size_t from, size_t end) {
            for (size_t i = from; i < end; i++)
                Base::Guard::Run("Animator", [&] {
                    Animator& animator = *all[i];
                    if (!animator._bones)
                        return;
                    animator.Advance(passed);
                    if (animator.HasWeights())
                        anyWeights = true;
                    if (firsts[i] != Device::None)
                        return animator._bones->Pose(list, first + firsts[i], into + firsts[i]);
                    animator._bones->Expire();
                    if (animator._bones->Asked())    // hidden, but effects hang on it
                        animator._bones->Places();
                });
        };
        Parallel::Run(all.size(), AtOnce, std::ref(work));
        // Weights are set after the parallel part, because they reach into nodes and renderers,
        // which the threads leave alone here. The loop runs over a copy, so its iterators survive
        // a change of the list.
        if (anyWeights)
            for (Animator* animator : std::vector(all))
                if (animator->_bones && animator->HasWeights())
                    Base::Guard::Run("Animator", [&] { animator->ApplyWeights(); });
    }
};

namespace {
const FrameStep step("Animation", "Animators", {}, &AnimationStep::Run);
const KnownComponent<Animator> known;
}

}
