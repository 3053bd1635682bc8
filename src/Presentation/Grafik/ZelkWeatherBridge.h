#pragma once

#include "Engine/Weather/Weather.h"
#include "Presentation/Grafik/ZelkHaricHava.h"

namespace Zelk::Engine {
struct WeatherSettings;
}

namespace Zelk::Grafik::Weather {

/// Lets the engine's weather show a map's environment: stops its clock, and lays the map's values over its own in each frame.
class ZelkWeatherBridge : public Kopru::IZelkHaricHava {
public:
    static constexpr std::array<std::string_view, 4> Stil{"", "ZELK_Orta", "ZELK_Yuksek", "ZELK_Ultra"};
    static constexpr std::array<int, 4> BulutOrnek{4, 4, 2, 2};    // downsampling of the clouds, by style

    static void Kaydol();
    static bool DeneyVar(std::string_view word);    // of -zelkWeatherDeney
    static bool ShaderVar();                        // the sky can be drawn
    static void GolgeKopyala(const Engine::Light& source, Engine::Light& target);

    std::string Ad() const override { return "ZELK WEATHER"; }
    bool Uygula(const Engine::Ref<Engine::Node>& object, const Kopru::ZelkHavaHarita& map) override;
    void Birak(const Engine::Ref<Engine::Node>& object) override;

    void Atmosfer(Engine::Atmosphere& air) const;
    void Efekt();

private:
    void SelectStyle(Engine::WeatherSettings& settings, Engine::Weather& weather, int index);
    bool Bind(const Engine::Ref<Engine::Weather>& weather);
    void DeneyUygula();
    void Uyar(std::string_view text);    // the first warning only

    static inline std::vector<std::string> Deney;
    static inline bool Tani = false;

    Kopru::ZelkHavaHarita _h;
    bool _aktif = false;
    Engine::Ref<Engine::Weather> _bagli;
    int _stil = -1;
    bool _uyarildi = false;
    int _taniKare = -1;    // updates since the last map was applied
    Base::Subscription _blended, _updating;
};

}
