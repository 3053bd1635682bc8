#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::Engine {
class Animator;
class Light;
class RenderTexture;
}
namespace Zelk::Items {
class ZelkEquipVisual;
}
namespace Zelk::Protocol::Game {
struct OtherPlayerEquip;
}

namespace Zelk::UI {

/// A player's character, breathing and in what he wears, in a picture of a window. It stands on a stage of its own far below the
/// world, and only as long as the window is shown.
class ZelkW5ChatPortrait : public Engine::Component {
public:
    static constexpr float TargetW = 534, TargetH = 431;    // the picture that framings are given for
    static constexpr uint32_t Nothing = 0xFFFFFFFF;
    static constexpr std::array<int32_t, 16> PrivateSlotOfField = {0, 1, 2, 3, 4, 5, 8, 6, 7, 9, 10, 11, 12, 13, 14, 15};

    using Outfit = std::array<uint32_t, 22>;    // an item for each slot of the model
    static Outfit Empty();
    static Outfit OwnArray(const std::function<uint32_t(int32_t position)>& worn, bool fashion);
    static Outfit OtherArray(const Protocol::Game::OtherPlayerEquip& view);

    struct Frame {
        float PortW = 0, OffX = 0, OffY = 0;    // width of the view, and where it lies
        int32_t W = 0, H = 0;                   // pixels
        bool FixedSize = false;                 // whatever the window's picture is
    };
    static Frame FrameOf(int32_t profession, int32_t width, int32_t height);
    static Engine::Rect ViewRect(const Frame& frame);    // from the feet of the model
    static bool HasActorId(int32_t profession);

    static Ref<ZelkW5ChatPortrait> Make(const Ref<Box>& picture, std::string_view name);
    bool Build(int32_t profession, const Outfit& outfit);    // false: there is no model of it
    void Dress(const Outfit& outfit);

    int32_t Profession = -1;
    Frame Current;
    Ref<Engine::Ui::RawImage> Image;
    Ref<Node> Model;
    Ref<Items::ZelkEquipVisual> Visual;
    std::string BreathState;
    Vec3 Settled;    // where the model stands on its stage
    bool HasActor() const { return Profession >= 0; }
    bool Realized() const { return bool(Model); }
    bool HasTarget() const { return bool(_rt); }
    int32_t Renderers() const;
    bool InBreath() const;
    float InsidePicShare();    // of the figure, what the window's picture shows; -1: there is none

    static constexpr int Order = 200;    // the figure has moved
    void Enable() override { Realize(); }
    void Disable() override { Release(); }
    void LateUpdate() override;
    void Destroyed() override;

private:
    Vec2 PictureSize() const;
    void Realize();
    void Release();
    void BuildRig();
    void Aim();
    void Breathe();
    void Centre();
    void Render();

    static inline int32_t _slots = 0;    // stages given out
    Vec3 _stage;
    float _headHeight = 0;    // above the stage
    Ref<Box> _pic;
    Ref<Engine::Camera> _cam;
    Ref<Node> _rig;    // the camera and the lights
    Ref<Engine::Light> _key, _fill;
    std::shared_ptr<Engine::RenderTexture> _rt;
    Outfit _dress = Empty();
    Ref<Engine::Animator> _anim;
    int _loopBreath = 0;    // a state that doesn't repeat by itself
    int32_t _settle = 0;    // so many more pictures centre the model first
};

}
