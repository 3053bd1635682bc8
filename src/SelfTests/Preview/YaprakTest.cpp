#include "Engine/Core/Application.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Material.h"
#include "Engine/Render/Mesh.h"
#include "Engine/Render/MeshRenderer.h"
#include "Engine/Render/Shader.h"
#include "Engine/Ui/Canvas.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/Graphics/Place.h"
#include "SelfTests/Scenario.h"
#include "UI/Hud/ZelkW5HudCamera.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Game::ZelkFollowCamera;

/// A leaf right before the camera covers the world, but not the HUD. In a real world the camera is also taken close to the character.
class YaprakTest final : public Scenario {
    Routine Steps() override;
    Routine Around(float distance);
    void CheckHud(const std::string& where);
};

namespace {

constexpr const char* Switch = "-zelkW5Y1";

const Scenario::Entry<YaprakTest>
    offline({.Switch = Switch, .Kind = ScenarioKind::Hosted, .Host = "-zelkW5Offline", .Order = 16, .Label = "Y1: "}),
    live({.Switch = Switch, .Kind = ScenarioKind::Hosted, .Host = "-zelkW5HudTest", .Order = 5, .Label = "Y1: "});

}

void YaprakTest::CheckHud(const std::string& where)
{
    const auto hud = UI::ZelkW5HudCamera::Current;
    std::string first;
    const bool onTop = hud && hud->AllOnTop(first);
    Check(onTop, Format("{0}: HUD'un tamamı önde{1}", where, first.empty() ? "" : " (ilk eksik: " + first + ")"));
}

Routine YaprakTest::Steps()
{
    constexpr float near = 0.3f;
    const std::string place = Engine::Application::Argument(Switch);
    if (client->Self && !place.empty()) {
        co_await Goto(Place::Parse(place).Scene);
        co_await Tp(Place::Parse(place).At);
    }
    for (const auto& canvas : Engine::Ui::Canvas::Roots())
        if (canvas->Active() && canvas->Camera() == client->cam)
            Check(canvas->PlaneDistance() > client->cam->Near,
                  Format("tuval '{0}' düzlemi {1} m > yakın kırpma {2} m", canvas->MyNode().Name, canvas->PlaneDistance(),
                         client->cam->Near));

    const auto material = std::make_shared<Engine::Material>(Engine::Shader::Find("ZELK/Unlit"));
    material->SetColor("_BaseColor", {0.22f, 0.42f, 0.12f, 1});
    const auto leaf = Engine::MeshRenderer::Create("Y1_Yaprak_0.35m", Engine::Mesh::Square(), material, &client->cam->MyNode());
    leaf->MyNode().SetPosition({-0.12f, -0.08f, 0.35f});
    leaf->MyNode().SetScale({0.36f, 0.22f, 1});
    co_await Engine::Seconds(0.5);
    CheckHud("yaprak 0.35 m");
    Check(std::abs(client->cam->Near - near) < 0.0001f, Format("kamera yakın kırpma {0} m'de kaldı", near));
    co_await Shot("hud_yaprak_sonra");
    leaf->MyNode().Destroy();
    if (!client->Self)
        co_return;
    undo.Set(ZelkFollowCamera::EyeStateOverride, ZelkFollowCamera::Eye3D);
    for (const float distance : {ZelkFollowCamera::DefaultDistance, 6.0f, client->camRig->minDistance})
        co_await Around(distance);
}

Routine YaprakTest::Around(float distance)
{
    constexpr int quarters = 4;
    ZelkFollowCamera& rig = *client->camRig;
    undo.Keep(rig.distance);
    undo.Keep(rig.yaw);
    const float start = rig.yaw;
    for (int quarter = 0; quarter < quarters; quarter++) {
        rig.distance = distance;
        rig.yaw = start + 90 * float(quarter);
        rig.SnapNow();
        co_await Engine::Seconds(0.3);
        const float off = (client->cam->MyNode().WorldPosition() - rig.Focus()).Length();
        Check(off <= distance + 0.5f,
              Format("kamera {0:0.0} m, yaw {1}: bakış noktasına {2:0.00} m", distance, 90 * quarter, off));
    }
    CheckHud(Format("kamera {0:0.0} m", distance));
    co_await Shot(Format("kamera_{0:0}", distance));
}

}
