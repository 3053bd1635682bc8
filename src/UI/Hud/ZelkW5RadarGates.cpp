/*
 * Puts a mark on the radar for each gate of the scene, with a tip that tells where the gate leads.
 * LateUpdate drives it all: a new scene number makes Rebuild throw the marks away and make them
 * afresh, and in each frame the marks are placed on the disc or hidden. Gates don't move, so only
 * the disc under them changes between two rebuilds.
 */
#include "UI/Hud/ZelkW5RadarGates.h"

#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Settings/ZelkSettings.h"
#include "Game/Texts/ZelkTexts.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/HudTips.h"
#include "UI/Hud/ZelkW5HudRadar.h"
#include "UI/Hud/ZelkW5RadarVips.h"

namespace Zelk::UI {

using namespace HudParts;

namespace {

const UiPart radarGatesPart = OnRadar<ZelkW5RadarGates>();

}

const Color ZelkW5RadarGates::PortalBlue = Color::Of(79, 168, 255), ZelkW5RadarGates::PortalCore = Color::Of(200, 240, 255);

Ref<ZelkW5RadarGates> ZelkW5RadarGates::Build(const Ref<ZelkW5HudRadar>& hud)
{
    return Make<ZelkW5RadarGates>(hud, "RadarGecit", "[W5-RADAR-GECIT]");
}

Ref<Image> ZelkW5RadarGates::MakeDoorIcon(const Ref<Box>& rect)
{
    if (VisibleStandIn) {
        Disc(rect, Th().ink);
        Hoop(Inset("Halka", rect, 1), 62, PortalBlue);
        Disc(Inset("Ic", rect, 0.36f * std::max(4.0f, rect->Width())), PortalCore);
    }
    return Catch(rect);
}

std::string ZelkW5RadarGates::TipOf(const World::ZelkGate& gate)
{
    constexpr uint32_t door = 18252;
    return ZelkNoticeOut::T(door) + "->" + Game::ZelkTexts::Format(Game::ZelkTexts::Get(gate.RemoteNameTextId)).Shown();
}

const ZelkW5RadarGates::Mark* ZelkW5RadarGates::MarkOf(int32_t pin) const
{
    // Null if the scene has no such gate. The pointer leads into Marks, so it holds only until the
    // next Rebuild.
    const auto found = std::ranges::find_if(Marks, [pin](const Mark& mark) { return int32_t(mark.gate.Pin) == pin; });
    return found != Marks.end() ? &*found : nullptr;
}

void ZelkW5RadarGates::Rebuild(int32_t scene)
{
    const float size = OrigPx * RadarDisc{.Diameter = _hud->RadarDiameter()}.MarkScale();
    MyNode().ClearChildren();
    Marks.clear();
    for (const World::ZelkGate& gate : World::ZelkGates::ForScene(scene)) {
        const Ref<Box> rect = ZelkW5Ui::R(Base::Format("Gecit_{0}", gate.Pin), _layer, Middle, {}, {size, size}, TopLeft);
        Marks.push_back({gate, rect, MakeDoorIcon(rect), TipOf(gate)});
        HudTips::Tip(rect, [tip = Marks.back().tip] { return tip; });
    }
}

void ZelkW5RadarGates::LateUpdate()
{
    if (!_hud)
        return MyNode().Destroy();
    // _scene is empty at first and so differs from any number, even -1: the first frame always
    // builds.
    if (const int32_t scene = Scene(ZelkW5RadarVips::SceneHook); std::exchange(_scene, scene) != scene)
        Rebuild(scene);
    // With the setting on there is no disc, and PlaceFixed hides every mark.
    const auto disc = Settings::ZelkSettings::GetBool("ui_HideRadarMark") ? std::nullopt : RadarDisc::Of();
    Shown = 0;
    for (const Mark& mark : Marks)
        Shown += PlaceFixed(*mark.rect, disc, mark.gate.Centre());
}

}
