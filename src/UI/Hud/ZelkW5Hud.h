#pragma once

#include "UI/Hud/HudPiece.h"
#include "UI/Hud/HudPlaces.h"

#include <array>
#include <string>

namespace Zelk::UI {

/// The interface around the world. It is built over the legacy HUD, which goes on working unseen: it borrows that one's controls
/// with their actions, and mirrors its values ten times a second.
///
/// Each of its subjects is a component of its own, a HudPiece: ZelkW5HudPlayer, Bars, Menu, Target, Cast, Radar, TaskMarks,
/// Tracker and Chat. Windows that only dock to them need no more than HudPlaces.
class ZelkW5Hud : public HudPlaces {
public:
    static inline Ref<ZelkW5Hud> Instance;
    static void Boot();
    static Ref<ZelkW5Hud> Build(const Ref<ZelkGameUi>& ui);    // unset when the theme lacks its pictures
    std::vector<std::string> Missing;                          // pieces whose building failed

    // What it takes from the legacy HUD.
    Ref<Box> Borrow(const Ref<Box>& legacy);            // Restore puts it back as it is now; returns it
    void Conceal(const Ref<Box>& legacy);               // switches it off until then
    void Hide(const Ref<Engine::Component>& legacy);    // it goes on running unseen
    void AtRestore(std::function<void()> step) { _giveBack.push_back(std::move(step)); }
    void Restore();    // the legacy HUD is as it was
    bool LegacyHidden() const;

    // What keeps taps from the world.
    std::vector<Ref<Box>> HitRects() const;
    std::vector<Ref<Box>> HitPanels() const;             // those of them that do so now
    std::vector<Engine::Rect> HudScreenRects() const;    // in pixels, with those of the legacy chat

    // Its size.
    void FitNow() override;
    float HudScale() const;
    float HudScaleExpected() const;
    float NeedRefW() const;    // the width at which the pieces along the top keep apart

    // For tests.
    static constexpr int32_t HudLayout = 1;
    std::string AutoStatusText() const { return {}; }
    std::vector<std::string> Labels() const;
    std::pair<std::vector<std::string>, int32_t> Ornaments() const;    // of the old style, and how many glows there are

    // ---- Narrow windows and phones: ZelkW5Hud.Placement.cpp

    void MobileSafe();
    void PlaceMobileTop(const Ref<Box>& topBtn);
    void ToggleMobileMenu();
    bool MobileGuideOpen();    // keeps it open for a guide that points into it
    bool MenuRowClosed(const Ref<Box>& r) const;
    void ToggleMobileChat(const Ref<Box>& above);
    Ref<Box> MobileScaled() const { return _scaled; }

    static constexpr int Order = 10;    // the legacy HUD has its values
    void LateUpdate() override;
    void Destroyed() override;

private:
    template <typename Piece>
    Piece& Add();
    void BuildPieces();
    void HideLegacyWindows();
    void Fit();
    float BarHalfWidth() const;
    void Refresh();

    Ref<ZelkMainHud> _hud;
    Ref<Box> _root;
    std::vector<Ref<HudPiece>> _pieces;
    std::vector<Ref<Group>> _hidden;
    std::vector<std::function<void()>> _giveBack;
    std::array<float, 5> _fitted{-1, -1, -1, -1, -1};    // what the scale depends on
    double _next = 0;
    int32_t _lastScene = -1;

    // Placement.
    void LayoutDesktop();
    void LayoutMobile();
    void PlaceMenu();
    void ShowMobileMenu(bool on, bool aboveWindows);

    float _mTop = 0;
};

}
