#pragma once

#include "UI/W5Kit/ZelkW5Fwd.h"

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

/// Videos and pictures of the login screens, which lie in a folder of their own. Each of them may be missing.
namespace Zelk::UI::ZelkW5Media {

constexpr const char* FolderArg = "-zelkUiMedia";
constexpr const char* FolderVar = "ZELK_UI_MEDIA";

/// Behind each class that can be made.
constexpr std::array<const char*, 5> CreateBackgrounds = {"olustur_muhafiz", "olustur_gokbuyucu", "olustur_sifaci",
                                                          "olustur_kizilbuyucu", "olustur_dovuscu"};

const std::string& Root();
bool Available();
void Reset();    // for tests: as if the program had just started

// Of a class, by its profession.
std::string Clip(int32_t profession, std::string_view clip);    // "bekleme", "secildi", "saldiri" or "beceri"
bool HasCharacter(int32_t profession);
struct Framing {
    float Metres = -1;    // how tall the picture is; -1: not told
    float Offset = 0;     // to the right
};
Framing Frame(int32_t profession);

std::string OverlayClip(std::string_view name);
std::shared_ptr<Engine::Texture> Background(std::string_view name);    // null when it is missing; read once
void ForgetBackgrounds();                                              // in the world

}
