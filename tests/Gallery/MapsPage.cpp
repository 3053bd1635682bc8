/*
 * Shows the maps side by side, one page for the lands and one for the dungeons. Show loads the
 * maps one after another, renders each into a texture of its own and clears the scene before the
 * next. Only when the textures are complete does it lay them out in columns.
 */
#include "Gallery/Page.h"
#include "Gallery/Stage.h"

#include "Engine/Core/Scene.h"

using namespace Zelk::Engine;

namespace {

struct Place {
    const char* Map;
    Vec3 From, To;
};
using Places = std::vector<Place>;
// Nine places, which fill three rows of three; the fourteen rooms below take four columns and
// leave the last row half full.
const Places land{
    {"01_ZhuCheng_003", {529, 9, 650}, {529, 2, 700}}, {"04_BaiLuPingYuan", {196, 8, 96}, {150, 0, 190}},
    {"28_LianHuaChi", {120, 9, 46}, {136, 0, 100}},    {"30_huludao_001", {176, 9, 108}, {130, 2, 190}},
    {"38_CuiZhuLin_001", {121, 4, 92}, {121, 3, 122}}, {"68_TaoYuanCun_002", {129, 6, 86}, {130, 3, 124}},
    {"79_JianShan_001", {126, 7, 92}, {129, 6, 132}},  {"80_QingYuYuan_001", {112, 7, 88}, {128, 1, 122}},
    {"Dinginova", {560, 14, 640}, {600, 4, 690}},
};
const Places rooms{
    {"BambuOrmani", {120, 6, 130}, {121, 3, 100}},    {"KasiflerYolu", {176, 9, 108}, {130, 2, 190}},
    {"GolgeGecidi", {112, 7, 88}, {128, 1, 122}},     {"KaplanDagi", {126, 7, 92}, {129, 6, 132}},
    {"KarTanrisiYolu", {126, 7, 92}, {129, 6, 132}},  {"RuhBatakligi", {120, 9, 46}, {136, 0, 100}},
    {"DipsizKuyu", {112, 7, 88}, {128, 1, 122}},      {"TutsakTanrilar", {196, 8, 96}, {180, 0, 150}},
    {"IssizMezarlik", {129, 6, 86}, {130, 3, 124}},   {"KaraBuyuTepesi", {126, 7, 92}, {129, 6, 132}},
    {"YuceTapinak", {120, 7, 124}, {120, 3, 92}},     {"SikkeciMagarasi", {120, 6, 130}, {121, 3, 100}},
    {"UykusuzunRuyasi", {120, 9, 46}, {136, 0, 100}}, {"DevYatagi", {96, 5, 104}, {60, 2, 62}},
};

/// A view of each map of the sample world.
void Show(const Places& places, int columns)
{
    std::vector<std::shared_ptr<Texture>> pictures;
    for (const Place& place : places) {
        const Ref<Camera> camera = Gallery::Map(place.Map, place.From, place.To);
        const auto picture = std::make_shared<RenderTexture>(474, 264, 24, 4);
        camera->Target = picture;
        // Asked for outright, because no frame runs between one map and the next.
        camera->Render();
        // The list shares ownership, so the texture outlives the camera that is destroyed just
        // below.
        pictures.push_back(picture);
        // At once and not at the end of the frame: otherwise the next map would be rendered
        // together with this one.
        for (const Ref<Node>& root : Scene::Active()->Roots())
            root->DestroyNow();
    }
    Gallery::Show(pictures, columns);
}

const Gallery::Page page("maps", [] { Show(land, 3); }), dungeons("maps-dungeons", [] { Show(rooms, 4); });

}
