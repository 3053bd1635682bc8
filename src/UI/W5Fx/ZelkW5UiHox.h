#pragma once

#include "Base/Event.h"
#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <map>
#include <memory>
#include <set>
#include <vector>

namespace Zelk::Engine {
class Renderer;
class RenderTexture;
}

namespace Zelk::Fx {
class ZelkFxEffect;
}

namespace Zelk::UI {

/// A particle effect of the game over a part of the interface. It plays on a stage of its own, far away from the world, where a
/// camera films it for a picture below the host. Places and sizes are design pixels from the host's upper left corner; an effect
/// is as large as on a screen of 1024 x 768, divided by NW and NH.
class ZelkW5UiHox : public Engine::Component {
public:
    using Rect = Engine::Rect;

    /// Unset when there is no such effect or the host is hidden. One that doesn't repeat ends by itself.
    static Ref<ZelkW5UiHox> Create(int32_t id, const Ref<Box>& host, Vec2 px, float nW, float nH, float sx = 1, float sy = 1,
                                   bool circle = false, bool repeat = false);
    static void Delete(Ref<ZelkW5UiHox>& h);
    static Ref<ZelkW5UiHox> Newest(int32_t id);
    static inline Base::Event<ZelkW5UiHox&> Created;
    static float LocalPerPx(const Ref<Box>& host);    // its units for a design pixel

    int32_t EffectId = 0;
    Ref<Box> Host;
    Ref<Fx::ZelkFxEffect> Fx;    // unset while it loads
    Vec2 Px;                     // its centre is half of (NW, NH) up and left of this
    float NW = 1, NH = 1;
    float SX = 1, SY = 1;    // negative ones mirror
    bool Circle = false;     // as wide as high, whatever the screen's shape
    bool Repeat = false;
    bool Playing() const;

    static inline std::set<int32_t> Blocked;    // those that nobody may see
    static inline bool AllowBlocked = false;

    // What tests look at.
    static constexpr int Layer = 31;
    static constexpr int MaxTex = 512, TexStep = 64, MaxTexOneShot = 4096, MaxRenderHz = 120;
    static constexpr float OneShotBudgetPx = 2785280;
    static constexpr Vec3 StageBase{20000, 9000, 0};
    static inline std::map<int32_t, int32_t> CreatedIds;    // how often each was asked for
    static inline std::set<int32_t> MissingIds, BlockedAsked;
    const Ref<Engine::Ui::RawImage>& Image() const { return _img; }
    const Ref<Engine::Camera>& Cam() const { return _cam; }
    const std::shared_ptr<Engine::RenderTexture>& Texture() const { return _rt; }
    float Half() const { return _half; }    // half the height of what the camera sees
    int TexCap() const { return Repeat ? MaxTex : MaxTexOneShot; }
    Rect View{0, 0, 1, 1};    // the part of the picture that lies on the canvas
    Vec2 ScreenPx;            // its size there
    float TexScale = 1;
    int32_t RenderCount = 0, TexAllocs = 0;
    int64_t CreatedFrame = 0;
    double CreatedReal = 0;
    static inline float CapClockScale = 1;    // how fast the clock runs that limits its pictures a second
    float NominalScale() const { return _half > 0 ? _half0 / _half : 1; }
    Rect ViewUnits() const;    // View, in the effect's units
    float TexelPerPx() const;
    std::string Diag() const;        // a line for the log: what it is drawn with,
    std::string SizeDiag() const;    // and how large

    static float OneShotScale(const Vec2& canvasPixels);
    static int Step(float pixels, int cap);
    static Rect Visible(const Box& root, const Box& image, const Vec2& size);
    Vec2 PxPerUnit(const Vec2& canvas) const;

    void LateUpdate() override;
    void Disable() override;
    void Destroyed() override;

private:
    struct Surface {    // the canvas around it
        Ref<Box> Root;
        Vec2 Size{1920, 1080};
        float Scale = 1;    // pixels a unit
    };

    void Build(const Engine::Template& effect);
    void OwnMaterials();
    void Restart();
    void Grow();
    void Lay(const Surface& surface);
    bool FitTexture(const Surface& surface);    // whether it is a new one
    void Film(bool anew);

    Ref<Engine::Ui::RawImage> _img;
    Ref<Engine::Camera> _cam;
    Ref<Node> _stage;
    std::shared_ptr<Engine::RenderTexture> _rt;
    std::vector<Ref<Engine::Renderer>> _rends;
    int32_t _gen = 0;    // the run that is watched
    int32_t _slotId = -1;
    float _half = 3, _half0 = 3;
    double _lastRender = -1;
    bool _loading = false;
};

}
