#pragma once

#include "SelfTests/Scenario.h"

namespace Zelk::Engine {
class Scene;
}

namespace Zelk::Grafik {

/// Pictures of fixed views of the maps, in each tier of quality, with what each map asks of the renderer and, if asked for, how
/// long a frame takes. No server and no game: it loads the maps itself. A map that doesn't load fails the run.
class ZelkGrafikCekim final : public SelfTests::Scenario {
public:
    struct View {
        std::string tag, map;
        std::string focus = "xz";    // how the point is found that it looks at: "spawn", "su", "orman", "cim", or as given
        float x = 0, z = 0, pitch = 0, yaw = 0, dist = 0, fov = 45;
        bool night = false, character = false;
    };
    static const std::vector<View> Views;

    // ---- Where it looks: ZelkGrafikCekim.Focus.cpp
    static Engine::Vec3 Focus(const View& v, const Engine::Scene& sc);
    static float Ground(const Engine::Scene& sc, float x, float z);
    static float ClearYaw(const View& v, const Engine::Vec3& focus, const Engine::Scene& sc);    // with the fewest trees between

    // ---- What a map is made of: ZelkGrafikCekim.Audit.cpp
    static Base::Json Audit(const Engine::Scene& sc);

private:
    struct Size {
        int32_t Width = 0, Height = 0;
    };

    // ---- The round: ZelkGrafikCekim.cpp
    Routine Steps() override;
    void ReadArguments();
    void Seclude();
    Routine LoadMap(std::string map);
    Routine Show(View v);
    Routine ShowTier(View v, std::string tier, Engine::Vec3 focus);
    void Place(const View& v, const Engine::Vec3& focus);
    Routine PlaceCharacter(std::optional<Engine::Vec3> at);
    void Save(const std::string& path);
    Routine Measure(View v, std::string tier, Size size);    // frame times, while the camera goes round

    std::vector<View> _views;
    std::vector<std::string> _tiers;
    std::vector<Size> _sizes;
    Size _picture{1920, 1080};
    std::string _prefix, _map;
    bool _takesPictures = true;
    Engine::Ref<Engine::Camera> _cam;
    Engine::Ref<Engine::Scene> _scene;
    Engine::Ref<Engine::Node> _character;
    Base::Json _viewJson = Base::Json::MakeArray(), _benchJson = Base::Json::MakeArray(), _auditJson = Base::Json::MakeArray();
};

}
