#pragma once

#include "Base/Event.h"
#include "Game/Settings/ZelkSettingKeys.h"

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

/// The player's settings: GameOption.cfg over the defaults that come with the client. Loaded on first use; changes stay in
/// memory until Save. Main thread only.
namespace Zelk::Settings::ZelkSettings {

constexpr const char* KMusicVolume = "a_MusicVolume";
constexpr const char* KEffectVolume = "a_EffectVolume";
constexpr const char* KMute = "a_Mute";
constexpr const char* KWindowed = "bWindowed";
constexpr const char* KWidth = "nWindowWidth";
constexpr const char* KHeight = "nWindowHeight";
constexpr const char* KBitCount = "nWindowBitCount";
constexpr const char* KShadow = "r_ShadowLevel";
constexpr const char* KParticle = "r_ParticleLevel";
constexpr const char* KGamma = "r_Gamma";
constexpr const char* KVisibleRange = "ui_VisibleRange";
constexpr const char* ShortcutSection = "SHORTCUT";
constexpr float VisibleRangeMin = 110, VisibleRangeMax = 240;
constexpr float AttackSoundRange = 400;

extern Base::Event<const std::string&> Changed;    // the key, or the name of a key binding. Failures reach who changed it
extern Base::Event<> Reloaded;
extern Base::Event<> SaveFailed;    // later than Save could tell; there is something to save again

// Values. A key that the table lacks throws ArgumentError; what is out of range becomes the nearest value that isn't.
float GetFloat(std::string_view key);
int32_t GetInt(std::string_view key);
bool GetBool(std::string_view key);
void Set(std::string_view key, float value);
void Set(std::string_view key, int32_t value);
void Set(std::string_view key, bool value);
void Set(std::string_view key, const char* value) = delete;    // would be a bool
int32_t ResetGroup(std::string_view group);                    // returns how many keys were reset

float MusicVolume();
void SetMusicVolume(float percent);
float EffectVolume();
void SetEffectVolume(float percent);
bool Mute();
void SetMute(bool mute);
float VisibleRange();
void SetVisibleRange(float range);
bool Windowed();
void SetWindowed(bool windowed);
int32_t WindowWidth();
void SetWindowWidth(int32_t pixels);
int32_t WindowHeight();
void SetWindowHeight(int32_t pixels);
int32_t ShadowLevel();
void SetShadowLevel(int32_t level);
int32_t ParticleLevel();
void SetParticleLevel(int32_t level);
float Gamma();
void SetGamma(float gamma);

// Key bindings, as ZelkKeyBindings reads them.
std::optional<std::string> GetShortcut(std::string_view name);
void SetShortcut(std::string_view name, std::string_view value);

// The file.
const std::string& FilePath();                        // what was saved is there
void SetFilePath(std::optional<std::string> path);    // none: the usual one. The next use loads it
void Load(std::optional<std::string> path = {});      // drops what was not saved
bool IsLoaded();
void Ensure();
bool Save();                                 // false when it can't be written; LastNote says why. Doesn't wait for a slow disk
bool ImportFrom(const std::string& path);    // of an older client; false when there is no such file. Does not save
extern bool Dirty;                           // there is something to save
extern std::string LastNote;                 // of the last load, save or import, for the player

void ApplyShadows();            // to the quality level in force
std::string ApplyGraphics();    // window and shadows as the settings want them; returns a line about it

// What stands behind the values.
std::span<const ZelkSettingKey> Keys();
const ZelkSettingKey* Find(std::string_view key);           // null: unknown
std::optional<std::string> GetRaw(std::string_view key);    // as the file has it
std::optional<std::string> DefaultValue(std::string_view key);
std::string DefaultOf(const ZelkSettingKey& key);
float Effective(const ZelkSettingKey& key);
float Clamp(const ZelkSettingKey& key, float value);
std::string Format(const ZelkSettingKey& key, float value);
void SetRaw(const ZelkSettingKey& key, std::string_view raw);    // nothing happens when it is no number
void NormalizeScreen();                                          // a stored size that means the desktop's is forgotten

// A start for tests never touches the player's file.
extern const std::vector<std::string_view> PlayerFlags;    // switches that a player's start may carry
bool AutomationArgs(const std::vector<std::string>& arguments);
bool TestRunWithoutPath();

}
