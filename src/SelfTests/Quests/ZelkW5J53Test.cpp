/*
 * Runs an offline scenario that stands near a gate between scenes and checks how gates show in the
 * world, on the radar, under the pointer and on the world map, and what their effects cost in
 * frame time. Steps first makes effects, radar and map believe they are in scene 1 and puts the
 * camera beside the east gate. It then waits for the gate layers and awaits the five parts in
 * turn. The world and map parts compare with the table of expected gates; the east gate is the one
 * looked at closely throughout.
 */
#include "Base/EnumName.h"
#include "Engine/Render/Renderer.h"
#include "Engine/Render/Texture.h"
#include "Engine/Ui/Image.h"
#include "Features/Travel/ZelkGateFx.h"
#include "Features/Travel/ZelkGates.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Presentation/Fx/ZelkFxEffect.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Quests/GateEyes.h"
#include "SelfTests/Scenario.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkRadarView.h"
#include "UI/Hud/ZelkW5Hovers.h"
#include "UI/Hud/ZelkW5HudRadar.h"
#include "UI/Hud/ZelkW5RadarGates.h"
#include "UI/Hud/ZelkW5RadarVips.h"
#include "UI/Kit/ZelkLinkCursor.h"
#include "UI/Map/ZelkWorldMapUi.h"
#include "UI/ZelkGameUi.h"

#include <algorithm>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Ref;
using Engine::Routine;
using Engine::Seconds;
using UI::ZelkW5GateHover;
using UI::ZelkW5RadarGates;
using World::ZelkGateFx;
namespace Cursor = UI::ZelkLinkCursor;

/// Gates between scenes: their effects in the world, their marks on the radar and on the map, and the pointer over them.
class ZelkW5J53Test final : public Scenario {
    Routine Steps() override;
    Routine Effects();
    Routine Radar();
    Routine Pointer();
    Routine Map();
    Routine Perf();

    // Null when no port has that pin. The result points into the live list of ports, so take what
    // you need from it before waiting for frames.
    const ZelkGateFx::Port* Port(uint32_t pin) const;
};

namespace {

struct Way {
    uint32_t Pin;
    Engine::Vec2 Centre;
    int32_t Scene;    // where it leads
};
// Pins are not indices: the third row has pin 3 and there is no pin 2, so look a gate up by its
// Pin.
constexpr Way Gates[] = {{0, {342, 50}, 4}, {1, {786, 702}, 31}, {3, {46, 558}, 2}, {4, {942, 74}, 35}};
// This and the next two constants repeat the second row of Gates and have to change together with
// it.
constexpr uint32_t EastPin = 1;    // the player stands west of it
constexpr Engine::Vec2 EastCentre{786, 702};
constexpr int32_t BehindEast = 31;

// Constructing this static entry is what ties the scenario to its switch. The starting place has
// an X 22 below that of the east gate's centre (764 against 786) and a Y 6 below it.
const Scenario::Entry<ZelkW5J53Test> w5J53Test({.Switch = "-zelkW5J53Test",
                                                .Tag = "[W5-J53]",
                                                .Kind = ScenarioKind::Offline,
                                                .World = {.Place = {764, 696},
                                                          .Level = 35,
                                                          .Hp = 1756,
                                                          .Mp = 3230,
                                                          .Crid = 0x7EEC5301,
                                                          .CameraDistance = 16,
                                                          .Detail = "çevrimdışı J53 testi"},
                                                .Form = ReportForm::Lines,
                                                .Files = "j53_",
                                                .Folder = "j53_test"});

}

const ZelkGateFx::Port* ZelkW5J53Test::Port(uint32_t pin) const
{
    // A reference, not a copy: the pointer returned below would otherwise point into a local list
    // that is gone.
    const auto& ports = ZelkGateFx::Instance->Ports;
    const auto found = std::ranges::find_if(ports, [pin](const auto& port) { return port.Gate.Pin == pin; });
    return found == ports.end() ? nullptr : &*found;
}

Routine ZelkW5J53Test::Steps()
{
    constexpr int32_t scene = 1;
    const auto here = [] { return scene; };
    // All three hooks get the same answer, so that effects, radar and map agree on the scene.
    // Setting them through undo puts the former hooks back at the end.
    undo.Set(ZelkGateFx::SceneHook, here);
    undo.Set(UI::ZelkW5RadarVips::SceneHook, here);
    undo.Set(UI::ZelkWorldMapUi::SceneHook, here);
    const auto marker = Engine::Node::Create("J53Hedef");    // a little west of the gate
    // Plan coordinates are X and Y, while the world's second axis is height. The plan's Y
    // therefore goes into the third component, here (783, ground height, 702).
    marker->SetPosition({EastCentre.X - 3, client->HeightAt(EastCentre.X - 3, EastCentre.Y), EastCentre.Y});
    client->camRig->target = marker;
    client->camRig->SnapNow();
    // The wait has a limit and may end with something still absent, hence the second test below of
    // the two layers whose instances the parts use unchecked.
    co_await Await([] { return UI::HudPlaces::Instance && ZelkGateFx::Instance && ZelkW5RadarGates::Instance; }, 6);
    co_await Seconds(1.5);
    if (!ZelkGateFx::Instance || !ZelkW5RadarGates::Instance)
        co_return Fail("geçit katmanları yok");
    Step(Format("beklenen ipucu «{0}», hedef adı «{1}»", GateEyes::Leads(BehindEast), GateEyes::NameOf(BehindEast)));
    co_await Effects();
    co_await Radar();
    co_await Pointer();
    co_await Map();
    co_await Perf();
}

// ---- in the world

Routine ZelkW5J53Test::Effects()
{
    const auto& ports = ZelkGateFx::Instance->Ports;
    std::vector<std::string> names, missing;
    for (const auto& port : ports)
        names.push_back(Format("Gecit_{0}_{1}", port.Gate.Pin, port.Gate.RemoteScene));
    // A gate counts as missing not only without a port or an effect, but also when its port leads
    // to another scene or has another centre.
    for (const Way& gate : Gates)
        if (const auto* const port = Port(gate.Pin);
            !port || !port->Effect || port->Gate.RemoteScene != gate.Scene || port->Gate.Centre() != gate.Centre)
            missing.push_back(Format("Gecit_{0}_{1}", gate.Pin, gate.Scene));
    // Four different pins found among exactly four ports leave no room for an extra or a doubled
    // one.
    Check(ports.size() == std::size(Gates) && missing.empty(),
          Format("dünyada {0} geçit efekti: ", ports.size()) + Base::Join(names, ", ") + Judges::Named("eksik", missing));
    const auto* const port = Port(EastPin);
    if (!port || !port->Effect)
        co_return Fail("doğu geçidinin efekti yok");
    // Holding the effect itself keeps the checks after the long wait independent of the port's
    // place in the list.
    const Ref<Fx::ZelkFxEffect> effect = port->Effect;
    const Engine::Vec3 at = effect->MyNode().WorldPosition();
    // The ground height is sampled at (784, 700), not at the centre, and the third component lies
    // half a unit beyond the centre's Y of 702. The distance allowed is 0.05.
    const Engine::Vec3 wanted{786, client->HeightAt(784, 700), 702.5f};
    Check(port->Visible && effect->MyNode().Active() && (at - wanted).Length() < 0.05f,
          Format("doğu geçidi görünür, konum ({0:0.00}, {1:0.00}, {2:0.00}) ≈ ({3:0.##}, {4:0.00}, {5:0.##})", at.X, at.Y, at.Z,
                 wanted.X, wanted.Y, wanted.Z));
    // The camera looks at the east gate, so the effects of the others should be off. A port
    // without an effect is not counted here, but it has already failed the check for missing
    // gates.
    const auto others = std::ranges::count_if(ports, [](const auto& other) {
        return other.Gate.Pin != EastPin && other.Effect && other.Effect->MyNode().ActiveSelf();
    });
    Check(others == 0, Format("görüş dışındaki {0} geçit kapalı (frustum)", ports.size() - 1));
    Check(effect->Playing() && effect->effectId == 63194,
          "efekt 63194 TX_ChuanSongMen_Final oynuyor (" + effect->effectName + ")");
    // Playing is asked before and after this wait, because an effect that does not loop could pass
    // the first check. Counting active renderers as well shows that there is something to draw.
    co_await Seconds(6);
    const auto drawn =
        std::ranges::count_if(effect->MyNode().All<Engine::Renderer>(), [](const auto& each) { return each->Active(); });
    Check(effect->Playing() && drawn > 0,
          Format("6 s sonra hâlâ oynuyor (döngü), etkin çizici {0}, parçacık {1}", drawn, effect->AliveParticles()));
    co_await Shot("1_dunya");
}

// ---- on the radar

Routine ZelkW5J53Test::Radar()
{
    const auto radar = ZelkW5RadarGates::Instance;
    // Counts afresh at each call, so the same lambda serves before, during and after the marks are
    // hidden.
    const auto shown = [&] {
        return std::ranges::count_if(radar->Marks, [](const auto& mark) { return mark.rect->MyNode().ActiveSelf(); });
    };
    const auto* const mark = radar->MarkOf(int32_t(EastPin));
    if (!mark || !mark->rect || !mark->img)
        co_return Fail("radarda doğu geçidi işareti yok");
    Check(mark->rect->MyNode().Active() && shown() == 1,
          Format("radarda doğu geçidi işareti (etkin {0}/{1}; uzaktakiler daire dışında)", shown(), radar->Marks.size()));
    // Whether an image is drawn is judged by its alpha: one with alpha 0 can still catch the
    // pointer.
    const auto isDrawn = [](const auto& image) { return image->Color().A > 0; };
    // The mark has to be an invisible area that the pointer can hit. Its pivot {0, 1} is the upper
    // left corner, so that corner, not the middle, lies on the position checked next.
    Check(std::ranges::none_of(mark->rect->MyNode().template All<Engine::Ui::Image>(), isDrawn) && mark->img->PointerTarget
              && mark->rect->Place().Pivot == Engine::Vec2{0, 1},
          Format("işaret çizilmiyor (TR RadarDlgTranPic boş): görünmez {0:0}×{1:0} fare alanı, sol üst köşe noktada",
                 mark->rect->Width(), mark->rect->Height()));
    const auto& view = client->ui->MainHud->RadarView;
    const float diameter = UI::ZelkW5HudRadar::Instance->RadarDiameter();
    // The offset from the radar's centre in metres, times pixels per metre. If the centre were the
    // starting place, the offset would be (22, 6); a diameter of 150 over 100 metres would then
    // give (33, 9).
    const Engine::Vec2 wanted = (EastCentre - view->Center()) * (diameter / view->viewMeters), at = mark->rect->Position();
    Check(
        (at - wanted).Length() < 0.5f && wanted.X > 0 && wanted.Y > 0,
        Format("radar işareti blok merkezinde: ({0:0.0}, {1:0.0}) ≈ ({2:0.0}, {3:0.0}) (merkez ({4:0}, {5:0}), görüş {6} m, çap "
               "{7:0})",
               at.X, at.Y, wanted.X, wanted.Y, view->Center().X, view->Center().Y, view->viewMeters, diameter));
    co_await Hands::Point(mark->img);
    co_await Frames(1);
    Check(GateEyes::Tooltip() == GateEyes::Leads(BehindEast), "radar ipucu «" + GateEyes::Tooltip() + "»");
    co_await Shot("2_radar");
    // Takes the pointer off the mark before the marks are hidden and shown again.
    co_await Hands::Point(GateEyes::Aside);

    // A Restores of its own, so that the setting can be put back in the middle of the scenario.
    // Should the routine end earlier, its destructor does it.
    Restores setting;
    setting.Setting("ui_HideRadarMark", 1);
    co_await Frames(2);
    Check(shown() == 0, "«Radar işaretlerini gizle» açıkken radarda geçit yok");
    // Brings back the value from before, not simply 0. The last check thus relies on the marks
    // having been shown at the start, which the first check of this part has tested.
    setting.Undo();
    co_await Frames(2);
    Check(shown() == 1, "kapanınca işaret geri");
}

// ---- under the pointer

Routine ZelkW5J53Test::Pointer()
{
    // Registers the former override for the end of the scenario; the plain assignments below need
    // no undo of their own.
    undo.Set(ZelkW5GateHover::PointerOverride, std::nullopt);
    const auto hover = ZelkW5GateHover::Instance;
    if (!hover)
        co_return Fail("geçit imleci yok");
    // A point 0.3 off the centre on both axes, still on the gate, turned into a screen position.
    const Engine::Vec2 pointer = GateEyes::OnScreen(*client, EastCentre + Engine::Vec2{0.3f, 0.3f});
    ZelkW5GateHover::PointerOverride = pointer;
    co_await Frames(3);
    // Null stands for the system's own cursor, so it is tested before the name is read.
    const auto shown = Cursor::Shown();
    // The kind alone would not prove that the picture changed, so the image shown must also be the
    // current frame of that kind's animation.
    Check(Cursor::Current == Cursor::Kind::ChangeScene && shown
              && shown == Cursor::Frames(Cursor::Kind::ChangeScene)[Cursor::Frame],
          Format("geçit üstünde imleç: {0} ({1})", shown ? shown->Name : "sistem", Base::EnumName(Cursor::Current)));
    // Two empty names would be equal too, hence the second condition.
    Check(hover->ShownName() == GateEyes::NameOf(BehindEast) && !hover->ShownName().empty(),
          "imlecin yanında hedef sahne adı «" + hover->ShownName() + "»");
    if (!hover->Label())
        Fail("imlecin yanında ad yok");
    else {
        const Engine::Rect name = Judges::ScreenRect(hover->Label());
        // With the pointer at (400, 300), the name's left edge belongs at 430 and its top at 300,
        // each within 1.5 pixels.
        Check(std::abs(name.X - pointer.X - 30) <= 1.5f && std::abs(name.Top() - pointer.Y) <= 1.5f,
              Format("ad imlecin 30 px sağında, üstü imleç hizasında (sol üst {0:0.0}, {1:0.0}, imleç {2:0.0}, {3:0.0})", name.X,
                     name.Top(), pointer.X, pointer.Y));
    }
    co_await Shot("3_fare", pointer);
    // Ten metres west of the centre, at (776, 702), which has to be off the gate.
    ZelkW5GateHover::PointerOverride = GateEyes::OnScreen(*client, EastCentre - Engine::Vec2{10, 0});
    co_await Frames(3);
    Check(Cursor::Current == Cursor::Kind::Normal && hover->ShownName().empty(),
          Format("geçit dışında normal imleç ({0}), ad yok", Base::EnumName(Cursor::Current)));
    // Cleared now rather than at the scenario's end, because the map part points with Hands and
    // not through this override.
    ZelkW5GateHover::PointerOverride.reset();
}

// ---- on the map

Routine ZelkW5J53Test::Map()
{
    const auto map = client->ui->WorldMap;
    if (!map)
        co_return Fail("büyük harita yok");
    // Toggle would close a map that is already open.
    if (!map->Open())
        map->Toggle();
    co_await Seconds(0.5);
    const auto shown = std::ranges::count_if(map->GateMarks, [](const auto& mark) { return mark.rect->MyNode().Active(); });
    // Both numbers must be four: the marks that exist and those that are active. Unlike the radar,
    // the map shows the distant gates as well.
    Check(map->Open() && size_t(shown) == std::size(Gates) && map->GateMarks.size() == std::size(Gates),
          Format("büyük haritada {0} geçit işareti ({1})", std::size(Gates), shown));
    const auto mark = std::ranges::find_if(map->GateMarks, [](const auto& each) { return each.gate.Pin == EastPin; });
    if (mark == map->GateMarks.end())
        co_return Fail("haritada doğu geçidi yok");
    const float coverage = UI::ZelkRadarView::Coverage(client->MapName);
    // The centre's share of the covered ground, times the map's size. With a coverage of 1024 and
    // a map 512 wide and high, (786, 702) would land at (393, 351).
    const Engine::Vec2 at = mark->rect->Position(), size = map->MapRect->Size(),
                       wanted{EastCentre.X / coverage * size.X, EastCentre.Y / coverage * size.Y};
    Check((at - wanted).Length() < 0.5f,
          Format("doğu işareti blok merkezinde (({0:0.0}, {1:0.0}) ≈ ({2:0.0}, {3:0.0}), kapsam {4})", at.X, at.Y, wanted.X,
                 wanted.Y, coverage));
    co_await Hands::Point(mark->rect);
    co_await Frames(1);
    Check(GateEyes::Tooltip() == GateEyes::Leads(BehindEast), "büyük harita ipucu «" + GateEyes::Tooltip() + "»");
    co_await Shot("4_harita");
    // Closes the map, so that the frame times measured next do not include it.
    map->Toggle();
    co_await Frames(1);
}

// ---- what they cost

Routine ZelkW5J53Test::Perf()
{
    const auto* const port = Port(EastPin);
    if (!port || !port->Effect)
        co_return Fail("doğu geçidinin efekti yok");
    GateEyes::Cost cost;
    // The parent of the effect's node is what gets measured with and without, and the samples come
    // back in cost. The check after it makes sure that the effect plays again once its root is
    // back on.
    co_await GateEyes::Measure(port->Effect->MyNode().Parent(), cost);
    Check(port->Effect->MyNode().Active() && port->Effect->Playing(), "kök kapatılıp açılınca doğu geçidi efekti yine oynuyor");
    Step(Format("PERF kare süresi (doğu geçidi görünür, {0} geçit): efekt açık {1} | kapalı {2}", std::size(Gates),
                GateEyes::Cost::Summary(cost.On), GateEyes::Cost::Summary(cost.Off)));
    // Medians keep a few slow frames from deciding the result. For example, 17.5 ms with effects
    // and 16.6 ms without differ by 0.9 and pass.
    Check(GateEyes::Cost::Median(cost.On) - GateEyes::Cost::Median(cost.Off) < 2,
          "geçit efektleri kare süresini 2 ms'den az artırıyor");
}

}
