#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <array>
#include <optional>
#include <string>

namespace Zelk::UI {

class ZelkW5UiHox;

/// Tells new players what to do: a text with an arrow to a control. It follows the control, and goes when that goes. There are
/// two at most: the shared one, and another for what has to be told beside it.
class ZelkW5GuideBalloon : public Engine::Component {
public:
    enum class Dir : int32_t { LeftUp, RightUp, LeftDown, RightDown, Up, LeftOf };    // where the arrow stands
    enum class Hint : int32_t { None, LeftClick, RightClick, KeyB, BloodBar };        // a picture beside the text

    /// Particles around the target. Two of them have a frame that can be fitted around a box.
    struct TipFx {
        int32_t Id = 0;
        Vec2 Off;
        float W = 0, H = 0;
        Ref<Box> Ctrl;    // where it stands; else on the target
        bool Fit = false;
        float Pad = 0;
        Ref<Box> FitTo = {};

        static TipFx Circle(float x, float y, float w, float h, const Ref<Box>& ctrl) { return {12153, {x, y}, w, h, ctrl}; }
        static TipFx Square(float x, float y, float w, float h, const Ref<Box>& ctrl) { return {80304, {x, y}, w, h, ctrl}; }
        static TipFx Rect(float x, float y, float w, float h, const Ref<Box>& ctrl) { return {80308, {x, y}, w, h, ctrl}; }
        static TipFx Fitted(int32_t id, const Ref<Box>& ctrl, float pad, float w, float h, const Ref<Box>& fitTo = {})
        {
            return {id, {}, w, h, ctrl, true, pad, fitTo};
        }
    };

    struct Step {
        std::string text;
        Dir dir = Dir::LeftUp;
        Hint hint = Hint::None;
        int32_t data = 0;      // its number in the guide
        bool pulse = false;    // a line around the target
        std::optional<TipFx> fx;
        Ref<Box> avoid;    // stays clear of it, too
    };

    // The shared one. Unset without a target on a canvas.
    static Ref<ZelkW5GuideBalloon> Show(const Ref<Box>& target, const Step& step);
    static Ref<ZelkW5GuideBalloon> ShowAt(const Ref<Canvas>& canvas, const Engine::Rect& at, const Step& step);
    static void Hide() { HideIn(Current); }
    static bool Refit(const Ref<Box>& fitTo);    // the particles, around something else
    static inline Ref<ZelkW5GuideBalloon> Current;
    static inline Base::Event<int32_t> Closed;    // the step that was shown

    // The other one.
    static Ref<ZelkW5GuideBalloon> ShowOther(const Ref<Box>& target, const Step& step);
    static Ref<ZelkW5GuideBalloon> ShowOtherAt(const Ref<Canvas>& canvas, const Engine::Rect& at, const Step& step);
    static void HideOther() { HideIn(Other); }
    static inline Ref<ZelkW5GuideBalloon> Other;
    static inline Base::Event<int32_t> OtherClosed;

    // What it shows now. While it is hidden: nothing, and step -1.
    bool IsShown() const;
    bool IsSeen() const { return IsShown() && _seen; }    // it steps back while its target is covered
    int32_t Data() const { return _data; }
    std::string Text() const;
    Ref<Box> Target() const { return _target; }
    Dir Direction() const { return _dir; }
    bool IsFixed() const { return _fixed.has_value(); }
    Ref<Box> BoxRect() const { return _box; }
    Ref<Box> PulseRect() const { return _pulse; }
    Ref<ZelkW5UiHox> Effect() const { return _fx; }
    Ref<Box> FitTarget() const { return _fxFit; }

    static std::optional<Engine::Rect> FrameUnits(int32_t id);                           // of an effect that has a frame
    static Engine::Rect RectIn(const Box& target, const Box& space);                     // what it covers there
    static bool FitFx(const Ref<ZelkW5UiHox>& fx, const Ref<Box>& target, float pad);    // its frame around the target

    static constexpr int Order = 950;    // everything else stands in its place
    void LateUpdate() override;

private:
    using Slot = Ref<ZelkW5GuideBalloon>;
    static Slot ShowIn(Slot& slot, const Ref<Canvas>& canvas, const Ref<Box>& target, std::optional<Engine::Rect> at,
                       const Step& step);
    static void HideIn(const Slot& slot);
    static Slot Build(const Ref<Canvas>& canvas, bool other);
    void HideInternal();
    void SetHint(Hint h);
    bool IsCovered() const;
    bool LiesOver(const Box& panel) const;
    void SetSeen(bool seen);
    void Layout(bool looksAround);    // for a place again, though neither its target nor its text has changed
    float LayText();
    void FindPlace(const Ref<Box>& aim, const Engine::Rect& target, float f, float height);
    void PlaceBelowQuests(const Engine::Rect& room);
    void PlaceBeside(const Engine::Rect& target, const Engine::Rect& room, float f, float height);
    void PlaceAboveOrBelow(const Engine::Rect& target, const Engine::Rect& room, float f, float height);

    Ref<Box> _root, _box, _arrow, _pulse, _hint;
    Ref<Label> _text, _arrowText;
    std::array<Ref<Image>, 4> _pulseEdges;
    Ref<Image> _hintBtn;    // what blinks
    Ref<Canvas> _canvas;
    bool _isOther = false;

    Ref<Box> _target, _avoid, _fxFit;
    std::optional<Engine::Rect> _fixed;    // in the canvas, in place of a target
    Ref<ZelkW5UiHox> _fx;
    float _fxPad = 0;
    Dir _dir = Dir::LeftUp;
    int32_t _data = -1;
    struct Spot {
        Engine::Rect Room, Target;
        float Height = 0;
        bool operator==(const Spot&) const = default;
    };
    Spot _spot;    // that it was placed for
    bool _seen = true;
    double _nextLook = 0;
};

}
