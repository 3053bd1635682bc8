/*
 * Turns the words a game master types into changes of the world. Each command is a function that
 * gets the player and the words after the command; the table at the end ties it to one or more
 * names. The functions read their words by position and put a default in place of a missing one,
 * often the player's own place or state. They work directly on the player, his bag and the world,
 * and most tell him the outcome in the chat.
 */
#include "Server/Combat/Monster.h"
#include "Server/Core/Area.h"
#include "Server/Core/Npc.h"
#include "Server/Items/Bag.h"
#include "Server/Items/GroundItem.h"

#include "Base/Numbers.h"
#include "Base/Text.h"

/// What a tester needs to get anywhere quickly. Commands of a single area live with it.
namespace Server {

using namespace Zelk::Protocol::Game;
using Zelk::Base::Format;

namespace {

constexpr float Near = 3;

// The key must match as a whole, the shown name only in part; neither minds upper or lower case.
bool IsCalled(const Kind& kind, std::string_view name)
{
    return Zelk::Base::EqualsIgnoreCase(kind.Key, name) || Zelk::Base::FindIgnoreCase(kind.Name, name) != std::string::npos;
}

void Goto(Player& player, const GmWords& words)    // scene [x z]
{
    // Without a scene he goes to the start of his own. Each coordinate given replaces that of the
    // start; a scene without a start puts him at 200, 200.
    const int32_t scene = words.Int(0, player.Scene);
    const SceneStart start = player.World.Rows.StartOf(scene).value_or(SceneStart{uint8_t(scene), 200, 200});
    player.GoTo(uint8_t(scene), words.Float(1, start.X), words.Float(2, start.Z));
}

void Tp(Player& player, const GmWords& words)    // x z
{
    player.PutAt(words.Float(0, player.X), words.Float(1, player.Z));
}

void Level(Player& player, const GmWords& words)    // levels to add
{
    // From level 10, 5 leads to 15 and -20 to 1; the top is the catalog's limit.
    const int32_t level = std::clamp(player.Who.Level + words.Int(0, 1), 1, player.World.Rows.LevelLimit);
    // Experience is set to the least of the new level, also on the way down, so that the two
    // agree.
    player.Who.Exp = player.World.Rows.LeastExp(level);
    player.SetLevel(level);
    player.Gain(0);
}

void GiveItem(Player& player, const GmWords& words)    // id [count]
{
    const auto id = uint32_t(words.Int(0));
    if (!player.World.Rows.Items.contains(id))
        return player.Tell(Format("'{0}' yok", words.Text(0)));
    // A count of 0 or less still gives one, and more than 10000 gives 10000.
    Bag::Give(player, id, std::clamp(words.Int(1, 1), 1, 10'000));
}

void TakeItem(Player& player, const GmWords& words)    // id [count]
{
    const uint32_t id = uint32_t(words.Int(0));
    // Without a count the limit is INT32_MAX, in effect the whole stock. The number told is what
    // Take returns, not what was asked for.
    player.Tell(Format("{0}: {1} silindi", id, Bag::Take(player, id, words.Int(1, INT32_MAX))));
}

void ClearBag(Player& player, const GmWords&)
{
    constexpr int32_t bag = 1;
    for (const Item& item : Bag::In(player.Who, bag)) {
        Bag::Remove(player, item, item.Count, Bag::Reason::Other);
        player.World.Add<GroundItem>(player.Scene, player.X, player.Z, item);    // he may have meant the chat
    }
    player.Tell("çanta boşaltıldı");
}

void FillBag(Player& player, const GmWords& words)    // "doldur" id: with one in each free cell
{
    // The loop has no body: Add does the work, and its first failure ends it. Any other first word
    // does nothing.
    if (words.Text(0) == "doldur")
        while (Bag::Add(player, Bag::New(player.World.Rows, uint32_t(words.Int(1)))))
            ;
}

void AddMoney(Player& player, const GmWords& words)    // to add, or to take away
{
    Bag::Pay(player, words.Int(0));
    player.Tell(Format("para {0}", player.Who.Money));
}

void God(Player& player, const GmWords& words)    // [0|1]
{
    // A word sets it, 0 for off and other numbers for on; without one it changes over.
    player.Immortal = words.Count() > 0 ? words.Int(0) != 0 : !player.Immortal;
    player.Tell(player.Immortal ? "ölümsüzlük açık" : "ölümsüzlük kapalı");
}

void Kill(Player& player, const GmWords& words)    // [all|#crid|name], or the nearest
{
    // The rest of the line and not one word, so that names with blanks work.
    const std::string whom = words.Rest(0);
    const auto fits = [&](const Monster& monster) {
        return !monster.Dead
               && (whom.empty() || whom == "all" || whom == Format("#{0}", monster.Crid) || IsCalled(monster.What, whom));
    };
    // A name or no word at all kills one monster, the nearest that fits in the whole scene. With
    // "all" it is those the player sees.
    if (whom != "all") {
        Monster* const monster = player.World.Nearest<Monster>(player, fits);
        if (!monster)
            return player.Tell(Format("'{0}' yok", whom));
        player.Tell(Format("{0} öldü", monster->What.Name));
        // Dealt as a blow of the player for all the life that is left, and not by setting Hp to 0.
        return player.Hit(*monster, monster->Hp);
    }
    // Goes through a copied list, so deaths on the way do not disturb the walk; one that has died
    // meanwhile no longer fits.
    for (Monster* const monster : player.World.All<Monster>())
        if (player.Seen.contains(monster->Crid) && fits(*monster))
            player.Hit(*monster, monster->Hp);
}

void Experience(Player& player, const GmWords& words) { player.Gain(words.Int(0)); }

void Die(Player& player, const GmWords&)
{
    // A dead player is not killed again.
    if (!player.Dead)
        player.Die();
}

void Where(Player& player, const GmWords&)
{
    player.Tell(Format("konum: sahne {0} ({1:F1}, {2:F1})", player.Scene, player.X, player.Z));
}

void Spawn(Player& player, const GmWords& words)    // kind [count] [0] [x z]
{
    const Kind* const kind = player.World.Rows.FindKind(words.Text(0));
    if (!kind)
        return player.Tell(Format("'{0}' yok", words.Text(0)));
    // Without coordinates they stand beside the player: at X 100 that is 102. The third word is
    // passed over, so a position needs something in its place.
    const float x = OnTheMap(words.Float(3, player.X + Near - 1)), z = OnTheMap(words.Float(4, player.Z));
    uint32_t crid = 0;
    for (int32_t i = 0; i < std::clamp(words.Int(1, 1), 1, 50); i++) {
        // Steps of 0.5 along Z, five places in all: of seven, the sixth and seventh share the
        // places of the first two.
        const float row = z + 0.5f * float(i % 5);
        crid = kind->Fights ? player.World.Add<Monster>(player.Scene, x, row, *kind, false).Crid
                            : player.World.Add<Npc>(player.Scene, x, row, *kind).Crid;
    }
    // With several, this is the CRID of the last one.
    player.Tell(Format("{0} doğdu: CRID {1}", words.Text(0), crid));
}

void GoAfter(Player& player, const GmWords& words)    // a player's name
{
    // The name must match exactly, case included. He arrives one unit beside the other and not on
    // top of him.
    for (const Player* const other : player.World.Players())
        if (other->Who.Name == words.Rest(0))
            return player.GoTo(other->Scene, other->X + 1, other->Z);
    player.Tell(Format("'{0}' yok", words.Rest(0)));
}

void Weaken(Player& player, const GmWords& words)    // to so much life: the nearest monster
{
    const auto lives = [](const Monster& monster) { return !monster.Dead; };
    if (Monster* const monster = player.World.Nearest<Monster>(player, lives))
        monster->SetHp(std::max(words.Float(0, 1), 1.0f));
}

void FindNpc(Player& player, const GmWords& words)    // name
{
    const std::string name = words.Rest(0);
    // The first match in the order of CRIDs, which need not be the nearest.
    for (const Npc* const npc : player.World.All<Npc>())
        if (npc->Scene == player.Scene && IsCalled(npc->What, name))
            return player.Tell(Format("'{0}' {1} {2}@({3},{4})", name, npc->What.Name, npc->Crid, Zelk::Base::RoundToInt(npc->X),
                                      Zelk::Base::RoundToInt(npc->Z)));
    player.Tell(Format("'{0}' yok", name));
}

void Help(Player& player, const GmWords& words)    // [part of an area's name or of a command]
{
    for (const auto& [area, rows] : Area::All()) {
        std::string names;
        // A word found in the area's name lists its whole table, otherwise just the commands that
        // contain it: "item" brings .item, .delitem, .birthitem and .autoitem here. Only the
        // area's name is compared without regard to case.
        for (const auto& [name, run] : rows.GmCommands)
            if (Zelk::Base::FindIgnoreCase(area, words.Text(0)) != std::string::npos
                || name.find(words.Text(0)) != std::string::npos)
                names += " " + name;
        if (!names.empty())
            player.Tell(std::string(area) + ":" + names);
    }
}

const Area gm("GmCommands", {.GmCommands = {{".help", Help},          {".goto", Goto},      {".tp", Tp},
                                            {".lv", Level},           {".item", GiveItem},  {".delitem", TakeItem},
                                            {".clear", ClearBag},     {".money", AddMoney}, {".god", God},
                                            {".kill", Kill},          {".exp", Experience}, {".die", Die},
                                            {".pos", Where},          {".mob", Spawn},      {".birthmonster", Spawn},
                                            {".birthitem", GiveItem}, {".levelup", Level},  {".after", GoAfter},
                                            {".findnpc", FindNpc},    {".npchp", Weaken},   {".autoitem", FillBag}}});

}

}
