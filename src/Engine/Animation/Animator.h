#pragma once

#include "Engine/Animation/Controller.h"
#include "Engine/Core/Node.h"

#include <memory>
#include <vector>

namespace Zelk::Engine {

class BoundClip;
class FigureBones;
struct BonePlace;

/// Moves the bones below its node as a controller says. Poses are worked out between the routines and the late updates,
/// on all cores; those of figures that nobody sees when somebody asks for a bone.
///
///     animator->SetController(Assets::Load<AnimationController>("Figures/Guard"));
///     animator->SetBool(Kos, true);
///     if (animator->HasState(Saldir1))
///         animator->CrossFade(Saldir1, 0.05f);
class Animator : public Component, public NodeKeeper {
public:
    enum class Cull { Nothing, Transforms };

    float Speed = 1;                 // 0 freezes the pose
    Cull Culling = Cull::Nothing;    // kept and given back: off screen a figure costs nothing, and is right when looked at

    const std::shared_ptr<AnimationController>& Controller() const { return _controller; }
    void SetController(std::shared_ptr<AnimationController> controller);    // begins anew in its first state

    // States go by their hashes.
    bool HasState(int state) const { return _controller && _controller->Find(state) >= 0; }
    void Play(int state, double time = 0);    // at once; in lengths of the clip. One that isn't there changes nothing
    void CrossFade(int state, float seconds, float from = 0);    // begins that many seconds into the clip

    struct StateInfo {
        int Hash = 0;        // 0: none
        double Time = 0;     // in lengths: the whole part counts the loops
        float Length = 0;    // seconds at speed 1
        bool Loops = false;
        bool operator==(const StateInfo&) const = default;
    };
    StateInfo Current() const { return Info(_current); }
    StateInfo Next() const { return Info(_next); }    // while one state fades into another
    bool Fading() const { return _next.State >= 0; }

    bool HasBool(int name) const { return _controller && _controller->FindBool(name) >= 0; }
    bool Bool(int name) const;
    void SetBool(int name, bool value);    // one that isn't there changes nothing

    void Evaluate(float seconds = 0);    // now, not in the next frame

    void Attached() override;
    void Enable() override;
    void Disable() override;
    void Placed() override {}
    void ParentChanged() override {}
    void ChildrenChanged() override;
    Animator();
    ~Animator() override;

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("controller", &Animator::_controller);
        visit("speed", &Animator::Speed);
        visit("culling", &Animator::Culling);
    }

private:
    friend class AnimationStep;
    friend class FigureBones;

    struct Playing {
        int State = -1;
        double Time = 0;
        const BoundClip* Clip = nullptr;
    };
    void Begin();
    StateInfo Info(const Playing& playing) const;
    void Advance(float seconds);    // from here on on any thread
    void Move(Playing& playing, float seconds) const;
    void Sample(BonePlace* into);    // where all bones are now
    void Sample(Playing& playing, BonePlace* into);
    bool HasWeights() const;
    void ApplyWeights();

    std::shared_ptr<AnimationController> _controller;
    std::vector<bool> _bools;
    Playing _current, _next;
    float _fade = 0, _faded = 0;       // seconds
    std::vector<BonePlace> _frozen;    // what a fade that broke off another one begins with
    std::unique_ptr<FigureBones> _bones;
    size_t _place = 0;    // among all that are active
};

/// Puts a figure into a clip's pose, without an animator; one that is active moves it on.
void Sample(const AnimationClip& clip, float seconds, Node& figure);

}
