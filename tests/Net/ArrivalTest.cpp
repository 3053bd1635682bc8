/*
 * Plays a server's messages into a Thread and checks three things: the events that come out, the
 * state kept in thread.Channel, and the requests sent in return. The way into a new scene has a
 * fixed order, first the enter-room message and then the own character twice, and only the second
 * copy opens the world and sends the requests. Asked hands over what was sent since its last call,
 * so where it is called matters. A refused scene or a damaged own character ends the connection,
 * while damage to somebody else's data costs only that object.
 */
#include "Net/Thread.h"

#include "Protocol/Game/Core/GsMessages.h"
#include "Protocol/Game/World/NpcObjectBuilder.h"
#include "Protocol/Game/World/PlayerObjectBuilder.h"

#include <gtest/gtest.h>

/// Coming into scenes, and who is there.
using namespace Zelk::Net;
using namespace Zelk::Protocol::Game;

namespace {

// The number 7 comes back in the payloads as 07000000, lowest byte first, and the 31 of the scene
// as CurrentScene.
const PlayerSpawn Self{.Crid = 7, .Name = "Umay", .Scene = SceneId::Create(31, 0), .X = 10, .Z = 20};

// The type of entry travels as the first parameter of the message; by default it is an arrival
// from outside, which has a scene to load.
SPackMessage Room(const PlayerSpawn& who, EnterRoomType from = EnterRoomType::FromOutsideGame)
{
    return PlayerObjectBuilder::BuildEnterRoom(who).ToSPack(uint16_t(from), 0);
}
SPackMessage Appears(const PlayerSpawn& who) { return PlayerObjectBuilder::BuildCreateObj(who, EnterRoomType::FromLocalRoom); }

/// In the scene, with the own character there and all requests sent.
void ComeIn(Thread& thread)
{
    thread.Hear(Room(Self));
    thread.Hear(Appears(Self));
    thread.Hear(Appears(Self));
    // Takes the requests of the arrival away, so that the next Asked of a test shows only what the
    // test itself has caused.
    thread.Asked();
}

}

TEST(Arrival, TheOwnCharacterComesTwiceAndOpensTheWorld)
{
    Thread thread;
    auto events = thread.Hear(Room(Self));
    EXPECT_EQ(Only<EnterRoomEvent>(events)->Info.PlayerX, 10);
    EXPECT_EQ(thread.Channel->Phase, NetPhase::LoadingScene);
    EXPECT_EQ(thread.Channel->OwnCrid, 7u);
    EXPECT_EQ(thread.Channel->CurrentScene, 31u);

    // The first copy comes out with Requery set and a Check text; the phase stays and nothing is
    // sent.
    events = thread.Hear(Appears(Self));
    EXPECT_TRUE(Only<SelfObjectEvent>(events)->Requery);
    EXPECT_EQ(Only<SelfObjectEvent>(events)->Check, "ön yükleme");
    EXPECT_EQ(thread.Channel->Phase, NetPhase::LoadingScene) << "the model is still to be loaded";
    EXPECT_EQ(thread.Asked(), "");

    // The second copy carries the data in Init and moves the phase on, and only now do the four
    // requests go out, in this order.
    events = thread.Hear(Appears(Self));
    EXPECT_FALSE(Only<SelfObjectEvent>(events)->Requery);
    EXPECT_EQ(Only<SelfObjectEvent>(events)->Init->PlayerName, "Umay");
    EXPECT_EQ(thread.Channel->Phase, NetPhase::InWorld);
    EXPECT_EQ(thread.Asked(), "18137 {65535,65535,65535} 07000000\n"
                              "4531 {1,0,0} \n"
                              "4278 {0,0,6} 000203051a1b\n"
                              "4278 {4,1,65535} \n");

    thread.Hear(Appears(Self));
    EXPECT_EQ(thread.Asked(), "") << "once is enough";
    // Another scene starts the count of copies afresh, so two are needed again. The requests 4531
    // and 4278 {0,0,6} aren't repeated.
    PlayerSpawn next = Self;
    next.Scene = SceneId::Create(1, 0);
    thread.Hear(Room(next));
    thread.Hear(Appears(next));
    thread.Hear(Appears(next));
    EXPECT_EQ(thread.Asked(), "18137 {65535,65535,65535} 07000000\n4278 {4,1,65535} \n") << "the bag is known by now";
}

TEST(Arrival, AJumpWithinTheSceneLoadsNothing)
{
    Thread thread;
    ComeIn(thread);
    // The same scene again, entered as FromLocalRoom: the phase never falls back to LoadingScene,
    // and 18102 is answered at once with the scene 31 as its last parameter.
    const auto events = thread.Hear(Room(Self, EnterRoomType::FromLocalRoom));
    EXPECT_TRUE(Only<EnterRoomEvent>(events)->SameScene);
    EXPECT_EQ(thread.Channel->Phase, NetPhase::InWorld);
    EXPECT_EQ(thread.Asked(), "18102 {1,0,31} \n");
    // Here a single copy is enough, as the world is open already.
    thread.Hear(Appears(Self));
    EXPECT_EQ(thread.Asked(), "18137 {65535,65535,65535} 07000000\n") << "the others are to be shown again";
}

TEST(Arrival, WhatTheJudgeRefusesEndsTheConnection)
{
    // An invalid scene fails the check of the enter-room message. The failure replaces the
    // EnterRoomEvent, so nobody starts to load a scene that was refused.
    PlayerSpawn nowhere = Self;
    nowhere.Scene = SceneId::Invalid;
    Thread thread;
    const auto events = thread.Hear(Room(nowhere));
    const auto end = Only<PhaseEvent>(events);
    ASSERT_TRUE(end);
    EXPECT_EQ(end->Phase, NetPhase::Failed);
    EXPECT_TRUE(end->Detail.starts_with("ENTERROOM denetimi: FAIL")) << end->Detail;
    EXPECT_TRUE(thread.Channel->Stop);
    EXPECT_FALSE(Only<EnterRoomEvent>(events));

    // A new Thread, because the first one has been stopped. The scene is accepted here and only
    // the character's data is cut, to 40 bytes.
    Thread damaged;
    damaged.Hear(Room(Self));
    SPackMessage cut = Appears(Self);
    cut.Data.resize(40);
    EXPECT_EQ(Only<PhaseEvent>(damaged.Hear(cut))->Detail, "kendi karakter verisi okunamadı (CREATE_OBJ)");
}

TEST(Arrival, PeopleMonstersAndOtherPlayers)
{
    Thread thread;
    ComeIn(thread);
    const SPackMessage person = NpcObjectBuilder::BuildCreateObj({.Crid = 100, .ExcelId = 30001, .ActorId = 201, .X = 5});
    auto events = thread.Hear(person);
    EXPECT_EQ(Only<NpcObjectEvent>(events)->Init->PosX, 5);
    EXPECT_FALSE(std::dynamic_pointer_cast<MonsterInitData>(Only<NpcObjectEvent>(events)->Init));

    // A monster comes in the same kind of event as a person; only the type behind Init tells them
    // apart, hence the cast.
    const SPackMessage wolf = NpcObjectBuilder::BuildCreateObj({.Crid = 101, .ActorId = 301, .Kind = NpcKind::Monster, .Hp = 50});
    events = thread.Hear(wolf);
    const auto monster = std::dynamic_pointer_cast<MonsterInitData>(Only<NpcObjectEvent>(events)->Init);
    ASSERT_TRUE(monster) << "nobody knows the model, but there is more to read";
    EXPECT_EQ(monster->HP, 50);

    // A person cut short still gives an event, with an empty Init and the reason in Error, so Init
    // must be looked at before it is used.
    SPackMessage cut = person;
    cut.Data.resize(20);
    events = thread.Hear(cut);
    EXPECT_FALSE(Only<NpcObjectEvent>(events)->Init);
    EXPECT_NE(Only<NpcObjectEvent>(events)->Error, "");
    EXPECT_EQ(Only<ObjRemovedEvent>(thread.Hear(GsMessages::ActiveObjStale(100, 30001, 201)))->Crid, 100u);

    PlayerSpawn other = Self;
    other.Crid = 8;
    other.Name = "Erlik";
    EXPECT_EQ(Only<PlayerObjectEvent>(thread.Hear(Appears(other)))->Init->PlayerName, "Erlik");
    // Another player cut short gives no event at all, unlike the person above, and unlike the own
    // character it doesn't set Stop.
    cut = Appears(other);
    cut.Data.resize(40);
    EXPECT_FALSE(Only<PlayerObjectEvent>(thread.Hear(cut)));
    EXPECT_FALSE(thread.Channel->Stop) << "another player is no reason to leave";
    const auto gone = Only<ObjRemovedEvent>(thread.Hear(GsMessages::DestroyObj(8, 3)));
    EXPECT_TRUE(gone->Destroy);
    EXPECT_EQ(gone->Mode, 3);
}
