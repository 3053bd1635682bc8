/*
 * Holds the picture tiers and the surroundings of maps as plain data, in a shared set and a second
 * one that an installation lays over it. Each type hands its keys and member pointers to a visitor
 * through Fields, so data can be matched to members by name. Lookups run from the shared set,
 * which consults the installation's set itself; callers need to ask just the one.
 */
#pragma once

#include "Engine/Render/Material.h"
#include "Engine/Render/Quality.h"
#include "Engine/Render/Volume.h"

#include <optional>
#include <span>
#include <string>
#include <vector>

namespace Zelk::Grafik {

// Declared without its members because the profiles are held here through shared pointers, which
// don't need the full type.
struct ZelkCevreProfili;

/// The tiers of picture quality, and the air of each map.
struct ZelkGrafikAyar {
    static constexpr const char* ResourcePath = "Zelk/GrafikAyar";

    struct Kademe {
        // Find compares ad without regard to case; gorunenAd plays no part in that search.
        std::string ad = "yuksek", gorunenAd = "Yüksek";
        int32_t qualityIndex = 2;    // of the engine's levels; outside them: the level stays
        std::shared_ptr<const Engine::VolumeProfile> hacim;
        bool postFx = true;
        int32_t aa = 2, aaKalite = 2;    // as the camera has them
        bool malzemeYukselt = true, araziShader = true, gokyuzu = true, yukseklikSisi = true;
        int32_t aniso = 2;
        // A phone lowers this in the two lowest tiers: 1.5 becomes 0.6 in tier 0 and 0.8 in tier
        // 1, while a smaller value stays.
        float lodBias = 1.5f;
        float otoNormal = 1, otoParlak = 0.25f, rim = 0, rimOrtam = 0.12f, karakterDolgu = 0;
        float araziVaryasyon = 0.6f, araziMakro = 0.5f, araziGurultu = 48;
        float sisCarpan = 1;
        int32_t geceIsikSiniri = 24;
        float cimYogunluk = 1, cimMesafe = 80;
        bool haricHava = true;

        // Passes pointers to members, not values, so one list serves any instance. A new member
        // has to be added here too, or the visitor doesn't learn of it.
        template <typename Visit>
        static void Fields(Visit visit)
        {
            visit("ad", &Kademe::ad);
            visit("gorunenAd", &Kademe::gorunenAd);
            visit("qualityIndex", &Kademe::qualityIndex);
            visit("hacim", &Kademe::hacim);
            visit("postFx", &Kademe::postFx);
            visit("aa", &Kademe::aa);
            visit("aaKalite", &Kademe::aaKalite);
            visit("malzemeYukselt", &Kademe::malzemeYukselt);
            visit("araziShader", &Kademe::araziShader);
            visit("gokyuzu", &Kademe::gokyuzu);
            visit("yukseklikSisi", &Kademe::yukseklikSisi);
            visit("aniso", &Kademe::aniso);
            visit("lodBias", &Kademe::lodBias);
            visit("otoNormal", &Kademe::otoNormal);
            visit("otoParlak", &Kademe::otoParlak);
            visit("rim", &Kademe::rim);
            visit("rimOrtam", &Kademe::rimOrtam);
            visit("karakterDolgu", &Kademe::karakterDolgu);
            visit("araziVaryasyon", &Kademe::araziVaryasyon);
            visit("araziMakro", &Kademe::araziMakro);
            visit("araziGurultu", &Kademe::araziGurultu);
            visit("sisCarpan", &Kademe::sisCarpan);
            visit("geceIsikSiniri", &Kademe::geceIsikSiniri);
            visit("cimYogunluk", &Kademe::cimYogunluk);
            visit("cimMesafe", &Kademe::cimMesafe);
            visit("haricHava", &Kademe::haricHava);
        }
    };

    struct HaritaCevre {
        // Compared without regard to case. An empty one fits no map, so it can't serve as a
        // default; varsayilanCevre is there for that.
        std::string haritaOnek;    // what the map's name begins with
        std::shared_ptr<const ZelkCevreProfili> profil;

        template <typename Visit>
        static void Fields(Visit visit)
        {
            visit("haritaOnek", &HaritaCevre::haritaOnek);
            visit("profil", &HaritaCevre::profil);
        }
    };

    // Find hands out pointers into this vector, so it must not grow or shrink while a tier is in
    // use.
    std::vector<Kademe> kademeler;
    // If no shader is found under this name, materials keep the shader they came with, those of
    // units included.
    std::string ortamShader;    // its name
    std::shared_ptr<Engine::Material> araziMalzeme;
    std::vector<std::shared_ptr<Engine::Material>> varyantTutucular;    // only held
    std::shared_ptr<const ZelkCevreProfili> varsayilanCevre;
    std::vector<HaritaCevre> haritaCevre;

    static const ZelkGrafikAyar* Instance();    // asked for once; may be null
    // Gives the first tier of that name, or null if there is none.
    const Kademe* Find(std::string_view name) const;
    std::shared_ptr<const ZelkCevreProfili> ProfileFor(std::string_view map) const;
    // Takes the rows as an argument so that the shared rows and the installation's go through the
    // same matching.
    static std::shared_ptr<const ZelkCevreProfili> Match(std::span<const HaritaCevre> rows, std::string_view map);

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("kademeler", &ZelkGrafikAyar::kademeler);
        visit("ortamShader", &ZelkGrafikAyar::ortamShader);
        visit("araziMalzeme", &ZelkGrafikAyar::araziMalzeme);
        visit("varyantTutucular", &ZelkGrafikAyar::varyantTutucular);
        visit("varsayilanCevre", &ZelkGrafikAyar::varsayilanCevre);
        visit("haritaCevre", &ZelkGrafikAyar::haritaCevre);
    }
};

/// What one installation lays over that.
struct ZelkGrafikYerel {
    static constexpr const char* ResourcePath = "ZelkYerel/GrafikYerel";

    /// What a tier's quality level becomes under the outside weather. What it doesn't name stays.
    struct Boru {
        std::string ad;
        std::optional<float> shadowDistance;
        // Optional, so that "not mentioned" can be told apart from "switched off".
        std::optional<bool> hdr, depthTexture, opaqueTexture;

        // Changes the given level in place, so a caller that needs the earlier values has to copy
        // them first.
        void LayOver(Engine::Quality::Settings& level) const;

        template <typename Visit>
        static void Fields(Visit visit)
        {
            visit("ad", &Boru::ad);
            visit("shadowDistance", &Boru::shadowDistance);
            visit("hdr", &Boru::hdr);
            visit("depthTexture", &Boru::depthTexture);
            visit("opaqueTexture", &Boru::opaqueTexture);
        }
    };

    std::shared_ptr<const ZelkCevreProfili> varsayilanCevre;
    std::vector<ZelkGrafikAyar::HaritaCevre> haritaCevre;
    // Entries may be empty, so a tier can be named without those below it: with two empty entries
    // and a third that is set, tier 2 gets a change and tiers 0, 1 and 3 get none.
    std::vector<std::optional<Boru>> kademeBoru;    // by tier
    std::vector<std::shared_ptr<Engine::Material>> varyantTutucular;
    // The underscore is needed because "not" is an operator in C++; the key in the data is still
    // "not".
    std::string not_;

    // May be null, as an installation needn't have such an asset; callers check before they use
    // it.
    static const ZelkGrafikYerel* Instance();
    std::optional<Boru> KademeBoru(int32_t tier) const;

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("varsayilanCevre", &ZelkGrafikYerel::varsayilanCevre);
        visit("haritaCevre", &ZelkGrafikYerel::haritaCevre);
        visit("kademeBoru", &ZelkGrafikYerel::kademeBoru);
        visit("varyantTutucular", &ZelkGrafikYerel::varyantTutucular);
        visit("not", &ZelkGrafikYerel::not_);
    }
};

}
