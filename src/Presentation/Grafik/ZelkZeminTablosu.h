#pragma once

#include "Engine/Assets/Template.h"
#include "Engine/Render/Texture.h"
#include "Game/Icerik/ZelkIcerik.h"

namespace Zelk::Grafik {

/// What makes the ground of maps finer: texture sets for their layers, and what is strewn along their roads.
struct ZelkZeminTablosu {
    static constexpr const char* ResourcePath = "ZelkYerel/ZeminTablosu";
    static constexpr const char* EtiketOnek = Icerik::ZelkIcerik::GroundLabelPrefix;

    /// Colour, normals and mask for one texture of the maps. Each is held here, or comes through its reference.
    struct Set {
        std::string doku;    // the name of the maps' texture
        std::shared_ptr<Engine::Texture> renk, normal, maske;
        float olcek = 1, normalGuc = 1, derinlik = 1;
        bool yol = false;    // a road: its edges are dressed
        std::string varyant;
        bool varsayilan = true;                // taken when no variant is chosen
        std::vector<std::string> haritalar;    // in these scenes only
        Icerik::ZelkIcerikRef renkRef, normalRef, maskeRef;

        std::shared_ptr<Engine::Texture> Renk() const;
        std::shared_ptr<Engine::Texture> Normal() const;
        std::shared_ptr<Engine::Texture> Maske() const;
        bool Hazir() const;    // none is still to come
        void Yukle(std::function<void()> done) const;

        template <typename Visit>
        static void Fields(Visit visit)
        {
            visit("doku", &Set::doku);
            visit("renk", &Set::renk);
            visit("normal", &Set::normal);
            visit("maske", &Set::maske);
            visit("olcek", &Set::olcek);
            visit("normalGuc", &Set::normalGuc);
            visit("derinlik", &Set::derinlik);
            visit("yol", &Set::yol);
            visit("varyant", &Set::varyant);
            visit("varsayilan", &Set::varsayilan);
            visit("haritalar", &Set::haritalar);
            visit("renkRef", &Set::renkRef);
            visit("normalRef", &Set::normalRef);
            visit("maskeRef", &Set::maskeRef);
        }
    };

    /// A kind of picture that lies on the ground.
    struct Cikartma {
        std::string ad;
        std::shared_ptr<Engine::Texture> renk, normal;
        float puruzsuzluk = 0.1f, normalGuc = 1, alfa = 1, islak = 0;
        Engine::Vec2 boyut{1, 2};                   // least and most
        float icOlasilik = 0, kenarOlasilik = 0;    // chances inside a road, and on its edge

        template <typename Visit>
        static void Fields(Visit visit)
        {
            visit("ad", &Cikartma::ad);
            visit("renk", &Cikartma::renk);
            visit("normal", &Cikartma::normal);
            visit("puruzsuzluk", &Cikartma::puruzsuzluk);
            visit("normalGuc", &Cikartma::normalGuc);
            visit("alfa", &Cikartma::alfa);
            visit("islak", &Cikartma::islak);
            visit("boyut", &Cikartma::boyut);
            visit("icOlasilik", &Cikartma::icOlasilik);
            visit("kenarOlasilik", &Cikartma::kenarOlasilik);
        }
    };

    /// A circle that is dressed.
    struct Bolge {
        std::string haritaOnek;    // what the scene's name begins with
        Engine::Vec2 merkez;       // x and z
        float yaricap = 60;        // below 0: the whole map
        int32_t tohum = 1;

        template <typename Visit>
        static void Fields(Visit visit)
        {
            visit("haritaOnek", &Bolge::haritaOnek);
            visit("merkez", &Bolge::merkez);
            visit("yaricap", &Bolge::yaricap);
            visit("tohum", &Bolge::tohum);
        }
    };

    std::vector<Set> setler;
    std::shared_ptr<Engine::Texture> detayNormal;
    std::string cikartmaShader;           // its name
    std::vector<Cikartma> cikartmalar;    // in the order in which they are tried
    std::vector<std::shared_ptr<const Engine::Template>> cakillar;
    Engine::Vec2 cakilBoyut{0.07f, 0.24f};
    float cakilOlasilik = 0.09f;
    std::vector<Bolge> bolgeler;
    bool haritaGeneli = false;    // a map without regions is dressed all over
    int32_t haritaCakilSiniri = 12000, haritaCikartmaSiniri = 3000;
    std::vector<std::string> kapsam;    // the scenes that all this holds for; none: every one
    std::string not_;

    static const ZelkZeminTablosu* Instance();    // asked for once; may be null
    bool Kapsamda(std::string_view sahne) const;
    const Set* Bul(std::string_view doku, std::string_view sahne) const;
    static std::optional<std::string> Secim(std::string_view doku);    // by -zelkZeminVaryant "doku=varyant;..."

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("setler", &ZelkZeminTablosu::setler);
        visit("detayNormal", &ZelkZeminTablosu::detayNormal);
        visit("cikartmaShader", &ZelkZeminTablosu::cikartmaShader);
        visit("cikartmalar", &ZelkZeminTablosu::cikartmalar);
        visit("cakillar", &ZelkZeminTablosu::cakillar);
        visit("cakilBoyut", &ZelkZeminTablosu::cakilBoyut);
        visit("cakilOlasilik", &ZelkZeminTablosu::cakilOlasilik);
        visit("bolgeler", &ZelkZeminTablosu::bolgeler);
        visit("haritaGeneli", &ZelkZeminTablosu::haritaGeneli);
        visit("haritaCakilSiniri", &ZelkZeminTablosu::haritaCakilSiniri);
        visit("haritaCikartmaSiniri", &ZelkZeminTablosu::haritaCikartmaSiniri);
        visit("kapsam", &ZelkZeminTablosu::kapsam);
        visit("not", &ZelkZeminTablosu::not_);
    }
};

}
