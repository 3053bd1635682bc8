#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Core/Math.h"
#include "Game/Units/ZelkClassCatalog.h"

#include <cstdint>
#include <limits>
#include <memory>
#include <string>

namespace Zelk::Engine {
class Camera;
class Light;
class RenderTexture;
class SkinnedMeshRenderer;
}
namespace Zelk::Engine::Ui {
class RawImage;
}

namespace Zelk::Game {

class ZelkGameClient;

/// Shows a class's character outside of the world: on a stage of its own, as a picture with a clear background. Windows
/// borrow it, and the login screens have it follow their selection.
class ZelkCharacterPreview : public Engine::Component {
public:
    static constexpr int Order = 200;    // the world has moved
    static constexpr Engine::Vec3 Stage{0, -2000, 0};
    static inline Engine::Ref<ZelkCharacterPreview> Instance;

    // Set by the scene and by who borrows it.
    Engine::Ref<ZelkGameClient> client;
    int32_t width = 512, height = 640;    // of the picture
    bool autoFromLoginUi = true;
    bool showOverlay = true;    // over the screen, around `anchor`
    Engine::Vec2 anchor{0.78f, 0.5f};
    float spin = 20;    // degrees a second

    bool Show(int32_t profession);    // false: there is no model of it, or not yet
    void Hide();
    void SetYaw(float degrees);    // 0 looks at the viewer. It no longer spins
    void RenderNow();

    const std::shared_ptr<Engine::RenderTexture>& Texture() const { return _rt; }    // null before anything was shown
    int32_t Profession() const { return _profession; }
    const Engine::Ref<Engine::Node>& Model() const { return _model; }
    const ZelkClassCatalog::Entry* Entry() const { return _entry; }
    float FeetViewportY = -1;    // where it stands in the picture, 0 .. 1; below 0: not known yet
    int32_t VisibleRenderers = 0;
    int32_t TargetSamples() const;

    std::vector<Engine::Ref<Engine::SkinnedMeshRenderer>> HeadParts() const;    // those that are seen
    void SavePng(const std::string& path);
    bool SaveFace(const std::string& path, float yawDeg, float distance);    // false: it has no head

    void Follow();    // the login screens
    void EnsureRig();
    void SetOverlay(bool on);

    void Wake() override;
    void LateUpdate() override;
    void Destroyed() override;

private:
    static constexpr int32_t Nobody = std::numeric_limits<int32_t>::min();

    void Pose() const;
    void Frame();
    void FindGround(float bottom);
    void Draw();
    void Write(const std::string& path);

    std::shared_ptr<Engine::RenderTexture> _rt;
    Engine::Ref<Engine::Camera> _camera;
    Engine::Ref<Engine::Light> _lamp, _key;    // lit for this picture only
    Engine::Ref<Engine::Ui::RawImage> _image;

    Engine::Ref<Engine::Node> _model;
    const ZelkClassCatalog::Entry* _entry = nullptr;
    int32_t _profession = Nobody;
    float _yaw = 0;
    float _ground = 0;
    int32_t _groundFrames = 0;    // in which it was measured
};

}
