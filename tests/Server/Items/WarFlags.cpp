/*
 * Rolls new attribute values for the item in a one-cell panel, and writes them to it only when the
 * player asks to keep them. OnRequest checks the flag and takes the payment, Roll puts the
 * proposal into Training, and Save copies it to the flag. Training hangs on player.Who and holds
 * one proposal, so each new roll replaces the last.
 */
#include "Server/Core/Area.h"
#include "Server/Core/Npc.h"
#include "Server/Items/Artisan.h"
#include "Server/Items/Bag.h"
#include "Server/Items/Points.h"
#include "Server/Items/WorkPanel.h"

/// Training war inscriptions: each attribute moves a little, more often up than down. Each point of an attribute is one of score.
namespace Server {

using namespace Zelk::Protocol::Game;

namespace {

constexpr size_t Attributes = 5;
constexpr int32_t ScoreOfALevel = 100, BestScore = 3000, Price = 10;
enum Request : uint16_t { FeedAuto = 1, FeedByHand = 2, Keep = 3, Open = 4 };
enum Answer : uint16_t { Cancelled = 4, NoPoints = 6, Kept = 10, CountOfToday = 11 };

const WorkPanel stand(87, 1, 29);

struct Training {
    uint16_t Rolls = 0;    // today's; also the code of the last
    uint32_t Erid = 0;     // of the flag that it was for; 0: there is nothing to keep
    std::array<int32_t, Attributes> Values = {};
    Zelk::Base::DateTime Day;
};

void TellOfFlag(Player& player, uint16_t what, uint16_t number, std::string data = {})
{
    player.Send({FmiCmd::FMI_STOC_FlagLevelUp_RETURN, what, number, 0, std::move(data)});
}

void Roll(Player& player, const Item& flag, Training& training, uint16_t how)
{
    std::string data;
    int32_t before = 0, score = 0;
    for (size_t i = 0; i < Attributes; i++) {
        before += int32_t(flag.EffectValue[i]);
        // No attribute falls below 1, however bad the roll.
        training.Values[i] = std::max(1, int32_t(flag.EffectValue[i]) + player.World.Dice.Range(-8, 20));
        score += training.Values[i];
        data += ArchiveExtensions::Pack(flag.EffectId[i], training.Values[i]);
    }
    // An automatic roll that doesn't raise the sum is dropped: from 50, a 50 is cancelled and a 51
    // stands. Erid 0 then leaves nothing to keep, but the roll still counts for today.
    const bool cancelled = how == FeedAuto && score <= before;
    training.Erid = cancelled ? 0 : flag.Erid;
    TellOfFlag(player, CountOfToday, ++training.Rolls);
    TellOfFlag(player, cancelled ? uint16_t(Cancelled) : how, 0, data + ArchiveExtensions::Pack(float(score), training.Rolls));
}

void Save(Player& player, Item& flag, Training& training)
{
    int32_t score = 0;
    for (size_t i = 0; i < Attributes; i++) {
        flag.EffectValue[i] = float(training.Values[i]);
        score += training.Values[i];
    }
    // A score of 250 gives level 2. A flag that already has level 3 keeps it, even if its score
    // has fallen.
    flag.LevelupItemLevel = std::max(flag.LevelupItemLevel, score / ScoreOfALevel);
    // The proposal is spent and can't be saved again.
    training.Erid = 0;
    Bag::Show(player, flag);
    TellOfFlag(player, Kept, 0);
}

void OnRequest(Player& player, const HPackMessage& request)
{
    constexpr uint16_t withHonour = 1;    // of which everybody has enough here
    Training& training = player.Who.More.Get<Training>();
    // The reset carries Day over and clears the rest, with it any proposal not kept.
    if (request.Para1 != Keep && player.World.IsNewDay(training.Day))    // what was rolled before midnight can still be kept
        training = {.Day = training.Day};
    // Rolls counts those already made, so the first 21 of a day cost 10 each and the 22nd costs
    // 15.
    const int32_t price = training.Rolls > 20 ? Price * 3 / 2 : Price;    // as the window reckons it
    Item* const flag = stand.At(player, 0);
    if (request.Para1 == Open) {
        player.Send({FmiCmd::FMI_STOC_FlagMaxScore_RETURN, 0, 0, 0, ArchiveExtensions::Pack(BestScore)});
        TellOfFlag(player, CountOfToday, training.Rolls);
    } else if (!flag || flag->ExcelId / 10000 != 72) {
        return;
    } else if (request.Para1 == Keep) {
        // Both must match: the same flag lies in the panel, and the client means the latest roll
        // and not an earlier one.
        if (training.Erid == flag->Erid && request.Para3 == training.Rolls)
            Save(player, *flag, training);
    } else if (request.Para2 == withHonour || Points::Pay(player, price)) {
        Roll(player, *flag, training, request.Para1 == FeedAuto ? FeedAuto : FeedByHand);
    } else {
        TellOfFlag(player, NoPoints, 0);
    }
}

const Area flags("WarFlags", {.Requests = {{FmiCmd::FMI_CTOS_ER_Flag_LevelUp, OnRequest}},
                              .Choices = {{Artisan::Id, Artisan::AskWarFlag, [](Player& player, Npc&) { stand.Open(player); }}}});

}

}
