#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <cstdint>
#include <memory>
#include <string>

namespace Zelk::Engine {
class RenderTexture;
class VideoPlayer;
}
namespace Zelk::Engine::Ui {
class RawImage;
}

namespace Zelk::UI {

/// Plays the videos of a class: it greets, then idles, and now and then attacks or shows a skill.
class ZelkW5Character : public Engine::Component {
public:
    static constexpr int32_t Nobody = INT32_MIN;
    static constexpr float FirstAction = 3, CrossFade = 0.3f;    // seconds
    static constexpr float PxPerMetre = 330;
    static inline float StageScale = PxPerMetre;    // units a metre

    Ref<Engine::Ui::RawImage> target;
    float actionEvery = 7;

    bool Show(int32_t profession);    // false: there is no video of it
    void Stop();
    void Restart();    // as if it had just been shown
    void Act();        // an attack or a skill, in turns
    void Refit();      // to the stage

    int32_t Profession() const { return _profession; }
    const std::string& Playing() const { return _playing; }                       // the clip; empty: none
    bool Ready() const { return !_playing.empty() && (_prepared || _poster); }    // there is something to see
    bool VideoPlaying() const { return _prepared; }

    Ref<Engine::Ui::RawImage> _ghost;    // what was seen before, fading out

    void Enable() override;
    void Update() override;
    void LateUpdate() override;
    void Disable() override { _prepared = false; }    // its player stops, too

private:
    void EnsurePlayer();
    void Begin();
    void Play(std::string clip, bool loop);
    void OnPrepared(Engine::VideoPlayer& player);
    void OnFrame(Engine::VideoPlayer& player);
    void OnEnd(Engine::VideoPlayer& player);
    void Fit();
    void FitTo(int width, int height);    // of the picture
    void Ghost();
    void Fade0();
    void LoadPoster();

    Ref<Engine::VideoPlayer> _vp;
    std::shared_ptr<Engine::RenderTexture> _rt;
    std::shared_ptr<Engine::Texture> _poster;    // seen until the first picture is decoded
    Ref<Group> _cg;                              // fades the target in

    int32_t _profession = Nobody;
    std::string _playing, _after;    // clips; _after follows when the present one ends
    bool _prepared = false, _awaitFrame = false, _packed = false;
    double _nextAction = 0;
    uint32_t _turn = 0;

    std::shared_ptr<Engine::RenderTexture> _ghostRt;
};

}
