#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Core/Math.h"

#include <memory>

namespace Zelk::Engine {

/// What is done to the finished world. Colours are as displayed; a new profile changes nothing but the highlights.
struct VolumeProfile {
    float Bloom = 0;    // how much of what is bright spreads around
    float BloomThreshold = 1;
    float Exposure = 1, Contrast = 1, Saturation = 1;
    float Shoulder = 0.8f;    // from here on, brightness nears white without reaching it
    float Vignette = 0;
    Color Shadows, Highlights;    // multiply what is dark, and what is light
    float Occlusion = 0;          // how dark corners get
    float OcclusionRadius = 1;    // metres

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("bloom", &VolumeProfile::Bloom);
        visit("bloomThreshold", &VolumeProfile::BloomThreshold);
        visit("exposure", &VolumeProfile::Exposure);
        visit("contrast", &VolumeProfile::Contrast);
        visit("saturation", &VolumeProfile::Saturation);
        visit("shoulder", &VolumeProfile::Shoulder);
        visit("vignette", &VolumeProfile::Vignette);
        visit("shadows", &VolumeProfile::Shadows);
        visit("highlights", &VolumeProfile::Highlights);
        visit("occlusion", &VolumeProfile::Occlusion);
        visit("occlusionRadius", &VolumeProfile::OcclusionRadius);
    }
};

/// Puts a profile in force, everywhere, for the cameras that have both PostProcessing and Hdr.
class Volume : public Component {
public:
    float Priority = 0;
    std::shared_ptr<const VolumeProfile> Profile;

    static const VolumeProfile* InForce();    // of the active volume with the highest priority; may be null

    void Enable() override;
    void Disable() override;
};

}
