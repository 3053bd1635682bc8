#pragma once

#include "Base/Text.h"
#include "Engine/Core/Math.h"
#include "GameData/Items/ItemRanges.h"

#include <array>
#include <cstdint>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace Zelk::Game {

/// What a whip calls. Figures and parts that it lacks are empty.
struct ZelkRideDef {
    static constexpr size_t Professions = 16, SkinSlots = 8;

    int32_t excelId = 0;    // of the whip
    int32_t walkLevel = 0, runLevel = 0, turnLevel = 0;
    int32_t kind = 0;       // chooses its sounds
    float mountTime = 0;    // seconds
    float canFly = 0;
    std::array<int32_t, Professions> riderActor{};    // -1: that profession can't ride it
    std::array<std::string, Professions> riderFigure;
    std::array<int32_t, Professions> horseFigureId{};
    std::array<std::string, Professions> horseFigure;
    std::array<int32_t, SkinSlots> horseSks{-1, -1, -1, -1, -1, -1, -1, -1};
    std::array<std::string, SkinSlots> horsePart;

    float RunSpeed() const;
    float WalkSpeed() const;
    std::vector<std::string> HorseParts() const;
    bool CanRide(int32_t profession) const;
    std::string ToString() const;
};

/// The client's own rules of mounts, pets, player killing and maps. Tables are read on first use, on the main thread; a
/// damaged row throws DataFormatError.
namespace ZelkK7Logic {

constexpr int32_t RideIdle = 0, RideHorse = 1, RideGetEquipInfo = 2, RideLiftItem = 3;
constexpr int32_t WhipDressPos = 9, PetDressPos = 18;
constexpr float MissingRowMountTime = 10;
constexpr int32_t NoRideScene = 147;
constexpr float MountRetrySeconds = 1.5f, DismountRetrySeconds = 2.5f;
constexpr int32_t HorseDressPosBody = 2, HorseDressPosNumber = 9;
constexpr float PetBehind = 2, PetStopDist = 4, PetFastDist = 8, PetJumpDist = 50;
constexpr float PeaceLockSeconds = 180;

void ResetCaches();    // all but the horses' default parts

// ---- Player killing

struct PkConfig {
    std::vector<float> levels;    // from which value on tier 1, 2, 3 ... is reached
    float pointPerPk = -1, minLevel = -1, blueNameTime = -1;
    Engine::Color player, blue, followPet;    // of names
    std::vector<Engine::Color> red;           // tier 1 first, as the two below
    std::vector<float> buy, sell;

    float L(int32_t k) const;    // the threshold of a tier; the largest float for one that isn't there
    bool Loaded() const { return levels.size() >= 8 && red.size() >= 5; }
    float BuyRate(int32_t level) const;
    float SellRate(int32_t level) const;
};

const PkConfig& Pk();
int32_t PkLevel(float value, const PkConfig& c);
int32_t RedTierFromInit(float value, const PkConfig& c);      // 0 .. 4
int32_t RedTierFromUpdate(float value, const PkConfig& c);    // 0 .. 5, by other thresholds
Engine::Color NameColor(int32_t redTier, bool blue, const PkConfig& c);
constexpr bool IsPeace(uint32_t mode) { return (mode & 0xFFFF) == 0 || (mode & 1) != 0; }

// ---- Maps

struct MapK7 {
    bool rideForbidden = false;
    std::vector<std::array<int32_t, 4>> safeRects;    // x1, z1, x2, z2 in blocks of 4, with their edges
};

const MapK7* Map(std::string_view mapName);    // null: it has no rules
std::optional<bool> InSafeZone(const MapK7* m, float x, float z);

// ---- Mounts

using PartSet = std::set<std::string, Base::LessIgnoreCase>;

const std::map<int32_t, ZelkRideDef>& Rides();
const ZelkRideDef* Ride(int32_t excelId);    // null: no such whip
const std::vector<std::string>* HorseDefaults(std::string_view figure);
float PropSpeed(int32_t level);    // metres a second
std::optional<PartSet> HorseSkinParts(const ZelkRideDef* def, std::string_view horseFigure,
                                      const std::vector<std::string>* defaults = nullptr);
constexpr bool IsWhip(int32_t excelId) { return GameData::Items::ItemRanges::Ride.Has(excelId); }
constexpr bool IsFollowPetItem(int32_t excelId) { return GameData::Items::ItemRanges::FollowPet.Has(excelId); }

/// That a mount's equipment is not drawn, once for each piece. From any thread, as the three below.
std::optional<std::string> RideEquipNote(int32_t pos, uint32_t shapeId);

std::optional<std::pair<uint32_t, int32_t>> ParseRide(std::string_view data);         // item and state
std::optional<std::pair<int32_t, uint32_t>> ParseRideEquip(std::string_view data);    // position and shape
bool TrySpeed(std::string_view raw, float& speed, float& quotiety);

// ---- Pets

enum class PetStep : int32_t { Idle, Walk, WalkFast, Jump };

Base::Vec2 PetSlot(Base::Vec2 owner, float ownerDirRad);
PetStep Decide(Base::Vec2 pet, Base::Vec2 owner);

}

}
