#pragma once

#include "Features/Trade/ZelkTrade.h"
#include "SelfTests/Social/SocialPart.h"

namespace Zelk::SelfTests {

/// A part that trades, and first puts bags and purses into a known state. An account is told by its player; none is A.
class EconomyPart : public SocialPart {
protected:
    static constexpr int32_t EcoSword = 150001, EcoPotion = 411000, EcoBagLimit = 18;

    Economy::ZelkEcoItems& ItemsOf(const OtherPlayer* player) const { return (player ? *player->Modules : *SA).Trade->Items; }
    void Say(OtherPlayer* player, const std::string& text) { player ? player->Command(text) : Chat(text); }

    /// Empties a bag with more things than that, or with any of the kind `without`.
    Routine EcoClearIfFull(OtherPlayer* player, size_t limit = EcoBagLimit, int32_t without = 0);
    Routine EcoMoney(OtherPlayer* player, int64_t amount);    // exactly that much, and free
    Routine EcoGive(OtherPlayer* player, int32_t excelId, int32_t count = 1);
    Items::ItemPtr given;    // the last thing, as it lies in the bag; null: it never came
};

}
