/*
 * Judges the messages that open a scene or create a character as a client would take them, and
 * tracks in ClientSceneState what that client then knows. Errors mean that the message fails,
 * while warnings only note something odd. CheckEnterRoom comes first, since it sets the scene and
 * player that CheckCreateObj compares with. A creation runs through the steps of CharacterCheck,
 * which share one result, and a character that passes them is entered in Objects. ApplyRemove
 * takes it out again.
 */
#include "Protocol/Game/Core/ClientCheck.h"

#include "Base/Bytes.h"
#include "Base/EnumName.h"
#include "Base/Format.h"
#include "Base/Text.h"
#include "Protocol/Game/Core/EnterRoomInfo.h"

#include <cmath>

namespace Zelk::Protocol::Game {

using ArchiveExtensions::NoId;

using Base::Format;

// Two errors and a warning read as FAIL: a; b | warn: c, and a warning alone as OK | warn: c.
std::string ClientCheckResult::ToString() const
{
    std::string text = Ok() ? "OK" : "FAIL: " + Base::Join(Errors, "; ");
    if (!Warnings.empty())
        text += " | warn: " + Base::Join(Warnings, "; ");
    return text;
}

std::string ClientObjCheckResult::ToString() const
{
    return Format("{0} current={1} {2}", Base::EnumName(Outcome), IsCurrentPlayer, Check.ToString());
}

namespace {

// ExcelIDs come in runs of this many for each type, so 20005 falls in type 2, and the players,
// type 0, lie below 10000.
constexpr uint32_t RowsPerType = 10000;
constexpr uint16_t ClassActor = 1, ClassItem = 2;    // the first argument of an object's message

/// The steps for one character. A step that finds an error which ends the check returns false.
class CharacterCheck {
public:
    CharacterCheck(const SPackMessage& msg, ClientSceneState& state) : _msg(msg), _state(state) {}

    // The order matters: Identity and Record use the payload that Header parsed, and Values the
    // init data that Record loaded. The result is moved out at the end, so one object serves one
    // run.
    ClientObjCheckResult Run()
    {
        if (Header() && Identity() && Record())
            Values();
        // Being free of errors is not enough: a removal also ends without one, and _judged tells
        // the two apart. Warnings do not keep an object from being created.
        if (_check.Ok() && _judged) {
            _state.Objects[_result.Payload->Crid] = _result.Payload->ExcelId;
            _result.Outcome = ClientObjOutcome::Created;
        }
        return std::move(_result);
    }

private:
    bool Fail(std::string text)
    {
        _check.Error(std::move(text));
        return false;
    }

    bool Header()
    {
        if (_msg.Cmd != FmiCmd::FMI_STOC_CREATE_OBJ && _msg.Cmd != FmiCmd::FMI_STOC_ACTIVE_OBJ)
            return Fail(Format("cmd {0} is not CREATE_OBJ/ACTIVE_OBJ", _msg.Cmd));
        if (_msg.Data.size() < CreateObjPayload::HeaderSize)
            return Fail(Format("data {0} < 12: client reads D0-D2 past buffer", _msg.Data.size()));
        const CreateObjPayload& payload = _result.Payload.emplace(CreateObjPayload::Parse(_msg.Data));
        _result.IsCurrentPlayer = payload.Crid == _state.CurrentPlayerCrid;
        // An ACTIVE_OBJ without init data takes the object away. False ends the steps although
        // nothing failed, so the check stays OK with the outcome Removed.
        if (_msg.Cmd == FmiCmd::FMI_STOC_ACTIVE_OBJ && payload.InitData.empty()) {
            _state.Objects.erase(payload.Crid);
            _result.Outcome = ClientObjOutcome::Removed;
            return false;
        }
        return true;
    }

    bool Identity()
    {
        const CreateObjPayload& payload = *_result.Payload;
        if (payload.Crid == Crid::Invalid)
            return Fail("CRID is INVALID_CRID: message ignored (:1711)");
        const auto known = _state.Objects.find(payload.Crid);
        // An object not yet known must pass the tests of class and actor; one known under the same
        // ExcelID skips both and goes straight to its record.
        if (known == _state.Objects.end())
            return Class(payload) && Actor(payload);
        if (known->second == payload.ExcelId)
            return true;
        // The old ExcelID is copied first because erasing makes the iterator invalid.
        const uint32_t before = known->second;
        _state.Objects.erase(known);
        return Fail(Format("object exists with ExcelID {0} != {1}: client destroys it (:1899-1904)", before, payload.ExcelId));
    }

    bool Class(const CreateObjPayload& payload)
    {
        if (_msg.Para1 == ClassItem)
            return Fail("para1 = ITEM: parsed as item object, not soldier");
        if (_msg.Para1 != ClassActor)
            return Fail(Format("para1 {0} not ACTOR: object not created (:1885-1889)", _msg.Para1));
        if (payload.ExcelId >= RowsPerType)
            return Fail(Format("ExcelID {0} is not in player range 0-9999 ({1})", payload.ExcelId,
                               Base::EnumName(ActorIdType(payload.ExcelId / RowsPerType))));
        return true;
    }

    // An override in the payload wins over the table, yet the table is asked first, so its warning
    // is given either way. When there is a table but neither source yields an actor, the check
    // fails; without a table the missing actor is let through.
    bool Actor(const CreateObjPayload& payload)
    {
        std::optional<uint32_t> actor = ActorOfClass(payload.ExcelId);
        if (payload.ActorIdOverride != NoId)
            actor = payload.ActorIdOverride;
        else if (!actor && _state.PlayerActorIdByExcelId)
            return Fail("actor ID resolves to UINT_MAX: object not created (G3, :1759/1885-1889)");

        if (!_state.ActorIsSoldier) {
            _check.Warn("ActorLib lookup not provided; actor assumed OT_SOLDIER");
            return true;
        }
        if (!actor)
            return true;
        // There are three answers: nothing for an actor that the library lacks, false for one of
        // another kind, and true to go on.
        const std::optional<bool> soldier = _state.ActorIsSoldier(*actor);
        if (!soldier)
            return Fail(
                Format("actor {0} not in ActorLib: client dereferences NULL attrib (G4: the old client crashes)", *actor));
        return *soldier || Fail(Format("actor {0} is not OT_SOLDIER: init data parsed with another class (G5)", *actor));
    }

    std::optional<uint32_t> ActorOfClass(uint32_t excelId)
    {
        if (!_state.PlayerActorIdByExcelId) {
            _check.Warn("Role_Attrib lookup not provided; ArtModelID not verified");
            return std::nullopt;
        }
        const std::optional<uint32_t> actor = _state.PlayerActorIdByExcelId(excelId);
        if (!actor)
            _check.Warn(Format("Role_Attrib has no row {0}", excelId));
        // A row that holds NoId counts as having no actor, but without the warning for a missing
        // row.
        return actor == NoId ? std::nullopt : actor;
    }

    bool Record()
    {
        const std::string& data = _result.Payload->InitData;
        _result.InitData = std::make_shared<SoldierInitData>();
        const SoldierInitData& init = *_result.InitData;
        // LoadFromBuffer gives -1 for empty data as well as for data that ends early. InitData
        // then stays in the result, perhaps partly filled, so InitDataUnreadable has to be looked
        // at before it is used.
        const int32_t read = ArchiveExtensions::LoadFromBuffer(*_result.InitData, data);
        _result.InitDataUnreadable = read < 0;
        if (read < 0)
            return Fail(Format("CSlodierInitData::LoadFromBuffer = -1 ({0} B): object not created (G2)", data.size()));
        // Taken as a signed byte, 200 becomes -56, so values from 128 to 255 are refused.
        if (int8_t(init.Profession) < 0)
            return Fail(Format("profession {0} < 0: object not created (:307/:853)", init.Profession));
        if (size_t(read) < data.size())
            _check.Warn(Format("{0} trailing byte(s) after init data ignored", data.size() - size_t(read)));
        // Clamps are errors but do not end the check, so later tests still add their findings
        // although no object will be created.
        for (const std::string& clamp : init.ReadClamps)
            _check.Error(Format("reader clamps {0}: following fields misaligned", clamp));
        if (init.ChaVersion != 0 || init.DynamicVersion != 0 || init.NpcVersion != 3 || init.MonsterVersion != 8
            || init.SoldierVersion != 14)
            _check.Warn(Format("layer versions {0}/{1}/{2}/{3}/{4} != 0/0/3/8/14", init.ChaVersion, init.DynamicVersion,
                               init.NpcVersion, init.MonsterVersion, init.SoldierVersion));
        if (init.IsFlying != 0)
            _check.Warn("flying block set: path flight from the RideItemExtraAttrib row for FlyExcelId (LoadActor :861-877)");
        if (init.Scene != _state.CurrentScene)
            return Fail(Format("init {0} != current {1}: object dies (G6: the old client drops objects of other scenes)",
                               init.Scene.ToString(), _state.CurrentScene.ToString()));
        return true;
    }

    void Values()
    {
        const SoldierInitData& init = *_result.InitData;
        if (init.UseWeaponState == UseWeaponState::Bow || init.UseWeaponState == UseWeaponState::Crossbow)
            _check.Warn("bow/crossbow weapon state: client looks up item 29999/30001 shape (as the old client does)");
        constexpr std::array KnownPraise = {-1, 0, 1, 2, 3, 6, 8};
        if (std::ranges::find(KnownPraise, int(init.PraiseType)) == KnownPraise.end())
            _check.Warn(Format("praise type {0} unknown: ASSERT (in the old client)", init.PraiseType));
        if (init.BattleUnitLogic == BattleUnitLogic::Death && _result.IsCurrentPlayer)
            _check.Warn("logic DEATH on own character: relive dialog opens (G10)");
        // The negated comparison also catches a NaN, which is neither above 0 nor below it.
        if (!(init.RunSpeed > 0))
            _check.Error(Format("run speed {0} <= 0: character cannot walk (G9)", init.RunSpeed));
        if (!(init.WalkSpeed > 0))
            _check.Warn(Format("walk speed {0} <= 0", init.WalkSpeed));
        if (init.Scaling == 0)
            _check.Warn("scaling 0: SetErScaling(0)");
        if (!(init.HP > 0))
            _check.Warn(Format("HP {0} <= 0", init.HP));
        if (init.ObjType != ErActorType::Player)
            _check.Warn(Format("m_yObjType {0} != PLAYER", Base::EnumName(init.ObjType)));
        if (init.Profession > Profession::NanYuLiu2)
            _check.Warn(Format("profession {0} outside ENUM_PROFESSION", init.Profession));
        if (init.PlayerName.empty())
            _check.Warn("empty player name");
        // The distances along both axes are added, not taken as a straight line: 0.2 and 0.15 give
        // 0.35 and a warning, although the line is only 0.25.
        if (std::abs(init.PosX - init.DestX) + std::abs(init.PosZ - init.DestZ) >= 0.3f)
            _check.Warn("dest differs from position by >= 0.3 m: client starts moving on creation (as the old client does)");
        _judged = true;
    }

    const SPackMessage& _msg;
    ClientSceneState& _state;
    ClientObjCheckResult _result;
    ClientCheckResult& _check = _result.Check;
    bool _judged = false;    // to the last step
};

}

ClientObjCheckResult ClientCheck::CheckCreateObj(const SPackMessage& msg, ClientSceneState& state)
{
    return CharacterCheck(msg, state).Run();
}

// The errors return before the state is touched, so a refused message leaves the earlier scene and
// player in force. Whatever is found after them is only a warning, and the state then takes the
// new scene and player.
ClientCheckResult ClientCheck::CheckEnterRoom(const SPackMessage& msg, ClientSceneState& state)
{
    ClientCheckResult check;
    if (msg.Cmd != FmiCmd::FMI_STOC_ENTERROOM) {
        check.Error(Format("cmd {0} is not ENTERROOM", msg.Cmd));
        return check;
    }
    if (msg.Data.size() < EnterRoomInfo::WireSize) {
        check.Error(Format("data {0} < 40: client reads past buffer", msg.Data.size()));
        return check;
    }
    const EnterRoomInfo info = EnterRoomInfo::Read(msg.Data);
    if (!info.Scene.IsValid()) {
        check.Error("idScene invalid: error box, ENTERROOM_RETURN para1=0 (the old client refuses the scene)");
        return check;
    }

    if (msg.Para1 != info.Scene.Phy())
        check.Warn(Format("para1 {0} != idPhy {1} (client ignores para1)", msg.Para1, info.Scene.Phy()));
    if (msg.Para2 >= 3)
        check.Warn(Format("eFromMode {0} unknown (ASSERT)", msg.Para2));
    if (msg.Para3 >= 2)
        check.Warn(Format("world type {0} unknown", msg.Para3));
    if (!(info.SvrFlushRange >= MinUpdateChaRange && info.SvrFlushRange <= MaxUpdateChaRange))
        check.Warn(Format("fSvrFlushRrg {0} outside [8,64]: client keeps its own value", info.SvrFlushRange));
    if (info.SvrMinFlushRange > 0.001f)
        check.Warn("fSvrMinFlushRrg > 0.001: client will send FMI_CTOS_GS_VISIBLERANGE");
    if (!Crid::IsValidPlayerCrid(info.PlayerCrid))
        check.Warn(Format("player CRID 0x{0:X} outside ER area / zero", info.PlayerCrid));

    state.CurrentScene = info.Scene;
    state.CurrentPlayerCrid = info.PlayerCrid;
    return check;
}

// Other commands and data under 4 bytes are passed over silently. The current player's own entry
// stays, so a later creation under the same CRID is still compared with its ExcelID.
void ClientCheck::ApplyRemove(const SPackMessage& msg, ClientSceneState& state)
{
    if ((msg.Cmd != FmiCmd::FMI_STOC_DESTROY_OBJ && msg.Cmd != FmiCmd::FMI_STOC_DISACTIVE_OBJ) || msg.Data.size() < 4)
        return;
    const uint32_t crid = Base::Load<uint32_t>(msg.Data);
    if (crid != state.CurrentPlayerCrid)
        state.Objects.erase(crid);
}

}
