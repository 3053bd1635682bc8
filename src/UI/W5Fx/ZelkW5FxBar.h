#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5UiFx.h"

namespace Zelk::UI {

/// Makes the filled part of a bar live: light flows through it, a gleam passes, what was lost drains away and what was gained
/// lights up. A bar in a mask only fills.
class ZelkW5FxBar : public Engine::Component {
public:
    static constexpr float FlowIntensity = 0.045f, GlintIntensity = 0.16f;
    static constexpr float GhostHold = 0.18f, GhostRedIn = 0.15f, GhostDrain = 0.55f;    // seconds
    static constexpr float HealSeconds = 0.4f, HealPeak = 0.18f;
    static constexpr Color GhostWhite{0.94f, 0.71f, 0.63f, 0.4f}, GhostRed{0.86f, 0.2f, 0.14f, 0.85f},
        HealColor{0.878f, 0.376f, 0.314f, 1};

    ZelkW5UiFx::BarKind Kind = ZelkW5UiFx::BarKind::Hp;
    float Value = -1;
    Color GhostColor = GhostWhite;
    float HealAmount = 0;            // how strongly a gain lights up now
    bool GlintSuppressed = false;    // while something else pulses over the bar
    bool Plain = false;              // in a mask

    void Init(const Ref<Image>& fill, ZelkW5UiFx::BarKind kind);
    void Set(float v, bool instant = false);
    void Apply();    // as effects are switched on or off
    void SetGhostColor(const Color& color);

    float GhostValue() const;      // where the lost part ends now
    Ref<Box> GhostRect() const;    // unset while nothing drains
    float FlowWeight() const { return _flowW; }
    static Color Lighter(const Color& color);

    void LateUpdate() override;

private:
    using Segment = Ref<Engine::Ui::RawImage>;

    Segment AddSegment(std::string_view name, std::shared_ptr<Engine::Material> material) const;
    void Put(const Segment& segment, float a, float b) const;    // over that part of the bar
    void Lose(float from);
    void Gain(float from);
    void FollowXp(float from);
    void EndGhost();
    void Drain(float seconds);
    void Heal(float seconds);

    Ref<Image> _fill, _flow, _glint;
    Segment _ghost, _heal;
    float _flowW = 1;
    bool _known = false;                                  // a value was set: the first one is no change
    float _ghostT = -1, _ghostFrom = 0, _ghostEnd = 0;    // clock; -1: nothing drains
    float _healT = 0, _healFrom = 0, _healTo = 0;         // seconds left
    bool _xpFullShown = false;
};

}
