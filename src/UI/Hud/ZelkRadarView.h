#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Core/Math.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {

/// The map around the player, north up, with a cone for where the camera looks.
class ZelkRadarView : public Engine::Component {
public:
    static constexpr float DefaultCoverage = 2048;

    static Ref<ZelkRadarView> Build(const Ref<Box>& view, std::function<std::string_view()> map, std::function<Vec2()> pos,
                                    std::function<float()> yawDeg);
    static float Coverage(std::string_view map);    // metres that its picture spans; -1: unknown

    float viewMeters = 200;    // across the view
    std::string MapShown;      // empty: none
    bool HasMap() const;
    Vec2 Center() const { return _pos ? _pos() : Vec2(); }

    void Refresh();
    void LateUpdate() override { Refresh(); }

private:
    void ShowMap(std::string_view name);

    std::function<std::string_view()> _map;
    std::function<Vec2()> _pos;
    std::function<float()> _yaw;
    Ref<Engine::Ui::RawImage> _picture;
    Ref<Box> _cone;
    float _coverage = DefaultCoverage;
    float _coneYaw = 0;
};

}
