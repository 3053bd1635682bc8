#pragma once

#include <string>
#include <vector>

/// Named levels of quality. Each has settings of its own; changes hold from the next frame on.
namespace Zelk::Engine::Quality {

enum class Shadows { None, Hard, All };

struct Settings {
    float RenderScale = 1;        // of the world's picture; the UI always has full size
    int Samples = 1;              // 1 or 4
    Quality::Shadows Shadows = Shadows::All;
    float ShadowDistance = 60;
    int ShadowResolution = 2048;
    int Anisotropy = 1;    // 0 off, 1 as textures say, 2 on for all
    // Kept and given back, nothing more.
    int ShadowCascades = 1;
    bool Hdr = false;
    bool DepthTexture = false, OpaqueTexture = false;
    float LodBias = 1;
    int LodMaximum = 0;
};

struct Level {
    std::string Name;
    Quality::Settings Settings;
};

std::vector<Level>& Levels();    // lowest first; never empty
int Current();
void SetCurrent(int level);    // clamped
Settings& Active();            // those of the current level

}
