#pragma once

#include "Engine/Core/Node.h"
#include "Engine/Particles/Amount.h"

#include <optional>

/// Thins out the particles of effects that are too much for a phone.
namespace Zelk::Fx::ZelkFxMobil {

constexpr int32_t VarsayilanTavan = 1024;

int32_t Tavan();                                         // particles of one effect; 0: any number
float Uygula(const Engine::Ref<Engine::Node>& efekt);    // once for each copy; returns the factor
float Oran(int32_t toplam, int32_t tavan);
int32_t Olcekle(int32_t n, float f);    // what was something never becomes nothing
Engine::Amount Olcekle(Engine::Amount c, float f);

inline int32_t Seyreltilen = 0, Toplam = 0;     // effects that were thinned out, and looked at
void ForTests(std::optional<int32_t> tavan);    // none: it is read again

}
