#include "UI/Login/ZelkW5Character.h"

#include "Base/Files.h"
#include "Base/Log.h"
#include "Engine/Core/Node.h"
#include "Engine/Render/Graphics.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/RawImage.h"
#include "Engine/Video/VideoPlayer.h"
#include "Game/Start/ZelkMobileMode.h"
#include "UI/Login/ZelkW5Media.h"
#include "UI/Login/ZelkW5PackedVideo.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Time.h"

namespace Zelk::UI {

using Engine::RenderTexture;
using Engine::VideoPlayer;
using Engine::Ui::RawImage;

namespace {

constexpr const char *Idle = "bekleme", *Greeting = "secildi", *Attack = "saldiri", *Skill = "beceri";

}

void ZelkW5Character::EnsurePlayer()
{
    if (_vp)
        return;
    _vp = ZelkW5PackedVideo::AddPlayer(MyNode());
    _rt =
        std::make_shared<RenderTexture>(RenderTexture::Description{.Width = 1080, .Height = 1440, .DepthBits = 0}, "W5Karakter");
    _vp->Target = _rt;
    _vp->Ended.Subscribe<&ZelkW5Character::OnEnd>(this);
    _vp->Ready.Subscribe<&ZelkW5Character::OnPrepared>(this);
    _vp->FrameReady.Subscribe<&ZelkW5Character::OnFrame>(this);
}

// ---- what is played

bool ZelkW5Character::Show(int32_t profession)
{
    if (profession == _profession)
        return profession != Nobody;
    if (!ZelkW5Media::HasCharacter(profession)) {
        Stop();
        return false;
    }
    EnsurePlayer();
    Ghost();
    _profession = profession;
    _prepared = false;
    Fade0();
    LoadPoster();
    Begin();
    return true;
}

void ZelkW5Character::Stop()
{
    _profession = Nobody;
    _playing.clear();
    _after.clear();
    _prepared = false;
    Fade0();
    if (_vp)
        _vp->Stop();
    if (_ghost)
        _ghost->SetEnabled(false);
}

void ZelkW5Character::Restart()
{
    if (_profession == Nobody)
        return;
    Ghost();
    Begin();
}

void ZelkW5Character::Begin()
{
    const bool greets = Base::Files::Exists(ZelkW5Media::Clip(_profession, Greeting));
    _after = greets ? Idle : "";
    Play(greets ? Greeting : Idle, !greets);
    _nextAction = ZelkW5Time::Now() + FirstAction;
}

void ZelkW5Character::Act()
{
    if (_profession == Nobody)
        return;
    const bool attacks = _turn++ % 2 == 0;
    _after = Idle;
    Play(attacks ? Attack : Skill, false);
    _nextAction = ZelkW5Time::Now() + actionEvery;
}

void ZelkW5Character::Play(std::string clip, bool loop)
{
    std::string file = ZelkW5Media::Clip(_profession, clip);
    if (!Base::Files::Exists(file)) {
        clip = Idle;
        loop = true;
        file = ZelkW5Media::Clip(_profession, clip);
        if (!Base::Files::Exists(file))
            return;
    }
    _playing = std::move(clip);
    _packed = ZelkW5PackedVideo::IsPacked(file);
    _vp->Loop = loop;
    ZelkW5PackedVideo::Open(*_vp, file);
}

void ZelkW5Character::OnPrepared(VideoPlayer& player)
{
    Fit();
    _prepared = _awaitFrame = true;
    player.TellFrames = true;
    if (!_poster)
        ZelkW5PackedVideo::Show(target, _rt, _packed);
    player.Play();
}

void ZelkW5Character::OnFrame(VideoPlayer& player)
{
    if (!std::exchange(_awaitFrame, false))
        return;
    player.TellFrames = false;
    ZelkW5PackedVideo::Show(target, _rt, _packed);
}

void ZelkW5Character::OnEnd(VideoPlayer& player)
{
    if (player.Loop || _after.empty())
        return;
    const std::string clip = std::exchange(_after, {});
    Play(clip, clip == Idle);
}

/// Its screen was hidden for a while.
void ZelkW5Character::Enable()
{
    if (_profession != Nobody)
        Begin();
}

void ZelkW5Character::Update()
{
    if (_profession != Nobody && _playing == Idle && ZelkW5Time::Now() >= _nextAction)
        Act();
}

void ZelkW5Character::LoadPoster()
{
    _poster = nullptr;
    const auto file = Base::Files::Path(ZelkW5Media::Clip(_profession, Idle)).replace_extension(".png");
    if (!Base::Files::Exists(file))
        return;
    try {
        _poster = Engine::Texture::Open(file.string());
    } catch (...) {
        return Base::Log::Warning("[W5] {0}", Base::Describe(std::current_exception()));
    }
    FitTo(_poster->Width(), _poster->Height());
    ZelkW5PackedVideo::Show(target, _poster, false);
}

// ---- where it stands

void ZelkW5Character::Refit()
{
    if (_vp && _vp->Width() > 0)
        Fit();
}

void ZelkW5Character::Fit()
{
    const int width = _vp->Width(), height = _vp->Height();
    if (width < 1 || height < 1)
        return;
    if (_rt->Width() != width || _rt->Height() != height) {
        _rt->Resize(width, height);
        Engine::Graphics::Clear(_rt, {0, 0, 0, 0});
    }
    FitTo(_packed ? width / 2 : width, height);
}

void ZelkW5Character::FitTo(int width, int height)
{
    if (!target)
        return;
    const bool studio = 3 * width >= 4 * height;    // the figure has room around it, as its framing tells
    const ZelkW5Media::Framing framing = studio ? ZelkW5Media::Frame(_profession) : ZelkW5Media::Framing{};
    const bool framed = framing.Metres > 0;
    const float tall = framed ? framing.Metres * StageScale : 800;
    Box& box = target->Box();
    box.SetSize({tall * float(width) / float(height), tall});
    box.SetPosition({framed ? framing.Offset * StageScale : 0, studio ? 148 - 0.14f * tall : 100});
    if (Game::ZelkMobileMode::On())
        Base::Log::Info("[W5] mobil karakter videosu: {0}x{1} paket {2} studio {3} çerçeve {4:F2} ölçek {5} → ({6:F2}, {7:F2}) @ "
                        "({8:F2}, {9:F2}), sahne ölçeği {10:F2}",
                        _vp->Width(), _vp->Height(), _packed, studio, framing.Metres, StageScale, box.Width(), box.Height(),
                        box.Position().X, box.Position().Y, box.Parent() ? box.Parent()->MyNode().Scale().X : 1);
}

// ---- one picture fades into the next

void ZelkW5Character::Fade0()
{
    if (!target)
        return;
    _cg = target->MyNode().Get<Group>();
    _cg->SetAlpha(0);
}

/// Phones do without the copy of a large picture.
void ZelkW5Character::Ghost()
{
    const float alpha = _cg ? _cg->Alpha() : 1;
    if (ZelkW5Mobil::On() || !target || !target->Enabled() || !target->Texture() || _profession == Nobody || alpha <= 0.01f)
        return;
    const auto& source = target->Texture();
    if (!_ghostRt || _ghostRt->Size() != source->Size())
        _ghostRt = std::make_shared<RenderTexture>(
            RenderTexture::Description{.Width = source->Width(), .Height = source->Height(), .DepthBits = 0}, "W5KarakterEski");
    Engine::Graphics::Copy(source, _ghostRt);
    Node& shown = target->MyNode();
    if (!_ghost) {
        _ghost = Box::Create("KarakterEski", target->Box().Parent())->Add<RawImage>();
        _ghost->PointerTarget = false;
    }
    _ghost->Box().SetPlace(target->Box().Place());
    Node& ghost = _ghost->MyNode();
    ghost.SetSiblingIndex(0);
    ghost.SetSiblingIndex(shown.SiblingIndex() + 1);
    _ghost->SetUv(target->Uv());
    _ghost->SetTexture(_ghostRt);
    _ghost->SetColor({1, 1, 1, alpha});
    _ghost->SetMaterial(target->Material());
    _ghost->SetEnabled(true);
    ghost.SetActive(true);
}

void ZelkW5Character::LateUpdate()
{
    const float step = ZelkW5Time::Delta() / CrossFade;
    if (_cg && _cg->Alpha() < 1 && (Ready() || (_poster && target && target->Texture() == _poster)))
        _cg->SetAlpha(std::min(_cg->Alpha() + step, 1.f));
    if (!_ghost || !_ghost->Enabled())
        return;
    const float alpha = _ghost->Color().A - step;
    if (alpha <= 0)
        _ghost->SetEnabled(false);
    else
        _ghost->SetColor({1, 1, 1, alpha});
}

}
