#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {

class ZelkMobileHud;

/// Where the interface around the world has its pieces: what windows dock to, or keep clear of. Lengths are units of Root().
/// A piece that could not be built is unset.
class HudPlaces : public Engine::Component {
public:
    static inline Ref<HudPlaces> Instance;    // none before the world is there, and in the legacy look
    static constexpr float Apart = 8;         // between two pieces

    Ref<Box> Root() const { return _scaled; }
    Ref<Box> PlayerRect() const { return _frame; }
    Ref<Box> TargetRect() const { return _target; }
    Ref<Box> RadarRect() const { return _mini; }
    Ref<Box> TrackerRect() const { return _tracker; }
    Ref<Box> ChatRect() const { return _chat; }
    Ref<Box> CastRect() const { return _cast; }
    Ref<Box> BarRect() const { return _bar; }      // the shortcuts
    Ref<Box> Bar2Rect() const { return _bar2; }    // more of them, above
    Ref<Box> MenuRect() const { return _menu; }
    Ref<Box> MenuExtraRect() const { return _menuExtra; }    // its upper row
    Ref<ZelkMobileHud> Touch() const;                        // the buttons for fingers, on phones

    bool Shown() const;
    bool ChatOpen() const;
    float ActionBarTop() const;    // of the shortcuts that are shown, above the bottom
    virtual void FitNow() = 0;     // to the screen

    // The menu. On phones it hangs from the top, and is folded away until the player opens it.
    bool MenuRaised = false;                               // there is no room for it beside the shortcuts
    bool MobileMenuTop = false;                            // the layout for fingers
    bool StackTop(Vec3& topRight, Vec3& topLeft) const;    // of its two rows, in the world
    static void LiftAboveMenu(const Ref<Box>& rt, float baseY);
    bool MobileMenuOpen() const { return _mMenuOpen; }
    bool InRows(const Ref<Box>& t) const;

protected:
    Ref<Box> _scaled, _frame, _target, _mini, _tracker, _chat, _cast, _bar, _bar2, _menu, _menuExtra;
    Ref<ZelkGameUi> _ui;
    bool _mMenuOpen = false;
};

}
