#include "Engine/Render/Quality.h"

#include <algorithm>

namespace Zelk::Engine::Quality {

namespace {
int current = 1;
}

std::vector<Level>& Levels()
{
    static auto& levels = *new std::vector<Level>{
        {"Low", {.Shadows = Shadows::Hard, .ShadowDistance = 20, .ShadowResolution = 1024}},
        {"Medium", {}},
        {"High", {.Samples = 4, .ShadowDistance = 100, .ShadowResolution = 4096, .Anisotropy = 2}},
    };
    return levels;
}

int Current() { return std::min(current, int(Levels().size()) - 1); }
void SetCurrent(int level) { current = std::clamp(level, 0, int(Levels().size()) - 1); }
Settings& Active() { return Levels()[size_t(Current())].Settings; }

}
