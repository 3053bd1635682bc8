/*
 * The bag is played with as a player would, by pointer and keys, and where timing matters the
 * tests call ZelkInventory directly or hand it server events through OnNet. The fixture gives
 * every test the same three kinds of items in the first cells. The client shows a move before the
 * server has answered, so a test has to settle or wait before it compares both sides with
 * ExpectAsOnServer. An action that can be refused returns its refusal, which Taken turns into a
 * yes or no with the reason in Why.
 */
#include "Server/Items/Bag.h"
#include "Base/Random.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/Screen.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Camera.h"
#include "Features/Items/ZelkGroundItems.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Travel/ZelkAutoPath.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkUiNotify.h"
#include "Game/Units/ZelkAvatar.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "Server/Items/GroundItem.h"
#include "Stage/Heard.h"
#include "Stage/PlayedGame.h"
#include "UI/Items/ZelkBagSplit.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/Items/ZelkW5BagWin.h"
#include "UI/W5Kit/ZelkW5Slot.h"
#include "UI/W5Kit/ZelkW5Windows.h"
#include "UI/ZelkGameUi.h"

#include <gtest/gtest.h>

using namespace Zelk;
using Items::ZelkInventory;
using UI::ZelkCursorItem;

namespace {

constexpr int32_t Sword = 150001, Potion = 412000, Fang = 440001;

class Bag : public testing::Test {
protected:
    Bag()
    {
        Game.OnServer([](Server::Player& player) {
            // Remove changes the player's list, so the loop runs over a copy of it.
            for (const Server::Item& item : std::vector(player.Who.Items))
                Server::Bag::Remove(player, item, item.Count, Server::Bag::Reason::Other);
            // The order matters: the sword comes to lie in cell 0,0, the potions in 1,0 and the
            // fangs in 2,0, and the tests address these cells by number.
            Server::Bag::Give(player, Sword, 1);
            Server::Bag::Give(player, Potion, 10);
            Server::Bag::Give(player, Fang, 3);
        });
        // The fangs are given last, so once all three are counted the rest has come too.
        Game.Until("the items", [] { return Has().CountInBag(Fang) == 3; });
    }

    static ZelkInventory& Has() { return *ZelkInventory::Instance; }

    void ExpectAsOnServer()
    {
        // Multisets make the order of the two lists irrelevant but still show an item that is
        // listed twice. Erid, panel, cell and count must agree. What is still on its way would
        // count as a difference.
        std::multiset<std::array<int64_t, 5>> here, there;
        for (const auto& item : Has().All())
            here.insert({item->Erid, item->Panel, item->X, item->Y, item->Count});
        Game.OnServer([&](Server::Player& player) {
            for (const Server::Item& item : player.Who.Items)
                there.insert({item.Erid, item.Panel, item.X, item.Y, item.Count});
        });
        EXPECT_EQ(here, there);
    }

    PlayedGame Game;
    std::string Why;
};

TEST_F(Bag, ClicksSwapUseAndWearAndAllIsThereAfterALogin)
{
    const Heard heard;
    Game.Press(Engine::Key::B);
    Game.Wait(1);
    // The first click takes up the sword, the second puts it on the potions' cell and leaves the
    // potions on the pointer, and the third lays those down in the empty cell 4,2.
    for (const char* cell : {"W5Canta/H0_0", "W5Canta/H1_0", "W5Canta/H4_2"})
        Game.Click(cell);
    ASSERT_TRUE(Has().At(1, 1, 0) && Has().At(1, 4, 2));
    EXPECT_EQ(Has().At(1, 1, 0)->ExcelId, Sword);
    EXPECT_EQ(Has().At(1, 4, 2)->ExcelId, Potion);

    // With 1 as the button the click uses what lies in the cell instead of taking it up.
    Game.Click("W5Canta/H4_2", 1);
    Game.Until("the potion drunk", [] { return Has().CountInBag(Potion) == 9; });
    EXPECT_EQ(heard.Count(Audio::ZelkAudio::UiDrinkPotion), 1);
    EXPECT_EQ(heard.Count(Audio::ZelkAudio::UiWindowOpen), 1);
    EXPECT_GE(heard.Count(Audio::ZelkAudio::UiItemCompose), 1) << "what is put down";
    EXPECT_FALSE(Taken(Has().UsePotion(), Why));
    EXPECT_TRUE(Why.starts_with("bekleme")) << Why;
    // The condition itself tries to drink, and the wait ends with the first try that is taken.
    // That makes it exactly one more potion, from nine to eight.
    Game.Until(
        "the next potion", [this] { return Taken(Has().UsePotion(), Why); }, 60);    // the server refuses one that is early
    Game.Until("it is drunk", [] { return Has().CountInBag(Potion) == 8; });

    // The sword lies here since the swap above. Both the worn sword and the drunk potions have to
    // survive the login that follows.
    Game.Click("W5Canta/H1_0", 1);
    Game.Until("the sword worn", [] { return Has().EquipBroadcasts == 1; });
    Game.Leave();
    Game.Enter();
    Game.Settle();
    ExpectAsOnServer();
}

TEST_F(Bag, AMouseThatMovesAsItClicksStillClicks)
{
    Game.Press(Engine::Key::B);
    Game.Wait(1);
    const auto hasty = [this](const char* cell) {
        const Engine::Vec2 middle = Game.Ui->ScreenCenter(&Game.See(cell));
        // Twelve units lie between press and release, with the middle of the cell halfway. A hand
        // that does this means a click, so the first one must take the item up and the second must
        // lay it down, not drag it.
        Game.Play(SelfTests::Hands::Drag(middle - Engine::Vec2{6, 0}, middle + Engine::Vec2{6, 0}));
        Game.Settle();
    };
    hasty("W5Canta/H0_0");
    ASSERT_TRUE(ZelkCursorItem::Held());
    EXPECT_EQ(ZelkCursorItem::Held()->ExcelId, Sword);
    hasty("W5Canta/H5_3");
    EXPECT_FALSE(ZelkCursorItem::Carrying());
    ASSERT_TRUE(Has().At(1, 5, 3));
    EXPECT_EQ(Has().At(1, 5, 3)->ExcelId, Sword);
    ExpectAsOnServer();
}

TEST_F(Bag, ACellUnderThePointerDoesNotShineOnOnceTheBagHasClosed)
{
    Game.Press(Engine::Key::B);
    Game.Wait(1);
    // The slot is kept from the first opening, so that the same object is asked again at the end.
    const auto slot = UI::ZelkW5Windows::Instance->Find<UI::ZelkW5BagWin>()->BagSlot(2, 0);
    Game.Play(SelfTests::Hands::Point("W5Canta/H2_0"));
    // Without this the last check would also hold if pointing at the cell had never made it shine.
    ASSERT_TRUE(slot->Over);
    Game.Press(Engine::Key::B);
    Game.Wait(1);
    // The pointer leaves while the bag is closed, so the slot can't count on seeing it go. The
    // mark has to be gone all the same when the bag opens again.
    Game.Play(SelfTests::Hands::Point(Engine::Vec2{300, 300}));
    Game.Press(Engine::Key::B);
    Game.Wait(1);
    EXPECT_FALSE(slot->Over);
}

TEST_F(Bag, StandsAtTheRightAgainWhenTheScreenHasGrownBack)
{
    const auto place = [&] {
        // The window gets half a second to follow the new screen size before its rectangle is
        // read.
        Game.Wait(0.5f);
        return SelfTests::Judges::Text(SelfTests::Judges::ScreenRect(&Game.See("W5Canta")));
    };
    Game.Press(Engine::Key::B);
    const std::string before = place();
    Engine::Screen::PutSize(800, 600);
    EXPECT_NE(place(), before);
    // The comparison with the first place holds only because the game starts at this same size.
    Engine::Screen::PutSize(1280, 720);
    EXPECT_EQ(place(), before);
}

TEST_F(Bag, WhatIsSplitOffAndThrownAwayLiesOnTheGroundAndComesBack)
{
    // Four of the ten potions go onto the pointer, which leaves six in the bag once the drop is
    // confirmed.
    UI::ZelkBagSplit::Ok(Has().FirstInBag(Potion), 4);
    Game.Until("the pieces on the pointer", &ZelkCursorItem::Carrying);
    const Engine::Vec2 besideHim{560, 420};
    Game.Play(SelfTests::Hands::Tap(besideHim));
    EXPECT_TRUE(ZelkCursorItem::Carrying()) << "a finger touches the ground too easily";
    Game.Play(SelfTests::Hands::Click(besideHim));
    EXPECT_NE(Game.Read("MesajKutusu").find("İksiri ×4\n"), std::string::npos) << Game.Read("MesajKutusu");
    EXPECT_TRUE(ZelkCursorItem::Carrying()) << "the player is asked first";
    Game.Click("MesajKutusu/Tamam");
    auto& ground = *Items::ZelkGroundItems::Instance;
    Game.Until("the drop", [&] { return ground.Items.size() == 1; });
    EXPECT_EQ(Has().CountInBag(Potion), 6);
    EXPECT_TRUE(ground.Items.begin()->second->displayName.ends_with("İksiri X 4"));

    // Who sets out for it and then goes elsewhere leaves it there, even when he stops beside it.
    const Base::Vec2 at = ground.Items.begin()->second->Pos2();
    // Eight units away he has to walk, so the pick-up stays pending and can be given up for
    // another goal.
    Game.Command(Base::Format(".tp {0:0} {1:0}", at.X + 8, at.Y));
    Game.Wait(1);
    ASSERT_TRUE(Taken(ground.PickUp(ground.Items.begin()->second), Why)) << Why;
    ASSERT_TRUE(ground.Pending);
    // The new goal is the very spot where the drop lies. He ends up within pickRange, and the drop
    // must still be there, since the walk has replaced the wish to pick it up.
    ASSERT_TRUE(Taken(Game.Modules().AutoPath->GoToPos(Game.Client->SceneId, at.X, at.Y), Why)) << Why;
    Game.Wait(4);
    EXPECT_LT((Game.Client->Self->Pos2() - at).Length(), ground.pickRange);
    EXPECT_EQ(ground.Items.size(), 1);

    Game.FrameSeconds = 1.0f / 30;    // as often as a held key repeats
    Engine::Input::PutKey(Engine::Key::Space, true);
    Game.Wait(1);
    Game.Press(Engine::Key::E);
    // The space key is still held, so he jumps while picking up. Four from the ground and six in
    // the bag make ten again.
    Game.Until("the pick-up, jumping", [&] { return ground.Items.empty() && Has().CountInBag(Potion) == 10; });
}

TEST_F(Bag, WhatHangsOnThePointerGoesBackWhenItCloses)
{
    const std::function<void()> ways[] = {[&] { Game.Press(Engine::Key::B); }, [&] { Game.Press(Engine::Key::Escape); },
                                          [&] { Game.Click("W5Canta/Kapat"); }};
    for (const auto& close : ways) {
        // Each round opens the bag anew and so relies on the way before having really closed it,
        // as this key would otherwise close it.
        Game.Press(Engine::Key::B);
        Game.Wait(0.5f);
        ASSERT_TRUE(Taken(ZelkCursorItem::TakeUp(Has().FirstInBag(Sword)), Why)) << Why;
        Game.Settle();
        ASSERT_TRUE(ZelkCursorItem::Carrying());
        close();
        Game.Settle();
        EXPECT_FALSE(ZelkCursorItem::Carrying());
        EXPECT_TRUE(Has().FirstInBag(Sword));
        Game.Wait(0.5f);
    }
}

TEST_F(Bag, AYesDoesNothingOnceAnotherItemHasTakenThePlace)
{
    int answers = 0;
    ASSERT_TRUE(Taken(ZelkCursorItem::TakeUp(Has().FirstInBag(Sword)), Why));
    // The action is tied to the item held at this moment. The first yes counts. Putting the sword
    // on the potions' cell then brings the potions onto the pointer, so the second yes finds
    // another item there and the count stays at one.
    const auto yes = UI::WhileUnmoved({ZelkCursorItem::Held()}, [&] { answers++; });
    yes();
    ASSERT_TRUE(Taken(ZelkCursorItem::PutTo(1, 1, 0), Why));
    yes();
    EXPECT_EQ(answers, 1);
}

TEST_F(Bag, TheServersSwapIsDoneAndItsEchoOfOursIsNot)
{
    // Each entry leads from panel, x and y to panel, x and y. The two together exchange cells 0,0
    // and 1,0.
    const Net::ItemPosEvent swap{{{1, 0, 0, 1, 1, 0}, {1, 1, 0, 1, 0, 0}}};
    Has().OnNet(swap);
    EXPECT_EQ(Has().At(1, 0, 0)->ExcelId, Potion);
    ASSERT_TRUE(Taken(Has().Move(1, 0, 0, 1, 1, 0), Why));
    // Our own move has just put the sword back into 0,0, and the server's message about it looks
    // exactly like the first one. Done a second time, it would bring the potions back there.
    Has().OnNet(swap);
    EXPECT_EQ(Has().At(1, 0, 0)->ExcelId, Sword);
    // The sword goes onto the fangs' cell. They must take the place it left instead of vanishing.
    Has().OnNet(Net::ItemPosEvent{{{1, 0, 0, 1, 2, 0}}});    // onto an item that it doesn't mention
    EXPECT_EQ(Has().At(1, 0, 0)->ExcelId, Fang);
}

/// The client asks how things lie a second after a move. Only an answer that is still on its way may tell of old places.
TEST_F(Bag, WhatTheServerChangesRightAfterAMoveShowsAtOnce)
{
    ASSERT_TRUE(Taken(Has().Move(1, 0, 0, 1, 5, 0), Why));
    const int32_t messages = Has().PanelMessages;
    // Once a list has come in, the question after the first move is answered and nothing old is on
    // its way. The second move is then too fresh to have caused a new question.
    Game.Until("the places as the server has them", [&] { return Has().PanelMessages > messages; });
    ASSERT_TRUE(Taken(Has().Move(1, 5, 0, 1, 3, 0), Why));
    Protocol::Game::ItemWholeInfo changed = *Has().At(1, 3, 0)->Raw;
    // The cell is set by hand to where the move has put the item, so the record doesn't depend on
    // what Raw says about its place. Only the kind differs from what the client shows, and if the
    // client took the message for an old one the sword would stay visible.
    changed.X = 3;
    changed.ExcelId = Fang;
    Has().OnNet(Net::ItemUpdateEvent{.Panel = 1, .Items = {changed}});
    EXPECT_EQ(Has().At(1, 3, 0)->ExcelId, Fang);
}

/// The server has filled the cells anew before the player sees it.
TEST_F(Bag, WhatIsUsedRightAfterSortingIsWhatThePlayerSees)
{
    constexpr int32_t mana = 412100;
    Game.Command(".item " + std::to_string(mana) + " 3");
    for (const bool askedBefore : {false, true}) {
        SCOPED_TRACE(askedBefore);
        // Each round drinks a potion, so the second has to wait until the next one is allowed.
        Game.Until("the next potion", [] { return Has().CooldownRemaining(Potion) <= 0; }, 60);
        // The potions step aside to 5,0, the mana takes 1,0 and the potions return to 2,0. Sorting
        // then exchanges the two kinds, and a use sent with the old cell would drink mana, which
        // the count of three at the end would show.
        ASSERT_TRUE(Taken(Has().Move(Has().FirstInBag(Potion), 1, 5, 0), Why)) << Why;
        ASSERT_TRUE(Taken(Has().Move(Has().FirstInBag(mana), 1, 1, 0), Why)) << Why;
        ASSERT_TRUE(Taken(Has().Move(Has().FirstInBag(Potion), 1, 2, 0), Why)) << Why;    // where sorting puts the other kind
        const double moved = Engine::Time::Real();
        // In the first round the question after the moves is long answered before the sort. In the
        // second the sort goes out as soon as one second is up, just when that question is due.
        if (!askedBefore)
            Game.Wait(2);
        while (Engine::Time::Real() - moved < 1)
            Game.Frame();
        ASSERT_TRUE(Taken(Has().SortPanel(1), Why)) << Why;
        if (askedBefore) {    // the answer to the question how things lie after a move
            Net::ItemUpdateEvent asBefore{.Panel = 1, .Clear = true};
            for (const auto& item : Has().Bag()) {
                Protocol::Game::ItemWholeInfo& record = asBefore.Items.emplace_back(*item->Raw);
                // The list must describe the bag as the client shows it before the sort, so place
                // and count come from the item and not from its record. The client may not take
                // this for the result of the sort.
                std::tie(record.X, record.Y, record.Count) = std::tuple(uint8_t(item->X), uint8_t(item->Y), item->Count);
            }
            Has().OnNet(asBefore);
        }
        const int32_t potions = Has().CountInBag(Potion);
        // Until the sorted places arrive the client can't know which cell holds the potions, so it
        // refuses instead of guessing.
        EXPECT_FALSE(Taken(Has().Use(Has().FirstInBag(Potion)), Why));
        EXPECT_EQ(Why, "eşya yerinden oynadı");
        Game.Settle();
        EXPECT_TRUE(Taken(Has().Use(Has().FirstInBag(Potion)), Why)) << Why;
        Game.Until("it is drunk", [&] { return Has().CountInBag(Potion) == potions - 1; });
        EXPECT_EQ(Has().CountInBag(mana), 3);
        ExpectAsOnServer();
    }
}

/// A list of more than seven things needs two messages.
TEST_F(Bag, WhatIsListedAnewHasNotJustCome)
{
    Game.OnServer([](Server::Player& player) { Server::Bag::Give(player, Sword, 9); });
    Game.Until("ten swords", [] { return Has().CountInBag(Sword) == 10; });
    Game.Wait(1);
    std::vector<std::string> told;
    const auto heard = UI::ZelkUiNotify::Posted.Subscribe([&](const auto& notice) { told.push_back(notice.Text); });
    const int32_t messages = Has().PanelMessages;
    Has().RequestPanel(1);
    // Ten swords, the potions and the fangs make twelve things, so the list comes in two messages
    // of at most seven.
    Game.Until("the list", [&] { return Has().PanelMessages == messages + 2; });
    Game.Wait(1);
    EXPECT_EQ(told, std::vector<std::string>{});
    Game.Command(".item " + std::to_string(Sword));
    Game.Wait(1);
    EXPECT_EQ(told, std::vector<std::string>{"[Çırak Kılıcı] kazandın."});

    told.clear();
    std::vector<Protocol::Game::SPackMessage> list;
    Game.OnServer([&](Server::Player& player) {
        list = Protocol::Game::ItemMessages::UpdateUiItem(1, Server::Bag::In(player.Who, 1), true, false);
    });
    for (const auto& message : list) {    // over a slow line
        Game.OnServer([&](Server::Player& player) { player.Send(message); });
        // Between the two messages the client knows only part of the list. What the second brings
        // may not be told as new, even after two seconds.
        Game.Wait(2);
    }
    EXPECT_EQ(told, std::vector<std::string>{});
    // A sword that is really new must still be told, so the silence about the list may not outlast
    // it.
    Game.Command(".item " + std::to_string(Sword));
    Game.Wait(1);
    EXPECT_EQ(told, std::vector<std::string>{"[Çırak Kılıcı] kazandın."});
}

TEST_F(Bag, RandomMovesSomeOfThemRefusedEndAsTheServerHasIt)
{
    constexpr int32_t panels[] = {1, 1, 1, 0, 3, 77};    // the server has no panel 77
    // A fixed seed gives the same row of dice in every run. The upper end of Range is left out for
    // whole numbers, which is why the size of a list can be passed as it stands.
    Base::Random dice(16);
    for (int step = 0; step < 300; step++) {
        // The list is taken anew at every step, because the moves before it may have changed it.
        const Items::ItemList all = Has().All();
        ASSERT_FALSE(all.empty());
        const auto item = all[size_t(dice.Range(0, int32_t(all.size())))];
        const int32_t panel = panels[dice.Range(0, 6)];
        // Eight of the 300 steps split a stack and the others move something. Refusals are dropped
        // on purpose, since only the final state counts.
        if (step % 40 == 0)
            Has().Split(item, 1).Drop();
        else
            Has().Move(item, panel, panel == 0 ? 0 : dice.Range(0, 6), 0).Drop();
        // Most waits are so short that several moves are under way together. Every fiftieth step
        // waits just over a second, long enough for the client to ask how things lie.
        Game.Wait(step % 50 == 0 ? 1.05f : dice.Range(0.0f, 0.05f));
    }
    Game.Wait(11);
    Game.Settle();
    // Guards against a run in which the client itself refused nearly everything and the comparison
    // proved little.
    EXPECT_GT(Has().MovesSent, 100);
    ExpectAsOnServer();
}

}

TEST_F(Bag, GearForHigherLevelsAndOtherClassesStaysInTheBag)
{
    constexpr int32_t ForLevelTwenty = 310003, ForMages = 160002;
    for (const int32_t kind : {ForLevelTwenty, ForMages}) {
        Game.Command(".item " + std::to_string(kind));
        const auto item = Has().FirstInBag(kind);
        ASSERT_TRUE(item && item->Def());
        EXPECT_FALSE(Taken(Has().EquipByRightClick(item), Why));
        // The direct move to the place where it would be worn has to be refused just like the
        // click, or it would be a way round the requirement.
        EXPECT_FALSE(Taken(Has().Move(item, Items::ZelkPanels::Equipment, item->Def()->DressPos, 0), Why));
        Game.Settle();
        EXPECT_TRUE(Has().FirstInBag(kind));
    }
    constexpr int32_t ForGuardians = 150002;
    Game.Command(".item " + std::to_string(ForGuardians));
    EXPECT_TRUE(Taken(Has().EquipByRightClick(Has().FirstInBag(ForGuardians)), Why)) << Why;
    Game.Settle();
    EXPECT_FALSE(Has().FirstInBag(ForGuardians)) << "he is one";
    ExpectAsOnServer();
}

TEST_F(Bag, WhoeverClicksInVainReadsWhy)
{
    constexpr int32_t ForLevelTwenty = 310003;
    std::string told;
    const auto heard = UI::ZelkUiNotify::Posted.Subscribe([&](const auto& notice) { told = notice.Text; });
    Game.Command(".item " + std::to_string(ForLevelTwenty));
    Game.Press(Engine::Key::B);
    Game.Press(Engine::Key::C);
    Game.Wait(1);
    // The three starting items fill the first cells, so the new one lies in the fourth.
    Game.Click("W5Canta/H3_0", 1);
    EXPECT_EQ(told, "Bu eşyayı giyemezsin.");

    const int32_t hand = Items::ZelkItemDb::Get(Sword)->DressPos;
    Game.Click("W5Canta/H0_0", 1);
    Game.Until("the sword worn", [&] { return Has().Equipped(hand) != nullptr; });
    Game.Settle();
    Game.OnServer([](Server::Player& player) {
        // A hundred swords are far more than the bag can hold. The one on the ground is added to
        // the scene directly and needs no cell.
        Server::Bag::Give(player, Sword, 100);
        Server::Item lost;
        lost.ExcelId = Sword;
        player.World.Add<Server::GroundItem>(player.Scene, player.X + 2, player.Z, lost);
    });
    Game.Until("a full bag", [] { return !Has().FreeBagCell(); });
    // Taking the sword off needs a free cell, and there is none. The client's words differ from
    // the server's further down, which shows who has answered.
    Game.Click("W5Karakter/Yuva_" + std::to_string(hand), 1);
    EXPECT_EQ(told, "Çantanda yer yok.");

    Game.Press(Engine::Key::B);
    Game.Press(Engine::Key::C);
    Game.Wait(1);
    const auto& ground = *Items::ZelkGroundItems::Instance;    // whether there is room for it is the server's to say
    Game.Until("the drop", [&] { return ground.Items.size() == 1; });
    const auto place = ground.Items.begin()->second->MyNode().WorldPosition();
    // The drop is clicked where the camera shows it. Both windows were closed before, so they
    // can't catch the click.
    const auto seen = Game.Client->cam->WorldToScreen(place);
    Game.Click(Engine::Vec2{seen.X, seen.Y});
    Game.Until("the server's answer", [&] { return told == "Çantan dolu."; });
    // The request did go out once, and the item still lies there after the refusal.
    EXPECT_EQ(ground.PickRequests, 1);
    EXPECT_EQ(ground.Items.size(), 1u);
}
