#pragma once

#include "UI/Hud/HudPiece.h"
#include "UI/Hud/RadarFlash.h"

#include <optional>
#include <span>
#include <string>

namespace Zelk::UI {

class ZelkRadarView;
class ZelkW5HudTaskMarks;

/// The radar with its buttons, and the clicks on its map.
class ZelkW5HudRadar : public HudPiece {
public:
    static inline Ref<ZelkW5HudRadar> Instance;

    Ref<Box> BuildRadar(ZelkW5HudTaskMarks& marks);    // they stand in its map
    void Refresh();                                    // the place's name, from the legacy HUD
    void UpdateTeamFlash();

    Ref<Box> RadarButtonRect(std::string_view name) const;
    bool SetRadarButtonShown(std::string_view name, bool on);    // false: there is no such button
    void Zoom(float k);                                          // below 1: nearer

    struct RadarMarkRow {
        const char* Setting;
        uint32_t WhileHidden, WhileShown;    // texts
    };
    static const std::span<const RadarMarkRow> RadarMarkRows;
    void ShowRadarMarkMenu(Vec2 screen);

    // Its map.
    Ref<ZelkRadarView> RadarView() const;
    float RadarDiameter() const { return _flashD; }
    Ref<Box> TeamFlashRect() const { return _flash.Rect; }

    // Clicks on it: units from the middle of a disc of that width.
    static constexpr float MoveFlashSeconds = 3, TeamFlashSeconds = 10;
    bool RadarMoveClick(float dx, float dy, float diameter);
    bool RadarAltClick(float dx, float dy, float diameter);
    bool MarkTeamWhither(float x, float z);    // whether it was sent
    void TeamFlash(float x, float z);
    void OnTeamWhither(int32_t scene, int32_t x, int32_t z);
    bool TeamFlashOn() const { return _flash.On(); }
    Vec2 TeamFlashAt() const { return _flash.At; }

    // For tests.
    bool RadarAdopted = false;
    std::vector<std::string> LastRadarMenu;
    std::string LastRadarMove;
    int32_t TeamMarksSent = 0;
    int32_t RadarButtonsAdopted() const { return int32_t(_radarBtns.size()); }
    int32_t RadarButtonCount() const;    // that are shown
    std::string ZoneText() const;
    std::string CoordText() const;
    bool TeamFlashShown() const;
    void TestClearFlash() { _flash.Until = -1; }

private:
    void BuildZoneStrip();
    void AdoptRadarPicture(const Ref<Box>& mask);
    void BuildRadarButtons();
    void BuildTeamFlash();
    void LayoutRadarArc();
    std::optional<Vec2> RadarPoint(float dx, float dy, float diameter) const;

    Ref<Box> _mini, _flashMask;
    Ref<Label> _zone, _coord;
    std::vector<Ref<Box>> _radarBtns;
    float _arcCy = 0, _arcR = 0, _baseSpan = 0, _flashD = 0;
    RadarFlash _flash;
    Base::Subscription _teamWhither;
    const void* _whitherTeam = nullptr;
};

}
