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
    static std::string WaterShader(const Engine::Scene& sc);    // of its largest water; empty: it has none
    static float ClearYaw(const View& v, const Engine::Vec3& focus, const Engine::Scene& sc);    // with the fewest trees between

private:
    struct Size {
        int32_t Width = 0, Height = 0;
    };
    struct Variant {    // of a measurement: "rt@30@o0.5@g0"
        bool OnScreen = false;
        int32_t FrameCap = -1;
        std::string Extra;
        std::string Text() const;
    };

    // ---- The round: ZelkGrafikCekim.cpp
    Routine Steps() override;
    void ReadArguments();
    void Seclude();
    Routine LoadMap(std::string map);
    Routine Show(View v);
    Routine ShowWaters();
    Routine ShowTier(View v, std::string tier, Engine::Vec3 focus);
    void Place(const View& v, const Engine::Vec3& focus);
    Routine PlaceCharacter(std::optional<Engine::Vec3> at);
    void Save(const std::string& path);

    // ---- How long a frame takes: ZelkGrafikCekim.Measure.cpp
    Routine MeasureAll(View v, std::string tier);
    Routine Measure(View v, std::string tier, Size size, Variant variant);    // while the camera goes round
    void Apply(const Variant& variant, SelfTests::Restores& after);
    Routine IsitmaBekle(float enCok);    // until what the preloader has asked for is there

    // ---- What a map is made of, and what it takes: ZelkGrafikCekim.Audit.cpp
    Base::Json Audit(const Engine::Scene& sc);
    void Arazi(const Engine::Scene& sc);
    void Bellek(std::string_view etiket);

    std::vector<View> _views;
    std::vector<std::string> _tiers;
    std::vector<Size> _sizes;
    std::vector<Variant> _variants;
    float _isitmaBekle = 0;
    int32_t _warmFrames = 0;    // before a picture
    std::vector<Engine::Ref<Engine::Component>> _uiKapali;
    Size _picture{1920, 1080};
    std::string _prefix, _report, _map;
    bool _takesPictures = true;
    Engine::Ref<Engine::Camera> _cam;
    Engine::Ref<Engine::Scene> _scene;
    Engine::Ref<Engine::Node> _character;
    Base::Json _viewJson = Base::Json::MakeArray(), _benchJson = Base::Json::MakeArray(), _auditJson = Base::Json::MakeArray();
};

}
