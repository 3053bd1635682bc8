#pragma once

#include "UI/Hud/HudPiece.h"

#include <string>

namespace Zelk::UI {

class ZelkUiBar;

/// The bar of mounting and gathering. It mirrors the legacy one, and stays a moment longer to tell of a failure.
class ZelkW5HudCast : public HudPiece {
public:
    static inline Ref<ZelkW5HudCast> Instance;
    static constexpr int32_t CastBelowOverlay = 100;
    static constexpr float CastPlatePad = 6, MountFailShow = 1;
    static int32_t CastSorting();

    Ref<Box> BuildCast();
    void UpdateCast();
    void OnMountFailed();

    // For tests.
    bool CastShown() const;
    std::string CastText() const;
    std::string CastShownText() const { return CastText(); }
    Ref<Canvas> CastCanvas() const;
    void TestCast(std::string_view text, float value);    // until the text is empty
    void TestMountFail(float value);
    void TestMountFailLate(float value);

private:
    Ref<Box> _cast, _legacyCast;
    Ref<Label> _castText, _legacyCastText;
    Ref<ZelkW5Bar> _castBar;
    Ref<ZelkUiBar> _legacyCastBar;
    Ref<Engine::Component> _rideHooked;
    Base::Subscription _mountFailed;
    float _castFailUntil = -1, _castFailValue = 0, _mountSeenAt = -99;
    bool _castWasMount = false;
    std::string _testCastText;
    float _testCastValue = 0;
};

}
