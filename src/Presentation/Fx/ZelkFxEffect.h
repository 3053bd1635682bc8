#pragma once

#include "Engine/Particles/ParticleSystem.h"
#include "Engine/Render/SkinnedMeshRenderer.h"

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

namespace Zelk::Engine {
class Camera;
}

namespace Zelk::Fx {

using Engine::Color;
using Engine::Node;
using Engine::Ref;
using Engine::Vec3;
using Engine::Vec4;

/// Values at times; between them it goes straight. One value is a constant, none is zero.
struct ZelkFxTrack {
    bool loop = false;
    std::vector<float> t;    // seconds, ascending
    std::vector<Vec4> v;

    bool Animated() const { return t.size() > 1; }
    Vec4 Eval(double time) const;

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("loop", &ZelkFxTrack::loop);
        visit("t", &ZelkFxTrack::t);
        visit("v", &ZelkFxTrack::v);
    }
};

/// A part of an effect: when it is there, how it moves, what it shows. Its parent stands before it.
struct ZelkFxNode {
    std::string name;
    int32_t effectId = 0;
    int32_t parent = -1;         // an index; -1: none
    Ref<Node> refTr, content;    // what moves; what is switched on and off
    float delay = 0;             // after its parent's start
    float forceStop = -1;        // on the parent's clock; 0 or less: never
    float selfDuration = -1;     // of things without particles; 0 or less: as long as the node is there
    Vec3 basePos, baseEuler, baseScale{1, 1, 1}, axis{0, 1, 0};
    float baseAxisAngle = 0;
    ZelkFxTrack pos, rot, scl, axisAngle, alpha, color;
    Color baseTint;
    int32_t billboard = 0;                           // 1: turns to the camera; 2: but stands upright
    float goRadius = 0, goSpeed = 0, goStart = 0;    // on a circle; degrees
    bool shake = false;
    float shakeStart = 0, shakeDur = 0, shakeFreq = 0, shakeRadius = 0;
    Vec3 shakeAmp;
    int32_t shakeAtten = 0;
    Ref<Engine::ParticleSystem> ps;
    std::vector<Ref<Engine::Renderer>> renderers;
    Ref<Engine::SkinnedMeshRenderer> morph;    // its blend shapes are the frames behind the first
    int32_t frames = 0;
    float frameDur = 0, speed = 1, startPos = 0;
    int32_t playMode = 0;    // once, looping, there and back, that looping
    ZelkFxTrack uv;

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("name", &ZelkFxNode::name);
        visit("effectId", &ZelkFxNode::effectId);
        visit("parent", &ZelkFxNode::parent);
        visit("refTr", &ZelkFxNode::refTr);
        visit("content", &ZelkFxNode::content);
        visit("delay", &ZelkFxNode::delay);
        visit("forceStop", &ZelkFxNode::forceStop);
        visit("selfDuration", &ZelkFxNode::selfDuration);
        visit("basePos", &ZelkFxNode::basePos);
        visit("baseEuler", &ZelkFxNode::baseEuler);
        visit("baseScale", &ZelkFxNode::baseScale);
        visit("axis", &ZelkFxNode::axis);
        visit("baseAxisAngle", &ZelkFxNode::baseAxisAngle);
        visit("pos", &ZelkFxNode::pos);
        visit("rot", &ZelkFxNode::rot);
        visit("scl", &ZelkFxNode::scl);
        visit("axisAngle", &ZelkFxNode::axisAngle);
        visit("alpha", &ZelkFxNode::alpha);
        visit("color", &ZelkFxNode::color);
        visit("baseTint", &ZelkFxNode::baseTint);
        visit("billboard", &ZelkFxNode::billboard);
        visit("goRadius", &ZelkFxNode::goRadius);
        visit("goSpeed", &ZelkFxNode::goSpeed);
        visit("goStart", &ZelkFxNode::goStart);
        visit("shake", &ZelkFxNode::shake);
        visit("shakeStart", &ZelkFxNode::shakeStart);
        visit("shakeDur", &ZelkFxNode::shakeDur);
        visit("shakeFreq", &ZelkFxNode::shakeFreq);
        visit("shakeRadius", &ZelkFxNode::shakeRadius);
        visit("shakeAmp", &ZelkFxNode::shakeAmp);
        visit("shakeAtten", &ZelkFxNode::shakeAtten);
        visit("ps", &ZelkFxNode::ps);
        visit("renderers", &ZelkFxNode::renderers);
        visit("morph", &ZelkFxNode::morph);
        visit("frames", &ZelkFxNode::frames);
        visit("frameDur", &ZelkFxNode::frameDur);
        visit("speed", &ZelkFxNode::speed);
        visit("playMode", &ZelkFxNode::playMode);
        visit("startPos", &ZelkFxNode::startPos);
        visit("uv", &ZelkFxNode::uv);
    }
};

/// Plays the effect that it stands on. Pools use an effect again and again: who started a run keeps its generation.
///
/// Most that runs in a battle are particles that need nobody: an effect works out when something of it changes next, and
/// does nothing until then.
class ZelkFxEffect : public Engine::Component {
public:
    int32_t effectId = 0;
    std::string effectName;
    float duration = -1;    // seconds; below 0: endless
    bool autoRestart = false, playOnEnable = false;
    float radius = 3;
    int32_t maxParticles = 0;
    std::vector<ZelkFxNode> nodes;

    void Play();    // from the beginning
    void Stop();    // nothing new appears; it ends when the last particle has gone
    void StopIf(int32_t generation);
    void StopImmediate();    // and tells nobody
    Base::Event<ZelkFxEffect&> Finished;

    int32_t Generation = 0;
    int32_t Use = 0;                         // as Generation, but it stays while the effect restarts by itself
    bool Alive(int32_t generation) const;    // that run goes on, and can be seen
    bool Playing() const { return _playing; }
    bool Stopping() const { return _stopping; }
    double Time0() const { return _t; }    // seconds since Play
    int32_t AliveParticles() const;
    float forceStopAt = -1, killAt = -1;    // when it stops, or is gone at once; 0 or less: never
    float NaturalEnd() { return EndOf(0); }
    float EndOf(int32_t node);    // on its parent's clock; -1: endless, or no such node
    std::string DiagState();

    Ref<Engine::Camera> viewCamera;    // that billboards turn to; unset: CameraProvider's, else the main one
    static inline std::function<Ref<Engine::Camera>()> CameraProvider;
    static Ref<Engine::Camera> GameCamera();    // CameraProvider's, else the main one
    static const Engine::Property BaseColorId, BaseMapStId;

    static void StopEmitting(Engine::ParticleSystem& system);
    static int32_t FrameAt(const ZelkFxNode& node, double local);    // of a morph

    void Update() override;
    void Enable() override;
    void Disable() override { _playing = false; }

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("effectId", &ZelkFxEffect::effectId);
        visit("effectName", &ZelkFxEffect::effectName);
        visit("duration", &ZelkFxEffect::duration);
        visit("autoRestart", &ZelkFxEffect::autoRestart);
        visit("playOnEnable", &ZelkFxEffect::playOnEnable);
        visit("radius", &ZelkFxEffect::radius);
        visit("maxParticles", &ZelkFxEffect::maxParticles);
        visit("nodes", &ZelkFxEffect::nodes);
    }

private:
    struct State {
        bool On = false, Shook = false, Hidden = false, Ended = false;
        bool Dressed = false;    // its renderers have values of ours
        bool Animated = false;
        double Local = 0;    // its own clock
        Color Tint;
        int32_t Frame = -1;    // of the morph
    };

    void Ensure();
    void Begin();
    void PointIntoMyself();
    float ComputeEnd(size_t i) const;
    void Evaluate();
    bool SwitchNode(size_t i);    // returns whether it is there now
    double NextChange() const;
    void Move(const ZelkFxNode& node, double local, const Ref<Engine::Camera>& camera) const;
    void Dress(size_t i);
    void Shake(size_t i);
    void EndIfOver();
    void Finish();
    void HideAll();

    std::vector<State> _states;
    std::vector<float> _ends;
    double _t = 0, _stopT = 0, _nextChange = 0;
    bool _playing = false, _stopping = false;
};

/// An effect of the pool for as long as it is the holder's: through its own restarts, but not once somebody else has got it.
class ZelkFxHeld {
public:
    ZelkFxHeld(const Ref<ZelkFxEffect>& fx = {}) : _fx(fx), _use(fx ? fx->Use : 0) {}

    Ref<ZelkFxEffect> Get() const { return _fx && _fx->Use == _use && _fx->Playing() ? _fx : nullptr; }
    void Stop() const
    {
        if (const Ref<ZelkFxEffect> fx = Get()) {
            fx->autoRestart = false;
            fx->Stop();
        }
    }

private:
    Ref<ZelkFxEffect> _fx;
    int32_t _use;
};

}
