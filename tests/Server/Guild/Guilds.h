#pragma once

#include "Protocol/Game/Social/CorpsMessages.h"
#include "Server/Core/Player.h"

#include <set>

namespace Server {

/// A guild. It outlives the stays of its members.
struct Guild {
    using Member = Zelk::Protocol::Game::CorpsMemberInfo;

    Zelk::Protocol::Game::CorpsInfo Info;    // its version counts every change
    std::string Proclamation;
    std::vector<Member> Members;
    std::vector<Zelk::Protocol::Game::CorpsApplyInfo> Applies;
    std::vector<Zelk::Protocol::Game::CorpsAnnouncementInfo> Announcements;
    std::vector<Zelk::Protocol::Game::CorpsMoneyLogRow> MoneyLog;    // the oldest first, no two at the same time
    std::set<uint32_t> Invited;                                      // players who may say yes
    std::set<uint32_t> AllyAsks;                                     // guilds that wait for an answer

    Member* Find(uint32_t gid);
    int32_t HallCount() const { return std::min(2 + Info.Level, 7); }
    bool HasHall(uint32_t type) const;
};

namespace Guilds {

constexpr uint32_t Scribe = 30600;    // the NPC at which guilds are founded

std::map<uint32_t, Guild>& All(GameWorld& world);
Guild* Of(GameWorld& world, uint32_t gid);    // null: he is in none
Guild* Of(const Player& player);
int64_t Today();    // the time that rows are stamped with

Guild& Found(GameWorld& world, const Character& leader, const std::string& name);
Guild::Member& Admit(Guild& guild, const Character& who);
void Appoint(Guild::Member& member, uint16_t rank, uint32_t hall);
void Book(Guild& guild, int32_t moneyOp, uint32_t gold, const std::string& name);    // changes the fund and notes it

void Tell(GameWorld& world, const Guild& guild, const SPackMessage& message);    // all members who are in the game
void SendInfo(Player& player, Guild& guild);
void SendStructure(Player& player, Guild& guild);
void SendApplies(Player& player, const Guild& guild);
void SendAnnouncements(Player& player, const Guild& guild);
void ShowFaction(GameWorld& world, uint32_t gid);    // to him and to those who see him
void Changed(GameWorld& world, Guild& guild);        // all members learn how it stands now

/// A guild that `first` leads, with the company and some absent members in it, and other guilds to fill the list.
void Seed(GameWorld& world, Character& first, const std::vector<Player*>& company);

}

}
