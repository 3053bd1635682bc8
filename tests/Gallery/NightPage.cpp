/*
 * Turns the stage's courtyard into a night scene lit by many small point lights. The courtyard
 * comes first, then its one light, fog and sky are changed to moonlight, and last the lanterns are
 * hung, which share one glowing material.
 */
#include "Gallery/Page.h"
#include "Gallery/Stage.h"

#include "Engine/Core/Scene.h"
#include "Engine/Render/Environment.h"
#include "Engine/Render/Light.h"
#include "Engine/Render/MeshRenderer.h"

using namespace Zelk::Engine;

namespace {

/// Lanterns between the posts of the courtyard, under a moon.
void Build()
{
    const Ref<Camera> camera = Gallery::Courtyard();
    camera->MyNode().SetPosition({2, 3.4f, -10});
    camera->MyNode().LookAt({0, 1, 1});
    // Has to be found before the lanterns add lights of their own, or one of those might be taken
    // for the moon.
    const Ref<Light> moon = FindAny<Light>();
    moon->Color = Color::Of(150, 170, 230);
    moon->Intensity = 0.35f;

    Environment& air = Environment::Active();
    air.AmbientMode = Environment::Ambient::Flat;
    air.AmbientSky = Color::Of(52, 60, 92);
    air.FogColor = Color::Of(22, 28, 48);
    air.FogStart = 8, air.FogEnd = 60;
    air.Sky->SetColor("_UstRenk", Color::Of(8, 12, 30));
    air.Sky->SetColor("_UfukRenk", Color::Of(30, 38, 66));
    air.Sky->SetFloat("_Gece", 1);

    const auto glow = Gallery::Stuff(Color::Of(255, 214, 140));
    glow->SetKeyword("_EMISSION", true);
    glow->SetColor("_EmissionColor", Color::Of(255, 206, 120));
    for (int i = 0; i < 12; i++) {
        const auto lantern = MeshRenderer::Create("Lantern", Mesh::Sphere(), glow);
        // Four across and three deep: x runs from -4.8 to 4.8, z is -2, 1.4 and 4.8.
        lantern->MyNode().SetPosition({float(i % 4) * 3.2f - 4.8f, 2.3f, float(i / 4) * 3.4f - 2});
        lantern->MyNode().SetScale(0.28f);
        // The light sits at the sphere's centre, and a sphere that cast shadows would shut it in.
        lantern->CastShadows = Renderer::Shadows::Off;
        const auto light = lantern->MyNode().Add<Light>();
        light->Kind = Light::Kind::Point;
        // Lanterns 0, 5 and 10 are redder than the others.
        light->Color = i % 5 ? Color::Of(255, 190, 110) : Color::Of(255, 110, 80);
        light->Intensity = 2.6f;
        light->Range = 9;
    }
}

const Gallery::Page page("night", &Build);

}
