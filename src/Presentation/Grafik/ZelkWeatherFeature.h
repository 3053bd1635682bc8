#pragma once

#include "Base/Event.h"
#include "Engine/Weather/WeatherPasses.h"

namespace Zelk::Grafik::Weather {

/// Draws the weather's layers for every game camera, most of them into small buffers, with copies of the materials.
class ZelkWeatherFeature {
public:
    using Shared = std::shared_ptr<Engine::Material>;

    struct Kademe {    // divisors of the camera's width and height
        int32_t gok = 1, sis = 2, bulut = 2, huzme = 2;
    };

    struct TamponPass : Engine::Pass {
        enum class Tur { Gok, Sis, Bulut };

        TamponPass(Tur kind, std::string name);
        void Run(Engine::CameraFrame& frame) override;

        Tur _tur;
        Shared _m;
        int32_t olcek = 1;
    };
    struct HuzmePass : Engine::Pass {    // a mask of the open sky, then its blur away from the sun
        HuzmePass();
        void Run(Engine::CameraFrame& frame) override;

        Shared _m, _maske;
        int32_t olcek = 2;
    };

    Kademe ayar;
    Shared skyMat, fogMat, cloudsMat, volumetricCloudsMat, sunshaftsMat, sunshaftsMaskMat, compositeMat;

    static void Init();    // gives the cameras the feature, with the weather's own materials
    static bool OzellikKapali();
    static bool Eski();

    void Malzemeler(const Engine::WeatherMaterials& sources);
    void Create();
    void AddPasses(Engine::Camera& camera);
    void Birak();    // the copies

private:
    static Shared Kopya(const Shared& source);
    void EskiKur();

    Shared _sky, _fog, _clouds, _vol, _shafts, _shaftsMask, _comp;
    TamponPass _gokPass{TamponPass::Tur::Gok, "ZELK WEATHER Gok"}, _sisPass{TamponPass::Tur::Sis, "ZELK WEATHER Sis"},
        _bulutPass{TamponPass::Tur::Bulut, "ZELK WEATHER Bulut"};
    HuzmePass _huzmePass;
    Engine::VolumeCloudsPass _hacimPass;
    Engine::WeatherCompositePass _compPass;
    const Engine::WeatherStyle* _stil = nullptr;
    std::optional<Engine::WeatherFeature> _eski;
};

}
