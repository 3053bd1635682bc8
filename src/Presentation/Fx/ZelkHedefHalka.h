#pragma once

#include "Presentation/Fx/ZelkGroundChange.h"

#include <array>
#include <optional>

namespace Zelk::Engine {
class Material;
}

namespace Zelk::Game {
class ZelkCombat;
class ZelkNpc;
}

namespace Zelk::Fx {

/// The ring on the ground under the own character's target. Its colour tells friend from enemy.
class ZelkHedefHalka : public Engine::Component {
public:
    enum Iliski : int32_t { Yok = -1, Dost, Tarafsiz, Dusman };
    static constexpr int32_t Katmanlar[3][2] = {{81247, 55122}, {81244, 55121}, {81241, 55124}};    // rows of ground changes
    static constexpr int32_t EfektId[3] = {55123, 55120, 55119};
    static constexpr float Gecikme = 2;    // seconds until the two layers are shown a second time
    static constexpr float Yaricap = 2, Yukseklik = 0.1f;
    static constexpr int32_t N = 8, TepeSayisi = (N + 1) * (N + 1);
    static inline Engine::Ref<ZelkHedefHalka> Instance;

    Engine::Ref<Game::ZelkCombat> combat;

    static int32_t IliskiOf(const Engine::Ref<Game::ZelkNpc>& n, uint32_t selfCrid);
    static float H(const ZelkGroundChange::HeightAt& h, float x, float z, float fallback);

    const Engine::Ref<Game::ZelkNpc>& Hedef() const { return _hedef; }
    int32_t Renk() const { return _renk; }
    bool Gorunur() const { return _go && _go->ActiveSelf(); }
    Engine::Vec3 Merkez() const { return _go ? _go->WorldPosition() : Engine::Vec3(); }
    Engine::Color KatmanRengi(int32_t i) const;
    float KatmanOlcegi(int32_t i) const;
    Engine::Vec3 Tepe(int32_t i) const;    // in the world
    int32_t YukseklikGuncelleme = 0;       // how often it was fitted to the ground

    void Wake() override { Instance = this; }
    void LateUpdate() override;
    void Destroyed() override;

private:
    struct Placement {
        Engine::Vec3 pos;
        float yaw;
    };

    bool Kur();
    void Yerlestir(const Engine::Vec3& p, float yaw);
    static void Boya(Engine::Material& material, const ZelkGroundChange::Def* row, float x);

    Engine::Ref<Engine::Node> _go;
    std::shared_ptr<Engine::Mesh> _mesh;
    std::vector<std::shared_ptr<Engine::Material>> _mats;
    Engine::Ref<Game::ZelkNpc> _hedef;
    int32_t _renk = Yok;
    double _basla = 0;
    std::optional<Placement> _son;
};

}
