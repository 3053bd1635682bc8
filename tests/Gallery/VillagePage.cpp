/*
 * Sets up three views of the same map: two with a fixed cast of people, by day and by night, and
 * one of another spot without them. The cast comes from one table, which SettleVillage turns into
 * figures that each play a clip.
 */
#include "Gallery/Page.h"
#include "Gallery/Stage.h"

#include "Engine/Core/Scene.h"
#include "Engine/Terrain/Terrain.h"

using namespace Zelk::Engine;

namespace {

struct Person {
    const char* Name;
    float X, Z, Yaw;
    const char* Clip = "_HuXi_001";
};
constexpr Person Villagers[] = {
    {"Sakin_Tuccar_001", 229.2f, 110.4f, 215},
    {"C_ZhuJue_NvYiSheng_001", 227.6f, 107.4f, 40},
    {"Sakin_Ciftci_001", 226.2f, 108.4f, 60},
    {"Sakin_Cicekci_001", 244.6f, 109.4f, 160},
    {"C_ZhuJue_NanZhanShi_001", 243.6f, 106.2f, 10},
    {"C_ZhuJue_NvFaShi_001", 242.2f, 106.6f, 30},
    {"Sakin_Ihtiyar_001", 233.4f, 115.4f, 110},
    {"Sakin_Hanci_001", 235, 113, 330},
    {"C_ZhuJue_NvQuanShi_001", 238.6f, 112.4f, 300},
    {"C_ZhuJue_HuoFaShi_001", 238, 108.6f, 350, "_Zou_001"},
    {"Sakin_Nobetci_001", 231.6f, 124.6f, 180},
    {"Sakin_Nobetci_001", 240.4f, 124.6f, 180},
    {"C_ZhuJue_NanFaShi_001", 238.6f, 131, 10, "_Zou_001"},
    {"C_ZhuJue_NvZhanShi_001", 233, 104.6f, 60, "_Zou_001"},
};

}

// Needs a map with terrain to be there already, since ground is used at once; callers load the map
// first.
void Gallery::SettleVillage()
{
    const auto ground = FindAny<Terrain>();
    for (const Person& person : Villagers) {
        const Vec3 at{person.X, 0, person.Z};
        // The height in at is 0, so the sampled height becomes the Y. Play also gets the person's
        // X, so moving somebody changes that argument too.
        Play(*Figure(person.Name, at + Vec3{0, ground->SampleHeight(at), 0}, person.Yaw), person.Clip, person.X);
    }
}

namespace {

const Vec3 Eye{228, 4.4f, 97}, Middle{238.6f, 1.2f, 117};

const Gallery::Page day("village", [] {
    Gallery::Map("Pinarbasi", Eye, Middle);
    Gallery::SettleVillage();
});
const Gallery::Page night("village-night", [] {
    Gallery::Map("Pinarbasi", Eye, Middle);
    Gallery::SettleVillage();
    Gallery::MakeNight(Middle);
});
const Gallery::Page pond("water", [] { Gallery::Map("Pinarbasi", {229, 2.7f, 140.5f}, {239.6f, 0.5f, 152}); });

}
