/*
 * Shows a ring under the current combat target, painted by how the target relates to the own
 * character. LateUpdate finds target and relation, and a change of either restarts the animation
 * clock and forgets the last placement. Kur builds the ring's node, mesh and materials once, and
 * they are reused for later targets. Then Yerlestir fits the mesh to the ground and Boya sets
 * colour and scale of each layer.
 */
#include "Presentation/Fx/ZelkHedefHalka.h"

#include "Engine/Core/Time.h"
#include "Engine/Render/Material.h"
#include "Engine/Render/Mesh.h"
#include "Engine/Render/MeshRenderer.h"
#include "Features/Combat/ZelkCombat.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"
#include "Presentation/Fx/ZelkChangeTextures.h"
#include "Presentation/Fx/ZelkFxEffect.h"
#include "Protocol/Game/World/MonsterInitData.h"

#include <cmath>

namespace Zelk::Fx {

using namespace Engine;

namespace {

constexpr int32_t Layers = 4, UsualTexture = 8060;
constexpr const char* RingName = "_HedefHalka";

// A square from -2 to 2 with 9 by 9 corners, half a metre apart. It is flat until Yerlestir sets
// the heights.
MeshData FlatGrid()
{
    constexpr uint32_t cells = ZelkHedefHalka::N, side = cells + 1;
    MeshData grid;
    grid.Submeshes.resize(1);
    for (uint32_t row = 0; row < side; row++)
        for (uint32_t column = 0; column < side; column++) {
            const Vec2 share{float(column) / cells, float(row) / cells};
            grid.Vertices.push_back(Vec3{2 * share.X - 1, 0, 2 * share.Y - 1} * ZelkHedefHalka::Yaricap);
            grid.Uv.push_back({share.X, 1 - share.Y});
            grid.Colors.emplace_back();
            const uint32_t at = row * side + column;
            // The last row and column only close the cells before them and start none.
            if (auto& triangles = grid.Submeshes[0].Indices; row < cells && column < cells)
                triangles.insert(triangles.end(), {at, at + side, at + 1, at + 1, at + side, at + side + 1});
        }
    return grid;
}

}

int32_t ZelkHedefHalka::IliskiOf(const Ref<Game::ZelkNpc>& n, uint32_t selfCrid)
{
    if (!n)
        return Yok;
    // Comes before the monster test, so a pet or guard is never an enemy. The own one gets no
    // ring. The test for 0 keeps one without a hirer from matching when there is no own character,
    // whose id is then passed as 0.
    if (n->isPet || n->taskGuard) {
        const auto* monster = dynamic_cast<const Protocol::Game::MonsterInitData*>(n->spawnInit.get());
        return monster && monster->HirerCrid != 0 && monster->HirerCrid == selfCrid ? Yok : Tarafsiz;
    }
    // Such a monster is an enemy whatever its side says.
    if (n->isMonster && !n->TouchOnClick())
        return Dusman;
    return n->gameSide == 1 ? Dost : n->gameSide == 0 ? Tarafsiz : Dusman;
}

float ZelkHedefHalka::H(const ZelkGroundChange::HeightAt& h, float x, float z, float fallback)
{
    const float height = h ? h(x, z) : fallback;
    // Keeps NaN or infinity from a height function out of the vertices. The fallback itself isn't
    // checked.
    return std::isfinite(height) ? height : fallback;
}

void ZelkHedefHalka::LateUpdate()
{
    Ref<Game::ZelkNpc> target = combat ? combat->Target() : nullptr;
    if (!Game::ZelkCombat::Selectable(target) || !target->MyNode().Active())
        target = nullptr;
    const bool hasSelf = combat && combat->client && combat->client->Self;
    const int32_t relation = IliskiOf(target, hasSelf ? combat->client->Self->crid : 0);
    if (target != _hedef || relation != _renk) {
        _hedef = target;
        _renk = relation;
        _basla = Time::Now();
        // Makes the next Yerlestir fit the ring even if the new target stands where the old one
        // did.
        _son.reset();
        if (relation != Yok)
            Kur();
    }
    if (!_go)
        return;
    // The relation is tested first because Yok is -1 and must not index the table. The ring also
    // stays hidden if the ground change of its first layer is unknown.
    _go->SetActive(relation != Yok && ZelkGroundChange::IsChange(Katmanlar[relation][0]));
    if (!_go->ActiveSelf())
        return;
    Yerlestir(target->MyNode().WorldPosition(), target->MyNode().WorldRotation().Yaw());
    // Layers 0 and 2 use the first row, 1 and 3 the second. The later pair runs 2 seconds behind:
    // at 1.5 seconds its time is -0.5, and Boya makes it transparent.
    for (size_t i = 0; i < _mats.size(); i++)
        Boya(*_mats[i], ZelkGroundChange::Get(Katmanlar[relation][i % 2]), float(Time::Now() - _basla - (i < 2 ? 0 : Gecikme)));
}

bool ZelkHedefHalka::Kur()
{
    if (_go)
        return true;
    // The texture comes from the enemy's first row for every relation; only colour and scale
    // change later.
    const ZelkGroundChange::Def* row = ZelkGroundChange::Get(Katmanlar[Dusman][0]);
    // An attempt that failed halfway may have left materials behind.
    _mats.clear();
    for (int32_t i = 0; i < Layers; i++) {
        auto material = ZelkChangeTextures::NewMaterial(row ? row->tex : UsualTexture, Base::Format("{0}_{1}", RingName, i));
        if (!material)
            return false;
        _mats.push_back(std::move(material));
    }
    _mesh = std::make_shared<Mesh>(FlatGrid(), RingName);
    const Ref<MeshRenderer> renderer = MeshRenderer::Create(RingName, _mesh, nullptr);
    renderer->SetMaterials(_mats);
    renderer->CastShadows = Renderer::Shadows::Off;
    renderer->ReceiveShadows = false;
    _go = &renderer->MyNode();
    _go->SurviveSceneLoads();
    _go->SetActive(false);
    return true;
}

void ZelkHedefHalka::Yerlestir(const Vec3& p, float yaw)
{
    constexpr float leastMove = 1e-3f, leastTurn = 0.25f;
    // Compares with the last fitted placement, not the last frame, so slow drift still adds up to
    // a refit. The remainder handles the full circle: 359.9 and 0.1 degrees are 0.2 apart.
    if (_son && std::hypot(p.X - _son->pos.X, p.Z - _son->pos.Z) <= leastMove && std::abs(p.Y - _son->pos.Y) <= leastMove
        && std::abs(std::remainder(yaw - _son->yaw, 360.0f)) < leastTurn)
        return;
    _son = {p, yaw};
    ZelkGroundChange::HeightAt ground;
    if (const Game::ZelkGameClient* client = combat->client.Get())
        ground = [client](float x, float z) { return client->HeightAt(x, z); };
    const float centre = H(ground, p.X, p.Z, p.Y);
    // Placed before the loop, since ToWorld needs the new position and turn. Height 0 lets each
    // vertex carry its world height as its own Y.
    _go->SetPosition({p.X, 0, p.Z});
    _go->SetRotation(Quat::Euler(0, yaw, 0));
    for (Vec3& vertex : _mesh->Edit().Vertices) {
        const Vec3 place = _go->ToWorld(vertex);
        vertex.Y = std::clamp(H(ground, place.X, place.Z, centre) + Yukseklik, centre - ZelkGroundChange::DiffSize,
                              centre + ZelkGroundChange::DiffSize);
    }
    YukseklikGuncelleme++;
}

void ZelkHedefHalka::Boya(Material& material, const ZelkGroundChange::Def* row, float x)
{
    if (!row || x < 0)
        return material.SetColor(ZelkFxEffect::BaseColorId, {0, 0, 0, 0});
    // The offset keeps the picture centred: scale 2 gives -0.5, so 0.5 still maps to 0.5.
    const float scale = row->TextureScaleAt(x).X, offset = 0.5f - 0.5f * scale;
    material.SetColor(ZelkFxEffect::BaseColorId, row->ColorAt(x));
    material.SetVector(ZelkFxEffect::BaseMapStId, {scale, scale, offset, offset});
}

Color ZelkHedefHalka::KatmanRengi(int32_t i) const
{
    // The cast turns a negative index into a huge one, so this one test covers both ends.
    return size_t(i) < _mats.size() ? _mats[size_t(i)]->Color(ZelkFxEffect::BaseColorId) : Color{0, 0, 0, 0};
}

float ZelkHedefHalka::KatmanOlcegi(int32_t i) const
{
    return size_t(i) < _mats.size() ? _mats[size_t(i)]->Vector(ZelkFxEffect::BaseMapStId).X : 0;
}

Vec3 ZelkHedefHalka::Tepe(int32_t i) const { return _go ? _go->ToWorld(_mesh->Data().Vertices.at(size_t(i))) : Vec3(); }

void ZelkHedefHalka::Destroyed()
{
    // The ring has its own node, which outlives scene loads and must be removed here.
    if (_go)
        _go->Destroy();
}

}
