/*
 * Checks the client's handling of network events: characters, monsters, walking, talking,
 * following and the loading of maps. Tests send events through Hear and read the outcome from the
 * client's public state and from its log, where Logged counts matching lines. Most begin with
 * EnterWorld, since movement is refused outside the game. Nodes are destroyed and maps loaded over
 * frames, so a test runs World::Frame or waits before it looks at such results; a Ref turns false
 * once its object is gone, which is how the tests notice removal.
 */
#include "Game/Client/ZelkGameClient.h"

#include "Base/Text.h"
#include "Engine/Assets/PackagedScenes.h"
#include "Engine/Core/Node.h"
#include "Engine/Core/Scene.h"
#include "Engine/Render/Camera.h"
#include "Game/Client/DamagedMap.h"
#include "Game/Client/ZelkClientPaths.h"
#include "Game/Map/ZelkPathFinder.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkFollow.h"
#include "Game/Units/ZelkNpc.h"
#include "Protocol/Game/World/MonsterInitData.h"
#include "TestData/AssetFolder.h"
#include "TestData/Until.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Engine;
using namespace Zelk::Game;
using Net::NetPhase;
using Protocol::Game::SceneId;

namespace {

/// A client without a connection: a test says what it hears.
class ClientTest : public TestData::AssetFolder, public testing::Test {
protected:
    static constexpr uint32_t SelfCrid = 1;

    ClientTest() { Client.Get()->AddLog("begin"); }
    ~ClientTest() override
    {
        // Following is kept outside the client, so a test that leaves it running would pass it on
        // to the next.
        ZelkFollow::Stop("");
        ZelkClientPaths::Resolve("");
    }

    template <typename Event>
    void Hear(Event event) const
    {
        Client->InjectNet(std::move(event));
    }
    static std::shared_ptr<Net::SoldierInitData> At(float x, float z)
    {
        auto init = std::make_shared<Net::SoldierInitData>();
        init->PlayerName = "Ayla";
        // The destination equals the place, so the player stands still.
        init->PosX = init->DestX = x;
        init->PosZ = init->DestZ = z;
        return init;
    }
    void EnterWorld(float x = 0, float z = 0) const
    {
        // The phase comes before the own character, as in a real entry; a test that needs Self
        // calls this first.
        Hear(Net::PhaseEvent{NetPhase::InWorld});
        Hear(Net::SelfObjectEvent{.Crid = SelfCrid, .Init = At(x, z)});
    }
    void EnterRoom(int32_t scene, bool sameScene = false, float x = 0, float z = 0) const
    {
        Net::EnterRoomEvent room{.SameScene = sameScene};
        room.Info.Scene = SceneId::Create(uint32_t(scene), 0);
        room.Info.PlayerX = x;
        room.Info.PlayerZ = z;
        Hear(room);
    }
    void SeeMonster(uint32_t crid) const
    {
        auto init = std::make_shared<Protocol::Game::MonsterInitData>();
        init->ObjType = Protocol::Game::ErActorType::Monster;
        Hear(Net::NpcObjectEvent{.Payload = {.Crid = crid, .ExcelId = 12001}, .Init = init});
    }
    // Counts lines, not occurrences, so it also shows that something was said just once.
    size_t Logged(std::string_view part) const
    {
        const auto& log = Client->Log;
        return size_t(std::count_if(log.begin(), log.end(), [&](const auto& line) { return line.find(part) != line.npos; }));
    }

    const Ref<ZelkGameClient> Client = Node::Create("")->Add<ZelkGameClient>();
};

class MapLoadTest : public ClientTest {
protected:
    MapLoadTest()
    {
        // Yok is listed without a scene file, which makes it the map that fails to load.
        Put("Zelk/scene_maps.txt", "1\tOva\n2\tKoy\n3\tYok\n");
        Put("Scenes/Ova.scene", "node Zemin { ZelkWalkGrid { width 2, walkBytes Ova_hucre }, Camera {} }");
        Put("Ova_hucre.bytes", "\1\1\1\1");
        Put("Scenes/Koy.scene", "node Zemin");
        // Comes after the scene files have been written, so that they are there to be registered.
        PackagedScenes::Register();
    }
    void Wait(const char* map) const
    {
        // The name is compared too, because MapLoaded alone may still speak of the map before.
        TestData::Until([&] { return Client->MapLoaded && Client->MapName == map; });
    }
};

}

TEST_F(ClientTest, AFailingSubscriberIsReportedAndSoonOnlyCounted)
{
    int heard = 0;
    // Subscribed before the good one, whose ten calls show that an exception doesn't keep an event
    // from the others.
    const auto bad = Client->NetEventSeen.Subscribe([](const Net::NetEvent&) { throw Base::InvalidState("bad day"); });
    const auto good = Client->NetEventSeen.Subscribe([&](const Net::NetEvent&) { heard++; });
    Log.clear();
    for (int i = 0; i < 10; i++)
        Hear(Net::PingEvent{i});
    EXPECT_EQ(heard, 10);
    EXPECT_EQ(Client->PingMs, 9);
    EXPECT_EQ(Client->NetHandlerErrors, 10);
    // Ten errors give four lines, the last of which says that from then on they are only counted.
    ASSERT_EQ(Log.size(), 4u);
    EXPECT_EQ(Log[0], "[ZELK] ağ olayı işlenemedi (, PingEvent): InvalidState: bad day");
    EXPECT_TRUE(Log[3].ends_with("bundan sonra yalnız sayılıyor"));
}

TEST_F(ClientTest, AnEmptySlotIsFilledOnceAtMost)
{
    Client->autoEnterSlot = 2;
    Hear(Net::CharListEvent{});
    EXPECT_EQ(Logged("slot 2 boş"), 1u);
    // Set after the first list, which had just reported the empty slot. Once a creation has been
    // refused, the next list reports the slot again instead of trying the name.
    Client->autoCreateName = "Ayla";
    Hear(Net::CreateCharResultEvent{.Ok = false, .SlotOrCode = 12});
    EXPECT_EQ(Logged("karakter oluşturulamadı (kod 12)"), 1u);
    Hear(Net::CharListEvent{});
    EXPECT_EQ(Logged("slot 2 boş"), 2u) << "it does not try again";
    Hear(Net::CharListEvent{{{.Slot = 2}}});
    EXPECT_EQ(Client->EnteredSlot, 2);
    Hear(Net::DeleteCharResultEvent{.Ok = true, .SlotOrCode = 2});
    EXPECT_TRUE(Client->Characters.empty());
}

TEST_F(ClientTest, OnlyKilledMonstersLeaveACorpse)
{
    const struct {
        bool Destroy;
        uint16_t Mode;
        bool Corpse;
        int Removed;
    } cases[] = {{true, 0, true, 1}, {true, 3, false, 1}, {false, 0, false, 0}};
    EnterWorld();
    for (const auto& c : cases) {
        SeeMonster(9);
        const Ref<ZelkNpc> monster = Client->FindNpc(9);
        const int before = Client->RemovedMonsters;
        Hear(Net::ObjRemovedEvent{.Crid = 9, .Destroy = c.Destroy, .Mode = c.Mode});
        Engine::World::Frame(0.1f);
        EXPECT_TRUE(Client->Npcs.Empty());
        // The Ref is tested first: without a corpse the unit is gone after the frame above, and
        // dead must not be read.
        EXPECT_EQ(monster && monster->dead, c.Corpse) << "mode " << c.Mode;
        EXPECT_EQ(Client->RemovedMonsters - before, c.Removed);
        // 31 frames of 0.1 s are 3.1 s, after which a corpse is gone as well.
        for (int i = 0; i < 31; i++)
            Engine::World::Frame(0.1f);
        EXPECT_FALSE(monster);
    }
}

TEST_F(ClientTest, ALostConnectionEmptiesTheWorld)
{
    EnterWorld();
    SeeMonster(9);
    Hear(Net::PlayerObjectEvent{.Crid = 7, .Init = At(1, 1)});
    Hear(Net::PhaseEvent{NetPhase::Failed, "kablo", Net::NetFail::Other, 5});
    EXPECT_EQ(Client->PhaseDetail, "kablo");
    EXPECT_EQ(Logged("BAŞARISIZ: kablo"), 1u);
    EXPECT_TRUE(!Client->Self && Client->Others.Empty() && Client->Npcs.Empty() && !Client->SelfReady);
    // The world's node goes with the next frame, although the lists above are empty at once.
    Engine::World::Frame(0.1f);
    EXPECT_FALSE(FindNode("ZelkWorld"));
}

TEST_F(ClientTest, LongWaysAreWalkedInLegs)
{
    std::string why;
    EXPECT_FALSE(Taken(Client->RequestMoveTo(Game::Errand::Walk, {1, 0, 1}), why));
    EXPECT_EQ(why, "oyunda değil");
    EnterWorld(10, 10);
    // The 100 units are cut into three legs of 33.33, so the first goes to 43.33 and two waypoints
    // remain.
    ASSERT_TRUE(Taken(Client->RequestMoveTo(Game::Errand::Walk, {110, 0, 10}), why)) << why;
    EXPECT_EQ(Client->Self->PendingWaypoints(), 2u);
    ASSERT_EQ(Client->SentMoves.size(), 1u);
    EXPECT_NEAR(Client->SentMoves[0].X, 43.33f, 0.01f);
    while (Client->Self->Moving())
        Engine::World::Frame(0.1f);
    EXPECT_EQ(Client->SentMoves.size(), 3u) << "each once the one before is reached";
    EXPECT_FALSE(Taken(Client->RequestMoveTo(Game::Errand::Walk, {110, 0, 10}), why));
    EXPECT_EQ(why, "zaten orada");
    EXPECT_FALSE(Taken(Client->RequestMoveAlong(Game::Errand::Walk, {}), why));
    EXPECT_EQ(why, "boş yol");
}

/// The longest search may take a tenth of a second, and there are a hundred places around an NPC.
TEST_F(ClientTest, AnNpcBehindALongWallIsGivenUpAfterOneSearch)
{
    // The gap is 499 cells from the row of both units, so a way round exists but is far longer
    // than the 20 cells between them.
    constexpr int32_t wall = 530, gap = 1;
    // Replaces the client's path finder, so no map has to be loaded.
    Client->Paths = std::make_shared<ZelkPathFinder>(1000, [](int32_t x, int32_t z) { return x != wall || z == gap; });
    EnterWorld(wall - 10, 500);
    SeeMonster(7);
    const Ref<ZelkNpc> npc = (*Client->Npcs.Find(7))->Find<ZelkNpc>();
    // SeeMonster makes monsters, and the test needs somebody to talk to.
    npc->isMonster = false;
    std::string why;
    npc->MyNode().SetPosition({wall + 10, 0, 500});
    EXPECT_FALSE(Taken(Client->TalkTo(npc), why));
    EXPECT_EQ(why, "NPC'ye yol yok");
    EXPECT_EQ(Client->RejectedLocally, 1);
    // On the player's side of the wall and again 20 cells away, to show that the wall and not the
    // distance was the reason.
    npc->MyNode().SetPosition({wall - 30, 0, 500});
    EXPECT_TRUE(Taken(Client->TalkTo(npc), why)) << why;
    EXPECT_EQ(Client->PendingTalk, npc);
}

TEST_F(ClientTest, FollowsALeaderThatMoves)
{
    std::string told;
    UI::ZelkNoticeOut::ModalView = [&](std::string_view) { told = UI::ZelkUiNotify::Recent().back().TextKey; };
    EnterWorld();
    EXPECT_FALSE(ZelkFollow::Start(*Client, 7));
    // 20.5 units are too far to start and exactly 20 are not; the own character is refused as a
    // leader.
    Hear(Net::PlayerObjectEvent{.Crid = 7, .Init = At(20.5f, 0)});
    EXPECT_FALSE(ZelkFollow::Start(*Client, 7));
    EXPECT_FALSE(ZelkFollow::Start(*Client, SelfCrid));
    Client->Others[7]->Place(20, 0, 0);
    ASSERT_TRUE(ZelkFollow::Start(*Client, 7));

    const struct {
        float X, Z;
        int Walks;
        bool StillFollows;
    } steps[] = {{3, 3, 0, true}, {5, 0, 1, true}, {9, 9, 0, true}, {9, 7, 1, true}, {21, 0, 0, false}};
    for (const auto& step : steps) {
        const Vec2 from = ZelkFollow::LastSpot();
        const int before = ZelkFollow::Steps();
        Client->Others[7]->Place(from.X + step.X, from.Y + step.Z, 0);
        ZelkFollow::Tick(*Client);
        EXPECT_EQ(ZelkFollow::Steps() - before, step.Walks) << step.X << ", " << step.Z;
        EXPECT_EQ(ZelkFollow::Active(), step.StillFollows) << step.X << ", " << step.Z;
    }
    Client->Others[7]->Place(5, 5, 0);
    Client->Self->Place(0, 0, 0);
    ASSERT_TRUE(ZelkFollow::Start(*Client, 7));
    ASSERT_TRUE(ZelkFollow::Start(*Client, 7));
    // The one stop is that of the last step above; starting again while already following adds
    // none.
    EXPECT_EQ(Logged("[takip] durdu"), 1u) << "who chooses a leader anew hasn't stopped";
    // The bound keeps a walk that never ends from hanging the test.
    for (int frame = 0; frame < 100 && Client->Self->Moving(); frame++)
        Engine::World::Frame(0.1f);
    EXPECT_FALSE(Client->Self->Moving());
    EXPECT_LT((Client->Others[7]->Pos2() - Client->Self->Pos2()).Length(), 0.5f);
    Hear(Net::ObjRemovedEvent{.Crid = 7});
    EXPECT_FALSE(ZelkFollow::Active());
    EXPECT_EQ(Logged("[takip] durdu: hedef görüşten çıktı"), 1u);
    UI::ZelkNoticeOut::ModalView = nullptr;
}

TEST_F(MapLoadTest, ALoadThatIsOvertakenAcknowledgesNothing)
{
    EnterRoom(1);
    // Lets the first load begin, so that the second room overtakes a load in progress.
    Engine::World::Frame(0.01f);
    EnterRoom(2);
    EXPECT_EQ(Logged("18102"), 0u) << "neither has been acknowledged yet";
    Wait("Koy");
    EXPECT_EQ(Logged("eskidi"), 1u);
    EXPECT_EQ(Logged("18102: harita sahnesi hazır"), 1u);
    EXPECT_FALSE(Scene::Named("Ova"));

    EnterRoom(1);
    Wait("Ova");
    EXPECT_FALSE(Scene::Named("Koy"));
    // The grid is 2 wide, so column 1 is inside it and column 2 outside.
    EXPECT_TRUE(Client->IsWalkable(1, 1) && !Client->IsWalkable(2, 1) && Client->Paths);
    // A camera that comes with a map is switched off.
    EXPECT_FALSE(Scene::Named("Ova")->Roots()[0]->Find<Camera>()->Enabled());
    const Ref<Scene> scene = Scene::Named("Ova");
    EnterRoom(1);
    // Had the scene been loaded anew, the Ref taken before would be false now.
    Wait("Ova");
    EXPECT_TRUE(scene) << "the same map stays";
}

TEST_F(MapLoadTest, AMissingMapEndsTheConnectionAnUnknownSceneDoesNot)
{
    EnterRoom(77);
    // A scene number missing from the list still ends as loaded, with a line in the log, while a
    // listed map that can't be loaded fails the connection.
    TestData::Until([&] { return Client->MapLoaded; });
    EXPECT_EQ(Logged("sahne 77 için harita bilinmiyor"), 1u);
    EnterRoom(3);
    TestData::Until([&] { return Client->Phase == NetPhase::Failed; });
    EXPECT_TRUE(Client->PhaseDetail.starts_with("Harita yüklenemedi (Yok)"));
    EXPECT_EQ(Client->PhaseCode, DamagedMapCode) << "the line is not to blame";
    EXPECT_EQ(Client->MapName, "");
}

TEST_F(MapLoadTest, AJumpWithinASceneLoadsNothing)
{
    EnterWorld();
    SeeMonster(9);
    const int32_t loads = Client->MapLoadGen();
    EnterRoom(1, true, 30, 40);
    // From (0, 0) to (30, 40) it is 50 units. The next jump, to (130, 40), is 100 and does count
    // as a loading, yet neither starts a map load.
    EXPECT_EQ(Client->SameSceneLoadings, 0) << "50 units are near";
    EXPECT_EQ(Client->Self->Pos2(), (Vec2{30, 40}));
    // Units seen before the jump are dropped even though the scene stays.
    EXPECT_TRUE(Client->Npcs.Empty() && Client->SelfReady);
    EnterRoom(1, true, 130, 40);
    EXPECT_EQ(Client->SameSceneLoadings, 1);
    EXPECT_EQ(Client->SameSceneJumps, 2);
    EXPECT_EQ(Client->MapLoadGen(), loads);
}

TEST(MapReveal, BatchesFollowTheFrames)
{
    const struct {
        int32_t Before;
        float Seconds;
        int32_t After;
    } cases[] = {{16, 0.03f, 32}, {4096, 0.03f, 4096}, {16, 0.5f, 16}, {17, 1.5f, 8}, {1, 1.5f, 1}};
    for (const auto& c : cases)
        EXPECT_EQ(ZelkGameClient::KademeAdim(c.Before, c.Seconds), c.After) << c.Before << " after " << c.Seconds << " s";
}
