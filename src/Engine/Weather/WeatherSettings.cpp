/*
 * Gives out the one settings asset for all weather, picks its current style, and loads or releases
 * its large pictures on demand.
 */
#include "Engine/Weather/WeatherSettings.h"

#include "Engine/Assets/DataAsset.h"
#include "Engine/Render/Material.h"
#include "Engine/Render/Texture.h"

namespace Zelk::Engine {

namespace {
const Assets::Data<WeatherSettings> kind;
}

const std::shared_ptr<Texture>& WeatherPicture::Get()
{
    // A load that yields null is tried again on the next call.
    if (!Loaded)
        Loaded = Assets::Load<Texture>(Path);
    return Loaded;
}

void WeatherPicture::Unload()
{
    if (Loaded)
        Assets::Release(std::exchange(Loaded, nullptr));
}

WeatherSettings* WeatherSettings::Instance()
{
    // The pointer is never freed, so destruction of statics at exit leaves the asset alone.
    static const auto& asset = *new auto(Assets::Load<WeatherSettings>("Weather/Settings"));
    return asset.get();
}

WeatherStyle* WeatherSettings::Style() { return StyleIndex < Styles.size() ? &Styles[StyleIndex] : nullptr; }

void WeatherSettings::Select(std::string_view name)
{
    for (size_t i = 0; i < Styles.size(); i++)
        if (Styles[i].Name == name)
            StyleIndex = i;
}

}
