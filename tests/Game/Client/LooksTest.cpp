/*
 * Checks what a client shows for the players and NPCs it hears of. A test hands events straight to
 * the client with InjectNet, then looks at the nodes, components, counters and log lines that come
 * of them. The art id or profession in an event picks an entry of the small catalogs the fixture
 * writes, or deliberately misses them, and so decides between a model at once, a model that
 * arrives later and a bare capsule. The catalogs are cached beyond the life of a client, so the
 * fixture drops those caches before it writes its assets and again when the test ends.
 */
#include "Engine/Animation/Animator.h"
#include "Engine/Physics/Collider.h"
#include "Engine/Ui/Text/WorldLabel.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkClassCatalog.h"
#include "Game/Units/ZelkHeaderHeight.h"
#include "Game/Units/ZelkLabel.h"
#include "Game/Units/ZelkNpc.h"
#include "Game/Units/ZelkNpcCatalog.h"
#include "Net/NetEvent.h"
#include "Protocol/Game/Core/Nucl.h"
#include "TestData/AssetFolder.h"
#include "TestData/Until.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Engine;
using namespace Zelk::Game;
using Protocol::Game::ErActorType;
using Protocol::Game::MonsterInitData;
using Protocol::Game::SoldierInitData;

namespace {

/// Who comes into view of a client that has models for few.
class Looks : public TestData::AssetFolder, public testing::Test {
protected:
    Looks()
    {
        // Must come before the assets are written: a catalog still cached from an earlier test
        // would hide them.
        Forget();
        Put("Figures/Wolf.template", "node Body");
        Put("Figures/Bear.template", "node Body");
        Put("Figures/Guard.template", "node Body");
        Put("Moves/Bear.controller", "states [{ name Bekle }]");
        Put("Moves/Wolf.controller", "states [{ name Bekle }]");
        // Profession 9 alone has an entry here, so a player of another profession finds no model
        // of its own.
        Put("Zelk/ClassCatalog.asset", R"(entries [{ profession 9, artModelId 101, eskiTemplate "Figures/Guard",
            eskiController "Moves/Wolf", attackUnits [500] }])");
        // Each entry stands for one way to get a model: 301 has it at once, 302 gets it later
        // through its references, 303 refers to a figure that is not written above and ends as a
        // capsule, and 304 is no monster and has a height too small to be used.
        Put("Zelk/NpcCatalog.asset", R"(entries [
            { artModelId 301, actorType MONSTER, figure wolf, height 4, eskiTemplate "Figures/Wolf", eskiController "Moves/Wolf" }
            { artModelId 302, actorType MONSTER, templateRef "Figures/Bear", controllerRef "Moves/Bear" }
            { artModelId 303, actorType MONSTER, templateRef "Figures/Nobody" }
            { artModelId 304, actorFlags 33280, eskiTemplate "Figures/Guard", height 0.2 }
        ])");
    }
    ~Looks() override { Forget(); }

    // Start and destination share their Z, so the way still to go is destX - x along X.
    static std::shared_ptr<SoldierInitData> Player(const char* name, float x, float z, float destX)
    {
        auto init = std::make_shared<SoldierInitData>();
        init->PlayerName = name;
        init->Profession = Protocol::Game::Profession::NanWuJiang;
        init->PosX = x;
        init->PosZ = init->DestZ = z;
        init->DestX = destX;
        return init;
    }
    // The CRID is fixed at 7, so a second call speaks of the unit that is already there; pass
    // another excelId to have it replaced. The changes in set are applied before the event is
    // sent, and they may override the object type. The reference belongs to the client's unit, so
    // don't use it after a call that replaces that unit.
    ZelkNpc& Spawn(uint32_t art, const std::function<void(MonsterInitData&)>& set = {}, uint32_t excelId = 9) const
    {
        const auto init = std::make_shared<MonsterInitData>();
        init->ObjType = ErActorType::Monster;
        if (set)
            set(*init);
        Client->InjectNet(Net::NpcObjectEvent{.Payload = {.Crid = 7, .ExcelId = excelId, .ActorIdOverride = art}, .Init = init});
        return *Client->FindNpc(7);
    }

    Ref<ZelkGameClient> Client = Node::Create("Client")->Add<ZelkGameClient>();

private:
    static void Forget()
    {
        Icerik::ZelkIcerik::Reset();
        ZelkClassCatalog::ResetCache();
        ZelkNpcCatalog::ResetCache();
        ZelkHeaderHeight::ResetCache();
    }
};

TEST_F(Looks, PlayersHaveTheModelOfTheirClassAndTheirName)
{
    Client->InjectNet(Net::PlayerObjectEvent{.Crid = 5, .Init = Player("<b>Aydın", 10, 20, 10.2f)});
    const Ref<ZelkAvatar> other = *Client->Others.Find(5u);
    EXPECT_TRUE(other->MyNode().FindChild("Body"));
    EXPECT_TRUE(other->animator);
    EXPECT_EQ(other->attackUnits, std::vector<uint32_t>{500});
    EXPECT_FLOAT_EQ(other->MyNode().Scale().Y, 1.33f);
    // Markup in a name is shown as it was typed and not interpreted.
    EXPECT_EQ(other->MyNode().FindBelow<ZelkLabel>()->text->ShownText(), "<b>Aydın");
    EXPECT_FALSE(other->Moving());
    // The same CRID again updates the avatar that exists. With 0.2 units to go it stood still,
    // with 0.4 it walks.
    Client->InjectNet(Net::PlayerObjectEvent{.Crid = 5, .Init = Player("Aydın", 10, 20, 10.4f)});
    EXPECT_TRUE(other->Moving()) << "it came into view on its way";
    EXPECT_EQ(Client->Others.Count(), 1u);
}

TEST_F(Looks, MonstersHaveAModelANameAndAPlaceToTap)
{
    // Covers values that can't be used as they are: a scale of 0.05 is replaced by 1, and a
    // maximum of 0 by the current HP, 80.
    const ZelkNpc& wolf = Spawn(301, [](MonsterInitData& init) {
        init.Scaling = 0.05f;
        init.HP = 80;
        init.MaxHP0 = 0;
    });
    EXPECT_TRUE(wolf.hasModel && wolf.isMonster && wolf.animator);
    EXPECT_EQ(wolf.MyNode().Scale().Y, 1) << "no server means so little";
    EXPECT_EQ(wolf.maxHp, 80);
    const auto collider = wolf.MyNode().Find<CapsuleCollider>();
    EXPECT_EQ(collider->Radius, 1);
    // The entry's height is 4, so the capsule's centre is expected at 2, half way up.
    EXPECT_EQ(collider->Center, (Vec3{0, 2, 0}));
    EXPECT_EQ(wolf.label->MyNode().Position().Y, 2);
    EXPECT_EQ(Client->NpcModels, 1);

    const Ref<Node> before = &wolf.MyNode();
    // CRID and art are the same in both calls. ExcelId 9 again keeps the node, while ExcelId 10
    // gets a new one.
    EXPECT_EQ(&Spawn(301).MyNode(), before.Get()) << "only moved";
    EXPECT_NE(&Spawn(301, {}, 10).MyNode(), before.Get()) << "somebody else";
}

TEST_F(Looks, ALateModelComesWithTheName)
{
    const ZelkNpc& bear = Spawn(302);
    EXPECT_TRUE(bear.modelPending);
    // Called by hand, so that the label settles whether it shows without a whole frame going by.
    bear.label->LateUpdate();
    EXPECT_FALSE(bear.hasModel || bear.label->text->Enabled());
    TestData::Until([&] { return bear.hasModel; });
    // The label needs a frame after the model's arrival to switch its text on.
    Engine::World::Frame(0.01f);
    EXPECT_TRUE(bear.animator && bear.label->text->Enabled());
    EXPECT_EQ(Client->NpcLateModels, 1);
}

TEST_F(Looks, WithoutAModelACapsuleStandsThere)
{
    // No entry has art 399, so the capsule is there at once. For 303 the load has to fail first,
    // hence the wait below.
    Spawn(399);
    EXPECT_EQ(Client->NpcCapsules, 1);
    // Another excelId than the default 9, so that CRID 7 is built anew instead of being moved.
    Spawn(303, {}, 1);
    TestData::Until([&] { return Client->NpcCapsules == 2; });
    EXPECT_EQ(Client->MissingModels, (std::map<uint32_t, int32_t>{{303, 1}, {399, 1}}));
    Client->InjectNet(Net::PlayerObjectEvent{.Crid = 5, .Init = [] {
                                                 // Player sets the profession that has an entry, so
                                                 // it is overwritten here with one that has none.
                                                 auto init = Player("Aydın", 0, 0, 0);
                                                 init->Profession = Protocol::Game::Profession::NvShuShi;
                                                 return init;
                                             }()});
    EXPECT_TRUE((*Client->Others.Find(5u))->MyNode().FindChild("Kapsul"));
    EXPECT_TRUE(Client->Log.back().ends_with("oyuncu göründü: 'Aydın' CRID 5"));
    // The order matters: the message about the profession is logged before the one about the
    // player's arrival.
    EXPECT_TRUE(Client->Log[Client->Log.size() - 2].ends_with("meslek 4: katalogda model yok, savaşçı modeli kullanılıyor"));
}

TEST_F(Looks, PetsAndTalkersAreNoMonsters)
{
    const ZelkNpc& pet = Spawn(399, [](MonsterInitData& init) {
        // Replaces the type Monster that Spawn has set; together with the hirer's CRID this makes
        // the unit a pet.
        init.ObjType = ErActorType::SumSysNoHit;
        init.HirerCrid = 5;
    });
    EXPECT_TRUE(pet.isPet && !pet.isMonster);
    EXPECT_EQ(pet.actorType, "FUNC_NPC");
    const ZelkNpc& statue = Spawn(304, {}, 2);
    // A hidden name means that no label is created at all, so label must be tested before use on
    // such units.
    EXPECT_TRUE(statue.hideName && statue.chatHoldDir && !statue.label);
    // The 0.2 of the entry is not taken over.
    EXPECT_EQ(statue.height, 1.8f);
}

TEST_F(Looks, TheServerPutsTheOwnCharacterWhereItBelongs)
{
    // Announces the own character at x and returns where it stands afterwards. Being 0.4 off is
    // ignored, 0.6 off is corrected, and during a leg even 20 instead of 10.6 changes nothing.
    const auto self = [&](float x) {
        Client->InjectNet(Net::SelfObjectEvent{.Crid = 1, .Init = Player("Ben", x, 0, x)});
        return Client->Self->Pos2().X;
    };
    EXPECT_EQ(self(10), 10);
    EXPECT_EQ(self(10.4f), 10);
    EXPECT_EQ(self(10.6f), 10.6f);
    Client->Self->BeginLeg({50, 0});
    EXPECT_EQ(self(20), 10.6f) << "it is on its way";
    EXPECT_TRUE(Client->SelfReady);

    const auto pos = [&](uint16_t nucl, float x) {
        Client->InjectNet(Net::ObjPosEvent{.Crid = 1, .X = x, .Z = 0, .Nucl = nucl});
        return Client->Self->Pos2().X;
    };
    // An idle message 0.9 away from 10.6 ends the walk but leaves the character in place; the next
    // one, 1.1 away, moves it and is logged.
    EXPECT_EQ(pos(Protocol::Game::Nucl::NUCL_IDLE, 11.5f), 10.6f);
    EXPECT_FALSE(Client->Self->Moving());
    EXPECT_EQ(pos(Protocol::Game::Nucl::NUCL_IDLE, 11.7f), 11.7f);
    EXPECT_TRUE(Client->Log.back().ends_with(" ışınlandı"));
    // A SETPOS moves the character however far it is, and a state without handling of its own,
    // such as 1, leaves it at 30.
    EXPECT_EQ(pos(Protocol::Game::Nucl::NUCL_SETPOS, 30), 30);
    EXPECT_EQ(pos(1, 40), 30);
    EXPECT_EQ(Client->ServerIdleCount, 2);
    EXPECT_EQ(Client->ServerSetPosCount, 1);

    // This state doesn't move the character: the place is noted in SelfAttackPos, and the note is
    // dropped when the selected player has the CRID of the event.
    pos(Protocol::Game::Nucl::NUCL_MURECTIFY, 31);
    EXPECT_EQ(Client->SelfAttackPos.at(1), (Base::Vec2{31, 0}));
    Client->SelectedPlayerCrid = 1;
    EXPECT_EQ(pos(Protocol::Game::Nucl::NUCL_MURECTIFY, 31), 30);
    EXPECT_TRUE(Client->SelfAttackPos.empty());
}

}
