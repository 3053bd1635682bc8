#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Core/Math.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <optional>

namespace Zelk::Engine {
class Light;
struct Picture;
class RenderTexture;
}

namespace Zelk::UI {

/// Shows the model of an NPC in a window: it stands far from the world, before a camera and in a light of its own.
class ZelkW5NpcViewer : public Engine::Component {
public:
    static constexpr float TargetW = 538, TargetH = 431, ClipSoft = 36, MinFigureShare = 0.15f;
    static constexpr Engine::Rect OnChat{-187, -201, TargetW, TargetH};    // from the window's upper left corner, y down
    static constexpr int Layer = 31;
    static constexpr uint32_t None = 0xFFFFFFFF;

    /// How an NPC is framed. Only those that the client's table lists get a model.
    struct Adjust {
        float Scale = 1, MoveX = 0, MoveY = 1, Rotate = 0;
    };
    static std::optional<Adjust> TryAdjust(uint32_t excelId);
    static size_t TableRows();

    struct Framing {
        std::optional<Engine::Rect> Crop = {};    // none: there is too little to see
        float Share = 0;                          // of the picture's height that the figure takes
    };
    static Framing MeasurePortrait(const Engine::Picture& picture, float frameAspect, bool wholeFigure);

    static Ref<ZelkW5NpcViewer> Make(const Ref<Box>& window, float clipRight);    // the figure stands out of its corner
    static Ref<ZelkW5NpcViewer> MakePortrait(const Ref<Box>& well);               // head and shoulders fill the well

    bool WholeFigure = false;                      // of a portrait; before Set
    bool Set(uint32_t excelId, uint32_t artId);    // true also while the model is on its way
    void Clear();
    bool Shown() const;

    Ref<Engine::Ui::RawImage> Image;
    Ref<Box> ClipRect;
    Ref<Node> Model;
    uint32_t ExcelId = None, ArtId = None;
    Adjust Current;
    Engine::Rect PortraitUv;
    float FigureShare = 0;

    // For tests; both draw at once.
    float DrawnShare();
    std::optional<Engine::Rect> DrawnExtent();

    static constexpr int Order = 200;    // the model has moved
    void LateUpdate() override;
    void Enable() override;
    void Disable() override;
    void Destroyed() override;

private:
    static Ref<ZelkW5NpcViewer> AddTo(const Ref<Box>& picture, const Ref<Box>& clip);
    void Rig();
    void Stand(const Engine::Template& pattern);
    void AwaitFraming();
    void RenderNow();
    void Settle();
    void FramePortrait();

    Vec3 _stage;
    Ref<Node> _rig;
    Ref<Engine::Camera> _cam;
    Ref<Engine::Light> _key, _fill;
    std::shared_ptr<Engine::RenderTexture> _rt;
    bool _portrait = false;
    int _settle = 0, _framePending = 0;    // in pictures
    int _triesLeft = 0;                    // of a portrait in which too little could be seen
    double _nextTry = 0;
};

}
