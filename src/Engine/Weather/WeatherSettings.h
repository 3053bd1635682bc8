#pragma once

#include "Engine/Core/Math.h"

#include <memory>
#include <string>
#include <vector>

namespace Zelk::Engine {

class Material;
class Texture;

/// Which layers of the weather are drawn, and how finely.
struct WeatherStyle {
    std::string Name;
    bool Sky = true, Fog = true;
    bool Cumulus = true, Altocumulus = false, Cirrus = false, Contrails = false;    // flat clouds
    bool VolumeClouds = false;                                                      // in place of the flat cumulus
    bool Sunshafts = false;
    bool CloudShadows = false;

    bool FlatClouds() const { return Cumulus || Altocumulus || Cirrus || Contrails; }

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("name", &WeatherStyle::Name);
        visit("sky", &WeatherStyle::Sky);
        visit("fog", &WeatherStyle::Fog);
        visit("cumulus", &WeatherStyle::Cumulus);
        visit("altocumulus", &WeatherStyle::Altocumulus);
        visit("cirrus", &WeatherStyle::Cirrus);
        visit("contrails", &WeatherStyle::Contrails);
        visit("volumeClouds", &WeatherStyle::VolumeClouds);
        visit("sunshafts", &WeatherStyle::Sunshafts);
        visit("cloudShadows", &WeatherStyle::CloudShadows);
    }
};

/// A material for each layer. Any of them may be missing.
struct WeatherMaterials {
    std::shared_ptr<Material> Sky, Fog, Clouds, VolumeClouds, Sunshafts, SunshaftsMask, Composite;

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("sky", &WeatherMaterials::Sky);
        visit("fog", &WeatherMaterials::Fog);
        visit("clouds", &WeatherMaterials::Clouds);
        visit("volumeClouds", &WeatherMaterials::VolumeClouds);
        visit("sunshafts", &WeatherMaterials::Sunshafts);
        visit("sunshaftsMask", &WeatherMaterials::SunshaftsMask);
        visit("composite", &WeatherMaterials::Composite);
    }
};

/// A large texture that takes memory only from its first use until it is unloaded.
struct WeatherPicture {
    std::string Path;
    std::shared_ptr<Texture> Loaded;

    const std::shared_ptr<Texture>& Get();    // null when there is no such file
    void Unload();

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("path", &WeatherPicture::Path);
    }
};

/// What holds for all weather: the asset "Weather/Settings", which the game may change as it runs.
struct WeatherSettings {
    std::vector<WeatherStyle> Styles;
    WeatherMaterials Materials;
    WeatherPicture CloudShapes;     // red: heaps, green: fleece, blue: streaks
    WeatherPicture CloudBillows;    // a cube of noise, as 8 x 8 slices

    int CloudDownsampling = 2, FogDownsampling = 2;
    bool StaticLighting = false;    // sun and moon stand still, whatever the clock says
    Vec3 StaticRotation{50, 330, 0};
    bool LightsTheScene = true;              // sets the active scene's ambient light, sun and sky
    float SkyFog = 0.5f, CloudFog = 0.5f;    // how much of the fog lies over them

    static WeatherSettings* Instance();    // null without the asset

    WeatherStyle* Style();                 // the current one; null without any
    void Select(std::string_view name);    // an unknown name changes nothing

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("styles", &WeatherSettings::Styles);
        visit("materials", &WeatherSettings::Materials);
        visit("cloudShapes", &WeatherSettings::CloudShapes);
        visit("cloudBillows", &WeatherSettings::CloudBillows);
    }

    size_t StyleIndex = 0;
};

}
