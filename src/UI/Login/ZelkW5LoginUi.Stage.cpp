// The picture behind the screens, and the character who stands before it.

#include "UI/Login/ZelkW5LoginUi.h"
#include "Engine/Render/RenderTexture.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/RawImage.h"
#include "Engine/Ui/RectMask.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Start/ZelkMobileMode.h"
#include "Game/Units/ZelkCharacterPreview.h"
#include "UI/Login/ZelkW5Character.h"
#include "UI/Login/ZelkW5Media.h"
#include "UI/Login/ZelkW5Overlay.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5Motion.h"
#include "UI/W5Kit/ZelkW5Time.h"

#include <numbers>

namespace Zelk::UI {

using Game::ZelkCharacterPreview;

namespace {

constexpr int32_t Nobody = ZelkW5Character::Nobody;
constexpr float Ground = 146;    // where the shadow lies

}

// Moves everything on by the time since the last frame, so it has to be called each frame.
void ZelkW5LoginUi::UpdateStage()
{
    constexpr float fadeSeconds = 0.45f, pulseSeconds = 3;
    if (_logo->target)
        _logoImg->SetEnabled(!_logo->target->Enabled());
    if (_bgFadeT < 1) {
        // SetBackground starts a fade by setting this to 0. It is capped at 1, where the old
        // picture underneath is switched off.
        _bgFadeT = std::min(_bgFadeT + ZelkW5Time::Delta() / fadeSeconds, 1.f);
        _bg->SetColor({1, 1, 1, ZelkW5Motion::OutCubic(_bgFadeT)});
        if (_bgFadeT >= 1)
            _bgOld->SetEnabled(false);
    }
    if (_glow->MyNode().Active())
        _glow->SetAlpha(float(0.62f + 0.12f * std::sin(2 * std::numbers::pi_v<float> * ZelkW5Time::Now() / pulseSeconds)));
}

// ---- the character

int32_t ZelkW5LoginUi::WantedProfession() const
{
    if (_current == Screen::Create)
        return _selectedClass;
    // Nobody is the answer on the other screens, and also when the chosen slot has no character.
    const Net::CharSlot* character = _current == Screen::Select && _selectedSlot >= 0 ? Character(_selectedSlot) : nullptr;
    return character ? character->Info.Profession : Nobody;
}

/// A video of the class, else its model.
void ZelkW5LoginUi::SyncPreview()
{
    const auto& behindClasses = ZelkW5Media::CreateBackgrounds;
    // Asked for on every call, which is cheap because SetBackground returns when the picture is
    // the same. A class index past the end takes the last picture.
    SetBackground(_current == Screen::Login    ? "anamenu"
                  : _current == Screen::Select ? "secim"
                  : _current == Screen::Create ? behindClasses[std::min(size_t(_classIndex), behindClasses.size() - 1)]
                                               : "");
    const int32_t profession = WantedProfession();
    const bool isFilm = profession != Nobody && _char->Show(profession);
    // Stopped only if it still has a class, so an idle player is not stopped again and again.
    if (!isFilm && _char->Profession() != Nobody)
        _char->Stop();
    const bool isReady = isFilm && _char->Ready();
    _video->SetEnabled(isReady);
    // While a film loads, a phone shows its still picture, if there is one, and not the model.
    // Elsewhere the model fills the wait.
    const bool waitsForFilm = isFilm && Game::ZelkMobileMode::On(),
               isStill = !isReady && Game::ZelkMobileMode::On() && MobileIdle(profession);
    if (_idlePng)
        _idlePng->SetEnabled(isStill);
    // SyncModel stands last because it also sets the texture and moves the box. It runs only when
    // nothing else is to be shown.
    _preview->SetEnabled(!isReady && !waitsForFilm && !isStill && SyncModel());
}

bool ZelkW5LoginUi::SyncModel()
{
    const Ref<ZelkCharacterPreview> preview = ZelkCharacterPreview::Instance;
    if (!preview)
        return false;
    preview->showOverlay = false;
    if ((_current != Screen::Select && _current != Screen::Create) || !preview->Texture() || !preview->Model())
        return false;
    _preview->SetTexture(preview->Texture());
    // A negative value means that the place of the feet is not known, and the box then stays where
    // it is.
    if (preview->FeetViewportY >= 0) {
        // Puts the feet on the ground line: feet at 0.1 of a box 1000 high give 146 - 100 = 46.
        // Moves of half a unit or less are left out, so the figure does not tremble.
        const float y = Ground - preview->FeetViewportY * _previewRect->Height();
        if (std::abs(y - _previewRect->Position().Y) > 0.5f)
            _previewRect->SetPosition({_previewRect->Position().X, y});
    }
    return true;
}

bool ZelkW5LoginUi::PreviewShown() const { return _preview->Enabled() && _preview->Texture(); }

int32_t ZelkW5LoginUi::PreviewProfession() const
{
    return ZelkCharacterPreview::Instance ? ZelkCharacterPreview::Instance->Profession() : Nobody;
}

bool ZelkW5LoginUi::VideoShown() const { return _video->Enabled() && _char->Ready(); }

float ZelkW5LoginUi::PreviewFeetY() const
{
    const Ref<ZelkCharacterPreview> preview = ZelkCharacterPreview::Instance;
    // Here -1 stands for no feet to measure, as when the model is hidden.
    if (!_preview->Enabled() || !preview || preview->FeetViewportY < 0)
        return -1;
    return _previewRect->Position().Y + preview->FeetViewportY * _previewRect->Height();
}

// ---- the background

void ZelkW5LoginUi::SetBackground(std::string_view name)
{
    constexpr float black = 0.9f;
    std::shared_ptr<Engine::Texture> picture = ZelkW5Media::Background(name);
    // Keeps the name that was asked for, or "kit" when the usual picture has to stand in.
    BackgroundName = picture ? name : "kit";
    if (const auto& usual = LoginKit::Kit().background; !picture && usual)
        picture = usual->Texture;
    // Without this, each call from SyncPreview would start the fade anew.
    if (_bg->Texture() == picture)
        return;
    const bool isInWorld = name.empty();
    if (isInWorld)
        ZelkW5Media::ForgetBackgrounds();
    // Under a nearly black curtain nobody would see a fade, so the picture changes at once.
    const bool isCovered = _curtain && _curtain->MyNode().Active() && _curtain->Color().A > black;
    const bool fades = !isInWorld && !isCovered && _bg->Texture() && Active();
    // The old picture must be taken over before _bg gets the new one below. It lies still while
    // _bg fades in over it.
    _bgOld->SetTexture(fades ? _bg->Texture() : nullptr);
    _bgOld->SetEnabled(fades);
    _bgFadeT = fades ? 0 : 1;
    _bg->SetColor({1, 1, 1, _bgFadeT});
    _bg->SetTexture(std::move(picture));
}

// ---- the stage's size

/// As large as the screen has room, and on the create screen between its two panels.
void ZelkW5LoginUi::FitStage()
{
    constexpr float smallest = 0.5f, above = 8, figure = 870, createWidth = 380, aboveName = 140;
    // A height of 1 or less means that the root has no real size yet.
    if (!_stage || _root->Height() <= 1)
        return;
    const bool isMobile = Game::ZelkMobileMode::On();
    // A root 720 high with the stage at 175 gives (720 - 8 - 175) / 870, about 0.62. It stays
    // between 0.5 and 1.
    float scale = std::clamp((_root->Height() - above - _stage->Position().Y) / figure, smallest, 1.f);
    if (isMobile)
        scale = std::min(scale, std::max(_root->Height() / 1080, smallest));
    if (_create && _create->MyNode().ActiveSelf()) {
        KeepCreateApart();
        // The edges of the free space between the panels. A width of 1280 gives 456 to 744, so 288
        // where 380 is wanted: the stage moves to -40, the middle of the gap, and its scale is at
        // most 0.76.
        const float right = _root->Width() - 80 - 440 - 16, left = isMobile ? 496 : 456;
        if (right - left < createWidth) {
            _stage->SetPosition({(right + left) / 2 - _root->Width() / 2, _stage->Position().Y});
            scale = std::min(scale, std::max((right - left) / createWidth, smallest));
        }
        // Scaling pulls the ground line down. At 0.76 it lies at about 111, so the stage is lifted
        // by 29 to bring it back to 140.
        const float lift = NameAboveCreate ? std::max(aboveName - Ground * scale, 0.f) : 0;    // else the field hides the feet
        _stage->SetPosition({_stage->Position().X, lift});
    }
    _stage->SetScale(scale);
}

/// On a low screen the class list would lie over the name field and the button.
void ZelkW5LoginUi::KeepCreateApart()
{
    constexpr float gap = 14;
    const Ref<Box> name = NameInputRect();
    const float bottomRow = name->Position().Y + name->Height() + gap;
    // The class list is found by its name, so a new name for that box has to be changed here as
    // well.
    Box& list = *Box::Of(*_create->MyNode().FindChild("Sol"));
    // Shrinks the list until it ends above the name field and the gap, but not below half its
    // size.
    list.SetScale(std::clamp((_root->Height() + list.Position().Y - bottomRow) / list.Height(), 0.5f, 1.0f));
}

float ZelkW5LoginUi::StageScale() const { return _stage->MyNode().Scale().X; }
float ZelkW5LoginUi::ReferenceHeight() const { return _root->Height(); }

}
