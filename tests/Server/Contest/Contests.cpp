#include "Server/Contest/Contests.h"

#include "Base/Files.h"
#include "GameData/Tables/ExchangeTable.h"
#include "GameData/Tables/TxtResReader.h"
#include "Protocol/Game/Contest/ArenaMessages.h"
#include "Protocol/Game/World/PlayerObjectBuilder.h"
#include "Server/Activity/Festival.h"
#include "Server/Contest/Battlefield.h"
#include "Server/Contest/Soldiers.h"
#include "Server/Core/Company.h"
#include "Server/Guild/Guilds.h"

namespace Server::Contests {

using namespace Zelk::Protocol::Game;

namespace {

// Home is where he goes back to and At is where he came in. Camp has a meaning only while he
// stands in the scene of At, so it is read through CampOf.
struct Stay {
    std::optional<SceneStart> Home;
    int32_t Camp = -1;
    std::optional<SceneStart> At = {};    // in the scene that it counts in
};

struct Purse {
    int32_t Honour = 0;
};

void Describe(const Player& player, PlayerSpawn& spawn) { spawn.CampId = CampOf(player); }

/// Nobody comes back into the game in the middle of a contest.
void OnLeft(Player& player)
{
    // The visit is cleared and the position written straight into both the player and his
    // character, so the character is left standing at home and not in the contest.
    if (const Stay stay = std::exchange(player.Who.More.Get<Stay>(), {}); stay.Home) {
        player.Scene = player.Who.Scene = stay.Home->Scene;
        player.X = player.Who.X = stay.Home->X;
        player.Z = player.Who.Z = stay.Home->Z;
    }
}

/// Who is elsewhere has left his contest, and will be taken back from the next one to where that began.
void OnArrived(Player& player)
{
    if (const auto& at = player.Who.More.Get<Stay>().At; at && at->Scene != player.Scene)
        player.Who.More.Get<Stay>() = {};
}

const Area contests("Contests", {.Arrived = OnArrived, .Left = OnLeft, .Describe = Describe});

}

// The 17 first and 13 second parts give 221 names before they repeat, while the ids go on. For 4,
// 20 % 17 is 3 and 4 % 13 is 4, which makes "Bozkurt" with id 700004.
Rival RivalAt(int32_t i)
{
    constexpr const char* Firsts[] = {"Ak", "Kara", "Gök", "Boz", "Demir", "Ay",  "Gün", "Er", "Tan",
                                      "Öz", "Yel",  "Kut", "Taş", "Alp",   "Sar", "Ulu", "Tez"};
    constexpr const char* Seconds[] = {"han", "tuğ", "doğan", "bars", "kurt", "alp",  "tekin",
                                       "soy", "nur", "su",    "börü", "kut",  "çelik"};
    constexpr uint8_t Professions[] = {9, 12, 0, 2, 5};
    const auto n = size_t(i);
    return {std::string(Firsts[n * 5 % std::size(Firsts)]) + Seconds[n % std::size(Seconds)], 700'000 + uint32_t(i),
            Professions[n % std::size(Professions)]};
}

// 5 and 4 words share no factor, so 20 names differ: 7 gives "Yeşim Şafak", and 20 starts again
// with the name of 0.
std::string GuildNameAt(int32_t i)
{
    constexpr const char* Firsts[] = {"Kızıl", "Gümüş", "Yeşim", "Kara", "Altın"};
    constexpr const char* Seconds[] = {"Sancak", "Turnalar", "Kalkan", "Şafak"};
    return std::string(Firsts[size_t(i) % std::size(Firsts)]) + " " + Seconds[size_t(i) % std::size(Seconds)];
}

uint32_t GuildIdAt(int32_t i) { return 800'000 + uint32_t(i); }

void FoundGuild(Player& player, const std::string& name)
{
    if (Guilds::Of(player) || name.empty())
        return;
    Guilds::Changed(player.World, Guilds::Found(player.World, player.Who, name));
    Guilds::ShowFaction(player.World, player.Who.GlobalId);
}

void Later(Player& player, float seconds, std::function<void(Player&)> action)
{
    // The id is kept instead of the player, who may be gone when the time is up; the reference
    // would then dangle. If he isn't found, the action is dropped.
    player.World.After(seconds, [&world = player.World, crid = player.Crid, action = std::move(action)] {
        if (Player* const who = world.Find<Player>(crid))
            action(*who);
    });
}

int32_t CampOf(const Player& player) { return EntranceOf(player) ? player.Who.More.Get<Stay>().Camp : -1; }

std::optional<SceneStart> EntranceOf(const Player& player)
{
    const std::optional<SceneStart> at = player.Who.More.Get<Stay>().At;
    return at && at->Scene == player.Scene ? at : std::nullopt;
}

bool IsAlone(const Player& player)
{
    return std::ranges::none_of(player.World.Players(),
                                [&](Player* other) { return other != &player && !IsCompany(*other) && !Soldiers::Is(*other); });
}

SceneStart HomeOf(Player& player)
{
    // On a visit the way home is that of the visit itself, so one contest never becomes the way
    // out of another.
    const Stay& stay = player.Who.More.Get<Stay>();
    if (EntranceOf(player) && stay.Home)
        return *stay.Home;
    return Festival::WayOut(player).value_or(SceneStart{player.Scene, player.X, player.Z});
}

void Visit(Player& player, uint8_t scene, int32_t camp, std::optional<SceneStart> at)
{
    Stay& stay = player.Who.More.Get<Stay>();
    // A Home that is already set survives, so going from one contest straight into the next still
    // leads back to the first starting point. The visit is written before Arrive, because
    // OnArrived compares the new scene with At.
    stay = {stay.Home.value_or(HomeOf(player)), camp, at ? at : player.World.Rows.StartOf(scene)};
    if (stay.At)
        player.Arrive(*stay.At);
}

void Return(Player& player)
{
    // The visit is taken out before he travels, so a second call does nothing.
    if (const Stay stay = std::exchange(player.Who.More.Get<Stay>(), {}); stay.Home)
        player.GoTo(stay.Home->Scene, stay.Home->X, stay.Home->Z);
}

/// In the arena one signs up again while the result is read.
bool IsInActivity(Player& player)
{
    return Battlefield::IsInside(player) || Festival::IsInDungeon(player) || (CampOf(player) > 0 && player.Scene != ArenaScene);
}

// Reads the file anew at every call and returns the first match. A missing file or id gives an
// empty text.
std::string TextOf(const GameWorld& world, uint32_t wanted)
{
    const auto file = world.Rows.Root / "region/ChineseTaiwan/TxtRes.bin";
    if (std::filesystem::exists(file))
        for (const auto& [id, text] : Zelk::GameData::Tables::TxtResReader::Read(file, [&](uint32_t id) { return id == wanted; }))
            return text;
    return {};
}

std::optional<Offer> OfferOf(const Player& player, const char* table, uint32_t id)
{
    const auto folder = player.World.Rows.Root / "erdata/Data";
    if (!Zelk::Base::Files::Exists(folder / table))
        return std::nullopt;
    // The table is loaded at each call. A missing table, an unknown id or a price of 0 or less all
    // mean that there is no offer.
    const auto offers = Zelk::GameData::Tables::ExchangeTable::Load(folder, table);
    const auto* row = offers.FindId(id);
    return row && row->Value > 0 ? std::optional(Offer{row->ItemId, row->Value}) : std::nullopt;
}

int32_t& Honour(Player& player) { return player.Who.More.Get<Purse>().Honour; }

void GainHonour(Player& player, int32_t change)
{
    // Sends the new total and then the change: 200 honour and a gain of 600 send 800 and 600.
    player.Send(BattlefieldMessages::ScoreChanged(Honour(player) += change, change));
}

}
