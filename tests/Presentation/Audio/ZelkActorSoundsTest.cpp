/*
 * Strikes the avatar and a re-dressed NPC of a running game, and compares the boxes that were
 * asked for, in their order, with those due to the victim's kind. Strike hands its damage event
 * straight to the sounds, without the server, and then lets the game run on so that the next blow
 * finds its box free. Steps and idle sounds are counted while game time passes instead. Where
 * chance decides, a generator with a known first throw is put in place before the blow.
 */
#include "Presentation/Audio/ZelkActorSounds.h"

#include "Features/Character/ZelkStance.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"
#include "Net/NetEvent.h"
#include "Server/Travel/Riding.h"
#include "Stage/Heard.h"
#include "Stage/PlayedGame.h"

#include <gtest/gtest.h>

namespace Zelk::Audio {

namespace {

// The boxes of the packaged tables.
constexpr int32_t WomanHurt = 1001, WomanDies = 1002, ManHurt = 1003, ManDies = 1004, WolfHurt = 1011, WolfDies = 1012;
constexpr int32_t Step = 1006, HorseDies = 454, HorseHurt = 455, GhostIdles = 1031;

constexpr int32_t Blow = 0, Magic = 2, Poison = 5;

using Boxes = std::vector<int32_t>;

/// Their next throw, of 0 to 100, is this one.
Base::Random Thrown(int32_t wanted)
{
    // Seeds are tried from 0 upward. The generator that passed the test has spent its throw by
    // then, so a new one is made from the same seed. A wanted number outside 0 to 100 would keep
    // the loop going forever.
    uint64_t seed = 0;
    while (Base::Random(seed).Range(0, 101) != wanted)
        seed++;
    return Base::Random(seed);
}

struct ActorSounds : testing::Test {
    PlayedGame Game;
    // Must stay below Game: members are built in the order they are declared, and this one reads
    // the client.
    Game::ZelkAvatar& Self = *Game.Client->Self;

    uint32_t Beside(uint32_t model)    // somebody who looks so
    {
        // Changes the first NPC in place, so a second call would dress the same one again.
        const auto npc = Game.Client->Npcs.begin()->second->Find<Zelk::Game::ZelkNpc>();
        npc->artModelId = model;
        npc->SetPos(Self.Pos2() + Base::Vec2{3, 0});
        return npc->crid;
    }
    Boxes Strike(uint32_t target, int32_t type, bool kills)
    {
        // Has to exist before the event goes out. Its boxes are moved out before the wait, so what
        // sounds during the wait is not counted as part of the blow.
        Heard heard;
        Net::DamageEvent damage{.TargetCrid = target};
        damage.Info.DamageType = int8_t(type);
        damage.Info.BeHitState = kills ? -1 : 1;
        ZelkActorSounds::Instance->OnNet(damage);
        const auto boxes = std::move(heard.Boxes);
        Game.Wait(1.5f);    // until the box is free again
        return boxes;
    }
};

}

TEST_F(ActorSounds, WhoIsStruckHasTheVoiceOfHisKind)
{
    const struct {
        int32_t profession;
        Boxes hurt, killed;
    } players[] = {{9, {ManHurt}, {ManHurt, ManDies}},
                   {12, {ManHurt}, {ManHurt, ManDies}},
                   {2, {WomanHurt}, {WomanHurt, WomanDies}},
                   {5, {WomanHurt}, {WomanHurt, WomanDies}}};
    for (const auto& player : players) {
        Self.profession = player.profession;
        EXPECT_EQ(Strike(Self.crid, Blow, false), player.hurt) << player.profession;
        EXPECT_EQ(Strike(Self.crid, Blow, true), player.killed) << player.profession;
    }

    // The loop above leaves the avatar with profession 5, hence WomanHurt below. Poison brings no
    // cry of pain, but the wolf it kills is still heard dying.
    const uint32_t wolf = Beside(301);
    const struct {
        int32_t type;
        bool kills;
        Boxes player, monster;
    } blows[] = {{Poison, false, {}, {}},
                 {Poison, true, {}, {WolfDies}},
                 {Magic, false, {WomanHurt}, {WolfHurt}},
                 {Magic, true, {WomanHurt}, {WolfHurt, WolfDies}}};
    for (const auto& blow : blows) {
        EXPECT_EQ(Strike(Self.crid, blow.type, blow.kills), blow.player) << blow.type;
        EXPECT_EQ(Strike(wolf, blow.type, blow.kills), blow.monster) << blow.type;
    }
}

TEST_F(ActorSounds, WhoRunsOnFootIsHeardWithEachStepAndTheRiderNot)
{
    const Base::Vec2 home = Self.Pos2();    // where one may ride
    const auto stepsIn = [&](float seconds) {
        // Made anew for each run, so the count holds just these seconds. In 2 seconds steps fall
        // at 0.333, 0.7, 1.067, 1.433 and 1.8; the sixth would come at 2.167.
        const Heard heard;
        Self.MoveFromTo(home, home + Base::Vec2{20, 0});
        Game.Wait(seconds);
        Self.Stop();
        return heard.Count(Step);
    };
    EXPECT_EQ(stepsIn(2), 5) << "the feet touch the ground at 0.333 and 0.7 of each 0.733 seconds";
    // Running comes last, so the silence in the saddle below can't come from walking.
    for (const bool runs : {false, true}) {
        ASSERT_FALSE(Game.Modules().Stance->SetRun(runs));
        Game.Settle();
        EXPECT_EQ(stepsIn(1.5f) > 0, runs);
    }

    Game.OnServer([](Server::Player& player) {
        Server::Riding::Hand(player, Server::Riding::BlackHorse, Server::Riding::WhipPlace);
        Server::Riding::SetRiding(player, true);
    });
    Game.Until("the saddle", [&] { return ZelkActorSounds::MountKind(Self.crid) == ZelkActorSounds::RideKindWarhorse; });
    EXPECT_EQ(stepsIn(1.5f), 0);
    // Set again before the next blow too, as a throw moves the generator on.
    ZelkActorSounds::Instance->Dice = Thrown(91);
    EXPECT_EQ(Strike(Self.crid, Blow, false), (Boxes{ManHurt, HorseHurt}));
    ZelkActorSounds::Instance->Dice = Thrown(90);
    EXPECT_EQ(Strike(Self.crid, Blow, true), (Boxes{ManHurt, ManDies, HorseDies}));
}

TEST_F(ActorSounds, AGhostIsHeardNowAndThen)
{
    Beside(1669);
    const Heard heard;
    // The counter outlives a test, so the difference is what matters. With frames of 0.05 seconds,
    // 80 seconds would be 1600 frames, and fewer than 800 refusals would pass.
    const int32_t refused = ZelkActorSounds::Instance->Skipped;
    constexpr float seconds = 80;
    Game.Wait(seconds);
    EXPECT_GE(heard.Count(GhostIdles), 3);
    EXPECT_LT(ZelkActorSounds::Instance->Skipped - refused, int32_t(seconds / Game.FrameSeconds / 2)) << "not in each frame";
}

}
