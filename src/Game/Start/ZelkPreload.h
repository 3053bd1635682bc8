#pragma once

#include "Engine/Core/Background.h"
#include "Engine/Core/Routine.h"
#include "Game/Icerik/ZelkIcerik.h"

#include <cstdint>
#include <functional>
#include <map>
#include <set>
#include <string>
#include <vector>

namespace Zelk::Engine {
class AnimationController;
class Template;
}
namespace Zelk::Fx {
class ZelkFxCatalog;
}
namespace Zelk::Game {
class ZelkClassCatalog;
}

/// Reads the client's catalogs in the background and asks for the models and effects in them before somebody needs them. What
/// the device has is waited for on the loading screen; what must be fetched comes after the first map, a few at a time.
namespace Zelk::Game::ZelkPreload {

using Engine::Routine;
using Icerik::ZelkIcerikRef;

void Boot();    // after the first scene
bool Enabled();
bool Done();    // the loading screen has waited for it
void Begin();
Engine::Background::Priority AskedPriority(Engine::Background::Priority otherwise);    // -zelkA3OnOncelik NAME
Routine Wait(std::function<void(float)> progress = {});                                // for the loading screen
float Progress();                                                                      // of the catalogs
bool AllDone();
void Reset();    // for tests: as if the program had just started

void SinifIsit(int32_t prof);    // the skill effects and bare parts of a class; below 0: as -zelkA4Meslek says
void UzakIsit();                 // from here on what must be fetched may come
bool EskiIsitma();               // everything at once, for comparison

// What has been asked for.
int32_t WarmCount();
int32_t WarmHazir();
int32_t WarmFxCount();    // the effects among them
int32_t WarmFxHazir();
inline int32_t UzakSayisi = 0, UzakYuklenen = 0;      // what must be fetched, and has come
inline int32_t SinifFxSayisi = 0, NpcFxSayisi = 0;    // effects of classes alone, and of monsters alone
constexpr size_t UzakAyniAnda = 2;                    // fetched at a time
std::vector<int32_t> YuklenmemisSinifFx(size_t n);    // effects of classes that are not there yet

template <typename T>
void Add(const ZelkIcerikRef& reference, bool fx);
void WarmNow();
inline bool WarmLater = false;    // only when the loading screen waits

std::set<std::string> SinifFigurleri(const ZelkClassCatalog& cls);
std::set<int32_t> GenelFx(const Fx::ZelkFxCatalog& fx, const ZelkClassCatalog& cls);    // shown whatever the class

}
