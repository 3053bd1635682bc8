#pragma once

#include <string>
#include <vector>

/// Named levels of quality. Each has settings of its own; changes hold from the next frame on.
namespace Zelk::Engine::Quality {

enum class Shadows { None, Hard, All };

struct Settings {
    float RenderScale = 1;    // of the world's picture; the UI always has full size
    int Samples = 1;          // 1 or 4
    Quality::Shadows Shadows = Shadows::All;
    float ShadowDistance = 60;
    int ShadowResolution = 2048;    // of each cascade
    int ShadowCascades = 1;         // 1 .. 4: shadows near the camera get finer maps of their own
    bool DetailShadows = false;     // grass casts too, in the finest cascade
    bool PlainLight = false;        // five lights at most; no highlights, no relief, no mist
    int Anisotropy = 1;             // 0 off, nor blending between mip levels; 1 as textures say; 2 on for all
    bool Hdr = false;               // brighter than white, for the cameras that allow it
    bool DepthTexture = false;      // for the main camera
    float LodBias = 1;              // more: ground and props stay fine, and small things stay, further away
    bool OpaqueTexture = false;

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("renderScale", &Settings::RenderScale);
        visit("samples", &Settings::Samples);
        visit("shadowDistance", &Settings::ShadowDistance);
        visit("shadowResolution", &Settings::ShadowResolution);
        visit("shadowCascades", &Settings::ShadowCascades);
        visit("hdr", &Settings::Hdr);
        visit("depthTexture", &Settings::DepthTexture);
    }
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
