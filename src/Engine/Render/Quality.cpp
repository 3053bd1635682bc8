/*
 * Holds the table of quality levels and the index of the one in force, which is fitted to the
 * table's size on writing and on reading.
 */
#include "Engine/Render/Quality.h"

#include <algorithm>

namespace Zelk::Engine::Quality {

namespace {
int current = 1;
}

std::vector<Level>& Levels()
{
    static auto& levels = *new std::vector<Level>{
        {"Low",
         {.RenderScale = 0.67f, .Shadows = Shadows::Hard, .ShadowDistance = 20, .ShadowResolution = 512, .PlainLight = true}},
        {"Medium", {}},
        {"High",
         {.Samples = 4, .ShadowDistance = 70, .ShadowResolution = 1536, .ShadowCascades = 2, .Anisotropy = 2, .Hdr = true}},
        {"Ultra",
         {.Samples = 4, .ShadowDistance = 130, .ShadowCascades = 3, .DetailShadows = true, .Anisotropy = 2, .Hdr = true}},
    };
    return levels;
}

// Levels() hands out the table itself, which may have shrunk since SetCurrent: with two levels
// left, 3 reads as 1.
int Current() { return std::min(current, int(Levels().size()) - 1); }
void SetCurrent(int level) { current = std::clamp(level, 0, int(Levels().size()) - 1); }
Settings& Active() { return Levels()[size_t(Current())].Settings; }

}
