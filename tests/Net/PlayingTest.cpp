/*
 * Plays whole sessions with a client against a game server that each test starts for itself, so
 * accounts and characters don't carry over. A Visitor wraps the client: Reach waits for a phase,
 * Send gives a command and Next waits for the event that answers it, while Ever serves for things
 * that may have been told earlier, such as the objects around a newcomer. Most steps build on the
 * ones before, so their order matters. Events that are needed after further waiting are copied.
 */
#include "Net/Visitor.h"

#include "Protocol/Game/World/Nupl.h"
#include "Server/Social/People.h"
#include "TestData/SampleClient.h"

#include <gtest/gtest.h>

using namespace Zelk::Net;
using Zelk::Protocol::Game::ChatStoC;
using Zelk::Protocol::Game::ItemWholeInfo;
using Zelk::Protocol::Game::MonsterInitData;
namespace FmiCmd = Zelk::Protocol::Game::FmiCmd;
namespace Nupl = Zelk::Protocol::Game::Nupl;

namespace {

constexpr uint8_t CrimsonMage = 9;
// Kinds, not single objects. An event carries the kind as ExcelId and the one object as Crid, and
// commands are aimed at the Crid.
constexpr uint32_t Innkeeper = 30001, Wolf = 12001, WolfFang = 440001, Sword = 150001;
// An item's place is a panel with X and Y in it. For the worn things X is the part of the body, so
// a sword goes to WornPanel at X 5.
constexpr int32_t BagPanel = 1, WornPanel = 3, RightHand = 5;

// Needs an account whose slot 0 is empty and a name that is free. A failed ASSERT leaves just this
// helper; the test that called it goes on.
void EnterWithNewCharacter(Visitor& visitor, const std::string& name)
{
    visitor.Reach(NetPhase::CharSelect);
    visitor.Send(CmdCreateChar{.Name = name, .Slot = 0, .Profession = CrimsonMage, .Scene = CmdCreateChar::TestVillage});
    ASSERT_TRUE(visitor.Next<CreateCharResultEvent>().Ok);
    visitor.Send(CmdEnterGame{0});
    visitor.Reach(NetPhase::InWorld);
}

// Finds some object of the kind, not a certain one. The result is a reference to the Visitor's own
// event.
const NpcObjectEvent& See(Visitor& visitor, uint32_t excelId)
{
    return visitor.Ever<NpcObjectEvent>([&](const NpcObjectEvent& npc) { return npc.Payload.ExcelId == excelId; });
}

}

TEST(Playing, AnAccountKeepsItsCharacters)
{
    Server::GameServer server;
    server.AddAccount("ayla", "gizli");
    Visitor ayla(Visitor::To(server, "ayla", "gizli"));

    ayla.Reach(NetPhase::CharSelect);
    EXPECT_TRUE(ayla.Next<CharListEvent>().Slots.empty());
    // Slots needn't be filled from 0 on. SlotOrCode repeats the slot on success and holds an error
    // code after a refusal, as with 1014 below.
    ayla.Send(CmdCreateChar{.Name = "Umay", .Slot = 4});
    const auto& created = ayla.Next<CreateCharResultEvent>();
    EXPECT_TRUE(created.Ok);
    EXPECT_EQ(created.SlotOrCode, 4);
    // Names are compared without regard to capitals, so "umay" is taken although slot 1 is empty.
    ayla.Send(CmdCreateChar{.Name = "umay", .Slot = 1});
    EXPECT_FALSE(ayla.Next<CreateCharResultEvent>().Ok) << "the name is taken";
    ayla.Send(CmdCreateChar{.Name = "SUNUCU", .Slot = 1});
    EXPECT_FALSE(ayla.Next<CreateCharResultEvent>().Ok) << "the server's own";
    ayla.Send(CmdCreateChar{.Name = "Ülgen", .Slot = 1, .Profession = 2});
    EXPECT_TRUE(ayla.Next<CreateCharResultEvent>().Ok);

    ayla.Send(CmdListChars{});
    const auto slots = ayla.Next<CharListEvent>().Slots;
    ASSERT_EQ(slots.size(), 2u);
    // The list goes by slot and not by age: Ülgen was made last but stands first, as 1 comes
    // before 4.
    EXPECT_EQ(slots[0].Slot, 1);
    EXPECT_EQ(slots[0].Info.CharacterName, "Ülgen");
    EXPECT_EQ(slots[0].Info.Sex, 1) << "by the profession";
    EXPECT_EQ(slots[1].Info.CharacterName, "Umay");

    ayla.Send(CmdDeleteChar{.Slot = 1, .Info = slots[0].Info});
    EXPECT_TRUE(ayla.Next<DeleteCharResultEvent>().Ok);
    // The same slot again, which the first request has just emptied.
    ayla.Send(CmdDeleteChar{.Slot = 1});
    const auto& refused = ayla.Next<DeleteCharResultEvent>();
    EXPECT_FALSE(refused.Ok);
    EXPECT_EQ(refused.SlotOrCode, 1014) << "the slot is empty";
    ayla.Send(CmdListChars{});
    EXPECT_EQ(ayla.Next<CharListEvent>().Slots.size(), 1u);
}

TEST(Playing, ANameLeadsToWhoeverHasItNow)
{
    Server::GameServer server;
    server.AddAccount("ayla", "1");
    server.AddAccount("bars", "2");
    // Erlik is put straight into the account on the server and doesn't enter the world in this
    // test.
    server.AddCharacter("bars", "Erlik", Zelk::Protocol::Game::Profession(CrimsonMage));
    Visitor ayla(Visitor::To(server, "ayla", "1"));
    EnterWithNewCharacter(ayla, "Umay");
    ayla.Send(CmdLeaveGame{});
    ayla.Next<LeftGameEvent>();
    // Deleting frees the name as well as the slot. The new Umay then shares both with the old one,
    // so a search by name could come upon either of them.
    ayla.Send(CmdDeleteChar{.Slot = 0});
    ASSERT_TRUE(ayla.Next<DeleteCharResultEvent>().Ok);
    ayla.Send(CmdCreateChar{.Name = "Umay", .Slot = 0});
    ASSERT_TRUE(ayla.Next<CreateCharResultEvent>().Ok);
    ayla.Send(CmdEnterGame{0});
    ayla.Reach(NetPhase::InWorld);
    Visitor bars(Visitor::To(server, "bars", "2"));
    // Bars stops at the list of characters, which leaves Umay as the one player in the world. The
    // lookup of player 0 below relies on that.
    bars.Reach(NetPhase::CharSelect);
    // The server is running meanwhile, so its world is looked at inside Do and not from the test
    // directly.
    server.Do([](Server::GameServer& running) {
        // The search ignores capitals, like the check for names that are taken.
        const auto found = Server::People::ByName(running.World, "umay");
        ASSERT_TRUE(found);
        EXPECT_EQ(found->GlobalId, running.World.Players().at(0)->Who.GlobalId) << "the deleted one";
        EXPECT_TRUE(Server::People::ByName(running.World, "Erlik")) << "who is listed, and hasn't played yet";
    });
}

TEST(Playing, ALaunchersKeyIsGoodForOneLogin)
{
    Server::GameServer server;
    server.AddAccount("ayla", "gizli");
    // The password is empty, so the first login can succeed by the key alone.
    auto cfg = Visitor::To(server, "ayla", "");
    cfg->launchKey = server.NewLaunchKey("ayla");
    {
        Visitor ayla(cfg);
        ayla.Reach(NetPhase::CharSelect);
        // The client removes the key from the shared configuration once it is used, but leaves the
        // user. The next login therefore goes by password and is refused.
        EXPECT_FALSE(cfg->HasLaunchKey());
        EXPECT_EQ(cfg->user, "ayla");
        EXPECT_EQ(ayla.Log().find("gizli"), std::string::npos);
    }
    Visitor again(cfg);    // without the key: by a password that isn't right
    const auto& failed = again.Reach(NetPhase::Failed);
    EXPECT_EQ(failed.Fail, NetFail::LsReject);
    EXPECT_EQ(failed.Code, 1001);
    EXPECT_EQ(failed.Detail, "LS reddetti (dwCode 1001: hesap yok / şifre yanlış)");
}

TEST(Playing, APlayersDay)
{
    Server::GameServer server;
    server.AddAccount("ayla", "gizli");
    Visitor ayla(Visitor::To(server, "ayla", "gizli"));
    EnterWithNewCharacter(ayla, "Umay");

    // Who is there, and what the player has.
    const NpcObjectEvent innkeeper = See(ayla, Innkeeper);

    // A walk, and a talk.
    const float x = innkeeper.Init->PosX, z = innkeeper.Init->PosZ;
    // The innkeeper stands at X 240, so the walk ends at 242, which the answer to ".pos" confirms
    // further down.
    ayla.Send(CmdMove{.X = x + 2, .Z = z});
    ayla.Pass(1.5);
    // The stop is sent after 1.5 seconds because the server checks the pace: arriving at once
    // would be refused.
    ayla.Send(CmdMove{.X = x + 2, .Z = z, .Stop = true});
    ayla.Send(CmdTouchNpc{innkeeper.Payload.Crid, x, z});
    const DialogPageEvent greeting = ayla.Next<DialogPageEvent>();
    EXPECT_EQ(greeting.NpcCrid, int32_t(innkeeper.Payload.Crid));
    ASSERT_GE(greeting.Options.size(), 2u);
    EXPECT_EQ(greeting.Leftover, 0);
    ayla.Send(CmdSelectInquiry{0});
    // Choosing an option leads to another page, recognised by its text. The greeting had to be
    // copied to be compared with a later event.
    EXPECT_NE(ayla.Next<DialogPageEvent>().ReplyTextId, greeting.ReplyTextId);
    ayla.Send(CmdInquiryEnd{});
    ayla.Next<DialogEndEvent>();

    // Chat is heard by the speaker too; a command is not.
    ayla.Send(CmdChat{.Text = "merhaba"});
    const ChatStoC echo = ayla.Next<ChatEvent>().Chat;
    EXPECT_EQ(echo.Text, "merhaba");
    EXPECT_EQ(echo.SpeakerName, "Umay");
    EXPECT_EQ(echo.SpeakerCrid, ayla.Client.OwnCrid());
    ayla.Send(CmdChat{.Text = ".pos"});
    // The answer to a command comes as chat, too. That the very next chat event is the position
    // shows that ".pos" itself was not repeated.
    EXPECT_NE(ayla.Next<ChatEvent>().Chat.Text.find("konum: sahne 31 (242.0, 112.0)"), std::string::npos);

    // A fight.
    ayla.Send(CmdChat{.Text = ".tp 193 119"});
    // Other objects send their positions as well, so the wait is for the player's own Crid.
    EXPECT_EQ(ayla.Next<ObjPosEvent>([&](const ObjPosEvent& e) { return e.Crid == ayla.Client.OwnCrid(); }).X, 193);
    const uint32_t wolf = See(ayla, Wolf).Payload.Crid;
    bool killed = false;
    // The number of blows is left open, since a blow may miss. The state -1 marks the one that
    // kills.
    while (!killed) {
        ayla.Send(CmdUseSkill{.Erid = 0x7001, .TargetCrid = wolf, .SkillId = 1'000'001, .X = 193, .Z = 119});
        ayla.Next<UseErItemEvent>();
        // The hit is reported after the server has answered the use of the skill; the damage comes
        // in reply to the hit.
        ayla.Send(CmdAttackHit{});
        const auto& blow = ayla.Next<DamageEvent>([&](const DamageEvent& e) { return e.TargetCrid == wolf; }).Info;
        // Harm is a negative value, and a miss has state 0.
        EXPECT_TRUE(blow.Value < 0 || blow.BeHitState == 0) << "a blow does harm, or misses";
        EXPECT_EQ(blow.AttackerCrid, ayla.Client.OwnCrid());
        killed = blow.BeHitState == -1;
        // A second between the blows keeps to the pace the server allows; swings that follow too
        // quickly are refused.
        ayla.Pass(1);
    }
    const GroundItemEvent fang = ayla.Next<GroundItemEvent>([](const GroundItemEvent& e) { return e.ExcelId == WolfFang; });

    // What it left, and a sword to wear.
    ayla.Send(CmdPickupItem{.ItemCrid = fang.Crid, .X = fang.Init->PosX, .Z = fang.Init->PosZ});
    // Builds the condition for Next. The inner lambda copies excelId, because it is used after the
    // outer one has returned. It looks at the first item of an update, and checks for an empty
    // list before that.
    const auto inBag = [](uint32_t excelId) {
        return [=](const ItemUpdateEvent& e) { return e.Panel == BagPanel && !e.Items.empty() && e.Items[0].ExcelId == excelId; };
    };
    // A pickup is told in three events: the item in the bag, the notice of what was picked up, and
    // the object gone from the ground.
    ayla.Next<ItemUpdateEvent>(inBag(WolfFang));
    EXPECT_EQ(ayla.Next<PickItemEvent>().Info->ExcelId, WolfFang);
    ayla.Next<ObjRemovedEvent>([&](const ObjRemovedEvent& e) { return e.Crid == fang.Crid; });
    ayla.Send(CmdChat{.Text = ".item 150001"});
    const ItemWholeInfo sword = ayla.Next<ItemUpdateEvent>(inBag(Sword)).Items[0];
    // From the sword's place in the bag to the right hand. The place is taken from the event, as
    // the server chose it.
    ayla.Send(CmdMoveItems{{{BagPanel, sword.X, sword.Y, WornPanel, RightHand, 0}}});
    const auto& worn = ayla.Next<EquipChangeEvent>();
    EXPECT_EQ(worn.Crid, ayla.Client.OwnCrid());
    EXPECT_EQ(worn.Info.ExcelId, Sword);
    EXPECT_EQ(worn.Info.DressPos(), uint32_t(RightHand));

    // Death, and back to life at the scene's start.
    ayla.Send(CmdChat{.Text = ".die"});
    const auto ofSelf = [&](const DeathEvent& e) { return e.Crid == ayla.Client.OwnCrid(); };
    // With a time beyond 1e30 waiting brings nobody back. It takes the CmdRelive that follows,
    // answered by the same kind of event with Relive set.
    EXPECT_GT(ayla.Next<DeathEvent>(ofSelf).Info.ReliveTime, 1e30f);
    ayla.Send(CmdRelive{});
    EXPECT_TRUE(ayla.Next<DeathEvent>(ofSelf).Relive);
    // Coming back to life is an entry into the same scene: the room is announced anew with the
    // start at X 236, then the player's own object, with full health and the sword still in hand.
    const auto& room = ayla.Next<EnterRoomEvent>();
    EXPECT_TRUE(room.SameScene);
    EXPECT_EQ(room.Info.PlayerX, 236);
    const auto& alive = ayla.Next<SelfObjectEvent>();
    EXPECT_EQ(alive.Init->HP, alive.Init->MaxHP);
    EXPECT_TRUE(alive.Init->HasEquip(RightHand));

    // Out to the characters, and in again at the same place.
    ayla.Send(CmdMove{.X = 230, .Z = 110});
    ayla.Pass(1.5);
    ayla.Send(CmdMove{.X = 230, .Z = 110, .Stop = true});
    ayla.Send(CmdLeaveGame{});
    ayla.Next<LeftGameEvent>();
    // Leaving the world keeps the connection; the next entry needs no new login.
    EXPECT_EQ(ayla.Client.Phase(), NetPhase::CharSelect);
    ayla.Send(CmdEnterGame{0});
    EXPECT_EQ(ayla.Next<EnterRoomEvent>().Info.PlayerX, 230);
    ayla.Reach(NetPhase::InWorld);
    // Covers the whole session: a message from the server that the client couldn't read shows up
    // here.
    EXPECT_EQ(ayla.Client.GameParseErrors(), 0);
}

TEST(Playing, AtTheMarket)
{
    constexpr uint32_t Merchant = 30423, Potion = 412000;
    Server::GameServer server;
    server.AddAccount("ayla", "gizli");
    Visitor ayla(Visitor::To(server, "ayla", "gizli"));
    EnterWithNewCharacter(ayla, "Umay");
    // Waits for the next change of money, so each call belongs to exactly one deal. The sums are
    // 200 - 2 × 20 = 160, then + 5 for the one sold = 165, then - 10 to have it back = 155.
    const auto money = [&] { return ayla.Next<MoneyEvent>().Bound; };
    // The money at the start must have been told before the first deal, or it would be taken for
    // its result.
    ayla.Ever<MoneyEvent>([](const MoneyEvent& e) { return e.Bound == 200; });

    // The merchant shows what there is.
    const NpcObjectEvent merchant = See(ayla, Merchant);
    ayla.Send(CmdTouchNpc{merchant.Payload.Crid, merchant.Init->PosX, merchant.Init->PosZ});
    const auto options = ayla.Next<DialogPageEvent>().Options;
    ASSERT_EQ(options.size(), 3u);
    ayla.Send(CmdSelectInquiry{1});
    EXPECT_EQ(ayla.Next<TradeEvent>().Group, 505u);

    // Two potions bought, one sold, and bought back for twice as much.
    ayla.Send(CmdNpcTrade{.Mode = 2, .Para2 = 0, .Count = 2, .ItemId = Potion, .Row = 1});
    const ItemWholeInfo potions = ayla.Next<ItemUpdateEvent>().Items.at(0);
    EXPECT_EQ(potions.Count, 2);
    EXPECT_EQ(ayla.Next<TradeResultEvent>().Code, 0);
    EXPECT_EQ(money(), 160u);
    // Moves one potion of the two to place 5, 1 of the bag. The server first tells what is left of
    // the old stack, then the new item.
    ayla.Send(CmdSplitItem{{BagPanel, potions.X, potions.Y, BagPanel, 5, 1}, 1});
    EXPECT_EQ(ayla.Next<ItemCountEvent>().Entries.at(0).Count, 1);
    const ItemWholeInfo other = ayla.Next<ItemUpdateEvent>().Items.at(0);
    EXPECT_EQ(other.X, 5);
    ayla.Send(CmdNpcTrade{.Mode = 0, .Para2 = BagPanel, .ItemId = other.Erid});
    EXPECT_EQ(ayla.Next<ItemRemoveEvent>().Reason, 1) << "sold";
    EXPECT_EQ(money(), 165u);
    // The sold item is still known to the shop by the Erid it had in the bag.
    ayla.Send(CmdNpcTrade{.Mode = 3, .ItemId = other.Erid});
    const ItemWholeInfo back = ayla.Next<ItemUpdateEvent>().Items.at(0);
    EXPECT_EQ(money(), 155u);
    // 900 potions at 20 each are 18,000, against 155 in the purse. The filter skips the results of
    // the deals that went well.
    ayla.Send(CmdNpcTrade{.Mode = 2, .Count = 900, .ItemId = Potion, .Row = 1});
    EXPECT_EQ(ayla.Next<TradeResultEvent>([](const auto& e) { return e.Code != 0; }).Code, -1) << "too dear";
    ayla.Send(CmdNpcTradeEnd{});
    ayla.Next<TradeEndEvent>();

    // A potion is drunk; the other is thrown away.
    ayla.Send(CmdUseItem{BagPanel, potions.X, potions.Y});
    EXPECT_EQ(ayla.Next<ItemRemoveEvent>().Reason, 0) << "used";
    ayla.Next<PropUpdateEvent>([](const PropUpdateEvent& e) { return e.TryGet(Nupl::HP); });
    // Throwing away takes two requests: the item goes to panel 0 first, then the discard names a
    // place on the ground but no item.
    ayla.Send(CmdMoveItems{{{BagPanel, back.X, back.Y, 0, 0, 0}}});
    ayla.Send(CmdDiscardItem{236, 110});
    EXPECT_EQ(ayla.Next<GroundItemEvent>().ExcelId, Potion);
}

TEST(Playing, PlayersSeeEachOther)
{
    Server::GameServer server;
    server.AddAccount("ayla", "1");
    server.AddAccount("bars", "2");
    Visitor ayla(Visitor::To(server, "ayla", "1")), bars(Visitor::To(server, "bars", "2"));
    EnterWithNewCharacter(ayla, "Umay");
    EnterWithNewCharacter(bars, "Erlik");

    // Umay was there first and hears of Erlik's arrival; Erlik is told of Umay when he enters
    // himself.
    const PlayerObjectEvent erlik = ayla.Next<PlayerObjectEvent>();
    EXPECT_EQ(erlik.Init->PlayerName, "Erlik");
    EXPECT_EQ(bars.Next<PlayerObjectEvent>().Init->PlayerName, "Umay");
    bars.Send(CmdMove{.X = 240, .Z = 115});
    const auto& move = ayla.Next<ObjMoveEvent>([&](const ObjMoveEvent& e) { return e.Crid == erlik.Crid; }).Move;
    // Coordinates needn't come through to the last digit.
    EXPECT_NEAR(move.DestX, 240, 0.05);
    bars.Send(CmdChat{.Channel = 3, .Text = "selam"});
    EXPECT_EQ(ayla.Next<ChatEvent>().Chat.SpeakerName, "Erlik");
    // The client goes without a word to the server, which has to notice the broken connection and
    // take Erlik out of Umay's sight.
    bars.Client.Dispose();
    ayla.Next<ObjRemovedEvent>([&](const ObjRemovedEvent& e) { return e.Crid == erlik.Crid; });
}

TEST(Playing, ASecondLoginEndsTheFirst)
{
    Server::GameServer server;
    server.AddAccount("ayla", "1");
    Visitor first(Visitor::To(server, "ayla", "1"));
    EnterWithNewCharacter(first, "Umay");
    Visitor second(Visitor::To(server, "ayla", "1"));
    second.Reach(NetPhase::CharSelect);
    // The first client is told by a message before it fails, and this order is part of the test.
    first.Next<RawGameEvent>([](const RawGameEvent& e) { return e.Msg.Cmd == FmiCmd::FMI_STOC_CLOSE_RETURN; });
    first.Reach(NetPhase::Failed);
    // The character was made by the first session and must be ready for the second, although that
    // session was ended from outside.
    second.Send(CmdEnterGame{0});
    second.Reach(NetPhase::InWorld);
}

TEST(Playing, TheClientsDataTellWhoIsAMonster)
{
    // Server and client read the same sample data, which they need to agree on who is a monster.
    Server::GameServer server({.ClientRoot = TestData::SampleClient()});
    server.AddAccount("ayla", "1");
    auto cfg = Visitor::To(server, "ayla", "1");
    cfg->clientRoot = TestData::SampleClient().string();
    Visitor ayla(cfg);
    EnterWithNewCharacter(ayla, "Umay");
    // The row count belongs to the sample data and changes with it.
    EXPECT_NE(ayla.Log().find("istemci verisi: Role_Attrib 15 satır"), std::string::npos) << ayla.Log();
    EXPECT_NE(ayla.Log().find("Created current=True OK\n"), std::string::npos) << "the model was checked, too";
    // The type of Init tells the two apart: for a monster it is MonsterInitData, for other figures
    // the cast gives null.
    EXPECT_FALSE(std::dynamic_pointer_cast<MonsterInitData>(See(ayla, Innkeeper).Init));
    EXPECT_TRUE(std::dynamic_pointer_cast<MonsterInitData>(See(ayla, Wolf).Init));
}
