#pragma once

#include "Engine/Core/Node.h"
#include "Engine/Render/Light.h"

/// All that a map's environment knows of the weather that may light it.
namespace Zelk::Grafik::Kopru {

/// How a map wants to look.
struct ZelkHavaHarita {
    std::string harita;
    int32_t kademe = 0;
    bool gece = false;
    Engine::Vec3 gunesYon;    // where its light goes
    Engine::Color gunesRenk;
    float gunesSiddet = 0;
    bool golge = false;
    Engine::Color ortamUst, ortamOrta, ortamAlt;
    bool sis = false;
    Engine::Color sisRenk;
    float sisBaslangic = 0, sisBitis = 0;
    Engine::Color gokUst, gokUfuk, gokYer;
    float yukSisYogunluk = 0, yukSisDusus = 0, yukSisTaban = 0, yukSisMaks = 0;
    bool geceVar = false;    // the three below are set
    Engine::Vec3 geceYon;
    Engine::Color geceIsik{0, 0, 0, 0}, geceOrtam{0, 0, 0, 0};
    float bulut = 0;    // cover, 0 .. 1
    Engine::Ref<Engine::Light> haritaGunes;
};

class IZelkHaricHava {
public:
    virtual ~IZelkHaricHava() = default;

    virtual std::string Ad() const = 0;
    virtual bool Uygula(const Engine::Ref<Engine::Node>& object, const ZelkHavaHarita& map) = 0;    // true: it lights the map now
    virtual void Birak(const Engine::Ref<Engine::Node>& object) = 0;
};

struct ZelkHaricHava {
    static inline std::shared_ptr<IZelkHaricHava> Aktif;    // null: every map keeps the client's own sky
};

}
