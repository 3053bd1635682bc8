/*
 * Keeps pebbles in square chunks and draws them from there before a camera renders. `Ekle` sorts a
 * mesh into its chunk and, within it, into a group of equal mesh, material, submesh and shadow
 * setting, so that `Ciz` can draw a group in one call. `Enable` and `Disable` start and end the
 * drawing; the stored pebbles are not touched by them.
 */
#include "Presentation/Grafik/ZelkZeminCizici.h"

#include "Base/Numbers.h"
#include "Engine/Render/Graphics.h"
#include "Engine/Render/View.h"

namespace Zelk::Grafik {

using namespace Engine;

void ZelkZeminCizici::Enable()
{
    _drawing = Camera::BeforeRender.Subscribe([this](Camera& camera) { Ciz(camera); });
}

void ZelkZeminCizici::Disable() { _drawing = {}; }

void ZelkZeminCizici::Ekle(const std::shared_ptr<Mesh>& mesh, const std::vector<std::shared_ptr<Material>>& mats,
                           const Matrix& place, bool golge, float parca)
{
    const Bounds box{place.Position, {0.4f, 0.4f, 0.4f}};
    const auto chunkOf = [&](float at) { return Base::ToInt(std::floor(at / parca)); };
    // `_yer` stores positions in `_p` and not pointers, which would break when the vector grows.
    const auto [known, isNew] = _yer.try_emplace({chunkOf(place.Position.X), chunkOf(place.Position.Z)}, _p.size());
    ParcaV& chunk = isNew ? _p.emplace_back(box) : _p[known->second];
    chunk.b.Include(box);
    // Submeshes beyond the materials given, or with a null one, are left out.
    for (size_t sub = 0; mesh && sub < std::min(mesh->SubmeshCount(), mats.size()); sub++) {
        if (!mats[sub])
            continue;
        const auto same = std::ranges::find_if(chunk.gruplar, [&](const Grup& each) {
            return each.mesh == mesh && each.mat == mats[sub] && each.sub == sub && each.golge == golge;
        });
        (same != chunk.gruplar.end() ? *same : chunk.gruplar.emplace_back(mesh, mats[sub], sub, golge)).m.push_back(place);
    }
    _count++;
}

void ZelkZeminCizici::Ciz(Camera& camera)
{
    if (camera.Kind != Camera::Kind::Game && camera.Kind != Camera::Kind::SceneView)
        return;
    const View view = View::Unlit(camera, 1, 1);
    for (const ParcaV& chunk : _p) {
        // Compares squares to save a root: a reach of 70 means 4900.
        if (SquaredDistance(chunk.b, view.Position) > mesafe * mesafe || !view.Sees(chunk.b))
            continue;
        for (const Grup& group : chunk.gruplar)
            Graphics::Draw({.Mesh = group.mesh,
                            .Submesh = group.sub,
                            .Material = group.mat,
                            .Places = group.m,
                            .Around = chunk.b,
                            .Camera = &camera,
                            .Layer = MyNode().Layer,
                            .CastShadows = group.golge});
    }
}

}
