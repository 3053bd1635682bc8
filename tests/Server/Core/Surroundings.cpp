/*
 * Tells a player the real time and the game's day when he enters, answers his wish for the radar,
 * and gives game masters commands that set off effects in the client. The day lives in the world's
 * shared store: the command that sets it writes a new starting point, and each telling works out
 * the present hour from that. The remaining commands keep nothing and turn their words straight
 * into messages.
 */
#include "Base/DateTime.h"
#include "Base/Format.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Items/ForgeMessages.h"
#include "Protocol/Game/World/CombatMessages.h"
#include "Protocol/Game/World/ScriptMessages.h"
#include "Server/Core/Area.h"
#include "Server/Core/Npc.h"

/// What a player hears of the world around him: the time, the day, who offers services, and what scripts show.
namespace Server {

using namespace Zelk::Protocol::Game;
using ArchiveExtensions::Pack;
using Zelk::Base::DateTime;
using Zelk::Base::Format;

namespace {

constexpr float Hour = 3600;

// A starting point and not a running clock: Seconds was the time of day when the world's time was
// At, and Speed game seconds go by in each real one. At 24, the 86400 seconds of a game day last
// 3600 real ones.
struct Day {
    float Seconds = 10 * Hour, Speed = 24;    // one in an hour
    int64_t At = 0;                           // of the world's time
    bool IsFine = true;
};

void TellTime(Player& player)
{
    enum : uint16_t { Unix = 0, Local = 1, AnyTolerance = 0xFFFF };
    const DateTime now = player.World.LocalTime();
    // Two clocks go out, told apart by the first parameter: UTC as Unix seconds, then the local
    // time in calendar fields.
    player.Send({FmiCmd::FMI_STOC_SYNCHRONIZATION, Unix, 0, AnyTolerance, Pack(DateTime::UtcNow().UnixSeconds())});
    // Years count from 1900 and months from 0, so March 2024 goes out as 124 and 2.
    player.Send({FmiCmd::FMI_STOC_SYNCHRONIZATION, Local, 0, 0,
                 Pack(now.Year() - 1900, now.Month() - 1, now.Day(), now.Hour(), now.Minute(), now.Second())});
}

void TellDay(Player& player)
{
    const Day& day = player.World.More.Get<Day>();
    // World time is in milliseconds. With the default day, 30 real minutes are 1800 * 24 = 43200
    // game seconds, so 10:00 has become 22:00. The times are subtracted as integers first, which
    // keeps the float small and exact enough.
    const float passed = float(player.World.Now - day.At) / 1000 * day.Speed;
    // The remainder wraps past midnight: after 40 real minutes 10 + 16 = 26 hours are sent as 2.
    player.Send({FmiCmd::FMI_STOC_UPDATEGAMETIME, day.IsFine, 0, NoPara,
                 Pack(std::fmod(day.Seconds + passed, 24 * Hour), day.Speed, 6 * Hour)});
}

void OnRadarWanted(Player& player, const HPackMessage& request) { player.ShowRadar(uint8_t(request.Para1)); }

// ---- Game masters' commands, each of which shows something to himself.

void SetDay(Player& player, const GmWords& words)    // hour [speed] [fine: 0 or 1]
{
    // At has to be set together with the hour, or the time passed since the old start would be
    // added to the new one. A speed below 0 becomes 0, which stops the clock, and hour 24 wraps to
    // 0 when it is told.
    player.World.More.Get<Day>() = {std::clamp(words.Float(0, 10), 0.0f, 24.0f) * Hour, std::max(words.Float(1, 24), 0.0f),
                                    player.World.Now, words.Int(2, 1) != 0};
    // The day is the world's, so each player has to hear of the change, not just the one who typed
    // it.
    for (Player* const each : player.World.Players())
        TellDay(*each);
}

void Switch(Player& player, const GmWords& words)    // number 0|1
{
    player.Send({FmiCmd::FMI_STOC_SWITCH_UPDATE, uint16_t(words.Int(0)), uint16_t(words.Int(1) != 0), 0});
}

void BeginActivity(Player& player, const GmWords& words)    // 0 to 14
{
    // Unlike the commands around it, this one reaches each player in the world.
    for (const Player* const each : player.World.Players())
        each->Send({FmiCmd::FMI_STOC_SET_RAND_ACTIVITY, uint16_t(words.Int(0)), 0, 0});
}

void Shake(Player& player, const GmWords& words)    // [metres] [seconds] [times a second]
{
    player.Send(ScriptMessages::Shock(words.Float(0, 0.3f), words.Float(1, 1), words.Float(2, 12)));
}

void Colour(Player& player, const GmWords& words)    // [red green blue, in percent] [seconds]
{
    constexpr int32_t Change = 2;
    constexpr uint32_t Fades = 500;
    // The list starts from the usual values and ends at the wanted ones; just the first three
    // numbers differ between them.
    const std::vector<float> usual{0, 0, 0, 1, 1, 0, 1}, wanted{words.Float(0, 20), words.Float(1), words.Float(2), 1, 1, 0, 1};
    // The command takes seconds and the message milliseconds, so the default 3 becomes 3000.
    player.Send(ScriptMessages::Hdr(usual, Fades, player.SceneId().Raw, Change, wanted, uint32_t(words.Float(3, 3) * 1000)));
}

void Stun(Player& player, const GmWords& words)    // [seconds]
{
    // Kept between 1 and 60 seconds, so a mistyped number can't hold the player for long.
    player.Send(ScriptMessages::Zonked(uint32_t(std::clamp(words.Int(0, 3), 1, 60))));
}

void Kick(Player& player, const GmWords& words)    // [why: 1 to 12]
{
    player.SayWhyItEnds(uint16_t(words.Int(0, 1)));
}

void ShowGhost(Player& player, const GmWords& words)    // [actor] [text] [seconds]
{
    constexpr int32_t NearPlayer = -1;
    player.Send(EquipStoveMessages::CreateClientObj(uint32_t(words.Int(0, 1669)), 2, uint32_t(words.Int(1, 1063)),
                                                    uint32_t(words.Int(2, 20)), NearPlayer, NearPlayer, 0));
}

void Scale(Player& player, const GmWords& words)    // factor [seconds]
{
    constexpr uint16_t Scaling = 144;
    PropBlock block{player.ActorId(), player.Crid, player.SceneId().Raw};
    // The block takes the duration before the factor, the reverse of the command's words. It goes
    // to those who see the player as well as to himself.
    player.World.ToAll(player, CombatMessages::UpdateObj({block.Add(Scaling, words.Float(1, 1), words.Float(0, 1))}));
}

const Area surroundings("Surroundings", {.Requests = {{FmiCmd::FMI_CTOS_GS_RADAR_QUERY_VIPLIST, OnRadarWanted}},
                                         .GmCommands = {{".gametime", SetDay},
                                                        {".switch", Switch},
                                                        {".randactivity", BeginActivity},
                                                        {".shake", Shake},
                                                        {".colour", Colour},
                                                        {".stun", Stun},
                                                        {".kick", Kick},
                                                        {".ghost", ShowGhost},
                                                        {".scale", Scale}},
                                         .Entered = [](Player& player) {
                                             TellTime(player);
                                             TellDay(player);
                                         }});

}

}
