#pragma once

#include <vector>

#include "Features/Travel/ZelkGates.h"
#include "UI/Hud/ZelkW5RadarLayer.h"

namespace Zelk::UI {

/// The gates of the scene on the radar. The map's picture shows them; their marks tell where they lead.
class ZelkW5RadarGates : public ZelkW5RadarLayer {
public:
    static constexpr float OrigPx = 12;
    static const Color PortalBlue, PortalCore;
    static inline bool VisibleStandIn = false;    // marks draw a gate of their own

    struct Mark {
        World::ZelkGate gate;
        Ref<Box> rect;
        Ref<Image> img;
        std::string tip;
    };

    static inline Ref<ZelkW5RadarGates> Instance;
    static Ref<ZelkW5RadarGates> Build(const Ref<ZelkW5HudRadar>& hud);

    static Ref<Image> MakeDoorIcon(const Ref<Box>& rect);    // returns what takes the pointer
    static std::string TipOf(const World::ZelkGate& gate);

    std::vector<Mark> Marks;
    int32_t Shown = 0;
    const Mark* MarkOf(int32_t pin) const;

    void LateUpdate() override;

private:
    void Rebuild(int32_t scene);

    std::optional<int32_t> _scene;
};

}
