/*
 * Registers one page that shows a table of effects at once on a night scene. Build loads the map,
 * darkens it, then clones each effect, runs it ahead to its own moment and, where the table says
 * so, puts a figure beneath it. The map has to come first, because the night recolours the lights
 * and materials it finds there and the ground height is read from its terrain.
 */
#include "Gallery/Page.h"
#include "Gallery/Stage.h"

#include "Engine/Assets/Assets.h"
#include "Engine/Assets/Template.h"
#include "Engine/Core/Scene.h"
#include "Engine/Particles/ParticleSystem.h"
#include "Engine/Terrain/Terrain.h"

using namespace Zelk::Engine;

namespace {

struct Effect {
    const char* Name;
    float Seconds;    // until it looks its best
    Vec3 At;          // from the middle of the square
    bool OnSomebody;
};
constexpr Effect Effects[] = {
    {"Vurus", 0.1f, {-6.4f, 1.1f, 5}, true},   {"Kesik", 0.1f, {-3.2f, 1.1f, 5}, true},    {"Iyilesme", 0.9f, {0, 0, 5}, true},
    {"Guclenme", 3, {3.2f, 0, 5}, true},       {"SeviyeAtlama", 0.7f, {6.6f, 0, 5}, true}, {"Ates", 3, {-4.7f, 0, 0.6f}, false},
    {"Duman", 4, {-2.2f, 0, 1.4f}, false},     {"Parilti", 2, {0.2f, 0, 0.6f}, false},     {"Halka", 2, {2.4f, 0, 0.8f}, false},
    {"Yapraklar", 6, {5, -0.8f, 0.6f}, false},
};

/// The effects that all of the game shares, on a market place at night.
void Build()
{
    const Vec3 square{460, 0, 757};
    Gallery::Map("Dinginova", square + Vec3{0, 3.6f, -7.4f}, square + Vec3{0, 1.2f, 3.4f});
    Gallery::MakeNight(square);
    const float ground = FindAny<Terrain>()->SampleHeight(square);
    const char* people[] = {"Canavar_Haydut_001", "Canavar_Haydut_001", "C_ZhuJue_NvYiSheng_001", "C_ZhuJue_NanZhanShi_001",
                            "C_ZhuJue_NvQuanShi_001"};
    // Counts figures, not effects, so rows without a figure use up no name: the five rows that
    // want one get the five names in order.
    size_t next = 0;
    for (const Effect& effect : Effects) {
        const Vec3 at = square + effect.At + Vec3{0, ground, 0};
        const auto node = Assets::Load<Template>(std::string("Zelk/Fx/") + effect.Name)->Clone();
        node->SetPosition(at);
        for (const Ref<ParticleSystem>& system : node->All<ParticleSystem>()) {
            system->Play();    // anew, since it was moved
            system->Simulate(effect.Seconds);
        }
        if (!effect.OnSomebody)
            continue;
        // The figure stands on the ground even where the effect floats 1.1 above it. Its X serves
        // as the start time of the clip, which keeps neighbours out of step.
        Gallery::Play(*Gallery::Figure(people[next++ % std::size(people)], {at.X, ground, at.Z}, 180), "_HuXi_001", at.X);
    }
}

const Gallery::Page page("particles", &Build, 2);

}
