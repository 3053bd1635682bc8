#pragma once

#include "Engine/Assets/Template.h"
#include "Engine/Core/Scene.h"
#include "Game/Map/ZelkMapObject.h"

namespace Zelk::Grafik {

/// Which of the maps' old props have a finer model, and from which tier on.
struct ZelkPropTablosu {
    static constexpr const char* ResourcePath = "Zelk/PropDegisim";
    static constexpr const char* YerelResourcePath = "ZelkYerel/PropDegisim";

    struct Satir {
        std::string orijinal;    // the old model's name; with a "*" at the end, what it begins with
        std::shared_ptr<const Engine::Template> yeni;
        Engine::Vec3 olcek{1, 1, 1};
        bool boyaUydur = true;     // to the old one's height
        float genislikOran = 0;    // above 0: of the old one's width, at most
        Engine::Vec3 kayma;
        float donusY = 0;
        bool rastgeleDonus = false;
        int32_t enDusukKademe = 1;
        bool yapiKatmani = false;    // buildings too
        bool aktif = true;
        std::string not_;

        template <typename Visit>
        static void Fields(Visit visit)
        {
            visit("orijinal", &Satir::orijinal);
            visit("yeni", &Satir::yeni);
            visit("olcek", &Satir::olcek);
            visit("boyaUydur", &Satir::boyaUydur);
            visit("genislikOran", &Satir::genislikOran);
            visit("kayma", &Satir::kayma);
            visit("donusY", &Satir::donusY);
            visit("rastgeleDonus", &Satir::rastgeleDonus);
            visit("enDusukKademe", &Satir::enDusukKademe);
            visit("yapiKatmani", &Satir::yapiKatmani);
            visit("aktif", &Satir::aktif);
            visit("not", &Satir::not_);
        }
    };
    std::vector<Satir> satirlar;

    const Satir* Find(std::string_view model) const;
    static bool Korunan(std::string_view model);    // never replaced

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("satirlar", &ZelkPropTablosu::satirlar);
    }
};

/// Hangs the finer model below an old prop and hides that, or undoes it.
class ZelkPropDegisim {
public:
    static constexpr const char* Tag = "_ZelkPropYeni";    // the name of the new model's node
    static inline int32_t Replaced = 0, SkippedWalkable = 0;

    static bool Off();
    static const ZelkPropTablosu* Table();
    static void Apply(const Engine::Ref<Engine::Scene>& scene, int32_t tier, const ZelkPropTablosu* table = Table());
    static bool Eligible(const Map::ZelkMapObject& prop, const ZelkPropTablosu::Satir& row);
    static void FitSize(const Engine::Node& old, Engine::Node& fine, const ZelkPropTablosu::Satir& row);
    static void SetOriginal(const Engine::Node& old, Engine::Node& fine, bool on);    // what was off before stays off
};

}
