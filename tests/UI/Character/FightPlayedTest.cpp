/*
 * Plays fights in a started game: against monsters and players, with skills, and through death and
 * the return to life. The usual course is to set the scene by commands or on the server, begin a
 * deed on the client, and wait for the answer before the outcome is read. Some tests feed network
 * events straight to the client instead, to bring about timings and unknown ids that play would
 * hardly produce. Deeds hand back a refusal or none, which Taken turns into yes or no, with the
 * reason kept for the failure message.
 */
#include "Engine/Animation/Animator.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Core/Input.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Text/Label.h"
#include "Engine/Ui/Text/WorldLabel.h"
#include "Features/Character/ZelkStance.h"
#include "Features/Character/ZelkWeaponStance.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Combat/ZelkPk.h"
#include "Features/Combat/ZelkRelive.h"
#include "Features/Combat/ZelkReliveAsk.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Skills/ZelkSkillBar.h"
#include "Features/Skills/ZelkSkillFx.h"
#include "Features/Skills/ZelkSkillIconArt.h"
#include "Features/Skills/ZelkSkillStates.h"
#include "Features/Skills/ZelkSkills.h"
#include "Features/Travel/ZelkAutoPath.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/UnitInView.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Map/ZelkPathFinder.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkFloatText.h"
#include "SelfTests/Hands.h"
#include "Server/Combat/Fighting.h"
#include "Server/Combat/Monster.h"
#include "Server/Skills/States.h"
#include "Stage/PlayedGame.h"
#include "UI/Character/ZelkSkillUi.h"
#include "UI/Character/ZelkW5SkillWin.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkCombatUi.h"
#include "UI/Hud/ZelkQuickDrop.h"
#include "UI/Hud/ZelkRadarView.h"
#include "UI/Hud/ZelkW5HudRadar.h"
#include "UI/Hud/ZelkW5ReliveAskUi.h"
#include "UI/Hud/ZelkW5ReliveUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5Slot.h"
#include "UI/W5Kit/ZelkW5Windows.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::UI;
using namespace Zelk::Skills;
using Engine::Key;

namespace {

// Brings Bora in and returns him as the player's client sees him. Both are moved, the one next to
// the other, and the wait goes on until that client has an avatar with his name.
Ref<Game::ZelkAvatar> Join(PlayedGame& game)
{
    game.Join("Bora");
    game.Command(".tp 272 110");    // outside the village's safe zone
    game.OnServer([](Server::Player& player) { player.GoTo(player.Scene, 273, 110); }, "Bora");
    Ref<Game::ZelkAvatar> bora;
    game.Until("Bora", [&] {
        for (const auto& [crid, avatar] : game.Client->Others)
            if (avatar->displayName == "Bora")
                bora = avatar;
        return bool(bora);
    });
    game.Wait(0.5f);
    return bora;
}

Box& QuickSlot(int32_t index)
{
    // The slots are told apart by their index, not by their order in the tree. An unknown index
    // throws, so a test can't go on with a wrong box.
    for (const auto& slot : HudPlaces::Instance->BarRect()->MyNode().All<ZelkQuickDrop>())
        if (slot->index == index)
            return *Box::Of(slot->MyNode());
    throw std::out_of_range("no such quick slot");
}

/// Alive to whoever looks: he gets up, and walks when he goes.
void ExpectOnHisFeet(PlayedGame& game, const Ref<Game::ZelkAvatar>& who)
{
    // Being alive and looking alive are two things: Dead() may be false while the animator still
    // plays Olum. The walk below finds a pose that stays once he moves.
    const auto lies = [&] { return who->animator->Current().Hash == Engine::NameHash("Olum"); };
    game.Wait(1);
    EXPECT_FALSE(who->Dead() || lies());
    who->MoveFromTo(who->Pos2(), who->Pos2() + Vec2{2, 0});
    game.Wait(0.5f);
    EXPECT_FALSE(lies());
}

void Die(PlayedGame& game)
{
    // On return the panel is open, but its buttons may still be locked, so whoever clicks one
    // waits for Unlocked() first.
    game.Command(".die");
    game.Until("the panel of the dead", [] { return ZelkW5ReliveUi::Instance->Open(); });
}

}

TEST(Relive, ItsPriceIsToldInCoins)
{
    const auto text = [](uint32_t id) { return std::string(id == 3522 ? "%dg " : id == 3527 ? "%ds " : "%dc"); };
    // 100 copper make one s and 100 s make one g, so 1,234,567 splits into 123, 45 and 67. Parts
    // that are 0 are left out, and the space behind a part stays even at the end, as in "2g ".
    const std::pair<int64_t, const char*> prices[] = {{1'234'567, "123g 45s 67c"}, {20'000, "2g "}, {1'005, "10s 5c"}, {7, "7c"}};
    for (const auto& [copper, wanted] : prices)
        EXPECT_EQ(Game::ZelkRelive::MoneyStr(copper, text), wanted) << copper;
}

TEST(Fight, AMonsterIsApproachedAndKilledForExperience)
{
    PlayedGame game({.Level = 1});
    Game::ZelkCombat& combat = *game.Client->combat;
    std::string why;
    // Fights until the experience lifts him off level 1, with 29 kills as the limit. His life is
    // filled up each round, and the monsters come by turns at 7 and -7.
    for (int kills = 1; combat.Level == 1; kills++) {
        ASSERT_LT(kills, 30);
        game.Command(".pk hp 9999");
        ASSERT_TRUE(Taken(combat.Attack(game.SpawnMonster(kills % 2 ? 7 : -7)), why)) << why;
        game.Until("its death", [&] { return combat.Kills == kills; }, 60);
        // Experience and level may arrive after the death. Without this the loop could read the
        // old level and begin a fight too many.
        game.Settle();
    }
    EXPECT_FALSE(combat.DamageDealt.empty());
    EXPECT_FALSE(combat.DamageTaken.empty());
    EXPECT_GT(combat.ExpGainedTotal, 0);
    EXPECT_EQ(combat.LevelUps, 1);

    game.Command(".levelup");
    game.Wait(0.3f);
    EXPECT_EQ(game.Ui->Combat->BannerText(), "Seviye atladınız! Artık seviye 3.");
    for (const auto& floating : Engine::FindAll<Game::ZelkFloatText>())
        EXPECT_EQ(floating->text->Text().find("Seviye"), std::string::npos) << "it is told twice";
}

// The number is the profession, and each TEST_P on this class runs once for every value in the
// list further down.
class Profession : public testing::TestWithParam<int> {};

TEST_P(Profession, LearnsASkillInTheWindowAndDragsItToTheBar)
{
    PlayedGame game({.Profession = uint8_t(GetParam())});
    game.Command(".money 100000");
    game.Command(".exp 300");
    game.Press(Key::K);
    game.Wait(0.6f);
    auto& window = *ZelkW5Windows::Instance->Find<ZelkW5SkillWin>();
    game.Click(*window.Row(1).rect);
    game.Click(*window.StageAt(0).study->Rect());
    ASSERT_TRUE(ZelkW5Modal::IsOpen());
    const std::string question = ZelkW5Modal::Current->text->ShownText();
    // Noted before the answer, so the difference afterwards is what was really paid, and the
    // question must have named that very sum. The space before the number keeps 50 from being
    // found inside 150.
    const int64_t money = Items::ZelkInventory::Instance->TotalMoney();
    game.Press(Key::Return);
    game.Settle();
    game.Wait(0.6f);
    ASSERT_EQ(ZelkSkills::Instance->Slot(1)->DisplayLevel(), 1);
    const int64_t paid = money - Items::ZelkInventory::Instance->TotalMoney();
    EXPECT_TRUE(Base::Contains(question, Base::Format(" {0} Bakır", paid))) << question << ", paid " << paid;

    // The skill can be drawn from its stage as well as from its row, so both are tried, each onto
    // a quick slot of its own.
    for (const auto& [from, to] : {std::pair(window.StageAt(0).slot, 6), std::pair(window.Row(1).slot, 7)}) {
        game.Drag(*from->Rect(), QuickSlot(to));
        EXPECT_EQ(ZelkSkillBar::Instance->SkillAt(to), ZelkSkills::Instance->Slot(1));
    }
}

TEST(LegacySkills, WhatIsPressedStaysWhenTheListComesAnew)
{
    PlayedGame game({.LegacyHud = true});
    game.Command(".money 100000");
    game.Command(".exp 300");
    ZelkSkills& skills = *ZelkSkills::Instance;
    // Presses without letting go, which a whole click can't do, so that a new list can arrive in
    // between. The one frame lets the press be noticed first.
    const auto hold = [&](const SelfTests::Hands::Spot& at) {
        game.Point(at.Screen);
        Engine::Input::PutButton(0, true);
        game.Frame();
    };
    const auto letGo = [&] {
        Engine::Input::PutButton(0, false);
        game.Settle();
    };
    hold(Vec2{40, 400});
    game.Press(Key::K);
    game.Settle();
    EXPECT_GT(game.Ui->Skills->RowCount(), 0) << "what is pressed elsewhere holds nothing up";
    letGo();

    // The button is down while a new list is on its way. If the row were built anew at once,
    // letting go would meet another button and nothing would be learnt.
    hold("Satir1/Ogren");
    skills.RequestList();
    game.Settle();
    letGo();
    EXPECT_EQ(skills.Slot(1)->DisplayLevel(), 1);
    game.Wait(0.5f);
    EXPECT_EQ(game.Read("Satir1/Seviye"), "1");

    const SelfTests::Hands::Spot icon("Satir1/Simge");
    hold(icon);
    // Moved 300 away, the press becomes a drag, and that has to outlive the new list too: DragSlot
    // stays 1 until the button is up, and only then becomes -1.
    game.Point(icon.Screen + Vec2{0, 300});
    skills.RequestList();
    game.Settle();
    EXPECT_EQ(ZelkSkillDrag::DragSlot, 1);
    letGo();
    EXPECT_EQ(ZelkSkillDrag::DragSlot, -1);
}

TEST(Skills, ALevelIsPaidOnceHoweverOftenItIsPressed)
{
    PlayedGame game({.Level = 30});
    game.Command(".money 1000000");
    game.Command(".exp 100000");
    ZelkSkills& skills = *ZelkSkills::Instance;
    std::string why;
    for (const int32_t level : {1, 2}) {
        EXPECT_TRUE(Taken(skills.Learn(0), why)) << why;
        // The answer to the first is still awaited, so the second is refused. The next round shows
        // that the refusal ends once the answer is there.
        EXPECT_FALSE(Taken(skills.Learn(0), why));
        game.Settle();
        EXPECT_EQ(skills.Slot(0)->DisplayLevel(), level);
    }
}

TEST(Skills, TheirPicturesAreReadBeforeTheWindowWantsAllAtOnce)
{
    PlayedGame game;
    // The cache goes first, since pictures that it still holds would count as used and stay
    // loaded. After that, a picture is found only if it was read again.
    ZelkSkillIconArt::ClearCache();
    Engine::Assets::ReleaseUnused();
    game.Command(".skills 0");    // the list comes anew, and the bar shows none of them
    const auto isRead = [](const std::string& picture) {
        return std::ranges::count(Engine::Assets::All(), "ZelkUI/Beceri/" + picture, &Engine::Assets::Loaded::Path) > 0;
    };
    for (const std::string picture : {"32", "4", "5", "19", "33", "10"}) {
        game.Until(picture, [&] { return isRead(picture); }, 5);
        game.Until(picture + " in gray", [&] { return isRead(picture + "_GRAY"); }, 5);
    }
}

TEST_P(Profession, UsesEachOfItsSkills)
{
    PlayedGame game({.Profession = uint8_t(GetParam()), .Level = 20});
    game.Command(".god");
    game.Command(".skills");
    ZelkSkills& skills = *ZelkSkills::Instance;
    std::set<std::string> effects;
    const auto seen = ZelkSkillFx::Instance->Spawned.Subscribe([&](const std::string& kind, auto&&...) { effects.insert(kind); });
    int states = 0;
    const auto added = ZelkSkillStates::Instance->StateAdded.Subscribe([&](auto&&...) { states++; });
    for (int32_t i = 0; i < 5; i++) {
        ZelkSkillSlot& slot = *skills.Slot(i);
        SCOPED_TRACE(slot.Name());
        // Ends the fight with the monster before and lets things come to rest, so that what
        // follows comes from this skill.
        game.Client->combat->CancelEngage();
        game.Wait(1.5f);
        game.Client->combat->SelectTarget(game.SpawnMonster());
        game.Command(".pk hp 50");
        const int statesBefore = states;
        // The skills take the same quick slot one after another; 0, 2 and 4 are used by key, 1 and
        // 3 by a click.
        ZelkSkillBar::Instance->Assign(0, ZelkQuickKind::Skill, i);
        i % 2 ? game.Click(QuickSlot(0)) : game.Press(ZelkSkillBar::Keys[0]);
        // LastCast may still be that of the skill before, so its slot is compared as well, and
        // Acked waits for the server's answer.
        game.Until("the cast", [&] { return skills.LastCast && skills.LastCast->Slot == &slot && skills.LastCast->Acked; }, 5);
        const CastPtr cast = skills.LastCast;
        EXPECT_GT(skills.CooldownRemaining(i), 1);
        game.Wait(2);
        // Skills differ in what they do, so one sign is enough: damage, a new state, or life above
        // 100 after the command for 50, which means healing.
        EXPECT_TRUE(!cast->Damages.empty() || states > statesBefore || game.Client->combat->Hp > 100);
    }
    // Gathered over the five skills: one alone needn't show each kind, but together they must show
    // these three and no other.
    EXPECT_EQ(effects, (std::set<std::string>{"cast", "flight", "hit"}));
}

INSTANTIATE_TEST_SUITE_P(Fight, Profession, testing::Values(9, 2, 5, 12, 0));

TEST(Fight, AFriendGetsAStateAndAnEnemyPlayerDies)
{
    PlayedGame game;
    game.Command(".skills");
    const Ref<Game::ZelkAvatar> other = Join(game);
    // Kept because other turns empty when he goes out of sight. The avatar that appears later is
    // another one and is found by this id.
    const uint32_t bora = other->crid;
    std::string why;
    ASSERT_TRUE(Taken(ZelkSkills::Instance->Use(4, nullptr, other), why)) << why;
    game.Until("the state", [&] { return ZelkSkillStates::Instance->Has(other->crid, 12); });
    EXPECT_FALSE(ZelkSkills::Instance->CanNormalAttack(nullptr, other));

    Game::ZelkPk& pk = *Game::ZelkPk::Instance;
    ASSERT_TRUE(Taken(pk.SetMode(Game::PkMode::Everybody), why)) << why;
    game.Wait(2);
    // With 5 left he falls soon. The kill then has to show in three places: the victim's name, his
    // avatar and the player's own pk value.
    game.OnServer([](Server::Player& player) { player.SetHp(5); }, "Bora");
    ASSERT_TRUE(Taken(game.Client->combat->AttackPlayer(other), why)) << why;
    game.Until("the kill", [&] { return pk.LastVictim == "Bora" && other->Dead() && pk.SelfValue() > 0; });
    EXPECT_FALSE(Taken(pk.SetMode(Game::PkMode::Peace), why));

    const auto relation = [&] { return ZelkSkills::Instance->Candidate(nullptr, other).rel; };
    EXPECT_EQ(relation(), Skills::ZelkSkillTarget::Rel::Opposed);
    game.Command(".fbteam Bora");
    game.Settle();
    EXPECT_EQ(relation(), Skills::ZelkSkillTarget::Rel::Opposed) << "who fights everybody has no mates";
    // Going away and coming back gives Bora a new avatar that wasn't there when he died, so it
    // must learn of his death on appearing.
    game.Command(".tp 100 100");
    game.Until("he is out of sight", [&] { return !other; });
    game.Command(".tp 272 110");
    const auto again = [&] { return Game::UnitInView::OtherPlayer(*game.Client, bora); };
    game.Until("he comes into view", [&] { return bool(again()); });
    EXPECT_TRUE(again()->Dead()) << "whoever comes by sees that, too";
    game.OnServer(Server::Reliving::InPlace, "Bora");
    ExpectOnHisFeet(game, again());
}

/// The server counts the blows, and refuses those that come too soon.
TEST(Fight, GoesOnAtItsPace)
{
    PlayedGame game({.Level = 1});
    game.Command(".god 1");
    game.Command(".mob 12003 1 0 238 110");
    game.Wait(0.5f);
    Game::ZelkCombat& combat = *game.Client->combat;
    const auto monsters = Engine::FindAll<Game::ZelkNpc>();
    const auto bandit = std::ranges::find_if(monsters, [](const Ref<Game::ZelkNpc>& npc) { return npc->excelId == 12003; });
    ASSERT_NE(bandit, monsters.end());
    std::string why;
    ASSERT_TRUE(Taken(combat.Attack(*bandit), why)) << why;
    constexpr float seconds = 12;
    game.Wait(seconds);
    EXPECT_GE(combat.AttacksSent, 5);
    // The quotient is cut to a whole number, so a part of a cooldown at the end allows no further
    // blow. The lower bound leaves time for the approach.
    EXPECT_LE(combat.AttacksSent, int32_t(seconds / Game::ZelkCombat::CommonCooldown));
    EXPECT_EQ(game.Client->Self->AttackAnims, combat.AttacksSent) << "the server's report of a swing shows no second one";
}

TEST(Fight, GoesOnAfterAStun)
{
    PlayedGame game;
    const Ref<Game::ZelkAvatar> other = Join(game);
    // Were he to die, the fight would end for another reason than the stun.
    game.OnServer([](Server::Player& player) { player.Immortal = true; }, "Bora");
    std::string why;
    ASSERT_TRUE(Taken(Game::ZelkPk::Instance->SetMode(Game::PkMode::Everybody), why)) << why;
    game.Wait(2);
    ASSERT_TRUE(Taken(game.Client->combat->AttackPlayer(other), why)) << why;
    game.Wait(1);
    // The stun falls on the attacker himself, a second after he began. Five seconds later he must
    // still be fighting without a new order.
    game.OnServer([](Server::Player& player) { Server::States::Put(player, Server::States::Stunned, 2, player); });
    game.Wait(5);
    EXPECT_TRUE(game.Client->combat->Engaged());
}

TEST(Fight, SomeMonstersStrikeFirstAndSomeBlowsMiss)
{
    PlayedGame game;
    game.Command(".god 1");
    game.Command(".tp 274 110");    // outside the village's safe zone
    game.Command(".mob 12003 1 0 278 110");
    // Decides on the server how the nearest monster's next blow goes, so neither half of the test
    // hangs on chance.
    const auto next = [&game](bool misses) {
        game.OnServer([misses](Server::Player& player) {
            player.World.Nearest<Server::Monster>(player, [](const auto&) { return true; })->NextBlowMisses = misses;
        });
    };
    next(false);
    Game::ZelkCombat& combat = *game.Client->combat;
    game.Until("its first blow", [&] { return !combat.DamageTaken.empty(); }, 15);    // it may rest for ten seconds first
    EXPECT_EQ(combat.AttacksSent, 0);
    const auto missed = [] {
        return std::ranges::any_of(Engine::FindAll<Game::ZelkFloatText>(),
                                   [](const auto& shown) { return shown->text->Text() == "Iska"; });
    };
    // Asked before a miss is ordered, for an Iska already on the screen would let the wait below
    // end at once.
    EXPECT_FALSE(missed());
    next(true);
    game.Until("a miss", missed, 10);
}

TEST(SkillBar, ASkillGoesToTheLastPlaceWhenThePointerHasLeftTheWindow)
{
    PlayedGame game;
    game.Command(".skills");
    game.Command(".god");
    ZelkSkills& skills = *ZelkSkills::Instance;
    int32_t area = 0;
    // Looks for the first learnt skill that is aimed at the ground. A slot may be empty, and
    // reaching 64 means that there is none.
    while (area < 64 && !(skills.Slot(area) && skills.Slot(area)->Learned() && skills.Slot(area)->IsGround()))
        area++;
    ASSERT_LT(area, 64);
    ZelkSkillBar::Instance->Assign(1, ZelkQuickKind::Skill, area);
    const Vec2 place{700, 420};
    const auto ground = game.Client->TryPickGround(place);
    ASSERT_TRUE(ground);
    // The first round leaves the pointer's last place behind, and the second uses the skill with
    // the pointer outside. Both must aim within 1 of the same spot on the ground.
    for (const Vec2 pointer : {place, Engine::Input::Outside}) {
        Engine::Input::PutMouse(pointer);
        game.Frame();
        // Without this the second round could pass on the cast of the first.
        skills.LastCast = nullptr;
        ZelkSkillBar::Instance->Press(1);
        ASSERT_TRUE(skills.LastCast) << ZelkSkillBar::Instance->LastResult;
        EXPECT_LT((skills.LastCast->TargetPos - Vec2{ground->X, ground->Z}).Length(), 1) << pointer.X;
        game.Wait(30);    // until it can be used again
    }
}

TEST(SkillBar, IsTheSameAfterAReturn)
{
    PlayedGame game;
    game.Command(".skills");
    game.Settle();
    ZelkSkillBar& bar = *ZelkSkillBar::Instance;
    // Writes the whole bar as one text, so a skill that moved or an item that got lost shows in a
    // single comparison.
    const auto keys = [&bar] {
        std::string all;
        for (const ZelkQuickSlot& entry : bar.Entries)
            all += Base::Format("{0}:{1}/{2} ", int(entry.kind), entry.skillSlot, entry.itemId);
        return all;
    };
    game.Command(".item 412000");
    bar.Assign(3, ZelkQuickKind::Item, 412000);    // among the skills that have come by themselves
    game.Settle();
    const std::string before = keys();
    game.Leave();
    game.Enter();
    game.Wait(3);
    EXPECT_EQ(keys(), before);
}

/// Whatever the character is busy with, it doesn't lead him back.
TEST(Fight, EndsForWhoWantsToGoElsewhere)
{
    PlayedGame game;
    game.Command(".god 1");
    game.Command(".skills");
    Game::ZelkGameClient& client = *game.Client;
    const Vec2 home = client.Self->Pos2(), goal = client.Paths->SnapWalkable(home - Vec2{14, 0});
    std::string why;
    const std::pair<const char*, std::function<void(const Ref<Game::ZelkNpc>&)>> deeds[] = {
        {"a fight", [&](const auto& monster) { EXPECT_TRUE(Taken(client.combat->Attack(monster), why)) << why; }},
        {"a skill from afar",
         [&](const auto& monster) { EXPECT_TRUE(Taken(ZelkSkills::Instance->Use(0, monster), why)) << why; }}};
    const std::pair<const char*, std::function<void()>> ways[] = {
        {"radar",
         [&] {
             const float metres = ZelkW5HudRadar::Instance->RadarView()->viewMeters;
             // Turns metres into the radar's measure, given here as 100: with a view of 50 metres,
             // a goal 14 to the left lies at -28.
             ZelkW5HudRadar::Instance->RadarMoveClick((goal.X - home.X) / metres * 100, (goal.Y - home.Y) / metres * 100, 100);
         }},
        {"a link", [&] { EXPECT_TRUE(Taken(game.Modules().AutoPath->GoToPos(client.SceneId, goal.X, goal.Y), why)) << why; }}};
    // Two deeds by two ways make four rounds. Each starts from home and ends with .killall, so
    // that the next doesn't inherit its place or its monster.
    for (const auto& [deed, begin] : deeds)
        for (const auto& [way, go] : ways) {
            SCOPED_TRACE(Base::Format("{0}, {1}", deed, way));
            game.Command(Base::Format(".tp {0:0} {1:0}", home.X, home.Y));
            game.Wait(1);
            begin(game.SpawnMonster(13));
            game.Wait(0.3f);
            // He must have set out for the monster by now, or there would be nothing for the new
            // order to break off.
            EXPECT_TRUE(client.Self->Moving()) << why;
            go();
            game.Wait(7);
            EXPECT_LT((client.Self->Pos2() - goal).Length(), 4) << why;
            game.Command(".killall");
        }
}

TEST(Fight, GoesOnWhereNoWayLeadsElsewhere)
{
    PlayedGame game;
    game.Command(".god 1");
    std::string why;
    ASSERT_TRUE(Taken(game.Client->combat->Attack(game.SpawnMonster()), why)) << why;
    constexpr int32_t noScene = 9999;
    // A journey that is refused must leave things as they were, so the fight may be given up only
    // once a way is known.
    EXPECT_FALSE(Taken(game.Modules().AutoPath->GoToPos(noScene, 10, 10), why));
    EXPECT_TRUE(game.Client->combat->Engaged()) << why;
}

TEST(Fight, AClickOnWhoCannotBeReachedIsRefused)
{
    PlayedGame game;
    const Ref<Game::ZelkAvatar> enemy = Join(game);
    std::string why;
    ASSERT_TRUE(Taken(Game::ZelkPk::Instance->SetMode(Game::PkMode::Everybody), why)) << why;
    game.Wait(2);
    const Ref<Game::ZelkNpc> monster = game.SpawnMonster();
    // Moves only the client's picture of the monster, to a place where no way leads. The click has
    // to be refused on the client's own reckoning.
    monster->MyNode().SetWorldPosition({-500, 0, -500});
    ZelkSkills& skills = *ZelkSkills::Instance;
    const Base::Refusal refusal = skills.ClickMonster(monster, /*wasSelected*/ true);
    EXPECT_EQ(refusal.TextId(), 4182u) << refusal.Why();
    EXPECT_TRUE(Taken(skills.ClickPlayer(enemy, /*wasSelected*/ true), why)) << "the next target is near: " << why;
}

TEST(Fight, AnAreaSkillIsCastAtOnceHoweverFarItIsAimed)
{
    PlayedGame game({.Profession = 5, .Level = 20});
    game.Command(".skills");
    ZelkSkills& skills = *ZelkSkills::Instance;
    const auto isForGround = [](const ZelkSkillSlot* slot) { return slot->IsGround(); };
    const auto learned = skills.LearnedSlots();
    const auto slot = std::ranges::find_if(learned, isForGround);
    ASSERT_NE(slot, learned.end());
    const Vec2 self = game.Client->Self->Pos2(), aim = game.Client->Paths->SnapWalkable(self - Vec2{22, 0});
    std::string why;
    ASSERT_TRUE(Taken(skills.UseAt((*slot)->Index, aim), why)) << why;
    ASSERT_TRUE(skills.LastCast);
    // The aim is neither cut short nor walked up to: the target is the very place that was asked
    // for, about 22 away, and he stands still.
    EXPECT_EQ(skills.LastCast->TargetPos, aim);
    EXPECT_FALSE(game.Client->Self->Moving());
}

TEST(Fight, SitsJumpsAndDraws)
{
    PlayedGame game;
    Character::ZelkStance& stance = *game.Modules().Stance;
    std::string why;
    ASSERT_TRUE(Taken(stance.Sit(), why)) << why;
    game.Until("seated", [&] { return stance.SelfSitting(); });
    game.Wait(1);
    // The same key has two meanings: while he sits it only gets him up, so JumpSent stays 0, and
    // once he stands it makes him jump.
    game.Press(Key::Space);
    game.Until("standing", [&] { return !stance.SelfSitting(); });
    EXPECT_EQ(stance.JumpSent, 0);
    game.Wait(1);
    game.Press(Key::Space);
    EXPECT_EQ(stance.JumpSent, 1);

    Character::ZelkWeaponStance& weapon = *Character::ZelkWeaponStance::Instance;
    // Done twice, so the weapon goes both ways, and each change has to play its windup, which
    // makes 2 in the end.
    for (int i = 0; i < 2; i++) {
        game.Wait(3);    // until the jump, or the drawing, is over
        const uint8_t before = weapon.HoldOf(game.Client->Self->crid);
        game.Press(Key::Z);
        game.Settle();
        EXPECT_NE(weapon.HoldOf(game.Client->Self->crid), before);
    }
    EXPECT_EQ(weapon.WindupPlays, 2);
}

TEST(Fight, WhoStaysBehindOnAChangeOfTheMapIsForgotten)
{
    using Character::ZelkWeaponStance;
    PlayedGame game({.Level = 30});
    const Ref<Game::ZelkAvatar> bora = Join(game), self = game.Client->Self;
    // Both are told the same, so whatever differs afterwards comes from the change of the map.
    const auto armed = std::make_shared<Protocol::Game::SoldierInitData>();
    armed->HoldWeaponState = ZelkWeaponStance::HoldHand;
    armed->WalkSpeed = 3;
    for (const Ref<Game::ZelkAvatar>& each : {bora, self})
        game.Client->NetEventSeen.Raise(Net::PlayerObjectEvent{.Crid = each->crid, .Init = armed});
    game.Client->NetEventSeen.Raise(Net::EnterRoomEvent());

    // Bora falls back to HoldBack, a speed of 0 and no pk state, while the player keeps the
    // HoldHand and the 3 that were told above.
    const struct {
        Ref<Game::ZelkAvatar> Who;
        uint8_t Hold;
        float WalkSpeed;
        bool HasPkState;
    } cases[] = {{bora, ZelkWeaponStance::HoldBack, 0, false}, {self, ZelkWeaponStance::HoldHand, 3, true}};
    bora->walkSpeed = self->walkSpeed = 0;    // whoever is remembered gets his own back
    game.Wait(0.5f);
    for (const auto& c : cases) {
        EXPECT_EQ(ZelkWeaponStance::Instance->HoldOf(c.Who->crid), c.Hold) << c.Who->displayName;
        EXPECT_EQ(c.Who->walkSpeed, c.WalkSpeed) << c.Who->displayName;
        EXPECT_EQ(Game::ZelkPk::Instance->StateOf(c.Who->crid) != nullptr, c.HasPkState) << c.Who->displayName;
    }
}

TEST(Fight, TheDeadComeBackInEachWay)
{
    PlayedGame game;
    Game::ZelkCombat& combat = *game.Client->combat;
    game.Command(".item 480001 1");
    // One item was given, and "here" uses it up in the last round, so the check at the end finds
    // none left.
    for (const auto& [button, type] : {std::pair{"spot", 1}, {"city", 2}, {"here", 0}}) {
        SCOPED_TRACE(button);
        Die(game);
        ZelkW5ReliveUi& panel = *ZelkW5ReliveUi::Instance;
        game.Until("the lock's end", [&] { return panel.Unlocked(); });
        game.Wait(0.2f);
        game.Click(*Box::Of(panel.ButtonOf(button)->MyNode()));
        // A question may or may not come with the button, so Return is pressed only when there is
        // one to answer.
        if (ZelkW5Modal::IsOpen())
            game.Press(Key::Return);
        game.Until("life", [&] { return !combat.Dead() && !panel.Open(); }, 120);
        EXPECT_EQ(combat.LastReliveType, type);
        game.Wait(2);
        ExpectOnHisFeet(game, game.Client->Self);
    }
    EXPECT_FALSE(ZelkW5ReliveUi::HasReliveItem());
}

TEST(Fight, WithoutTheItemLifeOnTheSpotCostsPointsButNotTheHighestVip)
{
    PlayedGame game;
    const auto points = [] { return Game::ZelkRelive::Points(); };
    // The order can't be turned round, since .vip 4 isn't taken back after its round.
    for (const bool isVip : {false, true}) {
        SCOPED_TRACE(isVip);
        if (isVip)
            game.Command(".vip 4");
        Die(game);
        const int64_t before = points();
        ZelkW5ReliveUi& panel = *ZelkW5ReliveUi::Instance;
        game.Until("the lock's end", [&] { return panel.Unlocked(); });
        game.Wait(0.2f);
        game.Click(*Box::Of(panel.ButtonOf("here")->MyNode()));
        // Whoever pays is asked first. The vip gets no question, and his points must be the same
        // afterwards.
        EXPECT_EQ(ZelkW5Modal::IsOpen(), !isVip);
        if (ZelkW5Modal::IsOpen())
            game.Press(Key::Return);
        game.Until("life", [&] { return !game.Client->combat->Dead() && !panel.Open(); }, 10);
        EXPECT_EQ(before - points(), isVip ? 0 : Game::ZelkRelive::InPlacePoints);
        game.Wait(3);
    }
}

TEST(Fight, AnotherPlayerOffersLife)
{
    PlayedGame game({.Company = true});
    Die(game);
    game.Until("the offer", [] { return ZelkW5ReliveAskUi::Instance->Open(); });
    ZelkW5ReliveAskUi::Instance->Click("ok");
    game.Until("life", [&] { return !game.Client->combat->Dead() && !ZelkW5ReliveUi::Instance->Open(); }, 5);
}

TEST(Fight, AnOfferOfLifeEndsWithTheDeathThatItIsFor)
{
    PlayedGame game({.Company = true});
    const auto isDead = [&] { return game.Client->combat->Dead(); };
    // The offer has to close whether he accepts it or gets up without it. The second round also
    // shows that an offer that has lapsed doesn't keep the next death from bringing another.
    for (const bool accepts : {false, true}) {
        Die(game);
        game.Until("the offer", [] { return ZelkW5ReliveAskUi::Instance->Open(); });
        EXPECT_TRUE(isDead());
        if (accepts)
            ZelkW5ReliveAskUi::Instance->Click("ok");
        else
            game.OnServer(Server::Reliving::InPlace);
        game.Until("life", [&] { return !isDead(); }, 5);
        game.Wait(0.2f);
        EXPECT_FALSE(ZelkW5ReliveAskUi::Instance->Open());
    }
}

TEST(Fight, OnlyTheDeadAreOfferedLife)
{
    constexpr int32_t callToLife = 1001309;
    PlayedGame game({.Profession = 2});
    game.Command(".skills");
    ZelkSkills& skills = *ZelkSkills::Instance;
    // This is Bora's side: his own client counts the offers that reach it.
    const Game::ZelkReliveAsk& offers = *game.Join("Bora").ReliveAsk;
    const Ref<Game::ZelkAvatar> bora = Game::UnitInView::OtherPlayer(*game.Client, offers.Link.SelfCrid);
    const auto die = [](Server::Player& player) { player.Die(); };
    // What happens to Bora while the skill is being cast. If nothing does, he gets one offer; if
    // he gets up, none; if he gets up and dies again, one, since he is dead when the cast ends.
    const struct {
        std::vector<std::function<void(Server::Player&)>> Meanwhile;
        int32_t Offers;
    } cases[] = {{{}, 1}, {{Server::Reliving::InPlace}, 0}, {{Server::Reliving::InPlace, die}, 1}};
    for (const auto& [meanwhile, expected] : cases) {
        SCOPED_TRACE(meanwhile.size());
        const int32_t before = offers.Asks;
        game.OnServer(die, "Bora");
        game.Until("his death", [&] { return bora->Dead(); });
        std::string why;
        ASSERT_TRUE(Taken(skills.Use(skills.FindSkill(callToLife)->Index, nullptr, bora), why)) << why;
        // Long enough for the cast to have begun, and short enough for the changes to come before
        // it ends.
        game.Wait(0.3f);
        for (const auto& change : meanwhile)
            game.OnServer(change, "Bora");
        game.Wait(16);    // until the skill has rested
        EXPECT_EQ(offers.Asks - before, expected);
        game.OnServer(Server::Reliving::InPlace, "Bora");
        game.Wait(1);
    }
}

TEST(Fight, ACooldownThatEndsEarlyIsToldOnce)
{
    PlayedGame game;
    game.Command(".skills");
    ZelkSkills& skills = *ZelkSkills::Instance;
    ZelkSkillSlot& slot = *skills.Slot(0);
    int told = 0;
    // Counts the calls for this slot alone, as clearing the cooldowns may end those of other
    // skills as well.
    const Base::Subscription ended = skills.CooldownEnded.Subscribe([&](ZelkSkillSlot& of) { told += &of == &slot; });
    // The first event takes 4 off the 5 seconds, the other clears them. Both ends must be told
    // within the first 2 seconds. The 4 after that lead past second 5, where the cooldown would
    // first have ended, and nothing more may be told.
    for (const Net::NetEvent& early :
         {Net::NetEvent(Net::CooldownChangeEvent{-4, slot.Erid}), Net::NetEvent(Net::CooldownClearEvent{})}) {
        skills.StartCooldown(slot, 5);
        game.Client->InjectNet(early);
        game.Wait(2);
        EXPECT_EQ(std::exchange(told, 0), 1);
        game.Wait(4);
        EXPECT_EQ(told, 0);
    }
}

TEST(Fight, TheDeadFinishNoCast)
{
    PlayedGame game;
    game.Command(".skills");
    const Ref<Game::ZelkNpc> monster = game.SpawnMonster();
    std::string why;
    ASSERT_TRUE(Taken(ZelkSkills::Instance->Use(0, monster), why)) << why;
    const auto cast = ZelkSkills::Instance->CurrentCast;
    // The cast must still be under way with its hit unsent, or the check at the end would prove
    // nothing.
    ASSERT_TRUE(cast && !cast->HitSent);
    // Only the client is told of this death, so it has to keep the hit back by itself.
    game.Client->InjectNet(Net::DeathEvent{game.Client->Self->crid});
    game.Wait(3);
    EXPECT_FALSE(cast->HitSent);
}

TEST(Fight, StrangersArePassedOverAndWhoLeavesTakesEverythingAlong)
{
    PlayedGame game({.Profession = 5});
    game.Command(".skills");
    const Ref<Game::ZelkNpc> monster = game.SpawnMonster(10);
    const uint32_t crid = monster->crid, nobody = 987654;
    // The events come first from someone who isn't there and then from the monster, with a target,
    // skill unit and state that are made up. A handler that fails on them shows in the error count
    // at the end.
    for (const uint32_t who : {nobody, crid}) {
        game.Client->InjectNet(Net::AttackEvent{who,
                                                {.AttackerX = monster->Pos2().X,
                                                 .AttackerZ = monster->Pos2().Y,
                                                 .SkillId = 42,
                                                 .SkillUnitId = 99999,
                                                 .TargetCrid = nobody}});
        game.Client->InjectNet(Net::DamageEvent{nobody, {.AttackerCrid = who, .Value = 5}});
        game.Client->InjectNet(Net::AbnormityEvent{.Crid = who, .StateId = 7777, .Seconds = 5});
    }
    std::string why;
    ASSERT_TRUE(Taken(ZelkSkills::Instance->Use(0, monster), why)) << why;
    // A bullet has to be in the air when the map changes, or the check that none is left would say
    // nothing.
    game.Until("the bullet", [] { return ZelkSkillFx::Instance->BulletsLive() > 0; });
    game.Command(".goto 2");
    game.Until("its leaving", [&] { return !monster; });
    game.Wait(4);
    EXPECT_EQ(ZelkSkillFx::Instance->BulletsLive(), 0);
    // Asked by the id noted at the beginning, since the monster itself is gone by now.
    EXPECT_TRUE(ZelkSkillStates::Instance->Of(crid).empty());
    EXPECT_EQ(game.Client->NetHandlerErrors, 0);
}
