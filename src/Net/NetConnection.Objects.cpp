/*
 * Sorts objects that appear into NPCs, other players and the player's own character, and posts an
 * event for each. With requeryOwnObject set, the own character is seen twice: OnOwnPreload only
 * lets its model load, and a later message passes through OnCharacter to OnOwnAccepted. That last
 * step sends the first requests and moves the phase to InWorld. _ownRequeried and _ownReady keep
 * these steps in order.
 */
#include "Net/NetConnection.h"

#include "Base/Bytes.h"
#include "Base/Errors.h"
#include "Base/Text.h"
#include "GameData/Actors/ActorCatalog.h"
#include "GameData/GameDataRoot.h"
#include "Protocol/Game/Core/ClientCheck.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "Protocol/Game/Items/ItemRequests.h"

namespace Zelk::Net {

using namespace Protocol::Game;
using namespace Protocol::Game::FmiCmd;

namespace {

constexpr uint32_t NoActor = 0xFFFFFFFF;
// The length is given because the first character is a zero, at which a view made from the bare
// literal would end.
constexpr std::string_view LoginPanels("\0\2\3\5\x1A\x1B", 6);    // asked for on the way into the world

// The caller keeps the reader, so it can ask afterwards how much data the record left over.
template <typename Record>
std::shared_ptr<Record> ReadWhole(ArchiveReader& reader)
{
    auto record = std::make_shared<Record>();
    record->Read(reader);
    return record;
}

}

/// NPCs, monsters and boxes name their model; characters have the one of their class.
void NetConnection::HandleObject(const SPackMessage& msg)
{
    // A payload too short to hold the second number yields NoActor, so it's handled as a
    // character.
    const uint32_t crid = Base::LoadOr<uint32_t>(msg.Data, 0, 0), actor = Base::LoadOr<uint32_t>(msg.Data, 8, NoActor);
    const bool own = crid == _scene.CurrentPlayerCrid;
    // The own CRID outweighs a model number. The preload is for CREATE_OBJ alone and happens once
    // for each scene load.
    if (actor != NoActor && !own)
        OnNpc(msg);
    else if (own && _cfg.requeryOwnObject && !_ownRequeried && msg.Cmd == FMI_STOC_CREATE_OBJ)
        OnOwnPreload(msg);
    else
        OnCharacter(msg);
}

void NetConnection::OnNpc(const SPackMessage& msg)
{
    NpcObjectEvent npc{.Payload = CreateObjPayload::Parse(msg.Data)};
    // No init data means that the object is gone, so a removal is posted.
    if (npc.Payload.InitData.empty())
        return Post(ObjRemovedEvent{.Crid = npc.Payload.Crid, .Mode = 0});

    std::optional<std::string> type;
    // The type stays empty without game data; only then may the leftover bytes below decide. A
    // known type other than MONSTER is read as an NPC, whatever is left over.
    if (_data)
        type = _data->Actors().ObjTypeName(npc.Payload.ActorIdOverride);
    try {
        bool monster = type == "MONSTER";
        if (!monster) {
            ArchiveReader reader(npc.Payload.InitData);
            npc.Init = ReadWhole<FuncNpcInitData>(reader);
            monster = !type && reader.Remaining() > 0;    // nobody knows the model: more data means a monster
        }
        if (monster) {
            // Reads from the start again with a fresh reader, and the result replaces the NPC
            // record.
            ArchiveReader reader(npc.Payload.InitData);
            npc.Init = ReadWhole<MonsterInitData>(reader);
        }
    } catch (const std::exception& error) {
        // The event still goes out with its payload and the error text, so HandleGame doesn't
        // count this as a failed message.
        npc.Error = error.what();
    }
    Post(std::move(npc));
}

/// The first sight of the own character. The game loads its model and asks for the character again.
void NetConnection::OnOwnPreload(const SPackMessage& msg)
{
    // Set before parsing, so the next message about the own character goes to OnCharacter.
    _ownRequeried = true;
    const CreateObjPayload payload = CreateObjPayload::Parse(msg.Data);
    const auto init = std::make_shared<SoldierInitData>();
    const int32_t read = ArchiveExtensions::LoadFromBuffer(*init, payload.InitData);
    if (read < 0) {
        Warn("GS ← CREATE_OBJ kendi CRID={0}: init verisi okunamadı ({1} B) — giriş başarısız", payload.Crid,
             payload.InitData.size());
        return FailOwnObject();
    }
    Log("GS ← CREATE_OBJ kendi CRID={0} ({1} bayt, okunan {2}) → model yükleniyor", payload.Crid, msg.Data.size(), read);
    Post(SelfObjectEvent{payload.Crid, payload.ExcelId, init, true, "ön yükleme"});
}

void NetConnection::OnCharacter(const SPackMessage& msg)
{
    const ClientObjCheckResult result = ClientCheck::CheckCreateObj(msg, _scene);
    const std::string text = result.ToString();
    const bool removed = result.Outcome == ClientObjOutcome::Removed;
    // A removal is no error, so only a real refusal is written as a warning.
    Write(!result.Accepted() && !removed,
          Base::Format("GS ← {0} CRID={1} ({2} bayt): {3}", msg.Cmd == FMI_STOC_CREATE_OBJ ? "CREATE_OBJ" : "ACTIVE_OBJ",
                       result.Payload ? std::to_string(result.Payload->Crid) : "", msg.Data.size(), text));
    if (removed)
        return Post(ObjRemovedEvent{.Crid = result.Payload->Crid, .Mode = 0});
    if (!result.Accepted()) {
        // Unreadable own data is fatal only before the first acceptance; other refused objects are
        // just dropped.
        if (result.IsCurrentPlayer && !_ownReady && result.InitDataUnreadable)
            FailOwnObject();
        return;
    }
    // The names bind by position and must follow the order of the payload's fields.
    const auto& [crid, excelId, actor, data] = *result.Payload;
    if (!result.IsCurrentPlayer)
        return Post(PlayerObjectEvent{crid, excelId, result.InitData});
    // Posted before OnOwnAccepted, so the character is announced ahead of the change to InWorld.
    Post(SelfObjectEvent{crid, excelId, result.InitData, false, text});
    OnOwnAccepted();
}

void NetConnection::OnOwnAccepted()
{
    const std::string own = ArchiveExtensions::Pack(_scene.CurrentPlayerCrid);
    // True here means a repeated sight in the same scene. It asks for the other objects again only
    // if OnEnterRoom left its flag, and sends nothing otherwise.
    if (std::exchange(_ownReady, true)) {
        if (std::exchange(_sameSceneRequery, false)) {
            Requests.Add(FMI_CTOS_GS_QUERY_OTHER_ACTIVE_OBJ, NoPara, NoPara, NoPara, own);
            Log("GS → QUERY_OTHER_ACTIVE_OBJ (aynı sahne atlaması)");
        }
        return;
    }
    Requests.Add(FMI_CTOS_GS_QUERY_OTHER_ACTIVE_OBJ, NoPara, NoPara, NoPara, own);
    // Later scenes skip this block, while the skill panel below is asked for after each scene
    // load.
    if (!std::exchange(_itemsRequested, true)) {
        Requests.Add(FMI_CTOS_ER_GET_CAN_OPT_ITEM_PANEL, 1, 0, 0);
        GetUiItemInfoRequest::AddBatch(Requests, LoginPanels);
    }
    GetUiItemInfoRequest::AddPanel(Requests, UiPanel::Skill1);
    Log("GS → 4531 {1,0,0} + 4278 toplu [0,2,3,5,26,27] + beceri paneli (4278 {4,1,−1})");
    // Makes the first ping due at once.
    _nextPingAt = Now();
    SetPhase(NetPhase::InWorld, Base::Format("CRID {0}", _scene.CurrentPlayerCrid));
}

// Gives OnOwnPreload and OnCharacter the same message and failure kind.
void NetConnection::FailOwnObject() { Fail("kendi karakter verisi okunamadı (CREATE_OBJ)", NetFail::Other); }

}
