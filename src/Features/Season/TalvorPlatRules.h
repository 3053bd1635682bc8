#pragma once

#include "Features/Season/TalvorSeasonRules.h"

#include <array>

namespace Zelk::Talvor {

enum class TalvorPlatPhase { Off, None, Active, Ending, Ended };

/// The season pass. Its record and the season's may be null.
namespace TalvorPlatRules {

constexpr int64_t EndingSeconds = 3 * 86400, TrialEndingSeconds = 600;
constexpr std::array<std::string_view, 9> Perks{"hiz",   "altin", "ek_hak",   "depo",    "isinlanma",
                                                "giris", "yol",   "yenileme", "kozmetik"};

/// What a pass gives, for those who have no record of one.
struct PlatFile {
    int32_t expPercent = 0, moneyPercent = 0, dungeonExtra = 0, teleportDiscountPercent = 0, taskRerollsPerDay = 0;
    int32_t trialMinutes = 0, frame = 0, badge = 0;

    static void Fields(auto visit)
    {
        visit("expPercent", &PlatFile::expPercent);
        visit("moneyPercent", &PlatFile::moneyPercent);
        visit("dungeonExtra", &PlatFile::dungeonExtra);
        visit("teleportDiscountPercent", &PlatFile::teleportDiscountPercent);
        visit("taskRerollsPerDay", &PlatFile::taskRerollsPerDay);
        visit("trialMinutes", &PlatFile::trialMinutes);
        visit("frame", &PlatFile::frame);
        visit("badge", &PlatFile::badge);
    }
};
const PlatFile& File();

int64_t EndOf(const TalvorPlatInfo* p, const TalvorSeasonInfo* s);    // 0: not held, or without an end
int64_t SecondsLeft(const TalvorPlatInfo* p, const TalvorSeasonInfo* s, int64_t now);
TalvorPlatPhase PhaseOf(const TalvorPlatInfo* p, const TalvorSeasonInfo* s, int64_t now, bool ended);
constexpr bool IsActive(TalvorPlatPhase phase) { return phase == TalvorPlatPhase::Active || phase == TalvorPlatPhase::Ending; }

std::string Describe(const TalvorPlatInfo* p);
void SetVisible(bool on);    // in the tables of the season and of the collection

}

}
