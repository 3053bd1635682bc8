// The one place at which an item is used: a coin thrown into the village's well brings experience.
#include "Server/Core/Area.h"
#include "Server/Core/Spoken.h"
#include "Server/Items/Artisan.h"
#include "Server/Items/Bag.h"

namespace Server {

namespace {

constexpr uint8_t Village = 31;
constexpr float WellX = 236, WellZ = 116, Reach = 6;
constexpr int64_t Blessing = 50;

void Wish(Player& player, const HPackMessage& request)
{
    Zelk::Protocol::Game::ArchiveReader place(request.Data);
    const int32_t panel = place.I32(), x = place.I32(), y = place.I32();
    const Item* const coin = Bag::At(player.Who, panel, x, y);
    // The scene is compared too, as the coordinates alone could fit elsewhere. From (240, 120) the
    // distance is about 5.7 and the wish counts; from (241, 120) it is about 6.4 and nothing
    // happens, without an answer.
    if (!coin || coin->ExcelId != Artisan::WishingCoin || player.Scene != Village
        || std::hypot(player.X - WellX, player.Z - WellZ) > Reach)
        return;
    // The coin goes before the experience comes, so each wish costs one.
    Bag::Remove(player, *coin, 1, Bag::Reason::Used);
    player.Gain(Blessing);
    player.Tell(Spoken("Akçe kuyuya düştü. Dileğin kabul olsun!", "The coin fell into the well. May your wish come true!"));
}

const Area wishingWell("WishingWell", {.Requests = {{FmiCmd::FMI_CTOS_ER_TRIGGER_ITEM, Wish}}});

}

}
