/*
 * The common ground of the layers of marks on the radar. AddBox hangs a layer's box beside the
 * marker of the destination, RadarDisc::Of reads what the radar shows at the moment, and
 * PlaceFixed sets a mark by that disc.
 */
#include "UI/Hud/ZelkW5RadarLayer.h"

#include <cmath>
#include <numbers>

#include "Base/Log.h"
#include "Features/Running.h"
#include "Game/Modules/ZelkLink.h"
#include "UI/Hud/ZelkRadarView.h"
#include "UI/Hud/ZelkW5HudRadar.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

std::optional<RadarDisc> RadarDisc::Of()
{
    const Ref<ZelkW5HudRadar> radar = ZelkW5HudRadar::Instance;
    const Ref<ZelkRadarView> view = radar ? radar->RadarView() : nullptr;
    if (!view || radar->RadarDiameter() <= 1)
        return {};
    return RadarDisc{view->Center(), view->viewMeters, radar->RadarDiameter()};
}

// Shortens the offset but keeps its direction: with a diameter of 127 and 7 from the rim, 56.5 is
// the most, so a length of 113 is halved.
Vec2 RadarDisc::Within(Vec2 offset, float fromRim) const
{
    const float length = offset.Length(), most = Diameter / 2 - fromRim;
    return length > most ? offset * (most / length) : offset;
}

void RadarDisc::PointOutwards(Box& arrow, Vec2 offset)
{
    // The arrow points up at rest, hence the 90 taken off: an offset to the right (1, 0) gives
    // -90.
    const auto turn = Engine::Quat::Euler(0, 0, std::atan2(offset.Y, offset.X) * 180 / std::numbers::pi_v<float> - 90);
    if (arrow.MyNode().Rotation() != turn)
        arrow.MyNode().SetRotation(turn);
}

Ref<ZelkW5HudRadar> RadarThatStands() { return ZelkW5HudRadar::Instance; }

Ref<Box> ZelkW5RadarLayer::AddBox(const Ref<ZelkW5HudRadar>& hud, const char* name, const char* logTag)
{
    const Ref<Box> marker = hud->TeamFlashRect();
    if (!marker)
        return {};
    const Ref<Box> box = ZelkW5Ui::Stretch(name, marker->Parent());
    box->MyNode().SetSiblingIndex(marker->MyNode().SiblingIndex());
    Base::Log::Info("{0} kuruldu", logTag);
    return box;
}

int32_t ZelkW5RadarLayer::Scene(const std::function<int32_t()>& hook)
{
    return hook ? hook() : Systems::OwnLink() ? Systems::OwnLink()->Scene : -1;
}

bool ZelkW5RadarLayer::PlaceFixed(Box& mark, const std::optional<RadarDisc>& disc, Vec2 world)
{
    // Without the check of Meters, Offset would be zero and every mark would land in the middle.
    const bool shown = disc && disc->Meters > 0 && disc->Holds(disc->Offset(world));
    if (shown)
        mark.SetPosition(disc->Offset(world));
    mark.SetActive(shown);
    return shown;
}

}
