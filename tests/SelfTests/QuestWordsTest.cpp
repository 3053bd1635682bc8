/*
 * Checks what QuestWords reads out of quest text: transfer pins, teleport destinations, the item
 * that is meant and the level that is asked for. The functions are tested one by one with small
 * tables, in which the near misses matter as much as the hits.
 */
#include "SelfTests/Quests/QuestWords.h"

#include <gtest/gtest.h>

using namespace Zelk::SelfTests;
using Zelk::Base::Vec2;

TEST(QuestWords, ATransferPointHasAPinHereAndLeadsElsewhere)
{
    // A pin reads scene, x, y, and the player is in scene 1. The pin here must come first and one
    // in another scene after it; the same two reversed, a single pin, or two pins without a word
    // for a transfer point give nothing. Capitals and full-width commas are accepted.
    const struct {
        const char* Step;
        std::optional<int32_t> Leads;
    } cases[] = {
        {"Işınlanma Noktası &<0001(1,20,30)&> seni &<0001(4,50.5,60)&> yanına götürür", 4},
        {"TRANSFER POINT &<0001(1，20，30)&>: &<0001(4,50.5,60)&>", 4},
        {"Aktarma Noktası &<0001(4,50.5,60)&> · &<0001(1,20,30)&>", {}},
        {"Aktarma Noktası &<0001(1,20,30)&>", {}},
        {"Muhafız &<0001(1,20,30)&>, sonra &<0001(4,50.5,60)&>", {}},
    };
    for (const auto& [step, leads] : cases) {
        const auto transfer = QuestWords::TransferPin(step, 1);
        // Stops the test on a mismatch, so that the fields below are read only from a result that
        // exists.
        ASSERT_EQ(transfer.has_value(), leads.has_value()) << step;
        if (!transfer)
            continue;
        EXPECT_EQ(transfer->Scene, leads) << step;
        EXPECT_EQ(transfer->Pin, Vec2(20, 30)) << step;
        EXPECT_EQ(transfer->Place, Vec2(50.5f, 60)) << step;
    }
}

TEST(QuestWords, OneIsTeleportedToThePlaceNamedLast)
{
    const std::vector<std::string> options{"Hoşça kal", "Liman", " Büyük Köprü ", "Su"};
    // The pick is the index of the last option named before the word for teleporting. In the first
    // step Liman appears again after that word and doesn't count, so the bridge at index 2 wins,
    // whatever its capitals and outer blanks.
    const struct {
        const char* Step;
        std::optional<size_t> Pick;
    } cases[] = {
        {"Liman bekçisi seni büyük köprü tarafına ışınlar, ışınlanınca liman görünür", 2},
        {"Büyük Köprü önünden Liman'a ışınlan, sonra Büyük Köprü'ye dön", 1},
        {"Su kenarına ışınlan", {}},
        {"Büyük Köprü önüne yürü", {}},
        {"ışınlan: Liman", {}},
    };
    for (const auto& [step, pick] : cases)
        EXPECT_EQ(QuestWords::TeleportPick(step, options), pick) << step;
}

TEST(QuestWords, AThingIsMeantByMuchOfItsName)
{
    constexpr const char* step = "Gümüş Davulu meydanda kullan";
    constexpr int32_t questItem = 610302, other = 412000;
    const int32_t whole = QuestWords::ItemScore(step, "GÜMÜŞ DAVUL", other, false);
    // One word of two matches. It is given the quest item's number, and must still score less than
    // a full name without it.
    const int32_t part = QuestWords::ItemScore(step, "Bakır Davul", questItem, false);
    const int32_t special = QuestWords::ItemScore(step, "Toz Biber", questItem, true);
    EXPECT_GT(whole, part);
    EXPECT_GT(part, special);
    EXPECT_GT(special, 0) << "nothing else is named";
    // The lowest score needs both the flag and the quest item's number; with either one alone an
    // unnamed thing scores 0.
    EXPECT_EQ(QuestWords::ItemScore(step, "Toz Biber", questItem, false), 0);
    EXPECT_EQ(QuestWords::ItemScore(step, "Toz Biber", other, true), 0);
    EXPECT_EQ(QuestWords::ItemScore("Bıçağı kullan", "Kul", other, false), 0) << "too short a name";
}

TEST(QuestWords, StepsNameTheLevelThatTheyWant)
{
    // The number may stand before or after the word for level, but neither a guard's level nor a
    // count of wolves is a demand.
    const struct {
        const char* Step;
        std::optional<int32_t> Level;
    } cases[] = {{"Sv. 12 ol", 12}, {"Seviye 30'a ulaş", 30}, {"9 seviye gerekir", 9}, {"sv.75 bekçi", {}}, {"3 kurt avla", {}}};
    for (const auto& [step, level] : cases)
        EXPECT_EQ(QuestWords::LevelNamedIn(step), level) << step;
}
