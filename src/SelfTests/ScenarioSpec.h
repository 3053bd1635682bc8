#pragma once

#include "Base/Vector.h"

#include <cstdint>
#include <string_view>

namespace Zelk::SelfTests {

enum class ScenarioKind {
    Live,       // it logs in on a server
    Offline,    // no server at all: what the client hears is injected
    Hosted,     // it is played by another scenario, whose world and report it shares
};

/// Where an offline scenario stands, and as whom.
struct OfflineWorld {
    int32_t Scene = 1;
    Base::Vec2 Place = {193, 728};
    std::string_view Name = "Gökçe";
    uint8_t Profession = 9;
    int32_t Level = 40;
    float Hp = 2380, Mp = 1555;    // and the most that there can be
    float ExpFraction = 0.42f;
    uint32_t Crid = 0;    // 0: the HUD shows the character, but there is none
    uint32_t GlobalId = 900001;
    float CameraDistance = 0;                       // 0: as it is
    std::string_view Detail = "çevrimdışı test";    // of the phase
};

enum class ReportForm { Json, Lines };

/// How a scenario is started and reported.
struct ScenarioSpec {
    std::string_view Switch;         // "-zelkK1Test"; nothing happens without it
    std::string_view Tag = {};       // of its log lines
    std::string_view Report = {};    // its result file; empty: named by Files
    ScenarioKind Kind = ScenarioKind::Live;
    std::string_view LiveSwitch = {};    // with it an offline scenario plays live
    OfflineWorld World = {};

    // Its files.
    ReportForm Form = ReportForm::Json;    // Lines: its steps, beside the pictures; then it marks with "✔" and fails with "KALDI"
    std::string_view Passed = {};      // the last step; {0} failures, {1} warnings, {2} skipped. Empty: "[TAG] GEÇTİ (0 hata)"
    std::string_view Failed = {};      // empty: "[TAG] KALDI ({0} hata)"
    bool SaysItRan = false;            // "ÇALIŞTI" and "ÇALIŞMADI" in place of those words
    std::string_view Files = {};       // "j71d_": Shot("ilan") is "j71d_ilan_1920x1080.png", the report "j71d_1920x1080.txt"
    std::string_view Pictures = {};    // of them, where they are numbered: "j54canli_{0:00}_{1}.png"; {2} would be the size
    bool FilesNameLanguage = false;    // "tr_1920x1080"
    std::string_view Folder = {};      // of its pictures, below "ekran"; empty: "ekran" itself
    std::string_view Table = {};       // the file of its rows, if it writes any
    int32_t Width = 0, Height = 0;     // of pictures, unless -zelkW and -zelkH say more. 0: 1600x1000, offline 1920x1080

    // Where scenarios differ.
    std::string_view Who = {};    // "A ", where there are other players too: in front of what the own one is told to do
    bool LogsInItself = false;    // its steps begin without a connection; offline: at the login screens
    double LogInSeconds = 240;
    double MostSeconds = 1200;          // the whole run, or the hosted part of one; then it has failed
    int32_t Profession = -1;            // whom it plays, unless the command line says: the first of that profession,
    bool PlaysHighest = false;          // or of the highest level. Else the first slot
    bool LogInNamesSlot = false;        // in the line "bağlan …"
    bool TimeoutNamesPhase = false;     // "(durum CharSelect)" behind the line of a wait that ran out
    bool TimeoutNamesDetail = false;    // there too
    bool SoftWaitsAreSilent = false;
    bool HasWarnings = true;         // in the result file
    bool ResultHasCounts = false;    // of failures and warnings, in the last line of the log
    bool NeedsRealTime = false;      // it measures, listens or downloads: no fast clock for it
    bool WantsCompany = false;       // the test server keeps its other players, which else stay away
    bool UsesScreen = false;         // the game keeps its window and the player's hands; pictures are of the window
    bool CountsGlyphs = false;       // at each picture; a character that no font has is a failure
    bool IsSurvey = false;           // it has no verdict: it writes its own files, and only a run that breaks off ends with 1

    // A hosted one.
    std::string_view Host = {};     // the switch of the scenario that plays it: if Switch is given too, or if it has none
    int32_t Order = 0;              // among those; only the first that is asked for is played
    std::string_view Label = {};    // in front of what it checks
};

}
