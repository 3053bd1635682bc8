/*
 * Visits gates in the running game and checks that the effect in the world, the radar mark, the
 * mouse pointer and the big map agree on each. Gate moves the character and the camera, tests the
 * effect and the radar itself, then calls Pointer and Map while the camera still looks at the
 * gate. Between the two visits, Perf measures the cost of the effects and Unknown13404 ends a
 * journey at an NPC that the client doesn't hold; both use the scene that the first visit left
 * loaded. The character must already be in the game when Steps begins.
 */
#include "Base/EnumName.h"
#include "Engine/Core/Scene.h"
#include "Engine/Render/Texture.h"
#include "Features/Travel/ZelkAutoPath.h"
#include "Features/Travel/ZelkAutoPathRunner.h"
#include "Features/Travel/ZelkGateFx.h"
#include "Features/ZelkSystems.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkRadarVip.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Units/ZelkAvatar.h"
#include "Presentation/Fx/ZelkFxEffect.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Quests/GateEyes.h"
#include "SelfTests/Scenario.h"
#include "SelfTests/ZelkW5PkOnayTest.h"
#include "UI/Hud/ZelkW5Hovers.h"
#include "UI/Hud/ZelkW5RadarGates.h"
#include "UI/Kit/ZelkLinkCursor.h"
#include "UI/Map/ZelkWorldMapUi.h"
#include "UI/ZelkGameUi.h"

#include <algorithm>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using UI::ZelkW5GateHover;
using UI::ZelkW5RadarGates;
using World::ZelkGateFx;
namespace Cursor = UI::ZelkLinkCursor;

/// Two gates of a real world, and a walk to somebody whom the client has never seen.
class ZelkW5J53CanliTest final : public Scenario {
    // Scene and Gate say where to go, Pin and Remote what must be found there, Yaw and FromGate
    // how to look at it. The two visits mirror each other: pin 1 of scene 1 leads to scene 31, and
    // pin 0 of scene 31 leads back to 1.
    struct Visit {
        std::string Name;
        int32_t Scene;
        Engine::Vec2 Gate;
        uint32_t Pin;
        int32_t Remote;
        float Yaw;
        bool FromGate;    // looks from there, else from the character
    };

    Routine Steps() override;
    Routine Gate(Visit visit);
    Routine Pointer(Visit visit);
    Routine Map(std::string name);
    Routine Perf();
    static std::string Ports();
    Routine Unknown13404();
};

namespace {

const Scenario::Entry<ZelkW5J53CanliTest> w5J53CanliTest({.Switch = "-zelkW5J53CanliTest",
                                                          .Tag = "[W5-J53-CANLI]",
                                                          .Form = ReportForm::Lines,
                                                          .Files = "j53canli_",
                                                          .Folder = "j53_canli",
                                                          .Width = 1920,
                                                          .Height = 1080});

}

Routine ZelkW5J53CanliTest::Steps()
{
    // Pointer writes this shared override later; setting it through undo first lets it be put back
    // even if a step ends early.
    undo.Set(ZelkW5GateHover::PointerOverride, std::nullopt);
    co_await ZelkW5PkOnayTest::Kapat(3, [this](const std::string& line) { Step(line); });
    Step(Format("oyunda '{0}' sahne {1} ({2:0},{3:0})", client->Self->displayName, client->SceneId, Here().X, Here().Y));
    co_await Gate({"jiangdu", 1, {786, 702}, 1, 31, 0, true});
    co_await Perf();
    co_await Unknown13404();
    co_await Gate({"hulu", 31, {238, 58}, 0, 1, 75, false});
}

Routine ZelkW5J53CanliTest::Gate(Visit visit)
{
    co_await Goto(visit.Scene);
    // Stands off the gate and not in it: for the gate at 786, 702 the character goes to 771, 698.
    co_await Tp(visit.Gate - Engine::Vec2{15, 4}, 2);
    Step(Format("sahne {0} konum ({1:0.0},{2:0.0})", client->SceneId, Here().X, Here().Y));
    const std::string tag = visit.Name + ": ";
    Check(client->SceneId == visit.Scene, tag + Format("sahne {0}", client->SceneId));
    // Kept for the end of the visit, when the camera goes back to it.
    const auto target = client->camRig->target;
    const auto marker = Engine::Node::Create("J53Bakis");    // a little west of the gate
    marker->SetPosition({visit.Gate.X - 3, client->HeightAt(visit.Gate.X - 3, visit.Gate.Y), visit.Gate.Y});
    if (visit.FromGate)
        client->camRig->target = marker;
    client->camRig->distance = visit.FromGate ? 16 : 18;
    client->camRig->yaw = visit.Yaw;
    // Takes the new target, distance and yaw at once, so the wait below is left for the scene and
    // not for the camera's travel.
    client->camRig->SnapNow();
    Step(Format("{0}: kamera {1}, yön {2:0}°", visit.Name, visit.FromGate ? "geçidin 3 m önünde" : "karakterde", visit.Yaw));
    co_await Seconds(1.5);

    const auto effects = ZelkGateFx::Instance;
    const auto radar = ZelkW5RadarGates::Instance;
    if (!effects || !radar)
        co_return Fail(tag + "geçit katmanları yok");
    const auto port = std::ranges::find_if(effects->Ports, [&](const auto& each) { return each.Gate.Pin == visit.Pin; });
    // Becomes null when no port has this pin, and the check below tests it first, so port isn't
    // read at the end of the list.
    const auto effect = port == effects->Ports.end() ? nullptr : port->Effect;
    Check(effect && port->Gate.RemoteScene == visit.Remote && effect->MyNode().Active() && effect->Playing(),
          tag + Format("geçit efekti 63194 pin {0} → {1} görünür ve oynuyor (geçitler: {2})", visit.Pin, visit.Remote, Ports()));
    if (effect) {
        // The height is sampled 2 units back on both axes, not at the gate: for 786, 702 the
        // effect must stand at X 786 and Z 702.5 with the ground height of 784, 700.
        const Engine::Vec3 wanted{visit.Gate.X, client->HeightAt(visit.Gate.X - 2, visit.Gate.Y - 2), visit.Gate.Y + 0.5f};
        const Engine::Vec3 at = effect->MyNode().WorldPosition();
        Check((at - wanted).Length() < 0.05f,
              tag
                  + Format("efekt konumu ({0:0.00}, {1:0.00}, {2:0.00}) ≈ ({3:0.00}, {4:0.00}, {5:0.00})", at.X, at.Y, at.Z,
                           wanted.X, wanted.Y, wanted.Z));
    }
    const auto* const mark = radar->MarkOf(int32_t(visit.Pin));
    Check(mark && mark->rect->MyNode().Active(), tag + Format("radarda geçit işareti ({0} görünür)", radar->Shown));
    // A hidden mark has already failed above; pointing at it would add a second failure for the
    // same reason.
    if (mark && mark->rect->MyNode().Active()) {
        const std::string tip = GateEyes::Leads(visit.Remote);
        co_await Hands::Point(mark->img);
        co_await Frames(1);
        Check(GateEyes::Tooltip() == tip, tag + "radar ipucu «" + GateEyes::Tooltip() + "»");
        co_await Shot(visit.Name + "_0_radar_ipucu");
        // Takes the hand off the mark, so that its tooltip doesn't stay over the pictures that
        // follow.
        co_await Hands::Point(GateEyes::Aside);
    }
    co_await Pointer(visit);
    co_await Map(visit.Name);
    // Restored after Pointer and Map, which need the gate in view, and before the marker is
    // destroyed, so that the camera doesn't follow a node that is gone.
    client->camRig->target = target;
    client->camRig->SnapNow();
    marker->Destroy();
}

Routine ZelkW5J53CanliTest::Pointer(Visit visit)
{
    // Aims a little off the gate's exact point, at 786.3, 702.3 for the first one. The check that
    // it lies within the picture comes first, so that a wrong camera isn't mistaken for a broken
    // hover.
    const Engine::Vec2 at = GateEyes::OnScreen(*client, visit.Gate + Engine::Vec2{0.3f, 0.3f});
    Check(at.X > 0 && at.X < float(width) && at.Y > 0 && at.Y < float(height),
          visit.Name + Format(": geçit ekranda ({0:0}, {1:0})", at.X, at.Y));
    ZelkW5GateHover::PointerOverride = at;
    co_await Frames(3);
    const auto hover = ZelkW5GateHover::Instance;
    // The name must not be empty and must match: if both names were missing, two empty strings
    // would be equal and pass.
    Check(hover && hover->Hovered && hover->Hovered->Pin == visit.Pin && Cursor::Current == Cursor::Kind::ChangeScene
              && !hover->ShownName().empty() && hover->ShownName() == GateEyes::NameOf(visit.Remote),
          Format("{0}: geçit üstünde imleç {1} ({2}), ad «{3}»", visit.Name, Base::EnumName(Cursor::Current),
                 Cursor::Shown() ? Cursor::Shown()->Name : "-", hover ? hover->ShownName() : ""));
    co_await Shot(visit.Name + "_1_dunya_fare", at);
    // Gives the pointer back, so that the map and later steps don't hover over the gate any more.
    ZelkW5GateHover::PointerOverride.reset();
}

Routine ZelkW5J53CanliTest::Map(std::string name)
{
    const auto map = client->ui->WorldMap;
    if (!map)
        co_return Fail(name + ": büyük harita yok");
    // Toggle would close a map that is already open.
    if (!map->Open())
        map->Toggle();
    co_await Seconds(0.6);
    const auto shown =
        size_t(std::ranges::count_if(map->GateMarks, [](const auto& mark) { return mark.rect->MyNode().Active(); }));
    // Counts all ports of the scene, also those whose effect isn't visible now, since the map has
    // to mark each of them. The check asks for more than 0 because an empty map of an empty scene
    // would match.
    const size_t gates = ZelkGateFx::Instance->Ports.size();
    Check(map->Open() && shown > 0 && shown == gates,
          name + Format(": büyük haritada {0} geçit işareti (sahnede {1})", shown, gates));
    co_await Shot(name + "_2_buyuk_harita");
    map->Toggle();
    co_await Frames(1);
}

std::string ZelkW5J53CanliTest::Ports()
{
    std::vector<std::string> ports;
    // One entry reads 1→31*, with the star for a port that is visible at the moment.
    for (const auto& port : ZelkGateFx::Instance->Ports)
        ports.push_back(Format("{0}→{1}{2}", port.Gate.Pin, port.Gate.RemoteScene, port.Visible ? "*" : ""));
    return Base::Join(ports, ", ");
}

Routine ZelkW5J53CanliTest::Perf()
{
    const auto effects = ZelkGateFx::Instance;
    // Without effects this is an empty iterator of the same type; the test below stops at !effects
    // and doesn't compare it. Any port with an effect will do, as it is needed just to reach the
    // parent node.
    const auto first = effects ? std::ranges::find_if(effects->Ports, [](const auto& port) { return bool(port.Effect); })
                               : decltype(effects->Ports.begin()){};
    if (!effects || first == effects->Ports.end())
        co_return Fail("geçit efekti yok");
    GateEyes::Cost cost;
    // Measures with the effects on and off. The check comes after it on purpose: the effects must
    // be playing again once their root has been switched back on.
    co_await GateEyes::Measure(first->Effect->MyNode().Parent(), cost);
    const auto visible = std::ranges::count_if(effects->Ports, [](const auto& port) { return port.Visible; });
    // Ports that aren't visible pass, and an empty list passes too, which is why the check also
    // asks for visible > 0.
    const bool play = std::ranges::all_of(
        effects->Ports, [](const auto& port) { return !port.Visible || (port.Effect && port.Effect->Playing()); });
    Check(visible > 0 && play, Format("kök yeniden açılınca görünür geçit efektleri yine oynuyor ({0})", visible));
    Step(Format("PERF canlı (sahne {0}, {1} geçit, görünür {2}): efekt açık {3} | kapalı {4}", client->SceneId,
                effects->Ports.size(), visible, GateEyes::Cost::Summary(cost.On), GateEyes::Cost::Summary(cost.Off)));
}

/// The server may name somebody whom this client can't see: the walk ends without a touch and without a complaint.
Routine ZelkW5J53CanliTest::Unknown13404()
{
    using World::AutoPathState;
    auto* const systems = Systems::ZelkSystems::Modules();
    const auto runner = Engine::FindAny<World::ZelkAutoPathRunner>();
    if (!systems || !runner)
        co_return Fail("13404: otomatik yol modülü yok");
    World::ZelkAutoPath& path = *systems->AutoPath;
    // A copy, as the next line strikes out entries and the radar's own list must stay whole. What
    // remains has a name and isn't in the client's table.
    std::vector<Game::ZelkRadarVipInfo> far = systems->RadarVip->Vips[client->SceneId];
    std::erase_if(far, [this](const auto& vip) { return vip.NameTextId == 0 || client->FindNpc(uint32_t(vip.Erid)); });
    if (far.empty())
        co_return Fail("13404: sahnede uzak radar NPC'si yok");
    const auto distance = [here = Here()](const auto& vip) { return (Engine::Vec2{vip.X, vip.Z} - here).Length(); };
    // The farthest one is the least likely to come into view during the wait, which would spoil
    // the case.
    const Game::ZelkRadarVipInfo vip = *std::ranges::max_element(far, {}, distance);
    Step(Format("13404: hedef {0} «{1}», uzaklık {2:0} m, istemci tablosunda: {3}", vip.ToString(),
                Game::ZelkTexts::Get(vip.NameTextId), distance(vip), bool(client->FindNpc(uint32_t(vip.Erid)))));
    // The target is the spot where the character stands, so the walk is over before it starts and
    // ReachedEnd can be called directly. The name's text id is what makes it a journey to
    // somebody.
    path.Target = std::make_shared<const World::AutoPathTarget>(World::AutoPathTarget{
        .Scene = client->SceneId, .X = Here().X, .Z = Here().Y, .NpcNameTextId = vip.NameTextId, .Label = "J53"});
    // Counters may already hold values from earlier play, so they are noted here and compared by
    // their difference.
    const int32_t touches = client->TouchesSent, unknown = runner->Unknown13404, replies = path.FindPathReplies;
    client->Begin(Game::Errand::Journey);
    path.ReachedEnd();
    // Ends at the reply or as soon as the path leaves WaitingNpc, so a journey that gives up early
    // doesn't use the whole 15 s.
    co_await WaitFor([&] { return path.FindPathReplies > replies || path.State != AutoPathState::WaitingNpc; }, 15,
                     "13404 cevabı");
    // Looked up right after the reply, before the pause below, during which the NPC might still
    // appear.
    const bool isKnown = bool(client->FindNpc(path.FoundNpcCrid));
    Step(Format("13404 geldi: {0}, CRID {1}, nesne tablosunda: {2}, durum {3}", path.FindPathReplies > replies, path.FoundNpcCrid,
                isKnown, Base::EnumName(path.State)));
    // Leaves time for a late touch or error message, as their absence is what the last check is
    // about.
    co_await Seconds(3);
    // Without a reply, or with an NPC the client knows, the case never arose; that is reported as
    // a failed setup and not as a passed check.
    if (path.FindPathReplies == replies || isKnown)
        co_return Fail(Format("13404 durumu kurulamadı (yanıt {0}, CRID tabloda {1})", path.FindPathReplies - replies, isKnown));
    Check(client->TouchesSent == touches && runner->Unknown13404 == unknown + 1 && path.State == AutoPathState::Idle
              && path.LastError != "diyalog açılmadı",
          Format("13404 bilinmeyen CRID: 177 yok (dokunma {0}), sessiz son ({1}, sayaç {2})", client->TouchesSent - touches,
                 Base::EnumName(path.State), runner->Unknown13404 - unknown));
}

}
