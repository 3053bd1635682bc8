/*
 * Shows an intro clip once and then a looping one on the target image, through a single player and
 * render texture made by the first Play that finds a clip. Play hides the target and opens a clip,
 * OnPrepared shows the target and starts the player, and OnEnd passes from the intro to the loop.
 * Without an intro the loop starts at once; without a loop the intro simply ends.
 */
#include "UI/Login/ZelkW5Overlay.h"

#include "Base/Files.h"
#include "Engine/Core/Node.h"
#include "Engine/Render/Graphics.h"
#include "Engine/Ui/RawImage.h"
#include "Engine/Video/VideoPlayer.h"
#include "UI/Login/ZelkW5Media.h"
#include "UI/Login/ZelkW5PackedVideo.h"

namespace Zelk::UI {

using Engine::RenderTexture;

namespace {

bool Exists(const std::string& clip) { return !clip.empty() && Base::Files::Exists(ZelkW5Media::OverlayClip(clip)); }

}

void ZelkW5Overlay::Play()
{
    const bool begins = Exists(intro);
    _available = begins || Exists(loop);
    if (target)
        target->SetEnabled(false);    // until the clip is prepared
    if (!_available)
        return;
    const std::string& clip = begins ? intro : loop;
    if (!_vp)
        MakePlayer(clip);
    PlayClip(clip, !begins);
}

void ZelkW5Overlay::MakePlayer(const std::string& clip)
{
    // Settled once, from the first clip, so intro and loop have to be of the same kind. A packed
    // frame is twice as wide: 1600 becomes 3200.
    _packed = ZelkW5PackedVideo::IsPacked(ZelkW5Media::OverlayClip(clip));
    _rt = std::make_shared<RenderTexture>(
        RenderTexture::Description{.Width = _packed ? width * 2 : width, .Height = height, .DepthBits = 0},
        "W5Katman_" + (intro.empty() ? loop : intro));
    Engine::Graphics::Clear(_rt, {0, 0, 0, 0});
    _vp = ZelkW5PackedVideo::AddPlayer(MyNode());
    _vp->Target = _rt;
    _vp->Ready.Subscribe<&ZelkW5Overlay::OnPrepared>(this);
    _vp->Ended.Subscribe<&ZelkW5Overlay::OnEnd>(this);
}

void ZelkW5Overlay::PlayClip(const std::string& name, bool isLoop)
{
    _inLoop = isLoop;
    _vp->Loop = isLoop;
    ZelkW5PackedVideo::Open(*_vp, ZelkW5Media::OverlayClip(name));
}

void ZelkW5Overlay::OnPrepared(Engine::VideoPlayer& player)
{
    ZelkW5PackedVideo::Show(target, _rt, _packed);
    if (target)
        target->SetEnabled(true);
    player.Play();
}

void ZelkW5Overlay::OnEnd(Engine::VideoPlayer&)
{
    if (!_inLoop && Exists(loop))
        PlayClip(loop, true);
}

void ZelkW5Overlay::Stop()
{
    if (_vp)
        _vp->Stop();
    if (target)
        target->SetEnabled(false);
}

bool ZelkW5Overlay::Playing() const { return _vp && _vp->Playing(); }

}
