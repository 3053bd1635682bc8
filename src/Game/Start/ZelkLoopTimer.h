#pragma once

#include "Engine/Assets/Assets.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

/// Where the time of a frame goes. A frame that took long is told in the log, with the steps that it was spent in.
namespace Zelk::Game::ZelkLoopTimer {

void Install();
inline bool Installed = false;
constexpr double TrifleMs = 20;
inline float LongFrameSeconds = 0.25f;

int64_t Now();    // in ticks, from any thread
double MsSince(int64_t t0);

void Mark(std::string_view what, double ms);    // of this frame, told if it turns out long; trifles are not kept

template <typename T>
std::shared_ptr<T> Load(std::string_view path);    // Assets::Load, timed

// Averages over many frames.
void ToplaBasla();
std::optional<std::string> ToplaBitir(size_t top);    // the dearest steps, "Cameras 2.1, Layout 0.4"; none without a frame

// ----

namespace Detail {
void Loaded(std::string_view path, double ms);
}

template <typename T>
std::shared_ptr<T> Load(std::string_view path)
{
    const int64_t start = Now();
    std::shared_ptr<T> asset = Engine::Assets::Load<T>(path);
    Detail::Loaded(path, MsSince(start));
    return asset;
}

}
