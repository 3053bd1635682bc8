#pragma once

#include "Base/OrderedMap.h"
#include "Engine/Core/Math.h"

#include <cmath>
#include <string>
#include <vector>

namespace SampleWorld {

using Zelk::Engine::Color;
using Zelk::Engine::Vec2;
using Zelk::Engine::Vec3;

/// Light and weather.
struct LandAir {
    Vec3 Sun{44, -38, 0};    // its angles
    Color SunColor = Color::Of(255, 240, 214), Sky = Color::Of(150, 176, 214), Middle = Color::Of(142, 150, 158),
          Ground = Color::Of(104, 98, 84), Fog = Color::Of(196, 214, 228);
    Color Top = Color::Of(70, 122, 200);    // of the sky
    float SunLight = 1.25f, FogStart = 40, FogEnd = 420, Clouds = 0.5f;
    bool Night = false;    // what shines is the moon, among stars

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("sun", &LandAir::Sun);
        visit("sunColor", &LandAir::SunColor);
        visit("sunLight", &LandAir::SunLight);
        visit("top", &LandAir::Top);
        visit("sky", &LandAir::Sky);
        visit("middle", &LandAir::Middle);
        visit("ground", &LandAir::Ground);
        visit("fog", &LandAir::Fog);
        visit("fogStart", &LandAir::FogStart);
        visit("fogEnd", &LandAir::FogEnd);
        visit("clouds", &LandAir::Clouds);
        visit("night", &LandAir::Night);
    }
};

/// How a map looks, beside what its client file says: "X.land" for "X.map". Places are x and z.
struct LandPlan {
    std::string Like;    // another map, whose plan holds where this one says nothing
    struct Road {
        std::vector<Vec2> Way;
        float Width = 4;
        bool Paved = false;
        float Lanterns = 0;    // metres between them, on alternating sides; 0: none

        template <typename Visit>
        static void Fields(Visit visit)
        {
            visit("way", &Road::Way);
            visit("width", &Road::Width);
            visit("paved", &Road::Paved);
            visit("lanterns", &Road::Lanterns);
        }
    };
    struct Square {    // paved
        Vec2 At;
        float Radius = 10;

        template <typename Visit>
        static void Fields(Visit visit)
        {
            visit("at", &Square::At);
            visit("radius", &Square::Radius);
        }
    };
    struct Thing {
        std::string Model;    // "Things/Sancak"
        std::vector<Vec2> At;
        float Yaw = 0, Scale = 1, Lift = 0;
        bool Afloat = false;    // on the water, not on the ground

        template <typename Visit>
        static void Fields(Visit visit)
        {
            visit("model", &Thing::Model);
            visit("at", &Thing::At);
            visit("yaw", &Thing::Yaw);
            visit("scale", &Thing::Scale);
            visit("lift", &Thing::Lift);
            visit("afloat", &Thing::Afloat);
        }
    };
    /// Plants and stones strewn over a part of the land, where nothing else is.
    struct Strewn {
        std::vector<std::string> Models;
        Vec2 At;
        float Radius = 20;
        int Count = 10;

        template <typename Visit>
        static void Fields(Visit visit)
        {
            visit("models", &Strewn::Models);
            visit("at", &Strewn::At);
            visit("radius", &Strewn::Radius);
            visit("count", &Strewn::Count);
        }
    };
    /// The same, on both sides of all roads.
    struct Roadside {
        std::vector<std::string> Models;
        float Every = 10, Within = 12;    // metres along the road, and from its edge

        template <typename Visit>
        static void Fields(Visit visit)
        {
            visit("models", &Roadside::Models);
            visit("every", &Roadside::Every);
            visit("within", &Roadside::Within);
        }
    };
    /// Rows of grain within a fence.
    struct Field {
        Vec2 At, Size{20, 16};
        float Yaw = 0;

        bool Contains(Vec2 place, float rim = 0) const
        {
            if ((place - At).Length() > Size.Length() / 2 + 2 * std::abs(rim))
                return false;
            const Vec3 in = Zelk::Engine::Quat::Euler(0, -Yaw, 0) * Vec3{place.X - At.X, 0, place.Y - At.Y};
            return std::abs(in.X) < Size.X / 2 + rim && std::abs(in.Z) < Size.Y / 2 + rim;
        }
        template <typename Visit>
        static void Fields(Visit visit)
        {
            visit("at", &Field::At);
            visit("size", &Field::Size);
            visit("yaw", &Field::Yaw);
        }
    };
    std::vector<int32_t> Scenes;                                                           // their numbers
    std::vector<std::string> Layers{"cimen_Cao01", "toprak_yol", "tas_doseme", "kaya"};    // meadow, roads, squares, slopes
    Zelk::Base::OrderedMap<int32_t, std::vector<std::string>> Looks;    // models of an actor, in place of the usual ones
    Vec2 Spawn;
    std::vector<Road> Roads;
    std::vector<Square> Squares;
    std::vector<Square> Clearings;    // no tree is strewn there, where it would hide who talks
    std::vector<Thing> Things;
    std::vector<Strewn> Strewing;
    std::vector<Roadside> Roadsides;
    std::vector<Field> Farmland;
    LandAir Air;

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("like", &LandPlan::Like);
        visit("scenes", &LandPlan::Scenes);
        visit("layers", &LandPlan::Layers);
        visit("looks", &LandPlan::Looks);
        visit("spawn", &LandPlan::Spawn);
        visit("roads", &LandPlan::Roads);
        visit("squares", &LandPlan::Squares);
        visit("clearings", &LandPlan::Clearings);
        visit("things", &LandPlan::Things);
        visit("strewing", &LandPlan::Strewing);
        visit("roadsides", &LandPlan::Roadsides);
        visit("fields", &LandPlan::Farmland);
        visit("air", &LandPlan::Air);
    }
};

}
