/*
 * Hangs a leaf-coloured square just beyond the camera's near plane and checks that the HUD still
 * draws over it and that the near plane hasn't moved. Without an own character it stops there.
 * With one, it also turns the camera around the character at several distances, on foot and
 * mounted, and finally travels back to where it began. The argument for the old camera runs the
 * same steps and pictures under another label, but leaves out the checks on the HUD order and the
 * near plane.
 */
#include "Engine/Core/Application.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Material.h"
#include "Engine/Render/Mesh.h"
#include "Engine/Render/MeshRenderer.h"
#include "Engine/Render/Shader.h"
#include "Engine/Ui/Canvas.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Items/ZelkItem.h"
#include "Features/Travel/ZelkK7Logic.h"
#include "Features/Travel/ZelkRide.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/Graphics/Place.h"
#include "SelfTests/Scenario.h"
#include "UI/Hud/ZelkW5HudCamera.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Game::ZelkFollowCamera;

/// A leaf right before the camera covers the world, but not the HUD. In a real world the camera is also taken close to the character.
class YaprakTest final : public Scenario {
    Routine Steps() override;
    Routine Around(std::string name, float distance);
    Routine Mounted();
    void CheckHud(const std::string& where);
    static bool IsOld() { return Engine::Application::HasArgument("-zelkW5EskiKamera"); }    // the HUD isn't kept in front
    static std::string Label() { return IsOld() ? "once" : "sonra"; }
};

namespace {

constexpr const char* Switch = "-zelkW5Y1";

// One switch is registered for two hosts. Steps doesn't ask which one it runs under; it branches
// on whether client->Self exists.
const Scenario::Entry<YaprakTest>
    offline({.Switch = Switch, .Kind = ScenarioKind::Hosted, .Host = "-zelkW5Offline", .Order = 16, .Label = "Y1: "}),
    live({.Switch = Switch, .Kind = ScenarioKind::Hosted, .Host = "-zelkW5HudTest", .Order = 5, .Label = "Y1: "});

}

void YaprakTest::CheckHud(const std::string& where)
{
    const auto hud = UI::ZelkW5HudCamera::Current;
    // AllOnTop may name a graphic in here for the message. A missing HUD camera fails the check
    // too, but then there is no name to show.
    std::string first;
    const bool onTop = hud && hud->AllOnTop(first);
    Check(onTop,
          Format("oyun tuvalinin bütün grafikleri ZTest Always ({0}{1})", where, first.empty() ? "" : ", ilk eksik: " + first));
}

Routine YaprakTest::Steps()
{
    constexpr float near = 0.3f;
    const std::string place = Engine::Application::Argument(Switch);
    // Scene and position are noted before any travel, as the way back at the end depends on them.
    const int32_t home = client->SceneId;
    const Vec2 homePlace = client->Self ? Here() : Vec2();
    // The switch may carry a place as its argument; without one the character stays where it is.
    // The scene is changed first, because the teleport takes just a position.
    if (client->Self && !place.empty()) {
        if (client->SceneId != Place::Parse(place).Scene)
            co_await Goto(Place::Parse(place).Scene, 3);
        co_await Tp(Place::Parse(place).At, 4);
    }
    Step(Format("Y1 ({0}): yakın kırpma {1} m, HUD tuval düzlemi {2} m, konum ({3:0.0}, {4:0.0})",
                IsOld() ? "ESKİ kamera" : "düzeltme", client->cam->Near, client->ui->canvas->PlaneDistance(),
                client->Self ? Here().X : 0, client->Self ? Here().Y : 0));
    // A canvas drawn by this camera is clipped away if its plane lies nearer than the near plane,
    // so each active root canvas on it must be farther off.
    for (const auto& canvas : Engine::Ui::Canvas::Roots())
        if (canvas->Active() && canvas->Camera() == client->cam)
            Check(canvas->PlaneDistance() > client->cam->Near,
                  Format("tuval '{0}' düzlemi {1} m > yakın kırpma {2} m (görünür)", canvas->MyNode().Name,
                         canvas->PlaneDistance(), client->cam->Near));

    const auto material = std::make_shared<Engine::Material>(Engine::Shader::Find("ZELK/Unlit"));
    material->SetColor("_BaseColor", {0.22f, 0.42f, 0.12f, 1});
    // The leaf is a child of the camera, so its position is relative to the view: 0.35 m ahead, 5
    // cm beyond the near plane of 0.3 m. Nearer than 0.3 m it would be clipped and cover nothing.
    const auto leaf = Engine::MeshRenderer::Create("Y1_Yaprak_0.35m", Engine::Mesh::Square(), material, &client->cam->MyNode());
    leaf->MyNode().SetPosition({-0.12f, -0.08f, 0.35f});
    leaf->MyNode().SetScale({0.36f, 0.22f, 1});
    co_await Engine::Seconds(0.5);
    Step(Format("Y1 yakın kırpma {0} m (değişmemeli: 0.3)", client->cam->Near));
    if (!IsOld()) {
        CheckHud("yaprak 0.35 m");
        Check(std::abs(client->cam->Near - near) < 0.0001f, "kamera yakın kırpma 0.3 m'de kaldı");
    }
    co_await Shot(client->Self ? "y1_" + Label() + "_yaprak_035m.png" : "hud_yaprak_" + Label());
    leaf->MyNode().Destroy();
    // Nothing has travelled without a character, so there is no way back to make either.
    if (!client->Self)
        co_return;
    undo.Set(ZelkFollowCamera::EyeStateOverride, ZelkFollowCamera::Eye3D);
    co_await Around("varsayilan", ZelkFollowCamera::DefaultDistance);
    co_await Around("orta", 6);
    co_await Around("en_yakin", client->camRig->minDistance);
    co_await Mounted();
    if (client->SceneId != home)
        co_await Goto(home, 2);
    co_await Tp(homePlace, 2);
    Step(Format("başlangıç yerine dönüldü: sahne {0} ({1:0.0}, {2:0.0})", client->SceneId, Here().X, Here().Y));
}

Routine YaprakTest::Mounted()
{
    constexpr int32_t whip = 450009;
    co_await EnsureItem(whip);
    std::string why;
    const auto inventory = Items::ZelkInventory::Instance;
    // The bag may hold no whip, for instance when it is worn already. The wait below therefore
    // looks at the equipment slot and not at the move.
    if (const auto item = inventory->FirstInBag(whip))
        Try(inventory->Move(item, Items::ZelkPanels::Equipment, Game::ZelkK7Logic::WhipDressPos, 0));
    co_await Await([&] { return bool(inventory->Equipped(Game::ZelkK7Logic::WhipDressPos)); }, 8);
    const auto ride = Game::ZelkRide::Instance;
    // A refused mount puts its reason into why and ends just this routine; Steps still has the way
    // home after it.
    if (!Taken(ride->Mount(), why))
        co_return Fail("Y1 binek yok: " + why);
    co_await Await([&] { return ride->IsRiding(); }, 8);
    co_await Engine::Seconds(1);
    Check(ride->IsRiding(), std::string("Y1 binek: ") + (ride->IsRiding() ? "binildi" : "binilemedi"));
    co_await Around("binek_varsayilan", ZelkFollowCamera::DefaultDistance);
    co_await Around("binek_en_yakin", client->camRig->minDistance);
    Try(ride->Dismount());
    co_await Engine::Seconds(2);
}

Routine YaprakTest::Around(std::string name, float distance)
{
    constexpr int quarters = 4;
    ZelkFollowCamera& rig = *client->camRig;
    undo.Keep(rig.distance);
    undo.Keep(rig.yaw);
    // Each yaw is counted from this start and not from the turn before: 30 gives 30, 120, 210 and
    // 300. The yaw in the picture names is the turn, 0 to 270, not rig.yaw.
    const float start = rig.yaw;
    for (int quarter = 0; quarter < quarters; quarter++) {
        rig.distance = distance;
        rig.yaw = start + 90 * float(quarter);
        rig.SnapNow();
        co_await Engine::Seconds(0.3);
        const float off = (client->cam->MyNode().WorldPosition() - rig.Focus()).Length();
        co_await Shot(Format("y1_{0}_{1}_yaw{2}.png", Label(), name, 90 * quarter));
        // Only the upper side is bounded: at a distance of 6 anything up to 6.5 m passes, and a
        // camera that ends up closer is accepted.
        Check(off <= distance + 0.5f, Format("Y1 {0} yaw {1}: kamera–bakış noktası {2:0.00} m", name, 90 * quarter, off));
    }
    if (!IsOld())
        CheckHud(name);
}

}
