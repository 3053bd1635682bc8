#pragma once

#include "Engine/Assets/PackagedScenes.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/World.h"
#include "Engine/Render/Camera.h"
#include "Engine/Terrain/Terrain.h"
#include "Game/Icerik/ZelkIcerik.h"
#include "Presentation/Grafik/ZelkGrafik.h"
#include "Presentation/Grafik/ZelkWeatherBridge.h"
#include "Presentation/Grafik/ZelkWeatherFeature.h"

#include <unistd.h>

/// A map as a tier of picture quality shows it on a desktop, without the game. It stands until the world is reset.
class TieredMap {
public:
    using Vec3 = Zelk::Engine::Vec3;

    TieredMap(std::string_view name, int32_t tier)
    {
        using namespace Zelk::Engine;
        const Desktop desktop(tier);
        PackagedScenes::Register();
        Zelk::Icerik::ZelkIcerik::Init();
        Eye = Node::Create("Camera")->Add<Camera>();
        Eye->MainCamera = true;
        Eye->FieldOfView = 50;
        Zelk::Grafik::Kopru::ZelkWeatherBridge::Kaydol();
        Zelk::Grafik::Kopru::ZelkWeatherFeature::Init();
        Zelk::Grafik::ZelkGrafik::Init();
        Scene::SetActive(Scene::Load(name));
        Ground = FindAny<Terrain>();

        Eye->SetEnabled(false);    // nothing is drawn while the ground's sets are on their way
        for (int frame = 0; tier > 0 && Ground->Block().Vector("_ZelkZVar") != Vec4{1, 1, 1, 1}; frame++) {
            if (frame > 20000)
                throw std::runtime_error("the ground's sets never came");
            World::Frame(0);
            usleep(1000);
        }
        Eye->SetEnabled(true);
    }

    Zelk::Engine::Ref<Zelk::Engine::Camera> Eye;
    Zelk::Engine::Ref<Zelk::Engine::Terrain> Ground;

    static void Apply(int32_t tier)
    {
        const Desktop desktop(tier);
        Zelk::Grafik::ZelkGrafik::Apply(tier);
    }

    /// The heights of both places count from the ground.
    void Look(const Vec3& from, const Vec3& at) const
    {
        Eye->MyNode().SetPosition(from + Vec3{0, Ground->SampleHeight(from), 0});
        Eye->MyNode().LookAt(at + Vec3{0, Ground->SampleHeight(at), 0});
    }

private:
    /// The program's arguments, for as long as this lives.
    struct Desktop {
        const std::vector<std::string> Before = Zelk::Engine::Application::Arguments();
        explicit Desktop(int32_t tier)
        {
            Zelk::Engine::Application::SetArguments({"map", "-zelkMobilKalite", "0", "-zelkGrafik", std::to_string(tier)});
        }
        ~Desktop() { Zelk::Engine::Application::SetArguments(Before); }
    };
};
