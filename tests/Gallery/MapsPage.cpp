#include "Gallery/Page.h"
#include "Gallery/Stage.h"

#include "Engine/Core/Scene.h"

using namespace Zelk::Engine;

namespace {

struct Place {
    const char* Map;
    Vec3 From, To;
};
constexpr Place Places[] = {
    {"01_ZhuCheng_003", {529, 9, 650}, {529, 2, 700}}, {"04_BaiLuPingYuan", {196, 8, 96}, {150, 0, 190}},
    {"28_LianHuaChi", {120, 9, 46}, {136, 0, 100}},    {"30_huludao_001", {176, 9, 108}, {130, 2, 190}},
    {"38_CuiZhuLin_001", {121, 4, 92}, {121, 3, 122}}, {"68_TaoYuanCun_002", {129, 6, 86}, {130, 3, 124}},
    {"79_JianShan_001", {126, 7, 92}, {129, 6, 132}},  {"80_QingYuYuan_001", {112, 7, 88}, {128, 1, 122}},
    {"Dinginova", {560, 14, 640}, {600, 4, 690}},
};

/// A view of each map of the sample world.
void Build()
{
    std::vector<std::shared_ptr<Texture>> pictures;
    for (const Place& place : Places) {
        const Ref<Camera> camera = Gallery::Map(place.Map, place.From, place.To);
        const auto picture = std::make_shared<RenderTexture>(474, 264, 24, 4);
        camera->Target = picture;
        camera->Render();
        pictures.push_back(picture);
        for (const Ref<Node>& root : Scene::Active()->Roots())
            root->DestroyNow();
    }
    Gallery::Show(pictures, 3);
}

const Gallery::Page page("maps", &Build);

}
