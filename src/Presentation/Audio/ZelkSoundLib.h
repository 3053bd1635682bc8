#pragma once

#include "Base/TextTable.h"
#include "Base/Vector.h"

#include <functional>
#include <map>
#include <memory>
#include <span>

namespace Zelk::Engine {
struct AudioClip;
}

namespace Zelk::Audio {

/// A numbered sound. Its files take turns, and only so many of them are heard at once.
struct ZelkSoundBox {
    int32_t Id = 0, Buffers = 0;
    std::string Name;
    std::vector<std::string> Files;    // "-": silence

    int32_t Voices() const { return std::max({1, Buffers, int32_t(Files.size())}); }
};

struct ZelkSceneMusic {
    int32_t MusicId = -1;
    int32_t LoopCount = 0;    // 0: for ever
    int32_t IntervalSeconds = 0;
};

struct ZelkEffectSound {
    static constexpr int32_t WhileItLasts = 1;

    int32_t Box = -1;
    float Start = 0;    // seconds after the effect's
    int32_t Mode = 0;
};

/// The tables of sounds and music, each read on first use, and their clips.
namespace ZelkSoundLib {

constexpr const char* SfxPath = "ZelkAudio/Sfx/";
constexpr const char* MusicPath = "ZelkAudio/Music/";
constexpr int32_t LoadingMusicId = 11;
constexpr const char* LoginMap = "LOGO";

/// A part of a map with music of its own, in cells of 4 units.
struct Zone {
    int32_t Id = 0, Left = 0, Top = 0, Right = 0, Bottom = 0, MusicId = 0;
};

using Clip = std::shared_ptr<Engine::AudioClip>;
template <typename Value>
using ByName = std::map<std::string, Value, Base::LessIgnoreCase>;

const std::map<int32_t, ZelkSoundBox>& Boxes();
const std::map<int32_t, std::string>& Music();
const std::map<int32_t, ZelkEffectSound>& EffectSounds();
const ByName<std::vector<Zone>>& Zones();
std::span<const ZelkSceneMusic> SceneMusic(std::string_view map);
int32_t ZoneAt(std::string_view map, Base::Vec2 pos, int32_t& musicId);    // both -1: none
bool HasMusic(int32_t id);

Clip MusicClip(int32_t id);    // null, as all of them: none
Clip BoxClip(const ZelkSoundBox* b, int32_t voice);
Clip Load(const std::string& path);
void Prepare(int32_t box);    // its clips, in the background: a frame that needs them has them
std::string NoExt(std::string_view f);

void Rows(std::string_view res, size_t leastColumns, const std::function<void(const Base::TextRow&)>& take);
void ResetForTests();

}

}
