#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <vector>

namespace Zelk::UI {

/// Shrinks the panels below a scaled root that are too large for the screen, and lets them grow back; on phones, small windows
/// grow. Refits the root when the screen has changed.
class ZelkW5ScaleCap : public Engine::Component {
public:
    size_t Capped() const { return _capped.size(); }
    void Fitted(const Engine::Rect& r);    // the root covers that room now
    float PixelHeight() const;
    bool RefitIfStale();
    static int RefitStale();    // all of them; returns how many

    static float Factor(const Vec2& room, const Vec2& s);         // for a panel of size s
    static float ScaleIn(const Vec2& room, const Ref<Box>& r);    // the same, and the growth of a window on a phone
    static float CapOf(const Ref<Box>& r);                        // what the nearest cap above makes of a panel
    static float RestScale(const Ref<Box>& r);                    // its own once it has been looked at, which takes a few frames
    void Cap(const Ref<Box>& r, const Vec2& room, int depth);

    static constexpr int Order = 900;
    void LateUpdate() override;

private:
    Box& MyBox() const;

    std::vector<Ref<Box>> _capped;
    double _next = 0;
    size_t _kids = SIZE_MAX;
    uint32_t _seen = 0;
    Vec2 _size;
    Engine::Rect _fitRect;
    float _fitPx = 0;
};

/// On a panel that is never shrunk.
class ZelkW5ScaleCapExempt : public Engine::Component {};

/// On a panel that grows on phones as a window of the kit does.
class ZelkW5ScaleCapGrows : public Engine::Component {};

/// On each scaled root. Its units are those of the layouts, however large a window below it has become.
class ZelkW5LayoutUnits : public Engine::Component {};

/// Keeps a scaled root fitted to the box above it.
class ZelkW5ScaledRoot : public Engine::Component {
public:
    void Fit();
    void Attached() override;
};

}
