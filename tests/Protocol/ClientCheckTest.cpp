/*
 * Checks a model of the client that predicts what it does with messages about its scene.
 * CheckEnterRoom comes first: when it passes, it stores the scene and the own character's id in
 * ClientSceneState, and CheckCreateObj and ApplyRemove then work on that same state. Verdicts are
 * compared as text, where FAIL means refusal and a warning alone leaves the message accepted. Two
 * lookup functions in the state take the place of the client's tables and may be absent.
 */
#include "Protocol/Game/Core/ClientCheck.h"

#include "Protocol/Game/Core/EnterRoomInfo.h"
#include "Protocol/Game/Core/GsMessages.h"

#include <gtest/gtest.h>

#include <limits>

using namespace Zelk::Protocol::Game;

namespace {

constexpr uint32_t Own = 7;
const SceneId Here = SceneId::Create(5, 1);

EnterRoomInfo Room() { return {.Scene = Here, .PlayerCrid = Own}; }

// Enters the room on construction so that State knows the scene and the own CRID. State lives as
// long as the fixture, so a second Create meets the object that the first one left behind.
struct Scene {
    ClientSceneState State;

    Scene()
    {
        ClientCheck::CheckEnterRoom(Room().ToSPack(1, 0), State);
        State.PlayerActorIdByExcelId = [](uint32_t excelId) { return excelId == 9 ? std::optional(900u) : std::nullopt; };
        // Three answers, for three outcomes: unknown below 900, a soldier at 900, present but no
        // soldier above it.
        State.ActorIsSoldier = [](uint32_t actor) { return actor < 900 ? std::nullopt : std::optional(actor == 900); };
    }

    ClientObjCheckResult Create(const CreateObjPayload& payload) { return Check(GsMessages::CreateObj(payload, 0)); }
    ClientObjCheckResult Check(const SPackMessage& message) { return ClientCheck::CheckCreateObj(message, State); }
};

// Gives a payload that passes. The record is packed at the end, so a change to it has to go
// through the callback, while Crid, ExcelId and the packed bytes can be edited afterwards.
CreateObjPayload SeenPlayer(const std::function<void(SoldierInitData&)>& change = {})
{
    SoldierInitData init;
    init.Scene = Here;
    init.PlayerName = "A";
    if (change)
        change(init);
    return {.Crid = Own, .ExcelId = 9, .InitData = ArchiveExtensions::ToBytes(init)};
}

}

TEST(ClientCheck, AnEnterRoomIsJudged)
{
    const auto room = [](auto change) {
        EnterRoomInfo info = Room();
        change(info);
        return info.ToSPack(1, 0);
    };
    // Values that only warn: from mode 3, world type 2, and a Para1 of 9 that differs from the
    // scene's 5.
    SPackMessage strange = Room().ToSPack(3, 2);
    strange.Para1 = 9;
    // The range 8 to 64 includes 64 itself. NaN compares false with both bounds, so a check for
    // below 8 or above 64 would let it through; it has to count as outside. The last case is one
    // byte short of the 40 that are read.
    const struct {
        SPackMessage message;
        const char* verdict;
    } cases[] = {
        {Room().ToSPack(1, 0), "OK"},
        {room([](auto& r) { r.Scene = {0xFFFF0005}; }), "OK"},
        {room([](auto& r) { r.SvrFlushRange = 64; }), "OK"},
        {room([](auto& r) { r.SvrFlushRange = 64.5f; }),
         "OK | warn: fSvrFlushRrg 64.5 outside [8,64]: client keeps its own value"},
        {room([](auto& r) { r.SvrFlushRange = std::numeric_limits<float>::quiet_NaN(); }),
         "OK | warn: fSvrFlushRrg NaN outside [8,64]: client keeps its own value"},
        {room([](auto& r) { r.PlayerCrid = 0x100000; }), "OK | warn: player CRID 0x100000 outside ER area / zero"},
        {strange, "OK | warn: para1 9 != idPhy 5 (client ignores para1); eFromMode 3 unknown (ASSERT); world type 2 unknown"},
        {{12010}, "FAIL: cmd 12010 is not ENTERROOM"},
        {{12009, 0, 0, 0, std::string(39, 'x')}, "FAIL: data 39 < 40: client reads past buffer"},
    };
    for (const auto& c : cases) {
        ClientSceneState state;
        EXPECT_EQ(ClientCheck::CheckEnterRoom(c.message, state).ToString(), c.verdict);
        EXPECT_EQ(state.CurrentScene.IsValid(), c.verdict[0] == 'O') << "only what passes is remembered";
    }
    ClientSceneState state;
    EXPECT_TRUE(ClientCheck::CheckEnterRoom(room([](auto& r) { r.Scene = SceneId::Invalid; }), state)
                    .Errors[0]
                    .starts_with("idScene invalid: error box, ENTERROOM_RETURN para1=0 ("));
}

TEST(ClientCheck, ACharacterIsAcceptedOrRefusedWithItsReason)
{
    // Edits the finished payload; init below edits the record before it is packed.
    const auto with = [](auto change) {
        CreateObjPayload payload = SeenPlayer();
        change(payload);
        return GsMessages::CreateObj(payload, 0);
    };
    const auto init = [](auto change) { return GsMessages::CreateObj(SeenPlayer(change), 0); };
    SPackMessage item = with([](auto&) {}), other = item;
    item.Para1 = 2;
    other.Para1 = 3;
    // A wrong command or data under 12 bytes is refused before there is a CRID to compare, so
    // these print current=False, while faults in the own character's data print True. ExcelId 8
    // has no row in the fixture's lookup, and the overrides 1 and 901 hit its unknown and
    // no-soldier answers.
    const struct {
        SPackMessage message;
        const char* verdict;
    } cases[] = {
        // as far as the words matter
        {with([](auto&) {}), "Created current=True OK"},
        {with([](auto& p) { p.Crid = 8; }), "Created current=False OK"},
        {{12101}, "Rejected current=False FAIL: cmd 12101 is not CREATE_OBJ/ACTIVE_OBJ"},
        {{12102, 1, 0, 0, "short"}, "Rejected current=False FAIL: data 5 < 12: client reads D0-D2 past buffer"},
        {GsMessages::ActiveObjStale(99, 0, 0), "Removed current=False OK"},
        {with([](auto& p) { p.Crid = 0xFFFFFFFF; }),
         "Rejected current=False FAIL: CRID is INVALID_CRID: message ignored (:1711)"},
        {item, "Rejected current=True FAIL: para1 = ITEM: parsed as item object, not soldier"},
        {other, "Rejected current=True FAIL: para1 3 not ACTOR: object not created (:1885-1889)"},
        {with([](auto& p) { p.ExcelId = 10005; }),
         "Rejected current=True FAIL: ExcelID 10005 is not in player range 0-9999 (Npc)"},
        {with([](auto& p) { p.ExcelId = 110000; }),
         "Rejected current=True FAIL: ExcelID 110000 is not in player range 0-9999 (11)"},
        {with([](auto& p) { p.ExcelId = 8; }),
         "Rejected current=True FAIL: actor ID resolves to UINT_MAX: object not created (G3, :1759/1885-1889)"
         " | warn: Role_Attrib has no row 8"},
        {with([](auto& p) { p.ActorIdOverride = 1; }),
         "Rejected current=True FAIL: actor 1 not in ActorLib: client dereferences NULL attrib (G4"},
        {with([](auto& p) { p.ActorIdOverride = 901; }),
         "Rejected current=True FAIL: actor 901 is not OT_SOLDIER: init data parsed with another class (G5)"},
        {with([](auto& p) { p.InitData.resize(30); }),
         "Rejected current=True FAIL: CSlodierInitData::LoadFromBuffer = -1 (30 B): object not created (G2)"},
        {with([](auto& p) { p.InitData += "xy"; }), "Created current=True OK | warn: 2 trailing byte(s) after init data ignored"},
        {init([](auto& i) { i.Profession = Profession(-1); }),
         "Rejected current=True FAIL: profession -1 < 0: object not created (:307/:853)"},
        {init([](auto& i) { i.Scene = {6}; }), "Rejected current=True FAIL: init Scene(phy=6, grp=0, raw=0x00000006) != current "
                                               "Scene(phy=5, grp=1, raw=0x00000105): object dies (G6"},
        {init([](auto& i) { i.RunSpeed = 0, i.PraiseType = 4, i.HP = 0; }),
         "Rejected current=True FAIL: run speed 0 <= 0: character cannot walk (G9) | warn: praise type 4 unknown: ASSERT"},
        {init([](auto& i) { i.BattleUnitLogic = BattleUnitLogic::Death, i.ObjType = ErActorType::Hero, i.PlayerName.clear(); }),
         "Created current=True OK | warn: logic DEATH on own character: relive dialog opens (G10); m_yObjType Hero != PLAYER;"
         " empty player name"},
    };
    for (const auto& c : cases) {
        Scene scene;
        const ClientObjCheckResult result = scene.Check(c.message);
        // Only the start is compared, so a case may leave out the end of a long reason or further
        // warnings.
        EXPECT_TRUE(result.ToString().starts_with(c.verdict)) << result.ToString() << "\nbut wanted\n" << c.verdict;
        // Removed counts as not accepted although its check says OK, so the stale CRID 99 leaves
        // no object.
        EXPECT_EQ(scene.State.Objects.size(), result.Accepted() ? 1u : 0u);
    }
}

TEST(ClientCheck, AKnownCharacterIsJudgedByItsRecordAlone)
{
    Scene scene;
    EXPECT_TRUE(scene.Create(SeenPlayer()).Accepted());
    EXPECT_TRUE(scene.State.CurrentPlayerCreated());
    // From here the lookup denies every actor. The repeat still passes, since an object already in
    // State is not looked up again.
    scene.State.ActorIsSoldier = [](uint32_t) { return false; };
    EXPECT_TRUE(scene.Create(SeenPlayer()).Accepted());

    CreateObjPayload other = SeenPlayer();
    other.ExcelId = 10;
    // A different ExcelId not only fails but also drops the known object, so State ends empty.
    EXPECT_EQ(scene.Create(other).Check.ToString(), "FAIL: object exists with ExcelID 9 != 10: client destroys it (:1899-1904)");
    EXPECT_TRUE(scene.State.Objects.empty());
}

TEST(ClientCheck, WithoutTheClientsDataAPlayerPassesWithWarnings)
{
    Scene scene;
    // A std::function without a target throws when called, so the check has to test for it first.
    // A missing lookup costs warnings, not a refusal.
    scene.State.PlayerActorIdByExcelId = nullptr;
    scene.State.ActorIsSoldier = nullptr;
    EXPECT_EQ(scene.Create(SeenPlayer()).Check.ToString(), "OK | warn: Role_Attrib lookup not provided; ArtModelID not verified; "
                                                           "ActorLib lookup not provided; actor assumed OT_SOLDIER");
}

TEST(ClientCheck, OthersLeaveTheSceneButNeverTheOwnCharacter)
{
    Scene scene;
    // Pairs of CRID and ExcelId. 8 and 10 go, one by each kind of message; the own 7 stays
    // although a message names it, and three bytes are too few for a CRID, so the last message
    // changes nothing.
    scene.State.Objects = {{Own, 9}, {8, 9}, {10, 9}};
    for (const SPackMessage& message : {GsMessages::DestroyObj(8, 0), GsMessages::DisactiveObj(Own), GsMessages::DisactiveObj(10),
                                        SPackMessage{12104, 0, 0, 0, "abc"}})
        ClientCheck::ApplyRemove(message, scene.State);
    EXPECT_EQ(scene.State.Objects.size(), 1u);
    EXPECT_TRUE(scene.State.CurrentPlayerCreated());
}
