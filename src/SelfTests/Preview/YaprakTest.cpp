#include "Engine/Core/Application.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Material.h"
#include "Engine/Render/Mesh.h"
#include "Engine/Render/MeshRenderer.h"
#include "Engine/Render/Shader.h"
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/Scenario.h"
#include "UI/Hud/ZelkW5HudCamera.h"

namespace Zelk::SelfTests {

/// A leaf right before the camera covers the world, but not the HUD.
class YaprakTest final : public Scenario {
    Engine::Routine Steps() override
    {
        const auto material = std::make_shared<Engine::Material>(Engine::Shader::Find("ZELK/Unlit"));
        material->SetColor("_BaseColor", {0.22f, 0.42f, 0.12f, 1});
        const auto leaf =
            Engine::MeshRenderer::Create("Y1_Yaprak_0.35m", Engine::Mesh::Square(), material, &client->cam->MyNode());
        leaf->MyNode().SetPosition({-0.12f, -0.08f, 0.35f});
        leaf->MyNode().SetScale({0.36f, 0.22f, 1});
        co_await Engine::Seconds(0.5);
        const auto hud = UI::ZelkW5HudCamera::Current;
        std::string first;
        const bool onTop = hud && hud->AllOnTop(first);
        Check(onTop, Base::Format("yaprak 0.35 m: yakın kırpma {0} m, HUD'un tamamı önde{1}", client->cam->Near,
                                  first.empty() ? "" : " (ilk eksik: " + first + ")"));
        co_await Shot("hud_yaprak_sonra");
        leaf->MyNode().Destroy();
    }
};

const Scenario::Entry<YaprakTest>
    yaprak({.Switch = "-zelkW5Y1", .Kind = ScenarioKind::Hosted, .Host = "-zelkW5Offline", .Order = 16, .Label = "Y1: "});

}
