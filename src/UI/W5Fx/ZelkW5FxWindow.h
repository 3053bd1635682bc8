#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <functional>
#include <memory>

namespace Zelk::UI {

class ZelkW5Dissolve;

/// Shows and hides a window softly: it fades and grows, and a gleam crosses it; or it forms out of specks. At once when such
/// things are switched off.
class ZelkW5FxWindow : public Engine::Component {
public:
    enum class Phase : int32_t { None, Open, Close };
    static constexpr float DissolveSeconds = 0.35f;
    static constexpr float AlphaUntil = 0.55f;    // share of the time after which an opening window is opaque
    static constexpr float GlintFrom = 0.12f;     // and the gleam begins
    static constexpr const char* GlintName = "W5AcilisParilti";

    ZelkW5FxWindow();
    ~ZelkW5FxWindow() override;

    void Open(bool dissolve = false);
    void Close(std::function<void()> done = {});    // deactivates the window, then tells; not when it opens again meanwhile
    bool Opening() const { return _phase == Phase::Open; }
    bool Closing() const { return _phase == Phase::Close; }
    bool Busy() const { return _phase != Phase::None; }
    void Rehome(const Vec2& home);    // its place, once nothing moves
    void Rescale(float scale);        // that it has at rest

    bool autoOnEnable = false;    // opens by itself whenever the window becomes active
    bool noGlint = false;

    static inline int32_t Running = 0;    // windows that move now
    float Progress() const;               // 0 .. 1; 1 when nothing moves
    float ScaleFactor() const { return _k; }
    const Ref<Engine::Ui::RawImage>& Glint() const { return _glint; }
    Vec2 GlintState() const;    // how far the gleam has come, and its alpha; (NaN, 0) without one

    void Advance(float dt);
    void Update() override;
    void Enable() override;
    void Disable() override;

private:
    void Begin(Phase phase, float seconds, float alpha, float scale, bool dissolve, std::function<void()> done);
    void Apply(float k);
    void Finish();
    void Stop(bool deactivating = false);
    void SetScale(float factor);
    void ShowGlint(float g);
    void SettingsChanged();

    Phase _phase = Phase::None;
    float _t = 0, _dur = 0;
    float _a0 = 0, _k0 = 0;    // alpha and scale at the beginning
    std::function<void()> _done;
    bool _forms = false;                          // out of specks
    std::unique_ptr<ZelkW5Dissolve> _dissolve;    // while it does; null without a material

    Ref<Group> _cg;
    Ref<Engine::Ui::RawImage> _glint;
    bool _glintOn = false, _wantGlint = false;
    bool _inOpen = false;    // the window becomes active because it opens

    Vec3 _base{1, 1, 1}, _lastSet;    // its scale without the effect, and with it; others may change it meanwhile
    bool _scaled = false;
    float _k = 1;
};

}
