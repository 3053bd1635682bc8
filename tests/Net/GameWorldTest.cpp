/*
 * Runs the test server's own world without a network: players enter with a function that receives
 * their messages, and requests go in through GameWorld::Handle. Time passes only when a test calls
 * Tick, so a fight of forty seconds takes no real waiting. Enter works on the very Character it is
 * given, which is why the tests can read experience, money and items off their own variable
 * afterwards. The rules tested are agreement with the client's checks and tables, the life of a
 * monster, and that a full bag loses nothing.
 */
#include "Server/Core/GameWorld.h"

#include "Protocol/Game/Core/ClientCheck.h"
#include "Protocol/Game/Core/EnterRoomInfo.h"
#include "Protocol/Game/Core/GsMessages.h"
#include "Protocol/Game/Core/HPackChainWriter.h"
#include "Protocol/Game/Core/ObjCmd.h"
#include "Protocol/Game/Items/ItemRequests.h"
#include "Server/Combat/Monster.h"
#include "Server/Core/Player.h"
#include "Server/Items/Bag.h"
#include "Server/Items/GroundItem.h"
#include "Server/Skills/SkillPanel.h"
#include "Server/Trade/Shop.h"
#include "TestData/SampleClient.h"

#include <gtest/gtest.h>

using namespace Zelk::Protocol::Game;

/// What the test server says of scenes and characters must satisfy the client's own judge, or the two would only agree
/// with each other.
TEST(GameWorld, SaysNothingThatAClientWouldRefuse)
{
    // The empty path gives the catalog that is built in, the other the one read from a client's
    // files. Both worlds must pass the same checks, and SCOPED_TRACE tells in which of them one
    // failed.
    for (const std::filesystem::path& client : {std::filesystem::path(), TestData::SampleClient()}) {
        SCOPED_TRACE(client);
        Server::GameWorld world{Server::Catalog(client)};
        // Lives outside the judge, for the checks of the scene and of the characters after it must
        // share one state.
        ClientSceneState seen;
        // Without these counts a server that says nothing would pass, since the judge would never
        // be called.
        int scenes = 0, characters = 0;
        const auto judge = [&](const SPackMessage& message) {
            if (message.Cmd == FmiCmd::FMI_STOC_ENTERROOM) {
                EXPECT_EQ(ClientCheck::CheckEnterRoom(message, seen).ToString(), "OK");
                scenes++;
            } else if (message.Cmd == FmiCmd::FMI_STOC_CREATE_OBJ
                       && Crid::IsValidPlayerCrid(CreateObjPayload::Parse(message.Data).Crid)) {
                const ClientObjCheckResult result = ClientCheck::CheckCreateObj(message, seen);
                EXPECT_TRUE(result.Accepted()) << result.ToString();
                characters++;
            }
        };
        HPackChainWriter requests;
        const auto ask = [&](Server::Player& player, const HPackMessage& request) { world.Handle(player, request); };

        Server::Character umay{.Name = "Umay", .Scene = 31, .X = 236, .Z = 110};
        Server::Character erlik{.Name = "Erlik", .Profession = Profession::NanShuShi, .Scene = 31, .X = 230, .Z = 110};
        // He enters and sends his request before Umay does, so that he is already in the scene
        // when she asks who is there.
        Server::Player& other = world.Enter(erlik, [](const SPackMessage&) {});
        ask(other, requests.Add(FmiCmd::FMI_CTOS_GS_QUERY_OTHER_ACTIVE_OBJ, 0, 0, 0));
        Server::Player& player = world.Enter(umay, judge);
        ask(player, EnterRoomReturn::AddLoaded(requests, 1, 31));
        ask(player, requests.Add(FmiCmd::FMI_CTOS_GS_QUERY_OTHER_ACTIVE_OBJ, 0, 0, 0));
        EXPECT_EQ(scenes, 1);
        EXPECT_EQ(characters, 2) << "the own one and another";
        // Sends a second enter-room message, which is judged against the state left by the first
        // scene.
        player.GoTo(1, 193, 728);
        EXPECT_EQ(scenes, 2);
    }
}

TEST(GameWorld, IsMadeOfTheClientsTables)
{
    const Server::Catalog built, read(TestData::SampleClient());
    // Checked with ASSERT, as a catalog without the client's tables would make the lookups below
    // follow null pointers.
    ASSERT_TRUE(read.FindKind("Eczacı")) << "whom only the tables know";
    EXPECT_EQ(built.FindKind("boran")->Name, read.FindKind("boran")->Name);
    EXPECT_TRUE(read.FindKind(12001)->Fights);
    EXPECT_FALSE(read.FindKind(30001)->Fights);
    EXPECT_EQ(read.LevelLimit, 60);
    EXPECT_GT(read.ItemOf(412000).Heals, 0);
    EXPECT_GT(read.Spots.size(), built.Spots.size());
    // The tables have more places than the built-in catalog, so the same creature is looked up by
    // its number instead of its position in the list.
    const auto same = std::ranges::find(read.Spots, built.Spots[0].ExcelId, &Server::Spot::ExcelId);
    ASSERT_NE(same, read.Spots.end());
    EXPECT_EQ(same->X, built.Spots[0].X);
    EXPECT_EQ(read.Shops.at(505).size(), 15u);
    // Without a map the built-in world lets one walk anywhere along this line.
    EXPECT_TRUE(built.CanWalk(31, 0, 0, 300, 300));
    EXPECT_FALSE(read.CanWalk(31, 0, 0, 300, 300)) << "the map knows better";
}

TEST(GameWorld, AMonsterStrikesBackDiesAndIsFollowedByAnother)
{
    Server::GameWorld world{Server::Catalog()};
    Server::Character umay{.Name = "Umay", .Scene = 31, .X = 192, .Z = 118};
    // Filled in by the function below while the world runs, so these must be declared before Enter
    // and outlive the loop.
    uint32_t born = 0;
    float taken = 0;
    int64_t deathAt = 0, goneAt = 0, bornAt = 0;
    Server::Player& player = world.Enter(umay, [&](const SPackMessage& message) {
        if (message.Cmd == FmiCmd::FMI_STOC_DESTROY_OBJ)
            goneAt = world.Now;
        constexpr uint16_t Actor = 1;
        // Monsters are also created when the scene is first shown. Only what comes after deathAt
        // has been set can be the successor.
        if (message.Cmd == FmiCmd::FMI_STOC_CREATE_OBJ && message.Para1 == Actor && deathAt) {
            born = CreateObjPayload::Parse(message.Data).Crid;
            bornAt = world.Now;
        }
    });
    HPackChainWriter requests;
    const auto command = [&](const ObjCmd& what) { world.Handle(player, what.AddTo(requests)); };
    world.Handle(player, requests.Add(FmiCmd::FMI_CTOS_GS_QUERY_OTHER_ACTIVE_OBJ, 0, 0, 0));
    Server::Monster* const target = world.Nearest<Server::Monster>(player, [](const auto&) { return true; });
    ASSERT_TRUE(target);
    // Keeps the number instead of the pointer: the dead monster is removed during the loop, and
    // Find then returns null.
    const uint32_t wolf = target->Crid;

    constexpr int32_t attack = Server::SkillPanel::CloseErid;
    const float whole = player.Hp;
    // The world is given 400 ticks, from 0 to 39,900. Blows fall at 0, 3000 and so on while the
    // monster lives, at most 14, and what is left of the time must be enough for the body to go
    // and the next one to come.
    for (int64_t now = 0; now < 40'000; now += 100) {    // a blow every three seconds
        world.Tick(now);
        const Server::Monster* const alive = world.Find<Server::Monster>(wolf);
        if (now % 3000 == 0 && alive && !alive->Dead) {
            // A blow takes two commands in this order: the use of the skill on a target, then the
            // attack itself.
            command(UseErItemCmd{.Erid = attack, .TargetCrid = wolf, .PosX = player.X, .PosZ = player.Z}.ToCmd(player.Crid));
            command({.Cmd = CmdUnit::CMD_UNIT_ATTACK_CMD, .Crid = player.Crid});
        }
        // The largest loss is kept, as life may have risen again by the end.
        taken = std::max(taken, whole - player.Hp);
        if (!deathAt && alive && alive->Dead)
            deathAt = now;
    }
    EXPECT_GT(taken, 0);
    ASSERT_GT(deathAt, 0);
    EXPECT_GT(umay.Exp, 0);
    EXPECT_GT(goneAt, deathAt);
    EXPECT_LE(goneAt - deathAt, 12'000);
    EXPECT_GT(bornAt, deathAt);
    EXPECT_LE(bornAt - deathAt, 20'000);
    EXPECT_NE(born, wolf);
}

TEST(GameWorld, WhatAFullBagHasNoRoomForStaysWhereItWas)
{
    constexpr uint32_t Sword = 150001, Potion = 412000, Groceries = 505;
    constexpr int32_t Stack = 50;
    Server::GameWorld world{Server::Catalog()};
    Server::Character umay{.Name = "Umay", .Money = 5000, .Scene = 31, .X = 236, .Z = 110};
    Server::Player& player = world.Enter(umay, [](const SPackMessage&) {});
    HPackChainWriter requests;
    // The item travels as four bytes. Selling and buying back both name it by its Erid, not by its
    // kind.
    const auto trade = [&](uint16_t mode, uint32_t item) {
        world.Handle(player, requests.Add(FmiCmd::FMI_CTOS_ER_NPC_TRADEACTION, mode, 0, 1, ArchiveExtensions::Pack(item)));
    };

    Server::Shop::Open(player, Groceries, 1);
    Server::Bag::Give(player, Potion, Stack);
    // The number must be read now, for after the sale the item is no longer in the bag.
    const uint32_t sold = umay.Items.at(0).Erid;
    trade(NpcTradeActionRequest::Sell, sold);
    // Swords fill all the cells but one, and a single potion takes the last. Its stack has room
    // for 49 more, one too few for the 50 that are to come back.
    Server::Bag::Give(player, Sword, Server::Bag::OpenCells - 1);
    Server::Bag::Give(player, Potion, 1);
    const uint32_t money = umay.Money;
    // Must fail as a whole: neither money taken nor the 49 that would fit filled in.
    trade(NpcTradeActionRequest::BuyBack, sold);
    EXPECT_EQ(umay.Money, money);
    EXPECT_EQ(Server::Bag::Count(umay, Potion), 1);

    Server::Item potions;
    potions.ExcelId = Potion;
    potions.Count = Stack;
    // The same full stack, now on the ground. Picking it up must leave it in the world, with the
    // bag unchanged.
    const uint32_t onGround = world.Add<Server::GroundItem>(umay.Scene, umay.X, umay.Z, potions).Crid;
    world.Handle(player, PickupItemCmd{.ItemCrid = onGround}.ToCmd(player.Crid).AddTo(requests));
    EXPECT_EQ(Server::Bag::Count(umay, Potion), 1);
    EXPECT_TRUE(world.Find(onGround));

    Server::Bag::Take(player, Potion, 1);    // now there is room
    trade(NpcTradeActionRequest::BuyBack, sold);
    EXPECT_LT(umay.Money, money);
    EXPECT_EQ(Server::Bag::Count(umay, Potion), Stack);

    // Frees exactly one cell, so of the two swords asked for only one could find room and GiveAll
    // must say false.
    Server::Bag::Take(player, Sword, 1);
    // Marks one of the player's own swords with level 9. After the failed gift the mark must still
    // be found once, or the undoing took a sword of the same kind that was there before.
    std::ranges::find(umay.Items, Sword, &Server::Item::ExcelId)->LevelupItemLevel = 9;
    EXPECT_FALSE(Server::Bag::GiveAll(player, Sword, 2));
    EXPECT_EQ(std::ranges::count(umay.Items, 9, &Server::Item::LevelupItemLevel), 1) << "his own one isn't taken back";
}
