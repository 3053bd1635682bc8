#pragma once

#include <cstdint>

/// The rules of the production professions.
namespace Zelk::GameData::Items {

struct MaterialComposeRecipe;

namespace MaterialCompose {

constexpr uint8_t ProGuiShou = 0;    // crafting
constexpr uint8_t ProHuaTuo = 1;     // medicine
constexpr uint8_t ProCount = 2;
constexpr uint8_t ProNone = 255;

// Recipe types of the professions, up to the one before the end.
constexpr int32_t GuiShouFirst = 1, GuiShouEnd = 5;
constexpr int32_t HuaTuoFirst = 21, HuaTuoEnd = 25;

constexpr int32_t PrescriptionPanel = 48;    // window

bool IsStuff(int32_t id);
bool IsPrescription(int32_t id);
bool ProMatches(uint8_t pro, int32_t type);

int32_t RollProduct(const MaterialComposeRecipe& recipe, int32_t roll0To100);
double Product2Chance(const MaterialComposeRecipe& recipe);

bool TooSoon(double now, double last, float composeTime);    // seconds

}

}
