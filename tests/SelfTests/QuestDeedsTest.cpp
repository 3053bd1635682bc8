/*
 * Reads Turkish quest steps with QuestDeeds::Of and compares the deeds it finds in them with the
 * expected ones.
 */
#include "SelfTests/Quests/QuestDeeds.h"

using Zelk::SelfTests::QuestDeeds;

TEST(QuestDeeds, ReadsWhatAStepAsksFor)
{
    // Powers of two, so that one number holds a whole reading and a deed too many fails just as
    // one too few does.
    enum { Fights = 1, Gathers = 2, Uses = 4, Carries = 8, Summoned = 16, InOneRegion = 32 };
    // Verbs count as words of their own, with or without other deeds beside them: "kullan" is a
    // use, but "kullanan" only describes somebody. Being summoned or in one region is told in
    // addition to the fight.
    const struct {
        const char* Step;
        int Deeds;
    } cases[] = {
        {"Hancı Boran ile konuş", 0},
        {"Yol kesenleri yen: 0/2", Fights},
        {"Yeni hocanla konuş", 0},            // no fight within a longer word
        {"[Saldırgan Kurt] ile konuş", 0},    // nor in a name
        {"Kurt ile savaş", Fights},
        {"Kurt ile savaşmak isteyenle konuş", 0},
        {"Tezgâhtan Şifalı Su al: 0/2", Gathers},
        {"Bilge Aksakal ile konuş", 0},                   // and "al" is a word of its own
        {"Kurtları öldür ve dişlerini topla", Fights},    // who is dead can be gathered from afterwards
        {"Toz Biber'i kullan", Uses},
        {"Biberi kullanan adamla konuş", 0},
        {"Sandığı taşı ve ulağın yanına bırak", Carries},
        {"Hocanın çağırdığı kurdu yen", Fights | Summoned},
        {"İki bölgeden birinde dolaşan [Uyurgezer]'i bul ve yen", Fights | InOneRegion},
    };
    for (const auto& [step, deeds] : cases) {
        const QuestDeeds read = QuestDeeds::Of(step);
        // Each flag is 0 or 1 and contributes its own bit: a summoned enemy to fight gives 1 + 16
        // = 17.
        EXPECT_EQ(read.Fights * Fights + read.Gathers * Gathers + read.Uses * Uses + read.Carries * Carries
                      + read.IsSummoned * Summoned + read.IsInOneRegion * InOneRegion,
                  deeds)
            << step;
    }
}
