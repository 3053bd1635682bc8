#pragma once

#include "Engine/Render/Picture.h"
#include "SelfTests/Scenario.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {
class ZelkW5FxBar;
class ZelkW5FxHover;
}

namespace Zelk::SelfTests {

/// A small screen on which everything that glitters in the interface is seen in turn, recorded picture by picture. Two things
/// are measured there: that a number stays readable over what a bar loses, and how strongly low health pulses. With
/// "-zelkUiFxEvery 4" only every fourth picture is drawn.
class ZelkW5UiFxDemo final : public Scenario {
public:
    static constexpr int W = 1280, H = 720, Fps = 30;
    static constexpr int32_t HpMax = 1800, MpMax = 900;
    static constexpr int64_t XpMax = 3625578;

private:
    template <typename T>
    using Ref = Engine::Ref<T>;
    using Box = UI::Box;
    using Picture = Engine::Picture;

    struct Segment {
        const char* Name;
        float Seconds;
        const char* Text;
        std::function<void(float t)> Step = {};
        std::function<void(const Picture& frame, float t)> Probe = {};
    };
    struct Range {
        float Least = 999, Most = 0;
        void Take(float value) { Least = std::min(Least, value), Most = std::max(Most, value); }
    };

    Routine Steps() override;
    Routine Play(Segment segment);
    bool IsRecorded(std::string_view name) const;    // "-zelkUiFxSegments 2,4": only these
    bool Once(float t, float at) const { return _before < at && at <= t; }
    void SetHp(float share);
    void Numbers();
    void Window(float t);
    void Button(float t);

    void ContrastProbe(const Picture& frame);
    void PulseProbe(const Picture& frame, float t);
    void JudgeContrast();
    void JudgePulse();

    // ---- ZelkW5UiFxDemo.Layout.cpp
    void Build();
    void BuildBars(const Ref<Box>& canvas);
    void BuildSlot(const Ref<Box>& canvas);
    void BuildButtons(const Ref<Box>& canvas);
    void BuildWindow(const Ref<Box>& canvas);

    Ref<UI::ZelkW5FxBar> _hp, _mp, _xp;
    Ref<UI::Label> _hpNumber, _mpNumber, _xpNumber;
    Ref<UI::Image> _hpFill, _ring, _cooldownMask;
    Ref<UI::ZelkW5FxHover> _hover;
    Ref<Box> _window;
    float _health = 0.9f, _cooldown = 0;    // what pulse and slot follow
    float _before = -1;                     // time of the frame before, in the segment

    float _contrast = 99;    // the lowest
    int _contrastFrames = 0;
    Range _pulse, _ringPulse;
    bool _isPhotographed = false;    // the pulse, at its height
};

}
