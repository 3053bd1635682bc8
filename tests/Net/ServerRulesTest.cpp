/*
 * Tests the rules of the game server without a network and without real time. The fixture holds a
 * world, a character and a clock that moves when Pass is called. Requests go in through
 * World.Handle, and a test reads the outcome from the messages in Heard, the complaints in
 * Refusals and the character itself, which the world changes in place. Both lists grow through a
 * test, so their counts are totals unless it clears them. Where a state would take long to reach,
 * Master runs a game master's command or the test sets the fields directly.
 */
#include "Base/Bytes.h"
#include "Base/Text.h"
#include "Protocol/Game/Activity/KeJuMessages.h"
#include "Protocol/Game/Core/HPackChainWriter.h"
#include "Protocol/Game/Core/ObjCmd.h"
#include "Protocol/Game/Items/ItemMessages.h"
#include "Protocol/Game/Items/ItemRequests.h"
#include "Protocol/Game/Items/StallMessages.h"
#include "Protocol/Game/Items/TradeMessages.h"
#include "Protocol/Game/Season/TalvorTaskMessages.h"
#include "Protocol/Game/World/AttribMessages.h"
#include "Server/Character/Attributes.h"
#include "Server/Combat/Fighting.h"
#include "Server/Combat/Monster.h"
#include "Server/Core/Area.h"
#include "Server/Guild/Teams.h"
#include "Server/Items/Bag.h"
#include "Server/Items/GroundItem.h"
#include "Server/Quests/Tasks.h"
#include "Server/Skills/SkillPanel.h"
#include "Server/Trade/Prices.h"
#include "Server/Trade/Shop.h"
#include "TestData/SampleClient.h"

#include <gtest/gtest.h>

using namespace Zelk::Protocol::Game;
using ArchiveExtensions::Pack;

namespace {

constexpr uint32_t RedPotion = 412000, ShortSword = 150001, Fang = 440001;
constexpr float StartX = 236, StartZ = 110;

// Runs a command by its name, dot included, without a chat message. The first area that knows it
// is used. An unknown name fails the test, but FAIL leaves just this helper and the caller goes
// on.
void Master(Server::Player& player, std::string_view command, std::vector<std::string> words)
{
    for (const auto& [_, area] : Server::Area::All())
        for (const auto& [name, run] : area.GmCommands)
            if (name == command)
                return run(player, Server::GmWords(std::move(words)));
    FAIL() << command;
}

/// A player on the server, who asks what the test says.
class AtTheServer : public testing::Test {
protected:
    AtTheServer()
    {
        // Set before anyone enters, so no refusal is missed.
        World.Refused = [this](std::string_view what) { Refusals.emplace_back(what); };
        Pass(0.1f);    // a clock that stands at 0 has not begun
        Umay = &Join(Who, [this](const SPackMessage& message) { Heard.push_back(message); });
    }

    // Puts a character into the world and sends the request by which a client reports that its map
    // is loaded. Until then the player isn't treated as arrived. The character must outlive his
    // stay, since the world keeps working on it.
    Server::Player& Join(Server::Character& who, Server::GameWorld::Sink sink)
    {
        Server::Player& player = World.Enter(who, std::move(sink));
        World.Handle(player, Requests.Add(FmiCmd::FMI_CTOS_GS_QUERY_OTHER_ACTIVE_OBJ, 0, 0, 0));
        Pass(2);
        return player;
    }

    // Moves the clock in ticks of 100 ms, so that whatever is due in between happens in its order.
    // The 0.5 rounds to the nearest tick: 0.3 seconds make 3 ticks, even if the product comes out
    // a little below 3.
    void Pass(float seconds)
    {
        for (int step = 0; step < int(seconds * 10 + 0.5f); step++)
            World.Tick(_now += 100);
    }
    void Ask(const HPackMessage& request) { World.Handle(*Umay, request); }
    void Command(const ObjCmd& command) { Ask(command.AddTo(Requests)); }
    // Tells the server where the player wants to go. With the command for a stop, the same message
    // claims that he has arrived there.
    void Walk(float x, float z, uint32_t command = CmdUnit::CMD_UNIT_MOVE)
    {
        Command(ObjCmd::Move(Umay->Crid, {.TargetX = x, .TargetZ = z}, command));
    }
    void Stop(float x, float z) { Walk(x, z, CmdUnit::CMD_UNIT_STOP); }
    // Strikes from the player's own place, so the request can't be taken for a leap. Target 0
    // strikes at nobody, which leaves the pace as the thing tested.
    void Swing(uint32_t target)
    {
        Command(UseErItemCmd{.Erid = Server::SkillPanel::CloseErid, .TargetCrid = target, .PosX = Umay->X, .PosZ = Umay->Z}.ToCmd(
            Umay->Crid));
    }
    // The bag must hold a potion of this kind, since the result of the search is used without a
    // check.
    void UsePotion(uint32_t kind = RedPotion)
    {
        const auto potion = std::ranges::find(Who.Items, kind, &Server::Item::ExcelId);
        Ask(Requests.Add(FmiCmd::FMI_CTOS_ER_USEUIITEM, potion->Panel, potion->X, potion->Y, Pack(-1, Umay->X, Umay->Z)));
    }
    // Takes the last item of the list for the one just given, so it suits things that don't join a
    // stack. The server may refuse the move; the item then remains where it was.
    void Wear(uint32_t kind, int32_t place)
    {
        Server::Bag::Give(*Umay, kind, 1);
        const Server::Item& item = Who.Items.back();
        Ask(Requests.Add(FmiCmd::FMI_CTOS_ER_UPDATEUIITEMPOS, 1, 0, 0,
                         Pack(int32_t(item.Panel), int32_t(item.X), int32_t(item.Y), int32_t(UiPanel::Equipment1), place, 0)));
    }
    size_t Count(uint16_t message) const { return size_t(std::ranges::count(Heard, message, &SPackMessage::Cmd)); }

    Server::GameWorld World{Server::Catalog(TestData::SampleClient())};
    // The world works on this very object. Tests read results from it and also change it behind
    // the server's back, to set up money or levels.
    Server::Character Who{
        .Name = "Umay", .GlobalId = 1, .Profession = Profession::NanWuJiang, .Level = 12, .Scene = 31, .X = StartX, .Z = StartZ};
    // Belongs to the world. After World.Leave it must be replaced by what Join returns.
    Server::Player* Umay = nullptr;
    std::vector<std::string> Refusals;
    std::vector<SPackMessage> Heard;
    HPackChainWriter Requests;

private:
    // In milliseconds. World.Tick receives the time itself, not the step.
    int64_t _now = 0;
};

}

TEST_F(AtTheServer, NobodyIsFasterThanHisFeet)
{
    Walk(StartX - 20, StartZ);
    Pass(2);
    // 2 seconds at 5.61 m are 11.2 m, so 11 m are just within reach.
    Stop(StartX - 11, StartZ);    // 5.61 m a second
    EXPECT_EQ(Refusals.size(), 0u);
    EXPECT_EQ(Umay->X, StartX - 11);
    Walk(StartX - 20, StartZ);
    Pass(0.5f);
    // After half a second he reports the place from which he set out. Falling behind is no
    // offence.
    Stop(StartX - 11, StartZ);    // the client was slower than it might have been
    EXPECT_EQ(Refusals.size(), 0u);

    Walk(StartX - 30, StartZ);
    Pass(1);
    // 17 m in one second, where 5.61 are possible.
    Stop(StartX - 28, StartZ);
    EXPECT_EQ(Refusals.size(), 1u) << "three times as fast";
    // The stop isn't believed: from StartX - 11 he can have come as far as about StartX - 16.6,
    // and is kept short of the 28 he claimed.
    EXPECT_GT(Umay->X, StartX - 18);
    // Starts the fight in which the two leaps to 60, 60 are tried. The 2 seconds between them let
    // the time for hearing the correction run out, so the second one counts.
    Swing(0);
    Command(UseErItemCmd{.Erid = Server::SkillPanel::CloseErid, .PosX = 60, .PosZ = 60}.ToCmd(Umay->Crid));
    Pass(2);
    Command(UseErItemCmd{.Erid = Server::SkillPanel::CloseErid, .PosX = 60, .PosZ = 60}.ToCmd(Umay->Crid));
    EXPECT_EQ(Refusals.size(), 2u) << "a leap in a fight; the first is put down to the correction, which it can't have heard yet";
}

TEST_F(AtTheServer, NobodyWalksThroughWallsOrWhenDead)
{
    // The target is judged at once, before any time has passed, and the walk doesn't begin.
    Walk(2, 2);
    EXPECT_EQ(Refusals.size(), 1u);
    EXPECT_FALSE(Umay->Walking);
    Umay->Die();
    // Right after the death the request isn't held against the client. The same request 2 seconds
    // later is.
    Walk(StartX - 5, StartZ);
    EXPECT_EQ(Refusals.size(), 1u) << "it can't have known";
    Pass(2);
    Walk(StartX - 5, StartZ);
    EXPECT_EQ(Refusals.size(), 2u);
    Umay->GoTo(Umay->Scene, StartX, StartZ);
    EXPECT_FALSE(Umay->Dead) << "nobody is taken elsewhere as a ghost";
}

TEST_F(AtTheServer, TheDeadWakeAtTheNearestRevivalPoint)
{
    constexpr uint16_t atSpot = 1;
    // Away from the scene's start at X 236. Waking at 192 shows that neither the start nor the
    // spot of the death was used, although the request asks for the spot.
    Umay->PutAt(200, 130);
    Umay->Die();
    Ask(Requests.Add(FmiCmd::FMI_CTOS_ER_RELIVE, atSpot, 0, 0));
    EXPECT_FALSE(Umay->Dead);
    EXPECT_NEAR(Umay->X, 192, 1);
}

TEST_F(AtTheServer, FightsHaveTheirPace)
{
    // Eight ticks between the swings is a pace without complaint.
    for (int swing = 0; swing < 10; swing++, Pass(0.8f))
        Swing(0);
    EXPECT_EQ(Refusals.size(), 0u);
    // Three ticks are too few. At least 4 refusals of 10 are asked for, not an exact number,
    // because some haste is tolerated before the server objects.
    for (int swing = 0; swing < 10; swing++, Pass(0.3f))
        Swing(0);
    EXPECT_GE(Refusals.size(), 4u) << "nearly three times as fast";
}

TEST_F(AtTheServer, PotionsHaveTheirPause)
{
    Server::Bag::Give(*Umay, RedPotion, 5);
    Umay->SetHp(1);
    // All five requests come at the same moment. The first is served; the other four are passed
    // over without a refusal, as the client can't have known of the pause.
    for (int i = 0; i < 5; i++)
        UsePotion();
    EXPECT_EQ(Server::Bag::Count(Who, RedPotion), 4) << "the others came before the answer to the first";
    EXPECT_EQ(Refusals.size(), 0u);
    Pass(2);
    // By now the answer must have arrived, yet the pause isn't over, so this time it counts as a
    // refusal.
    UsePotion();
    EXPECT_EQ(Server::Bag::Count(Who, RedPotion), 4);
    EXPECT_EQ(Refusals.size(), 1u);
    // The length of the pause comes from the item's own row, so the test follows the data if it
    // changes.
    Pass(float(World.Rows.ItemOf(RedPotion).WaitSeconds));
    UsePotion();
    EXPECT_EQ(Server::Bag::Count(Who, RedPotion), 3);
    EXPECT_EQ(Refusals.size(), 1u);
}

TEST_F(AtTheServer, ManaPotionsGiveManaAlone)
{
    constexpr uint32_t SmallManaPotion = 412100;
    Server::Bag::Give(*Umay, SmallManaPotion, 1);
    // Both values start low, so a gain in either would show. The potion adds 80 to the 10 of mana
    // and leaves health at 50.
    Umay->SetHp(50);
    Who.Mp = 10;
    UsePotion(SmallManaPotion);
    EXPECT_EQ(Who.Mp, 90);
    EXPECT_EQ(Umay->Hp, 50);
}

TEST_F(AtTheServer, EquipmentIsForWhomItIsMade)
{
    // Looks for an item of the short sword's group: 150001 / 10,000 = 15, and so for each id from
    // 150000 to 159999. Returns 0 if none fits.
    const auto kindFor = [&](auto fits) {
        for (const auto& [id, kind] : World.Rows.Items)
            if (id / 10'000 == ShortSword / 10'000 && fits(kind))
                return id;
        return 0u;
    };
    constexpr int32_t RightHand = 5;
    // A level low enough that the group has swords both within and beyond it; the two checks below
    // make sure of that.
    Umay->SetLevel(5);
    // NeedProfession is a set of bits, one for each profession, and 0 lets everybody wear the
    // item. The check on it rules out that the fitting sword is refused for the profession instead
    // of the level.
    const int32_t own = 1 << int32_t(Who.Profession);
    const uint32_t fit = kindFor([&](const Server::ItemKind& kind) { return kind.NeedLevel <= Who.Level; }),
                   high = kindFor([&](const Server::ItemKind& kind) { return kind.NeedLevel > Who.Level; });
    ASSERT_NE(fit, 0u);
    ASSERT_NE(high, 0u);
    ASSERT_TRUE(World.Rows.ItemOf(fit).NeedProfession == 0 || (World.Rows.ItemOf(fit).NeedProfession & own) != 0);
    // The refusal must also leave the hand empty. The fitting sword afterwards adds no refusal, so
    // the count stays at 1.
    Wear(high, RightHand);
    EXPECT_EQ(Refusals.size(), 1u);
    EXPECT_FALSE(Server::Bag::At(Who, UiPanel::Equipment1, RightHand, 0));
    Wear(fit, RightHand);
    EXPECT_EQ(Refusals.size(), 1u);
    EXPECT_TRUE(Server::Bag::At(Who, UiPanel::Equipment1, RightHand, 0));
}

TEST_F(AtTheServer, AShopSellsAtItsCounter)
{
    Who.Money = 1000;
    const auto buy = [&] {
        Ask(Requests.Add(FmiCmd::FMI_CTOS_ER_NPC_TRADEACTION, NpcTradeActionRequest::Buy, 0, 1, Pack(RedPotion, 0, 0)));
    };
    // Opens the shop where the player stands, without a merchant to talk to.
    Server::Shop::Open(*Umay, 505, 1);
    buy();
    EXPECT_EQ(Server::Bag::Count(Who, RedPotion), 1);
    // The shop is still open but 40 m away. Each purchase has to check the distance again, not
    // just the opening.
    Umay->PutAt(StartX - 40, StartZ);
    buy();
    EXPECT_EQ(Server::Bag::Count(Who, RedPotion), 1);
    EXPECT_EQ(Refusals.size(), 1u);
}

TEST_F(AtTheServer, WhatIsBoundStaysWithItsOwner)
{
    Server::Character other{.Name = "Erlik", .GlobalId = 2, .Scene = 31, .X = StartX + 2, .Z = StartZ};
    Server::Player& erlik = Join(other, [](const SPackMessage&) {});
    // The trade must be agreed on by both before anything is offered. Otherwise the refusal at the
    // end could be for the missing trade and not for the bound sword.
    Ask(TradeActionRequest::AddRequest(Requests, erlik.Crid));
    World.Handle(erlik, TradeActionRequest::AddAccept(Requests, Umay->Crid));
    Server::Bag::Give(*Umay, ShortSword, 1);
    Who.Items.back().DealType = 8;
    Ask(TradeActionRequest::AddItem(Requests, 0, 0, Who.Items.back().Erid, 1, 0, 0));
    EXPECT_EQ(Refusals.size(), 1u);
}

TEST_F(AtTheServer, WhatIsSaidAboutAnEarlierQuestionOfTheExamIsIgnored)
{
    const auto say = [&](uint16_t op, uint16_t p2 = NoPara, std::string data = {}) {
        Ask(Requests.Add(FmiCmd::FMI_CTOS_ER_QUESTION_GAME_INFO, op, p2, NoPara, std::move(data)));
    };
    // Counts the answers of one kind; the kind stands in Para1 of a common message.
    const auto heard = [&](uint16_t op) {
        return std::ranges::count_if(Heard, [op](const SPackMessage& message) {
            return message.Cmd == FmiCmd::FMI_STOC_QUESTION_GAME_RETURN && message.Para1 == op;
        });
    };
    // The invitation must come first, as it opens the exam that the player then asks to enter.
    Master(*Umay, ".keju", {"davet"});
    say(KeJuOp::WantEnter);
    const auto first = std::ranges::find_if(Heard, [](const SPackMessage& message) {
        return message.Cmd == FmiCmd::FMI_STOC_QUESTION_GAME_RETURN && message.Para1 == KeJuOp::CurrentQid;
    });
    ASSERT_NE(first, Heard.end());
    // Copied at once: further messages make Heard grow, and the iterator may then point nowhere.
    const uint16_t firstId = first->Para2;
    say(KeJuOp::UseCutErr, 0);
    // The help can be used once for a question, so the second request gets no answer.
    say(KeJuOp::UseCutErr, 0);
    EXPECT_EQ(heard(KeJuOp::CutErrReturn), 1);

    say(KeJuOp::GetCurrentQid, firstId);    // its time is up
    // An answer names its question in the data, the request to be shown the solution in Para2.
    // Both name question 0 here while question 1 is running, and so must stay without a reply.
    say(KeJuOp::SendAnswer, 1, Pack(0));
    say(KeJuOp::UseShowAnswer, 0);
    EXPECT_EQ(heard(KeJuOp::CheckAnswer) + heard(KeJuOp::RightAnswerReturn), 0);
    // The same two requests for the running question are answered, which shows that the silence
    // before was due to the number.
    say(KeJuOp::UseShowAnswer, 1);
    say(KeJuOp::SendAnswer, 1, Pack(1));
    EXPECT_EQ(heard(KeJuOp::CheckAnswer), 1);
    EXPECT_EQ(heard(KeJuOp::RightAnswerReturn), 1);
}

TEST_F(AtTheServer, AStallsNewPriceIsNotTakenFromWhoHasSeenTheOldOne)
{
    constexpr int32_t place = 1;
    Server::Character other{
        .Name = "Erlik", .GlobalId = 2, .Level = 12, .FreeMoney = 1000, .Scene = 31, .X = StartX, .Z = StartZ};
    Server::Player& erlik = Join(other, [](const SPackMessage&) {});
    Command(StallObjCmd::Create(Umay->Crid, place));
    Server::Bag::Give(*Umay, ShortSword, 1);
    // Laid straight into the stall's panel, which saves the request that would move it there.
    Who.Items.back().Panel = StallLimits::Panel;
    const int32_t sword = int32_t(Who.Items.back().Erid);
    const auto browse = [&] { World.Handle(erlik, StallObjCmd::Create(erlik.Crid, place).AddTo(Requests)); };
    const auto buy = [&] { World.Handle(erlik, StallBuyRequest::Add(Requests, 0, 0, 0, sword, 1)); };
    const auto open = [&](int32_t price) { Ask(StallInfoRequest::AddItems(Requests, {{{}, sword, price, 0}})); };
    // The order is the point: the buyer sees 10, the owner takes the stall back to prepare it and
    // opens it at 600, and then the buyer agrees to what he saw. His money must stay at 1000.
    open(10);
    browse();
    Ask(StallRequests::AddPrepare(Requests));
    open(600);
    buy();
    EXPECT_EQ(other.FreeMoney, 1000u);
    // After another look he knows the new price, and the purchase takes 1000 - 600 = 400.
    browse();
    buy();
    EXPECT_EQ(other.FreeMoney, 400u);
}

TEST_F(AtTheServer, WhatIsRefinedToTenIsNotDecomposed)
{
    constexpr uint32_t boots = 320002;
    constexpr uint8_t panel = 13;
    for (const int32_t level : {10, 9}) {
        Server::Bag::Give(*Umay, boots, 1);
        // Sets the place and the refinement by hand. The request below names no item, because
        // decomposing takes what lies in this panel.
        std::tie(Who.Items.back().Panel, Who.Items.back().X, Who.Items.back().LevelupItemLevel) = std::tuple(panel, 0, level);
        Ask(Requests.Add(FmiCmd::FMI_CTOS_ER_DECOMPOSE, NoPara, NoPara, NoPara));
        // One pair is left at level 10 and none at level 9.
        EXPECT_EQ(std::ranges::count(Who.Items, boots, &Server::Item::ExcelId), level == 10);
        // Empties the panel for the next round, whether the boots are still in it or not.
        std::erase_if(Who.Items, [](const Server::Item& item) { return item.Panel == panel; });
    }
}

/// Worked out by hand from a price of 20 and a worth of 5 for each.
TEST(ServerPrices, FollowCrimesAndCards)
{
    // A catalogue without client data is enough, since the potion's price is known without it.
    Server::GameWorld world{Server::Catalog()};
    Server::Character who{.Name = "Umay", .Scene = 31, .X = StartX, .Z = StartZ};
    Server::Player& player = world.Enter(who, [](const SPackMessage&) {});
    Server::Item three = Server::Bag::New(world.Rows, RedPotion);
    three.Count = 3;
    // Crimes raise the price by a tenth from 50, by a fifth at 150, and to three times at 2300;
    // what the shop pays falls by a tenth, a fifth and four fifths. A card takes a tenth off and
    // pays a fifth more. Buying rounds down for each piece: 20 × 1.1 × 0.9 = 19.8, so 3 × 19 = 57.
    // Selling rounds the whole sum: 15 × 0.9 = 13.5 gives 13, and with the card 16.2 gives 16.
    const struct {
        const char* Crime;
        bool Card;
        int64_t Bought, Sold;
    } cases[] = {{"0", false, 60, 15},    {"49", false, 60, 15}, {"50", false, 66, 13}, {"150", false, 72, 12},
                 {"2300", false, 180, 3}, {"0", true, 54, 18},   {"50", true, 57, 16},  {"2300", true, 162, 3}};
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.Crime << (c.Card ? " with a card" : ""));
        Master(player, ".pk", {"set", c.Crime});
        // The world is shared by all rows, so each has to set or clear the card as well as the
        // crime.
        Master(player, ".vip", c.Card ? std::vector<std::string>{"card", "0", "60"} : std::vector<std::string>{"clear"});
        EXPECT_EQ(Server::Prices::Of(player, RedPotion, 3), c.Bought);
        EXPECT_EQ(Server::Prices::For(player, three), c.Sold);
        // Buying back costs twice the plain worth, 2 × 3 × 5 = 30, whatever the crime or the card.
        EXPECT_EQ(Server::Prices::OfOwn(player, three), 30);
    }
    // A single tick that moves the clock on by 11 minutes; the last row had left the crime at
    // 2300.
    world.Tick(11 * 60'000);
    EXPECT_EQ(Server::Killing::DegreeOfCrime(player), 0) << "forgiven after a while";
}

TEST_F(AtTheServer, WhoLosesTheLineInADungeonComesBackToAllOfIt)
{
    // SecondsLeft is what remains after the minute he spends inside: 600 - 60 = 540 and 1200 - 60
    // = 1140.
    constexpr struct Case {
        uint8_t Dungeon;
        uint16_t Row;
        int32_t Level, SecondsLeft;
        bool ClosesMeanwhile;
    } cases[] = {{38, 1, 5, 540, false}, {30, 2, 20, 1140, true}};
    uint8_t dungeon = 0;
    // Loses the line and returns with the same character but a new Player. Heard is emptied in
    // between, so the countdown found later is the one sent for the return.
    const auto comeBack = [&] {
        World.Leave(*Umay);
        Pass(1);
        Heard.clear();
        Umay = &Join(Who, [this](const SPackMessage& message) { Heard.push_back(message); });
        Pass(2);
    };
    // Strikes down whatever lives in the dungeon, then gives the world a second. It is called
    // twice: the first round brings out the chief, the second one fells him.
    const auto killAll = [&] {
        for (Server::Monster* const monster : World.All<Server::Monster>())
            if (monster->Scene == dungeon)
                monster->Fall(Umay->Crid, monster->MaxHp(), *Umay);
        Pass(1);
    };
    // The first countdown heard since the last clearing, or -1 if there was none. The number
    // stands at byte 8 of the message.
    const auto secondsLeft = [&] {
        const auto shown = std::ranges::find(Heard, FmiCmd::FMI_STOC_START_COUNTDOWN, &SPackMessage::Cmd);
        return shown == Heard.end() ? -1 : Zelk::Base::Load<int32_t>(shown->Data, 8);
    };
    Who.Level = 20;
    for (const Case& c : cases) {
        dungeon = c.Dungeon;
        SCOPED_TRACE(int(dungeon));
        Who.Money = 10'000;
        Ask(Requests.Add(FmiCmd::FMI_CTOS_ER_FUBEN_ENTEY_INFO, 0, 0, c.Row, Pack(uint32_t(dungeon))));
        ASSERT_EQ(Umay->Scene, dungeon);
        // He spends a minute among monsters and has to live through it.
        Umay->Immortal = true;
        Pass(60);
        comeBack();
        // The time went on while he was away and didn't start again from the full span. The 5
        // seconds allow for those that the coming back takes.
        EXPECT_NEAR(secondsLeft(), c.SecondsLeft, 5);
        killAll();
        const uint32_t before = Who.Money;
        // From here on the messages belong to the end of the dungeon: one must take the countdown
        // away, and no new one may follow.
        Heard.clear();
        killAll();
        EXPECT_GT(Who.Money, before) << "the chief's prize";
        EXPECT_EQ(std::ranges::count(Heard, FmiCmd::FMI_STOC_KILL_COUNTDOWN, &SPackMessage::Cmd), 1) << "it closes early";
        EXPECT_EQ(secondsLeft(), -1) << "a box would only count minutes";
        // Returns the star of the first item on the dungeon's floor that fits the condition. The
        // gear and the stone are asked for separately and must have the same star.
        const auto starOf = [&](const auto& what) {    // of what lies there; -1: nothing
            for (const Server::GroundItem* const item : World.All<Server::GroundItem>())
                if (item->Scene == dungeon && what(World.Rows.ItemOf(item->What.ExcelId)))
                    return int32_t(item->What.MatchingLevel);
            return -1;
        };
        const int32_t star = starOf([&](const Server::ItemKind& kind) { return kind.WearMax > 0 && kind.NeedLevel == c.Level; });
        EXPECT_GT(star, 0) << "gear of the dungeon's level, as its card says";
        EXPECT_EQ(starOf([](const Server::ItemKind& kind) { return kind.ExcelId >= 424737 && kind.ExcelId <= 424744; }), star)
            << "a stone that opens its seals";
        // In this case he is away when the dungeon closes, and must still find himself outside on
        // his return. In the other he is standing in it at that moment.
        if (c.ClosesMeanwhile) {
            World.Leave(*Umay);
            Pass(30);
            Umay = &Join(Who, [this](const SPackMessage& message) { Heard.push_back(message); });
        }
        Pass(30);
        EXPECT_EQ(Umay->Scene, 31) << "the way out";
    }
}

TEST_F(AtTheServer, WhoHasLeftADungeonHasNoTimeLeftThere)
{
    constexpr uint8_t bambooForest = 38, explorersWay = 30, city = 1, village = 31;
    Who.Level = 20;
    Who.Money = 10'000;
    // The client's report that the new map is loaded, as in Join. GoTo without it leaves the
    // player on his way.
    const auto arrive = [&] { Ask(Requests.Add(FmiCmd::FMI_CTOS_GS_QUERY_OTHER_ACTIVE_OBJ, 0, 0, 0)); };
    const auto enter = [&](uint16_t row, uint8_t dungeon) {
        Ask(Requests.Add(FmiCmd::FMI_CTOS_ER_FUBEN_ENTEY_INFO, 0, 0, row, Pack(uint32_t(dungeon))));
        ASSERT_EQ(Umay->Scene, dungeon);
        arrive();
    };
    // Counts the messages that take away the countdown of one dungeon, whose number is the first
    // thing in the data.
    const auto ended = [&](uint32_t dungeon) {
        return std::ranges::count_if(Heard, [=](const SPackMessage& message) {
            return message.Cmd == FmiCmd::FMI_STOC_KILL_COUNTDOWN && Zelk::Base::Load<uint32_t>(message.Data) == dungeon;
        });
    };
    // From one dungeon directly into the next. The countdown of the first has to be ended,
    // although he never went back to the village.
    enter(1, bambooForest);
    enter(2, explorersWay);
    EXPECT_EQ(ended(bambooForest), 1) << "he went straight on";
    Umay->GoTo(city, 600, 600);
    // The dungeon lasts 1200 seconds. It closes one second before this ends, while the player
    // counts as travelling.
    Pass(1201);    // it closes while his client loads the map
    EXPECT_EQ(Umay->Scene, city);
    arrive();
    EXPECT_EQ(ended(explorersWay), 1);
    Umay->GoTo(village, StartX, StartZ);
    arrive();
    EXPECT_EQ(ended(explorersWay), 1) << "he was told before";
}

TEST_F(AtTheServer, ATeamsDungeonTakesOnlyWhomItWouldTakeAlone)
{
    // Bora is level 15. The first dungeon is beyond him, the second he may enter twice a day:
    // after one visit he is asked, after two he isn't.
    constexpr struct {
        uint16_t Row;
        uint8_t Dungeon;
        int32_t Before;    // his entries today
        bool IsAsked;
    } cases[] = {{7, 64, 0, false}, {1, 38, 1, true}, {1, 38, 2, false}};    // from level 43 on; twice a day
    Umay->SetLevel(50);
    Who.Money = 100'000;
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << int(c.Dungeon) << " after " << c.Before);
        // A new character for each row, so his visits in the row before don't count.
        Server::Character bora{
            .Name = "Bora", .GlobalId = 2, .Level = 15, .Money = 100'000, .Scene = 31, .X = StartX, .Z = StartZ};
        bool isAsked = false;
        Server::Player& mate = Join(bora, [&](const SPackMessage& message) {
            constexpr uint16_t question = 5;
            isAsked |= message.Cmd == FmiCmd::FMI_STOC_PLAYER_FBINFO_RETRUN && message.Para1 == question;
        });
        const auto enter = [&](Server::Player& who) {
            World.Handle(who, Requests.Add(FmiCmd::FMI_CTOS_ER_FUBEN_ENTEY_INFO, 0, 0, c.Row, Pack(uint32_t(c.Dungeon))));
        };
        // He uses up his visits alone, before there is a team, and is taken out again after each.
        for (int32_t i = 0; i < c.Before; i++) {
            enter(mate);
            ASSERT_EQ(mate.Scene, c.Dungeon);
            Master(mate, ".fbleave", {});
        }
        Master(*Umay, ".fbteam", {"Bora"});
        Heard.clear();
        enter(*Umay);
        EXPECT_EQ(isAsked, c.IsAsked);
        // The name comes after the first 4 bytes, as UTF-16 text. Either the mate is asked or the
        // leader reads his name, never both in these rows.
        const bool isNamed = std::ranges::any_of(Heard, [](const SPackMessage& message) {
            return message.Cmd == FmiCmd::FMI_STOC_ITEM_ROLLMSG
                   && Zelk::Base::FromUtf16Bytes(message.Data.substr(4)).starts_with("Bora ");
        });
        EXPECT_NE(isNamed, c.IsAsked) << "the leader reads who it is";
        Master(*Umay, ".fbteam", {"off"});
        Pass(21);    // nobody waits for an answer any more
        // The mate must leave before the end of the round, since bora is gone after it and the
        // world would still refer to him.
        World.Leave(mate);
    }
}

TEST_F(AtTheServer, AKillCountsForTheTeamMatesNearby)
{
    constexpr int32_t quest = 20032;
    Server::Character bora{.Name = "Bora", .GlobalId = 2, .Level = 12, .Scene = 31, .X = StartX, .Z = StartZ};
    Server::Character can{.Name = "Can", .GlobalId = 3, .Level = 12, .Scene = 31, .X = StartX, .Z = StartZ};
    std::vector<Server::Player*> all{Umay, &Join(bora, [](const SPackMessage&) {}), &Join(can, [](const SPackMessage&) {})};
    // All three characters have the same coordinates, so the distance between them is made on
    // arrival.
    EXPECT_GT(all[1]->DistanceTo(*all[2]), 1) << "friends who arrive together don't stand in each other";
    for (Server::Player* const player : all)
        Server::Tasks::Give(*player, quest);
    Master(*Umay, ".fbteam", {"Bora"});
    // Puts all three players next to the first fitting monster before it falls. With the distance
    // out of the question, belonging to the team is what decides. The return matters: without it
    // the loop would end in FAIL.
    const auto kill = [&] {
        for (Server::Monster* const monster : World.All<Server::Monster>())
            if (monster->Scene == 31 && monster->What.ExcelId == 12003) {
                for (Server::Player* const player : all)
                    player->PutAt(monster->X + 1, monster->Z);
                return monster->Fall(Umay->Crid, monster->MaxHp(), *Umay);
            }
        FAIL();
    };
    kill();
    EXPECT_EQ(Server::Tasks::Find(*all[0], quest)->Value, 1);
    EXPECT_EQ(Server::Tasks::Find(*all[1], quest)->Value, 1);
    EXPECT_EQ(Server::Tasks::Find(*all[2], quest)->Value, 0) << "he is of no team";

    // From here on all[1] points to a player who has left and must not be used again; the returned
    // one is a new object.
    World.Leave(*all[1]);
    Pass(60);
    // Those who are away aren't counted. After 60 seconds Bora can still come back to his place.
    EXPECT_EQ(Server::Teams::Of(*Umay).size(), 1u) << "his place is kept";
    Server::Player& back = Join(bora, [](const SPackMessage&) {});
    EXPECT_EQ(Server::Teams::Of(back).size(), 2u);
    World.Leave(back);
    Pass(121);
    // After 121 seconds the place is lost, and a team of one is no team any more.
    EXPECT_EQ(Server::Teams::Of(*Umay).size(), 0u);
}

TEST_F(AtTheServer, ATeamSharesAsItHasAgreed)
{
    constexpr uint16_t equally = 1, byRoll = 1;
    Server::Character bora{.Name = "Bora", .GlobalId = 2, .Level = 12, .Scene = 31, .X = StartX, .Z = StartZ};
    Server::Player& mate = Join(bora, [](const SPackMessage&) {});
    Master(*Umay, ".fbteam", {"Bora"});
    Ask(Requests.Add(FmiCmd::FMI_CTOS_ER_SETTEAM_DISTRIBTYPE, equally, byRoll, 0));
    // Brings both players to the spot, so that neither loses his share by being too far off.
    const auto gather = [&](const Server::WorldObject& at) {
        for (Server::Player* const player : {Umay, &mate})
            player->PutAt(at.X + 1, at.Z);
    };
    const int64_t ownBefore = Who.Exp, mateBefore = bora.Exp;
    for (Server::Monster* const monster : World.All<Server::Monster>())
        if (monster->Scene == Umay->Scene) {
            gather(*monster);
            monster->Fall(Umay->Crid, monster->MaxHp(), *Umay);
        }
    EXPECT_GT(Who.Exp, ownBefore);
    // Umay strikes every blow, yet both gain the same, being of the same level and equally near.
    EXPECT_EQ(Who.Exp - ownBefore, bora.Exp - mateBefore);

    const auto fangs = [&](const Server::Character& who) {
        const auto held = std::ranges::find(who.Items, Fang, &Server::Item::ExcelId);
        return held == who.Items.end() ? 0 : held->Count;
    };
    int32_t rolls = 0;
    for (const Server::GroundItem* const loot : World.All<Server::GroundItem>()) {
        if (loot->What.ExcelId != Fang)
            continue;
        gather(*loot);
        // Cleared before the pickup, so that the roll found below is the one for this fang.
        Heard.clear();
        const int32_t before = fangs(Who);
        Command(PickupItemCmd{.ItemCrid = loot->Crid}.ToCmd(Umay->Crid));
        const auto told = std::ranges::find(Heard, FmiCmd::FMI_STOC_TEAMITEM_ROLLPICK, &SPackMessage::Cmd);
        ASSERT_NE(told, Heard.end());
        // The two rolls stand at bytes 10 and 18. The condition below gives the fang to Umay when
        // they are equal.
        const int32_t own = Zelk::Base::Load<int32_t>(told->Data, 10), other = Zelk::Base::Load<int32_t>(told->Data, 18);
        EXPECT_EQ(fangs(Who) - before, own >= other) << own << " against " << other;
        // Each pickup adds one fang to what both hold together, so none is lost or given twice.
        EXPECT_EQ(fangs(Who) + fangs(bora), ++rolls);
    }
    // Without enough fangs on the ground the loop would prove little or nothing.
    EXPECT_GE(rolls, 3);
}

/// Neither he who strikes nor he who casts spells spends them in vain.
TEST_F(AtTheServer, PointsAndWeaponsMakeFightersAndMagesStronger)
{
    constexpr uint32_t oakStaff = 160001;
    constexpr int32_t rightHand = 5, luck = 10;
    const float bare = Server::Attributes::Strength(*Umay), magicBefore = Umay->Spawn().Matk;
    // The same 20 points have to raise both the strength of blows and that of spells. For the
    // blows a gain of more than 10 is asked for.
    Ask(AttribMessages::AddAllot(Requests, 0, 20, 0, 0));
    EXPECT_GT(Server::Attributes::Strength(*Umay), bare + luck);
    EXPECT_GT(Umay->Spawn().Matk, magicBefore);
    // Taken after the points are spent, so the 6 that follow come from the staff alone.
    const float withoutStaff = Umay->Spawn().Matk;
    Wear(oakStaff, rightHand);
    EXPECT_EQ(Umay->Spawn().Matk, withoutStaff + 6);
}

TEST_F(AtTheServer, TheLastLevelSavesNoExperienceForAnother)
{
    Who.Level = 59;
    // Twice what the step after 60 would take. The surplus must be cut below that mark, although
    // there is no further level to spend it on.
    Who.Exp = 2 * World.Rows.ExpToReach.at(61);
    Ask(Requests.Add(FmiCmd::FMI_CTOS_ER_LEVEL_UP, 0, 0, 0));
    EXPECT_EQ(Who.Level, 60);
    EXPECT_LT(Who.Exp, World.Rows.ExpToReach.at(61)) << "else the client goes on offering it";
}

TEST_F(AtTheServer, OnlyWolvesHaveFangs)
{
    constexpr uint32_t steppeWolf = 12001;
    for (Server::Monster* const monster : World.All<Server::Monster>()) {
        if (monster->Scene != Umay->Scene)
            continue;
        // Counts the fangs on the ground in the whole world. Those of earlier kills are still
        // lying there, so each kill is judged by the difference: one for a steppe wolf, none for
        // others.
        const auto fangs = [&] {
            const auto all = World.All<Server::GroundItem>();
            return std::ranges::count(all, Fang, [](const Server::GroundItem* item) { return item->What.ExcelId; });
        };
        const auto before = fangs();
        monster->Fall(Umay->Crid, monster->MaxHp(), *Umay);
        EXPECT_EQ(fangs() - before, monster->What.ExcelId == steppeWolf) << monster->What.Name;
    }
}

TEST_F(AtTheServer, ANewcomerHasMissedNoDayOfTheCalendar)
{
    // Asks for the calendar anew and reads the day from the answer, or returns -1 if none came.
    // Heard is cleared so that an older calendar isn't read again.
    const auto today = [&] {
        Heard.clear();
        Ask(TalvorTaskMessages::AddCalendar(Requests, 1));
        for (const SPackMessage& message : Heard)
            if (const auto calendar = TalvorTaskMessages::ParseCalendar(message))
                return int32_t(calendar->Today);
        return -1;
    };
    EXPECT_EQ(today(), 1);
    // 172,800 seconds are 2 × 86,400, which takes day 1 to day 3.
    Master(*Umay, ".talvor", {"ileri", "172800"});
    EXPECT_EQ(today(), 3) << "two days later";
}

TEST_F(AtTheServer, TidyingTheBagJoinsStacks)
{
    Server::Item potion = Server::Bag::New(World.Rows, RedPotion);
    potion.Count = 2;
    // Two free stacks of 2 become one of 4. The bound stack differs in DealType and keeps its 2.
    for (const bool isBound : {false, false, true}) {
        potion.DealType = isBound ? 1 : 0;
        Server::Bag::Add(*Umay, potion);
    }
    Ask(Requests.Add(FmiCmd::FMI_CTOS_ER_SORT_TRIM_PANEL, 1, 0, 0));
    ASSERT_EQ(Who.Items.size(), 2u) << "the bound ones stay apart";
    EXPECT_EQ(Who.Items[0].Count, 4);
    EXPECT_EQ(Who.Items[1].Count, 2);
}

TEST_F(AtTheServer, APrizeWaitsUntilTheBagHasRoom)
{
    constexpr uint32_t chest = 440601;
    constexpr uint16_t take = 3, open = 5;
    // Gives swords until one finds no room, so the bag is full whatever was in it.
    const auto fill = [&] {
        while (Server::Bag::GiveAll(*Umay, ShortSword, 1)) {}
    };
    const auto swords = [&] { return std::ranges::count(Who.Items, ShortSword, &Server::Item::ExcelId); };
    ASSERT_TRUE(Server::Bag::GiveAll(*Umay, chest, 1));
    const uint32_t erid = Who.Items.back().Erid;
    fill();
    // The Erid has 32 bits and the parameters 16 each: 0x00012345 goes as 1 and 0x2345.
    Ask(Requests.Add(FmiCmd::FMI_CTOS_ER_OPET_SURBOX, open, uint16_t(erid >> 16), uint16_t(erid)));
    fill();    // where the chest lay
    const size_t full = Who.Items.size();
    Ask(Requests.Add(FmiCmd::FMI_CTOS_ER_OPET_SURBOX, take, 0, 0));
    // Nothing but swords: the chest is used up, and the prize hasn't been squeezed in.
    EXPECT_EQ(std::ssize(Who.Items), swords());
    // Makes room for one thing. The next request brings the prize that was waiting, and the bag is
    // as full as before.
    Server::Bag::Take(*Umay, ShortSword, 1);
    Ask(Requests.Add(FmiCmd::FMI_CTOS_ER_OPET_SURBOX, open, 0, 0));    // the next one
    EXPECT_EQ(Who.Items.size(), full);
    EXPECT_EQ(std::ssize(Who.Items), swords() + 1);
}

/// A refined sword that was sold comes back as it was.
TEST_F(AtTheServer, WhatIsBoughtBackIsWhatWasSold)
{
    Who.Money = 100'000;
    Server::Item sword = Server::Bag::New(World.Rows, ShortSword);
    sword.LevelupItemLevel = 7;
    sword.SetEffect(0, 1, 17, 0, 1);
    ASSERT_TRUE(Server::Bag::Add(*Umay, sword));
    // A copy, because the item leaves the list when it is sold. Its Erid is needed for both
    // requests and its effect for the comparison.
    const Server::Item sold = Who.Items.back();
    Server::Shop::Open(*Umay, 505, 1);
    // Sale and return name the item by its Erid. The refinement and the effect can't be told from
    // the kind, so the shop has to keep the item itself.
    Ask(Requests.Add(FmiCmd::FMI_CTOS_ER_NPC_TRADEACTION, NpcTradeActionRequest::Sell, 1, 1, Pack(sold.Erid)));
    ASSERT_TRUE(Who.Items.empty());
    Ask(Requests.Add(FmiCmd::FMI_CTOS_ER_NPC_TRADEACTION, NpcTradeActionRequest::BuyBack, NoPara, 1, Pack(sold.Erid)));
    ASSERT_EQ(Who.Items.size(), 1u);
    EXPECT_EQ(Who.Items[0].LevelupItemLevel, 7);
    EXPECT_EQ(Who.Items[0].EffectValue, sold.EffectValue);
    EXPECT_EQ(Count(FmiCmd::FMI_STOC_REMOVERESERVEDITEM), 1u) << "the list of what can be bought back must lose it";
}

/// A message about such a place can't be written. Outside of somebody's own line that would end the game for everybody.
TEST_F(AtTheServer, NothingGetsBeyondWhatTheWireCanTell)
{
    // Bounds the larger of the two coordinates, which is enough since both were asked to be 5000.
    const auto isThere = [&] { return std::max(Umay->X, Umay->Z) < 1638; };
    EXPECT_NO_THROW(Master(*Umay, ".tp", {"5000", "5000"}));
    EXPECT_TRUE(isThere());
    EXPECT_NO_THROW(Master(*Umay, ".goto", {"31", "5000", "5000"}));
    EXPECT_TRUE(isThere());
    // The monster is the thing out of range here, not the player. The seconds after it give the
    // world time to write about it, which is where an exception would come up.
    EXPECT_NO_THROW(Master(*Umay, ".mob", {"12001", "1", "0", "5000", "5000"}));
    EXPECT_NO_THROW(Pass(5));
    // The same place again, this time through a request that a client sends.
    Ask(Requests.Add(FmiCmd::FMI_CTOS_ER_MAIN_TASK_TRANS, 1, 31, NoPara, Pack(5000.0f, 5000.0f)));
    EXPECT_NO_THROW(Pass(5));
    EXPECT_TRUE(isThere());
}
