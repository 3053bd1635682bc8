#include "Server/Core/Area.h"
#include "Server/Items/Bag.h"
#include "Server/Season/Season.h"
#include "Server/Travel/GatherBox.h"

// Herbs, chests and fish: who stays beside one for long enough gets what it holds. It is back after a while.
namespace Server {

namespace {

constexpr BoxKind Herb{60001, 402, 50'020'011, 0, 2, 1.4f, 411000}, Chest{60002, 401, 50'020'012, 3, 3, 1, 412000},
    Shoal{256, 402, 50'020'014, 0, 5, 1, 651390, /*rod*/ 651389, /*back after*/ 5};

class Box final : public GatherBox {
public:
    using GatherBox::GatherBox;

private:
    bool Yield(Player& player) override
    {
        if (!Bag::GiveAll(player, _kind.Holds, 1)) {
            Bag::SayFull(player);
            return false;
        }
        Season::Did(player, "Gather");
        World.After(_kind.BackAfter,
                    [&world = World, scene = Scene, x = X, z = Z, kind = _kind] { world.Add<Box>(scene, x, z, kind); });
        return true;
    }
};

void Plant(GameWorld& world)
{
    constexpr struct {
        uint8_t Scene;
        float X, Z;
        const BoxKind& Kind;
    } places[] = {{31, 243, 138, Herb}, {31, 233, 141, Herb}, {31, 196, 126, Herb}, {31, 232, 62, Chest},
                  {4, 184, 124, Herb},  {4, 196, 124, Chest}, {1, 604, 676, Herb},  {1, 128, 443, Shoal}};
    if (world.Rows.MapOf(places[0].Scene))    // the built-in rows have no land for them
        for (const auto& place : places)
            world.Add<Box>(place.Scene, place.X, place.Z, place.Kind);
}

const Area gathering("Gathering", {.Begin = Plant});

}

}
