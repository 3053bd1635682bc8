#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

namespace Zelk::Engine {
class RenderTexture;
class VideoPlayer;
}
namespace Zelk::Engine::Ui {
class RawImage;
}

namespace Zelk::UI {

/// Plays a video over a screen, once, and then another one for as long as it is wanted.
class ZelkW5Overlay : public Engine::Component {
public:
    Ref<Engine::Ui::RawImage> target;    // hidden while there is nothing to see
    std::string intro, loop;             // either may be empty
    int32_t width = 1600, height = 560;

    void Play();
    void Stop();
    bool Available() const { return _available; }    // as the last Play has found
    bool Playing() const;

private:
    void PlayClip(const std::string& name, bool isLoop);
    void MakePlayer(const std::string& clip);
    void OnPrepared(Engine::VideoPlayer& player);
    void OnEnd(Engine::VideoPlayer& player);

    Ref<Engine::VideoPlayer> _vp;
    std::shared_ptr<Engine::RenderTexture> _rt;
    bool _available = false, _inLoop = false, _packed = false;
};

}
