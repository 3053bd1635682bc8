#pragma once

#include "Engine/Assets/Template.h"
#include "Engine/Render/Material.h"
#include "Engine/Render/Texture.h"

namespace Zelk::Grafik {

/// Sky, water, grass, mist and light of a map.
struct ZelkCevreProfili {
    bool haricSistem = false;                              // wants the outside weather
    std::shared_ptr<const Engine::Template> haricKalip;    // its object
    std::shared_ptr<Engine::Material> gokyuzu;             // none: the plain sky
    std::shared_ptr<Engine::Texture> bulutDoku;
    float bulutKapsam = 0.42f;
    bool renkleriEz = false;    // the two colours below instead of the scene's
    Engine::Color ustRenk{0.3f, 0.48f, 0.78f, 1};
    Engine::Color ufukRenk{0.74f, 0.8f, 0.86f, 1};
    float gokParlaklik = 1;
    std::shared_ptr<Engine::Material> su;
    float suGokYansima = 0.7f;
    float suParilti = 0.75f;
    float suAltBolum = 0;    // metres between the water's vertices; 0: as it is
    std::shared_ptr<const Engine::Template> cimKalip;
    std::string cimKatmanlari = "Cao";    // pieces of the names of layers that bear grass, with commas
    Engine::Vec2 cimBoyut{0.8f, 1.3f};    // least and most
    int32_t cimHucreBasina = 6;
    float sisRenkUyum = 0.4f;    // how far the fog takes the horizon's colour
    float sisYogunluk = 0.0022f;
    float sisDusus = 0.06f;
    float sisTabanKayma = -2;    // from the mean height of the ground
    float sisBaslangic = 25;
    float sisMaks = 0.35f;
    float sisGunesSacilim = 0.45f;
    float gunesCarpan = 1;
    float ortamCarpan = 1;

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("haricSistem", &ZelkCevreProfili::haricSistem);
        visit("haricKalip", &ZelkCevreProfili::haricKalip);
        visit("gokyuzu", &ZelkCevreProfili::gokyuzu);
        visit("bulutDoku", &ZelkCevreProfili::bulutDoku);
        visit("bulutKapsam", &ZelkCevreProfili::bulutKapsam);
        visit("renkleriEz", &ZelkCevreProfili::renkleriEz);
        visit("ustRenk", &ZelkCevreProfili::ustRenk);
        visit("ufukRenk", &ZelkCevreProfili::ufukRenk);
        visit("gokParlaklik", &ZelkCevreProfili::gokParlaklik);
        visit("su", &ZelkCevreProfili::su);
        visit("suGokYansima", &ZelkCevreProfili::suGokYansima);
        visit("suParilti", &ZelkCevreProfili::suParilti);
        visit("suAltBolum", &ZelkCevreProfili::suAltBolum);
        visit("cimKalip", &ZelkCevreProfili::cimKalip);
        visit("cimKatmanlari", &ZelkCevreProfili::cimKatmanlari);
        visit("cimBoyut", &ZelkCevreProfili::cimBoyut);
        visit("cimHucreBasina", &ZelkCevreProfili::cimHucreBasina);
        visit("sisRenkUyum", &ZelkCevreProfili::sisRenkUyum);
        visit("sisYogunluk", &ZelkCevreProfili::sisYogunluk);
        visit("sisDusus", &ZelkCevreProfili::sisDusus);
        visit("sisTabanKayma", &ZelkCevreProfili::sisTabanKayma);
        visit("sisBaslangic", &ZelkCevreProfili::sisBaslangic);
        visit("sisMaks", &ZelkCevreProfili::sisMaks);
        visit("sisGunesSacilim", &ZelkCevreProfili::sisGunesSacilim);
        visit("gunesCarpan", &ZelkCevreProfili::gunesCarpan);
        visit("ortamCarpan", &ZelkCevreProfili::ortamCarpan);
    }
};

}
