#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

/// A phone has the legacy client's data and the pictures and videos of the interface in the program's own package. They are
/// copied out once for each build. Larger media are named in a list and fetched while the player already plays.
namespace Zelk::Game::ZelkAndroidClientData {

constexpr const char* ApkPrefix = "assets/client/";
constexpr const char* MediaPrefix = "assets/ui-medya/";
constexpr const char* MediaFolder = "ui-medya";
constexpr const char* Stamp = ".derleme";    // says which build the copy is of
constexpr const char* UzakListe = "uzak.txt";

void Boot();                          // before the first scene
std::optional<std::string> Root();    // the client's data; copied on first use. None: there is no package, or it failed
std::optional<std::string> MediaRoot();
std::optional<std::string> Extract();    // what Root does, now
void Reset();                            // for tests: as if the program had just started

// The media that are fetched.
void MedyaIndir(std::string mdst);    // into that folder, over many frames
bool UzakMedya(std::string_view rel);
inline int32_t MedyaEksik = 0, MedyaIndirilen = 0, MedyaHata = 0;    // files: missing at first, fetched, failed attempts
inline int64_t MedyaKalanBayt = 0, MedyaToplamBayt = 0, MedyaInenBayt = 0;
inline bool MedyaBitti = false;                // also when it gave up
inline std::function<bool()> MedyaDuraklat;    // a map needs the line
inline bool MedyaKullaniciDurdur = false;      // the player wants it to wait
inline bool MedyaDuraklatildi = false;         // it waits

}
