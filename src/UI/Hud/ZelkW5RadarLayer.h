#pragma once

#include <functional>
#include <optional>

#include "Engine/Core/Component.h"
#include "Engine/Core/Math.h"
#include "Engine/Ui/Box.h"
#include "UI/UiPart.h"

namespace Zelk::UI {

class ZelkW5HudRadar;

/// What the radar shows in this frame. Offsets are units from its middle, north up.
struct RadarDisc {
    static constexpr float LegacyDiameter = 127;    // that marks were designed for

    Vec2 Center;    // x and z
    float Meters = 0, Diameter = 0;

    static std::optional<RadarDisc> Of();    // none while there is no map view

    Vec2 Offset(Vec2 world) const { return Meters > 0 ? (world - Center) / Meters * Diameter : Vec2(); }
    bool Holds(Vec2 offset) const { return offset.Length() <= Diameter / 2; }
    Vec2 Within(Vec2 offset, float fromRim) const;    // no further out than that
    float MarkScale() const { return Diameter > 1 ? Diameter / LegacyDiameter : 1; }
    static void PointOutwards(Box& arrow, Vec2 offset);    // one that points up
};

/// Marks on the HUD's radar: above its map, and below the marker of a destination. They go with the HUD.
class ZelkW5RadarLayer : public Engine::Component {
public:
    static constexpr int Order = 20;    // the HUD is shown or hidden, the map has moved

protected:
    template <typename Layer>
    static Ref<Layer> Make(const Ref<ZelkW5HudRadar>& hud, const char* name, const char* logTag)
    {
        const Ref<Box> box = AddBox(hud, name, logTag);
        if (!box)
            return {};
        Layer::Instance = box->Add<Layer>();
        Layer::Instance->_hud = hud;
        Layer::Instance->_layer = box;
        return Layer::Instance;
    }

    static int32_t Scene(const std::function<int32_t()>& hook);    // the player's, unless a test says otherwise
    static bool PlaceFixed(Box& mark, const std::optional<RadarDisc>& disc, Vec2 world);    // shown while it lies in the disc

    Ref<ZelkW5HudRadar> _hud;
    Ref<Box> _layer;

private:
    static Ref<Box> AddBox(const Ref<ZelkW5HudRadar>& hud, const char* name, const char* logTag);
};

Ref<ZelkW5HudRadar> RadarThatStands();

/// Registers such marks: `const UiPart radarGatesPart = OnRadar<ZelkW5RadarGates>();`
template <typename Layer>
UiPart OnRadar()
{
    return OnInterface<Layer>([](ZelkGameUi&) {
        if (const Ref<ZelkW5HudRadar> radar = RadarThatStands())
            Layer::Build(radar);
    });
}

}
