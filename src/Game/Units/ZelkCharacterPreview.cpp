/*
 * Keeps one character model on a stage and draws it with a camera of its own into a texture, which
 * an overlay image puts on the screen. Follow learns from the login screens which class is wanted,
 * Show builds its model or begins to load it, and LateUpdate turns, frames and draws it. EnsureRig
 * has to come before any drawing and before the overlay, as it makes the texture, camera and lamps
 * that they share. Pictures for files use the same camera and texture as the live one, so what
 * they change on the camera is set back or set anew by the next Frame.
 */
#include "Game/Units/ZelkCharacterPreview.h"

#include "Base/Files.h"
#include "Base/Format.h"
#include "Base/Text.h"
#include "Engine/Animation/Animator.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Graphics.h"
#include "Engine/Render/SkinnedMeshRenderer.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/RawImage.h"
#include "Features/Items/ZelkEquipVisual.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Start/ZelkMobileMode.h"
#include "Game/Units/Posing.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkSkinRoot.h"
#include "Presentation/Grafik/ZelkBirim.h"
#include "UI/Login/ZelkLoginScreens.h"

#include <numbers>

namespace Zelk::Game {

using Engine::Bounds;
using Engine::Quat;
using Engine::Ref;
using Engine::SkinnedMeshRenderer;
using Engine::Vec3;
namespace Ui = Engine::Ui;

namespace {

constexpr float FieldOfView = 30;

}

void ZelkCharacterPreview::Wake() { Instance = this; }

void ZelkCharacterPreview::Destroyed()
{
    // Another preview may have taken the place since, and must keep it.
    if (Instance.Get() == this)
        Instance = nullptr;
}

void ZelkCharacterPreview::LateUpdate()
{
    if (autoFromLoginUi)
        Follow();
    if (!_model)
        return;
    _yaw += spin * Engine::Time::Delta();
    Pose();
    // When frames are skipped, the camera and FeetViewportY are still kept up to date, but nothing
    // is drawn here.
    Engine::Graphics::SkipsFrames ? Frame() : RenderNow();
}

/// The login screens say whose character is seen.
void ZelkCharacterPreview::Follow()
{
    using Screens = UI::IZelkLoginScreens;
    const Ref<Screens> screens = UI::ZelkLoginScreens::Active;
    if (!screens || !screens->Active()) {
        // After the login screens are gone the figure stays until the world is entered.
        if (_model && client && client->Phase == Net::NetPhase::InWorld)
            Hide();
        return;
    }
    std::optional<int32_t> wanted;
    if (screens->Current() == Screens::Screen::Create)
        wanted = screens->SelectedClass();
    else if (screens->Current() == Screens::Screen::Select && client && screens->SelectedSlot() >= 0)
        for (const Net::CharSlot& slot : client->Characters)
            if (slot.Slot == screens->SelectedSlot())
                wanted = int32_t(slot.Info.Profession);
    if (!wanted) {
        if (_model)
            Hide();
    } else if (*wanted != _profession) {
        // Show notes the profession even while its model is still loading, so this isn't repeated
        // in every frame of the wait.
        Show(*wanted);
    }
}

// ---- the stage

void ZelkCharacterPreview::EnsureRig()
{
    if (_camera)
        return;
    const bool isMobile = ZelkMobileMode::On();
    // Four samples a pixel smooth the edges; mobile devices make do with one.
    _rt = std::make_shared<Engine::RenderTexture>(width, height, 24, isMobile ? 1 : 4);
    // Added disabled, so that it draws only when Draw calls Render.
    _camera = MyNode().AddChild("_OnizlemeKamera")->AddDisabled<Engine::Camera>();
    _camera->Target = _rt;
    _camera->ClearMode = Engine::Camera::Clear::Color;
    // Fully transparent, so that the overlay shows the figure without a box around it.
    _camera->Background = {0, 0, 0, 0};
    _camera->FieldOfView = FieldOfView;
    _camera->Near = 0.1f;
    _camera->Far = 30;
    _camera->Secluded = true;
    _camera->Hdr = !isMobile;

    _lamp = Posing::AddLamp(*MyNode().AddChild("_OnizlemeIsik"));
    _key = Posing::AddKeyLight(*MyNode().AddChild("_OnizlemeAnaIsik"));
}

int32_t ZelkCharacterPreview::TargetSamples() const { return _rt ? _rt->Look().Samples : 0; }

bool ZelkCharacterPreview::Show(int32_t profession)
{
    if (profession == _profession && _model) {
        SetOverlay(true);
        return true;
    }
    EnsureRig();
    // Has to come before the profession is set, because Hide sets it back to Nobody.
    Hide();
    _profession = profession;
    _entry = ZelkClassCatalog::Get(profession);
    const std::shared_ptr<Engine::Template> pattern = _entry ? _entry->Template() : nullptr;
    if (!pattern) {
        if (_entry)
            _entry->LoadModel([self = Ref<ZelkCharacterPreview>(this), profession](const auto& model) {
                // The wait may outlast this preview or the player's choice. If neither has
                // changed, Show runs again and can now find the template.
                if (model && self && self->_profession == profession)    // it is still wanted
                    self->Show(profession);
            });
        return false;
    }

    _model = pattern->Clone(&MyNode());
    _model->Name = Base::Format("_Onizleme_{0}_{1}", profession, _entry->figure);
    Grafik::ZelkBirim::Onizleme(_model);
    // A new model is measured afresh; -1 stands in FeetViewportY until Frame has run for it.
    _groundFrames = 0;
    FeetViewportY = -1;
    Pose();
    ZelkSkinRoot::FixAll(_model);

    const Ref<ZelkAvatar> avatar = _model->AddDisabled<ZelkAvatar>();
    avatar->profession = profession;
    avatar->animator = Animate(*_model, _entry->Controller());
    Items::ZelkEquipVisual::For(avatar);
    VisibleRenderers = int32_t(Posing::SeenParts(*_model).size());
    SetOverlay(true);
    return true;
}

void ZelkCharacterPreview::Hide()
{
    Posing::Dismiss(_model);
    _entry = nullptr;
    // Without this, Follow would take the same class for already shown and not bring it back.
    _profession = Nobody;
    SetOverlay(false);
}

void ZelkCharacterPreview::SetYaw(float degrees)
{
    // Otherwise the next LateUpdate would turn it away from the angle just asked for.
    spin = 0;
    _yaw = degrees;
    if (_model)
        Pose();
}

void ZelkCharacterPreview::Pose() const
{
    _model->SetWorldPosition(Stage);
    _model->SetWorldRotation(Quat::Euler(0, _yaw, 0));
}

void ZelkCharacterPreview::SetOverlay(bool on)
{
    constexpr float size = 0.6f;
    constexpr int order = 500;
    // Made at the first need only. The texture exists by then, since Show calls EnsureRig before
    // it switches the overlay on.
    if (!_image && on && showOverlay) {
        const Ref<Ui::Canvas> canvas = Ui::Canvas::Create("_OnizlemeTuval");
        canvas->MyNode().SetParent(&MyNode());
        canvas->SetSortingOrder(order);
        const Ui::Placement place{anchor, anchor, {0.5f, 0.5f}, {}, Engine::Vec2{float(width), float(height)} * size};
        _image = Ui::Box::Create("Model", &canvas->Box(), place)->Add<Ui::RawImage>();
        _image->PointerTarget = false;
        _image->SetTexture(_rt);
    }
    if (_image)
        _image->Canvas()->MyNode().SetActive(on && showOverlay);
}

// ---- the picture

void ZelkCharacterPreview::RenderNow()
{
    if (!_model || !_camera)
        return;
    Frame();
    Draw();
}

/// As tall as the character is, from its feet up.
void ZelkCharacterPreview::Frame()
{
    const std::optional<Bounds> seen = Posing::SeenBounds(*_model);
    // Without bounds the height counts as 1 and is raised to 1.2. The limits keep odd bounds from
    // moving the camera too near or too far.
    const float tall = std::clamp(seen ? seen->Size().Y : 1, 1.2f, 2.6f);
    const Vec3 look = Stage + Vec3{0, tall / 2, 0};
    // The distance at which half the height fills half the angle, and 45 percent more as a margin.
    // For a height of 2 that is 1 / tan(15°) * 1.45, about 5.4.
    const float away = tall / 2 / std::tan(FieldOfView * std::numbers::pi_v<float> / 360) * 1.45f;
    _camera->MyNode().SetWorldPosition(look + Vec3{0, 0.06f * tall, away});
    _camera->MyNode().LookAt(look);
    _lamp->MyNode().SetWorldPosition(look + Vec3{1.5f, 1.8f, 2.5f});
    FindGround(seen ? seen->Min().Y : Stage.Y);
}

/// Its lowest point while it begins to move is where it stands.
void ZelkCharacterPreview::FindGround(float bottom)
{
    constexpr int32_t frames = 8;
    // Counts calls, not seconds. Bottoms of 0.03, 0.01 and 0.02 give a ground of 0.01; after the
    // eighth call it stays, so a later jump in the animation doesn't shift the feet.
    if (_groundFrames < frames)
        _ground = _groundFrames++ == 0 ? bottom : std::min(_ground, bottom);
    FeetViewportY = _camera->WorldToViewport({Stage.X, _ground, Stage.Z}).Y;
}

void ZelkCharacterPreview::Draw()
{
    // Lives until the end of this method, so the map's light is back as soon as the picture is
    // drawn.
    const Posing::StageLight light(MyNode().Scene(), _lamp, _key);
    _camera->Render();
}

/// A file has no alpha, but a background.
void ZelkCharacterPreview::Write(const std::string& path)
{
    _camera->Background = {0.07f, 0.06f, 0.05f, 0};
    Draw();
    // Back to transparent for the overlay, which shows the same texture.
    _camera->Background = {0, 0, 0, 0};
    Base::Files::Write(path, _rt->Read().Png(false));
}

void ZelkCharacterPreview::SavePng(const std::string& path)
{
    if (!_model || !_camera)
        return;
    Frame();
    Write(path);
}

std::vector<Ref<SkinnedMeshRenderer>> ZelkCharacterPreview::HeadParts() const
{
    const auto namesHead = [](std::string_view name) { return Base::FindIgnoreCase(name, "_Tou") != std::string_view::npos; };
    auto parts = _model ? Posing::SeenParts(*_model) : std::vector<Ref<SkinnedMeshRenderer>>();
    // A part stays if its node or at least one of its materials has the name; materials that are
    // null are passed over.
    std::erase_if(parts, [&](const auto& part) {
        return !namesHead(part->MyNode().Name) && std::ranges::none_of(part->Materials(), [&](const auto& material) {
            return material && namesHead(material->Name);
        });
    });
    return parts;
}

bool ZelkCharacterPreview::SaveFace(const std::string& path, float yawDeg, float distance)
{
    constexpr float closeUp = 26;
    if (!_model || !_camera)
        return false;
    std::optional<Bounds> head;
    for (const auto& part : HeadParts())
        if (head)
            head->Include(part->WorldBounds());
        else
            head = part->WorldBounds();
    // Needed even if the head bone exists: without a visible head part there is no face to save.
    if (!head)
        return false;
    const Ref<Engine::Node> bone = _model->FindDeep("Bip01 Head");
    // The bone is preferred, with a point slightly above it; the middle of the head parts serves
    // only when the model has no such bone.
    const Vec3 focus = bone ? bone->WorldPosition() + Vec3{0, 0.09f, 0} : head->Center;
    // The side from which the camera looks: 0 degrees puts it towards +z of the face, 90 towards
    // +x.
    const Vec3 towards = Quat::Euler(0, yawDeg, 0) * Vec3{0, 0, 1};

    _camera->FieldOfView = closeUp;
    _camera->MyNode().SetWorldPosition(focus + towards * distance + Vec3{0, 0.02f, 0});
    _camera->MyNode().LookAt(focus);
    _lamp->MyNode().SetWorldPosition(focus + towards * 1.5f + Vec3{0.6f, 1.2f, 0});
    Write(path);
    // Frame works out its distance from the constant and never sets the angle itself, so a
    // close-up angle left here would make the live figure too large.
    _camera->FieldOfView = FieldOfView;
    return true;
}

}
