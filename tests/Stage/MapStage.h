#pragma once

#include "Engine/Core/Scene.h"
#include "Engine/Render/Camera.h"

/// Maps under the game's tiers and weather, without the game: a camera that stands still, and no time passes.
class MapStage {
public:
    template <typename T>
    using Ref = Zelk::Engine::Ref<T>;
    using Vec3 = Zelk::Engine::Vec3;

    struct Place {
        const char* Map;
        Vec3 From, To;    // heights count from the ground
    };

    explicit MapStage(std::vector<std::string> arguments = {});    // of the client; the phone's profile is off unless they say so
    ~MapStage();

    Ref<Zelk::Engine::Camera> Camera;
    Ref<Zelk::Engine::Scene> Map;

    void Show(const Place& place);    // as the game does it: the map before it goes once this one is active
    void Settle();                    // until the ground's sets have come; nothing is drawn meanwhile
    std::shared_ptr<Zelk::Engine::RenderTexture> Draw(int width, int height);

private:
    std::vector<std::string> _before;
};
